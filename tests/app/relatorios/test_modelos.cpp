#include "relatorios.h"

#include "app/relatorios/EditorRelatorio.h"
#include "app/relatorios/Modelos.h"

using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

namespace {

// As the windows print it: the statement alone names what is wanted, and no other window of this computer sees it.
TEST_F(Relatorios, AStoredReportReadsTheParametersOfItsConnection)
{
    banco.execute("insert into COLETAS (COD_COLETA, COD_FILIAL, SOLICITANTE) values (7, 1, 'Marta')");
    banco.execute("insert into COLETAS (COD_COLETA, COD_FILIAL, SOLICITANTE) values (8, 1, 'Outra pessoa')");
    banco.execute("update PARAMETRO_RELATORIO set INTEIRO_1 = 8, INTEIRO_2 = 1"); // another station
    dados.script.execute("update PARAMETRO_RELATORIO set INTEIRO_1 = 7, INTEIRO_2 = 1");
    ImprimeRelatorioModelo("COLETA_MERCADORIA");
    ASSERT_EQ(mostrados.size(), 1u);
    EXPECT_THAT(impresso(0), AllOf(HasSubstr("000.007"), HasSubstr("Marta"), Not(HasSubstr("Outra"))));

    EXPECT_TRUE(Preview::icon) << "its buttons have pictures";

    ImprimeRelatorioModelo("NENHUM");
    EXPECT_EQ(disse.last(), "Relatório NENHUM não encontrado");
}

TEST_F(Relatorios, OfTwoBranchesWithOneNameEachPrintsItsOwn)
{
    for (const char *de : {"a matriz", "a filial"}) {
        modelo("MEU", QStringLiteral("<report><data>select 1 from RDB$DATABASE</data>"
                                     "<detail><text>d%1</text></detail></report>")
                          .arg(de));
        banco.execute("insert into RELATORIO_SISTEMA (COD_RELATORIO_SISTEMA, COD_RELATORIO, DESCRICAO, NOME) "
                      "select max(ITEM_ID), max(ITEM_ID), :de, 'MEU' from RB_ITEM",
                      {{"de", de}});
    }
    dados.qrRelatorioNoSistema.reopen();
    for (const char *de : {"a filial", "a matriz"}) {
        dados.qrRelatorioNoSistema.locate("DESCRICAO", de);
        Modelos::ImprimeDoMenu();
        EXPECT_THAT(impresso(), HasSubstr(de));
    }
}

TEST_F(Relatorios, WhatTheProgramPrintsWithStays)
{
    const auto lista = dialogo("TfrmDesenhar_Relatorio");
    const auto formulario = [&] { return banco.value("select count(*) from RB_ITEM").toInt(); };
    const int before = formulario();
    ASSERT_GT(before, 0);
    parte<Button>(*lista, "btnExcluir").click();
    EXPECT_THAT(disse.last(), Contem("não excluído"));
    EXPECT_EQ(formulario(), before);

    // Whoever changes it can't leave the others without their paper, and gets it back as it was.
    const QString paper = "CARTA_CORRECAO_CTRC", original = Modelos::Texto(paper);
    TfrmEditorRelatorio editor(paper);
    editor.Relatorio.escreve("<report><text>{Soma(</text></report>");
    EXPECT_FALSE(editor.Grava());
    EXPECT_EQ(Modelos::Texto(paper), original);
    editor.Relatorio.escreve("<report/>");
    EXPECT_TRUE(editor.Grava());
    parte<Grid>(*lista, "grdModelos").model().dataset()->locate("NAME", paper);
    disse.answer(Message::Answer::Yes);
    parte<Button>(*lista, "btnExcluir").click();
    EXPECT_EQ(Modelos::Texto(paper), original);
}

TEST_F(Relatorios, AStoredReportOnlyReads)
{
    banco.execute("insert into SETOR (COD_SETOR, DESCRICAO) values (1, 'VENDAS')");
    const struct
    {
        const char *sql;
        bool passes;
    } cases[] = {
        {"/* todos */ -- os setores\nselect COD_SETOR from SETOR", true},
        {"with S as (select 1 as A from RDB$DATABASE) select A from S", true},
        {"select NUMERO from LISTA_NUMEROS(1, 3)", true},
        {"delete from SETOR", false},
        {"delete from SETOR returning COD_SETOR", false},
        {"-- select\ndelete from SETOR", false},
        {"execute block returns (A integer) as begin update SETOR set DESCRICAO = 'X'; for select 1 "
         "from RDB$DATABASE into :A do suspend; end",
         false},
    };
    const auto setores = [this] { return dados.IB_Frelvano.value("select list(COD_SETOR || DESCRICAO) from SETOR"); };
    const QVariant before = setores();
    for (const bool started : {false, true}) {
        if (started) dados.transacao.start();
        for (const auto &c : cases) {
            if (c.passes) EXPECT_TRUE(Modelos::Consulta(c.sql)->first()) << c.sql;
            else EXPECT_THROW(Modelos::Consulta(c.sql), ReportError) << c.sql;
        }
        EXPECT_EQ(setores(), before);
    }
    dados.transacao.rollback();
}

} // namespace
