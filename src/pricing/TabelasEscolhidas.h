// Some rate tables, taken one by one by their numbers.
#pragma once

#include "data/memorytable.h"

class Edit;

class TabelasEscolhidas : public MemoryTable
{
public:
    TabelasEscolhidas();

    void Inclui(Edit &numero); // the table whose number is typed there, once
    QVariantList Codigos() const;
};
