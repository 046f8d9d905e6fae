// The branch that issued a document. It stands on its paper and in its mail, and is the payee at the bank, whichever
// branch prints, mails or remits it.
#pragma once

#include "data/connection.h"

DataRow LeFilial(const QVariant &codigo); // with its state's abbreviation as UF; empty without one
// Its name, registrations and address as they were on a day: a document keeps those with which it was issued.
DataRow LeFilial(const QVariant &codigo, QDate dia);
