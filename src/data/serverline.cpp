#include "data/serverline.h"

#include "base/atend.h"
#include "data/engine.h"

#include <QDeadlineTimer>
#include <QDir>
#include <QMultiHash>

#include <ibase.h>

#include <mutex>
#include <optional>

#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

namespace {

enum class Answer { Yes, Refused, None };

Answer answerOf(const addrinfo &place)
{
    const int probe = socket(place.ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    const AtEnd closed([probe] { ::close(probe); });
    if (connect(probe, place.ai_addr, place.ai_addrlen) != 0 && errno != EINPROGRESS) return Answer::Refused;
    const QDeadlineTimer patience(6000); // two lost packets
    pollfd answer{probe, POLLOUT, 0};
    int count = 0;
    do count = poll(&answer, 1, int(patience.remainingTime()));
    while (count < 0 && errno == EINTR);
    if (count == 0) return Answer::None;
    return answer.revents & (POLLERR | POLLHUP) ? Answer::Refused : Answer::Yes;
}

QString numberOf(const addrinfo &place)
{
    char number[NI_MAXHOST] = "";
    getnameinfo(place.ai_addr, place.ai_addrlen, number, sizeof number, nullptr, 0, NI_NUMERICHOST);
    return place.ai_family == AF_INET6 ? u'[' + QString::fromLatin1(number) + u']' : QString::fromLatin1(number);
}

// Of a server's addresses the one that answers; none when all are silent. Where they refuse, the library tells it best,
// and by its name.
std::optional<QString> hostThatAnswers(const QString &server, int port)
{
    addrinfo wanted{}, *found = nullptr;
    wanted.ai_socktype = SOCK_STREAM;
    const QString bare = server.startsWith(u'[') ? server.mid(1).chopped(1) : server;
    if (getaddrinfo(bare.toUtf8().constData(), QByteArray::number(port).constData(), &wanted, &found) != 0)
        return server;
    const AtEnd freed([found] { freeaddrinfo(found); });
    bool isSilent = false;
    for (const addrinfo *place = found; place; place = place->ai_next) {
        const Answer answer = answerOf(*place);
        if (answer == Answer::Yes) return numberOf(*place);
        isSilent |= answer == Answer::None;
    }
    return isSilent ? std::nullopt : std::optional(server);
}

} // namespace

QString ServerLine::place(const Connection::Address &address, const QString &name)
{
    if (address.server.isEmpty()) return name;
    // The program's databases are opened one after the other, some on threads.
    static std::mutex asking;
    static QString server;
    static std::optional<QString> host;
    static QDeadlineTimer known;
    const std::lock_guard one(asking);
    const QString asked = address.server + u'/' + QString::number(address.port);
    if (server != asked || known.hasExpired()) {
        host = hostThatAnswers(address.server, address.port);
        server = asked;
        known.setRemainingTime(3000);
    }
    if (!host) throw DatabaseError(isc_network_error, Engine::noConnection());
    return *host + u'/' + QString::number(address.port) + u':' + name;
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
