#include "data/statement.h"

#include "base/ansi.h"
#include "data/connection_p.h"
#include "data/rowcodec.h"
#include "data/sqltext.h"

#include <QSet>

#include <algorithm>
#include <cmath>
#include <cstring>

using namespace Engine;
using namespace Firebird;

namespace {

constexpr int modifiedJulian = 2400001; // the library counts days from 17 November 1858

constexpr unsigned octets = 1, ansi = 53; // character sets: of bytes that are no text, and ours
constexpr unsigned shortMemo = 4000;

template <typename T> T read(const unsigned char *at)
{
    T value;
    std::memcpy(&value, at, sizeof value);
    return value;
}

template <typename T> void write(unsigned char *at, T value) { std::memcpy(at, &value, sizeof value); }

qint64 powerOfTen(int exponent)
{
    qint64 power = 1;
    while (exponent-- > 0) power *= 10;
    return power;
}

DatabaseError connectionLost()
{
    return {DatabaseError::ConnectionLost, QStringLiteral("A conexão com o banco de dados caiu.")};
}

bool isWhole(unsigned type) { return type == SQL_SHORT || type == SQL_LONG || type == SQL_INT64; }

Column describe(const MessageLayout::Field &field, const QString &name)
{
    Column column{.name = name};
    const bool isMoney = isWhole(field.type) && field.scale < 0 && field.scale >= -4;
    switch (field.type) {
    case SQL_TEXT:
    case SQL_VARYING:
        column.type = field.characterSet == octets ? Column::Type::Binary : Column::Type::Text;
        column.size = int(field.length);
        break;
    case SQL_BLOB: column.type = field.subType == isc_blob_text ? Column::Type::Memo : Column::Type::Binary; break;
    case SQL_BOOLEAN:
        column.size = 1;
        column.flag = true;
        break;
    case SQL_TYPE_DATE: column.type = Column::Type::Date; break;
    case SQL_TYPE_TIME: column.type = Column::Type::Time; break;
    case SQL_TIMESTAMP: column.type = Column::Type::DateTime; break;
    default:
        column.type = isMoney                                   ? Column::Type::Money
                      : isWhole(field.type) && field.scale == 0 ? Column::Type::Integer
                                                                : Column::Type::Number;
        column.scale = -field.scale;
        if (isWhole(field.type)) column.size = field.type == SQL_SHORT ? 5 : field.type == SQL_LONG ? 10 : 19;
    }
    return column;
}

bool isMemo(const Column &column) { return column.type == Column::Type::Memo; }

} // namespace

void MessageLayout::read(IMessageMetadata *source)
{
    if (!source) return;
    metadata = Handle(source);
    Status status;
    length = source->getMessageLength(&status);
    const unsigned count = source->getCount(&status);
    for (unsigned i = 0; i < count; ++i) {
        fields.push_back({source->getType(&status, i) & ~1u, source->getSubType(&status, i),
                          source->getScale(&status, i), source->getLength(&status, i), source->getCharSet(&status, i),
                          source->getOffset(&status, i), source->getNullOffset(&status, i)});
        origins.push_back({Ansi::decode(source->getRelation(&status, i)), Ansi::decode(source->getField(&status, i))});
        columns.push_back(describe(fields.back(), Ansi::decode(source->getAlias(&status, i))));
        columns.back().table = origins.back().table;
    }
}

bool MessageLayout::hasMemos() const { return std::ranges::any_of(columns, &isMemo); }

MessageLayout MessageLayout::withShortMemos() const
{
    Status status;
    const Handle builder(metadata->getBuilder(&status));
    for (unsigned i = 0; i < columns.size(); ++i) {
        if (!isMemo(columns[i])) continue;
        builder->setType(&status, i, SQL_VARYING);
        builder->setSubType(&status, i, 0);
        builder->setCharSet(&status, i, ansi);
        builder->setLength(&status, i, shortMemo);
    }
    MessageLayout layout;
    layout.read(builder->getMetadata(&status));
    return layout;
}

struct Statement::Private
{
    Connection::Private *connection;
    std::shared_ptr<PreparedStatement> prepared{};
    std::vector<QVariant> values{};
    std::vector<unsigned char> input{}, output{};
    const MessageLayout *row = nullptr; // how the output lies
    size_t level = innermost;           // the cursor's
    bool knownEmpty = false;            // open without a cursor: no row can meet its conditions

    void use(std::shared_ptr<PreparedStatement> statement);
    void widenTexts();
    bool findsNothing() const;
    bool mayHaveLostBlanks() const;
    void lieAs(const MessageLayout &row);
    const MessageLayout &inputLayout() const;
    void open(size_t level, const MessageLayout &row);
    IMessageMetadata *fillInput(ITransaction *transaction);
    void put(const MessageLayout::Field &field, const QVariant &value, ITransaction *transaction);
};

Statement::Statement(Connection &connection, const QString &sql) : d(new Private{&Connection::Private::of(connection)})
{
    d->use(d->connection->prepare(sql));
}

void Statement::Private::use(std::shared_ptr<PreparedStatement> statement)
{
    if (prepared) prepared->inUse = false;
    prepared = std::move(statement);
    prepared->inUse = true;
    values.resize(prepared->input.fields.size());
    lieAs(prepared->output);
}

void Statement::Private::lieAs(const MessageLayout &layout)
{
    row = &layout;
    output.resize(layout.length);
}

// The server gives a parameter the size of the column that it is compared with, and refuses a longer text where it
// should compare it: '%SP%' with a column of two letters.
void Statement::Private::widenTexts()
{
    QSet<qsizetype> tooLong;
    for (size_t i = 0; i < values.size(); ++i) {
        const Column &place = prepared->input.columns[i];
        if (place.type == Column::Type::Text && place.size > 0 && values[i].toString().size() > place.size)
            tooLong << qsizetype(i);
    }
    if (tooLong.isEmpty()) return;
    qsizetype place = 0;
    use(connection->prepare(SqlText::replaceParameters(prepared->sql, [&](const QString &name) {
        const qsizetype size = values[size_t(place)].toString().size();
        return tooLong.contains(place++) ? QStringLiteral("cast(:%1 as varchar(%2))").arg(name).arg(size) : u':' + name;
    })));
}

Statement::~Statement()
{
    if (!d) return;
    close();
    d->prepared->inUse = false;
}

Statement::Statement(Statement &&other) noexcept = default;

bool Statement::isSelect() const
{
    return d->prepared->kind == isc_info_sql_stmt_select || d->prepared->kind == isc_info_sql_stmt_select_for_upd;
}
const std::vector<Column> &Statement::columns() const { return d->prepared->output.columns; }
const std::vector<Statement::Origin> &Statement::origins() const { return d->prepared->output.origins; }
void Statement::bind(size_t place, const QVariant &value) { d->values[place] = value; }

void Statement::bind(const QVariantMap &values)
{
    for (qsizetype i = 0; i < d->prepared->parameters.size(); ++i) {
        const QVariant *value = SqlText::valueOf(d->prepared->parameters[i], values);
        if (!value) throw SqlText::missingValue(d->prepared->parameters[i], d->prepared->sql);
        d->values[size_t(i)] = *value;
    }
}

// ---- Values on their way to the server ---------------------------------------------------------------------------

void Statement::Private::put(const MessageLayout::Field &field, const QVariant &value, ITransaction *transaction)
{
    unsigned char *at = input.data() + field.offset;
    const auto whole = [&]() -> qint64 {
        if (value.typeId() == QMetaType::Double)
            return std::llround(value.toDouble() * double(powerOfTen(-field.scale)));
        if (value.typeId() != qMetaTypeId<Money>()) return value.toLongLong() * powerOfTen(-field.scale);
        const qint64 parts = value.value<Money>().rounded(std::min(-field.scale, 4)).parts();
        return field.scale >= -4 ? parts / powerOfTen(4 + field.scale) : parts * powerOfTen(-field.scale - 4);
    };
    const auto ranged = [&](auto kind) {
        const qint64 number = whole();
        if (qint64(decltype(kind)(number)) != number)
            throw DatabaseError(DatabaseError::ConversionError,
                                QStringLiteral("%1 é um número grande demais.").arg(number));
        write(at, decltype(kind)(number));
    };
    switch (field.type) {
    case SQL_SHORT: return ranged(qint16());
    case SQL_LONG: return ranged(qint32());
    case SQL_INT64: return ranged(qint64());
    case SQL_FLOAT: return write(at, float(value.toDouble()));
    case SQL_DOUBLE:
    case SQL_D_FLOAT: return write(at, value.toDouble());
    case SQL_BOOLEAN: return write(at, quint8(value.toString() == u"T"));
    case SQL_TYPE_DATE: return write(at, ISC_DATE(value.toDate().toJulianDay() - modifiedJulian));
    case SQL_TYPE_TIME: return write(at, ISC_TIME(value.toTime().msecsSinceStartOfDay() * 10));
    case SQL_TIMESTAMP: {
        const QDateTime moment = value.toDateTime();
        return write(at, ISC_TIMESTAMP{ISC_DATE(moment.date().toJulianDay() - modifiedJulian),
                                       ISC_TIME(moment.time().msecsSinceStartOfDay() * 10)});
    }
    case SQL_BLOB:
        return write(at, connection->writeBlob(transaction, field.subType == isc_blob_text ? toServer(value.toString())
                                                                                           : value.toByteArray()));
    default: break;
    }
    const QByteArray text = value.typeId() == QMetaType::QByteArray ? value.toByteArray() : toServer(value.toString());
    if (text.size() > qsizetype(field.length))
        throw DatabaseError(DatabaseError::TextTooLong,
                            QStringLiteral("O texto tem %1 caracteres; cabem %2.").arg(text.size()).arg(field.length));
    if (field.type == SQL_VARYING) {
        write(at, quint16(text.size()));
        std::memcpy(at + 2, text.constData(), size_t(text.size()));
    } else {
        std::memset(at, ' ', field.length);
        std::memcpy(at, text.constData(), size_t(text.size()));
    }
}

const MessageLayout &Statement::Private::inputLayout() const
{
    if (prepared->shortInput.fields.empty()) return prepared->input;
    for (size_t i = 0; i < values.size(); ++i)
        if (isMemo(prepared->input.columns[i]) && values[i].toString().size() > shortMemo) return prepared->input;
    return prepared->shortInput;
}

IMessageMetadata *Statement::Private::fillInput(ITransaction *transaction)
{
    const MessageLayout &layout = inputLayout();
    input.resize(layout.length);
    for (size_t i = 0; i < layout.fields.size(); ++i) {
        const MessageLayout::Field &field = layout.fields[i];
        const QVariant value = field.type == SQL_NULL ? values[i] : prepared->input.columns[i].convert(values[i]);
        write(input.data() + field.nullOffset, qint16(value.isNull() ? -1 : 0));
        if (!value.isNull() && field.type != SQL_NULL) put(field, value, transaction);
    }
    return layout.metadata.get();
}

void Statement::execute() { run(false); }

qint64 Statement::executeCounting() { return run(true); }

qint64 Statement::run(bool counting)
{
    if (isSelect()) {
        open();
        while (fetch()) {
        } // it may lock its rows, or call a procedure that writes
        return 0;
    }
    const PreparedStatement &prepared = *d->prepared;
    ++d->connection->events;
    if (prepared.kind == isc_info_sql_stmt_ddl) d->connection->releaseTables();
    const qint64 changed = d->connection->call([&] {
        return d->connection->work().write([&](ITransaction *transaction) {
            if (!prepared.handle) throw connectionLost();
            Status status;
            IMessageMetadata *input = d->fillInput(transaction);
            IMessageMetadata *output = d->output.empty() ? nullptr : prepared.output.metadata.get();
            prepared.handle->execute(&status, transaction, input, d->input.data(), output, d->output.data());
            if (!counting || prepared.insertsOne) return qint64(prepared.insertsOne);
            const bool counts = prepared.kind == isc_info_sql_stmt_insert || prepared.kind == isc_info_sql_stmt_update
                                || prepared.kind == isc_info_sql_stmt_delete;
            return counts ? qint64(prepared.handle->getAffectedRecords(&status)) : 0;
        });
    });
    return changed;
}

// ---- Rows --------------------------------------------------------------------------------------------------------

void Statement::open(size_t level)
{
    close();
    d->widenTexts();
    d->open(level, d->prepared->output);
}

bool Statement::Private::findsNothing() const
{
    const auto isNull = [this](qsizetype place) { // as an empty text is, too
        return prepared->input.columns[size_t(place)].convert(values[size_t(place)]).isNull();
    };
    return prepared->findsNothing || std::ranges::any_of(prepared->equalledPlaces, isNull);
}

void Statement::Private::open(size_t inLevel, const MessageLayout &layout)
{
    level = inLevel;
    knownEmpty = findsNothing();
    if (knownEmpty) return;
    ++connection->events;
    const auto reading = connection->work().forReading(inLevel);
    if (!prepared->handle) throw connectionLost();
    lieAs(layout);
    connection->call([&] {
        Status status;
        IMessageMetadata *metadata = fillInput(reading.transaction);
        prepared->cursor = Handle(prepared->handle->openCursor(&status, reading.transaction, metadata, input.data(),
                                                               layout.metadata.get(), 0));
    });
    prepared->cursorIn = reading.number;
}

// Where a memo is longer by nothing but blanks, the server cuts them without an error.
bool Statement::Private::mayHaveLostBlanks() const
{
    for (size_t i = 0; i < prepared->output.columns.size(); ++i) {
        const MessageLayout::Field &field = prepared->shortOutput.fields[i];
        if (isMemo(prepared->output.columns[i]) && !read<qint16>(output.data() + field.nullOffset)
            && read<quint16>(output.data() + field.offset) == shortMemo)
            return true;
    }
    return false;
}

bool Statement::openOnFirst(size_t level)
{
    close();
    d->widenTexts();
    if (!d->prepared->shortOutput.fields.empty()) {
        try {
            d->open(level, d->prepared->shortOutput);
            if (!fetch()) return false;
            if (!d->mayHaveLostBlanks()) return true;
            close();
        } catch (const DatabaseError &error) {
            if (error.code() != DatabaseError::TextTooLong && error.code() != isc_blob_truncation) throw;
            close();
        }
    }
    d->open(level, d->prepared->output);
    return fetch();
}

bool Statement::isOpen() const { return d->knownEmpty || d->prepared->cursor; }

bool Statement::fetch()
{
    if (d->knownEmpty) return false;
    if (!isOpen()) throw connectionLost();
    return d->connection->call([&] {
        Status status;
        return d->prepared->cursor->fetchNext(&status, d->output.data()) == IStatus::RESULT_OK;
    });
}

void Statement::close()
{
    d->knownEmpty = false;
    d->prepared->cursor.drop(&IResultSet::close<Status>);
}

void Statement::encodeRow(QByteArray &row) const
{
    for (const MessageLayout::Field &field : d->row->fields) {
        const unsigned char *at = d->output.data() + field.offset;
        const auto whole = [&]() -> qint64 {
            return field.type == SQL_SHORT  ? read<qint16>(at)
                   : field.type == SQL_LONG ? read<qint32>(at)
                                            : read<qint64>(at);
        };
        if (read<qint16>(d->output.data() + field.nullOffset)) {
            RowCodec::putNull(row);
            continue;
        }
        switch (field.type) {
        case SQL_SHORT:
        case SQL_LONG:
        case SQL_INT64:
            if (field.scale == 0) RowCodec::putInteger(row, whole());
            else if (field.scale >= -4) RowCodec::putMoney(row, whole() * powerOfTen(4 + field.scale));
            else RowCodec::putDouble(row, double(whole()) / std::pow(10.0, -field.scale));
            break;
        case SQL_FLOAT: RowCodec::putDouble(row, double(read<float>(at))); break;
        case SQL_DOUBLE:
        case SQL_D_FLOAT: RowCodec::putDouble(row, read<double>(at)); break;
        case SQL_BOOLEAN: RowCodec::putText(row, *at ? "T" : "F", 1); break;
        case SQL_TYPE_DATE: RowCodec::putDate(row, read<ISC_DATE>(at) + modifiedJulian); break;
        case SQL_TYPE_TIME: RowCodec::putTime(row, qint32(read<ISC_TIME>(at) / 10)); break;
        case SQL_TIMESTAMP: {
            const ISC_TIMESTAMP moment = read<ISC_TIMESTAMP>(at);
            RowCodec::putDateTime(row, moment.timestamp_date + modifiedJulian, qint32(moment.timestamp_time / 10));
            break;
        }
        case SQL_BLOB: RowCodec::putBlob(row, {read<quint64>(at), field.subType == isc_blob_text}); break;
        default: {
            const bool varies = field.type == SQL_VARYING;
            const char *text = reinterpret_cast<const char *>(at) + (varies ? 2 : 0);
            qsizetype size = varies ? read<quint16>(at) : field.length;
            if (field.characterSet == octets) {
                RowCodec::putBytes(row, text, size);
                break;
            }
            while (!varies && size > 0 && text[size - 1] == ' ') --size;
            RowCodec::putText(row, text, size);
        }
        }
    }
}

std::vector<QVariant> Statement::row() const
{
    if (columns().empty()) return {};
    QByteArray bytes;
    encodeRow(bytes);
    std::vector<QVariant> values = RowCodec::decode(bytes.constData(), columns().size());
    for (QVariant &value : values)
        if (value.typeId() == qMetaTypeId<BlobId>())
            value = readBlob(d->connection->connection, value.value<BlobId>(), d->level);
    return values;
}

QVariant Statement::readBlob(Connection &connection, const BlobId &blob, size_t level)
{
    const QByteArray content = Connection::Private::of(connection).readBlob(blob.id, level);
    return blob.isText ? QVariant(Ansi::decode(content)) : QVariant(content);
}
