#include "../app/programa.h"

#include "admin/Restauracao.h"
#include "app/Registros.h"

TEST_F(Programa, ARestoredDatabaseGoesOnAfterTheInvoicesThatItLost)
{
    const auto perdeu = [](const char *tabela, int numero, const char *acao) {
        Registros::GravaAuditoria({.acao = acao, .tabela = tabela, .chave = QString::number(numero)});
    };
    const auto proximaDuplicata = [&] {
        return banco.value("select NUM_DUPLICATA from PARAMETROS_FATURAMENTO").toInt();
    };
    const auto restaura = [&] { dados.IB_ConexaoAuxiliar.execute("set generator ULTIMA_TRANSACAO to 1000000"); };
    banco.execute("update PARAMETROS_FATURAMENTO set NUM_DUPLICATA = 15");
    banco.execute("insert into DUPLICATA (COD_DUPLICATA, COD_FILIAL) values (16, 1)");
    perdeu("DUPLICATA", 16, "INSERT");

    AvisaSeFoiRestaurado(); // an ordinary start
    restaura();
    AvisaSeFoiRestaurado(); // moved to another server: nothing is lost
    EXPECT_EQ(disse.last(), "");

    for (int numero : {17, 18, 19}) perdeu("DUPLICATA", numero, "INSERT");
    perdeu("DUPLICATA", 19, "DELETE");
    perdeu("CTRC", 77, "UPDATE");
    restaura();
    AvisaSeFoiRestaurado();
    EXPECT_THAT(disse.last(), testing::AllOf(Contem("o CTRC 77 e a duplicata 18"), Contem("Parâmetros")));
    EXPECT_EQ(proximaDuplicata(), 19);

    const size_t ditos = disse.boxes().size();
    AvisaSeFoiRestaurado();
    EXPECT_EQ(disse.boxes().size(), ditos) << "told once";
}
