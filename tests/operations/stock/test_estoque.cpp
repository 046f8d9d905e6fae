// The stock is its entries less its issues, whatever is refused or given up.
#include "../../app/programa.h"

#include "app/forms/ModeloRelatorio.h"
#include "operations/stock/MovimentoEstoque.h"

namespace {

using enum Message::Answer;
using testing::HasSubstr;

struct Estoque : Programa
{
    ModalScript modal;

    Estoque()
    {
        banco.execute("insert into FORNECEDOR (CNPJ, RAZAO_SOCIAL) values ('90720002000148', 'PNEUS SA')");
        banco.execute("insert into PRODUTO_ESTOQUE (COD_PRODUTO, DESCRICAO, ESTOQUE_MINIMO) values (1, 'PNEU', 8)");
        banco.execute("insert into PRODUTO_ESTOQUE (COD_PRODUTO, DESCRICAO, ESTOQUE_MINIMO) values (2, 'OLEO', 8)");
    }
    static std::unique_ptr<TfrmMovimentoEstoque> begin(Movimento kind)
    {
        const bool entry = kind == Movimento::Entrada;
        auto form = FormRegistry::create<TfrmMovimentoEstoque>(entry ? "TfrmCadEstoqueEntrada" : "TfrmEstoqueSaida");
        form->BtInserir.click();
        parte<Edit>(*form, entry ? "edtCnpj" : "edtSolicitante").setText(entry ? "90.720.002/0001-48" : "OFICINA");
        return form;
    }
    struct Line
    {
        int product;
        Money quantity, price = 10;
    };
    void add(TfrmMovimentoEstoque &form, const QList<Line> &lines)
    {
        modal.then<TfrmItensEstoque>([=](TfrmItensEstoque &dialog) {
            for (const Line &line : lines) {
                dialog.edtCodProduto.setValue(line.product);
                dialog.edtUnidade.setText("UN");
                dialog.edtQuantidade.setMoney(line.quantity);
                dialog.edtValorUnitario.setMoney(line.price);
                (&line == &lines.last() ? dialog.BtGravar : dialog.btnInclui).click(); // "Ok" takes it in, too
            }
            if (dialog.result() == QDialog::Accepted) return;
            dialog.edtCodProduto.clear(); // the last one was refused
            dialog.BtGravar.click();
        });
        form.btnAdd.click();
    }
    QString stock()
    {
        return banco
            .value("select list(cast(Q as integer), ' ') from "
                   "(select ESTOQUE_ATUAL as Q from PRODUTO_ESTOQUE order by COD_PRODUTO)")
            .toString();
    }
};

TEST_F(Estoque, FollowsWhatIsSavedChangedAndDeleted)
{
    auto entry = begin(Movimento::Entrada);
    EXPECT_FALSE(entry->BtGravarClick());
    EXPECT_EQ(disse.last(), "Nenhum item foi inserido");
    add(*entry, {{1, 5}, {2, 4}, {2, 1, 11}});
    EXPECT_EQ(disse.last(), "Não é permitido lançar um mesmo item com valor unitário diferente");
    add(*entry, {{1, 3, 12}}); // all of them have the new price
    EXPECT_EQ(parte<Edit>(*entry, "edtCnpj").property("label").toString(), "CNPJ");
    ASSERT_TRUE(entry->BtGravarClick());
    EXPECT_EQ(entry->cdsItens.integer("COD_PRODUTO"), 1) << "the marked one, not the last one";
    EXPECT_EQ(stock(), "8 4");
    EXPECT_EQ(banco.value("select count(*) from ITEM_ESTOQUE_ENTRADA"), 2);

    auto issue = begin(Movimento::Saida);
    add(*issue, {{2, 10}, {99, 1}});
    EXPECT_EQ(disse.last(), u"Produto não encontrado"_qs);
    ASSERT_TRUE(issue->BtGravarClick());
    EXPECT_EQ(stock(), "8 -6");

    auto report = FormRegistry::create<TfrmModeloRelatorio>("TfrmRelatProduto");
    parte<RadioGroup>(*report, "rdgEstoque").setIndex(1);
    for (const auto &[kind, total] :
         {std::pair{0, "Total de produtos: 1"}, {1, "Valor Total: 40,00"}, {2, "Total: 10,00"}}) {
        parte<RadioGroup>(*report, "rdgTipo").setIndex(kind);
        report->BtGravar.click();
        EXPECT_THAT(recolheImpressos(), HasSubstr(total));
    }
    banco.execute("update PRODUTO_ESTOQUE set ESTOQUE_MAXIMO = 0"); // as a register leaves it that names none
    parte<RadioGroup>(*report, "rdgEstoque").setIndex(2);
    report->BtGravar.click();
    EXPECT_EQ(recolheImpressos(), "") << "none is above it";
    // Its stock was cleared.
    banco.execute("insert into PRODUTO_ESTOQUE values (3, null, 'FILTRO', 8, null, null, null)");
    parte<RadioGroup>(*report, "rdgEstoque").setIndex(1);
    parte<RadioGroup>(*report, "rdgTipo").setIndex(0);
    report->BtGravar.click();
    EXPECT_THAT(recolheImpressos(), HasSubstr("FILTRO"));
    banco.execute("delete from PRODUTO_ESTOQUE where COD_PRODUTO = 3");

    for (const bool saved : {false, true}) {
        entry->btnEditar2.click();
        disse.answer(Yes);
        entry->btnExcluiItem.click();
        add(*entry, {{2, 2}});
        (saved ? entry->BtGravar : entry->BtCancelar).click();
        EXPECT_EQ(stock(), saved ? "0 -4" : "8 -6");
    }
    disse.answer(Yes);
    ASSERT_TRUE(issue->BtExcluirClick());
    EXPECT_EQ(stock(), "0 6");
}

TEST_F(Estoque, FuelIsBookedToTheMillilitreAtItsPumpPrice)
{
    auto entry = begin(Movimento::Entrada);
    add(*entry, {{2, *Money::fromPlain("42.125"), *Money::fromPlain("5.899")}});
    ASSERT_TRUE(entry->BtGravarClick());
    EXPECT_EQ(banco.value("select QUANTIDADE || ' ' || VALOR_UNITARIO from ITEM_ESTOQUE_ENTRADA"), "42.1250 5.8990");
}

TEST_F(Estoque, AProductStaysAsLongAsItHasMovements)
{
    auto entry = begin(Movimento::Entrada);
    add(*entry, {{2, 4}});
    ASSERT_TRUE(entry->BtGravarClick());
    auto product = abre("TfrmCadProduto");
    product->Localiza("COD_PRODUTO", 2);
    disse.answer(Yes);
    EXPECT_FALSE(product->BtExcluirClick());
    EXPECT_TRUE(disse.last().startsWith("Não é possível excluir este registro"));
    disse.answer(Yes);
    ASSERT_TRUE(entry->BtExcluirClick());
    disse.answer(Yes);
    EXPECT_TRUE(product->BtExcluirClick());
}

TEST_F(Estoque, StaysAsItWasWhenAColleagueHoldsOneOfTheProducts)
{
    auto entry = begin(Movimento::Entrada);
    add(*entry, {{1, 5}, {2, 4}});
    const auto refused = [&](const std::function<bool()> &attempt) {
        TransactionGuard colleague(banco.connection);
        banco.execute("update PRODUTO_ESTOQUE set OBS = 'X' where COD_PRODUTO = 2");
        return !attempt();
    };
    EXPECT_TRUE(refused([&] { return entry->BtGravarClick(); }));
    EXPECT_EQ(stock(), "0 0");
    ASSERT_TRUE(entry->BtGravarClick());
    EXPECT_EQ(stock(), "5 4");

    disse.answer(Yes);
    EXPECT_TRUE(refused([&] { return entry->BtExcluirClick(); }));
    EXPECT_EQ(stock(), "5 4");
    EXPECT_EQ(banco.value("select count(*) from ITEM_ESTOQUE_ENTRADA"), 2);
}

TEST_F(Estoque, TwoCanSaveTheirLinesInTheSameMoment)
{
    auto entry = begin(Movimento::Entrada);
    add(*entry, {{1, 5}, {2, 4}});
    TransactionGuard colleague(banco.connection); // has written his, and not yet committed
    banco.execute("insert into ITEM_ESTOQUE_ENTRADA (CODIGO) values (2)");
    ASSERT_TRUE(entry->BtGravarClick()) << disse.last().toStdString();
    colleague.commit();
    EXPECT_EQ(stock(), "5 4");
}

} // namespace
