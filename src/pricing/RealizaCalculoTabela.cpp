#include "pricing/RealizaCalculoTabela.h"

#include "app/DataModulo.h"
#include "base/rotinas.h"
#include "base/settings.h"
#include "data/statement.h"

#include <algorithm>
#include <stdexcept>

namespace Calculo {
namespace {

enum class Passo { FaixasAbertas, FaixasFechadas, SemFaixa };

Passo PassoDa(const Faixa &faixa)
{
    return faixa.Livre() ? Passo::SemFaixa : faixa.TemFim() ? Passo::FaixasFechadas : Passo::FaixasAbertas;
}

// A goods type may have several prices. All are charged, each by its own measure.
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

    bool FreteFinal() const { return m_freteFinalAplicado; } // a single price is the whole freight

private:
    static bool comum(const Regra &r) { return r.noFinal == 'F' && r.sempre == 'F' && r.mercadoria == 'F'; }

    // A price for each DIVISOR units of what the rule goes by.
    Money ValorRegraVariavel(const Regra &regra) const
    {
        if (regra.divisor == 0)
            throw std::runtime_error(
                QStringLiteral("A regra variável do item %1 não tem divisor. Corrija a tabela de frete.")
                    .arg(regra.descricao)
                    .toStdString());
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
        const auto found =
            std::find_if(m_composicao.begin(), m_composicao.end(), [&](const Item &i) { return i.item == item; });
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
        for (const Mercadoria &linha : m_embarque.mercadorias) {
            m_linha = linha;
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

std::vector<Calculo::Regra> LeRegras(qint64 tabela, qint64 rota) // in their order
{
    Statement rules(Dados->IB_Frelvano, R"(
        select R.COD_ITEM_CTRC, I.DESCRICAO, R.COD_TIPO_MERCADORIA, R.INICIO, R.FIM, R.VALOR, R.MARGEM_SEGURANCA,
               R.DIVISOR, R.FLAG, R.PESO, R.NF, R.TIPO_MERCADORIA, R.VARIAVEL, R.CALCULA_NO_FINAL, R.COBRAR_SEMPRE,
               R.FRETE_FINAL
        from TABELA_COMPOSICAO R left join ITENS_CTRC I on I.COD_ITEM_CTRC = R.COD_ITEM_CTRC
        where R.COD_TABELA = :tabela and R.COD_ROTA = :rota and R.COD_ITEM_CTRC is not null
        order by R.ORDEM_CALCULO, R.COD_TABELA_COMPOSICAO)");
    rules.bind({{"tabela", tabela}, {"rota", rota}});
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
                         .peso = cubed.isZero() ? cell("Peso").value<Money>() : cubed});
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

// Says that no band takes the weight in: without that part the freight would still look right. Where the bands begin at
// 100 kg, less weight is meant to be free.
QString PesoSemFaixa(std::vector<Calculo::Regra> regras, Money peso)
{
    std::erase_if(regras, [](const Calculo::Regra &r) {
        return r.item != itemFretePeso || r.peso != 'T' || r.mercadoria == 'T' || r.freteFinal == 'T';
    });
    const auto begun = [&](const Calculo::Regra &r) { return r.inicio.value_or(0) <= std::max(peso, Money(1)); };
    const auto charged = [&](const Calculo::Regra &r) { return r.noFinal == 'T' || r.Contem(peso); };
    if (std::ranges::none_of(regras, begun) || std::ranges::any_of(regras, charged)) return {};
    return "Nesta rota, nenhuma faixa de frete peso da tabela inclui " + peso.toText()
           + " kg.\r\nO peso não é cobrado: confira a tabela, ou o total.";
}

} // namespace

bool TemRegras(const QVariant &tabela, const QVariant &rota, bool deMercadorias)
{
    return !Dados->IB_Frelvano
                .value(QStringLiteral("select first 1 1 from TABELA_COMPOSICAO "
                                      "where COD_TABELA = :tabela and COD_ROTA = :rota")
                           + (deMercadorias ? " and TIPO_MERCADORIA = 'T'" : ""),
                       {{"tabela", tabela}, {"rota", rota}})
                .isNull();
}

bool MercadoriasValem(const MercadoriasFrete &mercadorias, const CargaNaTabela &carga)
{
    return mercadorias.Confirmadas() == carga
           || !(mercadorias.TemPrecoProprio() || TemRegras(carga.tabela, carga.rota, true));
}

std::unique_ptr<ComposicaoFrete> CalculaComposicaoFrete(qint64 tabela, qint64 rota, Money valorNota, Money peso,
                                                        const MercadoriasFrete &mercadorias, const QString &cnpjPagador)
{
    const Calculo::Embarque shipment{.valorNota = valorNota,
                                     .peso = peso,
                                     .mercadorias = MercadoriasComRegra(mercadorias),
                                     .semRegrasDeNota = AcimaDoLimitePesoNF(cnpjPagador, rota, peso)};
    const std::vector<Calculo::Regra> rules = LeRegras(tabela, rota);
    Calculo::Tabela calculation(rules, shipment);
    auto composition = std::make_unique<ComposicaoFrete>();
    for (const Calculo::Item &item : calculation.Calcula())
        composition->append(
            {{"COD_ITEM_CTRC", item.item}, {"DESCRICAO", item.descricao}, {"VALOR", QVariant::fromValue(item.valor)}});
    if (!calculation.FreteFinal()) composition->aviso = PesoSemFaixa(rules, peso);
    return composition;
}
