#include "pricing/RealizaCalculoTabela.h"

#include "app/DataModulo.h"
#include "base/rotinas.h"
#include "base/settings.h"
#include "data/statement.h"
#include "pricing/PrecosDaRota.h"

#include <algorithm>
#include <stdexcept>

namespace Calculo {
namespace {

enum class Passo { FaixasAbertas, FaixasFechadas, SemFaixa };

Passo PassoDa(const Faixa &faixa)
{
    return faixa.Livre() ? Passo::SemFaixa : faixa.TemFim() ? Passo::FaixasFechadas : Passo::FaixasAbertas;
}

// All prices of a type count, each by its own measure, whichever of them the goods were chosen by.
Money Medida(const Regra &regra, const Mercadoria &linha)
{
    return regra.peso == 'T' ? linha.peso : regra.nf == 'T' ? linha.valor : linha.quantidade;
}

class Tabela
{
public:
    Tabela(const std::vector<Regra> &regras, const Embarque &embarque)
        : m_regras(regras), m_embarque(embarque), m_valorNota(embarque.valorNota)
    {
    }

    Money ValorNotaRestante()
    {
        CalculaTiposMercadoria();
        return m_valorNota;
    }

    std::vector<Item> Calcula()
    {
        CalculaTiposMercadoria();
        LiberaFreteFinal(); // the goods have taken their part of the notas
        if (m_embarque.peso > 0) CalculaPorRelacao(&Regra::peso, m_embarque.peso);
        if (m_valorNota > 0 && !m_embarque.semRegrasDeNota) CalculaPorRelacao(&Regra::nf, m_valorNota);
        AvaliaRegras([](const Regra &r) { return comum(r) && r.peso == 'F' && r.nf == 'F'; });
        CalculaNoFinal();
        CobraMaiorComparacao();
        CobraSempre();
        AplicaValorMinimo();
        return std::move(m_composicao);
    }

    bool FreteFinal() const { return m_freteFinalAplicado; } // one price is all of what came of it

private:
    static bool comum(const Regra &r) { return r.noFinal == 'F' && r.sempre == 'F' && r.mercadoria == 'F'; }

    // A price for each DIVISOR units of what the rule goes by.
    Money ValorRegraVariavel(const Regra &regra) const
    {
        if (regra.divisor == 0)
            throw std::runtime_error(
                QStringLiteral("A regra variável do item %1 não tem divisor. Corrija a tabela de frete.")
                    .arg(regra.descricao).toStdString());
        const bool goods = regra.mercadoria == 'T';
        const Money measure = regra.nf == 'T'     ? (goods ? m_linha.valor : m_valorNota)
                              : regra.peso == 'T' ? (goods ? m_linha.peso : m_embarque.peso)
                                                  : Money();
        return Money::proportion(regra.valor, measure, int(regra.divisor), 2);
    }

    // Charges the rule, or lets it compete with the others that are marked so.
    void Cobra(const Regra &regra, Money valor)
    {
        valor = std::max(valor.rounded(2), regra.margem);
        if (regra.flag == '=' && regra.freteFinal != 'T') m_comparacao.push_back({regra.item, regra.descricao, valor});
        else AcumulaValor(regra, valor);
    }

    void AcumulaValor(const Regra &regra, Money valor)
    {
        if (valor <= 0) return;
        if (regra.freteFinal == 'T') m_composicao.clear();
        Soma({regra.item, regra.descricao, valor});
    }

    Item *Acha(qint64 item)
    {
        const auto found = std::find_if(m_composicao.begin(), m_composicao.end(),
                                        [&](const Item &i) { return i.item == item; });
        return found == m_composicao.end() ? nullptr : &*found;
    }

    void Soma(const Item &parcela)
    {
        if (Item *item = Acha(parcela.item)) item->valor += parcela.valor;
        else m_composicao.push_back(parcela);
    }

    template <class Condition> void AvaliaRegras(Condition applies)
    {
        for (const Regra &regra : m_regras) {
            if (m_freteFinalAplicado) return;
            if (!applies(regra)) continue;
            const bool goods = regra.mercadoria == 'T';
            const Money value = regra.variavel == 'T' ? ValorRegraVariavel(regra)
                                : goods               ? Money::proportion(regra.valor, m_linha.quantidade, 1, 2)
                                                      : regra.valor;
            if (regra.freteFinal != 'T' || m_freteFinalLiberado) {
                m_freteFinalAplicado = regra.freteFinal == 'T';
                Cobra(regra, value);
            }
            if (goods) m_valorNota -= m_linha.valor;
        }
    }

    // Open bands come first, then closed ones, then the rules without any.
    template <class Condition> void AvaliaFaixas(Condition applies)
    {
        for (const Passo step : {Passo::FaixasAbertas, Passo::FaixasFechadas, Passo::SemFaixa})
            AvaliaRegras([&](const Regra &regra) { return PassoDa(regra) == step && applies(regra); });
    }

    void CalculaTiposMercadoria()
    {
        LiberaFreteFinal();
        Money left = m_embarque.valorNota;
        for (const Mercadoria &linha : m_embarque.mercadorias) {
            m_linha = linha;
            // Three units of 3.333,33 are all of a nota of 10.000,00.
            const Money rounding = Money::proportion(linha.quantidade, 5, 1000);
            if (std::max(left - linha.valor, linha.valor - left) <= rounding) m_linha.valor = left;
            left -= m_linha.valor;
            AvaliaFaixas([&](const Regra &r) {
                return r.mercadoria == 'T' && r.tipo == linha.tipo && r.Contem(Medida(r, m_linha));
            });
        }
        CobraMaiorComparacao();
    }

    // A single rule that would be the whole freight may always be charged.
    // Of several, all have to take the shipment in.
    void LiberaFreteFinal()
    {
        std::vector<const Regra *> finals;
        for (const Regra &regra : m_regras)
            if (regra.flag == '=' && regra.freteFinal == 'T') finals.push_back(&regra);
        const auto takesItIn = [this](const Regra *regra) {
            const Money measure = regra->peso == 'T' ? m_embarque.peso : regra->nf == 'T' ? m_valorNota : Money();
            return Faixa{regra->inicio.value_or(0), regra->fim}.Contem(measure);
        };
        m_freteFinalLiberado = finals.size() < 2 || std::all_of(finals.begin(), finals.end(), takesItIn);
    }

    void CalculaPorRelacao(char Regra::*relacao, Money medida)
    {
        AvaliaFaixas([&](const Regra &r) { return comum(r) && r.*relacao == 'T' && r.Contem(medida); });
    }

    void CalculaNoFinal()
    {
        for (const Regra &regra : m_regras) {
            if (m_freteFinalAplicado) return;
            if (regra.noFinal != 'T' || regra.sempre != 'F' || regra.freteFinal != 'F') continue;
            if (regra.flag == 'E') EmbuteIcms(regra);
            else if (regra.flag == 0 || regra.flag == '=')
                Cobra(regra, regra.variavel == 'T' ? ValorRegraVariavel(regra) : regra.valor);
        }
    }

    // The item grows until the tax, at 80 % of its rate, is a part of it.
    void EmbuteIcms(const Regra &regra)
    {
        const Money rate = Money::proportion(regra.valor, 80, 100);
        if (const Item *item = Acha(regra.item); item && rate < 100)
            AcumulaValor(regra, Money::proportion(item->valor, rate, Money(100) - rate));
    }

    void CobraMaiorComparacao()
    {
        if (m_freteFinalAplicado) return;
        const auto largest = std::max_element(m_comparacao.begin(), m_comparacao.end(),
                                              [](const Item &a, const Item &b) { return a.valor < b.valor; });
        if (largest != m_comparacao.end() && largest->valor > 0) Soma(*largest);
        m_comparacao.clear();
    }

    void CobraSempre()
    {
        for (const Regra &regra : m_regras)
            if (!m_freteFinalAplicado && regra.sempre == 'T' && regra.peso == 'F' && regra.nf == 'F'
                && regra.mercadoria == 'F')
                AcumulaValor(regra, regra.valor);
    }

    void AplicaValorMinimo()
    {
        const auto least = std::find_if(m_regras.begin(), m_regras.end(), [](const Regra &r) { return r.flag == 'M'; });
        if (m_freteFinalAplicado || least == m_regras.end()) return;
        Money total;
        for (const Item &item : m_composicao) total += item.valor;
        if (least->valor > total) m_composicao = {{least->item, least->descricao, least->valor}};
    }

    const std::vector<Regra> &m_regras;
    const Embarque &m_embarque;
    Money m_valorNota;  // what the goods lines have left of it
    Mercadoria m_linha; // the goods line being priced, and afterwards the last one
    bool m_freteFinalAplicado = false, m_freteFinalLiberado = false;
    std::vector<Item> m_composicao, m_comparacao;
};

} // namespace

std::vector<Item> Calcula(const std::vector<Regra> &regras, const Embarque &embarque)
{
    return Tabela(regras, embarque).Calcula();
}

} // namespace Calculo

namespace {

char Letra(const QVariant &valor)
{
    const QString text = valor.toString();
    return text.isEmpty() ? char(0) : text[0].toLatin1();
}

// The rules of the route in their order. Nearly all of a large table are bands of weight or of the notas' value;
// those that are far from the shipment stay on the server, but for percentages. Which of the others count is for the
// calculation to say: the bounds are stored as floating point and compared there as money, so here each band is taken
// one unit wider.
std::vector<Calculo::Regra> LeRegras(qint64 tabela, qint64 rota, Money peso, Money valorNota)
{
    Statement rules(Dados->IB_Frelvano, R"(
        select R.COD_ITEM_CTRC, I.DESCRICAO, R.COD_TIPO_MERCADORIA, R.INICIO, R.FIM, R.VALOR, R.MARGEM_SEGURANCA,
               R.DIVISOR, R.FLAG, R.PESO, R.NF, R.TIPO_MERCADORIA, R.VARIAVEL, R.CALCULA_NO_FINAL, R.COBRAR_SEMPRE,
               R.FRETE_FINAL
        from TABELA_COMPOSICAO R left join ITENS_CTRC I on I.COD_ITEM_CTRC = R.COD_ITEM_CTRC
        where R.COD_TABELA = :tabela and R.COD_ROTA = :rota and R.COD_ITEM_CTRC is not null
          and (coalesce(R.INICIO, 0) - 1 < :peso and (coalesce(R.FIM, 0) = 0 or R.FIM + 1 > :peso)
               or coalesce(R.INICIO, 0) - 1 < :nota and (coalesce(R.FIM, 0) = 0 or R.FIM + 1 > :nota)
               or 'T' in (R.TIPO_MERCADORIA, R.CALCULA_NO_FINAL, R.FRETE_FINAL)
               or R.FLAG = 'M' or R.PESO = 'F' and R.NF = 'F' or R.VARIAVEL = 'T' and R.NF = 'T')
        order by R.ORDEM_CALCULO, R.COD_TABELA_COMPOSICAO)");
    rules.bind({{"tabela", tabela}, {"rota", rota}, {"peso", peso.toDouble()}, {"nota", valorNota.toDouble()}});
    std::vector<Calculo::Regra> read;
    for (rules.open(); rules.fetch();) {
        const std::vector<QVariant> row = rules.row();
        auto next = row.begin();
        Calculo::Regra &rule = read.emplace_back();
        rule.item = next++->toLongLong();
        rule.descricao = next++->toString();
        rule.tipo = next++->toLongLong();
        for (std::optional<Money> *bound : {&rule.inicio, &rule.fim})
            if (const QVariant &value = *next++; !value.isNull()) *bound = Money::fromDouble(value.toDouble());
        rule.valor = next++->value<Money>();
        rule.margem = next++->value<Money>();
        rule.divisor = next++->toLongLong();
        for (char *flag : {&rule.flag, &rule.peso, &rule.nf, &rule.mercadoria, &rule.variavel, &rule.noFinal,
                           &rule.sempre, &rule.freteFinal})
            *flag = Letra(*next++);
    }
    return read;
}

std::vector<Calculo::Mercadoria> MercadoriasComRegra(const MercadoriasFrete &goods)
{
    std::vector<Calculo::Mercadoria> lines;
    for (int row = 0; row < goods.fetchedRows(); ++row) {
        const auto cell = [&](const char *column) { return goods.valueAt(row, column); };
        if (cell("Regra").toString() != u"T") continue;
        const Money quantity = cell("Quantidade").value<Money>(), cubed = cell("PESO_CUBADO").value<Money>();
        lines.push_back({.tipo = cell("COD_TIPO_MERCADORIA").toLongLong(),
                         .quantidade = quantity,
                         .valor = quantity * cell("Valor_Unitario").value<Money>(),
                         .peso = cubed.isZero() ? cell("Peso").value<Money>() : cubed,
                         .nome = cell("Descricao").toString()});
    }
    return lines;
}

// Some payers are not charged by the notas' value on some routes once the shipment is heavy.
bool AcimaDoLimitePesoNF(const QString &cnpj, qint64 rota, Money peso)
{
    const auto spared = [&](const QString &typed) { return SoNumeros(typed) == cnpj; }; // "90.720.002/0001-48"
    return std::ranges::any_of(Settings::list("limite_peso_nf.cnpjs"), spared)
           && Settings::list("limite_peso_nf.rotas").contains(QString::number(rota))
           && peso >= Settings::number("limite_peso_nf.peso", 1000);
}

// Bands from 1,00 kg or up to 1.000,00 leave out what is lighter or heavier, and a freight of its other parts looks
// right. Where weight counts from 100 kg on only, less of it is meant to be free. And what costs as much as a whole
// kilo, by the least freight, lacks nothing.
QString SemFaixa(qint64 tabela, qint64 rota, std::vector<Calculo::Regra> regras, const Calculo::Embarque &embarque)
{
    const auto charged = [&](const Calculo::Regra &r) {
        return r.mercadoria != 'T' && r.item == itemFretePeso && r.peso == 'T' && r.freteFinal != 'T'
               && (r.noFinal == 'T' || r.Contem(embarque.peso));
    };
    if (embarque.peso <= 0 || std::ranges::any_of(regras, charged)) return {};
    Calculo::Embarque kilo = embarque;
    kilo.peso = std::max(embarque.peso, Money(1));
    if (embarque.peso < 1 && Calculo::Calcula(regras, kilo) == Calculo::Calcula(regras, embarque)) return {};
    std::erase_if(regras, [](const Calculo::Regra &r) { return r.flag == 'M'; });
    const auto otherwise = [](const Calculo::Item &i) { return i.item == itemFretePeso; };
    if (std::ranges::any_of(Calculo::Calcula(regras, embarque), otherwise)
        || Dados->IB_Frelvano
               .value("select first 1 1 from TABELA_COMPOSICAO where COD_TABELA = :tabela and COD_ROTA = :rota "
                      "and COD_ITEM_CTRC = :item and PESO = 'T' and TIPO_MERCADORIA = 'F' and INICIO <= :desde "
                      "and FRETE_FINAL is distinct from 'T'",
                      {{"tabela", tabela}, {"rota", rota}, {"item", itemFretePeso},
                       {"desde", kilo.peso.toDouble()}})
               .isNull())
        return {};
    return "Nesta rota, nenhuma faixa de frete peso da tabela inclui " + embarque.peso.toText()
           + " kg.\r\nO peso não é cobrado: confira a tabela, ou o total.";
}

// A percentage up to 50.000,00 leaves out the dearest cargo in the same way. An amount may be for small notas only.
QString ValorSemFaixa(const std::vector<Calculo::Regra> &regras, const Calculo::Embarque &embarque)
{
    const Money nota = embarque.valorNota;
    if (nota <= 0 || embarque.semRegrasDeNota || !embarque.mercadorias.empty()) return {};
    const auto byValue = [](const Calculo::Regra &r) {
        return r.nf == 'T' && r.mercadoria != 'T' && r.freteFinal != 'T';
    };
    for (const Calculo::Regra &band : regras) {
        const auto charged = [&](const Calculo::Regra &r) {
            return r.item == band.item && byValue(r) && (r.noFinal == 'T' || r.Contem(nota));
        };
        if (byValue(band) && band.variavel == 'T' && band.inicio.value_or(0) <= nota
            && std::ranges::none_of(regras, charged))
            return "Nesta rota, nenhuma faixa de " + band.descricao + " da tabela inclui uma nota de " + nota.toText()
                   + ".\r\nO valor dela não é cobrado: confira a tabela, ou o total.";
    }
    return {};
}

// Goods leave the nota once for each price of their own, and what travels beside them pays its percentages of the rest.
QString DescontadaDeNovo(const std::vector<Calculo::Regra> &regras, const Calculo::Embarque &embarque, Money restante)
{
    Money outras = embarque.valorNota;
    for (const Calculo::Mercadoria &linha : embarque.mercadorias) outras -= linha.valor;
    const auto daNota = [](const Calculo::Regra &r) { return r.nf == 'T' && r.mercadoria != 'T'; };
    const Money pouco = Money::proportion(embarque.valorNota, 1, 100); // 1,00 more for each piece changes no percentage
    if (outras <= 1 || outras - restante <= pouco || std::ranges::none_of(regras, daNota)) return {};
    return "As mercadorias com mais de um preço próprio saem da nota mais de uma vez: os percentuais das outras "
           "são cobrados\r\nsobre " + std::max(restante, Money()).toText() + ", e não sobre " + outras.toText()
           + ". Confira o total.";
}

// Nor are 60 pieces free where a price of their own goes up to 50.
QString MercadoriaSemFaixa(const std::vector<Calculo::Regra> &regras, const Calculo::Embarque &embarque)
{
    for (const Calculo::Mercadoria &linha : embarque.mercadorias) {
        bool charged = false;
        QString above;
        for (const Calculo::Regra &regra : regras) {
            if (regra.mercadoria != 'T' || regra.tipo != linha.tipo) continue;
            const Money medida = Calculo::Medida(regra, linha);
            charged |= regra.Contem(medida);
            if (regra.inicio.value_or(0) <= medida)
                above = medida.toText() + (regra.peso == 'T' ? " kg" : regra.nf == 'T' ? " em valor" : " volumes");
        }
        if (!charged && !above.isEmpty())
            return "Nesta rota, nenhuma faixa da tabela para " + linha.nome + " inclui " + above
                   + ".\r\nO preço próprio não é cobrado: confira a tabela, ou o total.";
    }
    return {};
}

// Who hauls vehicles has a price for each kind. What is chosen as another one would pay the fees alone. But tyres that
// pay something beside a freight by value leave it to all others. Nor has the rest of a load a price where somebody has
// chosen gravel for a part of it, and was called away before he chose sand.
QString MercadoriaSemPreco(qint64 tabela, qint64 rota, const std::vector<Calculo::Regra> &regras,
                           const MercadoriasFrete &mercadorias, Money resto)
{
    const auto freteProprio = [](const Calculo::Regra &r) { return r.mercadoria == 'T' && r.item == itemFretePeso; };
    if (std::ranges::none_of(regras, freteProprio)) return {};
    const PrecosDaRota precos(tabela, rota);
    QStringList semPreco;
    bool peloPeso = false;
    for (int linha = 0; linha < mercadorias.fetchedRows(); ++linha) {
        const qint64 tipo = mercadorias.valueAt(linha, "COD_TIPO_MERCADORIA").toLongLong();
        if (precos.Dependem(tipo)) semPreco << mercadorias.valueAt(linha, "Descricao").toString();
        peloPeso |= precos.RelacaoDe(tipo).Tem(u'P');
        resto -= std::max(mercadorias.valueAt(linha, "Peso").value<Money>(),
                          mercadorias.valueAt(linha, "PESO_CUBADO").value<Money>());
    }
    constexpr int semTipo = 0;
    if (peloPeso && resto >= 1 && precos.Dependem(semTipo)) semPreco << resto.toText() + " kg sem tipo de mercadoria";
    return semPreco.isEmpty() ? QString()
                              : "Nesta rota, a tabela tem frete para outras mercadorias, e não para "
                                    + semPreco.join(", ") + ".\r\nEle não é cobrado: confira a tabela, ou o total.";
}

} // namespace

std::unique_ptr<ComposicaoFrete> CalculaComposicaoFrete(qint64 tabela, qint64 rota, Money valorNota, Money peso,
                                                        const MercadoriasFrete &mercadorias,
                                                        const QString &cnpjPagador)
{
    const Calculo::Embarque shipment{.valorNota = valorNota,
                                     .peso = peso,
                                     .mercadorias = MercadoriasComRegra(mercadorias),
                                     .semRegrasDeNota = AcimaDoLimitePesoNF(cnpjPagador, rota, peso)};
    std::vector<Calculo::Regra> rules = LeRegras(tabela, rota, peso, valorNota);
    // Goods with a price of their own take their part of the notas, and what is left falls into other bands.
    Calculo::Tabela goods(rules, shipment);
    const Money left = goods.ValorNotaRestante();
    if (left != valorNota) rules = LeRegras(tabela, rota, peso, left);
    Calculo::Tabela calculation(rules, shipment);
    const std::vector<Calculo::Item> items = calculation.Calcula();
    auto composition = std::make_unique<ComposicaoFrete>();
    for (const Calculo::Item &item : items)
        composition->append({{"COD_ITEM_CTRC", item.item},
                             {"DESCRICAO", item.descricao},
                             {"VALOR", QVariant::fromValue(item.valor)}});
    composition->porPeso = std::ranges::any_of(rules, [](const Calculo::Regra &regra) { return regra.peso == 'T'; });
    QString &lacks = composition->semFaixa;
    if (!calculation.FreteFinal()) { // which is for all that the cargo weighs and is worth
        lacks = SemFaixa(tabela, rota, rules, shipment);
        if (lacks.isEmpty()) lacks = ValorSemFaixa(rules, shipment);
        if (lacks.isEmpty()) lacks = DescontadaDeNovo(rules, shipment, left);
    }
    if (lacks.isEmpty()) lacks = MercadoriaSemFaixa(rules, shipment);
    if (lacks.isEmpty()) lacks = MercadoriaSemPreco(tabela, rota, rules, mercadorias, peso);
    if (lacks.isEmpty() && goods.FreteFinal() && mercadorias.fetchedRows() > 1) // a car and two motorcycles
        lacks = "Nesta rota, o preço de uma das mercadorias é Frete Final, e as outras não são cobradas.\r\n"
                "Confira a tabela, ou o total.";
    return composition;
}
