// The registers of this floor that others choose from; used like those of app/Listas.h.
#pragma once

#include "app/Listas.h"

namespace Listas {

Query &Bancos(Query &lista);
// By DESCRICAO, with the bank's name as NOME_BANCO, "CAIXA - 2" as DESCRITIVA and "1234 - 456789 - BANCO X" as
// BANCO_DESCRICAO.
Query &ContasBancarias(Query &lista);
// The agreements with banks, by DESCRICAO, with BANCO, its name, NOME_CARTEIRA, and "Ativo" or "Inativo" as SITUACAO.
Query &Convenios(Query &lista, const QString &quais = {});
Query &PlanoDeContas(Query &lista, QChar tipo = {}); // 'E' entries, 'S' exits; without a kind both
Query &CentrosDeCusto(Query &lista);                 // by DESCRICAO, with the name of its GRUPO
Query &GruposDeContas(Query &lista);
Query &TiposDeDocumento(Query &lista); // also known by SIGLA: the abbreviation or, without one, the description
Query &TiposDeCobranca(Query &lista);
Query &LocaisDePagamento(Query &lista);
Query &FormasDePagamento(Query &lista); // with PGTO_A_VISTA and CONTROLAR_COMO_CHEQUE

} // namespace Listas
