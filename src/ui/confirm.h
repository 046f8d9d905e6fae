// A question about what stands in a field.
#pragma once

#include "ui/control.h"

// Like Message::confirm; after "Não" the cursor is in the field, to correct it.
inline bool confirmAt(Control &field, const QString &question, Message::Answer proposed = Message::Answer::No)
{
    if (Message::confirm(question, proposed)) return true;
    field.focus();
    return false;
}
