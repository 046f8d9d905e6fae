// The types of received documents that the tax files know by name, each with its model.
#pragma once

#include <QHash>

inline const QHash<QString, QString> modeloPorTipo = {{"NOTA FISCAL", "55"}, {"CTRC", "08"}, {"CUPOM FISCAL", "1B"}};
