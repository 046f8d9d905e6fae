// What a prepared page is drawn on: the screen, a printer, a PDF file, or a list of the texts on it. Lengths are
// millimetres from the page's top left corner.
#pragma once

#include "report/typeface.h"

#include <QImage>
#include <QPointF>
#include <QRectF>

struct TextStyle
{
    const Typeface *face = nullptr;
    double size = 8; // points
    QRgb color = 0xff000000;
    double rotation = 0; // degrees, counter-clockwise, about the text's own start
};

class Canvas
{
public:
    virtual ~Canvas() = default;
    virtual void text(QPointF baseline, QStringView text, const TextStyle &style) = 0;
    // A rectangle with an outline, a filling, or both. Alpha 0 leaves one out; a line is a box without height or width.
    virtual void box(const QRectF &rect, double radius, double thick, QRgb line, QRgb fill) = 0;
    virtual void bars(const std::vector<QRectF> &bars) = 0; // black, without smoothing
    virtual void stroke(const std::vector<QPointF> &points, double thick, QRgb line) = 0;
    virtual void image(const QRectF &rect, const QImage &picture) = 0;
};
