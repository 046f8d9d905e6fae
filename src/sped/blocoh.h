// Block H: inventory.
#pragma once

#include "sped/registro.h"

namespace Sped {

struct RegistroH001
{
};

struct RegistroH005 // inventory
{
    using Pai = RegistroH001;
    D DT_INV;
    V<2> VL_INV;
    E<TBrMotInv, "01 02 03 04 05 06"> MOT_INV;

    void linha(Escrita &e) const;
};

struct RegistroH010 // item held
{
    using Pai = RegistroH005;
    X COD_ITEM, UNID;
    F<3> QTD;
    F<6> VL_UNIT;
    V<2> VL_ITEM;
    E<TBrIndProp> IND_PROP;
    X COD_PART, TXT_COMPL, COD_CTA;
    Desde<Dia(2015, 1, 1), V<2>> VL_ITEM_IR;
};

struct RegistroH011 // its holder
{
    using Pai = RegistroH010;
    X CNPJ;

    bool existe(const Escrita &e) const { return e.desde(Dia(2012, 7, 1)); }
};

struct RegistroH020 // its tax situation
{
    using Pai = RegistroH010;
    X CST_ICMS;
    V<2> BC_ICMS, VL_ICMS;

    bool existe(const Escrita &e) const { return e.desde(vlVersao104) && e.desde(Dia(2012, 7, 1)); }
};

struct RegistroH030 // its taxes by unit
{
    using Pai = RegistroH010;
    F<6> VL_ICMS_OP, VL_BC_ICMS_ST, VL_ICMS_ST, VL_FCP;

    bool existe(const Escrita &e) const { return e.desde(vlVersao104) && e.desde(Dia(2012, 7, 1)); }
};

} // namespace Sped
