#include "../programa.h"

#include "app/relatorios/Modelos.h"

TEST_F(Programa, AStoredReportReadsNoSecretAndMovesNoGenerator)
{
    for (const char *sql :
         {"select LOGIN, senha from USUARIO", "select \"SENHA\" || '' from USUARIO",
          "select first 1 * /* tudo */ from USUARIO", "select U . * from USUARIO as U",
          "select \"a b\".* from USUARIO \"a b\"", "select \"ç\"\"a\".* from USUARIO \"ç\"\"a\"",
          "select X from (select CONFIGURACAO.* from CONFIGURACAO) T (X)", "select q'{'}', SENHA, q'{'}' from USUARIO",
          "select GEN_ID (GEN_RB_ITEM, -1) from RDB$DATABASE",
          "select next /**/ value for GEN_RB_ITEM from RDB$DATABASE", "select * from SETOR where COD_SETOR = :setor"})
        EXPECT_THAT([&] { Modelos::Consulta(sql, 0); },
                    testing::ThrowsMessage<std::exception>(testing::HasSubstr("a consulta não pode")))
            << sql;
    for (const char *sql : {"select count(*), 2 * 3, 'SENHA gen_id q' from USUARIO -- SENHA", "select * from SETOR",
                            "select U.NOME as \"Nome do usuário\" from USUARIO U where U.NOME <> 'às 10:30h'",
                            "select F.*, U.NOME from FILIAL F join USUARIO U on U.COD_FILIAL = F.COD_FILIAL"})
        EXPECT_NO_THROW(Modelos::Consulta(sql, 0)) << sql;
}

TEST_F(Programa, AStoredReportSaysWhatTheDatabaseNoLongerHas)
{
    for (const auto &[sql, gone] : {std::pair("select S.DESCRICAO, S.ANDAR from SETOR S", "S.ANDAR,"),
                                    {"select * from SETOR_ANTIGO", "SETOR_ANTIGO,"}})
        EXPECT_THAT([&] { Modelos::Consulta(sql); }, testing::ThrowsMessage<ReportError>(testing::HasSubstr(
                                                         "O banco de dados não tem " + std::string(gone))));
}
