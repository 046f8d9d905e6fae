// The line between a station and a server. It counts how often the station waits, can make the server seem far away,
// and can be cut at a chosen moment.
#pragma once

#include "testserver.h"

#include <atomic>
#include <chrono>
#include <cmath>
#include <csignal>
#include <deque>
#include <linux/filter.h>
#include <netinet/tcp.h>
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
    int trips() const { return m_trips; } // there and back, of all connections so far
    void setDelay(std::chrono::milliseconds thereAndBack) { m_delay = thereAndBack / 2.0; }
    void loseAnswer() { m_loses = true; } // the next one; what it answers has arrived, and that connection ends
    void silence() { m_silences = true; } // the next answer is lost, and the station isn't told that anything has ended
    void cut()                            // at once, until mend()
    {
        m_isCut = false;
        for (m_cuts = true; !m_isCut;) usleep(1000);
    }
    void mend() { m_cuts = false; }

    // Not even the system acknowledges what comes now, as when the cable is out.
    static void dropAll(int socket)
    {
        sock_filter nothing[] = {BPF_STMT(BPF_RET | BPF_K, 0)};
        const sock_fprog program{1, nothing};
        setsockopt(socket, SOL_SOCKET, SO_ATTACH_FILTER, &program, sizeof program);
    }

private:
    using Time = std::chrono::steady_clock;
    using Span = std::chrono::duration<double, std::milli>;
    struct Way
    {
        int from, to;
        std::deque<std::pair<Time::time_point, std::string>> travelling{};
    };
    struct Pair
    {
        Way there, back;
        bool asking = false, ended = false;
    };

    void run(const std::stop_token &stop)
    {
        std::vector<Pair> pairs;
        std::deque<std::pair<Time::time_point, int>> silent;
        while (!stop.stop_requested()) {
            std::vector<pollfd> ready{{m_port.socket(), POLLIN, 0}};
            for (const Pair &pair : pairs)
                ready.insert(ready.end(), {{pair.there.from, POLLIN, 0}, {pair.back.from, POLLIN, 0}});
            poll(ready.data(), ready.size(), untilNext(pairs));
            const bool cuts = m_cuts;
            for (size_t i = 0; i < pairs.size(); ++i) {
                Pair &pair = pairs[i];
                const bool asked = ready[1 + 2 * i].revents, answered = ready[2 + 2 * i].revents;
                if (asked && !std::exchange(pair.asking, true)) ++m_trips;
                if (answered) pair.asking = false;
                if (answered && m_silences.exchange(false)) {
                    dropAll(pair.there.from);
                    silent.emplace_back(Time::now(), pair.there.from);
                    pair.ended = true;
                    ::close(pair.back.from);
                    continue;
                }
                pair.ended = cuts || (asked && !take(pair.there))
                             || (answered && (m_loses.exchange(false) || !take(pair.back))) || !deliver(pair.there)
                             || !deliver(pair.back);
                if (pair.ended) close(pair);
            }
            std::erase_if(pairs, [](const Pair &pair) { return pair.ended; });
            if (ready[0].revents) connectNext(pairs);
            for (; !silent.empty() && Time::now() - silent.front().first > std::chrono::minutes(1); silent.pop_front())
                forget(silent.front().second);
            if (cuts) m_isCut = true;
        }
        for (const Pair &pair : pairs) close(pair);
        for (const auto &[since, station] : silent) forget(station);
    }
    // The station has given up. As long as this end knew of it, whoever was given its port next would meet the silence.
    static void forget(int station)
    {
        const linger atOnce{1, 0};
        setsockopt(station, SOL_SOCKET, SO_LINGER, &atOnce, sizeof atOnce);
        ::close(station);
    }
    void connectNext(std::vector<Pair> &pairs)
    {
        const int station = accept4(m_port.socket(), nullptr, nullptr, SOCK_CLOEXEC);
        const int server = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        const sockaddr_in address = HeldPort::loopback(m_server.port);
        const int atOnce = 1;
        for (const int end : {station, server}) setsockopt(end, IPPROTO_TCP, TCP_NODELAY, &atOnce, sizeof atOnce);
        if (!m_cuts && connect(server, reinterpret_cast<const sockaddr *>(&address), sizeof address) == 0)
            pairs.push_back({{station, server}, {server, station}});
        else ::close(station), ::close(server);
    }
    static void close(const Pair &pair) { ::close(pair.there.from), ::close(pair.back.from); }

    static int untilNext(const std::vector<Pair> &pairs) // in milliseconds
    {
        Span wait(10);
        for (const Pair &pair : pairs)
            for (const Way *way : {&pair.there, &pair.back})
                if (!way->travelling.empty()) wait = std::min(wait, Span(way->travelling.front().first - Time::now()));
        return std::max(0, int(std::ceil(wait.count())));
    }
    bool take(Way &way) const
    {
        char bytes[65536];
        const ssize_t count = read(way.from, bytes, sizeof bytes);
        if (count <= 0) return false;
        way.travelling.emplace_back(Time::now() + std::chrono::duration_cast<Time::duration>(m_delay.load()),
                                    std::string(bytes, size_t(count)));
        return true;
    }
    static bool deliver(Way &way)
    {
        for (; !way.travelling.empty() && way.travelling.front().first <= Time::now(); way.travelling.pop_front()) {
            const std::string &bytes = way.travelling.front().second;
            if (write(way.to, bytes.data(), bytes.size()) != ssize_t(bytes.size())) return false;
        }
        return true;
    }

    Connection::Address m_server;
    HeldPort m_port;
    std::atomic_bool m_loses = false, m_silences = false, m_cuts = false, m_isCut = false;
    std::atomic_int m_trips = 0;
    std::atomic<Span> m_delay = Span(0);
    std::jthread m_thread;
};
