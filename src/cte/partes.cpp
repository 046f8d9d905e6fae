#include "cte/partes.h"

namespace cte {

TParte Parte(const TCTe &cte, TcteTomador qual)
{
    using enum TcteTomador;
    switch (qual) {
    case tmRemetente: {
        const TRem &r = cte.rem;
        return {r.CNPJCPF, r.IE, r.xNome, r.xFant, r.fone, r.email, r.enderReme};
    }
    case tmExpedidor: {
        const TExped &e = cte.exped;
        return {e.CNPJCPF, e.IE, e.xNome, {}, e.fone, e.email, e.enderExped};
    }
    case tmRecebedor: {
        const TReceb &r = cte.receb;
        return {r.CNPJCPF, r.IE, r.xNome, {}, r.fone, r.email, r.enderReceb};
    }
    case tmDestinatario: {
        const TDest &d = cte.dest;
        return {d.CNPJCPF, d.IE, d.xNome, {}, d.fone, d.email, d.enderDest};
    }
    case tmOutros: break;
    }
    const TToma4 &t = cte.ide.toma4;
    return {t.CNPJCPF, t.IE, t.xNome, t.xFant, t.fone, t.email, t.enderToma};
}

TParte Tomador(const TCTe &cte)
{
    if (cte.ide.modelo == 67) {
        const TToma &t = cte.toma;
        return {t.CNPJCPF, t.IE, t.xNome, t.xFant, t.fone, t.email, t.enderToma};
    }
    return Parte(cte, cte.ide.toma4.xNome.isEmpty() ? cte.ide.toma03.Toma : TcteTomador::tmOutros);
}

} // namespace cte
