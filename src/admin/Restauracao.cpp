#include "admin/Restauracao.h"

#include "admin/sync/Diario.h"
#include "admin/sync/Sincronizacao.h"
#include "app/BancosDasFiliais.h"
#include "app/DataModulo.h"
#include "base/message.h"
#include "finance/invoices/Duplicata.h"
#include "issuing/Arquivos.h"

namespace {

// A backup is restored into a new file, which numbers its transactions anew. So the main database knows it by itself,
// also on a new computer, where nothing else does.
bool ComecouDeNovo()
{
    return Dados->IB_Frelvano
        .value("execute block returns (DE_NOVO integer) as declare ANTES bigint; declare AGORA bigint; begin "
               "ANTES = gen_id(ULTIMA_TRANSACAO, 0); " // first: a colleague who starts now has a later one
               "in autonomous transaction do AGORA = current_transaction; "
               "DE_NOVO = iif(AGORA < ANTES, 1, 0); "
               "if (AGORA > ANTES) then begin "
               "execute statement 'set generator ULTIMA_TRANSACAO to ' || AGORA with autonomous transaction; "
               "when any do begin end end suspend; end")
        .toBool();
}

// But for what was deleted.
qint64 UltimoAuditado(const QString &tabela, QDate desde)
{
    return Dados->IB_ConexaoAuxiliar
        .value("select max(cast(CHAVE_TABELA as bigint)) from AUDITORIA A "
               "where DATA >= :desde and TABELA = :tabela and CHAVE_TABELA similar to '[0-9]{1,9}' "
               "and not exists (select * from AUDITORIA where DATA >= :desde and ACAO = 'DELETE' "
               "and TABELA = A.TABELA and CHAVE_TABELA = A.CHAVE_TABELA)",
               {{"desde", desde}, {"tabela", tabela}})
        .toLongLong();
}

bool Falta(qint64 numero, const QString &tabela, const QString &coluna)
{
    const QString existe = QStringLiteral("select 1 from %1 where %2 = :numero").arg(tabela, coluna);
    return numero > 0 && Dados->IB_Frelvano.value(existe, {{"numero", numero}}).isNull();
}

// Each branch that counts its bills here goes on from its last CT-e: the folders have other series and issuers, too.
qint64 UltimoTransmitido()
{
    qint64 ultimo = 0;
    for (const DataRow &filial : Dados->IB_Frelvano.rows(
             "select F.COD_FILIAL, F.PASTA_XML_COMPARTILHADOS as PASTA, (select first 1 C.CHAVE_ACESSO from CTRC C "
             "where C.COD_FILIAL = F.COD_FILIAL and C.PROTOCOLO_TRANSMISSAO > '' "
             "order by C.DATA_EMISSAO desc, C.CODIGO desc) as CHAVE from FILIAL F"))
        if (!TemBancoProprio(filial["COD_FILIAL"].toLongLong()))
            ultimo = std::max(ultimo, Arquivos::UltimoCTe(filial["CHAVE"].toString(),
                                                          Arquivos::PastaCompartilhada(filial["PASTA"].toString()),
                                                          Dados->tbParametro_CTRC.string("HAMBIENTE_CTE")));
    return ultimo;
}

// The last of what is missing, as far as the audit trail and the documents' files know it. The authority, the bank and
// the customers have those numbers: nothing new gets one.
QStringList Perdidos()
{
    const QDate desde = Dados->IB_Frelvano
                            .value("select minvalue(coalesce(max(DATA_EMISSAO), date '0001-01-01'), current_date) "
                                   "from CTRC")
                            .toDate();
    QStringList perdidos;
    const qint64 transmitido = UltimoTransmitido();
    Dados->IB_Frelvano.execute("update PARAMETROS_CTRC set NUMERO = :ultimo where coalesce(NUMERO, 0) < :ultimo",
                               {{"ultimo", transmitido}});
    if (const qint64 ctrc = std::max(transmitido, UltimoAuditado("CTRC", desde)); Falta(ctrc, "CTRC", "CODIGO"))
        perdidos << QStringLiteral("o CTRC %1").arg(ctrc);
    if (const qint64 duplicata = UltimoAuditado("DUPLICATA", desde); Falta(duplicata, "DUPLICATA", "COD_DUPLICATA")) {
        Duplicatas::NuncaMais({duplicata, Dados->tbConfig.integer("COD_FILIAL")});
        perdidos << QStringLiteral("a duplicata %1").arg(duplicata);
    }
    return perdidos;
}

} // namespace

void RetomaSeFoiRestaurado()
{
    const Diario diario(Dados->tbConfig.integer("COD_FILIAL"));
    const bool comecouDeNovo = ComecouDeNovo(), sabeMenos = diario.restaurado();
    if (!comecouDeNovo && !sabeMenos) return;
    // It may have been restored to this morning: the others hear of that at its next exchange, news or not.
    Dados->IB_ConexaoAuxiliar.execute("update INTEGRACAO_PACOTES set DIA = null");
    const bool voltou = sabeMenos && TrocaDados() && Sincronizacao::RecuperaAoIniciar();
    const QStringList perdidos = Perdidos();
    if (!TrocaDados()) diario.recuperado();
    Dados->IB_Frelvano.execute("set generator ULTIMA_TRANSACAO to 0");
    if (voltou && perdidos.isEmpty()) return;
    Message::warning("O banco de dados foi restaurado de uma cópia de segurança. O que foi feito depois dela não está "
                     "mais nele" +
                     (perdidos.isEmpty() ? QString() : ", como " + perdidos.join(" e ")) +
                     ".\r\n\r\n"
                     "Antes que alguém digite, " + (TrocaDados() ? "sincronize esta filial e " : "") +
                     "confira onde os números continuam: os dos CTRC e das duplicatas em Parâmetros, o da última "
                     "remessa em Convênios.\r\n"
                     "Os últimos que foram emitidos estão nos papéis e nos e-mails dos clientes.\r\n\r\n"
                     "Os CT-es que foram cancelados depois da cópia voltaram a valer. Encontre-os em Transporte, CTRC, "
                     "Ações em Lote: Verificar, com os da semana antes dela.\r\n\r\n"
                     "Quem foi inativado ou perdeu acessos depois da cópia os tem de volta. Confira os usuários.");
}
