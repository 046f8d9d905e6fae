// Fields in which one types.
#pragma once

#include "base/money.h"
#include "ui/control.h"
#include "ui/mask.h"

#include <QLineEdit>
#include <QPlainTextEdit>

class QAction;

// One line. What may be typed, and how it looks when one leaves it, goes by the column: text in capitals, a number,
// "1.234,50", "31/12/2026". Without a column it is text.
class Edit : public QLineEdit, public Fluent<Edit>
{
public:
    explicit Edit(QWidget *parent = nullptr, const QString &name = {});

    QVariant value() const override; // as it is stored; null when it is empty or can't be a value
    void setValue(const QVariant &value) override;
    bool isEmpty() const override;
    QString problem() const override;
    bool accepts() override;
    int characters() const override;
    int wholeWidth() const; // in pixels, of an amount, a date or a document number; 0 for a text, which may be cut

    // "99\.999\-999;0", see mask.h. It may change at any time.
    Edit &mask(const QString &mask);
    Edit &letters(Column::Case letters);
    Edit &capitals() { return letters(Column::Case::Upper); }
    Edit &limit(int characters);
    Edit &width(int characters)
    {
        m_width = characters;
        return *this;
    } // where the column doesn't tell
    using QLineEdit::width;
    Edit &password();
    Edit &noNegatives(); // of an amount or a number: a negative one is refused
    // Leaving it with a text that does not pass brings the cursor back with this message.
    Edit &check(std::function<bool(const QString &text)> passes, const QString &message,
                Message::Kind kind = Message::Kind::Warning);
    // One more entry of the menu that the right mouse button opens; without an action it is the field's search.
    Edit &inMenu(const QString &text, std::function<void()> action = {});

protected:
    Edit(QWidget *parent, const QString &name, const Column &form);

    Column form() const; // the bound column, or what the field is without one
    Mask maskFor(const QString &text) const;
    QString shown(const QVariant &value) const;
    QString masks() const;
    void arrange(); // gives what is being typed its form
    void overwrite(QChar key);
    void erase(QKeyEvent &event); // Backspace or Delete
    void showValue(const QVariant &value) override;
    void setWritable(bool on) override;
    void leave() override;
    void keyPressEvent(QKeyEvent *event) override;
    void focusInEvent(QFocusEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;
    void showEvent(QShowEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;

    Column m_form;
    int m_width = 0;
    bool m_entered = false;   // here, not through the dataset
    bool m_untouched = false; // since the cursor has come, or the program has written what stands here
    bool m_noNegatives = false;
    QString m_mask;
    QString m_before; // what Ctrl+Z brings back
    std::function<bool(const QString &)> m_check;
    QString m_checkMessage;
    Message::Kind m_checkKind = Message::Kind::Warning;
    QList<std::pair<QString, std::function<void()>>> m_inMenu;
};

// An amount, "1.234,50". Empty is null.
class MoneyEdit : public Edit
{
public:
    explicit MoneyEdit(QWidget *parent = nullptr, const QString &name = {});
    MoneyEdit &places(int places);
    MoneyEdit &total(); // what it all comes to: stands out
    Money money() const { return value().value<Money>(); }
    void setMoney(Money amount) { setValue(QVariant::fromValue(amount)); }
};

// A credential. What is stored is never shown, only that there is one; typing replaces it.
class SecretEdit : public Edit
{
public:
    explicit SecretEdit(QWidget *parent = nullptr, const QString &name = {});
    QVariant value() const override;

protected:
    void showValue(const QVariant &value) override;
    QVariant m_stored;
};

// A whole number.
class NumberEdit : public Edit
{
public:
    explicit NumberEdit(QWidget *parent = nullptr, const QString &name = {});
    qint64 number() const { return value().toLongLong(); }
};

// dd/mm/yyyy, with a calendar; "1/10/26" and "26/12" will do. May be empty.
class DateEdit : public Edit
{
public:
    explicit DateEdit(QWidget *parent = nullptr, const QString &name = {});
    QDate date() const { return value().toDate(); }
    void setDate(QDate date) { setValue(date); }
    void showCalendar();

protected:
    void setWritable(bool on) override;
    QAction *m_calendar;
};

// hh:mm. May be empty.
class TimeEdit : public Edit
{
public:
    explicit TimeEdit(QWidget *parent = nullptr, const QString &name = {});
    QTime time() const { return value().toTime(); }
};

// Several lines. Enter goes on to the next field; Ctrl+Enter and Shift+Enter break the line.
class Memo : public QPlainTextEdit, public Fluent<Memo>
{
public:
    explicit Memo(QWidget *parent = nullptr, const QString &name = {});

    QString text() const { return toPlainText(); }
    void setText(const QString &text) { setPlainText(text); }
    QVariant value() const override { return text(); }
    void setValue(const QVariant &value) override { setPlainText(value.toString()); }
    QString problem() const override;
    int characters() const override { return 0; }
    Memo &lines(int lines); // its height where there is room
    Memo &limit(int characters);
    Memo &capitals(); // a typed a-z becomes A-Z

protected:
    void setWritable(bool on) override;
    void keyPressEvent(QKeyEvent *event) override;
    void insertFromMimeData(const QMimeData *source) override;
    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;
    int m_lines = 3, m_limit = 0;
    bool m_capitals = false;
};
