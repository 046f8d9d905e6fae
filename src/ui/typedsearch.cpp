#include "ui/typedsearch.h"

#include "ui/edits.h"
#include "ui/errors.h"
#include "ui/window.h"

#include <QApplication>
#include <QKeyEvent>
#include <QTimer>

namespace {

constexpr const char *word = "toSearch"; // of a field: what was typed there so far
constexpr const char *opening = "searches";

void search(Edit &field)
{
    const QString typed = field.property(word).toString();
    TypedSearch::forget(field);
    const bool goesOn = field.window()->focusWidget() != &field;
    if (goesOn) field.setFocus();
    QTimer::singleShot(0, &field, [&field, typed, goesOn] {
        const QWidget *search = QApplication::activeModalWidget();
        auto *begun = search ? qobject_cast<QLineEdit *>(search->focusWidget()) : nullptr;
        if (!begun || begun == &field) return;
        begun->insert(typed);
        QKeyEvent enter(QEvent::KeyPress, Qt::Key_Return, {}, QStringLiteral("\r"));
        if (goesOn && dynamic_cast<const Window *>(search)) QApplication::sendEvent(begun, &enter);
    });
    field.setProperty(opening, true);
    Errors::guard(&field, field.searchHandler());
    field.setProperty(opening, {});
}

} // namespace

// It waits for the end of the word, since a key that is pressed while a window opens gets lost. Who goes on at once,
// mostly by Enter, goes on there.
void TypedSearch::type(Edit &field, const QString &typed)
{
    constexpr int pause = 400;
    QString soFar = field.property(word).toString();
    if (typed == u"\b") soFar.chop(1);
    else soFar += typed;
    field.setProperty(word, soFar);
    QTimer::singleShot(pause, &field, [&field, soFar] {
        if (!soFar.isEmpty() && field.property(word).toString() == soFar) search(field);
    });
}

bool TypedSearch::hasBegun(const QLineEdit &field) { return !field.property(word).toString().isEmpty(); }

bool TypedSearch::goOn(Edit &field)
{
    if (!hasBegun(field)) return false;
    search(field);
    return true;
}

void TypedSearch::forget(QLineEdit &field) { field.setProperty(word, {}); }

bool TypedSearch::isOpening(const QWidget &field) { return field.property(opening).toBool(); }
