#include "pricing/Frete.h"

namespace {

using Type = Column::Type;

template <class Amount> Money sum(const DataSet &rows, Amount amount)
{
    Money total;
    for (int row = 0; row < rows.fetchedRows(); ++row) total += amount(row);
    return total;
}

Money amount(const DataSet &rows, int row, const QString &column)
{
    return rows.valueAt(row, column).value<Money>();
}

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
    : MemoryTable({{.name = "Descricao", .size = 80, .label = "Tipo de mercadoria"},
                   {.name = "Valor_Unitario", .type = Type::Money, .label = "Valor unitário"},
                   {.name = "Quantidade", .type = Type::Money, .label = "Qtd.", .displayFormat = "#,0.####"},
                   {.name = "Peso", .type = Type::Money, .label = "Peso"},
                   {.name = "PESO_CUBADO", .type = Type::Money, .label = "Peso cubado"},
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

bool MercadoriasFrete::ConfirmadasPara(CargaDoFrete carga, bool comVolumes) const
{
    if (!comVolumes) carga.volumes = m_carga.volumes;
    return m_carga == carga;
}

bool MercadoriasFrete::TemPrecoProprio() const
{
    for (int row = 0; row < fetchedRows(); ++row)
        if (valueAt(row, "Regra") == "T") return true;
    return false;
}

QStringList MercadoriasFrete::Figuras(const CargaDoFrete &carga) const
{
    QStringList figuras{carga.valor.toShortest(), carga.peso.toShortest(), carga.cubado.toShortest()};
    if (TemPrecoProprio()) figuras << carga.volumes.toShortest();
    for (int row = 0; row < fetchedRows(); ++row) {
        if (valueAt(row, "Regra") != "T") continue; // the others don't change the price
        for (const char *column :
             {"Valor_Unitario", "Peso", "PESO_CUBADO", "Quantidade", "COD_TIPO_MERCADORIA", "Relacao"})
            figuras << valueAt(row, column).toString();
    }
    return figuras;
}

void MercadoriasFrete::Acompanha(const CargaDoFrete &carga)
{
    const bool inteira = fetchedRows() == 1
                         && ConfirmadasPara({.valor = amount(*this, 0, "Valor_Unitario"),
                                             .peso = amount(*this, 0, "Peso"),
                                             .cubado = amount(*this, 0, "PESO_CUBADO"),
                                             .volumes = m_carga.volumes});
    if (!inteira || ConfirmadasPara(carga)) return;
    const Money contados = m_carga.volumes;
    m_carga = carga;
    m_carga.volumes = contados; // another number is for somebody to confirm
    first();
    edit();
    set("Valor_Unitario", QVariant::fromValue(carga.valor));
    set("Peso", QVariant::fromValue(carga.peso));
    set("PESO_CUBADO", QVariant::fromValue(carga.cubado));
    post();
}

void AnotaPorVolume(DataSet &documento, const QString &coluna, const QString &separador, const MercadoriasFrete &antes,
                    const MercadoriasFrete &agora)
{
    const auto line = [&](const MercadoriasFrete &goods, int row) {
        return QStringList{goods.valueAt(row, "Descricao").toString(),
                           "Qtd: " + amount(goods, row, "Quantidade").toShortest(),
                           "Vlr Unt: " + amount(goods, row, "Valor_Unitario").toShortest()}.join(separador);
    };
    const QString before = documento.string(coluna);
    QString typed = before, charged;
    for (int row = 0; row < antes.fetchedRows(); ++row)
        for (const QChar end : {u'\r', u'\n'}) typed.remove(line(antes, row) + end); // a memo ends its lines with \n
    for (int row = 0; row < agora.fetchedRows(); ++row)
        if (agora.valueAt(row, "COBRAR_POR_VOLUME") == "T") charged += line(agora, row) + u'\r';
    const QString remarks = charged + typed;
    if (remarks != before) documento.set(coluna, remarks);
}
