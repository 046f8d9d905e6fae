// Asks how much was paid for a payable, when, how and from which account. It stores nothing of that itself.
#pragma once

#include "app/forms/TelaComum.h"
#include "finance/payables/contas/ContaPagar.h"

class TfrmPgamento : public TfrmTelaComum
{
public:
    explicit TfrmPgamento(Money valorDoc);

    const Money valorDoc;
    QString ObsCheque, Tabela_relacionada, cod_tabela_relacionada; // for a cheque that is entered from here

    Pagamento Informado() const;
    void BtGravarClick() override;
    void cxButton1Click(); // "Cheque"

    QUERIES(qrFormaPgto, qrContaBancaria)
    CONTROLS(DateEdit, edtDataPgto)
    CONTROLS(MoneyEdit, edtValorDoc, edtMulta, edtJuros, edtOutros, edtDesconto, edtValorTotal)
    CONTROLS(LookupBox, edtFormaPgto, edtConta_Bancaria)
    CONTROLS(Button, cxButton1)

private:
    // Total and discount follow one another: what is typed in one gives the other.
    void Calcula(const MoneyEdit &digitado);

    bool m_calculando = false;
};
