// Block G: credits on fixed assets.
#pragma once

#include "sped/registro.h"

namespace Sped {

struct RegistroG001
{
};

struct RegistroG110 // balances and share of the period
{
    using Pai = RegistroG001;
    D DT_INI, DT_FIN;
    Ate<vlVersao103, X> MODO_CIAP;
    V<2> SALDO_IN_ICMS;
    Ate<vlVersao103, V<2>> SALDO_FN_ICMS;
    V<2> SOM_PARC, VL_TRIB_EXP, VL_TOTAL;
    F<8> IND_PER_SAI;
    V<2> ICMS_APROP, SOM_ICMS_OC;

    bool existe(const Escrita &e) const { return e.desde(vlVersao102); }
};

struct RegistroG125 // movement of an asset
{
    using Pai = RegistroG110;
    X COD_IND_BEM;
    D DT_MOV;
    E<TBrMovimentoBens, "SI IM IA CI MC BA AT PE OT"> TIPO_MOV;
    V<2> VL_IMOB_ICMS_OP, VL_IMOB_ICMS_ST, VL_IMOB_ICMS_FRT, VL_IMOB_ICMS_DIF;
    In<3> NUM_PARC;
    V<2> VL_PARC_PASS;
    Ate<vlVersao103, V<2>> VL_PARC_APROP;
};

struct RegistroG126 // other credits of that movement
{
    using Pai = RegistroG125;
    D DT_INI, DT_FIN;
    In<3> NUM_PARC;
    V<2> VL_PARC_PASS, VL_TRIB_OC, VL_TOTAL;
    F<8> IND_PER_SAI;
    V<2> VL_PARC_APROP;

    bool existe(const Escrita &e) const { return e.desde(vlVersao103); }
};

struct RegistroG130 // its document
{
    using Pai = RegistroG125;
    E<TBrIndEmit> IND_EMIT;
    X COD_PART, COD_MOD, SERIE, NUM_DOC, CHV_NFE_CTE;
    D DT_DOC;
    Desde<vlVersao113, X> NUM_DA;
};

struct RegistroG140 // item of the document
{
    using Pai = RegistroG130;
    Xn<3> NUM_ITEM;
    X COD_ITEM;
    Desde<vlVersao113, V<2>> QTDE;
    Desde<vlVersao113, X> UNID;
    Desde<vlVersao113, V<2>> VL_ICMS_OP_APLICADO, VL_ICMS_ST_APLICADO, VL_ICMS_FRT_APLICADO, VL_ICMS_DIF_APLICADO;

    void confere(Escrita &e);
};

} // namespace Sped
