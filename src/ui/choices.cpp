#include "ui/choices.h"

#include "ui/style.h"

#include <QAbstractItemView>
#include <QBoxLayout>
#include <QCoreApplication>
#include <QKeyEvent>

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

// Tab takes what is marked in the open list, as Enter does, and goes on: a list that stays gets what is typed for the
// next field. Enter, Escape and F4 close that list alone: the toolkit would do so before the key gets to the window.
class OpenList : public QObject
{
public:
    explicit OpenList(QComboBox &box) : QObject(&box), m_box(box) { box.view()->installEventFilter(this); }

    bool eventFilter(QObject *, QEvent *event) override
    {
        if (event->type() == QEvent::ShortcutOverride) return true;
        if (event->type() != QEvent::KeyPress) return false;
        const auto &press = *static_cast<QKeyEvent *>(event);
        const int key = press.key();
        QAbstractItemView &list = *m_box.view();
        const int marked = list.selectionModel()->hasSelection() ? list.currentIndex().row() : -1;
        const bool goesOn = key == Qt::Key_Tab || key == Qt::Key_Backtab;
        const bool takes = goesOn || key == Qt::Key_Return || key == Qt::Key_Enter;
        if (takes || key == Qt::Key_Escape || key == Qt::Key_F4) {
            m_box.hidePopup();
            if (takes && marked >= 0) {
                m_box.setCurrentIndex(marked);
                emit m_box.activated(marked);
            }
            if (goesOn) QCoreApplication::sendEvent(&m_box, event);
            return true;
        }
        if (key != Qt::Key_Down || marked >= 0) return false;
        list.setCurrentIndex(m_box.model()->index(0, m_box.modelColumn())); // the toolkit stands there already, unseen
        return true;
    }

private:
    QComboBox &m_box;
};

} // namespace

ComboBox::ComboBox(QWidget *parent, const QString &name) : QComboBox(parent), Fluent<ComboBox>(this, parent, name)
{
    setMaxVisibleItems(15);
    setFocusPolicy(Qt::StrongFocus); // the wheel, too, takes the cursor by default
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
    if (event->key() == Qt::Key_Delete || event->key() == Qt::Key_Backspace) setCurrentIndex(-1);
    else QComboBox::keyPressEvent(event);
}

void ComboBox::wheelEvent(QWheelEvent *event) { event->ignore(); }
