#include "pricing/Regra.h"

#include "app/DataModulo.h"

void Regra::Copia(const DataSet &de, DataSet &para, const QStringList &menos)
{
    for (const Column &column : para.columns())
        if (!column.readOnly && de.columnIndex(column.name) >= 0 && !menos.contains(column.name, Qt::CaseInsensitive))
            para.set(column.name, de.value(column.name));
}

void Regra::Prepara(MemoryTable &regras)
{
    Query rule(Dados->IB_Frelvano);
    rule.select("select TABELA_COMPOSICAO.*, 0 as DE_REGRA_PADRAO from TABELA_COMPOSICAO").prepare();
    regras.copyStructure(rule);
    // As the fields show and take them.
    for (const char *bound : {"INICIO", "FIM"}) regras.column(bound).type = Column::Type::Money;
    regras.sortBy("INICIO");
    for (const char *column : {"INICIO", "FIM", "VALOR", "MARGEM_SEGURANCA"})
        regras.column(column).displayFormat = "#,0.00";
}

Money Regra::UltimoFim(const QVariant &tabela, const QVariant &rota, const QVariant &item)
{
    const QVariant last = Dados->IB_Frelvano.value(
        "select max(FIM) from TABELA_COMPOSICAO "
        "where COD_TABELA = :tabela and COD_ROTA = :rota and COD_ITEM_CTRC = :item",
        {{"tabela", tabela}, {"rota", rota}, {"item", item}});
    return Money::fromDouble(last.toDouble());
}
