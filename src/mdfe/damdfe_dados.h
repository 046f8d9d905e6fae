// The data sets that the templates of the DAMDFE and of the event sheet read from.
#pragma once

#include "dfe/conjuntos.h"
#include "mdfe/impressor.h"

namespace mdfe {

struct DadosDoDAMDFE : ConjuntosDeDados<TMDFe, TBrMDFeDAMDFeClass> // all but "Eventos"
{
    DadosDoDAMDFE();
};

} // namespace mdfe
