#include "report/composer.h"

#include "base/paths.h"
#include "data/format.h"

#include <QBuffer>
#include <QCryptographicHash>
#include <QFile>
#include <QImageReader>

#include <algorithm>
#include <cmath>

namespace {

constexpr double hair = 0.01; // what rounding may cost

// The database puts "SÃO PAULO" and "SAO PAULO" in one place of its order, in turns.
bool isSameGroup(const QVariant &a, const QVariant &b)
{
    return Value::compare(a, b) == 0
           || (a.typeId() == QMetaType::QString && b.typeId() == QMetaType::QString
               && Format::folded(a.toString()) == Format::folded(b.toString()));
}

// The papers of a batch stand in one document, each with the company's logo: that is kept, and printed, once.
QImage loadPicture(const QByteArray &bytes)
{
    thread_local QByteArray last;
    thread_local QImage picture;
    if (bytes == last) return picture;
    last = bytes;
    QBuffer buffer(&last);
    QImageReader reader(&buffer);
    reader.setAutoTransform(true); // a photograph notes how the camera was held, and every viewer turns it
    return picture = reader.read();
}

} // namespace

Composer::Composer(Report &report, ReportLayout &layout, Document &document)
    : m_report(report), m_layout(layout), m_document(document), m_run(std::make_shared<Document::Run>()),
      m_looks(*layout.looks)
{
    m_run->setup = layout.page;
    m_run->looks = layout.looks;
}

bool Composer::isEmpty() const
{
    if (m_layout.printsEmpty) return false;
    bool lists = false;
    for (const SectionPlan &section : m_layout.body) {
        if (!section.list) continue;
        lists = true;
        if (section.list->data->has(0)) return false;
    }
    return lists;
}

bool Composer::run()
{
    for (DataCursor &data : m_report.m_data) data.row = !data.listed ? data.set->row() : data.has(0) ? 0 : -1;
    if (isEmpty()) return false;
    const size_t before = m_document.m_pages.size();
    try {
        m_layout.pageNumber = m_report.m_firstPage - 1;
        open(m_layout.whole);
        for (auto &[data, total] : m_layout.unlisted) {
            const int current = data->row;
            for (data->row = 0; data->has(data->row); ++data->row) total->add();
            data->row = current;
        }
        for (size_t i = 0; i < m_layout.body.size(); ++i) {
            section(m_layout.body[i], i + 1 < m_layout.body.size() && m_layout.body[i + 1].list);
            if (int(i) != m_layout.lastCounted || !m_open) continue;
            double closing = 0; // what follows the list: not alone on a page, the last row goes there with it
            for (size_t next = i + 1; next < m_layout.body.size() && m_layout.body[next].band; ++next)
                closing += m_looks[size_t(m_layout.body[next].band->look)].height;
            if (m_block > m_body && m_y + closing > m_bottom + hair) breakPage();
            sumPage(); // the last page has its totals right after the last line
            m_bottom += heightOf(m_layout.totals);
            printFixed(m_layout.totals);
            m_totalsDone = true;
            m_block = m_records.size();
        }
        if (!m_open) openPage(); // a page with nothing but its frame
        closePage();
        close(m_layout.whole);
        endNumbering();
    } catch (const Stopped &) {
        m_document.m_pages.resize(before);
        return false;
    }
    return true;
}

// ---- The body -----------------------------------------------------------------------------------------------------

void Composer::section(SectionPlan &section, bool beforeList)
{
    if (section.list) {
        list(*section.list);
        if (m_depth == 0) m_headed = false; // it may have had no rows
        return;
    }
    BandPlan &band = *section.band;
    if (!isPrinted(band)) return;
    const bool headsList = beforeList && !band.sums;
    if (m_depth == 0 && (!std::exchange(m_listEnded, false) || headsList)) {
        startBlock();
        m_ended.clear();
    }
    if (band.newPage.isTrue() && m_open && m_records.size() > m_body) closePage();
    print(band);
    if (m_depth == 0) m_headed = headsList;
}

const std::vector<int> *Composer::linkedRows(const ListPlan &plan)
{
    const auto part = [](const QVariant &value) { return Value::text(value) + u'\x1f'; };
    const auto [found, isNew] = m_linked.try_emplace(&plan);
    auto &rows = found->second;
    for (int row = 0; isNew && plan.data->has(row); ++row) {
        QString key;
        for (int column : plan.linked) key += part(plan.data->set->valueAt(row, column));
        rows[key].push_back(row);
    }
    QString key;
    for (const Expression &there : plan.linkedTo) key += part(there.evaluate());
    const auto wanted = rows.constFind(key);
    return wanted == rows.constEnd() ? nullptr : &*wanted;
}

void Composer::list(ListPlan &plan)
{
    const auto hidden = [&](const auto &part) { return m_report.m_hidden.contains(part.name); };
    if (hidden(plan.row) || std::any_of(plan.groups.begin(), plan.groups.end(), hidden)) return;
    const std::vector<int> *linked = plan.linked.empty() ? nullptr : linkedRows(plan);
    if (!plan.linked.empty() && !linked) return;
    const auto rowAt = [&](int i) {
        return !linked ? (plan.data->has(i) ? i : -1) : i < int(linked->size()) ? (*linked)[size_t(i)] : -1;
    };
    const QVariant outerRow = m_layout.rowValue;
    const bool outerSecond = m_everySecond;
    const int groups = int(plan.groups.size());
    ++m_depth;
    int previous = -1;
    for (int i = 0, row; (row = rowAt(i)) >= 0; ++i) {
        if (++m_rows % 2000 == 0 && m_report.progress && !m_report.progress(m_rows)) throw Stopped();
        plan.data->row = row;
        const int changed = previous < 0 ? 0 : changedGroup(plan);
        if (previous < 0 || changed < groups) plan.row.column = 0;
        if (previous >= 0 && changed < groups) {
            const bool newPage = std::any_of(std::next(plan.groups.begin(), changed), plan.groups.end(),
                                             [](const GroupPlan &group) { return group.newPage.isTrue(); });
            plan.data->row = previous; // what closes a group, or its page, shows its last row
            closeGroups(plan, changed);
            if (newPage) closePage();
            plan.data->row = row;
        }
        m_layout.rowValue = qlonglong(i + 1);
        m_everySecond = i % 2 == 0;
        m_ended.clear();
        openGroups(plan, changed);
        printRow(plan);
        previous = row;
    }
    if (previous >= 0) closeGroups(plan, 0);
    --m_depth;
    m_listEnded = true;
    m_layout.rowValue = outerRow;
    m_everySecond = outerSecond;
}

void Composer::printRow(ListPlan &plan)
{
    if (!plan.row.when.isEmpty() && !plan.row.when.isTrue()) return; // and not counted
    if (plan.row.newPage.isTrue() && m_open && m_records.size() > m_body) closePage();
    int &column = plan.row.column;
    if (!std::exchange(m_headed, false) && column == 0) startBlock(); // else the row stays with its heading
    for (Accumulator *total : plan.totals) total->add();

    open(plan.rowScope);
    m_keeping += plan.row.keep;
    if (column > 0) { // beside the row before, which is as high
        m_y -= m_looks[size_t(plan.row.look)].height;
        m_x = m_layout.page.body().width() / plan.row.columns * column;
    }
    place(plan.row);
    m_x = 0;
    column = (column + 1) % plan.row.columns;
    if (!plan.pageTotals.empty()) m_counted.push_back({&plan, plan.data->row, m_records.size() - 1});
    m_headed = !plan.inside.empty(); // the first row inside stays with this one
    for (SectionPlan &inside : plan.inside) section(inside);
    m_headed = false;
    m_keeping -= plan.row.keep;
    close(plan.rowScope);
}

// The outermost group whose key is another one in this row; the number of groups when none is.
int Composer::changedGroup(const ListPlan &plan) const
{
    int at = 0;
    for (const GroupPlan &group : plan.groups) {
        if (!group.by.isEmpty() && !isSameGroup(group.by.evaluate(), group.key)) return at;
        ++at;
    }
    return at;
}

void Composer::openGroups(ListPlan &plan, int from)
{
    int at = 0;
    for (GroupPlan &group : plan.groups) {
        if (at++ < from) continue;
        group.key = group.by.evaluate();
        group.heading = -1;
        open(group.scope);
        if (group.newPage.isTrue() && m_open && m_records.size() > m_body) closePage();
        if (group.restart && !m_open && m_layout.pageNumber >= m_report.m_firstPage) endNumbering();
        if (!m_headed && !m_keeping) startBlock();
        m_headed = true;
        m_keeping += group.keep;
        if (!m_open) openPage(); // before the group counts as open: its heading follows anyway
        const size_t pages = m_document.m_pages.size();
        group.heading = int(m_records.size());
        for (BandPlan &band : group.before) print(band);
        if (m_document.m_pages.size() != pages) group.heading = int(m_body); // it moved on as a whole
        m_groups.push_back(&group);
    }
}

void Composer::closeGroups(ListPlan &plan, int downTo)
{
    int at = int(plan.groups.size());
    for (auto group = plan.groups.rbegin(); group != plan.groups.rend() && at-- > downTo; ++group) {
        for (BandPlan &band : group->after) print(band); // with the last row, when the page ends here
        m_keeping -= group->keep;
        m_groups.pop_back();
        m_ended.insert(m_ended.begin(), &*group);
        close(group->scope);
    }
}

// ---- Pages --------------------------------------------------------------------------------------------------------

double Composer::heightOf(const std::vector<BandPlan> &bands) const
{
    double height = 0;
    for (const BandPlan &band : bands) height += m_looks[size_t(band.look)].height;
    return height;
}

void Composer::openPage()
{
    m_open = true;
    m_layout.pageValue = ++m_layout.pageNumber;
    m_records.clear();
    m_values.clear();
    m_counted.clear();
    m_y = 0;
    m_bottom = m_layout.page.body().height();
    printFixed(m_layout.background);
    m_y = 0;
    printFixed(m_layout.header);
    m_top = m_y;
    m_bottom -= heightOf(m_layout.footer) + (m_totalsDone ? 0 : heightOf(m_layout.totals));
    if (m_bottom - m_top < 3)
        throw ReportError(QStringLiteral("o cabeçalho da página cresceu tanto que não sobra lugar para os dados"), 1,
                          1);
    m_body = m_block = m_records.size();
}

void Composer::printFixed(std::vector<BandPlan> &bands)
{
    const bool before = std::exchange(m_fixed, true);
    for (BandPlan &band : bands) print(band);
    m_fixed = before;
}

void Composer::closePage()
{
    if (!m_open) return;
    if (!m_totalsDone) sumPage();
    const auto foot = std::find_if(m_records.begin(), m_records.end(), [](const Record &r) { return r.bottom; });
    if (foot != m_records.end()) {
        const Record &last = m_records.back();
        const double down = m_bottom - (last.y + m_looks[size_t(last.look)].height + last.growth);
        for (auto record = foot; record != m_records.end() && down > 0; ++record) record->y += down;
    }
    const double bottom = m_layout.page.body().height(), footer = heightOf(m_layout.footer);
    if (!m_totalsDone) {
        m_y = bottom - footer - heightOf(m_layout.totals);
        printFixed(m_layout.totals);
    }
    m_y = bottom - footer;
    printFixed(m_layout.footer);
    close(m_layout.pageScope);

    Document::Page page{m_run, {}};
    RecordWriter writer(page.records);
    qsizetype size = 0;
    for (const Record &record : m_records) size += record.to - record.from + 8;
    page.records.reserve(size);
    for (const Record &record : m_records) {
        writer.number(quint64(record.look) << 1 | record.continued);
        writer.number(quint64(std::llround(record.x * 100)));
        writer.number(quint64(std::llround(record.y * 100)));
        writer.number(quint64(std::llround(record.growth * 100)));
        page.records.append(m_values.constData() + record.from, record.to - record.from);
    }
    page.records.squeeze();
    m_document.m_pages.push_back(std::move(page));
    m_open = false;
    for (const auto *groups : {&m_groups, &m_ended})
        for (GroupPlan *group : *groups) group->heading = -1;
}

// Ends the page before the block that stays together, and begins the next with the headings of its groups and it.
void Composer::breakPage()
{
    const bool moves = m_block > m_body && m_block < m_records.size();
    std::vector<GroupPlan *> groups = m_groups;
    if (moves) groups.insert(groups.end(), m_ended.begin(), m_ended.end());
    std::vector<Record> moved;
    std::vector<CountedRow> counted;
    QByteArray values;
    std::vector<int> headings;
    if (moves) {
        moved.assign(m_records.begin() + ptrdiff_t(m_block), m_records.end());
        m_records.resize(m_block);
        values = m_values;
        const auto first = std::find_if(m_counted.begin(), m_counted.end(),
                                        [&](const CountedRow &row) { return row.record >= m_block; });
        counted.assign(first, m_counted.end());
        m_counted.erase(first, m_counted.end());
    }
    const size_t block = m_block;
    for (GroupPlan *group : groups)
        headings.push_back(moves && group->heading >= int(block) ? group->heading - int(block) : -1);
    closePage();
    openPage();
    const double room = m_bottom - m_top;
    for (size_t i = 0; i < groups.size(); ++i) {
        if (headings[i] >= 0) continue;
        for (BandPlan &band : groups[i]->before)
            if (band.repeats && m_y + m_looks[size_t(band.look)].height < m_top + room / 2) {
                const bool fixed = std::exchange(m_fixed, true);
                print(band);
                m_fixed = fixed;
            }
        if (i >= m_groups.size()) close(groups[i]->scope); // its totals are known already
    }
    m_body = m_block = m_records.size();
    if (moved.empty()) return;
    for (CountedRow row : counted) m_counted.push_back({row.list, row.row, row.record - block + m_records.size()});
    const double up = moved.front().y - m_y;
    for (size_t i = 0; i < groups.size(); ++i)
        if (headings[i] >= 0) groups[i]->heading = headings[i] + int(m_records.size());
    for (Record &record : moved) {
        const qsizetype from = m_values.size();
        m_values.append(values.constData() + record.from, record.to - record.from);
        m_y = record.y - up + m_looks[size_t(record.look)].height + record.growth;
        m_records.push_back(record);
        std::tie(m_records.back().y, m_records.back().from, m_records.back().to) =
            std::tuple(record.y - up, from, m_values.size());
    }
}

// Below the headings that the next page repeats.
double Composer::roomOfPage() const
{
    double room = m_bottom - m_top;
    for (const GroupPlan *group : m_groups)
        for (const BandPlan &band : group->before)
            if (band.repeats) room -= m_looks[size_t(band.look)].height;
    return room;
}

void Composer::endNumbering()
{
    m_layout.pages->set(qlonglong(m_layout.pageNumber));
    close(m_layout.numbering);
    m_layout.pages->reset();
    m_layout.pageNumber = m_report.m_firstPage - 1;
}

void Composer::startBlock()
{
    if (!m_keeping) m_block = m_records.size();
}

// The page's totals, from the rows that have stayed on it.
void Composer::sumPage()
{
    open(m_layout.pageScope);
    for (const CountedRow &counted : m_counted) {
        const int row = std::exchange(counted.list->data->row, counted.row);
        for (Accumulator *total : counted.list->pageTotals) total->add();
        counted.list->data->row = row;
    }
}

// ---- Totals -------------------------------------------------------------------------------------------------------

void Composer::open(TotalScope &scope)
{
    for (Accumulator *total : scope.totals) total->reset();
}

void Composer::close(TotalScope &scope)
{
    for (const TotalScope::Waiting &waiting : scope.waiting)
        m_run->late[waiting.slot] = waiting.expression->evaluate(waiting.frozen);
    scope.waiting.clear();
}

// ---- Bands --------------------------------------------------------------------------------------------------------

bool Composer::isPrinted(const BandPlan &plan) const
{
    if (!plan.name.isEmpty() && m_report.m_hidden.contains(plan.name)) return false;
    return plan.when.isEmpty() || plan.when.isTrue();
}

void Composer::print(BandPlan &plan)
{
    if (!isPrinted(plan)) return;
    m_keeping += plan.keep;
    place(plan);
    for (BandPlan &below : plan.below) print(below);
    m_keeping -= plan.keep;
}

void Composer::place(BandPlan &plan)
{
    if (!m_open && !m_fixed) openPage();
    double growth = fill(plan);
    const double height = m_looks[size_t(plan.look)].height;
    if (!m_fixed && m_y + height + growth > m_bottom + hair) {
        // What no page can hold begins where it stands, unless that would leave hardly a line of it there.
        constexpr double worthwhile = 20;
        const bool partedHere = height + growth > roomOfPage() + hair && m_bottom - m_y > height + worthwhile;
        if (m_records.size() > m_body && !partedHere) {
            breakPage();
            growth = fill(plan); // page numbers and running values may be others now
            if (m_y + height + growth > m_bottom + hair && m_records.size() > m_body
                && height + growth <= m_bottom - m_top) {
                m_block = m_records.size(); // the block is longer than a page: it is parted after all
                breakPage();
                growth = fill(plan);
            }
        }
        if (m_y + height + growth > m_bottom + hair) {
            placeInParts(plan, growth);
            return;
        }
    }
    add(plan, growth);
}

void Composer::add(const BandPlan &plan, double growth, bool continued)
{
    const qsizetype from = m_values.size();
    m_values += m_band;
    m_records.push_back({plan.look, continued, plan.bottom, m_x, m_y, growth, from, m_values.size()});
    m_y += m_looks[size_t(plan.look)].height + growth;
}

// A band taller than a page: its growing texts go on where they were cut.
void Composer::placeInParts(BandPlan &plan, double growth)
{
    const BandLook &look = m_looks[size_t(plan.look)];
    std::vector<QString> rest(look.items.size());
    for (const auto &[item, text, style] : m_growing) rest[size_t(item - look.items.data())] = text;
    if (m_growing.empty()) { // checked when the template was read; a repeated heading can still leave too little
        add(plan, growth);
        return;
    }
    for (bool continued = false;; continued = true) {
        const double room = m_bottom - m_y - look.height;
        double needed = 0;
        bool done = true;
        m_band.clear();
        for (size_t i = 0; i < look.items.size(); ++i) {
            const ItemLook &item = look.items[i];
            const ItemRule &rule = plan.rules[i];
            if (!item.changes) continue;
            if (!item.grows) {
                writeItem(item, rule, continued);
                continue;
            }
            const double line = Typeface::millimetres(item.size) * Typeface::lineHeight;
            const TextLines lines(rest[i], Typeface::get(item.style), item.size, item.w);
            const int fits = std::clamp(int((item.h + std::max(0.0, room)) / line + hair), 1, lines.count());
            writeText(lines.until(fits).trimmed(), {});
            needed = std::max(needed, fits * line - item.h);
            rest[i] = lines.from(fits);
            done = done && rest[i].isEmpty();
        }
        add(plan, needed, continued);
        if (done) return;
        m_block = m_records.size();
        breakPage();
    }
}

double Composer::fill(BandPlan &plan)
{
    const BandLook &look = m_looks[size_t(plan.look)];
    m_band.clear();
    m_growing.clear();
    std::vector<bool> hidden(plan.regions.size());
    for (size_t i = 0; i < plan.regions.size(); ++i) {
        const RegionRule &region = plan.regions[i];
        hidden[i] = (region.parent >= 0 && hidden[size_t(region.parent)])
                    || (!region.name.isEmpty() && m_report.m_hidden.contains(region.name))
                    || (!region.when.isEmpty() && !region.when.isTrue());
    }
    for (size_t i = 0; i < look.items.size(); ++i)
        if (look.items[i].changes)
            writeItem(look.items[i], plan.rules[i], plan.rules[i].region >= 0 && hidden[size_t(plan.rules[i].region)]);

    double growth = 0;
    for (const auto &[item, text, style] : m_growing) {
        const int lines = TextLines(text, Typeface::get(style), item->size, item->w).count();
        growth = std::max(growth, lines * Typeface::millimetres(item->size) * Typeface::lineHeight - item->h);
    }
    return growth < hair ? 0 : growth;
}

void Composer::writeText(const QString &text, ItemChange change)
{
    change.flags |= ItemChange::Text;
    change.text = text;
    RecordWriter(m_band).change(change);
}

void Composer::writeItem(const ItemLook &look, const ItemRule &rule, bool hidden)
{
    const bool named = !look.name.isEmpty();
    if (hidden || (rule.everySecond && !m_everySecond) || (named && m_report.m_hidden.contains(look.name))
        || (!rule.when.isEmpty() && !rule.when.isTrue()))
        return RecordWriter(m_band).change({.flags = ItemChange::Hidden});

    ItemChange change;
    if (!rule.bold.isEmpty()) change.flags |= rule.bold.isTrue() ? ItemChange::Bold : ItemChange::NotBold;
    const auto colour = [&](const Expression &expression, ItemChange::Flag flag, QRgb &value) {
        if (expression.isEmpty()) return;
        const QColor color(Value::text(expression.evaluate()));
        if (!color.isValid()) return; // an empty one keeps the template's
        change.flags |= flag;
        value = color.rgba();
    };
    colour(rule.color, ItemChange::Color, change.color);
    colour(rule.fill, ItemChange::Fill, change.fill);

    const bool hooked = named && m_report.beforePrint;
    if (hooked || look.grows || look.kind == ItemLook::Kind::Image) writeMade(look, rule, hooked, std::move(change));
    else writeValues(rule, change);
}

// Nearly all items: their values as they are, to be put into words when the page is shown.
void Composer::writeValues(const ItemRule &rule, const ItemChange &change)
{
    RecordWriter writer(m_band);
    writer.change(change);
    for (const Expression &value : rule.values) {
        if (!value.isLate()) {
            writer.value(value.evaluate());
            continue;
        }
        const quint32 slot = quint32(m_run->late.size());
        m_run->late.emplace_back();
        value.lateTotals().front()->scope->waiting.push_back({&value, value.freeze(), slot});
        writer.late(slot);
    }
}

// What has to be measured, loaded or shown to the window first.
void Composer::writeMade(const ItemLook &look, const ItemRule &rule, bool hooked, ItemChange change)
{
    const bool isImage = look.kind == ItemLook::Kind::Image;
    QString text;
    QVariant first;
    size_t next = 0;
    for (const TextPiece &piece : look.pieces) {
        text += piece.literal;
        if (!piece.hasValue) continue;
        const QVariant value = rule.values[next].evaluate();
        if (next++ == 0) first = value;
        text += isImage && value.typeId() == QMetaType::QByteArray ? QString() : Value::text(value, piece.format);
    }
    QImage image;
    if (hooked) {
        PrintedItem item{look.name, isImage ? first : QVariant(text), true, {}, {}, {}};
        m_report.beforePrint(item);
        if (!item.visible) return RecordWriter(m_band).change({.flags = ItemChange::Hidden});
        if (!isImage) text = Value::text(item.value);
        image = item.picture;
        if (item.bold)
            change.flags = quint8((change.flags & ~(ItemChange::Bold | ItemChange::NotBold))
                                  | (*item.bold ? ItemChange::Bold : ItemChange::NotBold));
        if (item.color) change.flags |= ItemChange::Color, change.color = item.color->rgba();
    }
    if (isImage) {
        change.picture = picture(first, image, text);
        if (change.picture != ~0u) change.flags |= ItemChange::Picture;
        text.clear();
    }
    if (look.grows) // measured as it is drawn: bold needs more room
        m_growing.push_back({&look, text, look.style | (change.flags & ItemChange::Bold ? Typeface::Bold : 0)});
    writeText(text, change);
}

// Pictures are kept once, however often they are printed. A file that is missing leaves its place empty.
quint32 Composer::picture(const QVariant &value, QImage image, const QString &text)
{
    QByteArray key;
    if (!image.isNull()) {
        key = "i" + QByteArray::number(image.cacheKey());
    } else if (value.typeId() == QMetaType::QByteArray) {
        key = "b" + QCryptographicHash::hash(value.toByteArray(), QCryptographicHash::Md5);
    } else if (!text.isEmpty()) {
        key = "f" + text.toUtf8();
    } else {
        return ~0u;
    }
    const auto known = m_pictures.find(key);
    if (known != m_pictures.end()) return known->second;
    if (image.isNull()) {
        QByteArray bytes = value.toByteArray();
        if (key[0] == 'f') {
            QFile file(Paths::real(text));
            bytes = file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
        }
        image = loadPicture(bytes);
    }
    const quint32 number = image.isNull() ? ~0u : quint32(m_run->pictures.size());
    if (number != ~0u) m_run->pictures.push_back(image);
    return m_pictures[key] = number;
}
