#include "pricing/Frete.h"

namespace {

using Type = Column::Type;

template <class Amount> Money sum(const DataSet &rows, Amount amount)
{
    Money total;
    for (int row = 0; row < rows.fetchedRows(); ++row) total += amount(row);
    return total;
}

Money amount(const DataSet &rows, int row, const QString &column) { return rows.valueAt(row, column).value<Money>(); }

} // namespace

Money CargaDoFrete::PesoCobrado() const { return cubado.rounded(2) > 0 ? cubado.rounded(2) : peso; }

ComposicaoFrete::ComposicaoFrete(QObject *parent)
    : MemoryTable({{.name = "COD_ITEM_CTRC", .type = Type::Integer},
                   {.name = "DESCRICAO", .size = 80, .label = "Descrição"},
                   {.name = "VALOR", .type = Type::Money, .label = "Valor", .displayFormat = "#,0.00"}},
                  parent)
{
}

Money ComposicaoFrete::Soma() const
{
    return sum(*this, [this](int row) { return amount(*this, row, "VALOR"); });
}

void ComposicaoFrete::EmCentavos()
{
    for (bool more = first(); more; more = next()) {
        edit();
        set("VALOR", QVariant::fromValue(money("VALOR").rounded(2)));
        post();
    }
}

MercadoriasFrete::MercadoriasFrete(QObject *parent)
    : MemoryTable({{.name = "Descricao", .size = 80, .label = "Tipo de Mercadoria"},
                   {.name = "Valor_Unitario", .type = Type::Money, .label = "Valor Unitário"},
                   {.name = "Quantidade", .type = Type::Money, .label = "Qtd", .displayFormat = "#,0.####"},
                   {.name = "Peso", .type = Type::Money, .label = "Peso"},
                   {.name = "PESO_CUBADO", .type = Type::Money, .label = "Peso Cubado"},
                   {.name = "COD_TIPO_MERCADORIA", .type = Type::Integer},
                   {.name = "Relacao", .size = 20},
                   {.name = "Regra", .size = 1, .flag = true},
                   {.name = "COBRAR_POR_VOLUME", .size = 1, .flag = true}},
                  parent)
{
}

Money MercadoriasFrete::Soma(const QString &coluna) const
{
    return sum(*this, [&](int row) { return amount(*this, row, coluna); });
}

Money MercadoriasFrete::SomaValor() const
{
    return sum(*this,
               [this](int row) { return amount(*this, row, "Quantidade") * amount(*this, row, "Valor_Unitario"); });
}

bool MercadoriasFrete::TemPrecoProprio() const
{
    for (int row = 0; row < fetchedRows(); ++row)
        if (valueAt(row, "Regra") == "T") return true;
    return false;
}

void MercadoriasFrete::Acompanha(const CargaDoFrete &carga)
{
    if (carga == m_para.carga || fetchedRows() != 1 || TemPrecoProprio()) return;
    m_para.carga = carga;
    first();
    edit();
    set("Quantidade", 1);
    set("Valor_Unitario", QVariant::fromValue(carga.valor));
    set("Peso", QVariant::fromValue(carga.peso));
    set("PESO_CUBADO", QVariant::fromValue(carga.cubado));
    post();
}

void AnotaPorVolume(DataSet &documento, const QString &coluna, const QString &separador,
                    const MercadoriasFrete &mercadorias)
{
    const QString before = documento.string(coluna);
    QString charged;
    for (int row = 0; row < mercadorias.fetchedRows(); ++row) {
        if (mercadorias.valueAt(row, "COBRAR_POR_VOLUME") != "T") continue;
        const QString line = QStringList{mercadorias.valueAt(row, "Descricao").toString(),
                                         "Qtd: " + amount(mercadorias, row, "Quantidade").toShortest(),
                                         "Vlr Unt: " + amount(mercadorias, row, "Valor_Unitario").toShortest()}
                                 .join(separador);
        if (!before.contains(line)) charged += line + u'\r';
    }
    if (!charged.isEmpty()) documento.set(coluna, charged + before);
}
