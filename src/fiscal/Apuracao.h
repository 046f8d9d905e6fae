// The ICMS of a period, for the assessment book and for block E of the tax file. The carrier owes the tax on its bills,
// less a presumed credit, the tax that a substitute pays (CFOP 5360, 6360) and that which another state gets (5932,
// 6932); it takes no credit from what it buys. What was annulled or replaced is taken back.
#pragma once

#include "base/money.h"
#include "fiscal/Periodo.h"

#include <optional>

struct Apuracao // in whole cents, as the documents are declared
{
    Money TotalImposto_CTRC{};                 // of the exits
    Money Entradas{};                          // of annulments whose CFOP is one of entry
    Money Outros_Creditos{}, EstornoCredito{}; // the presumed credit, or what has to be given back of it
    Money EstornoDebito{};

    Money TotalCredito() const { return Entradas + Outros_Creditos + EstornoDebito; }
    Money SaldoDevedor() const { return TotalImposto_CTRC + EstornoCredito - TotalCredito(); } // negative: a credit
    Money Recolher() const { return std::max(SaldoDevedor(), Money()); }
    Money CredorSeguinte() const { return Recolher() - SaldoDevedor(); }
};

// Nothing, and the user knows, while the company has no tax regime.
std::optional<Apuracao> RealizaCalculos(const Periodo &periodo);
