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
    if (dialogo.exec() == Accepted) MudaItens([&] { cdsItens.passaASer(dialogo.cdsItens); });
    edtTotalProdutos.focus();
}

// The amounts aren't asked for: a discount may be typed before the items that it is for.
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
    if (Editando() && cdsItens.hasRow()
        && Message::confirm("Deseja realmente excluir o item da nota?", Message::Answer::No))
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
    }
}
