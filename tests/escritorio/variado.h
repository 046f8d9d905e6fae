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

    // ---- retaguarda.cpp ----
    std::vector<Tarefa> daRetaguarda();
    qint64 daFilial(const char *coluna, const QString &tabela, const QString &condicao = "1 = 1");
    // Opens a register at this row. He corrects it, thinks better of that, or deletes it.
    void mudaDeIdeia(const QString &entrada, const char *chave, qint64 numero, const Tela::Passo &correcao);
    Tela::Passo umaDas(const QList<Tela::Valores> &correcoes);
    QList<ItemDeEstoque> itens(bool comPreco);
    Tela::Passo outrosItens(bool comPreco);
    void parcela(qint64 conta);
    void chegaExtrato(qint64 cheque);
    void despacha();
    void mudaColeta(qint64 coleta);
    void recebeNaDuplicata(qint64 duplicata);
    void mudaCliente();
    void reajusta();

    std::map<qint64, Carga> m_cargas; // of the bills that he has typed
};
