// Block E: the assessment of taxes.
#pragma once

#include "sped/comuns.h"

namespace Sped {

struct RegistroE001
{
};
struct RegistroE110;
struct RegistroE990
{
}; // the closing line, for its events

struct ProcessoDoAjuste // process or collection document of an adjustment
{
    X NUM_DA, NUM_PROC;
    E<TBrOrigemProcesso, "0 1 2 3 9 9"> IND_PROC;
    X PROC, TXT_COMPL;
};

struct ImpostoARecolher // tax to pay
{
    X COD_OR;
    V<2> VL_OR;
    D DT_VCTO;
    X COD_REC, NUM_PROC;
    E<TBrOrigemProcesso, "0 1 2 3 9 -"> IND_PROC;
    X PROC, TXT_COMPL;
    Desde<vlVersao103, X> MES_REF;

    bool existe(const Escrita &e) const { return e.desde(vlVersao102); }
};

struct RegistroE100 // period of the tax (ICMS)
{
    using Pai = RegistroE001;
    using Unicos = Lista<RegistroE110>;
    D DT_INI, DT_FIN;
};

struct RegistroE110 // assessment
{
    using Pai = RegistroE100;
    V<2> VL_TOT_DEBITOS, VL_AJ_DEBITOS, VL_TOT_AJ_DEBITOS, VL_ESTORNOS_CRED, VL_TOT_CREDITOS, VL_AJ_CREDITOS,
        VL_TOT_AJ_CREDITOS, VL_ESTORNOS_DEB, VL_SLD_CREDOR_ANT, VL_SLD_APURADO, VL_TOT_DED, VL_ICMS_RECOLHER,
        VL_SLD_CREDOR_TRANSPORTAR, DEB_ESP;
};

struct RegistroE111 : AjusteDaApuracao // adjustment
{
    using Pai = RegistroE110;
};

struct RegistroE112 : ProcessoDoAjuste // its process or collection document
{
    using Pai = RegistroE111;
};

struct RegistroE113 // its fiscal document
{
    using Pai = RegistroE111;
    X COD_PART, COD_MOD, SER, SUB, NUM_DOC;
    D DT_DOC;
    X CHV_NFE, COD_ITEM;
    V<2> VL_AJ_ITEM;

    void linha(Escrita &e) const;
};

struct RegistroE115 // additional value
{
    using Pai = RegistroE110;
    X COD_INF_ADIC;
    V<2> VL_INF_ADIC;
    X DESCR_COMPL_AJ;
};

struct RegistroE116 : ImpostoARecolher // tax to pay
{
    using Pai = RegistroE110;
};

struct RegistroE200 // period of the substituted tax for a state
{
    using Pai = RegistroE001;
    X UF;
    D DT_INI, DT_FIN;
};

struct RegistroE210 // assessment
{
    using Pai = RegistroE200;
    E<TBrMovimentoST> IND_MOV_ST;
    V<2> VL_SLD_CRED_ANT_ST, VL_DEVOL_ST, VL_RESSARC_ST, VL_OUT_CRED_ST, VL_AJ_CREDITOS_ST, VL_RETENCAO_ST,
        VL_OUT_DEB_ST, VL_AJ_DEBITOS_ST, VL_SLD_DEV_ANT_ST, VL_DEDUCOES_ST, VL_ICMS_RECOL_ST,
        VL_SLD_CRED_ST_TRANSPORTAR, DEB_ESP_ST;
};

struct RegistroE220 : AjusteDaApuracao // adjustment
{
    using Pai = RegistroE210;
};

struct RegistroE230 : ProcessoDoAjuste // its process or collection document
{
    using Pai = RegistroE220;
};

struct RegistroE240 // its fiscal document
{
    using Pai = RegistroE220;
    X COD_PART, COD_MOD, SER, SUB, NUM_DOC;
    D DT_DOC;
    X COD_ITEM;
    V<2> VL_AJ_ITEM;
    Desde<vlVersao104, X> CHV_NFE;
};

struct RegistroE250 : ImpostoARecolher // tax to pay
{
    using Pai = RegistroE210;
};

struct RegistroE300 // period of the rate difference for a state
{
    using Pai = RegistroE001;
    X UF;
    D DT_INI, DT_FIN;

    bool existe(const Escrita &e) const { return e.desde(vlVersao109); }
};

struct RegistroE310 // assessment, with that of the poverty fund
{
    using Pai = RegistroE300;
    E<TBrMovimentoDIFAL> IND_MOV_DIFAL;
    V<2> VL_SLD_CRED_ANT_DIF, VL_TOT_DEBITOS_DIFAL, VL_OUT_DEB_DIFAL, VL_TOT_CREDITOS_DIFAL, VL_OUT_CRED_DIFAL,
        VL_SLD_DEV_ANT_DIFAL, VL_DEDUCOES_DIFAL, DEB_ESP_DIFAL, VL_RECOL_DIFAL, VL_SLD_CRED_TRANSPORTAR_DIFAL,
        VL_SLD_CRED_ANT_FCP, VL_TOT_DEB_FCP, VL_OUT_DEB_FCP, VL_TOT_CRED_FCP, VL_OUT_CRED_FCP, VL_SLD_DEV_ANT_FCP,
        VL_DEDUCOES_FCP, VL_RECOL_FCP, VL_SLD_CRED_TRANSPORTAR_FCP, DEB_ESP_FCP, VL_RECOL, VL_SLD_CRED_TRANSPORTAR;

    void linha(Escrita &e) const;
};

struct RegistroE311 : AjusteDaApuracao // adjustment
{
    using Pai = RegistroE310;
};

struct RegistroE312 : ProcessoDoAjuste // its process or collection document
{
    using Pai = RegistroE311;
};

struct RegistroE313 // its fiscal document
{
    using Pai = RegistroE311;
    X COD_PART, COD_MOD, SER, SUB, NUM_DOC, CHV_DOCe;
    D DT_DOC;
    X COD_ITEM;
    V<2> VL_AJ_ITEM;
};

struct RegistroE316 : ImpostoARecolher // tax to pay
{
    using Pai = RegistroE310;
};

struct RegistroE500 // period of the federal tax on products (IPI)
{
    using Pai = RegistroE001;
    E<TBrApuracaoIPI> IND_APUR;
    D DT_INI, DT_FIN;
};

struct RegistroE510 // totals by operation and tax situation
{
    using Pai = RegistroE500;
    Xn<4> CFOP;
    X CST_IPI;
    V<2> VL_CONT_IPI, VL_BC_IPI, VL_IPI;
};

struct RegistroE520 // assessment
{
    using Pai = RegistroE500;
    V<2> VL_SD_ANT_IPI, VL_DEB_IPI, VL_CRED_IPI, VL_OD_IPI, VL_OC_IPI, VL_SC_IPI, VL_SD_IPI;
};

struct RegistroE530 // adjustment
{
    using Pai = RegistroE520;
    E<TBrTipoAjuste> IND_AJ;
    V<2> VL_AJ;
    X COD_AJ;
    E<TBrOrigemDocto, "0 1 2 3 9"> IND_DOC;
    X NUM_DOC, DESCR_AJ;
};

struct RegistroE531 // its fiscal document
{
    using Pai = RegistroE530;
    X COD_PART, COD_MOD, SER, SUB, NUM_DOC;
    D DT_DOC;
    X COD_ITEM;
    V<2> VL_AJ_ITEM;
    X CHV_NFE;
};

} // namespace Sped
