#include "folders.h"
#include "rows.h"

#include <QProcess>

using testing::ElementsAre;
using testing::IsEmpty;

// A form can only tell why a row can't be deleted when the database refuses with a foreign key. So wherever a column
// holds the key of a register, it must be one.
TEST(Schema, RegistersInUseAreProtected)
{
    // Written before their parent, snapshots, settings, older data, and columns that are something else.
    const QString exempt = "'COTACAO_COMPOSICAO', 'COTACAO_TIPO_MERCADORIA', 'CTRC_COMPOSICAO', "
                           "'CTRC_TIPO_MERCADORIA', 'MINUTA_DESP_COMPOSICAO', 'MINUTA_DESP_TIPO_MERCADORIA', "
                           "'ITEM_TIPO_FISCAL_REGRAS', 'CTRC_DADOS_IMPRESSOS', 'REGISTRO', 'NAO_IMBUTE_ICMS_TEMP', "
                           "'PARAMETROS_CTRC', 'PARAMETROS_COLETA', 'PARAMENTROS_CLIENTE'";
    const struct
    {
        const char *parent, *columns;
    } registers[] = {
        {"CLIENTE", "'COD_CLIENTE', 'COD_CLIENTE_ORIGEM', 'COD_CLIENTE_DESTINO', 'COD_CONSIGNATARIO', 'COD_EXPEDIDOR', "
                    "'COD_CLIENTE_REDESPACHO', 'COD_REMETENTE', 'COD_DESTINATARIO', 'COD_CLIENTE_PAGOU_FRETE'"},
        {"STATUS_CLIENTE", "'COD_STATUS'"},
        {"TIPO_ATENDIMENTO", "'COD_TIPO_ATENDIMENTO'"},
        {"VENDEDOR", "'CPF_VENDEDOR'"},
        {"ROTA", "'COD_ROTA', 'COD_ROTA_PADRAO'"},
        {"DESTINO", "'COD_ORIGEM', 'COD_DESTINO'"},
        {"TABELA", "'COD_TABELA', 'COD_TABELA_PROMOCAO', 'COD_TABELA_PARA_PROMOCAO'"},
        {"ESPECIE_MERCADORIA", "'COD_ESPECIE_MERCADORIA'"},
        {"TIPO_MERCADORIA", "'COD_TIPO_MERCADORIA', 'NOTA_TIPO_MERCADORIA'"},
        {"REGIME_TRIBUTACAO", "'CODIGO_REGIME_TRIBUTACAO'"},
        {"MOTORISTA", "'CPF_MOTORISTA'"},
        {"VEICULO", "'PLACA_VEICULO1', 'PLACA_VEICULO2'"},
        {"PROPRIETARIO_VEICULO", "'CPF_PROPRIETARIO'"},
        {"FORNECEDOR", "'FORNECEDOR_CNPJ', 'COD_FORNECEDOR'"},
        {"BANCO", "'COD_BANCO'"},
        {"CONTA_BANCARIA", "'COD_CONTA_BANCARIA'"},
        {"GRUPO_CUSTO", "'COD_GRUPO_CUSTO'"},
        {"CENTRO_CUSTO", "'COD_CENTRO_CUSTO'"},
        {"PLANO_DE_CONTAS", "'COD_PLANO_CONTA'"},
        {"TIPO_DE_DOCUMENTOS", "'COD_TIPO_DOCUMENTO'"},
        {"CONVENIO_COBRANCA", "'COD_CONVENIO_COBRANCA'"},
        {"GRUPO_FATURAMENTO", "'COD_GRUPO_FATURAMENTO'"},
        {"COLETA_STATUS", "'COD_STATUS_COLETA'"},
        {"SETOR", "'COD_SETOR'"},
        {"SEGURADORA", "'SEGURADORA_CNPJ'"},
        {"MANIFESTO", "'COD_MANIFESTO'"},
        {"COLETAS", "'COD_COLETA'"},
        {"ENTREGAS_ENTREGUES", "'COD_ENTREGA_ENTREGUES', 'COD_ENTREGAS_ENTREGUES'"},
    };
    TestDatabase database;
    for (const auto &[parent, names] : registers) {
        const QString sql = QString(R"(
            select trim(F.RDB$RELATION_NAME) || '.' || trim(F.RDB$FIELD_NAME)
            from RDB$RELATION_FIELDS F
            where F.RDB$FIELD_NAME in (%1) and F.RDB$RELATION_NAME <> '%2'
              and F.RDB$RELATION_NAME not in (%3, 'STATUS_CONTAS', 'MANIFESTO_PERCURSO')
              and not exists (
                select * from RDB$RELATION_CONSTRAINTS C
                join RDB$INDEX_SEGMENTS S on S.RDB$INDEX_NAME = C.RDB$INDEX_NAME and S.RDB$FIELD_NAME = F.RDB$FIELD_NAME
                join RDB$REF_CONSTRAINTS R on R.RDB$CONSTRAINT_NAME = C.RDB$CONSTRAINT_NAME
                  and R.RDB$DELETE_RULE = 'RESTRICT'
                join RDB$RELATION_CONSTRAINTS P on P.RDB$CONSTRAINT_NAME = R.RDB$CONST_NAME_UQ
                  and P.RDB$RELATION_NAME = '%2'
                where C.RDB$RELATION_NAME = F.RDB$RELATION_NAME)
              and not (F.RDB$RELATION_NAME in ('TABELA_COMPOSICAO', 'TABELA_PROMOCAO')
                       and F.RDB$FIELD_NAME = 'COD_TABELA'))")
                                .arg(names, parent, exempt);
        EXPECT_THAT(rows(database.connection, sql), IsEmpty()) << "without foreign key to " << parent;
    }
}

// Audit, key generation and synchronisation find a row by its key and name tables and columns by their descriptions.
TEST(Schema, TablesHaveKeysAndDescriptions)
{
    TestDatabase database(TestDatabase::Installation);
    EXPECT_THAT(rows(database.connection,
                     "select trim(RDB$RELATION_NAME) from RDB$RELATIONS R "
                     "where RDB$SYSTEM_FLAG = 0 and not exists "
                     "(select * from RDB$RELATION_CONSTRAINTS C where C.RDB$RELATION_NAME = R.RDB$RELATION_NAME "
                     "and C.RDB$CONSTRAINT_TYPE = 'PRIMARY KEY') "
                     "order by 1"),
                ElementsAre("EXTRATO_BANCARIO", "NAO_IMBUTE_ICMS_TEMP", "PARAMETRO_RELATORIO", "TABELA_PROMOCAO"));

    for (const char *file : {"FRELVANO.FDB", "FRELVANO AUXILIAR.FDB", "CEP.FDB"}) {
        Connection connection;
        connection.setAddress(database.address(file));
        EXPECT_THAT(rows(connection,
                         "select trim(R.RDB$RELATION_NAME) || '.' || trim(F.RDB$FIELD_NAME) "
                         "from RDB$RELATIONS R "
                         "join RDB$RELATION_FIELDS F on F.RDB$RELATION_NAME = R.RDB$RELATION_NAME "
                         "where R.RDB$SYSTEM_FLAG = 0 and (F.RDB$DESCRIPTION is null or R.RDB$DESCRIPTION is null)"),
                    IsEmpty())
            << file;
    }
}

// What the settings of a new installation name is there.
TEST(Schema, SettingsNameExistingRows)
{
    const struct
    {
        const char *settings, *column, *table, *key;
    } references[] = {
        {"CONFIGURACAO", "COD_FILIAL", "FILIAL", "COD_FILIAL"},
        {"REGISTRO", "CNPJ", "FILIAL", "CNPJ"},
        {"REGISTRO", "CODIGO_REGIME_TRIBUTACAO", "REGIME_TRIBUTACAO", "CODIGO_REGIME_TRIBUTACAO"},
        {"PARAMETROS_CTRC", "COD_CFOP", "CFOP", "COD_CFOP"},
        {"PARAMETROS_CTRC", "COD_TIPO_MERCADORIA", "TIPO_MERCADORIA", "COD_TIPO_MERCADORIA"},
        {"PARAMETROS_CTRC", "ITEM_CTRC_PADRAO", "ITENS_CTRC", "COD_ITEM_CTRC"},
        {"PARAMETROS_CTRC", "COD_IMPRESSORA", "IMPRESSORAS", "COD_IMPRESSORA"},
        {"PARAMETROS_COLETA", "COD_STATUS_COLETA", "COLETA_STATUS", "COD_STATUS_COLETA"},
        {"PARAMETROS_COLETA", "COD_CFOP", "CFOP", "COD_CFOP"},
        {"PARAMENTROS_CLIENTE", "COD_STATUS_INICIAL", "STATUS_CLIENTE", "COD_STATUS"},
        {"PARAMENTROS_CLIENTE", "COD_TABELA", "TABELA", "COD_TABELA"},
    };
    TestDatabase database;
    for (const auto &[settings, column, table, key] : references)
        EXPECT_EQ(database.value(
                      QString("select count(*) from %1 S join %3 T on T.%4 = S.%2").arg(settings, column, table, key)),
                  1)
            << settings << "." << column;
}

class CreateDatabases : public testing::Test
{
protected:
    QTemporaryDir folder{QDir::tempPath() + "/São Luís d'Água XXXXXX"};
    QString errors;

    int create(const QStringList &options, const QString &tools = {}) // tools: a folder that goes before the system's
    {
        QProcess script;
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert("PATH", tools + u':' + environment.value("PATH"));
        script.setProcessEnvironment(environment);
        script.start(inSource("scripts/create-databases"), QStringList(folder.path()) + options);
        script.waitForFinished(-1);
        errors = QString::fromUtf8(script.readAllStandardError());
        return script.exitCode();
    }
    void put(const QString &name, const QByteArray &content)
    {
        QFile file(folder.filePath(name));
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(content);
    }
    QByteArray get(const QString &name)
    {
        QFile file(folder.filePath(name));
        return file.open(QIODevice::ReadOnly) ? file.readAll() : "no file";
    }
    QStringList files() const { return QDir(folder.path()).entryList(QDir::Files | QDir::Hidden); }
};

TEST_F(CreateDatabases, MakesADemonstrationAndLeavesWhatIsThere)
{
    const QStringList others = {"CEP.FDB", "FRELVANO AUXILIAR.FDB", "Ini.conf"};
    for (const QString &file : others) put(file, "mine");
    ASSERT_EQ(create({"--demo"}), 0) << errors.toStdString();
    for (const QString &file : others) EXPECT_EQ(get(file), "mine");

    Connection connection;
    connection.setAddress({.database = folder.filePath("FRELVANO.FDB")});
    EXPECT_GT(connection.value("select count(*) from CLIENTE").toInt(), 0);
}

TEST_F(CreateDatabases, LeavesNothingHalfMade)
{
    QTemporaryDir tools;
    QFile isql(tools.filePath("isql-fb")); // makes the file, then fails
    ASSERT_TRUE(isql.open(QIODevice::WriteOnly));
    isql.write("#!/bin/sh\ntouch FRELVANO.FDB\necho disk full >&2\nexit 1\n");
    isql.setPermissions(QFile::ReadOwner | QFile::ExeOwner);
    isql.close();
    EXPECT_NE(create({"--empty"}, tools.path()), 0);
    EXPECT_THAT(errors.toStdString(),
                testing::AllOf(testing::HasSubstr("FRELVANO.FDB"), testing::HasSubstr("disk full")));
    EXPECT_THAT(files(), IsEmpty());
    EXPECT_THAT(QDir(folder.path()).entryList(QDir::AllDirs | QDir::Hidden | QDir::NoDotAndDotDot), IsEmpty());
}

TEST_F(CreateDatabases, TakesInThePostOfficesDirectory)
{
    put("FRELVANO.FDB", "");
    put("FRELVANO AUXILIAR.FDB", "");
    put("CEP.FDB", "older");
    QDir(folder.path()).mkdir("ceps");
    EXPECT_NE(create({"--ceps=" + folder.filePath("ceps")}), 0);
    EXPECT_EQ(get("CEP.FDB"), "older");
    const std::pair<const char *, const char *> files[] = {
        {"LOG_LOCALIDADE.TXT", "2@SP@Vila do Sol@18999000@0@D@3@V Sol@\r\n3@SP@Ipê D'Água@@1@M@@Ipe@3506003\r\n"},
        {"LOG_BAIRRO.TXT", "10@SP@3@Centro@Centro\r\n11@SP@3@São João@S Joao\r\n"},
        {"LOG_LOGRADOURO_SP.TXT", "7@SP@3@10@11@das Flores@- lado ímpar@17010000@Rua@S@R Flores\r\n"},
        {"LOG_GRANDE_USUARIO.TXT", "1@SP@3@10@7@Prefeitura@Praça da Matriz, 1@17010900@Pref\r\n"},
        {"LOG_UNID_OPER.TXT", ""},
        {"LOG_CPC.TXT", ""},
    };
    for (const auto &[name, text] : files) put(QString("ceps/") + name, QString::fromUtf8(text).toLatin1());
    ASSERT_EQ(create({"--ceps=" + folder.filePath("ceps")}), 0) << errors.toStdString();
    EXPECT_EQ(get("Ini.conf"), "FRELVANO.FDB\r\nCEP.FDB\r\n-1\r\n0\r\n\r\n\r\n");

    Connection connection;
    connection.setAddress({.database = folder.filePath("CEP.FDB")});
    const QString sql = "select CEP, TIPO, RUA, BAIRRO, BAIRRO_COMPLEMENTO, COMENTARIO, CIDADE, COD_CIDADE_IBGE, "
                        "TIPO_LOCALIDADE from ";
    EXPECT_THAT(rows(connection, sql + "V_CEP('17010000', null, null, null)"),
                ElementsAre("17010000 Rua das Flores Centro São João lado ímpar Ipê D'Água 3506003 Município"));
    EXPECT_THAT(rows(connection, sql + "V_CEP('17010900', null, null, null)"),
                ElementsAre("17010900 null Praça da Matriz, 1 Centro null Prefeitura Ipê D'Água 3506003 Município"));
    EXPECT_THAT(rows(connection, sql + "V_CEP(null, null, 'vila do sol', 'SP')"),
                ElementsAre("18999000 null null null null null Vila do Sol 3506003 Distrito"));
}
