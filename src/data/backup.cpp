#include "data/backup.h"

#include "data/engine.h"

#include <QSaveFile>
#include <QScopeGuard>

#include <stdexcept>

namespace {

class ParameterBlock
{
public:
    ParameterBlock(unsigned kind) : m_builder(Engine::master()->getUtilInterface()->getXpbBuilder(&m_status, kind, nullptr, 0)) {}
    ~ParameterBlock() { m_builder->dispose(); }
    ParameterBlock &tag(unsigned char tag) { m_builder->insertTag(&m_status, tag); return *this; }
    ParameterBlock &text(unsigned char tag, const QString &text)
    {
        m_builder->insertString(&m_status, tag, text.toUtf8().constData());
        return *this;
    }
    unsigned size() { return m_builder->getBufferLength(&m_status); }
    const unsigned char *bytes() { return m_builder->getBuffer(&m_status); }

private:
    Engine::Status m_status;
    Firebird::IXpbBuilder *m_builder;
};

// What the service has put out since the last call; `more` turns false at the end.
QByteArray readOutput(Firebird::IService &service, bool &more)
{
    Engine::Status status;
    static constexpr unsigned char wanted[] = {isc_info_svc_to_eof};
    unsigned char buffer[32768];
    service.query(&status, 0, nullptr, sizeof wanted, wanted, sizeof buffer, buffer);
    if (buffer[0] != isc_info_svc_to_eof) throw std::runtime_error("Resposta inesperada do servidor de banco de dados");
    const unsigned size = buffer[1] | buffer[2] << 8;
    more = size > 0 || buffer[3] == isc_info_data_not_ready || buffer[3] == isc_info_svc_timeout;
    return QByteArray(reinterpret_cast<const char *>(buffer + 3), int(size));
}

} // namespace

void backupDatabase(const Connection::Address &address, const QString &file, const std::function<bool(qint64)> &goOn)
{
    Engine::Status status;
    ParameterBlock login(Firebird::IXpbBuilder::SPB_ATTACH);
    login.text(isc_spb_user_name, address.user);
    if (!address.password.isEmpty()) login.text(isc_spb_password, address.password);
    QString name = QStringLiteral("service_mgr");
    if (!address.server.isEmpty()) name = QStringLiteral("%1/%2:%3").arg(address.server).arg(address.port).arg(name);
    Engine::Handle<Firebird::IProvider> provider(Engine::master()->getDispatcher());
    Engine::Handle<Firebird::IService> service(
        provider->attachServiceManager(&status, name.toUtf8().constData(), login.size(), login.bytes()));

    const auto detach = qScopeGuard([&] { service.drop(&Firebird::IService::detach<Engine::Status>); });

    ParameterBlock job(Firebird::IXpbBuilder::SPB_START);
    job.tag(isc_action_svc_backup).text(isc_spb_dbname, address.database).text(isc_spb_bkp_file, QStringLiteral("stdout"));
    service->start(&status, job.size(), job.bytes());

    QSaveFile target(file); // appears when it is whole
    const auto fail = [](const QString &reason) { throw std::runtime_error(reason.toStdString()); };
    if (!target.open(QIODevice::WriteOnly)) fail(file + QStringLiteral(": ") + target.errorString());
    qint64 written = 0;
    for (bool more = true; more;) {
        const QByteArray part = readOutput(*service.get(), more);
        if (target.write(part) != part.size() || !target.flush())
            fail(QStringLiteral("Não foi possível gravar %1.\nVerifique o espaço em disco.").arg(file));
        written += part.size();
        if (!goOn(written)) fail(QStringLiteral("Cópia de segurança cancelada"));
    }
    if (written == 0) fail(QStringLiteral("O servidor não gerou a cópia de segurança"));
    if (!target.commit()) fail(file + QStringLiteral(": ") + target.errorString());
}
