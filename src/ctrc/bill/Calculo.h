// What a bill of lading costs: by which rate table, with which tax.
#pragma once

#include "ctrc/bill/Pagador.h"
#include "pricing/Frete.h"

constexpr int itemOutrosValores = 0;                                            // the code of that component
void AcrescentaOutrosValores(ComposicaoFrete &composicao, const DataSet &ctrc); // where the bill has any
void DefineValorIsento(DataSet &ctrc); // the whole total where there is no base for the tax

// By which table a bill is priced.
struct TabelaDoCTRC
{
    qint64 tabela = 0; // the payer's, or the one that the user chose
    QVariant promocao; // the table that prices in its place; null: none
    qint64 QueCobra() const { return promocao.isNull() ? tabela : promocao.toLongLong(); }
};
// Asks what is the user's to say.
std::optional<Objecao> EscolheTabela(const Conhecimento &ctrc, const CargaDoFrete &carga, TabelaDoCTRC &tabela);
// Fills the composition, the total and the tax of a bill that is being edited.
void CalculaFrete(const Conhecimento &ctrc, const CargaDoFrete &carga, const TabelaDoCTRC &tabela,
                  const MercadoriasFrete &mercadorias, ComposicaoFrete &composicao);
// The total that stands in the row becomes the composition's only item, and is taxed as it is.
void ForcaTotal(const Conhecimento &ctrc, ComposicaoFrete &composicao);

bool GanhouRegraDeImposto(const Conhecimento &ctrc);   // exempt, though its route has a rate by now
bool ImpostoPedeConfirmacao(const Conhecimento &ctrc); // its tax rule wants a code typed
bool ConfirmaIsencao(const Conhecimento &ctrc);        // asked where no tax rule applies
