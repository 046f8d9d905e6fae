#include "carteira.h"

#include "app/forms/ConfirmarExcluir.h"
#include "app/forms/Justificativa.h"
#include "app/forms/ModeloPesquisa.h"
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
    EXPECT_EQ(tela.lblResumo.text(), "Quantidade: 2 Total: 158,00");
    EXPECT_EQ(tela.edtValorAPagar.money(), 150);
    EXPECT_EQ(vinculos(), "1|; 2|");

    ASSERT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
    EXPECT_EQ(le("select VALOR, DESCONTO, SEU_NUMERO, ENDERECO_COBRANCA, UF_COBRANCA, right(left(COD_BARRA, 19), 10) "
                 "from DUPLICATA where COD_DUPLICATA = 121"),
              "158|8|1211|RUA A 5 |SP|0000015000");
    EXPECT_EQ(vinculos(), "1|121; 2|121");
    EXPECT_EQ(le("select NUM_DUPLICATA from PARAMETROS_FATURAMENTO"), "101");
    EXPECT_EQ(tela.qrItensDuplicata.countRows(), 2);
    EXPECT_TRUE(auditou("INSERT DUPLICATA 121 ")) << "who restores a backup is told that it is missing";
    EXPECT_TRUE(auditou("Incluiu o CTRC 2 da filial 1 na duplicata Nº 121 do cliente 11222333000181 - ACME"));
}

TEST_F(Duplicata, TheNextNumberIsTheCountersUnlessAHigherOneStands)
{
    EXPECT_EQ(Duplicatas::ProximoNumero(0), 1);
    duplicata(120);
    for (const auto &[contador, numero] : {std::pair{500, 500}, {100, 121}})
        EXPECT_EQ(Duplicatas::ProximoNumero(contador), numero);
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
    tela.edtCliente.setValue("GAMA");
    disse.answer(Message::Answer::No);
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_EQ(disse.last(), "O frete destes CTRCs é pago por outro cliente: 1.\r\nDeseja continuar?");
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

TEST_F(Duplicata, HasADayOfIssue)
{
    TfrmCadDuplicata tela;
    comeca(tela);
    tela.edtEmissao.setValue({});
    tela.edtVencimento.setDate({2023, 12, 1}); // asked about once nothing is missing
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_EQ(disse.last(), "Informe a data de emissão");
    // One that came without it is received all the same.
    tela.BtCancelarClick();
    duplicata(7, {{"DATA_EMISSAO", {}}, {"ENVIADA_PARA_BANCO", "T"}});
    edita(tela, 7);
    EXPECT_EQ(tela.focusWidget(), &tela.edtVencimento);
    EXPECT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
}

TEST_F(Duplicata, EachSaveTakesTheCustomerAsHisRegisterHasHim)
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
              "ACME NOVA|11444777000242|LIGAR ANTES; ACME NOVA|11444777000242|LIGAR ANTES");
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
    ctrc(7, 8, {{"TIPO_CTRC", "ANULAÇÃO"}, {"ANULAR_COD", 6}});
    ctrc(8, 10, {{"PROTOCOLO_CANCELAMENTO", "135240000000001"}});
    ctrc(11, 8, {{"TIPO_CTRC", "SUBSTITUIÇÃO"}, {"ANULAR_COD", 6}});
    banco.execute("insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL, NOMEFANTASIA, INSCRICAO, "
                  "ENDERECO_ENTREGA_CIDADE) select 'FAZENDA', CNPJ, RAZAOSOCIAL, 'LEITE', '9012345663', 'LAPA' "
                  "from CLIENTE where COD_CLIENTE = 'BETA'");
    ctrc(10, 10, {{"COD_PAGADOR", "FAZENDA"}});
    TfrmCadDuplicata tela;
    comeca(tela);
    inclui(tela, 5);
    const std::pair<int, const char *> casos[] = {
        {9, "CTRC não encontrado."},
        {1, "Este CTRC está cancelado.\r\nMotivo: ENGANO"},
        {2, "Este CTRC já foi faturado. Verifique os dados.\r\n\r\nCTRC: 2\r\nDuplicata: 7"},
        {3, "Este CTRC está bloqueado.\r\nMotivo: AVARIA"},
        {4,
         "Este CTRC está cadastrado como FOB\r\ne seu pagamento é de responsabilidade do cliente\r\n11444777000161 - "
         "BETA"},
        {10, "Este CTRC está cadastrado como Redespacho\r\ne seu pagamento é de responsabilidade do cliente\r\n"
             "11444777000161 - BETA, LEITE, inscrição 9012345663, LAPA"}, // which of two farms, homes or departments
        {5, "O CTRC 5 já foi adicionado à lista"},
        {7, "Este CTRC não é mais cobrado: ANULAÇÃO"},
        {8, "Este CTRC não é mais cobrado: CANCELADO"}, // the save would refuse the whole invoice
        {11, "Este CTRC substitui o CTRC 6, já cobrado na duplicata 7.\r\nDeseja cobrá-lo também?"}};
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
    EXPECT_TRUE(auditou("UPDATE DUPLICATA 7 Mudou os CTRCs da duplicata Nº 7")) << "who has lowered it, and from what";
}

TEST_F(Duplicata, ItsAmountAndDiscountFollowItsBills)
{
    duplicata(7, {{"VALOR", 100}, {"DESCONTO", 12}});
    faturado(1, 100, 7);
    banco.execute("update CTRC set DESCONTO_PARA_DUPLICATA = 12");
    ctrc(2, 50, {{"DESCONTO_PARA_DUPLICATA", 3}});
    TfrmCadDuplicata tela;
    edita(tela, 7);
    tela.edtValor.setMoney(90); // as agreed on for the first
    inclui(tela, 2);
    EXPECT_EQ(le("select VALOR, DESCONTO from DUPLICATA"), "150|15");
    EXPECT_EQ(tela.edtValor.money(), 150);
    tela.edtDesconto.setMoney(20); // typed: it stays
    sim();
    tela.btnRemoverCtrcClick();
    EXPECT_EQ(tela.edtValorAPagar.money(), 80);
    tela.edtValor.setMoney(95);
    disse.answer(Message::Answer::No);
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_EQ(disse.last(), "O valor informado é diferente da soma dos CTRCs.\r\nDeseja continuar?");
    sim();
    EXPECT_TRUE(tela.BtGravarClick());
    EXPECT_EQ(le("select VALOR, DESCONTO from DUPLICATA"), "95|20");
}

TEST_F(Duplicata, ABillOnAPaidOneIsAskedAboutAsNobodyWouldPayIt)
{
    duplicata(7, {{"DATA_PAGAMENTO", QDate(2024, 1, 15)}, {"VALOR_PAGO", 1000}});
    ctrc(1, 100, {{"COD_MANIFESTO", 1}});
    TfrmCadDuplicata tela;
    edita(tela, 7);
    inclui(tela, 1);
    EXPECT_THAT(disse.last(), Contem("já foi paga: o valor deste CTRC não será mais cobrado"));
    EXPECT_EQ(vinculos(), "1|");
}

TEST_F(Duplicata, WhatTheBankHasChangesOnlyWhereTheSettingsAllow)
{
    duplicata(7, {{"ENVIADA_PARA_BANCO", "T"}});
    duplicata(8);
    banco.execute("delete from DUPLICATA_CAMPOS_ALTERACAO");
    insere("DUPLICATA_CAMPOS_ALTERACAO", {{"CODIGO", 1}, {"NOME_CAMPO", "IDENTIFICADOR"}});
    const auto livres = [](TelaDuplicata &tela) {
        return std::vector{tela.edtIdentificador.isWritable(),   tela.edtVencimento.isWritable(),
                           tela.edtDesconto.isWritable(),        tela.edtCliente.isWritable(),
                           tela.edtTipoFaturamento.isWritable(), tela.AddCtrcManual.isEnabled()};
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

TEST_F(Duplicata, DeletingFreesItsBills)
{
    duplicata(7);
    faturado(1, 100, 7);
    faturado(2, 100, 7);
    TfrmCadDuplicata tela;
    ASSERT_TRUE(tela.Localiza("COD_DUPLICATA", 7));
    tela.BtEditarClick();
    ModalScript modal;
    EXPECT_FALSE(tela.BtExcluirClick()) << "the word was not typed";
    insere("DUPLICATA_ATENDIMENTO",
           {{"CODIGO", 1}, {"COD_FILIAL", 1}, {"COD_DUPLICATA", 7}, {"COD_FILIAL_DUPLICATA", 1}});
    const auto digita = [](auto &pergunta) {
        pergunta.edtExcluir.setText("EXCLUIR");
        pergunta.BtGravar.click();
    };
    modal.then<TfrmConfirmarExcluir>(digita).then<TfrmConfirmarExcluir>(digita);
    sim();
    EXPECT_FALSE(tela.BtExcluirClick());
    EXPECT_TRUE(disse.last().startsWith("Não é possível excluir este registro"));
    EXPECT_EQ(vinculos(), "1|7; 2|7");
    banco.execute("delete from DUPLICATA_ATENDIMENTO");
    tela.BtEditarClick();
    sim();
    EXPECT_TRUE(tela.BtExcluirClick());
    EXPECT_EQ(vinculos(), "1|; 2|");
    EXPECT_EQ(Duplicatas::ProximoNumero(), 8) << "a bank or a customer may still have the seventh";
    EXPECT_TRUE(auditou("Excluiu a duplicata Nº 7 do cliente"));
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
    faturado(1, 1000, 7);
    banco.execute("update CTRC set DESCONTO_PARA_DUPLICATA = 12");
    const QString pagamento = "select VALOR_PAGO, DESCONTO, COD_FORMA_PAGAMENTO, COD_USUARIO_RECEBIMENTO from "
                              "DUPLICATA";
    TfrmCadDuplicata tela;
    tela.BtEditarClick();
    ModalScript modal;
    modal.then<TfrmDuplicata_Recebimento>(paga);
    tela.btnRecebimentoClick();
    EXPECT_EQ(le(pagamento), "973,5|50|1|201");
    EXPECT_EQ(tela.TbPrincipal.string("EstaPaga"), "Sim. Foi paga em 15/01/2024");
    EXPECT_TRUE(auditou("Recebeu a duplicata Nº 7 no valor de 1.000,00 do cliente 11222333000181 - ACME"));
    tela.btnRecebimentoClick();
    EXPECT_EQ(disse.last(), "Já foi realizado o pagamento desta duplicata");

    sim();
    tela.btnEstornarClick();
    EXPECT_EQ(le(pagamento), "|12||201") << "that of its bill";
    EXPECT_EQ(tela.TbPrincipal.string("Usuario_Recebimento"), "");
    EXPECT_EQ(tela.edtValorAPagar.money(), 988);
    EXPECT_EQ(le("select right(left(COD_BARRA, 19), 6) from DUPLICATA"), "098800") << "the slip is for what is owed";

    banco.execute("update DUPLICATA set DESCONTO = 5");
    tela.btnEstornarClick();
    EXPECT_EQ(disse.last(), "Esta duplicata não tem recebimento a estornar");
    EXPECT_EQ(le("select DESCONTO from DUPLICATA"), "5");

    tela.btnEditar2Click();
    tela.edtDesconto.setMoney(1001);
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_EQ(disse.last(), "O desconto é maior que o valor da duplicata");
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
    EXPECT_TRUE(disse.last().startsWith("Outro usuário acaba de alterar esta duplicata"));
    EXPECT_EQ(le("select VALOR_PAGO from DUPLICATA"), "1000");
    EXPECT_FALSE(auditou("Recebeu"));
}

TEST_F(Duplicata, AnEditIsNotSavedOverWhatHappenedToItMeanwhile)
{
    const char *mudancas[] = {"DATA_PAGAMENTO = '2024-01-19', VALOR_PAGO = 1003, JUROS = 3",
                              "CANCELADO = 'T'",
                              "ENVIADA_PARA_BANCO = 'T'",
                              "COD_BARRA = '1'",
                              "VALOR = 1200",
                              "DATA_VENCIMENTO = '2024-03-12'"}; // the slip would be made for the former one
    ctrc(1, 10);
    for (int numero = 1; const char *mudanca : mudancas) {
        duplicata(numero, {{"COD_CONVENIO_COBRANCA", 1}});
        const QString dela = QStringLiteral(" where COD_DUPLICATA = %1").arg(numero);
        TfrmCadDuplicata tela;
        edita(tela, numero++);
        banco.execute(QString("update DUPLICATA set ") + mudanca + dela);
        const QString doColega = le("select * from DUPLICATA" + dela);
        tela.edtDesconto.setMoney(100);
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
    tela.edtValorPago.setMoney(999);
    tela.BtGravarClick();
    EXPECT_EQ(le("select VALOR_PAGO, COD_CONVENIO_COBRANCA, COD_USUARIO_RECEBIMENTO from DUPLICATA"), "999|1|");
}

TEST_F(Duplicata, TheListReceiptAddsUpWhatIsDueAndAsksWhereLessIsTyped)
{
    duplicata(7);
    TfrmRecebimentoDuplicatas tela;
    recebe(tela, 7);
    tela.edtJuros.setMoney(10);
    tela.edtJuros.setMoney(20); // corrected
    EXPECT_EQ(tela.edtValorPago.text(), "1.020,00");
    tela.edtValorPago.setMoney(400);
    tela.BtGravarClick();
    EXPECT_TRUE(disse.last().startsWith("Valor pago menor que o valor a pagar"));
    EXPECT_EQ(le("select VALOR_PAGO from DUPLICATA"), "");
    sim();
    tela.BtGravarClick();
    EXPECT_EQ(le("select VALOR_PAGO, JUROS from DUPLICATA"), "400|20");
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
    EXPECT_TRUE(disse.last().startsWith("Esta duplicata está cancelada."));

    ModalScript modal;
    modal.then<TfrmModeloPesquisa>([](auto &escolha) {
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
    EXPECT_EQ(disse.last(), "Nenhuma duplicata selecionada");
}

TEST_F(Duplicata, CancellingFreesOnlyItsOwnBillsAndIsTakenBackOnlyWhileTheyAreFree)
{
    duplicata(7, {{"VALOR", 200}, {"ENVIADA_PARA_BANCO", "T"}});
    faturado(1, 100, 7);
    faturado(2, 100, 7);
    const auto tela = dialogo("TfrmDuplicataCancelamento");
    EXPECT_THAT(parte<Label>(*tela, "lblSituacao").text(), Contem("avise-o"));
    auto &tira = parte<Button>(*tela, "btnTiraCancelado");
    cancela(*tela);
    EXPECT_EQ(vinculos(), "1|; 2|");
    EXPECT_EQ(le("select CANCELADO, MOTIVO_CANCELAMENTO, (select count(*) from DUPLICATA_ITENS) from DUPLICATA"),
              "T|ERRO|2");
    banco.execute("update CTRC set VALOR_TOTAL = 80 where CODIGO = 1"); // corrected while it was free
    tira.click();
    EXPECT_THAT(disse.last(), Contem("Ela cobra 200,00, e eles somam 180,00"));
    EXPECT_EQ(vinculos(), "1|; 2|");
    sim();
    tira.click();
    EXPECT_EQ(vinculos(), "1|7; 2|7");

    cancela(*tela);
    duplicata(8); // for the other branch's own bill 1
    ctrc(1, 100, {{"COD_FILIAL", 2}});
    insere("DUPLICATA_ITENS",
           {{"COD_CTRC", 1}, {"COD_FILIAL_CTRC", 2}, {"COD_DUPLICATA", 8}, {"COD_FILIAL_DUPLICATA", 1}});
    tira.click();
    EXPECT_TRUE(disse.last().startsWith("Não é possível remover o cancelamento.")) << "the number alone counts";
    EXPECT_THAT(disse.last(), Contem("CTRC 1 na duplicata 8"));
    EXPECT_EQ(le("select CANCELADO from DUPLICATA order by COD_DUPLICATA"), "T; F");
}

TEST_F(Duplicata, ACancelledOneIsChangedOnlyInTheAdvancedFormAndHoldsNoBill)
{
    duplicata(7, {{"CANCELADO", "T"}});
    duplicata(8);
    faturado(1, 100, 8);
    insere("DUPLICATA_ITENS",
           {{"COD_CTRC", 1}, {"COD_FILIAL_CTRC", 1}, {"COD_DUPLICATA", 7}, {"COD_FILIAL_DUPLICATA", 1}});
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
        EXPECT_EQ(disse.last(), "Informe o tipo de atendimento");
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
    parte<DocumentEdit>(*relatorio, "edtCnpj").setText("11222333000181"); // the invoice's own
    relatorio->BtGravarClick();
    ASSERT_EQ(mostrados.size(), 1u);
    EXPECT_THAT(impresso(), testing::ContainsRegex("Sem resposta.*Paga na sexta"));
    parte<RadioGroup>(*relatorio, "rdgAvisar").setIndex(1);
    relatorio->BtGravarClick();
    EXPECT_EQ(disse.last(), "Nenhum resultado atendeu à consulta");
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
    EXPECT_EQ(troca(150, 151), "O número desta duplicata já está cadastrado");
    EXPECT_EQ(troca(150, 301), "Finalizado");
    EXPECT_EQ(vinculos(), "1|301; 2|150");
    EXPECT_EQ(le("select COD_DUPLICATA, SEU_NUMERO, NOSSO_NUMERO from DUPLICATA where COD_FILIAL = 1 order by 1"),
              "151|1511|; 301|3011|");
    banco.execute("update PARAMETROS_FATURAMENTO set NUM_DUPLICATA = 401"); // the 400th was deleted
    parte<Button>(*tela, "btnProximoNumero").click();
    EXPECT_EQ(parte<NumberEdit>(*tela, "edtNova").number(), 401);
}

TEST_F(Duplicata, AKindOfMovementMayBeCalledNothing)
{
    const auto tela = abre("TfrmCadTipoMovimentacaoDuplicata");
    tela->BtInserirClick();
    EXPECT_FALSE(tela->BtGravarClick());
    EXPECT_EQ(disse.last(), "Informe a descrição");
    digita(*tela, {{"DESCRICAO", "  "}});
    EXPECT_TRUE(tela->BtGravarClick());
}

TEST_F(Duplicata, ABillingGroupNeedsADayAndAnAgreement)
{
    const auto tela = abre("TfrmCadGrupoFaturamento");
    tela->BtInserirClick();
    digita(*tela, {{"DESCRICAO", "mensal"}, {"DIA_VENCIMENTO", 32}, {"COD_TIPO_COBRANCA_FATURAMENTO", 2}});
    EXPECT_FALSE(tela->BtGravarClick());
    digita(*tela, {{"DIA_VENCIMENTO", 31}});
    EXPECT_FALSE(tela->BtGravarClick());
    EXPECT_THAT(disse.texts(),
                testing::ElementsAre(Contem("Informe um dia de 1 a 31."), Contem("Informe o convênio para cobrança")));
    digita(*tela, {{"COD_CONVENIO_COBRANCA", 1}});
    EXPECT_TRUE(tela->BtGravarClick());
    tela->btnEditar2Click();
    digita(*tela, {{"DIA_VENCIMENTO", 0}}); // its invoices follow the bills
    EXPECT_TRUE(tela->BtGravarClick());
    EXPECT_EQ(le("select DESCRICAO, DIA_VENCIMENTO from GRUPO_FATURAMENTO where COD_GRUPO_FATURAMENTO = 2"),
              "MENSAL|0");
}

} // namespace
