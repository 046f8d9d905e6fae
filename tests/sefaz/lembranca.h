// Gives the tests' authority what an installation had authorised before it was started.
#pragma once

#include "data/connection.h"
#include "sefaz.h"

inline void lembraInstalacao(Sefaz &sefaz, Connection &banco)
{
    std::map<QString, int> desfechos;
    for (const DataRow &linha :
         banco.rows("select CHAVE_ACESSO, 101 as STATUS from CTRC where PROTOCOLO_CANCELAMENTO > '' union all "
                    "select CHAVE_ACESSO, iif(PROTOCOLO_CANCELAMENTO > '', 101, 132) from MANIFESTO "
                    "where PROTOCOLO_CANCELAMENTO > '' or PROTOCOLO_ENCERRAMENTO > ''"))
        desfechos[linha["CHAVE_ACESSO"].toString()] = linha["STATUS"].toInt();
    sefaz.lembrar(desfechos);
}
