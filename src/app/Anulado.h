// What an annulment or a replacement takes back counts in its own month, in books, files and reports alike.
#pragma once

#include <QString>

// The bill O, of whatever month, that C annuls or replaces.
inline const QString queEleAnula = QStringLiteral(
    " left join CTRC O on O.CODIGO = C.ANULAR_COD and O.COD_FILIAL = C.COD_FILIAL and O.CANCELADO <> 'T' "
    "and CTRC_ANULADO_POR(O.CODIGO, O.COD_FILIAL) = C.CODIGO ");
