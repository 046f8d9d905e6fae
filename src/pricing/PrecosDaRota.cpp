#include "pricing/PrecosDaRota.h"

#include "app/DataModulo.h"
#include "base/anothercopy.h"

PrecosDaRota::PrecosDaRota(qint64 tabela, qint64 rota) : m_tabela(tabela)
{
    Query precos(Dados->IB_Frelvano);
    precos.select(R"(
        select P.* from (select first 1 1 as HA from TABELA_COMPOSICAO
                         where COD_TABELA = :tabela and COD_ROTA = :rota) R
        left join (select C.COD_TABELA_COMPOSICAO, C.COD_TIPO_MERCADORIA, C.DESCRICAO, T.DESCRICAO as TIPO, C.VALOR,
                          C.COBRAR_POR_VOLUME, C.PESO, C.NF, C.VARIAVEL, C.INICIO, C.FIM,
                          (select first 1 1 from TABELA_COMPOSICAO O
                           where O.COD_TABELA = :tabela and O.COD_ROTA = :rota
                             and O.COD_ITEM_CTRC in (C.COD_ITEM_CTRC, :peso)
                             and O.TIPO_MERCADORIA is distinct from 'T' and coalesce(O.FLAG, '') not in ('M', 'E'))
                          as DE_OUTRAS
                   from TABELA_COMPOSICAO C join TIPO_MERCADORIA T on T.COD_TIPO_MERCADORIA = C.COD_TIPO_MERCADORIA
                   where C.TIPO_MERCADORIA = 'T' and C.COD_TABELA = :tabela and C.COD_ROTA = :rota) P on R.HA = 1
        order by P.COD_TABELA_COMPOSICAO)")
        .parameter("tabela", tabela).parameter("rota", rota).parameter("peso", itemFretePeso).open();
    for (bool mais = m_existem = precos.first(); mais; mais = precos.next())
        if (!precos.isNull("COD_TIPO_MERCADORIA"))
            m_proprios.push_back({.tipo = precos.integer("COD_TIPO_MERCADORIA"),
                                  .regra = precos.string("DESCRICAO"),
                                  .mercadoria = precos.string("TIPO"),
                                  .valor = precos.money("VALOR"),
                                  .medida = precos.flag("PESO") ? u'P' : precos.flag("NF") ? u'V' : QChar(),
                                  .faixa = {precos.money("INICIO"), precos.money("FIM")},
                                  .porUnidade = precos.flag("COBRAR_POR_VOLUME") && !precos.flag("VARIAVEL"),
                                  .variavel = precos.flag("VARIAVEL"),
                                  .sozinho = precos.isNull("DE_OUTRAS")});
}

// A bill is priced by its payer's table, which its window doesn't show yet.
QString PrecosDaRota::Faltam(const QString &ou) const
{
    const QString tabela = Dados->IB_Frelvano.value("select DESCRICAO from TABELA where COD_TABELA = :tabela",
                                                    {{"tabela", m_tabela}}).toString();
    return "Não existe regra para a tabela na rota escolhida\r\n\r\nInclua a rota em " + tabela
           + " (Cadastro, Transporte, Tabelas), ou " + ou + inAnotherCopy;
}

bool PrecosDaRota::TabelaVazia() const
{
    return Dados->IB_Frelvano
        .value("select first 1 1 from TABELA_COMPOSICAO where COD_TABELA = :tabela", {{"tabela", m_tabela}})
        .isNull();
}

Relacao PrecosDaRota::RelacaoDe(qint64 tipo) const
{
    const auto algum = [&](auto condicao) {
        return std::ranges::any_of(m_proprios,
                                   [&](const Proprio &preco) { return preco.tipo == tipo && condicao(preco); });
    };
    const auto porUnidade = [](const Proprio &preco) { return preco.porUnidade; };
    QString letras;
    for (const QChar medida : {u'P', u'V'})
        if (algum([=](const Proprio &preco) { return preco.medida == medida; })) letras += medida;
    if (algum(porUnidade)) letras += letras.contains(u'V') || algum(std::not_fn(porUnidade)) ? u'N' : u'Q';
    if (algum([](const Proprio &preco) { return !preco.porUnidade && !preco.variavel; })) letras += u'F';
    return {letras};
}

bool PrecosDaRota::Dependem(qint64 tipo) const
{
    return !RelacaoDe(tipo) && std::ranges::any_of(m_proprios, &Proprio::sozinho);
}

// Of the current row. Where several are charged, the one by which the goods were chosen.
Money PrecosDaRota::PrecoDeCada(const MercadoriasFrete &mercadorias) const
{
    const Money atual = mercadorias.money("Valor_Unitario");
    const CargaDoFrete parte{.peso = mercadorias.money("Peso"), .cubado = mercadorias.money("PESO_CUBADO")};
    std::optional<Money> outro;
    for (const Proprio &preco : m_proprios) {
        const Money medida = preco.medida == u'P' ? parte.PesoCobrado() : mercadorias.money("Quantidade");
        if (preco.tipo != mercadorias.integer("COD_TIPO_MERCADORIA") || !preco.faixa.Contem(medida)) continue;
        if (preco.valor == atual) return atual;
        if (!outro) outro = preco.valor;
    }
    return outro.value_or(atual);
}

// Somebody has to count them where the document doesn't, and to say whether a fixed price that isn't marked as one by
// volumes is for each of them.
void PrecosDaRota::CobraInteiras(MercadoriasFrete &mercadorias) const
{
    if (!mercadorias.TemPrecoProprio() || !mercadorias.Inteiras()) return;
    const Relacao antes = mercadorias.RelacaoDe(0), agora = RelacaoDe(mercadorias.integer("COD_TIPO_MERCADORIA"));
    const bool contadas = antes.PorVolume() || mercadorias.Confirmada().volumes > 0;
    if (agora != antes && (agora.Fixo() || (agora.PorVolume() && !contadas))) return;
    QVariantMap colunas{{"Relacao", agora ? agora.letras : "V"}};
    if (agora != antes && !agora.PorVolume()) colunas["Quantidade"] = 1;
    mercadorias.Muda(colunas);
}

QString PrecosDaRota::Cobra(MercadoriasFrete &mercadorias, const CargaDoFrete &carga) const
{
    const int marcada = mercadorias.row();
    mercadorias.Acompanha(carga);
    CobraInteiras(mercadorias);
    for (bool mais = mercadorias.first(); mais; mais = mercadorias.next()) {
        const Relacao antes = mercadorias.RelacaoDe(mercadorias.row());
        const Relacao agora = RelacaoDe(mercadorias.integer("COD_TIPO_MERCADORIA"));
        const bool especial = mercadorias.flag("Regra");
        if (agora ? agora != antes : especial && antes.PeloPreco())
            return "Nesta tabela e rota, " + mercadorias.string("Descricao") + (agora ? "" : " não")
                   + " tem preço próprio.\r\nConfirme os tipos de mercadorias";
        CargaDoFrete confirmada = mercadorias.Confirmada();
        if (!agora.PorVolume() && !agora.Fixo()) confirmada.volumes = carga.volumes; // they don't count
        if (especial && confirmada != carga)
            return "O valor, o peso ou os volumes da carga mudaram.\r\nConfirme os tipos de mercadorias";
        if (!especial || !agora.PeloPreco()) continue;
        mercadorias.edit();
        mercadorias.set("Valor_Unitario", QVariant::fromValue(PrecoDeCada(mercadorias)));
        mercadorias.post();
    }
    mercadorias.moveTo(marcada);
    return {};
}
