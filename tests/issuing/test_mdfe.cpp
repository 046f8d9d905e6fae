#include "emissao.h"

#include "../dfe/oficiais.h"
#include "dfe/chave.h"
#include "issuing/Arquivos.h"
#include "ui/files.h"

using testing::HasSubstr;
using enum Message::Answer;

namespace {

struct Manifesto : Emissao
{
    Manifesto()
    {
        novoCtrc(7);
        transmite(7);
    }
    QString autoriza(int numero)
    {
        TDMCTE DMCTE;
        EXPECT_TRUE(DMCTE.MDFe_Gerar_XML(numero, 1) && DMCTE.MDFe_Transmitir(numero, 1));
        return doManifesto(numero, "CHAVE_ACESSO");
    }
    static QString arquivo(const QString &chave) { return Paths::real("mdfe/Transmitidos/" + chave + "-mdfe.xml"); }
};

} // namespace

TEST_F(Manifesto, IsValidWithAndWithoutTrailerOwnerInsuranceAndToll)
{
    EXIGE_ESQUEMAS();
    const struct
    {
        QVariantMap manifesto;
        const char *tem, *naoTem;
    } casos[] = {
        {{}, "<infLotacao><infLocalCarrega><CEP>13034000<", "<tpTransp>"},
        {{}, "<CIOT>123456789012<", "<valePed>"},
        {{},
         "<infPag><xNome>TECELAGEM ALVORADA LTDA</xNome><CNPJ>90720002000148</CNPJ>"
         "<Comp><tpComp>04</tpComp><vComp>250.00</vComp></Comp><vContrato>250.00</vContrato><indPag>0</indPag>"
         "<infBanc><codBanco>001</codBanco><codAgencia>1234<",
         "<idEstrangeiro>"},
        {{{"NCM", "52081100"}}, "<NCM>52081100</NCM>", "<infPercurso>"},
        {{{"PLACA_VEICULO1", "JQS2B04"}}, "<tpTransp>2</tpTransp>", "<veicReboque>"},
        {{{"PLACA_VEICULO1", "SRC1A02"}, {"PLACA_VEICULO2", "SRC1A03"}}, "<veicReboque><cInt>SRC1A03<", "<prop>"},
        {{{"PLACA_VEICULO1", "MTZ1A01"}}, "<placa>MTZ1A01<", "<prop>"}, // registered for another branch
        {{{"PLACA_VEICULO2", "JQS2B04"}}, "<prop><CPF>90030040051</CPF><RNTRC>90030040<", "<tpTransp>"},
        {{{"VALE_PEDAGIO_CNPJ", "90720002000148"}, {"VALE_PEDAGIO_VALOR", 85}},
         "<CNPJForn>90720002000148</CNPJForn><vValePed>85.00<",
         "<nCompra>"},
        {{{"VALE_PEDAGIO_COMPROVANTE", "778899"},
          {"VALE_PEDAGIO_CNPJ", "90.720.002/0001-48"},
          {"VALE_PEDAGIO_VALOR", 85}},
         "<CNPJForn>90720002000148</CNPJForn><nCompra>778899</nCompra><vValePed>85.00<",
         "<infPercurso>"}};
    banco.execute("insert into PROPRIETARIO_VEICULO (CPF, NOME, COD_UF) values ('90710001000201', 'A MATRIZ', 35)");
    banco.execute("insert into VEICULO (PLACA, CPF_PROPRIETARIO) values ('MTZ1A01', '90710001000201')");
    TDMCTE DMCTE;
    int numero = 0;
    for (const auto &caso : casos) {
        novoManifesto(++numero, {7}, caso.manifesto);
        DMCTE.MDFe_Gerar_XML(numero, 1);
        DMCTE.MDFe_ValidarXml();
        mdfe::Manifesto &documento = DMCTE.MDFe.Manifestos[0];
        EXPECT_THAT(documento.XMLOriginal().toStdString(),
                    testing::AllOf(HasSubstr(caso.tem), Not(HasSubstr(caso.naoTem))));
        EXPECT_NE(documento.MDFe.Ide.cMDF, numero);
    }
}

TEST_F(Manifesto, HasTheOneNumberAndAddressOfItsBranchThatTheLayoutTakes)
{
    const struct
    {
        const char *telefone, *email, *noXml;
    } casos[] = {{"(19)3232-1234/1235", "fiscal@serra.example, frota@serra.example",
                  "<fone>1932321234</fone><email>fiscal@serra.example</email>"},
                 {"+55(19)99999-0100", "Frota <frota@serra.example>",
                  "<fone>19999990100</fone><email>frota@serra.example</email>"},
                 {"1932321234 32321235", "não tem", "<UF>SP</UF></enderEmit>"}};
    TDMCTE DMCTE;
    int numero = 0;
    for (const auto &[telefone, email, noXml] : casos) {
        banco.execute("update FILIAL set TELEFONE1 = :telefone, EMAIL = :email",
                      {{"telefone", QString(telefone)}, {"email", QString(email)}});
        novoManifesto(++numero, {7});
        DMCTE.MDFe_Gerar_XML(numero, 1);
        DMCTE.MDFe_ValidarXml();
        EXPECT_THAT(DMCTE.MDFe.Manifestos[0].XMLOriginal().toStdString(), HasSubstr(noXml));
    }
}

TEST_F(Manifesto, WhatIsMissingIsToldInTheClerksWords)
{
    banco.execute("insert into SEGURADORA (CNPJ, RAZAO_SOCIAL) values ('90770007000185', 'SEM APÓLICE S/A')");
    const struct
    {
        QVariantMap manifesto;
        const char *comando, *palavras;
    } casos[] = {{{{"SEGURADORA_CNPJ", QVariant()}}, "", "Informe a seguradora do manifesto, na página Seguradora."},
                 {{{"SEGURADORA_CNPJ", "90770007000185"}}, "", "Informe o número da apólice"},
                 {{{"CPF_MOTORISTA", QVariant()}}, "", "Informe o motorista"},
                 {{{"PLACA_VEICULO1", QVariant()}}, "", "Informe o veículo 1"},
                 {{{"COD_ROTA", QVariant()}}, "", "Informe a rota"},
                 {{{"PLACA_VEICULO1", "JQS2B04"}},
                  "update VEICULO set RNTRC = null where PLACA = 'JQS2B04'",
                  "Informe o RNTRC do veículo JQS2B04"},
                 {{}, "update CTRC set COD_MANIFESTO = null", "O manifesto não tem CT-e"},
                 {{}, "update FILIAL set RNTRC = null", "Informe o RNTRC da filial"}};
    sefaz.esquecerPedidos();
    TDMCTE DMCTE;
    int numero = 0;
    for (const auto &caso : casos) {
        novoManifesto(++numero, {7}, caso.manifesto);
        if (*caso.comando) banco.execute(caso.comando);
        DMCTE.MDFe_Gerar_XML(numero, 1);
        EXPECT_THAT(erroDe([&] { DMCTE.MDFe_ValidarXml(); }), HasSubstr(caso.palavras));
        EXPECT_EQ(doManifesto(numero, "CHAVE_ACESSO"), "");
    }
    EXPECT_EQ(sefaz.pedidos(), "");
}

TEST_F(Manifesto, AFullLoadHasTheNotasNcmAndIsToldWhatItsPaymentNeeds)
{
    QDir().mkpath(Arquivos::PastaNFe());
    Paths::writeWhole(Arquivos::NFe(NotaDeTeste().chave()), NotaDeTeste().xml().toUtf8());
    novoManifesto(5, {7}, {{"NCM", QVariant()}});
    banco.execute("update CONVENIO_COBRANCA set AGENCIA = null");
    EXPECT_THAT(erroDe([&] { autoriza(5); }), HasSubstr("Cadastre um convênio de cobrança com banco e agência"));
    banco.execute("update CONVENIO_COBRANCA set AGENCIA = '1234'");
    EXPECT_THAT(sefaz.documento(autoriza(5)), Contem("<NCM>" + TDMCTE::NFe_NcmDoCtrc(7, 1) + "<"));
}

TEST_F(Manifesto, GoesInVainWithWhatThePublishedRulesRefuse)
{
    using Dano = void (*)(mdfe::TMDFe &);
    const std::pair<int, Dano> danos[] = {
        {212, [](mdfe::TMDFe &m) { m.Ide.dhEmi = Clock::now().addDays(1); }},
        {456, [](mdfe::TMDFe &m) { m.Ide.infMunCarrega[0].cMunCarrega = 4106902; }},
        {612, [](mdfe::TMDFe &m) { m.infDoc.infMunDescarga[0].cMunDescarga = 3509502; }},
        {663, [](mdfe::TMDFe &m) { m.Ide.infPercurso.push_back({"RS"}); }},
        {667, [](mdfe::TMDFe &m) { m.tot.qCTe = 2; }},
        {671,
         [](mdfe::TMDFe &m) {
             m.infDoc.infMunDescarga[0].infCTe[0].chCTe =
                 ComporChaveAcesso(35, Sefaz::cnpjDaDemonstracao, 1, Clock::today(), 99, 1, 4711, 57);
         }},
        {645, [](mdfe::TMDFe &m) { m.rodo.veicTracao.condutor[0].CPF = "90040050051"; }},
        {684, [](mdfe::TMDFe &m) { m.rodo.infANTT.infCIOT.clear(); }},
        {698, [](mdfe::TMDFe &m) { m.seg.clear(); }},
        {301, [](mdfe::TMDFe &m) { m.prodPred.NCM.clear(); }}};
    novoManifesto(5, {7});
    TDMCTE DMCTE;
    for (const auto &[cStat, danificar] : danos) {
        ASSERT_TRUE(DMCTE.MDFe_Gerar_XML(5, 1));
        danificar(DMCTE.MDFe.Manifestos[0].MDFe);
        DMCTE.MDFe.Manifestos[0].Assinar();
        EXPECT_THAT(erroDe([&] { DMCTE.MDFe_Transmitir(5, 1); }), HasSubstr(std::to_string(cStat) + "-Rejeicao"));
    }
    autoriza(5); // none of them has spent its number
}

TEST_F(Manifesto, InASelfEmployedCarriersLorrySaysWhoPaysForAllItsBills)
{
    novoCtrc(8, {{"TOMADOR_SERVICO", "DESTINARIO"}});
    novoCtrc(9, {{"TOMADOR_SERVICO", "DESTINARIO"}, {"VALOR_TOTAL", 100}, {"BASE_CALCULO", 100}, {"VALOR_ICMS", 12}});
    for (const int ctrc : {8, 9}) transmite(ctrc);
    novoManifesto(5, {7, 8, 9}, {{"PLACA_VEICULO1", "JQS2B04"}});
    const QString xml = sefaz.documento(autoriza(5));
    for (const char *pagamento : {"<CNPJ>90720002000148</CNPJ><Comp><tpComp>04</tpComp><vComp>250.00",
                                  "<CNPJ>90730003000173</CNPJ><Comp><tpComp>04</tpComp><vComp>350.00"})
        EXPECT_THAT(xml.toStdString(), HasSubstr(pagamento));
}

TEST_F(Manifesto, ContingencyAsksForTheKeyThatAnyStationMayHaveSent)
{
    novoManifesto(5, {7});
    sefaz.falha = {{"*", Sefaz::ForaDoAr}, {"Recepcao", Sefaz::Perdida}};
    TDMCTE DMCTE;
    ASSERT_TRUE(DMCTE.MDFe_Gerar_XML(5, 1));
    EXPECT_THROW(DMCTE.MDFe_Transmitir(5, 1), EBrDFeException);
    const QString autorizada = doManifesto(5, "CHAVE_ACESSO");
    QDir(Arquivos::PastaMDFeGerados()).removeRecursively(); // the next one sits elsewhere
    banco.execute("update PARAMETROS_MANIFESTO set TIPO_EMISSAO = 'CONTINGENCIA'");
    disse.answer(No);
    EXPECT_FALSE(TDMCTE().MDFe_Gerar_XML(5, 1));
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("Ele não é autorizado duas vezes"));
    EXPECT_EQ(doManifesto(5, "CHAVE_ACESSO"), autorizada);
    disse.answer(Yes);
    EXPECT_TRUE(TDMCTE().MDFe_Gerar_XML(5, 1));
    EXPECT_EQ(TipoEmissaoDaChave(doManifesto(5, "CHAVE_ACESSO")), 2);
    sefaz.normalizar();
    EXPECT_THROW(autoriza(5), EBrDFeException) << "it is not authorised twice";
}

TEST_F(Manifesto, ForTomorrowsTripIsIssuedToday)
{
    novoManifesto(5, {7}, {{"DATA_VIAGEM", Clock::today().addDays(1)}});
    TDMCTE DMCTE;
    DMCTE.MDFe_Gerar_XML(5, 1);
    EXPECT_EQ(DMCTE.MDFe.Manifestos[0].MDFe.Ide.dhEmi.date(), Clock::today());
}

TEST_F(Manifesto, ListsItsStatesAndRefusesABillWithoutDocument)
{
    novoCtrc(8);
    novoManifesto(5, {7, 8});
    for (const auto &[codigo, uf] : {std::pair{2, "SC"}, {1, "PR"}})
        insere("MANIFESTO_PERCURSO",
               {{"COD_MAN_PERCURSO", codigo}, {"COD_MANIFESTO", 5}, {"COD_FILIAL", 1}, {"MODELO", 58}, {"UF", uf}});
    TDMCTE DMCTE;
    EXPECT_THROW(DMCTE.MDFe_Gerar_XML(5, 1), EBrMDFeException);
    transmite(8);
    DMCTE.MDFe_Gerar_XML(5, 1);
    EXPECT_THAT(DMCTE.MDFe.Manifestos[0].XMLOriginal().toStdString(),
                testing::AllOf(HasSubstr("<UFPer>PR</UFPer></infPercurso><infPercurso><UFPer>SC<"),
                               Not(HasSubstr("<infLotacao>"))));
}

TEST_F(Manifesto, IsClosedOnlyWhenTheAuthorityHasClosedIt)
{
    novoManifesto(5, {}, {{"MODELO", 25}});
    novoManifesto(5, {7});
    const QString chave = autoriza(5);
    EXPECT_EQ(doManifesto(5, "PROTOCOLO_TRANSMISSAO"), sefaz.protocolo(chave));
    EXPECT_THAT(doManifesto(5, "QRCODE").toStdString(), HasSubstr(chave.toStdString()));
    EXPECT_TRUE(QFile::exists(arquivo(chave)) && QFile::exists(arquivo(chave).chopped(3) + "pdf"));
    TDMCTE DMCTE;
    EXPECT_TRUE(DMCTE.MDFe_Consulta_Protocolo(5, 1));
    EXPECT_EQ(doManifesto(5, "PROTOCOLO_ENCERRAMENTO"), "");

    sefaz.falha = {{"RecepcaoEvento", Sefaz::Perdida}, {"ConsultaProtocolo", Sefaz::ForaDoAr}};
    EXPECT_THROW(DMCTE.MDFe_Encerramento(5, 1), EBrDFeException);
    EXPECT_EQ(doManifesto(5, "PROTOCOLO_ENCERRAMENTO"), "");
    sefaz.normalizar();
    EXPECT_TRUE(DMCTE.MDFe_Consulta_Protocolo(5, 1));
    EXPECT_EQ(doManifesto(5, "PROTOCOLO_ENCERRAMENTO"), sefaz.protocolo(chave));
    EXPECT_EQ(doManifesto(5, "PROTOCOLO_TRANSMISSAO"), sefaz.protocolo(chave));
    EXPECT_EQ(doManifesto(5, "PROTOCOLO_TRANSMISSAO", 25), "");
}

TEST_F(Manifesto, ThatWasClosedBeforeItsProtocolCameGetsItAtAnyStation)
{
    novoManifesto(5, {7});
    sefaz.falha = {{"Recepcao", Sefaz::Perdida}, {"ConsultaProtocolo", Sefaz::ForaDoAr}};
    EXPECT_THROW(autoriza(5), EBrDFeException);
    sefaz.normalizar();
    const QString chave = doManifesto(5, "CHAVE_ACESSO"), protocolo = sefaz.protocolo(chave);
    TDMCTE().MDFe_Encerramento_pelo_protocolo({5, 1, 41, 4106902, chave, protocolo});
    QDir(Arquivos::PastaMDFeGerados()).removeRecursively();
    autoriza(5);
    EXPECT_EQ(doManifesto(5, "PROTOCOLO_TRANSMISSAO"), protocolo);
}

TEST_F(Manifesto, IsClosedAndCancelledWithoutItsFile)
{
    for (const int numero : {5, 6}) {
        novoManifesto(numero, {7}, {{"PLACA_VEICULO1", numero == 5 ? "SRC1A01" : "SRC1A02"}});
        const QString chave = autoriza(numero);
        const QByteArray texto = contentOf(arquivo(chave));
        Paths::writeWhole(arquivo(chave), texto.first(texto.size() / 2)); // a damaged one is none
        if (numero == 5) continue; // of the other one there is what was sent, and another computer has the answer
        const qsizetype de = texto.indexOf("<MDFe "), ate = texto.indexOf("</MDFe>") + 7;
        Paths::writeWhole(Arquivos::MDFe(Arquivos::PastaMDFeGerados(), chave), texto.mid(de, ate - de));
    }
    TDMCTE DMCTE;
    EXPECT_TRUE(DMCTE.MDFe_Encerramento(5, 1));
    EXPECT_TRUE(DMCTE.MDFe_Cancelar(6, 1, "O MOTORISTA ADOECEU HOJE"));
    EXPECT_EQ(disse.texts(), QStringList());
    EXPECT_NE(doManifesto(5, "PROTOCOLO_ENCERRAMENTO"), "");
    EXPECT_NE(doManifesto(6, "PROTOCOLO_CANCELAMENTO"), "");
}

TEST_F(Manifesto, APickedFileMustBeItsOwn)
{
    novoManifesto(5, {7});
    const QString outra = autoriza(5);
    novoManifesto(6, {7}, {{"PLACA_VEICULO1", "SRC1A02"}});
    const QString propria = banco.folder() + "guardado.xml";
    QFile::rename(arquivo(autoriza(6)), propria);
    TDMCTE DMCTE;
    FileDialog::Script arquivos;
    EXPECT_FALSE(DMCTE.MDFe_Imprimir_Individual(6, 1));
    arquivos.answer(arquivo(outra)).answer(propria);
    EXPECT_THROW(DMCTE.MDFe_Imprimir_Individual(6, 1), EBrDFeException);
    EXPECT_TRUE(DMCTE.MDFe_Imprimir_Individual(6, 1));
    EXPECT_TRUE(DMCTE.MDFe_Cancelar(6, 1, "VIAGEM D'OESTE NAO SERA REALIZADA"));
    EXPECT_EQ(doManifesto(6, "MOTIVO_CANCELAMENTO"), "VIAGEM D'OESTE NAO SERA REALIZADA");

    EXPECT_THROW(DMCTE.MDFe_Encerramento_pelo_protocolo({6, 1, 41, 4106902, outra, sefaz.protocolo(outra)}),
                 EBrMDFeException)
        << "a slip of the finger";
    DMCTE.MDFe_Encerramento_pelo_protocolo({5, 1, 41, 4106902, outra, sefaz.protocolo(outra)});
    EXPECT_EQ(doManifesto(5, "COD_USUARIO_ENCERRAMENTO"), "201");
}
