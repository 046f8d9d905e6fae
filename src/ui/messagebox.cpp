#include "ui/messagebox.h"

#include "base/message.h"
#include "ui/icons.h"
#include "ui/keyboard.h"
#include "ui/style.h"

#include <QApplication>
#include <QClipboard>
#include <QDialog>
#include <QElapsedTimer>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>
#include <QScreen>
#include <QScrollArea>

namespace {

struct Look
{
    const char *icon;
    QColor color;
};

Look lookOf(Message::Kind kind)
{
    switch (kind) {
    case Message::Kind::Information: return {"informacao", Style::accent};
    case Message::Kind::Warning: return {"aviso", Style::warning};
    case Message::Kind::Error: return {"erro", Style::danger};
    case Message::Kind::Confirmation: return {"pergunta", Style::accent};
    case Message::Kind::Plain: break;
    }
    return {nullptr, {}};
}

QString caption(Message::Answer answer)
{
    switch (answer) {
    case Message::Answer::Yes: return QStringLiteral("&Sim");
    case Message::Answer::No: return QStringLiteral("&Não");
    case Message::Answer::Cancel: return QStringLiteral("&Cancelar");
    default: return QStringLiteral("&Ok");
    }
}

class Box : public QDialog
{
public:
    explicit Box(const Message::Box &box);
    Message::Answer answer;

protected:
    void showEvent(QShowEvent *event) override;
    bool eventFilter(QObject *object, QEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;

private:
    QWidget *textOf(const QString &text);
    QString m_text;
    QElapsedTimer m_seen;
};

Box::Box(const Message::Box &box) : QDialog(QApplication::activeWindow()), m_text(box.text)
{
    using Message::Answer;
    m_text.replace(QStringLiteral("\r\n"), QStringLiteral("\n")).replace(u'\r', u'\n');
    answer = box.buttons.last(); // that of Escape and of the close box
    setWindowTitle(box.title.isEmpty() ? QApplication::applicationDisplayName() : box.title);

    auto *content = new QHBoxLayout;
    content->setContentsMargins(22, 20, 24, 18);
    content->setSpacing(16);
    if (const Look look = lookOf(box.kind); look.icon) {
        auto *picture = new QLabel;
        picture->setPixmap(Icon(QString::fromLatin1(look.icon), look.color).pixmap(QSize(40, 40), devicePixelRatio()));
        content->addWidget(picture, 0, Qt::AlignTop);
    }
    content->addWidget(textOf(m_text), 1);

    auto *band = new QWidget;
    band->setProperty("band", true);
    band->setAttribute(Qt::WA_StyledBackground);
    auto *buttons = new QHBoxLayout(band);
    buttons->setContentsMargins(16, 10, 16, 10);
    buttons->setSpacing(8);
    buttons->addStretch();
    QPushButton *standard = nullptr;
    QList<Answer> inOrder = box.buttons;
    std::ranges::sort(inOrder);
    for (Answer one : std::as_const(inOrder)) {
        auto *button = new QPushButton(caption(one));
        button->setMinimumWidth(88);
        button->setProperty("main", one == box.standard);
        connect(button, &QPushButton::clicked, this, [this, one] { answer = one, accept(); });
        button->installEventFilter(this);
        buttons->addWidget(button);
        if (one == box.standard) standard = button;
    }

    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(1, 1, 1, 1); // the window's border
    layout->setSpacing(0);
    layout->addLayout(content, 1);
    layout->addWidget(band);
    band->setMinimumWidth(338);
    layout->setSizeConstraint(QLayout::SetFixedSize); // else no window opens wider than two thirds of the screen
    if (standard) standard->setDefault(true), standard->setFocus();
}

// As wide as its longest line, up to a comfortable one; a very long text scrolls.
QWidget *Box::textOf(const QString &text)
{
    auto *label = new QLabel(text);
    label->setTextFormat(Qt::PlainText);
    label->setTextInteractionFlags(Qt::TextSelectableByMouse);
    label->setFocusPolicy(Qt::NoFocus);
    label->setAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    const QSize screen = this->screen()->availableSize();
    const int widest = std::min(label->fontMetrics().averageCharWidth() * 90, screen.width() - 150);
    if (label->sizeHint().width() > widest) {
        label->setWordWrap(true);
        label->setFixedWidth(widest);
    }
    const int room = screen.height() * 2 / 3;
    const int height = label->wordWrap() ? label->heightForWidth(widest) : label->sizeHint().height();
    if (height <= room) return label;
    auto *scroll = new QScrollArea;
    scroll->setFrameShape(QFrame::NoFrame);
    scroll->setWidget(label);
    scroll->setMinimumSize(std::min(widest, label->sizeHint().width()) + 20, room);
    return scroll;
}

void Box::showEvent(QShowEvent *event)
{
    m_seen.start();
    QDialog::showEvent(event);
}

// Nobody answers what he can't have read yet, nor by a key that he has held down since.
bool Box::eventFilter(QObject *, QEvent *event)
{
    constexpr int aGlance = 250; // milliseconds
    const bool isKey = event->type() == QEvent::KeyPress;
    const bool isClick = event->type() == QEvent::MouseButtonPress || event->type() == QEvent::MouseButtonDblClick;
    if (!isKey && !isClick && event->type() != QEvent::Shortcut) return false;
    return m_seen.elapsed() < aGlance || (isKey && isRepeated(static_cast<QKeyEvent &>(*event)));
}

void Box::keyPressEvent(QKeyEvent *event)
{
    if (event->matches(QKeySequence::Copy)) {
        for (QLabel *label : findChildren<QLabel *>()) // a document's key, out of the authority's sentence
            if (label->hasSelectedText()) return void(QApplication::sendEvent(label, event));
        return QApplication::clipboard()->setText(m_text);
    }
    for (QPushButton *button : findChildren<QPushButton *>()) // its underlined letter alone will do
        if (!event->text().isEmpty() && button->text().contains(u'&' + event->text(), Qt::CaseInsensitive))
            return button->click();
    QDialog::keyPressEvent(event);
}

} // namespace

void MessageBox::install()
{
    Message::setShower([](const Message::Box &box) {
        Box window(box);
        window.exec();
        return window.answer;
    });
}
