// Who pays the tax of a bill, and which state gets it, hangs on its CFOP alone.
#pragma once

#include <QString>

struct ParDeCfops
{
    int dentro, fora; // for transports within a state and beyond it

    constexpr bool tem(int cfop) const { return cfop == dentro || cfop == fora; }
    int entre(const QString &coleta, const QString &entrega) const { return coleta == entrega ? dentro : fora; }
};

inline constexpr ParDeCfops cfopsDoSubstituto{5360, 6360}; // who has it carried pays it
inline constexpr ParDeCfops cfopsDeOutraUF{5932, 6932};    // the state where the transport began gets it
inline constexpr int cfopParaOExterior = 7358;             // delivered in another country
inline constexpr ParDeCfops cfopsSemNota{5359, 6359};      // the goods need no nota: mostly a private person's
