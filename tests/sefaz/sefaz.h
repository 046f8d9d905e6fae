// Plays the tax authority for CT-e, MDF-e and NF-e, over HTTPS and only for a company's certificate. It checks the
// signature of what it receives, refuses what the published rules refuse (regras.h), authorises each number once,
// remembers it, and answers for it later. A test makes it refuse, queue, stop or lose its answers.
//
//     Sefaz sefaz;     // after the program folder was set: addresses, root certificate and schemas go there
//     banco.execute("update FILIAL set CERTIFICADO_DIGITAL = :serie", {{"serie", Sefaz::instalarCertificado()}});
//     sefaz.falha["Recepcao"] = Sefaz::Perdida;
//     ... transmit ...
//     EXPECT_EQ(sefaz.pedidos(), "Recepcao ConsultaProtocolo");
//     EXPECT_EQ(sefaz.autorizados().size(), 1);
//
// A service goes by its name in the address tables without the family's: "Recepcao", "RecepcaoSinc", "RetRecepcao",
// "ConsultaProtocolo", "RecepcaoEvento", "Inutilizacao"... Those of the authority that stands in during a contingency
// begin with "SVC/"; it knows nothing of the other's documents.
#pragma once

#include "nfe/distribuidor.h"
#include "regras.h"

#include <deque>
#include <map>
#include <mutex>

class ServidorFiscal;
struct TRegrasDeEmissao;

class Sefaz
{
public:
    Sefaz();
    ~Sefaz();

    // ---- The installation ----
    static constexpr auto cnpjDaDemonstracao = "90710001000112";
    static QString instalarCertificado(const QString &cnpj = cnpjDaDemonstracao); // its serial number
    static void configurar(TBrDFe &componente); // a bare component: the sample documents' certificate, the schemas
    // The official ones; where they are absent, stand-ins that take any content. `familia`: "cte", "mdfe".
    static QString esquemas(const QString &familia);

    // ---- How it behaves. By service; "*" is every one of the state's own authority. ----
    enum Falha { Nenhuma, ForaDoAr, Perdida, Atrasada }; // the last two after it has done what it was asked for
    std::map<QString, Falha> falha;
    std::map<QString, int> responde; // this status and nothing done: 108, the service is stopped
    bool confere = true;             // false: it takes what the schemas let pass, for tests of the exchange alone
    int status = 0; // of the next documents, events and voidings: a refusal, a denial (110), too late (150)
    int fila = 0;   // so many questions for a receipt come too early; until then its documents are unknown
    std::function<void(const QString &servico, QString &resposta)> aoResponder; // may change the whole answer
    DistribuidorDeNFe nfe;
    QStringList transportadoras{"90770007000185"}; // who else issues CT-es, by the authority's register

    void normalizar();                   // all is well again, and the queue is worked off
    void cancelar(const QString &chave); // as from another station
    // Takes in what the program folder has had authorised before; which of it was cancelled (101) or closed (132).
    void lembrar(const std::map<QString, int> &desfechos);
    std::mutex trava; // for who changes any of this while it is being asked

    // ---- What happened ----
    QString pedidos() const { return m_pedidos.join(u' '); } // the services, in the order in which they were asked
    void esquecerPedidos() { m_pedidos.clear(), m_envelopes.clear(); }
    QString envelope(int pedido = -1) const { return m_envelopes.at(pedido < 0 ? m_envelopes.size() - 1 : pedido); }
    QString mensagem(const QString &elemento, int pedido = -1) const; // what a request said
    QStringList autorizados() const;                                  // their keys
    QString protocolo(const QString &chave) const;                    // the number of its authorisation
    QString documento(const QString &chave) const;                    // the text that it was given for
    QStringList cancelados() const;                                   // their keys

private:
    struct Pedido
    {
        const TFamiliaDFe *familia;
        const TRegrasDeEmissao *regras;
        QString servico, dados, tpAmb, cUF;
        bool contingencia;
    };
    struct Documento : sefaz::Autorizado
    {
        Pedido origem;
        QString texto, protocolo;
        std::map<QString, QString> registros; // its events by Id, each with its answer
    };
    struct Lote
    {
        Pedido pedido;
        QString recibo, resultado; // empty while it waits
    };
    struct Faixa // of voided numbers
    {
        QString tpAmb, Id, nProt;
        bool tem(const QString &chave) const;
    };

    void instalar() const;
    QString atender(const QString &caminho, const QString &envelope, Falha &falha);
    QString responder(const Pedido &pedido, int forcado);
    Documento *achar(const Pedido &pedido, const QString &chave);
    QString numero(const char *inicio);
    // What a rule sees of a message; `elemento` is the signed one.
    sefaz::Recebido recebido(const Pedido &pedido, const QString &xml, const QString &elemento,
                             const QString &chave) const;

    QString autorizar(const Pedido &pedido, const QString &documento);
    QString receberLote(const Pedido &pedido);
    void processar();
    QString resultadoDoLote(const Pedido &pedido);
    QString situacao(const Pedido &pedido);
    QString evento(const Pedido &pedido, int forcado);
    QString inutilizacao(const Pedido &pedido, int forcado);
    QString naoEncerrados(const Pedido &pedido);
    QString distribuicao(const Pedido &pedido);

    std::deque<Documento> m_documentos;
    std::vector<Lote> m_lotes;
    std::vector<Faixa> m_inutilizadas;
    QStringList m_pedidos, m_envelopes;
    int m_contador = 0;
    std::unique_ptr<ServidorFiscal> m_servidor;
};
