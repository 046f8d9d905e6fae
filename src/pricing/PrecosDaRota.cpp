#include "pricing/PrecosDaRota.h"

#include "app/DataModulo.h"

PrecosDaRota::PrecosDaRota(qint64 tabela, qint64 rota) : m_tabela(tabela)
{
    Query precos(Dados->IB_Frelvano);
    precos.select(R"(
        select P.* from (select first 1 1 as HA from TABELA_COMPOSICAO
                         where COD_TABELA = :tabela and COD_ROTA = :rota) R
        left join (select C.COD_TABELA_COMPOSICAO, C.COD_TIPO_MERCADORIA, C.DESCRICAO, T.DESCRICAO as TIPO, C.VALOR,
                          C.COBRAR_POR_VOLUME, C.PESO, C.NF, C.VARIAVEL
                   from TABELA_COMPOSICAO C join TIPO_MERCADORIA T on T.COD_TIPO_MERCADORIA = C.COD_TIPO_MERCADORIA
                   where C.TIPO_MERCADORIA = 'T' and C.COD_TABELA = :tabela and C.COD_ROTA = :rota) P on R.HA = 1
        order by P.COD_TABELA_COMPOSICAO)")
        .parameter("tabela", tabela).parameter("rota", rota).open();
    for (bool mais = m_existem = precos.first(); mais; mais = precos.next())
        if (!precos.isNull("COD_TIPO_MERCADORIA"))
            m_proprios.push_back({.tipo = precos.integer("COD_TIPO_MERCADORIA"),
                                  .regra = precos.string("DESCRICAO"),
                                  .mercadoria = precos.string("TIPO"),
                                  .valor = precos.money("VALOR"),
                                  .relacao = precos.flag("PESO") ? "P" : precos.flag("NF") ? "V" : "",
                                  .porUnidade = precos.flag("COBRAR_POR_VOLUME") && !precos.flag("VARIAVEL"),
                                  .variavel = precos.flag("VARIAVEL")});
}

// A bill is priced by its payer's table, which its window doesn't show yet.
QString PrecosDaRota::Faltam() const
{
    const QString tabela = Dados->IB_Frelvano.value("select DESCRICAO from TABELA where COD_TABELA = :tabela",
                                                    {{"tabela", m_tabela}}).toString();
    return "Não existe regra para a tabela na rota escolhida\r\n\r\nInclua a rota em " + tabela
           + " (Cadastro, Transporte, Tabelas), ou dê outra tabela a quem paga.";
}

template <class Condicao> bool PrecosDaRota::Algum(qint64 tipo, Condicao condicao) const
{
    return std::ranges::any_of(m_proprios,
                               [&](const Proprio &preco) { return preco.tipo == tipo && condicao(preco); });
}

bool PrecosDaRota::Tem(qint64 tipo) const
{
    return Algum(tipo, [](const Proprio &) { return true; });
}

bool PrecosDaRota::Cobra(qint64 tipo, const QString &relacao) const
{
    return Algum(tipo, [&](const Proprio &preco) { return preco.relacao == relacao; });
}

bool PrecosDaRota::PorVolume(qint64 tipo) const
{
    return Algum(tipo, [](const Proprio &preco) { return preco.porUnidade; });
}

bool PrecosDaRota::SoPorVolume(qint64 tipo) const
{
    return PorVolume(tipo) && !Cobra(tipo, "V")
           && !Algum(tipo, [](const Proprio &preco) { return !preco.porUnidade; });
}

bool PrecosDaRota::Fixo(qint64 tipo) const
{
    return Algum(tipo, [](const Proprio &preco) { return !preco.porUnidade && !preco.variavel; });
}

// What was asked for a line isn't the same where each volume has its price (Q), where the goods' value counts as well
// (N), and where a fixed one may be for them all (F). The first by itself has no letter, unless it was passed over.
QString PrecosDaRota::Relacao(qint64 tipo, bool especial) const
{
    QString todas;
    for (const QString letra : {"P", "V"})
        if (Cobra(tipo, letra)) todas += letra;
    if (PorVolume(tipo)) todas += SoPorVolume(tipo) ? u'Q' : u'N';
    else if (Fixo(tipo)) todas += u'F';
    return especial && todas == u"Q" ? QString() : todas;
}

bool PrecosDaRota::Confirmado(qint64 tipo, const QString &relacao, bool especial) const
{
    return !Tem(tipo) || Relacao(tipo, especial) == relacao;
}

QString PrecosDaRota::Duvida(const MercadoriasFrete &mercadorias, const CargaDoFrete &carga) const
{
    for (int linha = 0; linha < mercadorias.fetchedRows(); ++linha) {
        const qint64 tipo = mercadorias.valueAt(linha, "COD_TIPO_MERCADORIA").toLongLong();
        const bool especial = mercadorias.valueAt(linha, "Regra") == "T";
        const QString relacao = mercadorias.valueAt(linha, "Relacao").toString();
        const bool semPreco = especial && relacao.isEmpty() && !Tem(tipo); // its value is still the price of a unit
        if (semPreco || !Confirmado(tipo, relacao, especial))
            return "Nesta tabela e rota, " + mercadorias.valueAt(linha, "Descricao").toString()
                   + (semPreco ? " não" : "") + " tem preço próprio.\r\nConfirme os tipos de mercadorias";
        // One that stands for several volumes is a price for them all.
        const bool contadas =
            mercadorias.valueAt(linha, "Quantidade").value<Money>() != 1 || mercadorias.Confirmada().volumes <= 1;
        if (especial && Tem(tipo)
            && !mercadorias.ConfirmadasPara(carga, PorVolume(tipo) || (contadas && Fixo(tipo))))
            return "O valor, o peso ou os volumes da carga mudaram.\r\nConfirme os tipos de mercadorias";
    }
    return {};
}
