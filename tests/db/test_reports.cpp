#include "../report/lines.h"
#include "rows.h"

#include "report/report.h"

#include <QGuiApplication>

using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

namespace {

// What a template of the database prints with the parameters given, as lines of text.
std::string print(TestDatabase &database, const char *name, const char *parameters)
{
    database.execute("delete from PARAMETRO_RELATORIO");
    database.execute(parameters);
    const QByteArray text =
        database.value("select TEMPLATE from RB_ITEM where NAME = :name", {{"name", name}}).toByteArray();
    Report report = Report::fromText(QString::fromUtf8(text), name);
    report.query = [&](const QString &, const QString &sql) {
        auto query = std::make_unique<Query>(database.connection);
        query->select(sql).open();
        return query;
    };
    const Document document = report.prepare();
    if (const QString folder = qEnvironmentVariable("KEEP"); !folder.isEmpty())
        document.savePdf(folder + u'/' + name + ".pdf");
    return linesOf(document).toStdString();
}

} // namespace

TEST(StoredReports, PrintWhatTheirParametersName)
{
    int count = 1;
    char program[] = "test_db", *arguments[] = {program, nullptr};
    QGuiApplication application(count, arguments);
    TestDatabase database;
    run(database,
        {"update FILIAL set RAZAO_SOCIAL = 'Transportes Ipê Ltda', APELIDO = 'Matriz', CIDADE = 'Campinas'",
         "insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL) values ('1', '1', 'Tecidos Aurora')",
         "insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL, ENDERECO_ENTREGA_CIDADE) "
         "values ('2', '2', 'Casa das Linhas', 'Itu')",
         "insert into COLETAS (COD_COLETA, COD_FILIAL, COD_CLIENTE, DATA, SOLICITANTE, PRONTO, "
         "ENDERECO_ENTREGA_LOGRADOURO, ENDERECO_ENTREGA_NUMERO) "
         "values (7, 1, '1', '2026-03-09', 'Marta', 'T', 'Rua das Flores', '120')",
         "insert into COLETAS (COD_COLETA, COD_FILIAL, SOLICITANTE, NOTA_FISCAL) values (8, 1, 'Outra pessoa', '4790')",
         "insert into COLETAS_DESTINOS (COD_COLETAS_DESTINO, COD_COLETA, COD_FILIAL, COD_CLIENTE_DESTINO, NOTA_NUMERO, "
         "NOTA_PESO) values (1, 7, 1, '2', '4501', 12.5)",
         "insert into COLETAS_DESTINOS (COD_COLETAS_DESTINO, COD_COLETA, COD_FILIAL, COD_CLIENTE_DESTINO, NOTA_NUMERO, "
         "NOTA_PESO) values (2, 7, 1, '2', '4502', 30)",
         "insert into COLETAS (COD_COLETA, COD_FILIAL, COD_CLIENTE, PESO) values (9, 1, '1', 35)", // for whom?
         "insert into COLETAS_DESTINOS (COD_COLETAS_DESTINO, COD_COLETA, COD_FILIAL) values (3, 9, 1)",
         "insert into COLETAS_DESTINOS (COD_COLETAS_DESTINO, COD_COLETA, COD_FILIAL, NOTA_VOLUMES) values (4, 9, 1, 64)",
         "insert into MOTORISTA (CPF, NOME) values ('11', 'João Prado')",
         "insert into MANIFESTO (COD_MANIFESTO, COD_FILIAL_CADASTRO, MODELO, CPF_MOTORISTA) values (5, 1, 58, '11')",
         "insert into MANIFESTO (COD_MANIFESTO, COD_FILIAL_CADASTRO, MODELO) values (6, 1, 58)",
         "update MANIFESTO set PROTOCOLO_TRANSMISSAO = '135', QRCODE = 'https://?tpAmb=2' where COD_MANIFESTO = 5",
         "insert into CTRC (CODIGO, COD_FILIAL, DATA_EMISSAO, VALOR_TOTAL, COD_MANIFESTO, COD_FILIAL_MANIFESTO, "
         "MODELO_MANIFESTO, CIDADE_ENTREGA) values (900, 1, '2026-03-10', 350.4, 5, 1, 58, 'Jundiaí')",
         "insert into CTRC (CODIGO, COD_FILIAL, VALOR_TOTAL, COD_MANIFESTO, COD_FILIAL_MANIFESTO, MODELO_MANIFESTO, "
         "PROTOCOLO_CANCELAMENTO) values (901, 1, 70, 5, 1, 58, '135')",
         "insert into CTRC_DADOS_IMPRESSOS (COD_CTRC, COD_FILIAL_CTRC, REMETENTE_NOME, DESTINATARIO_NOME, "
         "DESTINATARIO_MUNICIPIO) values (900, 1, 'Tecidos Aurora', 'Lã', 'Itu')",
         "insert into NOTAS_FISCAIS_CTRC (COD_CTRC, COD_FILIAL_CTRC, CODIGO, NUM_NOTA, PESO) "
         "values (900, 1, 1, '4501', 12.5)",
         "insert into NOTAS_FISCAIS_CTRC (COD_CTRC, COD_FILIAL_CTRC, CODIGO, NUM_NOTA, PESO) "
         "values (900, 1, 2, '4502', 30)",
         "insert into CARTA_CORRECAO (COD_CARTA_CORRECAO, COD_FILIAL_GERACAO, DATA_LANCAMENTO, COD_TABELA_CORRIGIDA,"
         " COD_FILIAL_TABELA_CORIGIDA, NOME_CLIENTE_PAGOU_FRETE) values (3, 1, '2026-03-11', 900, 1, 'Tecidos Aurora')",
         "insert into CARTA_CORRECAO_ITENS (CODIGO, COD_FILIAL, CODIGO_CARTA_CORRECAO, COD_FILIAL_CARTA_CORRECAO,"
         " SEQUENCIA_DESCRITIVA, DESCRICAO_CAMPO, ORIGINAL, ALTERADO_PARA)"
         " values (1, 1, 3, 1, 1, 'Espécie', 'CAIXA', 'FARDO')",
         "update MANIFESTO set DATA_VIAGEM = '2026-03-10' where COD_MANIFESTO = 5"});

    EXPECT_THAT(
        print(database, "COLETA_MERCADORIA", "insert into PARAMETRO_RELATORIO (INTEIRO_1, INTEIRO_2) values (7, 1)"),
        AllOf(HasSubstr("Tecidos Aurora"), HasSubstr("Rua das Flores, 120"), HasSubstr("MERCADORIA PRONTA"),
              HasSubstr("4501"), HasSubstr("42,50"), Not(HasSubstr("Outra pessoa"))));
    EXPECT_THAT(
        print(database, "COLETA_MERCADORIA", "insert into PARAMETRO_RELATORIO (INTEIRO_1, INTEIRO_2) values (8, 1)"),
        AllOf(HasSubstr("Outra pessoa"), HasSubstr("4790")));
    EXPECT_THAT(
        print(database, "COLETA_MERCADORIA", "insert into PARAMETRO_RELATORIO (INTEIRO_1, INTEIRO_2) values (9, 1)"),
        AllOf(HasSubstr("Destinatário"), HasSubstr("64"), HasSubstr("35,00 kg")));
    EXPECT_THAT(print(database, "IMPRESSAO_MANIFESTO",
                      "insert into PARAMETRO_RELATORIO (INTEIRO_1, INTEIRO_2, INTEIRO_3) values (5, 6, 1)"),
                AllOf(HasSubstr("000.005 "), HasSubstr("000.006 - SEM AUTORIZAÇÃO"), HasSubstr("João Prado"),
                      HasSubstr("42,50"), HasSubstr("0,00 350,40"), HasSubstr("protocolo 135"),
                      HasSubstr("SEM VALOR FISCAL"), HasSubstr("Transportes Ipê Ltda"), HasSubstr("Jundiaí")));
    EXPECT_THAT(
        print(database, "CARTA_CORRECAO_CTRC", "insert into PARAMETRO_RELATORIO (INTEIRO_1, INTEIRO_2) values (3, 1)"),
        AllOf(HasSubstr("Campinas, 11/03/2026"), HasSubstr("emitido em 10/03/2026"), HasSubstr("CAIXA"),
              HasSubstr("FARDO")));
}
