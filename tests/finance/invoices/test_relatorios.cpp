#include "carteira.h"

#include "finance/invoices/custodia/CadMovimentacaoDuplicata.h"
#include "finance/invoices/custodia/ItemMovimentacao.h"
#include "finance/invoices/relatorios/RelatDuplicata.h"
#include "ui/files.h"

namespace {

using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

class Cobranca : public Carteira
{
protected:
    Cobranca()
    {
        duplicata(10, {{"DESCONTO", 10},
                       {"DATA_VENCIMENTO", QDate(2024, 1, 19)},
                       {"NOSSO_NUMERO", "19"},
                       {"COD_CONVENIO_COBRANCA", 1},
                       {"COD_USUARIO_RECEBIMENTO", 201}}); // reversed since
        duplicata(11, {{"CANCELADO", "T"}, {"DATA_VENCIMENTO", QDate(2024, 1, 19)}});
        duplicata(12, {{"DATA_PAGAMENTO", QDate(2024, 1, 15)},
                       {"VALOR_PAGO", 1000},
                       {"COD_CLIENTE", "BETA"},
                       {"COD_USUARIO_RECEBIMENTO", 201}});
    }
    static void intervalo(TfrmRelatDuplicata &tela, int de, int ate)
    {
        tela.Paginas.activate(tela.tabSelecionar);
        tela.edtConvenioCobranca.setValue(1);
        tela.edtIntervaloInicio.setValue(de);
        tela.edtIntervaloFim.setValue(ate);
        tela.btnIntervalo.click();
    }
};

TEST_F(Cobranca, EnterStopsAtIncludeWhereThereIsANumber)
{
    TfrmRelatDuplicata tela;
    tela.show();
    for (const auto &[numero, parada] :
         {std::pair<QVariant, QWidget *>({}, &tela.edtIntervaloInicio), {10, &tela.btnInserirDuplciata}}) {
        tela.edtNumDuplicata.setValue(numero);
        tela.edtNumDuplicata.focus();
        QTest::keyClick(&tela.edtNumDuplicata, Qt::Key_Return);
        EXPECT_EQ(tela.focusWidget(), parada);
    }
}

TEST_F(Cobranca, EachFilterFindsItsInvoices)
{
    faturado(1, 100, 10);
    faturado(2, 100, 10);
    using Tela = TfrmRelatDuplicata;
    const struct
    {
        void (*filtra)(Tela &);
        const char *numeros, *palavras;
    } casos[] = {
        {[](Tela &) {}, "10 11 12 ", ""},
        {[](Tela &t) { t.cbxPagas.setText("Vencidas"); }, "10 11 ", " - Duplicatas vencidas"},
        {[](Tela &t) { t.cbxPagas.setText("Não Pagas"); }, "10 11 ", " - Duplicatas não pagas"},
        {[](Tela &t) { t.cbxPagas.setText("Não Pagas"), t.cbxCanceladas.setText("Canceladas"); }, "11 ",
         " - Duplicatas canceladas - Duplicatas não pagas"},
        {[](Tela &t) { t.cbxCanceladas.setText("Não Canceladas"); }, "10 12 ", " - Duplicatas não canceladas"},
        {[](Tela &t) { t.cbxComDesconto.setChecked(true); }, "10 ", " - Duplicatas com descontos"},
        {[](Tela &t) { t.edtUsuario.setValue(201); }, "12 ", " - Recebidas por: MARIA"},
        {[](Tela &t) { t.edtCliente.setValue("BETA"); }, "12 ", " - Cliente 11.444.777/0001-61 - BETA"},
        {[](Tela &t) { t.edtCtrcInicio.setDate({2024, 1, 5}), t.edtCtrcFim.setDate({2024, 1, 5}); }, "10 ",
         " - CTRCs emitidos entre 05/01/2024 e 05/01/2024"},
    };
    for (const auto &caso : casos) {
        Tela tela;
        caso.filtra(tela);
        tela.BtGravarClick();
        QString numeros;
        for (bool mais = tela.qrRelat.first(); mais; mais = tela.qrRelat.next())
            numeros += tela.qrRelat.string("COD_DUPLICATA") + ' ';
        EXPECT_EQ(numeros, caso.numeros);
        EXPECT_EQ(tela.Filtro, caso.palavras);
    }
}

TEST_F(Cobranca, EachKindOfReportAddsUp)
{
    faturado(1, 100, 10);
    ctrc(2, 23, {{"COD_FILIAL", 2}, {"COD_DUPLICATA", 10}, {"COD_FILIAL_DUPLICATA", 1}});
    insere("DUPLICATA_ITENS",
           {{"COD_CTRC", 2}, {"COD_FILIAL_CTRC", 2}, {"COD_DUPLICATA", 10}, {"COD_FILIAL_DUPLICATA", 1}});
    // Paid, cancelled and charged again: what it had is in no sum.
    banco.execute("update DUPLICATA set DESCONTO = 7, JUROS = 3, VALOR_PAGO = 996 where CANCELADO = 'T'");
    banco.execute("update DUPLICATA set MULTA = 20, VALOR_PAGO = 1020 where COD_DUPLICATA = 12");
    TfrmRelatDuplicata tela;
    for (const auto &[tipo, total] : {std::pair{tela.Simples, "2.010,00"},
                                      {tela.DetalharCtrcs, "123,00"},
                                      {tela.SomenteCtrcs, "123,00"},
                                      {tela.ClienteComDuplicatas, "2.010,00"}}) {
        tela.rdgTipo.setIndex(tipo);
        tela.BtGravarClick();
        ASSERT_EQ(mostrados.size(), 1u);
        const std::string relatorio = recolheImpressos();
        EXPECT_THAT(relatorio, HasSubstr(total));
        if (tipo == tela.Simples)
            EXPECT_THAT(relatorio, HasSubstr("3 2.000,00 1.000,00 10,00 20,00 0,00 0,00 0,00 1.020,00 2.010,00"));
        if (tipo == tela.DetalharCtrcs) EXPECT_THAT(relatorio, Not(HasSubstr("Duplicata 11")));
        if (tipo == tela.ClienteComDuplicatas)
            EXPECT_THAT(relatorio, AllOf(HasSubstr("Qtd: 2 10,00 990,00"), HasSubstr("3 10,00 2.010,00 1.020,00")));
    }
    tela.rdgTipo.setIndex(tela.CompletoParaExcel);
    FileDialog::Script arquivos;
    arquivos.answer(banco.folder() + "duplicatas.csv");
    tela.BtGravarClick();
    QStringList valores;
    for (const QString &linha : linhasDoArquivo(banco.folder() + "duplicatas.csv"))
        valores << linha.section(';', 9, 9).remove(u'"');
    EXPECT_EQ(valores, (QStringList{"VALOR", "1.000,00", "1.000,00", "1.000,00", "1.000,00"}));
    tela.edtNumeroInicio.setValue(10);
    tela.BtGravarClick();
    EXPECT_EQ(disse.last(), "Informe o intervalo completo da numeração da duplicata");
}

TEST_F(Cobranca, WhatWasGivenUpDoesNotLookOwedAmongItsBills)
{
    duplicata(13, {{"DATA_PAGAMENTO", QDate(2024, 1, 18)}, {"VALOR_PAGO", 0}});
    faturado(1, 1000, 13);
    TfrmRelatDuplicata tela;
    tela.rdgTipo.setIndex(tela.DetalharCtrcs);
    tela.BtGravarClick();
    EXPECT_THAT(impresso(), HasSubstr("A pagar 1.000,00 Paga em 18/01/2024 Recebido 0,00"));
}

// Some customers share a document, and one had another name when the invoice was made.
TEST_F(Cobranca, EachCustomerHasHisInvoicesTogether)
{
    insere("CLIENTE", {{"COD_CLIENTE", "OBRA"}, {"CNPJ", "11222333000181"}, {"RAZAOSOCIAL", "ACME OBRA"}});
    duplicata(20, {{"COD_CLIENTE", "OBRA"}, {"VALOR", 300}});
    duplicata(21, {{"NOME_CLIENTE", "ZETA"}, {"VALOR", 5}});
    TfrmRelatDuplicata tela;
    tela.cbxPagas.setText("Não Pagas");
    tela.rdgTipo.setIndex(tela.ClienteComDuplicatas);
    tela.BtGravarClick();
    EXPECT_THAT(impresso(),
                AllOf(HasSubstr("/0001-81 ACME ITU"), HasSubstr("Qtd: 3 10,00 995,00"),
                      HasSubstr("/0001-81 ACME OBRA ITU"), HasSubstr("Qtd: 1 0,00 300,00"), Not(HasSubstr("ZETA"))));
}

TEST_F(Cobranca, TheListOutlivesTheDialogAndHandsOverWhatIsOpen)
{
    duplicata(13);
    duplicata(13, {{"COD_FILIAL", 2}});
    TfrmRelatDuplicata colega; // who only wants a report
    {
        TfrmRelatDuplicata tela;
        intervalo(tela, 10, 12);
        intervalo(tela, 10, 13);
        EXPECT_TRUE(disse.last().endsWith("Inclua-os um a um:\r\n13"));
        tela.BtCancelarClick();
    }
    colega.BtCancelarClick();
    banco.execute("update DUPLICATA set DESCONTO = DESCONTO + 100 where COD_DUPLICATA = 10"); // granted since
    TfrmRelatDuplicata tela;
    EXPECT_EQ(tela.lblTotal.text(), "Qtd: 2   Valor Total: 1.890,00");
    tela.Paginas.activate(tela.tabSelecionar);
    tela.edtConvenioCobranca.setValue(1);
    const QString entregues = "select COD_DUPLICATA, ENVIADA_PARA_BANCO, DESCONTADA_SIMPLES, NOSSO_NUMERO from "
                              "DUPLICATA where COD_CONVENIO_COBRANCA = 1";
    tela.rdgEnvio.setIndex(0);
    tela.BtGravarClick(); // the agreement has no folder: no file
    EXPECT_EQ(le("select count(*) from DUPLICATA where ENVIADA_PARA_BANCO = 'T'"), "0");

    disse.answer(Message::Answer::No);
    tela.BtGravarClick();
    EXPECT_EQ(le(entregues), "10|T|D|19");
    EXPECT_THAT(impresso(), AllOf(HasSubstr("COOPERATIVA - CARTEIRA DESCONTADA"),
                                  HasSubstr("Convênio Forma"))); // whose each invoice is

    tela.rdgEnvio.setIndex(1);
    tela.BtGravarClick();
    EXPECT_EQ(le(entregues), "10|F|D|");
}

TEST_F(Cobranca, SlipsThatCustomersHaveAreNotTakenBackInPassing)
{
    for (const auto &[convenio, cedente] : {std::pair{2, "123"}, {3, "456"}}) // another wallet, another payee
        insere("CONVENIO_COBRANCA",
               {{"COD_CONVENIO", convenio}, {"DESCRICAO", cedente}, {"STATUS", "T"}, {"COD_CEDENTE", cedente}});
    for (const int numero : {20, 21})
        duplicata(numero, {{"ENVIADA_PARA_BANCO", "T"}, {"NOSSO_NUMERO", "19"}, {"COD_CONVENIO_COBRANCA", 1}});
    TfrmRelatDuplicata tela;
    intervalo(tela, 20, 21);
    const struct
    {
        int convenio, envio;
        const char *depois;
    } casos[] = {{1, 1, "1|T|19; 1|T|19"}, {3, 0, "1|T|19; 1|T|19"}, {2, 0, "2|T|19; 2|T|19"}};
    for (const auto &[convenio, envio, depois] : casos) {
        tela.edtConvenioCobranca.setValue(convenio);
        tela.rdgEnvio.setIndex(envio);
        tela.BtGravarClick();
        EXPECT_EQ(le("select COD_CONVENIO_COBRANCA, ENVIADA_PARA_BANCO, NOSSO_NUMERO from DUPLICATA "
                     "where COD_DUPLICATA >= 20"),
                  depois);
    }
    tela.rdgEnvio.setIndex(1);
    sim();
    tela.BtGravarClick();
    EXPECT_EQ(le("select ENVIADA_PARA_BANCO, NOSSO_NUMERO from DUPLICATA where COD_DUPLICATA >= 20"), "F|; F|");
}

TEST_F(Cobranca, AnInvoiceIsInOneCustodyAtATime)
{
    TfrmCadMovimentacaoDuplicata primeira, segunda;
    ModalScript modal;
    const auto inclui = [&modal](TfrmCadMovimentacaoDuplicata &tela, int numero) {
        modal.then<TfrmItemMovimentacaoDuplicata>([numero](auto &item) {
            item.edtNumDuplicata.setValue(numero);
            item.BtGravar.click();
        });
        tela.btnInserirItemClick();
    };
    for (auto *tela : {&primeira, &segunda}) {
        tela->BtInserirClick();
        tela->edtTipoMovimentacao.setValue(1);
    }
    inclui(primeira, 11);
    EXPECT_TRUE(disse.last().startsWith("Esta duplicata está cancelada."));
    EXPECT_FALSE(primeira.BtGravarClick());
    inclui(primeira, 10);
    modal.then<TfrmItemMovimentacaoDuplicata>([](auto &item) {
        EXPECT_EQ(item.edtCodMinuta.number(), 11);
        item.Paginas.activate(item.tabMinuta);
        item.edtNome.setValue("DELTA");
        item.edtValor.setMoney(7);
        item.BtGravar.click();
    });
    primeira.btnInserirItemClick();
    EXPECT_EQ(primeira.lblTotal.text(), "Quantidade: 2 Total: 997,00");

    inclui(segunda, 10);
    EXPECT_TRUE(disse.last().startsWith("Esta duplicata está na movimentação Nº 1\r\nCadastrada no dia 20/01/2024"));
    primeira.qrItens.first();
    primeira.btnDetalharClick();
    inclui(segunda, 10);
    primeira.btnBloquearClick();
    EXPECT_TRUE(disse.last().endsWith("na movimentação Nº 2"));
    EXPECT_TRUE(primeira.BtGravarClick());
    EXPECT_TRUE(auditou("Desbloqueou o documento 10 - DUPLICATA no valor de 990,00 da movimentação Nº 1, responsável "
                        "MARIA"));

    primeira.btnImprimirClick();
    ASSERT_EQ(mostrados.size(), 1u);
    EXPECT_THAT(impresso(0), AllOf(HasSubstr("DELTA"), Not(HasSubstr("ACME"))));
    primeira.btnEditar2Click();
    primeira.qrItens.last();
    primeira.btnDetalharClick();
    primeira.btnImprimirClick();
    EXPECT_THAT(impresso(), AllOf(HasSubstr("MARIA"), Not(HasSubstr("DELTA"))));

    segunda.BtCancelarClick();
    EXPECT_EQ(le("select count(*) from DUPLICATA_MOVIMENTACAO_ITEM where BLOQUEADO = 'T'"), "0");
}

TEST_F(Cobranca, ACustodyIsTypedWhileAReturnFileIsBeingRead)
{
    TransactionGuard retorno(banco.connection); // which writes custodies of its own
    const QVariantMap deles{{"COD_DUPLICATA_MOVIMENTACAO", 1}, {"COD_FILIAL", 1}};
    insere("DUPLICATA_MOVIMENTACAO", deles);
    insere("DUPLICATA_MOVIMENTACAO_ITEM", deles, {{"COD_MOVIMENTACAO_ITEM", 1}});
    TfrmCadMovimentacaoDuplicata tela;
    tela.BtInserirClick();
    tela.edtTipoMovimentacao.setValue(1);
    ModalScript modal;
    modal.then<TfrmItemMovimentacaoDuplicata>([](auto &item) {
        item.edtNumDuplicata.setValue(10);
        item.BtGravar.click();
    });
    tela.btnInserirItemClick();
    EXPECT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
    retorno.commit();
    EXPECT_EQ(le("select COD_DUPLICATA_MOVIMENTACAO, COD_MOVIMENTACAO_ITEM from DUPLICATA_MOVIMENTACAO_ITEM "
                 "order by 1"),
              "1|1; 2|2");
    banco.execute("update DUPLICATA set CANCELADO = 'T' where COD_DUPLICATA = 10"); // nobody is to collect it
    tela.btnImprimirClick();
    EXPECT_THAT(impresso(), AllOf(HasSubstr("CANCELADA"), HasSubstr("Valor Total 0,00")));
    banco.execute("update DUPLICATA set CANCELADO = 'F', DATA_PAGAMENTO = current_date where COD_DUPLICATA = 10");
    insere("DUPLICATA_MOVIMENTACAO_ITEM", {{"COD_DUPLICATA_MOVIMENTACAO", 2}, {"COD_FILIAL", 1}},
           {{"COD_MOVIMENTACAO_ITEM", 3}, {"TIPO", "M"}, {"COD_MINUTA", 5}, {"BLOQUEADO", "T"}});
    tela.btnImprimirClick();
    const std::string papel = impresso();
    EXPECT_LT(papel.find("PAGA"), papel.find("MINUTA")) << "an invoice all the same";
    tela.btnEditar2Click();
    tela.btnDetalharClick();
    EXPECT_TRUE(auditou("Desbloqueou o documento 10 - DUPLICATA no valor de 990,00 da movimentação Nº 2, responsável "
                        "MARIA"));
}

} // namespace
