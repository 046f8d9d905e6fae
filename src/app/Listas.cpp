#include "app/Listas.h"

namespace {

Query &opened(Query &list)
{
    list.open();
    list.moveBeforeFirst();
    return list;
}

} // namespace

Query &Listas::Estados(Query &lista)
{
    return opened(lista.select("SELECT * FROM UF").key("COD_UF").orderedBy("DESCRICAO", "UF"));
}

Query &Listas::Filiais(Query &lista)
{
    return opened(lista.select("SELECT FILIAL.COD_FILIAL, FILIAL.APELIDO, FILIAL.CIDADE, UF.DESCRICAO AS UF "
                               "FROM FILIAL LEFT JOIN UF ON UF.COD_UF = FILIAL.COD_UF")
                      .key("COD_FILIAL").orderedBy("APELIDO", "Filial").orderedBy("CIDADE", "Cidade")
                      .orderedBy("COD_FILIAL", "Código"));
}

Query &Listas::Destinos(Query &lista)
{
    return opened(lista.select("SELECT DESTINO.COD_DESTINO, DESTINO.APELIDO, DESTINO.CIDADE, UF.DESCRICAO AS UF "
                               "FROM DESTINO LEFT JOIN UF ON UF.COD_UF = DESTINO.COD_UF")
                      .key("COD_DESTINO").orderedBy("APELIDO", "Apelido").orderedBy("CIDADE", "Cidade")
                      .orderedBy({"UF", "UF.DESCRICAO", "UF.DESCRICAO DESC", "UF"}));
}
