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

// The server tells its events over a second port, which a firewall may refuse, or swallow for minutes. So they have a
// connection of their own, on a thread; where that fails, the program works without them.
class Ear : public QObject
{
    Q_OBJECT

public:
    Ear(const Connection::Address &address, const QStringList &names) : m_address(address), m_names(names) {}
    ~Ear() override
    {
        if (m_listener) m_listener->stop();
        m_request.drop(&Firebird::IEvents::cancel<Status>);
    }
    void listen()
    {
        m_connection = std::make_unique<Connection>();
        m_connection->setAddress(m_address);
        m_listener = Handle(new Listener([this](const QByteArray &block) {
            QMetaObject::invokeMethod(this, [this, block] { answered(Counts(block)); }, Qt::QueuedConnection);
        }));
        ask(Counts(m_names));
    }

signals:
    void listens();
    void posted(const QString &name);

private:
    void ask(const Counts &known)
    {
        try {
            Connection::Private &own = Connection::Private::of(*m_connection);
            m_request.drop(&Firebird::IEvents::cancel<Status>); // first: what is opened anew takes its memory along
            Firebird::IAttachment *attachment = own.attached();
            own.call([&] {
                Status status;
                m_request =
                    Handle(attachment->queEvents(&status, m_listener.get(), unsigned(known.block.size()),
                                                 reinterpret_cast<const unsigned char *>(known.block.constData())));
            });
            if (!m_address.server.isEmpty()) ServerLine::expectAnswers(m_address.port);
        } catch (const DatabaseError &error) {
            qWarning("The program works without events: %s", error.what());
        }
    }
    void answered(const Counts &now)
    {
        const QMap<QString, quint32> before = std::exchange(m_counts, now.read());
        ask(now);
        if (before.isEmpty()) emit listens(); // the first answer tells only what was posted before
        else
            for (auto count = m_counts.begin(); count != m_counts.end(); ++count)
                if (*count > before.value(count.key())) emit posted(count.key());
    }

    Connection::Address m_address;
    QStringList m_names;
    std::unique_ptr<Connection> m_connection{};
    Handle<Listener> m_listener{};
    Handle<Firebird::IEvents> m_request{}; // answered once, then made anew
    QMap<QString, quint32> m_counts{};
};

} // namespace

struct Events::Private
{
    Events &events;
    Connection &connection;
    QStringList names{};
    Ear *ear = nullptr;
    bool isListening = false;

    void start()
    {
        end();
        auto *thread = new QThread;
        ear = new Ear(connection.address(), names);
        ear->moveToThread(thread);
        connect(thread, &QThread::started, ear, &Ear::listen);
        connect(thread, &QThread::finished, ear, &QObject::deleteLater);
        connect(thread, &QThread::finished, thread, &QObject::deleteLater);
        connect(ear, &Ear::listens, &events, [this] { isListening = true; });
        connect(ear, &Ear::posted, &events, &Events::posted);
        thread->start();
    }
    void end()
    {
        isListening = false;
        if (!ear) return;
        ear->disconnect(&events);
        QThread *thread = std::exchange(ear, nullptr)->thread();
        thread->quit();
        thread->wait(1000); // it holds the database open; but the server may be silent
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
    if (names == d->names && d->ear) return;
    d->end();
    d->names = names;
    if (d->connection.isOpen()) d->start();
    else d->connection.open(); // and starts
}

void Events::stop()
{
    d->names.clear();
    d->end();
}

bool Events::isListening() const { return d->isListening; }

#include "events.moc"
#include "moc_events.cpp"
