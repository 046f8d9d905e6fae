#include "cobranca.h"
#include "finance/bank/ProcessaRetorno.h"
#include "retorno.h"
#include "ui/files.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

struct Retornos : Cobranca
{
    // At the bank, under agreement 1.
    void enviada(int numero, const QVariantMap &colunas = {})
    {
        QVariantMap todas{{"ENVIADA_PARA_BANCO", "T"}, {"COD_CONVENIO_COBRANCA", 1}};
        todas.insert(colunas);
        duplicata(numero, todas);
    }
    void chega(const QString &nome, const QList<TituloDoRetorno> &titulos, const QVariantMap &deOutro = {})
    {
        QVariantMap dono = LeConvenio(1);
        dono.insert(deOutro);
        Paths::writeWhole(retornos + nome, ArquivoDeRetorno(dono, titulos));
    }
    // "7: what went wrong", as the error list has them
    QStringList processa()
    {
        TfrmProcessaRetorno form;
        form.BtGravar.click();
        QStringList erros;
        for (bool mais = form.cdsErros.first(); mais; mais = form.cdsErros.next())
            erros << QString::number(form.cdsErros.integer("Nosso_numero")) + ": " + form.cdsErros.string("Comentario");
        erros.sort();
        return erros;
    }
    QString pagas()
    {
        return le("select COD_DUPLICATA, COD_FILIAL from DUPLICATA where DATA_PAGAMENTO is not null order by 1, 2");
    }
    QString movimentos()
    {
        return le("select M.COD_DUPLICATA_MOVIMENTACAO, M.OBS, I.COD_DUPLICATA from DUPLICATA_MOVIMENTACAO M join "
                  "DUPLICATA_MOVIMENTACAO_ITEM I using (COD_DUPLICATA_MOVIMENTACAO) order by I.COD_MOVIMENTACAO_ITEM");
    }
    void doBancoDoBrasil(const char *numero = "1234567")
    {
        convenio({{"COD_BANCO", 1},
                  {"CARTEIRA", "17"},
                  {"NUMERO_CONVENIO", numero},
                  {"PADRAO_ARQUIVO_REMESSA", "Banco Brasil CNAB 400"},
                  {"PADRAO_ARQUIVO_RETORNO", "Banco Brasil CNAB 400"}});
    }
};

TEST_F(Retornos, BothStandardsSettleWhatWasSent)
{
    int numero = 12344;
    for (const char *convenioNoBrasil : {"", "1234567", "123456"}) {
        SCOPED_TRACE(convenioNoBrasil);
        if (*convenioNoBrasil) doBancoDoBrasil(convenioNoBrasil);
        duplicata(++numero);
        remete({{numero, 1}});
        chega("RET0001.RET", {{.numero = numero, .pago = 1012, .juros = 12, .tarifa = Money::fromCents(250)}});
        EXPECT_THAT(processa(), ElementsAre());
        EXPECT_EQ(disse.last(), "Finalizado com sucesso");
        EXPECT_EQ(le(QString("select DATA_PAGAMENTO, VALOR_PAGO, JUROS, MULTA, VALOR_TARIFA, COD_FORMA_PAGAMENTO, "
                             "COD_LOCAL_PAGAMENTO from DUPLICATA where COD_DUPLICATA = %1")
                         .arg(numero)),
                  "2024-02-09|1012|12|0|2,5|0|0");
        EXPECT_THAT(impresso(), testing::AllOf(HasSubstr("com sucesso"), HasSubstr("1.012,00")));
    }
    EXPECT_THAT(arquivosEm(retornos),
                ElementsAre("RET0001 Processado em 20-01-2024 (2).prc", "RET0001 Processado em 20-01-2024 (3).prc",
                            "RET0001 Processado em 20-01-2024.prc"));
    EXPECT_EQ(le("select first 1 M.PESSOA_RESPONSAVEL, I.OBS, I.DATA_CAD, I.BLOQUEADO from DUPLICATA_MOVIMENTACAO M, "
                 "DUPLICATA_MOVIMENTACAO_ITEM I"),
              "1-COOPERATIVA|ARQUIVO RETORNO RET0001.RET|2024-02-09|T");

    FileDialog::Script escolha;
    escolha.answer(PastaRetornos + "Resumo do Processamento 20-01-2024  12-00-00.xml");
    TfrmProcessaRetorno().btnImprimir.click();
    EXPECT_THAT(impresso(), testing::AllOf(HasSubstr("Reimpress"), HasSubstr("00000012345")));
}

TEST_F(Retornos, NobodyDeletesTheRowsThatTheyName)
{
    for (const auto &[tela, chave] : {std::pair{"TfrmCadLocalPagamento", "COD_LOCAL_PAGAMENTO"},
                                      {"TfrmCadFormaPagamento", "COD_FORMA_PAGAMENTO"},
                                      {"TfrmCadTipoMovimentacaoDuplicata", "COD_TIPO_MOVIMEN_DUPL"}}) {
        const auto cadastro = abre(tela);
        for (const int codigo : {0, 1}) {
            ASSERT_TRUE(cadastro->Localiza(chave, codigo));
            sim();
            EXPECT_EQ(cadastro->BtExcluirClick(), codigo == 1) << tela << disse.last().toStdString();
            disse.clear();
        }
    }
}

TEST_F(Retornos, EachLineHasItsOutcomeAndASecondTimeSettlesNothing)
{
    for (const int numero : {1, 2, 3, 4, 6, 7}) enviada(numero, {{"NOME_CLIENTE", numero}});
    enviada(5, {{"CANCELADO", "T"}});
    const QList<TituloDoRetorno> titulos{{1, 1000},
                                         {2, 1000, "05"},
                                         {3, 1000},
                                         {.numero = 4, .pago = 999, .valor = 1000},
                                         {5, 1000},
                                         {6, 0, "02"},
                                         {.numero = 7, .pago = 1000, .dia = {}},
                                         {8, 1000},
                                         {1, 1000}};
    chega("a.ret", titulos);
    EXPECT_THAT(processa(), ElementsAre("1:  Liquidada anteriormente", "5:  Duplicata cancelada",
                                        "6: 02 - Confirmação Entrada Título", "7:  Liquidação sem data de pagamento",
                                        "8:  Não encontrada no sistema. Movimentação: 06 - Liquidação Normal"));
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("Finalizado com 5 ocorr"));
    EXPECT_THAT(impresso(0), HasSubstr("Valor pago menor que o valor a pagar"));
    const QString custodia = "1|Liquidação Normal|4; 1|Liquidação Normal|1; 2|Liquidação Sem Registro|2; "
                             "3|Liquidação Normal|3";
    EXPECT_EQ(movimentos(), custodia);

    chega("a.ret", titulos);
    EXPECT_EQ(processa().filter("Liquidada anteriormente").size(), 5);
    EXPECT_EQ(pagas(), "1|1; 2|1; 3|1; 4|1");
    EXPECT_EQ(movimentos(), custodia);
}

TEST_F(Retornos, TheDiscountThatTheBankGrantedIsNotOwedAnyMore)
{
    enviada(1);
    enviada(2, {{"DESCONTO", 100}});
    chega("a.ret", {{.numero = 1, .pago = 985, .desconto = 15}, {.numero = 2, .pago = 885, .desconto = 15}});
    processa();
    EXPECT_EQ(le("select " + Duplicatas::sqlValorAPagar + ", VALOR_PAGO, DESCONTO from DUPLICATA order by VALOR_PAGO"),
              "885|885|115; 985|985|15");
}

TEST_F(Retornos, WhatAColleagueHasJustChangedWaitsForTheNextRun)
{
    duplicata(1, {{"DESCONTO", 15}});
    EXPECT_FALSE(Duplicatas::Baixa({1, 1}, 1000, {{"VALOR_PAGO", 1000}})) << "as it was read before the discount";
    EXPECT_TRUE(Duplicatas::Baixa({1, 1}, 985, {{"VALOR_PAGO", 1000}}));
}

TEST_F(Retornos, AFilesListsAreKeptBeforeTheNextOneIsBegun)
{
    enviada(1);
    enviada(2);
    chega("a.ret", {{1, 1000}, {99, 50}});
    chega("b.ret", {{2, 1000}});
    QStringList guardadas; // what a run would leave that is killed at its last commit
    const QObject ouvinte;
    QObject::connect(&dados.transacao, &Transaction::aboutToCommit, &ouvinte,
                     [&guardadas] { guardadas = arquivosEm(PastaRetornos); });
    processa();
    EXPECT_THAT(guardadas, ElementsAre("Erro retorno 20-01-2024  12-00-00.xml",
                                       "Resumo do Processamento 20-01-2024  12-00-00.xml"));
    ASSERT_EQ(arquivosEm(PastaRetornos), guardadas);
    EXPECT_TRUE(contentOf(PastaRetornos + guardadas.last()).contains("b.ret"));
}

TEST_F(Retornos, TheBancoDoBrasilsOtherNewsBecomeMovements)
{
    doBancoDoBrasil();
    enviada(1);
    enviada(2);
    chega("a.ret", {{1, 0, "02"}, {2, 0, "77", "NF 8"}});
    chega("b.ret", {{1, 1000}}, {{"CONTA", "11111"}});
    chega("c.ret", {{1, 1000}}, {{"NUMERO_CONVENIO", "7654321"}});
    const QStringList erros = processa();
    EXPECT_EQ(erros.filter("não correspondem").size(), 1);
    EXPECT_EQ(erros.filter("O arquivo é do convênio 7654321").size(), 1);
    EXPECT_THAT(impresso(0), HasSubstr("NF 8"));
    EXPECT_THAT(impresso(), testing::Not(HasSubstr("Valor Pago"))); // no headings over nothing
    EXPECT_EQ(pagas(), "");
    EXPECT_EQ(movimentos(), "1|02-Confirmação de Entrada de Título|1; 2|77-Ocorrência desconhecida|2");
}

TEST_F(Retornos, ARefusedTitleAndMoneyThatSettlesNothingAreNoSuccess)
{
    for (const int numero : {1, 2, 3}) enviada(numero);
    chega("a.ret", {{3, 1000, "15"}});
    EXPECT_THAT(processa(), ElementsAre("3: 15 - Liquidação em Cartório"));

    doBancoDoBrasil();
    chega("a.ret", {{1, 0, "02"}, {2, 0, "03"}, {3, 1000, "15"}});
    EXPECT_THAT(processa(), ElementsAre("2: 03-Comando recusado", "3: 15-Liquidação em Cartório"));
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("Finalizado com 2 ocorr"));
    EXPECT_THAT(impresso(), HasSubstr("1.000,00"));
    EXPECT_EQ(pagas(), "");
    EXPECT_EQ(le("select count(*) from DUPLICATA_MOVIMENTACAO_ITEM"), "3");
}

TEST_F(Retornos, ADeletedInvoicesPaymentIsNotThatOfTheNextWithItsNumber)
{
    duplicata(7, {{"VALOR", 90}, {"COD_CLIENTE", "BETA"}});
    chega("a.ret", {{.numero = 7, .pago = 500, .seuNumero = "71"}});
    EXPECT_THAT(processa(), ElementsAre("7:  Não encontrada no sistema. Movimentação: 06 - Liquidação Normal"));
    EXPECT_EQ(pagas(), "");
}

TEST_F(Retornos, ABadFileSettlesNothingAndDoesNotStopTheOthers)
{
    for (const int numero : {1, 2, 3, 4, 5}) enviada(numero);
    chega("a.ret", {{1, 1000}}, {{"COD_CEDENTE", "124"}});
    chega("b.ret", {{1, 1000}}, {{"PADRAO_ARQUIVO_RETORNO", "Banco Brasil CNAB 400"}});
    Paths::writeWhole(retornos + "c.ret", ArquivoDeRetorno(LeConvenio(1), {{1, 1000}, {2, 1000}}).chopped(500));
    chega("d.ret", {{3, 1000}, {4, 1000}});
    chega("e.ret", {{5, 1000}});
    {
        TransactionGuard colega(banco.connection);
        banco.execute("update DUPLICATA set OBS = 'x' where COD_DUPLICATA = 4");
        EXPECT_THAT(
            processa(),
            ElementsAre("0: Arquivo a.ret não processado: O arquivo é do código de cedente 124, e o convênio tem o 123",
                        "0: Arquivo b.ret não processado: O arquivo de retorno é de outro banco que o do cedente",
                        "0: Arquivo c.ret não processado: O arquivo de retorno está incompleto: "
                        "falta o registro final.",
                        "0: Arquivo d.ret não processado: Falha ao gravar os dados da baixa no banco de dados: "
                        "a duplicata 4 está em uso"));
    }
    EXPECT_THAT(impresso(), HasSubstr("falta o registro final"));
    EXPECT_EQ(pagas(), "5|1");

    // The first one belongs to an agreement with the same folder.
    insere("CONVENIO_COBRANCA", {{"COD_CONVENIO", 0},
                                 {"DESCRICAO", "OUTRO"},
                                 {"COD_CEDENTE", "124"},
                                 {"LOCAL_ARQ_RETORNO", "retornos\\"},
                                 {"PADRAO_ARQUIVO_RETORNO", "Retorno CNAB 400"}});
    banco.execute("update DUPLICATA set COD_CONVENIO_COBRANCA = 0 where COD_DUPLICATA = 1");
    mostrados.clear();
    processa();
    EXPECT_EQ(pagas(), "1|1; 3|1; 4|1; 5|1");
    EXPECT_THAT(recolheImpressos(), testing::Not(HasSubstr("d.ret")));
    EXPECT_THAT(QDir(retornos).entryList({"*.ret"}), ElementsAre("b.ret", "c.ret"));
    processa();
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("Finalizado com 2 ocorr")) << "not two for each agreement";
}

TEST_F(Retornos, TheSameNumberInTwoBranchesNeverSettlesTheWrongOne)
{
    for (const int numero : {1, 3}) enviada(numero);
    for (const int numero : {2, 4}) duplicata(numero);
    for (const int numero : {1, 2, 3}) enviada(numero, {{"COD_FILIAL", 2}});
    chega("a.ret", {{1, 1000, "06", "12"}, {2, 1000}, {3, 1000}, {4, 1000, "06", "42"}});
    EXPECT_THAT(processa(), ElementsAre("3:  Existe em mais de uma filial. Movimentação: 06 - Liquidação Normal",
                                        "4:  Não encontrada no sistema. Movimentação: 06 - Liquidação Normal"));
    EXPECT_EQ(pagas(), "1|2; 2|2");
}

TEST_F(Retornos, ARenumberedInvoicesPaymentIsNotTheOtherBranchs)
{
    doBancoDoBrasil();
    duplicata(7);
    duplicata(7, {{"COD_FILIAL", 2}, {"VALOR", 800}});
    remete({{7, 1}});
    Duplicatas::Renumera({7, 1}, 700);
    chega("a.ret", {{7, 1000}});
    EXPECT_THAT(processa(), ElementsAre("7:  Não encontrada no sistema. Movimentação: 06 - 06-Liquidação Normal"));
    EXPECT_EQ(pagas(), "");
}

TEST_F(Retornos, TheWalletsOfOnePayeeShareTheirNumbersAndTheirFiles)
{
    doBancoDoBrasil();
    QVariantMap descontada = LeConvenio(1);
    descontada.removeIf([](const auto &coluna) { return coluna.value().isNull(); });
    insere("CONVENIO_COBRANCA", descontada, {{"COD_CONVENIO", 2}, {"TIPO_CARTEIRA", "D"}, {"LOCAL_ARQ_RETORNO", ""}});
    duplicata(7);
    duplicata(7, {{"COD_FILIAL", 2}});
    remete({{7, 2}}, 2);
    remete({{7, 1}});
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("título de outra filial"));
    chega("a.ret", {{7, 1000}});
    EXPECT_THAT(processa(), ElementsAre());
    EXPECT_EQ(pagas(), "7|2");
}

TEST_F(Retornos, ANumberThatTheBankGaveIsNoInvoices)
{
    doBancoDoBrasil();
    convenio({{"CARTEIRA", "11"}});
    for (const int numero : {1, 2, 3}) duplicata(numero);
    remete({{2, 1}, {1, 1}, {3, 1}}); // the bank numbers them as they come
    EXPECT_EQ(le("select count(*) from DUPLICATA where COD_BARRA <> '' or NOSSO_NUMERO <> ''"), "0");
    chega("a.ret", {{1, 0, "02", "2"}, {1, 1000, "06", "2"}, {3, 1000, "06", "3"}});
    EXPECT_THAT(processa(), ElementsAre("1:  Numerada pelo banco, veja o Seu Nº: 02-Confirmação de Entrada de Título",
                                        "1:  Numerada pelo banco, veja o Seu Nº: 06-Liquidação Normal"));
    EXPECT_EQ(pagas(), "3|1");
    EXPECT_EQ(le("select COD_DUPLICATA from DUPLICATA_MOVIMENTACAO_ITEM where OBS starting 'ARQUIVO RETORNO'"), "3");
}

TEST_F(Retornos, AColleaguesNewCustodyHoldsUpNoFile)
{
    // Received by hand, and reversed.
    enviada(1, {{"COD_USUARIO_RECEBIMENTO", dados.qrUsuario.value("COD_USUARIO")}});
    chega("a.ret", {{1, 1000}});
    TransactionGuard colega(banco.connection);
    banco.execute("insert into DUPLICATA_MOVIMENTACAO (COD_DUPLICATA_MOVIMENTACAO, COD_FILIAL) values (1, 1)");
    banco.execute("insert into DUPLICATA_MOVIMENTACAO_ITEM (COD_MOVIMENTACAO_ITEM, COD_FILIAL) values (1, 1)");
    EXPECT_THAT(processa(), ElementsAre());
    colega.commit();
    EXPECT_EQ(movimentos(), "2|Liquidação Normal|1");
    EXPECT_EQ(le("select DATA_PAGAMENTO, COD_USUARIO_RECEBIMENTO from DUPLICATA"), "2024-02-09|");
}

TEST_F(Retornos, AFileThatIsStoppedSettlesNothing)
{
    enviada(1);
    enviada(2);
    chega("a.ret", {{1, 1000}, {2, 1000}});
    int passos = 0;
    const auto linhas = Retorno::Le(LeConvenio(1), retornos + "a.ret");
    EXPECT_FALSE(Retorno::Processa(LeConvenio(1), "a.ret", linhas, [&passos] { return ++passos < 2; }));
    EXPECT_EQ(pagas() + movimentos(), "");
}

} // namespace
