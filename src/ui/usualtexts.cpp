#include "ui/usualtexts.h"

#include "base/rotinas.h"
#include "ui/icons.h"
#include "ui/keyboard.h"

#include <QCoreApplication>
#include <QKeyEvent>
#include <QMenu>

namespace {

// Tab takes what is marked and goes on, as in every list; a menu would mark its next entry. The first one is marked
// unasked: who presses F2 again, or holds it down, has only opened the list.
class Offers : public QMenu
{
public:
    using QMenu::QMenu;

protected:
    void keyPressEvent(QKeyEvent *event) override
    {
        const int key = event->key();
        const bool goesOn = key == Qt::Key_Tab || key == Qt::Key_Backtab || (isForWindow(*event) && key > Qt::Key_F4);
        const QChar typed = event->text().isEmpty() ? QChar() : event->text()[0];
        if (typed.isDigit()) return typeInField(*event);
        if (typed.isLetter()) return markByWord(typed);
        if (!goesOn) return QMenu::keyPressEvent(event);
        QKeyEvent enter(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier);
        activeAction() ? QMenu::keyPressEvent(&enter) : void(close());
        QCoreApplication::sendEvent(parentWidget(), event);
    }

private:
    // Who types a number means the field: the list would keep it, and Enter then take "ISENTO".
    void typeInField(QKeyEvent &digit)
    {
        close();
        selectWhole(static_cast<QLineEdit &>(*parentWidget()));
        QCoreApplication::sendEvent(parentWidget(), &digit);
    }

    void markByWord(QChar letter)
    {
        for (m_word += letter; !m_word.isEmpty(); m_word.remove(0, 1)) // a wrong one may stand before
            for (QAction *offer : actions())
                if (TiraAcentos(offer->text()).startsWith(TiraAcentos(m_word), Qt::CaseInsensitive))
                    return setActiveAction(offer);
    }

    QString m_word;
};

} // namespace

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
    auto *menu = new Offers(this);
    menu->setAttribute(Qt::WA_DeleteOnClose);
    menu->setMinimumWidth(width());
    for (const Choice &choice : m_texts)
        connect(menu->addAction(choice.text), &QAction::triggered, this, [this, &choice] { setValue(choice.stored); });
    if (isEmpty()) menu->setActiveAction(menu->actions().value(0)); // who only looks keeps what stands there
    menu->popup(mapToGlobal(QPoint(0, height() + 1)));
}
