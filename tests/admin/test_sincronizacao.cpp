// Two branches exchange their changes; and the SQL console.
#include "../app/programa.h"

#include "admin/sync/Sincronizacao.h"
#include "app/forms/TelaComum.h"

#include <QProcess>

namespace {

using testing::HasSubstr;

// One program, which works now on the databases of branch 1 and now on those of branch 2.
struct Filiais : Programa, testing::WithParamInterface<bool> // over FTP
{
    TestDatabase outra{TestDatabase::Installation};
    QTemporaryDir caixa;
    QProcess ftp;

    Filiais()
    {
        QString host;
        if (GetParam()) {
            ftp.start("/usr/bin/python3",
                      {"-m", "pyftpdlib", "-i", "127.0.0.1", "-p", "0", "-w", "-u", "filial", "-P", "abc",
                       "-d", caixa.path()});
            const QRegularExpression listening("127\\.0\\.0\\.1:\\d+");
            ftp.setReadChannel(QProcess::StandardError);
            for (QString log; host.isEmpty() && ftp.waitForReadyRead();)
                host = listening.match(log += ftp.readAll()).captured();
        }
        QDir(caixa.path()).mkdir("troca");
        outra.execute("insert into USUARIO (COD_USUARIO, UCTYPEREC, NOME, LOGIN) values (201, 'U', 'MARIA', 'MARIA')");
        for (const int filial : {2, 1}) {
            TestDatabase &local = filial == 1 ? banco : outra;
            local.execute("insert into FILIAL (COD_FILIAL, APELIDO, CNPJ) values (2, 'SANTOS', '11222333000262')");
            local.execute("update CONFIGURACAO set COD_FILIAL = :filial", {{"filial", filial}});
            Paths::writeWhole(local.folder() + "Instalacao.conf", "integracao.chave = uma chave bem comprida\n");
            em(filial);
            local.execute("update CONFIG_IMPORTACAO_EXPORTACAO set EXPORTAR_PARA_TODAS_FILIAIS = 'T', USA_FTP = :ftp, "
                          "FTP_HOST = :host, FTP_USUARIO = 'filial', FTP_SENHA = :senha, "
                          "FTP_PASTA_EXPORTACAO = 'troca', FTP_PASTA_IMPORTACAO = '/troca/', "
                          "CAMINHO_LOCAL_EXPORTACAO = :pasta, CAMINHO_LOCAL_IMPORTACAO = :pasta",
                          {{"ftp", GetParam() ? "T" : "F"}, {"host", host}, {"senha", Secret::encrypt("abc")},
                           {"pasta", pasta()}});
            for (const char *tabela : {"SETOR", "TABELA_COMPOSICAO"})
                dados.IB_ConexaoAuxiliar.execute("insert into INTEGRACAO_TABELAS_EXPORTAR values (:t)",
                                                 {{"t", tabela}});
            em(filial);
        }
    }
    ~Filiais() override
    {
        dados.Desconecta();
        ftp.kill();
        ftp.waitForFinished();
    }
    void em(int filial)
    {
        dados.Desconecta();
        Paths::setProgramFolder((filial == 1 ? banco : outra).folder());
        Settings::reload();
        dados.DefineEnderecos(IniConf::le());
        dados.AbreTabelas();
        dados.qrUsuario.locate("LOGIN", "MARIA");
        dados.qrImportaExpotaDados.reopen();
    }
    QString pasta() const { return caixa.filePath("troca/"); }
    QStringList arquivos() const { return QDir(pasta()).entryList(QDir::Files); }
    static std::string sincroniza()
    {
        const auto form = dialogo("TfrmImportacaoExportacao");
        form->BtGravar.click();
        return parte<Memo>(*form, "mmoRelato").text().toStdString();
    }
    static void cadastra(const char *setor)
    {
        const auto form = abre("TfrmCadSetor");
        form->BtInserir.click();
        digita(*form, {{"DESCRICAO", setor}});
        ASSERT_TRUE(form->BtGravarClick());
    }
    static QString setores(TestDatabase &local)
    {
        return local.value("select list(S) from (select COD_SETOR || DESCRICAO as S from SETOR order by 1)").toString();
    }
};
INSTANTIATE_TEST_SUITE_P(PastaEFtp, Filiais, testing::Bool());

// Does its work, and is cut off before it can say so.
struct Cortada : Caixa
{
    std::unique_ptr<Caixa> real = Configurada(Sentido::Exportacao);
    QStringList lista() override { return real->lista(); }
    QByteArray le(const QString &nome) override { return real->le(nome); }
    void grava(const QString &nome, const QByteArray &conteudo) override { real->grava(nome, conteudo), throw 0; }
    void apaga(const QString &) override { throw 0; }
};

TEST_P(Filiais, EndUpEqualHoweverOftenTheyAreCutOff)
{
    const auto cutOff = [](void (Sincronizacao::*half)(Caixa &)) {
        Cortada caixa;
        Sincronizacao troca([](const QString &, const QString &) {});
        EXPECT_THROW((troca.*half)(caixa), int);
    };
    cadastra("D'ÁGUA: 1; 2");
    dados.script.execute("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ITEM_CTRC, "
                         "DESCRICAO, VALOR) values (9000, 0, 4, 'PESO', :valor)",
                         {{"valor", QVariant::fromValue(Money::fromCents(1234))}});
    cutOff(&Sincronizacao::Exporta);
    cadastra("OFICINA");
    sincroniza();
    EXPECT_EQ(arquivos(), (QStringList{"001-002-00000001.sinc", "001-002-00000002.sinc"}));

    em(2);
    cutOff(&Sincronizacao::Importa);
    EXPECT_THAT(sincroniza(), HasSubstr("01.sinc   Já havia sido aplicado\n001-002-00000002.sinc   Aplicado"));
    EXPECT_GE(outra.value("select gen_id(GEN_TABELA_COMPOSICAO, 0) from RDB$DATABASE").toInt(), 9000);
    EXPECT_EQ(sincroniza(), ""); // nothing of it is sent back
    cadastra("PÁTIO");
    sincroniza();

    em(1);
    sincroniza();
    EXPECT_EQ(disse.last(), u"Sincronização concluída.\r\nArquivos enviados: 0, aplicados: 1, recusados: 0."_qs);
    EXPECT_THAT(setores(banco).toStdString(), HasSubstr("PÁTIO"));
    EXPECT_EQ(setores(banco), setores(outra));
    EXPECT_EQ(arquivos(), QStringList());
}

TEST_P(Filiais, ABadFileIsRefusedKeptAndLeavesNothing)
{
    const QString before = setores(banco), key = "uma chave bem comprida";
    const QString insert = "INSERT INTO SETOR (COD_SETOR, DESCRICAO) values (90, 'NOVO');";
    const auto sealed = [&](int number, const QStringList &scripts, const QString &with) {
        return Pacote::sela(Pacote{2, 1, number, scripts}.conteudo(), with);
    };
    const QByteArray good = sealed(1, {insert}, key);
    const struct { int number; QByteArray file; const char *reason; } cases[] = {
        {1, sealed(1, {insert}, "a chave de um estranho"), "selo não confere"},
        {1, QByteArray(good).replace("NOVO", "OVNO"), "selo não confere"},
        {1, good.chopped(5), "selo não confere"},
        {1, sealed(2, {insert}, key), "outro nome"},
        {2, sealed(2, {insert}, key), "Fora de sequência"},
        {1, sealed(1, {insert, "drop table SETOR"}, key), "drop table SETOR"},
        {1, sealed(1, {insert, insert}, key), "values (90, 'NOVO')"}};
    for (const auto &[number, file, reason] : cases) {
        const QString name = Pacote{2, 1, number}.nome();
        Paths::writeWhole(pasta() + name, file);
        EXPECT_THAT(sincroniza(), testing::AllOf(HasSubstr(name.toStdString() + "   Recusado"), HasSubstr(reason)));
        EXPECT_THAT(disse.last().toStdString(), HasSubstr("não foi completa"));
        EXPECT_EQ(setores(banco), before);
        EXPECT_TRUE(QFile::remove(pasta() + name));
    }
    Paths::writeWhole(pasta() + Pacote{2, 1, 1}.nome(), good);
    EXPECT_THAT(sincroniza(), HasSubstr("Aplicado"));
}

TEST_P(Filiais, AChangeComesAfterTheRowThatAThirdBranchMade)
{
    const Pacote pacotes[] = {{3, 1, 1, {"INSERT INTO SETOR (COD_SETOR, DESCRICAO) values (90, 'NOVO')"}, 1000},
                              {2, 1, 1, {"UPDATE SETOR SET DESCRICAO = 'MUDADO' WHERE COD_SETOR = 90"}, 2000},
                              {2, 1, 2, {"UPDATE SETOR SET DESCRICAO = DESCRICAO || '!' WHERE COD_SETOR = 90"}, 500}};
    for (const Pacote &pacote : pacotes)
        Paths::writeWhole(pasta() + pacote.nome(), Pacote::sela(pacote.conteudo(), "uma chave bem comprida"));
    sincroniza();
    EXPECT_EQ(banco.value("select DESCRICAO from SETOR where COD_SETOR = 90").toString(), "MUDADO!");
}

TEST_P(Filiais, AMemoOfAnyLengthArrives)
{
    dados.IB_ConexaoAuxiliar.execute("insert into INTEGRACAO_TABELAS_EXPORTAR values ('TABELA')");
    em(1);
    const QString memo = QStringLiteral("d'água\n").repeated(12000);
    dados.script.execute("update TABELA set OBS = :obs where COD_TABELA = 0", {{"obs", memo}});
    sincroniza();
    em(2);
    EXPECT_THAT(sincroniza().substr(0, 300), HasSubstr("Aplicado"));
    EXPECT_TRUE(outra.value("select OBS from TABELA where COD_TABELA = 0") == memo);
}

TEST_F(Programa, TheConsoleKeepsOnlyWhatIsConfirmedAndAuditsAll)
{
    const auto form = dialogo("TfrmScriptSql");
    const auto run = [&](const char *sql) {
        parte<Memo>(*form, "mmoSql").setText(sql);
        form->BtGravar.click();
        return parte<Label>(*form, "lblResultado").text().toStdString();
    };
    const char *stored = "select list(COD_SETOR) from SETOR where COD_SETOR >= 90";
    EXPECT_EQ(run("insert into SETOR (COD_SETOR, DESCRICAO) values (90, 'A');"), "1 registro(s) alterado(s).");
    run("-- já se vê\nselect DESCRICAO from SETOR where COD_SETOR = 90");
    EXPECT_EQ(parte<Grid>(*form, "grdResultado").model().index(0, 0).data(), "A");
    parte<Button>(*form, "btnDesfazer").click();
    run("insert into SETOR (COD_SETOR, DESCRICAO) values (91, 'B')");
    EXPECT_THAT(run("select * from NENHUMA"), HasSubstr("NENHUMA"));
    EXPECT_TRUE(banco.value(stored).isNull());
    parte<Button>(*form, "btnConfirmar").click();
    EXPECT_EQ(banco.value(stored), "91");
    EXPECT_THAT(auditoria().join(u'\n').toStdString(), testing::ContainsRegex("90, 'A'.*ROLLBACK.*91, 'B'.*COMMIT"));

    EXPECT_THAT(run("commit; delete from SETOR where COD_SETOR = 91; delete from NENHUMA; commit"),
                HasSubstr("parou em: delete from NENHUMA"));
    EXPECT_EQ(banco.value(stored), "91");
    run("execute block as begin insert into SETOR (COD_SETOR, DESCRICAO) values (92, 'C;'); end;");
    run("commit");
    EXPECT_EQ(banco.value(stored), "92");

    run("/* d'água */ update CONFIGURACAO set email_senha = 'SEG''REDO'");
    EXPECT_THAT(auditoria().last().toStdString(), testing::EndsWith("EMAIL_SENHA = '********'"));
}

} // namespace
