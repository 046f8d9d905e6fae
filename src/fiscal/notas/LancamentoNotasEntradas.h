// What a branch receives from its suppliers: invoices with their items, and other carriers' bills with their freight.
// Items are stored when their dialog is confirmed, and with them the head of a new invoice: "Cancelar" keeps both.
#pragma once

#include "app/forms/ModeloCadastro.h"
#include "ui/keyedit.h"

class TfrmLancamentoNotasEntrada : public TFrModeloCadastro
{
public:
    TfrmLancamentoNotasEntrada();

    void AtualizaTela() override;
    void BtInserirClick() override;
    bool BtGravarClick() override;
    void btnAddClick();  // adds or changes items
    void BitBtn2Click(); // removes the selected one
    void BitBtn1Click(); // the entry CFOP by the rules of the fiscal item type
    void AtualizaTotais();

    QUERIES(qrItensNota, qryCTRC_Entrada, qrFornecedor, qrCfop, qrCfopEntrada, qrTipoDocumento, qrItemFiscal, qrUsuario)

    CONTROLS(Edit, edtNumNota, edtModelo, edtSerie, edtSubSerie, edtChaveDocFiscal)
    CONTROLS(DateEdit, edtDataEmissao, edtDataEntrada, edtDataCadastro)
    CONTROLS(DocumentEdit, edtCnpj)
    CONTROLS(LookupBox, edtTipoDocumento, edtCfopEntrada, edtFornecedor, edtUsuario, edtCFOP, edtItemFiscal)
    CONTROLS(Edit, edtFantasia, edtUF, edtTelefone1, edtTelefone2)
    CONTROLS(Grid, grdItens)
    CONTROLS(Button, btnAdd, BitBtn2, BitBtn1)
    CONTROLS(Pages, pgDetalhes)
    CONTROLS(Page, tabValores, tabObservacoes, tabCtrc, tabItemFiscal)
    CONTROLS(MoneyEdit, edtTotalProdutos, edtOutrasDespesas, edtValorIpi, edtIcmsSubstituicao, edtDesconto,
             edtTotalNota, edtBaseCalculo, edtValorIcms, edtBaseSubstituicao, edtIss, edtOutras, edtIsento)
    CONTROLS(MoneyEdit, edtValorNf, edtRetencao)
    CONTROLS(Memo, edtObs)
    CONTROLS(RadioGroup, rdgMotivo, rdgFrete)
    CONTROLS(Edit, edtEnvolvidoCnpj, edtEnvolvidoNome, edtEnvolvidoTelefone, edtNumeroNf)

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
    bool NotaFiscalJaCadastrada(); // and says so
    void GravaCabecalho();
    void GravaItens(DataSet &digitados);
    void AtualizaTotalProduto();

    bool EhCtrc() const;
    bool CfopServe();
    bool CadastraFornecedor(const QString &cnpj);
    void CompletaSeries();
    void AbreDetalhes(const QVariantMap &transporte = {}); // of the invoice as it is stored; with what was typed there
    QVariantMap TransporteDigitado() const;
    void GravaTransporte();
};
