// One electronic bill of lading in memory: the CT-e proper (model 57), the CT-e OS for passengers and other services
// (67) and the GTV-e for valuables (64); `ide.modelo` says which. Plain values, named after the groups and elements of
// the published layout. A new document is empty: texts empty, numbers zero, dates not set, codes at their first member.
// What is written of it, and in which order, stands in leiaute.cpp.
#pragma once

#include "base/money.h"
#include "cte/conversao.h"
#include "cte/proc.h"
#include "dfe/grupos.h"
#include "dfe/impostos.h"
#include "dfe/signature.h"

#include <QDateTime>
#include <QString>

#include <vector>

namespace cte {

// ---- Addresses and places -----------------------------------------------------------------------------------------

struct TEndereco
{
    QString xLgr, nro, xCpl, xBairro;
    int cMun = 0;
    QString xMun;
    int CEP = 0;
    QString UF;
    int cPais = 0; // 0 counts as Brazil
    QString xPais;
    bool operator==(const TEndereco &) const = default;
};

struct TEnderEmit // in Brazil
{
    QString xLgr, nro, xCpl, xBairro;
    int cMun = 0;
    QString xMun;
    int CEP = 0;
    QString UF, fone;
    bool operator==(const TEnderEmit &) const = default;
};

struct TLocal // where the goods are picked up or delivered; layouts before 3.00
{
    QString CNPJCPF, xNome, xLgr, nro, xCpl, xBairro;
    int cMun = 0;
    QString xMun, UF;
    bool operator==(const TLocal &) const = default;
};
using TLocColeta = TLocal;
using TLocEnt = TLocal;

// ---- Identification -----------------------------------------------------------------------------------------------

struct TInfCTe
{
    QString Id;                // "CTe" and the access key; the writer computes it
    double versao = 0;         // 2.00 or 3.00
    QString VersaoStr() const; // versao="3.00"
    bool operator==(const TInfCTe &) const = default;
};

struct TToma03 // the taker is a party of the document
{
    TcteTomador Toma = {};
    bool operator==(const TToma03 &) const = default;
};

struct TToma4 // the taker is somebody else
{
    TcteTomador toma = {};
    QString CNPJCPF, IE, xNome, xFant, fone;
    TEndereco enderToma;
    QString email;
    bool operator==(const TToma4 &) const = default;
};

struct TinfPercursoCollectionItem
{
    QString UFPer; // a state crossed
    bool operator==(const TinfPercursoCollectionItem &) const = default;
};

struct TIde
{
    int cUF = 0;
    int cCT = 0; // the numeric code in the access key; 0 draws one
    int CFOP = 0;
    QString natOp;
    TcteFormaPagamento forPag = {};
    int modelo = 0;
    int serie = 0;
    int nCT = 0;
    QDateTime dhEmi;
    TdfeTipoImpressao tpImp = {};
    TdfeTipoEmissao tpEmis = {};
    int cDV = 0;
    TdfeTipoAmbiente tpAmb = {};
    TcteTipoCTe tpCTe = {};
    TdfeProcessoEmissao procEmi = {};
    QString verProc;
    TIndicador indGlobalizado = TIndicador::tiNao;
    QString refCTe;
    int cMunEnv = 0;
    QString xMunEnv, UFEnv;
    TcteModal modal = {};
    TcteTipoServico tpServ = {};
    int cMunIni = 0;
    QString xMunIni, UFIni;
    int cMunFim = 0;
    QString xMunFim, UFFim;
    TcteRetira retira = {}; // the recipient collects the goods
    QString xDetRetira;
    TdfeindIEDest indIEToma = {};
    QDateTime dhSaidaOrig, dhChegadaDest;
    TToma03 toma03;
    TToma4 toma4;
    std::vector<TinfPercursoCollectionItem> infPercurso;
    QDateTime dhCont; // start of contingency, and why
    QString xJust;
    bool operator==(const TIde &) const = default;
};

// ---- Complement ---------------------------------------------------------------------------------------------------

struct TPassCollectionItem
{
    QString xPass;
    bool operator==(const TPassCollectionItem &) const = default;
};

struct TFluxo
{
    QString xOrig;
    std::vector<TPassCollectionItem> pass;
    QString xDest, xRota;
    bool operator==(const TFluxo &) const = default;
};

struct TSemData
{
    TcteTipoDataPeriodo tpPer = {};
    bool operator==(const TSemData &) const = default;
};

struct TComData
{
    TcteTipoDataPeriodo tpPer = {};
    QDate dProg;
    bool operator==(const TComData &) const = default;
};

struct TNoPeriodo
{
    TcteTipoDataPeriodo tpPer = {};
    QDate dIni, dFim;
    bool operator==(const TNoPeriodo &) const = default;
};

struct TSemHora
{
    TcteTipoHorarioIntervalo tpHor = {};
    bool operator==(const TSemHora &) const = default;
};

struct TComHora
{
    TcteTipoHorarioIntervalo tpHor = {};
    QTime hProg;
    bool operator==(const TComHora &) const = default;
};

struct TNoInter
{
    TcteTipoHorarioIntervalo tpHor = {};
    QTime hIni, hFim;
    bool operator==(const TNoInter &) const = default;
};

struct TEntrega // TipoData and TipoHora say which of the groups apply
{
    TcteTipoDataPeriodo TipoData = {};
    TcteTipoHorarioIntervalo TipoHora = {};
    TSemData semData;
    TComData comData;
    TNoPeriodo noPeriodo;
    TSemHora semHora;
    TComHora comHora;
    TNoInter noInter;
    bool operator==(const TEntrega &) const = default;
};

struct TObsContCollectionItem
{
    QString xCampo, xTexto;
    bool operator==(const TObsContCollectionItem &) const = default;
};

struct TCompl
{
    QString xCaracAd, xCaracSer, xEmi;
    TFluxo fluxo;
    TEntrega Entrega;
    QString origCalc, destCalc, xObs;
    std::vector<TObsContCollectionItem> ObsCont;  // of the taxpayer
    std::vector<TObsContCollectionItem> ObsFisco; // for the tax authority
    bool operator==(const TCompl &) const = default;
};

// ---- Parties ------------------------------------------------------------------------------------------------------

struct TEmit
{
    QString CNPJ, IE, IEST, xNome, xFant;
    TEnderEmit enderEmit;
    TCRT CRT = {};
    bool operator==(const TEmit &) const = default;
};

struct TToma // taker of a CT-e OS
{
    QString CNPJCPF, IE, xNome, xFant, fone;
    TEndereco enderToma;
    QString email;
    bool operator==(const TToma &) const = default;
};

struct TRem
{
    QString CNPJCPF, IE, xNome, xFant, fone;
    TEndereco enderReme;
    QString email;
    TLocColeta locColeta;
    bool operator==(const TRem &) const = default;
};

struct TExped
{
    QString CNPJCPF, IE, xNome, fone;
    TEndereco enderExped;
    QString email;
    bool operator==(const TExped &) const = default;
};

struct TReceb
{
    QString CNPJCPF, IE, xNome, fone;
    TEndereco enderReceb;
    QString email;
    bool operator==(const TReceb &) const = default;
};

struct TDest
{
    QString CNPJCPF, IE, xNome, fone, ISUF;
    TEndereco enderDest;
    QString email;
    TLocEnt locEnt;
    bool operator==(const TDest &) const = default;
};

// ---- Values and taxes ---------------------------------------------------------------------------------------------

struct TCompCollectionItem
{
    QString xNome;
    Money vComp;
    bool operator==(const TCompCollectionItem &) const = default;
};

struct TVPrest
{
    Money vTPrest, vRec;
    std::vector<TCompCollectionItem> Comp;
    bool operator==(const TVPrest &) const = default;
};

struct TCST00
{
    TdfeCSTIcms CST = {};
    Money vBC, pICMS, vICMS;
    bool operator==(const TCST00 &) const = default;
};

struct TCST20
{
    TdfeCSTIcms CST = {};
    Money pRedBC, vBC, pICMS, vICMS;
    bool operator==(const TCST20 &) const = default;
};

struct TCST45
{
    TdfeCSTIcms CST = {};
    bool operator==(const TCST45 &) const = default;
};

struct TCST60
{
    TdfeCSTIcms CST = {};
    Money vBCSTRet, vICMSSTRet, pICMSSTRet, vCred;
    bool operator==(const TCST60 &) const = default;
};

struct TCST90
{
    TdfeCSTIcms CST = {};
    Money pRedBC, vBC, pICMS, vICMS, vCred;
    bool operator==(const TCST90 &) const = default;
};

struct TICMSOutraUF
{
    TdfeCSTIcms CST = {};
    Money pRedBCOutraUF, vBCOutraUF, pICMSOutraUF, vICMSOutraUF;
    bool operator==(const TICMSOutraUF &) const = default;
};

struct TICMSSN
{
    int indSN = 0;
    bool operator==(const TICMSSN &) const = default;
};

struct TICMS
{
    TdfeCSTIcms SituTrib = {}; // says which of the groups applies
    TCST00 ICMS00;
    TCST20 ICMS20;
    TCST45 ICMS45;
    TCST60 ICMS60;
    TCST90 ICMS90;
    TICMSOutraUF ICMSOutraUF;
    TICMSSN ICMSSN;
    bool operator==(const TICMS &) const = default;
};

struct TICMSUFFim // share of the state where the service ends
{
    Money vBCUFFim, pFCPUFFim, pICMSUFFim, pICMSInter, pICMSInterPart, vFCPUFFim, vICMSUFFim, vICMSUFIni;
    bool operator==(const TICMSUFFim &) const = default;
};

struct TinfTribFed
{
    Money vPIS, vCOFINS, vIR, vINSS, vCSLL;
    bool operator==(const TinfTribFed &) const = default;
};

struct TImp
{
    TICMS ICMS;
    Money vTotTrib;
    QString infAdFisco;
    TICMSUFFim ICMSUFFim;
    TinfTribFed infTribFed;
    bool operator==(const TImp &) const = default;
};

// ---- Normal CT-e: cargo and carried documents ---------------------------------------------------------------------

struct TInfQCollectionItem
{
    TUnidMed cUnid = {};
    QString tpMed;
    Money qCarga;
    bool operator==(const TInfQCollectionItem &) const = default;
};

struct TInfCarga
{
    Money vCarga;
    QString proPred, xOutCat;
    std::vector<TInfQCollectionItem> infQ;
    Money vCargaAverb;
    bool operator==(const TInfCarga &) const = default;
};

struct TInfNFCollectionItem // a paper invoice
{
    QString nRoma, nPed;
    TcteModeloNF modelo = {};
    QString serie, nDoc;
    QDate dEmi;
    Money vBC, vICMS, vBCST, vST, vProd, vNF;
    int nCFOP = 0;
    Money nPeso;
    QString PIN;
    QDate dPrev;
    TinfUnidTranspCollection infUnidTransp;
    TinfUnidCargaCollection infUnidCarga;
    bool operator==(const TInfNFCollectionItem &) const = default;
};

struct TInfNFeCollectionItem
{
    QString chave, PIN;
    QDate dPrev;
    TinfUnidTranspCollection infUnidTransp;
    TinfUnidCargaCollection infUnidCarga;
    bool operator==(const TInfNFeCollectionItem &) const = default;
};

struct TInfOutrosCollectionItem
{
    TcteTipoDocumento tpDoc = {};
    QString descOutros, nDoc;
    QDate dEmi;
    Money vDocFisc;
    QDate dPrev;
    TinfUnidTranspCollection infUnidTransp;
    TinfUnidCargaCollection infUnidCarga;
    bool operator==(const TInfOutrosCollectionItem &) const = default;
};

struct TInfDoc
{
    std::vector<TInfNFCollectionItem> infNF;
    std::vector<TInfNFeCollectionItem> infNFe;
    std::vector<TInfOutrosCollectionItem> infOutros;
    bool operator==(const TInfDoc &) const = default;
};

// ---- Normal CT-e: previous documents, insurance, goods, billing, substitution -------------------------------------

struct TIdDocAntPapCollectionItem
{
    TcteTipoDocumentoAnterior tpDoc = {};
    QString serie, subser, nDoc;
    QDate dEmi;
    bool operator==(const TIdDocAntPapCollectionItem &) const = default;
};

struct TIdDocAntEleCollectionItem
{
    QString chave; // layouts before 3.00
    QString chCTe; // from 3.00 on
    bool operator==(const TIdDocAntEleCollectionItem &) const = default;
};

struct TIdDocAntCollectionItem
{
    std::vector<TIdDocAntPapCollectionItem> idDocAntPap;
    std::vector<TIdDocAntEleCollectionItem> idDocAntEle;
    bool operator==(const TIdDocAntCollectionItem &) const = default;
};

struct TEmiDocAntCollectionItem
{
    QString CNPJCPF, IE, UF, xNome;
    std::vector<TIdDocAntCollectionItem> idDocAnt;
    bool operator==(const TEmiDocAntCollectionItem &) const = default;
};

struct TDocAnt
{
    std::vector<TEmiDocAntCollectionItem> emiDocAnt;
    bool operator==(const TDocAnt &) const = default;
};

struct TSegCollectionItem
{
    TcteRspSeg respSeg = {};
    QString xSeg, nApol, nAver;
    Money vCarga;
    bool operator==(const TSegCollectionItem &) const = default;
};

struct TPeriCollectionItem
{
    QString nONU, xNomeAE, xClaRisco, grEmb, qTotProd, qVolTipo, pontoFulgor, qTotEmb;
    TpUniMed uniAP = {};
    bool operator==(const TPeriCollectionItem &) const = default;
};

struct TVeicNovosCollectionItem
{
    QString chassi, cCor, xCor, cMod;
    Money vUnit, vFrete;
    bool operator==(const TVeicNovosCollectionItem &) const = default;
};

struct TFat
{
    QString nFat;
    Money vOrig, vDesc, vLiq;
    bool operator==(const TFat &) const = default;
};

struct TDupCollectionItem
{
    QString nDup;
    QDate dVenc;
    Money vDup;
    bool operator==(const TDupCollectionItem &) const = default;
};

struct TCobr
{
    TFat fat;
    std::vector<TDupCollectionItem> dup;
    bool operator==(const TCobr &) const = default;
};

struct TRefNF
{
    QString CNPJCPF, modelo;
    int serie = 0, subserie = 0, nro = 0;
    Money valor;
    QDate dEmi;
    bool operator==(const TRefNF &) const = default;
};

struct TTomaICMS
{
    QString refNFe;
    TRefNF refNF;
    QString refCte;
    bool operator==(const TTomaICMS &) const = default;
};

struct TTomaNaoICMS
{
    QString refCteAnu;
    bool operator==(const TTomaNaoICMS &) const = default;
};

struct TInfCteSub
{
    QString chCte, refCteAnu;
    TTomaICMS tomaICMS;
    TTomaNaoICMS tomaNaoICMS;
    TIndicador indAlteraToma = TIndicador::tiNao;
    bool operator==(const TInfCteSub &) const = default;
};

struct TinfGlobalizado
{
    QString xObs;
    bool operator==(const TinfGlobalizado &) const = default;
};

struct TinfCTeMultimodalCollectionItem
{
    QString chCTeMultimodal;
    bool operator==(const TinfCTeMultimodalCollectionItem &) const = default;
};

struct TinfServVinc
{
    std::vector<TinfCTeMultimodalCollectionItem> infCTeMultimodal;
    bool operator==(const TinfServVinc &) const = default;
};

// ---- Road ---------------------------------------------------------------------------------------------------------

struct TEmiOCC
{
    QString CNPJ, cInt, IE, UF, fone;
    bool operator==(const TEmiOCC &) const = default;
};

struct TOccCollectionItem // a collection order
{
    QString serie;
    int nOcc = 0;
    QDate dEmi;
    TEmiOCC emiOcc;
    bool operator==(const TOccCollectionItem &) const = default;
};

struct TValePedCollectionItem
{
    QString CNPJForn, nCompra, CNPJPg;
    Money vValePed;
    bool operator==(const TValePedCollectionItem &) const = default;
};

struct TProp // owner of a vehicle that the carrier does not own
{
    QString CNPJCPF, RNTRC, xNome, IE, UF;
    TcteProp tpProp = {};
    bool operator==(const TProp &) const = default;
};

struct TVeicCollectionItem
{
    QString cInt, RENAVAM, placa;
    int tara = 0, capKG = 0, capM3 = 0;
    TcteTipoPropriedade tpProp = {};
    TcteTipoVeiculo tpVeic = {};
    TcteTipoRodado tpRod = {};
    TcteTipoCarroceria tpCar = {};
    QString UF;
    TProp Prop;
    bool operator==(const TVeicCollectionItem &) const = default;
};

struct TMotoCollectionItem
{
    QString xNome, CPF;
    bool operator==(const TMotoCollectionItem &) const = default;
};

struct TRodo // from layout 3.00 on only RNTRC and occ are written
{
    QString RNTRC; // or "ISENTO"
    QDate dPrev;
    TcteLotacao lota = {};
    QString CIOT;
    std::vector<TOccCollectionItem> occ;
    std::vector<TValePedCollectionItem> valePed;
    std::vector<TVeicCollectionItem> veic;
    TLacreCollection lacRodo;
    std::vector<TMotoCollectionItem> moto;
    bool operator==(const TRodo &) const = default;
};

struct TPropOS
{
    QString CNPJCPF, TAF, NroRegEstadual, xNome, IE, UF;
    TcteProp tpProp = {};
    bool operator==(const TPropOS &) const = default;
};

struct TVeicOS
{
    QString placa, RENAVAM;
    TPropOS prop;
    QString UF;
    bool operator==(const TVeicOS &) const = default;
};

struct TinfFretamento
{
    TtpFretamento tpFretamento = {};
    QDateTime dhViagem;
    bool operator==(const TinfFretamento &) const = default;
};

struct TRodoOS
{
    QString TAF, NroRegEstadual;
    TVeicOS veic;
    TinfFretamento infFretamento;
    bool operator==(const TRodoOS &) const = default;
};

// ---- Air, water, rail, pipeline, multimodal -----------------------------------------------------------------------

struct TTarifa
{
    QString CL, cTar;
    Money vTar;
    bool operator==(const TTarifa &) const = default;
};

struct TpInfManuCollectionItem
{
    TpInfManu nInfManu = {};
    bool operator==(const TpInfManuCollectionItem &) const = default;
};

struct TNatCarga
{
    QString xDime;
    std::vector<TpInfManuCollectionItem> cinfManu;
    QString cIMP;
    bool operator==(const TNatCarga &) const = default;
};

struct TAereo
{
    int nMinu = 0;
    QString nOCA;
    QDate dPrevAereo;
    QString xLAgEmi, IdT;
    TTarifa tarifa;
    TNatCarga natCarga;
    bool operator==(const TAereo &) const = default;
};

struct TBalsaCollectionItem
{
    QString xBalsa;
    bool operator==(const TBalsaCollectionItem &) const = default;
};

struct TInfNFAquavCollectionItem
{
    QString serie, nDoc;
    Money unidRat;
    bool operator==(const TInfNFAquavCollectionItem &) const = default;
};

struct TInfNFeAquavCollectionItem
{
    QString chave;
    Money unidRat;
    bool operator==(const TInfNFeAquavCollectionItem &) const = default;
};

struct TInfDocAquav
{
    std::vector<TInfNFAquavCollectionItem> infNF;
    std::vector<TInfNFeAquavCollectionItem> infNFe;
    bool operator==(const TInfDocAquav &) const = default;
};

struct TdetContCollectionItem // a container
{
    QString nCont;
    TLacreCollection Lacre;
    TInfDocAquav infDoc;
    bool operator==(const TdetContCollectionItem &) const = default;
};

struct TAquav
{
    Money vPrest, vAFRMM;
    QString nBooking, nCtrl, xNavio;
    std::vector<TBalsaCollectionItem> balsa;
    QString nViag;
    TcteDirecao direc = {};
    QString prtEmb, prtTrans, prtDest;
    TTipoNavegacao tpNav = {};
    QString irin;
    std::vector<TdetContCollectionItem> detCont;
    bool operator==(const TAquav &) const = default;
};

struct TTrafMut
{
    TcteTrafegoMutuo respFat = {}, ferrEmi = {};
    QString chCTeFerroOrigem;
    bool operator==(const TTrafMut &) const = default;
};

struct TEnderFerro
{
    QString xLgr, nro, xCpl, xBairro;
    int cMun = 0;
    QString xMun;
    int CEP = 0;
    QString UF;
    bool operator==(const TEnderFerro &) const = default;
};

struct TFerroEnvCollectionItem
{
    QString CNPJ, cInt, IE, xNome;
    TEnderFerro enderFerro;
    bool operator==(const TFerroEnvCollectionItem &) const = default;
};

struct TDetVagCollectionItem
{
    int nVag = 0;
    Money cap;
    QString tpVag;
    Money pesoR, pesoBC;
    bool operator==(const TDetVagCollectionItem &) const = default;
};

struct TFerrov
{
    TcteTipoTrafego tpTraf = {};
    TTrafMut trafMut;
    QString fluxo, idTrem;
    Money vFrete;
    std::vector<TFerroEnvCollectionItem> ferroEnv;
    std::vector<TDetVagCollectionItem> detVag;
    bool operator==(const TFerrov &) const = default;
};

struct TDuto
{
    Money vTar;
    QDate dIni, dFim;
    bool operator==(const TDuto &) const = default;
};

struct TMultimodal
{
    QString COTM;
    TdfeindNegociavel indNegociavel = {};
    QString xSeg, CNPJ, nApol, nAver;
    bool operator==(const TMultimodal &) const = default;
};

// ---- CT-e OS and GTV-e --------------------------------------------------------------------------------------------

struct TinfServico
{
    QString xDescServ;
    Money qCarga;
    bool operator==(const TinfServico &) const = default;
};

struct TinfDocRefCollectionItem
{
    QString nDoc, serie, subserie;
    QDate dEmi;
    Money vDoc;
    QString chBPe; // key of a passenger ticket
    bool operator==(const TinfDocRefCollectionItem &) const = default;
};

struct TinfGTVeCompCollectionItem
{
    TtpComp tpComp = {};
    Money vComp;
    QString xComp;
    bool operator==(const TinfGTVeCompCollectionItem &) const = default;
};

struct TinfGTVeCollectionItem // a guide that a CT-e OS refers to
{
    QString chCTe;
    std::vector<TinfGTVeCompCollectionItem> Comp;
    bool operator==(const TinfGTVeCollectionItem &) const = default;
};

struct TinfEspecieCollectionItem
{
    TEspecie tpEspecie = {};
    Money vEspecie;
    TtpNumerario tpNumerario = {};
    QString xMoedaEstr;
    bool operator==(const TinfEspecieCollectionItem &) const = default;
};

struct TinfVeiculoCollectionItem
{
    QString placa, UF, RNTRC;
    bool operator==(const TinfVeiculoCollectionItem &) const = default;
};

struct TdetGTV
{
    std::vector<TinfEspecieCollectionItem> infEspecie;
    Money qCarga;
    std::vector<TinfVeiculoCollectionItem> infVeiculo;
    bool operator==(const TdetGTV &) const = default;
};

// ---- The document -------------------------------------------------------------------------------------------------

struct TInfCTeNorm // the content of a normal or substitute CT-e
{
    TInfCarga infCarga;
    TInfDoc infDoc;
    TDocAnt docAnt;
    std::vector<TSegCollectionItem> seg;
    TRodo rodo;
    TRodoOS rodoOS;
    TAereo aereo;
    TAquav aquav;
    TFerrov ferrov;
    TDuto duto;
    TMultimodal multimodal;
    std::vector<TPeriCollectionItem> peri;
    std::vector<TVeicNovosCollectionItem> veicNovos;
    TCobr cobr;
    TInfCteSub infCteSub;
    TinfGlobalizado infGlobalizado;
    TinfServVinc infServVinc;
    TinfServico infServico;
    std::vector<TinfDocRefCollectionItem> infDocRef;
    QString refCTeCanc;
    std::vector<TinfGTVeCollectionItem> infGTVe;
    bool operator==(const TInfCTeNorm &) const = default;
};

struct TInfCteComp // the document that this one complements
{
    QString chave;
    bool operator==(const TInfCteComp &) const = default;
};

struct TInfCteAnu // the document that this one annuls
{
    QString chCTe;
    QDate dEmi;
    bool operator==(const TInfCteAnu &) const = default;
};

struct TinfCTeSupl
{
    QString qrCodCTe;
    bool operator==(const TinfCTeSupl &) const = default;
};

struct TCTe
{
    TInfCTe infCTe;
    TIde ide;
    TCompl compl_; // "compl" and "emit" are words of C++ and of Qt
    TEmit emit_;
    TToma toma;
    TRem rem;
    TExped exped;
    TReceb receb;
    TDest dest;
    TVPrest vPrest;
    TImp imp;
    TInfCTeNorm infCTeNorm;
    TInfCteComp infCteComp;
    TInfCteAnu infCteAnu;
    TautXMLCollection autXML;
    TinfRespTec infRespTec;
    TinfCTeSupl infCTeSupl;
    TEnderEmit origem, destino; // of a GTV-e
    TdetGTV detGTV;
    TProtCTe procCTe; // filled once the document is authorised
    TSignature signature;
    bool operator==(const TCTe &) const = default;
};

} // namespace cte
