#include "report/paintercanvas.h"

#include <QGlyphRun>
#include <QPolygonF>

void PainterCanvas::text(QPointF baseline, QStringView text, const TextStyle &style)
{
    const double pixels = Typeface::millimetres(style.size) * m_scale;
    const double unit = pixels / style.face->units();
    QList<quint32> indexes;
    QList<QPointF> positions;
    indexes.reserve(text.size());
    positions.reserve(text.size());
    double x = 0;
    for (QChar c : text) {
        const Typeface::Glyph glyph = style.face->glyph(c);
        indexes.append(glyph.index);
        positions.append({x, 0});
        x += glyph.advance * unit;
    }
    QGlyphRun run;
    run.setRawFont(style.face->font(pixels));
    run.setGlyphIndexes(indexes);
    run.setPositions(positions);
    m_painter.setPen(QColor::fromRgba(style.color));
    if (style.rotation == 0) {
        m_painter.drawGlyphRun(baseline * m_scale, run);
        return;
    }
    m_painter.save();
    m_painter.translate(baseline * m_scale);
    m_painter.rotate(-style.rotation);
    m_painter.drawGlyphRun({}, run);
    m_painter.restore();
}

void PainterCanvas::box(const QRectF &rect, double radius, double thick, QRgb line, QRgb fill)
{
    const bool outlined = qAlpha(line) > 0 && thick > 0;
    QPen pen(QColor::fromRgba(line), thick * m_scale);
    pen.setJoinStyle(Qt::MiterJoin);
    pen.setCapStyle(Qt::FlatCap);
    m_painter.setPen(outlined ? pen : QPen(Qt::NoPen));
    const QRectF r = scaled(rect);
    if (rect.width() == 0 || rect.height() == 0) {
        m_painter.drawLine(r.topLeft(), r.bottomRight());
        return;
    }
    m_painter.setBrush(qAlpha(fill) > 0 ? QBrush(QColor::fromRgba(fill)) : QBrush(Qt::NoBrush));
    if (radius > 0) m_painter.drawRoundedRect(r, radius * m_scale, radius * m_scale);
    else m_painter.drawRect(r);
}

void PainterCanvas::bars(const std::vector<QRectF> &bars)
{
    const bool smooth = m_painter.testRenderHint(QPainter::Antialiasing);
    m_painter.setRenderHint(QPainter::Antialiasing, m_scale < 12); // on paper bars end at whole dots
    for (const QRectF &bar : bars) m_painter.fillRect(scaled(bar), Qt::black);
    m_painter.setRenderHint(QPainter::Antialiasing, smooth);
}

void PainterCanvas::stroke(const std::vector<QPointF> &points, double thick, QRgb line)
{
    QPolygonF polygon;
    for (const QPointF &point : points) polygon << point * m_scale;
    m_painter.setPen(QPen(QColor::fromRgba(line), thick * m_scale, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    m_painter.drawPolyline(polygon);
}

void PainterCanvas::image(const QRectF &rect, const QImage &picture)
{
    m_painter.setRenderHint(QPainter::SmoothPixmapTransform);
    m_painter.drawImage(scaled(rect), picture);
}
