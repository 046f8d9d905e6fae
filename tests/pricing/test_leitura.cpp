// Whatever table is saved without a question charges what its sheet reads like.
#include "../app/programa.h"

#include "pricing/RealizaCalculoTabela.h"
#include "pricing/Regra.h"

#include <QRandomGenerator>

namespace {

using Calculo::Embarque;
using Preco = Calculo::Regra;

bool takesIn(const Preco &rule, const Embarque &cargo)
{
    return rule.peso == 'T' ? rule.Contem(cargo.peso) : rule.nf != 'T' || rule.Contem(cargo.valorNota);
}

// As the purchaser of a customer would add it up. Nothing: two prices for the whole trip, and he would have to ask.
std::optional<Money> read(const std::vector<Preco> &rules, const Embarque &cargo)
{
    Money sum, dearest, least;
    std::optional<Money> whole;
    for (const Preco &rule : rules) {
        if (!takesIn(rule, cargo)) continue;
        const Money measure = rule.peso == 'T' ? cargo.peso : cargo.valorNota;
        const Money price = std::max(
            rule.margem, rule.divisor ? Money::proportion(rule.valor, measure, int(rule.divisor), 2) : rule.valor);
        if (rule.freteFinal == 'T') {
            if (whole) return {};
            whole = price;
        } else if (rule.flag == 'M') {
            least = price;
        } else if (rule.flag == '=') {
            dearest = std::max(dearest, price);
        } else {
            sum += price;
        }
    }
    return whole ? whole : std::max(least, sum + dearest);
}

struct Draw
{
    QRandomGenerator numbers{7};

    int one(int of) { return int(numbers.bounded(of)); }
    Preco rule() // that the editors take
    {
        Preco rule;
        rule.item = 3 + one(3);
        rule.valor = 10 + one(90);
        if (one(10) == 0) {
            rule.flag = 'M', rule.noFinal = 'T';
            return rule;
        }
        if (one(4) == 0) rule.flag = '=';
        if (one(3) == 0) {
            if (one(3) == 0) rule.noFinal = 'T';
            return rule;
        }
        const bool byWeight = one(2);
        (byWeight ? rule.peso : rule.nf) = 'T';
        if (one(2)) rule.variavel = 'T', rule.divisor = byWeight ? 1000 : 100;
        if (one(3) == 0) rule.margem = 20 + one(60);
        if (one(4) == 0) rule.freteFinal = 'T';
        const std::pair<const char *, int> bands[]{
            {"0", 0}, {"0,01", 100}, {"100,01", 1000}, {"100,01", 0}, {"1000,01", 0}};
        const auto &[from, to] = bands[one(5)];
        rule.inicio = Money::fromText(from), rule.fim = to;
        return rule;
    }
};

struct Sheet : Programa
{
    static bool asked(const std::vector<Preco> &rules)
    {
        MemoryTable table;
        Regra::Prepara(table);
        for (const Preco &rule : rules)
            table.append({{"DESCRICAO", QString::number(table.fetchedRows())},
                          {"COD_ITEM_CTRC", rule.item},
                          {"PESO", QString(QChar(rule.peso))},
                          {"NF", QString(QChar(rule.nf))},
                          {"VARIAVEL", QString(QChar(rule.variavel))},
                          {"DIVISOR", rule.divisor},
                          {"FLAG", rule.flag ? QString(QChar(rule.flag)) : QString()},
                          {"CALCULA_NO_FINAL", QString(QChar(rule.noFinal))},
                          {"FRETE_FINAL", QString(QChar(rule.freteFinal))},
                          {"INICIO", QVariant::fromValue(rule.inicio.value_or(0))},
                          {"FIM", QVariant::fromValue(rule.fim.value_or(0))},
                          {"VALOR", QVariant::fromValue(rule.valor)},
                          {"MARGEM_SEGURANCA", QVariant::fromValue(rule.margem)}});
        return !Regra::Falhas(table).isEmpty();
    }
};

TEST_F(Sheet, ReadsLikeWhatIsCharged)
{
    Draw draw;
    int compared = 0;
    for (int table = 0; table < 20000; ++table) {
        std::vector<Preco> rules(1 + draw.one(4));
        for (Preco &rule : rules) rule = draw.rule();
        if (asked(rules)) continue;
        for (const int weight : {50, 500, 5000})
            for (const int value : {60, 600, 50000}) {
                const Embarque cargo{.valorNota = value, .peso = weight};
                const std::optional<Money> expected = read(rules, cargo);
                if (!expected) continue;
                Money charged;
                for (const Calculo::Item &item : Calculo::Calcula(rules, cargo)) charged += item.valor;
                ASSERT_EQ(charged, *expected) << "table " << table << ", " << weight << " kg, worth " << value;
                ++compared;
            }
    }
    EXPECT_GT(compared, 50000);
}

} // namespace
