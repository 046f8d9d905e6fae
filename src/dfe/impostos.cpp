#include "dfe/impostos.h"

namespace {

DFE_TABELA(CSTICMSDescricoes, TdfeCSTIcms, {u"VAZIO", cstVazio}, {u"00 - TRIBUTAÇÃO NORMAL DO ICMS", cst00},
           {u"10 - TRIBUTAÇÃO COM COBRANÇA DO ICMS POR SUBST. TRIBUTÁRIA", cst10},
           {u"20 - TRIBUTAÇÃO COM REDUÇÃO DE BC DO ICMS", cst20},
           {u"30 - TRIBUTAÇÃO ISENTA E COM COBRANÇA DO ICMS POR SUBST. TRIBUTÁRIA", cst30},
           {u"40 - ICMS ISENÇÃO", cst40}, {u"41 - ICMS NÃO TRIBUTADO", cst41},
           {u"45 - ICMS ISENTO, NÃO TRIBUTADO OU DIFERIDO", cst45}, {u"50 - ICMS SUSPENSÃO", cst50},
           {u"51 - ICMS DIFERIDO", cst51}, {u"60 - ICMS COBRADO POR SUBSTITUIÇÃO TRIBUTÁRIA", cst60},
           {u"70 - TRIBUTAÇÃO COM REDUÇÃO DE BC E COBRANÇA DO ICMS POR SUBST. TRIBUTÁRIA", cst70},
           {u"80 - RESPONSABILIDADE DO RECOLHIMENTO DO ICMS ATRIBUÍDO AO TOMADOR OU 3° POR ST", cst80},
           {u"81 - ICMS DEVIDO À OUTRA UF", cst81}, {u"90 - ICMS OUTROS", cst90},
           {u"90 - ICMS DEVIDO À UF DE ORIGEM DA PRESTAÇÃO, QUANDO DIFERENTE DA UF DO EMITENTE", cstICMSOutraUF},
           {u"90 - SIMPLES NACIONAL", cstICMSSN},
           {u"10 - TRIBUTADA E COM COBRANÇA DO ICMS POR SUBSTITUIÇÃO TRIBUTÁRIA - PARTILHA", cstPart10},
           {u"90 - OUTROS - PARTILHA", cstPart90}, {u"41 - NÃO TRIBUTADO - REPASSE", cstRep41},
           {u"60 - COBRADO ANTERIORMENTE POR SUBSTITUIÇÃO TRIBUTÁRIA - REPASSE", cstRep60})

DFE_TABELA(CSTICMSIdTags, TdfeCSTIcms, {u"02", cst00}, {u"03", cst10}, {u"04", cst20}, {u"05", cst30}, {u"06", cst40},
           {u"06", cst41}, {u"06", cst50}, {u"07", cst51}, {u"08", cst60}, {u"09", cst70}, {u"10", cst80},
           {u"11", cst81}, {u"12", cst90}, {u"10a", cstPart10}, {u"10a", cstPart90}, {u"10b", cstRep41},
           {u"10b", cstRep60})

DFE_TABELA(CSOSNGrupos, TdfeCSOSNIcms, {u"101", csosn101}, {u"102", csosn102}, {u"102", csosn103}, {u"102", csosn300},
           {u"102", csosn400}, {u"201", csosn201}, {u"202", csosn202}, {u"202", csosn203}, {u"500", csosn500},
           {u"900", csosn900})
DFE_TABELA(CSOSNIdTags, TdfeCSOSNIcms, {u"10c", csosn101}, {u"10d", csosn102}, {u"10d", csosn103}, {u"10d", csosn300},
           {u"10d", csosn400}, {u"10e", csosn201}, {u"10f", csosn202}, {u"10f", csosn203}, {u"10g", csosn500},
           {u"10h", csosn900})

DFE_TABELA(IndProcDescricoes, TdfeIndicadorProcesso, {u"SEFAZ", ipSEFAZ}, {u"JUSTIÇA FEDERAL", ipJusticaFederal},
           {u"JUSTIÇA ESTADUAL", ipJusticaEstadual}, {u"SECEX / RFB", ipSecexRFB}, {u"OUTROS", ipOutros})

} // namespace

QString CSTICMSParaDescricao(TdfeCSTIcms membro) { return textoFixo(CSTICMSDescricoes::texto(membro)); }
QString CSTICMSParaIdTag(TdfeCSTIcms membro) { return textoFixo(CSTICMSIdTags::texto(membro)); }
QString CSOSNParaGrupoICMSSN(TdfeCSOSNIcms membro) { return textoFixo(CSOSNGrupos::texto(membro)); }
QString CSOSNParaIdTag(TdfeCSOSNIcms membro) { return textoFixo(CSOSNIdTags::texto(membro)); }
QString IndProcParaDescricao(TdfeIndicadorProcesso membro) { return textoFixo(IndProcDescricoes::texto(membro)); }
