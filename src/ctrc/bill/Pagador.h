// Who pays the freight: the party that the CT-e names as the taker of the service. It is worked out here alone, and the
// save keeps it in COD_PAGADOR, by which duplicatas, books, files and reports go.
#pragma once

#include "ctrc/bill/Conhecimento.h"
#include "issuing/Parte.h"

#include <optional>

Parte PartePagadora(const DataSet &ctrc);
const DataSet &Pagador(const Conhecimento &ctrc);    // his row of CLIENTE; none where that party is missing
const DataSet &QuemRecebe(const Conhecimento &ctrc); // the receiver, unless he pays, else the recipient
std::optional<Objecao> FaltaPagador(const Conhecimento &ctrc);
Objecao SemTabela(const Conhecimento &ctrc);  // he has none
void DefinePagador(const Conhecimento &ctrc); // COD_PAGADOR, and CIF_FOB, which follows it

// The pages of receiver and dispatcher have a say in it, too. What was chosen last counts, and the other columns
// follow. Who takes a payer back has to name another one. An annulment's is that of the bill that it takes back.
void ConciliaPagador(DataSet &ctrc, const QString &escolhida);
