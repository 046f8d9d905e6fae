// Dispatch notes: parties, price, paper and deletion. And the reception of goods.
#include "../app/programa.h"
#include "../report/pages.h"

#include "app/forms/ModeloPesquisa.h"
#include "operations/dispatch/CadMinuta.h"
#include "operations/dispatch/EtiquetaRecebimento.h"
#include "operations/dispatch/ImpressaoMinuta.h"
#include "operations/dispatch/Recebemercadoria.h"
#include "pricing/MercadoriaEspecificas.h"
#include "report/report.h"
#include "ui/files.h"

#include <QFile>
#include <QScopedValueRollback>
#include <QTest>

namespace {

using Answer = Message::Answer;
using testing::ElementsAre;
using testing::IsEmpty;

struct Despacho : Programa
{
    Despacho()
    {
        for (const char *sql :
             {"insert into FILIAL (COD_FILIAL, CNPJ, APELIDO) values (2, '90720002000229', 'OUTRA')",
              "insert into DESTINO (COD_DESTINO, APELIDO, CIDADE, COD_UF) values (71, 'CPQ', 'CAMPINAS', 35)",
              "insert into DESTINO (COD_DESTINO, APELIDO, CIDADE, COD_UF) values (72, 'CWB', 'CURITIBA', 41)",
              "insert into ROTA (COD_ROTA, DESCRICAO, COD_FILIAL, COD_FILIAL_ORIGEM, COD_FILIAL_DESTINO, "
              "COD_ORIGEM, COD_DESTINO) values (1, 'CAMPINAS - CURITIBA', 1, 1, 2, 71, 72)",
              "insert into ESPECIE_MERCADORIA (COD_ESPECIE_MERCADORIA, DESCRICAO, ABREVIATURA) "
              "values (90, 'FARDO', 'FD')"})
            banco.execute(sql);
    }
};

// ---- Dispatch notes -------------------------------------------------------------------------------------------------

struct Minutas : Despacho
{
    Minutas()
    {
        const QString cliente = "insert into CLIENTE (COD_STATUS, COD_CLIENTE, CNPJ, RAZAOSOCIAL, INSCRICAO, "
                                "COD_TABELA) values (1, %1)";
        for (const QString &sql : QStringList{
                 "delete from TABELA_COMPOSICAO", "insert into TABELA (COD_TABELA, DESCRICAO) values (7, 'SEM REGRAS')",
                 cliente.arg("'A', '90720002000148', 'ALVORADA', '244002029119', 0"),
                 cliente.arg("'B', '11222333000181', 'BAZAR', '123', 7"),
                 "insert into IMPOSTOS_REGRAS (COD_IMPOSTO_REGRA, COD_IMPOSTO, COD_ROTA, ALIQUOTA, CONTRIBUINTE) "
                 "values (1, 1, 1, 12, 'T')"})
            banco.execute(sql);
        preco(1, {{"PESO", "T"}, {"COD_ITEM_CTRC", 4}, {"VARIAVEL", "T"}, {"DIVISOR", 1000}, {"VALOR", 200}});
        preco(2, {{"PESO", "T"}, {"VALOR", 50}});
        parametros("IMBUTIR_ICMS = 'T', ITEM_CTRC_PADRAO = 4");
    }
    void preco(int codigo, const QVariantMap &regra)
    {
        insere("TABELA_COMPOSICAO",
               {{"COD_TABELA_COMPOSICAO", codigo},
                {"COD_TABELA", 0},
                {"COD_ROTA", 1},
                {"COD_ITEM_CTRC", 1},
                {"PESO", "F"},
                {"NF", "F"},
                {"TIPO_MERCADORIA", "F"},
                {"CALCULA_NO_FINAL", "F"},
                {"COBRAR_SEMPRE", "F"},
                {"FRETE_FINAL", "F"},
                {"VARIAVEL", "F"},
                {"DIVISOR", 0}},
               regra);
    }
    static void documento(ParteDaMinuta &parte, const QString &digitado)
    {
        parte.edtCnpj.setText(digitado);
        parte.edtCnpjExit();
    }
    static void preenche(TfrmCadMinuta &tela) // 100,00 by weight and 50,00 fixed
    {
        tela.BtInserir.click();
        documento(tela.Remetente, "90.720.002/0001-48");
        documento(tela.Destinatario, "11222333000181");
        digita(tela, {{"COD_ROTA", 1}, {"PESO", 500}, {"VALOR_MERCADORIA", 10000}, {"CIF_FOB", "C"}});
    }
    static void calculada(TfrmCadMinuta &tela)
    {
        preenche(tela);
        tela.btnCalcular.click();
    }
    void minuta(int numero, int filial, int dias = 0)
    {
        banco.execute("insert into MINUTAS_DESPACHO (COD_MINUTA_DESPACHO, COD_FILIAL, COD_USUARIO, DATA, CIF_FOB, "
                      "REMETENTE_CNPJ, VALOR_TOTAL) values (:numero, :filial, 201, :data, 'C', '90720002000148', 10)",
                      {{"numero", numero}, {"filial", filial}, {"data", QDate(2026, 3, 10).addDays(dias)}});
    }
    QString gravada()
    {
        return valorAqui(
            "select TIPO_CALCULO || ' ' || VALOR_TOTAL || ' ' || BASE_CALCULO || ' ' || VALOR_ICMS || ' ' || "
            "coalesce(COD_TABELA, '-') || ' ' || (select list(COD_ITEM_CTRC || '=' || VALOR) "
            "from MINUTA_DESP_COMPOSICAO) from MINUTAS_DESPACHO");
    }

    std::vector<Document> mostrados;
    QScopedValueRollback<decltype(Telas::relatorio)> previa{
        TelasDoSistema().relatorio, [this](Report &relatorio, auto...) { mostrados.push_back(relatorio.prepare()); }};
};

const QString peloSistema = "S 160.6190 160.6190 18.0000 0 4=110.6190,1=50.0000";

TEST_F(Minutas, IsPricedWithItsTaxAndSavesAgainUnchanged)
{
    TfrmCadMinuta tela;
    calculada(tela);
    ASSERT_TRUE(tela.BtGravarClick());
    EXPECT_EQ(gravada(), peloSistema);

    TfrmCadMinuta outra;
    outra.BtEditar.click();
    outra.btnEditar2.click();
    EXPECT_EQ(outra.Destinatario.edtCnpj.text(), "11.222.333/0001-81");
    digita(outra, {{"CIF_FOB", "F"}}); // its table stays
    ASSERT_TRUE(outra.BtGravarClick());
    EXPECT_EQ(gravada(), peloSistema);
    EXPECT_EQ(valorAqui("select list(COD || ' ' || VALOR_UNITARIO) from MINUTA_DESP_TIPO_MERCADORIA"), "1 10000.0000");
    EXPECT_THAT(disse.texts(), IsEmpty());
    EXPECT_THAT(auditoria(),
                ElementsAre("UPDATE MINUTAS_DESPACHO 1 ALTEROU A MINUTA 1 DA FILIAL 1 NO VALOR DE 160,62"));
}

TEST_F(Minutas, WhoDoesNotCalculateSavesAPaperForTheDriver)
{
    TfrmCadMinuta tela;
    preenche(tela);
    ASSERT_TRUE(tela.BtGravarClick()) << qPrintable(disse.last());
    EXPECT_EQ(valorAqui("select VALOR_TOTAL from MINUTAS_DESPACHO"), "0");
    EXPECT_THAT(disse.texts(), IsEmpty());
}

TEST_F(Minutas, IsTaxedByItsPayersRegimeWhereTheBillsAre)
{
    banco.execute("update CLIENTE set CODIGO_REGIME_TRIBUTACAO = 2");
    banco.execute("update IMPOSTOS_REGRAS set TIPO_PESSOA = 'J', CODIGO_REGIME_TRIBUTACAO = 2");
    banco.execute("insert into IMPOSTOS_REGRAS (COD_IMPOSTO_REGRA, COD_IMPOSTO, COD_ROTA, ALIQUOTA, CONTRIBUINTE, "
                  "TIPO_PESSOA, CODIGO_REGIME_TRIBUTACAO) values (2, 1, 1, 7, 'T', 'J', 1)");
    parametros("ICMS_POR_REGIME_TRIBUTACAO = 'T'");
    TfrmCadMinuta tela;
    calculada(tela);
    ASSERT_TRUE(tela.BtGravarClick());
    EXPECT_EQ(gravada(), peloSistema);
}

TEST_F(Minutas, GoodsThatAreGivenUpAreOfTheUsualType)
{
    TfrmCadMinuta tela;
    calculada(tela);
    ModalScript modal;
    modal.then<TfrmMercadoriaEspecificas>([](auto &tipos) { tipos.BtCancelar.click(); });
    tela.btnTiposMercadoria.click();
    EXPECT_TRUE(tela.cdsRegraMercadoria.isEmpty());
    tela.btnCalcular.click();
    EXPECT_EQ(tela.cdsRegraMercadoria.countRows(), 1);
    ASSERT_TRUE(tela.BtGravarClick());
    EXPECT_EQ(gravada(), peloSistema);
}

TEST_F(Minutas, WhoMeansARecipientWhoIsUnknownDoesNotSaveTheFormerOne)
{
    TfrmCadMinuta tela;
    calculada(tela);
    ASSERT_TRUE(tela.BtGravarClick());
    tela.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&tela));
    tela.btnEditar2.click();
    tela.Destinatario.edtCnpj.setFocus();
    QTest::keyClicks(&tela.Destinatario.edtCnpj, "45997418000153");
    disse.clear();
    tela.BtGravar.click();
    EXPECT_THAT(disse.texts(), ElementsAre("Cliente não cadastrado"));
    EXPECT_TRUE(tela.Editando());
    documento(tela.Destinatario, "");
    digita(tela, {{"DESTINATARIO_NOME", "MARINA"}});
    EXPECT_TRUE(tela.BtGravarClick());
    EXPECT_EQ(valorAqui("select DESTINATARIO_NOME || coalesce(DESTINATARIO_CNPJ, '') || coalesce(COD_DESTINATARIO, '') "
                        "|| ' ' || VALOR_TOTAL from MINUTAS_DESPACHO"),
              "MARINA 160.6190");
}

TEST_F(Minutas, WhereCustomersShareADocumentTheClerkSaysWhichIsMeant)
{
    banco.execute("insert into CLIENTE (COD_STATUS, COD_CLIENTE, CNPJ, RAZAOSOCIAL, COD_TABELA) "
                  "values (1, 'C', '90720002000148', 'ALVORADA, OBRA 2', 7)");
    TfrmCadMinuta tela;
    tela.BtInserir.click();
    ModalScript modal;
    documento(tela.Remetente, "90720002000148"); // and gives up
    EXPECT_TRUE(tela.TbPrincipal.isNull("COD_REMETENTE"));
    modal.then<TfrmModeloPesquisa>([](auto &pesquisa) {
        pesquisa.TbPrincipal.locate("COD_CLIENTE", "C");
        pesquisa.BtGravar.click();
    });
    documento(tela.Remetente, "90720002000148");
    EXPECT_EQ(tela.TbPrincipal.string("REMETENTE_COD_TABELA"), "7");
}

TEST_F(Minutas, KnowsItsPartiesAsTheirRegistersStandNow)
{
    TfrmCadMinuta tela;
    calculada(tela);
    ASSERT_TRUE(tela.BtGravarClick());
    banco.execute("update CLIENTE set COD_TABELA = 7 where COD_CLIENTE = 'A'");
    tela.BtInserir.click();
    documento(tela.Remetente, "90720002000148");
    EXPECT_EQ(tela.TbPrincipal.string("REMETENTE_COD_TABELA"), "7");
    banco.execute("insert into CLIENTE (COD_STATUS, COD_CLIENTE, CNPJ, RAZAOSOCIAL) "
                  "values (1, 'C', '90740004000107', 'BOA SERRA')");
    documento(tela.Destinatario, "90740004000107");
    EXPECT_EQ(tela.TbPrincipal.string("COD_DESTINATARIO"), "C");
}

TEST_F(Minutas, GoesByThePayersTableAndAnyCubedWeight)
{
    TfrmCadMinuta tela;
    calculada(tela);
    digita(tela, {{"PESO_CUBADO", 250}});
    tela.btnCalcular.click();
    EXPECT_EQ(tela.edtTotalFrete.text(), "105,31");

    digita(tela, {{"CIF_FOB", "F"}});
    tela.btnCalcular.click();
    EXPECT_THAT(disse.texts(), ElementsAre("Não existe regra para a tabela na rota escolhida"));
    EXPECT_TRUE(tela.cdsMinutaComposicao.isEmpty());
    EXPECT_EQ(tela.edtTotalFrete.text(), "105,31");
    disse.answer(Answer::Yes); // it is the price that was agreed on
    ASSERT_TRUE(tela.BtGravarClick());
    EXPECT_THAT(gravada(), Contem("M 105.3095"));
}

TEST_F(Minutas, IsTaxedByItsPayerWhoeverWasChosenLast)
{
    banco.execute("update CLIENTE set INSCRICAO = 'ISENTO' where COD_CLIENTE = 'B'");
    banco.execute("insert into IMPOSTOS_REGRAS (COD_IMPOSTO_REGRA, COD_IMPOSTO, COD_ROTA, ALIQUOTA, CONTRIBUINTE) "
                  "values (2, 1, 1, 17, 'F')");
    TfrmCadMinuta tela;
    calculada(tela);
    const auto aliquota = [&] {
        tela.btnCalcular.click();
        return tela.TbPrincipal.money("ALIQUOTA").toShortest();
    };
    EXPECT_EQ(aliquota(), "12");
    digita(tela, {{"CIF_FOB", "F"}, {"COD_TABELA", 0}});
    EXPECT_EQ(aliquota(), "17");
    documento(tela.Remetente, "90.720.002/0001-48");
    documento(tela.Destinatario, "90.720.002/0001-48");
    documento(tela.Remetente, "11222333000181");
    digita(tela, {{"COD_TABELA", 0}});
    EXPECT_EQ(aliquota(), "12");
    disse.answer(Answer::Yes);
    digita(tela, {{"VALOR_TOTAL", 300}});
    ASSERT_TRUE(tela.BtGravarClick());
    EXPECT_EQ(tela.TbPrincipal.money("ALIQUOTA").toShortest(), "12") << "a typed total, too";
}

TEST_F(Minutas, ACorrectedNoteIsPricedAnew)
{
    TfrmCadMinuta tela;
    calculada(tela);
    ASSERT_TRUE(tela.BtGravarClick());
    const auto salvaCom = [&](const QList<std::pair<QString, QVariant>> &campos) {
        tela.btnEditar2Click();
        digita(tela, campos);
        EXPECT_TRUE(tela.BtGravarClick());
        return valorAqui("select M.VALOR_TOTAL || ' ' || T.PESO from MINUTAS_DESPACHO M "
                         "join MINUTA_DESP_TIPO_MERCADORIA T using (COD_MINUTA_DESPACHO)");
    };
    EXPECT_EQ(salvaCom({{"PESO", 5000}}), "1156.1900 5000.0000");
    EXPECT_EQ(disse.last(), "O frete não foi calculado para estes dados.\r\nDeseja calculá-lo agora?");
    disse.answer(Answer::No);
    EXPECT_THAT(salvaCom({{"PESO", 500}}), Contem("1156.1900")) << "as was agreed";
    disse.clear();
    EXPECT_THAT(salvaCom({{"OBS", "ANA"}}), Contem("1156.1900"));
    EXPECT_THAT(disse.texts(), IsEmpty());

    tela.btnEditar2Click();
    digita(tela, {{"COD_TABELA", 7}});
    tela.btnCalcular.click(); // which has no price; the former one is agreed on
    disse.answer(Answer::Yes);
    digita(tela, {{"VALOR_TOTAL", "1156,19"}});
    tela.btnCalcular.click(); // once more
    ASSERT_TRUE(tela.BtGravarClick());
    EXPECT_THAT(gravada(), Contem("M 1156.1900"));
}

TEST_F(Minutas, ATypedTotalCountsOnlyWhenItIsForced)
{
    TfrmCadMinuta tela;
    calculada(tela);
    const auto salvaCom = [&](int total) {
        tela.btnEditar2Click();
        digita(tela, {{"VALOR_TOTAL", total}});
        EXPECT_TRUE(tela.BtGravarClick());
        return gravada();
    };
    disse.answer(Answer::No);
    EXPECT_EQ(salvaCom(200), peloSistema);
    tela.btnEditar2Click();
    digita(tela, {{"VALOR_TOTAL", 200}});
    disse.answer(Answer::Cancel);
    EXPECT_FALSE(tela.BtGravarClick()) << "given up, it is no answer";
    tela.BtCancelarClick();
    parametros("ITEM_CTRC_PADRAO = null");
    EXPECT_EQ(salvaCom(200), peloSistema);
    EXPECT_TRUE(disse.last().startsWith("Não é possível alterar o valor total,"));
    parametros("ITEM_CTRC_PADRAO = 4");
    disse.answer(Answer::Yes);
    EXPECT_EQ(salvaCom(200), "M 200.0000 200.0000 24.0000 - 4=200.0000");
    disse.clear();
    EXPECT_EQ(salvaCom(300), "M 300.0000 300.0000 36.0000 - 4=300.0000");
    EXPECT_THAT(disse.texts(), IsEmpty());

    tela.btnEditar2Click();
    digita(tela, {{"PESO", 5000}, {"COD_TABELA", 7}});
    tela.btnCalcular.click(); // which has no price
    EXPECT_TRUE(tela.BtGravarClick());
    EXPECT_EQ(gravada(), "M 300.0000 300.0000 36.0000 - 4=300.0000");
}

TEST_F(Minutas, TakesTheNextNumberOfItsBranchWhenAColleagueWasQuicker)
{
    minuta(40, 2);
    TfrmCadMinuta tela;
    calculada(tela);
    minuta(1, 1);
    ASSERT_TRUE(tela.BtGravarClick());
    EXPECT_TRUE(disse.last().endsWith("salva com o número 2."));
    EXPECT_EQ(valorAqui("select list(distinct COD_MINUTA_DESPACHO) from MINUTA_DESP_COMPOSICAO"), "2");
}

TEST_F(Minutas, IsNotRepricedByAColleagueWhileItIsEdited)
{
    minuta(1, 1);
    TfrmCadMinuta tela;
    tela.BtEditar.click();
    tela.btnEditar2.click();
    EXPECT_THROW(banco.execute("update MINUTAS_DESPACHO set VALOR_TOTAL = 20"), DatabaseError);
    tela.BtCancelar.click();
    EXPECT_NO_THROW(banco.execute("update MINUTAS_DESPACHO set VALOR_TOTAL = 20"));
}

TEST_F(Minutas, ARefusedDetailLeavesTheStoredNoteWhole)
{
    banco.execute("alter table MINUTA_DESP_COMPOSICAO add check (VALOR < 1000)");
    TfrmCadMinuta tela;
    calculada(tela);
    ASSERT_TRUE(tela.BtGravarClick());
    tela.btnEditar2.click();
    digita(tela, {{"PESO", 50000}});
    tela.btnCalcular.click();
    EXPECT_FALSE(tela.BtGravarClick());
    EXPECT_EQ(gravada(), peloSistema);
}

TEST_F(Minutas, PrintsTwoCopiesAndAsksTheSecondTime)
{
    TfrmCadMinuta tela;
    calculada(tela);
    ASSERT_TRUE(tela.BtGravarClick());
    tela.btnImprimirClick();
    disse.answer(Answer::No);
    tela.btnImprimirClick();
    EXPECT_THAT(disse.texts(), ElementsAre("Esta minuta já foi impressa pelo usuário\r\nMARIA.\r\nDeseja continuar?"));
    ASSERT_EQ(mostrados.size(), 1u);
    EXPECT_EQ(mostrados[0].pageCount(), 1);
    for (const char *texto : {"000.001", "ALVORADA", "BAZAR", "160,62"})
        EXPECT_EQ(mostrados[0].find(texto).size(), 2u) << texto;
    disse.answer(Answer::Yes);
    EXPECT_TRUE(tela.BtExcluirClick()) << qPrintable(disse.last());
}

TEST_F(Minutas, InAListedBranchAPrintedNoteIsSeenOnlyWithTheRight)
{
    QFile instalacao(banco.folder() + "Instalacao.conf");
    ASSERT_TRUE(instalacao.open(QIODevice::Append));
    instalacao.write("\nminuta.filiais_somente_nao_impressas = " + dados.qrFilial.string("CNPJ").toLatin1() + '\n');
    instalacao.close();
    Settings::reload();
    minuta(1, 1);
    minuta(2, 1);
    TfrmCadMinuta tela;
    tela.BtEditar.click();
    tela.btnImprimirClick();
    EXPECT_EQ(tela.TbPrincipal.countRows(), 1);

    dados.UserControl1->GravaDireitos(201, TUserControl::Direitos::todos());
    ASSERT_EQ(dados.UserControl1->VerificaLogin("MARIA", "ABC"), TUserControl::Ok);
    EXPECT_EQ(TfrmCadMinuta().TbPrincipal.countRows(), 2);
}

TEST_F(Minutas, TheListIsPrintedAndExported)
{
    minuta(1, 1);
    minuta(2, 2, 1);
    banco.execute("update MINUTAS_DESPACHO set VALOR_TOTAL = 20.125 where COD_MINUTA_DESPACHO = 1");
    ImprimeMinuta(1, 1);
    EXPECT_EQ(mostrados[0].find("20,12").size(), 2u);
    mostrados.clear();
    const auto janela = dialogo("TfrmRelatorioMinuta");
    parte<Edit>(*janela, "edtRemetente").setText("90.720.002/0001-48");
    janela->BtGravarClick();
    ASSERT_EQ(mostrados.size(), 1u);
    EXPECT_EQ(mostrados[0].find("Valor Total 30,12").size(), 1u) << "as on the notes themselves";

    FileDialog::Script arquivos;
    auto &exportar = parte<Button>(*janela, "btnCsv");
    parte<Edit>(*janela, "edtDataInicio").setValue(QDate(2026, 3, 11));
    exportar.click();
    parte<Edit>(*janela, "edtDataFim").setValue(QDate(2026, 3, 11));
    exportar.click(); // no file is chosen
    arquivos.answer(banco.folder() + "minutas.csv");
    exportar.click();
    EXPECT_THAT(disse.texts(), ElementsAre("Informe a data final", "Concluído"));
    QFile csv(banco.folder() + "minutas.csv");
    ASSERT_TRUE(csv.open(QIODevice::ReadOnly));
    EXPECT_TRUE(
        csv.readLine().startsWith(marcaUtf8 + QByteArray("COD_MINUTA_DESPACHO;COD_FILIAL;DATA;DESTINATARIO_NOME;")));
    EXPECT_THAT(csv.readAll().toStdString(), testing::MatchesRegex("2;2;11/03/2026;;;Cif;\"10,00\";OUTRA;MARIA;\r\n"));
}

TEST_F(Minutas, APeriodOfOneBranchIsDeleted)
{
    for (int dia = 0; dia < 4; ++dia) minuta(dia + 1, 1, dia);
    minuta(9, 2, 1);
    const auto janela = dialogo("TfrmExcluirMinuta");
    parte<LookupBox>(*janela, "edtFilial").setValue(1);
    parte<Edit>(*janela, "edtDataInicio").setValue(QDate(2026, 3, 11));
    parte<Edit>(*janela, "edtDataFim").setValue(QDate(2026, 3, 12));
    const auto exclui = [&] {
        disse.answer(Answer::Yes);
        janela->BtGravarClick();
        return disse.last();
    };
    {
        const TransactionGuard colega(banco.connection);
        banco.execute("update MINUTAS_DESPACHO set OBS = 'X' where COD_MINUTA_DESPACHO = 3");
        EXPECT_THAT(exclui(), Contem("Nenhuma minuta foi excluída. Verifique a minuta 3"));
    }
    janela->BtGravarClick();
    EXPECT_THAT(disse.last(), Contem("Minutas: 2")); // a wrong year shows before they are gone
    EXPECT_EQ(exclui(), "Finalizado com sucesso");
    EXPECT_EQ(exclui(), "Nenhum resultado atendeu à consulta");
    EXPECT_EQ(valorAqui("select list(COD_MINUTA_DESPACHO) from MINUTAS_DESPACHO"), "1,4,9");
}

// ---- Reception ------------------------------------------------------------------------------------------------------

struct Recebimento : Despacho
{
    int nota = 4566; // of the latest one
    Recebimento() { parametros("ULTIMO_RECEBIDO = 120, NUMERO = 100"); }
    bool recebe(TfrmRecebemercadoria &tela, const QVariant &grupos = {})
    {
        if (!tela.Editando()) tela.BtInserirClick(), ++nota;
        digita(tela, {{"COD_ROTA", 1},
                      {"NF", nota},
                      {"VOLUMES", 10},
                      {"AGRUPAMENTO", grupos},
                      {"COD_ESPECIE_MERCADORIA", 90},
                      {"DESTINO", "bazar"}});
        disse.clear();
        disse.answer(Answer::No); // to the labels
        return tela.BtGravarClick();
    }
    QString contadores() { return valorAqui("select ULTIMO_RECEBIDO || ' ' || NUMERO from PARAMETROS_CTRC"); }
};

TEST_F(Recebimento, BeginsItsBillAndLabelsItsVolumes)
{
    TfrmRecebemercadoria tela;
    EXPECT_FALSE(recebe(tela, 12));
    EXPECT_EQ(disse.last(), "Número de volumes menor do que o agrupamento");
    ASSERT_TRUE(recebe(tela));
    EXPECT_EQ(contadores(), "121 121");
    EXPECT_EQ(valorAqui("select CODIGO || ' ' || MODELO || CANCELADO || TIPO_CALCULO from CTRC"), "121 57FS");
    EXPECT_EQ(valorAqui("select CODIGO_BARRAS from RECEBE_MERCADORIAS"), "01000121");
    const auto etiquetas = EtiquetaRecebimento::De(121, 1);
    EXPECT_EQ(etiquetas.copias, 10);
    for (const char *texto : {"CPQ", "CWB", "FD", "4.567", "BAZAR"})
        EXPECT_EQ(etiquetas.etiqueta.find(texto).size(), 1u) << texto;
    const QString papel = banco.folder() + "etiqueta";
    etiquetas.etiqueta.savePdf(papel);
    run("pdftoppm", {"-r", "203", "-singlefile", "-png", papel, papel}); // a label printer's dots
    EXPECT_EQ(run("zbarimg", {"-q", "--raw", papel + ".png"}), "01000121\n");

    tela.btnEditar2.click();
    ASSERT_TRUE(recebe(tela, 2));
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("2 etiquetas")));
    EXPECT_EQ(EtiquetaRecebimento::De(121, 1).copias, 2);
    EXPECT_EQ(valorAqui("select count(*) from CTRC"), "1");
}

TEST_F(Recebimento, BeginsItsBillOnce)
{
    TfrmRecebemercadoria tela;
    ASSERT_TRUE(recebe(tela));
    banco.execute("delete from CTRC"); // the customer took the goods back
    tela.btnEditar2.click();
    ASSERT_TRUE(recebe(tela, 2));
    EXPECT_EQ(valorAqui("select count(*) from CTRC"), "0");
}

TEST_F(Recebimento, TakesARecipientOfSixtyLettersAndShowsALongerStoredOneWhole)
{
    banco.execute("insert into RECEBE_MERCADORIAS (COD_CTRC, COD_FILIAL, DESTINO) values (5, 1, lpad('', 70, 'A'))");
    TfrmRecebemercadoria tela;
    tela.BtEditar.click();
    EXPECT_EQ(tela.edtDestino.text().size(), 70);
    tela.BtInserirClick();
    tela.edtDestino.insert(QString(70, u'B'));
    EXPECT_EQ(tela.edtDestino.text().size(), 60);
}

TEST_F(Recebimento, TakesANumberThatNoBillHasAndTellsOfOneThatIsThereAllTheSame)
{
    parametros("NUMERO = 500");
    banco.execute("insert into CTRC (CODIGO, COD_FILIAL) values (502, 1)");
    TfrmRecebemercadoria tela, colega;
    tela.BtInserir.click();
    ASSERT_TRUE(recebe(colega));
    ++nota;
    ASSERT_TRUE(recebe(tela));
    EXPECT_TRUE(disse.texts().value(0).startsWith("Já existe o CTRC 502"));
    EXPECT_EQ(contadores(), "502 502");
}

TEST_F(Recebimento, OfAnotherBranchIsCorrectedWithItsRoute)
{
    // The head office has corrected the route last.
    banco.execute("insert into ROTA (COD_ROTA, DESCRICAO, COD_FILIAL, COD_FILIAL_ORIGEM, COD_FILIAL_DESTINO, "
                  "COD_ORIGEM, COD_DESTINO) values (2, 'CURITIBA - CAMPINAS', 1, 2, 1, 72, 71)");
    banco.execute("insert into RECEBE_MERCADORIAS (COD_CTRC, COD_FILIAL, NF, VOLUMES, DESTINO, COD_ROTA, "
                  "COD_ESPECIE_MERCADORIA) values (5, 2, 1, 1, 'BAZAR', 2, 90)");
    TfrmRecebemercadoria tela;
    tela.BtEditar.click();
    EXPECT_EQ(tela.edtRota.text(), "CURITIBA - CAMPINAS");
    tela.btnEditar2.click();
    tela.edtVolumes.setValue(7);
    disse.answer(Answer::No);
    ASSERT_TRUE(tela.BtGravarClick()) << qPrintable(disse.last());
    ASSERT_TRUE(recebe(tela)); // a new one has those of this branch again
}

// Bills have no gaps: the one that is typed keeps its number, and one that is given up leaves it to the next.
TEST_F(Recebimento, GoesPastTheBillThatAColleagueIsTyping)
{
    parametros("NUMERO = 120");
    TfrmRecebemercadoria tela;
    const auto recebeDuasEnquantoDigita = [&](int reservado, bool salva) {
        TransactionGuard colega(banco.connection);
        banco.execute("insert into CTRC (CODIGO, COD_FILIAL) values (:numero, 1)", {{"numero", reservado}});
        EXPECT_TRUE(recebe(tela) && recebe(tela)) << qPrintable(disse.last());
        EXPECT_EQ(banco.value("select CODIGO from NUMERA_CTRC(1, :numero)", {{"numero", reservado}}), reservado);
        if (salva) colega.commit();
    };
    recebeDuasEnquantoDigita(121, true);
    EXPECT_EQ(contadores(), "123 123");
    recebeDuasEnquantoDigita(124, false);
    EXPECT_EQ(valor("select list(CODIGO) from (select CODIGO from CTRC order by 1)"), "121,122,123,125,126");
    EXPECT_TRUE(recebe(tela));
    EXPECT_EQ(tela.TbPrincipal.string("CODIGO_BARRAS"), "01000124");
    EXPECT_TRUE(recebe(tela));
    EXPECT_EQ(contadores(), "127 127");
}

TEST_F(Recebimento, ARefusedBillLeavesNothingBehind)
{
    parametros("COD_CFOP = 1");
    TfrmRecebemercadoria tela;
    EXPECT_FALSE(recebe(tela));
    EXPECT_TRUE(disse.last().startsWith("Erro ao salvar o cadastro"));
    EXPECT_EQ(contadores(), "120 100");
    EXPECT_EQ(valorAqui("select count(*) from RECEBE_MERCADORIAS"), "0");
}

} // namespace
