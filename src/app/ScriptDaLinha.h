// A row's change as the statement that repeats it in another branch.
#pragma once

#include "data/query.h"

namespace ScriptDaLinha {

QString inclusao(const Query &linha); // " INSERT INTO SETOR ( COD_SETOR,DESCRICAO ) values ( 7,'VENDAS' ); "
// The write that the query is about to make; empty when it changes nothing.
QString escrita(Query &linha);
QString tipo(const Query &linha); // INSERT, UPDATE, DELETE

} // namespace ScriptDaLinha
