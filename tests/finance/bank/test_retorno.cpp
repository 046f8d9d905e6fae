#include "cobranca.h"
#include "finance/bank/ProcessaRetorno.h"
#include "retorno.h"
#include "ui/files.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

struct Retornos : Cobranca
{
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
        convenio({{"COD_BANCO", 1}, {"CARTEIRA", "17"}, {"NUMERO_CONVENIO", numero},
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
        EXPECT_EQ(disse.last(), "Finalizado com Sucesso");
        EXPECT_EQ(le(QString("select DATA_PAGAMENTO, VALOR_PAGO, JUROS, MULTA, VALOR_TARIFA, COD_FORMA_PAGAMENTO, "
                             "COD_LOCAL_PAGAMENTO from DUPLICATA where COD_DUPLICATA = %1").arg(numero)),
                  "2024-02-09|1012|12|0|2,5|0|0");
        EXPECT_THAT(impresso(), testing::AllOf(HasSubstr("com Sucesso"), HasSubstr("1.012,00")));
    }
    EXPECT_THAT(arquivosEm(retornos),
                ElementsAre("RET0001 Processado em 20-01-2024 (2).prc", "RET0001 Processado em 20-01-2024 (3).prc",
                            "RET0001 Processado em 20-01-2024.prc"));
    EXPECT_EQ(le("select first 1 M.PESSOA_RESPONSAVEL, I.OBS, I.DATA_CAD, I.BLOQUEADO from DUPLICATA_MOVIMENTACAO M, "
                 "DUPLICATA_MOVIMENTACAO_ITEM I"), "1-COOPERATIVA|ARQUIVO RETORNO  RET0001.RET|2024-02-09|T");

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
    for (const int numero : {1, 2, 3, 4, 6, 7}) duplicata(numero, {{"NOME_CLIENTE", numero}});
    duplicata(5, {{"CANCELADO", "T"}});
    const QList<TituloDoRetorno> titulos{{1, 1000}, {2, 1000, "05"}, {3, 1000},
                                         {.numero = 4, .pago = 999, .valor = 1000}, {5, 1000}, {6, 0, "02"},
                                         {.numero = 7, .pago = 1000, .dia = {}}, {8, 1000}, {1, 1000}};
    chega("a.ret", titulos);
    EXPECT_THAT(processa(), ElementsAre("1:  Liquidado Anteriormente", "5:  Duplicata está Cancelada",
                                        "6: 02 - Confirmação Entrada Título", "7:  Liquidação sem Data de Pagamento",
                                        "8:  Não Encontrada no Sistema. Movimentação: 06 - Liquidação Normal"));
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("Finalizado com 6 ocorr"));
    EXPECT_THAT(impresso(0), HasSubstr("Valor Pago Menor que o Valor a Pagar"));
    const QString custodia = "1|Liquidação Normal|4; 1|Liquidação Normal|1; 2|Liquidação Sem Registro|2; "
                             "3|Liquidação Normal|3";
    EXPECT_EQ(movimentos(), custodia);

    chega("a.ret", titulos);
    EXPECT_EQ(processa().filter("Liquidado Anteriormente").size(), 5);
    EXPECT_EQ(pagas(), "1|1; 2|1; 3|1; 4|1");
    EXPECT_EQ(movimentos(), custodia);
}

TEST_F(Retornos, WhoTakesTheAgreementsDiscountPaysEnough)
{
    for (const int numero : {1, 2}) duplicata(numero);
    chega("a.ret", {{.numero = 1, .pago = 985, .desconto = 15}, {.numero = 2, .pago = 985, .valor = 1000}});
    EXPECT_THAT(processa(), ElementsAre());
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("Finalizado com 1 ocorr")); // the second still owes 15
    const std::string resumo = impresso();
    EXPECT_LT(resumo.find("Menor que o Valor"), resumo.find("00000000002"));
    EXPECT_LT(resumo.find("00000000002"), resumo.find("com Sucesso"));
    EXPECT_LT(resumo.find("com Sucesso"), resumo.find("00000000001"));
}

TEST_F(Retornos, TheDiscountThatTheBankGrantedIsNotOwedAnyMore)
{
    duplicata(1);
    duplicata(2, {{"DESCONTO", 100}});
    chega("a.ret", {{.numero = 1, .pago = 985, .desconto = 15}, {.numero = 2, .pago = 885, .desconto = 15}});
    processa();
    EXPECT_EQ(le("select " + Duplicatas::sqlValorAPagar + ", VALOR_PAGO, DESCONTO from DUPLICATA order by VALOR_PAGO"),
              "885|885|115; 985|985|15");
}

TEST_F(Retornos, WhatTheInvoiceAlreadyHasOfTheBanksDiscountOrInterestIsNotCountedAgain)
{
    const struct
    {
        const char *combinado; // after the slip of 1.000,00 went to the bank
        int pago, desconto, juros;
        const char *fica; // discount, interest, and what was owed in the end
    } casos[] = {{"DESCONTO = 100", 900, 100, 0, "100|0|900"},        // the bank was told of it
                 {"DESCONTO = 100", 912, 100, 12, "100|12|912"},      // and he paid late
                 {"DESCONTO = 100", 850, 100, 0, "100|0|900"},        // or too little
                 {"DESCONTO = 100", 985, 15, 0, "115|0|885"},         // not told: it granted the agreement's own
                 {"DESCONTO = 100", 885, 15, 0, "115|0|885"},         // told as a rebate, which is no discount to it
                 {"DESCONTO = 10", 975, 15, 0, "25|0|975"},           // however small
                 {"OUTROS_ACESCIMOS = 20", 1027, 0, 27, "0|7|1027"},  // for a later due date
                 {"JUROS = 15, MULTA = 5", 1020, 0, 20, "0|20|1020"},
                 {"JUROS = 46", 1027, 0, 27, "0|46|1046"},            // the bank reckons less for the delay
                 {"VALOR = 1100", 1012, 0, 12, "0|12|1112"},          // another bill, unknown to the bank
                 {"VALOR = 1010", 1012, 0, 12, "0|12|1022"},          // however small
                 {"VALOR = 1100", 1100, 0, 100, "0|0|1100"}};         // or charged by it as an addition
    QList<TituloDoRetorno> titulos;
    QStringList fica;
    for (const auto &caso : casos) {
        const int numero = int(titulos.size()) + 1;
        duplicata(numero);
        remete({{numero, 1}});
        banco.execute(QString("update DUPLICATA set %1 where COD_DUPLICATA = %2").arg(caso.combinado).arg(numero));
        titulos << TituloDoRetorno{.numero = numero, .pago = caso.pago, .juros = caso.juros, .desconto = caso.desconto,
                                   .valor = 1000};
        fica << caso.fica;
    }
    chega("a.ret", titulos);
    EXPECT_THAT(processa(), ElementsAre());
    EXPECT_EQ(le("select DESCONTO, JUROS, " + Duplicatas::sqlValorAPagar + " from DUPLICATA order by COD_DUPLICATA"),
              fica.join("; "));
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("Finalizado com 5 ocorr")); // more, or less than was owed
}

TEST_F(Retornos, WhatAColleagueHasJustChangedWaitsForTheNextRun)
{
    duplicata(1, {{"DESCONTO", 15}});
    EXPECT_FALSE(Duplicatas::Baixa({1, 1}, 1000, {{"VALOR_PAGO", 1000}})) << "as it was read before the discount";
    EXPECT_TRUE(Duplicatas::Baixa({1, 1}, 985, {{"VALOR_PAGO", 1000}}));
}

TEST_F(Retornos, WhoPaysTheSlipFromBeforeADiscountIsOwedTheRest)
{
    for (const int numero : {1, 2}) duplicata(numero);
    remete({{1, 1}, {2, 1}});
    banco.execute("update DUPLICATA set DESCONTO = 100 where COD_DUPLICATA = 1");
    chega("a.ret", {{1, 1000}, {.numero = 2, .pago = 1012, .juros = 12}});
    EXPECT_THAT(processa(), ElementsAre());
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("Finalizado com 1 ocorr"));
    EXPECT_THAT(impresso(), HasSubstr("Pago Maior que o Valor a Pagar"));
}

TEST_F(Retornos, OldNewsUnderAnotherNameUndoesNoReversalAndRepeatsNoMovement)
{
    doBancoDoBrasil();
    duplicata(1);
    const QList<TituloDoRetorno> titulos{{1, 0, "02"}, {1, 1000}, {2, 1000}};
    chega("a.ret", titulos);
    processa();
    banco.execute("update DUPLICATA set DATA_PAGAMENTO = null"); // the cheque came back
    duplicata(2);
    chega("copia.ret", titulos);
    EXPECT_THAT(processa(), ElementsAre("1:  Liquidado Anteriormente e Estornado",
                                        "1:  Processado Anteriormente: 02-Confirmação de Entrada de Título"));
    EXPECT_EQ(pagas(), "2|1");
    EXPECT_EQ(le("select count(*) from DUPLICATA_MOVIMENTACAO_ITEM"), "3");

    chega("b.ret", {{.numero = 1, .pago = 1000, .dia = {2024, 2, 15}}});
    EXPECT_THAT(processa(), ElementsAre());
    EXPECT_EQ(pagas(), "1|1; 2|1");
}

TEST_F(Retornos, AFilesListsAreKeptBeforeTheNextOneIsBegun)
{
    duplicata(1);
    duplicata(2);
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
    duplicata(1);
    duplicata(2);
    chega("a.ret", {{.numero = 1, .codigo = "02", .tarifa = Money::fromCents(235)}, {2, 0, "77", "NF 8"}});
    chega("b.ret", {{1, 1000}}, {{"CONTA", "11111"}});
    chega("c.ret", {{1, 1000}}, {{"NUMERO_CONVENIO", "7654321"}});
    const QStringList erros = processa();
    EXPECT_EQ(erros.filter("não correspondem").size(), 1);
    EXPECT_EQ(erros.filter("O arquivo é do convênio 7654321").size(), 1);
    EXPECT_THAT(impresso(0), testing::AllOf(HasSubstr("2,35"), HasSubstr("NF 8"))); // what the entry costs
    EXPECT_THAT(impresso(), testing::Not(HasSubstr("Valor Pago"))); // no headings over nothing
    EXPECT_EQ(pagas(), "");
    EXPECT_EQ(movimentos(), "1|02-Confirmação de Entrada de Título|1; 2|77-Ocorrência desconhecida|2");
}

TEST_F(Retornos, ARefusedTitleAndMoneyThatSettlesNothingAreNoSuccess)
{
    for (const int numero : {1, 2, 3, 4}) duplicata(numero);
    chega("a.ret", {{3, 1000, "15"}});
    EXPECT_THAT(processa(), ElementsAre("3:  Recebida, mas Continua em Aberto: 15 - Liquidação em Cartório"));

    doBancoDoBrasil();
    banco.execute("update DUPLICATA set DATA_PAGAMENTO = date '2024-02-05' where COD_DUPLICATA = 4");
    chega("a.ret", {{1, 0, "02"}, {2, 0, "03"}, {3, 1000, "15"}, {4, 700, "15"}});
    EXPECT_THAT(processa(), ElementsAre());
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("Finalizado com 3 ocorr"));
    const std::string resumo = impresso();
    EXPECT_THAT(resumo, testing::AllOf(HasSubstr("Continua em Aberto: 15-Liquida"), HasSubstr("1.000,00"),
                                       HasSubstr("Duplicata já Paga: 15-Liquida"), HasSubstr("700,00")));
    EXPECT_LT(resumo.find("03-Comando recusado"), resumo.find("02-Confirma")); // of which there may be pages
    EXPECT_EQ(pagas(), "4|1");
}

TEST_F(Retornos, ATitleThatTheBankGivesUpAndAChequeThatCameBackAreNoSuccess)
{
    doBancoDoBrasil();
    for (const int numero : {1, 2, 3, 4}) duplicata(numero);
    remete({{1, 1}, {2, 1}, {3, 1}});
    banco.execute("update DUPLICATA set DATA_PAGAMENTO = date '2024-02-05', VALOR_PAGO = 1000 "
                  "where COD_DUPLICATA in (2, 3)");
    // The second was paid here, and the fourth taken back: their titles were to go.
    chega("a.ret", {{1, 0, "09"}, {2, 0, "09"}, {3, 1000, "44"}, {4, 0, "09"}});
    EXPECT_THAT(processa(), ElementsAre());
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("Finalizado com 2 ocorr"));
    EXPECT_THAT(impresso(), testing::Not(HasSubstr("já Paga")));
}

TEST_F(Retornos, APaidInvoiceOnItsWayToTheNotaryIsNoSuccess)
{
    for (const int numero : {1, 2, 3}) duplicata(numero);
    banco.execute("update DUPLICATA set DATA_PAGAMENTO = date '2024-02-05' where COD_DUPLICATA = 1");
    banco.execute("update DUPLICATA set CANCELADO = 'T' where COD_DUPLICATA = 2");
    const QList<TituloDoRetorno> titulos{{1, 0, "23"}, {2, 0, "23"}, {3, 0, "23"}};
    chega("a.ret", titulos);
    EXPECT_THAT(processa(), ElementsAre("1:  Liquidado Anteriormente: 23 - Encaminhado a Protesto",
                                        "2:  Duplicata está Cancelada: 23 - Encaminhado a Protesto",
                                        "3: 23 - Encaminhado a Protesto"));

    doBancoDoBrasil();
    chega("b.ret", titulos);
    EXPECT_THAT(processa(),
                ElementsAre("2:  Duplicata está Cancelada: 23-Indicação de encaminhamento a cartório"));
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("Finalizado com 2 ocorr"));
    EXPECT_THAT(recolheImpressos(), HasSubstr("Duplicata já Paga: 23-Indica"));
}

TEST_F(Retornos, ADeletedInvoicesPaymentIsNotThatOfTheNextWithItsNumber)
{
    duplicata(7, {{"VALOR", 90}, {"COD_CLIENTE", "BETA"}});
    chega("a.ret", {{.numero = 7, .pago = 500, .seuNumero = "71"}});
    EXPECT_THAT(processa(), ElementsAre("7:  Duplicata de Outro Valor, não Enviada por este Convênio"));
    EXPECT_EQ(pagas(), "");
}

TEST_F(Retornos, ABadFileSettlesNothingAndDoesNotStopTheOthers)
{
    for (const int numero : {1, 2, 3, 4, 5}) duplicata(numero);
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
                        "0: Arquivo b.ret não processado: O padrão de retorno do convênio não lê os "
                        "arquivos do banco 1",
                        "0: Arquivo c.ret não processado: O arquivo de retorno está incompleto: "
                        "falta o registro final.",
                        "0: Arquivo d.ret não processado: Falha ao gravar os dados da baixa no banco de dados: "
                        "a duplicata 4 está em uso"));
    }
    EXPECT_THAT(impresso(), HasSubstr("falta o registro final"));
    EXPECT_EQ(pagas(), "5|1");

    // The first one belongs to an agreement with the same folder.
    insere("CONVENIO_COBRANCA", {{"COD_CONVENIO", 0}, {"DESCRICAO", "OUTRO"}, {"COD_CEDENTE", "124"},
                                 {"LOCAL_ARQ_RETORNO", "retornos\\"}, {"PADRAO_ARQUIVO_RETORNO", "Retorno CNAB 400"}});
    mostrados.clear();
    processa();
    EXPECT_EQ(pagas(), "1|1; 3|1; 4|1; 5|1");
    EXPECT_THAT(recolheImpressos(), testing::Not(HasSubstr("d.ret")));
    EXPECT_THAT(QDir(retornos).entryList({"*.ret"}), ElementsAre("b.ret", "c.ret"));
    processa();
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("Finalizado com 2 ocorr")) << "not two for each agreement";
}

TEST_F(Retornos, AnAgreementWithAnotherBanksStandardIsToldSo)
{
    convenio({{"COD_BANCO", 1}});
    chega("a.ret", {{1, 1000}}, {{"PADRAO_ARQUIVO_RETORNO", "Banco Brasil CNAB 400"}});
    EXPECT_THAT(processa(), ElementsAre("0: Arquivo a.ret não processado: O padrão de retorno do convênio não lê os "
                                        "arquivos do banco 1"));
}

TEST_F(Retornos, TheSameNumberInTwoBranchesNeverSettlesTheWrongOne)
{
    for (const int numero : {1, 2, 3, 4}) duplicata(numero);
    for (const int numero : {1, 2, 3}) duplicata(numero, {{"COD_FILIAL", 2}});
    remete({{2, 2}});
    chega("a.ret", {{1, 1000, "06", "12"}, {2, 1000}, {3, 1000}, {4, 1000, "06", "42"}});
    EXPECT_THAT(processa(), ElementsAre("3:  Existe em mais de uma Filial. Movimentação: 06 - Liquidação Normal",
                                        "4:  Não Encontrada no Sistema. Movimentação: 06 - Liquidação Normal"));
    EXPECT_EQ(pagas(), "1|2; 2|2");
}

TEST_F(Retornos, ATitleOfAFormerProgramIsFoundByNumberAndAmount)
{
    for (const int numero : {7, 8}) duplicata(numero);
    remete({{7, 1}, {8, 1}});
    chega("a.ret", {{7, 1000, "06", "701"}, {8, 900, "06", "801"}});
    EXPECT_THAT(processa(), ElementsAre("8:  Não Encontrada no Sistema. Movimentação: 06 - Liquidação Normal"));
    EXPECT_EQ(pagas(), "7|1");
}

TEST_F(Retornos, ARenumberedInvoicesPaymentIsNotTheOtherBranchs)
{
    doBancoDoBrasil();
    duplicata(7);
    duplicata(7, {{"COD_FILIAL", 2}, {"VALOR", 800}});
    remete({{7, 1}});
    Duplicatas::Renumera({7, 1}, 700);
    chega("a.ret", {{7, 1000}});
    EXPECT_THAT(processa(), ElementsAre("7:  Duplicata de Outro Valor, não Enviada por este Convênio"));
    EXPECT_EQ(pagas(), "");
}

TEST_F(Retornos, TheWalletsOfOnePayeeShareTheirNumbersAndTheirFiles)
{
    doBancoDoBrasil();
    QVariantMap descontada = LeConvenio(1);
    descontada.removeIf([](const auto &coluna) { return coluna.value().isNull(); });
    // Its numbers are typed with zeros before them, and one is left out.
    insere("CONVENIO_COBRANCA", descontada, {{"COD_CONVENIO", 2}, {"TIPO_CARTEIRA", "D"}, {"LOCAL_ARQ_RETORNO", ""},
                                             {"AGENCIA", "03069"}, {"NUMERO_CONVENIO", "01234567"},
                                             {"COD_CEDENTE", {}}});
    duplicata(7);
    duplicata(7, {{"COD_FILIAL", 2}});
    remete({{7, 2}}, 2);
    convenio({{"NUM_ULTIMA_REMESSA", 1}});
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
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("quem numera e emite os boletos é o banco"));
    EXPECT_EQ(le("select count(*) from DUPLICATA where COD_BARRA <> '' or NOSSO_NUMERO <> ''"), "0");
    chega("a.ret", {{1, 0, "02", "2"}, {1, 1000, "06", "2"}, {3, 1000, "06", "3"}});
    EXPECT_THAT(processa(), ElementsAre("1:  Numerada pelo Banco, veja o Seu Nº: 02-Confirmação de Entrada de Título",
                                        "1:  Numerada pelo Banco, veja o Seu Nº: 06-Liquidação Normal"));
    EXPECT_EQ(pagas(), "3|1");
    EXPECT_EQ(le("select COD_DUPLICATA from DUPLICATA_MOVIMENTACAO_ITEM where OBS starting 'ARQUIVO RETORNO'"), "3");
}

TEST_F(Retornos, AColleaguesNewCustodyHoldsUpNoFile)
{
    // Received by hand, and reversed.
    duplicata(1, {{"COD_USUARIO_RECEBIMENTO", dados.qrUsuario.value("COD_USUARIO")}});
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
    duplicata(1);
    duplicata(2);
    chega("a.ret", {{1, 1000}, {2, 1000}});
    int passos = 0;
    const auto linhas = Retorno::Le(LeConvenio(1), retornos + "a.ret");
    EXPECT_FALSE(Retorno::Processa(LeConvenio(1), "a.ret", linhas, [&passos] { return ++passos < 2; }));
    EXPECT_EQ(pagas() + movimentos(), "");
}

} // namespace
