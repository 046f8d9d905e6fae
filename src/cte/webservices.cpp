#include "cte/webservices.h"

#include "base/clock.h"
#include "base/rotinas.h"
#include "cte/componente.h"
#include "dfe/auxiliar.h"
#include "dfe/chave.h"
#include "dfe/documentoxml.h"

#include <QDir>

namespace cte {

namespace {

// What stands between the outermost tags.
QString conteudo(const QString &xml)
{
    const qsizetype de = xml.indexOf(u'>', xml.size() - SemDeclaracao(xml).size()) + 1;
    return xml.mid(de, xml.lastIndexOf(u"</") - de);
}

QString comEspaco(QStringView elemento, const QString &versao, const QString &dentro)
{
    return u'<' + elemento + u" versao=\"" + versao + u"\" xmlns=\"" + espacoDeNomes + u"\">" + dentro + u"</" +
           elemento + u'>';
}

} // namespace

// ---- What they share -----------------------------------------------------------------------------------------------

TCTeWebService::TCTeWebService(TBrCTe &componente, TStatusBrCTe status, TLayOutCTe layout)
    : TDFeWebService(componente), m_cte(componente), m_status(status), m_layout(layout)
{
    FPHeaderElement = "cteCabecMsg";
    FPBodyElement = "cteDadosMsg";
}

void TCTeWebService::Clear()
{
    TDFeWebService::Clear();
    versao.clear();
    verAplic.clear();
    xMotivo.clear();
    cStat = 0;
    TpAmb = FPConfiguracoes.WebServices.Ambiente;
    cUF = FPConfiguracoes.WebServices.UFCodigo();
    m_cte.SSL.UseCertificateHTTP = true;
}

void TCTeWebService::PrepararServico()
{
    TDFeWebService::PrepararServico();
    m_cte.SetStatus(m_status);
}

void TCTeWebService::EncerrarServico() { m_cte.SetStatus(TStatusBrCTe::stCTeIdle); }

void TCTeWebService::localizar(TModeloCTe modelo, const QString &uf, TdfeTipoAmbiente ambiente, double doDocumento)
{
    bool ok;
    const TVersaoCTe inicial = doDocumento > 0 ? NumeroParaTVersaoCTe(ok, doDocumento) : m_cte.Configuracoes.VersaoDF;
    const TServicoDFe servico = m_cte.LerServicoDeParams(
        TModeloCTeParaNome(modelo), uf, ambiente, TLayOutCTeParaServico(m_layout), TVersaoCTeParaNumero(inicial));
    FPURL = servico.URL;
    FPVersaoServico = VersaoParaTexto(servico.Versao);
}

// The authority of the state, or the one that stands in for it.
QString TCTeWebService::autorizador(int cUF) const
{
    switch (FPConfiguracoes.Geral.FormaEmissao) {
    case TdfeTipoEmissao::teSVCRS: return "SVC-RS";
    case TdfeTipoEmissao::teSVCSP: return "SVC-SP";
    default: return SiglaUFDeCodigo(cUF);
    }
}

void TCTeWebService::localizarPelosDocumentos()
{
    const TConhecimentos &documentos = m_cte.Conhecimentos;
    if (documentos.Count() == 0) return localizar(m_cte.Configuracoes.ModeloDF, autorizador(cUF), TpAmb);
    const TCTe &primeiro = documentos[0].CTe;
    if (primeiro.ide.tpAmb != TpAmb)
        throw EBrCTeException(QStringLiteral("Ambiente do XML (tpAmb) é diferente do configurado no Componente "
                                             "(Configuracoes.WebServices.Ambiente)"));
    localizar(documentos.Modelo(), autorizador(primeiro.ide.cUF), TpAmb, primeiro.infCTe.versao);
}

void TCTeWebService::localizarPelaChave(const QString &chave, TdfeTipoAmbiente ambiente)
{
    TpAmb = ambiente;
    cUF = UFDaChave(chave);
    localizar(CodigoParaTModeloCTe(ModeloDaChave(chave)), autorizador(cUF), ambiente);
}

void TCTeWebService::ler(const RespostaDFe &resposta, bool lida)
{
    ExigirResposta(lida);
    versao = resposta.versao;
    verAplic = resposta.verAplic;
    TpAmb = resposta.tpAmb;
    cStat = resposta.cStat;
    cUF = resposta.cUF;
    FPMsg = xMotivo = resposta.xMotivo;
}

// ---- One document --------------------------------------------------------------------------------------------------

TCTeConsulta::TCTeConsulta(TBrCTe &componente)
    : TCTeWebService(componente, TStatusBrCTe::stCTeConsulta, TLayOutCTe::LayCTeConsulta)
{
    FPArqEnv = "ped-sit";
    FPArqResp = "sit";
}

void TCTeConsulta::setCTeChave(const QString &chave)
{
    if (chave == m_chave) return;
    if (!ChaveAcessoValida(chave)) throw EBrCTeException(u"Chave \"" + SoNumeros(chave) + u"\" inválida.");
    m_chave = SoNumeros(chave);
}

void TCTeConsulta::Clear()
{
    TCTeWebService::Clear();
    Protocolo.clear();
    DhRecbto = {};
    Retorno = {};
}

void TCTeConsulta::DefinirURL()
{
    const TConhecimentos &documentos = m_cte.Conhecimentos;
    localizarPelaChave(m_chave, documentos.Count() > 0 ? documentos[0].CTe.ide.tpAmb : TpAmb);
}

QString TCTeConsulta::CabecalhoUF() const { return u"<cUF>" + QString::number(UFDaChave(m_chave)) + u"</cUF>"; }

void TCTeConsulta::DefinirDadosMsg()
{
    TConsSitCTe consulta;
    consulta.tpAmb = TpAmb;
    consulta.chCTe = m_chave;
    consulta.Versao = FPVersaoServico;
    CopiarOpcoesGerador(consulta.Gerador.Opcoes);
    consulta.GerarXML();
    FPDadosMsg = consulta.Gerador.ArquivoFormatoXML;
}

bool TCTeConsulta::TratarResposta()
{
    extrairResposta("cteConsultaCTResult");
    Retorno.Leitor.Arquivo = FPRetWS;
    ler(Retorno, Retorno.LerXml());
    escolherProtocolo();
    if (!TBrCTe::cStatProcessado(cStat) && !TBrCTe::cStatCancelado(cStat)) return false;
    Conhecimento *documento = m_cte.Conhecimentos.PelaChave(m_chave);
    if (documento) atualizar(*documento);
    if (ExtrairEventos && (documento || m_cte.Conhecimentos.Count() == 0)) gravarEventos();
    return true;
}

void TCTeConsulta::escolherProtocolo()
{
    const auto vale = [this](const auto &resposta, const QDateTime &quando) {
        Protocolo = resposta.nProt;
        DhRecbto = quando;
    };
    if (!Retorno.protCTe.nProt.isEmpty()) {
        vale(Retorno.protCTe, Retorno.protCTe.dhRecbto);
        FPMsg = Retorno.protCTe.xMotivo;
    }
    if (Retorno.retCancCTe.cStat > 0) {
        vale(Retorno.retCancCTe, Retorno.retCancCTe.dhRecbto);
        FPMsg = xMotivo;
    }
    for (const TRetEventoCTe &evento : Retorno.procEventoCTe)
        for (const TRetInfEvento &resultado : evento.retEvento) {
            if (resultado.tpEvento != TdfeTpEvento::teCancelamento) continue;
            vale(resultado, resultado.dhRegEvento);
            FPMsg = resultado.xMotivo;
        }
}

// What the document holds of its authorisation is never replaced by less.
void TCTeConsulta::atualizar(Conhecimento &documento)
{
    TProtCTe protocolo = Retorno.protCTe;
    const bool deMatoGrosso = cUF == 51 && cStat == 101; // answers with the cancellation as the document's protocol
    if (Retorno.XMLprotCTe.isEmpty() || (TBrCTe::cStatCancelado(protocolo.cStat) && !deMatoGrosso)) {
        if (protocolo.cStat > 0) documento.CTe.procCTe.cStat = protocolo.cStat;
        return;
    }
    protocolo.tpAmb = TpAmb;
    protocolo.verAplic = verAplic;
    protocolo.chCTe = m_chave;
    protocolo.dhRecbto = DhRecbto;
    protocolo.nProt = Protocolo;
    documento.ReceberProtocolo(protocolo, Retorno.XMLprotCTe, FPVersaoServico);
    gravarComEventos(documento);
}

// The document and all that happened to it, in one file.
void TCTeConsulta::gravarComEventos(const Conhecimento &documento)
{
    const TArquivosConf &arquivos = FPConfiguracoes.Arquivos;
    const qsizetype eventos = FPRetWS.indexOf(u"<procEventoCTe");
    if (eventos < 0 || !arquivos.Salvar || (arquivos.SalvarApenasDFeProcessados && !documento.Processado())) return;
    const auto elemento = [this](QStringView nome, const QString &dentro) -> QString {
        return u'<' + nome + u" versao=\"" + versao + u"\">" + dentro + u"</" + nome + u'>';
    };
    const QString ocorridos = FPRetWS.mid(eventos, FPRetWS.indexOf(u"</retConsSitCTe") - eventos);
    m_cte.Gravar(documento.CalcularNomeArquivoCompleto(m_chave + u"-CTeDFe.xml"),
                 u"<CTeDFe>" + elemento(u"procCTe", conteudo(documento.XMLOriginal())) +
                     elemento(u"procEventoCTe", ocorridos) + u"</CTeDFe>");
}

void TCTeConsulta::gravarEventos()
{
    if (!FPConfiguracoes.Arquivos.Salvar) return;
    for (TRetEventoCTe &evento : Retorno.procEventoCTe) {
        evento.XML = comEspaco(u"procEventoCTe", versao, conteudo(evento.XML));
        const QString numero = SoNumeros(evento.InfEvento.Id);
        const QString nome = numero.isEmpty() ? Clock::now().toString(u"yyyyMMddHHmmss") : numero;
        m_cte.Gravar(nome + u"-procEventoCTe.xml", evento.XML,
                     m_cte.GetPathEvento(evento.InfEvento.tpEvento, evento.InfEvento.CNPJ, {}));
    }
}

QString TCTeConsulta::TextoLogResposta()
{
    return LinhasDoLog({layout(), {"Identificador", m_chave}, ambiente(), aplicativo(), status(), motivo(), uf(),
                        {"Chave Acesso", m_chave}, {"Recebimento", data(DhRecbto)}, {"Protocolo", Protocolo},
                        {"Digest Value", Retorno.protCTe.digVal}});
}

// ---- Numbers that are never used -----------------------------------------------------------------------------------

TCTeInutilizacao::TCTeInutilizacao(TBrCTe &componente)
    : TCTeWebService(componente, TStatusBrCTe::stCTeInutilizacao, TLayOutCTe::LayCTeInutilizacao)
{
    FPArqEnv = "ped-inu";
    FPArqResp = "inu";
}

void TCTeInutilizacao::setJustificativa(const QString &texto)
{
    const QString justificativa = texto.trimmed();
    if (justificativa.isEmpty())
        LevantarErro("Informar uma Justificativa para Inutilização de numeração do Conhecimento Eletronico");
    if (justificativa.size() < 15)
        LevantarErro("A Justificativa para Inutilização de numeração do Conhecimento Eletronico deve ter no minimo 15 "
                     "caracteres");
    m_justificativa = justificativa;
}

void TCTeInutilizacao::Clear()
{
    TCTeWebService::Clear();
    Protocolo.clear();
    dhRecbto = {};
    XML_ProcInutCTe.clear();
    NomeArquivo.clear();
}

void TCTeInutilizacao::DefinirURL()
{
    bool ok;
    const TModeloCTe modelo = CodigoParaTModeloCTe(ok, QString::number(Modelo));
    if (!ok) throw EBrCTeException(u"Modelo Inválido: " + QString::number(Modelo));
    localizar(modelo, FPConfiguracoes.WebServices.UF(), TpAmb);
}

void TCTeInutilizacao::DefinirDadosMsg()
{
    TinutCTe pedido;
    pedido.tpAmb = TpAmb;
    pedido.cUF = cUF;
    pedido.ano = Ano;
    pedido.CNPJ = CNPJ;
    pedido.modelo = Modelo;
    pedido.serie = Serie;
    pedido.nCTIni = NumeroInicial;
    pedido.nCTFin = NumeroFinal;
    pedido.xJust = m_justificativa;
    pedido.Versao = FPVersaoServico;
    CopiarOpcoesGerador(pedido.Gerador.Opcoes);
    pedido.GerarXML();
    AssinarDadosMsg(pedido.Gerador.ArquivoFormatoXML, "inutCTe", "infInut",
                    "Falha ao assinar Inutilização de numeração.");
    ID = pedido.IDInutilizacao;
}

bool TCTeInutilizacao::TratarResposta()
{
    extrairResposta("cteInutilizacaoCTResult");
    TRetInutCTe retorno;
    retorno.Leitor.Arquivo = FPRetWS;
    ler(retorno, retorno.LerXml());
    dhRecbto = retorno.dhRecbto;
    Protocolo = retorno.nProt;
    if (cStat != 102 && cStat != 682) return false; // 682: they were voided before
    XML_ProcInutCTe =
        ComDeclaracaoUtf8(comEspaco(u"ProcInutCTe", FPVersaoServico, SemDeclaracao(FPDadosMsg) + FPRetWS));
    const TArquivosConf &arquivos = FPConfiguracoes.Arquivos;
    NomeArquivo = QDir(m_cte.GetPathInu(arquivos.SepararPorCNPJ ? CNPJ : QString(), {}))
                      .filePath(PrefixoArquivo() + u"-procInutCTe.xml");
    if (arquivos.Salvar) m_cte.Gravar(NomeArquivo, XML_ProcInutCTe);
    return cStat == 102;
}

QString TCTeInutilizacao::TextoLogResposta()
{
    return LinhasDoLog(
        {layout(), ambiente(), aplicativo(), status(), motivo(), uf(), {"Recebimento", data(dhRecbto)}});
}

QString TCTeInutilizacao::PrefixoArquivo() const { return SoNumeros(ID); }

// ---- Events --------------------------------------------------------------------------------------------------------

namespace {

// What each kind that can be sent says of itself, in an element named like its schema.
TSchemaCTe schemaDo(TdfeTpEvento tipo)
{
    using enum TdfeTpEvento;
    using enum TSchemaCTe;
    switch (tipo) {
    case teCCe: return schevCCeCTe;
    case teCancelamento: return schevCancCTe;
    case teEPEC: return schevEPECCTe;
    case teMultiModal: return schevRegMultimodal;
    case tePrestDesacordo: return schevPrestDesacordo;
    case teGTV: return schevGTV;
    case teComprEntrega: return schevCECTe;
    case teCancComprEntrega: return schevCancCECTe;
    default: return schErro;
    }
}

} // namespace

TCTeEnvEvento::TCTeEnvEvento(TBrCTe &componente)
    : TCTeWebService(componente, TStatusBrCTe::stCTeEvento, TLayOutCTe::LayCTeEvento)
{
    FPArqEnv = "ped-eve";
    FPArqResp = "eve";
}

void TCTeEnvEvento::Clear()
{
    TCTeWebService::Clear();
    EventoRetorno = {};
}

TInfEventoCollectionItem &TCTeEnvEvento::evento() const { return m_cte.EventoCTe.Evento.at(Indice); }

void TCTeEnvEvento::DefinirURL()
{
    const TInfEvento &info = evento().InfEvento;
    const bool nacional = info.tpEvento == TdfeTpEvento::teEPEC;
    m_layout = nacional ? TLayOutCTe::LayCTeEventoAN : TLayOutCTe::LayCTeEvento;
    localizarPelaChave(info.chCTe, info.tpAmb);
}

void TCTeEnvEvento::DefinirDadosMsg()
{
    TEventoCTe &pedido = m_cte.EventoCTe;
    const TSchemaCTe detalhe = schemaDo(evento().InfEvento.tpEvento);
    if (detalhe == TSchemaCTe::schErro)
        throw EBrCTeException(u"Falha na validação dos dados do Evento: o tipo \"" + evento().InfEvento.DescEvento() +
                              u"\" não é enviado pelo emitente");
    pedido.idLote = idLote;
    pedido.Versao = FPVersaoServico;
    CopiarOpcoesGerador(pedido.Gerador.Opcoes);
    pedido.GerarXML(Indice);
    AssinarDadosMsg(pedido.Gerador.ArquivoFormatoXML, "eventoCTe", "infEvento", "Falha ao assinar o Envio de Evento ");
    validar(detalhe);
}

void TCTeEnvEvento::validar(TSchemaCTe detalhe)
{
    const double v = TextoParaVersao(FPVersaoServico);
    const QString parte =
        DocumentoComNamespace(FPDadosMsg, TSchemaCTeParaCodigo(detalhe), m_cte.GetNameSpaceURI());
    QString motivo;
    if (!m_cte.SSL.Validar(FPDadosMsg, m_cte.GerarNomeArqSchema(m_layout, v), motivo) ||
        !m_cte.SSL.Validar(parte, m_cte.GerarNomeArqSchema(detalhe, v), motivo))
        throw EBrCTeException(u"Falha na validação dos dados do Evento: " + motivo);
}

void TCTeEnvEvento::MontarEnvelopeSoap()
{
    FPSoapVersion = FPConfiguracoes.WebServices.UFCodigo() == 51 ? "soap" : "soap12"; // Mato Grosso knows no other
    TCTeWebService::MontarEnvelopeSoap();
    FPEnvelopeSoap = ComDeclaracaoUtf8(FPEnvelopeSoap);
}

bool TCTeEnvEvento::TratarResposta()
{
    extrairResposta("cteRecepcaoEventoResult");
    EventoRetorno.Leitor.Arquivo = FPRetWS;
    ExigirResposta(EventoRetorno.LerXml());
    versao = EventoRetorno.versao;
    cStat = EventoRetorno.cStat;
    TpAmb = EventoRetorno.tpAmb;
    FPMsg = xMotivo = EventoRetorno.xMotivo;
    if (cStat != 134 && cStat != 135 && cStat != 136) return false;
    for (TRetInfEvento &resultado : EventoRetorno.retEvento) {
        if (resultado.chCTe != evento().InfEvento.chCTe) continue;
        guardar(resultado);
        break;
    }
    return true;
}

// The event with the authority's answer in one text: what is stored and handed on.
void TCTeEnvEvento::guardar(TRetInfEvento &resultado)
{
    const TInfEvento &info = evento().InfEvento;
    resultado.XML = ComDeclaracaoUtf8(
        comEspaco(u"procEventoCTe", FPVersaoServico, SemDeclaracao(FPDadosMsg) + SemDeclaracao(FPRetWS)));
    if (FPConfiguracoes.Arquivos.Salvar) {
        resultado.NomeArquivo = QDir(m_cte.GetPathEvento(info.tpEvento, info.CNPJ, info.detEvento.IE))
                                    .filePath(SoNumeros(info.Id) + u"-procEventoCTe.xml");
        m_cte.Gravar(resultado.NomeArquivo, resultado.XML);
    }
    evento().RetInfEvento = resultado;
}

QString TCTeEnvEvento::TextoLogResposta()
{
    const std::vector<TRetInfEvento> &resultados = EventoRetorno.retEvento;
    return LinhasDoLog({layout(), ambiente(), aplicativo(), status(), motivo()}) +
           (resultados.empty() ? QString() : LinhasDoLog({{"Recebimento", data(resultados.front().dhRegEvento)}}));
}

// ---- All of them ---------------------------------------------------------------------------------------------------

TWebServices::TWebServices(TBrCTe &componente)
    : Enviar(componente), Retorno(componente), Consulta(componente), Inutilizacao(componente), EnvEvento(componente),
      m_cte(componente)
{
}

void TWebServices::exigir(bool atendido, const TCTeWebService &servico)
{
    if (!atendido) m_cte.GerarException(servico.Msg());
}

void TWebServices::Envia(const QString &ALote, bool ASincrono)
{
    Enviar.Lote = ALote.trimmed();
    Enviar.Sincrono = ASincrono;
    exigir(Enviar.Executar(), Enviar);
    if (!Enviar.EmLote()) return; // answered at once
    Retorno.Recibo = Enviar.Recibo;
    exigir(Retorno.Executar(), Retorno);
}

void TWebServices::Inutiliza(const QString &CNPJ, const QString &AJustificativa, int Ano, int Modelo, int Serie,
                             int NumeroInicial, int NumeroFinal)
{
    const QString digitos = SoNumeros(CNPJ);
    if (!CNPJValido(digitos)) throw EBrCTeException(u"CNPJ: " + digitos + u", inválido.");
    Inutilizacao.CNPJ = digitos;
    Inutilizacao.Modelo = Modelo;
    Inutilizacao.Serie = Serie;
    Inutilizacao.Ano = Ano;
    Inutilizacao.NumeroInicial = NumeroInicial;
    Inutilizacao.NumeroFinal = NumeroFinal;
    Inutilizacao.setJustificativa(AJustificativa);
    exigir(Inutilizacao.Executar(), Inutilizacao);
}

} // namespace cte
