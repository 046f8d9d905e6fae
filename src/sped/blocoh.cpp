#include "sped/blocoh.h"

namespace Sped {

// The reason came with version 005 and July 2012. Before, taxpayers of profile D had one fixed reason.
void RegistroH005::linha(Escrita &e) const
{
    e << DT_INV << VL_INV;
    if (e.desde(vlVersao104)) {
        if (e.DT_FIN >= QDate(2012, 7, 1)) e << MOT_INV;
    } else if (e.IND_PERFIL == pfPerfilD) e.texto(u"05");
}

} // namespace Sped
