// What a quote, a bill of lading and a dispatch note keep in memory of their freight: the goods that are priced and the
// amounts that come of it.
#pragma once

#include "data/memorytable.h"

// The documents that are priced. They go about it alike, but not quite.
enum class DocumentoDeFrete { Cotacao, Conhecimento, Minuta };

struct CargaDoFrete
{
    Money valor{}, peso{}, cubado{}, volumes{};
    Money PesoCobrado() const; // the cubed one where there is any, with the two decimals that a bill shows
    bool operator==(const CargaDoFrete &outra) const // as far as the price goes by it: volumes are counted as goods
    {
        return valor == outra.valor && peso == outra.peso && cubado == outra.cubado;
    }
};

// And by what it is priced. Null: not chosen yet.
struct CargaNaTabela
{
    CargaDoFrete carga;
    QVariant tabela, rota;
    bool operator==(const CargaNaTabela &) const = default;
};

constexpr qint64 itemFretePeso = 4; // the component that is charged by weight, and carries the embedded tax

// One row for each freight item: COD_ITEM_CTRC, DESCRICAO, VALOR.
class ComposicaoFrete : public MemoryTable
{
public:
    explicit ComposicaoFrete(QObject *parent = nullptr);
    Money Soma() const;
    void EmCentavos(); // each amount by itself, so that their sum is one of whole cents, too

    QString aviso; // that the weight isn't charged, though the table has prices by weight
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

    bool TemPrecoProprio() const; // any of them
    // Goods count for the cargo, the table and the route that they were chosen for.
    void Confirma(const CargaNaTabela &para) { m_para = para; }
    const CargaNaTabela &Confirmadas() const { return m_para; }
    void Acompanha(const CargaDoFrete &carga); // a single type without a price of its own is all of it

private:
    CargaNaTabela m_para;
};

// A line for each type that is charged by the volume, before the document's remarks.
void AnotaPorVolume(DataSet &documento, const QString &coluna, const QString &separador,
                    const MercadoriasFrete &mercadorias);
