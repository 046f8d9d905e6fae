// The items of an entry invoice: from their dialog into the invoice's totals, and with the invoice into their table.
#include "app/RotinasSistema.h"
#include "base/atend.h"
#include "fiscal/notas/LancamentoNotasEntradas.h"

void TfrmLancamentoNotasEntrada::btnAddClick()
{
    if (!Editando() || !PodeReceberItens()) return;
    const TransactionAside catalogo(Dados->IB_Frelvano); // learns what is typed, whatever becomes of the invoice
    TfrmItensNotasEntrada dialogo(TbPrincipal.string("FORNECEDOR"), edtCfopEntrada.value());
    dialogo.cdsItens.passaASer(cdsItens);
    dialogo.cfopsCorrigidos = m_cfopsCorrigidos;
    if (dialogo.exec() == Accepted) MudaItens([&] { cdsItens.passaASer(dialogo.cdsItens); });
    edtTotalProdutos.focus();
}

// Not the amounts: a discount may wait for the items that it is of.
bool TfrmLancamentoNotasEntrada::PodeReceberItens()
{
    if (!edtCnpj.accepts() || !edtNumNota.accepts() || !edtCfopEntrada.accepts()) return false;
    if (edtFornecedor.isEmpty()) return edtCnpj.refuse("É necessário informar o fornecedor");
    if (edtNumNota.isEmpty()) return edtNumNota.refuse("Informe o número da nota fiscal");
    if (edtCfopEntrada.isEmpty()) return edtCfopEntrada.refuse("Informe o CFOP de entrada");
    return NotaInedita();
}

void TfrmLancamentoNotasEntrada::BitBtn2Click()
{
    if (Editando() && cdsItens.hasRow() &&
        Message::confirm("Deseja relamente eccluir o item da nota?\r\n\r\n" + cdsItens.string("DESCRICAO_PRODUTO"),
                         Message::Answer::No))
        MudaItens([this] { cdsItens.remove(); });
}

// The sums of the items replace those of the invoice only when they are others than before.
void TfrmLancamentoNotasEntrada::MudaItens(const std::function<void()> &muda)
{
    const QByteArray antes = cdsItens.toXml();
    const Money produtos = cdsItens.soma("VALOR_TOTAL"), base = cdsItens.soma("VALOR_BASE");
    muda();
    if (cdsItens.toXml() == antes) return;
    m_itensMudaram = true;
    if (cdsItens.soma("VALOR_BASE") != base) edtBaseCalculo.setMoney(cdsItens.soma("VALOR_BASE"));
    if (cdsItens.soma("VALOR_TOTAL") != produtos) edtTotalProdutos.setMoney(cdsItens.soma("VALOR_TOTAL"));
    AtualizaTotais();
}

void TfrmLancamentoNotasEntrada::GravaItens()
{
    if (!m_itensMudaram) return;
    const AtEnd marcado([this, linha = cdsItens.row()] { cdsItens.moveTo(linha); });
    qint64 codigo = ProximoCodigo("ITENS_NF_ENTRADA", "CODIGO"); // not those of the deleted ones
    qrItensNota.reopen();
    while (qrItensNota.first()) qrItensNota.remove();
    for (bool mais = cdsItens.first(); mais; mais = cdsItens.next()) {
        qrItensNota.insert();
        qrItensNota.setAll(cdsItens.values());
        qrItensNota.set("FORNECEDOR", TbPrincipal.value("FORNECEDOR"));
        qrItensNota.set("NUMERO_NOTA", TbPrincipal.value("NUMERO_NOTA"));
        qrItensNota.set("SERIE_NOTA", TbPrincipal.value("SERIE"));
        PostaComCodigoLivre(qrItensNota, "CODIGO", codigo);
        codigo = qrItensNota.integer("CODIGO") + 1;
        if (m_cfopsCorrigidos.contains(cdsItens.string("CODIGO_PRODUTO"))) // it had learnt the wrong one
            Dados->script.execute("update PRODUTO_FORNECEDOR set COD_CFOP = :cfop where CODIGO = :produto "
                                  "and FORNECEDOR = :fornecedor",
                                  {{"cfop", cdsItens.value("COD_CFOP")}, {"produto", cdsItens.value("CODIGO_PRODUTO")},
                                   {"fornecedor", TbPrincipal.value("FORNECEDOR")}});
    }
}

QStringList TfrmLancamentoNotasEntrada::ProdutosComCfopDaNota()
{
    QStringList codigos;
    for (int linha = 0; linha < cdsItens.fetchedRows(); ++linha)
        if (cdsItens.valueAt(linha, "COD_CFOP") == TbPrincipal.value("CFOP_ENTRADA"))
            codigos << cdsItens.valueAt(linha, "CODIGO_PRODUTO").toString();
    return codigos;
}

// The catalogue learns a CFOP as it is typed. That of an invoice which was given up or deleted may be why it was: what
// the product was last bought by counts again or, without a purchase, the next invoice's own. One that was typed for
// the product itself stays.
void TfrmLancamentoNotasEntrada::EsqueceCfops(const QString &fornecedor, const QStringList &produtos)
{
    for (const QString &produto : produtos) {
        QVariantMap valores{{"fornecedor", fornecedor}, {"produto", produto}};
        valores["cfop"] = Dados->IB_Frelvano.value("select first 1 COD_CFOP from ITENS_NF_ENTRADA where FORNECEDOR = "
                                                   ":fornecedor and CODIGO_PRODUTO = :produto order by CODIGO desc",
                                                   valores);
        Dados->script.execute("update PRODUTO_FORNECEDOR set COD_CFOP = :cfop where CODIGO = :produto "
                              "and FORNECEDOR = :fornecedor and COD_CFOP is distinct from :cfop", valores);
    }
}

void TfrmLancamentoNotasEntrada::BtCancelarClick()
{
    const QString fornecedor = TbPrincipal.string("FORNECEDOR");
    const QStringList produtos = m_itensMudaram ? ProdutosComCfopDaNota() : QStringList();
    TFrModeloCadastro::BtCancelarClick();
    if (!Editando()) EsqueceCfops(fornecedor, produtos);
}

bool TfrmLancamentoNotasEntrada::BtExcluirClick()
{
    const QString fornecedor = TbPrincipal.string("FORNECEDOR");
    const QStringList produtos = ProdutosComCfopDaNota();
    const bool excluiu = TFrModeloCadastro::BtExcluirClick();
    if (excluiu) EsqueceCfops(fornecedor, produtos);
    return excluiu;
}
