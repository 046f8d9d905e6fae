#include "data/connection_p.h"

#include "base/ansi.h"
#include "base/atend.h"
#include "data/query.h"
#include "data/serverline.h"
#include "data/sqltext.h"

#include <algorithm>
#include <atomic>
#include <ctime>

using namespace Engine;
using namespace Firebird;

static std::atomic_int losses = 0; // of all connections; some are used on threads

// Were the connection in UTF-8, the server would convert every memo into a copy that lasts as long as its transaction,
// and set aside four bytes for each character of a row.
QByteArray toServer(const QString &text)
{
    const QByteArray bytes = Ansi::encode(text, '\0');
    if (const qsizetype at = bytes.indexOf('\0'); at >= 0)
        throw DatabaseError(DatabaseError::UnknownCharacter,
                            QStringLiteral("O banco de dados não guarda o caractere \"%1\".")
                                .arg(QStringView(text).mid(at, text[at].isSurrogate() ? 2 : 1)));
    return bytes;
}

// ---- Connection --------------------------------------------------------------------------------------------------

Connection::Connection(QObject *parent) : QObject(parent), d(new Private{*this})
{
    d->transaction.reset(new Transaction(*this));
}

Connection::~Connection()
{
    const AtEnd closed([this] { close(); });
}

void Connection::setAddress(const Address &address) { d->address = address; }
const Connection::Address &Connection::address() const { return d->address; }
Transaction &Connection::transaction() { return *d->transaction; }
bool Connection::isOpen() const { return d->attachment && !d->lost; }

void Connection::open()
{
    if (isOpen()) return;
    if (d->ended) throw DatabaseError(DatabaseError::ConnectionLost, QStringLiteral("O sistema está sendo fechado."));
    // What is known of the tables outlives a lost line: lists that are painted while the server is away title their
    // columns by it, and an error out of that would leave the window half painted and come again with each repaint.
    const auto known = d->tables;
    d->detach();
    d->tables = known;
    d->attach();
    emit opened();
}

void Connection::close()
{
    const bool wasOpen = isOpen();
    d->transaction->rollback();
    emit aboutToClose(); // also when it was lost: its datasets are still open
    d->detach();
    if (wasOpen) emit closed();
}

void closeForGood(Connection &connection)
{
    Connection::Private::of(connection).ended = true;
    connection.close();
}

void Connection::Private::attach()
{
    if (!address.server.isEmpty()) ServerLine::expectServer(address);
    const KeptSignals signalsBefore;
    IMaster *master = Engine::master(address.server.isEmpty() ? address.database : QString());
    auto claimed = address.server.isEmpty() ? std::make_unique<Claim>(address.database) : nullptr;
    Status status;
    IXpbBuilder *parameters = master->getUtilInterface()->getXpbBuilder(&status, IXpbBuilder::DPB, nullptr, 0);
    const std::unique_ptr<IXpbBuilder, void (*)(IXpbBuilder *)> owner(parameters, [](IXpbBuilder *p) { p->dispose(); });
    parameters->insertString(&status, isc_dpb_lc_ctype, "WIN1252");
    parameters->insertTag(&status, isc_dpb_utf8_filename);
    // The library stumbles over accents in our path.
    parameters->insertString(&status, isc_dpb_process_name, "frelvano");
    parameters->insertString(&status, isc_dpb_user_name, address.user.toUtf8().constData());
    if (!address.server.isEmpty()) {
        parameters->insertString(&status, isc_dpb_password, address.password.toUtf8().constData());
        parameters->insertInt(&status, isc_dpb_connect_timeout, 10);
    }
    const QString place = ServerLine::place(address, address.database);
    IProvider *provider = master->getDispatcher();
    const std::unique_ptr<IProvider, void (*)(IProvider *)> providerOwner(provider, [](IProvider *p) { p->release(); });
    attachment = Handle(provider->attachDatabase(&status, place.toUtf8().constData(),
                                                 parameters->getBufferLength(&status), parameters->getBuffer(&status)));
    if (claimed) claimed->keepRoomForLocks();
    else ServerLine::expectAnswers(address.port);
    claim = std::move(claimed);
    failure.reset();
    heardAt = secondsAwakeOrAsleep();
    lossesKnown = losses;
}

void Connection::Private::detach()
{
    // What the library has handed out must be given back before the attachment, which takes its memory along.
    work().dropAll();
    for (const auto &known : std::exchange(statements, {}))
        if (const auto statement = known.lock()) statement->handle.reset();
    releaseTables();
    attachment.drop(&IAttachment::detach<Status>);
    claim.reset();
    lost = false;
}

// Where the server was away while nobody asked it anything, nobody is refused for it afterwards: it is asked first
// after a pause, and when another connection was lost.
bool Connection::Private::isWhole()
{
    const bool mayBeGone = lossesKnown != losses || secondsAwakeOrAsleep() - heardAt > 60;
    if (connection.isOpen() && !address.server.isEmpty() && mayBeGone) {
        lossesKnown = losses;
        try {
            call([this] {
                Status status;
                attachment->ping(&status);
            });
        } catch (const DatabaseError &) {
            // It is opened anew.
        }
    }
    return connection.isOpen();
}

qint64 Connection::Private::secondsAwakeOrAsleep()
{
    timespec now{};
    clock_gettime(CLOCK_BOOTTIME, &now);
    return now.tv_sec;
}

IAttachment *Connection::Private::attached()
{
    if (isWhole()) return attachment.get();
    // An unreachable server is waited for once, not for every dataset of a window.
    if (failure && failedFor.elapsed() < 3000) throw *failure;
    try {
        connection.open();
    } catch (const DatabaseError &error) {
        failure = error;
        failedFor.start();
        throw;
    }
    return attachment.get();
}

void Connection::Private::connectionLost()
{
    lost = true;
    ++losses;
    work().dropAll();
}

void Connection::Private::closeCursors(int transaction)
{
    for (const auto &known : statements)
        if (const auto statement = known.lock(); statement && statement->cursorIn == transaction)
            statement->cursor.drop(&IResultSet::close<Status>);
}

void Connection::Private::releaseTables()
{
    kept.clear();
    tables.clear();
    foreignKeys.clear();
    closeCursors(work().readerNumber);
    work().reader.drop(&ITransaction::rollback<Status>);
}

std::shared_ptr<PreparedStatement> Connection::Private::prepare(const QString &sql)
{
    attached();
    const auto known =
        std::find_if(kept.begin(), kept.end(), [&](const auto &s) { return !s->inUse && s->sql == sql; });
    if (known != kept.end()) {
        kept.splice(kept.begin(), kept, known);
        return kept.front();
    }
    const SqlText::Parameters text = SqlText::parameters(sql);
    const QByteArray bytes = toServer(text.text);
    const auto statement = std::make_shared<PreparedStatement>(PreparedStatement{.sql = sql, .parameters = text.names});
    ITransaction *transaction = work().forReading().transaction;
    call([&] {
        Status status;
        statement->handle = Handle(attachment->prepare(&status, transaction, unsigned(bytes.size()), bytes.constData(),
                                                       SQL_DIALECT_V6, IStatement::PREPARE_PREFETCH_METADATA));
        statement->kind = statement->handle->getType(&status);
        statement->input.read(statement->handle->getInputMetadata(&status));
        statement->output.read(statement->handle->getOutputMetadata(&status));
        if (statement->input.hasMemos()) statement->shortInput = statement->input.withShortMemos();
        if (statement->output.hasMemos()) statement->shortOutput = statement->output.withShortMemos();
    });
    const SqlSelect select = SqlSelect::parse(sql);
    statement->insertsOne = statement->kind == isc_info_sql_stmt_insert && select.columns.isEmpty();
    statement->findsNothing = select.limit.compare(u"first 0", Qt::CaseInsensitive) == 0;
    statement->equalledPlaces = SqlText::equalledPlaces(select);
    for (qsizetype i = 0; i < text.names.size(); ++i) statement->input.columns[size_t(i)].name = text.names[i];
    std::erase_if(statements, [](const auto &other) { return other.expired(); });
    statements.push_back(statement);
    kept.push_front(statement);
    if (kept.size() > 600) kept.pop_back(); // a day in all windows; each takes the server some 50 KB
    return statement;
}

QByteArray Connection::Private::readBlob(quint64 id, size_t level)
{
    ITransaction *transaction = work().forReading(level).transaction;
    return call([&] {
        Status status;
        ISC_QUAD quad;
        std::memcpy(&quad, &id, sizeof quad);
        Handle blob(attachment->openBlob(&status, transaction, &quad, 0, nullptr));
        QByteArray bytes;
        char buffer[32768];
        for (unsigned length = 0;;) {
            const int result = blob->getSegment(&status, sizeof buffer, buffer, &length);
            if (result != IStatus::RESULT_OK && result != IStatus::RESULT_SEGMENT) break;
            bytes.append(buffer, length);
        }
        blob.end(&IBlob::close<Status>);
        return bytes;
    });
}

quint64 Connection::Private::writeBlob(ITransaction *transaction, const QByteArray &bytes)
{
    Status status;
    ISC_QUAD quad{};
    Handle blob(attachment->createBlob(&status, transaction, &quad, 0, nullptr));
    constexpr qsizetype segment = 32768;
    for (qsizetype at = 0; at < bytes.size(); at += segment)
        blob->putSegment(&status, unsigned(std::min(segment, bytes.size() - at)), bytes.constData() + at);
    blob.end(&IBlob::close<Status>);
    quint64 id = 0;
    std::memcpy(&id, &quad, sizeof id);
    return id;
}

// ---- Single statements -------------------------------------------------------------------------------------------

// Standing on the first row; nothing when there is none.
std::optional<Statement> Connection::Private::firstRow(const QString &sql, const QVariantMap &values)
{
    Statement statement(connection, sql);
    statement.bind(values);
    if (!statement.isSelect()) statement.execute(); // RETURNING and procedures give one
    else if (!statement.openOnFirst()) return std::nullopt;
    return statement;
}

static DataRow named(const Statement &statement)
{
    DataRow result;
    const std::vector<QVariant> row = statement.row();
    // Backwards: of two that are called alike the first counts.
    for (size_t i = row.size(); i-- > 0;) result.insert(statement.columns()[i].name, row[i]);
    return result;
}

DataRow Connection::row(const QString &sql, const QVariantMap &values)
{
    const std::optional<Statement> statement = d->firstRow(sql, values);
    return statement ? named(*statement) : DataRow();
}

QList<DataRow> Connection::rows(const QString &sql, const QVariantMap &values)
{
    QList<DataRow> all;
    Statement statement(*this, sql);
    if (!statement.isSelect() || std::ranges::any_of(statement.columns(), &Column::isBlob)) {
        Query query(*this); // it has the memos of a row come together
        query.select(sql).parameters(values).open();
        for (bool more = query.first(); more; more = query.next()) all << query.values();
        return all;
    }
    statement.bind(values);
    for (statement.open(); statement.fetch();) all << named(statement);
    return all;
}

QVariant Connection::value(const QString &sql, const QVariantMap &values)
{
    const std::optional<Statement> statement = d->firstRow(sql, values);
    return statement && !statement->columns().empty() ? statement->row().front() : QVariant();
}

void Connection::execute(const QString &sql, const QVariantMap &values)
{
    Statement statement(*this, sql);
    statement.bind(values);
    statement.execute();
}

qint64 Connection::executeCounting(const QString &sql, const QVariantMap &values)
{
    Statement statement(*this, sql);
    statement.bind(values);
    return statement.executeCounting();
}

#include "moc_connection.cpp"
