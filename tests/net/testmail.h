// A real mail server on this computer, for the tests of everything that sends mail. It runs from the first use to the
// end of the test program; see mailserver.py.
//
//     TestMail &mail = TestMail::server();
//     mail.trust();                                // by the program folder as it is now
//     ... send to 127.0.0.1, mail.smtps ...
//     mail.received().last()["headers"]["Subject"]
#pragma once

#include "base/paths.h"
#include "folders.h"

#include <QDir>
#include <QFile>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QProcess>
#include <QTemporaryDir>

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <stdexcept>

class TestMail
{
public:
    static TestMail &server()
    {
        static TestMail one;
        return one;
    }

    const QString host = QStringLiteral("127.0.0.1"), password = QStringLiteral("çenha=1");
    int smtp = 0, smtps = 0, imap = 0, imaps = 0; // ports; smtp and imap offer STARTTLS

    void trust() const // beside whom the program trusts already
    {
        const QString known = Paths::real("Autoridades.pem");
        Paths::writeWhole(known, contentOf(known) + read("cert.pem"));
    }

    // What has come in by SMTP, oldest first, as Python's mail library reads it.
    QList<QJsonObject> received() const
    {
        QList<QJsonObject> all;
        for (int number = 1; QFile::exists(m_folder.filePath(QStringLiteral("smtp/%1.json").arg(number))); ++number)
            all << QJsonDocument::fromJson(read(QStringLiteral("smtp/%1.json").arg(number))).object();
        return all;
    }
    // What IMAP keeps in the folder of this (encoded) name.
    QByteArrayList kept(const QString &folder) const
    {
        QByteArrayList all;
        const QString place = "imap/." + folder + "/cur/";
        for (const QString &file : QDir(m_folder.filePath(place)).entryList(QDir::Files))
            all << read(place + file).replace("\n", "\r\n"); // on the disk lines end otherwise
        return all;
    }
    void forget() const
    {
        QDir(m_folder.filePath("imap")).removeRecursively();
        QDir seen(m_folder.filePath("smtp"));
        for (const QString &name : seen.entryList(QDir::Files)) seen.remove(name);
    }

private:
    TestMail()
    {
        m_process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        m_process.start("/usr/bin/python3", {inSource("tests/net/mailserver.py"), m_folder.path()});
        while (!m_process.canReadLine() && m_process.waitForReadyRead(30000)) {
        }
        const QJsonObject ports = QJsonDocument::fromJson(m_process.readLine()).object();
        if (ports.isEmpty()) throw std::runtime_error("No mail server: scripts/install-packages --tests");
        smtp = ports["smtp"].toInt();
        smtps = ports["smtps"].toInt();
        imap = ports["imap"].toInt();
        imaps = ports["imaps"].toInt();
    }
    ~TestMail()
    {
        m_process.closeWriteChannel();
        m_process.waitForFinished();
    }
    QByteArray read(const QString &name) const { return contentOf(m_folder.filePath(name)); }

    QTemporaryDir m_folder{"/tmp/correio-XXXXXX"}; // short: sockets have their names here
    QProcess m_process;
};

// Connections are taken, and then not a word.
struct SilentServer
{
    SilentServer()
    {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        bind(handle, reinterpret_cast<sockaddr *>(&address), size);
        listen(handle, 8);
        getsockname(handle, reinterpret_cast<sockaddr *>(&address), &size);
        port = ntohs(address.sin_port);
    }
    ~SilentServer() { close(handle); }
    int handle = socket(AF_INET, SOCK_STREAM, 0), port = 0;
};
