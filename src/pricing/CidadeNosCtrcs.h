// A bill keeps the towns of its route. When one of them was wrong in the register, the bills that haven't gone out yet
// would declare it.
#pragma once

#include "data/query.h"

class CidadeNosCtrcs
{
public:
    // For a register's save: `coluna` names what has changed in ROTA (its place, or the route itself), at the end that
    // the bills call `local`, "COLETA" or "ENTREGA". They had the town `antes`; the new one is a row as of DESTINO.
    void Muda(const QString &local, const QString &coluna, const QVariant &chave, const QVariant &antes,
              const DataRow &agora);
    void Pergunta(); // whether the bills follow
    void Corrige();  // writes them with the register

private:
    struct Ctrc
    {
        QVariant codigo, filial;
        QString local;
        DataRow cidade;
    };
    QList<Ctrc> m_ctrcs;
};
