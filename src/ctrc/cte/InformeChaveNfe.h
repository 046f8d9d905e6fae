// Asks for the key of a shipper's NF-e, read from its bar code or typed.
#pragma once

#include "app/forms/TelaComum.h"

class TDMCTE;

class TfrmInformeChaveNfe : public TfrmTelaComum
{
public:
    explicit TfrmInformeChaveNfe(TDMCTE &DMCTE); // of the window that opens it
    bool TemArquivo() const; // that of the key's NF-e

    // Why no bill can be filled from it. Empty: it can, and `DMCTE` has the nota.
    static QString Objecao(TDMCTE &DMCTE, const QString &chave);

    CONTROLS(Edit, edtChaveNfe)
    CONTROLS(Button, btnImportarPorXML, btnImprimir)

private:
    TDMCTE &m_DMCTE;
};
