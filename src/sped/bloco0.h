// Block 0: the taxpayer and the tables that the other blocks point to.
#pragma once

#include "sped/registro.h"

namespace Sped {

struct Registro0002;
struct Registro0005;
struct Registro0100;
struct Registro0305;

struct Registro0001
{
    using Unicos = Lista<Registro0002, Registro0005, Registro0100>;
};
struct Registro0990
{
}; // the closing line, for its events

struct Registro0000 // the taxpayer, the period and the layout
{
    CodVer COD_VER;
    E<TBrCodFin> COD_FIN;
    D DT_INI, DT_FIN;
    X NOME, CNPJ, CPF, UF, IE;
    In<7> COD_MUN;
    X IM, SUFRAMA;
    E<TBrIndPerfil, "A B C D -"> IND_PERFIL;
    E<TBrIndAtiv> IND_ATIV;

    void confere(Escrita &e);
};

struct Registro0002 // kind of industrial establishment
{
    using Pai = Registro0001;
    X CLAS_ESTAB_IND;

    bool existe(const Escrita &e) const { return e.desde(Dia(2020, 1, 1)) && e.IND_ATIV == atIndustrial; }
    void confere(Escrita &e);
};

struct Registro0005 // the taxpayer's address
{
    using Pai = Registro0001;
    X FANTASIA;
    Xn<8> CEP;
    X ENDERECO, NUM, COMPL, BAIRRO, FONE, FAX, EMAIL;

    void confere(Escrita &e);
};

struct Registro0015 // registration as substitute taxpayer in another state
{
    using Pai = Registro0001;
    X UF_ST, IE_ST;

    void confere(Escrita &e);
};

struct Registro0100 // the accountant
{
    using Pai = Registro0001;
    X NOME, CPF, CRC, CNPJ;
    Xn<8> CEP;
    X ENDERECO, NUM, COMPL, BAIRRO, FONE, FAX, EMAIL;
    In<7> COD_MUN;

    void confere(Escrita &e);
};

struct Registro0150 // participant: customer, supplier
{
    using Pai = Registro0001;
    X COD_PART, NOME, COD_PAIS, CNPJ, CPF, IE;
    In<7> COD_MUN;
    X SUFRAMA, ENDERECO, NUM, COMPL, BAIRRO;

    void confere(Escrita &e);
};

struct Registro0175 // former data of a participant
{
    using Pai = Registro0150;
    D DT_ALT;
    Xn<2> NR_CAMPO;
    X CONT_ANT;

    void confere(Escrita &e);
};

struct Registro0190 // unit of measure
{
    using Pai = Registro0001;
    X UNID, DESCR;
};

struct Registro0200 // item: goods or service
{
    using Pai = Registro0001;
    X COD_ITEM, DESCR_ITEM, COD_BARRA, COD_ANT_ITEM, UNID_INV;
    E<TBrTipoItem, "00 01 02 03 04 05 06 07 08 09 10 99"> TIPO_ITEM;
    X COD_NCM, EX_IPI, COD_GEN, COD_LST;
    VL<2> ALIQ_ICMS;
    Desde<Dia(2017, 1, 1), X> CEST;

    void confere(Escrita &e);
};

struct Registro0205 // former description of an item
{
    using Pai = Registro0200;
    X DESCR_ANT_ITEM;
    D DT_INI, DT_FIN;
    X COD_ANT_ITEM;
};

struct Registro0206 // fuel code
{
    using Pai = Registro0200;
    X COD_COMB;
};

struct Registro0210 // input of a product
{
    using Pai = Registro0200;
    X COD_ITEM_COMP;
    F<6> QTD_COMP;
    F<4> PERDA;
};

struct Registro0220 // conversion to the stock unit
{
    using Pai = Registro0200;
    X UNID_CONV;
    F<6> FAT_CONV;
    Desde<vlVersao115, X> COD_BARRA;
};

struct Registro0221 // item in an assortment
{
    using Pai = Registro0200;
    X COD_ITEM_ATOMICO;
    F<6> QTDE_CONTIDA;

    bool existe(const Escrita &e) const { return e.desde(vlVersao116); }
};

struct Registro0300 // fixed asset or component
{
    using Pai = Registro0001;
    using Unicos = Lista<Registro0305>;
    X COD_IND_BEM;
    In<1> IDENT_MERC;
    X DESCR_ITEM, COD_PRNC, COD_CTA;
    F<0> NR_PARC;

    bool existe(const Escrita &e) const { return e.desde(Dia(2010, 7, 1)); }
};

struct Registro0305 // use of the asset
{
    using Pai = Registro0300;
    X COD_CCUS, FUNC;
    F<0> VIDA_UTIL;

    bool existe(const Escrita &) const { return !COD_CCUS.isEmpty() && !FUNC.isEmpty(); }
};

struct Registro0400 // nature of operation
{
    using Pai = Registro0001;
    X COD_NAT, DESCR_NAT;
};

struct Registro0450 // additional information
{
    using Pai = Registro0001;
    X COD_INF, TXT;
};

struct Registro0460 // observation
{
    using Pai = Registro0001;
    X COD_OBS, TXT;
};

struct Registro0500 // account of the chart of accounts
{
    using Pai = Registro0001;
    D DT_ALT;
    Xn<2> COD_NAT_CC;
    Xn<1> IND_CTA;
    X NIVEL, COD_CTA, NOME_CTA;

    bool existe(const Escrita &e) const { return e.desde(Dia(2010, 7, 1)); }
    void confere(Escrita &e);
};

struct Registro0600 // cost centre
{
    using Pai = Registro0001;
    D DT_ALT;
    X COD_CCUS, CCUS;
};

} // namespace Sped
