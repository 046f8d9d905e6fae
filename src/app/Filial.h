// The branch that issued a document. It stands on its paper and in its mail, and is the payee at the bank, whichever
// branch prints, mails or remits it.
#pragma once

#include "data/connection.h"

DataRow LeFilial(const QVariant &codigo); // with its state's abbreviation as UF; empty without one

// Behind the number of a document, which two branches may have: " da filial 2", as their lists show it. Empty for that
// of the branch at work.
QString DaFilial(const QVariant &codigo);
