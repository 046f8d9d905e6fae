// What the components of all fiscal documents (CT-e, MDF-e, NF-e) have in common: settings, certificate and transport,
// the addresses of the services, schemas, files, folders, log and errors.
#pragma once

#include "dfe/configuracoes.h"
#include "dfe/excecao.h"
#include "dfe/servicos.h"
#include "dfe/ssl.h"

#include <functional>
#include <memory>
#include <optional>

// An e-mail with documents, for the program's mail service to send.
struct TEmailDFe
{
    struct Anexo { QString nome; QByteArray conteudo; };
    QString para, assunto, corpo, corpoSemFormato;
    QStringList copias, responderPara;
    std::vector<Anexo> anexos;
};

class TBrDFe
{
public:
    // A family with settings of its own hands them over, and keeps a reference of their type.
    explicit TBrDFe(std::unique_ptr<TConfiguracoes> configuracoes = std::make_unique<TConfiguracoes>());
    virtual ~TBrDFe() = default;
    TBrDFe(const TBrDFe &) = delete;
    TBrDFe &operator=(const TBrDFe &) = delete;

private:
    std::unique_ptr<TConfiguracoes> m_configuracoes;

public:
    TConfiguracoes &Configuracoes;
    TDFeSSL SSL;

    // ---- What the program hands in ----
    std::function<void(const TEmailDFe &)> MAIL;
    std::function<void(const QString &linha, bool &Tratado)> OnGerarLog;
    std::function<void(TBrDFe &)> OnStatusChange;
    // In place of the HTTP exchange.
    struct Transmissao { QString Resposta; int HTTPResultCode = 0, InternalErrorCode = 0; };
    std::function<Transmissao(const QString &dados, const QString &URL, const QString &SoapAction,
                              const QString &MimeType)>
        OnTransmit;
    enum class AposErro { Falhar, Retentar, Tratado };
    std::function<AposErro(int HttpError, int InternalError, const QString &URL, const QString &dados,
                           const QString &SoapAction)>
        OnTransmitError;

    // ---- What a family says of itself ----
    virtual QString GetNomeModeloDFe() const { return {}; } // "CTe": names its folders
    virtual QString GetNameSpaceURI() const { return {}; }
    virtual QString NomeSchemaDoServico(const QString &) const { return {}; } // "CTeStatusServico": "consStatServCTe"

    // ---- Services and schemas ----
    TServicoDFe LerServicoDeParams(const QString &ModeloDFe, const QString &UF, TdfeTipoAmbiente ambiente,
                                   const QString &NomeServico, double Versao);
    QString LerURLDeParams(const QString &ModeloDFe, const QString &UF, TdfeTipoAmbiente ambiente,
                           const QString &NomeServico, double Versao = 0);
    double LerVersaoDeParams(const QString &ModeloDFe, const QString &UF, TdfeTipoAmbiente ambiente,
                             const QString &NomeServico, double Versao);
    void RecarregarServicos() { m_servicos.reset(); } // after the address table or its name has changed

    // The file of a schema in the version asked for or the highest below it, which `Versao` becomes; empty when there
    // is none (0).
    QString LocalizarSchema(const QString &NomeSchema, double &Versao);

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
    virtual void EnviarEmail(TEmailDFe email); // the plain text is made of the formatted one
    QDateTime DataHoraAtual() const;           // in the time zone of the configured state
    bool FazerLog(const QString &Msg); // whether the handler took care of it
    // Logs and throws, unless the handler took care of it.
    void GerarException(const QString &Msg, const std::exception *E = nullptr);

private:
    QString pastaDoEvento(const QString &pasta, TdfeTpEvento evento) const;

    std::optional<TabelaServicos> m_servicos;
    QString m_pastaDosSchemas;
    QStringList m_schemas;
};
