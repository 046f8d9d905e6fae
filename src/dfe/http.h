// Exchanges with the tax authorities (net/https.h), with the company's certificate and their own error numbers.
#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>

#include <memory>
#include <mutex>
#include <stop_token>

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
    int TimeOut = 0; // milliseconds without a word; to connect, ten seconds at most
};

struct RespostaHttp
{
    int status = 0;
    int erroInterno = 0; // 0: the server has answered, whatever it says
    QString descricao;   // of the error
    QByteArray corpo;
};

class TDFeHttp
{
public:
    RespostaHttp trocar(const PedidoHttp &pedido); // one at a time; the others wait
    void Abortar();                                // from another thread: the running exchange fails

    static constexpr int tempoEsgotado = 12002; // as an internal error

private:
    std::stop_token recomecar();

    std::mutex m_emUso, m_trava; // the second for m_abortar
    std::stop_source m_abortar;
};
