// The official schemas of the CT-e.
#pragma once

#include "../dfe/oficiais.h"

inline QString pastaDosEsquemas() { return inSchemas("cte"); }

inline testing::AssertionResult valeNoEsquema(const QString &xml, const QString &esquema)
{
    return valeNoOficial(xml, "cte", esquema);
}
