// The rate tables on paper, and their adjustment.
#include "../app/programa.h"

#include "app/forms/ModeloPesquisa.h"
#include "app/mail/EnviaEmail.h"
#include "data/again.h"

namespace {

using testing::AllOf;
using testing::ContainsRegex;
using testing::HasSubstr;
using testing::Not;
using enum Message::Answer;

struct RateSheets : Programa
{
    ModalScript modal;

    RateSheets()
    {
        for (const char *sql :
             {"delete from TABELA_COMPOSICAO", "insert into TABELA (COD_TABELA, DESCRICAO) values (1, 'INDUSTRIA')",
              "insert into ROTA (COD_ROTA, DESCRICAO) values (1, 'PARA CURITIBA')",
              "insert into ROTA (COD_ROTA, DESCRICAO) values (2, 'PARA LONDRINA')",
              "insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL, TELEFONE1, EMAIL, COD_TABELA, OBS_TRANSPORTE) "
              "values ('9072000200014801', '90720002000148', 'TECELAGEM ALVORADA', '1933330201', "
              "'compras@alvorada.example', 1, 'SO DE MANHA')"})
            banco.execute(sql);
        for (const char *rule :
             {"1, 1, 1, 'PESO', 12.34", "2, 1, 2, 'PESO', 20", "3, 1, 1, 'DESPACHO', 3", "4, 0, 1, 'PESO', 77"})
            banco.execute(QStringLiteral("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, "
                                         "DESCRICAO, VALOR, COD_ITEM_CTRC, PESO, INICIO, FIM) "
                                         "values (%1, 4, 'T', 0, 100)")
                              .arg(rule));
    }
    std::string values()
    {
        return banco
            .value("select list(VALOR, ' ') "
                   "from (select VALOR from TABELA_COMPOSICAO order by COD_TABELA_COMPOSICAO)")
            .toString()
            .toStdString();
    }
    // The adjustment of table 1 on all routes.
    static std::unique_ptr<TfrmTelaComum> adjustment(int kind, const char *amount)
    {
        auto form = dialogo("TfrmReajusteTabelaCalculoFrete");
        parte<LookupBox>(*form, "edtTabela").setValue(1);
        parte<CheckBox>(*form, "cbxTodasRotas").setChecked(true);
        parte<RadioGroup>(*form, "rdgTipo").setIndex(kind);
        parte<MoneyEdit>(*form, "edtValor").setValue(amount);
        return form;
    }
    void confirm(TfrmTelaComum &adjustment, int questions = 1) // Enter alone raises no price
    {
        while (questions-- > 0) disse.answer(Message::Answer::Yes);
        adjustment.BtGravar.click();
    }
};

TEST_F(RateSheets, ATableIsPrintedForNobodyOrForACustomer)
{
    const auto form = abre("TfrmCadTabela");
    form->Localiza("COD_TABELA", 1);
    Button &print = parte<Button>(*form, "btnImprimir");
    disse.answer(No).answer(No);
    print.click();
    EXPECT_THAT(recolheImpressos(),
                AllOf(ContainsRegex("ncia +01"), Not(HasSubstr("INDUSTRIA")), ContainsRegex("PESO +100,00 *kg +12,34"),
                      Not(HasSubstr("77,00")), Not(HasSubstr("Cnpj"))));

    print.click(); // the lookup is cancelled
    EXPECT_EQ(recolheImpressos(), "");

    modal.then<TfrmModeloPesquisa>([](auto &customers) { customers.BtGravar.click(); });
    print.click(); // with the heading, for which this company has no picture
    EXPECT_THAT(recolheImpressos(),
                AllOf(HasSubstr("90.720.002/0001-48"), HasSubstr("(19)3333-0201"), HasSubstr("SO DE MANHA")));

    banco.execute("update CONFIGURACAO set EMAIL_HOST = 'x', EMAIL_LOGIN = 'x', EMAIL_SENHA = 'x', "
                  "EMAIL_REMENTENTE_EMAIL = 'x@y.example', EMAIL_REMETENTE_NOME = 'x'");
    modal.then<TfrmModeloPesquisa>([](auto &customers) { customers.BtGravar.click(); });
    modal.then<TfrmEnviaEmail>([](auto &mail) { EXPECT_EQ(mail.edtDestinatario.text(), "compras@alvorada.example"); });
    parte<Button>(*form, "btnEmail").click();
}

TEST_F(RateSheets, TheListsTellSpecialTablesFromTheCommonOne)
{
    const struct
    {
        int table, report;
        const char *holds, *lacks;
    } cases[] = {{0, 0, "SO DE MANHA", "COMUM"},
                 {0, 1, "01 - INDUSTRIA", "COMUM"},
                 {0, 2, "12,34", "77,00"},
                 {1, 2, "77,00", "12,34"}};
    const auto form = dialogo("TfrmRelatTabela");
    for (const auto &c : cases) {
        parte<RadioGroup>(*form, "rdgTipoTabela").setIndex(c.table);
        parte<RadioGroup>(*form, "rdgTipoRelatorio").setIndex(c.report);
        form->BtGravar.click();
        EXPECT_THAT(recolheImpressos(), AllOf(HasSubstr(c.holds), Not(HasSubstr(c.lacks))));
    }
    parte<RadioGroup>(*form, "rdgTipoTabela").setIndex(0);
    banco.execute("delete from TABELA_COMPOSICAO where COD_TABELA = 1 and COD_ROTA = 2");
    for (int report : {0, 1}) { // on a route, those whose table has prices there
        parte<RadioGroup>(*form, "rdgTipoRelatorio").setIndex(report);
        parte<LookupBox>(*form, "edtRota").setValue(1);
        form->BtGravar.click();
        EXPECT_THAT(recolheImpressos(), HasSubstr("TECELAGEM"));
        parte<LookupBox>(*form, "edtRota").setValue(2);
        form->BtGravar.click();
        EXPECT_EQ(recolheImpressos(), "");
    }
    parte<LookupBox>(*form, "edtRota").clear();
    parte<RadioGroup>(*form, "rdgTipoTabela").setIndex(1);
    parte<RadioGroup>(*form, "rdgTipoRelatorio").setIndex(0); // nobody has the common one
    form->BtGravar.click();
    EXPECT_EQ(disse.last(), "Nenhum resultado atendeu à consulta");
}

TEST_F(RateSheets, TheFilterNarrowsByTablesAndRoutes)
{
    banco.execute("update TABELA_COMPOSICAO set NAO_IMPRIMIR = 'T' where DESCRICAO = 'DESPACHO'");
    const auto form = dialogo("TfrmTabelaFiltro");
    form->BtGravar.click();
    EXPECT_THAT(recolheImpressos(),
                AllOf(HasSubstr("77,00"), HasSubstr("12,34"), HasSubstr("20,00"), Not(HasSubstr("DESPACHO"))));

    NumberEdit &table = parte<NumberEdit>(*form, "edtNumTabela");
    table.setValue(99);
    parte<Button>(*form, "btnInclui").click();
    EXPECT_EQ(disse.last(), "Tabela não encontrada");
    table.setValue(1);
    parte<Button>(*form, "btnInclui").click();
    emit parte<Grid>(*form, "grdRotas").doubleClicked({}); // marks the first route
    readAgain(dados.qrFilial);                             // as after a customer who is registered on the way
    QTest::qWait(1);
    form->BtGravar.click();
    EXPECT_THAT(recolheImpressos(), AllOf(Not(HasSubstr("77,00")), HasSubstr("12,34"), Not(HasSubstr("20,00"))));
}

TEST_F(RateSheets, AllRoutesMayBeTickedHoweverManyThereAre)
{
    banco.execute("execute block as declare N integer = 1000; begin while (N < 2600) do begin "
                  "insert into ROTA (COD_ROTA, DESCRICAO) values (:N, 'ROTA ' || :N); N = N + 1; end end");
    const auto form = dialogo("TfrmTabelaFiltro");
    parte<Grid>(*form, "grdRotas").tickAll(true);
    form->BtGravar.click();
    EXPECT_THAT(recolheImpressos(), HasSubstr("77,00")) << disse.last().toStdString();
}

TEST_F(RateSheets, AnAdjustmentIsShownRouteByRouteBeforeAnythingChanges)
{
    const std::string before = values();
    const auto form = adjustment(0, "10");
    parte<CheckBox>(*form, "cbxTodasTabelas").setChecked(true);
    parte<Button>(*form, "btnPrevisao").click();
    EXPECT_THAT(recolheImpressos(), ContainsRegex("COMUM.*84,70.*INDUSTRIA.*CURITIBA.*3,30.*13,57.*LONDRINA.*22,00"));
    EXPECT_EQ(values(), before);
}

TEST_F(RateSheets, AnAdjustmentRaisesAddsOrReplaces)
{
    confirm(*adjustment(0, "10"));
    EXPECT_EQ(values(), "13.5740 22.0000 3.3000 77.0000");
    confirm(*adjustment(1, "-5"));
    EXPECT_EQ(values(), "8.5740 17.0000 -1.7000 77.0000");

    const auto form = adjustment(2, "9");
    parte<LookupBox>(*form, "edtDescricao").setValue("DESPACHO"); // counts beside an empty list
    confirm(*form, 2);
    EXPECT_EQ(values(), "8.5740 17.0000 9.0000 77.0000");
    EXPECT_EQ(disse.last(), "Final do processo de reajuste");
    EXPECT_THAT(auditoria(),
                testing::ElementsAre("UPDATE TABELA_COMPOSICAO 1 REAJUSTOU EM 10,00 % OS PREÇOS DA TABELA 1 INDUSTRIA",
                                     "UPDATE TABELA_COMPOSICAO 1 ACRESCENTOU -5,00 AOS PREÇOS DA TABELA 1 INDUSTRIA",
                                     "UPDATE TABELA_COMPOSICAO 1 SUBSTITUIU POR 9,00 OS PREÇOS DA TABELA 1 INDUSTRIA"));
    EXPECT_EQ(dados.IB_ConexaoAuxiliar
                  .value("select first 1 CAMPO || ': ' || ORIGINAL || ' - ' || ATUAL from AUDITORIA_DETALHE "
                         "order by COD_DETALHE_AUDITORIA desc")
                  .toString(),
              "PARA CURITIBA, DESPACHO: -1,70 - 9,00");
}

TEST_F(RateSheets, EachIncreaseRaisesWhatIsChosenForIt)
{
    const auto form = adjustment(0, "10");
    LookupBox &description = parte<LookupBox>(*form, "edtDescricao");
    description.setValue("DESPACHO");
    parte<Button>(*form, "btnPrevisao").click();
    EXPECT_THAT(recolheImpressos(), AllOf(HasSubstr("3,30"), HasSubstr("12,34")));
    confirm(*form);
    description.setValue("PESO");
    confirm(*form);
    EXPECT_EQ(values(), "13.5740 22.0000 3.3000 77.0000");
    description.clear();
    confirm(*form);
    EXPECT_EQ(values(), "14.9314 24.2000 3.6300 77.0000") << "nothing chosen is everything";
    description.setValue("DESPACHO");
    parte<Button>(*form, "btnIncluiCampo").click();
    description.setValue("PESO"); // the list says what is meant
    confirm(*form);
    EXPECT_EQ(values(), "14.9314 24.2000 3.9930 77.0000");
}

TEST_F(RateSheets, ChosenTablesGoBeforeAllOfThem)
{
    const auto form = adjustment(0, "10");
    parte<NumberEdit>(*form, "edtNumTabela").setValue(1);
    parte<Button>(*form, "btnIncluiTabela").click();
    parte<CheckBox>(*form, "cbxTodasTabelas").setChecked(true);
    confirm(*form);
    EXPECT_EQ(values(), "13.5740 22.0000 3.3000 77.0000");
}

TEST_F(RateSheets, AnIncreaseLeavesTheRateOfAnEmbeddedTax)
{
    banco.execute("update TABELA_COMPOSICAO set FLAG = 'E', VALOR = 12 where COD_TABELA_COMPOSICAO = 3");
    confirm(*adjustment(0, "10"));
    EXPECT_EQ(values(), "13.5740 22.0000 12.0000 77.0000");
    const auto form = adjustment(2, "9");
    parte<Button>(*form, "btnTodosCampos").click();
    confirm(*form, 2);
    EXPECT_EQ(values(), "9.0000 9.0000 12.0000 77.0000");
}

TEST_F(RateSheets, EachPriceStandsThereWithWhatItIsPaidFor)
{
    const struct
    {
        const char *rule, *price;
    } cases[] = {{"VARIAVEL = 'T', DIVISOR = 1000", "12,34 R$ "},
                 {"MASCARA = 'R$/T'", "12,34 R$/T"},
                 {"MASCARA = null, PESO = 'F', NF = 'T', DIVISOR = 100", "12,34 %"},
                 {"FRETE_FINAL = 'T'", "FRETE FINAL"}};
    const auto form = dialogo("TfrmTabelaFiltro");
    for (const auto &c : cases) {
        banco.execute(QStringLiteral("update TABELA_COMPOSICAO set %1 where COD_TABELA_COMPOSICAO = 1").arg(c.rule));
        form->BtGravar.click();
        EXPECT_THAT(recolheImpressos(), HasSubstr(c.price));
    }
}

TEST_F(RateSheets, AllDescriptionsAreAllOfTheirSpellings)
{
    banco.execute("update TABELA_COMPOSICAO set DESCRICAO = 'PÊSO' where COD_TABELA_COMPOSICAO = 2");
    const auto form = adjustment(2, "9");
    parte<Button>(*form, "btnTodosCampos").click();
    confirm(*form, 2);
    EXPECT_EQ(values(), "9.0000 9.0000 9.0000 77.0000");
}

TEST_F(RateSheets, AnAdjustmentThatFailsChangesNothing)
{
    const std::string before = values();
    banco.connection.transaction().start();
    banco.execute("update TABELA_COMPOSICAO set VALOR = VALOR where COD_ROTA = 2"); // another clerk is at the last rule
    confirm(*adjustment(0, "10"));
    banco.connection.transaction().rollback();
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("Verifique a tabela INDUSTRIA\r\n"));
    EXPECT_EQ(values(), before);
}

} // namespace
