// The reports that users make are texts in the database: RB_ITEM has them by name. They bring their own SQL and read what
// they are asked for from PARAMETRO_RELATORIO, of which every connection has one row to itself.
#pragma once

#include "app/RotinasSistema.h"

class DataSet;

namespace Modelos {

QString Texto(const QString &nome); // empty when there is none

// Opens the data that a report describes. Throws ReportError for what the database refuses, and for everything that is no
// query: a report reads, whatever its author typed.
std::unique_ptr<DataSet> Consulta(const QString &sql);

// What the menu has to ask for before it prints such a text, as columns of RELATORIO_SISTEMA; nothing when only the
// text's author knows.
QVariantMap Pergunta(const QString &texto);

void Imprime(const QString &nome, const Impressao &impressao);

} // namespace Modelos
