#include "pricing/PrecosAlterados.h"

#include "app/DataModulo.h"
#include "data/catalog.h"
#include "data/format.h"

void PrecosAlterados::Anota(const DataSet &regra, const QString &rota, std::optional<Money> antes,
                            std::optional<Money> agora)
{
    if (antes == agora) return;
    const auto text = [](std::optional<Money> price) {
        return price ? Format::number(QVariant::fromValue(*price), "#,0.00##") : QString();
    };
    QString rule = rota + ", " + regra.string("DESCRICAO");
    if (!regra.money("INICIO").isZero()) rule += " a partir de " + regra.money("INICIO").toText();
    m_precos << Registros::Detalhe{rule, text(antes), text(agora)};
}

void PrecosAlterados::Grava(const QString &acao, const QVariant &tabela, const QString &comentario) const
{
    if (m_precos.isEmpty()) return;
    const QString name = "TABELA_COMPOSICAO";
    Registros::GravaAuditoria({acao, name, Catalog::describe(Dados->IB_Frelvano, name), tabela.toString(), comentario},
                              m_precos);
}
