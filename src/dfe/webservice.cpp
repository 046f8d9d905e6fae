#include "dfe/webservice.h"

#include "base/clock.h"
#include "base/message.h"
#include "base/paths.h"
#include "base/rotinas.h"
#include "dfe/documentoxml.h"
#include "dfe/gerador.h"

#include <QRegularExpression>
#include <QScopeGuard>

#include <cxxabi.h>

QString TDFeWebService::classe() const
{
    const std::unique_ptr<char, decltype(&free)> nome(
        abi::__cxa_demangle(typeid(*this).name(), nullptr, nullptr, nullptr), free);
    return QString::fromLatin1(nome.get()).section(u':', -1);
}

// ---- One exchange -------------------------------------------------------------------------------------------------

bool TDFeWebService::Executar()
{
    const TBrDFe::Operacao operacao(FPDFeOwner);
    m_podeTerChegado = false;
    RegistrarLog(u"Início " + classe(), false);
    PrepararServico();
    const auto encerrar = qScopeGuard([this] { EncerrarServico(); });
    DefinirDadosMsg();
    MontarEnvelopeSoap();
    salvar(FPArqEnv, FPDadosMsg, FPEnvelopeSoap);
    try {
        TransmitirEnvelope();
        // Whatever the answer says, it is logged and kept. A copy that can't be written doesn't undo what was done.
        const auto guardar = qScopeGuard([this] {
            try {
                RegistrarLog(TextoLogResposta(), true);
                salvar(FPArqResp, FPRetWS, FPRetornoWS);
            } catch (const std::exception &erro) {
                RegistrarLog(QString::fromUtf8(erro.what()), true);
            }
        });
        return TratarResposta();
    } catch (const std::exception &erro) {
        // Who gave up the wait isn't told that the service doesn't work.
        LevantarErro(FPDFeOwner.Desistiu() ? QString() : TextoErroExcecao(erro), &erro);
        return false;
    }
}

void TDFeWebService::Clear()
{
    for (QString *texto : {&FPDadosMsg, &FPEnvelopeSoap, &FPRetornoWS, &FPRetWS, &FPMsg}) texto->clear();
    m_podeTerChegado = false;
}

void TDFeWebService::PrepararServico()
{
    const auto exigir = [this](const QString &valor, const char *nome) {
        if (valor.isEmpty()) LevantarErro(QString::fromUtf8(nome) + u" não definido para: " + classe());
    };
    Clear();
    DefinirURL();
    if (FPURL.isEmpty()) LevantarErro(u"URL não definida para: " + classe());
    DefinirServicoEAction();
    exigir(FPServico, "Servico");
    exigir(FPSoapAction, "SoapAction");
    if (FPSoapAction == u"*") FPSoapAction.clear();
}

void TDFeWebService::MontarEnvelopeSoap()
{
    const auto elemento = [](const QString &nome, const QString &atributos, const QString &conteudo) -> QString {
        return u'<' + nome + atributos + u'>' + conteudo + u"</" + nome + u'>';
    };
    const QString soap = FPSoapVersion + u':', servico = u" xmlns=\"" + FPServico + u'"';
    QString partes;
    if (!FPHeaderElement.isEmpty())
        partes =
            elemento(soap + u"Header", {}, elemento(FPHeaderElement, servico, CabecalhoUF() + GerarVersaoDadosSoap()));
    partes += elemento(soap + u"Body", {}, elemento(FPBodyElement, servico, SemDeclaracao(FPDadosMsg).toString()));
    FPEnvelopeSoap = elemento(soap + u"Envelope",
                              u" xmlns:xsi=\"http://www.w3.org/2001/XMLSchema-instance\""
                              u" xmlns:xsd=\"http://www.w3.org/2001/XMLSchema\" xmlns:"
                                  + FPSoapVersion + u"=\"http://www.w3.org/2003/05/soap-envelope\"",
                              partes);
}

void TDFeWebService::TransmitirEnvelope()
{
    const TCertificadosConf &certificado = FPConfiguracoes.Certificados;
    const bool temCertificado = !certificado.NumeroSerie.isEmpty() || !certificado.DadosPFX.isEmpty()
                                || !certificado.ArquivoPFX.isEmpty() || !certificado.URLPFX.isEmpty();
    if (temCertificado && certificado.VerificarValidade) {
        const QDateTime fim = FPDFeOwner.SSL.DadosCertificado().DataVenc;
        if (Clock::now() > fim)
            throw EBrDFeException(u"A data de validade do certificado já expirou: " + DataParaTexto(fim.date()));
    }
    if (!XmlAssinado(FPEnvelopeSoap)) FPEnvelopeSoap = ComDeclaracaoUtf8(FPEnvelopeSoap);

    for (;;) {
        FPRetWS.clear();
        FPRetornoWS.clear();
        int http = 0, interno = 0;
        try {
            return FPDFeOwner.Esperar([&] { transmitir(http, interno); });
        } catch (const std::exception &) {
            if (FPDFeOwner.Desistiu()) throw;
            const auto depois = FPDFeOwner.OnTransmitError
                                    ? FPDFeOwner.OnTransmitError(http, interno, FPURL, FPEnvelopeSoap, FPSoapAction)
                                    : TBrDFe::AposErro::Falhar;
            if (depois == TBrDFe::AposErro::Falhar) throw;
            if (depois == TBrDFe::AposErro::Tratado) return;
        }
    }
}

void TDFeWebService::transmitir(int &http, int &interno)
{
    const auto anotar = qScopeGuard([&] {
        constexpr int semServidor = 12007, semConexao = 12029, servidorRecusado = 12045;
        if (interno != semServidor && interno != semConexao && interno != servidorRecusado) m_podeTerChegado = true;
    });
    if (FPDFeOwner.OnTransmit) {
        const TBrDFe::Transmissao transmissao = FPDFeOwner.OnTransmit(FPEnvelopeSoap, FPURL, FPSoapAction, FPMimeType);
        FPRetornoWS = transmissao.Resposta;
        http = transmissao.HTTPResultCode;
        interno = transmissao.InternalErrorCode;
        if (interno != 0) throw EBrDFeException(QStringLiteral("Erro ao Transmitir"));
        return;
    }
    const auto codigos = qScopeGuard([&] {
        http = FPDFeOwner.SSL.HTTPResultCode();
        interno = FPDFeOwner.SSL.InternalErrorCode();
    });
    FPRetornoWS = FPDFeOwner.SSL.Enviar(FPEnvelopeSoap, FPURL, FPSoapAction, FPMimeType, FPAuthorizationHeader);
}

void TDFeWebService::salvar(const QString &nome, const QString &conteudo, const QString &envelope)
{
    if (nome.isEmpty()) return;
    const QString inicio =
        Paths::fileName(PrefixoArquivo() + u'-' + nome); // without folders: the server may have given the prefix
    if (FPConfiguracoes.Geral.Salvar) FPDFeOwner.Gravar(inicio + u".xml", conteudo);
    if (FPConfiguracoes.WebServices.Salvar) FPDFeOwner.Gravar(inicio + u"-soap.xml", envelope);
}

// ---- What a service can use ---------------------------------------------------------------------------------------

QString TDFeWebService::CabecalhoUF() const
{
    return u"<cUF>" + QString::number(FPConfiguracoes.WebServices.UFCodigo()) + u"</cUF>";
}

QString TDFeWebService::GerarVersaoDadosSoap() const { return u"<versaoDados>" + FPVersaoServico + u"</versaoDados>"; }

QString TDFeWebService::PrefixoArquivo() const { return Clock::now().toString(u"yyyyMMddHHmmss"); }

void TDFeWebService::usarServico(const char *servico, const char *metodo)
{
    FPServico = FPDFeOwner.GetNameSpaceURI() + u"/wsdl/" + QLatin1String(servico);
    FPSoapAction = FPServico + u'/' + QLatin1String(metodo);
}

const QString &TDFeWebService::extrairResposta(const char *elemento)
{
    const QRegularExpression abertura(
        QStringLiteral(R"(<((?:[\w.-]+:)?%1)(?:\s[^>]*)?>)").arg(QLatin1String(elemento ? elemento : R"(\w+Result)")),
        QRegularExpression::CaseInsensitiveOption);
    const QRegularExpressionMatch achada = abertura.match(FPRetornoWS);
    const qsizetype de = achada.capturedEnd();
    const qsizetype ate = achada.hasMatch() ? FPRetornoWS.indexOf(QString(u"</" + achada.captured(1)), de) : -1;
    FPRetWS = ate < 0 ? QString() : FPRetornoWS.mid(de, ate - de).trimmed();
    if (!FPRetWS.startsWith(u'<') || FPRetWS.startsWith(u"<![CDATA[")) FPRetWS = DecodificarTextoXML(FPRetWS);
    return FPRetWS;
}

void TDFeWebService::ExigirResposta(bool lida) const
{
    if (lida && !FPRetWS.isEmpty()) return;
    throw EBrDFeException(u"Erro ao obter resposta do web service."
                          + (FPRetornoWS.isEmpty() ? QString() : QString(u"\r\n" + FPRetornoWS)));
}

void TDFeWebService::AssinarDadosMsg(const QString &ConteudoXML, const QString &docElement, const QString &infElement,
                                     const QString &MsgErro)
{
    try {
        FPDadosMsg = FPDFeOwner.SSL.Assinar(ConteudoXML, docElement, infElement);
    } catch (const std::exception &erro) {
        LevantarErro(MsgErro, &erro);
    }
}

void TDFeWebService::CopiarOpcoesGerador(TGeradorOpcoes &opcoes) const
{
    const TGeralConf &geral = FPConfiguracoes.Geral;
    opcoes.FormatoAlerta = geral.FormatoAlerta();
    opcoes.RetirarAcentos = geral.RetirarAcentos;
    opcoes.RetirarEspacos = geral.RetirarEspacos;
    opcoes.IdentarXML = geral.IdentarXML;
    opcoes.QuebraLinha = FPConfiguracoes.WebServices.QuebradeLinha;
    ConfFusoHorario() = FPConfiguracoes.WebServices.TimeZoneConf;
}

void TDFeWebService::RegistrarLog(const QString &Msg, bool Exibir)
{
    if (Msg.isEmpty() || FPDFeOwner.FazerLog(Msg)) return;
    if (Exibir && FPConfiguracoes.WebServices.Visualizar) Message::information(Msg);
}

QString TDFeWebService::LinhasDoLog(std::initializer_list<LinhaDoLog> linhas)
{
    QString texto;
    for (const auto &[rotulo, valor] : linhas) texto += QString::fromUtf8(rotulo) + u": " + valor + u" \r\n";
    return texto;
}
