// The cubed weight of a shipment by its measures.
#pragma once

#include "app/forms/TelaComum.h"

class TfrmCubagem : public TfrmTelaComum
{
public:
    TfrmCubagem();
    bool Informa(); // shows it; false: cancelled, or no weight came of it
    void btnCalcularClick();

    QUERIES(qrVariacao)
    CONTROLS(MoneyEdit, edtComprimento, edtLargura, edtAltura, edtPesoCubado)
    CONTROLS(LookupBox, edtVariacao)
    CONTROLS(Button, btnCalcular, btnLimpar)
};

// Beside the field, into which it puts the weight. Enter passes it by; the field's own search leads there.
Button &BotaoCubagem(Button &botao, MoneyEdit &pesoCubado);
