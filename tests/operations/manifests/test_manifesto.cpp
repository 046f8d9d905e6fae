// The manifest's window: its bills, its states, and its MDF-e.
#include "../carga.h"

#include "app/forms/Justificativa.h"
#include "app/forms/OutraTela.h"
#include "app/usuarios/SenhaMestre.h"
#include "base/rotinas.h"
#include "issuing/Arquivos.h"
#include "operations/manifests/BuscaCtrcParaManifestar.h"
#include "operations/manifests/CadManifesto.h"

#include <QTableView>
#include <QTest>

using testing::HasSubstr;

namespace {

struct Manifesto : Carregamento
{
    TfrmCadManifesto tela;

    void novo()
    {
        tela.BtInserir.click();
        tela.edtRota.setValue(1);
        tela.edtMotorista.setValue(celia);
        tela.edtPlaca1.setValue("SRC1A01");
    }
    void carrega(const QVariant &numero) { inclui(tela.edtCodCTRC, tela.BitBtn5, numero); }
    void estado(const char *uf)
    {
        tela.qrUF_Transporte.locate("DESCRICAO", uf);
        tela.btnPercursoAdd.click();
    }
    QString carga(int manifesto)
    {
        return lista(QString("select CODIGO from CTRC where COD_MANIFESTO = %1 order by 1").arg(manifesto));
    }
    QString oferecidos()
    {
        QString numeros;
        ModalScript modal;
        modal.then<TfrmBuscaCtrcParaManifestar>([&](TfrmBuscaCtrcParaManifestar &busca) {
            busca.btnBuscar.click();
            busca.grdPesquisa.tickAll(true);
            for (const QVariant &numero : busca.grdPesquisa.ticked("CODIGO")) numeros += numero.toString();
        });
        tela.btnBuscarCtrc.click();
        return numeros;
    }
    void comCteAutorizado(const QVariantMap &outras = {})
    {
        novoCtrc(5, outras);
        transmite(5);
        novo();
        digita(tela, {{"CIOT", "123456789012"}, {"NCM", "52081100"}});
        disse.answer(Nao); // out of sequence, but wanted
        carrega(5);
    }
};

TEST_F(Manifesto, TakesItsOwnBranchsBillsWhoeverOpensIt)
{
    novo();
    carrega(1);
    tela.BtGravar.click();
    novoCtrc(2, {{"COD_FILIAL", 2}});
    dados.qrFilial.locate("COD_FILIAL", 2);
    ModalScript modal;
    modal.then<TfrmCadManifesto>([](TfrmCadManifesto &aberto) {
        EXPECT_EQ(aberto.edtRota.text(), "CAMPINAS - CURITIBA");
        aberto.btnEditar2.click();
        inclui(aberto.edtCodCTRC, aberto.BitBtn5, 2);
        aberto.BtGravar.click();
    });
    MostraRegistro<TfrmCadManifesto>({{"COD_MANIFESTO", 1}, {"COD_FILIAL_CADASTRO", 1}});
    EXPECT_EQ(lista("select COD_FILIAL || '-' || CODIGO from CTRC where COD_MANIFESTO = 1 order by 1"), "1-1 1-2");
}

TEST_F(Manifesto, IsStoredWithItsFirstBillAndOutlivesCancel)
{
    novo();
    estado("RJ");
    tela.BtCancelar.click();
    EXPECT_EQ(lista("select 1 from MANIFESTO union select 1 from MANIFESTO_PERCURSO"), "");

    novo();
    carrega(1);
    EXPECT_EQ(tela.edtCodCTRC.text(), "2");
    tela.BitBtn5.click();
    EXPECT_EQ(disse.texts(), QStringList());
    EXPECT_EQ(tela.edtFrete.text() + u' ' + tela.edtPeso.text() + u' ' + tela.edtMercadorias.text(),
              "500,00 240,00 10.000,00");
    tela.BtCancelar.click();
    EXPECT_EQ(carga(1), "1 2");
    EXPECT_EQ(doManifesto(1, "CPF_MOTORISTA || ' ' || SEGURADORA_CNPJ"), "90040050050 90760006000150");

    tela.qrCTRC.locate("CODIGO", 1);
    tela.btnEditar2.click();
    disse.answer(Sim);
    tela.BitBtn6.click();
    tela.BtGravar.click();
    EXPECT_EQ(carga(1), "2");
    EXPECT_EQ(doCtrc(1, "coalesce(COD_FILIAL_MANIFESTO, MODELO_MANIFESTO)"), "");
    EXPECT_EQ(lista("select ULTIMO_VEICULO_USADO1 from MOTORISTA where CPF = '90040050050'"), "SRC1A01");
    EXPECT_THAT(auditoria().join(u'|').toStdString(),
                AllOf(HasSubstr("MANIFESTOU O CT-E 2 FILIAL 1 NO MANIFESTO Nº 1 FILIAL 1"),
                      HasSubstr("RETIROU O CT-E 1 FILIAL 1 DO MANIFESTO Nº 1 FILIAL 1")));

    banco.execute("update NOTAS_FISCAIS_CTRC set PESO = 0.45 where COD_CTRC = 2");
    tela.btnListagem.click();
    EXPECT_THAT(impresso(), AllOf(HasSubstr("Manifesto: 000.001"), HasSubstr("4711 0,45 3"), HasSubstr("5.000,00")));
    banco.execute("update CTRC set PROTOCOLO_CANCELAMENTO = '135' where CODIGO = 2"); // and still invoiced
    mostrados.clear();
    tela.btnListagem.click();
    EXPECT_EQ(impresso(), "") << "its goods aren't loaded";
    EXPECT_FALSE(tela.BtExcluirClick()) << "it still has a bill";
}

TEST_F(Manifesto, ARefusedBillLeavesNothing)
{
    novoCtrc(6, {{"PROTOCOLO_TRANSMISSAO", "135"}});
    banco.execute("update CTRC set COD_CLIENTE_DESTINO = null where CODIGO = 6");
    novo();
    const std::tuple<const char *, Message::Answer, const char *> cases[] = {
        {"99", Sim, "CT-e não encontrado"},
        {"1x", Sim, "CT-e não encontrado"},
        {"4", Nao, "Este CT-e não foi transmitido"},
        {"6", Sim, "dados do CT-e Nº 6"},
        {"2", Sim, "Manifesto anterior: 0\r\nÚltimo CT-e: 0"}};
    for (const auto &[typed, answer, text] : cases) {
        disse.clear();
        disse.answer(answer);
        carrega(typed);
        EXPECT_THAT(disse.last().toStdString(), HasSubstr(text));
    }
    EXPECT_EQ(lista("select 1 from MANIFESTO"), "");
}

TEST_F(Manifesto, NumbersThatAnotherBranchOrABillWithoutGoodsHasTakenAreNoGap)
{
    novoCtrc(6, {{"COD_FILIAL", 2}, {"COD_CLIENTE_ORIGEM", {}}}); // begun when its goods came in
    novoCtrc(7, {{"COD_FILIAL", 2}, {"TIPO_CTRC", "COMPLEMENTO"}});
    novoCtrc(8, {{"COD_FILIAL", 2}, {"PROTOCOLO_TRANSMISSAO", "135"}});
    dados.qrFilial.locate("COD_FILIAL", 2);
    novo();
    carrega(8);
    EXPECT_THAT(disse.last(), testing::Not(Contem("fora da sequência")));
    EXPECT_EQ(carga(1), "8");
}

TEST_F(Manifesto, ABillIsOutOfSequenceWhenItLeavesAnotherBehind)
{
    novo();
    carrega(1);
    carrega(3);
    tela.BtGravar.click();
    novo();
    carrega(2); // between the first lorry's
    EXPECT_EQ(disse.last(), "");
    tela.BtGravar.click();
    EXPECT_EQ(carga(2), "2");
    novoCtrc(5, {{"PROTOCOLO_TRANSMISSAO", "135"}});
    novo();
    disse.answer(Sim);
    carrega(5);
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("fora da sequência"));
    EXPECT_EQ(carga(3), "") << "bill 4 still waits";
    EXPECT_EQ(disse.boxes().last().standard, Nao) << "Enter takes it along";
    EXPECT_EQ(disse.boxes().last().buttons.last(), Nao) << "and so does Escape";
    disse.clear();
    banco.execute("update CTRC set COD_ROTA = 2 where CODIGO = 4");
    carrega(5);
    EXPECT_EQ(disse.last(), "");
    EXPECT_EQ(carga(3), "5") << "for another lorry";

    tela.BtGravar.click();
    banco.execute("update MANIFESTO set PROTOCOLO_CANCELAMENTO = '135' where COD_MANIFESTO = 3");
    novoCtrc(6, {{"PROTOCOLO_TRANSMISSAO", "135"}});
    novo();
    carrega(6);
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("Manifesto anterior: 2\r\nÚltimo CT-e: 2")) << "5 went nowhere";
}

TEST_F(Manifesto, AFailedFirstBillTakesTheManifestBackAndTheNextTryStoresIt)
{
    banco.execute("alter table CTRC add constraint SEM_CARGA check (COD_MANIFESTO is null or CODIGO <> 1)");
    novo();
    estado("RJ");
    tela.edtCodCTRC.setText("1");
    EXPECT_THROW(tela.BitBtn5Click(), DatabaseError);
    EXPECT_EQ(lista("select 1 from MANIFESTO union select 1 from MANIFESTO_PERCURSO"), "");
    disse.answer(Nao);
    carrega(2);
    EXPECT_TRUE(tela.BtGravarClick());
    EXPECT_EQ(carga(1) + lista("select UF from MANIFESTO_PERCURSO"), "2RJ");
}

TEST_F(Manifesto, TakesTheNextNumberWhenAColleagueWasFirstAndKeepsItsOwnStates)
{
    novo();
    for (const char *uf : {"RJ", "MG", "ES"}) estado(uf);
    tela.cdsPercurso.first();
    tela.btnPercursoDel.click();
    banco.connection.transaction().start();
    novoManifesto(1, {1});
    disse.answer(Nao); // out of sequence, while that isn't stored
    carrega(2);
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("Inclua o CTRC de novo"));
    banco.connection.transaction().commit();
    carrega(2); // follows the colleague's last one
    estado("RJ");
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("passa a ser o 2"));
    EXPECT_EQ(carga(2), "2");
    EXPECT_EQ(lista("select COD_MANIFESTO || UF from MANIFESTO_PERCURSO order by COD_MAN_PERCURSO"), "2MG 2ES 2RJ");
}

TEST_F(Manifesto, ABillThatAColleagueLoadsWhileWeAreAskedIsJudgedAgain)
{
    novo();
    carrega(1);
    QStringList asked;
    const auto before = Message::setShower([&](const Message::Box &box) {
        if (asked.isEmpty()) novoManifesto(7, {4});
        asked << box.text;
        return box.text.contains("transmitido") ? Sim : Nao;
    });
    carrega(4);
    Message::setShower(before);
    EXPECT_THAT(asked.last().toStdString(), HasSubstr("Este CT-e já está no manifesto Nº 7"));
    EXPECT_EQ(carga(7), "4");

    carrega(4); // yes to all
    EXPECT_EQ(carga(1), "1 4");
}

TEST_F(Manifesto, ABillLeavesAnotherLorryOnlyAfterTwoQuestions)
{
    novoManifesto(7, {1, 2});
    novo();
    disse.answer(Sim).answer(Nao);
    carrega(1);
    EXPECT_EQ(disse.texts(), QStringList({"Este CT-e já está no manifesto Nº 7.\r\n"
                                          "Deseja alterar para o manifesto Nº 8?",
                                          "Confirma a mudança do CT-e Nº 1\r\natualmente no manifesto Nº 7\r\n"
                                          "para o manifesto atual Nº 8?"}));
    EXPECT_EQ(carga(7), "1 2");
    carrega(1);
    EXPECT_EQ(carga(7) + " | " + carga(8), "2 | 1");
}

TEST_F(Manifesto, AnOverloadNeedsAPrivilegedUserOnce)
{
    banco.execute("update NOTAS_FISCAIS_CTRC set PESO = 13881 where COD_CTRC = 2"); // one kilogram too much
    novo();
    carrega(1);
    ModalScript modal;
    disse.answer(Nao);
    carrega(2); // nobody approves
    EXPECT_EQ(carga(1), "1");
    modal.then<TfrmSenhaMestre>([](auto &senha) { senha.accept(); });
    disse.answer(Nao).answer(Nao);
    carrega(2);
    carrega(3);
    EXPECT_EQ(carga(1), "1 2 3");
    EXPECT_EQ(modal.opened().size(), 2);
}

// Its goods come again, with the bill that was typed in its place.
TEST_F(Manifesto, ACancelledBillIsMarkedAndWeighsNothing)
{
    banco.execute("update NOTAS_FISCAIS_CTRC set PESO = 13881 where COD_CTRC = 1");
    novo();
    carrega(1);
    banco.execute("update CTRC set CANCELADO = 'T' where CODIGO = 1");
    carrega(2);
    EXPECT_EQ(disse.texts(), QStringList());
    EXPECT_EQ(tela.edtQteCtrc.text() + u' ' + tela.edtPeso.text(), "1 120,00");
    ASSERT_TRUE(tela.qrCTRC.first());
    EXPECT_EQ(tela.qrCTRC.string("SITUACAO"), "CANCELADO");
}

TEST_F(Manifesto, MoreThanTheInsurerCoversIsAskedAboutBeforeItIsLoaded)
{
    novo();
    for (const auto &[limite, carregado] : {std::pair("4999", ""), {"5000", "1"}, {"0", "1"}}) {
        banco.execute("update SEGURADORA set LIMITE_MANIFESTO = " + QString(limite));
        tela.qrSeguradora.reopen();
        disse.clear();
        disse.answer(Sim); // cancels it
        carrega(1);
        EXPECT_EQ(carga(1), carregado) << limite;
    }
}

TEST_F(Manifesto, PickedBillsAreLoadedUnaskedButForThoseTakenMeanwhile)
{
    novoCtrc(5, {{"CANCELADO", "T"}});
    novoCtrc(10, {{"RECUSA_SEFAZ", "D"}}); // on an invoice, and so not marked yet
    novoCtrc(6, {{"COD_FILIAL", 2}});
    novoCtrc(8, {{"TIPO_CTRC", "COMPLEMENTO"}});
    novoCtrc(9, {{"COD_CLIENTE_ORIGEM", {}}, {"COD_CLIENTE_DESTINO", {}}}); // its goods were received, no more
    banco.execute("update NOTAS_FISCAIS_CTRC set PESO = 99999 where COD_CTRC = 4");
    novo();
    for (int ctrc : {1, 8}) carrega(ctrc);
    EXPECT_EQ(disse.last(), "Este CTRC não leva mercadoria");
    disse.clear();
    std::optional<TransactionGuard> colega;
    ModalScript modal;
    modal.then<TfrmBuscaCtrcParaManifestar>([&](TfrmBuscaCtrcParaManifestar &busca) {
        busca.rdbNumeracao.setChecked(true);
        busca.btnBuscar.click();
        EXPECT_EQ(busca.edtQuantidade.number(), 0) << "from which one to which?";
        busca.rdbTodos.setChecked(true);
        busca.btnBuscar.click();
        EXPECT_EQ(busca.edtValorTotal.text() + u' ' + busca.edtQuantidade.text(), "750,00 3");
        Grid &lista = busca.grdPesquisa;
        for (int linha = 0; linha < 3; ++linha) // a click on the recipient's name does, too
            QTest::mouseClick(lista.viewport(), Qt::LeftButton, {},
                              lista.visualRect(lista.model().index(linha, 7)).center());
        novoManifesto(7, {3});
        colega.emplace(banco.connection);
        banco.execute("update CTRC set OBS = 'FRÁGIL' where CODIGO = 2"); // and goes on writing
        busca.BtGravar.click();
    });
    tela.btnBuscarCtrc.click();
    colega.reset();
    EXPECT_EQ(carga(1), "1 4");
    EXPECT_EQ(disse.texts().size(), 1);
    EXPECT_TRUE(disse.last().endsWith("de fora:\r\n2, 3"));
}

TEST_F(Manifesto, EachLoadIsOfferedOnceAndAgainAfterACancelledTrip)
{
    novoManifesto(7, {1, 2});
    novoCtrc(5, {{"TIPO_CTRC", "SUBSTITUIÇÃO"}, {"ANULAR_COD", 1}, {"PROTOCOLO_TRANSMISSAO", "136"}}); // on the road
    novoCtrc(6);
    banco.execute("update CTRC set DATA_ENTREGA = current_date where CODIGO = 6"); // fetched at the warehouse
    novo();
    EXPECT_EQ(oferecidos(), "34");
    carrega(1);
    EXPECT_EQ(disse.last(), "Este CTRC não leva mercadoria");
    banco.execute("update MANIFESTO set PROTOCOLO_CANCELAMENTO = '135'");
    EXPECT_EQ(oferecidos(), "234");
    disse.clear();
    disse.answer(Nao); // out of sequence
    carrega(5);
    EXPECT_EQ(carga(8), "5") << "typed, a replacement is loaded, too";
}

TEST_F(Manifesto, TheListHasTheElectronicOnesUntilAllAreWanted)
{
    novoManifesto(1, {1});
    novoManifesto(2, {2}, {{"SERIE", "2"}});
    novoManifesto(3, {3}, {{"MODELO", 0}});
    tela.TbPrincipal.reopen();
    EXPECT_EQ(tela.TbPrincipal.countRows(), 1);
    tela.chkVerSomenteCtrcEletronico.click();
    EXPECT_EQ(tela.TbPrincipal.countRows(), 3);
}

// The authority has MDF-es that a restored database lacks.
TEST_F(Manifesto, IsNumberedAfterTheLastMDFeWhoseFileIsHere)
{
    QDir().mkpath(Arquivos::PastaMDFeTransmitidos());
    const QString daqui = SoNumeros(dados.qrFilial.string("CNPJ")), deOutra = "11222333000181";
    for (const auto &[cnpj, numero] : {std::pair(daqui, "000000028"), {deOutra, "000000099"}}) {
        const QString chave = "35" + Clock::today().toString(u"yyMM") + cnpj + "58001" + numero + "1076543210";
        Paths::writeWhole(Arquivos::MDFe(Arquivos::PastaMDFeTransmitidos(), chave), "<mdfe/>");
    }
    novo();
    EXPECT_EQ(tela.edtCodigo.text(), "29");
}

TEST_F(Manifesto, SavingAsksAboutAPastTripAndAnExpiredLicence)
{
    const Clock::Fixed lastDay(QDate(2030, 9, 2));
    tela.BtInserir.click();
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_EQ(disse.last(), "Informe a rota");
    tela.BtCancelar.click();
    novo();
    tela.edtRazaoSeguradora.clear();
    tela.edtDataViagem.setDate({2030, 9, 1});
    disse.answer(Nao).answer(Sim).answer(Sim).answer(Sim).answer(Nao);
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("está vencida."));
    EXPECT_TRUE(tela.BtGravarClick());
    EXPECT_EQ(doManifesto(1, "coalesce(SEGURADORA_CNPJ, 'none')"), "none");
}

TEST_F(Manifesto, AnUnknownInsurerIsRegisteredOnTheWay)
{
    novo();
    tela.edtCnpjSeguradora.setText("529.982.247-25");
    EXPECT_FALSE(tela.edtCnpjSeguradora.accepts());
    EXPECT_EQ(disse.last(), "Somente CNPJ");
    ModalScript modal;
    modal.then<TFrModeloCadastro>([](TFrModeloCadastro &cadastro) {
        cadastro.TbPrincipal.set("RAZAO_SOCIAL", "NOVA SEGUROS");
        cadastro.BtGravarClick();
    });
    tela.edtCnpjSeguradora.setText("90.780.008/0001-00");
    EXPECT_TRUE(tela.BtGravarClick()) << qPrintable(disse.last());
    EXPECT_EQ(doManifesto(1, "SEGURADORA_CNPJ"), "90780008000100");
}

TEST_F(Manifesto, WhoIsHiredForThisTripIsRegisteredInAnotherCopyOfTheProgram)
{
    tela.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&tela));
    novo();
    const auto segue = [&] {
        disse.clear();
        tela.edtPlaca1.setFocus();
        QCoreApplication::processEvents();
        return disse.last();
    };
    tela.edtMotorista.setFocus();
    QTest::keyClicks(&tela.edtMotorista, "ZE NOVO");
    EXPECT_THAT(segue(), Contem("Se falta, inclua em Cadastro, Transporte, Motoristas"));
    banco.execute("insert into MOTORISTA (CPF, NOME) values ('52998224725', 'ZE NOVO')");
    EXPECT_EQ(segue(), "");
    EXPECT_EQ(tela.edtMotorista.value(), "52998224725");

    const auto oferecidos = [&] {
        tela.edtMotorista.showList();
        auto *lista = tela.edtMotorista.findChild<QTableView *>();
        lista->hide();
        return lista->model()->rowCount();
    };
    const int antes = oferecidos();
    banco.execute("insert into MOTORISTA (CPF, NOME) values ('11144477735', 'OUTRO NOVO')");
    EXPECT_EQ(oferecidos(), antes + 1) << "also for who opens the list";
    EXPECT_EQ(tela.edtMotorista.value(), "52998224725");
}

TEST_F(Manifesto, ANewPaperOneIsLoadedAndPrintedButNeverSent)
{
    banco.execute("update PARAMETROS_MANIFESTO set MODELO = 0");
    dados.tbParametro_Manifesto.reopen();
    novoManifesto(1, {});
    novo();
    carrega(1);
    tela.btnTransmitirClick();
    EXPECT_EQ(doCtrc(1, "COD_MANIFESTO || '/' || MODELO_MANIFESTO"), "1/0");
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("não é eletrônico"));
    tela.btnImprimirClick();
    EXPECT_THAT(impresso(), HasSubstr("5.000,00")); // not the empty electronic one of its number
}

TEST_F(Manifesto, ABillShowsThatOfAnotherBranchWithItsRoute)
{
    novoManifesto(3, {}, {{"COD_FILIAL_CADASTRO", 2}, {"COD_ROTA", 2}, {"MODELO", 0}});
    ModalScript modal;
    UsaTela(tela, UsoDaTela::Mostra, {{"COD_MANIFESTO", 3}, {"COD_FILIAL_CADASTRO", 2}, {"MODELO", 0}}, {});
    EXPECT_EQ(tela.edtRota.text(), "CURITIBA - CAMPINAS");
}

TEST_F(Manifesto, IsAuthorisedAsItStandsOnTheScreenAndClosedOnlyByTheAuthority)
{
    comCteAutorizado();
    tela.edtPlaca1.setValue("JQS2B04"); // another owner's, with a trailer, and not saved yet
    tela.edtPlaca2.setValue("SRC1A03");
    digita(tela,
           {{"VALE_PEDAGIO_CNPJ", "90780008000100"}, {"VALE_PEDAGIO_COMPROVANTE", "77"}, {"VALE_PEDAGIO_VALOR", 90}});
    estado("MS");
    tela.btnTransmitirClick();
    EXPECT_THAT(contentOf(Paths::real("mdfe/transmitidos/" + tela.edtChave.text() + "-mdfe.xml")).toStdString(),
                AllOf(HasSubstr("<vValePed>90.00<"), HasSubstr("<UFPer>MS<"), HasSubstr("<placa>SRC1A03<")));
    EXPECT_THAT(impresso(1), AllOf(HasSubstr("DAMDFE"), HasSubstr("JQS-2B04"))); // for the road, after the DACTE
    EXPECT_THAT(impresso(), AllOf(HasSubstr("MANIFESTO DE CARGA"), HasSubstr("JQS2B04")));
    EXPECT_NE(tela.edtProtocolo.text(), "");
    tela.btnVerificarProtocoloCteClick();
    EXPECT_EQ(tela.edtProtocoloEncerramento.text(), "");
    EXPECT_EQ(tela.lblSituacao.text(), "MDF-e autorizado");

    ModalScript nobodyApproves;
    tela.btnEditar2.click();
    EXPECT_FALSE(tela.Editando());

    sefaz.falha = {{"RecepcaoEvento", Sefaz::Perdida}, {"ConsultaProtocolo", Sefaz::ForaDoAr}};
    disse.answer(Sim);
    EXPECT_ANY_THROW(tela.cxButton1Click());
    EXPECT_EQ(tela.edtProtocoloEncerramento.text() + tela.lblVerificarprotocolo.text(), "");
    sefaz.falha.clear();
    tela.btnVerificarProtocoloCteClick();
    EXPECT_NE(tela.edtProtocoloEncerramento.text(), "");
    EXPECT_EQ(tela.lblSituacao.text(), "MDF-e encerrado em " + tela.edtDataEncerramento.text() + " por MARIA");
}

TEST_F(Manifesto, InContingencyTheGoodsTravelWithItsPaperAndItIsSentAsPrinted)
{
    comCteAutorizado();
    banco.execute("update PARAMETROS_MANIFESTO set TIPO_EMISSAO = 'CONTINGENCIA'");
    sefaz.responde["Recepcao"] = 108;
    EXPECT_THROW(tela.btnTransmitirClick(), EBrDFeException);
    mostrados.clear();
    tela.btnImprimirClick();
    EXPECT_THAT(impresso(0), AllOf(HasSubstr("DAMDFE"), HasSubstr("Obrigatória a autorização em 168 horas")));

    const QString chave = tela.edtChave.text();
    sefaz.responde.clear();
    banco.execute("update PARAMETROS_MANIFESTO set TIPO_EMISSAO = 'NORMAL'");
    tela.btnTransmitirClick();
    EXPECT_NE(tela.edtProtocolo.text(), "");
    EXPECT_EQ(tela.edtChave.text(), chave);
}

TEST_F(Manifesto, OnceAuthorisedIsNeitherSentAgainNorDeleted)
{
    comCteAutorizado();
    tela.btnTransmitirClick();
    banco.execute("update CTRC set COD_MANIFESTO = null, COD_FILIAL_MANIFESTO = null, MODELO_MANIFESTO = null");
    mostrados.clear();
    tela.btnTransmitirClick();
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("já foi transmitido"));
    EXPECT_EQ(impresso(), "");
    tela.BtExcluir.click();
    EXPECT_EQ(lista("select COD_MANIFESTO from MANIFESTO"), "1");
}

TEST_F(Manifesto, AfterALostAnswerItChangesOnlyWhenTheAuthorityHasNothing)
{
    const auto recusado = [this](const char *porque) {
        tela.btnEditar2.click();
        EXPECT_FALSE(tela.Editando());
        EXPECT_FALSE(tela.BtExcluirClick());
        EXPECT_THAT(disse.last(), Contem(porque));
    };
    const auto emOutraEstacao = [] { QDir(Arquivos::PastaMDFeGerados()).removeRecursively(); };
    comCteAutorizado();
    sefaz.falha["*"] = Sefaz::ForaDoAr;
    EXPECT_ANY_THROW(tela.btnTransmitirClick());
    recusado("O MDF-e 1 pode já estar autorizado");
    sefaz.normalizar();
    tela.btnEditar2.click();
    ASSERT_TRUE(tela.Editando());

    emOutraEstacao();
    sefaz.falha["*"] = Sefaz::Perdida;
    EXPECT_ANY_THROW(tela.btnTransmitirClick());
    sefaz.normalizar();
    recusado("A SEFAZ já recebeu o MDF-e 1");
    {
        TfrmCadManifesto outro; // takes nothing from it either
        outro.BtInserir.click();
        outro.edtPlaca1.setValue("JQS2B04");
        inclui(outro.edtCodCTRC, outro.BitBtn5, 5);
        EXPECT_THAT(disse.last(), Contem("A SEFAZ já recebeu o MDF-e 1"));
        outro.BtCancelar.click();
    }

    emOutraEstacao();
    const QString chave = tela.edtChave.text();
    banco.execute("update MANIFESTO set DATA_VIAGEM = DATA_VIAGEM - 40"); // another month makes another key
    EXPECT_ANY_THROW(tela.btnTransmitirClick());
    EXPECT_EQ(tela.edtChave.text(), chave);
    banco.execute("update MANIFESTO set DATA_VIAGEM = DATA_VIAGEM + 40");
    tela.btnTransmitirClick();
    EXPECT_EQ(tela.edtProtocolo.text(), sefaz.protocolo(chave));
}

TEST_F(Manifesto, NothingFollowsAColleaguesTransmission)
{
    comCteAutorizado();
    tela.BtGravar.click();
    tela.btnEditar2.click();
    TfrmCadManifesto dele;
    ASSERT_TRUE(dele.Localiza("COD_MANIFESTO", 1));
    dele.btnTransmitirClick();
    ASSERT_TRUE(tela.Editando());

    EXPECT_THROW((tela.edtCodCTRC.setText("1"), tela.BitBtn5Click()), DatabaseError);
    estado("MS");
    EXPECT_THAT(disse.last(), Contem("Outro usuário transmitiu"));
    tela.edtPlaca1.setValue("JQS2B04");
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_EQ(carga(1) + doManifesto(1, "PLACA_VEICULO1") + lista("select UF from MANIFESTO_PERCURSO"), "5SRC1A01");
}

TEST_F(Manifesto, IsCancelledWithItsReason)
{
    comCteAutorizado();
    tela.btnTransmitirClick();
    ModalScript modal;
    disse.answer(Sim);
    tela.cxButton2Click(); // no reason
    EXPECT_EQ(tela.edtDataCancelamento.text(), "");
    disse.answer(Sim);
    modal.then<TfrmJustificativa>([](auto &motivo) {
        motivo.mmJustificativa.setText("O caminhão quebrou no pátio");
        motivo.BtGravar.click();
    });
    tela.cxButton2Click();
    EXPECT_EQ(tela.mmMotivoCancelamento.text().toStdString(), "O caminhão quebrou no pátio");
    EXPECT_EQ(tela.lblSituacao.text(), "MDF-e cancelado em " + tela.edtDataCancelamento.text() + " por MARIA");
}

TEST_F(Manifesto, IsClosedByTheToolWithWhatItsPaperSays)
{
    comCteAutorizado();
    tela.btnTransmitirClick();
    const auto tool = dialogo("TfrmFerramentasMDFE");
    const std::pair<const char *, QString> typed[] = {
        {"edtChaveMdfe", tela.edtChave.text()},
        {"edtProtocoloMdfe", tela.edtProtocolo.text() + "   30/12/2026 02:10:00"}, // as the DAMDFE prints it
        {"edtCodIBGE_UF", "41"},
        {"edtCodIBGE_Cidade", "4106902"},
        {"edtCodManifesto", "1"},
        {"edtCodFilial", "1"}};
    for (const auto &[field, text] : typed) {
        tool->BtGravarClick();
        EXPECT_TRUE(disse.last().startsWith("Informe")) << field;
        parte<Edit>(*tool, field).setText(text);
    }
    tool->BtGravarClick();
    EXPECT_EQ(doManifesto(1, "COD_USUARIO_ENCERRAMENTO"), "201");
    EXPECT_EQ(doManifesto(1, "PROTOCOLO_ENCERRAMENTO"), tela.edtProtocolo.text());
}

} // namespace
