// Typing into a mask such as "99\.999\-999;0": the characters fall into their places as they come.
//
// 9, 0 and # take a digit, L a letter, A a letter or digit, C anything; every other character, and what follows a \, is
// a literal. ";0" at the end means that only what was typed is stored. Of several masks, divided by "|", the one counts
// that the text fills; digits that fill none yet stand plainly, and what has letters as it is.
#pragma once

#include <QString>

class Mask
{
public:
    explicit Mask(const QString &mask = {});
    Mask(const QString &masks, const QString &text);

    bool isEmpty() const { return m_places.isEmpty(); }
    bool keepsLiterals() const { return m_keepsLiterals; }
    int width() const { return int(m_places.size()); }

    QString typed(const QString &text) const; // what fits the places, without literals
    // The typed characters in their places, as far as they go; a cursor that stood behind so many of the text's
    // characters moves with them.
    QString shown(const QString &text, int *cursor = nullptr) const;

private:
    qsizetype openPlaces() const { return m_open.count(true); }
    QString m_places;   // the mask's characters
    QList<bool> m_open; // which of them take a typed one
    bool m_keepsLiterals = true;
    bool takes(int place, QChar c) const;
};
