// Block C: documents of goods.
#pragma once

#include "sped/comuns.h"

namespace Sped {

struct RegistroC001
{
};
struct RegistroC815;
struct RegistroC880;

// The model of a document. Those to consumers leave some amounts out.
struct FormaModelo : Texto<0, false>
{
    static void escreve(const QString &v, Escrita &e)
    {
        e.consumidor = v == u"65";
        e.texto(v);
    }
};
using Modelo = Campo<FormaModelo>;
template <int casas> using Vc = Campo<Quantia<casas, 0, SemZeroSeConsumidor>>;

using Frete = Conforme<Dia(2012, 1, 1), E<TBrIndFrt, "1 2 0 1 2 9 -">,
                       Conforme<Dia(2018, 1, 1), E<TBrIndFrt, "0 1 2 0 1 9 -">, E<TBrIndFrt, "0 1 2 3 4 9 -">>>;
template <class C> using Desde2017 = Desde<Dia(2017, 1, 1), C>;

// Registers that a taxpayer of that profile should not present.
enum Movimentos { Saidas, EntradasESaidas };
void foraDoPerfil(Escrita &e, TBrIndPerfil perfil, Movimentos movimentos);
template <TBrIndPerfil perfil, Movimentos movimentos = Saidas> struct ForaDoPerfil
{
    void confere(Escrita &e) { foraDoPerfil(e, perfil, movimentos); }
};

struct Ressarcimento // substituted tax to refund or complete
{
    X COD_MOT_REST_COMPL;
    V<6> QUANT_CONV;
    X UNID;
    V<6> VL_UNIT_CONV, VL_UNIT_ICMS_NA_OPERACAO_CONV, VL_UNIT_ICMS_OP_CONV, VL_UNIT_ICMS_OP_ESTOQUE_CONV,
        VL_UNIT_ICMS_ST_ESTOQUE_CONV, VL_UNIT_FCP_ICMS_ST_ESTOQUE_CONV;
    VD<6> VL_UNIT_ICMS_ST_CONV_REST, VL_UNIT_FCP_ST_CONV_REST, VL_UNIT_ICMS_ST_CONV_COMPL, VL_UNIT_FCP_ST_CONV_COMPL;
};

struct RessarcimentoDoCupom // the same, with amounts that may be missing
{
    X COD_MOT_REST_COMPL;
    V<6> QUANT_CONV;
    X UNID;
    V<6> VL_UNIT_CONV;
    VL<2, 6> VL_UNIT_ICMS_NA_OPERACAO_CONV, VL_UNIT_ICMS_OP_CONV, VL_UNIT_ICMS_OP_ESTOQUE_CONV,
        VL_UNIT_ICMS_ST_ESTOQUE_CONV, VL_UNIT_FCP_ICMS_ST_ESTOQUE_CONV;
    VD<6> VL_UNIT_ICMS_ST_CONV_REST, VL_UNIT_FCP_ST_CONV_REST, VL_UNIT_ICMS_ST_CONV_COMPL, VL_UNIT_FCP_ST_CONV_COMPL;
};

struct TotaisDaConta // by tax situation, operation and rate
{
    Xn<3> CST_ICMS;
    Xn<4> CFOP;
    V<2, 6> ALIQ_ICMS;
    V<2> VL_OPR, VL_BC_ICMS, VL_ICMS, VL_BC_ICMS_ST, VL_ICMS_ST, VL_RED_BC;
    X COD_OBS;
};

struct TotaisDoCupom // by tax situation, operation and rate
{
    Xn<3> CST_ICMS;
    Xn<4> CFOP;
    V<2, 6> ALIQ_ICMS;
    V<2> VL_OPR, VL_BC_ICMS, VL_ICMS;
    X COD_OBS;
};

struct RegistroC100 // document of models 01, 1B, 04, 55 and 65
{
    using Pai = RegistroC001;
    E<TBrIndOper> IND_OPER;
    E<TBrIndEmit> IND_EMIT;
    X COD_PART;
    Modelo COD_MOD;
    CodSit COD_SIT;
    X SER, NUM_DOC, CHV_NFE;
    D DT_DOC, DT_E_S;
    Vs<2> VL_DOC;
    Conforme<Dia(2012, 7, 1), E<TBrIndPgto, "0 1 - 9 -">, E<TBrIndPgto, "0 1 2 - -">> IND_PGTO;
    Vs<2> VL_DESC, VL_ABAT_NT, VL_MERC;
    Frete IND_FRT;
    Vs<2> VL_FRT, VL_SEG, VL_OUT_DA, VL_BC_ICMS, VL_ICMS;
    Vc<2> VL_BC_ICMS_ST, VL_ICMS_ST, VL_IPI;
    Vo<2> VL_PIS, VL_COFINS, VL_PIS_ST, VL_COFINS_ST;

    void confere(Escrita &e);
};

struct RegistroC101 // shares of two states in a sale to a consumer
{
    using Pai = RegistroC100;
    V<2> VL_FCP_UF_DEST, VL_ICMS_UF_DEST, VL_ICMS_UF_REM;
};

struct RegistroC105 // fuel or vehicle leasing to another state
{
    using Pai = RegistroC100;
    E<TBrIndOperST> OPER;
    X UF;

    void confere(Escrita &e);
};

struct RegistroC110 // additional information
{
    using Pai = RegistroC100;
    X COD_INF, TXT_COMPL;
};

struct RegistroC111 // lawsuit or process it refers to
{
    using Pai = RegistroC110;
    X NUM_PROC;
    E<TBrOrigemProcesso, "0 1 2 9 9 9"> IND_PROC;
};

struct RegistroC112 // collection document it refers to
{
    using Pai = RegistroC110;
    E<TBrDoctoArrecada> COD_DA;
    X UF, NUM_DA, COD_AUT;
    V<2> VL_DA;
    D DT_VCTO, DT_PGTO;
};

struct RegistroC113 // fiscal document it refers to
{
    using Pai = RegistroC110;
    E<TBrIndOper> IND_OPER;
    E<TBrIndEmit> IND_EMIT;
    X COD_PART, COD_MOD, SER, SUB, NUM_DOC;
    D DT_DOC;
    Desde<vlVersao110, X> CHV_DOCe;
};

struct RegistroC114 // printed coupon it refers to
{
    using Pai = RegistroC110;
    X COD_MOD, ECF_FAB, ECF_CX, NUM_DOC;
    D DT_DOC;
};

struct RegistroC115 // place of collection or delivery
{
    using Pai = RegistroC110;
    TipoTransporte IND_CARGA;
    X CNPJ_COL, IE_COL, CPF_COL, COD_MUN_COL, CNPJ_ENTG, IE_ENTG, CPF_ENTG, COD_MUN_ENTG;
};

struct RegistroC116 // electronic coupon it refers to
{
    using Pai = RegistroC110;
    X COD_MOD, NR_SAT, CHV_CFE, NUM_CFE;
    D DT_DOC;
};

struct RegistroC120 // import
{
    using Pai = RegistroC100;
    E<TBrDoctoImporta> COD_DOC_IMP;
    X NUM_DOC__IMP;
    V<2> PIS_IMP, COFINS_IMP;
    X NUM_ACDRAW;

    void confere(Escrita &e);
};

struct RegistroC130 // service and social security withholdings
{
    using Pai = RegistroC100;
    V<2> VL_SERV_NT, VL_BC_ISSQN, VL_ISSQN, VL_BC_IRRF, VL_IRRF, VL_BC_PREV, VL_PREV;

    void confere(Escrita &e);
};

struct RegistroC140 // invoice
{
    using Pai = RegistroC100;
    E<TBrIndEmit> IND_EMIT;
    E<TBrTipoTitulo, "00 01 02 03 99"> IND_TIT;
    X DESC_TIT, NUM_TIT;
    In<2> QTD_PARC;
    V<2> VL_TIT;
};

struct RegistroC141 // instalment
{
    using Pai = RegistroC140;
    X NUM_PARC;
    D DT_VCTO;
    V<2> VL_PARC;
};

struct RegistroC160 // volumes
{
    using Pai = RegistroC100;
    X COD_PART, VEIC_ID;
    I QTD_VOL;
    V<2> PESO_BRT, PESO_LIQ;
    X UF_ID;

    void confere(Escrita &e);
};

struct RegistroC165 // transport of fuel
{
    using Pai = RegistroC100;
    X COD_PART, VEIC_ID, COD_AUT, NR_PASSE, HORA, TEMPER;
    I QTD_VOL;
    V<2> PESO_BRT, PESO_LIQ;
    X NOM_MOT, CPF, UF_ID;

    void confere(Escrita &e);
};

struct RegistroC170 // item
{
    using Pai = RegistroC100;
    X NUM_ITEM, COD_ITEM, DESCR_COMPL;
    M<5> QTD;
    X UNID;
    V<2> VL_ITEM, VL_DESC;
    E<TBrIndMovFisica> IND_MOV;
    Xn<3> CST_ICMS;
    Xn<4> CFOP;
    X COD_NAT;
    V<2> VL_BC_ICMS, ALIQ_ICMS, VL_ICMS, VL_BC_ICMS_ST, ALIQ_ST, VL_ICMS_ST;
    E<TBrApuracaoIPI, "0 1 -"> IND_APUR;
    Xo<2> CST_IPI;
    X COD_ENQ;
    V<2> VL_BC_IPI, ALIQ_IPI, VL_IPI;
    Xo<2> CST_PIS;
    Vo<2> VL_BC_PIS;
    Conforme<Dia(2012, 1, 1), Mo<2>, Mo<4>> ALIQ_PIS_PERC;
    Mo<3> QUANT_BC_PIS;
    Mo<4> ALIQ_PIS_R;
    Vo<2> VL_PIS;
    Xo<2> CST_COFINS;
    Vo<2> VL_BC_COFINS;
    Conforme<Dia(2012, 1, 1), Mo<2>, Mo<4>> ALIQ_COFINS_PERC;
    Mo<3> QUANT_BC_COFINS;
    Mo<4> ALIQ_COFINS_R;
    Vo<2> VL_COFINS;
    X COD_CTA;
    Desde<vlVersao112, Vo<2>> VL_ABAT_NT;
};

struct RegistroC171 // tank of fuel
{
    using Pai = RegistroC170;
    Xn<3> NUM_TANQUE;
    F<3> QTDE;
};

struct RegistroC172 // service tax
{
    using Pai = RegistroC170;
    V<2> VL_BC_ISSQN, ALIQ_ISSQN, VL_ISSQN;
};

struct RegistroC173 // medicine
{
    using Pai = RegistroC170;
    X LOTE_MED;
    F<3> QTD_ITEM;
    D DT_FAB, DT_VAL;
    E<TBrTipoBaseMedicamento> IND_MED;
    E<TBrTipoProduto> TP_PROD;
    V<2> VL_TAB_MAX;
};

struct RegistroC174 // firearm
{
    using Pai = RegistroC170;
    E<TBrTipoArmaFogo> IND_ARM;
    X NUM_ARM, DESCR_COMPL;
};

struct RegistroC175 // new vehicle
{
    using Pai = RegistroC170;
    E<TBrIndVeicOper, "0 1 2 3 9"> IND_VEIC_OPER;
    X CNPJ, UF, CHASSI_VEIC;
};

struct RegistroC176 // last entry of goods whose substituted tax is refunded
{
    using Pai = RegistroC170;
    X COD_MOD_ULT_E, NUM_DOC_ULT_E, SER_ULT_E;
    D DT_ULT_E;
    X COD_PART_ULT_E;
    F<3> QUANT_ULT_E, VL_UNIT_ULT_E, VL_UNIT_BC_ST;
    Desde2017<X> CHAVE_NFE_ULT_E, NUM_ITEM_ULT_E;
    Desde2017<Fo<2>> VL_UNIT_BC_ICMS_ULT_E, ALIQ_ICMS_ULT_E, VL_UNIT_LIMITE_BC_ICMS_ULT_E;
    Desde2017<Fo<3>> VL_UNIT_ICMS_ULT_E;
    Desde2017<Fo<2>> ALIQ_ST_ULT_E;
    Desde2017<Fo<3>> VL_UNIT_RES;
    Desde2017<X> COD_RESP_RET;
    Desde2017<Io<0>> COD_MOT_RES;
    Desde2017<X> CHAVE_NFE_RET, COD_PART_NFE_RET, SER_NFE_RET, NUM_NFE_RET, ITEM_NFE_RET, COD_DA, NUM_DA;
    Desde2017<Desde<vlVersao112, V<3>>> VL_UNIT_RES_FCP_ST;
};

struct RegistroC177 // additional information; before, tax seals
{
    using Pai = RegistroC170;
    Ate<vlVersao112, X> COD_SELO_IPI;
    Ate<vlVersao112, V<0>> QT_SELO_IPI;
    Desde<vlVersao112, X> COD_INF_ITEM;

    bool existe(const Escrita &e) const { return e.UF == u"PE"; }
};

struct RegistroC178 // federal tax by quantity
{
    using Pai = RegistroC170;
    X CL_ENQ;
    V<2> VL_UNID;
    F<3> QUANT_PAD;
};

struct RegistroC179 // substituted tax handed on
{
    using Pai = RegistroC170;
    V<2> BC_ST_ORIG_DEST, ICMS_ST_REP, ICMS_ST_COMPL, BC_RET, ICMS_RET;
};

struct RegistroC180 // substituted tax to refund or complete: entry
{
    using Pai = RegistroC170;
    X COD_RESP_RET;
    F<6> QUANT_CONV;
    X UNID;
    F<6> VL_UNIT_CONV, VL_UNIT_ICMS_OP_CONV, VL_UNIT_BC_ICMS_ST_CONV, VL_UNIT_ICMS_ST_CONV, VL_UNIT_FCP_ST_CONV;
    X COD_DA, NUM_DA;

    void confere(Escrita &e);
};

struct RegistroC181 // substituted tax to refund or complete: returned sale
{
    using Pai = RegistroC170;
    X COD_MOT_REST_COMPL;
    V<6> QUANT_CONV;
    X UNID, COD_MOD_SAIDA, SERIE_SAIDA, ECF_FAB_SAIDA, NUM_DOC_SAIDA, CHV_DFE_SAIDA;
    D DT_DOC_SAIDA;
    X NUM_ITEM_SAIDA;
    Fo<6> VL_UNIT_CONV_SAIDA, VL_UNIT_ICMS_OP_ESTOQUE_CONV_SAIDA, VL_UNIT_ICMS_ST_ESTOQUE_CONV_SAIDA,
        VL_UNIT_FCP_ICMS_ST_ESTOQUE_CONV_SAIDA;
    VD<6> VL_UNIT_ICMS_NA_OPERACAO_CONV_SAIDA, VL_UNIT_ICMS_OP_CONV_SAIDA, VL_UNIT_ICMS_ST_CONV_REST,
        VL_UNIT_FCP_ST_CONV_REST, VL_UNIT_ICMS_ST_CONV_COMPL, VL_UNIT_FCP_ST_CONV_COMPL;

    void confere(Escrita &e);
};

struct RegistroC185 // substituted tax to refund or complete, by item
{
    using Pai = RegistroC100;
    X NUM_ITEM, COD_ITEM, CST_ICMS, CFOP, COD_MOT_REST_COMPL;
    F<6> QUANT_CONV;
    X UNID;
    F<6> VL_UNIT_CONV;
    VD<6> VL_UNIT_ICMS_NA_OPERACAO_CONV, VL_UNIT_ICMS_OP_CONV;
    VDz<6> VL_UNIT_ICMS_OP_ESTOQUE_CONV, VL_UNIT_ICMS_ST_ESTOQUE_CONV, VL_UNIT_FCP_ICMS_ST_ESTOQUE_CONV;
    VD<6> VL_UNIT_ICMS_ST_CONV_REST, VL_UNIT_FCP_ST_CONV_REST, VL_UNIT_ICMS_ST_CONV_COMPL, VL_UNIT_FCP_ST_CONV_COMPL;
};

struct RegistroC186 // the same for a returned purchase
{
    using Pai = RegistroC100;
    X NUM_ITEM, COD_ITEM, CST_ICMS, CFOP, COD_MOT_REST_COMPL;
    F<6> QUANT_CONV;
    X UNID, COD_MOD_ENTRADA, SERIE_ENTRADA, NUM_DOC_ENTRADA, CHV_DFE_ENTRADA;
    D DT_DOC_ENTRADA;
    X NUM_ITEM_ENTRADA;
    F<6> VL_UNIT_CONV_ENTRADA, VL_UNIT_ICMS_OP_CONV_ENTRADA, VL_UNIT_BC_ICMS_ST_CONV_ENTRADA,
        VL_UNIT_ICMS_ST_CONV_ENTRADA, VL_UNIT_FCP_ST_CONV_ENTRADA;
};

struct RegistroC190 // totals by tax situation, operation and rate
{
    using Pai = RegistroC100;
    Xn<3> CST_ICMS;
    Xn<4> CFOP;
    V<2, 6> ALIQ_ICMS;
    V<2> VL_OPR, VL_BC_ICMS, VL_ICMS, VL_BC_ICMS_ST, VL_ICMS_ST, VL_RED_BC, VL_IPI;
    X COD_OBS;
};

struct RegistroC191 // poverty fund in those totals
{
    using Pai = RegistroC190;
    V<2> VL_FCP_OP, VL_FCP_ST, VL_FCP_RET;

    bool existe(const Escrita &e) const { return e.desde(vlVersao112); }
};

struct RegistroC195 // observation
{
    using Pai = RegistroC100;
    X COD_OBS, TXT_COMPL;
};

struct RegistroC197 : AjusteDoDocumento // adjustment
{
    using Pai = RegistroC195;
};

struct RegistroC300 : ForaDoPerfil<pfPerfilA> // consumer invoices of a day
{
    using Pai = RegistroC001;
    Xn<2> COD_MOD;
    X SER, SUB, NUM_DOC_INI, NUM_DOC_FIN;
    D DT_DOC;
    V<2> VL_DOC, VL_PIS, VL_COFINS;
    X COD_CTA;
};

struct RegistroC310 : ForaDoPerfil<pfPerfilA> // cancelled number
{
    using Pai = RegistroC300;
    X NUM_DOC_CANC;
};

struct RegistroC320 : ForaDoPerfil<pfPerfilA> // totals by tax situation, operation and rate
{
    using Pai = RegistroC300;
    Xn<3> CST_ICMS;
    Xn<4> CFOP;
    V<2, 6> ALIQ_ICMS;
    V<2> VL_OPR, VL_BC_ICMS, VL_ICMS, VL_RED_BC;
    X COD_OBS;
};

struct RegistroC321 : ForaDoPerfil<pfPerfilA> // item
{
    using Pai = RegistroC320;
    X COD_ITEM;
    F<3> QTD;
    X UNID;
    V<2> VL_ITEM, VL_DESC, VL_BC_ICMS, VL_ICMS, VL_PIS, VL_COFINS;
};

struct RegistroC330 : Ressarcimento // substituted tax to refund or complete
{
    using Pai = RegistroC321;
};

struct RegistroC350 : ForaDoPerfil<pfPerfilB> // single consumer invoice
{
    using Pai = RegistroC001;
    X SER, SUB_SER, NUM_DOC;
    D DT_DOC;
    X CNPJ_CPF;
    V<2> VL_MERC, VL_DOC, VL_DESC, VL_PIS, VL_COFINS;
    X COD_CTA;
};

struct RegistroC370 : ForaDoPerfil<pfPerfilB> // item
{
    using Pai = RegistroC350;
    Xn<3> NUM_ITEM;
    X COD_ITEM;
    F<3> QTD;
    X UNID;
    V<3> VL_ITEM, VL_DESC;
};

struct RegistroC380 : Ressarcimento // substituted tax to refund or complete
{
    using Pai = RegistroC370;
    X CST_ICMS, CFOP;
};

struct RegistroC390 : ForaDoPerfil<pfPerfilB> // totals by tax situation, operation and rate
{
    using Pai = RegistroC350;
    Xn<3> CST_ICMS;
    Xn<4> CFOP;
    V<2> ALIQ_ICMS, VL_OPR, VL_BC_ICMS, VL_ICMS, VL_RED_BC;
    X COD_OBS;
};

struct RegistroC400 // fiscal printer
{
    using Pai = RegistroC001;
    X COD_MOD, ECF_MOD, ECF_FAB, ECF_CX;
};

struct RegistroC405 // its daily closing
{
    using Pai = RegistroC400;
    D DT_DOC;
    In<3> CRO;
    In<6> CRZ;
    Conforme<Dia(2013, 10, 1), In<6>, In<9>> NUM_COO_FIN;
    V<2> GT_FIN, VL_BRT;
};

struct RegistroC410 // federal contributions of the day
{
    using Pai = RegistroC405;
    V<2> VL_PIS, VL_COFINS;
};

struct RegistroC420 // partial total
{
    using Pai = RegistroC405;
    X COD_TOT_PAR;
    V<2> VLR_ACUM_TOT;
    Io<2> NR_TOT;
    X DESCR_NR_TOT;
};

struct RegistroC425 // item of the total
{
    using Pai = RegistroC420;
    X COD_ITEM;
    F<3> QTD;
    X UNID;
    V<2> VL_ITEM, VL_PIS, VL_COFINS;

    void confere(Escrita &e);
};

struct RegistroC430 : Ressarcimento // substituted tax to refund or complete
{
    using Pai = RegistroC425;
    X CST_ICMS, CFOP;
};

struct RegistroC460 : ForaDoPerfil<pfPerfilB> // coupon
{
    using Pai = RegistroC405;
    X COD_MOD;
    CodSit COD_SIT;
    Conforme<Dia(2013, 10, 1), Xn<6>, Xn<9>> NUM_DOC;
    D DT_DOC;
    Vo<2> VL_DOC, VL_PIS, VL_COFINS;
    X CPF_CNPJ, NOM_ADQ;
};

struct RegistroC465 : ForaDoPerfil<pfPerfilB> // its electronic counterpart
{
    using Pai = RegistroC460;
    X CHV_CFE, NUM_CCF;
};

struct RegistroC470 : ForaDoPerfil<pfPerfilB> // item of the coupon
{
    using Pai = RegistroC460;
    X COD_ITEM;
    F<3> QTD, QTD_CANC;
    X UNID;
    V<2> VL_ITEM;
    Xn<3> CST_ICMS;
    Xn<4> CFOP;
    V<2, 6> ALIQ_ICMS;
    V<2> VL_PIS, VL_COFINS;
};

struct RegistroC480 : Ressarcimento // substituted tax to refund or complete
{
    using Pai = RegistroC470;
    X CST_ICMS, CFOP;
};

struct RegistroC490 // totals by tax situation, operation and rate
{
    using Pai = RegistroC405;
    Xn<3> CST_ICMS;
    Xn<4> CFOP;
    V<2, 6> ALIQ_ICMS;
    V<2> VL_OPR, VL_BC_ICMS, VL_ICMS;
    X COD_OBS;
};

struct RegistroC495 // item summary of Bahia
{
    using Pai = RegistroC001;
    V<2, 6> ALIQ_ICMS;
    X COD_ITEM;
    F<3> QTD, QTD_CANC;
    X UNID;
    V<2> VL_ITEM, VL_DESC, VL_CANC, VL_ACMO, VL_BC_ICMS, VL_ICMS, VL_ISEN, VL_NT, VL_ICMS_ST;

    void confere(Escrita &e);
};

struct RegistroC500 // bill of electricity, water or gas
{
    using Pai = RegistroC001;
    E<TBrIndOper> IND_OPER;
    E<TBrIndEmit> IND_EMIT;
    X COD_PART;
    Xn<2> COD_MOD;
    CodSit COD_SIT;
    X SER, SUB, COD_CONS;
    Xn<9> NUM_DOC;
    D DT_DOC, DT_E_S;
    V<2> VL_DOC, VL_DESC, VL_FORN, VL_SERV_NT, VL_TERC, VL_DA, VL_BC_ICMS, VL_ICMS, VL_BC_ICMS_ST, VL_ICMS_ST;
    X COD_INF;
    Vo<2> VL_PIS, VL_COFINS;
    E<TBrTpLigacao, "- 1 2 3"> TP_LIGACAO;
    GrupoTensao COD_GRUPO_TENSAO;
    Desde<vlVersao113, X> CHV_DOCe;
    Desde<vlVersao113, E<TBrFinalidadeEmissaoDocumentoEletronico, "- 1 2 3">> FIN_DOCe;
    Desde<vlVersao113, X> CHV_DOCe_REF;
    Desde<vlVersao113, E<TBrIndicadorDestinatarioAcessante, "1 2 9 -">> IND_DEST;
    Desde<vlVersao113, X> COD_MUN_DEST, COD_CTA;
    Desde<vlVersao115, X> COD_MOD_DOC_REF, HASH_DOC_REF, SER_DOC_REF, NUM_DOC_REF, MES_DOC_REF;
    Desde<vlVersao115, VL<2>> ENER_INJET, OUTRAS_DED;

    void confere(Escrita &e);
};

struct RegistroC510 : ForaDoPerfil<pfPerfilB, EntradasESaidas> // item
{
    using Pai = RegistroC500;
    Xn<3> NUM_ITEM;
    X COD_ITEM;
    Xn<4> COD_CLASS;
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

struct RegistroC590 : TotaisDaConta // totals by tax situation, operation and rate
{
    using Pai = RegistroC500;
};

struct RegistroC591 // poverty fund in those totals
{
    using Pai = RegistroC590;
    V<2> VL_FCP_OP, VL_FCP_ST;
};

struct RegistroC595 // observation
{
    using Pai = RegistroC500;
    X COD_OBS, TXT_COMPL;
};

struct RegistroC597 : AjusteDoDocumento // adjustment
{
    using Pai = RegistroC595;
};

struct RegistroC600 : ForaDoPerfil<pfPerfilA, EntradasESaidas> // bills of a day
{
    using Pai = RegistroC001;
    Xn<2> COD_MOD;
    Xn<7> COD_MUN;
    Xn<4> SER;
    Xn<3> SUB;
    Xn<2> COD_CONS;
    V<2> QTD_CONS, QTD_CANC;
    D DT_DOC;
    V<2> VL_DOC, VL_DESC, CONS, VL_FORN, VL_SERV_NT, VL_TERC, VL_DA, VL_BC_ICMS, VL_ICMS, VL_BC_ICMS_ST, VL_ICMS_ST,
        VL_PIS, VL_COFINS;
};

struct RegistroC601 : ForaDoPerfil<pfPerfilA, EntradasESaidas> // cancelled number
{
    using Pai = RegistroC600;
    X NUM_DOC_CANC;
};

struct RegistroC610 : ForaDoPerfil<pfPerfilA, EntradasESaidas> // item
{
    using Pai = RegistroC600;
    Xn<4> COD_CLASS;
    X COD_ITEM;
    V<2, 3> QTD;
    X UNID;
    V<2> VL_ITEM, VL_DESC;
    Xn<3> CST_ICMS;
    Xn<4> CFOP;
    V<3> ALIQ_ICMS;
    V<2> VL_BC_ICMS, VL_ICMS, VL_BC_ICMS_ST, VL_ICMS_ST, VL_PIS, VL_COFINS;
    X COD_CTA;
};

struct RegistroC690 : ForaDoPerfil<pfPerfilA, EntradasESaidas> // totals by tax situation, operation and rate
{
    using Pai = RegistroC600;
    Xn<3> CST_ICMS;
    Xn<4> CFOP;
    V<2, 6> ALIQ_ICMS;
    V<2> VL_OPR, VL_BC_ICMS, VL_ICMS, VL_RED_BC, VL_BC_ICMS_ST, VL_ICMS_ST;
    X COD_OBS;
};

struct RegistroC700 // electricity bills of one authentication
{
    using Pai = RegistroC001;
    Xn<2> COD_MOD;
    Xn<4> SER;
    In<9> NRO_ORD_INI, NRO_ORD_FIN;
    D DT_DOC_INI, DT_DOC_FIN;
    X NOM_MEST, CHV_COD_DIG;
};

struct RegistroC790 : TotaisDaConta // totals by tax situation, operation and rate
{
    using Pai = RegistroC700;
};

struct RegistroC791 // substituted tax by state
{
    using Pai = RegistroC790;
    X UF;
    V<2> VL_BC_ICMS_ST, VL_ICMS_ST;
};

struct RegistroC800 // electronic coupon
{
    using Pai = RegistroC001;
    Xn<2> COD_MOD;
    CodSit COD_SIT;
    Xn<6> NUM_CFE;
    D DT_DOC;
    Vs<2> VL_CFE;
    VL<2> VL_PIS, VL_COFINS;
    X CNPJ_CPF;
    Xn<9> NR_SAT;
    X CHV_CFE;
    Vs<2> VL_DESC, VL_MERC, VL_OUT_DA, VL_ICMS;
    VL<2> VL_PIS_ST, VL_COFINS_ST;

    void confere(Escrita &e);
};

struct RegistroC810 // item
{
    using Pai = RegistroC800;
    using Unicos = Lista<RegistroC815>;
    X NUM_ITEM, COD_ITEM;
    V<5> QTD;
    X UNID;
    V<2> VL_ITEM;
    X CST_ICMS, CFOP;
};

struct RegistroC815 : RessarcimentoDoCupom // substituted tax to refund or complete
{
    using Pai = RegistroC810;
};

struct RegistroC850 : TotaisDoCupom // totals by tax situation, operation and rate
{
    using Pai = RegistroC800;
};

struct RegistroC855 // observation
{
    using Pai = RegistroC800;
    X COD_OBS, TXT_COMPL;

    bool existe(const Escrita &e) const { return e.desde(vlVersao116); }
};

struct RegistroC857 : AjusteDoDocumento // adjustment
{
    using Pai = RegistroC855;
};

struct RegistroC860 // coupons of an equipment and day
{
    using Pai = RegistroC001;
    Xn<2> COD_MOD;
    X NR_SAT;
    D DT_DOC;
    X DOC_INI, DOC_FIN;
};

struct RegistroC870 // item
{
    using Pai = RegistroC860;
    using Unicos = Lista<RegistroC880>;
    X COD_ITEM;
    V<5> QTD;
    X UNID, CST_ICMS, CFOP;
};

struct RegistroC880 : RessarcimentoDoCupom // substituted tax to refund or complete
{
    using Pai = RegistroC870;
};

struct RegistroC890 : TotaisDoCupom // totals by tax situation, operation and rate
{
    using Pai = RegistroC860;
};

struct RegistroC895 // observation
{
    using Pai = RegistroC860;
    X COD_OBS, TXT_COMPL;

    bool existe(const Escrita &e) const { return e.desde(vlVersao116); }
};

struct RegistroC897 : AjusteDoDocumento // adjustment
{
    using Pai = RegistroC895;
};

} // namespace Sped
