// The diary of what changed in this database: SCRIPT_EXPORTACAO, gathered into numbered batches. Each branch has one,
// and the other side tells up to which batch it has it. Changes that came from others stand in it too, with their
// origin. A batch is numbered by its moment, so that a database that was restored doesn't use a number again.
#pragma once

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

    // What waits becomes the next batches. `base`: the last batch of the head office that is here. Scripts without
    // their change are left out, unless the changes of others have just been made on the same rows.
    void junta(qint64 base, bool conferindo = true);
    qint64 filial() const { return m_filial; }
    qint64 ultimo() const;
    bool tem(qint64 lote) const;
    bool tem(const QString &identidade) const;
    // What a branch doesn't have, after a batch, in order; until `cada` has had enough.
    void faltam(const Vizinho &vizinho, qint64 depoisDe, const std::function<bool(const Mudanca &)> &cada) const;

    // Whether both databases have just begun as copies of another branch's, whose own exchange then no longer counts.
    bool copiado();

    // The registers that this branch or others share: FaixaDeCodigos numbers them all in ranges.
    QStringList compartilhadas() const;
    void compartilham(const QStringList &tabelas); // others do

    // Changes that others made, or that only one of them needs. They are written here before the main database commits
    // them, and count once it has: `marca` goes into both. conclui() ends what was cut off between the two.
    struct Registro
    {
        QString script;
        qint64 origem = 0, destino = 0; // 0: this branch; all
        QString identidade{}, motivo{}; // as in Mudanca; without identity it gets one
    };
    void prepara(const std::vector<Registro> &registros, const QString &marca);
    void marca(const QString &marca); // in the main database
    void conclui();

    // How many changes the main database counts, and the number of the last one here. A restored one counts less.
    static qint64 numeroAqui();
    qint64 ultimoNumero() const;
    static void passaNumero(qint64 ultimo);

private:
    bool juntaUm(qint64 base, bool conferindo);
    qint64 m_filial;
};
