#include "report/document_p.h"

#include "data/format.h"
#include "report/barcode.h"
#include "report/expression.h"

#include <algorithm>
#include <cmath>

namespace {

using Align = ItemLook::Align;
using Vertical = ItemLook::Vertical;

struct Line
{
    QString text;
    double width;
};

// An amount, a date, or a text that is a number: a CNPJ, a telephone, an access key, a plate.
bool isFigure(const QString &text)
{
    const auto has = [&text](bool (QChar::*is)() const) {
        return std::any_of(text.begin(), text.end(), std::mem_fn(is));
    };
    return has(&QChar::isDigit) && !has(&QChar::isLower) && !(has(&QChar::isLetter) && has(&QChar::isSpace));
}

// One line that fits: first in narrower letters, then a number smaller and a text cut short. Nothing runs into the next
// column, and no digit is ever lost.
Line fit(const QString &text, double width, TextStyle &style, bool isNumber)
{
    const double room = width + 0.05;
    double used = style.face->width(text, style.size);
    if (used <= room) return {text, used};
    style.face = &Typeface::get(style.face->style() | Typeface::Condensed);
    used = style.face->width(text, style.size);
    if (used <= room) return {text, used};
    if (isNumber) {
        style.size *= width / used;
        return {text, width};
    }
    qsizetype kept = text.size();
    const double dots = style.face->width(u"…", style.size);
    while (kept > 0 && used + dots > room) used -= style.face->width(text.mid(--kept, 1), style.size);
    return {text.left(kept).trimmed() + u'…', used + dots};
}

// A long code in a cell that has grown for it: in one line nobody could read it.
bool wouldBeTiny(const ItemLook &look, const QString &text, const TextStyle &style, double width)
{
    constexpr double readable = 0.7;
    const Typeface &condensed = Typeface::get(style.face->style() | Typeface::Condensed);
    return look.grows && look.align == Align::Left && condensed.width(text, style.size) * readable > width;
}

// As many lines as the room holds; the last one ends in "…" where more would follow.
std::vector<Line> linesIn(QSizeF room, const ItemLook &look, const QString &text, TextStyle &style, bool isNumber)
{
    const double width = room.width(), lineHeight = Typeface::millimetres(style.size) * Typeface::lineHeight;
    const int most = std::max(1, int((room.height() + 0.3 * lineHeight) / lineHeight));
    const bool isOneLine = !text.contains(u'\n') && !text.contains(u'\r');
    if (most == 1 || (isOneLine && style.face->width(text, style.size) <= width))
        return {fit(isOneLine ? text : text.simplified(), width, style, isNumber)};

    TextLines broken(text, *style.face, style.size, width);
    const bool breaksFigure = // in its middle, where it would be another number
        isFigure(text) && !text.contains(u'\n') && (!text.contains(u' ') || broken.count() > most);
    if (breaksFigure && !wouldBeTiny(look, text, style, width)) return {fit(text, width, style, true)};

    if (broken.count() > most) {
        style.face = &Typeface::get(style.face->style() | Typeface::Condensed);
        broken = TextLines(text, *style.face, style.size, width);
    }
    std::vector<Line> lines;
    for (int i = 0; i < std::min(most, broken.count()); ++i) {
        const QString line = broken.line(i).toString();
        lines.push_back({line, style.face->width(line, style.size)});
    }
    if (broken.count() > most) {
        const QString rest = lines.back().text + u' ' + broken.line(most).toString();
        lines.back() = fit(rest.leftJustified(rest.size() + 500) + u'.', width, style, false); // too long for any room
    }
    return lines;
}

void drawText(Canvas &canvas, const ItemLook &look, const QString &text, QRectF cell, TextStyle style, bool isNumber)
{
    if (text.isEmpty()) return;
    const bool upright = std::fmod(std::abs(style.rotation), 180) == 90; // written along the cell's height
    const QSizeF room = upright ? cell.size().transposed() : cell.size();
    const std::vector<Line> lines = linesIn(room, look, text, style, isNumber);

    const double em = Typeface::millimetres(style.size), step = em * Typeface::lineHeight;
    const double height = step * double(lines.size());
    const double top = look.vertical == Vertical::Middle   ? (room.height() - height) / 2
                       : look.vertical == Vertical::Bottom ? room.height() - height
                                                           : 0;
    double baseline =
        top + (step - em * (style.face->ascent() + style.face->descent())) / 2 + em * style.face->ascent();
    for (const Line &line : lines) {
        const double x = look.align == Align::Right    ? room.width() - line.width
                         : look.align == Align::Center ? (room.width() - line.width) / 2
                                                       : 0;
        if (style.rotation == 0) {
            canvas.text({cell.x() + x, cell.y() + baseline}, line.text, style);
        } else { // turned about the middle of the cell
            const double angle = style.rotation * M_PI / 180, c = std::cos(angle), s = std::sin(angle);
            const QPointF from(x - room.width() / 2, baseline - room.height() / 2);
            canvas.text(cell.center() + QPointF(from.x() * c + from.y() * s, from.y() * c - from.x() * s), line.text,
                        style);
        }
        baseline += step;
    }
}

// A printer's driver blackens each dot that a bar touches. In their full width, a bank slip's bars came out twice as
// wide as the gaps at 300 dots an inch, and weren't read.
constexpr double gain = 0.02;

void drawBarcode(Canvas &canvas, const ItemLook &look, const QString &text, QRectF cell)
{
    const std::vector<int> modules = Barcode::bars(Barcode::Type(look.barcode), text);
    double count = 0;
    for (int width : modules) count += width;
    const double module = look.module > 0 ? look.module : cell.width() / count;
    const double free = cell.width() - module * count;
    double x = cell.x() + (look.align == Align::Right ? free : look.align == Align::Center ? free / 2 : 0);
    std::vector<QRectF> bars;
    for (size_t i = 0; i < modules.size(); ++i) {
        if (i % 2 == 0) bars.emplace_back(x + gain / 2, cell.y(), modules[i] * module - gain, cell.height());
        x += modules[i] * module;
    }
    canvas.bars(bars);
}

void drawQr(Canvas &canvas, const ItemLook &look, const QString &text, QRectF cell)
{
    const auto rows = Barcode::qr(text);
    const double module = std::min(cell.width(), cell.height()) / (double(rows.size()) + 2 * look.module);
    std::vector<QRectF> bars; // black modules side by side are one
    for (size_t y = 0; y < rows.size(); ++y)
        for (size_t x = 0, to; x < rows[y].size(); x = to + 1) {
            for (to = x; to < rows[y].size() && rows[y][to]; ++to) {
            }
            if (to > x)
                bars.emplace_back(cell.x() + (look.module + double(x)) * module,
                                  cell.y() + (look.module + double(y)) * module, double(to - x) * module, module);
        }
    canvas.bars(bars);
}

} // namespace

QSizeF Document::pageSize(int page) const { return m_pages[size_t(page)].run->setup.size; }

void Document::setMargins(const QMarginsF &margins)
{
    Run *last = nullptr;
    for (Page &page : m_pages) {
        QMarginsF &own = page.run->setup.margins;
        if (page.run.get() == last) continue;
        last = page.run.get();
        if (margins.left() > 0) own.setLeft(margins.left());
        if (margins.top() > 0) own.setTop(margins.top());
        if (margins.right() > 0) own.setRight(margins.right());
        if (margins.bottom() > 0) own.setBottom(margins.bottom());
    }
}

void Document::append(const Document &next) { m_pages.insert(m_pages.end(), next.m_pages.begin(), next.m_pages.end()); }

void Document::visit(int page, const std::function<void(const Placed &)> &visitor) const
{
    const Run &run = *m_pages[size_t(page)].run;
    const double left = run.setup.margins.left(), top = run.setup.margins.top();
    static const ItemChange unchanged;
    RecordReader reader(m_pages[size_t(page)].records, run.late);
    for (int record = 0; !reader.atEnd(); ++record) {
        const quint64 which = reader.number();
        const bool continued = which & 1; // the rest of a band that began on the page before
        const BandLook &band = (*run.looks)[size_t(which >> 1)];
        const double x = left + double(reader.number()) / 100, y = top + double(reader.number()) / 100;
        const double growth = double(reader.number()) / 100;
        for (const ItemLook &look : band.items) {
            const ItemChange change = look.changes ? reader.change() : unchanged;
            Placed item{band, look, change, {x + look.x, y + look.y, look.w, look.h}, {}, {}, run, record};
            if (look.growth == ItemLook::Growth::Moves) item.place.translate(0, growth);
            if (look.grows || look.growth == ItemLook::Growth::Stretches) item.place.setHeight(look.h + growth);
            if (change.flags & ItemChange::Hidden) continue;
            if (change.flags & ItemChange::Text) {
                item.text = change.text;
            } else {
                for (const TextPiece &piece : look.pieces) {
                    item.text += piece.literal;
                    if (!piece.hasValue) continue;
                    const QVariant value = reader.value();
                    item.text += Value::text(value, piece.format);
                    if (!item.value.isValid()) item.value = value;
                }
                if (continued && look.kind == ItemLook::Kind::Text) continue;
            }
            visitor(item);
        }
    }
}

void Document::draw(const Placed &item, Canvas &canvas)
{
    const ItemLook &look = item.look;
    const QRgb color = item.change.flags & ItemChange::Color ? item.change.color : look.color;
    const QRgb fill = item.change.flags & ItemChange::Fill ? item.change.fill : look.fill;
    int style = look.style;
    if (item.change.flags & ItemChange::Bold) style |= Typeface::Bold;
    if (item.change.flags & ItemChange::NotBold) style &= ~Typeface::Bold;

    switch (look.kind) {
    case ItemLook::Kind::Text:
        if (qAlpha(fill)) canvas.box(item.place, 0, 0, 0, fill);
        drawText(canvas, look, item.text, item.place, {&Typeface::get(style), look.size, color, look.rotation},
                 item.value.typeId() == QMetaType::QString ? isFigure(item.value.toString())
                                                           : !item.value.isNull() || isFigure(item.text));
        break;
    case ItemLook::Kind::Box:
        if (!look.dotted) canvas.box(item.place, look.radius, look.thick, color, fill);
        for (double at = 0, length = std::max(item.place.width(), item.place.height()); look.dotted && at < length;
             at += 1.2) {
            const double dash = std::min(0.6, length - at);
            const bool flat = item.place.height() == 0;
            canvas.box({item.place.topLeft() + (flat ? QPointF(at, 0) : QPointF(0, at)),
                        flat ? QSizeF(dash, 0) : QSizeF(0, dash)},
                       0, look.thick, color, 0);
        }
        break;
    case ItemLook::Kind::Image:
        if (item.change.flags & ItemChange::Picture) {
            const QImage &picture = item.run.pictures[item.change.picture];
            const QSizeF size = QSizeF(picture.size()).scaled(item.place.size(), Qt::KeepAspectRatio);
            canvas.image({item.place.center() - QPointF(size.width(), size.height()) / 2, size}, picture);
        }
        break;
    case ItemLook::Kind::Check: {
        const QRectF box = item.place;
        canvas.box(box, 0.4, 0.2, color, 0);
        if (Value::isTrue(item.value.isNull() ? QVariant(item.text) : item.value))
            canvas.stroke({box.topLeft() + QPointF(box.width() * 0.22, box.height() * 0.52),
                           box.topLeft() + QPointF(box.width() * 0.42, box.height() * 0.74),
                           box.topLeft() + QPointF(box.width() * 0.8, box.height() * 0.26)},
                          box.width() * 0.11, color);
        break;
    }
    case ItemLook::Kind::Barcode:
    case ItemLook::Kind::QrCode:
        if (item.text.isEmpty()) break;
        try {
            if (look.kind == ItemLook::Kind::Barcode) drawBarcode(canvas, look, item.text, item.place);
            else drawQr(canvas, look, item.text, item.place);
        } catch (const std::exception &error) { // said where the code should stand; the rest of the page is sound
            drawText(canvas, look, QString::fromUtf8(error.what()), item.place,
                     {&Typeface::get(Typeface::Regular), 7, 0xffb00020}, false);
        }
        break;
    }
}

void Document::draw(int page, Canvas &canvas) const
{
    visit(page, [&](const Placed &item) { draw(item, canvas); });
}

const ItemLook *Document::itemAt(int page, QPointF place) const
{
    const ItemLook *found = nullptr;
    visit(page, [&](const Placed &item) {
        if (item.place.adjusted(-0.5, -0.5, 0.5, 0.5).contains(place) && item.look.line > 0) found = &item.look;
    });
    return found;
}

std::vector<QRectF> Document::placesOf(int page, int line, int column) const
{
    std::vector<QRectF> places;
    visit(page, [&](const Placed &item) {
        if (item.look.line == line && item.look.column == column) places.push_back(item.place);
    });
    return places;
}

// ---- Finding a text -----------------------------------------------------------------------------------------------

namespace {

class FindingCanvas : public Canvas
{
public:
    FindingCanvas(const QString &wanted, int page, std::vector<Document::Found> &found)
        : m_wanted(wanted), m_page(page), m_found(found)
    {
    }

    void text(QPointF baseline, QStringView text, const TextStyle &style) override
    {
        const QString folded = Format::folded(text);
        if (folded.size() != text.size()) return; // letters that fold into two stand in no Portuguese text
        for (qsizetype at = folded.indexOf(m_wanted); at >= 0; at = folded.indexOf(m_wanted, at + 1)) {
            const double em = Typeface::millimetres(style.size);
            const double from = style.face->width(text.left(at), style.size),
                         width = style.face->width(text.mid(at, m_wanted.size()), style.size);
            m_found.push_back({m_page, {baseline.x() + from, baseline.y() - 0.95 * em, width, 1.2 * em}});
        }
    }
    void box(const QRectF &, double, double, QRgb, QRgb) override {}
    void bars(const std::vector<QRectF> &) override {}
    void stroke(const std::vector<QPointF> &, double, QRgb) override {}
    void image(const QRectF &, const QImage &) override {}

private:
    const QString &m_wanted;
    int m_page;
    std::vector<Document::Found> &m_found;
};

} // namespace

std::vector<Document::Found> Document::find(const QString &text, int most) const
{
    std::vector<Found> found;
    const QString wanted = Format::folded(text.trimmed());
    for (int page = 0; page < pageCount() && !wanted.isEmpty() && int(found.size()) < most; ++page) {
        FindingCanvas canvas(wanted, page, found);
        draw(page, canvas);
    }
    return found;
}
