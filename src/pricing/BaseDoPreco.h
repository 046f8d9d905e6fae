// A quote or a dispatch note as it is priced: by which figures, and whether the total still is theirs.
#pragma once

#include "pricing/Frete.h"

#include <functional>

class BaseDoPreco
{
public:
    // `valor` is the column with the cargo's value, `outras` are those that count besides cargo, table and route.
    BaseDoPreco(DocumentoDeFrete tipo, DataSet &documento, ComposicaoFrete &composicao, MercadoriasFrete &mercadorias,
                const QString &valor, const QStringList &outras = {});

    CargaNaTabela Carga() const;
    // Where the goods were confirmed for something else they have to be chosen again. False: the user gave up.
    bool ConfirmaMercadorias(const std::function<bool()> &escolhe);
    // By table and route of the document, after that: the composition, and VALOR_TOTAL as its sum. False: the table has
    // no price there, and the user knows.
    bool Calcula(const DataSet &pagador);
    // The tax on that total, or on a typed one. The price is that of these figures then.
    void Tributa(const DataSet &pagador, bool totalDigitado = false);
    void TiraPreco(); // as if it had never had one

    void Guarda();                         // the total that stands there is that of these figures
    void Esquece() { m_guardado.clear(); } // something else has changed by which it was calculated
    bool Mudou() const { return Agora() != m_guardado; }

private:
    QStringList Agora() const;
    void MercadoriaPadrao();

    DocumentoDeFrete m_tipo;
    DataSet &m_documento;
    ComposicaoFrete &m_composicao;
    MercadoriasFrete &m_mercadorias;
    QString m_valor;
    QStringList m_outras, m_guardado;
};
