#include "app/relatorios/Lista.h"

#include "app/Script.h"
#include "app/relatorios/Modelos.h"
#include "data/error.h"
#include "data/sqltext.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

constexpr int longestName = 31;

const Lista::Operador operators[] = {
    {"é igual a", "= %", "tndf"},
    {"contém", "containing %", "t"},
    {"começa com", "starting with %", "t"},
    {"é diferente de", "is distinct from %", "tn"},
    {"a partir de", ">= %", "nd"},
    {"até", "<= %", "nd"},
    {"nos últimos dias", "between current_date - % and current_date", "d"},
    {"nos próximos dias", "between current_date and current_date + %", "d"},
    {"está vazio", "is null", "tnd"},
    {"está preenchido", "is not null", "tnd"},
    {"é o escolhido ao imprimir", Modelos::clienteEscolhido.data(), "c"},
};

// A tick that was never touched is null: it is none, too.
const QString unticked = QStringLiteral("is distinct from 'T'"), isF = QStringLiteral("= 'F'");

bool takesDays(const Lista::Operador &operation)
{
    return QLatin1String(operation.sql).contains(QLatin1String("current_date"));
}

char kindOf(const Column &column)
{
    switch (column.type) {
    case Column::Type::Date:
    case Column::Type::DateTime: return 'd';
    case Column::Type::Time: // the collections from 14:00 on
    case Column::Type::Integer:
    case Column::Type::Money:
    case Column::Type::Number: return 'n';
    default: return column.flag ? 'f' : 't';
    }
}

QString literal(const Column &column, const Lista::Condicao &condition)
{
    if (column.flag)
        return condition.valor.trimmed().startsWith(u'S', Qt::CaseInsensitive) ? QStringLiteral("'T'")
                                                                               : QStringLiteral("'F'");
    const Column days{.name = {}, .type = Column::Type::Integer, .label = QStringLiteral("um número de dias")};
    const QVariant value = (takesDays(*condition.operador) ? days : column).convert(condition.valor);
    if (value.isNull()) throw DatabaseError(DatabaseError::ConversionError, QStringLiteral("Falta o valor"));
    return SqlLiteral(value);
}

// What follows the column.
QString test(const Column &column, const Lista::Condicao &condition)
{
    QString sql = QString::fromUtf8(condition.operador->sql);
    if (condition.operador->pedeValor()) sql.replace(u'%', literal(column, condition));
    return column.flag && sql == isF ? unticked : sql;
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
    Joins(const Dicionario &dictionary, const QString &table)
        : m_dictionary(dictionary), m_places{{QString(), {table, table}}}, m_text(table)
    {
    }

    QString column(const QString &path)
    {
        const qsizetype last = path.lastIndexOf(u'.');
        return place(path.left(std::max(last, qsizetype(0)))).alias + u'.' + path.mid(last + 1);
    }
    const QString &text() const { return m_text; }

private:
    struct Place
    {
        QString table, alias;
    };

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
        m_text +=
            QStringLiteral("\nleft join %1 %2 on %3").arg(to.table, to.alias, equal.join(QStringLiteral(" and ")));
        return *m_places.insert(path, to);
    }

    QString name(QString column) const
    {
        if (column.startsWith(u"COD_")) column.remove(0, 4);
        const auto taken = [this](const QString &name) {
            return std::any_of(m_places.begin(), m_places.end(),
                               [&](const Place &place) { return place.alias == name; });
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

QList<const Lista::Operador *> Lista::operadores(const Column &coluna, const Dicionario::Tabela &dona)
{
    const char kind = kindOf(coluna);
    const bool customer = dona.nome == u"CLIENTE" && (coluna.name == u"COD_CLIENTE" || coluna.name == dona.chamada);
    constexpr int wordy = 10; // characters: of a name one knows a part, a code is whole
    QList<const Operador *> fitting;
    for (const Operador &operation : operators) {
        if (!QLatin1String(operation.tipos).contains(QLatin1Char(kind)) && !(customer && *operation.tipos == 'c'))
            continue;
        const bool usual =
            kind == 't' && coluna.size > wordy && QLatin1String(operation.sql).startsWith(QLatin1String("containing"));
        fitting.insert(usual ? 0 : fitting.size(), &operation);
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
    const Dicionario::Tabela *owner = nullptr;
    const Column *column = coluna(dicionario, tabela, caminho, &owner);
    const qsizetype last = caminho.lastIndexOf(u'.');
    const QString own = column ? column->label : caminho.mid(last + 1);
    if (last < 0) return own;
    const QString link = titulo(dicionario, tabela, caminho.left(last));
    return column && column->name == owner->chamada ? link : link + QStringLiteral(": ") + own;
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
        if (column) conditions << joins.column(condition.caminho) + u' ' + test(*column, condition);
    }
    const QString order =
        ordem.isEmpty() ? QString() : joins.column(ordem) + (decrescente ? QStringLiteral(" desc") : QString());
    QString text =
        QStringLiteral("select\n  ") + columns.join(QStringLiteral(",\n  ")) + QStringLiteral("\nfrom ") + joins.text();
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
            join(QStringLiteral("^left join (\\S+) (\\S+) on \\S+ = (\\S+?)\\.(\\S+)")),
            next(QStringLiteral("\\s*\n\\s*and "));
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
    QString path(const QString &column) const
    {
        return m_paths.value(column.section(u'.', 0, 0)) + column.section(u'.', 1);
    }

    void condition(const QString &text)
    {
        const QString column = path(text.section(u' ', 0, 0));
        QString test = text.section(u' ', 1);
        const Column *known = Lista::coluna(m_dictionary, list.tabela, column);
        if (!known) return;
        if (known->flag && test == unticked) test = isF;
        for (const Lista::Operador &operation : operators) {
            const QString sql = QString::fromUtf8(operation.sql);
            const QString before = sql.section(u'%', 0, 0), after = sql.section(u'%', 1);
            const qsizetype length = test.size() - before.size() - after.size();
            if (length < 0 || !test.startsWith(before) || !test.endsWith(after)) continue;
            const auto value =
                operation.pedeValor() ? typed(*known, test.mid(before.size(), length)) : std::optional(QString());
            if (value && (operation.pedeValor() || length == 0))
                return list.condicoes.push_back({column, &operation, *value});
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
        const Reader reader(parts, dicionario);
        if (reader.list.sql(dicionario).simplified() == sql.simplified()) return reader.list;
    } catch (const DatabaseError &) { // leads to tables that there are not
    }
    return {};
}
