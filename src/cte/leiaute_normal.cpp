#include "cte/leiaute.h"

#include "dfe/excecao.h"

namespace cte {

using enum TcteTipoCTe;
using enum TcteTipoServico;

void LeiauteCTe::infCTeNorm()
{
    const TIde &ide = CTe.ide;
    TInfCTeNorm &norm = CTe.infCTeNorm;
    const auto g = grupo("infCTeNorm", "#252", ide.tpCTe == tcNormal || ide.tpCTe == tcSubstituto);
    if (!g) return;

    if (v3() && modelo(67)) {
        infServico();
        infDocRef();
        seg();
    } else {
        infCarga();
        if (auto g = grupo("infDoc", "#261", ide.tpServ != tsIntermediario && ide.tpServ != tsMultimodal)) documentos();
        docAnt();
        if (se(!v3())) seg();
    }

    const bool comModalOS = ide.modal == TcteModal::mdRodoviario && ide.tpServ != tsTranspValores;
    if (se(modelo(57) || comModalOS)) infModal();

    if (!modelo(67)) {
        if (!v3()) peri();
        veicNovos();
        cobr();
        infCteSub();
        if (auto g = grupo("infGlobalizado", "#386", v3() && cheio(norm.infGlobalizado.xObs)))
            campo(tcStr, "#387", "xObs", 15, 256, 1, norm.infGlobalizado.xObs, "Observações Gerais");
        infServVinc();
    } else {
        infCteSub();
        if (se(ide.tpServ == tsTranspValores)) chave(tcEsp, "#", "refCTeCanc", 0, norm.refCTeCanc, "Chave do CT-e");
        cobr();
        infGTVe();
    }
}

// ---- Cargo and the papers it travels with --------------------------------------------------------------------------

void LeiauteCTe::infCarga()
{
    TInfCarga &carga = CTe.infCTeNorm.infCarga;
    const auto g = grupo("infCarga", "#253");
    if (!g) return;
    campo(tcDe2, "#254", "vCarga", 1, 15, 1, carga.vCarga, "Valor total da mercadoria");
    campo(tcStr, "#255", "proPred", 1, 60, 1, carga.proPred, "Produto predominante");
    campo(tcStr, "#256", "xOutCat", 1, 30, 0, carga.xOutCat, "Outras características da carga");
    for (auto &medida : lista("infQ", "#257", carga.infQ, "990", "Informações de quantidades da Carga")) {
        unidadeDeMedida(medida.cUnid);
        campo(tcStr, "#259", "tpMed", 1, 20, 1, medida.tpMed, "Tipo da Medida");
        campo(tcDe4, "#260", "qCarga", 1, 15, 1, medida.qCarga, "Quantidade");
    }
    if (v3()) campo(tcDe2, "#250", "vCargaAverb", 1, 15, 0, carga.vCargaAverb, "Valor total da mercadoria");
}

// An unknown unit would change the quantity, so reading refuses it.
void LeiauteCTe::unidadeDeMedida(TUnidMed &unidade)
{
    if (!lendo()) return campo(tcStr, "#258", "cUnid", 2, 2, 1, unidade, "Código da unidade de medida");
    int codigo;
    exigir("cUnid", codigo);
    if (codigo < 0 || codigo > int(TUnidMed::uMMBTU))
        throw EBrCTeException(QStringLiteral("Tag <cUnid> com conteúdo inválido. %1").arg(codigo));
    unidade = TUnidMed(codigo);
}

void LeiauteCTe::documentos()
{
    TInfDoc &doc = CTe.infCTeNorm.infDoc;
    for (auto &nf : lista("infNF", "#262", doc.infNF, "990", "Informações da Nota Fiscal")) {
        campo(tcStr, "#263", "nRoma", 1, 20, 0, nf.nRoma, "Número do Romaneio");
        campo(tcStr, "#264", "nPed", 1, 20, 0, nf.nPed, "Número do Pedido");
        campo(tcStr, "#265", "mod", 2, 2, 1, nf.modelo, "Modelo");
        campo(tcStr, "#266", "serie", 1, 3, 1, nf.serie, "Série do Documento Fiscal");
        digitos(tcEsp, "#267", "nDoc", 1, 20, 1, nf.nDoc, "Número da Nota Fiscal");
        campo(tcDat, "#268", "dEmi", 10, 10, 1, nf.dEmi, "Data de emissão");
        campo(tcDe2, "#269", "vBC", 1, 15, 1, nf.vBC, "BC do ICMS");
        campo(tcDe2, "#270", "vICMS", 1, 15, 1, nf.vICMS, "Valor do ICMS");
        campo(tcDe2, "#271", "vBCST", 1, 15, 1, nf.vBCST, "Valor da BC do ICMS ST");
        campo(tcDe2, "#272", "vST", 1, 15, 1, nf.vST, "Valor Total do ICMS Substituição Tributária");
        campo(tcDe2, "#273", "vProd", 1, 15, 1, nf.vProd, "Valor Total Bruto dos Produtos ou Serviços");
        campo(tcDe2, "#274", "vNF", 1, 15, 1, nf.vNF, "Valor Total do DF-e");
        campo(tcInt, "#275", "nCFOP", 4, 4, 1, nf.nCFOP, "CFOP");
        campo(tcDe3, "#276", "nPeso", 1, 15, 0, nf.nPeso, "Peso");
        suframa("#277", "PIN", 2, nf.PIN);
        campo(tcDat, "#278", "dPrev", 10, 10, 0, nf.dPrev, "Data prevista de entrega");
        unidades(279, nf);
    }
    for (auto &nfe : lista("infNFe", "#297", doc.infNFe, "990", "Informações da Nota Fiscal Eletrônica")) {
        chave(tcEsp, "#298", "chave", 1, nfe.chave, "Chave de acesso das NF-e referenciadas");
        suframa("#299", "PIN", 2, nfe.PIN);
        campo(tcDat, "#300", "dPrev", 10, 10, 0, nfe.dPrev, "Data prevista de entrega");
        unidades(301, nfe);
    }
    for (auto &outro : lista("infOutros", "#319", doc.infOutros, "990", "Informações dos demais documentos")) {
        campo(tcStr, "#320", "tpDoc", 2, 2, 1, outro.tpDoc, "Tipo de documento originário");
        campo(tcStr, "#321", "descOutros", 1, 100, 0, outro.descOutros, "Descrição");
        campo(tcStr, "#322", "nDoc", 1, 20, 0, outro.nDoc, "Número");
        campo(tcDat, "#323", "dEmi", 10, 10, 0, outro.dEmi, "Data de emissão");
        campo(tcDe2, "#324", "vDocFisc", 1, 15, 0, outro.vDocFisc, "Valor do documento");
        campo(tcDat, "#325", "dPrev", 10, 10, 0, outro.dPrev, "Data prevista de entrega");
        unidades(326, outro);
    }
}

// The vehicles and containers that carry the goods of one document.
template <class Documento> void LeiauteCTe::unidades(int id, Documento &documento)
{
    unidadesDeTransporte(id, documento.infUnidTransp);
    unidadesDeCarga(id + 12, documento.infUnidCarga);
}

void LeiauteCTe::docAnt()
{
    auto &emissores = CTe.infCTeNorm.docAnt.emiDocAnt;
    const auto g = grupo("docAnt", "#344", !emissores.empty());
    if (!g) return;
    for (auto &emissor : lista("emiDocAnt", "#345", emissores, "990", "Emissor do documento anterior")) {
        cnpjCpf("#346", "#347", emissor.CNPJCPF);
        if (se(!emissor.IE.isEmpty())) { // the schema has both or neither
            ie("#348", 2, 1, emissor.IE, emissor.UF);
            uf("#349", "UF", emissor.UF);
        }
        campo(tcStr, "#350", "xNome", 2, 60, 1, emissor.xNome, "Razão Social ou Nome");
        for (auto &documento : lista("idDocAnt", "#351", emissor.idDocAnt, "02", "Documentos de transporte anterior")) {
            for (auto &papel : lista("idDocAntPap", "#352", documento.idDocAntPap, "990",
                                     "Documentos de transporte anterior de papel")) {
                campo(tcStr, "#353", "tpDoc", 2, 2, 1, papel.tpDoc, "Tipo do Documento Fiscal");
                campo(tcStr, "#354", "serie", 1, 3, 1, papel.serie, "Série do Documento Fiscal");
                campo(tcStr, "#355", "subser", 1, 2, 0, papel.subser, "Série do Documento Fiscal");
                campo(tcStr, "#356", "nDoc", 1, 30, 1, papel.nDoc, "Número do Documento Fiscal");
                campo(tcDat, "#357", "dEmi", 10, 10, 1, papel.dEmi, "Data de emissão");
            }
            for (auto &eletronico : lista("idDocAntEle", "#358", documento.idDocAntEle, "990",
                                          "Documentos de transporte anterior eletrônicos"))
                chave(tcStr, "#359", v3() ? "chCTe" : "chave", 1, v3() ? eletronico.chCTe : eletronico.chave,
                      "Chave do CT-e", "Chave de acesso do CT-e referenciado");
        }
    }
}

// ---- Insurance, goods, billing, substitution -----------------------------------------------------------------------

void LeiauteCTe::seg()
{
    for (auto &seguro : lista("seg", "#360", CTe.infCTeNorm.seg, "990", "Informações de seguro da carga")) {
        campo(tcStr, "#361", "respSeg", 1, 1, 1, seguro.respSeg, "Responsável pelo Seguro");
        campo(tcStr, "#362", "xSeg", 1, 30, 0, seguro.xSeg, "Nome da Seguradora");
        campo(tcStr, "#363", "nApol", 1, 20, 0, seguro.nApol, "Número da Apólice");
        if (se(modelo(57))) {
            campo(tcStr, "#364", "nAver", 1, 20, 0, seguro.nAver, "Número da Averbação");
            campo(tcDe2, "#365", "vCarga", 1, 15, 0, seguro.vCarga, "Valor da mercadoria para efeito de averbação");
        }
    }
}

// Before 3.00; later only air cargo tells of dangerous goods, in a group of its own.
void LeiauteCTe::peri()
{
    for (auto &produto : lista("peri", "#369", CTe.infCTeNorm.peri, "990", "Produtos Perigosos")) {
        produtoPerigoso(370, produto);
        campo(tcStr, "#375", "pontoFulgor", 1, 6, 0, produto.pontoFulgor, "Ponto de Fulgor");
    }
}

void LeiauteCTe::veicNovos()
{
    for (auto &veiculo : lista("veicNovos", "#377", CTe.infCTeNorm.veicNovos, "990", "Veículos Novos")) {
        campo(tcStr, "#378", "chassi", 17, 17, 1, veiculo.chassi, "Número do chassi");
        campo(tcStr, "#379", "cCor", 1, 4, 1, veiculo.cCor, "Cor do Veículo");
        campo(tcStr, "#380", "xCor", 1, 40, 1, veiculo.xCor, "Descrição da Cor");
        campo(tcStr, "#381", "cMod", 1, 6, 1, veiculo.cMod, "Modelo do Veículo");
        campo(tcDe2, "#382", "vUnit", 1, 15, 1, veiculo.vUnit, "Valor Unitário do Veículo");
        campo(tcDe2, "#383", "vFrete", 1, 15, 1, veiculo.vFrete, "Frete Unitário");
    }
}

void LeiauteCTe::cobr()
{
    TFat &fat = CTe.infCTeNorm.cobr.fat;
    auto &duplicatas = CTe.infCTeNorm.cobr.dup;
    const bool comFatura = cheio(fat.nFat) || fat.vOrig > Money() || fat.vDesc > Money() || fat.vLiq > Money();
    const auto g = grupo("cobr", "#384", comFatura || !duplicatas.empty());
    if (!g) return;
    if (auto g = envelope("fat", "#385", comFatura)) {
        campo(tcStr, "#386", "nFat", 1, 60, 0, fat.nFat, "Número da fatura");
        campo(tcDe2, "#387", "vOrig", 1, 15, 0, fat.vOrig, "Valor Original da Fatura");
        campo(tcDe2, "#388", "vDesc", 1, 15, 0, fat.vDesc, "Valor do desconto");
        campo(tcDe2, "#389", "vLiq", 1, 15, 0, fat.vLiq, "Valor Líquido da Fatura");
    }
    for (auto &duplicata : lista("dup", "#390", duplicatas)) {
        campo(tcStr, "#391", "nDup", 1, 60, 0, duplicata.nDup, "Número da duplicata");
        campo(tcDat, "#392", "dVenc", 10, 10, 0, duplicata.dVenc, "Data de vencimento");
        campo(tcDe2, "#393", "vDup", 1, 15, 0, duplicata.vDup, "Valor da duplicata");
    }
}

void LeiauteCTe::infCteSub()
{
    TInfCteSub &sub = CTe.infCTeNorm.infCteSub;
    const auto g = grupo("infCteSub", "#394", CTe.ide.tpCTe == tcSubstituto);
    if (!g) return;
    chave(tcEsp, "#395", "chCte", 1, sub.chCte, "Chave do CT-e");

    // Either the annulled document is named, or the invoice by which the taker undid it.
    const bool semICMS = !v3() && cheio(sub.tomaNaoICMS.refCteAnu);
    const bool anulado = v3() && cheio(sub.refCteAnu);
    if (auto g = grupo("tomaNaoICMS", "#408", semICMS))
        chave(tcEsp, "#409", "refCteAnu", 1, sub.tomaNaoICMS.refCteAnu, "Chave do CT-e");
    if (v3() && se(anulado)) chave(tcEsp, "#372", "refCteAnu", 1, sub.refCteAnu, "Chave do CT-e");
    if (auto g = grupo("tomaICMS", "#396", !semICMS && !anulado)) tomaICMS();
    if (v3()) indicador("#385", "indAlteraToma", sub.indAlteraToma, "Indicador de alteração de Tomador");
}

void LeiauteCTe::tomaICMS()
{
    TTomaICMS &toma = CTe.infCTeNorm.infCteSub.tomaICMS;
    TRefNF &nf = toma.refNF;
    const bool comNFe = cheio(toma.refNFe), comNF = !comNFe && cheio(nf.CNPJCPF);
    if (se(comNFe)) chave(tcEsp, "#397", "refNFe", 1, toma.refNFe, "Chave do DF-e");
    if (auto g = grupo("refNF", "#398", comNF)) {
        cnpjCpf("#399", "#400", nf.CNPJCPF);
        campo(tcStr, "#401", "mod", 2, 2, 1, nf.modelo, "Modelo");
        campo(tcInt, "#402", "serie", 1, 3, 1, nf.serie, "Série do Documento Fiscal");
        campo(tcInt, "#403", "subserie", 1, 3, 0, nf.subserie, "Série do Documento Fiscal");
        campo(tcInt, "#404", "nro", 1, 6, 1, nf.nro, "Número do Documento Fiscal");
        campo(tcDe2, "#405", "valor", 1, 15, 1, nf.valor, "Valor do documento");
        campo(tcDat, "#406", "dEmi", 10, 10, 1, nf.dEmi, "Data de emissão");
    }
    if (se(!comNFe && !comNF)) chave(tcEsp, "#407", "refCte", 1, toma.refCte, "Chave do CT-e");
}

void LeiauteCTe::infServVinc()
{
    auto &servicos = CTe.infCTeNorm.infServVinc.infCTeMultimodal;
    const auto g = grupo("infServVinc", "#388", v3() && !servicos.empty());
    if (!g) return;
    for (auto &servico : lista("infCTeMultimodal", "#389", servicos, "999", "Informações do CT-e Multimodal"))
        campo(tcStr, "#390", "chCTeMultimodal", 44, 44, 1, servico.chCTeMultimodal, "Chave do CT-e Multimodal");
}

// ---- CT-e OS -------------------------------------------------------------------------------------------------------

void LeiauteCTe::infServico()
{
    TinfServico &servico = CTe.infCTeNorm.infServico;
    const auto g = grupo("infServico", "#132");
    if (!g) return;
    campo(tcStr, "#133", "xDescServ", 1, 30, 1, servico.xDescServ, "Descrição do Serviço");
    if (auto g = grupo("infQ", "#134", servico.qCarga > Money()))
        campo(tcDe4, "#135", "qCarga", 1, 15, 1, servico.qCarga, "Quantidade de Carga");
}

void LeiauteCTe::infDocRef()
{
    auto &documentos = CTe.infCTeNorm.infDocRef;
    for (auto &doc : lista("infDocRef", "#136", documentos, "990", "Informações de quantidades da Carga")) {
        const bool bilhete = !doc.chBPe.isEmpty();
        if (se(bilhete)) chave(tcStr, "#137", "chBPe", 1, doc.chBPe, "Chave do BP-e", "Chave do BP-e");
        if (se(!bilhete)) {
            digitos(tcEsp, "#137", "nDoc", 1, 20, 1, doc.nDoc, "Número da Nota Fiscal");
            campo(tcStr, "#138", "serie", 1, 3, 0, doc.serie, "Série do Documento Fiscal");
            campo(tcStr, "#139", "subserie", 1, 3, 0, doc.subserie, "Série do Documento Fiscal");
            campo(tcDat, "#140", "dEmi", 10, 10, 1, doc.dEmi, "Data de emissão");
            campo(tcDe2, "#141", "vDoc", 1, 15, 0, doc.vDoc, "Valor Total do DF-e");
        }
    }
}

void LeiauteCTe::infGTVe()
{
    for (auto &guia : lista("infGTVe", "#", CTe.infCTeNorm.infGTVe, "999", "Informações da GTV-e")) {
        campo(tcStr, "#", "chCTe", 44, 44, 1, guia.chCTe, "Chave do CT-e");
        for (auto &componente : lista("Comp", "#", guia.Comp)) {
            campo(tcStr, "#", "tpComp", 1, 1, 1, componente.tpComp, "Tipo de Componente");
            campo(tcDe2, "#", "vComp", 1, 15, 1, componente.vComp, "Valor do Componente");
            campo(tcStr, "#", "xComp", 1, 15, 0, componente.xComp, "Descrição do Componente");
        }
    }
}

} // namespace cte
