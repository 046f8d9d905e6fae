// The choices that registers offer. What is written for each stands with the field (campos.h, E).
#pragma once

#include <QString>

// clang-format off: the codes stand side by side, as in the manuals

namespace Sped {

enum TBrIndMov { imComDados, imSemDados };
enum TBrIndPerfil { pfPerfilA, pfPerfilB, pfPerfilC, pfPerfilD, pfNenhum };
enum TBrIndAtiv { atIndustrial, atOutros };
enum TBrVersaoLeiauteSPEDFiscal
{
    vlVersao100, vlVersao101, vlVersao102, vlVersao103, vlVersao104, vlVersao105, vlVersao106, vlVersao107,
    vlVersao108, vlVersao109, vlVersao110, vlVersao111, vlVersao112, vlVersao113, vlVersao114, vlVersao115,
    vlVersao116, vlVersao117, vlVersao118, vlVersao119,
    vlSeguinte // which nobody knows yet
};
constexpr int anoDaVersao101 = 2008, ultimoAnoConhecido = anoDaVersao101 + vlSeguinte - 1 - vlVersao101;
// The layout that a file of that year must name: a new one each year. Later years get the last one that is known.
TBrVersaoLeiauteSPEDFiscal VersaoDoAno(int ano);
enum TBrCodFin { raOriginal, raSubstituto };
enum TBrTipoItem
{
    tiMercadoriaRevenda, tiMateriaPrima, tiEmbalagem, tiProdutoProcesso, tiProdutoAcabado, tiSubproduto,
    tiProdutoIntermediario, tiMaterialConsumo, tiAtivoImobilizado, tiServicos, tiOutrosInsumos, tiOutras
};
enum TBrIndOper { tpEntradaAquisicao, tpSaidaPrestacao };
enum TBrIndEmit { edEmissaoPropria, edTerceiros };
enum TBrIndPgto { tpVista, tpPrazo, tpOutros, tpSemPagamento, tpNenhum };
enum TBrIndFrt
{
    tfPorContaEmitente, tfPorContaDestinatario, tfPorContaTerceiros, tfProprioPorContaRemetente,
    tfProprioPorContaDestinatario, tfSemCobrancaFrete, tfNenhum
};
enum TBrTipoFreteRedespacho { frSemRedespacho, frPorContaEmitente, frPorContaDestinatario, frOutros, frNenhum };
enum TBrOrigemProcesso { opSefaz, opJusticaFederal, opJusticaEstadual, opSecexRFB, opOutros, opNenhum };
enum TBrIndOperST { toCombustiveisLubrificantes, toLeasingVeiculos };
enum TBrDoctoArrecada { daEstadualArrecadacao, daGNRE };
enum TBrTipoTransporte
{
    ttRodoviario, ttFerroviario, ttRodoFerroviario, ttAquaviario, ttDutoviario, ttAereo, ttOutros
};
enum TBrDoctoImporta { diImportacao, diSimplificadaImport };
enum TBrTipoTitulo { tcDuplicata, tcCheque, tcPromissoria, tcRecibo, tcOutros };
enum TBrIndMovFisica { mfSim, mfNao };
enum TBrApuracaoIPI { iaMensal, iaDecendial, iaNenhum };
enum TBrTipoBaseMedicamento
{
    bmCalcTabeladoSugerido, bmCalMargemAgregado, bmCalListNegativa, bmCalListaPositiva, bmCalListNeutra
};
enum TBrTipoProduto { tpSimilar, tpGenerico, tpMarca };
enum TBrTipoArmaFogo { tafPermitido, tafRestrito };
enum TBrIndVeicOper { tovVendaPConcess, tovFaturaDireta, tovVendaDireta, tovVendaDConcess, tovVendaOutros };
enum TBrIndRec { trPropria, trTerceiro };
enum TBrTipoVeiculo { tvEmbarcacao, tvEmpuradorRebocador };
enum TBrTipoNavegacao { tnInterior, tnCabotagem };
enum TBrCodSit
{
    sdRegular, sdExtempRegular, sdCancelado, sdCanceladoExtemp, sdDoctoDenegado, sdDoctoNumInutilizada,
    sdFiscalCompl, sdExtempCompl, sdRegimeEspecNEsp
};
enum TBrTipoTarifa { tipExp, tipEnc, tipCI, tipOutra };
enum TBrNaturezaFrete { nfNegociavel, nfNaoNegociavel };
enum TBrIndReceita
{
    recServicoPrestado, recCobrancaDebitos, recVendaMerc, recServicoPrePago, recOutrasProprias,
    recTerceiroCoFaturamento, recTerceiroOutras
};
enum TBrServicoPrestado { spTelefonia, spComunicacaoDados, spTVAssinatura, spAcessoInternet, spMultimidia, spOutros };
enum TBrMovimentoST { mstSemOperacaoST, mstComOperacaoST };
enum TBrTipoAjuste { ajDebito, ajCredito };
enum TBrOrigemDocto { odPorcessoJudicial, odProcessoAdminist, odPerDcomp, odDocumentoFiscal, odOutros };
enum TBrIndProp { piInformante, piInformanteNoTerceiro, piTerceiroNoInformante };
enum TBrTipoDocto { docDeclaracaoExportacao, docDeclaracaoSimplesExportacao, docDeclaracaoUnicaExportacao };
enum TBrExportacao { exDireta, exIndireta };
enum TBrIndTipoLeiaute { itlSimplificado, itlCompleto, itlRestritoSaldoEstoque };
enum TBrIndEstoque { estPropInformantePoder, estPropInformanteTerceiros, estPropTerceirosInformante };
enum TBrConhecEmbarque
{
    ceAWB, ceMAWB, ceHAWB, ceCOMAT, ceRExpressas, ceEtiqREspressas, ceHrExpressas, ceAV7, ceBL, ceMBL, ceHBL, ceCTR,
    ceDSIC, ceComatBL, ceRWB, ceHRWB, ceTifDta, ceCP2, ceNaoIATA, ceMNaoIATA, ceHNaoIATA, ceCOutros
};
enum TBrMedicao { medAnalogico, medDigital };
enum TBrMovimentoBens { mbcSI, mbcIM, mbcIA, mbcCI, mbcMC, mbcBA, mbcAT, mbcPE, mbcOT };
enum TBrGrupoTensao
{
    gtNenhum, gtA1, gtA2, gtA3, gtA3a, gtA4, gtAS, gtB107, gtB108, gtB209, gtB2Rural, gtB2Irrigacao, gtB3, gtB4a,
    gtB4b
};
enum TBrClasseConsumo
{
    ccComercial, ccConsumoProprio, ccIluminacaoPublica, ccIndustrial, ccPoderPublico, ccResidencial, ccRural,
    ccServicoPublico
};
enum TBrTpLigacao { tlNenhum, tlMonofasico, tlBifasico, tlTrifasico };
enum TBrDispositivo { cdaFormSeguranca, cdaFSDA, cdaNFe, cdaFormContinuo, cdaBlocos, cdaJogosSoltos };
enum TBrTpAssinante
{
    assNenhum, assComercialIndustrial, assPodrPublico, assResidencial, assPublico, assSemiPublico, assOutros
};
enum TBrMotInv
{
    miFinalPeriodo, miMudancaTributacao, miBaixaCadastral, miRegimePagamento, miDeterminacaoFiscos,
    miControleMercadoriaSujeitaST
};
enum TBrMovimentoDIFAL { mDifalSemOperacaoICMS, mDifalComOperacaoICMS };
enum TBrIndicadorDeducao { tidCompensacaoISS, tidBeneficioFiscal, tidDecisaoAdministrativa, tidOutros };
enum TBrIndicadorProcesso { tipSefin, tipJusticaFederal, tipJusticaEstadual, tipOutros };
enum TBrIndicadorObrigacao { tioISSProprio, tioISSSubstituto, tioISSUniprofissionais };
enum TBrFinalidadeEmissaoDocumentoEletronico { fedcNaoDefinida, fedcNormal, fedcSubstituicao, fedcNormalComAjuste };
enum TBrIndicadorDestinatarioAcessante
{
    iedaContribuinteICMS, iedaContribuinteIsentoInscricaoCadastroICMS, iedaNaoContribuinte
};
enum TBrFinEmissaoFaturaEletronica { ffcNaoDefinida, ffcNormal, ffcSubstituicao, ffcAjuste };
enum TBrTipoFaturamentoDocumentoEletronico { tfdeFaturamentoNormal, tfdeFaturamentoCentralizado, tfdeCofaturamento };
enum TBrIndicadorFormaPagto { fpgPrePago, fpgPosPago };

// Cancelled, denied, or a number that was never used.
constexpr bool semEfeito(TBrCodSit situacao) { return situacao >= sdCancelado && situacao <= sdDoctoNumInutilizada; }

// Tax situation codes by their place in the official lists.
QString CstIpiToStr(int posicao);
QString CstPisToStr(int posicao);
QString CstCofinsToStr(int posicao);

} // namespace Sped
