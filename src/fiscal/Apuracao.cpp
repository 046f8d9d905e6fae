#include "fiscal/Apuracao.h"

#include "app/DataModulo.h"
#include "base/message.h"
#include "base/settings.h"

namespace {

// Where a branch owes what a substitute pays, too.
bool semEstornoNa(qint64 filial)
{
    const QStringList quais = Settings::text("apuracao.filiais_sem_estorno", "3").split(u',');
    return std::ranges::any_of(quais, [filial](const QString &codigo) { return codigo.toLongLong() == filial; });
}

// Only these can leave a credit, which then goes on from month to month.
const QString mesDaPrimeiraAnulacao =
    "select min(DATA_EMISSAO) - extract(day from min(DATA_EMISSAO)) + 1 from CTRC "
    "where TIPO_CTRC in ('ANULAÇÃO', 'SUBSTITUIÇÃO') and ANULAR_COD > 0 and COD_FILIAL + 0 = :filial";

// What the regime of a day presumes.
QString fatorEm(const char *dia)
{
    return QStringLiteral(" coalesce((select PORCENTAGEM_DESCONTO from REGIME_TRIBUTACAO "
                          "where CODIGO_REGIME_TRIBUTACAO = REGIME_EM(%1)), 0) ").arg(dia);
}

// Each bill's tax, and that of the bill that it takes back (O), if any. That one's presumed credit was of its own days.
const QString impostos = R"(
    select C.DATA_EMISSAO, C.VALOR_ICMS as ICMS, C.TIPO_CTRC = 'ANULAÇÃO' as ANULA,
           coalesce(C.COD_CFOP between 1000 and 3999, false) as ENTRADA,)"
    + pagoPeloSubstituto("C") + "as SUBSTITUIDO," + devidoAOutraUF("C") + R"(as DE_FORA,
           O.CODIGO as ANULADO, O.VALOR_ICMS as ICMS_ANULADO,
           iif(O.CODIGO is null, 0,)" + fatorEm("O.DATA_EMISSAO") + "-" + fatorEm("C.DATA_EMISSAO")
    + R"() as FATOR_A_MAIS,)"
    + pagoPeloSubstituto("O") + "as ANULADO_SUBSTITUIDO," + devidoAOutraUF("O") + R"(as ANULADO_DE_FORA
    from CTRC C)" + queEleAnula + R"(
    where C.CANCELADO <> 'T' and C.COD_FILIAL = :filial and C.DATA_EMISSAO between :desde and :fim)";

// A row for each month before the period, and then one for the period. An annulment without a bill to take back, as the
// authority hasn't taken it, is itself no credit. Each day's tax has the presumed credit of its own regime.
const QString somas = R"(
    select MES, sum(SAIDAS) as SAIDAS, sum(ENTRADAS) as ENTRADAS, sum(SEM_EFEITO) as SEM_EFEITO,
           sum(ENTRADAS_SUBSTITUIDAS) as ENTRADAS_SUBSTITUIDAS, sum(SUBSTITUIDO) as SUBSTITUIDO,
           sum(NAO_DEVIDO) as NAO_DEVIDO, sum(SUBSTITUIDO_ANULADO) as SUBSTITUIDO_ANULADO,
           cast(sum((SAIDAS - SUBSTITUIDO - ENTRADAS + SEM_EFEITO + ENTRADAS_SUBSTITUIDAS - NAO_DEVIDO) * FATOR)
               as numeric(15, 4)) as PRESUMIDO,
           cast(sum(PRESUMIDO_A_MAIS) as numeric(15, 2)) as PRESUMIDO_A_MAIS
    from (select D.*,)" + fatorEm("DIA") + R"(as FATOR
          from (select DATA_EMISSAO as DIA,
                       iif(DATA_EMISSAO < :inicio,
                           extract(year from DATA_EMISSAO) * 12 + extract(month from DATA_EMISSAO), null) as MES,
                       sum(iif(ENTRADA, 0, ICMS)) as SAIDAS,
                       sum(iif(ENTRADA, ICMS, 0)) as ENTRADAS,
                       sum(iif(ENTRADA and ANULA and (ANULADO is null or ANULADO_DE_FORA), ICMS, 0)) as SEM_EFEITO,
                       sum(iif(ENTRADA and ANULADO_SUBSTITUIDO, ICMS, 0)) as ENTRADAS_SUBSTITUIDAS,
                       sum(iif(SUBSTITUIDO, ICMS, 0)) as SUBSTITUIDO,
                       sum(iif(ENTRADA, 0, iif(ANULA and not SUBSTITUIDO or DE_FORA, ICMS, 0)
                                           + iif(ANULADO_SUBSTITUIDO or ANULADO_DE_FORA, 0, coalesce(ICMS_ANULADO, 0))))
                           as NAO_DEVIDO,
                       sum(iif(ANULA and SUBSTITUIDO, ICMS, 0)
                           + iif(ANULADO_SUBSTITUIDO and not ENTRADA, ICMS_ANULADO, 0)) as SUBSTITUIDO_ANULADO,
                       sum(iif(ANULADO_SUBSTITUIDO or ANULADO_DE_FORA, 0, iif(ENTRADA, ICMS, ICMS_ANULADO))
                           * FATOR_A_MAIS) as PRESUMIDO_A_MAIS
                from ()" + impostos + R"() group by DATA_EMISSAO) D)
    group by MES order by MES nulls last)";

Apuracao apura(const QVariantMap &mes, qint64 filial)
{
    const auto soma = [&](const char *coluna) { return mes[coluna].value<Money>(); };
    Apuracao apuracao{.TotalImposto_CTRC = soma("SAIDAS"), .Entradas = soma("ENTRADAS")};
    const bool semEstorno = semEstornoNa(filial);
    if (semEstorno) apuracao.SemEstorno = soma("SUBSTITUIDO") - soma("SUBSTITUIDO_ANULADO");
    const Money presumido = soma("PRESUMIDO").rounded(2) - soma("PRESUMIDO_A_MAIS");
    apuracao.Outros_Creditos = std::max(presumido, Money());
    apuracao.EstornoCredito = apuracao.Outros_Creditos - presumido + soma("SEM_EFEITO")
                              + (semEstorno ? Money() : soma("ENTRADAS_SUBSTITUIDAS"));
    apuracao.EstornoDebito = soma("NAO_DEVIDO") + soma(semEstorno ? "SUBSTITUIDO_ANULADO" : "SUBSTITUIDO");
    return apuracao;
}

} // namespace

Money Apuracao::SaldoDevedor() const { return TotalImposto_CTRC + EstornoCredito - TotalCredito() - CredorAnterior; }

QString Apuracao::AvisoSemEstorno() const
{
    if (SemEstorno <= 0) return {};
    return "O ICMS que o cliente recolhe como substituto (CFOP 5360 e 6360) não é estornado nesta filial, que assim "
           "também o deve: " + SemEstorno.toText() + ". Se ela não o deve, escreva em Instalacao.conf: "
           "apuracao.filiais_sem_estorno = 0";
}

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
