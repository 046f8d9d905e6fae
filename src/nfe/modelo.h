// A shipper's invoice (NF-e, layout 4.00), as far as a bill of lading takes it in and the DANFE prints it. The members
// are the tags of the layout; what a document doesn't have is empty or zero.
#pragma once

#include "base/money.h"
#include "dfe/protocolo.h"
#include "nfe/conversao.h"

#include <vector>

namespace nfe {

struct TinfNFe
{
    QString ID; // the access key: its 44 digits
    double Versao = 0;
};

struct TIde
{
    int cUF = 0, modelo = 0, serie = 0, nNF = 0;
    QString natOp;
    QDateTime dEmi, dSaiEnt; // dhEmi and dhSaiEnt
    TdfeTipoNFe tpNF = TdfeTipoNFe::tnSaida;
    TdfeTipoEmissao tpEmis = {};
    TdfeTipoAmbiente tpAmb = {};
    QDateTime dhCont; // since when it is issued in contingency, and why
    QString xJust;
};

// ---- Parties ----

struct TEndereco
{
    QString xLgr, nro, xCpl, xBairro, xMun, UF, fone;
    int cMun = 0, CEP = 0;
};

struct TEmit
{
    QString CNPJCPF, xNome, xFant, IE, IEST, IM;
    TEndereco enderEmit;
};

struct TDest
{
    QString CNPJCPF, idEstrangeiro, xNome, IE;
    TdfeindIEDest indIEDest = {}; // why there is no IE
    TEndereco EnderDest;
};

struct TLocal : TEndereco // where the goods are fetched or left, when not at the party's address
{
    QString CNPJCPF, xNome, IE;
};

// ---- Items ----

struct TProd
{
    QString cProd, xProd, NCM, CFOP, uCom;
    Money qCom, vProd, vDesc;
    double vUnCom = 0; // up to ten decimals
};

struct TImposto
{
    struct
    {
        QString orig, CST, CSOSN; // as written: each year's layout brings new codes, and they are only printed
        Money vBC, pICMS, vICMS;
    } ICMS;
    struct
    {
        Money pIPI, vIPI;
    } IPI;
};

struct TDet
{
    int nItem = 0;
    TProd Prod;
    TImposto Imposto;
    QString infAdProd;
};
using TDetCollection = std::vector<TDet>;

struct TTotal
{
    struct
    {
        Money vBC, vICMS, vBCST, vST, vProd, vFrete, vSeg, vDesc, vIPI, vOutro, vNF, vTotTrib;
    } ICMSTot;
    struct
    {
        Money vServ, vBC, vISS;
    } ISSQNtot;
};

// ---- Transport and billing ----

struct TVol
{
    qint64 qVol = 0;
    QString esp, marca, nVol;
    Money pesoL, pesoB;
};
using TVolCollection = std::vector<TVol>;

struct TTransp
{
    TModalidadeFrete modFrete = {};
    struct
    {
        QString CNPJCPF, xNome, IE, xEnder, xMun, UF;
    } Transporta;
    struct
    {
        QString placa, UF, RNTC;
    } veicTransp;
    TVolCollection Vol;
};

struct TDup
{
    QString nDup;
    QDate dVenc;
    Money vDup;
};

struct TCobr
{
    struct
    {
        QString nFat;
        Money vOrig, vDesc, vLiq;
    } Fat;
    std::vector<TDup> Dup;
};

struct TInfAdic
{
    QString infAdFisco, infCpl;
};

struct TNFe
{
    TinfNFe infNFe;
    TIde Ide;
    TEmit Emit;
    TDest Dest;
    TLocal Retirada, Entrega;
    TDetCollection Det;
    TTotal Total;
    TTransp Transp;
    TCobr Cobr;
    TInfAdic InfAdic;
    TProtDFe procNFe; // empty in a file without its protocol
};

} // namespace nfe
