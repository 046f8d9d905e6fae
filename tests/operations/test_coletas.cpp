// Collections: their customer, number, destinations, status and printed order.
#include "../app/programa.h"

#include "app/forms/ModeloPesquisa.h"
#include "app/forms/OutraTela.h"
#include "base/clock.h"
#include "customers/ResumoColeta.h"
#include "operations/collections/CadColeta.h"
#include "operations/collections/CadColetaNova.h"
#include "operations/collections/ColetaDestinos.h"
#include "operations/collections/OrdemDeColeta.h"

#include <QScopedValueRollback>
#include <QTest>

namespace {

using Answer = Message::Answer;
using testing::ElementsAre;
using testing::IsEmpty;

const QString alvorada = "90720002000148", bloqueada = "11222333000181";

struct Coletas : Programa
{
    Coletas()
    {
        for (const char *sql :
             {"insert into STATUS_CLIENTE (COD_STATUS, DESCRICAO, PERMITE_COLETA) values (91, 'EM DIA', 'T')",
              "insert into STATUS_CLIENTE (COD_STATUS, DESCRICAO, PERMITE_COLETA) values (92, 'DEVEDOR', 'F')",
              "insert into COLETA_STATUS (COD_STATUS_COLETA, DESCRICAO, COR) values (90, 'NA RUA', 'clRed')",
              "insert into ROTA (COD_ROTA, DESCRICAO, COD_FILIAL_ORIGEM) values (1, 'CAMPINAS - CURITIBA', 1)",
              "insert into FILIAL (COD_FILIAL, CNPJ, APELIDO) values (2, '90720002000229', 'OUTRA')",
              "insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL, COD_STATUS, CONTATO_TRANSPORTE, "
              "ENDERECO_ENTREGA_LOGRADOURO, ENDERECO_ENTREGA_COD_UF, ENDERECO_ENTREGA_CIDADE_IBGE, "
              "ABRE, INICIO_ALMOCO, FIM_ALMOCO, FECHA) "
              "select 'A', '90720002000148', 'TECELAGEM ALVORADA', 91, 'HELENA', 'RUA UM', COD_UF, "
              "'3509502', '08:00', '12:00', '13:00', '18:00' from UF where DESCRICAO = 'SP'",
              "insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL, COD_STATUS, CONTATO_TRANSPORTE) "
              "values ('B', '11222333000181', 'BLOQUEADA', 92, 'BRUNO')",
              "update PARAMETROS_COLETA set NUMERO = 10, "
              "MODELO_IMPRESSAO_COLETA = 'Impressao Pré Impresso - Quorvel'",
              "update IMPRESSORAS set TIPO = 'TXT', PORTA = 'Coleta.txt'"})
            banco.execute(sql);
    }
    void coleta(int numero, int filial = 1, int dias = -1)
    {
        banco.execute("insert into COLETAS (COD_COLETA, COD_FILIAL, COD_CLIENTE, COD_STATUS_COLETA, DATA, SOLICITANTE) "
                      "values (:numero, :filial, 'A', 1, :data, 'ANA')",
                      {{"numero", numero}, {"filial", filial}, {"data", Clock::today().addDays(dias)}});
    }
    static void documento(TfrmComCliente &tela, const QString &digitado)
    {
        tela.edtCnpj.setText(digitado);
        tela.edtCnpjExit();
    }
    static void nova(TfrmColeta &tela)
    {
        tela.BtInserir.click();
        documento(tela, alvorada);
    }
    static void destino(TfrmCadColetaNova &tela)
    {
        ModalScript modal;
        modal.then<TfrmColetaDestinos>([](TfrmColetaDestinos &janela) {
            documento(janela, alvorada);
            janela.edtChaveNfe.setValue("3526 1290 7200 0200 0148 5500 1000 0004 5610 0000 0017");
            janela.edtChaveNfeExit();
            janela.edtPeso.setValue("1200");
            janela.BtGravar.click();
        });
        tela.btnDestinatariosIncluirClick();
    }
    QStringList folha() { return linhasDoArquivo(Paths::real("Coleta.txt")); }
};

TEST_F(Coletas, IsSavedUnderTheCountersNumberAndPrinted)
{
    TfrmCadColetaNova tela;
    nova(tela);
    EXPECT_EQ(tela.edtCodigo.number(), 11);
    banco.execute("update PARAMETROS_COLETA set NUMERO = 11"); // a colleague was quicker
    coleta(11, 1, 0);
    ModalScript modal;
    modal.then<TfrmResumoColeta>([](auto &resumo) {
        EXPECT_EQ(resumo.lblNumColeta.text(), "12");
        resumo.BtGravar.click();
    });
    ASSERT_TRUE(tela.BtGravarClick());

    EXPECT_THAT(disse.texts(), IsEmpty());
    EXPECT_EQ(valorAqui("select SOLICITANTE || ENDERECO_ENTREGA_LOGRADOURO || ENDERECO_ENTREGA_UF from COLETAS "
                        "where COD_COLETA = 12"),
              "HELENARUA UMSP");
    EXPECT_EQ(valorAqui("select NUMERO || ' ' || ULTIMA_IMPRESSA from PARAMETROS_COLETA"), "12 12");
    EXPECT_EQ(valorAqui("select COD_CLIENTE from CLIENTE where ULTIMA_MOVIMENTACAO is not null"), "A");
    EXPECT_TRUE(folha().value(2).endsWith("000.012"));
}

TEST_F(Coletas, GoesToTheAddressThatItsCustomerHasNowAndToNobodyWhoWasBlockedMeanwhile)
{
    TfrmCadColetaNova tela;
    banco.execute("update CLIENTE set ENDERECO_ENTREGA_LOGRADOURO = 'RUA NOVA' where COD_CLIENTE = 'A'");
    nova(tela);
    EXPECT_EQ(tela.edtLogradouro.text(), "RUA NOVA");
    tela.BtCancelar.click();

    banco.execute("update CLIENTE set COD_STATUS = 92 where COD_CLIENTE = 'A'");
    tela.BtInserir.click();
    ModalScript modal;
    modal.then<TfrmModeloPesquisa>([](TfrmModeloPesquisa &pesquisa) {
        pesquisa.TbPrincipal.locate("COD_CLIENTE", "A");
        pesquisa.accept();
    });
    tela.btnPesquisaCliente.click();
    EXPECT_TRUE(tela.edtRazaoSocial.isEmpty());
}

TEST_F(Coletas, IsSavedWhileAColleagueHasItsCustomer)
{
    TfrmCadColetaNova tela;
    nova(tela);
    const TransactionGuard colega(banco.connection);
    banco.execute("update CLIENTE set TELEFONE1 = '1' where COD_CLIENTE = 'A'");
    const ModalScript modal;
    EXPECT_TRUE(tela.BtGravarClick()) << qPrintable(disse.last());
}

TEST_F(Coletas, ARefusedSaveIsNotAnnouncedAndTheNextTryTakesAnotherNumber)
{
    coleta(11); // the counter is behind
    TfrmCadColetaNova tela;
    nova(tela);
    ModalScript modal;
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_EQ(disse.last(), "Código já cadastrado");
    EXPECT_THAT(modal.opened(), IsEmpty());
    EXPECT_EQ(valorAqui("select count(ULTIMA_MOVIMENTACAO) from CLIENTE"), "0");
    EXPECT_TRUE(tela.BtGravarClick());
    EXPECT_EQ(tela.edtCodigo.number(), 12);
}

TEST_F(Coletas, DestinationsStandAndFallWithTheirCollection)
{
    TfrmCadColetaNova tela;
    nova(tela);
    destino(tela);
    tela.BtCancelar.click();
    EXPECT_EQ(valorAqui("select (select count(*) from COLETAS) + count(*) from COLETAS_DESTINOS"), "0");

    nova(tela);
    destino(tela);
    destino(tela);
    banco.execute("update PARAMETROS_COLETA set NUMERO = NUMERO + 1"); // the counter is not held meanwhile
    EXPECT_EQ(tela.edtTotalPeso.text(), "2.400");
    EXPECT_EQ(tela.edtTotalDestinos.text(), "1");
    tela.btnDestinatariosExcluirClick(); // "Não"
    disse.answer(Answer::Yes);
    tela.btnDestinatariosExcluirClick();
    ModalScript modal;
    ASSERT_TRUE(tela.BtGravarClick());
    EXPECT_EQ(
        valorAqui("select list(COD_COLETA || ' ' || COD_CLIENTE_DESTINO || ' ' || NOTA_NUMERO || ' ' || NOTA_SERIE) "
                  "from COLETAS_DESTINOS"),
        "12 A 000000456 001");
    EXPECT_EQ(tela.grdPesquisa.model().index(0, 4).data().toString(), "TECELAGEM ALVORADA");
    ImprimeColeta(12, 1); // the driver reads how much he fetches, and for whom
    EXPECT_EQ(folha()[21].simplified(), "1200 TECELAGEM ALVORADA");

    disse.answer(Answer::Yes);
    EXPECT_FALSE(tela.BtExcluirClick());
    EXPECT_THAT(disse.last(), Contem("Não é possível excluir este registro"));
}

TEST_F(Coletas, WhatTheOlderWindowKeepsIsSeenInTheOtherUntilItGetsDestinations)
{
    coleta(5);
    banco.execute("update COLETAS set DESTINATARIO = 'LOJA', PESO = 40, VOLUME = 3");
    TfrmCadColetaNova tela;
    tela.BtEditar.click();
    EXPECT_EQ(tela.edtTotalPeso.text() + tela.edtTotalVolumes.text(), "403");
    tela.btnEditar2.click();
    destino(tela);
    ASSERT_TRUE(tela.BtGravarClick());
    EXPECT_EQ(tela.edtTotalPeso.text() + tela.edtTotalVolumes.text(), "1.2003");
    ImprimeColeta(5, 1);
    EXPECT_EQ(folha()[21].simplified(), "3 1200 TECELAGEM ALVORADA");
}

TEST_F(Coletas, ADestinationTakesTheNextCodeWhenAColleagueHasNotSavedHisYet)
{
    coleta(5);
    TransactionGuard colega(banco.connection);
    banco.execute("insert into COLETAS_DESTINOS (COD_COLETAS_DESTINO, COD_COLETA, COD_FILIAL) values (1, 5, 1)");
    TfrmCadColetaNova tela;
    nova(tela);
    destino(tela);
    EXPECT_THAT(disse.texts(), IsEmpty());
    EXPECT_EQ(tela.qryColetaDestinos.integer("COD_COLETAS_DESTINO"), 2);
}

TEST_F(Coletas, OneForTomorrowIsNotRefusedForItsOwnDateOnceItHasADestination)
{
    TfrmCadColetaNova tela;
    nova(tela);
    tela.edtData.setDate(Clock::today().addDays(1));
    destino(tela);
    ModalScript modal;
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_TRUE(disse.last().startsWith("Com esta coleta, as novas só poderão ser lançadas de "));
    disse.answer(Answer::Yes);
    ASSERT_TRUE(tela.BtGravarClick());

    nova(tela); // but now there is a later one than today's, and no number is spent on the next
    tela.btnDestinatariosIncluirClick();
    EXPECT_TRUE(disse.last().startsWith("A data da coleta não pode ser menor"));
    EXPECT_EQ(valorAqui("select NUMERO from PARAMETROS_COLETA"), "11");
}

TEST_F(Coletas, WhoPutsTheLastOneOffIsToldThatItClosesTheDaysBefore)
{
    coleta(5);
    TfrmCadColetaNova tela;
    tela.BtEditar.click();
    const auto adia = [&](int dias) {
        tela.btnEditar2.click();
        tela.edtData.setDate(Clock::today().addDays(dias));
        disse.clear();
        disse.answer(Answer::Yes);
        EXPECT_TRUE(tela.BtGravarClick());
        return disse.texts().size();
    };
    EXPECT_EQ(adia(7), 1);
    EXPECT_EQ(adia(7), 0);
    coleta(6, 2, 9); // those days are closed already
    EXPECT_EQ(adia(8), 0);
}

TEST_F(Coletas, ADocumentThatWillNotDoChoosesNobody)
{
    const std::pair<QString, QString> casos[] = {
        {"9072000200014", "Número de dígitos inválido"},
        {"90.720.002/0001-49", "CNPJ inválido"},
        {bloqueada, "O status atual deste cliente não permite\r\nlançamentos de coletas de mercadoria"},
        {"529.982.247-25", ""}}; // unknown, and his registration is given up
    TfrmCadColetaNova tela;
    tela.BtInserir.click();
    ModalScript modal;
    for (const auto &[digitado, aviso] : casos) {
        disse.clear();
        documento(tela, digitado);
        EXPECT_EQ(disse.last(), aviso);
        EXPECT_FALSE(tela.qrCliente.hasRow());
    }
    EXPECT_THAT(modal.opened(), ElementsAre("TfrmCadCliente"));
    for (const QString &digitado : {alvorada, QString()}) documento(tela, digitado);
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_EQ(disse.last(), "É necessário informar o cliente para cadastrar uma coleta");
}

TEST_F(Coletas, WhoTypedANameForTheDocumentGetsToTheSearchBesideIt)
{
    TfrmCadColetaNova tela;
    tela.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&tela));
    tela.BtInserir.click();
    tela.edtCnpj.setFocus();
    QTest::keyClicks(&tela.edtCnpj, "ALVORADA");
    tela.btnPesquisaCliente.setFocus();
    QCoreApplication::processEvents(); // a hand takes its time between press and release
    EXPECT_THAT(disse.texts(), IsEmpty());
    tela.edtCnpj.setFocus();
    tela.edtSolicitante.setFocus();
    QCoreApplication::processEvents();
    EXPECT_THAT(disse.last(), Contem("procure com o botão ao lado"));
}

TEST_F(Coletas, ASecondOneOnTheSameDayIsAskedAboutOnce)
{
    coleta(5, 1, 0);
    TfrmCadColetaNova tela;
    ModalScript modal;
    nova(tela);
    EXPECT_FALSE(tela.Editando());

    modal.then<TfrmResumoColeta>([](auto &resumo) { resumo.BtGravar.click(); });
    nova(tela);
    tela.edtCnpjExit();
    EXPECT_TRUE(tela.Editando());
    EXPECT_EQ(modal.opened().size(), 2);
    tela.TFrModeloCadastro::BtCancelarClick();

    modal.then<TfrmModeloPesquisa>([](auto &pesquisa) {
        pesquisa.TbPrincipal.locate("COD_CLIENTE", "A");
        pesquisa.BtGravar.click();
    });
    tela.BtInserir.click();
    tela.PesquisaCliente();
    EXPECT_EQ(modal.opened().last(), "TfrmModeloPesquisa") << "who is looked for is known to be meant";
}

TEST_F(Coletas, WithTheCustomerGoesHisAddressAndACallerWhereNobodyWasTyped)
{
    banco.execute("update CLIENTE set COD_STATUS = 91, ENDERECO_ENTREGA_LOGRADOURO = 'RUA DO BRUNO' "
                  "where COD_CLIENTE = 'B'");
    TfrmCadColetaNova tela;
    nova(tela);
    EXPECT_EQ(tela.edtSolicitante.text() + " " + tela.edtLogradouro.text(), "HELENA RUA UM");
    tela.edtSolicitante.setValue("PORTARIA");
    documento(tela, bloqueada);
    EXPECT_EQ(tela.edtSolicitante.text() + " " + tela.edtLogradouro.text(), "PORTARIA RUA DO BRUNO");
    ModalScript modal;
    modal.then<TfrmModeloPesquisa>([](auto &janela) {
        janela.TbPrincipal.locate("COD_CLIENTE", "A");
        janela.BtGravar.click();
    });
    tela.PesquisaCliente();
    EXPECT_EQ(tela.edtSolicitante.text() + " " + tela.edtLogradouro.text(), "HELENA RUA UM");
    tela.PesquisaCliente(); // and gives up
    EXPECT_FALSE(tela.qrCliente.hasRow());
}

TEST_F(Coletas, AKeyBringsItsIssuerWhereNobodyWasChosenButNotTheCustomerHimself)
{
    banco.execute("update CLIENTE set COD_STATUS = 91 where COD_CLIENTE = 'B'");
    const auto chave = [&](const QString &cnpj, const QString &antes = {}) {
        TfrmColetaDestinos tela(1, 1, alvorada);
        tela.BtInserir.click();
        documento(tela, antes);
        tela.edtChaveNfe.setValue("NFe3526.12" + cnpj + "550010000004561000000017");
        tela.edtChaveNfeExit();
        EXPECT_EQ(tela.edtNumeroNota.text(), "000000456");
        return tela.edtRazaoSocial.text();
    };
    EXPECT_EQ(chave(bloqueada), "BLOQUEADA") << "his goods go back to him";
    EXPECT_EQ(chave(alvorada), "") << "who sends his own goods doesn't get them";
    EXPECT_EQ(chave(bloqueada, alvorada), "TECELAGEM ALVORADA") << "he was typed";
}

TEST_F(Coletas, OnlyTheSearchChangesTheCustomerOfAStoredOne)
{
    coleta(5);
    TfrmCadColetaNova tela;
    tela.BtEditar.click();
    tela.btnEditar2.click();
    const int recusas = Control::refusals();
    documento(tela, bloqueada);
    EXPECT_GT(Control::refusals(), recusas) << "a save that was pressed waits, or it would keep the former one";
    EXPECT_EQ(tela.qrCliente.string("COD_CLIENTE"), "A");
    EXPECT_EQ(disse.last(), "Para trocar o cliente de uma coleta já gravada, use a pesquisa.");

    ModalScript modal;
    const auto pesquisa = [&] {
        modal.then<TfrmModeloPesquisa>([](auto &janela) {
            janela.TbPrincipal.locate("COD_CLIENTE", "B");
            janela.BtGravar.click();
        });
        tela.PesquisaCliente();
    };
    pesquisa();
    EXPECT_EQ(disse.last(),
              "A situação atual deste cliente não permite realizar coletas.\r\nSua situação atual é DEVEDOR.");
    EXPECT_FALSE(tela.BtGravarClick());

    banco.execute("update CLIENTE set COD_STATUS = 91, INSCRICAO = '123' where COD_CLIENTE = 'B'");
    tela.qrCliente.reopen();
    pesquisa();
    EXPECT_TRUE(disse.last().startsWith("Deve ser informado o regime de tributação"));
    ASSERT_TRUE(tela.BtGravarClick());
    EXPECT_EQ(valorAqui("select COD_CLIENTE || SOLICITANTE || COD_USUARIO from COLETAS"), "BBRUNO201");
    EXPECT_THAT(auditoria(), ElementsAre("UPDATE COLETAS 5 ALTEROU A COLETA Nº 5 REFERENTE AO CLIENTE B BLOQUEADA"));
    tela.btnEditar2.click();
    tela.BtCancelar.click();
    EXPECT_EQ(tela.edtRazaoSocial.text(), "BLOQUEADA");
}

TEST_F(Coletas, TheOlderWindowAsksWhatTheParametersRequire)
{
    coleta(5, 2, 0);
    TfrmCadColeta tela;
    nova(tela);
    tela.edtData.setDate(Clock::today().addDays(-1));
    const std::tuple<const char *, const char *, QVariant> passos[] = {
        {"Informe a rota", "COD_ROTA", 1},
        {"Informe o destinatário", "DESTINATARIO", "loja"},
        {"Informe o peso", "PESO", 10},
        {"Informe o volume", "VOLUME", 2},
        {"A data da coleta não pode ser menor", "DATA", Clock::today()}};
    ModalScript modal;
    for (const auto &[aviso, coluna, resposta] : passos) {
        EXPECT_FALSE(tela.BtGravarClick());
        EXPECT_TRUE(disse.last().startsWith(aviso)) << disse.last().toStdString();
        digita(tela, {{coluna, resposta}});
    }
    EXPECT_TRUE(tela.BtGravarClick());
    EXPECT_EQ(tela.edtCodigo.number(), 11);
}

TEST_F(Coletas, TheOlderWindowOpensOnACustomerWhoMayHaveCollections)
{
    for (const auto &[cliente, nome, rua] : {std::tuple{"A", "TECELAGEM ALVORADA", "RUA UM"}, {"B", "", ""}}) {
        ModalScript modal;
        modal.then<TfrmCadColeta>([&](auto &tela) {
            EXPECT_EQ(tela.edtRazaoSocial.text(), nome);
            EXPECT_EQ(tela.edtLogradouro.text(), rua);
            tela.BtCancelar.click();
        });
        NovoRegistro("TfrmCadColeta", [&](TFrModeloCadastro &tela) {
            tela.setProperty("Consulta", true);
            tela.TbPrincipal.set("COD_CLIENTE", cliente);
        });
    }
    EXPECT_EQ(disse.texts().size(), 1);
    EXPECT_THAT(disse.last(), Contem("O status atual deste cliente não permite"));
}

TEST_F(Coletas, ManyGetOneStatusAndTheListFindsThem)
{
    for (const int numero : {120, 121, 123}) coleta(numero);
    coleta(122, 2);
    const auto janela = dialogo("TfrmAlterarStatusColeta");
    parte<Edit>(*janela, "edtColeta").setValue(120);
    for (int vez = 0; vez < 3; ++vez) parte<Button>(*janela, "btnAddColeta").click();
    janela->BtGravar.click();
    parte<LookupBox>(*janela, "edtStatus").setValue(90);
    {
        TransactionGuard colega(banco.connection);
        banco.execute("update COLETAS set SOLICITANTE = 'ANA' where COD_COLETA = 121");
        janela->BtGravar.click();
    }
    janela->BtGravar.click();
    EXPECT_THAT(disse.texts(), ElementsAre("Coleta não encontrada", "Informe o status para alterar as coletas",
                                           Contem("Verifique a coleta 121\r\n"), "Coletas alteradas com sucesso"));

    TfrmCadColetaNova tela;
    tela.edtFiltro.setValue(90);
    EXPECT_EQ(tela.TbPrincipal.countRows(), 2);
    EXPECT_EQ(tela.grdPesquisa.model().index(0, 0).data(Qt::ForegroundRole).value<QColor>(), QColor(Qt::red));
    tela.edtFiltro.clear();
    EXPECT_EQ(tela.TbPrincipal.countRows(), 3);
}

TEST_F(Coletas, WhoGivesUpAFurtherDestinationIsLedToTheSave)
{
    TfrmCadColetaNova tela;
    tela.show();
    nova(tela);
    const ModalScript desiste;
    tela.btnDestinatariosIncluir.setFocus();
    QTest::keyClick(&tela.btnDestinatariosIncluir, Qt::Key_Return);
    EXPECT_EQ(desiste.opened(), QStringList("TfrmColetaDestinos"));
    EXPECT_EQ(tela.focusWidget(), &tela.BtGravar);
}

TEST_F(Coletas, ANewOneOutlivesARegisterThatIsSavedMeanwhile)
{
    TfrmCadColetaNova tela;
    tela.edtFiltro.showList(); // a list that is shown is read again after a commit
    nova(tela);
    ModalScript modal;
    modal.then<TFrModeloCadastro>([](TFrModeloCadastro &status) {
        digita(status, {{"DESCRICAO", "ADIADA"}});
        status.BtGravar.click();
    });
    ASSERT_TRUE(NovoRegistro("TfrmCadColetaStatus"));
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    EXPECT_EQ(tela.TbPrincipal.state(), DataState::Insert);
}

TEST_F(Coletas, ARenamedStatusKeepsItsColour)
{
    const auto tela = abre("TfrmCadColetaStatus");
    tela->Localiza("COD_STATUS_COLETA", 90);
    tela->btnEditar2Click();
    digita(*tela, {{"DESCRICAO", "a caminho"}});
    ASSERT_TRUE(tela->BtGravarClick());
    EXPECT_EQ(valorAqui("select DESCRICAO || COR from COLETA_STATUS where COD_STATUS_COLETA = 90"), "A CAMINHOclRed");
}

TEST_F(Coletas, TheOrderFallsIntoTheBoxesOfTheForm)
{
    coleta(42); // without a CFOP
    banco.execute("update COLETAS set PRONTO = 'T', PESO = 12.5, OBS = :obs", {{"obs", "PORTÃO 2\r\nTOCAR"}});
    banco.execute("update PARAMETROS_COLETA set MARGEM_TOPO = 1, MARGEM_ESQUERDA = 2");
    ImprimeColeta(42, 1);
    const QStringList linhas = folha(); // the top margin is line 0
    ASSERT_EQ(linhas.size(), 37);
    EXPECT_EQ(linhas[3], "\x0e" + QString(19, u' ') + "000.042");
    EXPECT_EQ(linhas[15].indexOf("TECELAGEM"), 12);
    EXPECT_EQ(linhas[16].mid(79), "90.720.002/0001-48");
    EXPECT_EQ(linhas[22].mid(14, 9), "12,5     ");
    EXPECT_EQ(linhas[28], (QString(17, u' ') + "ABRE 08:00 DE 12:00 AS 13:00 FECHA 18:00").leftJustified(100)
                              + " MERCADORIA PRONTA");
    EXPECT_EQ(linhas[29], "    PORTAO 2 TOCAR");

    banco.execute("update COLETAS set ENDERECO_ENTREGA_NUMERO = '9', COD_CFOP = 5353"); // at his supplier's
    ImprimeColeta(42, 1);
    EXPECT_EQ(folha()[10].trimmed(), "Prestacao de servico de transporte"); // all of it would go on in the next line
}

TEST_F(Coletas, TheStoredReportIsToldWhichCollection)
{
    banco.execute("update PARAMETROS_COLETA set MODELO_IMPRESSAO_COLETA = 'Impressão Pré Impresso - Ostavira'");
    QString pedido;
    const QScopedValueRollback espia(
        TelasDoSistema().relatorioModelo, {[&](const QString &nome, const Impressao &how) {
            pedido = how.nome + ", " + nome
                     + valorAqui("select ' ' || INTEIRO_1 || ' ' || INTEIRO_2 from PARAMETRO_RELATORIO");
        }});
    ImprimeColeta(42, 2);
    EXPECT_EQ(pedido, "Ordem de Coleta 42, COLETA_MERCADORIA 42 2");
}

TEST_F(Coletas, ARangeNamesItsGapAndCountsOnlyWhatWasPrinted)
{
    for (const int numero : {100, 101, 103, 105}) coleta(numero);
    coleta(102, 2);
    banco.execute("update PARAMETROS_COLETA set NUMERO = 105, ULTIMA_IMPRESSA = 100");
    const auto janela = dialogo("TfrmImpressaoColeta");
    const auto imprime = [&](const char *porta) {
        banco.execute("update IMPRESSORAS set PORTA = :porta", {{"porta", porta}});
        disse.answer(Answer::Yes);
        janela->BtGravarClick();
        return parte<Label>(*janela, "lblInf").text()
               + valorAqui("select ', ' || ULTIMA_IMPRESSA from PARAMETROS_COLETA");
    };
    EXPECT_EQ(imprime(""), "Total Impresso 0 de 4, 100");
    EXPECT_THROW(imprime("ausente\\Coleta.txt"), std::runtime_error);
    EXPECT_EQ(imprime("Coleta.txt"), "Total Impresso 4 de 4, 105");
    EXPECT_EQ(disse.last(), "A coleta número 104 não existe.\r\nDeseja continuar com o processo de impressão?");
    const auto folhas = ElementsAre(Contem("100"), Contem("101"), Contem("103"), Contem("105"));
    EXPECT_THAT(folha().filter("000.10"), folhas);
    EXPECT_EQ(imprime("Coleta.txt"), "Total Impresso 4 de 4, 105");
    EXPECT_THAT(folha().filter("000.10"), folhas) << "the second print replaces the first";
}

} // namespace
