#include "dfe/clientes.h"

#include "base/rotinas.h"

#include <QDir>

// ---- What they share -----------------------------------------------------------------------------------------------

TClienteDFe::TClienteDFe(TBrDFe &componente, TStatusDFe status, const TServicoDaFamilia &servico, const char *pedido,
                         const char *resposta)
    : TDFeWebService(componente), m_familia(componente.Familia()), m_status(status), m_servico(servico)
{
    FPHeaderElement = m_familia.nome.toLower() + u"CabecMsg";
    FPBodyElement = m_familia.nome.toLower() + u"DadosMsg";
    FPArqEnv = pedido;
    FPArqResp = resposta;
}

void TClienteDFe::Clear()
{
    TDFeWebService::Clear();
    versao.clear();
    verAplic.clear();
    xMotivo.clear();
    cStat = 0;
    TpAmb = FPConfiguracoes.WebServices.Ambiente;
    cUF = FPConfiguracoes.WebServices.UFCodigo();
    FPDFeOwner.SSL.UseCertificateHTTP = true;
}

bool TClienteDFe::Exigir()
{
    if (Executar()) return true;
    if (cStat != 0 || !FPRetWS.isEmpty()) LevantarErro(FPMsg); // Executar itself tells that there was no answer
    return false;
}

void TClienteDFe::PrepararServico()
{
    TDFeWebService::PrepararServico();
    FPDFeOwner.SetStatus(m_status);
}

void TClienteDFe::EncerrarServico() { FPDFeOwner.SetStatus(TStatusDFe::stIdle); }

void TClienteDFe::DefinirURL()
{
    localizar(FPDFeOwner.GetNomeModeloDFe(), FPConfiguracoes.WebServices.UF(), FPDFeOwner.VersaoConfigurada());
}

QString TClienteDFe::classe() const
{
    const QString nome = TDFeWebService::classe();
    return nome.startsWith(u"TDFe") ? QString(u'T' + m_familia.nome + nome.mid(4)) : nome;
}

void TClienteDFe::localizar(const QString &modelo, const QString &uf, double versao)
{
    const TServicoDFe servico = FPDFeOwner.LerServicoDeParams(modelo, uf, TpAmb, m_servico.naTabela, versao);
    FPURL = servico.URL;
    FPVersaoServico = VersaoParaTexto(servico.Versao);
}

void TClienteDFe::ler(const RespostaDFe &resposta, bool lida)
{
    ExigirResposta(lida);
    versao = resposta.versao;
    verAplic = resposta.verAplic;
    TpAmb = resposta.tpAmb;
    cStat = resposta.cStat;
    cUF = resposta.cUF;
    FPMsg = xMotivo = resposta.xMotivo;
}

QString TClienteDFe::inoperante(const QString &servico)
{
    return u"Web service" + servico + u"\r\n- Inativo ou inoperante. Tente novamente.";
}

// ---- Status of the service -----------------------------------------------------------------------------------------

void TDFeStatusServico::Clear()
{
    TClienteDFe::Clear();
    dhRecbto = dhRetorno = {};
    TMed = 0;
    xObs.clear();
}

void TDFeStatusServico::DefinirDadosMsg()
{
    TConsStatServ pedido(FPVersaoServico, m_familia.espaco, m_familia.nome, false);
    pedido.tpAmb = TpAmb;
    escrever(pedido);
}

bool TDFeStatusServico::TratarResposta()
{
    TRetConsStatServ retorno(m_familia.nome);
    retorno.Leitor.Arquivo = extrairResposta();
    ler(retorno, retorno.LerXml());
    dhRecbto = retorno.dhRecbto;
    dhRetorno = retorno.dhRetorno;
    TMed = retorno.tMed;
    xObs = retorno.xObs;
    FPMsg = xMotivo + u"\r\n" + xObs;
    constexpr int esperaMaxima = 60; // seconds, whatever the authority says of itself
    TWebServicesConf &conf = FPConfiguracoes.WebServices;
    if (conf.AjustaAguardaConsultaRet) conf.AguardarConsultaRet = std::clamp(TMed, 0, esperaMaxima) * 1000;
    return cStat == 107;
}

QString TDFeStatusServico::TextoLogResposta()
{
    return LinhasDoLog({layout(),
                        ambiente(),
                        aplicativo(),
                        status(),
                        motivo(),
                        uf(),
                        {"Recebimento", data(dhRecbto)},
                        {"Tempo Médio", QString::number(TMed)},
                        {"Retorno", data(dhRetorno)},
                        {"Observação", xObs}});
}

// ---- Distribution --------------------------------------------------------------------------------------------------

TDistribuicaoDFe::TDistribuicaoDFe(TBrDFe &componente, const Nomes &nomes)
    : TClienteDFe(componente, TStatusDFe::stDistDFeInt, nomes.servico, "con-dist-dfe", "dist-dfe"),
      retDistDFeInt(m_familia.nome), m_nomes(nomes)
{
    if (nomes.pedido.tagGrupoMsg.isEmpty()) return;
    FPHeaderElement.clear();
    FPBodyElement = nomes.servico.metodo;
}

void TDistribuicaoDFe::Clear()
{
    TClienteDFe::Clear();
    retDistDFeInt = TRetDistDFeInt(m_familia.nome);
    ListaArqs.clear();
    NomeArq.clear();
}

bool TDistribuicaoDFe::Buscar(int cUFAutor, const QString &CNPJCPF, const QString &ultNSU, const QString &NSU,
                              const QString &Chave)
{
    this->cUFAutor = cUFAutor;
    this->CNPJCPF = CNPJCPF;
    this->ultNSU = ultNSU;
    this->NSU = NSU;
    this->Chave = Chave;
    return Exigir();
}

void TDistribuicaoDFe::DefinirURL()
{
    localizar(m_familia.nome, m_nomes.uf.isEmpty() ? FPConfiguracoes.WebServices.UF() : m_nomes.uf,
              m_nomes.versao > 0 ? m_nomes.versao : FPDFeOwner.VersaoConfigurada());
}

void TDistribuicaoDFe::DefinirDadosMsg()
{
    TDistDFeInt pedido(FPVersaoServico, m_familia.espaco, m_nomes.pedido);
    pedido.tpAmb = TpAmb;
    pedido.cUFAutor = cUFAutor;
    pedido.CNPJCPF = CNPJCPF;
    pedido.ultNSU = ultNSU;
    pedido.NSU = NSU;
    pedido.Chave = Chave.trimmed();
    escrever(pedido);
}

bool TDistribuicaoDFe::TratarResposta()
{
    retDistDFeInt.Leitor.Arquivo = extrairResposta();
    ler(retDistDFeInt, retDistDFeInt.LerXml());
    for (TdocZip &item : retDistDFeInt.docZip) {
        if (item.XML.isEmpty()) continue;
        NomeArq = nomeDe(item);
        if (NomeArq.isEmpty()) continue;
        ListaArqs << NomeArq;
        if (!FPConfiguracoes.Arquivos.Salvar) continue;
        item.NomeArq = QDir(CaminhoDocumento(item)).filePath(NomeArq);
        FPDFeOwner.Gravar(item.NomeArq, item.XML);
    }
    return cStat == 137 || cStat == 138;
}

QString TDistribuicaoDFe::nomeDe(const TdocZip &item) const
{
    using enum TSchemaDFe;
    const TresEvento &evento = item.resEvento;
    switch (item.schema) {
    case schprocNFe:
    case schprocCTe:
    case schprocCTeOS:
    case schprocGTVe:
    case schprocMDFe:
    case schprocBPe: return m_familia.arquivo(item.resDFe.chDFe);
    case schprocEventoNFe:
    case schprocEventoCTe:
    case schprocEventoMDFe:
    case schprocEventoBPe: return m_familia.arquivoDoEvento(item.procEvento.Id);
    case schresEvento:
        if (!m_nomes.comResumos) return {};
        return SoNumeros(TpEventoParaCodigo(evento.tpEvento)) + SoNumeros(evento.chDFe)
               + InteiroComZeros(evento.nSeqEvento, 2) + u"-resEvento" + m_familia.nome + u".xml";
    default:
        if (!m_nomes.comResumos) return {};
        return SoNumeros(item.resDFe.chDFe) + u"-res" + m_familia.nome + u".xml";
    }
}

QString TDistribuicaoDFe::CaminhoDocumento(const TdocZip &item)
{
    const auto dia = [this](const QDateTime &momento) {
        return FPConfiguracoes.Arquivos.EmissaoPathDFe ? momento.date() : QDate();
    };
    const auto doEvento = [&](const auto &evento, const QString &autor) {
        return FPDFeOwner.GetPathDownloadEvento(evento.tpEvento, item.resDFe.xNome, autor, item.resDFe.IE,
                                                dia(evento.dhEvento));
    };
    if (!item.procEvento.chDFe.isEmpty()) return doEvento(item.procEvento, item.procEvento.CNPJ);
    if (!item.resEvento.chDFe.isEmpty()) return doEvento(item.resEvento, item.resEvento.CNPJCPF);
    return FPDFeOwner.GetPathDownload(item.resDFe.xNome, item.resDFe.CNPJCPF, item.resDFe.IE, dia(item.resDFe.dhEmi));
}

QString TDistribuicaoDFe::TextoLogResposta()
{
    return LinhasDoLog({layout(),
                        ambiente(),
                        aplicativo(),
                        status(),
                        motivo(),
                        {"Resposta", data(retDistDFeInt.dhResp)},
                        {"Último NSU", retDistDFeInt.ultNSU},
                        {"Máximo NSU", retDistDFeInt.maxNSU}});
}
