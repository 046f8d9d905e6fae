#include "app/Registros.h"

#include "app/DataModulo.h"
#include "app/RotinasSistema.h"
#include "app/ScriptDaLinha.h"
#include "base/ansi.h"
#include "base/clock.h"
#include "data/catalog.h"
#include "data/companion.h"
#include "data/sqltext.h"

#include <QElapsedTimer>
#include <QSet>

#include <memory>

namespace {

// Rows for the auxiliary database that go with a change. Those that wait for a commit can be withdrawn by their code.
class Entry
{
public:
    // `write` gives the code that the database has chosen, by which `deletion` takes the entry back.
    static qint64 add(std::function<qint64()> write, const char *deletion)
    {
        const auto entry = std::make_shared<Entry>();
        writeWithCommit(
            Dados->IB_Frelvano, Dados->IB_ConexaoAuxiliar,
            [entry, write = std::move(write)] {
                if (waiting.contains(entry->m_waitsAs)) entry->m_code = write();
            },
            [entry, deletion] { withdraw(std::exchange(entry->m_code, 0), deletion); });
        return Dados->transacao.inTransaction() ? entry->m_waitsAs : entry->m_code;
    }
    static void withdraw(qint64 code, const char *deletion)
    {
        if (code < 0) waiting.remove(code);
        if (code > 0) Dados->IB_ConexaoAuxiliar.execute(QLatin1String(deletion), {{"codigo", code}});
    }

    Entry() { waiting << m_waitsAs; }
    ~Entry() { waiting.remove(m_waitsAs); }

private:
    static inline QSet<qint64> waiting;
    static inline qint64 last = 0;
    qint64 m_waitsAs = --last, m_code = 0;
};

constexpr auto withoutScript = "delete from SCRIPT_EXPORTACAO where CODIGO = :codigo";
constexpr auto withoutAudit = "delete from AUDITORIA where COD_AUDITORIA = :codigo";

// A record about a change must not be what refuses it: the change itself says which of its columns is wrong.
QString storable(const QString &text) { return Ansi::decode(Ansi::encode(text).replace('\0', '?')); }

QVariantMap auditParameters(const Registros::Alteracao &change)
{
    return {{"USUARIO", Dados->qrUsuario.value("NOME")},
            {"TABELA", change.tabela.toUpper()},
            {"COMENTARIO",
             storable(Column{.letters = Column::Case::Upper}.convert(change.comentario).toString()).left(5000)},
            {"ACAO", change.acao},
            {"COD_FILIAL", Dados->qrFilial.string("COD_FILIAL")},
            {"CHAVE_TABELA", storable(change.chave).left(250)},
            {"DESCRICAO_TABELA", change.descricaoTabela},
            {"COD_USUARIO", Dados->qrUsuario.string("COD_USUARIO")},
            {"NOME_COMPUTADOR", NomeComputador()}};
}

// Changed values are mostly short. So many of them travel together; the others, one by one.
constexpr qsizetype linesTogether = 8, shortText = 1000;

bool isShort(const Registros::Detalhe &line)
{
    return line.campo.size() <= 250 && line.original.size() <= shortText && line.atual.size() <= shortText;
}

QString blockOfLines()
{
    QString parameters, calls;
    for (int i = 0; i < linesTogether; ++i) {
        parameters += QStringLiteral(", C%1 varchar(250) = :campo%1, O%1 varchar(%2) = :original%1, "
                                     "A%1 varchar(%2) = :atual%1").arg(i).arg(shortText);
        calls += QStringLiteral("if (LINHAS > %1) then execute procedure PROC_GRAVA_AUDITORIA('true', null, null, "
                                "null, CODIGO, O%1, A%1, null, C%1, FILIAL, null, null, null, null) "
                                "returning_values X; ")
                     .arg(i);
    }
    return "execute block (CODIGO varchar(20) = :codigo, FILIAL varchar(20) = :filial, LINHAS integer = :linhas"
           + parameters + ") as declare X integer; begin " + calls + "end";
}

void auditTogether(qint64 header, const QVariant &branch, const QList<Registros::Detalhe> &lines)
{
    static const QString block = blockOfLines();
    QVariantMap values{{"codigo", header}, {"filial", branch}, {"linhas", lines.size()}};
    for (qsizetype i = 0; i < linesTogether; ++i) {
        const Registros::Detalhe line = lines.value(i);
        const QString number = QString::number(i);
        values.insert({{"campo" + number, line.campo},
                       {"original" + number, storable(line.original)},
                       {"atual" + number, storable(line.atual)}});
    }
    Dados->IB_ConexaoAuxiliar.execute(block, values);
}

// The header, or with its code one of its lines.
qint64 audit(QVariantMap values, qint64 header = 0, const Registros::Detalhe &line = {})
{
    values.insert({{"GRAVADETELHE", header ? "true" : "false"},
                   {"CODIGO", header ? QVariant(header) : QVariant()},
                   {"NOME_CAMPO", line.campo},
                   {"ORIGINAL", storable(line.original)},
                   {"ATUAL", storable(line.atual)}});
    return Dados->IB_ConexaoAuxiliar
        .value("execute procedure PROC_GRAVA_AUDITORIA(:GRAVADETELHE, :USUARIO, :TABELA, :COMENTARIO, :CODIGO, "
               ":ORIGINAL, :ATUAL, :ACAO, :NOME_CAMPO, :COD_FILIAL, :CHAVE_TABELA, :DESCRICAO_TABELA, :COD_USUARIO, "
               ":NOME_COMPUTADOR)",
               values)
        .toLongLong();
}

} // namespace

// Another station may have ticked it since this one has started.
bool Registros::TabelaExportada(const QString &tabela)
{
    static QElapsedTimer read;
    Query &shared = Dados->qrTabelasExportacao;
    if (!shared.isActive()) return false;
    if (!read.isValid() || read.hasExpired(3000)) {
        shared.reopen();
        read.start();
    }
    return shared.locate("NOME_TABELA", tabela.toUpper());
}

// The code of a deleted row is remembered, lest another row gets it: branches may still refer to the old one.
static void remembersCode(const QString &script)
{
    const SqlChange change = SqlChange::parse(script);
    const auto row = change.row(Catalog::primaryKey(Dados->IB_Frelvano, change.table));
    bool isNumber = false;
    const qint64 code = row && row->size() == 1 ? row->first().toLongLong(&isNumber) : 0;
    if (isNumber)
        Dados->IB_ConexaoAuxiliar.execute("insert into INTEGRACAO_CODIGOS (TABELA, CODIGO) values (:tabela, :codigo)",
                                          {{"tabela", change.table}, {"codigo", code}});
}

qint64 Registros::GravaScript(const QString &sql, const QString &tabela, const QString &tipo, qint64 codFilial,
                              const QStringList &linhas)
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
                             {"USUARIO", Dados->qrUsuario.value("COD_USUARIO")}};
    return Entry::add([values, deletes = tipo == u"DELETE"] {
        if (deletes) remembersCode(values["SCRIPT"].toString());
        QVariantMap numbered = values;
        numbered["NUMERO"] = NumeroDaAlteracao();
        return Dados->IB_ConexaoAuxiliar
                   .value("insert into SCRIPT_EXPORTACAO (SCRIPT, TABELA, DATA_GERACAO, HORA_GERACAO, TIPO_SCRIPT, "
                          "PC_GERACAO, FILIAL_GERACAO, USUARIO_GERACAO, JA_EXPORTADO, LINHAS, NUMERO) "
                          "values (:SCRIPT, :TABELA, :DATA, :HORA, :TIPO_SCRIPT, :PC_GERACAO, :FILIAL_GERACAO, "
                          ":USUARIO, 'F', :LINHAS, :NUMERO) returning CODIGO",
                          numbered)
                   .toLongLong();
    }, withoutScript);
}

qint64 Registros::NumeroDaAlteracao()
{
    return Dados->IB_Frelvano.value("select next value for GEN_INTEGRACAO from RDB$DATABASE").toLongLong();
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

void Registros::Replica(Script &script)
{
    script.beforeExecute.push_back([](const QString &sql) -> std::function<void()> {
        QString verb, table;
        PegaTabelaDoComando(sql, verb, table);
        if (table.isEmpty() || !TabelaExportada(table)) return {};
        const qint64 code = GravaScript(sql, table, verb, Dados->qrFilial.integer("COD_FILIAL"), unnamedRows(sql));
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
        if (!principal || !TabelaExportada(tabela.table()) || (quando && !quando(tabela))) return;
        const QString sql = ScriptDaLinha::escrita(tabela);
        if (sql.isEmpty()) return;
        if (!Dados->transacao.inTransaction()) escrita->junto.emplace(Dados->IB_Frelvano);
        escrita->script =
            GravaScript(sql, tabela.table(), ScriptDaLinha::tipo(tabela), Dados->tbConfig.integer("COD_FILIAL"));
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
    return Entry::add([values = auditParameters(alteracao), detalhes] {
        const qint64 header = audit(values);
        for (auto line = detalhes.begin(); line != detalhes.end();) {
            const auto end = std::find_if_not(line, line + std::min(linesTogether, detalhes.end() - line), &isShort);
            if (line == end) {
                audit(values, header, *line++);
            } else {
                auditTogether(header, values["COD_FILIAL"], {line, end});
                line = end;
            }
        }
        return header;
    }, withoutAudit);
}

void Registros::ApagaAuditoria(qint64 codigo)
{
    Entry::withdraw(codigo, withoutAudit);
}

bool Registros::ColunaSecreta(const QString &tabela, const QString &coluna)
{
    static const QSet<QString> secret{"CONFIGURACAO.EMAIL_SENHA",           "CONFIGURACAO.EMAIL_SUPORTE_SENHA",
                                      "CONFIGURACAO.ATUALIZACAO_PASS",      "CONFIGURACAO.TOKEN_CONSULTA_RECEITA",
                                      "PARAMETROS_CTRC.EMAIL_CTE_SENHA",    "PARAMETROS_CTRC.EMAIL_NFE_CLI_SENHA",
                                      "CONFIG_IMPORTACAO_EXPORTACAO.FTP_SENHA", "USUARIO.SENHA"};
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
