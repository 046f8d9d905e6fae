// What the books and tax files declare of a bill, and a correction letter may change.
#pragma once

#include <QStringList>

inline const QStringList colunasDeclaradas{"COD_CFOP", "COD_IBGE_CIDADE_COLETA", "COD_IBGE_CIDADE_ENTREGA"};
