#include "ui/choices.h"

#include "ui/keyboard.h"
#include "ui/style.h"
#include "ui/typedword.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QBoxLayout>
#include <QDeadlineTimer>
#include <QKeyEvent>
#include <QStyledItemDelegate>

namespace {

// What can't be changed now still shows its value plainly, but takes no clicks and no cursor.
void freeze(QWidget &widget, bool frozen)
{
    if (widget.property("fixed").toBool() != frozen) {
        widget.setProperty("fixed", frozen);
        Style::refresh(widget);
    }
    widget.setAttribute(Qt::WA_TransparentForMouseEvents, frozen);
    widget.setFocusPolicy(frozen ? Qt::NoFocus : Qt::StrongFocus);
}

// What isn't offered can be chosen only where it was stored: the next record doesn't get it.
void forgetOthers(QComboBox &box, const QVariant &stored)
{
    const QSignalBlocker quiet(&box);
    for (int i = box.count() - 1; i >= box.property("offered").toInt(); --i)
        if (i != box.currentIndex() && box.itemData(i).toString() != stored.toString()) box.removeItem(i);
}

// To the left and right are the choice before and the next one, in whatever rows they stand: the toolkit never leaves a
// row, and the arrows up and down are the window's.
bool choosesBeside(QRadioButton &now, const QKeyEvent &event)
{
    const int step = event.key() == Qt::Key_Right ? 1 : event.key() == Qt::Key_Left ? -1 : 0;
    if (step == 0) return false;
    auto choices = now.parentWidget()->findChildren<QRadioButton *>(Qt::FindDirectChildrenOnly);
    choices.removeIf([&now](const QRadioButton *one) {
        return one->group() != now.group() || one->isHidden() || !one->isEnabled();
    });
    QRadioButton *beside = choices.value(choices.indexOf(&now) + step);
    if (!beside) return true;
    beside->click();
    beside->setFocus(step > 0 ? Qt::TabFocusReason : Qt::BacktabFocusReason);
    return true;
}

class Option : public QRadioButton
{
public:
    using QRadioButton::QRadioButton;

protected:
    void keyPressEvent(QKeyEvent *event) override
    {
        if (!choosesBeside(*this, *event)) QRadioButton::keyPressEvent(event);
    }
};

} // namespace

// ---- CheckBox and RadioButton --------------------------------------------------------------------------------------

CheckBox::CheckBox(QWidget *parent, const QString &name) : QCheckBox(parent), Fluent<CheckBox>(this, parent, name)
{
    connect(this, &QCheckBox::toggled, this, [this] { changed(); });
}

void CheckBox::setValue(const QVariant &value) { setChecked(value.toString() == u'T'); }
void CheckBox::setWritable(bool on) { freeze(*this, !on); }

RadioButton::RadioButton(QWidget *parent, const QString &name)
    : QRadioButton(parent), Fluent<RadioButton>(this, parent, name)
{
    connect(this, &QRadioButton::toggled, this, [this] { changed(); });
}

void RadioButton::keyPressEvent(QKeyEvent *event)
{
    if (!choosesBeside(*this, *event)) QRadioButton::keyPressEvent(event);
}

// ---- RadioGroup ----------------------------------------------------------------------------------------------------

RadioGroup::RadioGroup(QWidget *parent, const QString &name) : QWidget(parent), Fluent<RadioGroup>(this, parent, name)
{
    auto *layout = new QBoxLayout(QBoxLayout::LeftToRight, this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(Style::space(14, 10));
    setFocusPolicy(Qt::StrongFocus); // which it passes on to the chosen button
}

RadioGroup &RadioGroup::choices(const QList<Choice> &choices)
{
    qDeleteAll(m_buttons);
    m_buttons.clear();
    m_choices = choices;
    auto *box = static_cast<QBoxLayout *>(layout());
    while (QLayoutItem *item = box->takeAt(0)) delete item;
    for (const Choice &choice : choices) {
        auto *button = new Option(choice.text, this);
        connect(button, &QRadioButton::toggled, this, [this, button](bool on) {
            if (!on) return;
            setFocusProxy(button);
            changed();
        });
        box->addWidget(button);
        m_buttons << button;
    }
    box->addStretch();
    setFocusProxy(m_buttons.value(0));
    return *this;
}

RadioGroup &RadioGroup::inColumn()
{
    static_cast<QBoxLayout *>(layout())->setDirection(QBoxLayout::TopToBottom);
    layout()->setSpacing(2);
    return *this;
}

int RadioGroup::index() const
{
    for (int i = 0; i < m_buttons.size(); ++i)
        if (m_buttons[i]->isChecked()) return i;
    return -1;
}

void RadioGroup::setIndex(int index)
{
    if (index >= 0 && index < m_buttons.size()) return m_buttons[index]->setChecked(true);
    for (QRadioButton *button : m_buttons) {
        button->setAutoExclusive(false); // or the last one stays on
        button->setChecked(false);
        button->setAutoExclusive(true);
    }
    setFocusProxy(m_buttons.value(0)); // on the one chosen before, the cursor would look like a choice
}

QVariant RadioGroup::value() const { return index() < 0 ? QVariant() : m_choices[index()].stored; }

void RadioGroup::setValue(const QVariant &value)
{
    int found = -1;
    for (int i = 0; i < m_choices.size(); ++i)
        if (m_choices[i].stored.toString() == value.toString()) found = i;
    if (found != index()) setIndex(found);
}

void RadioGroup::setWritable(bool on)
{
    freeze(*this, !on);
    for (QRadioButton *button : m_buttons) freeze(*button, !on);
}

// ---- ComboBox ------------------------------------------------------------------------------------------------------

namespace {

constexpr const char *typed = "typed"; // the choice that letters have marked in the open list

void choose(QComboBox &box, int row)
{
    box.setCurrentIndex(row);
    emit box.activated(row);
}

int markedIn(const QAbstractItemView &list)
{
    return list.selectionModel()->hasSelection() ? list.currentIndex().row() : -1;
}

void mark(QComboBox &box, int row) // in its open list; -1: none
{
    if (row < 0) box.view()->selectionModel()->clear();
    else box.view()->setCurrentIndex(box.model()->index(row, box.modelColumn()));
}

// What is typed in a list: by name, since a report's filter is another control after each choice.
TypedWord &typedIn(const QComboBox &box)
{
    static QString latest;
    static TypedWord word;
    if (std::exchange(latest, box.objectName()) != box.objectName()) word = {};
    return word;
}

// A slip is taken back alone: without any choice, the rest of "destinatario" would find "REMETENTE" by its R.
bool takesLetterBack(QComboBox &box)
{
    const std::optional<int> before = typedIn(box).back();
    if (!before) return false;
    if (!box.view()->isVisible()) {
        if (*before < 0) box.setCurrentIndex(-1);
        else if (*before != box.currentIndex()) choose(box, *before);
        return true;
    }
    mark(box, *before);
    box.setProperty(typed, *before < 0 ? QVariant() : *before);
    return true;
}

// A letter means the first choice that begins with it, and on that one the next; several are a word. The toolkit always
// goes on below, from "DESTINATÁRIO" by R to "RECEBEDOR", past "REMETENTE", and by a quick second R stays there.
bool findsByLetter(QComboBox &box, const QKeyEvent &event)
{
    const QString letter = event.text();
    const bool isBlank = letter == u" "; // of "Redespacho Intermediário"; elsewhere it opens the list
    if (!isCharacter(event) || (!letter[0].isLetterOrNumber() && !isBlank)) return false;
    QAbstractItemView &list = *box.view();
    const bool open = list.isVisible();
    const int marked = open ? markedIn(list) : box.currentIndex(), found = typedIn(box).add(box, letter, marked);
    if (open && found >= 0) {
        mark(box, found);
        box.setProperty(typed, found);
    } else if (found >= 0 && found != marked) {
        choose(box, found);
    }
    if (found >= 0 || !isBlank) return true;
    typedIn(box) = {}; // it opens the list, where the next letter begins a word
    return false;
}

// Tab takes what is marked in the open list, as Enter does, and goes on: a list that stays gets what is typed for the
// next field. Enter, Escape and F4 close that list alone: the toolkit would do so before the key gets to the window.
// The list opens under a hand that may still move, or be slow: the end of that click chooses nothing, or another pays.
class OpenList : public QObject
{
public:
    explicit OpenList(QComboBox &box) : QObject(&box), m_box(box)
    {
        for (QObject *heard : {static_cast<QObject *>(box.view()), static_cast<QObject *>(box.view()->viewport())})
            heard->installEventFilter(this);
    }

    bool eventFilter(QObject *object, QEvent *event) override
    {
        switch (event->type()) {
        case QEvent::Show:
            m_box.setProperty(typed, {});
            m_opened = QCursor::pos();
            m_click.setRemainingTime(QApplication::doubleClickInterval());
            return false;
        case QEvent::MouseButtonPress:
        case QEvent::MouseButtonDblClick: m_opened.reset(); return false;
        case QEvent::MouseButtonRelease: return opened(static_cast<const QMouseEvent &>(*event));
        case QEvent::MouseMove: return isLetGo(*object, static_cast<QMouseEvent &>(*event));
        case QEvent::ShortcutOverride: return true;
        case QEvent::KeyPress: break;
        default: return false;
        }
        const auto &press = *static_cast<QKeyEvent *>(event);
        const int key = press.key();
        // The arrows and their neighbours only look; a letter too many, or a blank, takes back nothing.
        if (key >= Qt::Key_Home && key <= Qt::Key_PageDown) m_box.setProperty(typed, {});
        QAbstractItemView &list = *m_box.view();
        const int marked = markedIn(list);
        const bool goesOn = key == Qt::Key_Tab || key == Qt::Key_Backtab || isForWindow(press);
        const bool takes = goesOn || key == Qt::Key_Return || key == Qt::Key_Enter;
        if (takes || key == Qt::Key_Escape || key == Qt::Key_F4) {
            m_box.hidePopup();
            if (takes && marked >= 0) choose(m_box, marked);
            if (goesOn) QCoreApplication::sendEvent(&m_box, event);
            return true;
        }
        if (key == Qt::Key_Backspace) return takesLetterBack(m_box);
        if (key != Qt::Key_Down || marked >= 0) return findsByLetter(m_box, press);
        mark(m_box, 0); // the toolkit stands there already, unseen
        return true;
    }

private:
    // The list lies under the mouse, and a hand that lets go of it to type moves it. What Tab takes is marked by keys.
    // The toolkit has to hear of it all the same, or a quick click would choose nothing.
    bool isLetGo(QObject &rows, QMouseEvent &move)
    {
        if (m_hears || move.buttons() != Qt::NoButton) return false;
        QAbstractItemView &list = *m_box.view();
        const int marked = markedIn(list);
        m_hears = true;
        QCoreApplication::sendEvent(&rows, &move);
        m_hears = false;
        list.setAutoScroll(false); // the wheel may have led elsewhere
        mark(m_box, marked);
        list.setAutoScroll(true);
        return true;
    }

    // Only who holds the button and goes to a choice means that one.
    bool opened(const QMouseEvent &release)
    {
        const std::optional<QPoint> from = std::exchange(m_opened, {});
        return from && (!m_click.hasExpired() || (release.globalPosition().toPoint() - *from).manhattanLength()
                                                     <= QApplication::startDragDistance());
    }

    QComboBox &m_box;
    std::optional<QPoint> m_opened; // where the mouse was; no button has been pressed since
    QDeadlineTimer m_click;
    bool m_hears = false;
};

} // namespace

ComboBox::ComboBox(QWidget *parent, const QString &name) : QComboBox(parent), Fluent<ComboBox>(this, parent, name)
{
    setMaxVisibleItems(15);
    setItemDelegate(new QStyledItemDelegate(this)); // which shows the row under the mouse
    view()->viewport()->setAttribute(Qt::WA_Hover);
    new OpenList(*this);
    connect(this, &QComboBox::currentIndexChanged, this, [this] { changed(); });
}

ComboBox &ComboBox::choices(const QList<Choice> &choices)
{
    const QSignalBlocker quiet(this);
    QComboBox::clear();
    for (const Choice &choice : choices) addItem(choice.text, choice.stored);
    setProperty("offered", count());
    setCurrentIndex(-1);
    return *this;
}

void ComboBox::setText(const QString &text) { setCurrentIndex(findText(text)); }

QVariant ComboBox::value() const { return currentIndex() < 0 ? QVariant() : currentData(); }

void ComboBox::setValue(const QVariant &value)
{
    int index = -1;
    for (int i = 0; i < count() && index < 0; ++i)
        if (!value.isNull() && itemData(i).toString() == value.toString()) index = i;
    if (index < 0 && !value.toString().isEmpty()) {
        addItem(value.toString(), value);
        index = count() - 1;
    }
    setCurrentIndex(index);
    forgetOthers(*this, boundColumn() ? m_dataset->oldValue(m_column) : QVariant());
}

int ComboBox::characters() const
{
    int longest = 4;
    for (int i = 0; i < count(); ++i) longest = std::max(longest, int(itemText(i).size()));
    return longest + 3;
}

void ComboBox::setWritable(bool on)
{
    if (m_writable == on) return;
    m_writable = on;
    freeze(*this, !on);
}

// Delete takes the choice back; the wheel scrolls the page, not the value.
void ComboBox::keyPressEvent(QKeyEvent *event)
{
    // With Ctrl: the next page.
    if (event->key() == Qt::Key_Tab || event->key() == Qt::Key_Backtab) return event->ignore();
    if (event->key() == Qt::Key_Backspace && takesLetterBack(*this)) return;
    if (event->key() == Qt::Key_Delete || event->key() == Qt::Key_Backspace) setCurrentIndex(-1);
    else if (!findsByLetter(*this, *event)) QComboBox::keyPressEvent(event);
}

void ComboBox::wheelEvent(QWheelEvent *event) { event->ignore(); }

void ComboBox::takeTyped()
{
    const QVariant row = property(typed);
    if (row.isValid() && row.toInt() != currentIndex()) choose(*this, row.toInt());
}
