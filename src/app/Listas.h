// The registers that others choose from, each described once:
//
//     edtOrigem.lists(Listas::Destinos(qrOrigem), "APELIDO", {"CIDADE", "UF"}).bind("COD_ORIGEM")
//
// The query is open when it comes back, and nothing is chosen in it.
#pragma once

#include "data/query.h"

namespace Listas {

Query &Estados(Query &lista);  // by DESCRICAO, the two letters
Query &Filiais(Query &lista);  // by APELIDO; closed branches too, for older records name them
Query &Destinos(Query &lista); // by APELIDO, with CIDADE and UF
Query &Rotas(Query &lista);    // by DESCRICAO, with the states ORIGEM and DESTINO
Query &Tabelas(Query &lista);  // the rate tables, by DESCRICAO
Query &ItensFrete(Query &lista);
Query &TiposMercadoria(Query &lista);
Query &Cfops(Query &lista);        // shown as NOME: "5353 - Prestação de serviço ..."
Query &Regimes(Query &lista);      // of taxation
Query &Clientes(Query &lista);     // by RAZAOSOCIAL
Query &Fornecedores(Query &lista); // by RAZAO_SOCIAL
Query &Usuarios(Query &lista);     // by NOME; no profiles
Query &Motoristas(Query &lista);   // by NOME
Query &Veiculos(Query &lista);     // by PLACA, with TIPO, CATEGORIA and the owner's name as PROPRIETARIO
Query &Setores(Query &lista);
Query &TiposDeAtendimento(Query &lista);
Query &EspeciesDeMercadoria(Query &lista);
Query &GruposDeFaturamento(Query &lista);
Query &Vendedores(Query &lista); // by NOME

// Any other register, by its description.
Query &Cadastro(Query &lista, const QString &tabela, const QString &chave,
                const QString &descricao = QStringLiteral("DESCRICAO"));

// A list that the caller has described: in its first ordering, and open like the others.
Query &Abre(Query &lista);

} // namespace Listas
