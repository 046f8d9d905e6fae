#pragma once

#include <QScreen>
#include <QWidget>

// Shows the list or calendar of a field: below it, or above it where there is no room; never beyond the edge.
inline void popUp(QWidget &popup, const QWidget &field)
{
    const QRect room = field.screen()->availableGeometry();
    QPoint corner = field.mapToGlobal(QPoint(0, field.height() + 1));
    if (corner.y() + popup.height() > room.bottom()) corner.ry() -= field.height() + popup.height() + 2;
    corner.setX(std::max(room.left(), std::min(corner.x(), room.right() - popup.width())));
    popup.move(corner);
    popup.show();
}
