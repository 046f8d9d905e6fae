#pragma once

#include "base/message.h"

// Price and tax are those of the route, which is mostly the one with which a document began.
inline bool AceitaRotaDeOutrosEstados(const QString &rota, const QString &daRota, const QString &daCarga)
{
    const QString pergunta = QStringLiteral("A rota %1 é de %2, e a mercadoria vai de %3.\r\n"
                                            "O preço e o ICMS são os da rota.\r\n\r\nDeseja continuar com ela?");
    return Message::confirm(pergunta.arg(rota, daRota, daCarga), Message::Answer::No);
}
