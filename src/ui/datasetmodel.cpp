#include "ui/datasetmodel.h"

#include "data/catalog.h"
#include "data/query.h"
#include "ui/icons.h"
#include "ui/style.h"

#include <algorithm>

namespace {
constexpr int rowsAtATime = 200;
}

QString columnLabel(const DataSet &dataset, const QString &name)
{
    const int index = dataset.columnIndex(name);
    const Column *column = index < 0 ? nullptr : &dataset.columns()[size_t(index)];
    if (column && !column->label.isEmpty()) return column->label;
    const auto *query = qobject_cast<const Query *>(&dataset);
    if (!query) return name;
    for (const Ordering &ordering : query->orderings())
        if (ordering.name.compare(name, Qt::CaseInsensitive) == 0 && !ordering.label.isEmpty()) return ordering.label;
    return column && !column->table.isEmpty() ? Catalog::describe(query->connection(), column->table, column->name)
                                              : name;
}

void DataSetModel::show(DataSet &dataset, const QList<GridColumn> &columns)
{
    if (m_dataset) m_dataset->disconnect(this);
    m_dataset = &dataset;
    m_wanted = columns;
    connect(&dataset, &DataSet::rowsReset, this, &DataSetModel::reset);
    connect(&dataset, &DataSet::rowsFetched, this, [this](int, int to) {
        if (to < m_rows) return;
        beginInsertRows({}, m_rows, to);
        m_rows = to + 1;
        endInsertRows();
    });
    connect(&dataset, &DataSet::rowInserted, this, [this](int row) {
        beginInsertRows({}, row, row);
        ++m_rows;
        endInsertRows();
    });
    connect(&dataset, &DataSet::rowRemoved, this, [this](int row) {
        beginRemoveRows({}, row, row);
        --m_rows;
        endRemoveRows();
    });
    const auto changed = [this](int row) {
        if (row >= 0 && row < m_rows) emit dataChanged(index(row, 0), index(row, columnCount() - 1));
    };
    connect(&dataset, &DataSet::rowUpdated, this, changed);
    connect(&dataset, &DataSet::valueChanged, this, [this, changed] { changed(m_dataset->nearRow()); });
    reset();
}

void DataSetModel::reset()
{
    beginResetModel();
    chooseColumns();
    m_rows = m_dataset && m_dataset->isActive() ? m_dataset->fetchedRows() : 0;
    endResetModel();
}

void DataSetModel::chooseColumns()
{
    m_columns = m_wanted;
    if (auto *query = qobject_cast<Query *>(m_dataset); m_columns.isEmpty() && query)
        for (const Ordering &ordering : query->orderings()) m_columns << GridColumn(ordering.name, ordering.label);
    if (m_columns.isEmpty() && m_dataset)
        for (const Column &column : m_dataset->columns())
            if (column.visible) m_columns << GridColumn(column.name);
    m_sources.clear();
    for (const GridColumn &column : m_columns)
        m_sources.push_back(m_dataset ? m_dataset->columnIndex(column.name) : -1);
}

bool DataSetModel::shows(const QString &column) const
{
    return std::ranges::any_of(
        m_columns, [&](const GridColumn &shown) { return shown.name.compare(column, Qt::CaseInsensitive) == 0; });
}

int DataSetModel::source(int column) const
{
    return column >= 0 && size_t(column) < m_sources.size() ? m_sources[size_t(column)] : -1;
}

int DataSetModel::characters(int section) const
{
    const int from = source(section);
    if (m_columns[section].width > 0 || from < 0) return std::max(m_columns[section].width, 8);
    const Column &column = m_dataset->columns()[size_t(from)];
    if (column.width > 0) return column.width;
    switch (column.type) {
    case Column::Type::Text: return column.flag ? 6 : std::clamp(column.size, 6, 40);
    case Column::Type::Memo: return 40;
    case Column::Type::Integer: return 9;
    case Column::Type::DateTime: return 17;
    case Column::Type::Time: return 8;
    default: return 12;
    }
}

bool DataSetModel::isFigure(int section) const
{
    if (source(section) < 0) return false;
    const Column &column = m_dataset->columns()[size_t(source(section))];
    return column.type == Column::Type::Text ? !column.editMask.isEmpty() : !column.isBlob();
}

QVariant DataSetModel::data(const QModelIndex &index, int role) const
{
    const int from = source(index.column());
    if (!m_dataset || from < 0 || index.row() >= m_dataset->fetchedRows()) return {};
    const Column &column = m_dataset->columns()[size_t(from)];
    switch (role) {
    case Qt::DisplayRole:
        // One line a row, however many the text has.
        return column.flag ? QVariant() : m_dataset->displayText(index.row(), from).replace(u'\n', u' ').remove(u'\r');
    case Qt::CheckStateRole:
        if (!column.flag) return {};
        return int(m_dataset->valueAt(index.row(), from).toString() == u'T' ? Qt::Checked : Qt::Unchecked);
    case Qt::TextAlignmentRole: return headerData(index.column(), Qt::Horizontal, role);
    case Qt::ForegroundRole:
        if (const QColor color = rowColor ? rowColor(*m_dataset, index.row()) : QColor(); color.isValid()) return color;
        return {};
    default: return {};
    }
}

QVariant DataSetModel::headerData(int section, Qt::Orientation orientation, int role) const
{
    if (orientation != Qt::Horizontal || section >= m_columns.size()) return {};
    if (role == Qt::TextAlignmentRole) { // of the whole column
        const int from = m_dataset ? source(section) : -1;
        const Column::Type type = from < 0 ? Column::Type::Text : m_dataset->columns()[size_t(from)].type;
        return int(Qt::AlignVCenter
                   | (type == Column::Type::Money || type == Column::Type::Number ? Qt::AlignRight : Qt::AlignLeft));
    }
    const GridColumn &column = m_columns[section];
    if (!ticked.isEmpty() && column.name.compare(ticked, Qt::CaseInsensitive) == 0) {
        if (role == Qt::DecorationRole) return QIcon(Icon("marcar", Style::muted));
        if (role == Qt::ToolTipRole) return QStringLiteral("Marcar ou desmarcar todos (Ctrl+A)");
    }
    if (role != Qt::DisplayRole) return {};
    return column.label.isEmpty() && m_dataset ? columnLabel(*m_dataset, column.name) : column.label;
}

bool DataSetModel::canFetchMore(const QModelIndex &parent) const
{
    return !parent.isValid() && m_dataset && m_dataset->isActive() && m_dataset->hasMoreRows();
}

void DataSetModel::fetchMore(const QModelIndex &) { m_dataset->fetchMore(rowsAtATime); }
