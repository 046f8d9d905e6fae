#include "data/serverline.h"

#include <QDir>
#include <QMultiHash>

#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>

QString ServerLine::place(const Connection::Address &address, const QString &name)
{
    return address.server.isEmpty() ? name : address.server + u'/' + QString::number(address.port) + u':' + name;
}

// The library shows its sockets to nobody: those to this port tell the host.
void ServerLine::expectAnswers(int port)
{
    QMultiHash<QByteArray, int> lines; // by host
    QByteArray ours;
    for (const QString &entry : QDir(QStringLiteral("/proc/self/fd")).entryList(QDir::System | QDir::Files)) {
        sockaddr_storage peer{};
        socklen_t size = sizeof peer;
        auto *address = reinterpret_cast<sockaddr *>(&peer);
        char host[NI_MAXHOST] = "", service[NI_MAXSERV] = "";
        if (getpeername(entry.toInt(), address, &size) != 0 || peer.ss_family == AF_UNIX) continue;
        getnameinfo(address, size, host, sizeof host, service, sizeof service, NI_NUMERICHOST | NI_NUMERICSERV);
        lines.insert(host, entry.toInt());
        if (QByteArray(service).toInt() == port) ours = host;
    }
    for (const int file : lines.values(ours)) {
        const auto set = [file](int level, int option, int value) {
            setsockopt(file, level, option, &value, sizeof value);
        };
        set(SOL_SOCKET, SO_KEEPALIVE, 1);
        set(IPPROTO_TCP, TCP_KEEPIDLE, 15);
        set(IPPROTO_TCP, TCP_KEEPINTVL, 5);
        set(IPPROTO_TCP, TCP_KEEPCNT, 3);
        set(IPPROTO_TCP, TCP_USER_TIMEOUT, 30000);
    }
}
