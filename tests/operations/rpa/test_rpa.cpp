// The receipts of self-employed drivers.
#include "../../app/programa.h"

#include "app/forms/ModeloRelatorio.h"
#include "base/clock.h"
#include "operations/rpa/CadRPA.h"
#include "operations/rpa/Retencao.h"

#include <QTest>

namespace {

using testing::AllOf;
using testing::HasSubstr;

Money amount(const char *text) { return *Money::fromPlain(text); }

TEST(Retencao, FollowsTheBracketsTheCeilingAndTheSmallestTax)
{
    const ValoresImposto values{20, amount("2.5"), 11, 500, 10, 150,
                                {{{0, 2000, 0, 0},
                                  {2000, 3000, 10, 200},
                                  {amount("3000.01"), 4000, 20, 500},
                                  {0, 0, 25, 700}}}};
    using enum IrpfPequeno;
    const struct { const char *services; int dependants; IrpfPequeno small; const char *inss, *base, *tax; } cases[] = {
        {"1000", 0, Dispensado, "22", "78", "0"},
        {"1000", 2, Dispensado, "22", "-222", "0"},
        {"26000", 0, Dispensado, "500", "2100", "0"}, // 10,00 exactly
        {"26000", 0, Retido, "500", "2100", "10"},
        {"26001", 0, Dispensado, "500", "2100.1", "10.01"},
        {"35000.03", 0, Dispensado, "500", "3000.003", "100.0003"}, // between two brackets
        {"55000", 0, Dispensado, "500", "5000", "550"}};
    for (const auto &c : cases) {
        const Retencao got = CalculaRetencao(values, amount(c.services), c.dependants, c.small);
        EXPECT_EQ(got.inss.toShortest() + u' ' + got.baseIrpf.toShortest() + u' ' + got.irpf.toShortest(),
                  QStringLiteral("%1 %2 %3").arg(c.inss, c.base, c.tax));
    }
}

struct Rpa : Programa
{
    ModalScript modal;
    Clock::Fixed april{QDate(2026, 4, 2)};

    Rpa()
    {
        banco.execute("insert into FILIAL (COD_FILIAL, CNPJ, APELIDO, RAZAO_SOCIAL, STATUS) "
                      "values (2, '90770007000266', 'SUL', 'FILIAL SUL LTDA', 'T')");
        banco.execute("insert into MOTORISTA (CPF, NOME, INSS) values ('52998224725', 'JOAO', '12345678900')");
        banco.execute("insert into PROPRIETARIO_VEICULO (CPF, NOME, NUM_DEPENDETES) "
                      "values ('11144477735', 'PEDRO', 1)");
        banco.execute("insert into VEICULO (PLACA, CPF_PROPRIETARIO) values ('ABC1D23', '11144477735')");
    }
    static void begin(TfrmCadRPA &form, Money services)
    {
        form.BtInserir.click();
        form.edtDescricao.setText("FRETES");
        form.edtReferenciaInicio.setDate({2026, 3, 1});
        form.edtReferenciaFim.setDate({2026, 3, 15});
        form.edtMotorista.setValue("52998224725");
        form.edtValor.setMoney(services);
    }
    // Who drives his own lorry is registered as a driver, too, and there without dependants.
    void saveOwners(TfrmCadRPA &form)
    {
        banco.execute("insert into MOTORISTA (CPF, NOME) values ('11144477735', 'PEDRO')");
        begin(form, 60000);
        form.edtMotorista.setValue("11144477735");
        form.edtPlaca1.setValue("ABC1D23");
        form.btnCalcular.click();
        EXPECT_TRUE(form.BtGravarClick());
    }
    static void during(TfrmModeloRelatorio &report, QDate from, QDate to)
    {
        parte<DateEdit>(report, "edtReferenciaInicio").setDate(from);
        parte<DateEdit>(report, "edtReferenciaFim").setDate(to);
    }
    void addDiscount(TfrmCadRPA &form, Money value)
    {
        modal.then<TfrmItemRPA>([=](TfrmItemRPA &item) {
            item.edtDescricao.setText("vale");
            item.edtValor.setMoney(value);
            item.BtGravar.click();
        });
        form.btnInsereItemRpa.click();
    }
};

// Its window stays open all day.
TEST_F(Rpa, KnowsOwnersAndDriversAsTheyStandWhenItBegins)
{
    TfrmCadRPA form;
    begin(form, 1000);
    form.edtPlaca1.setValue("ABC1D23");
    form.btnCalcular.click();
    ASSERT_TRUE(form.BtGravarClick());

    banco.execute("insert into PROPRIETARIO_VEICULO (CPF, NOME) values ('39053344705', 'ZULMIRA')");
    banco.execute("insert into MOTORISTA (CPF, NOME) values ('39053344705', 'ZULMIRA')");
    banco.execute("update VEICULO set CPF_PROPRIETARIO = '39053344705'");
    banco.execute("update RPA set CPF_MOTORISTA = '39053344705'");
    form.BtEditar.click();
    EXPECT_EQ(form.edtMotorista.text(), "ZULMIRA");
    form.btnVoltar.click();
    begin(form, 1000);
    form.edtPlaca1.setValue("ABC1D23"); // the same vehicle once more
    EXPECT_EQ(form.edtProprietario.text(), "ZULMIRA");

    banco.execute("insert into MOTORISTA (CPF, NOME) values ('11144477735', 'PEDRO')"); // while it is being typed
    form.edtMotorista.setText("PEDRO");
    emit form.edtMotorista.textEdited("PEDRO");
    form.edtMotorista.finish();
    EXPECT_EQ(form.TbPrincipal.string("CPF_MOTORISTA"), "11144477735");
}

TEST_F(Rpa, OneThatAColleagueHasWrittenIsAskedAbout)
{
    banco.execute("insert into USUARIO (COD_USUARIO, NOME, LOGIN) values (202, 'JOANA', 'JOANA')");
    TfrmCadRPA form;
    const auto save = [&] {
        begin(form, 1000);
        form.edtPlaca1.setValue("ABC1D23");
        form.btnCalcular.click();
        return form.BtGravarClick();
    };
    EXPECT_TRUE(save());
    EXPECT_TRUE(save()) << "one's own second one is meant";
    banco.execute("update RPA set COD_USUARIO = 202");
    EXPECT_FALSE(save());
    EXPECT_THAT(disse.last(), Contem("JOANA já fez o recibo 1 deste motorista"));
}

TEST_F(Rpa, AnotherDriverIsNotPaidForTheVehicleOfTheOneBefore)
{
    banco.execute("insert into MOTORISTA (CPF, NOME) values ('39053344705', 'ZULMIRA')");
    TfrmCadRPA form;
    begin(form, 1000);
    form.edtPlaca1.setValue("ABC1D23");
    form.btnCalcular.click();
    ASSERT_TRUE(form.BtGravarClick());
    begin(form, 1000);
    EXPECT_EQ(form.edtProprietario.text(), "PEDRO") << "as on his latest receipt";
    form.edtMotorista.setValue("39053344705");
    EXPECT_EQ(form.edtPlaca1.text() + form.edtProprietario.text(), "") << "she has had none yet";

    form.edtMotorista.setValue("52998224725");
    form.BtCancelar.click();
    form.BtInserir.click();
    form.edtPlaca1.setValue("ABC1D23");
    form.edtMotorista.setValue("39053344705");
    EXPECT_EQ(form.edtProprietario.text(), "PEDRO") << "nobody has proposed it for this receipt";
    banco.execute("insert into VEICULO (PLACA) values ('XYZ9A87')");
    form.BtCancelar.click();
    form.BtInserir.click();
    form.edtPlaca1.setValue("XYZ9A87");
    form.edtMotorista.setValue("52998224725"); // who had another one on his latest receipt
    EXPECT_EQ(form.edtPlaca1.text(), "XYZ9A87");
}

TEST_F(Rpa, IsStoredWithItsItemsAndANetAmountThatFitsThem)
{
    TfrmCadRPA form;
    begin(form, 1000);
    form.edtPlaca1.setValue("ABC1D23");
    form.btnCalcular.click();
    EXPECT_EQ(form.edtLiquido.text(), "973,00");
    EXPECT_EQ(form.edtBaseIrpf.text(), "-111,59"); // less the owner's dependant
    addDiscount(form, 100);
    form.edtInss.setMoney(30); // typed over after the calculation
    ASSERT_TRUE(form.BtGravarClick());
    EXPECT_EQ(valor("select VALOR_RECEBER from RPA"), "865");

    form.btnEditar2.click();
    addDiscount(form, 50);
    form.BtCancelar.click();
    EXPECT_EQ(valor("select list(DESCRICAO) from RPA_ITENS"), "VALE");
    EXPECT_EQ(form.cdsItens.fetchedRows(), 1);

    banco.execute("update RPA set COD_FILIAL = 2"); // another branch has paid
    form.TbPrincipal.reopen();
    form.btnImprimir.click();
    EXPECT_THAT(recolheImpressos(),
                AllOf(HasSubstr("PEDRO"), HasSubstr("VALE"), HasSubstr("865,00 ("), HasSubstr("FILIAL SUL LTDA"),
                      HasSubstr("12345678900"), HasSubstr("90.770.007/0002-66")));

    begin(form, 10);
    EXPECT_EQ(form.edtPlaca1.text(), "ABC1D23"); // as on his last receipt
    EXPECT_TRUE(form.cdsItens.isEmpty());
}

TEST_F(Rpa, NamesTheVehiclesOwnerAndTheBranchAsTheyWereThen)
{
    TfrmCadRPA form;
    begin(form, 1000);
    form.edtPlaca1.setValue("ABC1D23");
    ASSERT_TRUE(form.BtGravarClick());
    banco.execute("insert into PROPRIETARIO_VEICULO (CPF, NOME) values ('52998224725', 'JOAO')");
    banco.execute("update VEICULO set CPF_PROPRIETARIO = '52998224725'");

    TfrmCadRPA later;
    begin(later, 2000);
    later.edtPlaca1.setValue("ABC1D23");
    ASSERT_TRUE(later.BtGravarClick());
    EXPECT_EQ(later.edtProprietario.text(), "JOAO");
    later.BtAnterior.click();
    EXPECT_EQ(later.edtProprietario.text(), "PEDRO");
    later.btnEditar2.click();
    later.edtDescricao.setText("FRETES DE MARÇO");
    ASSERT_TRUE(later.BtGravarClick());
    banco.execute("update FILIAL set RAZAO_SOCIAL = 'SERRA LTDA'");
    banco.execute("update FILIAL set RAZAO_SOCIAL = 'VALE S/A', VALE_DESDE = dateadd(1 day to current_date)");
    later.btnImprimir.click();
    EXPECT_THAT(impresso(), AllOf(HasSubstr("PEDRO"), HasSubstr("SERRA LTDA")));
    EXPECT_EQ(valor("select list(CPF_PROPRIETARIO) from RPA"), "11144477735,52998224725");

    disse.answer(Message::Answer::Yes); // he hadn't bought it: the register was wrong
    later.btnEditar2.click();
    EXPECT_EQ(later.edtProprietario.text(), "JOAO");
    ASSERT_TRUE(later.BtGravarClick());
    banco.execute("update RPA set CPF_PROPRIETARIO = null"); // a vehicle without owner, who was entered since
    later.btnEditar2.click();
    ASSERT_TRUE(later.BtGravarClick());
    EXPECT_EQ(valor("select count(*) from RPA where CPF_PROPRIETARIO = '52998224725'"), "1");
}

TEST_F(Rpa, TripsOfBeforeAVehicleWasSoldArePaidInItsFormerOwnersName)
{
    TfrmCadRPA form;
    const auto calculate = [&form] {
        begin(form, 40000);
        form.edtPlaca1.setValue("ABC1D23");
        form.btnCalcular.click();
        return form.edtProprietario.text() + u' ' + form.edtIrpf.text();
    };
    const QString pedros = calculate();
    ASSERT_TRUE(form.BtGravarClick());
    banco.execute("insert into PROPRIETARIO_VEICULO (CPF, NOME) values ('39053344705', 'ZULMIRA')");
    banco.execute("update VEICULO set CPF_PROPRIETARIO = '39053344705'");
    disse.answer(Message::Answer::Yes);
    EXPECT_EQ(calculate(), pedros);
    ASSERT_TRUE(form.BtGravarClick());
    EXPECT_EQ(disse.texts().size(), 1);
    EXPECT_EQ(valor("select list(CPF_PROPRIETARIO) from RPA"), "11144477735,11144477735");

    begin(form, 40000);
    form.edtPlaca1.setValue("ABC1D23");
    disse.answer(Message::Answer::Cancel);
    EXPECT_FALSE(form.BtGravarClick()) << "who escapes from the question hasn't said whose it was";
    form.BtCancelar.click();

    // The buyer's first receipt may come before the seller's last one.
    banco.execute("update RPA set CPF_PROPRIETARIO = '39053344705', REFERENCIA_FIM = '31.03.2026' where COD_RPA = 2");
    disse.answer(Message::Answer::Yes);
    EXPECT_EQ(calculate(), pedros);
}

TEST_F(Rpa, WithholdsOfACorrectedAmountWhatIsDueAndAsksWhereSomethingElseWasTyped)
{
    TfrmCadRPA form;
    begin(form, amount("1000"));
    form.btnCalcular.click();
    digita(form, {{"TOTAL_FRETE", 2000}});
    ASSERT_TRUE(form.BtGravarClick());
    EXPECT_THAT(disse.texts(), testing::IsEmpty());
    EXPECT_EQ(valor("select INSS from RPA"), "44");

    form.btnEditar2.click();
    form.edtInss.setMoney(0); // the ceiling was reached elsewhere
    form.edtValor.setMoney(20000);
    disse.answer(Message::Answer::Yes);
    EXPECT_FALSE(form.BtGravarClick()) << "he has to see that it is calculated, too";
    EXPECT_TRUE(disse.last().contains("Antes nem todos eram os calculados"));
    form.edtInss.setMoney(0);
    ASSERT_TRUE(form.BtGravarClick());
    EXPECT_EQ(valor("select SES_SENAT || ' ' || INSS from RPA"), "100.0000 0.0000");

    form.btnEditar2.click();
    form.show();
    const auto enterLeadsTo = [&] {
        form.edtValor.focus();
        QTest::keyClick(form.focusWidget(), Qt::Key_Return);
        return form.focusWidget()->objectName();
    };
    EXPECT_EQ(enterLeadsTo(), "BtGravar") << "and not over \"Calcular\"";
    form.edtValor.setMoney(21000);
    EXPECT_EQ(enterLeadsTo(), "btnCalcular");

    form.BtCancelar.click();
    begin(form, 20000);
    form.edtInss.setMoney(0);
    disse.answer(Message::Answer::Yes);
    EXPECT_FALSE(form.BtGravarClick()) << "a 0 is typed, too";
}

TEST_F(Rpa, AnotherOwnersDependantsChangeTheTax)
{
    TfrmCadRPA form;
    begin(form, 40000);
    form.btnCalcular.click();
    const Money without = form.edtIrpf.money();
    form.edtPlaca1.setValue("ABC1D23");
    ASSERT_TRUE(form.BtGravarClick());
    EXPECT_LT(form.edtIrpf.money(), without);

    begin(form, 1000); // too little for a tax of its own, but not for the month's
    form.edtPlaca1.setValue({});
    form.btnCalcular.click();
    const Money base = form.edtBaseIrpf.money();
    form.edtPlaca1.setValue("ABC1D23");
    ASSERT_TRUE(form.BtGravarClick());
    EXPECT_LT(form.edtBaseIrpf.money(), base);
    EXPECT_EQ(valor("select list(DEPENDENTES) from RPA"), "1,1");
}

TEST_F(Rpa, NobodySignsForLessThanNothingOrForAPeriodThatEndsBeforeItBegins)
{
    TfrmCadRPA form;
    begin(form, 1000);
    form.btnCalcular.click();
    addDiscount(form, 1500);
    EXPECT_FALSE(form.BtGravarClick());
    EXPECT_TRUE(disse.last().startsWith("Os descontos passam do valor dos serviços em 527,00."));
    form.edtReferenciaFim.setDate(form.edtReferenciaInicio.date().addDays(-1));
    EXPECT_FALSE(form.BtGravarClick());
    EXPECT_EQ(disse.last(), "A data final não pode ser menor que a data inicial");
}

TEST_F(Rpa, KeepsFourPlacesAndPaysWhatIsPrinted)
{
    TfrmCadRPA form;
    begin(form, amount("1234.56"));
    form.btnCalcular.click();
    EXPECT_EQ(form.edtSesSenat.text() + u' ' + form.edtLiquido.text(), "6,17 1.201,23");
    ASSERT_TRUE(form.BtGravarClick());
    EXPECT_EQ(valor("select SES_SENAT || ' ' || INSS || ' ' || VALOR_RECEBER from RPA"), "6.1728 27.1603 1201.2300");
}

TEST_F(Rpa, DecemberKeepsItsTaxTableWhenJanuaryHasAnother)
{
    using enum Message::Answer;
    const auto muda = [this](QDate hoje, const QString &coluna, const QVariant &valor) {
        april.moveTo({hoje, QTime(12, 0)});
        const auto tabela = abre("TfrmTabelaImposto");
        tabela->BtEditar.click();
        tabela->btnEditar2.click();
        digita(*tabela, {{coluna, valor}});
        EXPECT_TRUE(tabela->BtGravarClick());
    };
    const auto tetos = [] { // of the last days of November to February
        QStringList lista;
        for (const QDate dia : {QDate(2026, 11, 30), QDate(2026, 12, 31), QDate(2027, 1, 31), QDate(2027, 2, 28)})
            lista << ValoresImposto::Le(dia).tetoInss.toShortest();
        return lista.join(u' ');
    };
    disse.answer(No);
    muda({2026, 12, 5}, "TETO_INSS", 900);
    EXPECT_EQ(tetos(), "900 900 900 900");
    disse.answer(Yes);
    muda({2026, 12, 20}, "TETO_INSS", 950);
    EXPECT_TRUE(disse.last().startsWith("Os novos valores começam em 01/12/2026?"));
    EXPECT_EQ(tetos(), "900 950 950 950");
    muda({2026, 12, 20}, "VALE_DESDE", QDate(2027, 1, 1)); // typed before its time
    EXPECT_EQ(tetos(), "900 900 950 950");
    muda({2027, 1, 5}, "TETO_INSS", 951); // a mistake, told by the same month
    EXPECT_EQ(tetos(), "900 900 951 951");
    disse.answer(Yes);
    muda({2027, 2, 5}, "TETO_INSS", 960);
    EXPECT_EQ(tetos(), "900 900 951 960");

    TfrmCadRPA form;
    begin(form, 90000);
    form.edtReferenciaFim.setDate({2027, 1, 31});
    form.btnCalcular.click();
    EXPECT_EQ(form.edtInss.text(), "951,00");
    form.edtReferenciaFim.setDate({2026, 12, 31});
    ASSERT_TRUE(form.BtGravarClick());
    EXPECT_EQ(form.edtInss.text(), "900,00");

    begin(form, 90000); // paid before the news came
    form.edtReferenciaFim.setDate({2027, 2, 3});
    form.btnCalcular.click();
    ASSERT_TRUE(form.BtGravarClick());
    muda({2027, 2, 10}, "TETO_INSS", 970);
    EXPECT_THAT(disse.last(), Contem("seriam outros: RPA 2\r\n"));
}

TEST_F(Rpa, NewTaxValuesThatWouldReplaceAllOfLastYearsAreAskedAbout)
{
    april.moveTo({QDate(2027, 1, 5), QTime(12, 0)});
    const QString antes = ValoresImposto::Le({2026, 12, 31}).tetoInss.toShortest();
    const auto tabela = abre("TfrmTabelaImposto");
    tabela->BtEditar.click();
    tabela->btnEditar2.click();
    digita(*tabela, {{"TETO_INSS", 960}, {"VALE_DESDE", QDate(2026, 1, 1)}});
    disse.answer(Message::Answer::No);
    EXPECT_FALSE(tabela->BtGravarClick());
    digita(*tabela, {{"VALE_DESDE", QDate(2027, 1, 1)}});
    disse.clear();
    EXPECT_TRUE(tabela->BtGravarClick());
    EXPECT_THAT(disse.texts(), testing::IsEmpty());
    EXPECT_EQ(ValoresImposto::Le({2026, 12, 31}).tetoInss.toShortest(), antes);
}

TEST_F(Rpa, TheHighestSalaryIsNotTakenForTheHighestWithholding)
{
    const auto tabela = abre("TfrmTabelaImposto");
    tabela->BtEditar.click();
    tabela->btnEditar2.click();
    digita(*tabela, {{"TETO_INSS", "8475,55"}});
    disse.answer(Message::Answer::No);
    EXPECT_FALSE(tabela->BtGravarClick());
    EXPECT_THAT(disse.last(), Contem("é 11 % dele: 932,31"));
}

TEST_F(Rpa, AWrongDigitInTheIncomeTaxBracketsIsAskedAbout)
{
    const auto tabela = abre("TfrmTabelaImposto");
    const auto diz = [&](const QList<std::pair<QString, QVariant>> &valores) {
        tabela->BtEditar.click();
        tabela->btnEditar2.click();
        digita(*tabela, valores);
        disse.clear();
        disse.answer(Message::Answer::No);
        if (!tabela->BtGravarClick()) tabela->BtCancelar.click();
        return disse.texts().filter("Confira as faixas").join("").section(" em ", 1).section(".\r\n", 0, 0);
    };
    EXPECT_EQ(diz({{"VALOR_IRPF_INICIO_2", "2862,66"}}), "2.862,66 ele passaria de 29,84 para 35,24");
    EXPECT_EQ(diz({{"PARCELA_DEDUZIR_IRPF_4", "980,73"}}), "4.664,68 ele passaria de 374,06 para 302,06");
    EXPECT_EQ(diz({{"ALIQUOTA_IRPF_1", 75}}), "2.428,81 ele passaria de 0,00 para 1.639,45");
    EXPECT_EQ(diz({{"VALOR_IRPF_INICIO_1", "2259,21"}, {"PARCELA_DEDUZIR_IRPF_1", "169,44"},
                   {"PARCELA_DEDUZIR_IRPF_2", "381,44"}, {"PARCELA_DEDUZIR_IRPF_3", "662,77"},
                   {"PARCELA_DEDUZIR_IRPF_4", "896"}}),
              "") << "the table of 2024";
}

TEST_F(Rpa, TheReportAppliesTheCeilingToADriversTotal)
{
    banco.execute("update VALORES_IMPOSTO set TETO_INSS = 100");
    TfrmCadRPA form;
    for (const int discount : {7, 30}) {
        begin(form, 3000);
        form.btnCalcular.click();
        addDiscount(form, discount);
        ASSERT_TRUE(form.BtGravarClick());
    }
    EXPECT_EQ(valor("select sum(INSS) from RPA"), "132");

    auto report = FormRegistry::create<TfrmModeloRelatorio>("TfrmRelatRpa");
    during(*report, {2026, 3, 1}, {2026, 3, 14});
    report->BtGravar.click();
    EXPECT_EQ(disse.last(), "Nenhum resultado atendeu a consulta\r\n"
                            "Só em parte neste período, e fora dos totais: RPA 1, 2");
    parte<LookupBox>(*report, "edtFilialTrabalho").setValue(1);
    parte<DateEdit>(*report, "edtReferenciaFim").setDate({2026, 3, 31});
    for (const auto &[filial, diz] : {std::pair("null", "\r\nDe motoristas sem filial de trabalho no cadastro, e fora "
                                                        "deste relatório: RPA 1, 2"), {"2", ""}}) {
        banco.execute(QString("update MOTORISTA set COD_FILIAL_TRABALHO = ") + filial);
        report->BtGravar.click();
        EXPECT_EQ(disse.last(), QString("Nenhum resultado atendeu a consulta") + diz);
    }
    parte<LookupBox>(*report, "edtFilialTrabalho").clear();
    parte<CheckBox>(*report, "cbxSepararPorPag").setChecked(true);
    parte<MoneyEdit>(*report, "edtValorInicio").setMoney(1); // what is withheld of some receipts isn't the month's
    parte<MoneyEdit>(*report, "edtValorFim").setMoney(9999);
    banco.execute("update VALORES_IMPOSTO set TETO_INSS = 50, VALE_DESDE = '2026-04-01'"); // printed later
    for (const char *company : {"11222333000181", "90770007000266"}) // the second one is a branch of ours
        banco.execute("insert into PROPRIETARIO_VEICULO (CPF) values (:cnpj)", {{"cnpj", company}});
    banco.execute("update RPA set CPF_PROPRIETARIO = decode(COD_RPA, 1, '90770007000266', '11222333000181')");
    report->BtGravar.click();
    EXPECT_THAT(recolheImpressos(),
                testing::ContainsRegex("Valor do Frete: 1,00 até 9.999,00 - No veículo de uma empresa .*: RPA 2 .*"
                                       "30,00 +100,00 +500,00 +0,00 +6.000,00 +37,00 +5.801,00 +O l.*seria 5.833,00"));
}

TEST_F(Rpa, AnOwnersDependantsCountInTheReportAsOnHisReceipt)
{
    TfrmCadRPA form;
    saveOwners(form);
    auto report = FormRegistry::create<TfrmModeloRelatorio>("TfrmRelatRpa");
    during(*report, {2026, 3, 1}, {2026, 3, 31});
    report->BtGravar.click();
    EXPECT_THAT(impresso(), HasSubstr(form.edtBaseIrpf.text().toStdString() + ' ' + form.edtIrpf.text().toStdString()));
}

TEST_F(Rpa, APeriodOfAnotherYearIsAskedAbout)
{
    for (const auto &[ano, pergunta] : {std::pair(2025, "terminou em 15/03/2025, há mais de seis meses"),
                                        {2027, "A data informada é 15/03/2027"}}) {
        TfrmCadRPA form;
        begin(form, 3000);
        form.btnCalcular.click();
        form.edtReferenciaInicio.setDate({ano, 3, 1});
        form.edtReferenciaFim.setDate({ano, 3, 15});
        disse.answer(Message::Answer::No);
        EXPECT_FALSE(form.BtGravarClick());
        EXPECT_THAT(disse.last().toStdString(), HasSubstr(pergunta));
    }
}

TEST_F(Rpa, AReceiptThatItsMonthsReportMayLackIsNamedByTheNextMonth)
{
    TfrmCadRPA form;
    for (const QDate typed : {QDate(2026, 4, 5), QDate(2026, 4, 6), QDate(2026, 4, 21)}) {
        april.moveTo({typed, QTime(12, 0)});
        begin(form, 3000);
        form.btnCalcular.click();
        ASSERT_TRUE(form.BtGravarClick());
    }
    auto report = FormRegistry::create<TfrmModeloRelatorio>("TfrmRelatRpa");
    during(*report, {2026, 4, 1}, {2026, 4, 30});
    report->BtGravar.click();
    EXPECT_TRUE(disse.last().endsWith("RPA lançados em 21/04/2026: 3; 06/04/2026: 2")) << disse.last().toStdString();

    const QString aviso = "Se a contabilidade já tem os recibos de 03/2026, avise-a.";
    for (const auto &[hoje, avisa] : {std::pair{QDate(2026, 4, 5), false}, {QDate(2026, 4, 6), true}}) {
        april.moveTo({hoje, QTime(12, 0)});
        ASSERT_TRUE(form.Localiza("COD_RPA", 1));
        form.BtEditar.click();
        form.btnEditar2.click();
        form.edtValor.setMoney(500 * hoje.day());
        disse.clear();
        ASSERT_TRUE(form.BtGravarClick());
        EXPECT_EQ(disse.last(), avisa ? "Este recibo mudou. " + aviso : QString());
        disse.answer(Message::Answer::No);
        form.BtExcluirClick();
        EXPECT_EQ(disse.last().startsWith(aviso), avisa);
    }
}

// He has his first child in April, and the accountant wants March.
TEST_F(Rpa, AMonthKeepsTheDependantsThatItsReceiptsCounted)
{
    banco.execute("update PROPRIETARIO_VEICULO set NUM_DEPENDETES = null");
    TfrmCadRPA form;
    saveOwners(form);
    const auto papers = [&] {
        auto report = FormRegistry::create<TfrmModeloRelatorio>("TfrmRelatRpa");
        during(*report, {2026, 3, 1}, {2026, 3, 31});
        report->BtGravar.click();
        form.btnImprimir.click();
        return recolheImpressos();
    };
    const std::string before = papers();
    EXPECT_THAT(before, HasSubstr("5.067,69 484,88 60.000,00")) << "base and tax, as withheld";
    banco.execute("update PROPRIETARIO_VEICULO set NUM_DEPENDETES = 2");
    EXPECT_EQ(papers(), before);
    banco.execute("update MOTORISTA set NUM_DEPENDETES = 1 where NOME = 'JOAO'");
    banco.execute("update RPA set CPF_MOTORISTA = '52998224725'");
    EXPECT_THAT(papers(), HasSubstr("4.878,10 432,75 60.000,00")) << "who drives another's lorry has his own";
}

TEST_F(Rpa, DeductionsThatAMonthHasNoUseForLowerNoOtherMonthsBase)
{
    banco.execute("update MOTORISTA set NUM_DEPENDETES = 1");
    TfrmCadRPA form;
    for (const int month : {3, 4}) {
        begin(form, month == 3 ? 1000 : 20000);
        form.edtReferenciaInicio.setDate({2026, month, 1});
        form.edtReferenciaFim.setDate({2026, month, 28});
        form.btnCalcular.click();
        ASSERT_TRUE(form.BtGravarClick());
    }
    auto report = FormRegistry::create<TfrmModeloRelatorio>("TfrmRelatRpa");
    const auto base = [&](int from) {
        during(*report, {2026, from, 1}, {2026, 4, 30});
        report->BtGravar.click();
        const QString printed = QString::fromStdString(recolheImpressos());
        return printed.section("Base Calculo: ", 1, 1).section(' ', 0, 0).toStdString();
    };
    const std::string april = base(4);
    EXPECT_NE(april, "");
    EXPECT_EQ(base(3), april);
}

TEST_F(Rpa, TheReportOfAYearAddsUpItsMonths)
{
    // From July on another table holds, with a lower ceiling. Another driver has the same name.
    banco.execute("update VALORES_IMPOSTO set TETO_INSS = 400");
    banco.execute("insert into MOTORISTA (CPF, NOME) values ('39053344705', 'JOAO')");
    TfrmCadRPA form;
    for (int month = 1; month <= 12; ++month) {
        april.moveTo({QDate(2026, month, 28), {12, 0}});
        begin(form, 20000);
        form.edtReferenciaInicio.setDate({2026, month, 1});
        form.edtReferenciaFim.setDate({2026, month, 28});
        form.btnCalcular.click();
        ASSERT_TRUE(form.BtGravarClick());
    }
    banco.execute("update RPA set CPF_MOTORISTA = '39053344705' where REFERENCIA_FIM = '2026-12-28'");
    auto table = abre("TfrmTabelaImposto");
    table->BtEditar.click();
    table->btnEditar2.click();
    digita(*table, {{"TETO_INSS", 300}, {"VALE_DESDE", QDate(2026, 7, 1)}});
    ASSERT_TRUE(table->BtGravarClick());

    auto report = FormRegistry::create<TfrmModeloRelatorio>("TfrmRelatRpa");
    during(*report, {2026, 1, 1}, {2026, 12, 31});
    report->BtGravar.click();
    EXPECT_THAT(recolheImpressos(), AllOf(HasSubstr("3.900,00 Base Calculo: 18.100,00"), // 6 times 400, 5 times 300
                                          HasSubstr("220.000,00 Desc./Adiantam.: 0,00 Líquido a receber: 214.500,00"),
                                          HasSubstr("1.200,00 4.200,00 19.800,00 0,00 240.000,00 0,00 234.000,00")));
}

} // namespace
