// The freight of a complement. No table knows it: it is what was typed, taxed at the rate of the CT-e that it
// completes.
#pragma once

#include "ctrc/bill/Conhecimento.h"
#include "pricing/Frete.h"

bool EhComplemento(const DataSet &ctrc);

void TributaTotal(DataSet &ctrc); // base and tax follow it
void TributaBase(DataSet &ctrc);
void DestacaIcms(DataSet &ctrc); // what else follows from the tax

// Copied components that don't come to the total give way to one that does.
void CompoeTotal(ComposicaoFrete &composicao, const DataSet &ctrc);
// The total with the other values as they now stand; `outrosNoTotal` are those that it has already.
void CalculaComplemento(const Conhecimento &ctrc, ComposicaoFrete &composicao, Money outrosNoTotal);
