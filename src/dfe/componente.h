// What the components of all fiscal documents (CT-e, MDF-e, NF-e) have in common: settings, certificate and transport,
// the addresses of the services, schemas, files, folders, log and errors.
#pragma once

#include "dfe/configuracoes.h"
#include "dfe/familia.h"
#include "dfe/servicos.h"
#include "dfe/ssl.h"

#include <atomic>
#include <functional>
#include <memory>
#include <optional>
#include <stop_token>

// An e-mail with documents, for the program's mail service to send.
struct TEmailDFe
{
    struct Anexo
    {
        QString nome;
        QByteArray conteudo;
    };
    QString para, assunto, corpo, corpoSemFormato;
    QStringList copias, responderPara;
    std::vector<Anexo> anexos;
};

// What a component is doing.
enum class TStatusDFe : quint8 {
    stIdle,
    stStatusServico,
    stRecepcao,
    stRetRecepcao,
    stConsulta,
    stRecibo,
    stEmail,
    stEvento,
    stDistDFeInt,
    stEnvioWebService,
    stInutilizacao,
    stCadastro
};

class TBrDFe
{
public:
    // A family with settings of its own hands them over, and keeps a reference of their type. From here on the core
    // reads its event codes.
    TBrDFe(const TFamiliaDFe &familia, std::unique_ptr<TConfiguracoes> configuracoes);
    TBrDFe(); // of no family
    virtual ~TBrDFe() = default;
    TBrDFe(const TBrDFe &) = delete;
    TBrDFe &operator=(const TBrDFe &) = delete;

private:
    const TFamiliaDFe &m_familia;
    std::unique_ptr<TConfiguracoes> m_configuracoes;

public:
    TConfiguracoes &Configuracoes;
    TDFeSSL SSL;

    // ---- What the program hands in ----
    std::function<void(const TEmailDFe &)> MAIL;
    std::function<void(const QString &linha, bool &Tratado)> OnGerarLog;
    std::function<void(TBrDFe &)> OnStatusChange;
    // In place of the HTTP exchange.
    struct Transmissao
    {
        QString Resposta;
        int HTTPResultCode = 0, InternalErrorCode = 0;
    };
    std::function<Transmissao(const QString &dados, const QString &URL, const QString &SoapAction,
                              const QString &MimeType)>
        OnTransmit;
    enum class AposErro { Falhar, Retentar, Tratado };
    std::function<AposErro(int HttpError, int InternalError, const QString &URL, const QString &dados,
                           const QString &SoapAction)>
        OnTransmitError;
    // Runs what takes time, an exchange or the pause between two, and returns when it is over. A window hands in its
    // Espera: the waiting is then done beside its thread and can be given up, while messages and prints stay on it.
    using Trabalho = std::function<void(std::stop_token)>;
    std::function<void(const Trabalho &)> OnEspera;

    // ---- What a family says of itself ----
    const TFamiliaDFe &Familia() const { return m_familia; }
    virtual QString GetNomeModeloDFe() const { return m_familia.nome; } // "CTe": names its folders
    virtual QString GetNameSpaceURI() const { return m_familia.espaco; }
    virtual double VersaoConfigurada() const { return 0; }                    // of new documents
    virtual QString NomeSchemaDoServico(const QString &) const { return {}; } // "CTeStatusServico": "consStatServCTe"

    // ---- What it is doing ----
    TStatusDFe Atividade() const { return m_status; }
    void SetStatus(TStatusDFe status);
    // From any thread: the running operation fails as soon as it can. What has gone out is asked for the next time.
    void Desistir();
    bool Desistiu() const { return m_desistiu; }         // of the last operation
    void Esperar(const std::function<void()> &demorado); // through OnEspera; throws once it was given up
    void Pausar(int milissegundos);

    // All that is given up together: the exchanges made while the outermost of these lives.
    class [[nodiscard]] Operacao
    {
    public:
        explicit Operacao(TBrDFe &componente);
        ~Operacao() { --m_componente.m_operacoes; }
        Operacao(const Operacao &) = delete;

    private:
        TBrDFe &m_componente;
    };

    // ---- Services and schemas ----
    TServicoDFe LerServicoDeParams(const QString &ModeloDFe, const QString &UF, TdfeTipoAmbiente ambiente,
                                   const QString &NomeServico, double Versao);
    QString LerURLDeParams(const QString &ModeloDFe, const QString &UF, TdfeTipoAmbiente ambiente,
                           const QString &NomeServico, double Versao = 0);
    double LerVersaoDeParams(const QString &ModeloDFe, const QString &UF, TdfeTipoAmbiente ambiente,
                             const QString &NomeServico, double Versao);

    // The file of a schema in the version asked for or the highest below it, which `Versao` becomes; empty when there
    // is none (0).
    QString LocalizarSchema(const QString &NomeSchema, double &Versao);
    QString ArquivoDoSchema(const QString &NomeSchema, double Versao); // the same, or the name that is missing

    // ---- Folders and files ----
    // A base folder (empty: PathSalvar) with the subfolders that the settings ask for. It exists afterwards.
    QString GetPath(const QString &APath, const QString &ALiteral, const QString &CNPJ = {}, const QString &IE = {},
                    const QDate &Data = {}, const QString &ModeloDescr = {});
    QString GetPathInu(const QString &CNPJ, const QString &IE, const QDate &Data = {});
    QString GetPathEvento(TdfeTpEvento evento, const QString &CNPJ, const QString &IE, const QDate &Data = {});
    QString GetPathDownload(const QString &xNome, const QString &CNPJ, const QString &IE, const QDate &Data = {});
    QString GetPathDownloadEvento(TdfeTpEvento evento, const QString &xNome, const QString &CNPJ, const QString &IE,
                                  const QDate &Data = {});
    // In UTF-8 with its declaration; a name without folder goes to `aPath`, else to PathSalvar. False when the log
    // handler took care of a failure.
    bool Gravar(const QString &NomeArquivo, const QString &ConteudoXML, const QString &aPath = {});

    // ---- Mail, time, log, errors ----
    void EnviarEmail(TEmailDFe email); // the plain text is made of the formatted one
    QDateTime DataHoraAtual() const;   // in the time zone of the configured state
    bool FazerLog(const QString &Msg); // whether the handler took care of it
    // Logs and throws, unless the handler took care of it.
    void GerarException(const QString &Msg, const std::exception *E = nullptr);
    // For what follows a success at the authority: a failure is told to the user after `oQue`, and gives false.
    bool SemDesfazer(const QString &oQue, const std::function<bool()> &passo);

private:
    QString pastaDoEvento(const QString &pasta, TdfeTpEvento evento) const;

    TStatusDFe m_status = TStatusDFe::stIdle;
    std::atomic<bool> m_desistiu = false;
    int m_operacoes = 0;
    std::optional<TabelaServicos> m_servicos;
    QString m_pastaDosSchemas;
    QStringList m_schemas;
};
