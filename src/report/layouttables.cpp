// Tables: rows, headings and totals from one description of their columns.
#include "report/layoutbuilder.h"

#include <algorithm>

std::vector<TableColumn> LayoutBuilder::readColumns(const TemplateElement &table)
{
    std::vector<TableColumn> columns;
    double fixed = 0, shares = 0;
    for (TemplateElement *child : table.children()) {
        if (child->tag() != u"column") continue;
        TableColumn column{child};
        const QString w = child->get(u"w");
        if (w.isEmpty() || w.endsWith(u'*')) column.w = -(w.size() < 2 ? 1 : toNumber(*child, u"w", w.chopped(1)));
        else column.w = length(*child, u"w", width(), 0);
        (column.w < 0 ? shares : fixed) += std::abs(column.w);
        columns.push_back(column);
    }
    if (columns.empty()) failAt(table, QStringLiteral("a tabela não tem colunas"));
    const double rest = width() - fixed;
    if (rest < (shares > 0 ? 2 * double(columns.size()) : -0.01))
        failAt(table, QStringLiteral("as colunas somam %1 mm e a página tem %2 mm").arg(fixed).arg(width()));
    std::vector<TableColumn *> unsized;
    for (TableColumn &column : columns)
        if (!column.element->has(u"w")) unsized.push_back(&column);
    if (!unsized.empty())
        share(rest / shares * double(unsized.size()), unsized,
              Typeface::get(tableStyle(table)).width(u"0", tableSize(table)));
    double x = 0;
    for (TableColumn &column : columns) {
        column.x = x;
        if (column.w < 0) column.w = -column.w * rest / shares;
        x += column.w;
        describe(column);
    }
    for (size_t i = 1; i < columns.size(); ++i) // or the two would read as one
        if (columns[i - 1].align == ItemLook::Align::Right && columns[i].align == ItemLook::Align::Left)
            columns[i].indent = gutter;
    return columns;
}

// Columns that say nothing divide the room by what they hold. Where it is too little, names go on in a second line,
// while figures, dates and headings stay whole.
void LayoutBuilder::share(double room, const std::vector<TableColumn *> &columns, double digit)
{
    constexpr double name = 22; // characters
    double names = 0, others = 0;
    for (TableColumn *column : columns) {
        const double characters = charactersOf(*column->element);
        column->w = characters * digit;
        (characters < name ? others : names) += column->w;
    }
    const double squeezed = std::max(std::min(names, room - others), names / 4);
    for (TableColumn *column : columns) {
        if (column->w >= name * digit) column->w *= squeezed / names;
        column->w *= room / (others + squeezed);
    }
}

// As many as it usually shows, and the padding; few texts fill their column.
double LayoutBuilder::charactersOf(const TemplateElement &column)
{
    qsizetype characters = 20;
    if (Field field; column.has(u"field") && this->field(column.get(u"field"), field)) {
        const Column &data = field.cursor->set->columns()[size_t(field.column)];
        switch (data.type) {
        case Column::Type::Text:
            if (data.size > 0)
                characters = data.flag ? 3 : data.size <= 10 ? data.size : std::min(5 + data.size * 2 / 3, 50);
            if (!data.editMask.isEmpty())
                characters = data.editMask.section(u'|', -1).section(u';', 0, 0).remove(u'\\').size();
            break;
        case Column::Type::Memo: characters = 50; break;
        case Column::Type::Integer:
        case Column::Type::Time: characters = 7; break;
        case Column::Type::DateTime: characters = 15; break;
        default: characters = 11;
        }
    }
    for (const QString &word : written(column).split(u' ')) characters = std::max(characters, word.size());
    return double(characters) + 2;
}

void LayoutBuilder::describe(TableColumn &column)
{
    const TemplateElement &element = *column.element;
    const QString value = element.get(u"value");
    const QString source = element.has(u"field")                           ? element.get(u"field")
                           : isExpression(value) && value.count(u'{') == 1 ? value.mid(1, value.size() - 2)
                                                                           : QString();
    column.format = element.get(u"format");
    Field field;
    if (!source.isEmpty() && this->field(source, field)) {
        const Column &data = field.cursor->set->columns()[size_t(field.column)];
        if (column.format.isEmpty()) column.format = data.displayFormat;
        if (column.format.isEmpty() && data.type == Column::Type::Money)
            column.format = QStringLiteral("#,0.00"); // nothing to sum up is no amount by itself
        if (data.type == Column::Type::Money || data.type == Column::Type::Number || data.type == Column::Type::Integer)
            column.align = ItemLook::Align::Right;
    } else if (column.format.contains(u'0') && !column.format.contains(u'9')) {
        column.align = ItemLook::Align::Right;
    }
    if (element.has(u"align")) column.align = alignOf(element.get(u"align"));
    if (flag(element, u"sum")) column.sum = element.has(u"field") ? fieldOf(element) : source;
    if (flag(element, u"sum") && source.isEmpty())
        failAt(element, QStringLiteral("a coluna que soma precisa de um campo"));
}

ItemLook LayoutBuilder::cell(const TableColumn &column, double size, int style, double height)
{
    ItemLook look;
    look.x = column.x + column.indent + cellPadding;
    look.w = column.room();
    look.y = rowPadding;
    look.h = height - 2 * rowPadding;
    look.size = size;
    look.style = style;
    look.align = column.align;
    look.line = column.element->line();
    look.column = column.element->column();
    return look;
}

BandPlan LayoutBuilder::heads(const TemplateElement &table, const std::vector<TableColumn> &columns)
{
    BandPlan plan;
    plan.when = condition(table, u"heads");
    BandLook look;
    const double size = tableSize(table);
    const int style = tableStyle(table) | Typeface::Bold;
    int lines = 1;
    for (const TableColumn &column : columns)
        lines = std::max(lines, TextLines(written(*column.element), Typeface::get(style), size, column.room()).count());
    look.height = lines * lineOf(size) + 2 * rowPadding + 0.4;
    for (const TableColumn &column : columns) {
        ItemLook title = cell(column, size, style, look.height - 0.2);
        title.vertical = ItemLook::Vertical::Bottom;
        title.color = headInk;
        ItemRule rule;
        pieces(*column.element, written(*column.element), {}, title, rule);
        add(plan, look, std::move(title), std::move(rule));
    }
    add(plan, look, box({0, look.height, width(), 0}, ruleInk, 0.25, 0), {});
    finish(table, plan, look);
    return plan;
}

BandPlan LayoutBuilder::tableRow(const TemplateElement &table, const std::vector<TableColumn> &columns, bool striped)
{
    BandPlan plan;
    plan.name = table.get(u"name");
    plan.when = when(table);
    BandLook look;
    look.isRow = true;
    const double size = tableSize(table);
    look.height = lineOf(size) + 2 * rowPadding;
    if (striped || m_source.stripes) stripes(plan, look);
    else add(plan, look, box({0, look.height, width(), 0}, hairline, 0.1, 0), {});
    for (const TableColumn &column : columns) {
        const TemplateElement &element = *column.element;
        ItemLook value = cell(column, size, tableStyle(table), look.height);
        const ItemLook plain = value;
        ItemRule rule;
        rule.when = when(element);
        letters(element, value, rule, size);
        value.style |= plain.style;
        value.align = column.align;
        value.name = element.get(u"name");
        value.grows = flag(element, u"grow");
        contents(element, value, rule);
        value.title = element.has(u"title") ? element.get(u"title") : written(element);
        if (value.title.isEmpty()) value.title = rule.values.empty() ? element.get(u"value") : titleOf(element, value);
        add(plan, look, std::move(value), std::move(rule));
    }
    finish(table, plan, look);
    return plan;
}

BandPlan LayoutBuilder::totalsRow(const TemplateElement &element)
{
    if (m_columns.empty()) failAt(element, QStringLiteral("<%1> vem depois da tabela que soma").arg(element.tag()));
    const TemplateElement &table = *m_columns.front().element->parent();
    BandPlan plan;
    plan.name = element.get(u"name");
    plan.when = when(element);
    plan.repeats = false;
    plan.sums = true;
    BandLook look;
    const double size = tableSize(table);
    look.height = lineOf(size) + 2 * rowPadding + 0.5;

    double labelled = width();
    for (const TableColumn &column : m_columns)
        if (!column.sum.isEmpty()) {
            labelled = std::min(labelled, column.x);
            ItemLook sum = cell(column, size, tableStyle(table) | Typeface::Bold, look.height);
            ItemRule rule;
            pieces(element, QStringLiteral("{Sum(%1)}").arg(column.sum), column.format, sum, rule);
            add(plan, look, std::move(sum), std::move(rule));
        }
    TableColumn first = m_columns.front();
    first.w = std::max(labelled, first.w);
    first.align = ItemLook::Align::Left;
    ItemLook label = cell(first, size, tableStyle(table) | Typeface::Bold, look.height);
    label.line = element.line();
    label.column = element.column();
    ItemRule rule;
    pieces(element, written(element), {}, label, rule);
    add(plan, look, std::move(label), std::move(rule));
    add(plan, look, box({0, 0, width(), 0}, ruleInk, 0.25, 0), {});
    finish(element, plan, look);
    return plan;
}
