// The figures by which a quote or a dispatch note is priced. It knows whether the total still is theirs, and lets the
// goods keep up with them.
#pragma once

#include "pricing/Frete.h"

class BaseDoPreco : public QObject
{
public:
    // `valor` is the column of the goods' value, `outras` are those that count besides it and the weights.
    BaseDoPreco(DataSet &documento, MercadoriasFrete &mercadorias, const QString &valor, const QStringList &outras);

    void Guarda(); // the total that stands there is that of these figures
    bool Mudou() const { return Dados() != m_dados; }

private:
    using Carga = QList<Money>; // in the order of its columns
    Carga Inteira() const;
    QStringList Dados() const;
    void AcompanhaCarga();

    DataSet &m_documento;
    MercadoriasFrete &m_mercadorias;
    QStringList m_carga, m_outras, m_dados;
    Carga m_inteira;
};
