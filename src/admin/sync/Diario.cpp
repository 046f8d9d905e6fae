#include "admin/sync/Diario.h"

#include "app/BancosDasFiliais.h"
#include "app/DataModulo.h"
#include "app/FaixaDeCodigos.h"
#include "app/Registros.h"
#include "app/RotinasSistema.h"
#include "base/clock.h"

#include <QUuid>

namespace {

Connection &diary() { return Dados->IB_ConexaoAuxiliar; }
Connection &database() { return Dados->IB_Frelvano; }

QVariant orNull(qint64 number) { return number ? QVariant(number) : QVariant(); }
QVariant orNull(const QString &text) { return text.isEmpty() ? QVariant() : QVariant(text); }

// One script for each of the rows, when the statement doesn't name them. What it replaces it still has to find: a bill
// that was taken off one invoice stays on another.
QStringList eachRow(const QString &script, const QString &rows)
{
    if (rows.isEmpty()) return {script};
    const SqlChange change = SqlChange::parse(script);
    const QString table = change.table + u' ' + change.alias;
    QStringList values, scripts;
    QString replaced;
    for (const auto &[column, value] : change.values) {
        values << column + " = " + value;
        if (const auto before = change.row({column})) replaced += " and " + column + " = " + before->first();
    }
    for (const QString &row : rows.split(u'\n'))
        scripts << (change.kind == SqlChange::Delete
                        ? " DELETE FROM " + change.table + " WHERE " + row
                        : " UPDATE " + table + " SET " + values.join(", ") + " WHERE " + row + replaced);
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

// A script is written apart from its change, and may be left without it: it goes once the change has come.
void Diario::junta(qint64 base, bool todas)
{
    const QSet<QString> made = feitas();
    QStringList gathered;
    TransactionGuard whole(diary());
    for (const DataRow &row : diary().rows("select CODIGO, MARCA from SCRIPT_EXPORTACAO where JA_EXPORTADO = 'F' "
                                           "order by CODIGO")) {
        const QString mark = row["MARCA"].toString(); // none: an older version's
        const QVariantMap script{{"codigo", row["CODIGO"]}, {"base", base}};
        if (todas || mark.isEmpty() || made.contains(mark))
            gathered << row["CODIGO"].toString();
        else if (neverCame(mark))
            diary().execute("delete from SCRIPT_EXPORTACAO where CODIGO = :codigo", script);
        else // it goes with the next batch
            diary().execute("update SCRIPT_EXPORTACAO set BASE = coalesce(BASE, :base) where CODIGO = :codigo", script);
    }
    const qint64 told = database().value("select max(CONFIRMADO) from INTEGRACAO_SITUACAO").toLongLong();
    qint64 batch = std::max({ultimo(), told, Clock::now().toMSecsSinceEpoch() - 1});
    const QString goes =
        "update SCRIPT_EXPORTACAO set JA_EXPORTADO = 'T', LOTE = :lote, BASE = coalesce(BASE, :base) where CODIGO";
    forEachList(gathered, [&](const QString &codes) {
        diary().execute(goes + codes, {{"lote", ++batch}, {"base", base}});
    });
    if (!gathered.isEmpty()) {
        Vizinho self = Vizinho::De(m_filial);
        self.lote = batch;
        self.grava(); // before the diary: should this be all that is written, nothing is taken for lost
    }
    whole.commit();
    forEachList(made.values(),
                [](const QString &marks) { database().execute("delete from INTEGRACAO_FEITAS where MARCA" + marks); });
}

void Diario::faltam(const Vizinho &vizinho, qint64 depoisDe, const std::function<bool(const Mudanca &)> &cada) const
{
    Query rows(diary());
    rows.select("select CODIGO, LOTE, BASE, SCRIPT, LINHAS, IDENTIDADE, MOTIVO, MARCA, "
                "COD_FILIAL_ORIGEM, COD_FILIAL_DESTINO "
                "from SCRIPT_EXPORTACAO where LOTE > :lote and (COD_FILIAL_DESTINO = :filial "
                "or (COD_FILIAL_DESTINO is null and (COD_FILIAL_ORIGEM is distinct from :filial or LOTE <= :perdido "
                "or (TABELA not starting with 'ITEM_ESTOQUE' and exists (" // it had waited here
                "select * from SCRIPT_EXPORTACAO E where E.IDENTIDADE = SCRIPT_EXPORTACAO.IDENTIDADE "
                "and E.COD_FILIAL_DESTINO = :aqui and E.LOTE <= :perdido))))) "
                "order by LOTE, CODIGO")
        .parameters({{"lote", depoisDe}, {"filial", vizinho.filial}, {"aqui", m_filial},
                     {"perdido", vizinho.perdido}})
        .open();
    for (bool more = rows.first(); more; more = rows.next()) {
        const QStringList scripts = eachRow(rows.string("SCRIPT"), rows.string("LINHAS"));
        for (qsizetype i = 0; i < scripts.size(); ++i) {
            const QString identity =
                rows.string("IDENTIDADE") + (scripts.size() > 1 ? u'/' + QString::number(i) : QString());
            if (!cada({scripts[i], rows.integer("LOTE"), rows.integer("BASE"), identity, rows.string("MOTIVO"),
                       rows.string("MARCA"), rows.integer("COD_FILIAL_ORIGEM"), !rows.isNull("COD_FILIAL_DESTINO")}))
                return;
        }
    }
}

void Diario::Trocas::anota(const QString &script, bool recusada)
{
    const SqlChange change = SqlChange::parse(script);
    const std::optional<Linha> before = change.kind == SqlChange::Update ? Linha::De(change) : std::nullopt;
    if (!before || before->depoisDe(change).id() == before->id()) return;
    if (recusada)
        emplace_back(before->depoisDe(change), *before);
    else
        emplace_back(*before, before->depoisDe(change));
}

const Diario::Trocas &Diario::trocasDeChave(const QString &tabela) const
{
    if (const auto known = m_trocas.constFind(tabela); known != m_trocas.cend()) return *known;
    Trocas &all = m_trocas[tabela];
    QStringList twice; // a change of a key names its column twice
    for (const QString &column : Catalog::primaryKey(database(), tabela))
        twice << QStringLiteral("SCRIPT like '%%1 =%%1 =%'").arg(column);
    if (twice.isEmpty()) return all;
    for (const DataRow &row : diary().rows("select SCRIPT, MOTIVO from SCRIPT_EXPORTACAO where TABELA = :tabela "
                                           "and TIPO_SCRIPT = 'UPDATE' and (" +
                                               twice.join(" or ") + ") order by CODIGO",
                                           {{"tabela", tabela}}))
        all.anota(row["SCRIPT"].toString(), !row["MOTIVO"].isNull());
    return all;
}

void Diario::chamaAinda(const Linha &assim, const Linha &linha) const
{
    trocasDeChave(linha.tabela);
    m_trocas[linha.tabela].emplace_back(assim, linha);
}

bool Diario::renomeia(Linha &linha) const
{
    if (trocasDeChave(linha.tabela).empty()) return false;
    QSet<QString> before;
    Linha now = linha;
    while (!now.existe()) {
        if (before.contains(now.id())) return false;
        before << now.id();
        QStringList next;
        for (const auto &[old, later] : trocasDeChave(now.tabela))
            if (old.por(now.chave).id() == now.id()) next = later.por(now.chave).valores;
        if (next.isEmpty()) return false;
        now.valores = next;
    }
    const bool renamed = now.id() != linha.id();
    linha = now;
    return renamed;
}

// A database names its branch. What stands in the batches of a copied diary went to all from there, as far as the
// others have told. The rest goes once more: it may have been typed here, before this database had its own branch.
bool Diario::copiado()
{
    const QVariantMap here{{"filial", m_filial}};
    const DataRow other = database().row(
        "select COD_FILIAL, LOTE from INTEGRACAO_SITUACAO where MARCA is not null and COD_FILIAL <> :filial", here);
    const qint64 told = database().value("select max(CONFIRMADO) from INTEGRACAO_SITUACAO").toLongLong();
    TransactionGuard both(database());
    if (!other.isEmpty())
        database().execute("update INTEGRACAO_SITUACAO set MARCA = null, CONFIRMADO = null where COD_FILIAL <> :filial",
                           here);
    database().execute("update or insert into INTEGRACAO_SITUACAO (COD_FILIAL, MARCA) values (:filial, 'T')", here);
    if (const qint64 batch = other["LOTE"].toLongLong(); tem(batch)) {
        Vizinho self = Vizinho::De(m_filial);
        self.lote = batch;
        self.grava();
        TransactionGuard whole(diary());
        diary().execute("update SCRIPT_EXPORTACAO set COD_FILIAL_ORIGEM = :matriz where LOTE <= :told "
                        "or (LOTE is not null and COD_FILIAL_ORIGEM is not null)",
                        {{"matriz", Matriz()}, {"told", tem(told) ? told : 0}}); // else it was told to that branch
        diary().execute("delete from INTEGRACAO_PACOTES");
        whole.commit();
    }
    both.commit();
    return !other.isEmpty();
}

// ---- Both databases -------------------------------------------------------------------------------------------------

void Diario::grava(const std::vector<Registro> &registros)
{
    const QString mark = QUuid::createUuid().toString(QUuid::WithoutBraces);
    const qint64 number = Registros::Marca(database(), mark);
    TransactionGuard whole(diary());
    const QDateTime now = Clock::now();
    for (const Registro &registro : registros) {
        QString verb, table;
        PegaTabelaDoComando(registro.script, verb, table);
        diary().execute(
            "insert into SCRIPT_EXPORTACAO (SCRIPT, TABELA, TIPO_SCRIPT, DATA_GERACAO, HORA_GERACAO, FILIAL_GERACAO, "
            "JA_EXPORTADO, COD_FILIAL_ORIGEM, COD_FILIAL_DESTINO, IDENTIDADE, MOTIVO, NUMERO, MARCA) "
            "values (:script, :tabela, :tipo, :dia, :hora, :filial, 'F', :origem, :destino, :identidade, "
            ":motivo, :numero, :marca)",
            {{"script", registro.script},
             {"tabela", table},
             {"tipo", verb},
             {"dia", now.date()},
             {"hora", now.time()},
             {"filial", m_filial},
             {"origem", orNull(registro.origem)},
             {"destino", orNull(registro.destino)},
             {"identidade", orNull(registro.identidade)},
             {"motivo", orNull(registro.motivo)},
             {"numero", number},
             {"marca", mark}});
        if (verb == u"DELETE" && registro.motivo.isEmpty()) FaixaDeCodigos::LembraExcluido(registro.script);
        if (const auto known = m_trocas.find(table); known != m_trocas.end())
            known->anota(registro.script, !registro.motivo.isEmpty());
    }
    whole.commit();
}

void Diario::guardaRecebidos()
{
    TransactionGuard whole(diary());
    for (const DataRow &other : database().rows("select COD_FILIAL as FILIAL, LOTE from INTEGRACAO_SITUACAO "
                                                    "where COD_FILIAL <> :filial", {{"filial", m_filial}}))
        diary().execute("update or insert into INTEGRACAO_PACOTES (COD_FILIAL_DESTINO, SEQUENCIA, RECEBIDO) "
                        "values (:FILIAL, 0, :LOTE)", other);
    whole.commit();
}

// It knows no longer of a batch. Or it begins lower: a database numbers its transactions upwards, and the auxiliary one
// remembers how far it was. Colleagues go on meanwhile, so who seems to know less is asked once more.
bool Diario::restaurado() const
{
    const auto here = [this] {
        return database().row(
            QStringLiteral("execute block returns (LOTE bigint, TRANSACAO bigint) as begin "
                           "in autonomous transaction do TRANSACAO = current_transaction; "
                           "LOTE = (select LOTE from INTEGRACAO_SITUACAO where COD_FILIAL = %1); suspend; end")
                .arg(m_filial));
    };
    const auto knowsLess = [](const DataRow &one, const DataRow &other) {
        return one["LOTE"].toLongLong() < other["LOTE"].toLongLong() ||
               one["TRANSACAO"].toLongLong() < other["TRANSACAO"].toLongLong();
    };
    const DataRow now = here();
    const DataRow known =
        diary().row("execute block (AGORA bigint = :agora) returns (LOTE bigint, TRANSACAO bigint) as begin "
                    "LOTE = (select max(LOTE) from SCRIPT_EXPORTACAO); "
                    "TRANSACAO = maxvalue(gen_id(ULTIMA_TRANSACAO, 0), "
                    "coalesce((select max(NUMERO) from SCRIPT_EXPORTACAO), 0)); "
                    "if (TRANSACAO < AGORA) then begin "
                    "execute statement 'set generator ULTIMA_TRANSACAO to ' || AGORA with autonomous transaction; "
                    "when any do begin end end suspend; end",
                    {{"agora", now["TRANSACAO"]}});
    return knowsLess(now, known) && knowsLess(here(), known);
}

void Diario::recuperado() const
{
    diary().execute("update SCRIPT_EXPORTACAO set NUMERO = 0 where NUMERO > 0");
    diary().execute("set generator ULTIMA_TRANSACAO to 0");
}

QSet<QString> Diario::feitas()
{
    QSet<QString> marks;
    for (const DataRow &row : database().rows("select MARCA from INTEGRACAO_FEITAS")) marks << row["MARCA"].toString();
    return marks;
}
