// The address behind a postal code, for every form that has one. Leaving the field fills in an address that is still
// empty; the search key opens the postal-code search and takes what was chosen there.
//
//     BuscaCep(edtCep, TbPrincipal, {.rua = "LOGRADOURO", .bairro = "BAIRRO", .cidade = "CIDADE", .codUf = "COD_UF"});
#pragma once

#include "ui/edits.h"

struct ColunasEndereco
{
    QString rua, bairro, cidade;
    QString uf = {};    // a column with the state's two letters
    QString codUf = {}; // or with its code
    QString codigoIbge = {};
};

void BuscaCep(Edit &cep, DataSet &linha, const ColunasEndereco &colunas);
