// The coded fields of the MDF-e, and the names by which its services, schemas and versions go.
#pragma once

#include "dfe/conversao.h"
#include "dfe/eventos.h"

// clang-format off: the codes stand side by side, as in the manuals

// A table of codes (dfe/codigos.h) with the two converters under this family's names: NomeToStr and StrToNome.
#define MDFE_CODIGOS(Nome, Enum, ...)                                                                                  \
    DFE_CODIGOS(Nome, Enum, __VA_ARGS__)                                                                               \
    inline QString Nome##ToStr(Enum membro) { return Nome##ParaCodigo(membro); }                                       \
    inline Enum StrTo##Nome(bool &ok, QStringView texto) { return CodigoPara##Nome(ok, texto); }

namespace mdfe {

inline constexpr QStringView espacoDeNomes = u"http://www.portalfiscal.inf.br/mdfe";

// ---- The document --------------------------------------------------------------------------------------------------

enum class TTpEmitenteMDFe : quint8 { teTransportadora, teTranspCargaPropria, teTranspCTeGlobalizado };
MDFE_CODIGOS(TpEmitente, TTpEmitenteMDFe, {u"1", teTransportadora}, {u"2", teTranspCargaPropria},
             {u"3", teTranspCTeGlobalizado})

enum class TModalMDFe : quint8 { moRodoviario, moAereo, moAquaviario, moFerroviario };
MDFE_CODIGOS(Modal, TModalMDFe, {u"1", moRodoviario}, {u"2", moAereo}, {u"3", moAquaviario}, {u"4", moFerroviario})

enum class TTransportadorMDFe : quint8 { ttNenhum, ttETC, ttTAC, ttCTC };
MDFE_CODIGOS(TTransportador, TTransportadorMDFe, {u"0", ttNenhum}, {u"1", ttETC}, {u"2", ttTAC}, {u"3", ttCTC})

enum class TRspSegMDFe : quint8 { rsEmitente, rsTomadorServico };
MDFE_CODIGOS(RspSeguroMDFe, TRspSegMDFe, {u"1", rsEmitente}, {u"2", rsTomadorServico})
QString RspSeguroMDFeToStrText(TRspSegMDFe responsavel); // as it is printed

enum class TCarga : quint8 {
    tcGranelSolido, tcGranelLiquido, tcFrigorificada, tcConteinerizada, tcCargaGeral, tcNeogranel,
    tcPerigosaGranelSolido, tcPerigosaGranelLiquido, tcPerigosaCargaFrigorificada, tcPerigosaConteinerizada,
    tcPerigosaCargaGeral
};
MDFE_CODIGOS(TCarga, TCarga, {u"01", tcGranelSolido}, {u"02", tcGranelLiquido}, {u"03", tcFrigorificada},
             {u"04", tcConteinerizada}, {u"05", tcCargaGeral}, {u"06", tcNeogranel}, {u"07", tcPerigosaGranelSolido},
             {u"08", tcPerigosaGranelLiquido}, {u"09", tcPerigosaCargaFrigorificada},
             {u"10", tcPerigosaConteinerizada}, {u"11", tcPerigosaCargaGeral})

// ---- Tolls and the payment of the freight --------------------------------------------------------------------------

enum class TtpValePed : quint8 { tvpNenhum, tvpTAG, tvpCupom, tvpCartao };
MDFE_CODIGOS(TtpValePed, TtpValePed, {u"", tvpNenhum}, {u"01", tvpTAG}, {u"02", tvpCupom}, {u"03", tvpCartao})

enum class TcategCombVeic : quint8 {
    tcNenhum, tcVeicCom2Eixos, tcVeicCom3Eixos, tcVeicCom4Eixos, tcVeicCom5Eixos, tcVeicCom6Eixos, tcVeicCom7Eixos,
    tcVeicCom8Eixos, tcVeicCom9Eixos, tcVeicCom10Eixos, tcVeicComAcima10Eixos
};
MDFE_CODIGOS(TcategCombVeic, TcategCombVeic, {u"", tcNenhum}, {u"02", tcVeicCom2Eixos}, {u"04", tcVeicCom3Eixos},
             {u"06", tcVeicCom4Eixos}, {u"07", tcVeicCom5Eixos}, {u"08", tcVeicCom6Eixos}, {u"10", tcVeicCom7Eixos},
             {u"11", tcVeicCom8Eixos}, {u"12", tcVeicCom9Eixos}, {u"13", tcVeicCom10Eixos},
             {u"14", tcVeicComAcima10Eixos})

enum class TIndPag : quint8 { ipVista, ipPrazo };
MDFE_CODIGOS(TIndPag, TIndPag, {u"0", ipVista}, {u"1", ipPrazo})

enum class TComp : quint8 { tcValePedagio, tcImpostos, tcDespesas, tcFrete, tcOutros };
MDFE_CODIGOS(TComp, TComp, {u"01", tcValePedagio}, {u"02", tcImpostos}, {u"03", tcDespesas}, {u"04", tcFrete},
             {u"99", tcOutros})

enum class TtpAntecip : quint8 {
    taNenhum, taNaoPermiteAntecipar, taPermiteAntecipar, taPermiteAnteciparComConfirmacao
};
MDFE_CODIGOS(TtpAntecip, TtpAntecip, {u"", taNenhum}, {u"0", taNaoPermiteAntecipar}, {u"1", taPermiteAntecipar},
             {u"2", taPermiteAnteciparComConfirmacao})

// High performance is "1" or nothing.
QString IndAltoDesempToStr(TIndicador indicador);
TIndicador StrToIndAltoDesemp(bool &ok, QStringView texto);

// ---- Versions, services and schemas --------------------------------------------------------------------------------

enum class TVersaoMDFe : quint8 { ve100, ve300 };
MDFE_CODIGOS(VersaoMDFe, TVersaoMDFe, {u"1.00", ve100}, {u"3.00", ve300})
double VersaoMDFeToDbl(TVersaoMDFe versao);
TVersaoMDFe DblToVersaoMDFe(bool &ok, double numero);
QString GetVersaoModalMDFe(TVersaoMDFe versao, TModalMDFe modal);

// What the component is busy with.
enum class TStatusBrMDFe : quint8 {
    stMDFeIdle, stMDFeStatusServico, stMDFeRecepcao, stMDFeRetRecepcao, stMDFeConsulta, stMDFeRecibo, stMDFeEmail,
    stMDFeEvento, stMDFeDistDFeInt, stMDFeEnvioWebService
};

enum class TSchemaMDFe : quint8 {
    schErro, schMDFe, schEventoMDFe, schconsReciMDFe, schconsSitMDFe, schconsStatServMDFe, schmdfeModalAereo,
    schmdfeModalAquaviario, schmdfeModalFerroviario, schmdfeModalRodoviario, schevCancMDFe, schevEncMDFe,
    schevIncCondutorMDFe, schdistDFeInt, schconsMDFeNaoEnc, schevInclusaoDFeMDFe, schevPagtoOperMDFe,
    schevConfirmaServMDFe, schevAlteracaoPagtoServMDFe
};
QString SchemaMDFeToStr(TSchemaMDFe schema); // the schema file's name without version: "consSitMDFe"

enum class TLayOutMDFe : quint8 {
    LayMDFeRecepcao, LayMDFeRetRecepcao, LayMDFeConsulta, LayMDFeStatusServico, LayMDFeEvento, LayMDFeConsNaoEnc,
    LayMDFeDistDFeInt, LayMDFeRecepcaoSinc
};
QString LayOutToServico(TLayOutMDFe layout); // the name in the table of service addresses
TLayOutMDFe ServicoToLayOut(bool &ok, QStringView servico);
TSchemaMDFe LayOutToSchema(TLayOutMDFe layout); // what its message is checked against

// The events of an MDF-e; the writing direction is TpEventoParaCodigo. Registered under "MDFe" as the program starts.
TdfeTpEvento StrToTpEventoMDFe(bool &ok, QStringView codigo);

} // namespace mdfe
