#include "finance/payables/cheques/Compensacao.h"

#include "app/DataModulo.h"
#include "base/rotinas.h"

QString ChaveDaConta(const QString &conta) { return SoNumeros(conta).rightJustified(16, u'0'); }

void BaixaCheques(const QString &NumCheque, const QString &Conta, Money valor, QDate dataCompensacao)
{
    const QString numero = TiraZerosEsquerda(QString(NumCheque).remove(u'.')); // some write 850.013
    constexpr int maiorNumero = 20;
    if (numero.isEmpty() || numero.size() > maiorNumero) return;
    Query cheques(Dados->IB_Frelvano);
    cheques.select("select CODIGO, COD_CONTA from CADASTRO_CHEQUE_EMITIDO")
        .where("VALOR = :valor and " + SemZeros("NUMERO") + " = :numero",
               {{"numero", numero}, {"valor", QVariant::fromValue(valor)}})
        .open();
    for (bool mais = cheques.first(); mais; mais = cheques.next()) {
        if (ChaveDaConta(cheques.string("COD_CONTA")) != ChaveDaConta(Conta)) continue;
        Dados->script.execute("update CADASTRO_CHEQUE_EMITIDO set DATA_COMPENSACAO = :dia where CODIGO = :codigo",
                              {{"dia", dataCompensacao}, {"codigo", cheques.value("CODIGO")}});
    }
}
