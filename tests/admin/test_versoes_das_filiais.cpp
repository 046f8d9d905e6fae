// A new version reaches one branch a week after the others.
#include "filiais.h"

using testing::AllOf;
using testing::Each;
using testing::IsEmpty;
using testing::Not;

namespace {

struct Versoes : Filiais, testing::WithParamInterface<int> // the branch that waits
{
    const int atrasada = GetParam(), outra = 3 - atrasada;

    void atualiza(int filial)
    {
        fecha(filial);
        de(filial).execute("alter table SETOR add RAMAL_NOVO integer");
        de(filial).execute("create table TURNO (COD_TURNO integer primary key, DESCRICAO varchar(20))");
        de(filial).connection.close();
        em(filial);
        Dados->IB_ConexaoAuxiliar.execute("insert into INTEGRACAO_TABELAS_EXPORTAR values ('TURNO')");
        em(filial);
    }
    void altera(int filial, std::initializer_list<const char *> mudancas)
    {
        em(filial);
        for (const char *sql : mudancas) Dados->script.execute(sql);
    }
    QString setores(int filial)
    {
        return de(filial)
            .value("select list(LINHA) from (select COD_SETOR || DESCRICAO || coalesce(RAMAL_NOVO, '-') as LINHA "
                   "from SETOR where COD_SETOR > 70 order by COD_SETOR)")
            .toString();
    }
};
INSTANTIATE_TEST_SUITE_P(MatrizEFilial, Versoes, testing::Values(1, 2));

} // namespace

TEST_P(Versoes, WhoIsUpgradedLaterCatchesUpAndHoldsNobodyUp)
{
    altera(1, {"insert into SETOR (COD_SETOR, DESCRICAO) values (71, 'A')"});
    todasSincronizam(2);
    atualiza(outra);
    altera(outra, {"update SETOR set RAMAL_NOVO = 5, DESCRICAO = 'A1' where COD_SETOR = 71",
                   "insert into SETOR (COD_SETOR, DESCRICAO, RAMAL_NOVO) values (72, 'B', 6)",
                   "insert into TURNO (COD_TURNO, DESCRICAO) values (1, 'NOITE')"});
    altera(atrasada, {"insert into SETOR (COD_SETOR, DESCRICAO) values (73, 'C')"});
    todasSincronizam();
    EXPECT_EQ(de(outra).value("select DESCRICAO from SETOR where COD_SETOR = 73"), "C");
    EXPECT_THAT(pendencias(atrasada), AllOf(Not(IsEmpty()), Each(Contem("É de uma versão mais nova"))));

    atualiza(atrasada);
    altera(outra, {"update SETOR set DESCRICAO = 'C1' where COD_SETOR = 73"}); // with the next file all is tried again
    todasSincronizam();
    EXPECT_EQ(setores(atrasada), "71A15,72B6,73C1-");
    EXPECT_EQ(setores(outra), setores(atrasada));
    EXPECT_EQ(de(atrasada).value("select DESCRICAO from TURNO"), "NOITE");
    EXPECT_THAT(pendencias(atrasada), IsEmpty());
}
