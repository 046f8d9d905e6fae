// What is to be paid for an invoice, and whether.
#pragma once

#include <QString>

// SQL, by the table's name or alias.
inline QString ValorAPagarDa(const QString &duplicata)
{
    return QString("(coalesce(%1.VALOR, 0) - coalesce(%1.DESCONTO, 0) + coalesce(%1.MULTA, 0) "
                   "+ coalesce(%1.JUROS, 0) + coalesce(%1.OUTROS_ACESCIMOS, 0))")
        .arg(duplicata);
}

// SQL, likewise: the same as lists add it up, where a cancelled one asks for nothing.
inline QString ValorNaLista(const QString &duplicata)
{
    return QString("iif(%1.CANCELADO = 'T', 0, %2)").arg(duplicata, ValorAPagarDa(duplicata));
}
