#include "dfe/ssl.h"

#include "base/clock.h"
#include "base/paths.h"
#include "base/rotinas.h"
#include "base/secret.h"
#include "dfe/certificados.h"
#include "dfe/documentoxml.h"
#include "dfe/excecao.h"

#include <QDir>
#include <QFileInfo>

namespace {

QByteArray lerArquivo(const QString &caminho)
{
    QFile arquivo(Paths::real(caminho));
    if (!arquivo.open(QIODevice::ReadOnly)) throw EBrDFeException(u"Arquivo: " + caminho + u" não encontrado");
    return arquivo.readAll();
}

bool aceito(int status) { return status >= 200 && status <= 202; }

} // namespace

// Without a library for it nothing works, and says so.
void TDFeSSL::exigir(bool disponivel, const char *operacao, const char *classe) const
{
    if (!disponivel)
        throw EBrDFeException(
            QStringLiteral("\"%1\" não suportado em: %2").arg(QLatin1String(operacao), QLatin1String(classe)));
}

// ---- Certificate --------------------------------------------------------------------------------------------------

const TDadosCertificado &TDFeSSL::DadosCertificado() { return certificado()->dados(); }

std::shared_ptr<const Certificado> TDFeSSL::certificado()
{
    if (!m_certificado || !(m_origem == m_conf.Certificados)) CarregarCertificado();
    return m_certificado;
}

void TDFeSSL::CarregarCertificado()
{
    m_certificado.reset();
    exigir(m_conf.Geral.SSLCryptLib() != TSSLCryptLib::cryNone, "CarregarCertificado", "TDFeSSLCryptClass");
    m_certificado = carregar();
    m_origem = m_conf.Certificados;
}

std::shared_ptr<const Certificado> TDFeSSL::carregar()
{
    const TCertificadosConf &origem = m_conf.Certificados;
    const auto abrir = [&](const QByteArray &pfx) {
        return std::make_shared<const Certificado>(pfx, origem.Senha.utf8());
    };
    if (!origem.URLPFX.isEmpty()) return baixar();
    if (!origem.DadosPFX.isEmpty()) return abrir(origem.DadosPFX);
    if (!origem.ArquivoPFX.isEmpty()) return abrir(lerArquivo(origem.ArquivoPFX));
    if (origem.NumeroSerie.isEmpty())
        throw EBrDFeException(QStringLiteral("DadosPFX, ArquivoPFX, URLPFX ou NumeroSerie não especificados."));
    const QString numero = QString(origem.NumeroSerie).remove(u' ').toUpper();
    if (auto instalado = Certificados::abrir(numero)) return instalado;
    throw EBrDFeException(QStringLiteral("Certificado de série \"%1\" não encontrado.").arg(numero));
}

// ArquivoPFX keeps what was downloaded until it is about to expire, and then is tried for one more day.
std::shared_ptr<const Certificado> TDFeSSL::baixar()
{
    const TCertificadosConf &origem = m_conf.Certificados;
    const QByteArray senha = origem.Senha.utf8();
    const QString guardado = origem.ArquivoPFX.isEmpty() ? QString() : Paths::real(origem.ArquivoPFX);
    QString cnpj;
    if (QFile::exists(guardado)) {
        auto certificado = std::make_shared<const Certificado>(lerArquivo(guardado), senha);
        cnpj = certificado->dados().CNPJ;
        const qint64 dias = Clock::today().daysTo(certificado->dados().DataVenc.date());
        if (dias > 15 || QFileInfo(guardado).lastModified().date() >= Clock::today()) return certificado;
    }

    PedidoHttp pedido = this->pedido(origem.URLPFX);
    m_resposta = m_http.trocar(pedido);
    if (!aceito(m_resposta.status))
        throw EBrDFeException(
            QStringLiteral("Erro HTTP %1 ao baixar o certificado de %2").arg(m_resposta.status).arg(origem.URLPFX));
    std::shared_ptr<const Certificado> novo;
    try {
        novo = std::make_shared<const Certificado>(m_resposta.corpo, senha);
    } catch (const EBrDFeException &) {
        throw EBrDFeException(QStringLiteral("O certificado obtido de %1 é inválido.").arg(origem.URLPFX));
    }
    if (!cnpj.isEmpty() && novo->dados().CNPJ != cnpj)
        throw EBrDFeException(
            QStringLiteral("O CNPJ do certificado obtido de %1 é diferente do CNPJ atual.").arg(origem.URLPFX));
    if (!guardado.isEmpty()) {
        QDir().mkpath(QFileInfo(guardado).path());
        QFile::remove(guardado);
        Secret::createPrivateFile(guardado, m_resposta.corpo);
    }
    return novo;
}

QString TDFeSSL::SelecionarCertificado()
{
    exigir(Certificados::escolha() != nullptr, "SelecionarCertificado", "TDFeOpenSSL");
    const QString numero = Certificados::escolha()(m_conf.Certificados.NumeroSerie);
    if (numero.isEmpty()) return {};
    TCertificadosConf escolhido;
    escolhido.NumeroSerie = numero;
    escolhido.VerificarValidade = m_conf.Certificados.VerificarValidade;
    m_conf.Certificados = escolhido;
    CarregarCertificado();
    return numero;
}

void TDFeSSL::ValidarCNPJCertificado(const QString &CNPJDocumento)
{
    const QString documento = SoNumeros(CNPJDocumento);
    if (documento.size() != 14) return;
    const QString empresa = SoNumeros(DadosCertificado().CNPJ);
    if (empresa.size() != 14) return;
    QString motivo;
    if (!ValidaCnpj(documento, motivo)) throw EBrDFeException(u"Erro no CNPJ do documento: " + motivo.trimmed());
    if (documento.left(8) != empresa.left(8))
        throw EBrDFeException(QStringLiteral("O CNPJ do documento é diferente do CNPJ do certificado digital."));
}

// ---- Documents ----------------------------------------------------------------------------------------------------

QString TDFeSSL::Assinar(const QString &ConteudoXML, const QString &docElement, const QString &infElement,
                         const QString &IdSignature, const QString &IdAttr)
{
    if (AntesDeAssinar) {
        QString texto = ConteudoXML;
        AntesDeAssinar(texto, docElement, infElement);
        if (texto != ConteudoXML) return texto;
    }
    exigir(m_conf.Geral.SSLXmlSignLib() != TSSLXmlSignLib::xsNone, "Assinar", "TDFeSSLXmlSignClass");
    return DocumentoXml::assinar(ConteudoXML, docElement, infElement, SSLDgst, *certificado(), IdSignature, IdAttr);
}

bool TDFeSSL::VerificarAssinatura(const QString &ConteudoXML, QString &MsgErro, const QString &infElement)
{
    exigir(m_conf.Geral.SSLXmlSignLib() != TSSLXmlSignLib::xsNone, "VerificarAssinatura", "TDFeSSLXmlSignClass");
    return DocumentoXml::assinaturaConfere(ConteudoXML, infElement, MsgErro);
}

bool TDFeSSL::Validar(const QString &ConteudoXML, const QString &ArqSchema, QString &MsgErro)
{
    if (ArqSchema.isEmpty()) throw EBrDFeException(QStringLiteral("Arquivo de schema não especificado."));
    exigir(m_conf.Geral.SSLXmlSignLib() != TSSLXmlSignLib::xsNone, "Validar", "TDFeSSLXmlSignClass");
    return DocumentoXml::validar(ConteudoXML, ArqSchema, MsgErro);
}

// ---- Digests ------------------------------------------------------------------------------------------------------

QByteArray TDFeSSL::CalcHash(const QByteArray &texto, TSSLDgst digest, TSSLHashOutput saida, bool Assina)
{
    if (texto.isEmpty()) throw EBrDFeException(QStringLiteral("Stream vazio"));
    exigir(m_conf.Geral.SSLCryptLib() != TSSLCryptLib::cryNone, "CalcHash", "TDFeSSLCryptClass");
    return Digest::apresentar(Assina ? certificado()->assinar(texto, digest) : Digest::calcular(texto, digest), saida);
}

QByteArray TDFeSSL::CalcHashArquivo(const QString &arquivo, TSSLDgst digest, TSSLHashOutput saida, bool Assina)
{
    return CalcHash(lerArquivo(arquivo), digest, saida, Assina);
}

bool TDFeSSL::ValidarHash(const QByteArray &texto, TSSLDgst digest, const QByteArray &hash, bool Assinado)
{
    if (texto.isEmpty()) throw EBrDFeException(QStringLiteral("Stream vazio"));
    if (hash.isEmpty()) throw EBrDFeException(QStringLiteral("Hash vazio"));
    exigir(m_conf.Geral.SSLCryptLib() != TSSLCryptLib::cryNone, "ValidarHash", "TDFeSSLCryptClass");
    return Assinado ? certificado()->conferir(texto, digest, hash) : Digest::calcular(texto, digest) == hash;
}

QByteArray TDFeSSL::CalcHMAC(const QByteArray &texto, const QByteArray &chave, TSSLDgst digest)
{
    return Digest::hmac(texto, chave, digest);
}

// ---- Exchanges ----------------------------------------------------------------------------------------------------

PedidoHttp TDFeSSL::pedido(const QString &URL)
{
    const TWebServicesConf &ws = m_conf.WebServices;
    PedidoHttp pedido;
    pedido.URL = URL;
    pedido.ProxyHost = ws.ProxyHost;
    pedido.ProxyPort = ws.ProxyPort;
    pedido.ProxyUser = ws.ProxyUser;
    pedido.ProxyPass = ws.ProxyPass.utf8();
    pedido.somenteTLS13 = ws.SSLType == TSSLType::LT_TLSv1_3;
    pedido.TimeOut = ws.TimeOut;
    return pedido;
}

QString TDFeSSL::Enviar(const QString &ConteudoXML, const QString &URL, const QString &SoapAction,
                        const QString &MimeType, const QString &AuthorizationHeader)
{
    exigir(m_conf.Geral.SSLHttpLib() != TSSLHttpLib::httpNone, "Enviar", "TDFeSSLHttpClass");
    PedidoHttp pedido = this->pedido(URL);
    if (UseCertificateHTTP) pedido.certificado = certificado();
    if (!ConteudoXML.isEmpty()) pedido.metodo = "POST", pedido.corpo = ConteudoXML.toUtf8();
    pedido.MimeType = MimeType.isEmpty() ? QStringLiteral("application/soap+xml; charset=utf-8") : MimeType;
    pedido.SoapAction = SoapAction;
    if (!AuthorizationHeader.isEmpty()) pedido.cabecalhos << u"Authorization: " + AuthorizationHeader;

    m_resposta = m_http.trocar(pedido);
    const QString corpo = TextoRecebido(m_resposta.corpo);
    if (m_resposta.erroInterno == 0 && aceito(m_resposta.status)) return corpo;
    if (m_conf.WebServices.TimeOutPorThread && m_resposta.erroInterno == TDFeHttp::tempoEsgotado)
        throw EBrDFeException(QStringLiteral("Timeout - Não foi possível obter a resposta do servidor."));
    throw EBrDFeException(QStringLiteral("Erro interno: %1\r\nErro HTTP: %2\r\nURL: %3\r\n%4\r\n%5")
                              .arg(m_resposta.erroInterno)
                              .arg(m_resposta.status)
                              .arg(URL, m_resposta.descricao, corpo));
}

QByteArray TDFeSSL::HTTPGet(const QString &URL)
{
    PedidoHttp pedido = this->pedido(URL);
    if (UseCertificateHTTP) pedido.certificado = certificado();
    m_resposta = m_http.trocar(pedido);
    return m_resposta.corpo;
}

QByteArray TDFeSSL::HTTPPost(const QByteArray &dados, const QString &URL)
{
    PedidoHttp pedido = this->pedido(URL);
    if (UseCertificateHTTP) pedido.certificado = certificado();
    pedido.metodo = "POST", pedido.corpo = dados;
    m_resposta = m_http.trocar(pedido);
    return m_resposta.corpo;
}
