// What a fiscal-document component does with its certificate: sign, check, validate, exchange messages. The settings
// are the component's; the certificate is loaded when first needed and again when its source has changed.
#pragma once

#include "dfe/certificado.h"
#include "dfe/configuracoes.h"
#include "dfe/http.h"

#include <functional>

class TDFeSSL
{
public:
    explicit TDFeSSL(TConfiguracoes &configuracoes) : m_conf(configuracoes) {}

    TSSLDgst SSLDgst = TSSLDgst::dgstSHA1; // of XML signatures
    bool UseCertificateHTTP = true;
    // May sign in the program's place: the text that it changes is the result.
    std::function<void(QString &ConteudoXML, const QString &docElement, const QString &infElement)> AntesDeAssinar;

    // ---- Certificate ----
    const TDadosCertificado &DadosCertificado(); // holder, CNPJ, end of validity
    bool CertificadoLido() const { return m_certificado != nullptr; }
    void CarregarCertificado(); // anew
    void DescarregarCertificado() { m_certificado.reset(); }
    QString SelecionarCertificado(); // by the user; its serial number, also in the settings
    // Throws when the document is another company's. Branches share the first 8 digits.
    void ValidarCNPJCertificado(const QString &CNPJDocumento);

    // ---- Documents ----
    QString Assinar(const QString &ConteudoXML, const QString &docElement, const QString &infElement,
                    const QString &IdSignature = {}, const QString &IdAttr = {});
    bool VerificarAssinatura(const QString &ConteudoXML, QString &MsgErro, const QString &infElement);
    bool Validar(const QString &ConteudoXML, const QString &ArqSchema, QString &MsgErro);

    // ---- Digests; signed with the certificate's key when `Assina` ----
    QByteArray CalcHash(const QByteArray &texto, TSSLDgst digest, TSSLHashOutput saida = TSSLHashOutput::outHexa,
                        bool Assina = false);
    QByteArray CalcHashArquivo(const QString &arquivo, TSSLDgst digest, TSSLHashOutput saida = TSSLHashOutput::outHexa,
                               bool Assina = false);
    bool ValidarHash(const QByteArray &texto, TSSLDgst digest, const QByteArray &hash, bool Assinado = false);
    QByteArray CalcHMAC(const QByteArray &texto, const QByteArray &chave, TSSLDgst digest);

    // ---- Exchanges ----
    // Posts a message (an empty one gets) and returns the answer. A status other than 200 to 202 throws.
    QString Enviar(const QString &ConteudoXML, const QString &URL, const QString &SoapAction,
                   const QString &MimeType = {}, const QString &AuthorizationHeader = {});
    QByteArray HTTPGet(const QString &URL); // whatever the status
    QByteArray HTTPPost(const QByteArray &dados, const QString &URL);
    void Abortar() { m_http.Abortar(); }
    int HTTPResultCode() const { return m_resposta.status; }
    int InternalErrorCode() const { return m_resposta.erroInterno; }

private:
    void exigir(bool disponivel, const char *operacao, const char *classe) const;
    std::shared_ptr<const Certificado> certificado();
    std::shared_ptr<const Certificado> carregar();
    std::shared_ptr<const Certificado> baixar();
    PedidoHttp pedido(const QString &URL);

    TConfiguracoes &m_conf;
    TCertificadosConf m_origem; // what the loaded one was loaded from
    std::shared_ptr<const Certificado> m_certificado;
    TDFeHttp m_http;
    RespostaHttp m_resposta;
};
