// How a service or an item is taxed: the codes of ICMS, IPI, PIS, COFINS and ISSQN.
#pragma once

#include "dfe/codigos.h"

// clang-format off: the codes stand side by side, as in the manuals

// ---- ICMS ---------------------------------------------------------------------------------------------------------

enum class TdfeCSTIcms : quint8 {
    cst00, cst10, cst20, cst30, cst40, cst41, cst45, cst50, cst51, cst60, cst70, cst80, cst81, cst90, cstPart10,
    cstPart90, cstRep41, cstVazio, cstICMSOutraUF, cstICMSSN, cstRep60
};

// Shared and transferred taxation is written with its plain two digits; only reading tells them apart.
DFE_TABELA(CSTICMSEscrita, TdfeCSTIcms, {u"", cstVazio}, {u"00", cst00}, {u"10", cst10}, {u"20", cst20}, {u"30", cst30},
           {u"40", cst40}, {u"41", cst41}, {u"45", cst45}, {u"50", cst50}, {u"51", cst51}, {u"60", cst60},
           {u"70", cst70}, {u"80", cst80}, {u"81", cst81}, {u"90", cst90}, {u"90", cstICMSOutraUF}, {u"SN", cstICMSSN},
           {u"10", cstPart10}, {u"90", cstPart90}, {u"41", cstRep41}, {u"60", cstRep60})
DFE_TABELA(CSTICMSLeitura, TdfeCSTIcms, {u"", cstVazio}, {u"00", cst00}, {u"10", cst10}, {u"20", cst20}, {u"30", cst30},
           {u"40", cst40}, {u"41", cst41}, {u"45", cst45}, {u"50", cst50}, {u"51", cst51}, {u"60", cst60},
           {u"70", cst70}, {u"80", cst80}, {u"81", cst81}, {u"90", cst90}, {u"91", cstICMSOutraUF}, {u"SN", cstICMSSN},
           {u"10part", cstPart10}, {u"90part", cstPart90}, {u"41rep", cstRep41}, {u"60rep", cstRep60})
DFE_CONVERSORES(CSTICMS, TdfeCSTIcms, CSTICMSEscrita, CSTICMSLeitura)

QString CSTICMSParaDescricao(TdfeCSTIcms membro); // "00 - TRIBUTAÇÃO NORMAL DO ICMS"
QString CSTICMSParaIdTag(TdfeCSTIcms membro);     // the identifier of its field in an invoice

// Issuers under the simplified regime.
enum class TdfeCSOSNIcms : quint8 {
    csosnVazio, csosn101, csosn102, csosn103, csosn201, csosn202, csosn203, csosn300, csosn400, csosn500, csosn900
};
DFE_CODIGOS(CSOSNIcms, TdfeCSOSNIcms, {u"", csosnVazio}, {u"101", csosn101}, {u"102", csosn102}, {u"103", csosn103},
            {u"201", csosn201}, {u"202", csosn202}, {u"203", csosn203}, {u"300", csosn300}, {u"400", csosn400},
            {u"500", csosn500}, {u"900", csosn900})
QString CSOSNParaGrupoICMSSN(TdfeCSOSNIcms membro); // the invoice group that carries it: "101" for ICMSSN101
QString CSOSNParaIdTag(TdfeCSOSNIcms membro);

// Where goods come from.
enum class TdfeOrigemMercadoria : quint8 {
    oeNacional, oeEstrangeiraImportacaoDireta, oeEstrangeiraAdquiridaBrasil, oeNacionalConteudoImportacaoSuperior40,
    oeNacionalProcessosBasicos, oeNacionalConteudoImportacaoInferiorIgual40, oeEstrangeiraImportacaoDiretaSemSimilar,
    oeEstrangeiraAdquiridaBrasilSemSimilar, oeNacionalConteudoImportacaoSuperior70, oeReservadoParaUsoFuturo, oeVazio
};
DFE_CODIGOS(Orig, TdfeOrigemMercadoria, {u"0", oeNacional}, {u"1", oeEstrangeiraImportacaoDireta},
            {u"2", oeEstrangeiraAdquiridaBrasil}, {u"3", oeNacionalConteudoImportacaoSuperior40},
            {u"4", oeNacionalProcessosBasicos}, {u"5", oeNacionalConteudoImportacaoInferiorIgual40},
            {u"6", oeEstrangeiraImportacaoDiretaSemSimilar}, {u"7", oeEstrangeiraAdquiridaBrasilSemSimilar},
            {u"8", oeNacionalConteudoImportacaoSuperior70}, {u"9", oeReservadoParaUsoFuturo}, {u"", oeVazio})

enum class TdfeDeterminacaoBaseIcms : quint8 {
    dbiMargemValorAgregado, dbiPauta, dbiPrecoTabelado, dbiValorOperacao, dbiNenhum
};
DFE_CODIGOS(ModBC, TdfeDeterminacaoBaseIcms, {u"0", dbiMargemValorAgregado}, {u"1", dbiPauta}, {u"2", dbiPrecoTabelado},
            {u"3", dbiValorOperacao}, {u"", dbiNenhum})

enum class TdfeDeterminacaoBaseIcmsST : quint8 {
    dbisPrecoTabelado, dbisListaNegativa, dbisListaPositiva, dbisListaNeutra, dbisMargemValorAgregado, dbisPauta,
    dbisValordaOperacao, naoInformado = 255
};
DFE_CODIGOS(ModBCST, TdfeDeterminacaoBaseIcmsST, {u"0", dbisPrecoTabelado}, {u"1", dbisListaNegativa},
            {u"2", dbisListaPositiva}, {u"3", dbisListaNeutra}, {u"4", dbisMargemValorAgregado}, {u"5", dbisPauta},
            {u"6", dbisValordaOperacao}, {u"", naoInformado})

enum class TdfeMotivoDesoneracaoICMS : quint8 {
    mdiTaxi, mdiDeficienteFisico, mdiProdutorAgropecuario, mdiFrotistaLocadora, mdiDiplomaticoConsular,
    mdiAmazoniaLivreComercio, mdiSuframa, mdiVendaOrgaosPublicos, mdiOutros, mdiDeficienteCondutor,
    mdiDeficienteNaoCondutor, mdiOrgaoFomento, mdiOlimpiadaRio2016, mdiSolicitadoFisco, naoInformado = 255
};
DFE_CODIGOS(MotDesICMS, TdfeMotivoDesoneracaoICMS, {u"1", mdiTaxi}, {u"2", mdiDeficienteFisico},
            {u"3", mdiProdutorAgropecuario}, {u"4", mdiFrotistaLocadora}, {u"5", mdiDiplomaticoConsular},
            {u"6", mdiAmazoniaLivreComercio}, {u"7", mdiSuframa}, {u"8", mdiVendaOrgaosPublicos}, {u"9", mdiOutros},
            {u"10", mdiDeficienteCondutor}, {u"11", mdiDeficienteNaoCondutor}, {u"12", mdiOrgaoFomento},
            {u"16", mdiOlimpiadaRio2016}, {u"90", mdiSolicitadoFisco}, {u"", naoInformado})

// ---- IPI, PIS, COFINS ---------------------------------------------------------------------------------------------

enum class TdfeCstIpi : quint8 {
    ipi00, ipi49, ipi50, ipi99, ipi01, ipi02, ipi03, ipi04, ipi05, ipi51, ipi52, ipi53, ipi54, ipi55
};
DFE_CODIGOS(CSTIPINFe, TdfeCstIpi, {u"00", ipi00}, {u"49", ipi49}, {u"50", ipi50}, {u"99", ipi99}, {u"01", ipi01},
            {u"02", ipi02}, {u"03", ipi03}, {u"04", ipi04}, {u"05", ipi05}, {u"51", ipi51}, {u"52", ipi52},
            {u"53", ipi53}, {u"54", ipi54}, {u"55", ipi55})

enum class TdfeCstPis : quint8 {
    pis01, pis02, pis03, pis04, pis05, pis06, pis07, pis08, pis09, pis49, pis50, pis51, pis52, pis53, pis54, pis55,
    pis56, pis60, pis61, pis62, pis63, pis64, pis65, pis66, pis67, pis70, pis71, pis72, pis73, pis74, pis75, pis98,
    pis99
};
DFE_CODIGOS(CSTPISNFe, TdfeCstPis, {u"01", pis01}, {u"02", pis02}, {u"03", pis03}, {u"04", pis04}, {u"05", pis05},
            {u"06", pis06}, {u"07", pis07}, {u"08", pis08}, {u"09", pis09}, {u"49", pis49}, {u"50", pis50},
            {u"51", pis51}, {u"52", pis52}, {u"53", pis53}, {u"54", pis54}, {u"55", pis55}, {u"56", pis56},
            {u"60", pis60}, {u"61", pis61}, {u"62", pis62}, {u"63", pis63}, {u"64", pis64}, {u"65", pis65},
            {u"66", pis66}, {u"67", pis67}, {u"70", pis70}, {u"71", pis71}, {u"72", pis72}, {u"73", pis73},
            {u"74", pis74}, {u"75", pis75}, {u"98", pis98}, {u"99", pis99})

enum class TdfeCstCofins : quint8 {
    cof01, cof02, cof03, cof04, cof05, cof06, cof07, cof08, cof09, cof49, cof50, cof51, cof52, cof53, cof54, cof55,
    cof56, cof60, cof61, cof62, cof63, cof64, cof65, cof66, cof67, cof70, cof71, cof72, cof73, cof74, cof75, cof98,
    cof99
};
DFE_CODIGOS(CSTCOFINSNFe, TdfeCstCofins, {u"01", cof01}, {u"02", cof02}, {u"03", cof03}, {u"04", cof04}, {u"05", cof05},
            {u"06", cof06}, {u"07", cof07}, {u"08", cof08}, {u"09", cof09}, {u"49", cof49}, {u"50", cof50},
            {u"51", cof51}, {u"52", cof52}, {u"53", cof53}, {u"54", cof54}, {u"55", cof55}, {u"56", cof56},
            {u"60", cof60}, {u"61", cof61}, {u"62", cof62}, {u"63", cof63}, {u"64", cof64}, {u"65", cof65},
            {u"66", cof66}, {u"67", cof67}, {u"70", cof70}, {u"71", cof71}, {u"72", cof72}, {u"73", cof73},
            {u"74", cof74}, {u"75", cof75}, {u"98", cof98}, {u"99", cof99})

enum class TIndSomaPISST : quint8 { ispNenhum, ispPISSTNaoCompoe, ispPISSTCompoe };
DFE_CODIGOS(IndSomaPISST, TIndSomaPISST, {u"", ispNenhum}, {u"0", ispPISSTNaoCompoe}, {u"1", ispPISSTCompoe})

enum class TIndSomaCOFINSST : quint8 { iscNenhum, iscCOFINSSTNaoCompoe, iscCOFINSSTCompoe };
DFE_CODIGOS(IndSomaCOFINSST, TIndSomaCOFINSST, {u"", iscNenhum}, {u"0", iscCOFINSSTNaoCompoe},
            {u"1", iscCOFINSSTCompoe})

// ---- ISSQN --------------------------------------------------------------------------------------------------------

enum class TdfeISSQNcSitTrib : quint8 {
    ISSQNcSitTribVazio, ISSQNcSitTribNORMAL, ISSQNcSitTribRETIDA, ISSQNcSitTribSUBSTITUTA, ISSQNcSitTribISENTA
};
DFE_CODIGOS(ISSQNcSitTrib, TdfeISSQNcSitTrib, {u"", ISSQNcSitTribVazio}, {u"N", ISSQNcSitTribNORMAL},
            {u"R", ISSQNcSitTribRETIDA}, {u"S", ISSQNcSitTribSUBSTITUTA}, {u"I", ISSQNcSitTribISENTA})

enum class TdfeRegTribISSQN : quint8 {
    RTISSMicroempresaMunicipal, RTISSEstimativa, RTISSSociedadeProfissionais, RTISSCooperativa, RTISSMEI, RTISSMEEPP,
    RTISSNenhum
};
DFE_CODIGOS(RegTribISSQN, TdfeRegTribISSQN, {u"0", RTISSNenhum}, {u"1", RTISSMicroempresaMunicipal},
            {u"2", RTISSEstimativa}, {u"3", RTISSSociedadeProfissionais}, {u"4", RTISSCooperativa}, {u"5", RTISSMEI},
            {u"6", RTISSMEEPP})

enum class TdfeindISS : quint8 {
    iiExigivel, iiNaoIncidencia, iiIsencao, iiExportacao, iiImunidade, iiExigSuspDecisaoJudicial, iiExigSuspProcessoAdm
};
DFE_CODIGOS(IndISS, TdfeindISS, {u"1", iiExigivel}, {u"2", iiNaoIncidencia}, {u"3", iiIsencao}, {u"4", iiExportacao},
            {u"5", iiImunidade}, {u"6", iiExigSuspDecisaoJudicial}, {u"7", iiExigSuspProcessoAdm})

enum class TdfeindIncentivo : quint8 { iiSim, iiNao };
DFE_CODIGOS(IndIncentivo, TdfeindIncentivo, {u"1", iiSim}, {u"2", iiNao})

// ---- The issuer and the totals ------------------------------------------------------------------------------------

// The CT-e has a tax regime of its own.
enum class TdfeCRT : quint8 { crtSimplesNacional, crtSimplesExcessoReceita, crtRegimeNormal };
DFE_CODIGOS(CRT, TdfeCRT, {u"", crtRegimeNormal}, {u"1", crtSimplesNacional}, {u"2", crtSimplesExcessoReceita},
            {u"3", crtRegimeNormal})

enum class TdfeIndicadorTotal : quint8 { itSomaTotalNFe, itNaoSomaTotalNFe };
DFE_CODIGOS(IndTot, TdfeIndicadorTotal, {u"0", itNaoSomaTotalNFe}, {u"1", itSomaTotalNFe})

enum class TdfeECFModRef : quint8 { ECFModRefVazio, ECFModRef2B, ECFModRef2C, ECFModRef2D };
DFE_CODIGOS(ECFModRef, TdfeECFModRef, {u"", ECFModRefVazio}, {u"2B", ECFModRef2B}, {u"2C", ECFModRef2C},
            {u"2D", ECFModRef2D})

enum class TdfeIndicadorProcesso : quint8 { ipSEFAZ, ipJusticaFederal, ipJusticaEstadual, ipSecexRFB, ipOutros };
DFE_CODIGOS(IndProc, TdfeIndicadorProcesso, {u"0", ipSEFAZ}, {u"1", ipJusticaFederal}, {u"2", ipJusticaEstadual},
            {u"3", ipSecexRFB}, {u"9", ipOutros})
QString IndProcParaDescricao(TdfeIndicadorProcesso membro); // "JUSTIÇA FEDERAL"
