// A total that is typed over the calculated one. The freight then is the settings' default item alone.
#pragma once

#include "pricing/Frete.h"

bool AceitaTotalDigitado(const DataSet &documento); // asked once; without a default item the user hears why not
void AcrescentaItemPadrao(ComposicaoFrete &composicao, const DataSet &documento); // with its total
