// The program's own icons: lines on a grid of 24, one file each in ui/icons, named by what they stand for. They take
// the colour of the text and are sharp at every size.
//
//     btnImprimir.setIcon(Icon("imprimir"));
#pragma once

#include <QColor>
#include <QIcon>

class Icon : public QIcon
{
public:
    explicit Icon(const QString &name, const QColor &color = {});
};
