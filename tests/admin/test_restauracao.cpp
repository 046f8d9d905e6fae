#include "../app/programa.h"

#include "admin/Restauracao.h"
#include "app/Registros.h"
#include "issuing/Arquivos.h"

struct Restauracao : Programa
{
    void audita(const char *tabela, int numero, const char *acao)
    {
        Registros::GravaAuditoria({.acao = acao, .tabela = tabela, .chave = QString::number(numero)});
    }
    // Its transactions begin anew.
    void restaura() { dados.IB_ConexaoAuxiliar.execute("set generator ULTIMA_TRANSACAO to 1000000"); }
    int proximaDuplicata() { return banco.value("select NUM_DUPLICATA from PARAMETROS_FATURAMENTO").toInt(); }
    QString inicia()
    {
        const auto ditos = disse.boxes().size();
        RetomaSeFoiRestaurado();
        return disse.boxes().size() > ditos ? disse.last() : QString();
    }
};

TEST_F(Restauracao, InvoicesGoOnAfterThoseThatWereLost)
{
    banco.execute("update PARAMETROS_FATURAMENTO set NUM_DUPLICATA = 15");
    banco.execute("insert into DUPLICATA (COD_DUPLICATA, COD_FILIAL) values (16, 1)");
    audita("DUPLICATA", 16, "INSERT");
    EXPECT_EQ(inicia(), "") << "an ordinary start";

    for (int numero : {17, 18, 19}) audita("DUPLICATA", numero, "INSERT");
    audita("DUPLICATA", 19, "DELETE");
    audita("CTRC", 77, "UPDATE");
    restaura();
    EXPECT_THAT(inicia(), testing::AllOf(Contem("como o CTRC 77 e a duplicata 18."), Contem("Parâmetros")));
    EXPECT_EQ(proximaDuplicata(), 19);
    EXPECT_EQ(inicia(), "") << "told once";
}

TEST_F(Restauracao, IsToldAlsoWhenNobodyKnowsWhatWasLost)
{
    restaura();
    EXPECT_THAT(inicia(), Contem("não está mais nele.\r\n"));
}

// Nothing in the audit trail tells of a bill that was typed and transmitted at once.
TEST_F(Restauracao, BillsGoOnAfterTheLastThatWasTransmitted)
{
    const auto transmitido = [](const char *anoMes, const char *numero) {
        const QString chave = QStringLiteral("31%1%2").arg(anoMes, "123456780001955700100000") + numero + "1000000017";
        QDir().mkpath(Arquivos::PastaTransmitidos(chave));
        Paths::writeWhole(Arquivos::CTe(Arquivos::PastaTransmitidos(chave), chave), "<cte/>");
    };
    banco.execute("insert into CTRC (CODIGO, COD_FILIAL, DATA_EMISSAO) values (80, 1, '01.12.2026')");
    transmitido("2611", "9999"); // of a former series
    transmitido("2612", "0080");
    parametros("NUMERO = 80");
    restaura();
    EXPECT_THAT(inicia(), Contem("não está mais nele.\r\n"));

    transmitido("2612", "0081");
    restaura();
    EXPECT_THAT(inicia(), Contem("como o CTRC 81."));
    EXPECT_EQ(valor("select NUMERO from PARAMETROS_CTRC"), "81");
}
