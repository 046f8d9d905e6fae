// Fills in one cheque by printer. Nothing is stored.
#pragma once

#include "app/forms/TelaComum.h"

struct Cheque;

class TfrmChequeImpressao : public TfrmTelaComum
{
public:
    TfrmChequeImpressao();

    void BtGravarClick() override; // "Imprimir"
    void btnCopiaClick();
    void btnLimparClick();

    QUERIES(qrModelo, qrContaBancaria)
    CONTROLS(LookupBox, edtModelo, edtConta)
    CONTROLS(DateEdit, edtData)
    CONTROLS(MoneyEdit, edtValor)
    CONTROLS(Edit, edtNominal, edtNumCheque, edtUsadoPara, edtAssinadoPor)
    CONTROLS(RadioGroup, rdgCruzado)
    CONTROLS(CheckBox, chkCanhoto)
    CONTROLS(Button, btnCopia, btnLimpar)

private:
    Cheque PreencheCheque() const;
};
