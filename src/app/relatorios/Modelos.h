// The reports that users make are texts in the database: RB_ITEM has them by name. They bring their own SQL and read
// what they are asked for from PARAMETRO_RELATORIO, of which every connection has one row to itself.
#pragma once

#include "app/RotinasSistema.h"

namespace Modelos {

// In a condition: the customer that the menu asks for before it prints.
inline constexpr QLatin1String clienteEscolhido("= (select STRING_1 from PARAMETRO_RELATORIO)");

// Empty when there is none. Two branches may each have made one of that name; the code tells which.
QString Texto(const QString &nome, const QVariant &codigo = {});
QString Original(const QString &nome); // as the program brings one that it prints with itself; else empty

// Opens the data that a report describes, or their first rows. Throws ReportError for what the database refuses, and
// for everything that is no query: a report reads, whatever its author typed.
std::unique_ptr<Query> Consulta(const QString &sql, int linhas = 0);

// What the menu has to ask for before it prints such a text, as columns of RELATORIO_SISTEMA; nothing when only the
// text's author knows.
QVariantMap Pergunta(const QString &texto);

// Stores a text under a name, as a new report when `codigo` is 0; gives its code.
qint64 Grava(qint64 codigo, const QString &nome, const QString &texto);
void Exclui(qint64 codigo);

void ColocaNoMenu(qint64 codigo, const QString &descricao); // in the register, filled in as far as it can be

void ImprimeDoMenu(const Impressao &impressao = {}); // the current row of Dados->qrRelatorioNoSistema

} // namespace Modelos
