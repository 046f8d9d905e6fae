#include "ui/control.h"

#include "ui/datasetmodel.h"
#include "ui/errors.h"
#include "ui/keyboard.h"

#include <QLineEdit>
#include <QScopeGuard>
#include <QScopedValueRollback>
#include <QScrollArea>
#include <QStackedWidget>
#include <QTabWidget>

Control::Control(QWidget *widget, QWidget *parent, const QString &name) : m_widget(widget)
{
    widget->setObjectName(name);
    // Until a page takes it in, a control belongs to its window without being seen in it.
    if (parent) widget->hide();
}

Control::~Control() = default;

void Control::bindTo(DataSet &dataset, const QString &column)
{
    m_column = column;
    follow(dataset);
}

void Control::follow(DataSet &dataset)
{
    if (m_dataset == &dataset) return refresh();
    m_dataset = &dataset;
    m_link = std::make_unique<QObject>(); // ends the connections to the dataset before
    const auto again = [this] { refresh(); };
    QObject::connect(&dataset, &DataSet::rowChanged, m_link.get(), again); // comes with every open and close, too
    QObject::connect(&dataset, &DataSet::stateChanged, m_link.get(), [this] {
        const DataState now = m_dataset->state();
        if (now == DataState::Browse || now == DataState::Inactive) setWritable(isWritable());
        else refresh();
    });
    QObject::connect(&dataset, &DataSet::readOnlyChanged, m_link.get(), [this] { setWritable(isWritable()); });
    QObject::connect(&dataset, &DataSet::valueChanged, m_link.get(), [this](const QString &column) {
        if (column.isEmpty() || column.compare(m_column, Qt::CaseInsensitive) == 0) refresh();
    });
    refresh();
}

const Column *Control::boundColumn() const
{
    if (!m_dataset || m_column.isEmpty()) return nullptr;
    const int index = m_dataset->columnIndex(m_column);
    return index < 0 ? nullptr : &m_dataset->columns()[size_t(index)];
}

bool Control::isWritable() const
{
    if (m_readOnly) return false;
    if (!m_dataset || m_column.isEmpty()) return true;
    const Column *column = boundColumn();
    return m_dataset->isEditing() && !m_dataset->isReadOnly() && !(column && column->readOnly);
}

bool Control::isEmpty() const
{
    const QVariant now = value();
    return now.isNull() || now.toString().trimmed().isEmpty();
}

void Control::refresh()
{
    if (m_writing) return; // the dataset tells what this control has just told it
    if (m_dataset && !m_column.isEmpty()) {
        const QVariant now = boundColumn() ? m_dataset->value(m_column) : QVariant();
        const QScopedValueRollback refreshing(m_refreshing, true);
        showValue(now);
    }
    setWritable(isWritable());
}

void Control::changed()
{
    if (m_refreshing) return;
    const Column *column = boundColumn();
    if (column && !column->readOnly && !m_dataset->isReadOnly() && m_dataset->isEditing() && problem().isEmpty()) {
        const QVariant before = m_dataset->value(m_column), now = column->convert(value());
        if (before != now || before.isNull() != now.isNull()) {
            m_writing = true;
            const auto written = qScopeGuard([this] { m_writing = false; });
            m_dataset->set(m_column, now);
        }
        if (!m_typing) refresh(); // the column's own form of it
    }
    if (m_onChange) Errors::guard(m_widget, m_onChange);
}

void Control::leave()
{
    const QString wrong = isWritable() ? problem() : QString();
    if (!wrong.isEmpty()) refuse(wrong);
    else if (m_onExit) Errors::guard(m_widget, m_onExit);
}

QString Control::labelText() const
{
    if (!m_label.isNull()) return m_label;
    return boundColumn() ? columnLabel(*m_dataset, m_column) : QString();
}

int Control::characters() const
{
    const Column *column = boundColumn();
    if (!column) return 0;
    switch (column->type) {
    case Column::Type::Text: return column->size <= 10 ? column->size : 5 + column->size / 2; // few are filled
    case Column::Type::Integer: return 8;
    case Column::Type::Money:
    case Column::Type::Number: return 12;
    case Column::Type::Date: return 10;
    case Column::Type::Time: return 5;
    case Column::Type::DateTime: return 16;
    default: return 0;
    }
}

static int refused = 0;
int Control::refusals() { return refused; }

bool Control::refuse(const QString &text, Message::Kind kind)
{
    ++refused;
    Message::show({kind, text + firstStep()});
    focus();
    return false;
}

bool Control::confirm(const QString &question, Message::Answer proposed)
{
    if (Message::confirm(question, proposed)) return true;
    focus();
    return false;
}

bool Control::accepts()
{
    finish();
    if (const QString wrong = isWritable() ? problem() : QString(); !wrong.isEmpty()) return refuse(wrong);
    if (isEmptyAndRequired()) return refuse(m_requiredText, m_requiredKind);
    return !m_rule || m_rule();
}

namespace {

// It may stand on a page that is not in front. The outer ones come first, for they may choose among the inner.
void bringToFront(QWidget *widget)
{
    if (!widget->parentWidget()) return;
    bringToFront(widget->parentWidget());
    if (auto *stack = qobject_cast<QStackedWidget *>(widget->parentWidget()))
        if (auto *pages = qobject_cast<QTabWidget *>(stack->parentWidget())) pages->setCurrentWidget(widget);
}

} // namespace

void scrollTo(QWidget &widget)
{
    for (QWidget *around = widget.parentWidget(); around; around = around->parentWidget())
        if (auto *scrolls = qobject_cast<QScrollArea *>(around)) scrolls->ensureWidgetVisible(&widget);
}

void Control::focus()
{
    bringToFront(m_widget);
    scrollTo(*m_widget);
    m_widget->setFocus();
    if (auto *edit = qobject_cast<QLineEdit *>(m_widget)) selectWhole(*edit);
}
