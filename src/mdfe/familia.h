// What the core needs to know in order to store, send and ask for MDF-es.
#pragma once

#include "dfe/familia.h"
#include "dfe/protocolo.h"

struct TRegrasDeEmissao;

namespace mdfe {

const TFamiliaDFe &familia();
const TRegrasDeEmissao &regras();

struct TProcMDFe : TProcDFe // the signed manifest and its protocol in one
{
    TProcMDFe() : TProcDFe(familia()) {}
};

} // namespace mdfe
