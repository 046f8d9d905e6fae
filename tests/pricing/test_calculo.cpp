// The freight engine: what the rules of a rate table make of a shipment.
#include "../app/programa.h"

#include "pricing/RealizaCalculoTabela.h"

namespace Calculo {
void PrintTo(const Item &item, std::ostream *out) { *out << item.item << " " << item.valor.toPlain(4).toStdString(); }
} // namespace Calculo

namespace {

using namespace Calculo;
using testing::ElementsAre;
using testing::IsEmpty;

Money m(const char *text) { return *Money::fromText(text); }

enum : qint64 { FretePeso = 4, FreteValor = 5, Pedagio = 6 };

Item item(qint64 code, const char *value) { return {code, {}, m(value)}; }

struct Rule : Regra
{
    Rule(qint64 code, const char *value) { item = code, valor = m(value); }
    Rule &&weight() &&
    {
        peso = 'T';
        return std::move(*this);
    }
    Rule &&invoice() &&
    {
        nf = 'T';
        return std::move(*this);
    }
    Rule &&goods(qint64 type) &&
    {
        mercadoria = 'T', tipo = type;
        return std::move(*this);
    }
    Rule &&per(int units) &&
    {
        variavel = 'T', divisor = units;
        return std::move(*this);
    }
    Rule &&band(const char *from, const char *to) &&
    {
        inicio = m(from), fim = m(to);
        return std::move(*this);
    }
    Rule &&margin(const char *least) &&
    {
        margem = m(least);
        return std::move(*this);
    }
    Rule &&marked(char kind) &&
    {
        flag = kind;
        return std::move(*this);
    }
    Rule &&atEnd() &&
    {
        noFinal = 'T';
        return std::move(*this);
    }
    Rule &&always() &&
    {
        sempre = 'T';
        return std::move(*this);
    }
    Rule &&whole() &&
    {
        freteFinal = 'T';
        return std::move(*this);
    }
};

struct Case
{
    const char *says;
    std::vector<Regra> rules;
    Embarque shipment;
    std::vector<Item> result;
};

TEST(Freight, FollowsTheRules)
{
    const auto perTonne = [] { return Rule(FretePeso, "150").weight().per(1000).band("1", "1000").margin("30"); };
    const auto ofInvoice = [] { return Rule(FreteValor, "0,30").invoice().per(100); };
    const std::vector<Mercadoria> tenBoxes{{.tipo = 3, .quantidade = 10, .valor = 5000, .peso = 50}};
    const Case cases[] = {
        {"the margin is the least", {perTonne()}, {0, 100}, {item(FretePeso, "30")}},
        {"above the margin", {perTonne()}, {0, 500}, {item(FretePeso, "75")}},
        {"beyond the band", {perTonne()}, {0, m("1000,5")}, {}},
        {"both ends belong to a band",
         {perTonne(), Rule(Pedagio, "7").weight().band("1000", "2000")},
         {0, 1000},
         {item(FretePeso, "150"), item(Pedagio, "7")}},
        {"an open band takes all from its start",
         {Rule(FretePeso, "9").weight().band("0,01", "0"), Rule(Pedagio, "9").weight().band("5,01", "0")},
         {0, 5},
         {item(FretePeso, "9")}},
        {"grams fall into no gap",
         {Rule(FretePeso, "9").weight().band("1", "100"), Rule(FretePeso, "8").weight().band("100,01", "200")},
         {0, m("100,004")},
         {item(FretePeso, "9")}},
        {"per cent of the invoice", {ofInvoice()}, {10000, 1}, {item(FreteValor, "30")}},
        {"rounded once, halves to even",
         {Rule(FretePeso, "2,5").weight().per(100)},
         {0, m("100,2")},
         {item(FretePeso, "2,5")}},
        {"no weight, no value", {perTonne(), ofInvoice()}, {}, {}},

        {"goods take their part of the invoice",
         {ofInvoice(), Rule(FretePeso, "1").goods(3).band("1", "9999")},
         {10000, 1, tenBoxes},
         {item(FretePeso, "10"), item(FreteValor, "15")}},
        {"once for each of their rules",
         {ofInvoice(), Rule(FretePeso, "1").goods(3).band("1", "9999"), Rule(Pedagio, "2").goods(3)},
         {10000, 1, tenBoxes},
         {item(FretePeso, "10"), item(Pedagio, "20")}},
        {"each by its own measure",
         {Rule(FretePeso, "2").goods(3).weight().band("1", "50"),
          Rule(FretePeso, "9").goods(3).weight().band("51", "0"),
          Rule(FreteValor, "3").goods(3).invoice().band("5000", "0"), Rule(Pedagio, "4").goods(3).band("1", "10")},
         {10000, 50, tenBoxes},
         {item(FreteValor, "30"), item(FretePeso, "20"), item(Pedagio, "40")}},
        {"a rule without band is charged once, also for a measure of nothing",
         {Rule(FretePeso, "2").goods(3).band("0", "0")},
         {0, 0, {{.tipo = 3, .quantidade = 3}}},
         {item(FretePeso, "6")}},

        {"same item, one sum", {Rule(Pedagio, "2"), Rule(Pedagio, "3,5")}, {}, {item(Pedagio, "5,5")}},
        {"the dearest of those compared, the first of equals",
         {Rule(FretePeso, "8").marked('='), Rule(FreteValor, "9").marked('='), Rule(Pedagio, "9").marked('=').atEnd()},
         {},
         {item(FreteValor, "9")}},
        {"a smaller minimum",
         {Rule(Pedagio, "10"), Rule(FretePeso, "10").marked('M').atEnd()},
         {},
         {item(Pedagio, "10")}},
        {"a larger one is the freight",
         {Rule(Pedagio, "10"), Rule(FretePeso, "10,01").marked('M').atEnd()},
         {},
         {item(FretePeso, "10,01")}},
        {"embedded tax",
         {Rule(FretePeso, "100"), Rule(FretePeso, "12").marked('E').atEnd(), Rule(Pedagio, "12").marked('E').atEnd()},
         {},
         {item(FretePeso, "110,6195")}},
        {"always charged, as it stands", {Rule(Pedagio, "3,4567").always()}, {}, {item(Pedagio, "3,4567")}},

        {"one final freight stands alone",
         {Rule(Pedagio, "5").always(), Rule(FretePeso, "20").weight().band("1", "10"),
          Rule(FreteValor, "1").weight().marked('=').whole().band("1", "10")},
         {0, 5},
         {item(FreteValor, "1")}},
        {"of several, each has to take the shipment in",
         {Rule(FretePeso, "20").weight().marked('=').whole().band("1", "10"),
          Rule(FreteValor, "1").invoice().marked('=').whole().band("1", "100"), Rule(Pedagio, "5")},
         {500, 5},
         {item(Pedagio, "5")}},
    };
    for (const Case &c : cases) EXPECT_EQ(Calcula(c.rules, c.shipment), c.result) << c.says;
}

TEST(Freight, SaysWhichRuleCannotBeCalculated)
{
    Regra rule = Rule(FretePeso, "150").weight().per(0);
    rule.descricao = "FRETE PESO";
    EXPECT_THROW(
        {
            try {
                Calcula({rule}, {0, 10});
            } catch (const std::runtime_error &error) {
                EXPECT_THAT(error.what(), testing::HasSubstr("FRETE PESO"));
                throw;
            }
        },
        std::runtime_error);
}

struct Engine : Programa
{
    Engine()
    {
        banco.execute("delete from TABELA_COMPOSICAO");
        banco.execute("insert into ROTA (COD_ROTA, DESCRICAO) select 1, 'A' "
                      "from RDB$DATABASE union select 2, 'B' from RDB$DATABASE");
    }
    void rule(int route, int item, const char *rest, const char *values)
    {
        banco.execute(QStringLiteral("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, "
                                     "COD_ITEM_CTRC, CALCULA_NO_FINAL, COBRAR_SEMPRE, FRETE_FINAL, %1) "
                                     "values (next value for GEN_TABELA_COMPOSICAO, 0, %2, %3, 'F', 'F', 'F', %4)")
                          .arg(rest)
                          .arg(route)
                          .arg(item)
                          .arg(values));
    }
    QStringList price(Money invoice, Money weight, const QString &payer = {})
    {
        MercadoriasFrete goods;
        goods.append(
            {{"COD_TIPO_MERCADORIA", 1}, {"Quantidade", 1}, {"Valor_Unitario", 900}, {"Peso", 5}, {"Regra", "F"}});
        const auto result = CalculaComposicaoFrete(0, 1, invoice, weight, goods, payer);
        QStringList rows;
        for (bool more = result->first(); more; more = result->next())
            rows << result->string("DESCRICAO") + ' ' + result->text("VALOR");
        return rows;
    }
};

TEST_F(Engine, ReadsTheRulesOfTheRouteInTheirOrder)
{
    rule(1, 4, "PESO, NF, TIPO_MERCADORIA, VARIAVEL, DIVISOR, VALOR, ORDEM_CALCULO",
         "'T', 'F', 'F', 'T', 1000, 150, 2");
    rule(1, 5, "PESO, NF, TIPO_MERCADORIA, VARIAVEL, DIVISOR, VALOR, ORDEM_CALCULO", "'T', 'F', 'F', 'T', 100, 1, 1");
    rule(1, 6, "PESO, NF, TIPO_MERCADORIA, VALOR", "'F', 'F', null, 99"); // a flag that says nothing matches nothing
    rule(2, 6, "PESO, NF, TIPO_MERCADORIA, VALOR", "'F', 'F', 'F', 99");
    EXPECT_THAT(price(0, 500), ElementsAre("FRETE VALOR 5,00", "FRETE PESO 75,00"));
    EXPECT_THAT(price(0, 0), IsEmpty());
}

TEST_F(Engine, TakesTheBandsInThatCount)
{
    const char *columns = "PESO, NF, TIPO_MERCADORIA, INICIO, FIM, VALOR, FLAG";
    rule(1, 4, columns, "'T', 'F', 'F', 0.01, 100, 10, null");
    rule(1, 4, columns, "'T', 'F', 'F', 100.01, 200, 20, ''");
    rule(1, 4, columns, "'T', 'F', 'F', 200.01, 0, 30, null");
    rule(1, 5, columns, "'F', 'T', 'F', 1, 1000, 1, null");
    rule(1, 5, columns, "'F', 'T', 'F', 1000.01, null, 2, null");
    EXPECT_THAT(price(1000, 100), ElementsAre("FRETE PESO 10,00", "FRETE VALOR 1,00"));
    EXPECT_THAT(price(2000, 200), ElementsAre("FRETE PESO 20,00", "FRETE VALOR 2,00"));
    EXPECT_THAT(price(0, 999), ElementsAre("FRETE PESO 30,00"));
    rule(1, 6, columns, "'T', 'F', 'F', 5000, 0, 99, 'M'"); // whatever its band
    EXPECT_THAT(price(0, 999), ElementsAre("PEDÁGIO 99,00"));
}

TEST_F(Engine, WhatTheGoodsLeaveOfTheInvoiceChoosesItsBand)
{
    banco.execute("update or insert into TIPO_MERCADORIA (COD_TIPO_MERCADORIA, DESCRICAO) values (1, 'SAPATOS')");
    const char *columns = "PESO, NF, TIPO_MERCADORIA, COD_TIPO_MERCADORIA, INICIO, FIM, VALOR";
    rule(1, 4, columns, "'F', 'F', 'T', 1, 5, 10, 3"); // by the units
    rule(1, 5, columns, "'F', 'T', 'F', null, 1000, 3000, 1");
    rule(1, 5, columns, "'F', 'T', 'F', null, 3000.01, 20000, 2");
    MercadoriasFrete goods;
    goods.append({{"COD_TIPO_MERCADORIA", 1}, {"Quantidade", 8}, {"Valor_Unitario", 1000}, {"Regra", "T"}});
    EXPECT_EQ(CalculaComposicaoFrete(0, 1, 10000, 500, goods, {})->Soma(), Money(8 * 3 + 1));
}

TEST_F(Engine, SparesSomePayersTheShareOfTheInvoiceOnceTheShipmentIsHeavy)
{
    rule(1, 5, "PESO, NF, TIPO_MERCADORIA, VARIAVEL, DIVISOR, VALOR", "'F', 'T', 'F', 'T', 100, 1");
    QFile settings(banco.folder() + "Instalacao.conf");
    ASSERT_TRUE(settings.open(QIODevice::WriteOnly));
    settings.write("limite_peso_nf.cnpjs = 90720002000148, 90.730.003/0001-73\nlimite_peso_nf.rotas = 1\n"
                   "limite_peso_nf.peso = 1.500\n");
    settings.close();
    Settings::reload();
    EXPECT_THAT(price(1000, 1500, "90730003000173"), IsEmpty());
    EXPECT_THAT(price(1000, m("1499,99"), "90730003000173"), ElementsAre("FRETE VALOR 10,00"));
    EXPECT_THAT(price(1000, 1500, "90740004000107"), ElementsAre("FRETE VALOR 10,00"));
}

} // namespace
