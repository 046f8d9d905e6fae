// Block 1: other information.
#pragma once

#include "sped/comuns.h"

namespace Sped {

struct Registro1001
{
};

struct DePernambuco
{
    bool existe(const Escrita &e) const { return e.desde(vlVersao112) && e.UF == u"PE"; }
};

struct Registro1010 // which of these registers the taxpayer presents
{
    using Pai = Registro1001;
    X IND_EXP, IND_CCRF, IND_COMB, IND_USINA, IND_VA, IND_EE, IND_CART, IND_FORM, IND_AER;
    Desde<vlVersao112, X> IND_GIAF1, IND_GIAF3, IND_GIAF4;
    Desde<vlVersao113, X> IND_REST_RESSARC_COMPL_ICMS;
};

struct Registro1100 // export
{
    using Pai = Registro1001;
    E<TBrTipoDocto> IND_DOC;
    X NRO_DE;
    D DT_DE;
    E<TBrExportacao> NAT_EXP;
    X NRO_RE;
    D DT_RE;
    X CHC_EMB;
    D DT_CHC, DT_AVB;
    E<TBrConhecEmbarque, "01 02 03 04 06 07 08 09 10 11 12 13 14 16 17 18 19 20 91 92 93 99"> TP_CHC;
    X PAIS;
};

struct Registro1105 // its document
{
    using Pai = Registro1100;
    X COD_MOD, SERIE, NUM_DOC, CHV_NFE;
    D DT_DOC;
    X COD_ITEM;
};

struct Registro1110 // indirect export: the seller's document
{
    using Pai = Registro1105;
    X COD_PART, COD_MOD, SER, NUM_DOC;
    D DT_DOC;
    X CHV_NFE, NR_MEMO;
    F<3> QTD;
    X UNID;
};

struct Registro1200 // transferable credit
{
    using Pai = Registro1001;
    X COD_AJ_APUR;
    V<2> SLD_CRED, CRED_APR, CRED_RECEB, CRED_UTIL, SLD_CRED_FIM;
};

struct Registro1210 // its use
{
    using Pai = Registro1200;
    X TIPO_UTIL, NR_DOC;
    V<2> VL_CRED_UTIL;
    X CHV_DOCe;
};

struct Registro1250 // refund and complement of the substituted tax
{
    using Pai = Registro1001;
    V<2> VL_CREDITO_ICMS_OP, VL_ICMS_ST_REST, VL_FCP_ST_REST, VL_ICMS_ST_COMPL, VL_FCP_ST_COMPL;
};

struct Registro1255 // by reason
{
    using Pai = Registro1250;
    X COD_MOT_REST_COMPL;
    V<2> VL_CREDITO_ICMS_OP_MOT, VL_ICMS_ST_REST_MOT, VL_FCP_ST_REST_MOT, VL_ICMS_ST_COMPL_MOT, VL_FCP_ST_COMPL_MOT;
};

struct Registro1300 // daily stock of a fuel
{
    using Pai = Registro1001;
    X COD_ITEM;
    D DT_FECH;
    F<3> ESTQ_ABERT, VOL_ENTR, VOL_DISP, VOL_SAIDAS, ESTQ_ESCR, VAL_AJ_PERDA, VAL_AJ_GANHO, FECH_FISICO;
};

struct Registro1310 // by tank
{
    using Pai = Registro1300;
    X NUM_TANQUE;
    F<3> ESTQ_ABERT, VOL_ENTR, VOL_DISP, VOL_SAIDAS, ESTQ_ESCR, VAL_AJ_PERDA, VAL_AJ_GANHO, FECH_FISICO;
};

struct Registro1320 // by nozzle
{
    using Pai = Registro1310;
    X NUM_BICO, NR_INTERV, MOT_INTERV, NOM_INTERV, CNPJ_INTERV, CPF_INTERV;
    F<3> VAL_FECHA, VAL_ABERT, VOL_AFERI, VOL_VENDAS;
};

struct Registro1350 // fuel pump
{
    using Pai = Registro1001;
    X SERIE, FABRICANTE, MODELO;
    E<TBrMedicao> TIPO_MEDICAO;
};

struct Registro1360 // its seal
{
    using Pai = Registro1350;
    X NUM_LACRE;
    D DT_APLICACAO;
};

struct Registro1370 // its nozzle
{
    using Pai = Registro1350;
    X NUM_BICO, COD_ITEM, NUM_TANQUE;
};

struct Registro1390 // product of a sugar mill
{
    using Pai = Registro1001;
    X COD_PROD;
};

struct Registro1391 // its daily production
{
    using Pai = Registro1390;
    D DT_REGISTRO;
    V<2> QTD_MOID, ESTQ_INI, QTD_PRODUZ, ENT_ANID_HID, OUTR_ENTR, PERDA, CONS, SAI_ANI_HID, SAIDAS, ESTQ_FIN,
        ESTQ_INI_MEL, PROD_DIA_MEL, UTIL_MEL, PROD_ALC_MEL;
    X OBS;
    Desde<vlVersao113, X> COD_ITEM;
    Desde<vlVersao113, Io<2>> TP_RESIDUO;
    Desde<vlVersao113, V<2>> QTD_RESIDUO;
    Desde<vlVersao117, V<2>> QTD_RESIDUO_DDG, QTD_RESIDUO_WDG, QTD_RESIDUO_CANA;
};

struct Registro1400 // value added, by municipality
{
    using Pai = Registro1001;
    X COD_ITEM, MUN;
    V<2> VALOR;
};

struct Registro1500 // electricity to other states
{
    using Pai = Registro1001;
    X IND_OPER, IND_EMIT, COD_PART, COD_MOD;
    CodSit COD_SIT;
    X SER, SUB;
    E<TBrClasseConsumo, "01 02 03 04 05 06 07 08"> COD_CONS;
    X NUM_DOC;
    D DT_DOC, DT_E_S;
    V<2> VL_DOC, VL_DESC, VL_FORN, VL_SERV_NT, VL_TERC, VL_DA, VL_BC_ICMS, VL_ICMS, VL_BC_ICMS_ST, VL_ICMS_ST;
    X COD_INF;
    V<2> VL_PIS, VL_COFINS;
    E<TBrTpLigacao, "1 1 2 3"> TP_LIGACAO;
    GrupoTensao COD_GRUPO_TENSAO;
};

struct Registro1510 // item
{
    using Pai = Registro1500;
    X NUM_ITEM, COD_ITEM, COD_CLASS;
    F<3> QTD;
    X UNID;
    V<2> VL_ITEM, VL_DESC;
    Xn<3> CST_ICMS;
    Xn<4> CFOP;
    V<2> VL_BC_ICMS, ALIQ_ICMS, VL_ICMS, VL_BC_ICMS_ST, ALIQ_ST, VL_ICMS_ST;
    E<TBrIndRec> IND_REC;
    X COD_PART;
    V<2> VL_PIS, VL_COFINS;
    X COD_CTA;
};

struct Registro1600 // card payments
{
    using Pai = Registro1001;
    X COD_PART;
    V<2> TOT_CREDITO, TOT_DEBITO;
};

struct Registro1601 // electronic payments
{
    using Pai = Registro1001;
    X COD_PART_IP, COD_PART_IT;
    V<2> TOT_VS, TOT_ISS, TOT_OUTROS;
};

struct Registro1700 // series of documents used
{
    using Pai = Registro1001;
    E<TBrDispositivo, "00 01 02 03 04 05"> COD_DISP;
    Xn<2> COD_MOD;
    Xn<4> SER;
    Xn<3> SUB;
    Xn<12> NUM_DOC_INI, NUM_DOC_FIN;
    Xn<60> NUM_AUT;

    void confere(Escrita &e);
};

struct Registro1710 // cancelled numbers
{
    using Pai = Registro1700;
    Xn<12> NUM_DOC_INI, NUM_DOC_FIN;

    void confere(Escrita &e);
};

struct Registro1800 // air transport
{
    using Pai = Registro1001;
    Vo<2> VL_CARGA, VL_PASS, VL_FAT;
    Vo<2, 6> IND_RAT;
    Vo<2> VL_ICMS_ANT, VL_BC_ICMS, VL_ICMS_APUR, VL_BC_ICMS_APUR, VL_DIF;
};

struct Registro1900 // assessment under another heading
{
    using Pai = Registro1001;
    Xn<1> IND_APUR_ICMS;
    X DESCR_COMPL_OUT_APUR;
};

struct Registro1910 // period
{
    using Pai = Registro1900;
    D DT_INI, DT_FIN;
};

struct Registro1920 // figures
{
    using Pai = Registro1910;
    V<2> VL_TOT_TRANSF_DEBITOS_OA, VL_TOT_AJ_DEBITOS_OA, VL_ESTORNOS_CRED_OA, VL_TOT_TRANSF_CREDITOS_OA,
        VL_TOT_AJ_CREDITOS_OA, VL_ESTORNOS_DEB_OA, VL_SLD_CREDOR_ANT_OA, VL_SLD_APURADO_OA, VL_TOT_DED,
        VL_ICMS_RECOLHER_OA, VL_SLD_CREDOR_TRANSP_OA, DEB_ESP_OA;
};

struct Registro1921 : AjusteDaApuracao // adjustment
{
    using Pai = Registro1920;
};

struct Registro1922 // its process or collection document
{
    using Pai = Registro1921;
    X NUM_DA, NUM_PROC, IND_PROC, PROC, TXT_COMPL;
};

struct Registro1923 // its fiscal document
{
    using Pai = Registro1921;
    X COD_PART, COD_MOD, SER, SUB, NUM_DOC;
    D DT_DOC;
    X COD_ITEM;
    V<2> VL_AJ_ITEM;
    X CHV_DOCe;
};

struct Registro1925 // additional value
{
    using Pai = Registro1920;
    X COD_INF_ADIC;
    V<2> VL_INF_ADIC;
    X DESCR_COMPL_AJ;
};

struct Registro1926 // tax to pay
{
    using Pai = Registro1920;
    X COD_OR;
    V<2> VL_OR;
    D DT_VCTO;
    X COD_REC, NUM_PROC, IND_PROC, PROC, TXT_COMPL, MES_REF;
};

struct Registro1960 : DePernambuco // first statement of Pernambuco
{
    using Pai = Registro1001;
    X IND_AP;
    V<2> G1_01, G1_02, G1_03, G1_04, G1_05, G1_06, G1_07, G1_08, G1_09, G1_10, G1_11;
};

struct Registro1970 : DePernambuco // third statement of Pernambuco
{
    using Pai = Registro1001;
    X IND_AP;
    V<2> G3_01, G3_02, G3_03, G3_04, G3_05, G3_06, G3_07, G3_T, G3_08, G3_09;
};

struct Registro1975 // by rate
{
    using Pai = Registro1970;
    V<2> ALIQ_IMP_BASE, G3_10, G3_11, G3_12;
};

struct Registro1980 : DePernambuco // fourth statement of Pernambuco
{
    using Pai = Registro1001;
    X IND_AP;
    V<2> G4_01, G4_02, G4_03, G4_04, G4_05, G4_06, G4_07, G4_08, G4_09, G4_10, G4_11, G4_12;
};

} // namespace Sped
