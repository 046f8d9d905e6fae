#include "operations/dispatch/EtiquetaRecebimento.h"

#include "app/DataModulo.h"
#include "base/message.h"
#include "base/settings.h"
#include "report/report.h"

#include <QPrinterInfo>

EtiquetaRecebimento EtiquetaRecebimento::De(qint64 recebimento, qint64 filial)
{
    Query linha(Dados->IB_Frelvano);
    linha
        .select("select R.*, E.ABREVIATURA from RECEBE_MERCADORIAS R "
                "left join ESPECIE_MERCADORIA E on E.COD_ESPECIE_MERCADORIA = R.COD_ESPECIE_MERCADORIA "
                "where R.COD_CTRC = :recebimento and R.COD_FILIAL = :filial")
        .parameter("recebimento", recebimento)
        .parameter("filial", filial)
        .open();
    Report modelo("operations/etiqueta_recebimento");
    modelo.data(linha)
        .set("FILIAL", Dados->qrFilial.value("APELIDO"))
        .set("EtiquetaRecebimentoTelefones", Settings::text("etiqueta_recebimento.telefones"));
    const qint64 grupos = linha.integer("AGRUPAMENTO");
    const QString propria =
        Dados->IB_Frelvano
            .value("select NOME from IMPRESSORAS where COD_IMPRESSORA = :impressora and COD_FILIAL = :filial",
                   {{"impressora", Dados->tbParametro_CTRC.value("COD_IMPRESSORA_RECEBIMENTO")},
                    {"filial", Dados->qrFilial.value("COD_FILIAL")}})
            .toString();
    return {modelo.prepare(), int(grupos != 0 ? grupos : linha.integer("VOLUMES")),
            propria.isEmpty() ? QPrinterInfo::defaultPrinterName() : propria};
}

void EtiquetaRecebimento::imprime() const
{
    const QString onde = impressora.isEmpty() ? QString() : " em " + impressora;
    const QString quantas = QString::number(copias) + (copias == 1 ? " etiqueta" : " etiquetas");
    if (copias > 0 && Message::confirm("Confirma a impressão de " + quantas + onde + u'?'))
        etiqueta.print(impressora, copias);
}
