// Sending documents and fetching the result of a batch.
#include "base/message.h"
#include "dfe/chave.h"
#include "dfe/documentoxml.h"
#include "dfe/emissao/emissor.h"
#include "dfe/gzip.h"

#include <QScopeGuard>

// ---- What the clients share ----------------------------------------------------------------------------------------

TClienteDeEmissao::TClienteDeEmissao(TEmissorDFe &componente, TStatusDFe status, const TServicoDaFamilia &servico,
                                     const char *pedido, const char *resposta)
    : TClienteDFe(componente, status, servico, pedido, resposta), m_emissor(componente), m_regras(componente.Regras())
{
}

void TClienteDeEmissao::localizarPelosDocumentos()
{
    const TdfeTipoEmissao emissao = FPConfiguracoes.Geral.FormaEmissao;
    const std::vector<TDocumentoEmitido *> documentos = m_emissor.Documentos();
    if (documentos.empty())
        return localizar(m_emissor.GetNomeModeloDFe(), m_emissor.Autorizador(cUF, emissao),
                         m_emissor.VersaoConfigurada());
    m_emissor.ConferirAmbiente(*documentos.front());
    const TDocumentoEmitido::Identificacao primeiro = documentos.front()->identificacao();
    localizar(m_familia.modelo(primeiro.modelo).elemento, m_emissor.Autorizador(primeiro.cUF, emissao),
              primeiro.versao);
}

// Whoever stands in for the state's authority now knows only what it has authorised itself.
void TClienteDeEmissao::localizarPelaChave(const QString &chave, TdfeTipoEmissao emissao)
{
    if (emissao != TEmissorDFe::EmissaoDe(chave)) emissao = TdfeTipoEmissao::teNormal;
    cUF = UFDaChave(chave);
    localizar(m_familia.modelo(ModeloDaChave(chave).toInt()).elemento, m_emissor.Autorizador(cUF, emissao),
              m_emissor.VersaoConfigurada());
}

void TClienteDeEmissao::outroConteudo(const TDocumentoEmitido &documento, const TProtDFe &protocolo)
{
    if (FPConfiguracoes.Geral.ValidarDigest && XmlAssinado(documento.XMLOriginal()))
        m_familia.falhar(u"DigestValue do documento " + documento.NumID() + u" não confere.");
    Message::warning(QStringLiteral("A SEFAZ tem o %1 %2 com o protocolo %3, mas com outro conteúdo.\n"
                                    "Este XML não é o que ela recebeu e fica sem protocolo.")
                         .arg(m_familia.sigla, QString::number(documento.identificacao().numero), protocolo.nProt));
}

bool TServicosDeEmissao::Envia(const QString &ALote, bool ASincrono)
{
    Retorno.Clear();
    Enviar.Lote = ALote.trimmed();
    Enviar.Sincrono = ASincrono;
    if (!Enviar.Exigir()) return false;
    if (!Enviar.EmLote()) return true; // answered at once
    Retorno.Recibo = Enviar.Recibo;
    return Retorno.Exigir();
}

// ---- Sending -------------------------------------------------------------------------------------------------------

TDFeRecepcao::TDFeRecepcao(TEmissorDFe &componente)
    : TClienteDeEmissao(componente, TStatusDFe::stRecepcao, {}, "env-lot", "rec")
{
}

// The first way that the model has; the last one when it is to be answered at once.
const TRegrasDeEmissao::Modo &TDFeRecepcao::modo() const
{
    const std::vector<TDocumentoEmitido *> documentos = m_emissor.Documentos();
    const int modelo = documentos.empty() ? 0 : documentos.front()->identificacao().modelo;
    const TRegrasDeEmissao::Modo *achado = nullptr;
    for (const TRegrasDeEmissao::Modo &modo : m_regras.modos)
        if (modo.modelo == m_familia.modelo(modelo).codigo && (!achado || Sincrono)) achado = &modo;
    return *achado;
}

void TDFeRecepcao::Clear()
{
    TClienteDeEmissao::Clear();
    Recibo.clear();
    Protocolo.clear();
    dhRecbto = {};
    TMed = 0;
    m_chave.clear();
    m_enviados.clear();
}

bool TDFeRecepcao::Executar()
{
    const auto seNaoSaiu = qScopeGuard([this] {
        for (const auto &[envio, repetido] : m_enviados)
            if (!PodeTerChegado() && !repetido) envio.esquecer();
    });
    return TClienteDeEmissao::Executar();
}

void TDFeRecepcao::DefinirURL()
{
    m_servico = modo().servico;
    FPHeaderElement = modo().comCabecalho ? QString(m_familia.nome.toLower() + u"CabecMsg") : QString();
    FPArqResp = EmLote() ? "rec" : "pro-lot";
    localizarPelosDocumentos();
}

void TDFeRecepcao::DefinirDadosMsg()
{
    const std::vector<TDocumentoEmitido *> pendentes = m_emissor.Pendentes();
    if (!EmLote() && pendentes.size() > 1) LevantarErro(TEmissorDFe::Excedido(modo().sozinho, 1, pendentes.size()));
    const QString &elemento = m_familia.modelo(modo().modelo).elemento;
    for (TDocumentoEmitido *documento : pendentes) {
        documento->protocolo() = {}; // of an earlier refusal
        FPDadosMsg += SemDeclaracao(DocumentoComNamespace(documento->XMLAssinado(), elemento, m_familia.espaco));
    }
    if (modo().compactado) FPDadosMsg = QString::fromLatin1(Compactar(FPDadosMsg.toUtf8()).toBase64());
    else if (EmLote())
        FPDadosMsg = QStringLiteral(R"(<envi%1 xmlns="%2" versao="%3"><idLote>%4</idLote>%5</envi%1>)")
                         .arg(m_familia.nome, m_familia.espaco, FPVersaoServico, Lote, FPDadosMsg);
    if (FPDadosMsg.size() > m_regras.maximoDeKbytes * 1024)
        LevantarErro(QStringLiteral("Tamanho do XML de Dados superior a %1 Kbytes. Tamanho atual: %2 Kbytes")
                         .arg(m_regras.maximoDeKbytes)
                         .arg(FPDadosMsg.size() / 1024));
    for (TDocumentoEmitido *documento : pendentes) {
        const size_t antes = documento->EnviosSemResposta().size();
        const TEnvioSemResposta envio = documento->GuardarEnvio();
        m_enviados.push_back({envio, documento->EnviosSemResposta().size() == antes});
    }
}

// An answer that isn't understood may have left it there.
void TDFeRecepcao::Recusado(const TDocumentoEmitido &documento, int status)
{
    if (!cStatSemEfeito(status)) return;
    for (const auto &[envio, repetido] : m_enviados)
        if (envio.chave() == documento.NumID() && !repetido) envio.esquecer();
}

bool TDFeRecepcao::recusarTodos()
{
    for (const TDocumentoEmitido *documento : m_emissor.Pendentes()) Recusado(*documento, cStat);
    return false;
}

bool TDFeRecepcao::TratarResposta() { return EmLote() ? tratarLote() : tratarDocumento(); }

bool TDFeRecepcao::tratarLote()
{
    TretEnvDFe retorno;
    retorno.Leitor.Arquivo = extrairResposta();
    ler(retorno, retorno.LerXml(modo().respostas.first()));
    Recibo = retorno.infRec.nRec.trimmed();
    dhRecbto = retorno.infRec.dhRecbto;
    TMed = retorno.infRec.tMed;
    if (cStat == cStatContingenciaEncerrada) cStat = cStatParadoSemPrevisao;
    if (cStat != 103) return recusarTodos();
    for (Enviado &enviado : m_enviados) enviado.envio.anotarRecibo(Recibo);
    return true;
}

bool TDFeRecepcao::tratarDocumento()
{
    TRetConsSitDFe retorno(m_familia);
    retorno.Leitor.Arquivo = extrairResposta();
    ler(retorno, std::ranges::any_of(modo().respostas, [&](const QString &raiz) { return retorno.LerXml(raiz); }));
    const TProtDFe &protocolo = retorno.protDFe;
    if (protocolo.cStat > 0) cStat = protocolo.cStat;
    if (!protocolo.xMotivo.isEmpty()) FPMsg = xMotivo = protocolo.xMotivo;
    m_chave = protocolo.chDFe;
    dhRecbto = protocolo.dhRecbto;
    if (!cStatConfirmado(cStat) && !protocolo.Processado()) return recusarTodos();
    TDocumentoEmitido *documento = m_emissor.PelaChave(m_chave);
    if (!documento) return false; // what became of ours is still to be asked
    if (!documento->ReceberProtocolo(protocolo, retorno.XMLprotDFe, FPVersaoServico)) {
        outroConteudo(*documento, protocolo);
        return false;
    }
    Protocolo = protocolo.nProt;
    return true;
}

QString TDFeRecepcao::TextoLogResposta()
{
    const QString inicio = LinhasDoLog({layout(), ambiente(), aplicativo(), status(), motivo(), uf()});
    const QByteArray ch = "ch" + m_familia.nome.toLatin1();
    if (!EmLote()) return inicio + LinhasDoLog({{"dhRecbto", data(dhRecbto)}, {ch.constData(), m_chave}});
    return inicio
           + LinhasDoLog({{"Recibo", Recibo}, {"Recebimento", data(dhRecbto)}, {"Tempo Médio", QString::number(TMed)}});
}

// ---- The result of a batch -----------------------------------------------------------------------------------------

TDFeRecibo::TDFeRecibo(TEmissorDFe &componente, TStatusDFe status)
    : TClienteDeEmissao(componente, status, componente.Regras().recibo, "ped-rec", "pro-rec"), Retorno(m_familia.nome)
{
}

void TDFeRecibo::Clear()
{
    TClienteDeEmissao::Clear();
    Retorno = TRetConsReciDFe(m_familia.nome);
    cMsg = 0;
    xMsg.clear();
}

bool TDFeRecibo::Perguntar(const TEnvioSemResposta &envio)
{
    Recibo = envio.recibo();
    m_chave = envio.chave();
    const auto depois = qScopeGuard([this] { m_chave.clear(); });
    return Executar();
}

void TDFeRecibo::DefinirURL()
{
    if (m_chave.isEmpty()) localizarPelosDocumentos();
    else localizarPelaChave(m_chave, TEmissorDFe::EmissaoDe(m_chave));
}

void TDFeRecibo::DefinirDadosMsg()
{
    TConsReciDFe consulta(FPVersaoServico, m_familia.nome, m_familia.espaco);
    consulta.tpAmb = TpAmb;
    consulta.nRec = Recibo.trimmed();
    escrever(consulta);
}

bool TDFeRecibo::TratarResposta()
{
    Retorno.Leitor.Arquivo = extrairResposta();
    ler(Retorno, Retorno.LerXML());
    cMsg = Retorno.cMsg;
    xMsg = Retorno.xMsg;
    return cStat == 104;
}

QString TDFeRecibo::TextoLogResposta()
{
    return LinhasDoLog({layout(), ambiente(), aplicativo(), {"Recibo", Recibo}, status(), motivo(), uf()});
}

void TDFeRetRecepcao::Clear()
{
    TDFeRecibo::Clear();
    ChaveDFe.clear();
    Protocolo.clear();
}

bool TDFeRetRecepcao::Executar()
{
    constexpr int emProcessamento = 105;
    const TBrDFe::Operacao operacao(m_emissor);
    m_emissor.SetStatus(m_status);
    const auto livre = qScopeGuard([this] { m_emissor.SetStatus(TStatusDFe::stIdle); });
    const TWebServicesConf &conf = FPConfiguracoes.WebServices;
    m_emissor.Pausar(conf.AguardarConsultaRet);
    for (int repetidas = 0; !TDFeRecibo::Executar(); ++repetidas) {
        if (cStat != emProcessamento || repetidas == conf.Tentativas()) return false;
        m_emissor.Pausar(conf.IntervaloTentativas());
    }
    return processarProtocolos();
}

void TDFeRetRecepcao::Relatar(const TProtDFe &protocolo)
{
    FPMsg = xMotivo = protocolo.xMotivo;
    ChaveDFe = protocolo.chDFe;
    Protocolo = protocolo.nProt;
    cStat = protocolo.cStat;
}

bool TDFeRetRecepcao::processarProtocolos()
{
    const std::vector<TDocumentoEmitido *> enviados = m_emissor.Pendentes();
    for (const TProtDFeRecebido &item : Retorno.ProtDFe) {
        TDocumentoEmitido *documento = m_emissor.PelaChave(item.chDFe);
        if (!documento || documento->Definitivo()) continue;
        if (!item.Processado()) {
            documento->protocolo() = item;
            documento->protocolo().nProt.clear();
            m_emissor.Servicos().Enviar.Recusado(*documento, item.cStat);
        } else if (!documento->ReceberProtocolo(item, item.XMLprotDFe, FPVersaoServico)) {
            outroConteudo(*documento, item);
        }
    }
    if (!Retorno.ProtDFe.empty()) Relatar(Retorno.ProtDFe.front());

    QString recusados;
    for (const TDocumentoEmitido *documento : enviados)
        if (!documento->Confirmado())
            recusados += QString::number(documento->identificacao().numero) + u"->"
                         + QString::number(documento->cStat()) + u'-' + documento->Msg() + u"\r\n";
    if (!recusados.isEmpty()) FPMsg = m_regras.naoConfirmados + u"\r\n" + recusados;
    return std::ranges::any_of(enviados, &TDocumentoEmitido::Confirmado);
}

QString TDFeRetRecepcao::TextoLogResposta()
{
    return TDFeRecibo::TextoLogResposta() + LinhasDoLog({{"cMsg", QString::number(cMsg)}, {"xMsg", xMsg}});
}
