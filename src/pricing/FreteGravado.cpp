#include "pricing/FreteGravado.h"

#include "app/DataModulo.h"
#include "base/message.h"

const ColunasDoFrete colunasDaComposicao{
    {"COD_ITEM_CTRC", "COD_ITEM_CTRC"}, {"DESCRICAO", "DESCRICAO"}, {"VALOR", "VALOR"}};
const ColunasDoFrete colunasDasMercadorias{
    {"TIPO_MERCADORIA", "Descricao"}, {"VALOR_UNITARIO", "Valor_Unitario"},
    {"QUANTIDADE", "Quantidade"},     {"PESO", "Peso"},
    {"PESO_CUBADO", "PESO_CUBADO"},   {"POSSUI_REGRA", "Regra"},
    {"RELACAO", "Relacao"},           {"COD_TIPO_MERCADORIA", "COD_TIPO_MERCADORIA"}};

QString ComoNaMemoria(const ColunasDoFrete &colunas)
{
    QStringList all;
    for (const auto &[stored, inMemory] : colunas) all << stored + " as " + inMemory;
    return all.join(", ");
}

FreteGravado::FreteGravado(QObject *janela, const Tabelas &tabelas)
    : m_tabelas(tabelas), m_composicao(Dados->IB_Frelvano, janela), m_mercadorias(Dados->IB_Frelvano, janela)
{
    m_composicao.select("select * from " + tabelas.composicao + DoDocumento()).editable();
    m_mercadorias.select("select * from " + tabelas.mercadorias + DoDocumento()).editable();
}

QString FreteGravado::DoDocumento() const
{
    return " where " + m_tabelas.numero + " = :numero and COD_FILIAL = :filial";
}

void FreteGravado::Le(const DataSet &documento, ComposicaoFrete &composicao, MercadoriasFrete &mercadorias) const
{
    Le(documento, m_tabelas.composicao, m_tabelas.item, colunasDaComposicao, composicao);
    Le(documento, m_tabelas.mercadorias, "COD", colunasDasMercadorias, mercadorias);
}

void FreteGravado::Le(const DataSet &documento, const QString &tabela, const QString &ordem,
                      const ColunasDoFrete &colunas, MemoryTable &linhas) const
{
    linhas.clear();
    if (documento.state() == DataState::Insert) return;
    Query gravadas(Dados->IB_Frelvano);
    gravadas.select("select " + ComoNaMemoria(colunas) + " from " + tabela + DoDocumento() + " order by " + ordem)
        .parameter("numero", documento.value(m_tabelas.numero))
        .parameter("filial", documento.value("COD_FILIAL"))
        .open();
    linhas.copyRows(gravadas);
}

void FreteGravado::Grava(const DataSet &documento, const ComposicaoFrete &composicao,
                         const MercadoriasFrete &mercadorias)
{
    Grava(documento, m_mercadorias, "COD", colunasDasMercadorias, mercadorias);
    Grava(documento, m_composicao, m_tabelas.item, colunasDaComposicao, composicao);
}

void FreteGravado::Grava(const DataSet &documento, Query &gravadas, const QString &ordem, const ColunasDoFrete &colunas,
                         const DataSet &linhas)
{
    const QVariant numero = documento.value(m_tabelas.numero), filial = documento.value("COD_FILIAL");
    Dados->script.execute("delete from " + gravadas.table() + DoDocumento(), {{"numero", numero}, {"filial", filial}});
    gravadas.parameter("numero", numero).parameter("filial", filial).reopen();
    for (int row = 0; row < linhas.fetchedRows(); ++row) {
        gravadas.insert();
        gravadas.set(ordem, row + 1);
        gravadas.set(m_tabelas.numero, numero);
        gravadas.set("COD_FILIAL", filial);
        for (const auto &[stored, inMemory] : colunas) gravadas.set(stored, linhas.valueAt(row, inMemory));
        gravadas.post();
    }
}

void AvisaOutroNumero(const QString &documento, const QString &proposto, const QString &gravado)
{
    if (gravado != proposto)
        Message::information("O número " + proposto + " foi usado por outro usuário.\r\n" + documento
                             + " foi salva com o número " + gravado + u'.');
}
