#include "finance/invoices/Itens.h"

#include "app/Contador.h"
#include "app/DataModulo.h"
#include "app/Registros.h"
#include "base/clock.h"

namespace Duplicatas {

namespace {

const QString doCtrc = QStringLiteral("CODIGO = :ctrc and COD_FILIAL = :filial_ctrc");
const QString daDuplicata = QStringLiteral("COD_DUPLICATA = :numero and COD_FILIAL_DUPLICATA = :filial");
const QString prendeOnde =
    QStringLiteral("update CTRC set COD_DUPLICATA = :numero, COD_FILIAL_DUPLICATA = :filial where ");
const QString cobravel = QStringLiteral(" and COD_DUPLICATA + 0 is null and CTRC_COBRAVEL(CODIGO, COD_FILIAL)");
const QString solta = QStringLiteral("update CTRC set COD_DUPLICATA = null, COD_FILIAL_DUPLICATA = null where ");

QVariantMap item(Chave duplicata, Chave ctrc)
{
    return duplicata.valores({{"ctrc", ctrc.numero}, {"filial_ctrc", ctrc.filial}});
}

// The test and the write are one statement: of two clerks who bill it at once, only one succeeds.
void prende(Chave duplicata, Chave ctrc)
{
    const QString este = QStringLiteral("O CTRC %1 da filial %2 ").arg(ctrc.numero).arg(ctrc.filial);
    try {
        if (Dados->script.executeCounting(prendeOnde + doCtrc + cobravel, item(duplicata, ctrc)) == 0)
            throw Recusa(este + "já foi faturado, cancelado ou anulado");
    } catch (const DatabaseError &erro) { // somebody has it open, perhaps for an hour
        if (!erro.isLocked()) throw;
        throw Recusa(este + "está em uso por outro usuário");
    }
}

// It may have been blocked since a list offered it.
void exigeDesbloqueado(Chave ctrc)
{
    const DataRow bloqueio = Dados->IB_Frelvano.row(
        "select MOTIVO from CTRC_BLOQUEADOS where COD_CTRC = :numero and COD_FILIAL_CTRC = :filial", ctrc.valores());
    if (!bloqueio.isEmpty())
        throw Recusa(QStringLiteral("O CTRC %1 da filial %2 está bloqueado.\r\nMotivo: %3")
                         .arg(ctrc.numero)
                         .arg(ctrc.filial)
                         .arg(bloqueio["MOTIVO"].toString()));
}

void prendeDesbloqueado(Chave duplicata, Chave ctrc)
{
    prende(duplicata, ctrc);
    exigeDesbloqueado(ctrc);
}

Soma somaDe(Chave duplicata, const QString &cliente)
{
    const DataRow soma = Dados->IB_Frelvano.row("select count(*) as QUANTIDADE, sum(VALOR_TOTAL) as VALOR, "
                                                "sum(DESCONTO_PARA_DUPLICATA) as DESCONTO, "
                                                "min(iif(COD_PAGADOR = :cliente, null, CODIGO)) as DE_OUTRO "
                                                "from CTRC where "
                                                    + daDuplicata,
                                                duplicata.valores({{"cliente", cliente}}));
    if (!soma["DE_OUTRO"].isNull())
        throw Recusa("O CTRC " + soma["DE_OUTRO"].toString() + " acaba de mudar: outro cliente paga o frete");
    const auto centavos = [&soma](const char *coluna) { return soma[coluna].value<Money>().rounded(2); };
    return {soma["QUANTIDADE"].toInt(), centavos("VALOR"), centavos("DESCONTO")};
}

Soma prendeTodos(Chave duplicata, const QString &cliente, const QList<Chave> &ctrcs)
{
    EmLotes(ctrcs, "CODIGO", "COD_FILIAL", [duplicata](const Sql &estes) {
        SeLivre([&] {
            Dados->script.execute(prendeOnde + estes.text + cobravel + " and " + semBloqueio("CTRC"),
                                  duplicata.valores(estes.values));
        });
    });
    if (const Soma soma = somaDe(duplicata, cliente); soma.quantidade == ctrcs.size()) return soma;
    for (const Chave &ctrc : ctrcs) // one of them can't be billed, and says why when it is asked for alone
        if (Dados->IB_Frelvano
                .value("select 1 from CTRC where " + doCtrc + " and " + daDuplicata, item(duplicata, ctrc))
                .isNull())
            prendeDesbloqueado(duplicata, ctrc);
    return somaDe(duplicata, cliente);
}

QVariantMap inclusao()
{
    const QDateTime agora = Clock::now();
    return {{"data", agora.date()}, {"hora", agora.time()}, {"usuario", Dados->qrUsuario.value("COD_USUARIO")}};
}

const QString insereItens =
    QStringLiteral("insert into DUPLICATA_ITENS (COD_CTRC, COD_FILIAL_CTRC, COD_DUPLICATA, COD_FILIAL_DUPLICATA, "
                   "DATA_CAD, HORA_CAD, COD_USUARIO) ");

void audita(const char *acao, Chave ctrc, const QString &frase)
{
    Registros::GravaAuditoria({acao, "DUPLICATA_ITENS", "Itens da duplicata", QString::number(ctrc.numero), frase});
}

} // namespace

void IncluiCtrc(Chave duplicata, Chave ctrc, const QString &auditoria, bool cancelada)
{
    if (!cancelada) prendeDesbloqueado(duplicata, ctrc);
    QVariantMap valores = item(duplicata, ctrc);
    valores.insert(inclusao());
    Dados->script.execute(insereItens + "values (:ctrc, :filial_ctrc, :numero, :filial, :data, :hora, :usuario)",
                          valores);
    audita("INSERT", ctrc, auditoria);
}

Soma IncluiOsPrimeiros(Chave duplicata, const QString &cliente, const QList<Chave> &ctrcs,
                       const std::function<QString(Chave)> &auditoria)
{
    if (Registros::TabelaExportada("CTRC") || Registros::TabelaExportada("DUPLICATA_ITENS")) {
        // The other branches compare row by row.
        for (const Chave &ctrc : ctrcs) IncluiCtrc(duplicata, ctrc, auditoria(ctrc));
        return somaDe(duplicata, cliente);
    }
    const Soma soma = prendeTodos(duplicata, cliente, ctrcs);
    for (const Chave &ctrc : ctrcs) audita("INSERT", ctrc, auditoria(ctrc));
    Dados->script.execute(insereItens
                              + "select CODIGO, COD_FILIAL, COD_DUPLICATA, COD_FILIAL_DUPLICATA, "
                                "cast(:data as date), cast(:hora as time), cast(:usuario as integer) "
                                "from CTRC where "
                              + daDuplicata,
                          duplicata.valores(inclusao()));
    return soma;
}

void RetiraCtrc(Chave duplicata, Chave ctrc, const QString &auditoria)
{
    Dados->script.execute("delete from DUPLICATA_ITENS where COD_CTRC = :ctrc and COD_FILIAL_CTRC = :filial_ctrc and "
                              + daDuplicata,
                          item(duplicata, ctrc));
    Dados->script.execute(solta + doCtrc + " and " + daDuplicata, item(duplicata, ctrc));
    audita("DELETE", ctrc, auditoria);
}

void LiberaCtrcs(Chave duplicata) { Dados->script.execute(solta + daDuplicata, duplicata.valores()); }

QString CtrcsEmOutras(Chave duplicata)
{
    return Dados->IB_Frelvano
        .value("select list(distinct 'CTRC ' || O.COD_CTRC || ' na duplicata ' || O.COD_DUPLICATA, ', ') "
               "from DUPLICATA_ITENS I join DUPLICATA_ITENS O on O.COD_CTRC = I.COD_CTRC "
               "join DUPLICATA D on D.COD_DUPLICATA = O.COD_DUPLICATA and D.COD_FILIAL = O.COD_FILIAL_DUPLICATA "
               "where I.COD_DUPLICATA = :numero and I.COD_FILIAL_DUPLICATA = :filial and O.COD_DUPLICATA <> :numero "
               "and D.CANCELADO is distinct from 'T'",
               duplicata.valores())
        .toString();
}

void RetomaCtrcs(Chave duplicata)
{
    TransactionGuard todos(Dados->IB_Frelvano);
    Query itens(Dados->IB_Frelvano);
    itens.select("select COD_CTRC, COD_FILIAL_CTRC from DUPLICATA_ITENS")
        .where(daDuplicata, duplicata.valores())
        .open();
    for (bool mais = itens.first(); mais; mais = itens.next())
        prendeDesbloqueado(duplicata, Chave::de(itens, "COD_CTRC", "COD_FILIAL_CTRC"));
    todos.commit();
}

Soma SomaValoresCTRC(DataSet &ctrcs)
{
    Soma soma;
    soma.quantidade = ctrcs.isActive() ? ctrcs.countRows() : 0;
    for (int linha = 0; linha < soma.quantidade; ++linha) {
        soma.valor += ctrcs.valueAt(linha, "VALOR_TOTAL").value<Money>();
        soma.desconto += ctrcs.valueAt(linha, "DESCONTO_PARA_DUPLICATA").value<Money>();
    }
    return {soma.quantidade, soma.valor.rounded(2), soma.desconto.rounded(2)};
}

QString PagosPorOutro(DataSet &ctrcs, const QString &cliente)
{
    QStringList numeros;
    for (int linha = 0; linha < ctrcs.countRows(); ++linha) {
        const QString pagador = ctrcs.valueAt(linha, "COD_PAGADOR").toString();
        // A bill keeps the capitals its payer's code had.
        if (!pagador.isEmpty() && pagador.compare(cliente, Qt::CaseInsensitive) != 0)
            numeros << ctrcs.valueAt(linha, "COD_CTRC").toString();
    }
    return numeros.isEmpty() ? QString() : "O frete destes CTRCs é pago por outro cliente: " + numeros.join(", ");
}

} // namespace Duplicatas
