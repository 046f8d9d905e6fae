#include "ui/typedword.h"

#include "data/format.h"

#include <QComboBox>

namespace {

bool begins(const QString &choice, const QString &typed) // "destinatario" is the recipient, too
{
    return Format::folded(choice).startsWith(Format::folded(typed));
}

int find(const QComboBox &list, const QString &typed, int from = 0)
{
    for (int i = 0; i < list.count(); ++i)
        if (const int row = (from + i) % list.count(); begins(list.itemText(row), typed)) return row;
    return -1;
}

} // namespace

int TypedWord::add(const QComboBox &list, const QString &letter, int marked)
{
    constexpr int quick = 400, search = 3000; // milliseconds for the next key. Later it is the next bill's choice
    const qint64 pause = m_latest.isValid() ? m_latest.elapsed() : search;
    m_latest.start();
    m_word = pause < quick ? m_word + letter : letter;
    m_name = pause < search ? m_name + letter : letter;
    while (!m_name.isEmpty() && find(list, m_name) < 0) m_name.remove(0, 1);
    constexpr int chance = 2; // letters: D and then E may be two choices, DES is one
    if (m_name.size() > chance) m_word = m_name;
    if (const int named = find(list, m_word); named >= 0 && m_word != letter) return named;
    const bool isOneLetter = m_word.count(letter, Qt::CaseInsensitive) == m_word.size(); // however often
    return isOneLetter ? find(list, letter, begins(list.itemText(marked), letter) ? marked + 1 : 0) : -1;
}
