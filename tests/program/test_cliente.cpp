// The customer's pages know the windows of his documents by name alone.
#include "../issuing/emissao.h"

#include "customers/CadCliente.h"

TEST_F(Emissao, TheCustomersPagesBeginHisDocuments)
{
    TfrmCadCliente cliente;
    cliente.TbPrincipal.locate("COD_CLIENTE", alvorada);
    cliente.BtEditar.click();
    const std::pair<Button &, const char *> caminhos[] = {{cliente.coletas.btnNovaColeta, "edtCnpj"},
                                                          {cliente.conhecimentos.btnNovoCTRC, "edtCnpjOrigem"},
                                                          {cliente.duplicatas.btnRegistrarDuplicata, "edtCnpj"}};
    for (const auto &[botao, campo] : caminhos) {
        QString documento;
        ModalScript modal;
        modal.then<TFrModeloCadastro>([&](TFrModeloCadastro &tela) {
            if (tela.Editando()) documento = parte<Edit>(tela, campo).text();
            tela.BtCancelar.click();
        });
        botao.click();
        EXPECT_EQ(documento, "90.720.002/0001-48") << qPrintable(botao.name());
    }
    EXPECT_FALSE(dados.IB_Frelvano
                     .value("select 1 from COLETAS union select 1 from CTRC "
                            "union select 1 from DUPLICATA")
                     .toBool());
}
