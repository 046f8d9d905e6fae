#include "finance/payables/cheques/Compensacao.h"

#include "app/DataModulo.h"
#include "base/rotinas.h"

QString ChaveDaConta(const QString &conta) { return SoNumeros(conta).right(7).rightJustified(7, u'0'); }

namespace {

bool clear(const QString &number, const QString &account, QDate day)
{
    Query cheques(Dados->IB_Frelvano);
    cheques.select("select CODIGO, COD_CONTA, VALOR, COD_CONTA_PAGAR from CADASTRO_CHEQUE_EMITIDO")
        .where("NUMERO = :numero", {{"numero", number}}).open();
    bool found = false;
    for (bool more = cheques.first(); more; more = cheques.next()) {
        if (ChaveDaConta(cheques.string("COD_CONTA")) != ChaveDaConta(account)) continue;
        found = true;
        Dados->script.execute("update CADASTRO_CHEQUE_EMITIDO set DATA_COMPENSACAO = :dia where CODIGO = :codigo",
                              {{"dia", day}, {"codigo", cheques.value("CODIGO")}});
        BaixaContaAntiga(cheques.integer("COD_CONTA_PAGAR"), cheques, day);
    }
    return found;
}

} // namespace

void BaixaCheques(const QString &NumCheque, const QString &Conta, QDate dataCompensacao)
{
    constexpr int longestNumber = 20;
    bool isNumber = false;
    const QString plain = QString::number(NumCheque.toLongLong(&isNumber));
    const bool found =
        !NumCheque.isEmpty() && NumCheque.size() <= longestNumber && clear(NumCheque, Conta, dataCompensacao);
    if (!found && isNumber && plain != NumCheque) clear(plain, Conta, dataCompensacao);
}

void BaixaContaAntiga(qint64 contaPagar, const DataSet &cheque, QDate dataCompensacao)
{
    if (contaPagar == 0) return;
    Dados->script.execute("update CONTAS_PAGAR set DATA_REALIZACAO = :dia, VALOR_REALIZACAO = :valor, "
                          "COD_CONTA_BANCARIA_MOVIMENTO = :conta where COD_CONTA_PAGAR = :codigo",
                          {{"dia", dataCompensacao},
                           {"valor", cheque.value("VALOR")},
                           {"conta", cheque.value("COD_CONTA")},
                           {"codigo", contaPagar}});
}
