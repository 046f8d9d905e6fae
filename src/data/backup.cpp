#include "data/backup.h"

#include "base/wholefile.h"
#include "data/engine.h"
#include "data/serverline.h"

#include <QScopeGuard>
#include <QtEndian>

#include <cstdio>
#include <stdexcept>

#include <sys/stat.h>
#include <unistd.h>

namespace {

[[noreturn]] void fail(const QString &reason) { throw std::runtime_error(reason.toStdString()); }

class ParameterBlock
{
public:
    explicit ParameterBlock(unsigned kind)
        : m_builder(Engine::master()->getUtilInterface()->getXpbBuilder(&m_status, kind, nullptr, 0))
    {
    }
    ~ParameterBlock() { m_builder->dispose(); }
    ParameterBlock &tag(unsigned char tag)
    {
        m_builder->insertTag(&m_status, tag);
        return *this;
    }
    ParameterBlock &text(unsigned char tag, const QString &text)
    {
        m_builder->insertString(&m_status, tag, text.toUtf8().constData());
        return *this;
    }
    ParameterBlock &number(unsigned char tag, int number)
    {
        m_builder->insertInt(&m_status, tag, number);
        return *this;
    }
    unsigned size() { return m_builder->getBufferLength(&m_status); }
    const unsigned char *bytes() { return m_builder->getBuffer(&m_status); }

private:
    Engine::Status m_status;
    Firebird::IXpbBuilder *m_builder;
};

// One job of the server's service manager.
class Service
{
public:
    Service(const Connection::Address &address, ParameterBlock &job)
    {
        Engine::Status status;
        ParameterBlock login(Firebird::IXpbBuilder::SPB_ATTACH);
        login.text(isc_spb_utf8_filename, {}).text(isc_spb_process_name, QStringLiteral("frelvano"));
        login.text(isc_spb_user_name, address.user);
        if (!address.password.isEmpty()) login.text(isc_spb_password, address.password);
        const QString name = ServerLine::place(address, QStringLiteral("service_mgr"));
        Engine::Handle<Firebird::IProvider> provider(Engine::master()->getDispatcher());
        m_service = Engine::Handle(
            provider->attachServiceManager(&status, name.toUtf8().constData(), login.size(), login.bytes()));
        m_service->start(&status, job.size(), job.bytes());
    }
    ~Service() { m_service.drop(&Firebird::IService::detach<Engine::Status>); }

    // What the job has put out since the last call; `more` turns false at its end.
    QByteArray read(bool &more)
    {
        const QByteArray answer = ask({}, {char(isc_info_svc_to_eof)});
        const qsizetype size = qFromLittleEndian<quint16>(answer.data() + 1);
        more = size > 0 || isBusy(answer[3]);
        return answer.mid(3, size);
    }

    // Gives the job all of `input` as it asks for it, and waits for its end.
    void feed(QFile &input)
    {
        QByteArray part;
        for (bool more = true; more;) {
            const QByteArray answer = ask(std::exchange(part, {}), {char(isc_info_svc_stdin), char(isc_info_svc_line)});
            const qint64 wanted = qFromLittleEndian<quint32>(answer.data() + 1);
            const qsizetype said = qFromLittleEndian<quint16>(answer.data() + 6);
            more = wanted > 0 || said > 0 || isBusy(answer[8]);
            if (wanted == 0) continue;
            const QByteArray bytes = input.read(std::min<qint64>(wanted, 32000)); // none tells the end
            part.append(char(isc_info_svc_line))
                .append(char(bytes.size()))
                .append(char(bytes.size() >> 8))
                .append(bytes);
        }
    }

private:
    static bool isBusy(char item) { return item == isc_info_data_not_ready || item == isc_info_svc_timeout; }

    QByteArray ask(const QByteArray &given, std::initializer_list<char> wanted)
    {
        Engine::Status status;
        QByteArray answer(32768, '\0');
        m_service->query(&status, unsigned(given.size()), reinterpret_cast<const unsigned char *>(given.constData()),
                         unsigned(wanted.size()), reinterpret_cast<const unsigned char *>(wanted.begin()),
                         unsigned(answer.size()), reinterpret_cast<unsigned char *>(answer.data()));
        if (answer[0] != *wanted.begin()) fail(QStringLiteral("Resposta inesperada do servidor de banco de dados"));
        return answer;
    }

    Engine::Handle<Firebird::IService> m_service;
};

void restoreInPlace(const QString &file, const Connection::Address &address)
{
    QFile source(file);
    if (!source.open(QIODevice::ReadOnly)) fail(file + QStringLiteral(": ") + source.errorString());
    ParameterBlock job(Firebird::IXpbBuilder::SPB_START);
    job.tag(isc_action_svc_restore).text(isc_spb_bkp_file, QStringLiteral("stdin"));
    job.text(isc_spb_dbname, address.database).number(isc_spb_options, isc_spb_res_replace);
    Service(address, job).feed(source);
}

} // namespace

void backupDatabase(const Connection::Address &address, const QString &file, const std::function<bool(qint64)> &goOn)
{
    WholeFile target(file); // appears when it is whole
    if (!target.open(QIODevice::WriteOnly)) fail(file + QStringLiteral(": ") + target.errorString());
    target.setPermissions(QFile::ReadOwner | QFile::WriteOwner);

    ParameterBlock job(Firebird::IXpbBuilder::SPB_START);
    job.tag(isc_action_svc_backup)
        .text(isc_spb_dbname, address.database)
        .text(isc_spb_bkp_file, QStringLiteral("stdout"));
    Service service(address, job);
    qint64 written = 0;
    for (bool more = true; more;) {
        const QByteArray part = service.read(more);
        if (target.write(part) != part.size() || !target.flush())
            fail(QStringLiteral("Não foi possível gravar %1.\nVerifique o espaço em disco.").arg(file));
        written += part.size();
        if (!goOn(written)) throw BackupCancelled();
    }
    if (written == 0) fail(QStringLiteral("O servidor não gerou a cópia de segurança"));
    if (!target.commit()) fail(file + QStringLiteral(": ") + target.errorString());
}

void restoreDatabase(const QString &file, const Connection::Address &address)
{
    if (!address.server.isEmpty()) return restoreInPlace(file, address);

    // A file of this computer grows beside the old one and takes its place, with its rights, when it is whole.
    Connection::Address beside = address;
    beside.database += QStringLiteral(".novo");
    QFile::remove(beside.database);
    const auto tidy = qScopeGuard([&] { QFile::remove(beside.database); });
    restoreInPlace(file, beside);
    const QByteArray from = QFile::encodeName(beside.database), to = QFile::encodeName(address.database);
    if (struct stat old{}; stat(to, &old) == 0) {
        if (chown(from, old.st_uid, old.st_gid) != 0) std::ignore = chown(from, uid_t(-1), old.st_gid);
        chmod(from, old.st_mode);
    }
    if (std::rename(from, to) != 0) fail(address.database + QStringLiteral(": ") + qt_error_string());
}
