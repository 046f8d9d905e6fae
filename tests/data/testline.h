// The line between a station and a server, which a test can cut at a chosen moment.
#pragma once

#include "testserver.h"

#include <atomic>
#include <csignal>
#include <linux/filter.h>
#include <poll.h>
#include <thread>

class TestLine
{
public:
    explicit TestLine(const Connection::Address &server) : m_server(server)
    {
        std::signal(SIGPIPE, SIG_IGN);
        listen(m_port.socket(), 32);
        m_thread = std::jthread([this](const std::stop_token &stop) { run(stop); });
    }

    Connection::Address address() const
    {
        Connection::Address through = m_server;
        through.port = m_port.number();
        return through;
    }
    void loseAnswer() { m_loses = true; } // the next one; what it answers has arrived, and that connection ends
    void silence() { m_silences = true; } // the next answer is lost, and the station isn't told that anything has ended
    void cut() // at once, until mend()
    {
        m_isCut = false;
        for (m_cuts = true; !m_isCut;) usleep(1000);
    }
    void mend() { m_cuts = false; }

private:
    struct Pair
    {
        int station, server;
        bool ended = false;
    };

    void run(const std::stop_token &stop)
    {
        std::vector<Pair> pairs;
        std::vector<int> silent;
        while (!stop.stop_requested()) {
            std::vector<pollfd> ready{{m_port.socket(), POLLIN, 0}};
            for (const Pair &pair : pairs)
                ready.insert(ready.end(), {{pair.station, POLLIN, 0}, {pair.server, POLLIN, 0}});
            poll(ready.data(), ready.size(), 10);
            const bool cuts = m_cuts;
            for (size_t i = 0; i < pairs.size(); ++i) {
                Pair &pair = pairs[i];
                const bool asked = ready[1 + 2 * i].revents, answered = ready[2 + 2 * i].revents;
                if (answered && m_silences.exchange(false)) {
                    dropAll(pair.station);
                    silent.push_back(std::exchange(pair.station, -1));
                    pair.ended = true;
                    ::close(pair.server);
                    continue;
                }
                pair.ended = cuts || (asked && !pass(pair.station, pair.server)) ||
                             (answered && (m_loses.exchange(false) || !pass(pair.server, pair.station)));
                if (pair.ended) ::close(pair.station), ::close(pair.server);
            }
            std::erase_if(pairs, [](const Pair &pair) { return pair.ended; });
            if (ready[0].revents) connectNext(pairs);
            if (cuts) m_isCut = true;
        }
        for (const Pair &pair : pairs) ::close(pair.station), ::close(pair.server);
        for (const int station : silent) ::close(station);
    }
    // Not even the system acknowledges what comes now, as when the cable is out.
    static void dropAll(int socket)
    {
        sock_filter nothing[] = {BPF_STMT(BPF_RET | BPF_K, 0)};
        const sock_fprog program{1, nothing};
        setsockopt(socket, SOL_SOCKET, SO_ATTACH_FILTER, &program, sizeof program);
    }
    void connectNext(std::vector<Pair> &pairs)
    {
        const int station = accept4(m_port.socket(), nullptr, nullptr, SOCK_CLOEXEC);
        const int server = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        const sockaddr_in address = HeldPort::loopback(m_server.port);
        if (!m_cuts && connect(server, reinterpret_cast<const sockaddr *>(&address), sizeof address) == 0)
            pairs.push_back({station, server});
        else
            ::close(station), ::close(server);
    }
    static bool pass(int from, int to)
    {
        char bytes[65536];
        const ssize_t count = read(from, bytes, sizeof bytes);
        return count > 0 && write(to, bytes, size_t(count)) == count;
    }

    Connection::Address m_server;
    HeldPort m_port;
    std::atomic_bool m_loses = false, m_silences = false, m_cuts = false, m_isCut = false;
    std::jthread m_thread;
};
