#include "ui/typedword.h"

#include "data/format.h"

#include <QApplication>
#include <QComboBox>

QString TypedWord::add(const QComboBox &list, const QString &letter)
{
    constexpr int call = 300'000; // milliseconds: the telephone rings in the middle of a word
    const qint64 pause = m_latest.isValid() ? m_latest.elapsed() : call;
    m_latest.start();
    m_word = pause < QApplication::keyboardInputInterval() ? m_word + letter : letter;
    m_name = pause < call ? m_name + letter : letter;
    while (!m_name.isEmpty() && find(list, m_name) < 0) m_name.remove(0, 1);
    constexpr int chance = 2; // letters: D and then E may be two choices, DES is one
    if (m_name.size() > chance) m_word = m_name;
    return m_word;
}

int TypedWord::find(const QComboBox &list, const QString &beginning, int from)
{
    const QString wanted = Format::folded(beginning); // "destinatario" is the recipient, too
    for (int i = 0; i < list.count(); ++i)
        if (const int row = (from + i) % list.count(); Format::folded(list.itemText(row)).startsWith(wanted)) return row;
    return -1;
}
