// A dispatch note on paper: two copies on one page.
#pragma once

#include <QtGlobal>

// Stamps the note as printed and shows it. False: it is gone, or was printed before and the user leaves it at that.
bool ImprimeMinuta(qint64 minuta, qint64 filial);
