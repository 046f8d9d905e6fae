#include "app/Registros.h"

#include "app/BancosDasFiliais.h"
#include "app/DataModulo.h"
#include "app/FaixaDeCodigos.h"
#include "app/RotinasSistema.h"
#include "app/ScriptDaLinha.h"
#include "base/ansi.h"
#include "base/clock.h"
#include "data/catalog.h"
#include "data/companion.h"
#include "data/sqltext.h"

#include <QMap>
#include <QSet>
#include <QUuid>

#include <memory>

namespace {

// A row for the auxiliary database that goes with a change. One that waits for the commit can be withdrawn by its code.
class Entry
{
public:
    explicit Entry(const char *deletion) : m_deletion(deletion) { waiting[m_number] = this; }
    virtual ~Entry() { waiting.remove(m_number); }
    Entry(const Entry &) = delete;
    Entry &operator=(const Entry &) = delete;

    static qint64 add(Connection &ofTheChange, const std::shared_ptr<Entry> &entry)
    {
        writeWithCommit(
            ofTheChange, Dados->IB_ConexaoAuxiliar,
            [entry] {
                if (waiting.contains(entry->m_number) && entry->code == 0) entry->write();
            },
            [entry] { withdraw(std::exchange(entry->code, 0), entry->m_deletion); });
        return ofTheChange.transaction().inTransaction() ? -entry->m_number : entry->code;
    }
    static void withdraw(qint64 code, const char *deletion)
    {
        if (code < 0) waiting.remove(-code);
        if (code > 0) Dados->IB_ConexaoAuxiliar.execute(QLatin1String(deletion), {{"codigo", code}});
    }

protected:
    virtual void write() = 0; // `code`: the one that the database has chosen
    // This one and those that came after it, all of one transaction: while one stands aside, nothing is added to it.
    QList<Entry *> fromHere() const { return {waiting.constFind(m_number), waiting.cend()}; }

    qint64 code = 0;

private:
    static inline QMap<qint64, Entry *> waiting;
    static inline qint64 last = 0;
    const char *m_deletion;
    qint64 m_number = ++last;
};

constexpr auto withoutScript = "delete from SCRIPT_EXPORTACAO where CODIGO = :codigo";
constexpr auto withoutAudit = "delete from AUDITORIA where COD_AUDITORIA = :codigo";

// A record about a change must not be what refuses it: the change itself says which of its columns is wrong.
QString storable(const QString &text) { return Ansi::decode(Ansi::encode(text).replace('\0', '?')); }

// An entry of the audit, or one of the changed values that follow it.
struct AuditRow
{
    QString action{}, table{}, description{}; // of an entry alone
    QString name;                             // its key; the value's column
    QString text, now{};                      // its comment; the value before and after

    bool isEntry() const { return !action.isEmpty(); }
};

// Most are short. So many of them travel together, in their order; the others, one by one.
constexpr qsizetype rowsTogether = 16, shortText = 1000;

bool isShort(const AuditRow &row) { return row.text.size() <= shortText && row.now.size() <= shortText; }

QString blockOfRows()
{
    QString parameters, calls;
    for (int i = 0; i < rowsTogether; ++i) {
        parameters += QStringLiteral(", ACAO%1 varchar(20) = :ACAO%1, TABELA%1 varchar(31) = :TABELA%1, "
                                     "DESCRICAO%1 varchar(250) = :DESCRICAO%1, NOME%1 varchar(250) = :NOME%1, "
                                     "TEXTO%1 varchar(%2) = :TEXTO%1, ATUAL%1 varchar(%2) = :ATUAL%1")
                          .arg(i)
                          .arg(shortText);
        calls += QStringLiteral("if (LINHAS > %1) then if (ACAO%1 is null) then "
                                "execute procedure PROC_GRAVA_AUDITORIA('true', null, null, null, CODIGO, TEXTO%1, "
                                "ATUAL%1, null, NOME%1, COD_FILIAL, null, null, null, null) returning_values X; "
                                "else begin execute procedure PROC_GRAVA_AUDITORIA('false', USUARIO, TABELA%1, "
                                "TEXTO%1, null, null, null, ACAO%1, null, COD_FILIAL, NOME%1, DESCRICAO%1, "
                                "COD_USUARIO, NOME_COMPUTADOR) returning_values CODIGO; "
                                "CODIGOS = CODIGOS || ' ' || CODIGO; end ")
                     .arg(i);
    }
    return "execute block (USUARIO varchar(150) = :USUARIO, COD_FILIAL varchar(20) = :COD_FILIAL, COD_USUARIO "
           "varchar(20) = :COD_USUARIO, NOME_COMPUTADOR varchar(100) = :NOME_COMPUTADOR, CODIGO varchar(20) = :CODIGO, "
           "LINHAS integer = :LINHAS"
           + parameters
           + ") returns (CODIGOS varchar(400)) as declare X integer; begin "
             "CODIGOS = ''; "
           + calls + "suspend; end";
}

class AuditEntry : public Entry
{
public:
    AuditEntry(const Registros::Alteracao &change, const QList<Registros::Detalhe> &values)
        : Entry(withoutAudit), m_who{{"USUARIO", Dados->qrUsuario.value("NOME")},
                                     {"COD_FILIAL", Dados->qrFilial.string("COD_FILIAL")},
                                     {"COD_USUARIO", Dados->qrUsuario.string("COD_USUARIO")},
                                     {"NOME_COMPUTADOR", NomeComputador()}}
    {
        const QString comment = Column{.letters = Column::Case::Upper}.convert(change.comentario).toString();
        m_rows << AuditRow{change.acao, change.tabela.toUpper(), change.descricaoTabela,
                           storable(change.chave).left(250), storable(comment).left(5000)};
        for (const Registros::Detalhe &value : values)
            m_rows << AuditRow{.name = storable(value.campo).left(250),
                               .text = storable(value.original),
                               .now = storable(value.atual)};
    }

private:
    void write() override
    {
        QList<AuditEntry *> entries;
        QList<AuditRow> rows;
        for (Entry *entry : fromHere())
            if (auto *other = dynamic_cast<AuditEntry *>(entry); other && other->m_who == m_who) {
                entries << other;
                rows << other->m_rows;
            }
        QList<qint64> codes;
        for (auto row = rows.cbegin(); row != rows.cend();) {
            const auto end = std::find_if_not(row, row + std::min(rowsTogether, rows.cend() - row), &isShort);
            const qint64 entry = codes.value(codes.size() - 1);
            if (row == end) {
                const qint64 code = writeAlone(*row, entry);
                if (row++->isEntry()) codes << code;
            } else {
                codes << writeTogether({row, end}, entry);
                row = end;
            }
        }
        for (qsizetype i = 0; i < entries.size(); ++i) entries[i]->code = codes.at(i);
    }

    QList<qint64> writeTogether(const QList<AuditRow> &rows, qint64 entry) const
    {
        static const QString block = blockOfRows();
        QVariantMap values = m_who;
        values.insert({{"CODIGO", entry}, {"LINHAS", rows.size()}});
        for (qsizetype i = 0; i < rowsTogether; ++i) {
            const AuditRow row = rows.value(i);
            const QString number = QString::number(i);
            values.insert({{"ACAO" + number, row.action},
                           {"TABELA" + number, row.table},
                           {"DESCRICAO" + number, row.description},
                           {"NOME" + number, row.name},
                           {"TEXTO" + number, row.text},
                           {"ATUAL" + number, row.now}});
        }
        QList<qint64> codes;
        const QString written = Dados->IB_ConexaoAuxiliar.value(block, values).toString();
        for (const QString &code : written.split(u' ', Qt::SkipEmptyParts)) codes << code.toLongLong();
        return codes;
    }

    qint64 writeAlone(const AuditRow &row, qint64 entry) const
    {
        QVariantMap values = m_who;
        values.insert({{"ACAO", row.action},
                       {"TABELA", row.table},
                       {"DESCRICAO", row.description},
                       {"NOME", row.name},
                       {"TEXTO", row.text},
                       {"ATUAL", row.now},
                       {"CODIGO", entry}});
        return Dados->IB_ConexaoAuxiliar
            .value(row.isEntry() ? "execute procedure PROC_GRAVA_AUDITORIA('false', :USUARIO, :TABELA, :TEXTO, null, "
                                   "null, null, :ACAO, null, :COD_FILIAL, :NOME, :DESCRICAO, :COD_USUARIO, "
                                   ":NOME_COMPUTADOR)"
                                 : "execute procedure PROC_GRAVA_AUDITORIA('true', null, null, null, :CODIGO, :TEXTO, "
                                   ":ATUAL, null, :NOME, :COD_FILIAL, null, null, null, null)",
                   values)
            .toLongLong();
    }

    QVariantMap m_who;
    QList<AuditRow> m_rows;
};

} // namespace

bool Registros::TabelaExportada(const QString &tabela)
{
    return TrocaDados() && Dados->qrTabelasExportacao.locate("NOME_TABELA", tabela.toUpper());
}

namespace {

class ScriptEntry : public Entry
{
public:
    ScriptEntry(Connection &ofTheChange, const QVariantMap &values)
        : Entry(withoutScript), m_ofTheChange(ofTheChange), m_values(values)
    {
    }

private:
    void write() override
    {
        if (m_values["TIPO_SCRIPT"].toString() == u"DELETE")
            FaixaDeCodigos::LembraExcluido(m_values["SCRIPT"].toString());
        Registros::Marca(m_ofTheChange, m_values["MARCA"].toString());
        code = Dados->IB_ConexaoAuxiliar
                   .value("insert into SCRIPT_EXPORTACAO (SCRIPT, TABELA, DATA_GERACAO, HORA_GERACAO, TIPO_SCRIPT, "
                          "PC_GERACAO, FILIAL_GERACAO, USUARIO_GERACAO, JA_EXPORTADO, LINHAS, MARCA) "
                          "values (:SCRIPT, :TABELA, :DATA, :HORA, :TIPO_SCRIPT, :PC_GERACAO, :FILIAL_GERACAO, "
                          ":USUARIO, 'F', :LINHAS, :MARCA) returning CODIGO",
                          m_values)
                   .toLongLong();
    }

    Connection &m_ofTheChange;
    QVariantMap m_values;
};

} // namespace

qint64 Registros::GravaScript(Connection &principal, const QString &sql, const QString &tabela, const QString &tipo,
                              qint64 codFilial, const QStringList &linhas)
{
    if (sql.isEmpty() || !TabelaExportada(tabela)) return 0;
    const QDateTime now = Clock::now();
    const QVariantMap values{{"SCRIPT", storable(sql)},
                             {"TABELA", tabela.toUpper()},
                             {"DATA", now.date()},
                             {"HORA", now.time()},
                             {"TIPO_SCRIPT", tipo},
                             {"PC_GERACAO", NomeComputador()},
                             {"FILIAL_GERACAO", codFilial},
                             {"LINHAS", linhas.isEmpty() ? QVariant() : linhas.join(u'\n')},
                             {"USUARIO", Dados->qrUsuario.value("COD_USUARIO")},
                             {"MARCA", QUuid::createUuid().toString(QUuid::WithoutBraces)}};
    return Entry::add(principal, std::make_shared<ScriptEntry>(principal, values));
}

void Registros::Marca(Connection &principal, const QString &marca)
{
    principal.execute("insert into INTEGRACAO_FEITAS (MARCA) values (:marca)", {{"marca", marca}});
}

void Registros::ApagaScript(qint64 codigo)
{
    try {
        Entry::withdraw(codigo, withoutScript);
    } catch (const DatabaseError &) {
        // The line is broken. It does no harm: the exchange sends no script whose change isn't there.
    }
}

// Elsewhere "where COD_ROTA is null" may be about other rows.
static QStringList unnamedRows(const QString &sql)
{
    const SqlChange change = SqlChange::parse(sql);
    const QStringList key = Catalog::primaryKey(Dados->IB_Frelvano, change.table);
    if (change.kind == SqlChange::Insert || key.isEmpty() || change.row(key)) return {};
    QStringList rows;
    const QString where = change.where.isEmpty() ? QString() : " where " + change.where;
    const QString columns = change.alias + u'.' + key.join(", " + change.alias + u'.');
    for (const DataRow &row :
         Dados->IB_Frelvano.rows("select " + columns + " from " + change.table + u' ' + change.alias + where)) {
        QStringList equalities;
        for (const QString &column : key) equalities << column + " = " + SqlLiteral(row[column]);
        rows << equalities.join(" and ");
    }
    return rows;
}

void Registros::Replica(Script &script, Connection &principal)
{
    script.beforeExecute.push_back([&principal](const QString &sql) -> std::function<void()> {
        QString verb, table;
        PegaTabelaDoComando(sql, verb, table);
        if (table.isEmpty() || !TabelaExportada(table)) return {};
        const QStringList rows = unnamedRows(sql);
        if (!principal.transaction().inTransaction()) principal.transaction().start(); // it ends with the statement
        const qint64 code = GravaScript(principal, sql, table, verb, Dados->qrFilial.integer("COD_FILIAL"), rows);
        return [code] { ApagaScript(code); };
    });
}

void Registros::Replica(Query &tabela, const std::function<bool(Query &)> &quando)
{
    struct Escrita
    {
        qint64 script = 0;
        std::optional<TransactionGuard> junto; // a row that is written outside a transaction, and its script
    };
    const auto escrita = std::make_shared<Escrita>();
    tabela.beforeWrite.push_back([&tabela, quando, escrita](DataSet &) {
        const bool principal = &tabela.connection() == &Dados->IB_Frelvano;
        if (!principal || !TabelaExportada(tabela.table())) return;
        const QString sql = ScriptDaLinha::escrita(tabela);
        if (sql.isEmpty()) return;
        if (quando && !quando(tabela)) { // others keep what is deleted here, and its code
            if (tabela.state() == DataState::Delete) FaixaDeCodigos::LembraExcluido(sql);
            return;
        }
        if (!Dados->transacao.inTransaction()) escrita->junto.emplace(Dados->IB_Frelvano);
        escrita->script = GravaScript(Dados->IB_Frelvano, sql, tabela.table(), ScriptDaLinha::tipo(tabela),
                                      Dados->tbConfig.integer("COD_FILIAL"));
    });
    tabela.duringWrite.push_back([escrita](DataSet &) {
        if (escrita->junto) escrita->junto->commit();
        escrita->junto.reset();
        escrita->script = 0;
    });
    tabela.onWriteError.push_back([escrita](DataSet &, const DatabaseError &) {
        ApagaScript(std::exchange(escrita->script, 0));
        escrita->junto.reset();
    });
}

qint64 Registros::GravaAuditoria(const Alteracao &alteracao, const QList<Detalhe> &detalhes)
{
    return Entry::add(Dados->IB_Frelvano, std::make_shared<AuditEntry>(alteracao, detalhes));
}

void Registros::ApagaAuditoria(qint64 codigo) { Entry::withdraw(codigo, withoutAudit); }

bool Registros::ColunaSecreta(const QString &tabela, const QString &coluna)
{
    static const QSet<QString> secret{"CONFIGURACAO.EMAIL_SENHA",
                                      "CONFIGURACAO.EMAIL_SUPORTE_SENHA",
                                      "CONFIGURACAO.ATUALIZACAO_PASS",
                                      "CONFIGURACAO.TOKEN_CONSULTA_RECEITA",
                                      "PARAMETROS_CTRC.EMAIL_CTE_SENHA",
                                      "PARAMETROS_CTRC.EMAIL_NFE_CLI_SENHA",
                                      "CONFIG_IMPORTACAO_EXPORTACAO.FTP_SENHA",
                                      "USUARIO.SENHA"};
    return secret.contains(tabela.toUpper() + u'.' + coluna.toUpper());
}

void Registros::GravaErro(const QString &componente, const QString &formulario, const QString &mensagem,
                          DataState estado)
{
    Dados->IB_ConexaoAuxiliar.execute("execute procedure PROC_GRAVA_LOG_ERRO(:COMPONENTE, :FORMULARIO, :USUARIO, "
                                      ":COMPUTADOR, '', :MENSAGEM, :ESTADO, :COD_FILIAL)",
                                      {{"COMPONENTE", componente},
                                       {"FORMULARIO", formulario},
                                       {"USUARIO", Dados->qrUsuario.value("NOME")},
                                       {"COMPUTADOR", NomeComputador()},
                                       {"MENSAGEM", storable(mensagem)},
                                       {"ESTADO", stateName(estado)},
                                       {"COD_FILIAL", Dados->qrFilial.value("COD_FILIAL")}});
}
