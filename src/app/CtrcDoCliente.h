// Which bills are a customer's.
#pragma once

#include <QString>

// SQL: he sends or gets it.
inline const QString ctrcDoCliente =
    QStringLiteral("(CTRC.COD_CLIENTE_ORIGEM = :cliente or CTRC.COD_CLIENTE_DESTINO = :cliente)");
