// The changes of one other branch on this database, all of one file or none. The rule: in doubt the head office's row
// stands, and nothing is lost unsaid. What can't be done yet, or was not done, stands in INTEGRACAO_PENDENCIAS.
#pragma once

#include "admin/sync/Diario.h"
#include "admin/sync/EstoqueDosItens.h"
#include "admin/sync/Linha.h"
#include "admin/sync/ListaDePendencias.h"
#include "data/connection.h"

#include <map>

class Aplicacao
{
public:
    // `naMatriz`: this is the head office, which compares with what the branch didn't know yet. `base`: the lowest one
    // of the changes that come.
    Aplicacao(Diario &diario, const Vizinho &de, bool naMatriz, qint64 base);

    void aplica(const Mudanca &mudanca);
    void tentaPendentes();
    void descarta(const QString &script);
    void riscaOQueVale(); // what has become so after all needs no settling
    void responde(const QString &pedido); // the row that the branch lacks
    void devolve(const Linha &linha);     // who has it otherwise gets the row as it is here
    void commit(bool noDiario = true);

    int recusadas = 0; // new in the list

private:
    void conhece(qint64 base);
    bool jaVeio(const Mudanca &mudanca);
    void pedeSeMudou(const Mudanca &mudanca);
    void refazMinhas(const Linha &linha);
    bool mudou(const Linha &linha, const QString &coluna, qint64 base) const; // empty: any column
    bool mudouDuplicata(const SqlChange &change, const Linha &linha, qint64 base) const;
    QStringList decididas(const SqlChange &change, const Linha &linha, qint64 base) const;
    bool enviou(const Linha &duplicata, qint64 base) const;
    void avisaDoBanco(const Mudanca &mudanca, const SqlChange &change, const Linha &linha);

    // Empty, or why the change has to wait.
    QString tenta(const Mudanca &mudanca, qint64 codigo);
    QString faz(const Mudanca &mudanca, qint64 codigo);
    bool comChavesDeHoje(SqlChange &change, std::optional<Linha> &linha) const;
    bool renomeiaPais(const QString &tabela, const std::function<QString *(const QString &coluna)> &onde) const;
    bool renomeiaLinha(Linha &linha) const;
    void mudaDeChave(const SqlChange &change, const Linha &linha);
    void mantemChave(const Mudanca &mudanca, SqlChange &change, const Linha &linha);
    bool inclui(const Mudanca &mudanca, const SqlChange &change, const std::optional<Linha> &linha);
    void avisaDoSegundo(const Mudanca &mudanca, SqlChange outros, const Linha &linha);
    void mantemDecididas(const Mudanca &mudanca, SqlChange &change, const Linha &linha);
    void recusaItem(const Mudanca &mudanca, const SqlChange &change, const Linha &item);
    // `feita`: what was done of it, which is what the other branches get.
    bool altera(const Mudanca &mudanca, SqlChange change, const std::optional<Linha> &linha, QString &feita);
    bool exclui(const Mudanca &mudanca, const SqlChange &change, std::optional<Linha> linha, QString &feita);
    bool ficamOutrasLinhas(const Mudanca &mudanca, const SqlChange &change, const Linha &linha);
    void renomeiaNomeadas();
    void acertaEstoque(const Mudanca &mudanca, const SqlChange &change,
                       const std::vector<EstoqueDosItens::Item> &antes);
    void completaPagador(const SqlChange &change, const Linha &linha);

    void pendura(const Mudanca &mudanca, const QString &motivo); // to be tried again
    void avisa(const Mudanca &mudanca, const QString &motivo);   // it was not made: both sides have it on their lists
    void anota(qint64 origem, const Mudanca &mudanca, const QString &motivo, bool tentar);
    void registraDevolvidas();
    void liberaPerdidos();                          // bills that no invoice charges, though they name one
    void solta(const Linha &linha, qint64 antesDe); // what waited for this row has come with it

    Diario &m_diario;
    Vizinho m_de;
    bool m_naMatriz, m_daMatriz;
    TransactionGuard m_tudo;
    std::vector<Diario::Registro> m_registros;
    ListaDePendencias m_lista;
    struct Ultima
    {
        qint64 lote = 0;
        QString identidade{};
    };
    QHash<QString, QHash<QString, Ultima>> m_mudadas; // row, column: the last change of it
    QSet<QString> m_contadas;                         // those that count, done just now
    QSet<QString> m_julgadas;                         // those about lines of the stock
    std::vector<Linha> m_soltos;                      // bills that their invoices may have let go
    QSet<QString> m_itensRecusados;                   // invoices
    // By their rows: what this branch has changed, unknown to the head office.
    QHash<QString, std::vector<SqlChange>> m_minhas;
    // Rows that new ones name without a foreign key, by the table of these and their own id.
    std::map<std::pair<QString, QString>, std::pair<Linha, const Catalog::ForeignKey *>> m_nomeadas;
    bool m_perdida = false; // the change had been lost here: all branches may have it
    std::vector<Linha> m_devolver;
    QSet<QString> m_paraTodas;                          // of these
    QHash<QString, qint64> m_devolvidas;                // before, in which batch
    std::vector<std::pair<Linha, SqlChange>> m_ficaram; // values that the branch gets as they are now
};
