// The branches exchange their changes; and the SQL console.
#include "filiais.h"

#include "admin/Configuracao.h"
#include "admin/Restauracao.h"
#include "admin/sync/Pendencias.h"
#include "app/BancosDasFiliais.h"
#include "app/Registros.h"
#include "app/forms/TelaComum.h"
#include "app/relatorios/Modelos.h"
#include "base/clock.h"
#include "customers/CadCliente.h"
#include "customers/RegrasNegocio.h"
#include "net/transfer.h"
#include "operations/stock/MovimentoEstoque.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QProcess>

#include <csignal>

namespace {

using testing::AllOf;
using testing::Contains;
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
                               "FTP_PASTA_IMPORTACAO = '/troca/'", {{"host", host}, {"senha", Secret::encrypt("abc")}});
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
        return de(filial).value("select list(S) from (select COD_SETOR || DESCRICAO as S from SETOR order by 1)")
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
        Dados->script.execute(QStringLiteral("update CLIENTE set %1 = :numero where COD_CLIENTE = '1144477700016101'")
                                 .arg(coluna), {{"numero", numero}});
    }
    QStringList emTodas(const QString &sql)
    {
        QStringList valores;
        for (int filial = 1; filial <= 3; ++filial) valores << de(filial).value(sql).toString();
        return valores;
    }
    static void tick(const char *list, const char *key) // in the settings, or out
    {
        TfrmConfiguracao form;
        form.show();
        auto &grid = *form.findChild<Grid *>(list);
        grid.focus();
        DataSet &rows = *grid.model().dataset();
        ASSERT_TRUE(rows.locate("CHAVE", key));
        rows.edit();
        rows.setFlag("MARCADO", !rows.flag("MARCADO"));
        rows.post();
        form.BtGravar.click();
    }
    const QString telefones = "select list(TELEFONE1 || '/' || coalesce(TELEFONE2, '')) from CLIENTE";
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

TEST_F(Regra, WhatTheHeadOfficeChangedOfALorryStandsAlsoWhenABranchHasSentItsNewPlate)
{
    const auto muda = [](const char *valores, const char *placa) {
        Dados->script.execute(QStringLiteral("update VEICULO set %1 where PLACA = '%2'").arg(valores, placa));
    };
    Dados->script.execute("insert into VEICULO (PLACA, MODELO) values ('ABC1234', 'A')");
    todasSincronizam();
    em(2);
    muda("PLACA = 'ABC1C34'", "ABC1234");
    sincroniza();
    em(1);
    muda("MODELO = 'DA MATRIZ'", "ABC1234");
    sincroniza();
    em(2);
    muda("MODELO = 'DA FILIAL'", "ABC1C34");
    todasSincronizam();
    EXPECT_EQ(emTodas("select list(PLACA || MODELO) from VEICULO"), QStringList(3, "ABC1C34DA MATRIZ"));
    EXPECT_THAT(pendencias(2), ElementsAre(Contem("DA FILIAL")));
}

TEST_F(Regra, TheKeyOfADocumentIsTheOneThatTheAuthorityHasAuthorised)
{
    for (const int quem : {1, 2}) {
        em(1);
        Dados->script.execute("insert into CTRC (CODIGO, COD_FILIAL, CANCELADO) values (:quem, 2, 'F')",
                              {{"quem", quem}});
        todasSincronizam();
        for (const int filial : {1, 2}) { // both send it
            em(filial);
            const QVariantMap valores{{"chave", "CHAVE " + QString::number(filial)}, {"quem", quem}};
            Dados->script.execute("update CTRC set CHAVE_ACESSO = :chave, RECUSA_SEFAZ = null "
                                  "where CODIGO = :quem and COD_FILIAL = 2", valores);
            const QString resposta =
                filial == quem ? "PROTOCOLO_TRANSMISSAO = '9', CHAVE_ACESSO = :chave" : "RECUSA_SEFAZ = 'R'";
            Dados->script.execute("update CTRC set " + resposta + " where CODIGO = :quem and COD_FILIAL = 2",
                                  filial == quem ? valores : QVariantMap{{"quem", quem}});
        }
        todasSincronizam();
        EXPECT_EQ(emTodas("select CHAVE_ACESSO || PROTOCOLO_TRANSMISSAO || trim(coalesce(RECUSA_SEFAZ, '')) from CTRC "
                          "where CODIGO = " + QString::number(quem)),
                  QStringList(3, "CHAVE " + QString::number(quem) + u'9'));
        EXPECT_THAT(pendencias(1) + pendencias(2), IsEmpty());
    }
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
    emDuas("insert into FORNECEDOR (CNPJ, COD_FORNECEDOR, RAZAO_SOCIAL) values ('90780008000100', :filial, 'POSTO')");
    emDuas("insert into PRODUTO_FORNECEDOR (CODIGO, FORNECEDOR, VALOR) values ('DIESEL', '1', :filial)");
    emDuas("update PRODUTO_FORNECEDOR set VALOR = 5 + :filial where CODIGO = 'DIESEL' and FORNECEDOR = '1'");
    emDuas("insert into MANIFESTO (COD_MANIFESTO, COD_FILIAL_CADASTRO, MODELO) values (:filial, 1, 58)");
    emDuas("update MANIFESTO set PROTOCOLO_ENCERRAMENTO = '135', DATA_ENCERRAMENTO = :dia where COD_MANIFESTO = 1");
    EXPECT_EQ(emTodas("select VALOR from PRODUTO_FORNECEDOR"), QStringList(3, "6"));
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
    Dados->script.execute("insert into PRODUTO_ESTOQUE (COD_PRODUTO, ESTOQUE_ATUAL) values (1, 100)");
    for (const int digita : {1, 2}) {
        todasSincronizam();
        muda(digita, "50");
        muda(digita + 1, "ESTOQUE_ATUAL + 3");
        for (const int filial : {2, 3, 1}) em(filial), sincroniza();
        todasSincronizam();
        EXPECT_EQ(emTodas("select cast(ESTOQUE_ATUAL as integer) from PRODUTO_ESTOQUE"), QStringList(3, "53"));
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

TEST_F(Regra, ARowThatIsOtherwiseInTheHeadOfficeStaysAndBothListsSaySo)
{
    cliente("1");
    todasSincronizam();
    banco.execute("update CLIENTE set RAZAOSOCIAL = 'SOUZA'"); // of which no diary knows, as after a restore
    em(2);
    Dados->script.execute("delete from CLIENTE where COD_CLIENTE = '1144477700016101' and RAZAOSOCIAL = 'SILVA'");
    todasSincronizam();
    EXPECT_EQ(emTodas("select list(RAZAOSOCIAL) from CLIENTE"), QStringList({"SOUZA", "SOUZA", "SILVA"}));
    for (int filial : {1, 2}) EXPECT_THAT(pendencias(filial), ElementsAre(Contem("Tem outros dados na matriz")));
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

// A right of his user, a bill of its delivery run, a state of its manifest's way: they go along with these.
TEST_F(Regra, WhatIsAddedToARowThatTheHeadOfficeHasDeletedIsTold)
{
    Dados->script.execute("insert into CTRC (CODIGO, COD_FILIAL) values (7, 1)");
    for (const auto &[dono, dele, tabela] :
         {std::tuple("USUARIO (COD_USUARIO, NOME) values (901, 'JOAO')",
                     "UCTABRIGHTS (UCIDUSER, UCMODULE, UCCOMPNAME) values (901, 'M', 'MENU')", "UCTABRIGHTS"),
          {"ENTREGAS_SAIDA (COD_ENTREGAS_SAIDA, COD_FILIAL) values (901, 1)",
           "ENTREGA_SAIDA_ITENS (COD_CTRC, COD_FILIAL_CTRC, COD_ENTREGAS_SAIDA, COD_FILIAL_ENTREGA_SAIDA) "
           "values (7, 1, 901, 1)", "ENTREGA_SAIDA_ITENS"},
          {"MANIFESTO (COD_MANIFESTO, COD_FILIAL_CADASTRO, MODELO) values (901, 1, 58)",
           "MANIFESTO_PERCURSO (COD_MAN_PERCURSO, COD_MANIFESTO, COD_FILIAL, MODELO, UF) values (1, 901, 1, 58, 'SP')",
           "MANIFESTO_PERCURSO"}}) {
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

// A cheque is cleared, or it isn't; a bill travels on a manifest that there is.
TEST_F(Regra, WhatMakesSenseOnlyTogetherIsDecidedTogether)
{
    for (const char *sql : {"insert into CADASTRO_CHEQUE (COD_CHEQUE, NUMERO, VALOR, NAO_COMPESADO) "
                            "values (7, 1, 1, 'F')",
                            "insert into MANIFESTO (COD_MANIFESTO, COD_FILIAL_CADASTRO, MODELO) values (1, 1, 58)",
                            "insert into MANIFESTO (COD_MANIFESTO, COD_FILIAL_CADASTRO, MODELO) values (2, 1, 58)",
                            "insert into MANIFESTO (COD_MANIFESTO, COD_FILIAL_CADASTRO, MODELO) values (1, 1, 0)",
                            "insert into CTRC (CODIGO, COD_FILIAL, COD_MANIFESTO, COD_FILIAL_MANIFESTO, "
                            "MODELO_MANIFESTO) values (7, 1, 1, 1, 58)"})
        Dados->script.execute(sql);
    todasSincronizam();
    em(1);
    Dados->script.execute("update CADASTRO_CHEQUE set DATA_COMPESADO = '01.12.2026' where COD_CHEQUE = 7");
    Dados->script.execute("update CTRC set COD_MANIFESTO = 2 where CODIGO = 7 and COD_FILIAL = 1");
    em(2);
    Dados->script.execute("update CADASTRO_CHEQUE set NAO_COMPESADO = 'T' where COD_CHEQUE = 7");
    Dados->script.execute("update CTRC set MODELO_MANIFESTO = 0 where CODIGO = 7 and COD_FILIAL = 1");
    todasSincronizam();
    EXPECT_EQ(emTodas("select DATA_COMPESADO || NAO_COMPESADO from CADASTRO_CHEQUE"), QStringList(3, "2026-12-01F"));
    EXPECT_EQ(emTodas("select COD_MANIFESTO || '/' || MODELO_MANIFESTO from CTRC"), QStringList(3, "2/58"));
    EXPECT_THAT(pendencias(1), ElementsAre(Contem("NAO_COMPESADO"), Contem("MODELO_MANIFESTO")));
}

// Whoever uses the branch's half would have a cheque that was cleared and came back, or a receipt that doesn't add up.
TEST_F(Regra, WhatMakesSenseOnlyTogetherIsUsedTogether)
{
    const auto muda = [](const char *coluna, const QVariant &valor) {
        const auto cheque = abre("TfrmCadCheque");
        cheque->btnEditar2.click();
        digita(*cheque, {{coluna, valor}});
        ASSERT_TRUE(cheque->BtGravarClick());
    };
    for (const char *sql : {"insert into CADASTRO_CHEQUE (COD_CHEQUE, NUMERO, AGENCIA, CONTA, VALOR, NAO_COMPESADO) "
                            "values (7, 1, 1, 1, 1, 'F')",
                            "insert into RPA (COD_RPA, COD_FILIAL, TOTAL_FRETE, IRPF) values (7, 1, 100, 0)"})
        Dados->script.execute(sql);
    todasSincronizam();
    muda("NAO_COMPESADO", true);
    Dados->script.execute("update RPA set TOTAL_FRETE = 9000, IRPF = 90 where COD_RPA = 7 and COD_FILIAL = 1");
    em(2);
    muda("DATA_COMPESADO", Clock::today());
    Dados->script.execute("update RPA set TOTAL_FRETE = 200 where COD_RPA = 7 and COD_FILIAL = 1");
    todasSincronizam();
    em(1);
    const auto form = dialogo("TfrmImportacaoExportacao");
    for (int cada = 0; cada < 2; ++cada) parte<Button>(*form, "btnUsar").click();
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("de um documento valem juntos"));
    todasSincronizam();
    EXPECT_EQ(emTodas("select NAO_COMPESADO || iif(DATA_COMPESADO is null, '', ' compensado') from CADASTRO_CHEQUE"),
              QStringList(3, "F compensado"));
    EXPECT_EQ(emTodas("select cast(TOTAL_FRETE as integer) || '/' || cast(IRPF as integer) from RPA"),
              QStringList(3, "9000/90"));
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

// None would be used where a route has two.
TEST_F(Regra, ATaxRuleThatTwoBranchesGiveARouteStaysOne)
{
    const auto inclui = [this](int filial, const char *contribuinte, const char *cifFob, int aliquota,
                               QVariant regime = {}) {
        em(filial);
        Dados->script.execute("insert into IMPOSTOS_REGRAS (COD_IMPOSTO_REGRA, COD_IMPOSTO, COD_ROTA, CONTRIBUINTE, "
                              "CIF_FOB, ALIQUOTA, CODIGO_REGIME_TRIBUTACAO) "
                              "values (:codigo, 1, 7, :contribuinte, :cifFob, :aliquota, :regime)",
                              {{"codigo", ProximoCodigo("IMPOSTOS_REGRAS", "COD_IMPOSTO_REGRA")},
                               {"contribuinte", contribuinte}, {"cifFob", cifFob}, {"aliquota", aliquota},
                               {"regime", regime}});
    };
    em(1);
    banco.execute("update PARAMETROS_CTRC set ICMS_POR_REGIME_TRIBUTACAO = 'T'");
    Dados->script.execute("insert into ROTA (COD_ROTA, DESCRICAO) values (7, 'NOVA')");
    todasSincronizam();
    inclui(1, "T", nullptr, 12);
    inclui(2, "T", nullptr, 7);
    inclui(2, "T", nullptr, 4, 1); // for another payer
    inclui(2, "F", "C", 12);
    inclui(3, "T", "F", 18);
    inclui(3, "F", "F", 17);
    todasSincronizam();
    EXPECT_EQ(emTodas("select list(R) from (select CONTRIBUINTE || cast(ALIQUOTA as integer) as R from IMPOSTOS_REGRAS "
                      "where COD_ROTA = 7 order by 1)"), QStringList(3, "F12,F17,T12,T4"));
    for (const int filial : {2, 3}) EXPECT_THAT(pendencias(filial), ElementsAre(Contem("não valeria nenhuma")));
}

// Each enters the prices of a new route, as their customer's letter has them.
TEST_F(Regra, APriceThatTwoBranchesGiveARouteIsChargedOnce)
{
    const auto inclui = [this](int filial, const char *nome, int valor, int inicio = 0) {
        em(filial);
        Dados->script.execute("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, DESCRICAO, "
                              "VALOR, INICIO) values (:codigo, 0, 7, :nome, :valor, :inicio)",
                              {{"codigo", ValorGenerator("GEN_TABELA_COMPOSICAO")}, {"nome", nome}, {"valor", valor},
                               {"inicio", inicio}});
    };
    const QString precos = "select list(P) from (select DESCRICAO || ' ' || cast(VALOR as integer) as P "
                           "from TABELA_COMPOSICAO where COD_ROTA = 7 order by 1)";
    em(1);
    Dados->script.execute("insert into ROTA (COD_ROTA, DESCRICAO) values (7, 'NOVA')");
    todasSincronizam();
    inclui(1, "FRETE", 10);
    inclui(1, "GRIS", 2);
    inclui(2, "FRETE", 11);
    inclui(2, "GRIS", 2);
    inclui(2, "TAXA", 3);
    inclui(3, "FRETE", 12);
    todasSincronizam();
    EXPECT_EQ(emTodas(precos), QStringList(3, "FRETE 10,GRIS 2,TAXA 3"));
    EXPECT_THAT(pendencias(1), testing::UnorderedElementsAre(Contem("11"), Contem("12")));
    EXPECT_THAT(pendencias(2), ElementsAre(Contem("para não ser cobrado duas vezes")));
    EXPECT_THAT(pendencias(3), ElementsAre(Contem("para não ser cobrado duas vezes")));

    em(1); // a price that only rose meanwhile gets its next band
    Dados->script.execute("update TABELA_COMPOSICAO set VALOR = 20 where COD_ROTA = 7 and DESCRICAO = 'FRETE'");
    inclui(2, "FRETE", 30, 101);
    todasSincronizam();
    EXPECT_EQ(emTodas(precos), QStringList(3, "FRETE 20,FRETE 30,GRIS 2,TAXA 3"));

    em(1); // one that is deleted and entered anew while it rises stays one
    Dados->script.execute("update TABELA_COMPOSICAO set VALOR = 4 where COD_ROTA = 7 and DESCRICAO = 'TAXA'");
    em(2);
    Dados->script.execute("delete from TABELA_COMPOSICAO where COD_ROTA = 7 and DESCRICAO = 'TAXA'");
    inclui(2, "TAXA", 5);
    todasSincronizam();
    EXPECT_EQ(emTodas(precos), QStringList(3, "FRETE 20,FRETE 30,GRIS 2,TAXA 4"));
}

// 100 kg cost what the band up to there says, the rest goes by the next one.
TEST_F(Regra, TheBandsOfAPriceStayThoseOfOneBranch)
{
    using Faz = std::function<void()>;
    const auto muda = [](const char *sql) {
        return [sql] { Dados->script.execute("update TABELA_COMPOSICAO set " + QString(sql)); };
    };
    const auto inclui = [](int inicio, int fim) {
        Dados->script.execute("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, DESCRICAO, "
                              "INICIO, FIM) values (:codigo, 0, 7, 'FRETE', :inicio, :fim)",
                              {{"codigo", ValorGenerator("GEN_TABELA_COMPOSICAO")}, {"inicio", inicio}, {"fim", fim}});
    };
    const Faz estende = muda("FIM = 500 where INICIO = 1"), divide = [&] {
        muda("FIM = 50 where INICIO = 1")();
        inclui(51, 100);
    }, continua = [&] { inclui(101, 200); }, junta = [&] {
        muda("FIM = 300 where INICIO = 1")();
        Dados->script.execute("delete from TABELA_COMPOSICAO where INICIO = 101");
    }, sobe = muda("VALOR = 11");
    em(1);
    Dados->script.execute("insert into ROTA (COD_ROTA, DESCRICAO) values (7, 'NOVA')");
    const struct { bool segunda; Faz matriz, filial; const char *ficam; bool ambas = false;
    } casos[] = {{false, estende, continua, "1-500"}, {false, continua, estende, "1-100,101-200"},
                 {false, estende, divide, "1-500"}, {false, divide, estende, "1-50,51-100"},
                 {true, junta, divide, "1-300"}, {true, divide, junta, "1-50,101-300,51-100"},
                 {true, sobe, junta, "1-300", true}};
    for (const auto &[segunda, matriz, filial, ficam, ambas] : casos) {
        em(1);
        Dados->script.execute("delete from TABELA_COMPOSICAO where COD_ROTA = 7");
        inclui(1, 100);
        if (segunda) inclui(101, 300);
        todasSincronizam();
        em(1);
        matriz();
        em(2);
        filial();
        todasSincronizam();
        EXPECT_EQ(emTodas("select list(F) from (select cast(INICIO as integer) || '-' || cast(FIM as integer) as F "
                          "from TABELA_COMPOSICAO where COD_ROTA = 7 order by 1)"), QStringList(3, ficam));
        EXPECT_EQ(pendencias(2).isEmpty(), ambas) << ficam;
        for (const int cada : {1, 2, 3}) de(cada).execute("delete from INTEGRACAO_PENDENCIAS");
    }
}

// While all prices are raised, or a rate, a branch says what they are for.
TEST_F(Regra, APriceGoesWithItsUnitAndARateWithItsPayer)
{
    em(1);
    for (const char *sql : {"insert into ROTA (COD_ROTA, DESCRICAO) values (7, 'NOVA')",
                            "insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, VALOR, "
                            "VARIAVEL, DIVISOR) values (900, 0, 7, 430, 'T', 1000)",
                            "insert into IMPOSTOS_REGRAS (COD_IMPOSTO_REGRA, COD_IMPOSTO, COD_ROTA, CONTRIBUINTE, "
                            "ALIQUOTA) values (900, 1, 7, 'T', 17)"})
        Dados->script.execute(sql);
    todasSincronizam();
    em(1);
    Dados->script.execute("update TABELA_COMPOSICAO set VALOR = 473 where COD_TABELA_COMPOSICAO = 900");
    Dados->script.execute("update IMPOSTOS_REGRAS set ALIQUOTA = 12 where COD_IMPOSTO_REGRA = 900");
    em(2);
    Dados->script.execute("update TABELA_COMPOSICAO set VALOR = 0.43, DIVISOR = 1 where COD_TABELA_COMPOSICAO = 900");
    Dados->script.execute("update IMPOSTOS_REGRAS set CONTRIBUINTE = 'F' where COD_IMPOSTO_REGRA = 900");
    todasSincronizam();
    EXPECT_EQ(emTodas("select cast(VALOR as integer) || '/' || DIVISOR from TABELA_COMPOSICAO "
                      "where COD_TABELA_COMPOSICAO = 900"), QStringList(3, "473/1000"));
    EXPECT_EQ(emTodas("select CONTRIBUINTE || cast(ALIQUOTA as integer) from IMPOSTOS_REGRAS "
                      "where COD_IMPOSTO_REGRA = 900"), QStringList(3, "T12"));
    EXPECT_THAT(pendencias(2), testing::UnorderedElementsAre(Contem("DIVISOR"), Contem("CONTRIBUINTE")));
}

TEST_F(Regra, ABillIsCancelledOrStandsInOneInvoice)
{
    const auto fatura = [](int duplicata) {
        Dados->script.execute("insert into DUPLICATA (COD_DUPLICATA, COD_FILIAL) values (:duplicata, 1)",
                              {{"duplicata", duplicata}});
        Dados->script.execute("update CTRC set COD_DUPLICATA = :duplicata, COD_FILIAL_DUPLICATA = 1 where CODIGO = 1 "
                              "and COD_FILIAL = 1 and CANCELADO is distinct from 'T'", {{"duplicata", duplicata}});
        Dados->script.execute("insert into DUPLICATA_ITENS (COD_CTRC, COD_FILIAL_CTRC, COD_DUPLICATA, "
                              "COD_FILIAL_DUPLICATA) values (1, 1, :duplicata, 1)",
                              {{"duplicata", duplicata}});
    };
    const auto cancela = [](int) {
        Dados->script.execute("update CTRC set CANCELADO = 'T', MOTIVO_CANCELADO = 'ERRO' where CODIGO = 1 "
                              "and COD_FILIAL = 1");
    };
    using Faz = std::function<void(int)>;
    int duplicata = 1;
    for (const auto &[matriz, filial, fica] :
         {std::tuple<Faz, Faz, QString>{fatura, cancela, "F%1"}, {cancela, fatura, "T"}, {fatura, fatura, "F%1"}}) {
        em(1);
        Dados->script.execute("delete from DUPLICATA_ITENS where COD_CTRC = 1");
        Dados->script.execute("delete from CTRC where CODIGO = 1 and COD_FILIAL = 1");
        Dados->script.execute("insert into CTRC (CODIGO, COD_FILIAL, CANCELADO) values (1, 1, 'F')");
        todasSincronizam();
        for (int cada = 1; cada <= 3; ++cada) de(cada).execute("delete from INTEGRACAO_PENDENCIAS");
        matriz(duplicata);
        em(2);
        filial(duplicata + 1);
        todasSincronizam();
        EXPECT_EQ(emTodas("select CANCELADO || coalesce(COD_DUPLICATA, '') from CTRC"),
                  QStringList(3, fica.contains('%') ? fica.arg(duplicata) : fica));
        EXPECT_THAT(pendencias(1), ElementsAre(Contem("UPDATE CTRC")));
        EXPECT_THAT(pendencias(2), ElementsAre(Contem("UPDATE CTRC")));
        duplicata += 2;
    }
}

TEST_F(Regra, OfABillThatIsPaidTwiceTheListSaysWhatToDoUntilItIsDone)
{
    Dados->script.execute("insert into CTRC (CODIGO, COD_FILIAL, CANCELADO) values (1, 1, 'F')");
    todasSincronizam();
    for (const int filial : {1, 2}) {
        em(filial);
        const QVariantMap duplicata{{"filial", filial}}; // each counts for itself
        for (const char *sql : {"insert into DUPLICATA (COD_DUPLICATA, COD_FILIAL) values (7, :filial)",
                                "update CTRC set COD_DUPLICATA = 7, COD_FILIAL_DUPLICATA = :filial",
                                "insert into DUPLICATA_ITENS (COD_CTRC, COD_FILIAL_CTRC, COD_DUPLICATA, "
                                "COD_FILIAL_DUPLICATA) values (1, 1, 7, :filial)"})
            Dados->script.execute(QString::fromUtf8(sql), duplicata);
    }
    todasSincronizam();
    const auto duasVezes = Contem("duas vezes: na duplicata 7 da filial 1 e na 7 da filial 2. Cancele a segunda");
    EXPECT_THAT(pendencias(1), ElementsAre(duasVezes));
    EXPECT_THAT(pendencias(2), ElementsAre(duasVezes));

    em(1); // it can't be put on the other one, while this one charges it
    parte<Button>(*dialogo("TfrmImportacaoExportacao"), "btnUsar").click();
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("duas vezes"));
    Dados->script.execute("delete from DUPLICATA_ITENS where COD_FILIAL_DUPLICATA = 2");
    parte<Button>(*dialogo("TfrmImportacaoExportacao"), "btnUsar").click(); // he isn't told once more to do it
    EXPECT_THAT(pendencias(1), IsEmpty());
    todasSincronizam();
    EXPECT_EQ(emTodas("select COD_FILIAL_DUPLICATA from CTRC"), QStringList(3, "1"));
    EXPECT_THAT(pendencias(1) + pendencias(2), IsEmpty());
}

// In one database the second clerk would have been asked or refused.
TEST_F(Regra, WhatTwoOfficesHaveEnteredApartIsNamedUntilOneOfThemIsGone)
{
    cliente("1");
    Dados->script.execute("insert into MOTORISTA (CPF, NOME) values ('52998224725', 'JOSE')");
    Dados->script.execute("insert into USUARIO (COD_USUARIO, NOME, LOGIN) values (202, 'JOANA', 'JOANA')");
    Dados->script.execute("insert into FORNECEDOR (CNPJ, RAZAO_SOCIAL) values ('90780008000100', 'POSTO')");
    todasSincronizam();
    for (const int filial : {1, 2}) {
        em(filial);
        const auto entra = [filial](const char *sql) { Dados->script.execute(sql, {{"filial", filial}}); };
        entra("insert into CTRC (CODIGO, COD_FILIAL, CANCELADO, DATA_EMISSAO, COD_CLIENTE_ORIGEM, COD_CLIENTE_DESTINO) "
              "values (7, :filial, 'F', '2026-12-30', '1144477700016101', '1144477700016101')");
        entra("insert into NOTAS_FISCAIS_CTRC (CODIGO, COD_CTRC, COD_FILIAL_CTRC, NUM_NOTA, NOTA_CHAVE_NFE) "
              "values (1, 7, :filial, '4711', '35')");
        entra("insert into RPA (COD_RPA, COD_FILIAL, COD_USUARIO, REFERENCIA_FIM, CPF_MOTORISTA, TOTAL_FRETE) "
              "values (5, :filial, 200 + :filial, '2026-12-30', '52998224725', 3500)");
        entra("insert into NF_ENTRADA (NUMERO_NOTA, SERIE, FORNECEDOR, COD_FILIAL, CHAVE_FISCAL) "
              "values ('88', :filial, '90780008000100', :filial, '3526')");
    }
    todasSincronizam();
    const auto nomeados = testing::UnorderedElementsAre(
        Contem("Parece ser o recibo 5 da filial 1"), Contem("É a nota 88 da filial 1"));
    EXPECT_THAT(pendencias(1), nomeados);
    EXPECT_THAT(pendencias(2), nomeados);
    EXPECT_THAT(pendencias(3), IsEmpty());

    em(2);
    Dados->script.execute("update CTRC set DATA_EMISSAO = '2026-12-31' where CODIGO = 7 and COD_FILIAL = 2");
    Dados->script.execute("delete from RPA where COD_FILIAL = 2");
    em(1);
    Dados->script.execute("update CTRC set CANCELADO = 'T' where CODIGO = 7 and COD_FILIAL = 1");
    Dados->script.execute("delete from NF_ENTRADA where COD_FILIAL = 1");
    todasSincronizam();
    EXPECT_THAT(pendencias(1) + pendencias(2), IsEmpty());
}

// In one database he is told that the month's book and files are done.
TEST_F(Regra, ASuppliersInvoiceTypedWhileItsBookIsRecordedIsNamedUntilTheBookHasIt)
{
    todasSincronizam();
    em(1);
    Dados->script.execute("insert into LIVRO_REGISTRO_ENTRADA (COD_LIVRO_REGISTRO_ENTRADA, COD_FILIAL, DATA_INICIO, "
                          "DATA_FIM, DATA_LANCAMENTO) values (1, 2, '01.11.2026', '30.11.2026', '05.12.2026')");
    const auto entra = [](const char *numero, const char *dia) {
        Dados->script.execute("insert into NF_ENTRADA (NUMERO_NOTA, SERIE, FORNECEDOR, COD_FILIAL, DATA_ENTRADA) "
                              "values (:numero, '1', '90780008000100', 2, :dia)", {{"numero", numero}, {"dia", dia}});
    };
    em(2);
    entra("88", "2026-11-30");
    entra("89", "2026-12-01");
    todasSincronizam();
    const auto semEla = ElementsAre(Contem("de 01/11/2026 a 30/11/2026 foi registrado sem esta nota"));
    EXPECT_THAT(pendencias(1), semEla);
    EXPECT_THAT(pendencias(2), semEla);
    entra("90", "2026-11-30"); // he has heard of the book, and was asked
    em(1);
    Dados->script.execute("update NF_ENTRADA set COD_LIVRO_REGISTRO = 1, FILIAL_LIVRO_REGISTRO = 2 "
                          "where NUMERO_NOTA = '88' and SERIE = '1' and FORNECEDOR = '90780008000100'");
    todasSincronizam();
    EXPECT_THAT(pendencias(1) + pendencias(2), IsEmpty());
}

TEST_F(Regra, ThePayersNewAddressOnAnInvoiceThatWasPaidElsewhereIsNothingToSettle)
{
    Dados->script.execute("insert into DUPLICATA (COD_DUPLICATA, COD_FILIAL, VALOR) values (7, 1, 100)");
    todasSincronizam();
    em(2);
    Dados->script.execute("update DUPLICATA set ENDERECO = 'RUA NOVA' where COD_DUPLICATA = 7 and COD_FILIAL = 1 "
                          "and DATA_PAGAMENTO is null");
    em(1);
    Dados->script.execute("update DUPLICATA set DATA_PAGAMENTO = '2026-12-30', VALOR_PAGO = 100");
    todasSincronizam();
    EXPECT_THAT(pendencias(1) + pendencias(2), IsEmpty());
    EXPECT_EQ(emTodas("select coalesce(ENDERECO, '-') || VALOR_PAGO from DUPLICATA"), QStringList(3, "-100.00"));
}

// The bill was free in a branch that had heard of its invoice, as after a backup was put back.
TEST_F(Regra, ABillThatIsPaidTwiceIsNamedAlsoWhereItWasFreeOnce)
{
    Dados->script.execute("insert into CTRC (CODIGO, COD_FILIAL, CANCELADO) values (1, 1, 'F')");
    Dados->script.execute("insert into DUPLICATA (COD_DUPLICATA, COD_FILIAL) values (7, 1)");
    Dados->script.execute("update CTRC set COD_DUPLICATA = 7, COD_FILIAL_DUPLICATA = 1");
    todasSincronizam();
    de(2).execute("update CTRC set COD_DUPLICATA = null, COD_FILIAL_DUPLICATA = null");
    em(2);
    Dados->script.execute("insert into DUPLICATA (COD_DUPLICATA, COD_FILIAL) values (8, 2)");
    Dados->script.execute("update CTRC set COD_DUPLICATA = 8, COD_FILIAL_DUPLICATA = 2 "
                          "where CODIGO = 1 and COD_FILIAL = 1 and COD_DUPLICATA is null");
    Dados->script.execute("insert into DUPLICATA_ITENS (COD_CTRC, COD_FILIAL_CTRC, COD_DUPLICATA, "
                          "COD_FILIAL_DUPLICATA) values (1, 1, 8, 2)");
    todasSincronizam();
    EXPECT_THAT(pendencias(1), ElementsAre(Contem("duas vezes: na duplicata 7 da filial 1 e na 8 da filial 2")));
}

TEST_F(Regra, ABillThatTheHeadOfficeHasFreedAgainStandsInTheBranchsInvoice)
{
    Dados->script.execute("insert into CTRC (CODIGO, COD_FILIAL, CANCELADO) values (1, 1, 'F')");
    todasSincronizam();
    for (const int filial : {1, 2}) {
        em(filial);
        Dados->script.execute("insert into DUPLICATA (COD_DUPLICATA, COD_FILIAL) values (7, :filial)",
                              {{"filial", filial}});
        Dados->script.execute("update CTRC set COD_DUPLICATA = 7, COD_FILIAL_DUPLICATA = :filial", {{"filial", filial}});
    }
    em(1);
    Dados->script.execute("update CTRC set COD_DUPLICATA = null, COD_FILIAL_DUPLICATA = null");
    todasSincronizam();
    EXPECT_EQ(emTodas("select COD_FILIAL_DUPLICATA from CTRC"), QStringList(3, "2"));
    EXPECT_THAT(pendencias(1) + pendencias(2), IsEmpty());
}

TEST_F(Regra, AnInvoiceIsCancelledOrPaid)
{
    Dados->script.execute("insert into DUPLICATA (COD_DUPLICATA, COD_FILIAL, CANCELADO) values (1, 1, 'F')");
    todasSincronizam();
    Dados->script.execute("update DUPLICATA set CANCELADO = 'T', DATA_CANCELADO = current_date");
    em(2);
    Dados->script.execute("update DUPLICATA set DATA_PAGAMENTO = current_date, VALOR_PAGO = 100");
    todasSincronizam();
    EXPECT_EQ(emTodas("select CANCELADO || coalesce(VALOR_PAGO, '') from DUPLICATA"), QStringList(3, "T"));
    EXPECT_THAT(pendencias(1), ElementsAre(Contem("VALOR_PAGO = 100")));
    EXPECT_THAT(pendencias(2), ElementsAre(Contem("VALOR_PAGO = 100")));
}

TEST_F(Regra, WhoCancelsHisInvoiceHasNothingMoreToSettleOfItsBill)
{
    Dados->script.execute("insert into CTRC (CODIGO, COD_FILIAL, CANCELADO) values (1, 1, 'F')");
    todasSincronizam();
    for (const int filial : {1, 2}) {
        em(filial);
        Dados->script.execute("insert into DUPLICATA (COD_DUPLICATA, COD_FILIAL) values (1, :filial)",
                              {{"filial", filial}});
        Dados->script.execute("update CTRC set COD_DUPLICATA = 1, COD_FILIAL_DUPLICATA = :filial",
                              {{"filial", filial}});
    }
    Dados->script.execute("update CTRC set COD_DUPLICATA = null, COD_FILIAL_DUPLICATA = null where "
                          "COD_FILIAL_DUPLICATA = 2");
    todasSincronizam();
    EXPECT_EQ(emTodas("select COD_FILIAL_DUPLICATA from CTRC"), QStringList(3, "1"));
    EXPECT_THAT(pendencias(1) + pendencias(2), IsEmpty());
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
                              "values (1, :filial, 58, :placa)", {{"filial", filial}, {"placa", placa}});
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
    Dados->script.execute("insert into VEICULO (PLACA) values ('ABC1234')");
    todasSincronizam();
    for (const auto &[filial, placa] : {std::pair(2, "ABC1C34"), {3, "ABC1D34"}}) {
        em(filial);
        Dados->script.execute("update VEICULO set PLACA = :placa where PLACA = 'ABC1234'", {{"placa", placa}});
    }
    Dados->script.execute("update VEICULO set MODELO = 'TOCO' where PLACA = 'ABC1D34'"); // what he calls it
    todasSincronizam();
    EXPECT_EQ(emTodas("select list(PLACA || MODELO) from VEICULO"), QStringList(3, "ABC1C34TOCO"));
    for (const int filial : {1, 3}) EXPECT_THAT(pendencias(filial), ElementsAre(Contem("PLACA = 'ABC1D34'")));
}

// What the branch had asked for arrives under the plate that it has just replaced.
TEST_F(Regra, ALorryThatIsOnItsWayToWhoGivesItANewPlateStaysOne)
{
    const auto muda = [this](int filial, const char *valores) {
        em(filial);
        Dados->script.execute(QStringLiteral("update VEICULO set %1 where PLACA = 'ABC1234'").arg(valores));
    };
    Dados->script.execute("insert into VEICULO (PLACA) values ('ABC1234')");
    todasSincronizam();
    for (const auto &[filial, valores] : {std::pair(1, "MODELO = 'TOCO'"), {2, "MODELO = 'VAN'"}}) {
        muda(filial, valores);
        sincroniza();
    }
    em(1);
    sincroniza();
    muda(1, "MODELO = 'TRUCK'");
    sincroniza();
    muda(2, "PLACA = 'ABC1C34'");
    todasSincronizam();
    EXPECT_EQ(emTodas("select list(PLACA || MODELO) from VEICULO"), QStringList(3, "ABC1C34TRUCK"));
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

// With its receipt, a bill that is taken off it and one that is put on it.
TEST_F(Regra, WhoHasNotHeardOfAnInvoicesNewNumberStillNamesIt)
{
    int numero = 0;
    const auto faz = [&](int filial, std::initializer_list<const char *> comandos) {
        em(filial);
        for (const char *sql : comandos)
            Dados->script.execute(QString(sql).replace("DELA", "COD_DUPLICATA = :n and COD_FILIAL = 1"),
                                  {{"n", numero}, {"outro", numero + 1}, {"novo", numero + 200}});
    };
    for (const int renumera : {1, 2}) {
        numero += 10;
        faz(1, {"insert into DUPLICATA (COD_DUPLICATA, COD_FILIAL) values (:n, 1)",
                "insert into CTRC (CODIGO, COD_FILIAL, COD_DUPLICATA, COD_FILIAL_DUPLICATA) values (:n, 1, :n, 1)",
                "insert into CTRC (CODIGO, COD_FILIAL) values (:outro, 1)",
                "insert into DUPLICATA_ITENS (COD_CTRC, COD_FILIAL_CTRC, COD_DUPLICATA, COD_FILIAL_DUPLICATA) "
                "values (:n, 1, :n, 1)"});
        todasSincronizam();
        faz(renumera, {"update DUPLICATA set COD_DUPLICATA = :novo where DELA"});
        faz(3 - renumera,
            {"update DUPLICATA set DATA_PAGAMENTO = current_date, VALOR_PAGO = 100 where DELA",
             "delete from DUPLICATA_ITENS where COD_CTRC = :n and COD_FILIAL_CTRC = 1 and COD_DUPLICATA = :n "
             "and COD_FILIAL_DUPLICATA = 1",
             "update CTRC set COD_DUPLICATA = null, COD_FILIAL_DUPLICATA = null where CODIGO = :n and COD_FILIAL = 1",
             "update CTRC set COD_DUPLICATA = :n, COD_FILIAL_DUPLICATA = 1 where CODIGO = :outro and COD_FILIAL = 1",
             "insert into DUPLICATA_ITENS (COD_CTRC, COD_FILIAL_CTRC, COD_DUPLICATA, COD_FILIAL_DUPLICATA) "
             "values (:outro, 1, :n, 1)"});
        todasSincronizam();
        const QString novo = QString::number(numero + 200), outro = QString::number(numero + 1);
        EXPECT_EQ(emTodas("select list(D.COD_DUPLICATA || '/' || cast(D.VALOR_PAGO as integer) || '/' || C.CODIGO || "
                          "'/' || I.COD_CTRC) from DUPLICATA D left join CTRC C on C.COD_DUPLICATA = D.COD_DUPLICATA "
                          "left join DUPLICATA_ITENS I on I.COD_DUPLICATA = D.COD_DUPLICATA "
                          "where D.COD_DUPLICATA in (" + novo + ", " + QString::number(numero) + ')'),
                  QStringList(3, novo + "/100/" + outro + '/' + outro)) << renumera;
        EXPECT_THAT(pendencias(1) + pendencias(2) + pendencias(3), IsEmpty());
    }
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
                  QStringList(3, cnpj + '/' + cnpj)) << corrige;
        EXPECT_THAT(pendencias(1) + pendencias(2) + pendencias(3), IsEmpty());
    }
}

// The branch reads of both new plates, and only in the next file what else there is.
TEST_F(Regra, ALorryThatABranchHadDeletedComesBackUnderItsLastPlate)
{
    Dados->script.execute("insert into VEICULO (PLACA) values ('ABC1234')");
    todasSincronizam();
    em(1);
    Dados->script.execute("update VEICULO set PLACA = 'ABC1B34' where PLACA = 'ABC1234'");
    Dados->script.execute("update VEICULO set PLACA = 'ABC1C34' where PLACA = 'ABC1B34'");
    em(2);
    Dados->script.execute("delete from VEICULO where PLACA = 'ABC1234'");
    todasSincronizam(1);
    cadastra("OUTRO");
    sincroniza();
    todasSincronizam();
    EXPECT_EQ(emTodas("select list(PLACA) from VEICULO"), QStringList(3, "ABC1C34"));
}

// One has deleted the lorry that the other gives a new plate, or the other way round; or it was paid under both names.
TEST_F(Regra, ARowIsTheSameUnderItsNewKeyForWhoeverDeletesOrCorrectsIt)
{
    const char *rename = "update VEICULO set PLACA = 'ABC1C34' where PLACA = 'ABC1234'";
    const char *remove = "delete from VEICULO where PLACA = 'ABC1234'";
    for (const auto &[matriz, filial, fica] :
         {std::tuple<QStringList, QStringList, QString>{{remove}, {rename}, ""},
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

// An entry invoice: corrected by both, entered by both, or deleted by the head office.
TEST_F(Regra, OfADocumentOneSidesLinesStandWithItsSums)
{
    const auto grava = [](int filial, const QStringList &produtos) {
        const QVariantMap total{{"total", produtos.size() * 100}};
        for (const DataRow &item : Dados->IB_Frelvano.rows("select CODIGO from ITENS_NF_ENTRADA"))
            Dados->script.execute("delete from ITENS_NF_ENTRADA where CODIGO = :CODIGO and FORNECEDOR = '1'", item);
        for (const QString &produto : produtos)
            Dados->script.execute("insert into ITENS_NF_ENTRADA (CODIGO, FORNECEDOR, NUMERO_NOTA, SERIE_NOTA, "
                                  "CODIGO_PRODUTO) values (:codigo, '1', '7', ' ', :produto)",
                                  {{"codigo", ProximoCodigo("ITENS_NF_ENTRADA", "CODIGO")}, {"produto", produto}});
        if (Dados->script.executeCounting("update NF_ENTRADA set VALOR_TOTAL_NF = :total where NUMERO_NOTA = '7' "
                                          "and SERIE = ' ' and FORNECEDOR = '1'", total) == 0)
            Dados->script.execute("insert into NF_ENTRADA (NUMERO_NOTA, SERIE, FORNECEDOR, VALOR_TOTAL_NF) "
                                  "values ('7', ' ', '1', :total)", total);
        if (filial == 1 && produtos.isEmpty())
            Dados->script.execute("delete from NF_ENTRADA "
                                  "where NUMERO_NOTA = '7' and SERIE = ' ' and FORNECEDOR = '1'");
    };
    struct Caso
    {
        QStringList antes, matriz, filial;
        QString fica;
        int naLista; // what the head office doesn't have so: lines and sum
    };
    for (const Caso &caso : {Caso{{"A", "B"}, {"A", "C"}, {"A", "B", "D"}, "A,C 200", 3},
                             {{"A"}, {"A", "C"}, {"A", "C"}, "A,C 200", 0},
                             {{}, {"A"}, {"B"}, "A 100", 1},
                             {{"A"}, {}, {"A", "B"}, "", 3}}) {
        em(1);
        Dados->script.execute("delete from NF_ENTRADA where NUMERO_NOTA = '7' and SERIE = ' ' and FORNECEDOR = '1'");
        if (!caso.antes.isEmpty()) grava(1, caso.antes);
        todasSincronizam();
        for (int cada = 1; cada <= 3; ++cada) de(cada).execute("delete from INTEGRACAO_PENDENCIAS");
        em(1);
        grava(1, caso.matriz);
        em(2);
        grava(2, caso.filial);
        todasSincronizam();
        EXPECT_EQ(emTodas("select list(CODIGO_PRODUTO) || ' ' || (select cast(VALOR_TOTAL_NF as integer) from "
                          "NF_ENTRADA) from (select CODIGO_PRODUTO from ITENS_NF_ENTRADA order by 1)"),
                  QStringList(3, caso.fica));
        EXPECT_EQ(emTodas("select count(*) from ITENS_NF_ENTRADA"),
                  QStringList(3, QString::number(caso.matriz.size())));
        EXPECT_EQ(pendencias(1).size(), caso.naLista) << pendencias(1).join(u'\n').toStdString();
        EXPECT_EQ(pendencias(2).size(), caso.naLista);
    }

    em(1);
    grava(1, {"A"});
    todasSincronizam();
    for (const int filial : {3, 1}) { // here with an item of which the other hadn't heard
        em(filial);
        if (filial == 1) grava(1, {"A", "B"});
        Dados->script.execute("delete from NF_ENTRADA where NUMERO_NOTA = '7' and SERIE = ' ' and FORNECEDOR = '1'");
    }
    todasSincronizam();
    EXPECT_EQ(emTodas("select count(*) from ITENS_NF_ENTRADA"), QStringList(3, "0"));
}

// Two correct a dispatch note, and one of them once more before he hears what became of his first correction: he has
// the head office's lines and his own together. Then he enters another under its number; a third branch deletes it.
TEST_F(Regra, ADocumentsSumIsThatOfItsLines)
{
    const QString minuta = "COD_MINUTA_DESPACHO = 7 and COD_FILIAL = 2";
    const auto grava = [&](int total, const QList<int> &linhas) { // a window writes only what has changed
        const QVariantMap soma{{"total", total}};
        if (Dados->IB_Frelvano.value("select 1 from MINUTAS_DESPACHO where " + minuta).isNull())
            Dados->script.execute("insert into MINUTAS_DESPACHO (COD_MINUTA_DESPACHO, COD_FILIAL, VALOR_TOTAL) "
                                  "values (7, 2, :total)", soma);
        Dados->script.execute("update MINUTAS_DESPACHO set VALOR_TOTAL = :total where " + minuta +
                              " and VALOR_TOTAL <> :total", soma);
        Dados->script.execute("delete from MINUTA_DESP_COMPOSICAO where " + minuta);
        for (int linha = 0; linha < linhas.size(); ++linha)
            Dados->script.execute("insert into MINUTA_DESP_COMPOSICAO (COD_MINUTA_DESP_COMPOSICAO, "
                                  "COD_MINUTA_DESPACHO, COD_FILIAL, VALOR) values (:linha, 7, 2, :valor)",
                                  {{"linha", linha + 1}, {"valor", linhas[linha]}});
    };
    const auto exclui = [&] { Dados->script.execute("delete from MINUTAS_DESPACHO where " + minuta); };
    const QString gravada = "select cast(VALOR_TOTAL as integer) || ' = ' || (select list(VALOR, '+') from (select "
                            "cast(VALOR as integer) as VALOR from MINUTA_DESP_COMPOSICAO order by "
                            "COD_MINUTA_DESP_COMPOSICAO)) from MINUTAS_DESPACHO";
    struct Caso
    {
        int daMatriz, daFilial;
        QList<int> linhasDaMatriz, linhasDaFilial;
        int depois; // what he sees, and saves with another telephone number or one more line
        QList<int> linhasDepois;
        QString fica;
    };
    for (const Caso &caso : {Caso{9, 5, {9}, {1, 4}, 9, {9, 4}, "9 = 9"},
                             {5, 6, {2, 3}, {6}, 6, {2, 4}, "5 = 2+3"}}) {
        em(2);
        grava(5, {5});
        todasSincronizam();
        em(1);
        grava(caso.daMatriz, caso.linhasDaMatriz);
        em(2);
        grava(caso.daFilial, caso.linhasDaFilial);
        for (const int filial : {1, 2}) {
            em(filial);
            sincroniza();
        }
        grava(caso.depois, caso.linhasDepois);
        todasSincronizam();
        EXPECT_EQ(emTodas(gravada), QStringList(3, caso.fica));
    }

    em(2);
    exclui();
    grava(7, {6, 1});
    em(3);
    exclui();
    for (const int filial : {3, 1}) {
        em(filial);
        sincroniza();
    }
    todasSincronizam();
    EXPECT_EQ(emTodas(gravada), QStringList(3, "7 = 6+1"));
}

// An entry invoice's expenses are corrected without its items. The branch has both sides' until it hears that its own
// were refused; what it types then is added up with them.
TEST_F(Regra, ADocumentsSumIsThatOfItsExpenses)
{
    const auto corrige = [](const QString &valores) {
        Dados->script.execute("update NF_ENTRADA set " + valores + " where NUMERO_NOTA = '7' and SERIE = ' ' "
                              "and FORNECEDOR = '1'");
    };
    for (const bool juntas : {false, true}) { // the branch's two corrections arrive in one file
        em(1);
        Dados->script.execute("delete from NF_ENTRADA where NUMERO_NOTA = '7' and SERIE = ' ' and FORNECEDOR = '1'");
        Dados->script.execute("insert into NF_ENTRADA (NUMERO_NOTA, SERIE, FORNECEDOR, VALOR_SEGURO, "
                              "VALOR_OUTRAS_DESPESAS, VALOR_IPI, VALOR_TOTAL_NF) values ('7', ' ', '1', 0, 0, 0, 0)");
        todasSincronizam();
        em(1);
        corrige("VALOR_SEGURO = 5, VALOR_TOTAL_NF = 5");
        em(2);
        corrige("VALOR_OUTRAS_DESPESAS = 3, VALOR_TOTAL_NF = 3");
        for (const int filial : {1, 2}) {
            em(filial);
            sincroniza();
        }
        if (juntas)
            for (const QString &arquivo : arquivos()) QFile::remove(pasta() + arquivo);
        corrige("VALOR_IPI = 2, VALOR_TOTAL_NF = 10");
        todasSincronizam(4);
        EXPECT_EQ(emTodas("select cast(VALOR_TOTAL_NF - VALOR_SEGURO - VALOR_OUTRAS_DESPESAS - VALOR_IPI as integer) "
                          "|| ' ' || cast(VALOR_SEGURO as integer) from NF_ENTRADA"),
                  QStringList(3, "0 5"))
            << juntas;
        EXPECT_THAT(pendencias(2), Contains(Contem("VALOR_IPI")));
    }
}

// Its lines come before it, and have no foreign key.
TEST_F(Regra, AnInvoicesNewItemsFollowItsCorrectedNumber)
{
    for (const int corrige : {1, 2}) {
        const QVariantMap nota{{"antes", QString::number(corrige)}, {"depois", QString::number(corrige + 10)},
                               {"dele", "S" + QString::number(corrige)}, {"novo", "N" + QString::number(corrige)}};
        em(1);
        for (const char *sql : {"insert into FORNECEDOR (CNPJ, RAZAO_SOCIAL) values (:dele, :dele)",
                                "insert into NF_ENTRADA (NUMERO_NOTA, SERIE, FORNECEDOR) values (:antes, ' ', '1')"})
            Dados->script.execute(sql, nota);
        todasSincronizam();
        em(corrige);
        Dados->script.execute("update NF_ENTRADA set NUMERO_NOTA = :depois where NUMERO_NOTA = :antes and SERIE = ' ' "
                              "and FORNECEDOR = '1'", nota);
        Dados->script.execute("update FORNECEDOR set CNPJ = :novo where CNPJ = :dele", nota);
        em(3 - corrige);
        Dados->script.execute("insert into NF_ENTRADA (NUMERO_NOTA, SERIE, FORNECEDOR) "
                              "values ('NOVA', ' ', :dele)", nota);
        Dados->script.execute("insert into ITENS_NF_ENTRADA (CODIGO, FORNECEDOR, NUMERO_NOTA, SERIE_NOTA) "
                              "values (:antes, '1', :antes, ' ')", nota);
        todasSincronizam();
        EXPECT_EQ(emTodas("select NUMERO_NOTA from ITENS_NF_ENTRADA where CODIGO = " + nota["antes"].toString()),
                  QStringList(3, nota["depois"].toString()));
        EXPECT_EQ(emTodas("select FORNECEDOR from NF_ENTRADA where NUMERO_NOTA = 'NOVA'"),
                  QStringList(3, nota["novo"].toString()));
        Dados->script.execute("delete from NF_ENTRADA where NUMERO_NOTA = 'NOVA'");
        todasSincronizam();
    }
}

TEST_F(Regra, TheStockFollowsWhatHasBecomeOfItsDocuments)
{
    const auto grava = [this](qint64 saida, const QList<int> &quantidades) { // 0: deletes it
        Dados->qrFilial.locate("COD_FILIAL", 2); // the head office in its name
        for (const int quantidade : quantidades) {
            const auto form = FormRegistry::create<TfrmMovimentoEstoque>("TfrmEstoqueSaida");
            if (saida) {
                form->Localiza("COD_ESTOQUE_SAIDA", saida);
                if (quantidade == 0) {
                    disse.answer(Message::Answer::Yes);
                    ASSERT_TRUE(form->BtExcluirClick()) << disse.last().toStdString();
                    continue;
                }
                form->btnEditar2.click();
                form->cdsItens.edit();
            } else {
                form->BtInserir.click();
                digita(*form, {{"SOLICITANTE", "OFICINA"}});
                form->cdsItens.insert();
            }
            form->cdsItens.set("COD_PRODUTO", 1);
            form->cdsItens.set("QUANTIDADE", QVariant::fromValue(Money(quantidade)));
            form->cdsItens.post();
            ASSERT_TRUE(form->BtGravarClick()) << disse.last().toStdString();
        }
    };
    Dados->script.execute("insert into PRODUTO_ESTOQUE (COD_PRODUTO, DESCRICAO, ESTOQUE_ATUAL) "
                          "values (1, 'PNEU', 100)");
    for (const auto &[matriz, filial, fica] : {std::tuple<QList<int>, QList<int>, int>{{}, {12}, 12},
                                               {{}, {12, 0}, 0},
                                               {{0}, {0}, 0},
                                               {{15}, {0}, 15},
                                               {{0}, {15}, 0},
                                               {{15}, {12, 11}, 15},
                                               {{15, 14}, {12, 0}, 14}}) {
        em(1);
        grava(0, {10});
        const qint64 saida = banco.value("select max(COD_ESTOQUE_SAIDA) from ESTOQUE_SAIDA").toLongLong();
        todasSincronizam();
        guarda(1);
        em(1);
        grava(saida, matriz);
        em(2);
        grava(saida, filial);
        for (const bool restaurada : {false, true}) { // gets back what it had decided, and decides again
            if (restaurada) restaura(1, true);
            em(2);
            // Without news nobody writes.
            Dados->script.execute("insert into SETOR (COD_SETOR, DESCRICAO) values (:codigo, :codigo)",
                                  {{"codigo", ProximoCodigo("SETOR", "COD_SETOR")}});
            todasSincronizam(4);
            EXPECT_EQ(emTodas("select cast(ESTOQUE_ATUAL as integer) || ' ' || (select coalesce(cast(sum(QUANTIDADE) "
                              "as integer), 0) from ITEM_ESTOQUE_SAIDA) from PRODUTO_ESTOQUE"),
                      QStringList(3, QStringLiteral("%1 %2").arg(100 - fica).arg(fica)))
                << matriz.size() << ' ' << filial.size() << ' ' << fica << ' ' << restaurada;
        }
        em(1);
        if (fica) grava(saida, {0});
        todasSincronizam();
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
                          .toLongLong(), first) << qPrintable(row["G"].toString());
        for (const int name : {1, 2, 3}) {
            ASSERT_TRUE(Dados->qrFilial.locate("COD_FILIAL", name));
            for (const DataRow &row : Dados->IB_Frelvano.rows(integerKeys)) {
                const QString table = row["TABELA"].toString(), column = row["COLUNA"].toString();
                if (!tabelas.contains(table) || column.startsWith("COD_FILIAL")) continue;
                EXPECT_TRUE(given[table + '.' + column + " em nome de " + QString::number(name)]
                                .insert(ProximoCodigo(table, column)).second)
                    << qPrintable(table + '.' + column) << " da filial " << name << ", na " << filial;
            }
        }
        Dados->qrFilial.locate("COD_FILIAL", filial);
    }
}

TEST_F(Regra, WhatMayBeCorrectedIsTickedAndTakenOutEverywhere)
{
    const auto tick = [](const char *key) { Regra::tick("grdCamposDuplicata", key); };
    const QString fields = "select list(NOME_CAMPO) from (select NOME_CAMPO from DUPLICATA_CAMPOS_ALTERACAO "
                           "where NOME_CAMPO not in ('TELEFONE', 'IDENTIFICADOR') order by 1)";
    em(2);
    tick("VALOR");
    em(3);
    tick("DESCONTO");
    todasSincronizam();
    EXPECT_EQ(emTodas(fields), QStringList(3, "DESCONTO,VALOR"));
    em(2);
    tick("VALOR");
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

TEST_F(Regra, WhoChangesWhatAllPricesGoByIsToldThatTheBranchesHaveTheirOwn)
{
    const auto form = dialogo("TfrmConfiguracao");
    const bool embutia = Dados->tbParametro_CTRC.string("IMBUTIR_ICMS") != u"F";
    digita(*form, {{"IMBUTIR_ICMS", embutia ? "F" : "T"}});
    form->BtGravar.click();
    EXPECT_THAT(disse.last(), Contem("Altere também lá:\r\nEmbutir ICMS no frete"));
}

// In December, for January.
TEST_F(Regra, BranchesHearOfTheTaxRegimeThatWasChosenBeforeTheUpgrade)
{
    de(1).execute("update REGISTRO set CODIGO_REGIME_TRIBUTACAO = 1, REGIME_DESDE = current_date + 5");
    Dados->qrRegistro.reopen();
    todasSincronizam();
    EXPECT_EQ(emTodas("select REGIME_EM(current_date + 5) || ' ' || REGIME_EM(current_date) from RDB$DATABASE"),
              QStringList(3, "1 2"));
}

TEST_F(Regra, TwoPlacesOfOneCustomerRegisteredAtOnceStayTwo)
{
    for (const auto &[filial, place] : {std::pair(1, "PAULISTA"), std::pair(2, "IPIRANGA"), std::pair(2, "AURORA")}) {
        em(filial);
        TfrmCadCliente form;
        form.Cliente_Corporativo = true;
        form.BtInserir.click();
        digita(form, {{"CNPJ", "11222333000181"}, {"RAZAOSOCIAL", "TECIDOS"}, {"INSCRICAO", "110.042.490.114"},
                      {"CODIGO_REGIME_TRIBUTACAO", 2}, {"ENDERECO_ENTREGA_LOGRADOURO", place},
                      {"ENDERECO_ENTREGA_CIDADE_IBGE", "3550308"}, {"ENDERECO_ENTREGA_CIDADE", "SÃO PAULO"},
                      {"ENDERECO_ENTREGA_COD_UF", 35}, {"ENDERECO_COBRANCA_CIDADE_IBGE", "3550308"},
                      {"ENDERECO_COBRANCA_CIDADE", "SÃO PAULO"}});
        EXPECT_TRUE(form.BtGravarClick()) << qPrintable(disse.last());
    }
    todasSincronizam();
    EXPECT_EQ(emTodas("select list(substring(COD_CLIENTE from 15) || ENDERECO_ENTREGA_LOGRADOURO) from (select * from "
                      "CLIENTE order by COD_CLIENTE)"), QStringList(3, "01PAULISTA,201IPIRANGA,202AURORA"));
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
                          "('DA 1', 'NOVO') order by 1)"), "DA 1,NOVO");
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
    Dados->script.execute("insert into PRODUTO_ESTOQUE (COD_PRODUTO, ESTOQUE_ATUAL) values (1, 100)");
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
    EXPECT_EQ(emTodas("select cast(ESTOQUE_ATUAL as integer) from PRODUTO_ESTOQUE"), QStringList(3, "100"));
    EXPECT_THAT(pendencias(1) + pendencias(2), IsEmpty());
}

TEST_F(Regra, WhatAColleagueIsJustSavingGoesWithTheNextExchange)
{
    Dados->script.execute("insert into PRODUTO_ESTOQUE (COD_PRODUTO, ESTOQUE_ATUAL) values (1, 100)");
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
    EXPECT_EQ(emTodas("select cast(ESTOQUE_ATUAL as integer) from PRODUTO_ESTOQUE"), QStringList(3, "103"));
}

TEST_F(Regra, WhatIsCountedIsCountedOnceHoweverMuchWasRestored)
{
    Dados->script.execute("insert into PRODUTO_ESTOQUE (COD_PRODUTO, ESTOQUE_ATUAL) values (1, 100)");
    todasSincronizam();
    const auto entram = [&](int quantos) {
        Dados->script.execute("update PRODUTO_ESTOQUE set ESTOQUE_ATUAL = coalesce(ESTOQUE_ATUAL, 0) + :quantos "
                             "where COD_PRODUTO = 1", {{"quantos", quantos}});
    };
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
            EXPECT_EQ(emTodas("select cast(ESTOQUE_ATUAL as integer) from PRODUTO_ESTOQUE"),
                      QStringList(3, QString::number(total))) << filial << comAuxiliar;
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
    EXPECT_EQ(emTodas("select cast(ESTOQUE_ATUAL as integer) from PRODUTO_ESTOQUE"), QStringList(3, "53"));
    EXPECT_EQ(emTodas("select SOLICITANTE || cast(PESO as integer) from COLETAS"), QStringList(3, "ANA0"));
}

TEST_F(Regra, ARestoredHeadOfficeHasThePartOfACorrectionThatItHadMade)
{
    cliente("1");
    todasSincronizam();
    em(1);
    telefona("TELEFONE1", "11");
    em(2);
    Dados->script.execute("update CLIENTE set TELEFONE1 = '22', TELEFONE2 = '5' where COD_CLIENTE = '1144477700016101'");
    sincroniza();
    guarda(1);
    sincroniza();
    restaura(1, false);
    todasSincronizam();
    EXPECT_EQ(emTodas(telefones), QStringList(3, "11/5"));
}

// It sends the row to all, while one of them changes it.
TEST_F(Regra, WhatABranchChangesInARowThatARestoredHeadOfficeSendsToAllStands)
{
    cliente("1");
    todasSincronizam();
    guarda(1);
    em(2);
    cadastra("PERDIDO");
    todasSincronizam(2);
    restaura(1, true);
    for (const int filial : {2, 1}) {
        em(filial);
        telefona("TELEFONE2", filial == 1 ? "11" : "22");
    }
    sincroniza();
    for (const int filial : {2, 3}) {
        em(filial);
        sincroniza();
    }
    telefona("TELEFONE1", "33");
    todasSincronizam(4);
    EXPECT_EQ(emTodas(telefones), QStringList(3, "33/11"));
}

// Calls that waited for their customer in the one branch that still has them; one was corrected.
TEST_F(Regra, ARestoredHeadOfficeGetsBackWhatABranchCouldTakeOnlyAfterwards)
{
    todasSincronizam();
    guarda(1);
    banco.execute("insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL) " // nobody else gets him
                  "values ('1144477700016101', '11444777000161', 'SILVA')");
    for (const int codigo : {7, 8})
        Dados->script.execute("insert into ATENDIMENTO_CLIENTE (COD_ATEND_CLIENTE, COD_CLIENTE) "
                              "values (:codigo, '1144477700016101')", {{"codigo", codigo}});
    Dados->script.execute("update ATENDIMENTO_CLIENTE set DESCRICAO = 'X' where COD_ATEND_CLIENTE = 8");
    sincroniza();
    em(2);
    sincroniza();
    restaura(1, true);
    todasSincronizam();
    cliente("1");
    todasSincronizam();
    EXPECT_EQ(emTodas("select count(*) from ATENDIMENTO_CLIENTE"), QStringList(3, "2"));
}

// Nobody reads a page before he goes on typing: what he types must not stand in for what was lost.
TEST_F(Regra, ARestoredDatabaseHasItsWorkBackBeforeAnybodyTypes)
{
    for (const int filial : {2, 1}) {
        todasSincronizam(1);
        em(filial);
        guarda(filial);
        cadastra(filial == 2 ? "PERDIDO 1" : "PERDIDO 3");
        sincroniza();
        cadastra(filial == 2 ? "PERDIDO 2" : "PERDIDO 4");
        restaura(filial, false);
        Sincronizacao::RecuperaAoIniciar();
        for (int vez = 0; vez < 5; ++vez) cadastra(qPrintable(QStringLiteral("DEPOIS %1 %2").arg(filial).arg(vez)));
        todasSincronizam();
        EXPECT_EQ(emTodas("select count(iif(DESCRICAO starting 'PERDIDO', 1, null)) || '+' || "
                          "count(iif(DESCRICAO starting 'DEPOIS', 1, null)) from SETOR"),
                  QStringList(3, filial == 2 ? "2+5" : "4+10"));
        EXPECT_THAT(pendencias(1) + pendencias(2), IsEmpty());
    }
}

// Changes of the older version left no mark.
TEST_F(Regra, WhatTheOlderVersionWroteDoesntUndoWhatCameAfterTheUpgrade)
{
    cliente("1");
    todasSincronizam();
    telefona("TELEFONE1", "2");
    Dados->IB_ConexaoAuxiliar.execute("update SCRIPT_EXPORTACAO set MARCA = null");
    Dados->IB_Frelvano.execute("delete from INTEGRACAO_FEITAS");
    telefona("TELEFONE1", "3");
    guarda(1);
    for (int vez = 0; vez < 20; ++vez) telefona("TELEFONE2", "4");
    restaura(1, false);
    Sincronizacao::RecuperaAoIniciar();
    todasSincronizam();
    EXPECT_EQ(emTodas(telefones), QStringList(3, "3/4"));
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

// It goes on working, and the others hear only of that. Its files have numbers that they know.
TEST_F(Regra, ADatabaseThatIsRestoredToTheSameMorningHasItsWorkBackAtOnce)
{
    Clock::Fixed relogio(Clock::today());
    todasSincronizam();
    guarda(1);
    cadastra("PERDIDO");
    todasSincronizam();
    restaura(1, true);
    relogio.moveTo(Clock::now().addSecs(3600));
    Dados->IB_ConexaoAuxiliar.execute("set generator ULTIMA_TRANSACAO to 1000000"); // as a backup begins them anew
    RetomaSeFoiRestaurado();
    todasSincronizam();
    EXPECT_EQ(emTodas("select count(*) from SETOR where DESCRICAO = 'PERDIDO'"), QStringList(3, "1"));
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

TEST_F(Regra, ALorryWithANewPlateStaysOneWhenItsWholeStoryComesAgain)
{
    todasSincronizam();
    const QVariant antes = de(3).value("select LOTE from INTEGRACAO_SITUACAO where COD_FILIAL = 1");
    em(1);
    Dados->script.execute("insert into VEICULO (PLACA) values ('ABC1234')");
    for (const auto &[de, para] : {std::pair("ABC1234", "ABC1C34"), {"ABC1C34", "ABC1D34"}}) {
        todasSincronizam();
        em(1);
        Dados->script.execute("update VEICULO set PLACA = :para where PLACA = :de", {{"de", de}, {"para", para}});
    }
    de(3).execute("update INTEGRACAO_SITUACAO set LOTE = :antes where COD_FILIAL = 1", {{"antes", antes}});
    todasSincronizam();
    EXPECT_EQ(emTodas("select list(PLACA) from VEICULO"), QStringList(3, "ABC1D34"));
}

// A new plate that had to wait, and was refused, isn't given when the head office repeats its diary.
TEST_F(Regra, ALorryStaysOneInAHeadOfficeThatIsRestoredTwice)
{
    const auto renomeia = [&](int filial, const char *de, const char *para) {
        em(filial);
        Dados->script.execute("update VEICULO set PLACA = :para where PLACA = :de", {{"de", de}, {"para", para}});
    };
    Dados->script.execute("insert into VEICULO (PLACA) values ('AAA0001')");
    todasSincronizam();
    renomeia(1, "AAA0001", "AAA0002");
    guarda(1);
    todasSincronizam();
    renomeia(1, "AAA0002", "AAA0003");
    todasSincronizam();
    renomeia(2, "AAA0003", "AAA0004");
    restaura(1, true);
    sincroniza();
    todasSincronizam();
    restaura(1, false);
    todasSincronizam();
    EXPECT_EQ(emTodas("select list(PLACA) from VEICULO"), QStringList(3, "AAA0002"));
}

TEST_F(Regra, ABranchThatBeginsAsACopyCountsOnce)
{
    const auto entram = [] { Dados->script.execute("update PRODUTO_ESTOQUE set ESTOQUE_ATUAL = ESTOQUE_ATUAL + 3"); };
    Dados->script.execute("insert into PRODUTO_ESTOQUE (COD_PRODUTO, ESTOQUE_ATUAL) values (1, 100)");
    sincroniza();
    entram();
    sincroniza();
    fecha(1);
    fecha(3);
    copia(banco.folder(), de(3).folder(), false);
    prepara(3);
    em(1);
    entram();
    todasSincronizam();
    EXPECT_EQ(emTodas("select cast(ESTOQUE_ATUAL as integer) from PRODUTO_ESTOQUE"), QStringList(3, "106"));
}

// In the middle of the day, and with its diary.
TEST_F(Regra, ABranchThatBeginsAsAWholeCopyKnowsWhatItHas)
{
    const auto entram = [] { Dados->script.execute("update PRODUTO_ESTOQUE set ESTOQUE_ATUAL = ESTOQUE_ATUAL + 3"); };
    Dados->script.execute("insert into PRODUTO_ESTOQUE (COD_PRODUTO, ESTOQUE_ATUAL) values (1, 100)");
    todasSincronizam();
    em(1);
    entram();
    cadastra("ANTES");
    fecha(1);
    fecha(3);
    copia(banco.folder(), de(3).folder(), true);
    prepara(3);
    em(3);
    cadastra("DA 3");
    sincroniza();
    em(1);
    entram();
    EXPECT_THAT(sincroniza(), Not(HasSubstr("Falta um arquivo")));
    todasSincronizam();
    EXPECT_EQ(emTodas("select cast(ESTOQUE_ATUAL as integer) from PRODUTO_ESTOQUE"), QStringList(3, "106"));
    EXPECT_EQ(emTodas("select count(*) from SETOR where DESCRICAO in ('ANTES', 'DA 3')"), QStringList(3, "2"));
    EXPECT_THAT(pendencias(1) + pendencias(2) + pendencias(3), IsEmpty());
}

// Who forgets at first which branch it is for has "Sincronização concluída", and nobody gets anything.
TEST_F(Regra, WhatACopyHasSentInTheHeadOfficesNameArrivesOnceItHasItsOwn)
{
    cadastra("ANTES");
    sincroniza();
    fecha(1);
    fecha(3);
    copia(banco.folder(), de(3).folder(), true);
    em(3);
    cadastra("DA 3");
    sincroniza();
    em(1);
    Dados->script.execute("update SETOR set DESCRICAO = 'DEPOIS' where DESCRICAO = 'ANTES'");
    sincroniza();
    fecha(3);
    prepara(3);
    todasSincronizam();
    EXPECT_EQ(emTodas("select list(DESCRICAO) from (select DESCRICAO from SETOR order by COD_SETOR)"),
              QStringList(3, "DEPOIS,DA 3"));
}

TEST_F(Regra, WhatACopyHasTypedAsTheBranchThatItCameFromIsToldOnceItHasItsOwn)
{
    todasSincronizam();
    fecha(2);
    fecha(3);
    copia(de(2).folder(), de(3).folder(), true);
    for (const int filial : {3, 2}) {
        em(filial);
        cadastra(filial == 2 ? "DA 2" : "DA 3");
        sincroniza();
    }
    for (const int filial : {1, 3}) {
        em(filial);
        sincroniza();
    }
    EXPECT_TRUE(disse.last().contains("uma cópia dele trabalha como a mesma filial"));
    fecha(3);
    prepara(3);
    todasSincronizam();
    EXPECT_EQ(emTodas("select list(DESCRICAO) from SETOR"), QStringList(3, "DA 2"));
    for (const int filial : {1, 3}) EXPECT_THAT(pendencias(filial), ElementsAre(Contem("'DA 3'")));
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

// Ticked when its parts were still registers of their own.
TEST_F(Regra, AtTheStartWhatIsSharedGetsThePartsThatItLacks)
{
    Dados->IB_ConexaoAuxiliar.execute("delete from INTEGRACAO_TABELAS_EXPORTAR where NOME_TABELA <> 'DUPLICATA'");
    Dados->qrTabelasExportacao.reopen();
    Sincronizacao::CompletaTabelas();
    for (const char *tabela : {"DUPLICATA_ITENS", "CTRC_COMPOSICAO", "CLIENTE", "REGISTRO"})
        EXPECT_TRUE(Registros::TabelaExportada(tabela)) << tabela;
    for (const char *tabela : {"RPA", "PARAMETROS_CTRC", "INTEGRACAO_FILIAIS_EXPORTAR"})
        EXPECT_FALSE(Registros::TabelaExportada(tabela)) << tabela;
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
    tick("grdTabelas", "SETOR");
    EXPECT_TRUE(disse.last().contains("O que foi digitado antes")) << disse.last().toStdString();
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

TEST_F(Regra, TheHeadOfficeKeepsTheLowestCode)
{
    const auto form = abre("TfrmCadFilial");
    form->Localiza("COD_FILIAL", 1);
    form->BtEditar.click();
    form->btnEditar2.click();
    digita(*form, {{"COD_FILIAL", 7}});
    EXPECT_FALSE(form->BtGravarClick());
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("através da filial 1, a de menor código"));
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

TEST_F(Regra, ARestoredBranchNumbersItsNextBillAfterThoseThatCameBack)
{
    em(2);
    guarda(2);
    Dados->script.execute("insert into CTRC (CODIGO, COD_FILIAL) values (1, 2)");
    Dados->script.execute("insert into CTRC (CODIGO, COD_FILIAL) values (2, 2)");
    todasSincronizam();
    restaura(2, true);
    todasSincronizam();
    EXPECT_EQ(de(2).value("select list(CODIGO) from CTRC"), "1,2");
    EXPECT_EQ(de(2).value("select NUMERO from PARAMETROS_CTRC"), 2);
}

TEST_F(Regra, AnInvoicesCommissionIsTheSameSellersInAllBranches)
{
    cliente("1");
    for (const char *vendedor : {"1", "2", "3"})
        Dados->script.execute("insert into VENDEDOR (CPF_VENDEDOR, NOME) values (:vendedor, :vendedor)",
                              {{"vendedor", vendedor}});
    Dados->script.execute("insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL, CPF_VENDEDOR) "
                          "values ('52998224725', '52998224725', 'SOUZA', '3')");
    Dados->script.execute("update CLIENTE set CPF_VENDEDOR = '1' where CPF_VENDEDOR is null");
    Dados->script.execute("insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL) "
                          "values ('11144477735', '11144477735', 'SEM VENDEDOR')");
    todasSincronizam();
    Dados->script.execute("update CLIENTE set CPF_VENDEDOR = '2'");

    em(2);
    for (int duplicata = 1; duplicata <= 3; ++duplicata) {
        const auto form = abre("TfrmCadDuplicata");
        form->BtInserir.click();
        digita(*form, {{"COD_CLIENTE", duplicata == 3 ? "11144477735" : "1144477700016101"},
                       {"DATA_VENCIMENTO", Clock::today()},
                       {"COD_TIPO_COBRANCA_FATURAMENTO", 1}});
        disse.answer(Message::Answer::Yes); // without a bill
        ASSERT_TRUE(form->BtGravarClick()) << disse.last().toStdString();
        if (duplicata != 2) continue;
        form->BtEditarClick();
        form->btnEditar2Click();
        digita(*form, {{"COD_CLIENTE", "52998224725"}});
        ASSERT_TRUE(form->BtGravarClick()) << disse.last().toStdString();
    }
    todasSincronizam();
    EXPECT_EQ(emTodas("select list(coalesce(CPF_VENDEDOR, '-')) from (select CPF_VENDEDOR from DUPLICATA "
                      "order by COD_DUPLICATA)"),
              QStringList(3, "1,3,-"));

    // It gets another customer, who has no seller either; in the head office he has one by now.
    em(1);
    Dados->script.execute("insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL) values ('7', '7', 'NOVO')");
    todasSincronizam();
    em(1);
    Dados->script.execute("update CLIENTE set CPF_VENDEDOR = '2' where COD_CLIENTE = '7'");
    em(2);
    Dados->script.execute("update DUPLICATA set COD_CLIENTE = '7' where COD_CLIENTE = '11144477735'");
    todasSincronizam();
    EXPECT_EQ(emTodas("select coalesce(CPF_VENDEDOR, '-') from DUPLICATA where COD_CLIENTE = '7'"),
              QStringList(3, "-"));
}

// Each had counted for itself, and had not sent it yet.
TEST_F(Regra, WhatTwoBranchesHadNumberedAlikeBeforeTheUpgradeStaysTwo)
{
    for (const int filial : {1, 2}) {
        em(filial);
        const QVariantMap nome{{"nome", QString::number(filial)}};
        for (const char *sql :
             {"insert into CONTAS_FINANCEIRO (CODIGO, DESCRICAO) values (5, :nome)",
              "update CONTAS_FINANCEIRO set DESCRICAO = 'CONTA ' || DESCRICAO where CODIGO = 5",
              "insert into TABELA (COD_TABELA, DESCRICAO) values (50, :nome)",
              "insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ITEM_CTRC, VALOR) "
              "values (9000, 50, 4, :nome)",
              "insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL, COD_TABELA) values (:nome || '1444777000161', "
              ":nome || '1444777000161', 'SILVA', 50)",
              "insert into SETOR (COD_SETOR, DESCRICAO) values (80, 'LOGO EXCLUÍDO')",
              "delete from SETOR where COD_SETOR = 80"})
            Dados->script.execute(QString::fromUtf8(sql), nome);
        Dados->IB_ConexaoAuxiliar.execute("update SCRIPT_EXPORTACAO set NUMERO = null");
        Dados->Desconecta();
    }
    todasSincronizam();
    EXPECT_EQ(emTodas("select list(DESCRICAO) from (select DESCRICAO from CONTAS_FINANCEIRO order by CODIGO)"),
              QStringList(3, "CONTA 1,CONTA 2"));
    EXPECT_EQ(emTodas("select list(CODIGO) from (select CODIGO from CONTAS_FINANCEIRO order by CODIGO)"),
              QStringList(3, "5,20000005"));
    EXPECT_EQ(emTodas("select list(N) from (select left(C.COD_CLIENTE, 1) || T.DESCRICAO || cast(P.VALOR as integer) "
                      "as N from CLIENTE C join TABELA T on T.COD_TABELA = C.COD_TABELA "
                      "join TABELA_COMPOSICAO P on P.COD_TABELA = T.COD_TABELA order by 1)"),
              QStringList(3, "111,222"));
    EXPECT_THAT(pendencias(1) + pendencias(2) + pendencias(3), IsEmpty());
}

// Packed by the older version and not sent, or sent and not yet read. Its bills had no payer.
TEST_F(Regra, FilesOfTheOlderVersionStillArrive)
{
    cliente("1");
    todasSincronizam();
    const auto antigo = [](const char *nome, const QStringList &scripts) {
        const QJsonObject json{{"nome", nome}, {"momento", 1}, {"scripts", QJsonArray::fromStringList(scripts)}};
        return QJsonDocument(json).toJson();
    };
    em(2);
    Dados->IB_ConexaoAuxiliar.execute(
        "insert into INTEGRACAO_PACOTES (COD_FILIAL_DESTINO, SEQUENCIA, CONTEUDO) values (1, 98, :conteudo)",
        {{"conteudo",
          antigo("002-001-00000098.sinc", {"insert into CTRC (CODIGO, COD_FILIAL, COD_CLIENTE_DESTINO, "
                                           "TOMADOR_SERVICO) values (1, 2, '1144477700016101', 'DESTINARIO')"})}});
    Paths::writeWhole(pasta() + "002-003-00000099.sinc",
                      Pacote::sela(antigo("002-003-00000099.sinc", {"insert into SETOR (COD_SETOR, DESCRICAO) values (77, 'X')"}),
                                   "uma chave bem comprida"));
    sincroniza();
    todasSincronizam();
    EXPECT_EQ(de(1).value("select COD_PAGADOR from CTRC"), "1144477700016101");
    EXPECT_EQ(de(3).value("select COD_PAGADOR from CTRC"), "1144477700016101");
    EXPECT_EQ(de(3).value("select count(*) from SETOR where COD_SETOR = 77"), 1);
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
