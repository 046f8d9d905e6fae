#include "app/forms/Situacao.h"

namespace {

// Inside a transaction the row is locked, too: nobody sends it before what is written now.
void confere(Query &record, const QStringList &columns)
{
    if (record.state() != DataState::Edit) return;
    QStringList conditions;
    QVariantMap key;
    for (const QString &column : record.keys()) {
        conditions << column + " = :" + column;
        key[column] = record.oldValue(column);
    }
    Connection &connection = record.connection();
    const DataRow now =
        connection.row("select " + columns.join(", ") + " from " + record.table() + " where " + conditions.join(" and ")
                           + (connection.transaction().inTransaction() ? " with lock" : ""),
                       key);
    for (const QString &column : columns)
        if (now.isEmpty() || now[column].toString() != record.oldValue(column).toString())
            throw DatabaseError(DatabaseError::RowGone,
                                "Outro usuário transmitiu, encerrou, cancelou ou excluiu este registro enquanto ele "
                                "estava aberto aqui.\n\nCancele a edição e confira-o antes de mudar alguma coisa.");
}

} // namespace

void MantemSituacao(Query &registro, const QStringList &colunas, const QList<Query *> &partes)
{
    const auto hook = [&registro, colunas](DataSet &) { confere(registro, colunas); };
    registro.beforeWrite.push_back(hook);
    for (Query *parte : partes) parte->beforeWrite.push_back(hook);
}

bool TravaComoVisto(Query &registro)
{
    const QVariantMap visto = registro.values();
    return registro.lockRow() && registro.values() == visto;
}
