#include "pricing/Regra.h"

#include "app/DataModulo.h"
#include "pricing/Faixa.h"

namespace {

// A rule as far as it shares the cargo with others of its route.
struct Parte
{
    QString nome, medida, item;
    Faixa faixa;
    bool doTipo;       // of single goods
    QChar por;         // P the weight, V the notas' value; else their number, or nothing
    bool compara;      // only the dearest of these is charged
    bool final;        // nothing is charged beside it
    qint64 porQuantos; // kilos or reais; 0 for an amount that is the same for all of the band
    Money valor, minimo;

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

// Those for single types of goods always go by their bands, the others not when they are calculated at the end.
bool TemFaixas(const MemoryTable &regras, int row)
{
    const auto says = [&](const char *column) { return regras.valueAt(row, column) == "T"; };
    return says("TIPO_MERCADORIA") || (!says("CALCULA_NO_FINAL") && !says("COBRAR_SEMPRE"));
}

std::vector<Parte> Partes(const MemoryTable &regras)
{
    std::vector<Parte> parts;
    for (int row = 0; row < regras.fetchedRows(); ++row) {
        if (!TemFaixas(regras, row)) continue;
        const auto cell = [&](const char *column) { return regras.valueAt(row, column); };
        parts.push_back({cell("DESCRICAO").toString(), Regra::Medida(regras, row), cell("COD_ITEM_CTRC").toString(),
                         {cell("INICIO").value<Money>(), cell("FIM").value<Money>()},
                         cell("TIPO_MERCADORIA") == "T",
                         cell("PESO") == "T" ? u'P' : cell("NF") == "T" ? u'V' : QChar(),
                         cell("FLAG") == "=", cell("FRETE_FINAL") == "T",
                         cell("VARIAVEL") == "T" ? cell("DIVISOR").toLongLong() : 0,
                         cell("VALOR").value<Money>(), cell("MARGEM_SEGURANCA").value<Money>()});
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
        Money sum;
        for (const Parte &part : partes)
            if (part.medida == leve.medida && part.faixa.Contem(weight)) sum += part.Preco(weight);
        return sum;
    };
    const Money before = price(*leve.faixa.fim), now = price(from);
    if (now >= Money::proportion(before, 9, 10)) return {};
    const QString fault = QStringLiteral("%1: %2 kg custariam %3, e %4 kg %5")
                              .arg(pesada.nome, from.toText(), now.toText(), leve.faixa.fim->toText(), before.toText());
    if (!pesada.porQuantos) return fault;
    return fault + " (o preço é do peso todo; para cobrar só o excedente, falta um valor por faixa de "
           + (before - pesada.Preco(*leve.faixa.fim)).toText() + ')';
}

// The notas' value goes down by that of goods with a price of their own, the weight doesn't: 500,00 a tonne for shoes
// come on top of the 430,00 for everything.
QString AlemDoPeso(const std::vector<Parte> &partes, const Parte &propria)
{
    if (!propria.doTipo || propria.final) return {};
    const auto all = std::ranges::find_if(
        partes, [&](const Parte &part) { return part.DoPesoTodo() && !part.final && part.item == propria.item; });
    if (all == partes.end()) return {};
    return propria.nome + " seria cobrado além de " + all->nome + ", que é do peso de toda a carga";
}

// Whether the tax finds a price of its item. The winner of a comparison comes after it, and so does what is always
// charged.
bool TemOndeEmbutir(const MemoryTable &regras, const QVariant &item)
{
    for (int row = 0; row < regras.fetchedRows(); ++row) {
        const auto cell = [&](const char *column) { return regras.valueAt(row, column); };
        const QString flag = cell("FLAG").toString();
        if (cell("COD_ITEM_CTRC") == item && flag != u"E" && flag != u"M"
            && (cell("TIPO_MERCADORIA") == "T" || (flag != u"=" && cell("COBRAR_SEMPRE") != "T")))
            return true;
    }
    return false;
}

// A price for the whole trip and the least freight are the last word: the tax isn't added to them.
QStringList SemIcmsEmbutido(const MemoryTable &regras, int imposto)
{
    QStringList faults;
    for (int row = 0; row < regras.fetchedRows(); ++row) {
        const auto cell = [&](const char *column) { return regras.valueAt(row, column); };
        const bool final = cell("FRETE_FINAL") == "T", minimum = cell("FLAG") == "M";
        if (minimum || (final && cell("COD_ITEM_CTRC") == regras.valueAt(imposto, "COD_ITEM_CTRC")))
            faults << regras.valueAt(imposto, "DESCRICAO").toString() + ": não seria embutido em "
                          + cell("DESCRICAO").toString() + (minimum ? " (Valor Mínimo)" : " (Frete Final)");
    }
    return faults;
}

// Of the minimums the calculation takes the first one, the others it adds up.
QStringList FalhasSemFaixa(const MemoryTable &regras)
{
    QStringList faults;
    QSet<QStringList> seen;
    for (int row = 0; row < regras.fetchedRows(); ++row) {
        if (TemFaixas(regras, row)) continue;
        const auto cell = [&](const char *column) { return regras.valueAt(row, column); };
        const QString name = cell("DESCRICAO").toString(), flag = cell("FLAG").toString();
        if (cell("INICIO").value<Money>() > 0 || cell("FIM").value<Money>() > 0)
            faults << name + ": é calculado no final, e valeria também fora da faixa";
        if (flag == u"E" && !TemOndeEmbutir(regras, cell("COD_ITEM_CTRC")))
            faults << name + ": não seria embutido em nenhum preço do mesmo item";
        if (flag == u"E") faults << SemIcmsEmbutido(regras, row);
        const bool minimum = flag == u"M";
        QStringList charge{flag}; // the tax is embedded once in an item, whatever its rules are called
        if (!minimum) charge << cell("COD_ITEM_CTRC").toString();
        if (!minimum && flag != u"E") charge << name << cell("PESO").toString() << cell("NF").toString();
        if (seen.contains(charge) && flag != u"=")
            faults << name + (minimum ? ": só um valor mínimo vale em cada rota" : " seria cobrado duas vezes");
        seen << charge;
    }
    return faults;
}

// Without "Variável" 0,3 % of the nota are 30 centavos. Nobody charges those, but for a piece, nor a fixed price by the
// whole value.
bool PareceTaxa(const MemoryTable &regras, int row)
{
    const auto says = [&](const char *column) { return regras.valueAt(row, column) == "T"; };
    const auto amount = [&](const char *column) { return regras.valueAt(row, column).value<Money>(); };
    const bool goods = says("TIPO_MERCADORIA"),
               ofTheValue = says("NF") && Faixa{amount("INICIO"), amount("FIM")}.Livre();
    if (says("VARIAVEL") || amount("VALOR") <= 0 || (goods && says("COBRAR_POR_VOLUME"))) return false;
    return ofTheValue || (amount("VALOR") < 1 && !goods);
}

// "1 to 5 cartons 40,00, 6 to 10 cartons 70,00" is no price that can be calculated: eight of them would cost 560,00.
bool PorFaixaDeVolumes(const MemoryTable &regras, int row)
{
    const auto says = [&](const char *column) { return regras.valueAt(row, column) == "T"; };
    const auto bound = [&](const char *column) { return regras.valueAt(row, column).value<Money>(); };
    return says("TIPO_MERCADORIA") && !says("PESO") && !says("NF") && !says("COBRAR_POR_VOLUME")
           && !Faixa{bound("INICIO"), bound("FIM")}.Livre();
}

// Options that Confere refuses. Default rules of before have them still, and tables are made from those.
QStringList FalhasDasOpcoes(const MemoryTable &regras)
{
    QStringList faults;
    for (int row = 0; row < regras.fetchedRows(); ++row) {
        const auto says = [&](const char *column) { return regras.valueAt(row, column) == "T"; };
        const QString name = regras.valueAt(row, "DESCRICAO").toString(), flag = regras.valueAt(row, "FLAG").toString();
        const bool goods = says("TIPO_MERCADORIA"), atEnd = says("CALCULA_NO_FINAL"), always = says("COBRAR_SEMPRE");
        const bool added = goods || (always ? !says("PESO") && !says("NF") : !atEnd);
        if ((flag == u"M" || flag == u"E") && added) faults << name + ": o valor seria somado a cada frete";
        else if (goods && atEnd && !always && !says("FRETE_FINAL") && flag != u"V")
            faults << name + ": seria cobrado também dos fretes sem esta mercadoria";
        else if (flag != u"M" && flag != u"E" && PareceTaxa(regras, row))
            faults << name + ": o valor seria cobrado em R$, uma vez por frete (falta \"Variável\")";
        else if (PorFaixaDeVolumes(regras, row))
            faults << name + ": o valor seria cobrado de cada volume, e não uma vez por faixa";
    }
    return faults;
}

// "The dearest of the two, and nothing else" is charged by neither mark: of several prices for the whole trip the first
// one counts, and only for a cargo that all of them take in.
QStringList FretesFinaisComparados(const std::vector<Parte> &partes)
{
    QStringList names;
    for (const Parte &part : partes)
        if (part.final && part.compara && !part.doTipo) names << part.nome;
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
        {regra.flag("FRETE_FINAL") && !relacionada, "",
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
    const std::vector<Parte> parts = Partes(regras); // by their beginning
    QStringList faults = FalhasDasOpcoes(regras) + FalhasSemFaixa(regras) + FretesFinaisComparados(parts);
    for (auto part = parts.begin(); part != parts.end(); ++part) {
        if (const QString twice = AlemDoPeso(parts, *part); !twice.isEmpty()) faults << twice;
        const Money from = part->faixa.inicio.value_or(0);
        std::optional<Money> end; // of what the group has before this one
        bool reached = false;
        for (auto before = parts.begin(); before != part; ++before) {
            if (before->medida != part->medida) continue;
            reached |= before->Alcanca(*part);
            end = std::max(end.value_or(0), before->faixa.fim.value_or(0));
            if (const QString less = CustariaMenos(parts, *before, *part); !less.isEmpty()) faults << less;
            if (part->compara || !before->Alcanca(*part)) continue;
            const QString price = part->nome + (from.isZero() ? "" : ", a partir de " + from.toText() + ',');
            if (before->nome == part->nome) faults << price + " seria cobrado duas vezes";
            else if (part->Substitui(*before)) faults << price + " seria cobrado além de " + before->nome;
        }
        if (end && !reached && from > part->Seguinte(*end))
            faults << part->nome + ": entre " + end->toText() + " e " + from.toText() + " nada seria cobrado";
    }
    faults.removeDuplicates();
    return faults;
}
