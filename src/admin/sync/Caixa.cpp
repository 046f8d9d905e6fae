#include "admin/sync/Caixa.h"

#include "app/DataModulo.h"
#include "app/forms/TelaEspera.h"
#include "base/atend.h"
#include "base/paths.h"
#include "base/secret.h"
#include "net/transfer.h"

#include <QUrl>

namespace {

[[noreturn]] void fail(const QString &reason) { throw std::runtime_error(reason.toStdString()); }

class Pasta : public Caixa
{
public:
    // One that is missing may be a share that isn't mounted: it is not made.
    explicit Pasta(const QString &stored) : m_folder(Paths::real(stored))
    {
        if (stored.trimmed().isEmpty()) fail("Informe as pastas em \"Configurar Exportação\".");
        if (!m_folder.exists()) fail("A pasta " + stored + " não foi encontrada.");
    }

    QStringList lista() override { return m_folder.entryList(QDir::Files); }
    QByteArray le(const QString &nome) override
    {
        QFile file(m_folder.filePath(nome));
        if (!file.open(QIODevice::ReadOnly)) fail(file.errorString());
        return file.readAll();
    }
    void grava(const QString &nome, const QByteArray &conteudo) override
    {
        Paths::writeWhole(m_folder.filePath(nome), conteudo);
    }
    void apaga(const QString &nome) override
    {
        if (!m_folder.remove(nome)) fail("O arquivo não pôde ser retirado da pasta.");
    }

private:
    QDir m_folder;
};

class Ftp : public Caixa
{
public:
    Ftp(const DataSet &settings, QString folder)
        : m_user(settings.string("FTP_USUARIO").toUtf8()),
          m_password(Secret::decrypt(settings.string("FTP_SENHA")).toUtf8())
    {
        QString server = settings.string("FTP_HOST").trimmed(); // "ftp.empresa.com.br:2121"
        if (server.startsWith("ftp://", Qt::CaseInsensitive)) server = server.section(u'/', 2, 2);
        m_folder = Transfer::url("ftp", server.section(u':', 0, 0),
                                 server.contains(u':') ? server.section(u':', 1).toInt() : 21);
        if (!m_folder.endsWith('/')) m_folder += '/';
        for (const QString &part : folder.replace(u'\\', u'/').split(u'/', Qt::SkipEmptyParts))
            m_folder += QUrl::toPercentEncoding(part) + '/';
    }

    QStringList lista() override
    {
        QByteArray names;
        try {
            names = run({}, [](Transfer &ftp) { ftp.set(CURLOPT_DIRLISTONLY, 1L); });
        } catch (const NetError &error) { // "550 No files found": so some servers call an empty folder
            if (!error.detail().contains("no files", Qt::CaseInsensitive)) throw;
        }
        return QString::fromLatin1(names).remove(u'\r').split(u'\n', Qt::SkipEmptyParts);
    }
    QByteArray le(const QString &nome) override
    {
        return run(nome, [](Transfer &) {});
    }
    void grava(const QString &nome, const QByteArray &conteudo) override
    {
        const QString partial = nome + ".parcial";
        try {
            run(partial, [&](Transfer &ftp) { ftp.upload(conteudo); },
                {"*DELE " + nome, "RNFR " + partial, "RNTO " + nome});
        } catch (const NetError &error) {
            if (error.kind() != NetError::Refused) throw;
            const AtEnd tidy([&] { apaga(partial); }); // lest it keeps the server's disk full for all branches
            throw;
        }
    }
    void apaga(const QString &nome) override
    {
        run({}, [](Transfer &ftp) { ftp.set(CURLOPT_NOBODY, 1L); }, {"DELE " + nome});
    }

private:
    // `afterwards`: commands for the server; one that begins with "*" may fail.
    QByteArray run(const QString &name, const std::function<void(Transfer &)> &prepare,
                   const QStringList &afterwards = {})
    {
        curl_slist *commands = nullptr;
        const auto freed = qScopeGuard([&] { curl_slist_free_all(commands); });
        for (const QString &command : afterwards)
            commands = curl_slist_append(commands, command.toLatin1().constData());
        QByteArray answer;
        Espera([&](std::stop_token stop) {
            Transfer ftp(stop); // passive, as libcurl is by itself
            prepare(ftp.set(CURLOPT_USERNAME, m_user.constData())
                        .set(CURLOPT_PASSWORD, m_password.constData())
                        .set(CURLOPT_POSTQUOTE, commands));
            answer = ftp.run(m_folder + name.toLatin1());
        });
        return answer;
    }

    QByteArray m_user, m_password, m_folder;
};

} // namespace

static QString pasta(Caixa::Sentido sentido)
{
    const Query &settings = Dados->qrImportaExpotaDados;
    const QString which = sentido == Caixa::Sentido::Exportacao ? "EXPORTACAO" : "IMPORTACAO";
    return settings.string((settings.flag("USA_FTP") ? "FTP_PASTA_" : "CAMINHO_LOCAL_") + which);
}

std::unique_ptr<Caixa> Caixa::Configurada(Sentido sentido)
{
    const Query &settings = Dados->qrImportaExpotaDados;
    if (settings.flag("USA_FTP")) return std::make_unique<Ftp>(settings, pasta(sentido));
    return std::make_unique<Pasta>(pasta(sentido));
}

bool Caixa::SaoDuas() { return pasta(Sentido::Exportacao) != pasta(Sentido::Importacao); }
