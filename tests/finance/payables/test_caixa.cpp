#include "caixa.h"
#include "finance/payables/caixa/Movimentos.h"
#include "finance/payables/relatorios/RelatMovimentoConta.h"

#include <random>

namespace {

class Caixa : public ComCaixa
{
public:
    TfrmCaixaTransferenciaEntreContas transferencia;
    TfrmRelatMovimentoConta relatorio;

    void ajusta(int conta, const char *sentido, const QVariant &quanto, QDate dia, int plano = 3)
    {
        const auto tela = abre("TfrmCadAjusteCaixa");
        tela->BtInserirClick();
        digita(*tela, {{"COD_CONTA_BANCARIA", conta},
                       {"ENTRADA_SAIDA", sentido},
                       {"COD_PLANO_CONTA", plano},
                       {"DATA_MOVIMENTO", dia},
                       {"VALOR_MOVIMENTO", quanto},
                       {"JUSTIFICATIVA", "ACERTO"}});
        ASSERT_TRUE(tela->BtGravarClick());
    }

    QString imprime(TfrmRelatMovimentoConta::Relatorio qual, const QVariant &conta, QDate de)
    {
        mostrados.clear();
        relatorio.rdgRelatorio.setIndex(qual);
        relatorio.edtConta.setValue(conta);
        relatorio.edtDataInicio.setDate(de);
        relatorio.edtDataFim.setDate({2026, 12, 31});
        relatorio.BtGravarClick();
        return mostrados.empty() ? disse.last() : QString::fromStdString(impresso());
    }
};

TEST_F(Caixa, ATransferWritesBothSidesOrNeither)
{
    const QString linhas = "select list(COD_CAIXA_AJUSTE || ':' || COD_CONTA_BANCARIA || ENTRADA_SAIDA "
                           "|| VALOR_MOVIMENTO) from CAIXA_AJUSTE";
    recusa("CAIXA_AJUSTE", "new.ENTRADA_SAIDA = 'E' and new.VALOR_MOVIMENTO = 13");
    preenche(transferencia, 1, 1, 100);
    transferencia.BtGravarClick();
    EXPECT_EQ(disse.last(), QString("As contas de origem e destino não podem ser iguais"));
    preenche(transferencia, 1, 2, 13);
    EXPECT_THROW(transferencia.BtGravarClick(), DatabaseError);
    EXPECT_EQ(valor(linhas), "");

    transferencia.edtValor.setMoney(100);
    transferencia.BtGravarClick();
    EXPECT_EQ(disse.last(), QString("Transferência realizada com sucesso"));
    transferencia.BtGravarClick(); // the fields are empty now
    EXPECT_EQ(valor(linhas), "1:1S100.00,2:2E100.00");
    EXPECT_THAT(valor("select OBSERVACAO from CAIXA_AJUSTE"),
                Contem("Origem: MOVIMENTO\rDestino: RESERVA\rValor: 100,00"));
}

TEST_F(Caixa, TwoStationsCanTransferInTheSameMoment)
{
    preenche(transferencia, 1, 2, 100);
    TransactionGuard colega(banco.connection); // has written his, and not yet committed
    banco.execute("insert into CAIXA_AJUSTE (COD_CAIXA_AJUSTE) values (1)");
    transferencia.BtGravarClick();
    EXPECT_EQ(disse.last(), "Transferência realizada com sucesso");
    colega.commit();
    EXPECT_EQ(valor("select list(COD_CAIXA_AJUSTE) from CAIXA_AJUSTE"), "1,2,3");
}

TEST_F(Caixa, ATransferIsCorrectedWithoutAnItemOfTheChartAndByOneStationAtATime)
{
    preenche(transferencia, 1, 2, 100);
    transferencia.BtGravarClick();
    const auto tela = abre("TfrmCadAjusteCaixa");
    tela->btnEditar2Click();
    digita(*tela, {{"DATA_MOVIMENTO", hoje.addDays(-1)}});
    EXPECT_THROW(banco.execute("update CAIXA_AJUSTE set VALOR_MOVIMENTO = 1"), DatabaseError);
    EXPECT_TRUE(tela->BtGravarClick()) << disse.last().toStdString();

    ajusta(1, "S", 5, hoje);
    tela->Localiza("COD_CAIXA_AJUSTE", 3);
    tela->btnEditar2Click();
    digita(*tela, {{"COD_PLANO_CONTA", QVariant()}});
    EXPECT_FALSE(tela->BtGravarClick());
    EXPECT_EQ(disse.last(), "Informe o plano de contas");
}

TEST_F(Caixa, AnAdjustmentMayBeNegativeButNotNothing)
{
    ajusta(1, "S", -5, hoje);
    const auto tela = abre("TfrmCadAjusteCaixa");
    tela->btnEditar2Click();
    digita(*tela, {{"VALOR_MOVIMENTO", 0}});
    EXPECT_FALSE(tela->BtGravarClick());
    EXPECT_EQ(disse.last(), "Informe o valor da movimentação");
}

TEST_F(Caixa, TheChequeOfATransferPointsAtTheExitThatComesNext)
{
    ajusta(2, "E", 1, hoje);
    preenche(transferencia, 1, 2, 100);
    ModalScript modal;
    modal.then<TFrModeloCadastro>([](auto &tela) {
        digita(tela, {{"NUMERO", "123"}});
        EXPECT_TRUE(tela.BtGravarClick());
    });
    transferencia.btnChequeClick();
    transferencia.BtGravarClick();
    EXPECT_EQ(valor("select COD_TABELA_RELACIONADA || ' ' || COD_CONTA || ' ' || VALOR from CADASTRO_CHEQUE_EMITIDO"),
              "2 456789 100.00");
}

TEST_F(Caixa, TheCashFlowRunsOnFromThePreviousBalance)
{
    ajusta(1, "E", 999, {2025, 12, 31}); // is in the opening balance
    ajusta(1, "E", 200, {2026, 1, 1});
    ajusta(1, "S", 50, {2026, 4, 30});
    ajusta(1, "S", 30, {2026, 5, 1});
    ajusta(1, "E", 5, {2026, 5, 1});
    EXPECT_EQ(imprime(relatorio.FluxoDeCaixa, {}, hoje), QString("Selecione a conta bancária"));
    const QString fluxo = imprime(relatorio.FluxoDeCaixa, 1, {2026, 5, 1});
    for (const char *texto : {"Saldo Anterior 650,00", "-30,00 620,00", "5,00 0,00 625,00", "Saldo Atual 625,00"})
        EXPECT_THAT(fluxo, Contem(texto));
    const QString desdeAntes = imprime(relatorio.FluxoDeCaixa, 1, {2025, 12, 31}); // the account is opened meanwhile
    for (const char *texto : {"Saldo em 01/01/2026 500,00", "200,00 0,00 700,00", "Saldo Atual 625,00"})
        EXPECT_THAT(desdeAntes, Contem(texto));
    relatorio.rdgTipo.setIndex(0); // entries alone make no balance
    EXPECT_THAT(imprime(relatorio.FluxoDeCaixa, 1, {2026, 5, 1}), testing::Not(Contem("Saldo")));
    relatorio.rdgTipo.setIndex(2);

    relatorio.chkMostrarSaldo.setChecked(false);
    EXPECT_THAT(imprime(relatorio.FluxoDeCaixa, 1, {2026, 5, 1}), testing::Not(Contem("Saldo")));
}

TEST_F(Caixa, AnItemOfTheChartShowsWhatIsBelowIt)
{
    ajusta(1, "E", 100, hoje, 3);
    ajusta(2, "S", 30, hoje, 4);
    ajusta(2, "E", 7, hoje, 1);
    ajusta(1, "S", 20, hoje, 2); // booked before it had items below it
    EXPECT_THAT(imprime(relatorio.Demonstrativo, {}, hoje),
                Contem("01 RECEITAS 7,00 E 02 DESPESAS 50,00 S 02.01 DIESEL 100,00 S 02.02 PNEUS -30,00 S"));
    EXPECT_THAT(imprime(relatorio.Lista, {}, hoje), Contem("Saldo Final: 57,00"));
}

TEST_F(Caixa, TheSumsByItemAreThoseOfTheList)
{
    ajusta(1, "S", 30, hoje);
    preenche(transferencia, 1, 2, 70);
    transferencia.BtGravarClick();
    EXPECT_THAT(imprime(relatorio.Lista, 1, hoje), Contem("Saldo Final: -100,00"));
    EXPECT_THAT(imprime(relatorio.Demonstrativo, 1, hoje), Contem("Transferências, sem plano de contas -70,00"));
    EXPECT_THAT(imprime(relatorio.Demonstrativo, {}, hoje), testing::Not(Contem("Transferências")));
}

TEST_F(Caixa, AfterAnyRunOfStepsEachBalanceIsWhatTheyAddUpTo)
{
    std::mt19937 acaso(16);
    const auto ate = [&](int limite) { return int(acaso() % unsigned(limite)); };
    qint64 centavos[] = {0, 50000, 0};
    std::optional<std::pair<int, qint64>> ultimoPago;
    TfrmCadContasPagar contas;
    for (int passo = 0; passo < 60; ++passo) {
        const int conta = 1 + ate(2), outra = 3 - conta;
        const qint64 quanto = 1 + ate(99999), juros = ate(500);
        const QVariant emReais = QVariant::fromValue(Money::fromCents(quanto));
        const QDate dia = hoje.addDays(-ate(130));
        switch (ate(4)) {
        case 0:
            ajusta(conta, "E", emReais, dia);
            centavos[conta] += quanto;
            break;
        case 1:
            preenche(transferencia, conta, outra, emReais, dia);
            transferencia.BtGravarClick();
            centavos[conta] -= quanto;
            centavos[outra] += quanto;
            break;
        case 2:
            lanca(contas, emReais);
            paga(contas, [&](TfrmPgamento &pagamento) {
                pagamento.edtDataPgto.setDate(dia);
                pagamento.edtJuros.setMoney(Money::fromCents(juros));
                pagamento.edtConta_Bancaria.setValue(conta);
            });
            centavos[conta] -= quanto + juros;
            ultimoPago = {conta, quanto + juros};
            break;
        default:
            if (!ultimoPago) break;
            disse.answer(Message::Answer::Yes);
            contas.btnReabrirClick();
            centavos[ultimoPago->first] += ultimoPago->second;
            ultimoPago.reset();
        }
    }
    for (const int conta : {1, 2})
        for (const int mes : {1, 3, 5})
            EXPECT_THAT(imprime(relatorio.FluxoDeCaixa, conta, {2026, mes, 1}),
                        Contem("Saldo Atual " + Money::fromCents(centavos[conta]).toText()));

    // The users' own reports read the procedure.
    const QString resumo = "select count(*) || ' ' || sum(VALOR_ENTRADA) || ' ' || sum(VALOR_SAIDA) from ";
    EXPECT_EQ(valor(resumo + MovimentosDasContas), valor(resumo + "PROC_CONTA_BANC_MOV_DETALHADO"));
}

} // namespace
