// Bills go out on a control, are confirmed one by one or by driver, and are reported.
#include "../carga.h"

#include "operations/deliveries/CadEntregaMercadoria.h"
#include "operations/deliveries/CadSaidaEntrega.h"
#include "operations/deliveries/EntregasPorMotorista.h"
#include "ui/files.h"

using testing::AllOf;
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

TEST_F(Entregas, ABillIsOnOneControlAndMovesOnlyWhenAskedTo)
{
    novoCtrc(1, {{"COD_FILIAL", 2}});
    banco.execute("update CTRC set CANCELADO = 'T', MOTIVO_CANCELADO = 'ENGANO' where CODIGO = 4");
    sai(joaquim, {1, 2});
    disse.answer(Nao).answer(Sim);
    sai(celia, {2, 1, 1, 4, 9});
    EXPECT_EQ(disse.texts().mid(1),
              QStringList({"Este CTRC está cadastrado no controle de saída Nº 1.\r\nDeseja continuar?",
                           "CTRC já inserido", "Este CTRC foi cancelado. Motivo:\r\nENGANO", "CTRC não encontrado"}));
    EXPECT_EQ(controles(), "1>2 2>1");

    saida.btnEditar2.click();
    novoCtrc(7, {{"COD_FILIAL", 2}});
    inclui(saida.edtCodCTRC, saida.BitBtn5, 7);
    EXPECT_EQ(disse.last(), "CTRC não encontrado");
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

TEST_F(Entregas, TheDriverKeepsHisLastVehicleAndWhatOthersChanged)
{
    QStringList scripts; // for the other branches
    dados.script.beforeExecute.push_back([&scripts](const QString &sql) {
        scripts << sql;
        return std::function<void()>();
    });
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
    EXPECT_THAT(impresso(),
                AllOf(HasSubstr("motorista: 12,50%"), HasSubstr("Frete: 87,50%"), HasSubstr("Total 1.200,00")));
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

TEST_F(Entregas, AConfirmationMarksItsBillsForAsLongAsItHasThem)
{
    TfrmCadEntregaMercadoria entrega;
    entrega.BtInserir.click();
    entrega.edtDataEntrega.setDate({2026, 3, 5});
    EXPECT_FALSE(entrega.BtGravarClick());
    EXPECT_EQ(disse.last(), "Não foi informado nenhum CTRC");
    entrega.edtFilial.setValue(1);
    entrega.edtNome.setValue("ana");
    entrega.rdgFormaEntrega.setValue("M"); // the list shows only those of the warehouse
    for (int ctrc : {1, 2, 1}) inclui(entrega.edtCodCtrc, entrega.btnAdd, ctrc);
    EXPECT_TRUE(disse.last().endsWith("\r\nVerifique a entrega Nº 1"));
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
    EXPECT_TRUE(disse.last().startsWith("Retire antes os CTRCs"));
    EXPECT_THAT(auditoria().join(u'|').toStdString(), HasSubstr("REMOVEU O CTRC 2 DO CONTROLE DE ENTREGAS Nº 1"));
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
    inclui(lote.edtCodCtrc, lote.btnAdd, 1); // of no branch
    lote.edtFilial.setValue(1);
    for (int ctrc : {1, 2, 3, 3, 4}) inclui(lote.edtCodCtrc, lote.btnAdd, ctrc);
    const QString semControle = "O CTRC informado não foi encontrado no controle de saída de motoristas";
    EXPECT_EQ(disse.texts(), QStringList({semControle, "O CTRC informado já foi inserido", semControle}));
    lote.edtDataEntrega.setDate(Clock::today().addYears(1)); // a slip
    lote.BtGravarClick();
    EXPECT_EQ(disse.last(), "A data da entrega não pode ser maior que a data de hoje");
    lote.edtDataEntrega.setDate(Clock::today());
    banco.execute("update CTRC set CANCELADO = 'T' where CODIGO = 3");
    lote.BtGravarClick();
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("Verifique o CTRC 3"));
    {
        const TransactionGuard colega(banco.connection);
        banco.execute("update CTRC set OBS = 'FRÁGIL' where CODIGO = 2");
        lote.BtGravarClick();
    }
    EXPECT_THAT(disse.last(), Contem("Verifique o CTRC 2\r\n\r\nOutro usuário está alterando"));
    EXPECT_EQ(entregues() + lista("select 1 from ENTREGAS_ENTREGUES"), "");
    lote.BtCancelar.click();
    EXPECT_THAT(disse.last(), Contem("será perdido"));

    banco.execute("update CTRC set CANCELADO = 'F'");
    lote.BtGravarClick();
    EXPECT_EQ(disse.last(), "Concluído com sucesso");
    lote.BtGravarClick();
    EXPECT_EQ(entregues(), "1>2 2>1 3>2");
    EXPECT_EQ(lista("select CPF_MOTORISTA from ENTREGAS_ENTREGUES order by COD_ENTREGA_ENTREGUES"),
              "90030040051 90040050050");
}

TEST_F(Entregas, AnotherDriverIsNotPutIntoTheLorryOfTheOneBefore)
{
    banco.execute("insert into ENTREGAS_ENTREGUES (COD_ENTREGA_ENTREGUES, COD_FILIAL, CPF_MOTORISTA, PLACA_VEICULO) "
                  "values (1, 1, :cpf, 'SRC1A01')",
                  {{"cpf", joaquim}});
    TfrmCadEntregaMercadoria tela;
    tela.BtInserir.click();
    const auto placa = [&](const char *motorista) {
        tela.Condutor.edtMotorista.setValue(motorista);
        return tela.Condutor.edtPlaca.text();
    };
    EXPECT_EQ(placa(joaquim), "SRC1A01");
    EXPECT_EQ(placa(celia), "");
}

TEST_F(Entregas, ABillWithoutGoodsIsNeitherTakenOutNorDelivered)
{
    banco.execute("update CTRC set TIPO_CTRC = 'COMPLEMENTO' where CODIGO = 2");
    banco.execute("update CTRC set TIPO_CTRC = 'ANULAÇÃO', ANULAR_COD = 1 where CODIGO = 3");
    banco.execute("insert into CTRC (CODIGO, COD_FILIAL) values (5, 1)"); // begun by a reception
    sai(joaquim, {1, 2, 3, 4, 5});
    EXPECT_EQ(controles(), "4>1");
    TfrmCadEntregaMercadoria entrega;
    entrega.BtInserir.click();
    entrega.edtFilial.setValue(1);
    disse.clear();
    for (int ctrc : {1, 2, 3, 4, 5}) inclui(entrega.edtCodCtrc, entrega.btnAdd, ctrc);
    EXPECT_EQ(entregues(), "4>1");
    EXPECT_EQ(disse.texts().filter("não leva mercadoria").size(), 3);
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

TEST_F(Entregas, ABillCountsWhenItIsAddedWhateverBecomesOfTheEdit)
{
    TfrmCadEntregaMercadoria entrega;
    entrega.BtInserir.click();
    entrega.edtFilial.setValue(1);
    for (int ctrc : {1, 2}) inclui(entrega.edtCodCtrc, entrega.btnAdd, ctrc);
    entrega.BtCancelar.click();
    EXPECT_EQ(entregues(), "1>1 2>1");
    EXPECT_EQ(entrega.qrItensEntrega.countRows(), 2);
    EXPECT_EQ(disse.texts(), QStringList());
}

TEST_F(Entregas, ABatchBelongsToTheBranchOfItsBills)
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
    EXPECT_EQ(lista("select COD_FILIAL_ENTREGAS_ENTREGUES from CTRC where DATA_ENTREGA is not null"), "2");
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
    EXPECT_THAT(impresso(), HasSubstr("Total de Registros: 2 Valor Total: 250,00"));

    parte<RadioGroup>(*report, "rdgTipo").setIndex(1);
    FileDialog::Script files;
    files.answer(banco.folder() + "e.csv");
    report->BtGravarClick();
    const QString linha = linhasDoArquivo(banco.folder() + "e.csv").value(2);
    EXPECT_THAT(linha.toStdString(), AllOf(HasSubstr(";\"A;B\";3;1;"), HasSubstr(";\"250,00\";")))
        << "with its freight";

    parte<Edit>(*report, "edtEntregaInicio").setText("01/01/2000");
    parte<Edit>(*report, "edtEntregaFim").setText("01/01/2099");
    report->BtGravarClick();
    EXPECT_EQ(disse.last(), "Nenhum resultado atendeu à consulta");
}

} // namespace
