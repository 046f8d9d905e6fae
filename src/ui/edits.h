// Fields in which one types.
#pragma once

#include "base/money.h"
#include "ui/control.h"

#include <QLineEdit>
#include <QPlainTextEdit>

// One line of text. Columns in capitals are typed in capitals.
class Edit : public QLineEdit, public Fluent<Edit>
{
public:
    explicit Edit(QWidget *parent = nullptr, const QString &name = {});

    QVariant value() const override; // what is stored: without the mask's literals after ";0"
    void setValue(const QVariant &value) override;
    bool isEmpty() const override;
    int characters() const override;

    // "99\.999\-999;0": 9 is a digit, \ quotes a literal, ;0 keeps only what was typed. It may change at any time.
    Edit &mask(const QString &mask);
    // A mask that goes by the characters typed so far: CPF or CNPJ.
    Edit &maskBy(std::function<QString(const QString &typed)> mask);
    Edit &letters(Column::Case letters);
    Edit &password();
    Edit &width(int characters) { m_characters = characters; return *this; }
    // Leaving it with a text that does not pass brings the cursor back with this message.
    Edit &check(std::function<bool(const QString &text)> passes, const QString &message,
                Message::Kind kind = Message::Kind::Warning);

protected:
    void setWritable(bool on) override { QLineEdit::setReadOnly(!on); }
    virtual void arrange(); // what was typed takes its form
    void keyPressEvent(QKeyEvent *event) override;
    void focusInEvent(QFocusEvent *event) override;

    QString m_mask;
    std::function<QString(const QString &)> m_maskBy;
    Column::Case m_letters = Column::Case::Mixed;
    int m_characters = 0;
};

// An amount, "1.234,50". Empty is null.
class MoneyEdit : public Edit
{
public:
    explicit MoneyEdit(QWidget *parent = nullptr, const QString &name = {});
    MoneyEdit &places(int places) { m_places = places; return *this; }

    Money money() const;
    void setMoney(Money amount) { setValue(QVariant::fromValue(amount)); }
    QVariant value() const override;
    void setValue(const QVariant &value) override;
    int characters() const override { return 12; }

protected:
    void arrange() override;
    int m_places = 2;
};

// A whole number.
class NumberEdit : public Edit
{
public:
    explicit NumberEdit(QWidget *parent = nullptr, const QString &name = {});
    qint64 number() const { return value().toLongLong(); }
    QVariant value() const override;
    void setValue(const QVariant &value) override;
    int characters() const override { return 8; }
};

// dd/mm/yyyy, with a calendar. May be empty.
class DateEdit : public Edit
{
public:
    explicit DateEdit(QWidget *parent = nullptr, const QString &name = {});
    QDate date() const { return value().toDate(); }
    void setDate(QDate date) { setValue(date); }
    QVariant value() const override;
    void setValue(const QVariant &value) override;
    int characters() const override { return 10; }
    void showCalendar();

protected:
    void arrange() override;
    void setWritable(bool on) override;
    QAction *m_calendar;
};

// hh:mm. May be empty.
class TimeEdit : public Edit
{
public:
    explicit TimeEdit(QWidget *parent = nullptr, const QString &name = {});
    QTime time() const { return value().toTime(); }
    QVariant value() const override;
    void setValue(const QVariant &value) override;
    int characters() const override { return 5; }
};

// Several lines.
class Memo : public QPlainTextEdit, public Fluent<Memo>
{
public:
    explicit Memo(QWidget *parent = nullptr, const QString &name = {});

    QString text() const { return toPlainText(); }
    void setText(const QString &text) { setPlainText(text); }
    QVariant value() const override;
    void setValue(const QVariant &value) override;
    Memo &lines(int lines); // its least height
    Memo &limit(int characters) { m_limit = characters; return *this; }
    Memo &capitals() { m_capitals = true; return *this; } // a typed a-z becomes A-Z

protected:
    void setWritable(bool on) override { QPlainTextEdit::setReadOnly(!on); }
    void keyPressEvent(QKeyEvent *event) override;
    QSize sizeHint() const override;
    int m_lines = 3, m_limit = 0;
    bool m_capitals = false;
};
