#include "app/relatorios/Lista.h"

#include "app/Script.h"
#include "data/error.h"
#include "data/sqltext.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

constexpr int longestName = 31;

// The first that fits a text is meant by it.
const Lista::Operador operators[] = {
    {"o cliente escolhido ao imprimir", "%1 = (select STRING_1 from PARAMETRO_RELATORIO)", "c"},
    {"é igual a", "%1 = %2", "tndf"},
    {"contém", "%1 containing %2", "t"},
    {"começa com", "%1 starting with %2", "t"},
    {"é diferente de", "%1 is distinct from %2", "tn"},
    {"a partir de", "%1 >= %2", "nd"},
    {"até", "%1 <= %2", "nd"},
    {"nos últimos dias", "%1 between current_date - %2 and current_date", "d"},
    {"nos próximos dias", "%1 between current_date and current_date + %2", "d"},
    {"está vazio", "%1 is null", "tndf"},
    {"está preenchido", "%1 is not null", "tndf"},
};

bool takesDays(const Lista::Operador &operation) { return QLatin1String(operation.sql).contains(QLatin1String("current_date")); }

char kindOf(const Column &column)
{
    switch (column.type) {
    case Column::Type::Date:
    case Column::Type::DateTime: return 'd';
    case Column::Type::Integer:
    case Column::Type::Money:
    case Column::Type::Number: return 'n';
    default: return column.flag ? 'f' : 't';
    }
}

QString literal(const Column &column, const Lista::Condicao &condition)
{
    if (column.flag) return condition.valor.trimmed().startsWith(u'S', Qt::CaseInsensitive) ? QStringLiteral("'T'") : QStringLiteral("'F'");
    const Column days{.name = {}, .type = Column::Type::Integer, .label = QStringLiteral("um número de dias")};
    const QVariant value = (takesDays(*condition.operador) ? days : column).convert(condition.valor);
    if (value.isNull()) throw DatabaseError(DatabaseError::ConversionError, QStringLiteral("Falta o valor"));
    return SqlLiteral(value);
}

// As a person types it. Nothing for what is no plain value.
std::optional<QString> typed(const Column &column, QString literal)
{
    static const QRegularExpression number(QStringLiteral("^-?[0-9.]+$"));
    if (number.match(literal).hasMatch()) return literal.replace(u'.', u',');
    if (literal.size() < 2 || !literal.startsWith(u'\'') || !literal.endsWith(u'\'')) return {};
    literal = literal.mid(1, literal.size() - 2).replace(QStringLiteral("''"), QStringLiteral("'"));
    if (column.flag) return literal == u"T" ? QStringLiteral("Sim") : QStringLiteral("Não");
    return kindOf(column) == 'd' ? literal.replace(u'.', u'/') : literal;
}

// The tables that paths lead to, each joined once.
class Joins
{
public:
    Joins(const Dicionario &dictionary, const QString &table) : m_dictionary(dictionary), m_places{{QString(), {table, table}}}, m_text(table) {}

    QString column(const QString &path)
    {
        const qsizetype last = path.lastIndexOf(u'.');
        return place(path.left(std::max(last, qsizetype(0)))).alias + u'.' + path.mid(last + 1);
    }
    const QString &text() const { return m_text; }

private:
    struct Place { QString table, alias; };

    Place place(const QString &path)
    {
        if (const auto known = m_places.constFind(path); known != m_places.constEnd()) return *known;
        const qsizetype last = path.lastIndexOf(u'.');
        const Place from = place(path.left(std::max(last, qsizetype(0))));
        const Dicionario::Ligacao *link = m_dictionary.tabela(from.table).ligacao(path.mid(last + 1));
        if (!link) throw DatabaseError(0, QStringLiteral("%1 não leva a outra tabela").arg(path));
        const Place to{link->tabela, name(link->nome())};
        QStringList equal;
        for (qsizetype i = 0; i < link->colunas.size(); ++i)
            equal << to.alias + u'.' + link->chave[i] + QStringLiteral(" = ") + from.alias + u'.' + link->colunas[i];
        m_text += QStringLiteral("\nleft join %1 %2 on %3").arg(to.table, to.alias, equal.join(QStringLiteral(" and ")));
        return *m_places.insert(path, to);
    }

    QString name(QString column) const
    {
        if (column.startsWith(u"COD_")) column.remove(0, 4);
        const auto taken = [this](const QString &name) {
            return std::any_of(m_places.begin(), m_places.end(), [&](const Place &place) { return place.alias == name; });
        };
        QString name = column;
        for (int n = 2; taken(name); ++n) name = column.left(longestName - 3) + u'_' + QString::number(n);
        return name;
    }

    const Dicionario &m_dictionary;
    QHash<QString, Place> m_places;
    QString m_text;
};

} // namespace

QList<const Lista::Operador *> Lista::operadores(const Column &coluna, const QString &tabela)
{
    const char kind = kindOf(coluna);
    const bool customer = tabela == u"CLIENTE" && coluna.name == u"COD_CLIENTE";
    QList<const Operador *> fitting;
    for (const Operador &operation : operators) {
        const QLatin1String kinds(operation.tipos);
        if (kinds.contains(QLatin1Char(kind)) || (customer && kinds == QLatin1String("c"))) fitting << &operation;
    }
    return fitting;
}

const Column *Lista::coluna(const Dicionario &dicionario, const QString &tabela, const QString &caminho,
                            const Dicionario::Tabela **dona)
{
    const Dicionario::Tabela *table = &dicionario.tabela(tabela);
    const QStringList steps = caminho.split(u'.');
    for (qsizetype i = 0; i + 1 < steps.size(); ++i) {
        const Dicionario::Ligacao *link = table->ligacao(steps[i]);
        if (!link) return nullptr;
        table = &dicionario.tabela(link->tabela);
    }
    if (dona) *dona = table;
    return table->coluna(steps.last());
}

QString Lista::titulo(const Dicionario &dicionario, const QString &tabela, const QString &caminho)
{
    const Column *column = coluna(dicionario, tabela, caminho);
    const qsizetype last = caminho.lastIndexOf(u'.');
    const QString own = column ? column->label : caminho.mid(last + 1);
    return last < 0 ? own : titulo(dicionario, tabela, caminho.left(last)) + QStringLiteral(": ") + own;
}

const Lista::Campo &Lista::inclui(const QString &caminho)
{
    for (const Campo &campo : campos)
        if (campo.caminho == caminho) return campo;
    QString whole = caminho;
    whole.remove(QStringLiteral("COD_")).replace(u'.', u'_');
    if (!caminho.contains(u'.')) whole = caminho;
    QString name = whole.left(longestName);
    const auto taken = [this](const QString &name) {
        return std::any_of(campos.begin(), campos.end(), [&](const Campo &campo) { return campo.nome == name; });
    };
    for (int n = 2; taken(name); ++n) name = whole.left(longestName - 3) + u'_' + QString::number(n);
    campos.push_back({caminho, name});
    return campos.back();
}

// ---- As SQL -------------------------------------------------------------------------------------------------------

QString Lista::sql(const Dicionario &dicionario) const
{
    Joins joins(dicionario, tabela);
    QStringList columns, conditions;
    for (const Campo &campo : campos) {
        const QString column = joins.column(campo.caminho);
        columns << (column.section(u'.', 1) == campo.nome ? column : column + QStringLiteral(" as ") + campo.nome);
    }
    for (const Condicao &condition : condicoes) {
        const Column *column = coluna(dicionario, tabela, condition.caminho);
        if (!column) continue;
        QString text = QString::fromUtf8(condition.operador->sql);
        const QString value = condition.operador->pedeValor() ? literal(*column, condition) : QString();
        conditions << text.replace(QStringLiteral("%1"), joins.column(condition.caminho)).replace(QStringLiteral("%2"), value);
    }
    const QString order = ordem.isEmpty() ? QString() : joins.column(ordem) + (decrescente ? QStringLiteral(" desc") : QString());
    QString text = QStringLiteral("select\n  ") + columns.join(QStringLiteral(",\n  ")) + QStringLiteral("\nfrom ") + joins.text();
    if (!conditions.isEmpty()) text += QStringLiteral("\nwhere ") + conditions.join(QStringLiteral("\n  and "));
    if (!order.isEmpty()) text += QStringLiteral("\norder by ") + order;
    return text;
}

namespace {

// Reads what sql() writes. What it takes wrongly comes out differently when it is written again.
class Reader
{
public:
    Reader(const SqlSelect &sql, const Dicionario &dictionary) : m_dictionary(dictionary)
    {
        static const QRegularExpression lineEnd(QStringLiteral("\\s*\n\\s*")),
            join(QStringLiteral("^left join (\\S+) (\\S+) on \\S+ = (\\S+?)\\.(\\S+)")), next(QStringLiteral("\\s*\n\\s*and "));
        const QStringList from = sql.from.split(lineEnd);
        list.tabela = from.first();
        m_paths[list.tabela] = QString();
        for (const QString &line : from.mid(1)) {
            const QRegularExpressionMatch match = join.match(line);
            m_paths[match.captured(2)] = m_paths.value(match.captured(3)) + match.captured(4) + u'.';
        }
        for (const QString &item : SqlText::list(sql.columns)) {
            const SqlColumn column = SqlText::column(item);
            list.campos.push_back({path(column.expression), column.alias});
        }
        if (!sql.where.isEmpty())
            for (const QString &text : sql.where.split(next)) condition(text);
        list.decrescente = sql.order.endsWith(QStringLiteral(" desc"));
        list.ordem = sql.order.isEmpty() ? QString() : path(sql.order.section(u' ', 0, 0));
    }

    Lista list;

private:
    QString path(const QString &column) const { return m_paths.value(column.section(u'.', 0, 0)) + column.section(u'.', 1); }

    void condition(const QString &text)
    {
        const QString column = text.section(u' ', 0, 0);
        const Column *known = Lista::coluna(m_dictionary, list.tabela, path(column));
        if (!known) return;
        for (const Lista::Operador &operation : operators) {
            const QStringList around = QString::fromUtf8(operation.sql).replace(QStringLiteral("%1"), column).split(QStringLiteral("%2"));
            if (!text.startsWith(around.first()) || !text.endsWith(around.last())) continue;
            const qsizetype length = text.size() - around.first().size() - around.last().size();
            if (around.size() == 1 ? text != around.first() : length < 1) continue;
            const auto value = around.size() == 1 ? QString() : typed(*known, text.mid(around.first().size(), length));
            if (value) return list.condicoes.push_back({path(column), &operation, *value});
        }
    }

    const Dicionario &m_dictionary;
    QHash<QString, QString> m_paths; // of each alias, with a "." at its end
};

} // namespace

std::optional<Lista> Lista::le(const QString &sql, const Dicionario &dicionario)
{
    const SqlSelect parts = SqlSelect::parse(sql);
    if (parts.from.isEmpty() || !parts.before.isEmpty() || !parts.limit.isEmpty() || !parts.group.isEmpty()) return {};
    try {
        const Lista list = Reader(parts, dicionario).list;
        if (list.sql(dicionario).simplified() == sql.simplified()) return list;
    } catch (const DatabaseError &) { // leads to tables that there are not
    }
    return {};
}
