// The layout of what each kind of event says, for its writer and its reader.
#include "cte/evento.h"

namespace cte {

namespace {

using enum TdfeTpEvento;

class LeiauteEvento : public Leiaute
{
public:
    LeiauteEvento(TGerador &gerador, const OpcoesDocumento &opcoes, TInfEvento &evento)
        : Leiaute(gerador, opcoes), m_evento(evento)
    {
    }
    LeiauteEvento(TLeitor &leitor, const QString &pedido, TInfEvento &evento)
        : Leiaute(leitor, pedido), m_evento(evento)
    {
    }

    void infEvento(const QString &versao = {})
    {
        m_v3 = se(versao == u"3.00");
        m_evento.leiaute(*this, versao, [this] { detEvento(); });
    }

private:
    void detEvento();
    void evCancCTe();
    void evCCeCTe();
    void evEPECCTe();
    void evRegMultimodal();
    void evPrestDesacordo();
    void evGTV();
    void evCECTe();
    void evCancCECTe();
    void parte(const char *tag, int id, TInfRemDest &parte);
    void descEvento(const char *id = "EP02") { m_evento.descEvento(*this, id); }

    TInfEvento &m_evento;
    TDetEvento &m_det = m_evento.detEvento;
    bool m_v3 = true;
};

// One group for each kind. The reader takes whichever is there.
void LeiauteEvento::detEvento()
{
    const TdfeTpEvento tipo = m_evento.tpEvento;
    if (auto g = grupo("evCancCTe", {}, tipo == teCancelamento)) evCancCTe();
    if (auto g = grupo("evCCeCTe", {}, tipo == teCCe)) evCCeCTe();
    if (auto g = grupo("evEPECCTe", {}, tipo == teEPEC)) evEPECCTe();
    if (auto g = grupo("evRegMultimodal", {}, tipo == teMultiModal)) evRegMultimodal();
    if (auto g = grupo("evPrestDesacordo", {}, tipo == tePrestDesacordo)) evPrestDesacordo();
    if (auto g = grupo("evGTV", {}, tipo == teGTV)) evGTV();
    if (auto g = grupo("evCECTe", {}, tipo == teComprEntrega)) evCECTe();
    if (auto g = grupo("evCancCECTe", {}, tipo == teCancComprEntrega)) evCancCECTe();
}

void LeiauteEvento::evCancCTe()
{
    descEvento();
    campo(tcStr, "EP03", "nProt", 15, 15, 1, m_det.nProt);
    campo(tcStr, "EP04", "xJust", 15, 255, 1, m_det.xJust);
}

void LeiauteEvento::evCCeCTe()
{
    descEvento();
    for (auto &correcao : lista("infCorrecao", {}, m_det.infCorrecao)) {
        campo(tcStr, "EP04", "grupoAlterado", 1, 20, 1, correcao.grupoAlterado);
        campo(tcStr, "EP05", "campoAlterado", 1, 20, 1, correcao.campoAlterado);
        campo(tcStr, "EP06", "valorAlterado", 1, 500, 1, correcao.valorAlterado);
        campo(tcInt, "EP07", "nroItemAlterado", 2, 2, 0, correcao.nroItemAlterado);
    }
    QString condicoes = m_det.xCondUso;
    campo(tcStr, "EP08", "xCondUso", 1, 5000, 1, condicoes);
}

void LeiauteEvento::evEPECCTe()
{
    descEvento();
    campo(tcStr, "EP04", "xJust", 15, 255, 1, m_det.xJust);
    campo(tcDe2, "EP05", "vICMS", 1, 15, 1, m_det.vICMS, "Valor do ICMS");
    campo(tcDe2, "EP05", "vICMSST", 1, 15, 0, m_det.vICMSST, "Valor do ICMS");
    campo(tcDe2, "EP06", "vTPrest", 1, 15, 1, m_det.vTPrest, "Valor total da prestação do serviço");
    campo(tcDe2, "EP07", "vCarga", 1, 15, 1, m_det.vCarga, "Valor total da mercadoria");
    if (auto g = grupo(umDe({"toma4", "toma04"}, m_v3 ? "toma4" : "toma04"), {})) {
        campo(tcStr, "EP09", "toma", 1, 1, 1, m_det.toma, "Tomador do Serviço");
        uf("EP10", "UF", m_det.UF);
        cnpjCpf("EP11", "EP12", m_det.CNPJCPF);
        if (se(!m_det.IE.isEmpty())) ie("EP13", 0, 0, m_det.IE, m_det.UF);
    }
    campo(tcStr, "EP14", "modal", 2, 2, 1, m_det.modal, "Tipo de Modal");
    uf("EP15", "UFIni", m_det.UFIni);
    uf("EP16", "UFFim", m_det.UFFim);
    if (!m_v3) return;
    TcteTipoCTe normal = {}; // no other may be announced
    campo(tcStr, "EP17", "tpCTe", 1, 1, 1, normal, "Tipo do Conhecimento");
    dataHoraUF("EP18", "dhEmi", m_det.dhEmi, m_det.UF, "Data de emissão");
}

void LeiauteEvento::evRegMultimodal()
{
    descEvento();
    campo(tcStr, "EP03", "xRegistro", 15, 1000, 1, m_det.xRegistro);
    campo(tcStr, "EP04", "nDoc", 1, 43, 0, m_det.nDoc);
}

void LeiauteEvento::evPrestDesacordo()
{
    descEvento();
    TIndicador sim = TIndicador::tiSim;
    campo(tcStr, "EP03", "indDesacordoOper", 1, 1, 1, sim);
    campo(tcStr, "EP04", "xObs", 15, 255, 1, m_det.xOBS);
}

void LeiauteEvento::evGTV()
{
    descEvento();
    for (auto &guia : lista("infGTV", {}, m_det.infGTV)) {
        campo(tcStr, "EP04", "nDoc", 20, 20, 1, guia.nDoc);
        campo(tcStr, "EP05", "id", 20, 20, 1, guia.id);
        campo(tcStr, "EP06", "serie", 3, 3, 0, guia.serie);
        campo(tcStr, "EP07", "subserie", 3, 3, 0, guia.subserie);
        campo(tcDat, "EP08", "dEmi", 10, 10, 1, guia.dEmi);
        campo(tcInt, "EP09", "nDV", 1, 1, 1, guia.nDV);
        campo(tcDe4, "EP10", "qCarga", 1, 15, 1, guia.qCarga);
        for (auto &especie : lista("infEspecie", {}, guia.infEspecie)) {
            campo(tcStr, "EP12", "tpEspecie", 1, 1, 1, especie.tpEspecie);
            campo(tcDe2, "EP13", "vEspecie", 1, 15, 0, especie.vEspecie);
        }
        parte("rem", 15, guia.rem);
        parte("dest", 21, guia.dest);
        campo(tcStr, "EP26", "placa", 7, 7, 0, guia.placa, "Placa do Veículo");
        campo(tcStr, "EP27", "UF", 2, 2, 0, guia.UF, "Sigla da UF");
        campo(tcStr, "EP28", "RNTRC", 6, 8, 0, guia.RNTRC, "Registro Nacional de Transportadores Rodoviários de Carga");
    }
}

void LeiauteEvento::parte(const char *tag, int id, TInfRemDest &parte)
{
    const auto g = grupo(tag, {});
    if (!g) return;
    const auto campoEP = [id](int n) { return QStringLiteral("EP%1").arg(id + n); };
    cnpjCpf(campoEP(0), campoEP(1), parte.CNPJCPF);
    if (se(!parte.IE.trimmed().isEmpty())) ie(campoEP(2), 0, 1, parte.IE, parte.UF);
    campo(tcStr, campoEP(3), "UF", 2, 2, 1, parte.UF, "Sigla da UF");
    campo(tcStr, campoEP(4), "xNome", 2, 60, 1, parte.xNome, "Razão Social ou Nome");
}

void LeiauteEvento::evCECTe()
{
    descEvento();
    campo(tcStr, "EP03", "nProt", 15, 15, 1, m_det.nProt);
    dataHoraUF("EP05", "dhEntrega", m_det.dhEntrega, m_det.UF, "Data de emissão");
    campo(tcStr, "EP04", "nDoc", 2, 20, 1, m_det.nDoc);
    campo(tcStr, "EP06", "xNome", 2, 60, 1, m_det.xNome);
    campo(tcDe6, "EP07", "latitude", 1, 10, 0, m_det.latitude);
    campo(tcDe6, "EP08", "longitude", 1, 11, 0, m_det.longitude);
    campo(tcStr, "EP09", "hashEntrega", 28, 28, 1, m_det.hashEntrega);
    dataHoraUF("EP10", "dhHashEntrega", m_det.dhHashEntrega, m_det.UF, "Data de emissão");
    for (auto &entrega : lista("infEntrega", {}, m_det.infEntrega))
        campo(tcStr, "EP12", "chNFe", 44, 44, 1, entrega.chNFe);
}

void LeiauteEvento::evCancCECTe()
{
    descEvento("IP02");
    campo(tcStr, "IP03", "nProt", 15, 15, 1, m_det.nProt);
    campo(tcStr, "IP04", "nProtCE", 15, 15, 1, m_det.nProtCE);
}

} // namespace

void TInfEvento::escrever(TGerador &gerador, const OpcoesDocumento &opcoes, const QString &versao)
{
    LeiauteEvento(gerador, opcoes, *this).infEvento(versao);
}

void TInfEvento::ler(TLeitor &leitor, const QString &pedido) { LeiauteEvento(leitor, pedido, *this).infEvento(); }

} // namespace cte
