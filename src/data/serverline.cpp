#include "data/serverline.h"

#include "data/engine.h"

#include <QDir>
#include <QMultiHash>

#include <ibase.h>

#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

// A refusal is an answer, too: the library tells it best.
void ServerLine::expectServer(const Connection::Address &address)
{
    constexpr int patience = 4000; // milliseconds: two lost packets
    addrinfo wanted{}, *found = nullptr;
    wanted.ai_socktype = SOCK_STREAM;
    getaddrinfo(address.server.toUtf8().constData(), QByteArray::number(address.port).constData(), &wanted, &found);
    bool isSilent = found;
    for (const addrinfo *place = found; place && isSilent; place = place->ai_next) {
        pollfd line{socket(place->ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0), POLLOUT, 0};
        connect(line.fd, place->ai_addr, place->ai_addrlen);
        isSilent = poll(&line, 1, patience) == 0;
        close(line.fd);
    }
    if (found) freeaddrinfo(found);
    if (isSilent) throw DatabaseError(isc_network_error, Engine::noConnection());
}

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
