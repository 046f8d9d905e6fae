// A total that is typed over the calculated one. The freight then is the settings' default item alone.
#pragma once

#include "base/message.h"
#include "pricing/Frete.h"

// Asked once. "Não": the calculated one. Without a default item that is the answer, and the user hears why.
Message::Answer AceitaTotalDigitado(const DataSet &documento);
void AcrescentaItemPadrao(ComposicaoFrete &composicao, const DataSet &documento); // with its total
