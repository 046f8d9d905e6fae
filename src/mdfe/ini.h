// A manifest as INI text: the flat form in which a program that doesn't know the XML hands one over, or gets it back.
#pragma once

#include "mdfe/modelo.h"

class Ini;

namespace mdfe {

// Fills the document and appends to its lists; what is missing never fails. `versao` and `emissao` stand in for what
// the text doesn't say. Returns the layout that the text asks for.
TVersaoMDFe LerIniDoMDFe(TMDFe &mdfe, const QString &texto, TVersaoMDFe versao, TdfeTipoEmissao emissao);

TinfPagCollection PagamentosDoIni(Ini ini); // the payment events have the same sections

// With its protocol, which LerIniDoMDFe passes over. Throws for a document whose key is wrong.
QString IniDoMDFe(const TMDFe &mdfe);

} // namespace mdfe
