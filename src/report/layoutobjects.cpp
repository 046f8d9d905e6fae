// Texts, frames, pictures and codes in their places.
#include "report/layoutbuilder.h"

#include "report/vocabulary.h"

void LayoutBuilder::pieces(const TemplateElement &at, const QString &text, const QString &format, ItemLook &look,
                           ItemRule &rule)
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
                if (text[end] == u'[' && !quoted && colon < 0) end = std::max(end, text.indexOf(u']', end)); // a name
                if (text[end] == u'\'') quoted = !quoted;
                if (text[end] == u':' && !quoted && colon < 0) colon = end;
            }
            if (end >= text.size()) failAt(at, QStringLiteral("\"%1\" sem a chave que fecha").arg(text.mid(i)));
            const QString expression = text.mid(i + 1, (colon < 0 ? end : colon) - i - 1);
            rule.values.push_back(parse(at, expression));
            checkLate(at, rule.values.back());
            look.pieces.push_back(
                {literal, true,
                 colon < 0 ? formatOf(rule.values.back(), format) : text.mid(colon + 1, end - colon - 1)});
            literal.clear();
            i = end;
        }
    }
    if (!literal.isEmpty()) look.pieces.push_back({literal, false, {}});
}

void LayoutBuilder::checkLate(const TemplateElement &at, const Expression &expression)
{
    if (!expression.isLate()) return;
    for (const Accumulator *total : expression.lateTotals())
        if (total->scope != expression.lateTotals().front()->scope)
            failAt(at, QStringLiteral("\"%1\" junta totais que terminam em lugares diferentes").arg(expression.text()));
}

QString LayoutBuilder::formatOf(const Expression &value, const QString &given)
{
    if (!given.isEmpty() || !value.asField()) return given;
    const Column &column = value.asField()->cursor->set->columns()[size_t(value.asField()->column)];
    if (column.flag) return Value::flagFormat;
    return column.displayFormat.isEmpty() ? column.editMask : column.displayFormat;
}

// A query may call a column "Vl. total".
QString LayoutBuilder::fieldOf(const TemplateElement &element) const
{
    const QString name = element.get(u"field");
    for (const DataCursor &data : m_source.data)
        if (data.set->columnIndex(name) >= 0) return u'[' + name + u']';
    return name;
}

void LayoutBuilder::contents(const TemplateElement &element, ItemLook &look, ItemRule &rule)
{
    QString text;
    if (element.has(u"field")) text = u'{' + fieldOf(element) + u'}';
    else if (element.has(u"value")) text = element.get(u"value");
    else if (element.tag() != u"column") text = written(element);
    pieces(element, text, element.get(u"format"), look, rule);
}

QString LayoutBuilder::written(const TemplateElement &element)
{
    QStringList lines;
    for (const QString &line : element.text().split(u'\n')) lines << line.trimmed();
    return lines.join(u' ').trimmed();
}

void LayoutBuilder::letters(const TemplateElement &element, ItemLook &look, ItemRule &rule, double size, QRgb ink)
{
    look.size = number(element, u"size", size);
    if (look.size < 1 || look.size > 500) failAt(element, QStringLiteral("letras de %1 pontos").arg(look.size));
    look.style = (flag(element, u"bold", &rule.bold) ? Typeface::Bold : 0)
                 | (flag(element, u"italic") ? Typeface::Italic : 0)
                 | (flag(element, u"condensed") ? Typeface::Condensed : 0);
    look.color = color(element, u"color", ink, &rule.color);
    if (element.has(u"align")) look.align = alignOf(element.get(u"align"));
}

ItemLook::Align LayoutBuilder::alignOf(const QString &name)
{
    return name == u"right"    ? ItemLook::Align::Right
           : name == u"center" ? ItemLook::Align::Center
                               : ItemLook::Align::Left;
}

void LayoutBuilder::objects(const TemplateElement &parent, const Space &space)
{
    Flow flow;
    for (TemplateElement *child : parent.children()) {
        if (child->tag() == u"region") {
            const double x = length(*child, u"x", space.area.width(), 0),
                         y = length(*child, u"y", space.area.height(), 0);
            region(*child,
                   {x, y, length(*child, u"w", space.area.width(), space.area.width() - x),
                    length(*child, u"h", space.area.height(), space.area.height() - y)},
                   space, child->get(u"data"));
        } else if (child->tag() == u"copy") {
            copy(*child, space);
        } else if (child->tag() == u"cell") {
            framed(*child, space, flow);
        } else if (Vocabulary::element(u"band")->children.contains(child->tag()) && child->tag() != u"band") {
            object(*child, space, flow);
        }
    }
}

// With data of its own, the fields in it come from there first: copies of a region may show the same of others.
void LayoutBuilder::region(const TemplateElement &element, QRectF place, const Space &space, const QString &data)
{
    const Place before = m_place;
    if (!data.isEmpty()) m_place.data.push_back(findData(data));
    if (!data.isEmpty() && !m_place.data.back()) failAt(element, QStringLiteral("não há os dados \"%1\"").arg(data));
    space.plan.regions.push_back({element.get(u"name"), when(element), space.region});
    objects(element,
            {space.plan, space.look, place.translated(space.area.topLeft()), int(space.plan.regions.size()) - 1});
    m_place = before;
}

void LayoutBuilder::copy(const TemplateElement &element, const Space &space)
{
    const QString name = element.get(u"of");
    const TemplateElement *original = const_cast<TemplateElement &>(m_source.text.root()).find(name);
    if (!original || original->tag() != u"region")
        failAt(element, QStringLiteral("não há a região \"%1\" para copiar").arg(name));
    for (const TemplateElement *around = &element; around; around = around->parent())
        if (around == original) failAt(element, QStringLiteral("a região \"%1\" copia a si mesma").arg(name));
    if (++m_copies > 500)
        failAt(element, QStringLiteral("cópias demais, ou uma região que copia a outra e esta a primeira"));
    const double wide = space.area.width(), high = space.area.height();
    const QPointF at(length(element, u"x", wide, length(*original, u"x", wide, 0)),
                     length(element, u"y", high, length(*original, u"y", high, 0)));
    region(*original,
           {at, QSizeF(length(*original, u"w", wide, wide - at.x()), length(*original, u"h", high, high - at.y()))},
           space, element.has(u"data") ? element.get(u"data") : original->get(u"data"));
}

void LayoutBuilder::object(const TemplateElement &element, const Space &space, Flow &flow)
{
    ItemLook look;
    ItemRule rule;
    rule.region = space.region;
    rule.when = when(element);
    look.name = element.get(u"name");
    look.line = element.line();
    look.column = element.column();

    const QString &tag = element.tag();
    const QSizeF room = space.area.size();
    const bool frame = tag == u"line" || tag == u"box" || tag == u"image";
    look.y = length(element, u"y", room.height(), frame ? 0 : flow.y);
    look.x = length(element, u"x", room.width(), frame || look.y != flow.y ? 0 : flow.right);
    look.w = length(element, u"w", room.width(), room.width() - look.x);
    if (tag == u"text") textObject(element, look, rule);
    else if (frame) frameObject(element, look, rule, room.height() > 0 ? room.height() - look.y : wholeBand);
    else codeObject(element, look, rule);
    look.h = length(element, u"h", room.height(), look.h);
    if (look.w < 0 || (look.h < 0 && look.h != wholeBand))
        failAt(element, QStringLiteral("<%1> não cabe na sua faixa").arg(tag));

    if (!frame) flow = {look.x + look.w, look.y};
    look.x += space.area.x();
    look.y += space.area.y();
    add(space.plan, space.look, std::move(look), std::move(rule));
}

// A field of a form: a frame, the caption small in its corner and the value below it.
void LayoutBuilder::framed(const TemplateElement &element, const Space &space, Flow &flow)
{
    const QSizeF room = space.area.size();
    const double captionHeight = element.has(u"caption") ? framePadding / 2 + lineOf(captionSize) : 0;
    const double least = captionHeight + lineOf(number(element, u"size", m_size)) + framePadding / 2;
    QRectF place;
    place.moveTop(length(element, u"y", room.height(), flow.y));
    place.moveLeft(length(element, u"x", room.width(), place.y() != flow.y ? 0 : flow.right));
    place.setWidth(length(element, u"w", room.width(), room.width() - place.x()));
    place.setHeight(length(element, u"h", room.height(), room.height() > 0 ? room.height() - place.y() : least));
    if (place.width() < 2 * framePadding || place.height() < 0)
        failAt(element, QStringLiteral("<cell> não cabe na sua faixa"));
    flow = {place.right(), place.y()};
    place.translate(space.area.topLeft());

    const auto rule = [&] {
        ItemRule own;
        own.region = space.region;
        own.when = when(element);
        return own;
    };
    ItemRule frameRule = rule(), captionRule = rule(), valueRule = rule();
    ItemLook frame = box(place, 0xff000000, 0.2, 0), caption, value;
    frame.fill = color(element, u"fill", 0, &frameRule.fill);
    add(space.plan, space.look, std::move(frame), std::move(frameRule));

    caption.size = captionSize;
    caption.x = value.x = place.x() + framePadding;
    caption.w = value.w = place.width() - 2 * framePadding;
    caption.y = place.y() + framePadding / 2;
    caption.h = lineOf(captionSize);
    pieces(element, element.get(u"caption"), {}, caption, captionRule);
    if (captionHeight > 0) add(space.plan, space.look, std::move(caption), std::move(captionRule));

    textObject(element, value, valueRule);
    value.name = element.get(u"name");
    value.line = element.line();
    value.column = element.column();
    value.y = place.y() + captionHeight;
    value.h = place.height() - captionHeight - framePadding / 2;
    value.vertical = value.grows ? ItemLook::Vertical::Top : ItemLook::Vertical::Middle;
    value.fill = 0; // the frame has it
    valueRule.fill = {};
    add(space.plan, space.look, std::move(value), std::move(valueRule));
}

void LayoutBuilder::textObject(const TemplateElement &element, ItemLook &look, ItemRule &rule)
{
    look.kind = ItemLook::Kind::Text;
    letters(element, look, rule, m_size);
    contents(element, look, rule);
    look.h = lineOf(look.size);
    look.rotation = number(element, u"rotate", 0);
    look.grows = flag(element, u"grow");
    look.fill = color(element, u"fill", 0, &rule.fill);
    const QString vertical = element.get(u"valign");
    look.vertical = vertical == u"middle"   ? ItemLook::Vertical::Middle
                    : vertical == u"bottom" ? ItemLook::Vertical::Bottom
                                            : ItemLook::Vertical::Top;
    if (!rule.values.empty()) look.title = titleOf(element, look);
}

// Lines, frames and pictures. What has no height of its own reaches down to the foot of the band.
void LayoutBuilder::frameObject(const TemplateElement &element, ItemLook &look, ItemRule &rule, double down)
{
    look.h = down;
    if (element.tag() == u"image") {
        look.kind = ItemLook::Kind::Image;
        look.changes = true; // the file is read when it prints
        contents(element, look, rule);
        if (element.has(u"file")) pieces(element, element.get(u"file"), {}, look, rule);
        return;
    }
    look.kind = ItemLook::Kind::Box;
    look.thick = number(element, u"thick", 0.2);
    look.color = color(element, u"color", 0xff000000, &rule.color);
    if (element.tag() == u"box") {
        look.radius = number(element, u"radius", 0);
        look.fill = color(element, u"fill", 0, &rule.fill);
    } else {
        look.dotted = flag(element, u"dotted");
        look.h = 0;
        if (element.has(u"h") && !element.has(u"w")) look.w = 0;
    }
}

void LayoutBuilder::codeObject(const TemplateElement &element, ItemLook &look, ItemRule &rule)
{
    contents(element, look, rule);
    if (element.tag() == u"barcode") {
        look.kind = ItemLook::Kind::Barcode;
        look.barcode = int(QStringList{"code39", "code128", "ean8", "itf"}.indexOf(element.get(u"type")));
        if (look.barcode < 0)
            failAt(element, QStringLiteral("falta o tipo do código de barras: code39, code128, ean8 ou itf"));
        look.module = number(element, u"module", 0);
        look.align = alignOf(element.get(u"align"));
        look.h = 10;
        return;
    }
    const bool check = element.tag() == u"check";
    look.kind = check ? ItemLook::Kind::Check : ItemLook::Kind::QrCode;
    if (check) look.color = color(element, u"color", 0xff000000, &rule.color);
    else look.module = number(element, u"quiet", 1);
    if (check && !element.has(u"w")) look.w = 2.8;
    look.h = look.w;
}

void LayoutBuilder::add(BandPlan &plan, BandLook &band, ItemLook look, ItemRule rule)
{
    look.changes = look.changes || !look.name.isEmpty() || !rule.values.empty() || !rule.when.isEmpty()
                   || !rule.bold.isEmpty() || !rule.color.isEmpty() || !rule.fill.isEmpty() || rule.region >= 0
                   || rule.everySecond;
    plan.grows = plan.grows || look.grows;
    band.items.push_back(std::move(look));
    plan.rules.push_back(std::move(rule));
}

ItemLook LayoutBuilder::box(QRectF rect, QRgb line, double thick, QRgb fill)
{
    ItemLook look;
    look.kind = ItemLook::Kind::Box;
    std::tie(look.x, look.y, look.w, look.h) = std::tuple(rect.x(), rect.y(), rect.width(), rect.height());
    look.color = line;
    look.thick = thick;
    look.fill = fill;
    return look;
}
