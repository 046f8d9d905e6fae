// Asks for the key of a shipper's NF-e, read from its bar code or typed.
#pragma once

#include "app/forms/TelaComum.h"

class TDMCTE;

class TfrmInformeChaveNfe : public TfrmTelaComum
{
public:
    explicit TfrmInformeChaveNfe(TDMCTE &DMCTE); // of the window that opens it

    CONTROLS(Edit, edtChaveNfe)
    CONTROLS(Button, btnImportarPorXML, btnImprimir)
};
