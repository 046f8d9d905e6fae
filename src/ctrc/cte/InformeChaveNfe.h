// Asks for the key of a shipper's NF-e, read from its bar code or typed.
#pragma once

#include "app/forms/TelaComum.h"

class TDMCTE;

class TfrmInformeChaveNfe : public TfrmTelaComum
{
public:
    explicit TfrmInformeChaveNfe(TDMCTE &DMCTE); // of the window that opens it
    bool TemArquivo() const; // that of the key's NF-e
    void BtGravarClick() override; // keeps a key that leads nowhere: the 44 digits may have been typed

    static QString Objecao(const QString &chave); // why no bill can be filled from it; empty: it can

    CONTROLS(Edit, edtChaveNfe)
    CONTROLS(Button, btnImportarPorXML, btnImprimir)
};
