// The words of a report template: its elements, what each may hold and which attributes it takes. The engine refuses
// what is not in here, and a designer builds its property sheet from it.
#pragma once

#include <QStringList>

#include <vector>

namespace Vocabulary {

enum class Kind {
    Text,   // free text; {expressions} in braces where it is printed
    Name,   // of a dataset, an object or a column
    Length, // millimetres, or "25%" of the band's width
    Number,
    Flag,   // yes, no or {expression}
    Colour, // "#rrggbb" or {expression}
    Expression,
    Format, // "#,0.00", "000,000", "dd/mm/yyyy", "99.999-999"
    Choice,
};

struct Attribute
{
    QString name;
    Kind kind;
    QString caption; // Portuguese, for people who edit reports
    QStringList choices;
};

struct Element
{
    QString tag;
    QString caption;
    QStringList children; // tags it may hold
    std::vector<Attribute> attributes;
    const Attribute *attribute(QStringView name) const;
};

const std::vector<Element> &elements();
const Element *element(QStringView tag); // null: no such word

} // namespace Vocabulary
