#include "app/CodigosDeAntes.h"

#include "app/DataModulo.h"
#include "app/FaixaDeCodigos.h"
#include "data/catalog.h"
#include "data/sqltext.h"

#include <QRegularExpression>
#include <QSet>

#include <map>
#include <set>

namespace {

Connection &diary() { return Dados->IB_ConexaoAuxiliar; }
Connection &database() { return Dados->IB_Frelvano; }

// The column of its key that a register counts; none where the number comes from outside or from another register.
QString colunaContada(const QString &tabela)
{
    static const QSet<QString> deFora{"BANCO", "CFOP", "CNAE", "CST", "PAIS", "UF", "CTRC_USUARIO_APTO_ALTERACAO"};
    if (tabela == u"ITENS_NF_ENTRADA") return QStringLiteral("CODIGO");
    const QStringList key = Catalog::primaryKey(database(), tabela);
    return key.size() == 1 && !deFora.contains(tabela) ? key.first() : QString();
}

// The number in a literal; 0 for any other, such as a CNPJ.
qint64 numero(const QString &literal)
{
    static const QRegularExpression counted(QStringLiteral("^'?([1-9]\\d{0,6})'?$"));
    return counted.match(literal).captured(1).toLongLong();
}

struct Lugar
{
    QString tabela, coluna;
    std::strong_ordering operator<=>(const Lugar &) const = default;
};

// Where else a register's code stands: in foreign keys, in columns of the same name, and in some of another.
std::set<Lugar> ligacoesA(const QString &tabela, const QString &coluna)
{
    static const std::multimap<QString, Lugar> outras{
        {"PLANO_DE_CONTAS", {"PLANO_DE_CONTAS", "COD_PAI"}},
        {"USUARIO", {"USUARIO", "UCPROFILE"}},
        {"USUARIO", {"UCTABRIGHTS", "UCIDUSER"}},
        {"USUARIO", {"UCTABRIGHTSEX", "UCIDUSER"}},
        {"RB_ITEM", {"RELATORIO_SISTEMA", "COD_RELATORIO"}},
        {"FORNECEDOR", {"NF_ENTRADA", "FORNECEDOR"}},
        {"FORNECEDOR", {"ITENS_NF_ENTRADA", "FORNECEDOR"}},
        {"FORNECEDOR", {"CTRC_ENTRADA", "FORNECEDOR"}},
        {"FORNECEDOR", {"PRODUTO_FORNECEDOR", "FORNECEDOR"}},
    };
    std::set<Lugar> all;
    for (const Catalog::ForeignKey &link : Catalog::foreignKeys(database()))
        if (link.parent == tabela && link.key.contains(coluna))
            all.insert({link.table, link.columns[link.key.indexOf(coluna)]});
    for (const DataRow &row :
         database().rows("select trim(C.RDB$RELATION_NAME) as TABELA from RDB$RELATION_FIELDS C "
                         "join RDB$RELATIONS T on T.RDB$RELATION_NAME = C.RDB$RELATION_NAME and T.RDB$VIEW_BLR is null "
                         "where C.RDB$FIELD_NAME = :coluna and C.RDB$FIELD_NAME starting with 'COD_'",
                         {{"coluna", coluna}}))
        all.insert({row["TABELA"].toString(), coluna});
    std::erase_if(all, [](const Lugar &place) { return colunaContada(place.tabela) == place.coluna; });
    const auto [first, last] = outras.equal_range(tabela);
    for (auto other = first; other != last; ++other) all.insert(other->second);
    return all;
}

QString nestaFaixa(const QString &coluna, qint64 antes)
{
    return QStringLiteral("cast(%1 as integer) + %2").arg(coluna).arg(antes);
}

// Most foreign keys hold a row's code fast: it is copied under the new one, what refers to it follows, the old one
// goes.
void muda(const QString &tabela, const QString &coluna, const std::set<Lugar> &ligacoes, const QStringList &codigos,
          qint64 antes)
{
    const QString which = QStringLiteral(" where %1 in ('%2')").arg("%1", codigos.join("','"));
    const QStringList columns = Catalog::columns(database(), tabela);
    QStringList values = columns;
    values[columns.indexOf(coluna)] = nestaFaixa(coluna, antes);
    database().execute("insert into " + tabela + " (" + columns.join(u',') + ") select " + values.join(u',') +
                       " from " + tabela + which.arg(coluna));
    for (const Lugar &place : ligacoes)
        database().execute("update " + place.tabela + " set " + place.coluna + " = " + nestaFaixa(place.coluna, antes) +
                           which.arg(place.coluna));
    database().execute("delete from " + tabela + which.arg(coluna));
}

// Of one script: the codes of its own row and of those that it refers to.
QString traduz(const QString &script, const QHash<QString, QSet<QString>> &mudados, qint64 antes)
{
    const SqlChange change = SqlChange::parse(script);
    const auto moves = [&](const QString &column, const QString &literal) {
        const qint64 code = numero(literal);
        return code && mudados.value(change.table + u'.' + column).contains(QString::number(code));
    };
    if (change.kind == SqlChange::Insert) {
        QStringList columns, values;
        for (const auto &[column, value] : change.values) {
            columns << column;
            values << (moves(column, value) ? QString::number(numero(value) + antes) : value);
        }
        if (columns.isEmpty()) return script;
        return " INSERT INTO " + change.table + " ( " + columns.join(u',') + " ) values ( " + values.join(u',') +
               " ); ";
    }
    static const QRegularExpression equality(QStringLiteral("\\b(\\w+)\\s*=\\s*('?\\d+'?)(?![\\w.'])"));
    QString translated;
    qsizetype from = 0;
    for (const auto &match : equality.globalMatch(script)) {
        if (!moves(match.captured(1).toUpper(), match.captured(2))) continue;
        translated +=
            script.mid(from, match.capturedStart(2) - from) + QString::number(numero(match.captured(2)) + antes);
        from = match.capturedEnd(2);
    }
    return translated + script.mid(from);
}

void separa(const QList<DataRow> &esperam, qint64 antes)
{
    std::map<QString, QSet<QString>> novos;
    for (const DataRow &row : esperam) {
        const SqlChange change = SqlChange::parse(row["SCRIPT"].toString());
        const QString *key = change.kind == SqlChange::Insert ? change.value(colunaContada(change.table)) : nullptr;
        if (const qint64 code = key ? numero(*key) : 0) novos[change.table] << QString::number(code);
    }
    QHash<QString, QSet<QString>> moved; // by "SETOR.COD_SETOR"
    TransactionGuard rows(database());
    for (const auto &[table, codes] : novos) {
        const QString column = colunaContada(table);
        const std::set<Lugar> links = ligacoesA(table, column);
        constexpr qsizetype atOnce = 1000; // what the server takes in one list
        for (qsizetype from = 0; from < codes.size(); from += atOnce)
            muda(table, column, links, codes.values().mid(from, atOnce), antes);
        moved[table + u'.' + column] = codes;
        for (const Lugar &place : links) moved[place.tabela + u'.' + place.coluna] += codes;
    }
    rows.commit();

    TransactionGuard scripts(diary());
    for (const DataRow &row : esperam)
        diary().execute("update SCRIPT_EXPORTACAO set SCRIPT = :script, NUMERO = 0 where CODIGO = :codigo",
                        {{"codigo", row["CODIGO"]}, {"script", traduz(row["SCRIPT"].toString(), moved, antes)}});
    scripts.commit();
}

} // namespace

void SeparaCodigosDeAntes()
{
    const QList<DataRow> waiting = diary().rows("select CODIGO, SCRIPT from SCRIPT_EXPORTACAO where JA_EXPORTADO = 'F' "
                                                "and NUMERO is null order by CODIGO");
    if (waiting.isEmpty()) return;
    const qint64 range = FaixaDeCodigos::DestaFilial({}).antes;
    try {
        if (range) separa(waiting, range);
        else // the head office keeps its own; a branch that begins as its copy has nothing to move
            diary().execute("update SCRIPT_EXPORTACAO set NUMERO = 0 where JA_EXPORTADO = 'F' and NUMERO is null");
    } catch (const DatabaseError &error) {
        if (error.isConnectionLost()) throw;
        qWarning("codes of before: %s", error.what()); // another station has just begun with it
    }
}
