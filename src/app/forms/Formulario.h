// What record forms and dialogs have in common: the changes they write are audited and sent to the other branches, and
// they know the keys of the settings. Derive from TFrModeloCadastro or TfrmTelaComum, not from this.
#pragma once

#include "app/DataModulo.h"
#include "data/query.h"
#include "ui/controls.h"
#include "ui/window.h"

class Formulario : public Window
{
public:
    bool OutraTela = false; // another form opened this one for one record or task
    QString Nome_Tabela;
    QString Chave_Tabela;
    QString descricao_auditoria; // the sentence of the next audit entry
    qint64 AuditoriaChave = 0;   // the audit entry of the latest change, 0: none
    int CodigoDeErro_Tabela = 0; // Firebird's code of the latest refused write, 0: none so far

    // The audit entry of a row's pending change, or of its deletion. Comes before the write.
    void GravaAuditoria(bool Excluindo, Query &qryAAuditar);
    void ApagaItemAuditoria(qint64 chave);
    void PostaComAuditoria(Query &linha);  // both or, with an exception, neither
    void ExcluiComAuditoria(Query &linha); // the same; also while the record is only viewed

    QString NomeTela() const;       // as settings and rights know this window: its class without the T
    QList<Query *> Tabelas() const; // every query of the form

protected:
    Formulario();

    // The end of a base's FormCreate: every query of the form is replicated, and the user's rights hold.
    void PadronizaPropDasTabelas();

    // What the two bases do differently.
    virtual QString AcaoDeAlteracao() const = 0;                // what the audit calls an edit
    virtual QString ChaveDaTabela(const QString &tabela) const; // the column by which it finds the row
    virtual bool Replica(Query &) const { return true; }        // whether this write goes to the other branches

    // Whether the key is the one of a setting such as "ATALHO_PESQUISA".
    static bool EhAtalho(int key, const char *configuracao);
    bool FocoEmLista() const; // the cursor is in a control that has its own use for the arrow keys
    void FormKeyDown(int &key, Qt::KeyboardModifiers shift) override;
    void FormKeyPress(QChar &key) override;
    virtual bool EnterPassaBotoes() const { return false; } // but for those at the foot

private:
    void ComAuditoria(bool excluindo, Query &linha);
};

// Queries of a window on the main connection, named as they are called: QUERIES(qrUF, qrRota)
struct WindowQuery : Query
{
    WindowQuery(QObject *window, const char *name) : Query(Dados->IB_Frelvano, window)
    {
        setObjectName(QLatin1String(name));
    }
};
#define QUERIES(...) UI_EXPAND(UI_QUERY(__VA_ARGS__))
#define UI_QUERY(name, ...)                                                                                            \
    WindowQuery name{this, #name};                                                                                     \
    __VA_OPT__(UI_QUERY_AGAIN UI_PARENS(__VA_ARGS__))
#define UI_QUERY_AGAIN() UI_QUERY
