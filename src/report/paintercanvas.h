// Draws prepared pages with a QPainter: the preview and printers.
#pragma once

#include "report/canvas.h"

#include <QPainter>

class PainterCanvas : public Canvas
{
public:
    // `scale`: the painter's units in a millimetre.
    PainterCanvas(QPainter &painter, double scale) : m_painter(painter), m_scale(scale) {}

    void text(QPointF baseline, QStringView text, const TextStyle &style) override;
    void box(const QRectF &rect, double radius, double thick, QRgb line, QRgb fill) override;
    void bars(const std::vector<QRectF> &bars) override;
    void stroke(const std::vector<QPointF> &points, double thick, QRgb line) override;
    void image(const QRectF &rect, const QImage &picture) override;

private:
    QRectF scaled(const QRectF &r) const { return {r.topLeft() * m_scale, r.size() * m_scale}; }
    QPainter &m_painter;
    double m_scale;
};
