#include "ui/busy.h"

#include "ui/style.h"

#include <QPainter>

#include <cmath>
#include <numbers>

namespace {
constexpr int dots = 8;
}

Busy::Busy(QWidget *parent, const QString &name) : QWidget(parent), Fluent<Busy>(this, parent, name)
{
    setMinimumSize(sizeHint());
    connect(&m_timer, &QTimer::timeout, this, [this] { ++m_step, update(); });
    m_timer.start(110);
}

void Busy::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.translate(rect().center());
    const double radius = std::min(width(), height()) / 2.0 - 5;
    for (int i = 0; i < dots; ++i) {
        QColor color = Style::accent;
        color.setAlphaF(0.15 + 0.85 * ((i + dots - m_step % dots) % dots) / (dots - 1));
        painter.setBrush(color);
        const double angle = 2 * std::numbers::pi * i / dots;
        painter.drawEllipse(QPointF(std::cos(angle) * radius, std::sin(angle) * radius), 4, 4);
    }
}
