#include "caixa.h"
#include "finance/payables/contas/LancamentoParcelas.h"
#include "ui/files.h"

using Message::Answer;

namespace {

TEST(Parcelas, AddUpToTheirTotalAndFollowOneAnother)
{
    const struct
    {
        const char *valor;
        int quantas;
        bool dividir;
        Intervalo intervalo;
        const char *esperado;
    } casos[] = {{"100", 3, true, {.meses = 1}, "31/01 33,34 28/02 33,33 28/03 33,33"},
                 {"200", 3, true, {.dias = 7}, "31/01 66,66 07/02 66,67 14/02 66,67"},
                 {"0,25", 2, true, {.meses = 6}, "31/01 0,13 31/07 0,12"},
                 {"50", 2, false, {.dias = 1}, "31/01 50,00 01/02 50,00"}};
    for (const auto &caso : casos) {
        QStringList geradas;
        for (const Parcela &parcela :
             GeraParcelas(*Money::fromText(caso.valor), caso.quantas, caso.dividir, {2026, 1, 31}, caso.intervalo))
            geradas << parcela.vencimento.toString("dd/MM") << parcela.valor.toText();
        EXPECT_EQ(geradas.join(u' '), caso.esperado);
    }
}

class ContasAPagar : public ComCaixa
{
public:
    TfrmCadContasPagar tela;

    void repete()
    {
        ModalScript modal;
        modal.then<TfrmLancamentoParcelas>([](TfrmLancamentoParcelas &parcelas) {
            EXPECT_FALSE(parcelas.BtGravar.isEnabled());
            parcelas.edtNumParcelas.setValue(3);
            parcelas.edtValor.setMoney(100);
            parcelas.edtDataInicio.setDate({2026, 6, 1});
            parcelas.chkDividorValor.setChecked(true);
            parcelas.chkIncluir_descricao_Parcela.setChecked(true);
            parcelas.edtNumero_Descricao_Parcela.setValue(2);
            parcelas.btnVisualizar.click();
            EXPECT_EQ(parcelas.focusWidget(), &parcelas.BtGravar) << "Enter would show them again";
            parcelas.DBGrid1DblClick();
            parcelas.BtGravar.click();
        });
        modal.then<TfrmAlteracaoParcela>([](TfrmAlteracaoParcela &primeira) {
            primeira.edtVencimento.setDate({2026, 9, 1});
            primeira.edtCodBarra.setText("123");
            primeira.BtGravarClick();
        });
        tela.btnRepetirClick();
    }
};

// The next button may be "Excluir".
TEST_F(ContasAPagar, WithItsInstalmentsTheOneOnThePageStaysAlsoWhereTheListIsAboutOthers)
{
    tela.BtInserirClick();
    digita(tela, {{"DESCRICAO", "LUZ"},
                  {"COD_PLANO_CONTA", 3},
                  {"VALOR_A_PAGAR", reais("5")},
                  {"DATA_VENCIMENTO", hoje.addDays(-1)}});
    disse.answer(Answer::Yes);
    ASSERT_TRUE(tela.BtGravarClick());
    tela.btnVoltarClick();
    tela.rdgSituacao.setIndex(int(SituacaoDaConta::Vencidas));
    tela.BtInserirClick();
    digita(tela, {{"DESCRICAO", "PNEUS"},
                  {"COD_PLANO_CONTA", 3},
                  {"VALOR_A_PAGAR", reais("300")},
                  {"DATA_VENCIMENTO", hoje.addDays(30)}});
    ASSERT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
    repete();
    EXPECT_EQ(tela.TbPrincipal.string("DESCRICAO"), "PNEUS");
}

TEST_F(ContasAPagar, AreCheckedInOrderAndAPastDueDateIsAskedAboutOnlyWhenTyped)
{
    tela.BtInserirClick();
    const std::tuple<const char *, QVariant, const char *> passos[] = {
        {"VALOR_A_PAGAR", reais("0"), "Informe a descrição"},
        {"DESCRICAO", "LUZ", "Informe o plano de contas"},
        {"COD_PLANO_CONTA", 3, "Informe o valor"},
        {"VALOR_A_PAGAR", reais("-5"), "Informe a data de vencimento"},
        {"DATA_VENCIMENTO", hoje.addDays(-1), "A data de vencimento é menor que a data atual.\r\nDeseja continuar?"}};
    disse.answer(Answer::No);
    for (const auto &[coluna, dado, recusa] : passos) {
        digita(tela, {{coluna, dado}});
        EXPECT_FALSE(tela.BtGravarClick());
        EXPECT_EQ(disse.last(), QString(recusa));
    }
    disse.answer(Answer::Yes);
    ASSERT_TRUE(tela.BtGravarClick());
    disse.clear();
    paga(tela);
    EXPECT_THAT(disse.texts(), testing::IsEmpty());
}

TEST_F(ContasAPagar, AnUnknownSupplierIsRegisteredOnTheWayAlsoUnderAnotherNumberThanWasTyped)
{
    lanca(tela, 10);
    for (const auto &[digitado, certo] :
         {std::pair{"529.982.247-25", "52998224725"}, {"123.456.789-09", "11144477735"}}) {
        tela.btnEditar2Click();
        ModalScript modal;
        modal.then<TFrModeloCadastro>([&](auto &fornecedor) {
            digita(fornecedor, {{"CNPJ", certo}, {"RAZAO_SOCIAL", "ANA"}, {"COD_UF", 35}});
            fornecedor.BtGravarClick();
        });
        tela.edtCnpj.setText(digitado);
        ASSERT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
        EXPECT_EQ(valor("select FORNECEDOR_CNPJ from CONTAS_FINANCEIRO"), certo);
    }
}

TEST_F(ContasAPagar, WhoTypedWhatNobodyKnowsGetsToTheSearchesBesideIt)
{
    lanca(tela, 10);
    tela.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&tela));
    tela.btnEditar2Click();
    const auto goes = [](QLineEdit &field, const char *typed, QWidget &button) {
        field.setFocus();
        field.selectAll();
        QTest::keyClicks(&field, typed);
        button.setFocus();
        QCoreApplication::processEvents(); // a hand takes its time between press and release
    };
    goes(tela.edtCnpj, "POSTO", *tela.edtFornecedor.companion());
    goes(tela.edtPlanoConta, "XYZ", tela.btnNovoPlanoConta);
    goes(tela.edtFornecedor, "OFICINA", tela.btnNovoFornecedor);
    EXPECT_THAT(disse.texts(), testing::IsEmpty());
    ModalScript modal;
    goes(tela.edtCnpj, "52998224725", *tela.edtFornecedor.companion());
    EXPECT_EQ(modal.opened(), QStringList("TfrmCadFornecedor"));
}

TEST_F(ContasAPagar, WhatWasTypedWhenAnEditWasGivenUpIsNotPartOfTheNext)
{
    lanca(tela, 10);
    const QString plano = tela.edtCodPlanoConta.text(), cnpj = tela.edtCnpj.text();
    tela.btnEditar2Click();
    tela.edtCodPlanoConta.setText("4");
    tela.edtCnpj.setText("529.982.247-25");
    tela.BtCancelarClick();
    EXPECT_EQ(tela.edtCodPlanoConta.text(), plano);
    EXPECT_EQ(tela.edtCnpj.text(), cnpj);
}

TEST_F(ContasAPagar, AnItemOfTheChartIsFoundByItsDottedCodeToo)
{
    lanca(tela, 10);
    tela.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&tela));
    tela.btnEditar2Click();
    for (const auto &[codigo, item] : {std::pair{"02.02", "PNEUS"}, {"02,01", "DIESEL"}}) {
        tela.edtCodPlanoConta.setFocus();
        tela.edtCodPlanoConta.selectAll();
        QTest::keyClicks(&tela.edtCodPlanoConta, codigo);
        tela.edtDescricao.setFocus();
        EXPECT_EQ(tela.edtPlanoConta.text(), item);
    }
    EXPECT_THAT(disse.texts(), testing::IsEmpty());
}

TEST_F(ContasAPagar, ASupplierWithoutADocumentCanBeChangedAndPaid)
{
    banco.execute("insert into FORNECEDOR (CNPJ, RAZAO_SOCIAL, INSCRICAO, COD_UF) values ('7', 'CHAPA', 'ISENTO', 35)");
    const auto fornecedor = abre("TfrmCadFornecedor");
    ASSERT_TRUE(fornecedor->Localiza("CNPJ", "7"));
    fornecedor->btnEditar2Click();
    digita(*fornecedor, {{"CONTATO", "ZÉ"}});
    EXPECT_TRUE(fornecedor->BtGravarClick()) << disse.last().toStdString();

    lanca(tela, 10);
    tela.btnEditar2Click();
    tela.qrFornecedor.reopen();
    tela.edtFornecedor.setValue("7");
    ASSERT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
    paga(tela);
    EXPECT_EQ(valor("select FORNECEDOR_CNPJ || ' ' || VALOR_PAGAMENTO from CONTAS_FINANCEIRO"), "7 10.00");
    tela.BitBtn1Click();
    EXPECT_THAT(impresso(), testing::EndsWith(" CHAPA")); // without our number for him
}

TEST_F(ContasAPagar, AreRepeatedWholeOrNotAtAll)
{
    recusa("CONTAS_FINANCEIRO", "new.CODIGO = 13");
    lanca(tela, 10);
    repete();
    const QString novas = "select list(CODIGO || ' ' || DESCRICAO || ' ' || DATA_PREVISAO || ' ' || "
                          "VALOR_A_PAGAR || ' ' "
                          "|| coalesce(CODIGO_DE_BARRAS, ''), '|') from CONTAS_FINANCEIRO where CODIGO > 1 "
                          "and FORNECEDOR_CNPJ is not null and COD_CENTRO_CUSTO = 1 and COD_FILIAL = 1";
    const QString tres = "3 DIESEL - PARC 2 2026-07-01 33.33 |4 DIESEL - PARC 3 2026-08-01 33.33 |"
                         "5 DIESEL - PARC 4 2026-09-01 33.34 123";
    EXPECT_EQ(valor(novas), tres);
    EXPECT_EQ(tela.TbPrincipal.integer("CODIGO"), 1);
    EXPECT_EQ(tela.TbPrincipal.countRows(), 4);

    {
        TransactionGuard colega(banco.connection); // is saving the code that the second would get
        banco.execute("insert into CONTAS_FINANCEIRO (CODIGO, DESCRICAO) values (8, 'OUTRA')");
        repete();
    }
    EXPECT_EQ(valor("select list(CODIGO) from CONTAS_FINANCEIRO"), "1,3,4,5,7,9,10");

    EXPECT_THROW(repete(), DatabaseError);
    EXPECT_EQ(valor("select count(*) from CONTAS_FINANCEIRO"), "7");
}

TEST_F(ContasAPagar, NobodyElsePaysTheOneThatIsBeingDividedIntoInstalments)
{
    lanca(tela, 100);
    ModalScript modal;
    modal.then<TfrmLancamentoParcelas>([this](auto &) {
        EXPECT_THROW(banco.execute("update CONTAS_FINANCEIRO set DATA_REALIZADO = current_date"), DatabaseError);
    });
    tela.btnRepetirClick();
    banco.execute("update CONTAS_FINANCEIRO set DATA_REALIZADO = current_date"); // he has given up
}

TEST_F(ContasAPagar, APaymentAddsUpWhicheverFieldIsTypedAndItsReversalOpensThePayable)
{
    const QString pago = "select VALOR_MULTA || ' ' || VALOR_DESCONTO || ' ' || VALOR_PAGAMENTO || ' ' "
                         "|| VALOR_CREDITADO "
                         "|| ' ' || COD_CONTA_BANCARIA || ' ' || coalesce(DATA_REALIZADO, 'aberta') from "
                         "CONTAS_FINANCEIRO where CODIGO = 1";
    lanca(tela, 100);
    lanca(tela, 5); // must not take its place on the page
    tela.rdgSituacao.setIndex(int(SituacaoDaConta::NaoPagas));
    ASSERT_TRUE(tela.Localiza("CODIGO", 1));
    paga(tela, [this](TfrmPgamento &pagamento) {
        pagamento.edtMulta.setMoney(10);
        EXPECT_EQ(pagamento.edtValorTotal.text(), "110,00");
        pagamento.edtDesconto.setMoney(111);
        pagamento.BtGravarClick();
        EXPECT_EQ(disse.last(), QString("O desconto é maior que o valor a pagar"));
        EXPECT_EQ(pagamento.result(), 0);
        pagamento.edtValorTotal.setMoney(108);
    });
    EXPECT_EQ(valor(pago), "10.00 2.00 108.00 108.00 1 2026-05-10");
    EXPECT_EQ(tela.edtPagoPor.text(), "MARIA");
    EXPECT_EQ(tela.edtContaMovimento.text(), "MOVIMENTO");
    EXPECT_TRUE(tela.btnPagar.isHidden() && !tela.btnReabrir.isHidden());
    tela.BitBtn1Click();
    for (const char *texto : {"Recibo: 000001", "Cento e Oito Reais", "10 de maio de 2026", "90.780.008/0001-00"})
        EXPECT_THAT(impresso(), testing::HasSubstr(texto));

    banco.execute("update CONTAS_FINANCEIRO set VALOR_PAGAMENTO = 107 where CODIGO = 1"); // a colleague's correction
    tela.BitBtn1Click();
    EXPECT_THAT(impresso(), testing::HasSubstr("Cento e Sete Reais"));

    disse.answer(Answer::Yes);
    tela.btnReabrirClick();
    EXPECT_EQ(disse.last(), QString("Deseja realmente cancelar o pagamento?"));
    EXPECT_EQ(valor(pago), "0.00 0.00 0.00 108.00 1 aberta");
    tela.BitBtn1Click();
    EXPECT_EQ(disse.last(), QString("Esta conta não possui valor para emissão de recibos"));

    paga(tela, [](TfrmPgamento &pagamento) {
        pagamento.edtFormaPgto.setValue(porCheque);
        pagamento.edtValorTotal.setMoney(120);
    });
    EXPECT_EQ(valor(pago), "0.00 -20.00 120.00 108.00 1 2026-05-10");
}

TEST_F(ContasAPagar, WhatAColleagueHasJustPaidIsNotPaidAgain)
{
    lanca(tela, 100);
    banco.execute("update CONTAS_FINANCEIRO set DATA_REALIZADO = '2026-05-09', VALOR_PAGAMENTO = 99");
    paga(tela);
    EXPECT_EQ(disse.last(), QString("Esta conta já foi paga."));
    EXPECT_EQ(valor("select VALOR_PAGAMENTO from CONTAS_FINANCEIRO"), "99");
    EXPECT_TRUE(tela.btnPagar.isHidden());

    lanca(tela, 50);
    paga(tela, [this](TfrmPgamento &) {
        EXPECT_THROW(banco.execute("update CONTAS_FINANCEIRO set VALOR_PAGAMENTO = 1 where CODIGO = 2"), DatabaseError);
    });
}

TEST_F(ContasAPagar, WhatAColleaguePaysWhileItIsAskedIsNotDeleted)
{
    lanca(tela, 50);
    const Message::Shower antes = Message::setShower([this](const Message::Box &caixa) { // he pays while it is asked
        if (caixa.buttons.contains(Answer::Yes))
            banco.execute("update CONTAS_FINANCEIRO set DATA_REALIZADO = '2026-05-09', VALOR_PAGAMENTO = 50");
        return Answer::Yes;
    });
    EXPECT_FALSE(tela.BtExcluirClick());
    Message::setShower(antes);
    EXPECT_EQ(valor("select VALOR_PAGAMENTO from CONTAS_FINANCEIRO"), "50");
}

TEST_F(ContasAPagar, OnceOneIsPaidItsAmountStaysUntilThePaymentIsReversed)
{
    lanca(tela, 1200);
    paga(tela);
    tela.btnEditar2Click();
    digita(tela, {{"VALOR_A_PAGAR", 2000}});
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_THAT(disse.last(), Contem("Estorne o pagamento para mudar o valor."));
    digita(tela, {{"VALOR_A_PAGAR", 1200}, {"OBS_OUTRAS", "VISTO"}});
    EXPECT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
    disse.answer(Answer::Yes);
    tela.btnReabrirClick();
    tela.btnEditar2Click();
    digita(tela, {{"VALOR_A_PAGAR", 2000}});
    EXPECT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
}

TEST_F(ContasAPagar, AChequeStaysWhenThePaymentThatItWasEnteredForIsCancelled)
{
    lanca(tela, 100);
    for (const bool confirma : {false, true}) {
        const QString numero = confirma ? "78" : "77";
        ModalScript modal;
        modal.then<TfrmPgamento>([&](TfrmPgamento &pagamento) {
            pagamento.edtFormaPgto.setValue(porCheque);
            pagamento.cxButton1Click();
            if (confirma) return pagamento.BtGravarClick();
            pagamento.BtCancelarClick();
        });
        modal.then<TFrModeloCadastro>([&](auto &cheque) {
            digita(cheque, {{"NUMERO", numero}, {"VALOR", 100}, {"AGENCIA", "1"}, {"CONTA", "2"}});
            EXPECT_TRUE(cheque.BtGravarClick());
        });
        tela.btnPagarClick();
        EXPECT_FALSE(tela.Editando());
        EXPECT_EQ(valor("select TABELA_RELACIONADA || ' ' || COD_TABELA_RELACIONADA from CADASTRO_CHEQUE "
                        "where NUMERO = "
                        + numero),
                  "CONTAS_FINANCEIRO 1");
        EXPECT_EQ(valor("select count(DATA_REALIZADO) from CONTAS_FINANCEIRO"), confirma ? "1" : "0");
    }
}

TEST_F(ContasAPagar, AreListedAndReportedByState)
{
    disse.answer(Answer::Yes); // it is overdue
    lanca(tela, 10, hoje.addDays(-1));
    lanca(tela, 20);
    lanca(tela, 40);
    paga(tela);
    banco.execute("insert into CONTAS_FINANCEIRO (CODIGO, DESCRICAO, VALOR_A_PAGAR, DATA_VENCIMENTO) "
                  "values (9, 'ALUGUEL', 500, '2020-01-01')");
    const auto relatorio = dialogo("TfrmRelatContas_Pagar_Receber");
    const std::pair<int, const char *> esperados[] = {
        {3, "70,00"}, {1, "10,00"}, {1, "20,00"}, {1, "40,00"}, {2, "30,00"}};
    for (int situacao = 0; const auto &[quantas, total] : esperados) {
        tela.rdgSituacao.setIndex(situacao);
        EXPECT_EQ(tela.TbPrincipal.countRows(), quantas);
        parte<RadioGroup>(*relatorio, "rdgRelatorio").setIndex(situacao % 2);
        parte<RadioGroup>(*relatorio, "rdgSituacao").setIndex(situacao++);
        relatorio->BtGravarClick();
        EXPECT_THAT(QString::fromStdString(impresso()), Contem(QString("Quantidade %1 %2").arg(quantas).arg(total)));
    }

    for (const char *dia : {"edtPrevisaoInicio", "edtPrevisaoFim"}) parte<DateEdit>(*relatorio, dia).setDate(hoje);
    relatorio->BtGravarClick();
    EXPECT_THAT(QString::fromStdString(impresso()), Contem("Quantidade 1 20,00")) << "nobody typed another day for it";
    for (const char *dia : {"edtPrevisaoInicio", "edtPrevisaoFim"}) parte<DateEdit>(*relatorio, dia).clear();

    parte<RadioGroup>(*relatorio, "rdgSituacao").setIndex(0);
    relatorio->BtGravarClick();
    EXPECT_THAT(QString::fromStdString(impresso()), Contem("Somente contas com fornecedor, centro de custo"));

    FileDialog::Script escolhe;
    escolhe.answer(banco.folder() + "contas.txt");
    parte<RadioGroup>(*relatorio, "rdgRelatorio").setIndex(2);
    relatorio->BtGravarClick();
    EXPECT_TRUE(QFile::exists(banco.folder() + "contas.xlsx"));
}

} // namespace
