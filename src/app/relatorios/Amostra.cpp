#include "app/relatorios/Amostra.h"

#include "app/DataModulo.h"
#include "app/relatorios/Modelos.h"
#include "base/clock.h"
#include "data/memorytable.h"
#include "data/timelimit.h"
#include "report/preview/dadosrelatorio.h"
#include "report/template.h"

#include <QRegularExpression>

namespace {

// The server counts lines and columns within the query; the report's text goes on around it.
ReportError errorIn(const TemplateElement &data, const QString &text, const QString &reason)
{
    static const QRegularExpression place(QStringLiteral("(?:At )?line (\\d+), column (\\d+)"),
                                          QRegularExpression::CaseInsensitiveOption);
    const QRegularExpressionMatch match = place.match(reason);
    if (!match.hasMatch()) return ReportError(reason, data.line(), data.column());
    const QStringList lines = text.split(u'\n');
    qsizetype at = 0;
    for (int line = 1; line < data.line() && line <= lines.size(); ++line) at += lines[line - 1].size() + 1;
    at = text.indexOf(u'>', at + data.column() - 1) + 1;
    while (at < text.size() && text[at].isSpace()) ++at;
    const QString before = text.left(at);
    const int line = match.captured(1).toInt(), column = match.captured(2).toInt();
    const int first = int(at - before.lastIndexOf(u'\n') - 1);
    return ReportError(reason, int(before.count(u'\n')) + line, line == 1 ? first + column : column);
}

QVariant standIn(const Column &column)
{
    switch (column.type) {
    case Column::Type::Text:
    case Column::Type::Memo: return column.name;
    case Column::Type::Date:
    case Column::Type::DateTime: return Clock::today();
    case Column::Type::Time: return QTime(12, 0);
    case Column::Type::Binary: return {};
    default: return 0;
    }
}

// One row in which each field says its name, for reports of a single document: which one it is, they are told when they
// are printed. Also for a query whose rows would take too long.
struct Nomes : MemoryTable
{
    explicit Nomes(const DataSet &rows, bool slow = false) : slow(slow)
    {
        copyStructure(rows);
        QVariantMap values;
        for (const Column &column : rows.columns()) values[column.name] = standIn(column);
        append(values);
    }
    const bool slow;
};

std::unique_ptr<DataSet> sampleOf(const QString &sql)
{
    // Nobody has been asked for a customer: all are shown.
    const QString all = QString(sql).replace(Modelos::clienteEscolhido, QLatin1String("is not null"));
    std::unique_ptr<DataSet> rows;
    std::optional<TimeLimit> limit(std::in_place, Dados->IB_Frelvano, Amostra::paciencia);
    try {
        rows = Modelos::Consulta(all, Amostra::linhas);
    } catch (const ReportError &) { // tables without the condition that joins them
        const bool slow = limit->isOver();
        limit.reset();
        if (!slow) throw;
        Query columns(Dados->IB_Frelvano);
        columns.select(all).prepare();
        return std::make_unique<Nomes>(columns, true);
    }
    if (rows->isEmpty() && all.contains(QLatin1String("PARAMETRO_RELATORIO"), Qt::CaseInsensitive))
        return std::make_unique<Nomes>(*rows);
    return rows;
}

} // namespace

const DataSet *Amostra::dados(const QString &sql) const
{
    const auto known = m_consultas.find(sql);
    return known == m_consultas.end() ? nullptr : known->second.get();
}

Report Amostra::le(const QString &texto)
{
    Report report = Report::fromText(texto);
    std::map<QString, std::unique_ptr<DataSet>> used;
    m_vazia = true;
    m_parcial = m_semDados = m_demorada = false;
    for (const TemplateElement *data : report.text().root().children()) {
        if (data->tag() != u"data") continue;
        const QString sql = data->text().trimmed();
        std::unique_ptr<DataSet> &rows = used[sql];
        if (auto known = m_consultas.extract(sql)) rows = std::move(known.mapped());
        try {
            if (!rows) rows = sampleOf(sql);
        } catch (const ReportError &error) {
            m_consultas.merge(used);
            m_consultas.erase(sql);
            throw errorIn(*data, texto, error.reason());
        }
        report.data(data->get(u"name"), *rows);
        m_vazia = m_vazia && rows->isEmpty();
        m_parcial = m_parcial || rows->countRows() == linhas;
        const auto *names = dynamic_cast<const Nomes *>(rows.get());
        m_semDados = m_semDados || names;
        m_demorada = m_demorada || (names && names->slow);
    }
    m_consultas = std::move(used);
    return report;
}

Document Amostra::prepara(const QString &texto)
{
    Report report = le(texto);
    report.edit().root().set(QStringLiteral("empty"), QStringLiteral("print")); // the designer sees it all the same
    try {
        return TDadosRelatorio::Prepara(report);
    } catch (const DatabaseError &error) { // a value that came up while the rows were read
        throw ReportError(error.message());
    }
}
