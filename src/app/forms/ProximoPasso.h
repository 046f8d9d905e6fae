// The button that takes a document its next step stands out, for as long as the step is to be done.
#pragma once

#include "ui/button.h"

void DestacaBotao(Button &botao, const QString &icone, bool destacado);
