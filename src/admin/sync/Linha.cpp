#include "admin/sync/Linha.h"

#include "app/DataModulo.h"
#include "app/Registros.h"
#include "app/Script.h"
#include "app/ScriptDaLinha.h"
#include "data/catalog.h"

namespace {

Connection &database() { return Dados->IB_Frelvano; }

// Where tables name rows of others; first those that only triggers know.
std::vector<Catalog::ForeignKey> ligacoes()
{
    static const auto byTrigger = [] {
        const QStringList bill{"CODIGO", "COD_FILIAL"}, quote{"COD_COTACAO", "COD_FILIAL"};
        const QStringList note{"NUMERO_NOTA", "SERIE", "FORNECEDOR"};
        const QString goes = QStringLiteral("CASCADE");
        return std::vector<Catalog::ForeignKey>{
            {"CTRC_COMPOSICAO", "CTRC", goes, {"COD_CTRC", "COD_FILIAL"}, bill},
            {"CTRC_TIPO_MERCADORIA", "CTRC", goes, {"COD_CTRC", "COD_FILIAL"}, bill},
            {"CTRC_DADOS_IMPRESSOS", "CTRC", goes, {"COD_CTRC", "COD_FILIAL_CTRC"}, bill},
            {"NOTAS_FISCAIS_CTRC", "CTRC", goes, {"COD_CTRC", "COD_FILIAL_CTRC"}, bill},
            {"COTACAO_COMPOSICAO", "COTACAO", goes, quote, quote},
            {"COTACAO_TIPO_MERCADORIA", "COTACAO", goes, quote, quote},
            {"MANIFESTO_PERCURSO",
             "MANIFESTO",
             goes,
             {"COD_MANIFESTO", "COD_FILIAL", "MODELO"},
             {"COD_MANIFESTO", "COD_FILIAL_CADASTRO", "MODELO"}},
            {"ITEM_TIPO_FISCAL_REGRAS",
             "ITEM_TIPO_FISCAL",
             goes,
             {"CODIGO_ITEM_TIPO_FISCAL"},
             {"CODIGO_ITEM_TIPO_FISCAL"}},
            {"ITENS_NF_ENTRADA", "NF_ENTRADA", goes, {"NUMERO_NOTA", "SERIE_NOTA", "FORNECEDOR"}, note},
            {"CTRC_ENTRADA", "NF_ENTRADA", goes, note, note},
            {"NF_ENTRADA", "FORNECEDOR", "RESTRICT", {"FORNECEDOR"}, {"CNPJ"}},
        };
    }();
    std::vector<Catalog::ForeignKey> all = byTrigger;
    std::ranges::copy(Catalog::foreignKeys(database()), std::back_inserter(all));
    return all;
}

} // namespace

QString Troca::semAspas(const QString &literal)
{
    return literal.startsWith(u'\'') ? literal.mid(1).chopped(1).replace("''", "'") : literal;
}

bool Troca::eNulo(const QString &literal) { return literal.compare(u"null", Qt::CaseInsensitive) == 0; }

std::vector<Linha> Troca::Faltam(const SqlChange &mudanca)
{
    std::vector<Linha> missing;
    if (mudanca.kind == SqlChange::Delete) return missing;
    for (const Catalog::ForeignKey &link : Catalog::foreignKeys(database())) {
        if (link.table != mudanca.table) continue;
        Linha named{link.parent, link.key, {}};
        for (const QString &column : link.columns)
            if (const QString *value = mudanca.value(column); value && SqlChange::isLiteral(*value) && !eNulo(*value))
                named.valores << *value;
        if (named.valores.size() == link.key.size() && !named.existe()) missing.push_back(named);
    }
    if (const auto linha = Linha::De(mudanca))
        for (const Linha &each : {*linha, linha->depoisDe(mudanca)})
            if (!each.existe()) missing.push_back(each);
    return missing;
}

QStringList Troca::Acompanham(const QString &tabela)
{
    const bool hasParts = tabela != u"USUARIO"; // each branch may give rights of its own
    QStringList all;
    if (tabela == u"FILIAL") all << "REGISTRO"; // the tax regime is one for all of them
    for (const Catalog::ForeignKey &link : ligacoes()) {
        const bool isPart = link.onDelete == u"CASCADE" || link.table.startsWith(link.parent + u'_');
        if (link.table == tabela) all << link.parent;
        if (link.parent == tabela && hasParts && isPart) all << link.table;
    }
    return all;
}

std::optional<Linha> Linha::De(const SqlChange &mudanca)
{
    const QStringList key = Catalog::primaryKey(database(), mudanca.table);
    const auto row = mudanca.row(key);
    return row ? std::optional(Linha{mudanca.table, key, *row}) : std::nullopt;
}

std::optional<Linha> Linha::DoPedido(const QString &pedido)
{
    return De(SqlChange::parse("delete from " + pedido.section(u' ', 0, 0) + " where " + pedido.section(u' ', 1)));
}

Linha Linha::depoisDe(const SqlChange &mudanca) const
{
    Linha later = *this;
    for (qsizetype i = 0; i < chave.size(); ++i)
        if (const QString *value = mudanca.value(chave[i])) later.valores[i] = *value;
    return later;
}

QString Linha::onde() const
{
    QStringList equalities;
    for (qsizetype i = 0; i < chave.size(); ++i) equalities << chave[i] + " = " + valores[i];
    return equalities.join(" and ");
}

// The database sees neither capitals nor the blanks at the end.
QString Linha::id() const
{
    QString id = tabela;
    for (const QString &value : valores) {
        id += u'|' + semAspas(value).toUpper();
        while (id.endsWith(u' ')) id.chop(1);
    }
    return id;
}

bool Linha::existe() const { return !database().value("select 1 from " + tabela + " where " + onde()).isNull(); }

std::vector<Linha> Linha::comAsPartes() const
{
    std::vector<Linha> all{*this};
    for (const Catalog::ForeignKey &link : ligacoes()) {
        if (link.parent != tabela || link.onDelete == u"RESTRICT" || !Registros::TabelaExportada(link.table)) continue;
        Linha other{link.table, Catalog::primaryKey(database(), link.table), {}};
        QStringList equalities;
        for (qsizetype i = 0; i < link.columns.size(); ++i)
            equalities << link.columns[i] + " = " + valores[chave.indexOf(link.key[i])];
        for (const DataRow &row : database().rows("select " + other.chave.join(", ") + " from " + link.table + " where "
                                                  + equalities.join(" and "))) {
            other.valores.clear();
            for (const QString &column : other.chave) other.valores << SqlLiteral(row[column]);
            std::ranges::copy(link.onDelete == u"CASCADE" ? other.comAsPartes() : std::vector{other},
                              std::back_inserter(all));
        }
    }
    return all;
}

QString Linha::inclusao() const
{
    Query row(database());
    row.select("select * from " + tabela + " where " + onde()).editable(Catalog::columns(database(), tabela)).open();
    return row.first() ? ScriptDaLinha::inclusao(row) : QString();
}

QString Linha::substituicaoPor(const SqlChange &inclusao) const
{
    QStringList columns, values;
    for (const auto &[column, value] : inclusao.values) columns << column, values << value;
    return QStringLiteral("update or insert into %1 (%2) values (%3) matching (%4)")
        .arg(tabela, columns.join(u','), values.join(u','), chave.join(u','));
}

QString Linha::alteracaoPara(const SqlChange &mudanca) const
{
    QStringList values;
    for (const auto &[column, value] : mudanca.values) values << column + " = " + value;
    return " UPDATE " + tabela + " SET " + values.join(", ") + " WHERE " + onde();
}

SqlChange Linha::diferenca(const SqlChange &mudanca) const
{
    QStringList tests;
    for (const auto &[column, value] : mudanca.values)
        if (SqlChange::isLiteral(value)) // rounded as the column holds it
            tests << QStringLiteral("iif(%1 is not distinct from cast(%2 as type of column %3.%1), 1, 0) as %1")
                         .arg(column, value, tabela);
    if (tests.isEmpty()) return mudanca;
    const DataRow equal = database().row("select " + tests.join(", ") + " from " + tabela + " where " + onde());
    SqlChange others = mudanca;
    std::erase_if(others.values, [&](const auto &value) { return equal.value(value.first).toInt() == 1; });
    return others;
}

QString Linha::emPalavras() const
{
    QString words = Catalog::describe(database(), tabela);
    for (const QString &value : valores) words += u' ' + semAspas(value);
    for (const QString name : {"DESCRICAO", "RAZAOSOCIAL", "RAZAO_SOCIAL", "NOME", "APELIDO"})
        if (Catalog::hasColumn(database(), tabela, name) && !chave.contains(name)) {
            const QString called =
                database().value("select " + name + " from " + tabela + " where " + onde()).toString();
            return called.isEmpty() ? words : words + " (" + called + u')';
        }
    return words;
}
