#include "admin/sync/DocumentoInteiro.h"

#include "app/DataModulo.h"
#include "app/Registros.h"
#include "app/Script.h"

namespace {

const QHash<QString, QStringList> juntos{
    {"NF_ENTRADA",
     {"ITENS_NF_ENTRADA", "VALOR_TOTAL_PRODUTOS", "VALOR_OUTRAS_DESPESAS", "VALOR_SEGURO", "VALOR_IPI",
      "VALOR_DESCONTO", "VALOR_ISS", "VALOR_TOTAL_NF", "BASE_CALCULO", "VALOR_ICMS", "VALOR_ISENTO", "VALOR_OUTROS",
      "BASE_SUBSTITUICAO", "ICMS_SUBSTITUICAO"}},
    {"ESTOQUE_ENTRADA", {"ITEM_ESTOQUE_ENTRADA"}},
    {"ESTOQUE_SAIDA", {"ITEM_ESTOQUE_SAIDA"}},
    {"RPA",
     {"RPA_ITENS", "TOTAL_FRETE", "SES_SENAT", "INSS", "IRPF", "IRPF_BASE_CALCULO", "DESCONTA_IPRF", "VALOR_RECEBER"}},
    {"COTACAO",
     {"COTACAO_COMPOSICAO", "COTACAO_TIPO_MERCADORIA", "VALOR_TOTAL", "BASE_CALCULO", "ALIQUOTA", "VALOR_ICMS",
      "VALOR_ISENTO"}},
    {"MINUTAS_DESPACHO",
     {"MINUTA_DESP_COMPOSICAO", "MINUTA_DESP_TIPO_MERCADORIA", "VALOR_TOTAL", "BASE_CALCULO", "ALIQUOTA",
      "VALOR_ICMS"}},
    {"CTRC",
     {"CTRC_COMPOSICAO", "CTRC_TIPO_MERCADORIA", "VALOR_TOTAL", "VALOR_OUTROS", "TOTAL_FRETE", "DESPACHO",
      "VALOR_ISENTO", "ALIQUOTA", "BASE_CALCULO", "VALOR_ICMS", "IMPOSTO_VALOR_RESTITUIDO"}},
};

const QString precos = QStringLiteral("TABELA_COMPOSICAO"), regras = QStringLiteral("IMPOSTOS_REGRAS");

// How the lines of a table name their document.
const Catalog::ForeignKey *ligacao(const QString &linhas)
{
    static const auto known = [] {
        QHash<QString, Catalog::ForeignKey> all;
        for (const Catalog::ForeignKey &link : Troca::Ligacoes())
            if (juntos.value(link.parent).contains(link.table)) all[link.table] = link;
        return all;
    }();
    const auto found = known.constFind(linhas);
    return found == known.cend() ? nullptr : &*found;
}

} // namespace

QStringList DocumentoInteiro::Juntos(const QString &tabela) { return juntos.value(tabela); }

bool DocumentoInteiro::TemLinhasEm(const QString &tabela) { return ligacao(tabela); }

std::optional<Linha> DocumentoInteiro::Da(const SqlChange &linha)
{
    const Catalog::ForeignKey *const link = ligacao(linha.table);
    if (!link) return {};
    std::optional<QStringList> named = linha.row(link->columns);
    if (const auto stored = named ? std::nullopt : Linha::De(linha)) {
        const DataRow row = Dados->IB_Frelvano.row("select " + link->columns.join(", ") + " from " + linha.table +
                                                   " where " + stored->onde());
        if (row.isEmpty()) return {};
        named.emplace();
        for (const QString &column : link->columns) *named << SqlLiteral(row[column]);
    }
    return named ? std::optional(Linha{link->parent, link->key, *named}) : std::nullopt;
}

bool DocumentoInteiro::TemOutraIgual(const SqlChange &inclusao)
{
    const Catalog::ForeignKey *const link = ligacao(inclusao.table);
    const QStringList document = link                       ? link->columns
                                 : inclusao.table == regras ? QStringList("COD_ROTA")
                                 : inclusao.table == precos ? QStringList("COD_TABELA")
                                                            : QStringList();
    if (inclusao.kind != SqlChange::Insert || document.isEmpty()) return false;
    const QStringList key = Catalog::primaryKey(Dados->IB_Frelvano, inclusao.table);
    QStringList equal;
    for (const auto &[column, value] : inclusao.values)
        if (document.contains(column))
            equal << column + " = " + value; // by the index
        else if (!key.contains(column))
            equal << QStringLiteral("%1 is not distinct from cast(%2 as type of column %3.%1)")
                         .arg(column, value, inclusao.table);
    return !Dados->IB_Frelvano.value("select first 1 1 from " + inclusao.table + " where " + equal.join(" and "))
                .isNull();
}

std::vector<Linha> DocumentoInteiro::ConcorremNaRota(const SqlChange &inclusao)
{
    const bool isRule = inclusao.table == regras;
    const QStringList name = isRule ? QStringList{"COD_ROTA", "CONTRIBUINTE"}
                                    : QStringList{"COD_TABELA", "COD_ROTA", "DESCRICAO"};
    const auto named = isRule || inclusao.table == precos ? inclusao.row(name) : std::nullopt;
    if (!named) return {};
    QString equal = Linha{inclusao.table, name, *named}.onde();
    const auto written = [&](const QString &column) {
        const QString *const value = inclusao.value(column);
        return value ? *value : QStringLiteral("null");
    };
    if (!isRule) {
        equal += " and COD_TIPO_MERCADORIA is not distinct from " + written("COD_TIPO_MERCADORIA");
    } else { // as the bill's calculation tells them apart; without CIF or FOB one is for both
        for (const QString column : {"TIPO_PESSOA", "CODIGO_REGIME_TRIBUTACAO"})
            equal += QStringLiteral(" and (%1 is not distinct from %2 or not exists (select * from PARAMETROS_CTRC "
                                    "where ICMS_POR_REGIME_TRIBUTACAO = 'T'))").arg(column, written(column));
        equal += QStringLiteral(" and coalesce(nullif(CIF_FOB, ''), nullif(%1, ''), '') "
                                "= coalesce(nullif(%1, ''), nullif(CIF_FOB, ''), '')").arg(written("CIF_FOB"));
    }
    const QStringList key = Catalog::primaryKey(Dados->IB_Frelvano, inclusao.table);
    std::vector<Linha> all;
    for (const DataRow &row :
         Dados->IB_Frelvano.rows("select " + key[0] + " from " + inclusao.table + " where " + equal))
        all.push_back({inclusao.table, key, {SqlLiteral(row[key[0]])}});
    return all;
}
