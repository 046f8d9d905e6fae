#include "data/timelimit.h"

#include "data/connection_p.h"

#include <ibase.h>

#include <condition_variable>
#include <mutex>

static void cancel(Firebird::IAttachment *attachment, int how)
{
    try {
        Engine::Status status;
        attachment->cancelOperation(&status, how);
    } catch (const DatabaseError &) { // nothing was at work
    }
}

TimeLimit::TimeLimit(Connection &connection, std::chrono::milliseconds limit)
{
    Firebird::IAttachment *attachment = Connection::Private::of(connection).attached();
    attachment->addRef(); // the connection may be made anew meanwhile
    m_watch = std::jthread([this, limit, own = Engine::Handle(attachment)](std::stop_token ended) {
        std::mutex mutex;
        std::unique_lock lock(mutex);
        if (std::condition_variable_any().wait_for(lock, ended, limit, [] { return false; }); ended.stop_requested())
            return;
        m_over = true;
        cancel(own.get(), fb_cancel_raise);
        std::condition_variable_any().wait(lock, ended, [] { return false; });
        for (const int how : {fb_cancel_disable, fb_cancel_enable}) // it may have come too late, and would hit the next
            cancel(own.get(), how);
    });
}

TimeLimit::~TimeLimit()
{
    m_watch.request_stop();
    m_watch.join();
}
