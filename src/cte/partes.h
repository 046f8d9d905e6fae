// The parties of a CT-e seen alike, whatever group each stands in.
#pragma once

#include "cte/modelo.h"

namespace cte {

struct TParte
{
    QString CNPJCPF, IE, xNome, xFant, fone, email;
    TEndereco endereco;
};

TParte Parte(const TCTe &cte, TcteTomador qual);
TParte Tomador(const TCTe &cte); // who takes the service and pays for it

} // namespace cte
