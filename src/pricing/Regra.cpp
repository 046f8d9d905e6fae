#include "pricing/Regra.h"

#include "app/DataModulo.h"
#include "pricing/Faixa.h"
#include "pricing/Frete.h"

namespace {

// A rule, as the questions about it go.
struct Parte
{
    QString nome, medida, item, tipo, flag;
    Faixa faixa;
    bool doTipo;       // of single goods
    bool porVolume;    // and for each of them
    QChar por;         // P the weight, V the notas' value; else their number, or nothing
    bool noFinal;      // after all others, whatever the band
    bool sempre;       // the same
    bool final;        // nothing is charged beside it
    qint64 porQuantos; // kilos or reais; 0 for an amount that is the same for all of the band
    Money valor, minimo;
    bool emPorCento; // on paper

    bool Compara() const { return flag == u'='; } // only the dearest of these is charged
    bool Minimo() const { return flag == u'M'; }
    bool Embute() const { return flag == u'E'; }
    // Those for single types of goods always go by their bands, the others not when they are calculated at the end.
    bool TemFaixas() const { return doTipo || (!noFinal && !sempre); }
    bool Alcanca(const Parte &seguinte) const // which doesn't begin before it
    {
        return !faixa.TemFim() || seguinte.faixa.inicio.value_or(0) <= *faixa.fim;
    }
    bool DoPesoTodo() const { return por == u'P' && !doTipo; }
    bool DaFaixa() const { return porQuantos == 0 && faixa.TemFim(); } // "up to 100 kg"
    Money Seguinte(Money fim) const { return doTipo && por.isNull() ? fim + 1 : Faixa::Seguinte(fim); }
    Money Preco(Money medida) const
    {
        return std::max(minimo, porQuantos ? Money::proportion(valor, medida, int(porQuantos), 2) : valor);
    }
    // One that was to take the place of the other, whatever it is called: a second price by the tonne from 5.000 kg on,
    // or one for all that weighs so much. Two percentages of the whole nota may both be meant, and a surcharge, too.
    bool Substitui(const Parte &outra) const
    {
        if (final || outra.final) return false;
        const bool porUnidade = porQuantos != 0 && porQuantos == outra.porQuantos;
        return DaFaixa() || outra.DaFaixa() || (porUnidade && !(por == u'V' && faixa.Livre() && outra.faixa.Livre()));
    }
};

std::vector<Parte> Partes(const MemoryTable &regras)
{
    std::vector<Parte> parts;
    for (int row = 0; row < regras.fetchedRows(); ++row) {
        const auto cell = [&](const char *column) { return regras.valueAt(row, column); };
        const auto says = [&](const char *column) { return cell(column) == "T"; };
        parts.push_back({.nome = cell("DESCRICAO").toString(),
                         .medida = Regra::Medida(regras, row),
                         .item = cell("COD_ITEM_CTRC").toString(),
                         .tipo = cell("COD_TIPO_MERCADORIA").toString(),
                         .flag = cell("FLAG").toString(),
                         .faixa = {cell("INICIO").value<Money>(), cell("FIM").value<Money>()},
                         .doTipo = says("TIPO_MERCADORIA"),
                         .porVolume = says("COBRAR_POR_VOLUME"),
                         .por = says("PESO") ? u'P' : says("NF") ? u'V' : QChar(),
                         .noFinal = says("CALCULA_NO_FINAL"),
                         .sempre = says("COBRAR_SEMPRE"),
                         .final = says("FRETE_FINAL"),
                         .porQuantos = says("VARIAVEL") ? cell("DIVISOR").toLongLong() : 0,
                         .valor = cell("VALOR").value<Money>(),
                         .minimo = cell("MARGEM_SEGURANCA").value<Money>(),
                         .emPorCento = cell("MASCARA").toString().contains(u'%')});
    }
    return parts;
}

// Who means 80,00 up to 100 kg and 0,60 for each kilo above them has typed 0,60 for each kilo: 101 kg cost 60,60.
// A wrong digit shows in the same way. A little less is ordinary, and so is a tonne that gets cheaper.
QString CustariaMenos(const std::vector<Parte> &partes, const Parte &leve, const Parte &pesada)
{
    const Money from = pesada.faixa.inicio.value_or(0);
    if (!leve.DoPesoTodo() || !leve.DaFaixa() || Faixa::Seguinte(*leve.faixa.fim) != from) return {};
    const auto price = [&](Money weight) {
        Money sum, dearest;
        for (const Parte &part : partes) {
            if (part.medida != leve.medida || !part.faixa.Contem(weight)) continue;
            if (part.Compara()) dearest = std::max(dearest, part.Preco(weight));
            else sum += part.Preco(weight);
        }
        return sum + dearest;
    };
    const Money before = price(*leve.faixa.fim), now = price(from);
    if (now >= Money::proportion(before, 9, 10)) return {};
    const QString fault = QStringLiteral("%1: %2 kg custariam %3, e %4 kg %5")
                              .arg(pesada.nome, from.toText(), now.toText(), leve.faixa.fim->toText(), before.toText());
    if (pesada.Compara()) return fault + " (com Comparar Igualdade, só o maior dos preços é cobrado)";
    if (!pesada.porQuantos) return fault;
    return fault + " (o preço é do peso todo; para cobrar só o excedente, falta um valor por faixa de "
           + (before - pesada.Preco(*leve.faixa.fim)).toText() + ')';
}

// The notas' value goes down by that of goods with a price of their own, the weight doesn't: 500,00 a tonne for shoes
// come on top of the 430,00 for everything. Nor does the value where it is their number that is priced: 9,00 for each
// tyre come on top of 5 % of what they are worth.
QString AlemDoTodo(const std::vector<Parte> &partes, const Parte &propria)
{
    if (!propria.doTipo || propria.final) return {};
    for (const Parte &part : partes) // "9,00 a parcel or 4 % of the nota, whichever is more"
        if (!part.doTipo && !part.final && part.Compara() && propria.Compara())
            return propria.nome + " seria cobrado além de " + part.nome
                   + ": o preço de uma mercadoria só se compara com outros dela";
    const bool contada = propria.porVolume && propria.por.isNull();
    const auto all = std::ranges::find_if(partes, [&](const Parte &part) {
        return !part.doTipo && !part.final && part.item == propria.item
               && (part.por == u'P' || (part.por == u'V' && contada));
    });
    if (all == partes.end()) return {};
    return propria.nome + " seria cobrado além de " + all->nome
           + (all->por == u'P' ? ", que é do peso de toda a carga" : ", que é do valor de toda a nota");
}

// Nor are they charged what goes by the notas' value, unless they have their own of it: the fee for chemicals would
// free them of the GRIS. Who pays 6 % in the place of 4 % means that.
QStringList SemOValorDaNota(const std::vector<Parte> &partes, const Parte &propria)
{
    QStringList faults;
    if (!propria.doTipo || propria.final || (propria.porVolume && propria.por.isNull())) return faults;
    for (const Parte &geral : partes) {
        const auto propriaDele = [&](const Parte &part) {
            return part.doTipo && part.tipo == propria.tipo && part.item == geral.item;
        };
        if (!geral.doTipo && geral.por == u'V' && std::ranges::none_of(partes, propriaDele))
            faults << geral.nome + " não seria cobrado da mercadoria de " + propria.nome
                             + " (inclua-o também para ela)";
    }
    return faults;
}

// Whether the tax finds a price of its item. The winner of a comparison comes after it, and so does what is always
// charged; a price for the whole trip is the last word.
bool TemOndeEmbutir(const std::vector<Parte> &partes, const Parte &imposto)
{
    return std::ranges::any_of(partes, [&](const Parte &part) {
        return part.item == imposto.item && !part.Embute() && !part.Minimo() && !part.final
               && (part.doTipo || (!part.Compara() && !part.sempre));
    });
}

// Of the minimums the calculation takes the first one, the others it adds up.
QStringList FalhasSemFaixa(const std::vector<Parte> &partes)
{
    QStringList faults;
    QSet<QStringList> seen;
    for (const Parte &part : partes) {
        if (part.TemFaixas()) continue;
        if (!part.faixa.Livre()) faults << part.nome + ": é calculado no final, e valeria também fora da faixa";
        if (part.Embute() && !TemOndeEmbutir(partes, part))
            faults << part.nome + ": não seria embutido em nenhum preço do mesmo item (não se soma a Frete "
                                  "Final nem a preços comparados)";
        QStringList charge{part.flag}; // the tax is embedded once in an item, whatever its rules are called
        if (!part.Minimo()) charge << part.item;
        if (!part.Minimo() && !part.Embute()) charge << part.nome << part.por;
        if (seen.contains(charge) && !part.Compara())
            faults << part.nome
                          + (part.Minimo() ? ": só um valor mínimo vale em cada rota" : " seria cobrado duas vezes");
        seen << charge;
    }
    return faults;
}

// Without "Variável" 0,3 % of the nota are 30 centavos. Nobody charges those, but for a piece, nor a fixed price by the
// whole value.
bool PareceTaxa(const Parte &part)
{
    if (part.porQuantos || part.valor <= 0 || (part.doTipo && part.porVolume)) return false;
    return part.emPorCento || (part.por == u'V' && part.faixa.Livre()) || (part.valor < 1 && !part.doTipo);
}

// Options that Confere refuses, as default rules of before have them still, and tables are made from those; and amounts
// that would be charged of something else.
QString FalhaDasOpcoes(const Parte &part)
{
    const bool added = part.doTipo || (part.sempre ? part.por.isNull() : !part.noFinal);
    if (part.Minimo() || part.Embute()) return added ? ": o valor seria somado a cada frete" : "";
    if (part.doTipo && part.noFinal && !part.sempre && !part.final && part.flag != u'V')
        return ": seria cobrado também dos fretes sem esta mercadoria";
    // A surcharge of 15 % of the freight would be 15 reais, or as much for each 100 kg, while the sheet says 15 %.
    if (part.emPorCento && part.por != u'V')
        return ": seria cobrado em R$ (só há percentual do valor da nota; o do próprio frete se inclui nos outros "
               "preços)";
    if (PareceTaxa(part)) return ": o valor seria cobrado em R$, uma vez por frete (falta \"Variável\")";
    // 0,79 a kilo, or 3,80 for an express, typed for a tonne hides behind the least freight. Gravel on a short way
    // costs 6,00 a tonne.
    if (part.por == u'P' && part.porQuantos == 1000 && part.item.toInt() == itemFretePeso && part.valor > 0
        && part.valor < 5)
        return ": o valor é por tonelada, e 1.000 kg custariam " + part.valor.toText();
    // "1 to 5 cartons 40,00, 6 to 10 cartons 70,00": eight of them would cost 560,00.
    if (part.doTipo && part.por.isNull() && !part.porVolume && !part.faixa.Livre())
        return ": o valor seria cobrado de cada volume, e não uma vez por faixa";
    // "18,00 a parcel up to 10 kg, 32,00 up to 30 kg": two of 8 kg would cost 64,00.
    if (part.doTipo && part.por == u'P' && part.porVolume && !part.porQuantos && !part.faixa.Livre())
        return ": a faixa é do peso de todos os volumes juntos, e não do de cada um";
    return {};
}

// "The dearest of the two, and nothing else" is charged by neither mark: of several prices for the whole trip the first
// one counts, and only for a cargo that all of them take in.
QStringList FretesFinaisComparados(const std::vector<Parte> &partes)
{
    QStringList names;
    for (const Parte &part : partes)
        if (part.final && part.Compara() && !part.doTipo) names << part.nome;
    if (names.size() < 2) return {};
    names.removeDuplicates();
    return {names.join(", ") + ": só o primeiro é cobrado, e só da carga que cabe em todas as faixas "
                               "(para cobrar o maior, desmarque Frete Final)"};
}

} // namespace

void Regra::Copia(const DataSet &de, DataSet &para, const QStringList &menos)
{
    for (const Column &column : para.columns())
        if (!column.readOnly && de.columnIndex(column.name) >= 0 && !menos.contains(column.name, Qt::CaseInsensitive))
            para.set(column.name, de.value(column.name));
}

void Regra::Prepara(MemoryTable &regras)
{
    Query rule(Dados->IB_Frelvano);
    rule.select("select * from TABELA_COMPOSICAO").prepare();
    regras.copyStructure(rule);
    for (const char *bound : {"INICIO", "FIM"}) { // as the fields show and take them
        regras.column(bound).type = Column::Type::Money;
        regras.column(bound).displayFormat = "#,0.00##";
    }
    regras.sortBy("INICIO");
}

void Regra::Le(MemoryTable &regras, const QVariant &tabela, const QVariant &rota)
{
    Prepara(regras);
    Query stored(Dados->IB_Frelvano);
    stored.select("select * from TABELA_COMPOSICAO where COD_TABELA = :tabela and COD_ROTA = :rota")
        .parameter("tabela", tabela).parameter("rota", rota).open();
    regras.copyRows(stored);
}

QString Regra::Medida(const DataSet &regras, int row)
{
    QStringList parts{regras.valueAt(row, "COD_ITEM_CTRC").toString()};
    if (regras.valueAt(row, "TIPO_MERCADORIA") == "T") parts << regras.valueAt(row, "COD_TIPO_MERCADORIA").toString();
    for (const char *flag : {"PESO", "NF", "TIPO_MERCADORIA"})
        parts << (regras.valueAt(row, flag) == "T" ? "T" : "F");
    // One with conditions besides its band leaves the others all weights and values.
    if (regras.valueAt(row, "FRETE_FINAL") == "T" && regras.valueAt(row, "FLAG") == "=") parts << "=";
    return parts.join(u'|');
}

bool Regra::Confere(const DataSet &regra, const Page &campos, RadioGroup &relacao, bool relacionada)
{
    const bool goods = regra.flag("TIPO_MERCADORIA"), atEnd = regra.flag("CALCULA_NO_FINAL");
    const QString flag = regra.string("FLAG");
    const bool ofTheWhole = flag == u"M" || flag == u"E";
    const struct
    {
        bool wrong;
        const char *column, *says;
    } checks[] = {
        {regra.flag("FRETE_FINAL") && !relacionada && !goods, "",
         "Não é possível cadastrar uma regra para FRETE FINAL\r\nsem informar uma relação.\r\n"
         "Informe se a relação esta baseada nos valores de Peso \r\nNota Fiscal ou Tipo de Mercadoria"},
        {goods && regra.isNull("COD_TIPO_MERCADORIA"), "COD_TIPO_MERCADORIA",
         "É necessário informar o tipo de mercadoria"},
        {ofTheWhole && !atEnd, "CALCULA_NO_FINAL",
         "Para uma regra indicada como Valor Mínimo \r\na opção Calcular no Final deve ser marcada."},
        // These would add the amount itself to the freight: the minimum, or 12 reais for 12 %.
        {ofTheWhole && goods, "TIPO_MERCADORIA",
         "Valor Mínimo e Embutir ICM são do frete todo, e não de um tipo de mercadoria.\r\n"
         "Escolha \"Outros\", ou retire a indicação."},
        {ofTheWhole && regra.flag("COBRAR_SEMPRE"), "COBRAR_SEMPRE",
         "Com a opção Sempre Cobrar, o Valor Mínimo seria somado a cada frete,\r\n"
         "e o percentual de Embutir ICM cobrado em reais.\r\nDesmarque a opção."},
        // At the end the calculation doesn't ask which goods there are.
        {goods && atEnd && !regra.flag("FRETE_FINAL") && !regra.flag("COBRAR_SEMPRE") && flag != u"V",
         "CALCULA_NO_FINAL",
         "Com a opção Calcular no Final, o valor seria cobrado também dos fretes\r\n"
         "sem este tipo de mercadoria, e duas vezes dos outros.\r\nDesmarque a opção."},
        // No step of the calculation would charge these.
        {regra.flag("COBRAR_SEMPRE") && relacionada && !goods, "COBRAR_SEMPRE",
         "Uma regra relacionada com o peso ou a nota fiscal\r\nnão é cobrada com a opção Sempre Cobrar.\r\n"
         "Desmarque a opção ou retire a relação."},
        {regra.flag("FRETE_FINAL") && atEnd && !goods && flag != u"M", "CALCULA_NO_FINAL",
         "Uma regra de FRETE FINAL não é cobrada com a opção Calcular no Final.\r\nDesmarque uma das duas."},
        {flag == u"V" && atEnd && !goods && !regra.flag("COBRAR_SEMPRE"), "CALCULA_NO_FINAL",
         "Uma regra indicada como Volumosa não é cobrada com a opção Calcular no Final.\r\nDesmarque a opção."}};
    for (const auto &check : checks) {
        if (!check.wrong) continue;
        Control *field = &relacao;
        for (Control *other : campos.fields())
            if (*check.column && other->column() == QLatin1String(check.column)) field = other;
        return field->refuse(QString::fromUtf8(check.says), Message::Kind::Information);
    }
    return true;
}

QStringList Regra::Falhas(const MemoryTable &regras)
{
    std::vector<Parte> parts = Partes(regras); // by their beginning
    QStringList faults;
    for (const Parte &part : parts) {
        if (const QString wrong = FalhaDasOpcoes(part); !wrong.isEmpty()) faults << part.nome + wrong;
        faults << SemOValorDaNota(parts, part);
    }
    faults << FalhasSemFaixa(parts) << FretesFinaisComparados(parts);
    std::erase_if(parts, [](const Parte &part) { return !part.TemFaixas(); });
    for (auto part = parts.begin(); part != parts.end(); ++part) {
        if (const QString twice = AlemDoTodo(parts, *part); !twice.isEmpty()) faults << twice;
        const Money from = part->faixa.inicio.value_or(0);
        std::optional<Money> end; // of what the group has before this one
        bool reached = false;
        for (auto before = parts.begin(); before != part; ++before) {
            if (before->medida != part->medida) continue;
            reached |= before->Alcanca(*part);
            end = std::max(end.value_or(0), before->faixa.fim.value_or(0));
            if (const QString less = CustariaMenos(parts, *before, *part); !less.isEmpty()) faults << less;
            if (part->Compara() || !before->Alcanca(*part)) continue;
            const QString price = part->nome + (from.isZero() ? "" : ", a partir de " + from.toText() + ',');
            if (part->final && before->final)
                faults << price + " ou " + before->nome + ": só um dos dois seria cobrado (Frete Final)";
            else if (before->nome == part->nome) faults << price + " seria cobrado duas vezes";
            else if (part->Substitui(*before)) faults << price + " seria cobrado além de " + before->nome;
        }
        if (end && !reached && from > part->Seguinte(*end))
            faults << part->nome + ": entre " + end->toText() + " e " + from.toText() + " nada seria cobrado";
    }
    faults.removeDuplicates();
    return faults;
}
