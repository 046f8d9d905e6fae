#include "programa.h"

#include "data/memorytable.h"

#include <QDir>

TEST(RotinasSistema, FindTheTableOfAStatement)
{
    const struct
    {
        const char *sql, *verb, *table;
    } cases[] = {{" update CLIENTE set NOME = 'X'", "UPDATE", "CLIENTE"},
                 {"DELETE FROM\r\nrota where 1 = 1", "DELETE", "ROTA"},
                 {"delete ROTA", "DELETE", "ROTA"},
                 {"insert into SETOR(COD_SETOR) values (1)", "INSERT", "SETOR"},
                 {"execute procedure X", "EXECUTE", ""},
                 {"", "", ""}};
    for (const auto &c : cases) {
        QString verb, table = "?";
        PegaTabelaDoComando(c.sql, verb, table);
        EXPECT_EQ(verb, c.verb) << c.sql;
        EXPECT_EQ(table, c.table) << c.sql;
    }
    EXPECT_EQ(PegaNomeTabela("FROM Cliente C join UF on 1 = 1"), "CLIENTE");
    EXPECT_EQ(PegaNomeTabela("FROM CLIENTE, UF"), "CLIENTE");
    EXPECT_EQ(PegaNomeTabela(" "), "");
}

class RotinasDoSistema : public Programa
{
protected:
    QString path(const char *name) const { return banco.folder() + QLatin1String(name); }
    void write(const char *name, const QByteArray &text) const
    {
        QDir().mkpath(QFileInfo(path(name)).path());
        Paths::writeWhole(path(name), text);
    }
};

TEST_F(RotinasDoSistema, AFreeCodeIsNeitherTakenNorAboutToBe)
{
    insere("SETOR", {{"COD_SETOR", 900}, {"DESCRICAO", "GRAVADO"}});
    const TransactionGuard colleague(banco.connection);
    insere("SETOR", {{"COD_SETOR", 901}, {"DESCRICAO", "A GRAVAR"}});

    Query setores(dados.IB_Frelvano);
    setores.select("select * from SETOR").editable().open();
    setores.insert();
    setores.set("DESCRICAO", "NOVO");
    PostaComCodigoLivre(setores, "COD_SETOR", 900);
    EXPECT_EQ(valor("select COD_SETOR from SETOR where DESCRICAO = 'NOVO'"), "902");

    setores.insert(); // without a description
    EXPECT_THROW(PostaComCodigoLivre(setores, "COD_SETOR", 903), DatabaseError);
    EXPECT_FALSE(setores.isEditing());
}

TEST_F(RotinasDoSistema, NextCodesCountWhatTheOpenTransactionWrote)
{
    banco.execute("delete from SETOR");
    EXPECT_EQ(ProximoCodigo("SETOR", "COD_SETOR"), 1);
    dados.transacao.start();
    dados.IB_Frelvano.execute("insert into SETOR (COD_SETOR, DESCRICAO, COD_FILIAL) values (41, 'X', 1)");
    EXPECT_EQ(ProximoCodigo("SETOR", "COD_SETOR"), 42);
    EXPECT_EQ(ProximoCodigo("SETOR", "COD_SETOR", "where COD_FILIAL = :filial", {{"filial", 2}}), 1);
    dados.transacao.rollback();
    const qint64 first = ValorGenerator("GEN_RELATORIO_SISTEMA");
    EXPECT_EQ(ValorGenerator("GEN_RELATORIO_SISTEMA"), first + 1);
    EXPECT_EQ(PegaChavePrimaria("setor"), "COD_SETOR");
    EXPECT_EQ(PegaChavePrimaria("FILIAL"), "CNPJ");
    EXPECT_TRUE(ExisteCampo("DESCRICAO", "SETOR"));
    EXPECT_FALSE(ExisteCampo("NADA", "SETOR"));
}

TEST_F(RotinasDoSistema, ACopyInMemoryMayStartWithARowOfZeros)
{
    Query empty(dados.IB_Frelvano);
    empty.select("select COD_SETOR, DESCRICAO from SETOR where 1 = 0");
    MemoryTable copy;
    CopiaParaClientDataSet(copy, empty, false);
    EXPECT_TRUE(copy.isEmpty());
    CopiaParaClientDataSet(copy, empty, true);
    ASSERT_TRUE(copy.first());
    EXPECT_EQ(copy.value("COD_SETOR"), 0);
    EXPECT_EQ(copy.string("DESCRICAO"), "");
}

TEST_F(RotinasDoSistema, CsvIsOneLineARowThatNoSpreadsheetReadsOtherwise)
{
    Query rows(dados.IB_Frelvano);
    rows.select("select 1 as CODIGO, 'São' as nome, cast('2026-03-05' as date) as DIA, "
                "cast(1.5 as numeric(15,2)) as VALOR "
                "from RDB$DATABASE");
    GravaCSV(rows, path("x.csv"));
    EXPECT_EQ(contentOf(path("x.csv")),
              marcaUtf8 + QByteArray("CODIGO;NOME;DIA;VALOR;\r\n1;São;05/03/2026;\"1,50\";\r\n"));
}

TEST_F(RotinasDoSistema, FilesHaveWindowsNames)
{
    write("Cte/Transmitidos/a.XML", "1\n2\n3");
    EXPECT_TRUE(ArquivoExiste("C:\\CTE\\transmitidos\\A.xml"));
    EXPECT_EQ(ContaLinhas("cte\\transmitidos\\a.xml"), 3);
    EXPECT_EQ(ArquivosDaPasta("CTE\\TRANSMITIDOS", "*.xml"), QStringList("a.XML"));
    EXPECT_EQ(ArquivosDaPasta("cte", "*.*"), QStringList("Transmitidos"));
    EXPECT_EQ(TiraExtensao("C:\\a.b\\c"), "C:\\a.b\\c");
    EXPECT_EQ(TiraExtensao("a.b.c"), "a.b");
}

TEST_F(RotinasDoSistema, AFolderIsClearedWithoutFollowingLinks)
{
    write("fora/fica", "x");
    write("limpa/a/b/c", "x");
    QFile::link(path("fora"), path("limpa/atalho"));
    QFile::link(path("fora"), path("atalho"));
    EXPECT_TRUE(LimpaPasta("atalho\\"));
    EXPECT_TRUE(LimpaPasta("LIMPA"));
    EXPECT_FALSE(QDir(path("limpa")).exists());
    EXPECT_TRUE(QFile::exists(path("fora/fica")));
    EXPECT_FALSE(LimpaPasta("limpa"));
    EXPECT_FALSE(LimpaPasta("")); // not the program's own
    EXPECT_TRUE(QFile::exists(path("FRELVANO.FDB")));
}

TEST_F(RotinasDoSistema, PrinterPathsOfTheLogonServerAreItsShares)
{
    write("Instalacao.conf", "servidor.logon = SRV\n");
    Settings::reload();
    const struct
    {
        const char *path, *normal;
    } cases[] = {{"lpt1", "LPT1"},
                 {"\\\\SRV\\Matricial", "Matricial"},
                 {"\\\\srv\\Matricial", "\\\\SRV\\MATRICIAL"},
                 {"/dev/usb/lp0", "/dev/usb/lp0"}};
    for (const auto &c : cases) EXPECT_EQ(CaminhoImpressora(c.path), c.normal);
    EXPECT_EQ(CaminhoImpressora(""), "");
    EXPECT_EQ(disse.last(), u"Impressora não instalada");
    EXPECT_TRUE(TestaImpressora("/dev/null"));
    for (const char *noPort : {"LPT99", "MATRICIAL", "Instalacao.conf"}) EXPECT_FALSE(TestaImpressora(noPort));
    EXPECT_FALSE(QFile::exists(Paths::real("MATRICIAL")));
    EXPECT_FALSE(TestaImpressora("ausente\\lp"));
    EXPECT_TRUE(disse.last().endsWith("ausente\\lp"));
}

TEST_F(RotinasDoSistema, CitiesGoByTheirOfficialCode)
{
    EXPECT_EQ(PegaCidadePeloIbge("3106200").nome.toUpper(), "BELO HORIZONTE");
    EXPECT_EQ(PegaCodigoIbgeCidade("belo horizonte", "MG"), "3106200");
    EXPECT_EQ(PegaCodigoIbgeCidade("PAU D'ARCO", "PA"), "1505551");
    EXPECT_EQ(PegaCodigoIbgeCidade("SANTA BARBARA D OESTE", "SP"), "3545803");
    EXPECT_EQ(PegaCodigoIbgeCidade("SANTANA DO LIVRAMENTO", "RS"), "4317103");
    EXPECT_EQ(PegaCodigoIbgeCidade("NENHURES", "MG"), "");
    dados.IB_Cep.execute("delete from LOG_LOCALIDADE where LOC_NU = 5101837"); // younger than the postal codes
    EXPECT_EQ(PegaCidadePeloIbge("5101837").uf, "MT");
    EXPECT_EQ(PegaCodigoIbgeCidade("boa esperança do norte", "MT"), "5101837");
}
