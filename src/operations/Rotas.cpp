#include "operations/Rotas.h"

#include "app/DataModulo.h"
#include "app/Listas.h"

Query &RotasDaFilial(Query &lista, const QString &condicao)
{
    Listas::Rotas(lista).where(condicao, {{"codFilial", Dados->qrFilial.value("COD_FILIAL")}}).reopen();
    return lista;
}
