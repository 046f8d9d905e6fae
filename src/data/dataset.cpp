#include "data/dataset.h"

#include "base/atend.h"
#include "data/rowmatch.h"

#include <algorithm>

namespace {

constexpr int page = 100; // rows fetched at a time when a move runs past those known

bool same(const QVariant &a, const QVariant &b) { return a.isNull() ? b.isNull() : !b.isNull() && a == b; }

void adoptLooks(Column &column, const Column &given)
{
    column.label = given.label;
    column.width = given.width;
    if (!given.editMask.isEmpty()) column.editMask = given.editMask;
    column.displayFormat = given.displayFormat;
    if (given.letters != Column::Case::Mixed) column.letters = given.letters;
    if (given.digits != Column::Digits::AsTyped) column.digits = given.digits;
    column.defaultValue = given.defaultValue;
    column.flag = column.flag || given.flag;
    column.readOnly = column.readOnly || given.readOnly;
    column.visible = given.visible;
    column.searchable = given.searchable;
}

std::function<void(Column &)> standardLooks;

// The row is written already: a listener that fails must not make that look refused.
void tell(std::function<void()> signal) { const AtEnd told(std::move(signal)); }

template <typename Columns> auto named(Columns &columns, QStringView name)
{
    return std::find_if(columns.begin(), columns.end(), [&](const Column &column) {
        return column.name.size() == name.size() && name.compare(column.name, Qt::CaseInsensitive) == 0;
    });
}

} // namespace

QString stateName(DataState state)
{
    static const char *names[] = {"Inactive", "Prepared", "Search", "Browse", "Edit", "Insert", "Delete"};
    return QStringLiteral("dss") + QLatin1String(names[int(state)]);
}

DataSet::DataSet(QObject *parent) : QObject(parent) {}
DataSet::~DataSet() = default;

// ---- Columns -----------------------------------------------------------------------------------------------------

int DataSet::columnIndex(QStringView name) const
{
    const auto found = named(m_columns, name);
    return found == m_columns.end() ? -1 : int(found - m_columns.begin());
}

Column &DataSet::column(const QString &name)
{
    if (const int index = columnIndex(name); index >= 0) return m_columns[size_t(index)];
    if (storedColumns() > 0) throw std::out_of_range("no column " + name.toStdString());
    const auto given = named(m_given, name);
    return given != m_given.end() ? *given : m_given.emplace_back(Column{.name = name});
}

void DataSet::setStandardLooks(std::function<void(Column &)> looks) { ::standardLooks = std::move(looks); }

void DataSet::setColumns(std::vector<Column> columns)
{
    for (Column &column : columns) {
        if (standardLooks) standardLooks(column);
        if (const auto before = named(m_columns, column.name); before != m_columns.end()) adoptLooks(column, *before);
        else if (const auto given = named(m_given, column.name); given != m_given.end()) adoptLooks(column, *given);
    }
    columns.insert(columns.end(), m_computedColumns.begin(), m_computedColumns.end());
    m_columns = std::move(columns);
}

void DataSet::adoptColumns(const DataSet &other)
{
    m_columns = other.m_columns;
    m_given = other.m_given;
    m_computed = other.m_computed;
    m_computedColumns = other.m_computedColumns;
}

void DataSet::addComputed(const Column &column, std::function<QVariant(const DataSet &, int)> compute)
{
    m_computedColumns.push_back(column);
    m_computedColumns.back().readOnly = true;
    m_computed.push_back(std::move(compute));
    m_columns.push_back(m_computedColumns.back());
    if (isActive()) emit rowsReset();
}

// ---- The cursor --------------------------------------------------------------------------------------------------

void DataSet::opened()
{
    m_state = DataState::Browse;
    m_row = m_nothingChosen || fetchedRows() == 0 ? -1 : 0;
    emit stateChanged();
    emit rowsReset();
    emit rowChanged();
}

void DataSet::closed()
{
    if (m_state == DataState::Inactive) return;
    m_state = DataState::Inactive;
    m_row = -1;
    emit stateChanged();
    emit rowsReset();
    emit rowChanged();
}

void DataSet::setRow(int row)
{
    if (row == m_row) return;
    m_row = row;
    emit rowChanged();
}

void DataSet::leaveEdit()
{
    if (!isEditing()) return;
    if (isModified()) post();
    else cancel();
}

bool DataSet::isEmpty()
{
    if (m_stale) refreshList();
    if (!isActive()) return true;
    if (fetchedRows() == 0 && hasMoreRows()) fetchMore(page);
    return fetchedRows() == 0;
}

int DataSet::countRows()
{
    while (isActive() && hasMoreRows()) fetchMore(page * 100);
    return isActive() ? fetchedRows() : 0;
}

bool DataSet::moveTo(int row)
{
    if (!isActive()) return false;
    if (isEditing()) {
        const int edited = m_row, rows = fetchedRows();
        leaveEdit();
        if (fetchedRows() < rows && row > edited) --row; // the untouched new row went away
    }
    while (row >= fetchedRows() && hasMoreRows()) fetchMore(std::max(page, row - fetchedRows() + 1));
    const int nearest = std::min(std::max(row, 0), fetchedRows() - 1);
    m_nothingChosen = false;
    setRow(nearest);
    return nearest == row && row >= 0;
}

bool DataSet::first()
{
    leaveEdit();
    if (m_stale) refreshList();
    return moveTo(0);
}

bool DataSet::last()
{
    leaveEdit();
    if (m_stale) refreshList();
    return moveTo(countRows() - 1);
}

bool DataSet::next()
{
    leaveEdit();
    return moveTo(row() + 1);
}

bool DataSet::previous()
{
    leaveEdit();
    return row() > 0 && moveTo(row() - 1);
}

void DataSet::moveBeforeFirst()
{
    leaveEdit();
    m_nothingChosen = true;
    setRow(-1);
}

bool DataSet::atLast()
{
    if (!isActive()) return true;
    if (row() + 1 >= fetchedRows() && hasMoreRows()) fetchMore(page);
    return row() + 1 >= fetchedRows();
}

bool DataSet::locate(const QString &column, const QVariant &value, int matching)
{
    return locate({{column, value}}, matching);
}

bool DataSet::locate(const QVariantMap &values, int matching)
{
    if (!isActive()) return false;
    const RowMatch match(*this, values, matching);
    for (int row = 0; match.isPossible(); ++row) {
        if (row >= fetchedRows() && hasMoreRows()) fetchMore(page * 10);
        if (row >= fetchedRows()) break;
        if (match([&](size_t column) { return valueAt(row, int(column)); })) return moveTo(row);
    }
    return false;
}

// ---- Values ------------------------------------------------------------------------------------------------------

int DataSet::knownColumn(const QString &name) const
{
    const int index = columnIndex(name);
    if (index < 0 && isActive()) throw std::out_of_range("no column " + name.toStdString());
    return index;
}

QVariant DataSet::value(const QString &column) const
{
    const int index = knownColumn(column);
    if (m_stale && !tellsRows(index)) const_cast<DataSet *>(this)->refreshCurrent();
    return valueAt(m_row, index);
}

QVariant DataSet::valueAt(int row, const QString &column) const { return valueAt(row, knownColumn(column)); }

QVariant DataSet::valueAt(int row, int column) const
{
    if (!isActive() || row < 0 || column < 0) return {};
    const size_t index = size_t(column);
    if (index >= storedColumns()) return m_computed[index - storedColumns()](*this, row);
    return row == m_row && isEditing() ? m_edited[index] : storedValue(row, index);
}

QString DataSet::text(const QString &column) const
{
    const QVariant now = value(column);
    return now.isNull() ? QString() : m_columns[size_t(columnIndex(column))].text(now);
}

QString DataSet::shownText(const QString &column) const { return displayText(m_row, knownColumn(column)); }

QString DataSet::displayText(int row, int column) const
{
    try {
        return column < 0 ? QString() : m_columns[size_t(column)].text(valueAt(row, column));
    } catch (const DatabaseError &) {
        return {}; // a memo that can't be fetched now: a window that is being drawn is no place to say so
    }
}

Money DataSet::money(const QString &column) const
{
    const QVariant amount = Column{.name = column, .type = Column::Type::Money}.convert(value(column));
    return amount.value<Money>();
}

QVariantMap DataSet::values() const
{
    QVariantMap all;
    for (const Column &column : columns()) all.insert(column.name, value(column.name));
    return all;
}

void DataSet::setAll(const QVariantMap &values)
{
    for (const auto &[column, value] : values.asKeyValueRange()) set(column, value);
}

void DataSet::set(const QString &column, const QVariant &value)
{
    if (!isEditing()) throw std::logic_error("set " + column.toStdString() + ": the row is not being edited");
    const int index = columnIndex(column);
    if (index < 0 || size_t(index) >= storedColumns()) throw std::out_of_range("no column " + column.toStdString());
    QVariant stored = m_columns[size_t(index)].convert(value);
    m_touched[size_t(index)] = true;
    if (same(m_edited[size_t(index)], stored)) return;
    m_edited[size_t(index)] = std::move(stored);
    emit valueChanged(m_columns[size_t(index)].name);
}

QVariant DataSet::oldValue(const QString &column) const
{
    const int index = knownColumn(column);
    return isEditing() && size_t(index) < m_before.size() ? m_before[size_t(index)] : valueAt(m_row, index);
}

bool DataSet::isModified(const QString &column) const
{
    const int index = knownColumn(column);
    const size_t at = size_t(index);
    return isEditing() && at < m_touched.size() && m_touched[at] && !same(m_edited[at], m_before[at]);
}

bool DataSet::isModified() const
{
    if (!isEditing()) return false;
    for (size_t i = 0; i < m_touched.size(); ++i)
        if (m_touched[i] && !same(m_edited[i], m_before[i])) return true;
    return false;
}

// ---- Editing -----------------------------------------------------------------------------------------------------

void DataSet::setReadOnly(bool readOnly)
{
    if (readOnly == m_readOnly) return;
    m_readOnly = readOnly;
    emit readOnlyChanged();
}

void DataSet::requireRow(const char *action) const
{
    if (!isActive()) throw std::logic_error(std::string(action) + ": the dataset is closed");
    if (m_readOnly) throw std::logic_error(std::string(action) + ": the dataset is read-only");
    if (m_row < 0 && std::string_view(action) != "insert")
        throw std::logic_error(std::string(action) + ": no row is chosen");
}

void DataSet::insert()
{
    requireRow("insert");
    leaveEdit();
    const size_t columns = storedColumns();
    Values values(columns);
    for (size_t i = 0; i < columns; ++i) values[i] = m_columns[i].convert(m_columns[i].defaultValue);

    m_rowBeforeInsert = m_row;
    const int row = fetchedRows();
    insertRow(row, values);
    m_edited = std::move(values);
    m_before.assign(columns, {});
    m_touched.assign(columns, false);
    m_row = row;
    m_state = DataState::Insert;
    emit rowInserted(row);
    emit stateChanged();
    emit rowChanged();
    try {
        prepareInsert();
        for (const Hook &hook : onNewRow) hook(*this);
    } catch (...) {
        cancel();
        throw;
    }
    m_touched.assign(columns, false); // nobody has typed anything yet
}

void DataSet::edit()
{
    if (isEditing()) return;
    requireRow("edit");
    if (m_stale) refreshCurrent();
    m_edited = rowValues(m_row);
    m_before = m_edited;
    m_touched.assign(m_edited.size(), false);
    m_state = DataState::Edit;
    emit stateChanged();
}

void DataSet::write(DataState kind, const std::function<void()> &toServer)
{
    const DataState before = m_state;
    m_state = kind;
    const auto refused = [&](const DatabaseError &error) {
        for (const ErrorHook &hook : onWriteError) hook(*this, error);
        m_state = before;
    };
    try {
        for (const Hook &hook : beforeWrite) hook(*this);
        toServer();
        for (const Hook &hook : duringWrite) hook(*this);
    } catch (const DatabaseError &error) {
        refused(error);
        throw;
    } catch (const std::exception &error) {
        refused(DatabaseError(0, QString::fromUtf8(error.what())));
        throw;
    }
}

void DataSet::post()
{
    post([] {});
}

void DataSet::post(const std::function<void()> &confirm)
{
    if (!isEditing()) return confirm();
    write(m_state, [&] {
        m_state == DataState::Insert ? writeInsert() : writeUpdate();
        confirm();
    });
    replaceRow(m_row, m_edited);

    std::exception_ptr failure; // the row is written, whatever the hooks say now
    try {
        for (const Hook &hook : afterWrite) hook(*this);
    } catch (...) {
        failure = std::current_exception();
    }
    const int place = placeOf(m_row);
    const bool moved = place != m_row;
    m_row = place;
    m_state = DataState::Browse;
    m_nothingChosen = false;
    tell([&] { moved ? emit rowsReset() : emit rowUpdated(m_row); });
    tell([&] { emit stateChanged(); });
    tell([&] { moved ? emit rowChanged() : emit valueChanged({}); });
    if (failure) std::rethrow_exception(failure);
}

void DataSet::cancel()
{
    if (m_state == DataState::Insert) {
        const int row = m_row;
        std::exception_ptr failure; // the user gets out of the row all the same
        try {
            undoInsert();
        } catch (...) {
            failure = std::current_exception();
        }
        m_state = DataState::Browse;
        removeRow(row);
        m_row = m_rowBeforeInsert == ahead ? ahead : std::min(m_rowBeforeInsert, fetchedRows() - 1);
        emit rowRemoved(row);
        emit stateChanged();
        emit rowChanged();
        if (failure) std::rethrow_exception(failure);
    } else if (m_state == DataState::Edit) {
        m_state = DataState::Browse;
        emit rowUpdated(m_row);
        emit stateChanged();
        emit valueChanged({});
    }
}

void DataSet::remove()
{
    if (m_state == DataState::Insert) return cancel();
    cancel();
    requireRow("delete");
    const int row = nearRow();
    write(DataState::Delete, [this] { writeDelete(); });

    std::exception_ptr failure;
    try {
        for (const Hook &hook : afterWrite) hook(*this);
    } catch (...) {
        failure = std::current_exception();
    }
    m_state = DataState::Browse;
    removeRow(m_row);
    const auto nearest = [&] { return std::min(std::max(row, 0), fetchedRows() - 1); };
    m_row = nearest();
    if (row >= 0) emit rowRemoved(row);
    if (row >= fetchedRows() && hasMoreRows()) fetchMore(page);
    m_row = nearest();
    emit rowChanged();
    if (failure) std::rethrow_exception(failure);
}

#include "moc_dataset.cpp"
