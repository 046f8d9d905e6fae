#include "mes.h"

#include <QRegularExpression>
#include <QTest>

using Message::Answer;

namespace {

// A clerk at the keyboard: "77\t55\t" is typed as it stands, with Tab for "\t" and Enter for "\n".
void tecla(QWidget &janela, const QString &texto)
{
    for (const QChar letra : texto) {
        const bool especial = letra == u'\t' || letra == u'\n';
        if (especial) QTest::keyClick(janela.focusWidget(), letra == u'\t' ? Qt::Key_Tab : Qt::Key_Return);
        else QTest::keyClick(janela.focusWidget(), letra.toLatin1());
        QApplication::processEvents();
    }
}

void passeia(QWidget &janela) // through all fields, and changes none
{
    QSet<QWidget *> vistos;
    for (int volta = 0; volta < 100 && !vistos.contains(janela.focusWidget()); ++volta) {
        vistos << janela.focusWidget();
        tecla(janela, "\t");
    }
    EXPECT_GT(vistos.size(), 15);
}

} // namespace

TEST_F(Fiscal, WhoPassesThroughTheFieldsChangesNothing)
{
    novembro();
    const auto notas = [this] {
        return linhas("select NUMERO_NOTA, DATA_EMISSAO, DATA_ENTRADA, VALOR_TOTAL_PRODUTOS, VALOR_OUTRAS_DESPESAS, "
                      "VALOR_IPI, VALOR_DESCONTO, VALOR_TOTAL_NF, BASE_CALCULO, VALOR_ICMS from NF_ENTRADA "
                      "order by NUMERO_NOTA");
    };
    banco.execute("update NF_ENTRADA set DATA_ENTRADA = '2026-12-05', VALOR_OUTRAS_DESPESAS = 7, VALOR_DESCONTO = 24, "
                  "VALOR_TOTAL_NF = VALOR_TOTAL_NF - 17 where NUMERO_NOTA <> '900'");
    const QStringList antes = notas();

    TfrmLancamentoNotasEntrada tela;
    tela.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&tela));
    for (const char *numero : {"77", "900"}) {
        ASSERT_TRUE(tela.Localiza("NUMERO_NOTA", numero));
        tela.BtEditar.click();
        for (Page *pagina : {&tela.tabValores, &tela.tabCtrc}) {
            tela.btnEditar2.click();
            tela.pgDetalhes.activate(*pagina);
            passeia(tela);
            if (numero == QString("77")) {
                ModalScript confirma;
                confirma.then<TfrmItensNotasEntrada>([](auto &itens) { itens.BtGravar.click(); });
                tela.btnAdd.click();
            }
            ASSERT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
        }
        tela.btnVoltar.click();
    }
    EXPECT_EQ(notas(), antes);
}

TEST_F(Fiscal, AMonthTypedWithoutTheMouseIsDeclaredAsItWasTyped)
{
    TfrmLancamentoNotasEntrada tela;
    tela.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&tela));
    const auto cabecalho = [&](const QString &numero, const QString &modelo, const QString &tipo, const QString &chave,
                               const QString &cfop, const QString &fornecedor) {
        QTest::keyClick(tela.focusWidget(), Qt::Key_F3);
        tecla(tela, numero + '\t' + modelo + "\t1\t\t12112026\t\t" + tipo + '\t' + chave + '\t' + cfop + '\t'
                        + fornecedor + "\t\t");
    };
    const auto salva = [&] {
        QTest::keyClick(tela.focusWidget(), Qt::Key_F5);
        EXPECT_FALSE(tela.Editando()) << disse.last().toStdString();
    };

    cabecalho("77", "55", "NOTA", chave(posto, 55, 77), "1556", posto);
    EXPECT_EQ(tela.focusWidget(), &tela.btnAdd);
    {
        ModalScript modal;
        modal.then<TfrmItensNotasEntrada>([](auto &itens) {
            itens.show();
            ASSERT_TRUE(QTest::qWaitForWindowActive(&itens));
            itens.edtCodProduto.setFocus();
            tecla(itens, "10\tFILTRO\tUN\t2\t40,25\t\t\t\t\t\t\n"); // to "Incluir"
            tecla(itens, "11\tDIESEL\tLT\t33,333\t6,019");          // and this one straight to "Ok"
            QTest::keyClick(itens.focusWidget(), Qt::Key_F5);
        });
        tecla(tela, "\n");
    }
    tela.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&tela));
    tecla(tela, "\t7\t10\t\t3,50\t"); // expenses, IPI and discount
    EXPECT_EQ(tela.edtTotalNota.text(), "294,63");
    salva();

    cabecalho("900", "57", "CTRC", chave(transportador, 57, 900), "2353", transportador);
    tecla(tela, "\t\t\t\t\t\t\t"); // no items; to the total
    EXPECT_EQ(tela.focusWidget(), &tela.edtTotalNota);
    tecla(tela, "350,10\t");
    tela.pgDetalhes.activate(tela.tabCtrc);
    tela.edtValorNf.setFocus();
    tecla(tela, "\t\t");
    salva();

    // Second thoughts: another discount, given up; then other expenses.
    QTest::keyClick(tela.focusWidget(), Qt::Key_F4);
    tela.edtDesconto.focus();
    tecla(tela, "9\t");
    QTest::keyClick(tela.focusWidget(), Qt::Key_Escape);
    ASSERT_TRUE(tela.Localiza("NUMERO_NOTA", "77"));
    QTest::keyClick(tela.focusWidget(), Qt::Key_F4);
    tela.edtOutrasDespesas.focus();
    tecla(tela, "8\t");
    salva();

    EXPECT_THAT(linhas("select NUMERO_NOTA, DATA_ENTRADA, VALOR_TOTAL_PRODUTOS, VALOR_TOTAL_NF from NF_ENTRADA "
                       "order by NUMERO_NOTA"),
                ElementsAre("77 2026-11-12 281,13 295,63", "900 2026-11-12 0 350,1"));
    const QString total = Money::fromText("645,73").value().toText(); // 295,63 and 350,10
    auto livro = dialogo("TfrmLivroRegistroEntrada");
    livro->BtGravar.click();
    EXPECT_THAT(folhas(0)[0], Contem(total + "|0,00|0,00|0,00|0,00|Total Geral"));
    FileDialog::Script escolhe;
    escolhe.answer(banco.folder() + "mes.txt");
    dialogo("TfrmSPEDFiscal")->BtGravar.click();
    Money declarado;
    for (const QString &linha : linhasDoArquivo(banco.folder() + "mes.txt").filter(QRegularExpression("^.[CD]190")))
        declarado += Money::fromText(linha.section(u'|', 5, 5)).value();
    EXPECT_EQ(declarado.toText(), total);
}

TEST_F(Fiscal, ATotalFollowsWhatWasChanged)
{
    TfrmLancamentoNotasEntrada tela;
    novaNota(tela, 5);
    incluiItens(tela, {{"A", "3", "2,50"}, {"B", "1", "92,50"}});
    const auto muda = [&](const char *coluna, const char *valor) {
        digita(tela, {{coluna, valor}});
        tela.AtualizaTotais();
        return tela.edtTotalNota.text();
    };
    for (const auto &[coluna, valor, total] :
         std::initializer_list<std::array<const char *, 3>>{{"VALOR_OUTRAS_DESPESAS", "10", "110,00"},
                                                            {"VALOR_IPI", "5", "115,00"},
                                                            {"ICMS_SUBSTITUICAO", "2", "117,00"},
                                                            {"VALOR_DESCONTO", "3", "114,00"},
                                                            {"VALOR_TOTAL_NF", "114,01", "114,01"},
                                                            {"VALOR_ISS", "1", "114,01"}})
        EXPECT_EQ(muda(coluna, valor), total) << coluna;
    incluiItens(tela, {{"C", "1", "1"}});
    EXPECT_EQ(tela.edtTotalNota.text(), "115,00") << "what was typed beside the items stays";
    EXPECT_EQ(tela.edtBaseCalculo.text(), "101,00");
    tela.BtCancelar.click();

    novaNota(tela, 5);
    incluiItens(tela, {{"A", "1", "10"}});
    muda("VALOR_DESCONTO", "3");
    disse.answer(Answer::Yes);
    tela.BitBtn2.click(); // its price was wrong
    EXPECT_EQ(tela.edtTotalNota.text(), "0,00") << "the discount waits for its item";
    incluiItens(tela, {{"A", "1", "12"}});
    EXPECT_EQ(tela.edtTotalNota.text(), "9,00");
    tela.BtCancelar.click();

    novaNota(tela, 6); // such as a received bill
    digita(tela, {{"VALOR_TOTAL_NF", "394"}});
    EXPECT_EQ(muda("VALOR_OUTRAS_DESPESAS", "18"), "394,00");
    disse.answer(Answer::No); // no items now
    EXPECT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
    tela.btnEditar2.click();
    EXPECT_EQ(muda("VALOR_TOTAL_PRODUTOS", "376"), "394,00");
    EXPECT_EQ(muda("VALOR_TOTAL_PRODUTOS", "380"), "398,00");
    tela.BtCancelar.click();

    novaNota(tela, 6);
    tela.AcompanhaEmissao();
    digita(tela, {{"DATA_EMISSAO", QDate(2026, 11, 20)}});
    tela.AcompanhaEmissao();
    EXPECT_EQ(tela.edtDataEntrada.text(), "20/11/2026");
    digita(tela, {{"DATA_ENTRADA", QDate(2026, 12, 5)}, {"DATA_EMISSAO", QDate(2026, 11, 30)}});
    tela.AcompanhaEmissao();
    EXPECT_EQ(tela.edtDataEntrada.text(), "05/12/2026") << "typed after the other";
}

TEST_F(Fiscal, ItemsAreStoredWithTheirInvoiceOrNotAtAll)
{
    const auto gravados = [this] {
        return valor("select list(X, ' ') from (select NUMERO_NOTA || '/' || trim(SERIE_NOTA) || CODIGO_PRODUTO || "
                     "cast(QUANTIDADE as integer) as X from ITENS_NF_ENTRADA order by CODIGO_PRODUTO, QUANTIDADE)");
    };
    const auto total = [this] { return valor("select VALOR_TOTAL_NF from NF_ENTRADA"); };
    TfrmLancamentoNotasEntrada tela;
    novaNota(tela, 5);
    {
        ModalScript modal;
        modal.then<TfrmItensNotasEntrada>([this](auto &itens) {
            digitaItem(itens, {"A", "3", "2,50"});
            itens.BtCancelar.click();
            EXPECT_THAT(disse.last(), Contem("alterado nesta lista será perdido"));
            itens.BtGravar.click();
        });
        tela.btnAdd.click();
    }
    EXPECT_EQ(tela.cdsItens.countRows(), 1) << "Escape for a half-typed item gives up no other";
    incluiItens(tela, {{"B", "1", "92,50"}});
    tela.BtCancelar.click();
    EXPECT_EQ(valor("select count(*) from NF_ENTRADA"), "0");

    novaNota(tela, 5);
    incluiItens(tela, {{"A", "3", "2,50"}, {"B", "1", "92,50"}});
    ASSERT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
    EXPECT_EQ(gravados(), "5/A3 5/B1");

    tela.btnEditar2.click();
    EXPECT_ANY_THROW(banco.execute("update NF_ENTRADA set VALOR_TOTAL_NF = 1")) << "the items would be another's";
    incluiItens(tela, {{"C", "1", "50"}});
    disse.answer(Answer::Yes);
    tela.BitBtn2.click();
    EXPECT_EQ(tela.edtTotalNota.text(), "100,00") << "without the one that was just included";
    tela.BtCancelar.click();
    EXPECT_EQ(gravados() + " " + total(), "5/A3 5/B1 100");
    EXPECT_EQ(valor("select count(*) from PRODUTO_FORNECEDOR"), "3") << "the catalogue keeps what it has learnt";
    EXPECT_EQ(tela.cdsItens.countRows(), 2);

    tela.btnEditar2.click();
    digita(tela, {{"NUMERO_NOTA", "6"}, {"CHAVE_FISCAL", chave(posto, 55, 6)}});
    incluiItens(tela, {{"A", "4", "2,50"}}); // a second delivery, as a filling station lists them
    digita(tela, {{"SERIE", "2"}});
    ASSERT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
    EXPECT_EQ(gravados() + " " + total(), "6/2A3 6/2A4 6/2B1 110");

    tela.btnEditar2.click();
    digita(tela, {{"SERIE", "3"}}); // they follow their invoice
    ASSERT_TRUE(tela.BtGravarClick());
    EXPECT_EQ(gravados(), "6/3A3 6/3A4 6/3B1");
    disse.answer(Answer::Yes);
    EXPECT_TRUE(tela.BtExcluirClick());
    EXPECT_EQ(gravados(), "");
}

TEST_F(Fiscal, AnInvoiceIsRefusedForWhatItLacks)
{
    banco.execute("update TIPO_DE_DOCUMENTOS set EXIGE_CHAVE = 'T' where COD_TIPO_DOCUMENTO = 1");
    const struct
    {
        const char *coluna;
        QVariant valor;
        const char *diz;
    } casos[] = {{"MODELO", {}, "Informe o modelo da nota fiscal"},
                 {"NUMERO_NOTA", {}, "Informe o número da nota"},
                 {"DATA_ENTRADA", {}, "Informe a data de entrada"},
                 {"DATA_ENTRADA", QDate(2026, 11, 11), "não pode ser menor"},
                 {"DATA_EMISSAO", QDate(2026, 10, 12), "a chave é de 11/2026"},
                 {"CHAVE_FISCAL", {}, "exige que seja informada a chave"},
                 {"CHAVE_FISCAL", "3526", "a chave tem 44 dígitos"},
                 {"CHAVE_FISCAL", QString(chave(posto, 55, 5)).replace(40, 1, "0"), "algum dígito errado"},
                 {"CHAVE_FISCAL", chave(posto, 55, 6), "a chave é do número 6"},
                 {"MODELO", "57", "a chave é do modelo 55"},
                 {"CFOP_ENTRADA", {}, "Informe o CFOP de entrada"},
                 {"CFOP_ENTRADA", 5102, "é o da saída do fornecedor"},
                 {"FORNECEDOR", {}, "É necessário informar um fornecedor"},
                 {"FORNECEDOR", transportador, "o fornecedor é de outro estado"},
                 {"CFOP_ENTRADA", 2556, "é do mesmo estado da filial"}};
    TfrmLancamentoNotasEntrada tela;
    for (const auto &caso : casos) {
        novaNota(tela, 5);
        digita(tela, {{caso.coluna, caso.valor}});
        EXPECT_FALSE(tela.BtGravarClick());
        EXPECT_THAT(disse.last(), Contem(caso.diz));
        tela.BtCancelar.click();
    }
    EXPECT_EQ(valorAqui("select count(*) from NF_ENTRADA"), "0");
}

TEST_F(Fiscal, AServiceHasAKeyOfItsOwn)
{
    TfrmLancamentoNotasEntrada tela;
    novaNota(tela, 5);
    digita(tela, {{"CHAVE_FISCAL", "35503081211444777000161000000000000526110000000017"},
                  {"CFOP_ENTRADA", 1933},
                  {"VALOR_TOTAL_NF", "90"}});
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_THAT(disse.last(), Contem("a chave tem 44 dígitos"));
    digita(tela, {{"MODELO", "99"}});
    disse.answer(Answer::No); // no items now
    EXPECT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
}

TEST_F(Fiscal, AnInvoiceIsEnteredOnceAndRecordedOnesStay)
{
    novembro();
    TfrmLancamentoNotasEntrada tela;
    novaNota(tela, 77); // under another series
    tela.btnAdd.click();
    EXPECT_THAT(disse.last(), Contem("NF: 77\r\nModelo: 55\r\nSérie: 1\r\nData de emissão: 12/11/2026\r\n"
                                     "Data de entrada: 12/11/2026\r\nValor: 310,00"));
    digita(tela, {{"NUMERO_NOTA", "000.000.077"}});
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_THAT(disse.last(), Contem("NF: 77\r\nModelo: 55")) << "the same key";
    digita(tela, {{"NUMERO_NOTA", "77"}, {"CHAVE_FISCAL", {}}});
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_THAT(disse.last(), Contem("NF: 77\r\nModelo: 55")) << "the same number";
    digita(tela, {{"NUMERO_NOTA", "900"}, {"MODELO", "08"}, {"FORNECEDOR", transportador}});
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_THAT(disse.last(), Contem("NF: 900\r\nModelo: 08")) << "a freight bill has no items";
    digita(tela, {{"NUMERO_NOTA", "78"}, {"MODELO", "01"}, {"SERIE", "2"}, {"FORNECEDOR", posto}});
    disse.answer(Answer::Yes); // the items
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_THAT(disse.last(), Contem("Não foi informado nenhum item")) << "the stored one has the model 1";
    tela.edtCnpj.setText("45.997.418/0001-53");
    disse.answer(Answer::No);
    EXPECT_FALSE(tela.edtCnpj.accepts());
    EXPECT_EQ(disse.last(), "Fornecedor não cadastrado.\r\nDeseja cadastrar agora?");
    EXPECT_TRUE(tela.edtCnpj.isEmpty());
    tela.BtCancelarClick();

    ASSERT_TRUE(tela.Localiza("NUMERO_NOTA", "77"));
    tela.BtEditar.click();
    dialogo("TfrmLivroRegistroEntrada")->BtGravar.click();
    EXPECT_FALSE(tela.BtExcluirClick());
    EXPECT_THAT(disse.last(), Contem("livro de registro de entradas"));

    tela.btnEditar2.click();
    digita(tela, {{"VALOR_OUTROS", "5"}});
    EXPECT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
    banco.execute("update NF_ENTRADA set ENVIOU_SINTEGRA = 'T'");
    tela.btnEditar2.click();
    EXPECT_FALSE(tela.Editando());
}

TEST_F(Fiscal, FreightDataBelongToReceivedBillsOnly)
{
    novembro();
    const auto frete = [this] {
        return valorAqui("select list(NUMERO_NOTA || MODALIDADE_FRETE || coalesce(NUMERO_NF, '')) from CTRC_ENTRADA");
    };
    EXPECT_EQ(frete(), "900F");

    TfrmLancamentoNotasEntrada tela;
    tela.Localiza("NUMERO_NOTA", "900");
    tela.BtEditar.click();
    tela.btnEditar2.click();
    digita(tela, {{"NUMERO_NF", "x"}, {"NUMERO_NOTA", "901"}});
    incluiItens(tela, {{"FRETE", "1", "200"}}); // stores the new number, and must not lose what was typed
    ASSERT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
    EXPECT_EQ(frete(), "901Fx");

    tela.btnEditar2.click();
    digita(tela, {{"NUMERO_NF", "y"}, {"COD_TIPO_DOCUMENTO", 1}});
    ASSERT_TRUE(tela.BtGravarClick());
    EXPECT_EQ(frete(), "901Fx");
}

TEST_F(Fiscal, TheCatalogueLearnsItemsAndOnePriceHolds)
{
    {
        TfrmItensNotasEntrada itens(posto, 1556);
        itens.BitBtn1.click();
        EXPECT_EQ(disse.last(), "Informe o código do produto");
        digitaItem(itens, {"OLEO", "3", "2,50", 1653});
        EXPECT_EQ(itens.cdsItens.text("VALOR_TOTAL"), "7,50");
        digitaItem(itens, {"DIESEL", "335,712", "3,455"});
        EXPECT_EQ(itens.cdsItens.money("VALOR_TOTAL"), Money::fromCents(115988)) << "cents, as on the invoice";
        digitaItem(itens, {"OLEO", "1", "2,60"});
        EXPECT_THAT(disse.last(), Contem("dê outro código a este"));
        itens.edtCodProduto.setValue("OLEO-2");
        itens.edtCodProdutoExit();
        itens.BitBtn1.click();
        EXPECT_EQ(itens.cdsItens.countRows(), 3) << "the rest of its line stays";
    }
    for (const QString &fornecedor : {posto, transportador}) {
        TfrmItensNotasEntrada itens(fornecedor, 1556);
        itens.edtCodProduto.setValue("OLEO");
        itens.edtDescricao.setFocus();
        itens.edtCodProdutoExit();
        const bool conhece = fornecedor == posto;
        EXPECT_EQ(itens.edtDescricao.text(), conhece ? "PRODUTO OLEO" : "");
        EXPECT_EQ(itens.edtDescricao.isReadOnly(), conhece);
        EXPECT_EQ(itens.focusWidget() == &itens.edtQuantidade, conhece) << "what is typed next is the quantity";
        EXPECT_EQ(itens.edtCFOP.value().toInt(), conhece ? 1653 : 1556);
    }
}

TEST_F(Fiscal, AnItemIsAddedWhateverAColleagueHasJustPaidForIt)
{
    TfrmItensNotasEntrada itens(posto, 1556);
    digitaItem(itens, {"DIESEL", "100", "5,00"});
    itens.cdsItens.clear();
    banco.execute("update PRODUTO_FORNECEDOR set VALOR = 5.1");
    banco.execute("insert into PRODUTO_FORNECEDOR (CODIGO, FORNECEDOR) values ('OLEO', :posto)", {{"posto", posto}});
    digitaItem(itens, {"DIESEL", "100", "5,20"});
    digitaItem(itens, {"OLEO", "1", "30"});
    EXPECT_EQ(itens.cdsItens.countRows(), 2) << disse.last().toStdString();
}

TEST_F(Fiscal, RulesGiveTheEntryCfopAndGoWithACancelledType)
{
    auto tipos = abre("TfrmCadTipoItensFiscais");
    for (const int entrada : {1102, 1653}) {
        tipos->BtInserir.click();
        digita(*tipos, {{"DESCRICAO", "combustível"}});
        parte<LookupBox>(*tipos, "edtCfopEmissao").setValue(5656);
        parte<LookupBox>(*tipos, "edtCfopEntrada").setValue(entrada);
        if (entrada == 1102) parte<Button>(*tipos, "BitBtn1").click();
        (entrada == 1102 ? tipos->BtCancelar : tipos->BtGravar).click(); // the save takes what is chosen, too
    }
    EXPECT_EQ(valorAqui("select list(CODIGO_ITEM_TIPO_FISCAL || '>' || COD_CFOP_ENTRADA) from ITEM_TIPO_FISCAL_REGRAS"),
              "1>1653");

    TfrmLancamentoNotasEntrada tela;
    novaNota(tela, 5);
    digita(tela, {{"CODIGO_ITEM_TIPO_FISCAL", 1}, {"COD_CFOP", 5656}});
    tela.BitBtn1.click();
    EXPECT_EQ(tela.TbPrincipal.integer("CFOP_ENTRADA"), 1653);
    digita(tela, {{"COD_CFOP", 5102}});
    tela.BitBtn1.click();
    EXPECT_EQ(disse.last(), "Não existem regras para o item fiscal e o CFOP selecionados");
    EXPECT_TRUE(tela.TbPrincipal.isNull("CFOP_ENTRADA"));
    tela.BtCancelar.click();
}

TEST_F(Fiscal, ANewAccountantServesTheWorkingBranch)
{
    auto tela = abre("TfrmCadContabilidade");
    tela->BtInserir.click();
    digita(*tela, {{"RAZAO_SOCIAL", "contábil sul"}, {"CPF", "529.982.247-25"}});
    EXPECT_FALSE(tela->BtGravarClick());
    EXPECT_EQ(disse.last(), "Informe a UF");
    digita(*tela, {{"ENDERECO_COD_UF", 35}});
    EXPECT_TRUE(tela->BtGravarClick());
    EXPECT_EQ(valorAqui("select FILIAL || RAZAO_SOCIAL || CPF from CONTABILIDADE where COD_CONTABILIDADE = 2"),
              "1CONTÁBIL SUL52998224725");
}
