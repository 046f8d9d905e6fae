#include "data/events.h"

#include "data/connection_p.h"
#include "data/serverline.h"

#include <QThread>
#include <QtEndian>

#include <atomic>
#include <mutex>

using namespace Engine;

namespace {

// Names with the number of times each was posted, as the library passes them on: a version byte, then length, name and
// count for each.
struct Counts
{
    QByteArray block;

    explicit Counts(const QStringList &names) : block(1, char(1))
    {
        for (const QString &name : names) {
            const QByteArray bytes = toServer(name).left(255);
            block += char(bytes.size()) + bytes + QByteArray(4, '\0');
        }
    }
    explicit Counts(const QByteArray &received) : block(received) {}

    QMap<QString, quint32> read() const
    {
        QMap<QString, quint32> counts;
        for (qsizetype at = 1; at < block.size();) {
            const auto length = qsizetype(uchar(block[at]));
            counts[QString::fromLatin1(block.mid(at + 1, length))] =
                qFromLittleEndian<quint32>(block.constData() + at + 1 + length);
            at += length + 5;
        }
        return counts;
    }
};

// Called on a thread of the library, which must not be held up: hands over to the window thread.
class Listener final : public Firebird::IEventCallbackImpl<Listener, Status>
{
public:
    explicit Listener(std::function<void(const QByteArray &)> received) : m_received(std::move(received)) {}

    void addRef() override { ++m_references; }
    int release() override
    {
        const int left = --m_references;
        if (left == 0) delete this;
        return left;
    }
    void eventCallbackFunction(unsigned length, const unsigned char *events) override
    {
        const std::lock_guard lock(m_mutex);
        if (m_received && length > 0) m_received(QByteArray(reinterpret_cast<const char *>(events), qsizetype(length)));
    }
    void stop()
    {
        const std::lock_guard lock(m_mutex);
        m_received = nullptr;
    }

private:
    std::mutex m_mutex;
    std::function<void(const QByteArray &)> m_received;
    std::atomic_int m_references = 1;
};

// The server tells its events over a second connection, which a firewall may refuse or swallow. They have an attachment
// of their own, so that the program's goes on whatever becomes of them.
struct Line
{
    Connection connection{};
    Handle<Listener> listener{};
    Handle<Firebird::IEvents> request{}; // answered once, then made anew
    bool refused = false;                // by that port alone

    ~Line() { request.drop(&Firebird::IEvents::cancel<Status>); }

    void ask(const Counts &known)
    {
        try {
            Connection::Private &own = Connection::Private::of(connection);
            request.drop(&Firebird::IEvents::cancel<Status>); // first: what is opened anew takes its memory along
            Firebird::IAttachment *attachment = own.attached();
            refused = true;
            own.call([&] {
                Status status;
                request =
                    Handle(attachment->queEvents(&status, listener.get(), unsigned(known.block.size()),
                                                 reinterpret_cast<const unsigned char *>(known.block.constData())));
            });
            refused = false;
            if (const auto &address = connection.address(); !address.server.isEmpty())
                ServerLine::expectAnswers(address.port);
        } catch (const DatabaseError &error) {
            qWarning("The program works without events: %s", error.what());
        }
    }
};

} // namespace

struct Events::Private
{
    Events &events;
    Connection &connection;
    QStringList names{};
    std::shared_ptr<Line> line{};
    int calls = 0;      // of start(): an answer to an earlier one comes too late
    bool begun = false; // else a thread is still asking for the first time
    std::optional<Counts> early{};
    QMap<QString, quint32> counts{}; // empty until the first answer, which tells only what was posted before

    void start(std::shared_ptr<Line> before = {})
    {
        end();
        line = std::make_shared<Line>();
        line->connection.setAddress(connection.address());
        // The object may be gone by the time that an answer is looked at; then Qt drops the call.
        line->listener = Handle(new Listener([this, call = calls](const QByteArray &block) {
            QMetaObject::invokeMethod(
                &events,
                [this, call, block] {
                    if (call == calls) answered(Counts(block));
                },
                Qt::QueuedConnection);
        }));
        // The server goes on counting while anybody listens, so the line before leaves last. That may take long, too.
        auto ask = [line = line, first = Counts(names), before = std::move(before)]() mutable {
            line->ask(first);
            before.reset();
        };
        if (connection.address().server.isEmpty()) {
            ask();
            return begin();
        }
        QThread *thread = QThread::create(std::move(ask)); // it may take minutes
        QObject::connect(thread, &QThread::finished, &events, [this, call = calls] {
            if (call == calls) begin();
        });
        QObject::connect(thread, &QThread::finished, thread, &QObject::deleteLater);
        thread->start();
    }
    void end()
    {
        ++calls;
        begun = false;
        early.reset();
        counts.clear();
        if (line) line->listener->stop(); // a thread may keep it for a while
        line.reset();
    }
    void begin()
    {
        begun = true;
        if (line->refused) emit events.unheard();
        if (const std::optional<Counts> first = std::exchange(early, {})) answered(*first);
    }
    void answered(const Counts &now)
    {
        if (!begun) return void(early = now);
        if (!line->connection.isOpen()) return;
        const QMap<QString, quint32> before = std::exchange(counts, now.read());
        line->ask(now); // before anybody reacts: he may open a dialog and stay in it
        if (before.isEmpty()) return;
        const QMap<QString, quint32> after = counts;
        for (auto count = after.begin(); count != after.end(); ++count)
            if (*count > before.value(count.key())) emit events.posted(count.key());
    }
};

Events::Events(Connection &connection, QObject *parent) : QObject(parent), d(new Private{*this, connection})
{
    connect(&connection, &Connection::aboutToClose, this, [this] { d->end(); });
    connect(&connection, &Connection::opened, this, [this] {
        if (!d->names.isEmpty()) d->start();
    });
}

Events::~Events() { stop(); }

void Events::listen(const QStringList &names)
{
    if (names == d->names && d->line) return;
    d->end();
    d->names = names;
    if (d->connection.isOpen())
        d->start();
    else
        d->connection.open(); // and starts
}

void Events::listenAnew()
{
    if (!d->line || d->connection.address().server.isEmpty() || !d->connection.isOpen()) return;
    const QMap<QString, quint32> heard = d->counts;
    d->start(d->line);
    d->counts = heard;
}

void Events::stop()
{
    d->names.clear();
    d->end();
}

bool Events::isListening() const { return !d->counts.isEmpty(); }

#include "moc_events.cpp"
