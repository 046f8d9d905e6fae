#include "pricing/BaseDoPreco.h"

#include "app/DataModulo.h"
#include "base/message.h"
#include "pricing/CalculaImposto.h"
#include "pricing/RealizaCalculoTabela.h"

BaseDoPreco::BaseDoPreco(DocumentoDeFrete tipo, DataSet &documento, ComposicaoFrete &composicao,
                         MercadoriasFrete &mercadorias, const QString &valor, const QString &volumes,
                         const QStringList &outras)
    : m_tipo(tipo), m_documento(documento), m_composicao(composicao), m_mercadorias(mercadorias), m_valor(valor),
      m_volumes(volumes), m_outras(outras)
{
    connect(&documento, &DataSet::valueChanged, this, [this](const QString &column) {
        if (QStringList{m_valor, m_volumes, "PESO", "PESO_CUBADO"}.contains(column)) m_mercadorias.Acompanha(Carga());
    });
}

// A zero that the save puts into an empty amount is no change.
CargaDoFrete BaseDoPreco::Carga() const
{
    return {.valor = m_documento.money(m_valor),
            .peso = m_documento.money("PESO"),
            .cubado = m_documento.money("PESO_CUBADO"),
            .volumes = m_documento.money(m_volumes)};
}

bool BaseDoPreco::ConfirmaMercadorias(const std::function<bool()> &escolhe)
{
    m_precos = PrecosDaRota(m_documento.integer("COD_TABELA"), m_documento.integer("COD_ROTA"));
    if (m_mercadorias.Presumidas()) m_mercadorias.clear(); // by another table they may not be
    const bool faltam = m_mercadorias.isEmpty()
                        && m_precos.Dependem(Dados->tbParametro_CTRC.integer("COD_TIPO_MERCADORIA"));
    if (!faltam) MercadoriaPadrao();
    const QString duvida = faltam ? "Nesta tabela e rota, o frete depende das mercadorias.\r\n"
                                    "Confirme os tipos de mercadorias"
                                  : m_precos.Cobra(m_mercadorias, Carga());
    if (duvida.isEmpty()) return true;
    Message::information(duvida);
    return escolhe();
}

bool BaseDoPreco::Calcula(const DataSet &pagador)
{
    MercadoriaPadrao();
    m_composicao.clear();
    if (!m_precos.Existem()) {
        Esquece(); // the total that stands there has lost its components
        Message::information(m_precos.Faltam("escolha outra tabela.\r\nDepois, use Calcular."));
        return false;
    }
    const CargaDoFrete carga = Carga();
    const auto itens = CalculaComposicaoFrete(m_documento.integer("COD_TABELA"), m_documento.integer("COD_ROTA"),
                                              carga.valor, carga.PesoCobrado(), m_mercadorias, pagador.string("CNPJ"));
    itens->Avisa(carga);
    m_composicao.copyRows(*itens);
    m_documento.set("VALOR_TOTAL", QVariant::fromValue(m_composicao.Soma()));
    return true;
}

void BaseDoPreco::Tributa(const DataSet &pagador, bool totalDigitado)
{
    Query regras(Dados->IB_Frelvano);
    CalculaImpostoNovo(regras, {.tipo = m_tipo,
                                .documento = m_documento,
                                .composicao = m_composicao,
                                .rota = m_documento.integer("COD_ROTA"),
                                .tabela = m_documento.value("COD_TABELA"),
                                .tomador = Tomador::De(pagador),
                                .cifFob = m_documento.string("CIF_FOB"),
                                .cnpj = pagador.string("CNPJ"),
                                .totalDigitado = totalDigitado});
    Guarda();
}

void BaseDoPreco::TiraPreco()
{
    m_composicao.clear();
    for (const char *column : {"VALOR_TOTAL", "BASE_CALCULO", "ALIQUOTA", "VALOR_ICMS", "IMPOSTO_TEXTO_IMPRESSAO"})
        m_documento.set(column, {});
    Esquece();
}

// Without a breakdown everything is of the usual type, and goes by the prices that the table has for that: some
// carriers have so much for each volume of whatever it is.
void BaseDoPreco::MercadoriaPadrao()
{
    if (!m_mercadorias.isEmpty()) return;
    const DataRow usual = Dados->IB_Frelvano.row(
        "select COD_TIPO_MERCADORIA, DESCRICAO from TIPO_MERCADORIA where COD_TIPO_MERCADORIA = :tipo",
        {{"tipo", Dados->tbParametro_CTRC.value("COD_TIPO_MERCADORIA")}});
    if (usual.isEmpty()) return;
    const CargaDoFrete carga = Carga();
    const bool priced(m_precos.RelacaoDe(usual["COD_TIPO_MERCADORIA"].toLongLong()));
    m_mercadorias.append({{"Descricao", usual["DESCRICAO"]},
                          {"COD_TIPO_MERCADORIA", usual["COD_TIPO_MERCADORIA"]},
                          {"Valor_Unitario", QVariant::fromValue(carga.valor)},
                          {"Quantidade", 1},
                          {"Peso", QVariant::fromValue(carga.peso)},
                          {"PESO_CUBADO", QVariant::fromValue(carga.cubado)},
                          {"Relacao", priced ? "V" : ""}, // until `Cobra` has looked at the prices
                          {"Regra", priced ? "T" : "F"},
                          {"Presumida", "T"}});
    m_mercadorias.Confirma(carga);
}

bool BaseDoPreco::FaltaPreco() const
{
    const CargaDoFrete carga = Carga();
    return m_documento.money("VALOR_TOTAL").isZero() && carga.valor > 0 && carga.peso > 0 && Mudou();
}

bool BaseDoPreco::HaPrecos() const
{
    return m_documento.isNull("COD_ROTA")
           || !Dados->IB_Frelvano
                   .value("select first 1 1 from TABELA_COMPOSICAO where COD_TABELA = :tabela or COD_ROTA = :rota",
                          {{"tabela", m_documento.value("COD_TABELA")}, {"rota", m_documento.value("COD_ROTA")}})
                   .isNull();
}

void BaseDoPreco::Guarda()
{
    m_mercadorias.Confirma(Carga());
    m_figuras = Figuras();
}

QStringList BaseDoPreco::Figuras() const
{
    QStringList figuras = m_mercadorias.Figuras(Carga());
    for (const QString &column : m_outras) figuras << m_documento.string(column);
    return figuras;
}
