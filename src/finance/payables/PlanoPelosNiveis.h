// The button beside a lookup box that picks an item of the chart of accounts in its tree.
#pragma once

#include "ui/lookup.h"

// `tipo` tells which side is wanted just then: 'E', 'S' or none.
Button &BotaoNiveis(Button &botao, LookupBox &plano, std::function<QChar()> tipo);
