// Branches that exchange, each with a database of its own, number their registers in ranges, so that two never give out
// the same code: the head office below ten million, branch 3 from thirty million on. Also those that aren't shared, for
// they may be one day.
#pragma once

#include <QString>

#include <optional>

struct FaixaDeCodigos
{
    QString tabela;
    qint64 antes = 0, ultimo = 9'999'999; // the range begins after `antes`

    static std::optional<FaixaDeCodigos> De(const QString &tabela); // none: nothing is exchanged
    static FaixaDeCodigos DestaFilial(const QString &tabela);       // also then
    // For what each branch counts for itself. When that one does so in a database of its own, what is made here in its
    // name is numbered apart.
    static FaixaDeCodigos EmNomeDe(qint64 filial);
    qint64 numero() const; // of the range: 0 is the head office's
    // A deleted row's code is not given out again. `condicao`: which rows are numbered so.
    qint64 proximo(const QString &coluna, const QString &condicao = QStringLiteral("1 = 1")) const;
    static void LembraExcluido(const QString &exclusao); // of one row, whoever deletes it: others may refer to it still

    // The sequences of the database number in these ranges too. At each start, and after each exchange.
    static void PassaSequencias();
};
