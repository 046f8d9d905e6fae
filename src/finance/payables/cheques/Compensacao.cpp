#include "finance/payables/cheques/Compensacao.h"

#include "app/DataModulo.h"
#include "base/rotinas.h"

QString ChaveDaConta(const QString &conta) { return SoNumeros(conta).rightJustified(16, u'0'); }

namespace {

QVariant orNull(QDate day) { return day.isValid() ? QVariant(day) : QVariant(); }

bool clear(const QString &itsNumber, const QString &number, const QString &account, Money amount, QDate day)
{
    Query cheques(Dados->IB_Frelvano);
    cheques.select("select CODIGO, COD_CONTA, VALOR, COD_CONTA_PAGAR, DATA_COMPENSACAO from CADASTRO_CHEQUE_EMITIDO")
        .where("VALOR = :valor and " + itsNumber + " = :numero",
               {{"numero", number}, {"valor", QVariant::fromValue(amount)}})
        .open();
    bool found = false;
    for (bool more = cheques.first(); more; more = cheques.next()) {
        if (ChaveDaConta(cheques.string("COD_CONTA")) != ChaveDaConta(account)) continue;
        found = true;
        if (!day.isValid() && cheques.isNull("DATA_COMPENSACAO")) continue;
        Dados->script.execute("update CADASTRO_CHEQUE_EMITIDO set DATA_COMPENSACAO = :dia where CODIGO = :codigo",
                              {{"dia", orNull(day)}, {"codigo", cheques.value("CODIGO")}});
        BaixaContaAntiga(cheques.integer("COD_CONTA_PAGAR"), cheques, day);
    }
    return found;
}

} // namespace

void BaixaCheques(const QString &NumCheque, const QString &Conta, Money valor, QDate dataCompensacao)
{
    constexpr int longestNumber = 20;
    bool isNumber = false;
    const QString plain = QString::number(QString(NumCheque).remove(u'.').toLongLong(&isNumber)); // some write 850.013
    const bool found = !NumCheque.isEmpty() && NumCheque.size() <= longestNumber
                       && clear("NUMERO", NumCheque, Conta, valor, dataCompensacao);
    if (!found && isNumber) clear(sqlNumeroSemZeros, plain, Conta, valor, dataCompensacao);
}

void BaixaContaAntiga(qint64 contaPagar, const DataSet &cheque, QDate dataCompensacao)
{
    if (contaPagar == 0) return;
    const bool paga = dataCompensacao.isValid();
    Dados->script.execute("update CONTAS_PAGAR set DATA_REALIZACAO = :dia, VALOR_REALIZACAO = :valor, "
                          "COD_CONTA_BANCARIA_MOVIMENTO = :conta where COD_CONTA_PAGAR = :codigo",
                          {{"dia", orNull(dataCompensacao)},
                           {"valor", paga ? cheque.value("VALOR") : QVariant()},
                           {"conta", paga ? cheque.value("COD_CONTA") : QVariant()},
                           {"codigo", contaPagar}});
}
