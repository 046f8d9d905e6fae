#include "admin/sync/Linha.h"

#include "app/DataModulo.h"
#include "app/ScriptDaLinha.h"
#include "data/catalog.h"

namespace {

Connection &database() { return Dados->IB_Frelvano; }

} // namespace

QString Linha::semAspas(const QString &literal)
{
    return literal.startsWith(u'\'') ? literal.mid(1).chopped(1).replace("''", "'") : literal;
}

std::optional<Linha> Linha::De(const SqlChange &mudanca)
{
    const QStringList key = Catalog::primaryKey(database(), mudanca.table);
    const auto row = mudanca.row(key);
    return row ? std::optional(Linha{mudanca.table, key, *row}) : std::nullopt;
}

std::optional<Linha> Linha::DoPedido(const QString &pedido)
{
    return De(SqlChange::parse("delete from " + pedido.section(u' ', 0, 0) + " where " + pedido.section(u' ', 1)));
}

QString Linha::onde() const
{
    QStringList equalities;
    for (qsizetype i = 0; i < chave.size(); ++i) equalities << chave[i] + " = " + valores[i];
    return equalities.join(" and ");
}

QString Linha::id() const
{
    QString id = tabela;
    for (const QString &value : valores) id += u'|' + semAspas(value).toUpper();
    return id;
}

bool Linha::existe() const
{
    return !database().value("select 1 from " + tabela + " where " + onde()).isNull();
}

QString Linha::inclusao() const
{
    QStringList columns;
    for (const QVariantMap &column : database().rows(
             "select trim(C.RDB$FIELD_NAME) as NOME from RDB$RELATION_FIELDS C join RDB$FIELDS F "
             "on F.RDB$FIELD_NAME = C.RDB$FIELD_SOURCE where C.RDB$RELATION_NAME = :tabela "
             "and F.RDB$COMPUTED_BLR is null order by C.RDB$FIELD_POSITION", {{"tabela", tabela}}))
        columns << column["NOME"].toString();
    Query row(database());
    row.select("select * from " + tabela + " where " + onde()).editable(columns).open();
    return row.first() ? ScriptDaLinha::inclusao(row) : QString();
}

QString Linha::alteracaoPara(const SqlChange &mudanca) const
{
    QStringList values;
    for (const auto &[column, value] : mudanca.values) values << column + " = " + value;
    return " UPDATE " + tabela + " SET " + values.join(", ") + " WHERE " + onde();
}

QString Linha::alteracao(const SqlChange &mudanca) const
{
    SqlChange change = mudanca;
    const QVariantMap now = database().row("select * from " + tabela + " where " + onde());
    for (auto &[column, value] : change.values) value = SqlLiteral(now.value(column));
    return alteracaoPara(change);
}

QStringList Linha::iguais(const SqlChange &mudanca) const
{
    QStringList tests;
    for (const auto &[column, value] : mudanca.values)
        if (SqlChange::isLiteral(value)) // rounded as the column holds it
            tests << QStringLiteral("iif(%1 is not distinct from cast(%2 as type of column %3.%1), 1, 0) as %1")
                         .arg(column, value, tabela);
    QStringList equal;
    if (tests.isEmpty()) return equal;
    const QVariantMap row = database().row("select " + tests.join(", ") + " from " + tabela + " where " + onde());
    for (const auto &[column, is] : row.asKeyValueRange())
        if (is.toInt() == 1) equal << column;
    return equal;
}

QString Linha::emPalavras() const
{
    QString words = Catalog::describe(database(), tabela);
    for (const QString &value : valores) words += u' ' + semAspas(value);
    for (const QString name : {"DESCRICAO", "RAZAOSOCIAL", "RAZAO_SOCIAL", "NOME", "APELIDO"})
        if (Catalog::hasColumn(database(), tabela, name) && !chave.contains(name)) {
            const QString called =
                database().value("select " + name + " from " + tabela + " where " + onde()).toString();
            return called.isEmpty() ? words : words + " (" + called + u')';
        }
    return words;
}
