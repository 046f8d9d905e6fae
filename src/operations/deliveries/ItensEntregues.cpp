#include "operations/deliveries/ItensEntregues.h"

#include "base/clock.h"

void CarimbaCadastro(DataSet &linha)
{
    linha.set("COD_USUARIO", Dados->qrUsuario.value("COD_USUARIO"));
    linha.set("DATA_CAD", Clock::today());
    linha.set("HORA_CAD", Clock::now().time());
}

bool JaEntregue(DateEdit &dia)
{
    return dia.date() <= Clock::today() || dia.refuse("A data da entrega não pode ser maior que a data de hoje");
}

ItensEntregues::ItensEntregues(Formulario &tela, const CtrcDaCarga &ctrc)
    : m_tela(tela), m_ctrc(ctrc), m_item(&tela, "qrItemEntregue")
{
    m_item.select("SELECT * FROM ENTREGAS_ENTREGUES_ITENS WHERE COD_CTRC = :ctrc AND COD_FILIAL_CTRC = :filial")
        .key("COD_CTRC")
        .key("COD_FILIAL_CTRC")
        .editable();
}

void ItensEntregues::Entrega(const DataSet &confirmacao, const QString &nomeDaTela)
{
    const QVariant number = confirmacao.value("COD_ENTREGA_ENTREGUES"), branch = confirmacao.value("COD_FILIAL");
    Carga::Abre(m_item, {{"ctrc", {}}, {"filial", {}}}).insert(); // opened without rows, only to insert
    m_item.set("COD_CTRC", m_ctrc.value("CODIGO"));
    m_item.set("COD_FILIAL_CTRC", m_ctrc.value("COD_FILIAL"));
    m_item.set("COD_ENTREGA_ENTREGUES", number);
    m_item.set("COD_FILIAL_ENTREGA_ENTREGUES", branch);
    CarimbaCadastro(m_item);
    m_tela.descricao_auditoria = "Realizou a entrega do CTRC " + m_ctrc.string("CODIGO") + " na tela de " + nomeDaTela;
    m_tela.PostaComAuditoria(m_item);
    Marca(Clock::today(), number, branch);
}

void ItensEntregues::Desfaz()
{
    if (!Carga::Abre(m_item, m_ctrc.Chave()).first()) return;
    m_tela.descricao_auditoria = "Removeu o CTRC " + m_ctrc.string("CODIGO") + " do controle de entregas Nº "
                                 + m_item.string("COD_ENTREGA_ENTREGUES");
    m_tela.ExcluiComAuditoria(m_item);
    Marca({}, {}, {});
}

void ItensEntregues::Marca(const QVariant &dia, const QVariant &confirmacao, const QVariant &filial)
{
    QVariantMap values = m_ctrc.Chave();
    values.insert({{"dia", dia}, {"entrega", confirmacao}, {"filialEntrega", filial}});
    Dados->script.execute("update CTRC set DATA_ENTREGA = :dia, COD_ENTREGAS_ENTREGUES = :entrega, "
                          "COD_FILIAL_ENTREGAS_ENTREGUES = :filialEntrega "
                          "where CODIGO = :ctrc and COD_FILIAL = :filial",
                          values);
}
