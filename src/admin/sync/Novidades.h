// What the head office has changed and a branch doesn't know of yet, from its diary. By this it judges what the branch
// sends.
#pragma once

#include "admin/sync/Diario.h"

class Novidades
{
public:
    Novidades(const Diario &diario, const Vizinho &filial, qint64 base);

    // Since the branch had a batch of the head office's.
    bool mudou(const Linha &linha, qint64 base) const; // anything
    bool mudou(const Linha &linha, const QString &coluna, qint64 base) const;
    bool excluiu(const Linha &linha, qint64 base) const;
    bool devolveu(const Linha &linha, qint64 base) const;                    // the whole row, as it was then
    static QStringList Juntas(const QString &tabela, const QString &coluna); // who changes one decides on all

    // ---- While the branch's changes are made ----
    void sabeDe(const QString &identidade, const Linha &linha);
    void mudaDeChave(const SqlChange &mudanca, const Linha &linha); // what is known of a row holds when it gets another
    void decide(const Linha &linha, const QString &coluna);         // of which the branch can't know yet
    void exclui(const Linha &linha);                                // the branch still has it
    void renasce(const Linha &linha);                               // what was decided was on the one before
    void excluiTambem(const Linha &outra, const Linha &linha);
    void libera(const Linha &linha, const QStringList &colunas); // nothing is decided on them

private:
    struct Ultima
    {
        qint64 lote = 0;
        QString identidade{};
    };
    QHash<QString, QHash<QString, Ultima>> m_mudadas; // row, column: the last change of it
    QHash<QString, qint64> m_devolvidas;              // in which batch
};
