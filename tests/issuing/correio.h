// The account from which CT-es are mailed, at the tests' mail server.
#pragma once

#include "../net/testmail.h"
#include "emissao.h"

inline TestMail &configuraCorreio(Emissao &teste)
{
    TestMail &correio = TestMail::server();
    correio.trust();
    correio.forget();
    teste.banco.execute(
        "update PARAMETROS_CTRC set EMAIL_CTE_SMTP = :servidor, EMAIL_CTE_PORTA = :porta, "
        "EMAIL_CTE_USUARIO = 'maria', EMAIL_CTE_SENHA = :senha, EMAIL_CTE_EMAIL = 'cte@serra.example'",
        {{"servidor", correio.host}, {"porta", correio.smtps}, {"senha", Secret::encrypt(correio.password)}});
    return correio;
}
