// What a quote, a bill of lading and a dispatch note keep in memory of their freight: the goods that are priced and the
// amounts that come of it.
#pragma once

#include "data/memorytable.h"

// The documents that are priced. They go about it alike, but not quite.
enum class DocumentoDeFrete { Cotacao, Conhecimento, Minuta };

// What is carried, as far as the price goes by it.
struct CargaDoFrete
{
    Money valor, peso, cubado, volumes;
    Money PesoCobrado() const; // the cubed one where there is any, with the two decimals that a bill shows
    bool operator==(const CargaDoFrete &) const = default;
};

constexpr qint64 itemFretePeso = 4; // the component that is charged by weight, and carries the embedded tax

// One row for each freight item: COD_ITEM_CTRC, DESCRICAO, VALOR.
class ComposicaoFrete : public MemoryTable
{
public:
    explicit ComposicaoFrete(QObject *parent = nullptr);
    Money Soma() const;
    void EmCentavos(); // each amount by itself, so that their sum is one of whole cents, too

    QString semFaixa; // said of a new one that lacks the price by weight, though the table has some
};

// One row for each goods type: Descricao, COD_TIPO_MERCADORIA, Valor_Unitario, Quantidade, Peso, PESO_CUBADO; Regra:
// it goes by the table's own rules for it. These go by weight (Relacao "P"), value ("V"), quantity (empty) or several
// of them ("PVN", see PrecosDaRota), and COBRAR_POR_VOLUME tells that there is a price per unit.
class MercadoriasFrete : public MemoryTable
{
public:
    explicit MercadoriasFrete(QObject *parent = nullptr);
    Money Soma(const QString &coluna) const;
    Money SomaValor() const; // Quantidade × Valor_Unitario

    void Confirma(const CargaDoFrete &carga) { m_carga = carga; }
    const CargaDoFrete &Confirmada() const { return m_carga; }
    // How many volumes there are counts only for what is charged by them.
    bool ConfirmadasPara(CargaDoFrete carga, bool comVolumes = false) const;
    bool TemPrecoProprio() const; // any of them
    QStringList Figuras(const CargaDoFrete &carga) const; // by which this cargo is priced
    void Acompanha(const CargaDoFrete &carga); // goods of a single type that were all of the cargo stay all of it

private:
    CargaDoFrete m_carga; // that they were confirmed for
};

// A document's remarks begin with the goods that are charged by the volume, no longer with those of before.
void AnotaPorVolume(DataSet &documento, const QString &coluna, const QString &separador, const MercadoriasFrete &antes,
                    const MercadoriasFrete &agora);
