// What a branch receives from its suppliers: invoices with their items, and other carriers' bills with their freight.
// Nothing is stored before "Salvar", and then all of it together.
#pragma once

#include "app/forms/ModeloCadastro.h"
#include "fiscal/notas/ItensNotaEntrada.h"
#include "ui/keyedit.h"

class TfrmLancamentoNotasEntrada : public TFrModeloCadastro
{
public:
    TfrmLancamentoNotasEntrada();

    void AtualizaTela() override;
    void BtInserirClick() override;
    bool BtGravarClick() override;
    void btnAddClick();      // adds or changes items
    void BitBtn2Click();     // removes the selected one
    void BitBtn1Click();     // the entry CFOP by the rules of the fiscal item type
    void AtualizaTotais();   // once the parts of the total are others than before
    void AcompanhaEmissao(); // with the date of entry, unless that is another already

    ItensDaNota cdsItens; // of the invoice as it is shown; qrItensNota has the stored ones
    QUERIES(qrItensNota, qryCTRC_Entrada, qrFornecedor, qrCfop, qrCfopEntrada, qrTipoDocumento, qrItemFiscal, qrUsuario)

    CONTROLS(Edit, edtNumNota, edtModelo, edtSerie, edtSubSerie, edtChaveDocFiscal)
    CONTROLS(DateEdit, edtDataEmissao, edtDataEntrada, edtDataCadastro)
    CONTROLS(DocumentEdit, edtCnpj)
    CONTROLS(LookupBox, edtTipoDocumento, edtCfopEntrada, edtFornecedor, edtUsuario, edtItemFiscal, edtCFOP)
    CONTROLS(Edit, edtFantasia, edtUF, edtTelefone1, edtTelefone2)
    CONTROLS(Grid, grdItens)
    CONTROLS(Button, btnAdd, BitBtn2, BitBtn1)
    CONTROLS(Pages, pgDetalhes)
    CONTROLS(Page, tabValores, tabObservacoes, tabCtrc, tabItemFiscal)
    CONTROLS(MoneyEdit, edtTotalProdutos, edtOutrasDespesas, edtValorIpi, edtIcmsSubstituicao, edtDesconto,
             edtTotalNota, edtBaseCalculo, edtValorIcms, edtBaseSubstituicao, edtIss, edtOutras, edtIsento)
    CONTROLS(Edit, edtEnvolvidoCnpj, edtEnvolvidoNome, edtEnvolvidoTelefone, edtNumeroNf)
    CONTROLS(MoneyEdit, edtValorNf, edtRetencao)
    CONTROLS(Memo, edtObs)
    CONTROLS(RadioGroup, rdgMotivo, rdgFrete)

protected:
    bool Confere() override;
    bool PodeEditar() override;
    bool PodeExcluir() override;

private:
    // ---- LancamentoNotasEntradasPagina.cpp ----
    void DescreveTabelas();
    void MontaPagina();
    void MontaValores();
    void MontaCtrc();

    // ---- LancamentoNotasEntradasItens.cpp ----
    bool PodeReceberItens();
    void MudaItens(const std::function<void()> &muda);
    void GravaItens();

    // ---- LancamentoNotasEntradasConferencia.cpp: false, and they say why ----
    bool NotaInedita();
    bool CfopServe();

    bool EhCtrc() const;
    Money SomaDasParcelas() const;
    bool SoOTotal() const; // was typed, and no products
    void CompletaSeries();
    void AbreDetalhe(Query &detalhe); // of the invoice as it is stored
    void AbreTransporte(const QVariantMap &digitado = {});
    QVariantMap TransporteDigitado() const;
    void GravaTransporte();

    // What the total and the date of entry have followed so far.
    Money m_parcelas;
    QDate m_emissao;
    bool m_itensMudaram = false;
};
