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
    rule.select("select C.*, " + unidade + " from TABELA_COMPOSICAO C").prepare();
    regras.copyStructure(rule);
    for (const char *bound : {"INICIO", "FIM"}) { // as the fields show and take them
        regras.column(bound).type = Column::Type::Money;
        regras.column(bound).displayFormat = "#,0.00##";
    }
    regras.sortBy("INICIO");
}

void Regra::Le(MemoryTable &regras, const QVariant &tabela, const QVariant &rota)
{
    Prepara(regras);
    Query stored(Dados->IB_Frelvano);
    stored.select("select * from TABELA_COMPOSICAO where COD_TABELA = :tabela and COD_ROTA = :rota")
        .parameter("tabela", tabela)
        .parameter("rota", rota)
        .open();
    regras.copyRows(stored);
}

bool Regra::Confere(const DataSet &regra, const Page &campos, bool relacionada)
{
    const bool goods = regra.flag("TIPO_MERCADORIA"), atEnd = regra.flag("CALCULA_NO_FINAL"),
               always = regra.flag("COBRAR_SEMPRE"), final = regra.flag("FRETE_FINAL");
    const QString flag = regra.string("FLAG");
    const bool ofTheWhole = flag == u"M" || flag == u"E";
    const char *const together = "Com esta opção a regra não seria cobrada, ou se somaria a cada frete.\r\n"
                                 "Desmarque-a, ou as que não valem com ela.";
    const struct
    {
        bool wrong;
        const char *column, *says;
    } checks[] = {{goods && regra.isNull("COD_TIPO_MERCADORIA"), "COD_TIPO_MERCADORIA",
                   "É necessário informar o tipo de mercadoria"},
                  {ofTheWhole && !atEnd, "CALCULA_NO_FINAL",
                   "Para uma regra indicada como Valor Mínimo,\r\na opção Calcular no Final deve ser marcada."},
                  {ofTheWhole && goods, "TIPO_MERCADORIA", together},
                  {always && (ofTheWhole || (relacionada && !goods)), "COBRAR_SEMPRE", together},
                  {atEnd && !always && (goods ? !final && flag != u"V" : flag == u"V"), "CALCULA_NO_FINAL", together},
                  {atEnd && final && !goods && flag != u"M", "CALCULA_NO_FINAL", together}};
    for (const auto &check : checks)
        if (check.wrong)
            for (Control *field : campos.fields())
                if (field->column() == QLatin1String(check.column))
                    return field->refuse(QString::fromUtf8(check.says), Message::Kind::Information);
    return true;
}
