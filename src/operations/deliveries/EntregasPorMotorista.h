// Confirms in one go the delivery of bills that went out on controls: one confirmation for each driver, all or none.
#pragma once

#include "app/forms/TelaComum.h"
#include "data/memorytable.h"
#include "operations/deliveries/ItensEntregues.h"
#include "ui/longrun.h"

class TfrmEntregasPorMotorista : public TfrmTelaComum
{
public:
    TfrmEntregasPorMotorista();

    void btnAddClick();
    void btnRemoverCtrcClick();
    void BtGravarClick() override;
    void BtCancelarClick() override;

    QUERIES(qrFilial, qrItensSaida, qrEntregas)
    MemoryTable cdsCtrc;
    CONTROLS(DateEdit, edtDataEntrega)
    CONTROLS(LookupBox, edtFilial)
    CONTROLS(NumberEdit, edtCodCtrc)
    CONTROLS(Button, btnAdd, btnRemoverCtrc)
    CONTROLS(Grid, grdCtrc)
    CONTROLS(Label, lblQuantidade)
    CONTROLS(ProgressBar, BarraProgresso)

private:
    QString Impedimento() const; // why the bill in hand can't be delivered; empty when it can
    QString Confirma();          // the same, of the first listed one; then nothing is stored
    void NovaConfirmacao();      // for the current row's driver
    void Conta();

    CtrcDaCarga m_ctrc{this};
    ItensEntregues m_itens{*this, m_ctrc};
};
