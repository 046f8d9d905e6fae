#pragma once

#include "ui/edits.h"

// What a seller earns of a paid duplicata; a customer's own percentage goes before it.
inline Edit &PercentualComissao(MoneyEdit &campo)
{
    return campo.places(4).noNegatives().bind("PERCENTUAL_COMISSAO").label("Comissão (%)").rule([&campo] {
        return campo.money() <= 100 || campo.refuse("A comissão é uma porcentagem, de 0 a 100");
    });
}
