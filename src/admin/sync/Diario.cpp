#include "admin/sync/Diario.h"

#include "app/DataModulo.h"
#include "app/FaixaDeCodigos.h"
#include "app/Registros.h"
#include "app/RotinasSistema.h"
#include "base/clock.h"

#include <QSet>
#include <QUuid>

namespace {

Connection &diary() { return Dados->IB_ConexaoAuxiliar; }
Connection &database() { return Dados->IB_Frelvano; }

QVariant orNull(qint64 number) { return number ? QVariant(number) : QVariant(); }
QVariant orNull(const QString &text) { return text.isEmpty() ? QVariant() : QVariant(text); }

// One script for each of the rows, when the statement doesn't name them.
QStringList eachRow(const QString &script, const QString &rows)
{
    if (rows.isEmpty()) return {script};
    const SqlChange change = SqlChange::parse(script);
    QStringList values, scripts;
    for (const auto &[column, value] : change.values) values << column + " = " + value;
    for (const QString &row : rows.split(u'\n'))
        scripts << (change.kind == SqlChange::Delete ? " DELETE FROM " + change.table + " WHERE " + row
                                                     : " UPDATE " + change.table + u' ' + change.alias + " SET "
                                                           + values.join(", ") + " WHERE " + row);
    return scripts;
}

constexpr qsizetype atOnce = 1000; // what the server takes in one list

void forEachList(const QStringList &items, const std::function<void(const QString &list)> &work)
{
    for (qsizetype from = 0; from < items.size(); from += atOnce)
        work(" in ('" + items.mid(from, atOnce).join("','") + "')");
}

// Who commits a change just now holds its mark, though nobody sees it yet. One that can still be taken was given up: by
// a broken line, or a program that was killed.
bool neverCame(const QString &mark)
{
    TransactionGuard onlyTried(database());
    try {
        Registros::Marca(database(), mark);
        return true;
    } catch (const DatabaseError &error) {
        if (error.isConnectionLost()) throw;
        return false;
    }
}

} // namespace

Vizinho Vizinho::De(qint64 filial)
{
    const DataRow row =
        database().row("select * from INTEGRACAO_SITUACAO where COD_FILIAL = :filial", {{"filial", filial}});
    const QVariant told = row["CONFIRMADO"];
    return {filial,
            row["SEQUENCIA"].toLongLong(),
            row["MOMENTO"].toLongLong(),
            row["LOTE"].toLongLong(),
            told.isNull() ? std::nullopt : std::optional(told.toLongLong()),
            row["PERDIDO"].toLongLong()};
}

void Vizinho::grava() const
{
    database().execute("update or insert into INTEGRACAO_SITUACAO (COD_FILIAL, SEQUENCIA, MOMENTO, LOTE, "
                       "CONFIRMADO, PERDIDO) values (:filial, :sequencia, :momento, :lote, :confirmado, :perdido)",
                       {{"filial", filial},
                        {"sequencia", sequencia},
                        {"momento", momento},
                        {"lote", lote},
                        {"confirmado", confirmado ? QVariant(*confirmado) : QVariant()},
                        {"perdido", perdido}});
}

qint64 Diario::ultimo(qint64 ate) const
{
    return diary().value("select max(LOTE) from SCRIPT_EXPORTACAO where LOTE <= :ate", {{"ate", ate}}).toLongLong();
}

// Of a statement about several rows each one's change has a number behind a stroke.
bool Diario::tem(const QString &identidade) const
{
    return !diary()
                .value("select first 1 1 from SCRIPT_EXPORTACAO where IDENTIDADE in (:uma, :todas)",
                       {{"uma", identidade}, {"todas", identidade.section(u'/', 0, 0)}})
                .isNull();
}

void Diario::segueOPrincipal() const
{
    const QVariantMap known{{"lote", database().value("select max(LOTE) from INTEGRACAO_SITUACAO").toLongLong()}};
    TransactionGuard whole(diary());
    diary().execute("update SCRIPT_EXPORTACAO set JA_EXPORTADO = 'F', LOTE = null, BASE = null where LOTE > :lote",
                    known);
    diary().execute("delete from INTEGRACAO_PACOTES where ATE > :lote", known); // its files are numbered anew
    whole.commit();
}

// A script is written apart from its change, and may be left without it: it goes once the change has come.
void Diario::junta(qint64 base) const
{
    QSet<QString> made;
    for (const DataRow &row : database().rows("select MARCA from INTEGRACAO_FEITAS")) made << row["MARCA"].toString();
    QStringList gathered;
    TransactionGuard whole(diary());
    for (const DataRow &row : diary().rows("select CODIGO, MARCA from SCRIPT_EXPORTACAO where JA_EXPORTADO = 'F' "
                                           "order by CODIGO")) {
        const QVariantMap script{{"codigo", row["CODIGO"]}, {"base", base}};
        if (made.contains(row["MARCA"].toString())) gathered << row["CODIGO"].toString();
        else if (neverCame(row["MARCA"].toString()))
            diary().execute("delete from SCRIPT_EXPORTACAO where CODIGO = :codigo", script);
        else // it goes with the next batch
            diary().execute("update SCRIPT_EXPORTACAO set BASE = coalesce(BASE, :base) where CODIGO = :codigo", script);
    }
    const qint64 told = database().value("select max(CONFIRMADO) from INTEGRACAO_SITUACAO").toLongLong();
    qint64 batch = std::max({ultimo(), told, Clock::now().toMSecsSinceEpoch() - 1});
    forEachList(gathered, [&](const QString &codes) {
        diary().execute("update SCRIPT_EXPORTACAO set JA_EXPORTADO = 'T', LOTE = :lote, BASE = coalesce(BASE, :base) "
                        "where CODIGO"
                            + codes,
                        {{"lote", ++batch}, {"base", base}});
    });
    if (!gathered.isEmpty()) {
        Vizinho self = Vizinho::De(m_filial);
        self.lote = batch;
        self.grava(); // before the diary, of which it must not know less; a copy of it begins after this batch
    }
    whole.commit();
    forEachList(made.values(),
                [](const QString &marks) { database().execute("delete from INTEGRACAO_FEITAS where MARCA" + marks); });
}

void Diario::faltam(const Vizinho &vizinho, qint64 depoisDe, const std::function<bool(const Mudanca &)> &cada) const
{
    Query rows(diary());
    rows.select("select LOTE, BASE, SCRIPT, LINHAS, IDENTIDADE, MOTIVO from SCRIPT_EXPORTACAO where LOTE > :lote "
                "and (COD_FILIAL_DESTINO = :filial or (COD_FILIAL_DESTINO is null "
                "and (COD_FILIAL_ORIGEM is distinct from :filial or LOTE <= :perdido))) order by LOTE, CODIGO")
        .parameters({{"lote", depoisDe}, {"filial", vizinho.filial}, {"perdido", vizinho.perdido}})
        .open();
    for (bool more = rows.first(); more; more = rows.next()) {
        const QStringList scripts = eachRow(rows.string("SCRIPT"), rows.string("LINHAS"));
        for (qsizetype i = 0; i < scripts.size(); ++i) {
            const QString number = scripts.size() > 1 ? u'/' + QString::number(i) : QString();
            if (!cada({scripts[i], rows.integer("LOTE"), rows.integer("BASE"), rows.string("IDENTIDADE") + number,
                       rows.string("MOTIVO")}))
                return;
        }
    }
}

void Diario::grava(const std::vector<Registro> &registros) const
{
    const QString mark = QUuid::createUuid().toString(QUuid::WithoutBraces);
    Registros::Marca(database(), mark);
    TransactionGuard whole(diary());
    for (const Registro &registro : registros) {
        QString verb, table;
        PegaTabelaDoComando(registro.script, verb, table);
        diary().execute("insert into SCRIPT_EXPORTACAO (SCRIPT, TABELA, TIPO_SCRIPT, JA_EXPORTADO, COD_FILIAL_ORIGEM, "
                        "COD_FILIAL_DESTINO, IDENTIDADE, MOTIVO, MARCA) "
                        "values (:script, :tabela, :tipo, 'F', :origem, :destino, :identidade, :motivo, :marca)",
                        {{"script", registro.script},
                         {"tabela", table},
                         {"tipo", verb},
                         {"origem", orNull(registro.origem)},
                         {"destino", orNull(registro.destino)},
                         {"identidade", orNull(registro.identidade)},
                         {"motivo", orNull(registro.motivo)},
                         {"marca", mark}});
        if (verb == u"DELETE" && registro.destino == 0) FaixaDeCodigos::LembraExcluido(registro.script);
    }
    whole.commit();
}

// Empty, it is told to be gone.
Diario::Registro Diario::Devolve(const Linha &linha, qint64 filial)
{
    return {linha.exclusao(), 0, filial, "linha " + QUuid::createUuid().toString(QUuid::WithoutBraces)};
}
