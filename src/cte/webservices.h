// The tax authority's services for CT-es, one client each. The component sends, asks and reports through them:
//
//     cte.WebServices.Inutiliza(CNPJ, "NUMEROS PULADOS NA DIGITACAO", 2023, 57, 1, 10, 20);
//     protocolo = cte.WebServices.Inutilizacao.Protocolo;
//
// A client keeps its last answer until it is asked again. To be refused is no exception for a client: Executar gives
// false and Msg says why. TWebServices and the component throw it.
#pragma once

#include "cte/mensagens.h"
#include "dfe/webservice.h"

namespace cte {

class Conhecimento;
class TBrCTe;

class TCTeWebService : public TDFeWebService
{
public:
    // What every answer begins with.
    QString versao, verAplic, xMotivo;
    TdfeTipoAmbiente TpAmb = {};
    int cStat = 0, cUF = 0;

    void Clear() override;

protected:
    TCTeWebService(TBrCTe &componente, TStatusBrCTe status, TLayOutCTe layout);
    void PrepararServico() override;
    void EncerrarServico() override;

    // ---- Where the service is ----
    void localizar(TModeloCTe modelo, const QString &uf, TdfeTipoAmbiente ambiente, double doDocumento = 0);
    void localizarPelosDocumentos(); // where those at hand belong
    void localizarPelaChave(const QString &chave, TdfeTipoAmbiente ambiente);
    QString autorizador(int cUF) const;

    // ---- What it answers ----
    void ler(const RespostaDFe &resposta, bool lida); // throws when it couldn't be read
    LinhaDoLog layout() const { return {"Versão Layout", versao}; }
    LinhaDoLog ambiente() const { return {"Ambiente", TpAmbParaCodigo(TpAmb)}; }
    LinhaDoLog aplicativo() const { return {"Versão Aplicativo", verAplic}; }
    LinhaDoLog status() const { return {"Status Código", QString::number(cStat)}; }
    LinhaDoLog motivo() const { return {"Status Descrição", xMotivo}; }
    LinhaDoLog uf() const { return {"UF", SiglaUFDeCodigo(cUF)}; }
    static QString data(const QDateTime &momento) { return momento.toString(u"dd/MM/yyyy HH:mm:ss"); }

    TBrCTe &m_cte;
    TStatusBrCTe m_status;
    TLayOutCTe m_layout;
};

// ---- Sending -------------------------------------------------------------------------------------------------------

// Sends the documents that aren't authorised yet: as a batch, whose result is fetched by its receipt, or one alone,
// which is answered at once. CT-e OS and GTV-e always go alone.
class TCTeRecepcao : public TCTeWebService
{
public:
    explicit TCTeRecepcao(TBrCTe &componente);

    QString Lote;
    bool Sincrono = false;
    QString Recibo;    // of a batch
    QString Protocolo; // of a document that went alone
    QDateTime dhRecbto;
    int TMed = 0; // seconds that a batch takes on average

    void Clear() override;
    bool EmLote() const;

private:
    struct Modo;
    const Modo &modo() const;
    void DefinirURL() override;
    void DefinirServicoEAction() override;
    void DefinirDadosMsg() override;
    bool TratarResposta() override;
    bool tratarLote();
    bool tratarDocumento();
    QString TextoLogResposta() override;
    QString PrefixoArquivo() const override { return Lote; }

    QString m_chave; // of the document in the answer
    std::vector<Conhecimento *> m_enviados;
};

// Asks for the result of a batch until it is there, and gives each document its protocol. True when one was authorised.
class TCTeRetRecepcao : public TCTeWebService
{
public:
    explicit TCTeRetRecepcao(TBrCTe &componente);

    QString Recibo;
    QString ChaveCTe, Protocolo; // of the first document
    int cMsg = 0;                // the authority's own message, if any
    QString xMsg;

    void Clear() override;
    bool Executar();

private:
    void DefinirURL() override { localizarPelosDocumentos(); }
    void DefinirServicoEAction() override { usarServico("CteRetRecepcao", "cteRetRecepcao"); }
    void DefinirDadosMsg() override;
    bool TratarResposta() override; // true: ask again
    void EncerrarServico() override {} // the status lasts until the result is there
    bool processarProtocolos();
    QString TextoLogResposta() override;
    QString PrefixoArquivo() const override { return Recibo; }

    TRetConsReciDFe m_retorno{QStringLiteral("CTe")};
};

// ---- One document --------------------------------------------------------------------------------------------------

// What became of a document, by its key. The loaded one of that key takes its protocol.
class TCTeConsulta : public TCTeWebService
{
public:
    explicit TCTeConsulta(TBrCTe &componente);

    const QString &CTeChave() const { return m_chave; }
    void setCTeChave(const QString &chave); // throws for what is none
    bool ExtrairEventos = false;            // saves each event as a file

    QString Protocolo; // that of the cancellation, once there is one
    QDateTime DhRecbto;
    TRetConsSitCTe Retorno; // the whole answer

    void Clear() override;

private:
    void DefinirURL() override;
    void DefinirServicoEAction() override { usarServico("CteConsulta", "cteConsultaCT"); }
    void DefinirDadosMsg() override;
    bool TratarResposta() override;
    void escolherProtocolo();
    void atualizar(Conhecimento &documento);
    void gravarComEventos(const Conhecimento &documento);
    void gravarEventos();
    QString CabecalhoUF() const override;
    QString TextoLogResposta() override;
    QString PrefixoArquivo() const override { return m_chave; }

    QString m_chave;
};

// ---- Numbers that are never used -----------------------------------------------------------------------------------

class TCTeInutilizacao : public TCTeWebService
{
public:
    explicit TCTeInutilizacao(TBrCTe &componente);

    QString CNPJ;
    int Modelo = 0, Serie = 0, Ano = 0, NumeroInicial = 0, NumeroFinal = 0;
    const QString &Justificativa() const { return m_justificativa; }
    void setJustificativa(const QString &texto); // at least 15 characters, else it throws

    QString ID, Protocolo;
    QDateTime dhRecbto;
    QString XML_ProcInutCTe, NomeArquivo; // request and answer in one, and where they were saved

    void Clear() override;

private:
    void DefinirURL() override;
    void DefinirServicoEAction() override { usarServico("CteInutilizacao", "cteInutilizacaoCT"); }
    void DefinirDadosMsg() override;
    bool TratarResposta() override;
    QString TextoLogResposta() override;
    QString PrefixoArquivo() const override;

    QString m_justificativa;
};

// ---- Events --------------------------------------------------------------------------------------------------------

// Sends one event of the component's list: a message holds no more.
class TCTeEnvEvento : public TCTeWebService
{
public:
    explicit TCTeEnvEvento(TBrCTe &componente);

    qint64 idLote = 0;
    size_t Indice = 0; // in the list
    TRetEventoCTe EventoRetorno;

    void Clear() override;

private:
    TInfEventoCollectionItem &evento() const;
    void DefinirURL() override;
    void DefinirServicoEAction() override { usarServico("CteRecepcaoEvento", "cteRecepcaoEvento"); }
    void DefinirDadosMsg() override;
    void validar(TSchemaCTe detalhe);
    void MontarEnvelopeSoap() override;
    bool TratarResposta() override;
    void guardar(TRetInfEvento &resultado);
    QString TextoLogResposta() override;
    QString PrefixoArquivo() const override { return QString::number(idLote); }
};

// ---- All of them ---------------------------------------------------------------------------------------------------

class TWebServices
{
public:
    explicit TWebServices(TBrCTe &componente);

    TCTeRecepcao Enviar;
    TCTeRetRecepcao Retorno;
    TCTeConsulta Consulta;
    TCTeInutilizacao Inutilizacao;
    TCTeEnvEvento EnvEvento;

    // Both throw what was refused.
    void Envia(const QString &ALote, bool ASincrono);
    void Inutiliza(const QString &CNPJ, const QString &AJustificativa, int Ano, int Modelo, int Serie,
                   int NumeroInicial, int NumeroFinal);

private:
    void exigir(bool atendido, const TCTeWebService &servico);

    TBrCTe &m_cte;
};

} // namespace cte
