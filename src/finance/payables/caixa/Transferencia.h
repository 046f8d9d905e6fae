// Moves money from one account to another. The dialog stays for the next transfer.
#pragma once

#include "app/forms/TelaComum.h"

class TfrmCaixaTransferenciaEntreContas : public TfrmTelaComum
{
public:
    TfrmCaixaTransferenciaEntreContas();

    void BtGravarClick() override;
    void btnChequeClick();

    QUERIES(qrOrigem, qrDestino, qrFormaPgto, qrAjuste)
    CONTROLS(DateEdit, edtData)
    CONTROLS(MoneyEdit, edtValor)
    CONTROLS(LookupBox, edtOrigem, edtDestino, edtFormaPgto)
    CONTROLS(Edit, edtMotivo)
    CONTROLS(Memo, mmObs)
    CONTROLS(Button, btnCheque)

private:
    QString Observacao() const;
};
