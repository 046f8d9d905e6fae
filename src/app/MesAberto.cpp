#include "app/MesAberto.h"

#include "app/DataModulo.h"
#include "base/rotinas.h"

QString LancadosDepois(const QString &numero, const QString &lancado, const QString &linhas,
                       const QVariantMap &valores)
{
    QStringList dias;
    for (const DataRow &dia : Dados->IB_Frelvano.rows(
             QStringLiteral("select %2 as DIA, list(%1, ', ') as NUMEROS from %3 and %2 - %4 >= :inicio "
                            "and %2 - %5 <= :fim group by 1 order by 1 desc")
                 .arg(numero, lancado, linhas).arg(primeirosDias).arg(diaDoPrazo), valores))
        dias << DataParaTexto(dia["DIA"].toDate()) + ": " + dia["NUMEROS"].toString();
    return dias.join("; ");
}
