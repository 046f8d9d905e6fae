#include "pricing/Frete.h"

#include "base/message.h"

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

// The remarks without what they say of these goods, with whatever figures.
QString semPorVolume(QString remarks, const MercadoriasFrete &goods, const QString &separator)
{
    for (int row = 0; row < goods.fetchedRows(); ++row) {
        const QString name = goods.valueAt(row, "Descricao").toString();
        remarks.remove(QRegularExpression("(?<![^\\r\\n])" + QRegularExpression::escape(name + separator)
                                          + "Qtd: [0-9.]+" + QRegularExpression::escape(separator)
                                          + "Vlr Unt: [0-9.]+[\\r\\n]"));
    }
    return remarks;
}

} // namespace

Money ParteDe(Money valor, Money quantas)
{
    if (quantas <= 0) return valor;
    const Money cada = valor / quantas;
    return cada * quantas > valor ? cada - Money::fromParts(1) : cada;
}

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

void ComposicaoFrete::Avisa(const CargaDoFrete &carga) const
{
    if (!semFaixa.isEmpty())
        Message::warning(semFaixa + "\r\nSe a tabela mudar, use Calcular: só salvar mantém este total.");
    if (porPeso && carga.PesoCobrado() < carga.peso) // who measures each cargo expects the greater of the two
        Message::warning(QStringLiteral("O frete é cobrado pelo peso cubado, de %1 kg, e a carga pesa %2 kg.\r\n"
                                        "Para cobrá-lo pelo peso, apague o peso cubado.")
                             .arg(carga.PesoCobrado().toText(), carga.peso.toText()));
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
                   {.name = "Presumida", .size = 1, .flag = true}},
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

Money MercadoriasFrete::Contadas() const
{
    return sum(*this, [this](int row) {
        return RelacaoDe(row).PorVolume() ? amount(*this, row, "Quantidade") : Money();
    });
}

bool MercadoriasFrete::TemPrecoProprio() const
{
    for (int row = 0; row < fetchedRows(); ++row)
        if (valueAt(row, "Regra") == "T") return true;
    return false;
}

// Documents of before have no letter for a price by the volume alone.
Relacao MercadoriasFrete::RelacaoDe(int linha) const
{
    const QString letras = valueAt(linha, "Relacao").toString();
    return {letras.isEmpty() && valueAt(linha, "Regra") == "T" ? "Q" : letras};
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

QVariantMap MercadoriasFrete::Todas(const CargaDoFrete &carga) const
{
    const Relacao relacao = flag("Regra") ? RelacaoDe(row()) : Relacao();
    Money quantas = money("Quantidade"), valor = money("Valor_Unitario");
    const bool contadas = relacao.Fixo() ? quantas > 1 || m_cada : relacao.PorVolume();
    if (contadas && carga.volumes > 0) quantas = carga.volumes; // not every document tells them
    if (!relacao.PeloPreco()) valor = ParteDe(carga.valor, quantas);
    return {{"Quantidade", QVariant::fromValue(quantas)},
            {"Valor_Unitario", QVariant::fromValue(valor)},
            {"Peso", QVariant::fromValue(carga.peso)},
            {"PESO_CUBADO", QVariant::fromValue(carga.cubado)}};
}

bool MercadoriasFrete::Inteiras()
{
    return fetchedRows() == 1 && first()
           && std::ranges::all_of(Todas(m_carga).asKeyValueRange(), [this](const auto &figura) {
                  return money(figura.first) == figura.second.template value<Money>();
              });
}

void MercadoriasFrete::Acompanha(CargaDoFrete carga)
{
    // Backspace has emptied the number, or its nota was taken out: another one is about to follow.
    if (carga.volumes.isZero()) carga.volumes = m_carga.volumes;
    if (m_carga == carga || !Inteiras()) return;
    // The price of one piece may be that of all, and some were counted before the document told their number. Then
    // another one isn't taken over, and as the goods were confirmed for the former, they are asked for again.
    const Money quantas = money("Quantidade");
    m_cada = m_cada || quantas > 1;
    const bool incerto = m_cada ? m_carga.volumes.isZero() : RelacaoDe(0).Fixo() && m_carga.volumes <= 1;
    if (incerto && carga.volumes > 0 && carga.volumes != quantas) carga.volumes = m_carga.volumes;
    m_carga = carga;
    Muda({});
}

void MercadoriasFrete::Muda(const QVariantMap &colunas)
{
    const auto poe = [this](const QVariantMap &values) {
        for (const auto &[column, value] : values.asKeyValueRange()) set(column, value);
    };
    first();
    edit();
    poe(colunas);
    poe(Todas(m_carga));
    post();
}

void AnotaPorVolume(DataSet &documento, const QString &coluna, const QString &separador, const MercadoriasFrete &antes,
                    const MercadoriasFrete &agora)
{
    const QString before = documento.string(coluna);
    QString charged;
    for (int row = 0; row < agora.fetchedRows(); ++row)
        if (agora.valueAt(row, "Regra") == "T" && agora.RelacaoDe(row).PorVolume())
            charged += QStringList{agora.valueAt(row, "Descricao").toString(),
                                   "Qtd: " + amount(agora, row, "Quantidade").toShortest(),
                                   "Vlr Unt: " + amount(agora, row, "Valor_Unitario").toShortest()}.join(separador)
                       + u'\r';
    const QString remarks = charged + semPorVolume(before, antes, separador);
    if (remarks != before) documento.set(coluna, remarks);
}

void CorrigePorVolume(DataSet &documento, const QString &coluna, const QString &separador,
                      const MercadoriasFrete &mercadorias)
{
    const QString remarks = documento.string(coluna);
    if (semPorVolume(remarks, mercadorias, separador) != remarks)
        AnotaPorVolume(documento, coluna, separador, mercadorias, mercadorias);
}
