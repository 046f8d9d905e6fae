// INTEGRACAO_PENDENCIAS, as the exchange fills and clears it. Three things stand there: changes of a branch that wait
// for something and are tried again (TENTAR = 'T'), changes that were not made, which somebody settles ('F'; the
// window's side is Pendencias.h), and rows that this branch asks the head office for once more (null).
#pragma once

#include "admin/sync/Diario.h"

#include <map>

class ListaDePendencias
{
public:
    explicit ListaDePendencias(qint64 filial); // knows what waits of this branch

    static bool Tem(const QString &identidade, bool soAEsperar = false);
    static void Apaga(qint64 codigo);
    void anota(qint64 origem, const Mudanca &mudanca, const QString &motivo, bool tentar);

    // ---- What waits ----
    qint64 base(qint64 outra) const;                        // the lowest one of the changes, or the other
    bool espera(const QString &linha, qint64 codigo) const; // an earlier change of the same row does
    // `como` tells why the change still has to wait. One that is made may clear others.
    void tenta(const std::function<QString(const Mudanca &mudanca, qint64 codigo)> &como);
    // Those that waited for a row have come with it.
    std::vector<Mudanca> solta(const Linha &linha, qint64 antesDe, const Diario &diario);
    void tira(const QString &identidade); // it waits no longer

    // ---- What somebody settles ----
    // Takes out who wrote something down, printed, checked or bought it, and when: each branch has its own.
    static void TiraAnotacoes(SqlChange &change);
    // Who has typed once more no longer waits for what he had typed before, unless a customer still pays for it.
    // `origem` 0: whoever made it, and it is settled.
    static void EsqueceAnteriores(qint64 origem, const SqlChange &change, const Linha &linha);
    // What has become so after all. The scripts of what can be made now, and was.
    static QStringList RiscaOQueVale(bool naMatriz);

    // ---- What is asked for ----
    static void Pede(const Linha &linha);
    static void Recebeu(const Linha &linha);
    // With the rows that the changes of that branch wait for: their own, or those that they refer to.
    static QStringList PedidosA(qint64 filial);

private:
    struct Pendente
    {
        Mudanca mudanca;
        QString linha;
    };
    std::map<qint64, Pendente> m_esperam;
};
