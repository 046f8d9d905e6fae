// The groups that stand alike in the transport documents (CT-e, MDF-e), as plain values. LeiauteDFe (leiautedfe.h)
// writes and reads them.
#pragma once

#include "base/money.h"
#include "dfe/conversao.h"

#include <vector>

// A repeated group. What New returns is good until the list grows again.
template <class Item> struct Colecao : std::vector<Item>
{
    using std::vector<Item>::vector;
    Item &New() { return this->emplace_back(); }
    Item &Add() { return New(); }
    Item &Items(size_t posicao) { return this->at(posicao); } // throws outside the list
    const Item &Items(size_t posicao) const { return this->at(posicao); }
};

struct TLacreCollectionItem
{
    QString nLacre;
    bool operator==(const TLacreCollectionItem &) const = default;
};
using TLacreCollection = Colecao<TLacreCollectionItem>;

struct TinfUnidCargaCollectionItem // a container, a pallet
{
    TdfeUnidCarga tpUnidCarga = {};
    QString idUnidCarga;
    TLacreCollection lacUnidCarga;
    Money qtdRat; // apportioned quantity
    bool operator==(const TinfUnidCargaCollectionItem &) const = default;
};
using TinfUnidCargaCollection = Colecao<TinfUnidCargaCollectionItem>;

struct TinfUnidTranspCollectionItem // a lorry, a barge, a wagon
{
    TdfeUnidTransp tpUnidTransp = {};
    QString idUnidTransp;
    TLacreCollection lacUnidTransp;
    TinfUnidCargaCollection infUnidCarga;
    Money qtdRat;
    bool operator==(const TinfUnidTranspCollectionItem &) const = default;
};
using TinfUnidTranspCollection = Colecao<TinfUnidTranspCollectionItem>;

struct TautXMLCollectionItem // who may fetch the document from the tax authority
{
    QString CNPJCPF;
    bool operator==(const TautXMLCollectionItem &) const = default;
};
using TautXMLCollection = Colecao<TautXMLCollectionItem>;

struct TinfRespTec // who answers for the issuing program
{
    QString CNPJ, xContato, email, fone;
    int idCSRT = 0; // these two are read; the writer puts its own in their place
    QString hashCSRT;
    bool operator==(const TinfRespTec &) const = default;
};
