#include "base/atend.h"
#include "data/companion.h"
#include "data/connection_p.h"
#include "data/outcome.h"

#include <map>

using namespace Engine;
using namespace Firebird;

namespace {

using Companion = HeldTransaction::Companion;

// What was written elsewhere, or what takes it back: in one transaction for each of the other databases.
void runElsewhere(const std::vector<Companion> &companions, std::function<void()> Companion::*work)
{
    std::map<Connection *, TransactionGuard> guards;
    for (const Companion &companion : companions) {
        if (!(companion.*work)) continue;
        guards.try_emplace(companion.other, *companion.other);
        (companion.*work)();
    }
    for (auto &[connection, guard] : guards) guard.commit();
}

// Of what has happened already. A listener that fails, such as a field that reads its row, can't undo it: the caller
// would take a committed change for a refused one.
void tell(Transaction &transaction, void (Transaction::*signal)())
{
    const AtEnd told([&] { emit(transaction.*signal)(); });
}

void onSavepoint(Connection::Private &connection, const char *command, int savepoint)
{
    connection.connection.execute(QStringLiteral("%1 GUARD%2").arg(QLatin1String(command)).arg(savepoint));
}

} // namespace

// ---- Transaction -------------------------------------------------------------------------------------------------

Transaction::Transaction(Connection &connection) : d(new Private{*connection.d}) {}
Transaction::~Transaction() = default;

bool Transaction::inTransaction() const { return d->held.number != 0; }

void Transaction::start()
{
    if (inTransaction()) throw std::logic_error("a transaction is running already");
    const bool seemedOpen = d->connection.connection.isOpen();
    try {
        d->held.handle = d->begin(true);
    } catch (const DatabaseError &error) {
        if (!seemedOpen || !error.isConnectionLost()) throw;
        d->held.handle = d->begin(true); // the server may have been back for long
    }
    d->held.number = d->begun;
    ++d->connection.events;
}

void Transaction::withCommit(Connection &other, std::function<void()> write)
{
    writeWithCommit(d->connection.connection, other, std::move(write), {});
}

void writeWithCommit(Connection &connection, Connection &other, std::function<void()> write,
                     std::function<void()> takeBack)
{
    if (HeldTransaction &held = Connection::Private::of(connection).work().held; held.number)
        return held.companions.push_back({&other, std::move(write), std::move(takeBack)});
    TransactionGuard whole(other);
    write();
    whole.commit();
}

// The other databases come first: a computer that goes dark in between leaves an entry about a change that never came,
// not a change of which nobody hears.
void Transaction::commit()
{
    if (!inTransaction()) return;
    d->held.get();
    emit aboutToCommit();
    AtEnd undone([this] { runElsewhere(d->held.companions, &Companion::takeBack); });
    try {
        runElsewhere(d->held.companions, &Companion::write);
    } catch (const OutcomeUnknown &) {
        throw DatabaseError(DatabaseError::ConnectionLost, noConnection());
    }
    d->connection.closeCursors(d->held.number);
    d->held.get();
    try {
        d->connection.commit(d->held.handle);
    } catch (const OutcomeUnknown &) {
        undone.dismiss();
        throw;
    }
    undone.dismiss();
    const HeldTransaction ended = std::exchange(d->held, {});
    tell(*this, &Transaction::rowsMayDiffer);
    tell(*this, &Transaction::committed);
}

void Transaction::rollback()
{
    if (!inTransaction()) return;
    ++d->connection.events;
    tell(*this, &Transaction::aboutToRollBack);
    d->connection.closeCursors(d->held.number);
    HeldTransaction ended = std::exchange(d->held, {});
    ended.handle.drop(&ITransaction::rollback<Status>); // undone by the server when it doesn't answer
    ended.undoCompanions(0);
    tell(*this, &Transaction::rowsMayDiffer);
}

ITransaction *HeldTransaction::get() const
{
    if (isUndone())
        throw DatabaseError(
            DatabaseError::ConnectionLost,
            QStringLiteral("A conexão com o banco de dados caiu, e o que ainda não estava salvo foi desfeito.\n\n"
                           "Anote o que precisar, cancele e digite de novo."));
    return handle.get();
}

void HeldTransaction::undoCompanions(size_t kept)
{
    for (; companions.size() > kept; companions.pop_back())
        if (companions.back().undo) companions.back().undo();
}

Handle<ITransaction> Transaction::Private::begin(bool writes)
{
    static const unsigned char writing[] = {isc_tpb_version3, isc_tpb_read_committed, isc_tpb_rec_version,
                                            isc_tpb_nowait, isc_tpb_write};
    static const unsigned char reading[] = {isc_tpb_version3, isc_tpb_read_committed, isc_tpb_rec_version,
                                            isc_tpb_nowait, isc_tpb_read};
    connection.attached();
    ++begun;
    return connection.call([&] {
        Status status;
        return Handle(connection.attachment->startTransaction(&status, sizeof writing, writes ? writing : reading));
    });
}

Transaction::Private::Reading Transaction::Private::forReading(size_t level)
{
    if (level < aside.size() && !aside[level].isUndone()) return {aside[level].get(), aside[level].number};
    if (held.number) return {held.get(), held.number};
    connection.attached();
    if (!reader) {
        reader = begin(false);
        readerNumber = begun;
    }
    return {reader.get(), readerNumber};
}

void Transaction::Private::whenUndone(std::function<void()> undo)
{
    if (held.number) held.companions.push_back({.undo = std::move(undo)});
}

void Transaction::Private::dropAll()
{
    const auto drop = [this](Handle<ITransaction> &handle, int number) {
        connection.closeCursors(number);
        handle.drop(&ITransaction::rollback<Status>);
    };
    drop(held.handle, held.number);
    for (HeldTransaction &waiting : aside) drop(waiting.handle, waiting.number);
    drop(reader, readerNumber);
}

// ---- Guards ------------------------------------------------------------------------------------------------------

TransactionGuard::TransactionGuard(Connection &connection) : m_transaction(connection.transaction())
{
    HeldTransaction &held = m_transaction.d->held;
    if (m_transaction.inTransaction()) {
        m_savepoint = int(held.savepoints.size()) + 1;
        onSavepoint(m_transaction.d->connection, "savepoint", m_savepoint);
        held.savepoints.push_back(held.companions.size());
    } else {
        m_transaction.start();
    }
    m_number = held.number;
}

// The code within may have ended the whole transaction, or committed a guard around this one.
bool TransactionGuard::isRunning() const
{
    const HeldTransaction &held = m_transaction.d->held;
    return m_number != 0 && m_number == held.number && size_t(m_savepoint) <= held.savepoints.size();
}

TransactionGuard::~TransactionGuard()
{
    if (!isRunning()) return;
    Transaction::Private &work = *m_transaction.d;
    try {
        if (m_savepoint == 0) {
            m_transaction.rollback();
            return;
        }
        const size_t companions = work.held.savepoints[size_t(m_savepoint - 1)];
        work.held.savepoints.resize(size_t(m_savepoint - 1));
        work.held.undoCompanions(companions);
        try {
            onSavepoint(work.connection, "rollback to savepoint", m_savepoint);
            onSavepoint(work.connection, "release savepoint", m_savepoint);
        } catch (const DatabaseError &) { // half of it must never be committed
            work.connection.closeCursors(work.held.number);
            work.held.handle.drop(&ITransaction::rollback<Status>);
        }
        tell(m_transaction, &Transaction::rowsMayDiffer);
    } catch (const std::exception &error) {
        qWarning("after a rollback: %s", error.what());
    }
}

void TransactionGuard::commit()
{
    if (!isRunning()) return;
    if (m_savepoint == 0) {
        m_transaction.commit();
    } else {
        onSavepoint(m_transaction.d->connection, "release savepoint", m_savepoint);
        m_transaction.d->held.savepoints.resize(size_t(m_savepoint - 1));
    }
    m_number = 0;
}

TransactionAside::TransactionAside(Connection &connection)
    : m_transaction(connection.transaction()), m_waits(m_transaction.inTransaction())
{
    if (m_waits) m_transaction.d->aside.push_back(std::exchange(m_transaction.d->held, {}));
}

TransactionAside::~TransactionAside()
{
    if (!m_waits) return;
    try {
        m_transaction.rollback();
    } catch (const std::exception &error) {
        qWarning("after a rollback: %s", error.what());
    }
    Transaction::Private &work = *m_transaction.d;
    work.held = std::move(work.aside.back());
    work.aside.pop_back();
    tell(m_transaction, &Transaction::rowsMayDiffer);
}
