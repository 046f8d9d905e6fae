// The line between a station and a server, which a test can cut at a chosen moment.
#pragma once

#include "testserver.h"

#include <atomic>
#include <csignal>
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
    // What is sent from now on arrives, and the connections end with its answer, which is lost.
    void loseAnswer() { m_loses = true; }
    void cut() { m_cuts = true; } // at once, until mend()
    void mend() { m_cuts = false; }

private:
    struct Pair
    {
        int station, server;
    };

    void run(const std::stop_token &stop)
    {
        std::vector<Pair> pairs;
        while (!stop.stop_requested()) {
            std::vector<pollfd> ready{{m_port.socket(), POLLIN, 0}};
            for (const Pair &pair : pairs)
                ready.insert(ready.end(), {{pair.station, POLLIN, 0}, {pair.server, POLLIN, 0}});
            poll(ready.data(), ready.size(), 10);
            bool ends = m_cuts;
            for (size_t i = 0; i < pairs.size() && !ends; ++i) {
                if (ready[1 + 2 * i].revents && !pass(pairs[i].station, pairs[i].server)) ends = true;
                if (ready[2 + 2 * i].revents && (m_loses || !pass(pairs[i].server, pairs[i].station))) ends = true;
            }
            if (ends) {
                m_loses = false;
                for (const Pair &pair : std::exchange(pairs, {})) ::close(pair.station), ::close(pair.server);
            }
            if (ready[0].revents) {
                const int station = accept(m_port.socket(), nullptr, nullptr);
                const int server = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
                const sockaddr_in address = HeldPort::loopback(m_server.port);
                if (!m_cuts && connect(server, reinterpret_cast<const sockaddr *>(&address), sizeof address) == 0)
                    pairs.push_back({station, server});
                else
                    ::close(station), ::close(server);
            }
        }
        for (const Pair &pair : pairs) ::close(pair.station), ::close(pair.server);
    }
    static bool pass(int from, int to)
    {
        char bytes[65536];
        const ssize_t count = read(from, bytes, sizeof bytes);
        return count > 0 && write(to, bytes, size_t(count)) == count;
    }

    Connection::Address m_server;
    HeldPort m_port;
    std::atomic_bool m_loses = false, m_cuts = false;
    std::jthread m_thread;
};
