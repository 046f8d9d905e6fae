// One service call: edits the row that the customer window has begun, and stores or deletes it.
#pragma once

#include "app/forms/TelaComum.h"

class TfrmAtendimentoCliente : public TfrmTelaComum
{
public:
    TfrmAtendimentoCliente(Query &atendimento, const DataSet &cliente);
    void BtGravarClick() override;

    QUERIES(qrTipoAtendimento, qrSetor, qrUsuario)
    CONTROLS(Edit, edtNumero, edtFilial, edtData, edtHora, edtCnpj, edtCliente)
    CONTROLS(CodeEdit, edtCodSetor, edtCodTipoAtendimento)
    CONTROLS(LookupBox, edtUsuario, edtSetor, edtTipoAtendimento)
    CONTROLS(Memo, edtDescricao)
    CONTROLS(CheckBox, cbxAvisar, cbxCaptcha)
    CONTROLS(Button, btnNovoSetor, btnNovoTipo, btnPesquisaTipoAtendimento, btnExcluir)

private:
    void Exclui();

    Query &m_atendimento;
    QString m_cliente; // as the audit trail names him
};
