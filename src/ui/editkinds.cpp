// The lines that take one kind of value.
#include "ui/edits.h"

#include "base/clock.h"
#include "ui/icons.h"
#include "ui/popup.h"

#include <QAction>
#include <QCalendarWidget>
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

void DateEdit::setWritable(bool on)
{
    Edit::setWritable(on);
    m_calendar->setVisible(on);
}

void DateEdit::showCalendar()
{
    auto *popup = new QFrame(this, Qt::Popup);
    popup->setAttribute(Qt::WA_DeleteOnClose);
    auto *calendar = new QCalendarWidget(popup);
    calendar->setLocale(QLocale(QLocale::Portuguese, QLocale::Brazil));
    calendar->setVerticalHeaderFormat(QCalendarWidget::NoVerticalHeader);
    calendar->setDateEditEnabled(false); // 2501 would be 25/11/-4714
    calendar->setSelectedDate(date().isValid() ? date() : Clock::today());
    calendar->setMinimumHeight(calendar->sizeHint().height() + fontMetrics().height()); // or the last week is cut
    auto *layout = new QVBoxLayout(popup);
    layout->setContentsMargins(1, 1, 1, 1);
    layout->addWidget(calendar);
    const auto choose = [this, popup](QDate day) {
        setDate(day);
        popup->close();
        setFocus();
    };
    connect(calendar, &QCalendarWidget::clicked, popup, choose);
    connect(calendar, &QCalendarWidget::activated, popup, choose);
    popup->adjustSize();
    popUp(*popup, *this);
    calendar->setFocus();
}
