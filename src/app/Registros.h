// What every change leaves on the auxiliary database: the statement that takes it to the other branches, the entry of
// who changed what, and the log of errors that nobody handled.
//
// They are written before the change itself, on another connection. What stands here for a change that is rolled back
// with `Dados->transacao` is taken back with it; a caller whose single write fails takes its own back.
#pragma once

#include "data/query.h"

#include <QString>

namespace Registros {

// ---- Replication ----
bool TabelaExportada(const QString &tabela);
// The record's code; 0 when the table is not one that other branches share.
qint64 GravaScript(const QString &sql, const QString &tabela, const QString &tipo, qint64 codFilial);
void ApagaScript(qint64 codigo); // 0: nothing

// ---- Audit ----
struct Alteracao
{
    QString acao; // INSERT, UPDATE, EDIT, DELETE, LOGON
    QString tabela, descricaoTabela, chave, comentario;
};
qint64 GravaAuditoria(const Alteracao &alteracao); // the entry's code
void GravaDetalhe(qint64 codigo, const Alteracao &alteracao, const QString &campo, const QString &original,
                  const QString &atual);
void ApagaAuditoria(qint64 codigo); // 0: nothing

// Columns whose content is shown to nobody: the audit names them and masks their values.
bool ColunaSecreta(const QString &tabela, const QString &coluna);

// ---- Errors ----
void GravaErro(const QString &componente, const QString &formulario, const QString &mensagem, DataState estado);

} // namespace Registros
