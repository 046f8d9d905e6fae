#include "fiscal/Apuracao.h"
#include "mes.h"

using Message::Answer;
using testing::AllOf;

TEST_F(Fiscal, TheAssessmentCountsWhatWasNotCancelled)
{
    novembro();
    const auto cifras = [](qint64 filial) {
        Periodo mes = Periodo::MesAnterior();
        mes.filial = filial;
        const Apuracao a = RealizaCalculos(mes).value();
        return QStringList{a.TotalImposto_CTRC.toText(), a.Outros_Creditos.toText(), a.EstornoDebito.toText(),
                           a.SaldoDevedor().toText()}
            .join(u' ');
    };
    EXPECT_EQ(cifras(1), "277,21 26,64 144,00 106,57");
    EXPECT_EQ(cifras(3), "0,00 0,00 0,00 0,00");
    banco.execute("insert into FILIAL (COD_FILIAL, CNPJ) values (3, '3')");
    banco.execute("update CTRC set COD_FILIAL = 3 where CODIGO = 104");
    EXPECT_EQ(cifras(3), "144,00 0,00 144,00 0,00") << "a substitute pays, whichever the branch";
}

TEST_F(Fiscal, TheAssessmentBookTurnsAnnulmentsAroundWithoutWriting)
{
    novembro();
    ctrc(107, "COD_CFOP = 5206, VALOR_TOTAL = 30, BASE_CALCULO = 0, VALOR_ICMS = 0");
    ctrc(108, "COD_CFOP = 6932, VALOR_TOTAL = 9, BASE_CALCULO = 0, VALOR_ICMS = 0, TIPO_CTRC = 'ANULAÇÃO'");
    auto livro = dialogo("TfrmLivroApuracao");
    livro->BtGravar.click();
    ASSERT_EQ(mostrados.size(), 1u);
    ASSERT_EQ(folhas(0).size(), 2);
    EXPECT_TRUE(mostrados[0].title.endsWith("01-11-2026 a 30-11-2026")) << "each month's PDF has a name of its own";
    for (const char *trecho : {"01/11/2026 até 30/11/2026", "1.556|360,00|350,00|52,50",
                               "560,00|350,00|52,50|0,00|200,00|Totais", "5.206|-30,00", "Estado|70,00|", "6.932|-9,00",
                               "Exterior|0,00|", "2.371,11|2.310,11|277,21|100,00|0,00|Totais"})
        EXPECT_THAT(folhas(0)[0], Contem(trecho));
    EXPECT_THAT(folhas(0)[1], Contem("915 - Imposto a Recolher|0,00|106,57"));
    EXPECT_EQ(banco.value("select VALOR_TOTAL from CTRC where CODIGO = 107").toInt(), 30);

    parte<DateEdit>(*livro, "edtDataFim").setDate({2026, 11, 15});
    disse.answer(Answer::No);
    livro->BtGravar.click();
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("a um mês completo")));
    EXPECT_EQ(mostrados.size(), 1u);
}

TEST_F(Fiscal, ExitBooksGoOnFromTheLastPage)
{
    const auto livros = [this] {
        return valorAqui(
            "select list(COD_LIVRO_REGISTRO_SAIDA || ':' || NUM_PAGINA_INICIAL || '-' || NUM_PAGINA_FINAL) "
            "from LIVRO_REGISTRO_SAIDA");
    };
    const auto responde = [](const char *pagina) {
        return [pagina](TfrmTelaComum &pergunta) {
            for (const char *digitada : {" ", "1,5", pagina}) {
                parte<Edit>(pergunta, "edtNumPagina").setText(digitada);
                pergunta.BtGravar.click();
            }
        };
    };
    const Clock::Fixed janeiro({2027, 1, 5});
    for (int numero = 1; numero <= 50; ++numero) ctrc(numero, numero == 50 ? "CANCELADO = 'T'" : "");
    auto livro = dialogo("TfrmLivroRegistroSaida");
    parte<DateEdit>(*livro, "edtDataInicio").setDate({2026, 11, 1});
    parte<DateEdit>(*livro, "edtDataFim").setDate({2026, 11, 30});
    ModalScript modal;
    livro->BtGravar.click();
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("vamos colocar o número 2 como")));
    ASSERT_EQ(folhas(0).size(), 2);
    EXPECT_THAT(folhas(0)[0], Contem("000.050|05|0,00|6.353|0,00|0,00|0,00|0,00|0,00|Cancelado"));
    Money paginas;
    for (const QString &pagina : folhas(0))
        paginas += Money::fromText(pagina.section("Totais da pág.|", 1).section(u'|', 0, 0)).value();
    EXPECT_EQ(paginas, 24500);
    EXPECT_THAT(folhas(0)[1], Contem("24.500,00|24.500,00|2.940,00|0,00|0,00|Total Geral"));
    EXPECT_EQ(livros(), "1:0-2");

    parte<DateEdit>(*livro, "edtDataInicio").setDate({2026, 12, 1}); // a month without bills has a page too
    parte<DateEdit>(*livro, "edtDataFim").setDate({2026, 12, 31});
    disse.clear();
    modal.then<TfrmTelaComum>(responde("4"));
    livro->BtGravar.click();
    EXPECT_THAT(disse.texts(),
                ElementsAre("Ops... Informe o número da página", "Ops... O número da página não é válido"));
    EXPECT_THAT(folhas(1), ElementsAre(Contem("|3|")));
    EXPECT_EQ(livros(), "1:0-2,2:2-4");

    modal.then<TfrmTelaComum>(responde("10"));
    livro->BtGravar.click();
    EXPECT_THAT(folhas(2), ElementsAre(Contem("|11|")));
    EXPECT_EQ(livros(), "1:0-2,2:10-11");

    disse.clear();
    livro->BtGravar.click(); // and both questions for a page are given up
    EXPECT_THAT(folhas(3), ElementsAre(Contem("|11|")));
    EXPECT_EQ(livros(), "1:0-2,2:10-11") << "a bound book keeps its pages";

    parte<DateEdit>(*livro, "edtDataFim").setDate({2025, 12, 31});
    livro->BtGravar.click();
    EXPECT_EQ(livros(), "1:0-2,2:10-11") << "a period that ends before it begins takes no pages";
}

TEST_F(Fiscal, AnExitBookThatCannotStandIsPrintedOnly)
{
    const auto livros = [this] { return valorAqui("select count(*) from LIVRO_REGISTRO_SAIDA"); };
    ctrc(100);
    ctrc(101, "DATA_EMISSAO = '2026-12-01'");
    const ModalScript semPagina;
    auto livro = dialogo("TfrmLivroRegistroSaida");
    parte<DateEdit>(*livro, "edtDataInicio").setDate({2026, 12, 1});
    parte<DateEdit>(*livro, "edtDataFim").setDate({2026, 12, 31});
    livro->BtGravar.click();
    EXPECT_THAT(folhas(0)[0], Contem("não foi registrado"));
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("O período ainda não terminou")));
    EXPECT_EQ(livros(), "0") << "the month goes on";

    dialogo("TfrmLivroRegistroSaida")->BtGravar.click();
    EXPECT_EQ(livros(), "1");
}

TEST_F(Fiscal, ANumberThatIsAnotherBranchsOrWasVoidedIsNotMissing)
{
    banco.execute("insert into FILIAL (COD_FILIAL, CNPJ, APELIDO) values (2, '2', 'CURITIBA')");
    for (int numero = 100; numero <= 104; ++numero) ctrc(numero, numero % 2 ? "COD_FILIAL = 2" : "");
    const ModalScript semPagina;
    dialogo("TfrmLivroRegistroSaida")->BtGravar.click();
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("vamos colocar o número")));

    banco.execute("delete from CTRC where CODIGO in (101, 102)");
    dialogo("TfrmLivroRegistroSaida")->BtGravar.click();
    ASSERT_EQ(mostrados.size(), 3u);
    EXPECT_THAT(folhas(2)[0], AllOf(Contem("000.101|"), Not(Contem("000.103")))) << "nor in the list";

    banco.execute("insert into CTE_INUTILIZADOS (CODIGO, COD_FILIAL, COD_FILIAL_CTRC, CTRC_INICIAL, CTRC_FINAL, "
                  "PROTOCOLO) values (1, 2, 2, 101, 102, '135')");
    disse.clear();
    dialogo("TfrmLivroRegistroSaida")->BtGravar.click();
    EXPECT_THAT(disse.texts(), Not(testing::Contains(Contem("faltando")))) << "nor is one that either has voided";
}

TEST_F(Fiscal, AGapInTheNumbersIsListedOnlyWhileItIsThere)
{
    for (int numero : {100, 103}) ctrc(numero);
    ctrc(102, "DATA_EMISSAO = '2026-10-31'");
    auto livro = dialogo("TfrmLivroRegistroSaida");
    ModalScript modal;
    disse.answer(Answer::No);
    livro->BtGravar.click();
    ASSERT_EQ(mostrados.size(), 2u);
    EXPECT_THAT(folhas(0)[0], Contem("não foi registrado"));
    EXPECT_THAT(folhas(1)[0], Contem("000.101|000.102|31/10/2026|Não Manifestado|Não Impresso"));
    EXPECT_EQ(valorAqui("select count(*) from LIVRO_REGISTRO_SAIDA"), "0");

    banco.execute("delete from CTRC where CODIGO = 100");
    livro->BtGravar.click();
    ASSERT_EQ(mostrados.size(), 3u);
    EXPECT_THAT(folhas(2)[0], Not(Contem("não foi registrado")));
    EXPECT_EQ(valorAqui("select count(*) from LIVRO_REGISTRO_SAIDA"), "1");
}

TEST_F(Fiscal, TheEntryBookStampsItsInvoicesAndItsPreviewDoesNot)
{
    const auto imprime = [this](const char *tela, int ate) {
        auto livro = dialogo(tela);
        parte<DateEdit>(*livro, "edtDataInicio").setDate({2026, 11, 1});
        parte<DateEdit>(*livro, "edtDataFim").setDate({2026, 11, ate});
        livro->BtGravar.click();
        return valorAqui(
            "select list(NUMERO_NOTA || ':' || COD_LIVRO_REGISTRO) from (select * from NF_ENTRADA order by "
            "NUMERO_NOTA)");
    };
    imprime("TfrmLivroRegistroEntrada", 30);
    EXPECT_EQ(disse.last(), "Não existem lançamentos no período informado");
    novembro();
    banco.execute("update NF_ENTRADA set DATA_ENTRADA = '2026-11-20' where NUMERO_NOTA = '78'");

    EXPECT_EQ(imprime("TfrmPreviaLivroEntrada", 30), "");
    EXPECT_EQ(imprime("TfrmRelatNF_Entrada", 30), "");
    ASSERT_EQ(mostrados.size(), 2u) << disse.last().toStdString();
    EXPECT_THAT(folhas(1)[0], Contem("560,00|350,00|52,50|Totais lançamentos: 3"));
    EXPECT_EQ(imprime("TfrmLivroRegistroEntrada", 30), "77:1,78:1,900:1");
    for (const char *trecho :
         {"000.077|12/11/2026|11.444.777/0001-61|POSTO BOA VIAGEM|310,00|1.556|ICMS|1|300,00", "2.351|ICMS|3|",
          "Totais da pág.|560,00|", "560,00|350,00|52,50|0,00|200,00|Total Geral"})
        EXPECT_THAT(folhas(2)[0], Contem(trecho));
    EXPECT_EQ(imprime("TfrmLivroRegistroEntrada", 15), "77:2,78:1,900:2");
    relogio.moveTo(QDate(2026, 12, 11).startOfDay());
    EXPECT_EQ(imprime("TfrmLivroRegistroEntrada", 30), "77:1,78:1,900:1");
    EXPECT_THAT(disse.last(), Contem("Já foi gerado"));
    EXPECT_EQ(valorAqui("select count(*) || ' ' || max(DATA_LANCAMENTO) from LIVRO_REGISTRO_ENTRADA"), "2 2026-12-10")
        << "a book printed again keeps its day";
}

TEST_F(Fiscal, AnExitBookClosesItsDaysBeforeItsPagesAreLookedAt)
{
    novembro();
    const ModalScript semPagina;
    QString fechado;
    TDadosRelatorio::programa().mostra = [&](TfrmVisualizarRelatorio &) {
        fechado = valorAqui("select count(*) || max(NUM_PAGINA_FINAL) from LIVRO_REGISTRO_SAIDA");
    };
    dialogo("TfrmLivroRegistroSaida")->BtGravar.click();
    EXPECT_EQ(fechado, "11") << "its bills can't be changed any more, and the next one goes on from page 1";
}

TEST_F(Fiscal, AnInvoiceTypedWhileTheEntryBookIsLookedAtIsNotInIt)
{
    novembro();
    TDadosRelatorio::programa().mostra = [&](TfrmVisualizarRelatorio &) {
        TfrmLancamentoNotasEntrada colega;
        novaNota(colega, 79);
        incluiItens(colega, {{"DIESEL", "10", "5"}});
        EXPECT_TRUE(colega.BtGravarClick()) << disse.last().toStdString();
    };
    dialogo("TfrmLivroRegistroEntrada")->BtGravar.click();
    EXPECT_EQ(valorAqui("select list(NUMERO_NOTA) from NF_ENTRADA where COD_LIVRO_REGISTRO is null"), "79");
}
