// Registers a party of an electronic invoice as a customer. The form is shown only when it asks for more than the
// invoice tells.
#pragma once

#include "app/forms/OutraTela.h"

// As the invoice has it: its texts may be longer than the register's, and its postal code is a number.
struct ClienteDaNota
{
    QString documento, razaoSocial, nomeFantasia{}, inscricao{}, telefone{};
    QString logradouro{}, numero{}, complemento{}, bairro{}, cep{}, cidade{}, codigoIbge{};
};

// The new customer, or the one who has this document already. None when the user gave up completing him.
Registro CadastraClienteNFe(const ClienteDaNota &cliente);
