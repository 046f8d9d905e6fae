// What a spreadsheet needs to know of a template: what its values are called, and which of them head a group.
#include "report/layoutbuilder.h"

#include "data/catalog.h"
#include "data/query.h"

#include <cmath>

namespace {

const QString untitled = QStringLiteral(" ");

QString withoutColon(const QString &caption)
{
    const QString text = caption.trimmed();
    return text.endsWith(u':') ? text.chopped(1).trimmed() : text;
}

// The fixed text that stands right above a value, or right before it.
QString captionOf(const ItemLook &value, const BandLook &band)
{
    const auto near = [](double distance, double most) { return distance > -0.7 && distance < most; };
    QString before;
    for (const ItemLook &item : band.items) {
        if (item.kind != ItemLook::Kind::Text || item.pieces.size() != 1 || item.pieces[0].hasValue) continue;
        if (item.size > value.size) continue; // a heading
        const QString caption = withoutColon(item.pieces[0].literal);
        if (std::abs(item.x - value.x) < 0.5 && near(value.y - item.y - item.h, 1.5)) return caption;
        if (std::abs(item.y - value.y) < 1.5 && near(value.x - item.x - item.w, 2)) before = caption;
    }
    return before;
}

// As the program or the database calls the column; where neither does, "COD_ROTA" is "Cod rota".
QString nameOf(const Expression::Names::Field &field)
{
    const Column &column = field.cursor->set->columns()[size_t(field.column)];
    if (!column.label.isEmpty()) return column.label;
    const auto *query = qobject_cast<const Query *>(field.cursor->set);
    const bool stored = query && !column.table.isEmpty();
    QString name = stored ? Catalog::describe(query->connection(), column.table, column.name) : column.name;
    return name != column.name ? name : name.left(1) + name.mid(1).toLower().replace(u'_', u' ');
}

} // namespace

QString LayoutBuilder::titleOf(const TemplateElement &element, const ItemLook &look)
{
    const QString before = look.pieces.empty() ? QString() : look.pieces.front().literal.trimmed();
    for (const QString &title :
         {element.get(u"title"), element.get(u"caption"), before.endsWith(u':') ? before : QString()})
        if (!withoutColon(title).isEmpty()) return withoutColon(title);
    return untitled;
}

void LayoutBuilder::findTitles(const BandPlan &plan, BandLook &band)
{
    for (size_t i = 0; i < band.items.size(); ++i) {
        ItemLook &item = band.items[i];
        if (item.title != untitled) continue;
        if (const QString caption = captionOf(item, band); !caption.isEmpty()) item.title = caption;
        else if (const auto *field = plan.rules[i].values.back().asField()) item.title = nameOf(*field);
    }
}

// What a heading shows of the rows that are being listed goes before each of them.
void LayoutBuilder::addHeads(const BandPlan &plan)
{
    const auto isListed = [](const Expression &value) { return value.asField() && value.asField()->cursor->listed; };
    const BandLook &band = (*m_layout->looks)[size_t(plan.look)];
    for (size_t i = 0; i < band.items.size(); ++i)
        if (!band.items[i].title.isEmpty()
            && std::any_of(plan.rules[i].values.begin(), plan.rules[i].values.end(), isListed))
            m_place.heads.push_back({size_t(plan.look), i});
    for (const BandPlan &below : plan.below) addHeads(below);
}
