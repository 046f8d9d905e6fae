// What the program says to its user, and what he answers. The windows show it in a modal box (ui/messagebox.h);
// a test reads the exact text and answers.
#pragma once

#include <QList>
#include <QString>
#include <QStringList>

#include <functional>

namespace Message {

enum class Kind { Plain, Information, Warning, Error, Confirmation };
enum class Answer { Ok, Yes, No, Cancel };

struct Box
{
    Kind kind = Kind::Plain;
    QString text;
    QList<Answer> buttons = {Answer::Ok}; // Escape gives the last one
    Answer standard = Answer::Ok;         // the button that Enter presses
    QString title{};                      // empty: the program's name
};

Answer show(const Box &box);

void plain(const QString &text);
void information(const QString &text);
void warning(const QString &text);
void error(const QString &text);
bool confirm(const QString &text, Answer standard = Answer::Yes); // "Sim" or "Não"
// Offers to go back and mend something: "Sim" does, and so does Escape.
bool goesBack(const QString &question);

// As many of the items as a box has room for, and "e mais 7".
QString list(QStringList items, int room, const QString &between = QStringLiteral("\r\n"));

using Shower = std::function<Answer(const Box &)>;
Shower setShower(Shower shower); // the one before

// For tests: no box opens while it lives. Questions without a prepared answer get the standard one.
class Script
{
public:
    Script();
    ~Script();
    Script &answer(Answer answer)
    {
        m_answers << answer;
        return *this;
    }
    const QList<Box> &boxes() const { return m_boxes; }
    QStringList texts() const;
    QString last() const { return m_boxes.isEmpty() ? QString() : m_boxes.last().text; }
    void clear()
    {
        m_boxes.clear();
        m_answers.clear();
    }
    Script(const Script &) = delete;
    Script &operator=(const Script &) = delete;

private:
    QList<Box> m_boxes;
    QList<Answer> m_answers;
    Shower m_before;
};

} // namespace Message
