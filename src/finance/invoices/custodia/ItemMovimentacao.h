// Picks one document for a custody movement: an invoice by its number, or a dispatch note as it is typed.
#pragma once

#include "app/forms/TelaComum.h"
#include "finance/invoices/Duplicata.h"
#include "ui/keyedit.h"

// The item that holds an invoice (COD_DUPLICATA_MOVIMENTACAO, DATA_CAD); empty when it is free.
DataRow CustodiaDe(Duplicatas::Chave duplicata);

class TfrmItemMovimentacaoDuplicata : public TfrmTelaComum
{
public:
    TfrmItemMovimentacaoDuplicata();
    void BtGravarClick() override;
    QVariantMap Item() const; // by the columns of DUPLICATA_MOVIMENTACAO_ITEM

    QUERIES(qrDuplicata)
    CONTROLS(Pages, Paginas)
    Page tabDuplicata{this}, tabMinuta{this};
    CONTROLS(NumberEdit, edtNumDuplicata, edtCodMinuta, edtFilial)
    CONTROLS(Edit, edtCnpjDuplicata, edtNomeDuplicata, edtEmissao, edtVencimento, edtValorAPagar, edtMotivo, edtNome)
    CONTROLS(DocumentEdit, edtCnpj)
    CONTROLS(MoneyEdit, edtValor)

private:
    bool LocalizaDuplicata(); // false: there is none that is in force, and the user knows
    bool VerificaDuplicata(); // nor is it held by a movement
    bool FilialExiste();
};
