#include "sped/blocoe.h"

namespace Sped {

// The document's key stood in the middle once, was left out for years, and came back at the end.
void RegistroE113::linha(Escrita &e) const
{
    e << COD_PART << COD_MOD << SER << SUB << NUM_DOC << DT_DOC;
    if (e.COD_VER == vlVersao102) e << CHV_NFE;
    e << COD_ITEM << VL_AJ_ITEM;
    if (e.COD_VER != vlVersao102 && e.desde(Dia(2017, 1, 1))) e << CHV_NFE;
}

// Until 2016 both assessments were one.
void RegistroE310::linha(Escrita &e) const
{
    e << IND_MOV_DIFAL << VL_SLD_CRED_ANT_DIF << VL_TOT_DEBITOS_DIFAL << VL_OUT_DEB_DIFAL;
    if (e.DT_FIN <= QDate(2016, 12, 31))
        e << VL_TOT_DEB_FCP << VL_TOT_CREDITOS_DIFAL << VL_TOT_CRED_FCP << VL_OUT_CRED_DIFAL << VL_SLD_DEV_ANT_DIFAL
          << VL_DEDUCOES_DIFAL << VL_RECOL << VL_SLD_CRED_TRANSPORTAR << DEB_ESP_DIFAL;
    else
        e << VL_TOT_CREDITOS_DIFAL << VL_OUT_CRED_DIFAL << VL_SLD_DEV_ANT_DIFAL << VL_DEDUCOES_DIFAL << VL_RECOL_DIFAL
          << VL_SLD_CRED_TRANSPORTAR_DIFAL << DEB_ESP_DIFAL << VL_SLD_CRED_ANT_FCP << VL_TOT_DEB_FCP << VL_OUT_DEB_FCP
          << VL_TOT_CRED_FCP << VL_OUT_CRED_FCP << VL_SLD_DEV_ANT_FCP << VL_DEDUCOES_FCP << VL_RECOL_FCP
          << VL_SLD_CRED_TRANSPORTAR_FCP << DEB_ESP_FCP;
}

} // namespace Sped
