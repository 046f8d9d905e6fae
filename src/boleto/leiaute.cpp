#include "boleto/leiaute.h"

namespace Boleto {

template <> Money Lido::como(QStringView campo) { return Money::fromCents(campo.toLongLong()); }

template <> QDate Lido::como(QStringView campo)
{
    const int ano = campo.mid(4).toInt();
    return {campo.size() == 6 ? 2000 + ano : ano, campo.mid(2, 2).toInt(), campo.left(2).toInt()};
}

} // namespace Boleto
