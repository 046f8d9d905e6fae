// Which bills are a customer's.
#pragma once

#include <QString>

// SQL: he sends, gets or pays it. A carrier for whom we carry pays, and is neither sender nor recipient.
inline const QString ctrcDoCliente = QStringLiteral(
    "(CTRC.COD_CLIENTE_ORIGEM = :cliente or CTRC.COD_CLIENTE_DESTINO = :cliente or CTRC.COD_PAGADOR = :cliente)");
