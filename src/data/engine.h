// The database's client library: its start, its errors, its handles. Only this floor's own sources include it.
#pragma once

#include "data/error.h"

#include <firebird/Interface.h>

#include <csignal>
#include <utility>

namespace Engine {

QString noConnection(); // in words for the user

// Handed to every call of the library; turns what goes wrong into a DatabaseError.
class Status : public Firebird::BaseStatusWrapper<Status>
{
public:
    Status();
    ~Status() { dispose(); }
    static void checkException(Status *status);
    Status(const Status &) = delete;
    Status &operator=(const Status &) = delete;
};

// The first use prepares the embedded engine: our configuration (db/firebird.conf) lets several copies of the program
// share its files. Nothing is installed and no right is needed. `database` is the file that is opened first.
Firebird::IMaster *master(const QString &database = {});

// The right to open a file with the embedded engine, for as long as this lives. Copies of the program that don't see
// one another's locks would overwrite one another's work: throws DatabaseError when such a copy has the file, when it
// lies on another computer, and when the folder of the locks is a stranger's or its disk is full.
class Claim
{
public:
    explicit Claim(const QString &database);
    ~Claim();
    // Once the file is open. The engine keeps its locks in memory that stands in files with holes: where a disk that
    // has filled up since has no room for these, the program ends in the middle of its work.
    void keepRoomForLocks() const;
    // A copy was put in the file's place, by who restored a backup or by a folder that is kept alike on two computers:
    // the engine goes on in the former file, which nobody opens again.
    void expectSameFile() const;
    Claim(const Claim &) = delete;
    Claim &operator=(const Claim &) = delete;

private:
    QByteArray m_path;
    int m_file;
};

// At its first connection the library takes SIGINT and SIGTERM over, to close itself and leave the program running.
// This gives them back when it goes.
class KeptSignals
{
public:
    KeptSignals();
    ~KeptSignals();

private:
    struct sigaction m_interrupt, m_terminate;
};

// An object of the library. Its last call (commit, close, detach ...) gives it back when it succeeds.
template <typename T> class Handle
{
public:
    Handle() = default;
    explicit Handle(T *object) : m_object(object) {}
    Handle(Handle &&other) noexcept : m_object(std::exchange(other.m_object, nullptr)) {}
    Handle &operator=(Handle &&other) noexcept
    {
        std::swap(m_object, other.m_object);
        return *this;
    }
    ~Handle() { reset(); }

    T *operator->() const { return m_object; }
    T *get() const { return m_object; }
    explicit operator bool() const { return m_object != nullptr; }
    void reset()
    {
        if (m_object) std::exchange(m_object, nullptr)->release();
    }
    // end(&T::commit<Status>): throws and keeps the object when the call fails.
    template <typename Call> void end(Call call)
    {
        Status status;
        (m_object->*call)(&status);
        m_object = nullptr;
    }
    // The same where a failure no longer matters: the connection may be gone.
    template <typename Call> void drop(Call call) noexcept
    {
        if (!m_object) return;
        try {
            end(call);
        } catch (const DatabaseError &) {
            reset();
        }
    }

private:
    T *m_object = nullptr;
};

} // namespace Engine
