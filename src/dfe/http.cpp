#include "dfe/http.h"

#include "dfe/certificado.h"
#include "net/https.h"

namespace {

// Known failures have the numbers and texts that users and support know them by.
struct Falha
{
    CURLcode curl;
    int codigo;
    const char *texto;
};
constexpr Falha falhas[] = {
    {CURLE_OPERATION_TIMEDOUT, TDFeHttp::tempoEsgotado, "Tempo esgotado da requisição"},
    {CURLE_COULDNT_RESOLVE_HOST, 12007, "O nome do servidor não pode ser resolvido"},
    {CURLE_COULDNT_RESOLVE_PROXY, 12007, "O nome do servidor não pode ser resolvido"},
    {CURLE_COULDNT_CONNECT, 12029, "A conexão com o servidor falhou"},
    {CURLE_GOT_NOTHING, 12030,
     "A conexão com o servidor foi redefinida ou encerrada, ou um protocolo SSL incompatível "
     "foi encontrado"},
    {CURLE_RECV_ERROR, 12031, "A conexão com o servidor foi redefinida"},
    {CURLE_PEER_FAILED_VERIFICATION, 12045, "O certificado raiz não é confiável pelo provedor de confiança"},
    {CURLE_SSL_CONNECT_ERROR, 12157, "Erro relacionado ao canal seguro"},
    {CURLE_ABORTED_BY_CALLBACK, 12017, "A conexão foi abortada"},
};

void preparar(Https &servidor, const PedidoHttp &pedido)
{
    servidor.set(CURLOPT_USERAGENT, "Synapse OpenSSL Br/1.0");
    if (pedido.somenteTLS13) servidor.set(CURLOPT_SSLVERSION, long(CURL_SSLVERSION_TLSv1_3));
    if (pedido.certificado) servidor.identify = [&](void *tls) { pedido.certificado->apresentar(tls); };
    if (!pedido.ProxyHost.isEmpty()) {
        const QString porta = pedido.ProxyPort.toInt() > 0 ? u':' + pedido.ProxyPort : QString();
        servidor.set(CURLOPT_PROXY, QString(pedido.ProxyHost + porta).toUtf8().constData());
    }
    if (!pedido.ProxyUser.trimmed().isEmpty())
        servidor.set(CURLOPT_PROXYUSERNAME, pedido.ProxyUser.toUtf8().constData())
            .set(CURLOPT_PROXYPASSWORD, pedido.ProxyPass.constData());
}

QStringList cabecalhos(const PedidoHttp &pedido)
{
    QStringList linhas;
    if (!pedido.MimeType.isEmpty()) linhas << u"Content-Type: " + pedido.MimeType;
    if (!pedido.SoapAction.isEmpty()) linhas << u"SOAPAction: \"" + pedido.SoapAction + u'"';
    return linhas + pedido.cabecalhos;
}

RespostaHttp semResposta(const Https &servidor, const NetError &erro)
{
    // Who waited in vain for the connection has sent nothing yet.
    const bool cansou = erro.code() == CURLE_OPERATION_TIMEDOUT || erro.code() == CURLE_ABORTED_BY_CALLBACK;
    const bool conectou = servidor.info<curl_off_t>(CURLINFO_APPCONNECT_TIME_T) > 0;
    const CURLcode qual = cansou && !conectou ? CURLE_COULDNT_CONNECT : erro.code();
    int codigo = qual;
    QString texto = erro.message();
    for (const Falha &falha : falhas) {
        if (falha.curl != qual) continue;
        codigo = falha.codigo;
        texto = QString::fromUtf8(falha.texto) + u" (" + erro.detail() + u')';
    }
    return {servidor.status(), codigo, u"Erro: " + QString::number(codigo) + u" - " + texto, {}};
}

} // namespace

void TDFeHttp::Abortar()
{
    const std::lock_guard guarda(m_trava);
    m_abortar.request_stop();
}

std::stop_token TDFeHttp::recomecar()
{
    const std::lock_guard guarda(m_trava);
    m_abortar = {};
    return m_abortar.get_token();
}

RespostaHttp TDFeHttp::trocar(const PedidoHttp &pedido)
{
    const std::lock_guard guarda(m_emUso);
    // A connection of its own each time: over an old one that the server has just closed a document could go out twice.
    const int segundos = (pedido.TimeOut + 999) / 1000, paraConectar = 10;
    Https servidor(recomecar(), segundos);
    servidor.set(CURLOPT_CONNECTTIMEOUT, long(std::min(segundos, paraConectar)));
    preparar(servidor, pedido);
    try {
        const Https::Reply resposta = pedido.metodo == "GET"
                                          ? servidor.get(pedido.URL, cabecalhos(pedido))
                                          : servidor.post(pedido.URL, pedido.corpo, cabecalhos(pedido));
        return {resposta.status, 0, {}, resposta.body};
    } catch (const NetError &erro) {
        return semResposta(servidor, erro);
    }
}
