// What somebody types in a table or tree to find a row there: quick letters are one word.
#pragma once

#include <QApplication>
#include <QElapsedTimer>
#include <QString>

class QuickLetters
{
public:
    bool goesOn() const { return m_since.isValid() && m_since.elapsed() < QApplication::keyboardInputInterval(); }
    const QString &text() const { return m_text; }
    const QString &add(const QString &letters)
    {
        m_text = goesOn() ? m_text + letters : letters;
        m_since.start();
        return m_text;
    }

private:
    QString m_text;
    QElapsedTimer m_since;
};
