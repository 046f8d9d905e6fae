#include "ui/adding.h"

#include "base/message.h"
#include "ui/control.h"
#include "ui/keyboard.h"
#include "ui/typedsearch.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPushButton>

namespace {

// Of a field: what was typed there and not added yet; the same, also once somebody has said that it is to be left out;
// what of it was on the list already; its button. Of a button or a list: the field for the digits that are typed on it.
constexpr const char *toAdd = "toAdd", *typedThere = "typedThere", *listed = "listed", *adder = "adder",
                     *numbers = "numbers";

bool waits(const QLineEdit &field)
{
    const QString typed = field.property(toAdd).toString();
    return !typed.isEmpty() && field.text() == typed && field.property(listed) != typed;
}

// A bar code reader ends each number with Enter, which comes to the button that adds it, and the next one follows at
// once: its first digit adds the one before and begins the next.
bool addBefore(QPushButton &button, QKeyEvent &digit)
{
    for (QLineEdit *field : button.window()->findChildren<QLineEdit *>()) {
        if (!waits(*field) || Adding::buttonOf(*field) != &button) continue;
        const bool asked = asks(*button.window(), [&button] { button.click(); });
        if (!asked && field->hasFocus()) QApplication::sendEvent(field, &digit);
        return true;
    }
    return false;
}

} // namespace

void Adding::connect(QPushButton &button, QLineEdit &field)
{
    QObject::connect(&field, &QLineEdit::textEdited, &field, [&field](const QString &text) {
        for (const char *property : {toAdd, typedThere}) field.setProperty(property, text);
    });
    QObject::connect(&button, &QPushButton::clicked, &field, [&button, &field] {
        // Refused for what is missing elsewhere, where the cursor went, it is still to be added.
        const QWidget *cursor = button.window()->focusWidget();
        const QString typed = field.property(typedThere).toString();
        const bool stillWaits = cursor != &button && cursor != &field && field.text() == typed;
        field.setProperty(toAdd, stillWaits ? typed : QString());
        // Who has answered "Não" types another one, which Enter is to add.
        if (cursor == &button && !field.text().isEmpty()) dynamic_cast<Control &>(field).focus();
    });
    field.setProperty(adder, QVariant::fromValue(&button));
}

void Adding::marksListed(QLineEdit &field, QWidget &list, const std::function<bool()> &marks)
{
    digitsGoTo(field, list);
    QObject::connect(&field, &QLineEdit::textEdited, &field, [&field, marks](const QString &text) {
        field.setProperty(listed, marks() ? text : QString());
    });
}

QPushButton *Adding::buttonOf(const QLineEdit &field) { return field.property(adder).value<QPushButton *>(); }

void Adding::digitsGoTo(QLineEdit &field, QWidget &from) { from.setProperty(numbers, QVariant::fromValue(&field)); }

bool Adding::takesDigit(QWidget &typedOn, QKeyEvent &digit)
{
    auto *field = typedOn.property(numbers).value<QLineEdit *>();
    auto *button = field ? buttonOf(*field) : qobject_cast<QPushButton *>(&typedOn);
    if (button && addBefore(*button, digit)) return true;
    if (!field || !field->isEnabled() || field->isHidden()) return false;
    dynamic_cast<Control &>(*field).focus();
    QApplication::sendEvent(field, &digit);
    return true;
}

bool Adding::takesBack(const QWidget &button, QKeyEvent &backspace)
{
    for (QLineEdit *field : button.window()->findChildren<QLineEdit *>()) {
        if (!waits(*field) || buttonOf(*field) != &button) continue;
        field->setFocus();
        field->end(false);
        return QApplication::sendEvent(field, &backspace), true;
    }
    return false;
}

bool Adding::settle(const QWidget &window, bool everyPage)
{
    const int refusals = Control::refusals();
    for (QLineEdit *field : window.findChildren<QLineEdit *>()) {
        if (!waits(*field) || (everyPage ? field->isHidden() : !field->isVisible())) continue;
        using enum Message::Answer;
        const QString typed = field->text();
        const QString question =
            QStringLiteral("\"%1\" foi digitado, mas não incluído.\r\nDeseja incluir e continuar?").arg(typed);
        const Message::Answer answer = Message::show({Message::Kind::Confirmation, question, {Yes, No, Cancel}, Yes});
        if (answer == Cancel) return false;
        auto *cursor = dynamic_cast<Control *>(window.focusWidget());
        if (answer == Yes && cursor && cursor->widget() != field) { // the branch of its number may just have been typed
            cursor->finish();
            if (const QString wrong = cursor->problem(); !wrong.isEmpty()) return cursor->refuse(wrong);
        }
        field->setProperty(toAdd, {});
        if (answer == Yes) buttonOf(*field)->click();
        if (Control::refusals() != refusals) return false; // a part of a range, too
        if (field->text() != typed) continue; // it was added, and the next one is proposed
        dynamic_cast<Control &>(*field).focus();
        return false;
    }
    return true;
}

void Adding::forget(const QWidget &window)
{
    for (QLineEdit *field : window.findChildren<QLineEdit *>()) {
        TypedSearch::forget(*field);
        const QString typed = field->property(typedThere).toString();
        if (typed.isEmpty()) continue;
        for (const char *property : {toAdd, typedThere}) field->setProperty(property, {});
        if (field->text() == typed) field->clear(); // else it was added, and the next one is proposed
    }
}
