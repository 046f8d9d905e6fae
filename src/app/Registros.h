// What every change leaves on the auxiliary database: the statement that takes it to the other branches, the entry of
// who changed what, and the log of errors that nobody handled.
//
// While `Dados->transacao` is held, scripts and entries wait in memory, under a negative code, and are written with its
// commit, in the order of their changes; those of what is undone, never. Otherwise they are written at once, before the
// change itself, and a caller whose write then fails takes them back.
#pragma once

#include "data/query.h"

#include <QList>
#include <QString>

class Script;

namespace Registros {

// ---- Replication ----
bool TabelaExportada(const QString &tabela);
// The record's code; 0 when the table is not one that other branches share, or for an empty text. `principal`: the
// connection of the change itself. `linhas`: the rows that a statement is about whose text doesn't name them, each as
// "COD_SETOR = 7".
qint64 GravaScript(Connection &principal, const QString &sql, const QString &tabela, const QString &tipo,
                   qint64 codFilial, const QStringList &linhas = {});
void ApagaScript(qint64 codigo); // 0: nothing
// The mark of a change in the main database, committed with it: a script without is one whose change never came.
void Marca(Connection &principal, const QString &marca);
// What runs or is written here from now on goes to the other branches. `quando`: asked before each write.
void Replica(Script &script, Connection &principal);
void Replica(Query &tabela, const std::function<bool(Query &)> &quando = {});

// ---- Audit ----
struct Alteracao
{
    QString acao; // INSERT, UPDATE, EDIT, DELETE, LOGON
    QString tabela, descricaoTabela, chave, comentario;
};
struct Detalhe
{
    QString campo, original, atual;
};
qint64 GravaAuditoria(const Alteracao &alteracao, const QList<Detalhe> &detalhes = {}); // the entry's code
void ApagaAuditoria(qint64 codigo);                                                     // 0: nothing

// Columns whose content is shown to nobody: the audit names them and masks their values.
bool ColunaSecreta(const QString &tabela, const QString &coluna);

// ---- Errors ----
void GravaErro(const QString &componente, const QString &formulario, const QString &mensagem, DataState estado);

} // namespace Registros
