// What stands on a prepared page, as a test reads it.
#pragma once

#include "data/memorytable.h"
#include "report/canvas.h"
#include "report/report.h"
#include "report/template.h"

#include <QProcess>

#include <string>
#include <vector>

struct Mark // a text or a filled frame
{
    std::string text;
    double x, y;
    QRgb color;
    bool bold = false;
};

class MarkCanvas : public Canvas
{
public:
    std::vector<Mark> texts, fills;
    void text(QPointF at, QStringView text, const TextStyle &style) override
    {
        texts.push_back(
            {text.toString().toStdString(), at.x(), at.y(), style.color, bool(style.face->style() & Typeface::Bold)});
    }
    void box(const QRectF &rect, double, double, QRgb, QRgb fill) override
    {
        if (qAlpha(fill)) fills.push_back({{}, rect.x(), rect.y(), fill});
    }
    void bars(const std::vector<QRectF> &) override {}
    void stroke(const std::vector<QPointF> &, double, QRgb) override {}
    void image(const QRectF &, const QImage &) override {}
};

inline std::vector<Mark> marks(const Document &document, int page)
{
    MarkCanvas canvas;
    document.draw(page, canvas);
    return canvas.texts;
}

// The texts of a page in the order in which they were printed: "A|B|C".
inline std::string texts(const Document &document, int page)
{
    std::string all;
    for (const Mark &mark : marks(document, page)) all += (all.empty() ? "" : "|") + mark.text;
    return all;
}

inline Column makeColumn(const char *name, Column::Type type = Column::Type::Text)
{
    Column column;
    column.name = QLatin1String(name);
    column.type = type;
    return column;
}

// What another program says about a file.
inline std::string run(const QString &program, const QStringList &arguments)
{
    QProcess process;
    process.start(program, arguments);
    process.waitForFinished(60000);
    return process.readAllStandardOutput().toStdString();
}
