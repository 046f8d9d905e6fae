#include "ui/icons.h"

#include "ui/style.h"

#include <QFile>
#include <QIconEngine>
#include <QPainter>
#include <QSvgRenderer>

namespace {

QString path(const QString &name) { return QStringLiteral(":/icons/%1.svg").arg(name); }

class LineEngine : public QIconEngine
{
public:
    LineEngine(const QByteArray &svg, const QColor &color) : m_svg(svg), m_color(color) {}

    void paint(QPainter *painter, const QRect &rect, QIcon::Mode mode, QIcon::State) override
    {
        const QColor color = mode == QIcon::Disabled ? Style::faint : m_color;
        QSvgRenderer renderer(QByteArray(m_svg).replace("currentColor", color.name().toLatin1()));
        renderer.setAspectRatioMode(Qt::KeepAspectRatio);
        renderer.render(painter, rect);
    }

    QPixmap pixmap(const QSize &size, QIcon::Mode mode, QIcon::State state) override
    {
        QPixmap pixmap(size);
        pixmap.fill(Qt::transparent);
        QPainter painter(&pixmap);
        paint(&painter, QRect(QPoint(), size), mode, state);
        return pixmap;
    }

    QIconEngine *clone() const override { return new LineEngine(*this); }

private:
    QByteArray m_svg;
    QColor m_color;
};

QIconEngine *engine(const QString &name, const QColor &color)
{
    QFile file(path(name));
    if (!file.open(QIODevice::ReadOnly)) qWarning("no icon %s", qUtf8Printable(name));
    return new LineEngine(file.readAll(), color.isValid() ? color : Style::text);
}

} // namespace

Icon::Icon(const QString &name, const QColor &color) : QIcon(engine(name, color)) {}
