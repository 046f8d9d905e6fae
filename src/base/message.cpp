#include "base/message.h"

#include <cstdio>
#include <utility>

namespace {

Message::Answer print(const Message::Box &box)
{
    std::fprintf(stderr, "%s\n", qUtf8Printable(box.text));
    return box.standard;
}

Message::Shower shower = print;

} // namespace

Message::Answer Message::show(const Box &box) { return shower(box); }
void Message::plain(const QString &text) { show({Kind::Plain, text}); }
void Message::information(const QString &text) { show({Kind::Information, text}); }
void Message::warning(const QString &text) { show({Kind::Warning, text}); }
void Message::error(const QString &text) { show({Kind::Error, text}); }

bool Message::confirm(const QString &text, Answer standard)
{
    return show({Kind::Confirmation, text, {Answer::Yes, Answer::No}, standard}) == Answer::Yes;
}

bool Message::goesBack(const QString &question)
{
    return show({Kind::Confirmation, question, {Answer::No, Answer::Yes}, Answer::Yes}) == Answer::Yes;
}

QString Message::list(QStringList items, int room, const QString &between)
{
    const qsizetype more = items.size() - room;
    if (more > 1) items = items.first(room) << QStringLiteral("e mais %1").arg(more); // one has room itself
    return items.join(between);
}

Message::Shower Message::setShower(Shower next) { return std::exchange(shower, std::move(next)); }

Message::Script::Script()
{
    m_before = setShower([this](const Box &box) {
        m_boxes << box;
        return m_answers.isEmpty() || box.buttons.size() == 1 ? box.standard : m_answers.takeFirst();
    });
}

Message::Script::~Script() { setShower(std::move(m_before)); }

QStringList Message::Script::texts() const
{
    QStringList texts;
    for (const Box &box : m_boxes) texts << box.text;
    return texts;
}
