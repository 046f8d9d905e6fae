#include "relatorios.h"

#include "app/relatorios/EditorRelatorio.h"
#include "app/relatorios/Modelos.h"
#include "base/atend.h"

using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

namespace {

struct ListaDeClientes : TfrmEditorRelatorio // by their names
{
    ListaDeClientes()
    {
        Campos.escolheTabela("CLIENTE");
        Campos.marca("RAZAOSOCIAL", true);
    }
};

class Editor : public Relatorios
{
protected:
    Editor()
    {
        for (const auto &[codigo, nome, cidade] :
             {std::tuple{1, "Aurora", "ITU"}, {2, "Linhas", "ITU"}, {3, "Serra", "LINS"}})
            insere("CLIENTE", {{"COD_CLIENTE", codigo},
                               {"CNPJ", codigo},
                               {"RAZAOSOCIAL", nome},
                               {"ENDERECO_ENTREGA_CIDADE", cidade}});
    }
    static TemplateElement &elemento(TfrmEditorRelatorio &editor, const char *nome)
    {
        return *editor.Relatorio.modelo()->root().find(nome);
    }
};

// The way of a clerk, from an empty page to the menu.
TEST_F(Editor, AListIsMadeStoredAndRunFromTheMenu)
{
    ListaDeClientes editor;
    editor.Campos.marca("CNPJ", true);
    editor.Campos.marca("CNPJ", false);
    editor.Campos.filtra("ENDERECO_ENTREGA_CIDADE");
    parte<Edit>(editor.Campos, "valor0").setText("itu");
    editor.Campos.aplica();
    editor.Campos.ordena("RAZAOSOCIAL");
    EXPECT_EQ(editor.edtTitulo.text(), "Clientes");
    EXPECT_TRUE(editor.lblErro.text().isEmpty()) << editor.lblErro.text().toStdString();

    ModalScript user;
    user.then<TfrmTelaComum>([](auto &name) { name.BtGravar.click(); }); // it proposes the title
    user.then<TFrModeloCadastro>([](auto &entry) { entry.BtGravar.click(); });
    editor.btnMenu.click();
    EXPECT_TRUE(editor.Relatorio.gravado());
    dados.qrRelatorioNoSistema.reopen();
    ASSERT_TRUE(dados.qrRelatorioNoSistema.locate("DESCRICAO", "Clientes"));
    ImprimeRelatorioModelo(dados.qrRelatorioNoSistema.string("NOME"));
    ASSERT_EQ(mostrados.size(), 1u);
    EXPECT_THAT(impresso(0),
                AllOf(HasSubstr("Aurora"), HasSubstr("Linhas"), Not(HasSubstr("Serra")), Not(HasSubstr("CNPJ"))));

    // Opened again, it is the same list; once it asks for a customer, so does its entry in the menu.
    TfrmEditorRelatorio again("Clientes");
    EXPECT_EQ(parte<Edit>(again.Campos, "valor0").text(), "itu");
    again.Campos.filtra("RAZAOSOCIAL");
    parte<ComboBox>(again.Campos, "comparacao1").setText("é o escolhido ao imprimir");
    again.BtGravar.click();
    EXPECT_EQ(dados.IB_Frelvano.value("select USA_PARAMETRO || CAMPO_TABELA_PESQUISA from RELATORIO_SISTEMA"),
              "TCOD_CLIENTE");
    EXPECT_EQ(dados.IB_Frelvano.value("select count(*) from RB_ITEM where NAME = 'Clientes'").toInt(), 1);
}

TEST_F(Editor, GroupsHaveTheirOwnTotals)
{
    ListaDeClientes editor;
    editor.Campos.ordena("ENDERECO_ENTREGA_CIDADE");
    const QString plain = editor.Relatorio.texto();
    editor.Campos.agrupa(true);
    editor.Visualiza();
    ASSERT_EQ(mostrados.size(), 1u) << editor.lblErro.text().toStdString();
    const QString text = QString::fromStdString(impresso());
    EXPECT_LT(text.indexOf("ITU"), text.indexOf("Aurora"));
    EXPECT_LT(text.indexOf("Linhas"), text.indexOf("LINS"));
    EXPECT_LT(text.indexOf("LINS"), text.indexOf("Serra"));
    EXPECT_TRUE(text.contains("Quantidade 3"));
    editor.Campos.marca("RAZAOSOCIAL", false); // to tick another one
    EXPECT_EQ(editor.lblErro.text(), "");
    editor.btnDesfazer.click();
    editor.Campos.agrupa(false);
    editor.btnDesfazer.click();
    editor.btnDesfazer.click();
    EXPECT_EQ(editor.Relatorio.texto(), plain);
}

// Two bills of one invoice don't make twice its amount.
TEST_F(Editor, OnlyTheListsOwnAmountsAreAddedUp)
{
    banco.execute("insert into DUPLICATA (COD_DUPLICATA, COD_FILIAL, VALOR) values (5, 1, 70)");
    for (int bill : {900, 901})
        banco.execute("insert into CTRC (CODIGO, COD_FILIAL, COD_DUPLICATA, COD_FILIAL_DUPLICATA, VALOR_TOTAL) "
                      "values (:codigo, 1, 5, 1, 33)",
                      {{"codigo", bill}});
    TfrmEditorRelatorio editor;
    editor.Campos.escolheTabela("CTRC");
    for (const char *field : {"VALOR_TOTAL", "COD_DUPLICATA.VALOR"}) editor.Campos.marca(field, true);
    editor.Visualiza();
    ASSERT_EQ(mostrados.size(), 1u) << editor.lblErro.text().toStdString();
    EXPECT_THAT(impresso(), AllOf(HasSubstr("66,00"), HasSubstr("70,00"), Not(HasSubstr("140,00"))));
}

TEST_F(Editor, WhatIsDraggedMovesAndEveryStepCanBeTakenBack)
{
    modelo("FICHA", R"(<report><data name="Dados">select RAZAOSOCIAL from CLIENTE order by 1</data>
  <detail height="10"><text name="a" x="5" w="50%" field="RAZAOSOCIAL"/><text name="b" w="40">Oi</text></detail>
  <table data="Dados"><column name="c" field="RAZAOSOCIAL">A</column><column name="d" w="20">B</column></table>
</report>)");
    TfrmEditorRelatorio editor("FICHA");
    const QString before = editor.Relatorio.texto();
    const auto choose = [&](const char *name) {
        const TemplateElement &element = elemento(editor, name);
        emit editor.folha.clicou(element.line(), element.column());
    };
    choose("b"); // stood right of the other one, wherever that was
    emit editor.folha.arrastou({2, 1.5});
    EXPECT_GT(elemento(editor, "b").get(u"x").toDouble(), 90);
    EXPECT_EQ(elemento(editor, "b").get(u"y"), "1.5");
    emit editor.folha.esticou({-10, 0});
    EXPECT_EQ(elemento(editor, "b").get(u"w"), "30");
    choose("c");
    const TemplateElement &target = elemento(editor, "d");
    emit editor.folha.soltouSobre(target.line(), target.column());
    EXPECT_EQ(elemento(editor, "d").parent()->children().front()->get(u"name"), "d");
    EXPECT_EQ(editor.Relatorio.escolhido()->get(u"name"), "c") << "stays chosen";
    editor.btnApagar.click();
    EXPECT_FALSE(editor.Relatorio.modelo()->root().find("c"));
    for (int i = 0; i < 4; ++i) editor.btnDesfazer.click();
    EXPECT_EQ(editor.Relatorio.texto(), before);
    EXPECT_FALSE(editor.btnDesfazer.isEnabled());
    for (int i = 0; i < 4; ++i) editor.btnRefazer.click();
    EXPECT_FALSE(editor.Relatorio.modelo()->root().find("c"));
}

TEST_F(Editor, TotalsThatAreDraggedStayWhereTheyAre)
{
    ListaDeClientes editor;
    const QString before = editor.Relatorio.texto();
    const TemplateElement &totals = *editor.Relatorio.modelo()->root().child(u"totals");
    emit editor.folha.clicou(totals.line(), totals.column());
    emit editor.folha.arrastou({2, 1});
    emit editor.folha.esticou({5, 0});
    EXPECT_EQ(editor.Relatorio.texto(), before);
}

TEST_F(Editor, WhatWasTypedLastIsStored)
{
    ListaDeClientes editor;
    editor.Campos.filtra("ENDERECO_ENTREGA_CIDADE");
    const TemplateElement &column = *editor.Relatorio.modelo()->root().child(u"table")->children().front();
    emit editor.folha.clicou(column.line(), column.column());
    editor.findChild<QTableWidget *>("propriedades")->item(0, 1)->setText("Quem");
    parte<Edit>(editor.Campos, "valor0").setText("LINS");
    ModalScript user;
    user.then<TfrmTelaComum>([](auto &name) { name.BtGravar.click(); });
    editor.BtGravar.click();
    EXPECT_THAT(Modelos::Texto("Clientes"), Contem(">Quem<"));
    EXPECT_THAT(Modelos::Texto("Clientes"), Contem("'LINS'"));
}

TEST_F(Editor, AFilterMayBeTypedAsInOtherWindows)
{
    ListaDeClientes editor;
    const struct
    {
        const char *field, *typed, *sql;
    } cases[] = {
        {"DATA_CAD", "31/12", "CLIENTE.DATA_CAD = '31.12.20"},
        {"CNPJ", "12.345.678/0001-95", "containing '12345678000195'"},
        {"CNPJ", "12.345.678", "containing '12345678'"},
        {"ENDERECO_ENTREGA_CEP", "01310-100", "= '01310100'"},
    };
    int line = 0;
    for (const auto &[field, typed, sql] : cases) {
        editor.Campos.filtra(field);
        parte<Edit>(editor.Campos, "valor" + QString::number(line++)).setText(typed);
        editor.Campos.aplica();
        EXPECT_THAT(editor.Relatorio.texto(), Contem(sql));
    }
}

TEST_F(Editor, TheArrowsGoThroughAFiltersComparisonsAndNotThroughTheTables)
{
    ListaDeClientes editor;
    editor.Campos.filtra("RAZAOSOCIAL");
    editor.show();
    parte<ComboBox>(editor.Campos, "comparacao0").setFocus();
    for (int i = 0; i < 3; ++i) {
        QTest::keyClick(editor.focusWidget(), Qt::Key_Down);
        QCoreApplication::processEvents();
    }
    auto &comparison = parte<ComboBox>(editor.Campos, "comparacao0");
    EXPECT_EQ(comparison.text(), "é diferente de");
    EXPECT_THAT(editor.Relatorio.texto(), Contem("RAZAOSOCIAL"));
    comparison.showPopup();
    QTest::keyClick(comparison.view(), Qt::Key_Up);
    QTest::keyClick(comparison.view(), Qt::Key_Tab);
    EXPECT_EQ(editor.focusWidget()->objectName(), "valor0") << "on from the open list";
}

TEST_F(Editor, AFilterThatCantBeTakenIsToldAndNothingIsShownWithoutIt)
{
    ListaDeClientes editor;
    editor.Campos.filtra("DATA_CAD");
    parte<Edit>(editor.Campos, "valor0").setText("31/11/2026");
    editor.Visualiza();
    EXPECT_FALSE(editor.Grava());
    EXPECT_TRUE(mostrados.empty());
    EXPECT_EQ(disse.last(), "\"31/11/2026\" não é um valor válido para Data de cadastro.");
    editor.Campos.marca("CNPJ", true);
    EXPECT_TRUE(editor.Campos.findChild<QWidget *>("valor0")) << "stays to be mended";
    editor.Campos.ordena("CNPJ");
    editor.Campos.agrupa(true);
    editor.Campos.escolheTabela("ROTA");
    EXPECT_FALSE(editor.Campos.findChild<QWidget *>("valor0")) << "of another table";
    editor.Campos.marca("DESCRICAO", true);
    EXPECT_EQ(editor.Campos.termina() + editor.lblErro.text(), "");
}

// A report made before an upgrade.
TEST_F(Editor, AColumnThatTheDatabaseNoLongerHasCanBeTakenOff)
{
    modelo("ANTIGO", R"(<report><data name="Dados">select CLIENTE.RAZAOSOCIAL, CLIENTE.ANDAR from CLIENTE</data>
  <table data="Dados"><column field="RAZAOSOCIAL">A</column><column name="b" field="ANDAR">B</column></table>
</report>)");
    TfrmEditorRelatorio editor("ANTIGO");
    EXPECT_THAT(editor.lblErro.text(), Contem("CLIENTE.ANDAR"));
    editor.Relatorio.escolhe(&elemento(editor, "b"));
    editor.btnApagar.click();
    EXPECT_EQ(editor.lblErro.text(), "");
    editor.btnDesfazer.click();
    EXPECT_THAT(editor.Relatorio.texto(), Contem("ANDAR"));
}

TEST_F(Editor, WhatIsPutBesideAGroupsTitleStandsOnThePaper)
{
    ListaDeClientes editor;
    editor.Campos.ordena("ENDERECO_ENTREGA_CIDADE");
    editor.Campos.agrupa(true);
    const QString before = editor.Relatorio.texto();
    Template &text = *editor.Relatorio.modelo();
    editor.Relatorio.escolhe(text.root().child(u"group")->child(u"band")->child(u"text"));
    editor.Insere("barcode");
    ASSERT_TRUE(editor.folha.aparencia());
    EXPECT_LE(editor.folha.foraDaFolha(), 0);
    editor.btnDesfazer.click();
    EXPECT_EQ(editor.Relatorio.texto(), before) << "one step";
}

// On a new page, as it comes from the SQL console.
TEST_F(Editor, AQueryOfOnesOwnShowsTheColumnsThatAreTicked)
{
    TfrmEditorRelatorio editor;
    editor.Relatorio.muda([](Template &text) {
        text.root().child(u"data")->setText(
            "select CNPJ, count(*) * 7.5 as \"Vl. d'água: total\" from CLIENTE group by 1; -- todos");
    });
    EXPECT_EQ(editor.lblErro.text(), "");
    const auto trees = editor.Campos.findChildren<QTreeWidget *>();
    const auto own = std::ranges::find_if(trees, [](QTreeWidget *tree) { return tree->topLevelItemCount() == 2; });
    ASSERT_NE(own, trees.end());
    for (const int column : {0, 1}) {
        (*own)->topLevelItem(column)->setCheckState(0, Qt::Checked);
        QCoreApplication::processEvents();
    }
    EXPECT_EQ(editor.lblErro.text(), "");
    editor.Visualiza();
    EXPECT_THAT(impresso(), AllOf(HasSubstr("Vl. d'água: total"), HasSubstr("22,5"))); // and its sum
}

// While it is typed the rest of it is still missing.
TEST_F(Editor, AQueryThatNeverEndsIsStopped)
{
    Amostra::paciencia = std::chrono::milliseconds(200);
    const AtEnd usual([before = Amostra::paciencia] { Amostra::paciencia = before; });
    TfrmEditorRelatorio editor;
    editor.Relatorio.muda([](Template &text) {
        text.root().child(u"data")->setText("select sum(A.RDB$FIELD_ID) TOTAL from RDB$RELATION_FIELDS A, "
                                            "RDB$RELATION_FIELDS B, RDB$RELATION_FIELDS C, RDB$RELATION_FIELDS D");
    });
    editor.Campos.marca("TOTAL", true);
    EXPECT_EQ(editor.lblErro.text(), "");
    EXPECT_THAT(editor.lblAmostra.text(), Contem("demora demais"));
    editor.Visualiza(); // asks, and the usual answer is no
    EXPECT_TRUE(mostrados.empty());
}

TEST_F(Editor, WhoSavesSecondIsToldOfTheFirst)
{
    modelo("FICHA", "<report title=\"A\"/>");
    TfrmEditorRelatorio ana("FICHA"), bruno("FICHA");
    ana.edtTitulo.setText("Ana");
    EXPECT_TRUE(ana.Grava());
    bruno.edtTitulo.setText("Bruno");
    disse.answer(Message::Answer::No);
    EXPECT_FALSE(bruno.Grava());
    EXPECT_THAT(disse.last(), Contem("alterado por outro usuário"));
    EXPECT_THAT(Modelos::Texto("FICHA"), Contem("Ana"));
    disse.answer(Message::Answer::Yes);
    EXPECT_TRUE(bruno.Grava());
    EXPECT_TRUE(bruno.Grava()) << "asked once";
    EXPECT_THAT(Modelos::Texto("FICHA"), Contem("Bruno"));
}

TEST_F(Editor, MistakesAreShownWithTheirPlaceAndStayAsTyped)
{
    modelo("FICHA", "<report/>");
    TfrmEditorRelatorio editor("FICHA");
    const struct
    {
        const char *text, *place;
    } cases[] = {
        {"<report>\n  <band>\n</report>", "linha 3, coluna 1"},
        {"<report>\n  <band heigth=\"4\"/>\n</report>", "linha 2"},
        {"<report>\n  <data name=\"D\">\n    select RAZAOSOCIAL,\n      RAZAO from CLIENTE\n  </data>\n</report>",
         "linha 4, coluna 7"},
        {"<report>\n  <data name=\"D\">delete from CLIENTE</data>\n</report>", "linha 2, coluna 3"},
        {"<report>\n  <data name=\"D\">select CNPJ from CLIENTE</data>\n  <detail><text field=\"CEP\"/></detail>\n"
         "</report>",
         "linha 3, coluna 11"},
    };
    for (const auto &c : cases) {
        editor.Relatorio.escreve(c.text);
        EXPECT_THAT(editor.lblErro.text().toStdString(), HasSubstr(c.place)) << c.text;
        EXPECT_EQ(editor.edtTexto.text(), c.text);
        EXPECT_FALSE(editor.lblErro.isHidden());
    }
    editor.BtGravar.click(); // asks, and the usual answer is no
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("linha 3, coluna 11"));
    EXPECT_EQ(Modelos::Texto("FICHA"), "<report/>");
    disse.answer(Message::Answer::Cancel);
    editor.BtCancelar.click();
    EXPECT_EQ(disse.last(), "Deseja salvar as alterações do relatório?");
}

} // namespace
