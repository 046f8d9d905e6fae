// Why a customer's situation is changed: nobody changes it without saying so.
#pragma once

#include "app/forms/TelaComum.h"

class TfrmAlteracaoStatusCliente : public TfrmTelaComum
{
public:
    // The customer as he is being edited, and what his new situation is called.
    TfrmAlteracaoStatusCliente(const DataSet &cliente, const QString &status);

    void BtGravarClick() override;

    QUERIES(qrAlteracaoStatus)
    CONTROLS(Memo, edtDescricao)

private:
    const DataSet &m_cliente;
    const QString m_status;
};
