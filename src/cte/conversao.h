// The coded fields of the CT-e family, and the names by which its services, schemas and versions go.
#pragma once

#include "dfe/conversao.h"
#include "dfe/eventos.h"

// clang-format off: the codes stand side by side, as in the manuals

namespace cte {

// ---- The document --------------------------------------------------------------------------------------------------

enum class TcteFormaPagamento : quint8 { fpPago, fpAPagar, fpOutros };
DFE_CODIGOS(TcteFormaPagamento, TcteFormaPagamento, {u"0", fpPago}, {u"1", fpAPagar}, {u"2", fpOutros})

enum class TcteTipoCTe : quint8 { tcNormal, tcComplemento, tcAnulacao, tcSubstituto, tcGTVe };
DFE_CODIGOS(TcteTipoCTe, TcteTipoCTe, {u"0", tcNormal}, {u"1", tcComplemento}, {u"2", tcAnulacao},
            {u"3", tcSubstituto}, {u"4", tcGTVe})

// No kind has the code 5.
enum class TcteTipoServico : quint8 {
    tsNormal, tsSubcontratacao, tsRedespacho, tsIntermediario, tsMultimodal, tsTranspPessoas, tsTranspValores,
    tsExcessoBagagem, tsGTV
};
DFE_CODIGOS(TcteTipoServico, TcteTipoServico, {u"0", tsNormal}, {u"1", tsSubcontratacao}, {u"2", tsRedespacho},
            {u"3", tsIntermediario}, {u"4", tsMultimodal}, {u"6", tsTranspPessoas}, {u"7", tsTranspValores},
            {u"8", tsExcessoBagagem}, {u"9", tsGTV})

enum class TcteTomador : quint8 { tmRemetente, tmExpedidor, tmRecebedor, tmDestinatario, tmOutros };
DFE_CODIGOS(TcteTomador, TcteTomador, {u"0", tmRemetente}, {u"1", tmExpedidor}, {u"2", tmRecebedor},
            {u"3", tmDestinatario}, {u"4", tmOutros})

// Whether the recipient collects the goods: 0 is yes.
enum class TcteRetira : quint8 { rtSim, rtNao };
DFE_CODIGOS(TcteRetira, TcteRetira, {u"0", rtSim}, {u"1", rtNao})

enum class TCRT : quint8 { crtNenhum, crtSimplesNacional, crtSimplesExcessoReceita, crtRegimeNormal };
DFE_CODIGOS(TCRT, TCRT, {u"", crtNenhum}, {u"1", crtSimplesNacional}, {u"2", crtSimplesExcessoReceita},
            {u"3", crtRegimeNormal})

// ---- Delivery ------------------------------------------------------------------------------------------------------

enum class TcteTipoDataPeriodo : quint8 {
    tdSemData, tdNaData, tdAteData, tdApartirData, tdNoPeriodo, tdNaoInformado
};
DFE_CODIGOS(TcteTipoDataPeriodo, TcteTipoDataPeriodo, {u"0", tdSemData}, {u"1", tdNaData}, {u"2", tdAteData},
            {u"3", tdApartirData}, {u"4", tdNoPeriodo}, {u"N", tdNaoInformado})

enum class TcteTipoHorarioIntervalo : quint8 {
    thSemHorario, thNoHorario, thAteHorario, thApartirHorario, thNoIntervalo, thNaoInformado
};
DFE_CODIGOS(TcteTipoHorarioIntervalo, TcteTipoHorarioIntervalo, {u"0", thSemHorario}, {u"1", thNoHorario},
            {u"2", thAteHorario}, {u"3", thApartirHorario}, {u"4", thNoIntervalo}, {u"N", thNaoInformado})

// ---- Cargo and its papers ------------------------------------------------------------------------------------------

enum class TcteTipoDocumento : quint8 { tdDeclaracao, tdDutoviario, tdCFeSAT, tdNFCe, tdOutros };
DFE_CODIGOS(TcteTipoDocumento, TcteTipoDocumento, {u"00", tdDeclaracao}, {u"10", tdDutoviario}, {u"59", tdCFeSAT},
            {u"65", tdNFCe}, {u"99", tdOutros})

enum class TcteTipoDocumentoAnterior : quint8 {
    daCTRC, daCTAC, daACT, daNF7, daNF27, daCAN, daCTMC, daATRE, daDTA, daCAI, daCCPI, daCA, daTIF, daBL, daOutros
};
DFE_CODIGOS(TcteTipoDocumentoAnterior, TcteTipoDocumentoAnterior, {u"00", daCTRC}, {u"01", daCTAC}, {u"02", daACT},
            {u"03", daNF7}, {u"04", daNF27}, {u"05", daCAN}, {u"06", daCTMC}, {u"07", daATRE}, {u"08", daDTA},
            {u"09", daCAI}, {u"10", daCCPI}, {u"11", daCA}, {u"12", daTIF}, {u"13", daBL}, {u"99", daOutros})

enum class TcteRspSeg : quint8 {
    rsRemetente, rsExpedidor, rsRecebedor, rsDestinatario, rsEmitenteCTe, rsTomadorServico
};
DFE_CODIGOS(TcteRspSeg, TcteRspSeg, {u"0", rsRemetente}, {u"1", rsExpedidor}, {u"2", rsRecebedor},
            {u"3", rsDestinatario}, {u"4", rsEmitenteCTe}, {u"5", rsTomadorServico})

enum class TpUniMed : quint8 { umKG, umKGG, umLitros, umTI, umUnidades };
DFE_CODIGOS(TpUniMed, TpUniMed, {u"1", umKG}, {u"2", umKGG}, {u"3", umLitros}, {u"4", umTI}, {u"5", umUnidades})

// ---- Modes of transport --------------------------------------------------------------------------------------------

enum class TcteLotacao : quint8 { ltNao, ltSim };
DFE_CODIGOS(TcteLotacao, TcteLotacao, {u"0", ltNao}, {u"1", ltSim})

enum class TcteTipoPropriedade : quint8 { tpProprio, tpTerceiro };
DFE_CODIGOS(TcteTipoPropriedade, TcteTipoPropriedade, {u"P", tpProprio}, {u"T", tpTerceiro})

enum class TcteTipoVeiculo : quint8 { tvTracao, tvReboque };
DFE_CODIGOS(TcteTipoVeiculo, TcteTipoVeiculo, {u"0", tvTracao}, {u"1", tvReboque})

enum class TcteDirecao : quint8 { drNorte, drLeste, drSul, drOeste };
DFE_CODIGOS(TcteDirecao, TcteDirecao, {u"N", drNorte}, {u"L", drLeste}, {u"S", drSul}, {u"O", drOeste})

enum class TcteTipoTrafego : quint8 { ttProprio, ttMutuo, ttRodoferroviario, ttRodoviario };
DFE_CODIGOS(TcteTipoTrafego, TcteTipoTrafego, {u"0", ttProprio}, {u"1", ttMutuo}, {u"2", ttRodoferroviario},
            {u"3", ttRodoviario})

enum class TcteTrafegoMutuo : quint8 { tmOrigem, tmDestino };
DFE_CODIGOS(TcteTrafegoMutuo, TcteTrafegoMutuo, {u"1", tmOrigem}, {u"2", tmDestino})

enum class TdfeindNegociavel : quint8 { inNaoNegociavel, inNegociavel };
DFE_CODIGOS(TdfeindNegociavel, TdfeindNegociavel, {u"0", inNaoNegociavel}, {u"1", inNegociavel})

// Handling of air cargo. Layouts before 3.00 have codes of their own, and fewer.
enum class TpInfManu : quint8 {
    imCEEAV, imAPCDEA, imSAC, imAPDENR, imAPQI, imGSR, imNR, imAPCC, imAAGA, imPI965, imPI966, imPI967, imPI968,
    imPI969, imPI970, imOUTRO
};
DFE_CODIGOS(TpInfManu, TpInfManu, {u"01", imCEEAV}, {u"02", imAPCDEA}, {u"03", imSAC}, {u"04", imAPDENR},
            {u"05", imAPQI}, {u"06", imGSR}, {u"07", imNR}, {u"08", imAPCC}, {u"09", imAAGA}, {u"10", imPI965},
            {u"11", imPI966}, {u"12", imPI967}, {u"13", imPI968}, {u"14", imPI969}, {u"15", imPI970}, {u"99", imOUTRO})
DFE_TABELA(TpInfManuCodigosV200, TpInfManu, {u"1", imCEEAV}, {u"2", imAPCDEA}, {u"3", imSAC}, {u"4", imAPDENR},
            {u"5", imAPQI}, {u"6", imGSR}, {u"7", imNR}, {u"8", imAPCC}, {u"9", imAAGA}, {u"99", imOUTRO})
inline QString TpInfManuParaCodigoV200(TpInfManu membro) { return textoFixo(TpInfManuCodigosV200::texto(membro)); }
inline TpInfManu CodigoParaTpInfManuV200(bool &ok, QStringView codigo)
{
    return TpInfManuCodigosV200::membro(ok, codigo);
}

// ---- CT-e OS and GTV-e ---------------------------------------------------------------------------------------------

enum class TtpFretamento : quint8 { tfNenhum, tfEventual, tpContinuo };
DFE_CODIGOS(TtpFretamento, TtpFretamento, {u"", tfNenhum}, {u"1", tfEventual}, {u"2", tpContinuo})

enum class TEspecie : quint8 { teNumerario, teCheque, teMoeda, teOutros };
DFE_CODIGOS(TEspecie, TEspecie, {u"1", teNumerario}, {u"2", teCheque}, {u"3", teMoeda}, {u"4", teOutros})

enum class TtpNumerario : quint8 { tnNacional, tnEstrangeiro };
DFE_CODIGOS(TtpNumerario, TtpNumerario, {u"1", tnNacional}, {u"2", tnEstrangeiro})

enum class TtpComp : quint8 { tcCustodia, tcEmbarque, tcTempodeespera, tcMalote, tcAdValorem, tcOutros };
DFE_CODIGOS(TtpComp, TtpComp, {u"1", tcCustodia}, {u"2", tcEmbarque}, {u"3", tcTempodeespera}, {u"4", tcMalote},
            {u"5", tcAdValorem}, {u"6", tcOutros})

// ---- Versions, models, services and schemas ------------------------------------------------------------------------

enum class TVersaoCTe : quint8 { ve200, ve300 };
DFE_CODIGOS(TVersaoCTe, TVersaoCTe, {u"2.00", ve200}, {u"3.00", ve300})
double TVersaoCTeParaNumero(TVersaoCTe versao);
TVersaoCTe NumeroParaTVersaoCTe(bool &ok, double numero);

enum class TModeloCTe : quint8 { moCTe, moCTeOS, moGTVe };
DFE_CODIGOS(TModeloCTe, TModeloCTe, {u"57", moCTe}, {u"64", moGTVe}, {u"67", moCTeOS})
QString TModeloCTeParaNome(TModeloCTe modelo); // "CTe", "CTeOS", "GTVe"

// What the component is busy with.
enum class TStatusBrCTe : quint8 {
    stCTeIdle, stCTeStatusServico, stCTeRecepcao, stCTeRetRecepcao, stCTeConsulta, stCTeCancelamento,
    stCTeInutilizacao, stCTeRecibo, stCTeCadastro, stCTeEmail, stCTeCCe, stCTeEvento, stCTeDistDFeInt,
    stCTeEnvioWebService
};

enum class TSchemaCTe : quint8 {
    schErro, schCTe, schCTeOS, schGTVe, schcancCTe, schInutCTe, schEventoCTe, schconsReciCTe, schconsSitCTe,
    schconsStatServCTe, schconsCad, schcteModalAereo, schcteModalAquaviario, schcteModalDutoviario,
    schcteModalFerroviario, schcteModalRodoviario, schcteMultiModal, schevEPECCTe, schevCancCTe, schevRegMultimodal,
    schevCCeCTe, schdistDFeInt, schcteModalRodoviarioOS, schevPrestDesacordo, schevGTV, schevCECTe, schevCancCECTe
};
QString TSchemaCTeParaCodigo(TSchemaCTe schema); // the schema file's name without version: "consSitCTe"

enum class TLayOutCTe : quint8 {
    LayCTeRecepcao, LayCTeRetRecepcao, LayCTeCancelamento, LayCTeInutilizacao, LayCTeConsulta, LayCTeStatusServico,
    LayCTeCadastro, LayCTeEvento, LayCTeEventoAN, LayCTeDistDFeInt, LayCTeRecepcaoOS, LayCTeRecepcaoSinc,
    LayCTeRecepcaoGTVe
};
QString TLayOutCTeParaServico(TLayOutCTe layout); // the name in the table of service addresses
TLayOutCTe ServicoParaTLayOutCTe(bool &ok, QStringView servico);
TSchemaCTe TLayOutCTeParaTSchemaCTe(TLayOutCTe layout); // what its message is checked against

// The events of a CT-e; the writing direction is TpEventoParaCodigo.
TdfeTpEvento CodigoParaTpEventoCTe(bool &ok, QStringView codigo);

} // namespace cte
