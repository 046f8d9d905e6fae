#include "pricing/Promocao.h"

#include "app/DataModulo.h"
#include "base/clock.h"
#include "pricing/Faixa.h"

namespace {

// Whether the table has a rule on the route that goes by this (column PESO or NF) and takes the measure in.
bool TemFaixa(const QVariant &tabela, qint64 rota, const QString &relacao, Money medida)
{
    Query bands(Dados->IB_Frelvano);
    bands
        .select("select INICIO, FIM from TABELA_COMPOSICAO "
                "where COD_TABELA = :tabela and COD_ROTA = :rota and "
                + relacao + " = 'T'")
        .parameter("tabela", tabela)
        .parameter("rota", rota)
        .open();
    const auto bound = [&](const char *column) {
        return bands.isNull(column) ? std::nullopt : std::optional(Money::fromDouble(bands.value(column).toDouble()));
    };
    for (bool more = bands.first(); more; more = bands.next())
        if (Faixa{bound("INICIO"), bound("FIM")}.Contem(medida)) return true;
    return false;
}

} // namespace

QVariant Promocao::Tabela(const QVariant &tabela, qint64 rota, const std::optional<CargaDoFrete> &carga)
{
    Query promotions(Dados->IB_Frelvano);
    promotions
        .select("select COD_TABELA_PARA_PROMOCAO, INTERVALO_PESO, INTERVALOR_NF from TABELA_PROMOCAO P "
                "where COD_TABELA = :tabela and (DATA_INICIO is null or DATA_INICIO <= :hoje) "
                "and (DATA_FIM is null or DATA_FIM >= :hoje) "
                "and exists (select * from TABELA_COMPOSICAO C "
                "where C.COD_TABELA = P.COD_TABELA and C.COD_ROTA = :rota) "
                "and exists (select * from TABELA_COMPOSICAO C "
                "where C.COD_TABELA = P.COD_TABELA_PARA_PROMOCAO and C.COD_ROTA = :rota) "
                "order by DATA_INICIO desc nulls last, COD_TABELA_PARA_PROMOCAO") // the latest counts
        .parameter("tabela", tabela)
        .parameter("rota", rota)
        .parameter("hoje", Clock::today())
        .open();
    for (bool more = promotions.first(); more; more = promotions.next()) {
        const QVariant instead = promotions.value("COD_TABELA_PARA_PROMOCAO");
        const auto holds = [&](const char *flag, const char *relation, Money measure) {
            return !promotions.flag(flag) || TemFaixa(instead, rota, relation, measure);
        };
        if (!carga
            || (holds("INTERVALO_PESO", "PESO", carga->PesoCobrado()) && holds("INTERVALOR_NF", "NF", carga->valor)))
            return instead;
    }
    return {};
}
