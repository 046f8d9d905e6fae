// HTTP exchanges with the tax authorities, over TLS 1.2 or newer, with the company's certificate. The server's own
// certificate is always checked: by the roots of the system and those in Autoridades.pem in the program's folder.
#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>

#include <atomic>
#include <memory>
#include <mutex>

class Certificado;

struct PedidoHttp
{
    QString URL;
    QByteArray metodo = "GET", corpo;
    QString MimeType, SoapAction;
    QStringList cabecalhos;
    std::shared_ptr<const Certificado> certificado;
    QString ProxyHost, ProxyPort, ProxyUser; // without a host the system's own proxy settings count
    QByteArray ProxyPass;
    bool somenteTLS13 = false;
    int TimeOut = 0; // milliseconds for the whole exchange
};

struct RespostaHttp
{
    int status = 0;
    int erroInterno = 0; // 0: the server has answered, whatever it says
    QString descricao;   // of the error
    QByteArray corpo;
    QStringList cabecalhos;
};

class TDFeHttp
{
public:
    RespostaHttp trocar(const PedidoHttp &pedido); // one at a time; the others wait
    void Abortar();                                // from another thread: the running exchange fails

    static constexpr int tempoEsgotado = 12002; // as an internal error

private:
    std::mutex m_emUso;
    std::atomic<bool> m_abortar = false;
};
