#include "operations/collections/Parametros.h"

#include "app/Contador.h"
#include "app/DataModulo.h"

Query &ParametrosDaColeta()
{
    Query &parametros = Dados->tbParametro_Coleta;
    parametros.reopen();
    parametros.first();
    return parametros;
}

QVariant ProximoNumeroDeColeta()
{
    const TransactionAside aside(Dados->IB_Frelvano);
    return QuandoLivre([] {
        TransactionGuard locked(Dados->IB_Frelvano);
        Dados->script.execute("update PARAMETROS_COLETA set NUMERO = coalesce(NUMERO, 0) + 1");
        const QVariant numero = Dados->IB_Frelvano.value("select NUMERO from PARAMETROS_COLETA");
        locked.commit();
        return numero;
    });
}

void GravaUltimaImpressa(qint64 coleta)
{
    SeLivre([coleta] {
        Dados->script.execute("update PARAMETROS_COLETA set ULTIMA_IMPRESSA = :coleta", {{"coleta", coleta}});
    });
}
