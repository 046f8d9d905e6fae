#include "ui/typedword.h"

#include "data/format.h"

#include <QComboBox>

namespace {

// "destinatario" is the recipient, too. Some choices are set off by blanks, and the point of "1.000" isn't heard.
bool begins(const QString &choice, const QString &typed)
{
    const QString name = Format::folded(choice).trimmed().remove(u'.');
    return !typed.trimmed().isEmpty() && name.startsWith(Format::folded(typed));
}

int find(const QComboBox &list, const QString &typed, int from = 0)
{
    const bool isNumber = typed.size() > 1 && typed.back().isDigit(); // "100" is a whole one before it begins "1.000"
    for (const QString &word : {isNumber ? typed + u' ' : typed, typed})
        for (int i = 0; i < list.count(); ++i)
            if (const int row = (from + i) % list.count(); begins(list.itemText(row), word)) return row;
    return -1;
}

constexpr int quick = 400, search = 3000; // milliseconds for the next key. Later it is the next bill's choice

} // namespace

int TypedWord::add(const QComboBox &list, const QString &letter, int marked)
{
    const qint64 pause = m_latest.isValid() ? m_latest.elapsed() : search;
    m_latest.start();
    if (pause >= search) m_typed = {}, m_before.clear();
    m_typed.marked = marked;
    m_before << m_typed;
    QString &word = m_typed.word, &name = m_typed.name;
    word = pause < quick ? word + letter : letter;
    name += letter;
    while (!name.isEmpty() && find(list, name) < 0) name.remove(0, 1);
    constexpr int chance = 2; // letters: D and then E may be two choices, DES is one
    if (name.size() > chance) word = name;
    if (const int named = find(list, word); named >= 0 && word != letter) return named;
    const bool isOneLetter = word.count(letter, Qt::CaseInsensitive) == word.size(); // however often
    return isOneLetter ? find(list, letter, begins(list.itemText(marked), letter) ? marked + 1 : 0) : -1;
}

std::optional<int> TypedWord::back()
{
    if (m_before.isEmpty() || m_latest.elapsed() >= search) return {};
    m_latest.start();
    m_typed = m_before.takeLast();
    return m_typed.marked;
}
