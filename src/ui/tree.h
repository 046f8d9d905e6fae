// A dataset as a tree: each row names its parent by key.
#pragma once

#include "ui/control.h"

#include <QTreeView>

class Tree : public QTreeView, public Fluent<Tree>
{
public:
    explicit Tree(QWidget *parent = nullptr, const QString &name = {});

    // `root` is what the parent column of the topmost rows holds. The dataset's current row is the selected one.
    Tree &shows(DataSet &dataset, const QString &text, const QString &key, const QString &parent,
                const QVariant &root = -1);
    Tree &onDoubleClick(std::function<void()> handler);
    bool hasChildren() const; // the current row is a heading
    void showCurrent();       // opens the branches that lead to it

protected:
    void setWritable(bool) override {}
    void keyboardSearch(const QString &text) override;
    class Model;
    Model *m_model;
};
