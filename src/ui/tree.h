// A dataset as a tree: each row names its parent by key. The dataset's current row is the selected one.
#pragma once

#include "ui/control.h"

#include <QStandardItemModel>
#include <QTreeView>

class Tree : public QTreeView, public Fluent<Tree>
{
public:
    explicit Tree(QWidget *parent = nullptr, const QString &name = {});

    // `root` is what the parent column of the topmost rows holds. Rows whose parent is missing stand at the top too.
    Tree &shows(DataSet &dataset, const QString &text, const QString &key, const QString &parent,
                const QVariant &root = -1);
    Tree &onDoubleClick(std::function<void()> handler)
    {
        m_onDoubleClick = std::move(handler);
        return *this;
    }

    bool hasChildren() const; // the current row is a heading
    void expandCurrent();
    bool isEmpty() const override { return m_model.rowCount() == 0; }
    int characters() const override { return 0; }

protected:
    void currentChanged(const QModelIndex &current, const QModelIndex &previous) override;
    QSize sizeHint() const override;

private:
    void build();
    void follow();

    QStandardItemModel m_model{this};
    QPointer<DataSet> m_dataset;
    QString m_text, m_key, m_parent;
    QVariant m_root;
    QList<QStandardItem *> m_items; // by the dataset's rows
    std::function<void()> m_onDoubleClick;
    bool m_following = false;
};
