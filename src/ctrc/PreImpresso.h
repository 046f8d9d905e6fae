// A bill as plain text for the two sets of pre-printed forms. A printed bill is stamped with when and by whom, gets
// `emissao` as its issue date, and is remembered as the last one printed.
#pragma once

#include <QDate>

// False: there is no such bill, or no printer (the user is told that). Throws when the printer doesn't take the text.
bool ImprimeCTRCPreImpresso(qint64 codigo, qint64 filial, QDate emissao);
bool ImprimeCTRCPreImpressoOstavira(qint64 codigo, qint64 filial, QDate emissao);

using ImpressaoDeCtrc = bool (*)(qint64 codigo, qint64 filial, QDate emissao);
ImpressaoDeCtrc PreImpressoConfigurado(); // null when the settings name neither
