// The CFOP of a bill that is being typed: it follows places, payer and service until somebody chooses another one.
#pragma once

#include "data/query.h"

class CfopProposto
{
public:
    CfopProposto(DataSet &ctrc, DataSet &cfops, std::function<const DataSet &()> pagador)
        : m_ctrc(ctrc), m_cfops(cfops), m_pagador(std::move(pagador))
    {
    }

    void Comeca(const QVariant &cfop); // that of a bill which is new, or edited from now on
    // Whenever one of them may have changed. `temNota` is asked where the goods of the bill before had none.
    void Segue(const std::function<bool()> &temNota);
    void Anula(); // the annulled bill's comes later
    void NaoAnulaMais();
    bool Lembra(); // the saved one's. False: it is of this bill alone, and the next one doesn't begin with it

private:
    void Poe(const QVariant &cfop);
    QVariant Usual() const;
    QVariant DoPercurso(const QVariant &cfop);
    bool EhSubstituto(const QString &pagador, const QString &servico);

    DataSet &m_ctrc, &m_cfops;
    std::function<const DataSet &()> m_pagador; // his register
    int m_proposto = 0;
    QVariant m_usual;     // of the last bill that had none of its own
    QVariant m_semAnular; // what it was before the bill became an annulment
    // By payer and kind of service. Asked anew for each bill, as a colleague may have learned it meanwhile.
    QHash<std::pair<QString, QString>, bool> m_substitutos;
};
