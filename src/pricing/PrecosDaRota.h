// What a table has on a route for single goods types, and by what that charges the goods of a freight. All of a cargo
// goes by whichever prices there are; whoever has parted it confirms the parts when table, route or cargo change.
#pragma once

#include "pricing/Faixa.h"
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
        QChar medida; // P by weight, V by value, and its band; else by their number
        Faixa faixa;
        bool porUnidade; // marked as one by volumes, and fixed
        bool variavel; // by the weight or the value
        bool sozinho; // other goods pay neither this item nor a freight by weight, so it is no surcharge
    };

    PrecosDaRota() = default;
    PrecosDaRota(qint64 tabela, qint64 rota);

    bool Existem() const { return m_existem; } // any price at all
    QString Faltam(const QString &ou) const; // said where there is none, with what else may be done
    bool TabelaVazia() const; // on every route: who pays by it agrees on each price
    const std::vector<Proprio> &Proprios() const { return m_proprios; }
    Relacao RelacaoDe(qint64 tipo) const;
    bool Dependem(qint64 tipo) const; // goods of this type would travel free of what others pay
    // Goods that are all of the cargo go by these prices from here on. Said of others that have to be confirmed anew;
    // empty: they were, for such prices and for this cargo.
    QString Cobra(MercadoriasFrete &mercadorias, const CargaDoFrete &carga) const;

private:
    void CobraInteiras(MercadoriasFrete &mercadorias) const;
    Money PrecoDeCada(const MercadoriasFrete &mercadorias) const;

    std::vector<Proprio> m_proprios;
    qint64 m_tabela = 0;
    bool m_existem = false;
};
