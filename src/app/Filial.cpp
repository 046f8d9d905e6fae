#include "app/Filial.h"

#include "app/DataModulo.h"

DataRow LeFilial(const QVariant &codigo)
{
    return Dados->IB_Frelvano.row("select FILIAL.*, UF.DESCRICAO as UF from FILIAL left join UF "
                                  "on UF.COD_UF = FILIAL.COD_UF where FILIAL.COD_FILIAL = :filial",
                                  {{"filial", codigo}});
}

QString DaFilial(const QVariant &codigo)
{
    const bool here = codigo.isNull() || codigo == Dados->qrFilial.value("COD_FILIAL");
    return here ? QString() : " da filial " + codigo.toString();
}
