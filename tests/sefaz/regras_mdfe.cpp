#include "regras.h"

namespace sefaz {

const Regras &regrasDoMDFe()
{
    static const Regras regras;
    return regras;
}

} // namespace sefaz
