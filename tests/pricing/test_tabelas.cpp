// The rate tables and what their rules are made from.
#include "../app/programa.h"

#include "app/forms/ModeloPesquisa.h"
#include "pricing/Regra.h"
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
        query.select(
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
    // A freight by weight for all routes, with so much of the tax in it.
    auto comIcmsEmbutido(int porcento)
    {
        auto form = abre("TfrmCadTabela");
        form->BtEditar.click();
        form->btnEditar2.click();
        press(*form, "btnInsereRota");
        press(*form, "btnSelecionaTodas");
        MemoryTable &rules = dynamic_cast<TfrmTabelaComRegras &>(*form).cdsIntervalo;
        rules.append({{"DESCRICAO", "FRETE PESO"}, {"COD_ITEM_CTRC", 4}, {"VALOR", 100}});
        rules.append({{"DESCRICAO", "ICMS"}, {"COD_ITEM_CTRC", 4}, {"VALOR", porcento}, {"FLAG", "E"},
                      {"CALCULA_NO_FINAL", "T"}});
        return form;
    }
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
    type(*form, "edtInicio", "0");
    type(*form, "edtFim", "50");
    type(*form, "edtValor", "150");
    press(*form, "btnInserreRegra");
    EXPECT_EQ(disse.last(), "O intervalo de início não pode ser zero");
    type(*form, "edtInicio", "0,01");
    type(*form, "edtFim", "100");
    press(*form, "btnInserreRegra");
    EXPECT_EQ(parte<MoneyEdit>(*form, "edtInicio").text(), "100,01") << "the next band follows the last one";
    kinds.locate("DESCRICAO", "FRETE PESO POR FAIXA");
    EXPECT_EQ(parte<MoneyEdit>(*form, "edtInicio").text(), "100,01") << "also of another price by weight";
    kinds.locate("DESCRICAO", "FRETE PESO POR TONELADA");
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
    EXPECT_EQ(banco.value("select count(*) from TABELA_COMPOSICAO "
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
                      "values (:tipo, 'TIPO ' || :tipo, :tipo)", {{"tipo", kind}});
        banco.execute("insert into TABELA_REGRA_PADRAO (COD_TABELA_REGRA_PADRAO, DESCRICAO, COD_ITEM_CTRC, PESO, "
                      "TIPO_MERCADORIA, COD_TIPO_MERCADORIA, MOSTRA_INTERVALO, MOSTRA_VALOR) "
                      "values (100 + :tipo, 'TIPO ' || :tipo, 4, 'T', 'T', :tipo, 'T', 'T')", {{"tipo", kind}});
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

TEST_F(Tables, EnterLeadsThroughAStoredOneToTheSave)
{
    for (const QString window : {"TfrmCadTabela", "TfrmCadTabelaAvancado"}) {
        const auto form = abre(window);
        form->show();
        EXPECT_TRUE(QTest::qWaitForWindowActive(form.get()));
        form->BtEditar.click();
        form->btnEditar2.click();
        QTest::keyClicks(form->focusWidget(), window);
        for (int field = 0; field < 5 && form->Editando(); ++field)
            QTest::keyClick(form->focusWidget(), Qt::Key_Return);
        EXPECT_EQ(valor("select DESCRICAO from TABELA"), window.toUpper());
    }
    EXPECT_TRUE(disse.boxes().isEmpty()) << disse.last().toStdString();
}

TEST_F(Tables, AMissingItemIsRegisteredFromTheRuleThatNeedsIt)
{
    ModalScript modal;
    modal.then<TFrModeloCadastro>([this](auto &items) {
        for (const auto &[description, refusal] : {std::pair{"", "Informe a descrição"},
                                                   {"gris", "Item já cadastrado!"}}) {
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
    press(*form, "btnSelecionaRota");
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
        EXPECT_EQ(disse.last(), "Sem regras ") << "of the first route only";
    }
    modal.then<TfrmModeloPesquisa>([](auto &items) {
        items.TbPrincipal.locate("COD_ITEM_CTRC", 4), items.BtGravar.click();
    })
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
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("O valor mínimo de 65,00 não será cobrado"));
    EXPECT_TRUE(valor("select DESCRICAO from TABELA where COD_TABELA = 1").isEmpty()) << "back to the rules";
    press(*form, "btnProximoPasso");
    disse.answer(Message::Answer::No);
    press(*form, "btnFinalizar");
    EXPECT_EQ(banco.value("select DESCRICAO from TABELA where COD_TABELA = 1").toString(), u"INDÚSTRIA");
    EXPECT_THAT(rules(), ElementsAre("2 FRETE PESO 1.00-100.00 48.0000", "1 FRETE PESO 1.00-100.00 48.0000",
                                     "1 FRETE PESO 100.01-200.00 60.0000"));
}

TEST_F(Tables, APriceTypedButNotIncludedIsAskedAboutAtTheNextRule)
{
    const auto form = abre("TfrmCadTabela");
    Query &kinds = *form->findChild<Query *>("qrRegraPadrao");
    form->BtInserir.click();
    digita(*form, {{"DESCRICAO", "INDÚSTRIA"}});
    const auto passes = [&](const char *kind, const char *price, Message::Answer answer) {
        kinds.locate("DESCRICAO", kind);
        type(*form, "edtValor", price);
        disse.answer(answer);
        kinds.locate("DESCRICAO", "FRETE PESO POR TONELADA");
    };
    passes("FRETE VALOR", "0,25", Message::Answer::Cancel);
    EXPECT_EQ(kinds.string("DESCRICAO") + parte<MoneyEdit>(*form, "edtValor").text(), "FRETE VALOR0,25");
    disse.answer(Message::Answer::Yes);
    kinds.locate("DESCRICAO", "FRETE PESO POR TONELADA");
    passes("GRIS", "0,3", Message::Answer::No);
    type(*form, "edtInicio", "150"); // where other rules have their price
    disse.answer(Message::Answer::Yes);
    kinds.locate("DESCRICAO", "GRIS");
    EXPECT_EQ(kinds.string("DESCRICAO"), "FRETE PESO POR TONELADA");
    EXPECT_EQ(disse.last(), "Informe um valor");
    type(*form, "edtInicio", "0");
    type(*form, "edtFim", "50"); // it has no beginning
    disse.answer(Message::Answer::Yes);
    kinds.locate("DESCRICAO", "GRIS");
    EXPECT_EQ(kinds.string("DESCRICAO"), "FRETE PESO POR TONELADA");
    type(*form, "edtInicio", "1");
    type(*form, "edtValor", "150");
    press(*form, "btnInserreRegra");
    type(*form, "edtInicio", ""); // which proposed the next band
    press(*form, "btnSelecionaRota");
    form->BtGravar.click();
    EXPECT_THAT(rules(),
                ElementsAre("1 FRETE VALOR 0.00-0.00 0.2500", "1 FRETE PESO POR TONELADA 1.00-50.00 150.0000"));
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
    EXPECT_TRUE(disse.last().startsWith("Erro ao salvar o Cadastro"));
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

TEST_F(Tables, AnotherTryToSaveKeepsWhatAColleagueRaisedMeanwhile)
{
    for (const char *rule : {"500, 0, 1, 4, 'FRETE PESO', 50", "501, 0, 1, 3, 'GRIS', 1"})
        banco.execute(QStringLiteral("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, "
                                     "COD_ITEM_CTRC, DESCRICAO, VALOR) values (%1)").arg(rule));
    const auto form = abre("TfrmCadTabela");
    form->BtEditar.click();
    press(*form, "btnInsereRegra");
    MemoryTable &prepared = dynamic_cast<TfrmTabelaComRegras &>(*form).cdsIntervalo;
    prepared.locate("DESCRICAO", "GRIS");
    prepared.edit();
    prepared.set("VALOR", 3);
    banco.execute("update TABELA_COMPOSICAO set VALOR = VALOR * 2");
    EXPECT_FALSE(form->BtGravarClick());
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("Valor: 2,00"));
    EXPECT_TRUE(form->BtGravarClick());
    EXPECT_THAT(rules("DESCRICAO || ' ' || VALOR"), ElementsAre("FRETE PESO 100.0000", "GRIS 3.0000"));
}

TEST_F(Tables, APriceIsNeverSavedWithTheUnitThatAColleagueGaveIt)
{
    banco.execute("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, COD_ITEM_CTRC, "
                  "DESCRICAO, VALOR, PESO, VARIAVEL, DIVISOR) "
                  "values (500, 0, 1, 4, 'FRETE PESO', 430, 'T', 'T', 1000)");
    const auto form = abre("TfrmCadTabela");
    form->BtEditar.click();
    press(*form, "btnInsereRegra");
    MemoryTable &prepared = dynamic_cast<TfrmTabelaComRegras &>(*form).cdsIntervalo;
    prepared.first();
    prepared.edit();
    prepared.set("VALOR", 473);
    banco.execute("update TABELA_COMPOSICAO set VALOR = 0.43, DIVISOR = 1");
    EXPECT_FALSE(form->BtGravarClick());
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("Divisor: 1\n"));
    EXPECT_TRUE(form->BtGravarClick());
    EXPECT_THAT(rules("cast(VALOR as integer) || '/' || DIVISOR"), ElementsAre("473/1000"));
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
                                     "COD_ITEM_CTRC, DESCRICAO, VALOR, ORDEM) values (%1)").arg(rule));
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

TEST_F(Tables, WhatWouldBeChargedTwiceOrNotAtAllIsAsked)
{
    const auto rule = [this](int key, const char *name, double from, double to) {
        banco.execute("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, COD_ITEM_CTRC, "
                      "DESCRICAO, INICIO, FIM, VALOR, PESO) values (:chave, 0, :rota, 4, :nome, :de, :ate, 10, 'T')",
                      {{"chave", key}, {"rota", key < 510 ? 1 : 2}, {"nome", name}, {"de", from}, {"ate", to}});
    };
    rule(500, "FRETE PESO POR FAIXA", 1, 100);
    rule(510, "FRETE PESO POR FAIXA", 1, 100);
    rule(511, "FRETE PESO POR TONELADA", 100.01, 0);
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
    EXPECT_TRUE(disse.last().endsWith("\r\nFRETE PESO POR FAIXA")) << "it is there already";

    MemoryTable &prepared = dynamic_cast<TfrmTabelaComRegras &>(*form).cdsIntervalo;
    const auto refused = [&](const char *name, double from) {
        prepared.last();
        prepared.edit();
        prepared.set("DESCRICAO", name);
        prepared.set("INICIO", from);
        EXPECT_FALSE(form->BtGravarClick());
        return disse.last().section("\r\n", 2, 2);
    };
    EXPECT_EQ(refused("FRETE PESO POR TONELADA", 101),
              "FRETE PESO POR TONELADA: entre 100,00 e 101,00 nada seria cobrado");
    EXPECT_EQ(refused("FRETE PESO POR FAIXA", 50),
              "FRETE PESO POR FAIXA, a partir de 50,00, seria cobrado duas vezes");
    const auto atTheEnd = [&](const char *flag, double from, const char *name = "ITEM", const char *byValue = "F") {
        MemoryTable rules;
        Regra::Prepara(rules);
        rules.append({{"DESCRICAO", "FRETE"}, {"COD_ITEM_CTRC", 4}});
        for (const bool second : {false, true})
            rules.append({{"DESCRICAO", second ? name : "ITEM"}, {"COD_ITEM_CTRC", 4}, {"PESO", "F"},
                          {"NF", second ? byValue : "F"}, {"FLAG", flag}, {"CALCULA_NO_FINAL", "T"},
                          {"COBRAR_SEMPRE", "F"}, {"INICIO", second ? from : 0.0}});
        return Regra::Falhas(rules).join(u'|');
    };
    EXPECT_EQ(atTheEnd("M", 0), "ITEM: só um valor mínimo vale em cada rota");
    EXPECT_EQ(atTheEnd("E", 0, "ICMS 18 %"), "ICMS 18 % seria cobrado duas vezes");
    EXPECT_EQ(atTheEnd("", 0), "ITEM seria cobrado duas vezes");
    EXPECT_EQ(atTheEnd("", 0, "ITEM", "T"), "") << "so much for each freight, and a part of its value";
    EXPECT_EQ(atTheEnd("=", 0), "");
    EXPECT_EQ(atTheEnd("=", 100.01), "ITEM: é calculado no final, e valeria também fora da faixa");
    MemoryTable goods;
    Regra::Prepara(goods);
    for (const char *always : {"F", "T"}) // which changes nothing for them
        goods.append({{"DESCRICAO", "CALÇADOS"}, {"COD_ITEM_CTRC", 4}, {"TIPO_MERCADORIA", "T"},
                      {"COBRAR_SEMPRE", always}});
    EXPECT_EQ(Regra::Falhas(goods), QStringList("CALÇADOS seria cobrado duas vezes"));
    const auto pieces = [](int next, const char *each = "T", const char *byWeight = "F") {
        MemoryTable rules;
        Regra::Prepara(rules);
        for (const int from : {1, next})
            rules.append(
                {{"DESCRICAO", "TV"}, {"TIPO_MERCADORIA", "T"}, {"COBRAR_POR_VOLUME", each}, {"PESO", byWeight},
                 {"INICIO", from}, {"FIM", from == 1 ? 50 : 0}});
        return Regra::Falhas(rules).join(u'|');
    };
    EXPECT_EQ(pieces(51), "");
    EXPECT_EQ(pieces(52), "TV: entre 50,00 e 52,00 nada seria cobrado");
    EXPECT_EQ(pieces(51, "F"), "TV: o valor seria cobrado de cada volume, e não uma vez por faixa");
    EXPECT_THAT(pieces(51, "T", "T"), Contem("do peso de todos os volumes juntos"));
    const auto ofBefore = [](const char *flag, const char *option) {
        MemoryTable rules;
        Regra::Prepara(rules);
        rules.append({{"DESCRICAO", "X"}, {"COD_ITEM_CTRC", 4}, {"FLAG", flag}, {"CALCULA_NO_FINAL", "T"},
                      {option, "T"}});
        return Regra::Falhas(rules).join(u'|');
    };
    EXPECT_EQ(ofBefore("M", "COBRAR_SEMPRE"), "X: o valor seria somado a cada frete");
    EXPECT_EQ(ofBefore("E", "TIPO_MERCADORIA"), "X: o valor seria somado a cada frete");
    EXPECT_EQ(ofBefore("", "TIPO_MERCADORIA"), "X: seria cobrado também dos fretes sem esta mercadoria");
    EXPECT_EQ(ofBefore("M", "PESO") + ofBefore("", "COBRAR_SEMPRE"), "");

    using enum Message::Answer;
    const Message::Shower before = Message::setShower([&rule](const Message::Box &) { // a colleague saves meanwhile
        rule(501, "FRETE PESO POR FAIXA", 200, 300);
        return Yes;
    });
    EXPECT_THROW(form->BtGravarClick(), std::runtime_error);
    Message::setShower(before);
    EXPECT_EQ(rules().size(), 4);
}

TEST_F(Tables, WhatWasMeantIsNotAskedAboutAgain)
{
    const auto asked = [this](const char *editor, auto change) {
        const auto form = abre(editor);
        form->BtEditar.click();
        form->btnEditar2.click();
        disse.clear();
        disse.answer(Message::Answer::Yes);
        change(*form);
        EXPECT_TRUE(form->BtGravarClick());
        return disse.texts().filter("Confira os preços").join("").section("\r\n", 2, -3);
    };
    const auto adds = [](const char *kind, const char *from, const char *value) {
        return [=](Window &form) {
            press(form, "btnInsereRegra");
            form.findChild<Query *>("qrRegraPadrao")->locate("DESCRICAO", kind);
            if (*from) type(form, "edtInicio", from);
            type(form, "edtValor", value);
            press(form, "btnInserreRegra");
        };
    };
    banco.execute("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, COD_ITEM_CTRC, "
                  "DESCRICAO, INICIO, FIM, VALOR, PESO, NF, TIPO_MERCADORIA, CALCULA_NO_FINAL, COBRAR_SEMPRE, "
                  "FRETE_FINAL) values (500, 0, 1, 4, 'FAIXA', 1, 100, 10, 'T', 'F', 'F', 'F', 'F', 'F')");
    EXPECT_EQ(asked("TfrmCadTabela", adds("FRETE PESO POR TONELADA", "500", "150")),
              "FRETE PESO POR TONELADA: entre 100,00 e 500,00 nada seria cobrado");
    EXPECT_EQ(asked("TfrmCadTabela", adds("DESPACHO", "", "0,5")),
              "DESPACHO: o valor seria cobrado em R$, uma vez por frete (falta \"Variável\")");
    EXPECT_EQ(asked("TfrmCadTabela", adds("GRIS", "", "0,3")), "");
    EXPECT_EQ(asked("TfrmCadTabela", [](Window &form) { // the other routes
                  press(form, "btnInsereRota");
                  press(form, "btnSelecionaTodas");
                  form.findChild<Query *>("qrRegraPadrao")->locate("DESCRICAO", "DESPACHO");
                  type(form, "edtValor", "0,5");
                  press(form, "btnInserreRegra");
              }), "");
    EXPECT_EQ(asked("TfrmCadTabelaAvancado", [this](Window &form) {
                  dynamic_cast<TfrmTabelaComRegras &>(form).qrRegras.locate("DESCRICAO", "GRIS");
                  press(form, "btnApagaRegra");
              }), "");
}

TEST_F(Tables, ARuleGivesWayToTheOneThatReplacesIt)
{
    for (const QString deletes : {"btnApagaRegra", "btnExlcuiRegra"}) { // before the new one is typed, or beside it
        banco.execute("delete from TABELA_COMPOSICAO");
        for (const char *rule : {"500, 0, 1, 'ATÉ 100', 1, 100, 10", "501, 0, 1, 'ATÉ 500', 100.01, 500, 50",
                                 "502, 0, 1, 'ACIMA', 500.01, 0, 90"})
            banco.execute(QStringLiteral("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, "
                                         "DESCRICAO, INICIO, FIM, VALOR, COD_ITEM_CTRC, PESO, NF, TIPO_MERCADORIA, "
                                         "CALCULA_NO_FINAL, COBRAR_SEMPRE, FRETE_FINAL) "
                                         "values (%1, 4, 'T', 'F', 'F', 'F', 'F', 'F')").arg(rule));
        const auto form = abre("TfrmCadTabela");
        form->BtEditar.click();
        form->btnEditar2.click();
        disse.clear();
        disse.answer(Message::Answer::Yes);
        auto &table = dynamic_cast<TfrmTabelaComRegras &>(*form);
        table.qrRegras.locate("DESCRICAO", "ATÉ 500");
        if (deletes == u"btnApagaRegra") table.btnApagaRegra.click();
        press(*form, "btnInsereRegra");
        if (table.cdsIntervalo.locate("DESCRICAO", "ATÉ 500")) press(*form, "btnExlcuiRegra");
        form->findChild<Query *>("qrRegraPadrao")->locate("DESCRICAO", "FRETE PESO POR TONELADA");
        EXPECT_EQ(parte<MoneyEdit>(*form, "edtInicio").text(), "100,01");
        type(*form, "edtFim", "500");
        type(*form, "edtValor", "150");
        EXPECT_TRUE(form->BtGravarClick());
        EXPECT_EQ(disse.boxes().size(), 1) << "only whether to delete it: " << qPrintable(disse.last());
        EXPECT_THAT(rules("DESCRICAO"), testing::UnorderedElementsAre("ATÉ 100", "FRETE PESO POR TONELADA", "ACIMA"));
    }
}

TEST_F(Tables, ASecondPriceForTheSameWeightIsAskedAboutWhateverItIsCalled)
{
    // Beside one by the tonne from `first` on.
    const auto asked = [](const QVariantMap &second, double first = 1000.01) {
        MemoryTable rules;
        Regra::Prepara(rules);
        const QVariantMap byWeight{{"COD_ITEM_CTRC", 4}, {"PESO", "T"}, {"VARIAVEL", "T"}, {"DIVISOR", 1000}};
        for (const QVariantMap &own : {QVariantMap{{"DESCRICAO", "POR TONELADA"}, {"INICIO", first}}, second}) {
            QVariantMap rule = byWeight;
            rule.insert(own);
            rules.append(rule);
        }
        return Regra::Falhas(rules).join(u'|').contains(u" seria cobrado além de "_qs);
    };
    const QVariantMap other{{"DESCRICAO", "FRETE"}, {"INICIO", 5000}};
    const auto with = [&other](QVariantMap more) { return more.insert(other), more; };
    EXPECT_TRUE(asked(other));
    EXPECT_TRUE(asked(other, 0));
    EXPECT_TRUE(asked({{"DESCRICAO", "FRETE"}}, 0));
    EXPECT_FALSE(asked(with({{"DIVISOR", 100}})));
    EXPECT_FALSE(asked(with({{"VARIAVEL", "F"}}))) << "so much more for heavy ones";
    EXPECT_TRUE(asked(with({{"VARIAVEL", "F"}, {"FIM", 8000}})));
    EXPECT_FALSE(asked(with({{"VARIAVEL", "F"}, {"FIM", 8000}, {"FRETE_FINAL", "T"}}))) << "it is charged alone";
}

TEST_F(Tables, PricesForTheWholeTripOfWhichOnlyOneIsChargedAreAskedAbout)
{
    const auto asked = [](const QVariantMap &first, const QVariantMap &second) {
        MemoryTable rules;
        Regra::Prepara(rules);
        for (const QVariantMap &own : {first, second}) {
            QVariantMap rule{{"DESCRICAO", "TUDO INCLUSO"}, {"COD_ITEM_CTRC", 4}, {"FRETE_FINAL", "T"}, {"FLAG", "="}};
            rule.insert(own);
            rules.append(rule);
        }
        return !Regra::Falhas(rules).isEmpty();
    };
    EXPECT_TRUE(asked({{"PESO", "T"}}, {{"NF", "T"}})) << "by weight or by value";
    EXPECT_TRUE(asked({{"PESO", "T"}, {"FIM", 4000}}, {{"PESO", "T"}, {"INICIO", 4000.01}})) << "one for each lorry";
    EXPECT_FALSE(asked({{"PESO", "T"}, {"FLAG", ""}}, {{"NF", "T"}}));
    const QVariantMap van{{"PESO", "T"}, {"FLAG", ""}, {"FIM", 4000}};
    EXPECT_TRUE(asked(van, {{"PESO", "T"}, {"FLAG", ""}, {"INICIO", 4000}}));
    EXPECT_FALSE(asked(van, {{"PESO", "T"}, {"FLAG", ""}, {"INICIO", 4000.01}}));
    EXPECT_FALSE(asked({{"TIPO_MERCADORIA", "T"}}, {{"TIPO_MERCADORIA", "T"}, {"COD_TIPO_MERCADORIA", 4}}))
        << "a price for each kind of vehicle";
}

TEST_F(Tables, APriceForSingleGoodsOnTopOfThatForEverythingIsAskedAbout)
{
    const auto asked = [](const QVariantMap &own, const char *general = "PESO") {
        MemoryTable rules;
        Regra::Prepara(rules);
        rules.append({{"DESCRICAO", "FRETE"}, {"COD_ITEM_CTRC", 4}, {general, "T"}});
        QVariantMap shoes{{"DESCRICAO", "CALÇADOS"}, {"COD_ITEM_CTRC", 4}, {"TIPO_MERCADORIA", "T"}};
        shoes.insert(own);
        rules.append(shoes);
        return Regra::Falhas(rules).join(u'|').startsWith(u"CALÇADOS seria cobrado além de FRETE, que é do "_qs);
    };
    EXPECT_TRUE(asked({{"PESO", "T"}}));
    EXPECT_TRUE(asked({{"COBRAR_POR_VOLUME", "T"}}));
    EXPECT_FALSE(asked({{"FRETE_FINAL", "T"}})) << "it is charged alone";
    EXPECT_FALSE(asked({{"COD_ITEM_CTRC", 9}})) << "a fee";
    EXPECT_FALSE(asked({{"NF", "T"}}, "NF")) << "the other one is charged on the rest";
    EXPECT_TRUE(asked({{"COBRAR_POR_VOLUME", "T"}}, "NF")) << "of which they stay a part";

    MemoryTable dearest;
    Regra::Prepara(dearest);
    dearest.append({{"DESCRICAO", "VALOR"}, {"COD_ITEM_CTRC", 5}, {"NF", "T"}, {"VARIAVEL", "T"}, {"DIVISOR", 100},
                    {"FLAG", "="}});
    dearest.append({{"DESCRICAO", "VOLUME"}, {"COD_ITEM_CTRC", 4}, {"TIPO_MERCADORIA", "T"},
                    {"COBRAR_POR_VOLUME", "T"}, {"FLAG", "="}});
    EXPECT_THAT(Regra::Falhas(dearest).join(u'|'), Contem("VOLUME seria cobrado além de VALOR: "));
}

TEST_F(Tables, GoodsWhoseOwnPriceFreesThemOfTheGrisAreAskedAbout)
{
    const QVariantMap gris{{"DESCRICAO", "GRIS"}, {"COD_ITEM_CTRC", 3}, {"NF", "T"}, {"VARIAVEL", "T"},
                           {"DIVISOR", 100}, {"VALOR", "0,3"}};
    const auto asked = [&](const QVariantMap &own) { // beside a fee for chemicals
        MemoryTable rules;
        Regra::Prepara(rules);
        rules.append(gris);
        for (QVariantMap rule : {QVariantMap{{"COD_ITEM_CTRC", 8}, {"VALOR", 50}}, own}) {
            rule.insert({{"TIPO_MERCADORIA", "T"}, {"COD_TIPO_MERCADORIA", 4}});
            rules.append(rule);
        }
        return Regra::Falhas(rules).join(u'|').contains(u"GRIS não seria cobrado"_qs);
    };
    EXPECT_TRUE(asked({{"COD_ITEM_CTRC", 4}, {"PESO", "T"}, {"VALOR", 180}}));
    EXPECT_FALSE(asked(gris)) << "they have their own";
}

TEST_F(Tables, APercentageThatWouldBeChargedAsAFixedPriceIsAskedAbout)
{
    const auto asked = [](const QVariantMap &rule) {
        MemoryTable rules;
        Regra::Prepara(rules);
        rules.append(rule);
        return Regra::Falhas(rules).join(u'|').contains(u" seria cobrado em R$"_qs);
    };
    const auto with = [](QVariantMap more) {
        more.insert({{"COD_ITEM_CTRC", 3}, {"DESCRICAO", "GRIS"}});
        return more;
    };
    EXPECT_TRUE(asked(with({{"NF", "T"}, {"VALOR", "0,3"}, {"MARGEM_SEGURANCA", 5}})));
    EXPECT_TRUE(asked(with({{"NF", "T"}, {"VALOR", "0,3"}, {"INICIO", "0,01"}, {"FIM", 50000}})));
    EXPECT_TRUE(asked(with({{"NF", "T"}, {"VALOR", 4}})));
    EXPECT_TRUE(asked(with({{"VALOR", "0,3"}})));
    EXPECT_FALSE(asked(with({{"NF", "T"}, {"VALOR", "0,3"}, {"VARIAVEL", "T"}, {"DIVISOR", 100}})));
    EXPECT_FALSE(asked(with({{"NF", "T"}, {"VALOR", 4}, {"INICIO", "0,01"}, {"FIM", 500}}))) << "for small notas";
    EXPECT_FALSE(asked(with({{"PESO", "T"}, {"VALOR", 350}}))) << "whatever it weighs";
    EXPECT_FALSE(asked(with({{"TIPO_MERCADORIA", "T"}, {"VALOR", "0,3"}}))) << "for each piece";
    EXPECT_TRUE(asked(with({{"TIPO_MERCADORIA", "T"}, {"NF", "T"}, {"VALOR", "3"}})));
    EXPECT_FALSE(asked(with({{"FLAG", "E"}, {"CALCULA_NO_FINAL", "T"}, {"VALOR", "0,3"}, {"MASCARA", "%"}})));
    EXPECT_FALSE(asked(with({{"VALOR", 15}, {"MASCARA", "R$"}})));
    EXPECT_TRUE(asked(with({{"VALOR", 15}, {"MASCARA", "%"}}))) << "of the freight itself";
    EXPECT_TRUE(asked(with({{"PESO", "T"}, {"VARIAVEL", "T"}, {"DIVISOR", 100}, {"VALOR", 15}, {"MASCARA", "%"}})));
}

TEST_F(Tables, AHeavierCargoThatWouldCostMuchLessIsAskedAbout)
{
    // Beside 80,00 up to 100 kg.
    const auto asked = [](const QList<QVariantMap> &next) {
        MemoryTable rules;
        Regra::Prepara(rules);
        rules.append({{"COD_ITEM_CTRC", 4}, {"PESO", "T"}, {"INICIO", "0,01"}, {"FIM", 100}, {"VALOR", 80}});
        for (QVariantMap rule : next) {
            rule.insert({{"COD_ITEM_CTRC", 4}, {"PESO", "T"}, {"INICIO", "100,01"}});
            rules.append(rule);
        }
        return Regra::Falhas(rules).join(u'|');
    };
    const auto perTonne = [](int price, int least = 0) {
        return QVariantMap{{"DESCRICAO", "TONELADA"}, {"VARIAVEL", "T"}, {"DIVISOR", 1000}, {"VALOR", price},
                           {"MARGEM_SEGURANCA", least}};
    };
    const QString costs = ": 100,01 kg custariam %1, e 100,00 kg 80,00";
    EXPECT_EQ(asked({perTonne(600)}), "TONELADA" + costs.arg("60,01") +
                                          " (o preço é do peso todo; para cobrar só o excedente, falta um valor por "
                                          "faixa de 20,00)");
    EXPECT_EQ(asked({{{"FIM", 200}, {"VALOR", 9}}}), costs.arg("9,00")) << "for 90,00";
    EXPECT_THAT(asked({{{"VALOR", 80}}, perTonne(4)}), Contem("1.000 kg custariam 4,00")) << "an express, for a kilo";
    EXPECT_EQ(asked({{{"VALOR", 80}}, perTonne(6)}), "") << "gravel";
    EXPECT_EQ(asked({perTonne(600, 80)}), "");
    EXPECT_EQ(asked({perTonne(790)}), "");
    EXPECT_EQ(asked({{{"VALOR", 20}}, perTonne(600)}), "") << "0,60 for each kilo above 100";
    QVariantMap compared = perTonne(600);
    compared["FLAG"] = "=";
    EXPECT_EQ(asked({{{"DESCRICAO", "TONELADA"}, {"VALOR", 20}, {"FLAG", "="}}, compared}),
              "TONELADA" + costs.arg("60,01") + " (com Comparar Igualdade, só o maior dos preços é cobrado)");
    EXPECT_EQ(asked({}), "");
}

TEST_F(Tables, ATaxThatWouldBeEmbeddedInNothingIsAskedAbout)
{
    const auto asked = [](int item, const char *flag, const char *option = "PESO") {
        MemoryTable rules;
        Regra::Prepara(rules);
        rules.append({{"DESCRICAO", "FRETE"}, {"COD_ITEM_CTRC", 4}, {"FLAG", flag}, {option, "T"}});
        rules.append({{"DESCRICAO", "ICMS"}, {"COD_ITEM_CTRC", item}, {"FLAG", "E"}, {"CALCULA_NO_FINAL", "T"}});
        return !Regra::Falhas(rules).filter("ICMS: não seria embutido em").isEmpty();
    };
    EXPECT_FALSE(asked(4, ""));
    EXPECT_TRUE(asked(9, "")) << "an item of its own";
    EXPECT_TRUE(asked(4, "=")) << "compared after it";
    EXPECT_FALSE(asked(4, "=", "TIPO_MERCADORIA"));
    EXPECT_TRUE(asked(4, "", "COBRAR_SEMPRE"));
    EXPECT_TRUE(asked(4, "", "FRETE_FINAL")) << "the price of the whole trip";
}

TEST_F(Tables, OneOfSeveralRoutesThatAColleaguePricesMeanwhileIsAskedAbout)
{
    const auto form = abre("TfrmCadTabela");
    form->BtEditar.click();
    form->btnEditar2.click();
    press(*form, "btnInsereRota");
    press(*form, "btnSelecionaTodas");
    form->findChild<Query *>("qrRegraPadrao")->locate("DESCRICAO", "FRETE PESO POR TONELADA");
    type(*form, "edtInicio", "0,01");
    type(*form, "edtValor", "150");
    press(*form, "btnInserreRegra");
    banco.execute("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, COD_ITEM_CTRC, "
                  "DESCRICAO, INICIO, VALOR, PESO, NF, TIPO_MERCADORIA) "
                  "values (500, 0, 2, 4, 'FRETE PESO POR TONELADA', 0.01, 140, 'T', 'F', 'F')");
    EXPECT_FALSE(form->BtGravarClick());
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("POR TONELADA, a partir de 0,01, seria cobrado duas vezes"));
}

TEST_F(Tables, TheTaxIsEmbeddedTwiceOnlyWhenMeant)
{
    for (const QString embute : {"F", "T"}) {
        banco.execute("update PARAMETROS_CTRC set IMBUTIR_ICMS = :embute", {{"embute", embute}});
        dados.tbParametro_CTRC.reopen();
        disse.clear();
        const auto form = comIcmsEmbutido(12);
        EXPECT_EQ(form->BtGravarClick(), embute == "F");
        EXPECT_EQ(disse.last().contains("O ICMS seria embutido duas vezes"), embute == "T");
        banco.execute("delete from TABELA_COMPOSICAO");
    }
}

TEST_F(Tables, TheTaxOfOneRouteIsNotEmbeddedInAnotherUnasked)
{
    banco.execute("insert into IMPOSTOS_REGRAS (COD_IMPOSTO_REGRA, COD_IMPOSTO, COD_ROTA, CONTRIBUINTE, ALIQUOTA) "
                  "select COD_ROTA, 1, COD_ROTA, 'T', iif(COD_ROTA = 1, 12, 7) from ROTA");
    const auto form = comIcmsEmbutido(15);
    EXPECT_FALSE(form->BtGravarClick());
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("ICMS: não é de 15 % a alíquota de CAMPINAS - LONDRINA\r\n"));
    press(*form, "btnRetiraTodas");
    dynamic_cast<TfrmTabelaComRegras &>(*form).cdsRotasDisponiveis.locate("Cod_Rota", 1);
    press(*form, "btnSelecionaRota");
    EXPECT_TRUE(form->BtGravarClick()) << "12 %, without the presumed credit: " << qPrintable(disse.last());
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

TEST_F(Tables, WhatWasGivenUpInOneTableIsNotAskedAboutInTheNext)
{
    banco.execute("insert into TABELA (COD_TABELA, DESCRICAO) values (5, 'ESPECIAL')");
    for (const int key : {500, 501, 502}) // the second one's counts twice, as it is meant to
        banco.execute("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, COD_ITEM_CTRC, "
                      "DESCRICAO, VALOR) values (:chave, :tabela, 1, 4, 'GRIS', 1)",
                      {{"chave", key}, {"tabela", key == 500 ? 0 : 5}});
    const auto form = abre("TfrmCadTabela");
    form->Localiza("COD_TABELA", 0);
    form->BtEditar.click();
    form->btnEditar2.click();
    disse.answer(Message::Answer::Yes);
    press(*form, "btnApagaRegra");
    form->BtCancelar.click();
    EXPECT_EQ(rules().size(), 3);

    form->Localiza("COD_TABELA", 5);
    form->btnEditar2.click();
    digita(*form, {{"DESCRICAO", "DA SAFRA"}});
    disse.clear();
    EXPECT_TRUE(form->BtGravarClick()) << qPrintable(disse.last());
}

TEST_F(Tables, AProposedPriceCountsOnceTheCursorHasGoneToIt)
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

    press(*form, "btnInsereRegra");
    kinds.locate("DESCRICAO", "GRIS");
    QTest::keyClick(&parte<Grid>(*form, "grdRegrasPadrao"), Qt::Key_Return);
    QCoreApplication::processEvents();
    QTest::keyClick(form->focusWidget(), Qt::Key_F5);
    EXPECT_THAT(rules(), ElementsAre("1 DESPACHO 0.00-0.00 25.0000", "1 GRIS 0.00-0.00 0.3000"));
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
    prepared.first();
    press(*form, "btnExlcuiRegra");
    addFee();
    EXPECT_EQ(disse.last(), "Esta regra não pode ser cadastrada mais de uma vez na mesma rota");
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
    EXPECT_EQ(refused(), "O intervalo inicial não pode ser menor que o intervalo final");
    form.edtInicio.clear();
    EXPECT_EQ(refused(), "Não é possível cadastrar um intervalo com o início igual a zero");
    form.edtInicio.setValue("10");
    form.edtFim.clear();
    EXPECT_EQ(refused(), "Não é possivel cadastar um regra com intervalos sem informar a relação");
    form.rdgRelacao.setIndex(1);
    EXPECT_EQ(refused(), "O valor para a ordem de impressão não é ");
    form.edtOrdem.setValue(3);
    form.rdbVariavel.setChecked(true);
    EXPECT_EQ(refused(), "Informe o divisor da regra variável");
    form.edtDivisor.setValue(1000);
    EXPECT_EQ(refused(), "");
    EXPECT_EQ(form.result(), QDialog::Accepted);
}

TEST_F(RuleDialog, WhatIsCalculatedAtTheEndIsNotAddedOnceMore)
{
    const QString always = "Com a opção Sempre Cobrar, o Valor Mínimo seria somado a cada frete,",
                  whole = "Valor Mínimo e Embutir ICM são do frete todo, e não de um tipo de mercadoria.",
                  goods = "Com a opção Calcular no Final, o valor seria cobrado também dos fretes";
    const struct { const char *flag, *option; QString answer; } cases[] = {
        {"M", "COBRAR_SEMPRE", always}, {"M", "TIPO_MERCADORIA", whole}, {"M", "CALCULA_NO_FINAL", ""},
        {"E", "COBRAR_SEMPRE", always}, {"E", "TIPO_MERCADORIA", whole}, {"E", "CALCULA_NO_FINAL", ""},
        {"", "COBRAR_SEMPRE", ""},      {"", "TIPO_MERCADORIA", goods},  {"", "CALCULA_NO_FINAL", ""}};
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
    const struct { const char *from, *to, *answer; } cases[] = {
        {"100,01", "200", ""},
        {"50", "150", "O início informado está em uma faixa de intervalo cadastrado"},
        {"0,01", "50", "O intervalo informado já esta cadastrado"},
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
    disse.clear();
    TfrmRegraTabela byValue(prepared);
    byValue.edtItemCtrc.setValue(4);
    byValue.rdgRelacao.setIndex(2);
    EXPECT_EQ(byValue.edtInicio.text(), "0,00") << "the notas' value has no bands yet";
    fill(byValue, "0,01", "500", 2);
    EXPECT_EQ(disse.last(), "");
    TfrmRegraTabela shoes(prepared);
    shoes.edtItemCtrc.setValue(4);
    shoes.rdgBase.setValue("T");
    shoes.edtTipoMercadoria.setValue(1);
    EXPECT_EQ(shoes.edtInicio.text(), "0,00") << "nor has the number of any goods";
    EXPECT_EQ(shoes.edtDescricao.text(), "FRETE PESO " + shoes.edtTipoMercadoria.text());
    fill(shoes, "1", "50", 0);
    EXPECT_EQ(disse.last(), "");
}

TEST_F(RuleDialog, KeepsWhatItDoesNotShow)
{
    prepared.append({{"COD_ITEM_CTRC", 4}, {"DESCRICAO", "A"}, {"VALOR", "13,574"}, {"ORDEM", 1},
                     {"CALCULA_NO_FINAL", "T"}, {"REFERENCIA_CALCULO", 5}, {"ORDEM_CALCULO", 2}, {"FLAG", "E"}});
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
              "Não é possível cadastrar uma regra para FRETE FINAL");
    EXPECT_EQ(save({{"RELACAO", "P"}, {"VARIAVEL", "T"}}), "Informe o tipo de cálculo para a regra variável");
    EXPECT_EQ(save({{"DIVISOR", 1000}, {"TIPO_MERCADORIA", "T"}}), "É necessário informar o tipo de mercadoria");
    EXPECT_EQ(save({{"RELACAO", "-"}}), "É necessário informar o tipo de mercadoria")
        << "so much for each pallet, all in";
    digita(*form, {{"RELACAO", "P"}});
    EXPECT_EQ(save({{"TIPO_MERCADORIA", "F"}, {"FLAG", "M"}}), "Para uma regra indicada como Valor Mínimo ");
    EXPECT_EQ(save({{"CALCULA_NO_FINAL", "T"}}), "");
    EXPECT_EQ(banco.value("select PESO || NF || TIPO_MERCADORIA || DIVISOR "
                          "from TABELA_REGRA_PADRAO where DESCRICAO = 'SEGURO'"),
              "TFF1000");

    form->btnEditar2.click();
    EXPECT_EQ(save({{"RELACAO", "-"}, {"RELACAO", "P"}}), "");
    EXPECT_EQ(banco.value("select VARIAVEL || DIVISOR from TABELA_REGRA_PADRAO where DESCRICAO = 'SEGURO'"), "T1000");

    form->btnEditar2.click();
    EXPECT_EQ(save({{"RELACAO", "-"}, {"FRETE_FINAL", "F"}, {"MOSTRA_INTERVALO", "T"}}),
              "Para cadastrar regras com possibilidade de informar intervalos");
    banco.execute("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, DESCRICAO) values (1, 'SEGURO')");
    EXPECT_EQ(save({{"MOSTRA_INTERVALO", "F"}}), "As tabelas que já têm esta regra continuam a calcular como antes.");
    EXPECT_EQ(banco.value("select PESO || VARIAVEL || coalesce(DIVISOR, '-') "
                          "from TABELA_REGRA_PADRAO where DESCRICAO = 'SEGURO'"),
              "FF-");
}

TEST_F(Tables, RulesArePrintedInTheOrderOfTheirDescriptions)
{
    for (const char *rule : {"1, 'GRIS', null", "2, 'FRETE', 4", "3, 'TAXA', 4", "4, 'GRIS', null"})
        banco.execute(QStringLiteral("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, DESCRICAO, ORDEM) "
                                     "values (%1)").arg(rule));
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
