// The branches exchange their changes; and the SQL console.
#include "filiais.h"
#include "marcas.h"

#include "admin/sync/Pendencias.h"
#include "app/BancosDasFiliais.h"
#include "app/Registros.h"
#include "app/relatorios/Modelos.h"
#include "base/clock.h"
#include "customers/RegrasNegocio.h"
#include "net/transfer.h"

#include <QProcess>

#include <csignal>

namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

struct Duas : Filiais, testing::WithParamInterface<bool> // over FTP
{
    QProcess ftp;

    Duas() : Filiais(2, {"SETOR", "TABELA_COMPOSICAO", "TABELA"})
    {
        if (!GetParam()) return;
        ftp.start("/usr/bin/python3", {"-m", "pyftpdlib", "-i", "127.0.0.1", "-p", "0", "-w", "-u", "filial", "-P",
                                       "abc", "-d", caixa.path()});
        const QRegularExpression listening("127\\.0\\.0\\.1:\\d+");
        ftp.setReadChannel(QProcess::StandardError);
        QString host;
        for (QString log; host.isEmpty() && ftp.waitForReadyRead();)
            host = listening.match(log += ftp.readAll()).captured();
        for (const int filial : {2, 1}) {
            em(filial);
            de(filial).execute("update CONFIG_IMPORTACAO_EXPORTACAO set USA_FTP = 'T', FTP_HOST = :host, "
                               "FTP_USUARIO = 'filial', FTP_SENHA = :senha, FTP_PASTA_EXPORTACAO = 'troca', "
                               "FTP_PASTA_IMPORTACAO = '/troca/'",
                               {{"host", host}, {"senha", Secret::encrypt("abc")}});
            em(filial);
        }
    }
    ~Duas() override
    {
        ftp.kill();
        ftp.waitForFinished();
    }
    QString setores(int filial)
    {
        return de(filial)
            .value("select list(S) from (select COD_SETOR || DESCRICAO as S from SETOR order by 1)")
            .toString();
    }
};
INSTANTIATE_TEST_SUITE_P(PastaEFtp, Duas, testing::Bool());

// Does its work, and is cut off before it can say so.
struct Cortada : Caixa
{
    std::unique_ptr<Caixa> real = Configurada(Sentido::Exportacao);
    QStringList lista() override { return real->lista(); }
    QByteArray le(const QString &nome) override { return real->le(nome); }
    void grava(const QString &nome, const QByteArray &conteudo) override { real->grava(nome, conteudo), throw 0; }
    void apaga(const QString &) override { throw 0; }
};

TEST_P(Duas, EndUpEqualHoweverOftenTheyAreCutOff)
{
    const auto cutOff = [](void (Sincronizacao::*half)(Caixa &)) {
        Cortada caixa;
        Sincronizacao troca([](const QString &, const QString &) {});
        EXPECT_THROW((troca.*half)(caixa), int);
    };
    cadastra("D'ÁGUA: 1; 2");
    Dados->script.execute("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ITEM_CTRC, "
                          "DESCRICAO, VALOR) values (9000, 0, 4, 'PESO', :valor)",
                          {{"valor", QVariant::fromValue(Money::fromCents(1234))}});
    cutOff(&Sincronizacao::Exporta);
    cadastra("OFICINA");
    sincroniza();
    EXPECT_EQ(arquivos(), (QStringList{"001-002-00000001.sinc", "001-002-00000002.sinc"}));

    em(2);
    cutOff(&Sincronizacao::Importa);
    EXPECT_THAT(sincroniza(), HasSubstr("01.sinc   Já havia sido aplicado\n001-002-00000002.sinc   Aplicado"));
    EXPECT_EQ(sincroniza(), ""); // nothing of it is sent back
    cadastra("PÁTIO");
    sincroniza();

    em(1);
    sincroniza();
    EXPECT_THAT(disse.last().toStdString(), AllOf(HasSubstr("Sincronização concluída"), HasSubstr("recusados: 0.")));
    EXPECT_THAT(setores(1).toStdString(), HasSubstr("PÁTIO"));
    EXPECT_EQ(setores(1), setores(2));
}

TEST_P(Duas, AFileThatWasDamagedOrLostIsSentAgainByItself)
{
    cadastra("OFICINA");
    sincroniza();
    const QString name = pasta() + arquivos().value(0);
    const QByteArray good = contentOf(name);
    for (const QByteArray &bad : {good.chopped(5), QByteArray(good).replace("OFICINA", "ANICIFO")}) {
        Paths::writeWhole(name, bad);
        em(2);
        EXPECT_THAT(sincroniza(), HasSubstr("Recusado: O selo não confere"));
        EXPECT_THAT(disse.last().toStdString(), HasSubstr("não foi completa"));
        EXPECT_FALSE(setores(2).contains("OFICINA"));
    }
    em(1);
    sincroniza();
    em(2);
    sincroniza();
    EXPECT_EQ(setores(1), setores(2));
}

TEST_P(Duas, AMemoOfAnyLengthArrives)
{
    const QString memo = QStringLiteral("d'água\n").repeated(12000);
    Dados->script.execute("update TABELA set OBS = :obs where COD_TABELA = 0", {{"obs", memo}});
    sincroniza();
    em(2);
    EXPECT_THAT(sincroniza().substr(0, 300), HasSubstr("Aplicado"));
    EXPECT_TRUE(de(2).value("select OBS from TABELA where COD_TABELA = 0") == memo);
}

// ---- The rule -------------------------------------------------------------------------------------------------------

struct Regra : Filiais
{
    Regra() : Filiais(3) {}
    void cliente(const char *telefone)
    {
        Dados->script.execute("insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL, TELEFONE1) "
                              "values ('1144477700016101', '11444777000161', 'SILVA', :telefone)",
                              {{"telefone", telefone}});
    }
    void telefona(const char *coluna, const char *numero)
    {
        Dados->script.execute(
            QStringLiteral("update CLIENTE set %1 = :numero where COD_CLIENTE = '1144477700016101'").arg(coluna),
            {{"numero", numero}});
    }
    QStringList emTodas(const QString &sql)
    {
        QStringList valores;
        for (int filial = 1; filial <= 3; ++filial) valores << de(filial).value(sql).toString();
        return valores;
    }
    static void marca(const char *lista, const char *chave)
    {
        TfrmConfiguracao form;
        tick(form, lista, chave);
        form.BtGravar.click();
    }
    // A product is counted wherever it comes in.
    static void produto(int quantos)
    {
        Dados->script.execute("insert into PRODUTO_ESTOQUE (COD_PRODUTO, ESTOQUE_ATUAL) values (1, :quantos)",
                              {{"quantos", quantos}});
    }
    static void entram(int quantos)
    {
        Dados->script.execute("update PRODUTO_ESTOQUE set ESTOQUE_ATUAL = ESTOQUE_ATUAL + :quantos "
                              "where COD_PRODUTO = 1",
                              {{"quantos", quantos}});
    }
    const QString telefones = "select list(TELEFONE1 || '/' || coalesce(TELEFONE2, '')) from CLIENTE";
    const QString estoque = "select cast(ESTOQUE_ATUAL as integer) from PRODUTO_ESTOQUE";
};

TEST_F(Regra, TheSameCustomerRegisteredTwiceBecomesOneAndTheOtherValuesAreListed)
{
    em(2);
    cliente("22");
    em(3);
    cliente("33");
    em(1);
    cliente("11");
    todasSincronizam();
    EXPECT_EQ(emTodas(telefones), QStringList({"11/", "11/", "11/"}));
    EXPECT_THAT(pendencias(1), ElementsAre(Contem("'22'"), Contem("'33'")));
    EXPECT_THAT(pendencias(2), ElementsAre(Contem("'22'"))); // who typed it is told, too
    EXPECT_THAT(pendencias(3), ElementsAre(Contem("'33'")));
    em(1); // of all that was typed, what is otherwise
    EXPECT_THAT(Pendencias::Lista().first()["ALTERACAO"].toString().toStdString(),
                testing::MatchesRegex("Telefone 1: 22\\. Agora: Telefone 1: 11"));
}

// As rows from another program may have it. Bills name him without the blank.
TEST_F(Regra, ACustomerIsTheSameWithABlankBehindHisCode)
{
    for (int filial = 1; filial <= 3; ++filial)
        de(filial).execute("insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL) "
                           "values ('1144477700016101 ', '11444777000161', 'SILVA')");
    telefona("TELEFONE1", "11");
    em(2);
    Dados->script.execute("update CLIENTE set TELEFONE1 = '22' where COD_CLIENTE = '1144477700016101 '");
    todasSincronizam();
    EXPECT_EQ(emTodas(telefones), QStringList({"11/", "11/", "11/"}));
    EXPECT_THAT(pendencias(2), ElementsAre(Contem("'22'")));
}

TEST_F(Regra, WhoWroteSomethingDownAndWhenIsNothingToSettle)
{
    const auto emDuas = [&](const QString &sql) {
        for (const int filial : {1, 2}) {
            em(filial);
            Dados->script.execute(sql, {{"filial", filial}, {"dia", QDate(2026, 12, filial)}});
        }
        todasSincronizam();
    };
    emDuas("insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL, COD_FILIAL, DATA_CAD) "
           "values ('1144477700016101', '11444777000161', 'SILVA', :filial, :dia)");
    emDuas("update CLIENTE set ULTIMA_VERIFICACAO_CADASTRO = :dia, SUFRAMA = :filial "
           "where COD_CLIENTE = '1144477700016101'");
    EXPECT_EQ(emTodas("select COD_FILIAL || ' ' || ULTIMA_VERIFICACAO_CADASTRO from CLIENTE"),
              QStringList(3, "1 2026-12-01"));
    EXPECT_THAT(pendencias(1), ElementsAre(Contem("SET SUFRAMA = 2 WHERE")));
}

TEST_F(Regra, OfTwoCorrectionsTheHeadOfficesStands)
{
    cliente("1");
    todasSincronizam();
    telefona("TELEFONE1", "11");
    em(2);
    telefona("TELEFONE1", "22");
    telefona("TELEFONE2", "222");
    em(3);
    telefona("TELEFONE1", "11"); // the same is no conflict
    todasSincronizam();
    EXPECT_EQ(emTodas(telefones), QStringList({"11/222", "11/222", "11/222"}));
    EXPECT_THAT(pendencias(1), ElementsAre(Contem("TELEFONE1 = '22'")));
    EXPECT_THAT(pendencias(2), ElementsAre(Contem("TELEFONE1 = '22'")));

    em(1); // and who knows better makes it so for all
    EXPECT_THAT(Pendencias::Lista().first()["ALTERACAO"].toString().toStdString(),
                testing::ContainsRegex("22\\. Agora: .*: 11$"));
    const auto form = dialogo("TfrmImportacaoExportacao");
    parte<Button>(*form, "btnUsar").click();
    todasSincronizam();
    EXPECT_EQ(emTodas(telefones), QStringList({"22/222", "22/222", "22/222"}));
    EXPECT_THAT(pendencias(1) + pendencias(2), IsEmpty());
}

// A branch that hears of a change to a row that it has changed itself asks for the row once more.
TEST_F(Regra, WhoTypesOnWhileARowComesOnceMoreKeepsWhatHeTyped)
{
    cliente("1");
    todasSincronizam();
    for (const bool enviado : {false, true}) { // before the row comes
        em(1);
        telefona("TELEFONE2", enviado ? "B" : "A");
        sincroniza();
        em(2);
        telefona("TELEFONE1", enviado ? "4" : "2");
        sincroniza();
        if (!enviado) em(1), sincroniza(), em(2);
        telefona("TELEFONE1", enviado ? "5" : "3");
        sincroniza();
        EXPECT_EQ(de(2).value(telefones), enviado ? "5/B" : "3/A");
        em(1);
        sincroniza();
        em(2);
        sincroniza();
        EXPECT_EQ(de(2).value(telefones), enviado ? "5/B" : "3/A");
        todasSincronizam();
        EXPECT_EQ(emTodas(telefones), QStringList(3, enviado ? "5/B" : "3/A"));
    }
    EXPECT_THAT(pendencias(1) + pendencias(2), IsEmpty());
}

TEST_F(Regra, ARowThatIsSentBackHasWhatCameAfterIt)
{
    em(1);
    cliente("11");
    em(2);
    cliente("22");
    sincroniza();
    telefona("TELEFONE2", "5");
    sincroniza();
    em(1); // reads both files
    sincroniza();
    em(2);
    sincroniza();
    EXPECT_EQ(de(2).value(telefones), "11/5");
    todasSincronizam();
    EXPECT_EQ(emTodas(telefones), QStringList(3, "11/5"));
}

// Files cross: each has refused, or fetched, what the other hasn't heard of yet.
TEST_F(Regra, ARowThatIsSentBackTwiceArrivesTheSecondTimeToo)
{
    cliente("1");
    todasSincronizam();
    const auto some = [this](const QString &nome) { return QFile::rename(pasta() + nome, caixa.filePath(nome)); };
    em(1);
    telefona("TELEFONE1", "A");
    em(2);
    telefona("TELEFONE2", "2");
    sincroniza();
    em(1);
    sincroniza();
    for (const QString &nome : arquivos()) EXPECT_TRUE(some(nome));
    em(2);
    telefona("TELEFONE1", "3");
    sincroniza();
    const QStringList corrigida = arquivos();
    for (const QString &nome : QDir(caixa.path()).entryList(QDir::Files))
        EXPECT_TRUE(QFile::rename(caixa.filePath(nome), pasta() + nome));
    sincroniza();
    EXPECT_EQ(de(2).value(telefones), "3/2");
    for (const QString &nome : arquivos())
        if (!corrigida.contains(nome)) some(nome); // still on its way
    em(1);
    sincroniza();
    em(2);
    sincroniza();
    EXPECT_EQ(de(2).value(telefones), "A/2");
    todasSincronizam();
    EXPECT_EQ(emTodas(telefones), QStringList(3, "A/2"));
}

TEST_F(Regra, WhatOneSideDiscardsLeavesBothLists)
{
    for (const int quem : {1, 2}) {
        em(1);
        Dados->script.execute("delete from CLIENTE");
        cliente("1");
        todasSincronizam();
        telefona("TELEFONE1", "11");
        em(2);
        telefona("TELEFONE1", "22");
        todasSincronizam();
        EXPECT_THAT(pendencias(1) + pendencias(2), ElementsAre(Contem("'22'"), Contem("'22'")));
        em(quem);
        parte<Button>(*dialogo("TfrmImportacaoExportacao"), "btnDescartar").click();
        todasSincronizam();
        EXPECT_THAT(pendencias(1) + pendencias(2), IsEmpty());
        EXPECT_EQ(emTodas(telefones), QStringList({"11/", "11/", "11/"}));
    }
}

TEST_F(Regra, WhoHasSettledOneGoesOnWithTheNextOfTheList)
{
    cliente("1");
    todasSincronizam();
    const char *colunas[] = {"TELEFONE1", "TELEFONE2", "CONTATO_TRANSPORTE"};
    for (const char *coluna : colunas) telefona(coluna, "11");
    em(2);
    for (const char *coluna : colunas) telefona(coluna, "22");
    todasSincronizam();
    em(1);
    const auto form = dialogo("TfrmImportacaoExportacao");
    DataSet &lista = *parte<Grid>(*form, "grdPendencias").model().dataset();
    ASSERT_EQ(lista.fetchedRows(), 3);
    const QVariant terceira = lista.valueAt(2, "CODIGO");
    lista.next();
    parte<Button>(*form, "btnDescartar").click();
    EXPECT_EQ(lista.fetchedRows(), 2);
    EXPECT_EQ(lista.value("CODIGO"), terceira);
}

TEST_F(Regra, OfOneCorrectionOnlyWhatStandsGoesToTheThirdBranch)
{
    cliente("1");
    todasSincronizam();
    telefona("TELEFONE1", "11");
    em(2);
    Dados->script.execute("update CLIENTE set TELEFONE1 = '22', TELEFONE2 = '222'");
    todasSincronizam();
    EXPECT_EQ(emTodas(telefones), QStringList({"11/222", "11/222", "11/222"}));
}

TEST_F(Regra, AnAmountTypedWhileAnotherBranchCountsEndsEqual)
{
    const auto muda = [&](int filial, const char *valor) {
        em(filial);
        Dados->script.execute(
            QStringLiteral("update PRODUTO_ESTOQUE set ESTOQUE_ATUAL = %1 where COD_PRODUTO = 1").arg(valor));
    };
    produto(100);
    for (const int digita : {1, 2}) {
        todasSincronizam();
        muda(digita, "50");
        muda(digita + 1, "ESTOQUE_ATUAL + 3");
        for (const int filial : {2, 3, 1}) em(filial), sincroniza();
        todasSincronizam();
        EXPECT_EQ(emTodas(estoque), QStringList(3, "53"));
    }
}

TEST_F(Regra, ACustomerInUseElsewhereComesBack)
{
    cliente("1");
    todasSincronizam();
    Dados->script.execute("delete from CLIENTE");
    em(2);
    Dados->script.execute("insert into ATENDIMENTO_CLIENTE (COD_ATEND_CLIENTE, COD_CLIENTE) "
                          "values (:codigo, '1144477700016101')",
                          {{"codigo", ProximoCodigo("ATENDIMENTO_CLIENTE", "COD_ATEND_CLIENTE")}});
    cadastra("DEPOIS");
    todasSincronizam();
    EXPECT_EQ(emTodas(telefones), QStringList({"1/", "1/", "1/"}));
    EXPECT_EQ(emTodas("select count(*) from ATENDIMENTO_CLIENTE"), QStringList({"1", "1", "1"}));
    EXPECT_EQ(emTodas("select count(*) from SETOR where DESCRICAO = 'DEPOIS'"), QStringList({"1", "1", "1"}));
}

TEST_F(Regra, WhoCorrectsWhatTheHeadOfficeHasDeletedIsTold)
{
    cliente("1");
    todasSincronizam();
    Dados->script.execute("delete from CLIENTE");
    em(2);
    telefona("TELEFONE1", "22");
    todasSincronizam();
    EXPECT_EQ(emTodas("select count(*) from CLIENTE"), QStringList(3, "0"));
    EXPECT_THAT(pendencias(1), ElementsAre(Contem("TELEFONE1 = '22'")));
    EXPECT_THAT(pendencias(2), ElementsAre(Contem("A matriz o havia excluído")));
}

// The prices of a table go along with it, and nobody knows them one by one.
TEST_F(Regra, WhoRaisesAPriceWhoseTableTheHeadOfficeHasDeletedIsTold)
{
    Dados->script.execute("insert into TABELA (COD_TABELA, DESCRICAO) values (8, 'ANTIGA')");
    Dados->script.execute("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, VALOR) values (5, 8, 10)");
    todasSincronizam();
    Dados->script.execute("delete from TABELA where COD_TABELA = 8");
    em(2);
    Dados->script.execute("update TABELA_COMPOSICAO set VALOR = 11 where COD_TABELA_COMPOSICAO = 5");
    todasSincronizam();
    for (const int filial : {1, 2}) EXPECT_THAT(pendencias(filial), ElementsAre(Contem("A matriz o havia excluído")));
    EXPECT_EQ(emTodas("select count(*) from TABELA_COMPOSICAO"), QStringList(3, "0"));
}

// A right of his user, a bill of its delivery run: they go along with these.
TEST_F(Regra, WhatIsAddedToARowThatTheHeadOfficeHasDeletedIsTold)
{
    Dados->script.execute("insert into CTRC (CODIGO, COD_FILIAL) values (7, 1)");
    for (const auto &[dono, dele, tabela] :
         {std::tuple("USUARIO (COD_USUARIO, NOME) values (901, 'JOAO')",
                     "UCTABRIGHTS (UCIDUSER, UCMODULE, UCCOMPNAME) values (901, 'M', 'MENU')", "UCTABRIGHTS"),
          {"ENTREGAS_SAIDA (COD_ENTREGAS_SAIDA, COD_FILIAL) values (901, 1)",
           "ENTREGA_SAIDA_ITENS (COD_CTRC, COD_FILIAL_CTRC, COD_ENTREGAS_SAIDA, COD_FILIAL_ENTREGA_SAIDA) "
           "values (7, 1, 901, 1)",
           "ENTREGA_SAIDA_ITENS"}}) {
        em(1);
        Dados->script.execute(QStringLiteral("insert into ") + dono);
        todasSincronizam();
        em(1);
        const SqlChange change = SqlChange::parse(QStringLiteral("insert into ") + dono);
        Dados->script.execute(Linha::De(change)->exclusao());
        em(2);
        Dados->script.execute(QStringLiteral("insert into ") + dele);
        todasSincronizam();
        EXPECT_EQ(emTodas(QStringLiteral("select count(*) from ") + tabela), QStringList(3, "0"));
        for (const int filial : {1, 2}) {
            EXPECT_THAT(pendencias(filial), ElementsAre(Contem("havia exclu"))) << tabela;
            EXPECT_EQ(de(filial).value("select count(*) from INTEGRACAO_PENDENCIAS where TENTAR = 'T'"), 0);
            de(filial).execute("delete from INTEGRACAO_PENDENCIAS");
        }
    }
}

TEST_F(Regra, ATableOfPricesThatIsKeptKeepsItsPrices)
{
    for (const char *daMatriz : {"update TABELA set DESCRICAO = 'NOVA' where COD_TABELA = :tabela",
                                 "update TABELA_COMPOSICAO set VALOR = 10 where COD_TABELA = :tabela"}) {
        em(1);
        const QVariantMap tabela{{"tabela", ProximoCodigo("TABELA", "COD_TABELA")}};
        Dados->script.execute("insert into TABELA (COD_TABELA, DESCRICAO) values (:tabela, 'T')", tabela);
        Dados->script.execute("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ITEM_CTRC, VALOR) "
                              "values (:tabela, :tabela, 4, 5)",
                              tabela);
        todasSincronizam();
        em(1);
        Dados->script.execute(daMatriz, tabela);
        em(2);
        Dados->script.execute("delete from TABELA where COD_TABELA = :tabela", tabela);
        todasSincronizam();
        EXPECT_EQ(emTodas("select count(*) from TABELA_COMPOSICAO where COD_TABELA = " + tabela["tabela"].toString()),
                  QStringList(3, "1"))
            << daMatriz;
    }
}

// A branch has issued a bill by it meanwhile.
TEST_F(Regra, ATableOfPricesThatIsInUseElsewhereComesBackWithItsPrices)
{
    Dados->script.execute("insert into TABELA (COD_TABELA, DESCRICAO) values (8, 'T')");
    Dados->script.execute("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, VALOR) values (5, 8, 10)");
    todasSincronizam();
    em(1);
    Dados->script.execute("delete from TABELA where COD_TABELA = 8");
    em(2);
    Dados->script.execute("insert into CTRC (CODIGO, COD_FILIAL, COD_TABELA) values (7, 2, 8)");
    todasSincronizam(4);
    EXPECT_EQ(emTodas("select count(*) from CTRC where COD_TABELA = 8"), QStringList(3, "1"));
    EXPECT_EQ(emTodas("select count(*) from TABELA_COMPOSICAO where COD_TABELA = 8"), QStringList(3, "1"));
    EXPECT_THAT(pendencias(1) + pendencias(2) + pendencias(3), IsEmpty());
}

TEST_F(Regra, ARowThatAChangeRefersToIsAskedFor)
{
    banco.execute("insert into SETOR (COD_SETOR, DESCRICAO) values (90, 'ANTES DE SER COMPARTILHADO')");
    Dados->script.execute("insert into ATENDIMENTO_CLIENTE (COD_ATEND_CLIENTE, COD_SETOR) values (7, 90)");
    banco.execute("insert into SETOR (COD_SETOR, DESCRICAO) values (91, 'X')");
    Dados->script.execute("update SETOR set DESCRICAO = 'CORRIGIDO' where COD_SETOR = 91");
    sincroniza();
    em(2);
    EXPECT_THAT(sincroniza(), HasSubstr("a resolver: 2"));
    EXPECT_THAT(pendencias(2), ElementsAre(Contem("ATENDIMENTO_CLIENTE"), Contem("não existe aqui")));
    todasSincronizam();
    EXPECT_EQ(emTodas("select list(DESCRICAO) from SETOR where COD_SETOR >= 90"),
              QStringList(3, "ANTES DE SER COMPARTILHADO,CORRIGIDO"));
    EXPECT_THAT(pendencias(2), IsEmpty());
}

TEST_F(Regra, WhoHasNotHeardOfALorrysNewPlateStillNamesIt)
{
    const auto viaja = [this](int filial, const char *placa) {
        em(filial);
        Dados->script.execute("insert into MANIFESTO (COD_MANIFESTO, COD_FILIAL_CADASTRO, MODELO, PLACA_VEICULO1) "
                              "values (1, :filial, 58, :placa)",
                              {{"filial", filial}, {"placa", placa}});
    };
    Dados->script.execute("insert into VEICULO (PLACA, MODELO) values ('ABC1234', 'TRUCK')");
    todasSincronizam();
    for (const auto &[filial, placa] : {std::pair(2, "ABC1C34"), {1, "ABC1234"}, {3, "ABC1234"}}) {
        em(filial);
        if (filial == 2) Dados->script.execute("update VEICULO set PLACA = 'ABC1C34' where PLACA = 'ABC1234'");
        viaja(filial, placa);
    }
    Dados->script.execute("update VEICULO set MODELO = 'TOCO' where PLACA = 'ABC1234'");
    todasSincronizam();
    EXPECT_EQ(emTodas("select count(*) from MANIFESTO where PLACA_VEICULO1 = 'ABC1C34'"), QStringList(3, "3"));
    EXPECT_EQ(emTodas("select list(PLACA || MODELO) from VEICULO"), QStringList(3, "ABC1C34TOCO"));
    EXPECT_THAT(pendencias(1) + pendencias(2) + pendencias(3), IsEmpty());
}

TEST_F(Regra, OfTwoNewPlatesForOneLorryTheFirstStands)
{
    Dados->script.execute("insert into VEICULO (PLACA, MODELO) values ('ABC1234', 'VAN')");
    todasSincronizam();
    for (const auto &[filial, placa] : {std::pair(2, "ABC1C34"), {3, "ABC1D34"}}) {
        em(filial);
        Dados->script.execute("update VEICULO set PLACA = :placa where PLACA = 'ABC1234'", {{"placa", placa}});
    }
    Dados->script.execute("update VEICULO set MODELO = 'TOCO' where PLACA = 'ABC1D34'"); // what he calls it
    todasSincronizam();
    EXPECT_EQ(emTodas("select list(PLACA || MODELO) from VEICULO"), QStringList(3, "ABC1C34VAN"));
    for (const int filial : {1, 3})
        EXPECT_THAT(pendencias(filial), ElementsAre(Contem("PLACA = 'ABC1D34'"), Contem("MODELO = 'TOCO'")));
}

TEST_F(Regra, ALorryThatTheHeadOfficeHasDeletedDoesNotComeBackUnderANewPlate)
{
    Dados->script.execute("insert into VEICULO (PLACA) values ('ABC1234')");
    todasSincronizam();
    Dados->script.execute("delete from VEICULO where PLACA = 'ABC1234'");
    em(2);
    for (const char *sql : {"update VEICULO set PLACA = 'ABC1C34' where PLACA = 'ABC1234'",
                            "update VEICULO set MODELO = 'TOCO' where PLACA = 'ABC1C34'",
                            "update VEICULO set PLACA = 'ABC1D34' where PLACA = 'ABC1C34'"})
        Dados->script.execute(sql);
    todasSincronizam(4);
    EXPECT_EQ(emTodas("select count(*) from VEICULO"), QStringList(3, "0"));
    EXPECT_EQ(pendencias(1).filter("A matriz o havia excluído").size(), 3);
}

TEST_F(Regra, WhoHasNotHeardOfABranchsNewCnpjStillNamesIt)
{
    todasSincronizam();
    QString cnpj = banco.value("select CNPJ from FILIAL where COD_FILIAL = 2").toString();
    for (const int corrige : {1, 2}) {
        const QVariantMap valores{{"antes", cnpj}, {"novo", "1122233300099" + QString::number(corrige)}};
        em(corrige);
        Dados->script.execute("update FILIAL set CNPJ = :novo where COD_FILIAL = 2 and CNPJ = :antes", valores);
        em(3 - corrige);
        Dados->script.execute("update FILIAL set TELEFONE1 = :novo where COD_FILIAL = 2 and CNPJ = :antes", valores);
        todasSincronizam();
        cnpj = valores["novo"].toString();
        EXPECT_EQ(emTodas("select CNPJ || '/' || TELEFONE1 from FILIAL where COD_FILIAL = 2"),
                  QStringList(3, cnpj + '/' + cnpj))
            << corrige;
        EXPECT_THAT(pendencias(1) + pendencias(2) + pendencias(3), IsEmpty());
    }
}

// One has deleted the lorry that the other gives a new plate, or the other way round; or it was paid under both names.
TEST_F(Regra, ARowIsTheSameUnderItsNewKeyForWhoeverDeletesOrCorrectsIt)
{
    const char *rename = "update VEICULO set PLACA = 'ABC1C34' where PLACA = 'ABC1234'";
    const char *remove = "delete from VEICULO where PLACA = 'ABC1234'";
    for (const auto &[matriz, filial, fica] : {std::tuple<QStringList, QStringList, QString>{{remove}, {rename}, ""},
                                               {{rename}, {remove}, "ABC1C34TRUCK"},
                                               {{"update VEICULO set MODELO = 'TOCO' where PLACA = 'ABC1234'"},
                                                {rename, "update VEICULO set MODELO = 'VAN' where PLACA = 'ABC1C34'"},
                                                "ABC1C34TOCO"},
                                               {{"update VEICULO set MODELO = 'TOCO' where PLACA = 'ABC1234'", rename},
                                                {"update VEICULO set MODELO = 'VAN' where PLACA = 'ABC1234'"},
                                                "ABC1C34TOCO"}}) {
        em(1);
        Dados->script.execute("insert into VEICULO (PLACA, MODELO) values ('ABC1234', 'TRUCK')");
        todasSincronizam();
        em(1);
        for (const QString &sql : matriz) Dados->script.execute(sql);
        em(2);
        for (const QString &sql : filial) Dados->script.execute(sql);
        todasSincronizam();
        EXPECT_EQ(emTodas("select list(PLACA || MODELO) from VEICULO"), QStringList(3, fica))
            << filial[0].toStdString();
        EXPECT_EQ(pendencias(1).size(), 1);
        em(1);
        Dados->script.execute("delete from VEICULO where PLACA = 'ABC1C34'");
        todasSincronizam();
        for (int cada = 1; cada <= 3; ++cada) de(cada).execute("delete from INTEGRACAO_PENDENCIAS");
    }
}

TEST_F(Regra, CodesNeverMeetNorComeBack)
{
    const auto novo = [] { return ProximoCodigo("SETOR", "COD_SETOR"); };
    em(2);
    EXPECT_EQ(novo(), 20000001);
    EXPECT_EQ(ValorGenerator("GEN_GRIS") / 10000000, 2);
    cadastra("A");
    cadastra("B");
    Dados->script.execute("delete from SETOR where COD_SETOR = 20000002");
    EXPECT_EQ(novo(), 20000003);
    em(1);
    EXPECT_LT(novo(), 100);

    em(2);
    cadastra("C");
    todasSincronizam();
    em(1); // whoever deletes it
    Dados->script.execute("delete from SETOR where COD_SETOR = 20000003");
    todasSincronizam();
    em(2);
    EXPECT_EQ(novo(), 20000004);
}

TEST_F(Regra, BranchesThatBuyFromOneSupplierKeepTheirItems)
{
    todasSincronizam();
    for (const int filial : {1, 2, 3}) {
        em(filial);
        Dados->script.execute("insert into ITENS_NF_ENTRADA (CODIGO, FORNECEDOR, NUMERO_NOTA, SERIE_NOTA) "
                              "values (:codigo, '11444777000161', :filial, '1')",
                              {{"codigo", ProximoCodigo("ITENS_NF_ENTRADA", "CODIGO")}, {"filial", filial}});
    }
    todasSincronizam();
    EXPECT_EQ(emTodas("select count(distinct NUMERO_NOTA) from ITENS_NF_ENTRADA"), QStringList(3, "3"));
}

const QString integerKeys = R"(
    select trim(C.RDB$RELATION_NAME) as TABELA, trim(S.RDB$FIELD_NAME) as COLUNA
    from RDB$RELATION_CONSTRAINTS C
    join RDB$INDEX_SEGMENTS S on S.RDB$INDEX_NAME = C.RDB$INDEX_NAME
    join RDB$RELATION_FIELDS R on R.RDB$RELATION_NAME = C.RDB$RELATION_NAME and R.RDB$FIELD_NAME = S.RDB$FIELD_NAME
    join RDB$FIELDS F on F.RDB$FIELD_NAME = R.RDB$FIELD_SOURCE
    where C.RDB$CONSTRAINT_TYPE = 'PRIMARY KEY' and F.RDB$FIELD_TYPE = 8)";

// A new table is held to it by the shape of its key, a new sequence by its name.
TEST_F(Regra, NoTwoBranchesGiveOneKeyWhateverTheTableAndInWhoseName)
{
    todasSincronizam();
    std::map<QString, std::set<qint64>> given; // for each name in which the three work
    for (const int filial : {1, 2, 3}) {
        em(filial);
        const qint64 first = filial == 1 ? 0 : filial * 10'000'000;
        for (const DataRow &row : Dados->IB_Frelvano.rows(
                 "select trim(RDB$GENERATOR_NAME) as G from RDB$GENERATORS where RDB$GENERATOR_NAME starting 'GEN_'"))
            EXPECT_GE(Dados->IB_Frelvano.value("select gen_id(" + row["G"].toString() + ", 0) from RDB$DATABASE")
                          .toLongLong(),
                      first)
                << qPrintable(row["G"].toString());
        for (const int name : {1, 2, 3}) {
            ASSERT_TRUE(Dados->qrFilial.locate("COD_FILIAL", name));
            for (const DataRow &row : Dados->IB_Frelvano.rows(integerKeys)) {
                const QString table = row["TABELA"].toString(), column = row["COLUNA"].toString();
                if (!tabelas.contains(table) || column.startsWith("COD_FILIAL")) continue;
                EXPECT_TRUE(given[table + '.' + column + " em nome de " + QString::number(name)]
                                .insert(ProximoCodigo(table, column))
                                .second)
                    << qPrintable(table + '.' + column) << " da filial " << name << ", na " << filial;
            }
        }
        Dados->qrFilial.locate("COD_FILIAL", filial);
    }
}

TEST_F(Regra, WhatMayBeCorrectedIsTickedAndTakenOutEverywhere)
{
    const QString fields = "select list(NOME_CAMPO) from (select NOME_CAMPO from DUPLICATA_CAMPOS_ALTERACAO "
                           "where NOME_CAMPO not in ('TELEFONE', 'IDENTIFICADOR') order by 1)";
    em(2);
    marca("grdCamposDuplicata", "VALOR");
    em(3);
    marca("grdCamposDuplicata", "DESCONTO");
    todasSincronizam();
    EXPECT_EQ(emTodas(fields), QStringList(3, "DESCONTO,VALOR"));
    em(2);
    marca("grdCamposDuplicata", "VALOR");
    todasSincronizam();
    EXPECT_EQ(emTodas(fields), QStringList(3, "DESCONTO"));
}

TEST_F(Regra, TheCompanyHasOneTaxRegime)
{
    todasSincronizam();
    em(1);
    const auto form = dialogo("TfrmConfiguracao");
    digita(*form, {{"CODIGO_REGIME_TRIBUTACAO", 1}, {"REGIME_DESDE", Clock::today()}});
    form->BtGravar.click();
    todasSincronizam();
    EXPECT_EQ(emTodas("select REGIME_EM(current_date) || ' ' || REGIME_EM(current_date - 1) from RDB$DATABASE"),
              QStringList(3, "1 2"));
}

TEST_F(Regra, ARegisterThatIsSharedLaterHasNoCodeTwice)
{
    const auto inEach = [&](const char *sql) {
        for (const int filial : {3, 2, 1}) {
            em(filial);
            Dados->IB_ConexaoAuxiliar.execute(sql);
        }
    };
    inEach("delete from INTEGRACAO_TABELAS_EXPORTAR where NOME_TABELA = 'SETOR'");
    todasSincronizam();
    em(1);
    cadastra("DA 1");
    em(2);
    cadastra("DA 2");
    inEach("insert into INTEGRACAO_TABELAS_EXPORTAR values ('SETOR')");
    em(2);
    Dados->script.execute("update SETOR set DESCRICAO = 'NOVO' where COD_SETOR = :setor",
                          {{"setor", de(2).value("select COD_SETOR from SETOR where DESCRICAO = 'DA 2'")}});
    todasSincronizam();
    EXPECT_EQ(de(1).value("select list(DESCRICAO) from (select DESCRICAO from SETOR where DESCRICAO in "
                          "('DA 1', 'NOVO') order by 1)"),
              "DA 1,NOVO");
}

// Runs in a process of its own, started below. The diary has the scripts, the main database not yet the changes.
TEST(OutraEstacao, DISABLED_MorreAoGravar)
{
    Paths::setProgramFolder(qEnvironmentVariable("TEST_FOLDER"));
    Settings::reload();
    TDados dados;
    dados.DefineEnderecos(IniConf::le());
    dados.AbreTabelas();
    QObject::connect(&dados.IB_ConexaoAuxiliar.transaction(), &Transaction::committed, [] { std::raise(SIGKILL); });
    const QStringList comandos = qEnvironmentVariable("TEST_SQL").split(u';');
    if (comandos.size() > 1) dados.transacao.start();
    for (const QString &comando : comandos) dados.script.execute(comando);
    dados.transacao.commit();
}

TEST_F(Regra, OfWhatAKilledProgramWasSavingNobodyHears)
{
    cadastra("VENDAS");
    cadastra("OFICINA");
    produto(100);
    todasSincronizam();
    em(1);
    for (const char *comandos :
         {"update PRODUTO_ESTOQUE set ESTOQUE_ATUAL = ESTOQUE_ATUAL + 3 where COD_PRODUTO = 1",
          "insert into SETOR (COD_SETOR, DESCRICAO) values (70, 'NUNCA');"
          "update SETOR set DESCRICAO = 'NUNCA' where COD_SETOR = 1;delete from SETOR where COD_SETOR = 2;"
          "update PRODUTO_ESTOQUE set ESTOQUE_ATUAL = ESTOQUE_ATUAL + 5 where COD_PRODUTO = 1"}) {
        QProcess estacao;
        QProcessEnvironment ambiente = QProcessEnvironment::systemEnvironment();
        for (const char *nome : {"FIREBIRD", "FIREBIRD_LOCK", "GTEST_TOTAL_SHARDS", "GTEST_SHARD_INDEX"})
            ambiente.remove(nome);
        ambiente.insert("TEST_FOLDER", banco.folder());
        ambiente.insert("TEST_SQL", comandos);
        estacao.setProcessEnvironment(ambiente);
        estacao.start("/proc/self/exe", {"--gtest_also_run_disabled_tests", "--gtest_filter=OutraEstacao.*"});
        estacao.waitForFinished(60000);
        ASSERT_EQ(estacao.exitStatus(), QProcess::CrashExit) << estacao.readAll().toStdString();
    }
    EXPECT_EQ(Dados->IB_ConexaoAuxiliar.value("select count(*) from SCRIPT_EXPORTACAO where JA_EXPORTADO = 'F'"), 5);
    const QString setores = "select list(COD_SETOR || DESCRICAO) from SETOR";
    const QString antes = banco.value(setores).toString();
    todasSincronizam();
    EXPECT_EQ(emTodas(setores), QStringList(3, antes));
    EXPECT_EQ(emTodas(estoque), QStringList(3, "100"));
    EXPECT_THAT(pendencias(1) + pendencias(2), IsEmpty());
}

TEST_F(Regra, WhatAColleagueIsJustSavingGoesWithTheNextExchange)
{
    produto(100);
    todasSincronizam();
    em(1);
    const QString entrada = "update PRODUTO_ESTOQUE set ESTOQUE_ATUAL = ESTOQUE_ATUAL + 3 where COD_PRODUTO = 1";
    bool enquanto = false;
    const auto ouve = QObject::connect(&Dados->IB_ConexaoAuxiliar.transaction(), &Transaction::committed, [&] {
        if (!std::exchange(enquanto, true)) sincroniza();
    });
    Connection &colega = banco.connection;
    TransactionGuard dele(colega);
    Registros::GravaScript(colega, entrada, "PRODUTO_ESTOQUE", "UPDATE", 1);
    colega.execute(entrada);
    dele.commit();
    QObject::disconnect(ouve);
    EXPECT_TRUE(enquanto);
    todasSincronizam();
    EXPECT_EQ(emTodas(estoque), QStringList(3, "103"));
}

TEST_F(Regra, WhatIsCountedIsCountedOnceHoweverMuchWasRestored)
{
    produto(100);
    todasSincronizam();
    int total = 100;
    for (const int filial : {2, 1})
        for (const bool comAuxiliar : {false, true}) {
            em(filial);
            entram(3);
            guarda(filial);
            entram(5);
            todasSincronizam(1);
            restaura(filial, comAuxiliar);
            todasSincronizam();
            total += 8;
            EXPECT_EQ(emTodas(estoque), QStringList(3, QString::number(total))) << filial << comAuxiliar;
        }
}

// All on one day, and in one batch.
TEST_F(Regra, ARestoredRowIsAsItWasAfterItsLastChange)
{
    for (const char *sql : {"insert into PRODUTO_ESTOQUE (COD_PRODUTO, ESTOQUE_ATUAL) values (1, 100)",
                            "update PRODUTO_ESTOQUE set ESTOQUE_ATUAL = 50 where COD_PRODUTO = 1",
                            "update PRODUTO_ESTOQUE set ESTOQUE_ATUAL = ESTOQUE_ATUAL + 3 where COD_PRODUTO = 1",
                            "insert into COLETAS (COD_COLETA, COD_FILIAL) values (1, 1)",
                            "update COLETAS set SOLICITANTE = 'ANA', PESO = coalesce(PESO, 0) "
                            "where COD_COLETA = 1 and COD_FILIAL = 1"})
        Dados->script.execute(QString::fromUtf8(sql));
    guarda(1);
    cadastra("DEPOIS");
    todasSincronizam();
    restaura(1, false);
    todasSincronizam();
    EXPECT_EQ(emTodas(estoque), QStringList(3, "53"));
    EXPECT_EQ(emTodas("select SOLICITANTE || cast(PESO as integer) from COLETAS"), QStringList(3, "ANA0"));
}

// With its diary, so that it doesn't know. Nobody has any news.
TEST_F(Regra, AWhollyRestoredDatabaseHasItsWorkBackTheNextDay)
{
    for (const int filial : {1, 2}) {
        todasSincronizam();
        guarda(filial);
        cadastra(qPrintable("PERDIDO " + QString::number(filial)));
        todasSincronizam();
        restaura(filial, true);
        const Clock::Fixed amanha(Clock::now().addDays(filial));
        todasSincronizam();
        EXPECT_EQ(emTodas("select count(*) from SETOR where DESCRICAO starting 'PERDIDO'"),
                  QStringList(3, QString::number(filial)));
    }
}

// What it had sent lies unread, and its next files would have the same names.
TEST_F(Regra, ARestoredDatabaseSendsOnceTheOthersHaveReadWhatItLost)
{
    todasSincronizam();
    int setores = 0;
    for (const int filial : {2, 1})
        for (const bool comAuxiliar : {false, true}) {
            em(filial);
            cadastra(qPrintable("ANTES " + QString::number(++setores)));
            guarda(filial);
            cadastra(qPrintable("PERDIDO " + QString::number(++setores)));
            sincroniza();
            restaura(filial, comAuxiliar);
            EXPECT_THAT(sincroniza(), HasSubstr("Sincronize antes as outras filiais"));
            todasSincronizam();
            EXPECT_EQ(emTodas("select count(*) from SETOR"), QStringList(3, QString::number(setores)));
        }
}

TEST_F(Regra, AHeadOfficeThatTypesAfterItWasWhollyRestoredHasItsWorkBack)
{
    todasSincronizam();
    guarda(1);
    cliente("1");
    sincroniza();
    em(2);
    sincroniza();
    em(1);
    sincroniza();
    restaura(1, true);
    const Clock::Fixed amanha(Clock::now().addDays(1));
    cadastra("NOVO");
    sincroniza();
    todasSincronizam();
    EXPECT_EQ(emTodas(telefones), QStringList(3, "1/"));
}

// The branch is put back to when it knew of a batch that the head office has lost since.
TEST_F(Regra, TwoRestoredDatabasesFindEachOtherAgain)
{
    todasSincronizam();
    guarda(1);
    cadastra("A");
    todasSincronizam();
    guarda(2);
    int dias = 0;
    for (const int filial : {1, 2}) {
        restaura(filial, true);
        const Clock::Fixed depois(Clock::now().addDays(++dias));
        todasSincronizam();
        em(1);
        cadastra(filial == 1 ? "B" : "C");
        todasSincronizam(4);
    }
    EXPECT_EQ(emTodas("select list(DESCRICAO) from (select DESCRICAO from SETOR order by 1)"), QStringList(3, "A,B,C"));
}

// The only file that would have told it of its loss is read, and the disk is full when it asks for the rest.
TEST_F(Regra, WhatARestoredBranchAsksForIsAskedAgainWhenItsFileDidntGoOut)
{
    struct Cheia : Cortada
    {
        void grava(const QString &, const QByteArray &) override { throw std::runtime_error("cheia"); }
        void apaga(const QString &nome) override { real->apaga(nome); }
    } caixa;
    todasSincronizam();
    guarda(2);
    cadastra("PERDIDO");
    todasSincronizam();
    const Clock::Fixed amanha(Clock::now().addDays(1));
    em(1);
    sincroniza();
    restaura(2, true);
    const auto sincronizaEmVao = [&] {
        Sincronizacao troca([](const QString &, const QString &) {});
        troca.Importa(caixa);
        troca.Exporta(caixa);
    };
    EXPECT_THROW(sincronizaEmVao(), std::runtime_error);
    todasSincronizam();
    EXPECT_EQ(emTodas("select list(DESCRICAO) from SETOR"), QStringList(3, "PERDIDO"));
}

// Else the next exchange would say that all is done, though the head office has to send it once more.
TEST_F(Regra, AFileWhoseTransferBreaksOffWaitsForTheNextExchange)
{
    struct Cai : Cortada
    {
        QByteArray le(const QString &) override { throw NetError(NetError::Unreachable, "caiu", CURLE_PARTIAL_FILE); }
        void apaga(const QString &nome) override { real->apaga(nome); }
    } caixa;
    cadastra("OFICINA");
    sincroniza();
    em(2);
    EXPECT_THROW(Sincronizacao([](const QString &, const QString &) {}).Importa(caixa), NetError);
    EXPECT_THAT(sincroniza(), HasSubstr("01.sinc   Aplicado"));
}

TEST_F(Regra, ABranchThatBeginsAsACopyCountsOnce)
{
    produto(100);
    sincroniza();
    entram(3);
    sincroniza();
    fecha(1);
    fecha(3);
    copia(banco.folder(), de(3).folder(), false);
    prepara(3);
    em(1);
    entram(3);
    todasSincronizam();
    EXPECT_EQ(emTodas(estoque), QStringList(3, "106"));
}

// In the middle of the day, and with its diary.
TEST_F(Regra, ABranchThatBeginsAsAWholeCopyKnowsWhatItHas)
{
    produto(100);
    todasSincronizam();
    em(1);
    entram(3);
    cadastra("ANTES");
    fecha(1);
    fecha(3);
    copia(banco.folder(), de(3).folder(), true);
    prepara(3);
    em(3);
    cadastra("DA 3");
    sincroniza();
    em(1);
    entram(3);
    EXPECT_THAT(sincroniza(), Not(HasSubstr("Falta um arquivo")));
    todasSincronizam();
    EXPECT_EQ(emTodas(estoque), QStringList(3, "106"));
    EXPECT_EQ(emTodas("select count(*) from SETOR where DESCRICAO in ('ANTES', 'DA 3')"), QStringList(3, "2"));
    EXPECT_THAT(pendencias(1) + pendencias(2) + pendencias(3), IsEmpty());
}

TEST_F(Regra, OfABranchThatFetchesNothingTheOthersAreToldAndAClosedOneGetsNothing)
{
    std::string relato;
    for (int vez = 0; vez < 21; ++vez) {
        cadastra(qPrintable("SETOR " + QString::number(vez)));
        relato = sincroniza();
    }
    EXPECT_THAT(relato, AllOf(HasSubstr("A filial 2 ainda não buscou 20 arquivos"), HasSubstr("A filial 3 ainda")));
    Dados->script.execute("update FILIAL set STATUS = 'F' where COD_FILIAL = 3");
    EXPECT_THAT(sincroniza(), AllOf(HasSubstr("001-002-"), Not(HasSubstr("001-003-"))));
}

// Else who finishes his work there invoices what the head office has invoiced.
TEST_F(Regra, AClosedBranchGetsTheNewsForAsLongAsItExchanges)
{
    todasSincronizam();
    em(1);
    Dados->script.execute("update FILIAL set STATUS = 'F' where COD_FILIAL = 3");
    cadastra("DEPOIS");
    todasSincronizam();
    EXPECT_EQ(emTodas("select list(DESCRICAO) from SETOR"), QStringList(3, "DEPOIS"));
}

// As the head office has chosen the one branch that receives its data, before it was copied for it.
TEST_F(Regra, TheOnlyBranchThatWasChosenSendsToo)
{
    for (const int filial : {1, 2}) {
        de(filial).execute("update CONFIG_IMPORTACAO_EXPORTACAO set EXPORTAR_PARA_TODAS_FILIAIS = 'F'");
        de(filial).execute("insert into INTEGRACAO_FILIAIS_EXPORTAR (CODIGO, COD_FILIAL) values (1, 2)");
    }
    em(2);
    cadastra("DA 2");
    todasSincronizam();
    EXPECT_EQ(de(1).value("select list(DESCRICAO) from SETOR"), "DA 2");
}

// Both as the head office has them, or the right way round.
TEST_F(Regra, WithAFolderForEachDirectionTheFilesAreFoundEitherWay)
{
    const QStringList pastas{pasta() + "saida", pasta() + "entrada"};
    for (const QString &uma : pastas) QDir().mkpath(uma);
    for (const int filial : {1, 2, 3})
        de(filial).execute("update CONFIG_IMPORTACAO_EXPORTACAO set CAMINHO_LOCAL_EXPORTACAO = :saida, "
                           "CAMINHO_LOCAL_IMPORTACAO = :entrada",
                           {{"saida", pastas[filial == 3]}, {"entrada", pastas[filial != 3]}});
    for (const int filial : {1, 2, 3}) {
        em(filial);
        cadastra(qPrintable("DA " + QString::number(filial)));
    }
    todasSincronizam();
    EXPECT_EQ(emTodas("select count(*) from SETOR"), QStringList(3, "3"));
}

// The server was away when the list was to be read again.
TEST_F(Regra, WhatIsSharedStaysSharedAfterTheServerWasAway)
{
    Dados->qrTabelasExportacao.close();
    cadastra("DEPOIS");
    todasSincronizam();
    EXPECT_EQ(emTodas("select list(DESCRICAO) from SETOR"), QStringList(3, "DEPOIS"));
}

// The files would wait for it for ever.
TEST_F(Regra, ABranchThatHadClosedBeforeTheFirstExchangeIsNoHeadOffice)
{
    for (const int filial : {1, 2, 3}) {
        de(filial).execute("update FILIAL set STATUS = 'F' where COD_FILIAL = 1");
        de(filial).execute("delete from INTEGRACAO_SITUACAO");
    }
    em(3);
    cadastra("DA 3");
    for (const int filial : {3, 2, 3, 2}) {
        em(filial);
        sincroniza();
    }
    EXPECT_EQ(de(2).value("select list(DESCRICAO) from SETOR"), "DA 3");
    de(2).execute("update FILIAL set STATUS = 'F' where COD_FILIAL = 2");
    EXPECT_EQ(Matriz(), 2) << "it has the others' data";
}

// It numbers as if it were alone, and the head office's next row would come over its own.
TEST_F(Regra, WhereNothingIsTickedNothingComesIn)
{
    em(2);
    Dados->IB_ConexaoAuxiliar.execute("delete from INTEGRACAO_TABELAS_EXPORTAR");
    em(2);
    cadastra("DA 2");
    em(1);
    cadastra("DA 1");
    sincroniza();
    em(2);
    EXPECT_THAT(sincroniza(), HasSubstr("Marque em \"Configurar Exportação\""));
    EXPECT_EQ(de(2).value("select list(DESCRICAO) from SETOR"), "DA 2");
    marca("grdTabelas", "SETOR");
    todasSincronizam(); // both have one code, and the list says what it was here
    EXPECT_EQ(emTodas("select list(DESCRICAO) from SETOR"), QStringList(3, "DA 1"));
    EXPECT_THAT(pendencias(2), ElementsAre(AllOf(Contem("'DA 2'"), Contem("cadastre-o de novo"))));
}

TEST_F(Regra, AClockThatWasWrongIsNoMatter)
{
    {
        const Clock::Fixed adiantado(Clock::now().addYears(1));
        cadastra("DE AMANHÃ");
        todasSincronizam();
    }
    for (const int filial : {2, 1}) {
        em(filial);
        cadastra(filial == 1 ? "DE HOJE" : "TAMBÉM");
    }
    todasSincronizam();
    EXPECT_EQ(emTodas("select count(*) from SETOR where DESCRICAO in ('DE AMANHÃ', 'DE HOJE', 'TAMBÉM')"),
              QStringList(3, "3"));
    for (const int filial : {1, 2, 3}) {
        em(filial);
        EXPECT_EQ(sincroniza(), ""); // nothing is sent over and over
    }
}

TEST_F(Regra, ACustomersLastMovementIsTheLatestOfAllBranches)
{
    cliente("1");
    todasSincronizam();
    const QDate hoje = Clock::today();
    for (const auto &[filial, dia] : {std::pair{1, 1}, {2, 3}, {3, 2}}) {
        em(filial);
        const Clock::Fixed agora(hoje.addDays(dia));
        TfrmRegrasNegocio::RegistraMovimentacao("1144477700016101");
    }
    todasSincronizam();
    EXPECT_EQ(emTodas("select ULTIMA_MOVIMENTACAO from CLIENTE"),
              QStringList(3, hoje.addDays(3).toString(Qt::ISODate)));
    EXPECT_THAT(pendencias(1) + pendencias(2) + pendencias(3), IsEmpty());
}

TEST_F(Regra, PasswordsRightsAndReportsTravel)
{
    TUserControl &usuarios = *Dados->UserControl1;
    usuarios.ChangePassword(201, "NOVA");
    usuarios.GravaDireitos(201, {{"Cadastro"}, {"frmCadSetor.BtInserir"}});
    const QString modelo = QStringLiteral("relatório ").repeated(20000);
    const qint64 codigo = Modelos::Grava(0, "MEU", modelo);
    todasSincronizam();
    em(2);
    EXPECT_EQ(usuarios.VerificaLogin("MARIA", "NOVA"), TUserControl::Ok);
    EXPECT_EQ(usuarios.DireitosDe(201).componentes, QSet<QString>{"frmCadSetor.BtInserir"});
    EXPECT_EQ(de(2).value("select TEMPLATE from RB_ITEM where ITEM_ID = :codigo", {{"codigo", codigo}}).toByteArray(),
              modelo.toUtf8());
}

TEST_F(Regra, ARightTakenAwayStaysSoWhenAnotherBranchGivesOneMore)
{
    const auto grava = [](const QSet<QString> &menu) { Dados->UserControl1->GravaDireitos(201, {menu, {}}); };
    grava({"Cadastro", "Financeiro"});
    todasSincronizam();
    grava({"Cadastro"});
    em(2);
    grava({"Cadastro", "Financeiro", "Comercial"});
    todasSincronizam();
    EXPECT_EQ(emTodas("select list(N) from (select UCCOMPNAME as N from UCTABRIGHTS where UCIDUSER = 201 order by 1)"),
              QStringList(3, "Cadastro,Comercial"));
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
    EXPECT_EQ(run("execute block as begin insert into SETOR (COD_SETOR, DESCRICAO) values (92, 'C;'); end;"),
              "Comando executado.");
    run("commit");
    EXPECT_EQ(banco.value(stored), "92");

    run("/* d'água */ update CONFIGURACAO set email_senha = 'SEG''REDO'");
    EXPECT_THAT(auditoria().last().toStdString(), testing::EndsWith("EMAIL_SENHA = '********'"));
}

} // namespace
