// The changes of one other branch on this database, all of one file or none.
//
// The head office judges what comes. Where it has changed the same since the last batch that the branch knew, its own
// stands, and the other value goes on both lists. A branch takes what comes from there. What the database refuses waits
// on the list. A row that both have touched goes back as it is then, and the branch makes on it again what the head
// office hasn't judged yet.
#pragma once

#include "admin/sync/Diario.h"
#include "admin/sync/Linha.h"
#include "data/connection.h"

#include <QHash>

#include <map>

class Aplicacao
{
public:
    Aplicacao(const Diario &diario, const Vizinho &de, bool naMatriz, const std::vector<Mudanca> &mudancas);

    void recebe(const Mudanca &mudanca);
    void tentaPendentes();
    void devolve(const Linha &linha); // the other side gets the row as it is here, or hears that there is none
    void commit();

    int recusadas = 0; // new in the list

private:
    // Empty, or why the change has to wait.
    QString tenta(const Mudanca &mudanca, qint64 codigo = std::numeric_limits<qint64>::max());
    // ---- At the head office ----
    void julga(const Mudanca &mudanca, const SqlChange &change, const Linha &daLa);
    void julgaInclusao(const Mudanca &mudanca, const SqlChange &change, const Linha &linha);
    void julgaAlteracao(const Mudanca &mudanca, SqlChange change, const Linha &linha);
    void julgaExclusao(const Mudanca &mudanca, const Linha &linha);
    void faz(const Mudanca &mudanca, const QString &script); // and all others get it
    // ---- In a branch ----
    void toma(const Mudanca &mudanca, const SqlChange &change, const Linha &linha, qint64 codigo);

    void recebeLinha(const Mudanca &mudanca, const SqlChange &change, const Linha &linha);
    void recusa(const Mudanca &mudanca, const QString &motivo); // both sides have it on their lists
    void pendura(const Mudanca &mudanca, const QString &motivo, const std::optional<Linha> &linha); // until it comes
    // What waited for this row no longer does.
    std::vector<Mudanca> solta(const Linha &linha, qint64 antesDe = std::numeric_limits<qint64>::max());

    // What this side has changed while the other didn't know: at the head office since the first of the changes was
    // made, in a branch what the head office hasn't judged yet.
    struct Daqui
    {
        qint64 lote;
        SqlChange change;
    };
    bool mudou(const Linha &linha, qint64 base, const QString &coluna = {}) const; // no column: anything of it
    bool eNova(const Linha &linha) const;                                          // in a branch

    struct Pendente
    {
        Mudanca mudanca;
        QString linha;
    };

    const Diario &m_diario;
    const Vizinho m_de;
    const bool m_naMatriz;
    TransactionGuard m_tudo;
    QHash<QString, std::vector<Daqui>> m_daqui; // by the rows' ids
    QHash<QString, Linha> m_hoje;               // rows that have got another key here, by their former ids
    std::map<qint64, Pendente> m_esperam;       // by their code in the list
    std::vector<Diario::Registro> m_registros;
};
