#include "ui/button.h"

#include "ui/errors.h"
#include "ui/icons.h"
#include "ui/style.h"

#include <QApplication>
#include <QMouseEvent>
#include <QScreen>
#include <QTimer>

// ---- Button --------------------------------------------------------------------------------------------------------

Button::Button(QWidget *parent, const QString &name) : QPushButton(parent), Fluent<Button>(this, parent, name)
{
    setAutoDefault(false);
    connect(this, &QPushButton::clicked, this, [this] {
        if (property("adds").toBool()) rest(); // the next number is proposed at once
        Errors::guard(this, m_handler);
    });
}

void Button::showEvent(QShowEvent *event)
{
    QPushButton::showEvent(event);
    rest();
}

// A second click isn't meant for what the first one has brought. It may have waited while the program was busy, so the
// moment begins when that listens again.
void Button::rest()
{
    setAttribute(Qt::WA_TransparentForMouseEvents);
    QTimer::singleShot(0, this, [this] {
        QTimer::singleShot(QApplication::doubleClickInterval(), this,
                           [this] { setAttribute(Qt::WA_TransparentForMouseEvents, false); });
    });
}

Button &Button::action(const QString &caption, const QString &icon, std::function<void()> handler)
{
    setText(caption);
    setProperty("bare", caption.isEmpty());
    setProperty("adds", icon == u"adicionar");
    // On 1366 x 768 at 150 % the bill's ten buttons leave no room for pictures: its total would be off the screen.
    const bool fits = caption.isEmpty() || screen()->availableGeometry().width() > 1000;
    if (!icon.isEmpty() && fits) setIcon(Icon(icon, property("main").toBool() ? QColor(Qt::white) : QColor()));
    m_handler = std::move(handler);
    return *this;
}

Button &Button::main()
{
    setProperty("main", true);
    return *this;
}

Button &Button::cancels()
{
    setProperty("cancels", true);
    return *this;
}

Button &Button::finds(QWidget &field)
{
    setProperty("finds", QVariant::fromValue(&field));
    return *this;
}

bool Button::isFinding(const QWidget &field)
{
    const QWidget *cursor = QApplication::focusWidget();
    return cursor && cursor->property("finds").value<QWidget *>() == &field;
}

// ---- Label ---------------------------------------------------------------------------------------------------------

Label::Label(QWidget *parent, const QString &name) : QLabel(parent), Fluent<Label>(this, parent, name)
{
    setTextFormat(Qt::PlainText);
}

void Label::showValue(const QVariant &value)
{
    const Column *column = boundColumn();
    setText(column ? column->text(value) : value.toString());
}

Label &Label::role(const char *role)
{
    setProperty("role", role);
    Style::refresh(*this);
    return *this;
}

Label &Label::large() { return role("heading"); }
Label &Label::alarming() { return role("alarm"); }

Label &Label::onClick(std::function<void()> handler)
{
    m_handler = std::move(handler);
    setCursor(Qt::PointingHandCursor);
    return role("link");
}

void Label::mouseReleaseEvent(QMouseEvent *event)
{
    QLabel::mouseReleaseEvent(event);
    if (event->button() == Qt::LeftButton) Errors::guard(this, m_handler);
}

// ---- Picture -------------------------------------------------------------------------------------------------------

Picture::Picture(QWidget *parent, const QString &name) : QLabel(parent), Fluent<Picture>(this, parent, name)
{
    setAlignment(Qt::AlignCenter);
    setMinimumSize(24, 24);
}

void Picture::setValue(const QVariant &value)
{
    m_bytes = value.toByteArray();
    m_picture = QPixmap::fromImage(QImage::fromData(m_bytes));
    fit();
    changed();
}

void Picture::setIcon(const QString &icon, int size)
{
    setFixedSize(size, size);
    setPixmap(Icon(icon, Style::accent).pixmap(QSize(size, size), devicePixelRatio()));
}

void Picture::fit()
{
    if (m_picture.isNull()) return clear();
    QPixmap fitted = m_picture.scaled((size() * devicePixelRatio()).boundedTo(m_picture.size()), Qt::KeepAspectRatio,
                                      Qt::SmoothTransformation);
    fitted.setDevicePixelRatio(devicePixelRatio());
    setPixmap(fitted);
}

void Picture::mouseReleaseEvent(QMouseEvent *event)
{
    QLabel::mouseReleaseEvent(event);
    if (event->button() == Qt::LeftButton) Errors::guard(this, m_handler);
}

void Picture::resizeEvent(QResizeEvent *event)
{
    QLabel::resizeEvent(event);
    if (!m_picture.isNull()) fit();
}
