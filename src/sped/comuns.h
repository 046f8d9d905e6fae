// Fields that registers of several blocks share.
#pragma once

#include "sped/registro.h"

namespace Sped {

using TipoTransporte = E<TBrTipoTransporte, "0 1 2 3 4 5 9">;
using GrupoTensao = E<TBrGrupoTensao, "- 01 02 03 04 05 06 07 08 09 10 11 12 13 14">;

struct AjusteDoDocumento // adjustment that a document brings
{
    X COD_AJ, DESCR_COMPL_AJ, COD_ITEM;
    V<2> VL_BC_ICMS;
    V<2, 6> ALIQ_ICMS;
    V<2> VL_ICMS, VL_OUTROS;
};

struct AjusteDaApuracao // adjustment of an assessment
{
    X COD_AJ_APUR, DESCR_COMPL_AJ;
    V<2> VL_AJ_APUR;
};

} // namespace Sped
