// Block B: the service tax of the Distrito Federal.
#pragma once

#include "sped/registro.h"

namespace Sped {

struct RegistroB001
{
};

struct DoDistritoFederal
{
    bool existe(const Escrita &e) const { return e.UF == u"DF"; }
};

struct ServicoPrestado // service of a document
{
    V<2> VL_CONT_P, VL_BC_ISS_P, ALIQ_ISS, VL_ISS_P, VL_ISNT_ISS_P;
    X COD_SERV;
};

struct RegistroB020 : DoDistritoFederal // service document
{
    using Pai = RegistroB001;
    E<TBrIndOper> IND_OPER;
    E<TBrIndEmit> IND_EMIT;
    X COD_PART, COD_MOD;
    CodSit COD_SIT;
    X SER, NUM_DOC, CHV_NFE;
    D DT_DOC;
    X COD_MUN_SERV;
    V<2> VL_CONT, VL_MAT_TERC, VL_SUB, VL_ISNT_ISS, VL_DED_BC, VL_BC_ISS, VL_BC_ISS_RT, VL_ISS_RT, VL_ISS;
    X COD_INF_OBS;
};

struct RegistroB025 : ServicoPrestado // service of the document
{
    using Pai = RegistroB020;
};

struct RegistroB030 : DoDistritoFederal // documents of a day and series
{
    using Pai = RegistroB001;
    X COD_MOD, SER, NUM_DOC_INI, NUM_DOC_FIN;
    D DT_DOC;
    V<2> QTD_CANC;
    Vo<2> VL_CONT, VL_ISNT_ISS, VL_BC_ISS, VL_ISS;
    X COD_INF_OBS;
};

struct RegistroB035 : ServicoPrestado // service of those documents
{
    using Pai = RegistroB030;
};

struct RegistroB350 : DoDistritoFederal // service account of a financial institution
{
    using Pai = RegistroB001;
    X COD_CTD, CTA_ISS;
    Xn<8> CTA_COSIF;
    V<2> QTD_OCOR;
    Xn<4> COD_SERV;
    V<2> VL_CONT, VL_BC_ISS, ALIQ_ISS, VL_ISS;
    X COD_INF_OBS;
};

struct RegistroB420 : DoDistritoFederal // totals by rate and service
{
    using Pai = RegistroB001;
    V<2> VL_CONT, VL_BC_ISS, ALIQ_ISS, VL_ISNT_ISS, VL_ISS;
    X COD_SERV;
};

struct RegistroB440 : DoDistritoFederal // tax withheld, by participant
{
    using Pai = RegistroB001;
    E<TBrIndOper> IND_OPER;
    X COD_PART;
    V<2> VL_CONT_RT, VL_BC_ISS_RT, VL_ISS_RT;
};

struct RegistroB460 : DoDistritoFederal // deduction from the tax due
{
    using Pai = RegistroB001;
    E<TBrIndicadorDeducao, "0 1 2 9"> IND_DED;
    V<2> VL_DED;
    X NUM_PROC;
    E<TBrIndicadorProcesso, "0 1 2 9"> IND_PROC;
    X PROC, COD_INF_OBS;
    E<TBrIndicadorObrigacao> IND_OBR;
};

struct RegistroB470 : DoDistritoFederal // assessment
{
    using Pai = RegistroB001;
    V<2> VL_CONT, VL_MAT_TERC, VL_MAT_PROP, VL_SUB, VL_ISNT, VL_DED_BC, VL_BC_ISS, VL_BC_ISS_RT, VL_ISS, VL_ISS_RT,
        VL_DED, VL_ISS_REC, VL_ISS_ST, VL_ISS_REC_UNI;
};

struct RegistroB500 : DoDistritoFederal // professional society
{
    using Pai = RegistroB001;
    V<2> VL_REC, QTD_PROF, VL_OR;
};

struct RegistroB510 // its professional
{
    using Pai = RegistroB500;
    X IND_PROF, IND_ESC, IND_SOC, CPF, NOME;
};

} // namespace Sped
