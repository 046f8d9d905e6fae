// Copies the rules that another rate table has for a route to those being prepared.
#pragma once

#include "app/forms/TelaComum.h"
#include "data/memorytable.h"

class TfrmTabelaImportaRegras : public TfrmTelaComum
{
public:
    TfrmTabelaImportaRegras();

    QUERIES(qrTabela, qrRota)
    CONTROLS(CodeEdit, edtCodTabela, edtCodRota)
    CONTROLS(LookupBox, edtTabela, edtRota)
};

// Asks for the table and the route. The rules come without the columns in `menos`; those that are there stay.
void ImportaRegras(MemoryTable &regras, const QStringList &menos = {});
