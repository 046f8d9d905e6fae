// From the shipper's NF-e to the authorised CT-e, and what follows it: letter, complement, mail.
#include "conhecimentos.h"

#include "../dfe/oficiais.h"
#include "../net/testmail.h"
#include "app/forms/ConfirmarExcluir.h"
#include "app/forms/ModeloPesquisa.h"
#include "app/forms/TelaComum.h"
#include "customers/CadCliente.h"
#include "ctrc/cte/InformeChaveNfe.h"
#include "dfe/chave.h"
#include "issuing/CancelamentoEnviado.h"

#include <QTest>

namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Pair;

struct CTeDoCTRC : Conhecimentos
{
    CTeDoCTRC() { jaEmitiuCTe(); }
    void autoriza(const QList<int> &outrasNotas = {})
    {
        preenche();
        for (const int nota : outrasNotas) incluiNota(nota);
        grava();
        tela().btnTransmitirCTeClick();
        ASSERT_EQ(tela().lblSituacao.text(), "CTe autorizado") << qPrintable(disse.last());
        banco.execute("insert into CTRC_USUARIO_APTO_ALTERACAO (COD_USUARIO) values (201)");
        disse.clear();
    }
    // The authorised file.
    std::string gravaETransmite()
    {
        grava();
        tela().btnTransmitirCTeClick();
        QFile xml(transmitido(tela().TbPrincipal.string("CHAVE_ACESSO")));
        EXPECT_TRUE(xml.open(QIODevice::ReadOnly)) << qPrintable(disse.last());
        return xml.readAll().toStdString();
    }
    void leNaJanelaDasNotas(const NotaDeTeste &nota)
    {
        ModalScript modal;
        modal.then<TfrmNotasFiscaisCTRC>([&](TfrmNotasFiscaisCTRC &notas) {
            digita(notas, {{"NOTA_CHAVE_NFE", nota.chave()}});
            notas.btnImportarPorXML.click();
            EXPECT_TRUE(notas.BtGravarClick());
        });
        tela().btnNotasFiscais.click();
    }
    // The bill on the page, by 50,00.
    void complementa(ModalScript &modal)
    {
        modal.then<TfrmTelaComum>([](TfrmTelaComum &valores) {
            digita(valores, {{"VALOR_TOTAL", 50}});
            valores.BtGravar.click();
        });
        tela().btnComplementoClick();
    }
    QStringList itensDaCarta()
    {
        return linhas("select CODIGO_CARTA_CORRECAO, NOME_CAMPO, ORIGINAL, ALTERADO_PARA, XML_GRUPO, XML_CAMPO "
                      "from CARTA_CORRECAO_ITENS order by CODIGO_CARTA_CORRECAO, SEQUENCIA_DESCRITIVA");
    }
};

TEST_F(CTeDoCTRC, ANewCompanysFirstTestIsAskedAboutAndNoFurtherOne)
{
    banco.execute("delete from CTRC");
    preenche();
    grava();
    disse.clear();
    tela().btnTransmitirCTeClick(); // "Não" is under Enter
    EXPECT_THAT(disse.last(), Contem("Transmitir como teste?"));
    EXPECT_THAT(sefaz.autorizados(), IsEmpty());
    disse.answer(Message::Answer::Yes);
    tela().btnTransmitirCTeClick();
    EXPECT_EQ(sefaz.autorizados().size(), 1) << qPrintable(disse.last());
    preenche(2);
    grava();
    disse.clear();
    tela().btnTransmitirCTeClick();
    EXPECT_THAT(disse.texts(), testing::Not(testing::Contains(Contem("Transmitir como teste?"))));
}

TEST_F(CTeDoCTRC, TransmitsNothingThatTheClerkHasNotSeen)
{
    preenche();
    grava();
    banco.execute("update CTRC set VALOR_TOTAL = VALOR_TOTAL + 10"); // a colleague, who may have typed it anew
    tela().btnTransmitirCTeClick();
    EXPECT_THAT(disse.last(), Contem("Este CTRC mudou desde que foi aberto."));
    EXPECT_THAT(sefaz.autorizados(), IsEmpty());
    disse.clear();
    tela().btnTransmitirCTeClick();
    EXPECT_THAT(disse.texts(), testing::Not(testing::Contains(Contem("Este CTRC mudou"))));
}

// The transmission checks each against the official schema.
TEST_F(CTeDoCTRC, IsValidAndAuthorisedForEachRegimeAndKindOfPayer)
{
    int numero = 0;
    for (const auto &[regime, grupo] : {std::pair{1, "<ICMS90>"}, {2, "<ICMS00>"}, {3, "<ICMS45>"}}) {
        banco.execute("update REGISTRO set CODIGO_REGIME_TRIBUTACAO = :regime", {{"regime", regime}});
        if (regime == 3) banco.execute("update IMPOSTOS_REGRAS set ALIQUOTA = 0"); // and exempt
        for (const auto &[tomador, toma] :
             {std::pair{"REMETENTE", 0}, {"EXPEDIDOR", 1}, {"RECEBEDOR", 2}, {"DESTINARIO", 3}}) {
            preenche(++numero);
            digitaParte(tela().edtCnpjConsignatario, "90020030053");
            if (toma == 1) {
                digita(tela(), {{"FATURAR_PARA_REDESPACHO", "T"}});
                digitaParte(tela().edtCnpjClienteRedespacho, cnpjBoaSerra);
            } else {
                digitaParte(tela().edtCnpjRedespacho, cnpjRioManso);
                digita(tela(), {{"TOMADOR_SERVICO", tomador}});
            }
            EXPECT_THAT(gravaETransmite(), AllOf(HasSubstr("<toma>" + std::to_string(toma)), HasSubstr(grupo)));
        }
    }
}

TEST_F(CTeDoCTRC, GoesToSomebodyAbroadAndIsPaidByABilledRedispatch)
{
    banco.execute("update CLIENTE set TIPO_CADASTRO = 'E', CNPJ = '1', INSCRICAO = 'ISENTO', ENDERECO_ENTREGA_PAIS = "
                  "(select COD_PAIS from PAIS where DESCRICAO = 'PARAGUAI') where CNPJ = '90020030053'");
    preenche();
    tela().edtCnpjDestino.Repete({{"COD_CLIENTE", marina}});
    digita(tela(), {{"FATURAR_PARA_REDESPACHO", "T"}, {"TOMADOR_SERVICO", "EXPEDIDOR"},
                    {"COD_IBGE_CIDADE_ENTREGA", "9999999"}, {"COD_CFOP", 7358}});
    tela().edtCodIbgeEntrega.setModified(true); // as a person's typing does
    digitaParte(tela().edtCnpjClienteRedespacho, cnpjBoaSerra);
    disse.answer(Yes); // the route is for PR
    EXPECT_THAT(gravaETransmite(), AllOf(HasSubstr("<xPais>PARAGUAI"), HasSubstr("<exped><CNPJ>90740004000107"),
                                         HasSubstr("<cMunFim>9999999</cMunFim><xMunFim>EXTERIOR</xMunFim><UFFim>EX")));
    // Those abroad have one number in the CT-e, and are different people all the same.
    banco.execute("update CLIENTE set TIPO_CADASTRO = 'E' where COD_CLIENTE = :outro", {{"outro", valeVerde}});
    banco.execute("insert into CTRC_USUARIO_APTO_ALTERACAO (COD_USUARIO) values (201)");
    tela().btnEditar2.click();
    tela().edtCnpjDestino.Repete({{"COD_CLIENTE", valeVerde}});
    tela().BtGravar.click();
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("não altera o destinatário"));
}

TEST_F(CTeDoCTRC, IsAnnulledAndReplaced)
{
    autoriza();
    const std::string inicial = doCtrc(1, "CHAVE_ACESSO").toStdString();
    banco.execute("update TABELA_COMPOSICAO set VALOR = 2 * VALOR"); // taken back is what it has cost
    preenche(2);
    digita(tela(), {{"TIPO_CTRC", "ANULAÇÃO"}, {"ANULAR_COD", 1}});
    EXPECT_FALSE(tela().edtTotalFrete.isWritable());
    tela().btnCalcular.click();
    EXPECT_EQ(tela().focusWidget(), &tela().BtGravar) << "where Enter goes on";
    EXPECT_THAT(gravaETransmite(), HasSubstr("<infCteAnu><chCte>" + inicial));
    EXPECT_EQ(doCtrc(2, "VALOR_TOTAL"), doCtrc(1, "VALOR_TOTAL"));
    EXPECT_EQ(doCtrc(2, "COD_CFOP"), "6206");

    preenche(3);
    EXPECT_EQ(tela().TbPrincipal.integer("COD_CFOP"), 6352);
    digita(tela(), {{"TIPO_CTRC", "SUBSTITUIÇÃO"}, {"ANULAR_COD", 2}});
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_EQ(disse.last(), "O CTRC 2 é de anulação.\nInforme o CTRC que ele anula.");
    digitaParte(tela().edtCnpjDestino, "90750005000124");
    digita(tela(), {{"TIPO_CTRC", "SUBSTITUIÇÃO"}, {"ANULAR_COD", 1}, {"CHAVE_ANULACAO", doCtrc(1, "CHAVE_ACESSO")}});
    disse.answer(Yes); // by the route to Curitiba
    grava();
    EXPECT_THAT(erroDe([&] { tela().btnTransmitirCTeClick(); }),
                AllOf(HasSubstr("tem de repetir o destinatário (90.730.003/0001-73) e as notas fiscais do CTRC 1"),
                      HasSubstr("a do CTRC 1, que não é uma anulação autorizada do CTRC 1")));
    preenche();
    digita(tela(), {{"TIPO_CTRC", "SUBSTITUIÇÃO"}, {"ANULAR_COD", 1}});
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("O CTRC 1 já foi substituído pelo CTRC 3"));
    desiste();
    banco.execute("update CTRC set CANCELADO = 'T' where CODIGO = 3");
    banco.execute("update CTRC set TOMADOR_SERVICO = null where CODIGO = 1"); // an older one: its sender pays
    preenche();
    disse.answer(Yes); // it has the first one's invoice, and must
    const QString anulacao = doCtrc(2, "CHAVE_ACESSO");
    digita(tela(), {{"TIPO_CTRC", "SUBSTITUIÇÃO"}, {"ANULAR_COD", 1}, // as the DACTE has it
                    {"CHAVE_ANULACAO", ChaveAcessoEmGrupos(anulacao)}});
    EXPECT_THAT(gravaETransmite(),
                HasSubstr("<infCteSub><chCte>" + inicial + "</chCte><refCteAnu>" + anulacao.toStdString()
                          + "</refCteAnu></infCteSub>"));

    const QString substituto = tela().TbPrincipal.string("CHAVE_ACESSO"); // its freight, too, may prove too low
    ModalScript modal;
    complementa(modal);
    tela().btnTransmitirCTeClick();
    EXPECT_EQ(tela().lblSituacao.text(), "CTe autorizado · mercadoria com o CTRC 4");
    EXPECT_THAT(linhas("select TIPO_CTRC, ANULAR_COD from CTRC where PROTOCOLO_TRANSMISSAO > '' "
                       "and CHAVE_ACESSO_CTE_COMPLEMENTADO = '" + substituto + u'\''),
                ElementsAre("COMPLEMENTO"));
    tela().Localiza("CODIGO", 1);
    tela().AtualizaTela();
    EXPECT_EQ(tela().lblSituacao.text(), "CTe substituído pelo CTRC 4");

    banco.execute("insert into ENTREGAS_ENTREGUES (COD_ENTREGA_ENTREGUES, COD_FILIAL, FORMA_ENTREGA, DATA_ENTREGA) "
                  "values (7, 1, 'O', date '2026-01-16')");
    banco.execute("update CTRC set DATA_ENTREGA = date '2026-01-19', COD_ENTREGAS_ENTREGUES = 7, " // typed on Monday
                  "COD_FILIAL_ENTREGAS_ENTREGUES = 1 where CODIGO = 1");
    tela().AtualizaTela();
    EXPECT_EQ(tela().qrEntrega.text("DATA_ENTREGA"), "16/01/2026");
    banco.execute("insert into CTRC_BLOQUEADOS (COD_CTRC, COD_FILIAL_CTRC, MOTIVO) values (4, 1, 'AVARIA')");
    tela().Localiza("CODIGO", 4);
    tela().AtualizaTela();
    EXPECT_EQ(tela().lblSituacao.text(), "CTe autorizado · mercadoria com o CTRC 1 · bloqueado: AVARIA");
}

TEST_F(CTeDoCTRC, AnAnnulmentAsksWhenAnotherPaysThanInTheAnnulledBill)
{
    const auto pagaOExpedidor = [this] {
        digita(tela(), {{"FATURAR_PARA_REDESPACHO", "T"}});
        digitaParte(tela().edtCnpjClienteRedespacho, cnpjBoaSerra);
    };
    preenche();
    pagaOExpedidor();
    gravaETransmite();
    preenche(); // the sender pays, as his nota has it
    digita(tela(), {{"TIPO_CTRC", "ANULAÇÃO"}, {"ANULAR_COD", 1}});
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("Quem paga o CTRC 1 é METALÚRGICA BOA SERRA S/A"));
    pagaOExpedidor();
    grava();
    EXPECT_EQ(doCtrc(2, "COD_PAGADOR"), boaSerra);
}

TEST_F(CTeDoCTRC, OneThatOnlyTheAuthorityHasCancelledIsNotShownAsAuthorised)
{
    autoriza();
    TDMCTE().CTe_Cancelar(1, 1, "MERCADORIA NAO FOI COLETADA");
    tela().btnVerificarProtocoloCteClick();
    EXPECT_THAT(tela().lblSituacao.text().toStdString(), HasSubstr("ancelado"));
}

TEST_F(CTeDoCTRC, ARejectedOneIsCorrectedAndALostAnswerIsFetchedLater)
{
    preenche();
    grava();
    sefaz.status = 225;
    EXPECT_ANY_THROW(tela().btnTransmitirCTeClick());
    EXPECT_EQ(tela().lblSituacao.text(), u"CTe não transmitido");
    tela().btnEditar2.click();
    digita(tela(), {{"OBS", "CORRIGIDO"}});
    grava();
    EXPECT_THAT(itensDaCarta(), IsEmpty());

    sefaz.normalizar();
    sefaz.status = 0;
    sefaz.falha = {{"Recepcao", Sefaz::Perdida}, {"ConsultaProtocolo", Sefaz::ForaDoAr}};
    EXPECT_ANY_THROW(tela().btnTransmitirCTeClick());
    sefaz.normalizar();
    TfrmCadCTRC depois;
    depois.BtEditarClick();
    depois.btnVerificarProtocoloCteClick();
    EXPECT_EQ(depois.lblSituacao.text(), "CTe autorizado");
    EXPECT_TRUE(contentOf(transmitido(doCtrc(1, "CHAVE_ACESSO"))).contains("CORRIGIDO"));
}

TEST_F(CTeDoCTRC, TellsWhatWasCorrectedSinceItsSave)
{
    preenche();
    grava();
    banco.execute("update CLIENTE set TELEFONE1 = '1932320000', "
                  "ENDERECO_ENTREGA_COMPLEMENTO = coalesce(ENDERECO_ENTREGA_COMPLEMENTO, '') || ' '");
    banco.execute("update CLIENTE set INSCRICAO = 'ISENTO' where CNPJ = '90720002000148'");
    tela().btnTransmitirCTeClick();
    EXPECT_FALSE(disse.last().contains("do destinatário"));
    EXPECT_THAT(disse.last().toStdString(),
                AllOf(HasSubstr("\r\n- a regra de ICMS: era de 12 %, agora é de 17 %"), HasSubstr("edite-o e salve")));
    EXPECT_EQ(tela().lblSituacao.text(), "CTe não transmitido");

    banco.execute("update CTRC set COD_DUPLICATA = 31"); // where nobody can edit it
    tela().TbPrincipal.refreshRow();
    tela().btnTransmitirCTeClick();
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("tire-o da duplicata 31"));
    banco.execute("update CTRC set COD_DUPLICATA = null");
    tela().TbPrincipal.refreshRow();

    disse.clear();
    tela().btnEditar2.click();
    EXPECT_THAT(gravaETransmite(), HasSubstr("<pICMS>17.00"));
    EXPECT_THAT(disse.texts().filter("mudou"), IsEmpty());
}

TEST_F(CTeDoCTRC, OneWhoseAnswerGotLostIsFetchedUnasked)
{
    preenche();
    grava();
    sefaz.falha = {{"Recepcao", Sefaz::Perdida}, {"ConsultaProtocolo", Sefaz::ForaDoAr}};
    EXPECT_ANY_THROW(tela().btnTransmitirCTeClick());
    sefaz.normalizar();
    banco.execute("update IMPOSTOS_REGRAS set ALIQUOTA = 17, CONFIRMAR_CAPTCHA = 'T'");
    banco.execute("update CLIENTE set INSCRICAO = 'ISENTO', ENDERECO_ENTREGA_NUMERO = '9'");
    disse.clear();
    tela().btnTransmitirCTeClick();
    EXPECT_THAT(disse.texts(), IsEmpty());
    EXPECT_EQ(tela().lblSituacao.text(), "CTe autorizado");
}

// The tax rules know no dates: from the first day of the Simples on they have no tax.
TEST_F(CTeDoCTRC, ABillOfTheDayBeforeTheSimplesKeepsItsTaxUntilItGetsANewDate)
{
    Clock::Fixed relogio({2026, 6, 10});
    preenche();
    grava();
    relogio.moveTo({QDate(2026, 6, 11), {12, 0}});
    banco.execute("update REGISTRO set CODIGO_REGIME_TRIBUTACAO = 1, REGIME_DESDE = '2026-06-11'");
    banco.execute("update IMPOSTOS_REGRAS set ALIQUOTA = 0");
    dados.qrRegistro.reopen();
    for (const auto &[dado, aliquota, pergunta] :
         {std::tuple(std::pair("OBS", QVariant("FRÁGIL")), 12, false),
          {{"PESO_CUBADO", 5000}, 0, true}, // taxed anew
          {{"DATA_EMISSAO", QDate(2026, 6, 11)}, 0, false}}) {
        banco.execute("update CTRC set ALIQUOTA = 12");
        tela().TbPrincipal.refreshRow();
        tela().btnEditar2.click();
        digita(tela(), {dado});
        disse.clear();
        for (int i = 0; i < 5; ++i) disse.answer(Message::Answer::Yes);
        grava();
        EXPECT_EQ(doCtrc(1, "ALIQUOTA").toInt(), aliquota) << dado.first;
        EXPECT_EQ(disse.texts().filter("outro regime").size(), pergunta) << dado.first;
    }
}

TEST_F(CTeDoCTRC, WaitsForTheCodeThatItsTaxRuleWants)
{
    banco.execute("update IMPOSTOS_REGRAS set CONFIRMAR_CAPTCHA = 'T'");
    preenche();
    ModalScript nadaDigitado;
    grava();
    tela().btnTransmitirCTeClick();
    EXPECT_EQ(disse.last(), u"Operação Cancelada");
    EXPECT_THAT(nadaDigitado.opened(), ElementsAre("TfrmCaptcha", "TfrmCaptcha"));
    EXPECT_EQ(doCtrc(1, "CHAVE_ACESSO"), "");
}

TEST_F(CTeDoCTRC, IsChangedOrDeletedOnlyWhenTheAuthorityIsSureNotToHaveIt)
{
    const auto recusado = [this](const char *motivo) {
        tela().btnEditar2Click();
        EXPECT_FALSE(tela().Editando());
        EXPECT_THAT(disse.last().toStdString(), HasSubstr(motivo));
        disse.clear();
        EXPECT_FALSE(tela().BtExcluirClick());
        EXPECT_THAT(disse.last().toStdString(), HasSubstr(motivo));
    };
    preenche();
    grava();
    sefaz.status = 225;
    EXPECT_ANY_THROW(tela().btnTransmitirCTeClick());
    tela().btnEditar2Click(); // a rejected one is there to be corrected
    ASSERT_TRUE(tela().Editando());
    grava();

    sefaz.normalizar();
    sefaz.fila = 100;
    sefaz.falha["RetRecepcao"] = Sefaz::ForaDoAr;
    EXPECT_ANY_THROW(tela().btnTransmitirCTeClick());
    recusado("não pôde confirmar");
    sefaz.falha.clear();
    recusado("Lote em processamento");
    sefaz.normalizar();
    recusado("já recebeu");
    tela().btnTransmitirCTeClick();
    EXPECT_EQ(tela().lblSituacao.text(), "CTe autorizado");
}

TEST_F(CTeDoCTRC, OneTooOldToAskForIsDeletedOnceItsNumberIsVoided)
{
    for (const bool autorizado : {true, false}) {
        Clock::Fixed relogio({2026, 1, 30});
        preenche(autorizado ? 1 : 2);
        grava();
        const qint64 numero = tela().TbPrincipal.integer("CODIGO");
        sefaz.falha = {{"Recepcao", Sefaz::Perdida}, {"ConsultaProtocolo", Sefaz::ForaDoAr}};
        sefaz.status = autorizado ? 0 : 999;
        EXPECT_ANY_THROW(tela().btnTransmitirCTeClick());
        sefaz.normalizar();

        relogio.moveTo({QDate(2026, 7, 31), {12, 0}});
        sefaz.responde["ConsultaProtocolo"] = 731;
        EXPECT_THAT(erroDe([&] { tela().btnTransmitirCTeClick(); }), HasSubstr("Inutilize o número dele"));
        EXPECT_FALSE(tela().BtExcluirClick());
        EXPECT_THAT(disse.last(), Contem("Inutilize o número dele"));
        const auto inutiliza = abre("TfrmInutilizarNumeracao");
        inutiliza->BtInserir.click();
        digita(*inutiliza, {{"CTRC_INICIAL", numero}, {"CTRC_FINAL", numero}, {"JUSTIFICATIVA", "FICOU SEM RESPOSTA"}});
        EXPECT_TRUE(inutiliza->BtGravarClick());
        ModalScript modal;
        for (int i = 0; i < 2; ++i)
            modal.then<TfrmConfirmarExcluir>([](TfrmConfirmarExcluir &pergunta) { pergunta.accept(); });
        disse.answer(Yes);
        parte<Button>(*inutiliza, "btnTransmitir").click();
        disse.answer(Yes);
        EXPECT_EQ(tela().BtExcluirClick(), !autorizado) << qPrintable(disse.last());
        sefaz.normalizar();
    }
}

TEST_F(CTeDoCTRC, ABillWhoseCancellationMayHaveArrivedIsNotAnnulled)
{
    autoriza();
    CancelamentoEnviado(1, 1).poe();
    preenche(2);
    digita(tela(), {{"TIPO_CTRC", "ANULAÇÃO"}, {"ANULAR_COD", 1}});
    grava();
    EXPECT_THAT(erroDe([&] { tela().btnTransmitirCTeClick(); }), HasSubstr("Use antes \"Verificar\" no CTRC"));
}

TEST_F(CTeDoCTRC, WhatTravelsOnSecurityPaperIsChangedOnlyWhenThatIsPrintedAnew)
{
    const auto recusadoEImpresso = [this](const char *emissao, int nota) {
        parametros(QString("TIPO_EMISSAO = '%1'").arg(emissao));
        preenche(nota);
        grava();
        sefaz.status = 225;
        EXPECT_ANY_THROW(tela().btnTransmitirCTeClick());
        sefaz.normalizar();
        tela().btnImprimirClick();
        disse.clear();
        return !tela().TbPrincipal.isNull("DATA_IMPRESSAO");
    };
    ASSERT_TRUE(recusadoEImpresso("teFSDA", 1));
    banco.execute("update CLIENTE set ENDERECO_ENTREGA_LOGRADOURO = 'RUA CERTA'"); // which was the reason
    tela().btnEditar2.click();
    EXPECT_FALSE(tela().Editando());
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("Se a mercadoria viaja com ele"));
    disse.answer(Yes);
    tela().btnEditar2.click();
    EXPECT_THAT(gravaETransmite(), AllOf(HasSubstr("<tpEmis>5"), HasSubstr("RUA CERTA")));

    EXPECT_FALSE(recusadoEImpresso("teNormal", 2)) << "a draft binds nobody";
}

TEST_F(CTeDoCTRC, WhatAnMDFeDeclaresBeforeItsAuthorisationKeepsItsKey)
{
    parametros("TIPO_EMISSAO = 'teFSDA'");
    preenche();
    grava();
    sefaz.status = 225;
    EXPECT_ANY_THROW(tela().btnTransmitirCTeClick());
    banco.execute("insert into MANIFESTO (COD_MANIFESTO, COD_FILIAL_CADASTRO, MODELO) values (28, 1, 58)");
    banco.execute("insert into MANIFESTO_CTE (COD_MANIFESTO, COD_FILIAL, MODELO, CHAVE_CTE) "
                  "select 28, 1, 58, CHAVE_ACESSO from CTRC where COD_FILIAL = 1");
    EXPECT_FALSE(tela().BtExcluirClick());
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("O MDF-e 28 já declara este CTRC"));
    tela().btnEditar2.click();
    digita(tela(), {{"DATA_EMISSAO", Clock::today().addMonths(1)}});
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("Informe uma data desse mês"));

    banco.execute("update MANIFESTO set PROTOCOLO_CANCELAMENTO = '135'");
    disse.answer(Yes);
    EXPECT_TRUE(tela().BtGravarClick()) << qPrintable(disse.last());
}

TEST_F(CTeDoCTRC, AnAuthorisedFileIsKeptAndADamagedOneMadeAnew)
{
    autoriza();
    const QString arquivo = transmitido(doCtrc(1, "CHAVE_ACESSO"));
    const QByteArray autorizado = contentOf(arquivo);
    banco.execute("update CTRC set OBS = 'FRÁGIL'");
    disse.answer(Yes).answer(No);
    tela().btnGerarXmlClick();
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("use a carta de correção"));
    EXPECT_EQ(contentOf(arquivo), autorizado);

    banco.execute("update CTRC set OBS = null");
    ASSERT_TRUE(QFile::resize(arquivo, 1500));
    disse.answer(Yes).answer(No);
    tela().btnGerarXmlClick();
    tela().btnTransmitirCTeClick();
    EXPECT_TRUE(contentOf(arquivo).contains("<protCTe")) << qPrintable(disse.last());
}

TEST_F(CTeDoCTRC, MailIsReportedAsSentOnlyWhenItWas)
{
    autoriza();
    tela().EnviaXmlPorEmail();
    EXPECT_TRUE(disse.last().startsWith("Não é possivel Enviar E-mails")) << qPrintable(disse.last());
    tela().EnviaXmlPara("Recebedor");
    EXPECT_EQ(disse.last(), u"Não possui email cadastrado");

    TestMail &correio = TestMail::server();
    correio.trust();
    correio.forget();
    banco.execute("update PARAMETROS_CTRC set EMAIL_CTE_SMTP = :servidor, EMAIL_CTE_PORTA = :porta, "
                  "EMAIL_CTE_USUARIO = 'maria', EMAIL_CTE_SENHA = :senha, EMAIL_CTE_EMAIL = 'cte@serraclara.example'",
                  {{"servidor", correio.host}, {"porta", correio.smtps}, {"senha", Secret::encrypt(correio.password)}});
    banco.execute(
        "update CLIENTE set EMAIL = 'NÃO TEM', EMAIL_PARA_CTE = iif(CNPJ = '90730003000173', 'x@v.example', null)");
    disse.clear();
    tela().EnviaXmlPorEmail();
    EXPECT_THAT(disse.texts(),
                ElementsAre("O remetente não possui E-mail cadastrado\r\nEle não receberá o xml.\r\nDeseja continuar?",
                            "Arquivos enviados para \r Destinatário: x@v.example"));
    EXPECT_EQ(correio.received().size(), 1);
}

TEST_F(CTeDoCTRC, HasNoFileToLookForBeforeItIsTransmitted)
{
    preenche();
    grava();
    tela().btnImprimirClick();
    EXPECT_THAT(disse.texts(), ElementsAre("Este CTe ainda não foi transmitido"));
}

TEST_F(CTeDoCTRC, IsPrintedByTheConfiguredPathUnlessItIsCancelled)
{
    autoriza();
    mostrados.clear();
    tela().btnImprimirClick();
    EXPECT_THAT(disse.texts(), ElementsAre("Este CTe já foi impresso.\r\nDeseja Continuar?"));
    EXPECT_EQ(mostrados.size(), 1u);

    banco.execute("insert into IMPRESSORAS (COD_IMPRESSORA, TIPO, PORTA) values (77, 'TXT', 'ctrc.txt')");
    parametros("COD_IMPRESSORA = 77, MODELO_IMPRESSAO_CTRC = 'Impressão Pré Impresso - Ostavira'");
    tela().btnImprimirClick();
    EXPECT_TRUE(QFile::remove(Paths::real("ctrc.txt")));
    banco.execute("update CTRC set CANCELADO = 'T'");
    tela().btnImprimirClick();
    EXPECT_EQ(disse.last(), u"Este CTe está cancelado");
    banco.execute("update CTRC set CANCELADO = 'F', DATA_EMISSAO = null, COD_CLIENTE_ORIGEM = null");
    tela().TbPrincipal.refreshRow();
    tela().btnImprimirClick();
    EXPECT_THAT(disse.last(), Contem("aberto no recebimento da mercadoria"));
    EXPECT_EQ(valor("select DATA_EMISSAO from CTRC"), "");
    EXPECT_FALSE(QFile::exists(Paths::real("ctrc.txt")));
}

TEST_F(CTeDoCTRC, EachSaveThatChangesSomethingWritesALetter)
{
    autoriza();
    banco.execute("update CTRC set DATA_IMPRESSAO = null"); // as when its protocol was fetched later
    banco.execute("update CLIENTE set ENDERECO_ENTREGA_LOGRADOURO = 'RUA NOVA'");
    banco.execute("update FILIAL set COD_UF = 41 where COD_FILIAL = 1"); // it has moved to another state
    RelerTabela(dados.qrFilial, "COD_FILIAL");
    ModalScript semJanelas;
    tela().btnEditar2.click();
    EXPECT_FALSE(tela().btnCalcularClick());
    for (int vez = 0; vez < 2; ++vez) tela().chkNaoSegurado.click(); // a slip
    tela().TbPrincipal.set("CIDADE_COLETA", "Campinas"); // as it comes when its code is typed again
    tela().TbPrincipal.set("OBS", " ");                  // as registers keep what is empty
    grava();
    EXPECT_THAT(itensDaCarta(), IsEmpty());

    tela().btnEditar2.click();
    digita(tela(), {{"COD_CFOP", 6353}, {"OBS", "FRÁGIL"}});
    grava();
    tela().btnEditar2.click();
    incluiNota(4712, 100);
    grava();
    EXPECT_THAT(disse.texts(), testing::Contains(Contem("não inclui notas")));
    EXPECT_TRUE(disse.last().startsWith("Foi gerada uma carta de correção"));
    EXPECT_THAT(itensDaCarta(), ElementsAre("1 COD_CFOP 6352 6353 ide CFOP", "1 OBS FRÁGIL compl xObs",
                                            "2 QUANTIDADE 4 8 infQ qCarga", "2 PESO 500 600 infQ qCarga",
                                            "2 VALOR_MERCADORIA 10000 20000 infCarga vCarga", "2 Nova NF 4712"));
    EXPECT_THAT(linhas("select distinct NOME_CLIENTE_PAGOU_FRETE, COD_TABELA_CORRIGIDA from CARTA_CORRECAO"),
                ElementsAre("TECELAGEM ALVORADA LTDA 1"));

    tela().btnEditar2.click();
    digita(tela(), {{"DESCONTO_PARA_DUPLICATA", 10}}); // the CT-e has none
    grava();
    EXPECT_THAT(disse.last(), Contem("não precisa ser transmitida"));
    EXPECT_THAT(disse.texts(), testing::Not(testing::Contains(Contem("o frete continua"))));

    tela().btnEditar2.click();
    tela().TbPrincipal.set("PESO_CUBADO", 12000); // tons had been typed
    grava();
    EXPECT_THAT(disse.texts(), testing::Contains(Contem("o frete continua")));
}

TEST_F(CTeDoCTRC, WhatNoLetterMayCorrectStaysAsTheAuthorityHasIt)
{
    autoriza();
    tela().btnEditar2.click();
    for (Control *campo : std::initializer_list<Control *>{&tela().edtTotalFrete, &tela().edtDataEmissao,
                                                           &tela().edtTipoEmissao, &tela().edtTomadorServico})
        EXPECT_FALSE(campo->isWritable());
    EXPECT_TRUE(tela().edtCFOP.isWritable());

    for (const int cfop : {6360, 6206}) { // the books would take the tax back
        digita(tela(), {{"COD_CFOP", cfop}});
        tela().BtGravar.click();
        EXPECT_THAT(disse.last().toStdString(), HasSubstr("não altera o CFOP 6352 para " + std::to_string(cfop)));
    }
    digita(tela(), {{"COD_CFOP", 6352}});
    tela().edtCnpjDestino.Repete({{"COD_CLIENTE", boaSerra}});
    tela().BtGravar.click();
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("não altera o destinatário"));
    tela().edtCnpjDestino.Repete({{"COD_CLIENTE", valeVerde}});
    tela().TbPrincipal.set("BASE_CALCULO", 10); // by any other way
    tela().BtGravar.click();
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("não altera \"Base de cálculo\""));
    tela().TbPrincipal.set("BASE_CALCULO", tela().TbPrincipal.oldValue("BASE_CALCULO"));
    tela().TbPrincipal.set("UF_ENTREGA", "BA");
    tela().BtGravar.click();
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("não altera o estado em que o transporte termina"));
    tela().TbPrincipal.set("UF_COLETA", "RJ");
    digita(tela(), {{"COD_CFOP", 6932}});
    tela().BtGravar.click();
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("não altera o estado em que o transporte começa"));
    EXPECT_TRUE(tela().Editando());
}

TEST_F(CTeDoCTRC, ALetterExchangesAReceiverAndNeverRemovesHim)
{
    banco.execute("insert into CTRC_USUARIO_APTO_ALTERACAO (COD_USUARIO) values (201)");
    preenche();
    digitaParte(tela().edtCnpjConsignatario, cnpjBoaSerra);
    escolheCuritiba();
    gravaETransmite();
    ModalScript semJanelas;
    tela().btnEditar2.click();
    tela().edtCnpjConsignatario.Limpa();
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("não tira dele o recebedor"));
    digitaParte(tela().edtCnpjConsignatario, "90020030053");
    grava();

    tela().btnEditar2.click(); // a dispatcher, by mistake: that letter isn't sent
    digitaParte(tela().edtCnpjRedespacho, cnpjRioManso);
    grava();
    tela().btnEditar2.click();
    tela().edtCnpjRedespacho.Limpa();
    grava();
}

// That the goods were another carrier's is often noticed too late.
TEST_F(CTeDoCTRC, NoLetterTurnsAShippersBillIntoAnotherCarriers)
{
    autoriza();
    ModalScript semJanelas;
    const auto recusa = [this](const QList<std::pair<QString, QVariant>> &valores, const char *diz) {
        tela().btnEditar2.click();
        digita(tela(), valores);
        if (tela().TbPrincipal.flag("FATURAR_PARA_REDESPACHO"))
            digitaParte(tela().edtCnpjClienteRedespacho, cnpjBoaSerra);
        EXPECT_FALSE(tela().BtGravarClick());
        EXPECT_THAT(disse.last().toStdString(), HasSubstr(diz));
        desiste();
    };
    recusa({{"CTRC_DOC_ANTERIOR_CHAVE", ComporChaveAcesso(35, cnpjBoaSerra, 1, Clock::today(), 5, 1, 4711, 57)}},
           "autorizado sem CT-e anterior");
    recusa({{"FATURAR_PARA_REDESPACHO", "T"}}, "não altera quem paga o frete");
}

TEST_F(CTeDoCTRC, ALetterThatNamesAReceiverLeavesTheTownOfARecipientWhoMovedSince)
{
    autoriza();
    banco.execute("update CLIENTE set ENDERECO_ENTREGA_CIDADE = 'LONDRINA', ENDERECO_ENTREGA_CIDADE_IBGE = '4113700' "
                  "where CNPJ = :cnpj", {{"cnpj", cnpjValeVerde}});
    tela().qrClienteDestino.reopen();
    ModalScript semJanelas;
    tela().btnEditar2.click();
    digitaParte(tela().edtCnpjConsignatario, cnpjBoaSerra);
    EXPECT_EQ(tela().edtCidadeEntrega.text(), u"CURITIBA");
}

// Once the letter is sent, the CT-e can't be cancelled any more.
TEST_F(CTeDoCTRC, WhoTakesInOrHandsOverInAnotherStateIsAskedAboutBeforeALetterNamesHim)
{
    banco.execute("update TRANSPORTADORES set ENDERECO_CIDADE = 'PARANAGUÁ', ENDERECO_CIDADE_IBGE = '4118204', "
                  "COD_UF = 41");
    autoriza();
    ModalScript semJanelas;
    tela().btnEditar2.click();
    digitaParte(tela().edtCnpjConsignatario, cnpjBoaSerra);
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_THAT(disse.last(), Contem("O recebedor fica em SÃO PAULO/SP, e a entrega, pela rota, é em CURITIBA/PR"));
    tela().edtCnpjConsignatario.Limpa();
    digitaParte(tela().edtCnpjRedespacho, cnpjRioManso);
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_THAT(disse.last(), Contem("O expedidor fica em PARANAGUÁ/PR, e a coleta, pela rota, é em CAMPINAS/SP"));
}

TEST_F(CTeDoCTRC, ThePayerFollowsIntoAnotherRegisterOfHisOwn)
{
    autoriza();
    const QString certo = "9072000200014802";
    banco.execute("insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL, COD_STATUS, COD_TABELA) "
                  "select :certo, CNPJ, RAZAOSOCIAL, COD_STATUS, COD_TABELA from CLIENTE where CNPJ = :cnpj",
                  {{"certo", certo}, {"cnpj", cnpjAlvorada}});
    tela().qrClienteOrigem.reopen();
    ModalScript semJanelas;
    tela().btnEditar2.click();
    tela().edtCnpjOrigem.Repete({{"COD_CLIENTE", certo}});
    grava();
    EXPECT_EQ(doCtrc(1, "COD_PAGADOR"), certo);
}

TEST_F(CTeDoCTRC, ALetterTellsNothingOfAPartyThatMovedSince)
{
    banco.execute("insert into CTRC_USUARIO_APTO_ALTERACAO (COD_USUARIO) values (201)");
    preenche();
    digita(tela(), {{"FATURAR_PARA_REDESPACHO", "T"}, {"TOMADOR_SERVICO", "EXPEDIDOR"}});
    digitaParte(tela().edtCnpjClienteRedespacho, cnpjBoaSerra);
    gravaETransmite();
    banco.execute("update CLIENTE set RAZAOSOCIAL = 'OUTRO NOME', ENDERECO_ENTREGA_LOGRADOURO = 'OUTRA RUA'");

    TfrmCadCTRC depois;
    depois.BtEditarClick();
    depois.btnEditar2.click();
    digita(depois, {{"OBS", "X"}});
    disse.answer(No).answer(No);
    ModalScript semJanelas;
    ASSERT_TRUE(depois.BtGravarClick()) << qPrintable(disse.last());
    EXPECT_THAT(itensDaCarta(), ElementsAre("1 OBS X compl xObs"));
}

TEST_F(CTeDoCTRC, ALetterTellsTheRightAddressOfWhoIsChosenAgain)
{
    autoriza();
    banco.execute("update CLIENTE set ENDERECO_ENTREGA_NUMERO = '770'");
    ModalScript semJanelas;
    tela().btnEditar2.click();
    tela().edtCnpjDestino.Repete({{"COD_CLIENTE", valeVerde}}); // as by the search, or after "Detalhar Cliente"
    grava();
    EXPECT_THAT(itensDaCarta(), ElementsAre("1 DESTINATARIO_END_NUMERO 77 770 enderDest nro"));
    EXPECT_TRUE(TDMCTE().CTe_CartaCorrecaoEletronica(1, 1, 1, 1)) << qPrintable(disse.last());
}

TEST_F(CTeDoCTRC, ALetterTellsOfChangedAndRemovedInvoices)
{
    autoriza();
    tela().btnEditar2.click();
    ModalScript modal;
    modal.then<TfrmNotasFiscaisCTRC>([this](TfrmNotasFiscaisCTRC &notas) {
        notas.btnEditar2Click();
        digita(notas, {{"SERIE", "2"}, {"PESO", 1}, {"NOTA_CHAVE_NFE", {}}});
        EXPECT_FALSE(notas.BtGravarClick());
        EXPECT_THAT(disse.last(), Contem("não troca uma nota sem chave por uma NF-e"));
        digita(notas, {{"NOTA_CHAVE_NFE", notas.TbPrincipal.oldValue("NOTA_CHAVE_NFE")}});
        notas.BtGravarClick();
        disse.answer(Yes);
        notas.BtExcluirClick();
    });
    tela().btnNotasFiscais.click();
    grava();
    EXPECT_THAT(itensDaCarta().mid(3), ElementsAre("1 SERIE 1 2", "1 REMOVER NF 4711"));
}

TEST_F(CTeDoCTRC, ANotaThatIsAddedAndTakenOffAgainNeedsNoLetter)
{
    autoriza();
    tela().btnEditar2.click();
    incluiNota(4712);
    ModalScript modal;
    modal.then<TfrmNotasFiscaisCTRC>([this](TfrmNotasFiscaisCTRC &notas) {
        EXPECT_TRUE(notas.TbPrincipal.locate("NUM_NOTA", "4712"));
        disse.answer(Yes);
        notas.BtExcluir.click();
    });
    tela().btnNotasFiscais.click();
    grava();
    EXPECT_THAT(itensDaCarta(), IsEmpty());
}

TEST_F(CTeDoCTRC, ALetterNamesTheNotasThatTheBillHasInTheEnd)
{
    autoriza({4720});
    const auto corrige = [this](const std::function<void(TfrmNotasFiscaisCTRC &)> &notas) {
        tela().btnEditar2.click();
        ModalScript modal;
        modal.then<TfrmNotasFiscaisCTRC>(notas);
        tela().btnNotasFiscais.click();
        disse.answer(No);
        grava();
        TDMCTE DMCTE;
        const int carta = valor("select max(COD_CARTA_CORRECAO) from CARTA_CORRECAO").toInt();
        EXPECT_TRUE(DMCTE.CTe_CartaCorrecaoEletronica(1, 1, carta, 1));
        QStringList ditas;
        for (const auto &uma : DMCTE.Cte.EventoCTe.Evento.at(0).InfEvento.detEvento.infCorrecao)
            if (uma.grupoAlterado == u"infNFe")
                ditas << QStringLiteral("%1 %2").arg(uma.valorAlterado.mid(30, 4)).arg(uma.nroItemAlterado);
        return ditas;
    };
    const auto muda = [](int numero, const QList<int> &outros) {
        return [=](TfrmNotasFiscaisCTRC &notas) {
            EXPECT_TRUE(notas.TbPrincipal.locate("NUM_NOTA", QString::number(numero)));
            for (const int outro : outros) {
                notas.btnEditar2Click();
                digitaNota(notas, outro);
                EXPECT_TRUE(notas.BtGravarClick());
            }
        };
    };
    const auto troca = [this](int numero, int outro) { // 0: none
        return [=, this](TfrmNotasFiscaisCTRC &notas) {
            if (numero != 0) {
                EXPECT_TRUE(notas.TbPrincipal.locate("NUM_NOTA", QString::number(numero)));
                disse.answer(Yes);
                notas.BtExcluirClick();
            }
            if (outro == 0) return;
            notas.BtInserir.click();
            digitaNota(notas, outro);
            EXPECT_TRUE(notas.BtGravarClick());
        };
    };
    EXPECT_THAT(corrige(muda(4711, {4712})), ElementsAre("4712 1"));
    EXPECT_THAT(corrige(muda(4712, {4713, 4714})), ElementsAre("4714 1")) << "step by step";
    EXPECT_THAT(corrige(troca(4714, 4711)), ElementsAre("4711 1")) << "as it was at first";
    EXPECT_THAT(corrige(muda(4720, {4721})), ElementsAre("4711 1", "4721 2")) << "also what the last letter said";
    EXPECT_THAT(corrige(troca(0, 4700)), ElementsAre("4711 1", "4721 2")) << "one that is only added takes no place";
    EXPECT_THAT(corrige(troca(4700, 0)), ElementsAre("4711 1", "4721 2"));
    EXPECT_THAT(corrige(troca(4711, 0)), ElementsAre("4721 2")) << "nor does the other go back";
    EXPECT_THAT(corrige(troca(0, 4800)), ElementsAre("4800 1", "4721 2"));
    EXPECT_THAT(corrige(troca(0, 4600)), ElementsAre("4800 1", "4721 2"));
}

TEST_F(CTeDoCTRC, ALetterTakesTheNextNumberWhenAColleagueIsWritingOne)
{
    autoriza();
    TransactionGuard colega(banco.connection);
    banco.execute("insert into CARTA_CORRECAO (COD_CARTA_CORRECAO, COD_FILIAL_GERACAO) values (1, 1)");
    tela().btnEditar2.click();
    digita(tela(), {{"OBS", "X"}});
    disse.answer(No).answer(No);
    ModalScript semJanelas;
    grava();
    colega.commit();
    EXPECT_THAT(itensDaCarta(), ElementsAre("2 OBS X compl xObs"));
}

TEST_F(CTeDoCTRC, AComplementCopiesItsSourceOrLeavesNothing)
{
    autoriza();
    banco.execute("update CTRC set VALOR_ISENTO = VALOR_TOTAL, IMPOSTO_VALOR_RESTITUIDO = 25, VALOR_OUTROS = 15, "
                  "DESCONTO_PARA_DUPLICATA = 60, DATA_ENTREGA = current_date, COD_ENTREGAS_ENTREGUES = 7, "
                  "IMPOSTO_TEXTO_IMPRESSAO = 'RESTITUIDO 25,00'");
    ModalScript modal;
    tela().btnComplementoClick(); // and the dialog is cancelled
    EXPECT_FALSE(tela().Editando() || dados.transacao.inTransaction());
    EXPECT_EQ(tela().edtCodigo.number(), 1);

    modal.then<TfrmTelaComum>([](TfrmTelaComum &valores) {
        const QVariant total = QVariant::fromValue(Money::fromCents(10005)); // four fifths of 12 %: 9,6048
        digita(valores, {{"VALOR_TOTAL", total}, {"VALOR_ICMS", 7}});
        parte<CheckBox>(valores, "cbxZerarComposicaoFrete").setChecked(true);
        valores.BtGravar.click(); // refused
        digita(valores, {{"BASE_CALCULO", 40}, {"BASE_CALCULO", total}});
        valores.BtGravar.click();
    });
    tela().btnComplementoClick();
    EXPECT_EQ(filhos(), "1,2|1,2|1,2|1,2");
    EXPECT_EQ(contador(), 2);
    EXPECT_THAT(
        linhas("select TIPO_CTRC, VALOR_TOTAL, CIDADE_ENTREGA, CHAVE_ACESSO, PROTOCOLO_TRANSMISSAO, DATA_IMPRESSAO, "
               "CHAVE_ACESSO_CTE_COMPLEMENTADO from CTRC where CODIGO = 2"),
        ElementsAre("COMPLEMENTO 100,05 CURITIBA " + doCtrc(1, "CHAVE_ACESSO")));
    EXPECT_THAT(linhas("select BASE_CALCULO, VALOR_ICMS, VALOR_ISENTO, IMPOSTO_VALOR_RESTITUIDO, "
                       "IMPOSTO_TEXTO_IMPRESSAO, VALOR_OUTROS, DESCONTO_PARA_DUPLICATA, DATA_ENTREGA, "
                       "COD_ENTREGAS_ENTREGUES from CTRC where CODIGO = 2"),
                ElementsAre("100,05 12,01 0 9,6 RESTITUIDO 9,60 0 0"));
    EXPECT_THAT(linhas("select count(*), sum(VALOR) from CTRC_COMPOSICAO where COD_CTRC = 2"), ElementsAre("6 100,05"));

    tela().btnComplementoClick();
    EXPECT_EQ(disse.last(), u"Este CT-e é um complemento.\r\nGere o outro a partir do CTRC 1");
    tela().btnTransmitirCTeClick();
    EXPECT_NE(doCtrc(2, "PROTOCOLO_TRANSMISSAO"), "");
}

TEST_F(CTeDoCTRC, AComplementRepeatsWhatWasAuthorisedAndNotALetter)
{
    banco.execute("insert into CTRC_USUARIO_APTO_ALTERACAO (COD_USUARIO) values (201)");
    preenche();
    digitaParte(tela().edtCnpjConsignatario, cnpjBoaSerra);
    escolheCuritiba();
    gravaETransmite();
    tela().btnEditar2.click();
    digitaParte(tela().edtCnpjConsignatario, "90020030053");
    ModalScript modal;
    grava();
    complementa(modal);
    EXPECT_THAT(linhas("select CONSIGNATARIO_CNPJ, QUANTIDADE, PESO, ESPECIE, NATUREZA_CARGA from CTRC_DADOS_IMPRESSOS "
                       "where COD_CTRC = 2"),
                ElementsAre(cnpjBoaSerra + QString(" 4 500 CAIXAS DIVERSOS")));
    tela().btnEditar2.click();
    digitaParte(tela().edtCnpjConsignatario, "90020030053");
    grava();
    EXPECT_THAT(erroDe([&] { tela().btnTransmitirCTeClick(); }),
                HasSubstr("tem de repetir o recebedor (90.740.004/0001-07) do CTRC 1, como foi autorizado"));
    tela().btnEditar2.click();
    digitaParte(tela().edtCnpjConsignatario, cnpjBoaSerra);
    EXPECT_THAT(gravaETransmite(), HasSubstr("<infCteComp>"));
}

TEST_F(CTeDoCTRC, AComplementRepeatsItsPartiesWhateverTheirRegistersSayByNow)
{
    preenche();
    digitaParte(tela().edtCnpjConsignatario, cnpjBoaSerra);
    gravaETransmite();
    banco.execute("update CLIENTE set CNPJ = iif(CNPJ = '90740004000107', '11222333000181', '45997418000153') "
                  "where CNPJ in ('90740004000107', '90720002000148')");
    ModalScript modal;
    complementa(modal);
    tela().btnEditar2.click();
    digita(tela(), {{"VALOR_TOTAL", 60}});
    EXPECT_THAT(gravaETransmite(), AllOf(HasSubstr("<infCteComp>"), HasSubstr("<receb><CNPJ>90740004000107")));
}

TEST_F(CTeDoCTRC, AComplementIsCalculatedFromItsOwnTotal)
{
    const auto composicao = [this] {
        return linhas("select DESCRICAO, VALOR from CTRC_COMPOSICAO where COD_CTRC = 2 order by VALOR").join(u'|');
    };
    const auto frete = [this] {
        return linhas("select VALOR_TOTAL, BASE_CALCULO, VALOR_ICMS from CTRC where CODIGO = 2");
    };
    autoriza();
    ModalScript modal;
    modal.then<TfrmTelaComum>([](TfrmTelaComum &valores) { valores.BtGravar.click(); });
    tela().btnComplementoClick();
    EXPECT_THAT(frete(), IsEmpty()) << "the whole freight again";
    complementa(modal);
    EXPECT_THAT(frete(), ElementsAre("50 50 6"));
    EXPECT_EQ(composicao(), "FRETE PESO 50");

    tela().btnEditar2.click();
    digita(tela(), {{"VALOR_OUTROS", 10}});
    for (int vezes = 0; vezes < 2; ++vezes) EXPECT_TRUE(tela().btnCalcularClick());
    grava();
    EXPECT_THAT(frete(), ElementsAre("60 60 7,2"));
    EXPECT_EQ(composicao(), "OUTROS VALORES 10|FRETE PESO 50");

    tela().btnEditar2.click();
    digita(tela(), {{"VALOR_TOTAL", 80}});
    disse.clear();
    grava();
    EXPECT_THAT(disse.texts(), IsEmpty());
    EXPECT_THAT(frete(), ElementsAre("80 80 9,6"));
    EXPECT_EQ(composicao(), "OUTROS VALORES 10|FRETE PESO 70");
}

TEST_F(CTeDoCTRC, WhatIsNoComplementAnyMoreIsPricedAndIssuedLikeAnyOther)
{
    autoriza();
    ModalScript modal;
    complementa(modal);
    tela().btnEditar2.click();
    digita(tela(), {{"TIPO_CTRC", "NORMAL"}});
    EXPECT_TRUE(tela().btnCalcularClick());
    disse.answer(Message::Answer::Yes); // it has the first one's notas
    EXPECT_THAT(gravaETransmite(), AllOf(HasSubstr("<tpCTe>0"), Not(HasSubstr("<infCteComp>"))));
    EXPECT_EQ(doCtrc(2, "VALOR_TOTAL"), doCtrc(1, "VALOR_TOTAL"));
    EXPECT_EQ(doCtrc(2, "CHAVE_ACESSO_CTE_COMPLEMENTADO"), "");
}

TEST_F(CTeDoCTRC, AComplementOfTheTaxAloneKeepsIt)
{
    autoriza();
    ModalScript modal;
    modal.then<TfrmTelaComum>([](TfrmTelaComum &valores) {
        digita(valores, {{"VALOR_TOTAL", 0}, {"BASE_CALCULO", 100}});
        digita(valores, {{"ALIQUOTA", 7}}); // comes after it
        valores.BtGravar.click();
    });
    tela().btnComplementoClick();
    tela().btnEditar2.click();
    EXPECT_TRUE(tela().btnCalcularClick());
    EXPECT_THAT(gravaETransmite(), AllOf(HasSubstr("<vTPrest>0.00"), HasSubstr("<vICMS>7.00")));
}

TEST_F(CTeDoCTRC, AnNFeBringsItsPartiesItsFiguresAndItsPayerOnce)
{
    NotaDeTeste nota = notaConhecida();
    nota.emitente = NotaDeTeste().emitente; // unknown
    nota.modFrete = 1;
    nota.pesoB = 0;
    const QString arquivo = nota.gravar("NFe\\IMPORTADAS\\");
    ASSERT_TRUE(QFile::rename(arquivo, QString(arquivo).replace("-nfe.xml", "-procNfe.XML"))); // as he has mailed it
    tela().BtInserir.click();
    disse.clear();
    {
        ModalScript modal;
        modal.then<TfrmInformeChaveNfe>([&](TfrmInformeChaveNfe &pergunta) {
            QTest::keyClicks(&pergunta.edtChaveNfe, nota.chave() + '\r'); // as a bar code reader
        });
        tela().btnImportar.click();
    }
    EXPECT_THAT(disse.texts(), IsEmpty());
    tela().ImportaDadosNFe(nota.chave());
    EXPECT_TRUE(disse.last().startsWith("Já existe uma Nota Fiscal"));
    confirmaMercadoria();
    grava();
    EXPECT_THAT(linhas("select REMETENTE_NOME, DESTINATARIO_CNPJ, PESO, QUANTIDADE, TOMADOR_SERVICO from CTRC, "
                       "CTRC_DADOS_IMPRESSOS where COD_FILIAL = COD_FILIAL_CTRC"),
                ElementsAre("METALÚRGICA SÃO JOÃO & FILHOS LTDA 90730003000173 312,5 12 DESTINARIO"));
    tela().btnTransmitirCTeClick();
    EXPECT_NE(doCtrc(1, "PROTOCOLO_TRANSMISSAO"), "");
}

TEST_F(CTeDoCTRC, NFesReadWhileTheProgramIsBusyAreAllTakenBeforeTheBillIsSaved)
{
    NotaDeTeste nota = notaConhecida();
    tela().BtInserir.click();
    tela().show();
    for (const int numero : {4711, 4712, 4713}) {
        nota.numero = numero;
        nota.gravar("NFe\\IMPORTADAS\\");
        tela().btnImportar.setFocus();
        tela().btnImportar.click();
        QTest::keyClicks(&tela().btnImportar, nota.chave() + '\r');
    }
    tela().BtGravar.click();
    QCoreApplication::processEvents();
    EXPECT_TRUE(tela().edtCodRota.isWritable());
    EXPECT_EQ(tela().edtVolumes.text(), "36,00");
}

TEST_F(CTeDoCTRC, OfSeveralNFesOneWithoutItsWeightOrItsValueDoesNotTravelFreeUnsaid)
{
    const NotaDeTeste inteira = notaConhecida();
    NotaDeTeste semPeso = inteira, semValor = inteira;
    semPeso.numero = 4712, semPeso.pesoB = semPeso.pesoL = 0;
    semValor.numero = 4713, semValor.itens = 0;
    tela().BtInserir.click();
    for (const NotaDeTeste &nota : {inteira, semPeso, semValor}) {
        nota.gravar("NFe\\IMPORTADAS\\");
        EXPECT_TRUE(tela().ImportaDadosNFe(nota.chave()));
    }
    tela().TbPrincipal.set("PESO_CUBADO", 900); // which the price goes by, and neither the CT-e nor the manifest
    confirmaMercadoria();
    disse.clear();
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_THAT(disse.last(), AllOf(Contem("vieram sem peso: 4712."), Contem("680,00 kg")));
    disse.answer(Message::Answer::No); // the first one has it for both
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_THAT(disse.last(), Contem("vieram sem valor: 4713."));
    disse.answer(Message::Answer::No);
    EXPECT_TRUE(tela().BtGravarClick());
}

TEST_F(CTeDoCTRC, AnNFeWhoseNotaTheUserMayNotEnterLeavesTheBillAsItIs)
{
    const NotaDeTeste nota = notaConhecida();
    nota.gravar("NFe\\IMPORTADAS\\");
    TUserControl::Direitos direitos = TUserControl::Direitos::todos();
    direitos.componentes.remove("frmNotasFiscaisCTRC.BtInserir");
    dados.UserControl1->GravaDireitos(201, direitos);
    ASSERT_EQ(dados.UserControl1->VerificaLogin("MARIA", "ABC"), TUserControl::Ok);
    tela().BtInserir.click();
    EXPECT_FALSE(tela().ImportaDadosNFe(nota.chave()));
    EXPECT_EQ(disse.last(), "Você não tem acesso a \"Novo\" em \"Notas Fiscais CTRC\".");
    EXPECT_TRUE(tela().edtCnpjOrigem.isEmpty());
}

TEST_F(CTeDoCTRC, AnotherNFeNeverExchangesTheParties)
{
    NotaDeTeste primeira = notaConhecida(), outra = primeira, deOutro;
    outra.numero = 4712;
    outra.modFrete = 1;
    outra.destinatario.CNPJCPF = cnpjBoaSerra;
    for (const NotaDeTeste &nota : {primeira, outra, deOutro}) nota.gravar("NFe\\IMPORTADAS\\");
    const auto naTela = [this] {
        return QStringList{tela().edtCnpjOrigem.key(), tela().edtCnpjDestino.key(),
                           tela().edtTomadorServico.value().toString(), tela().edtVolumes.text()};
    };
    tela().BtInserir.click();
    EXPECT_TRUE(tela().ImportaDadosNFe(primeira.chave()));
    const QStringList partes{cnpjAlvorada, cnpjValeVerde, "REMETENTE"};
    EXPECT_EQ(naTela(), partes + QStringList{"12,00"});
    disse.clear();
    EXPECT_FALSE(tela().ImportaDadosNFe(outra.chave()));
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("tem outro destinatário e outro tomador (o destinatário).")));
    EXPECT_EQ(naTela(), partes + QStringList{"12,00"});
    disse.answer(Yes);
    EXPECT_TRUE(tela().ImportaDadosNFe(outra.chave()));
    disse.clear();
    EXPECT_FALSE(tela().ImportaDadosNFe(deOutro.chave()));
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("Um CT-e só leva notas de um remetente")));
    EXPECT_EQ(naTela(), partes + QStringList{"24,00"});
}

TEST_F(CTeDoCTRC, AnNFeOfAnotherSenderIsAskedAboutOnce)
{
    const NotaDeTeste nota = notaConhecida();
    nota.gravar("NFe\\IMPORTADAS\\");
    tela().BtInserir.click();
    digitaParte(tela().edtCnpjOrigem, cnpjBoaSerra);
    disse.clear();
    disse.answer(Yes);
    leNaJanelaDasNotas(nota);
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("Esta NFe tem outro remetente"), Contem("não sai da cidade")));
    EXPECT_TRUE(tela().edtTomadorServico.isEmpty()) << "who wrote the nota pays, and not this sender";
}

// ALVORADA had them sent at her cost, and pays for the way back, too.
TEST_F(CTeDoCTRC, GoodsThatGoBackWithTheirNFeHaveTheSamePayer)
{
    const NotaDeTeste nota = notaConhecida();
    nota.gravar("NFe\\IMPORTADAS\\");
    for (const auto &[notaPrimeiro, corrigido] : {std::pair{true, false}, {false, false}, {true, true}}) {
        tela().BtInserir.click();
        if (notaPrimeiro) tela().ImportaDadosNFe(nota.chave());
        if (corrigido) {
            confirmaMercadoria();
            grava();
            tela().btnEditar2.click();
        }
        tela().edtCnpjDestino.Limpa();
        digitaParte(tela().edtCnpjOrigem, cnpjValeVerde);
        digitaParte(tela().edtCnpjDestino, cnpjAlvorada);
        disse.clear();
        if (!notaPrimeiro) {
            disse.answer(Yes);
            EXPECT_TRUE(tela().ImportaDadosNFe(nota.chave()));
            EXPECT_THAT(disse.texts(), ElementsAre(Contem("A mercadoria volta com ela para TECELAGEM ALVORADA")));
        }
        for (const bool outraVez : {false, true}) {
            if (outraVez) {
                ModalScript modal;
                modal.then<TfrmNotasFiscaisCTRC>([](TfrmNotasFiscaisCTRC &notas) { notas.BtExcluir.click(); });
                disse.answer(Yes);
                tela().btnNotasFiscais.click();
                EXPECT_TRUE(tela().ImportaDadosNFe(nota.chave()));
            }
            EXPECT_EQ(tela().edtCnpjOrigem.key(), cnpjValeVerde);
            EXPECT_EQ(tela().edtTomadorServico.value(), "DESTINARIO");
        }
        desiste();
    }
}

TEST_F(CTeDoCTRC, TheRightNFeTakesThePlaceOfOneThatWasTheWrongWayRound)
{
    NotaDeTeste errada = notaConhecida(), certa = errada;
    certa.numero = 4712;
    certa.modFrete = 9;
    std::swap(certa.emitente, certa.destinatario);
    for (const NotaDeTeste &nota : {errada, certa}) nota.gravar("NFe\\IMPORTADAS\\");
    for (const bool gravada : {false, true}) {
        tela().BtInserir.click();
        EXPECT_TRUE(tela().ImportaDadosNFe(errada.chave()));
        if (gravada) {
            confirmaMercadoria();
            grava();
            tela().btnEditar2.click();
        }
        disse.answer(Yes);
        ModalScript modal;
        modal.then<TfrmNotasFiscaisCTRC>([](TfrmNotasFiscaisCTRC &notas) { notas.BtExcluir.click(); });
        tela().btnNotasFiscais.click();
        disse.clear();
        EXPECT_TRUE(tela().ImportaDadosNFe(certa.chave()));
        EXPECT_EQ(tela().edtCnpjOrigem.key() + ' ' + tela().edtCnpjDestino.key(),
                  QString(cnpjValeVerde) + ' ' + cnpjAlvorada);
        EXPECT_TRUE(tela().edtTomadorServico.isEmpty()) << "the wrong one's payer isn't this one's";
        EXPECT_THAT(disse.texts(), IsEmpty());
        desiste();
    }
}

TEST_F(CTeDoCTRC, TheNFesThatAreLeftTellWhoReceivesAndWhoPays)
{
    NotaDeTeste errada = notaConhecida(), certa = errada, outra = errada;
    errada.destinatario.CNPJCPF = cnpjBoaSerra;
    errada.destinatario.IE = "244003034111";
    errada.modFrete = 1;
    certa.numero = 4712;
    outra.numero = 4713;
    const auto importa = [&](const NotaDeTeste &nota) {
        nota.gravar("NFe\\IMPORTADAS\\");
        disse.answer(Yes); // it may have another recipient, or payer
        EXPECT_TRUE(tela().ImportaDadosNFe(nota.chave()));
    };
    const auto tira = [&](const char *numero) {
        ModalScript modal;
        modal.then<TfrmNotasFiscaisCTRC>([numero](TfrmNotasFiscaisCTRC &notas) {
            EXPECT_TRUE(notas.TbPrincipal.locate("NUM_NOTA", numero));
            notas.BtExcluir.click();
        });
        tela().qrNotasCtrc.last(); // the right one was looked at
        disse.clear();
        disse.answer(Yes);
        tela().btnNotasFiscais.click();
    };
    tela().BtInserir.click();
    importa(errada);
    importa(certa);
    EXPECT_EQ(tela().edtCnpjDestino.key(), cnpjBoaSerra);
    tira("4711");
    EXPECT_EQ(tela().edtCnpjDestino.key(), cnpjValeVerde);
    EXPECT_EQ(tela().edtTomadorServico.value(), "REMETENTE");

    digita(tela(), {{"TOMADOR_SERVICO", "DESTINARIO"}});
    importa(outra);
    tira("4712");
    EXPECT_EQ(disse.texts().size(), 1) << "the clerk knows better who pays";
    EXPECT_EQ(tela().edtTomadorServico.value(), "DESTINARIO");
    desiste();

    tela().BtInserir.click();
    for (const NotaDeTeste &nota : {errada, certa, outra}) importa(nota);
    tira("4711");
    EXPECT_THAT(disse.last(), Contem("As notas que ficaram têm outro destinatário e outro tomador (o remetente)"));
    EXPECT_EQ(tela().edtCnpjDestino.key(), cnpjValeVerde);
    EXPECT_EQ(tela().edtTomadorServico.value(), "REMETENTE");
    desiste();

    // One bill for several shops, and the first of them refuses its goods, or a part of these.
    NotaDeTeste terceira = errada;
    terceira.numero = 4714;
    for (const bool recusaTudo : {false, true}) {
        if (recusaTudo) terceira.destinatario = NotaDeTeste().destinatario;
        tela().BtInserir.click();
        for (const NotaDeTeste &nota : {errada, certa, terceira}) importa(nota);
        tira("4711");
        EXPECT_EQ(tela().edtCnpjDestino.key(), recusaTudo ? cnpjValeVerde : cnpjBoaSerra);
        desiste();
    }

    errada.modFrete = 0;
    for (const bool varias : {false, true}) {
        tela().BtInserir.click();
        importa(errada);
        digita(tela(), {{"TOMADOR_SERVICO", "DESTINARIO"}});
        importa(certa);
        if (varias) importa(outra);
        tira("4711");
        EXPECT_EQ(tela().edtCnpjDestino.key(), cnpjValeVerde);
        EXPECT_EQ(tela().edtTomadorServico.value(), "DESTINARIO") << "as the clerk had said of the wrong one";
        desiste();
    }

    // In their own window, for parties that are typed: the wrong one is only looked at.
    errada.destinatario = certa.destinatario;
    errada.gravar("NFe\\IMPORTADAS\\");
    tela().BtInserir.click();
    digitaParte(tela().edtCnpjOrigem, cnpjAlvorada);
    digitaParte(tela().edtCnpjDestino, cnpjValeVerde);
    ModalScript modal;
    modal.then<TfrmNotasFiscaisCTRC>([&](TfrmNotasFiscaisCTRC &notas) {
        for (const NotaDeTeste &nota : {errada, certa}) {
            notas.BtCancelar.click();
            EXPECT_TRUE(tela().edtTomadorServico.isEmpty());
            notas.BtInserir.click();
            digita(notas, {{"NOTA_CHAVE_NFE", nota.chave()}});
            disse.answer(Yes);
            notas.btnImportarPorXML.click();
        }
        EXPECT_TRUE(notas.BtGravarClick());
        outra.entrega = "4113700";
        outra.gravar("NFe\\IMPORTADAS\\");
        notas.BtInserir.click();
        digita(notas, {{"NOTA_CHAVE_NFE", outra.chave()}});
        notas.btnImportarPorXML.click();
        EXPECT_EQ(disse.last(), "Esta NFe tem outro lugar da entrega.\r\nDeseja incluí-la assim mesmo?");
        notas.BtCancelar.click();
    });
    disse.clear();
    tela().btnNotasFiscais.click();
    EXPECT_EQ(tela().edtTomadorServico.value(), "REMETENTE");
}

TEST_F(CTeDoCTRC, AnNFeLeavesTheCarrierAsThePayerForWhomItIsCarried)
{
    const NotaDeTeste nota = notaConhecida();
    nota.gravar("NFe\\IMPORTADAS\\");
    tela().BtInserir.click();
    tela().rdgFATURAR_PARA_REDESPACHO.setValue("T");
    digitaParte(tela().edtCnpjClienteRedespacho, cnpjBoaSerra);
    disse.clear();
    EXPECT_TRUE(tela().ImportaDadosNFe(nota.chave()));
    EXPECT_THAT(disse.texts(), IsEmpty());
    ModalScript modal;
    modal.then<TfrmNotasFiscaisCTRC>([](TfrmNotasFiscaisCTRC &notas) { notas.BtExcluir.click(); });
    disse.answer(Yes);
    tela().btnNotasFiscais.click(); // it was another one
    disse.clear();
    EXPECT_TRUE(tela().ImportaDadosNFe(nota.chave()));
    EXPECT_THAT(disse.texts(), IsEmpty());
    EXPECT_EQ(tela().edtTomadorServico.value(), "EXPEDIDOR");
}

// Sold to one and taken to another: the buyer pays.
TEST_F(CTeDoCTRC, WhoTakesThePlaceOfAnNFesPayerIsChargedOnlyWhenTheUserSaysSo)
{
    NotaDeTeste nota = notaConhecida();
    nota.modFrete = 1;
    nota.gravar("NFe\\IMPORTADAS\\");
    tela().BtInserir.click();
    EXPECT_TRUE(tela().ImportaDadosNFe(nota.chave()));
    confirmaMercadoria();
    digitaParte(tela().edtCnpjDestino, cnpjBoaSerra);
    digita(tela(), {{"COD_ROTA", 3}, {"COD_CFOP", 5352}});
    disse.clear();
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("O frete era de CONFECÇÕES VALE VERDE LTDA")));
    disse.answer(Yes);
    grava();
    EXPECT_EQ(doCtrc(1, "COD_PAGADOR"), boaSerra);
}

TEST_F(CTeDoCTRC, AnNFeWhoseFreightAnotherPaysIsAskedAboutOnce)
{
    NotaDeTeste nota = notaConhecida();
    const auto importa = [&](int numero, int modFrete) {
        nota.numero = numero;
        nota.modFrete = modFrete;
        nota.gravar("NFe\\IMPORTADAS\\");
        return tela().ImportaDadosNFe(nota.chave());
    };
    tela().BtInserir.click();
    EXPECT_TRUE(importa(1, 0));
    disse.clear();
    EXPECT_FALSE(importa(2, 1));
    EXPECT_THAT(disse.last(), Contem("Esta NFe tem outro tomador (o destinatário)"));
    disse.answer(Yes);
    EXPECT_TRUE(importa(2, 1));
    EXPECT_TRUE(importa(3, 1) && importa(4, 0));
    EXPECT_EQ(disse.texts().size(), 2);
}

// Typed first, another customer would be charged, or get the goods.
TEST_F(CTeDoCTRC, AnNFeThatSaysOtherwiseThanWhatWasTypedIsAskedAbout)
{
    NotaDeTeste nota = notaConhecida();
    nota.modFrete = 1;
    nota.gravar("NFe\\IMPORTADAS\\");
    const auto digitaEImporta = [&](const std::function<void()> &importa) {
        tela().BtInserir.click();
        digitaParte(tela().edtCnpjOrigem, cnpjAlvorada);
        digitaParte(tela().edtCnpjDestino, cnpjBoaSerra);
        digita(tela(), {{"TOMADOR_SERVICO", "REMETENTE"}});
        disse.clear();
        importa();
        const QStringList naTela{tela().edtCnpjDestino.key(), tela().edtTomadorServico.value().toString(),
                                 tela().edtVolumes.text()};
        desiste();
        return naTela;
    };
    const auto pelaChave = [&] { tela().ImportaDadosNFe(nota.chave()); };
    EXPECT_EQ(digitaEImporta(pelaChave), QStringList({cnpjValeVerde, "DESTINARIO", "12,00"}));
    EXPECT_EQ(digitaEImporta([&] {
        disse.answer(No);
        pelaChave();
        EXPECT_THAT(disse.texts(), ElementsAre(Contem("Esta NFe tem outro destinatário e outro tomador"),
                                               Contem("não vai para a cidade do destinatário")));
    }), QStringList({cnpjBoaSerra, "REMETENTE", "12,00"}));
    EXPECT_EQ(digitaEImporta([&] {
        disse.answer(Message::Answer::Cancel);
        pelaChave();
    }), QStringList({cnpjBoaSerra, "REMETENTE", "0,00"}));
    EXPECT_EQ(digitaEImporta([&] {
        ModalScript modal;
        modal.then<TfrmNotasFiscaisCTRC>([&](TfrmNotasFiscaisCTRC &notas) {
            if (!notas.Editando()) notas.BtInserir.click();
            digita(notas, {{"NOTA_CHAVE_NFE", nota.chave()}});
            notas.btnImportarPorXML.click();
            EXPECT_THAT(disse.texts(), ElementsAre(Contem("Esta NFe tem outro destinatário")));
            EXPECT_TRUE(notas.edtNumNota.isEmpty());
            notas.BtCancelar.click();
        });
        tela().btnNotasFiscais.click();
    }), QStringList({cnpjBoaSerra, "REMETENTE", "0,00"}));
}

TEST_F(CTeDoCTRC, AnNFesGoodsGoWhereItSendsThem)
{
    NotaDeTeste devolucao = notaConhecida(), noPorto = devolucao; // who takes goods back writes the nota himself
    devolucao.tpNF = 0;
    noPorto.numero = 4712;
    noPorto.entrega = "3548500";
    for (const NotaDeTeste &nota : {devolucao, noPorto}) nota.gravar("NFe\\IMPORTADAS\\");
    const auto naTela = [this] {
        return QStringList{tela().edtCnpjOrigem.key(), tela().edtCnpjDestino.key(),
                           tela().edtTomadorServico.value().toString()};
    };
    tela().BtInserir.click();
    disse.clear();
    EXPECT_TRUE(tela().ImportaDadosNFe(devolucao.chave()));
    EXPECT_THAT(disse.texts(), IsEmpty());
    EXPECT_EQ(naTela(), QStringList({cnpjValeVerde, cnpjAlvorada, ""})) << "who pays is to be chosen";
    {
        ModalScript modal;
        modal.then<TfrmNotasFiscaisCTRC>([](TfrmNotasFiscaisCTRC &notas) {
            notas.btnEditar2.click();
            digita(notas, {{"PESO", 3}}); // which it left out
            EXPECT_TRUE(notas.BtGravarClick());
        });
        tela().btnNotasFiscais.click();
        EXPECT_THAT(disse.texts(), IsEmpty());
    }
    desiste();

    tela().BtInserir.click();
    disse.clear();
    EXPECT_TRUE(tela().ImportaDadosNFe(noPorto.chave()));
    EXPECT_EQ(naTela(), QStringList({cnpjAlvorada, cnpjValeVerde, "REMETENTE"}));
    noPorto.numero = 4713;
    noPorto.gravar("NFe\\IMPORTADAS\\");
    EXPECT_TRUE(tela().ImportaDadosNFe(noPorto.chave()));
    EXPECT_EQ(tela().edtCidadeEntrega.text(), u"SANTOS") << "where nobody is";
    EXPECT_THAT(disse.texts(), IsEmpty());
    desiste();

    noPorto.numero = 4715, noPorto.entrega = "4113700"; // to his own customer
    noPorto.gravar("NFe\\IMPORTADAS\\");
    tela().BtInserir.click();
    disse.clear();
    digita(tela(), {{"TOMADOR_SERVICO", "REMETENTE"}});
    EXPECT_TRUE(tela().ImportaDadosNFe(noPorto.chave()));
    EXPECT_EQ(tela().edtRota.value(), 4);
    confirmaMercadoria();
    grava();
    EXPECT_THAT(disse.texts(), IsEmpty());
    const auto ondeEntrega = [this] { return doCtrc(1, "CIDADE_ENTREGA") + ' ' + doCtrc(1, "OBS"); };
    EXPECT_EQ(ondeEntrega(), "LONDRINA ENTREGAR EM CAIS DO PORTO, 7, CENTRO, OUTRA CIDADE/SP");
    tela().btnEditar2.click();
    const auto tiraNota = [this] {
        ModalScript modal;
        modal.then<TfrmNotasFiscaisCTRC>([](TfrmNotasFiscaisCTRC &notas) { notas.BtExcluir.click(); });
        disse.answer(Yes);
        tela().btnNotasFiscais.click(); // it was the wrong one
    };
    tiraNota();
    NotaDeTeste certa = notaConhecida();
    certa.numero = 4718;
    certa.gravar("NFe\\IMPORTADAS\\");
    EXPECT_TRUE(tela().ImportaDadosNFe(certa.chave()));
    digita(tela(), {{"COD_ROTA", 1}});
    grava();
    EXPECT_EQ(ondeEntrega(), "CURITIBA ");

    const auto cidade = [this] { return tela().TbPrincipal.string("CIDADE_ENTREGA"); };
    noPorto.numero = 4716, noPorto.entrega = "4113700"; // to his own customer
    noPorto.gravar("NFe\\IMPORTADAS\\");
    devolucao.tpNF = 1, devolucao.numero = 4717;
    devolucao.gravar("NFe\\IMPORTADAS\\");
    tela().BtInserir.click();
    EXPECT_TRUE(tela().ImportaDadosNFe(noPorto.chave()));
    disse.clear();
    disse.answer(Yes);
    EXPECT_TRUE(tela().ImportaDadosNFe(devolucao.chave()));
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("Esta NFe tem outro lugar da entrega")));
    digita(tela(), {{"COD_ROTA", 4}});
    EXPECT_EQ(cidade(), "LONDRINA");
    tiraNota();
    EXPECT_EQ(cidade(), "CURITIBA");
    desiste();

    // Somebody abroad has no number in his notas.
    noPorto.numero = 4718, noPorto.destinatario.CNPJCPF.clear();
    noPorto.gravar("NFe\\IMPORTADAS\\");
    banco.execute("update CLIENTE set TIPO_CADASTRO = 'E' where COD_CLIENTE = :ele", {{"ele", valeVerde}});
    tela().BtInserir.click();
    EXPECT_TRUE(tela().ImportaDadosNFe(noPorto.chave()));
    tela().edtCnpjDestino.Repete({{"COD_CLIENTE", valeVerde}});
    digita(tela(), {{"COD_ROTA", 1}});
    EXPECT_EQ(cidade(), "LONDRINA");
    desiste();
    banco.execute("update CLIENTE set TIPO_CADASTRO = 'J' where COD_CLIENTE = :ele", {{"ele", valeVerde}});

    // Notas name his office. His register has it for the invoices, and the goods go to his warehouse.
    banco.execute("update CLIENTE set ENDERECO_COBRANCA_CIDADE_IBGE = '4106902', "
                  "ENDERECO_ENTREGA_CIDADE_IBGE = '4115200' where ENDERECO_ENTREGA_CIDADE_IBGE = '4106902'");
    devolucao.numero = 4714;
    devolucao.gravar("NFe\\IMPORTADAS\\");
    tela().BtInserir.click();
    disse.clear();
    EXPECT_TRUE(tela().ImportaDadosNFe(devolucao.chave()));
    EXPECT_THAT(disse.texts(), IsEmpty());
}

// Its own warehouse writes the notas of what it keeps for others.
TEST_F(CTeDoCTRC, AnNFeNeverMakesTheCarrierPayItself)
{
    const QString armazem = "90710001000201";
    banco.execute("update CLIENTE set CNPJ = :armazem where CNPJ = :ele",
                  {{"armazem", armazem}, {"ele", cnpjBoaSerra}});
    NotaDeTeste nota = notaConhecida(), entra = nota;
    nota.emitente.CNPJCPF = entra.destinatario.CNPJCPF = armazem;
    nota.emitente.IE = entra.destinatario.IE = "244003034111";
    entra.modFrete = 1;
    for (const NotaDeTeste &uma : {nota, entra}) {
        uma.gravar("NFe\\IMPORTADAS\\");
        tela().BtInserir.click();
        EXPECT_TRUE(tela().ImportaDadosNFe(uma.chave()));
        EXPECT_TRUE(tela().edtTomadorServico.isEmpty()) << uma.modFrete;
        desiste();
    }
}

// A chain's distribution centre, for its shop.
TEST_F(CTeDoCTRC, AnNFeNamesWhoTakesTheGoodsInForItsRecipient)
{
    NotaDeTeste nota = notaConhecida(), direta = nota;
    nota.entrega = "4106902";
    nota.recebedor = cnpjBoaSerra;
    direta.numero = 4712;
    for (const NotaDeTeste &uma : {nota, direta}) uma.gravar("NFe\\IMPORTADAS\\");
    const auto importa = [&](const NotaDeTeste &uma) {
        disse.clear();
        disse.answer(Yes);
        EXPECT_TRUE(tela().ImportaDadosNFe(uma.chave()));
        return disse.texts();
    };
    tela().BtInserir.click();
    EXPECT_THAT(importa(nota), ElementsAre(Contem("manda entregar a mercadoria a\r\nCAIS DO PORTO")));
    EXPECT_EQ(tela().edtCnpjConsignatario.key(), cnpjBoaSerra);
    EXPECT_THAT(importa(direta), ElementsAre(Contem("Esta NFe tem outro recebedor")));
    desiste();

    for (const bool gravada : {false, true}) {
        tela().BtInserir.click();
        importa(nota);
        if (gravada) {
            confirmaMercadoria();
            grava();
            tela().btnEditar2.click();
        }
        ModalScript modal; // it was another one
        modal.then<TfrmNotasFiscaisCTRC>([](TfrmNotasFiscaisCTRC &notas) { notas.BtExcluir.click(); });
        disse.answer(Yes);
        tela().btnNotasFiscais.click();
        EXPECT_THAT(importa(direta), IsEmpty());
        EXPECT_TRUE(tela().edtCnpjConsignatario.isEmpty());
        desiste();
    }
}

// A builder is registered at his office, and his supplier's supplier sends the steel to the site.
TEST_F(CTeDoCTRC, AReceiversGoodsGoToTheTownThatTheirNFeNames)
{
    NotaDeTeste nota = notaConhecida();
    nota.recebedor = cnpjBoaSerra; // in São Paulo
    const auto vai = [&](const char *cidade) {
        ++nota.numero;
        nota.entrega = cidade;
        nota.gravar("NFe\\IMPORTADAS\\");
        tela().BtInserir.click();
        disse.answer(Yes);
        EXPECT_TRUE(tela().ImportaDadosNFe(nota.chave()));
        confirmaMercadoria();
        grava();
        return tela().TbPrincipal.string("COD_ROTA") + ' ' + tela().TbPrincipal.string("CIDADE_ENTREGA") + ' '
               + tela().TbPrincipal.string("OBS").section(u',', 0, 0);
    };
    EXPECT_EQ(vai("4113700"), "4 LONDRINA ENTREGAR EM CAIS DO PORTO");
    EXPECT_EQ(vai("4113700"), "4 LONDRINA ENTREGAR EM CAIS DO PORTO") << "he has received before";
    EXPECT_EQ(vai("3550308"), "3 SÃO PAULO ");
}

// Its nota was typed from the paper.
TEST_F(CTeDoCTRC, ABillGoesToItsReceiverThoughItsNFeCameAfterTheSave)
{
    preenche();
    grava();
    NotaDeTeste nota = notaConhecida();
    nota.entrega = "4113700", nota.recebedor = "90750005000124";
    nota.gravar("NFe\\IMPORTADAS\\");
    tela().btnEditar2.click();
    EXPECT_EQ(tela().edtCidadeEntrega.text(), "CURITIBA");
    digitaParte(tela().edtCnpjConsignatario, nota.recebedor);
    EXPECT_EQ(tela().edtCidadeEntrega.text(), "LONDRINA");
    EXPECT_THAT(disse.texts(), IsEmpty());
    desiste();
}

// Somebody abroad has no number in his notas, nor has a bill without a receiver one for him.
TEST_F(CTeDoCTRC, OnlyTheReceiverWhomAnNFeNamesHasItsGoodsWhereItSays)
{
    const auto &ctrc = tela().TbPrincipal;
    NotaDeTeste exporta = notaConhecida(), importa = exporta, volta = exporta;
    volta.numero = 4712, volta.retirada = "3548500";
    volta.gravar("NFe\\IMPORTADAS\\");
    tela().BtInserir.click();
    EXPECT_TRUE(tela().ImportaDadosNFe(volta.chave()));
    digitaParte(tela().edtCnpjConsignatario, cnpjAlvorada);
    EXPECT_EQ(ctrc.string("CIDADE_ENTREGA"), "CAMPINAS");
    desiste();

    banco.execute("update CLIENTE set TIPO_CADASTRO = 'E' where COD_CLIENTE = :ele", {{"ele", valeVerde}});
    exporta.destinatario.CNPJCPF.clear();
    exporta.entrega = "4113700";
    exporta.gravar("NFe\\IMPORTADAS\\");
    tela().BtInserir.click();
    EXPECT_TRUE(tela().ImportaDadosNFe(exporta.chave()));
    tela().edtCnpjDestino.Repete({{"COD_CLIENTE", valeVerde}});
    digita(tela(), {{"COD_ROTA", 4}});
    confirmaMercadoria();
    grava();
    EXPECT_EQ(ctrc.string("CIDADE_ENTREGA"), "LONDRINA");
    EXPECT_THAT(ctrc.string("OBS"), Contem("ENTREGAR EM CAIS DO PORTO"));

    importa.emitente.CNPJCPF = cnpjBoaSerra; // in São Paulo
    importa.destinatario.CNPJCPF.clear();
    importa.tpNF = 0, importa.retirada = "3548500";
    importa.gravar("NFe\\IMPORTADAS\\");
    tela().BtInserir.click();
    EXPECT_TRUE(tela().ImportaDadosNFe(importa.chave()));
    tela().edtCnpjOrigem.Repete({{"COD_CLIENTE", valeVerde}});
    digita(tela(), {{"COD_ROTA", 3}});
    EXPECT_EQ(ctrc.string("CIDADE_ENTREGA"), "SÃO PAULO");
    desiste();
}

// Suppliers bring it there, or it is fetched for who has his stock with the carrier.
TEST_F(CTeDoCTRC, WhatANotaHasHandedInAtTheCarriersDepotGoesOnUnlessItIsKeptThere)
{
    const QString deposito = "90710001000112";
    banco.execute("update CLIENTE set CNPJ = :deposito where CNPJ = :ele",
                  {{"deposito", deposito}, {"ele", cnpjBoaSerra}}); // in São Paulo
    NotaDeTeste nota = notaConhecida();
    nota.entrega = "3550308";
    nota.recebedor = deposito;
    nota.gravar("NFe\\IMPORTADAS\\");
    for (const auto &[resposta, recebedor, cidade] :
         {std::tuple(Message::Answer::No, QString(), "CURITIBA"), {Yes, deposito, "SÃO PAULO"}}) {
        tela().BtInserir.click();
        disse.clear();
        disse.answer(resposta);
        EXPECT_TRUE(tela().ImportaDadosNFe(nota.chave()));
        EXPECT_THAT(disse.texts(), ElementsAre(Contem("Ela fica guardada lá?")));
        EXPECT_EQ(tela().edtCnpjConsignatario.key(), recebedor);
        EXPECT_EQ(tela().edtCidadeEntrega.text(), cidade);
        desiste();
    }
}

// A rented machine from its building site, and what was shown at a fair: the nota tells the place, not which way.
TEST_F(CTeDoCTRC, GoodsComeBackFromWhereTheirNotaTookThem)
{
    banco.execute("update ROTA set COD_ORIGEM = 2, COD_DESTINO = 1, COD_FILIAL_DESTINO = 1 where COD_ROTA = 4");
    banco.execute("update ROTA set COD_ORIGEM = 3, COD_DESTINO = 1, COD_FILIAL_ORIGEM = 1, COD_FILIAL_DESTINO = 1 "
                  "where COD_ROTA = 5");
    const int deCuritiba = 4, paraSaoPaulo = 3, deSaoPaulo = 5;
    const auto percurso = [this](int rota) {
        digita(tela(), {{"COD_ROTA", rota}});
        return tela().edtCidadeColeta.text() + " - " + tela().edtCidadeEntrega.text();
    };
    NotaDeTeste paraObra = notaConhecida(), paraFeira = paraObra;
    paraObra.entrega = "4113700", paraObra.recebedor = cnpjBoaSerra;
    paraFeira.numero = 4712, paraFeira.destinatario = paraFeira.emitente, paraFeira.entrega = "3550308";
    for (const NotaDeTeste &nota : {paraObra, paraFeira}) nota.gravar("NFe\\IMPORTADAS\\");

    tela().BtInserir.click();
    disse.answer(Yes); // the builder takes it in
    EXPECT_TRUE(tela().ImportaDadosNFe(paraObra.chave()));
    disse.answer(Message::Answer::No); // for a moment he is both
    digitaParte(tela().edtCnpjOrigem, cnpjValeVerde);
    digitaParte(tela().edtCnpjDestino, cnpjAlvorada);
    EXPECT_EQ(percurso(deCuritiba), u"LONDRINA - CAMPINAS");
    desiste();

    tela().BtInserir.click();
    disse.answer(Message::Answer::No); // he is meant
    EXPECT_TRUE(tela().ImportaDadosNFe(paraFeira.chave()));
    EXPECT_EQ(percurso(paraSaoPaulo), u"CAMPINAS - SÃO PAULO");
    EXPECT_EQ(percurso(deSaoPaulo), u"SÃO PAULO - CAMPINAS");
}

// Who is a consumer in his register, and isn't, is taxed with 17 % in place of 12.
TEST_F(CTeDoCTRC, AnNFeTellsWhatItsPartiesRegistersLackAndWhetherItCounts)
{
    parametros("HAMBIENTE_CTE = 'Produção'");
    banco.execute("update CLIENTE set INSCRICAO = 'ISENTO' where CNPJ = :cnpj", {{"cnpj", cnpjValeVerde}});
    NotaDeTeste nota = notaConhecida();
    const auto importa = [&] {
        nota.gravar("NFe\\IMPORTADAS\\");
        tela().BtInserir.click();
        disse.clear();
        const bool importou = tela().ImportaDadosNFe(nota.chave());
        const QStringList textos = disse.texts();
        desiste();
        return std::pair(importou, textos);
    };
    EXPECT_THAT(importa(), Pair(true, ElementsAre(Contem("é 9050020239 nesta NFe, e ISENTO no cadastro"))));
    banco.execute("update CLIENTE set INSCRICAO = '9050020239' where CNPJ = :cnpj", {{"cnpj", cnpjValeVerde}});
    EXPECT_THAT(importa(), Pair(true, IsEmpty()));
    nota.destinatario.IE.clear(); // he has given up his trade
    EXPECT_THAT(importa(), Pair(true, ElementsAre(Contem("é N CONTRIBUINTE nesta NFe, e 9050020239 no cadastro"))));
    sefaz.nfe.publicarCancelamento(nota);
    TDMCTE().NFe.DistribuicaoDFePorUltNSU(35, "90710001000112", "0");
    EXPECT_THAT(importa(), Pair(false, ElementsAre(Contem("Esta NFe foi cancelada"))));
    ++nota.numero;
    nota.cStat = 302;
    EXPECT_THAT(importa(), Pair(false, ElementsAre(Contem("Esta NFe não está autorizada"))));
    nota.cStat = 100, nota.tpAmb = 2;
    EXPECT_THAT(importa(), Pair(false, ElementsAre(Contem("Esta NFe é de homologação"))));
}

TEST_F(CTeDoCTRC, AnNFeTellsWhichFarmOfAFarmerItIsFor)
{
    const QString outra = "9073000300017302";
    banco.execute("insert into CLIENTE (COD_CLIENTE, INSCRICAO, CNPJ, RAZAOSOCIAL, COD_STATUS, "
                  "CODIGO_REGIME_TRIBUTACAO) "
                  "select :outra, '9012345605', CNPJ, RAZAOSOCIAL, COD_STATUS, CODIGO_REGIME_TRIBUTACAO "
                  "from CLIENTE where CNPJ = :cnpj", {{"outra", outra}, {"cnpj", cnpjValeVerde}});
    NotaDeTeste nota = notaConhecida();
    nota.destinatario.IE = "9012345605";
    nota.gravar("NFe\\IMPORTADAS\\");
    ModalScript modal;
    tela().BtInserir.click();
    EXPECT_TRUE(tela().ImportaDadosNFe(nota.chave()));
    EXPECT_EQ(tela().qrClienteDestino.string("COD_CLIENTE"), outra);
    desiste();

    banco.execute("update CLIENTE set INSCRICAO = 'ISENTO' where CNPJ = :cnpj and COD_CLIENTE <> :outra",
                  {{"cnpj", cnpjValeVerde}, {"outra", outra}});
    bool perguntou = false;
    modal.then<TfrmModeloPesquisa>([&](TfrmModeloPesquisa &iguais) {
        perguntou = true;
        iguais.BtGravar.click();
    });
    tela().BtInserir.click();
    EXPECT_TRUE(tela().ImportaDadosNFe(nota.chave()));
    EXPECT_TRUE(perguntou) << "the goods may go to that one";
}

TEST_F(CTeDoCTRC, AnotherFarmOfAFarmerIsRegisteredFromItsNFe)
{
    banco.execute("update CLIENTE set INSCRICAO = '9050020239', COD_TABELA = 1, CODIGO_REGIME_TRIBUTACAO = 2, "
                  "ENDERECO_COBRANCA_LOGRADOURO = 'ESCRITÓRIO' where CNPJ = '90020030053'");
    NotaDeTeste nota = notaConhecida();
    nota.destinatario.CNPJCPF = "90020030053";
    nota.destinatario.IE = "9012345663";
    nota.gravar("NFe\\IMPORTADAS\\");
    for (const bool perguntado : {true, false}) {
        tela().BtInserir.click();
        disse.clear();
        EXPECT_TRUE(tela().ImportaDadosNFe(nota.chave()));
        EXPECT_EQ(disse.texts().filter("É outra fazenda do mesmo dono?").size(), perguntado);
        EXPECT_EQ(tela().qrClienteDestino.string("COD_CLIENTE"), "9002003005302");
        desiste();
    }
    EXPECT_EQ(valor("select INSCRICAO || ' ' || COD_TABELA || ' ' || ENDERECO_COBRANCA_LOGRADOURO from CLIENTE "
                    "where COD_CLIENTE = '9002003005302'"), "9012345663 1 ESCRITÓRIO");
}

// Some shops leave his registration out of what goes to the farm, too, and write its address in their own way.
TEST_F(CTeDoCTRC, WhatAFarmerBuysForHisHouseIsDeliveredThere)
{
    const QString conhecida = "9002003005301", fazenda = "9050020239", isento = "ISENTO";
    banco.execute("update CLIENTE set CODIGO_REGIME_TRIBUTACAO = 2, ENDERECO_ENTREGA_NUMERO = 'SN', "
                  "ENDERECO_ENTREGA_LOGRADOURO = 'FAZENDA DOIS IRMÃOS' where COD_CLIENTE = :conhecida",
                  {{"conhecida", conhecida}});
    NotaDeTeste nota = notaConhecida();
    nota.destinatario.CNPJCPF = "90020030053";
    nota.destinatario.nro = "S/N", nota.destinatario.xCpl.clear();
    const auto importa = [&](const QString &cadastrada, const QString &daNota, const QString &rua) {
        banco.execute("update CLIENTE set INSCRICAO = :cadastrada where COD_CLIENTE = :conhecida",
                      {{"cadastrada", cadastrada}, {"conhecida", conhecida}});
        ++nota.numero;
        nota.destinatario.IE = daNota, nota.destinatario.xLgr = rua;
        nota.gravar("NFe\\IMPORTADAS\\");
        tela().BtInserir.click();
        disse.clear();
        EXPECT_TRUE(tela().ImportaDadosNFe(nota.chave()));
        EXPECT_THAT(disse.texts().filter("?"), IsEmpty());
        EXPECT_EQ(tela().qrClienteDestino.string("COD_CLIENTE"), conhecida);
    };
    for (const auto &[cadastrada, daNota, rua, entrega] :
         {std::tuple(fazenda, QString(), "FAZ. DOIS IRMAOS", ""), {fazenda, "", "RUA XV", "ENTREGAR EM RUA XV"},
          {fazenda, fazenda, "ZONA RURAL", ""}, {isento, fazenda, "SITIO", "ENTREGAR EM SITIO"}}) {
        importa(cadastrada, daNota, rua);
        digita(tela(), {{"COD_ROTA", 1}});
        confirmaMercadoria();
        grava();
        EXPECT_EQ(tela().TbPrincipal.string("OBS").section(u',', 0, 0), entrega);
    }
    banco.execute("insert into CLIENTE (COD_CLIENTE, INSCRICAO, CNPJ, RAZAOSOCIAL, COD_STATUS) "
                  "select '9002003005302', 'ISENTO', CNPJ, RAZAOSOCIAL, COD_STATUS from CLIENTE "
                  "where COD_CLIENTE = :conhecida", {{"conhecida", conhecida}});
    importa(fazenda, fazenda, "FAZENDA DOIS IRMAOS");
}

// Who types his CPF first has picked one of them, maybe the wrong one.
TEST_F(CTeDoCTRC, AnNFeForAnotherFarmThanTheBillsIsAskedAbout)
{
    const QString uma = "9002003005301", outra = "9002003005302";
    banco.execute("update CLIENTE set INSCRICAO = '9050020239', CODIGO_REGIME_TRIBUTACAO = 2 "
                  "where COD_CLIENTE = :uma", {{"uma", uma}});
    banco.execute("insert into CLIENTE (COD_CLIENTE, INSCRICAO, CNPJ, RAZAOSOCIAL, COD_STATUS, "
                  "CODIGO_REGIME_TRIBUTACAO) select :outra, '9012345663', CNPJ, RAZAOSOCIAL, COD_STATUS, 2 "
                  "from CLIENTE where COD_CLIENTE = :uma", {{"uma", uma}, {"outra", outra}});
    NotaDeTeste nota = notaConhecida();
    nota.destinatario.CNPJCPF = "90020030053";
    tela().BtInserir.click();
    tela().edtCnpjDestino.Repete({{"COD_CLIENTE", uma}}, CampoDeParte::Origem::Digitada);
    for (const QString inscricao : {"9012345663", "9050020239"}) { // the second one is left out
        ++nota.numero;
        nota.destinatario.IE = inscricao;
        nota.gravar("NFe\\IMPORTADAS\\");
        disse.clear();
        tela().ImportaDadosNFe(nota.chave());
        EXPECT_THAT(disse.texts(), ElementsAre(Contem("outra inscrição estadual do destinatário (" + inscricao)));
        EXPECT_EQ(tela().qrClienteDestino.string("COD_CLIENTE"), outra);
    }
    EXPECT_EQ(tela().qrNotasCtrc.countRows(), 1);
}

TEST_F(CTeDoCTRC, AnNFesNewRecipientIsRegisteredWithHisRegime)
{
    NotaDeTeste nota = notaConhecida();
    nota.destinatario = NotaDeTeste().destinatario;
    nota.gravar("NFe\\IMPORTADAS\\");
    tela().BtInserir.click();
    disse.clear();
    ModalScript modal;
    modal.then<TfrmCadCliente>([](TfrmCadCliente &cliente) {
        EXPECT_EQ(cliente.TbPrincipal.string("RAZAOSOCIAL"), "COMERCIAL DE FERRAGENS HORIZONTE LTDA");
        digita(cliente, {{"CODIGO_REGIME_TRIBUTACAO", 2}});
        cliente.BtGravar.click();
    });
    EXPECT_TRUE(tela().ImportaDadosNFe(nota.chave()));
    EXPECT_EQ(disse.texts().size(), 1);
    EXPECT_EQ(tela().edtCnpjDestino.key(), nota.destinatario.CNPJCPF);
    desiste();

    // Given up, he stays unknown, and nobody else stands in his place.
    banco.execute("delete from CLIENTE where CNPJ = :novo", {{"novo", nota.destinatario.CNPJCPF}});
    tela().BtInserir.click();
    digitaParte(tela().edtCnpjDestino, cnpjValeVerde);
    disse.clear();
    EXPECT_TRUE(tela().ImportaDadosNFe(nota.chave()));
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("tem outro destinatário"), Contem("regime de tributação")));
    EXPECT_TRUE(tela().edtCnpjDestino.isEmpty());
}

TEST_F(CTeDoCTRC, WhomAWrongNFeRegisteredIsToldOfWithTheRightOne)
{
    NotaDeTeste errada = notaConhecida();
    errada.destinatario.CNPJCPF = NotaDeTeste().destinatario.CNPJCPF; // registered unseen
    errada.destinatario.IE.clear();
    NotaDeTeste certa = errada, doMesmoLugar = errada;
    certa.numero = 4712;
    certa.destinatario.nro = "640";
    doMesmoLugar.numero = 4713;
    doMesmoLugar.destinatario.xLgr = "R TUPINAMBAS";
    doMesmoLugar.destinatario.xCpl = "SALA 301";
    doMesmoLugar.destinatario.CEP = "30120071";
    for (const NotaDeTeste &nota : {errada, certa, doMesmoLugar}) nota.gravar("NFe\\IMPORTADAS\\");
    tela().BtInserir.click();
    disse.clear();
    for (const NotaDeTeste &nota : {errada, errada, doMesmoLugar}) {
        EXPECT_TRUE(tela().ImportaDadosNFe(nota.chave()));
        EXPECT_THAT(disse.texts(), IsEmpty());
        desiste();
        tela().BtInserir.click();
        disse.clear();
    }
    EXPECT_TRUE(tela().ImportaDadosNFe(certa.chave()));
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("é RUA DOS TUPINAMBÁS, 640 nesta NFe, e RUA DOS TUPINAMBÁS 460")));
}

TEST_F(CTeDoCTRC, APersonsGoodsGoWhereHisLatestNFeHasHim)
{
    NotaDeTeste nota = notaConhecida();
    nota.destinatario.CNPJCPF = "52998224725";
    nota.destinatario.IE.clear();
    const auto importa = [&](const char *numero, const char *complemento, Message::Answer resposta = Yes) {
        ++nota.numero;
        nota.destinatario.nro = numero, nota.destinatario.xCpl = complemento;
        nota.gravar("NFe\\IMPORTADAS\\");
        tela().BtInserir.click();
        disse.clear();
        if (resposta != Ok) disse.answer(resposta);
        EXPECT_TRUE(tela().ImportaDadosNFe(nota.chave()));
        const bool perguntou = disse.texts().size() == 1;
        const QString vai = tela().edtCnpjDestino.lblDados.text().section(u'\n', 0, 0);
        desiste();
        return std::pair(perguntou, vai.section(" · ", 0, 0));
    };
    EXPECT_THAT(importa("460", "AP 12 BL 3"), Pair(false, Contem("460, AP 12")));
    EXPECT_THAT(importa("460 APTO 12", ""), Pair(false, Contem("460, AP 12"))) << "another issuer writes it so";
    EXPECT_THAT(importa("0460", "AP.012", Ok), Pair(false, Contem("460, AP 12")));
    nota.destinatario.xLgr = "R. DOS TUPINAMBAS, 460 - AP 12";
    EXPECT_THAT(importa("S/N", ""), Pair(false, Contem("460, AP 12")));
    nota.destinatario.xLgr = NotaDeTeste().destinatario.xLgr;
    EXPECT_THAT(importa("7", "B", No), Pair(true, Contem("460, AP 12")));
    EXPECT_THAT(importa("7", "B"), Pair(true, Contem("TUPINAMBÁS, 7, B")));
    EXPECT_THAT(importa("7", ""), Pair(false, Contem("TUPINAMBÁS, 7, B")));
    EXPECT_EQ(linhas("select ENDERECO_COBRANCA_NUMERO from CLIENTE where CNPJ = '52998224725'"), QStringList("7"));

    nota.emissao = Clock::now().addDays(-1);
    EXPECT_THAT(importa("9", "", Ok), Pair(true, Contem("TUPINAMBÁS, 9"))) << "the register is of today's other nota";
    EXPECT_THAT(importa("7", "B", Ok), Pair(true, Contem("TUPINAMBÁS, 7, B")));
    banco.execute("update CLIENTE set DATA_CAD = current_date - 9"); // and now he has called
    EXPECT_THAT(importa("8", "", Ok), Pair(true, Contem("TUPINAMBÁS, 7, B"))) << "Enter keeps it";
    nota.emissao = Clock::now();
    EXPECT_THAT(importa("8", "", Ok), Pair(true, Contem("TUPINAMBÁS, 8")));
    nota.destinatario.xLgr = "ESTRADA DO LAGO"; // a small town has one postal code
    EXPECT_THAT(importa("S/N", "", Ok), Pair(true, Contem("LAGO, S/N")));
}

TEST_F(CTeDoCTRC, WhoIsNamedAfterHisNFeWasReadIsAskedAboutHisNewAddressToo)
{
    NotaDeTeste nota = notaConhecida();
    nota.destinatario.CNPJCPF = "90020030053"; // registered in Curitiba
    nota.destinatario.IE.clear();
    nota.destinatario.cMun = "4113700";
    nota.gravar("NFe\\IMPORTADAS\\");
    tela().BtInserir.click();
    leNaJanelaDasNotas(nota);
    digitaParte(tela().edtCnpjOrigem, cnpjAlvorada);
    digitaParte(tela().edtCnpjDestino, cnpjValeVerde); // by mistake
    EXPECT_THAT(disse.texts(), IsEmpty());
    disse.answer(Yes);
    digitaParte(tela().edtCnpjDestino, nota.destinatario.CNPJCPF);
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("Deseja passar o cadastro")));
    EXPECT_EQ(tela().TbPrincipal.string("COD_ROTA") + tela().edtCidadeEntrega.text(), "4LONDRINA");
}

TEST_F(CTeDoCTRC, AMissingOrBrokenNFeChangesNothing)
{
    const NotaDeTeste nota;
    tela().BtInserir.click();
    for (const auto &[chave, disso] : {std::pair(nota.chave(), "Xml Não Encontrado"), {"../../Ini", "44 dígitos"}}) {
        EXPECT_FALSE(tela().ImportaDadosNFe(chave));
        EXPECT_THAT(disse.last(), Contem(disso));
    }
    nota.gravar("NFe\\IMPORTADAS\\");
    ASSERT_TRUE(QFile::resize(Paths::real("NFe\\IMPORTADAS\\" + nota.chave() + "-nfe.xml"), 1500));
    EXPECT_FALSE(tela().ImportaDadosNFe(nota.chave()));
    EXPECT_TRUE(tela().edtCnpjOrigem.isEmpty() && tela().qrNotasCtrc.isEmpty());
    EXPECT_THAT(linhas("select 1 from CLIENTE where CNPJ = '45997418000153'"), IsEmpty());
}

} // namespace
