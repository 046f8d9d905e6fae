#pragma once

#include "base/rotinas.h"

// The documents refuse what is no telephone number. The field often holds a second one or an extension: "3232-1234/35".
inline QString Telefone(const QString &digitado)
{
    QString numero = SoNumeros(digitado.section(u'/', 0, 0));
    if (numero.size() > 11 && numero.startsWith(u"55")) numero.remove(0, 2); // the country's code
    return numero.size() >= 7 && numero.size() <= 12 ? numero : QString();
}
