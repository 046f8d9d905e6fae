#include "pricing/CidadeNosCtrcs.h"

#include "app/BancosDasFiliais.h"
#include "app/DataModulo.h"
#include "base/clock.h"
#include "base/message.h"

namespace {

// The ends of drafts whose town is ("=") or isn't ("<>") the one that the registers propose by now. Older drafts get a
// new date first.
QList<DataRow> rascunhos(const QString &compara)
{
    return Dados->IB_Frelvano.rows(
        "select C.CODIGO, C.COD_FILIAL, L.PONTA, L.IBGE, L.CIDADE, L.UF from CTRC C "
        "left join CLIENTE R on R.COD_CLIENTE = C.COD_CLIENTE_ORIGEM "
        "left join CLIENTE D on D.COD_CLIENTE = C.COD_CLIENTE_DESTINO "
        "left join CLIENTE O on O.COD_CLIENTE = C.COD_CONSIGNATARIO "
        "left join TRANSPORTADORES T on T.COD_TRANSPORTADOR = C.COD_REDESPACHO "
        "and T.COD_FILIAL = C.COD_FILIAL_REDESPACHO "
        "left join LOCAL_DA_ROTA(C.COD_ROTA, C.TIPO_SERVICO, C.TOMADOR_SERVICO, R.ENDERECO_ENTREGA_CIDADE_IBGE, "
        "D.ENDERECO_ENTREGA_CIDADE_IBGE, T.ENDERECO_CIDADE_IBGE, O.ENDERECO_ENTREGA_CIDADE_IBGE, "
        "C.COD_CLIENTE_ORIGEM = C.COD_CLIENTE_DESTINO) L on 1 = 1 "
        "where C.DATA_EMISSAO > :desde and (coalesce(C.CHAVE_ACESSO, '') = '' or C.RECUSA_SEFAZ = 'R') "
        "and C.DATA_IMPRESSAO is null and C.CANCELADO is distinct from 'T' "
        "and coalesce(C.CHAVE_ACESSO_CTE_COMPLEMENTADO, '') = '' and C.TIPO_CTRC is distinct from 'ANULAÇÃO' "
        "and iif(L.PONTA = 'COLETA', C.COD_IBGE_CIDADE_COLETA, C.COD_IBGE_CIDADE_ENTREGA) " + compara + " L.IBGE",
        {{"desde", Clock::today().addMonths(-1)}});
}

} // namespace

bool GravaComCidadesDosCtrcs(const std::function<bool()> &grava)
{
    const QList<DataRow> antes = rascunhos("=");
    if (!grava()) return false;
    QList<DataRow> mudou = antes.isEmpty() ? antes : rascunhos("<>");
    mudou.removeIf([&antes](const DataRow &ctrc) {
        const auto ele = [&ctrc](const DataRow &outro) {
            return std::ranges::all_of(std::array{"CODIGO", "COD_FILIAL", "PONTA"},
                                       [&](const char *coluna) { return ctrc[coluna] == outro[coluna]; });
        };
        return std::ranges::none_of(antes, ele) // typed
               || TemBancoProprio(ctrc["COD_FILIAL"].toLongLong()); // there it may have gone out since
    });
    if (mudou.isEmpty()
        || !Message::confirm(QStringLiteral("Há %1 CTRC por transmitir com a cidade de antes.\r\n"
                                            "Deseja corrigi-la neles também?").arg(mudou.size())))
        return true;
    QStringList abertos;
    for (const DataRow &ctrc : std::as_const(mudou))
        try {
            Dados->script.execute(QStringLiteral("update CTRC set COD_IBGE_CIDADE_%1 = :ibge, CIDADE_%1 = :cidade, "
                                                 "UF_%1 = :uf where CODIGO = :ctrc and COD_FILIAL = :filial")
                                      .arg(ctrc["PONTA"].toString()),
                                  {{"ibge", ctrc["IBGE"]}, {"cidade", ctrc["CIDADE"]}, {"uf", ctrc["UF"]},
                                   {"ctrc", ctrc["CODIGO"]}, {"filial", ctrc["COD_FILIAL"]}});
        } catch (const DatabaseError &erro) {
            if (!erro.isLocked()) throw;
            abertos << ctrc["CODIGO"].toString();
        }
    if (!abertos.isEmpty())
        Message::warning("Outro usuário está alterando estes CTRC: corrija a cidade também neles.\r\n"
                         + abertos.join(", "));
    return true;
}
