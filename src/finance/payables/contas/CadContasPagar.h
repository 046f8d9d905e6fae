// The payables of the working branch: entered, repeated, paid and opened again. The rules are in ContaPagar.h.
#pragma once

#include "app/forms/ModeloCadastro.h"
#include "ui/keyedit.h"

class TfrmCadContasPagar : public TFrModeloCadastro
{
public:
    TfrmCadContasPagar();

    bool BtGravarClick() override;
    void btnVoltarClick() override;
    void AtualizaTela() override;
    void btnPagarClick();
    void btnReabrirClick(); // "Estornar"
    void btnRepetirClick();
    void BitBtn1Click(); // "Recibo"

    QUERIES(qrPlanoConta, qrCentroCusto, qrFornecedor, qrDocumentoTipo, qrGrupoConta, qrFormaPgto, qrParcelas)
    CONTROLS(RadioGroup, rdgSituacao)
    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(Edit, edtDescricao, edtCodBarra, edtUsuarioCad, edtFantasia, edtTelefone1, edtTelefone2)
    CONTROLS(DateEdit, edtDataCadastro, edtVencimento, edtPrevisao)
    CONTROLS(MoneyEdit, edtValor)
    CONTROLS(DocumentEdit, edtCnpj)
    CONTROLS(CodeEdit, edtCodPlanoConta, edtCodCentroCusto, edtCodTipoDocumento)
    CONTROLS(LookupBox, edtPlanoConta, edtCentroCusto, edtFornecedor, edtTipoDocumento, edtGrupoConta)
    CONTROLS(Button, btnNovoPlanoConta, btnNovoCentroCusto, btnNovoFornecedor, btnNovoTipoDocumento)
    CONTROLS(Memo, mmObs)
    CONTROLS(Button, btnPagar, btnReabrir, btnRepetir, BitBtn1)

    Page pnlPagamento{this, "pnlPagamento"};
    CONTROLS(DateEdit, edtDataPgto)
    CONTROLS(MoneyEdit, edtValorPago, edtMulta, edtJuros, edtOutros, edtDesconto)
    CONTROLS(LookupBox, edtFormaPgto)
    CONTROLS(Edit, edtPagoPor, edtContaMovimento)

protected:
    bool Confere() override;

private:
    void DescreveLista();
    void MontaEscolhas();
    void MontaPagina();
    void MontaPagamento();
    void FiltraLista(); // by the chosen state
    // Locks it; false, and the user is told, when a colleague has paid or opened it meanwhile.
    bool EditaConta(bool paga);

    bool m_foraDoFiltro = false; // the list has one that doesn't belong there any more
};
