#include "../payables/caixa.h"
#include "app/forms/ModeloPesquisa.h"
#include "finance/bank/Extrato.h"
#include "finance/bank/ImportaExtratoBancario.h"
#include "ui/files.h"

namespace {

TEST(LeExtrato, TakesAmountsWithTheirCentsAndPassesOverLinesOfText)
{
    const QList<LinhaDoExtrato> esperadas = {{{2023, 3, 10}, "000123", "CHEQUE; \"A\"", 1500, u'D'},
                                             {{2023, 3, 11}, "", "DEPÓSITO", Money::fromCents(5), u'C'}};
    const QString texto = "1;2\r\n10/03/2023;000123;\"CHEQUE; \"\"A\"\"\";1.500,00D;9\r\nSALDO DO DIA 1,00\n\n"
                          "11/03/23 ;; DEPÓSITO;0,05C";
    EXPECT_EQ(LeExtrato(texto.toUtf8()), esperadas);
    EXPECT_EQ(LeExtrato(Ansi::encode(texto)), esperadas);
}

TEST(LeExtrato, NamesTheLineThatItCannotRead)
{
    for (const char *linha :
         {"10/03/2023;1;TARIFA", "31/02/2023;1;TARIFA;1,00D", "10/03/2023;1;TARIFA;1,00", "10/03/2023;1;TARIFA;D",
          "10/03/2023;1;PAGAMENTO 123;1,00D", "10/03/2023;1;\"TARIFA;1,00D"})
        EXPECT_THAT([&] { LeExtrato(QByteArray("\n10/03/2023;1;TARIFA;1,00D\n") + linha); },
                    testing::ThrowsMessage<std::runtime_error>(testing::StartsWith("Linha 3: ")))
            << linha;
}

class Extratos : public ComCaixa
{
public:
    const QByteArray tarifa = "10/03/2026;0;TARIFA;10,00D\n";
    const QByteArray cheque = "11/03/2026;000123;\"Cheque Compensado\";80,00D\n";
    const QString compensados = "select list(CODIGO || ' ' || DATA_COMPENSACAO) from CADASTRO_CHEQUE_EMITIDO";

    Extratos()
    {
        for (const char *emitido : {"1, '123', '456789'", "2, '000123', '30456789'"})
            banco.execute(QString("insert into CADASTRO_CHEQUE_EMITIDO (CODIGO, NUMERO, COD_CONTA, VALOR) "
                                  "values (%1, 80)")
                              .arg(emitido));
    }

    QString grava(const QString &nome, const QByteArray &linhas)
    {
        QDir().mkpath(QFileInfo(banco.folder() + nome).path());
        Paths::writeWhole(banco.folder() + nome, "Data;Documento;Historico;Valor\n" + linhas);
        return banco.folder() + nome;
    }

    bool importa(const QByteArray &linhas, int conta = 1)
    {
        TfrmImportaExtratoBancario tela;
        tela.edtConta.setValue(conta);
        tela.edtCaminho.setText(grava("extrato.txt", linhas));
        tela.BtGravarClick();
        EXPECT_TRUE(QFile::exists(banco.folder() + "extrato.txt")) << "perhaps the user's only copy";
        return disse.last() == u"Arquivo importado com sucesso";
    }
    QString quantas() { return valor("select count(*) from EXTRATO_BANCARIO"); }
};

TEST_F(Extratos, ClearTheAccountsOwnChequeAndDoubleNothing)
{
    const QByteArray linhas = tarifa + cheque
                              + "11/03/2026;;\"JUROS CHEQUE ESPECIAL\";1,00D\n"
                                "12/03/2026;123;\"DEPOSITO EM CHEQUE\";9,00C\n";
    EXPECT_TRUE(importa(linhas));
    EXPECT_EQ(valor(compensados), "1 2026-03-11");
    EXPECT_TRUE(importa(linhas));
    EXPECT_EQ(quantas(), "4");
    importa(linhas + tarifa); // charged a second time that day
    EXPECT_EQ(quantas(), "5");
}

TEST_F(Extratos, NeitherAFeeNorACreditClearsACheque)
{
    importa("10/03/2026;000123;\"TARIFA CHEQUE\";0,80D\n13/03/2026;000123;\"DEPOSITO EM CHEQUE\";80,00C\n");
    EXPECT_EQ(valor(compensados), "");
}

TEST_F(Extratos, FindAChequeHoweverManyZerosItsNumberHasHereAndThere)
{
    for (const char *documento : {"123", "0000000123", "000.123"}) {
        banco.execute("update CADASTRO_CHEQUE_EMITIDO set DATA_COMPENSACAO = null");
        banco.execute("delete from EXTRATO_BANCARIO");
        importa(QByteArray("11/03/2026;") + documento + ";\"CHEQUE COMPENSADO\";80,00D\n", 2);
        EXPECT_EQ(valor(compensados), "2 2026-03-11") << documento;
    }
}

TEST_F(Extratos, OneThatFailsLeavesNothing)
{
    recusa("EXTRATO_BANCARIO", "new.HISTORICO = 'TARIFA'");
    for (const QByteArray &linhas :
         {QByteArray(cheque + tarifa), QByteArray(cheque + "12/03/2026;1"), QByteArray("Olá")}) {
        EXPECT_FALSE(importa(linhas));
        EXPECT_THAT(disse.last(), Contem("O extrato extrato.txt não foi importado."));
        EXPECT_EQ(quantas() + valor(compensados), "0");
    }
}

TEST_F(Extratos, ThoseThatWaitAreImportedEachForTheAccountThatTheUserNames)
{
    grava("Extratos/a.TXT", cheque);
    grava("Extratos/b.txt", tarifa);
    ModalScript modal;
    for (const int conta : {2, 1})
        modal.then<TfrmModeloPesquisa>([conta](auto &contas) {
            contas.TbPrincipal.locate("COD_CONTA_BANCARIA", conta);
            contas.BtGravarClick();
        });
    TfrmImportaExtratoBancario();
    EXPECT_THAT(disse.texts(), testing::ElementsAre(Contem("Existem extratos"), "Arquivos importados com sucesso"));
    EXPECT_EQ(valor(compensados), "2 2026-03-11");
    EXPECT_THAT(ArquivosDaPasta("EXTRATOS", "*"), testing::IsEmpty());

    grava("Extratos/c.txt", tarifa); // for which he names none
    TfrmImportaExtratoBancario();
    EXPECT_EQ(disse.last(), "Arquivos importados: 0 de 1");
    EXPECT_THAT(ArquivosDaPasta("EXTRATOS", "*"), testing::ElementsAre("c.txt"));
}

TEST_F(Extratos, AreFilteredAlikeToPrintExportAndDelete)
{
    const QByteArray linhas = tarifa + cheque + "12/03/2026;9;\"D'ÁVILA\";15,00C\n";
    importa(linhas);
    importa(linhas, 2); // whose number ends in that of the first
    TfrmImportaExtratoBancario tela;
    tela.edtConta.setValue(1);
    tela.edtValorInicio.setMoney(10);
    tela.edtValorFim.setMoney(20);
    tela.BtGravarClick();
    for (const char *texto :
         {"TARIFA 10,00 Débito -", "Crédito 15,00 Débito 10,00 Total 25,00", "12/03/2026 Crédito 15,00"})
        EXPECT_THAT(impresso(), testing::HasSubstr(texto));

    tela.cdsHistoricos.locate("HISTORICO", QString("D'ÁVILA"));
    tela.grdHistoricos.setCell("MARCA", "T");
    FileDialog::Script escolhe;
    escolhe.answer(banco.folder() + "extrato.csv");
    tela.btnExcelClick();
    EXPECT_EQ(ContaLinhas("extrato.csv"), 2);

    tela.btnExcluirClick();
    EXPECT_EQ(disse.last(), QString("Informe a data inicial do período"));
    tela.edtDataInicio.setDate({2026, 3, 1});
    tela.edtDataFim.setDate({2026, 3, 31});
    disse.answer(Message::Answer::Yes);
    tela.btnExcluirClick();
    EXPECT_EQ(quantas(), "5");
}

TEST_F(Extratos, AYearOfTransfersWithNamesCanBeTickedWhole)
{
    banco.execute("execute block as declare n integer = 0; begin while (n < 1600) do begin n = n + 1; "
                  "insert into EXTRATO_BANCARIO (CONTA, DATA_MOV, HISTORICO, VALOR, DEB_CRED) values "
                  "('0000000000456789', '2026-03-10', 'PIX ENVIADO ' || :n || rpad('', 200, 'X'), 1, 'D'); end end");
    TfrmImportaExtratoBancario tela;
    tela.grdHistoricos.tickAll(true);
    tela.cdsHistoricos.first();
    tela.grdHistoricos.setCell("MARCA", "F");
    tela.BtGravarClick();
    EXPECT_THAT(impresso(), testing::HasSubstr("Débito 1.599,00"));
}

} // namespace
