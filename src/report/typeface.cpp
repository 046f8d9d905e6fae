#include "report/typeface.h"

#include <QFontDatabase>

#include <algorithm>

namespace {

// The first that is installed.
QString familyFor(bool condensed)
{
    static const QStringList installed = QFontDatabase::families();
    const QStringList wanted = condensed
                                   ? QStringList{"Roboto Condensed", "DejaVu Sans Condensed", "Liberation Sans Narrow"}
                                   : QStringList{"Roboto", "DejaVu Sans", "Liberation Sans"};
    for (const QString &family : wanted)
        if (installed.contains(family)) return family;
    return condensed ? familyFor(false) : QStringLiteral("Sans Serif");
}

} // namespace

Typeface::Typeface(int style) : m_style(style)
{
    QFont font(familyFor(style & Condensed));
    font.setBold(style & Bold);
    font.setItalic(style & Italic);
    font.setHintingPreference(QFont::PreferNoHinting);
    font.setPixelSize(100);
    m_font = QRawFont::fromFont(font);
    m_units = std::max(1, int(m_font.unitsPerEm()));
    m_font.setPixelSize(m_units);
    m_ascent = m_font.ascent() / m_units;
    m_descent = m_font.descent() / m_units;
}

const Typeface &Typeface::get(int style)
{
    static std::array<std::unique_ptr<Typeface>, count> faces;
    auto &face = faces[size_t(style)];
    if (!face) face.reset(new Typeface(style));
    return *face;
}

Typeface::Glyph Typeface::glyph(QChar character) const
{
    auto &block = m_blocks[character.row()];
    if (!block) {
        block = std::make_unique<Block>();
        for (int cell = 0; cell < 256; ++cell) {
            const QChar c(uchar(cell), character.row());
            const auto indexes = c.isSurrogate() ? QList<quint32>() : m_font.glyphIndexesForString(QString(c));
            quint32 index = indexes.isEmpty() ? 0 : indexes.first();
            if (index == 0) index = m_font.glyphIndexesForString(QStringLiteral("?")).value(0);
            if (c < u' ' || c == QChar(0xad)) index = m_font.glyphIndexesForString(QStringLiteral(" ")).value(0);
            const auto advances = m_font.advancesForGlyphIndexes({index});
            (*block)[size_t(cell)] = {quint16(index), quint16(advances.isEmpty() ? 0 : qRound(advances.first().x()))};
        }
    }
    return (*block)[character.cell()];
}

double Typeface::width(QStringView text, double size) const
{
    qint64 units = 0;
    for (QChar c : text) units += glyph(c).advance;
    return double(units) / m_units * millimetres(size);
}

QRawFont Typeface::font(double pixels) const
{
    for (const auto &[size, font] : m_sizes)
        if (size == pixels) return font;
    if (m_sizes.size() > 16) m_sizes.erase(m_sizes.begin());
    QRawFont font = m_font;
    font.setPixelSize(pixels);
    m_sizes.emplace_back(pixels, font);
    return font;
}

// ---- Lines --------------------------------------------------------------------------------------------------------

TextLines::TextLines(const QString &text, const Typeface &face, double size, double width) : m_text(text)
{
    const double limit = std::max(width / Typeface::millimetres(size), 0.1) * face.units() + 0.5;
    const auto end = [&](qsizetype from, qsizetype to) { // blanks at the end of a line don't count
        while (to > from && m_text[to - 1].isSpace()) --to;
        m_lines.push_back({from, to - from});
    };
    const auto isFilledAt = [&](qsizetype i) { return i >= 0 && !m_text[i].isSpace(); };
    qsizetype from = 0, breakAt = -1; // where the line may end: behind a blank, a hyphen or a slash, but not in "S/A"
    double used = 0, usedAtBreak = 0;
    for (qsizetype i = 0; i < m_text.size(); ++i) {
        const QChar c = m_text[i];
        if (c == u'\n' || c == u'\r') {
            end(from, i);
            if (c == u'\r' && i + 1 < m_text.size() && m_text[i + 1] == u'\n') ++i;
            from = i + 1;
            breakAt = -1;
            used = 0;
            continue;
        }
        const double advance = face.glyph(c).advance;
        if (used + advance > limit && i > from && !c.isSpace()) {
            if (breakAt < 0) breakAt = i, usedAtBreak = used; // one long word
            end(from, breakAt);
            from = breakAt;
            used -= usedAtBreak;
            breakAt = -1;
        }
        used += advance;
        if (c == u' ' || c == u'\t' || c == u'-' || (c == u'/' && isFilledAt(i - 1) && isFilledAt(i - 2)))
            breakAt = i + 1, usedAtBreak = used;
    }
    if (from < m_text.size() || m_lines.empty()) end(from, m_text.size());
}
