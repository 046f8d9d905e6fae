// Rows that are numbered "highest plus one", which two stations may arrive at together.
#pragma once

#include "data/dataset.h"

// Posts the row with this number, or with the next one that nobody has taken meanwhile.
inline void PostaComNumero(DataSet &linha, const QString &coluna, qint64 numero)
{
    for (int tentativas = 100;; ++numero) {
        try {
            linha.set(coluna, numero);
            return linha.post();
        } catch (const DatabaseError &erro) {
            if (erro.isDuplicateKey() && --tentativas > 0) continue;
            linha.cancel();
            throw;
        }
    }
}
