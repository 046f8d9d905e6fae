#include "ui/wholetext.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QComboBox>
#include <QHelpEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPointer>
#include <QTextDocument>
#include <QToolButton>
#include <QToolTip>

namespace {

constexpr int frame = 16; // of a field, left and right together

bool isCut(const QLineEdit &field)
{
    int room = field.width() - frame;
    for (const QToolButton *icon : field.findChildren<QToolButton *>())
        if (icon->isVisible()) room -= icon->width();
    return field.echoMode() == QLineEdit::Normal && field.fontMetrics().horizontalAdvance(field.displayText()) > room;
}

struct Place
{
    QString text;
    QRect around; // where the mouse may move on
};

// What the mouse points at, when it can't be read there.
Place cutText(const QWidget &widget, QPoint at)
{
    const auto ofWidget = [&](bool cut, const QString &text) { return Place{cut ? text : QString(), widget.rect()}; };
    if (const auto *field = qobject_cast<const QLineEdit *>(&widget))
        return ofWidget(isCut(*field), field->displayText());
    if (const auto *label = qobject_cast<const QLabel *>(&widget))
        return ofWidget(!label->wordWrap() && label->sizeHint().width() > label->width(), label->text());
    if (const auto *box = qobject_cast<const QComboBox *>(&widget))
        return ofWidget(box->sizeHint().width() > box->width(), box->currentText());
    const auto *list = qobject_cast<const QAbstractItemView *>(widget.parentWidget());
    if (!list || list->viewport() != &widget) return {};
    const QModelIndex cell = list->indexAt(at);
    const QRect place = list->visualRect(cell);
    if (!cell.isValid() || list->sizeHintForIndex(cell).width() <= place.width()) return {};
    return {cell.data().toString(), place};
}

} // namespace

void WholeText::install()
{
    static QPointer<WholeText> installed;
    if (installed) return;
    installed = new WholeText(qApp);
    qApp->installEventFilter(installed);
}

bool WholeText::eventFilter(QObject *object, QEvent *event)
{
    if (event->type() != QEvent::ToolTip || !object->isWidgetType()) return false;
    auto *widget = static_cast<QWidget *>(object);
    const auto *help = static_cast<QHelpEvent *>(event);
    const Place place = cutText(*widget, help->pos());
    if (place.text.isEmpty()) return false;
    // Rich text wraps its lines; what others have typed is none.
    QToolTip::showText(help->globalPos(), Qt::convertFromPlainText(place.text), widget, place.around);
    return true;
}
