#include "admin/sync/ChavesDeHoje.h"

#include "app/DataModulo.h"

static Connection &database() { return Dados->IB_Frelvano; }

bool ChavesDeHoje::poeEm(SqlChange &change, std::optional<Linha> &linha) const
{
    const bool inserts = change.kind == SqlChange::Insert;
    if (!linha && !inserts) return false;
    bool renamed = renomeiaPais(change.table, [&](const QString &column) {
        const auto found = std::ranges::find(change.values, column, &std::pair<QString, QString>::first);
        return found == change.values.end() ? nullptr : &found->second;
    });
    if (!inserts) renamed |= renomeia(*linha) || m_diario.renomeia(*linha);
    return renamed;
}

// The rows that one names in the columns that `onde` finds.
bool ChavesDeHoje::renomeiaPais(const QString &tabela,
                                const std::function<QString *(const QString &coluna)> &onde) const
{
    bool renamed = false;
    for (const Catalog::ForeignKey &link : Troca::Ligacoes()) {
        if (link.table != tabela) continue;
        std::optional<Linha> parent = Troca::Nomeada(link, onde);
        if (!parent || !m_diario.renomeia(*parent)) continue;
        for (qsizetype i = 0; i < link.key.size(); ++i) *onde(link.columns[i]) = parent->valores[i];
        renamed = true;
    }
    return renamed;
}

bool ChavesDeHoje::renomeia(Linha &linha) const
{
    Linha now = linha;
    const bool renamed = !linha.existe() && renomeiaPais(linha.tabela, [&](const QString &column) {
        const qsizetype at = now.chave.indexOf(column);
        return at < 0 ? nullptr : &now.valores[at];
    });
    if (!renamed || !now.existe()) return false;
    linha = now;
    return true;
}

void ChavesDeHoje::nomeou(const SqlChange &change)
{
    for (const Catalog::ForeignKey &link : Troca::LigacoesSemChave())
        if (const auto values = link.table == change.table ? change.row(link.columns) : std::nullopt) {
            const Linha named{link.parent, link.key, *values};
            m_nomeadas[{link.table, named.id()}] = {named, &link};
        }
}

// No foreign key has refused the number that an entry invoice no longer has.
void ChavesDeHoje::corrigeNomeadas(const std::function<void(const QString &script)> &feita)
{
    for (const auto &[place, one] : std::exchange(m_nomeadas, {})) {
        const auto &[named, link] = one;
        Linha now = named;
        if (!m_diario.renomeia(now)) continue;
        now.chave = link->columns;
        const QString script = " UPDATE " + link->table + " SET " + now.igualdades().join(", ") + " WHERE " +
                               Linha{link->table, link->columns, named.valores}.onde();
        try {
            TransactionGuard attempt(database());
            if (database().executeCounting(script) > 0) feita(script);
            attempt.commit();
        } catch (const DatabaseError &error) { // it has such lines already, which are later
            if (error.isConnectionLost()) throw;
        }
    }
}
