#include "carteira.h"

#include "app/forms/ConfirmarExcluir.h"
#include "app/forms/Justificativa.h"
#include "app/forms/ModeloPesquisa.h"
#include "finance/invoices/Numeracao.h"
#include "finance/invoices/cadastro/CadDuplicatas.h"
#include "finance/invoices/cadastro/Recebimento.h"

#include <QHeaderView>
#include <QTest>

namespace {

class Duplicata : public Carteira
{
protected:
    static void comeca(TfrmCadDuplicata &tela)
    {
        tela.BtInserirClick();
        tela.edtCliente.setValue("ACME");
        tela.edtVencimento.setDate({2024, 2, 10});
        tela.edtTipoFaturamento.setValue(1);
    }
    static void inclui(TelaDuplicata &tela, int ctrc, int filial = 1)
    {
        tela.edtFilial.setValue(filial);
        tela.edtCodCtrc.setValue(ctrc);
        tela.AddCtrcManualClick();
    }
    static void edita(TFrModeloCadastro &tela, int numero)
    {
        ASSERT_TRUE(tela.Localiza("COD_DUPLICATA", numero));
        tela.BtEditarClick();
        tela.btnEditar2Click();
    }
    static void recebe(TfrmRecebimentoDuplicatas &tela, int numero) // as far as its amounts
    {
        tela.edtDataPagamento.setDate({2024, 1, 20});
        tela.edtFormaPagamento.setValue(1);
        tela.edtLocalPagamento.setValue(1);
        tela.edtNumero.setValue(numero);
        tela.edtNumeroExit();
    }
    void cancela(TfrmTelaComum &tela)
    {
        ModalScript modal;
        modal.then<TfrmJustificativa>([](auto &motivo) {
            motivo.mmJustificativa.setText("ERRO");
            motivo.BtGravar.click();
        });
        tela.BtGravarClick();
    }
};

TEST_F(Duplicata, IsMadeOfItsCustomersBills)
{
    duplicata(120, {{"COD_FILIAL", 2}});
    banco.execute("update PARAMETROS_FATURAMENTO set NUM_DUPLICATA = 100");
    ctrc(1, 100, {{"DESCONTO_PARA_DUPLICATA", 5}});
    ctrc(2, 58, {{"DESCONTO_PARA_DUPLICATA", 3}});
    TfrmCadDuplicata tela;
    comeca(tela);
    tela.edtConvenio.setValue(1);
    inclui(tela, 1);
    tela.AddCtrcManualClick(); // the box has gone on to 2
    EXPECT_EQ(tela.lblResumo.text(), "Quatidade: 2 Total: 158,00");
    EXPECT_EQ(tela.edtValorAPagar.money(), 150);
    EXPECT_EQ(vinculos(), "1|; 2|");

    ASSERT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
    EXPECT_EQ(le("select VALOR, DESCONTO, SEU_NUMERO, ENDERECO_COBRANCA, UF_COBRANCA, right(left(COD_BARRA, 19), 10) "
                 "from DUPLICATA where COD_DUPLICATA = 121"), "158|8|1211|RUA A 5 |SP|0000015000");
    EXPECT_EQ(vinculos(), "1|121; 2|121");
    EXPECT_EQ(le("select NUM_DUPLICATA from PARAMETROS_FATURAMENTO"), "101");
    EXPECT_EQ(tela.qrItensDuplicata.countRows(), 2);
    EXPECT_TRUE(auditou("INSERT DUPLICATA 121 ")) << "who restores a backup is told that it is missing";
    EXPECT_TRUE(auditou("Incluiu o CTe 2 Filial 1 na Duplicata n° 121 do Cliente 11222333000181 - ACME"));
}

TEST_F(Duplicata, AnAmountThatWasChargedBeforeItsBillsStaysUnlessTheClerkSaysSo)
{
    duplicata(7, {{"VALOR", 500}}); // a month's dispatch notes
    ctrc(1, 157);
    ctrc(2, 0); // by contract
    ctrc(3, 50);
    ctrc(4, 20);
    TfrmCadDuplicata tela;
    edita(tela, 7);
    const auto valorCom = [&](int numero, Message::Answer mantem) {
        disse.clear();
        disse.answer(Message::Answer::Yes).answer(mantem); // it is on no manifest
        inclui(tela, numero);
        disse.clear();
        return le("select VALOR from DUPLICATA") + " com " + vinculos();
    };
    EXPECT_EQ(valorCom(1, Message::Answer::Cancel), "500 com 1|; 2|; 3|; 4|");
    EXPECT_EQ(valorCom(1, Message::Answer::Yes), "500 com 1|7; 2|; 3|; 4|");
    EXPECT_EQ(valorCom(3, Message::Answer::No), "500 com 1|7; 2|; 3|7; 4|") << "asked once";
    tela.edtValor.setMoney(600); // not saved yet
    EXPECT_EQ(valorCom(2, Message::Answer::No), "500 com 1|7; 2|7; 3|7; 4|") << "unasked";
    EXPECT_EQ(tela.edtValor.money(), 600);
    EXPECT_EQ(valorCom(4, Message::Answer::No), "227 com 1|7; 2|7; 3|7; 4|7");
}

TEST_F(Duplicata, ABillThatWasLeftOutIsNotOfferedToTheNextInvoice)
{
    ctrc(1, 100);
    TfrmCadDuplicata tela;
    for (const bool salva : {true, false}) {
        comeca(tela);
        if (salva) inclui(tela, 1);
        tela.edtCodCtrc.clear();
        QTest::keyClicks(&tela.edtCodCtrc, "99");
        tela.AddCtrcManual.click(); // there is none
        salva ? void(tela.BtGravarClick()) : tela.BtCancelarClick();
        EXPECT_FALSE(tela.Editando());
        EXPECT_EQ(tela.edtCodCtrc.text(), "");
    }
}

TEST_F(Duplicata, WhereCustomersShareADocumentTheClerkSaysWhichIsBilled)
{
    insere("CLIENTE", {{"COD_CLIENTE", "OBRA"}, {"CNPJ", "11222333000181"}, {"RAZAOSOCIAL", "ACME, OBRA 2"}});
    TfrmCadDuplicata tela;
    comeca(tela);
    tela.edtCliente.clear();
    QStringList escolhidos; // each brings his address and his notices
    tela.edtCliente.onChange([&] { escolhidos << tela.qrCliente.string("COD_CLIENTE"); });
    ModalScript modal;
    const auto digita = [&](const char *este) {
        modal.then<TfrmModeloPesquisa>([este](auto &pesquisa) {
            EXPECT_EQ(pesquisa.TbPrincipal.countRows(), 2);
            pesquisa.TbPrincipal.locate("COD_CLIENTE", este);
            (*este ? pesquisa.BtGravar : pesquisa.BtCancelar).click();
        });
        tela.edtCnpj.setText("11222333000181");
        EXPECT_EQ(tela.edtCnpj.accepts(), *este != 0) << "who gives up saves nothing";
        return tela.TbPrincipal.string("COD_CLIENTE");
    };
    EXPECT_EQ(digita(""), "");
    EXPECT_TRUE(tela.edtCnpj.isEmpty()) << "nobody was chosen";
    EXPECT_EQ(digita("OBRA"), "OBRA");
    EXPECT_EQ(escolhidos, QStringList{"OBRA"}) << "and not first the other one";
    EXPECT_TRUE(tela.edtCnpj.accepts()) << "asked once";
}

TEST_F(Duplicata, WhatKeepsACustomerFromBeingBilledIsToldAlsoWhereItIsTyped)
{
    insere("DUPLICATA_PENDENCIAS", {{"COD_DUPLICATA_PENDENCIA", 1}, {"COD_FILIAL", 1}, {"COD_CLIENTE", "ACME"},
                                    {"COMENTARIO", "AGUARDAR PEDIDO"}, {"CONCLUIDO", "F"}});
    const auto avisos = testing::ElementsAre("Há pendências para faturar este cliente:\r\n"
                                             "Pendências Cadastradas: AGUARDAR PEDIDO");
    TfrmCadDuplicata tela;
    comeca(tela);
    EXPECT_THAT(disse.texts(), avisos);
    tela.BtCancelarClick();
    tela.BtInserirClick();
    disse.clear();
    tela.TbPrincipal.set("COD_CLIENTE", "ACME"); // as his own window begins it
    tela.AtualizaTela();
    EXPECT_THAT(disse.texts(), avisos);

    ctrc(1, 100, {{"MODELO", 57}});
    disse.clear();
    inclui(tela, 1);
    EXPECT_THAT(disse.texts(), testing::ElementsAre("O CT-e 1 ainda não foi autorizado pela SEFAZ\r\n"
                                                    "Este CTRC ainda não foi manifestado\r\nDeseja Continuar?"));
}

TEST_F(Duplicata, AreNotShownAsOrderedByWhatTheyCannotBeOrderedBy)
{
    TfrmCadDuplicata tela;
    tela.show();
    QHeaderView &titulos = *tela.grdPesquisa.horizontalHeader();
    const auto clica = [&titulos](int coluna) {
        const QPoint meio(titulos.sectionViewportPosition(coluna) + titulos.sectionSize(coluna) / 2, 5);
        QTest::mouseClick(titulos.viewport(), Qt::LeftButton, {}, meio);
        return titulos.sortIndicatorSection();
    };
    constexpr int vencimento = 3, valor = 4;
    EXPECT_EQ(clica(vencimento), vencimento);
    EXPECT_EQ(clica(valor), vencimento);
}

TEST_F(Duplicata, TakesBillsOfTwoBranchesThatHaveOneNumber)
{
    ctrc(1, 100);
    ctrc(1, 50, {{"COD_FILIAL", 2}});
    TfrmCadDuplicata tela;
    comeca(tela);
    inclui(tela, 1);
    inclui(tela, 1, 2);
    ASSERT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
    EXPECT_EQ(le("select COD_CTRC, COD_FILIAL_CTRC from DUPLICATA_ITENS order by 2"), "1|1; 1|2");
    EXPECT_EQ(le("select VALOR from DUPLICATA"), "150");
}

TEST_F(Duplicata, ANumberThatAnotherBranchTookMeanwhileIsFollowedByTheNext)
{
    ctrc(1, 100);
    TfrmCadDuplicata tela;
    comeca(tela);
    inclui(tela, 1);
    duplicata(1, {{"COD_FILIAL", 2}});
    ASSERT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
    EXPECT_EQ(le("select COD_DUPLICATA, COD_FILIAL from DUPLICATA order by 1"), "1|2; 2|1");
    EXPECT_EQ(vinculos(), "1|2");
}

TEST_F(Duplicata, AColleagueMayInvoiceWhileTheSaveAsks)
{
    TfrmCadDuplicata tela;
    comeca(tela);
    tela.edtValor.setValue("500");
    const Message::Shower antes = Message::setShower([this](const Message::Box &) { // that it has no bills
        duplicata(1);
        return Message::Answer::Yes;
    });
    EXPECT_TRUE(tela.BtGravarClick());
    Message::setShower(antes);
    EXPECT_EQ(le("select COD_DUPLICATA, VALOR from DUPLICATA order by 1"), "1|1000; 2|500");
}

TEST_F(Duplicata, AnotherCustomerIsAskedAboutWhenTheBillsAreNotHis)
{
    ctrc(1, 100);
    TfrmCadDuplicata tela;
    comeca(tela);
    inclui(tela, 1);
    tela.edtValor.setValue("90");
    tela.edtCliente.setValue("GAMA");
    EXPECT_EQ(tela.edtValor.text(), "90,00") << "what was agreed on stays";
    tela.edtValor.setValue("100");
    disse.answer(Message::Answer::No);
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_EQ(disse.last(), "O frete destes CTRC é pago por outro cliente: 1\r\nDeseja continuar?");
    tela.edtCliente.setValue("ACME");
    EXPECT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
}

TEST_F(Duplicata, ABillKeepsTheCapitalsOfItsPayersCode)
{
    ctrc(1, 100);
    banco.execute("update CLIENTE set COD_CLIENTE = 'Acme' where COD_CLIENTE = 'ACME'");
    TfrmCadDuplicata tela;
    comeca(tela);
    tela.edtCliente.setValue("Acme");
    inclui(tela, 1);
    EXPECT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
    EXPECT_EQ(vinculos(), "1|1");
}

TEST_F(Duplicata, BillsAddedForACustomerWhoIsGivenUpAreTold)
{
    duplicata(7, {{"VALOR", 0}});
    ctrc(2, 50, {{"COD_PAGADOR", "BETA"}});
    TfrmCadDuplicata tela;
    edita(tela, 7);
    tela.edtCliente.setValue("BETA");
    inclui(tela, 2);
    tela.BtCancelarClick();
    EXPECT_EQ(disse.last(), "O frete destes CTRC é pago por outro cliente: 2\r\nEles continuam nesta duplicata.");
    EXPECT_EQ(le("select COD_CLIENTE, VALOR from DUPLICATA"), "ACME|50");
}

TEST_F(Duplicata, TheMarkedBillIsTakenOffAndNoNeighbourWhereAColleagueHasDoneSo)
{
    duplicata(7);
    for (const int numero : {1, 2, 3, 4}) faturado(numero, 50, 7);
    TfrmCadDuplicata tela;
    tela.BtEditarClick();
    tela.qrItensDuplicata.locate("COD_CTRC", 3);
    tela.btnEditar2Click();
    sim();
    tela.btnRemoverCtrcClick();
    EXPECT_EQ(vinculos(), "1|7; 2|7; 3|; 4|7");
    tela.BtCancelarClick();

    tela.qrItensDuplicata.locate("COD_CTRC", 2);
    banco.execute("delete from DUPLICATA_ITENS where COD_CTRC = 2");
    banco.execute("update CTRC set COD_DUPLICATA = null, COD_FILIAL_DUPLICATA = null where CODIGO = 2");
    tela.btnEditar2Click();
    sim();
    tela.btnRemoverCtrcClick();
    EXPECT_EQ(vinculos(), "1|7; 2|; 3|; 4|7");
}

TEST_F(Duplicata, TheMarkedBillIsTakenOffAlsoWhereAColleagueHasChangedIt)
{
    duplicata(7);
    for (const int numero : {1, 2, 3}) faturado(numero, 50, 7);
    TfrmCadDuplicata tela;
    edita(tela, 7);
    tela.qrItensDuplicata.locate("COD_CTRC", 2);
    banco.execute("update CTRC set DESCONTO_PARA_DUPLICATA = 5 where CODIGO = 2");
    ASSERT_TRUE(tela.BtGravarClick()) << qPrintable(disse.last());
    tela.btnEditar2Click();
    sim();
    tela.btnRemoverCtrcClick();
    EXPECT_EQ(vinculos(), "1|7; 2|; 3|7");
}

TEST_F(Duplicata, WhoLeavesABillOutTypesTheNextOneInItsPlace)
{
    for (const int numero : {1, 2}) ctrc(numero, 50);
    TfrmCadDuplicata tela;
    tela.show();
    comeca(tela);
    tela.edtFilial.setValue(1);
    tela.edtCodCtrc.setFocus();
    disse.answer(Message::Answer::No).answer(Message::Answer::Yes); // neither is on a manifest
    for (const Qt::Key tecla : {Qt::Key_1, Qt::Key_Return, Qt::Key_Return, Qt::Key_2, Qt::Key_Return, Qt::Key_Return})
        QTest::keyClick(tela.focusWidget(), tecla);
    ASSERT_EQ(tela.cdsCtrcsDoCliente.countRows(), 1);
    EXPECT_EQ(tela.cdsCtrcsDoCliente.integer("COD_CTRC"), 2);
}

TEST_F(Duplicata, WhoGivesUpReadsWhichBillsHeHasTakenOff)
{
    duplicata(7);
    ctrc(1, 100);
    ctrc(2, 50);
    TfrmCadDuplicata tela;
    edita(tela, 7);
    inclui(tela, 1);
    inclui(tela, 2);
    ASSERT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
    edita(tela, 7);
    for (int quantos = 2; quantos > 0; --quantos) {
        disse.answer(Message::Answer::Yes);
        tela.btnRemoverCtrcClick();
    }
    inclui(tela, 1);
    tela.BtCancelarClick();
    EXPECT_EQ(disse.last(), "Estes CTRC já foram retirados desta duplicata e ficam sem faturar: 2");
    EXPECT_EQ(vinculos(), "1|7; 2|");
    edita(tela, 7);
    disse.clear();
    tela.BtCancelarClick();
    EXPECT_EQ(disse.last(), "") << "once";
}

TEST_F(Duplicata, HasADayOfIssue)
{
    TfrmCadDuplicata tela;
    comeca(tela);
    tela.edtEmissao.setValue({});
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_EQ(disse.last(), "Informe a data de emissão");
    tela.edtEmissao.setDate(Clock::today().addDays(20)); // the due date, typed one field before
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_TRUE(disse.last().startsWith("A data informada é maior que a data atual"));
    // One that came without it is received all the same.
    tela.BtCancelarClick();
    duplicata(7, {{"DATA_EMISSAO", {}}, {"ENVIADA_PARA_BANCO", "T"}});
    edita(tela, 7);
    EXPECT_EQ(tela.focusWidget(), &tela.edtVencimento);
    EXPECT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
}

TEST_F(Duplicata, TellsInWhoseNameItIsPrintedUntilASaveTakesTheCorrectedRegister)
{
    duplicata(7);
    banco.execute("update CLIENTE set RAZAOSOCIAL = 'ACME NOVA', CNPJ = '11444777000242' where COD_CLIENTE = 'ACME'");
    TfrmCadDuplicata tela;
    ASSERT_TRUE(tela.Localiza("COD_DUPLICATA", 7));
    tela.BtEditarClick();
    EXPECT_EQ(tela.lblSituacao.text(), "Emitida em nome de ACME, 11.222.333/0001-81");
    tela.btnEditar2Click();
    ASSERT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
    EXPECT_EQ(tela.lblSituacao.text(), "");
    EXPECT_EQ(le("select NOME_CLIENTE, CNPJ from DUPLICATA"), "ACME NOVA|11444777000242");
}

TEST_F(Duplicata, OnceItIsAtTheBankOrPaidItKeepsThePayerThatItWasMadeOutTo)
{
    duplicata(7, {{"ENVIADA_PARA_BANCO", "T"}});
    duplicata(8, {{"DATA_PAGAMENTO", QDate(2024, 1, 15)}, {"VALOR_PAGO", 1000}});
    banco.execute("update CLIENTE set RAZAOSOCIAL = 'ACME NOVA', CNPJ = '11444777000242' where COD_CLIENTE = 'ACME'");
    for (const int numero : {7, 8}) {
        TfrmCadDuplicata tela;
        edita(tela, numero);
        tela.mmoObs.setText("LIGAR ANTES");
        ASSERT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
    }
    EXPECT_EQ(le("select NOME_CLIENTE, CNPJ, OBS from DUPLICATA"),
              "ACME|11222333000181|LIGAR ANTES; ACME|11222333000181|LIGAR ANTES");

    const auto avancada = FormRegistry::create<TelaDuplicata>("TfrmDuplicataAlteracaoAvancada");
    edita(*avancada, 7);
    avancada->edtCliente.setValue("BETA");
    EXPECT_FALSE(avancada->BtGravarClick());
    EXPECT_THAT(disse.last(), Contem("O banco tem a duplicata 7 em nome de ACME"));

    TfrmCadDuplicata tela;
    edita(tela, 8);
    tela.edtCliente.setValue("BETA");
    sim(2);
    ASSERT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
    EXPECT_EQ(le("select NOME_CLIENTE, CNPJ from DUPLICATA where COD_DUPLICATA = 8"), "BETA|11444777000161");
}

TEST_F(Duplicata, RefusesBillsThatMayNotComeOn)
{
    duplicata(7);
    ctrc(1, 10, {{"CANCELADO", "T"}, {"MOTIVO_CANCELADO", "ENGANO"}});
    faturado(2, 10, 7);
    ctrc(3, 10);
    insere("CTRC_BLOQUEADOS", {{"COD_CTRC", 3}, {"COD_FILIAL_CTRC", 1}, {"MOTIVO", "AVARIA"}});
    ctrc(4, 10, {{"COD_PAGADOR", "BETA"}});
    ctrc(5, 10);
    faturado(6, 10, 7);
    ctrc(7, 8, {{"TIPO_CTRC", "SUBSTITUIÇÃO"}, {"ANULAR_COD", 6}});
    ctrc(8, 10, {{"PROTOCOLO_CANCELAMENTO", "135240000000001"}});
    banco.execute("insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL, NOMEFANTASIA, INSCRICAO, "
                  "ENDERECO_ENTREGA_CIDADE) select 'FAZENDA', CNPJ, RAZAOSOCIAL, 'LEITE', '9012345663', 'LAPA' "
                  "from CLIENTE where COD_CLIENTE = 'BETA'");
    ctrc(10, 10, {{"COD_PAGADOR", "FAZENDA"}});
    ctrc(11, 0, {{"DATA_EMISSAO", {}}, {"COD_CLIENTE_ORIGEM", {}}, {"COD_PAGADOR", {}}});
    TfrmCadDuplicata tela;
    comeca(tela);
    inclui(tela, 5);
    const std::pair<int, const char *> casos[] = {
        {9, "Ctrc não encontrado"},
        {1, "Este CTRC está Cancelado\r\nMotivo: ENGANO"},
        {2, "Este CTRC já foi faturado. Verifique os dados\r\n\r\nCTRC: 2\r\nDuplicata: 7"},
        {3, "Este CTRC está bloqueado\r\nMotivo: AVARIA"},
        {4, "Este CTRC está cadastrado como FOB\r\ne seu pagamento é de reponsabilidade do cliente\r\n11444777000161 - "
            "BETA"},
        {10, "Este CTRC está cadastrado como Redespacho\r\ne seu pagamento é de reponsabilidade do cliente\r\n"
             "11444777000161 - BETA, LEITE, inscrição 9012345663, LAPA"}, // which of two farms, homes or departments
        {11, "Este CTRC foi aberto no recebimento da mercadoria"}, // it couldn't be typed any more
        {5, "O ctrc 5 já foi adcionado na lista "},
        {7, "O CTRC 7 (8,00) substitui o CTRC 6 (10,00), já cobrado na duplicata 7\r\nDeseja cobrá-lo também?"},
        {8, "Este CTRC está cancelado ou negado na SEFAZ"}}; // the save would refuse the whole invoice
    for (const auto &[numero, aviso] : casos) {
        inclui(tela, numero);
        EXPECT_THAT(disse.last().toStdString(), testing::StartsWith(aviso));
    }
    EXPECT_EQ(tela.cdsCtrcsDoCliente.countRows(), 1);
}

TEST_F(Duplicata, ABillThatAColleagueTookMeanwhileStopsTheWholeSave)
{
    ctrc(1, 100);
    ctrc(2, 50);
    TfrmCadDuplicata tela;
    comeca(tela);
    inclui(tela, 1);
    inclui(tela, 2);
    duplicata(7, {{"COD_FILIAL", 2}});
    banco.execute("update CTRC set COD_DUPLICATA = 7, COD_FILIAL_DUPLICATA = 2 where CODIGO = 2");

    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_EQ(disse.last(), "O CTRC 2 da filial 1 já foi faturado, cancelado ou anulado");
    EXPECT_EQ(vinculos(), "1|; 2|7");
    EXPECT_EQ(le("select COD_DUPLICATA from DUPLICATA"), "7");
    EXPECT_FALSE(auditou("Incluiu"));

    sim();
    tela.btnRemoverCtrcClick();
    ASSERT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
    EXPECT_EQ(vinculos(), "1|1; 2|7");
}

TEST_F(Duplicata, ABillThatIsCorrectedBeforeTheSaveIsNotChargedAtItsFormerPrice)
{
    ctrc(1, 100);
    TfrmCadDuplicata tela;
    comeca(tela);
    inclui(tela, 1);
    for (const char *correcao : {"VALOR_TOTAL = 900", "COD_PAGADOR = 'BETA'"}) {
        banco.execute(QString("update CTRC set ") + correcao);
        EXPECT_FALSE(tela.BtGravarClick());
        EXPECT_THAT(disse.last().toStdString(), testing::StartsWith("O CTRC 1 mudou depois de ser adicionado aqui"));
        banco.execute("update CTRC set VALOR_TOTAL = 100, COD_PAGADOR = 'ACME'");
    }
    EXPECT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
}

TEST_F(Duplicata, ABillWhosePayerChangesDuringTheQuestionsStaysOffHisInvoice)
{
    duplicata(7);
    ctrc(1, 100);
    TfrmCadDuplicata tela;
    edita(tela, 7);
    const Message::Shower antes = Message::setShower([this](const Message::Box &pergunta) {
        banco.execute("update CTRC set COD_PAGADOR = 'BETA'");
        return pergunta.standard;
    });
    EXPECT_THROW(inclui(tela, 1), Duplicatas::Recusa);
    Message::setShower(antes);
    EXPECT_EQ(vinculos(), "1|");
}

TEST_F(Duplicata, BillsChangedOnASavedOneStayWithTheirValueWhenTheEditIsCancelled)
{
    duplicata(7, {{"VALOR", 100}, {"COD_CONVENIO_COBRANCA", 1}});
    faturado(1, 100, 7);
    ctrc(2, 50);
    TfrmCadDuplicata tela;
    edita(tela, 7);
    tela.edtIdentificador.setValue("LOTE 3");
    inclui(tela, 2);
    EXPECT_EQ(tela.edtIdentificador.text(), "LOTE 3");
    tela.qrItensDuplicata.first();
    sim();
    tela.btnRemoverCtrcClick();
    tela.BtCancelarClick();
    EXPECT_EQ(vinculos(), "1|; 2|7");
    EXPECT_EQ(le("select VALOR, IDENTIFICADOR, right(left(COD_BARRA, 19), 6) from DUPLICATA"), "50||005000");
    EXPECT_EQ(tela.edtValor.money(), 50);
    EXPECT_TRUE(auditou("UPDATE DUPLICATA 7 Mudou os CTRC da duplicata n° 7")) << "who has lowered it, and from what";
}

TEST_F(Duplicata, AnAmountThatWasTypedAndGivenUpLeavesItsBillsChargedOnce)
{
    duplicata(7, {{"VALOR", 150}});
    faturado(1, 100, 7);
    faturado(2, 50, 7);
    TfrmCadDuplicata tela;
    for (const char *valor : {"50", "150"}) { // the first bill leaves, and comes back
        edita(tela, 7);
        tela.edtValor.setMoney(140); // as agreed on for both
        sim(2); // it stays
        *valor == '5' ? tela.btnRemoverCtrcClick() : inclui(tela, 1);
        EXPECT_EQ(tela.edtValor.money(), 140);
        tela.BtCancelarClick();
        EXPECT_EQ(le("select VALOR from DUPLICATA"), valor);
    }
}

// As when its price has to be corrected.
TEST_F(Duplicata, ADiscountThatWasAgreedOnStaysWhenTheOnlyBillIsTakenOffAndPutBack)
{
    duplicata(7, {{"VALOR", 100}, {"DESCONTO", 9}});
    faturado(1, 100, 7);
    for (const char *antes : {"", "update DUPLICATA set DESCONTO = 0"}) { // he no longer gets it
        banco.execute(*antes ? antes : "update DUPLICATA set DESCONTO = 9");
        TfrmCadDuplicata tela;
        edita(tela, 7);
        sim();
        tela.btnRemoverCtrcClick();
        EXPECT_TRUE(tela.BtGravarClick());
        EXPECT_EQ(le("select VALOR, DESCONTO from DUPLICATA"), "0|0");
        tela.btnEditar2Click();
        sim();
        inclui(tela, 1);
        EXPECT_EQ(le("select VALOR, DESCONTO from DUPLICATA"), *antes ? "100|0" : "100|9");
        EXPECT_EQ(le("select coalesce(DESCONTO_COMBINADO, 0) from DUPLICATA"), "0");
    }
}

TEST_F(Duplicata, AnAgreedDiscountStaysWhenAPaidOnesOnlyBillIsReplaced)
{
    for (const int numero : {7, 8}) {
        duplicata(numero, {{"VALOR", 100}, {"DESCONTO", 9}});
        faturado(numero, 100, numero);
        ctrc(numero + 10, 120);
        banco.execute("update DUPLICATA set DATA_PAGAMENTO = '2024-01-15', VALOR_PAGO = 91 where COD_DUPLICATA = "
                      + QString::number(numero));
        TfrmCadDuplicata tela;
        edita(tela, numero);
        sim();
        tela.btnRemoverCtrcClick();
        EXPECT_TRUE(tela.BtGravarClick());
        const auto estorna = [&] {
            sim();
            tela.btnEstornarClick();
        };
        if (numero == 7) estorna(); // before the other comes, or afterwards
        tela.btnEditar2Click();
        sim(2);
        inclui(tela, numero + 10);
        EXPECT_EQ(tela.edtValorAPagar.money(), 111);
        EXPECT_TRUE(tela.BtGravarClick());
        if (numero == 8) estorna();
        EXPECT_EQ(tela.edtValorAPagar.money(), 111);
    }
}

// One of the two costs nothing, and was taken off by mistake.
TEST_F(Duplicata, AnAmountThatIsKeptStaysAlsoWhereTheBillsLeftAddUpToIt)
{
    duplicata(7, {{"VALOR", 100}});
    faturado(1, 50, 7);
    faturado(2, 100, 7);
    TfrmCadDuplicata tela;
    edita(tela, 7);
    sim(2);
    tela.btnRemoverCtrcClick();
    EXPECT_EQ(vinculos(), "1|; 2|7");
    sim();
    inclui(tela, 1);
    EXPECT_TRUE(tela.BtGravarClick());
    EXPECT_EQ(le("select VALOR from DUPLICATA") + " com " + vinculos(), "100 com 1|7; 2|7");
}

// It is given again on the invoice to which the bill goes next.
TEST_F(Duplicata, ABillTakesItsOwnDiscountAlongAndBringsItBack)
{
    duplicata(7);
    faturado(1, 100, 7);
    faturado(2, 50, 7);
    banco.execute("update CTRC set DESCONTO_PARA_DUPLICATA = 20 where CODIGO = 2");
    const std::tuple<int, const char *, const char *> descontos[] = {
        {20, "100|0", "150|20"},   // the bill's
        {30, "100|10", "150|30"},  // 10 more for the other one
        {5, "100|0", "150|20"},    // typed in the place of the bill's
        {130, "100|100", "150|130"},
    };
    for (const auto &[desconto, sem, com] : descontos) {
        banco.execute("update DUPLICATA set VALOR = 150, DESCONTO_COMBINADO = null, DESCONTO = "
                      + QString::number(desconto));
        TfrmCadDuplicata tela;
        edita(tela, 7);
        tela.qrItensDuplicata.locate("COD_CTRC", 2);
        sim();
        tela.btnRemoverCtrcClick();
        EXPECT_EQ(le("select VALOR, DESCONTO from DUPLICATA"), sem) << desconto;
        sim();
        inclui(tela, 2);
        EXPECT_EQ(le("select VALOR, DESCONTO from DUPLICATA"), com) << desconto;
        tela.edtDesconto.setMoney(30); // waits for the save
        tela.qrItensDuplicata.locate("COD_CTRC", 2);
        sim();
        tela.btnRemoverCtrcClick();
        EXPECT_EQ(tela.edtDesconto.money(), 10);
        sim();
        inclui(tela, 2);
        EXPECT_TRUE(tela.BtGravarClick());
        EXPECT_EQ(le("select VALOR, DESCONTO from DUPLICATA"), "150|30");
    }

    // He no longer gets it, as a price was agreed on for all of them. The other bill doesn't bring it back.
    banco.execute("update DUPLICATA set VALOR = 120, DESCONTO = 0");
    TfrmCadDuplicata tela;
    edita(tela, 7);
    tela.qrItensDuplicata.locate("COD_CTRC", 1);
    sim(2); // the amount stays
    tela.btnRemoverCtrcClick();
    inclui(tela, 1);
    EXPECT_EQ(le("select VALOR, DESCONTO from DUPLICATA"), "120|0");
}

TEST_F(Duplicata, WhatTheBankHasChangesOnlyWhereTheSettingsAllow)
{
    duplicata(7, {{"ENVIADA_PARA_BANCO", "T"}});
    duplicata(8);
    banco.execute("delete from DUPLICATA_CAMPOS_ALTERACAO");
    insere("DUPLICATA_CAMPOS_ALTERACAO", {{"CODIGO", 1}, {"NOME_CAMPO", "IDENTIFICADOR"}});
    const auto livres = [](TelaDuplicata &tela) {
        return std::vector{tela.edtIdentificador.isWritable(), tela.edtVencimento.isWritable(),
                           tela.edtDesconto.isWritable(),
                           tela.edtCliente.isWritable(), tela.edtTipoFaturamento.isWritable(),
                           tela.AddCtrcManual.isEnabled()};
    };
    TfrmCadDuplicata tela;
    edita(tela, 7);
    EXPECT_EQ(livres(tela), (std::vector{true, true, false, false, false, false}));
    tela.BtCancelarClick();
    edita(tela, 8);
    EXPECT_EQ(livres(tela), std::vector(6, true));

    const auto avancada = FormRegistry::create<TelaDuplicata>("TfrmDuplicataAlteracaoAvancada");
    edita(*avancada, 7);
    EXPECT_EQ(livres(*avancada), std::vector(6, true));
    avancada->edtCodCtrc.setValue(1);
    avancada->AddCtrcManualClick();
    EXPECT_EQ(disse.last(), "Informe a filial") << "without it no bill is found";
}

// It was typed for a month's dispatch notes.
TEST_F(Duplicata, ABillThatFollowsLeavesTheAmountThatTheBankAsksFor)
{
    duplicata(7, {{"ENVIADA_PARA_BANCO", "T"}});
    ctrc(1, 30);
    ctrc(2, 20, {{"DESCONTO_PARA_DUPLICATA", 5}});
    const auto tela = FormRegistry::create<TelaDuplicata>("TfrmDuplicataAlteracaoAvancada");
    edita(*tela, 7);
    inclui(*tela, 1);
    EXPECT_EQ(vinculos(), "1|7; 2|") << disse.last().toStdString();
    inclui(*tela, 2);
    EXPECT_EQ(vinculos(), "1|7; 2|");
    EXPECT_THAT(disse.last(), Contem("O banco tem a duplicata 7"));
    EXPECT_EQ(le("select VALOR from DUPLICATA"), "1000");
}

TEST_F(Duplicata, DeletingFreesItsBills)
{
    duplicata(7);
    faturado(1, 100, 7);
    faturado(2, 100, 7);
    duplicata(5, {{"COD_FILIAL", 2}}); // another branch has billed one of them, too, before it heard of this
    insere("DUPLICATA_ITENS", {{"COD_CTRC", 2}, {"COD_FILIAL_CTRC", 1}, {"COD_DUPLICATA", 5},
                               {"COD_FILIAL_DUPLICATA", 2}});
    TfrmCadDuplicata tela;
    ASSERT_TRUE(tela.Localiza("COD_DUPLICATA", 7));
    tela.BtEditarClick();
    ModalScript modal;
    EXPECT_FALSE(tela.BtExcluirClick()) << "the word was not typed";
    insere("DUPLICATA_ATENDIMENTO", {{"CODIGO", 1}, {"COD_FILIAL", 1}, {"COD_DUPLICATA", 7},
                                     {"COD_FILIAL_DUPLICATA", 1}});
    EXPECT_FALSE(tela.BtExcluirClick());
    EXPECT_THAT(disse.last(), Contem("Cancele-a"));
    banco.execute("delete from DUPLICATA_ATENDIMENTO");
    modal.then<TfrmConfirmarExcluir>([](auto &pergunta) {
        pergunta.edtExcluir.setText("EXCLUIR");
        pergunta.BtGravar.click();
    });
    sim();
    EXPECT_TRUE(tela.BtExcluirClick());
    EXPECT_EQ(vinculos(), "1|; 2|5");
    EXPECT_EQ(Duplicatas::ProximoNumero(), 8) << "a bank or a customer may still have the seventh";
    EXPECT_TRUE(auditou("Excluiu a duplicata :7Do cliente"));
    EXPECT_THAT(disse.last(), Contem("cobrava 1.000,00, e os CTRC dela somam 200,00"));
}

void paga(TfrmDuplicata_Recebimento &recebimento)
{
    recebimento.edtDataPagamento.setDate({2024, 1, 15});
    recebimento.edtFormaPagamento.setValue(1);
    recebimento.edtLocalPagamento.setValue(1);
    recebimento.edtDesconto.setMoney(50);
    recebimento.edtMulta.setMoney(20);
    recebimento.edtJuros.setMoney(Money::fromCents(350));
    recebimento.BtGravar.click();
}

TEST_F(Duplicata, IsReceivedAndReversed)
{
    duplicata(7, {{"COD_CONVENIO_COBRANCA", 1}, {"DESCONTO", 10}});
    const QString pagamento = "select VALOR_PAGO, DESCONTO, COD_FORMA_PAGAMENTO, COD_USUARIO_RECEBIMENTO from "
                              "DUPLICATA";
    TfrmCadDuplicata tela;
    tela.BtEditarClick();
    ModalScript modal;
    modal.then<TfrmDuplicata_Recebimento>(paga);
    tela.btnRecebimentoClick();
    EXPECT_EQ(le(pagamento), "973,5|50|1|201");
    EXPECT_EQ(tela.TbPrincipal.string("EstaPaga"), "Sim. Foi Paga em 15/1/2024");
    EXPECT_TRUE(auditou("Recebeu a duplicata n° 7 No valor de 1.000,00 do cliente 11222333000181 - ACME"));
    tela.btnRecebimentoClick();
    EXPECT_EQ(disse.last(), "Já foi realizado o pagamento desta duplicata");

    sim();
    tela.btnEstornarClick();
    EXPECT_EQ(le(pagamento), "|10||201") << "as it was before";
    EXPECT_EQ(tela.TbPrincipal.string("Usuario_Recebimento"), "");
    EXPECT_EQ(tela.edtValorAPagar.money(), 990);
    EXPECT_EQ(le("select right(left(COD_BARRA, 19), 6) from DUPLICATA"), "099000") << "the slip is for what is owed";

    banco.execute("update DUPLICATA set DESCONTO = 5");
    tela.btnEstornarClick();
    EXPECT_EQ(disse.last(), "Esta duplicata não tem recebimento a estornar");
    EXPECT_EQ(le("select DESCONTO from DUPLICATA"), "5");

    tela.btnEditar2Click();
    tela.edtDesconto.setMoney(1001);
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_EQ(disse.last(), "O desconto é maior que o valor da duplicata");
}

TEST_F(Duplicata, AReversalAsksAgainForTheFineAndInterestAgreedBefore)
{
    duplicata(7, {{"MULTA", 20}, {"JUROS", 5}, {"OUTROS_ACESCIMOS", 3}});
    TfrmCadDuplicata tela;
    tela.BtEditarClick();
    for (int vez = 1; vez <= 2; ++vez) {
        ModalScript modal;
        modal.then<TfrmDuplicata_Recebimento>(paga);
        tela.btnRecebimentoClick();
        sim();
        tela.btnEstornarClick();
        EXPECT_EQ(tela.edtValorAPagar.money(), 1028);
    }
}

TEST_F(Duplicata, WhatIsOwedIsAskedForAsItWasCorrectedOnceAReceiptIsReversed)
{
    const auto corrigida = [this](int numero, int descontoNoBalcao) {
        duplicata(numero, {{"DESCONTO", 10}, {"OUTROS_ACESCIMOS", 3}});
        banco.execute("update DUPLICATA set DATA_PAGAMENTO = '2024-01-15', VALOR_PAGO = 900, DESCONTO = DESCONTO + "
                      + QString::number(descontoNoBalcao) + " where DATA_PAGAMENTO is null");
        TfrmCadDuplicata tela;
        edita(tela, numero);
        tela.edtDesconto.setMoney(4);
        tela.edtOutros.setMoney(5);
        sim(2);
        EXPECT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
        tela.btnEstornarClick();
        return tela.edtValorAPagar.money();
    };
    EXPECT_EQ(corrigida(7, 0), 1001);
    EXPECT_EQ(corrigida(8, 50), 995) << "the discount was the receipt's";
}

TEST_F(Duplicata, AReceiptThatAColleagueReversesMeanwhileIsNotReversedOverWhatHeHasGranted)
{
    duplicata(7);
    banco.execute("update DUPLICATA set DATA_PAGAMENTO = '2024-01-15', VALOR_PAGO = 1000");
    TfrmCadDuplicata tela;
    tela.BtEditarClick();
    const Message::Shower antes = Message::setShower([this](const Message::Box &caixa) {
        if (caixa.buttons.contains(Message::Answer::Yes))
            banco.execute("update DUPLICATA set DATA_PAGAMENTO = null, VALOR_PAGO = null, DESCONTO = 50");
        return Message::Answer::Yes;
    });
    tela.btnEstornar.click();
    Message::setShower(antes);
    EXPECT_EQ(le("select DESCONTO from DUPLICATA"), "50");
    EXPECT_EQ(tela.edtValorAPagar.money(), 950);
}

TEST_F(Duplicata, AReversalTellsWhatElseIsOwedWhereMoreOrLessWasPaid)
{
    const char *const resto = "também os 200,00 que não foram recebidos";
    for (const auto &[numero, desconto, pago, aviso] :
         {std::tuple{7, 0, 800, resto}, {8, 200, 800, resto}, {9, 0, 1200, "O cliente pagou 200,00 a mais"}}) {
        duplicata(numero, {{"DATA_PAGAMENTO", QDate(2024, 1, 15)}, {"DESCONTO", desconto}, {"VALOR_PAGO", pago}});
        TfrmCadDuplicata tela;
        tela.TbPrincipal.locate("COD_DUPLICATA", numero);
        tela.BtEditarClick();
        tela.btnEstornarClick();
        EXPECT_THAT(disse.last(), Contem(aviso));
    }
}

TEST_F(Duplicata, ADiscountThatIsTakenBackAfterAReversalStaysAway)
{
    duplicata(7, {{"VALOR", 500}, {"DESCONTO", 30}}); // a month's dispatch notes
    ctrc(1, 500);
    TfrmCadDuplicata tela;
    tela.BtEditarClick();
    ModalScript modal;
    modal.then<TfrmDuplicata_Recebimento>(paga);
    tela.btnRecebimentoClick();
    sim();
    tela.btnEstornarClick();
    tela.btnEditar2Click();
    tela.edtDesconto.setMoney(0);
    ASSERT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
    tela.btnEditar2Click();
    sim(2);
    inclui(tela, 1);
    EXPECT_EQ(le("select VALOR, DESCONTO from DUPLICATA"), "500|0");
}

TEST_F(Duplicata, AReceiptIsCorrectedByAReversalNotByTheValue)
{
    duplicata(7, {{"DATA_PAGAMENTO", QDate(2024, 1, 15)}, {"VALOR_PAGO", 1000}});
    TfrmCadDuplicata tela;
    edita(tela, 7);
    tela.edtDesconto.setMoney(50);
    disse.answer(Message::Answer::No);
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_THAT(disse.last(), Contem("estorne-a e receba de novo"));
    tela.edtDesconto.setMoney(0);
    tela.mmoObs.setText("PAGA NO CAIXA");
    disse.clear();
    EXPECT_TRUE(tela.BtGravarClick());
    EXPECT_EQ(disse.last(), "");
}

TEST_F(Duplicata, AReversalGivesBackNoDiscountOfABillThatHasLeft)
{
    duplicata(7, {{"VALOR", 150}, {"DESCONTO", 30}});
    faturado(1, 100, 7);
    faturado(2, 50, 7);
    banco.execute("update CTRC set DESCONTO_PARA_DUPLICATA = 30 where CODIGO = 1");
    banco.execute("update DUPLICATA set DATA_PAGAMENTO = date '2024-01-20', VALOR_PAGO = 120");
    TfrmCadDuplicata tela;
    tela.BtEditarClick();
    tela.btnEditar2Click();
    tela.qrItensDuplicata.locate("COD_CTRC", 1);
    sim();
    tela.btnRemoverCtrcClick();
    EXPECT_THAT(disse.last(), Contem("os 120,00 recebidos\r\ncontinuam nela"));
    EXPECT_TRUE(tela.BtGravarClick());
    sim();
    tela.btnEstornarClick();
    EXPECT_EQ(le("select VALOR, DESCONTO from DUPLICATA"), "50|0");
}

TEST_F(Duplicata, AReceiptNeedsNoRightToEditAndGivesNone)
{
    duplicata(7, {{"VALOR", 20}});
    TfrmCadDuplicata tela;
    tela.BtEditarClick();
    tela.btnEditar2.setEnabled(false);
    ModalScript modal;
    modal.then<TfrmDuplicata_Recebimento>(paga);
    tela.btnRecebimentoClick();
    EXPECT_EQ(disse.last(), "O desconto é maior que o valor da duplicata");
    EXPECT_FALSE(tela.Editando());

    banco.execute("update DUPLICATA set VALOR = 1000");
    modal.then<TfrmDuplicata_Recebimento>(paga);
    tela.btnRecebimentoClick();
    EXPECT_EQ(le("select VALOR_PAGO from DUPLICATA"), "973,5");
}

TEST_F(Duplicata, AReceiptDoesNotOverwriteOneThatCameMeanwhile)
{
    duplicata(7);
    TfrmCadDuplicata tela;
    tela.BtEditarClick();
    ModalScript modal;
    modal.then<TfrmDuplicata_Recebimento>([this](auto &recebimento) {
        banco.execute("update DUPLICATA set DATA_PAGAMENTO = '2024-01-19', VALOR_PAGO = 1000");
        paga(recebimento);
    });
    tela.btnRecebimentoClick();
    EXPECT_TRUE(disse.last().startsWith("Outro usuário acaba de alterar o pagamento"));
    EXPECT_EQ(le("select VALOR_PAGO from DUPLICATA"), "1000");
    EXPECT_FALSE(auditou("Recebeu"));
}

TEST_F(Duplicata, NobodyReceivesAnotherCustomersThatHasGotItsNumberMeanwhile)
{
    duplicata(7);
    duplicata(8, {{"COD_CLIENTE", "BETA"}, {"NOME_CLIENTE", "BETA"}});
    TfrmCadDuplicata tela;
    tela.TbPrincipal.locate("COD_DUPLICATA", 7);
    tela.BtEditarClick();
    banco.execute("update DUPLICATA set COD_DUPLICATA = 9 where COD_DUPLICATA = 7");
    banco.execute("update DUPLICATA set COD_DUPLICATA = 7 where COD_DUPLICATA = 8");
    tela.btnRecebimentoClick();
    EXPECT_TRUE(disse.last().startsWith("Esta duplicata mudou desde que foi aberta.")) << disse.last().toStdString();
    EXPECT_FALSE(tela.Editando());
    EXPECT_EQ(tela.edtCliente.value(), "BETA");

    banco.execute("delete from DUPLICATA where COD_DUPLICATA = 7");
    tela.btnRecebimentoClick();
    EXPECT_EQ(disse.last(), "Este registro foi excluído por outro usuário.");
}

TEST_F(Duplicata, AnEditIsNotSavedOverWhatHappenedToItMeanwhile)
{
    const char *mudancas[] = {"DATA_PAGAMENTO = '2024-01-19', VALOR_PAGO = 1003, JUROS = 3", "CANCELADO = 'T'",
                              "ENVIADA_PARA_BANCO = 'T', COD_BARRA = '1'", "VALOR = 1200"};
    ctrc(1, 10);
    for (int numero = 1; const char *mudanca : mudancas) {
        duplicata(numero, {{"COD_CONVENIO_COBRANCA", 1}});
        const QString dela = QStringLiteral(" where COD_DUPLICATA = %1").arg(numero);
        TfrmCadDuplicata tela;
        edita(tela, numero++);
        banco.execute(QString("update DUPLICATA set ") + mudanca + dela);
        const QString doColega = le("select * from DUPLICATA" + dela);
        tela.edtVencimento.setDate({2024, 3, 1});
        EXPECT_THROW(inclui(tela, 1), Duplicatas::Recusa) << mudanca;
        EXPECT_FALSE(tela.BtGravarClick()) << mudanca;
        EXPECT_EQ(le("select * from DUPLICATA" + dela), doColega);
    }
}

TEST_F(Duplicata, NobodyReceivesAnInvoiceWhileItsBillsChange)
{
    duplicata(7);
    faturado(1, 1000, 7);
    ctrc(2, 200);
    TfrmCadDuplicata tela;
    edita(tela, 7);
    bool recebeu = false;
    const auto recebe = [&] {
        try {
            banco.execute("update DUPLICATA set DATA_PAGAMENTO = '2024-01-20', VALOR_PAGO = VALOR");
            recebeu = true;
        } catch (const DatabaseError &) {
        }
    };
    QObject::connect(&tela.TbPrincipal, &DataSet::stateChanged, &tela, recebe, Qt::SingleShotConnection);
    sim();
    inclui(tela, 2);
    EXPECT_FALSE(recebeu);
    EXPECT_EQ(le("select VALOR, VALOR_PAGO from DUPLICATA"), "1200|");
}

TEST_F(Duplicata, ASlipIsNotMadeForADueDateThatAColleagueHasChanged)
{
    const QString barras = "75691962400001000001306901000012300000072001";
    duplicata(7, {{"COD_CONVENIO_COBRANCA", 1}, {"ENVIADA_PARA_BANCO", "T"}, {"COD_BARRA", barras},
                  {"DATA_VENCIMENTO", QDate(2024, 2, 12)}});
    TfrmCadDuplicata tela;
    edita(tela, 7);
    banco.execute("update DUPLICATA set DATA_VENCIMENTO = date '2024-03-12'");
    tela.edtDesconto.setMoney(100);
    sim();
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_TRUE(disse.last().startsWith("Outro usuário acaba de alterar o vencimento"));
    EXPECT_EQ(le("select COD_BARRA from DUPLICATA"), barras);
}

// A cooperative's slip is made as soon as the invoice is in its agreement.
TEST_F(Duplicata, TheSlipThatAColleagueHasJustMadeIsNotLeftWithTheFormerAmount)
{
    duplicata(7);
    TfrmCadDuplicata tela, doColega;
    edita(tela, 7);
    edita(doColega, 7);
    doColega.edtConvenio.setValue(1);
    ASSERT_TRUE(doColega.BtGravarClick()) << disse.last().toStdString();
    tela.edtDesconto.setMoney(100);
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_TRUE(disse.last().startsWith("Outro usuário acaba de alterar o boleto"));
    tela.BtCancelarClick();
    edita(tela, 7);
    tela.edtDesconto.setMoney(100);
    EXPECT_TRUE(tela.BtGravarClick());
    EXPECT_EQ(le("select right(left(COD_BARRA, 19), 10) from DUPLICATA"), "0000090000");
}

TEST_F(Duplicata, TheListReceiptKeepsAnAgreementThatIsNoLongerOffered)
{
    duplicata(7, {{"COD_CONVENIO_COBRANCA", 1}, {"COD_USUARIO_RECEBIMENTO", 201}}); // that receipt was reversed
    banco.execute("update CONVENIO_COBRANCA set STATUS = 'F'");
    TfrmRecebimentoDuplicatas tela;
    recebe(tela, 7);
    tela.edtDesconto.setMoney(1001);
    tela.edtValorPago.setMoney(0);
    tela.BtGravarClick();
    EXPECT_EQ(disse.last(), "O desconto é maior que o valor da duplicata");
    tela.edtDesconto.setMoney(1);
    tela.edtValorPago.setMoney(400);
    tela.BtGravarClick();
    EXPECT_TRUE(disse.last().startsWith("Valor Pago Menor que o Valor a Pagar"));
    tela.edtValorPago.setMoney(9990);
    tela.BtGravarClick();
    EXPECT_TRUE(disse.last().startsWith("Valor Pago Maior que o Valor a Pagar"));
    tela.edtValorPago.setMoney(999);
    tela.edtDataPagamento.setDate({2024, 2, 19});
    tela.BtGravarClick();
    EXPECT_TRUE(disse.last().startsWith("A data informada é maior que a data atual"));
    tela.edtDataPagamento.setDate({2023, 1, 19}); // last year's
    tela.BtGravarClick();
    EXPECT_TRUE(disse.last().startsWith("A data informada é anterior à emissão da duplicata, em 10/01/2024"));
    EXPECT_EQ(le("select VALOR_PAGO from DUPLICATA"), "");
    tela.edtDataPagamento.setDate({2024, 1, 19});
    tela.BtGravarClick();
    EXPECT_EQ(le("select VALOR_PAGO, COD_CONVENIO_COBRANCA, COD_USUARIO_RECEBIMENTO from DUPLICATA"), "999|1|");
}

// The window of who receives at the counter stays open, and Enter passes by a day that stands there.
TEST_F(Duplicata, TheListReceiptKeepsTheDayOfThePaymentUntilTomorrow)
{
    for (const int numero : {7, 8, 9}) duplicata(numero);
    TfrmRecebimentoDuplicatas tela;
    const auto proxima = [&tela](int numero) {
        tela.edtNumero.setValue(numero);
        tela.edtNumeroExit();
        tela.BtGravarClick();
    };
    recebe(tela, 7);
    tela.BtGravarClick();
    proxima(8);
    hoje.moveTo(Clock::now().addDays(1));
    proxima(9);
    EXPECT_EQ(disse.last(), "Informe a data de Pagamento");
    EXPECT_EQ(le("select COD_DUPLICATA, DATA_PAGAMENTO from DUPLICATA order by 1"), "7|2024-01-20; 8|2024-01-20; 9|");
}

TEST_F(Duplicata, TheListReceiptAddsUpWhatIsDueAndKeepsWhatWasPaid)
{
    duplicata(7);
    TfrmRecebimentoDuplicatas tela;
    recebe(tela, 7);
    tela.edtJuros.setMoney(10);
    tela.edtJuros.setMoney(20); // corrected
    EXPECT_EQ(tela.edtValorPago.text(), "1.020,00");
    tela.edtValorPago.setMoney(995);
    tela.edtMulta.setMoney(5);
    EXPECT_EQ(tela.edtValorPago.text(), "995,00");
    disse.answer(Message::Answer::No);
    tela.BtGravarClick();
    EXPECT_TRUE(disse.last().startsWith("Valor Pago Menor que o Valor a Pagar"));
}

TEST_F(Duplicata, TheListReceiptKeepsAnAmountThatWasTypedBeforeTheNumber)
{
    for (const int numero : {7, 8, 9}) duplicata(numero);
    TfrmRecebimentoDuplicatas tela;
    tela.edtValorPago.setMoney(995);
    recebe(tela, 7);
    EXPECT_EQ(tela.edtValorPago.text(), "995,00");
    disse.answer(Message::Answer::Yes);
    tela.BtGravarClick();
    EXPECT_TRUE(disse.last().startsWith("Valor Pago Menor que o Valor a Pagar"));
    recebe(tela, 8);
    EXPECT_EQ(tela.edtValorPago.text(), "1.000,00");
    banco.execute("update DUPLICATA set VALOR = 50 where COD_DUPLICATA = 9");
    recebe(tela, 9);
    EXPECT_EQ(tela.edtValorPago.text(), "50,00") << "another one's proposal was never typed";
}

TEST_F(Duplicata, TheListReceiptSeesADiscountThatWasGrantedWhileTheCustomerWaited)
{
    duplicata(7);
    TfrmRecebimentoDuplicatas tela;
    recebe(tela, 7);
    banco.execute("update DUPLICATA set DESCONTO = 50");
    tela.BtGravarClick();
    EXPECT_THAT(disse.last(), Contem("alterar o valor desta duplicata"));
    tela.BtGravarClick();
    EXPECT_EQ(le("select DESCONTO, VALOR_PAGO from DUPLICATA"), "50|950");
}

TEST_F(Duplicata, TheListReceiptAsksWhichBranchIsMeant)
{
    duplicata(7);
    duplicata(7, {{"COD_FILIAL", 2}, {"VALOR", 200}, {"DESCONTO", 10}});
    duplicata(8, {{"CANCELADO", "T"}});
    TfrmRecebimentoDuplicatas tela;
    recebe(tela, 8);
    tela.BtGravarClick();
    EXPECT_TRUE(disse.last().startsWith("Esta Duplicata está Cancelada"));

    ModalScript modal;
    modal.then<TfrmModeloPesquisa>([](auto &escolha) {
        EXPECT_FALSE(escolha.TbPrincipal.hasRow()) << "an Enter too many would take the first";
        escolha.TbPrincipal.locate("COD_FILIAL", 2);
        escolha.BtGravar.click();
    });
    recebe(tela, 7);
    tela.edtJuros.setMoney(5);
    tela.BtGravarClick();
    EXPECT_EQ(le("select COD_DUPLICATA, COD_FILIAL, VALOR_PAGO from DUPLICATA where DATA_PAGAMENTO is not null"),
              "7|2|195");
    EXPECT_EQ(tela.lblTotal.text(), "Quantidade: 1 - Valor Total: 195,00");
    tela.BtGravarClick();
    EXPECT_EQ(disse.last(), "Nenhuma Duplicata Selecionada");
}

TEST_F(Duplicata, CancellingFreesOnlyItsOwnBillsAndIsTakenBackOnlyWhileTheyAreFree)
{
    duplicata(7, {{"VALOR", 200}});
    faturado(1, 100, 7);
    faturado(2, 100, 7);
    const auto tela = dialogo("TfrmDuplicataCancelamento");
    auto &tira = parte<Button>(*tela, "btnTiraCancelado");
    cancela(*tela);
    EXPECT_EQ(vinculos(), "1|; 2|");
    EXPECT_EQ(le("select CANCELADO, MOTIVO_CANCELAMENTO, (select count(*) from DUPLICATA_ITENS) from DUPLICATA"),
              "T|ERRO|2");
    banco.execute("update CTRC set COD_PAGADOR = 'BETA' where CODIGO = 2"); // corrected while it was free
    sim();
    tira.click();
    EXPECT_THAT(disse.last(), Contem("pago por outro cliente: 2"));
    EXPECT_EQ(vinculos(), "1|; 2|");
    banco.execute("update CTRC set DESCONTO_PARA_DUPLICATA = 20 where CODIGO = 1"); // likewise
    sim(2);
    tira.click();
    EXPECT_THAT(disse.last(), Contem("(200,00) é diferente da soma dos CTRC (180,00)"));
    EXPECT_EQ(vinculos(), "1|; 2|");
    banco.execute("update CTRC set DESCONTO_PARA_DUPLICATA = null");
    sim(2);
    tira.click();
    EXPECT_EQ(vinculos(), "1|7; 2|7");

    banco.execute("update DUPLICATA set DESCONTO = 30"); // granted by telephone
    cancela(*tela);
    EXPECT_THAT(disse.last(), Contem("cobrava 170,00, e os CTRC dela somam 200,00"));
    sim(2);
    tira.click();
    EXPECT_EQ(vinculos(), "1|7; 2|7") << "nothing has changed: the amount needs no question";
    cancela(*tela);
    duplicata(7, {{"COD_FILIAL", 2}}); // the same number, of the other branch
    insere("DUPLICATA_ITENS", {{"COD_CTRC", 2}, {"COD_FILIAL_CTRC", 1}, {"COD_DUPLICATA", 7},
                               {"COD_FILIAL_DUPLICATA", 2}});
    banco.execute("update CTRC set COD_DUPLICATA = 7, COD_FILIAL_DUPLICATA = 2 where CODIGO = 2");
    duplicata(8); // for that branch's own bill 1
    ctrc(1, 100, {{"COD_FILIAL", 2}});
    insere("DUPLICATA_ITENS", {{"COD_CTRC", 1}, {"COD_FILIAL_CTRC", 2}, {"COD_DUPLICATA", 8},
                               {"COD_FILIAL_DUPLICATA", 1}});
    tira.click();
    EXPECT_THAT(disse.last(), Contem("\r\n\r\nCTRC 2 na duplicata 7 da filial 2\r\n\r\n"));
    cancela(*tela);
    EXPECT_EQ(le("select COD_FILIAL_DUPLICATA from CTRC where COD_FILIAL = 1 order by CODIGO"), "; 2");
}

TEST_F(Duplicata, ABillWhosePayerChangesWhileItsInvoiceIsTakenBackStaysOffIt)
{
    duplicata(7, {{"CANCELADO", "T"}});
    faturado(1, 100, 7);
    banco.execute("update CTRC set COD_DUPLICATA = null, COD_FILIAL_DUPLICATA = null");
    const auto tela = dialogo("TfrmDuplicataCancelamento");
    QString ultima;
    const Message::Shower antes = Message::setShower([&](const Message::Box &caixa) {
        ultima = caixa.text;
        if (ultima.contains("diferente da soma")) banco.execute("update CTRC set COD_PAGADOR = 'BETA'");
        return Message::Answer::Yes;
    });
    parte<Button>(*tela, "btnTiraCancelado").click();
    Message::setShower(antes);
    EXPECT_THAT(ultima, Contem("acaba de mudar"));
    EXPECT_EQ(vinculos(), "1|");
    EXPECT_EQ(valor("select CANCELADO from DUPLICATA"), "T");
}

TEST_F(Duplicata, APaidOneIsCancelledOrDeletedOnlyAfterAQuestion)
{
    duplicata(7);
    faturado(1, 100, 7);
    const auto tela = dialogo("TfrmDuplicataCancelamento");
    banco.execute("update DUPLICATA set DATA_PAGAMENTO = '15.1.2024', VALOR_PAGO = 100"); // by a colleague, meanwhile
    {
        const ModalScript semJanelas;
        tela->BtGravarClick();
    }
    EXPECT_THAT(disse.last(), Contem("Cancelada, ela sai da comissão do vendedor"));
    EXPECT_THAT(disse.last(), Contem("sem descontar os 100,00 recebidos nem o resto"));
    TfrmCadDuplicata registro;
    registro.BtEditarClick();
    EXPECT_FALSE(registro.BtExcluirClick());
    EXPECT_THAT(disse.last(), Contem("Excluída, ela sai da comissão do vendedor"));
    EXPECT_EQ(vinculos(), "1|7");
    sim();
    cancela(*tela);
    EXPECT_EQ(vinculos(), "1|");
}

// December's commission is printed in January, when the new percentage may stand there already.
TEST_F(Duplicata, APaidOneKeepsItsCommissionUnlessAWrongOneIsCorrected)
{
    const QString rafael = "52998224725";
    insere("VENDEDOR", {{"CPF_VENDEDOR", rafael}, {"NOME", "RAFAEL"}, {"PERCENTUAL_COMISSAO", 2}, {"COD_FILIAL", 1}});
    duplicata(1, {{"CPF_VENDEDOR", rafael}, {"DATA_PAGAMENTO", QDate(2023, 12, 20)}, {"VALOR_PAGO", 1000}});
    duplicata(2, {{"CPF_VENDEDOR", rafael}});
    const auto muda = [this](const QString &tela, const QString &coluna, const QString &chave, int percentual) {
        const auto registro = abre(tela);
        ASSERT_TRUE(registro->Localiza(coluna, chave));
        registro->BtEditarClick();
        registro->btnEditar2Click();
        campo(*registro, "PERCENTUAL_COMISSAO").setValue(percentual);
        EXPECT_TRUE(registro->BtGravarClick()) << disse.last().toStdString();
    };
    const auto comissoes = [this] {
        return le("select COD_DUPLICATA, VALOR_COMISSAO from PROC_COMISSAO_VENDEDOR('52998224725', '2023-12-01', "
                  "'2024-01-31') order by 1");
    };
    muda("TfrmCadVendedor", "CPF_VENDEDOR", rafael, 3);
    banco.execute("update DUPLICATA set DATA_PAGAMENTO = '2024-01-20', VALOR_PAGO = 1000 where COD_DUPLICATA = 2");
    EXPECT_EQ(comissoes(), "1|20; 2|30");
    hoje.moveTo(QDateTime({2024, 1, 25}, {9, 0}));
    sim();
    muda("TfrmCadVendedor", "CPF_VENDEDOR", rafael, 4);
    EXPECT_EQ(comissoes(), "1|20; 2|40");

    TfrmCadDuplicata tela;
    ASSERT_TRUE(tela.Localiza("COD_DUPLICATA", 1));
    sim();
    tela.btnEstornarClick();
    EXPECT_THAT(disse.last(), Contem("A comissão de RAFAEL em 12/2023 tem 20,00 por esta duplicata"));
    tela.btnEditar2Click();
    EXPECT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
    banco.execute("update DUPLICATA set DATA_PAGAMENTO = '2024-01-20', VALOR_PAGO = 1000 where COD_DUPLICATA = 1");
    EXPECT_EQ(comissoes(), "1|40; 2|40") << "it was paid anew";
}

TEST_F(Duplicata, APaidOneTakesItsCommissionAwayOnlyWhenAsked)
{
    insere("VENDEDOR", {{"CPF_VENDEDOR", "52998224725"}, {"NOME", "RAFAEL"}, {"PERCENTUAL_COMISSAO", 2}});
    duplicata(1, {{"CPF_VENDEDOR", "52998224725"}, {"DATA_PAGAMENTO", QDate(2023, 12, 20)}, {"VALOR_PAGO", 1000}});
    TfrmCadDuplicata tela;
    ASSERT_TRUE(tela.Localiza("COD_DUPLICATA", 1));
    EXPECT_FALSE(tela.BtExcluirClick());
    EXPECT_THAT(disse.last(), Contem("tem 20,00 por esta duplicata.\r\nSe já foi paga, desconte-a: cobrados de novo"));
    tela.btnEditar2Click();
    tela.edtCliente.setValue("BETA");
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_THAT(disse.last(), Contem("A comissão de RAFAEL em 12/2023 tem 20,00 por esta duplicata"));
    sim();
    EXPECT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
}

TEST_F(Duplicata, AReceiptThatComesTooLateForItsMonthsCommissionSaysSo)
{
    insere("VENDEDOR", {{"CPF_VENDEDOR", "52998224725"}, {"NOME", "RAFAEL"}, {"PERCENTUAL_COMISSAO", 2}});
    for (const int dia : {8, 9}) {
        duplicata(dia, {{"CPF_VENDEDOR", "52998224725"}});
        hoje.moveTo(QDateTime({2024, 2, dia}, {9, 0}));
        TfrmRecebimentoDuplicatas tela;
        recebe(tela, dia); // on 20 January
        tela.BtGravarClick();
        tela.BtCancelarClick();
        EXPECT_EQ(disse.last().contains("RAFAEL em 01/2024: 20,00 pela duplicata 9"), dia == 9);
    }
}

TEST_F(Duplicata, ACancelledOneIsChangedOnlyInTheAdvancedFormAndHoldsNoBill)
{
    duplicata(7, {{"CANCELADO", "T"}});
    duplicata(8);
    faturado(1, 100, 8);
    insere("DUPLICATA_ITENS", {{"COD_CTRC", 1}, {"COD_FILIAL_CTRC", 1}, {"COD_DUPLICATA", 7},
                               {"COD_FILIAL_DUPLICATA", 1}});
    ctrc(2, 30);
    TfrmCadDuplicata cadastro;
    edita(cadastro, 7);
    EXPECT_FALSE(cadastro.Editando());

    const auto tela = FormRegistry::create<TelaDuplicata>("TfrmDuplicataAlteracaoAvancada");
    edita(*tela, 7);
    sim();
    tela->btnRemoverCtrcClick();
    inclui(*tela, 2);
    EXPECT_TRUE(tela->BtGravarClick());
    EXPECT_EQ(vinculos(), "1|8; 2|");
    EXPECT_EQ(le("select COD_CTRC from DUPLICATA_ITENS where COD_DUPLICATA = 7"), "2");
}

TEST_F(Duplicata, ACompulsoryCallBecomesANoticeUntilItIsSwitchedOff)
{
    duplicata(7);
    banco.execute("update PARAMETROS_FATURAMENTO set SEMPRE_REGISTRAR_ATENDIMENTO = 'T'");
    TfrmCadDuplicata tela;
    tela.BtEditarClick();
    ModalScript modal;
    modal.then<TfrmAtendimentoDuplicata>([this](auto &atendimento) {
        EXPECT_FALSE(atendimento.BtCancelar.isEnabled());
        atendimento.BtGravar.click();
        EXPECT_EQ(disse.last(), "Informe o tipo do atendimento");
        atendimento.edtTipo.setValue(2);
        atendimento.mmoComentario.setText("Paga na sexta");
        atendimento.cbxAvisar.setChecked(true);
        atendimento.BtGravar.click();
    });
    tela.btnVoltarClick();
    EXPECT_EQ(le("select CODIGO, COD_DUPLICATA, COMENTARIO, AVISAR from DUPLICATA_ATENDIMENTO"), "1|7|Paga na sexta|T");

    const auto desliga = [](auto &aviso) {
        parte<CheckBox>(aviso, "cbxNaoExibir").setChecked(true);
        aviso.BtCancelar.click();
    };
    const auto sai = [](auto &aviso) { aviso.BtCancelar.click(); };
    banco.execute("insert into DUPLICATA_ATENDIMENTO (CODIGO, COD_FILIAL, COD_DUPLICATA, COD_FILIAL_DUPLICATA, "
                  "COD_TIPO_ATENDIMENTO, DATA, AVISAR) select 2, COD_FILIAL, 7, 1, 2, DATA + 1, 'T' "
                  "from DUPLICATA_ATENDIMENTO");
    modal.then<TfrmTelaComum>(desliga).then<TfrmTelaComum>(sai);
    tela.BtEditarClick();
    EXPECT_EQ(le("select AVISAR from DUPLICATA_ATENDIMENTO order by CODIGO"), "F; T") << "only the one he had read";
    modal.then<TfrmTelaComum>(desliga);
    tela.BtEditarClick();
    tela.BtEditarClick();
    EXPECT_EQ(modal.opened().size(), 4);

    banco.execute("update CLIENTE set CNPJ = '11444777000242' where COD_CLIENTE = 'ACME'"); // corrected since
    banco.execute("insert into DUPLICATA_ATENDIMENTO select 3, COD_FILIAL, COD_DUPLICATA, COD_FILIAL_DUPLICATA, "
                  "COD_TIPO_ATENDIMENTO, COD_USUARIO, DATA - 2, HORA, 'Sem resposta', 'F' "
                  "from DUPLICATA_ATENDIMENTO where CODIGO = 1");
    const auto relatorio = dialogo("TfrmRelat_Duplicata_Atendimento");
    parte<LookupBox>(*relatorio, "edtCliente").setValue("ACME");
    relatorio->BtGravarClick();
    ASSERT_EQ(mostrados.size(), 1u);
    EXPECT_THAT(impresso(), testing::ContainsRegex("Sem resposta.*Paga na sexta"));
    parte<RadioGroup>(*relatorio, "rdgAvisar").setIndex(1);
    relatorio->BtGravarClick();
    EXPECT_EQ(disse.last(), "Nenhum Registro respondeu a consulta");
}

TEST_F(Duplicata, RenumberingTakesTheBillsAlongInOneBranchOnly)
{
    duplicata(150, {{"NOSSO_NUMERO", "1504"}});
    duplicata(150, {{"COD_FILIAL", 2}});
    duplicata(151, {{"ENVIADA_PARA_BANCO", "T"}});
    faturado(1, 10, 150);
    faturado(2, 10, 150, 2);
    const auto tela = dialogo("TfrmAlterarNumeroFatura");
    const auto troca = [&](int antigo, int novo) {
        parte<NumberEdit>(*tela, "edtAntiga").setValue(antigo);
        parte<NumberEdit>(*tela, "edtNova").setValue(novo);
        parte<Button>(*tela, "btnAltera").click();
        return disse.last();
    };
    EXPECT_EQ(troca(9, 300), "Nenhum registro encontrado");
    EXPECT_EQ(troca(150, 151), "O número desta duplicata já esta cadastrada");
    EXPECT_TRUE(troca(151, 300).startsWith("Esta duplicata já foi enviada para o banco"));
    EXPECT_EQ(troca(150, 301), "Finalizado!");
    EXPECT_EQ(vinculos(), "1|301; 2|150");
    EXPECT_EQ(le("select COD_DUPLICATA, SEU_NUMERO, NOSSO_NUMERO from DUPLICATA where COD_FILIAL = 1 order by 1"),
              "151||; 301|3011|");

    Duplicatas::NuncaMais(302); // it was deleted
    parte<Button>(*tela, "btnProximoNumero").click();
    EXPECT_EQ(parte<NumberEdit>(*tela, "edtNova").number(), 303) << "the bank may still have that one";
}

TEST_F(Duplicata, ABillingGroupNeedsADayAndAnAgreement)
{
    const auto tela = abre("TfrmCadGrupoFaturamento");
    tela->BtInserirClick();
    digita(*tela, {{"DESCRICAO", "mensal"}, {"DIA_VENCIMENTO", 32}, {"COD_TIPO_COBRANCA_FATURAMENTO", 2}});
    EXPECT_FALSE(tela->BtGravarClick());
    digita(*tela, {{"DIA_VENCIMENTO", 31}});
    EXPECT_FALSE(tela->BtGravarClick());
    EXPECT_THAT(disse.texts(), testing::ElementsAre(Contem("Informe um dia de 1 a 31"),
                                                    Contem("Informe o convênio para cobrança")));
    digita(*tela, {{"COD_CONVENIO_COBRANCA", 1}});
    EXPECT_TRUE(tela->BtGravarClick());
    tela->btnEditar2Click();
    digita(*tela, {{"DIA_VENCIMENTO", 0}}); // its invoices follow the bills
    EXPECT_TRUE(tela->BtGravarClick());
    EXPECT_EQ(le("select DESCRICAO, DIA_VENCIMENTO from GRUPO_FATURAMENTO where COD_GRUPO_FATURAMENTO = 2"),
              "MENSAL|0");
}

} // namespace
