// Typing into a mask such as "99\.999\-999;0": the characters fall into their places as they come.
//
// 9, 0 and # take a digit, L a letter, A a letter or digit, C anything; every other character, and what follows a \, is
// a literal. ";0" at the end means that only what was typed is stored. Of several masks, divided by "|", the one counts
// that the text fills; digits that fill none yet stand plainly, and what has letters as it is.
//
// A mask never drops a digit: a text that does not fit stays as it is. In a date or a time ("99/99/9999", "99:99") a
// typed separator ends its group, so that "1/10/2026" and "8:30" are what they seem.
#pragma once

#include <QString>

class Mask
{
public:
    explicit Mask(const QString &mask = {});
    Mask(const QString &masks, const QString &text);

    bool isEmpty() const { return m_places.isEmpty(); }
    bool keepsLiterals() const { return m_keepsLiterals; }
    bool hasGroups() const { return !m_groups.isEmpty(); }
    int width() const { return int(m_places.size()); }
    QString sample() const; // a text as wide as any that fills it
    bool fits(const QString &text) const;

    QString typed(const QString &text) const; // what fills the places, without literals
    // The typed characters in their places, as far as they go; a cursor that stood behind so many of the text's
    // characters moves with them.
    QString shown(const QString &text, int *cursor = nullptr) const;
    QString finished(const QString &text) const; // the same, with short groups filled up: "8:30" is "08:30"

    // What a key replaces in a date or a time: a digit of a full group, or the rest of the group that it ends.
    struct Range
    {
        int from, length;
    };
    Range replacedBy(QChar key, const QString &text, int cursor) const;

private:
    qsizetype openPlaces() const { return m_open.count(true); }
    bool takes(int place, QChar c) const;
    QString placed(const QString &text) const;
    QString grouped(const QString &text, int *cursor) const; // null: it does not fit

    QString m_places;    // the mask's characters
    QList<bool> m_open;  // which of them take a typed one
    QList<int> m_groups; // digits in each
    QString m_separators;
    bool m_keepsLiterals = true;
};
