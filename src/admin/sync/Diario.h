// The diary of what changed in this database: SCRIPT_EXPORTACAO, gathered into numbered batches. Each branch has one,
// and the other side tells up to which batch it has it. Changes that came from others stand in it too, with their
// origin. A batch is numbered by its moment, so that a database that was restored doesn't use a number again.
#pragma once

#include "admin/sync/Linha.h"
#include "admin/sync/Pacote.h"

#include <functional>

// How far the exchange with another branch is.
struct Vizinho
{
    qint64 filial = 0;
    qint64 sequencia = 0, momento = 0; // of its last file
    qint64 lote = 0;                   // the last batch of its diary that is here
    std::optional<qint64> confirmado;  // the last of ours that is there; nothing: it has never told
    qint64 perdido = 0;                // up to here it lacks its own changes too: it was restored

    static Vizinho De(qint64 filial);
    void grava() const;
};

class Diario
{
public:
    explicit Diario(qint64 filial) : m_filial(filial) {}

    // A main database that was restored alone knows less than its diary: what it has no mark of comes back from the
    // others.
    void segueOPrincipal() const;
    // What waits becomes the next batches. `base`: the last batch of the head office that is here.
    void junta(qint64 base) const;
    qint64 ultimo(qint64 ate = std::numeric_limits<qint64>::max()) const; // its last batch up to that one
    bool tem(const QString &identidade) const;
    // What a branch doesn't have, after a batch, in order; until `cada` has had enough.
    void faltam(const Vizinho &vizinho, qint64 depoisDe, const std::function<bool(const Mudanca &)> &cada) const;

    // Changes that others made, or that only one of them needs. They belong to the transaction of the main database.
    struct Registro
    {
        QString script;
        qint64 origem = 0, destino = 0; // 0: this branch; all
        QString identidade{}, motivo{}; // as in Mudanca; without identity it gets one
    };
    void grava(const std::vector<Registro> &registros) const;
    static Registro Devolve(const Linha &linha, qint64 filial); // as it is when the file goes out

private:
    qint64 m_filial;
};
