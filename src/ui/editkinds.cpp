// The lines that take one kind of value.
#include "ui/edits.h"

#include "base/clock.h"
#include "ui/icons.h"
#include "ui/keyboard.h"
#include "ui/popup.h"

#include <QAbstractButton>
#include <QAction>
#include <QCalendarWidget>
#include <QCoreApplication>
#include <QKeyEvent>
#include <QShortcut>
#include <QVBoxLayout>

namespace {

Column columnOf(Column::Type type, const QString &displayFormat = {})
{
    Column column;
    column.type = type;
    column.displayFormat = displayFormat;
    return column;
}

const QChar bullet(0x2022);
const QString unchanged(8, bullet);

// A key that is for the window, such as the one that saves, gets there with the day that was moved to.
class Calendar : public QFrame
{
public:
    using QFrame::QFrame;
    std::function<void()> take;

protected:
    void keyPressEvent(QKeyEvent *event) override
    {
        if (!isForWindow(*event)) return QFrame::keyPressEvent(event);
        take();
        QCoreApplication::sendEvent(parentWidget(), event);
    }
};

} // namespace

// ---- Numbers and times ---------------------------------------------------------------------------------------------

MoneyEdit::MoneyEdit(QWidget *parent, const QString &name) : Edit(parent, name, columnOf(Column::Type::Money))
{
    setAlignment(Qt::AlignRight);
    places(2);
}

// Cents are always shown, smaller parts where there are any.
MoneyEdit &MoneyEdit::places(int places)
{
    m_form.scale = places;
    m_form.displayFormat = places == 0 ? QStringLiteral("#,0") : QStringLiteral("#,0.00") + QString(places - 2, u'#');
    return *this;
}

MoneyEdit &MoneyEdit::total()
{
    setProperty("role", "total");
    return *this;
}

NumberEdit::NumberEdit(QWidget *parent, const QString &name) : Edit(parent, name, columnOf(Column::Type::Integer)) {}

TimeEdit::TimeEdit(QWidget *parent, const QString &name) : Edit(parent, name, columnOf(Column::Type::Time, "hh:nn")) {}

// ---- SecretEdit ----------------------------------------------------------------------------------------------------

SecretEdit::SecretEdit(QWidget *parent, const QString &name) : Edit(parent, name)
{
    password();
    connect(this, &QLineEdit::textEdited, this, [this] {
        if (text().contains(bullet)) setText(text().remove(bullet)); // one can't add to what one can't see
    });
}

QVariant SecretEdit::value() const { return text() == unchanged ? m_stored : Edit::value(); }

void SecretEdit::showValue(const QVariant &value)
{
    m_stored = value;
    setText(value.toString().isEmpty() ? QString() : unchanged);
}

// ---- DateEdit ------------------------------------------------------------------------------------------------------

DateEdit::DateEdit(QWidget *parent, const QString &name)
    : Edit(parent, name, columnOf(Column::Type::Date, "dd/mm/yyyy")),
      m_calendar(addAction(Icon("calendario"), QLineEdit::TrailingPosition))
{
    m_calendar->setToolTip(QStringLiteral("Calendário"));
    m_calendar->setShortcut(Qt::ALT | Qt::Key_Down); // as every list opens
    m_calendar->setShortcutContext(Qt::WidgetShortcut);
    connect(m_calendar, &QAction::triggered, this, [this] { showCalendar(); });
}

DateEdit &DateEdit::since(DateEdit &beginning)
{
    m_beginning = &beginning;
    beginning.m_begins = true;
    return *this;
}

void DateEdit::setWritable(bool on)
{
    Edit::setWritable(on);
    m_calendar->setVisible(on);
}

void DateEdit::showCalendar()
{
    auto *popup = new Calendar(this, Qt::Popup);
    popup->setAttribute(Qt::WA_DeleteOnClose);
    auto *calendar = new QCalendarWidget(popup);
    calendar->setLocale(QLocale(QLocale::Portuguese, QLocale::Brazil));
    calendar->setVerticalHeaderFormat(QCalendarWidget::NoVerticalHeader);
    calendar->setSelectedDate(date().isValid() ? date() : Clock::today());
    for (auto *month : calendar->findChildren<QAbstractButton *>()) month->setAutoRepeat(false); // a slow click is one
    calendar->setMinimumHeight(calendar->sizeHint().height() + fontMetrics().height()); // or the last week is cut
    auto *layout = new QVBoxLayout(popup);
    layout->setContentsMargins(1, 1, 1, 1);
    layout->addWidget(calendar);
    const auto choose = [this, popup](QDate day) {
        setDate(day);
        emit textEdited(text()); // also where that day stood there already: it is meant now, as a typed one
        m_typing = false;
        popup->close();
        setFocus();
    };
    // Also after Esc; typed into, the date would keep its year.
    connect(popup, &QObject::destroyed, this, [this] {
        if (hasFocus() && !isModified()) selectWhole(*this); // nobody types already
    });
    connect(calendar, &QCalendarWidget::clicked, popup, choose);
    connect(calendar, &QCalendarWidget::activated, popup, choose);
    const auto takeMoved = [this, popup, calendar, shown = calendar->selectedDate()] {
        if (calendar->selectedDate() != shown) setDate(calendar->selectedDate());
        popup->close();
        setFocus();
    };
    // Tab goes on with the day that was moved to: a calendar that stays takes what is typed for the next field.
    for (const QKeySequence &tab : {QKeySequence(Qt::Key_Tab), QKeySequence(Qt::SHIFT | Qt::Key_Tab)})
        connect(new QShortcut(tab, popup), &QShortcut::activated, popup,
                [this, takeMoved, next = tab == QKeySequence(Qt::Key_Tab)] {
                    takeMoved();
                    next ? focusNextChild() : focusPreviousChild();
                });
    popup->take = takeMoved;
    // Who types a date means the field; the calendar made 25/11/-4714 of 2501.
    for (int digit = Qt::Key_0; digit <= Qt::Key_9; ++digit)
        connect(new QShortcut(digit, popup), &QShortcut::activated, popup, [this, popup, digit] {
            popup->close();
            setFocus();
            selectWhole(*this);
            QKeyEvent key(QEvent::KeyPress, digit, {}, QChar(digit));
            QCoreApplication::sendEvent(this, &key);
        });
    popup->adjustSize();
    popUp(*popup, *this);
    calendar->setFocus();
}
