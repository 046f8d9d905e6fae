// A Firebird server of our own on a free port, with its own configuration, security database and databases in a
// temporary folder. It ends with the object.
#pragma once

#include "testdatabase.h"

#include <QProcess>
#include <QStandardPaths>

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

// A port that nobody else is given as long as this object lives; a server that asks for it by number may share it.
class HeldPort
{
public:
    HeldPort()
    {
        const int yes = 1;
        sockaddr_in address = loopback(0);
        socklen_t size = sizeof address;
        setsockopt(m_socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
        if (bind(m_socket, reinterpret_cast<sockaddr *>(&address), size) != 0) throw std::runtime_error("no free port");
        getsockname(m_socket, reinterpret_cast<sockaddr *>(&address), &size);
        m_number = ntohs(address.sin_port);
    }
    HeldPort(const HeldPort &) = delete;
    HeldPort &operator=(const HeldPort &) = delete;
    ~HeldPort() { ::close(m_socket); }

    int number() const { return m_number; }
    int socket() const { return m_socket; }
    static sockaddr_in loopback(int port)
    {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        address.sin_port = htons(uint16_t(port));
        return address;
    }

private:
    int m_socket = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0), m_number = 0;
};

class TestServer
{
public:
    TestServer()
    {
        const QString folder = m_database.folder();
        for (const char *name : {"intl", "plugins", "lock"}) QDir(folder).mkdir(QLatin1String(name));
        const QDir installed(QStringLiteral("/usr/lib"));
        for (const QString &machine : installed.entryList({QStringLiteral("*-linux-gnu")}))
            for (const char *module : {"intl/libfbintl.so", "plugins/libEngine12.so", "plugins/libSrp.so"})
                QFile::copy(installed.filePath(machine + QStringLiteral("/firebird/3.0/") + module), folder + module);
        write(QStringLiteral("firebird.conf"),
              "Providers = Remote,Engine12\nRemoteBindAddress = 127.0.0.1\nAuthServer = Srp\nUserManager = Srp\n"
              "SecurityDatabase = "
                  + folder.toUtf8() + "security.fdb\n");
        QFile tables(QStringLiteral("/usr/share/firebird/3.0/security.sql"));
        if (!tables.open(QIODevice::ReadOnly))
            throw std::runtime_error("no Firebird server: scripts/install-packages --tests");
        run({QStringLiteral("-user"), QStringLiteral("SYSDBA")},
            "create database '" + folder.toUtf8() + "security.fdb';\n" + tables.readAll() + "commit;\n");
        run({QStringLiteral("-user"), QStringLiteral("SYSDBA"), folder + QStringLiteral("security.fdb")},
            "create user SYSDBA password 'segredo';\n");
        start();
    }
    ~TestServer() { stop(); }

    void start()
    {
        m_process.setProcessEnvironment(environment());
        m_process.start(program(QStringLiteral("firebird")), {QStringLiteral("-p"), QString::number(m_port.number())});
        for (int attempt = 0; attempt < 1500; ++attempt, usleep(20000)) // half a minute: the machine may be busy
            if (isListening()) return;
        throw std::runtime_error("the server doesn't start: " + m_process.readAllStandardError().toStdString());
    }
    void stop() // without a word to its clients
    {
        m_process.kill();
        m_process.waitForFinished();
    }
    Connection::Address address() const
    {
        return {m_database.address().database, QStringLiteral("127.0.0.1"), m_port.number(), QStringLiteral("SYSDBA"),
                QStringLiteral("segredo")};
    }

private:
    // Debian 13 has the programs themselves in a folder; in the usual ones are scripts that don't heed FIREBIRD.
    static QString program(const QString &name)
    {
        return QStandardPaths::findExecutable(name, {QStringLiteral("/usr/lib/firebird/3.0/bin"),
                                                     QStringLiteral("/usr/sbin"), QStringLiteral("/usr/bin")});
    }
    QProcessEnvironment environment() const
    {
        QProcessEnvironment own = QProcessEnvironment::systemEnvironment();
        own.insert(QStringLiteral("FIREBIRD"), m_database.folder());
        own.insert(QStringLiteral("FIREBIRD_LOCK"), m_database.folder() + QStringLiteral("lock"));
        return own;
    }
    void write(const QString &name, const QByteArray &content)
    {
        QFile file(m_database.folder() + name);
        if (!file.open(QIODevice::WriteOnly) || file.write(content) != content.size())
            throw std::runtime_error("cannot write " + name.toStdString());
    }
    void run(const QStringList &arguments, const QByteArray &sql)
    {
        QProcess isql;
        isql.setProcessEnvironment(environment());
        isql.start(program(QStringLiteral("isql-fb")),
                   QStringList{QStringLiteral("-q"), QStringLiteral("-bail")} + arguments);
        isql.write(sql);
        isql.closeWriteChannel();
        isql.waitForFinished();
        if (isql.exitCode() != 0) throw std::runtime_error(isql.readAllStandardError().toStdString());
    }
    bool isListening() const
    {
        const int probe = socket(AF_INET, SOCK_STREAM, 0);
        const sockaddr_in address = HeldPort::loopback(m_port.number());
        const bool answers = connect(probe, reinterpret_cast<const sockaddr *>(&address), sizeof address) == 0;
        ::close(probe);
        return answers;
    }

    TestDatabase m_database;
    HeldPort m_port;
    QProcess m_process;
};
