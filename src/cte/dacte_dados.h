// The thirty data sets that a DACTE template reads a CT-e from.
#pragma once

#include "dfe/conjuntos.h"

namespace cte {

struct TCTe;
class TBrCTeDACTEClass;

struct DadosDoDACTE : ConjuntosDeDados<TCTe, TBrCTeDACTEClass>
{
    DadosDoDACTE();
};

} // namespace cte
