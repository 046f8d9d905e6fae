// Shows what the program says (base/message.h) in a modal box, with "Sim", "Não", "Ok" and "Cancelar".
#pragma once

namespace MessageBox {
void install();
}
