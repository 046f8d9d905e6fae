// The prices of a rate table that change in one step, as one entry of the audit trail: who raised them, and from what.
#pragma once

#include "app/Registros.h"

class PrecosAlterados
{
public:
    // `regra` is a row of TABELA_COMPOSICAO. A new price has no `antes`, a deleted one no `agora`.
    void Anota(const DataSet &regra, const QString &rota, std::optional<Money> antes, std::optional<Money> agora);
    void Grava(const QString &acao, const QVariant &tabela, const QString &comentario) const;

private:
    QList<Registros::Detalhe> m_precos;
};
