// The receipts of self-employed drivers.
#include "../../app/programa.h"

#include "app/forms/ModeloRelatorio.h"
#include "base/clock.h"
#include "operations/rpa/CadRPA.h"
#include "operations/rpa/Retencao.h"

namespace {

using testing::AllOf;
using testing::HasSubstr;

Money amount(const char *text) { return *Money::fromPlain(text); }

TEST(Retencao, FollowsTheBracketsTheCeilingAndTheSmallestTax)
{
    const ValoresImposto values{
        20,
        amount("2.5"),
        11,
        500,
        10,
        150,
        {{{0, 2000, 0, 0}, {2000, 3000, 10, 200}, {amount("3000.01"), 4000, 20, 500}, {0, 0, 25, 700}}}};
    using enum IrpfPequeno;
    const struct
    {
        const char *services;
        int dependants;
        IrpfPequeno small;
        const char *inss, *base, *tax;
    } cases[] = {{"1000", 0, Dispensado, "22", "78", "0"},      {"1000", 2, Dispensado, "22", "-222", "0"},
                 {"26000", 0, Dispensado, "500", "2100", "0"}, // 10,00 exactly
                 {"26000", 0, Retido, "500", "2100", "10"},     {"26001", 0, Dispensado, "500", "2100.1", "10.01"},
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

TEST_F(Rpa, ADriversLatestVehiclesAreProposed)
{
    banco.execute("insert into MOTORISTA (CPF, NOME) values ('39053344705', 'ZULMIRA')");
    TfrmCadRPA form;
    begin(form, 1000);
    form.edtPlaca1.setValue("ABC1D23");
    form.btnCalcular.click();
    ASSERT_TRUE(form.BtGravarClick());
    begin(form, 1000);
    EXPECT_EQ(form.edtProprietario.text(), "PEDRO") << "as on his latest receipt";
    form.BtCancelar.click();
    form.BtInserir.click();
    form.edtPlaca1.setValue("ABC1D23");
    form.edtMotorista.setValue("39053344705"); // who has none yet
    EXPECT_EQ(form.edtPlaca1.text(), "ABC1D23");
}

TEST_F(Rpa, IsStoredWithItsItemsAndANetAmountThatFitsThem)
{
    TfrmCadRPA form;
    begin(form, 1000);
    form.edtPlaca1.setValue("ABC1D23");
    form.qrProprietario.close(); // the line dropped while he was read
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
    later.btnImprimir.click();
    EXPECT_THAT(impresso(), AllOf(HasSubstr("PEDRO"), HasSubstr("SERRA LTDA")));
    EXPECT_EQ(valor("select list(CPF_PROPRIETARIO) from RPA"), "11144477735,52998224725");
}

TEST_F(Rpa, WithholdsOfACorrectedAmountWhatIsDueAndAsksWhereSomethingElseWasTyped)
{
    TfrmCadRPA form;
    begin(form, amount("1000"));
    form.btnCalcular.click();
    digita(form, {{"TOTAL_FRETE", 2000}});
    ASSERT_TRUE(form.BtGravarClick());
    const QString question = "Os descontos não foram calculados para este valor e veículo.\r\n"
                             "Deseja calculá-los agora?";
    EXPECT_EQ(disse.texts(), QStringList(question));
    EXPECT_EQ(valor("select INSS from RPA"), "44");

    form.btnEditar2.click();
    form.edtInss.setMoney(0); // the ceiling was reached elsewhere
    form.edtValor.setMoney(20000);
    disse.answer(Message::Answer::No);
    ASSERT_TRUE(form.BtGravarClick());
    EXPECT_EQ(valor("select SES_SENAT || ' ' || INSS from RPA"), "10.0000 0.0000");
    disse.clear();
    form.btnEditar2.click();
    ASSERT_TRUE(form.BtGravarClick());
    EXPECT_THAT(disse.texts(), testing::IsEmpty());

    begin(form, 20000); // and nobody has calculated it
    ASSERT_TRUE(form.BtGravarClick());
    EXPECT_EQ(disse.texts(), QStringList(question));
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
    during(*report, {2026, 3, 1}, {2026, 3, 14}); // a part of theirs
    report->BtGravar.click();
    EXPECT_EQ(disse.last(), "Nenhum resultado atendeu à consulta");
    during(*report, {2026, 3, 1}, {2026, 3, 31});
    parte<MoneyEdit>(*report, "edtValorFim").setMoney(1); // from nothing on is no range
    report->BtGravar.click();
    EXPECT_THAT(recolheImpressos(), testing::ContainsRegex("30,00 +100,00 +500,00 +0,00 +6.000,00 +37,00 +5.801,00"));
    parte<MoneyEdit>(*report, "edtValorInicio").setMoney(3001);
    parte<MoneyEdit>(*report, "edtValorFim").setMoney(9999);
    disse.clear();
    report->BtGravar.click();
    EXPECT_EQ(disse.last(), "Nenhum resultado atendeu à consulta");
}

} // namespace
