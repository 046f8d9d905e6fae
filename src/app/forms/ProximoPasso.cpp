#include "app/forms/ProximoPasso.h"

#include "ui/icons.h"
#include "ui/style.h"

void DestacaBotao(Button &botao, const QString &icone, bool destacado)
{
    if (botao.property("main").toBool() == destacado) return;
    botao.setProperty("main", destacado);
    botao.setIcon(Icon(icone, destacado ? QColor(Qt::white) : QColor()));
    Style::refresh(botao);
}
