// In a sheet, whose columns are added up, the amounts of what has several rows stand only in the first of them.
#pragma once

#include "data/query.h"

struct UmaVez
{
    QStringList chave, valores; // columns: an invoice's number and branch, its amounts
};
void ExportaCSV(Query &consulta, const QList<UmaVez> &umaVez); // asks for the file
