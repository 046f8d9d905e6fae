// The ICMS of a period, for the assessment book and for block E of the tax file. The carrier owes the tax on its bills,
// less a presumed credit and less the tax that a substitute pays (CFOP 6360); it takes no credit from what it buys.
#pragma once

#include "base/money.h"
#include "fiscal/Periodo.h"

#include <optional>

struct Apuracao // in whole cents, as the documents are declared
{
    Money TotalImposto_CTRC, Outros_Creditos, EstornoDebito;

    Money TotalCredito() const { return Outros_Creditos + EstornoDebito; }
    Money SaldoDevedor() const { return TotalImposto_CTRC - TotalCredito(); } // may be negative
};

// Nothing, and the user knows, while the company has no tax regime.
std::optional<Apuracao> RealizaCalculos(const Periodo &periodo);
