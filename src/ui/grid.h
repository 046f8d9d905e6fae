// The rows of a dataset as a table. The dataset's current row is the selected one. Only what is seen is read, so a
// million rows open as quickly as ten.
#pragma once

#include "ui/control.h"
#include "ui/datasetmodel.h"

#include <QTableView>
#include <QTimer>

class Grid : public QTableView, public Fluent<Grid>
{
public:
    explicit Grid(QWidget *parent = nullptr, const QString &name = {});

    // Which columns, in this order. Without a list: those a query can be ordered by, else every visible one.
    Grid &shows(DataSet &dataset, const QList<GridColumn> &columns = {});
    Grid &onDoubleClick(std::function<void()> handler) { m_onDoubleClick = std::move(handler); return *this; }
    Grid &onTitleClick(std::function<void(const QString &column)> handler) { m_onTitleClick = std::move(handler); return *this; }
    // The colour of a row's text, from that row's own data; an invalid colour leaves it as it is.
    Grid &rowColor(std::function<QColor(const DataSet &dataset, int row)> color);
    Grid &ticks(const QString &column); // a click or the space bar switches this flag
    Grid &lines(int lines);             // its height where there is room
    Grid &emptyText(const QString &text); // what it says while there are no rows

    bool isEmpty() const override;
    int characters() const override { return 0; }
    DataSetModel &model() { return m_model; }
    QSize sizeHint() const override; // shows every column whole, up to a limit
    QSize minimumSizeHint() const override;

protected:
    void currentChanged(const QModelIndex &current, const QModelIndex &previous) override;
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
    void follow(); // the dataset's row
    void toggle(const QModelIndex &index);

    DataSetModel m_model{this};
    std::function<void()> m_onDoubleClick;
    std::function<void(const QString &)> m_onTitleClick;
    QString m_ticked, m_emptyText = QStringLiteral("Nenhum registro");
    int m_lines = 5;
    QTimer m_measureAgain;
    std::vector<int> m_natural; // widths that show the columns whole
    bool m_following = false;
    bool m_measured = false;
    bool m_spreading = false;
    bool m_arranged = false; // by hand: stays so
};
