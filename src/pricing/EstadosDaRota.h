#pragma once

#include "base/message.h"

// Price and tax are those of the route, which is mostly the one with which a document began.
inline bool AceitaRotaDeOutrosEstados(const QString &rota, const QString &daRota, const QString &daCarga)
{
    const QString pergunta = QStringLiteral("A rota %1 é de %2, e a mercadoria vai de %3.\r\n"
                                            "O preço e o ICMS são os da rota.\r\n\r\nDeseja continuar com ela?");
    return Message::confirm(pergunta.arg(rota, daRota, daCarga), Message::Answer::No);
}

// `daCidade` is another route, with prices of its own, between the very towns of the goods.
inline bool AceitaRotaDeOutraCidade(const QString &rota, const QString &cidade, const QString &daCidade)
{
    const QString pergunta = QStringLiteral("A entrega é em %1, e há uma rota para lá: %2.\r\nO preço é o da rota."
                                            "\r\n\r\nDeseja continuar com a rota %3?");
    return Message::confirm(pergunta.arg(cidade, daCidade, rota), Message::Answer::No);
}
