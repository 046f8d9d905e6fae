// Block K: production and stock. Its checks stop the file.
#pragma once

#include "sped/registro.h"

namespace Sped {

struct RegistroK010;
struct RegistroK001
{
    using Unicos = Lista<RegistroK010>;
};

struct SoNoLeiauteCompleto
{
    bool existe(const Escrita &e) const { return !e.desde(vlVersao116) || e.IND_TIPO_LEIAUTE == itlCompleto; }
};

struct ItemProduzido // item of a joint production
{
    X COD_ITEM;
    Fq QTD;

    void confere(Escrita &e);
};

struct RegistroK010 // layout of the stock control
{
    using Pai = RegistroK001;
    E<TBrIndTipoLeiaute> IND_TIPO_LEIAUTE;

    bool existe(const Escrita &e) const { return e.desde(vlVersao116); }
    void confere(Escrita &e) { e.IND_TIPO_LEIAUTE = IND_TIPO_LEIAUTE; }
};

struct RegistroK100 // period
{
    using Pai = RegistroK001;
    D DT_INI, DT_FIN;

    void confere(Escrita &e);
};

struct RegistroK200 // stock at its end
{
    using Pai = RegistroK100;
    D DT_EST;
    X COD_ITEM;
    F<3> QTD;
    E<TBrIndEstoque> IND_EST;
    X COD_PART;

    void confere(Escrita &e);
};

struct RegistroK210 : SoNoLeiauteCompleto // goods taken apart
{
    using Pai = RegistroK100;
    D DT_INI_OS, DT_FIN_OS;
    X COD_DOC_OS, COD_ITEM_ORI;
    Fq QTD_ORI;

    void confere(Escrita &e);
};

struct RegistroK215 : SoNoLeiauteCompleto // what came of them
{
    using Pai = RegistroK210;
    X COD_ITEM_DES;
    Fq QTD_DES;
};

struct RegistroK220 // move between items
{
    using Pai = RegistroK100;
    D DT_MOV;
    X COD_ITEM_ORI, COD_ITEM_DEST;
    Fq QTD;
    Desde<Dia(2018, 1, 1), Fq> QTD_DEST;

    void confere(Escrita &e);
};

struct RegistroK230 // production order
{
    using Pai = RegistroK100;
    D DT_INI_OP, DT_FIN_OP;
    X COD_DOC_OP, COD_ITEM;
    Fq QTD_ENC;

    void confere(Escrita &e);
};

struct RegistroK235 : SoNoLeiauteCompleto // its consumption
{
    using Pai = RegistroK230;
    D DT_SAIDA;
    X COD_ITEM;
    Fq QTD;
    X COD_INS_SUBST;

    void confere(Escrita &e);
};

struct RegistroK250 // production by third parties
{
    using Pai = RegistroK100;
    D DT_PROD;
    X COD_ITEM;
    Fq QTD;

    void confere(Escrita &e);
};

struct RegistroK255 : SoNoLeiauteCompleto // its consumption
{
    using Pai = RegistroK250;
    D DT_CONS;
    X COD_ITEM;
    Fq QTD;
    X COD_INS_SUBST;
};

struct RegistroK260 : SoNoLeiauteCompleto // repair or reprocessing
{
    using Pai = RegistroK100;
    X COD_OP_OS, COD_ITEM;
    D DT_SAIDA;
    Fq QTD_SAIDA;
    D DT_RET;
    Fq QTD_RET;

    void confere(Escrita &e);
};

struct RegistroK265 : SoNoLeiauteCompleto // its consumption
{
    using Pai = RegistroK260;
    X COD_ITEM;
    Fq QTD_CONS, QTD_RET;
};

struct RegistroK270 // correction of earlier production
{
    using Pai = RegistroK100;
    D DT_INI_AP, DT_FIN_AP;
    X COD_OP_OS, COD_ITEM;
    Fqo QTD_COR_POS, QTD_COR_NEG;
    X ORIGEM;
};

struct RegistroK275 : SoNoLeiauteCompleto // of its consumption
{
    using Pai = RegistroK270;
    X COD_ITEM;
    Fqo QTD_COR_POS, QTD_COR_NEG;
    X COD_INS_SUBST;
};

struct RegistroK280 // correction of earlier stock
{
    using Pai = RegistroK100;
    D DT_EST;
    X COD_ITEM;
    Fo<3> QTD_COR_POS, QTD_COR_NEG;
    E<TBrIndEstoque> IND_EST;
    X COD_PART;

    void confere(Escrita &e);
};

struct RegistroK290 // joint production
{
    using Pai = RegistroK100;
    D DT_INI_OP, DT_FIN_OP;
    X COD_DOC_OP;

    void confere(Escrita &e);
};

struct RegistroK291 : ItemProduzido // produced
{
    using Pai = RegistroK290;
};

struct RegistroK292 : ItemProduzido, SoNoLeiauteCompleto // consumed
{
    using Pai = RegistroK290;
};

struct RegistroK300 // joint production by third parties
{
    using Pai = RegistroK100;
    D DT_PROD;

    void confere(Escrita &e);
};

struct RegistroK301 : ItemProduzido // produced
{
    using Pai = RegistroK300;
};

struct RegistroK302 : ItemProduzido, SoNoLeiauteCompleto // consumed
{
    using Pai = RegistroK300;
};

} // namespace Sped
