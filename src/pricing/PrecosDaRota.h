// What a table has on a route for single goods types. Who enters a freight tells how much of them it has, and that is
// priced. So when table, route or cargo are others afterwards, somebody has to confirm the goods anew.
#pragma once

#include "pricing/Frete.h"

#include <vector>

class PrecosDaRota
{
public:
    struct Proprio
    {
        qint64 tipo;
        QString regra, mercadoria; // how the table and how the register call it
        Money valor;
        QString relacao; // as in MercadoriasFrete
        bool porUnidade; // marked as one by volumes, and fixed
        bool variavel; // by the weight or the value
    };

    PrecosDaRota() = default;
    PrecosDaRota(qint64 tabela, qint64 rota);

    bool Existem() const { return m_existem; } // any price at all
    QString Faltam() const; // said where there is none
    const std::vector<Proprio> &Proprios() const { return m_proprios; }
    // A line of goods remembers in its Relacao which prices were there when it was chosen, even if it doesn't go by
    // them (`especial` false).
    QString Relacao(qint64 tipo, bool especial) const;
    bool Tem(qint64 tipo) const;
    bool Cobra(qint64 tipo, const QString &relacao) const; // by weight ("P"), or by value ("V")
    // A fixed price is multiplied by the quantity. Where the table doesn't mark it as one by volumes, it may be meant
    // for them all.
    bool PorVolume(qint64 tipo) const;   // has one that is marked
    bool SoPorVolume(qint64 tipo) const; // and none that needs the value of the goods: it stands as a unit's
    bool Fixo(qint64 tipo) const;        // has one that isn't marked
    bool Confirmado(qint64 tipo, const QString &relacao, bool especial) const; // or there is none to confirm
    // Why the goods have to be confirmed anew; empty: they were, for such prices and for this cargo.
    QString Duvida(const MercadoriasFrete &mercadorias, const CargaDoFrete &carga) const;

private:
    template <class Condicao> bool Algum(qint64 tipo, Condicao condicao) const;

    std::vector<Proprio> m_proprios;
    qint64 m_tabela = 0;
    bool m_existem = false;
};
