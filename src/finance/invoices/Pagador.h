// Who pays a bill of lading, and what an invoice keeps of him.
#pragma once

#include "data/dataset.h"

#include <optional>

namespace Duplicatas {

// The parties of a bill by their customer codes; empty where there is none.
struct Partes
{
    QString remetente{}, destinatario{}, consignatario{}, redespacho{};
    QString cifFob{};               // 'C': the sender pays, 'F': the recipient
    QString freteConsignatario{};   // 'C' leaves it to cifFob
    bool faturarRedespacho = false;

    static Partes de(const DataSet &ctrc);
};

QString Pagador(const Partes &ctrc); // empty: the bill doesn't say

enum class Papel { Consignatario, Redespacho, Cif, Fob };
// The party on whose account a bill may not go onto this customer's invoice; nothing when it may. That is more lenient
// than Pagador: a bill whose consignee leaves the freight to CIF/FOB goes onto anybody's, unless `todoConsignatario`.
std::optional<Papel> OutroPagador(const Partes &ctrc, const QString &cliente, bool todoConsignatario = false);

// The invoice's own copy of a row of CLIENTE, by the columns of DUPLICATA.
QVariantMap EnderecosDoCliente(const DataSet &cliente);
QVariantMap CopiaDoCliente(const DataSet &cliente); // with his code, name and documents

} // namespace Duplicatas
