// The invoice's window knows that of its bills by name alone.
#include "../issuing/emissao.h"

#include "finance/invoices/cadastro/CadDuplicatas.h"

TEST_F(Emissao, ABillThatIsCorrectedFromItsNewInvoiceIsChargedAtItsNewPrice)
{
    novoCtrc(7);
    TfrmCadDuplicata duplicata;
    duplicata.BtInserirClick();
    duplicata.edtCliente.setValue(alvorada);
    duplicata.edtFilial.setValue(1);
    duplicata.edtCodCtrc.setValue(7);
    duplicata.AddCtrcManualClick();
    EXPECT_EQ(duplicata.edtValor.money(), 250);
    ModalScript modal;
    modal.then<TFrModeloCadastro>([this](auto &) { banco.execute("update CTRC set VALOR_TOTAL = 900"); });
    emit duplicata.grdCtrcs.doubleClicked({});
    EXPECT_EQ(duplicata.edtValor.money(), 900);
    duplicata.edtValor.setMoney(850); // as agreed
    modal.then<TFrModeloCadastro>([](auto &) {});
    emit duplicata.grdCtrcs.doubleClicked({});
    EXPECT_EQ(duplicata.edtValor.money(), 850) << "a look changes nothing";
}
