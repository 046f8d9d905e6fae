#include "fiscal/Apuracao.h"

#include "app/DataModulo.h"
#include "base/message.h"

namespace {

const QList<qint64> filiaisSemEstorno = {3};

// Only these can leave a credit, which then goes on from month to month.
const QString mesDaPrimeiraAnulacao =
    "select min(DATA_EMISSAO) - extract(day from min(DATA_EMISSAO)) + 1 from CTRC "
    "where TIPO_CTRC in ('ANULAÇÃO', 'SUBSTITUIÇÃO') and ANULAR_COD > 0 and COD_FILIAL = :filial";

// A row for each month before the period, and then one for the period. An annulment without a bill to take back, as the
// authority hasn't taken it, is itself no credit. FATOR is what the regime of those days presumes.
const QString somas = R"(
    select S.*, (select PORCENTAGEM_DESCONTO from REGIME_TRIBUTACAO
                 where CODIGO_REGIME_TRIBUTACAO = REGIME_EM(S.PRIMEIRO_DIA)) as FATOR
    from (select min(C.DATA_EMISSAO) as PRIMEIRO_DIA,
           iif(C.DATA_EMISSAO < :inicio, extract(year from C.DATA_EMISSAO) * 12 + extract(month from C.DATA_EMISSAO),
               null) as MES,
           sum(iif(C.COD_CFOP between 1000 and 3999, 0, C.VALOR_ICMS)) as SAIDAS,
           sum(iif(C.COD_CFOP between 1000 and 3999, C.VALOR_ICMS, 0)) as ENTRADAS,
           sum(iif(C.COD_CFOP between 1000 and 3999 and C.TIPO_CTRC = 'ANULAÇÃO'
                   and (O.CODIGO is null or)" + devidoAOutraUF("O") + R"(), C.VALOR_ICMS, 0)) as SEM_EFEITO,
           sum(iif(C.COD_CFOP between 1000 and 3999 and)" + pagoPeloSubstituto("O") + R"(,
                   C.VALOR_ICMS, 0)) as ENTRADAS_SUBSTITUIDAS,
           sum(iif()" + pagoPeloSubstituto("C") + R"(, C.VALOR_ICMS, 0)) as SUBSTITUIDO,
           sum(iif(C.COD_CFOP between 1000 and 3999, 0,
                   iif(C.TIPO_CTRC = 'ANULAÇÃO' and not)" + pagoPeloSubstituto("C") + R"(
                       or)" + devidoAOutraUF("C") + R"(, C.VALOR_ICMS, 0)
                   + coalesce(iif()" + pagoPeloSubstituto("O") + R"(or)" + devidoAOutraUF("O") + R"(,
                                  0, O.VALOR_ICMS), 0)))
               as NAO_DEVIDO,
           sum(iif(C.TIPO_CTRC = 'ANULAÇÃO' and)" + pagoPeloSubstituto("C") + R"(, C.VALOR_ICMS, 0)
               + iif(C.COD_CFOP >= 4000 and)" + pagoPeloSubstituto("O") + R"(, O.VALOR_ICMS, 0)) as SUBSTITUIDO_ANULADO
    from CTRC C)" + queEleAnula + R"(
    where C.CANCELADO <> 'T' and C.COD_FILIAL = :filial and C.DATA_EMISSAO between :desde and :fim
    group by 2) S order by MES nulls last)";

Apuracao apura(const QVariantMap &mes, qint64 filial)
{
    const auto soma = [&](const char *coluna) { return mes[coluna].value<Money>(); };
    Apuracao apuracao{.TotalImposto_CTRC = soma("SAIDAS"), .Entradas = soma("ENTRADAS")};
    const bool semEstorno = filiaisSemEstorno.contains(filial);
    const Money entradas = soma("ENTRADAS") - soma("SEM_EFEITO") - soma("ENTRADAS_SUBSTITUIDAS");
    const Money proprio = soma("SAIDAS") - soma("SUBSTITUIDO") - entradas - soma("NAO_DEVIDO");
    const Money presumido = Money::proportion(proprio, soma("FATOR"), 1, 2);
    apuracao.Outros_Creditos = std::max(presumido, Money());
    apuracao.EstornoCredito = apuracao.Outros_Creditos - presumido + soma("SEM_EFEITO")
                              + (semEstorno ? Money() : soma("ENTRADAS_SUBSTITUIDAS"));
    apuracao.EstornoDebito = soma("NAO_DEVIDO") + soma(semEstorno ? "SUBSTITUIDO_ANULADO" : "SUBSTITUIDO");
    return apuracao;
}

} // namespace

Money Apuracao::SaldoDevedor() const { return TotalImposto_CTRC + EstornoCredito - TotalCredito() - CredorAnterior; }

std::optional<Apuracao> RealizaCalculos(const Periodo &periodo)
{
    const QString regime = "select REGIME_EM(:inicio) from RDB$DATABASE";
    if (Dados->IB_Frelvano.value(regime, {{"inicio", periodo.inicio}}).isNull()) {
        Message::warning("O regime de Tributação não foi definido nos\r\nparâmetros do sistema.");
        return {};
    }
    QVariantMap valores = periodo.parametros();
    const QDate primeira = Dados->IB_Frelvano.value(mesDaPrimeiraAnulacao, {{"filial", periodo.filial}}).toDate();
    valores["desde"] = primeira.isValid() ? std::min(primeira, periodo.inicio) : periodo.inicio;
    Money credor;
    for (const DataRow &mes : Dados->IB_Frelvano.rows(somas, valores)) {
        Apuracao apuracao = apura(mes, periodo.filial);
        apuracao.CredorAnterior = credor;
        if (mes["MES"].isNull()) return apuracao;
        credor = apuracao.CredorSeguinte();
    }
    return Apuracao{.CredorAnterior = credor}; // nothing was issued
}
