#include "pricing/CalculaImposto.h"

#include "app/DataModulo.h"
#include "base/rotinas.h"
#include "pricing/Promocao.h"

namespace {

// Whether no ICMS is embedded in this freight. Exceptions are kept for a route, a table or a payer; one for a payer on
// all routes counts only where he is the recipient.
bool TemExcecao(const FreteTributado &frete)
{
    const QVariant promotion = frete.promocao ? *frete.promocao : Promocao::Tabela(frete.tabela, frete.rota);
    const QVariant table = promotion.isNull() ? frete.tabela : promotion;
    const QVariant payer = frete.cnpj.isEmpty() ? QVariant() : QVariant(frete.cnpj);
    return !Dados->IB_Frelvano
                .value("select first 1 1 from NAO_IMBUTE_ICMS_TEMP where ROTA_SEM_ICMS = :rota "
                       "or (TABELA = :tabela and (COD_ROTA = :rota or COD_ROTA is null)) "
                       "or (CNPJ = :cnpj and COD_ROTA = :rota) or (CNPJ = :recebedor and COD_ROTA is null)",
                       {{"rota", frete.rota},
                        {"tabela", table},
                        {"cnpj", payer},
                        {"recebedor", frete.cifFob == u"F" ? payer : QVariant()}})
                .isNull();
}

// What raises a price so that 80 % of the rate is a part of it, to five places: 0.10619 for 12 %, 0.16822 for 18 %.
int FatorEmbutido(Money aliquota)
{
    const double rate = aliquota.toDouble() * 0.8;
    return rate < 100 ? qRound(rate / (100 - rate) * 100000) : 0;
}

bool Embute(const FreteTributado &frete, Money aliquota)
{
    const bool always = frete.tipo != FreteTributado::Minuta; // a route without a rule counts as one of 12 %
    if (aliquota < 0 || (aliquota.isZero() && !always) || !frete.composicao.locate("COD_ITEM_CTRC", itemFretePeso))
        return false;
    const Money price = frete.composicao.money("VALOR");
    frete.composicao.edit();
    const Money tax = Money::proportion(price, FatorEmbutido(aliquota.isZero() ? 12 : aliquota), 100000);
    frete.composicao.set("VALOR", QVariant::fromValue(price + tax));
    frete.composicao.post();
    return true;
}

// The rules of a route for such a payer, in the order of their numbers.
void abreRegras(Query &regras, qint64 rota, const Tomador &tomador, bool contribuinte, bool peloRegime)
{
    QString condition = "COD_ROTA = :rota and CONTRIBUINTE = :contribuinte";
    QVariantMap values{{"rota", rota}, {"contribuinte", QString(contribuinte ? u'T' : u'F')}};
    if (peloRegime && Dados->tbParametro_CTRC.flag("ICMS_POR_REGIME_TRIBUTACAO")) {
        condition += " and TIPO_PESSOA = :pessoa and CODIGO_REGIME_TRIBUTACAO is not distinct from :regime";
        values.insert(
            {{"pessoa", tomador.pessoa}, {"regime", tomador.regime > 0 ? QVariant(tomador.regime) : QVariant()}});
    }
    regras.close();
    regras.select("SELECT * FROM IMPOSTOS_REGRAS ORDER BY COD_IMPOSTO_REGRA").where(condition, values).open();
}

} // namespace

bool EhContribuinte(const QString &inscricao) { return !SoNumeros(inscricao).isEmpty(); }

Tomador Tomador::De(const DataSet &cliente)
{
    return {.contribuinte = EhContribuinte(cliente.string("INSCRICAO")),
            .pessoa = SoNumeros(cliente.string("CNPJ")).size() == 14 ? "J" : "F",
            .regime =
                cliente.columnIndex(u"CODIGO_REGIME_TRIBUTACAO") < 0 ? 0 : cliente.integer("CODIGO_REGIME_TRIBUTACAO"),
            .isento = cliente.string("INSCRICAO").trimmed() == u"ISENTO"};
}

Money Aliquota(const DataSet &regra) { return std::max(regra.money("ALIQUOTA").rounded(2), Money()); }

void AchaRegraDosImpostos(Query &regras, qint64 rota, const Tomador &tomador, const QString &cifFob,
                          DocumentoDeFrete tipo)
{
    const bool minuta = tipo == DocumentoDeFrete::Minuta;
    const bool contribuinte = minuta ? !tomador.isento : tomador.contribuinte;
    abreRegras(regras, rota, tomador, contribuinte, true);
    // Where its payer's regime has no rule, a dispatch note goes by route and contributor alone.
    if (minuta && !regras.first()) abreRegras(regras, rota, tomador, contribuinte, false);
    // A single rule always applies; of several, the one for CIF or FOB.
    regras.first();
    if (regras.countRows() > 1 && !cifFob.isEmpty() && !regras.locate("CIF_FOB", cifFob)) regras.moveBeforeFirst();
}

Money IcmsRestituido(Money base, Money aliquota, int casas)
{
    return Money::proportion(aliquota * 8, base, 1000, casas);
}

void CalculaImpostoNovo(Query &regras, const FreteTributado &frete)
{
    DataSet &document = frete.documento;
    const bool embeds =
        !frete.totalDigitado && Dados->tbParametro_CTRC.string("IMBUTIR_ICMS") != u"F" && !TemExcecao(frete);
    AchaRegraDosImpostos(regras, frete.rota, frete.tomador, frete.cifFob, frete.tipo);
    const Money rate = Aliquota(regras), before = document.money("VALOR_TOTAL");
    const bool embedded = embeds && Embute(frete, regras.money("ALIQUOTA"));
    // Bills are in whole cents, and they alone are taxed on the total that includes the embedded tax.
    const bool bill = frete.tipo == FreteTributado::Conhecimento;
    if (bill) frete.composicao.EmCentavos();
    if (embedded || bill) document.set("VALOR_TOTAL", QVariant::fromValue(frete.composicao.Soma()));
    const Money total = document.money("VALOR_TOTAL");
    const Money taxed = rate.isZero() ? Money() : bill ? total : before;
    const Money tax = Money::proportion(rate, taxed, 100, bill ? 2 : 4);
    const Money base = rate > 0 || (embedded && !bill) ? total : Money();
    const Money shown = regras.flag("DESTACA_ICMS") ? IcmsRestituido(taxed, rate, bill ? 2 : 4) : Money();
    QString text = regras.string("TEXTO_IMPRESSAO");
    if (regras.flag("DESTACA_ICMS")) text += u' ' + IcmsRestituido(taxed, rate).toText();

    const QVariantMap results{{"ALIQUOTA", QVariant::fromValue(rate)},
                              {"VALOR_ICMS", QVariant::fromValue(tax)},
                              {"BASE_CALCULO", QVariant::fromValue(base)},
                              {"IMPOSTO_TEXTO_IMPRESSAO", text},
                              {"IMPOSTO_PERGUNTA", regras.value("PERGUNTA")},
                              {"IMPOSTO_RESPOSTA", regras.value("QUESTIONA_SUBSTITUIDO")},
                              {"IMPOSTO_VALOR_RESTITUIDO", QVariant::fromValue(shown)}};
    for (auto result = results.begin(); result != results.end(); ++result)
        // Not every kind of document has each of these columns.
        if (document.columnIndex(result.key()) >= 0) document.set(result.key(), result.value());
}
