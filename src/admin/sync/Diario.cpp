#include "admin/sync/Diario.h"

#include "admin/sync/Linha.h"
#include "app/DataModulo.h"
#include "app/FaixaDeCodigos.h"
#include "app/Registros.h"
#include "app/RotinasSistema.h"
#include "base/clock.h"

namespace {

constexpr int scriptsInABatch = 5000;

Connection &diary() { return Dados->IB_ConexaoAuxiliar; }
Connection &database() { return Dados->IB_Frelvano; }

QVariant orNull(qint64 number) { return number ? QVariant(number) : QVariant(); }
QVariant orNull(const QString &text) { return text.isEmpty() ? QVariant() : QVariant(text); }

// One script for each of the rows, when the statement doesn't name them.
QStringList eachRow(const QString &script, const QString &rows)
{
    if (rows.isEmpty()) return {script};
    const SqlChange change = SqlChange::parse(script);
    const QString table = change.table + u' ' + change.alias;
    QStringList values, scripts;
    for (const auto &[column, value] : change.values) values << column + " = " + value;
    for (const QString &row : rows.split(u'\n'))
        scripts << (change.kind == SqlChange::Delete
                        ? " DELETE FROM " + change.table + " WHERE " + row
                        : " UPDATE " + table + " SET " + values.join(", ") + " WHERE " + row);
    return scripts;
}

// A script is written apart from its change, and may be left without it: by a broken line, or a program that was
// killed. Read from the last to the first, for a later change of the same row explains why an earlier one no longer
// shows.
class Conferencia
{
public:
    enum Veredito { Vai, Espera, Nunca };
    Veredito sobre(QString &script, const QDateTime &desde)
    {
        const SqlChange change = SqlChange::parse(script);
        const std::optional<Linha> row = Linha::De(change);
        if (!row) return Vai;
        const auto later = m_depois.value(row->id(), SqlChange::None);
        m_depois[row->id()] = change.kind;
        if (later == SqlChange::Insert && change.kind == SqlChange::Insert) return Nunca;
        if (later != SqlChange::None || mostra(change, *row)) return Vai;
        if (desde.secsTo(Clock::now()) < 60) return Espera; // perhaps just being written
        if (change.kind != SqlChange::Update) return Nunca;
        script = row->alteracao(change);
        return Vai;
    }

private:
    static bool mostra(const SqlChange &change, const Linha &row)
    {
        const bool exists = row.existe();
        if (change.kind != SqlChange::Update) return exists == (change.kind == SqlChange::Insert);
        return !exists || change.counts() || !row.iguais(change).isEmpty();
    }
    QHash<QString, SqlChange::Kind> m_depois;
};

} // namespace

// ---- The other branches ---------------------------------------------------------------------------------------------

Vizinho Vizinho::De(qint64 filial)
{
    const DataRow row = database().row("select * from INTEGRACAO_SITUACAO where COD_FILIAL = :filial",
                                           {{"filial", filial}});
    const QVariant told = row["CONFIRMADO"];
    return {filial, row["SEQUENCIA"].toLongLong(), row["MOMENTO"].toLongLong(), row["LOTE"].toLongLong(),
            told.isNull() ? std::nullopt : std::optional(told.toLongLong()), row["PERDIDO"].toLongLong()};
}

void Vizinho::grava() const
{
    database().execute("update or insert into INTEGRACAO_SITUACAO (COD_FILIAL, SEQUENCIA, MOMENTO, LOTE, "
                       "CONFIRMADO, PERDIDO) values (:filial, :sequencia, :momento, :lote, :confirmado, :perdido)",
                       {{"filial", filial}, {"sequencia", sequencia}, {"momento", momento}, {"lote", lote},
                        {"confirmado", confirmado ? QVariant(*confirmado) : QVariant()}, {"perdido", perdido}});
}

// ---- Batches --------------------------------------------------------------------------------------------------------

qint64 Diario::ultimo() const { return diary().value("select max(LOTE) from SCRIPT_EXPORTACAO").toLongLong(); }

bool Diario::tem(qint64 lote) const
{
    return !diary().value("select first 1 1 from SCRIPT_EXPORTACAO where LOTE = :lote", {{"lote", lote}}).isNull();
}

// Of a statement about several rows each one's change has a number behind a stroke.
bool Diario::tem(const QString &identidade) const
{
    return !diary().value("select first 1 1 from SCRIPT_EXPORTACAO where IDENTIDADE in (:uma, :todas)",
                          {{"uma", identidade}, {"todas", identidade.section(u'/', 0, 0)}}).isNull();
}

void Diario::junta(qint64 base, bool conferindo)
{
    while (juntaUm(base, conferindo)) {}
}

bool Diario::juntaUm(qint64 base, bool conferindo)
{
    TransactionGuard whole(diary());
    const QList<DataRow> waiting = diary().rows(
        QStringLiteral("select first %1 CODIGO, SCRIPT, COD_FILIAL_ORIGEM, COD_FILIAL_DESTINO, "
                       "DATA_GERACAO + HORA_GERACAO as DESDE from SCRIPT_EXPORTACAO where JA_EXPORTADO = 'F' "
                       "order by CODIGO").arg(scriptsInABatch));
    if (waiting.isEmpty()) return false;

    const qint64 told = database().value("select max(CONFIRMADO) from INTEGRACAO_SITUACAO").toLongLong();
    const qint64 batch = std::max({ultimo() + 1, told + 1, Clock::now().toMSecsSinceEpoch()});
    Conferencia check;
    int gathered = 0;
    for (auto row = waiting.rbegin(); row != waiting.rend(); ++row) {
        const bool own = (*row)["COD_FILIAL_ORIGEM"].isNull() && (*row)["COD_FILIAL_DESTINO"].isNull();
        QString script = (*row)["SCRIPT"].toString();
        const auto verdict = own && conferindo ? check.sobre(script, (*row)["DESDE"].toDateTime()) : Conferencia::Vai;
        if (verdict == Conferencia::Espera) continue;
        const bool goes = verdict == Conferencia::Vai;
        gathered += diary().executeCounting(
            "update SCRIPT_EXPORTACAO set JA_EXPORTADO = 'T', SCRIPT = :script, LOTE = :lote, BASE = :base "
            "where CODIGO = :codigo and JA_EXPORTADO = 'F'",
            {{"codigo", (*row)["CODIGO"]},
             {"script", script},
             {"base", base},
             {"lote", goes ? QVariant(batch) : QVariant()}});
    }
    Vizinho self = Vizinho::De(m_filial);
    self.lote = batch;
    self.grava(); // before the diary: should this be all that is written, nothing is taken for lost
    whole.commit();
    return gathered > 0;
}

void Diario::faltam(const Vizinho &vizinho, qint64 depoisDe, const std::function<bool(const Mudanca &)> &cada) const
{
    Query rows(diary());
    rows.select("select CODIGO, LOTE, BASE, SCRIPT, LINHAS, IDENTIDADE, MOTIVO, NUMERO, COD_FILIAL_ORIGEM, "
                "COD_FILIAL_DESTINO "
                "from SCRIPT_EXPORTACAO where LOTE > :lote and (COD_FILIAL_DESTINO = :filial "
                "or (COD_FILIAL_DESTINO is null and (COD_FILIAL_ORIGEM is distinct from :filial or LOTE <= :perdido))) "
                "order by LOTE, CODIGO")
        .parameters({{"lote", depoisDe}, {"filial", vizinho.filial}, {"perdido", vizinho.perdido}}).open();
    for (bool more = rows.first(); more; more = rows.next()) {
        const QStringList scripts = eachRow(rows.string("SCRIPT"), rows.string("LINHAS"));
        for (qsizetype i = 0; i < scripts.size(); ++i) {
            const QString identity =
                rows.string("IDENTIDADE") + (scripts.size() > 1 ? u'/' + QString::number(i) : QString());
            if (!cada({scripts[i], rows.integer("LOTE"), rows.integer("BASE"), identity, rows.string("MOTIVO"),
                       rows.integer("NUMERO"), rows.integer("COD_FILIAL_ORIGEM"), !rows.isNull("COD_FILIAL_DESTINO")}))
                return;
        }
    }
}

// Only a database's own branch has a mark. What stands in the batches went to all from there.
bool Diario::copiado()
{
    const QVariantMap here{{"filial", m_filial}};
    const QVariant whose = database().value(
        "select first 1 COD_FILIAL from INTEGRACAO_SITUACAO where MARCA is not null and COD_FILIAL <> :filial", here);
    if (whose.isNull()) return false;
    TransactionGuard whole(diary());
    diary().execute("update SCRIPT_EXPORTACAO set COD_FILIAL_ORIGEM = :matriz where LOTE is not null",
                    {{"matriz", Matriz()}});
    diary().execute("delete from INTEGRACAO_PACOTES");
    whole.commit();
    database().execute("update INTEGRACAO_SITUACAO set MARCA = null, CONFIRMADO = null where COD_FILIAL <> :filial",
                       here);
    return true;
}

QStringList Diario::compartilhadas() const
{
    QStringList all;
    for (const DataRow &row : diary().rows("select trim(NOME_TABELA) as TABELA from INTEGRACAO_TABELAS_EXPORTAR "
                                           "union select TABELA from INTEGRACAO_CODIGOS where CODIGO = 0"))
        all << row["TABELA"].toString();
    return all;
}

void Diario::compartilham(const QStringList &tabelas)
{
    const QStringList known = compartilhadas();
    for (const QString &table : tabelas)
        if (!known.contains(table))
            diary().execute("insert into INTEGRACAO_CODIGOS (TABELA, CODIGO) values (:tabela, 0)", {{"tabela", table}});
}

// ---- Both databases -------------------------------------------------------------------------------------------------

void Diario::prepara(const std::vector<Registro> &registros, const QString &marca)
{
    TransactionGuard whole(diary());
    const QDateTime now = Clock::now();
    for (const Registro &registro : registros) {
        QString verb, table;
        PegaTabelaDoComando(registro.script, verb, table);
        diary().execute(
            "insert into SCRIPT_EXPORTACAO (SCRIPT, TABELA, TIPO_SCRIPT, DATA_GERACAO, HORA_GERACAO, PC_GERACAO, "
            "FILIAL_GERACAO, JA_EXPORTADO, COD_FILIAL_ORIGEM, COD_FILIAL_DESTINO, IDENTIDADE, MOTIVO, NUMERO) "
            "values (:script, :tabela, :tipo, :dia, :hora, :marca, :filial, 'P', :origem, :destino, :identidade, "
            ":motivo, :numero)",
            {{"script", registro.script},
             {"tabela", table},
             {"tipo", verb},
             {"dia", now.date()},
             {"hora", now.time()},
             {"marca", marca},
             {"filial", m_filial},
             {"origem", orNull(registro.origem)},
             {"destino", orNull(registro.destino)},
             {"identidade", orNull(registro.identidade)},
             {"motivo", orNull(registro.motivo)},
             {"numero", Registros::NumeroDaAlteracao()}});
    }
    whole.commit();
}

void Diario::marca(const QString &marca)
{
    database().execute("update or insert into INTEGRACAO_SITUACAO (COD_FILIAL, MARCA) values (:filial, :marca)",
                       {{"filial", m_filial}, {"marca", marca}});
}

void Diario::conclui()
{
    const QVariant done = database().value("select MARCA from INTEGRACAO_SITUACAO where COD_FILIAL = :filial",
                                           {{"filial", m_filial}});
    TransactionGuard whole(diary());
    diary().execute("update SCRIPT_EXPORTACAO set JA_EXPORTADO = 'F' where JA_EXPORTADO = 'P' and PC_GERACAO = :marca",
                    {{"marca", done}});
    diary().execute("delete from SCRIPT_EXPORTACAO where JA_EXPORTADO = 'P'");
    for (const DataRow &other : database().rows("select COD_FILIAL as FILIAL, LOTE from INTEGRACAO_SITUACAO "
                                                    "where COD_FILIAL <> :filial", {{"filial", m_filial}}))
        diary().execute("update or insert into INTEGRACAO_PACOTES (COD_FILIAL_DESTINO, SEQUENCIA, RECEBIDO) "
                        "values (:FILIAL, 0, :LOTE)", other);
    whole.commit();
}

qint64 Diario::numeroAqui()
{
    return database().value("select gen_id(GEN_INTEGRACAO, 0) from RDB$DATABASE").toLongLong();
}

qint64 Diario::ultimoNumero() const { return diary().value("select max(NUMERO) from SCRIPT_EXPORTACAO").toLongLong(); }

void Diario::passaNumero(qint64 ultimo)
{
    database().value(QStringLiteral("select gen_id(GEN_INTEGRACAO, %1) from RDB$DATABASE").arg(ultimo - numeroAqui()));
}
