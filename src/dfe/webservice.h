// One exchange with a SOAP service of a tax authority. Executar fixes its order; a service says where it goes, what it
// sends and how its answer is read:
//
//     class TCTeStatusServico : public TDFeWebService {
//         void DefinirURL() override { ... FPURL, FPVersaoServico, from the component's table ... }
//         void DefinirServicoEAction() override { usarServico("CTeStatusServico", "cteStatusServicoCT"); }
//         void DefinirDadosMsg() override { ... FPDadosMsg ... }
//         bool TratarResposta() override { extrairResposta("cteStatusServicoCTResult"); ... whether it was served ... }
//     };
#pragma once

#include "dfe/componente.h"

struct TGeradorOpcoes;

class TDFeWebService
{
public:
    explicit TDFeWebService(TBrDFe &componente) : FPDFeOwner(componente), FPConfiguracoes(componente.Configuracoes) {}
    virtual ~TDFeWebService() = default;

    // Whether the service did what it was asked for. Failures throw, unless the component's log handler takes care.
    virtual bool Executar();
    // False when the last message has surely not arrived: no connection to the server was made.
    bool PodeTerChegado() const { return m_podeTerChegado; }

    const QString &URL() const { return FPURL; }
    const QString &VersaoServico() const { return FPVersaoServico; }
    const QString &DadosMsg() const { return FPDadosMsg; }         // the message
    const QString &EnvelopeSoap() const { return FPEnvelopeSoap; } // with its envelope
    const QString &RetornoWS() const { return FPRetornoWS; }       // the whole answer
    const QString &RetWS() const { return FPRetWS; }               // what it says
    const QString &Msg() const { return FPMsg; }                   // for the user

protected:
    // ---- What a service is ----
    virtual void DefinirURL() = 0;            // FPURL and FPVersaoServico
    virtual void DefinirServicoEAction() = 0; // FPServico and FPSoapAction; "*" is no action
    virtual void DefinirDadosMsg() = 0;       // FPDadosMsg
    virtual bool TratarResposta() = 0;        // FPRetWS out of FPRetornoWS, and the service's own results

    // ---- What it may do in its own way ----
    virtual void Clear();
    virtual void PrepararServico();
    virtual void MontarEnvelopeSoap();
    virtual void EncerrarServico() {}
    virtual QString TextoLogResposta() { return {}; }                       // logged and shown after an answer
    virtual QString TextoErroExcecao(const std::exception &) { return {}; } // before a failure's own text
    virtual QString CabecalhoUF() const;
    virtual QString GerarVersaoDadosSoap() const;
    virtual QString PrefixoArquivo() const; // of the saved files; the time in seconds
    virtual QString classe() const;         // in log and errors

    // ---- What it can use ----
    void usarServico(const char *servico, const char *metodo); // by the family's namespace
    // FPRetWS: what stands in the element, whatever its prefix, also when it comes as text. Without a name: in the
    // first one that is called "...Result".
    const QString &extrairResposta(const char *elemento = nullptr);
    void ExigirResposta(bool lida = true) const; // throws without an answer, or for one that couldn't be read
    // Signs a message into FPDadosMsg. A failure has `MsgErro` before it.
    void AssinarDadosMsg(const QString &ConteudoXML, const QString &docElement, const QString &infElement,
                         const QString &MsgErro);
    void CopiarOpcoesGerador(TGeradorOpcoes &opcoes) const; // for the writer of a message
    void RegistrarLog(const QString &Msg, bool Exibir);
    // What a service logs of its answer: "Status Código: 100 \r\n", a line each.
    using LinhaDoLog = std::pair<const char *, QString>;
    static QString LinhasDoLog(std::initializer_list<LinhaDoLog> linhas);
    void LevantarErro(const QString &Msg, const std::exception *E = nullptr) { FPDFeOwner.GerarException(Msg, E); }

    TBrDFe &FPDFeOwner;
    TConfiguracoes &FPConfiguracoes;
    QString FPSoapVersion = QStringLiteral("soap12");        // prefix of the envelope's elements
    QString FPHeaderElement = QStringLiteral("nfeCabecMsg"); // empty: no header
    QString FPBodyElement = QStringLiteral("nfeDadosMsg");
    QString FPURL, FPVersaoServico, FPServico, FPSoapAction, FPMimeType, FPAuthorizationHeader;
    QString FPArqEnv, FPArqResp; // names of the saved files; empty: none
    QString FPDadosMsg, FPEnvelopeSoap, FPRetornoWS, FPRetWS, FPMsg;

private:
    void TransmitirEnvelope();
    void transmitir(int &http, int &interno);
    void salvar(const QString &nome, const QString &conteudo, const QString &envelope);

    bool m_podeTerChegado = false;
};
