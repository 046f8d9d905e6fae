// The rows of a dataset as a table. Only what is seen is read, so a million rows open as quickly as ten.
#pragma once

#include "ui/control.h"

#include <QTableView>

struct GridColumn
{
    GridColumn(const char *name) : name(QString::fromUtf8(name)) {}
    GridColumn(const QString &name, const QString &label = {}, int width = 0) : name(name), label(label), width(width) {}
    GridColumn(const char *name, const char *label, int width = 0)
        : name(QString::fromUtf8(name)), label(QString::fromUtf8(label)), width(width) {}
    QString name;
    QString label; // empty: the dataset's own
    int width = 0; // in characters, 0: by the column's type and size
};

class Grid : public QTableView, public Fluent<Grid>
{
public:
    explicit Grid(QWidget *parent = nullptr, const QString &name = {});

    Grid &shows(DataSet &dataset);
    // Which columns, in this order. Without a list: those a query can be ordered by, else every visible one.
    Grid &shows(DataSet &dataset, const QList<GridColumn> &columns);

    Grid &onDoubleClick(std::function<void()> handler);
    Grid &onTitleClick(std::function<void(const QString &column)> handler);
    // The colour of a row's text, from that row's own data; an invalid colour leaves it as it is.
    Grid &rowColor(std::function<QColor(const DataSet &dataset, int row)> color);
    // Clicking the flag column switches it between 'T' and 'F'.
    Grid &ticks(const QString &column);
    Grid &lines(int lines); // its least height

    bool isEmpty() const override;
    QString columnAt(int position) const;

    // What the grid says while the dataset has no rows.
    Grid &emptyText(const QString &text);

protected:
    void setWritable(bool) override {}
    QSize sizeHint() const override;
    void paintEvent(QPaintEvent *event) override;
    class Model;
    Model *m_model;
    int m_lines = 5;
    QString m_emptyText;
};
