#include "report/layout.h"

#include "base/paths.h"
#include "report/barcode.h"
#include "report/typeface.h"
#include "report/vocabulary.h"

#include <algorithm>
#include <cmath>

namespace {

// The look of every list: small letters, quiet rules, numbers to the right.
constexpr double textSize = 7.5;
constexpr double cellPadding = 0.9;     // left and right of a cell
constexpr double rowPadding = 0.55;     // above and below its text
constexpr QRgb headInk = 0xff37424d;    // headings
constexpr QRgb ruleInk = 0xff8a96a3;    // under the headings, over the totals
constexpr QRgb hairline = 0xffdfe4e9;   // between the rows
constexpr QRgb stripe = 0xffefefef;
constexpr double wholeBand = -1;        // a height that is known once the band's is

double lineOf(double size) { return Typeface::millimetres(size) * Typeface::lineHeight; }

[[noreturn]] void fail(const TemplateElement &at, const QString &reason) { throw ReportError(reason, at.line(), at.column()); }

struct TableColumn
{
    const TemplateElement *element;
    double x = 0, w = 0;
    ItemLook::Align align = ItemLook::Align::Left;
    QString format{}, sum{}; // the expression to sum up; empty: none
};

class LayoutBuilder : public Expression::Names
{
public:
    explicit LayoutBuilder(const LayoutSource &source) : m_source(source), m_layout(std::make_unique<ReportLayout>()) {}

    std::unique_ptr<ReportLayout> run()
    {
        const TemplateElement &root = m_source.text.root();
        if (root.tag() != u"report") fail(root, QStringLiteral("o relatório começa com <report>, não <%1>").arg(root.tag()));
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
            if (child->tag() == u"pagetotals") m_layout->totals.push_back(child->children().empty() ? totalsRow(*child) : band(*child));
            if (child->tag() == u"pagefooter") m_layout->footer.push_back(band(*child));
        }
        for (size_t list = 0; list < m_lists.size(); ++list)
            if (!m_lists[list]->pageTotals.empty())
                m_layout->lastCounted = int(std::upper_bound(ends.begin(), ends.end(), list) - ends.begin());
        for (const Claim &claim : m_claims) m_layout->unlisted.emplace_back(claim.data, claim.total);
        checkHeights(root);
        return std::move(m_layout);
    }

private:
    // Where the expressions being read stand: what their names mean, and between which rows their totals run.
    struct Place
    {
        TotalScope *scope = nullptr;
        ListPlan *list = nullptr;         // the rows around, or below a heading
        TotalScope *running = nullptr;    // inside a row: where totals of its own list began
        std::vector<DataCursor *> data{}; // innermost last
        bool ofPage = false;
    };
    struct Claim { DataCursor *data; Accumulator *total; };

    // ---- The names in expressions ----
    DataCursor *findData(const QString &name)
    {
        for (DataCursor &data : m_source.data)
            if (data.name.compare(name, Qt::CaseInsensitive) == 0) return &data;
        return nullptr;
    }

    bool field(const QString &name, Field &found) override
    {
        if (const qsizetype dot = name.indexOf(u'.'); dot > 0) {
            DataCursor *data = findData(name.left(dot));
            if (!data) throw ReportError(QStringLiteral("não há os dados \"%1\"").arg(name.left(dot)));
            found = {data, data->set->columnIndex(name.mid(dot + 1))};
            if (found.column < 0) throw ReportError(QStringLiteral("%1 não tem a coluna \"%2\"").arg(data->name, name.mid(dot + 1)));
            return true;
        }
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
        return false;
    }

    const QVariant *variable(const QString &name) override
    {
        if (name == u"Page") return &m_layout->pageValue;
        if (name == u"Row") return &m_layout->rowValue;
        const auto found = m_source.variables.find(name);
        return found == m_source.variables.end() ? nullptr : &found->second;
    }

    Accumulator *store(Accumulator::Kind kind, Expression argument)
    {
        m_layout->totalsStore.push_back(std::make_unique<Accumulator>(kind, std::move(argument)));
        return m_layout->totalsStore.back().get();
    }

    Accumulator *total(const QString &function, Expression argument, const QString &source) override
    {
        if (function == u"Pages") return m_layout->pages;
        DataCursor *data = argument.cursor();
        if (!source.isEmpty() && !(data = findData(source))) throw ReportError(QStringLiteral("não há os dados \"%1\"").arg(source));
        if (!data && m_place.list) data = m_place.list->data;
        if (!data && !m_lists.empty()) data = m_lists.back()->data;
        if (!data && !m_source.data.empty()) data = &m_source.data.front();
        if (!data) throw ReportError(QStringLiteral("não há dados para %1").arg(function));

        static const std::pair<const char16_t *, Accumulator::Kind> kinds[] = {
            {u"Sum", Accumulator::Kind::Sum}, {u"Count", Accumulator::Kind::Count}, {u"Avg", Accumulator::Kind::Mean},
            {u"Min", Accumulator::Kind::Least}, {u"Max", Accumulator::Kind::Greatest}};
        Accumulator::Kind kind = Accumulator::Kind::Sum;
        for (const auto &[name, known] : kinds)
            if (function.compare(QStringView(name), Qt::CaseInsensitive) == 0) kind = known;
        if (kind != Accumulator::Kind::Count && argument.isEmpty())
            throw ReportError(QStringLiteral("%1 precisa de um campo").arg(function));

        Accumulator *result = store(kind, std::move(argument));
        const auto counted = std::find_if(m_lists.rbegin(), m_lists.rend(), [&](ListPlan *list) { return list->data == data; });
        const bool own = m_place.running && m_place.list && m_place.list->data == data;
        result->scope = own ? m_place.running : m_place.scope;
        result->scope->totals.push_back(result);
        if (m_place.ofPage) {
            if (counted == m_lists.rend()) throw ReportError(QStringLiteral("%1 da página só no seu rodapé, e de dados em lista").arg(function));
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

    // ---- Attributes ----
    void check(const TemplateElement &element)
    {
        const Vocabulary::Element *known = Vocabulary::element(element.tag());
        if (!known) fail(element, QStringLiteral("não conheço <%1>").arg(element.tag()));
        for (const QString &name : element.attributes()) {
            const Vocabulary::Attribute *attribute = known->attribute(name);
            QStringList names;
            for (const auto &each : known->attributes) names << each.name;
            if (!attribute) fail(element, QStringLiteral("<%1> não tem o atributo \"%2\"; tem %3").arg(element.tag(), name, names.join(u", ")));
            if (attribute->kind == Vocabulary::Kind::Choice && !attribute->choices.contains(element.get(name)))
                fail(element, QStringLiteral("%1=\"%2\" não serve; escolha %3").arg(name, element.get(name), attribute->choices.join(u", ")));
        }
        for (TemplateElement *child : element.children()) {
            if (!known->children.contains(child->tag())) fail(*child, QStringLiteral("<%1> não pode estar em <%2>").arg(child->tag(), element.tag()));
            check(*child);
        }
    }

    static double toNumber(const TemplateElement &at, QStringView name, const QString &text)
    {
        bool valid = false;
        const double value = QString(text).replace(u',', u'.').toDouble(&valid);
        if (!valid || !std::isfinite(value) || std::abs(value) > 100000) fail(at, QStringLiteral("%1=\"%2\" não é um número").arg(name, text));
        return value;
    }
    static double number(const TemplateElement &at, QStringView name, double absent)
    {
        return at.has(name) ? toNumber(at, name, at.get(name)) : absent;
    }
    static double length(const TemplateElement &at, QStringView name, double whole, double absent)
    {
        QString text = at.get(name); // "*" is what is left, as for a column
        if (text.isEmpty() || text == u"*") return absent;
        if (!text.endsWith(u'%')) return toNumber(at, name, text);
        text.chop(1);
        return toNumber(at, name, text) * whole / 100;
    }

    Expression parse(const TemplateElement &at, const QString &text)
    {
        try {
            return Expression::parse(text, *this);
        } catch (const ReportError &error) {
            fail(at, error.reason());
        }
    }
    // What must be known when it is printed: a condition, a colour.
    Expression immediate(const TemplateElement &at, const QString &text)
    {
        Expression result = parse(at, text);
        if (result.isLate()) fail(at, QStringLiteral("\"%1\" só se conhece depois de impresso: serve de texto, não de condição").arg(text));
        return result;
    }
    Expression when(const TemplateElement &at) { return at.has(u"when") ? immediate(at, at.get(u"when")) : Expression(); }

    static bool isExpression(const QString &text) { return text.size() > 2 && text.startsWith(u'{') && text.endsWith(u'}'); }
    // "yes" and "no" are settled at once; "{expression}" at each printing.
    bool flag(const TemplateElement &at, QStringView name, Expression *later = nullptr)
    {
        const QString text = at.get(name);
        if (later && isExpression(text)) *later = immediate(at, text.mid(1, text.size() - 2));
        else if (text == u"yes") return true;
        else if (!text.isEmpty() && text != u"no") fail(at, QStringLiteral("%1=\"%2\" não serve; escolha yes ou no").arg(name, text));
        return false;
    }
    Expression condition(const TemplateElement &at, QStringView name)
    {
        Expression result;
        return flag(at, name, &result) ? Expression::constant(true) : result;
    }
    QRgb color(const TemplateElement &at, QStringView name, QRgb absent, Expression *later)
    {
        const QString text = at.get(name);
        if (text.isEmpty()) return absent;
        if (isExpression(text)) {
            *later = immediate(at, text.mid(1, text.size() - 2));
            return absent;
        }
        const QColor color(text);
        if (!color.isValid()) fail(at, QStringLiteral("%1=\"%2\" não é uma cor").arg(name, text));
        return color.rgba();
    }

    void readPage(const TemplateElement &root)
    {
        static const std::pair<const char *, QSizeF> papers[] = {{"A4", {210, 297}}, {"A5", {148, 210}}, {"Letter", {215.9, 279.4}}};
        QSizeF size = papers[0].second;
        if (const QString paper = root.get(u"paper"); !paper.isEmpty()) {
            const auto known = std::find_if(std::begin(papers), std::end(papers), [&](const auto &p) { return paper == QLatin1String(p.first); });
            const QStringList sides = paper.split(u'x');
            if (known != std::end(papers)) size = known->second;
            else if (sides.size() == 2) size = {toNumber(root, u"paper", sides[0]), toNumber(root, u"paper", sides[1])};
            else fail(root, QStringLiteral("paper=\"%1\" não é um papel: use A4, A5, Letter ou largura x altura em milímetros").arg(paper));
            if (size.width() < 5 || size.height() < 5 || size.width() > 5000 || size.height() > 5000) fail(root, QStringLiteral("o papel %1 é pequeno ou grande demais").arg(paper));
        }
        if (root.get(u"orientation") == u"landscape") size.transpose();
        m_layout->page.size = size;
        if (const QString text = root.get(u"margins").simplified(); !text.isEmpty()) {
            const QStringList sides = text.split(u' ');
            if (sides.size() != 1 && sides.size() != 4) fail(root, QStringLiteral("margins leva uma medida, ou quatro: acima, à direita, abaixo, à esquerda"));
            const auto side = [&](int i) { return toNumber(root, u"margins", sides[sides.size() == 1 ? 0 : i]); };
            m_layout->page.margins = {side(3), side(0), side(1), side(2)};
        }
        if (m_layout->page.body().width() < 3 || m_layout->page.body().height() < 3) fail(root, QStringLiteral("as margens não deixam lugar na página"));
    }

    void checkHeights(const TemplateElement &root)
    {
        double fixed = 0;
        for (const auto *bands : {&m_layout->header, &m_layout->totals, &m_layout->footer})
            for (const BandPlan &band : *bands) fixed += (*m_layout->looks)[size_t(band.look)].height;
        if (fixed > m_layout->page.body().height() - 3)
            fail(root, QStringLiteral("cabeçalho e rodapé têm %1 mm e não deixam lugar para os dados").arg(fixed));
    }

    // ---- Texts with {values} ----
    void pieces(const TemplateElement &at, const QString &text, const QString &format, ItemLook &look, ItemRule &rule)
    {
        QString literal;
        for (qsizetype i = 0; i < text.size(); ++i) {
            if (text[i] == u'\\' && text.mid(i + 1, 1) == u"n") {
                literal += u'\n';
                ++i;
            } else if (text[i] != u'{') {
                literal += text[i];
            } else {
                bool quoted = false;
                qsizetype end = i + 1, colon = -1;
                for (; end < text.size() && (quoted || text[end] != u'}'); ++end) {
                    if (text[end] == u'\'') quoted = !quoted;
                    if (text[end] == u':' && !quoted && colon < 0) colon = end;
                }
                if (end >= text.size()) fail(at, QStringLiteral("\"%1\" sem a chave que fecha").arg(text.mid(i)));
                const QString expression = text.mid(i + 1, (colon < 0 ? end : colon) - i - 1);
                rule.values.push_back(parse(at, expression));
                checkLate(at, rule.values.back());
                look.pieces.push_back({literal, true, colon < 0 ? formatOf(rule.values.back(), format) : text.mid(colon + 1, end - colon - 1)});
                literal.clear();
                i = end;
            }
        }
        if (!literal.isEmpty()) look.pieces.push_back({literal, false, {}});
    }

    void checkLate(const TemplateElement &at, const Expression &expression)
    {
        if (!expression.isLate()) return;
        for (const Accumulator *total : expression.lateTotals())
            if (total->scope != expression.lateTotals().front()->scope)
                fail(at, QStringLiteral("\"%1\" junta totais que terminam em lugares diferentes").arg(expression.text()));
    }

    static QString formatOf(const Expression &value, const QString &given)
    {
        if (!given.isEmpty() || !value.asField()) return given;
        return value.asField()->cursor->set->columns()[size_t(value.asField()->column)].displayFormat;
    }

    // What an element shows: its field, its value, or what is written in it.
    void contents(const TemplateElement &element, ItemLook &look, ItemRule &rule)
    {
        QString text;
        if (element.has(u"field")) text = u'{' + element.get(u"field") + u'}';
        else if (element.has(u"value")) text = element.get(u"value");
        else if (element.tag() != u"column") text = written(element);
        pieces(element, text, element.get(u"format"), look, rule);
    }
    static QString written(const TemplateElement &element)
    {
        QStringList lines;
        for (const QString &line : element.text().split(u'\n')) lines << line.trimmed();
        return lines.join(u' ').trimmed();
    }

    void letters(const TemplateElement &element, ItemLook &look, ItemRule &rule, double size, QRgb ink = 0xff000000)
    {
        look.size = number(element, u"size", size);
        if (look.size < 1 || look.size > 500) fail(element, QStringLiteral("letras de %1 pontos").arg(look.size));
        look.style = (flag(element, u"bold", &rule.bold) ? Typeface::Bold : 0) | (flag(element, u"italic") ? Typeface::Italic : 0) |
                     (flag(element, u"condensed") ? Typeface::Condensed : 0);
        look.color = color(element, u"color", ink, &rule.color);
        if (element.has(u"align")) look.align = alignOf(element.get(u"align"));
    }
    static ItemLook::Align alignOf(const QString &name)
    {
        return name == u"right" ? ItemLook::Align::Right : name == u"center" ? ItemLook::Align::Center : ItemLook::Align::Left;
    }

    // ---- Objects ----
    struct Flow { double right = 0, y = 0; }; // where the next object stands when it doesn't say so

    void objects(const TemplateElement &parent, BandPlan &plan, BandLook &look, QRectF area, int region, bool isRow)
    {
        Flow flow;
        for (TemplateElement *child : parent.children()) {
            if (child->tag() == u"region") {
                plan.regions.push_back({child->get(u"name"), when(*child), region});
                const double x = length(*child, u"x", area.width(), 0), y = length(*child, u"y", area.height(), 0);
                objects(*child, plan, look, {area.x() + x, area.y() + y, length(*child, u"w", area.width(), area.width() - x), length(*child, u"h", area.height(), area.height() - y)},
                        int(plan.regions.size()) - 1, isRow);
            } else if (child->tag() == u"copy") {
                copy(*child, plan, look, area, region, isRow);
            } else if (Vocabulary::element(u"band")->children.contains(child->tag()) && child->tag() != u"band") {
                object(*child, plan, look, area, region, flow, isRow);
            }
        }
    }

    void copy(const TemplateElement &element, BandPlan &plan, BandLook &look, QRectF area, int region, bool isRow)
    {
        const TemplateElement *original = const_cast<TemplateElement &>(m_source.text.root()).find(element.get(u"of"));
        if (!original || original->tag() != u"region") fail(element, QStringLiteral("não há a região \"%1\" para copiar").arg(element.get(u"of")));
        for (const TemplateElement *around = &element; around; around = around->parent())
            if (around == original) fail(element, QStringLiteral("a região \"%1\" copia a si mesma").arg(element.get(u"of")));
        if (++m_copies > 500) fail(element, QStringLiteral("cópias demais, ou uma região que copia a outra e esta a primeira"));
        plan.regions.push_back({original->get(u"name"), when(*original), region});
        area.translate(length(element, u"x", area.width(), length(*original, u"x", area.width(), 0)),
                       length(element, u"y", area.height(), length(*original, u"y", area.height(), 0)));
        objects(*original, plan, look, area, int(plan.regions.size()) - 1, isRow);
    }

    void object(const TemplateElement &element, BandPlan &plan, BandLook &band, QRectF area, int region, Flow &flow, bool isRow)
    {
        ItemLook look;
        ItemRule rule;
        rule.region = region;
        look.name = element.get(u"name");
        look.line = element.line();
        look.column = element.column();
        rule.when = when(element);

        const QString &tag = element.tag();
        const bool frame = tag == u"line" || tag == u"box" || tag == u"image";
        look.y = length(element, u"y", area.height(), frame ? 0 : flow.y);
        look.x = length(element, u"x", area.width(), frame || look.y != flow.y ? 0 : flow.right);
        look.w = length(element, u"w", area.width(), area.width() - look.x);

        double height = 0;
        if (tag == u"text") {
            look.kind = ItemLook::Kind::Text;
            letters(element, look, rule, m_size);
            contents(element, look, rule);
            look.rotation = number(element, u"rotate", 0);
            look.grows = flag(element, u"grow");
            look.fill = color(element, u"fill", 0, &rule.fill);
            const QString vertical = element.get(u"valign");
            look.vertical = vertical == u"middle" ? ItemLook::Vertical::Middle : vertical == u"bottom" ? ItemLook::Vertical::Bottom : ItemLook::Vertical::Top;
            height = lineOf(look.size);
            if (isRow && !rule.values.empty()) look.title = titleOf(element, rule);
        } else if (tag == u"line" || tag == u"box") {
            look.kind = ItemLook::Kind::Box;
            look.thick = number(element, u"thick", 0.2);
            look.color = color(element, u"color", 0xff000000, &rule.color);
            if (tag == u"box") {
                look.radius = number(element, u"radius", 0);
                look.fill = color(element, u"fill", 0, &rule.fill);
                height = area.height() - look.y;
            } else {
                look.dotted = flag(element, u"dotted");
                if (element.has(u"h") && !element.has(u"w")) look.w = 0;
            }
        } else if (tag == u"image") {
            look.kind = ItemLook::Kind::Image;
            contents(element, look, rule);
            if (element.has(u"file")) pieces(element, element.get(u"file"), {}, look, rule);
            look.changes = true; // the file is read when it prints
            height = area.height() - look.y;
        } else if (tag == u"barcode") {
            look.kind = ItemLook::Kind::Barcode;
            contents(element, look, rule);
            look.barcode = int(QStringList{"code39", "code128", "ean8", "itf"}.indexOf(element.get(u"type")));
            if (look.barcode < 0) fail(element, QStringLiteral("falta o tipo do código de barras: code39, code128, ean8 ou itf"));
            look.module = number(element, u"module", 0);
            look.align = alignOf(element.get(u"align"));
            height = 10;
        } else if (tag == u"qrcode") {
            look.kind = ItemLook::Kind::QrCode;
            contents(element, look, rule);
            look.module = number(element, u"quiet", 1);
            height = look.w;
        } else {
            look.kind = ItemLook::Kind::Check;
            contents(element, look, rule);
            look.color = color(element, u"color", 0xff000000, &rule.color);
            if (!element.has(u"w")) look.w = 2.8;
            height = look.w;
        }
        look.h = length(element, u"h", area.height(), height);
        if (look.w < 0 || look.h < 0) fail(element, QStringLiteral("<%1> não cabe: sobra %2 x %3 mm").arg(tag).arg(look.w).arg(look.h));
        if (!frame) flow = {look.x + look.w, look.y};
        look.x += area.x();
        look.y += area.y();
        add(plan, band, std::move(look), std::move(rule));
    }

    QString titleOf(const TemplateElement &element, const ItemRule &rule)
    {
        if (element.has(u"title")) return element.get(u"title");
        const auto *field = rule.values.front().asField();
        if (!field) return QStringLiteral(" ");
        const Column &column = field->cursor->set->columns()[size_t(field->column)];
        return column.label.isEmpty() ? column.name : column.label;
    }

    static void add(BandPlan &plan, BandLook &band, ItemLook look, ItemRule rule)
    {
        look.changes = look.changes || !look.name.isEmpty() || !rule.values.empty() || !rule.when.isEmpty() || !rule.bold.isEmpty() ||
                       !rule.color.isEmpty() || !rule.fill.isEmpty() || rule.region >= 0 || rule.everySecond;
        plan.grows = plan.grows || look.grows;
        band.items.push_back(std::move(look));
        plan.rules.push_back(std::move(rule));
    }

    static ItemLook box(QRectF rect, QRgb line, double thick, QRgb fill)
    {
        ItemLook look;
        look.kind = ItemLook::Kind::Box;
        std::tie(look.x, look.y, look.w, look.h) = std::tuple(rect.x(), rect.y(), rect.width(), rect.height());
        look.color = line;
        look.thick = thick;
        look.fill = fill;
        return look;
    }

    // ---- Bands ----
    double width() const { return m_layout->page.body().width(); }

    BandPlan band(const TemplateElement &element, bool isRow = false, bool striped = false)
    {
        BandPlan plan;
        plan.name = element.get(u"name");
        plan.when = when(element);
        plan.newPage = condition(element, u"newpage");
        plan.keep = flag(element, u"keep");
        plan.repeats = element.get(u"repeat") != u"no";
        BandLook look;
        look.isRow = isRow;
        const bool whole = element.tag() == u"background";
        look.height = whole ? m_layout->page.body().height() : number(element, u"height", 0);
        if (look.height < 0) fail(element, QStringLiteral("altura negativa"));
        if (striped || (m_source.stripes && isRow)) stripes(plan, look);
        if (element.has(u"fill")) {
            ItemRule rule;
            ItemLook back = box({0, 0, width(), wholeBand}, 0, 0, 0);
            back.fill = color(element, u"fill", 0, &rule.fill);
            add(plan, look, std::move(back), std::move(rule));
        }
        objects(element, plan, look, {0, 0, width(), look.height}, -1, isRow);
        finish(element, plan, look);
        if (!isRow) // those of a row stand in their order among the lists inside it
            for (TemplateElement *child : element.children())
                if (child->tag() == u"band") plan.below.push_back(band(*child));
        return plan;
    }

    void stripes(BandPlan &plan, BandLook &look)
    {
        ItemRule rule;
        rule.everySecond = true;
        add(plan, look, box({0, 0, width(), wholeBand}, 0, 0, stripe), std::move(rule));
    }

    void finish(const TemplateElement &element, BandPlan &plan, BandLook &look)
    {
        if (!element.has(u"height") && element.tag() != u"background")
            for (const ItemLook &item : look.items) look.height = std::max(look.height, item.y + item.h);
        const double room = m_layout->page.body().height();
        if (look.height > room + 0.01)
            fail(element, QStringLiteral("<%1> tem %2 mm de altura e a página só tem %3 mm").arg(element.tag()).arg(look.height).arg(room));
        for (ItemLook &item : look.items) {
            if (item.h == wholeBand) item.h = look.height;
            if (item.kind == ItemLook::Kind::Box && item.h == 0 && item.w > 0 && item.y >= look.height - 0.01) item.growth = ItemLook::Growth::Moves;
            else if (item.kind == ItemLook::Kind::Box && item.y + item.h >= look.height - 0.01) item.growth = ItemLook::Growth::Stretches;
            for (const ItemLook &other : look.items) {
                if (!other.grows || &other == &item) continue;
                if (item.y >= other.y + other.h - 0.01) item.growth = ItemLook::Growth::Moves;
                else if (item.kind == ItemLook::Kind::Box && item.y <= other.y && item.y + item.h >= other.y + other.h) item.growth = ItemLook::Growth::Stretches;
            }
        }
        plan.look = int(m_layout->looks->size());
        m_layout->looks->push_back(std::move(look));
    }

    // ---- Lists and groups ----
    void section(const TemplateElement &element, std::vector<SectionPlan> &into)
    {
        const QString &tag = element.tag();
        if (tag == u"band") into.push_back({std::make_unique<BandPlan>(band(element)), nullptr});
        if (tag == u"totals") into.push_back({std::make_unique<BandPlan>(totalsRow(element)), nullptr});
        if (tag == u"detail" || tag == u"table" || tag == u"group") into.push_back({nullptr, list(element)});
    }

    static const TemplateElement *rowsIn(const TemplateElement &element)
    {
        if (element.tag() != u"group") return &element;
        for (TemplateElement *child : element.children())
            if (child->tag() == u"group" || child->tag() == u"detail" || child->tag() == u"table") return rowsIn(*child);
        fail(element, QStringLiteral("o grupo não tem linhas: falta <detail> ou <table>"));
    }

    std::unique_ptr<ListPlan> list(const TemplateElement &element)
    {
        const TemplateElement &rows = *rowsIn(element);
        auto plan = std::make_unique<ListPlan>();
        plan->data = dataOf(rows);
        plan->data->listed = true;
        for (DataCursor *around : m_place.data)
            if (around == plan->data) fail(rows, QStringLiteral("as linhas de %1 repetem os dados que as contêm").arg(around->name));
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

    void group(const TemplateElement &element, ListPlan &plan)
    {
        if (element.tag() != u"group") {
            rows(element, plan);
            return;
        }
        GroupPlan &group = plan.groups.emplace_back();
        if (element.has(u"by")) group.by = immediate(element, element.get(u"by"));
        group.newPage = condition(element, u"newpage");
        group.restart = flag(element, u"restart");
        group.keep = flag(element, u"keep");
        const Place before = m_place;
        m_place.scope = &group.scope;
        bool seen = false;
        for (TemplateElement *child : element.children()) {
            if (child->tag() == u"band") (seen ? group.after : group.before).push_back(band(*child));
            else if (child->tag() == u"totals") (seen ? group.after : group.before).push_back(totalsRow(*child));
            else if (seen) fail(*child, QStringLiteral("o grupo já tem as suas linhas; um grupo imprime uma lista"));
            else {
                seen = true;
                this->group(*child, plan);
            }
        }
        m_place = before;
    }

    DataCursor *dataOf(const TemplateElement &rows)
    {
        if (m_source.data.empty()) fail(rows, QStringLiteral("o relatório não recebeu dados"));
        if (!rows.has(u"data")) return &m_source.data.front();
        DataCursor *data = findData(rows.get(u"data"));
        QStringList names;
        for (const DataCursor &each : m_source.data) names << each.name;
        if (!data) fail(rows, QStringLiteral("não há os dados \"%1\"; há %2").arg(rows.get(u"data"), names.join(u", ")));
        return data;
    }

    void link(const TemplateElement &rows, ListPlan &plan)
    {
        for (const QString &pair : rows.get(u"link").split(u',', Qt::SkipEmptyParts)) {
            const QString here = pair.section(u'=', 0, 0).trimmed(), there = pair.section(u'=', -1).trimmed();
            plan.linked.push_back(plan.data->set->columnIndex(here));
            if (plan.linked.back() < 0) fail(rows, QStringLiteral("%1 não tem a coluna \"%2\"").arg(plan.data->name, here));
            if (m_place.data.empty()) fail(rows, QStringLiteral("link=\"%1\" precisa de dados de fora").arg(pair));
            plan.linkedTo.push_back(parse(rows, there));
        }
    }

    void rows(const TemplateElement &element, ListPlan &plan)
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
        for (TemplateElement *child : element.children()) section(*child, plan.inside);
        m_place = before;
        if (!columns.empty()) m_columns = std::move(columns);
    }

    // ---- Tables ----
    std::vector<TableColumn> readColumns(const TemplateElement &table)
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
        if (columns.empty()) fail(table, QStringLiteral("a tabela não tem colunas"));
        const double rest = width() - fixed;
        if (rest < (shares > 0 ? 2 * double(columns.size()) : -0.01))
            fail(table, QStringLiteral("as colunas somam %1 mm e a página tem %2 mm").arg(fixed).arg(width()));
        double x = 0;
        for (TableColumn &column : columns) {
            column.x = x;
            if (column.w < 0) column.w = -column.w * rest / shares;
            x += column.w;
            describe(column);
        }
        return columns;
    }

    // Numbers stand to the right, unless the column says otherwise.
    void describe(TableColumn &column)
    {
        const TemplateElement &element = *column.element;
        const QString value = element.get(u"value");
        const QString source = element.has(u"field") ? element.get(u"field") : isExpression(value) && value.count(u'{') == 1 ? value.mid(1, value.size() - 2) : QString();
        column.format = element.get(u"format");
        Field field;
        if (!source.isEmpty() && this->field(source, field)) {
            const Column &data = field.cursor->set->columns()[size_t(field.column)];
            if (column.format.isEmpty()) column.format = data.displayFormat;
            if (data.type == Column::Type::Money || data.type == Column::Type::Number || data.type == Column::Type::Integer) column.align = ItemLook::Align::Right;
        } else if (column.format.contains(u'0') && !column.format.contains(u'9')) {
            column.align = ItemLook::Align::Right;
        }
        if (element.has(u"align")) column.align = alignOf(element.get(u"align"));
        if (flag(element, u"sum")) column.sum = source;
        if (flag(element, u"sum") && source.isEmpty()) fail(element, QStringLiteral("a coluna que soma precisa de um campo"));
    }

    double tableSize(const TemplateElement &table) const { return number(table, u"size", m_size); }
    static int tableStyle(const TemplateElement &table) { return table.get(u"condensed") == u"yes" ? Typeface::Condensed : 0; }

    static ItemLook cell(const TableColumn &column, double size, int style, double height)
    {
        ItemLook look;
        look.x = column.x + cellPadding;
        look.w = column.w - 2 * cellPadding;
        look.y = rowPadding;
        look.h = height - 2 * rowPadding;
        look.size = size;
        look.style = style;
        look.align = column.align;
        look.line = column.element->line();
        look.column = column.element->column();
        return look;
    }

    BandPlan heads(const TemplateElement &table, const std::vector<TableColumn> &columns)
    {
        BandPlan plan;
        BandLook look;
        const double size = tableSize(table);
        const int style = tableStyle(table) | Typeface::Bold;
        int lines = 1;
        for (const TableColumn &column : columns)
            lines = std::max(lines, TextLines(written(*column.element), Typeface::get(style), size, column.w - 2 * cellPadding).count());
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

    BandPlan tableRow(const TemplateElement &table, const std::vector<TableColumn> &columns, bool striped)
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
            if (value.title.isEmpty()) value.title = rule.values.empty() ? element.get(u"value") : titleOf(element, rule);
            add(plan, look, std::move(value), std::move(rule));
        }
        finish(table, plan, look);
        return plan;
    }

    // The sums of the last table's columns, each under its own, with a label before them.
    BandPlan totalsRow(const TemplateElement &element)
    {
        if (m_columns.empty()) fail(element, QStringLiteral("<%1> vem depois da tabela que soma").arg(element.tag()));
        const TemplateElement &table = *m_columns.front().element->parent();
        BandPlan plan;
        plan.name = element.get(u"name");
        plan.when = when(element);
        plan.repeats = false;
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
        ItemRule rule;
        pieces(element, written(element), {}, label, rule);
        add(plan, look, std::move(label), std::move(rule));
        add(plan, look, box({0, 0, width(), 0}, ruleInk, 0.25, 0), {});
        finish(element, plan, look);
        return plan;
    }

    const LayoutSource &m_source;
    std::unique_ptr<ReportLayout> m_layout;
    Place m_place;
    std::vector<ListPlan *> m_lists;   // whose rows stand before what is being read
    std::vector<Claim> m_claims;       // totals of lists still to come
    std::vector<TableColumn> m_columns; // of the last table
    double m_size = textSize;
    int m_copies = 0;
};

} // namespace

std::unique_ptr<ReportLayout> layOut(const LayoutSource &source) { return LayoutBuilder(source).run(); }
