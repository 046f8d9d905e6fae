// What a quote, a bill of lading and a dispatch note keep in memory of their freight: the goods that are priced and the
// amounts that come of it.
#pragma once

#include "data/memorytable.h"

// The documents that are priced. They go about it alike, but not quite.
enum class DocumentoDeFrete { Cotacao, Conhecimento, Minuta };

// One row for each freight item: COD_FILIAL, COD_TABELA_PRINCIPAL (the document's number), COD_ITEM_CTRC, DESCRICAO,
// VALOR.
class ComposicaoFrete : public MemoryTable
{
public:
    explicit ComposicaoFrete(QObject *parent = nullptr);
    Money Soma() const;
    void EmCentavos(); // each amount by itself, so that their sum is one of whole cents, too
};

// One row for each goods type: Descricao, COD_TIPO_MERCADORIA, Valor_Unitario, Quantidade, Peso, PESO_CUBADO; Regra:
// the table has rules of its own for it, which Relacao measures by weight ("P"), value ("V") or quantity, and
// COBRAR_POR_VOLUME tells to be a price per unit.
class MercadoriasFrete : public MemoryTable
{
public:
    explicit MercadoriasFrete(QObject *parent = nullptr);
    Money Soma(const QString &coluna) const;
    Money SomaValor() const; // Quantidade × Valor_Unitario
};
