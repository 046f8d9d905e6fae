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
        throw Recusa(este + "está em uso por outro usuário" + ComputadoresGravando());
    }
}

// It may have been blocked since a list offered it.
void exigeDesbloqueado(Chave ctrc)
{
    const DataRow bloqueio = Dados->IB_Frelvano.row(
        "select MOTIVO from CTRC_BLOQUEADOS where COD_CTRC = :numero and COD_FILIAL_CTRC = :filial", ctrc.valores());
    if (!bloqueio.isEmpty())
        throw Recusa(QStringLiteral("O CTRC %1 da filial %2 está bloqueado\r\nMotivo: %3")
                         .arg(ctrc.numero).arg(ctrc.filial).arg(bloqueio["MOTIVO"].toString()));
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
                                                "from CTRC where " + daDuplicata,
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
                .value("select 1 from CTRC where " + doCtrc + " and " + daDuplicata, item(duplicata, ctrc)).isNull())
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

// Of several replacements of one bill only one is charged.
QString outraSubstituicao(const DataSet &ctrc)
{
    const DataRow primeira = Dados->IB_Frelvano.row(
        "select CODIGO, VALOR_TOTAL, COD_DUPLICATA from CTRC "
        "where CODIGO = CTRC_SUBSTITUTO(:anulado, :filial) and COD_FILIAL = :filial and CODIGO <> :numero",
        Chave::de(ctrc, "CODIGO").valores({{"anulado", ctrc.value("ANULAR_COD")}}));
    if (primeira.isEmpty()) return {};
    const QString duplicata = primeira["COD_DUPLICATA"].toString();
    return QStringLiteral("O CTRC %1 (%2) substitui o CTRC %3, já substituído pelo CTRC %4 (%5)")
               .arg(ctrc.string("CODIGO"), ctrc.money("VALOR_TOTAL").toText(), ctrc.string("ANULAR_COD"),
                    primeira["CODIGO"].toString(), primeira["VALOR_TOTAL"].value<Money>().toText())
           + (duplicata.isEmpty() ? QString() : ", cobrado na duplicata " + duplicata);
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
    Dados->script.execute(insereItens + "select CODIGO, COD_FILIAL, COD_DUPLICATA, COD_FILIAL_DUPLICATA, "
                                        "cast(:data as date), cast(:hora as time), cast(:usuario as integer) "
                                        "from CTRC where " + daDuplicata,
                          duplicata.valores(inclusao()));
    return soma;
}

QList<OutraCobranca> OutrasCobrancas(Chave duplicata)
{
    QList<OutraCobranca> outras;
    Query itens(Dados->IB_Frelvano);
    itens.select("select O.* from DUPLICATA_ITENS I join DUPLICATA_ITENS O on O.COD_CTRC = I.COD_CTRC "
                 "and O.COD_FILIAL_CTRC = I.COD_FILIAL_CTRC join DUPLICATA D on D.COD_DUPLICATA = O.COD_DUPLICATA "
                 "and D.COD_FILIAL = O.COD_FILIAL_DUPLICATA")
        .where("I.COD_DUPLICATA = :numero and I.COD_FILIAL_DUPLICATA = :filial and D.CANCELADO is distinct from 'T' "
               "and (O.COD_DUPLICATA <> :numero or O.COD_FILIAL_DUPLICATA <> :filial)", duplicata.valores())
        .open();
    for (bool mais = itens.first(); mais; mais = itens.next())
        outras << OutraCobranca{Chave::de(itens, "COD_CTRC", "COD_FILIAL_CTRC"),
                                Chave::de(itens, "COD_DUPLICATA", "COD_FILIAL_DUPLICATA")};
    return outras;
}

void PassaAsOutras(const QList<OutraCobranca> &outras)
{
    for (const OutraCobranca &outra : outras)
        Dados->script.execute(prendeOnde + doCtrc + cobravel, item(outra.duplicata, outra.ctrc));
}

void RetiraCtrc(Chave duplicata, Chave ctrc, const QString &auditoria)
{
    const QList<OutraCobranca> outras = OutrasCobrancas(duplicata);
    Dados->script.execute("delete from DUPLICATA_ITENS where COD_CTRC = :ctrc and COD_FILIAL_CTRC = :filial_ctrc and "
                              + daDuplicata,
                          item(duplicata, ctrc));
    Dados->script.execute(solta + doCtrc + " and " + daDuplicata, item(duplicata, ctrc));
    PassaAsOutras(outras);
    audita("DELETE", ctrc, auditoria);
}

void LiberaCtrcs(Chave duplicata)
{
    Dados->script.execute(solta + daDuplicata, duplicata.valores());
    PassaAsOutras(OutrasCobrancas(duplicata));
}

QString CtrcsEmOutras(Chave duplicata)
{
    QStringList outras;
    for (const auto &[ctrc, outra] : OutrasCobrancas(duplicata))
        outras << QStringLiteral("CTRC %1 na duplicata %2 da filial %3")
                      .arg(ctrc.numero).arg(outra.numero).arg(outra.filial);
    return outras.join(", ");
}

void RetomaCtrcs(Chave duplicata)
{
    TransactionGuard todos(Dados->IB_Frelvano);
    Query itens(Dados->IB_Frelvano);
    itens.select("select COD_CTRC, COD_FILIAL_CTRC from DUPLICATA_ITENS").where(daDuplicata, duplicata.valores())
        .open();
    for (bool mais = itens.first(); mais; mais = itens.next())
        prendeDesbloqueado(duplicata, Chave::de(itens, "COD_CTRC", "COD_FILIAL_CTRC"));
    todos.commit();
}

QString JaCobrado(const DataSet &ctrc)
{
    const QString tipo = ctrc.string("TIPO_CTRC");
    const QString faz = tipo == u"SUBSTITUIÇÃO" ? "substitui" : tipo == u"ANULAÇÃO" ? "anula" : "";
    if (faz.isEmpty()) return {};
    const DataRow antes = Dados->IB_Frelvano.row(
        "select first 1 C.CODIGO, C.VALOR_TOTAL, C.COD_DUPLICATA, "
        "iif(D.COD_CLIENTE <> :pagador, ' de ' || D.NOME_CLIENTE, null) as DE_OUTRO "
        "from CTRC_ANTERIORES(:numero, :filial) A join CTRC C on C.CODIGO = A.ANTERIOR and C.COD_FILIAL = :filial "
        "left join DUPLICATA D on D.COD_DUPLICATA = C.COD_DUPLICATA and D.COD_FILIAL = C.COD_FILIAL_DUPLICATA "
        "where C.COD_DUPLICATA is not null order by A.VEZ",
        Chave::de(ctrc, "CODIGO").valores({{"pagador", ctrc.value("COD_PAGADOR")}}));
    if (antes.isEmpty()) return tipo == u"SUBSTITUIÇÃO" ? outraSubstituicao(ctrc) : QString();
    return QStringLiteral("O CTRC %1 (%2) %3 o CTRC %4 (%5), já cobrado%6 na duplicata %7")
        .arg(ctrc.string("CODIGO"), ctrc.money("VALOR_TOTAL").toText(), faz, antes["CODIGO"].toString(),
             antes["VALOR_TOTAL"].value<Money>().toText(), antes["DE_OUTRO"].toString(),
             antes["COD_DUPLICATA"].toString());
}

QStringList CobramInvalidos(const QList<Chave> &duplicatas)
{
    const auto comValor = [](const QVariant &ctrc, const QVariant &valor) {
        return QStringLiteral("CTRC %1 (%2)").arg(ctrc.toString(), valor.value<Money>().toText());
    };
    const auto foi = [&comValor](const DataRow &ctrc) -> QString {
        if (ctrc["RECUSA_SEFAZ"].toString() == u"D") return "negado pela SEFAZ";
        if (!ctrc["PROTOCOLO_CANCELAMENTO"].toString().isEmpty()) return "cancelado na SEFAZ";
        if (ctrc["SUBSTITUTO"].isNull()) return "anulado pelo CTRC " + ctrc["ANULADO_POR"].toString();
        return "substituído pelo " + comValor(ctrc["SUBSTITUTO"], ctrc["VALOR_NOVO"]);
    };
    QStringList todos;
    EmLotes(duplicatas, "C.COD_DUPLICATA", "C.COD_FILIAL_DUPLICATA", [&](const Sql &estas) {
        for (const DataRow &um : Dados->IB_Frelvano.rows(
                 "select D.COD_DUPLICATA, C.CODIGO, C.VALOR_TOTAL, C.RECUSA_SEFAZ, C.PROTOCOLO_CANCELAMENTO, "
                 "CTRC_ANULADO_POR(C.CODIGO, C.COD_FILIAL) as ANULADO_POR, S.CODIGO as SUBSTITUTO, "
                 "S.VALOR_TOTAL as VALOR_NOVO from CTRC C "
                 "join DUPLICATA D on D.COD_DUPLICATA = C.COD_DUPLICATA and D.COD_FILIAL = C.COD_FILIAL_DUPLICATA "
                 "left join CTRC S on S.CODIGO = CTRC_EM_VIGOR(C.CODIGO, C.COD_FILIAL) "
                 "and S.COD_FILIAL = C.COD_FILIAL where D.DATA_PAGAMENTO is null "
                 "and (C.RECUSA_SEFAZ = 'D' or C.PROTOCOLO_CANCELAMENTO > '' "
                 "or CTRC_ANULADO_POR(C.CODIGO, C.COD_FILIAL) is not null and " + cobraDiferente + ") and "
                 + estas.text + " order by 1, 2",
                 estas.values))
            todos << QStringLiteral("Duplicata %1: o %2 foi %3")
                         .arg(um["COD_DUPLICATA"].toString(), comValor(um["CODIGO"], um["VALOR_TOTAL"]), foi(um));
    });
    return todos;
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
    return numeros.isEmpty() ? QString() : "O frete destes CTRC é pago por outro cliente: " + numeros.join(", ");
}

} // namespace Duplicatas
