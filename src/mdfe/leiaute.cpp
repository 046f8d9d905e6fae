#include "mdfe/leiaute.h"

namespace mdfe {

using enum TModalMDFe;
using enum TTpEmitenteMDFe;

void LeiauteMDFe::infMDFe()
{
    ide();
    emitente();
    infModal();
    infDoc();
    if (v3()) {
        seg();
        prodPred();
    }
    tot();
    for (auto &lacre : lista("lacres", "#076", MDFe.lacres, "990", "Grupo de lacres"))
        campo(tcStr, "#077", "nLacre", 1, 60, 1, lacre.nLacre, "Número dos Lacres");
    autXML(140, MDFe.autXML);
    infAdic();
    infRespTec(MDFe.infRespTec, v3());
}

// ---- Identification and issuer -------------------------------------------------------------------------------------

void LeiauteMDFe::ide()
{
    const auto g = grupo("ide", "#004");
    if (!g) return;
    TIde &ide = MDFe.Ide;
    campo(tcInt, "#005", "cUF", 2, 2, 1, ide.cUF, "Código da UF (Unidade da Federação)");
    alerta("#005", "cUF", "Código da UF (Unidade da Federação)", CodigoUFValido(ide.cUF));
    campo(tcStr, "#006", "tpAmb", 1, 1, 1, ide.tpAmb, "Identificação do Ambiente");
    campo(tcStr, "#007", "tpEmit", 1, 1, 1, ide.tpEmit, "Tipo do Emitente");
    if (v3() && se(ide.tpTransp != TTransportadorMDFe::ttNenhum))
        campo(tcStr, "#007", "tpTransp", 1, 1, 0, ide.tpTransp, "Tipo de Transportador");
    campo(tcInt, "#008", "mod", 2, 2, 1, ide.modelo, "Modelo");
    campo(tcInt, "#009", "serie", 1, 3, 1, ide.serie, "Série do Documento Fiscal");
    campo(tcInt, "#010", "nMDF", 1, 9, 1, ide.nMDF, "Número do Manifesto");
    campo(tcInt, "#011", "cMDF", 8, 8, 1, ide.cMDF, "Código numérico que compõe a Chave de Acesso");
    campo(tcInt, "#012", "cDV", 1, 1, 1, ide.cDV, "Dígito Verificador");
    campo(tcStr, "#013", "modal", 1, 1, 1, ide.modal, "Tipo de Modal");
    dataHora("#014", "dhEmi", ide.dhEmi, "Data de emissão");
    campo(tcStr, "#015", "tpEmis", 1, 1, 1, ide.tpEmis, "Forma de Emissão do DF-e");
    campo(tcStr, "#016", "procEmi", 1, 1, 1, ide.procEmi, "Processo de emissão do DF-e");
    campo(tcStr, "#017", "verProc", 1, 20, 1, ide.verProc, "Versão do Processo de emissão do DF-e");
    uf("#018", "UFIni", ide.UFIni);
    uf("#019", "UFFim", ide.UFFim);
    for (auto &municipio : lista("infMunCarrega", "#020", ide.infMunCarrega, "50")) {
        campo(tcInt, "#021", "cMunCarrega", 7, 7, 1, municipio.cMunCarrega, "Código do Município de Carregamento");
        campo(tcStr, "#022", "xMunCarrega", 2, 60, 1, municipio.xMunCarrega, "Nome do Município de Carregamento");
    }
    for (auto &estado : lista("infPercurso", "#023", ide.infPercurso, "25"))
        campo(tcStr, "#024", "UFPer", 2, 2, 1, estado.UFPer, "Sigla da UF do percurso do veículo");
    if (se(ide.dhIniViagem.isValid()))
        dataHora("#024a", "dhIniViagem", ide.dhIniViagem, "Data e Hora previstas de Início da Viagem");
    if (desde3()) {
        indicador("#027", "indCanalVerde", ide.indCanalVerde, "Indicador de Canal Verde");
        indicador("#028", "indCarregaPosterior", ide.indCarregaPosterior, "Indicador de Carregamento Posterior");
    }
}

void LeiauteMDFe::emitente()
{
    const auto g = grupo("emit", "#025");
    if (!g) return;
    Temit &emitente = MDFe.emit_;
    cnpjCpf("#026", "026a", emitente.CNPJCPF);
    ieDigitos("#027", emitente.IE, emitente.enderEmit.UF);
    campo(tcStr, "#028", "xNome", 2, 60, 1, emitente.xNome, "Razão Social ou Nome");
    campo(tcStr, "#029", "xFant", 1, 60, 0, emitente.xFant, "Nome de Fantasia");
    endereco("enderEmit", 30, emitente.enderEmit);
}

// ---- The documents carried -----------------------------------------------------------------------------------------

// A carrier lists bills of lading; who carries its own goods, or issues a globalised CT-e, lists invoices.
void LeiauteMDFe::infDoc()
{
    const auto g = grupo("infDoc", "#040");
    if (!g) return;
    for (auto &municipio : lista("infMunDescarga", "#045", MDFe.infDoc.infMunDescarga, "1000")) {
        campo(tcInt, "#046", "cMunDescarga", 7, 7, 1, municipio.cMunDescarga, "Código do Município");
        alerta("#045", "cMunDescarga", "Código do Município", MunicipioValido(municipio.cMunDescarga));
        campo(tcStr, "#046", "xMunDescarga", 2, 60, 1, municipio.xMunDescarga, "Nome do Município");
        if (se(MDFe.Ide.tpEmit == teTransportadora)) conhecimentos(municipio);
        if (se(MDFe.Ide.tpEmit != teTransportadora)) notas(municipio);
        if (se(modal(moAquaviario))) manifestos(municipio);
    }
}

void LeiauteMDFe::conhecimentos(TinfMunDescargaCollectionItem &municipio)
{
    for (auto &cte : lista("infCTe", "#048", municipio.infCTe, "10000")) {
        const char *descricao = "Chave de acesso do CT-e referenciado";
        chave(tcEsp, "#049", "chCTe", 1, cte.chCTe, descricao, descricao);
        campo(tcStr, "#050", "SegCodBarra", 36, 36, 0, cte.SegCodBarra, "Segundo código de barras");
        carga(cte, "#89");
        TinfEntregaParcial &parcial = cte.infEntregaParcial;
        const bool comParcial = modal(moAereo) && parcial != TinfEntregaParcial();
        if (!v3()) continue;
        if (auto g = grupo("infEntregaParcial", "#96", comParcial)) {
            campo(tcDe4, "#97", "qtdTotal", 1, 15, 1, parcial.qtdTotal, "Quantidade Total");
            campo(tcDe4, "#98", "qtdParcial", 1, 15, 1, parcial.qtdParcial, "Quantidade Parcial");
        }
    }
    for (auto &ct : lista("infCT", "#051", municipio.infCT, "10000")) {
        campo(tcStr, "#052", "nCT", 1, 20, 1, ct.nCT, "Número do CT");
        campo(tcInt, "#053", "serie", 1, 3, 1, ct.serie, "Série do Documento Fiscal");
        campo(tcInt, "#054", "subser", 1, 2, 1, ct.subser, "Subsérie do CT");
        campo(tcDat, "#055", "dEmi", 10, 10, 1, ct.dEmi, "Data de emissão");
        campo(tcDe2, "#056", "vCarga", 1, 15, 1, ct.vCarga, "Valor do documento");
        unidadesDeTransporte(51, ct.infUnidTransp);
    }
}

void LeiauteMDFe::notas(TinfMunDescargaCollectionItem &municipio)
{
    for (auto &nfe : lista("infNFe", "#057", municipio.infNFe, "10000")) {
        chave(tcEsp, "#058", "chNFe", 1, nfe.chNFe, "Chave de acesso das NF-e referenciadas");
        campo(tcStr, "#059", "SegCodBarra", 36, 36, 0, nfe.SegCodBarra, "Segundo código de barras");
        carga(nfe, "#369");
    }
    for (auto &nf : lista("infNF", "#060", municipio.infNF, "10000")) {
        cnpj("#061", nf.CNPJ);
        campo(tcStr, "#062", "UF", 2, 2, 1, nf.UF, "Sigla da UF");
        campo(tcStr, "#063", "nNF", 1, 20, 1, nf.nNF, "Número do Documento Fiscal");
        campo(tcInt, "#064", "serie", 1, 3, 1, nf.serie, "Série do Documento Fiscal");
        campo(tcDat, "#065", "dEmi", 10, 10, 1, nf.dEmi, "Data de emissão");
        campo(tcDe2, "#066", "vNF", 1, 15, 1, nf.vNF, "Valor do documento");
        // As text, so that a number that is too short is reported and not filled up with zeros.
        if (se(nf.PIN != 0)) campo(tcStr, "#067", "PIN", 2, 9, 0, nf.PIN, "PIN SUFRAMA");
        unidadesDeTransporte(51, nf.infUnidTransp);
    }
}

void LeiauteMDFe::manifestos(TinfMunDescargaCollectionItem &municipio)
{
    for (auto &manifesto : lista("infMDFeTransp", "#057", municipio.infMDFeTransp, "10000")) {
        const char *descricao = "Chave de acesso do MDF-e transportado";
        chave(tcEsp, "#058", "chMDFe", 1, manifesto.chMDFe, descricao, descricao);
        carga(manifesto, "#369");
    }
}

// What follows the key of every electronic document.
template <class Documento> void LeiauteMDFe::carga(Documento &documento, QAnyStringView idDoLimite)
{
    if (v3()) campo(tcStr, "#050", "indReentrega", 1, 1, 0, documento.indReentrega, "Indicador de reentrega");
    unidadesDeTransporte(51, documento.infUnidTransp);
    if (!v3()) return;
    for (auto &produto : lista("peri", "#89", documento.peri)) produtoPerigoso(90, produto);
    maximo("990", documento.peri.size(), idDoLimite, "peri", {});
}

// ---- Insurance, product, totals ------------------------------------------------------------------------------------

void LeiauteMDFe::seg()
{
    for (auto &seguro : lista("seg", "#118", MDFe.seg, "990", "Informações de seguro da carga")) {
        if (auto g = grupo("infResp", "#119")) {
            campo(tcStr, "#120", "respSeg", 1, 1, 1, seguro.respSeg, "Responsável pelo Seguro");
            if (lendo()) cnpjCpf({}, {}, seguro.CNPJCPF);
            else if (seguro.respSeg == TRspSegMDFe::rsTomadorServico)
                gerador().wCampoCNPJCPF("#121", "#122", seguro.CNPJCPF, false);
        }
        const bool exigida = MDFe.Ide.tpEmit != teTranspCargaPropria;
        if (auto g = grupo("infSeg", "#123", exigida || (!seguro.xSeg.isEmpty() && !seguro.CNPJ.isEmpty()))) {
            campo(tcStr, "#124", "xSeg", 1, 30, 1, seguro.xSeg, "Nome da Seguradora");
            cnpj("#125", seguro.CNPJ);
        }
        campo(tcStr, "#126", "nApol", 1, 20, 0, seguro.nApol, "Número da Apólice");
        averbacoes(seguro.aver);
    }
}

// One field each, without a group around it.
void LeiauteMDFe::averbacoes(TAverCollection &averbacoes)
{
    if (lendo()) {
        for (const QString &numero : textos("nAver")) averbacoes.push_back({numero});
        return;
    }
    for (auto &averbacao : averbacoes) campo(tcStr, "#127", "nAver", 1, 40, 0, averbacao.nAver, "Número da Averbação");
    maximo("990", averbacoes.size(), "#369", "nAver", {});
}

void LeiauteMDFe::prodPred()
{
    TprodPred &produto = MDFe.prodPred;
    const auto g = grupo("prodPred", "#", !produto.xProd.isEmpty());
    if (!g) return;
    campo(tcStr, "#", "tpCarga", 2, 2, 1, produto.tpCarga, "Tipo de Carga");
    campo(tcStr, "#", "xProd", 1, 120, 1, produto.xProd, "Descrição do Produto ou Serviço");
    campo(tcStr, "#", "cEAN", 0, 14, 0, produto.cEAN, "Código de Barra do Item");
    campo(tcStr, "#", "NCM", 2, 8, 0, produto.NCM, "Código NCM");
    const bool lotacao = produto.infLocalCarrega != TinfLocal() || produto.infLocalDescarrega != TinfLocal();
    if (auto g = grupo("infLotacao", "#", lotacao)) {
        local("infLocalCarrega", produto.infLocalCarrega);
        local("infLocalDescarrega", produto.infLocalDescarrega);
    }
}

void LeiauteMDFe::local(const char *tag, TinfLocal &local)
{
    const auto g = grupo(tag, "#");
    if (!g) return;
    if (se(local.CEP > 0)) campo(tcInt, "#", "CEP", 8, 8, 1, local.CEP, "CEP");
    if (se(local.CEP <= 0 && (local.latitude != 0 || local.longitude != 0))) {
        campo(tcDe6, "#", "latitude", 1, 10, 1, local.latitude, "Latitude");
        campo(tcDe6, "#", "longitude", 1, 11, 1, local.longitude, "Longitude");
    }
}

void LeiauteMDFe::tot()
{
    const auto g = grupo("tot", "#068");
    if (!g) return;
    Ttot &tot = MDFe.tot;
    campo(tcInt, "#069", "qCTe", 1, 4, 0, tot.qCTe, "Quantidade total de CT-e relacionados no Manifesto");
    campo(tcInt, "#070", "qCT", 1, 4, 0, tot.qCT, "Quantidade total de CT relacionados no Manifesto");
    campo(tcInt, "#071", "qNFe", 1, 4, 0, tot.qNFe, "Quantidade total de NF-e relacionados no Manifesto");
    campo(tcInt, "#072", "qNF", 1, 4, 0, tot.qNF, "Quantidade total de NF relacionados no Manifesto");
    campo(tcInt, "#072", "qMDFe", 1, 4, 0, tot.qMDFe, "Quantidade total de MDF-e relacionados no Manifesto");
    campo(tcDe2, "#073", "vCarga", 1, 15, 1, tot.vCarga, "Valor do documento");
    campo(tcStr, "#074", "cUnid", 2, 2, 1, tot.cUnid, "Código da unidade de medida");
    campo(tcDe4, "#075", "qCarga", 1, 15, 1, tot.qCarga, "Peso Bruto Total da Carga / Mercadoria Transportada");
}

void LeiauteMDFe::infAdic()
{
    TinfAdic &adicional = MDFe.infAdic;
    const auto g = grupo("infAdic", "#078", !adicional.infAdFisco.isEmpty() || !adicional.infCpl.isEmpty());
    if (!g) return;
    campo(tcStr, "#079", "infAdFisco", 1, 2000, 0, adicional.infAdFisco,
          "Informações adicionais de interesse do Fisco");
    campo(tcStr, "#080", "infCpl", 1, 2000, 0, adicional.infCpl,
          "Informações complementares de interesse do contribuinte");
}

} // namespace mdfe
