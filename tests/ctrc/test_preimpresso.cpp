// Bills as text for pre-printed forms.
#include "../app/programa.h"

#include "base/clock.h"
#include "ctrc/PreImpresso.h"

namespace {

struct PreImpresso : Programa
{
    Clock::Fixed hoje{QDate(2026, 5, 4)};

    PreImpresso()
    {
        for (const char *sql :
             {"insert into IMPRESSORAS (COD_IMPRESSORA, TIPO, PORTA) values (77, 'TXT', 'ctrc.txt')",
              "insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL) values ('A', '11222333000181', 'PAPELARIA')",
              "insert into CTRC (CODIGO, COD_FILIAL, COD_CLIENTE_ORIGEM, COD_CFOP, CIF_FOB, REDESPACHO_FRETE, "
              "VALOR_TOTAL, ALIQUOTA, OBS) "
              "values (42, 1, 'A', 5353, 'F', 'A', 1234.5, 7.5, lpad('', 75, 'A') || 'B' || ascii_char(10) || 'C')",
              "insert into CTRC (CODIGO, COD_FILIAL, DATA_EMISSAO) values (43, 1, '2026-05-01')",
              "insert into CTRC_DADOS_IMPRESSOS (COD_CTRC, COD_FILIAL_CTRC, DESTINATARIO_NOME, NATUREZA_CARGA, "
              "DESTINATARIO_MUNICIPIO) values (42, 1, 'Papelão Ltda', 'papel', 'Itu')"})
            banco.execute(sql);
        parametros("COD_IMPRESSORA = 77, MARGEM_TOPO = 0, MARGEM_ESQUERDA = 10, IMPRIME_ACENTUADOS = 'F'");
    }
    QStringList lines() { return linhasDoArquivo(Paths::real("ctrc.txt")); }
    struct Place
    {
        int line, column;
        const char *text;
    };
    void expectAt(const QList<Place> &places)
    {
        const QStringList printed = lines();
        for (const auto &[line, column, text] : places)
            EXPECT_EQ(printed[line - 1].mid(column - 1, qsizetype(strlen(text))), text) << line << ", " << column;
    }
};

TEST_F(PreImpresso, EachValueFallsIntoItsBox)
{
    ASSERT_TRUE(ImprimeCTRCPreImpresso(42, 1, {2026, 5, 2}));
    EXPECT_EQ(lines().size(), 33);
    expectAt({{2, 95, "5.353"},
              {2, 134, "000.042"},
              {6, 89, "Papelao Ltda"},
              {12, 122, "X"},
              {15, 37, "X         FOB"},
              {19, 8, "PAPEL"},
              {23, 131, "1.234,50"},
              {25, 119, "7,5"},
              {28, 11, "B C"}});

    ASSERT_TRUE(ImprimeCTRCPreImpressoOstavira(42, 1, {2026, 5, 2}));
    EXPECT_EQ(lines().size(), 32);
    expectAt({{3, 111, "CTRC: 000.042"},
              {11, 83, "ITU"},
              {14, 130, "X"},
              {18, 21, "FATURAR DESTINATARIO"},
              {25, 93, "1.234,50"},
              {27, 91, "AAA"}});

    for (const auto &[tomador, cifFob, texto] :
         {std::tuple{"EXPEDIDOR", "C", "FATURAR REDESPACHO                            CIF"},
          {"RECEBEDOR", "F", "FATURAR CONSIGNATARIO         FOB"},
          {"REMETENTE", "C", "FATURAR REMETENTE                             CIF"}}) {
        banco.execute("update CTRC set TOMADOR_SERVICO = :tomador, CIF_FOB = :cifFob where CODIGO = 42",
                      {{"tomador", tomador}, {"cifFob", cifFob}});
        ASSERT_TRUE(ImprimeCTRCPreImpressoOstavira(42, 1, {2026, 5, 2}));
        expectAt({{18, 21, texto}});
    }

    parametros("MARGEM_ESQUERDA = 2");
    ASSERT_TRUE(ImprimeCTRCPreImpresso(42, 1, {2026, 5, 2}));
    expectAt({{19, 1, "PAPEL"}, {23, 125, "1.234,50"}});
}

TEST_F(PreImpresso, NoAmountIsLeftOut)
{
    banco.execute("update CTRC_DADOS_IMPRESSOS set VALOR_MERCADORIA = 40000, ESPECIE = 'CAIXAS DE PAPELAO ONDULADO', "
                  "PESO = 500");
    for (int nota = 1; nota <= 4; ++nota)
        insere(
            "NOTAS_FISCAIS_CTRC",
            {{"COD_CTRC", 42}, {"COD_FILIAL_CTRC", 1}, {"CODIGO", nota}, {"NUM_NOTA", QString::number(4710 + nota)}});
    // Toll and GRIS share a box; the collection fee has none of its own, nor have other values.
    constexpr int pedagio = 6, gris = 3, coleta = 7, outros = 0;
    for (const auto &[item, valor] : {std::pair{pedagio, "1234.5"}, {gris, "150"}, {coleta, "7.2"}, {outros, "10"}})
        insere("CTRC_COMPOSICAO", {{"COD_CTRC", 42},
                                   {"COD_FILIAL", 1},
                                   {"COD_CTRC_COMPOSICAO", item},
                                   {"COD_ITEM_CTRC", item},
                                   {"VALOR", valor}});
    ASSERT_TRUE(ImprimeCTRCPreImpresso(42, 1, {2026, 5, 2}));
    EXPECT_EQ(lines()[18].simplified(), "PAPEL CAIXAS DE PAPELAO 500 4711, 4712, 40.000,00");
    EXPECT_EQ(lines()[22].simplified(), "0,00 0,00 0,00 0,00 1.234,50/150,00 17,20 1.234,50");
    expectAt({{23, 114, "17,20"}, {23, 131, "1.234,50"}});
    ASSERT_TRUE(ImprimeCTRCPreImpressoOstavira(42, 1, {2026, 5, 2}));
    EXPECT_EQ(lines()[21].simplified(), "PAPEL CAIXAS DE 500 4711, 4712, 4713, 471 40.000,00");
}

TEST_F(PreImpresso, GoesOnAfterTheLastOneWithoutTheCancelledAndTheBegun)
{
    parametros("NUMERO = 45, ULTIMO_IMPRESSO = 42, MODELO_IMPRESSAO_CTRC = 'Impressao Pré Impresso - Quorvel'");
    banco.execute("insert into CTRC (CODIGO, COD_FILIAL, CANCELADO) values (44, 1, 'T')");
    banco.execute("insert into CTRC (CODIGO, COD_FILIAL) values (45, 1)"); // at the reception of its goods
    auto form = dialogo("TfrmImpressaoCTRC");
    EXPECT_EQ(parte<NumberEdit>(*form, "edtInicio").number(), 43);
    EXPECT_EQ(parte<NumberEdit>(*form, "edtFim").number(), 45);
    form->BtGravar.click();
    EXPECT_EQ(parte<Label>(*form, "lblInf").text(), u"Concluído. 1 enviados para impressão"_qs);
}

TEST_F(PreImpresso, OnlyWhatWasPrintedIsStampedAndCounted)
{
    parametros("NUMERO = 43, ULTIMO_IMPRESSO = 41, MODELO_IMPRESSAO_CTRC = 'DACTE'");
    banco.execute("delete from CTRC_DADOS_IMPRESSOS");
    auto form = dialogo("TfrmImpressaoCTRC");
    const auto stamped = [&] {
        return banco.value("select list(DATA_EMISSAO, ' ') from CTRC where COD_USUARIO_IMPRESSAO = 201").toString();
    };
    form->BtGravar.click();
    EXPECT_THAT(disse.last().toStdString(), testing::HasSubstr("modelo"));

    parametros("MODELO_IMPRESSAO_CTRC = 'Impressao Pré Impresso - Quorvel'");
    banco.execute("update IMPRESSORAS set PORTA = 'no/such/folder.txt' where COD_IMPRESSORA = 77");
    EXPECT_THROW(form->BtGravarClick(), std::runtime_error);
    EXPECT_EQ(parte<Label>(*form, "lblInf").text(), u"Interrompido. 0 enviados para impressão"_qs);

    Paths::writeWhole(Paths::real("ctrc.txt"), "no port\r\n");
    banco.execute("update IMPRESSORAS set TIPO = '', PORTA = '', NOME = 'ctrc.txt' where COD_IMPRESSORA = 77");
    form->BtGravar.click();
    EXPECT_THAT(disse.last().toStdString(), testing::HasSubstr("Verifique se a impressora está ligada"));
    EXPECT_THROW(ImprimeCTRCPreImpresso(42, 1, {2026, 5, 2}), std::runtime_error);
    EXPECT_EQ(lines(), QStringList{"no port"});
    EXPECT_EQ(stamped(), "");

    banco.execute("update IMPRESSORAS set TIPO = 'TXT', PORTA = 'ctrc.txt' where COD_IMPRESSORA = 77");
    form->BtGravar.click();
    EXPECT_EQ(stamped(), "2026-05-04 2026-05-01");
    EXPECT_EQ(banco.value("select ULTIMO_IMPRESSO from PARAMETROS_CTRC"), 43);
    EXPECT_EQ(parte<Label>(*form, "lblInf").text(), u"Concluído. 2 enviados para impressão"_qs);
    EXPECT_EQ(lines().filter("000.04").size(), 2); // the file holds them all
}

// Each form has its number and its price.
TEST_F(PreImpresso, ASecondAttemptGoesOnWhereTheFirstOneStopped)
{
    parametros("NUMERO = 43, MODELO_IMPRESSAO_CTRC = 'Impressao Pré Impresso - Quorvel'");
    banco.execute("delete from CTRC_DADOS_IMPRESSOS");
    banco.execute("create trigger SEM_PAPEL for PARAMETROS_CTRC after update as begin "
                  "if (new.ULTIMO_IMPRESSO = 42) then update IMPRESSORAS set PORTA = 'no/such/folder.txt'; end");
    auto form = dialogo("TfrmImpressaoCTRC");
    const auto para = [&] {
        EXPECT_THROW(form->BtGravarClick(), std::runtime_error);
        EXPECT_EQ(parte<NumberEdit>(*form, "edtInicio").number(), 43);
        EXPECT_EQ(linhas("select CODIGO from CTRC where DATA_IMPRESSAO is not null"), QStringList{"42"});
    };
    para();
    EXPECT_EQ(parte<Label>(*form, "lblInf").text(), u"Interrompido. 1 enviados para impressão"_qs);
    banco.execute("update IMPRESSORAS set PORTA = 'ctrc.txt'");
    {
        TransactionGuard colega(banco.connection);
        banco.execute("update CTRC set OBS = 'DE NOVO' where CODIGO = 43");
        para();
    }
    EXPECT_EQ(lines().filter("000.04").size(), 1) << "not while somebody is changing it";
    form->BtGravar.click();
    EXPECT_EQ(lines().filter("000.04").size(), 1);
    EXPECT_TRUE(lines()[1].contains("000.043"));
}

} // namespace
