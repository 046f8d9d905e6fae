// Who has the paper: invoices and dispatch notes that were handed to somebody. An invoice is held by one movement at a
// time, until it is released there. Items are written at once.
#pragma once

#include "app/forms/ModeloCadastro.h"

class TfrmCadMovimentacaoDuplicata : public TFrModeloCadastro
{
public:
    TfrmCadMovimentacaoDuplicata();
    void AtualizaTela() override;
    void BtInserirClick() override;
    bool BtGravarClick() override;

    void btnInserirItemClick();
    void btnDetalharClick(); // "Liberar"
    void btnBloquearClick();
    void btnEcluirContatoClick();
    void btnImprimirClick();

    QUERIES(qrItens, qrTipoMovimentacao)
    CONTROLS(Edit, edtCodigo, edtFilial, edtData, edtHora, edtUsuario, edtAlteracao, edtUsuarioAlteracao,
             edtResponsavel)
    CONTROLS(CodeEdit, edtCodTipoMovimentacao)
    CONTROLS(LookupBox, edtTipoMovimentacao)
    CONTROLS(Memo, mmoObs)
    CONTROLS(Grid, grdItens)
    CONTROLS(Label, lblTotal)
    CONTROLS(Button, btnInserirItem, btnDetalhar, btnBloquear, btnEcluirContato, btnImprimir)

protected:
    bool Confere() override;

private:
    void MontaPagina();
    void MontaItens();
    void MudaItens(const std::function<void()> &mudanca);
    void MudaBloqueio(bool bloqueado);

    qint64 m_ultimoNumero = 0; // of the document that was added last
    bool m_ultimoFoiMinuta = false;
};
