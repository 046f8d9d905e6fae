// What an invoice keeps of the customer who pays it.
#pragma once

#include "data/dataset.h"

namespace Duplicatas {

// The invoice's own copy of a row of CLIENTE, by the columns of DUPLICATA.
QVariantMap EnderecosDoCliente(const DataSet &cliente);
QVariantMap CopiaDoCliente(const DataSet &cliente); // with his code, name and documents

} // namespace Duplicatas
