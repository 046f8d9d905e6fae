// What the editors of rate-table rules have in common.
#pragma once

#include "data/memorytable.h"
#include "data/query.h"
#include "ui/choices.h"
#include "ui/page.h"

namespace Regra {

// What a rule does beside adding its amount (column FLAG), and for how many units a variable one charges it.
inline const QList<Choice> flags{
    {"Embutir ICMS", "E"}, {"Comparar Igualdade", "="}, {"Volumosa", "V"}, {"Valor Mínimo", "M"}};
inline const QList<Choice> divisores{{"1.000 ou Tonelada", 1000}, {"100 ou Porcentagem (%)", 100}};

// Every column that both have, but for those named.
void Copia(const DataSet &de, DataSet &para, const QStringList &menos = {});

// Rules being prepared, with the columns of TABELA_COMPOSICAO.
void Prepara(MemoryTable &regras);
void Le(MemoryTable &regras, const QVariant &tabela, const QVariant &rota); // those that are stored for a route

// Whether the options of a rule go together; if not, the field says why. `relacionada`: with weight or value.
bool Confere(const DataSet &regra, const Page &campos, bool relacionada);

// SQL: the unit in which the rule C, of a table or a default one, is paid. Those typed in full often name none.
inline const QString unidade =
    QStringLiteral("coalesce(nullif(trim(C.MASCARA), ''), "
                   "iif(C.FLAG = 'E' or (C.VARIAVEL = 'T' and C.NF = 'T'), '%', 'R$')) as UNIDADE");

} // namespace Regra
