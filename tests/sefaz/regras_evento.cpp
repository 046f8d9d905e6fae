#include "regras.h"

namespace sefaz {

const Regras &regrasDoEvento()
{
    static const Regras regras;
    return regras;
}

} // namespace sefaz
