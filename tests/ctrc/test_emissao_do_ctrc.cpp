// From the shipper's NF-e to the authorised CT-e, and what follows it: letter, complement, mail.
#include "conhecimentos.h"

#include "../issuing/correio.h"
#include "app/forms/TelaComum.h"
#include "ctrc/cte/InformeChaveNfe.h"
#include "customers/CadCliente.h"
#include "dfe/chave.h"

#include <QTest>

namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct CTeDoCTRC : Conhecimentos
{
    void autoriza(const QList<int> &outrasNotas = {})
    {
        preenche();
        for (const int nota : outrasNotas) incluiNota(nota);
        grava();
        tela().btnTransmitirCTeClick();
        ASSERT_EQ(tela().lblSituacao.text(), "CT-e autorizado") << qPrintable(disse.last());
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
    digita(tela(), {{"FATURAR_PARA_REDESPACHO", "T"},
                    {"TOMADOR_SERVICO", "EXPEDIDOR"},
                    {"COD_IBGE_CIDADE_ENTREGA", "9999999"},
                    {"COD_CFOP", 7358}});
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
    digita(tela(), {{"TIPO_CTRC", "SUBSTITUIÇÃO"}, {"ANULAR_COD", 1}});
    grava();
    preenche();
    digita(tela(), {{"TIPO_CTRC", "SUBSTITUIÇÃO"}, {"ANULAR_COD", 1}});
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("O CTRC 1 já foi substituído pelo CTRC 3"));
    desiste();
    banco.execute("update CTRC set CANCELADO = 'T' where CODIGO = 3");
    preenche();
    const QString anulacao = doCtrc(2, "CHAVE_ACESSO");
    digita(tela(), {{"TIPO_CTRC", "SUBSTITUIÇÃO"},
                    {"ANULAR_COD", 1}, // as the DACTE has it
                    {"CHAVE_ANULACAO", ChaveAcessoEmGrupos(anulacao)}});
    EXPECT_THAT(gravaETransmite(), HasSubstr("<infCteSub><chCte>" + inicial + "</chCte><refCteAnu>"
                                             + anulacao.toStdString() + "</refCteAnu></infCteSub>"));

    const QString substituto = tela().TbPrincipal.string("CHAVE_ACESSO"); // its freight, too, may prove too low
    ModalScript modal;
    complementa(modal);
    tela().btnTransmitirCTeClick();
    EXPECT_EQ(tela().lblSituacao.text(), "CT-e autorizado");
    EXPECT_THAT(linhas("select TIPO_CTRC, ANULAR_COD from CTRC where PROTOCOLO_TRANSMISSAO > '' "
                       "and CHAVE_ACESSO_CTE_COMPLEMENTADO = '"
                       + substituto + u'\''),
                ElementsAre("COMPLEMENTO"));
    tela().Localiza("CODIGO", 1);
    tela().AtualizaTela();
    EXPECT_EQ(tela().lblSituacao.text(), "CT-e substituído pelo CTRC 4");

    banco.execute("insert into ENTREGAS_ENTREGUES (COD_ENTREGA_ENTREGUES, COD_FILIAL, FORMA_ENTREGA, DATA_ENTREGA) "
                  "values (7, 1, 'O', date '2026-01-16')");
    banco.execute("update CTRC set DATA_ENTREGA = date '2026-01-19', COD_ENTREGAS_ENTREGUES = 7, " // typed on Monday
                  "COD_FILIAL_ENTREGAS_ENTREGUES = 1 where CODIGO = 1");
    tela().AtualizaTela();
    EXPECT_EQ(tela().qrEntrega.text("DATA_ENTREGA"), "16/01/2026");
    banco.execute("insert into CTRC_BLOQUEADOS (COD_CTRC, COD_FILIAL_CTRC, MOTIVO) values (4, 1, 'AVARIA')");
    tela().Localiza("CODIGO", 4);
    tela().AtualizaTela();
    EXPECT_EQ(tela().lblSituacao.text(), "CT-e autorizado · bloqueado: AVARIA");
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
    EXPECT_EQ(tela().lblSituacao.text(), u"CT-e não transmitido");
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
    EXPECT_EQ(depois.lblSituacao.text(), "CT-e autorizado");
    EXPECT_TRUE(contentOf(transmitido(doCtrc(1, "CHAVE_ACESSO"))).contains("CORRIGIDO"));
}

TEST_F(CTeDoCTRC, WaitsForTheCodeThatItsTaxRuleWants)
{
    banco.execute("update IMPOSTOS_REGRAS set CONFIRMAR_CAPTCHA = 'T'");
    preenche();
    ModalScript nadaDigitado;
    grava();
    tela().btnTransmitirCTeClick();
    EXPECT_EQ(disse.last(), u"Operação cancelada");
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
    EXPECT_EQ(tela().lblSituacao.text(), "CT-e autorizado");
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
    EXPECT_TRUE(disse.last().startsWith("Não é possível enviar e-mails.")) << qPrintable(disse.last());
    tela().EnviaXmlPara("Recebedor");
    EXPECT_EQ(disse.last(), u"Não possui e-mail cadastrado");

    const TestMail &correio = configuraCorreio(*this);
    banco.execute(
        "update CLIENTE set EMAIL = 'NÃO TEM', EMAIL_PARA_CTE = iif(CNPJ = '90730003000173', 'x@v.example', null)");
    disse.clear();
    tela().EnviaXmlPorEmail();
    EXPECT_THAT(disse.texts(),
                ElementsAre("O remetente não possui e-mail cadastrado.\r\nEle não receberá o XML.\r\nDeseja continuar?",
                            "Arquivos enviados para \r Destinatário: x@v.example"));
    EXPECT_EQ(correio.received().size(), 1);
}

TEST_F(CTeDoCTRC, HasNoFileToLookForBeforeItIsTransmitted)
{
    preenche();
    grava();
    tela().btnImprimirClick();
    EXPECT_THAT(disse.texts(), ElementsAre("Este CT-e ainda não foi transmitido"));
}

TEST_F(CTeDoCTRC, IsPrintedByTheConfiguredPathUnlessItIsCancelled)
{
    autoriza();
    mostrados.clear();
    tela().btnImprimirClick();
    EXPECT_THAT(disse.texts(), ElementsAre("Este CT-e já foi impresso.\r\nDeseja continuar?"));
    EXPECT_EQ(mostrados.size(), 1u);

    banco.execute("insert into IMPRESSORAS (COD_IMPRESSORA, TIPO, PORTA) values (77, 'TXT', 'ctrc.txt')");
    parametros("COD_IMPRESSORA = 77, MODELO_IMPRESSAO_CTRC = 'Impressão Pré Impresso - Ostavira'");
    tela().btnImprimirClick();
    EXPECT_TRUE(QFile::remove(Paths::real("ctrc.txt")));
    banco.execute("update CTRC set CANCELADO = 'T'");
    tela().btnImprimirClick();
    EXPECT_EQ(disse.last(), u"Este CT-e está cancelado");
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
    ModalScript semJanelas;
    tela().btnEditar2.click();
    EXPECT_FALSE(tela().btnCalcularClick());
    for (int vez = 0; vez < 2; ++vez) tela().chkNaoSegurado.click(); // a slip
    tela().TbPrincipal.set("CIDADE_COLETA", "Campinas");             // as it comes when its code is typed again
    tela().TbPrincipal.set("OBS", " ");                              // as registers keep what is empty
    grava();
    EXPECT_THAT(itensDaCarta(), IsEmpty());

    tela().btnEditar2.click();
    digita(tela(), {{"COD_CFOP", 6353}, {"OBS", "FRÁGIL"}});
    grava();
    EXPECT_TRUE(disse.last().startsWith("Foi gerada uma carta de correção"));
    EXPECT_THAT(itensDaCarta(), ElementsAre("1 COD_CFOP 6352 6353 ide CFOP", "1 OBS FRÁGIL compl xObs"));
    EXPECT_THAT(linhas("select distinct NOME_CLIENTE_PAGOU_FRETE, COD_TABELA_CORRIGIDA from CARTA_CORRECAO"),
                ElementsAre("TECELAGEM ALVORADA LTDA 1"));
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
    gravaETransmite();
    ModalScript semJanelas;
    tela().btnEditar2.click();
    tela().edtCnpjConsignatario.Limpa();
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("não tira dele o recebedor"));
    digitaParte(tela().edtCnpjConsignatario, "90020030053");
    grava();
}

TEST_F(CTeDoCTRC, ALetterSaysInWordsWhoPaysTheRedispatch)
{
    banco.execute("insert into CTRC_USUARIO_APTO_ALTERACAO (COD_USUARIO) values (201)");
    preenche();
    digitaParte(tela().edtCnpjRedespacho, cnpjRioManso);
    digita(tela(), {{"REDESPACHO_FRETE", "A"}});
    gravaETransmite();
    ModalScript semJanelas;
    tela().btnEditar2.click();
    digita(tela(), {{"REDESPACHO_FRETE", "P"}});
    grava();
    EXPECT_THAT(itensDaCarta(), ElementsAre("1 REDESPACHO_FRETE A pagar Pago"));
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

TEST_F(CTeDoCTRC, ALetterTellsOfChangedInvoicesAndNeitherAddsNorRemovesOne)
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
        EXPECT_TRUE(notas.BtGravarClick());
        EXPECT_FALSE(notas.BtInserir.isEnabled() || notas.BtExcluir.isEnabled());
    });
    tela().btnNotasFiscais.click();
    grava();
    EXPECT_THAT(itensDaCarta(), ElementsAre("1 PESO 500 1 infQ qCarga", "1 SERIE 1 2"));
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
    EXPECT_THAT(corrige(muda(4711, {4712})), ElementsAre("4712 1"));
    EXPECT_THAT(corrige(muda(4712, {4713, 4714})), ElementsAre("4714 1")) << "step by step";
    EXPECT_THAT(corrige(muda(4720, {4721})), ElementsAre("4714 1", "4721 2")) << "also what the last letter said";
}

TEST_F(CTeDoCTRC, ALetterTakesTheNextNumberWhenAColleagueIsWritingOne)
{
    autoriza();
    TransactionGuard colega(banco.connection);
    banco.execute("insert into CARTA_CORRECAO (COD_CARTA_CORRECAO, COD_FILIAL_GERACAO) values (1, 1)");
    tela().btnEditar2.click();
    digita(tela(), {{"OBS", "X"}});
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
        digita(valores, {{"VALOR_TOTAL", total}, {"BASE_CALCULO", 40}, {"BASE_CALCULO", total}});
        parte<CheckBox>(valores, "cbxZerarComposicaoFrete").setChecked(true);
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
    EXPECT_EQ(disse.last(), u"Este CT-e é um complemento.\r\nGere o outro a partir do CTRC 1.");
    tela().btnTransmitirCTeClick();
    EXPECT_NE(doCtrc(2, "PROTOCOLO_TRANSMISSAO"), "");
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
    banco.execute("update CTRC set TIPO_CALCULO = 'M'"); // its total was typed
    ModalScript modal;
    modal.then<TfrmTelaComum>([](TfrmTelaComum &valores) { valores.BtGravar.click(); });
    tela().btnComplementoClick();
    EXPECT_THAT(frete(), IsEmpty()) << "the whole freight again";
    complementa(modal);
    EXPECT_THAT(frete(), ElementsAre("50 50 6"));
    EXPECT_EQ(composicao(), "FRETE PESO 50");

    tela().btnEditar2.click();
    digita(tela(), {{"VALOR_OUTROS", 10}});
    EXPECT_FALSE(tela().BtGravarClick()) << "its total lacks them";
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
    EXPECT_TRUE(disse.last().startsWith("Já existe uma nota fiscal"));
    confirmaMercadoria();
    grava();
    EXPECT_THAT(linhas("select REMETENTE_NOME, DESTINATARIO_CNPJ, PESO, QUANTIDADE, TOMADOR_SERVICO from CTRC, "
                       "CTRC_DADOS_IMPRESSOS where COD_FILIAL = COD_FILIAL_CTRC"),
                ElementsAre("METALÚRGICA SÃO JOÃO & FILHOS LTDA 90730003000173 312,5 12 DESTINARIO"));
    tela().btnTransmitirCTeClick();
    EXPECT_NE(doCtrc(1, "PROTOCOLO_TRANSMISSAO"), "");
}

TEST_F(CTeDoCTRC, TheKindsOfVolumesOfAnNFeAreAddedUp)
{
    const NotaDeTeste nota = notaConhecida();
    const QString xml = nota.xml(), um = xml.mid(xml.indexOf("<vol>")).section("</vol>", 0, 0) + "</vol>";
    Paths::writeWhole(nota.gravar("NFe\\IMPORTADAS\\"), QString(xml).replace(um, um + um).toUtf8());
    tela().BtInserir.click();
    EXPECT_TRUE(tela().ImportaDadosNFe(nota.chave()));
    EXPECT_EQ(tela().edtVolumes.money(), Money(24));
    EXPECT_EQ(tela().edtPeso.money(), Money(680));
}

// What a clerk is asked from the bar code to the save, and what becomes of it, on a day of twenty bills.
TEST_F(CTeDoCTRC, AnOrdinaryDaysNFesAskNextToNothing)
{
    const NotaDeTeste::Parte alvorada = notaConhecida().emitente, valeVerde = notaConhecida().destinatario,
                             metalurgica = NotaDeTeste().emitente;
    const auto parte = [](NotaDeTeste::Parte de, const char *documento, const char *inscricao, const char *ibge,
                          const char *cidade, const char *uf) {
        de.CNPJCPF = documento, de.IE = inscricao, de.cMun = ibge, de.xMun = cidade, de.UF = uf;
        return de;
    };
    const auto boaSerra = parte(alvorada, cnpjBoaSerra, "244003034111", "3550308", "São Paulo", "SP"),
               londrinense = parte(valeVerde, "90750005000124", "9050030382", "4113700", "Londrina", "PR"),
               marina = parte(valeVerde, "90020030053", "", "4106902", "Curitiba", "PR"),
               pessoa = parte(valeVerde, "52998224725", "", "4113700", "Londrina", "PR"),
               loja = parte(valeVerde, "11222333000181", "9050020239", "4106902", "Curitiba", "PR"),
               maringa = parte(valeVerde, "11444777000161", "", "4115200", "Maringá", "PR"),
               mineira = parte(valeVerde, "19131243000197", "", "3106200", "Belo Horizonte", "MG");
    const struct
    {
        NotaDeTeste::Parte de, para;
        int frete; // 9: none
        const char *vai, *perguntas;
        int notas = 1;
        Money peso = 340;
        const char *entrega = "";
    } dia[] = {{alvorada, valeVerde, 0, "1 CURITIBA", ""},
               {alvorada, londrinense, 0, "4 LONDRINA", ""},
               {alvorada, boaSerra, 1, "3 SÃO PAULO", ""},
               {boaSerra, valeVerde, 0, "1 CURITIBA", "Deseja utilizar a tabela do DESTINATÁRIO", 2},
               {boaSerra, londrinense, 1, "4 LONDRINA", "Deseja utilizar a tabela do REMETENTE"},
               {alvorada, marina, 0, "1 CURITIBA", ""},
               {alvorada, pessoa, 0, "4 LONDRINA", ""},
               {alvorada, pessoa, 0, "4 LONDRINA", ""},
               {alvorada, loja, 0, "1 CURITIBA", "Deve ser informado o regime de tributação"},
               {alvorada, loja, 0, "1 CURITIBA", "", 3},
               {metalurgica, valeVerde, 1, "1 CURITIBA", ""},
               {metalurgica, londrinense, 1, "4 LONDRINA", ""},
               {alvorada, valeVerde, 9, "1 CURITIBA", ""},
               {valeVerde, alvorada, 1, "1 CURITIBA", "TECELAGEM ALVORADA LTDA fica em CAMPINAS/SP"},
               {alvorada, maringa, 0, "1 CURITIBA", ""},
               {alvorada, mineira, 0, "1 CURITIBA", "fica em BELO HORIZONTE/MG, e a entrega é em CURITIBA/PR"},
               {alvorada, valeVerde, 0, "1 CURITIBA", "Confirma o peso zerado para a NF?", 1, 0},
               {alvorada, valeVerde, 0, "1 CURITIBA", "Esta NF-e manda entregar em", 1, 340, "4113700"},
               {boaSerra, marina, 0, "1 CURITIBA", "Deseja utilizar a tabela do DESTINATÁRIO"},
               {alvorada, boaSerra, 0, "3 SÃO PAULO", ""}};
    int numero = 100;
    for (const auto &[de, para, frete, vai, pergunta, notas, peso, entrega] : dia) {
        tela().BtInserir.click();
        disse.clear();
        {
            ModalScript modal;
            if (peso.isZero())
                modal.then<TfrmNotasFiscaisCTRC>([](TfrmNotasFiscaisCTRC &nota) {
                    digita(nota, {{"PESO", 340}});
                    nota.BtGravar.click();
                });
            else
                modal.then<TfrmCadCliente>([](TfrmCadCliente &cliente) {
                    digita(cliente, {{"CODIGO_REGIME_TRIBUTACAO", 2}});
                    cliente.BtGravar.click();
                });
            for (int nota = 0; nota < notas; ++nota) {
                NotaDeTeste dela;
                dela.numero = ++numero, dela.modFrete = frete, dela.entrega = entrega;
                dela.emitente = de, dela.destinatario = para;
                dela.pesoB = dela.pesoL = peso;
                dela.gravar("NFe\\IMPORTADAS\\");
                EXPECT_TRUE(tela().ImportaDadosNFe(dela.chave()));
            }
        }
        if (frete == 9) digita(tela(), {{"TOMADOR_SERVICO", "REMETENTE"}});
        confirmaMercadoria();
        disse.answer(Yes);
        grava();
        EXPECT_EQ(tela().edtCodRota.text() + u' ' + tela().edtCidadeEntrega.text(), QString(vai)) << numero;
        EXPECT_THAT(disse.texts().join(u'|'), Contem(pergunta)) << numero;
        EXPECT_LE(disse.texts().size(), *pergunta ? 1 : 0) << numero;
    }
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
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("tem outro destinatário")));
    EXPECT_EQ(naTela(), partes + QStringList{"12,00"});
    disse.answer(Yes);
    EXPECT_TRUE(tela().ImportaDadosNFe(outra.chave()));
    disse.clear();
    EXPECT_FALSE(tela().ImportaDadosNFe(deOutro.chave()));
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("Um CT-e só leva notas de um remetente")));
    EXPECT_EQ(naTela(), partes + QStringList{"24,00"});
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
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("regime de tributação")));
    EXPECT_TRUE(tela().edtCnpjDestino.isEmpty());
}

TEST_F(CTeDoCTRC, AMissingOrBrokenNFeChangesNothing)
{
    const NotaDeTeste nota;
    tela().BtInserir.click();
    for (const QString &chave : {nota.chave(), QString("../../Ini")}) EXPECT_FALSE(tela().ImportaDadosNFe(chave));
    nota.gravar("NFe\\IMPORTADAS\\");
    ASSERT_TRUE(QFile::resize(Paths::real("NFe\\IMPORTADAS\\" + nota.chave() + "-nfe.xml"), 1500));
    EXPECT_FALSE(tela().ImportaDadosNFe(nota.chave()));
    EXPECT_TRUE(tela().edtCnpjOrigem.isEmpty() && tela().qrNotasCtrc.isEmpty());
    EXPECT_THAT(linhas("select 1 from CLIENTE where CNPJ = '45997418000153'"), IsEmpty());
}

} // namespace
