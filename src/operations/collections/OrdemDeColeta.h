// The printed order with which a driver fetches the goods.
#pragma once

#include <QtGlobal>

void ImprimeColeta(qint64 coleta, qint64 filial); // in the layout of the parameters; without one, not at all

bool ImprimeColetaPreImpresso(qint64 coleta, qint64 filial); // as text; false: no such collection, or no printer
void ImprimeColetaPreImpressoOstavira(qint64 coleta, qint64 filial); // by the stored report
