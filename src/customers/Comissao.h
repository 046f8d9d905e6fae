// A seller's percentage of what his customers pay. A customer's own goes before it.
#pragma once

#include "ui/edits.h"

inline Edit &PercentualComissao(MoneyEdit &campo) // its field in the seller's register and in the customer's
{
    return campo.places(4).noNegatives().bind("PERCENTUAL_COMISSAO").label("Comissão (%)").rule([&campo] {
        return campo.money() <= 100 || campo.refuse("A comissão é uma porcentagem, de 0 a 100");
    });
}
