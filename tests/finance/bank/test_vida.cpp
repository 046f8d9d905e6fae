// One invoice, taken by hand through the real windows from its bill to its last receipt.
#include "cobranca.h"
#include "finance/bank/ProcessaRetorno.h"
#include "finance/invoices/cadastro/CadDuplicatas.h"
#include "finance/invoices/cadastro/Recebimento.h"
#include "finance/invoices/impressao/Formularios.h"
#include "finance/invoices/relatorios/RelatDuplicata.h"
#include "retorno.h"

using testing::HasSubstr;
using testing::Not;

namespace {

struct VidaDaDuplicata : Cobranca
{
    int numero = 0;

    void fatura(const char *pagador = "ACME", QVariantMap doCtrc = {})
    {
        doCtrc.insert({{"DESCONTO_PARA_DUPLICATA", 12}, {"COD_MANIFESTO", 1}});
        ctrc(++numero, 150, doCtrc);
        TfrmCadDuplicata tela;
        tela.BtInserirClick();
        tela.edtCliente.setValue(pagador);
        tela.edtVencimento.setDate({2024, 2, 10});
        tela.edtTipoFaturamento.setValue(1);
        tela.edtConvenio.setValue(1);
        tela.edtFilial.setValue(1);
        tela.edtCodCtrc.setValue(numero);
        tela.AddCtrcManualClick();
        ASSERT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
    }
    void remeteSelecionada(int convenio = 1, int quantas = 1)
    {
        TfrmRelatDuplicata tela;
        tela.Paginas.activate(tela.tabSelecionar);
        tela.edtConvenioCobranca.setValue(convenio);
        tela.rdgEnvio.setIndex(0);
        for (int uma = numero - quantas + 1; uma <= numero; ++uma) {
            tela.edtNumDuplicata.setValue(uma);
            tela.btnInserirDuplciata.click();
        }
        tela.BtGravarClick();
        tela.cdsNumeracao.clear();
        tela.BtCancelarClick();
    }
    // The slip as the customer holds it.
    std::string boleto(int filial = 1)
    {
        mostrados.clear();
        Duplicatas::Imprime(numero, numero, filial);
        const std::string papel = impresso();
        return papel.substr(std::min(papel.find("Pagar preferencialmente"), papel.size()));
    }
    QString barras() { return le(QString("select COD_BARRA from DUPLICATA where COD_DUPLICATA = %1").arg(numero)); }
    void abreNaTela(TfrmCadDuplicata &tela)
    {
        ASSERT_TRUE(tela.Localiza("COD_DUPLICATA", numero));
        tela.BtEditarClick();
    }
};

TEST_F(VidaDaDuplicata, PaperBarCodeFileAndScreenAgreeAtEachStep)
{
    const struct
    {
        int banco;
        const char *remessa, *retorno;
        int linha, vencimento; // where the file has the due date, and then the value
        const char *noArquivo;
    } convenios[] = {{756, "Remessa CNAB 240 Sicoob", "Retorno CNAB 400", 2, 78, "10022024000000000013800"},
                     {1, "Banco Brasil CNAB 400", "Banco Brasil CNAB 400", 1, 121, "1002240000000013800"}};
    for (const auto &c : convenios) {
        SCOPED_TRACE(c.remessa);
        convenio({{"COD_BANCO", c.banco},
                  {"PADRAO_ARQUIVO_REMESSA", c.remessa},
                  {"PADRAO_ARQUIVO_RETORNO", c.retorno},
                  {"CARTEIRA", c.banco == 1 ? "17" : "1"}});
        fatura();
        EXPECT_EQ(boleto(), "") << "no bank has it";

        remeteSelecionada();
        const QString arquivo = linhasDoArquivo(remessas + QString("Remessa %1.rem").arg(numero)).value(c.linha);
        EXPECT_EQ(arquivo.mid(c.vencimento - 1, QString(c.noArquivo).size()), c.noArquivo);
        const QString registrado = barras();
        EXPECT_EQ(registrado.mid(5, 14), "96220000013800");
        const std::string papel = boleto();
        EXPECT_THAT(papel, testing::AllOf(HasSubstr("10/02/2024"), HasSubstr("138,00")));
        if (c.banco == 1) EXPECT_THAT(papel, HasSubstr("17/01")) << "the wallet, as this bank writes it";

        TfrmCadDuplicata tela;
        abreNaTela(tela);
        tela.btnEditar2Click();
        tela.edtVencimento.setDate({2024, 3, 25});
        EXPECT_TRUE(tela.BtGravarClick());
        const QString adiado = barras();
        EXPECT_EQ(adiado.mid(5), QString(registrado).mid(5).replace(0, 4, "9666"));
        const std::string novo = boleto();
        EXPECT_THAT(novo, testing::AllOf(HasSubstr("25/03/2024"), HasSubstr("138,00"), Not(HasSubstr("10/02/2024"))));

        Paths::writeWhole(retornos + "a.ret", ArquivoDeRetorno(LeConvenio(1), {{.numero = numero, .pago = 138}}));
        mostrados.clear();
        TfrmProcessaRetorno().BtGravar.click();
        EXPECT_THAT(impresso(), HasSubstr("realizada com sucesso"));

        abreNaTela(tela);
        sim();
        tela.btnEstornarClick();
        EXPECT_EQ(tela.edtValorAPagar.money(), 138);
        EXPECT_EQ(barras(), adiado);
        EXPECT_EQ(boleto(), novo);

        TfrmRecebimentoDuplicatas recebimento;
        recebimento.edtDataPagamento.setDate({2024, 1, 20});
        recebimento.edtFormaPagamento.setValue(1);
        recebimento.edtLocalPagamento.setValue(1);
        recebimento.edtNumero.setValue(numero);
        recebimento.edtNumeroExit();
        EXPECT_EQ(recebimento.edtValorPago.money(), 138);
        EXPECT_FALSE(recebimento.edtConvenio.isWritable());
        recebimento.edtDesconto.setMoney(20); // granted to who pays now
        recebimento.BtGravarClick();
        EXPECT_EQ(le(QString("select VALOR_PAGO, DESCONTO from DUPLICATA where COD_DUPLICATA = %1").arg(numero)),
                  "130|20");
        EXPECT_EQ(barras(), adiado);
        abreNaTela(tela);
        sim();
        tela.btnEstornarClick();
        EXPECT_EQ(tela.edtValorAPagar.money(), 138);
        EXPECT_EQ(barras(), adiado);
    }
}

TEST_F(VidaDaDuplicata, IsItsOwnBranchsWhoeverWorksOnItAndAThirdPartyPaysItInPart)
{
    convenio({{"COD_BANCO", 1},
              {"PADRAO_ARQUIVO_REMESSA", "Banco Brasil CNAB 400"},
              {"CARTEIRA", "17"},
              {"PADRAO_ARQUIVO_RETORNO", "Banco Brasil CNAB 400"}});
    dados.qrFilial.reopen();
    dados.qrFilial.locate("COD_FILIAL", 2);
    disse.answer(Message::Answer::No); // begin it there all the same
    fatura("GAMA", {{"COD_CONSIGNATARIO", "GAMA"}, {"COD_PAGADOR", "GAMA"}});
    dados.qrFilial.locate("COD_FILIAL", 1);

    remeteSelecionada();
    const QStringList arquivo = linhasDoArquivo(remessas + "Remessa 1.rem");
    EXPECT_EQ(arquivo[1].mid(3, 14), "90710001000201");
    EXPECT_THAT(arquivo[1].toStdString(), testing::AllOf(HasSubstr("52998224725GAMA  "), HasSubstr("RUA A 5   ")));
    EXPECT_THAT(boleto(2), testing::AllOf(HasSubstr("SUL 90.710.001/0002-01"), HasSubstr("GAMA 529.982.247-25"),
                                          HasSubstr("138,00")));

    Paths::writeWhole(retornos + "a.ret", ArquivoDeRetorno(LeConvenio(1), {{.numero = numero, .pago = 100}}));
    TfrmProcessaRetorno().BtGravar.click();
    EXPECT_THAT(impresso(), HasSubstr("Valor pago menor"));
    TfrmCadDuplicata tela;
    abreNaTela(tela);
    sim();
    tela.btnEstornarClick();
    EXPECT_EQ(tela.edtValorAPagar.money(), 138);
}

TEST_F(VidaDaDuplicata, ASecondOkRegistersNothingTwice)
{
    fatura();
    remeteSelecionada();
    remeteSelecionada();
    EXPECT_EQ(disse.last(), "Estas duplicatas não serão entregues:\r\n1 (já enviada)");
    EXPECT_THAT(arquivosEm(remessas), testing::ElementsAre("Remessa 1.rem"));
}

TEST_F(VidaDaDuplicata, WhatItsCustomersRegisterLackedComesWithTheNextTry)
{
    fatura();
    banco.execute("update DUPLICATA set CEP_COBRANCA = null"); // made before the register had it
    banco.execute("update CLIENTE set ENDERECO_COBRANCA_CEP = null, ENDERECO_COBRANCA_NUMERO = '9'");
    remeteSelecionada();
    EXPECT_THAT(disse.last(), Contem("Complete o cadastro dele"));
    banco.execute("update CLIENTE set ENDERECO_COBRANCA_CEP = '13301999'");
    remeteSelecionada();
    EXPECT_EQ(le("select ENVIADA_PARA_BANCO, ENDERECO_COBRANCA, CEP_COBRANCA from DUPLICATA"), "T|RUA A 5 |13301999");
}

TEST_F(VidaDaDuplicata, DiscountedAtItsBankItKeepsItsSlip)
{
    fatura();
    remeteSelecionada();
    const std::string antes = boleto();
    QVariantMap descontada = LeConvenio(1);
    descontada.removeIf([](const auto &coluna) { return coluna.value().isNull(); });
    insere("CONVENIO_COBRANCA", descontada, {{"COD_CONVENIO", 2}, {"TIPO_CARTEIRA", "D"}});
    disse.answer(Message::Answer::No); // the bank was told otherwise: no file
    remeteSelecionada(2);
    EXPECT_EQ(le("select COD_CONVENIO_COBRANCA, DESCONTADA_SIMPLES from DUPLICATA"), "2|D");
    EXPECT_EQ(boleto(), antes);
}

TEST_F(VidaDaDuplicata, OneThatLostItsValueIsStillPrinted)
{
    convenio({{"PADRAO_ARQUIVO_REMESSA", "Bancoob 400"}});
    fatura();
    remeteSelecionada();
    banco.execute("update DUPLICATA set DESCONTO = VALOR");
    EXPECT_THAT(boleto(), HasSubstr("138,00"));
}

TEST_F(VidaDaDuplicata, ASlipGoesWithItsAgreementAndItsNumber)
{
    insere("CONVENIO_COBRANCA", {{"COD_CONVENIO", 2},
                                 {"DESCRICAO", "OUTRO"},
                                 {"STATUS", "T"},
                                 {"GERA_REMESSA", "F"},
                                 {"COD_BANCO", 756},
                                 {"PADRAO_ARQUIVO_REMESSA", "Banco Brasil CNAB 400"}});
    const QString boletos = "select COD_DUPLICATA, SEU_NUMERO, iif(COD_BARRA is null, '-', NOSSO_NUMERO) "
                            "from DUPLICATA";
    fatura();
    const QString antes = le(boletos);
    ASSERT_THAT(antes.toStdString(), Not(HasSubstr("-")));
    remeteSelecionada();

    // Another number here: the bank's title stays what it is, also when the invoice is saved again.
    Duplicatas::Renumera({1, 1}, 130);
    TfrmCadDuplicata tela;
    ASSERT_TRUE(tela.Localiza("COD_DUPLICATA", 130));
    tela.BtEditarClick();
    tela.btnEditar2Click();
    tela.mmoObs.setText("ligar na sexta");
    ASSERT_TRUE(tela.BtGravarClick());
    EXPECT_EQ(le(boletos), QString(antes).replace(0, 1, "130"));

    Duplicatas::EntregaAoBanco({130, 1}, 2, Duplicatas::Entrega::Enviada);
    EXPECT_EQ(le(boletos), "130|11|-");
}

} // namespace
