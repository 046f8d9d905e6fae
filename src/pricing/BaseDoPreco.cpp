#include "pricing/BaseDoPreco.h"

#include "app/DataModulo.h"
#include "base/message.h"
#include "pricing/CalculaImposto.h"
#include "pricing/RealizaCalculoTabela.h"

BaseDoPreco::BaseDoPreco(DocumentoDeFrete tipo, DataSet &documento, ComposicaoFrete &composicao,
                         MercadoriasFrete &mercadorias, const QString &valor, const QStringList &outras)
    : m_tipo(tipo), m_documento(documento), m_composicao(composicao), m_mercadorias(mercadorias), m_valor(valor),
      m_outras(outras)
{
}

CargaNaTabela BaseDoPreco::Carga() const
{
    return {.carga = {.valor = m_documento.money(m_valor),
                      .peso = m_documento.money("PESO"),
                      .cubado = m_documento.money("PESO_CUBADO")},
            .tabela = m_documento.value("COD_TABELA"),
            .rota = m_documento.value("COD_ROTA")};
}

bool BaseDoPreco::ConfirmaMercadorias(const std::function<bool()> &escolhe)
{
    MercadoriaPadrao();
    if (MercadoriasValem(m_mercadorias, Carga())) return true;
    Message::information("Confirme os tipos de mercadorias");
    return escolhe();
}

bool BaseDoPreco::Calcula(const DataSet &pagador)
{
    MercadoriaPadrao();
    m_composicao.clear();
    const auto &[carga, tabela, rota] = Carga();
    if (!TemRegras(tabela, rota)) {
        Esquece(); // the total that stands there has lost its components
        Message::information("Não existe regra para a tabela na rota escolhida");
        return false;
    }
    const auto charged = CalculaComposicaoFrete(tabela.toLongLong(), rota.toLongLong(), carga.valor,
                                                carga.PesoCobrado(), m_mercadorias, pagador.string("CNPJ"));
    if (!charged->aviso.isEmpty()) Message::warning(charged->aviso);
    m_composicao.copyRows(*charged);
    m_documento.set("VALOR_TOTAL", QVariant::fromValue(m_composicao.Soma()));
    return true;
}

void BaseDoPreco::Tributa(const DataSet &pagador, bool totalDigitado)
{
    Query rules(Dados->IB_Frelvano);
    CalculaImpostoNovo(rules, {.tipo = m_tipo,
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

// Without a breakdown everything is of the usual type, which changes no price.
void BaseDoPreco::MercadoriaPadrao()
{
    const auto &[carga, tabela, rota] = Carga();
    if (m_mercadorias.isEmpty()) {
        const DataRow usual = Dados->IB_Frelvano.row(
            "select COD_TIPO_MERCADORIA, DESCRICAO from TIPO_MERCADORIA where COD_TIPO_MERCADORIA = :tipo",
            {{"tipo", Dados->tbParametro_CTRC.value("COD_TIPO_MERCADORIA")}});
        if (usual.isEmpty()) return;
        m_mercadorias.append(
            {{"Descricao", usual["DESCRICAO"]}, {"COD_TIPO_MERCADORIA", usual["COD_TIPO_MERCADORIA"]}, {"Regra", "F"}});
        m_mercadorias.Confirma({.carga = {}, .tabela = tabela, .rota = rota});
    }
    m_mercadorias.Acompanha(carga);
}

void BaseDoPreco::Guarda()
{
    m_mercadorias.Confirma(Carga());
    m_guardado = Agora();
}

QStringList BaseDoPreco::Agora() const
{
    const auto &[carga, tabela, rota] = Carga(); // a zero that the save puts into an empty amount is no change
    QStringList figures{carga.valor.toShortest(), carga.peso.toShortest(), carga.cubado.toShortest(), tabela.toString(),
                        rota.toString()};
    for (const QString &column : m_outras) figures << m_documento.string(column);
    return figures;
}
