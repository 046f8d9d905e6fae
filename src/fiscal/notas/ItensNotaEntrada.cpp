#include "fiscal/notas/ItensNotaEntrada.h"

#include "app/Contador.h"
#include "app/Listas.h"
#include "app/Pergunta.h"
#include "app/forms/ConfirmarExcluir.h"
#include "app/forms/ModeloPesquisa.h"
#include "base/atend.h"

Grid &MostraItens(Grid &grade, DataSet &itens)
{
    const struct
    {
        const char *coluna, *titulo, *formato = "";
    } colunas[] = {{"CODIGO_PRODUTO", "Código"},
                   {"DESCRICAO_PRODUTO", "Produto"},
                   {"CST", "CST"},
                   {"QUANTIDADE", "Qtd", "#,0.00##"},
                   {"VALOR_UNITARIO", "Unitário (R$)", "#,0.00##"},
                   {"VALOR_TOTAL", "Total (R$)", "#,0.00"},
                   {"COD_CFOP", "CFOP"},
                   {"NCM", "NCM"},
                   {"DESCONTO", "Desconto", "#,0.00"}};
    QList<GridColumn> mostradas;
    for (const auto &[coluna, titulo, formato] : colunas) {
        itens.column(coluna).label = titulo;
        itens.column(coluna).displayFormat = formato;
        mostradas << GridColumn(coluna);
    }
    return grade.shows(itens, mostradas).emptyText("Nenhum item");
}

ItensDaNota::ItensDaNota()
{
    using enum Column::Type;
    define({{"CODIGO_PRODUTO", Text, 60},
            {"DESCRICAO_PRODUTO", Text, 150},
            {"UNIDADE", Text, 20},
            {"QUANTIDADE", Money, 15, 4},
            {"VALOR_UNITARIO", Money, 15, 4},
            {"VALOR_TOTAL", Money, 15, 4},
            {"ALIQUOTA_ICMS", Money, 15, 4},
            {"VALOR_BASE", Money, 15, 4},
            {"DESCONTO", Money, 15, 4},
            {"CST", Text, 5},
            {"COD_CFOP", Integer},
            {"NCM", Text, 40},
            {"VALOR_ALIQUOTA_IPI", Money, 15, 4}});
}

void ItensDaNota::passaASer(DataSet &outros)
{
    const int marcado = outros.row();
    clear();
    copyRows(outros);
    moveTo(std::max(0, marcado)); // "Excluir" is for the one that was marked there
}

Money ItensDaNota::soma(const char *coluna) const
{
    Money total;
    for (int linha = 0; linha < fetchedRows(); ++linha) total += valueAt(linha, coluna).value<Money>();
    return total;
}

TfrmItensNotasEntrada::TfrmItensNotasEntrada(const QString &cnpj, const QVariant &cfopEntrada)
    : m_cfopEntrada(cfopEntrada)
{
    Titulo("Itens da Nota");
    qrProdutos.select("SELECT * FROM PRODUTO_FORNECEDOR where FORNECEDOR = :cnpj")
        .key("CODIGO")
        .key("FORNECEDOR")
        .editable()
        .orderedBy("CODIGO", "Código")
        .orderedBy("DESCRICAO", "Descrição")
        .orderedBy("VALOR", "Valor")
        .parameter("cnpj", cnpj);
    qrProdutos.setOrderingItem(2);
    qrProdutos.open();
    qrCST.select("SELECT CST.*, CODIGO || ' - ' || DESCRICAO as NOME FROM CST")
        .key("CODIGO")
        .orderedBy("CODIGO", "Código")
        .orderedBy("DESCRICAO", "Descrição");
    qrCST.setOrderingItem(1);
    qrCST.open();
    MontaPagina();
    FormCreate();
    edtNcm.setValue("0");
    LimpaCampos();
}

void TfrmItensNotasEntrada::MontaPagina()
{
    edtCodProduto.capitals().limit(20).important().onExit([this] { edtCodProdutoExit(); }).onSearch([this] {
        btnPesquisaItemClick();
    });
    btnPesquisaItem.action({}, "pesquisar", [this] { btnPesquisaItemClick(); }).hint("Produtos do fornecedor");
    btnPesquisaItem.setFocusPolicy(Qt::NoFocus); // Enter goes from the code to the description
    for (MoneyEdit *fator : {&edtQuantidade, &edtValorUnitario})
        fator->places(4).noNegatives().important().onChange([this] { edtValorTotal.setMoney(TotalDaLinha()); });
    edtCST.lists(qrCST, "NOME").search("Pesquisa Código de Situação Tributária");
    BitBtn1.action("Incluir", "adicionar", [this] { BitBtn1Click(); });
    BitBtn2.action("Excluir", "remover", [this] { BitBtn2Click(); });
    BitBtn3.action("Excluir todos", "excluir", [this] { BitBtn3Click(); });
    Conteudo.wide()
        .row(together(edtCodProduto.label("Código do produto").columns(3), btnPesquisaItem),
             edtDescricao.capitals().limit(80).label("Descrição do produto").important().columns(7),
             edtUnidade.capitals().limit(20).label("Unid.").important().columns(2))
        .row(edtQuantidade.label("Qtd").columns(2), edtValorUnitario.label("Valor Unitário").columns(2),
             edtDesconto.label("Desconto").readOnly().columns(2),
             edtValorTotal.label("Valor Total").readOnly().columns(2),
             edtAliqICMS.noNegatives().label("Alíq. ICMS").columns(2),
             edtValorBase.noNegatives().label("Valor Base").columns(2))
        .row(edtCST.label("CST").important().columns(4),
             edtNcm.capitals().limit(40).label("NCM do produto").important().columns(2),
             together(edtCFOP.lists(Listas::Cfops(qrCfop), "NOME").label("CFOP").important().columns(6), BitBtn1))
        .row(together(MostraItens(grdItens, cdsItens).lines(7), BitBtn2, BitBtn3));
}

void TfrmItensNotasEntrada::LimpaCampos()
{
    for (Edit *campo : std::initializer_list<Edit *>{&edtDescricao, &edtUnidade, &edtQuantidade, &edtValorUnitario,
                                                     &edtValorTotal, &edtAliqICMS, &edtValorBase})
        campo->setValue({});
    edtDescricao.readOnly(false);
    edtCST.setValue("000");
    edtCFOP.setValue(m_cfopEntrada);
}

// Another code than before brings that product's data.
void TfrmItensNotasEntrada::edtCodProdutoExit()
{
    const QString antes = std::exchange(m_codigo, edtCodProduto.text());
    if (edtCodProduto.isEmpty()) {
        if (focusWidget() == &edtDescricao) BtGravar.setFocus(); // Enter on an empty code: that was the last item
    } else if (m_codigo != antes) {
        const bool conhecido = qrProdutos.locate("CODIGO", edtCodProduto.value());
        if (!conhecido && cdsItens.locate("CODIGO_PRODUTO", antes)) // the same, at another price: its line stays
            return void(edtDescricao.readOnly(false));
        LimpaCampos();
        if (!conhecido) return;
        PreencheDadosProduto();
        if (focusWidget() == &edtDescricao) edtQuantidade.focus(); // the description can't be typed now
    }
}

void TfrmItensNotasEntrada::btnPesquisaItemClick()
{
    if (!Pesquisa(qrProdutos, "Pesquisa Produtos do fornecedor")) return;
    edtCodProduto.setValue(qrProdutos.value("CODIGO"));
    edtCodProdutoExit();
    edtQuantidade.focus();
}

void TfrmItensNotasEntrada::PreencheDadosProduto()
{
    edtDescricao.readOnly().setValue(qrProdutos.value("DESCRICAO"));
    edtUnidade.setValue(qrProdutos.value("UNIDADE"));
    edtValorUnitario.setValue(qrProdutos.value("VALOR"));
    edtAliqICMS.setValue(qrProdutos.value("ALIQUOTA_ICMS"));
    if (!qrProdutos.isNull("COD_CFOP")) edtCFOP.setValue(qrProdutos.value("COD_CFOP"));
    if (!qrProdutos.isNull("CST")) edtCST.setValue(qrProdutos.value("CST"));
}

// In whole cents, as the supplier's invoice has each of its lines.
Money TfrmItensNotasEntrada::TotalDaLinha() const
{
    return Money::proportion(edtQuantidade.money(), edtValorUnitario.money(), 1, 2) - edtDesconto.money();
}

bool TfrmItensNotasEntrada::Confere()
{
    if (!Conteudo.accepts()) return false;
    if (edtCodProduto.isEmpty()) return edtCodProduto.refuse("Informe o código do produto");
    if (edtDescricao.isEmpty()) return edtDescricao.refuse("Informe a descrição do produto");
    if (edtCST.isEmpty()) return edtCST.refuse("Informe o código da situação tributária");
    if (edtNcm.isEmpty()) return edtNcm.refuse("Informe o NCM do produto");
    if (edtCFOP.isEmpty()) return edtCFOP.refuse("Informe o CFOP");
    if (edtUnidade.isEmpty()) return edtUnidade.refuse("Informe a unidade");
    if (edtQuantidade.money().isZero()) return edtQuantidade.refuse("Informe a quantidade do produto");
    if (edtValorUnitario.money().isZero()) return edtValorUnitario.refuse("Informe o valor unitário");
    return !cdsItens.locate("CODIGO_PRODUTO", edtCodProduto.value())
           || cdsItens.money("VALOR_UNITARIO") == edtValorUnitario.money()
           || edtCodProduto.refuse("Não é permitido lançar um mesmo item com valor unitário diferente.\r\n\r\n"
                                   "Se a nota tem os dois preços, dê outro código a este.");
}

void TfrmItensNotasEntrada::AprendeProduto()
{
    qrProdutos.reopen(); // a colleague may just have bought it, too, at another price
    qrProdutos.locate("CODIGO", edtCodProduto.value()) ? qrProdutos.edit() : qrProdutos.insert();
    const AtEnd semResto([this] { qrProdutos.cancel(); });
    qrProdutos.set("CODIGO", edtCodProduto.value());
    qrProdutos.set("FORNECEDOR", qrProdutos.parameter("cnpj"));
    qrProdutos.set("DESCRICAO", edtDescricao.value());
    qrProdutos.set("UNIDADE", edtUnidade.value());
    qrProdutos.set("VALOR", edtValorUnitario.value());
    qrProdutos.set("ALIQUOTA_ICMS", edtAliqICMS.value());
    qrProdutos.set("CST", edtCST.value());
    qrProdutos.set("COD_CFOP", edtCFOP.value());
    qrProdutos.post();
}

bool TfrmItensNotasEntrada::BitBtn1Click()
{
    if (!Confere()) return false;
    SeLivre([this] { AprendeProduto(); }); // first: what the database refuses here, it would refuse in the invoice
    const auto valor = [](Money quantia) { return QVariant::fromValue(quantia); };
    cdsItens.append({{"CODIGO_PRODUTO", edtCodProduto.value()},
                     {"DESCRICAO_PRODUTO", edtDescricao.value()},
                     {"UNIDADE", edtUnidade.value()},
                     {"NCM", edtNcm.value()},
                     {"CST", edtCST.value()},
                     {"COD_CFOP", edtCFOP.value()},
                     {"QUANTIDADE", valor(edtQuantidade.money())},
                     {"VALOR_UNITARIO", edtValorUnitario.value()},
                     {"VALOR_TOTAL", valor(TotalDaLinha())},
                     {"DESCONTO", valor(edtDesconto.money())},
                     {"ALIQUOTA_ICMS", valor(edtAliqICMS.money())},
                     {"VALOR_BASE", valor(edtValorBase.money())}});
    edtCodProduto.setValue({});
    m_codigo.clear();
    LimpaCampos();
    edtCodProduto.focus();
    return true;
}

bool TfrmItensNotasEntrada::TemLinhaDigitada() const
{
    return !(edtCodProduto.isEmpty() && edtDescricao.isEmpty() && edtQuantidade.isEmpty()
             && edtValorUnitario.isEmpty());
}

void TfrmItensNotasEntrada::BtGravarClick()
{
    if (!TemLinhaDigitada() || BitBtn1Click()) accept();
}

void TfrmItensNotasEntrada::FormShow()
{
    TfrmTelaComum::FormShow();
    m_recebidos = cdsItens.toXml();
}

void TfrmItensNotasEntrada::BtCancelarClick()
{
    if (cdsItens.toXml() == m_recebidos || DesisteDaLista()) TfrmTelaComum::BtCancelarClick();
}

void TfrmItensNotasEntrada::BitBtn2Click()
{
    if (!ConfirmaRetirada(cdsItens, cdsItens.string("DESCRICAO_PRODUTO"))) return;
    cdsItens.remove();
    edtCodProduto.focus(); // for the right one
}

void TfrmItensNotasEntrada::BitBtn3Click()
{
    if (Message::confirm("Deseja realmente excluir todos os itens?", Message::Answer::No)) cdsItens.clear();
}
