// Lines and memos of any column. The lines for amounts, numbers, times, secrets and dates are in editkinds.cpp.
#include "ui/edits.h"

#include "base/ansi.h"
#include "base/clock.h"
#include "data/format.h"
#include "data/query.h"
#include "ui/errors.h"
#include "ui/keyboard.h"
#include "ui/style.h"

#include <QApplication>
#include <QClipboard>
#include <QKeyEvent>
#include <QMenu>
#include <QMimeData>
#include <QRegularExpression>
#include <QTimer>

namespace {

bool isNumeric(Column::Type type)
{
    return type == Column::Type::Integer || type == Column::Type::Money || type == Column::Type::Number;
}

bool isMoment(Column::Type type)
{
    return type == Column::Type::Date || type == Column::Type::Time || type == Column::Type::DateTime;
}

// With the current year where none was typed.
QString withYear(const QString &text)
{
    static const QRegularExpression dayAndMonth(QStringLiteral(R"(^(\d\d/\d\d)/?$)"));
    return QString(text).replace(dayAndMonth, QStringLiteral("\\1/%1").arg(Clock::today().year()));
}

// Columns read more than a person can mean: a year 202, single minutes.
bool isPlausibleMoment(const QString &text)
{
    static const QString date = QStringLiteral(R"(\d\d/\d\d/(\d\d|(19|[2-9]\d)\d\d))"),
                         time = QStringLiteral(R"(([01]\d|2[0-3]):[0-5]\d(:([0-5]\d)?)?)");
    static const QRegularExpression moment(QStringLiteral("^(%1( (%2)?)?|%2)$").arg(date, time));
    return moment.match(text).hasMatch();
}

// The cell of a spreadsheet brings its line break along, a web page its tabs.
QString withoutBreaks(const QString &text)
{
    static const QRegularExpression outside(QStringLiteral("^[\\x01-\\x1F]+|[\\x01-\\x1F]+$")),
        between(QStringLiteral("[\\x01-\\x1F]+"));
    return QString(text).remove(outside).replace(between, QStringLiteral(" "));
}

// What a field of one line takes.
QString cleanedLine(const QString &text) { return withoutBreaks(Ansi::plain(text)); }

// Said at the field, before the database refuses the whole record.
QString unstorable(const Control &field, Column column)
{
    if (!qobject_cast<const Query *>(field.dataset())) return {};
    column.label = field.labelText();
    return column.refusal(field.value());
}

// Rounded, a slip such as 1.2345 for 1.234,5 would be taken for another amount.
QString tooManyDecimals(const Column &column, const QString &text)
{
    if (column.type != Column::Type::Money || column.scale == 0) return {};
    static const QRegularExpression noughts(QStringLiteral("0+$"));
    const QString decimals = Money::typedToPlain(text).value_or(QString()).section(u'.', 1).remove(noughts);
    if (decimals.size() <= column.scale) return {};
    return QStringLiteral("\"%1\" tem %2 casas decimais, e só cabem %3.")
        .arg(text)
        .arg(decimals.size())
        .arg(column.scale);
}

// What a number doesn't have goes: "R$ 12,50".
bool isForeign(QChar c) { return !c.isDigit() && c != u',' && c != u'.' && c != u'-'; }

// Pasted "2 x 12,50" is no 212,50, nor are two cells of a spreadsheet one number. They stay, to be refused.
bool areSeveralNumbers(const QString &text)
{
    static const QRegularExpression apart(QStringLiteral("\\d\\D*[^\\d ,.-]\\D*\\d"));
    return apart.match(text).hasMatch();
}

// What was there before is not asked about again, nor what code wrote into the row.
bool isTyped(const Control &field, bool entered)
{
    return !field.dataset() || (entered && field.dataset()->isModified(field.column()));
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
        m_untouched = m_untouched || !m_typing;
        if (!m_typing && isVisible() && window()->focusWidget() != this) setCursorPosition(0);
        changed();
        m_typing = false;
    });
    // Typing just ends where the field is full. Of a text that was pasted nobody would see that its end is missing.
    connect(this, &QLineEdit::inputRejected, this, [this] {
        const auto partly = connect(
            this, &QLineEdit::textEdited, this,
            [this] {
                if (text().contains(cleanedLine(QApplication::clipboard()->text()).trimmed(), Qt::CaseInsensitive))
                    return;
                const QString words =
                    QStringLiteral("Aqui só cabem %1 caracteres: o fim do texto colado ficou de fora.");
                QTimer::singleShot(0, this, [this, words] { refuse(words.arg(maxLength())); });
            },
            Qt::SingleShotConnection);
        QTimer::singleShot(0, this, [partly] { disconnect(partly); });
    });
}

Column Edit::form() const
{
    const Column *bound = boundColumn();
    if (!bound) return m_form;
    Column form = *bound;
    if (!m_form.displayFormat.isEmpty()) form.displayFormat = m_form.displayFormat;
    if (m_form.letters != Column::Case::Mixed) form.letters = m_form.letters;
    if (m_form.scale > 0) form.scale = form.scale > 0 ? std::min(form.scale, m_form.scale) : m_form.scale;
    return form;
}

QString Edit::masks() const
{
    if (!m_mask.isNull()) return m_mask;
    const Column column = form();
    const QString date = QStringLiteral("99/99/9999"), &format = column.displayFormat;
    const QString time = format.endsWith(u"hh:nn") ? QStringLiteral("99:99") : QStringLiteral("99:99:99");
    switch (column.type) {
    case Column::Type::Text: return column.editMask;
    case Column::Type::Date: return date;
    case Column::Type::Time: return time;
    case Column::Type::DateTime: return format.isEmpty() || format.contains(u'h') ? date + u' ' + time : date;
    default: return {};
    }
}

Mask Edit::maskFor(const QString &text) const { return Mask(masks(), text); }

QString Edit::shown(const QVariant &value) const
{
    const Column column = form();
    return column.type == Column::Type::Text ? maskFor(value.toString()).shown(value.toString()) : column.text(value);
}

QVariant Edit::value() const
{
    const Column column = form();
    const Mask mask = maskFor(text());
    QString plain = mask.keepsLiterals() ? mask.finished(text()) : mask.typed(text());
    if (isMoment(column.type) && m_entered) {
        plain = withYear(plain);
        if (!isPlausibleMoment(plain)) return {};
    }
    try {
        return column.convert(plain);
    } catch (const DatabaseError &) {
        return {};
    }
}

// What was stored long ago may be anything, and stays so until somebody touches it.
QString Edit::problem() const
{
    if (isEmpty()) return {};
    const Column::Type type = form().type;
    const bool isText = type == Column::Type::Text || type == Column::Type::Memo;
    if ((!isText && value().isNull()) || (m_entered && !maskFor(text()).fits(text())))
        return QStringLiteral("\"%1\" não é um valor válido.").arg(text());
    if (!m_entered || echoMode() != Normal) return {};
    if (m_noNegatives && shown(value()).contains(u'-')) return QStringLiteral("O valor não pode ser negativo.");
    return isText ? unstorable(*this, form()) : tooManyDecimals(form(), text());
}

// The cursor may still be in the field when the record is saved.
bool Edit::accepts()
{
    if (m_check && isWritable() && isTyped(*this, m_entered) && !m_check(text()))
        return refuse(m_checkMessage, m_checkKind);
    return Control::accepts();
}

bool Edit::isEmpty() const { return text().trimmed().isEmpty(); }

void Edit::setValue(const QVariant &value) { refill(*this, shown(form().convert(value))); }

void Edit::showValue(const QVariant &value)
{
    const Column column = form();
    if (column.type == Column::Type::Money || column.type == Column::Type::Number) setAlignment(Qt::AlignRight);
    const bool asTyped = m_mask.isEmpty() && column.editMask.isEmpty() && column.digits == Column::Digits::AsTyped;
    if (column.type == Column::Type::Text && column.size > 0 && asTyped) {
        const int own = std::max(m_form.size, int(value.toString().size())); // what is stored is shown whole
        const int most = m_form.size > 0 ? std::min(own, column.size) : column.size;
        if (most != maxLength()) setMaxLength(most); // it sets the text anew, with the cursor at its end
    }
    if (const QString now = shown(value); now != text()) refill(*this, m_before = now);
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

int Edit::wholeWidth() const
{
    const Column column = form();
    QString sample;
    for (const QString &mask : masks().split(u'|'))
        if (const Mask one(mask); one.width() > sample.size()) sample = one.sample();
    if (column.type == Column::Type::Integer) sample = QString(m_width > 0 ? m_width : 7, u'0');
    else if (isNumeric(column.type)) sample = m_width > 0 ? QString(m_width, u'0') : QStringLiteral("0.000.000,00");
    if (sample.isEmpty()) return 0;
    constexpr int frame = 22, icon = 22;
    ensurePolished(); // a total has larger figures
    return fontMetrics().horizontalAdvance(sample) + frame + icon * int(actions().size());
}

void Edit::arrange()
{
    const Column column = form();
    const bool isSecret = echoMode() != Normal && column.letters == Column::Case::Mixed; // its own signs all count
    const auto cleaned = isSecret ? withoutBreaks : cleanedLine;
    int cursor = int(cleaned(text().left(cursorPosition())).size());
    QString now = cleaned(text());
    if (column.letters == Column::Case::Upper) now = now.toUpper();
    if (column.letters == Column::Case::Lower) now = now.toLower();
    if (isNumeric(column.type) && !areSeveralNumbers(Ansi::plain(text()))) {
        // The program's own points would stand in wrong places: 1.234,50 without its 2 is no 1.34,50.
        const bool corrected = property("corrected").toBool();
        const auto goes = [corrected](QChar c) { return isForeign(c) || (corrected && c == u'.'); };
        cursor -= int(std::count_if(now.begin(), now.begin() + cursor, goes));
        now.removeIf(goes);
    }
    if (const Mask mask = maskFor(now); !mask.isEmpty()) now = mask.shown(now, &cursor);
    if (now == text()) return;
    const QSignalBlocker quiet(this);
    setText(now);
    setModified(true);
    setCursorPosition(cursor);
}

void Edit::setWritable(bool on)
{
    // The cursor goes where one can type, or search for what is written.
    const bool searches = m_onSearch && m_dataset && m_dataset->isEditing();
    setFocusPolicy(on || searches ? Qt::StrongFocus : Qt::ClickFocus);
    if (isReadOnly() == on) QLineEdit::setReadOnly(!on);
}

// Where a mask is full, a key takes the place of what stands at the cursor.
void Edit::overwrite(QChar key)
{
    const QString now = text(), longer = QString(now).insert(cursorPosition(), key);
    Mask::Range range{cursorPosition(), 0};
    if (const Mask mask = maskFor(now); mask.hasGroups()) {
        range = mask.replacedBy(key, now, range.from);
    } else if (mask.fits(now) && !maskFor(longer).fits(longer)) {
        while (range.from < now.size() && !now[range.from].isLetterOrNumber()) ++range.from;
        range.length = range.from < now.size();
    }
    if (range.length > 0) setSelection(range.from, range.length);
    else setCursorPosition(range.from);
}

void Edit::keyPressEvent(QKeyEvent *event)
{
    m_untouched = false;
    if (isReadOnly()) return QLineEdit::keyPressEvent(event);
    // The toolkit's own history ends wherever a key is given another form.
    if (event->matches(QKeySequence::Undo) || event->matches(QKeySequence::Redo))
        return setText(std::exchange(m_before, text()));
    // The cursor of a selected text stands before it, so that its beginning is in sight.
    if (event->matches(QKeySequence::MoveToNextChar) && hasSelectedText()) return setCursorPosition(selectionEnd());
    const bool writes = isCharacter(*event);
    if (writes && isNumeric(form().type) && isForeign(event->text()[0])) return; // it would clear what is selected
    const bool bringsPoints = event->text() == u"." || event->matches(QKeySequence::Paste);
    setProperty("corrected", !isModified() && selectedText() != text() && !bringsPoints);
    if (writes && !hasSelectedText()) overwrite(event->text()[0]);
    const bool erases = event->key() == Qt::Key_Backspace || event->key() == Qt::Key_Delete;
    erases ? erase(*event) : QLineEdit::keyPressEvent(event);
    setProperty("corrected", false);
}

// One takes back digits. The points and strokes between them are the program's.
void Edit::erase(QKeyEvent &event)
{
    const QString before = text();
    const bool back = event.key() == Qt::Key_Backspace;
    const auto pass = [&] { back ? cursorBackward(false) : cursorForward(false); };
    const bool isAtPoint = !hasSelectedText() && before.mid(cursorPosition() - back, 1) == u".";
    if (isAtPoint && isNumeric(form().type) && property("corrected").toBool()) pass();
    QLineEdit::keyPressEvent(&event);
    if (text() == before) { // the mask has put it back
        if (back && cursorPosition() > 0) QLineEdit::keyPressEvent(&event);
        else if (!back) cursorForward(false);
    }
    // The separator that a date's digit has brought goes with it.
    const QString now = text();
    if (back && !now.isEmpty() && !now.back().isDigit() && before.startsWith(now)
        && maskFor(before).shown(now.chopped(1) + before.mid(now.size())) == before)
        backspace();
}

void Edit::focusInEvent(QFocusEvent *event)
{
    QLineEdit::focusInEvent(event);
    if (event->reason() == Qt::ActiveWindowFocusReason || event->reason() == Qt::PopupFocusReason) return;
    m_untouched = true;
    if (problem().isEmpty()) m_before = text();
    if (hasSelectedText()) selectWhole(*this);
}

void Edit::focusOutEvent(QFocusEvent *event)
{
    QLineEdit::focusOutEvent(event);
    if (event->reason() == Qt::ActiveWindowFocusReason || event->reason() == Qt::PopupFocusReason)
        return;                       // will be back
    const QSignalBlocker quiet(this); // the same value, neatly written
    const Column column = form();
    const bool hasForm =
        column.type != Column::Type::Text || column.digits != Column::Digits::AsTyped || maskFor(text()).hasGroups();
    if (hasForm && m_entered && !isEmpty() && problem().isEmpty()) {
        const QVariant typed = value();
        setText(shown(typed));
        if (isNumeric(column.type) && value() != typed) setText(Format::number(typed, "#,0.00######")); // 0,125 kg
    }
    setCursorPosition(0);
}

// The first click into a number takes it whole, as Enter does, also where the program has put the cursor: 150 typed
// before the zero of 0,00 would be 1.500,00. The next one says where to correct it.
void Edit::mouseReleaseEvent(QMouseEvent *event)
{
    QLineEdit::mouseReleaseEvent(event);
    if (std::exchange(m_untouched, false) && wholeWidth() > 0 && !hasSelectedText()) selectWhole(*this);
}

void Edit::contextMenuEvent(QContextMenuEvent *event)
{
    QMenu *menu = createStandardContextMenu();
    menu->setAttribute(Qt::WA_DeleteOnClose);
    if (!m_inMenu.isEmpty()) menu->addSeparator();
    for (const auto &[text, action] : std::as_const(m_inMenu))
        menu->addAction(text, this, [this, does = action ? action : m_onSearch] { Errors::guard(this, does); })
            ->setEnabled(action || isWritable());
    menu->popup(event->globalPos());
}

void Edit::showEvent(QShowEvent *event)
{
    QLineEdit::showEvent(event);
    if (window()->focusWidget() != this) setCursorPosition(0);
}

void Edit::leave()
{
    if (m_check && isWritable() && isTyped(*this, m_entered) && !m_check(text())) refuse(m_checkMessage, m_checkKind);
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

Edit &Edit::noNegatives()
{
    m_noNegatives = true;
    return *this;
}

Edit &Edit::check(std::function<bool(const QString &)> passes, const QString &message, Message::Kind kind)
{
    m_check = std::move(passes);
    m_checkMessage = message;
    m_checkKind = kind;
    return *this;
}

Edit &Edit::inMenu(const QString &text, std::function<void()> action)
{
    m_inMenu.append({text, std::move(action)});
    return *this;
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

QString Memo::problem() const
{
    if (m_limit > 0 && document()->isModified() && text().size() > m_limit)
        return QStringLiteral("O texto tem %1 caracteres e o campo só guarda %2.").arg(text().size()).arg(m_limit);
    return boundColumn() ? unstorable(*this, *boundColumn()) : QString();
}

void Memo::keyPressEvent(QKeyEvent *event)
{
    const bool breaks = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (isReadOnly() || !(breaks || isCharacter(*event))) return QPlainTextEdit::keyPressEvent(event);
    if (m_limit > 0 && text().size() >= m_limit && !textCursor().hasSelection()) return;
    const QChar typed = breaks ? QChar(u'\n') : event->text()[0];
    insertPlainText(m_capitals && typed >= u'a' && typed <= u'z' ? typed.toUpper() : typed);
    ensureCursorVisible();
}

void Memo::insertFromMimeData(const QMimeData *source)
{
    if (!isReadOnly()) insertPlainText(Ansi::plain(source->text()));
}
