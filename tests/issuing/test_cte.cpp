#include "correio.h"

#include "../dfe/oficiais.h"
#include "app/forms/ConfirmarExcluir.h"
#include "dfe/chave.h"
#include "issuing/Arquivos.h"
#include "ui/files.h"

using testing::HasSubstr;

namespace {

std::string texto(const QString &arquivo) { return TextoDoArquivo(arquivo).toStdString(); }

} // namespace

TEST_F(Emissao, EveryRegimeAndPayerGivesAValidDocument)
{
    EXIGE_ESQUEMAS();
    banco.execute("update USUARIO set NOME = 'MARIA APARECIDA DOS SANTOS OLIVEIRA' where COD_USUARIO = 201");
    banco.execute("update REGIME_TRIBUTACAO set DESCRICAO = 'Simples Nacional ' where CODIGO_REGIME_TRIBUTACAO = 1");
    const struct
    {
        QVariantMap ctrc;
        const char *esperado;
        bool partilha = false;
    } pagadores[] = {
        {{}, "<indIEToma>1</indIEToma><toma3><toma>0<"},
        {{{"TOMADOR_SERVICO", QVariant()}, {"CIF_FOB", "F"}}, "<indIEToma>1</indIEToma><toma3><toma>3<"},
        {{{"TOMADOR_SERVICO", "DESTINARIO"}, {"COD_CLIENTE_DESTINO", marina}},
         "<indIEToma>9</indIEToma><toma3><toma>3<",
         true},
        {{{"TOMADOR_SERVICO", "EXPEDIDOR"}, {"COD_CLIENTE_REDESPACHO", boaSerra}},
         "<indIEToma>1</indIEToma><toma3><toma>1<"},
        {{{"TOMADOR_SERVICO", "RECEBEDOR"}, {"COD_CONSIGNATARIO", marina}}, "<indIEToma>2</indIEToma><toma3><toma>2<"}};
    const struct
    {
        int regime, aliquota;
        const char *esperado;
    } impostos[] = {{1, 12, "<ICMS90><CST>90</CST><vBC>250.00</vBC><pICMS>12.00</pICMS><vICMS>30.00<"},
                    {2, 12, "<ICMS00><CST>00</CST><vBC>250.00</vBC><pICMS>12.00</pICMS><vICMS>30.00<"},
                    {3, 0, "<ICMS45><CST>40</CST></ICMS45>"}};
    TDMCTE DMCTE;
    int numero = 0;
    for (const auto &imposto : impostos) {
        banco.execute("update REGISTRO set CODIGO_REGIME_TRIBUTACAO = :regime", {{"regime", imposto.regime}});
        for (auto pagador : pagadores) {
            pagador.ctrc["ALIQUOTA"] = imposto.aliquota;
            novoCtrc(++numero, pagador.ctrc);
            ASSERT_TRUE(DMCTE.CTe_GerarXml(numero, 1));
            DMCTE.CTe_ValidarXml();
            const QString xml = DMCTE.Cte.Conhecimentos[0].XMLOriginal();
            EXPECT_THAT(xml.toStdString(), testing::AllOf(HasSubstr(pagador.esperado), HasSubstr(imposto.esperado)));
            EXPECT_EQ(xml.contains("<ICMSUFFim>"), pagador.partilha) << numero;
            EXPECT_EQ(xml.contains("optante pelo Simples"), imposto.regime == 1);
        }
    }
}

TEST_F(Emissao, EveryKindOfBillGivesAValidDocument)
{
    EXIGE_ESQUEMAS();
    const QString nosso = ComporChaveAcesso(35, Sefaz::cnpjDaDemonstracao, 1, QDate(2023, 5, 1), 9, 1, 10203040, 57);
    const QString doCliente = NotaDeTeste().chave();
    const QString doExpedidor = ComporChaveAcesso(35, "90740004000107", 1, QDate(2023, 5, 1), 9, 1, 10203040, 57);
    const QString naoContribuinte = "9075000500012401";
    const QString daFilialDele = ComporChaveAcesso(41, "90740004000280", 1, QDate(2023, 5, 1), 9, 1, 10203040, 57);
    const struct
    {
        QVariantMap ctrc;
        QString esperado;
    } casos[] = {
        {{{"SERIE_CTRC", "U"}, {"OBS", "ENTREGAR À TARDE\r\nPORTÃO 2 & <3>"}}, "<serie>1</serie>"},
        {{}, "<Comp><xNome>DESPACHO</xNome><vComp>8.00</vComp></Comp><Comp><xNome>FRETE PESO POR</xNome>"},
        {{{"OBS", QString(3000, u'X')}, {"IMPOSTO_TEXTO_IMPRESSAO", "ART 1"}}, "X;ART 1</xObs>"},
        {{{"TIPO_CTRC", "COMPLEMENTO"}, {"CHAVE_ACESSO_CTE_COMPLEMENTADO", nosso}}, "<infCteComp><chCTe>" + nosso},
        {{{"TIPO_CTRC", "ANULAÇÃO"}, {"ANULAR_CHAVE", nosso}, {"ANULAR_DATA", QDate(2023, 5, 2)}},
         "<dEmi>2023-05-02</dEmi></infCteAnu>"},
        {{{"TIPO_CTRC", "SUBSTITUIÇÃO"},
          {"ANULAR_CHAVE", nosso},
          {"CHAVE_ANULACAO", nosso},
          {"ANULAR_TOMADOR", "DESTINARIO"}},
         "<refCteAnu>" + nosso + "</refCteAnu><indAlteraToma>1<"},
        {{{"TIPO_CTRC", "SUBSTITUIÇÃO"},
          {"ANULAR_CHAVE", nosso},
          {"CHAVE_ANULACAO", doCliente},
          {"TOMADOR_SERVICO", "EXPEDIDOR"},
          {"COD_CLIENTE_REDESPACHO", boaSerra},
          {"ANULAR_TOMADOR", "REDESPACHO"}}, // his other name
         "<refNFe>" + doCliente + "</refNFe></tomaICMS></infCteSub>"},
        {{{"TIPO_CTRC", "SUBSTITUIÇÃO"},
          {"ANULAR_CHAVE", nosso},
          {"CHAVE_ANULACAO", nosso},
          {"ANULAR_DATA", QDate(2023, 5, 2)}},
         ";Este documento substitui o CT-e 9 de 02/05/2023 em virtude de "},
        // The previous carrier pays, and stands there already as the dispatcher.
        {{{"TIPO_SERVICO", "Redespacho Intermediário"},
          {"CTRC_DOC_ANTERIOR_CHAVE", doExpedidor},
          {"TOMADOR_SERVICO", "EXPEDIDOR"},
          {"COD_CLIENTE_REDESPACHO", boaSerra},
          {"COD_CONSIGNATARIO", marina}},
         "<docAnt><emiDocAnt><CNPJ>90740004000107</CNPJ><IE>"},
        // Or another of its branches had issued that CT-e, whose registration nobody here knows.
        {{{"TIPO_SERVICO", "Subcontratação"},
          {"CTRC_DOC_ANTERIOR_CHAVE", daFilialDele},
          {"TOMADOR_SERVICO", "EXPEDIDOR"},
          {"COD_CLIENTE_REDESPACHO", boaSerra}},
         "<docAnt><emiDocAnt><CNPJ>90740004000280</CNPJ><xNome>"},
        {{{"TIPO_SERVICO", "Serviço Vinculado a Multimodal"},
          {"CTRC_DOC_ANTERIOR_CHAVE", doExpedidor},
          {"TOMADOR_SERVICO", "EXPEDIDOR"},
          {"COD_CLIENTE_REDESPACHO", boaSerra},
          {"COD_CONSIGNATARIO", marina}},
         "<infServVinc><infCTeMultimodal><chCTeMultimodal>" + doExpedidor},
        // A person who sends on his own account leaves the state of delivery nothing.
        {{{"COD_CLIENTE_ORIGEM", marina},
          {"CIDADE_ENTREGA", "PORTO ALEGRE"},
          {"COD_IBGE_CIDADE_ENTREGA", "4314902"},
          {"UF_ENTREGA", "RS"}},
         "<ICMSUFFim><vBCUFFim>0.00<"},
        // A receiver who pays, and no ICMS himself, leaves it its part.
        {{{"TOMADOR_SERVICO", "RECEBEDOR"}, {"COD_CONSIGNATARIO", naoContribuinte}}, "<ICMSUFFim><vBCUFFim>250.00<"},
        // The tax of a service that begins in another state is that state's.
        {{{"COD_CFOP", 6932}, {"UF_COLETA", "RJ"}, {"COD_IBGE_CIDADE_COLETA", "3304557"}},
         "<ICMSOutraUF><CST>90</CST><vBCOutraUF>250.00</vBCOutraUF><pICMSOutraUF>12.00<"},
        // A previous carrier that is registered as exempt is named without a registration.
        {{{"TIPO_SERVICO", "Subcontratação"},
          {"CTRC_DOC_ANTERIOR_CHAVE", doExpedidor},
          {"CTRC_DOC_ANTERIOR_IE", "ISENTO"},
          {"TOMADOR_SERVICO", "EXPEDIDOR"},
          {"COD_CLIENTE_REDESPACHO", boaSerra}},
         "<docAnt><emiDocAnt><CNPJ>90740004000107</CNPJ><xNome>"}};
    banco.execute("update CLIENTE set NOMEFANTASIA = '-'");
    banco.execute("update CLIENTE set INSCRICAO = 'N CONTRIBUINTE' where COD_CLIENTE = :este",
                  {{"este", naoContribuinte}});
    TDMCTE DMCTE;
    int numero = 0;
    for (const auto &caso : casos) {
        novoCtrc(++numero, caso.ctrc);
        if (numero % 2) banco.execute("update NOTAS_FISCAIS_CTRC set NOTA_CHAVE_NFE = null");
        DMCTE.CTe_GerarXml(numero, 1);
        DMCTE.CTe_ValidarXml();
        EXPECT_THAT(DMCTE.Cte.Conhecimentos[0].XMLOriginal().toStdString(), HasSubstr(caso.esperado.toStdString()));
    }
}

TEST_F(Emissao, AnAuthorisedBillIsRecordedFiledSharedAndNeverRebuilt)
{
    QDir().mkpath(banco.folder() + "rede");
    banco.execute("update FILIAL set PASTA_XML_COMPARTILHADOS = 'rede'");
    novoCtrc(7);
    const QString chave = transmite(7);
    EXPECT_EQ(disse.texts(), QStringList());
    EXPECT_EQ(doCtrc(7, "PROTOCOLO_TRANSMISSAO"), sefaz.protocolo(chave));
    EXPECT_THAT(texto(transmitido(chave)), HasSubstr("<protCTe"));
    for (const QString &arquivo : {transmitido(chave, "pdf"), Paths::real("rede/" + chave + "-cte.pdf")})
        EXPECT_TRUE(QFile::exists(arquivo)) << qPrintable(arquivo);
    EXPECT_FALSE(QFile::exists(Paths::real("cte/GERADOS/" + chave + "-cte.xml")));
    EXPECT_EQ(mostrados.size(), 1u);

    // Another station has only the shared copy, and its settings have changed meanwhile.
    banco.execute("update PARAMETROS_CTRC set TIPO_EMISSAO = 'teSVCRS'");
    QFile::remove(transmitido(chave));
    sefaz.esquecerPedidos();
    EXPECT_EQ(transmite(7), chave);
    EXPECT_EQ(sefaz.pedidos(), "");
    EXPECT_TRUE(QFile::exists(transmitido(chave)));
}

TEST_F(Emissao, ABillIsSharedAndSoughtInItsOwnBranchsFolder)
{
    for (const char *pasta : {"rede1", "rede2"}) QDir().mkpath(banco.folder() + pasta);
    banco.execute("update FILIAL set PASTA_XML_COMPARTILHADOS = 'rede' || COD_FILIAL");
    novoCtrc(7, {{"COD_FILIAL", 2}, {"COD_CFOP", 6932}});
    const QString chave = transmite(7, 2); // from branch 1
    for (const char *tipo : {"xml", "pdf"}) {
        EXPECT_TRUE(QFile::exists(Paths::real("rede2/" + chave + "-cte." + tipo)));
        EXPECT_FALSE(QFile::exists(Paths::real("rede1/" + chave + "-cte." + tipo)));
    }
    QFile::remove(transmitido(chave));
    EXPECT_TRUE(TDMCTE().CarregarXml(7, 2)) << "at another station";
}

TEST_F(Emissao, TheBranchsAccountantMayFetchItsCTes)
{
    banco.execute("update CONTABILIDADE set DATA_FIM = current_date - 1");
    banco.execute("insert into CONTABILIDADE (COD_CONTABILIDADE, FILIAL, CNPJ) values (2, 1, '90740004000107')");
    int numero = 7;
    novoCtrc(numero);
    EXPECT_THAT(texto(transmitido(transmite(numero))), HasSubstr("<autXML><CNPJ>90740004000107</CNPJ></autXML>"));

    for (const char *outro : {"90720002000148", "90740004000108"}) { // he sends something himself; a wrong digit
        banco.execute("update CONTABILIDADE set CNPJ = :outro where FILIAL = 1", {{"outro", outro}});
        novoCtrc(++numero);
        EXPECT_THAT(texto(transmitido(transmite(numero))), Not(HasSubstr("<autXML>")));
    }
}

TEST_F(Emissao, WhatIsMissingIsToldInTheClerksWords)
{
    const QString inicial = ComporChaveAcesso(35, "90770007000185", 1, QDate(2023, 5, 1), 9, 1, 10203040, 57);
    const struct
    {
        QVariantMap ctrc;
        const char *comando, *diz;
    } casos[] = {
        {{{"COD_IBGE_CIDADE_ENTREGA", QVariant()}}, "", "Informe as cidades da coleta e da entrega"},
        {{{"TIPO_SERVICO", "Redespacho"}}, "", "Informe a chave do CT-e anterior, na página"},
        {{{"TIPO_CTRC", "COMPLEMENTO"}}, "", "com o botão Compl"},
        {{{"TIPO_CTRC", "ANULAÇÃO"}}, "", "Informe a Chave do CT-e Inicial"},
        {{{"TIPO_CTRC", "SUBSTITUIÇÃO"}, {"ANULAR_CHAVE", inicial}}, "", "Informe a Chave da Anulação"},
        {{}, "delete from NOTAS_FISCAIS_CTRC where COD_CTRC = :ctrc", "Informe as notas fiscais do CTRC"},
        {{},
         "insert into NOTAS_FISCAIS_CTRC (CODIGO, COD_CTRC, COD_FILIAL_CTRC, NUM_NOTA) values (2, :ctrc, 1, '88')",
         "Informe a chave da nota 88"},
        {{},
         "update CTRC_DADOS_IMPRESSOS set ESPECIE = null, NATUREZA_CARGA = null where COD_CTRC = :ctrc",
         "Informe a espécie da mercadoria"},
        {{},
         "update CTRC_DADOS_IMPRESSOS set REMETENTE_END_NUMERO = null, REMETENTE_BAIRRO = '' where COD_CTRC = :ctrc",
         "No cadastro do remetente falta o número, o bairro"},
        {{},
         "update FILIAL set NUMERO = null, INSCRICAO = null where COD_FILIAL = iif(:ctrc > 0, 1, 0)",
         "No cadastro da filial falta o número, a inscrição estadual"}};
    TDMCTE DMCTE;
    int numero = 0;
    for (const auto &caso : casos) {
        novoCtrc(++numero, caso.ctrc);
        if (*caso.comando) banco.execute(caso.comando, {{"ctrc", numero}});
        DMCTE.CTe_GerarXml(numero, 1);
        EXPECT_THAT(erroDe([&] { DMCTE.CTe_ValidarXml(); }), HasSubstr(caso.diz));
        EXPECT_EQ(doCtrc(numero, "CHAVE_ACESSO"), "") << "it may be corrected, also without a line";
    }
    banco.execute("update REGISTRO set CODIGO_REGIME_TRIBUTACAO = null"); // as in a new installation
    EXPECT_THAT(erroDe([&] { DMCTE.CTe_GerarXml(1, 1); }), HasSubstr("Informe o regime de tributação da empresa"));
}

TEST_F(Emissao, ABillTypedByAClockThatIsAheadIsIssuedNow)
{
    const Clock::Fixed agora(QDateTime(Clock::today(), QTime(0, 1)));
    novoCtrc(7, {{"HORA_CADASTRO", QTime(1, 0)}}); // in São Paulo; this station is in Cuiabá
    TDMCTE DMCTE;
    ASSERT_TRUE(DMCTE.CTe_GerarXml(7, 1));
    DMCTE.CTe_ValidarXml();
    ASSERT_TRUE(DMCTE.CTe_Transmitir(7, 1));
    EXPECT_EQ(DMCTE.Cte.Conhecimentos[0].CTe.ide.dhEmi.time(), QTime(0, 1));
}

TEST_F(Emissao, WhatWasSentUnheardKeepsItsHourWhereAnotherClockIsBehind)
{
    Clock::Fixed agora(QDateTime(Clock::today(), QTime(0, 5)));
    novoCtrc(7);
    sefaz.falha = {{"Recepcao", Sefaz::Perdida}, {"ConsultaProtocolo", Sefaz::ForaDoAr}};
    EXPECT_THROW(transmite(7), EBrDFeException);
    sefaz.normalizar();
    QDir(Paths::real("cte/GERADOS")).removeRecursively(); // at another station
    agora.moveTo(QDateTime(Clock::today(), QTime(0, 2)));
    EXPECT_NO_THROW(transmite(7));
    EXPECT_EQ(doCtrc(7, "PROTOCOLO_TRANSMISSAO"), sefaz.protocolo(doCtrc(7, "CHAVE_ACESSO")));
}

TEST_F(Emissao, ABillWhoseCTeNeverLeftWaitsForNobody)
{
    novoCtrc(7, {{"DATA_CADASTRO", Clock::today().addDays(-1)}, {"HORA_CADASTRO", QTime(23, 59)}});
    TDMCTE DMCTE;
    DMCTE.Cte.OnTransmit = [](auto...) { return TBrDFe::Transmissao{{}, 0, 12029}; }; // no connection
    DMCTE.CTe_GerarXml(7, 1);
    EXPECT_THROW(DMCTE.CTe_Transmitir(7, 1), EBrDFeException);
    EXPECT_EQ(doCtrc(7, "CHAVE_ACESSO"), "");
    transmite(7); // prepared last night, it is issued now and not at this evening's hour
}

TEST_F(Emissao, WhatMayHaveArrivedIsNotChangedBeforeTheAuthorityWasAsked)
{
    novoCtrc(7);
    const auto pode = [this] { return TDMCTE().CTe_PodeAlterar(doCtrc(7, "CHAVE_ACESSO")); };
    sefaz.status = 225;
    EXPECT_THROW(transmite(7), EBrDFeException);
    EXPECT_TRUE(pode());
    EXPECT_TRUE(TDMCTE().CarregarXml(7, 1)) << "its draft can be looked at";
    sefaz.normalizar();
    sefaz.falha["Recepcao"] = Sefaz::ForaDoAr; // who knows whether it has arrived
    EXPECT_THROW(transmite(7), EBrDFeException);
    sefaz.falha["*"] = Sefaz::ForaDoAr;
    EXPECT_FALSE(pode());
    sefaz.normalizar();
    transmite(7);
    EXPECT_FALSE(pode());
}

TEST_F(Emissao, AStoppedServiceLeavesTheBillFree)
{
    novoCtrc(7);
    sefaz.responde["*"] = 108;
    EXPECT_THROW(transmite(7), EBrDFeException);
    EXPECT_TRUE(TDMCTE().CTe_PodeAlterar(doCtrc(7, "CHAVE_ACESSO")));
    banco.execute("update PARAMETROS_CTRC set TIPO_EMISSAO = 'teSVCRS'");
    transmite(7);
    EXPECT_EQ(disse.texts(), QStringList()) << "nothing can be authorised twice";
}

// Somebody has forgotten to go back to the normal way.
TEST_F(Emissao, AContingencyThatIsOverLeavesTheBillFree)
{
    novoCtrc(7);
    banco.execute("update PARAMETROS_CTRC set TIPO_EMISSAO = 'teSVCRS'");
    sefaz.responde["SVC/Recepcao"] = sefaz.responde["SVC/ConsultaProtocolo"] = 114;
    EXPECT_THROW(transmite(7), EBrDFeException);
    banco.execute("update PARAMETROS_CTRC set TIPO_EMISSAO = 'teNormal'");
    transmite(7);
    EXPECT_EQ(disse.texts(), QStringList()) << "nothing can be authorised twice";
}

// The state's own had taken it before it fell silent, and nobody else does.
TEST_F(Emissao, WhatMayBeAuthorisedIsNotChangedAfterAnotherAuthorityWasTriedInVain)
{
    constexpr int contingenciaEncerrada = 114, naoHabilitado = 203;
    int numero = 0;
    for (const auto &[deQuemAtende, resposta, recusa] : {std::tuple{Sefaz::Nenhuma, contingenciaEncerrada, 0},
                                                         {Sefaz::ForaDoAr, 0, 0},
                                                         {Sefaz::Nenhuma, 0, naoHabilitado}}) {
        novoCtrc(++numero);
        banco.execute("update PARAMETROS_CTRC set TIPO_EMISSAO = 'teNormal'");
        sefaz.falha = {{"Recepcao", Sefaz::Perdida}, {"ConsultaProtocolo", Sefaz::ForaDoAr}};
        EXPECT_THROW(transmite(numero), EBrDFeException);
        banco.execute("update PARAMETROS_CTRC set TIPO_EMISSAO = 'teSVCRS'");
        sefaz.falha["SVC/Recepcao"] = deQuemAtende;
        sefaz.responde["SVC/Recepcao"] = resposta;
        sefaz.status = recusa;
        disse.answer(Message::Answer::Yes);
        EXPECT_THROW(transmite(numero), EBrDFeException);
        EXPECT_FALSE(TDMCTE().CTe_PodeAlterar(doCtrc(numero, "CHAVE_ACESSO"))) << numero;
        sefaz.normalizar();
        EXPECT_FALSE(TDMCTE().CTe_PodeAlterar(doCtrc(numero, "CHAVE_ACESSO"))) << numero;
        EXPECT_THAT(disse.last(), Contem("já recebeu"));
    }
}

TEST_F(Emissao, WhatWasAuthorisedUnheardInAContingencyIsFoundWhenThatIsOver)
{
    novoCtrc(7);
    banco.execute("update PARAMETROS_CTRC set TIPO_EMISSAO = 'teSVCRS'");
    sefaz.falha = {{"SVC/Recepcao", Sefaz::Perdida}, {"SVC/ConsultaProtocolo", Sefaz::ForaDoAr}};
    EXPECT_THROW(transmite(7), EBrDFeException);
    sefaz.normalizar();
    for (const char *servico : {"Recepcao", "RetRecepcao", "ConsultaProtocolo"})
        sefaz.responde[QString("SVC/") + servico] = 114;
    banco.execute("update PARAMETROS_CTRC set TIPO_EMISSAO = 'teNormal'");
    EXPECT_EQ(transmite(7), sefaz.autorizados().value(0));
    EXPECT_EQ(sefaz.autorizados().size(), 1);
}

TEST_F(Emissao, ARefusalIsToldThoughAnEarlierSendingGotNoAnswer)
{
    novoCtrc(7);
    sefaz.falha["*"] = Sefaz::ForaDoAr;
    EXPECT_THAT(erroDe([&] { transmite(7); }), HasSubstr("Repita-o daqui a pouco"));
    sefaz.normalizar();
    sefaz.status = 225;
    EXPECT_THAT(erroDe([&] { transmite(7); }), testing::AllOf(HasSubstr("225"), Not(HasSubstr("daqui a pouco"))));
}

TEST_F(Emissao, ADeniedNumberIsSpentAndItsBillIsWorthNothing)
{
    const auto denegado = [this](int ctrc) { return doCtrc(ctrc, "CANCELADO || RECUSA_SEFAZ || MOTIVO_CANCELADO"); };
    for (const int numero : {7, 8, 9}) novoCtrc(numero);
    sefaz.status = 110;
    EXPECT_THAT(erroDe([&] { transmite(7); }), HasSubstr("emita outro CTRC"));
    EXPECT_EQ(denegado(7), "TDUso denegado");
    EXPECT_EQ(doCtrc(7, "PROTOCOLO_TRANSMISSAO"), "");
    EXPECT_THAT(texto(transmitido(doCtrc(7, "CHAVE_ACESSO"))), HasSubstr("<cStat>110<")) << "the law has it kept";

    sefaz.falha = {{"Recepcao", Sefaz::Perdida}, {"ConsultaProtocolo", Sefaz::ForaDoAr}}; // unheard
    for (const int numero : {8, 9}) EXPECT_THROW(transmite(numero), EBrDFeException);
    sefaz.normalizar();
    EXPECT_FALSE(TDMCTE().CTe_PodeAlterar(doCtrc(8, "CHAVE_ACESSO")));
    EXPECT_THAT(erroDe([&] { TDMCTE().CTe_Consulta_Protocolo(8, 1); }), HasSubstr("emita outro CTRC"));
    QDir(Paths::real("cte/GERADOS")).removeRecursively(); // at another station
    EXPECT_THAT(erroDe([&] { transmite(9); }), HasSubstr("emita outro CTRC"));
    EXPECT_EQ(denegado(8) + denegado(9), "TDUso denegadoTDUso denegado");
}

TEST_F(Emissao, VerifyingWhatWasRefusedFindsNoProtocol)
{
    novoCtrc(7);
    sefaz.status = 225;
    EXPECT_THROW(transmite(7), EBrDFeException);
    EXPECT_FALSE(TDMCTE().CTe_Consulta_Protocolo(7, 1));
    EXPECT_EQ(
        disse.texts(),
        QStringList{"O número do protocolo não foi encontrado.\nTalvez este CT-e ainda não tenha sido transmitido."});
}

TEST_F(Emissao, ABatchTellsOnceThatTheSharedFolderIsAway)
{
    banco.execute("update FILIAL set PASTA_XML_COMPARTILHADOS = 'rede\\'");
    TDMCTE lote;
    const auto avisos = [&](int numero) {
        const qsizetype antes = disse.texts().size();
        novoCtrc(numero);
        EXPECT_TRUE(lote.CTe_GerarXml(numero, 1) && lote.CTe_Transmitir(numero, 1));
        return disse.texts().size() - antes;
    };
    EXPECT_EQ(avisos(7), 1);
    EXPECT_EQ(avisos(8), 0);
    QDir rede(Paths::real("rede"));
    rede.mkpath(".");
    EXPECT_EQ(avisos(9), 0);
    EXPECT_EQ(rede.entryList({"*.xml"}).size(), 1);
    rede.removeRecursively();
    EXPECT_EQ(avisos(10), 1);
}

TEST_F(Emissao, VerifyingBringsHomeWhatWasAuthorisedUnheard)
{
    banco.execute("update FILIAL set PASTA_XML_COMPARTILHADOS = 'desligada\\'");
    novoCtrc(7);
    TDMCTE DMCTE;
    DMCTE.CTe_GerarXml(7, 1);
    sefaz.falha = {{"Recepcao", Sefaz::Perdida}, {"ConsultaProtocolo", Sefaz::ForaDoAr}};
    EXPECT_THROW(DMCTE.CTe_Transmitir(7, 1), EBrDFeException);
    sefaz.normalizar();

    EXPECT_TRUE(TDMCTE().CTe_Consulta_Protocolo(7, 1));
    const QString chave = doCtrc(7, "CHAVE_ACESSO");
    EXPECT_EQ(doCtrc(7, "PROTOCOLO_TRANSMISSAO"), sefaz.protocolo(chave));
    EXPECT_THAT(texto(transmitido(chave)), HasSubstr("<protCTe"));
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("não foi copiado para a pasta compartilhada"));

    DMCTE.CTe_Cancelar(7, 1, "MERCADORIA NAO FOI COLETADA");
    banco.execute("update CTRC set PROTOCOLO_CANCELAMENTO = null");
    EXPECT_TRUE(DMCTE.CTe_Consulta_Protocolo(7, 1));
    EXPECT_EQ(doCtrc(7, "PROTOCOLO_TRANSMISSAO"), sefaz.protocolo(chave));
    EXPECT_NE(doCtrc(7, "PROTOCOLO_CANCELAMENTO"), "");
    const char *cancelado = "CANCELADO || COD_USUARIO_CANCELADO || MOTIVO_CANCELADO";
    EXPECT_EQ(doCtrc(7, cancelado), "T201MERCADORIA NAO FOI COLETADA");

    banco.execute("update CTRC set PROTOCOLO_CANCELAMENTO = null, CANCELADO = 'F', MOTIVO_CANCELADO = null");
    DMCTE.CTe_ApagarXml(chave); // it is on another computer
    EXPECT_TRUE(TDMCTE().CTe_Consulta_Protocolo(7, 1));
    EXPECT_EQ(doCtrc(7, cancelado), "T201MERCADORIA NAO FOI COLETADA");
}

TEST_F(Emissao, WhatTravelsOnSecurityPaperIsSentUnderTheKeyThatWasPrinted)
{
    banco.execute("update PARAMETROS_CTRC set TIPO_EMISSAO = 'teFSDA'");
    novoCtrc(7);
    TDMCTE semInternet;
    semInternet.Cte.OnTransmit = [](auto...) { return TBrDFe::Transmissao{.InternalErrorCode = 12029}; };
    ASSERT_TRUE(semInternet.CTe_GerarXml(7, 1));
    EXPECT_THROW(semInternet.CTe_Transmitir(7, 1), EBrDFeException);
    EXPECT_TRUE(semInternet.CTe_Imprimir_Individual(7, 1));
    const QString impressa = doCtrc(7, "CHAVE_ACESSO");
    ASSERT_NE(impressa, "");

    banco.execute("update PARAMETROS_CTRC set TIPO_EMISSAO = 'teNormal'");
    const Clock::Fixed esquecido(Clock::now().addDays(9)); // too late for any other
    EXPECT_EQ(transmite(7), impressa);
    EXPECT_THAT(texto(transmitido(impressa)), testing::AllOf(HasSubstr("<tpEmis>5"), HasSubstr("<dhCont>")));
}

TEST_F(Emissao, ContingencyIsForTheBranchesWhoseStatesItServes)
{
    int numero = 0;
    for (const auto &[emissao, deSaoPaulo, doParana] : {std::tuple{"teSVCRS", 7, 1}, {"teSVCSP", 1, 8}}) {
        banco.execute("update PARAMETROS_CTRC set TIPO_EMISSAO = :emissao", {{"emissao", emissao}});
        novoCtrc(++numero);
        EXPECT_EQ(TipoEmissaoDaChave(transmite(numero)), deSaoPaulo) << emissao;
        novoCtrc(++numero, {{"COD_FILIAL", 2}, {"COD_CFOP", 6932}});
        EXPECT_EQ(TipoEmissaoDaChave(transmite(numero, 2)), doParana) << emissao;
    }
}

TEST_F(Emissao, ContingencyAsksForTheKeyThatAnyStationMayHaveSent)
{
    using enum Message::Answer;
    int numero = 0;
    const auto semResposta = [&](Sefaz::Falha recepcao, bool deOutraEstacao) {
        sefaz.falha = {{"*", Sefaz::ForaDoAr}, {"Recepcao", recepcao}};
        banco.execute("update PARAMETROS_CTRC set TIPO_EMISSAO = 'teNormal'");
        novoCtrc(++numero);
        EXPECT_THROW(transmite(numero), EBrDFeException);
        if (deOutraEstacao) QDir(Paths::real("cte/GERADOS")).removeRecursively();
        banco.execute("update PARAMETROS_CTRC set TIPO_EMISSAO = 'teSVCRS'");
        disse.clear();
        return doCtrc(numero, "CHAVE_ACESSO");
    };

    const QString autorizada = semResposta(Sefaz::Perdida, true);
    disse.answer(No);
    EXPECT_FALSE(TDMCTE().CTe_GerarXml(numero, 1));
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("Enviar assim mesmo?"));
    sefaz.normalizar();
    EXPECT_EQ(transmite(numero), autorizada);
    EXPECT_EQ(doCtrc(numero, "PROTOCOLO_TRANSMISSAO"), sefaz.protocolo(autorizada));
    EXPECT_EQ(sefaz.autorizados(), QStringList{autorizada});

    const QString nuncaChegou = semResposta(Sefaz::ForaDoAr, true);
    sefaz.normalizar();
    EXPECT_NE(transmite(numero), nuncaChegou);
    EXPECT_EQ(disse.texts(), QStringList());

    const QString emDuvida = semResposta(Sefaz::ForaDoAr, false); // its own folder knows of it too
    disse.answer(Yes);
    EXPECT_NE(transmite(numero), emDuvida);
    EXPECT_EQ(disse.texts().size(), 1);
}

TEST_F(Emissao, WhatIsSentIsTheBillAsItStandsAndNobodyChangesItMeanwhile)
{
    novoCtrc(7);
    TDMCTE DMCTE;
    DMCTE.CTe_GerarXml(7, 1);
    banco.execute("update CTRC set VALOR_TOTAL = 300");
    EXPECT_THAT(erroDe([&] { DMCTE.CTe_Transmitir(7, 1); }), HasSubstr("alterado por outro usuário"));

    DMCTE.CTe_GerarXml(7, 1);
    banco.connection.transaction().start(); // a colleague edits it
    banco.value("select 1 from CTRC with lock");
    EXPECT_THROW(DMCTE.CTe_Transmitir(7, 1), DatabaseError);
    banco.connection.transaction().rollback();
    EXPECT_EQ(sefaz.pedidos(), "");

    DMCTE.Cte.OnEspera = [&](const TBrDFe::Trabalho &troca) {
        EXPECT_THROW(banco.execute("update CTRC set VALOR_TOTAL = 400"), DatabaseError);
        troca({});
    };
    EXPECT_TRUE(DMCTE.CTe_Transmitir(7, 1));
}

// Both had prepared it. The one that then gets no connection knows nothing of the other's sending.
TEST_F(Emissao, WhatAnotherStationHasSentUnheardMeanwhileKeepsItsKey)
{
    novoCtrc(7);
    TDMCTE esta, outra;
    for (TDMCTE *cada : {&esta, &outra}) cada->CTe_GerarXml(7, 1);
    sefaz.falha = {{"Recepcao", Sefaz::Perdida}, {"ConsultaProtocolo", Sefaz::ForaDoAr}};
    EXPECT_THROW(outra.CTe_Transmitir(7, 1), EBrDFeException);
    QDir(Paths::real("cte/GERADOS/SemResposta")).removeRecursively();
    esta.Cte.OnTransmit = [](auto...) { return TBrDFe::Transmissao{{}, 0, 12029}; };
    EXPECT_THROW(esta.CTe_Transmitir(7, 1), EBrDFeException);
    EXPECT_FALSE(TDMCTE().CTe_PodeAlterar(doCtrc(7, "CHAVE_ACESSO")));
}

TEST_F(Emissao, ARangeVoidedUnheardGetsItsProtocolWhereverThereIsOne)
{
    const auto inutiliza = [this](int numero) {
        ModalScript modal;
        modal.then<TfrmConfirmarExcluir>([](auto &janela) {
            janela.edtExcluir.setText("EXCLUIR");
            janela.BtGravar.click();
        });
        return TDMCTE().CTe_InutilizarNumeracao(2026, 57, 1, numero, numero, "NUMERO PULADO NA DIGITACAO");
    };
    const QString protocolo = inutiliza(10); // and its row was never written
    EXPECT_EQ(inutiliza(10), protocolo);

    sefaz.falha["Inutilizacao"] = Sefaz::Perdida;
    EXPECT_THROW(inutiliza(11), EBrDFeException);
    sefaz.normalizar();
    sefaz.aoResponder = [](const QString &, QString &resposta) { resposta.remove("nProt:135230000000002"); };
    EXPECT_THAT(erroDe([&] { inutiliza(11); }), HasSubstr("já está inutilizada"));
    sefaz.normalizar();
    EXPECT_EQ(inutiliza(11), "135230000000002");
}

TEST_F(Emissao, ALostFileIsFetchedAgainOrItsKeyIsNamed)
{
    novoCtrc(7);
    const QString chave = transmite(7);
    const std::string autorizado = texto(transmitido(chave));
    const Clock::Fixed depois(Clock::today().addDays(20)); // too late to send it
    TDMCTE().CTe_ApagarXml(chave);
    EXPECT_TRUE(TDMCTE().CTe_Consulta_Protocolo(7, 1));
    EXPECT_EQ(texto(transmitido(chave)), autorizado);
    TDMCTE().CTe_ApagarXml(chave);
    EXPECT_EQ(transmite(7), chave);
    EXPECT_EQ(texto(transmitido(chave)), autorizado);

    TDMCTE().CTe_ApagarXml(chave);
    banco.execute("update FILIAL set TELEFONE1 = '1932329999'"); // which nobody remembers otherwise
    EXPECT_THAT(erroDe([&] { transmite(7); }),
                testing::AllOf(HasSubstr(chave.toStdString()), HasSubstr("Baixe-o do portal do CT-e")));
    Paths::writeWhole(transmitido(chave), QByteArray::fromStdString(autorizado));
    EXPECT_EQ(transmite(7), chave);
}

// A disk that failed, or a copy that was interrupted.
TEST_F(Emissao, ADamagedFileIsALostOne)
{
    const QString juntos = banco.folder() + "juntos/";
    QDir().mkpath(juntos);
    banco.execute("update FILIAL set PASTA_XML_COMPARTILHADOS = :pasta", {{"pasta", juntos}});
    novoCtrc(7);
    const QString chave = transmite(7), arquivo = transmitido(chave);
    const QByteArray inteiro = contentOf(arquivo);
    for (const QByteArray &danificado : {inteiro.first(inteiro.size() / 2), QByteArray(inteiro.size(), '\0'),
                                         QByteArray(inteiro).replace(1500, 800, QByteArray(800, '\0'))}) {
        Paths::writeWhole(arquivo, danificado);
        TDMCTE DMCTE;
        EXPECT_TRUE(DMCTE.CarregarXml(7, 1)) << "the other stations have it whole";
        EXPECT_EQ(DMCTE.Cte.Conhecimentos[0].XMLOriginal().toUtf8(), inteiro);

        QFile::rename(juntos + chave + "-cte.xml", juntos + "longe");
        EXPECT_EQ(transmite(7), chave);
        EXPECT_EQ(contentOf(arquivo), inteiro);
        QFile::rename(juntos + "longe", juntos + chave + "-cte.xml");
    }
}

TEST_F(Emissao, PrintsByItsOwnTemplatesOnly)
{
    const auto modelo = [](const char *texto) {
        Paths::writeWhole(Paths::real("cte/DACTE.fr3"), texto);
        return TDMCTE().ImpressaoCte.FastFile;
    };
    EXPECT_EQ(modelo("<report><band/></report>"), "cte/DACTE.fr3");
    EXPECT_EQ(modelo("<Layout Version=\"4\"/>"), "dacte") << "another program's";
}

TEST_F(Emissao, SaysWhatTheInstallationLacks)
{
    novoCtrc(7);
    QDir(Paths::real("cte/Schemas")).removeRecursively();
    TDMCTE semSchemas;
    semSchemas.CTe_GerarXml(7, 1);
    Paths::writeWhole(Paths::real("cte/Schemas/cte_v4.00.xsd"), "<schema/>"); // another version's
    EXPECT_THAT(erroDe([&] { semSchemas.CTe_ValidarXml(); }),
                testing::AllOf(HasSubstr("versão 3.00"), HasSubstr("cte/Schemas/")));

    banco.execute("update FILIAL set CERTIFICADO_DIGITAL = null");
    banco.execute("update PARAMETROS_CTRC set BR_SSLLIB = 'libCapicom', BR_XMLSIGNLIB = 'xsXmlSec'");
    EXPECT_THAT(erroDe([] { TDMCTE().CTe_GerarXml(7, 1); }), HasSubstr("cadastro de filiais"));

    banco.execute("update PARAMETROS_CTRC set HAMBIENTE_CTE = null");
    EXPECT_FALSE(semSchemas.CTe_GerarXml(7, 1));
    EXPECT_FALSE(semSchemas.CTe_Transmitir(7, 1));
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("Não foi definido o ambiente do CT-e:"));
}

TEST_F(Emissao, LettersAreNumberedAndSentOnceAndACancellationNeedsItsOwnFile)
{
    novoCtrc(7);
    novoCtrc(8);
    transmite(7);
    TDMCTE DMCTE;
    for (const int carta : {1, 2}) {
        novaCarta(carta, 7, {{"OBS", "", "FRÁGIL"}, {"CIDADE_ENTREGA", "CURITIBA", "PINHAIS"}});
        EXPECT_TRUE(DMCTE.CTe_CartaCorrecaoEletronica(7, 1, carta, 1));
        EXPECT_THAT(sefaz.envelope().toStdString(), HasSubstr("<nSeqEvento>" + std::to_string(carta) + "<"));
    }
    sefaz.esquecerPedidos();
    EXPECT_TRUE(DMCTE.CTe_CartaCorrecaoEletronica(7, 1, 1, 1));
    EXPECT_FALSE(DMCTE.CTe_Cancelar(8, 1, "MERCADORIA NAO FOI COLETADA"));
    EXPECT_EQ(sefaz.pedidos(), "");

    transmite(8);
    const Clock::Fixed atrasado(Clock::now().addSecs(-120)); // this station's clock
    EXPECT_TRUE(DMCTE.CTe_Cancelar(8, 1, " MERCADORIA NAO FOI COLETADA "));
    EXPECT_NE(doCtrc(8, "PROTOCOLO_CANCELAMENTO"), "");
    EXPECT_NE(doCtrc(8, "PROTOCOLO_CANCELAMENTO"), doCtrc(8, "PROTOCOLO_TRANSMISSAO"));
}

// The authority would cancel both, and leave the other one without what it names.
TEST_F(Emissao, WhatAnotherCTeNamesIsNotCancelledBeforeThatOne)
{
    for (const int numero : {8, 11}) novoCtrc(numero), transmite(numero);
    novoCtrc(12, {{"TIPO_CTRC", "ANULAÇÃO"}, {"ANULAR_COD", 11}, {"PROTOCOLO_TRANSMISSAO", "1"}});
    novoCtrc(13, {{"TIPO_CTRC", "ANULAÇÃO"},
                  {"ANULAR_COD", 8},
                  {"ANULAR_CHAVE", doCtrc(8, "CHAVE_ACESSO")},
                  {"ANULAR_DATA", Clock::today()}});
    transmite(13);
    novoCtrc(14, {{"TIPO_CTRC", "SUBSTITUIÇÃO"},
                  {"ANULAR_COD", 8},
                  {"CHAVE_ANULACAO", doCtrc(13, "CHAVE_ACESSO")},
                  {"CHAVE_ACESSO", "1"}}); // it may have got there unheard
    sefaz.esquecerPedidos();
    for (const auto &[numero, outro] : {std::pair{11, "O CTRC 12"}, {13, "O CTRC 14"}})
        EXPECT_THAT(erroDe([&] { TDMCTE().CTe_Cancelar(numero, 1, "MERCADORIA NAO FOI COLETADA"); }), HasSubstr(outro));
    EXPECT_EQ(sefaz.pedidos(), "");
}

TEST_F(Emissao, WhatWasTakenBackAfterARefusedLetterIsNotSentAgain)
{
    novoCtrc(7);
    transmite(7);
    novaCarta(1, 7, {{"PESO", "500", "620"}});
    sefaz.status = 681;
    EXPECT_THROW(TDMCTE().CTe_CartaCorrecaoEletronica(7, 1, 1, 1), EBrDFeException);
    sefaz.status = 0;
    novaCarta(2, 7, {{"PESO", "620", "500"}, {"ESPECIE", "CAIXAS", "PALETES"}});
    EXPECT_TRUE(TDMCTE().CTe_CartaCorrecaoEletronica(7, 1, 2, 1));
    EXPECT_EQ(sefaz.envelope().count("<campoAlterado>"), 1);
    novaCarta(3, 7, {{"ESPECIE", "PALETES", "CAIXAS"}}); // of one that holds
    EXPECT_TRUE(TDMCTE().CTe_CartaCorrecaoEletronica(7, 1, 3, 1));
    EXPECT_THAT(sefaz.envelope().toStdString(), HasSubstr("<valorAlterado>CAIXAS<"));
}

TEST_F(Emissao, WhatIsCancelledBeforeItsProtocolCameGetsBoth)
{
    novoCtrc(7);
    sefaz.falha = {{"Recepcao", Sefaz::Perdida}, {"ConsultaProtocolo", Sefaz::ForaDoAr}};
    EXPECT_THROW(transmite(7), EBrDFeException);
    sefaz.falha = {{"RecepcaoEvento", Sefaz::Perdida}};
    sefaz.aoResponder = [this](const QString &servico, QString &) {
        if (servico == u"RecepcaoEvento") sefaz.falha["ConsultaProtocolo"] = Sefaz::ForaDoAr;
    };
    TDMCTE DMCTE;
    EXPECT_THROW(DMCTE.CTe_Cancelar(7, 1, "MERCADORIA NAO FOI COLETADA"), EBrDFeException);
    sefaz.normalizar();
    EXPECT_TRUE(DMCTE.CTe_Cancelar(7, 1, "MERCADORIA NAO FOI COLETADA"));
    DMCTE.CTe_MoverXmlTransmitido();
    const QString chave = doCtrc(7, "CHAVE_ACESSO");
    EXPECT_EQ(doCtrc(7, "PROTOCOLO_TRANSMISSAO"), sefaz.protocolo(chave));
    EXPECT_NE(doCtrc(7, "PROTOCOLO_CANCELAMENTO"), "");
    EXPECT_TRUE(QFile::exists(transmitido(chave)));
}

TEST_F(Emissao, ALetterFollowsOneThatGotThroughUnheard)
{
    novoCtrc(7);
    transmite(7);
    novaCarta(1, 7, {{"ESPECIE", "CAIXAS", "PALETES"}});
    sefaz.falha = {{"RecepcaoEvento", Sefaz::Perdida}, {"ConsultaProtocolo", Sefaz::ForaDoAr}};
    EXPECT_THROW(TDMCTE().CTe_CartaCorrecaoEletronica(7, 1, 1, 1), EBrDFeException);
    sefaz.normalizar();
    novaCarta(2, 7, {{"CIDADE_ENTREGA", "CURITIBA", "PINHAIS"}}); // sent instead of repeating the first
    EXPECT_TRUE(TDMCTE().CTe_CartaCorrecaoEletronica(7, 1, 2, 1));
    EXPECT_THAT(sefaz.envelope().toStdString(), HasSubstr("<nSeqEvento>2<"));
    EXPECT_EQ(sefaz.envelope().count("<campoAlterado>"), 2);
    EXPECT_EQ(valor("select count(distinct PROTOCOLO_TRANSMISSAO) from CARTA_CORRECAO"), "1");
}

// The authority keeps only the latest letter of a CT-e.
TEST_F(Emissao, ALetterSaysAllThatIsToHoldWhereTheCTeHasIt)
{
    const QString notaCerta = NotaDeTeste().chave(), outra = "35261290720002000148550010000047121000047128";
    novoCtrc(7);
    const QString chave = transmite(7);
    TDMCTE DMCTE;
    const auto corrige = [&](int carta, const QList<ItemDeCarta> &itens) {
        novaCarta(carta, 7, itens);
        for (const ItemDeCarta &item : itens)
            if (item.coluna == u"NOTA_CHAVE_NFE")
                banco.execute("update NOTAS_FISCAIS_CTRC set NOTA_CHAVE_NFE = :chave", {{"chave", item.alteradoPara}});
        EXPECT_TRUE(DMCTE.CTe_CartaCorrecaoEletronica(7, 1, carta, 1));
        QStringList correcoes;
        for (const auto &uma : DMCTE.Cte.EventoCTe.Evento.at(0).InfEvento.detEvento.infCorrecao)
            correcoes << QStringLiteral("%1/%2 %3 %4")
                             .arg(uma.grupoAlterado, uma.campoAlterado, uma.valorAlterado)
                             .arg(uma.nroItemAlterado);
        return correcoes;
    };
    EXPECT_EQ(corrige(1, {{"PESO", "500", "620,5"},
                          {"QUANTIDADE", "4", "9"},
                          {"VALOR_MERCADORIA", "10000", "12000"},
                          {"REDESPACHO_CEP", "", "13010-000"},
                          {"NOTA_CHAVE_NFE", notaCerta, outra}}),
              (QStringList{"infQ/qCarga 620.5000 1", "infQ/qCarga 9.0000 2", "infCarga/vCarga 12000.00 0",
                           "enderExped/CEP 13010000 0", "infNFe/chave " + outra + " 1"}));
    EXPECT_EQ(corrige(2, {{"CONSIGNATARIO_CNPJ", "", "900.200.300-53"},
                          {"PESO", "620,5", "700"},
                          {"NOTA_CHAVE_NFE", outra, notaCerta}}),
              (QStringList{"infQ/qCarga 9.0000 2", "infCarga/vCarga 12000.00 0", "enderExped/CEP 13010000 0",
                           "receb/CPF 90020030053 0", "infQ/qCarga 700.0000 1", "infNFe/chave " + notaCerta + " 1"}));
    EXPECT_EQ(sefaz.documento(chave).count("<infQ>"), 2) << "the places that the letters name";

    // Of two saves the second letter is sent first. Only the latest one counts, so it says what both say.
    novaCarta(3, 7, {{"ESPECIE", "CAIXAS", "PALETES"}});
    EXPECT_THAT(corrige(4, {{"CIDADE_ENTREGA", "CURITIBA", "PINHAIS"}}),
                testing::Contains("infCarga/proPred PALETES 0"));
    sefaz.esquecerPedidos();
    EXPECT_TRUE(DMCTE.CTe_CartaCorrecaoEletronica(7, 1, 3, 1));
    EXPECT_EQ(sefaz.pedidos(), "") << "the first has gone with it";
    novaCarta(6, 7, {{"ESPECIE", "PALETES", "FARDOS"}}); // and now the first
    banco.execute("update CTRC set OBS = 'FRÁGIL', IMPOSTO_TEXTO_IMPRESSAO = 'ICMS POR SUBSTITUIÇÃO'");
    novaCarta(7, 7, {{"OBS", "", "FRÁGIL"}});
    EXPECT_TRUE(DMCTE.CTe_CartaCorrecaoEletronica(7, 1, 6, 1));
    EXPECT_THAT(sefaz.envelope(),
                testing::AllOf(Contem("<nSeqEvento>4<"), Contem("FARDOS"), Contem("FRAGIL;ICMS POR SUBSTITUICAO")));
    novaCarta(9, 7, {{"DESCONTO_PARA_DUPLICATA", "0", "10"}}); // the CT-e has none
    EXPECT_EQ(valor("select PROTOCOLO_TRANSMISSAO from CARTA_CORRECAO where COD_CARTA_CORRECAO = 9"), "");
}

TEST_F(Emissao, ALetterNamesANotaWithoutAKeyByItsNumberAndNoCargoOfAComplement)
{
    novoCtrc(7);
    banco.execute("update NOTAS_FISCAIS_CTRC set NOTA_CHAVE_NFE = null");
    const QString chave = transmite(7);
    for (const int carta : {1, 2}) {
        const QString numero = QString::number(4711 + carta);
        novaCarta(carta, 7, {{"NUM_NOTA", QString::number(4710 + carta), numero}});
        banco.execute("update NOTAS_FISCAIS_CTRC set NUM_NOTA = :numero", {{"numero", numero}});
        EXPECT_TRUE(TDMCTE().CTe_CartaCorrecaoEletronica(7, 1, carta, 1));
        EXPECT_THAT(sefaz.envelope(), Contem("<campoAlterado>nDoc</campoAlterado><valorAlterado>" + numero + "<"));
    }
    novoCtrc(8, {{"TIPO_CTRC", "COMPLEMENTO"}, {"CHAVE_ACESSO_CTE_COMPLEMENTADO", chave}});
    transmite(8);
    novaCarta(3, 8, {{"PESO", "120", "130"}, {"CIDADE_ENTREGA", "CURITIBA", "PINHAIS"}});
    EXPECT_TRUE(TDMCTE().CTe_CartaCorrecaoEletronica(8, 1, 3, 1));
}

TEST_F(Emissao, ALetterCorrectsWhichCTeOfThePreviousCarrierThisOneContinues)
{
    const auto anterior = [](int numero) {
        return ComporChaveAcesso(35, "90740004000107", 1, Clock::today(), numero, 1, 4711, 57);
    };
    novoCtrc(7, {{"TIPO_SERVICO", "Redespacho"},
                 {"CTRC_DOC_ANTERIOR_CHAVE", anterior(8)},
                 {"TOMADOR_SERVICO", "EXPEDIDOR"},
                 {"COD_CLIENTE_REDESPACHO", boaSerra}});
    transmite(7);
    novaCarta(1, 7, {{"CTRC_DOC_ANTERIOR_CHAVE", anterior(8), anterior(9)}});
    EXPECT_TRUE(TDMCTE().CTe_CartaCorrecaoEletronica(7, 1, 1, 1));
    EXPECT_THAT(sefaz.envelope(), Contem("<campoAlterado>chCTe</campoAlterado><valorAlterado>" + anterior(9) + "<"));
}

TEST_F(Emissao, PrintsAndCopiesFromTheStoreOrFromAPickedFile)
{
    novoCtrc(7);
    const QString chave = transmite(7);
    novoCtrc(8, {{"CHAVE_ACESSO_CTE_COMPLEMENTADO", chave}, {"CHAVE_ACESSO", "../../Ini.conf"}});
    TDMCTE DMCTE;
    FileDialog::Script arquivos;
    EXPECT_TRUE(DMCTE.CTe_Imprimir_Individual(8, 1, true));
    EXPECT_FALSE(DMCTE.CTe_Imprimir_Individual(8, 1));
    EXPECT_EQ(doCtrc(8, "HORA_IMPRESSAO"), "");
    arquivos.answer(transmitido(chave));
    EXPECT_THROW(DMCTE.CTe_Imprimir_Individual(8, 1), EBrDFeException) << "another bill's";
    EXPECT_EQ(doCtrc(8, "HORA_IMPRESSAO"), "");
    const QString guardado = banco.folder() + "guardado.xml";
    ASSERT_TRUE(QFile::rename(transmitido(chave), guardado));
    arquivos.answer(guardado);
    EXPECT_TRUE(DMCTE.CTe_Imprimir_Individual(7, 1));
    ASSERT_TRUE(QFile::rename(guardado, transmitido(chave)));

    const QString copia = banco.folder() + "copia.xml";
    Paths::writeWhole(copia, "de antes");
    arquivos.answer(copia);
    disse.answer(Message::Answer::Yes); // the dialog's own question
    EXPECT_FALSE(DMCTE.CTe_CopiarXml(7, 1));
    EXPECT_EQ(texto(copia), "de antes");
    QFile::remove(copia);
    arquivos.answer(copia);
    EXPECT_TRUE(DMCTE.CTe_CopiarXml(7, 1));
    EXPECT_EQ(texto(copia), texto(transmitido(chave)));

    insere("NOTAS_FISCAIS_CTRC", {{"CODIGO", 2},
                                  {"COD_CTRC", 7},
                                  {"COD_FILIAL_CTRC", 1},
                                  {"COD_FILIAL", 1},
                                  {"NUM_NOTA", "4712"},
                                  {"VOLUMES", 2}});
    insere("NOTAS_FISCAIS_CTRC",
           {{"CODIGO", 3}, {"COD_CTRC", 7}, {"COD_FILIAL_CTRC", 1}, {"COD_FILIAL", 1}, {"NUM_NOTA", "4713"}});
    DMCTE.CTe_Imprimir_Etiqueta(7, 1);
    EXPECT_EQ(mostrados.back().pageCount(), 6);
    EXPECT_EQ(mostrados.back().find("4.711").size(), 3u);
    EXPECT_EQ(mostrados.back().find("4.712").size(), 2u);
    banco.execute("update CTRC set COD_ROTA = null");
    DMCTE.CTe_Imprimir_Etiqueta(7, 1);
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("não tem etiqueta"));

    DMCTE.CTe_ApagarXml(chave);
    EXPECT_FALSE(DMCTE.CarregarXml(7, 1));
}

TEST_F(Emissao, WhatIsPrintedOfACancelledCTeSaysSo)
{
    for (const int numero : {7, 8}) novoCtrc(numero), transmite(numero);
    TDMCTE().CTe_Cancelar(7, 1, "MERCADORIA NAO FOI COLETADA");
    TDMCTE DMCTE;
    DMCTE.CTe_Imprimir_Individual(7, 1);
    EXPECT_THAT(impresso(), testing::AllOf(HasSubstr("HOMOLOGAÇÃO DO CANCELAMENTO"),
                                           HasSubstr(doCtrc(7, "PROTOCOLO_CANCELAMENTO").toStdString())));
    DMCTE.CTe_Imprimir_Individual(8, 1);
    EXPECT_THAT(impresso(), HasSubstr("PROTOCOLO DE AUTORIZAÇÃO DE USO"));
}

TEST_F(Emissao, AMailSaysWhyItDidNotGoOut)
{
    const auto envia = [](const QString &para) {
        QString erro = "antigo";
        TDMCTE().CTe_Enviar_Email(para, 7, 1, erro, false);
        return erro;
    };
    novoCtrc(7);
    TDMCTE DMCTE;
    DMCTE.CTe_GerarXml(7, 1);
    EXPECT_EQ(envia("a@b.example"), "O CT-e não foi autorizado");
    DMCTE.CTe_ApagarXml(doCtrc(7, "CHAVE_ACESSO"));
    EXPECT_EQ(envia(" ; "), "Sem informação de e-mail");
    EXPECT_THAT(envia("a@b.example").toStdString(), HasSubstr("O arquivo XML do CT-e não foi encontrado"));
    EXPECT_EQ(disse.texts(), QStringList());
    const QString chave = transmite(7);
    EXPECT_NE(envia("a@b.example"), "");

    const TestMail &correio = configuraCorreio(*this);
    const QString pasta = DMCTE.ImpressaoCte.PathPDF();
    QString erro;
    DMCTE.CTe_Enviar_Email("a@b.example; c@d.example;e@f.example", 7, 1, erro, false);
    EXPECT_EQ(erro, "");
    EXPECT_EQ(DMCTE.ImpressaoCte.PathPDF(), pasta);
    const QJsonObject recebido = correio.received().value(0);
    const QJsonValue cabecalho = recebido["headers"];
    EXPECT_EQ(cabecalho["Subject"].toString(),
              "CT-e eletrônico Nº: 7 - TRANSPORTADORA SERRA CLARA LTDA Filial CAMPINAS");
    EXPECT_EQ(cabecalho["Cc"].toString(), "c@d.example, e@f.example");
    EXPECT_THAT(QString::fromUtf8(QJsonDocument(recebido).toJson()),
                testing::AllOf(Contem(chave + "-cte.pdf"), Contem(chave + "-cte.xml")));
}

TEST_F(Emissao, AShippersInvoiceIsFetchedAndThenRead)
{
    const NotaDeTeste nota;
    sefaz.nfe.publicar(nota);
    sefaz.nfe.inscricoes["45997418000153"] = "110042490114";
    TDMCTE DMCTE;
    EXPECT_FALSE(DMCTE.ImportarNFeXML("../../Ini.conf"));
    EXPECT_EQ(sefaz.pedidos(), "");
    EXPECT_TRUE(DMCTE.ImportarNFeXML(nota.chave()));
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("Vamos importar"));
    EXPECT_TRUE(DMCTE.ImportarNFeXML(ChaveAcessoEmGrupos(nota.chave())));
    EXPECT_EQ(DMCTE.NFe.NotasFiscais[0].NFe.infNFe.ID, nota.chave());

    NotaDeTeste desconhecida;
    desconhecida.numero = 9;
    EXPECT_FALSE(DMCTE.ImportarNFeXML(desconhecida.chave()));
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("A Receita não entregou o arquivo desta NF-e"));
    sefaz.nfe.bloqueado = true; // or it doesn't name the carrier
    EXPECT_FALSE(DMCTE.ImportarNFeXML(desconhecida.chave()));
    EXPECT_THAT(disse.last().toStdString(),
                testing::AllOf(HasSubstr("Consumo Indevido"), HasSubstr("Peça o arquivo XML ao remetente")));

    sefaz.nfe.bloqueado = false;
    for (const QString &errado : {nota.xml().left(900), desconhecida.xml()}) { // cut; saved under another one's name
        Paths::writeWhole(Paths::real("NFe/IMPORTADAS/" + nota.chave() + "-nfe.xml"), errado.toUtf8());
        EXPECT_TRUE(DMCTE.ImportarNFeXML(nota.chave())) << "the authority gives the right one";
    }

    EXPECT_EQ(DMCTE.NFe_BuscaIE("45997418000153", "SP"), "110042490114");
    EXPECT_EQ(DMCTE.NFe_BuscaIE("19131243000197", "MG"), "");
    sefaz.nfe.inscricoes["19131243000197"] = "0623079040081</IE><cSit>0</cSit></infCad><infCad><IE>0623079040162";
    EXPECT_EQ(DMCTE.NFe_BuscaIE("19131243000197", "MG"), "0623079040162") << "the first was closed";
}
