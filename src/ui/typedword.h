// What is typed in a list of choices: quick letters are a word, and so are slow ones that spell a choice's name. To who
// looks for each key "destinatario" would be "REMETENTE", by its R.
#pragma once

#include <QElapsedTimer>
#include <QString>

class QComboBox;

class TypedWord
{
public:
    // The choice that is meant by now, or -1. On `marked` the letter with which it begins means the next one.
    int add(const QComboBox &list, const QString &letter, int marked = -1);

private:
    QString m_word, m_name; // the latter as far as it begins one
    QElapsedTimer m_latest;
};
