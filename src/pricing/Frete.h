// What a quote, a bill of lading and a dispatch note keep in memory of their freight: the goods that are priced and the
// amounts that come of it.
#pragma once

#include "data/memorytable.h"

// The documents that are priced. They go about it alike, but not quite.
enum class DocumentoDeFrete { Cotacao, Conhecimento, Minuta };

// What is carried, as far as the price goes by it.
struct CargaDoFrete
{
    Money valor{}, peso{}, cubado{}, volumes{};
    Money PesoCobrado() const; // the cubed one where there is any, with the two decimals that a bill shows
    bool operator==(const CargaDoFrete &) const = default;
};

Money ParteDe(Money valor, Money quantas); // what each is worth; together never more than all of them

// By what the goods of a type are charged, where a table has prices of their own for them. Documents keep the letters:
// P weight, V value, Q so much for each volume and nothing else, N that and something else, F a fixed price, which may
// be for each or for all.
struct Relacao
{
    QString letras;

    explicit operator bool() const { return !letras.isEmpty(); } // there are any
    bool Tem(QChar letra) const { return letras.contains(letra); }
    bool PeloPreco() const { return Tem(u'Q'); } // which stands in the place of a unit's value
    bool PorVolume() const { return Tem(u'Q') || Tem(u'N'); }
    bool Fixo() const { return Tem(u'F'); }
    bool operator==(const Relacao &) const = default;
};

constexpr qint64 itemFretePeso = 4; // the component that is charged by weight, and carries the embedded tax

// One row for each freight item: COD_ITEM_CTRC, DESCRICAO, VALOR.
class ComposicaoFrete : public MemoryTable
{
public:
    explicit ComposicaoFrete(QObject *parent = nullptr);
    Money Soma() const;
    void EmCentavos(); // each amount by itself, so that their sum is one of whole cents, too

    void Avisa(const CargaDoFrete &carga) const; // of what a new one may charge too little for

    QString semFaixa;     // it lacks a price by weight or value, though the table has some
    bool porPeso = false; // the table charges by it
};

// One row for each goods type: Descricao, COD_TIPO_MERCADORIA, Valor_Unitario, Quantidade, Peso, PESO_CUBADO; Relacao:
// which prices of its own it had when it was chosen; Regra: it goes by them; Presumida: nobody has chosen it yet.
// Goods of a single type that are all of the cargo stay all of it, whatever that is. Others are confirmed for a cargo.
class MercadoriasFrete : public MemoryTable
{
public:
    explicit MercadoriasFrete(QObject *parent = nullptr);
    Money Soma(const QString &coluna) const;
    Money SomaValor() const; // Quantidade × Valor_Unitario
    Money Contadas() const;  // of those that are charged by their number

    void Confirma(const CargaDoFrete &carga)
    {
        m_carga = carga;
        m_cada = false;
    }
    const CargaDoFrete &Confirmada() const { return m_carga; }
    bool TemPrecoProprio() const; // any of them
    bool Presumidas() const { return fetchedRows() == 1 && valueAt(0, "Presumida") == "T"; }
    Relacao RelacaoDe(int linha) const;
    QStringList Figuras(const CargaDoFrete &carga) const; // by which this cargo is priced
    bool Inteiras(); // of a single type, and all of the cargo
    void Acompanha(CargaDoFrete carga);
    void Muda(const QVariantMap &colunas); // by what such goods are charged

private:
    QVariantMap Todas(const CargaDoFrete &carga) const; // the current row's figures if it is all of that cargo

    CargaDoFrete m_carga; // that they were confirmed for
    bool m_cada = false;  // there were several pieces: a 1 may only be the first digit of their new number
};

// A document's remarks begin with the goods that are charged by the volume, no longer with those of before.
void AnotaPorVolume(DataSet &documento, const QString &coluna, const QString &separador, const MercadoriasFrete &antes,
                    const MercadoriasFrete &agora);
// Where they still stand there, it is with their number and price of now.
void CorrigePorVolume(DataSet &documento, const QString &coluna, const QString &separador,
                      const MercadoriasFrete &mercadorias);
