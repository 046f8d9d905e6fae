// Drivers, owners and vehicles.
#include "../../app/programa.h"

#include "ui/keyedit.h"

namespace {

using enum Message::Answer;
using Frota = Programa;

TEST_F(Frota, ADriverIsAskedForWhatHisReceiptNeeds)
{
    auto form = abre("TfrmCadMotorista");
    form->BtInserir.click();
    const struct
    {
        const char *column;
        QVariant value;
        QString asked;
    } steps[] = {{"NOME", "joão silva", "Informe o nome do motorista"},
                 {"CPF", "529.982.247-26", "Informe um CPF válido. Dígitos insuficientes"},
                 {"CPF", "529.982.247-25", "Informe um CPF válido. CPF inválido"},
                 {"RG", "123", "Informe o RG"},
                 {"RG_EMISSAO", QDate(2001, 2, 3), "Informe a emissão do RG"},
                 {"INSS", "456", "Informe o INSS"}};
    for (const auto &step : steps) {
        EXPECT_FALSE(form->BtGravarClick());
        EXPECT_EQ(disse.last(), step.asked);
        campo(*form, step.column).setValue(step.value);
    }
    ASSERT_TRUE(form->BtGravarClick());
    EXPECT_EQ(banco.value("select NOME from MOTORISTA where CPF = '52998224725'"), "JOÃO SILVA");
}

TEST_F(Frota, AnOwnersLicenceIsLookedForAmongTheOwners)
{
    banco.execute("insert into MOTORISTA (CPF, NOME, CNH) values ('52998224725', 'JOAO', '111')");
    banco.execute("insert into PROPRIETARIO_VEICULO (CPF, NOME, CNH) values ('11144477735', 'PEDRO', '222')");
    auto form = abre("TfrmCadProprietarioVeiculo");
    const auto save = [&](const char *cnh) {
        form->BtInserir.click();
        digita(*form, {{"NOME", "JOAO"},
                       {"CPF", "52998224725"},
                       {"CNH", cnh},
                       {"ENDERECO_CIDADE", "ITU"},
                       {"COD_UF", banco.value("select first 1 COD_UF from UF")}});
        return form->BtGravarClick();
    };
    disse.answer(Yes);
    EXPECT_FALSE(save("222"));
    EXPECT_EQ(disse.last(),
              "O número da CNH informado está cadastrado para\r\nPEDRO.\r\nDeseja visualizar seus dados?");
    EXPECT_FALSE(form->Editando());
    EXPECT_EQ(form->TbPrincipal.string("NOME"), "PEDRO");
    EXPECT_TRUE(save("111")); // he drives his own truck
}

TEST_F(Frota, AVehicleHasTheOwnerThatIsTypedOrNone)
{
    banco.execute("insert into PROPRIETARIO_VEICULO (CPF, NOME) values ('11144477735', 'PEDRO')");
    auto form = abre("TfrmCadVeiculo");
    auto &cpf = parte<DocumentEdit>(*form, "edtCpf");
    form->BtInserir.click();
    digita(*form, {{"PLACA", "abc-1d23"}, {"RNTRC", "123456789"}});
    EXPECT_FALSE(form->BtGravarClick());
    EXPECT_THAT(disse.last().toStdString(), testing::StartsWith("RNTRC inválido."));
    digita(*form, {{"RNTRC", "12345678"}});
    cpf.setText("529.982.247-25");
    EXPECT_FALSE(form->BtGravarClick());
    EXPECT_EQ(disse.last(), "Não encontrado\r\n"
                            "Se falta, inclua em Cadastro, Transporte, Proprietário de Veículo.\r\n"
                            "Esta tela pode ficar aberta: abra o programa outra vez.");
    cpf.setText("111.444.777-35");
    ASSERT_TRUE(form->BtGravarClick());
    EXPECT_TRUE(cpf.isReadOnly());
    EXPECT_EQ(banco.value("select CPF_PROPRIETARIO from VEICULO where PLACA = 'ABC1D23'"), "11144477735");

    form->btnEditar2.click();
    cpf.clear();
    ASSERT_TRUE(form->BtGravarClick());
    EXPECT_TRUE(banco.value("select CPF_PROPRIETARIO from VEICULO").isNull());
}

TEST_F(Frota, AnOwnerIsFoundByHisCeiToo)
{
    banco.execute("insert into PROPRIETARIO_VEICULO (CPF, NOME) values ('115830024985', 'SITIO BOA VISTA')");
    auto form = abre("TfrmCadVeiculo");
    form->BtInserir.click();
    digita(*form, {{"PLACA", "ABC1D23"}});
    parte<DocumentEdit>(*form, "edtCpf").setText("115830024985");
    ASSERT_TRUE(form->BtGravarClick());
    EXPECT_EQ(banco.value("select CPF_PROPRIETARIO from VEICULO"), "115830024985");
}

} // namespace
