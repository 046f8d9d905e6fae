// What the words in a template stand for: fields, variables and totals, lengths, colours and conditions.
#include "report/layoutbuilder.h"

#include "report/vocabulary.h"

#include <algorithm>
#include <cmath>

[[noreturn]] void failAt(const TemplateElement &element, const QString &reason)
{
    throw ReportError(reason, element.line(), element.column());
}

DataCursor *LayoutBuilder::findData(const QString &name)
{
    for (DataCursor &data : m_source.data)
        if (data.name.compare(name, Qt::CaseInsensitive) == 0) return &data;
    return nullptr;
}

bool LayoutBuilder::field(const QString &name, Field &found)
{
    const auto in = [&](DataCursor *data) {
        found = {data, data->set->columnIndex(name)};
        return found.column >= 0;
    };
    for (auto data = m_place.data.rbegin(); data != m_place.data.rend(); ++data)
        if (in(*data)) return true;
    for (auto list = m_lists.rbegin(); list != m_lists.rend(); ++list)
        if (in((*list)->data)) return true;
    for (DataCursor &data : m_source.data)
        if (in(&data)) return true;
    const qsizetype dot = name.indexOf(u'.');
    if (dot <= 0) return false;
    DataCursor *data = findData(name.left(dot));
    if (!data) throw ReportError(QStringLiteral("não há os dados \"%1\"").arg(name.left(dot)));
    found = {data, data->set->columnIndex(name.mid(dot + 1))};
    if (found.column < 0)
        throw ReportError(QStringLiteral("%1 não tem a coluna \"%2\"").arg(data->name, name.mid(dot + 1)));
    return true;
}

const QVariant *LayoutBuilder::variable(const QString &name)
{
    if (name == u"Page") return &m_layout->pageValue;
    if (name == u"Row") return &m_layout->rowValue;
    const auto found = m_source.variables.find(name);
    return found == m_source.variables.end() ? nullptr : &found->second;
}

Accumulator *LayoutBuilder::store(Accumulator::Kind kind, Expression argument)
{
    m_layout->totalsStore.push_back(std::make_unique<Accumulator>(kind, std::move(argument)));
    return m_layout->totalsStore.back().get();
}

Accumulator *LayoutBuilder::total(const QString &function, Expression argument, const QString &source)
{
    if (function == u"Pages") return m_layout->pages;
    DataCursor *data = argument.cursor();
    if (!source.isEmpty() && !(data = findData(source)))
        throw ReportError(QStringLiteral("não há os dados \"%1\"").arg(source));
    if (!data && m_place.list) data = m_place.list->data;
    if (!data && !m_lists.empty()) data = m_lists.back()->data;
    if (!data && !m_source.data.empty()) data = &m_source.data.front();
    if (!data) throw ReportError(QStringLiteral("não há dados para %1").arg(function));

    static const std::pair<const char16_t *, Accumulator::Kind> kinds[] = {{u"Sum", Accumulator::Kind::Sum},
                                                                           {u"Count", Accumulator::Kind::Count},
                                                                           {u"Avg", Accumulator::Kind::Mean},
                                                                           {u"Min", Accumulator::Kind::Least},
                                                                           {u"Max", Accumulator::Kind::Greatest}};
    Accumulator::Kind kind = Accumulator::Kind::Sum;
    for (const auto &[name, known] : kinds)
        if (function.compare(QStringView(name), Qt::CaseInsensitive) == 0) kind = known;
    if (kind != Accumulator::Kind::Count && argument.isEmpty())
        throw ReportError(QStringLiteral("%1 precisa de um campo").arg(function));

    Accumulator *result = store(kind, std::move(argument));
    const auto counted =
        std::find_if(m_lists.rbegin(), m_lists.rend(), [&](ListPlan *list) { return list->data == data; });
    const bool own = m_place.running && m_place.list && m_place.list->data == data;
    result->scope = own ? m_place.running : m_place.scope;
    result->scope->totals.push_back(result);
    if (m_place.ofPage) {
        if (counted == m_lists.rend())
            throw ReportError(QStringLiteral("%1 da página só no seu rodapé, e de dados em lista").arg(function));
        (*counted)->pageTotals.push_back(result);
        return result;
    }
    if (counted != m_lists.rend()) {
        (*counted)->totals.push_back(result);
    } else {
        result->late = true;
        m_claims.push_back({data, result});
    }
    return result;
}

void LayoutBuilder::check(const TemplateElement &element)
{
    const Vocabulary::Element *known = Vocabulary::element(element.tag());
    if (!known) failAt(element, QStringLiteral("não conheço <%1>").arg(element.tag()));
    for (const QString &name : element.attributes()) {
        const Vocabulary::Attribute *attribute = known->attribute(name);
        QStringList names;
        for (const auto &each : known->attributes) names << each.name;
        if (!attribute)
            failAt(
                element,
                QStringLiteral("<%1> não tem o atributo \"%2\"; tem %3").arg(element.tag(), name, names.join(u", ")));
        if (attribute->kind == Vocabulary::Kind::Choice && !attribute->choices.contains(element.get(name)))
            failAt(element, QStringLiteral("%1=\"%2\" não serve; escolha %3")
                                .arg(name, element.get(name), attribute->choices.join(u", ")));
    }
    for (TemplateElement *child : element.children()) {
        if (!known->children.contains(child->tag()))
            failAt(*child, QStringLiteral("<%1> não pode estar em <%2>").arg(child->tag(), element.tag()));
        check(*child);
    }
}

double LayoutBuilder::toNumber(const TemplateElement &at, QStringView name, const QString &text)
{
    bool valid = false;
    const double value = QString(text).replace(u',', u'.').toDouble(&valid);
    if (!valid || !std::isfinite(value) || std::abs(value) > 100000)
        failAt(at, QStringLiteral("%1=\"%2\" não é um número").arg(name, text));
    return value;
}

double LayoutBuilder::number(const TemplateElement &at, QStringView name, double absent)
{
    return at.has(name) ? toNumber(at, name, at.get(name)) : absent;
}

double LayoutBuilder::length(const TemplateElement &at, QStringView name, double whole, double absent)
{
    QString text = at.get(name); // "*" is what is left, as for a column
    if (text.isEmpty() || text == u"*") return absent;
    if (!text.endsWith(u'%')) return toNumber(at, name, text);
    text.chop(1);
    return toNumber(at, name, text) * whole / 100;
}

Expression LayoutBuilder::parse(const TemplateElement &at, const QString &text)
{
    try {
        return Expression::parse(text, *this);
    } catch (const ReportError &error) {
        failAt(at, error.reason());
    }
}

Expression LayoutBuilder::immediate(const TemplateElement &at, const QString &text)
{
    Expression result = parse(at, text);
    if (result.isLate())
        failAt(at,
               QStringLiteral("\"%1\" só se conhece depois de impresso: serve de texto, não de condição").arg(text));
    return result;
}

bool LayoutBuilder::flag(const TemplateElement &at, QStringView name, Expression *later)
{
    const QString text = at.get(name);
    if (later && isExpression(text)) *later = immediate(at, text.mid(1, text.size() - 2));
    else if (text == u"yes") return true;
    else if (!text.isEmpty() && text != u"no")
        failAt(at, QStringLiteral("%1=\"%2\" não serve; escolha yes ou no").arg(name, text));
    return false;
}

Expression LayoutBuilder::condition(const TemplateElement &at, QStringView name)
{
    Expression result;
    return flag(at, name, &result) ? Expression::constant(true) : result;
}

QRgb LayoutBuilder::color(const TemplateElement &at, QStringView name, QRgb absent, Expression *later)
{
    const QString text = at.get(name);
    if (text.isEmpty()) return absent;
    if (isExpression(text)) {
        *later = immediate(at, text.mid(1, text.size() - 2));
        return absent;
    }
    const QColor color(text);
    if (!color.isValid()) failAt(at, QStringLiteral("%1=\"%2\" não é uma cor").arg(name, text));
    return color.rgba();
}

void LayoutBuilder::readPage(const TemplateElement &root)
{
    static const std::pair<const char *, QSizeF> papers[] = {
        {"A4", {210, 297}}, {"A5", {148, 210}}, {"Letter", {215.9, 279.4}}};
    QSizeF size = papers[0].second;
    if (const QString paper = root.get(u"paper"); !paper.isEmpty()) {
        const auto known = std::find_if(std::begin(papers), std::end(papers),
                                        [&](const auto &p) { return paper == QLatin1String(p.first); });
        const QStringList sides = paper.split(u'x');
        if (known != std::end(papers)) size = known->second;
        else if (sides.size() == 2) size = {toNumber(root, u"paper", sides[0]), toNumber(root, u"paper", sides[1])};
        else
            failAt(root,
                   QStringLiteral("paper=\"%1\" não é um papel: use A4, A5, Letter ou largura x altura em milímetros")
                       .arg(paper));
        if (size.width() < 5 || size.height() < 5 || size.width() > 5000 || size.height() > 5000)
            failAt(root, QStringLiteral("o papel %1 é pequeno ou grande demais").arg(paper));
    }
    if (root.get(u"orientation") == u"landscape") size.transpose();
    m_layout->page.size = size;
    if (const QString text = root.get(u"margins").simplified(); !text.isEmpty()) {
        const QStringList sides = text.split(u' ');
        if (sides.size() != 1 && sides.size() != 4)
            failAt(root, QStringLiteral("margins leva uma medida, ou quatro: acima, à direita, abaixo, à esquerda"));
        const auto side = [&](int i) { return toNumber(root, u"margins", sides[sides.size() == 1 ? 0 : i]); };
        m_layout->page.margins = {side(3), side(0), side(1), side(2)};
    }
    if (m_layout->page.body().width() < 3 || m_layout->page.body().height() < 3)
        failAt(root, QStringLiteral("as margens não deixam lugar na página"));
}

void LayoutBuilder::checkHeights(const TemplateElement &root)
{
    double fixed = 0;
    for (const auto *bands : {&m_layout->header, &m_layout->totals, &m_layout->footer})
        for (const BandPlan &band : *bands) fixed += (*m_layout->looks)[size_t(band.look)].height;
    if (fixed > m_layout->page.body().height() - 3)
        failAt(root, QStringLiteral("cabeçalho e rodapé têm %1 mm e não deixam lugar para os dados").arg(fixed));
}
