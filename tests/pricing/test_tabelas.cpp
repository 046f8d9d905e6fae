// The rate tables and what their rules are made from.
#include "../app/programa.h"

#include "app/forms/ModeloPesquisa.h"
#include "pricing/RegraTabela.h"
#include "pricing/TabelaComRegras.h"
#include "pricing/TabelaImportaRegras.h"

#include <QEventLoop>
#include <QTest>
#include <QTimer>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct Tables : Programa
{
    Tables()
    {
        banco.execute("delete from TABELA_COMPOSICAO");
        banco.execute("insert into ROTA (COD_ROTA, DESCRICAO) select 1, 'CAMPINAS - CURITIBA' from RDB$DATABASE "
                      "union select 2, 'CAMPINAS - LONDRINA' from RDB$DATABASE");
    }
    QStringList rules(const char *columns = "COD_ROTA || ' ' || DESCRICAO || ' ' || "
                                            "cast(INICIO as numeric(9,2)) || '-' || "
                                            "cast(FIM as numeric(9,2)) || ' ' || VALOR")
    {
        QStringList rows;
        Query query(banco.connection);
        query
            .select(
                QStringLiteral("select %1 as REGRA from TABELA_COMPOSICAO order by COD_TABELA_COMPOSICAO").arg(columns))
            .open();
        for (bool more = query.first(); more; more = query.next()) rows << query.string("REGRA");
        return rows;
    }
    static void type(const Window &form, const char *name, const char *amount)
    {
        parte<MoneyEdit>(form, name).setValue(amount);
    }
    static void press(const Window &form, const char *name) { parte<Button>(form, name).click(); }
};

TEST_F(Tables, EveryChosenRouteGetsEveryPreparedRule)
{
    const auto form = abre("TfrmCadTabela");
    Query &kinds = *form->findChild<Query *>("qrRegraPadrao");
    form->BtInserir.click();
    digita(*form, {{"DESCRICAO", "indústria"}});
    form->BtGravar.click();
    EXPECT_EQ(disse.last(), "É necessário selecionar no mínimo uma rota\r\npara cadastrar uma tabela");

    kinds.locate("DESCRICAO", "FRETE PESO POR TONELADA"); // offers band and margin
    EXPECT_EQ(parte<MoneyEdit>(*form, "edtValor").labelText(), "Valor (R$/T)");
    type(*form, "edtInicio", "0");
    type(*form, "edtFim", "50");
    type(*form, "edtValor", "150");
    press(*form, "btnInserreRegra");
    EXPECT_EQ(disse.last(), "O intervalo de início não pode ser zero");
    type(*form, "edtInicio", "0,01");
    type(*form, "edtFim", "100");
    press(*form, "btnInserreRegra");
    EXPECT_EQ(parte<MoneyEdit>(*form, "edtInicio").text(), "100,01") << "the next band follows the last one";
    type(*form, "edtValor", "140");
    press(*form, "btnInserreRegra"); // open upwards

    kinds.locate("DESCRICAO", "GRIS"); // once for each route
    for (int i = 0; i < 2; ++i) {
        type(*form, "edtValor", "0,3");
        press(*form, "btnInserreRegra");
    }
    EXPECT_EQ(disse.last(), "Esta regra não pode ser cadastrada mais de uma vez na mesma rota");

    press(*form, "btnSelecionaTodas");
    form->BtGravar.click();
    EXPECT_FALSE(form->Editando());
    EXPECT_THAT(rules(),
                testing::UnorderedElementsAre(
                    "1 FRETE PESO POR TONELADA 0.01-100.00 150.0000", "1 FRETE PESO POR TONELADA 100.01-0.00 140.0000",
                    "1 GRIS 0.00-0.00 0.3000", "2 FRETE PESO POR TONELADA 0.01-100.00 150.0000",
                    "2 FRETE PESO POR TONELADA 100.01-0.00 140.0000", "2 GRIS 0.00-0.00 0.3000"));
    EXPECT_EQ(banco
                  .value("select count(*) from TABELA_COMPOSICAO "
                         "where PESO is null or NF is null or TIPO_MERCADORIA is null or CALCULA_NO_FINAL is null "
                         "or COBRAR_SEMPRE is null or FRETE_FINAL is null")
                  .toInt(),
              0)
        << "the calculation passes over a rule with a flag that says nothing";

    form->btnEditar2.click(); // the description alone
    digita(*form, {{"DESCRICAO", "INDÚSTRIA TÊXTIL"}});
    form->BtGravar.click();
    EXPECT_EQ(rules().size(), 6);
    EXPECT_THAT(auditoria(), ElementsAre("UPDATE TABELA 1 ALTEROU A TABELA 1 - INDÚSTRIA TÊXTIL"));
}

TEST_F(Tables, PricesForOtherGoodsBeginAnew)
{
    for (const int kind : {1, 2}) {
        banco.execute("update or insert into TIPO_MERCADORIA (COD_TIPO_MERCADORIA, DESCRICAO, ABREVIATURA) "
                      "values (:tipo, 'TIPO ' || :tipo, :tipo)",
                      {{"tipo", kind}});
        banco.execute("insert into TABELA_REGRA_PADRAO (COD_TABELA_REGRA_PADRAO, DESCRICAO, COD_ITEM_CTRC, PESO, "
                      "TIPO_MERCADORIA, COD_TIPO_MERCADORIA, MOSTRA_INTERVALO, MOSTRA_VALOR) "
                      "values (100 + :tipo, 'TIPO ' || :tipo, 4, 'T', 'T', :tipo, 'T', 'T')",
                      {{"tipo", kind}});
    }
    const auto form = abre("TfrmCadTabela");
    form->BtInserir.click();
    digita(*form, {{"DESCRICAO", "calçados"}});
    DataSet &kinds = *form->findChild<Query *>("qrRegraPadrao");
    const auto begins = [&](const char *rule) {
        kinds.locate("DESCRICAO", rule);
        return parte<MoneyEdit>(*form, "edtInicio").text();
    };
    begins("TIPO 1");
    for (const auto &[field, amount] : {std::pair("edtInicio", "0,01"), {"edtFim", "1000"}, {"edtValor", "50"}})
        type(*form, field, amount);
    press(*form, "btnInserreRegra");
    const auto confere = [&] {
        EXPECT_EQ(begins("TIPO 1"), "1.000,01");
        EXPECT_EQ(begins("TIPO 2"), "") << "its lighter goods would travel for nothing";
        EXPECT_EQ(begins("FRETE PESO POR FAIXA"), "");
    };
    confere();
    press(*form, "btnSelecionaTodas");
    ASSERT_TRUE(form->BtGravarClick()) << qPrintable(disse.last());
    press(*form, "btnInsereRegra"); // beside the stored ones
    confere();
}

TEST_F(Tables, AddingARouteWhileEditingKeepsWhatWasTyped)
{
    const auto form = abre("TfrmCadTabela");
    form->BtEditar.click();
    form->btnEditar2.click();
    digita(*form, {{"DESCRICAO", "geral"}});
    press(*form, "btnInsereRota");
    press(*form, "btnSelecionaRota");
    EXPECT_FALSE(form->BtGravarClick()) << "a route without a rule would be gone";
    form->findChild<Query *>("qrRegraPadrao")->locate("DESCRICAO", "GRIS");
    type(*form, "edtValor", "0,3"); // and not yet included
    EXPECT_TRUE(form->BtGravarClick());
    EXPECT_THAT(rules(), ElementsAre("1 GRIS 0.00-0.00 0.3000"));
    EXPECT_EQ(banco.value("select DESCRICAO from TABELA"), "GERAL");

    press(*form, "btnInsereRota");
    press(*form, "btnSelecionaRota");
    form->findChild<Query *>("qrRegraPadrao")->locate("DESCRICAO", "GRIS");
    type(*form, "edtValor", "0,4");
    EXPECT_TRUE(form->BtGravarClick());
    EXPECT_EQ(form->findChild<Query *>("qrRegras")->money("VALOR").toText(), "0,40") << "in sight are the new prices";
}

TEST_F(Tables, AMissingItemIsRegisteredFromTheRuleThatNeedsIt)
{
    ModalScript modal;
    modal.then<TFrModeloCadastro>([this](auto &items) {
        for (const auto &[description, refusal] :
             {std::pair{"", "Informe a descrição"}, {"gris", "Item já cadastrado"}}) {
            digita(items, {{"DESCRICAO", description}});
            EXPECT_FALSE(items.BtGravarClick());
            EXPECT_EQ(disse.last(), QString(refusal));
        }
        digita(items, {{"DESCRICAO", "escolta"}});
        items.BtGravar.click();
    });
    TfrmRegraTabela rule(0, 1);
    rule.btnNovoItem.click();
    EXPECT_EQ(rule.edtItemCtrc.text(), "ESCOLTA");
    EXPECT_EQ(rule.edtDescricao.text(), "ESCOLTA");
}

TEST_F(Tables, StepByStepFromImportedAndTypedRules)
{
    banco.execute("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, COD_ITEM_CTRC, "
                  "DESCRICAO, INICIO, FIM, VALOR, PESO) "
                  "values (next value for GEN_TABELA_COMPOSICAO, 0, 2, 4, 'FRETE PESO', 1, 100, 48, 'T')");
    const auto form = abre("TfrmCadTabelaAvancado");
    form->BtInserir.click();
    press(*form, "btnSelecionaTodas");
    press(*form, "btnProximoPasso");
    EXPECT_EQ(disse.last(), "É necessário lançar pelo menos uma regra\r\npara o próximo passo do cadastro");

    ModalScript modal;
    for (const int route : {1, 2}) {
        modal.then<TfrmTabelaImportaRegras>([route](auto &source) {
            source.edtTabela.setValue(0);
            source.edtRota.setValue(route);
            source.BtGravar.click();
        });
        press(*form, "btnImportar");
        EXPECT_EQ(disse.last(), "Sem regras") << "of the first route only";
    }
    modal
        .then<TfrmModeloPesquisa>(
            [](auto &items) { items.TbPrincipal.locate("COD_ITEM_CTRC", 4), items.BtGravar.click(); })
        .then<TfrmRegraTabela>([](auto &rule) {
            rule.rdgRelacao.setIndex(1);
            rule.edtFim.setMoney(200);
            rule.edtValor.setMoney(60);
            rule.edtOrdem.setValue(1);
            rule.BtGravar.click();
        });
    press(*form, "btnNova");
    press(*form, "btnProximoPasso");
    parte<Edit>(*form, "edtDescricaoFinaliza").setValue("indústria");
    parte<MoneyEdit>(*form, "edtValorMinimo").setMoney(65);
    press(*form, "btnFinalizar");
    EXPECT_EQ(banco.value("select DESCRICAO from TABELA where COD_TABELA = 1").toString(), u"INDÚSTRIA");
    EXPECT_THAT(rules(), testing::UnorderedElementsAre(
                             "2 FRETE PESO 1.00-100.00 48.0000", // whence it was imported
                             "1 FRETE PESO 1.00-100.00 48.0000", "1 FRETE PESO 100.01-200.00 60.0000",
                             "2 FRETE PESO 1.00-100.00 48.0000", "2 FRETE PESO 100.01-200.00 60.0000"));
}

TEST_F(Tables, AFailureLeavesNeitherTableNorRules)
{
    const auto form = abre("TfrmCadTabela");
    form->BtInserir.click();
    digita(*form, {{"DESCRICAO", "INDÚSTRIA"}});
    form->findChild<Query *>("qrRegraPadrao")->locate("DESCRICAO", "GRIS");
    type(*form, "edtValor", "0,3");
    press(*form, "btnInserreRegra");
    press(*form, "btnSelecionaTodas");
    banco.execute("delete from ROTA where COD_ROTA = 2"); // somebody else, meanwhile
    form->BtGravar.click();
    EXPECT_TRUE(disse.last().startsWith("Erro ao salvar o cadastro"));
    EXPECT_TRUE(form->Editando());
    EXPECT_EQ(campo(*form, "DESCRICAO").value(), "INDÚSTRIA");
    EXPECT_THAT(rules(), IsEmpty());
    EXPECT_EQ(banco.value("select count(*) from TABELA where DESCRICAO = 'INDÚSTRIA'").toInt(), 0);

    banco.execute("insert into ROTA (COD_ROTA, DESCRICAO) values (2, 'CAMPINAS - LONDRINA')");
    form->BtGravar.click();
    EXPECT_EQ(rules().size(), 2);
}

TEST_F(Tables, AddingRulesLeavesThoseOfTheRouteAsTheyAre)
{
    banco.execute("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, COD_ITEM_CTRC, "
                  "DESCRICAO, PESO, INICIO, FIM, VALOR, ORDEM_CALCULO) "
                  "values (500, 0, 1, 4, 'FRETE PESO POR TONELADA', 'T', 1, 80, 12.3456, 7)");
    const auto form = abre("TfrmCadTabela");
    form->TbPrincipal.locate("COD_TABELA", 0);
    form->BtEditar.click();
    press(*form, "btnInsereRegra");
    form->findChild<Query *>("qrRegraPadrao")->locate("DESCRICAO", "FRETE PESO POR TONELADA");
    EXPECT_EQ(parte<MoneyEdit>(*form, "edtInicio").text(), "80,01");
    type(*form, "edtValor", "200");
    press(*form, "btnInserreRegra");
    form->BtGravar.click();
    EXPECT_THAT(rules("VALOR || ' ' || coalesce(ORDEM_CALCULO, '-')"),
                testing::UnorderedElementsAre("12.3456 7", "200.0000 -"));

    disse.answer(Message::Answer::Yes);
    press(*form, "btnApagaRota");
    EXPECT_THAT(rules(), IsEmpty());
}

TEST_F(Tables, ArePricedByOneClerkAtATime)
{
    for (const char *editor : {"TfrmCadTabela", "TfrmCadTabelaAvancado"}) {
        const auto form = abre(editor);
        form->BtEditar.click();
        form->btnEditar2.click();
        EXPECT_ANY_THROW(banco.execute("update TABELA set OBS = 'X'")) << "both would price the same new route";
        banco.execute("insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL, COD_TABELA) "
                      "values (:editor, :editor, :editor, 0)",
                      {{"editor", QString(editor).right(8)}}); // others go on
    }
}

// Else the newer table of an agreement would be charged beside the former one.
TEST_F(Tables, AnImportLeavesOutWhatIsThereAlready)
{
    const auto rule = [this](int key, int route, const char *name) {
        banco.execute("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, COD_ITEM_CTRC, "
                      "DESCRICAO, VALOR, PESO) values (:chave, 0, :rota, 4, :nome, 10, 'T')",
                      {{"chave", key}, {"rota", route}, {"nome", name}});
    };
    rule(500, 1, "FRETE PESO");
    rule(510, 2, "FRETE PESO");
    rule(511, 2, "GRIS");
    const auto form = abre("TfrmCadTabela");
    form->BtEditar.click();
    press(*form, "btnInsereRegra");
    ModalScript modal;
    modal.then<TfrmTabelaImportaRegras>([](auto &source) {
        source.edtTabela.setValue(0);
        source.edtRota.setValue(2);
        source.BtGravar.click();
    });
    press(*form, "btnImportar");
    EXPECT_TRUE(disse.last().endsWith("\r\nFRETE PESO")) << qPrintable(disse.last());
    EXPECT_TRUE(form->BtGravarClick());
    EXPECT_THAT(rules("COD_ROTA || ' ' || DESCRICAO"),
                testing::UnorderedElementsAre("1 FRETE PESO", "2 FRETE PESO", "2 GRIS", "1 GRIS"));
}

TEST_F(Tables, ARuleThatIsTakenOffGivesWayToTheOneThatReplacesIt)
{
    for (const char *rule : {"500, 1, 'ANTIGA'", "501, 1, 'TAXA'", "502, 2, 'ANTIGA'"})
        banco.execute(QStringLiteral("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_ROTA, DESCRICAO, "
                                     "COD_TABELA, COD_ITEM_CTRC, VALOR) values (%1, 0, 4, 10)")
                          .arg(rule));
    const auto form = abre("TfrmCadTabela");
    form->BtEditar.click();
    for (const bool save : {false, true}) {
        press(*form, "btnInsereRegra");
        dynamic_cast<TfrmTabelaComRegras &>(*form).cdsIntervalo.locate("DESCRICAO", "ANTIGA");
        press(*form, "btnExlcuiRegra");
        form->findChild<Query *>("qrRegraPadrao")->locate("DESCRICAO", "GRIS");
        type(*form, "edtValor", "0,3");
        (save ? form->BtGravar : form->BtCancelar).click();
        EXPECT_EQ(rules("COD_ROTA || ' ' || DESCRICAO").join(", "),
                  save ? "1 GRIS, 1 TAXA, 2 ANTIGA" : "1 ANTIGA, 1 TAXA, 2 ANTIGA");
    }
}

TEST_F(Tables, ARuleThatAColleagueChangedIsSavedWithTheTable)
{
    banco.execute("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, COD_ITEM_CTRC, "
                  "DESCRICAO, VALOR, ORDEM) values (500, 0, 1, 4, 'GRIS', 1, 1)");
    const auto form = abre("TfrmCadTabelaAvancado");
    form->BtEditar.click();
    form->btnEditar2.click();
    banco.execute("update TABELA_COMPOSICAO set VALOR = 2");
    ModalScript modal;
    modal.then<TfrmRegraTabela>([](auto &rule) {
        rule.edtValor.setValue("4");
        rule.BtGravar.click();
    });
    press(*form, "btnAlteraRegra");
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("Salve de novo para ficar com o seu"));
    EXPECT_TRUE(form->BtGravarClick());
    EXPECT_THAT(rules("VALOR"), ElementsAre("4"));
}

TEST_F(Tables, AnItemRegisteredFromARulesDialogLeavesTheOtherRulesAlone)
{
    for (const char *rule : {"500, 0, 1, 4, 'FRETE PESO', 50, 1", "501, 0, 1, 3, 'GRIS', 1, 2"})
        banco.execute(QStringLiteral("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, "
                                     "COD_ITEM_CTRC, DESCRICAO, VALOR, ORDEM) values (%1)")
                          .arg(rule));
    const auto form = abre("TfrmCadTabelaAvancado");
    form->BtEditar.click();
    form->btnEditar2.click();
    dynamic_cast<TfrmTabelaComRegras &>(*form).qrRegras.locate("DESCRICAO", "GRIS");
    ModalScript modal;
    modal.then<TfrmRegraTabela>([&modal](auto &rule) {
        modal.then<TFrModeloCadastro>([](auto &item) {
            digita(item, {{"DESCRICAO", "ESCOLTA"}});
            item.BtGravar.click();
        });
        QEventLoop shown; // as the dialog has one: the lists behind it are read again
        QTimer::singleShot(0, [&rule] { rule.btnNovoItem.click(); });
        QTimer::singleShot(50, &shown, &QEventLoop::quit);
        shown.exec();
        rule.edtValor.setValue("4");
        rule.BtGravar.click();
    });
    press(*form, "btnAlteraRegra");
    EXPECT_TRUE(form->BtGravarClick()) << disse.last().toStdString();
    EXPECT_THAT(rules("DESCRICAO || ' ' || VALOR"), ElementsAre("FRETE PESO 50.0000", "GRIS 4.0000"));
}

TEST_F(Tables, CancellingBringsBackThePricesAndTheTrailKeepsWhatWasDeleted)
{
    banco.execute("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, COD_ITEM_CTRC, "
                  "DESCRICAO, VALOR, ORDEM) values (500, 0, 1, 4, 'GRIS', 0.135, 1)");
    const auto form = abre("TfrmCadTabelaAvancado");
    form->BtEditar.click();
    form->btnEditar2.click();
    ModalScript modal;
    modal.then<TfrmRegraTabela>([](auto &rule) {
        rule.edtValor.setValue("4");
        rule.BtGravar.click();
    });
    press(*form, "btnAlteraRegra");
    EXPECT_EQ(valorAqui("select VALOR from TABELA_COMPOSICAO"), "4");
    form->BtCancelar.click();
    EXPECT_EQ(valorAqui("select VALOR from TABELA_COMPOSICAO"), "0,135");

    form->btnEditar2.click();
    disse.answer(Message::Answer::Yes);
    press(*form, "btnApagaRota");
    form->BtGravar.click();
    EXPECT_THAT(rules(), IsEmpty());
    EXPECT_THAT(auditoria(), ElementsAre("DELETE TABELA_COMPOSICAO 0 EXCLUIU A ROTA CAMPINAS - CURITIBA DA TABELA 0 "
                                         "TABELA COMUM"));
    EXPECT_EQ(dados.IB_ConexaoAuxiliar.value("select CAMPO || ' ' || ORIGINAL from AUDITORIA_DETALHE").toString(),
              "CAMPINAS - CURITIBA, GRIS 0,135");
}

TEST_F(Tables, AProposedPriceThatWasOnlyLookedAtIsNotCharged)
{
    banco.execute("update TABELA_REGRA_PADRAO set VALOR = 0.3 where DESCRICAO = 'GRIS'");
    const auto form = abre("TfrmCadTabela");
    form->show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(form.get()));
    form->BtInserir.click();
    digita(*form, {{"DESCRICAO", "nova"}});
    press(*form, "btnSelecionaRota");
    DataSet &kinds = *form->findChild<Query *>("qrRegraPadrao");
    kinds.locate("DESCRICAO", "DESPACHO");
    type(*form, "edtValor", "25");
    press(*form, "btnInserreRegra");
    kinds.locate("DESCRICAO", "GRIS");
    form->BtGravar.click();
    EXPECT_THAT(rules(), ElementsAre("1 DESPACHO 0.00-0.00 25.0000")) << "it was only looked at";
}

TEST_F(Tables, WhoMayOnlyLookDeletesNothing)
{
    banco.execute("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, COD_ITEM_CTRC, "
                  "DESCRICAO, VALOR) values (500, 0, 1, 4, 'GRIS', 1)");
    for (const bool mayEdit : {false, true}) {
        TUserControl::Direitos rights{.componentes = {"frmCadTabela.BtEditar"}};
        if (mayEdit) rights.componentes << "frmCadTabela.btnEditar2";
        dados.UserControl1->GravaDireitos(201, rights);
        ASSERT_EQ(dados.UserControl1->VerificaLogin("MARIA", "ABC"), TUserControl::Ok);
        const auto form = abre("TfrmCadTabela");
        form->BtEditar.click();
        disse.clear();
        disse.answer(Message::Answer::Yes);
        press(*form, "btnApagaRegra");
        EXPECT_EQ(rules().isEmpty(), mayEdit);
    }
}

// ---- The rule typed in full -----------------------------------------------------------------------------------------

TEST_F(Tables, AStoredRuleIsChangedAndNotAddedTwice)
{
    banco.execute("update TABELA_REGRA_PADRAO set MOSTRA_VALOR = 'F', VALOR = 15, UNICA = 'T' "
                  "where DESCRICAO = 'GRIS'");
    const auto form = abre("TfrmCadTabela");
    const auto addFee = [&] {
        form->findChild<Query *>("qrRegraPadrao")->locate("DESCRICAO", "GRIS");
        press(*form, "btnInserreRegra");
    };
    form->BtInserir.click();
    digita(*form, {{"DESCRICAO", "nova"}});
    addFee();
    press(*form, "btnSelecionaRota");
    form->BtGravar.click();
    EXPECT_THAT(rules(), ElementsAre("1 GRIS 0.00-0.00 15.0000")) << "a value that is not offered";

    press(*form, "btnInsereRegra");
    DataSet &prepared = dynamic_cast<TfrmTabelaComRegras &>(*form).cdsIntervalo;
    prepared.first();
    prepared.edit();
    prepared.set("VALOR", 12); // and the cursor stays in the cell
    form->BtGravar.click();
    EXPECT_THAT(rules(), ElementsAre("1 GRIS 0.00-0.00 12.0000"));
    EXPECT_TRUE(auditoria().last().endsWith("GRIS DA TABELA 1 NOVA (CAMPINAS - CURITIBA)"));

    press(*form, "btnInsereRegra");
    addFee();
    EXPECT_EQ(disse.last(), "Esta regra não pode ser cadastrada mais de uma vez na mesma rota");
    prepared.first();
    press(*form, "btnExlcuiRegra");
    addFee();
    form->BtGravar.click();
    EXPECT_THAT(rules(), ElementsAre("1 GRIS 0.00-0.00 15.0000")) << "the new one in the place of the former";
}

TEST_F(Tables, APriceThatIsClearedInTheListIsRefusedAsOneThatIsTypedWithoutValue)
{
    banco.execute("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, COD_ITEM_CTRC, "
                  "DESCRICAO, VALOR) values (500, 0, 1, 1, 'FRETE PESO', 80)");
    const auto form = abre("TfrmCadTabela");
    form->BtEditar.click();
    press(*form, "btnInsereRegra");
    auto &list = parte<Grid>(*form, "grdIntervalo");
    dynamic_cast<TfrmTabelaComRegras &>(*form).cdsIntervalo.first();
    EXPECT_FALSE(list.setCell("VALOR", 0));
    EXPECT_EQ(disse.last(), "Informe um valor");
    EXPECT_TRUE(list.setCell("MARGEM_SEGURANCA", 50));
    EXPECT_TRUE(list.setCell("VALOR", 0)) << "the least amount is charged";
    EXPECT_FALSE(list.setCell("MARGEM_SEGURANCA", 0));

    // Whoever made this kind of rule has ticked none of the fields that tables offer for it.
    banco.execute("insert into TABELA_REGRA_PADRAO (COD_TABELA_REGRA_PADRAO, COD_ITEM_CTRC, DESCRICAO, PESO, NF) "
                  "values (90, 2, 'DESCARGA', 'F', 'F')");
    auto &defaults = *form->findChild<Query *>("qrRegraPadrao");
    defaults.reopen();
    defaults.locate("DESCRICAO", "DESCARGA");
    press(*form, "btnInserreRegra");
    EXPECT_EQ(disse.last(), "Informe um valor");
    auto &value = parte<MoneyEdit>(*form, "edtValor");
    EXPECT_FALSE(value.isHidden()) << "it is asked for all the same";
    value.setMoney(-30);
    EXPECT_FALSE(form->BtGravarClick()) << "the sheet would promise a discount that no freight gets";
    value.setMoney(30);
    EXPECT_TRUE(form->BtGravarClick()) << disse.last().toStdString();
    EXPECT_THAT(rules(), testing::Contains("1 DESCARGA 0.00-0.00 30.0000"));
}

struct RuleDialog : Tables
{
    MemoryTable prepared;
    RuleDialog()
    {
        TfrmRegraTabela form(0, 1);
        prepared.copyStructure(form.regra);
    }
    static void fill(TfrmRegraTabela &form, const char *from, const char *to, int relation = 1)
    {
        form.edtItemCtrc.setValue(4);
        form.edtValor.setValue("10");
        form.edtOrdem.setValue(1);
        form.rdgRelacao.setIndex(relation);
        form.edtInicio.setValue(from);
        form.edtFim.setValue(to);
        form.BtGravar.click();
    }
};

TEST_F(RuleDialog, SaysWhatIsWrongInItsOrder)
{
    TfrmRegraTabela form(prepared);
    const auto refused = [&] {
        disse.clear();
        form.BtGravar.click();
        return disse.last().section("\r\n", 0, 0);
    };
    EXPECT_EQ(refused(), "É necessário selecionar um item de cálculo");
    form.edtItemCtrc.setValue(4);
    EXPECT_EQ(form.edtDescricao.text(), "FRETE PESO") << "what the item is called";
    form.edtDescricao.clear();
    EXPECT_EQ(refused(), "Informe uma descrição para a regra");
    form.edtDescricao.setText("FRETE");
    for (const char *value : {"", "-3,50"}) { // which no calculation takes off
        form.edtValor.setValue(value);
        EXPECT_EQ(refused(), "Informe o valor para a regra");
    }
    form.edtValor.setValue("10");
    form.edtInicio.setValue("10");
    form.edtFim.setValue("5");
    EXPECT_EQ(refused(), "O intervalo inicial não pode ser maior que o intervalo final");
    form.edtInicio.clear();
    EXPECT_EQ(refused(), "Não é possível cadastrar um intervalo com o início igual a zero");
    form.edtInicio.setValue("10");
    form.edtFim.clear();
    EXPECT_EQ(refused(), "Não é possível cadastrar uma regra com intervalos sem informar a relação.");
    form.rdgRelacao.setIndex(1);
    EXPECT_EQ(refused(), "O valor para a ordem de impressão não é");
    form.edtOrdem.setValue(3);
    form.rdbVariavel.setChecked(true);
    EXPECT_EQ(refused(), "Informe o divisor da regra variável");
    form.edtDivisor.setValue(1000);
    EXPECT_EQ(refused(), "");
    EXPECT_EQ(form.result(), QDialog::Accepted);
}

TEST_F(RuleDialog, WhatIsCalculatedAtTheEndIsNotAddedOnceMore)
{
    const QString refused = "Com esta opção a regra não seria cobrada, ou se somaria a cada frete.";
    const struct
    {
        const char *flag, *option;
        QString answer;
    } cases[] = {{"M", "COBRAR_SEMPRE", refused}, {"M", "TIPO_MERCADORIA", refused}, {"M", "CALCULA_NO_FINAL", ""},
                 {"E", "COBRAR_SEMPRE", refused}, {"E", "TIPO_MERCADORIA", refused}, {"E", "CALCULA_NO_FINAL", ""},
                 {"", "COBRAR_SEMPRE", ""},       {"", "TIPO_MERCADORIA", refused},  {"", "CALCULA_NO_FINAL", ""}};
    for (const auto &c : cases) {
        disse.clear();
        TfrmRegraTabela form(prepared);
        for (const auto &[column, value] : {std::pair{"FLAG", c.flag}, {"CALCULA_NO_FINAL", "T"}, {c.option, "T"}})
            form.regra.set(column, value);
        form.regra.set("COD_TIPO_MERCADORIA", 1);
        fill(form, "0", "0", 0);
        EXPECT_EQ(disse.last().section("\r\n", 0, 0), c.answer) << c.flag << ' ' << c.option;
    }
}

TEST_F(RuleDialog, BandsOfAnItemFollowOneAnother)
{
    prepared.append({{"COD_ITEM_CTRC", 4}, {"INICIO", 0.01}, {"FIM", 100}, {"PESO", "T"}});
    const struct
    {
        const char *from, *to, *answer;
    } cases[] = {{"100,01", "200", ""},
                 {"50", "150", "O início informado está em uma faixa de intervalo cadastrado"},
                 {"0,01", "50", "O intervalo informado já está cadastrado"},
                 {"200", "0", ""}};
    for (const auto &c : cases) {
        disse.clear();
        TfrmRegraTabela form(prepared);
        fill(form, c.from, c.to);
        EXPECT_EQ(disse.last(), c.answer) << c.from;
        EXPECT_EQ(form.result() == QDialog::Accepted, *c.answer == 0);
    }
    for (const auto &[end, begins] : {std::pair("100", "100,01"), {"999,999", "1.000,00"}}) { // nothing falls between
        prepared.edit();
        prepared.set("FIM", end);
        prepared.post();
        TfrmRegraTabela next(prepared);
        next.edtItemCtrc.setValue(4);
        EXPECT_EQ(next.edtInicio.text(), begins);
        next.edtItemCtrc.setValue(1);
        EXPECT_TRUE(next.edtInicio.money().isZero()) << "another item has no bands yet";
    }
}

TEST_F(RuleDialog, KeepsWhatItDoesNotShow)
{
    prepared.append({{"COD_ITEM_CTRC", 4},
                     {"DESCRICAO", "A"},
                     {"VALOR", "13,574"},
                     {"ORDEM", 1},
                     {"CALCULA_NO_FINAL", "T"},
                     {"REFERENCIA_CALCULO", 5},
                     {"ORDEM_CALCULO", 2},
                     {"FLAG", "E"}});
    TfrmRegraTabela form(prepared); // as a new rule would
    TfrmRegraTabela change(static_cast<const DataSet &>(prepared));
    change.edtDescricao.setText("B");
    change.BtGravar.click();
    ASSERT_EQ(change.result(), QDialog::Accepted);
    prepared.edit();
    change.CopiaPara(prepared);
    EXPECT_EQ(prepared.string("DESCRICAO"), "B");
    EXPECT_EQ(prepared.money("VALOR").toShortest(), "13.574");
    EXPECT_EQ(prepared.integer("REFERENCIA_CALCULO"), 5);
    EXPECT_EQ(prepared.string("FLAG"), "E");
}

// ---- Default rules and printing order -------------------------------------------------------------------------------

TEST_F(Tables, ADefaultRuleHasToMakeSense)
{
    const auto form = abre("TfrmTabelaRegraPadrao");
    form->BtInserir.click();
    const auto save = [&](const QList<std::pair<QString, QVariant>> &values) {
        disse.clear();
        digita(*form, values);
        form->BtGravar.click();
        return disse.last().section("\r\n", 0, 0);
    };
    EXPECT_EQ(save({}), "Informe uma descrição");
    EXPECT_EQ(save({{"DESCRICAO", "seguro"}}), "Informe o item para acumular os valores");
    EXPECT_EQ(save({{"COD_ITEM_CTRC", 4}, {"FRETE_FINAL", "T"}}),
              "Não é possível cadastrar uma regra para Frete Final");
    EXPECT_EQ(save({{"RELACAO", "P"}, {"VARIAVEL", "T"}}), "Informe o tipo de cálculo para a regra variável");
    EXPECT_EQ(save({{"DIVISOR", 1000}, {"TIPO_MERCADORIA", "T"}}), "É necessário informar o tipo de mercadoria");
    EXPECT_EQ(save({{"RELACAO", "-"}}), "É necessário informar o tipo de mercadoria")
        << "so much for each pallet, all in";
    digita(*form, {{"RELACAO", "P"}, {"VARIAVEL", "T"}}); // which "Nenhum" has cleared
    EXPECT_EQ(save({{"TIPO_MERCADORIA", "F"}, {"FLAG", "M"}}), "Para uma regra indicada como Valor Mínimo,");
    EXPECT_EQ(save({{"CALCULA_NO_FINAL", "T"}}), "");
    EXPECT_EQ(banco.value("select PESO || NF || TIPO_MERCADORIA || DIVISOR "
                          "from TABELA_REGRA_PADRAO where DESCRICAO = 'SEGURO'"),
              "TFF1000");

    form->btnEditar2.click();
    EXPECT_EQ(save({{"RELACAO", "-"}, {"FRETE_FINAL", "F"}, {"MOSTRA_INTERVALO", "T"}}),
              "Para cadastrar regras com possibilidade de informar intervalos");
    EXPECT_EQ(save({{"MOSTRA_INTERVALO", "F"}}), "");
    EXPECT_EQ(banco.value("select PESO || VARIAVEL || coalesce(DIVISOR, '-') "
                          "from TABELA_REGRA_PADRAO where DESCRICAO = 'SEGURO'"),
              "FF-");
}

TEST_F(Tables, RulesArePrintedInTheOrderOfTheirDescriptions)
{
    for (const char *rule : {"1, 'GRIS', null", "2, 'FRETE', 4", "3, 'TAXA', 4", "4, 'GRIS', null"})
        banco.execute(QStringLiteral("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, DESCRICAO, ORDEM) "
                                     "values (%1)")
                          .arg(rule));
    const auto form = dialogo("TfrmTabelaOrdenacaoImpressao");
    Grid &list = parte<Grid>(*form, "grdOrdem");
    DataSet &rows = *list.model().dataset();
    const auto shown = [&] {
        QStringList all;
        for (int row = 0; row < rows.fetchedRows(); ++row)
            all << rows.valueAt(row, 1).toString() + ' ' + rows.valueAt(row, 0).toString();
        return all;
    };
    EXPECT_THAT(shown(), ElementsAre("0 GRIS", "4 FRETE", "5 TAXA"));
    rows.last();
    press(*form, "btnDesce"); // there is nothing below it
    press(*form, "btnSobe");
    EXPECT_THAT(shown(), ElementsAre("0 GRIS", "4 TAXA", "5 FRETE"));
    QObject::connect(&parte<ProgressBar>(*form, "prgAndamento"), &QProgressBar::valueChanged, &list,
                     [&rows] { rows.last(); }); // he clicks in the list meanwhile
    form->BtGravar.click();
    EXPECT_THAT(rules("DESCRICAO || ' ' || ORDEM"), ElementsAre("GRIS 0", "FRETE 5", "TAXA 4", "GRIS 0"));

    disse.answer(Message::Answer::Yes);
    press(*form, "btnReinicia");
    EXPECT_EQ(shown().size(), 3);
    EXPECT_EQ(rows.valueAt(2, 1).toInt(), 2);
}

} // namespace
