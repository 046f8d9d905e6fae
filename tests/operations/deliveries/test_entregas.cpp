// Bills go out on a control, are confirmed one by one or by driver, and are reported.
#include "../carga.h"

#include "operations/deliveries/CadEntregaMercadoria.h"
#include "operations/deliveries/CadSaidaEntrega.h"
#include "operations/deliveries/EntregasPorMotorista.h"

#include <QTest>

using testing::AllOf;
using testing::ContainsRegex;
using testing::HasSubstr;

namespace {

struct Entregas : Carregamento
{
    TfrmCadSaidaEntrega saida;

    void sai(const char *motorista, const QList<int> &ctrcs, const QVariant &placa = "SRC1A01")
    {
        saida.BtInserir.click();
        saida.edtDataSaida.setDate({2026, 3, 5});
        saida.Condutor.edtMotorista.setValue(motorista);
        saida.Condutor.edtPlaca.setValue(placa);
        for (int ctrc : ctrcs) inclui(saida.edtCodCTRC, saida.BitBtn5, ctrc);
        EXPECT_TRUE(saida.BtGravarClick()) << qPrintable(disse.last());
    }
    QString controles()
    {
        return lista("select COD_CTRC || '>' || COD_ENTREGAS_SAIDA from ENTREGA_SAIDA_ITENS order by 1");
    }
    QString entregues()
    {
        return lista("select CODIGO || '>' || COD_ENTREGAS_ENTREGUES from CTRC where DATA_ENTREGA = current_date "
                     "order by 1");
    }
};

TEST_F(Entregas, WhoTypesABillOfTheListTakesThatOneOff)
{
    saida.show();
    sai(joaquim, {1, 2, 3});
    saida.btnEditar2.click();
    saida.edtCodCTRC.clear();
    QTest::keyClicks(&saida.edtCodCTRC, "2");
    disse.answer(Sim);
    saida.BitBtn6.click();
    EXPECT_EQ(controles(), "1>1 3>1");
    const auto perguntas = disse.texts().size();
    EXPECT_TRUE(saida.BtGravarClick());
    EXPECT_EQ(disse.texts().size(), perguntas) << "nobody wants it added";
}

TEST_F(Entregas, WhoHasClickedIntoTheListAndReadsOnLosesNoBill)
{
    saida.show();
    EXPECT_TRUE(QTest::qWaitForWindowActive(&saida));
    sai(joaquim, {1});
    saida.btnEditar2.click();
    const auto le = [this](const char *numero, QWidget &cursor) {
        cursor.setFocus();
        for (const char key : std::string(numero) + '\r') QTest::keyClick(saida.focusWidget(), key);
    };
    le("2", saida.grdCTRC);
    le("4", saida.grdCTRC);
    le("3", saida.BtGravar);
    saida.BitBtn5.click();
    EXPECT_EQ(controles(), "1>1 2>1 3>1 4>1");
}

TEST_F(Entregas, WhoChoosesTheDriverBetweenTwoBillsTypesTheNextOneOverTheProposal)
{
    saida.show();
    EXPECT_TRUE(QTest::qWaitForWindowActive(&saida));
    sai(joaquim, {1});
    saida.btnEditar2.click();
    inclui(saida.edtCodCTRC, saida.BitBtn5, 2);
    saida.Condutor.edtMotorista.setFocus();
    QTest::mouseClick(&saida.edtCodCTRC, Qt::LeftButton, {}, saida.edtCodCTRC.rect().center());
    QTest::keyClicks(&saida.edtCodCTRC, "4");
    saida.BitBtn5.click();
    EXPECT_EQ(controles(), "1>1 2>1 4>1");
}

TEST_F(Entregas, ABillIsOnOneControlAndMovesOnlyWhenAskedTo)
{
    novoCtrc(1, {{"COD_FILIAL", 2}});
    banco.execute("update CTRC set CANCELADO = 'T', MOTIVO_CANCELADO = 'ENGANO' where CODIGO = 4");
    sai(joaquim, {1, 2});
    disse.answer(Nao).answer(Sim);
    sai(celia, {2, 1, 1, 4, 9});
    EXPECT_EQ(disse.texts().mid(1),
              QStringList({"Este Ctrc esta cadastrado no controle de saída n° 1\r\nDeseja continuar?\r\n\r\n"
                           "Sim: ele passa daquele controle para este.",
                           "CTRC já inserido",
                           "Este CTRC foi cancelado. Motivo: \r\nENGANO", "CTRC não encontrado"}));
    EXPECT_EQ(controles(), "1>2 2>1");

    saida.btnEditar2.click();
    novoCtrc(7, {{"COD_FILIAL", 2}});
    inclui(saida.edtCodCTRC, saida.BitBtn5, 7);
    EXPECT_THAT(disse.last(), Contem("Há um por entregar com este número em: CURITIBA.\r\nEscolha a filial dele."));
    saida.edtFilial.setValue(2);
    inclui(saida.edtCodCTRC, saida.BitBtn5, 1); // the same number, of another branch
    EXPECT_EQ(saida.lblTotal.text(), "Quantidade: 2");
    disse.answer(Message::Answer::Yes);
    saida.BitBtn6.click();
    EXPECT_EQ(lista("select COD_FILIAL_CTRC from ENTREGA_SAIDA_ITENS where COD_CTRC = 1"), "1");

    banco.execute("update ENTREGA_SAIDA_ITENS set COD_ENTREGAS_SAIDA = 1"); // a colleague takes what is still shown
    disse.answer(Message::Answer::Yes);
    saida.BitBtn6.click();
    EXPECT_EQ(controles(), "1>1 2>1");

    saida.Localiza("COD_ENTREGAS_SAIDA", 1);
    disse.answer(Message::Answer::Yes);
    EXPECT_FALSE(saida.BtExcluirClick()) << "nobody would know with whom the goods are";
    EXPECT_EQ(controles(), "1>1 2>1");
}

TEST_F(Entregas, AControlThatAColleagueLoadsWhileItsDeletionIsAskedStays)
{
    sai(joaquim, {1});
    banco.execute("delete from ENTREGA_SAIDA_ITENS");
    const Message::Shower antes = Message::setShower([this](const Message::Box &caixa) {
        if (!caixa.buttons.contains(Sim)) return Message::Answer::Ok;
        banco.execute("insert into ENTREGA_SAIDA_ITENS (COD_CTRC, COD_FILIAL_CTRC, COD_ENTREGAS_SAIDA, "
                      "COD_FILIAL_ENTREGA_SAIDA) values (2, 1, 1, 1)");
        return Sim;
    });
    EXPECT_FALSE(saida.BtExcluirClick());
    Message::setShower(antes);
    EXPECT_EQ(controles(), "2>1");
}

TEST_F(Entregas, TheBarCodeOfALabelOrOfADacteNamesItsBillAndItsBranch)
{
    const QString dacte = "41260190710001000201570010000000021000000027";
    novoCtrc(2, {{"COD_FILIAL", 2}, {"CHAVE_ACESSO", dacte}});
    banco.execute("insert into RECEBE_MERCADORIAS (COD_CTRC, COD_FILIAL, CODIGO_BARRAS) values (2, 2, '02000002')");
    saida.show();
    sai(joaquim, {1});
    saida.btnEditar2.click();
    inclui(saida.edtCodCTRC, saida.BitBtn5, "02000002");
    disse.answer(Sim);
    saida.qrItensEntrega.first();
    saida.edtCodCTRC.clear();
    QTest::keyClicks(&saida.edtCodCTRC, "02000002");
    saida.BitBtn6.click();
    EXPECT_EQ(controles(), "1>1") << "also to take it off";
    inclui(saida.edtCodCTRC, saida.BitBtn5, dacte);
    const QString deCuritiba = "2-2";
    EXPECT_EQ(lista("select COD_FILIAL_CTRC || '-' || COD_CTRC from ENTREGA_SAIDA_ITENS order by 1"),
              "1-1 " + deCuritiba);

    TfrmEntregasPorMotorista lote;
    inclui(lote.edtCodCtrc, lote.btnAdd, "02000002");
    EXPECT_EQ(lote.cdsCtrc.string("codFilialCtrc") + '-' + lote.cdsCtrc.string("codCtrc"), deCuritiba);
    inclui(lote.edtCodCtrc, lote.btnAdd, NotaDeTeste().chave());
    EXPECT_EQ(disse.last(), "Esta chave não é de um CTe (modelo 57)");
    lote.show();
    lote.BtGravar.setFocus();
    QTest::keyClick(lote.focusWidget(), '3');
    EXPECT_EQ(lote.edtCodCtrc.text(), "3") << "or \"Ok\" would leave out what was read there";
    TfrmCadEntregaMercadoria entrega;
    entrega.BtInserir.click();
    entrega.edtCodCtrc.setText("https://fazenda.exemplo.gov.br/cte?chCTe=" + dacte + "&tpAmb=1"); // its QR code
    EXPECT_TRUE(entrega.edtCodCtrc.accepts()) << "or the reader's Enter doesn't get to the button";
    entrega.btnAdd.click();
    EXPECT_EQ(lista("select COD_FILIAL || '-' || CODIGO from CTRC where DATA_ENTREGA is not null"), deCuritiba);
}

TEST_F(Entregas, ABillsNumberTypedRightAfterEditIsNoDate)
{
    sai(joaquim, {1});
    saida.show();
    saida.btnEditar2.click();
    QTest::keyClicks(saida.focusWidget(), "1012");
    EXPECT_EQ(saida.edtCodCTRC.text(), "1012");
    EXPECT_EQ(TfrmCadSaidaEntrega().edtFilial.value(), 1) << "nor does he say which branch's it is";
}

TEST_F(Entregas, TheDriverKeepsHisLastVehicleAndWhatOthersChanged)
{
    banco.execute("update MOTORISTA set TELE1 = '1933334444'");
    sai(celia, {1}, "JQS2B04");
    EXPECT_EQ(lista("select TELE1 || ULTIMO_VEICULO_USADO1 from MOTORISTA where CPF = '90040050050'"),
              "1933334444JQS2B04");
    saida.BtInserir.click();
    saida.Condutor.edtMotorista.setValue(joaquim);
    saida.Condutor.edtMotorista.setValue(celia);
    EXPECT_EQ(saida.Condutor.edtPlaca.text(), "JQS2B04");
    EXPECT_EQ(scripts.filter("ULTIMO_VEICULO"), QStringList()) << "another branch has its own";
    saida.BtCancelar.click();

    sai(celia, {2}, "SRC1A01");
    saida.Localiza("COD_ENTREGAS_SAIDA", 1);
    saida.btnEditar2.click();
    saida.BtGravar.click();
    EXPECT_EQ(lista("select ULTIMO_VEICULO_USADO1 from MOTORISTA where CPF = '90040050050'"), "SRC1A01");
}

TEST_F(Entregas, GoesOutWhileAColleagueWritesOnTheDriver)
{
    const TransactionGuard colega(banco.connection); // such as one who takes in another branch's file
    banco.execute("update MOTORISTA set TELE1 = '1933334444'");
    sai(celia, {1});
    EXPECT_EQ(controles(), "1>1");
}

TEST_F(Entregas, TheSheetsSetTheDailyRateAgainstTheFreight)
{
    banco.execute("update CTRC set VALOR_TOTAL = 600");
    sai(celia, {1, 2});
    saida.Imprime(false);
    EXPECT_THAT(impresso(), AllOf(HasSubstr("motorista: 12,50%"), HasSubstr("Frete: 87,50%"),
                                  HasSubstr("Total 1.200,00")));
    saida.Imprime(true);
    EXPECT_THAT(impresso(), AllOf(HasSubstr("900.400.500-50"), HasSubstr("Total Volumes 6,00")));
    banco.execute("update MOTORISTA set VALOR_DIARIA = 0");
    saida.Imprime(false);
    EXPECT_THAT(impresso(), Not(HasSubstr("%")));

    banco.execute("update PARAMETROS_CTRC set MODELO_CONTROLE_ENTREGA = 'Modelo Ostavira'");
    dados.tbParametro_CTRC.reopen();
    saida.Imprime(false);
    EXPECT_THAT(impresso(), HasSubstr("Valor NF: 10.000,00"));
    saida.Imprime(true);
    EXPECT_THAT(impresso(), AllOf(HasSubstr("204005006"), Not(HasSubstr("600,00"))));
}

TEST_F(Entregas, TheDriverReadsWhoTakesTheGoodsInForTheRecipientAndWhere)
{
    banco.execute("update CTRC set COD_CONSIGNATARIO = '9074000400010701', COD_PAGADOR = '9074000400010701', "
                  "TOMADOR_SERVICO = iif(CODIGO = 1, 'EXPEDIDOR', 'RECEBEDOR')");
    sai(celia, {1}); // another carrier, which has them taken to its depot
    saida.Imprime(true);
    EXPECT_THAT(impresso(), AllOf(HasSubstr("VALE VERDE LTDA, entregar a"), HasSubstr("METALÚRGICA BOA SERRA")));
    banco.execute("update CTRC set CIDADE_ENTREGA = 'PARANAGUÁ' where CODIGO = 2");
    sai(celia, {2}); // he may do no more than pay
    saida.Imprime(true);
    EXPECT_THAT(impresso(), AllOf(Not(HasSubstr("entregar a")), HasSubstr("(CURITIBA)")));

    EXPECT_THAT(impresso(), Not(HasSubstr("RUA DO CEDRO")));
    banco.execute("update CLIENTE set RAZAOSOCIAL = 'CONFECÇÕES VALE VERDE LTDA' where CNPJ = '90750005000124'");
    saida.Imprime(true); // several of its shops may be in one town
    EXPECT_THAT(impresso(), HasSubstr("RUA DO CEDRO"));
}

TEST_F(Entregas, AConfirmationMarksItsBillsForAsLongAsItHasThem)
{
    TfrmCadEntregaMercadoria entrega;
    entrega.BtInserir.click();
    entrega.edtDataEntrega.setDate({2026, 3, 5});
    EXPECT_FALSE(entrega.BtGravarClick());
    EXPECT_EQ(disse.last(), "Não foi informado nenhum CTRC ");
    entrega.edtFilial.setValue(1);
    entrega.edtNome.setValue("ana");
    entrega.rdgFormaEntrega.setValue("M"); // the list shows only those of the warehouse
    for (int ctrc : {1, 2, 1}) inclui(entrega.edtCodCtrc, entrega.btnAdd, ctrc);
    EXPECT_TRUE(disse.last().endsWith("\r\nVerifique a entrega Nº: 1"));
    EXPECT_EQ(entregues(), "1>1 2>1");
    disse.answer(Sim);
    entrega.BitBtn2.click();
    EXPECT_EQ(entregues(), "1>1") << "the one that was added last";

    EXPECT_FALSE(entrega.BtGravarClick());
    EXPECT_EQ(disse.last(), "Informe o motorista");
    entrega.Condutor.edtMotorista.setValue(celia);
    EXPECT_TRUE(entrega.BtGravarClick());
    EXPECT_EQ(lista("select FORMA_ENTREGA || coalesce(BUSCA_GALPAO_NOME, '-') from ENTREGAS_ENTREGUES"), "M-");
    EXPECT_EQ(entrega.edtCodigo.text() + entrega.qrItensEntrega.string("CODIGO"), "11");
    EXPECT_FALSE(entrega.BtExcluirClick()) << "its bill would stay delivered for ever";
    EXPECT_TRUE(disse.last().startsWith("Retire antes os CTRC"));
    EXPECT_THAT(auditoria().join(u'|').toStdString(), HasSubstr("REMOVEU O CTRC 2 DO CONTROLE DE ENTREGAS N°1"));
}

TEST_F(Entregas, ABatchDoesNotWaitForThatOfAColleague)
{
    sai(celia, {1});
    TfrmEntregasPorMotorista lote;
    lote.edtFilial.setValue(1);
    inclui(lote.edtCodCtrc, lote.btnAdd, 1);
    lote.edtDataEntrega.setDate(Clock::today());
    TransactionGuard colega(banco.connection);
    banco.execute("insert into ENTREGAS_ENTREGUES (COD_ENTREGA_ENTREGUES, COD_FILIAL) values (1, 1)");
    lote.BtGravarClick();
    colega.commit();
    EXPECT_EQ(entregues(), "1>2") << disse.last().toStdString();
}

TEST_F(Entregas, ABatchGivesEachDriverOneConfirmationOrNobodyAny)
{
    sai(celia, {1, 3});
    sai(joaquim, {2});
    TfrmEntregasPorMotorista lote;
    inclui(lote.edtCodCtrc, lote.btnAdd, 1);
    lote.edtFilial.setValue(1);
    for (int ctrc : {1, 2, 3, 3, 4}) inclui(lote.edtCodCtrc, lote.btnAdd, ctrc);
    EXPECT_EQ(disse.texts(), QStringList({"Informe a filial", "O Ctrc Informado já foi inserido",
                                          "O CTRC informado não foi encontrado no controle de saída de motoristas.\r\n"
                                          "Inclua-o antes no controle com que a mercadoria saiu"}));
    banco.execute("update CTRC set DATA_ENTREGA = DATA_CADASTRO where CODIGO = 4"); // fetched at the counter
    inclui(lote.edtCodCtrc, lote.btnAdd, 4);
    EXPECT_THAT(disse.last(), Contem("controle de saída de motoristas.\r\nO Ctrc informado já foi entregue"));
    inclui(lote.edtCodCtrc, lote.btnAdd, 44); // a slip, which is on no control to come either
    EXPECT_THAT(disse.last(), Contem("controle de saída de motoristas.\r\nVerifique a numeração"));
    banco.execute("update CTRC set DATA_ENTREGA = null where CODIGO = 4");
    lote.edtDataEntrega.setDate(Clock::today().addYears(1)); // a slip
    lote.BtGravarClick();
    EXPECT_EQ(disse.last(), "A data da entrega não pode ser maior que a data de hoje");
    lote.edtDataEntrega.setDate(Clock::today());
    banco.execute("update CTRC set CANCELADO = 'T' where CODIGO = 3");
    lote.BtGravarClick();
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("Verifique o CTRC 3"));
    EXPECT_EQ(entregues() + lista("select 1 from ENTREGAS_ENTREGUES"), "");
    lote.BtCancelar.click();
    EXPECT_TRUE(disse.last().startsWith("Ainda há 3 CTRC na lista"));

    banco.execute("update CTRC set CANCELADO = 'F'");
    lote.BtGravarClick();
    EXPECT_EQ(disse.last(), "Concluído com sucesso");
    lote.BtGravarClick();
    EXPECT_EQ(entregues(), "1>2 2>1 3>2");
    EXPECT_EQ(lista("select CPF_MOTORISTA from ENTREGAS_ENTREGUES order by COD_ENTREGA_ENTREGUES"),
              "90030040051 90040050050");
}

TEST_F(Entregas, ABatchConfirmsEachBillForWhoHasItsGoodsAndInWhichVehicle)
{
    sai(celia, {1});
    sai(celia, {2, 3}, "JQS2B04"); // she came back for another load
    TfrmEntregasPorMotorista lote;
    lote.edtFilial.setValue(1);
    for (int ctrc : {1, 2, 3}) inclui(lote.edtCodCtrc, lote.btnAdd, ctrc);
    disse.answer(Sim);
    sai(joaquim, {3}); // by a colleague, meanwhile
    lote.BtGravarClick();
    EXPECT_THAT(disse.last(), Contem("Verifique o CTRC 3\r\n\r\nEle mudou de controle de saída"));
    EXPECT_EQ(entregues(), "");
    disse.answer(Sim);
    lote.btnRemoverCtrcClick(); // it is the current one
    {
        TransactionGuard colega(banco.connection);
        banco.execute("update CTRC set OBS = 'FRÁGIL' where CODIGO = 2");
        lote.BtGravarClick();
    }
    EXPECT_THAT(disse.last(), Contem("Verifique o CTRC 2\r\n\r\nOutro usuário está alterando"));
    lote.BtGravarClick();
    EXPECT_EQ(lista("select C.CODIGO || E.PLACA_VEICULO from CTRC C join ENTREGAS_ENTREGUES E "
                    "on COD_ENTREGA_ENTREGUES = COD_ENTREGAS_ENTREGUES order by 1"), "1SRC1A01 2JQS2B04");
}

TEST_F(Entregas, ADriverWhoIsChosenAgainKeepsTheLorryOfThisRun)
{
    sai(celia, {1}, "SRC1A01");
    banco.execute("update MOTORISTA set ULTIMO_VEICULO_USADO1 = 'JQS2B04'"); // since then
    saida.btnEditar2.click();
    saida.Condutor.edtMotorista.setValue(joaquim);
    EXPECT_EQ(saida.Condutor.edtPlaca.text(), "JQS2B04");
    saida.Condutor.edtMotorista.setValue(celia);
    EXPECT_EQ(saida.Condutor.edtPlaca.text(), "SRC1A01");
}

TEST_F(Entregas, AnotherDriverIsNotPutIntoTheLorryOfTheOneBefore)
{
    banco.execute("insert into ENTREGAS_ENTREGUES (COD_ENTREGA_ENTREGUES, COD_FILIAL, CPF_MOTORISTA, PLACA_VEICULO) "
                  "values (1, 1, :cpf, 'SRC1A01')", {{"cpf", joaquim}});
    TfrmCadEntregaMercadoria tela;
    tela.BtInserir.click();
    const auto placa = [&](const char *motorista) {
        tela.Condutor.edtMotorista.setValue(motorista);
        return tela.Condutor.edtPlaca.text();
    };
    EXPECT_EQ(placa(joaquim), "SRC1A01");
    EXPECT_EQ(placa(celia), "");
}

TEST_F(Entregas, TheLorryThatWasChosenStaysWhenTheWrongDriverIsCorrected)
{
    banco.execute("update MOTORISTA set ULTIMO_VEICULO_USADO1 = 'JQS2B04'");
    banco.execute("insert into ENTREGAS_ENTREGUES (COD_ENTREGA_ENTREGUES, COD_FILIAL, CPF_MOTORISTA, PLACA_VEICULO) "
                  "values (1, 1, :cpf, 'JQS2B04')", {{"cpf", joaquim}});
    TfrmCadEntregaMercadoria entrega;
    const auto placa = [](auto &tela) {
        tela.BtInserir.click();
        tela.Condutor.edtMotorista.setValue(celia);
        tela.Condutor.edtPlaca.setValue("SRC1A01");
        tela.Condutor.edtMotorista.setValue(joaquim);
        return tela.Condutor.edtPlaca.text();
    };
    EXPECT_EQ(placa(saida), "SRC1A01");
    EXPECT_EQ(placa(entrega), "SRC1A01");

    saida.BtCancelar.click();
    saida.BtInserir.click();
    saida.Condutor.edtMotorista.setValue(celia); // whose lorry is proposed
    saida.BtCancelar.click();
    saida.BtInserir.click();
    saida.Condutor.edtPlaca.setValue("JQS2B04");
    banco.execute("update MOTORISTA set ULTIMO_VEICULO_USADO1 = 'SRC1A01'");
    saida.Condutor.edtMotorista.setValue(joaquim);
    EXPECT_EQ(saida.Condutor.edtPlaca.text(), "JQS2B04") << "chosen here, though proposed for the one before";

    saida.BtCancelar.click();
    saida.BtInserir.click();
    saida.Condutor.edtPlaca.setValue("JQS2B04");
    inclui(saida.edtCodCTRC, saida.BitBtn5, 1); // which stores the control
    saida.Condutor.edtMotorista.setValue(celia);
    EXPECT_EQ(saida.Condutor.edtPlaca.text(), "JQS2B04");
}

TEST_F(Entregas, GoodsOfWhichSeveralBillsSpeakAreDeliveredOnce)
{
    banco.execute("update CTRC set TIPO_CTRC = 'COMPLEMENTO' where CODIGO = 2");
    banco.execute("insert into CTRC (CODIGO, COD_FILIAL) values (5, 1)"); // begun by a reception
    sai(joaquim, {1, 2, 5});
    banco.execute("update CTRC set TIPO_CTRC = 'ANULAÇÃO', ANULAR_COD = 1 where CODIGO = 3");
    banco.execute("update CTRC set TIPO_CTRC = 'SUBSTITUIÇÃO', ANULAR_COD = 1 where CODIGO = 4");
    sai(celia, {1, 3, 4}); // he was sent back with bill 1
    EXPECT_EQ(controles(), "4>2");

    TfrmCadEntregaMercadoria entrega;
    entrega.BtInserir.click();
    entrega.edtFilial.setValue(1);
    disse.clear();
    for (int ctrc : {1, 3, 4}) inclui(entrega.edtCodCtrc, entrega.btnAdd, ctrc); // the first driver had delivered it
    EXPECT_EQ(entregues(), "1>1");
    EXPECT_EQ(disse.texts(), QStringList({"Este CTRC é uma anulação.\r\nEle não leva mercadoria.",
                                          "A mercadoria deste CTRC já foi entregue com o CTRC 1."}));

    novoCtrc(6);
    for (int ctrc : {7, 8}) novoCtrc(ctrc, {{"TIPO_CTRC", "SUBSTITUIÇÃO"}, {"ANULAR_COD", ctrc - 1}});
    for (int ctrc : {8, 6}) inclui(entrega.edtCodCtrc, entrega.btnAdd, ctrc);
    EXPECT_EQ(entregues(), "1>1 8>1");
    EXPECT_THAT(disse.last(), Contem("já foi entregue com o CTRC 8"));
}

TEST_F(Entregas, GoodsOfAnAnnulledBillGoOutWithTheOneThatWasTypedAnew)
{
    banco.execute("update NOTAS_FISCAIS_CTRC set NUM_NOTA = '4711', NOTA_CHAVE_NFE = '35' where COD_CTRC in (1, 3)");
    banco.execute("update CTRC set TIPO_CTRC = 'ANULAÇÃO', ANULAR_COD = 1 where CODIGO = 2");
    sai(joaquim, {1});
    EXPECT_EQ(disse.last(), "Este CTRC foi substituído pelo CTRC 3.\r\nInclua o CTRC 3");
    sai(joaquim, {3});
    EXPECT_EQ(controles(), "3>2");
}

// Each branch counts its own, and the list has those of all.
TEST_F(Entregas, WhoTypesTheNumberOfADeliveryMeansThatOfHisBranch)
{
    for (const int filial : {1, 2})
        insere("ENTREGAS_ENTREGUES", {{"COD_ENTREGA_ENTREGUES", 7}, {"COD_FILIAL", filial}, {"FORMA_ENTREGA", "G"}});
    insere("ENTREGAS_ENTREGUES", {{"COD_ENTREGA_ENTREGUES", 8}, {"COD_FILIAL", 1}, {"FORMA_ENTREGA", "G"}});
    TfrmCadEntregaMercadoria entrega;
    entrega.PegaIndice(-1);
    for (const auto &[aqui, numero, filial] : {std::array{1, 7, 1}, {2, 7, 2}, {2, 8, 1}}) {
        dados.qrFilial.locate("COD_FILIAL", aqui);
        for (RadioButton *modo : {&entrega.rdbPesquisaInicio, &entrega.rdbPalavra}) {
            modo->click();
            entrega.edPesquisa.clear();
            entrega.edPesquisa.setText(QString::number(numero));
            EXPECT_EQ(entrega.TbPrincipal.integer("COD_ENTREGA_ENTREGUES"), numero);
            EXPECT_EQ(entrega.TbPrincipal.integer("COD_FILIAL"), filial) << aqui << ' ' << numero;
        }
    }

    banco.execute("update CTRC set DATA_ENTREGA = current_date, COD_ENTREGAS_ENTREGUES = 7, "
                  "COD_FILIAL_ENTREGAS_ENTREGUES = CODIGO where CODIGO < 3");
    entrega.BtInserir.click();
    entrega.edtFilial.setValue(1);
    inclui(entrega.edtCodCtrc, entrega.btnAdd, 1);
    EXPECT_TRUE(disse.last().endsWith("Verifique a entrega Nº: 7 da filial 1"));
    inclui(entrega.edtCodCtrc, entrega.btnAdd, 2);
    EXPECT_TRUE(disse.last().endsWith("Verifique a entrega Nº: 7"));
}

TEST_F(Entregas, ADeliveryThatIsNoLongerWhatWasSearchedIsEditedAgainAndNoOther)
{
    TfrmCadEntregaMercadoria entrega;
    for (const int ctrc : {1, 2}) {
        entrega.BtInserir.click();
        entrega.edtDataEntrega.setDate({2026, 3, 4});
        entrega.rdgFormaEntrega.setValue("G");
        digita(entrega, {{"BUSCA_GALPAO_NOME", "ANA"}});
        entrega.edtFilial.setValue(1);
        inclui(entrega.edtCodCtrc, entrega.btnAdd, ctrc);
        ASSERT_TRUE(entrega.BtGravarClick()) << qPrintable(disse.last());
        entrega.btnVoltar.click();
    }
    entrega.edPesquisa.setText("04/03/2026");
    ASSERT_EQ(entrega.TbPrincipal.countRows(), 2);
    entrega.TbPrincipal.last();
    const qint64 esta = entrega.TbPrincipal.integer("COD_ENTREGA_ENTREGUES");
    entrega.BtEditar.click();
    entrega.btnEditar2.click();
    entrega.edtDataEntrega.setDate({2026, 3, 3});
    ASSERT_TRUE(entrega.BtGravarClick()) << qPrintable(disse.last());
    entrega.btnEditar2.click();
    EXPECT_EQ(entrega.TbPrincipal.integer("COD_ENTREGA_ENTREGUES"), esta);
    entrega.BtCancelar.click();
}

TEST_F(Entregas, ASaveOutOfTheBranchAddsTheBillOfThatBranch)
{
    novoCtrc(7, {{"COD_FILIAL", 2}});
    TfrmCadEntregaMercadoria tela;
    tela.show();
    tela.BtInserir.click();
    QTest::keyClicks(&tela.edtCodCtrc, "7");
    tela.edtFilial.focus();
    QTest::keyClicks(&tela.edtFilial, "CURI");
    tela.BtGravar.click();
    EXPECT_EQ(entregues(), "7>1") << qPrintable(disse.last());
}

TEST_F(Entregas, NothingIsDeliveredByAConfirmationThatIsGivenUp)
{
    TfrmCadEntregaMercadoria entrega;
    entrega.BtInserir.click();
    entrega.edtFilial.setValue(1);
    for (int ctrc : {1, 2}) inclui(entrega.edtCodCtrc, entrega.btnAdd, ctrc);
    ASSERT_EQ(entregues(), "1>1 2>1");
    entrega.BtCancelar.click();
    EXPECT_TRUE(entrega.Editando()) << "one may think better of that, too";
    EXPECT_EQ(entrega.qrItensEntrega.integer("CODIGO"), 2) << "and goes on with the one that was marked";
    disse.answer(Message::Answer::Yes);
    entrega.BtCancelar.click();
    EXPECT_EQ(entregues(), "");
    EXPECT_EQ(valor("select count(*) from ENTREGAS_ENTREGUES"), "0");

    entrega.BtInserir.click();
    digita(entrega, {{"BUSCA_GALPAO_NOME", "JOSÉ"}});
    inclui(entrega.edtCodCtrc, entrega.btnAdd, 1);
    entrega.BtGravar.click();
    entrega.btnEditar2.click();
    disse.answer(Message::Answer::Yes);
    entrega.BitBtn2.click(); // the wrong one, which is put back
    for (int ctrc : {1, 2}) inclui(entrega.edtCodCtrc, entrega.btnAdd, ctrc);
    digita(entrega, {{"OBS", "PORTARIA"}});
    {
        const TransactionGuard colega(banco.connection);
        banco.execute("update ENTREGAS_ENTREGUES set OBS = 'DOCA'");
        EXPECT_FALSE(entrega.BtGravarClick());
    }
    disse.answer(Message::Answer::Yes);
    entrega.BtCancelar.click();
    EXPECT_EQ(entregues(), "1>1");
}

TEST_F(Entregas, AReplacementIsDeliveredWithTheNumberThatWentOut)
{
    sai(celia, {1});
    banco.execute("update CTRC set TIPO_CTRC = 'SUBSTITUIÇÃO', ANULAR_COD = 1 where CODIGO = 4");
    TfrmEntregasPorMotorista lote;
    lote.edtFilial.setValue(1);
    inclui(lote.edtCodCtrc, lote.btnAdd, 4);
    EXPECT_TRUE(disse.last().endsWith("Informe o CTRC 1")) << qPrintable(disse.last());
    banco.execute("update ENTREGA_SAIDA_ITENS set COD_CTRC = 4");
    inclui(lote.edtCodCtrc, lote.btnAdd, 1); // as the label says
    EXPECT_TRUE(disse.last().endsWith("Inclua o CTRC 4")) << qPrintable(disse.last());
}

TEST_F(Entregas, ABatchBelongsToTheBranchThatConfirmsIt)
{
    banco.execute("update CTRC set COD_FILIAL = 2 where CODIGO = 1");
    saida.BtInserir.click();
    saida.edtFilial.setValue(2);
    saida.edtDataSaida.setDate({2026, 3, 5});
    saida.Condutor.edtMotorista.setValue(celia);
    inclui(saida.edtCodCTRC, saida.BitBtn5, 1);
    ASSERT_TRUE(saida.BtGravarClick());
    TfrmEntregasPorMotorista lote;
    lote.edtFilial.setValue(2);
    inclui(lote.edtCodCtrc, lote.btnAdd, 1);
    lote.BtGravarClick();
    EXPECT_EQ(lista("select COD_FILIAL_ENTREGAS_ENTREGUES from CTRC where DATA_ENTREGA is not null"), "1");
}

TEST_F(Entregas, WhatADriverHasDeliveredStaysHisWhenAnotherTakesOver)
{
    sai(celia, {1, 3});
    TfrmEntregasPorMotorista lote;
    lote.edtFilial.setValue(1);
    inclui(lote.edtCodCtrc, lote.btnAdd, 1);
    lote.BtGravarClick();
    saida.btnEditar2.click();
    saida.Condutor.edtMotorista.setValue(joaquim);
    saida.Condutor.edtPlaca.setValue("JQS2B04");
    ASSERT_TRUE(saida.BtGravarClick());
    EXPECT_THAT(disse.last(), Contem("Entrega nº 1: CÉLIA ANDRADE, SRC1A01\r\n")) << "or it was a slip";
    const auto report = dialogo("TfrmRelatEntrega");
    report->BtGravarClick();
    EXPECT_THAT(impresso(), AllOf(ContainsRegex("SRC1A01 .*CÉLIA"), ContainsRegex("JQS2B04 .*JOAQUIM")));
    parte<Edit>(*report, "edtMotorista").setText("900.400.500-50");
    report->BtGravarClick();
    EXPECT_THAT(impresso(), HasSubstr("Total de Registros: 1 "));
    saida.BtInserir.click();
    inclui(saida.edtCodCTRC, saida.BitBtn5, 1); // a slip, too
    EXPECT_THAT(disse.last(), Contem("Se foi outro, corrija também a entrega nº 1."));
    EXPECT_EQ(controles(), "1>1 3>1");
}

TEST_F(Entregas, WhoCorrectsAHelperReadsWhichDeliveriesKeepTheFormerOne)
{
    sai(celia, {1});
    const auto corrige = [this](const char *ajudante) {
        disse.clear();
        saida.btnEditar2.click();
        saida.Condutor.edtAjudante.setValue(ajudante);
        EXPECT_TRUE(saida.BtGravarClick());
        return disse.texts().join(u'|');
    };
    corrige("zé");
    TfrmEntregasPorMotorista lote;
    lote.edtFilial.setValue(1);
    inclui(lote.edtCodCtrc, lote.btnAdd, 1);
    lote.BtGravarClick();
    EXPECT_THAT(corrige("tonho"), Contem("Entrega nº 1: CÉLIA ANDRADE, SRC1A01, ajudante ZÉ\r\n"));
    banco.execute("update ENTREGAS_ENTREGUES set AJUDANTE = null, PLACA_VEICULO = null");
    EXPECT_EQ(corrige("zé"), "") << "a delivery that names none has this one";
}

TEST_F(Entregas, ADeliveryIsConfirmedWithTheLorryThatTookItOut)
{
    banco.execute("insert into ENTREGAS_ENTREGUES (COD_ENTREGA_ENTREGUES, COD_FILIAL, CPF_MOTORISTA, PLACA_VEICULO) "
                  "values (1, 1, :cpf, 'JQS2B04')", {{"cpf", celia}}); // the day before
    sai(celia, {1, 2, 3, 4});
    TfrmCadEntregaMercadoria entrega;
    const auto confirma = [&](const char *motorista, int ctrc, bool ctrcAntes) {
        entrega.BtInserir.click();
        entrega.rdgFormaEntrega.setValue("M");
        entrega.edtFilial.setValue(1);
        if (!ctrcAntes) entrega.Condutor.edtMotorista.setValue(motorista);
        inclui(entrega.edtCodCtrc, entrega.btnAdd, ctrc);
        if (ctrcAntes) entrega.Condutor.edtMotorista.setValue(motorista);
        EXPECT_TRUE(entrega.BtGravarClick()) << qPrintable(disse.last());
        return entrega.Condutor.edtPlaca.text();
    };
    EXPECT_EQ(confirma(celia, 1, false), "SRC1A01");
    EXPECT_EQ(confirma(celia, 2, true), "SRC1A01");
    EXPECT_EQ(confirma(joaquim, 3, false), "") << "he may have had his own";

    banco.execute("update ENTREGAS_ENTREGUES set PLACA_VEICULO = null"); // somebody has left it out
    const auto report = dialogo("TfrmRelatEntrega");
    parte<Edit>(*report, "edtPlaca").setText("SRC1A01");
    report->BtGravarClick();
    EXPECT_THAT(impresso(), HasSubstr("Total de Registros: 3 "));
}

TEST_F(Entregas, APileOfReceiptsOfOneDriverCountsForEachLorryThatHeDrove)
{
    sai(celia, {1, 2});
    sai(celia, {3}, "JQS2B04"); // the next day
    TfrmCadEntregaMercadoria entrega;
    entrega.BtInserir.click();
    entrega.rdgFormaEntrega.setValue("M");
    entrega.Condutor.edtMotorista.setValue(celia);
    entrega.edtFilial.setValue(1);
    for (int ctrc : {1, 2, 3}) inclui(entrega.edtCodCtrc, entrega.btnAdd, ctrc);
    ASSERT_TRUE(entrega.BtGravarClick()) << qPrintable(disse.last());
    for (const auto &[placa, registros] : {std::pair{"SRC1A01", "Registros: 2 "}, {"JQS2B04", "Registros: 1 "}}) {
        const auto report = dialogo("TfrmRelatEntrega");
        parte<Edit>(*report, "edtPlaca").setText(placa);
        report->BtGravarClick();
        EXPECT_THAT(impresso(), HasSubstr(registros)) << placa;
    }
}

TEST_F(Entregas, TheReportSaysWhatBecameOfTheGoodsWithWhichADriverWasOutInVain)
{
    sai(celia, {1, 2, 3});
    TfrmCadEntregaMercadoria entrega;
    const auto semEla = [&](int ctrc, const char *forma, Control &como, const char *texto) {
        entrega.BtInserir.click();
        entrega.rdgFormaEntrega.setValue(forma);
        como.setValue(texto);
        entrega.edtFilial.setValue(1);
        inclui(entrega.edtCodCtrc, entrega.btnAdd, ctrc);
        ASSERT_TRUE(entrega.BtGravarClick()) << qPrintable(disse.last());
    };
    semEla(3, "G", entrega.edtNome, "ana");
    semEla(2, "O", entrega.mmOutraForma, "recusada, voltou ao remetente");
    dialogo("TfrmRelatEntrega")->BtGravarClick();
    EXPECT_THAT(impresso(), ContainsRegex("CÉLIA ANDRADE 2 1 .*CÉLIA ANDRADE .de outra forma. 3 1 "
                                          ".*CÉLIA ANDRADE .buscada no galpão. Total"));
}

TEST_F(Entregas, TheReportHasControlsWithoutAVehicleAndTakesACpfWithItsPoints)
{
    sai(celia, {1, 3}, {});
    sai(joaquim, {2});
    banco.execute("update ENTREGAS_SAIDA set OBS = 'A;B'");
    const auto report = dialogo("TfrmRelatEntrega");
    parte<Edit>(*report, "edtMotorista").setText("900.400.500-50");
    report->BtGravarClick();
    EXPECT_THAT(impresso(), HasSubstr("Total de Registros: 2 Valor Total: 500,00"));

    banco.execute("update CTRC set PROTOCOLO_CANCELAMENTO = '135' where CODIGO = 1"); // and still invoiced
    report->BtGravarClick();
    EXPECT_THAT(impresso(), HasSubstr("Total de Registros: 1 Valor Total: 250,00"));

    parte<RadioGroup>(*report, "rdgTipo").setIndex(1);
    FileDialog::Script files;
    files.answer(banco.folder() + "e.csv");
    report->BtGravarClick();
    EXPECT_THAT(linhasDoArquivo(banco.folder() + "e.csv").value(1).toStdString(), HasSubstr(";\"A;B\";3;1;"));

    parte<Edit>(*report, "edtEntregaInicio").setText("01/01/2000");
    parte<Edit>(*report, "edtEntregaFim").setText("01/01/2099");
    report->BtGravarClick();
    EXPECT_EQ(disse.last(), "Nenhum resultado atendeu a consuta");
}

} // namespace
