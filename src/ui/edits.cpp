#include "ui/edits.h"

#include "base/clock.h"
#include "ui/icons.h"
#include "ui/style.h"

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

bool isNumeric(Column::Type type)
{
    return type == Column::Type::Integer || type == Column::Type::Money || type == Column::Type::Number;
}

} // namespace

// ---- Edit ---------------------------------------------------------------------------------------------------------

Edit::Edit(QWidget *parent, const QString &name) : Edit(parent, name, {}) {}

Edit::Edit(QWidget *parent, const QString &name, const Column &form)
    : QLineEdit(parent), Fluent<Edit>(this, parent, name), m_form(form)
{
    connect(this, &QLineEdit::textEdited, this, [this] { // comes before textChanged
        m_typing = true;
        arrange();
    });
    connect(this, &QLineEdit::textChanged, this, [this] {
        m_entered = !m_refreshing;
        changed();
        m_typing = false;
    });
}

Column Edit::form() const
{
    const Column *bound = boundColumn();
    if (!bound) return m_form;
    Column form = *bound;
    if (!m_form.displayFormat.isEmpty()) form.displayFormat = m_form.displayFormat;
    if (m_form.letters != Column::Case::Mixed) form.letters = m_form.letters;
    return form;
}

Mask Edit::maskFor(const QString &text) const
{
    const Column column = form();
    if (!m_mask.isNull()) return Mask(m_mask, text);
    if (column.type == Column::Type::Text) return Mask(column.editMask, text);
    if (column.type == Column::Type::Date) return Mask(QStringLiteral("99/99/9999"));
    if (column.type == Column::Type::Time)
        return Mask(column.displayFormat == u"hh:nn" ? QStringLiteral("99:99") : QStringLiteral("99:99:99"));
    return Mask();
}

QString Edit::shown(const QVariant &value) const
{
    const Column column = form();
    return column.type == Column::Type::Text ? maskFor(value.toString()).shown(value.toString()) : column.text(value);
}

QVariant Edit::value() const
{
    try {
        const Mask mask = maskFor(text());
        return form().convert(mask.isEmpty() || mask.keepsLiterals() ? text() : mask.typed(text()));
    } catch (const DatabaseError &) {
        return {};
    }
}

QString Edit::problem() const
{
    return !isEmpty() && form().type != Column::Type::Text && value().isNull()
               ? QStringLiteral("\"%1\" não é um valor válido.").arg(text())
               : QString();
}

// The cursor may still be in the field when the record is saved. What was there before is not asked about again, nor what
// code wrote into the row.
bool Edit::accepts()
{
    const bool typed = !dataset() || (m_entered && dataset()->isModified(column()));
    if (m_check && typed && isWritable() && !m_check(text())) return refuse(m_checkMessage, m_checkKind);
    return Control::accepts();
}

bool Edit::isEmpty() const { return text().trimmed().isEmpty(); }

void Edit::setValue(const QVariant &value) { setText(shown(form().convert(value))); }

void Edit::showValue(const QVariant &value)
{
    const Column column = form();
    if (column.type == Column::Type::Text && column.size > 0 && m_mask.isEmpty() && column.editMask.isEmpty()) setMaxLength(column.size);
    if (const QString now = shown(value); now != text()) setText(now);
}

int Edit::characters() const
{
    if (m_width > 0) return m_width;
    if (!m_mask.isEmpty()) return Mask(m_mask).width();
    if (m_form.size > 0) return m_form.size;
    if (boundColumn()) return Control::characters();
    if (isNumeric(m_form.type)) return 12;
    return maskFor({}).width();
}

void Edit::arrange()
{
    const Column column = form();
    int cursor = cursorPosition();
    QString now = text();
    if (column.letters == Column::Case::Upper) now = now.toUpper();
    if (column.letters == Column::Case::Lower) now = now.toLower();
    if (isNumeric(column.type)) {
        const auto foreign = [](QChar c) { return !c.isDigit() && c != u',' && c != u'.' && c != u'-'; };
        cursor -= int(std::count_if(now.begin(), now.begin() + cursor, foreign));
        now.removeIf(foreign);
    }
    if (const Mask mask = maskFor(now); !mask.isEmpty()) now = mask.shown(now, &cursor);
    if (now == text()) return;
    const QSignalBlocker quiet(this);
    setText(now);
    setCursorPosition(cursor);
}

void Edit::setWritable(bool on)
{
    // The cursor goes where one can type or search.
    setFocusPolicy(on || m_onSearch ? Qt::StrongFocus : Qt::ClickFocus);
    if (isReadOnly() == on) QLineEdit::setReadOnly(!on);
}

void Edit::focusOutEvent(QFocusEvent *event)
{
    QLineEdit::focusOutEvent(event);
    if (form().type == Column::Type::Text || isEmpty() || !problem().isEmpty()) return;
    const QSignalBlocker quiet(this); // the same value, neatly written
    setText(shown(value()));
}

void Edit::leave()
{
    if (m_check && isWritable() && !m_check(text())) refuse(m_checkMessage, m_checkKind);
    else Control::leave();
}

Edit &Edit::mask(const QString &mask)
{
    m_mask = mask.isNull() ? QStringLiteral("") : mask;
    const QSignalBlocker quiet(this);
    const Mask now(m_mask, text());
    setText(now.isEmpty() && boundColumn() ? dataset()->value(column()).toString() : now.shown(text()));
    return *this;
}

Edit &Edit::letters(Column::Case letters)
{
    m_form.letters = letters;
    return *this;
}

Edit &Edit::limit(int characters)
{
    m_form.size = characters;
    setMaxLength(characters);
    return *this;
}

Edit &Edit::password()
{
    setEchoMode(QLineEdit::Password);
    return *this;
}

Edit &Edit::check(std::function<bool(const QString &)> passes, const QString &message, Message::Kind kind)
{
    m_check = std::move(passes);
    m_checkMessage = message;
    m_checkKind = kind;
    return *this;
}

// ---- Numbers and times ---------------------------------------------------------------------------------------------

MoneyEdit::MoneyEdit(QWidget *parent, const QString &name) : Edit(parent, name, columnOf(Column::Type::Money, "#,0.00"))
{
    setAlignment(Qt::AlignRight);
}

MoneyEdit &MoneyEdit::places(int places)
{
    m_form.displayFormat = places > 0 ? QStringLiteral("#,0.") + QString(places, u'0') : QStringLiteral("#,0");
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

namespace {

const QChar bullet(0x2022);
const QString unchanged(8, bullet);

} // namespace

SecretEdit::SecretEdit(QWidget *parent, const QString &name) : Edit(parent, name)
{
    password();
    connect(this, &QLineEdit::textEdited, this, [this](QString typed) {
        if (typed.contains(bullet)) setText(typed.remove(bullet)); // one can't add to what one can't see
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
    calendar->setSelectedDate(date().isValid() ? date() : Clock::today());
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
    popup->move(mapToGlobal(QPoint(0, height() + 2)));
    popup->show();
    calendar->setFocus();
}

// ---- Memo ----------------------------------------------------------------------------------------------------------

Memo::Memo(QWidget *parent, const QString &name) : QPlainTextEdit(parent), Fluent<Memo>(this, parent, name)
{
    setTabChangesFocus(true);
    m_typing = true; // its text has no other form
    connect(this, &QPlainTextEdit::textChanged, this, [this] { changed(); });
}

void Memo::setWritable(bool on)
{
    if (QPlainTextEdit::isReadOnly() != on) return;
    QPlainTextEdit::setReadOnly(!on);
    setFocusPolicy(on ? Qt::StrongFocus : Qt::ClickFocus);
    setProperty("fixed", !on);
    Style::refresh(*this);
}

Memo &Memo::lines(int lines)
{
    m_lines = lines;
    return *this;
}

Memo &Memo::limit(int characters)
{
    m_limit = characters;
    return *this;
}

Memo &Memo::capitals()
{
    m_capitals = true;
    return *this;
}

QSize Memo::sizeHint() const
{
    const QFontMetrics metrics(font());
    return {metrics.averageCharWidth() * 40, metrics.lineSpacing() * m_lines + 14};
}

QSize Memo::minimumSizeHint() const { return {80, fontMetrics().lineSpacing() * std::min(m_lines, 2) + 14}; }

void Memo::keyPressEvent(QKeyEvent *event)
{
    const QString typed = event->text();
    const bool character = !typed.isEmpty() && typed[0].isPrint() && !(event->modifiers() & Qt::ControlModifier);
    if (character && m_limit > 0 && text().size() >= m_limit && !textCursor().hasSelection()) return;
    if (character && m_capitals && typed[0] >= u'a' && typed[0] <= u'z' && !isReadOnly()) return insertPlainText(typed.toUpper());
    QPlainTextEdit::keyPressEvent(event);
}
