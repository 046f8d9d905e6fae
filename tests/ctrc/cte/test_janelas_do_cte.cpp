#include "../../issuing/correio.h"

#include "app/forms/ConfirmarExcluir.h"
#include "app/forms/Justificativa.h"
#include "app/forms/ModeloPesquisa.h"
#include "ctrc/bill/Travas.h"
#include "ctrc/cte/CTRC_Cancelamento.h"
#include "ctrc/cte/CadCartaCorrecao.h"
#include "ctrc/cte/InformeChaveNfe.h"
#include "ui/files.h"

using testing::HasSubstr;
using enum Message::Answer;

namespace {

struct JanelasDoCTe : Emissao
{
    ModalScript modal;
    FileDialog::Script arquivos;

    void escolhe(TfrmCTRC_Cancelamento &form, int numero)
    {
        modal.then<TfrmModeloPesquisa>([numero](auto &pesquisa) {
            pesquisa.edPesquisa.setText(QString::number(numero));
            pesquisa.BtGravar.click();
        });
        form.btnpesquisaCtrc.click();
    }
    void justifica(const QString &motivo = "MERCADORIA NAO FOI COLETADA", std::function<void()> enquantoIsso = [] {})
    {
        modal.then<TfrmJustificativa>([=](auto &janela) {
            enquantoIsso();
            janela.mmJustificativa.setText(motivo);
            janela.BtGravar.click();
        });
    }
    static QStringList noZip(const QString &zip)
    {
        QProcess python;
        python.start("python3", {"-c", "import sys, zipfile; print(*zipfile.ZipFile(sys.argv[1]).namelist())", zip});
        python.waitForFinished();
        return QString::fromUtf8(python.readAll()).trimmed().split(u' ', Qt::SkipEmptyParts);
    }
};

} // namespace

TEST_F(JanelasDoCTe, ABillIsMarkedOnlyAfterTheAuthorityHasCancelledIt)
{
    novoCtrc(7);
    novoCtrc(70);
    transmite(7);
    TfrmCTRC_Cancelamento form;
    escolhe(form, 70);
    justifica();
    form.BtGravarClick();
    EXPECT_THAT(disse.last(), Contem("Este CTRC não foi transmitido"));
    EXPECT_EQ(doCtrc(70, "CANCELADO"), "F");

    escolhe(form, 7);
    EXPECT_EQ(form.edtValorNotas.money(), 5000);
    for (const int recusa : {220, 108}) {
        sefaz.responde["RecepcaoEvento"] = recusa;
        justifica();
        EXPECT_THROW(form.BtGravarClick(), EBrDFeException);
        EXPECT_EQ(doCtrc(7, "CANCELADO"), "F");
        EXPECT_FALSE(dados.transacao.inTransaction());
    }

    sefaz.normalizar();
    for (const Sefaz::Falha falha : {Sefaz::Perdida, Sefaz::Nenhuma}) { // cancelled unheard; then refused as that
        sefaz.falha = {{"RecepcaoEvento", falha}, {"ConsultaProtocolo", Sefaz::ForaDoAr}};
        justifica();
        EXPECT_THROW(form.BtGravarClick(), EBrDFeException);
    }
    sefaz.normalizar();
    justifica();
    form.BtGravarClick();
    EXPECT_EQ(doCtrc(7, "CANCELADO || COD_USUARIO_CANCELADO || MOTIVO_CANCELADO"), "T201MERCADORIA NAO FOI COLETADA");
    EXPECT_NE(doCtrc(7, "PROTOCOLO_CANCELAMENTO"), "");
    EXPECT_THAT(auditoria().last().toStdString(), HasSubstr("CANCELOU O CTRC: 7 DA FILIAL 1"));
    EXPECT_FALSE(form.lblCancelado.isHidden());
    form.BtGravarClick();
    EXPECT_EQ(disse.last(), "Este CTRC já foi cancelado");
}

TEST_F(JanelasDoCTe, CancellingMindsAColleaguesInvoiceAndAsksTheAuthorityOnlyWhenItMust)
{
    novoCtrc(7);
    novoCtrc(8, {{"PROTOCOLO_CANCELAMENTO", "135230000000001"}});
    novoCtrc(9);
    novoCtrc(12, {{"MODELO", 8}}); // of the time before the carrier's CT-es
    TfrmCTRC_Cancelamento form;
    escolhe(form, 7);
    justifica("DIGITADO EM DOBRO", [this] {
        insere("DUPLICATA", {{"COD_DUPLICATA", 5}, {"COD_FILIAL", 1}});
        banco.execute("update CTRC set COD_DUPLICATA = 5, COD_FILIAL_DUPLICATA = 1 where CODIGO = 7");
    });
    form.BtGravarClick();
    EXPECT_EQ(disse.last(), "Este CTRC já foi faturado.\nNão é possível realizar o cancelamento.");

    banco.execute("update CTRC set DATA_EMISSAO = dateadd(-2 month to DATA_EMISSAO) where CODIGO = 8"); // it is closed
    banco.execute("update PARAMETROS_CTRC set CTRC_MES_ANTERIOR_BLOQUEADO = 'T'");
    dados.tbParametro_CTRC.reopen();
    for (const int semPergunta : {8, 12}) {
        escolhe(form, semPergunta);
        justifica();
        form.BtGravarClick();
    }
    banco.execute("update PARAMETROS_CTRC set CTRC_MES_ANTERIOR_BLOQUEADO = 'F', "
                  "MODELO_IMPRESSAO_CTRC = 'Pré-impresso'");
    dados.tbParametro_CTRC.reopen();
    escolhe(form, 9);
    justifica("ERRO");
    form.BtGravarClick();
    EXPECT_EQ(doCtrc(7, "CANCELADO") + doCtrc(8, "CANCELADO") + doCtrc(9, "CANCELADO") + doCtrc(12, "CANCELADO"),
              "FTTT");
    EXPECT_EQ(sefaz.pedidos(), "");

    novoCtrc(10);
    transmite(10);
    escolhe(form, 10);
    justifica();
    form.BtGravarClick();
    EXPECT_NE(doCtrc(10, "PROTOCOLO_CANCELAMENTO"), "") << "the authority hears of it, whatever the branch prints on";
}

TEST_F(JanelasDoCTe, ALetterIsTransmittedAndPrintedButNeverChanged)
{
    novoCtrc(7);
    transmite(7);
    novaCarta(3, 7, {{"ESPECIE", "CAIXAS", "PALETES"}});
    TfrmCadCartaCorrecao form;
    form.Mostra(3, 1);
    EXPECT_EQ(form.qrItens.string("ALTERADO_PARA"), "PALETES");
    form.btnEditar2Click();
    EXPECT_FALSE(form.BtExcluirClick());
    EXPECT_THAT(disse.texts(), testing::ElementsAre("Não permitido", "Não permitido"));
    form.btnTransmitir.click();
    ASSERT_NE(form.edtProtocolo.text(), "");
    EXPECT_EQ(mostrados.back().find(form.edtProtocolo.text()).size(), 1u);
}

TEST_F(JanelasDoCTe, TheListTellsWhichLettersWaitToBeSent)
{
    novoCtrc(7);
    novoCtrc(8, {{"CANCELADO", "T"}});
    transmite(7);
    novaCarta(1, 7, {{"DESCONTO_PARA_DUPLICATA", "0,00", "5,00"}});
    novaCarta(2, 7, {{"ESPECIE", "CAIXAS", "PALETES"}});
    novaCarta(3, 7, {{"OBS", "", "FRÁGIL"}});
    novaCarta(4, 8, {{"ESPECIE", "CAIXAS", "PALETES"}});
    TfrmCadCartaCorrecao form;
    const auto esperam = [&form] {
        QStringList cartas;
        for (int linha = 0; linha < form.TbPrincipal.countRows(); ++linha)
            if (form.TbPrincipal.valueAt(linha, "POR_TRANSMITIR") == "T")
                cartas << form.TbPrincipal.valueAt(linha, "COD_CARTA_CORRECAO").toString();
        return cartas.join(u' ');
    };
    EXPECT_EQ(esperam(), "3 2");
    form.TbPrincipal.locate("COD_CARTA_CORRECAO", 3);
    form.BtEditarClick();
    form.btnTransmitir.click();
    EXPECT_EQ(esperam(), "") << "the latest repeats those before it";
    EXPECT_EQ(form.TbPrincipal.integer("COD_CARTA_CORRECAO"), 3);
}

TEST_F(JanelasDoCTe, TheKeyDialogFetchesAMissingInvoice)
{
    sefaz.nfe.publicar(NotaDeTeste());
    TDMCTE DMCTE;
    TfrmInformeChaveNfe form(DMCTE);
    form.edtChaveNfe.setText(NotaDeTeste().chave());
    form.BtGravar.click();
    EXPECT_THAT(disse.last(), Contem("O botão \"Importar\" busca o arquivo na Receita"));
    EXPECT_NE(form.result(), QDialog::Accepted);
    form.btnImportarPorXML.click();
    EXPECT_EQ(form.result(), QDialog::Accepted);
}

TEST_F(JanelasDoCTe, ABatchTransmitsTheChosenBillsThatAreNotCancelled)
{
    for (const int numero : {1, 2, 3, 4}) novoCtrc(numero, {{"CANCELADO", numero == 2 ? "T" : "F"}});
    const auto form = dialogo("TfrmValidarCTe");
    Button &transmitir = parte<Button>(*form, "btnTransmitir");
    transmitir.click();
    parte<RadioGroup>(*form, "rdgTipo").setIndex(2);
    transmitir.click();
    parte<Memo>(*form, "edtIntervalo").setText("1, 2) or (1=1");
    transmitir.click();
    EXPECT_EQ(disse.texts(), (QStringList{"Informe o tipo de filtro", "Informe quais são os CTRCs",
                                          "\"2)\" não é o número de um CTRC"}));
    EXPECT_EQ(sefaz.pedidos(), "");

    banco.execute("insert into CTRC (CODIGO, COD_FILIAL) values (7, 1)"); // as the goods' reception begins it
    parte<Memo>(*form, "edtIntervalo").setText("000.004,\n1, 2, 7");
    transmitir.click();
    EXPECT_EQ(parte<Label>(*form, "lblDetalhes").text(), "Concluído. Ação feita com 2 CT-es");
    EXPECT_EQ(sefaz.autorizados(), (QStringList{doCtrc(1, "CHAVE_ACESSO"), doCtrc(4, "CHAVE_ACESSO")}));
    EXPECT_EQ(doCtrc(4, "PROTOCOLO_TRANSMISSAO"), sefaz.protocolo(doCtrc(4, "CHAVE_ACESSO")));

    novoCtrc(5);
    banco.execute("update CTRC set COD_IBGE_CIDADE_ENTREGA = null where CODIGO = 3");
    parte<Memo>(*form, "edtIntervalo").setText("3, 5");
    transmitir.click();
    EXPECT_EQ(parte<Label>(*form, "lblDetalhes").text(), "Transmitir 3") << "where the run has ended";
    EXPECT_EQ(sefaz.autorizados().size(), 2);
}

TEST_F(JanelasDoCTe, ABatchOverAFolderReplacesNoFile)
{
    novoCtrc(7);
    const QString chave = transmite(7), codigo = chave.mid(35, 8);
    const QDir pasta = QFileInfo(transmitido(chave)).dir();
    const auto form = dialogo("TfrmValidarCTe");
    parte<RadioGroup>(*form, "rdgTipo").setIndex(3);
    const QString carta = pasta.filePath(cte::familia().arquivoDoEvento("110110" + chave + "01"));
    Paths::writeWhole(carta, "<procEventoCTe/>"); // as the stations share them
    arquivos.answer(transmitido(chave)).answer(transmitido(chave));
    sefaz.esquecerPedidos();
    parte<Button>(*form, "btnVerifica").click(); // what is beside it is no CT-e
    EXPECT_EQ(sefaz.pedidos(), "ConsultaProtocolo");
    QFile::remove(carta);
    EXPECT_EQ(parte<Label>(*form, "lblDetalhes").text(), "Concluído");

    parte<Button>(*form, "btnTransmitir").click();
    EXPECT_THAT(disse.last(), Contem("Esta ação é para CTRCs"));
    parte<Button>(*form, "btnRenomear").click();
    EXPECT_THAT(disse.last(), Contem("Copie-os para outra pasta"));
    EXPECT_TRUE(TDMCTE().CarregarXml(7, 1));

    const QTemporaryDir outra;
    const QDir copias(outra.path());
    for (const QString final : {"-cte.xml", "-cte.pdf", "-evento.xml"})
        Paths::writeWhole(copias.filePath(chave + final), "copia");
    arquivos.answer(copias.filePath(chave + "-cte.xml"));
    parte<Button>(*form, "btnRenomear").click();
    EXPECT_EQ(copias.entryList(QDir::Files, QDir::Name),
              (QStringList{"01-" + codigo + ".pdf", "01-" + codigo + ".xml", chave + "-evento.xml"}));
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("1 arquivo(s) não foram renomeados"));
}

TEST_F(JanelasDoCTe, MailGoesToThePartiesAndNeverToEverybodyForAnUnknownCustomer)
{
    novoCtrc(7);
    novoCtrc(8, {{"COD_CLIENTE_ORIGEM", boaSerra}});
    novoCtrc(9);
    transmite(7);
    const TestMail &correio = configuraCorreio(*this);
    banco.execute(
        "update CLIENTE set EMAIL_PARA_CTE = 'a@alvorada.example/b@alvorada.example' where NOMEFANTASIA = 'ALVORADA'");
    const auto form = dialogo("TfrmEnviar_XmlCte_por_Email_por_Intervalo");
    parte<Edit>(*form, "edtCnpjCliente").setText("11.222.333/0001-81");
    form->BtGravar.click();
    EXPECT_EQ(disse.last(), "Cliente não encontrado");

    parte<Edit>(*form, "edtCnpjCliente").setText("90.720.002/0001-48");
    form->BtGravar.click();
    EXPECT_EQ(parte<Memo>(*form, "mmoListaEmails").text(),
              "CT-e: 7  -  a@alvorada.example;b@alvorada.example;compras@valeverde.example\n"
              "O arquivo XML do CT-e não foi encontrado CT-e: 9");
    EXPECT_EQ(disse.last(), "Terminado.");
    EXPECT_EQ(correio.received().size(), 1);

    transmite(9);
    banco.execute("update CLIENTE set EMAIL_PARA_CTE = 'cte@' where NOMEFANTASIA = 'VALE VERDE'"); // a slip
    banco.execute("update CTRC set COD_CLIENTE_DESTINO = COD_CLIENTE_ORIGEM where CODIGO = 9");
    form->BtGravar.click();
    EXPECT_THAT(parte<Memo>(*form, "mmoListaEmails").text(),
                testing::AllOf(Contem("não foi enviado a ninguém. CT-e: 7"), Contem("CT-e: 9  -  a@alvorada.example")))
        << "the others don't wait for his address";

    parte<Edit>(*form, "edtCnpjCliente").clear();
    for (const char *numero : {"edtCtrcInicio", "edtCtrcFinal"}) parte<NumberEdit>(*form, numero).setValue(8);
    form->BtGravar.click();
    EXPECT_TRUE(parte<Memo>(*form, "mmoListaEmails").text().endsWith("CT-e: 8")) << "the boxes decide";
}

TEST_F(JanelasDoCTe, AVoidedRangeKeepsItsProtocol)
{
    const auto form = abre("TfrmInutilizarNumeracao");
    form->BtInserir.click();
    digita(*form, {{"CTRC_INICIAL", 10}, {"JUSTIFICATIVA", "NUMEROS PULADOS NA DIGITACAO"}});
    EXPECT_FALSE(form->BtGravarClick());
    EXPECT_EQ(disse.last(), "Informe o número final");
    digita(*form, {{"CTRC_FINAL", 20}});
    ASSERT_TRUE(form->BtGravarClick());
    modal.then<TfrmConfirmarExcluir>([](auto &janela) {
        janela.edtExcluir.setText("EXCLUIR");
        janela.BtGravar.click();
    });
    disse.answer(Message::Answer::Yes);
    parte<Button>(*form, "btnTransmitir").click();
    EXPECT_THAT(sefaz.envelope().toStdString(), HasSubstr("<nCTIni>10</nCTIni><nCTFin>20</nCTFin>"));
    const QString protocolo = banco.value("select PROTOCOLO from CTE_INUTILIZADOS").toString();
    EXPECT_EQ(disse.last(), "Processado com sucesso.\n\nProtocolo da Receita Federal:\n" + protocolo);

    parte<Button>(*form, "btnTransmitir").click(); // and thinks better of it
    EXPECT_EQ(banco.value("select PROTOCOLO from CTE_INUTILIZADOS").toString(), protocolo);
    EXPECT_FALSE(form->BtExcluirClick());
    EXPECT_EQ(disse.last(), "Depois de transmitido não pode ser alterado");
}

TEST_F(JanelasDoCTe, ADeniedNumberIsNotDeletedAndTheAccountantGetsItsFile)
{
    novoCtrc(7);
    insere("DUPLICATA", {{"COD_DUPLICATA", 5}, {"COD_FILIAL", 1}});
    banco.execute("update CTRC set COD_DUPLICATA = 5, COD_FILIAL_DUPLICATA = 1");
    sefaz.status = 110;
    EXPECT_THROW(transmite(7), EBrDFeException);
    EXPECT_EQ(doCtrc(7, "CANCELADO"), "F") << "its invoice has to be mended first";
    banco.execute("update CTRC set COD_DUPLICATA = null, COD_FILIAL_DUPLICATA = null");
    EXPECT_EQ(banco.value("select CTRC_COBRAVEL(7, 1) from RDB$DATABASE"), "F") << "nor is it on another one";
    sefaz.esquecerPedidos();
    TfrmCTRC_Cancelamento form;
    escolhe(form, 7);
    justifica();
    form.BtGravarClick();
    EXPECT_EQ(doCtrc(7, "CANCELADO"), "T");
    EXPECT_EQ(sefaz.pedidos(), "") << "there is nothing to cancel there";

    Query ctrc(banco.connection);
    ctrc.select("select * from CTRC").open();
    EXPECT_FALSE(PodeExcluirCTRC(ctrc));
    EXPECT_THAT(disse.last(), Contem("negou o uso do CT-e"));

    const auto exporta = dialogo("TfrmExporta_CTRC");
    exporta->setProperty("COD_CLIENTE", alvorada);
    arquivos.answer(banco.folder() + "contador.zip");
    exporta->BtGravar.click();
    EXPECT_THAT(noZip(banco.folder() + "contador.zip"), testing::Contains(doCtrc(7, "CHAVE_ACESSO") + "-cte.xml"));
}

TEST_F(JanelasDoCTe, TheTaxIsTakenOffThePeriodsBillsThatStand)
{
    novoCtrc(1, {{"COD_FILIAL", 2}});
    novoCtrc(4, {{"VALOR_ISENTO", {}}}); // it says nothing
    novoCtrc(2, {{"CANCELADO", "T"}});
    novoCtrc(3, {{"DATA_EMISSAO", Clock::today().addDays(-1)}});
    const auto form = dialogo("TfrmAjustaCte");
    for (const char *data : {"edtInicio", "edtDatafim"}) parte<DateEdit>(*form, data).setDate(Clock::today());
    const auto isentos = [this] {
        return banco
            .value("select list(CODIGO) from CTRC where VALOR_ICMS + BASE_CALCULO + ALIQUOTA = 0 "
                   "and VALOR_ISENTO = 250")
            .toString();
    };
    form->BtGravar.click();
    EXPECT_EQ(disse.texts(), QStringList("Ajustado com sucesso"));
    EXPECT_EQ(isentos(), "1");
}

TEST_F(JanelasDoCTe, TheAccountantsArchiveHasWhatThereIsAndListsTheRest)
{
    for (const int numero : {1, 2, 3}) novoCtrc(numero);
    novoCtrc(4, {{"COD_CLIENTE_ORIGEM", boaSerra}});
    const QString semPdf = transmite(1), perdido = transmite(2), zip = banco.folder() + "contador.zip";
    QFile::remove(transmitido(semPdf, "pdf"));
    TDMCTE().CTe_ApagarXml(perdido);

    const auto form = dialogo("TfrmExporta_CTRC");
    form->BtGravar.click();
    EXPECT_EQ(disse.last(), "Informe a filial");
    form->setProperty("COD_CLIENTE", alvorada);
    arquivos.answer(zip).answer(zip);
    form->BtGravar.click();
    EXPECT_EQ(arquivos.starts.last(), "XML_90720002000148.ZIP");
    EXPECT_EQ(noZip(zip), (QStringList{semPdf + "-cte.xml", semPdf + "-cte.pdf"}));
    const QString hoje = Clock::today().toString("dd/MM/yyyy");
    EXPECT_EQ(QString::fromUtf8(contentOf(banco.folder() + "contador.csv")),
              "DATA_EMISSAO;CODIGO;CANCELADO;FILIAL;CHAVE_ACESSO;ERRO;\r\n" + hoje + ";2;;1;'" + perdido
                  + ";NÃO TEM XML;\r\n" + hoje + ";3;;1;';NÃO FOI TRANSMITIDO;\r\n");

    QFile::remove(zip);
    parte<CheckBox>(*form, "chkGerar").setChecked(true);
    arquivos.answer(zip);
    parte<Memo>(*form, "edtIntervalo").setText("2, 99");
    form->BtGravar.click();
    EXPECT_EQ(noZip(zip), (QStringList{perdido + "-cte.xml", perdido + "-cte.pdf"}));
    EXPECT_EQ(parte<Label>(*form, "lblInf").text(), "Finalizado com sucesso");
}

TEST_F(JanelasDoCTe, ThePdfOfACancelledCTeSaysSo)
{
    novoCtrc(1), transmite(1);
    const QString cancelado = transmitido(doCtrc(1, "CHAVE_ACESSO"), "pdf");
    const auto protocolo = [](const QString &pdf) {
        QProcess leitor;
        leitor.start("pdftotext", {pdf, "-"});
        leitor.waitForFinished();
        return leitor.readAll().toStdString();
    };
    TDMCTE DMCTE;
    DMCTE.CTe_Cancelar(1, 1, "MERCADORIA NAO FOI COLETADA");
    DMCTE.CTe_MoverXmlTransmitido();
    EXPECT_THAT(protocolo(cancelado), HasSubstr("HOMOLOGAÇÃO DO CANCELAMENTO")); // whoever takes it from the folder
}

TEST_F(JanelasDoCTe, ANotaThatAColleagueFetchesMeanwhileIsThereOnce)
{
    NotaDeTeste nota;
    for (nota.numero = 1; nota.numero <= 2; ++nota.numero) sefaz.nfe.publicarResumo(nota);
    sefaz.aoResponder = [this](const QString &, QString &) {
        banco.execute("insert into LOTE_NFE_IMPORTADAS (COD_NFE_IMPORTADAS, COD_FILIAL, NUM_NOTA, NSU) "
                      "values (1, 1, '000000001', '000000000000001')");
        banco.connection.transaction().start(); // and another branch is at it
        banco.execute("insert into LOTE_NFE_IMPORTADAS (COD_NFE_IMPORTADAS, COD_FILIAL) values (2, 2)");
    };
    abre("TfrmCadLoteNFe")->BtInserirClick();
    banco.connection.transaction().commit();
    EXPECT_EQ(linhas("select COD_NFE_IMPORTADAS, NUM_NOTA from LOTE_NFE_IMPORTADAS where COD_FILIAL = 1 order by 1"),
              (QStringList{"1 000000001", "3 000000002"}))
        << disse.last().toStdString();
}

TEST_F(JanelasDoCTe, TheDistributionIsFetchedToItsEndAndNothingTwice)
{
    NotaDeTeste nota;
    sefaz.nfe.porResposta = 2;
    sefaz.nfe.publicar(nota);
    for (nota.numero = 1; nota.numero <= 2; ++nota.numero) sefaz.nfe.publicarResumo(nota);
    for (int evento = 0; evento < 2; ++evento) sefaz.nfe.publicarCancelamento(nota);
    const auto form = abre("TfrmCadLoteNFe");
    form->BtInserir.click();
    EXPECT_EQ(disse.texts(), QStringList{"Consultas realizadas: 3. Não há mais documentos."});
    form->BtInserirClick();
    EXPECT_THAT(sefaz.envelope().toStdString(), HasSubstr("<ultNSU>000000000000005<"));
    EXPECT_EQ(disse.last(), "Consultas realizadas: 1. Não há mais documentos.");
    EXPECT_EQ(banco.value("select list(NUM_NOTA) from LOTE_NFE_IMPORTADAS"), "000004711,000000001,000000002");

    sefaz.nfe.publicarResumo(nota);
    for (const char *vieram : {"Quantidade: 1", "Quantidade: 0"}) { // the second answer has the first one's number
        form->BtInserirClick();
        EXPECT_EQ(form->findChild<QLabel *>("lblQuantidade")->text(), vieram);
    }

    const auto notas = abre("TfrmCadNFe");
    notas->Localiza("NUM_NOTA", "000004711");
    parte<Button>(*notas, "btnImprimir").click();
    EXPECT_EQ(mostrados.size(), 1u);
}
