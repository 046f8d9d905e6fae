// The dotted codes of the chart of accounts: two digits a level, 01.02.03.
#pragma once

#include <QString>

// The code that a new item is offered: the one after the highest among its siblings or, without any, the first below
// its parent. After 01.02.99 comes 01.03.00.
QString ProximoCodigoDescritivo(const QString &doPai, const QString &maiorIrmao);
