#include "dfe/distribuicao.h"

#include "dfe/auxiliar.h"
#include "dfe/chave.h"
#include "dfe/documentoxml.h"
#include "dfe/excecao.h"
#include "dfe/gzip.h"

namespace {

// Fifteen digits; 0 for what is no number.
QString numeroSequencial(const QString &nsu) { return InteiroComZeros(nsu.trimmed().toLongLong(), 15); }

TSituacaoDFe situacao(int cStat)
{
    switch (cStat) {
    case 100: return TSituacaoDFe::snAutorizado;
    case 101: return TSituacaoDFe::snCancelado;
    case 110: return TSituacaoDFe::snDenegado;
    case 132: return TSituacaoDFe::snEncerrado;
    default: return {};
    }
}

void lerResumo(const TLeitor &documento, const QString &ch, TresDFe &res)
{
    documento.ler(ch, res.chDFe);
    res.CNPJCPF = documento.rCampoCNPJCPF();
    documento.ler("xNome", res.xNome);
    documento.ler("IE", res.IE);
    documento.ler("dhEmi", res.dhEmi);
    documento.ler("tpNF", res.tpNF);
    documento.ler("vNF", res.vNF);
    documento.ler("digVal", res.digVal);
    documento.ler("dhRecbto", res.dhRecbto);
    documento.ler("nProt", res.nProt);
    documento.ler("cSitNFe", res.cSitDFe);
}

// The same of a whole document.
void resumir(TLeitor &documento, const QString &familia, TresDFe &res)
{
    documento.rExtrai(1, u"inf" + (familia == u"CTe" ? QStringLiteral("Cte") : familia));
    res.chDFe = documento.rAtributo("Id").mid(familia.size(), 44);
    if (!documento.rExtrai(2, "emit").isEmpty()) {
        res.CNPJCPF = documento.rCampoCNPJCPF();
        documento.ler("xNome", res.xNome);
        documento.ler("IE", res.IE);
    }
    if (!documento.rExtrai(2, "ide").isEmpty()) {
        documento.ler("dhEmi", res.dhEmi);
        if (!res.dhEmi.isValid()) documento.ler("dEmi", res.dhEmi);
        documento.ler("tpNF", res.tpNF);
    }
    if (!documento.rExtrai(2, "total").isEmpty()) documento.ler("vNF", res.vNF);
    if (res.vNF.isZero() && !documento.rExtrai(2, "vPrest").isEmpty()) documento.ler("vTPrest", res.vNF);
    if (documento.rExtrai(1, "infProt").isEmpty()) return;
    int cStat = 0;
    documento.ler("digVal", res.digVal);
    documento.ler("dhRecbto", res.dhRecbto);
    documento.ler("nProt", res.nProt);
    documento.ler("cStat", cStat);
    res.cSitDFe = situacao(cStat);
}

void lerDetalhe(TLeitor &documento, decltype(TprocEvento::detEvento) &det)
{
    det.versao = documento.rAtributo("versao", "detEvento");
    documento.ler("nProt", det.nProt);
    documento.ler("xJust", det.xJust);
    documento.ler("xCorrecao", det.xCorrecao);
    documento.ler("descEvento", det.descEvento);
    documento.ler("tpAutor", det.tpAutor);
    documento.ler("verAplic", det.verAplic);
    if (!documento.rExtrai(3, "CTe").isEmpty()) {
        documento.ler("chCTe", det.CTe.chCTe);
        documento.ler("modal", det.CTe.modal);
        documento.ler("dhEmi", det.CTe.dhEmi);
        documento.ler("nProt", det.CTe.nProt);
        documento.ler("dhRecbto", det.CTe.dhRecbto);
    }
    if (!documento.rExtrai(3, "emit").isEmpty()) {
        documento.ler("CNPJ", det.emitente.CNPJ);
        documento.ler("IE", det.emitente.IE);
        documento.ler("xNome", det.emitente.xNome);
    }
    for (int i = 1; !documento.rExtrai(3, "itensAverbados", {}, i).isEmpty(); ++i) {
        TprocEvento::ItemAverbado &item = det.itensAverbados.emplace_back();
        documento.ler("dhEmbarque", item.dhEmbarque);
        documento.ler("dhAverbacao", item.dhAverbacao);
        documento.ler("nDue", item.nDue);
        documento.ler("nItem", item.nItem);
        documento.ler("nItemDue", item.nItemDue);
        documento.ler("qItem", item.qItem);
        documento.ler("motAlteracao", item.motAlteracao);
    }
}

} // namespace

// ---- The request --------------------------------------------------------------------------------------------------

bool TDistDFeInt::GerarXML()
{
    Gerador.limpar();
    std::optional<TGerador::Grupo> mensagem;
    if (!m_nomes.tagGrupoMsg.isEmpty()) mensagem.emplace(Gerador, m_nomes.tagGrupoMsg);
    TGerador::Grupo pedido(Gerador, u"distDFeInt xmlns=\"" + m_ns + u"\" versao=\"" + m_versao + u'"');
    Gerador.wCampo(tcStr, "A03", "tpAmb", 1, 1, 1, tpAmb, "Identificação do Ambiente");
    if (m_nomes.comUFAutor) Gerador.wCampo(tcInt, "A04", "cUFAutor", 2, 2, 0, cUFAutor, "Código da UF do Autor");
    Gerador.wCampoCNPJCPF("A05", "A06", CNPJCPF);
    if (!NSU.isEmpty()) {
        TGerador::Grupo grupo(Gerador, "consNSU");
        Gerador.wCampo(tcStr, "A10", "NSU", 1, 15, 1, numeroSequencial(NSU), "NSU específico");
    } else if (!Chave.isEmpty()) {
        TGerador::Grupo grupo(Gerador, m_nomes.tagconsChDFe);
        Gerador.wCampo(tcStr, "A12", m_nomes.tagchDFe, 44, 44, 1, Chave, "Chave do DF-e");
        if (!ChaveAcessoValida(Chave))
            Gerador.wAlerta("A12", m_nomes.tagchDFe, "Chave do DF-e", "Chave do DF-e inválida");
    } else {
        TGerador::Grupo grupo(Gerador, "distNSU");
        Gerador.wCampo(tcStr, "A08", "ultNSU", 1, 15, 1, numeroSequencial(ultNSU), "Último NSU recebido pela Empresa");
    }
    return Gerador.ListaDeAlertas.isEmpty();
}

// ---- The answer ---------------------------------------------------------------------------------------------------

bool TRetDistDFeInt::LerXMLFromFile(const QString &CaminhoArquivo)
{
    return Leitor.CarregarArquivo(CaminhoArquivo) && LerXml();
}

bool TRetDistDFeInt::LerXml()
{
    XML = Leitor.Arquivo;
    docZip.clear();
    if (!lerCabecalho(QStringLiteral("retDistDFeInt"))) return false;
    Leitor.ler("dhResp", dhResp);
    Leitor.ler("ultNSU", ultNSU);
    Leitor.ler("maxNSU", maxNSU);
    for (int i = 1; !Leitor.rExtrai(2, "docZip", {}, i).isEmpty(); ++i) {
        TdocZip item{.NSU = Leitor.rAtributo("NSU")};
        Leitor.ler("docZip", item.InfZip);
        try {
            item.schema = CodigoParaSchemaDFe(Leitor.rAtributo("schema"));
            TLeitor documento;
            documento.Arquivo = TextoRecebido(Descompactar(QByteArray::fromBase64(item.InfZip.toLatin1())));
            lerDocumento(documento, item);
        } catch (const EBrDFeException &) {
            // Damaged, or of a kind that is newer than this program: those behind it come all the same.
            item = {.NSU = item.NSU, .InfZip = item.InfZip};
        }
        docZip.push_back(std::move(item));
    }
    return true;
}

void TRetDistDFeInt::lerDocumento(TLeitor &documento, TdocZip &item) const
{
    const QString ch = u"ch" + m_familia;
    const auto achar = [&](const QString &grupo) {
        if (documento.rExtrai(1, grupo).isEmpty()) return false;
        item.XML = ComDeclaracaoUtf8(documento.Grupo);
        return true;
    };

    if (achar(u"res" + m_familia)) lerResumo(documento, ch, item.resDFe);
    if (achar(QStringLiteral("resEvento"))) {
        TresEvento &res = item.resEvento;
        documento.ler("cOrgao", res.cOrgao);
        res.CNPJCPF = documento.rCampoCNPJCPF();
        documento.ler(ch, res.chDFe);
        documento.ler("dhEvento", res.dhEvento);
        res.tpEvento = tipoDoEvento(documento);
        documento.ler("nSeqEvento", res.nSeqEvento);
        documento.ler("xEvento", res.xEvento);
        documento.ler("dhRecbto", res.dhRecbto);
        documento.ler("nProt", res.nProt);
    }
    const QString familia = m_familia.toLower();
    if (achar(familia + u"Proc") || achar(familia + u"OSProc") || achar(QStringLiteral("GTVeProc")))
        resumir(documento, m_familia, item.resDFe);
    if (achar(u"procEvento" + m_familia)) lerEvento(documento, item.procEvento);
}

TdfeTpEvento TRetDistDFeInt::tipoDoEvento(const TLeitor &documento) const
{
    QString codigo;
    bool conhecido;
    documento.ler("tpEvento", codigo);
    return CodigoParaTpEventoDFe(conhecido, codigo, m_familia);
}

void TRetDistDFeInt::lerEvento(TLeitor &documento, TprocEvento &evento) const
{
    const QString ch = u"ch" + m_familia;
    evento.Id = documento.rAtributo("Id");
    documento.ler("cOrgao", evento.cOrgao);
    documento.ler("tpAmb", evento.tpAmb);
    documento.ler("CNPJ", evento.CNPJ);
    documento.ler(ch, evento.chDFe);
    documento.ler("dhEvento", evento.dhEvento);
    evento.tpEvento = tipoDoEvento(documento);
    documento.ler("nSeqEvento", evento.nSeqEvento);
    documento.ler("verEvento", evento.verEvento);

    if (!documento.rExtrai(2, "detEvento").isEmpty()) lerDetalhe(documento, evento.detEvento);
    if (!documento.rExtrai(2, "retEvento").isEmpty() || !documento.rExtrai(2, u"retEvento" + m_familia).isEmpty()) {
        auto &ret = evento.RetinfEvento;
        ret.Id = documento.rAtributo("Id");
        documento.ler("tpAmb", ret.tpAmb);
        documento.ler("verAplic", ret.verAplic);
        documento.ler("cOrgao", ret.cOrgao);
        documento.ler("cStat", ret.cStat);
        documento.ler("xMotivo", ret.xMotivo);
        documento.ler(ch, ret.chDFe);
        ret.tpEvento = tipoDoEvento(documento);
        documento.ler("xEvento", ret.xEvento);
        documento.ler("nSeqEvento", ret.nSeqEvento);
        documento.ler("CNPJDest", ret.CNPJDest);
        documento.ler("dhRegEvento", ret.dhRegEvento);
        documento.ler("nProt", ret.nProt);
    }
}
