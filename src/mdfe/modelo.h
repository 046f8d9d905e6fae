// One electronic cargo manifest (MDF-e, model 58) in memory: plain values, named after the groups and elements of the
// published layout. A new document is empty: texts empty, numbers zero, dates not set, codes at their first member.
// All four modes of transport are always there; `Ide.modal` says which one is written (leiaute.cpp).
#pragma once

#include "dfe/grupos.h"
#include "dfe/protocolo.h"
#include "dfe/signature.h"
#include "mdfe/conversao.h"

#include <QDateTime>

namespace mdfe {

using TlacresCollection = TLacreCollection;
using TinfUnidTranspCTeCollection = TinfUnidTranspCollection;

// ---- Identification and issuer --------------------------------------------------------------------------------------

struct TinfMDFe
{
    QString Id;                // "MDFe" and the access key; the writer computes it
    double versao = 0;         // 1.00 or 3.00
    QString VersaoStr() const; // versao="3.00"
    bool operator==(const TinfMDFe &) const = default;
};

struct TinfMunCarregaCollectionItem
{
    int cMunCarrega = 0;
    QString xMunCarrega;
    bool operator==(const TinfMunCarregaCollectionItem &) const = default;
};
using TinfMunCarregaCollection = Colecao<TinfMunCarregaCollectionItem>;

struct TinfPercursoCollectionItem // a state on the way
{
    QString UFPer;
    bool operator==(const TinfPercursoCollectionItem &) const = default;
};
using TinfPercursoCollection = Colecao<TinfPercursoCollectionItem>;

struct TIde
{
    int cUF = 0;
    TdfeTipoAmbiente tpAmb = {};
    TTpEmitenteMDFe tpEmit = {};
    TTransportadorMDFe tpTransp = {};
    QString modelo; // "58"
    int serie = 0, nMDF = 0;
    int cMDF = 0; // the key's numeric code; 0: the writer draws one
    int cDV = 0;
    TModalMDFe modal = {};
    QDateTime dhEmi;
    TdfeTipoEmissao tpEmis = {};
    TdfeProcessoEmissao procEmi = {};
    QString verProc, UFIni, UFFim;
    TinfMunCarregaCollection infMunCarrega;
    TinfPercursoCollection infPercurso;
    QDateTime dhIniViagem;
    TIndicador indCanalVerde = TIndicador::tiNao, indCarregaPosterior = TIndicador::tiNao;
    bool operator==(const TIde &) const = default;
};

struct TenderEmit
{
    QString xLgr, nro, xCpl, xBairro;
    int cMun = 0;
    QString xMun;
    int CEP = 0;
    QString UF, fone, email;
    bool operator==(const TenderEmit &) const = default;
};

struct Temit
{
    QString CNPJCPF, IE, xNome, xFant;
    TenderEmit enderEmit;
    bool operator==(const Temit &) const = default;
};

// ---- Road: what the transport agency asks ---------------------------------------------------------------------------

struct TinfCIOTCollectionItem // the code of the operation, and who asked for it
{
    QString CIOT, CNPJCPF;
    bool operator==(const TinfCIOTCollectionItem &) const = default;
};
using TinfCIOTCollection = Colecao<TinfCIOTCollectionItem>;

struct TinfContrato
{
    QString NroContrato;
    Money vContratoGlobal;
    bool operator==(const TinfContrato &) const = default;
};

struct TinfContratanteCollectionItem
{
    QString xNome, CNPJCPF, idEstrangeiro;
    TinfContrato infContrato;
    bool operator==(const TinfContratanteCollectionItem &) const = default;
};
using TinfContratanteCollection = Colecao<TinfContratanteCollectionItem>;

struct TdispCollectionItem // one toll voucher
{
    QString CNPJForn;
    QString CNPJPg; // the payer's CNPJ or CPF
    QString nCompra;
    Money vValePed;
    TtpValePed tpValePed = {};
    bool operator==(const TdispCollectionItem &) const = default;
};
using TdispCollection = Colecao<TdispCollectionItem>;

struct TvalePed
{
    TdispCollection disp;
    TcategCombVeic categCombVeic = {};
    bool operator==(const TvalePed &) const = default;
};

struct TCompCollectionItem
{
    TComp tpComp = {};
    Money vComp;
    QString xComp;
    bool operator==(const TCompCollectionItem &) const = default;
};
using TCompCollection = Colecao<TCompCollectionItem>;

struct TInfPrazoCollectionItem // an instalment
{
    int nParcela = 0;
    QDate dVenc;
    Money vParcela;
    bool operator==(const TInfPrazoCollectionItem &) const = default;
};
using TInfPrazoCollection = Colecao<TInfPrazoCollectionItem>;

struct TinfBanc // the first that is filled counts: PIX, payment institution, bank
{
    QString codBanco, codAgencia, CNPJIPEF, PIX;
    bool operator==(const TinfBanc &) const = default;
};

struct TinfPagCollectionItem
{
    QString xNome, CNPJCPF, idEstrangeiro;
    TCompCollection Comp;
    Money vContrato;
    TIndicador indAltoDesemp = {};
    TIndPag indPag = {};
    Money vAdiant;
    TIndicador indAntecipaAdiant = {};
    TInfPrazoCollection infPrazo;
    TtpAntecip tpAntecip = {};
    TinfBanc infBanc;
    bool operator==(const TinfPagCollectionItem &) const = default;
};
using TinfPagCollection = Colecao<TinfPagCollectionItem>;

struct TinfANTT // from 3.00 on
{
    QString RNTRC;
    TinfCIOTCollection infCIOT;
    TinfContratanteCollection infContratante;
    TvalePed valePed;
    TinfPagCollection infPag;
    bool operator==(const TinfANTT &) const = default;
};

// ---- Road: vehicles -------------------------------------------------------------------------------------------------

struct Tprop // the owner of a vehicle that isn't the issuer's
{
    QString CNPJCPF, RNTRC, xNome, IE, UF;
    TcteProp tpProp = {};
    bool operator==(const Tprop &) const = default;
};

struct TcondutorCollectionItem
{
    QString xNome, CPF;
    bool operator==(const TcondutorCollectionItem &) const = default;
};
using TcondutorCollection = Colecao<TcondutorCollectionItem>;

struct TveicReboqueCollectionItem
{
    QString cInt, placa, RENAVAM;
    int tara = 0, capKG = 0, capM3 = 0;
    Tprop prop;
    TcteTipoCarroceria tpCar = {};
    QString UF;
    bool operator==(const TveicReboqueCollectionItem &) const = default;
};
using TveicReboqueCollection = Colecao<TveicReboqueCollectionItem>;

struct TveicTracao
{
    QString cInt, placa, RENAVAM;
    int tara = 0, capKG = 0, capM3 = 0;
    Tprop prop;
    TcondutorCollection condutor;
    TcteTipoRodado tpRod = {};
    TcteTipoCarroceria tpCar = {};
    QString UF;
    bool operator==(const TveicTracao &) const = default;
};

struct Trodo
{
    QString RNTRC, CIOT; // their place in 1.00
    TinfANTT infANTT;
    TveicTracao veicTracao;
    TveicReboqueCollection veicReboque;
    TvalePed valePed; // its place in 1.00; in 3.00 it stands in for an empty infANTT.valePed
    QString codAgPorto;
    TlacresCollection lacRodo;
    bool operator==(const Trodo &) const = default;
};

// ---- Air, water, rail -----------------------------------------------------------------------------------------------

struct Taereo
{
    QString nac, matr, nVoo, cAerEmb, cAerDes;
    QDate dVoo;
    bool operator==(const Taereo &) const = default;
};

struct TinfTermCarregCollectionItem
{
    QString cTermCarreg, xTermCarreg;
    bool operator==(const TinfTermCarregCollectionItem &) const = default;
};
using TinfTermCarregCollection = Colecao<TinfTermCarregCollectionItem>;

struct TinfTermDescarregCollectionItem
{
    QString cTermDescarreg, xTermDescarreg;
    bool operator==(const TinfTermDescarregCollectionItem &) const = default;
};
using TinfTermDescarregCollection = Colecao<TinfTermDescarregCollectionItem>;

struct TinfEmbCombCollectionItem // a vessel of the convoy
{
    QString cEmbComb, xBalsa;
    bool operator==(const TinfEmbCombCollectionItem &) const = default;
};
using TinfEmbCombCollection = Colecao<TinfEmbCombCollectionItem>;

struct TinfUnidCargaVaziaCollectionItem
{
    QString idUnidCargaVazia;
    TdfeUnidCarga tpUnidCargaVazia = {};
    bool operator==(const TinfUnidCargaVaziaCollectionItem &) const = default;
};
using TinfUnidCargaVaziaCollection = Colecao<TinfUnidCargaVaziaCollectionItem>;

struct TinfUnidTranspVaziaCollectionItem
{
    QString idUnidTranspVazia;
    TdfeUnidTransp tpUnidTranspVazia = {};
    bool operator==(const TinfUnidTranspVaziaCollectionItem &) const = default;
};
using TinfUnidTranspVaziaCollection = Colecao<TinfUnidTranspVaziaCollectionItem>;

struct Taquav
{
    QString CNPJAgeNav, irin, tpEmb, cEmbar, xEmbar, nViagem, cPrtEmb, cPrtDest, prtTrans;
    TTipoNavegacao tpNav = {};
    TinfTermCarregCollection infTermCarreg;
    TinfTermDescarregCollection infTermDescarreg;
    TinfEmbCombCollection infEmbComb;
    TinfUnidCargaVaziaCollection infUnidCargaVazia;
    TinfUnidTranspVaziaCollection infUnidTranspVazia;
    bool operator==(const Taquav &) const = default;
};

struct TvagCollectionItem
{
    Money pesoBC, pesoR; // tonnes
    QString tpVag, serie;
    int nVag = 0, nSeq = 0;
    Money TU;
    bool operator==(const TvagCollectionItem &) const = default;
};
using TvagCollection = Colecao<TvagCollectionItem>;

struct Tferrov
{
    QString xPref;
    QDateTime dhTrem;
    QString xOri, xDest;
    int qVag = 0;
    TvagCollection vag;
    bool operator==(const Tferrov &) const = default;
};

// ---- The documents carried ------------------------------------------------------------------------------------------

struct TPeriCollectionItem // a dangerous product
{
    QString nONU, xNomeAE, xClaRisco, grEmb, qTotProd, qVolTipo;
    bool operator==(const TPeriCollectionItem &) const = default;
};
using TPeriCTeCollection = Colecao<TPeriCollectionItem>;

struct TinfEntregaParcial // by air only
{
    Money qtdTotal, qtdParcial;
    bool operator==(const TinfEntregaParcial &) const = default;
};

struct TinfCTeCollectionItem
{
    QString chCTe, SegCodBarra, indReentrega;
    TinfUnidTranspCTeCollection infUnidTransp;
    TPeriCTeCollection peri;
    TinfEntregaParcial infEntregaParcial;
    bool operator==(const TinfCTeCollectionItem &) const = default;
};
using TinfCTeCollection = Colecao<TinfCTeCollectionItem>;

struct TinfCTCollectionItem // a paper bill of lading
{
    QString nCT;
    int serie = 0, subser = 0;
    QDate dEmi;
    Money vCarga;
    TinfUnidTranspCTeCollection infUnidTransp;
    bool operator==(const TinfCTCollectionItem &) const = default;
};
using TinfCTCollection = Colecao<TinfCTCollectionItem>;

struct TinfNFeCollectionItem
{
    QString chNFe, SegCodBarra, indReentrega;
    TinfUnidTranspCTeCollection infUnidTransp;
    TPeriCTeCollection peri;
    bool operator==(const TinfNFeCollectionItem &) const = default;
};
using TinfNFeCollection = Colecao<TinfNFeCollectionItem>;

struct TinfNFCollectionItem // a paper invoice
{
    QString CNPJ, UF;
    int nNF = 0, serie = 0;
    QDate dEmi;
    Money vNF;
    int PIN = 0;
    TinfUnidTranspCTeCollection infUnidTransp;
    bool operator==(const TinfNFCollectionItem &) const = default;
};
using TinfNFCollection = Colecao<TinfNFCollectionItem>;

struct TinfMDFeTranspCollectionItem // the manifest of a lorry on board
{
    QString chMDFe, indReentrega;
    TinfUnidTranspCTeCollection infUnidTransp;
    TPeriCTeCollection peri;
    bool operator==(const TinfMDFeTranspCollectionItem &) const = default;
};
using TinfMDFeTranspCollection = Colecao<TinfMDFeTranspCollectionItem>;

struct TinfMunDescargaCollectionItem // a town, and what is unloaded there
{
    int cMunDescarga = 0;
    QString xMunDescarga;
    TinfCTeCollection infCTe;
    TinfCTCollection infCT;
    TinfNFeCollection infNFe;
    TinfNFCollection infNF;
    TinfMDFeTranspCollection infMDFeTransp;
    bool operator==(const TinfMunDescargaCollectionItem &) const = default;
};
using TinfMunDescargaCollection = Colecao<TinfMunDescargaCollectionItem>;

struct TinfDoc
{
    TinfMunDescargaCollection infMunDescarga;
    bool operator==(const TinfDoc &) const = default;
};

// ---- Insurance, product, totals -------------------------------------------------------------------------------------

struct TAverCollectionItem // an endorsement
{
    QString nAver;
    bool operator==(const TAverCollectionItem &) const = default;
};
using TAverCollection = Colecao<TAverCollectionItem>;

struct TSegCollectionItem
{
    TRspSegMDFe respSeg = {};
    QString CNPJCPF;    // of who is responsible
    QString xSeg, CNPJ; // the insurer
    QString nApol;
    TAverCollection aver;
    bool operator==(const TSegCollectionItem &) const = default;
};
using TSegCollection = Colecao<TSegCollectionItem>;

struct TinfLocal
{
    int CEP = 0;
    double latitude = 0, longitude = 0; // where there is no postal code
    bool operator==(const TinfLocal &) const = default;
};

struct TprodPred
{
    TCarga tpCarga = {};
    QString xProd, cEAN, NCM;
    TinfLocal infLocalCarrega, infLocalDescarrega; // of a full load
    bool operator==(const TprodPred &) const = default;
};

struct Ttot // written as they stand: nothing is counted
{
    int qCTe = 0, qCT = 0, qNFe = 0, qNF = 0, qMDFe = 0;
    Money vCarga;
    TUnidMed cUnid = {};
    Money qCarga;
    bool operator==(const Ttot &) const = default;
};

struct TinfAdic
{
    QString infAdFisco, infCpl;
    bool operator==(const TinfAdic &) const = default;
};

struct TinfMDFeSupl
{
    QString qrCodMDFe;
    bool operator==(const TinfMDFeSupl &) const = default;
};

struct TMDFe
{
    TinfMDFe infMDFe;
    TIde Ide;
    Temit emit_; // "emit" is a word of Qt
    Trodo rodo;
    Taereo aereo;
    Taquav aquav;
    Tferrov ferrov;
    TinfDoc infDoc;
    TSegCollection seg;
    Ttot tot;
    TlacresCollection lacres;
    TautXMLCollection autXML;
    TinfAdic infAdic;
    TinfRespTec infRespTec;
    TinfMDFeSupl infMDFeSupl;
    TprodPred prodPred;
    TProtDFe procMDFe; // filled once the document is authorised
    TSignature signature;
    bool operator==(const TMDFe &) const = default;
};

} // namespace mdfe
