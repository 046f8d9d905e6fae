// The small registers around customers.
#include "clientes.h"

namespace {

using testing::ElementsAre;

TEST_F(Clientes, StatusesKeepTheirColourAsText)
{
    const auto form = abre("TfrmCadStatusCliente");
    form->BtInserir.click();
    form->BtGravar.click();
    digita(*form, {{"DESCRICAO", "bloqueado"}, {"COR", "clRed"}, {"PERMITE_COLETA", "F"}});
    form->BtGravar.click();
    digita(*form, {{"PERMITE_CTRC", "T"}});
    form->BtGravar.click();
    EXPECT_THAT(disse.texts(),
                ElementsAre("Informe a descrição", "Informe se é permitido emitir CTRC", "Item já cadastrado"));
    digita(*form, {{"DESCRICAO", "em análise"}});
    EXPECT_TRUE(form->BtGravarClick());
    EXPECT_EQ(banco.value(
                  "select DESCRICAO || COR || PERMITE_COLETA || PERMITE_CTRC from STATUS_CLIENTE where COD_STATUS = 6"),
              "EM ANÁLISEclRedFT");
    // A colour of older data that is not among the usual ones.
    banco.execute("update STATUS_CLIENTE set COR = '$00FF8000' where COD_STATUS = 6");
    form->TbPrincipal.reopen();
    form->Localiza("COD_STATUS", 6);
    form->BtEditar.click();
    form->btnEditar2.click();
    digita(*form, {{"DESCRICAO", "EM ESTUDO"}});
    EXPECT_TRUE(form->BtGravarClick());
    EXPECT_EQ(banco.value("select DESCRICAO || COR from STATUS_CLIENTE where COD_STATUS = 6"), "EM ESTUDO$00FF8000");
}

TEST_F(Clientes, SellersAreKnownByTheirCpf)
{
    const auto form = abre("TfrmCadVendedor");
    form->BtInserir.click();
    EXPECT_EQ(form->TbPrincipal.date("DATA_CADASTRO"), QDate(2026, 3, 5));
    const QList<std::pair<QString, QVariant>> passos = {
        {"CPF_VENDEDOR", "52998224725"}, {"NOME", "rafael"}, {"COD_FILIAL", 1}};
    for (const auto &passo : passos) {
        form->BtGravar.click();
        digita(*form, {passo});
    }
    EXPECT_THAT(disse.texts(),
                ElementsAre("Informe o CPF do vendedor", "Informe o nome do vendedor", "Informe a filial de trabalho"));
    digita(*form, {{"EMAIL", "RAFAEL@AURORA.EXAMPLE"}, {"PERCENTUAL_COMISSAO", "250"}});
    EXPECT_FALSE(form->BtGravarClick()) << "a percentage";
    digita(*form, {{"PERCENTUAL_COMISSAO", "2,5"}});
    EXPECT_TRUE(form->BtGravarClick()) << disse.last().toStdString();
    EXPECT_EQ(banco.value("select NOME || EMAIL || coalesce(COD_UF, '-') || coalesce(COD_USUARIO, '-') || "
                          "coalesce(PERCENTUAL_COMISSAO, '-') "
                          "from VENDEDOR"),
              "RAFAELrafael@aurora.example--2.5000");
    form->BtInserir.click();
    digita(*form, {{"CPF_VENDEDOR", "52998224725"}, {"NOME", "OUTRO"}, {"COD_FILIAL", 1}});
    EXPECT_FALSE(form->BtGravarClick());
    EXPECT_EQ(disse.last(), "Código já cadastrado.\r\nO campo CPF é o de outro cadastro.");
}

} // namespace
