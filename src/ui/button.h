// Buttons, texts and pictures.
#pragma once

#include "ui/control.h"

#include <QLabel>
#include <QPushButton>

class Button : public QPushButton, public Fluent<Button>
{
public:
    explicit Button(QWidget *parent = nullptr, const QString &name = {});

    // What it says, its picture (icons.h) and what it does. Without a text it is only the picture, with the hint.
    Button &action(const QString &caption, const QString &icon, std::function<void()> handler);
    Button &onClick(std::function<void()> handler)
    {
        m_handler = std::move(handler);
        return *this;
    }
    Button &main();                // what a person mostly wants here: stands out
    Button &cancels();             // leaving a field for it asks no questions
    Button &finds(QWidget &field); // what belongs there: on the way to it nothing that is half typed there is judged
    static bool isFinding(const QWidget &field); // the button with the cursor does so
    bool isEmpty() const override { return false; }

protected:
    void showEvent(QShowEvent *event) override;

private:
    void rest(); // takes no clicks for a moment
    std::function<void()> m_handler;
};

// A bound label shows its column as the user reads it.
class Label : public QLabel, public Fluent<Label>
{
public:
    explicit Label(QWidget *parent = nullptr, const QString &name = {});
    QVariant value() const override { return text(); }
    void setValue(const QVariant &value) override { setText(value.toString()); }
    int characters() const override { return 0; }

    Label &says(const QString &text)
    {
        setText(text);
        return *this;
    }
    Label &large(); // a heading
    Label &alarming();
    Label &onClick(std::function<void()> handler);

protected:
    void showValue(const QVariant &value) override;
    void mouseReleaseEvent(QMouseEvent *event) override;

private:
    Label &role(const char *role);
    std::function<void()> m_handler;
};

// A picture from a binary column, a file or an icon, never larger than its place.
class Picture : public QLabel, public Fluent<Picture>
{
public:
    explicit Picture(QWidget *parent = nullptr, const QString &name = {});
    QVariant value() const override { return m_bytes; }
    void setValue(const QVariant &value) override;
    int characters() const override { return 0; }
    void setIcon(const QString &icon, int size = 48);
    Picture &onClick(std::function<void()> handler)
    {
        m_handler = std::move(handler);
        return *this;
    }

protected:
    void mouseReleaseEvent(QMouseEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    void fit();
    QByteArray m_bytes;
    QPixmap m_picture;
    std::function<void()> m_handler;
};
