#include "sped/blocod.h"

namespace Sped {

void ForaDoPerfilA::confere(Escrita &e)
{
    if (e.IND_PERFIL == pfPerfilA)
        throw EBrSPEDFiscalException(
            QStringLiteral("O Registro %1 não deve ser gerado em movimentações de entrada nem saída, no Perfil A")
                .arg(e.codigo()));
}

void RegistroD100::confere(Escrita &)
{
    if (COD_SIT == sdDoctoNumInutilizada) CHV_CTE.clear(); // a number that was never used has no document
}

void RegistroD190::confere(Escrita &)
{
    CFOP.removeIf([](QChar c) { return QStringView(u" (),-./").contains(c); });
}

void RegistroD700::confere(Escrita &e)
{
    if (COD_MOD != u"62")
        e.falha("Registro D700: O código do modelo \"%1\" não está na lista de valores válidos \"[62]\"", COD_MOD);
    if (COD_SIT != sdRegular && COD_SIT != sdRegimeEspecNEsp)
        e.falha("Registro D700: O código da situação do documento fiscal \"0%1\" não está na lista de valores "
                "válidos \"[00, 08]\"",
                int(COD_SIT));
}

} // namespace Sped
