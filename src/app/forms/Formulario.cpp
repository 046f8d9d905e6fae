#include "app/forms/Formulario.h"

#include "app/Registros.h"
#include "app/RotinasSistema.h"
#include "app/UserControl.h"
#include "app/forms/ModeloPesquisa.h"
#include "app/principal/Sobre.h"
#include "base/atend.h"
#include "base/rotinas.h"
#include "data/catalog.h"
#include "ui/errors.h"

namespace {

// What the audit shows of a value; of a secret one only that there is one.
QString auditText(const Column &column, const QVariant &value, bool secret)
{
    return secret && !value.isNull() ? QStringLiteral("********") : column.text(value);
}

// The program fills some empty fields with a blank, which nobody has typed.
bool differ(const Column &column, const QVariant &old, const QVariant &now)
{
    const QString before = column.text(old), after = column.text(now);
    return before != after && !(before + after).trimmed().isEmpty();
}

} // namespace

Formulario::Formulario()
{
    // No buttons in the title: one leaves by those below, which know what is to be saved.
    setWindowFlags(Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint);
    LookupBox::setSearchDialog(Pesquisa);
}

QString Formulario::NomeTela() const { return className().mid(1); }
QList<Query *> Formulario::Tabelas() const { return findChildren<Query *>(); }

void Formulario::PadronizaPropDasTabelas()
{
    for (Query *query : Tabelas()) {
        if (query->property("replicada").toBool()) continue;
        query->setProperty("replicada", true);
        Registros::Replica(*query, [this](Query &tabela) { return Replica(tabela); });
        query->onWriteError.push_back(
            [this](DataSet &, const DatabaseError &error) { CodigoDeErro_Tabela = error.code(); });
    }
    Dados->UserControl1->AplicaDireitos(*this, NomeTela());
}

// ---- Audit ----------------------------------------------------------------------------------------------------------

QString Formulario::ChaveDaTabela(const QString &tabela) const
{
    return Catalog::primaryKey(Dados->IB_Frelvano, tabela).value(0);
}

void Formulario::GravaAuditoria(bool Excluindo, Query &qryAAuditar)
{
    Query &row = qryAAuditar;
    const QString comment = std::exchange(descricao_auditoria, {});
    const QString table = row.table(), key = ChaveDaTabela(table);
    AuditoriaChave = 0;
    if (table.isEmpty() || key.isEmpty()) {
        return Message::error(
            "Falha na gravação da auditoria do sistema.\r\n"
            "Para registrar uma auditoria,\r\na tabela "
            + table + " deve possuir uma chave primária.\r\nComunique este erro ao administrador do sistema.");
    }

    QList<Registros::Detalhe> details;
    const bool inserts = row.state() == DataState::Insert && row.objectName() != u"TbPrincipal";
    const bool edits = row.state() == DataState::Edit;
    for (const Column &column : row.columns()) {
        const bool secret = Registros::ColunaSecreta(table, column.name);
        const QVariant old = row.oldValue(column.name), now = row.value(column.name);
        if (Excluindo || inserts || (edits && row.isModified(column.name) && differ(column, old, now)))
            details << Registros::Detalhe{Catalog::describe(row.connection(), table, column.name),
                                          auditText(column, old, secret), auditText(column, now, secret)};
    }
    if (details.isEmpty()) return;

    const Registros::Alteracao change{Excluindo ? QStringLiteral("DELETE")
                                      : inserts ? QStringLiteral("INSERT")
                                                : AcaoDeAlteracao(),
                                      table, Catalog::describe(row.connection(), table), row.string(key), comment};
    AuditoriaChave = Registros::GravaAuditoria(change, details);
}

void Formulario::ApagaItemAuditoria(qint64 chave) { Registros::ApagaAuditoria(chave); }

void Formulario::ComAuditoria(bool excluindo, Query &linha)
{
    std::optional<TransactionGuard> whole; // the entry and the scripts share the fate of the change
    if (!Dados->transacao.inTransaction()) whole.emplace(Dados->IB_Frelvano);
    const auto confirm = [&whole] {
        if (whole) whole->commit();
    };
    GravaAuditoria(excluindo, linha);
    try {
        if (!excluindo) return linha.post(confirm);
        linha.remove();
        confirm();
    } catch (...) {
        ApagaItemAuditoria(std::exchange(AuditoriaChave, 0));
        throw;
    }
}

void Formulario::PostaComAuditoria(Query &linha) { ComAuditoria(false, linha); }

void Formulario::ExcluiComAuditoria(Query &linha)
{
    const AtEnd asBefore([&linha, locked = linha.isReadOnly()] { linha.setReadOnly(locked); });
    linha.setReadOnly(false);
    ComAuditoria(true, linha);
}

// ---- Keys -----------------------------------------------------------------------------------------------------------

bool Formulario::EhAtalho(int key, const char *configuracao)
{
    // Before there is a database, and when it is away, a window can be answered all the same.
    static QHash<QString, QString> known{{"ATALHO_SALVAR", "F5"}, {"ATALHO_CANCELAR", "ESC"}};
    const QString setting = QString::fromLatin1(configuracao);
    try {
        if (Dados->tbConfig.isActive()) known[setting] = Dados->tbConfig.string(setting);
    } catch (const DatabaseError &error) {
        if (!error.isConnectionLost()) throw;
    }
    return key != 0 && key == CodigoTecla(known.value(setting));
}

bool Formulario::FocoEmLista() const
{
    QWidget *focus = focusWidget();
    return dynamic_cast<LookupBox *>(focus) || qobject_cast<QComboBox *>(focus)
           || qobject_cast<QAbstractItemView *>(focus) || qobject_cast<QPlainTextEdit *>(focus);
}

void Formulario::FormKeyDown(int &key, Qt::KeyboardModifiers shift)
{
    // What can't be typed, such as a city, can be searched all the same.
    auto *control = dynamic_cast<Control *>(focusWidget());
    if (control && control->searchHandler()
        && (control->isWritable() || (control->dataset() && control->dataset()->isEditing()))
        && EhAtalho(key, "ATALHO_PESQUISA")) {
        key = 0;
        return Errors::guard(control->widget(), control->searchHandler());
    }
    constexpr int f1 = 112, up = 38, down = 40;
    if (key == f1 && Dados->tbConfig.isActive()) {
        key = 0;
        TfrmAjudaTeclasAtalho().exec();
    } else if (!FocoEmLista() && (key == up || key == down) && !(shift & Qt::AltModifier)) { // that opens a list
        key == up ? focusPrevious() : focusNext();
        key = 0;
    }
}

// To the next control. From what is typed for a list that is the button that adds it; where nothing was typed the list
// is complete, and Enter leads past it and the remark beside it.
void Formulario::FormKeyPress(QChar &key)
{
    if (key != u'\r') return;
    key = {};
    const auto *field = qobject_cast<const QLineEdit *>(focusWidget());
    const bool listed = field && field->property("listed").toBool();
    const bool passes = listed ? field->text().isEmpty() : EnterPassaBotoes();
    const auto isPassed = [listed](const QWidget *next) {
        return (listed && qobject_cast<const QAbstractScrollArea *>(next))
               || (qobject_cast<const QPushButton *>(next) && !dynamic_cast<const Bar *>(next->parentWidget()));
    };
    do focusNext();
    while (passes && isPassed(focusWidget()));
}
