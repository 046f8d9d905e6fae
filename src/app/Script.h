// A statement that a window runs by itself, beside its datasets.
//
//     Dados->script.execute("update CTRC set IMPRESSO = 'T' where CODIGO = :codigo", {{"codigo", numero}});
#pragma once

#include "data/connection.h"

#include <functional>
#include <vector>

class Script
{
public:
    explicit Script(Connection &connection) : m_connection(connection) {}

    // Throws DatabaseError.
    void execute(const QString &sql, const QVariantMap &values = {});
    qint64 executeCounting(const QString &sql, const QVariantMap &values = {}); // the number of rows changed

    // Before each statement, with its text: the values stand in it as literals. What a hook gives back undoes its work
    // when the statement fails or changes nothing.
    std::vector<std::function<std::function<void()>(const QString &sql)>> beforeExecute;

private:
    qint64 run(const QString &sql, const QVariantMap &values, bool counting);

    Connection &m_connection;
};

// A value as it stands in SQL text: 'O''NEIL', 12.5, '31.12.2026', NULL. Only for statements that are stored to be run
// elsewhere; what runs here gets its values as parameters.
QString SqlLiteral(const QVariant &value);
