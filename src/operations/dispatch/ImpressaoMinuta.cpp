#include "operations/dispatch/ImpressaoMinuta.h"

#include "app/DataModulo.h"
#include "app/RotinasSistema.h"
#include "base/clock.h"
#include "base/message.h"
#include "report/report.h"

namespace {

constexpr auto impressa = R"(
    select M.*, E.DESCRICAO as ESPECIEMERCADORIA, U.NOME as USUARIO_IMPRESSAO,
           coalesce(nullif(F.IDENTIFICADOR, ''), F.CIDADE) as IDENTIFICADOR,
           (select first 1 T.TIPO_MERCADORIA from MINUTA_DESP_TIPO_MERCADORIA T
            where T.COD_MINUTA_DESPACHO = M.COD_MINUTA_DESPACHO and T.COD_FILIAL = M.COD_FILIAL
            order by T.COD) as TIPOMERCADORIA
    from MINUTAS_DESPACHO M
    join FILIAL F on F.COD_FILIAL = M.COD_FILIAL
    left join ESPECIE_MERCADORIA E on E.COD_ESPECIE_MERCADORIA = M.COD_ESPECIE_MERCADORIA
    left join USUARIO U on U.COD_USUARIO = M.COD_USUARIO_IMPRESSAO
    where M.COD_MINUTA_DESPACHO = :minuta and M.COD_FILIAL = :filial)";

bool podeImprimir(const DataSet &minuta)
{
    if (minuta.isNull("DATA_IMPRESSAO")) return true;
    const QString quem = minuta.string("USUARIO_IMPRESSAO");
    return Message::confirm("Esta minuta já foi impressa" + (quem.isEmpty() ? QString() : " pelo usuário\r\n" + quem)
                            + ".\r\nDeseja continuar?");
}

} // namespace

bool ImprimeMinuta(qint64 minuta, qint64 filial)
{
    Query linha(Dados->IB_Frelvano);
    linha.select(impressa).parameter("minuta", minuta).parameter("filial", filial).open();
    if (linha.isEmpty()) Message::warning("Este registro foi excluído por outro usuário.");
    if (linha.isEmpty() || !podeImprimir(linha)) return false;
    Dados->script.execute("update MINUTAS_DESPACHO set DATA_IMPRESSAO = :data, HORA_IMPRESSAO = :hora, "
                          "COD_USUARIO_IMPRESSAO = :usuario "
                          "where COD_MINUTA_DESPACHO = :minuta and COD_FILIAL = :filial",
                          {{"data", Clock::today()},
                           {"hora", Clock::now().time()},
                           {"usuario", Dados->qrUsuario.value("COD_USUARIO")},
                           {"minuta", minuta},
                           {"filial", filial}});
    Report folha("operations/minuta");
    folha.data(linha);
    folha.name = "Minuta de Despacho " + QString::number(minuta);
    VisualizarRelatorio(folha, false, {}, {});
    return true;
}
