#include "pricing/Faixa.h"

// A measure counts as it is shown, with two decimals: a few grams above 100,00 don't fall between the band that ends
// there and the next one, from 100,01.
bool Faixa::Contem(Money medida) const
{
    if (Livre()) return true;
    const Money shown = medida.rounded(2);
    return inicio && *inicio <= shown && (!TemFim() || shown <= *fim);
}

// After 100,00 comes 100,01; after 999,999 comes 1.000,00.
Money Faixa::Seguinte(Money fim)
{
    const Money shown = fim.rounded(2);
    return shown > fim ? shown : shown + Money::fromCents(1);
}
