// A bill of lading from "Novo" to the save, beside colleagues; its edit and its deletion.
#include "conhecimentos.h"

#include "app/forms/ConfirmarExcluir.h"
#include "app/forms/ModeloPesquisa.h"
#include "app/forms/OutraTela.h"
#include "customers/CadCliente.h"
#include "dfe/chave.h"

#include <QTest>

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

TEST_F(Conhecimentos, ATypedBillIsStoredWholeAndTheNextBeginsLikeIt)
{
    parametros("MSG_PADRAO = 'OBRIGADO'");
    preenche();
    digita(tela(), {{"COD_ROTA", 4}, {"OBS", "URGENTE"}});
    EXPECT_THAT(linhas("select CODIGO from CTRC"), IsEmpty());
    grava();

    EXPECT_THAT(disse.texts(), IsEmpty());
    EXPECT_THAT(linhas("select CODIGO, VALOR_TOTAL, BASE_CALCULO, VALOR_ICMS, CIF_FOB, COD_TABELA, CIDADE_COLETA, "
                       "UF_ENTREGA, FATURAR_PARA_REDESPACHO, CONSIGNATARIO_FRETE from CTRC"),
                ElementsAre("1 260,1 260,1 31,21 C 1 CAMPINAS PR"));
    EXPECT_EQ(doCtrc(1, "OBS"), "URGENTE\rOBRIGADO");
    EXPECT_THAT(
        linhas("select REMETENTE_NOME, DESTINATARIO_UF, PESO, QUANTIDADE, VALOR_MERCADORIA from CTRC_DADOS_IMPRESSOS"),
        ElementsAre("TECELAGEM ALVORADA LTDA PR 500 4 10000"));
    EXPECT_EQ(filhos(), "1|1|1|1");
    EXPECT_EQ(contador(), 1);
    EXPECT_EQ(linhas("select 1 from CLIENTE where ULTIMA_MOVIMENTACAO = current_date").size(), 2);
    EXPECT_THAT(linhas("select CNPJ from TRANSPORTADORES order by COD_TRANSPORTADOR"),
                ElementsAre(cnpjRioManso, cnpjAlvorada));

    tela().BtInserir.click();
    EXPECT_THAT(disse.texts(), IsEmpty());
    EXPECT_EQ(tela().edtCodigo.number(), 2);
    EXPECT_EQ(tela().edtCodRota.number(), 4);
    EXPECT_TRUE(tela().edtCnpjOrigem.isEmpty() && tela().edtCnpjOrigem.edtNome.isEmpty()
                && tela().cdsCTRCComposicao.isEmpty());
    EXPECT_TRUE(tela().edtPeso.money().isZero());
}

TEST_F(Conhecimentos, CancellingLeavesOnlyTheCustomerWhoWasRegisteredMeanwhile)
{
    preenche();
    {
        ModalScript modal;
        modal.then<TfrmCadCliente>([](TfrmCadCliente &cliente) {
            for (const auto &[coluna, valor] :
                 QList<std::pair<QString, QVariant>>{{"RAZAOSOCIAL", "NOVO"},
                                                     {"NOMEFANTASIA", "NOVO"},
                                                     {"INSCRICAO", "ISENTO"},
                                                     {"TELEFONE1", "4133330000"},
                                                     {"ENDERECO_ENTREGA_LOGRADOURO", "RUA A"},
                                                     {"ENDERECO_ENTREGA_NUMERO", "1"},
                                                     {"ENDERECO_ENTREGA_BAIRRO", "CENTRO"},
                                                     {"ENDERECO_ENTREGA_CIDADE", "LONDRINA"},
                                                     {"ENDERECO_ENTREGA_CIDADE_IBGE", "4113700"},
                                                     {"ENDERECO_ENTREGA_CEP", "86010000"},
                                                     {"ENDERECO_ENTREGA_COD_UF", 41}})
                for (const char *endereco : {"ENTREGA", "COBRANCA"})
                    cliente.TbPrincipal.set(QString(coluna).replace("ENTREGA", endereco), valor);
            cliente.BtGravar.click();
        });
        EXPECT_TRUE(digitaParte(tela().edtCnpjDestino, "19.131.243/0001-97")) << qPrintable(disse.last());
    }
    EXPECT_EQ(tela().edtCidadeEntrega.text(), "LONDRINA"); // which the branch serves
    tela().BtCancelar.click();                             // and thinks better of it
    EXPECT_TRUE(tela().Editando());
    desiste();

    EXPECT_EQ(filhos(), "|||");
    EXPECT_THAT(linhas("select CNPJ from TRANSPORTADORES"), ElementsAre(cnpjRioManso));
    EXPECT_THAT(linhas("select RAZAOSOCIAL from CLIENTE where CNPJ = '19131243000197'"), ElementsAre("NOVO"));
    preenche();
    grava();
    EXPECT_THAT(linhas("select CODIGO from CTRC"), ElementsAre("1"));
}

TEST_F(Conhecimentos, TwoStationsNeverHoldOneNumber)
{
    TransactionGuard colega(banco.connection);
    banco.execute("insert into CTRC (CODIGO, COD_FILIAL) values (1, 1)");
    tela().BtInserir.click();
    EXPECT_TRUE(disse.last().startsWith("Para evitar erros na sequência"));
    EXPECT_FALSE(tela().Editando() || dados.transacao.inTransaction());

    banco.execute("update PARAMETROS_CTRC set NUMERO = 1");
    colega.commit();
    preenche();
    EXPECT_THROW(banco.execute("insert into CTRC (CODIGO, COD_FILIAL) values (2, 1)"), DatabaseError);
}

TEST_F(Conhecimentos, GoesPastTheNumberThatAColleagueHolds)
{
    preenche();
    banco.execute("update PARAMETROS_CTRC set NUMERO = 1"); // by a bill of another branch: a colleague may begin, too
    TransactionGuard colega(banco.connection);
    banco.execute("insert into CTRC (CODIGO, COD_FILIAL) values (2, 1)");
    grava();
    EXPECT_EQ(banco.value("select CODIGO from NUMERA_CTRC(1, 2)"), 2) << "which he keeps";
    colega.commit();
    EXPECT_THAT(linhas("select CODIGO from CTRC order by 1"), ElementsAre("2", "3"));
    EXPECT_EQ(contador(), 3);
}

TEST_F(Conhecimentos, KeepsTheNumberThatAReceptionWentPastAndTakesOneThatWasGivenUp)
{
    const auto recebe = [this](int pulado) {
        banco.execute("insert into CTRC_PULADOS (CODIGO, COD_FILIAL) values (:numero, 1)", {{"numero", pulado}});
        banco.execute("insert into CTRC (CODIGO, COD_FILIAL) values (:numero, 1)", {{"numero", pulado + 1}});
        banco.execute("update PARAMETROS_CTRC set NUMERO = :numero", {{"numero", pulado + 1}});
    };
    preenche();
    recebe(1);
    grava();
    preenche(4712);
    recebe(3);
    desiste();
    for (const int nota : {4712, 4713}) {
        preenche(nota);
        grava();
    }
    EXPECT_THAT(linhas("select CODIGO from CTRC where VALOR_TOTAL > 0 order by 1"), ElementsAre("1", "3", "5"));
    EXPECT_EQ(contador(), 5);
}

TEST_F(Conhecimentos, ARefusedSaveStoresNothingAndCanBeTriedAgainUnderAnotherNumber)
{
    parametros("MSG_PADRAO = 'OBRIGADO'");
    preenche();
    banco.execute("update PARAMETROS_CTRC set NUMERO = 6");
    banco.execute("insert into CTRC (CODIGO, COD_FILIAL) values (7, 1)"); // so that the very last step fails
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_EQ(filhos(), "|||");
    EXPECT_EQ(contador(), 6);

    banco.execute("update PARAMETROS_CTRC set NUMERO = 7");
    incluiNota(4712);
    grava();
    EXPECT_EQ(filhos(), "8|8|8|8");
    EXPECT_EQ(contador(), 8);
    EXPECT_EQ(doCtrc(8, "VALOR_TOTAL"), "513");
    EXPECT_EQ(doCtrc(8, "OBS"), "\rOBRIGADO");
    EXPECT_THAT(linhas("select CODIGO from CTRC order by 1"), ElementsAre("7", "8"));
}

TEST_F(Conhecimentos, TheNextBillHasTheLastOnesDateOnlyWhereThatWasChosen)
{
    const QDate hoje = Clock::today(), passado = hoje.addMonths(-1);
    const auto aposCorrigir = [this](const char *campo, const QVariant &valor) {
        tela().btnEditar2.click();
        digita(tela(), {{campo, valor}});
        disse.answer(Yes);
        grava();
        tela().BtInserir.click();
        const QDate proxima = tela().TbPrincipal.date("DATA_EMISSAO");
        desiste();
        return proxima;
    };
    preenche();
    grava();
    EXPECT_EQ(aposCorrigir("DATA_EMISSAO", passado), passado);
    preenche(4712);
    grava();
    EXPECT_THAT(disse.texts(), IsEmpty()) << "it was asked about when it was typed";
    EXPECT_EQ(aposCorrigir("DATA_EMISSAO", hoje), hoje) << "it was wrong";
    banco.execute("update CTRC set DATA_EMISSAO = current_date - 1");
    EXPECT_EQ(aposCorrigir("OBS", "FRÁGIL"), hoje) << "an older bill's";
    parametros("TRAVAR_EMISSAO_FORA_DO_MES = 'T'");
    EXPECT_EQ(aposCorrigir("DATA_EMISSAO", passado), hoje) << "a month that is over";
}

TEST_F(Conhecimentos, NeitherTheSaveNorALongStoryWidensTheWindow)
{
    preenche();
    tela().show();
    tela().resize(1264, 632);
    grava();
    EXPECT_EQ(tela().width(), 1264);

    insere("DUPLICATA", {{"COD_DUPLICATA", 1}, {"COD_FILIAL", 1}});
    novoManifesto(1, {1});
    banco.execute("update CTRC set COD_DUPLICATA = 1, COD_FILIAL_DUPLICATA = 1, DATA_ENTREGA = current_date, "
                  "CANCELADO = 'T', MOTIVO_CANCELADO = rpad('', 200, 'NAO FOI COLETADA ')");
    tela().BtEditarClick();
    QTest::qWait(1);
    EXPECT_LE(tela().Manutencao.minimumSizeHint().width(), 1230);
}

TEST_F(Conhecimentos, TheSenderIsTakenOnTheWayToTheRecipientsSearch)
{
    tela().BtInserir.click();
    tela().show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&tela()));
    for (const auto &[campo, digitado] :
         {std::pair(&tela().edtCnpjOrigem, cnpjAlvorada), {&tela().edtCnpjDestino, "VALE"}}) {
        campo->setFocus();
        QTest::keyClicks(campo, digitado);
        tela().edtCnpjDestino.btnPesquisa.setFocus();
        QCoreApplication::processEvents(); // a hand takes its time between press and release
    }
    EXPECT_EQ(tela().edtCnpjOrigem.edtNome.text(), "TECELAGEM ALVORADA LTDA");
    EXPECT_THAT(disse.texts(), testing::IsEmpty());
}

TEST_F(Conhecimentos, EnterLeadsThroughThePagesToTheSave)
{
    preenche();
    tela().show();
    tela().activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&tela()));
    const auto enter = [this] {
        QTest::keyClick(tela().focusWidget(), Qt::Key_Return);
        QTest::qWait(1);
        return tela().focusWidget()->objectName();
    };
    tela().edtCodIbgeEntrega.focus();
    EXPECT_EQ(enter(), "btnNotasFiscais");
    tela().edtAnteriorChave.focus();
    EXPECT_EQ(enter(), "edtAnteriorCnpj") << "past the button that puts the receiver there";
    tela().dbValorOutros.focus();
    for (const char *campo : {"mmoObs", "edtTomadorServico", "btnCalcular", "BtGravar"}) EXPECT_EQ(enter(), campo);
    enter();
    EXPECT_EQ(doCtrc(1, "VALOR_TOTAL"), "260,1");
    banco.execute("update TABELA_COMPOSICAO set VALOR = 2 * VALOR");
    // By the table before it was raised, typed now, and then stored.
    for (const auto &[digitado, fica] : {std::pair(0, "260,1"), {300, "300"}, {0, "300"}}) {
        tela().btnEditar2.click();
        if (digitado) digita(tela(), {{"VALOR_TOTAL", digitado}});
        tela().edtTomadorServico.focus();
        EXPECT_EQ(enter(), "BtGravar") << "past \"Calcular\"";
        enter();
        EXPECT_EQ(doCtrc(1, "VALOR_TOTAL"), fica);
    }
    tela().btnEditar2.click();
    digita(tela(), {{"VALOR_TOTAL", QVariant()}});
    tela().edtTomadorServico.focus();
    for (const char *campo : {"edtTotalFrete", "BtGravar"}) EXPECT_EQ(enter(), campo);
    enter();
    EXPECT_EQ(doCtrc(1, "VALOR_TOTAL"), "520,2") << "who empties the total wants that of the table";

    // Of a sent one goods and payer may be locked.
    parametros("TIPO_MERCADORIA_APTO_ALTERACAO = 'F'");
    banco.execute("insert into CTRC_USUARIO_APTO_ALTERACAO (COD_USUARIO) values (201)");
    banco.execute("update CTRC set PROTOCOLO_TRANSMISSAO = '135'");
    tela().btnEditar2.click();
    tela().edtEspecieMercadoria.focus();
    EXPECT_EQ(enter(), "dbValorOutros");
    tela().edtCnpjRedespacho.focus();
    EXPECT_EQ(enter(), "edtTomadorServico");
    tela().BtCancelar.click();

    tela().BtInserir.click();
    QTest::keyClick(tela().focusWidget(), Qt::Key_R, Qt::ControlModifier);
    EXPECT_EQ(tela().edtCnpjOrigem.key(), cnpjAlvorada);
}

TEST_F(Conhecimentos, NewBillsNeedASeries)
{
    parametros("SERIE_CTRC = null");
    disse.answer(No);
    tela().BtInserir.click();
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("É necessário informar a série")));
    EXPECT_FALSE(tela().Editando() || dados.transacao.inTransaction());
}

TEST_F(Conhecimentos, ANewInstallationsBranchIsCompletedBeforeItsFirstBill)
{
    banco.execute("update FILIAL set COD_UF = null where COD_FILIAL = 1");
    dados.qrFilial.refreshRow();
    tela().BtInserir.click();
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("Complete-a em Cadastro, Filiais")));
    EXPECT_FALSE(tela().Editando());
    banco.execute("update FILIAL set COD_UF = 35 where COD_FILIAL = 1"); // at another station
    tela().BtInserir.click();
    EXPECT_TRUE(tela().Editando());
    desiste();
}

TEST_F(Conhecimentos, TheSaveSaysWhatIsWrongBeforeItAsksAnything)
{
    const struct
    {
        QList<std::pair<QString, QVariant>> campos;
        const char *diz;
    } casos[] = {
        {{{"COD_CFOP", {}}}, "Informe o CFOP"},
        {{{"DATA_EMISSAO", {}}}, "Informe a data de emissão"},
        {{{"DATA_EMISSAO", QDate(2020, 1, 15)}}, "Já foi gerado um livro"},
        {{{"COD_ROTA", {}}}, "Selecione a rota"},
        {{{"COD_IBGE_CIDADE_ENTREGA", {}}}, "Informe o código IBGE da cidade da entrega"},
        {{{"COD_CFOP", 5353}}, "O CFOP informado refere-se a transporte dentro"},
        {{{"COD_CFOP", 6932}}, "O CFOP 6932 é de coletas em outro estado"},
        {{{"COD_CFOP", 6206}}, "O CFOP 6206 é de anulações"},
        {{{"COD_CFOP", 7358}}, "O CFOP 7358 é de entregas em outro país"},
        {{{"FATURAR_PARA_REDESPACHO", "T"}}, "Não foi definida uma tabela de cálculo para o Expedidor"},
        {{{"TIPO_CTRC", "ANULAÇÃO"}}, "Informe o número do CT-e que está sendo anulado"},
        {{{"ANULAR_COD", 99}}, "Não existe este CT-e"},
        {{{"VALOR_OUTROS", 15}, {"DATA_EMISSAO", Clock::today().addDays(-1)}}, "Foram informados outros valores"},
        {{{"TOMADOR_SERVICO", {}}}, "Informe o tomador"},
        {{{"TOMADOR_SERVICO", "RECEBEDOR"}}, "Não foram informados os dados do tomador"}};
    banco.execute("insert into LIVRO_REGISTRO_SAIDA (COD_LIVRO_REGISTRO_SAIDA, COD_FILIAL, DATA_INICIO, DATA_FIM) "
                  "values (1, 1, '2020-01-01', '2020-01-31')");
    for (const auto &caso : casos) {
        preenche();
        digita(tela(), caso.campos);
        disse.clear();
        EXPECT_FALSE(tela().BtGravarClick());
        EXPECT_THAT(disse.texts(), ElementsAre(Contem(caso.diz)));
        desiste();
    }
}

TEST_F(Conhecimentos, ACollectionInAnotherStateHasItsOwnCfop)
{
    const QVariantMap noRio{{"COD_IBGE_CIDADE_COLETA", "3304557"}, {"UF_COLETA", "RJ"}};
    preenche();
    tela().TbPrincipal.setAll(noRio);
    EXPECT_EQ(tela().TbPrincipal.integer("COD_CFOP"), 6932);
    digita(tela(), {{"COD_CFOP", 6353}});
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_EQ(disse.last(), u"A coleta é em outro estado (RJ).\r\nInforme o CFOP 6932.");
    digita(tela(), {{"COD_CFOP", 6932}});
    disse.answer(Yes); // its sender is in Campinas
    grava();

    preenche(2);
    EXPECT_EQ(tela().TbPrincipal.integer("COD_CFOP"), 6352); // in Campinas again
    tela().TbPrincipal.setAll(noRio);
    tela().TbPrincipal.setAll({{"COD_IBGE_CIDADE_ENTREGA", "9999999"}, {"UF_ENTREGA", "EX"}});
    EXPECT_EQ(tela().TbPrincipal.integer("COD_CFOP"), 7358);
    digita(tela(), {{"COD_CFOP", 6932}});
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_EQ(disse.last(), u"A entrega é em outro país.\r\nInforme um CFOP que comece com 7.");
    digita(tela(), {{"COD_CFOP", 7358}});
    disse.answer(Yes);
    grava();
    preenche(3);
    EXPECT_EQ(tela().TbPrincipal.integer("COD_CFOP"), 6352);
    desiste();
}

TEST_F(Conhecimentos, ANewBillsRouteEndsWhereItsGoodsGoUntilSomebodyChooses)
{
    enum { curitiba = 1, saoPaulo = 3, londrina, outraParaLondrina = 9 };
    const char *deLondrina = "90750005000124";
    banco.execute("update CLIENTE set COD_ROTA_PADRAO = 3 where CNPJ = :cnpj", {{"cnpj", cnpjAlvorada}});
    preenche();
    const auto rota = [this] { return tela().TbPrincipal.integer("COD_ROTA"); };
    EXPECT_EQ(rota(), curitiba);
    digitaParte(tela().edtCnpjConsignatario, deLondrina);
    EXPECT_EQ(rota(), londrina) << "who takes them in";
    digita(tela(), {{"TOMADOR_SERVICO", "RECEBEDOR"}});
    EXPECT_EQ(rota(), curitiba) << "he only pays";
    digitaParte(tela().edtCnpjConsignatario, {});
    insere("ROTA", {{"COD_ROTA", outraParaLondrina},
                    {"COD_ORIGEM", 1},
                    {"COD_DESTINO", 4},
                    {"COD_FILIAL_ORIGEM", 1},
                    {"COD_FILIAL_DESTINO", 2},
                    {"COD_FILIAL", 1},
                    {"DESCRICAO", "EXPRESSA"}});
    digitaParte(tela().edtCnpjDestino, deLondrina);
    EXPECT_EQ(rota(), saoPaulo) << "of several none: the sender's usual one";
    digita(tela(), {{"COD_ROTA", londrina}});
    digitaParte(tela().edtCnpjDestino, cnpjValeVerde);
    EXPECT_EQ(rota(), londrina) << "chosen";
    digita(tela(), {{"TOMADOR_SERVICO", "REMETENTE"}});
    grava();
    tela().BtInserir.click();
    EXPECT_EQ(rota(), londrina) << "the last bill's";
    desiste();
}

TEST_F(Conhecimentos, GoodsGoBetweenTheTownsOfItsPartiesWhereTheRoutesBranchesServeThem)
{
    const auto percurso = [this] { return tela().edtCidadeColeta.text() + " - " + tela().edtCidadeEntrega.text(); };
    preenche();
    digita(tela(), {{"COD_ROTA", 1}});
    EXPECT_EQ(percurso(), u"CAMPINAS - CURITIBA");
    digitaParte(tela().edtCnpjConsignatario, "90750005000124");
    digitaParte(tela().edtCnpjRedespacho, cnpjRioManso); // who hands them over
    digita(tela(), {{"COD_ROTA", 4}, {"COD_ROTA", 1}});
    EXPECT_EQ(percurso(), u"SÃO PAULO - LONDRINA");
    digitaParte(tela().edtCnpjConsignatario, {});
    digitaParte(tela().edtCnpjRedespacho, {});
    digitaParte(tela().edtCnpjDestino, cnpjBoaSerra);
    EXPECT_EQ(percurso(), u"CAMPINAS - CURITIBA") << "as far as the route goes";
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_THAT(disse.last(), Contem("BOA SERRA S/A fica em SÃO PAULO/SP, e a entrega é em CURITIBA/PR"));
    digitaParte(tela().edtCnpjOrigem, "90750005000124");
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_THAT(disse.last(), Contem("fica em LONDRINA/PR, e a coleta é em CAMPINAS/SP"));

    digita(tela(), {{"COD_IBGE_CIDADE_ENTREGA", "4113700"}});
    digitaParte(tela().edtCnpjDestino, cnpjValeVerde);
    EXPECT_EQ(tela().edtCodIbgeEntrega.text(), u"4113700") << "typed";
}

TEST_F(Conhecimentos, OffersNoCfopThatTheAuthorityRefusesForATransport)
{
    EXPECT_TRUE(tela().qrCFOP.locate("COD_CFOP", 6353));
    EXPECT_FALSE(tela().qrCFOP.locate("COD_CFOP", 6102)) << "goods are sold under it";
}

TEST_F(Conhecimentos, TheCfopFollowsTheRouteAcrossTheBorderOfTheState)
{
    insere("ROTA", {{"COD_ROTA", 9},
                    {"COD_ORIGEM", 1},
                    {"COD_DESTINO", 1},
                    {"COD_FILIAL_ORIGEM", 1},
                    {"COD_FILIAL_DESTINO", 1},
                    {"COD_FILIAL", 1},
                    {"DESCRICAO", "CAMPINAS E REGIÃO"}});
    preenche();
    const auto cfop = [this] { return tela().TbPrincipal.integer("COD_CFOP"); };
    EXPECT_EQ(cfop(), 6352);
    digita(tela(), {{"COD_ROTA", 9}});
    EXPECT_EQ(cfop(), 5352);
    digita(tela(), {{"COD_CFOP", 5353}, {"COD_ROTA", 1}});
    EXPECT_EQ(cfop(), 5353) << "somebody has chosen it";
    desiste();

    parametros("COD_CFOP = null");
    preenche();
    EXPECT_TRUE(tela().TbPrincipal.isNull("COD_CFOP")) << "there is no usual one: " << cfop();

    digita(tela(), {{"COD_CFOP", 6353}});
    grava();
    tela().btnEditar2.click();
    digita(tela(), {{"COD_ROTA", 9}});
    EXPECT_EQ(cfop(), 5353) << "a draft, too";
    digita(tela(), {{"COD_ROTA", 1}});
    EXPECT_EQ(cfop(), 6353);
    desiste();
}

TEST_F(Conhecimentos, AnAnnulmentHasThePlacesAndThePayerOfTheAnnulledBill)
{
    const struct
    {
        const char *cidade, *uf;
        int cfop, daAnulacao;
    } casos[] = {{"RIO", "RJ", 6932, 6932}, {"JUNDIAÍ", "SP", 6353, 6206}};
    for (int numero = 1; const auto &[cidade, uf, cfop, daAnulacao] : casos) {
        novoCtrc(numero, {{"PROTOCOLO_TRANSMISSAO", "135"},
                          {"VALOR_TOTAL", 100},
                          {"COD_CFOP", cfop},
                          {"CIDADE_COLETA", cidade},
                          {"UF_COLETA", uf},
                          {"TOMADOR_SERVICO", "DESTINARIO"}});
        parametros(QStringLiteral("NUMERO = %1").arg(numero));
        preenche(numero);
        digita(tela(), {{"TIPO_CTRC", "ANULAÇÃO"}, {"ANULAR_COD", numero}});
        tela().btnCalcular.click();
        grava();
        EXPECT_EQ(doCtrc(numero + 1, "CIDADE_COLETA"), cidade);
        EXPECT_EQ(doCtrc(numero + 1, "COD_CFOP"), QString::number(daAnulacao));
        EXPECT_EQ(doCtrc(numero + 1, "COD_PAGADOR"), valeVerde) << "the tax is taken back from who had it";
        numero += 2;
    }
}

TEST_F(Conhecimentos, ABillKeepsItsDateOnceAColleagueHasRecordedItsBook)
{
    preenche();
    grava();
    tela().btnEditar2.click();
    digita(tela(), {{"OBS", "URGENTE"}});
    banco.execute("insert into LIVRO_REGISTRO_SAIDA (COD_LIVRO_REGISTRO_SAIDA, COD_FILIAL, DATA_INICIO, DATA_FIM) "
                  "values (1, 1, current_date - 1, current_date)");
    digita(tela(), {{"DATA_EMISSAO", Clock::today().addDays(-1)}});
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_TRUE(disse.last().contains("Não será possível alterar")) << qPrintable(disse.last());
    digita(tela(), {{"DATA_EMISSAO", Clock::today()}});
    grava();
    preenche(4712);
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_TRUE(disse.last().contains("Não será possível salvar")) << "nor does it get a new one";
}

TEST_F(Conhecimentos, WhoAnnulsABillThatIsInvoicedLooksAtTheInvoice)
{
    insere("DUPLICATA", {{"COD_DUPLICATA", 7}, {"COD_FILIAL", 1}});
    novoCtrc(
        1, {{"PROTOCOLO_TRANSMISSAO", "135"}, {"VALOR_TOTAL", 100}, {"COD_DUPLICATA", 7}, {"COD_FILIAL_DUPLICATA", 1}});
    parametros("NUMERO = 1");
    preenche();
    digita(tela(), {{"TIPO_CTRC", "ANULAÇÃO"}, {"ANULAR_COD", 1}});
    {
        const TransactionGuard colega(banco.connection); // whose invoice isn't stored yet: neither sees the other's
        banco.execute("update CTRC set COD_DUPLICATA = COD_DUPLICATA where CODIGO = 1");
        EXPECT_FALSE(tela().BtGravarClick());
        EXPECT_THAT(disse.last(), Contem("Outro usuário está alterando"));
    }
    grava();
    EXPECT_EQ(disse.last(), "O CTRC 1 está na duplicata 7: confira a duplicata");
}

TEST_F(Conhecimentos, TheNextBillBeginsWithTheUsualCfopAfterAnUnusualOne)
{
    novoCtrc(1, {{"PROTOCOLO_TRANSMISSAO", "135"}, {"VALOR_TOTAL", 1000}});
    parametros("NUMERO = 1");
    const QList<std::pair<QString, QVariant>> casos[] = {
        {{"COD_CFOP", 5360}, {"TIPO_CTRC", "ANULAÇÃO"}, {"ANULAR_COD", 1}}, {{"COD_CFOP", 6360}}, {{"COD_CFOP", 6359}}};
    for (int nota = 1; const auto &caso : casos) {
        preenche(nota++);
        const qint64 usual = tela().TbPrincipal.integer("COD_CFOP");
        digita(tela(), caso);
        tela().btnCalcular.click();
        grava();
        tela().BtInserir.click();
        EXPECT_EQ(tela().TbPrincipal.integer("COD_CFOP"), usual) << caso.front().second.toInt();
        desiste();
    }
}

TEST_F(Conhecimentos, GoodsThatTheDockHasReceivedBeginANewBill)
{
    enum { curitiba = 1, londrina = 4 };
    preenche();
    grava();
    insere("CTRC", {{"CODIGO", 2},
                    {"COD_FILIAL", 1},
                    {"MODELO", 57},
                    {"COD_CFOP", 6352},
                    {"COD_ROTA", londrina},
                    {"TIPO_CALCULO", "S"},
                    {"CANCELADO", "F"}});
    parametros("NUMERO = 2, MSG_PADRAO = 'OBRIGADO'");
    tela().Localiza("CODIGO", 2);
    tela().btnEditar2.click();
    preenche();
    EXPECT_EQ(tela().TbPrincipal.integer("COD_ROTA"), curitiba);
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_THAT(disse.last(), Contem("Parece que este CTRC já foi cadastrado"));
    disse.answer(Yes);
    grava();
    EXPECT_EQ(doCtrc(2, "OBS"), "\rOBRIGADO");
}

TEST_F(Conhecimentos, AStoredBillIsSaidToBeStoredWhenItCannotBeShown)
{
    preenche();
    const auto queda = QObject::connect(&dados.tbParametro_CTRC, &DataSet::rowsReset,
                                        [] { throw DatabaseError(DatabaseError::ConnectionLost, "Sem conexão"); });
    EXPECT_TRUE(tela().BtGravarClick());
    QObject::disconnect(queda);
    EXPECT_TRUE(disse.last().startsWith("O CTRC 1 está gravado.")) << qPrintable(disse.last());
}

// Transmitting the replacement asks for the annulment's key.
TEST_F(Conhecimentos, AnAnnulmentMayComeAfterTheReplacement)
{
    for (const char *tipo : {"NORMAL", "SUBSTITUIÇÃO", "ANULAÇÃO"}) {
        preenche();
        if (tipo != QLatin1String("NORMAL")) digita(tela(), {{"TIPO_CTRC", tipo}, {"ANULAR_COD", 1}});
        EXPECT_TRUE(tela().edtCodCteAnularExit());
        grava();
        EXPECT_THAT(disse.texts().filter("já foi cadastrado"), IsEmpty()) << tipo;
        banco.execute("update CTRC set CHAVE_ACESSO = '1', PROTOCOLO_TRANSMISSAO = '1' where CODIGO = 1");
    }
}

TEST_F(Conhecimentos, AsksBeforeTheSameShipmentIsBilledTwice)
{
    preenche();
    grava();
    for (const char *destino : {cnpjValeVerde, "90750005000124"}) { // the key tells, whoever gets it
        preenche();
        digitaParte(tela().edtCnpjDestino, destino);
        EXPECT_FALSE(tela().BtGravarClick());
        EXPECT_EQ(disse.last(), "Parece que este CTRC já foi cadastrado.\r\nDeseja continuar com o cadastro?");
        desiste();
    }
    banco.execute("update CTRC set CANCELADO = 'T'");
    preenche();
    grava();
}

// A nota without a key is known by its number alone, which its paper writes with points and zeros.
TEST_F(Conhecimentos, KnowsANotaWithoutAKeyHoweverItsNumberIsTyped)
{
    for (const char *numero : {"000.004.711", "4711", "000004711"}) {
        preenche();
        ModalScript modal;
        modal.then<TfrmNotasFiscaisCTRC>([=, this](TfrmNotasFiscaisCTRC &notas) {
            notas.btnEditar2Click();
            notas.chkInternacional.setChecked(true);
            digita(notas, {{"NUM_NOTA", numero}, {"SERIE", "001"}, {"NOTA_CHAVE_NFE", ""}});
            disse.answer(Yes); // it is his, though no key says so
            EXPECT_TRUE(notas.BtGravarClick()) << qPrintable(disse.last());
        });
        tela().btnNotasFiscais.click();
        disse.clear();
        const bool gravou = tela().BtGravarClick();
        EXPECT_EQ(gravou, QLatin1String(numero) == u"000.004.711") << qPrintable(disse.last());
        if (!gravou) desiste();
    }
    EXPECT_EQ(valor("select list(NUM_NOTA || '/' || SERIE) from NOTAS_FISCAIS_CTRC"), "4711/1");
}

// ---- Parties --------------------------------------------------------------------------------------------------------

TEST_F(Conhecimentos, APartyIsJudgedAsItsRegisterStandsNow)
{
    preenche();
    CampoDeParte &destino = tela().edtCnpjDestino;
    EXPECT_FALSE(digitaParte(destino, "907400040001"));
    EXPECT_EQ(disse.last(), "Número de dígitos inválido");
    EXPECT_FALSE(digitaParte(destino, cnpjAlvorada));
    EXPECT_TRUE(disse.last().startsWith("Os clientes de origem e de destino são iguais."));

    ModalScript revisaoCancelada;
    banco.execute("update CLIENTE set CODIGO_REGIME_TRIBUTACAO = null where CNPJ = '90740004000107'");
    EXPECT_FALSE(digitaParte(destino, cnpjBoaSerra));
    banco.execute("update CLIENTE set CODIGO_REGIME_TRIBUTACAO = 2 where CNPJ = '90740004000107'");
    parametros("DIAS_REVER_CADASTRO = 30");
    {
        ModalScript avisos;
        banco.execute("insert into ATENDIMENTO_CLIENTE (COD_ATEND_CLIENTE, COD_CLIENTE, AVISAR) "
                      "select 1, COD_CLIENTE, 'T' from CLIENTE where CNPJ = '90740004000107'");
        EXPECT_TRUE(digitaParte(destino, cnpjBoaSerra));
        EXPECT_EQ(avisos.opened().first(), "TfrmAvisoAtendimento");
        EXPECT_EQ(avisos.opened().last(), "TfrmCadCliente");
        EXPECT_THAT(disse.last(), Contem("A última verificação dos dados deste cliente"));
    }
    EXPECT_THAT(revisaoCancelada.opened(), ElementsAre("TfrmCadCliente"));

    banco.execute("update STATUS_CLIENTE set PERMITE_CTRC = 'F'");
    EXPECT_FALSE(digitaParte(destino, cnpjValeVerde));
    EXPECT_THAT(disse.last(), Contem("A situação atual deste cliente não permite"));
    EXPECT_TRUE(destino.isEmpty() && destino.edtNome.isEmpty() && tela().TbPrincipal.isNull("COD_CLIENTE_DESTINO"));
}

TEST_F(Conhecimentos, AnotherWindowBeginsABillForItsCustomer)
{
    tela().BtInserir.click();
    tela().TbPrincipal.set("COD_CLIENTE_ORIGEM", boaSerra);
    tela().AtualizaTela();
    EXPECT_EQ(tela().edtCnpjOrigem.edtNome.text(), u"METALÚRGICA BOA SERRA S/A");
    EXPECT_EQ(tela().edtCidadeColeta.text(), u"SÃO PAULO");
}

TEST_F(Conhecimentos, AReceiverWhoIsRemovedNoLongerPays)
{
    preenche();
    digitaParte(tela().edtCnpjConsignatario, cnpjBoaSerra);
    digita(tela(), {{"CONSIGNATARIO_FRETE", "A"}});
    grava();
    tela().btnEditar2.click();
    digitaParte(tela().edtCnpjConsignatario, {});
    disse.clear();
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_THAT(disse.texts(), ElementsAre("Informe o tomador de serviço"));
    digita(tela(), {{"TOMADOR_SERVICO", "DESTINARIO"}});
    grava();
    EXPECT_EQ(doCtrc(1, "CONSIGNATARIO_FRETE"), "");
}

TEST_F(Conhecimentos, ACarrierIsRegisteredWhileTheSendersOwnRowStillWaits)
{
    preenche();
    ModalScript modal;
    modal.then<TFrModeloCadastro>([this](TFrModeloCadastro &novo) {
        digita(novo, {{"RAZAO_SOCIAL", "NOVO"},
                      {"INSCRICAO", "ISENTO"},
                      {"ENDERECO_CEP", "86010000"},
                      {"ENDERECO_LOGRADOURO", "RUA A"},
                      {"ENDERECO_NUMERO", "1"},
                      {"ENDERECO_BAIRRO", "CENTRO"},
                      {"ENDERECO_CIDADE_IBGE", "4113700"},
                      {"COD_UF", 41}});
        novo.TbPrincipal.set("ENDERECO_CIDADE", "LONDRINA");
        EXPECT_TRUE(novo.BtGravarClick()) << qPrintable(disse.last());
    });
    EXPECT_TRUE(digitaParte(tela().edtCnpjRedespacho, "19131243000197"));
    grava();
    EXPECT_THAT(linhas("select COD_TRANSPORTADOR, CNPJ from TRANSPORTADORES where COD_TRANSPORTADOR > 1 order by 1"),
                ElementsAre("2 90720002000148", "3 19131243000197"));
    EXPECT_EQ(doCtrc(1, "COD_REDESPACHO"), "3");
}

TEST_F(Conhecimentos, ASearchedPlaceIsNamedLikeATypedOne)
{
    preenche();
    dados.IB_Cep.execute("insert into LOG_LOCALIDADE (LOC_NU, LOC_NO, UFE_SG, MUN_NU, TIPO_LOCALIDADE) "
                         "values (9990001, 'Warta', 'PR', '4113700', 'Distrito')");
    ModalScript modal;
    modal.then<TfrmModeloPesquisa>([](TfrmModeloPesquisa &cidades) {
        EXPECT_TRUE(cidades.TbPrincipal.locate("LOC_NO", "Warta"));
        cidades.BtGravar.click();
    });
    tela().edtCodIbgeEntrega.searchHandler()();
    EXPECT_EQ(tela().edtCodIbgeEntrega.text(), u"4113700");
    EXPECT_EQ(tela().edtCidadeEntrega.text(), u"LONDRINA");

    digita(tela(), {{"COD_IBGE_CIDADE_ENTREGA", "1234567"}});
    tela().edtCodIbgeEntrega.setModified(true); // as a person's typing does
    EXPECT_FALSE(tela().edtCodIbgeEntrega.accepts());
    EXPECT_EQ(disse.last(), "Cidade não encontrada com o código IBGE informado");
    EXPECT_EQ(tela().edtCodIbgeEntrega.text(), u"1234567");
}

TEST_F(Conhecimentos, OfTwoCustomersWithOneDocumentTheUserPicks)
{
    banco.execute("insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL, COD_STATUS) "
                  "values ('9074000400010702', '90740004000107', 'ZONA SUL', 1)");
    preenche();
    ModalScript modal;
    modal.then<TfrmModeloPesquisa>([](TfrmModeloPesquisa &pesquisa) { pesquisa.BtCancelar.click(); });
    EXPECT_FALSE(digitaParte(tela().edtCnpjDestino, cnpjBoaSerra));
    EXPECT_TRUE(tela().edtCnpjDestino.isEmpty()) << "given up";
    modal.then<TfrmModeloPesquisa>([](TfrmModeloPesquisa &pesquisa) {
        EXPECT_EQ(pesquisa.TbPrincipal.countRows(), 2);
        pesquisa.TbPrincipal.last();
        pesquisa.BtGravar.click();
    });
    EXPECT_TRUE(digitaParte(tela().edtCnpjDestino, cnpjBoaSerra));
    grava();
    EXPECT_EQ(doCtrc(1, "COD_CLIENTE_DESTINO"), "9074000400010702");
}

TEST_F(Conhecimentos, WhoseDocumentIsCorrectedInHisRegisterIsTheParty)
{
    preenche();
    ModalScript modal;
    modal.then<TfrmCadCliente>([](TfrmCadCliente &cliente) {
        cliente.edtCnpj.setValue(cnpjBoaSerra);
        cliente.edtCnpjExit(); // who is registered already
    });
    EXPECT_TRUE(digitaParte(tela().edtCnpjDestino, "19.131.243/0001-97"));
    EXPECT_EQ(tela().edtCnpjDestino.key(), cnpjBoaSerra);
    EXPECT_EQ(tela().TbPrincipal.value("COD_CLIENTE_DESTINO"), "9074000400010701");
}

TEST_F(Conhecimentos, ARedispatchIsACarrierOrABilledCustomer)
{
    const QString sql =
        "select FATURAR_PARA_REDESPACHO, C.REDESPACHO_FRETE, C.COD_REDESPACHO, C.COD_CLIENTE_REDESPACHO, "
        "REDESPACHO_EMPRESA from CTRC C, CTRC_DADOS_IMPRESSOS";
    preenche();
    grava();
    tela().btnEditar2.click();
    digita(tela(), {{"REDESPACHO_FRETE", "P"}});
    digitaParte(tela().edtCnpjRedespacho, cnpjRioManso);
    grava();
    EXPECT_THAT(linhas(sql), ElementsAre("F P 1 EXPRESSO RIO MANSO LTDA"));

    tela().btnEditar2.click();
    digita(tela(), {{"FATURAR_PARA_REDESPACHO", "T"}});
    digitaParte(tela().edtCnpjClienteRedespacho, cnpjBoaSerra);
    grava();
    EXPECT_THAT(linhas(sql), ElementsAre("T P 9074000400010701 METALÚRGICA BOA SERRA S/A"));

    tela().btnEditar2.click();
    disse.answer(Message::Answer::Yes);
    tela().btnLimpar.click();
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_EQ(disse.last(), u"Informe o tomador de serviço");
    digita(tela(), {{"TOMADOR_SERVICO", "REMETENTE"}});
    grava();
    EXPECT_THAT(linhas(sql), ElementsAre(""));
}

TEST_F(Conhecimentos, ADraftFollowsItsRecipientsCorrectedRegister)
{
    preenche();
    grava();
    tela().BtEditarClick();
    banco.execute("update CLIENTE set ENDERECO_ENTREGA_CIDADE = 'LONDRINA', ENDERECO_ENTREGA_CIDADE_IBGE = '4113700', "
                  "INSCRICAO = '123' where CNPJ = '90730003000173'"); // by a colleague
    tela().btnEditar2.click();
    grava();
    EXPECT_EQ(doCtrc(1, "CIDADE_ENTREGA"), "CURITIBA") << "route and places stay";
    EXPECT_THAT(linhas("select DESTINATARIO_INSCR_ESTADUAL from CTRC_DADOS_IMPRESSOS"), ElementsAre("123"));
}

TEST_F(Conhecimentos, APrintedBillKeepsThePartiesThatWereNotExchanged)
{
    preenche();
    grava();
    banco.execute("update CTRC set DATA_IMPRESSAO = current_date");
    banco.execute("update CLIENTE set ENDERECO_ENTREGA_LOGRADOURO = 'RUA NOVA'");
    banco.execute("update CLIENTE set TIPO_CADASTRO = 'E', ENDERECO_ENTREGA_PAIS = 9999 where CNPJ = '90740004000107'");
    tela().btnEditar2.click();
    digitaParte(tela().edtCnpjDestino, cnpjBoaSerra);
    disse.clear();
    disse.answer(Yes); // nothing was exported by this route yet
    grava();
    EXPECT_THAT(linhas("select REMETENTE_ENDERECO, DESTINATARIO_ENDERECO, DESTINATARIO_UF, DESTINATARIO_CNPJ, "
                       "DESTINATARIO_NOME_PAIS from CTRC_DADOS_IMPRESSOS"),
                ElementsAre("RUA DAS PAINEIRAS RUA NOVA EX 00000000000000 BRASIL"));
    EXPECT_THAT(auditoria().join(u'\n').toStdString(), testing::HasSubstr("CLIENTE DESTINO: 9073000300017301"));
}

// What the CT-e says is carried.
TEST_F(Conhecimentos, ItsCargoIsItsOnlyTypeOfGoodsOrOfSeveral)
{
    for (const auto &[tipos, natureza] : {std::pair{QList{3}, "AUTOPEÇAS"}, {QList{3, 4}, "DIVERSOS"}}) {
        preenche(int(tipos.size()));
        ModalScript modal;
        modal.then<TfrmMercadoriaEspecificas>([&tipos](TfrmMercadoriaEspecificas &janela) {
            janela.Exclui(janela.Outras);
            for (const int tipo : tipos) {
                EXPECT_TRUE(janela.cdsOutrasDisponiveis.locate("COD_TIPO_MERCADORIA", tipo));
                janela.Outras.edtValorUnitario.setMoney(5000);
                janela.Outras.edtQuantidade.setMoney(1);
                janela.Outras.edtPeso.setMoney(250);
                janela.Inclui(janela.Outras);
            }
            janela.BtGravar.click();
        });
        tela().btnTiposMercadoria.click();
        grava();
        EXPECT_EQ(valor("select first 1 NATUREZA_CARGA from CTRC_DADOS_IMPRESSOS order by COD_CTRC desc"),
                  QString(natureza));
    }
}

// ---- Invoices -------------------------------------------------------------------------------------------------------

TEST_F(Conhecimentos, AnInvoiceIsCheckedAgainstItsKeyAndItsBill)
{
    const auto chave = [](int modelo, int engano) {
        QString certa = ComporChaveAcesso(35, cnpjAlvorada, 1, QDate(2023, 2, 9), 123, 1, 10203045, modelo);
        return certa.replace(43, 1, QString::number((certa.back().digitValue() + engano) % 10));
    };
    const struct
    {
        std::pair<QString, QVariant> campo;
        const char *diz;
    } casos[] = {{{"VALOR", 0}, "Informe o valor da nota"},
                 {{"PESO", 0}, "Confirma o peso zerado"},
                 {{"NOTA_CHAVE_NFE", NotaDeTeste().chave()}, "O cliente informado nesta NF-e é diferente"},
                 {{"NOTA_CHAVE_NFE", ""}, "O cliente informado nesta NF-e é diferente"},
                 {{"NOTA_CHAVE_NFE", "3523 0290 7200 0200 0148 5"}, "O tamanho da chave"},
                 {{"NUM_NOTA", "124"}, "O número da NF está diferente"},
                 {{"NOTA_CHAVE_NFE", chave(55, 1)}, "A chave da NF-e está errada"},
                 {{"NOTA_CHAVE_NFE", chave(65, 0)}, "Esta chave não é de uma NF-e"},
                 {{"SERIE", "000"}, "A série da NF não pode ser zero"},
                 {{"SERIE", "1"}, "Já existe uma nota fiscal"}};
    preenche(123);
    ModalScript modal;
    modal.then<TfrmNotasFiscaisCTRC>([&](TfrmNotasFiscaisCTRC &notas) {
        notas.BtInserir.click();
        for (const auto &caso : casos) {
            digitaNota(notas, 123);
            digita(notas, {caso.campo});
            EXPECT_FALSE(notas.BtGravarClick());
            EXPECT_TRUE(disse.last().startsWith(caso.diz)) << qPrintable(disse.last());
        }
        digita(notas, {{"SERIE", "A"}});
        EXPECT_TRUE(notas.BtGravarClick());
        NotaDeTeste semSerie;
        semSerie.emitente.CNPJCPF = cnpjAlvorada;
        semSerie.numero = 123, semSerie.serie = 0;
        notas.btnEditar2Click();
        digita(notas, {{"SERIE", "0"}, {"NOTA_CHAVE_NFE", semSerie.chave()}});
        EXPECT_TRUE(notas.BtGravarClick()) << "its issuer numbers his notas so";
    });
    tela().btnNotasFiscais.click();
    EXPECT_EQ(tela().edtValorNF.money(), Money(20000));
}

TEST_F(Conhecimentos, GoodsWithoutANotaNeedNoKey)
{
    tela().BtInserir.click();
    digitaParte(tela().edtCnpjOrigem, "90020030053"); // a person
    digita(tela(), {{"COD_CFOP", 6359}});
    ModalScript modal;
    modal.then<TfrmNotasFiscaisCTRC>([this](TfrmNotasFiscaisCTRC &notas) {
        digitaNota(notas, 12);
        digita(notas, {{"NOTA_CHAVE_NFE", QVariant()}});
        disse.answer(Yes); // it is nobody's
        EXPECT_TRUE(notas.BtGravarClick()) << qPrintable(disse.last());
    });
    tela().btnNotasFiscais.click();
    EXPECT_EQ(tela().edtPeso.money(), Money(500));
}

// ---- Stored bills ---------------------------------------------------------------------------------------------------

TEST_F(Conhecimentos, WhatAColleagueDidMeanwhileForbidsTheEdit)
{
    preenche();
    grava();
    banco.execute("insert into DUPLICATA (COD_DUPLICATA, COD_FILIAL) values (1, 1)");
    parametros("CTRC_MES_ANTERIOR_BLOQUEADO = 'T'");
    for (const auto &[mudanca, diz] : {std::pair{"PROTOCOLO_TRANSMISSAO = '135'", "Você não tem permissão"},
                                       {"COD_DUPLICATA = 1, COD_FILIAL_DUPLICATA = 1", "Este CTRC já foi faturado"},
                                       {"CANCELADO = 'T'", "Este CTRC está cancelado"},
                                       {"DATA_EMISSAO = current_date - 70", "Este CTRC está bloqueado"}}) {
        banco.execute(QString("update CTRC set ") + mudanca);
        tela().btnEditar2.click();
        EXPECT_TRUE(disse.last().startsWith(diz)) << qPrintable(disse.last());
        EXPECT_FALSE(tela().Editando() || dados.transacao.inTransaction());
    }
    EXPECT_TRUE(tela().lblSituacao.text().startsWith("CTRC cancelado") && !tela().imgFaturado.isHidden());
}

TEST_F(Conhecimentos, AnEditLocksTheBillAndOffersOnlyWhatMayBeCorrected)
{
    preenche();
    grava();
    banco.execute("delete from CTRC_CAMPOS_APTOS_CORRECAO where NOME_CAMPO <> 'OBS'");
    tela().btnEditar2.click();
    EXPECT_THROW(banco.execute("update CTRC set CANCELADO = 'T'"), DatabaseError);
    for (Control *campo : tela().Manutencao.fields())
        if (campo->dataset() == &tela().TbPrincipal)
            EXPECT_EQ(campo->isWritable(), campo == &tela().mmoObs) << qPrintable(campo->name());
    EXPECT_FALSE(tela().edtCnpjOrigem.isWritable() || tela().edtCodRota.isWritable() || tela().btnImportar.isEnabled());
    desiste();
    preenche(1);
    grava();
}

TEST_F(Conhecimentos, ChildrenAndCounterFollowANewNumber)
{
    banco.execute("insert into CTRC_CAMPOS_APTOS_CORRECAO (CODIGO, NOME_CAMPO) values (999, 'CODIGO')");
    preenche();
    grava();
    tela().btnEditar2.click();
    digita(tela(), {{"CODIGO", 40}});
    incluiNota(4712);
    grava();
    EXPECT_EQ(filhos(), "40|40|40|40");
    EXPECT_EQ(contador(), 40);
    EXPECT_EQ(tela().edtPeso.money(), Money(1000));

    // Branch 2 has numbers of the same counter, and one of its own installation.
    for (int deOutraFilial : {36, 90}) novoCtrc(deOutraFilial, {{"COD_FILIAL", 2}});
    tela().btnEditar2.click();
    digita(tela(), {{"CODIGO", 30}});
    grava();
    EXPECT_EQ(contador(), 36);
}

TEST_F(Conhecimentos, OnlyABillThatNeverWentOutIsDeleted)
{
    preenche();
    grava();
    banco.execute("update CTRC set DATA_IMPRESSAO = current_date");
    EXPECT_FALSE(tela().BtExcluirClick());
    EXPECT_TRUE(disse.last().startsWith("Não é possível excluir um CTRC já impresso."));

    banco.execute("update CTRC set DATA_IMPRESSAO = null");
    insere("DUPLICATA", {{"COD_DUPLICATA", 7}, {"COD_FILIAL", 1}, {"CANCELADO", "T"}});
    insere("DUPLICATA_ITENS",
           {{"COD_DUPLICATA", 7}, {"COD_FILIAL_DUPLICATA", 1}, {"COD_CTRC", 1}, {"COD_FILIAL_CTRC", 1}});
    ModalScript modal;
    for (int vez = 0; vez < 2; ++vez)
        modal.then<TfrmConfirmarExcluir>([this](TfrmConfirmarExcluir &pergunta) {
            EXPECT_THROW(banco.execute("update CTRC set DATA_IMPRESSAO = current_date"), DatabaseError);
            pergunta.accept();
        });
    disse.answer(Yes);
    EXPECT_FALSE(tela().BtExcluirClick()) << "a cancelled invoice names it";
    EXPECT_EQ(filhos(), "1|1|1|1");
    banco.execute("delete from DUPLICATA_ITENS");
    disse.answer(Yes);
    EXPECT_TRUE(tela().BtExcluirClick());
    EXPECT_EQ(filhos(), "|||");
    EXPECT_EQ(auditoria().filter("DELETE CTRC").size(), 1);
}

TEST_F(Conhecimentos, AnotherBranchOnlyLooksAtABill)
{
    novoCtrc(1);
    dados.qrFilial.locate("COD_FILIAL", 2);
    ModalScript modal;
    modal.then<TfrmCadCTRC>([this](TfrmCadCTRC &deOutra) {
        EXPECT_EQ(deOutra.edtRota.text(), "CAMPINAS - CURITIBA");
        EXPECT_FALSE(deOutra.BtExcluirClick());
        deOutra.btnEditar2.click();
        EXPECT_FALSE(deOutra.Editando());
        EXPECT_EQ(disse.texts().filter("é da filial CAMPINAS").size(), 2);
    });
    MostraRegistro<TfrmCadCTRC>({{"CODIGO", 1}, {"COD_FILIAL", 1}});
    EXPECT_EQ(valor("select count(*) from CTRC"), "1");
}

TEST_F(Conhecimentos, FindsABillByItsCustomerOrItsInvoice)
{
    novoCtrc(1);
    novoCtrc(2, {{"COD_CLIENTE_ORIGEM", boaSerra}});
    novoCtrc(3, {{"MODELO", 8}});
    novoCtrc(4, {{"COD_FILIAL", 2}});
    banco.execute("update NOTAS_FISCAIS_CTRC set NUM_NOTA = '77' where COD_CTRC = 3");
    EXPECT_EQ(tela().TbPrincipal.countRows(), 2);
    tela().PegaIndice(3);
    for (const char *parte : {cnpjBoaSerra, "74000400", "90.740.004/0001-07", "740.004"}) {
        tela().edPesquisa.setText(parte);
        EXPECT_EQ(tela().TbPrincipal.countRows(), 1);
    }
    for (const auto &[nome, achados] : {std::pair{"boa serra", 1}, {"ALVORADA", 1}, {"A", 2}, {"NINGUÉM", 0}}) {
        tela().edPesquisa.setText(nome);
        EXPECT_EQ(tela().TbPrincipal.countRows(), achados) << nome;
    }
    banco.execute("update CLIENTE set CNPJ = '90810011000120' where COD_CLIENTE = :cliente", {{"cliente", boaSerra}});
    tela().edPesquisa.setText("90.810.011/0001-20"); // his new one
    EXPECT_EQ(tela().TbPrincipal.countRows(), 1);
    banco.execute("execute block as declare N integer = 101; begin while (N > 0) do begin N = N - 1; "
                  "insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL) values ('9081' || :N, '9081', 'BOA LOJA'); "
                  "end end");
    for (const char *rede : {"BOA", "9081"}) { // of many
        tela().edPesquisa.setText(rede);
        EXPECT_EQ(tela().TbPrincipal.countRows(), 1) << rede;
    }

    tela().show();
    EXPECT_TRUE(QTest::qWaitForWindowActive(&tela()));
    tela().edPesquisa.clear();
    QTest::keyClicks(&tela().edPesquisa, "9081");
    QTest::keyClick(&tela().edPesquisa, Qt::Key_Return); // before the pause that typing gets
    QTest::qWait(250);
    tela().TbPrincipal.reopen();
    EXPECT_EQ(tela().TbPrincipal.countRows(), 1) << "\"Próximo\" and the list behind it are still his";
    tela().btnVoltar.click();

    ModalScript modal;
    modal.then<TfrmModeloPesquisa>([](TfrmModeloPesquisa &pesquisa) {
        pesquisa.edPesquisa.setText("77");
        pesquisa.BtGravar.click();
    });
    tela().btnPesquisaNF.click();
    EXPECT_EQ(tela().edtCodigo.number(), 3);
    EXPECT_TRUE(tela().pgcVarios.isActive(tela().tabNFs));
    EXPECT_EQ(tela().edPesquisa.text(), "") << "the list behind it is whole again";
}

} // namespace
