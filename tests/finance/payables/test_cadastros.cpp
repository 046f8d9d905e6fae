#include "../../app/programa.h"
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
        {"CONTATO", "JOÃO", "Informe a Razão Social "},
        {"RAZAO_SOCIAL", "BORRACHARIA", "Informe o número da inscrição estadual"},
        {"INSCRICAO", "110042490115", "Informe o UF"},
        {"COD_UF", 35, "Inscrição Estadual inválida para SP"}};
    for (const auto &[coluna, dado, recusa] : passos) {
        digita(*tela, {{coluna, dado}});
        EXPECT_FALSE(tela->BtGravarClick());
        EXPECT_EQ(disse.last(), QString(recusa));
    }
    digita(*tela, {{"INSCRICAO", "110042490114"}});
    ASSERT_TRUE(tela->BtGravarClick()) << disse.last().toStdString();
    EXPECT_EQ(valorAqui("select CNPJ from FORNECEDOR"), QString::number(ValorGenerator("GEN_FORNECEDOR") - 1));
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

TEST_F(CadastrosDoCaixa, TheDocumentOfASupplierIsCorrectedOnlyToAnotherThatIsRightAndFree)
{
    for (const char *cnpj : {"90780008000100", "52998224725"})
        banco.execute(QString("insert into FORNECEDOR (CNPJ, RAZAO_SOCIAL, INSCRICAO, COD_UF, JF) "
                              "values ('%1', 'POSTO', '110042490114', 35, 'J')").arg(cnpj));
    const auto tela = abre("TfrmCadFornecedor");
    ASSERT_TRUE(tela->Localiza("CNPJ", "90780008000100"));
    tela->btnEditar2Click();
    for (const char *errado : {"9078000800011", "123", "", "52998224725"}) {
        digita(*tela, {{"CNPJ", errado}});
        EXPECT_FALSE(tela->BtGravarClick()) << errado;
    }
    EXPECT_EQ(disse.last(), "Este CNPJ / CPF já está cadastrado");
    digita(*tela, {{"CNPJ", "11444777000161"}});
    EXPECT_TRUE(tela->BtGravarClick()) << disse.last().toStdString();
    EXPECT_EQ(valor("select list(CNPJ || INSCRICAO) from FORNECEDOR where JF = 'J' and CNPJ starting with '1'"),
              "11444777000161110042490114");
}

TEST_F(CadastrosDoCaixa, ABankRegisteredFromAnAccountBecomesItsBankAndItsCodeIsTaken)
{
    auto conta = abre("TfrmCadContasBancarias");
    conta->BtInserirClick();
    digita(*conta, {{"DESCRICAO", "movimento"}, {"CONTA", "45678"}, {"CONTA_DV", "9"}});
    EXPECT_FALSE(conta->BtGravarClick());
    EXPECT_EQ(disse.last(), "Informe o Banco da Conta");
    ModalScript modal;
    modal.then<TFrModeloCadastro>([](auto &novo) {
        digita(novo, {{"COD_BANCO", 756}, {"DESCRICAO", "COOPERATIVA"}});
        novo.BtGravarClick();
    });
    parte<Button>(*conta, "btnNovaEmpresa").click();
    ASSERT_TRUE(conta->BtGravarClick());
    EXPECT_EQ(valorAqui("select COD_BANCO || DESCRICAO || CAIXA_INTERNO || COD_CONTA from CONTA_BANCARIA"),
              "756MOVIMENTOF456789");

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

    for (const char *codigo : {"03", "02"}) { // what is below follows
        modal.then<TfrmTelaComum>([codigo](auto &item) {
            parte<Edit>(item, "edtCodigo").setText(codigo);
            item.BtGravarClick();
        });
        parte<Button>(janela, "btnAlterar").click();
        EXPECT_EQ(valor(filhos), QString("%1.01SDIESEL,%1.02SPNEUS").arg(codigo));
    }

    parte<Button>(janela, "btnExcluir").click();
    EXPECT_THAT(disse.last().toStdString(), testing::HasSubstr("possui itens abaixo dele"));

    banco.execute("insert into CAIXA_AJUSTE (COD_CAIXA_AJUSTE, COD_PLANO_CONTA) values (1, 3)");
    for (const char *codigo : {"02.02", "02.01"}) {
        ASSERT_TRUE(itens.locate("CODIGO_DESCRITIVO", codigo));
        disse.answer(Answer::Yes);
        parte<Button>(janela, "btnExcluir").click();
    }
    EXPECT_THAT(disse.last().toStdString(), testing::HasSubstr("já foi usado em lançamentos"));
    EXPECT_EQ(itens.string("DESCRICAO"), "DIESEL");
    EXPECT_EQ(valor(filhos), "02.01SDIESEL");
}

} // namespace
