#include "report/layoutbuilder.h"

#include <algorithm>

std::unique_ptr<ReportLayout> layOut(const LayoutSource &source) { return LayoutBuilder(source).run(); }

std::unique_ptr<ReportLayout> LayoutBuilder::run()
{
    const TemplateElement &root = m_source.text.root();
    if (root.tag() != u"report")
        failAt(root, QStringLiteral("o relatório começa com <report>, não <%1>").arg(root.tag()));
    check(root);
    m_layout->title = root.get(u"title");
    m_layout->printsEmpty = root.get(u"empty") == u"print";
    m_layout->pageValue = qlonglong(0);
    m_layout->rowValue = qlonglong(0);
    m_layout->pages = store(Accumulator::Kind::Sum, {});
    m_layout->pages->late = true;
    m_layout->pages->scope = &m_layout->numbering;
    m_size = number(root, u"size", textSize);
    readPage(root);

    m_place.scope = &m_layout->pageScope;
    m_place.ofPage = true;
    for (TemplateElement *child : root.children())
        if (child->tag() == u"background") m_layout->background.push_back(band(*child));
    if (m_source.header) {
        check(m_source.header->root());
        m_layout->header.push_back(band(m_source.header->root()));
    }
    for (TemplateElement *child : root.children())
        if (child->tag() == u"pageheader") m_layout->header.push_back(band(*child));

    m_place = {&m_layout->whole};
    std::vector<size_t> ends; // of the lists in each part of the body
    for (TemplateElement *child : root.children()) {
        section(*child, m_layout->body);
        ends.resize(m_layout->body.size(), m_lists.size());
    }

    m_place = {&m_layout->pageScope};
    m_place.ofPage = true;
    for (TemplateElement *child : root.children()) {
        if (child->tag() == u"pagetotals")
            m_layout->totals.push_back(child->children().empty() ? totalsRow(*child) : band(*child));
        if (child->tag() == u"pagefooter") m_layout->footer.push_back(band(*child));
    }
    for (size_t list = 0; list < m_lists.size(); ++list)
        if (!m_lists[list]->pageTotals.empty())
            m_layout->lastCounted = int(std::upper_bound(ends.begin(), ends.end(), list) - ends.begin());
    for (const Claim &claim : m_claims) m_layout->unlisted.emplace_back(claim.data, claim.total);
    checkHeights(root);
    return std::move(m_layout);
}

BandPlan LayoutBuilder::band(const TemplateElement &element, bool isRow, bool striped)
{
    BandPlan plan;
    plan.name = element.get(u"name");
    plan.when = when(element);
    plan.newPage = condition(element, u"newpage");
    plan.keep = flag(element, u"keep");
    plan.repeats = element.get(u"repeat") != u"no";
    plan.bottom = flag(element, u"bottom");
    plan.columns = int(number(element, u"columns", 1));
    if (plan.columns < 1 || plan.columns > 50) failAt(element, QStringLiteral("%1 colunas").arg(plan.columns));
    const double wide = width() / plan.columns;
    BandLook look;
    look.isRow = isRow;
    const bool whole = element.tag() == u"background";
    look.height = whole ? m_layout->page.body().height() : number(element, u"height", 0);
    if (look.height < 0) failAt(element, QStringLiteral("altura negativa"));
    if (striped || (m_source.stripes && isRow)) stripes(plan, look);
    if (element.has(u"fill")) {
        ItemRule rule;
        ItemLook back = box({0, 0, wide, wholeBand}, 0, 0, 0);
        back.fill = color(element, u"fill", 0, &rule.fill);
        add(plan, look, std::move(back), std::move(rule));
    }
    objects(element, {plan, look, {0, 0, wide, look.height}});
    findTitles(plan, look);
    finish(element, plan, look);
    if (plan.columns > 1 && plan.grows)
        failAt(element, QStringLiteral("linhas lado a lado têm todas a mesma altura: nada nelas pode crescer"));
    if (!isRow) // those of a row stand in their order among the lists inside it
        for (TemplateElement *child : element.children())
            if (child->tag() == u"band") plan.below.push_back(band(*child));
    return plan;
}

void LayoutBuilder::stripes(BandPlan &plan, BandLook &look)
{
    ItemRule rule;
    rule.everySecond = true;
    add(plan, look, box({0, 0, width() / plan.columns, wholeBand}, 0, 0, stripe), std::move(rule));
}

void LayoutBuilder::finish(const TemplateElement &element, BandPlan &plan, BandLook &look)
{
    if (!element.has(u"height") && element.tag() != u"background")
        for (const ItemLook &item : look.items) look.height = std::max(look.height, item.y + item.h);
    const double room = m_layout->page.body().height();
    if (look.height > room + 0.01)
        failAt(element, QStringLiteral("<%1> tem %2 mm de altura e a página só tem %3 mm")
                            .arg(element.tag())
                            .arg(look.height)
                            .arg(room));
    for (ItemLook &item : look.items) {
        if (item.h == wholeBand) item.h = look.height - item.y;
        if (item.kind == ItemLook::Kind::Box && item.h == 0 && item.w > 0 && item.y >= look.height - 0.01)
            item.growth = ItemLook::Growth::Moves;
        else if (item.kind == ItemLook::Kind::Box && item.y + item.h >= look.height - 0.01)
            item.growth = ItemLook::Growth::Stretches;
        for (const ItemLook &other : look.items) {
            if (!other.grows || &other == &item) continue;
            if (item.y >= other.y + other.h - 0.01) item.growth = ItemLook::Growth::Moves;
            else if (item.kind == ItemLook::Kind::Box && item.y <= other.y && item.y + item.h >= other.y + other.h)
                item.growth = ItemLook::Growth::Stretches;
        }
    }
    plan.look = int(m_layout->looks->size());
    m_layout->looks->push_back(std::move(look));
}

void LayoutBuilder::section(const TemplateElement &element, std::vector<SectionPlan> &into)
{
    const QString &tag = element.tag();
    if (tag == u"band") into.push_back({std::make_unique<BandPlan>(band(element)), nullptr});
    if (tag == u"totals") into.push_back({std::make_unique<BandPlan>(totalsRow(element)), nullptr});
    if (tag == u"detail" || tag == u"table" || tag == u"group") into.push_back({nullptr, list(element)});
}

const TemplateElement *LayoutBuilder::rowsIn(const TemplateElement &element)
{
    if (element.tag() != u"group") return &element;
    for (TemplateElement *child : element.children())
        if (child->tag() == u"group" || child->tag() == u"detail" || child->tag() == u"table") return rowsIn(*child);
    failAt(element, QStringLiteral("o grupo não tem linhas: falta <detail> ou <table>"));
}

std::unique_ptr<ListPlan> LayoutBuilder::list(const TemplateElement &element)
{
    const TemplateElement &rows = *rowsIn(element);
    auto plan = std::make_unique<ListPlan>();
    plan->data = dataOf(rows);
    plan->data->listed = true;
    for (DataCursor *around : m_place.data)
        if (around == plan->data)
            failAt(rows, QStringLiteral("as linhas de %1 repetem os dados que as contêm").arg(around->name));
    link(rows, *plan);

    const Place before = m_place;
    m_place.list = plan.get();
    m_place.running = nullptr;
    m_place.data.push_back(plan->data);
    if (rows.tag() == u"table" && &rows == &element) { // a group of all its rows carries the headings
        plan->groups.emplace_back();
        m_place.scope = &plan->groups.back().scope;
    }
    group(element, *plan);
    m_place = before;
    return plan;
}

void LayoutBuilder::group(const TemplateElement &element, ListPlan &plan)
{
    if (element.tag() != u"group") {
        rows(element, plan);
        return;
    }
    GroupPlan &group = plan.groups.emplace_back();
    group.name = element.get(u"name");
    if (element.has(u"by")) group.by = immediate(element, element.get(u"by"));
    group.newPage = condition(element, u"newpage");
    group.restart = flag(element, u"restart");
    group.keep = flag(element, u"keep");
    const Place before = m_place;
    m_place.scope = &group.scope;
    if (!group.newPage.isEmpty() && m_place.heads.empty()) // with pages of its own, their header may be what names it
        for (const BandPlan &header : m_layout->header) addHeads(header);
    bool seen = false;
    for (TemplateElement *child : element.children()) {
        if (child->tag() == u"band") (seen ? group.after : group.before).push_back(band(*child));
        else if (child->tag() == u"totals") (seen ? group.after : group.before).push_back(totalsRow(*child));
        else if (seen) failAt(*child, QStringLiteral("o grupo já tem as suas linhas; um grupo imprime uma lista"));
        else {
            seen = true;
            for (const BandPlan &head : group.before) addHeads(head);
            this->group(*child, plan);
        }
    }
    m_place = before;
}

DataCursor *LayoutBuilder::dataOf(const TemplateElement &rows)
{
    if (m_source.data.empty()) failAt(rows, QStringLiteral("o relatório não recebeu dados"));
    if (!rows.has(u"data")) return &m_source.data.front();
    DataCursor *data = findData(rows.get(u"data"));
    QStringList names;
    for (const DataCursor &each : m_source.data) names << each.name;
    if (!data) failAt(rows, QStringLiteral("não há os dados \"%1\"; há %2").arg(rows.get(u"data"), names.join(u", ")));
    return data;
}

void LayoutBuilder::link(const TemplateElement &rows, ListPlan &plan)
{
    for (const QString &pair : rows.get(u"link").split(u',', Qt::SkipEmptyParts)) {
        const QString here = pair.section(u'=', 0, 0).trimmed(), there = pair.section(u'=', -1).trimmed();
        plan.linked.push_back(plan.data->set->columnIndex(here));
        if (plan.linked.back() < 0)
            failAt(rows, QStringLiteral("%1 não tem a coluna \"%2\"").arg(plan.data->name, here));
        if (m_place.data.empty()) failAt(rows, QStringLiteral("link=\"%1\" precisa de dados de fora").arg(pair));
        plan.linkedTo.push_back(parse(rows, there));
    }
}

void LayoutBuilder::rows(const TemplateElement &element, ListPlan &plan)
{
    std::vector<TableColumn> columns;
    if (element.tag() == u"table") {
        columns = readColumns(element);
        if (element.get(u"heads") != u"no") plan.groups.back().before.push_back(heads(element, columns));
    }
    m_lists.push_back(&plan);
    std::erase_if(m_claims, [&](const Claim &claim) {
        if (claim.data == plan.data) plan.totals.push_back(claim.total);
        return claim.data == plan.data;
    });
    const Place before = m_place;
    m_place.running = m_place.scope;
    m_place.scope = &plan.rowScope;
    const bool striped = flag(element, u"stripes");
    plan.row = columns.empty() ? band(element, true, striped) : tableRow(element, columns, striped);
    (*m_layout->looks)[size_t(plan.row.look)].heads = m_place.heads;
    for (TemplateElement *child : element.children()) section(*child, plan.inside);
    if (plan.row.columns > 1 && !plan.inside.empty())
        failAt(element, QStringLiteral("linhas lado a lado não têm outras listas ou faixas dentro"));
    m_place = before;
    if (!columns.empty()) m_columns = std::move(columns);
}
