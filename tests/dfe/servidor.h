// Plays a tax authority's server: HTTPS on this computer, with certificates of the test's own authority. What it
// answers, and how badly, each test says; what it was asked can be read afterwards.
//
//     ServidorFiscal servidor([](const ServidorFiscal::Pedido &) { return ServidorFiscal::Resposta{200, "<ret/>"}; });
//     servidor.url("/ws/status")
#pragma once

#include "autoridade.h"

#include <QStringList>

#include <openssl/ssl.h>

#include <arpa/inet.h>
#include <csignal>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

class ServidorFiscal
{
public:
    struct Pedido
    {
        QByteArray metodo, caminho, cabecalhos, corpo;
        QByteArray cliente; // the name in the client's certificate; empty without one
    };
    struct Resposta
    {
        int status = 200;
        QByteArray corpo;
        QByteArray cabecalhos; // whole lines, each with its line break
        int atraso = 0;        // milliseconds before the answer
        bool quebrada = false; // the connection ends in the middle of it
        int demora = 0;        // milliseconds from its first byte to its last, evenly
    };
    struct Opcoes
    {
        bool exigirCliente = false; // no exchange without a certificate of `autoridade`
        const Autoridade *autoridade = &Autoridade::padrao();
        QByteArray nome = "IP:127.0.0.1"; // for which the server's own certificate is
        int versaoMaxima = 0;             // of TLS, such as TLS1_1_VERSION
        int dias = 365;                   // until its certificate ends
    };
    using Atendente = std::function<Resposta(const Pedido &)>;

    explicit ServidorFiscal(Atendente atendente) : ServidorFiscal(std::move(atendente), Opcoes()) {}
    ServidorFiscal(Atendente atendente, const Opcoes &opcoes) : m_atendente(std::move(atendente))
    {
        std::signal(SIGPIPE, SIG_IGN);
        setenv("no_proxy", "127.0.0.1", 1);
        const Autoridade::Emitido emitido = opcoes.autoridade->emitir("servidor", opcoes.nome, opcoes.dias);
        m_tls.reset(SSL_CTX_new(TLS_server_method()), SSL_CTX_free);
        SSL_CTX_use_certificate(m_tls.get(), emitido.certificado.get());
        SSL_CTX_use_PrivateKey(m_tls.get(), emitido.chave.get());
        if (opcoes.versaoMaxima) {
            SSL_CTX_set_security_level(m_tls.get(), 0);
            SSL_CTX_set_max_proto_version(m_tls.get(), opcoes.versaoMaxima);
        }
        X509_STORE_add_cert(SSL_CTX_get_cert_store(m_tls.get()), opcoes.autoridade->raiz().certificado.get());
        SSL_CTX_set_verify(m_tls.get(), SSL_VERIFY_PEER | (opcoes.exigirCliente ? SSL_VERIFY_FAIL_IF_NO_PEER_CERT : 0),
                           nullptr);
        SSL_CTX_set_session_id_context(m_tls.get(), reinterpret_cast<const uchar *>("dfe"), 3);

        m_escuta = socket(AF_INET, SOCK_STREAM, 0);
        sockaddr_in endereco{};
        endereco.sin_family = AF_INET;
        endereco.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t tamanho = sizeof endereco;
        if (bind(m_escuta, reinterpret_cast<sockaddr *>(&endereco), tamanho) != 0 || listen(m_escuta, 8) != 0)
            throw std::runtime_error("The test server found no port");
        getsockname(m_escuta, reinterpret_cast<sockaddr *>(&endereco), &tamanho);
        m_porta = ntohs(endereco.sin_port);
        m_linha = std::thread([this] { atender(); });
    }

    ~ServidorFiscal()
    {
        m_parar = true;
        shutdown(m_escuta, SHUT_RDWR);
        m_linha.join();
        close(m_escuta);
    }

    ServidorFiscal(const ServidorFiscal &) = delete;
    ServidorFiscal &operator=(const ServidorFiscal &) = delete;

    QString url(const char *caminho = "/") const
    {
        return QStringLiteral("https://127.0.0.1:%1%2").arg(m_porta).arg(QLatin1String(caminho));
    }

    std::vector<Pedido> pedidos() const
    {
        const std::lock_guard guarda(m_trava);
        return m_pedidos;
    }

private:
    void atender()
    {
        while (!m_parar) {
            const int conexao = accept(m_escuta, nullptr, nullptr);
            if (conexao < 0) return;
            const std::shared_ptr<SSL> tls(SSL_new(m_tls.get()), SSL_free);
            SSL_set_fd(tls.get(), conexao);
            if (SSL_accept(tls.get()) == 1) responder(tls.get());
            close(conexao);
        }
    }

    void responder(SSL *tls)
    {
        Pedido pedido;
        if (!ler(tls, pedido)) return;
        {
            const std::lock_guard guarda(m_trava);
            m_pedidos.push_back(pedido);
        }
        const Resposta resposta = m_atendente(pedido);
        for (int passou = 0; passou < resposta.atraso && !m_parar; passou += 10) usleep(10000);
        QByteArray texto = "HTTP/1.1 " + QByteArray::number(resposta.status) + " Resposta\r\n" + resposta.cabecalhos
                           + "Connection: close\r\nContent-Length: " + QByteArray::number(resposta.corpo.size())
                           + "\r\n\r\n" + resposta.corpo;
        if (resposta.quebrada) texto.chop(resposta.corpo.size() / 2 + 1);
        constexpr int partes = 20;
        for (int i = 0; i < partes - 1 && resposta.demora > 0; ++i, usleep(1000 * resposta.demora / partes))
            texto.remove(0, std::max(0, SSL_write(tls, texto.constData(), int(texto.size()) / partes)));
        SSL_write(tls, texto.constData(), int(texto.size()));
        if (!resposta.quebrada) SSL_shutdown(tls);
    }

    static bool ler(SSL *tls, Pedido &pedido)
    {
        QByteArray texto;
        qsizetype corpo = -1, tamanho = 0;
        while (corpo < 0 || texto.size() < corpo + tamanho) {
            char parte[16384];
            const int lidos = SSL_read(tls, parte, sizeof parte);
            if (lidos <= 0) return false;
            texto.append(parte, lidos);
            if (corpo >= 0) continue;
            const qsizetype fim = texto.indexOf("\r\n\r\n");
            if (fim < 0) continue;
            corpo = fim + 4;
            const qsizetype onde = texto.toLower().indexOf("content-length:");
            if (onde >= 0 && onde < fim)
                tamanho = texto.mid(onde + 15, texto.indexOf('\r', onde) - onde - 15).trimmed().toLongLong();
        }
        const QList<QByteArray> inicio = texto.left(texto.indexOf("\r\n")).split(' ');
        pedido = {inicio.value(0), inicio.value(1), texto.left(corpo), texto.mid(corpo), {}};
        const std::shared_ptr<X509> cliente(SSL_get1_peer_certificate(tls), X509_free);
        char nome[256] = "";
        if (cliente) X509_NAME_get_text_by_NID(X509_get_subject_name(cliente.get()), NID_commonName, nome, sizeof nome);
        pedido.cliente = nome;
        return true;
    }

    Atendente m_atendente;
    std::shared_ptr<SSL_CTX> m_tls;
    int m_escuta = -1, m_porta = 0;
    std::atomic<bool> m_parar = false;
    std::thread m_linha;
    mutable std::mutex m_trava;
    std::vector<Pedido> m_pedidos;
};
