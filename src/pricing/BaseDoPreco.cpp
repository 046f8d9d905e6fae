#include "pricing/BaseDoPreco.h"

namespace {

const QStringList daMercadoria{"Valor_Unitario", "Peso", "PESO_CUBADO"};

} // namespace

BaseDoPreco::BaseDoPreco(DataSet &documento, MercadoriasFrete &mercadorias, const QString &valor,
                         const QStringList &outras)
    : m_documento(documento), m_mercadorias(mercadorias), m_carga{valor, "PESO", "PESO_CUBADO"}, m_outras(outras)
{
    connect(&documento, &DataSet::valueChanged, this, [this](const QString &column) {
        if (m_carga.contains(column)) AcompanhaCarga();
    });
}

void BaseDoPreco::Guarda()
{
    m_inteira = Inteira();
    m_dados = Dados();
}

BaseDoPreco::Carga BaseDoPreco::Inteira() const
{
    Carga cargo; // a zero that the save puts into an empty amount is no change
    for (const QString &column : m_carga) cargo << m_documento.money(column);
    return cargo;
}

QStringList BaseDoPreco::Dados() const
{
    QStringList data;
    for (const Money amount : Inteira()) data << amount.toShortest();
    for (const QString &column : m_outras) data << m_documento.string(column);
    for (int row = 0; row < m_mercadorias.fetchedRows(); ++row) {
        if (m_mercadorias.valueAt(row, "Regra") != "T") continue; // the others don't change the price
        for (const QString &column : daMercadoria + QStringList{"Quantidade", "COD_TIPO_MERCADORIA"})
            data << m_mercadorias.valueAt(row, column).toString();
    }
    return data;
}

// Goods of a single type that were all of the cargo stay all of it.
void BaseDoPreco::AcompanhaCarga()
{
    const Carga before = std::exchange(m_inteira, Inteira());
    if (m_mercadorias.fetchedRows() != 1) return;
    for (int i = 0; i < before.size(); ++i)
        if (m_mercadorias.valueAt(0, daMercadoria[i]).value<Money>() != before[i]) return;
    m_mercadorias.first();
    m_mercadorias.edit();
    for (int i = 0; i < before.size(); ++i) m_mercadorias.set(daMercadoria[i], QVariant::fromValue(m_inteira[i]));
    m_mercadorias.post();
}
