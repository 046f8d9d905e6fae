#include "ui/grid.h"

#include "data/query.h"
#include "ui/errors.h"
#include "ui/style.h"

#include <QHeaderView>
#include <QPainter>
#include <QRegularExpression>
#include <QResizeEvent>
#include <QScrollBar>
#include <QStyledItemDelegate>

namespace {

constexpr int padding = 22;   // of a cell, left and right together
constexpr int firstRows = 50; // which a column is measured by

// A row's colour tells something, also while the row is the selected one.
class KeepsColor : public QStyledItemDelegate
{
public:
    using QStyledItemDelegate::QStyledItemDelegate;

protected:
    void initStyleOption(QStyleOptionViewItem *option, const QModelIndex &index) const override
    {
        QStyledItemDelegate::initStyleOption(option, index);
        option->palette.setBrush(QPalette::HighlightedText, option->palette.text());
    }
};

// Of electronic documents, 44 figures that nobody reads.
bool holdsKeys(const QAbstractItemModel &model, int column)
{
    for (int row = 0; row < std::min(firstRows, model.rowCount()); ++row) {
        const QString text = model.index(row, column).data().toString();
        if (text.size() == 44 && std::ranges::all_of(text, [](QChar one) { return one.isDigit(); })) return true;
    }
    return false;
}

} // namespace

Grid::Grid(QWidget *parent, const QString &name) : QTableView(parent), Fluent<Grid>(this, parent, name)
{
    setItemDelegate(new KeepsColor(this));
    setSelectionBehavior(SelectRows);
    setSelectionMode(SingleSelection);
    setEditTriggers(NoEditTriggers);
    setAlternatingRowColors(true);
    setShowGrid(false);
    setWordWrap(false);
    setTabKeyNavigation(false);
    setVerticalScrollMode(ScrollPerPixel);
    setHorizontalScrollMode(ScrollPerPixel);
    verticalHeader()->hide();
    verticalHeader()->setSectionResizeMode(QHeaderView::Fixed);
    horizontalHeader()->setHighlightSections(false);
    horizontalHeader()->setStretchLastSection(true);
    horizontalHeader()->setSectionsClickable(true);
    // The toolkit picks a neighbour for a row that goes; where one stands then is for the dataset to say. Connected
    // before the view's own, so that it hears of it first.
    connect(&m_model, &QAbstractItemModel::rowsAboutToBeRemoved, this, [this] { m_following = true; });
    QTableView::setModel(&m_model);
    connect(&m_model, &QAbstractItemModel::rowsRemoved, this, [this] { dropCell(), follow(); });
    connect(&m_model, &QAbstractItemModel::modelReset, this, [this] { dropCell(), fitColumns(), follow(); });
    m_measureAgain.setSingleShot(true);
    connect(&m_measureAgain, &QTimer::timeout, this, [this] { m_measured = false, fitColumns(); });
    connect(this, &QTableView::doubleClicked, this, [this] { Errors::guard(this, m_onDoubleClick); });
    connect(horizontalHeader(), &QHeaderView::sectionResized, this, [this](int section) {
        const bool stretched = section == m_model.columnCount() - 1; // the last one takes what is left
        if (!m_spreading && !stretched) m_arranged = true;
    });
    connect(horizontalHeader(), &QHeaderView::sectionClicked, this, &Grid::titleClicked);
    // The header has put its arrow on that title already, also where the list can't be ordered by it.
    connect(horizontalHeader(), &QHeaderView::sectionClicked, this, &Grid::fitColumns);
    connect(&m_model, &QAbstractItemModel::rowsInserted, this, [this] { m_widen.start(); });
    connect(&m_model, &QAbstractItemModel::dataChanged, this, [this] { m_widen.start(); });
    connect(verticalScrollBar(), &QScrollBar::valueChanged, this, [this] { m_widen.start(); });
    m_widen.setSingleShot(true);
    connect(&m_widen, &QTimer::timeout, this, &Grid::keepWhole);
}

void Grid::titleClicked(int section)
{
    const QString column = nameOf(section);
    if (column.isEmpty() || !closeCell()) return;
    if (column.compare(m_ticked, Qt::CaseInsensitive) == 0) Errors::guard(this, [this] { toggleAll(); });
    else if (m_onTitleClick) Errors::guard(this, [this, column] { m_onTitleClick(column); });
}

Grid &Grid::shows(DataSet &dataset, const QList<GridColumn> &columns)
{
    if (m_model.dataset()) m_model.dataset()->disconnect(this);
    m_model.show(dataset, columns);
    connect(&dataset, &DataSet::rowChanged, this, [this] { follow(); });
    connect(&dataset, &DataSet::readOnlyChanged, this, [this] {
        if (!mayWrite()) dropCell();
        viewport()->update();
    });
    // What is put together row by row has no measure at the start.
    const auto changed = [this] {
        if (!isOrderable()) m_measureAgain.start();
    };
    connect(&dataset, &DataSet::rowUpdated, this, changed);
    connect(&dataset, &DataSet::rowsReset, this, changed);
    return *this;
}

Grid &Grid::rowColor(std::function<QColor(const DataSet &, int)> color)
{
    m_model.rowColor = std::move(color);
    return *this;
}

Grid &Grid::lines(int lines)
{
    m_lines = lines;
    return *this;
}

Grid &Grid::emptyText(const QString &text)
{
    m_emptyText = text;
    return *this;
}

bool Grid::isOrderable() const { return bool(m_onTitleClick); }

bool Grid::isEmpty() const { return m_model.rowCount() == 0; }

void Grid::fitColumns()
{
    verticalHeader()->setDefaultSectionSize(fontMetrics().height() + 10);
    if (int(m_natural.size()) != m_model.columnCount()) m_arranged = m_measured = false, m_whole.clear();
    if (!m_measured) { // the columns stay where they are while one searches
        m_natural.clear();
        for (int i = 0; i < m_model.columnCount(); ++i) m_natural.push_back(naturalWidth(i));
        m_measured = !isEmpty();
    }
    spread();
    m_widen.start();
    const auto *query = qobject_cast<Query *>(m_model.dataset());
    const int item = query ? query->orderingItem() : 0;
    const bool ordered = item != 0 && !query->orderings().empty();
    horizontalHeader()->setSortIndicatorShown(ordered);
    if (horizontalHeader()->property("ordered").toBool() != ordered) {
        horizontalHeader()->setProperty("ordered", ordered);
        Style::refresh(*horizontalHeader());
    }
    if (!ordered) return;
    const QString column =
        query->orderings()[size_t(std::min(std::abs(item), int(query->orderings().size())) - 1)].name;
    for (int i = 0; i < m_model.columnCount(); ++i)
        if (m_model.source(i) >= 0 && m_model.source(i) == query->columnIndex(column))
            horizontalHeader()->setSortIndicator(i, item < 0 ? Qt::DescendingOrder : Qt::AscendingOrder);
}

// As wide as the first rows need it, or the content usually is.
int Grid::naturalWidth(int column) const
{
    int width = 0;
    for (int row = 0; row < std::min(firstRows, m_model.rowCount()); ++row)
        width = std::max(width, fontMetrics().horizontalAdvance(
                                    m_model.data(m_model.index(row, column), Qt::DisplayRole).toString()));
    if (isEmpty()) width = m_model.characters(column) * fontMetrics().averageCharWidth() * 2 / 3;
    if (isEditable(column))
        width = std::max(width, std::min(m_model.characters(column), 8) * fontMetrics().averageCharWidth());
    return std::max({width + padding, titleWidth(column), horizontalHeader()->minimumSectionSize()});
}

int Grid::titleWidth(int column) const
{
    constexpr int arrow = 16, icon = 26;
    const QString title = m_model.headerData(column, Qt::Horizontal, Qt::DisplayRole).toString();
    const bool hasIcon = m_model.headerData(column, Qt::Horizontal, Qt::DecorationRole).isValid();
    const auto *query = qobject_cast<Query *>(m_model.dataset());
    const bool hasArrow = query && !query->orderings().empty();
    return fontMetrics().horizontalAdvance(title) + padding + (hasArrow ? arrow : 0) + (hasIcon ? icon : 0);
}

void Grid::keepWhole()
{
    if (isEmpty() || int(m_natural.size()) != m_model.columnCount()) return;
    static const QRegularExpression figure(QStringLiteral(R"(^\d[\d./ -]{0,42}$)")); // a document's number, but no key
    const int first = std::max(0, rowAt(0)), end = rowAt(viewport()->height() - 1);
    const int last = end < 0 ? m_model.rowCount() - 1 : end;
    bool grown = false;
    m_whole.resize(m_natural.size());
    for (int column = 0; column < m_model.columnCount(); ++column)
        for (int row = first; row <= last; ++row) {
            const QString text = m_model.index(row, column).data().toString();
            const int width = fontMetrics().horizontalAdvance(text) + padding;
            if (width <= m_whole[size_t(column)] || !(m_model.isFigure(column) || figure.match(text).hasMatch()))
                continue;
            m_whole[size_t(column)] = width;
            if (width <= columnWidth(column)) continue;
            if (m_arranged) setColumnWidth(column, width);
            grown = true;
        }
    if (grown) spread();
}

// What does not fit is taken from the keys, then from the widest texts, as long as they still tell the rows apart.
void Grid::spread()
{
    if (m_arranged) return;
    m_room = viewport()->width();
    const int character = fontMetrics().averageCharWidth(), least = 16 * character + 20;
    m_whole.resize(m_natural.size());
    std::vector<int> natural = m_natural;
    const auto capped = [&](size_t column, int cap) {
        return std::max(m_whole[column], std::min(natural[column], cap));
    };
    const auto width = [&](int cap) {
        int sum = 0;
        for (size_t i = 0; i < m_natural.size(); ++i) sum += capped(i, cap);
        return sum;
    };
    int cap = 60 * character;
    for (size_t i = 0; width(cap) > viewport()->width() && i < natural.size(); ++i)
        if (holdsKeys(m_model, int(i))) natural[i] = titleWidth(int(i));
    // In a short row a cut name is better than an amount out of sight.
    const int narrowest = m_natural.size() <= 3 ? 12 * character + 20 : least;
    while (cap > narrowest && width(cap) > viewport()->width()) cap -= character;
    if (width(cap) > viewport()->width()) cap = 34 * character; // one has to scroll anyway
    // What is left goes to the texts; a code is no clearer in a wide column.
    std::vector<int> widths;
    int texts = 0;
    const auto isText = [this](size_t column) {
        return !m_model.isFigure(int(column)) && m_model.characters(int(column)) > 15;
    };
    for (size_t i = 0; i < m_natural.size(); ++i) {
        widths.push_back(capped(i, cap));
        if (isText(i)) texts += widths.back();
    }
    const int left = std::max(0, viewport()->width() - width(cap));
    m_spreading = true;
    for (size_t i = 0; i < widths.size(); ++i)
        setColumnWidth(int(i), widths[i] + (isText(i) ? int(qint64(left) * widths[i] / texts) : 0));
    m_spreading = false;
}

void Grid::resizeEvent(QResizeEvent *event)
{
    QTableView::resizeEvent(event);
    if (viewport()->width() != m_room) spread(); // an event that a scroll bar has caused tells of the same width
    // "Editar" takes some of its room, and "Remover" asks about the marked row without its name.
    const int end = visualRect(currentIndex()).bottom();
    if (end >= event->size().height() && end < event->oldSize().height()) QTableView::scrollTo(currentIndex());
    m_widen.start();
}

void Grid::follow()
{
    const int row = m_model.dataset() ? m_model.dataset()->nearRow() : -1;
    if (row != currentIndex().row()) dropCell();
    m_following = true;
    if (row < 0 || row >= m_model.rowCount()) {
        clearSelection();
        setCurrentIndex({});
    } else if (currentIndex().row() != row) {
        setCurrentIndex(m_model.index(row, std::max(0, currentIndex().column())));
    }
    m_following = false;
}

void Grid::currentChanged(const QModelIndex &current, const QModelIndex &previous)
{
    QTableView::currentChanged(current, previous);
    if (m_following || !current.isValid() || !m_model.dataset() || current.row() == m_model.dataset()->nearRow())
        return;
    Errors::guard(this, [this, row = current.row()] { m_model.dataset()->moveTo(row); }); // may post the row before
    follow();
    if (const auto &handler = m_onChange) Errors::guard(this, handler);
}

void Grid::paintEvent(QPaintEvent *event)
{
    QTableView::paintEvent(event);
    paintCells();
    if (!isEmpty() || m_emptyText.isEmpty()) return;
    QPainter painter(viewport());
    painter.setPen(Style::muted);
    painter.drawText(viewport()->rect(), Qt::AlignCenter, m_emptyText);
}

QSize Grid::sizeHint() const
{
    const int widest = 50 * fontMetrics().averageCharWidth() + padding; // holds a document's key
    int width = 20;                                                     // the frame and the scroll bar
    for (const int column : m_natural) width += std::min(column, widest);
    return {width, heightOf(m_lines)};
}

QSize Grid::minimumSizeHint() const { return {80, heightOf(std::min(m_lines, 3))}; }
int Grid::heightOf(int lines) const { return (fontMetrics().height() + 10) * (lines + 1) + 12; }
