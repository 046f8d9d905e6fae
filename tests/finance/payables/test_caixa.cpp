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
        digita(*tela, {{"COD_CONTA_BANCARIA", conta}, {"ENTRADA_SAIDA", sentido}, {"COD_PLANO_CONTA", plano},
                       {"DATA_MOVIMENTO", dia}, {"VALOR_MOVIMENTO", quanto}, {"JUSTIFICATIVA", "ACERTO"}});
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
    EXPECT_EQ(disse.last(), QString("A conta de oritem e destino não podem ser iguais"));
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

TEST_F(Caixa, ATransferThatAColleagueHasEnteredIsAskedAbout)
{
    banco.execute("insert into USUARIO (COD_USUARIO, NOME, LOGIN) values (202, 'JOANA', 'JOANA')");
    const auto transfere = [this] {
        preenche(transferencia, 1, 2, 100);
        transferencia.BtGravarClick();
        return disse.last();
    };
    transfere();
    EXPECT_EQ(transfere(), "Transferência realizada com sucesso") << "one's own second one is meant";
    banco.execute("update CAIXA_AJUSTE set COD_USUARIO = 202");
    EXPECT_THAT(transfere(), Contem("JOANA já lançou uma transferência deste valor"));
    EXPECT_EQ(valor("select count(*) from CAIXA_AJUSTE"), "4");
}

TEST_F(Caixa, TheDaysReceiptsThatAColleagueHasEnteredAreAskedAbout)
{
    banco.execute("insert into USUARIO (COD_USUARIO, NOME, LOGIN) values (202, 'JOANA', 'JOANA')");
    ajusta(1, "E", 900, hoje);
    ajusta(1, "E", 900, hoje); // one's own second one is meant
    EXPECT_THAT(disse.texts(), testing::IsEmpty());
    banco.execute("update CAIXA_AJUSTE set COD_USUARIO = 202");
    for (const auto &[conta, sentido, quanto] : {std::tuple{2, "E", 900}, {1, "S", 900}, {1, "E", 901}})
        ajusta(conta, sentido, quanto, hoje);
    ajusta(1, "E", 900, hoje, 4); // for something else
    EXPECT_THAT(disse.texts(), testing::IsEmpty());
    disse.answer(Message::Answer::Yes);
    ajusta(1, "E", 900, hoje);
    EXPECT_THAT(disse.last(), Contem("JOANA já lançou este valor nesta conta"));
}

TEST_F(Caixa, AnExitThatIsTypedWithItsMinusComesInOnlyWhenThatIsMeant)
{
    const QString saldo = "select count(*) || ' ' || sum(VALOR_MOVIMENTO) from CAIXA_AJUSTE";
    preenche(transferencia, 1, 2, -100);
    transferencia.BtGravarClick();
    EXPECT_THAT(disse.last(), Contem("sentido contrário"));
    EXPECT_EQ(valor(saldo), "");
    disse.clear();
    disse.answer(Message::Answer::Yes);
    ajusta(1, "S", -100, hoje);
    EXPECT_THAT(disse.last(), Contem("sentido contrário"));
    EXPECT_EQ(valor(saldo), "1 -100.00");
}

TEST_F(Caixa, WhoEntersLastYearsCashBookIsAskedAboutItsDaysOnce)
{
    const auto tela = abre("TfrmCadAjusteCaixa");
    const auto lanca = [&](QDate dia) {
        disse.clear();
        disse.answer(Message::Answer::Yes);
        tela->BtInserirClick();
        digita(*tela, {{"COD_CONTA_BANCARIA", 1}, {"ENTRADA_SAIDA", "E"}, {"COD_PLANO_CONTA", 3},
                       {"DATA_MOVIMENTO", dia}, {"VALOR_MOVIMENTO", 5}});
        EXPECT_TRUE(tela->BtGravarClick());
        return disse.texts().size();
    };
    EXPECT_EQ(lanca({2025, 3, 1}), 1);
    for (const QDate seguinte : {QDate(2025, 3, 1), QDate(2025, 3, 20), QDate(2025, 4, 15)})
        EXPECT_EQ(lanca(seguinte), 0);
    EXPECT_EQ(lanca({2025, 1, 10}), 1); // by habit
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
    digita(*tela, {{"DATA_MOVIMENTO", hoje.addDays(1)}});
    EXPECT_FALSE(tela->BtGravarClick());
    EXPECT_THAT(disse.last(), Contem("maior que a data atual"));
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

TEST_F(Caixa, WhoChangesOneSideOfATransferIsToldOfTheOther)
{
    const auto tela = abre("TfrmCadAjusteCaixa");
    preenche(transferencia, 1, 2, 100);
    transferencia.BtGravarClick();
    tela->TbPrincipal.requery();
    const auto muda = [&](int codigo, const char *coluna, const QVariant &valor) {
        disse.clear();
        ASSERT_TRUE(tela->Localiza("COD_CAIXA_AJUSTE", codigo));
        tela->btnEditar2Click();
        digita(*tela, {{coluna, valor}});
        ASSERT_TRUE(tela->BtGravarClick());
    };
    muda(1, "JUSTIFICATIVA", "RESERVA");
    EXPECT_EQ(disse.last(), "");
    muda(1, "VALOR_MOVIMENTO", 90);
    EXPECT_THAT(disse.last(), Contem("continua como estava:\r\ncódigo 2, RESERVA"));
    muda(2, "VALOR_MOVIMENTO", 90);
    EXPECT_EQ(disse.last(), "");
    muda(2, "DATA_MOVIMENTO", hoje.addDays(-1)); // and is deleted after all
    for (const int codigo : {2, 1}) {
        ASSERT_TRUE(tela->Localiza("COD_CAIXA_AJUSTE", codigo));
        disse.answer(Message::Answer::Yes);
        EXPECT_TRUE(tela->BtExcluirClick());
        EXPECT_EQ(disse.last().contains("código 1, MOVIMENTO"), codigo == 2);
    }
}

TEST_F(Caixa, TheChequeOfATransferPointsAtItsExitWhateverWasEnteredMeanwhile)
{
    preenche(transferencia, 1, 2, 100);
    ModalScript modal;
    const auto cheque = [&] {
        modal.then<TFrModeloCadastro>([](auto &tela) {
            digita(tela, {{"NUMERO", "123"}});
            EXPECT_TRUE(tela.BtGravarClick());
        });
        transferencia.btnChequeClick();
    };
    cheque();
    transferencia.BtCancelar.click(); // by an Esc too many
    EXPECT_THAT(disse.last(), Contem("Deseja sair sem gravar a transferência?"));
    ajusta(2, "E", 1, hoje);
    transferencia.edtValor.setMoney(110); // corrected since
    transferencia.BtGravarClick();
    EXPECT_THAT(disse.last(), Contem("A transferência é de 110,00, e o cheque 123 foi gravado com 100,00"));
    EXPECT_EQ(valor("select COD_TABELA_RELACIONADA || ' ' || COD_CONTA || ' ' || VALOR || ' ' || COD_CONTA_PAGAR "
                    "from CADASTRO_CHEQUE_EMITIDO"),
              "2 456789 100.00 0");

    preenche(transferencia, 1, 2, 50);
    cheque();
    banco.execute("delete from CADASTRO_CHEQUE_EMITIDO"); // it is paid otherwise
    transferencia.BtGravarClick();
    EXPECT_EQ(disse.last(), "Transferência realizada com sucesso");

    for (const int valor : {60, 70}) {
        preenche(transferencia, 1, 2, valor);
        cheque();
        transferencia.BtGravarClick();
        EXPECT_EQ(disse.last(), "Transferência realizada com sucesso");
        banco.execute("delete from CAIXA_AJUSTE"); // the next one gets its number
    }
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
    EXPECT_EQ(imprime(relatorio.FluxoDeCaixa, 1, {2026, 6, 1}), // nothing has moved since
              "Nenhum resultado respondeu a consulta\nSaldo em 31/12/2026: 625,00");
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
    EXPECT_THAT(imprime(relatorio.Lista, {}, hoje), Contem("Saldo Final = 57,00"));
}

TEST_F(Caixa, TheSumsByItemAreThoseOfTheListAndWhatIsInNeitherIsNamed)
{
    TfrmCadContasPagar contas;
    lanca(contas, 40);
    paga(contas, [](TfrmPgamento &pagamento) { pagamento.edtConta_Bancaria.clear(); });
    const QString semConta = "1 pagamento(s) sem conta bancária, no valor de 40,00, não estão neste relatório";
    EXPECT_THAT(imprime(relatorio.Lista, {}, hoje), Contem(semConta));
    ajusta(1, "S", 30, hoje);
    preenche(transferencia, 1, 2, 70);
    transferencia.BtGravarClick();
    EXPECT_THAT(imprime(relatorio.Lista, 1, hoje), Contem("Saldo Final = -100,00"));
    EXPECT_THAT(imprime(relatorio.FluxoDeCaixa, 1, hoje), Contem(semConta)); // its balance may be too high by that
    EXPECT_THAT(imprime(relatorio.Demonstrativo, 1, hoje), Contem("Transferências, sem plano de contas -70,00"));
    const QString todas = imprime(relatorio.Demonstrativo, {}, hoje);
    EXPECT_THAT(todas, Contem(semConta));
    EXPECT_THAT(todas, testing::Not(Contem("Transferências")));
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
