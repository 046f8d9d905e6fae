// The banks, each in a file of its own.
#pragma once

#include "boleto/BrBanco.h"

namespace Boleto {

using CriaBanco = std::unique_ptr<TBrBancoClass>(TBrBoleto &);

CriaBanco criaBancoBrasil, criaBancoBrasilAPI, criaBancoob, criaBancoItau, criaBancoBradesco,
    criaBancoSantander,
    criaCaixaEconomica, criaCooperativaSicoob, criaCooperativaDiviCred;

} // namespace Boleto
