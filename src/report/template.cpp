#include "report/template.h"

#include <algorithm>

namespace {

bool isNameStart(QChar c) { return c.isLetter() || c == u'_'; }
bool isName(QChar c) { return c.isLetterOrNumber() || c == u'_' || c == u'-' || c == u'.' || c == u':'; }

// `&lt;` and the like become characters; a lone "&" stays itself.
QString unescape(const QString &raw)
{
    if (!raw.contains(u'&')) return raw;
    static const struct
    {
        const char16_t *name;
        char16_t character;
    } entities[] = {{u"lt", u'<'},   {u"gt", u'>'},    {u"amp", u'&'},
                    {u"quot", u'"'}, {u"apos", u'\''}, {u"nbsp", u'\u00a0'}};
    QString text;
    for (qsizetype i = 0; i < raw.size(); ++i) {
        const qsizetype end = raw[i] == u'&' ? raw.indexOf(u';', i) : -1;
        QString character;
        if (end > i && end - i < 10) {
            const QString name = raw.mid(i + 1, end - i - 1);
            for (const auto &entity : entities)
                if (name == QStringView(entity.name)) character = QChar(entity.character);
            if (name.startsWith(u'#')) {
                const bool hex = name.mid(1, 1).toLower() == u"x";
                const char32_t code = name.mid(hex ? 2 : 1).toUInt(nullptr, hex ? 16 : 10);
                if (code >= 9 && code <= 0x10ffff && !QChar::isSurrogate(code)) character = QString::fromUcs4(&code, 1);
            }
        }
        if (character.isEmpty()) {
            text += raw[i];
        } else {
            text += character;
            i = end;
        }
    }
    return text;
}

} // namespace

class TemplateParser
{
public:
    explicit TemplateParser(const QString &text) : m_text(text) {}

    Template run()
    {
        Template result;
        result.m_before = blanksAndComments();
        if (at() != u'<' || !isNameStart(at(1))) fail(QStringLiteral("falta o elemento <report>"));
        result.m_root = element(nullptr, 0);
        result.m_after = blanksAndComments();
        if (m_at < m_text.size()) fail(QStringLiteral("há texto depois do fim do relatório"));
        return result;
    }

private:
    QChar at(qsizetype ahead = 0) const { return m_at + ahead < m_text.size() ? m_text[m_at + ahead] : QChar(); }
    bool looksAt(QStringView what) const { return QStringView(m_text).mid(m_at).startsWith(what); }

    [[noreturn]] void fail(const QString &reason) const { fail(reason, m_at); }
    [[noreturn]] void fail(const QString &reason, qsizetype where) const
    {
        const auto [line, column] = place(where);
        throw ReportError(reason, line, column);
    }
    std::pair<int, int> place(qsizetype where) const
    {
        const QStringView before = QStringView(m_text).left(where);
        return {int(before.count(u'\n')) + 1, int(where - before.lastIndexOf(u'\n'))};
    }

    QString until(QStringView end, const QString &what)
    {
        const qsizetype from = m_at, found = m_text.indexOf(end, m_at);
        if (found < 0) fail(what + QStringLiteral(" sem fim"));
        m_at = found + end.size();
        return m_text.mid(from, m_at - from);
    }
    QString blanks()
    {
        const qsizetype from = m_at;
        while (at().isSpace()) ++m_at;
        return m_text.mid(from, m_at - from);
    }
    QString comment()
    {
        return looksAt(u"<!--") ? until(u"-->", QStringLiteral("comentário"))
                                : until(u"?>", QStringLiteral("instrução"));
    }
    QString blanksAndComments()
    {
        QString text;
        if (at() == QChar(0xfeff)) text += m_text[m_at++];
        for (;;) {
            text += blanks();
            if (!looksAt(u"<!--") && !looksAt(u"<?")) return text;
            text += comment();
        }
    }
    QString name()
    {
        const qsizetype from = m_at;
        if (isNameStart(at()))
            while (isName(at())) ++m_at;
        return m_text.mid(from, m_at - from);
    }

    std::unique_ptr<TemplateElement> element(TemplateElement *parent, int depth)
    {
        if (depth > 64) fail(QStringLiteral("elementos demais, um dentro do outro"));
        auto result = std::make_unique<TemplateElement>();
        result->m_parent = parent;
        const qsizetype begin = m_at;
        std::tie(result->m_line, result->m_column) = place(begin);
        ++m_at; // <
        result->m_tag = name();
        for (;;) {
            const QString before = blanks();
            if (at() == u'>' || looksAt(u"/>")) {
                result->m_tail = before;
                break;
            }
            if (m_at >= m_text.size()) fail(QStringLiteral("<%1> sem o \">\" que o fecha").arg(result->m_tag), begin);
            result->m_attributes.push_back(attribute(*result, before));
        }
        result->m_empty = at() == u'/';
        m_at += result->m_empty ? 2 : 1;
        if (!result->m_empty) contents(*result, begin, depth);
        return result;
    }

    TemplateElement::Attribute attribute(const TemplateElement &element, const QString &before)
    {
        TemplateElement::Attribute result;
        result.before = before;
        const qsizetype begin = m_at;
        result.name = name();
        if (result.name.isEmpty())
            fail(QStringLiteral("esperava um atributo de <%1>, não \"%2\"").arg(element.tag()).arg(at()));
        if (before.isEmpty()) fail(QStringLiteral("falta um espaço antes de \"%1\"").arg(result.name), begin);
        if (element.has(result.name)) fail(QStringLiteral("o atributo \"%1\" está repetido").arg(result.name), begin);
        result.equals = blanks();
        if (at() != u'=') fail(QStringLiteral("falta o valor do atributo \"%1\"").arg(result.name), begin);
        result.equals += m_text[m_at++];
        result.equals += blanks();
        result.quote = at();
        if (result.quote != u'"' && result.quote != u'\'')
            fail(QStringLiteral("o valor do atributo \"%1\" vai entre aspas").arg(result.name), begin);
        const qsizetype from = ++m_at;
        m_at = m_text.indexOf(result.quote, m_at);
        if (m_at < 0) fail(QStringLiteral("o valor do atributo \"%1\" não fecha as aspas").arg(result.name), begin);
        result.raw = m_text.mid(from, m_at++ - from);
        return result;
    }

    void contents(TemplateElement &element, qsizetype begin, int depth)
    {
        for (;;) {
            const qsizetype from = m_at;
            while (m_at < m_text.size() && at() != u'<') ++m_at;
            QString raw = m_text.mid(from, m_at - from);
            if (m_at >= m_text.size()) fail(QStringLiteral("falta </%1>").arg(element.tag()), begin);
            if (looksAt(u"</")) {
                if (!raw.isEmpty()) element.m_parts.push_back({raw, nullptr});
                const qsizetype closing = m_at;
                m_at += 2;
                const QString closed = name();
                blanks();
                if (closed != element.tag() || at() != u'>')
                    fail(QStringLiteral("esperava </%1>, não </%2>").arg(element.tag(), closed), closing);
                ++m_at;
                element.m_close = m_text.mid(closing, m_at - closing);
                return;
            }
            if (looksAt(u"<!--") || looksAt(u"<?")) {
                element.m_parts.push_back({raw + comment(), nullptr});
            } else if (isNameStart(at(1))) {
                if (!raw.isEmpty()) element.m_parts.push_back({raw, nullptr});
                element.m_parts.push_back({{}, this->element(&element, depth + 1)});
            } else {
                fail(QStringLiteral("\"<\" solto; em um texto escreva &lt;"));
            }
        }
    }

    const QString m_text;
    qsizetype m_at = 0;
};

Template Template::parse(const QString &text) { return TemplateParser(text).run(); }

QString Template::escape(const QString &text)
{
    QString raw = text;
    return raw.replace(u'&', QStringLiteral("&amp;"))
        .replace(u'<', QStringLiteral("&lt;"))
        .replace(u'"', QStringLiteral("&quot;"));
}

TemplateElement *Template::at(int line, int column)
{
    std::vector<TemplateElement *> open = {m_root.get()};
    while (!open.empty()) {
        TemplateElement *element = open.back();
        open.pop_back();
        if (element->line() == line && element->column() == column) return element;
        for (TemplateElement *child : element->children()) open.push_back(child);
    }
    return nullptr;
}

// ---- Attributes ---------------------------------------------------------------------------------------------------

int TemplateElement::indexOf(QStringView attribute) const
{
    for (size_t i = 0; i < m_attributes.size(); ++i)
        if (m_attributes[i].name == attribute) return int(i);
    return -1;
}

QStringList TemplateElement::attributes() const
{
    QStringList names;
    for (const Attribute &attribute : m_attributes) names << attribute.name;
    return names;
}

QString TemplateElement::get(QStringView name) const
{
    const int at = indexOf(name);
    return at < 0 ? QString() : unescape(m_attributes[size_t(at)].raw);
}

void TemplateElement::set(const QString &name, const QString &value)
{
    const int at = indexOf(name);
    if (at < 0) m_attributes.push_back({QStringLiteral(" "), name, QStringLiteral("="), u'"', Template::escape(value)});
    else if (get(name) != value) {
        m_attributes[size_t(at)].quote = u'"';
        m_attributes[size_t(at)].raw = Template::escape(value);
    }
}

void TemplateElement::remove(QStringView name)
{
    const int at = indexOf(name);
    if (at >= 0) m_attributes.erase(m_attributes.begin() + at);
}

// ---- Contents -----------------------------------------------------------------------------------------------------

QString TemplateElement::text() const
{
    QString text;
    for (const Part &part : m_parts) {
        QString raw = part.raw;
        for (const auto &[open, close] : {std::pair(u"<!--", u"-->"), std::pair(u"<?", u"?>")})
            if (const qsizetype from = raw.indexOf(QStringView(open)); from >= 0)
                raw.remove(from, raw.indexOf(QStringView(close), from) + QStringView(close).size() - from);
        text += unescape(raw);
    }
    return text;
}

void TemplateElement::setText(const QString &text)
{
    if (text == this->text()) return;
    std::erase_if(m_parts, [](const Part &part) { return !part.element && !part.raw.contains(u"<!--"); });
    if (text.isEmpty()) return;
    m_parts.insert(m_parts.begin(), Part{Template::escape(text), nullptr});
    if (m_empty) m_close = QStringLiteral("</") + m_tag + u'>';
    m_empty = false;
}

std::vector<TemplateElement *> TemplateElement::children() const
{
    std::vector<TemplateElement *> result;
    for (const Part &part : m_parts)
        if (part.element) result.push_back(part.element.get());
    return result;
}

TemplateElement *TemplateElement::child(QStringView tag) const
{
    for (const Part &part : m_parts)
        if (part.element && part.element->tag() == tag) return part.element.get();
    return nullptr;
}

TemplateElement *TemplateElement::find(const QString &name)
{
    if (get(u"name") == name) return this;
    for (TemplateElement *child : children())
        if (TemplateElement *found = child->find(name)) return found;
    return nullptr;
}

size_t TemplateElement::partOf(int child) const
{
    size_t part = 0;
    for (; part < m_parts.size(); ++part)
        if (m_parts[part].element && child-- == 0) break;
    return part;
}

QString TemplateElement::indentation() const
{
    int depth = 0;
    for (const TemplateElement *element = this; element->m_parent; element = element->m_parent) ++depth;
    return u'\n' + QString(2 * depth, u' ');
}

TemplateElement &TemplateElement::insert(int at, const QString &tag)
{
    auto element = std::make_unique<TemplateElement>();
    element->m_tag = tag;
    element->m_parent = this;
    TemplateElement &result = *element;

    size_t part = partOf(at);
    if (part == m_parts.size() && part > 0 && !m_parts.back().element && m_parts.back().raw.trimmed().isEmpty())
        --part; // before the blanks that lead to the closing tag
    while (part > 0 && part < m_parts.size() && m_parts[part].element && !m_parts[part - 1].element) --part;
    const bool first = m_parts.empty();
    const auto place = m_parts.insert(m_parts.begin() + ptrdiff_t(part), Part{result.indentation(), nullptr});
    m_parts.insert(place + 1, Part{{}, std::move(element)});
    if (first) m_parts.push_back({indentation(), nullptr});
    if (m_empty) m_close = QStringLiteral("</") + m_tag + u'>';
    m_empty = false;
    return result;
}

void TemplateElement::remove(TemplateElement &child)
{
    const auto found =
        std::find_if(m_parts.begin(), m_parts.end(), [&](const Part &part) { return part.element.get() == &child; });
    if (found == m_parts.end()) return;
    const auto next = m_parts.erase(found);
    if (next != m_parts.begin() && std::prev(next)->raw.trimmed().isEmpty() && !std::prev(next)->element)
        m_parts.erase(std::prev(next)); // the blanks that led to it
}

void TemplateElement::move(TemplateElement &child, int to)
{
    const auto found =
        std::find_if(m_parts.begin(), m_parts.end(), [&](const Part &part) { return part.element.get() == &child; });
    if (found == m_parts.end()) return;
    std::unique_ptr<TemplateElement> moving = std::move(found->element);
    found->element = std::make_unique<TemplateElement>(); // holds the place
    remove(*found->element);
    TemplateElement &place = insert(to, moving->tag());
    for (Part &part : m_parts)
        if (part.element.get() == &place) {
            part.element = std::move(moving);
            break;
        }
}

QString TemplateElement::toText() const
{
    QString text = u'<' + m_tag;
    for (const Attribute &a : m_attributes) text += a.before + a.name + a.equals + a.quote + a.raw + a.quote;
    text += m_tail;
    if (m_empty) return text + QStringLiteral("/>");
    text += u'>';
    for (const Part &part : m_parts) text += part.element ? part.element->toText() : part.raw;
    return text + m_close;
}
