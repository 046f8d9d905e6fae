#include "programa.h"

#include "app/Registros.h"
#include "app/inicio/Andamento.h"
#include "app/inicio/DefineBD.h"
#include "app/inicio/Manutencao.h"
#include "base/ansi.h"
#include "base/secret.h"

#include <QTest>

namespace {

// A program folder before the first start: the databases are there, nothing of the program runs.
class Inicio : public testing::Test
{
protected:
    TestDatabase banco{TestDatabase::Installation};
    Message::Script disse;
    ModalScript telas;

    Inicio()
    {
        Paths::setProgramFolder(banco.folder());
        Settings::reload();
    }
    QString arquivo(const char *nome) const { return banco.folder() + QLatin1String(nome); }
    QByteArray conteudo(const char *nome) const { return contentOf(arquivo(nome)); }
    void grava(const char *nome, const QByteArray &texto) const { Paths::writeWhole(arquivo(nome), texto); }
};

} // namespace

// ---- Ini.conf -----------------------------------------------------------------------------------------------------

TEST_F(Inicio, IniConfTellsWhereTheDatabasesAre)
{
    grava("Ini.conf", Ansi::encode(u"C:\\Dados\\ação.fdb\r\nC:\\Dados\\CEP.FDB\r\n1\r\n1\r\nservidor\r\n  \r\n"));
    IniConf conf = IniConf::le();
    EXPECT_EQ(conf.principal().database, "C:\\Dados\\ação.fdb"); // as the server sees it
    EXPECT_EQ(conf.principal().server, "servidor");
    EXPECT_EQ(conf.principal().port, 3050);
    EXPECT_EQ(conf.auxiliar().database, "C:\\Dados\\FRELVANO AUXILIAR.FDB");

    grava("Ini.conf", "FRELVANO.FDB\r\nCEP.FDB\r\n"); // an older, shorter one
    conf = IniConf::le();
    EXPECT_EQ(conf.principal().server, "");
    EXPECT_EQ(conf.postal().database, arquivo("CEP.FDB")); // the embedded engine opens it itself
    EXPECT_EQ(conf.conexao, "");

    grava("Ini.conf", "\xef\xbb\xbf/dados/São João.fdb\n"); // by an editor
    EXPECT_EQ(IniConf::le().banco, "/dados/São João.fdb");
}

TEST_F(Inicio, IniConfIsWrittenWholeOrNotAtAll)
{
    IniConf conf;
    conf.banco = "/dados/São João.fdb";
    conf.protocolo = "-1";
    conf.conexao = "0";
    conf.grava();
    EXPECT_EQ(conteudo("Ini.conf"), "/dados/S\xe3o Jo\xe3o.fdb\r\n\r\n-1\r\n0\r\n\r\n\r\n");
    const QByteArray before = conteudo("Ini.conf");
    conf.banco = "/dados/Łódź.fdb"; // would point elsewhere in the file's character set
    EXPECT_THROW(conf.grava(), std::runtime_error);
    EXPECT_EQ(conteudo("Ini.conf"), before);
}

TEST_F(Inicio, TheFirstStartAsksForTheDatabases)
{
    QFile::remove(arquivo("Ini.conf"));
    {
        TDados dados; // cancelled
        EXPECT_FALSE(dados.DataModuleCreate());
        EXPECT_TRUE(disse.last().startsWith("Não foi possível configurar o acesso"));
        EXPECT_FALSE(IniConf::existe());
    }
    disse.clear();
    TDados dados;
    telas.then<TFrDefineBD>([&](auto &form) {
        form.cbConexao.setValue("0");
        form.edCaminho.setText(arquivo("AUSENTE.FDB"));
        form.BtGravar.click();
        EXPECT_TRUE(disse.last().contains("pode não funcionar")) << "a wrong path is told, and one may correct it";
        form.edCaminho.setText(arquivo("FRELVANO.FDB"));
        form.edtBaseCeps.setText(arquivo("CEP.FDB"));
        form.BtGravar.click();
    });
    EXPECT_FALSE(dados.DataModuleCreate()); // the next start reads it
    EXPECT_EQ(disse.last(), "O sistema precisa ser reiniciado para\r\natualizar as configurações.");
    EXPECT_EQ(QString(conteudo("Ini.conf")),
              arquivo("FRELVANO.FDB") + "\r\n" + arquivo("CEP.FDB") + "\r\n-1\r\n0\r\n\r\n\r\n");
}

// ---- Start-up -----------------------------------------------------------------------------------------------------

TEST_F(Inicio, OpensEverythingAndPreparesTheFolders)
{
    TDados dados;
    ASSERT_TRUE(dados.DataModuleCreate());
    EXPECT_TRUE(telas.opened().isEmpty() && disse.boxes().isEmpty());
    EXPECT_EQ(dados.tbConfig.string("PASTA_TEMPORARIA"), banco.folder() + "TMP\\");
    EXPECT_EQ(PastaTemporaria, banco.folder() + "TMP/" + NomeComputador() + "/");
    EXPECT_TRUE(QDir(PastaTemporaria).exists() && QDir(PastaRetornos).exists());
    EXPECT_EQ(dados.qrFilial.value("COD_FILIAL"), dados.tbConfig.value("COD_FILIAL"));
    EXPECT_FALSE(dados.IB_Cep.isOpen());
}

TEST_F(Inicio, ATemporaryFolderOutOfReachLeavesTheOwnOne)
{
    grava("Instalacao.conf", ("caminho.mapas = Y:\\=/y, \\\\matriz\\tmp = " + arquivo("rede")).toUtf8());
    const struct
    {
        QString stored, used;
        bool told;
    } cases[] = {{"\\\\MATRIZ\\tmp\\", "rede/", false},
                 {"/dev/null/TMP\\", "TMP/", false},           // what another station's first start stored
                 {arquivo("antes") + "/TMP\\", "TMP/", false}, // and this installation's own, before it was copied here
                 {"/dev/null/escolhida", "TMP/", true}};
    for (const auto &c : cases) {
        banco.execute("update CONFIGURACAO set PASTA_TEMPORARIA = :pasta", {{"pasta", c.stored}});
        TDados dados;
        ASSERT_TRUE(dados.DataModuleCreate());
        EXPECT_EQ(PastaTemporaria, banco.folder() + c.used + NomeComputador() + "/");
        EXPECT_EQ(disse.boxes().size(), c.told) << c.stored.toStdString();
    }
}

TEST_F(Inicio, UpgradesAnOlderDatabaseAndRefusesANewerOne)
{
    banco.execute("delete from VERSAO_BANCO where ARQUIVO starting 'main/triggers.sql'");
    banco.connection.close();
    telas.then<TfrmAndamento>([](auto &form) {
        form.show();
        EXPECT_TRUE(QTest::qWaitFor([&] { return !form.isVisible(); }, 120000));
    });
    {
        TDados dados;
        EXPECT_TRUE(dados.DataModuleCreate());
        EXPECT_EQ(disse.last(), "");
        EXPECT_EQ(dados.qrFilial.integer("COD_FILIAL"), 1);
        EXPECT_TRUE(QDir(arquivo("Backup")).exists());
    }
    banco.execute("insert into VERSAO_BANCO (ARQUIVO) values ('main/steps/9999-01-01-0000-futuro.sql')");
    TDados dados;
    EXPECT_FALSE(dados.DataModuleCreate());
    EXPECT_TRUE(disse.last().contains("versão mais nova"));
}

TEST_F(Inicio, ABranchThatIsClosedLeavesTheFirstActiveOne)
{
    banco.execute("insert into FILIAL (COD_FILIAL, CNPJ, APELIDO, STATUS) values (2, '2', 'FECHADA', 'F')");
    banco.execute("update CONFIGURACAO set COD_FILIAL = 2");
    TDados dados;
    ASSERT_TRUE(dados.DataModuleCreate());
    EXPECT_EQ(dados.qrFilial.integer("COD_FILIAL"), 1);
}

TEST_F(Inicio, TellsWhichDatabaseIsMissing)
{
    QFile::rename(arquivo("FRELVANO AUXILIAR.FDB"), arquivo("x"));
    {
        TDados dados;
        EXPECT_FALSE(dados.DataModuleCreate());
        EXPECT_TRUE(disse.last().contains("\"FRELVANO AUXILIAR.FDB\"\r\nestá na pasta do banco de dados."));
        EXPECT_TRUE(telas.opened().isEmpty());
    }
    disse.clear();
    QFile::rename(arquivo("FRELVANO.FDB"), arquivo("y"));
    TDados dados;
    EXPECT_FALSE(dados.DataModuleCreate());
    EXPECT_TRUE(disse.boxes().isEmpty()); // the dialog says it
    EXPECT_THROW(
        try { dados.IB_Frelvano.open(); } catch (const DatabaseError &error) {
            EXPECT_TRUE(error.message().startsWith("Um arquivo do banco de dados não pôde ser aberto."));
            EXPECT_FALSE(error.message().contains(u'Ã')) << "in it are words of the system's, which is in Portuguese";
            throw;
        },
        DatabaseError);
    EXPECT_EQ(telas.opened(), QStringList("TFrDefineBD"));
}

TEST_F(Inicio, TellsThatADatabaseIsDamaged)
{
    const auto cutOff = [this](const char *name) { return QFile::resize(arquivo(name), 1'000'000); };
    const QString advice = "restaure a última cópia de segurança";
    ASSERT_TRUE(cutOff("FRELVANO AUXILIAR.FDB"));
    EXPECT_FALSE(TDados().DataModuleCreate());
    EXPECT_TRUE(disse.last().contains(advice));
    ASSERT_TRUE(cutOff("FRELVANO.FDB"));
    telas.then<TFrDefineBD>([&](auto &form) { EXPECT_TRUE(form.lblMotivo.text().contains(advice)); });
    EXPECT_FALSE(TDados().DataModuleCreate());
}

TEST_F(Inicio, UnderMaintenanceOnlyAnAccessCodeLetsOneIn)
{
    Settings::prepare();
    banco.execute("update CONFIGURACAO set EM_MANUTENCAO = 'T'");
    const auto type = [&](const QString &text) {
        telas.then<TfrmManutencao>([text](auto &notice) {
            notice.show();
            QTest::keyClicks(&notice, text);
        });
    };
    const QString code = Settings::text("manutencao.codigo"), startCode = Settings::text("manutencao.codigo_inicio");
    const struct
    {
        QString typed;
        bool enters;
    } cases[] = {{"", false},           {"1", false}, {code + '0', false},
                 {code + "0\b", false}, {code, true}, {startCode, true}};
    for (const auto &c : cases) {
        type(c.typed);
        TDados dados;
        EXPECT_EQ(dados.DataModuleCreate(), c.enters) << c.typed.toStdString();
        EXPECT_EQ(dados.digitou_senha_manutencao, c.enters);
    }
    EXPECT_TRUE(disse.boxes().isEmpty());

    grava("Instalacao.conf", "manutencao.codigo =\n"); // no code is no way in
    Settings::reload();
    type("");
    TDados dados;
    EXPECT_FALSE(dados.DataModuleCreate());
}

// ---- Statements that go to the other branches, secrets that don't leave in clear ------------------------------------

class Modulo : public Programa
{
protected:
    QStringList scripts()
    {
        QStringList found;
        for (const DataRow &row : dados.IB_ConexaoAuxiliar.rows("select * from SCRIPT_EXPORTACAO order by CODIGO"))
            found << QStringList{row["TIPO_SCRIPT"].toString(), row["TABELA"].toString(),
                                 row["JA_EXPORTADO"].toString()}
                             .join(u' ')
                         + ": " + row["SCRIPT"].toString();
        return found;
    }
};

TEST_F(Modulo, StatementsOnSharedTablesAreRecordedWithTheirValues)
{
    dados.IB_ConexaoAuxiliar.execute("insert into INTEGRACAO_TABELAS_EXPORTAR (NOME_TABELA) values ('SETOR')");
    dados.qrTabelasExportacao.reopen();
    dados.script.execute("insert into SETOR (COD_SETOR, DESCRICAO) values (:codigo, :texto)",
                         {{"codigo", 7}, {"texto", "O'NEIL: a:b"}});
    dados.script.execute("update CONFIGURACAO set EM_MANUTENCAO = 'F'"); // not shared
    dados.script_auxiliar.execute("delete from LOG_ERROS");
    EXPECT_THROW(dados.script.execute("update SETOR set NADA = 1"), DatabaseError);
    const QStringList expected{"INSERT SETOR F: insert into SETOR (COD_SETOR, DESCRICAO) values (7, 'O''NEIL: a:b')"};
    EXPECT_EQ(scripts(), expected);

    dados.transacao.start(); // what never happened is not passed on
    dados.script.execute("delete from SETOR");
    EXPECT_EQ(scripts(), expected);
    dados.transacao.rollback();
    EXPECT_EQ(scripts(), expected);
    EXPECT_EQ(banco.value("select count(*) from SETOR where COD_SETOR = 7").toInt(), 1);
}

TEST_F(Modulo, NewAddressesWaitForTheNextStart)
{
    banco.execute("insert into USUARIO (COD_USUARIO, UCTYPEREC, NOME, LOGIN) values (301, 'U', 'JOAO', 'JOAO')");
    dados.qrUsuario.reopen();
    dados.qrUsuario.locate("LOGIN", "JOAO");
    TFrDefineBD().BtGravar.click();
    EXPECT_TRUE(disse.last().startsWith("O sistema precisa ser reiniciado"));
    EXPECT_EQ(dados.qrUsuario.string("NOME"), "JOAO");
    EXPECT_TRUE(dados.qrTabelasExportacao.isActive());
}

TEST_F(Modulo, CredentialsReachTheDatabaseEncrypted)
{
    banco.execute("update CONFIGURACAO set ATUALIZACAO_PASS = 'antiga'"); // as an older installation left it
    dados.tbConfig.reopen();
    dados.tbConfig.edit();
    dados.tbConfig.set("EMAIL_SENHA", "nova");
    dados.tbConfig.post();
    for (const auto &[column, clear] : {std::pair("EMAIL_SENHA", "nova"), std::pair("ATUALIZACAO_PASS", "antiga")}) {
        const QString stored = banco.value(QStringLiteral("select %1 from CONFIGURACAO").arg(column)).toString();
        EXPECT_TRUE(Secret::isEncrypted(stored)) << column;
        EXPECT_EQ(Secret::decrypt(stored), clear);
    }
}
