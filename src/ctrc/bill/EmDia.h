// A draft goes out as it was saved. What it was made of may have been corrected since.
#pragma once

#include "ctrc/bill/Conhecimento.h"

// Asks where a register or a tax rule says something else by now, which only a new save takes over. True: send it.
bool ConfirmaComoFoiSalvo(const Conhecimento &ctrc, const QVariantMap &impressos);
bool ConfirmaComoFoiSalvo(qint64 ctrc, qint64 filial); // for who has no window with its rows
