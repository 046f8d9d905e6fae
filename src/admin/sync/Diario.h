// The diary of what changed in this database: SCRIPT_EXPORTACAO, gathered into numbered batches. Each branch has one,
// and the other side tells up to which batch it has it. Changes that came from others stand in it too, with their
// origin. A batch is numbered by its moment, so that a database that was restored doesn't use a number again.
#pragma once

#include "admin/sync/Linha.h"
#include "admin/sync/Pacote.h"

#include <QSet>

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

    // What waits becomes the next batches. `base`: the last batch of the head office that is here.
    // `todas`: also those whose changes the main database doesn't have, as it was restored.
    void junta(qint64 base, bool todas = false);
    qint64 filial() const { return m_filial; }
    qint64 ultimo() const;
    bool tem(qint64 lote) const;
    bool tem(const QString &identidade) const;
    // What a branch doesn't have, after a batch, in order; until `cada` has had enough.
    void faltam(const Vizinho &vizinho, qint64 depoisDe, const std::function<bool(const Mudanca &)> &cada) const;

    // The row is gone under this key, but only got another one, which it then has here.
    bool renomeia(Troca::Linha &linha) const;
    // A branch goes on with the key that it was refused.
    void chamaAinda(const Troca::Linha &assim, const Troca::Linha &linha) const;

    // Whether both databases have just begun as copies of another branch's, whose own exchange then no longer counts.
    bool copiado();

    // Changes that others made, or that only one of them needs. They belong to the transaction of the main database.
    struct Registro
    {
        QString script;
        qint64 origem = 0, destino = 0; // 0: this branch; all
        QString identidade{}, motivo{}; // as in Mudanca; without identity it gets one
    };
    void grava(const std::vector<Registro> &registros);
    void guardaRecebidos(); // the last batches of the others, lest a restored main database asks for them again

    bool restaurado() const;       // the main database, but not this one
    void recuperado() const;       // it has again what stands here
    static QSet<QString> feitas(); // the marks of what the main database has, of what is in no batch yet

private:
    // Rows whose key was changed, each by the former and the one after it, in order. Who was refused a new one goes on
    // with it until he hears of that, and means the row that kept its own.
    struct Trocas : std::vector<std::pair<Troca::Linha, Troca::Linha>>
    {
        void anota(const QString &script, bool recusada);
    };
    const Trocas &trocasDeChave(const QString &tabela) const;

    qint64 m_filial;
    mutable QHash<QString, Trocas> m_trocas; // of the tables that were asked for
};
