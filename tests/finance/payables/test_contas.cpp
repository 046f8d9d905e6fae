#include "boleto/codigobarras.h"
#include "caixa.h"
#include "finance/payables/contas/LancamentoParcelas.h"
#include "ui/files.h"

using Message::Answer;
using testing::Not;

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
    digita(tela, {{"DESCRICAO", "LUZ"}, {"COD_PLANO_CONTA", 3}, {"VALOR_A_PAGAR", reais("5")},
                  {"DATA_VENCIMENTO", hoje.addDays(-1)}});
    disse.answer(Answer::Yes);
    ASSERT_TRUE(tela.BtGravarClick());
    tela.btnVoltarClick();
    tela.rdgSituacao.setIndex(int(SituacaoDaConta::Vencidas));
    tela.BtInserirClick();
    digita(tela, {{"DESCRICAO", "PNEUS"}, {"COD_PLANO_CONTA", 3}, {"VALOR_A_PAGAR", reais("300")},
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
        {"VALOR_A_PAGAR", reais("-5"), "Informe a data de Vencimento"},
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

// 2062 for 2026: no list of what falls due would have it. A financing has many such days, one a month.
TEST_F(ContasAPagar, ADueDateFarAheadIsAskedAboutUnlessItFollowsOneThatWasMeant)
{
    for (const auto &[anos, meses, pergunta] : {std::tuple(1, 0, false), {36, 0, true}, {2, 0, true}, {2, 1, false}}) {
        tela.BtInserirClick();
        digita(tela, {{"DESCRICAO", "CAMINHÃO"}, {"COD_PLANO_CONTA", 3}, {"VALOR_A_PAGAR", reais("300")},
                      {"DATA_VENCIMENTO", hoje.addYears(anos).addMonths(meses)}});
        disse.clear();
        if (pergunta) disse.answer(Answer::Yes);
        ASSERT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
        EXPECT_EQ(disse.texts().join(u' ').contains("A data informada é"), pergunta) << anos << ' ' << meses;
    }
}

TEST_F(ContasAPagar, ASlipIsAskedAboutThatIsThereAlreadyOrHasAnotherAmountOrDueDate)
{
    const QDate vence(2026, 5, 16); // a Saturday
    const auto boleto = [vence](QChar livre) {
        return Boleto::ComVencimentoEValor("0019" + QString(15, u'1') + QString(25, livre), vence, 125000);
    };
    const QString codigo = boleto(u'7'), partilhado = boleto(u'4'),
                  agua = "8260" + QString("12500").rightJustified(11, u'0') + QString(29, u'3');
    const struct
    {
        QString numero;
        const char *valor;
        QDate vencimento;
        const char *diz;
    } casos[] = {{codigo, "1250", vence, ""},
                 {Boleto::MontarLinhaDigitavel(codigo), "1250", vence,
                  "é a de código 1 da filial 1, paga em 10/05/2026"},
                 {codigo, "1200", vence.addDays(2), "é a de código 1 da filial 1"}, // on Monday, with a discount
                 {"4512" + codigo, "1250", vence, "é a de código 1 da filial 1"}, // the nota's number stood there
                 {"451" + Boleto::MontarLinhaDigitavel(codigo), "1250", vence, "é a de código 1 da filial 1"},
                 {boleto(u'5'), "1520", vence.addDays(2), "este boleto é de 1.250,00\r\n"},
                 {Boleto::MontarLinhaDigitavel(boleto(u'6')), "1250", {2026, 6, 15}, "este boleto vence em 16/05/2026"},
                 {partilhado, "1000", vence, ""},
                 {partilhado, "250", vence, ""},
                 {partilhado, "250", vence, "já foi lançada"},
                 {agua, "125", vence, ""},
                 {agua, "125", vence.addDays(1), "já foi lançada"},
                 {"NF 77", "1250", vence, ""},
                 {"NF 77", "1250", vence.addMonths(1), ""},
                 {"077", "1250", vence, "já foi lançada: é a de código"}}; // as a colleague writes it
    for (const auto &caso : casos) {
        disse.clear();
        disse.answer(Answer::Yes);
        tela.BtInserirClick();
        digita(tela, {{"DESCRICAO", "PNEUS"}, {"COD_PLANO_CONTA", 4}, {"VALOR_A_PAGAR", reais(caso.valor)},
                      {"DATA_VENCIMENTO", caso.vencimento}, {"CODIGO_DE_BARRAS", caso.numero}});
        ASSERT_TRUE(tela.BtGravarClick());
        if (*caso.diz) EXPECT_THAT(disse.last(), Contem(caso.diz));
        else EXPECT_THAT(disse.texts(), testing::IsEmpty());
        if (tela.TbPrincipal.integer("CODIGO") == 1) paga(tela);
    }
    TfrmAlteracaoParcela parcela({}); // of what is typed as three instalments
    parcela.edtCodBarra.setText(codigo);
    parcela.edtVencimento.setDate(vence);
    parcela.edtValor.setMoney(1250);
    parcela.BtGravarClick();
    EXPECT_THAT(disse.last(), Contem("é a de código 1 da filial 1"));
}

TEST_F(ContasAPagar, WhatIsTypedFromItsNotaAndAgainFromItsSlipIsAskedAbout)
{
    const QDate vence(2026, 6, 10);
    const auto boleto = [vence](int centavos) {
        return Boleto::ComVencimentoEValor("0019" + QString(15, u'1') + QString(25, u'7'), vence, centavos);
    };
    const struct
    {
        QString numero;
        int valor;
        bool pergunta;
    } casos[] = {{"NF 80", 90, false}, {"NF 81", 90, false}, {"", 90, false}, {boleto(90'00), 90, true},
                 {boleto(250'00), 250, false}, {"", 250, true},
                 {boleto(600'00), 300, false}, {"", 300, false}}; // one slip for two cost centres
    for (const auto &[numero, valor, pergunta] : casos) {
        disse.clear();
        disse.answer(Answer::Yes);
        tela.BtInserirClick();
        digita(tela, {{"DESCRICAO", "PNEUS"}, {"COD_PLANO_CONTA", 4}, {"FORNECEDOR_CNPJ", "90780008000100"},
                      {"VALOR_A_PAGAR", valor}, {"DATA_VENCIMENTO", vence}, {"CODIGO_DE_BARRAS", numero}});
        ASSERT_TRUE(tela.BtGravarClick());
        EXPECT_EQ(disse.last().contains("já foi lançada"), pergunta) << numero.toStdString() << ' ' << valor;
    }
    disse.clear();
    tela.Localiza("CODIGO", 1);
    tela.btnEditar2Click(); // beside others that have none yet
    digita(tela, {{"CODIGO_DE_BARRAS", Boleto::ComVencimentoEValor("0019" + QString(40, u'2'), vence, 90'00)}});
    ASSERT_TRUE(tela.BtGravarClick());
    EXPECT_THAT(disse.texts(), testing::IsEmpty());
}

TEST_F(ContasAPagar, ADayOfPaymentFarFromItsDueDateIsAskedAbout)
{
    relogio.moveTo({QDate(2027, 1, 8), QTime(12, 0)});
    const QDate anoPassado(2026, 1, 5), segunda(2027, 1, 11);
    const struct
    {
        QDate vencimento, pago;
        bool pergunta;
    } casos[] = {{{2027, 1, 5}, anoPassado, true},
                 {{2026, 1, 5}, anoPassado, false},
                 {{2027, 1, 9}, segunda, false}, // scheduled on Friday
                 {{2027, 1, 9}, segunda.addMonths(1), true}};
    for (const auto &caso : casos) {
        disse.answer(Answer::Yes);
        lanca(tela, 100, caso.vencimento);
        disse.clear();
        disse.answer(Answer::Yes);
        paga(tela, [&](TfrmPgamento &pagamento) { pagamento.edtDataPgto.setDate(caso.pago); });
        EXPECT_EQ(disse.texts().size(), caso.pergunta);
        EXPECT_EQ(tela.TbPrincipal.date("DATA_REALIZADO"), caso.pago);
    }
}

TEST_F(ContasAPagar, AnUnknownSupplierIsRegisteredOnTheWayAlsoUnderAnotherNumberThanWasTyped)
{
    lanca(tela, 10);
    for (const auto &[digitado, certo] : {std::pair{"529.982.247-25", "52998224725"},
                                         {"123.456.789-09", "11144477735"}}) {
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
    banco.execute("insert into PLANO_DE_CONTAS values (9, -1, 'LAVAGEM', '7.1', 'S')"); // as some wrote it long ago
    for (const auto &[codigo, item] : {std::pair{"02.02", "PNEUS"}, {"2,1", "DIESEL"}, {"7,1", "LAVAGEM"}}) {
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
    banco.execute("update CONTAS_FINANCEIRO set DESCRICAO = DESCRICAO || ' - PARC 12' where CODIGO = 1");
    tela.TbPrincipal.refreshRow();
    EXPECT_THAT(disse.last(), Not(Contem("continua em aberto"))); // they are further ones

    {
        TransactionGuard colega(banco.connection); // is saving the code that the second would get
        banco.execute("insert into CONTAS_FINANCEIRO (CODIGO, DESCRICAO) values (8, 'OUTRA')");
        repete();
    }
    EXPECT_EQ(valor("select list(CODIGO) from CONTAS_FINANCEIRO"), "1,3,4,5,7,9,10");
    EXPECT_EQ(valor("select DESCRICAO from CONTAS_FINANCEIRO where CODIGO = 7"), "DIESEL - PARC 2") << "of a twelfth";

    EXPECT_THROW(repete(), DatabaseError);
    EXPECT_EQ(valor("select count(*) from CONTAS_FINANCEIRO"), "7");
}

TEST_F(ContasAPagar, InstalmentsOfTheWholeAmountOrFromItsOwnDayDontTakeItsPlaceUnseen)
{
    lanca(tela, 100);
    repete();
    EXPECT_THAT(disse.last(), Contem("Esta conta continua em aberto"));
    lanca(tela, 33, {2026, 7, 1});
    disse.clear();
    repete();
    EXPECT_THAT(disse.last(), Contem("Esta conta continua em aberto"));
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

TEST_F(ContasAPagar, InstalmentsThatBeginInThePastAreAskedAbout)
{
    TfrmLancamentoParcelas parcelas;
    parcelas.edtNumParcelas.setValue(2);
    parcelas.edtValor.setMoney(100);
    parcelas.edtDataInicio.setDate({2026, 1, 10});
    for (const Answer resposta : {Answer::No, Answer::Yes}) {
        disse.answer(resposta);
        parcelas.btnVisualizar.click();
        EXPECT_THAT(disse.last(), Contem("A data de vencimento é menor que a data atual."));
        EXPECT_EQ(parcelas.Parcelas().size(), resposta == Answer::Yes ? 2 : 0);
    }
}

// Each one's slip is typed beside a day that the program has made.
TEST_F(ContasAPagar, AnInstalmentYearsAheadGetsItsSlipUnasked)
{
    TfrmLancamentoParcelas parcelas;
    parcelas.edtNumParcelas.setValue(30);
    parcelas.edtValor.setMoney(100);
    parcelas.edtDataInicio.setDate(hoje);
    parcelas.btnVisualizarClick();
    parcelas.cdsParcelas.last();
    ModalScript modal;
    modal.then<TfrmAlteracaoParcela>([](TfrmAlteracaoParcela &ultima) {
        ultima.edtCodBarra.setText("123");
        ultima.edtVencimento.setDate(ultima.vencia.addDays(2)); // the first weekday
        ultima.BtGravarClick();
    });
    parcelas.DBGrid1DblClick();
    EXPECT_EQ(parcelas.Parcelas().last().codigoDeBarras, "123");
    EXPECT_THAT(disse.texts(), testing::IsEmpty());
}

TEST_F(ContasAPagar, TheSlipOfAnInstalmentIsAskedAboutThatFallsDueADayEarlierOrIsAnothers)
{
    TfrmLancamentoParcelas parcelas;
    parcelas.edtNumParcelas.setValue(2);
    parcelas.edtValor.setMoney(400);
    parcelas.edtDataInicio.setDate({2026, 7, 14});
    parcelas.btnVisualizarClick();
    const QDate em30Dias(2026, 8, 13);
    const QString boleto = Boleto::ComVencimentoEValor("0019" + QString(40, u'1'), em30Dias, 40000);
    const auto informa = [&](int qual, QDate vencimento, const QString &codigo) {
        disse.clear();
        disse.answer(Answer::No);
        parcelas.cdsParcelas.moveTo(qual);
        ModalScript modal;
        modal.then<TfrmAlteracaoParcela>([&](TfrmAlteracaoParcela &parcela) {
            parcela.edtCodBarra.setText(codigo);
            parcela.edtVencimento.setDate(vencimento);
            parcela.BtGravarClick();
        });
        parcelas.DBGrid1DblClick();
        return disse.last().section("\r\n", 0, 0);
    };
    EXPECT_EQ(informa(1, {2026, 8, 14}, boleto), "Pelo código de barras, este boleto vence em 13/08/2026");
    EXPECT_EQ(informa(1, em30Dias, boleto), "");
    EXPECT_EQ(informa(1, em30Dias, boleto), "") << "it is its own";
    EXPECT_EQ(informa(0, {2026, 7, 14}, Boleto::MontarLinhaDigitavel(boleto)),
              "Este boleto já está na parcela que vence em 13/08/2026");
}

TEST_F(ContasAPagar, AnEnterOrEscTooManyInTheListOfInstalmentsKeepsWhatWasTypedForThem)
{
    TfrmLancamentoParcelas parcelas;
    parcelas.edtNumParcelas.setValue(2);
    parcelas.edtValor.setMoney(100);
    parcelas.edtDataInicio.setDate(hoje);
    parcelas.btnVisualizar.click();
    ModalScript modal;
    modal.then<TfrmAlteracaoParcela>([](TfrmAlteracaoParcela &primeira) {
        primeira.edtCodBarra.setText("123");
        primeira.BtGravarClick();
    });
    parcelas.DBGrid1DblClick();
    parcelas.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&parcelas));
    parcelas.DBGrid1.setFocus();
    for (int i = 0; i < 2; ++i) QTest::keyClick(parcelas.focusWidget(), Qt::Key_Return);
    EXPECT_EQ(parcelas.Parcelas().first().codigoDeBarras, "123");
    QTest::keyClick(parcelas.focusWidget(), Qt::Key_Escape); // from a second one that wasn't changed
    EXPECT_TRUE(parcelas.isVisible());
}

TEST_F(ContasAPagar, InstalmentsOfAnAmountThatWasCorrectedSinceAreMadeAnew)
{
    TfrmLancamentoParcelas parcelas;
    parcelas.edtNumParcelas.setValue(2);
    parcelas.edtValor.setMoney(100);
    parcelas.edtDataInicio.setDate({2026, 6, 10});
    parcelas.btnVisualizar.click();
    parcelas.edtValor.setMoney(1000);
    disse.answer(Answer::Yes);
    parcelas.BtGravar.click();
    EXPECT_THAT(disse.last(), Contem("as parcelas são as de antes"));
    EXPECT_EQ(Total(parcelas.Parcelas()), 2000);
}

TEST_F(ContasAPagar, TheForecastOfAnInstalmentMovesWithItsDueDateUntilItIsAnother)
{
    lanca(tela, 10);
    repete();
    ASSERT_TRUE(tela.Localiza("CODIGO", 3));
    const QString previsao = "select DATA_PREVISAO from CONTAS_FINANCEIRO where CODIGO = 3";
    for (const auto &[coluna, dia, esperada] :
         {std::tuple{"DATA_VENCIMENTO", QDate(2026, 7, 20), "2026-07-20"},
          {"DATA_PREVISAO", QDate(2026, 7, 25), "2026-07-25"}, {"DATA_VENCIMENTO", QDate(2026, 8, 1), "2026-07-25"}}) {
        tela.btnEditar2Click();
        digita(tela, {{coluna, dia}});
        ASSERT_TRUE(tela.BtGravarClick());
        EXPECT_EQ(valor(previsao), esperada);
    }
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
        pagamento.edtValorTotal.setMoney(60); // a part of the debt: the rest would be gone
        pagamento.BtGravarClick();
        EXPECT_THAT(disse.last().toStdString(), testing::HasSubstr("50,00 fica como desconto"));
        EXPECT_EQ(pagamento.result(), 0);
        pagamento.edtValorTotal.setMoney(108);
        disse.answer(Answer::Yes);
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
    EXPECT_EQ(disse.last(), QString("Deseja realmente cancelar o pagamento?")) << "with its fine, all of it was paid";
    EXPECT_EQ(valor(pago), "0.00 0.00 0.00 108.00 1 aberta");
    tela.BitBtn1Click();
    EXPECT_EQ(disse.last(), QString("Esta conta não possui valor valor para emissão de recibos"));

    paga(tela, [this](TfrmPgamento &pagamento) {
        pagamento.edtFormaPgto.setValue(porCheque);
        pagamento.edtValorTotal.setMoney(120);
        disse.answer(Answer::Yes);
    });
    EXPECT_EQ(valor(pago), "0.00 -20.00 120.00 108.00 1 2026-05-10");
}

TEST_F(ContasAPagar, WhoTakesBackAPartPaymentReadsWhatElseIsOwedAgain)
{
    lanca(tela, 100);
    disse.answer(Answer::Yes);
    paga(tela, [](TfrmPgamento &pagamento) { pagamento.edtValorTotal.setMoney(60); });
    tela.btnReabrirClick();
    EXPECT_THAT(disse.last(), Contem("volta a cobrar tudo, também os 40,00 que não foram pagos"));
}

TEST_F(ContasAPagar, ACustomersChequeThatIsKnownAlreadySaysWhatItHasPaid)
{
    banco.execute("insert into CADASTRO_CHEQUE (COD_CHEQUE, NUMERO, AGENCIA, CONTA, VALOR, OBS) "
                  "values (7, '123', '1', '2', 100, 'DA ANA')");
    lanca(tela, 100);
    paga(tela, [this](TfrmPgamento &pagamento) {
        ModalScript modal;
        modal.then<TFrModeloCadastro>([this](TFrModeloCadastro &cheque) {
            digita(cheque, {{"NUMERO", "123"}, {"VALOR", 100}, {"AGENCIA", "1"}, {"CONTA", "2"}});
            disse.answer(Answer::Yes);
            EXPECT_FALSE(cheque.BtGravarClick());
            EXPECT_THAT(disse.last(), Contem("Para pagar com ele, responda Sim"));
            EXPECT_TRUE(cheque.BtGravarClick());
        });
        pagamento.cxButton1.click();
        EXPECT_THAT(pagamento.lblCheques.text(), Contem("Gravado: cheque nº 123"));
    });
    EXPECT_THAT(valor("select COD_CHEQUE || TABELA_RELACIONADA || COD_TABELA_RELACIONADA || OBS from CADASTRO_CHEQUE"),
                testing::AllOf(Contem("7CONTAS_FINANCEIRO1DA ANA"), Contem("PGTO DA CONTA COD: 1")));
}

TEST_F(ContasAPagar, OneWhosePaymentIsReversedIsInTheForecastOfItsDueDateAgain)
{
    lanca(tela, 100, hoje.addDays(10));
    paga(tela);
    disse.answer(Answer::Yes);
    tela.btnReabrirClick();
    const auto relatorio = dialogo("TfrmRelatContas_Pagar_Receber");
    parte<DateEdit>(*relatorio, "edtPrevisaoInicio").setDate(hoje.addDays(1));
    parte<DateEdit>(*relatorio, "edtPrevisaoFim").setDate(hoje.addDays(20));
    relatorio->BtGravarClick();
    EXPECT_THAT(QString::fromStdString(impresso()), Contem("Quantidade 1 100,00"));
}

TEST_F(ContasAPagar, NeitherPaysNorReversesWhatAColleagueHasMadeOfItMeanwhile)
{
    lanca(tela, 100);
    banco.execute("update CONTAS_FINANCEIRO set VALOR_A_PAGAR = 900"); // another one, with the number of a deleted one
    tela.btnPagarClick();
    EXPECT_THAT(disse.last(), Contem("Esta conta mudou desde que foi aberta."));
    EXPECT_FALSE(tela.Editando());
    EXPECT_EQ(tela.edtValor.money(), 900);
    paga(tela);

    banco.execute("update CONTAS_FINANCEIRO set VALOR_PAGAMENTO = 950"); // reversed, and paid with interest
    disse.answer(Answer::Yes);
    tela.btnReabrirClick();
    EXPECT_THAT(disse.last(), Contem("Esta conta mudou desde que foi aberta."));
    EXPECT_EQ(valor("select VALOR_PAGAMENTO from CONTAS_FINANCEIRO"), "950");
}

TEST_F(ContasAPagar, WhatLeftTheAccountStaysWhenItsFineAndInterestAreTypedAfterIt)
{
    TfrmPgamento pagamento(100);
    const auto total = [&] {
        return (pagamento.edtValorTotal.text() + ' ' + pagamento.edtDesconto.text()).toStdString();
    };
    for (const int pago : {90, 100}) pagamento.edtValorTotal.setMoney(pago); // corrected: nothing was typed
    pagamento.edtMulta.setMoney(2);
    EXPECT_EQ(total(), "102,00 0,00");
    pagamento.edtValorTotal.setMoney(105);
    pagamento.edtJuros.selectAll();
    QTest::keyClicks(&pagamento.edtJuros, "3,50"); // "3" alone explains it
    EXPECT_EQ(total(), "105,00 0,50");
    pagamento.edtDesconto.setMoney(5);
    pagamento.edtJuros.setMoney(0);
    EXPECT_EQ(total(), "97,00 5,00");
}

TEST_F(ContasAPagar, ADiscountThatIsTypedWithItsMinusDoesNotRaiseThePayment)
{
    TfrmPgamento pagamento(100);
    pagamento.edtFormaPgto.setValue(porCheque);
    for (MoneyEdit *parte : {&pagamento.edtDesconto, &pagamento.edtMulta}) {
        parte->setMoney(-5);
        pagamento.BtGravarClick();
        EXPECT_EQ(disse.last(), QString("O valor não pode ser negativo."));
        EXPECT_EQ(pagamento.result(), 0);
        parte->setMoney(0);
    }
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

TEST_F(ContasAPagar, WhatAColleagueHasPaidMeanwhileIsSeenBeforeItIsDeleted)
{
    lanca(tela, 100);
    banco.execute("update CONTAS_FINANCEIRO set DATA_REALIZADO = '2026-05-09', VALOR_PAGAMENTO = 99");
    EXPECT_FALSE(tela.BtExcluirClick());
    EXPECT_THAT(disse.last(), Contem("mudou desde que foi aberto"));
    EXPECT_FALSE(tela.pnlPagamento.isHidden());
    disse.answer(Answer::Yes);
    EXPECT_TRUE(tela.BtExcluirClick());

    lanca(tela, 50);
    const Message::Shower antes = Message::setShower([this](const Message::Box &caixa) { // he pays while it is asked
        if (caixa.buttons.contains(Answer::Yes))
            banco.execute("update CONTAS_FINANCEIRO set DATA_REALIZADO = '2026-05-09', VALOR_PAGAMENTO = 50");
        return Answer::Yes;
    });
    EXPECT_FALSE(tela.BtExcluirClick());
    Message::setShower(antes);
    EXPECT_EQ(valor("select VALOR_PAGAMENTO from CONTAS_FINANCEIRO"), "50");
    EXPECT_FALSE(tela.pnlPagamento.isHidden());
}

TEST_F(ContasAPagar, OnceOneIsPaidItsAmountStaysUntilThePaymentIsReversed)
{
    lanca(tela, 1200);
    paga(tela);
    tela.btnEditar2Click();
    digita(tela, {{"VALOR_A_PAGAR", 2000}});
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_THAT(disse.last(), Contem("Estorne o pagamento para mudar o valor"));
    digita(tela, {{"VALOR_A_PAGAR", 1200}, {"OBS_OUTRAS", "VISTO"}});
    EXPECT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
    EXPECT_FALSE(tela.BtExcluirClick());
    EXPECT_THAT(disse.last(), Contem("Excluída, o saldo de MOVIMENTO volta a ter estes 1.200,00."));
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
            pagamento.BtCancelarClick(); // by an Esc too many
            EXPECT_THAT(disse.last(), Contem("Deseja sair sem gravar o pagamento?"));
            disse.answer(Answer::Yes);
            pagamento.BtCancelarClick();
        });
        modal.then<TFrModeloCadastro>([&](auto &cheque) {
            digita(cheque, {{"NUMERO", numero}, {"VALOR", 100}, {"AGENCIA", "1"}, {"CONTA", "2"}});
            EXPECT_TRUE(cheque.BtGravarClick());
        });
        tela.btnPagarClick();
        EXPECT_FALSE(tela.Editando());
        EXPECT_EQ(valor("select TABELA_RELACIONADA || ' ' || COD_TABELA_RELACIONADA from CADASTRO_CHEQUE "
                        "where NUMERO = " + numero), "CONTAS_FINANCEIRO 1");
        EXPECT_EQ(valor("select count(DATA_REALIZADO) from CONTAS_FINANCEIRO"), confirma ? "1" : "0");
    }

    dialogo("TfrmRelatCheque")->BtGravarClick();
    EXPECT_THAT(QString::fromStdString(impresso()), Contem("(para a conta 1, DIESEL)")) << "it isn't in the drawer";
    const auto naoCompensados = dialogo("TfrmRelatCheque");
    parte<RadioButton>(*naoCompensados, "rdbNaoCompensado").setChecked(true);
    naoCompensados->BtGravarClick();
    EXPECT_THAT(disse.last(), Contem("78 (para a conta 1, DIESEL)"));
    const auto cheque = FormRegistry::create<TFrModeloCadastro>("TfrmCadCheque");
    ASSERT_TRUE(cheque->Localiza("NUMERO", "78"));
    cheque->btnEditar2Click();
    digita(*cheque, {{"NAO_COMPESADO", "T"}}); // it came back
    EXPECT_TRUE(cheque->BtGravarClick());
    EXPECT_THAT(disse.last(), Contem("pagou a conta 1, DIESEL, que continua como paga"));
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
    const std::pair<int, const char *> esperados[] = {{3, "70,00"}, {1, "10,00"}, {1, "20,00"}, {1, "40,00"},
                                                      {2, "30,00"}};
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
    EXPECT_THAT(QString::fromStdString(impresso()), Contem("1 conta(s) sem fornecedor, centro de custo, plano de "
                                                           "contas ou grupo, no valor de 500,00"));

    FileDialog::Script escolhe;
    escolhe.answer(banco.folder() + "contas.txt");
    parte<RadioGroup>(*relatorio, "rdgRelatorio").setIndex(2);
    relatorio->BtGravarClick();
    EXPECT_TRUE(QFile::exists(banco.folder() + "contas.xlsx"));
    EXPECT_THAT(disse.last(), Contem("1 conta(s) sem fornecedor")) << "the workbook has only rows";
}

TEST_F(ContasAPagar, WhoHasChosenTheUnpaidOnesAndTypesSearchesAmongThem)
{
    lanca(tela, 10);
    lanca(tela, 20);
    tela.btnVoltarClick();
    tela.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&tela));
    tela.rdgSituacao.setIndex(4); // as a click does
    tela.rdgSituacao.setFocus();
    for (const Qt::Key tecla : {Qt::Key_1, Qt::Key_Return}) QTest::keyClick(tela.focusWidget(), tecla);
    EXPECT_TRUE(tela.Paginas.isActive(tela.Manutencao));
    EXPECT_EQ(tela.edtCodigo.number(), 1);
}

} // namespace
