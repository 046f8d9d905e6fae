// The one row of PARAMETROS_COLETA, which all branches and stations share.
#pragma once

#include "data/query.h"

Query &ParametrosDaColeta(); // as it stands now

// Advances the counter, at once and for good, also while a transaction is held. Null without the row.
QVariant ProximoNumeroDeColeta();
void GravaUltimaImpressa(qint64 coleta);
