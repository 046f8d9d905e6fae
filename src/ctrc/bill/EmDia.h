// A draft goes out as it was saved. What it was made of may have been corrected since.
#pragma once

#include "ctrc/bill/Conhecimento.h"

class TDMCTE;

// SQL, of the bill CTRC: the goods' reception gave it a number, and nobody has gone on with it. Printed or sent, it
// would be issued as it is.
inline const QString soRecebido = QStringLiteral(
    "CTRC.DATA_EMISSAO is null and CTRC.COD_CLIENTE_ORIGEM is null and CTRC.CANCELADO is distinct from 'T'");

using RespostasDoLote = QHash<QStringList, bool>; // by what has changed: a new tax rule concerns a hundred drafts

// Asks where a register or a tax rule says something else by now, which only a new save takes over. True: print it.
bool ConfirmaComoFoiSalvo(const Conhecimento &ctrc, const QVariantMap &impressos, RespostasDoLote *doLote = nullptr);
// That, and all else that is asked before a CT-e is sent. True: send it.
bool ConfirmaTransmissao(const Conhecimento &ctrc, const QVariantMap &impressos, RespostasDoLote *doLote = nullptr);
// The same in a run over many bills.
bool ConfirmaComoFoiSalvo(qint64 ctrc, qint64 filial, RespostasDoLote &doLote);
bool ConfirmaTransmissao(qint64 ctrc, qint64 filial, RespostasDoLote &doLote);

// "Verificar": what the authority has of it. One that turns out to be cancelled leaves the books, as if it were
// cancelled here. False: its file is missing, and the user knows.
bool ConfereNaSefaz(TDMCTE &DMCTE, qint64 ctrc, qint64 filial);
