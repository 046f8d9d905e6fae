// The CPF or CNPJ by which a register knows companies and people. Leaving it in a new record checks it and fills in
// what follows from it. Who is registered already is not registered twice: the new record is given up,
// and his is shown. A number that is corrected later is checked, too, and can't become that of another.
//
//     Documento(*this, edtCnpj, {.tipo = "JF", .inscricao = "INSCRICAO", .nome = &edtRazaoSocial});
#pragma once

#include "app/forms/ModeloCadastro.h"

struct LigadosAoDocumento
{
    QString tipo = {};      // the column that tells companies from people: 'J', 'F', 'C'
    QString inscricao = {}; // the state registration: people have none
    Edit *nome = nullptr;   // labelled "Nome" for people, "Razão Social" for companies
    // While true the record is a further one of a company that may be registered already: of kind 'C'.
    const bool *corporativo = nullptr;
};

void Documento(TFrModeloCadastro &tela, Edit &documento, const LigadosAoDocumento &ligados);
