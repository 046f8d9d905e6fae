// A question whose "Não" does something, too. Who wants neither gives it all up with "Cancelar" or Escape.
#pragma once

#include "base/message.h"
#include "ui/control.h"

inline Message::Answer Pergunta(const QString &texto, Message::Answer padrao)
{
    using enum Message::Answer;
    return Message::show({Message::Kind::Confirmation, texto, {Yes, No, Cancel}, padrao});
}

// Whether he goes back to this field, to mend what is asked about.
inline bool VoltaA(Control &campo, const QString &pergunta)
{
    const bool back = Message::goesBack(pergunta);
    if (back) campo.focus();
    return back;
}

// For a dialog whose list is worth nothing before its "Ok".
inline bool DesisteDaLista()
{
    return Message::confirm("O que foi alterado nesta lista será perdido.\r\nDeseja realmente cancelar?",
                            Message::Answer::No);
}
