// The cubed weight of a shipment by its measures.
#pragma once

#include "app/forms/TelaComum.h"

class TfrmCubagem : public TfrmTelaComum
{
public:
    TfrmCubagem();
    void btnCalcularClick();

    QUERIES(qrVariacao)
    CONTROLS(MoneyEdit, edtComprimento, edtLargura, edtAltura, edtPesoCubado)
    CONTROLS(LookupBox, edtVariacao)
    CONTROLS(Button, btnCalcular, btnLimpar)
};

// Asks for it and puts it into the field. False, and the field as it was, when the dialog is cancelled.
bool CalculaCubagem(MoneyEdit &pesoCubado);
