// Fields in which one chooses.
#pragma once

#include "ui/control.h"

#include <QCheckBox>
#include <QComboBox>
#include <QRadioButton>

// Yes or no; a column holds 'T' or 'F'.
class CheckBox : public QCheckBox, public Fluent<CheckBox>
{
public:
    explicit CheckBox(QWidget *parent = nullptr, const QString &name = {});
    CheckBox &says(const QString &text)
    {
        setText(text);
        return *this;
    }
    QVariant value() const override { return QString(isChecked() ? u'T' : u'F'); }
    void setValue(const QVariant &value) override;
    bool isEmpty() const override { return false; }

protected:
    void setWritable(bool on) override;
};

// One of several that exclude one another on the same page.
class RadioButton : public QRadioButton, public Fluent<RadioButton>
{
public:
    explicit RadioButton(QWidget *parent = nullptr, const QString &name = {});
    RadioButton &says(const QString &text)
    {
        setText(text);
        return *this;
    }
    bool isEmpty() const override { return false; }

protected:
    void keyPressEvent(QKeyEvent *event) override;
};

// What the user reads and what is stored: {"Cliente", "C"}. One text alone is both.
struct Choice
{
    Choice(const char *text) : Choice(QString::fromUtf8(text)) {}
    Choice(const QString &text) : text(text), stored(text) {}
    template <class Text> Choice(const Text &text, const QVariant &stored) : text(text), stored(stored) {}
    QString text;
    QVariant stored;
};

// A few choices, all in sight.
class RadioGroup : public QWidget, public Fluent<RadioGroup>
{
public:
    explicit RadioGroup(QWidget *parent = nullptr, const QString &name = {});
    RadioGroup &choices(const QList<Choice> &choices);
    RadioGroup &inColumn(); // one below the other
    int index() const;      // -1: none
    void setIndex(int index);
    QRadioButton *button(int index) const { return m_buttons.value(index); }
    QVariant value() const override;
    void setValue(const QVariant &value) override;
    int characters() const override { return 0; }

protected:
    void setWritable(bool on) override;

private:
    QList<Choice> m_choices;
    QList<QRadioButton *> m_buttons;
};

// A list of fixed choices. A stored value that is not among them is shown all the same.
class ComboBox : public QComboBox, public Fluent<ComboBox>
{
public:
    explicit ComboBox(QWidget *parent = nullptr, const QString &name = {});
    ComboBox &choices(const QList<Choice> &choices);
    QString text() const { return currentText(); }
    void setText(const QString &text); // by what the user reads
    QVariant value() const override;
    void setValue(const QVariant &value) override;
    int characters() const override;

protected:
    void setWritable(bool on) override;
    void keyPressEvent(QKeyEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;

private:
    bool m_writable = true;
};
