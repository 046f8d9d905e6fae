#include "../app/programa.h"

#include "admin/Restauracao.h"
#include "app/Registros.h"
#include "app/principal/RealizandoBackup.h"
#include "data/backup.h"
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
    EXPECT_EQ(inicia(), "");
}

TEST_F(Restauracao, IsToldOnANewComputerToo)
{
    EXPECT_EQ(inicia(), "");
    for (int i = 0; i < 300; ++i) banco.execute("update PARAMETROS_CTRC set NUMERO = 7"); // a first day's transactions
    ModalScript telas;
    telas.then<TfrmRealizandoBackup>([](TfrmRealizandoBackup &copia) {
        for (int i = 0; i < 2000 && !copia.Realizado_Com_Sucesso; ++i) QTest::qWait(5);
    });
    EXPECT_TRUE(CopiaDeSeguranca(banco.folder() + "copia.fbk"));
    dados.Desconecta();
    banco.connection.close();
    restoreDatabase(banco.folder() + QDir(banco.folder()).entryList({"copia *.fbk"}).value(0), banco.address());
    dados.AbreTabelas();
    dados.IB_ConexaoAuxiliar.execute("set generator ULTIMA_TRANSACAO to 0"); // there it knows of nothing
    EXPECT_THAT(inicia(), Contem("não está mais nele.\r\n"));
    EXPECT_EQ(inicia(), "");
}

// Nothing in the audit trail tells of a bill that was typed and transmitted at once.
TEST_F(Restauracao, BillsGoOnAfterTheLastThatWasTransmitted)
{
    const QString daqui = "1234567800019557001";
    const auto chave = [](const QString &mes, const QString &serie, const char *numero) {
        return "31" + mes + serie + "00000" + numero + "1000000017";
    };
    const auto transmitido = [&](const QString &mes, const QString &serie, const char *numero, int ambiente = 1) {
        const QString esta = chave(mes, serie, numero);
        QDir().mkpath(Arquivos::PastaTransmitidos(esta));
        Paths::writeWhole(Arquivos::CTe(Arquivos::PastaTransmitidos(esta), esta),
                          QStringLiteral("<cte><tpAmb>%1</tpAmb></cte>").arg(ambiente).toUtf8());
    };
    banco.execute("insert into CTRC (CODIGO, COD_FILIAL, DATA_EMISSAO, PROTOCOLO_TRANSMISSAO, CHAVE_ACESSO) "
                  "values (80, 1, '01.12.2026', '1', :chave)",
                  {{"chave", chave("2612", daqui, "0080")}});
    parametros("NUMERO = 7, HAMBIENTE_CTE = 'Produção'"); // that branch had a counter of its own
    transmitido("2612", daqui, "0080");
    transmitido("2611", daqui, "9999"); // from before the company numbered anew
    transmitido("2612", "1234567800019557002", "9999");
    transmitido("2612", "1122233300018157001", "9999"); // in a folder that companies share
    transmitido("2612", daqui, "9999", 2);
    restaura();
    EXPECT_THAT(inicia(), Contem("não está mais nele.\r\n"));
    EXPECT_EQ(valor("select NUMERO from PARAMETROS_CTRC"), "7");

    transmitido("2612", daqui, "0081");
    restaura();
    EXPECT_THAT(inicia(), Contem("como o CTRC 81."));
    EXPECT_EQ(valor("select NUMERO from PARAMETROS_CTRC"), "81");
}
