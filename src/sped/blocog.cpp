#include "sped/blocog.h"

namespace Sped {

void RegistroG140::confere(Escrita &e)
{
    if (!e.itens.contains(COD_ITEM))
        e.falha("(G-G140) ITENS: O código do item \"%1\" não existe no registro 0200", COD_ITEM);
}

} // namespace Sped
