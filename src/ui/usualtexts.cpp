#include "ui/usualtexts.h"

#include "ui/icons.h"

#include <QKeyEvent>
#include <QMenu>

UsualTexts::UsualTexts(QWidget *parent, const QString &name)
    : Edit(parent, name), m_arrow(addAction(Icon("abrir-lista"), QLineEdit::TrailingPosition))
{
    connect(m_arrow, &QAction::triggered, this, [this] { showOffers(); });
    onSearch([this] { showOffers(); });
}

UsualTexts &UsualTexts::offers(const QList<Choice> &texts)
{
    m_texts = texts;
    return *this;
}

void UsualTexts::setWritable(bool on)
{
    Edit::setWritable(on);
    m_arrow->setVisible(on);
}

// As every list opens.
void UsualTexts::keyPressEvent(QKeyEvent *event)
{
    if (event->key() == Qt::Key_Down && event->modifiers() & Qt::AltModifier) showOffers();
    else Edit::keyPressEvent(event);
}

void UsualTexts::showOffers()
{
    if (!isWritable()) return;
    auto *menu = new QMenu(this);
    menu->setAttribute(Qt::WA_DeleteOnClose);
    menu->setMinimumWidth(width());
    for (const Choice &choice : m_texts)
        connect(menu->addAction(choice.text), &QAction::triggered, this, [this, &choice] { setValue(choice.stored); });
    if (isEmpty()) menu->setActiveAction(menu->actions().value(0)); // who only looks keeps what stands there
    menu->popup(mapToGlobal(QPoint(0, height() + 1)));
}
