#include "../../app/programa.h"
#include "app/forms/OutraTela.h"
#include "app/forms/TelaComum.h"
#include "finance/payables/cadastros/PlanoDeContas.h"

using Message::Answer;

namespace {

class CadastrosDoCaixa : public Programa
{
public:
};

TEST_F(CadastrosDoCaixa, ASupplierIsCheckedInOrderAndGetsANumberOnlyWhenStoredWithoutADocument)
{
    auto tela = abre("TfrmCadFornecedor");
    tela->BtInserirClick();
    const std::tuple<const char *, QVariant, const char *> passos[] = {
        {"CONTATO", "JOÃO", "Informe a razão social"},
        {"RAZAO_SOCIAL", "BORRACHARIA", "Informe o número da inscrição estadual"},
        {"INSCRICAO", "110042490115", "Informe a UF"},
        {"COD_UF", 35, "Inscrição estadual inválida para SP"}};
    for (const auto &[coluna, dado, recusa] : passos) {
        digita(*tela, {{coluna, dado}});
        EXPECT_FALSE(tela->BtGravarClick());
        EXPECT_EQ(disse.last(), QString(recusa));
    }
    digita(*tela, {{"INSCRICAO", "110042490114"}});
    ASSERT_TRUE(tela->BtGravarClick()) << disse.last().toStdString();
    EXPECT_EQ(valorAqui("select CNPJ from FORNECEDOR"), QString::number(ValorGenerator("GEN_FORNECEDOR") - 1));
}

TEST_F(CadastrosDoCaixa, TwoSuppliersThatAreTypedAtOnceHaveCodesOfTheirOwn)
{
    const std::unique_ptr<TFrModeloCadastro> telas[] = {abre("TfrmCadFornecedor"), abre("TfrmCadFornecedor")};
    for (const auto &tela : telas) tela->BtInserirClick();
    for (int quem = 0; quem < 2; ++quem) {
        digita(*telas[quem], {{"CNPJ", quem ? "52998224725" : "11144477735"}, {"RAZAO_SOCIAL", "ANA"}, {"COD_UF", 35}});
        ASSERT_TRUE(telas[quem]->BtGravarClick()) << disse.last().toStdString();
    }
    EXPECT_EQ(valor("select list(COD_FORNECEDOR) from FORNECEDOR"), "1,2"); // the tax file knows them by it
}

TEST_F(CadastrosDoCaixa, APersonIsExemptAndIsNotRegisteredTwice)
{
    auto tela = abre("TfrmCadFornecedor");
    for (const char *nome : {"ANA", "OUTRA"}) {
        tela->BtInserirClick();
        digita(*tela, {{"CNPJ", "52998224725"}, {"RAZAO_SOCIAL", nome}, {"COD_UF", 35}});
        tela->BtGravarClick();
        EXPECT_FALSE(tela->Editando());
    }
    EXPECT_EQ(tela->TbPrincipal.string("RAZAO_SOCIAL"), "ANA");
    EXPECT_EQ(valorAqui("select list(JF || ' ' || INSCRICAO) from FORNECEDOR"), "F ISENTO");
}

TEST_F(CadastrosDoCaixa, WhoseNumberIsKnownAlreadyIsAskedForHisName)
{
    ModalScript usuario;
    usuario.then<TFrModeloCadastro>([](auto &tela) {
        EXPECT_EQ(tela.focusWidget()->objectName(), "edtRazaoSocial"); // or his name would replace the number
        EXPECT_EQ(tela.TbPrincipal.string("JF"), "F");
    });
    NovoRegistroCom("TfrmCadFornecedor", {{"CNPJ", "52998224725"}});
}

TEST_F(CadastrosDoCaixa, TheDocumentOfASupplierIsCorrectedOnlyToAnotherThatIsRightAndFree)
{
    for (const char *cnpj : {"90780008000100", "52998224725"})
        banco.execute(QString("insert into FORNECEDOR (CNPJ, RAZAO_SOCIAL, INSCRICAO, COD_UF, JF) "
                              "values ('%1', 'POSTO', '110042490114', 35, 'J')")
                          .arg(cnpj));
    const auto tela = abre("TfrmCadFornecedor");
    ASSERT_TRUE(tela->Localiza("CNPJ", "90780008000100"));
    tela->btnEditar2Click();
    for (const char *errado : {"9078000800011", "123", "", "52998224725"}) {
        digita(*tela, {{"CNPJ", errado}});
        EXPECT_FALSE(tela->BtGravarClick()) << errado;
    }
    EXPECT_EQ(disse.last(), "Este CNPJ/CPF já está cadastrado");
    digita(*tela, {{"CNPJ", "11444777000161"}});
    EXPECT_TRUE(tela->BtGravarClick()) << disse.last().toStdString();
    EXPECT_EQ(valor("select list(CNPJ || INSCRICAO) from FORNECEDOR where JF = 'J' and CNPJ starting with '1'"),
              "11444777000161110042490114");
}

TEST_F(CadastrosDoCaixa, ASuppliersStateIsThatOfHisTown)
{
    banco.execute("insert into FORNECEDOR (CNPJ, RAZAO_SOCIAL, INSCRICAO, COD_UF, JF, ENDERECO_CIDADE_IBGE) "
                  "values ('90780008000100', 'POSTO', 'ISENTO', 35, 'J', 3509502)");
    const auto tela = abre("TfrmCadFornecedor");
    tela->btnEditar2Click();
    digita(*tela, {{"COD_UF", 41}});
    EXPECT_FALSE(tela->BtGravarClick());
    EXPECT_THAT(disse.last(), Contem("Campinas é de SP"));
}

TEST_F(CadastrosDoCaixa, ATypeOfDocumentThatTheTaxFilesKnowStays)
{
    const auto tela = abre("TfrmCadTipoDocumento");
    for (const char *tipo : {"CTRC", "RECIBO"}) {
        ASSERT_TRUE(tela->Localiza("DESCRICAO", tipo));
        disse.answer(Answer::Yes);
        EXPECT_EQ(tela->BtExcluirClick(), QLatin1String(tipo) == u"RECIBO") << disse.last().toStdString();
        disse.clear();
    }
}

TEST_F(CadastrosDoCaixa, ABankRegisteredFromAnAccountBecomesItsBankAndItsCodeIsTaken)
{
    auto conta = abre("TfrmCadContasBancarias");
    conta->BtInserirClick();
    digita(*conta, {{"DESCRICAO", "movimento"}, {"CONTA", "45678"}, {"CONTA_DV", "9"}});
    EXPECT_FALSE(conta->BtGravarClick());
    EXPECT_EQ(disse.last(), "Informe o banco da conta\r\n"
                            "Esta lista ainda está vazia. Cadastre pelo + ao lado.");
    ModalScript modal;
    modal.then<TFrModeloCadastro>([](auto &novo) {
        digita(novo, {{"COD_BANCO", 756}, {"DESCRICAO", "COOPERATIVA"}});
        novo.BtGravarClick();
    });
    parte<Button>(*conta, "btnNovaEmpresa").click();
    digita(*conta, {{"AGENCIA", "3069-5"}});
    EXPECT_FALSE(conta->BtGravarClick());
    EXPECT_EQ(disse.last(), "Informe só os números. O dígito vai no campo DV, ao lado.");
    digita(*conta, {{"AGENCIA", "3069"}});
    ASSERT_TRUE(conta->BtGravarClick());
    EXPECT_EQ(valorAqui("select COD_BANCO || DESCRICAO || CAIXA_INTERNO || CONTA || ' ' || CONTA_DV "
                        "from CONTA_BANCARIA"),
              "756MOVIMENTOF45678 9");

    auto outro = abre("TfrmCadBanco");
    outro->BtInserirClick();
    digita(*outro, {{"COD_BANCO", 756}, {"DESCRICAO", "OUTRO"}});
    EXPECT_FALSE(outro->BtGravarClick());
    EXPECT_EQ(disse.last(), QString("O código do banco informado já está cadastrado"));
    outro->BtCancelarClick();
}

TEST(PlanoDeContas, OffersTheCodeAfterTheHighestSibling)
{
    const std::tuple<const char *, const char *, const char *> casos[] = {
        {"03", "", "03.01"},
        {"01.02", "01.02.07", "01.02.08"},
        {"01", "01.09", "01.10"},
        {"01.02", "01.02.99", "01.03.00"},
        {"", "09", "10"},
        {"", "", "01"},
        {"01.02.03.04.05.06.07.08", "", "01.02.03.04.05.06.07.08.01"}};
    for (const auto &[pai, irmao, proximo] : casos) EXPECT_EQ(ProximoCodigoDescritivo(pai, irmao), proximo);
}

TEST_F(CadastrosDoCaixa, TheChartGrowsBelowTheSelectedItemAndKeepsOneThatIsInUse)
{
    const auto tela = FormRegistry::create("TfrmCadPlanoConta");
    auto &janela = dynamic_cast<Window &>(*tela);
    auto &itens = *tela->findChild<Query *>("qrPlanoConta");
    itens.locate("CODIGO_DESCRITIVO", "02");
    ModalScript modal;
    for (const char *nome : {"DIESEL", "PNEUS"}) {
        modal.then<TfrmTelaComum>([nome](auto &item) {
            parte<Edit>(item, "edtDescricao").setText(nome);
            item.BtGravarClick();
        });
        parte<Button>(janela, "btnNovo").click();
    }
    const QString filhos =
        "select list(CODIGO_DESCRITIVO || ENTRADA_SAIDA || DESCRICAO) from PLANO_DE_CONTAS where COD_PAI = 2";
    EXPECT_EQ(valor(filhos), "02.01SDIESEL,02.02SPNEUS");

    disse.answer(Answer::Yes);
    parte<Button>(janela, "btnExcluir").click();
    EXPECT_THAT(disse.last().toStdString(), testing::HasSubstr("tem lançamentos ou itens abaixo"));

    banco.execute("insert into CAIXA_AJUSTE (COD_CAIXA_AJUSTE, COD_PLANO_CONTA) values (1, 3)");
    for (const char *codigo : {"02.02", "02.01"}) {
        ASSERT_TRUE(itens.locate("CODIGO_DESCRITIVO", codigo));
        disse.answer(Answer::Yes);
        parte<Button>(janela, "btnExcluir").click();
    }
    EXPECT_THAT(disse.last().toStdString(), testing::HasSubstr("tem lançamentos ou itens abaixo"));
    EXPECT_EQ(itens.string("DESCRICAO"), "DIESEL");
    EXPECT_EQ(valor(filhos), "02.01SDIESEL");
}

TEST_F(CadastrosDoCaixa, WhatIsBelowAnItemOfTheChartFollowsItsCodeAndNoTwoHaveTheSame)
{
    for (const char *item :
         {"3, 2, 'DIESEL', '02.01', 'S'", "4, 2, 'PNEUS', '02.02', 'S'", "5, 3, 'S10', '02.01.01', 'S'"})
        banco.execute(QString("insert into PLANO_DE_CONTAS values (%1)").arg(item));
    const auto tela = FormRegistry::create("TfrmCadPlanoConta");
    for (const auto &[codigo, recusa, esperado] :
         {std::tuple{"02.02", "O código 02.02 já é de PNEUS", "3:2 02.01,5:3 02.01.01"},
          {" 02.01.05 ", "", "3:2 02.01.05,5:3 02.01.05.01"}, // as it was typed, where it was
          {"07", "", "3:2 07,5:3 07.01"}}) {
        disse.clear();
        ModalScript modal;
        modal.then<TfrmTelaComum>([codigo](auto &item) {
            parte<Edit>(item, "edtCodigo").setText(codigo);
            item.BtGravarClick();
        });
        ASSERT_TRUE(tela->findChild<Query *>("qrPlanoConta")->locate("COD_PLANO_CONTA", 3));
        parte<Button>(dynamic_cast<Window &>(*tela), "btnAlterar").click();
        EXPECT_EQ(disse.last(), QString(recusa));
        EXPECT_EQ(valor("select list(COD_PLANO_CONTA || ':' || COD_PAI || ' ' || CODIGO_DESCRITIVO) "
                        "from PLANO_DE_CONTAS where COD_PLANO_CONTA in (3, 5)"),
                  esperado);
    }
}

TEST_F(CadastrosDoCaixa, WhoFoldsAGroupNoLongerMeansTheItemInIt)
{
    banco.execute("insert into PLANO_DE_CONTAS values (3, 2, 'DIESEL', '02.01', 'S')");
    const auto tela = FormRegistry::create("TfrmCadPlanoConta");
    auto &itens = *tela->findChild<Query *>("qrPlanoConta");
    ASSERT_TRUE(itens.locate("COD_PLANO_CONTA", 3));
    auto &arvore = *tela->findChild<QTreeView *>("treePlanoConta");
    arvore.collapse(arvore.currentIndex().parent());
    EXPECT_EQ(itens.integer("COD_PLANO_CONTA"), 2) << "\"Excluir Item\" would take one away that isn't seen";
}

} // namespace
