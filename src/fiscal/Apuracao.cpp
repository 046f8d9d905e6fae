#include "fiscal/Apuracao.h"

#include "app/DataModulo.h"
#include "base/message.h"

namespace {

// The bill C may annul or replace another one, O, whose tax is taken back. The tax of an annulment itself is a credit
// where its CFOP is one of entry, and else nothing.
const QString impostos = R"(
    select sum(iif(ENTRADA, 0, ICMS)) as SAIDAS, sum(iif(ENTRADA, ICMS, 0)) as ENTRADAS,
           sum(iif(SUBSTITUIDO, ICMS, 0)) as SUBSTITUIDO,
           sum(iif(ENTRADA, 0, iif(SEM_EFEITO and not SUBSTITUIDO, ICMS, 0) + ANULADO)) as NAO_DEVIDO
    from (select C.VALOR_ICMS as ICMS, coalesce(C.COD_CFOP between 1000 and 3999, false) as ENTRADA,)"
                         + pagoPeloSubstituto("C") + "as SUBSTITUIDO, C.TIPO_CTRC = 'ANULAÇÃO' or" + devidoAOutraUF("C")
                         + "as SEM_EFEITO, iif(O.CODIGO is null or" + pagoPeloSubstituto("O") + "or"
                         + devidoAOutraUF("O") + R"(, 0, O.VALOR_ICMS) as ANULADO
          from CTRC C)" + queEleAnula
                         + "where" + conhecimentosQueValem + ")";

} // namespace

std::optional<Apuracao> RealizaCalculos(const Periodo &periodo)
{
    const DataRow regime = Dados->IB_Frelvano.row("select coalesce(PORCENTAGEM_DESCONTO, 0) as FATOR "
                                                  "from REGIME_TRIBUTACAO where CODIGO_REGIME_TRIBUTACAO = "
                                                  "REGIME_EM(:inicio)",
                                                  {{"inicio", periodo.inicio}});
    if (regime.isEmpty()) {
        Message::warning("O regime de tributação não foi definido nos\r\nparâmetros do sistema.");
        return {};
    }
    const DataRow soma = Dados->IB_Frelvano.row(impostos, periodo.parametros());
    const auto de = [&](const char *coluna) { return soma[coluna].value<Money>(); };
    const Money presumido = Money::proportion(de("SAIDAS") - de("ENTRADAS") - de("SUBSTITUIDO") - de("NAO_DEVIDO"),
                                              regime["FATOR"].value<Money>(), 1, 2);
    return Apuracao{.TotalImposto_CTRC = de("SAIDAS"),
                    .Entradas = de("ENTRADAS"),
                    .Outros_Creditos = std::max(presumido, Money()),
                    .EstornoCredito = std::max(-presumido, Money()),
                    .EstornoDebito = de("NAO_DEVIDO") + de("SUBSTITUIDO")};
}
