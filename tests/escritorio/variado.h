// An office whose clerks do work of every kind, drawn by lot: each payer, service, border and branch, corrections,
// complements, annulments with their replacements, lorries and insurers, discounts, reversals, and what the office
// spends. They also make mistakes. The same seed does the same work.
#pragma once

#include "sorteado.h"

class Variado : public Sorteado
{
public:
    explicit Variado(quint32 semente);

    // What the program refused, each with its job. A fault of the program itself ends the work.
    QStringList trabalha(int tarefas);

private:
    QString um(const QStringList &todos) { return todos[sorteia(0, int(todos.size()) - 1)]; }
    qint64 ctrc(const QString &condicao); // these three of the branch in which he works
    qint64 manifesto(const QString &condicao);
    qint64 conta(const QString &condicao);
    qint64 duplicata(const QString &condicao)
    {
        return umDos("select COD_DUPLICATA from DUPLICATA where CANCELADO = 'F' and " + condicao);
    }

    void conheceOMundo();
    Carga novaCarga();
    Tela::Valores pagador();
    Tela::Valores servico();
    Tela::Valores engano();
    static void cruzaFronteira(Tela ctrc, bool paraFora);
    void digita();
    void recebeMercadoria();
    void entregaNoGalpao(qint64 ctrc);
    void desfazEntrega(qint64 entrega);
    void corrigePorCarta(qint64 ctrc);
    void gasta();
    void compra();
    void corrigeCompra(qint64 nota);
    void corrigeRecibo(qint64 rpa);
    void viaja();
    void mudaNaEstrada(qint64 manifesto);
    void corrige(qint64 ctrc);
    void complementa(qint64 ctrc);
    void anulaESubstitui(qint64 ctrc);
    void cobraSozinho(qint64 ctrc);
    void retomaCobranca(qint64 duplicata);
    void mudaCobranca(qint64 duplicata);

    std::map<qint64, Carga> m_cargas; // of the bills that he has typed
};
