// A dataset for Qt's views. Rows are fetched as they come into sight.
#pragma once

#include "data/dataset.h"

#include <QAbstractTableModel>
#include <QColor>
#include <QPointer>

// What a column is called: by its own label, by that of the ordering, or as the database describes it.
QString columnLabel(const DataSet &dataset, const QString &column);

struct GridColumn
{
    GridColumn(const char *name) : GridColumn(QString::fromUtf8(name)) {}
    GridColumn(const QString &name, const QString &label = {}, int width = 0) : name(name), label(label), width(width)
    {
    }
    QString name;
    QString label; // empty: the dataset's own
    int width = 0; // in characters, 0: by the column's type and size
};

class DataSetModel : public QAbstractTableModel
{
public:
    explicit DataSetModel(QObject *parent) : QAbstractTableModel(parent) {}

    // Without columns: those a query can be ordered by, else every visible one.
    void show(DataSet &dataset, const QList<GridColumn> &columns = {});
    DataSet *dataset() const { return m_dataset; }
    bool shows(const QString &column) const;
    int source(int column) const; // its place in the dataset, -1: none
    int characters(int column) const;
    bool isFigure(int column) const; // an amount, a number, a date or a masked text: useless when cut

    std::function<QColor(const DataSet &dataset, int row)> rowColor;
    QString ticked; // the column whose title ticks all rows

    int rowCount(const QModelIndex &parent = {}) const override { return parent.isValid() ? 0 : m_rows; }
    int columnCount(const QModelIndex &parent = {}) const override
    {
        return parent.isValid() ? 0 : int(m_columns.size());
    }
    QVariant data(const QModelIndex &index, int role) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;
    bool canFetchMore(const QModelIndex &parent) const override;
    void fetchMore(const QModelIndex &parent) override;

private:
    void reset();
    void chooseColumns();

    QPointer<DataSet> m_dataset;
    QList<GridColumn> m_wanted, m_columns;
    std::vector<int> m_sources;
    int m_rows = 0; // as the views know it
};
