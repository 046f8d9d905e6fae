#include "admin/sync/Linha.h"

#include "app/DataModulo.h"
#include "app/Script.h"
#include "app/ScriptDaLinha.h"
#include "data/catalog.h"

#include <map>

namespace {

Connection &database() { return Dados->IB_Frelvano; }

// Where another table names the key of this one.
struct Ligacao
{
    QString tabela;
    QStringList colunas, chave;
    bool cai = true; // with the row; otherwise it is only unlinked
};

std::vector<Ligacao> linksTo(const QString &table)
{
    std::vector<Ligacao> all;
    for (const Catalog::ForeignKey &link : Catalog::foreignKeys(database()))
        if (link.parent == table && link.onDelete != u"RESTRICT" && !link.table.startsWith(u"INTEGRACAO"))
            all.push_back({link.table, link.columns, link.key, link.onDelete == u"CASCADE"});
    // Lines without a foreign key, which a trigger of their table's deletes.
    static const std::multimap<QString, Ligacao> byTrigger{
        {"CTRC", {"CTRC_COMPOSICAO", {"COD_CTRC", "COD_FILIAL"}, {"CODIGO", "COD_FILIAL"}}},
        {"CTRC", {"CTRC_TIPO_MERCADORIA", {"COD_CTRC", "COD_FILIAL"}, {"CODIGO", "COD_FILIAL"}}},
        {"CTRC", {"CTRC_DADOS_IMPRESSOS", {"COD_CTRC", "COD_FILIAL_CTRC"}, {"CODIGO", "COD_FILIAL"}}},
        {"CTRC", {"NOTAS_FISCAIS_CTRC", {"COD_CTRC", "COD_FILIAL_CTRC"}, {"CODIGO", "COD_FILIAL"}}},
        {"COTACAO", {"COTACAO_COMPOSICAO", {"COD_COTACAO", "COD_FILIAL"}, {"COD_COTACAO", "COD_FILIAL"}}},
        {"COTACAO", {"COTACAO_TIPO_MERCADORIA", {"COD_COTACAO", "COD_FILIAL"}, {"COD_COTACAO", "COD_FILIAL"}}},
        {"MANIFESTO",
         {"MANIFESTO_PERCURSO",
          {"COD_MANIFESTO", "COD_FILIAL", "MODELO"},
          {"COD_MANIFESTO", "COD_FILIAL_CADASTRO", "MODELO"}}},
        {"ITEM_TIPO_FISCAL", {"ITEM_TIPO_FISCAL_REGRAS", {"CODIGO_ITEM_TIPO_FISCAL"}, {"CODIGO_ITEM_TIPO_FISCAL"}}},
        {"NF_ENTRADA",
         {"ITENS_NF_ENTRADA", {"NUMERO_NOTA", "SERIE_NOTA", "FORNECEDOR"}, {"NUMERO_NOTA", "SERIE", "FORNECEDOR"}}},
        {"NF_ENTRADA",
         {"CTRC_ENTRADA", {"NUMERO_NOTA", "SERIE", "FORNECEDOR"}, {"NUMERO_NOTA", "SERIE", "FORNECEDOR"}}},
    };
    const auto [first, last] = byTrigger.equal_range(table);
    for (auto link = first; link != last; ++link) all.push_back(link->second);
    return all;
}

} // namespace

QString Linha::semAspas(const QString &literal)
{
    return literal.startsWith(u'\'') ? literal.mid(1).chopped(1).replace("''", "'") : literal;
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

QString Linha::onde() const
{
    QStringList equalities;
    for (qsizetype i = 0; i < chave.size(); ++i) equalities << chave[i] + " = " + valores[i];
    return equalities.join(" and ");
}

QString Linha::id() const
{
    QString id = tabela;
    for (const QString &value : valores) id += u'|' + semAspas(value).toUpper();
    return id;
}

bool Linha::existe() const
{
    return !database().value("select 1 from " + tabela + " where " + onde()).isNull();
}

std::vector<Linha> Linha::queVaoJunto() const
{
    std::vector<Linha> all;
    for (const Ligacao &link : linksTo(tabela)) {
        Linha other{link.tabela, Catalog::primaryKey(database(), link.tabela), {}};
        if (other.chave.isEmpty()) continue; // it isn't exchanged
        QStringList equalities;
        for (qsizetype i = 0; i < link.colunas.size(); ++i)
            equalities << link.colunas[i] + " = " + valores[chave.indexOf(link.chave[i])];
        for (const DataRow &row : database().rows("select " + other.chave.join(", ") + " from " + link.tabela +
                                                      " where " + equalities.join(" and "))) {
            other.valores.clear();
            for (const QString &column : other.chave) other.valores << SqlLiteral(row[column]);
            all.push_back(other);
            if (link.cai) std::ranges::copy(other.queVaoJunto(), std::back_inserter(all));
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

QString Linha::alteracaoPara(const SqlChange &mudanca) const
{
    QStringList values;
    for (const auto &[column, value] : mudanca.values) values << column + " = " + value;
    return " UPDATE " + tabela + " SET " + values.join(", ") + " WHERE " + onde();
}

QString Linha::alteracao(const SqlChange &mudanca) const
{
    SqlChange change = mudanca;
    const DataRow now = database().row("select * from " + tabela + " where " + onde());
    for (auto &[column, value] : change.values) value = SqlLiteral(now.value(column));
    return alteracaoPara(change);
}

QStringList Linha::iguais(const SqlChange &mudanca) const
{
    QStringList tests;
    for (const auto &[column, value] : mudanca.values)
        if (SqlChange::isLiteral(value)) // rounded as the column holds it
            tests << QStringLiteral("iif(%1 is not distinct from cast(%2 as type of column %3.%1), 1, 0) as %1")
                         .arg(column, value, tabela);
    QStringList equal;
    if (tests.isEmpty()) return equal;
    const DataRow row = database().row("select " + tests.join(", ") + " from " + tabela + " where " + onde());
    for (const auto &[column, is] : row.asKeyValueRange())
        if (is.toInt() == 1) equal << column;
    return equal;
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
