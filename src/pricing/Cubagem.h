// The cubed weight of a shipment by its measures.
#pragma once

#include "app/forms/TelaComum.h"

class TfrmCubagem : public TfrmTelaComum
{
public:
    TfrmCubagem();
    bool Informa(); // shows it; false: cancelled, or no weight came of it
    void btnCalcularClick();
    void BtGravarClick() override;

    QUERIES(qrVariacao)
    CONTROLS(MoneyEdit, edtComprimento, edtLargura, edtAltura, edtPesoCubado)
    CONTROLS(LookupBox, edtVariacao)
    CONTROLS(Button, btnCalcular, btnLimpar)
    CONTROLS(Label, lblVolumes)

private:
    QList<Money> Fatores() const;
    bool Calcula();    // false: a factor is missing
    bool AcertaPeso(); // so that it is that of the measures, or a typed one

    QList<Money> m_fatores; // of which m_calculado is the product
    Money m_calculado;
};

// Beside the field, into which it puts the weight. Enter passes it by; the field's own search leads there.
Button &BotaoCubagem(Button &botao, MoneyEdit &pesoCubado);
