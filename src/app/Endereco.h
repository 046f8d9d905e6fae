// The fields of an address and what fills them in: the postal code, the city search, the list of states.
//
//     Endereco endereco{this};
//
//     endereco.monta(Manutencao);
//     endereco.edtCep.required("Informe o cep");
#pragma once

#include "app/BuscaCep.h"
#include "data/query.h"
#include "ui/lookup.h"
#include "ui/page.h"

class Window;

// Most tables call the columns alike, but for what they begin with.
struct ColunasNaTabela
{
    QString inicio = QStringLiteral("ENDERECO_");
    QString codUf = QStringLiteral("COD_UF");
    QString codigoIbge = QStringLiteral("ENDERECO_CIDADE_IBGE"); // empty: has none
};

class Endereco
{
public:
    // `fim`: how the names of its controls end, where a window has several addresses.
    explicit Endereco(Window *janela, const QString &fim = {});
    void monta(Page &pagina, const ColunasNaTabela &colunas = {});
    // Only binds them, for a page with rows of its own.
    void liga(const ColunasNaTabela &colunas = {});
    Page::Item Cidade() { return together(edtCidade, btnCidade); }
    ColunasEndereco colunas;

    Query qrUF;
    Edit edtCep, edtLogradouro, edtNumero, edtComplemento, edtBairro, edtCidade, edtIbge;
    Button btnCidade;
    LookupBox edtUF;
};
