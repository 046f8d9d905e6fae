#include "report/pdf.h"

#include "report/document.h"

#include <QtEndian>

#include <zlib.h>

#include <cmath>
#include <stdexcept>

namespace {

constexpr double points = 72 / 25.4;

QByteArray num(qint64 number) { return QByteArray::number(number); }
QByteArray ref(int object) { return num(object) + " 0 R"; }

QByteArray hex16(const QString &text)
{
    QByteArray bytes;
    for (QChar c : text) bytes += QByteArray::number(c.unicode(), 16).rightJustified(4, '0');
    return bytes;
}

quint16 read16(const QByteArray &table, qsizetype at)
{
    return at + 2 <= table.size() ? qFromBigEndian<quint16>(table.constData() + at) : 0;
}
quint32 read32(const QByteArray &table, qsizetype at)
{
    return at + 4 <= table.size() ? qFromBigEndian<quint32>(table.constData() + at) : 0;
}
void write16(QByteArray &table, qsizetype at, quint16 value)
{
    if (at + 2 <= table.size()) qToBigEndian(value, table.data() + at);
}
void append32(QByteArray &table, quint32 value)
{
    const quint32 big = qToBigEndian(value);
    table.append(reinterpret_cast<const char *>(&big), 4);
}

quint32 checksum(QByteArray table)
{
    while (table.size() % 4) table += '\0';
    quint32 sum = 0;
    for (qsizetype i = 0; i < table.size(); i += 4) sum += read32(table, i);
    return sum;
}

// Where each glyph's outline begins in the table "glyf"; the next one's beginning is its end.
class Outlines
{
public:
    explicit Outlines(const Typeface &face)
        : m_places(face.table("loca")), m_outlines(face.table("glyf")), m_wide(read16(face.table("head"), 50) != 0)
    {
        if (m_outlines.isEmpty() || m_places.isEmpty())
            throw std::runtime_error("Falta uma fonte TrueType para gravar o PDF (pacote fonts-roboto-unhinted)");
    }
    QByteArray operator[](int glyph) const
    {
        const quint32 from = start(glyph), to = start(glyph + 1);
        return to > from ? m_outlines.mid(from, to - from) : QByteArray();
    }

private:
    quint32 start(int glyph) const
    {
        return m_wide ? read32(m_places, 4 * glyph) : 2u * read16(m_places, 2 * glyph);
    }
    QByteArray m_places, m_outlines;
    bool m_wide;
};

// Accented letters are put together from others.
std::vector<quint16> parts(const QByteArray &outline)
{
    std::vector<quint16> parts;
    if (outline.isEmpty() || qint16(read16(outline, 0)) >= 0) return parts;
    constexpr int more = 0x20;
    for (qsizetype at = 10; at < outline.size();) {
        const quint16 flags = read16(outline, at);
        parts.push_back(read16(outline, at + 2));
        if (!(flags & more)) break;
        at += 4 + (flags & 1 ? 4 : 2) + (flags & 8 ? 2 : flags & 0x40 ? 4 : flags & 0x80 ? 8 : 0);
    }
    return parts;
}

std::bitset<65536> withParts(std::bitset<65536> glyphs, const Outlines &outlines)
{
    glyphs.set(0); // the box for what the typeface lacks
    std::vector<quint16> open;
    for (size_t glyph = 0; glyph < glyphs.size(); ++glyph)
        if (glyphs[glyph]) open.push_back(quint16(glyph));
    while (!open.empty()) {
        const quint16 glyph = open.back();
        open.pop_back();
        for (const quint16 part : parts(outlines[glyph])) {
            if (!glyphs[part]) open.push_back(part);
            glyphs.set(part);
        }
    }
    return glyphs;
}

// A TrueType file of these tables, but the empty ones.
QByteArray fontFile(const std::vector<std::pair<const char *, QByteArray>> &tables)
{
    int count = 0;
    for (const auto &[tag, table] : tables) count += !table.isEmpty();
    const int power = int(std::log2(count));
    QByteArray file, body;
    append32(file, 0x00010000);
    for (int value : {count, 16 << power, power, 16 * (count - (1 << power))}) {
        file += char(value >> 8);
        file += char(value);
    }
    for (const auto &[tag, table] : tables) {
        if (table.isEmpty()) continue;
        file += tag;
        append32(file, checksum(table));
        append32(file, quint32(12 + 16 * count + body.size()));
        append32(file, quint32(table.size()));
        body += table;
        while (body.size() % 4) body += '\0';
    }
    return file + body;
}

// The typeface's file with only the outlines that are used. Glyphs keep their numbers, so that texts need no second
// numbering.
QByteArray subset(const Typeface &face, const std::bitset<65536> &used)
{
    const Outlines all(face);
    const std::bitset<65536> wanted = withParts(used, all);
    int last = 65535;
    while (!wanted[size_t(last)]) --last;

    QByteArray head = face.table("head"), hhea = face.table("hhea"), maxp = face.table("maxp");
    const QByteArray hmtx = face.table("hmtx");
    const int metrics = std::max(1, int(read16(hhea, 34)));
    QByteArray outlines, places, widths;
    for (int glyph = 0; glyph <= last; ++glyph) {
        append32(places, quint32(outlines.size()));
        if (!wanted[size_t(glyph)]) {
            widths += QByteArray(4, '\0');
            continue;
        }
        outlines += all[glyph];
        while (outlines.size() % 4) outlines += '\0';
        widths += hmtx.mid(4 * std::min(glyph, metrics - 1), 2); // the last width is that of all who follow
        widths += glyph < metrics ? hmtx.mid(4 * glyph + 2, 2) : hmtx.mid(4 * metrics + 2 * (glyph - metrics), 2);
    }
    append32(places, quint32(outlines.size()));
    write16(head, 50, 1);
    write16(hhea, 34, quint16(last + 1));
    write16(maxp, 4, quint16(last + 1));
    return fontFile({{"cvt ", face.table("cvt ")}, {"fpgm", face.table("fpgm")}, {"glyf", outlines}, {"head", head},
                     {"hhea", hhea}, {"hmtx", widths}, {"loca", places}, {"maxp", maxp},
                     {"prep", face.table("prep")}});
}

// Grey, colour or (4) print colours, from the frame header of a JPEG file.
int components(const QByteArray &jpeg)
{
    for (qsizetype at = 2; at + 9 < jpeg.size() && uchar(jpeg[at]) == 0xff;) {
        const uchar marker = uchar(jpeg[at + 1]);
        if (marker >= 0xc0 && marker <= 0xcf && marker != 0xc4 && marker != 0xc8 && marker != 0xcc) return jpeg[at + 9];
        at += 2 + read16(jpeg, at + 2);
    }
    return 0;
}

} // namespace

// ---- The file -----------------------------------------------------------------------------------------------------

PdfWriter::PdfWriter(QIODevice &device) : m_device(device), m_deflate(std::make_unique<z_stream>())
{
    deflateInit(m_deflate.get(), 3);
    write("%PDF-1.5\n%\xe2\xe3\xcf\xd3\n");
    m_tree = reserve();
    m_resources = reserve();
}

PdfWriter::~PdfWriter() { deflateEnd(m_deflate.get()); }

void PdfWriter::write(const QByteArray &bytes)
{
    if (m_device.write(bytes) != bytes.size()) throw std::runtime_error(m_device.errorString().toStdString());
    m_at += bytes.size();
}

int PdfWriter::reserve()
{
    m_offsets.push_back(0);
    return int(m_offsets.size()) - 1;
}

int PdfWriter::object(const QByteArray &body, int number)
{
    if (number == 0) number = reserve();
    m_offsets[size_t(number)] = m_at;
    write(num(number) + " 0 obj\n" + body + "\nendobj\n");
    return number;
}

int PdfWriter::stream(const QByteArray &dictionary, const QByteArray &data, bool packed)
{
    QByteArray content = data;
    if (packed) {
        deflateReset(m_deflate.get());
        content.resize(qsizetype(deflateBound(m_deflate.get(), uLong(data.size()))));
        m_deflate->next_in = reinterpret_cast<Bytef *>(const_cast<char *>(data.constData()));
        m_deflate->avail_in = uInt(data.size());
        m_deflate->next_out = reinterpret_cast<Bytef *>(content.data());
        m_deflate->avail_out = uInt(content.size());
        deflate(m_deflate.get(), Z_FINISH);
        content.resize(qsizetype(m_deflate->total_out));
    }
    return object("<<" + dictionary + (packed ? "/Filter/FlateDecode" : "") + "/Length " + num(content.size()) +
                  ">>\nstream\n" + content + "\nendstream");
}

void PdfWriter::beginPage(QSizeF size)
{
    m_size = size;
    m_page.clear();
    m_page.reserve(32 * 1024);
    m_fill = m_line = 0xff000000;
    m_thick = -1;
    m_style = -1;
    m_inText = false;
}

void PdfWriter::endPage()
{
    endText();
    const int content = stream({}, m_page);
    m_pages.push_back(object("<</Type/Page/Parent " + ref(m_tree) + "/Resources " + ref(m_resources) +
                             "/MediaBox[0 0 " + QByteArray::number(m_size.width() * points, 'f', 2) + ' ' +
                             QByteArray::number(m_size.height() * points, 'f', 2) + "]/Contents " + ref(content) +
                             ">>"));
}

void PdfWriter::finish(const PdfInfo &info, const QDateTime &created)
{
    for (int style = 0; style < Typeface::count; ++style)
        if (m_fonts[size_t(style)]) writeFont(style, *m_fonts[size_t(style)]);

    QByteArray kids, fonts, images;
    for (int page : m_pages) kids += ref(page) + " ";
    for (int style = 0; style < Typeface::count; ++style)
        if (m_fonts[size_t(style)]) fonts += "/F" + num(style) + ' ' + ref(m_fonts[size_t(style)]->object);
    for (int image : std::as_const(m_images)) images += "/I" + num(image) + ' ' + ref(image);
    object("<</Type/Pages/Count " + num(qint64(m_pages.size())) + "/Kids[" + kids + "]>>", m_tree);
    object("<</Font<<" + fonts + ">>/XObject<<" + images + ">>>>", m_resources);
    const int catalog =
        object("<</Type/Catalog/Pages " + ref(m_tree) + "/Lang(pt-BR)/ViewerPreferences<</DisplayDocTitle true>>>>");

    QByteArray entries;
    const std::pair<const char *, const QString &> texts[] = {{"Title", info.title},     {"Author", info.author},
                                                              {"Subject", info.subject}, {"Keywords", info.keywords},
                                                              {"Creator", info.creator}, {"Producer", info.producer}};
    for (const auto &[key, text] : texts)
        if (!text.isEmpty()) entries += QByteArray("/") + key + "<feff" + hex16(text) + '>';
    const int about = object(
        "<<" + entries + "/CreationDate(D:" + created.toString(QStringLiteral("yyyyMMddHHmmss")).toLatin1() + ")>>");

    const qint64 table = m_at;
    QByteArray xref = "xref\n0 " + num(qint64(m_offsets.size())) + "\n0000000000 65535 f \n";
    for (size_t i = 1; i < m_offsets.size(); ++i) xref += num(m_offsets[i]).rightJustified(10, '0') + " 00000 n \n";
    write(xref + "trailer\n<</Size " + num(qint64(m_offsets.size())) + "/Root " + ref(catalog) + "/Info " + ref(about) +
          ">>\nstartxref\n" + num(table) + "\n%%EOF\n");
}

void PdfWriter::writeFont(int style, const Font &font)
{
    const Typeface &face = Typeface::get(style);
    const QByteArray file = subset(face, font.used), head = face.table("head"), hhea = face.table("hhea");
    const auto em = [&](int units) { return num(units * 1000 / face.units()); };
    static const char *const names[] = {"Regular", "Bold", "Italic", "BoldItalic"};
    const QByteArray name =
        QByteArray("FRELVA+Texto") + (style & Typeface::Condensed ? "Estreito-" : "-") + names[style & 3];

    const int data = stream("/Length1 " + num(file.size()), file);
    const int descriptor =
        object("<</Type/FontDescriptor/FontName/" + name + "/Flags 4/FontBBox[" + em(qint16(read16(head, 36))) + ' ' +
               em(qint16(read16(head, 38))) + ' ' + em(qint16(read16(head, 40))) + ' ' + em(qint16(read16(head, 42))) +
               "]/ItalicAngle " + (style & Typeface::Italic ? "-12" : "0") + "/Ascent " + em(qint16(read16(hhea, 4))) +
               "/Descent " + em(qint16(read16(hhea, 6))) + "/CapHeight 711/StemV 80/FontFile2 " + ref(data) + ">>");

    QByteArray widths, lines, map;
    int count = 0;
    for (const auto &[glyph, character] : font.characters) {
        widths += num(glyph) + '[' +
                  QByteArray::number(face.glyph(QChar(character)).advance * 1000.0 / face.units(), 'f', 1) + ']';
        lines += '<' + QByteArray::number(glyph, 16).rightJustified(4, '0') + "><" + hex16(QString(QChar(character))) +
                 ">\n";
        if (++count % 100 == 0 || count == int(font.characters.size())) {
            map += num((count - 1) % 100 + 1) + " beginbfchar\n" + lines + "endbfchar\n";
            lines.clear();
        }
    }
    const int unicode = stream({}, "/CIDInit /ProcSet findresource begin 12 dict begin begincmap\n"
                                   "/CIDSystemInfo<</Registry(Adobe)/Ordering(UCS)/Supplement 0>>def\n"
                                   "/CMapName/Adobe-Identity-UCS def/CMapType 2 def\n"
                                   "1 begincodespacerange\n<0000><ffff>\nendcodespacerange\n" +
                                       map + "endcmap CMapName currentdict/CMap defineresource pop end end\n");
    const int outlines = object(
        "<</Type/Font/Subtype/CIDFontType2/BaseFont/" + name +
        "/CIDSystemInfo<</Registry(Adobe)/Ordering(Identity)/Supplement 0>>/CIDToGIDMap/Identity/FontDescriptor " +
        ref(descriptor) + "/W[" + widths + "]>>");
    object("<</Type/Font/Subtype/Type0/BaseFont/" + name + "/Encoding/Identity-H/DescendantFonts[" + ref(outlines) +
               "]/ToUnicode " + ref(unicode) + ">>",
           font.object);
}

// ---- The page -----------------------------------------------------------------------------------------------------

void PdfWriter::number(qint64 thousandths)
{
    char digits[24];
    char *at = digits + sizeof digits;
    quint64 rest = quint64(std::abs(thousandths));
    int decimals = 3;
    while (decimals > 0 && rest % 10 == 0) rest /= 10, --decimals;
    if (decimals > 0) {
        for (; decimals > 0; --decimals, rest /= 10) *--at = char('0' + rest % 10);
        *--at = '.';
    }
    do *--at = char('0' + rest % 10);
    while (rest /= 10);
    if (thousandths < 0) *--at = '-';
    m_page.append(at, digits + sizeof digits - at);
    m_page += ' ';
}

void PdfWriter::number(double value) { number(qint64(std::llround(value * 1000))); }

void PdfWriter::point(QPointF p)
{
    number(p.x() * points);
    number((m_size.height() - p.y()) * points);
}

void PdfWriter::setColor(QRgb color, QRgb &current, char operation)
{
    if (color == current) return;
    current = color;
    if (qRed(color) == qGreen(color) && qRed(color) == qBlue(color)) {
        number(qRed(color) / 255.0);
        m_page += operation == 'f' ? "g\n" : "G\n";
        return;
    }
    for (int part : {qRed(color), qGreen(color), qBlue(color)}) number(part / 255.0);
    m_page += operation == 'f' ? "rg\n" : "RG\n";
}

void PdfWriter::setLine(double thick, QRgb color)
{
    setColor(color, m_line, 's');
    if (thick == m_thick) return;
    m_thick = thick;
    number(thick * points);
    m_page += "w\n";
}

void PdfWriter::endText()
{
    if (m_inText) m_page += "ET\n";
    m_inText = false;
}

void PdfWriter::text(QPointF baseline, QStringView text, const TextStyle &style)
{
    if (text.isEmpty()) return;
    const int face = style.face->style();
    auto &font = m_fonts[size_t(face)];
    if (!font) {
        font = std::make_unique<Font>();
        font->object = reserve();
    }
    if (!m_inText) {
        m_page += "BT\n";
        m_inText = true;
        m_textX = m_textY = 0;
    }
    setColor(style.color, m_fill, 'f');
    if (face != m_style || style.size != m_fontSize) {
        m_page += "/F" + num(face) + ' ';
        number(style.size);
        m_page += "Tf\n";
        m_style = face;
        m_fontSize = style.size;
    }
    const qint64 x = std::llround(baseline.x() * points * 1000),
                 y = std::llround((m_size.height() - baseline.y()) * points * 1000);
    if (style.rotation != 0) {
        const double angle = style.rotation * M_PI / 180;
        for (double value : {std::cos(angle), std::sin(angle), -std::sin(angle), std::cos(angle)}) number(value);
        number(x), number(y);
        m_page += "Tm ";
    } else {
        number(x - m_textX), number(y - m_textY);
        m_page += "Td ";
        m_textX = x;
        m_textY = y;
    }
    m_page += '(';
    for (QChar c : text) {
        const quint16 glyph = style.face->glyph(c).index;
        if (!font->used[glyph]) {
            font->used.set(glyph);
            font->characters.emplace(glyph, c.unicode());
        }
        for (char byte : {char(glyph >> 8), char(glyph)}) {
            if (byte == '(' || byte == ')' || byte == '\\') m_page += '\\';
            if (byte == '\r')
                m_page += "\\r"; // a bare one would be read as a line feed
            else
                m_page += byte;
        }
    }
    m_page += ")Tj\n";
    if (style.rotation != 0) endText();
}

void PdfWriter::box(const QRectF &rect, double radius, double thick, QRgb line, QRgb fill)
{
    endText();
    const bool outlined = qAlpha(line) > 0 && thick > 0;
    if (outlined) setLine(thick, line);
    if (rect.width() == 0 || rect.height() == 0) {
        point(rect.topLeft());
        m_page += "m ";
        point(rect.bottomRight());
        m_page += "l S\n";
        return;
    }
    const bool filled = qAlpha(fill) > 0;
    if (filled) setColor(fill, m_fill, 'f');
    if (radius <= 0) {
        point(rect.bottomLeft());
        number(rect.width() * points), number(rect.height() * points);
        m_page += "re ";
    } else {
        const double r = std::min({radius, rect.width() / 2, rect.height() / 2}), k = r * 0.4477; // of a quarter circle
        const double l = rect.left(), t = rect.top(), e = rect.right(), b = rect.bottom();
        const auto to = [&](std::initializer_list<QPointF> corners, const char *operation) {
            for (QPointF corner : corners) point(corner);
            m_page += operation;
        };
        to({{l + r, t}}, "m ");
        to({{e - r, t}}, "l ");
        to({{e - k, t}, {e, t + k}, {e, t + r}}, "c ");
        to({{e, b - r}}, "l ");
        to({{e, b - k}, {e - k, b}, {e - r, b}}, "c ");
        to({{l + r, b}}, "l ");
        to({{l + k, b}, {l, b - k}, {l, b - r}}, "c ");
        to({{l, t + r}}, "l ");
        to({{l, t + k}, {l + k, t}, {l + r, t}}, "c h ");
    }
    m_page += filled && outlined ? "B\n" : filled ? "f\n" : outlined ? "S\n" : "n\n";
}

void PdfWriter::bars(const std::vector<QRectF> &bars)
{
    endText();
    setColor(0xff000000, m_fill, 'f');
    for (const QRectF &bar : bars) {
        point(bar.bottomLeft());
        number(bar.width() * points), number(bar.height() * points);
        m_page += "re\n";
    }
    m_page += "f\n";
}

void PdfWriter::stroke(const std::vector<QPointF> &line, double thick, QRgb color)
{
    endText();
    setLine(thick, color);
    m_page += "q 1 J 1 j ";
    for (size_t i = 0; i < line.size(); ++i) {
        point(line[i]);
        m_page += i == 0 ? "m " : "l ";
    }
    m_page += "S Q\n";
}

void PdfWriter::image(const QRectF &rect, const PagePicture &picture)
{
    if (picture.image.isNull()) return;
    endText();
    int &number = m_images[picture.image.cacheKey()];
    if (number == 0) {
        const QImage &image = picture.image;
        const QByteArray size = "/Type/XObject/Subtype/Image/Width " + num(image.width()) + "/Height " +
                                num(image.height()) + "/BitsPerComponent 8";
        const int parts = components(picture.jpeg);
        if (parts == 1 || parts == 3) {
            number =
                stream(size + (parts == 1 ? "/ColorSpace/DeviceGray" : "/ColorSpace/DeviceRGB") + "/Filter/DCTDecode",
                       picture.jpeg, false);
        } else {
            const auto pixels = [](const QImage &from, int bytes) {
                QByteArray all;
                for (int y = 0; y < from.height(); ++y)
                    all.append(reinterpret_cast<const char *>(from.constScanLine(y)), qsizetype(from.width()) * bytes);
                return all;
            };
            QByteArray mask;
            if (image.hasAlphaChannel())
                mask = "/SMask " + ref(stream(size + "/ColorSpace/DeviceGray",
                                              pixels(image.convertToFormat(QImage::Format_Alpha8), 1)));
            number =
                stream(size + "/ColorSpace/DeviceRGB" + mask, pixels(image.convertToFormat(QImage::Format_RGB888), 3));
        }
    }
    m_page += "q ";
    this->number(rect.width() * points);
    m_page += "0 0 ";
    this->number(rect.height() * points);
    point(rect.bottomLeft());
    m_page += "cm /I" + num(number) + " Do Q\n";
}
