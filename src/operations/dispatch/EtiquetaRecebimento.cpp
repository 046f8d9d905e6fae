#include "operations/dispatch/EtiquetaRecebimento.h"

#include "app/DataModulo.h"
#include "base/settings.h"
#include "report/report.h"

EtiquetaRecebimento EtiquetaRecebimento::De(qint64 recebimento, qint64 filial)
{
    Query linha(Dados->IB_Frelvano);
    linha.select("select R.*, E.ABREVIATURA from RECEBE_MERCADORIAS R "
                 "left join ESPECIE_MERCADORIA E on E.COD_ESPECIE_MERCADORIA = R.COD_ESPECIE_MERCADORIA "
                 "where R.COD_CTRC = :recebimento and R.COD_FILIAL = :filial")
        .parameter("recebimento", recebimento).parameter("filial", filial).open();
    Report modelo("operations/etiqueta_recebimento");
    modelo.data(linha)
        .set("FILIAL", Dados->qrFilial.value("APELIDO"))
        .set("EtiquetaRecebimentoTelefones", Settings::text("etiqueta_recebimento.telefones"));
    const qint64 grupos = linha.integer("AGRUPAMENTO");
    return {modelo.prepare(), int(grupos != 0 ? grupos : linha.integer("VOLUMES"))};
}

void EtiquetaRecebimento::imprime() const
{
    if (copias <= 0) return;
    const QVariant impressora = Dados->IB_Frelvano.value(
        "select NOME from IMPRESSORAS where COD_IMPRESSORA = :impressora and COD_FILIAL = :filial",
        {{"impressora", Dados->tbParametro_CTRC.value("COD_IMPRESSORA_RECEBIMENTO")},
         {"filial", Dados->qrFilial.value("COD_FILIAL")}});
    etiqueta.print(impressora.toString(), copias);
}
