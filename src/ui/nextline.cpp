#include "ui/nextline.h"

#include "ui/edits.h"
#include "ui/keyboard.h"
#include "ui/typedword.h"

#include <QAbstractButton>
#include <QApplication>
#include <QComboBox>
#include <QKeyEvent>
#include <QPointer>

namespace {

struct
{
    QPointer<QWidget> remark, typedOn;
    QString typed = {};
    TypedWord word = {}; // as the list takes it
    int chosen = -1; // before
} now;

void write(QWidget &remark, int key, Qt::KeyboardModifiers with, const QString &text)
{
    QKeyEvent press(QEvent::KeyPress, key, with, text);
    QApplication::sendEvent(&remark, &press);
}

} // namespace

void NextLine::mayFollow(QWidget &remark)
{
    auto *memo = dynamic_cast<Memo *>(&remark);
    QWidget *next = remark.window()->focusWidget();
    if (memo && !memo->text().isEmpty()) now = {.remark = &remark, .typedOn = next};
    else if (next != &remark) now = {}; // it has led on from there, too: who comes back to it writes no remark
}

bool NextLine::takes(QWidget &typedOn, const QKeyEvent &letter)
{
    auto *remark = dynamic_cast<Memo *>(now.remark.data());
    auto *list = qobject_cast<QComboBox *>(&typedOn);
    const bool goesOn = remark && !remark->isReadOnly() && now.typedOn == &typedOn
                        && (list || qobject_cast<QAbstractButton *>(&typedOn));
    if (!goesOn || letter.key() == Qt::Key_Backspace) return now = {}, false;
    if (!isCharacter(letter) || (now.typed.isEmpty() && letter.key() == Qt::Key_Space)) return false;

    if (list && now.typed.isEmpty()) now.chosen = list->currentIndex();
    now.typed += letter.text();
    if (list && now.word.add(*list, letter.text()) >= 0) return false;
    if (list) list->setCurrentIndex(now.chosen);
    const QString line = std::exchange(now, {}).typed;
    remark->focus();
    write(*remark, Qt::Key_Return, Qt::ControlModifier, QStringLiteral("\r"));
    for (const QChar character : line) write(*remark, 0, {}, character);
    return true;
}
