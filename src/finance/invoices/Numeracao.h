// The invoices' numbers. A bank knows a title by its number alone, and branches with databases of their own hear too
// late of each other's invoices: so each has ranges of its own.
#pragma once

#include <QSet>

namespace Duplicatas {

// A branch's ranges lie so far apart.
inline constexpr qint64 entreTrechos = 5'000'000;

class Numeracao
{
public:
    Numeracao(); // as the branches are now

    bool daqui(qint64 numero) const; // no other database gives it out
    // One sequence for all branches of a database: from the counter on, but behind the highest invoice. It is the first
    // of so many in a row. Throws Recusa when there are none.
    qint64 proximo(qint64 contador, qint64 quantos = 1) const;

private:
    qint64 maior() const; // invoice with such a number

    bool m_separada = false, m_naMatriz = false;
    qint64 m_filial = 0;
    QSet<qint64> m_outras; // that number for themselves
};

qint64 ProximoNumero();        // for an invoice that is made or renumbered now
void NuncaMais(qint64 numero); // a bank or a customer may still have it: no later invoice gets this number

} // namespace Duplicatas
