#include "ui/tree.h"

#include "ui/errors.h"

#include <QHash>

namespace {
constexpr int rowRole = Qt::UserRole;
}

Tree::Tree(QWidget *parent, const QString &name) : QTreeView(parent), Fluent<Tree>(this, parent, name)
{
    setHeaderHidden(true);
    setEditTriggers(NoEditTriggers);
    setUniformRowHeights(true);
    setExpandsOnDoubleClick(false);
    setModel(&m_model);
    // Else "Excluir" would mean an item that nobody sees any more.
    connect(this, &QTreeView::collapsed, this, [this](const QModelIndex &branch) {
        for (QModelIndex above = currentIndex().parent(); above.isValid(); above = above.parent())
            if (above == branch) return setCurrentIndex(branch);
    });
    connect(this, &QTreeView::doubleClicked, this, [this](const QModelIndex &index) {
        if (m_model.hasChildren(index)) setExpanded(index, !isExpanded(index));
        Errors::guard(this, m_onDoubleClick);
    });
}

Tree &Tree::shows(DataSet &dataset, const QString &text, const QString &key, const QString &parent,
                  const QVariant &root)
{
    if (m_dataset) m_dataset->disconnect(this);
    m_dataset = &dataset;
    m_text = text;
    m_key = key;
    m_parent = parent;
    m_root = root;
    connect(&dataset, &DataSet::rowsReset, this, [this] { build(); });
    for (auto signal : {&DataSet::rowUpdated, &DataSet::rowRemoved})
        connect(&dataset, signal, this, [this] { build(); });
    connect(&dataset, &DataSet::rowChanged, this, [this] { follow(); });
    build();
    return *this;
}

void Tree::build()
{
    m_following = true;
    m_model.clear();
    m_items.clear();
    const int rows = m_dataset ? m_dataset->countRows() : 0;
    const int text = rows ? m_dataset->columnIndex(m_text) : -1;
    const int key = rows ? m_dataset->columnIndex(m_key) : -1;
    const int parent = rows ? m_dataset->columnIndex(m_parent) : -1;
    QHash<QString, QStandardItem *> byKey;
    for (int row = 0; row < rows; ++row) {
        auto *item = new QStandardItem(m_dataset->displayText(row, text));
        item->setData(row, rowRole);
        m_items << item;
        byKey.insert(m_dataset->valueAt(row, key).toString(), item);
    }
    for (int row = 0; row < rows; ++row) {
        const QString above = m_dataset->valueAt(row, parent).toString();
        QStandardItem *heading = above == m_root.toString() ? nullptr : byKey.value(above);
        // A row that is its own ancestor would never be seen.
        for (QStandardItem *item = heading; item; item = item->parent())
            if (item == m_items[row]) heading = nullptr;
        (heading ? heading : m_model.invisibleRootItem())->appendRow(m_items[row]);
    }
    m_following = false;
    follow();
}

void Tree::follow()
{
    if (m_following) return;
    m_following = true;
    QStandardItem *item = m_dataset ? m_items.value(m_dataset->row()) : nullptr;
    setCurrentIndex(item ? item->index() : QModelIndex());
    if (item) scrollTo(item->index());
    m_following = false;
}

bool Tree::hasChildren() const { return m_model.hasChildren(currentIndex()) && currentIndex().isValid(); }
void Tree::expandCurrent() { expand(currentIndex()); }

void Tree::currentChanged(const QModelIndex &current, const QModelIndex &previous)
{
    QTreeView::currentChanged(current, previous);
    if (m_following || !current.isValid() || !m_dataset) return;
    Errors::guard(this, [this, row = current.data(rowRole).toInt()] { m_dataset->moveTo(row); });
    Errors::guard(this, m_onChange);
}

QSize Tree::sizeHint() const { return {420, 320}; }
