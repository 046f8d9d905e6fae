// Stops the server when it works longer than this on what the connection has asked: that throws then. For statements
// that somebody is still typing; one that lacks a condition can take days, and would keep the program as long.
//
//     TimeLimit limit(connection, std::chrono::seconds(10));
#pragma once

#include "data/connection.h"

#include <atomic>
#include <chrono>
#include <thread>

class TimeLimit
{
public:
    TimeLimit(Connection &connection, std::chrono::milliseconds limit);
    ~TimeLimit();
    bool isOver() const { return m_over; }

private:
    std::atomic<bool> m_over = false;
    std::jthread m_watch;
};
