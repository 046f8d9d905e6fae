// The address behind a postal code, for every form that has one. Leaving the field after a code was typed fills in an
// address that has no street yet; the search key opens the postal-code search and takes what was chosen there.
//
//     BuscaCep(edtCep, {.rua = "LOGRADOURO", .bairro = "BAIRRO", .cidade = "CIDADE", .codUf = "COD_UF"});
//
// app/Endereco.h has a whole address.
#pragma once

#include "ui/button.h"
#include "ui/edits.h"

struct ColunasEndereco
{
    QString rua = {}, bairro = {}, cidade = {};
    QString uf = {};    // a column with the state's two letters
    QString codUf = {}; // or with its code
    QString codigoIbge = {};
};

void BuscaCep(Edit &cep, const ColunasEndereco &colunas);

// The city search, by the button beside the city and by the search key in it. Nothing else fills in the city, its state
// and its code, for tax documents with a misspelt city are refused.
//
//     together(edtCidade.bind("CIDADE"),
//              BuscaCidade(btnCidade, edtCidade, {.codUf = "COD_UF", .codigoIbge = "COD_IBGE"}))
Button &BuscaCidade(Button &botao, Edit &cidade, const ColunasEndereco &colunas);

// A code that one may type: leaving it fills in its city, and the search key opens the city search.
void BuscaIbge(Edit &codigo, Edit &cidade, const ColunasEndereco &colunas);
