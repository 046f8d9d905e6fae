// Some rate tables, taken one by one by their numbers.
#pragma once

#include "data/memorytable.h"

class Edit;

class TabelasEscolhidas : public MemoryTable
{
public:
    TabelasEscolhidas();

    void Inclui(Edit &numero); // the table whose number is typed there, once
    // Beside an empty list the typed number counts. Nothing: it is no table's, and the user knows.
    std::optional<QVariantList> Codigos(Edit &numero) const;

private:
    static QVariant Descricao(Edit &numero); // null: refused
};
