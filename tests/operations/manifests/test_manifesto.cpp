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

TEST_F(Manifesto, AFullLoadFetchedInAnotherStateIsNotDeclaredFromTheRoutesUnasked)
{
    const QVariantMap doRio{{"CIDADE_COLETA", "RIO DE JANEIRO"}, {"COD_IBGE_CIDADE_COLETA", "3304557"},
                            {"UF_COLETA", "RJ"}, {"COD_CFOP", 6932}};
    comCteAutorizado(doRio);
    novoCtrc(6, doRio); // for another customer
    transmite(6);
    carrega(6);
    tela.btnTransmitirClick();
    EXPECT_THAT(disse.last(), Contem("O CTRC 5 é coletado em RJ, e pela rota este MDFe começa em SP."));
    EXPECT_EQ(doManifesto(1, "CHAVE_ACESSO"), "");
    insere("DESTINO", {{"COD_DESTINO", 9}, {"APELIDO", "RIO"}, {"CIDADE", "RIO DE JANEIRO"},
                       {"COD_IBGE_CIDADE", "3304557"}, {"COD_UF", 33}, {"COD_FILIAL", 1}});
    insere("ROTA", {{"COD_ROTA", 9}, {"COD_ORIGEM", 9}, {"COD_DESTINO", 2}, {"COD_FILIAL_ORIGEM", 1},
                    {"DESCRICAO", "RIO - CURITIBA"}});
    banco.execute("update CTRC set COD_ROTA = 9 where CODIGO in (5, 6)");
    disse.clear();
    tela.btnTransmitirClick();
    EXPECT_THAT(disse.last(), Contem("é coletado em RJ")) << "nor when there is a route from there";

    banco.execute("insert into MANIFESTO (COD_MANIFESTO, COD_FILIAL_CADASTRO, MODELO, PROTOCOLO_CANCELAMENTO) "
                  "values (1, 2, 58, '3')");
    banco.execute("insert into MANIFESTO_CTE select 1, 2, 58, CHAVE_ACESSO from CTRC where CODIGO in (5, 6)");
    disse.clear();
    tela.btnTransmitirClick();
    EXPECT_THAT(disse.last(), Contem("é coletado em RJ")) << "a cancelled one has brought nothing here";
    banco.execute("update MANIFESTO set PROTOCOLO_CANCELAMENTO = null where COD_FILIAL_CADASTRO = 2");
    disse.clear();
    sefaz.falha = {{"*", Sefaz::Perdida}};
    EXPECT_ANY_THROW(tela.btnTransmitirClick());
    sefaz.normalizar();
    banco.execute("update MANIFESTO set PROTOCOLO_CANCELAMENTO = '3' where COD_FILIAL_CADASTRO = 2");
    tela.btnTransmitirClick();
    EXPECT_NE(doManifesto(1, "PROTOCOLO_TRANSMISSAO"), "") << qPrintable(disse.last());
    EXPECT_THAT(disse.texts().filter("é coletado em RJ"), testing::IsEmpty()) << "not of what is on its way already";
}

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

TEST_F(Manifesto, WhoeverMeansTheBillOfAnotherBranchIsToldHowItsGoodsGoOn)
{
    novoCtrc(7, {{"COD_FILIAL", 2}});
    novoCtrc(1, {{"COD_FILIAL", 2}});
    banco.execute("update CTRC set DATA_ENTREGA = current_date where CODIGO = 1 and COD_FILIAL = 1");
    novo();
    for (const auto &[numero, resposta] : {std::pair(7, "CTe não encontrado\r\n\r\n"), {1, "assim mesmo?\r\n\r\n"}}) {
        carrega(numero);
        EXPECT_THAT(disse.last(), Contem(resposta + QString("Há um por entregar com este número em: CURITIBA")));
    }
}

TEST_F(Manifesto, TheSecondLotOfANotaHasALabelThatLeadsToItsBill)
{
    banco.execute("update NOTAS_FISCAIS_CTRC set NUM_NOTA = '4567' where COD_CTRC = 1");
    banco.execute("insert into RECEBE_MERCADORIAS (COD_CTRC, COD_FILIAL, NF, DATA_CHEGADA) values (7, 1, 4567, :hoje)",
                  {{"hoje", Clock::today()}});
    novo();
    const QString noOutro = "chegou com a nota 4567, que está no CTRC 1, para ";
    carrega(7);
    EXPECT_THAT(disse.last(), Contem(noOutro)) << "the bill that it had begun was deleted";
    novoCtrc(7, {{"COD_CLIENTE_ORIGEM", {}}});
    banco.execute("update CTRC set TIPO_CTRC = 'COMPLEMENTO' where CODIGO = 2"); // an extra charge for the first lot
    banco.execute("update NOTAS_FISCAIS_CTRC set NUM_NOTA = '4567' where COD_CTRC = 2");
    carrega(7);
    EXPECT_THAT(disse.last(), Contem(noOutro));
    EXPECT_THAT(disse.last(), testing::Not(Contem(" e 2, para ")));
}

TEST_F(Manifesto, TheLabelOfReceivedGoodsLoadsTheirBillAndNoOtherBranchsWithThatNumber)
{
    banco.execute("insert into RECEBE_MERCADORIAS (COD_CTRC, COD_FILIAL, CODIGO_BARRAS) values (1, 1, '01000001')");
    banco.execute("insert into RECEBE_MERCADORIAS (COD_CTRC, COD_FILIAL, CODIGO_BARRAS) values (2, 2, '02000002')");
    novoCtrc(2, {{"COD_FILIAL", 2}});
    novo();
    inclui(tela.edtCodCTRC, tela.BitBtn5, "01000001");
    inclui(tela.edtCodCTRC, tela.BitBtn5, "02000002");
    EXPECT_THAT(disse.last(), Contem("com este número em: CURITIBA"));
    EXPECT_EQ(lista("select COD_FILIAL || '-' || CODIGO from CTRC where COD_MANIFESTO is not null"), "1-1");
}

TEST_F(Manifesto, WhoLoadsRefusedGoodsByTheirOldLabelReadsWithWhichBillTheyGoBack)
{
    novoCtrc(7, {{"COD_FILIAL", 2}});
    novoCtrc(8, {{"COD_CLIENTE_ORIGEM", valeVerde}, {"COD_CLIENTE_DESTINO", alvorada}, {"HORA_CADASTRO", QTime(9, 0)},
                 {"PROTOCOLO_TRANSMISSAO", "135"}});
    novoManifesto(1, {1, 8});
    banco.execute("update CTRC set DATA_ENTREGA = DATA_CADASTRO where CODIGO = 2"); // "recusada, voltou"
    novo();
    disse.answer(Nao);
    for (const auto &[ida, volta] : {std::pair{1, "o CTRC 8, para"}, {2, "o CTRC 8, para"},
                                     {7, "o CTRC 8 da filial CAMPINAS, para"}}) {
        carrega(ida);
        EXPECT_THAT(disse.last(), Contem(QString(volta) + " TECELAGEM ALVORADA LTDA")) << ida;
    }
    disse.answer(Nao);
    carrega(8);
    EXPECT_THAT(disse.last(), testing::AllOf(Contem("já está no Manifesto"), testing::Not(Contem("da nota"))));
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
    EXPECT_EQ(scripts.filter("ULTIMO_VEICULO"), QStringList()) << "another branch has its own";
    EXPECT_THAT(auditoria().join(u'|').toStdString(),
                AllOf(HasSubstr("MANIFESTOU O CTE 2 FILIAL 1 NO MANIFESTO N° 1 FILIAL 1"),
                      HasSubstr("RETIROU O CTE 1 FILIAL 1 DO MANIFESTO N° 1 FILIAL 1")));

    banco.execute("update NOTAS_FISCAIS_CTRC set PESO = 0.45 where COD_CTRC = 2");
    tela.btnListagem.click();
    EXPECT_THAT(impresso(), AllOf(HasSubstr("Manifesto: 000.001"), HasSubstr("4711 0,45 3"), HasSubstr("5.000,00")));
    banco.execute("update CTRC set PROTOCOLO_CANCELAMENTO = '135' where CODIGO = 2"); // and still invoiced
    mostrados.clear();
    tela.btnListagem.click();
    EXPECT_EQ(impresso(), "") << "its goods aren't loaded";
    disse.answer(Sim);
    EXPECT_FALSE(tela.BtExcluirClick()) << "it still has a bill";
}

TEST_F(Manifesto, TheListOfItsBillsNamesWhoTakesTheGoodsInForTheRecipient)
{
    banco.execute("update CTRC set COD_CONSIGNATARIO = '9074000400010701', COD_PAGADOR = COD_CLIENTE_ORIGEM");
    novo();
    carrega(1);
    tela.BtGravar.click();
    tela.btnListagem.click();
    EXPECT_THAT(impresso(), AllOf(HasSubstr("entregar a"), HasSubstr("BOA SERRA")));
}

TEST_F(Manifesto, ARefusedBillLeavesNothing)
{
    novoCtrc(6, {{"PROTOCOLO_TRANSMISSAO", "135"}});
    banco.execute("update CTRC set COD_CLIENTE_DESTINO = null where CODIGO = 6");
    novo();
    const std::tuple<const char *, Message::Answer, const char *> cases[] = {
        {"99", Sim, "CTe não encontrado"},
        {"1x", Sim, "CTe não encontrado"},
        {"4", Nao, "Este CTe não foi transmitido"},
        {"6", Sim, "dados do CTe nº: 6"},
        {"2", Sim, "Manifesto Anterior: 0\r\nÚltimo CTe: 0"}};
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
    EXPECT_THAT(disse.last(), testing::Not(Contem("fora da sequencia")));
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
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("fora da sequencia"));
    EXPECT_EQ(carga(3), "") << "bill 4 still waits";
    EXPECT_EQ(disse.boxes().last().standard, Nao) << "Enter takes it along";
    EXPECT_EQ(disse.boxes().last().buttons.last(), Nao) << "and so does Escape";
    disse.clear();
    banco.execute("update CTRC set COD_ROTA = 2 where CODIGO = 4");
    carrega(5);
    EXPECT_EQ(disse.last(), "");
    EXPECT_EQ(carga(3), "5") << "for another lorry";
}

TEST_F(Manifesto, WhatWasTypedAndNotIncludedIsAskedAboutAndAChosenStateCounts)
{
    novo();
    carrega(1);
    tela.show();
    tela.qrUF_Transporte.locate("DESCRICAO", "RJ");
    const auto digitaESalva = [&](const char *numero, Message::Answer inclui) {
        tela.edtCodCTRC.focus();
        tela.edtCodCTRC.clear();
        QTest::keyClicks(&tela.edtCodCTRC, numero);
        disse.answer(inclui);
        tela.BtGravar.click();
        return !tela.Editando();
    };
    EXPECT_FALSE(digitaESalva("999", Sim));
    EXPECT_EQ(disse.last(), "CTe não encontrado");
    EXPECT_FALSE(digitaESalva("2", Nao));
    EXPECT_EQ(tela.focusWidget(), &tela.edtCodCTRC);
    tela.BtGravar.click();
    EXPECT_EQ(carga(1) + lista("select UF from MANIFESTO_PERCURSO"), "1RJ");
    tela.btnEditar2.click();
    EXPECT_EQ(tela.focusWidget(), &tela.edtCodCTRC) << "another bill was forgotten";
    tela.edtPlaca1.setValue({});
    tela.edtCodCTRC.focus();
    QTest::keyClicks(&tela.edtCodCTRC, "2");
    tela.BitBtn5.click();
    EXPECT_EQ(disse.last(), "Informe o veículo 1"); // on another page, from which it is saved
    tela.edtPlaca1.setValue("SRC1A01");
    disse.answer(Sim);
    tela.BtGravar.click();
    EXPECT_EQ(carga(1) + lista("select UF from MANIFESTO_PERCURSO"), "1 2RJ") << qPrintable(disse.last());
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

TEST_F(Manifesto, AStateIsTakenOffByItsName)
{
    novo();
    for (const bool stored : {false, true}) {
        for (const char *uf : {"RJ", "MG", "ES"}) estado(uf);
        tela.edtUF.setValue(31);
        tela.btnPercursoDel.click();
        tela.edtUF.setValue(32); // only looked at
        ASSERT_TRUE(tela.BtGravarClick()) << qPrintable(disse.last());
        EXPECT_EQ(lista("select UF from MANIFESTO_PERCURSO order by COD_MAN_PERCURSO"), "RJ ES") << stored;
        tela.btnEditar2.click();
        while (!tela.cdsPercurso.isEmpty()) tela.btnPercursoDel.click();
    }
}

TEST_F(Manifesto, TheNextLoadGoesTheSameWayWithTheDriversLorries)
{
    novo();
    tela.edtPlaca2.setValue("SRC1A03");
    for (const char *uf : {"MS", "PR"}) estado(uf);
    ASSERT_TRUE(tela.BtGravarClick()) << qPrintable(disse.last());
    novoManifesto(2, {}, {{"COD_ROTA", 3}, {"CPF_MOTORISTA", joaquim}});
    novoManifesto(3, {}, {{"PLACA_VEICULO1", "SRC1A02"}, {"PROTOCOLO_CANCELAMENTO", "935"}}); // the wrong lorry
    banco.execute("update MOTORISTA set ULTIMO_VEICULO_USADO1 = 'JQS2B04'"); // out for deliveries, in a van

    tela.BtInserir.click();
    for (const int rota : {1, 3}) tela.edtRota.setValue(rota);
    EXPECT_TRUE(tela.cdsPercurso.isEmpty()) << "another way";
    tela.edtRota.setValue(1);
    tela.edtPlaca1.setValue("SRC1A02");
    tela.edtMotorista.setValue(celia);
    EXPECT_EQ(tela.edtPlaca1.text(), "SRC1A02") << "the lorry was chosen first";
    tela.BtCancelar.click();
    tela.BtInserir.click();
    tela.edtRota.setValue(1);
    for (const char *motorista : {joaquim, celia}) tela.edtMotorista.setValue(motorista);
    EXPECT_TRUE(tela.BtGravarClick()) << qPrintable(disse.last());
    EXPECT_EQ(lista("select PLACA_VEICULO1 || PLACA_VEICULO2 from MANIFESTO where COD_MANIFESTO = 4"),
              "SRC1A01SRC1A03");
    EXPECT_EQ(lista("select UF from MANIFESTO_PERCURSO where COD_MANIFESTO = 4 order by COD_MAN_PERCURSO"), "MS PR");

    tela.BtInserir.click();
    tela.edtMotorista.setValue(celia);
    tela.edtPlaca2.setValue("SRC1A02");
    for (const char *motorista : {joaquim, celia}) tela.edtMotorista.setValue(motorista);
    EXPECT_EQ(tela.edtPlaca1.text() + tela.edtPlaca2.text(), "SRC1A01SRC1A02") << "another trailer was chosen";
    tela.BtCancelar.click();
    tela.BtInserir.click();
    tela.edtMotorista.setValue(celia);
    tela.edtPlaca1.setValue({});
    tela.edtMotorista.setValue(joaquim);
    EXPECT_EQ(tela.edtPlaca2.text(), "") << "her trailer goes with her";

    novoManifesto(6, {}, {{"PLACA_VEICULO1", "JQS2B04"}, {"CPF_MOTORISTA", joaquim}});
    tela.BtCancelar.click();
    tela.BtInserir.click();
    tela.edtMotorista.setValue(celia);
    for (const auto &[placa, reboque] : {std::pair{"SRC1A02", "SRC1A03"}, {"JQS2B04", ""}, {"SRC1A01", "SRC1A03"}}) {
        tela.edtPlaca1.setValue(placa);
        EXPECT_EQ(tela.edtPlaca2.text(), reboque) << placa;
    }
    tela.edtPlaca2.setValue({});
    tela.edtPlaca1.setValue("SRC1A02");
    EXPECT_EQ(tela.edtPlaca2.text(), "") << "somebody has left it behind";
}

TEST_F(Manifesto, TheDriversLorryAndTheWayAreProposedAlsoBehindTheFirstBill)
{
    novo();
    for (const char *uf : {"MS", "PR"}) estado(uf);
    ASSERT_TRUE(tela.BtGravarClick()) << qPrintable(disse.last());
    novoManifesto(2, {}, {{"COD_ROTA", 3}, {"CPF_MOTORISTA", joaquim}, {"PLACA_VEICULO1", "JQS2B04"}});
    const auto caminho = [this] {
        return lista("select UF from MANIFESTO_PERCURSO where COD_MANIFESTO = 3 order by COD_MAN_PERCURSO");
    };
    tela.BtInserir.click();
    tela.edtMotorista.setValue(joaquim);
    disse.answer(Nao); // out of sequence, but wanted
    carrega(2); // stores the manifest
    tela.edtMotorista.setValue(celia);
    EXPECT_EQ(tela.edtPlaca1.text(), "SRC1A01") << "he was the wrong one";
    tela.edtRota.setValue(1);
    EXPECT_EQ(caminho(), "MS PR");
    tela.edtRota.setValue(3);
    EXPECT_EQ(caminho(), "");
    tela.edtRota.setValue(1);
    ASSERT_TRUE(tela.BtGravarClick()) << qPrintable(disse.last());
    EXPECT_EQ(caminho(), "MS PR");

    tela.btnEditar2.click();
    tela.edtMotorista.setValue(joaquim);
    EXPECT_EQ(tela.edtPlaca1.text(), "SRC1A01") << "he may have taken over her lorry";

    tela.BtCancelar.click();
    tela.BtInserir.click();
    estado("MG");
    tela.edtRota.setValue(1);
    EXPECT_EQ(tela.cdsPercurso.countRows(), 1) << "typed before the route";
}

TEST_F(Manifesto, ABillThatAColleagueLoadsWhileWeAreAskedIsJudgedAgain)
{
    novo();
    carrega(1);
    QStringList asked;
    const auto before = Message::setShower([&](const Message::Box &box) {
        if (asked.isEmpty()) novoManifesto(7, {4});
        asked << box.text;
        return box.text.contains("TRANSMITIDO") ? Sim : Nao;
    });
    carrega(4);
    Message::setShower(before);
    EXPECT_THAT(asked.last().toStdString(), HasSubstr("Este CTe já está no Manifesto N°: 7"));
    EXPECT_EQ(carga(7), "4");

    carrega(4); // yes to all
    EXPECT_EQ(carga(1), "1 4");
}

TEST_F(Manifesto, EnterTakesNothingOffAnotherLorryThatIsOnItsWay)
{
    novoManifesto(7, {1, 2, 3}, {{"PROTOCOLO_TRANSMISSAO", "135"}});
    novo();
    carrega(3);
    EXPECT_EQ(carga(7), "1 2") << "it stays on its lorry, which goes on";
    banco.execute("update MANIFESTO set PLACA_VEICULO1 = 'JQS2B04' where COD_MANIFESTO = 7");
    carrega(1);
    EXPECT_THAT(disse.last(), Contem("já está no Manifesto N°: 7"));
    EXPECT_EQ(carga(7), "1 2");
    banco.execute("update MANIFESTO set PROTOCOLO_ENCERRAMENTO = '136' where COD_MANIFESTO = 7");
    carrega(1);
    EXPECT_EQ(carga(7), "2") << "it came back, and goes out again";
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

TEST_F(Manifesto, ALoadThatIsPutOnASmallerLorryIsAskedAbout)
{
    novo();
    carrega(1);
    ASSERT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
    banco.execute("insert into VEICULO (PLACA, CAPACIDADE) values ('VAN1A01', 10)");
    tela.btnEditar2.click();
    tela.edtPlaca1.setValue("VAN1A01");
    disse.answer(Sim);
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("ultrapassaram a capacidade do veículo"));
    tela.edtPlaca1.setValue("SRC1A01");
    EXPECT_TRUE(tela.BtGravarClick());
}

TEST_F(Manifesto, MoreThanTheInsurerCoversIsAskedAboutBeforeItIsLoaded)
{
    const auto muda = [&](const char *limite) {
        banco.execute("update SEGURADORA set LIMITE_MANIFESTO = " + QString(limite));
        tela.qrSeguradora.reopen();
        disse.clear();
        disse.answer(Sim); // cancels it
    };
    novo();
    muda("4999");
    carrega(1);
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("ultrapassaram o limite determinado pela seguradora"));
    muda("9999");
    ModalScript modal;
    modal.then<TfrmBuscaCtrcParaManifestar>([&](TfrmBuscaCtrcParaManifestar &busca) {
        busca.btnBuscar.click();
        busca.grdPesquisa.tickAll(true);
        busca.BtGravar.click();
    });
    tela.btnBuscarCtrc.click();
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("ultrapassaram o limite determinado pela seguradora"));
    EXPECT_EQ(carga(1), "");
    muda("5000");
    carrega(1);
    EXPECT_EQ(carga(1), "1");
    muda("14999");
    banco.execute("update CTRC set COD_MANIFESTO = 1, COD_FILIAL_MANIFESTO = 1, MODELO_MANIFESTO = 58 "
                  "where CODIGO = 2");
    carrega(3);
    EXPECT_EQ(carga(1), "1 2") << "a colleague loads it, too";
    banco.execute("update CTRC set CTRC_NAO_SEGURADO = 'T' where CODIGO = 2");
    carrega(3);
    EXPECT_EQ(carga(1), "1 2 3") << "one of them is insured by its customer";
}

TEST_F(Manifesto, PickedBillsAreLoadedButForThoseTakenMeanwhile)
{
    novoCtrc(5, {{"CANCELADO", "T"}});
    novoCtrc(10, {{"RECUSA_SEFAZ", "D"}}); // on an invoice, and so not marked yet
    novoCtrc(6, {{"COD_FILIAL", 2}});
    novoCtrc(8, {{"TIPO_CTRC", "COMPLEMENTO"}});
    novoCtrc(9, {{"COD_CLIENTE_ORIGEM", {}}, {"COD_CLIENTE_DESTINO", {}}}); // its goods were received, no more
    novo();
    for (int ctrc : {1, 8}) carrega(ctrc);
    EXPECT_TRUE(disse.last().endsWith("Ele não leva mercadoria."));
    std::optional<TransactionGuard> colega;
    ModalScript modal;
    modal.then<TfrmBuscaCtrcParaManifestar>([&](TfrmBuscaCtrcParaManifestar &busca) {
        busca.rdbNumeracao.setChecked(true);
        busca.edtNumeroInicio.setValue(1);
        busca.btnBuscar.click(); // up to which one?
        EXPECT_EQ(disse.last(), "Informe o inicio e o fim para o intervalo");
        EXPECT_EQ(busca.edtQuantidade.number(), 0);
        busca.rdbTodos.setChecked(true);
        busca.btnBuscar.click();
        EXPECT_EQ(busca.edtValorTotal.text() + u' ' + busca.edtPeso.text(), "750,00 360,00");
        Grid &lista = busca.grdPesquisa;
        for (int linha = 0; linha < 3; ++linha) // a click on the recipient's name does, too
            QTest::mouseClick(lista.viewport(), Qt::LeftButton, {},
                              lista.visualRect(lista.model().index(linha, 7)).center());
        novoManifesto(7, {3});
        banco.execute("update CTRC set DATA_ENTREGA = current_date where CODIGO = 4"); // fetched at the warehouse
        colega.emplace(banco.connection);
        banco.execute("update CTRC set OBS = 'FRÁGIL' where CODIGO = 2"); // and goes on writing
        busca.BtGravar.click();
    });
    tela.btnBuscarCtrc.click();
    EXPECT_THAT(disse.texts().join(u'\n'), Contem("não foram transmitidos: 4\r\n"));
    colega.reset();
    EXPECT_EQ(carga(1), "1");
    EXPECT_TRUE(disse.last().endsWith("de fora:\r\n2, 3, 4"));
}

TEST_F(Manifesto, EachLoadIsOfferedOnceAndAgainAfterACancelledTrip)
{
    novoManifesto(7, {1, 2});
    novoCtrc(5, {{"TIPO_CTRC", "SUBSTITUIÇÃO"}, {"ANULAR_COD", 1}, {"PROTOCOLO_TRANSMISSAO", "136"}}); // on the road
    novoCtrc(6, {{"TIPO_CTRC", "SUBSTITUIÇÃO"}, {"ANULAR_COD", 3}});
    novo();
    EXPECT_EQ(oferecidos(), "46");
    const auto recusado = [this](int ctrc) {
        carrega(ctrc);
        return disse.last().toStdString();
    };
    EXPECT_THAT(recusado(1), HasSubstr("Inclua o CTRC 5"));
    disse.answer(Nao);
    EXPECT_THAT(recusado(5), HasSubstr("está com o CTRC 1, no manifesto 7"));
    EXPECT_EQ(carga(7), "1 2");
    banco.execute("update MANIFESTO set PROTOCOLO_CANCELAMENTO = '135'");
    EXPECT_EQ(oferecidos(), "2456");
    carrega(2);
    EXPECT_EQ(disse.texts().size(), 2);
    EXPECT_EQ(carga(8), "2");
}

// Replaced at the branch where the first lorry has arrived.
TEST_F(Manifesto, AReplacementTakesItsGoodsToTheNextLorry)
{
    novoManifesto(7, {1, 2}, {{"PROTOCOLO_TRANSMISSAO", "134"}, {"PROTOCOLO_ENCERRAMENTO", "135"}});
    novoCtrc(5, {{"TIPO_CTRC", "SUBSTITUIÇÃO"}, {"ANULAR_COD", 1}, {"PROTOCOLO_TRANSMISSAO", "136"}});
    novo();
    disse.answer(Sim).answer(Nao); // out of sequence
    carrega(5);
    EXPECT_EQ(carga(7) + " | " + carga(8), "2 | 5");
}

TEST_F(Manifesto, WhatWasDeliveredIsOfferedNoMoreAndAskedAboutWhenItIsTyped)
{
    banco.execute("update CTRC set DATA_ENTREGA = '2026-12-01' where CODIGO in (1, 2)");
    novoCtrc(5, {{"TIPO_CTRC", "SUBSTITUIÇÃO"}, {"ANULAR_COD", 1}}); // speaks of the goods of 1
    novo();
    EXPECT_EQ(oferecidos(), "34");
    carrega(5);
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("já foi entregue com o CTRC 1"));
    disse.answer(Nao);
    carrega(2);
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("entregue no dia 01/12/2026"));
    EXPECT_EQ(carga(1), "");
    disse.answer(Sim).answer(Nao); // out of sequence
    carrega(2);
    EXPECT_EQ(carga(1), "2");
}

TEST_F(Manifesto, TheListHasTheElectronicOnesOfEverySeries)
{
    novoManifesto(1, {1});
    novoManifesto(2, {2}, {{"SERIE", "2"}});
    novoManifesto(3, {3}, {{"MODELO", 0}});
    tela.TbPrincipal.reopen();
    EXPECT_EQ(tela.TbPrincipal.countRows(), 2);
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

TEST_F(Manifesto, SavingAsksAboutATripOfAnotherYearAndAnExpiredLicence)
{
    const Clock::Fixed lastDay(QDate(2030, 9, 2));
    tela.BtInserir.click();
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_EQ(disse.last(), "Informe a Rota");
    tela.BtCancelar.click();
    novo();
    tela.edtRazaoSeguradora.clear();
    tela.edtDataViagem.setDate({2031, 9, 2});
    disse.answer(Nao);
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("daqui a 365 dias")); // no insurer's file would have it till then
    tela.edtDataViagem.setDate({2030, 9, 1});
    disse.answer(Nao).answer(Sim).answer(Sim).answer(Sim).answer(Nao);
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("está vencida"));
    EXPECT_TRUE(tela.BtGravarClick());
    EXPECT_EQ(doManifesto(1, "coalesce(SEGURADORA_CNPJ, 'none')"), "none");
}

TEST_F(Manifesto, AnUnknownInsurerIsRegisteredOnTheWay)
{
    novo();
    tela.edtCnpjSeguradora.setText("529.982.247-25");
    EXPECT_FALSE(tela.edtCnpjSeguradora.accepts());
    EXPECT_EQ(disse.last(), "Somente CNPJ ");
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
    digita(tela, {{"VALE_PEDAGIO_CNPJ", "90780008000100"}, {"VALE_PEDAGIO_COMPROVANTE", "77"},
                  {"VALE_PEDAGIO_VALOR", 90}});
    estado("MS");
    tela.btnTransmitirClick();
    EXPECT_THAT(contentOf(Paths::real("mdfe/transmitidos/" + tela.edtChave.text() + "-mdfe.xml")).toStdString(),
                AllOf(HasSubstr("<vValePed>90.00<"), HasSubstr("<UFPer>MS<"), HasSubstr("<placa>SRC1A03<")));
    EXPECT_THAT(impresso(1), AllOf(HasSubstr("DAMDFE"), HasSubstr("JQS-2B04"))); // for the road, after the DACTE
    EXPECT_THAT(impresso(), AllOf(HasSubstr("MANIFESTO DE CARGA"), HasSubstr("JQS2B04")));
    EXPECT_NE(tela.edtProtocolo.text(), "");
    tela.btnVerificarProtocoloCteClick();
    EXPECT_EQ(tela.edtProtocoloEncerramento.text(), "");
    EXPECT_EQ(tela.lblSituacao.text(), "MDFe autorizado");

    const QDate autorizado = Clock::today().addDays(-6);
    banco.execute("update MANIFESTO set DATA_IMPRESSAO = :autorizado", {{"autorizado", autorizado}});
    tela.btnImprimirClick();
    EXPECT_EQ(banco.value("select DATA_IMPRESSAO from MANIFESTO").toDate(), autorizado)
        << "another paper, the same MDF-e";
    EXPECT_EQ(mostrados[mostrados.size() - 2].title, tela.edtChave.text() + "-mdfe") << "as its PDF will be called";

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
    EXPECT_EQ(tela.lblSituacao.text(), "MDFe encerrado em " + tela.edtDataEncerramento.text() + " por MARIA");
}

TEST_F(Manifesto, InContingencyTheGoodsTravelWithItsPaperAndItIsSentAsPrinted)
{
    comCteAutorizado();
    banco.execute("update PARAMETROS_MANIFESTO set TIPO_EMISSAO = 'CONTINGENCIA'");
    sefaz.responde["Recepcao"] = 108;
    tela.btnImprimirClick();
    EXPECT_THAT(disse.last(), Contem("Ainda falta o DAMDFE do manifesto"));
    EXPECT_THAT([&] { tela.btnTransmitirClick(); },
                testing::ThrowsMessage<EBrDFeException>(HasSubstr("pode seguir com o DAMDFE: use \"Imprimir\"")));
    mostrados.clear();
    tela.btnImprimirClick();
    EXPECT_THAT(impresso(0), AllOf(HasSubstr("DAMDFE"), HasSubstr("Obrigatória a autorização em 168 horas")));

    const QString chave = tela.edtChave.text();
    sefaz.responde.clear();
    banco.execute("update PARAMETROS_MANIFESTO set TIPO_EMISSAO = 'NORMAL'");
    disse.answer(Nao);
    tela.btnEditar2.click();
    EXPECT_FALSE(tela.Editando());
    EXPECT_THAT(disse.last(), Contem("Se a mercadoria viaja com ele, transmita o manifesto antes de alterá-lo"));
    EXPECT_FALSE(tela.BtExcluirClick());
    EXPECT_THAT(disse.last(), Contem("foi impresso em contingência"));

    sefaz.status = 698;
    EXPECT_ANY_THROW(tela.btnTransmitirClick());
    sefaz.status = 0;
    disse.answer(Sim);
    tela.btnEditar2.click();
    EXPECT_TRUE(tela.Editando());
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
    recusado("O MDF-e do manifesto 1 pode já estar autorizado");
    sefaz.normalizar();
    tela.btnEditar2.click();
    ASSERT_TRUE(tela.Editando());

    emOutraEstacao();
    sefaz.falha["*"] = Sefaz::Perdida;
    EXPECT_ANY_THROW(tela.btnTransmitirClick());
    sefaz.normalizar();
    recusado("A SEFAZ já recebeu o MDF-e do manifesto 1");
    {
        TfrmCadManifesto outro; // takes nothing from it either
        outro.BtInserir.click();
        outro.edtPlaca1.setValue("JQS2B04");
        inclui(outro.edtCodCTRC, outro.BitBtn5, 5);
        EXPECT_THAT(disse.last(), Contem("A SEFAZ já recebeu o MDF-e do manifesto 1"));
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

    disse.answer(Nao);
    EXPECT_THROW((tela.edtCodCTRC.setText("1"), tela.BitBtn5Click()), DatabaseError);
    estado("MS");
    EXPECT_THAT(disse.last(), Contem("Outro usuário transmitiu"));
    tela.edtPlaca1.setValue("JQS2B04");
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_EQ(carga(1) + doManifesto(1, "PLACA_VEICULO1") + lista("select UF from MANIFESTO_PERCURSO"), "5SRC1A01");
}

TEST_F(Manifesto, WhatAColleagueLoadsDuringTheQuestionsIsDeclared)
{
    comCteAutorizado();
    novoCtrc(6);
    transmite(6);
    digita(tela, {{"CIOT", ""}}); // which is asked about
    sefaz.confere = false;
    const Message::Shower antes = Message::setShower([this](const Message::Box &) {
        banco.execute("update CTRC set COD_MANIFESTO = 1, COD_FILIAL_MANIFESTO = 1, MODELO_MANIFESTO = 58 "
                      "where CODIGO = 6");
        return Sim;
    });
    EXPECT_THROW(tela.btnTransmitirClick(), EBrMDFeException);
    EXPECT_EQ(tela.edtProtocolo.text() + tela.edtQteCtrc.text(), "2");
    tela.btnTransmitirClick();
    Message::setShower(antes);
    EXPECT_EQ(valor("select count(*) from MANIFESTO_CTE"), "2");
}

TEST_F(Manifesto, IsCancelledWithItsReason)
{
    comCteAutorizado();
    tela.btnTransmitirClick();
    ModalScript modal;
    disse.answer(Sim);
    tela.cxButton2Click(); // no reason
    EXPECT_EQ(tela.edtDataCancelamento.text(), "");
    EXPECT_FALSE(disse.last().contains("Encerramento"));
    banco.execute("update CTRC set DATA_ENTREGA = '2026-12-10' where COD_MANIFESTO is not null");
    disse.answer(Nao);
    tela.cxButton2Click(); // it has arrived
    EXPECT_THAT(disse.last(), Contem("entregue em 10/12/2026.\r\nO que já foi transportado não se cancela"));
    disse.answer(Sim);
    modal.then<TfrmJustificativa>([](auto &motivo) {
        motivo.mmJustificativa.setText("O caminhão quebrou no pátio");
        motivo.BtGravar.click();
    });
    tela.cxButton2Click();
    EXPECT_EQ(tela.mmMotivoCancelamento.text().toStdString(), "O caminhão quebrou no pátio");
    EXPECT_EQ(tela.lblSituacao.text(), "MDFe cancelado em " + tela.edtDataCancelamento.text() + " por MARIA");
    tela.btnTransmitirClick();
    EXPECT_THAT(disse.last(), Contem("inclua os CTRC dele em outro manifesto"));
}

TEST_F(Manifesto, WithoutItsFileItIsClosedByTheToolAlone)
{
    comCteAutorizado();
    tela.btnTransmitirClick();
    for (const char *folder : {"mdfe/transmitidos", "mdfe/gerados"}) QDir(Paths::real(folder)).removeRecursively();
    banco.execute("update MANIFESTO set MDFE_DESTINO = null"); // nor is it known where it was going
    const FileDialog::Script givesUp;
    disse.answer(Sim);
    tela.cxButton1Click();
    EXPECT_NE(disse.last(), "Encerrado com sucesso");

    const auto tool = dialogo("TfrmFerramentasMDFE");
    const std::pair<const char *, QString> typed[] = {
        {"edtChaveMdfe", tela.edtChave.text()},
        {"edtProtocoloMdfe", tela.edtProtocolo.text() + "   30/12/2026 02:10:00"}, // as the DAMDFE prints it
        {"edtCodIBGE_UF", "41"}, {"edtCodIBGE_Cidade", "4106902"}, {"edtCodManifesto", "1"}, {"edtCodFilial", "1"}};
    for (const auto &[field, text] : typed) {
        tool->BtGravarClick();
        EXPECT_TRUE(disse.last().startsWith("Informe")) << field;
        parte<Edit>(*tool, field).setText(text);
    }
    tool->BtGravarClick();
    EXPECT_EQ(doManifesto(1, "COD_USUARIO_ENCERRAMENTO"), "201");
    EXPECT_EQ(doManifesto(1, "PROTOCOLO_ENCERRAMENTO"), tela.edtProtocolo.text());
}

TEST_F(Manifesto, WhatItDeclaredForGoodIsAnnulledAndNotCancelled)
{
    std::optional<Clock::Fixed> hoje(std::in_place, QDate(2026, 12, 30));
    comCteAutorizado();
    tela.edtDataViagem.setDate({2025, 12, 30});
    EXPECT_THROW(tela.btnTransmitirClick(), EBrMDFeException);
    tela.btnEditar2.click();
    tela.edtDataViagem.setDate({2026, 12, 30});
    sefaz.falha["*"] = Sefaz::Perdida;
    EXPECT_ANY_THROW(tela.btnTransmitirClick());
    sefaz.normalizar();
    tela.btnVerificarProtocoloCteClick();
    EXPECT_EQ(doManifesto(1, "DATA_IMPRESSAO"), "2026-12-30");

    const auto recusa = [] {
        try {
            TDMCTE().CTe_Cancelar(5, 1, "O cliente desistiu do frete");
        } catch (const std::runtime_error &erro) {
            return std::string(erro.what());
        }
        return std::string();
    };
    EXPECT_THAT(recusa(), HasSubstr("cancele antes o MDF-e"));
    hoje->moveTo(Clock::now().addSecs(25 * 3600)); // the lorry's MDF-e can't be cancelled any more
    EXPECT_THAT(recusa(), HasSubstr("Emita um CTRC de anulação"));
}

TEST_F(Manifesto, KeepsThePlateWithWhichItsLorryTravelled)
{
    comCteAutorizado();
    tela.edtPlaca2.setValue("SRC1A03");
    tela.btnTransmitirClick();
    auto cadastro = abre("TfrmCadVeiculo");
    for (const auto &[de, para] : {std::pair("SRC1A01", "ABC1D23"), {"SRC1A03", "ABC1D24"}}) {
        cadastro->Localiza("PLACA", de);
        cadastro->btnEditar2.click();
        digita(*cadastro, {{"PLACA", para}});
        EXPECT_TRUE(cadastro->BtGravarClick());
    }
    tela.TbPrincipal.refreshRow();
    tela.AtualizaTela();
    EXPECT_EQ(tela.edtPlaca1.text(), "ABC1D23");
    EXPECT_FALSE(tela.lblDeclarado.isVisibleTo(&tela));
    tela.btnImprimirClick();
    EXPECT_THAT(impresso(), HasSubstr("Veículos SRC1A01 SRC1A03"));
}

// Another lorry takes over half of the load, and the first one goes on to the same state.
TEST_F(Manifesto, OpensAlsoWhenAThousandBillsWentOnWithAnotherLorry)
{
    novoManifesto(1, {}, {{"MDFE_PLACA1", "SRC1A01"}, {"MDFE_MOTORISTA", celia}, {"MDFE_ORIGEM", "3509502"},
                          {"MDFE_DESTINO", "4106902"}});
    banco.execute("insert into MANIFESTO_CTE select 1, 1, 58, rpad('', 25, '9') || lpad(NUMERO, 9, '0') || '1234567890'"
                  " from LISTA_NUMEROS(100001, 101200)");
    tela.TbPrincipal.reopen();
    tela.BtEditar.click();
    EXPECT_THAT(tela.lblDeclarado.text(), testing::AllOf(Contem("CTRC 100001, 100002, "), Contem(" e mais 900")));
}

TEST_F(Manifesto, ABillThatWasLoadedByMistakeGoesBackToTheManifestWithWhichItTravelled)
{
    novoManifesto(1, {});
    novoManifesto(2, {1, 2});
    banco.execute("update CTRC set CHAVE_ACESSO = '35' || CODIGO");
    banco.execute("insert into MANIFESTO_CTE select 1, 1, 58, CHAVE_ACESSO from CTRC");
    tela.TbPrincipal.reopen();
    tela.Localiza("COD_MANIFESTO", 2);
    tela.BtEditar.click();
    tela.btnEditar2.click();
    const QString antes = carga(1) + '|' + carga(2);
    disse.answer(Sim).answer(Message::Answer::Cancel);
    tela.BitBtn6.click();
    EXPECT_EQ(carga(1) + '|' + carga(2), antes);
    disse.answer(Sim).answer(Sim).answer(Sim).answer(Nao);
    tela.BitBtn6.click();
    tela.BitBtn6.click();
    EXPECT_EQ(carga(1) + '|' + carga(2), "1|");
}

TEST_F(Manifesto, AReplacementThatWasLoadedByMistakeGivesTheGoodsBackToTheBillWithWhichTheyTravelled)
{
    novoCtrc(5, {{"TIPO_CTRC", "SUBSTITUIÇÃO"}, {"ANULAR_COD", 1}, {"PROTOCOLO_TRANSMISSAO", "136"}});
    novoManifesto(1, {1});
    novoManifesto(2, {2});
    banco.execute("update CTRC set CHAVE_ACESSO = '35' || CODIGO");
    banco.execute("insert into MANIFESTO_CTE select 1, 1, 58, CHAVE_ACESSO from CTRC where CODIGO = 1");
    tela.TbPrincipal.reopen();
    tela.Localiza("COD_MANIFESTO", 2);
    tela.BtEditar.click();
    tela.btnEditar2.click();
    disse.answer(Sim);
    carrega(5);
    EXPECT_EQ(carga(1) + '|' + carga(2), "|2 5");
    disse.answer(Sim).answer(Sim);
    tela.BitBtn6.click();
    EXPECT_EQ(carga(1) + '|' + carga(2), "1|2");
    EXPECT_THAT(auditoria().last(), Contem("MANIFESTOU O CTE 1 FILIAL 1 NO MANIFESTO N° 1 FILIAL 1"));
}

TEST_F(Manifesto, GoodsThatAColleagueIsLoadingWithTheirFirstBillWaitForHim)
{
    novoCtrc(5, {{"TIPO_CTRC", "SUBSTITUIÇÃO"}, {"ANULAR_COD", 1}, {"PROTOCOLO_TRANSMISSAO", "136"}});
    novoManifesto(7, {});
    novo();
    const TransactionGuard colega(banco.connection);
    banco.execute("update CTRC set COD_MANIFESTO = 7, COD_FILIAL_MANIFESTO = 1, MODELO_MANIFESTO = 58 "
                  "where CODIGO = 1");
    disse.answer(Nao); // out of sequence
    carrega(5);
    EXPECT_THAT(disse.last(), Contem("Outro usuário está alterando"));
    EXPECT_EQ(tela.qrCTRC.countRows(), 0);
}

// The lorry doesn't leave. While its clerk is asked whether the goods go back, their replacement is loaded.
TEST_F(Manifesto, GoodsThatHaveGoneOnMeanwhileDontGoBackToTheirFormerManifest)
{
    comCteAutorizado();
    tela.btnTransmitirClick();
    novoManifesto(7, {}, {{"DATA_VIAGEM", QDate(2026, 12, 1)}});
    banco.execute("insert into MANIFESTO_CTE select 7, 1, 58, CHAVE_ACESSO from CTRC where CODIGO = 5");
    ModalScript modal;
    modal.then<TfrmJustificativa>([](auto &motivo) {
        motivo.mmJustificativa.setText("O caminhão quebrou no pátio");
        motivo.BtGravar.click();
    });
    const auto before = Message::setShower([&](const Message::Box &box) {
        if (box.text.contains("volta para o manifesto 7")) {
            novoCtrc(6, {{"TIPO_CTRC", "SUBSTITUIÇÃO"}, {"ANULAR_COD", 5}, {"PROTOCOLO_TRANSMISSAO", "136"}});
            novoManifesto(8, {6});
        }
        return Sim;
    });
    tela.cxButton2Click();
    Message::setShower(before);
    EXPECT_EQ(carga(7) + '|' + carga(8), "|6");
}

TEST_F(Manifesto, WhatItDeclaresOutlivesItsChanges)
{
    const Clock::Fixed hoje(QDate(2026, 12, 30));
    comCteAutorizado();
    tela.btnTransmitirClick();
    const auto declara = [this] { return tela.lblDeclarado.isVisibleTo(&tela) ? tela.lblDeclarado.text() : QString(); };
    EXPECT_EQ(declara(), "");

    ModalScript modal;
    modal.then<TfrmSenhaMestre>([](auto &senha) { senha.accept(); });
    tela.btnEditar2.click();
    tela.edtPlaca1.setValue("JQS2B04");
    tela.edtMotorista.setValue(joaquim);
    disse.answer(Sim);
    tela.BitBtn6.click();
    disse.clear();
    EXPECT_TRUE(tela.BtGravarClick());
    EXPECT_THAT(disse.last(), Contem("veículo SRC1A01\r\nmotorista CÉLIA ANDRADE\r\nCTRC 5\r\n"));
    EXPECT_EQ(declara(), "O MDF-e declara: veículo SRC1A01; motorista CÉLIA ANDRADE; CTRC 5");
    modal.then<TfrmSenhaMestre>([](auto &senha) { senha.accept(); });
    tela.btnEditar2.click();
    digita(tela, {{"CIOT", "210987654321"}, {"VALE_PEDAGIO_VALOR", 99}});
    estado("SC");
    EXPECT_TRUE(tela.BtGravarClick());
    EXPECT_THAT(disse.last(), Contem("CTRC 5\r\nCIOT, vale-pedágio, percurso como na transmissão\r\n"));
    tela.btnImprimirClick();
    EXPECT_THAT(impresso(), AllOf(HasSubstr("JQS2B04"), HasSubstr("O MDF-e declara: veículo SRC1A01")));

    const auto recusa = [](const auto &acao) {
        try {
            acao();
        } catch (const std::runtime_error &erro) {
            return QString::fromStdString(erro.what());
        }
        return QString();
    };
    const auto cancelaCte = [] { TDMCTE().CTe_Cancelar(5, 1, "O cliente desistiu do frete"); };
    EXPECT_EQ(recusa(cancelaCte), "O CT-e consta do MDF-e 1: cancele antes o MDF-e.");
    banco.execute("delete from MANIFESTO_CTE"); // as if it had changed before this was kept
    EXPECT_THAT(recusa(cancelaCte), Contem("Use \"Verificar\" no manifesto em que ele viajou"));
    tela.btnVerificarProtocoloCteClick();
    EXPECT_THAT(recusa(cancelaCte), Contem("consta do MDF-e 1"));

    novoCtrc(6);
    transmite(6);
    novo();
    tela.btnPercursoDel.click();
    digita(tela, {{"CIOT", "123456789012"}});
    tela.edtNcm.insert("5208.11.00"); // as the tariff has it
    EXPECT_EQ(tela.TbPrincipal.string("NCM"), "52081100");
    disse.answer(Nao);
    carrega(6);
    disse.answer(Nao);
    tela.btnTransmitirClick();
    EXPECT_THAT(disse.last(), Contem("Encerre antes o manifesto 1"));
    banco.execute("update MANIFESTO set PROTOCOLO_ENCERRAMENTO = '1' where COD_MANIFESTO = 1"); // as if it weren't ours
    EXPECT_THAT(recusa([this] { tela.btnTransmitirClick(); }), Contem("quem o emitiu tem de encerrá-lo"));

    const QString difere = "select COD_MANIFESTO from MANIFESTO where MDFE_DECLARA(COD_MANIFESTO, 1, 58) is not null";
    EXPECT_EQ(lista(difere), "1");
    banco.execute("update MANIFESTO set PROTOCOLO_CANCELAMENTO = '1'");
    EXPECT_EQ(lista(difere), "");
}

} // namespace
