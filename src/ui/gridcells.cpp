// What a person changes in a grid: ticks, and cells that are typed in.
#include "ui/grid.h"

#include "base/atend.h"
#include "ui/edits.h"
#include "ui/errors.h"
#include "ui/keyboard.h"
#include "ui/style.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPainter>
#include <QScopeGuard>

// A field like any other, lying on its cell until it is left.
class Grid::CellEdit : public Edit
{
public:
    CellEdit(Grid &grid, const Column &column) : Edit(grid.viewport(), column.name, column), m_grid(grid)
    {
        setProperty("cell", true);
        const bool asTyped = column.editMask.isEmpty() && column.digits == Column::Digits::AsTyped;
        if (column.type == Column::Type::Text && column.size > 0 && asTyped) setMaxLength(column.size);
        if (column.type == Column::Type::Money || column.type == Column::Type::Number) setAlignment(Qt::AlignRight);
    }
    void finish() override { m_grid.closeCell(); }
    bool accepts() override { return m_grid.closeCell(); }

protected:
    void leave() override { m_grid.closeCell(); }

    bool focusNextPrevChild(bool next) override
    {
        m_grid.leaveCell(next ? 1 : -1, 0);
        return true;
    }

    void keyPressEvent(QKeyEvent *event) override
    {
        switch (event->key()) {
        case Qt::Key_Return:
        case Qt::Key_Enter: return m_grid.leaveCell(1, 0);
        case Qt::Key_Up: return m_grid.leaveCell(0, -1);
        case Qt::Key_Down: return m_grid.leaveCell(0, 1);
        case Qt::Key_Escape: return m_grid.dropCell();
        default: Edit::keyPressEvent(event), event->accept(); // none is for the grid below
        }
    }

private:
    Grid &m_grid;
};

Grid &Grid::ticks(const QString &column)
{
    m_model.ticked = m_ticked = column;
    return *this;
}

Grid &Grid::ticksByRow(const QString &column)
{
    m_byRow = true;
    return ticks(column);
}

Grid &Grid::edits(const QStringList &columns)
{
    m_editable = columns;
    m_measureAgain.start();
    return *this;
}

Grid &Grid::checks(std::function<bool(const QString &)> passes)
{
    m_check = std::move(passes);
    return *this;
}

// ---- Writing --------------------------------------------------------------------------------------------------------

QString Grid::nameOf(int section) const
{
    const int source = m_model.dataset() ? m_model.source(section) : -1;
    return source < 0 ? QString() : m_model.dataset()->columns()[size_t(source)].name;
}

bool Grid::mayWrite() const
{
    const DataSet *rows = m_model.dataset();
    return !m_readOnly && rows && rows->isActive() && !rows->isReadOnly();
}

// Refused by the check or by the database, the row is as before. One that the window was editing stays in edit.
bool Grid::write(const QString &column, const QVariant &value)
{
    DataSet &rows = *m_model.dataset();
    const QVariant before = rows.value(column);
    AtEnd takeBack([&, own = !rows.isEditing()] {
        if (own) rows.cancel();
        else if (rows.isEditing()) rows.set(column, before);
    });
    rows.edit();
    rows.set(column, value);
    if (m_check && !m_check(column)) return false;
    rows.post();
    takeBack.dismiss();
    return true;
}

bool Grid::setCell(const QString &column, const QVariant &value)
{
    return mayWrite() && m_model.dataset()->hasRow() && write(column, value);
}

// ---- Ticks ----------------------------------------------------------------------------------------------------------

QList<int> Grid::tickedRows() const
{
    QList<int> ticked;
    DataSet *rows = m_model.dataset();
    if (!rows || !rows->isActive()) return ticked;
    for (int row = 0, all = rows->countRows(), flag = rows->columnIndex(m_ticked); row < all; ++row)
        if (rows->valueAt(row, flag).toString() == u'T') ticked << row;
    return ticked;
}

QVariantList Grid::ticked(const QString &column) const
{
    QVariantList values;
    const QList<int> rows = tickedRows();
    const int source = rows.isEmpty() ? 0 : m_model.dataset()->columnIndex(column);
    if (source < 0) throw std::out_of_range("no column " + column.toStdString());
    for (const int row : rows) values << m_model.dataset()->valueAt(row, source);
    return values;
}

void Grid::toggle() { setCell(m_ticked, !m_model.dataset()->flag(m_ticked)); }

// Rows that the check refuses stay unticked: when there is nothing more to tick, all are cleared.
void Grid::toggleAll()
{
    const qsizetype before = tickedRows().size();
    tickAll(true);
    if (tickedRows().size() == before) tickAll(false);
}

void Grid::tickAll(bool on)
{
    if (!mayWrite()) return;
    DataSet &rows = *m_model.dataset();
    const int current = rows.row(), flag = rows.columnIndex(m_ticked);
    {
        setAutoScroll(false);
        const auto scrollsAgain = qScopeGuard([this] { setAutoScroll(true); });
        for (int row = 0; row < rows.countRows(); ++row)
            if ((rows.valueAt(row, flag).toString() == u'T') != on && rows.moveTo(row)) write(m_ticked, on);
        if (current >= 0) rows.moveTo(current);
    }
}

// ---- Cells ----------------------------------------------------------------------------------------------------------

bool Grid::isEditable(int section) const { return m_editable.contains(nameOf(section), Qt::CaseInsensitive); }

int Grid::nextEditable(int section, int step) const
{
    for (section += step; section >= 0 && section < m_model.columnCount(); section += step)
        if (isEditable(section)) return section;
    return -1;
}

void Grid::openCell(int section)
{
    if (m_cell || !mayWrite() || !isEditable(section) || !currentIndex().isValid()) return;
    m_section = section;
    const DataSet &rows = *m_model.dataset();
    const QModelIndex index = m_model.index(currentIndex().row(), section);
    QTableView::scrollTo(index);
    m_cell = new CellEdit(*this, rows.columns()[size_t(m_model.source(section))]);
    m_cell->setValue(rows.value(nameOf(section)));
    m_cell->setProperty("before", m_cell->text());
    m_cell->setGeometry(visualRect(index));
    m_cell->show();
    m_cell->setFocus(Qt::TabFocusReason);
    m_cell->selectAll();
}

bool Grid::closeCell()
{
    const QPointer<Edit> cell = m_cell;
    if (!cell || cell->property("closing").toBool()) return true; // a message takes the cursor from it
    bool taken = cell->text() == cell->property("before").toString();
    cell->setProperty("closing", true);
    if (const QString wrong = cell->problem(); !taken && !wrong.isEmpty()) cell->refuse(wrong);
    else if (!taken) Errors::guard(this, [&] { taken = setCell(cell->name(), cell->value()); });
    if (cell) cell->setProperty("closing", false);
    if (taken) dropCell();
    else if (m_cell) m_cell->focus();
    return taken;
}

void Grid::dropCell()
{
    if (!m_cell) return;
    Edit *cell = std::exchange(m_cell, nullptr);
    if (window()->focusWidget() == cell) setFocus();
    cell->hide();
    cell->deleteLater();
}

// Across, the last cell of a row leads to the first of the next.
void Grid::leaveCell(int across, int down)
{
    if (!closeCell()) return;
    int section = across == 0 ? m_section : nextEditable(m_section, across);
    if (section < 0) {
        down = across;
        section = nextEditable(across > 0 ? -1 : m_model.columnCount(), across);
    }
    const QModelIndex next = m_model.index(currentIndex().row() + down, section);
    if (!next.isValid()) return;
    setCurrentIndex(next);
    openCell(section);
}

// Cells that can be typed in look like fields; the one that a key would open stands out.
void Grid::paintCells()
{
    if (m_editable.isEmpty() || !mayWrite()) return;
    if (!isEditable(m_section)) m_section = nextEditable(-1, 1);
    QPainter painter(viewport());
    painter.setRenderHint(QPainter::Antialiasing);
    for (int row = std::max(0, rowAt(0)); row < m_model.rowCount() && rowViewportPosition(row) < height(); ++row)
        for (int section = nextEditable(-1, 1); section >= 0; section = nextEditable(section, 1)) {
            const bool current = hasFocus() && row == currentIndex().row() && section == m_section;
            painter.setPen(current ? Style::accent : Style::border);
            painter.drawRoundedRect(QRectF(visualRect(m_model.index(row, section))).adjusted(1.5, 1.5, -1.5, -1.5), 3,
                                    3);
        }
}

// ---- Mouse and keys -------------------------------------------------------------------------------------------------

// The current row keeps its colour, also after a click below the last one: "Remover" means it.
QItemSelectionModel::SelectionFlags Grid::selectionCommand(const QModelIndex &index, const QEvent *) const
{
    return index.isValid() ? QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows
                           : QItemSelectionModel::SelectionFlags(QItemSelectionModel::NoUpdate);
}

void Grid::mousePressEvent(QMouseEvent *event)
{
    if (!closeCell()) return;
    QTableView::mousePressEvent(event);
    const QModelIndex index = indexAt(event->position().toPoint()); // a message may take the end of the click
    if (index.isValid() && isEditable(index.column())) m_section = index.column();
}

void Grid::mouseReleaseEvent(QMouseEvent *event)
{
    QTableView::mouseReleaseEvent(event);
    const QModelIndex index = indexAt(event->position().toPoint());
    if (!index.isValid() || index.row() != currentIndex().row() || event->button() != Qt::LeftButton) return;
    const bool onTick = m_byRow || nameOf(index.column()).compare(m_ticked, Qt::CaseInsensitive) == 0;
    if (onTick) Errors::guard(this, [this] { toggle(); });
    else openCell(index.column());
}

bool Grid::cellKey(QKeyEvent &event)
{
    if (!isEditable(m_section)) m_section = nextEditable(-1, 1);
    if (m_section < 0 || !mayWrite()) return false;
    if (event.key() == Qt::Key_Left || event.key() == Qt::Key_Right) {
        const int next = nextEditable(m_section, event.key() == Qt::Key_Left ? -1 : 1);
        if (next < 0) return false;
        m_section = next;
        QTableView::scrollTo(m_model.index(currentIndex().row(), next));
        viewport()->update();
        return true;
    }
    if (!isCharacter(event) && event.key() != Qt::Key_Backspace) return false;
    openCell(m_section);
    if (m_cell && event.key() != Qt::Key_Space) QCoreApplication::sendEvent(m_cell, &event);
    return true;
}

void Grid::keyPressEvent(QKeyEvent *event)
{
    if (!currentIndex().isValid()) return QTableView::keyPressEvent(event);
    if (!m_ticked.isEmpty() && event->key() == Qt::Key_Space) Errors::guard(this, [this] { toggle(); });
    else if (!m_ticked.isEmpty() && event->matches(QKeySequence::SelectAll))
        Errors::guard(this, [this] { toggleAll(); });
    else if (cellKey(*event)) return;
    else if (event->key() == Qt::Key_Space && m_onDoubleClick) Errors::guard(this, m_onDoubleClick);
    else QTableView::keyPressEvent(event);
}
