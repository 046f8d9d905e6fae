// What is typed in a list of choices: quick letters are a word, and so are slow ones that spell a choice's name. To who
// looks for each key "destinatario" would be "REMETENTE", by its R.
#pragma once

#include <QElapsedTimer>
#include <QString>

class QComboBox;

class TypedWord
{
public:
    QString add(const QComboBox &list, const QString &letter);                      // the word so far
    static int find(const QComboBox &list, const QString &beginning, int from = 0); // the row, or -1

private:
    QString m_word, m_name; // the latter as far as it begins one
    QElapsedTimer m_latest;
};
