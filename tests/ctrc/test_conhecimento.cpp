// A bill of lading from "Novo" to the save, beside colleagues; its edit and its deletion.
#include "conhecimentos.h"

#include "app/forms/ConfirmarExcluir.h"
#include "app/forms/ModeloPesquisa.h"
#include "app/forms/OutraTela.h"
#include "customers/CadCliente.h"
#include "dfe/chave.h"
#include "operations/dispatch/Recebemercadoria.h"
#include "pricing/CidadeNosCtrcs.h"

#include <QTest>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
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

TEST_F(Conhecimentos, ASendersUsualRouteIsProposed)
{
    banco.execute("update CLIENTE set COD_ROTA_PADRAO = iif(CNPJ = :cnpj, 4, 3)", {{"cnpj", cnpjAlvorada}});
    const auto rotaCom = [this](const char *remetente) {
        digitaParte(tela().edtCnpjOrigem, remetente);
        return tela().TbPrincipal.integer("COD_ROTA");
    };
    tela().BtInserir.click();
    const qint64 semRemetente = tela().TbPrincipal.integer("COD_ROTA");
    EXPECT_EQ(rotaCom(cnpjBoaSerra), 3);
    EXPECT_EQ(rotaCom(cnpjAlvorada), 4);
    banco.execute("update CLIENTE set COD_ROTA_PADRAO = null where CNPJ <> :cnpj", {{"cnpj", cnpjAlvorada}});
    tela().qrClienteOrigem.reopen();
    EXPECT_EQ(rotaCom(cnpjBoaSerra), semRemetente) << "not the one before's";
    digita(tela(), {{"COD_ROTA", 1}});
    EXPECT_EQ(rotaCom(cnpjBoaSerra), 1) << "chosen for this bill";
    desiste();

    banco.execute("update CLIENTE set COD_ROTA_PADRAO = 3 where CNPJ <> :cnpj", {{"cnpj", cnpjAlvorada}});
    tela().qrClienteOrigem.reopen();
    tela().BtInserir.click();
    tela().edtCodRota.selectAll();
    QTest::keyClicks(&tela().edtCodRota, QString::number(semRemetente));
    EXPECT_EQ(rotaCom(cnpjBoaSerra), semRemetente) << "confirmed for this bill";
    desiste();

    preenche();
    digita(tela(), {{"COD_ROTA", 1}});
    grava();
    tela().BtInserir.click();
    EXPECT_EQ(rotaCom(cnpjAlvorada), 4);
    banco.execute("update CLIENTE set COD_ROTA_PADRAO = 2"); // of another branch
    tela().qrClienteOrigem.reopen();
    EXPECT_EQ(rotaCom(cnpjBoaSerra), 1);
    desiste();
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
    EXPECT_EQ(aposCorrigir("DATA_EMISSAO", hoje), hoje) << "it was wrong";
    banco.execute("update CTRC set DATA_EMISSAO = current_date - 1, DATA_CADASTRO = current_date - 1");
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
    digita(tela(), {{"VALOR_OUTROS", 50}});
    tela().edtTomadorServico.focus();
    EXPECT_EQ(enter(), "btnCalcular") << "which asks whether they are in it";
    digita(tela(), {{"VALOR_OUTROS", 0}, {"VALOR_TOTAL", QVariant()}});
    tela().edtTomadorServico.focus();
    EXPECT_EQ(enter(), "btnCalcular") << "who empties the total wants that of the table";
    desiste();

    // Of a sent one goods and payer may be locked.
    parametros("TIPO_MERCADORIA_APTO_ALTERACAO = 'F'");
    banco.execute("insert into CTRC_USUARIO_APTO_ALTERACAO (COD_USUARIO) values (201)");
    banco.execute("update CTRC set PROTOCOLO_TRANSMISSAO = '135'");
    tela().btnEditar2.click();
    tela().edtEspecieMercadoria.focus();
    EXPECT_EQ(enter(), "dbValorOutros");
    tela().edtCnpjRedespacho.focus();
    EXPECT_EQ(enter(), "BtGravar");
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
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("É necessário Informar a série")));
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
    } casos[] = {{{{"COD_CFOP", {}}}, "Informe o CFOP"},
                 {{{"DATA_EMISSAO", {}}}, "Informe a data de emissão"},
                 {{{"DATA_EMISSAO", QDate(2020, 1, 15)}}, "Já foi gerado um Livro"},
                 {{{"COD_ROTA", {}}}, "Selecione a rota"},
                 {{{"COD_IBGE_CIDADE_ENTREGA", {}}}, "Informe o CÓDIGO IBGE da cidade da entrega"},
                 {{{"COD_CFOP", 5353}}, "O CFOP informado refere-se a transporte Dentro"},
                 {{{"COD_CFOP", 6932}}, "O CFOP 6932 é de coletas em outro estado"},
                 {{{"COD_CFOP", 6206}}, "O CFOP 6206 é de anulações"},
                 {{{"COD_CFOP", 7358}}, "O CFOP 7358 é de entregas em outro país"},
                 {{{"FATURAR_PARA_REDESPACHO", "T"}}, "Não foi informado os dados do tomador"},
                 {{{"TIPO_CTRC", "ANULAÇÃO"}}, "Informe o número do CTe que esta sendo anulado"},
                 {{{"ANULAR_COD", 99}}, "Não existe este CTe"},
                 {{{"VALOR_OUTROS", 15}, {"DATA_EMISSAO", Clock::today().addDays(-1)}},
                  "Foram informados outros valores"},
                 {{{"TOMADOR_SERVICO", {}}}, "Informe o Tomador"},
                 {{{"TOMADOR_SERVICO", "RECEBEDOR"}}, "Não foi informado os dados do tomador"}};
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
    EXPECT_EQ(disse.last(), u"A coleta é em outro estado (RJ).\r\nInforme o CFOP 6932");
    digita(tela(), {{"COD_CFOP", 6932}});
    disse.answer(Yes); // the route is from SP
    grava();

    preenche(2);
    EXPECT_EQ(tela().TbPrincipal.integer("COD_CFOP"), 6352); // in Campinas again
    tela().TbPrincipal.setAll(noRio);
    tela().TbPrincipal.setAll({{"COD_IBGE_CIDADE_ENTREGA", "9999999"}, {"UF_ENTREGA", "EX"}});
    EXPECT_EQ(tela().TbPrincipal.integer("COD_CFOP"), 7358);
    digita(tela(), {{"COD_CFOP", 6932}});
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_EQ(disse.last(), u"A entrega é em outro país.\r\nInforme um CFOP que comece com 7");
    digita(tela(), {{"COD_CFOP", 7358}});
    disse.answer(Yes);
    grava();
    preenche(3);
    EXPECT_EQ(tela().TbPrincipal.integer("COD_CFOP"), 6352);
    desiste();
}

TEST_F(Conhecimentos, ARouteIntoAnotherStateThanTheRecipientsIsAskedAbout)
{
    preenche();
    digitaParte(tela().edtCnpjDestino, cnpjBoaSerra);
    escolheCuritiba();
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_TRUE(disse.last().startsWith("O destinatário fica em SÃO PAULO/SP, e a entrega, pela rota, é em "
                                        "CURITIBA/PR."));
    digitaParte(tela().edtCnpjRedespacho, cnpjRioManso); // who hands the goods over for the sender
    disse.clear();
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("O destinatário fica em SÃO PAULO/SP")));
    digitaParte(tela().edtCnpjConsignatario, "90020030053"); // who lives there and takes them in
    disse.clear();
    grava();
    EXPECT_EQ(disse.texts(), QStringList());

    for (const bool asked : {true, false}) { // only the first time that he fetches them there himself
        preenche(asked ? 4712 : 4713);
        digitaParte(tela().edtCnpjDestino, cnpjBoaSerra);
        escolheCuritiba();
        if (asked) disse.answer(Message::Answer::Yes);
        grava();
        EXPECT_EQ(disse.texts().size(), asked);
    }

    // He moves: the bill that was saved before is asked about, and the next one is like it.
    banco.execute("update CLIENTE set ENDERECO_ENTREGA_CIDADE = 'SANTOS', ENDERECO_ENTREGA_CIDADE_IBGE = '3548500' "
                  "where CNPJ = :ele", {{"ele", cnpjBoaSerra}});
    tela().btnEditar2.click();
    disse.clear();
    disse.answer(Message::Answer::Yes);
    grava();
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("não foi escolhida para esta carga")));
    preenche(4714);
    digitaParte(tela().edtCnpjDestino, cnpjBoaSerra);
    escolheCuritiba();
    grava();
    EXPECT_EQ(disse.texts(), QStringList());
}

// As another carrier does for whom we go: his own town tells nothing of the goods.
TEST_F(Conhecimentos, WhoOnlyPaysDoesNotStandInForWhoLivesInAnotherStateThanTheRoutes)
{
    const auto pergunta = [this](int nota, const char *destino, bool pagaComoRecebedor) {
        preenche(nota);
        digitaParte(tela().edtCnpjDestino, destino);
        if (!pagaComoRecebedor) digita(tela(), {{"FATURAR_PARA_REDESPACHO", "T"}});
        digitaParte(pagaComoRecebedor ? tela().edtCnpjConsignatario : tela().edtCnpjClienteRedespacho,
                    pagaComoRecebedor ? cnpjValeVerde : cnpjBoaSerra); // at the end of the route, or in its first state
        digita(tela(), {{"TOMADOR_SERVICO", pagaComoRecebedor ? "RECEBEDOR" : "EXPEDIDOR"}});
        escolheCuritiba();
        disse.clear();
        disse.answer(Yes);
        grava();
        return disse.texts().filter(" fica em ").join(u'|').section(u',', 0, 0);
    };
    EXPECT_EQ(pergunta(1, cnpjBoaSerra, true), u"O destinatário fica em SÃO PAULO/SP");
    EXPECT_EQ(pergunta(2, cnpjBoaSerra, true), u""); // it was meant
    banco.execute("update CLIENTE set ENDERECO_ENTREGA_CIDADE = 'LONDRINA', ENDERECO_ENTREGA_CIDADE_IBGE = '4113700', "
                  "ENDERECO_ENTREGA_COD_UF = 41 where CNPJ = :ele", {{"ele", cnpjAlvorada}});
    EXPECT_EQ(pergunta(3, cnpjValeVerde, false), u"O remetente fica em LONDRINA/PR");
    EXPECT_EQ(pergunta(4, cnpjValeVerde, false), u"");
}

TEST_F(Conhecimentos, WhoWasTheReceiverOnlyToPayLeavesTheBillWhenSomebodyElsePays)
{
    const struct
    {
        bool gravado;
        Message::Answer recebe;
        const char *vai; // receiver, route, town
    } casos[] = {{true, No, "<null> 1 4106902"},
                 {false, No, "<null> 1 4106902"},
                 {true, Yes, "9074000400010701 3 3550308"}};
    int numero = 0;
    for (const auto &[gravado, recebe, vai] : casos) {
        preenche(++numero);
        digitaParte(tela().edtCnpjConsignatario, cnpjBoaSerra);
        digita(tela(), {{"TOMADOR_SERVICO", "RECEBEDOR"}});
        if (gravado) {
            grava();
            tela().btnEditar2.click();
        }
        digita(tela(), {{"TOMADOR_SERVICO", "REMETENTE"}});
        disse.clear();
        disse.answer(recebe);
        grava();
        EXPECT_THAT(disse.texts(), ElementsAre(Contem("não paga mais o frete"))) << numero;
        EXPECT_THAT(linhas("select coalesce(COD_CONSIGNATARIO, '<null>'), COD_ROTA, COD_IBGE_CIDADE_ENTREGA from CTRC "
                           "where CODIGO = " + QString::number(numero)), ElementsAre(vai));
    }
    tela().btnEditar2.click();
    digita(tela(), {{"TOMADOR_SERVICO", "RECEBEDOR"}, {"TOMADOR_SERVICO", "REMETENTE"}});
    disse.clear();
    grava();
    EXPECT_EQ(disse.texts(), QStringList()) << "he was saved as who takes the goods in, and not as the payer";
}

TEST_F(Conhecimentos, AReceiverInAnotherStateThanTheEndOfTheRouteIsAskedAboutOnce)
{
    banco.execute("update CLIENTE set ENDERECO_ENTREGA_CIDADE = 'MARINGÁ', ENDERECO_ENTREGA_CIDADE_IBGE = '4115200' "
                  "where CNPJ = :ele", {{"ele", cnpjValeVerde}}); // his office
    for (const bool asked : {true, false}) {
        preenche(asked ? 4711 : 4712);
        digitaParte(tela().edtCnpjConsignatario, cnpjBoaSerra);
        escolheCuritiba();
        disse.clear();
        if (asked) {
            EXPECT_FALSE(tela().BtGravarClick());
            EXPECT_TRUE(disse.last().startsWith("O recebedor fica em SÃO PAULO/SP, e a entrega, pela rota, é em "
                                                "CURITIBA/PR."));
            disse.answer(Yes);
        }
        grava();
        EXPECT_EQ(disse.texts().size(), asked ? 2 : 0);
    }
}

TEST_F(Conhecimentos, ATerminalInAnotherStateThanTheStartOfTheRouteIsAskedAboutOnce)
{
    banco.execute("update TRANSPORTADORES set ENDERECO_CIDADE = 'PARANAGUÁ', ENDERECO_CIDADE_IBGE = '4118204', "
                  "COD_UF = 41");
    banco.execute("update CLIENTE set ENDERECO_ENTREGA_CIDADE = 'JUNDIAÍ', ENDERECO_ENTREGA_CIDADE_IBGE = '3525904' "
                  "where CNPJ = :ele", {{"ele", cnpjAlvorada}}); // who imports
    for (const bool asked : {true, false}) {
        preenche(asked ? 4711 : 4712);
        digitaParte(tela().edtCnpjRedespacho, cnpjRioManso);
        disse.clear();
        if (asked) {
            EXPECT_FALSE(tela().BtGravarClick());
            EXPECT_TRUE(disse.last().startsWith("O expedidor fica em PARANAGUÁ/PR, e a coleta, pela rota, é em "
                                                "CAMPINAS/SP."));
            disse.answer(Yes);
        }
        grava();
        EXPECT_EQ(disse.texts().size(), asked ? 2 : 0);
    }
}

// The branch at its end may serve towns of several states, and one that is alone serves them all.
TEST_F(Conhecimentos, ARouteThatNeverWentBetweenTheseStatesIsAskedAbout)
{
    banco.execute("update DESTINO set CIDADE = 'PORTO ALEGRE', COD_UF = 43, COD_IBGE_CIDADE = '4314902' "
                  "where COD_DESTINO = 4");
    banco.execute("update CLIENTE set ENDERECO_ENTREGA_CIDADE = 'PORTO ALEGRE', ENDERECO_ENTREGA_COD_UF = 43, "
                  "ENDERECO_ENTREGA_CIDADE_IBGE = '4314902' where CNPJ = '90750005000124'");
    for (const bool perguntado : {true, false}) {
        preenche(perguntado ? 4712 : 4713);
        digitaParte(tela().edtCnpjDestino, "90750005000124");
        escolheCuritiba();
        disse.clear();
        if (perguntado) {
            EXPECT_FALSE(tela().BtGravarClick());
            EXPECT_THAT(disse.texts(), ElementsAre(Contem("é de SP a PR, e a mercadoria vai de SP a RS")));
            disse.answer(Yes);
        }
        grava();
        EXPECT_EQ(disse.texts().size(), perguntado ? 2 : 0);
    }
}

TEST_F(Conhecimentos, OffersNoCfopThatTheAuthorityRefusesForATransport)
{
    EXPECT_TRUE(tela().qrCFOP.locate("COD_CFOP", 6353));
    EXPECT_FALSE(tela().qrCFOP.locate("COD_CFOP", 6102)) << "goods are sold under it";
}

TEST_F(Conhecimentos, TheCfopFollowsTheRouteAcrossTheBorderOfTheState)
{
    insere("ROTA", {{"COD_ROTA", 9}, {"COD_ORIGEM", 1}, {"COD_DESTINO", 1}, {"COD_FILIAL_ORIGEM", 1},
                    {"COD_FILIAL_DESTINO", 1}, {"COD_FILIAL", 1}, {"DESCRICAO", "CAMPINAS E REGIÃO"}});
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
    digita(tela(), {{"TIPO_SERVICO", "Subcontratação"}});
    digita(tela(), {{"TIPO_SERVICO", "NORMAL"}});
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

TEST_F(Conhecimentos, WhoHasNoStateRegistrationPaysUnderACfopOfHisOwn)
{
    const auto cfop = [this] { return tela().TbPrincipal.integer("COD_CFOP"); };
    preenche();
    digitaParte(tela().edtCnpjDestino, "90020030053"); // a person
    EXPECT_EQ(cfop(), 6352) << "the sender pays";
    digita(tela(), {{"TOMADOR_SERVICO", "DESTINARIO"}});
    EXPECT_EQ(cfop(), 6357);
    grava();
    preenche(4712);
    EXPECT_EQ(cfop(), 6352) << "it is no usual one";
    desiste();
}

TEST_F(Conhecimentos, AFarmerPaysUnderTheirCfopAndACompanyThatIsAFarmUnderTheChosenOne)
{
    banco.execute("update CLIENTE set INSCRICAO = '9012345663', CODIGO_REGIME_TRIBUTACAO = 2, "
                  "TIPO_CADASTRO = 'C' where CNPJ = '90020030053'"); // one of his farms
    const auto cfop = [this] { return tela().TbPrincipal.integer("COD_CFOP"); };
    const auto doProdutor = [&](int nota) {
        preenche(nota);
        digitaParte(tela().edtCnpjDestino, "90020030053");
        digita(tela(), {{"TOMADOR_SERVICO", "DESTINARIO"}});
        EXPECT_EQ(cfop(), 6356);
        grava();
    };
    doProdutor(4711);
    preenche(4712);
    EXPECT_EQ(cfop(), 6352);
    digita(tela(), {{"COD_CFOP", 6356}});
    grava();
    doProdutor(4713);
    preenche(4714);
    EXPECT_EQ(cfop(), 6356) << "typed once for a day's bills";
    desiste();
}

TEST_F(Conhecimentos, TheCfopOfGoodsWithoutANotaIsNoneForWhoSendsThemWithOne)
{
    for (const int cfop : {6353, 6359}) {
        preenche(cfop);
        digita(tela(), {{"COD_CFOP", cfop}});
        grava();
    }
    tela().BtInserir.click();
    digitaParte(tela().edtCnpjOrigem, "90020030053"); // a person
    EXPECT_EQ(tela().TbPrincipal.integer("COD_CFOP"), 6359) << "as the one before";
    digitaParte(tela().edtCnpjOrigem, cnpjBoaSerra);
    EXPECT_EQ(tela().TbPrincipal.integer("COD_CFOP"), 5353); // his usual route stays in the state
    desiste();
    tela().BtInserir.click();
    digitaParte(tela().edtCnpjOrigem, cnpjAlvorada);
    EXPECT_EQ(tela().TbPrincipal.integer("COD_CFOP"), 6359) << "newspapers, one recipient after the other";
    desiste();
}

TEST_F(Conhecimentos, HouseholdGoodsHaveTheirCfopAgainOnceTheyAreFetchedAtHome)
{
    parametros("COD_CFOP = 5359");
    tela().BtInserir.click();
    digitaParte(tela().edtCnpjOrigem, "90020030053"); // a person, at the other one of his addresses
    digita(tela(), {{"TOMADOR_SERVICO", "REMETENTE"}});
    for (const auto &[coleta, cfop] : {std::pair("RJ", 6932), {"SP", 5359}}) {
        tela().TbPrincipal.setAll({{"UF_COLETA", coleta}, {"UF_ENTREGA", "SP"}});
        EXPECT_EQ(tela().TbPrincipal.integer("COD_CFOP"), cfop);
    }
    desiste();
}

TEST_F(Conhecimentos, AListOfHouseholdGoodsHasNoSeriesAndAFarmersNotaMayBeTheTaxOffices)
{
    const QString avulsa = ComporChaveAcesso(35, "46377222000129", 890, Clock::today(), 12, 1, 10203045, 55);
    for (const auto &[cfop, chave] : {std::pair(6359, QString()), {6353, avulsa}}) {
        tela().BtInserir.click();
        digitaParte(tela().edtCnpjOrigem, "90020030053"); // a person
        digita(tela(), {{"COD_CFOP", cfop}});
        disse.clear();
        ModalScript modal;
        modal.then<TfrmNotasFiscaisCTRC>([&, chave = chave](TfrmNotasFiscaisCTRC &notas) {
            digita(notas, {{"NUM_NOTA", "12"}, {"DATA_CAD", Clock::today()}, {"VALOR", 30000}, {"PESO", 3500},
                           {"VOLUMES", 85}, {"NOTA_CHAVE_NFE", chave}});
            if (!chave.isEmpty()) digita(notas, {{"SERIE", "890"}, {"NOTA_CFOP", "6101"}});
            EXPECT_TRUE(notas.BtGravarClick());
        });
        tela().btnNotasFiscais.click();
        EXPECT_EQ(disse.last(), "") << cfop;
        desiste();
    }
}

TEST_F(Conhecimentos, ADraftsRouteFollowsItsPartiesUnlessItWasChosen)
{
    enum { curitiba = 1, saoPaulo = 3, londrina };
    const char *deLondrina = "90750005000124";
    preenche();
    grava();
    tela().btnEditar2.click(); // the recipient was the wrong one
    digitaParte(tela().edtCnpjDestino, deLondrina);
    disse.clear();
    grava();
    EXPECT_EQ(tela().edtCodRota.number(), londrina);
    EXPECT_THAT(disse.texts(), IsEmpty());
    banco.execute("update CLIENTE set ENDERECO_ENTREGA_CIDADE_IBGE = '4106902' where CNPJ = :mudouSe",
                  {{"mudouSe", deLondrina}});
    tela().btnEditar2.click();
    EXPECT_EQ(tela().edtCodRota.number(), curitiba);
    desiste();
    banco.execute("update CLIENTE set ENDERECO_ENTREGA_CIDADE_IBGE = '4113700' where CNPJ = :voltou",
                  {{"voltou", deLondrina}});

    preenche(4712);
    digita(tela(), {{"COD_ROTA", londrina}}); // for goods to Curitiba
    grava();
    tela().btnEditar2.click();
    digita(tela(), {{"TOMADOR_SERVICO", "DESTINARIO"}});
    grava();
    EXPECT_EQ(tela().edtCodRota.number(), londrina);
    tela().btnEditar2.click();
    digitaParte(tela().edtCnpjDestino, cnpjBoaSerra);
    disse.clear();
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("A rota dela seria CAMPINAS - SÃO PAULO.")));
    desiste();

    for (const int recebida : {int(curitiba), int(saoPaulo)}) { // the first one is that with which the dock begins
        TfrmRecebemercadoria chegada;
        chegada.BtInserir.click();
        digita(chegada, {{"COD_ROTA", recebida}, {"NF", 4715 + recebida}, {"VOLUMES", 4}, {"COD_ESPECIE_MERCADORIA", 2},
                         {"DESTINO", "X"}});
        disse.clear();
        disse.answer(No); // to the labels
        ASSERT_TRUE(chegada.BtGravarClick());
        dados.tbParametro_Coleta.close(); // the office has a station of its own
        tela().TbPrincipal.reopen();
        ASSERT_TRUE(tela().Localiza("CODIGO", chegada.TbPrincipal.value("COD_CTRC")));
        tela().BtEditar.click();
        tela().btnEditar2.click();
        digitaParte(tela().edtCnpjOrigem, cnpjAlvorada);
        digitaParte(tela().edtCnpjDestino, deLondrina);
        incluiNota(4715 + recebida);
        digita(tela(), {{"TOMADOR_SERVICO", "REMETENTE"}});
        confirmaMercadoria();
        disse.clear();
        EXPECT_EQ(tela().BtGravarClick(), recebida == curitiba) << qPrintable(disse.last());
        EXPECT_EQ(tela().edtCodRota.number(), recebida == curitiba ? londrina : saoPaulo);
        if (tela().Editando()) desiste();
    }
}

TEST_F(Conhecimentos, ARouteThatWasChosenForAWrongRecipientIsAskedAboutInANewBillToo)
{
    preenche();
    escolheCuritiba();
    digitaParte(tela().edtCnpjDestino, "90750005000124");
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_THAT(disse.last(), Contem("A rota dela seria CAMPINAS - LONDRINA."));
    escolheCuritiba(); // for these goods
    disse.clear();
    grava();
    EXPECT_THAT(disse.texts(), IsEmpty());
}

TEST_F(Conhecimentos, GoodsForAnUnknownCityDontStayInTheBranchsOwn)
{
    banco.execute("update CLIENTE set ENDERECO_ENTREGA_CIDADE = 'JUNDIAÍ', ENDERECO_ENTREGA_CIDADE_IBGE = '3525904', "
                  "ENDERECO_ENTREGA_COD_UF = 35 where CNPJ = :ele", {{"ele", cnpjValeVerde}});
    insere("ROTA", {{"COD_ROTA", 9}, {"COD_ORIGEM", 1}, {"COD_DESTINO", 1}, {"COD_FILIAL_ORIGEM", 1},
                    {"COD_FILIAL_DESTINO", 1}, {"COD_FILIAL", 1}, {"DESCRICAO", "CAMPINAS E REGIÃO"}});
    preenche();
    digita(tela(), {{"COD_ROTA", 9}, {"COD_CFOP", 5352}});
    for (const char *servico : {"Redespacho", "Subcontratação", "NORMAL"}) {
        digita(tela(), {{"TIPO_SERVICO", servico}});
        EXPECT_EQ(tela().edtCidadeColeta.text() + " - " + tela().edtCidadeEntrega.text(), u"CAMPINAS - JUNDIAÍ")
            << servico;
    }

    digita(tela(), {{"COD_ROTA", 3}}); // to São Paulo, where no branch is
    EXPECT_EQ(tela().edtCidadeEntrega.text(), u"SÃO PAULO");

    // The route's own place is served, whichever branch the register has it under.
    banco.execute("update DESTINO set CIDADE = 'JUNDIAÍ', COD_IBGE_CIDADE = '3525904', COD_FILIAL = 2 "
                  "where COD_DESTINO = 3");
    digita(tela(), {{"COD_ROTA", 1}});
    digita(tela(), {{"COD_ROTA", 3}});
    disse.clear();
    grava();
    EXPECT_EQ(disse.texts(), QStringList());
    EXPECT_EQ(valor("select CIDADE_ENTREGA from CTRC"), "JUNDIAÍ");
}

// Who opens a branch has the towns around it under the former one.
TEST_F(Conhecimentos, ATownIsServedWhicheverBranchOfItsStateTheRegisterHasItUnder)
{
    banco.execute("update DESTINO set COD_FILIAL = 3 - COD_FILIAL where CIDADE in ('LONDRINA', 'SÃO PAULO')");
    preenche();
    digitaParte(tela().edtCnpjDestino, "90750005000124");
    disse.answer(Yes); // another sender than the notas'
    digitaParte(tela().edtCnpjOrigem, cnpjBoaSerra);
    EXPECT_EQ(tela().edtCidadeColeta.text() + " - " + tela().edtCidadeEntrega.text(), u"SÃO PAULO - LONDRINA");
}

TEST_F(Conhecimentos, OnlyTheSubstitutesOwnBillLeavesItsTaxToHim)
{
    const auto cfop = [this] { return tela().TbPrincipal.integer("COD_CFOP"); };
    const auto paga = [this](const char *quem) { digita(tela(), {{"TOMADOR_SERVICO", quem}}); };
    preenche();
    digita(tela(), {{"COD_CFOP", 6360}});
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("não houve CTRC assim para TECELAGEM ALVORADA"));
    disse.answer(Yes);
    grava();

    tela().BtInserir.click();
    EXPECT_EQ(cfop(), 6352);
    desiste();
    preenche(2); // he pays again, and is known by now
    EXPECT_EQ(cfop(), 6360);
    paga("DESTINARIO");
    EXPECT_EQ(cfop(), 6352);
    paga("REMETENTE");
    digita(tela(), {{"TIPO_SERVICO", "Redespacho"}}); // for another carrier, then
    EXPECT_EQ(cfop(), 6351);
    digita(tela(), {{"COD_ROTA", 3}}); // inside the state
    EXPECT_EQ(cfop(), 5351);
    tela().TbPrincipal.set("UF_COLETA", "RJ"); // which gets the tax
    EXPECT_EQ(cfop(), 6932);
    tela().TbPrincipal.set("UF_COLETA", "SP");
    EXPECT_EQ(cfop(), 5351);
    digita(tela(), {{"COD_ROTA", 1}, {"TIPO_SERVICO", "NORMAL"}});
    EXPECT_EQ(cfop(), 6360);
    tela().TbPrincipal.set("UF_COLETA", "RJ");
    EXPECT_EQ(cfop(), 6932);
    tela().TbPrincipal.set("UF_COLETA", "SP");
    EXPECT_EQ(cfop(), 6360);
    grava();

    TfrmCadCTRC depois; // which has seen none of them
    depois.BtInserir.click();
    digitaParte(depois.edtCnpjOrigem, cnpjAlvorada);
    digita(depois, {{"TOMADOR_SERVICO", "REMETENTE"}});
    EXPECT_EQ(depois.TbPrincipal.integer("COD_CFOP"), 6360);
    digita(depois, {{"COD_ROTA", 3}});
    EXPECT_EQ(depois.TbPrincipal.integer("COD_CFOP"), 5360);
    disse.answer(Yes);
    depois.BtCancelar.click();
    disse.clear();
    depois.BtEditarClick();
    depois.btnEditar2.click();
    digita(depois, {{"TOMADOR_SERVICO", "DESTINARIO"}});
    EXPECT_EQ(depois.TbPrincipal.integer("COD_CFOP"), 6352);
    digita(depois, {{"TOMADOR_SERVICO", "REMETENTE"}});
    EXPECT_EQ(depois.TbPrincipal.integer("COD_CFOP"), 6360);
    digita(depois, {{"TOMADOR_SERVICO", "DESTINARIO"}, {"COD_CFOP", 6360}});
    EXPECT_FALSE(depois.BtGravarClick());
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("não houve CTRC assim para"));

    disse.answer(Yes);
    depois.BtCancelar.click();
    banco.execute("update CTRC set DATA_EMISSAO = dateadd(-11 month to DATA_EMISSAO)");
    const auto naPrimeiraJanelaDoDia = [this] {
        TfrmCadCTRC outra;
        outra.BtInserir.click();
        digitaParte(outra.edtCnpjOrigem, cnpjAlvorada);
        digita(outra, {{"TOMADOR_SERVICO", "REMETENTE"}});
        const qint64 cfop = outra.TbPrincipal.integer("COD_CFOP");
        disse.answer(Yes);
        outra.BtCancelar.click();
        return cfop;
    };
    EXPECT_EQ(naPrimeiraJanelaDoDia(), 6360) << "the next harvest";
    banco.execute("update CTRC set COD_CFOP = 6932 where CODIGO = (select max(CODIGO) from CTRC)");
    EXPECT_EQ(naPrimeiraJanelaDoDia(), 6360) << "his last one was collected in another state";
    banco.execute("update CTRC set COD_FILIAL = 2");
    EXPECT_EQ(naPrimeiraJanelaDoDia(), 6352) << "in another state he may not be one";
    banco.execute("update FILIAL set COD_UF = 35");
    EXPECT_EQ(naPrimeiraJanelaDoDia(), 6360) << "his first one of this branch";
}

TEST_F(Conhecimentos, WhatAColleagueLearnsOfASubstituteHoldsFromTheNextBillOn)
{
    const auto proposto = [this](const char *servico) {
        preenche();
        digita(tela(), {{"TIPO_SERVICO", servico}});
        const qint64 cfop = tela().TbPrincipal.integer("COD_CFOP");
        desiste();
        return cfop;
    };
    EXPECT_EQ(proposto("NORMAL"), 6352);
    EXPECT_EQ(proposto("Subcontratação"), 6351);
    novoCtrc(1, {{"COD_CFOP", 6360}});
    novoCtrc(2, {{"COD_CFOP", 6360}, {"TIPO_SERVICO", "Subcontratação"}});
    parametros("NUMERO = 2");
    EXPECT_EQ(proposto("NORMAL"), 6360);
    EXPECT_EQ(proposto("Subcontratação"), 6360);
    EXPECT_EQ(proposto("Redespacho"), 6351);
}

TEST_F(Conhecimentos, AnAnnulmentTellsWhatGoesOnBeingCharged)
{
    preenche(1);
    digita(tela(), {{"COD_CFOP", 6360}});
    disse.answer(Yes);
    grava();
    preenche(2);
    grava();
    banco.execute("update CTRC set CHAVE_ACESSO_CTE_COMPLEMENTADO = '35' where CODIGO = 2");
    preenche(3);
    digita(tela(), {{"TIPO_CTRC", "ANULAÇÃO"}, {"ANULAR_COD", 1}});
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_TRUE(disse.last().startsWith("O CTRC 1 ainda não foi transmitido")) << qPrintable(disse.last());
    insere("DUPLICATA", {{"COD_DUPLICATA", 7}, {"COD_FILIAL", 1}, {"DATA_VENCIMENTO", QDate(2027, 1, 10)}});
    banco.execute("update CTRC set CHAVE_ACESSO = '35', PROTOCOLO_TRANSMISSAO = '135', COD_DUPLICATA = 7, "
                  "COD_FILIAL_DUPLICATA = 1 where CODIGO = 1");
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_TRUE(disse.last().startsWith("O CTRC 1 tem um complemento: cancele antes o CTRC 2"))
        << qPrintable(disse.last());
    {
        const TransactionGuard colega(banco.connection); // whose invoice isn't stored yet: neither would see the other's
        banco.execute("update CTRC set COD_DUPLICATA = COD_DUPLICATA where CODIGO = 1");
        disse.answer(Yes);
        EXPECT_FALSE(tela().BtGravarClick());
        EXPECT_THAT(disse.last(), Contem("Outro usuário está alterando"));
    }
    disse.answer(Yes);
    grava();
    EXPECT_THAT(disse.last().toStdString(), HasSubstr(") está na duplicata 7, que vence em 10/01/2027 e continua"));

    banco.execute("update CTRC set PROTOCOLO_CANCELAMENTO = '136' where CODIGO = 2"); // and it is still on its invoice
    tela().btnEditar2.click();
    disse.clear();
    digita(tela(), {{"OBS", "VALOR ERRADO"}});
    grava();
    EXPECT_THAT(disse.texts(), IsEmpty());
    EXPECT_EQ(valor("select COD_CFOP from CTRC where CODIGO = 3"), "6206") << "its payer's bills have 6360";

    preenche(4); // its kind is forgotten, and corrected afterwards
    grava();
    banco.execute("delete from CTRC where CODIGO = 3");
    tela().btnEditar2.click();
    digita(tela(), {{"TIPO_CTRC", "ANULAÇÃO"}, {"ANULAR_COD", 1}});
    disse.answer(Yes);
    grava();
    EXPECT_THAT(disse.last(), Contem(") está na duplicata 7, que vence em 10/01/2027 e continua"));
}

TEST_F(Conhecimentos, AnAnnulmentBeginsWhereTheAnnulledBillDid)
{
    const QVariantMap rio{{"COD_IBGE_CIDADE_COLETA", "3304557"}, {"CIDADE_COLETA", "RIO"}, {"UF_COLETA", "RJ"}};
    const QVariantMap campinas{
        {"COD_IBGE_CIDADE_COLETA", "3509502"}, {"CIDADE_COLETA", "CAMPINAS"}, {"UF_COLETA", "SP"}};
    const struct
    {
        QVariantMap anulado, digitado;
        int cfop, daAnulacao;
        const char *diz;
    } casos[] = {{rio, campinas, 6932, 6932, "O CTRC 1 foi coletado em RIO/RJ."},
                 {campinas, rio, 6353, 6206, "O CTRC 3 foi coletado em CAMPINAS/SP."}};
    for (int numero = 1; const auto &caso : casos) {
        QVariantMap ctrc{{"PROTOCOLO_TRANSMISSAO", "135"}, {"VALOR_TOTAL", 100}, {"COD_CFOP", caso.cfop}};
        ctrc["CHAVE_ACESSO"] = ComporChaveAcesso(35, Sefaz::cnpjDaDemonstracao, 1, Clock::today(), numero, 1, 4711, 57);
        ctrc.insert(caso.anulado);
        novoCtrc(numero, ctrc);
        parametros(QStringLiteral("NUMERO = %1").arg(numero));
        preenche(numero);
        digita(tela(), {{"TIPO_CTRC", "ANULAÇÃO"}, {"ANULAR_COD", numero}});
        tela().btnCalcular.click();
        grava();
        EXPECT_EQ(doCtrc(numero + 1, "CIDADE_COLETA"), caso.anulado["CIDADE_COLETA"].toString());
        EXPECT_EQ(doCtrc(numero + 1, "COD_CFOP"), QString::number(caso.daAnulacao));
        tela().btnEditar2.click();
        tela().TbPrincipal.setAll(caso.digitado);
        EXPECT_FALSE(tela().BtGravarClick());
        EXPECT_EQ(disse.last(), QString(caso.diz) + "\r\nInforme a mesma cidade da coleta");
        desiste();
        numero += 2;
    }
}

TEST_F(Conhecimentos, TheTownsOfAnAnnulledBillComeAndGoWithTheAnnulment)
{
    novoCtrc(1, {{"PROTOCOLO_TRANSMISSAO", "135"},
                 {"CHAVE_ACESSO", ComporChaveAcesso(35, Sefaz::cnpjDaDemonstracao, 1, Clock::today(), 1, 1, 4711, 57)},
                 {"VALOR_TOTAL", 100}, {"COD_CFOP", 6353},
                 {"COD_IBGE_CIDADE_COLETA", "3525904"}, {"CIDADE_COLETA", "JUNDIAÍ"}, {"UF_COLETA", "SP"}});
    parametros("NUMERO = 1");
    preenche();
    const auto coleta = [this] { return tela().edtCidadeColeta.text(); };
    digita(tela(), {{"TIPO_CTRC", "SUBSTITUIÇÃO"}, {"ANULAR_COD", 1}});
    EXPECT_EQ(coleta(), u"CAMPINAS");
    digita(tela(), {{"TIPO_CTRC", "ANULAÇÃO"}});
    tela().btnCalcular.click();
    disse.clear();
    for (const char *remetente : {cnpjBoaSerra, cnpjAlvorada}) digitaParte(tela().edtCnpjOrigem, remetente);
    EXPECT_THAT(disse.texts(), IsEmpty()) << "they aren't the clerk's to choose";
    EXPECT_EQ(coleta(), u"JUNDIAÍ");
    digita(tela(), {{"TIPO_CTRC", "NORMAL"}});
    EXPECT_EQ(coleta(), u"CAMPINAS");
    digita(tela(), {{"TIPO_CTRC", "ANULAÇÃO"}});
    digitaParte(tela().edtCnpjOrigem, cnpjBoaSerra);
    digita(tela(), {{"TIPO_CTRC", "NORMAL"}});
    EXPECT_EQ(coleta(), u"SÃO PAULO") << "it had no other bill's number yet";
    digita(tela(), {{"COD_IBGE_CIDADE_COLETA", "3525904"}});
    digita(tela(), {{"TIPO_CTRC", "SUBSTITUIÇÃO"}});
    EXPECT_EQ(tela().edtCodIbgeColeta.text(), "3525904") << "typed since";
}

TEST_F(Conhecimentos, ABillIsNotChangedOnceAColleagueHasRecordedItsBook)
{
    preenche();
    grava();
    tela().btnEditar2.click();
    digita(tela(), {{"OBS", "URGENTE"}});
    banco.execute("insert into LIVRO_REGISTRO_SAIDA (COD_LIVRO_REGISTRO_SAIDA, COD_FILIAL, DATA_INICIO, DATA_FIM) "
                  "values (1, 1, current_date, current_date)");
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_TRUE(disse.last().startsWith("Já foi gerado um Livro")) << qPrintable(disse.last());
    desiste();
    banco.execute("insert into DUPLICATA (COD_DUPLICATA, COD_FILIAL) values (1, 1)");
    banco.execute("update CTRC set COD_DUPLICATA = 1, COD_FILIAL_DUPLICATA = 1");
    tela().btnEditar2.click();
    for (const char *passo : {"tire-o antes da duplicata 1", "desmarque enquanto isso"})
        EXPECT_TRUE(disse.last().contains(passo)) << qPrintable(disse.last());
}

TEST_F(Conhecimentos, WhoThinksBetterOfAnAnnulmentKeepsNothingOfTheOtherBill)
{
    novoCtrc(1, {{"PROTOCOLO_TRANSMISSAO", "135"}, {"VALOR_TOTAL", 1000}, {"VALOR_OUTROS", 8}, {"TIPO_CALCULO", "M"}});
    parametros("NUMERO = 1");
    preenche();
    digita(tela(), {{"COD_CFOP", 6353}, {"TIPO_CTRC", "ANULAÇÃO"}, {"ANULAR_COD", 1}});
    tela().btnCalcular.click();
    EXPECT_EQ(tela().edtTotalFrete.text(), "1.000,00");
    EXPECT_EQ(tela().TbPrincipal.integer("COD_CFOP"), 6206);
    digita(tela(), {{"TIPO_CTRC", "NORMAL"}});
    EXPECT_EQ(tela().TbPrincipal.integer("COD_CFOP"), 6353) << "as it was typed";
    grava();
    EXPECT_THAT(linhas("select VALOR_TOTAL, TIPO_CALCULO, VALOR_OUTROS, ANULAR_COD from CTRC where CODIGO = 2"),
                ElementsAre("260,1 S 0"));

    preenche(4712);
    digita(tela(), {{"TIPO_CTRC", "SUBSTITUIÇÃO"}, {"ANULAR_COD", 999}});
    digita(tela(), {{"TIPO_CTRC", "NORMAL"}}); // and the field is gone
    grava();

    preenche(4713);
    digita(tela(), {{"TIPO_CTRC", "ANULAÇÃO"}, {"ANULAR_COD", 1}});
    tela().btnCalcular.click();
    digita(tela(), {{"TIPO_CTRC", "NORMAL"}, {"VALOR_TOTAL", 1000}});
    grava();
    EXPECT_EQ(doCtrc(4, "VALOR_TOTAL"), "1000") << "agreed on for this one, too";
}

TEST_F(Conhecimentos, TheBillAfterAnAnnulmentDoesNotBeginWithItsPayersCfop)
{
    novoCtrc(1, {{"PROTOCOLO_TRANSMISSAO", "135"}, {"VALOR_TOTAL", 1000}});
    parametros("NUMERO = 1");
    preenche();
    const qint64 usual = tela().TbPrincipal.integer("COD_CFOP");
    digita(tela(), {{"COD_CFOP", 5360}, {"TIPO_CTRC", "ANULAÇÃO"}, {"ANULAR_COD", 1}});
    tela().btnCalcular.click();
    grava();
    tela().BtInserir.click();
    EXPECT_EQ(tela().TbPrincipal.integer("COD_CFOP"), usual);
    desiste();
}

TEST_F(Conhecimentos, TellsWhichRemarksAreLeftOutOfTheCTe)
{
    preenche();
    digita(tela(), {{"OBS", QString(1999, u'A')}}); // and a semicolon before the tax rule's text
    grava();
    EXPECT_THAT(disse.texts(), IsEmpty());
    tela().btnEditar2.click();
    digita(tela(), {{"OBS", QString(1999, u'A') + "FRÁGIL"}});
    grava();
    EXPECT_THAT(disse.last(), Contem("\"FRÁGIL\""));
}

TEST_F(Conhecimentos, AStoredBillIsSaidToBeStoredWhenItCannotBeShown)
{
    preenche();
    const auto queda = QObject::connect(&dados.tbParametro_CTRC, &DataSet::rowsReset, [] {
        throw DatabaseError(DatabaseError::ConnectionLost, "Sem conexão");
    });
    EXPECT_TRUE(tela().BtGravarClick());
    QObject::disconnect(queda);
    EXPECT_TRUE(disse.last().startsWith("O CTRC 1 está gravado.")) << qPrintable(disse.last());
}

// They bear its number on their labels.
TEST_F(Conhecimentos, TheGoodsThatHaveBegunABillAreThoseOfItsNotas)
{
    TfrmRecebemercadoria chegada;
    chegada.BtInserir.click();
    digita(chegada, {{"COD_ROTA", 1}, {"NF", 4711}, {"VOLUMES", 12}, {"COD_ESPECIE_MERCADORIA", 2}, {"DESTINO", "VV"}});
    disse.answer(No); // to the labels
    ASSERT_TRUE(chegada.BtGravarClick());
    banco.execute("update CTRC set DATA_CADASTRO = DATA_CADASTRO - 1"); // yesterday
    banco.execute("delete from CTRC_CAMPOS_APTOS_CORRECAO"); // nobody has issued it yet
    preenche(4711);
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_THAT(disse.last(), Contem("tem nota do CTRC 1 da filial 1, iniciado no recebimento da mercadoria para VV."));
    desiste();
    const auto salvaCom = [&](int numero, QDate emissao = Clock::today()) {
        NotaDeTeste nota = notaConhecida();
        nota.numero = numero;
        nota.gravar("NFe\\IMPORTADAS\\");
        EXPECT_TRUE(tela().Localiza("CODIGO", 1));
        tela().BtEditar.click();
        tela().btnEditar2.click();
        EXPECT_TRUE(tela().edtRota.isWritable());
        EXPECT_TRUE(tela().ImportaDadosNFe(nota.chave()));
        digita(tela(), {{"DATA_EMISSAO", emissao}});
        confirmaMercadoria();
        return tela().BtGravarClick();
    };
    EXPECT_FALSE(salvaCom(4711, Clock::today().addMonths(-1)));
    EXPECT_THAT(disse.last(), Contem("Se esse mês já foi declarado"));
    desiste();
    EXPECT_FALSE(salvaCom(4712));
    EXPECT_THAT(disse.last(), Contem("chegou com a nota 4711, que não está nele"));
    desiste();
    banco.execute("update RECEBE_MERCADORIAS set VOLUMES = 4");
    EXPECT_FALSE(salvaCom(4711));
    EXPECT_THAT(disse.last(), Contem("chegou com 4 volumes, e as notas dele têm 12"));
    desiste();
    banco.execute("update RECEBE_MERCADORIAS set VOLUMES = 12");
    EXPECT_TRUE(salvaCom(4711)) << qPrintable(disse.last());
    // As one that is typed today, for whoever looks for those that came after their day's files.
    EXPECT_EQ(valor("select TIPO_CTRC || ' ' || TIPO_SERVICO || ' ' || (DATA_EMISSAO - DATA_CADASTRO) from CTRC"),
              "NORMAL NORMAL 0");
    const auto etiquetasErradas = [&](int rota) {
        disse.clear();
        tela().btnEditar2.click();
        digita(tela(), {{"COD_ROTA", rota}});
        grava();
        return disse.texts().filter("ainda dizem CWB").size();
    };
    EXPECT_EQ(etiquetasErradas(4), 0) << "goods for Londrina go to the branch in Curitiba, too";
    EXPECT_EQ(etiquetasErradas(1), 0);
    banco.execute("update ROTA set COD_FILIAL_DESTINO = 1 where COD_ROTA = 4");
    EXPECT_EQ(etiquetasErradas(4), 1);

    banco.execute("update CTRC set COD_CLIENTE_ORIGEM = null, CANCELADO = 'T'"); // before anybody went on with it
    preenche(4711);
    disse.answer(Yes); // by the route to Londrina
    grava();
    tela().Localiza("CODIGO", 1);
    tela().AtualizaTela();
    EXPECT_THAT(tela().lblSituacao.text(), Contem("· mercadoria com o CTRC 2: "));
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
    preenche();
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_TRUE(disse.last().startsWith("Parece que este CTRC já foi cadastrado\r\nDeseja continuar com o cadastro?"));
    disse.answer(Yes);
    grava();

    tela().btnEditar2.click();
    digita(tela(), {{"TIPO_CTRC", "COMPLEMENTO"}}); // that is the answer
    disse.clear();
    grava();
    EXPECT_THAT(disse.texts(), IsEmpty());

    banco.execute("update CTRC set TIPO_CTRC = 'ANULAÇÃO', ANULAR_COD = 1 where CODIGO = 2");
    tela().btnEditar2.click();
    digita(tela(), {{"TIPO_CTRC", "NORMAL"}}); // instead of deleting it
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_TRUE(disse.last().startsWith("Parece que este CTRC já foi cadastrado")) << qPrintable(disse.last());
    desiste();

    preenche(4712);
    incluiNota(4711); // not its first one
    digitaParte(tela().edtCnpjDestino, "90750005000124");
    digita(tela(), {{"COD_ROTA", 4}});
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_TRUE(disse.last().startsWith("Parece que este CTRC já foi cadastrado")) << qPrintable(disse.last());
    desiste();

    preenche(4713);
    grava();
    tela().btnEditar2.click();
    incluiNota(4711); // a stored bill gets it, too
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_THAT(disse.last(), Contem("tem nota do CTRC 1 da filial 1"));
    desiste();
    banco.execute("update CTRC set COD_CLIENTE_ORIGEM = COD_CLIENTE_DESTINO, COD_CLIENTE_DESTINO = COD_CLIENTE_ORIGEM");
    preenche(); // they were refused, and go back
    grava();
    banco.execute("update CTRC set CANCELADO = 'T'");
    preenche();
    grava();
}

TEST_F(Conhecimentos, WhoTypesTheRecipientOverTheSenderKeepsTheNotasIssuer)
{
    preenche();
    grava();
    tela().btnEditar2.click();
    EXPECT_TRUE(digitaParte(tela().edtCnpjOrigem, cnpjBoaSerra));
    EXPECT_THAT(disse.last(), Contem("As notas fiscais deste CTRC são de TECELAGEM ALVORADA"));
    EXPECT_EQ(tela().edtCnpjOrigem.key(), cnpjAlvorada);
    disse.answer(Yes);
    EXPECT_TRUE(digitaParte(tela().edtCnpjOrigem, cnpjBoaSerra));
    EXPECT_EQ(tela().edtCnpjOrigem.key(), cnpjBoaSerra);
}

TEST_F(Conhecimentos, ASenderChosenAfterTheNotasIsComparedWithTheirIssuer)
{
    tela().BtInserir.click();
    disse.clear();
    incluiNota(4711);
    EXPECT_EQ(disse.last(), "") << "there is nobody yet who could be another one";
    EXPECT_FALSE(digitaParte(tela().edtCnpjOrigem, cnpjBoaSerra));
    EXPECT_THAT(disse.last(), Contem("As notas fiscais deste CTRC são de TECELAGEM ALVORADA"));
    EXPECT_TRUE(tela().edtCnpjOrigem.isEmpty());
    disse.clear();
    EXPECT_TRUE(digitaParte(tela().edtCnpjOrigem, cnpjAlvorada));
    EXPECT_EQ(disse.last(), "");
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
    EXPECT_EQ(disse.last(), "Número de dígitos inválidos");
    EXPECT_FALSE(digitaParte(destino, cnpjAlvorada));
    EXPECT_TRUE(disse.last().startsWith("O cliente de origem e destino são iguais"));

    ModalScript revisaoCancelada;
    banco.execute("update CLIENTE set CODIGO_REGIME_TRIBUTACAO = null where CNPJ = '90740004000107'");
    EXPECT_FALSE(digitaParte(destino, cnpjBoaSerra));
    {
        ModalScript avisos;
        banco.execute("insert into ATENDIMENTO_CLIENTE (COD_ATEND_CLIENTE, COD_CLIENTE, AVISAR) "
                      "select 1, COD_CLIENTE, 'T' from CLIENTE where CNPJ = '90740004000107'");
        EXPECT_TRUE(digitaParte(tela().edtCnpjConsignatario, cnpjBoaSerra));
        EXPECT_THAT(avisos.opened(), ElementsAre("TfrmAvisoAtendimento"));
        banco.execute("delete from ATENDIMENTO_CLIENTE");
    }
    tela().edtCnpjConsignatario.Limpa();
    parametros("DIAS_REVER_CADASTRO = 30");
    {
        ModalScript revisao;
        EXPECT_TRUE(digitaParte(tela().edtCnpjConsignatario, cnpjBoaSerra));
        EXPECT_THAT(revisao.opened(), ElementsAre("TfrmCadCliente"));
        EXPECT_THAT(disse.last(), Contem("A última verificação dos dados deste cliente"));
    }
    tela().edtCnpjConsignatario.Limpa();
    parametros("DIAS_REVER_CADASTRO = 0, ICMS_POR_REGIME_TRIBUTACAO = 'T'");
    EXPECT_FALSE(digitaParte(tela().edtCnpjConsignatario, cnpjBoaSerra)); // he may pay
    EXPECT_THAT(revisaoCancelada.opened(), ElementsAre("TfrmCadCliente", "TfrmCadCliente"));

    banco.execute("update STATUS_CLIENTE set PERMITE_CTRC = 'F'");
    tela().rdgFATURAR_PARA_REDESPACHO.setValue("T");
    for (CampoDeParte *campo : {&tela().edtCnpjConsignatario, &tela().edtCnpjClienteRedespacho, &destino}) {
        disse.clear(); // each may be who pays
        EXPECT_FALSE(digitaParte(*campo, cnpjValeVerde)) << qPrintable(campo->name());
        EXPECT_THAT(disse.texts(), ElementsAre(Contem("A situação atual deste cliente não permite")));
    }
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

TEST_F(Conhecimentos, APlaceThatWasTypedStaysUnlessItsUserGivesItUp)
{
    constexpr auto jundiai = "3525904", londrina = "4113700", curitiba = "4106902";
    const auto locais = [this] { return tela().edtCodIbgeColeta.text() + ' ' + tela().edtCodIbgeEntrega.text(); };
    const auto digitados = QString(jundiai) + ' ' + londrina;
    preenche();
    QTest::mouseClick(&tela().edtCodIbgeColeta, Qt::LeftButton);
    QTest::keyClicks(&tela().edtCodIbgeColeta, jundiai);
    QFocusEvent sai(QEvent::FocusOut);
    QApplication::sendEvent(&tela().edtCodIbgeColeta, &sai);
    EXPECT_TRUE(tela().edtCodIbgeColeta.accepts());
    EXPECT_EQ(tela().edtCidadeColeta.text(), u"JUNDIAÍ") << "in the place of the one that stood there";
    digita(tela(), {{"COD_IBGE_CIDADE_COLETA", jundiai}, {"COD_IBGE_CIDADE_ENTREGA", londrina}});
    tela().edtCnpjOrigem.Rele();       // as after a look at his register
    digita(tela(), {{"COD_ROTA", 4}}); // between the same branches
    EXPECT_EQ(locais(), digitados);
    EXPECT_THAT(disse.texts(), IsEmpty());

    disse.answer(Yes).answer(Yes).answer(No);
    digitaParte(tela().edtCnpjOrigem, cnpjBoaSerra);
    EXPECT_EQ(locais(), digitados);
    EXPECT_THAT(disse.last(), Contem("Deseja manter"));
    digitaParte(tela().edtCnpjOrigem, cnpjAlvorada);
    EXPECT_EQ(tela().edtCidadeColeta.text(), u"CAMPINAS");

    grava();
    tela().btnEditar2.click();
    disse.clear();
    digita(tela(), {{"COD_ROTA", 3}});
    EXPECT_EQ(tela().edtCodIbgeEntrega.text(), londrina);
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("Deseja manter")));
    disse.answer(No);
    digita(tela(), {{"COD_ROTA", 1}});
    EXPECT_EQ(tela().edtCodIbgeEntrega.text(), curitiba);
}

TEST_F(Conhecimentos, ATypedPlaceIsAskedAboutOnceForASenderWithARouteOfHisOwn)
{
    banco.execute("update CLIENTE set COD_ROTA_PADRAO = 3 where CNPJ = :cnpj", {{"cnpj", cnpjBoaSerra}});
    tela().BtInserir.click();
    digita(tela(), {{"COD_IBGE_CIDADE_COLETA", "3525904"}});
    disse.clear();
    digitaParte(tela().edtCnpjOrigem, cnpjBoaSerra);
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("seria SÃO PAULO/SP")));
}

// Here the sender himself takes them in, at another of his places.
TEST_F(Conhecimentos, ADraftFollowsAPlaceThatIsCorrectedAlsoWhereItsPayerReceives)
{
    constexpr auto deLondrina = "90750005000124";
    banco.execute("update CLIENTE set COD_TABELA = 1 where CNPJ = :cnpj", {{"cnpj", deLondrina}});
    banco.execute("update CLIENTE set ENDERECO_ENTREGA_CIDADE_IBGE = '4314902' where CNPJ = :cnpj",
                  {{"cnpj", cnpjValeVerde}});
    preenche();
    digitaParte(tela().edtCnpjOrigem, deLondrina);
    digitaParte(tela().edtCnpjConsignatario, deLondrina);
    escolheCuritiba();
    disse.answer(Yes); // fetched in the branch's town
    grava();
    EXPECT_EQ(doCtrc(1, "CIDADE_ENTREGA"), "LONDRINA");
    TfrmCadCTRC outra;
    outra.BtEditar.click();
    outra.btnVoltar.click();
    outra.BtInserir.click();
    EXPECT_EQ(outra.edtCidadeEntrega.text(), u"CURITIBA") << "the route's own, not of the bill that it showed";
    disse.answer(Yes);
    outra.BtCancelar.click();
    disse.answer(Yes);
    EXPECT_TRUE(GravaComCidadesDosCtrcs([this] {
        banco.execute("update DESTINO set COD_IBGE_CIDADE = '4113734' where CIDADE = 'LONDRINA'"); // another town
        return true;
    }));
    EXPECT_EQ(doCtrc(1, "CIDADE_ENTREGA"), "CURITIBA");
}

TEST_F(Conhecimentos, GoodsForAbroadAreDeliveredInThePortToWhichTheirRouteGoes)
{
    banco.execute("insert into DESTINO (COD_DESTINO, APELIDO, CIDADE, COD_UF, COD_IBGE_CIDADE) "
                  "values (90, 'SSZ', 'SANTOS', 35, '3548500')");
    banco.execute("insert into DESTINO (COD_DESTINO, APELIDO, CIDADE, COD_UF, COD_IBGE_CIDADE, COD_FILIAL) "
                  "values (91, 'ASU', 'EXTERIOR', 99, '9999999', 1)"); // where another route goes
    banco.execute("update ROTA set COD_DESTINO = 90 where COD_ROTA = 3");
    banco.execute("update CLIENTE set TIPO_CADASTRO = 'E', ENDERECO_ENTREGA_CIDADE_IBGE = '9999999' "
                  "where CNPJ = :cnpj", {{"cnpj", cnpjValeVerde}});
    preenche();
    digita(tela(), {{"COD_ROTA", 3}});
    EXPECT_EQ(tela().edtCidadeEntrega.text(), u"SANTOS") << "and not where the branch is";
}

TEST_F(Conhecimentos, GoodsThatAReceiverTakesInAreDeliveredInHisTown)
{
    preenche();
    const auto entrega = [&] { return tela().edtCidadeEntrega.text(); };
    EXPECT_EQ(entrega(), u"CURITIBA");
    digitaParte(tela().edtCnpjConsignatario, "90750005000124");
    escolheCuritiba();
    EXPECT_EQ(entrega(), u"LONDRINA");
    grava();
    tela().btnEditar2.click();
    EXPECT_EQ(entrega(), u"LONDRINA");
    digita(tela(), {{"TOMADOR_SERVICO", "RECEBEDOR"}});
    EXPECT_EQ(entrega(), u"CURITIBA") << "he may do no more than pay";
    digita(tela(), {{"TOMADOR_SERVICO", "REMETENTE"}});
    EXPECT_EQ(entrega(), u"LONDRINA");
    const QVariant rota = tela().edtRota.value();
    for (const auto &[ibge, cidade] : {std::pair{"4113734", u"CURITIBA"}, {"4113700", u"LONDRINA"}}) { // corrected
        banco.execute("update DESTINO set COD_IBGE_CIDADE = :ibge where CIDADE = 'LONDRINA'", {{"ibge", ibge}});
        tela().edtRota.clear();
        tela().edtRota.setValue(rota);
        EXPECT_EQ(entrega(), cidade) << "once the route is chosen again";
    }
    digitaParte(tela().edtCnpjConsignatario, {});
    EXPECT_EQ(entrega(), u"CURITIBA");
    digitaParte(tela().edtCnpjDestino, "90750005000124");
    EXPECT_EQ(entrega(), u"LONDRINA");
    digitaParte(tela().edtCnpjConsignatario, cnpjBoaSerra);
    EXPECT_EQ(entrega(), u"CURITIBA") << "nobody serves his town: as far as the route goes";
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
    EXPECT_THAT(disse.texts(), ElementsAre("Informe o Tomador de Serviço"));
    digita(tela(), {{"TOMADOR_SERVICO", "DESTINARIO"}});
    grava();
    EXPECT_EQ(doCtrc(1, "CONSIGNATARIO_FRETE"), "");
}

TEST_F(Conhecimentos, ThePreviousCarrierThatWasFetchedFromTheReceiverFollowsHisCorrection)
{
    preenche();
    digitaParte(tela().edtCnpjConsignatario, cnpjBoaSerra);
    tela().btnBuscaDadosRecebedor.click();
    digitaParte(tela().edtCnpjConsignatario, cnpjValeVerde);
    EXPECT_EQ(tela().edtAnteriorNome.text() + tela().edtAnteriorUf.text(), u"CONFECÇÕES VALE VERDE LTDAPR");

    digita(tela(), {{"CTRC_DOC_ANTERIOR_CNPJ", cnpjRioManso}, {"CTRC_DOC_ANTERIOR_NOME", "EXPRESSO RIO MANSO LTDA"}});
    digitaParte(tela().edtCnpjConsignatario, cnpjBoaSerra);
    EXPECT_EQ(tela().edtAnteriorNome.text(), u"EXPRESSO RIO MANSO LTDA") << "typed";
}

TEST_F(Conhecimentos, ACarrierIsRegisteredWhileTheSendersOwnRowStillWaits)
{
    preenche();
    ModalScript modal;
    modal.then<TFrModeloCadastro>([this](TFrModeloCadastro &novo) {
        digita(novo, {{"RAZAO_SOCIAL", "NOVO"}, {"INSCRICAO", "ISENTO"}, {"ENDERECO_CEP", "86010000"},
                      {"ENDERECO_LOGRADOURO", "RUA A"}, {"ENDERECO_NUMERO", "1"}, {"ENDERECO_BAIRRO", "CENTRO"},
                      {"ENDERECO_CIDADE_IBGE", "4113700"}, {"COD_UF", 41}});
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
}

TEST_F(Conhecimentos, OfTwoCustomersWithOneDocumentTheUserPicks)
{
    banco.execute("insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL, COD_STATUS) "
                  "values ('9074000400010702', '90740004000107', 'ZONA SUL', 1)");
    preenche();
    const QString antes = tela().edtCnpjDestino.key();
    ModalScript modal;
    modal.then<TfrmModeloPesquisa>([](TfrmModeloPesquisa &pesquisa) { pesquisa.BtCancelar.click(); });
    EXPECT_FALSE(digitaParte(tela().edtCnpjDestino, cnpjBoaSerra));
    EXPECT_EQ(tela().edtCnpjDestino.key(), antes) << "given up: it is who it was";
    modal.then<TfrmModeloPesquisa>([](TfrmModeloPesquisa &pesquisa) {
        EXPECT_EQ(pesquisa.TbPrincipal.countRows(), 2);
        pesquisa.TbPrincipal.last();
        pesquisa.BtGravar.click();
    });
    EXPECT_TRUE(digitaParte(tela().edtCnpjDestino, cnpjBoaSerra));
    grava();
    EXPECT_EQ(doCtrc(1, "COD_CLIENTE_DESTINO"), "9074000400010702");
}

TEST_F(Conhecimentos, WhoIsRegisteredWithoutStatusIsShownWithHisRegister)
{
    preenche();
    banco.execute("update CLIENTE set COD_STATUS = null where CNPJ = '90740004000107'");
    ModalScript modal;
    EXPECT_FALSE(digitaParte(tela().edtCnpjOrigem, cnpjBoaSerra));
    EXPECT_THAT(disse.texts().join(u' '), Contem("cadastrado sem Status"));
    EXPECT_THAT(modal.opened(), ElementsAre("TfrmCadCliente"));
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
    EXPECT_EQ(disse.last(), u"Informe o Tomador de Serviço");
    digita(tela(), {{"TOMADOR_SERVICO", "REMETENTE"}});
    grava();
    EXPECT_THAT(linhas(sql), ElementsAre(""));
}

TEST_F(Conhecimentos, ADraftFollowsItsRecipientsCorrectedRegister)
{
    const auto entrega = [this] { return doCtrc(1, "COD_IBGE_CIDADE_ENTREGA"); };
    preenche();
    grava();
    EXPECT_EQ(entrega(), "4106902");
    tela().BtEditarClick();
    banco.execute("update CLIENTE set ENDERECO_ENTREGA_CIDADE = 'LONDRINA', ENDERECO_ENTREGA_CIDADE_IBGE = '4113700', "
                  "INSCRICAO = '123' where CNPJ = '90730003000173'"); // by a colleague
    tela().btnEditar2.click();
    disse.answer(Yes); // by the route to Curitiba
    grava();
    EXPECT_EQ(entrega(), "4113700");
    EXPECT_THAT(linhas("select DESTINATARIO_INSCR_ESTADUAL from CTRC_DADOS_IMPRESSOS"), ElementsAre("123"));

    tela().btnEditar2.click();
    digita(tela(), {{"COD_IBGE_CIDADE_ENTREGA", "4106902"}}); // this time to another of his places
    grava();
    tela().btnEditar2.click();
    grava();
    EXPECT_EQ(entrega(), "4106902");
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
    EXPECT_THAT(auditoria().join(u'\n').toStdString(), testing::HasSubstr("CLIENTE DESTINO 9073000300017301"));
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
                 {{"PESO", 0}, "Confirma o PESO zerado"},
                 {{"NOTA_CHAVE_NFE", NotaDeTeste().chave()}, "O cliente informado nesta NFe é diferente"},
                 {{"NOTA_CHAVE_NFE", ""}, "o Tamanho da Chave"},
                 {{"NOTA_CHAVE_NFE", "3523 0907 2000 2000 1485 5"}, "o Tamanho da Chave"},
                 {{"NUM_NOTA", "124"}, "O numero da NF esta direrente"},
                 {{"NOTA_CHAVE_NFE", chave(55, 1)}, "A chave da NFe está errada"},
                 {{"NOTA_CHAVE_NFE", chave(65, 0)}, "Esta chave não é de uma NFe"},
                 {{"SERIE", "000"}, "A série da NF não pode ser zero"},
                 {{"SERIE", "1"}, "Já existe uma Nota Fiscal"}};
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

// The tax is the other state's, and so no CFOP tells that a person's things have no nota.
TEST_F(Conhecimentos, WhatAPersonSendsFromAnotherStateNeedsNoKey)
{
    for (const auto &[remetente, aceita] : {std::pair("90020030053", true), {cnpjValeVerde, false}}) {
        tela().BtInserir.click();
        digitaParte(tela().edtCnpjOrigem, remetente);
        digita(tela(), {{"COD_CFOP", 6932}});
        ModalScript modal;
        modal.then<TfrmNotasFiscaisCTRC>([&](TfrmNotasFiscaisCTRC &notas) {
            digitaNota(notas, 0);
            digita(notas, {{"NOTA_CHAVE_NFE", QVariant()}});
            disse.answer(Message::Answer::Yes); // another sender's
            EXPECT_EQ(notas.BtGravarClick(), aceita) << qPrintable(disse.last());
        });
        tela().btnNotasFiscais.click();
        desiste();
    }
}

// ---- Stored bills ---------------------------------------------------------------------------------------------------

TEST_F(Conhecimentos, WhatAColleagueDidMeanwhileForbidsTheEdit)
{
    preenche();
    grava();
    banco.execute("insert into DUPLICATA (COD_DUPLICATA, COD_FILIAL) values (1, 1)");
    parametros("CTRC_MES_ANTERIOR_BLOQUEADO = 'T'");
    banco.execute("update CTRC set DATA_EMISSAO = current_date - 70, MODELO = 57");
    tela().btnEditar2.click();
    EXPECT_TRUE(tela().Editando()) << "a CT-e that was never sent needs a new day";
    digita(tela(), {{"DATA_EMISSAO", Clock::today()}});
    tela().BtGravar.click();
    EXPECT_TRUE(disse.last().contains("entregue os arquivos")) << qPrintable(disse.last());
    banco.execute("update CTRC set COD_DUPLICATA = 1, COD_FILIAL_DUPLICATA = 1");
    tela().btnEditar2.click();
    EXPECT_TRUE(disse.last().contains("tire-o antes da duplicata 1")) << qPrintable(disse.last());
    banco.execute("update CTRC set COD_DUPLICATA = null, COD_FILIAL_DUPLICATA = null");
    for (const auto &[mudanca, diz] : {std::pair{"PROTOCOLO_TRANSMISSAO = '135'", "Você não tem permissão"},
                                       {"COD_DUPLICATA = 1, COD_FILIAL_DUPLICATA = 1", "Este CTRC já foi faturado"},
                                       {"CANCELADO = 'T'", "Este CTRC está cancelado"},
                                       {"DATA_EMISSAO = current_date - 70", "Este ctrc esta bloqueado"}}) {
        banco.execute(QString("update CTRC set ") + mudanca);
        tela().btnEditar2.click();
        EXPECT_TRUE(disse.last().startsWith(diz)) << qPrintable(disse.last());
        EXPECT_FALSE(disse.last().contains("tire-o antes")) << "who may not correct it would do so in vain";
        EXPECT_FALSE(tela().Editando() || dados.transacao.inTransaction());
    }
    EXPECT_TRUE(tela().lblSituacao.text().startsWith("CTRC Cancelado") && !tela().imgFaturado.isHidden());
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
    EXPECT_TRUE(disse.last().startsWith("Não é possível excluir um CTRC já impresso"));

    banco.execute("update CTRC set DATA_IMPRESSAO = null");
    insere("DUPLICATA", {{"COD_DUPLICATA", 7}, {"COD_FILIAL", 1}, {"CANCELADO", "T"}});
    insere("DUPLICATA_ITENS", {{"COD_DUPLICATA", 7}, {"COD_FILIAL_DUPLICATA", 1},
                               {"COD_CTRC", 1}, {"COD_FILIAL_CTRC", 1}});
    EXPECT_FALSE(tela().BtExcluirClick());
    EXPECT_TRUE(disse.last().startsWith("Este CTRC consta da duplicata cancelada 7")) << qPrintable(disse.last());

    banco.execute("delete from DUPLICATA_ITENS");
    insere("ENTREGAS_SAIDA", {{"COD_ENTREGAS_SAIDA", 3}, {"COD_FILIAL", 1}});
    insere("ENTREGA_SAIDA_ITENS", {{"COD_ENTREGAS_SAIDA", 3}, {"COD_FILIAL_ENTREGA_SAIDA", 1}, {"COD_CTRC", 1},
                                   {"COD_FILIAL_CTRC", 1}});
    EXPECT_FALSE(tela().BtExcluirClick());
    EXPECT_TRUE(disse.last().startsWith("Este CTRC consta da saída para entrega 3")) << qPrintable(disse.last());

    banco.execute("delete from ENTREGA_SAIDA_ITENS");
    insere("RECEBE_MERCADORIAS", {{"COD_CTRC", 1}, {"COD_FILIAL", 1}, {"NF", 4321}});
    ModalScript modal;
    modal.then<TfrmConfirmarExcluir>([this](TfrmConfirmarExcluir &pergunta) {
        EXPECT_THAT(pergunta.lblMensagem.text(), Contem("A mercadoria da NF 4321 foi recebida com este número"));
        EXPECT_THROW(banco.execute("update CTRC set DATA_IMPRESSAO = current_date"), DatabaseError);
        pergunta.accept();
    });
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
