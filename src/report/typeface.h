// The one family of letters that every printed page is set in, with the widths that lay it out alike on screen, printer
// and PDF.
#pragma once

#include <QRawFont>
#include <QString>

#include <array>
#include <memory>
#include <vector>

class Typeface
{
public:
    enum Style { Regular = 0, Bold = 1, Italic = 2, Condensed = 4 }; // combined; 8 of them
    static constexpr int count = 8;
    static const Typeface &get(int style);

    struct Glyph
    {
        quint16 index;
        quint16 advance; // in units
    };
    Glyph glyph(QChar character) const;
    int style() const { return m_style; }
    int units() const { return m_units; }      // in one em
    double ascent() const { return m_ascent; } // in ems
    double descent() const { return m_descent; }
    double width(QStringView text, double size) const; // in millimetres, the size in points
    QRawFont font(double pixels) const;

    static constexpr double lineHeight = 1.19; // of the size
    static constexpr double millimetres(double points) { return points * 25.4 / 72; }

private:
    explicit Typeface(int style);
    int m_style;
    QRawFont m_font; // one unit a pixel
    int m_units = 2048;
    double m_ascent = 0.93, m_descent = 0.24;
    using Block = std::array<Glyph, 256>;
    mutable std::array<std::unique_ptr<Block>, 256> m_blocks;
    mutable std::vector<std::pair<double, QRawFont>> m_sizes; // the last ones drawn with
};

// A text in lines no wider than a cell.
class TextLines
{
public:
    TextLines(const QString &text, const Typeface &face, double size, double width);
    int count() const { return int(m_lines.size()); }
    QStringView line(int at) const
    {
        return QStringView(m_text).mid(m_lines[size_t(at)].from, m_lines[size_t(at)].length);
    }
    QString from(int line) const { return line < count() ? m_text.mid(m_lines[size_t(line)].from) : QString(); }
    QString until(int line) const { return line < count() ? m_text.left(m_lines[size_t(line)].from) : m_text; }

private:
    struct Line
    {
        qsizetype from, length;
    };
    QString m_text;
    std::vector<Line> m_lines;
};
