// What is typed in a list of choices: quick letters are a word, and so are slow ones that spell a choice's name. To who
// looks for each key "destinatario" would be "REMETENTE", by its R.
#pragma once

#include <QElapsedTimer>
#include <QList>
#include <QString>

#include <optional>

class QComboBox;

class TypedWord
{
public:
    // The choice that is meant by now, or -1. On `marked` the letter with which it begins means the next one.
    int add(const QComboBox &list, const QString &letter, int marked = -1);
    std::optional<int> back(); // takes the latest letter back: what was marked before it. None: nobody is typing

private:
    struct Letters
    {
        QString word, name; // the latter as far as it begins one
        int marked = -1;    // before the next letter
    };
    Letters m_typed;
    QList<Letters> m_before;
    QElapsedTimer m_latest;
};
