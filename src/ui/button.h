// Buttons, texts and pictures.
#pragma once

#include "ui/control.h"

#include <QLabel>
#include <QPushButton>

class Button : public QPushButton, public Fluent<Button>
{
public:
    explicit Button(QWidget *parent = nullptr, const QString &name = {});

    // What it says, its picture (icons.h) and what it does.
    Button &action(const QString &caption, const QString &icon, std::function<void()> handler);
    Button &onClick(std::function<void()> handler);
    Button &main(); // the one that a person mostly wants: stands out
    bool isEmpty() const override { return false; }
};

class Label : public QLabel, public Fluent<Label>
{
public:
    explicit Label(QWidget *parent = nullptr, const QString &name = {});

    // A bound label shows its column as the user reads it.
    QVariant value() const override { return text(); }
    void setValue(const QVariant &value) override { setText(value.toString()); }
    int characters() const override { return 0; }

    Label &says(const QString &text) { setText(text); return *this; }
    Label &large(); // a heading
    Label &alarming(); // red
    Label &onClick(std::function<void()> handler); // looks like a link

protected:
    void mouseReleaseEvent(QMouseEvent *event) override;
    std::function<void()> m_onClick;
};

// A picture from a binary column, a file or an icon.
class Picture : public QLabel, public Fluent<Picture>
{
public:
    explicit Picture(QWidget *parent = nullptr, const QString &name = {});

    QVariant value() const override { return m_bytes; }
    void setValue(const QVariant &value) override;
    void setIcon(const QString &icon, int size = 48);
    bool load(const QString &file);
    Picture &onClick(std::function<void()> handler);

protected:
    void mouseReleaseEvent(QMouseEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void scale();
    QByteArray m_bytes;
    QPixmap m_pixmap;
    std::function<void()> m_onClick;
};
