// What record forms and dialogs have in common: the changes they write are audited and sent to the other branches, and
// they know the keys of the settings. Derive from TFrModeloCadastro or TfrmTelaComum, not from this.
#pragma once

#include "data/query.h"
#include "ui/controls.h"
#include "ui/window.h"

class Formulario : public Window
{
public:
    ~Formulario() override;

    bool OutraTela = false;      // another form opened this one for one record or task
    QString Nome_Tabela;
    QString Chave_Tabela;
    QString descricao_auditoria; // the sentence of the next audit entry
    qint64 CodigoExportacao = 0; // the replication script of the latest write, 0: none
    qint64 AuditoriaChave = 0;   // the audit entry of the latest change, 0: none
    int CodigoDeErro_Tabela = 0; // Firebird's code of the latest refused write

    // The audit entry of a dataset's pending change (or of its deletion). Call it before the write.
    void GravaAuditoria(bool Excluindo, Query &qryAAuditar);
    void ApagaItemAuditoria(qint64 chave);

    // The name under which settings and rights know this window: its class without the T.
    QString NomeTela() const;
    QList<Query *> Tabelas() const; // every query of the form

protected:
    Formulario();

    // Audits and replicates every query of the form. The bases call it in FormCreate.
    void PadronizaPropDasTabelas();
    // The key of a setting such as "ATALHO_PESQUISA", 0: none.
    static int Atalho(const QString &configuracao);
};

// Queries of a window on the main connection: QUERIES(qrUF, qrRota)
#define QUERIES(...) UI_EXPAND(UI_QUERY(__VA_ARGS__))
#define UI_QUERY(name, ...)                                                                                            \
    Query name{Dados->IB_Frelvano, this};                                                                              \
    __VA_OPT__(UI_QUERY_AGAIN UI_PARENS(__VA_ARGS__))
#define UI_QUERY_AGAIN() UI_QUERY
