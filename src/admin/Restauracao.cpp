#include "admin/Restauracao.h"

#include "app/DataModulo.h"
#include "base/message.h"
#include "finance/invoices/Duplicata.h"

namespace {

// A database numbers its transactions upwards, and a restored one begins anew. The auxiliary one remembers the number
// of the last start; stations that start together may write it in another order.
bool FoiRestaurado()
{
    constexpr qint64 juntas = 1000;
    const qint64 agora = Dados->IB_Frelvano.value("select current_transaction from RDB$DATABASE").toLongLong();
    const auto soma = [](qint64 parcela) {
        return Dados->IB_ConexaoAuxiliar
            .value(QStringLiteral("select gen_id(ULTIMA_TRANSACAO, %1) from RDB$DATABASE").arg(parcela))
            .toLongLong();
    };
    const qint64 antes = soma(0);
    soma(agora - antes);
    return antes > agora + juntas;
}

// The highest number that the audit trail knows since the day of the last bill, but for what was deleted. 0: it is
// here.
qint64 UltimoPerdido(const QString &tabela, const QString &numero)
{
    const QVariant desde = Dados->IB_Frelvano.value(
        "select minvalue(coalesce(max(DATA_EMISSAO), date '0001-01-01'), current_date) from CTRC");
    const qint64 ultimo =
        Dados->IB_ConexaoAuxiliar
            .value("select max(cast(CHAVE_TABELA as bigint)) from AUDITORIA A "
                   "where DATA >= :desde and TABELA = :tabela and CHAVE_TABELA similar to '[0-9]{1,9}' "
                   "and not exists (select * from AUDITORIA where DATA >= :desde and ACAO = 'DELETE' "
                   "and TABELA = A.TABELA and CHAVE_TABELA = A.CHAVE_TABELA)",
                   {{"desde", desde}, {"tabela", tabela}})
            .toLongLong();
    const QString existe = QStringLiteral("select 1 from %1 where %2 = :ultimo").arg(tabela, numero);
    return Dados->IB_Frelvano.value(existe, {{"ultimo", ultimo}}).isNull() ? ultimo : 0;
}

} // namespace

void AvisaSeFoiRestaurado()
{
    if (!FoiRestaurado()) return;
    const qint64 ctrc = UltimoPerdido("CTRC", "CODIGO"), duplicata = UltimoPerdido("DUPLICATA", "COD_DUPLICATA");
    if (ctrc == 0 && duplicata == 0) return;
    if (duplicata > 0) Duplicatas::NuncaMais(duplicata);
    QStringList perdidos;
    if (ctrc > 0) perdidos << QStringLiteral("o CTRC %1").arg(ctrc);
    if (duplicata > 0) perdidos << QStringLiteral("a duplicata %1").arg(duplicata);
    Message::warning("O banco de dados foi restaurado de uma cópia de segurança. O que foi feito depois dela não está "
                     "mais nele, como " +
                     perdidos.join(" e ") +
                     ".\r\n\r\n"
                     "Antes que alguém digite, corrija onde os números continuam: os dos CTRC e das duplicatas em "
                     "Parâmetros, o da última remessa em Convênios.\r\n"
                     "Os últimos que foram emitidos estão nos papéis e nos e-mails dos clientes.");
}
