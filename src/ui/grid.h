// The rows of a dataset as a table. The dataset's current row is the selected one. Only what is seen is read, so a
// million rows open as quickly as ten. Amounts, dates and numbers are never cut: their columns grow.
//
// Rows can be ticked and cells typed in, unless the dataset is read-only. Each change is posted at once:
//
//     grdFaturas.shows(cdsFaturas, {"MARCA", "NUMERO", "VALOR", "DESCONTO"})
//         .ticks("MARCA").edits({"DESCONTO"});
#pragma once

#include "ui/control.h"
#include "ui/datasetmodel.h"

#include <QTableView>
#include <QTimer>

class Edit;

class Grid : public QTableView, public Fluent<Grid>
{
public:
    explicit Grid(QWidget *parent = nullptr, const QString &name = {});

    // Which columns, in this order. Without a list: those a query can be ordered by, else every visible one.
    Grid &shows(DataSet &dataset, const QList<GridColumn> &columns = {});
    Grid &onDoubleClick(std::function<void()> handler)
    {
        m_onDoubleClick = std::move(handler);
        return *this;
    }
    Grid &onTitleClick(std::function<void(const QString &column)> handler)
    {
        m_onTitleClick = std::move(handler);
        return *this;
    }
    // The colour of a row's text, from that row's own data; an invalid colour leaves it as it is.
    Grid &rowColor(std::function<QColor(const DataSet &dataset, int row)> color);
    Grid &lines(int lines);               // its height where there is room
    Grid &emptyText(const QString &text); // what it says while there are no rows

    // ---- Ticks and cells ----
    // A click or the space bar switches this flag; a click on its title or Ctrl+A switches all.
    Grid &ticks(const QString &column);
    Grid &ticksByRow(const QString &column); // a click on any cell does, where rows are picked from a list
    // Typing or a click opens these cells. Enter and Tab go to the next, the arrows up and down, Esc gives up.
    Grid &edits(const QStringList &columns);
    // Asked with the new tick or value in the dataset's row, which is not posted yet. It may set other columns or post
    // by itself; false takes the change back, and it says why itself.
    Grid &checks(std::function<bool(const QString &column)> passes);
    void tickAll(bool on);
    QList<int> tickedRows() const;
    QVariantList ticked(const QString &column) const;           // its values in the ticked rows
    bool setCell(const QString &column, const QVariant &value); // of the current row, as if a person had done it

    void finish() override { closeCell(); }
    bool accepts() override { return closeCell() && Control::accepts(); }
    bool isEmpty() const override;
    int characters() const override { return 0; }
    DataSetModel &model() { return m_model; }
    QSize sizeHint() const override; // shows every column whole, up to a limit
    QSize minimumSizeHint() const override;

protected:
    void currentChanged(const QModelIndex &current, const QModelIndex &previous) override;
    QItemSelectionModel::SelectionFlags selectionCommand(const QModelIndex &index, const QEvent *) const override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    void fitColumns();
    int naturalWidth(int column) const;
    int titleWidth(int column) const;
    int heightOf(int lines) const;
    bool isOrderable() const;
    void spread();
    void follow();    // the dataset's row
    void keepWhole(); // widens the columns of figures for the rows in sight
    void titleClicked(int section);

    // ---- gridcells.cpp ----
    class CellEdit;
    QString nameOf(int section) const;
    bool mayWrite() const;
    bool isEditable(int section) const;
    int nextEditable(int section, int step) const; // -1: none
    bool write(const QString &column, const QVariant &value);
    void toggle();
    void toggleAll();
    bool cellKey(QKeyEvent &event);
    void openCell(int section);
    bool closeCell(); // false: what was typed is refused, and the cell stays open
    void dropCell();
    void leaveCell(int across, int down);
    void paintCells();

    DataSetModel m_model{this};
    std::function<void()> m_onDoubleClick;
    std::function<void(const QString &)> m_onTitleClick;
    std::function<bool(const QString &)> m_check;
    QStringList m_editable;
    QPointer<Edit> m_cell; // the open one
    int m_section = -1;    // the column in which typing goes on
    QString m_ticked, m_emptyText = QStringLiteral("Nenhum registro");
    int m_lines = 5;
    QTimer m_measureAgain, m_widen;
    std::vector<int> m_natural; // widths that show the columns whole
    std::vector<int> m_whole;   // what the widest figure seen so far needs
    int m_room = 0;             // that the columns were spread over
    bool m_byRow = false;       // see ticksByRow
    bool m_following = false;
    bool m_measured = false;
    bool m_spreading = false;
    bool m_arranged = false; // by hand: stays so
};
