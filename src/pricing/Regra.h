// What the editors of rate-table rules have in common.
#pragma once

#include "data/memorytable.h"
#include "data/query.h"
#include "ui/choices.h"

namespace Regra {

// What a rule does beside adding its amount (column FLAG), and for how many units a variable one charges it.
inline const QList<Choice> flags{{"Embutir ICM", "E"}, {"Comparar Igualdade", "="}, {"Volumosa", "V"},
                                 {"Valor Mínimo", "M"}};
inline const QList<Choice> divisores{{"1.000 ou Tonelada", 1000}, {"  100  ou Porcentagem (%)", 100}};

// Every column that both have, but for those named.
void Copia(const DataSet &de, DataSet &para, const QStringList &menos = {});

// Rules being prepared: the columns of TABELA_COMPOSICAO, and DE_REGRA_PADRAO, the default rule it came from.
void Prepara(MemoryTable &regras);

// Where the stored bands of an item end; zero without any.
Money UltimoFim(const QVariant &tabela, const QVariant &rota, const QVariant &item);

} // namespace Regra
