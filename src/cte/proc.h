// The CT-e's names for the core, its protocol, and the stored form of an authorised one.
#pragma once

#include "dfe/familia.h"
#include "dfe/protocolo.h"

struct TRegrasDeEmissao;

namespace cte {

inline constexpr QStringView espacoDeNomes = u"http://www.portalfiscal.inf.br/cte";
const TFamiliaDFe &familia();
const TRegrasDeEmissao &regras();

using TProtCTe = TProtDFe;

struct TProcCTe : TProcDFe
{
    TProcCTe() : TProcDFe(familia()) {}
};

} // namespace cte
