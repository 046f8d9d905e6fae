// The banks, each in a file of its own.
#pragma once

#include "boleto/BrBanco.h"

namespace Boleto {

using CriaBanco = std::unique_ptr<TBrBancoClass>(TBrBoleto &);

// major/
CriaBanco criaBancoBrasil, criaBancoBrasilAPI, criaCaixaEconomica, criaBancoItau, criaBancoSantander,
    criaBancoBradesco, criaBancoHSBC, criaBancoSafra;
// regional/
CriaBanco criaBanrisul, criaBancoBanestes, criaBancoABCBrasil, criaBancoBanese, criaBancoAmazonia, criaBancoNordeste,
    criaBancoMercantil, criaBancoPine, criaBancoBic, criaBancoDaycoval, criaBancoBRB, criaBancoCitiBank;
// cooperative/
CriaBanco criaBancoob, criaBancoCecred, criaBancoSicredi, criaUniprime, criaUniprimeNortePR, criaBancoUnicredRS,
    criaBancoUnicredES, criaBancoCredisis;
// ../cooperativa.cpp
CriaBanco criaCooperativaSicoob, criaCooperativaDiviCred;

} // namespace Boleto
