#include "../app/programa.h"

namespace {

using testing::ElementsAre;

// As the user register does it: a new department on the way, and its key back.
TEST_F(Programa, ADepartmentForAnotherForm)
{
    const auto form = abre("TfrmCadSetor");
    form->OutraTela = true;
    form->BtInserir.click();
    ModalScript user;
    user.then<TFrModeloCadastro>([](auto &form) {
        form.BtGravar.click();
        digita(form, {{"DESCRICAO", "expedição"}});
        form.BtGravar.click();
    });
    EXPECT_EQ(form->exec(), QDialog::Accepted);
    EXPECT_THAT(disse.texts(), ElementsAre("Informe a descrição"));
    const QString code = form->TbPrincipal.string("COD_SETOR");
    EXPECT_EQ(banco.value("select DESCRICAO || ' ' || COD_FILIAL from SETOR where COD_SETOR = " + code), "EXPEDIÇÃO 1");

    const auto again = abre("TfrmCadSetor");
    again->TbPrincipal.locate("COD_SETOR", code);
    again->btnEditar2.click();
    digita(*again, {{"DESCRICAO", "ENTREGA"}});
    again->BtGravar.click();
    disse.answer(Message::Answer::Yes);
    again->BtExcluir.click();
    EXPECT_THAT(auditoria(), ElementsAre("UPDATE SETOR " + code + " ALTEROU O SETOR " + code + " EXPEDIÇÃO",
                                         "DELETE SETOR " + code + " EXCLUIU O SETOR " + code + " ENTREGA"));
}

} // namespace
