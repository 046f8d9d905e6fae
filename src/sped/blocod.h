// Block D: documents of transport and communication.
#pragma once

#include "sped/comuns.h"

namespace Sped {

struct RegistroD001
{
};

// Registers that a taxpayer of profile A must not present.
struct ForaDoPerfilA
{
    void confere(Escrita &e);
};

struct TotaisDaComunicacao // by tax situation, operation and rate
{
    Xn<3> CST_ICMS;
    Xn<4> CFOP;
    V<2, 6> ALIQ_ICMS;
    V<2> VL_OPR, VL_BC_ICMS, VL_ICMS, VL_BC_ICMS_UF, VL_ICMS_UF, VL_RED_BC;
    X COD_OBS;
};

struct TotaisDaFatura // by tax situation, operation and rate
{
    Xn<3> CST_ICMS;
    Xn<4> CFOP;
    V<2, 6> ALIQ_ICMS;
    V<2> VL_OPR, VL_BC_ICMS, VL_ICMS, VL_RED_BC;
    X COD_OBS;
};

struct RegistroD100 // transport document
{
    using Pai = RegistroD001;
    E<TBrIndOper> IND_OPER;
    E<TBrIndEmit> IND_EMIT;
    X COD_PART, COD_MOD;
    CodSit COD_SIT;
    X SER, SUB, NUM_DOC, CHV_CTE;
    D DT_DOC, DT_A_P;
    X TP_CT_e, CHV_CTE_REF;
    Vs<2> VL_DOC, VL_DESC;
    Conforme<Dia(2012, 7, 1), E<TBrIndFrt, "1 2 0 1 2 9 -">, E<TBrIndFrt, "0 1 2 0 1 9 -">> IND_FRT;
    Vs<2> VL_SERV, VL_BC_ICMS, VL_ICMS, VL_NT;
    X COD_INF, COD_CTA;
    Desde<Dia(2018, 1, 1), X> COD_MUN_ORIG, COD_MUN_DEST;

    void confere(Escrita &e);
};

struct RegistroD101 // shares of two states in a service to a consumer
{
    using Pai = RegistroD100;
    V<2> VL_FCP_UF_DEST, VL_ICMS_UF_DEST, VL_ICMS_UF_REM;
};

struct RegistroD110 // item of a waterway, rail or air document
{
    using Pai = RegistroD100;
    In<3> NUN_ITEM;
    X COD_ITEM;
    V<2> VL_SERV, VL_OUT;
};

struct RegistroD120 // its stretch and vehicle
{
    using Pai = RegistroD110;
    X COD_MUN_ORIG, COD_MUN_DEST, VEIC_ID, UF_ID;
};

struct RegistroD130 // road freight
{
    using Pai = RegistroD100;
    X COD_PART_CONSG, COD_PART_RED;
    E<TBrTipoFreteRedespacho, "0 1 2 9 -"> IND_FRT_RED;
    X COD_MUN_ORIG, COD_MUN_DEST, VEIC_ID;
    V<2> VL_LIQ_FRT, VL_SEC_CAT, VL_DESP, VL_PEDG, VL_OUT, VL_FRT;
    X UF_ID;
};

struct RegistroD140 // waterway freight
{
    using Pai = RegistroD100;
    X COD_PART_CONSG, COD_MUN_ORIG, COD_MUN_DEST;
    E<TBrTipoVeiculo> IND_VEIC;
    X VEIC_ID;
    E<TBrTipoNavegacao> IND_NAV;
    X VIAGEM;
    V<2> VL_FRT_LIQ, VL_DESP_PORT, VL_DESP_CAR_DESC, VL_OUT, VL_FRT_BRT, VL_FRT_MM;
};

struct RegistroD150 // air freight
{
    using Pai = RegistroD100;
    X COD_MUN_ORIG, COD_MUN_DEST, VEIC_ID, VIAGEM;
    E<TBrTipoTarifa, "0 1 2 9"> IND_TFA;
    V<2> VL_PESO_TX, VL_TX_TERR, VL_TX_RED, VL_OUT, VL_TX_ADV;
};

struct RegistroD160 // carried load
{
    using Pai = RegistroD100;
    X DESPACHO, CNPJ_CPF_REM, IE_REM, COD_MUN_ORI, CNPJ_CPF_DEST, IE_DEST, COD_MUN_DEST;
};

struct RegistroD161 // place of collection or delivery
{
    using Pai = RegistroD160;
    TipoTransporte IND_CARGA;
    X CNPJ_COL, IE_COL, COD_MUN_COL, CNPJ_ENTG, IE_ENTG, COD_MUN_ENTG;
};

struct RegistroD162 // document of the load
{
    using Pai = RegistroD160;
    X COD_MOD, SER, NUM_DOC;
    D DT_DOC;
    V<2> VL_DOC, VL_MERC;
    I QTD_VOL;
    V<2> PESO_BRT, PESO_LIQ;
};

struct RegistroD170 // multimodal freight
{
    using Pai = RegistroD100;
    X COD_PART_CONSG, COD_PART_RED, COD_MUN_ORIG, COD_MUN_DEST, OTM;
    E<TBrNaturezaFrete> IND_NAT_FRT;
    V<2> VL_LIQ_FRT, VL_GRIS, VL_PDG, VL_OUT, VL_FRT;
    X VEIC_ID, UF_ID;
};

struct RegistroD180 // stretch of another carrier
{
    using Pai = RegistroD100;
    X NUM_SEQ;
    E<TBrIndEmit> IND_EMIT;
    X CNPJ_EMIT, UF_EMIT, IE_EMIT, COD_MUN_ORIG, CNPJ_CPF_TOM, UF_TOM, IE_TOM, COD_MUN_DEST, COD_MOD, SER, SUB, NUM_DOC;
    D DT_DOC;
    V<2> VL_DOC;
};

struct RegistroD190 // totals by tax situation, operation and rate
{
    using Pai = RegistroD100;
    X CST_ICMS, CFOP;
    V<2> ALIQ_ICMS, VL_OPR, VL_BC_ICMS, VL_ICMS, VL_RED_BC;
    X COD_OBS;

    void confere(Escrita &e);
};

struct RegistroD195 // observation
{
    using Pai = RegistroD100;
    X COD_OBS, TXT_COMPL;
};

struct RegistroD197 : AjusteDoDocumento // adjustment
{
    using Pai = RegistroD195;
};

struct RegistroD300 // passenger tickets of a day
{
    using Pai = RegistroD001;
    X COD_MOD, SER, SUB, NUM_DOC_INI, NUM_DOC_FIN, CST_ICMS, CFOP;
    V<2> ALIQ_ICMS;
    D DT_DOC;
    V<2> VL_OPR, VL_DESC, VL_SERV, VL_SEG, VL_OUT_DESP, VL_BC_ICMS, VL_ICMS, VL_RED_BC;
    X COD_OBS, COD_CTA;
};

struct RegistroD301 // cancelled ticket
{
    using Pai = RegistroD300;
    X NUM_DOC_CANC;
};

struct RegistroD310 // by municipality of origin
{
    using Pai = RegistroD300;
    X COD_MUN_ORIG;
    V<2> VL_SERV, VL_BC_ICMS, VL_ICMS;
};

struct RegistroD350 // ticket printer
{
    using Pai = RegistroD001;
    X COD_MOD, ECF_MOD, ECF_FAB, ECF_CX;
};

struct RegistroD355 // its daily closing
{
    using Pai = RegistroD350;
    D DT_DOC;
    In<3> CRO;
    In<6> CRZ, NUM_COO_FIN;
    V<2> GT_FIN, VL_BRT;
};

struct RegistroD360 // federal contributions of the day
{
    using Pai = RegistroD355;
    V<2> VL_PIS, VL_COFINS;
};

struct RegistroD365 // partial total
{
    using Pai = RegistroD355;
    X COD_TOT_PAR;
    V<2> VLR_ACUM_TOT;
    X NR_TOT, DESCR_NR_TOT;
};

struct RegistroD370 // by municipality of origin
{
    using Pai = RegistroD365;
    X COD_MUN_ORIG;
    V<2> VL_SERV;
    I QTD_BILH;
    V<2> VL_BC_ICMS, VL_ICMS;
};

struct RegistroD390 // totals by tax situation, operation and rate
{
    using Pai = RegistroD355;
    X CST_ICMS, CFOP;
    V<2> ALIQ_ICMS, VL_OPR, VL_BC_ISSQN, ALIQ_ISSQN, VL_ISSQN, VL_BC_ICMS, VL_ICMS;
    X COD_OBS;
};

struct RegistroD400 // movement of an agency
{
    using Pai = RegistroD001;
    X COD_PART, COD_MOD;
    CodSit COD_SIT;
    X SER, SUB, NUM_DOC;
    D DT_DOC;
    V<2> VL_DOC, VL_DESC, VL_SERV, VL_BC_ICMS, VL_ICMS, VL_PIS, VL_COFINS;
    X COD_CTA;
};

struct RegistroD410 // its tickets
{
    using Pai = RegistroD400;
    X COD_MOD, SER, SUB, NUM_DOC_INI, NUM_DOC_FIN;
    D DT_DOC;
    X CST_ICMS, CFOP;
    V<2> ALIQ_ICMS, VL_OPR, VL_DESC, VL_SERV, VL_BC_ICMS, VL_ICMS;
};

struct RegistroD411 // cancelled ticket
{
    using Pai = RegistroD410;
    X NUM_DOC_CANC;
};

struct RegistroD420 // by municipality of origin
{
    using Pai = RegistroD400;
    X COD_MUN_ORIG;
    V<2> VL_SERV, VL_BC_ICMS, VL_ICMS;
};

struct RegistroD500 // communication invoice
{
    using Pai = RegistroD001;
    E<TBrIndOper> IND_OPER;
    E<TBrIndEmit> IND_EMIT;
    X COD_PART, COD_MOD;
    CodSit COD_SIT;
    X SER, SUB, NUM_DOC;
    D DT_DOC, DT_A_P;
    Vs<2> VL_DOC, VL_DESC, VL_SERV, VL_SERV_NT, VL_TERC, VL_DA, VL_BC_ICMS, VL_ICMS;
    X COD_INF;
    Vo<2> VL_PIS, VL_COFINS;
    X COD_CTA;
    E<TBrTpAssinante, "- 1 2 3 4 5 6"> TP_ASSINANTE;
};

struct RegistroD510 // item
{
    using Pai = RegistroD500;
    X NUM_ITEM, COD_ITEM, COD_CLASS;
    V<3> QTD;
    X UNID;
    V<2> VL_ITEM, VL_DESC;
    Xn<3> CST_ICMS;
    Xn<4> CFOP;
    V<2> VL_BC_ICMS, ALIQ_ICMS, VL_ICMS, VL_BC_ICMS_UF, VL_ICMS_UF;
    E<TBrIndReceita, "0 1 2 3 4 5 9"> IND_REC;
    X COD_PART;
    V<2> VL_PIS, VL_COFINS;
    X COD_CTA;
};

struct RegistroD530 // terminal and service period
{
    using Pai = RegistroD500;
    E<TBrServicoPrestado, "0 1 2 3 4 9"> IND_SERV;
    D DT_INI_SERV, DT_FIN_SERV;
    X PER_FISCAL, COD_AREA, TERMINAL;
};

struct RegistroD590 : TotaisDaComunicacao // totals by tax situation, operation and rate
{
    using Pai = RegistroD500;
};

struct RegistroD600 : ForaDoPerfilA // consolidated communication invoices
{
    using Pai = RegistroD001;
};

struct RegistroD610 : ForaDoPerfilA // item
{
    using Pai = RegistroD600;
};

struct RegistroD690 : ForaDoPerfilA // totals
{
    using Pai = RegistroD600;
};

struct RegistroD695 // communication invoices of one authentication
{
    using Pai = RegistroD001;
    X COD_MOD, SER;
    In<9> NRO_ORD_INI, NRO_ORD_FIN;
    D DT_DOC_INI, DT_DOC_FIN;
    X NOM_MEST, CHV_COD_DIG;
};

struct RegistroD696 : TotaisDaComunicacao // totals by tax situation, operation and rate
{
    using Pai = RegistroD695;
};

struct RegistroD697 // by destination state
{
    using Pai = RegistroD696;
    Xn<2> UF;
    V<2> VL_BC_ICMS, VL_ICMS;
};

struct RegistroD700 // electronic communication invoice
{
    using Pai = RegistroD001;
    E<TBrIndOper> IND_OPER;
    E<TBrIndEmit> IND_EMIT;
    X COD_PART;
    Xn<2> COD_MOD;
    CodSit COD_SIT;
    X SER;
    Xn<9> NUM_DOC;
    D DT_DOC, DT_E_S;
    V<2> VL_DOC, VL_DESC, VL_SERV, VL_SERV_NT, VL_TERC, VL_DA, VL_BC_ICMS, VL_ICMS;
    X COD_INF;
    Vo<2> VL_PIS, VL_COFINS;
    X CHV_DOCe;
    E<TBrFinEmissaoFaturaEletronica, "- 0 3 4"> FIN_DOCe;
    E<TBrTipoFaturamentoDocumentoEletronico> TIP_FAT;
    X COD_MOD_DOC_REF, CHV_DOCe_REF, HASH_DOC_REF, SER_DOC_REF, NUM_DOC_REF, MES_DOC_REF, COD_MUN_DEST;
    Desde<vlVersao118, Vo<2>> DED;

    void confere(Escrita &e);
    bool existe(const Escrita &e) const { return e.desde(vlVersao116); }
};

struct RegistroD730 : TotaisDaFatura // totals by tax situation, operation and rate
{
    using Pai = RegistroD700;
};

struct RegistroD731 // poverty fund in those totals
{
    using Pai = RegistroD730;
    V<2> VL_FCP_OP;
};

struct RegistroD735 // observation
{
    using Pai = RegistroD700;
    X COD_OBS, TXT_COMPL;
};

struct RegistroD737 : AjusteDoDocumento // adjustment
{
    using Pai = RegistroD735;
};

struct RegistroD750 // electronic invoices of a day and series
{
    using Pai = RegistroD001;
    Xn<2> COD_MOD;
    X SER;
    D DT_DOC;
    V<2> QTD_CONS;
    E<TBrIndicadorFormaPagto> IND_PREPAGO;
    V<2> VL_DOC, VL_SERV, VL_SERV_NT, VL_TERC, VL_DESC, VL_DA, VL_BC_ICMS, VL_ICMS;
    Vo<2> VL_PIS, VL_COFINS;
    Desde<vlVersao118, Vo<2>> DED;

    bool existe(const Escrita &e) const { return e.desde(vlVersao116); }
};

struct RegistroD760 : TotaisDaFatura // totals by tax situation, operation and rate
{
    using Pai = RegistroD750;
};

struct RegistroD761 // poverty fund in those totals
{
    using Pai = RegistroD760;
    V<2> VL_FCP_OP;
};

} // namespace Sped
