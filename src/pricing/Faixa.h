// From which weight or value to which a rule of a rate table is charged. The freight, promotions and the editors all
// ask here what lies in a band. Null and 0 are no bound.
#pragma once

#include "base/money.h"

#include <optional>

struct Faixa
{
    std::optional<Money> inicio, fim;

    bool TemInicio() const { return inicio.value_or(0) != 0; }
    bool TemFim() const { return fim.value_or(0) != 0; }
    bool Livre() const { return !TemInicio() && !TemFim(); } // takes everything
    bool Contem(Money medida) const;
    static Money Seguinte(Money fim); // the first measure above it: where the next band begins
};
