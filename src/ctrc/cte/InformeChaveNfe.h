// Asks for the key of a shipper's NF-e, read from its bar code or typed.
#pragma once

#include "app/forms/TelaComum.h"

class TDMCTE;

class TfrmInformeChaveNfe : public TfrmTelaComum
{
public:
    explicit TfrmInformeChaveNfe(TDMCTE &DMCTE); // of the window that opens it
    void BtGravarClick() override;

    CONTROLS(Edit, edtChaveNfe)
    CONTROLS(Button, btnImportarPorXML, btnImprimir)

private:
    bool Carrega(); // the nota of the key, from its file

    TDMCTE &m_DMCTE;
};
