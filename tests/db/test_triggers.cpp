#include "rows.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// The code with which the database refuses, 0 when it doesn't.
int refusal(TestDatabase &database, const char *sql)
{
    try {
        database.execute(sql);
        return 0;
    } catch (const DatabaseError &error) {
        return error.code();
    }
}

const char *const billsChildren = "select 'C', COD_CTRC, DESCRICAO from CTRC_COMPOSICAO union all "
                                  "select 'M', COD_CTRC, TIPO_MERCADORIA from CTRC_TIPO_MERCADORIA union all "
                                  "select 'D', COD_CTRC, REMETENTE_NOME from CTRC_DADOS_IMPRESSOS union all "
                                  "select 'N', COD_CTRC, NUM_NOTA from NOTAS_FISCAIS_CTRC order by 1, 2, 3";

void addChildren(TestDatabase &database, int bill, const char *mark)
{
    for (const char *sql : {"insert into CTRC_COMPOSICAO (COD_CTRC, COD_FILIAL, COD_CTRC_COMPOSICAO, DESCRICAO) "
                            "values (:bill, 1, 1, :mark)",
                            "insert into CTRC_TIPO_MERCADORIA (COD_CTRC, COD_FILIAL, CODIGO, TIPO_MERCADORIA) "
                            "values (:bill, 1, 1, :mark)",
                            "insert into CTRC_DADOS_IMPRESSOS (COD_CTRC, COD_FILIAL_CTRC, REMETENTE_NOME) "
                            "values (:bill, 1, :mark)",
                            "insert into NOTAS_FISCAIS_CTRC (COD_CTRC, COD_FILIAL_CTRC, CODIGO, NUM_NOTA) "
                            "values (:bill, 1, 1, :mark)"})
        database.execute(sql, {{"bill", bill}, {"mark", mark}});
}

} // namespace

TEST(Triggers, ChildrenOfABillFollowItsNumberAndItsEnd)
{
    TestDatabase database;
    run(database,
        {"insert into CTRC (CODIGO, COD_FILIAL) values (1, 1)", "insert into CTRC (CODIGO, COD_FILIAL) values (9, 1)"});
    addChildren(database, 1, "a");
    addChildren(database, 9, "other");
    database.execute("update CTRC set CODIGO = 2 where CODIGO = 1");
    EXPECT_THAT(rows(database.connection, billsChildren),
                ElementsAre("C 2 a", "C 9 other", "D 2 a", "D 9 other", "M 2 a", "M 9 other", "N 2 a", "N 9 other"));

    // A save writes the children under the new number before the bill gets it: those are the latest.
    addChildren(database, 3, "b");
    database.execute("update CTRC set CODIGO = 3 where CODIGO = 2");
    EXPECT_THAT(rows(database.connection, billsChildren),
                ElementsAre("C 3 b", "C 9 other", "D 3 b", "D 9 other", "M 3 b", "M 9 other", "N 3 b", "N 9 other"));

    database.execute("delete from CTRC where CODIGO = 3");
    EXPECT_THAT(rows(database.connection, billsChildren),
                ElementsAre("C 9 other", "D 9 other", "M 9 other", "N 9 other"));
}

TEST(Triggers, ItemsOfAnEntryInvoiceFollowItsKeyAndItsEnd)
{
    TestDatabase database;
    const char *items = "select NUMERO_NOTA, FORNECEDOR, DESCRICAO_PRODUTO from ITENS_NF_ENTRADA union all "
                        "select NUMERO_NOTA, FORNECEDOR, NUMERO_NF from CTRC_ENTRADA order by 1, 3";
    run(database,
        {"insert into NF_ENTRADA (NUMERO_NOTA, SERIE, FORNECEDOR) values ('10', ' ', '111')",
         "insert into ITENS_NF_ENTRADA (CODIGO, NUMERO_NOTA, SERIE_NOTA, FORNECEDOR, DESCRICAO_PRODUTO) "
         "values (1, '10', ' ', '111', 'item')",
         "insert into CTRC_ENTRADA (NUMERO_NOTA, SERIE, FORNECEDOR, NUMERO_NF) values ('10', ' ', '111', 'bill')",
         "update NF_ENTRADA set NUMERO_NOTA = '11', FORNECEDOR = '222'"});
    EXPECT_THAT(rows(database.connection, items), ElementsAre("11 222 bill", "11 222 item"));
    database.execute("delete from NF_ENTRADA");
    EXPECT_THAT(rows(database.connection, items), IsEmpty());
}

TEST(Triggers, OwnedRowsGoWithTheirParent)
{
    const struct
    {
        std::initializer_list<const char *> setUp;
        const char *remove, *child;
    } cases[] = {
        {{"insert into COTACAO (COD_COTACAO, COD_FILIAL) values (1, 1)",
          "insert into COTACAO_COMPOSICAO (COD_COTACAO, COD_COTACAO_COPOSICAO, COD_FILIAL) values (1, 1, 1)"},
         "delete from COTACAO",
         "COTACAO_COMPOSICAO"},
        {{"insert into COTACAO (COD_COTACAO, COD_FILIAL) values (1, 1)",
          "insert into COTACAO_TIPO_MERCADORIA (COD, COD_COTACAO, COD_FILIAL) values (1, 1, 1)"},
         "delete from COTACAO",
         "COTACAO_TIPO_MERCADORIA"},
        {{"insert into MANIFESTO (COD_MANIFESTO, COD_FILIAL_CADASTRO, MODELO) values (1, 1, 58)",
          "insert into MANIFESTO_PERCURSO (COD_MAN_PERCURSO, COD_MANIFESTO, COD_FILIAL, MODELO, UF) "
          "values (1, 1, 1, 58, 'MG')"},
         "delete from MANIFESTO",
         "MANIFESTO_PERCURSO"},
        {{"insert into ITEM_TIPO_FISCAL (CODIGO_ITEM_TIPO_FISCAL) values (1)",
          "insert into ITEM_TIPO_FISCAL_REGRAS (CODIGO, CODIGO_ITEM_TIPO_FISCAL) values (1, 1)"},
         "delete from ITEM_TIPO_FISCAL",
         "ITEM_TIPO_FISCAL_REGRAS"},
        {{"insert into ESTOQUE_ENTRADA (COD_ESTOQUE_ENTRADA) values (1)",
          "insert into ITEM_ESTOQUE_ENTRADA (CODIGO, COD_ESTOQUE_ENTRADA) values (1, 1)"},
         "delete from ESTOQUE_ENTRADA",
         "ITEM_ESTOQUE_ENTRADA"},
        {{"insert into TABELA (COD_TABELA, DESCRICAO) values (5, 'x')",
          "insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA) values (1, 5)"},
         "delete from TABELA where COD_TABELA = 5",
         "TABELA_COMPOSICAO"},
    };
    for (const auto &[setUp, remove, child] : cases) {
        TestDatabase database;
        run(database, setUp);
        ASSERT_EQ(database.value(QString("select count(*) from ") + child), 1) << child;
        database.execute(remove);
        EXPECT_EQ(database.value(QString("select count(*) from ") + child), 0) << child;
    }
}

TEST(Triggers, AnInvoicesBillsFollowItsNumberAndAreFreeAfterIt)
{
    TestDatabase database;
    run(database, {"insert into DUPLICATA (COD_DUPLICATA, COD_FILIAL) values (100, 1)",
                   "insert into CTRC (CODIGO, COD_FILIAL, COD_DUPLICATA, COD_FILIAL_DUPLICATA) values (1, 1, 100, 1)",
                   "insert into DUPLICATA_ITENS (COD_CTRC, COD_FILIAL_CTRC, COD_DUPLICATA, COD_FILIAL_DUPLICATA) "
                   "values (1, 1, 100, 1)",
                   "insert into DUPLICATA_ATENDIMENTO (CODIGO, COD_FILIAL, COD_DUPLICATA, COD_FILIAL_DUPLICATA) "
                   "values (1, 1, 100, 1)",
                   "update DUPLICATA set COD_DUPLICATA = 200"});
    const char *links = "select B.COD_DUPLICATA, I.COD_DUPLICATA, A.COD_DUPLICATA "
                        "from CTRC B "
                        "left join DUPLICATA_ITENS I on 1 = 1 "
                        "left join DUPLICATA_ATENDIMENTO A on 1 = 1";
    EXPECT_THAT(rows(database.connection, links), ElementsAre("200 200 200"));

    EXPECT_EQ(refusal(database, "delete from DUPLICATA"), DatabaseError::ForeignKey) << "it has a collection call";
    database.execute("delete from DUPLICATA_ATENDIMENTO");
    EXPECT_EQ(refusal(database, "delete from DUPLICATA"), 0);
    EXPECT_THAT(rows(database.connection, links), ElementsAre("null null null"));
}

// Else new manifests have no insurer, and nothing can be exported for him.
TEST(Triggers, AnInsurerWithAnotherNumberIsStillTheOneOfTheSettings)
{
    TestDatabase database;
    run(database,
        {"insert into SEGURADORA (CNPJ) values ('1')", "insert into SEGURADORA (CNPJ) values ('2')",
         "update PARAMETROS_CTRC set CNPJ_SEGURADORA_PADRAO = '1'", "update SEGURADORA set CNPJ = '3' where CNPJ = '2'",
         "update SEGURADORA set CNPJ = '4' where CNPJ = '1'"});
    EXPECT_THAT(rows(database.connection, "select CNPJ_SEGURADORA_PADRAO from PARAMETROS_CTRC"), ElementsAre("4"));
}

TEST(Triggers, AnAccountWithAccountsBelowItStays)
{
    TestDatabase database;
    database.execute("insert into PLANO_DE_CONTAS (COD_PLANO_CONTA, COD_PAI, DESCRICAO) values (3, 2, 'x')");
    EXPECT_NE(refusal(database, "delete from PLANO_DE_CONTAS where COD_PLANO_CONTA = 2"), 0);
    EXPECT_EQ(refusal(database, "delete from PLANO_DE_CONTAS where COD_PLANO_CONTA = 3"), 0);
    EXPECT_EQ(refusal(database, "delete from PLANO_DE_CONTAS where COD_PLANO_CONTA = 2"), 0);
}

TEST(Triggers, AccountsGetTheCodeThatChequesAndStatementsUse)
{
    TestDatabase database;
    run(database,
        {"insert into BANCO (COD_BANCO, DESCRICAO) values (1, 'x')",
         "insert into CONTA_BANCARIA (COD_CONTA_BANCARIA, COD_BANCO, CONTA, CONTA_DV, DESCRICAO) "
         "values (1, 1, '0045678', '9', 'x')",
         "insert into CONTA_BANCARIA (COD_CONTA_BANCARIA, CONTA, DESCRICAO, COD_CONTA) values (2, '1', 'x', 'own')",
         "insert into GRUPO_CUSTO (COD_GRUPO_CUSTO, DESCRICAO, COD_CONTA_BANCARIA) values (1, 'x', 1)"});
    EXPECT_THAT(rows(database.connection, "select COD_CONTA from CONTA_BANCARIA order by COD_CONTA_BANCARIA"),
                ElementsAre("00456789", "own"));
    database.execute("update GRUPO_CUSTO set COD_CONTA_BANCARIA = 2");
    EXPECT_THAT(rows(database.connection, "select COD_CONTA from GRUPO_CUSTO"), ElementsAre("own"));
}

// Stored reports of two users must not read each other's parameters. The row is there from the start.
TEST(Schema, ReportParametersBelongToTheirConnection)
{
    TestDatabase database;
    Connection other;
    other.setAddress(database.address());
    database.execute("update PARAMETRO_RELATORIO set INTEIRO_1 = 1");
    other.execute("update PARAMETRO_RELATORIO set INTEIRO_1 = 2");
    EXPECT_THAT(rows(database.connection, "select INTEIRO_1 from PARAMETRO_RELATORIO"), ElementsAre("1"));
    EXPECT_THAT(rows(other, "select INTEIRO_1 from PARAMETRO_RELATORIO"), ElementsAre("2"));
}
