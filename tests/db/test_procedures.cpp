#include "rows.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

// A branch in Campinas, two customers, a seller, a vehicle with an owner and one without, and three bills.
class Procedures : public testing::Test
{
protected:
    TestDatabase database;
    Connection &connection = database.connection;

    void SetUp() override
    {
        run(database,
            {
                "update FILIAL set CNPJ = '90710001000112', COD_UF = 35, CIDADE = 'CAMPINAS', "
                "ENDERECO_CIDADE_IBGE = '3509502' where COD_FILIAL = 1",
                "insert into USUARIO (COD_USUARIO, NOME) values (201, 'ANA')",
                "insert into VENDEDOR (CPF_VENDEDOR, NOME, PERCENTUAL_COMISSAO) values ('11', 'RAFAEL', 2)",
                "insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL, NOMEFANTASIA, CPF_VENDEDOR) "
                "values ('A01', 'A', 'ALVORADA LTDA', 'ALVORADA', '11')",
                "insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL, CPF_VENDEDOR, PERCENTUAL_COMISSAO) "
                "values ('B01', 'B', 'BOA SERRA LTDA', '11', 5)",
                "insert into DESTINO (COD_DESTINO, APELIDO, CIDADE, COD_UF, COD_IBGE_CIDADE) "
                "values (1, 'CPQ', 'CAMPINAS', 35, '3509502')",
                "insert into DESTINO (COD_DESTINO, APELIDO, CIDADE, COD_UF, COD_IBGE_CIDADE) "
                "values (2, 'CWB', 'CURITIBA', 41, '4106902')",
                "insert into ROTA (COD_ROTA, COD_ORIGEM, COD_DESTINO, DESCRICAO) values (1, 1, 2, 'CAMPINAS - CURITIBA')",
                "insert into CTRC (CODIGO, COD_FILIAL, MODELO, DATA_EMISSAO, DATA_CADASTRO, HORA_CADASTRO, CIF_FOB, "
                "COD_CLIENTE_ORIGEM, COD_CLIENTE_DESTINO, COD_PAGADOR, COD_ROTA, COD_CFOP, COD_USUARIO, VALOR_TOTAL, "
                "BASE_CALCULO, ALIQUOTA, VALOR_ICMS) values (10, 1, 57, '2026-05-10', '2026-05-10', '10:20', 'C', 'A01', "
                "'B01', 'A01', 1, 5353, 201, 100, 100, 12, 12)",
                "insert into CTRC (CODIGO, COD_FILIAL, MODELO, DATA_EMISSAO, CIF_FOB, COD_CLIENTE_ORIGEM, "
                "COD_CLIENTE_DESTINO, COD_PAGADOR, VALOR_TOTAL) "
                "values (11, 1, 57, '2026-05-11', 'F', 'A01', 'B01', 'B01', 50.5)",
                "insert into CTRC (CODIGO, COD_FILIAL, DATA_EMISSAO, CIF_FOB, COD_CLIENTE_ORIGEM, COD_CLIENTE_DESTINO, "
                "COD_PAGADOR, VALOR_TOTAL, CANCELADO) values (12, 1, '2026-05-12', 'C', 'B01', 'A01', 'B01', 900, 'T')",
            });
    }
};

} // namespace

TEST_F(Procedures, ListaNumeros)
{
    EXPECT_THAT(rows(connection, "select NUMERO from LISTA_NUMEROS(3, 5)"), ElementsAre("3", "4", "5"));
    for (const char *nothing : {"null, 5", "3, null", "5, 3"})
        EXPECT_THAT(rows(connection, QString("select NUMERO from LISTA_NUMEROS(%1)").arg(nothing)), IsEmpty())
            << nothing;
}

TEST_F(Procedures, WhoPaidTheFreight)
{
    EXPECT_THAT(rows(connection, "select COD_CLIENTE from CLIENTES_SPED('2026-05-10', '2026-05-31', 1) order by 1"),
                ElementsAre("A01", "B01"));
    EXPECT_THAT(rows(connection, "select COD_CLIENTE from CLIENTES_SPED('2026-05-11', '2026-05-11 23:59', 1)"),
                ElementsAre("B01"));
    EXPECT_THAT(
        rows(connection, "select * from PROC_MELHORES_CLIENTES_CTRC('2026-05-01', '2026-05-31') order by COD_CLIENTE"),
        ElementsAre("A01 1 100 0 0 1 100", "B01 0 0 1 50.5 1 50.5"));
}

TEST_F(Procedures, CommissionOnWhatWasPaidLessTax)
{
    run(database,
        {
            "insert into DUPLICATA (COD_DUPLICATA, COD_FILIAL, COD_CLIENTE, CPF_VENDEDOR, VALOR, DESCONTO, JUROS, "
            "VALOR_PAGO, DATA_PAGAMENTO) values (1, 1, 'A01', '11', 100, 10, 1, 91, '2026-06-01')",
            "insert into DUPLICATA_ITENS (COD_CTRC, COD_FILIAL_CTRC, COD_DUPLICATA, COD_FILIAL_DUPLICATA) "
            "values (10, 1, 1, 1)",
            "insert into DUPLICATA (COD_DUPLICATA, COD_FILIAL, COD_CLIENTE, CPF_VENDEDOR, VALOR, VALOR_PAGO, "
            "DATA_PAGAMENTO) values (2, 1, 'B01', '11', 50, 50, '2026-06-30')",
            "insert into DUPLICATA (COD_DUPLICATA, COD_FILIAL, COD_CLIENTE, CPF_VENDEDOR, VALOR, VALOR_PAGO, "
            "DATA_PAGAMENTO, CANCELADO) values (3, 1, 'B01', '11', 70, 70, '2026-06-02', 'T')",
            "insert into DUPLICATA (COD_DUPLICATA, COD_FILIAL, COD_CLIENTE, VALOR) values (4, 1, 'B01', 80)",
            // The next seller has no part in what was sold before him, nor has a customer's new number.
            "insert into VENDEDOR (CPF_VENDEDOR, NOME, PERCENTUAL_COMISSAO) values ('12', 'LUCIA', 3)",
            "update CLIENTE set CPF_VENDEDOR = '12'",
            "update CLIENTE set COD_CLIENTE = 'A02' where COD_CLIENTE = 'A01'",
            // But what was sold while there was none is his.
            "update DUPLICATA set DATA_PAGAMENTO = '2026-07-01', VALOR_PAGO = 80 where COD_DUPLICATA = 4",
        });
    EXPECT_THAT(rows(connection,
                     "select * from PROC_COMISSAO_VENDEDOR('11', '2026-06-01', '2026-06-30') order by COD_DUPLICATA"),
                ElementsAre("A ALVORADA LTDA 1 2026-06-01 100 91 91 12 79 2 0 2 1.58",
                            "B BOA SERRA LTDA 2 2026-06-30 50 50 50 0 50 2 5 5 2.5"));
    EXPECT_THAT(rows(connection, "select COD_DUPLICATA, VALOR_COMISSAO "
                                 "from PROC_COMISSAO_VENDEDOR('12', '2026-06-01', '2026-07-31')"),
                ElementsAre("4 4"));
    EXPECT_THAT(rows(connection, "select * from PROC_COMISSAO_VENDEDOR('', '2026-06-01', '2026-06-30')"), IsEmpty());
}

TEST_F(Procedures, AccountMovementsAreSigned)
{
    run(database,
        {
            "insert into BANCO (COD_BANCO, DESCRICAO) values (1, 'x')",
            "insert into CONTA_BANCARIA (COD_CONTA_BANCARIA, DESCRICAO, SALDO_INICIAL, SALDO_INICIAL_DATA) "
            "values (7, 'CAIXA', 500, '2026-01-01')",
            "insert into CAIXA_AJUSTE (COD_CAIXA_AJUSTE, COD_FILIAL, COD_CONTA_BANCARIA, DATA_MOVIMENTO, ENTRADA_SAIDA, "
            "VALOR_MOVIMENTO, JUSTIFICATIVA) values (1, 1, 7, '2026-03-10', 'E', 200, 'aporte')",
            "insert into CONTAS_FINANCEIRO (CODIGO, COD_FILIAL, COD_CONTA_BANCARIA, DATA_REALIZADO, ENTRADA_SAIDA, "
            "VALOR_PAGAMENTO, DESCRICAO, COD_PLANO_CONTA) "
            "values (1, 1, 7, '2026-04-20', 'S', 50, 'diesel', 2)",
            "insert into CONTAS_FINANCEIRO (CODIGO, COD_FILIAL, COD_CONTA_BANCARIA, ENTRADA_SAIDA, DESCRICAO) "
            "values (2, 1, 7, 'S', 'open')",
            "insert into CONTAS_FINANCEIRO (CODIGO, COD_FILIAL, DATA_REALIZADO, ENTRADA_SAIDA, DESCRICAO) "
            "values (3, 1, '2026-04-20', 'S', 'no account')",
        });
    EXPECT_THAT(
        rows(connection,
             "select * from PROC_CONTA_BANC_MOV_DETALHADO where CONTA_BANCARIA_CODIGO = '7' order by DATA_REALIZACAO"),
        ElementsAre("7 CAIXA 500 2026-01-01 2026-03-10 E 200 0 200 aporte null null null 1",
                    "7 CAIXA 500 2026-01-01 2026-04-20 S 0 -50 -50 diesel 2 DESPESAS 02 1"));
}

TEST_F(Procedures, MovementReportNamesThePayer)
{
    run(database, {"update CTRC set TOMADOR_SERVICO = 'CONSIGNATARIO', COD_PAGADOR = 'A01' where CODIGO = 12"});
    const QString sql = "select CTRC_CODIGO, CTRC_CIF_FOB, QUEM_PAGA, CLIENTE_CNPJ, VENDEDOR_NOME "
                        "from PROC_RELATORIO_MOVIMENTACAO(%1) order by 1";
    EXPECT_THAT(
        rows(connection, sql.arg("null, null")),
        ElementsAre("10 CIF REMETENTE A RAFAEL", "11 FOB DESTINARIO B RAFAEL", "12 CIF CONSIGNATARIO A RAFAEL"));
    EXPECT_THAT(rows(connection, sql.arg("'2026-05-11', '2026-05-11'")), ElementsAre("11 FOB DESTINARIO B RAFAEL"));
}

TEST_F(Procedures, PrePrintedBill)
{
    run(database,
        {
            "insert into CTRC_DADOS_IMPRESSOS (COD_CTRC, COD_FILIAL_CTRC, REMETENTE_NOME, REMETENTE_ENDERECO, "
            "REMETENTE_END_NUMERO, REMETENTE_CNPJ, PESO) "
            "values (10, 1, 'ALVORADA', 'RUA A', '12', 'A', 30)",
            "insert into NOTAS_FISCAIS_CTRC (COD_CTRC, COD_FILIAL_CTRC, CODIGO, NUM_NOTA) values (10, 1, 1, '901')",
            "insert into NOTAS_FISCAIS_CTRC (COD_CTRC, COD_FILIAL_CTRC, CODIGO, NUM_NOTA) values (10, 1, 2, '77')",
            "insert into CTRC_COMPOSICAO (COD_CTRC, COD_FILIAL, COD_CTRC_COMPOSICAO, COD_ITEM_CTRC, VALOR) "
            "values (10, 1, 1, 4, 60)",
            "insert into CTRC_COMPOSICAO (COD_CTRC, COD_FILIAL, COD_CTRC_COMPOSICAO, COD_ITEM_CTRC, VALOR) "
            "values (10, 1, 2, 5, 40)",
        });
    EXPECT_THAT(
        columns(connection, "select * from PROC_IMPRESSAO_CTRC(10, 1)",
                {"NUMERO_CTRC", "COD_CFOP", "REMETENTE_ENDERECO", "DESTINATARIO_CNPJ", "PESO", "NUM_NOTA_FISCAL",
                 "FRETE_CAMPO1", "FRETE_CAMPO2", "FRETE_CAMPO3", "FRETE_TOTAL", "ROTA", "DIGITADOR"}),
        ElementsAre("NUMERO_CTRC=10", "COD_CFOP=5353", "REMETENTE_ENDERECO=RUA A 12", "DESTINATARIO_CNPJ=", "PESO=30",
                    "NUM_NOTA_FISCAL=901, 77", "FRETE_CAMPO1=60", "FRETE_CAMPO2=40", "FRETE_CAMPO3=0",
                    "FRETE_TOTAL=100", "ROTA=CAMPINAS - CURITIBA", "DIGITADOR=ANA"));
    EXPECT_THAT(rows(connection, "select NUMERO_CTRC from PROC_IMPRESSAO_CTRC(11, 1)"), SizeIs(1))
        << "also without snapshot";
    EXPECT_THAT(rows(connection, "select NUMERO_CTRC from PROC_IMPRESSAO_CTRC(99, 1)"), IsEmpty());
}

TEST_F(Procedures, Cte)
{
    run(database,
        {
            "insert into SEGURADORA (CNPJ, RAZAO_SOCIAL, APOLICE) values ('S', 'HORIZONTE', '540')",
            "update PARAMETROS_CTRC set CNPJ_SEGURADORA_PADRAO = 'S'",
            "insert into CTRC_DADOS_IMPRESSOS (COD_CTRC, COD_FILIAL_CTRC, COD_REMETENTE, REMETENTE_NOME, "
            "REMETENTE_COD_PAIS, DESTINATARIO_NOME, DESTINATARIO_COD_PAIS, REDESPACHO_EMPRESA, CONSIGNATARIO_NOME, "
            "CONSIGNATARIO_COD_PAIS, VALOR_MERCADORIA) "
            "values (10, 1, 'A01', 'ALVORADA LTDA', 30, 'ABROAD', 13, 'RIO MANSO', 'UNKNOWN', 999, 1500)",
            "update PAIS set COD_BACEN = '0639' where COD_PAIS = 13",
        });
    const QString sql = "select * from PROC_CTE(10, 1)";
    EXPECT_THAT(columns(connection, sql,
                        {"CTRC_CODIGO", "CTRC_CCT", "CTRC_NATUREZA_OPERACAO", "CTRC_DATA_EMISSAO",
                         "CTRC_USUARIO_EMISSOR", "TRANS_TIPO_REGIME", "TRANS_CNPJ", "TRANS_END_UF", "TRANS_END_COD_UF",
                         "REM_FANTASIA", "REM_END_COD_BACEN_PAIS", "DEST_NOME", "DEST_END_COD_BACEN_PAIS", "EXPED_NOME",
                         "RECEB_END_COD_PAIS", "CTRC_TOTAL_NOTAS", "FRETE_TOTAL"}),
                ElementsAre("CTRC_CODIGO=10", "CTRC_CCT=0",
                            "CTRC_NATUREZA_OPERACAO=Prestação de serviço de transporte a estab. comercial",
                            "CTRC_DATA_EMISSAO=2026-05-10T10:20:00", "CTRC_USUARIO_EMISSOR=ANA",
                            "TRANS_TIPO_REGIME=LUCRO PRESUMIDO", "TRANS_CNPJ=90710001000112", "TRANS_END_UF=SP",
                            "TRANS_END_COD_UF=35", "REM_FANTASIA=ALVORADA", "REM_END_COD_BACEN_PAIS=1058",
                            "DEST_NOME=ABROAD", "DEST_END_COD_BACEN_PAIS=0639", "EXPED_NOME=RIO MANSO",
                            "RECEB_END_COD_PAIS=1058", "CTRC_TOTAL_NOTAS=1500", "FRETE_TOTAL=100"));
    EXPECT_THAT(rows(connection, "select CTRC_CODIGO from PROC_CTE(99, 1)"), IsEmpty());

    const struct
    {
        const char *change, *taxAndInsurer;
    } cases[] = {
        {"update CTRC set CTRC_NAO_SEGURADO = 'F'", "00 HORIZONTE"},
        {"update CTRC set CTRC_NAO_SEGURADO = 'T'", "00 null"},
        {"update CTRC set ALIQUOTA = 0", "40 null"},
        {"update REGISTRO set CODIGO_REGIME_TRIBUTACAO = 1", "90 null"},
    };
    for (const auto &[change, expected] : cases) {
        database.execute(change);
        EXPECT_THAT(rows(connection, "select CTRC_CST, SEGURADORA_NOME from PROC_CTE(10, 1)"), ElementsAre(expected))
            << change;
    }
}

TEST_F(Procedures, Mdfe)
{
    run(database,
        {
            "insert into PROPRIETARIO_VEICULO (CPF, NOME, COD_UF) values ('22', 'JOAQUIM', 41)",
            "insert into VEICULO (PLACA, TARA, CAPACIDADE) values ('AAA1A11', 9000, 14000)",
            "insert into VEICULO (PLACA, CPF_PROPRIETARIO) values ('BBB2B22', '22')",
            "insert into MANIFESTO (COD_MANIFESTO, COD_FILIAL_CADASTRO, MODELO, COD_ROTA, PLACA_VEICULO1, PLACA_VEICULO2) "
            "values (5, 1, 58, 1, 'AAA1A11', 'BBB2B22')",
            "insert into MANIFESTO (COD_MANIFESTO, COD_FILIAL_CADASTRO, MODELO) values (5, 1, 0)",
            "insert into MANIFESTO (COD_MANIFESTO, COD_FILIAL_CADASTRO, MODELO) values (6, 1, 0)",
            "update CTRC set COD_MANIFESTO = 5, COD_FILIAL_MANIFESTO = 1, MODELO_MANIFESTO = 58 where CODIGO in (10, 11)",
            "update CTRC set COD_MANIFESTO = 5, COD_FILIAL_MANIFESTO = 1, MODELO_MANIFESTO = 0 where CODIGO = 12",
            "insert into CTRC_DADOS_IMPRESSOS (COD_CTRC, COD_FILIAL_CTRC, REMETENTE_CEP, DESTINATARIO_CEP) "
            "values (10, 1, '13034000', '80620000')",
            "insert into CTRC_DADOS_IMPRESSOS (COD_CTRC, COD_FILIAL_CTRC, REMETENTE_CEP, DESTINATARIO_CEP) "
            "values (11, 1, '13010000', '80610000')",
            "insert into NOTAS_FISCAIS_CTRC (COD_CTRC, COD_FILIAL_CTRC, CODIGO, VALOR, PESO) "
            "values (10, 1, 1, 1000.25, 30)",
            "insert into NOTAS_FISCAIS_CTRC (COD_CTRC, COD_FILIAL_CTRC, CODIGO, VALOR, PESO) values (11, 1, 1, 500, 12.5)",
        });
    EXPECT_THAT(columns(connection, "select * from PROC_MDFE(5, 1)",
                        {"MODELO", "QTD_CTRC", "UF_INICIO_DESCRICAO", "UF_FIM_DESCRICAO",
                         "COD_MUNICIPIO_DESCARREGAMENTO", "VEICULO_PRINCIPAL_TARA", "PROP_VEICULO_PRNCI_CPF",
                         "PROP_VEICULO_REBOQUE_CPF", "PROP_VEICULO_REBOQUE_UF", "CEP_CARREGAMENTO",
                         "CEP_DESCARREGAMENTO", "CARGA_VALOR_TOTAL", "CARGA_PESO_TOTAL"}),
                ElementsAre("MODELO=58", "QTD_CTRC=2", "UF_INICIO_DESCRICAO=SP", "UF_FIM_DESCRICAO=PR",
                            "COD_MUNICIPIO_DESCARREGAMENTO=4106902", "VEICULO_PRINCIPAL_TARA=9000",
                            "PROP_VEICULO_PRNCI_CPF=90710001000112", "PROP_VEICULO_REBOQUE_CPF=22",
                            "PROP_VEICULO_REBOQUE_UF=PR", "CEP_CARREGAMENTO=13010000", "CEP_DESCARREGAMENTO=80610000",
                            "CARGA_VALOR_TOTAL=1500.25", "CARGA_PESO_TOTAL=42.5"));
    EXPECT_THAT(rows(connection, "select MODELO from PROC_MDFE(6, 1)"), IsEmpty()) << "a paper manifest";
}

TEST(AuxiliaryProcedures, AuditAndErrorLog)
{
    TestDatabase database(TestDatabase::Installation);
    Connection auxiliary;
    auxiliary.setAddress(database.address("FRELVANO AUXILIAR.FDB"));
    const QString call = "execute procedure PROC_GRAVA_AUDITORIA(:detail, 'ANA', 'SETOR', 'ALTEROU', :code, :old, "
                         ":new, 'UPDATE', :field, :branch, '7', 'Setores', '201', 'PC')";
    const auto header = [&](const char *branch) {
        return auxiliary
            .value(call,
                   {{"detail", "false"}, {"branch", branch}, {"code", {}}, {"field", {}}, {"old", {}}, {"new", {}}})
            .toLongLong();
    };
    const qint64 code = header("1");
    const QString longText = QString(9000, QChar(0xE7)); // longer than a plain column holds
    auxiliary.value(call, {{"detail", "true"},
                           {"code", QString::number(code)},
                           {"field", "Descrição"},
                           {"old", "a"},
                           {"new", longText},
                           {"branch", "1"}});
    EXPECT_THAT(rows(auxiliary,
                     "select A.USUARIO, A.ACAO, A.TABELA, A.CHAVE_TABELA, A.COD_FILIAL, D.COD_FILIAL, D.CAMPO, "
                     "D.ORIGINAL, char_length(D.ATUAL) from AUDITORIA A "
                     "join AUDITORIA_DETALHE D on D.COD_AUDITORIA = A.COD_AUDITORIA "
                     "where A.DATA = current_date"),
                ElementsAre("ANA UPDATE SETOR 7 1 1 Descrição a 9000"));
    EXPECT_GT(header(""), code) << "a login before a branch is chosen";

    auxiliary.execute("delete from AUDITORIA where COD_AUDITORIA = :code", {{"code", code}});
    EXPECT_THAT(rows(auxiliary, "select * from AUDITORIA_DETALHE"), IsEmpty());

    auxiliary.execute("execute procedure PROC_GRAVA_LOG_ERRO('BtGravar', 'Setores', 'ANA', 'PC', '', 'falhou', "
                      "'dssEdit', 1)");
    EXPECT_THAT(rows(auxiliary,
                     "select COMPONENTE_EM_FOCO, MENSAGEM_ERRO, COD_FILIAL from LOG_ERROS where DATA = current_date"),
                ElementsAre("BtGravar falhou 1"));
}

TEST(PostalProcedures, Addresses)
{
    TestDatabase database(TestDatabase::Installation);
    Connection postal;
    postal.setAddress(database.address("CEP.FDB"));
    for (const char *sql : {"insert into LOG_LOCALIDADE values (1, 'Acari', 'SP', '9999999', '18000000', 'Distrito')",
                            "insert into LOG_LOCALIDADE values (2, 'Acari', 'SP', '9999999', null, 'Município')",
                            "insert into LOGRADOURO values (100, '18000001', 2, 'Rua', 'D''Oeste', 'Sé', null, null)"})
        postal.execute(QString::fromUtf8(sql));

    const struct
    {
        const char *what;
        QVariant cep, rua, cidade, uf;
        std::vector<std::string> expected;
    } cases[] = {
        {"digits in quotes", "'18000001'", "", "", "", {"18000001 D'Oeste Acari Não Município"}},
        {"only digits count", "18.000-001", {}, {}, {}, {"18000001 D'Oeste Acari Não Município"}},
        {"the municipality first",
         {},
         {},
         "'ACARÍ'",
         "'sp'",
         {"null null Acari Não Município", "18000000 null Acari Sim Distrito", "18000001 D'Oeste Acari Não Município"}},
        {"part of a street, its quote doubled", {}, "'%d''oe%'", {}, "SP", {"18000001 D'Oeste Acari Não Município"}},
        {"the same as it is", {}, "%D'OESTE", {}, {}, {"18000001 D'Oeste Acari Não Município"}},
        {"a condition that does not hold", "18000001", {}, "Bauru", {}, {}},
        {"SQL is text", {}, "' or 1=1 --", {}, {}, {}},
        {"SQL is text, in quotes", {}, {}, "''' or ''1''=''1'", {}, {}},
        {"SQL is text, a statement", {}, {}, "'; delete from LOGRADOURO; --", "SP", {}},
    };
    for (const auto &[what, cep, rua, cidade, uf, expected] : cases) {
        Query query(postal);
        query.select("select CEP, RUA, CIDADE, CEP_UNICO, TIPO_LOCALIDADE from V_CEP(:cep, :rua, :cidade, :uf)");
        query.parameter("cep", cep).parameter("rua", rua).parameter("cidade", cidade).parameter("uf", uf).open();
        std::vector<std::string> found;
        for (int row = 0; query.moveTo(row); ++row) {
            QStringList values;
            for (int column = 0; column < 5; ++column) values << plain(query.valueAt(row, column));
            found.push_back(values.join(u' ').toStdString());
        }
        EXPECT_EQ(found, expected) << what;
    }
    EXPECT_EQ(postal.value("select count(*) from LOGRADOURO where COD_LOGRADOURO = 100"), 1);
}
