// What the DANFE's template prints from: one invoice as tables.
#pragma once

#include "dfe/conjuntos.h"
#include "dfe/impressao.h"
#include "nfe/modelo.h"

namespace nfe {

class DadosDoDANFE : public ConjuntosDeDados<TNFe, TBrDFeReport>
{
public:
    DadosDoDANFE();
};

} // namespace nfe
