#include "emissao.h"

#include "../dfe/oficiais.h"
#include "dfe/chave.h"
#include "issuing/Arquivos.h"
#include "ui/files.h"

#include <random>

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
    void sefazNoFuso(int fuso)
    {
        sefaz.aoResponder = [fuso](const QString &, QString &resposta) {
            static const QRegularExpression recebido("(?<=<dhRecbto>)[^<]+");
            const QString daqui = recebido.match(resposta).captured();
            const QDateTime momento = QDateTime::fromString(daqui, Qt::ISODate).toOffsetFromUtc(3600 * fuso);
            if (!daqui.isEmpty()) resposta.replace(daqui, momento.toString(Qt::ISODate));
        };
    }
    static QString arquivo(const QString &chave) { return Paths::real("mdfe/Transmitidos/" + chave + "-mdfe.xml"); }
};

} // namespace

TEST_F(Manifesto, IsValidWithAndWithoutTrailerOwnerInsuranceAndToll)
{
    EXIGE_ESQUEMAS();
    const struct { QVariantMap manifesto; const char *tem, *naoTem;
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
    const struct { const char *telefone, *email, *noXml;
    } casos[] = {
        {"(19)3232-1234/1235", "fiscal@serra.example, frota@serra.example",
         "<fone>1932321234</fone><email>fiscal@serra.example</email>"},
        {"+55(19)99999-0100", "Frota <frota@serra.example>", "<fone>19999990100</fone><email>frota@serra.example</email>"},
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

TEST_F(Manifesto, WhatTheAuthorityWouldRefuseIsSaidInTheClerksWords)
{
    banco.execute("insert into SEGURADORA (CNPJ, RAZAO_SOCIAL) values ('90770007000185', 'SEM APÓLICE S/A')");
    banco.execute("update VEICULO set RNTRC = null where PLACA = 'JQS2B04'");
    const struct
    {
        QVariantMap manifesto;
        const char *comando, *palavras;
    } casos[] = {
        {{{"SEGURADORA_CNPJ", QVariant()}}, "", "Informe a seguradora do manifesto, na página Seguradora."},
        {{{"SEGURADORA_CNPJ", "90770007000185"}}, "", "A seguradora SEM APÓLICE S/A não tem número de apólice"},
        {{{"PLACA_VEICULO2", "JQS2B04"}}, "", "Informe o RNTRC do veículo JQS2B04"},
        {{{"PLACA_VEICULO2", "SRC1A01"}}, "", "O veículo SRC1A01 está duas vezes no manifesto"},
        {{{"CIOT", "12345"}}, "", "O CIOT tem 12 dígitos"},
        {{{"VALE_PEDAGIO_COMPROVANTE", "VP 77/88"}}, "", "O comprovante do vale-pedágio tem só dígitos"},
        {{{"VALE_PEDAGIO_COMPROVANTE", "778899"}}, "", "Informe o CNPJ do fornecedor do vale-pedágio"},
        {{{"VALE_PEDAGIO_CNPJ", "90720002000148"}}, "", "Informe o valor do vale-pedágio"},
        {{}, "update SEGURADORA set APOLICE = '5400012345 / 5500098765'", "tem mais de 20 caracteres"},
        {{}, "update CTRC set COD_MANIFESTO = null", "O manifesto não tem CT-e"},
        {{}, "insert into MANIFESTO_PERCURSO (COD_MAN_PERCURSO, COD_MANIFESTO, COD_FILIAL, MODELO, UF) "
             "select 10 * M.COD_MANIFESTO + iif(U.DESCRICAO = 'PR', 1, 2), M.COD_MANIFESTO, 1, 58, U.DESCRICAO "
             "from MANIFESTO M join UF U on U.DESCRICAO in ('PR', 'SC')", "Deixe vazia a página Percurso"},
        {{}, "update DESTINO set COD_UF = 42 where COD_DESTINO = 2", "os estados entre SP e SC"},
        {{}, "update FILIAL set RNTRC = null", "Informe o RNTRC da filial"}};
    sefaz.esquecerPedidos();
    TDMCTE DMCTE;
    int numero = 0;
    for (const auto &caso : casos) {
        novoManifesto(++numero, {7}, caso.manifesto);
        if (*caso.comando) banco.execute(caso.comando);
        try {
            DMCTE.MDFe_Gerar_XML(numero, 1);
            DMCTE.MDFe_ValidarXml();
            ADD_FAILURE() << caso.palavras;
        } catch (const EBrDFeException &recusa) {
            EXPECT_THAT(recusa.what(), HasSubstr(caso.palavras));
        }
    }
    EXPECT_EQ(sefaz.pedidos(), "");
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
        {671, [](mdfe::TMDFe &m) {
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

TEST_F(Manifesto, ABillThatWasLoadedAndIsVoidByNowIsNamed)
{
    novoManifesto(5, {7});
    novoCtrc(8, {{"TIPO_CTRC", "SUBSTITUIÇÃO"}, {"ANULAR_COD", 7}});
    const auto recusa = [] { return erroDe([] { TDMCTE().MDFe_Gerar_XML(5, 1); }); };
    EXPECT_THAT(recusa(), HasSubstr("O CTRC 7 foi anulado ou substituído pelo CTRC 8"));
    banco.execute("update CTRC set CANCELADO = 'T'");
    EXPECT_THAT(recusa(), HasSubstr("O CTRC 7 foi cancelado"));
}

// Sender and recipient may be far from where another carrier brings their goods or fetches them.
TEST_F(Manifesto, NamesPostalCodesOfTheTownsWhereItIsLoadedAndUnloaded)
{
    banco.execute("update CLIENTE set ENDERECO_ENTREGA_CIDADE_IBGE = '1302603', ENDERECO_ENTREGA_CEP = '69000000' "
                  "where COD_CLIENTE in (:remetente, :destinatario)",
                  {{"remetente", alvorada}, {"destinatario", valeVerde}});
    int numero = 10;
    constexpr int ateAqui = 1, atravesDaOutraFilial = 3;
    for (const auto &[servico, rota, ceps] : {std::tuple{"Subcontratação", ateAqui, "69000000 69000000"},
                                              {"Redespacho", ateAqui, "13054000 69000000"},
                                              {"Redespacho Intermediário", ateAqui, "13054000 81170000"},
                                              {"Serviço Vinculado a Multimodal", ateAqui, "13054000 81170000"},
                                              {"NORMAL", atravesDaOutraFilial, "69000000 81170000"}}) {
        novoCtrc(++numero, {{"TIPO_SERVICO", servico}, {"COD_ROTA", rota}});
        novoManifesto(numero, {numero});
        EXPECT_EQ(linhas(QString("select CEP_CARREGAMENTO, CEP_DESCARREGAMENTO from PROC_MDFE(%1, 1)").arg(numero)),
                  QStringList(ceps)) << servico;
    }
    // On from the other branch, where an earlier manifest has brought it.
    banco.execute("update DESTINO set COD_IBGE_CIDADE = '4106902' where COD_IBGE_CIDADE = '3509502'");
    const QString cep = "select CEP_CARREGAMENTO from PROC_MDFE(11, 1)";
    EXPECT_EQ(linhas(cep), QStringList("69000000"));
    banco.execute("update CTRC set CHAVE_ACESSO = 'ESTE' where CODIGO = 11");
    banco.execute("insert into MANIFESTO_CTE (COD_MANIFESTO, COD_FILIAL, MODELO, CHAVE_CTE) "
                  "values (12, 1, 58, 'ESTE')");
    EXPECT_EQ(linhas(cep), QStringList("81170000"));
    banco.execute("update CTRC_DADOS_IMPRESSOS set DESTINATARIO_CEP = '00000000'"); // nobody knew it yet
    EXPECT_EQ(linhas("select CEP_DESCARREGAMENTO from PROC_MDFE(11, 1)"), QStringList("69000000"));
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

// Their rules are known only from what others quote: one that is wrong must not keep a lorry standing.
TEST_F(Manifesto, WhatItMayAskForIsToldAndCanBeLeftOut)
{
    novoManifesto(5, {7}, {{"CIOT", QVariant()}, {"NCM", QVariant()}});
    banco.execute("update PARAMETROS_CTRC set HAMBIENTE_CTE = 'Produção'");
    banco.execute("update VEICULO set RNTRC = '90030040'"); // another carrier's, whose name nobody has entered
    TDMCTE DMCTE;
    DMCTE.MDFe_Gerar_XML(5, 1);
    disse.answer(No).answer(Yes);
    EXPECT_FALSE(DMCTE.MDFe_ValidarXml());
    EXPECT_THAT(disse.last().toStdString(),
                testing::AllOf(HasSubstr("não teria valor fiscal"), HasSubstr("Informe o CIOT"),
                               HasSubstr("informe o NCM"), HasSubstr("confira o RNTRC e o proprietário")));
    banco.execute("update VEICULO set RNTRC = '90710001'");
    banco.execute("update PARAMETROS_CTRC set HAMBIENTE_CTE = 'Homologação'");
    EXPECT_TRUE(DMCTE.MDFe_ValidarXml());

    QDir().mkpath(Arquivos::PastaNFe());
    Paths::writeWhole(Arquivos::NFe(NotaDeTeste().chave()), NotaDeTeste().xml().toUtf8());
    DMCTE.MDFe_Gerar_XML(5, 1);
    EXPECT_EQ(DMCTE.MDFe.Manifestos[0].MDFe.prodPred.NCM, TDMCTE::NFe_NcmDoCtrc(7, 1));
    EXPECT_NE(TDMCTE::NFe_NcmDoCtrc(7, 1), "");

    banco.execute("update MANIFESTO set CIOT = '123456789012'");
    autoriza(5);
    novoManifesto(6, {7}); // the same lorry
    DMCTE.MDFe_Gerar_XML(6, 1);
    EXPECT_FALSE(DMCTE.MDFe_ValidarXml());
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("Encerre antes o manifesto 5."));
    banco.execute("update PARAMETROS_MANIFESTO set TIPO_EMISSAO = 'CONTINGENCIA'");
    DMCTE.MDFe_Gerar_XML(6, 1);
    EXPECT_FALSE(DMCTE.MDFe_ValidarXml());
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("escolha Sim: a carga segue"));
    banco.execute("update PARAMETROS_MANIFESTO set TIPO_EMISSAO = 'NORMAL'");

    // Sent all the same from another station, which got no answer, it is authorised: nothing is left to object to.
    sefaz.confere = false;
    sefaz.falha = {{"*", Sefaz::Perdida}};
    DMCTE.MDFe_Gerar_XML(6, 1);
    EXPECT_THROW(DMCTE.MDFe_Transmitir(6, 1), EBrDFeException);
    sefaz.normalizar();
    QDir(Arquivos::PastaMDFeGerados()).removeRecursively();
    DMCTE.MDFe_Gerar_XML(6, 1);
    EXPECT_TRUE(DMCTE.MDFe_ValidarXml() && DMCTE.MDFe_Transmitir(6, 1));
}

// The thirtieth day is over for the authority at the hour of the authorisation, for the rows at midnight.
TEST_F(Manifesto, ARefusalNamesTheOneThatBecameTooOldToday)
{
    Clock::Fixed relogio(QDateTime(Clock::today(), QTime(8, 0)));
    novoManifesto(5, {7});
    autoriza(5);
    relogio.moveTo(QDateTime(Clock::today().addDays(30), QTime(9, 0)));
    novoManifesto(6, {7}, {{"PLACA_VEICULO1", "SRC1A02"}});
    EXPECT_THAT(erroDe([&] { autoriza(6); }), HasSubstr("Encerre antes o manifesto 5."));
}

TEST_F(Manifesto, ARefusalNamesTheOneOfTheSameLorryWhoseAnswerGotLost)
{
    novoManifesto(5, {7});
    sefaz.falha = {{"*", Sefaz::ForaDoAr}, {"Recepcao", Sefaz::Perdida}};
    EXPECT_THAT(erroDe([&] { autoriza(5); }), HasSubstr("escolha o Tipo de emissão Contingência"));
    sefaz.normalizar();
    novoManifesto(6, {7});
    EXPECT_THAT(erroDe([&] { autoriza(6); }), HasSubstr("Pode ser o manifesto 5, que ficou sem resposta"));
}

// Whatever is chosen at the windows: the authority takes it, or the clerk reads what to do.
TEST_F(Manifesto, OfEveryKindIsTakenWholeOrRefusedInPlainWords)
{
    novoCtrc(8, {{"TOMADOR_SERVICO", "DESTINARIO"}});
    transmite(8);
    novoCtrc(9, {{"CIDADE_ENTREGA", "PORTO ALEGRE"}, {"COD_IBGE_CIDADE_ENTREGA", "4314902"}, {"UF_ENTREGA", "RS"}});
    banco.execute("insert into DESTINO (COD_DESTINO, APELIDO, CIDADE, COD_UF, COD_IBGE_CIDADE, COD_FILIAL) "
                  "values (90, 'POA', 'PORTO ALEGRE', 43, '4314902', 1)");
    banco.execute(
        "insert into ROTA (COD_ROTA, COD_ORIGEM, COD_DESTINO, COD_FILIAL_ORIGEM, COD_FILIAL_DESTINO, COD_FILIAL, "
        "DESCRICAO) values (90, 1, 90, 1, 1, 1, 'CAMPINAS - PORTO ALEGRE')");
    banco.execute("insert into SEGURADORA (CNPJ, RAZAO_SOCIAL) values ('90770007000185', 'SEM APÓLICE S/A')");
    banco.execute(
        "insert into PROPRIETARIO_VEICULO (CPF, NOME, COD_UF) values ('90770007000185', 'FROTA RIO MANSO LTDA', 31)");
    for (const char *veiculo : {"'RMS1A01', '90770007000185', '90770007'", "'RMS1A02', '90770007000185', null"})
        banco.execute(QString("insert into VEICULO (PLACA, CPF_PROPRIETARIO, RNTRC) values (%1)").arg(veiculo));

    std::mt19937 sorte(20261226);
    const auto uma = [&](const QVariantList &opcoes) { return opcoes[sorte() % opcoes.size()]; };
    const auto quase = [&](const QVariant &certa, const QVariant &errada) { return sorte() % 10 ? certa : errada; };
    const QVariant nada;
    int aceitos = 0, recusados = 0;
    for (int numero = 1; numero <= 40; ++numero) {
        const bool longe = sorte() % 2;
        const QVariantMap escolhas{{"COD_ROTA", longe ? QVariant(90) : uma({1, 3})},
                                   {"PLACA_VEICULO1", quase(uma({"SRC1A01", "JQS2B04", "RMS1A01"}), "RMS1A02")},
                                   {"PLACA_VEICULO2", quase(uma({nada, "SRC1A03", "RMS1A01"}), "RMS1A02")},
                                   {"CPF_MOTORISTA", uma({"90040050050", "90030040051"})},
                                   {"SEGURADORA_CNPJ", quase("90760006000150", uma({"90770007000185", nada}))},
                                   {"VALE_PEDAGIO_COMPROVANTE", uma({nada, "778899"})},
                                   {"VALE_PEDAGIO_CNPJ", "90720002000148"},
                                   {"VALE_PEDAGIO_VALOR", 85},
                                   {"CIOT", quase("123456789012", "1234")},
                                   {"NCM", quase("52081100", "5208")}};
        const QList<int> ctrcs[] = {{7}, {7, 8}, {8}, {7, 8}, {7}, {7, 9}, {}};
        novoManifesto(numero, ctrcs[sorte() % std::size(ctrcs)], escolhas);
        const QStringList caminho = longe == (sorte() % 10 > 0) ? QStringList{"PR", "SC"} : QStringList();
        for (int codigo = 10 * numero; const QString &uf : caminho)
            insere("MANIFESTO_PERCURSO", {{"COD_MAN_PERCURSO", ++codigo},
                                          {"COD_MANIFESTO", numero},
                                          {"COD_FILIAL", 1},
                                          {"MODELO", 58},
                                          {"UF", uf}});
        try {
            TDMCTE DMCTE;
            ASSERT_TRUE(DMCTE.MDFe_Gerar_XML(numero, 1) && DMCTE.MDFe_ValidarXml() && DMCTE.MDFe_Transmitir(numero, 1));
            ASSERT_TRUE(DMCTE.MDFe_Encerramento(numero, 1));
            ++aceitos;
        } catch (const EBrDFeException &recusa) {
            ++recusados;
            for (const char *deles : {"TAG:", "Rejeicao", "http://", "element"})
                EXPECT_THAT(recusa.what(), Not(HasSubstr(deles)));
        }
    }
    EXPECT_GT(aceitos, 5);
    EXPECT_GT(recusados, 5);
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
    EXPECT_THAT(erroDe([&] { autoriza(5); }), HasSubstr("no computador que o enviou primeiro"));
}

TEST_F(Manifesto, SentUnheardBeforeContingencyIsFoundByAnotherStation)
{
    novoManifesto(5, {7});
    sefaz.falha = {{"*", Sefaz::ForaDoAr}, {"Recepcao", Sefaz::Perdida}};
    EXPECT_THROW(autoriza(5), EBrDFeException);
    sefaz.normalizar();
    const QString enviada = doManifesto(5, "CHAVE_ACESSO");
    QDir(Arquivos::PastaMDFeGerados()).removeRecursively();
    banco.execute("update PARAMETROS_MANIFESTO set TIPO_EMISSAO = 'CONTINGENCIA'");
    EXPECT_EQ(autoriza(5), enviada);
    EXPECT_EQ(doManifesto(5, "PROTOCOLO_TRANSMISSAO"), sefaz.protocolo(enviada));
}

TEST_F(Manifesto, ThatWasRefusedIsCorrectedWhileTheAuthorityIsDown)
{
    novoManifesto(5, {7});
    const auto transmite = [] {
        TDMCTE DMCTE;
        return DMCTE.MDFe_Gerar_XML(5, 1) && DMCTE.MDFe_Transmitir(5, 1);
    };
    for (const int vez : {1, 2}) {
        sefaz.normalizar();
        sefaz.status = 225;
        EXPECT_THROW(transmite(), EBrDFeException);
        sefaz.falha["*"] = Sefaz::ForaDoAr;
        EXPECT_TRUE(TDMCTE().MDFe_PodeAlterar(doManifesto(5, "CHAVE_ACESSO"))) << vez;
        EXPECT_TRUE(TDMCTE().MDFe_CarregarXml(5, 1)) << "its draft can be looked at";
        if (vez == 2) EXPECT_THROW(transmite(), EBrDFeException);
    }
    EXPECT_FALSE(TDMCTE().MDFe_PodeAlterar(doManifesto(5, "CHAVE_ACESSO"))) << "the last one may have arrived";
    sefaz.normalizar();
    EXPECT_TRUE(transmite());
}

TEST_F(Manifesto, PrintedInContingencyKeepsItsKeyWhenTheMonthEnds)
{
    banco.execute("update PARAMETROS_MANIFESTO set TIPO_EMISSAO = 'CONTINGENCIA'");
    const QDate hoje = Clock::today(), ultimo(hoje.year(), hoje.month(), hoje.daysInMonth());
    novoManifesto(5, {7}, {{"DATA_VIAGEM", ultimo.addDays(2)}});
    const auto chaveDe = [this](QDate dia) {
        const Clock::Fixed relogio(dia);
        EXPECT_TRUE(TDMCTE().MDFe_Gerar_XML(5, 1));
        return doManifesto(5, "CHAVE_ACESSO");
    };
    const QString impressa = chaveDe(ultimo);
    EXPECT_EQ(chaveDe(ultimo.addDays(2)), impressa);
}

TEST_F(Manifesto, ForTomorrowsTripIsIssuedToday)
{
    novoManifesto(5, {7}, {{"DATA_VIAGEM", Clock::today().addDays(1)}});
    TDMCTE DMCTE;
    DMCTE.MDFe_Gerar_XML(5, 1);
    EXPECT_EQ(DMCTE.MDFe.Manifestos[0].MDFe.Ide.dhEmi.date(), Clock::today());
}

// Whose answer got lost in the evening, perhaps the year's last. In Manaus that is the authority's next day.
TEST_F(Manifesto, ForTomorrowsTripIsFoundAtTheAuthorityByAnotherStation)
{
    const QDate hoje = Clock::today();
    Clock::Fixed relogio(QDateTime({hoje.year(), hoje.month(), hoje.daysInMonth()}, {23, 30}));
    novoCtrc(8);
    transmite(8);
    novoManifesto(5, {8}, {{"DATA_VIAGEM", Clock::today().addDays(1)}});
    sefaz.falha = {{"*", Sefaz::ForaDoAr}, {"Recepcao", Sefaz::Perdida}};
    EXPECT_THROW(autoriza(5), EBrDFeException);
    sefaz.normalizar();
    sefazNoFuso(-2);
    const QString chave = doManifesto(5, "CHAVE_ACESSO");
    QDir(Arquivos::PastaMDFeGerados()).removeRecursively();
    relogio.moveTo(Clock::now().addDays(1));
    EXPECT_EQ(autoriza(5), chave);
    EXPECT_EQ(doManifesto(5, "PROTOCOLO_TRANSMISSAO"), sefaz.protocolo(chave));
    EXPECT_EQ(doManifesto(5, "DATA_IMPRESSAO"), Clock::today().addDays(-1).toString(Qt::ISODate)); // how old it is
}

// A full load's NCM is told by the shipper's invoice, which may be on the first computer only.
TEST_F(Manifesto, IsFoundAtTheAuthorityWithoutTheInvoicesFile)
{
    const QString nota = Arquivos::NFe(NotaDeTeste().chave());
    QDir().mkpath(Arquivos::PastaNFe());
    Paths::writeWhole(nota, NotaDeTeste().xml().toUtf8());
    novoManifesto(5, {7}, {{"NCM", QVariant()}});
    sefaz.falha = {{"*", Sefaz::ForaDoAr}, {"Recepcao", Sefaz::Perdida}};
    EXPECT_THROW(autoriza(5), EBrDFeException);
    sefaz.normalizar();
    const QString chave = doManifesto(5, "CHAVE_ACESSO");
    QDir(Arquivos::PastaMDFeGerados()).removeRecursively();
    QFile::remove(nota);
    EXPECT_EQ(autoriza(5), chave);
    EXPECT_EQ(doManifesto(5, "PROTOCOLO_TRANSMISSAO"), sefaz.protocolo(chave));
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

TEST_F(Manifesto, ThatTheTaxOfficeHasClosedIsClosedHereToo)
{
    const QDate dia = Clock::today();
    novoManifesto(5, {7});
    const QString chave = autoriza(5);
    TDMCTE DMCTE;
    EXPECT_TRUE(DMCTE.MDFe_Encerramento(5, 1));
    sefaz.responde = {{"RecepcaoEvento", 609}};
    banco.execute("update MANIFESTO set PROTOCOLO_ENCERRAMENTO = null");
    EXPECT_THROW(TDMCTE().MDFe_Cancelar(5, 1, "O MOTORISTA ADOECEU HOJE"), EBrDFeException);
    EXPECT_NE(doManifesto(5, "PROTOCOLO_ENCERRAMENTO"), "");

    const Clock::Fixed amanha(dia.addDays(1));
    for (const auto &[evento, quando] : {std::pair{"310112", dia}, {"990112", Clock::today()}}) { // its own; unknown
        sefaz.aoResponder = [evento](const QString &, QString &resposta) { resposta.replace("110112", evento); };
        for (const auto passo : {&TDMCTE::MDFe_Consulta_Protocolo, &TDMCTE::MDFe_Encerramento}) {
            banco.execute("update MANIFESTO set PROTOCOLO_ENCERRAMENTO = null, DATA_ENCERRAMENTO = null");
            EXPECT_TRUE((DMCTE.*passo)(5, 1));
            EXPECT_EQ(doManifesto(5, "PROTOCOLO_ENCERRAMENTO"), sefaz.protocolo(chave));
            EXPECT_EQ(doManifesto(5, "DATA_ENCERRAMENTO"), quando.toString(Qt::ISODate));
        }
    }
    const Clock::Fixed tarde(dia.addMonths(7));
    sefaz.responde["ConsultaProtocolo"] = 731; // too old to be asked for
    banco.execute("update MANIFESTO set PROTOCOLO_ENCERRAMENTO = null");
    EXPECT_TRUE(TDMCTE().MDFe_Encerramento(5, 1));
    EXPECT_NE(doManifesto(5, "PROTOCOLO_ENCERRAMENTO"), "");
}

// The next load's question names "Verificar", wherever the clerk sits.
TEST_F(Manifesto, ThatWasClosedElsewhereIsFoundClosedWithoutItsFile)
{
    novoManifesto(5, {7});
    const auto semArquivos = [] {
        for (const QString &pasta : {Arquivos::PastaMDFeTransmitidos(), Arquivos::PastaMDFeGerados()})
            QDir(pasta).removeRecursively();
    };
    const auto verifica = [] { return TDMCTE().MDFe_Consulta_Protocolo(5, 1); };
    sefaz.falha = {{"*", Sefaz::ForaDoAr}, {"Recepcao", Sefaz::Perdida}};
    EXPECT_THROW(autoriza(5), EBrDFeException);
    sefaz.normalizar();
    semArquivos();
    EXPECT_FALSE(verifica());
    EXPECT_THAT(disse.last(), Contem("Use \"Transmitir\" para recuperá-lo"));
    EXPECT_THAT(erroDe([] { TDMCTE().MDFe_Encerramento(5, 1); }), HasSubstr("Transmita-o"));
    autoriza(5);
    EXPECT_TRUE(TDMCTE().MDFe_Encerramento(5, 1));
    banco.execute("update MANIFESTO set PROTOCOLO_ENCERRAMENTO = null, DATA_ENCERRAMENTO = null");
    semArquivos();
    EXPECT_TRUE(verifica());
    EXPECT_EQ(doManifesto(5, "DATA_ENCERRAMENTO"), Clock::today().toString(Qt::ISODate));
}

TEST_F(Manifesto, ThatWasRefusedHereAndSentElsewhereIsFoundClosedToo)
{
    novoManifesto(5, {7});
    sefaz.status = 225;
    EXPECT_THROW(autoriza(5), EBrDFeException);
    sefaz.status = 0;
    const QString chave = doManifesto(5, "CHAVE_ACESSO");
    const QString recusado = Arquivos::MDFe(Arquivos::PastaMDFeGerados(), chave);
    const QByteArray texto = contentOf(recusado);
    banco.execute("update MANIFESTO set CIOT = '210987654321'");
    ASSERT_EQ(autoriza(5), chave);
    EXPECT_TRUE(TDMCTE().MDFe_Encerramento(5, 1));
    banco.execute("update MANIFESTO set PROTOCOLO_ENCERRAMENTO = null");
    QFile::remove(arquivo(chave));
    Paths::writeWhole(recusado, texto); // as this station has it
    EXPECT_TRUE(TDMCTE().MDFe_Consulta_Protocolo(5, 1)) << qPrintable(disse.last());
    EXPECT_NE(doManifesto(5, "PROTOCOLO_ENCERRAMENTO"), "");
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

TEST_F(Manifesto, IsCancelledWithinADayWhereverTheAuthorityStands)
{
    int numero = 0;
    for (const int fuso : {-5, -1}) {
        sefazNoFuso(fuso);
        for (const int minutos : {-10, 10}) {
            ++numero; // the second one's lorry stays on its way
            novoManifesto(numero, {7}, {{"PLACA_VEICULO1", numero == 2 ? "SRC1A02" : "SRC1A01"}});
            autoriza(numero);
            const Clock::Fixed depois(Clock::now().addSecs(24 * 3600 + 60 * minutos));
            const std::string erro = erroDe([&] { TDMCTE().MDFe_Cancelar(numero, 1, "O MOTORISTA ADOECEU HOJE"); });
            EXPECT_THAT(erro, HasSubstr(minutos < 0 ? "nothing was thrown" : "24 horas")) << fuso;
        }
    }
}

TEST_F(Manifesto, WhoseCancellationGotThroughUnheardIsFoundCancelledTheNextDay)
{
    const QDate dia = Clock::today();
    novoManifesto(5, {7});
    autoriza(5);
    TDMCTE DMCTE;
    const auto cancela = [&] { return DMCTE.MDFe_Cancelar(5, 1, "O MOTORISTA ADOECEU HOJE"); };
    sefaz.falha = {{"RecepcaoEvento", Sefaz::Perdida}, {"ConsultaProtocolo", Sefaz::ForaDoAr}};
    EXPECT_THROW(cancela(), EBrDFeException);
    const Clock::Fixed depois(dia.addDays(2));
    EXPECT_THROW(cancela(), EBrDFeException); // as long as nobody can tell
    sefaz.normalizar();
    EXPECT_TRUE(cancela());
    EXPECT_EQ(doManifesto(5, "DATA_CANCELAMENTO"), dia.toString(Qt::ISODate));
}

TEST_F(Manifesto, APickedFileMustBeItsOwn)
{
    novoManifesto(5, {7});
    const QString outra = autoriza(5);
    novoManifesto(6, {7}, {{"PLACA_VEICULO1", "SRC1A02"}});
    const QString propria = banco.folder() + "guardado.xml";
    QFile::rename(arquivo(autoriza(6)), propria);
    banco.execute("update MANIFESTO set MDFE_DESTINO = null"); // as of those that an older version has sent
    sefaz.esquecerPedidos();

    TDMCTE DMCTE;
    FileDialog::Script arquivos;
    EXPECT_FALSE(DMCTE.MDFe_Encerramento(6, 1));
    arquivos.answer(arquivo(outra)).answer(propria);
    EXPECT_THROW(DMCTE.MDFe_Cancelar(6, 1, "VIAGEM NAO SERA REALIZADA"), EBrMDFeException);
    EXPECT_EQ(sefaz.pedidos(), "");
    EXPECT_TRUE(DMCTE.MDFe_Cancelar(6, 1, "VIAGEM D'OESTE NAO SERA REALIZADA"));
    EXPECT_EQ(doManifesto(6, "MOTIVO_CANCELAMENTO"), "VIAGEM D'OESTE NAO SERA REALIZADA");

    for (const auto &[numero, filial] : {std::pair{6, 1}, {55, 1}, {5, 2}}) // slips of the finger
        EXPECT_THROW(
            DMCTE.MDFe_Encerramento_pelo_protocolo({numero, filial, 41, 4106902, outra, sefaz.protocolo(outra)}),
            EBrMDFeException);
    DMCTE.MDFe_Encerramento_pelo_protocolo({5, 1, 41, 4106902, outra, sefaz.protocolo(outra)});
    EXPECT_EQ(doManifesto(5, "COD_USUARIO_ENCERRAMENTO"), "201");
}

TEST_F(Manifesto, AnotherProgramsIsClosedAndLeavesOursWithItsNumberOpen)
{
    novoManifesto(5, {7});
    const QString deles = autoriza(5);
    for (const char *nossa : {"null", "'35'"}) { // whether ours has been sent or not
        banco.execute("update MANIFESTO set SERIE = '2', CHAVE_ACESSO = " + QString(nossa));
        TDMCTE().MDFe_Encerramento_pelo_protocolo({5, 1, 41, 4106902, deles, sefaz.protocolo(deles)});
        EXPECT_EQ(doManifesto(5, "PROTOCOLO_ENCERRAMENTO"), "");
    }
}

TEST_F(Manifesto, TheOneThatARestoredDatabaseLostIsNotTakenForTheNextAndCanBeClosed)
{
    novoManifesto(5, {7});
    const QString perdida = autoriza(5);
    banco.execute("delete from MANIFESTO_CTE"); // typed anew, for another lorry
    banco.execute("update MANIFESTO set PROTOCOLO_TRANSMISSAO = null, CHAVE_ACESSO = null, MDFE_PLACA1 = null, "
                  "PLACA_VEICULO1 = 'SRC1A02'");
    TDMCTE DMCTE;
    for (int vez = 0; vez < 2; ++vez) {
        EXPECT_TRUE(DMCTE.MDFe_Gerar_XML(5, 1));
        EXPECT_THAT(erroDe([&] { DMCTE.MDFe_Transmitir(5, 1); }), HasSubstr("faça outro"));
        EXPECT_EQ(doManifesto(5, "PROTOCOLO_TRANSMISSAO"), "");
    }
    DMCTE.MDFe_Encerramento_pelo_protocolo({5, 1, 41, 4106902, perdida, sefaz.protocolo(perdida)});
    novoManifesto(6, {7});
    autoriza(6);
    EXPECT_EQ(disse.texts(), QStringList());
}
