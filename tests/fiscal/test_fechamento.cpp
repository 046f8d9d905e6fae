// The month's end over bills as their own windows store them, issued and cancelled at the tests' tax authority.
#include "../ctrc/conhecimentos.h"
#include "app/forms/Justificativa.h"
#include "app/forms/ModeloPesquisa.h"
#include "ctrc/cte/CTRC_Cancelamento.h"
#include "mes.h"

using testing::AllOf;

namespace {

struct Fechamento : Conhecimentos
{
    const QDate hoje{2026, 11, 9}; // of a year whose layout of the SPED file is known
    const Clock::Fixed relogio{hoje};
    QString pendencias;

    void emite(int nota)
    {
        preenche(nota);
        grava();
        tela().btnTransmitirCTeClick();
    }
    void complementa(int total, int icms)
    {
        ModalScript modal;
        modal.then<TfrmTelaComum>([=](TfrmTelaComum &valores) {
            digita(valores, {{"VALOR_TOTAL", total}, {"BASE_CALCULO", icms ? total : 0}, {"VALOR_ICMS", icms}});
            valores.BtGravar.click();
        });
        tela().btnComplementoClick();
        tela().btnTransmitirCTeClick();
    }
    void cancela(int numero)
    {
        TfrmCTRC_Cancelamento cancelamento;
        ModalScript modal;
        modal.then<TfrmModeloPesquisa>([numero](auto &pesquisa) {
            pesquisa.edPesquisa.setText(QString::number(numero));
            pesquisa.BtGravar.click();
        });
        modal.then<TfrmJustificativa>([](auto &janela) {
            janela.mmJustificativa.setText("MERCADORIA NAO FOI COLETADA");
            janela.BtGravar.click();
        });
        cancelamento.btnpesquisaCtrc.click();
        cancelamento.BtGravarClick();
    }
    void lancaEntradas()
    {
        const QString posto = "90780008000100";
        TfrmLancamentoNotasEntrada notas;
        notas.BtInserir.click();
        digita(notas, {{"NUMERO_NOTA", "77"},
                       {"MODELO", "55"},
                       {"SERIE", "1"},
                       {"COD_TIPO_DOCUMENTO", 1},
                       {"CFOP_ENTRADA", 1556},
                       {"FORNECEDOR", posto},
                       {"CHAVE_FISCAL", Fiscal::chave(posto, 55, 77)}});
        Fiscal::incluiItens(notas, {{"7", "2,5", "40"}, {"DIESEL", "33,333", "6,019", 1653}});
        ASSERT_TRUE(notas.BtGravarClick()) << qPrintable(disse.last());

        notas.BtInserir.click();
        digita(notas, {{"NUMERO_NOTA", "900"},
                       {"MODELO", "08"},
                       {"COD_TIPO_DOCUMENTO", 2},
                       {"CFOP_ENTRADA", 1351},
                       {"FORNECEDOR", posto},
                       {"VALOR_TOTAL_NF", "200"}});
        ASSERT_TRUE(notas.BtGravarClick()) << qPrintable(disse.last());
    }

    QStringList arquivo(const QString &janela)
    {
        const Clock::Fixed mesSeguinte(hoje.addMonths(1));
        const QString gerado = banco.folder() + janela + ".txt";
        FileDialog::Script escolhe;
        escolhe.answer(gerado);
        const auto dialogo = Programa::dialogo(janela);
        dialogo->BtGravar.click();
        pendencias = parte<Memo>(*dialogo, "memoError").text();
        EXPECT_TRUE(QFile::exists(gerado)) << qPrintable(disse.last());
        return linhasDoArquivo(gerado);
    }
    QString livro(const QString &janela)
    {
        const Clock::Fixed mesSeguinte(hoje.addMonths(1));
        const ModalScript semPerguntas;
        mostrados.clear();
        Programa::dialogo(janela)->BtGravar.click();
        return QString::fromStdString(texts(mostrados.at(0), 0));
    }
};

TEST_F(Fechamento, BooksAndFilesTellTheFiguresOfTheBills)
{
    emite(1);
    complementa(50, 6);
    emite(3);
    cancela(3);
    banco.execute("update CTRC set CANCELADO = 'F' where CODIGO = 3"); // as while it stands on an invoice
    emite(4);
    banco.execute("update CTRC set BASE_CALCULO = 0, ALIQUOTA = 0, VALOR_ICMS = 0, VALOR_ISENTO = VALOR_TOTAL "
                  "where CODIGO = 4");
    complementa(20, 0);
    parametros("MODELO_CTRC = 8");
    preenche(6);
    digita(tela(), {{"TOMADOR_SERVICO", "DESTINARIO"}});
    grava();
    lancaEntradas();
    ASSERT_THAT(linhas("select sum(VALOR_TOTAL) as TOTAL, sum(round(VALOR_ICMS, 2)) as ICMS from CTRC "
                       "where CODIGO <> 3"),
                ElementsAre("879,2 71,89"));

    QStringList documentos;
    Money total, icms;
    const QStringList sped = arquivo("TfrmSPEDFiscal");
    EXPECT_EQ(pendencias, "CT-e sem autorização da SEFAZ, ou cancelado só nela: 3");
    for (const QString &linha : sped.filter("|D100|1|")) {
        const QStringList d100 = linha.split(u'|');
        documentos << QStringList{d100[9], d100[5], d100[6], d100[13]}.join(u' '); // number, model, state, kind
        total += Money::fromText(d100[15]).value_or(0);
        icms += Money::fromText(d100[20]).value_or(0);
    }
    EXPECT_THAT(documentos, ElementsAre("1 57 00 0", "2 57 00 1", "3 57 02 ", "4 57 00 0", "5 57 00 1", "6 08 00 1"));
    EXPECT_EQ(total.toText() + " " + icms.toText(), "879,20 71,89");
    EXPECT_THAT(sped, testing::Contains(Contem("|E110|71,89|")));

    qint64 centavos = 0;
    for (const QString &linha : arquivo("TfrmGeraSintegra")) {
        if (linha.startsWith("50")) centavos += linha.mid(56, 13).toInt();
        if (linha.startsWith("70")) centavos += linha.mid(55, 13).toInt();
    }
    EXPECT_EQ(centavos, 87920 + 50063);

    const QString saidas = "879,20|599,10|71,89|280,10|0,00|", entradas = "500,63|300,63|0,00|0,00|0,00|";
    EXPECT_THAT(livro("TfrmLivroRegistroSaida"), Contem(saidas));
    EXPECT_THAT(livro("TfrmLivroRegistroEntrada"), Contem(entradas));
    EXPECT_THAT(livro("TfrmLivroApuracao"), AllOf(Contem(saidas), Contem(entradas)));
}

TEST_F(Fechamento, ACancellationAfterTheBookAsksForItAgain)
{
    emite(1);
    emite(2);
    cancela(1);
    EXPECT_THAT(disse.texts(), testing::Not(testing::Contains(Contem("livro"))));
    livro("TfrmLivroRegistroSaida");
    const Clock::Fixed aindaNoPrazo(hoje.addDays(2));
    cancela(2);
    EXPECT_THAT(disse.last(), Contem("livro de saídas de 01/11/2026 a 30/11/2026, que já foi registrado"));
}

TEST_F(Fechamento, ACancellationInTheNextMonthAsksForTheFilesAgain)
{
    std::optional<Clock::Fixed> ultimoDia(QDate(2026, 11, 30));
    emite(1);
    ultimoDia.reset();
    const Clock::Fixed seguinte(QDate(2026, 12, 2));
    cancela(1);
    EXPECT_THAT(disse.last(), AllOf(Contem("mês anterior"), Contem("entregue os arquivos desse período de novo")));
}

TEST_F(Fechamento, ACTeThatWasNeverAuthorisedIsNamed)
{
    emite(1);
    sefaz.status = 225;
    EXPECT_ANY_THROW(emite(2));
    preenche(3);
    grava();
    banco.execute("update CTRC set PROTOCOLO_CANCELAMENTO = ''");
    for (const char *janela : {"TfrmSPEDFiscal", "TfrmGeraSintegra"}) {
        arquivo(janela);
        EXPECT_EQ(pendencias, "CT-e sem autorização da SEFAZ, ou cancelado só nela: 2, 3");
    }
    EXPECT_THAT(livro("TfrmLivroRegistroSaida"), Contem("não foi registrado")) << "unless the clerk wants it so";
    EXPECT_THAT(disse.texts(), testing::Contains(Contem("cancelado só nela: 2, 3")));
}

} // namespace
