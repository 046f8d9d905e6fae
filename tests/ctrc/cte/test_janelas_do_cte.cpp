#include "../../issuing/emissao.h"

#include "../../net/testmail.h"
#include "app/forms/ConfirmarExcluir.h"
#include "app/forms/Justificativa.h"
#include "app/forms/ModeloPesquisa.h"
#include "app/usuarios/Captcha.h"
#include "ctrc/bill/Travas.h"
#include "ctrc/cte/CTRC_Cancelamento.h"
#include "ctrc/cte/CadCartaCorrecao.h"
#include "ctrc/cte/InformeChaveNfe.h"
#include "issuing/CancelamentoEnviado.h"
#include "ui/files.h"

using testing::HasSubstr;
using testing::Not;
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
    banco.execute("update CTRC set DATA_ENTREGA = '2026-03-05' where CODIGO = 7");
    disse.answer(No);
    form.BtGravarClick();
    EXPECT_THAT(disse.last(), Contem("foi entregue em 05/03/2026"));
    banco.execute("update CTRC set DATA_ENTREGA = null");
    const auto bloqueados = [this] { return banco.value("select list(COD_CTRC) from CTRC_BLOQUEADOS").toString(); };
    for (const int recusa : {220, 108}) {
        sefaz.responde["RecepcaoEvento"] = recusa;
        justifica();
        EXPECT_THROW(form.BtGravarClick(), EBrDFeException);
        EXPECT_EQ(doCtrc(7, "CANCELADO"), "F");
        EXPECT_FALSE(dados.transacao.inTransaction());
        EXPECT_EQ(bloqueados(), "") << recusa;
    }

    sefaz.normalizar();
    for (const Sefaz::Falha falha : {Sefaz::Perdida, Sefaz::Nenhuma}) { // cancelled unheard; then refused as that
        sefaz.falha = {{"RecepcaoEvento", falha}, {"ConsultaProtocolo", Sefaz::ForaDoAr}};
        justifica();
        EXPECT_THROW(form.BtGravarClick(), EBrDFeException);
        EXPECT_EQ(bloqueados(), "7");
    }
    EXPECT_FALSE(abre("TfrmCadCtrcBloqueado")->BtExcluirClick());
    EXPECT_THAT(disse.last(), Contem("ficou sem resposta"));
    novoManifesto(5, {7});
    EXPECT_THROW(TDMCTE().MDFe_Gerar_XML(5, 1), EBrDFeException) << "it may be cancelled";

    sefaz.normalizar();
    const Clock::Fixed tardeDemais(Clock::today().addDays(8)); // to cancel it, but not to learn that it is
    justifica();
    form.BtGravarClick();
    EXPECT_EQ(bloqueados(), "");
    EXPECT_EQ(doCtrc(7, "CANCELADO || COD_USUARIO_CANCELADO || MOTIVO_CANCELADO"), "T201MERCADORIA NAO FOI COLETADA");
    EXPECT_NE(doCtrc(7, "PROTOCOLO_CANCELAMENTO"), "");
    EXPECT_THAT(auditoria().last().toStdString(), HasSubstr("CANCELOU O CTRC: 7 DA FILIAL 1"));
    EXPECT_FALSE(form.lblCancelado.isHidden());
    form.BtGravarClick();
    EXPECT_EQ(disse.last(), "Este ctrc já foi cancelado");
}

TEST_F(JanelasDoCTe, WhatAClerkHasBlockedWaitsForTheAnswerToItsCancellationLikeAnyOther)
{
    novoCtrc(7);
    transmite(7);
    insere("CTRC_BLOQUEADOS", {{"COD_CTRC", 7}, {"COD_FILIAL_CTRC", 1}, {"MOTIVO", "AVARIA"}});
    const auto motivo = [this] { return banco.value("select MOTIVO from CTRC_BLOQUEADOS").toString(); };
    TfrmCTRC_Cancelamento form;
    escolhe(form, 7);
    sefaz.falha = {{"RecepcaoEvento", Sefaz::Perdida}, {"ConsultaProtocolo", Sefaz::ForaDoAr}};
    justifica();
    EXPECT_THROW(form.BtGravarClick(), EBrDFeException);
    EXPECT_THAT(motivo(), testing::AllOf(Contem("AVARIA"), Contem("SEM RESPOSTA")));
    EXPECT_FALSE(abre("TfrmCadCtrcBloqueado")->BtExcluirClick());
    EXPECT_THAT(disse.last(), Contem("ficou sem resposta")) << "it would be invoiced";
    novoManifesto(5, {7});
    EXPECT_THROW(TDMCTE().MDFe_Gerar_XML(5, 1), EBrDFeException);

    banco.execute("update CTRC_BLOQUEADOS set MOTIVO = MOTIVO || ' E CLIENTE AVISADO'");
    sefaz.normalizar();
    TDMCTE().CTe_Consulta_Protocolo(7, 1);
    EXPECT_EQ(doCtrc(7, "CANCELADO"), "T");
    EXPECT_EQ(motivo(), "AVARIA E CLIENTE AVISADO");
}

TEST_F(JanelasDoCTe, ABillThatWasSentUnheardWaitsForTheAnswerToItsCancellationToo)
{
    novoCtrc(7);
    sefaz.falha = {{"Recepcao", Sefaz::Perdida}, {"ConsultaProtocolo", Sefaz::ForaDoAr}};
    EXPECT_THROW(transmite(7), EBrDFeException);
    TfrmCTRC_Cancelamento form;
    escolhe(form, 7);
    justifica();
    EXPECT_THROW(form.BtGravarClick(), EBrDFeException);
    EXPECT_EQ(banco.value("select count(*) from CTRC_BLOQUEADOS"), 0) << "the cancellation never left";

    sefaz.falha = {{"RecepcaoEvento", Sefaz::Perdida}};
    sefaz.aoResponder = [this](const QString &servico, QString &) {
        if (servico == u"RecepcaoEvento") sefaz.falha["ConsultaProtocolo"] = Sefaz::ForaDoAr;
    };
    justifica();
    EXPECT_THROW(form.BtGravarClick(), EBrDFeException);
    sefaz.normalizar();
    transmite(7); // its own answer is at hand by now, and says nothing of the cancellation
    EXPECT_TRUE(CancelamentoEnviado(7, 1).espera()) << "it would be invoiced";
    TDMCTE().CTe_Consulta_Protocolo(7, 1);
    EXPECT_EQ(doCtrc(7, "CANCELADO"), "T");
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
    EXPECT_THAT(disse.last(), Contem("Tire-o antes da duplicata 5,"));

    escolhe(form, 9);
    justifica("DIGITADO EM DOBRO", [this] { banco.execute("update CTRC set DATA_ENTREGA = current_date"); });
    disse.answer(No);
    form.BtGravarClick();
    EXPECT_THAT(disse.last(), Contem("foi entregue em"));
    EXPECT_EQ(doCtrc(9, "CANCELADO"), "F");
    banco.execute("update CTRC set DATA_ENTREGA = null");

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

    novoCtrc(11);
    transmite(11);
    CancelamentoEnviado(11, 1).poe(); // and then that station died
    const Clock::Fixed tardeDemais(Clock::today().addDays(8));
    escolhe(form, 11);
    justifica();
    EXPECT_THROW(form.BtGravarClick(), EBrDFeException);
    EXPECT_EQ(banco.value("select count(*) from CTRC_BLOQUEADOS"), 0) << "it never left, and is to be invoiced";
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
    EXPECT_THAT(disse.texts(), testing::ElementsAre(Contem("Não permitido"), Contem("Não permitido")));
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

TEST_F(JanelasDoCTe, TheKeyDialogClosesOnlyWithTheInvoiceLoaded)
{
    sefaz.nfe.publicar(NotaDeTeste());
    TDMCTE DMCTE;
    TfrmInformeChaveNfe form(DMCTE);
    const QString chave = NotaDeTeste().chave(), comErro = chave.chopped(1) + (chave.endsWith(u'1') ? '2' : '1');
    for (const QString &digitada : {chave.chopped(1), comErro, chave}) { // nobody types 44 digits twice
        form.edtChaveNfe.setText(digitada);
        form.BtGravar.click();
        EXPECT_EQ(form.edtChaveNfe.text(), digitada);
    }
    EXPECT_THAT(disse.texts(),
                testing::ElementsAre(Contem("há 43"), Contem("dígito errado"), Contem("Xml Não Encontrado")));
    EXPECT_NE(form.result(), QDialog::Accepted);
    form.btnImportarPorXML.click();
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
    EXPECT_EQ(disse.texts(), (QStringList{"Informe o tipo de Filtro", "Informe quais são os CTRCs",
                                          "\"2)\" não é o número de um CTRC"}));
    EXPECT_EQ(sefaz.pedidos(), "");

    banco.execute("insert into CTRC (CODIGO, COD_FILIAL) values (7, 1)"); // as the goods' reception begins it
    parte<Memo>(*form, "edtIntervalo").setText("000.004,\n1, 2, 7");
    disse.clear();
    transmitir.click();
    EXPECT_EQ(parte<Label>(*form, "lblDetalhes").text(), "Transmitir: CONCLUÍDO. Ação feita com 2 CTes");
    EXPECT_EQ(sefaz.autorizados(), (QStringList{doCtrc(1, "CHAVE_ACESSO"), doCtrc(4, "CHAVE_ACESSO")}));
    EXPECT_EQ(doCtrc(4, "PROTOCOLO_TRANSMISSAO"), sefaz.protocolo(doCtrc(4, "CHAVE_ACESSO")));

    parte<Memo>(*form, "edtIntervalo").setText("3, 4"); // the first has no document to ask for
    parte<Button>(*form, "btnVerifica").click();
    EXPECT_EQ(parte<Label>(*form, "lblDetalhes").text(), "Conferir: CONCLUÍDO. Ação feita com 1 CTes. Não feitos: 3");
}

TEST_F(JanelasDoCTe, ABatchBringsTheFilesOfALostFolderBack)
{
    for (const int numero : {1, 2, 3}) novoCtrc(numero);
    for (const int numero : {1, 2}) transmite(numero);
    const auto form = dialogo("TfrmValidarCTe");
    parte<RadioGroup>(*form, "rdgTipo").setIndex(2);
    parte<Memo>(*form, "edtIntervalo").setText("1, 2");
    for (const char *acao : {"btnVerifica", "btnImprimirPDF"}) {
        QDir(Paths::real("cte/Transmitidos")).removeRecursively();
        parte<Button>(*form, acao).click();
        EXPECT_EQ(disse.texts(), QStringList());
        for (const int numero : {1, 2}) EXPECT_TRUE(QFile::exists(transmitido(doCtrc(numero, "CHAVE_ACESSO")))) << acao;
    }
    EXPECT_EQ(doCtrc(3, "CHAVE_ACESSO"), "");
}

TEST_F(JanelasDoCTe, ARefusedBillKeepsNoOtherOfItsBatchWaiting)
{
    for (const int numero : {1, 2, 3}) novoCtrc(numero);
    banco.execute("update CTRC set COD_IBGE_CIDADE_ENTREGA = '4199999' where CODIGO = 1");
    const auto form = dialogo("TfrmValidarCTe");
    parte<RadioGroup>(*form, "rdgTipo").setIndex(2);
    parte<Memo>(*form, "edtIntervalo").setText("1, 2, 3");
    disse.answer(Message::Answer::No);
    parte<Button>(*form, "btnTransmitir").click();
    EXPECT_THAT(disse.texts(), testing::ElementsAre(Contem("CTRC 1:")));
    EXPECT_EQ(sefaz.autorizados().size(), 0);
    parte<Button>(*form, "btnTransmitir").click();
    EXPECT_EQ(sefaz.autorizados(), (QStringList{doCtrc(2, "CHAVE_ACESSO"), doCtrc(3, "CHAVE_ACESSO")}));
    ASSERT_EQ(mostrados.size(), 1u) << "their papers come together, once all are sent";
    for (const int numero : {2, 3})
        EXPECT_EQ(mostrados[0].find(doCtrc(numero, "PROTOCOLO_TRANSMISSAO")).size(), 1u) << numero;
    EXPECT_EQ(parte<Label>(*form, "lblDetalhes").text(), "Transmitir: CONCLUÍDO. Ação feita com 2 CTes. Não feitos: 1");

    banco.execute("update CTRC set COD_IBGE_CIDADE_ENTREGA = '4106902' where CODIGO = 1");
    mostrados.clear();
    parte<Button>(*form, "btnTransmitir").click();
    EXPECT_EQ(sefaz.autorizados().size(), 3);
    EXPECT_EQ(mostrados.size(), 1) << "the others are on their way";

    for (const int numero : {4, 5}) novoCtrc(numero);
    parte<Memo>(*form, "edtIntervalo").setText("4, 5");
    TransactionGuard colega(banco.connection); // who edits the first
    banco.execute("update CTRC set OBS = 'FRÁGIL' where CODIGO = 4");
    parte<Button>(*form, "btnTransmitir").click();
    EXPECT_THAT(disse.last(), Contem("CTRC 4:\r\nOutro usuário está alterando"));
    EXPECT_EQ(sefaz.autorizados().size(), 4);
}

TEST_F(JanelasDoCTe, ABillHeldBackInAContingencyKeepsNoOtherWaiting)
{
    for (const int numero : {1, 2}) novoCtrc(numero);
    sefaz.falha = {{"*", Sefaz::ForaDoAr}};
    EXPECT_THROW(transmite(1), EBrDFeException);
    banco.execute("update PARAMETROS_CTRC set TIPO_EMISSAO = 'teSVCRS'");
    const auto form = dialogo("TfrmValidarCTe");
    parte<RadioGroup>(*form, "rdgTipo").setIndex(2);
    parte<Memo>(*form, "edtIntervalo").setText("1, 2");
    disse.clear();
    disse.answer(Message::Answer::No);
    parte<Button>(*form, "btnTransmitir").click();
    EXPECT_THAT(disse.texts(), testing::ElementsAre(Contem("Enviar assim mesmo?")));
    EXPECT_EQ(sefaz.autorizados(), QStringList{doCtrc(2, "CHAVE_ACESSO")});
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
    TestMail &correio = TestMail::server();
    correio.trust();
    correio.forget();
    banco.execute(
        "update PARAMETROS_CTRC set EMAIL_CTE_SMTP = :servidor, EMAIL_CTE_PORTA = :porta, EMAIL_CTE_USUARIO = 'maria', "
        "EMAIL_CTE_SENHA = :senha, EMAIL_CTE_EMAIL = 'cte@serraclara.example'",
        {{"servidor", correio.host}, {"porta", correio.smtps}, {"senha", Secret::encrypt(correio.password)}});
    banco.execute(
        "update CLIENTE set EMAIL_PARA_CTE = 'a@alvorada.example/b@alvorada.example' where NOMEFANTASIA = 'ALVORADA'");
    banco.execute("insert into TRANSPORTADORES (COD_TRANSPORTADOR, COD_FILIAL, RAZAO_SOCIAL, EMAIL) "
                  "values (5, 1, 'RAPIDO SERRANO', 'cte@serrano.example')");
    banco.execute("update CTRC set COD_REDESPACHO = 5, COD_FILIAL_REDESPACHO = 1 where CODIGO = 7");
    const auto form = dialogo("TfrmEnviar_XmlCte_por_Email_por_Intervalo");
    parte<Edit>(*form, "edtCnpjCliente").setText("11.222.333/0001-81");
    form->BtGravar.click();
    EXPECT_EQ(disse.last(), "Cliente não Encontrado");

    parte<Edit>(*form, "edtCnpjCliente").setText("90.720.002/0001-48");
    form->BtGravar.click();
    EXPECT_EQ(parte<Memo>(*form, "mmoListaEmails").text(),
              "CT-e: 7  -  a@alvorada.example;b@alvorada.example;compras@valeverde.example;"
              "cte@serrano.example\n"
              "O CT-e não foi autorizado CT-e: 9");
    EXPECT_EQ(disse.texts().filter("Do 7 ao 9: 2 CT-e").size(), 1);
    EXPECT_THAT(disse.last(), Contem("Não enviados: 9\r\n"));
    EXPECT_EQ(correio.received().size(), 1);

    banco.execute("update CTRC set COD_PAGADOR = '9074000400010701' where CODIGO = 7"); // neither sends nor gets it
    parte<Edit>(*form, "edtCnpjCliente").setText("90.740.004/0001-07");
    form->BtGravar.click();
    EXPECT_EQ(correio.received().size(), 2) << qPrintable(disse.last());

    transmite(9);
    banco.execute("update TRANSPORTADORES set EMAIL = 'cte@'"); // the other bills don't wait for his address
    banco.execute("update CLIENTE set EMAIL_PARA_CTE = 'NÃO TEM' where NOMEFANTASIA = 'VALE VERDE'"); // is none
    parte<Edit>(*form, "edtCnpjCliente").setText("90.720.002/0001-48");
    form->BtGravar.click();
    EXPECT_EQ(parte<Memo>(*form, "mmoListaEmails").text().toStdString(),
              "\"cte@\" não é um endereço de e-mail O e-mail não foi enviado a ninguém. CT-e: 7\n"
              "CT-e: 9  -  a@alvorada.example;b@alvorada.example");
    EXPECT_THAT(disse.last(), Contem("Não enviados: 7\r\n"));

    banco.execute("update CTRC set DATA_EMISSAO = DATA_EMISSAO - 1 where CODIGO = 8"); // the 7 was only received then
    parte<Edit>(*form, "edtCnpjCliente").clear();
    form->BtGravar.click();
    EXPECT_EQ(disse.texts().filter("Do 7 ao 9: 2 CT-e").size(), 4) << "yesterday's was mailed yesterday";
    parte<NumberEdit>(*form, "edtCtrcInicio").setValue(8);
    form->BtGravar.click();
    EXPECT_EQ(disse.texts().filter("Do 8 ao 9: 2 CT-e").size(), 1);

    parte<NumberEdit>(*form, "edtCtrcInicio").setValue(7);
    novoCtrc(10);
    form->BtGravar.click();
    EXPECT_EQ(disse.texts().filter("Do 7 ao 10: 3 CT-e").size(), 1) << "a colleague's, since the window was opened";
    const QString do9 = transmitido(doCtrc(9, "CHAVE_ACESSO"));
    const QByteArray inteiro = contentOf(do9);
    Paths::writeWhole(do9, "<outro/>"); // which stops it there
    form->BtGravar.click();
    form->BtGravar.click();
    EXPECT_EQ(disse.texts().filter("Do 9 ao 10: 2 CT-e").size(), 1) << "the customers of the 7 have theirs";
    Paths::writeWhole(do9, inteiro);
    form->BtGravar.click();
    EXPECT_THAT(disse.last(), Contem("Não enviados: 7, 10\r\n")) << "also what was refused before it stopped";
}

TEST_F(JanelasDoCTe, AVoidedRangeKeepsItsProtocol)
{
    const auto form = abre("TfrmInutilizarNumeracao");
    form->BtInserir.click();
    digita(*form, {{"CTRC_INICIAL", 10}, {"JUSTIFICATIVA", "NUMEROS PULADOS NA DIGITACAO"}});
    EXPECT_FALSE(form->BtGravarClick());
    EXPECT_EQ(disse.last(), "Informe o Número Final");
    digita(*form, {{"CTRC_FINAL", 20}});
    ASSERT_TRUE(form->BtGravarClick());
    parametros("NUMERO = 19, SERIE_CTRC = 'U'"); // as on paper; its CT-es have the series 1
    parte<Button>(*form, "btnTransmitir").click();
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("Os próximos CTRCs, do número 20 em diante"));
    parametros("NUMERO = 20");
    novoCtrc(15, {{"SERIE_CTRC", "U"}});
    parte<Button>(*form, "btnTransmitir").click();
    EXPECT_THAT(disse.last(), Contem("O número 15 é de um CTRC que ainda pode ser transmitido"));
    banco.execute("delete from CTRC");

    for (const int vizinho : {9, 21}) novoCtrc(vizinho, {{"SERIE_CTRC", "2"}});
    parte<Button>(*form, "btnTransmitir").click();
    EXPECT_EQ(disse.last(), "Os CTRC antes e depois desta numeração são da série 2");
    banco.execute("update CTRC set SERIE_CTRC = '3' where CODIGO = 21"); // then they may be of either

    modal.then<TfrmConfirmarExcluir>([](auto &janela) {
        janela.edtExcluir.setText("EXCLUIR");
        janela.BtGravar.click();
    });
    disse.answer(Message::Answer::Yes);
    parte<Button>(*form, "btnTransmitir").click();
    EXPECT_THAT(sefaz.envelope().toStdString(), HasSubstr("<nCTIni>10</nCTIni><nCTFin>20</nCTFin>"));
    const QString protocolo = banco.value("select PROTOCOLO from CTE_INUTILIZADOS").toString();
    EXPECT_EQ(disse.last(), "Processado com sucesso..\n\nProtocolo da receita federal:\n" + protocolo);

    parte<Button>(*form, "btnTransmitir").click(); // and thinks better of it
    EXPECT_EQ(banco.value("select PROTOCOLO from CTE_INUTILIZADOS").toString(), protocolo);
    EXPECT_FALSE(form->BtExcluirClick());
    EXPECT_EQ(disse.last(), "Depois de transmitido não pode ser alterado");
}

TEST_F(JanelasDoCTe, ADeniedNumberIsNeitherDeletedNorVoidedAndTheAccountantGetsItsFile)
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

    const auto inutiliza = abre("TfrmInutilizarNumeracao");
    inutiliza->BtInserir.click();
    digita(*inutiliza, {{"CTRC_INICIAL", 7}, {"CTRC_FINAL", 7}, {"JUSTIFICATIVA", "NUMERO PULADO NA DIGITACAO"}});
    ASSERT_TRUE(inutiliza->BtGravarClick());
    parte<Button>(*inutiliza, "btnTransmitir").click();
    EXPECT_THAT(disse.last(), Contem("O número 7 tem um CT-e na SEFAZ"));

    const auto exporta = dialogo("TfrmExporta_CTRC");
    exporta->setProperty("COD_CLIENTE", alvorada);
    arquivos.answer(banco.folder() + "contador.zip");
    exporta->BtGravar.click();
    EXPECT_THAT(noZip(banco.folder() + "contador.zip"), testing::Contains(doCtrc(7, "CHAVE_ACESSO") + "-cte.xml"));
}

TEST_F(JanelasDoCTe, TheTaxIsTakenOffThePeriodsBillsThatStand)
{
    novoCtrc(1, {{"COD_FILIAL", 2}, {"VALOR_ISENTO", {}}});
    novoCtrc(2, {{"CANCELADO", "T"}});
    novoCtrc(3, {{"DATA_EMISSAO", Clock::today().addDays(-1)}});
    const auto form = dialogo("TfrmAjustaCte");
    for (const char *data : {"edtInicio", "edtDatafim"}) parte<DateEdit>(*form, data).setDate(Clock::today());
    const auto isentos = [this] {
        return banco.value("select list(CODIGO) from CTRC where VALOR_ICMS + BASE_CALCULO + ALIQUOTA = 0 "
                           "and VALOR_ISENTO = 250").toString();
    };
    banco.execute("update CTRC set PROTOCOLO_TRANSMISSAO = '135'");
    form->BtGravar.click();
    EXPECT_THAT(disse.last(), Contem("Este período tem 1 CT-e já autorizado(s) com ICMS, no total de"));
    EXPECT_EQ(isentos(), "");
    banco.execute("update CTRC set PROTOCOLO_TRANSMISSAO = null");
    form->BtGravar.click();
    EXPECT_EQ(disse.last(), "Ajustado com sucesso\r\nCTRC: 1");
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
              "DATA_EMISSAO;CODIGO;CANCELADO;FILIAL;CHAVE_ACESSO;ERRO;\r\n" + hoje + ";2;;1;'" + perdido +
                  ";NÃO TEM XML;\r\n" + hoje + ";3;;1;';NÃO FOI TRASMITIDO;\r\n");

    QFile::remove(zip);
    parte<CheckBox>(*form, "chkGerar").setChecked(true);
    arquivos.answer(zip);
    sefaz.falha["ConsultaProtocolo"] = Sefaz::ForaDoAr;
    form->BtGravar.click();
    EXPECT_EQ(noZip(zip), (QStringList{semPdf + "-cte.xml", semPdf + "-cte.pdf"}));
    EXPECT_THAT(QString::fromUtf8(contentOf(banco.folder() + "contador.csv")), Contem("NÃO TEM XML: "));
    QFile::remove(zip);
    arquivos.answer(zip);
    sefaz.normalizar();
    {
        TransactionGuard colega(banco.connection); // who has it open
        banco.execute("update CTRC set OBS = 'FRÁGIL' where CODIGO = 2");
        form->BtGravar.click();
        EXPECT_EQ(noZip(zip), (QStringList{semPdf + "-cte.xml", semPdf + "-cte.pdf"}));
        EXPECT_THAT(QString::fromUtf8(contentOf(banco.folder() + "contador.csv")),
                    Contem("NÃO TEM XML: Outro usuário"));
        QFile::remove(zip);
    }
    parte<Memo>(*form, "edtIntervalo").setText("2, 99");
    form->BtGravar.click();
    EXPECT_EQ(noZip(zip), (QStringList{perdido + "-cte.xml", perdido + "-cte.pdf"}));
    EXPECT_EQ(parte<Label>(*form, "lblInf").text(), "Finalizado com sucesso. CTRCs exportados: 1");
}

TEST_F(JanelasDoCTe, TheAccountantsFilesTellWhichCTeIsCancelledOrCorrected)
{
    for (const int numero : {1, 2, 3}) novoCtrc(numero), transmite(numero);
    const QString cancelado = transmitido(doCtrc(1, "CHAVE_ACESSO"), "pdf"),
                  valido = transmitido(doCtrc(2, "CHAVE_ACESSO"), "pdf");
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
    novaCarta(1, 3, {{"CIDADE_ENTREGA", "CURITIBA", "PINHAIS"}});
    TDMCTE().CTe_CartaCorrecaoEletronica(3, 1, 1, 1);
    QFile::remove(valido);
    const auto form = dialogo("TfrmExporta_CTRC");
    form->setProperty("COD_CLIENTE", alvorada);
    arquivos.answer(banco.folder() + "contador.zip");
    form->BtGravar.click();
    EXPECT_THAT(protocolo(valido), HasSubstr("PROTOCOLO DE AUTORIZAÇÃO DE USO"));
    const QStringList arquivados = noZip(banco.folder() + "contador.zip");
    EXPECT_EQ(arquivados.filter("procEventoCTe"),
              (QStringList{"110111" + doCtrc(1, "CHAVE_ACESSO") + "01-procEventoCTe.xml",
                           "110110" + doCtrc(3, "CHAVE_ACESSO") + "01-procEventoCTe.xml"}));

    const QString corrigido = transmitido(doCtrc(3, "CHAVE_ACESSO"), "pdf"); // here, and then at another station
    Paths::writeWhole(corrigido, "%PDF of before %%EOF");
    QDir(Paths::real("cte/CCe")).removeRecursively();
    parte<CheckBox>(*form, "chkGerar").setChecked(true);
    arquivos.answer(banco.folder() + "gerado.zip");
    form->BtGravar.click();
    EXPECT_THAT(protocolo(corrigido), HasSubstr("CORRIGIDO"));
    EXPECT_EQ(noZip(banco.folder() + "gerado.zip"), arquivados);

    novoCtrc(4, {{"TIPO_CTRC", "SUBSTITUIÇÃO"}, {"ANULAR_COD", 2}, {"PROTOCOLO_TRANSMISSAO", "135"}});
    for (const char *agora : {"it says now who took its place", "and no longer, once that one is cancelled"}) {
        Paths::writeWhole(valido, "%PDF of before %%EOF");
        QFile::remove(banco.folder() + "cliente.zip");
        arquivos.answer(banco.folder() + "cliente.zip");
        form->BtGravar.click();
        EXPECT_FALSE(contentOf(valido).contains("of before")) << agora;
        banco.execute("update CTRC set CANCELADO = 'T', PROTOCOLO_CANCELAMENTO = '136' where CODIGO = 4");
    }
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
              (QStringList{"1 000000001", "3 000000002"})) << disse.last().toStdString();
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
    EXPECT_EQ(disse.texts(), QStringList{"3 Consultas Realizadas e não tem mais Documentos."});
    form->BtInserirClick();
    EXPECT_THAT(sefaz.envelope().toStdString(), HasSubstr("<ultNSU>000000000000005<"));
    EXPECT_EQ(disse.last(), "1 Consultas Realizadas e não tem mais Documentos.");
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
