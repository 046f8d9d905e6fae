#include "app/ScriptDaLinha.h"

#include "app/Registros.h"
#include "app/Script.h"
#include "base/message.h"
#include "data/catalog.h"

namespace {

// Hashed passwords go along: a user has one in all branches. What the program can decrypt stays at home.
bool staysAtHome(const QString &table, const QString &column)
{
    return Registros::ColunaSecreta(table, column) && table != u"USUARIO";
}

// " WHERE COD_SETOR = 7", by the key as the server has it. Nothing, and a warning, when the dataset lacks it.
QString whereOfKey(Query &query)
{
    const QString table = query.table();
    const QStringList key = Catalog::primaryKey(query.connection(), table);
    QStringList conditions;
    try {
        for (const QString &column : key) conditions << column + " = " + SqlLiteral(query.sentValue(column));
    } catch (const std::exception &error) {
        Message::warning(
            "Erro ao gerar o script SQL de exportação de dados.\r\n\r\nVerifique a instrução SQL da tabela\r\n" + table
            + "\r\n\r\nO script precisa montar cláusulas WHERE baseadas nos valores\r\n"
              "das chaves primárias das tabelas. Por isso, todas as chaves primárias devem\r\n"
              "estar no SELECT da tabela a ser exportada.\r\n\r\n==========================\r\n"
            + QString::fromUtf8(error.what()));
        return {};
    }
    return " WHERE " + conditions.join(" and ");
}

QString updateScript(Query &query)
{
    const QString table = query.table();
    QStringList values;
    const QStringList written = query.writtenColumns();
    for (const Column &column : query.columns()) {
        const QString &name = column.name;
        if (!written.contains(name, Qt::CaseInsensitive) || staysAtHome(table, name)) continue;
        const QVariant now = query.value(name), before = query.sentValue(name);
        if (now == before) continue;
        const bool onlyZeroed = before.isNull() && now == QVariant::fromValue(Money()); // as the query writes it here
        values << name + " = " + (onlyZeroed ? "coalesce(" + name + ", 0)" : SqlLiteral(now));
    }
    const QString where = values.isEmpty() ? QString() : whereOfKey(query);
    return where.isEmpty() ? QString() : " UPDATE " + table + " SET " + values.join(", ") + where;
}

QString deleteScript(Query &query)
{
    const QString where = whereOfKey(query);
    return where.isEmpty() ? QString() : " DELETE FROM " + query.table() + where;
}

} // namespace

QString ScriptDaLinha::inclusao(const Query &linha)
{
    const QString table = linha.table();
    QStringList values;
    for (const QString &column : linha.writtenColumns()) {
        const bool isNull = linha.isNull(column) || staysAtHome(table, column);
        values << (isNull ? QStringLiteral("Null") : SqlLiteral(linha.value(column)));
    }
    return " INSERT INTO " + table + " ( " + linha.writtenColumns().join(u',') + " ) values ( " + values.join(u',')
           + " ); ";
}

// A row that is posted early is inserted there and then, before its details; its last post is an update.
QString ScriptDaLinha::tipo(const Query &linha)
{
    if (linha.state() == DataState::Delete) return QStringLiteral("DELETE");
    return linha.state() == DataState::Insert && !linha.isRetained() ? QStringLiteral("INSERT")
                                                                     : QStringLiteral("UPDATE");
}

QString ScriptDaLinha::escrita(Query &linha)
{
    if (Catalog::primaryKey(linha.connection(), linha.table()).isEmpty()) return {}; // it would hit every row
    const QString kind = tipo(linha);
    return kind == u"INSERT" ? inclusao(linha) : kind == u"DELETE" ? deleteScript(linha) : updateScript(linha);
}
