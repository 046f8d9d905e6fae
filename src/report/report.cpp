#include "report/report.h"

#include "base/ansi.h"
#include "base/paths.h"
#include "report/composer.h"
#include "report/layout.h"
#include "report/template.h"

#include <QFile>
#include <QFileInfo>

static void initTemplates() { Q_INIT_RESOURCE(templates); } // a static library's resources are not there by themselves

namespace {

QString read(const QString &path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        throw ReportError(QStringLiteral("O modelo de relatório %1 não foi encontrado.").arg(path));
    return Ansi::decodeUnlessUtf8(file.readAll()); // Windows may have changed one of the carrier's own
}

} // namespace

Report::Report() = default;
Report::~Report() = default;
Report::Report(Report &&) noexcept = default;
Report &Report::operator=(Report &&) noexcept = default;

Report::Report(const QString &nameOrText)
{
    const QString text = nameOrText.trimmed();
    if (text.startsWith(u'<')) {
        *this = fromText(nameOrText);
        return;
    }
    initTemplates();
    const QString name = text.size() > 4 && text[text.size() - 4] == u'.' ? text : text + QStringLiteral(".xml");
    const QString own = Paths::real(QStringLiteral("templates/") + name), built = QStringLiteral(":/templates/") + name;
    for (const QString &path : {Paths::real(name), own, built})
        if (QFileInfo(path).isFile()) {
            *this = fromFile(path);
            return;
        }
    throw ReportError(QStringLiteral("O modelo de relatório %1 não foi encontrado.").arg(name));
}

Report Report::fromFile(const QString &path) { return fromText(read(path), QFileInfo(path).fileName()); }

Report Report::fromText(const QString &text, const QString &source)
{
    Report report;
    report.m_source = source;
    try {
        report.m_text = std::make_shared<Template>(Template::parse(text));
    } catch (const ReportError &error) {
        throw error.in(source);
    }
    return report;
}

Report &Report::data(const QString &name, DataSet &rows)
{
    m_layout.reset();
    for (DataCursor &data : m_data)
        if (data.name.compare(name, Qt::CaseInsensitive) == 0) {
            data.set = &rows;
            return *this;
        }
    m_data.push_back({name, &rows});
    return *this;
}

Report &Report::set(const QString &name, const QVariant &value)
{
    if (m_variables.find(name) == m_variables.end()) m_layout.reset();
    m_variables[name] = value;
    return *this;
}

Report &Report::show(const QString &name, bool visible)
{
    if (visible) m_hidden.erase(name);
    else m_hidden.insert(name);
    return *this;
}

QString Report::title() const { return m_title.isEmpty() ? m_text->root().get(u"title") : m_title; }

Template &Report::edit()
{
    m_layout.reset();
    return *m_text;
}

void Report::setStripes(bool on)
{
    m_stripes = on;
    m_layout.reset();
}

void Report::setHeader(const QString &headerText)
{
    m_header = headerText.isEmpty() ? nullptr : std::make_shared<Template>(Template::parse(headerText));
    m_layout.reset();
}

void Report::openQueries()
{
    for (TemplateElement *element : m_text->root().children()) {
        if (element->tag() != u"data") continue;
        const QString name = element->get(u"name");
        const bool known = std::any_of(m_data.begin(), m_data.end(), [&](const DataCursor &data) {
            return data.name.compare(name, Qt::CaseInsensitive) == 0;
        });
        if (known) continue;
        if (!query)
            throw ReportError(QStringLiteral("a consulta \"%1\" precisa do banco de dados").arg(name), element->line(),
                              element->column());
        m_queries.push_back(query(name, element->text().trimmed()));
        data(name, *m_queries.back());
    }
}

ReportLayout &Report::layout()
{
    openQueries();
    set(QStringLiteral("Title"), title());
    QStringList shape;
    for (DataCursor &data : m_data) {
        if (!data.set->isActive()) data.set->open();
        for (const Column &column : data.set->columns()) shape << column.name;
        shape << QString();
    }
    if (!m_layout || shape != m_shape) m_layout = layOut({*m_text, m_header.get(), m_data, m_variables, m_stripes});
    m_shape = shape;
    return *m_layout;
}

Document Report::prepare()
{
    Document document;
    prepare(document);
    return document;
}

bool Report::prepare(Document &after)
{
    if (after.title.isEmpty()) after.title = name.isEmpty() ? title() : name;
    try {
        const bool printed = Composer(*this, layout(), after).run();
        if (!printed) m_layout.reset();
        return printed;
    } catch (const ReportError &error) {
        m_layout.reset();
        throw error.in(m_source);
    } catch (...) {
        m_layout.reset();
        throw;
    }
}
