// Who pays a bill of lading, by which rate table, and what that comes to.
#pragma once

#include "ctrc/bill/Conhecimento.h"
#include "pricing/Frete.h"

#include <optional>

// The customer whose table and document the payer goes by. A carrier has no table: his goes by the sender's.
const DataSet &ClienteTomador(const Conhecimento &ctrc);
std::optional<Objecao> FaltaTomador(const Conhecimento &ctrc); // none is chosen, or the bill has no such party
void DefineCifFob(const Conhecimento &ctrc);
void DefineValorIsento(DataSet &ctrc); // the whole total where there is no base for the tax

// The table that a promotion puts in the place of this one today, for such a shipment; null: none.
QVariant TabelaDaPromocao(qint64 tabela, qint64 rota, Money peso, Money valorNota);

// Fills the composition, the total and the tax of a bill that is being edited, and asks what is the user's to say.
// After an objection these are as they were. One about "MERCADORIAS" wants the goods types chosen first.
std::optional<Objecao> CalculaFrete(const Conhecimento &ctrc, const Carga &carga, const MercadoriasFrete &mercadorias,
                                    ComposicaoFrete &composicao);
// The total that stands in the row becomes the composition's only item, and is taxed as it is.
void ForcaTotal(const Conhecimento &ctrc, ComposicaoFrete &composicao);

bool ImpostoPedeConfirmacao(const Conhecimento &ctrc); // its tax rule wants a code typed
