// The items of an entry invoice: from their dialog into the table, and into the invoice's totals.
#include "app/RotinasSistema.h"
#include "base/rotinas.h"
#include "fiscal/notas/ItensNotaEntrada.h"
#include "fiscal/notas/LancamentoNotasEntradas.h"

void TfrmLancamentoNotasEntrada::btnAddClick()
{
    if (!Editando() || !PodeReceberItens()) return;
    TfrmItensNotasEntrada dialogo(TbPrincipal.string("FORNECEDOR"), edtCfopEntrada.value());
    dialogo.cdsItens.copyRows(qrItensNota);
    if (dialogo.exec() != Accepted) return;

    // Items are found by the invoice's key, so that must be stored before them.
    const auto mudou = [this](const QString &coluna) { return TbPrincipal.isModified(coluna); };
    const bool outraChave = TbPrincipal.state() == DataState::Insert || std::ranges::any_of(TbPrincipal.keys(), mudou);
    if (outraChave) GravaCabecalho();
    GravaItens(dialogo.cdsItens);
    AtualizaTotalProduto();
    if (outraChave) GravaCabecalho(); // what "Cancelar" leaves behind adds up
    edtTotalProdutos.focus();
}

bool TfrmLancamentoNotasEntrada::PodeReceberItens()
{
    if (!Manutencao.accepts()) return false;
    if (edtFornecedor.isEmpty()) return edtCnpj.refuse("É necessário informar o fornecedor");
    if (edtNumNota.isEmpty()) return edtNumNota.refuse("Informe o número da nota fiscal");
    if (edtCfopEntrada.isEmpty()) return edtCfopEntrada.refuse("Informe o CFOP de entrada");
    CompletaSeries();
    return !NotaFiscalJaCadastrada();
}

bool TfrmLancamentoNotasEntrada::NotaFiscalJaCadastrada()
{
    if (!TbPrincipal.isModified("NUMERO_NOTA")) return false;
    const QVariantMap outra = Dados->IB_Frelvano.row(
        "select NUMERO_NOTA, MODELO, SERIE, DATA_EMISSAO, DATA_ENTRADA, VALOR_TOTAL_NF from NF_ENTRADA "
        "where FORNECEDOR = :fornecedor and NUMERO_NOTA = :numero and MODELO in (:modelo, :digitos)",
        {{"fornecedor", edtFornecedor.value()}, {"numero", edtNumNota.value()}, {"modelo", edtModelo.value()},
         {"digitos", SoNumeros(edtModelo.text())}});
    if (outra.isEmpty()) return false;
    edtNumNota.refuse(QStringLiteral("Este número de NF já esta cadastrado para este fornecedor\r\n"
                                     "Verifique o n° e o modelo do documento \r\n\r\n"
                                     "NF: %1\r\nModelo: %2\r\nSérie: %3\r\n"
                                     "Data de emissão: %4\r\nData de Entrada: %5\r\nValor: %6")
                          .arg(outra["NUMERO_NOTA"].toString(), outra["MODELO"].toString(), outra["SERIE"].toString(),
                               DataParaTexto(outra["DATA_EMISSAO"].toDate()),
                               DataParaTexto(outra["DATA_ENTRADA"].toDate()),
                               outra["VALOR_TOTAL_NF"].value<Money>().toText()));
    return true;
}

// The edit goes on afterwards.
void TfrmLancamentoNotasEntrada::GravaCabecalho()
{
    const QVariantMap transporte = TransporteDigitado();
    descricao_auditoria = QStringLiteral("%1 A NOTA DE ENTRADA %2 DO FORNECEDOR %3")
                              .arg(TbPrincipal.state() == DataState::Insert ? "CADASTROU" : "ALTEROU",
                                   TbPrincipal.string("NUMERO_NOTA"), TbPrincipal.string("FORNECEDOR"));
    PostaComAuditoria(TbPrincipal);
    TbPrincipal.edit();
    AbreDetalhes(transporte);
}

// A product that the invoice has already is changed; none is removed here.
void TfrmLancamentoNotasEntrada::GravaItens(DataSet &digitados)
{
    TransactionGuard todos(Dados->IB_Frelvano);
    for (bool mais = digitados.first(); mais; mais = digitados.next()) {
        if (qrItensNota.locate("CODIGO_PRODUTO", digitados.value("CODIGO_PRODUTO"))) qrItensNota.edit();
        else qrItensNota.insert();
        for (const Column &coluna : digitados.columns()) qrItensNota.set(coluna.name, digitados.value(coluna.name));
        qrItensNota.set("FORNECEDOR", TbPrincipal.value("FORNECEDOR"));
        qrItensNota.set("NUMERO_NOTA", TbPrincipal.value("NUMERO_NOTA"));
        qrItensNota.set("SERIE_NOTA", TbPrincipal.value("SERIE"));
        PostaComCodigoLivre(qrItensNota, "CODIGO", ProximoCodigo("ITENS_NF_ENTRADA", "CODIGO"));
    }
    todos.commit();
}

void TfrmLancamentoNotasEntrada::BitBtn2Click()
{
    if (!Editando() || !qrItensNota.hasRow() || !Message::confirm("Deseja relamente eccluir o item da nota?")) return;
    qrItensNota.remove();
    AtualizaTotalProduto();
}

void TfrmLancamentoNotasEntrada::AtualizaTotalProduto()
{
    Money total, base;
    qrItensNota.reopen();
    for (bool mais = qrItensNota.first(); mais; mais = qrItensNota.next()) {
        total += qrItensNota.money("VALOR_TOTAL");
        base += qrItensNota.money("VALOR_BASE");
    }
    qrItensNota.first();
    edtTotalProdutos.setMoney(total);
    edtTotalNota.setMoney(total);
    edtBaseCalculo.setMoney(base);
    for (MoneyEdit *campo : {&edtDesconto, &edtValorIpi, &edtValorIcms}) campo->setMoney(0);
}
