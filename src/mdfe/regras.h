// The rules by which the tax authority refuses a manifest, as far as they can be tried before it is sent.
#pragma once

#include "mdfe/modelo.h"

class TWebServicesConf;

namespace mdfe {

// Empty when all hold; else a heading and one line a broken rule, with the authority's own code and words.
QString ErrosNasRegrasDeNegocios(const TMDFe &mdfe, const TWebServicesConf &servicos, TVersaoMDFe VersaoDF);

} // namespace mdfe
