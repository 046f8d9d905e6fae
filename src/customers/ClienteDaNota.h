// Registers a party of an electronic nota as a customer: unseen, as long as the register lacks nothing.
#pragma once

#include "app/forms/OutraTela.h"

// As the nota has it: its texts may be longer than the register's, and its postal code is a number.
struct ClienteDaNota
{
    QString documento, razaoSocial, nomeFantasia{}, inscricao{}, telefone{};
    QString logradouro{}, numero{}, complemento{}, bairro{}, cep{}, cidade{}, codigoIbge{};
};

// The new customer, or the one who has this document already. The form is shown filled in when it objects, and when he
// has a state registration and `comRegime` wants his tax regime with it, which no nota tells. None when the user may
// not register him, or gives up.
Registro CadastraClienteNFe(const ClienteDaNota &cliente, bool comRegime = false);
