// What a bill of lading costs: by which rate table, with which tax.
#pragma once

#include "ctrc/bill/Pagador.h"
#include "pricing/Frete.h"

constexpr int itemOutrosValores = 0; // the code of that component
void AcrescentaOutrosValores(ComposicaoFrete &composicao, const DataSet &ctrc); // where the bill has any
void AcrescentaItemPadrao(ComposicaoFrete &composicao, const DataSet &ctrc);    // with the bill's total
void DefineValorIsento(DataSet &ctrc); // the whole total where there is no base for the tax

// Fills the composition, the total and the tax of a bill that is being edited, and asks what is the user's to say.
// After an objection these are as they were. One about "MERCADORIAS" wants the goods types chosen first.
std::optional<Objecao> CalculaFrete(const Conhecimento &ctrc, const Carga &carga, const MercadoriasFrete &mercadorias,
                                    ComposicaoFrete &composicao);
// The total that stands in the row becomes the composition's only item, and is taxed as it is.
void ForcaTotal(const Conhecimento &ctrc, ComposicaoFrete &composicao);

bool ImpostoPedeConfirmacao(const Conhecimento &ctrc); // its tax rule wants a code typed
bool ConfirmaIsencao(const Conhecimento &ctrc);        // asked where no tax rule applies
