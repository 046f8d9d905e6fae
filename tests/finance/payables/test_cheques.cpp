#include "app/principal/Menu.h"
#include "caixa.h"
#include "finance/payables/cheques/ChequeImpressao.h"
#include "finance/payables/cheques/FolhaDeCheque.h"

namespace {

using Cheques = ComCaixa;

TEST_F(Cheques, OneThatIsRegisteredAlreadyIsShownInsteadOfItsCopy)
{
    const auto tela = abre("TfrmCadCheque");
    auto &duplicar = parte<Button>(*tela, "btnDuplicar");
    tela->BtInserirClick();
    digita(*tela, {{"NUMERO", "7"}, {"VALOR", 10}, {"AGENCIA", "1"}, {"RESPONSAVEL", "ANA"}});
    EXPECT_FALSE(tela->BtGravarClick());
    EXPECT_THAT(disse.last(), Contem("Deseja informar a conta ou agência agora?"));
    digita(*tela, {{"CONTA", "2"}});
    EXPECT_TRUE(duplicar.isHidden());
    ASSERT_TRUE(tela->BtGravarClick());
    EXPECT_FALSE(duplicar.isHidden());
    tela->btnEditar2Click();
    ASSERT_TRUE(tela->BtGravarClick()); // it is not its own copy

    duplicar.click();
    disse.answer(Message::Answer::Yes);
    EXPECT_FALSE(tela->BtGravarClick());
    EXPECT_THAT(disse.last(), Contem("Este número de cheque já está cadastrado"));
    EXPECT_EQ(tela->TbPrincipal.integer("COD_CHEQUE"), 1);
    duplicar.click();
    digita(*tela, {{"AGENCIA", "9"}, {"CONTA", "22871-0"}});
    EXPECT_TRUE(tela->BtGravarClick());
    EXPECT_EQ(valor("select list(AGENCIA || RESPONSAVEL) from CADASTRO_CHEQUE"), "1ANA,9ANA");
}

TEST_F(Cheques, MarkAndDayOfClearingAreTypedEachByOneStationAtATime)
{
    const auto tela = abre("TfrmCadCheque");
    tela->BtInserirClick();
    digita(*tela, {{"NUMERO", "7"}, {"VALOR", 10}, {"AGENCIA", "1"}, {"CONTA", "2"}, {"DATA_COMPESADO", hoje}});
    ASSERT_TRUE(tela->BtGravarClick());
    tela->btnEditar2Click();
    EXPECT_THROW(banco.execute("update CADASTRO_CHEQUE set DATA_COMPESADO = null"), DatabaseError);
    digita(*tela, {{"NAO_COMPESADO", "T"}});
    ASSERT_TRUE(tela->BtGravarClick());
    EXPECT_EQ(valor("select NAO_COMPESADO || DATA_COMPESADO from CADASTRO_CHEQUE"), "T2026-05-10");
}

TEST_F(Cheques, TheMenusListsChooseTheirCheques)
{
    for (const char *cheque : {"1, 'F', '2026-05-20', null", "2, 'T', '2026-04-01', '2026-04-01'", "4, 'F', null, null",
                               "8, 'T', null, '2026-05-01'"})
        banco.execute(QString("insert into CADASTRO_CHEQUE (NUMERO, COD_CHEQUE, VALOR, NAO_COMPESADO, BOM_PARA, "
                              "DATA_DEPOSITO) values ('1', %1, %2)")
                          .arg(cheque[0])
                          .arg(cheque));
    const std::pair<QStringList, const char *> listas[] = {
        {{"edtPreInicio..edtPreFim=mês"}, "1 Valor Total 1,00"},
        {{"rdbNaoCompensado=T"}, "2 Valor Total 10,00"},
        {{"rdbCompesado=T"}, "2 Valor Total 5,00"},
        {{"rdbNaoDepositado=T", "qrRelat: CADASTRO_CHEQUE.BOM_PARA is null"}, "1 Valor Total 4,00"}};
    for (const auto &[passos, total] : listas) {
        ItemMenu item;
        item.acao = ItemMenu::Executa;
        item.janela = "TfrmRelatCheque";
        item.passos = passos;
        AbreItem(item);
        EXPECT_THAT(QString::fromStdString(impresso()), Contem(QString("Total de Registros ") + total));
    }
}

TEST_F(Cheques, AreFoundHoweverTheirNumbersWereCopied)
{
    banco.execute("insert into CADASTRO_CHEQUE (COD_CHEQUE, NUMERO, CONTA, VALOR) values (1, '000.123', '22871-X', 9)");
    const auto relatorio = dialogo("TfrmRelatCheque");
    parte<Edit>(*relatorio, "edtNumero").setText("0123");
    parte<Edit>(*relatorio, "edtConta").setText("22871-X");
    relatorio->BtGravarClick();
    EXPECT_THAT(QString::fromStdString(impresso()), Contem("Valor Total 9,00"));
}

TEST_F(Cheques, OneIsPrintedWithTheAmountThatAColleagueHasCorrected)
{
    banco.execute("insert into CADASTRO_CHEQUE_EMITIDO (CODIGO, NUMERO, VALOR) values (1, '850012', 400)");
    const auto tela = abre("TfrmCadChequeEmitido");
    tela->BtEditar.click();
    banco.execute("update CADASTRO_CHEQUE_EMITIDO set VALOR = 100");
    ModalScript modal;
    modal.then<TfrmChequeImpressao>([](auto &impressao) { EXPECT_EQ(impressao.edtValor.money(), Money(100)); });
    parte<Button>(*tela, "btnImprimir").click();
    EXPECT_EQ(modal.opened().size(), 1);
}

TEST(ExtensoDoCheque, FillsBothLinesAndBreaksBetweenWords)
{
    const auto [curta, vazia] = ExtensoDoCheque(3);
    EXPECT_EQ(curta, QString("TRES REAIS.").leftJustified(65, u'*'));
    EXPECT_EQ(vazia, " " + QString(69, u'*'));
    const auto [primeira, segunda] = ExtensoDoCheque(Money::fromCents(45445403));
    EXPECT_EQ(primeira, "QUATROCENTOS E CINQUENTA E QUATRO MIL, QUATROCENTOS E CINQUENTA ");
    EXPECT_EQ(segunda, QString("E QUATRO REAIS, E TRES CENTAVOS").leftJustified(70, u'*'));
    EXPECT_TRUE(ExtensoDoCheque(Money::fromCents(444'454'454'54)).second.endsWith("CENTAVOS"));
}

TEST_F(Cheques, ArePrintedAtTheMillimetresOfTheirModel)
{
    {
        TfrmChequeImpressao semModelo;
        semModelo.BtGravarClick();
        EXPECT_EQ(disse.last(), "Informe o modelo do cheque");
        semModelo.edtNumCheque.setText("123");
        semModelo.edtValor.setMoney(Money::fromCents(45445403));
        semModelo.rdgCruzado.setIndex(1);
        semModelo.btnCopiaClick();
        EXPECT_EQ(mostrados.back().find("123").size(), 1u);
    }
    const auto modelo = abre("TfrmCadEnvelopeCheques");
    modelo->BtInserirClick();
    digita(*modelo, {{"NOME", "UM"},
                     {"TIPO", "CHEQUE"},
                     {"LARGURA", 75},
                     {"ALTURA", 175},
                     {"MARGEM_TOPO", 2},
                     {"MARGEM_ESQUERDA", 3},
                     {"CHEQUE_TOP_LINHA4", 30},
                     {"CHEQUE_LEFT_LINHA4", reais("40,5")},
                     {"CHEQUE_TOP_LINHA5", 50},
                     {"CHEQUE_LEFT_MES", 120}});
    ASSERT_TRUE(modelo->BtGravarClick());

    TfrmChequeImpressao impressao;
    impressao.edtValor.setMoney(1500);
    impressao.edtNominal.setText("POSTO {LIVRE}");
    impressao.chkCanhoto.setChecked(false);
    impressao.BtGravarClick();
    ASSERT_FALSE(mostrados.empty()) << disse.last().toStdString();
    const Document &documento = mostrados.back();
    ASSERT_EQ(documento.pageCount(), 1);
    EXPECT_EQ(documento.pageSize(0), QSizeF(175, 75));
    for (const auto &[texto, lugar] : {std::pair{"POSTO {LIVRE}", QPointF(43.5, 32)}, {"MAIO", {123, 52}}})
        EXPECT_LT((documento.find(texto).at(0).place.topLeft() - lugar).manhattanLength(), 0.5) << texto;
    impressao.chkCanhoto.setChecked(true); // which this paper has no room for
    impressao.BtGravarClick();
    EXPECT_EQ(disse.texts().size(), 1) << disse.last().toStdString();
    EXPECT_EQ(mostrados.back().find("POSTO {LIVRE}").size(), 1u);

    modelo->btnEditar2Click();
    digita(*modelo, {{"CHEQUE_LEFT_LINHA2", 75}});
    ASSERT_TRUE(modelo->BtGravarClick());
    TfrmChequeImpressao comCanhoto;
    comCanhoto.edtNominal.setText("POSTO");
    comCanhoto.BtGravarClick();
    EXPECT_EQ(mostrados.back().find("POSTO").size(), 2u);
    comCanhoto.btnLimparClick();
    comCanhoto.BtGravarClick();
    EXPECT_EQ(mostrados.back().find("MAIO").size(), 1u) << "the next cheque has its day, too";
}

} // namespace
