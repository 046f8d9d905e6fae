#include "fiscal/Apuracao.h"

#include "app/DataModulo.h"
#include "base/message.h"

namespace {

const QList<qint64> filiaisSemEstorno = {3};

} // namespace

std::optional<Apuracao> RealizaCalculos(const Periodo &periodo)
{
    const QVariantMap regime = Dados->IB_Frelvano.row(
        "select T.PORCENTAGEM_DESCONTO from REGISTRO R "
        "join REGIME_TRIBUTACAO T on T.CODIGO_REGIME_TRIBUTACAO = R.CODIGO_REGIME_TRIBUTACAO");
    if (regime.isEmpty()) {
        Message::warning("O regime de Tributação não foi definido nos\r\nparâmetros do sistema.");
        return {};
    }

    const QVariantMap somas = Dados->IB_Frelvano.row(R"(
        select sum(round(C.VALOR_ICMS, 2)) as TOTAL,
               sum(iif(C.COD_CFOP <> 6360, round(C.VALOR_ICMS, 2), 0)) as PROPRIO,
               sum(iif(C.COD_CFOP = 6360 and C.CANCELADO = 'F', round(C.VALOR_ICMS, 2), 0)) as SUBSTITUIDO
        from CTRC C where C.CANCELADO <> 'T' and)" + conhecimentosDoPeriodo, periodo.parametros());
    const Money fator = regime["PORCENTAGEM_DESCONTO"].value<Money>(); // 0,2 is 20 %
    return Apuracao{
        .TotalImposto_CTRC = somas["TOTAL"].value<Money>(),
        .Outros_Creditos = Money::proportion(somas["PROPRIO"].value<Money>(), fator, 1, 2),
        .EstornoDebito = filiaisSemEstorno.contains(periodo.filial) ? Money() : somas["SUBSTITUIDO"].value<Money>()};
}
