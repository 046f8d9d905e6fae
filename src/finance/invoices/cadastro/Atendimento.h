// Collection calls: what was said to a customer about an invoice.
#pragma once

#include "app/forms/TelaComum.h"
#include "finance/invoices/Duplicata.h"

// Writes the call that its caller has begun to edit. A compulsory one can't be cancelled before it was refused.
class TfrmAtendimentoDuplicata : public TfrmTelaComum
{
public:
    TfrmAtendimentoDuplicata(DataSet &atendimento, DataSet &duplicata, bool obrigatorio);
    void BtGravarClick() override;

    QUERIES(qrTipoAtendimento, qrUsuarios)
    CONTROLS(Edit, edtFilial, edtNumero, edtData, edtHora, edtCnpj, edtNome)
    CONTROLS(CodeEdit, edtCodTipo)
    CONTROLS(LookupBox, edtTipo, edtUsuario)
    CONTROLS(CheckBox, cbxAvisar)
    CONTROLS(Memo, mmoComentario)

private:
    DataSet &m_atendimento;
};

// The calls that were marked for whoever opens the invoice next, one after the other.
void MostraAvisosDaDuplicata(Duplicatas::Chave duplicata);
