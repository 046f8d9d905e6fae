// The freight of an annulment. It takes back what the authority has of another CT-e, so value and tax are that one's,
// to the cent, whatever tables and tax rules say by now.
#pragma once

#include "ctrc/bill/Conhecimento.h"
#include "pricing/Frete.h"

#include <optional>

constexpr int cfopDeAnulacoes = 206; // within the state 5206, and so on

bool EhAnulacao(const DataSet &ctrc);
void AvisaDaDuplicata(const DataSet &ctrc); // with which the bill that this one annuls or replaces is charged
std::optional<Objecao> CalculaAnulacao(const Conhecimento &ctrc, ComposicaoFrete &composicao);
