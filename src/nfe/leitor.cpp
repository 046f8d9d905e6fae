#include "nfe/leitor.h"

#include "base/rotinas.h"
#include "dfe/arvorexml.h"
#include "dfe/auxiliar.h"
#include "dfe/excecao.h"

namespace nfe {

namespace {

// Whoever takes the number in keeps its digits only, which would make one with letters somebody else's.
void lerCNPJCPF(const ElementoXml &xml, QString &numero)
{
    xml.ler(xml["CNPJ"].conteudo().isEmpty() ? "CPF" : "CNPJ", numero);
    if (TemLetras(numero)) throw EBrNFeException(u"CNPJ com letras não é aceito: " + numero);
}

void ler(const ElementoXml &xml, TinfNFe &inf)
{
    const QString Id = xml.atributo("Id");
    inf.ID = Id.startsWith(u"NFe") ? Id.sliced(3) : Id;
    inf.Versao = xml.atributo("versao").toDouble();
    if (inf.ID.size() != 44 || !TextoNumerico(inf.ID))
        throw EBrNFeException(u"A NF-e não tem uma chave de acesso de 44 dígitos: \"" + Id.left(60) + u'"');
}

void ler(const ElementoXml &xml, TIde &ide)
{
    xml.ler("cUF", ide.cUF);
    xml.ler("natOp", ide.natOp);
    xml.ler("mod", ide.modelo);
    xml.ler("serie", ide.serie);
    TLeitor::exigir("nNF", xml["nNF"].conteudo(), ide.nNF);
    xml.ler(xml["dhEmi"] ? "dhEmi" : "dEmi", ide.dEmi);
    xml.ler(xml["dhSaiEnt"] ? "dhSaiEnt" : "dSaiEnt", ide.dSaiEnt);
    xml.ler("tpNF", ide.tpNF);
    xml.ler("tpEmis", ide.tpEmis);
    xml.ler("tpAmb", ide.tpAmb);
    xml.ler("dhCont", ide.dhCont);
    xml.ler("xJust", ide.xJust);
}

// ---- Parties -------------------------------------------------------------------------------------------------------

void ler(const ElementoXml &xml, TEndereco &endereco)
{
    xml.ler("xLgr", endereco.xLgr);
    xml.ler("nro", endereco.nro);
    xml.ler("xCpl", endereco.xCpl);
    xml.ler("xBairro", endereco.xBairro);
    xml.ler("cMun", endereco.cMun);
    xml.ler("xMun", endereco.xMun);
    xml.ler("UF", endereco.UF);
    xml.ler("CEP", endereco.CEP);
    xml.ler("fone", endereco.fone);
}

void lerParte(const ElementoXml &xml, auto &parte)
{
    lerCNPJCPF(xml, parte.CNPJCPF);
    xml.ler("xNome", parte.xNome);
    xml.ler("IE", parte.IE);
}

void ler(const ElementoXml &xml, TEmit &emitente)
{
    lerParte(xml, emitente);
    xml.ler("xFant", emitente.xFant);
    xml.ler("IEST", emitente.IEST);
    xml.ler("IM", emitente.IM);
    ler(xml["enderEmit"], emitente.enderEmit);
}

void ler(const ElementoXml &xml, TDest &dest)
{
    lerParte(xml, dest);
    xml.ler("idEstrangeiro", dest.idEstrangeiro);
    xml.ler("indIEDest", dest.indIEDest);
    ler(xml["enderDest"], dest.EnderDest);
}

void ler(const ElementoXml &xml, TLocal &local)
{
    lerParte(xml, local);
    ler(xml, static_cast<TEndereco &>(local));
}

// ---- Items ---------------------------------------------------------------------------------------------------------

void ler(const ElementoXml &xml, TProd &prod)
{
    xml.ler("cProd", prod.cProd);
    xml.ler("xProd", prod.xProd);
    xml.ler("NCM", prod.NCM);
    xml.ler("CFOP", prod.CFOP);
    xml.ler("uCom", prod.uCom);
    xml.ler("qCom", prod.qCom);
    xml.ler("vUnCom", prod.vUnCom);
    xml.ler("vProd", prod.vProd);
    xml.ler("vDesc", prod.vDesc);
}

void ler(const ElementoXml &xml, TImposto &imposto)
{
    for (const ElementoXml &icms : xml["ICMS"].filhos()) { // one group, named after its code: ICMS00, ICMSSN102
        if (!icms.nome().startsWith(u"ICMS")) continue;
        icms.ler("orig", imposto.ICMS.orig);
        icms.ler("CST", imposto.ICMS.CST);
        icms.ler("CSOSN", imposto.ICMS.CSOSN);
        icms.ler("vBC", imposto.ICMS.vBC);
        icms.ler("pICMS", imposto.ICMS.pICMS);
        icms.ler("vICMS", imposto.ICMS.vICMS);
    }
    const ElementoXml ipi = xml["IPI"]["IPITrib"];
    ipi.ler("pIPI", imposto.IPI.pIPI);
    ipi.ler("vIPI", imposto.IPI.vIPI);
}

void ler(const ElementoXml &xml, TDet &det)
{
    det.nItem = xml.atributo("nItem").toInt();
    ler(xml["prod"], det.Prod);
    ler(xml["imposto"], det.Imposto);
    xml.ler("infAdProd", det.infAdProd);
}

void ler(const ElementoXml &xml, TTotal &total)
{
    const ElementoXml icms = xml["ICMSTot"], issqn = xml["ISSQNtot"];
    icms.ler("vBC", total.ICMSTot.vBC);
    icms.ler("vICMS", total.ICMSTot.vICMS);
    icms.ler("vBCST", total.ICMSTot.vBCST);
    icms.ler("vST", total.ICMSTot.vST);
    icms.ler("vProd", total.ICMSTot.vProd);
    icms.ler("vFrete", total.ICMSTot.vFrete);
    icms.ler("vSeg", total.ICMSTot.vSeg);
    icms.ler("vDesc", total.ICMSTot.vDesc);
    icms.ler("vIPI", total.ICMSTot.vIPI);
    icms.ler("vOutro", total.ICMSTot.vOutro);
    icms.ler("vNF", total.ICMSTot.vNF);
    icms.ler("vTotTrib", total.ICMSTot.vTotTrib);
    issqn.ler("vServ", total.ISSQNtot.vServ);
    issqn.ler("vBC", total.ISSQNtot.vBC);
    issqn.ler("vISS", total.ISSQNtot.vISS);
}

// ---- Transport and billing -----------------------------------------------------------------------------------------

void ler(const ElementoXml &xml, TVol &vol)
{
    xml.ler("qVol", vol.qVol);
    xml.ler("esp", vol.esp);
    xml.ler("marca", vol.marca);
    xml.ler("nVol", vol.nVol);
    xml.ler("pesoL", vol.pesoL);
    xml.ler("pesoB", vol.pesoB);
}

void ler(const ElementoXml &xml, TDup &dup)
{
    xml.ler("nDup", dup.nDup);
    xml.ler("dVenc", dup.dVenc);
    xml.ler("vDup", dup.vDup);
}

template <class Item> void ler(const std::vector<ElementoXml> &elementos, std::vector<Item> &itens)
{
    itens.reserve(elementos.size());
    for (const ElementoXml &xml : elementos) ler(xml, itens.emplace_back());
}

void ler(const ElementoXml &xml, TTransp &transp)
{
    const ElementoXml transporta = xml["transporta"], veiculo = xml["veicTransp"];
    xml.ler("modFrete", transp.modFrete);
    lerParte(transporta, transp.Transporta);
    transporta.ler("xEnder", transp.Transporta.xEnder);
    transporta.ler("xMun", transp.Transporta.xMun);
    transporta.ler("UF", transp.Transporta.UF);
    veiculo.ler("placa", transp.veicTransp.placa);
    veiculo.ler("UF", transp.veicTransp.UF);
    veiculo.ler("RNTC", transp.veicTransp.RNTC);
    ler(xml.filhos("vol"), transp.Vol);
}

void ler(const ElementoXml &xml, TCobr &cobr)
{
    const ElementoXml fat = xml["fat"];
    fat.ler("nFat", cobr.Fat.nFat);
    fat.ler("vOrig", cobr.Fat.vOrig);
    fat.ler("vDesc", cobr.Fat.vDesc);
    fat.ler("vLiq", cobr.Fat.vLiq);
    ler(xml.filhos("dup"), cobr.Dup);
}

TProtDFe protocolo(const ElementoXml &xml, const QString &chave)
{
    TLeitor leitor;
    leitor.Arquivo = xml.texto().toString();
    TProtDFe lido;
    lido.lerDe(chave, leitor, u"NFe");
    return lido;
}

} // namespace

void TNFeR::LerXml()
{
    const ArvoreXml arvore(Leitor.Arquivo);
    const ElementoXml xml = arvore.procurar("infNFe");
    if (!xml["ide"] || !xml["emit"]) throw EBrNFeException(QStringLiteral("O XML não é o de uma NF-e."));

    TNFe nota;
    ler(xml["ide"], nota.Ide);
    ler(xml["emit"], nota.Emit);
    ler(xml, nota.infNFe);
    ler(xml["dest"], nota.Dest);
    ler(xml["retirada"], nota.Retirada);
    ler(xml["entrega"], nota.Entrega);
    ler(xml.filhos("det"), nota.Det);
    ler(xml["total"], nota.Total);
    ler(xml["transp"], nota.Transp);
    ler(xml["cobr"], nota.Cobr);
    xml["infAdic"].ler("infAdFisco", nota.InfAdic.infAdFisco);
    xml["infAdic"].ler("infCpl", nota.InfAdic.infCpl);
    nota.procNFe = protocolo(arvore.procurar("protNFe"), nota.infNFe.ID);
    NFe = std::move(nota);
}

} // namespace nfe
