#include "pricing/CidadeNosCtrcs.h"

#include "app/BancosDasFiliais.h"
#include "app/DataModulo.h"
#include "base/message.h"

void CidadeNosCtrcs::Muda(const QString &local, const QString &coluna, const QVariant &chave, const QVariant &antes,
                          const DataRow &agora)
{
    if (antes == agora["COD_IBGE_CIDADE"]) return;
    // One that names the town of its own party is right, whatever the route says. Where that town wasn't known to be
    // served, the bill has that of the branch.
    const QString ponta = local == u"COLETA" ? "ORIGEM" : "DESTINO", cidade = "C.COD_IBGE_CIDADE_" + local;
    const QList<DataRow> ctrcs = Dados->IB_Frelvano.rows(
        "select C.CODIGO, C.COD_FILIAL from ROTA R join CTRC C on C.COD_ROTA = R.COD_ROTA "
        "left join CLIENTE P on P.COD_CLIENTE = C.COD_CLIENTE_" + ponta + " "
        "left join FILIAL F on F.COD_FILIAL = R.COD_FILIAL_" + ponta + " where R." + coluna + " = :chave "
        "and (" + cidade + " = :antes and P.ENDERECO_ENTREGA_CIDADE_IBGE is distinct from :antes or "
        + cidade + " = F.ENDERECO_CIDADE_IBGE and " + cidade + " <> :agora "
        "and P.ENDERECO_ENTREGA_CIDADE_IBGE = :agora) "
        "and (coalesce(C.CHAVE_ACESSO, '') = '' or C.RECUSA_SEFAZ = 'R') and C.DATA_IMPRESSAO is null "
        "and C.CANCELADO is distinct from 'T' "
        "and coalesce(C.CHAVE_ACESSO_CTE_COMPLEMENTADO, '') = '' and C.TIPO_CTRC is distinct from 'ANULAÇÃO'",
        {{"chave", chave}, {"antes", antes}, {"agora", agora["COD_IBGE_CIDADE"]}});
    for (const DataRow &ctrc : ctrcs)
        if (!TemBancoProprio(ctrc["COD_FILIAL"].toLongLong())) // there it may have gone out since
            m_ctrcs << Ctrc{ctrc["CODIGO"], ctrc["COD_FILIAL"], local, agora};
}

void CidadeNosCtrcs::Pergunta()
{
    if (!m_ctrcs.isEmpty()
        && !Message::confirm(QStringLiteral("Há %1 CTRC por transmitir com a cidade de antes.\r\n"
                                            "Deseja corrigi-la neles também?").arg(m_ctrcs.size())))
        m_ctrcs.clear();
}

void CidadeNosCtrcs::Corrige()
{
    for (const auto &[codigo, filial, local, cidade] : m_ctrcs)
        Dados->script.execute(QStringLiteral("update CTRC set COD_IBGE_CIDADE_%1 = :ibge, CIDADE_%1 = :cidade, "
                                             "UF_%1 = :uf where CODIGO = :ctrc and COD_FILIAL = :filial").arg(local),
                              {{"ibge", cidade["COD_IBGE_CIDADE"]}, {"cidade", cidade["CIDADE"]}, {"uf", cidade["UF"]},
                               {"ctrc", codigo}, {"filial", filial}});
}
