// The coded fields that all fiscal documents share.
#pragma once

#include "dfe/codigos.h"

// clang-format off: the codes stand side by side, as in the manuals

// ---- How documents are written and printed ------------------------------------------------------------------------

// The types of XML fields; gerador.h and leitor.h tell how each is written and read.
enum class TdfeTipoCampo : quint8 {
    tcStr, tcInt, tcDat, tcDatHor, tcEsp, tcDe2, tcDe3, tcDe4, tcDe5, tcDe6, tcDe7, tcDe8, tcDe10, tcHor, tcDatCFe,
    tcHorCFe, tcDatVcto, tcDatHorCFe, tcBoolStr, tcStrOrig, tcNumStr, tcInt64, tcDe1
};
using enum TdfeTipoCampo;

enum class TdfeFormatoGravacao : quint8 { fgXML, fgTXT };
enum class TdfeTagAssinatura : quint8 { taSempre, taNunca, taSomenteSeAssinada, taSomenteParaNaoAssinada };
enum class TDetFormato : quint8 { tdetInteger, tdetMascara };
enum class TdfePercentualTributos : quint8 { ptValorProdutos, ptValorNF, ptPersonalizado };
enum class TPosRecibo : quint8 { prCabecalho, prRodape, prEsquerda };
enum class TPosReciboLayout : quint8 { prlPadrao, prlBarra };
enum class TdfeImprimeDescAcrescItem : quint8 { idaiSempre, idaiNunca, idaiComValor };
enum class TdfeTamanhoPapel : quint8 { tpA4, tpA4_2vias, tpA5 };
enum class TImprimirUnidQtdeValor : quint8 { iuComercial, iuTributavel, iuComercialETributavel };
enum class TForcarGeracaoTag : quint8 { fgtNunca, fgtSomenteProducao, fgtSomenteHomologacao, fgtSempre };
enum class TdfeindISSRet : quint8 { iirSim, iirNao };

// ---- The document and its issue -----------------------------------------------------------------------------------

enum class TdfeTipoAmbiente : quint8 { taProducao, taHomologacao };
DFE_CODIGOS(TpAmb, TdfeTipoAmbiente, {u"1", taProducao}, {u"2", taHomologacao})

enum class TdfeTipoEmissao : quint8 {
    teNormal, teContingencia, teSCAN, teDPEC, teFSDA, teSVCAN, teSVCRS, teSVCSP, teOffLine
};
DFE_CODIGOS(TpEmis, TdfeTipoEmissao, {u"1", teNormal}, {u"2", teContingencia}, {u"3", teSCAN}, {u"4", teDPEC},
            {u"5", teFSDA}, {u"6", teSVCAN}, {u"7", teSVCRS}, {u"8", teSVCSP}, {u"9", teOffLine})

enum class TdfeProcessoEmissao : quint8 {
    peAplicativoContribuinte, peAvulsaFisco, peAvulsaContribuinte, peContribuinteAplicativoFisco
};
DFE_CODIGOS(ProcEmi, TdfeProcessoEmissao, {u"0", peAplicativoContribuinte}, {u"1", peAvulsaFisco},
            {u"2", peAvulsaContribuinte}, {u"3", peContribuinteAplicativoFisco})

enum class TdfeTipoImpressao : quint8 { tiSemGeracao, tiRetrato, tiPaisagem, tiSimplificado, tiNFCe, tiMsgEletronica };
DFE_CODIGOS(TpImp, TdfeTipoImpressao, {u"0", tiSemGeracao}, {u"1", tiRetrato}, {u"2", tiPaisagem},
            {u"3", tiSimplificado}, {u"4", tiNFCe}, {u"5", tiMsgEletronica})

enum class TdfeTipoNFe : quint8 { tnEntrada, tnSaida };
DFE_CODIGOS(TpNF, TdfeTipoNFe, {u"0", tnEntrada}, {u"1", tnSaida})

enum class TIndicador : quint8 { tiSim, tiNao };
DFE_CODIGOS(TIndicador, TIndicador, {u"1", tiSim}, {u"0", tiNao})

enum class TdfeindIEDest : quint8 { inContribuinte, inIsento, inNaoContribuinte };
DFE_CODIGOS(IndIEDest, TdfeindIEDest, {u"1", inContribuinte}, {u"2", inIsento}, {u"9", inNaoContribuinte})

// ---- Transport ----------------------------------------------------------------------------------------------------

enum class TcteModal : quint8 { mdRodoviario, mdAereo, mdAquaviario, mdFerroviario, mdDutoviario, mdMultimodal };
DFE_CODIGOS(TpModal, TcteModal, {u"01", mdRodoviario}, {u"02", mdAereo}, {u"03", mdAquaviario}, {u"04", mdFerroviario},
            {u"05", mdDutoviario}, {u"06", mdMultimodal})

enum class TcteTipoRodado : quint8 {
    trNaoAplicavel, trTruck, trToco, trCavaloMecanico, trVAN, trUtilitario, trOutros
};
DFE_CODIGOS(TpRod, TcteTipoRodado, {u"00", trNaoAplicavel}, {u"01", trTruck}, {u"02", trToco},
            {u"03", trCavaloMecanico}, {u"04", trVAN}, {u"05", trUtilitario}, {u"06", trOutros})

enum class TcteTipoCarroceria : quint8 {
    tcNaoAplicavel, tcAberta, tcFechada, tcGraneleira, tcPortaContainer, tcSider
};
DFE_CODIGOS(TpCar, TcteTipoCarroceria, {u"00", tcNaoAplicavel}, {u"01", tcAberta}, {u"02", tcFechada},
            {u"03", tcGraneleira}, {u"04", tcPortaContainer}, {u"05", tcSider})

enum class TcteProp : quint8 { tpTACAgregado, tpTACIndependente, tpOutros };
DFE_CODIGOS(TpProp, TcteProp, {u"0", tpTACAgregado}, {u"1", tpTACIndependente}, {u"2", tpOutros})

enum class TUnidMed : quint8 { uM3, uKG, uTON, uUNIDADE, uLITROS, uMMBTU };
DFE_CODIGOS(UnidMed, TUnidMed, {u"00", uM3}, {u"01", uKG}, {u"02", uTON}, {u"03", uUNIDADE}, {u"04", uLITROS},
            {u"05", uMMBTU})

enum class TcteModeloNF : quint8 { moNF011AAvulsa, moNFProdutor };
DFE_CODIGOS(ModeloNF, TcteModeloNF, {u"01", moNF011AAvulsa}, {u"04", moNFProdutor})

enum class TdfeUnidTransp : quint8 { utRodoTracao, utRodoReboque, utNavio, utBalsa, utAeronave, utVagao, utOutros };
DFE_CODIGOS(UnidTransp, TdfeUnidTransp, {u"1", utRodoTracao}, {u"2", utRodoReboque}, {u"3", utNavio}, {u"4", utBalsa},
            {u"5", utAeronave}, {u"6", utVagao}, {u"7", utOutros})

enum class TdfeUnidCarga : quint8 { ucContainer, ucULD, ucPallet, ucOutros };
DFE_CODIGOS(UnidCarga, TdfeUnidCarga, {u"1", ucContainer}, {u"2", ucULD}, {u"3", ucPallet}, {u"4", ucOutros})

enum class TTipoNavegacao : quint8 { tnInterior, tnCabotagem };
DFE_CODIGOS(TpNav, TTipoNavegacao, {u"0", tnInterior}, {u"1", tnCabotagem})

// ---- What the tax authority distributes ---------------------------------------------------------------------------

enum class TSituacaoDFe : quint8 { snAutorizado, snDenegado, snCancelado, snEncerrado };
DFE_CODIGOS(SituacaoDFe, TSituacaoDFe, {u"1", snAutorizado}, {u"2", snDenegado}, {u"3", snCancelado},
            {u"4", snEncerrado})

enum class TSchemaDFe : quint8 {
    schresNFe, schresEvento, schprocNFe, schprocEventoNFe, schresCTe, schprocCTe, schprocCTeOS, schprocEventoCTe,
    schresMDFe, schprocMDFe, schprocEventoMDFe, schresBPe, schprocBPe, schprocEventoBPe, schprocGTVe
};
// The kind of a distributed document by its schema's name ("resNFe_v1.01.xsd"). Throws for an unknown one.
TSchemaDFe CodigoParaSchemaDFe(const QString &schema);

QString CodigoUFParaSigla(int cUF); // 35: "SP"; empty for what is no state
