#include "../app/programa.h"
#include "../dfe/autoridade.h"

#include "app/forms/TelaComum.h"

namespace {

using testing::ElementsAre;

struct AdminRegisters : Programa
{
    QString salva(TFrModeloCadastro &form)
    {
        disse.clear();
        form.BtGravar.click();
        return disse.last();
    }
    QStringList linha(const QString &sql)
    {
        QStringList values;
        Query row(banco.connection);
        row.select(sql).open();
        for (const Column &column : row.columns()) values << row.string(column.name);
        return values;
    }
};

TEST_F(AdminRegisters, ANewBranchHasACodeOfItsOwn)
{
    auto form = abre("TfrmCadFilial");
    form->BtInserir.click();
    EXPECT_EQ(form->TbPrincipal.integer("COD_FILIAL"), 2);
    digita(*form, {{"CNPJ", "90710001000201"},
                   {"APELIDO", "CURITIBA"},
                   {"RAZAO_SOCIAL", "SERRA CLARA"},
                   {"COD_UF", 41},
                   {"PASTA_XML_COMPARTILHADOS", "\\\\servidor\\Xml"},
                   {"COD_FILIAL", 100}});
    EXPECT_EQ(salva(*form), "O código da filial vai de 1 a 99");
    digita(*form, {{"COD_FILIAL", 1}});
    EXPECT_EQ(salva(*form), "Código já cadastrado");
    digita(*form, {{"COD_FILIAL", 3}});
    EXPECT_EQ(salva(*form), "");
    EXPECT_THAT(linha("select APELIDO, STATUS, COD_UF, PASTA_XML_COMPARTILHADOS from FILIAL where COD_FILIAL = 3"),
                ElementsAre("CURITIBA", "T", "41", "\\\\servidor\\Xml"));

    // What the whole program shows of the working branch follows.
    form->Localiza("COD_FILIAL", 1);
    form->BtEditar.click();
    form->btnEditar2.click();
    digita(*form, {{"APELIDO", "CENTRAL"}, {"COD_UF", 35}});
    EXPECT_EQ(salva(*form), "");
    form.reset();
    EXPECT_EQ(dados.qrFilial.string("APELIDO"), "CENTRAL");
    EXPECT_THAT(auditoria(), testing::SizeIs(1));
}

// A company that is in it would have another tax situation on each CT-e.
TEST_F(AdminRegisters, TheSimplesKeepsItsName)
{
    const auto form = abre("TfrmCadRegimeTributacao");
    form->Localiza("DESCRICAO", "SIMPLES NACIONAL");
    form->BtEditar.click();
    form->btnEditar2.click();
    digita(*form, {{"PORCENTAGEM_DESCONTO", "0,2"}});
    EXPECT_EQ(salva(*form), "");
    form->btnEditar2.click();
    digita(*form, {{"DESCRICAO", "SIMPLES"}});
    EXPECT_EQ(salva(*form), "O CT-e e os livros conhecem este regime pelo nome");
}

TEST_F(AdminRegisters, WhatBillsLookForStays)
{
    for (const auto &[tela, coluna, valor] : {std::tuple{"TfrmCadRegimeTributacao", "DESCRICAO", "SIMPLES NACIONAL"},
                                              {"TfrmCadCFOP", "COD_CFOP", "5353"}}) {
        const auto form = abre(tela);
        ASSERT_TRUE(form->Localiza(coluna, valor));
        form->BtEditar.click();
        disse.clear();
        form->BtExcluir.click();
        EXPECT_EQ(disse.boxes().value(0).buttons.size(), 1) << tela; // it isn't even asked
    }
}

TEST_F(AdminRegisters, ACertificateIsTakenInFromItsFile)
{
    const QString file = banco.folder() + "empresa.pfx";
    Paths::writeWhole(file, Autoridade::pfxDaEmpresa());
    ModalScript user;
    user.then<TfrmTelaComum>([&](TfrmTelaComum &certificates) {
        const auto install = [&](const char *password) {
            parte<Edit>(certificates, "edtArquivo").setText(file);
            parte<Edit>(certificates, "edtSenha").setText(password);
            parte<Button>(certificates, "btnInstalar").click();
        };
        install("errada");
        EXPECT_THAT(disse.last(), Contem("senha está errada"));
        EXPECT_TRUE(parte<Grid>(certificates, "grdCertificados").isEmpty());
        install("1234");
        certificates.BtGravar.click();
    });
    const auto form = abre("TfrmCadFilial");
    form->BtEditar.click();
    form->btnEditar2.click();
    parte<Button>(*form, "btnCertificado").click();
    EXPECT_FALSE(form->TbPrincipal.isNull("CERTIFICADO_DIGITAL"));
    EXPECT_GT(form->TbPrincipal.date("CTE_VENCIMENTO_CERTIFICADO"), QDate::currentDate().addDays(360));
}

TEST_F(AdminRegisters, ABranchCannotTakeTheCodeOfAnotherWithItsCnpj)
{
    banco.execute("insert into FILIAL (COD_FILIAL, CNPJ, APELIDO, RAZAO_SOCIAL, COD_UF, STATUS) "
                  "select 2, CNPJ, 'DEPOSITO', 'SERRA CLARA', 41, 'T' from FILIAL");
    const auto form = abre("TfrmCadFilial");
    form->Localiza("COD_FILIAL", 2);
    form->BtEditar.click();
    form->btnEditar2.click();
    digita(*form, {{"COD_FILIAL", 1}});
    EXPECT_EQ(salva(*form), "Código já cadastrado");
}

// The next start would open another one, and what is entered then is that one's.
TEST_F(AdminRegisters, TheBranchOfTheSettingsStaysOpen)
{
    banco.execute("insert into FILIAL (COD_FILIAL, CNPJ, APELIDO, RAZAO_SOCIAL, COD_UF, STATUS) "
                  "values (2, '90710001000201', 'CURITIBA', 'SERRA CLARA', 41, 'T')");
    dados.qrFilial.reopen();
    const auto desativa = [this](int filial) {
        const auto form = abre("TfrmCadFilial");
        form->Localiza("COD_FILIAL", filial);
        form->BtEditar.click();
        form->btnEditar2.click();
        digita(*form, {{"STATUS", "F"}});
        form->BtGravar.click();
        return disse.last();
    };
    dados.qrFilial.locate("COD_FILIAL", 2);
    EXPECT_THAT(desativa(1), Contem("Escolha outra em Parâmetros"));
    dados.qrFilial.locate("COD_FILIAL", 1);
    desativa(2);
    EXPECT_EQ(valor("select list(COD_FILIAL) from FILIAL where STATUS = 'T'"), "1");
}

TEST_F(AdminRegisters, FiscalCodesHaveFourDigits)
{
    const auto form = abre("TfrmCadCFOP");
    form->BtInserir.click();
    digita(*form, {{"COD_CFOP", 535}, {"DESCRICAO", "teste"}});
    EXPECT_EQ(salva(*form), "O código tem quatro dígitos");
    digita(*form, {{"COD_CFOP", 5353}});
    EXPECT_EQ(salva(*form), "Informe se é de entrada ou de saída");
    digita(*form, {{"ENTRADA_SAIDA", "S"}});
    EXPECT_EQ(salva(*form), "Código já cadastrado.\r\nO campo CFOP é o de outro cadastro.");
    digita(*form, {{"COD_CFOP", 5999}, {"DENTRO_FORA", "D"}});
    EXPECT_EQ(salva(*form), "");
    EXPECT_THAT(linha("select DESCRICAO, ENTRADA_SAIDA, DENTRO_FORA, COD_FILIAL from CFOP where COD_CFOP = 5999"),
                ElementsAre("TESTE", "S", "D", "1"));
    form->btnEditar2.click();
    auto &estado = parte<RadioGroup>(*form, "rdgEstado");
    estado.button(2)->click();
    EXPECT_EQ(estado.index(), 2) << "stored as none of the two";
}

TEST_F(AdminRegisters, PrintersKeepTheNamesOfTheSystem)
{
    {
        const auto form = abre("TfrmCadImpressoras");
        form->BtInserir.click();
        digita(*form, {{"NOME", "Etiquetas-Zebra"}, {"TIPO", "TXT"}, {"PORTA", "/tmp/saida.txt"}});
        EXPECT_EQ(salva(*form), "");
    }
    EXPECT_TRUE(dados.qrImpressoras.locate("NOME", "Etiquetas-Zebra")) << "at hand at once";
    EXPECT_EQ(dados.qrImpressoras.string("PORTA"), "/tmp/saida.txt");
}

} // namespace
