// Sending CT-es and fetching the result of a batch.
#include "cte/componente.h"

#include "base/clock.h"
#include "dfe/documentoxml.h"
#include "dfe/envios.h"
#include "dfe/gzip.h"

#include <QScopeGuard>

#include <algorithm>

namespace cte {

// How a model goes out. What is packed has no header.
struct TCTeRecepcao::Modo
{
    TLayOutCTe layout;
    const char *servico, *metodo;
    bool compactado;
    const char *sozinho; // the name of what goes one by one; null for a batch
};

const TCTeRecepcao::Modo &TCTeRecepcao::modo() const
{
    using enum TLayOutCTe;
    static constexpr Modo lote{LayCTeRecepcao, "CteRecepcao", "cteRecepcaoLote", false, nullptr},
        sincrono{LayCTeRecepcaoSinc, "CteRecepcaoSinc", "cteRecepcaoSinc", true, "CT-e"},
        os{LayCTeRecepcaoOS, "CteRecepcaoOS", "cteOSRecepcao", false, "CT-e OS"},
        guia{LayCTeRecepcaoGTVe, "CTeRecepcaoGTVe", "CTeRecepcaoGTVe", true, "GTV-e"};
    switch (m_cte.Conhecimentos.Modelo()) {
    case TModeloCTe::moCTeOS: return os;
    case TModeloCTe::moGTVe: return guia;
    default: return Sincrono ? sincrono : lote;
    }
}

bool TCTeRecepcao::EmLote() const { return !modo().sozinho; }

TCTeRecepcao::TCTeRecepcao(TBrCTe &componente)
    : TCTeWebService(componente, TStatusBrCTe::stCTeRecepcao, TLayOutCTe::LayCTeRecepcao)
{
    FPArqEnv = "env-lot";
}

void TCTeRecepcao::Clear()
{
    TCTeWebService::Clear();
    Recibo.clear();
    Protocolo.clear();
    dhRecbto = {};
    TMed = 0;
    m_chave.clear();
}

void TCTeRecepcao::DefinirURL()
{
    m_layout = modo().layout;
    FPHeaderElement = modo().compactado ? "" : "cteCabecMsg";
    FPArqResp = EmLote() ? "rec" : "pro-lot";
    localizarPelosDocumentos();
}

void TCTeRecepcao::DefinirServicoEAction() { usarServico(modo().servico, modo().metodo); }

void TCTeRecepcao::DefinirDadosMsg()
{
    const QString elemento = TModeloCTeParaNome(m_cte.Conhecimentos.Modelo());
    m_enviados = m_cte.Conhecimentos.SemAutorizacao();
    QString documentos;
    for (Conhecimento *documento : m_enviados) {
        documento->CTe.procCTe = {}; // of an earlier refusal
        documentos += SemDeclaracao(
            DocumentoComNamespace(documento->XMLAssinado(), elemento, m_cte.GetNameSpaceURI()));
    }
    if (!EmLote() && m_enviados.size() > 1)
        LevantarErro(QStringLiteral("ERRO: Conjunto de %1 transmitidos (máximo de 1 %1) excedido. Quantidade atual: %2")
                         .arg(QLatin1String(modo().sozinho))
                         .arg(m_enviados.size()));
    if (modo().compactado)
        FPDadosMsg = QString::fromLatin1(Compactar(documentos.toUtf8()).toBase64());
    else if (EmLote())
        FPDadosMsg = u"<enviCTe xmlns=\"" + espacoDeNomes + u"\" versao=\"" + FPVersaoServico + u"\"><idLote>" + Lote +
                     u"</idLote>" + documentos + u"</enviCTe>";
    else
        FPDadosMsg = documentos;
    if (FPDadosMsg.size() > 512000)
        LevantarErro(QStringLiteral("Tamanho do XML de Dados superior a 500 Kbytes. Tamanho atual: %1 Kbytes")
                         .arg(FPDadosMsg.size() / 1024));
    for (Conhecimento *documento : m_enviados) documento->GuardarEnvio();
}

bool TCTeRecepcao::TratarResposta()
{
    for (const char *elemento : {"cteRecepcaoLoteResult", "cteRecepcaoOSResult", "cteOSRecepcaoResult",
                                 "cteRecepcaoOSCTResult", "cteRecepcaoSincResult", "CTeRecepcaoGTVeResult"}) {
        extrairResposta(elemento);
        if (!FPRetWS.isEmpty()) break;
    }
    return EmLote() ? tratarLote() : tratarDocumento();
}

bool TCTeRecepcao::tratarLote()
{
    TretEnvCTe retorno;
    retorno.Leitor.Arquivo = FPRetWS;
    ler(retorno, retorno.LerXml());
    Recibo = retorno.infRec.nRec.trimmed();
    dhRecbto = retorno.infRec.dhRecbto;
    TMed = retorno.infRec.tMed;
    if (cStat == 103) return true;
    for (Conhecimento *documento : m_enviados) documento->EnvioRecusado(cStat);
    return false;
}

bool TCTeRecepcao::tratarDocumento()
{
    TRetConsSitCTe retorno;
    retorno.Leitor.Arquivo = FPRetWS;
    const char *const raizes[] = {"retCTe", "retCTeOS", "retEnviOS", "retConsReciCTe", "retGTVe"};
    ler(retorno, std::any_of(std::begin(raizes), std::end(raizes), [&](auto raiz) { return retorno.LerXml(raiz); }));
    const TProtCTe &protocolo = retorno.protCTe;
    if (protocolo.cStat > 0) cStat = protocolo.cStat;
    if (!protocolo.xMotivo.isEmpty()) FPMsg = xMotivo = protocolo.xMotivo;
    m_chave = protocolo.chCTe;
    dhRecbto = protocolo.dhRecbto;
    if (!TBrCTe::cStatProcessado(protocolo.cStat)) {
        for (Conhecimento *documento : m_enviados) documento->EnvioRecusado(cStat);
        return false;
    }
    Protocolo = protocolo.nProt;
    if (Conhecimento *documento = m_cte.Conhecimentos.PelaChave(m_chave))
        documento->ReceberProtocolo(protocolo, retorno.XMLprotCTe, FPVersaoServico);
    return true;
}

QString TCTeRecepcao::TextoLogResposta()
{
    const QString inicio = LinhasDoLog({layout(), ambiente(), aplicativo(), status(), motivo(), uf()});
    if (!EmLote()) return inicio + LinhasDoLog({{"dhRecbto", data(dhRecbto)}, {"chCTe", m_chave}});
    return inicio + LinhasDoLog({{"Recibo", Recibo},
                                 {"Recebimento", data(dhRecbto)},
                                 {"Tempo Médio", QString::number(TMed)}});
}

// ---- The result of a batch -----------------------------------------------------------------------------------------

TCTeRetRecepcao::TCTeRetRecepcao(TBrCTe &componente)
    : TCTeWebService(componente, TStatusBrCTe::stCTeRetRecepcao, TLayOutCTe::LayCTeRetRecepcao)
{
    FPArqEnv = "ped-rec";
    FPArqResp = "pro-rec";
}

void TCTeRetRecepcao::Clear()
{
    TCTeWebService::Clear();
    ChaveCTe.clear();
    Protocolo.clear();
    cMsg = 0;
    xMsg.clear();
}

bool TCTeRetRecepcao::Executar()
{
    m_cte.SetStatus(m_status);
    const auto livre = qScopeGuard([this] { m_cte.SetStatus(TStatusBrCTe::stCTeIdle); });
    const TWebServicesConf &conf = FPConfiguracoes.WebServices;
    Clock::sleep(conf.AguardarConsultaRet);
    for (int repetidas = 0; TCTeWebService::Executar() && repetidas < conf.Tentativas(); ++repetidas)
        Clock::sleep(conf.IntervaloTentativas());
    return cStat == 104 && processarProtocolos();
}

void TCTeRetRecepcao::DefinirDadosMsg()
{
    TConsReciDFe consulta(FPVersaoServico, "CTe", m_cte.GetNameSpaceURI());
    consulta.tpAmb = TpAmb;
    consulta.nRec = Recibo;
    CopiarOpcoesGerador(consulta.Gerador.Opcoes);
    consulta.GerarXML();
    FPDadosMsg = consulta.Gerador.ArquivoFormatoXML;
}

bool TCTeRetRecepcao::TratarResposta()
{
    extrairResposta("cteRetRecepcaoResult");
    m_retorno.Leitor.Arquivo = FPRetWS;
    ler(m_retorno, m_retorno.LerXML());
    cMsg = m_retorno.cMsg;
    xMsg = m_retorno.xMsg;
    return cStat == 105; // still being worked on
}

bool TCTeRetRecepcao::processarProtocolos()
{
    const std::vector<Conhecimento *> enviados = m_cte.Conhecimentos.SemAutorizacao();
    for (const TProtDFeRecebido &item : m_retorno.ProtDFe) {
        const TProtCTe protocolo{item.tpAmb, item.verAplic, item.chDFe, item.dhRecbto, item.nProt, item.digVal,
                                 item.cStat, item.xMotivo,  item.Id,    item.cMsg,     item.xMsg};
        Conhecimento *documento = m_cte.Conhecimentos.PelaChave(item.chDFe);
        const bool comTexto = item.cStat != 302; // denied because of its recipient: only the status is kept
        if (documento) documento->ReceberProtocolo(protocolo, comTexto ? item.XMLprotDFe : QString(), FPVersaoServico);
    }
    if (!m_retorno.ProtDFe.empty()) {
        const TProtDFe &primeiro = m_retorno.ProtDFe.front();
        FPMsg = xMotivo = primeiro.xMotivo;
        ChaveCTe = primeiro.chDFe;
        Protocolo = primeiro.nProt;
        cStat = primeiro.cStat;
    }
    QString recusados;
    for (const Conhecimento *documento : enviados)
        if (!documento->Confirmado())
            recusados += QStringLiteral("%1->%2-%3\r\n")
                             .arg(documento->CTe.ide.nCT)
                             .arg(documento->cStat())
                             .arg(documento->Msg());
    if (!recusados.isEmpty()) FPMsg += u"Conhecimento(s) não confirmados:\r\n" + recusados;
    return std::any_of(enviados.begin(), enviados.end(), [](const auto *documento) { return documento->Confirmado(); });
}

QString TCTeRetRecepcao::TextoLogResposta()
{
    return LinhasDoLog({layout(), ambiente(), aplicativo(), {"Recibo", Recibo}, status(), motivo(), uf(),
                        {"cMsg", QString::number(cMsg)}, {"xMsg", xMsg}});
}

} // namespace cte
