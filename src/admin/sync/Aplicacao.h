// The changes of one other branch on this database, all of one file or none. The rule: in doubt the head office's row
// stands, and nothing is lost unsaid. What can't be done yet, or was not done, stands in INTEGRACAO_PENDENCIAS.
//
// Here is what all do alike. The head office judges what comes (AplicacaoNaMatriz.h), a branch takes what comes from
// there (AplicacaoNaFilial.h).
#pragma once

#include "admin/sync/ChavesDeHoje.h"
#include "admin/sync/Diario.h"
#include "admin/sync/Linha.h"
#include "admin/sync/ListaDePendencias.h"
#include "data/connection.h"

#include <memory>

class Aplicacao
{
public:
    // `base`: the lowest one of the changes that come.
    static std::unique_ptr<Aplicacao> De(Diario &diario, const Vizinho &de, bool naMatriz, qint64 base);
    virtual ~Aplicacao() = default;
    Q_DISABLE_COPY_MOVE(Aplicacao)

    virtual void aplica(const Mudanca &mudanca) = 0;
    virtual void tentaPendentes();
    virtual void conclui() = 0; // all are made: what follows from it, and what needs no settling any more
    void descarta(const QString &script);
    void responde(const QString &pedido);     // the row that the branch lacks
    virtual void devolve(const Linha &linha); // who has it otherwise gets the row as it is here
    void commit(bool noDiario = true);

    int recusadas = 0; // new in the list

protected:
    Aplicacao(Diario &diario, const Vizinho &de, qint64 outroLado);

    // ---- What becomes of a change ----
    // True when it was made. `feita`: what was done of it, which is what the other branches get.
    virtual bool inclui(const Mudanca &mudanca, const SqlChange &change, const std::optional<Linha> &linha) = 0;
    virtual bool altera(const Mudanca &mudanca, SqlChange change, const std::optional<Linha> &linha,
                        QString &feita) = 0;
    virtual bool exclui(const Mudanca &mudanca, const SqlChange &change, std::optional<Linha> linha,
                        QString &feita) = 0;
    virtual bool realiza(const Mudanca &mudanca, const SqlChange &change, const std::optional<Linha> &linha,
                         qint64 codigo);
    virtual void larga(const Mudanca &mudanca, const Linha &linha) = 0; // it waited for a row that came with it
    virtual void mantemChave(const Mudanca &mudanca, SqlChange &change, const Linha &linha) = 0; // where it has a newer
    virtual void contaATodas(const QString &) {} // a script that follows from what was made
    virtual void registraDevolvidas();
    bool vaiDeVolta(const Linha &linha) const
    {
        return std::ranges::find(m_devolver, linha.id(), &Linha::id) != m_devolver.end();
    }
    virtual void registra(const Linha &devolvida) = 0;

    // ---- Their common steps ----
    bool jaVeio(const Mudanca &mudanca, bool soAEsperar = false) const; // it waits, or counts and was made just now
    bool soAnota(const Mudanca &mudanca);                               // one that was not made elsewhere
    bool tentaOuPendura(const Mudanca &mudanca);
    void executaInclusao(const SqlChange &change, const QString &script);
    static qint64 executaAlteracao(const SqlChange &change, const QString &script, const Linha &linha); // rows changed
    static std::vector<Linha> queSairiam(const Linha &linha); // it, if it is there, and what would go along
    bool executaExclusao(const Mudanca &mudanca, const QString &script, const std::optional<Linha> &linha,
                         const std::vector<Linha> &todas);
    bool mantem(const Mudanca &exclusao, const std::vector<Linha> &todas, const QString &motivo);
    bool naoPermite(const Mudanca &mudanca, const Linha &linha);
    static bool soOQueFoiDigitado(SqlChange &outros); // of a row that gives way to another of its key; false: nothing
    void avisa(const Mudanca &mudanca, const QString &motivo); // it was not made: both sides have it on their lists
    void anota(qint64 origem, const Mudanca &mudanca, const QString &motivo, bool tentar); // only here
    [[noreturn]] static void espera(const QString &motivo);

    Diario &m_diario;
    const Vizinho m_de;
    TransactionGuard m_tudo;
    std::vector<Diario::Registro> m_registros;
    ListaDePendencias m_lista;
    ChavesDeHoje m_chaves;

private:
    // Empty, or why the change has to wait.
    QString tenta(const Mudanca &mudanca, qint64 codigo);
    QString faz(const Mudanca &mudanca, qint64 codigo);
    void completaPagador(const SqlChange &change, const Linha &linha);
    void solta(const Linha &linha, qint64 antesDe); // what waited for this row has come with it

    const qint64 m_outroLado; // has on its list what this one has
    QSet<QString> m_contadas; // those that count, done just now
    std::vector<Linha> m_devolver;
};
