// What a bill of lading costs: whose table, promotions, other values, a total typed by hand.
#include "conhecimentos.h"

#include "pricing/Promocao.h"

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::Not;

struct FreteDoCTRC : Conhecimentos
{
    QString calcula() { return tela().btnCalcularClick() ? tela().edtTotalFrete.text() : disse.last(); }
};

TEST_F(FreteDoCTRC, GoesByTheTableOfWhoeverPays)
{
    preenche();
    EXPECT_EQ(calcula(), "260,10");
    digita(tela(), {{"TOMADOR_SERVICO", "DESTINARIO"}});
    EXPECT_EQ(calcula(), "289,00");
    EXPECT_EQ(tela().TbPrincipal.string("CIF_FOB"), "F");

    digitaParte(tela().edtCnpjConsignatario, cnpjBoaSerra);
    EXPECT_EQ(calcula(), "289,00");
    digita(tela(), {{"CONSIGNATARIO_FRETE", "P"}});
    EXPECT_EQ(calcula(), "260,10");

    digita(tela(), {{"FATURAR_PARA_REDESPACHO", "T"}});
    digitaParte(tela().edtCnpjClienteRedespacho, cnpjValeVerde);
    disse.clear();
    EXPECT_EQ(calcula(), "289,00");
    EXPECT_EQ(disse.texts().filter("Será usada a tabela").size(), 1);
}

// The window names the payer in three places; what was chosen last counts for all that follows from it.
TEST_F(FreteDoCTRC, ThePayerOfTheCTeIsTheOneWhoIsBilledAndTaxed)
{
    banco.execute("update CLIENTE set COD_TABELA = 1, INSCRICAO = iif(CNPJ = '90730003000173', 'ISENTO', INSCRICAO)");
    const std::pair<const char *, const char *> receb{"CONSIGNATARIO_FRETE", "A"}, cifFob{"CONSIGNATARIO_FRETE", "C"};
    const struct
    {
        QList<std::pair<QString, QVariant>> escolhas;
        const char *grava;
    } casos[] = {{{}, "REMETENTE 9072000200014801 C 12"},
                 {{{"TOMADOR_SERVICO", "DESTINARIO"}}, "DESTINARIO 9073000300017301 F 17"},
                 {{{"TOMADOR_SERVICO", "RECEBEDOR"}}, "RECEBEDOR 9074000400010701 F 12"},
                 {{receb}, "RECEBEDOR 9074000400010701 F 12"},
                 {{receb, {"TOMADOR_SERVICO", "DESTINARIO"}}, "DESTINARIO 9073000300017301 F 17"},
                 {{receb, cifFob, {"TOMADOR_SERVICO", "DESTINARIO"}}, "DESTINARIO 9073000300017301 F 17"},
                 {{receb, {"FATURAR_PARA_REDESPACHO", "T"}}, "EXPEDIDOR 9073000300017301 C 17"}};
    int numero = 0;
    for (const auto &caso : casos) {
        preenche(++numero);
        digitaParte(tela().edtCnpjConsignatario, cnpjBoaSerra);
        digita(tela(), caso.escolhas);
        if (tela().TbPrincipal.flag("FATURAR_PARA_REDESPACHO"))
            digitaParte(tela().edtCnpjClienteRedespacho, cnpjValeVerde);
        grava();
        EXPECT_THAT(linhas("select TOMADOR_SERVICO, COD_PAGADOR, CIF_FOB, ALIQUOTA from CTRC where CODIGO = "
                           + QString::number(numero)),
                    ElementsAre(caso.grava));
    }
}

TEST_F(FreteDoCTRC, OffersTheOtherPartysTableOnceAndSavesTheAnswer)
{
    banco.execute("update CLIENTE set PERMITE_USAR_OUTRA_TAB_CALCULO = 'T'");
    preenche();
    disse.answer(Yes);
    EXPECT_EQ(calcula(), "289,00");
    grava();
    EXPECT_THAT(disse.texts(), ElementsAre("Deseja utilizar a tabela do DESTINATÁRIO para o cálculo?"));
    tela().btnEditar2.click();
    digita(tela(), {{"PESO_CUBADO", 1000}});
    grava(); // with Enter alone
    EXPECT_EQ(doCtrc(1, "COD_TABELA"), "0") << "what was agreed on stays";
    tela().btnEditar2.click();
    digita(tela(), {{"TOMADOR_SERVICO", "DESTINARIO"}});
    grava();
    tela().btnEditar2.click();
    digita(tela(), {{"TOMADOR_SERVICO", "REMETENTE"}});
    grava();
    EXPECT_EQ(doCtrc(1, "COD_TABELA"), "1") << "with who paid then";
}

TEST_F(FreteDoCTRC, CubedWeightAndOtherValuesCountAndTheSaveCatchesUp)
{
    preenche();
    digita(tela(), {{"PESO_CUBADO", "0,004"}, {"VALOR_OUTROS", 15}});
    EXPECT_EQ(calcula(), "275,10");
    digita(tela(), {{"PESO_CUBADO", 1000}});
    grava();
    EXPECT_EQ(doCtrc(1, "VALOR_TOTAL"), "487,5");
    EXPECT_THAT(linhas("select DESCRICAO, VALOR from CTRC_COMPOSICAO where COD_ITEM_CTRC = 0"),
                ElementsAre("OUTROS VALORES 15"));
    tela().btnEditar2.click();
    digita(tela(), {{"VALOR_OUTROS", 0}});
    grava();
    EXPECT_EQ(doCtrc(1, "VALOR_TOTAL"), "472,5");
}

TEST_F(FreteDoCTRC, ADiscountIsNoMoreThanTheFreight)
{
    preenche();
    digita(tela(), {{"DESCONTO_PARA_DUPLICATA", 300}});
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_EQ(disse.last(), "O desconto é maior que o valor do frete");
    digita(tela(), {{"DESCONTO_PARA_DUPLICATA", 30}});
    grava();
}

TEST_F(FreteDoCTRC, ABillThatCannotBePricedIsNotSaved)
{
    banco.execute("delete from TABELA_COMPOSICAO where COD_TABELA = 1");
    preenche();
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_EQ(disse.last(), "Não existe regra para a tabela na rota escolhida");

    // But for a total that is typed, be it zero.
    ModalScript modal;
    digita(tela(), {{"VALOR_TOTAL", 0}});
    grava();
    EXPECT_THAT(modal.opened(), ElementsAre("TfrmCaptcha"));
    EXPECT_THAT(linhas("select TIPO_CALCULO, VALOR_TOTAL from CTRC"), ElementsAre("M 0"));
}

TEST_F(FreteDoCTRC, WhoeverPaysGetsHisTableWhileTheBillWaits)
{
    banco.execute("update CLIENTE set COD_TABELA = null");
    preenche();
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_THAT(disse.last(), Contem("no cadastro de TECELAGEM ALVORADA"));
    banco.execute("update CLIENTE set COD_TABELA = 0"); // by a colleague
    grava();
    EXPECT_EQ(doCtrc(1, "VALOR_TOTAL"), "289");
    tela().btnEditar2.click();
    banco.execute("update CLIENTE set COD_TABELA = 1"); // who hears that it is the wrong one
    tela().btnCalcular.click();
    EXPECT_EQ(tela().edtTotalFrete.text(), "260,10");
}

TEST_F(FreteDoCTRC, AStoredBillIsPricedByWhatItSaysUntilItIsTransmitted)
{
    const auto muda = [this](const QList<std::pair<QString, QVariant>> &campos) {
        tela().btnEditar2.click();
        digita(tela(), campos);
        grava();
        return linhas("select CIF_FOB, VALOR_TOTAL, ALIQUOTA from CTRC").join(u'|');
    };
    preenche();
    grava();
    EXPECT_EQ(muda({{"PESO_CUBADO", 1000}}), "C 472,5 12");
    EXPECT_EQ(muda({{"PESO_CUBADO", 0}, {"TOMADOR_SERVICO", "DESTINARIO"}}), "F 289 12");
    banco.execute("update TABELA_COMPOSICAO set VALOR = 0"); // a new price is for new bills
    EXPECT_EQ(muda({{"OBS", "FRÁGIL"}}), "F 289 12");
    EXPECT_EQ(muda({{"VALOR_TOTAL", 200}}), "F 200 12");
    banco.execute("update IMPOSTOS_REGRAS set ALIQUOTA = 7");
    EXPECT_EQ(muda({{"TOMADOR_SERVICO", "REMETENTE"}}), "C 200 7");
    banco.execute("update CTRC set PROTOCOLO_TRANSMISSAO = '135', DATA_IMPRESSAO = current_date");
    banco.execute("insert into CTRC_USUARIO_APTO_ALTERACAO (COD_USUARIO) values (201)");
    ModalScript carta;
    EXPECT_EQ(muda({{"PESO_CUBADO", 5000}}), "C 200 7");
}

// Somebody is registered in a hurry, and corrected when the authority or the total tells.
TEST_F(FreteDoCTRC, IsTaxedAsThePayersCorrectedRegisterSays)
{
    const auto registra = [this](const char *inscricao) {
        banco.execute("update CLIENTE set INSCRICAO = :inscricao where CNPJ = '90720002000148'",
                      {{"inscricao", inscricao}});
    };
    const auto impostos = [this] { return linhas("select ALIQUOTA, VALOR_ICMS from CTRC order by CODIGO").join('|'); };
    registra("ISENTO");
    preenche();
    EXPECT_EQ(calcula(), "260,10");
    registra("244002029119");
    tela().edtCnpjOrigem.Rele(); // as after "Detalhar Cliente"
    EXPECT_TRUE(tela().edtTotalFrete.labelText().contains("calcule de novo"));
    grava();
    EXPECT_EQ(impostos(), "12 31,21");

    registra("ISENTO"); // by a colleague, after the save
    tela().btnEditar2.click();
    grava();
    EXPECT_EQ(impostos(), "12 31,21");
}

TEST_F(FreteDoCTRC, ATypedTotalIsStoredWithWhatTheCTeSaysIsCarried)
{
    tela().BtInserir.click();
    digitaParte(tela().edtCnpjOrigem, cnpjAlvorada);
    digitaParte(tela().edtCnpjDestino, cnpjValeVerde);
    incluiNota(4711);
    digita(tela(), {{"TOMADOR_SERVICO", "REMETENTE"}, {"VALOR_TOTAL", 100}});
    for (const char *vez : {"first", "second"}) {
        ModalScript desiste;
        EXPECT_FALSE(tela().BtGravarClick()) << vez;
        EXPECT_THAT(desiste.opened(), ElementsAre("TfrmMercadoriaEspecificas")) << vez;
        EXPECT_EQ(disse.last(), "Confirme os tipos de mercadorias");
    }
    confirmaMercadoria();
    grava();
    EXPECT_EQ(doCtrc(1, "VALOR_TOTAL"), "100");
}

TEST_F(FreteDoCTRC, AForcedTotalOutlivesARefusedSave)
{
    preenche();
    digita(tela(), {{"VALOR_TOTAL", 200}});
    {
        TransactionGuard colega(banco.connection);
        banco.execute("update PARAMETROS_CTRC set NUMERO = NUMERO");
        EXPECT_FALSE(tela().BtGravarClick());
    }
    incluiNota(4712);
    grava();
    EXPECT_EQ(doCtrc(1, "VALOR_TOTAL"), "200");
}

TEST_F(FreteDoCTRC, APromotionHasItsDaysAndItsRanges)
{
    banco.execute("delete from TABELA_COMPOSICAO where COD_TABELA = 0 and PESO = 'T' and coalesce(FIM, 0) = 0");
    const struct
    {
        const char *promocao;
        int peso;
        bool vale;
    } casos[] = {{"null, current_date - 1, 'F'", 500, false},
                 {"current_date + 1, null, 'F'", 500, false},
                 {"null, null, 'T'", 1001, false},
                 {"null, null, 'F'", 1001, true},
                 {"current_date, current_date, 'T'", 1000, true}};
    for (const auto &caso : casos) {
        banco.execute("delete from TABELA_PROMOCAO");
        banco.execute(
            QString("insert into TABELA_PROMOCAO (COD_TABELA, COD_TABELA_PARA_PROMOCAO, DATA_INICIO, DATA_FIM, "
                    "INTERVALO_PESO) values (1, 0, %1)")
                .arg(caso.promocao));
        EXPECT_EQ(!Promocao::Tabela(1, 1, CargaDoFrete{10000, caso.peso}).isNull(), caso.vale) << caso.promocao;
    }
    preenche();
    EXPECT_EQ(calcula(), "268,00");
    EXPECT_EQ(tela().edtTabelaUsada.text(), "1 -- 0");
    calcula(); // once more
    EXPECT_EQ(tela().TbPrincipal.string("OBS_NAO_IMPRESSO").count("Foi usada a tabela de promoção"), 1);
    banco.execute("delete from TABELA_COMPOSICAO where COD_TABELA = 0 and COD_ROTA = 1");
    EXPECT_EQ(calcula(), "260,10") << "the promotion has no price here";
    EXPECT_EQ(tela().TbPrincipal.string("OBS_NAO_IMPRESSO"), "");
}

TEST_F(FreteDoCTRC, IsTaxedByTheTableThatPricedIt)
{
    parametros("IMBUTIR_ICMS = 'T'");
    banco.execute("insert into TABELA_PROMOCAO (COD_TABELA, COD_TABELA_PARA_PROMOCAO, INTERVALO_PESO) "
                  "values (1, 0, 'T')");
    banco.execute("insert into NAO_IMBUTE_ICMS_TEMP (TABELA) values (0)");
    preenche();
    EXPECT_EQ(calcula(), "289,00") << "the promotion's, which embeds nothing";
    banco.execute("update TABELA_COMPOSICAO set FIM = 100 where COD_TABELA = 0 and PESO = 'T'");
    EXPECT_EQ(calcula(), "280,65") << "it no longer takes in so much";
}

TEST_F(FreteDoCTRC, IsNotExemptUnlessSomebodySaysSo)
{
    preenche();
    banco.execute("delete from IMPOSTOS_REGRAS where COD_ROTA = 1 and CONTRIBUINTE = 'T'");
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_EQ(disse.last(), "A rota CAMPINAS - CURITIBA não tem regra de imposto para este pagador.\r\n"
                            "O CT-e sairá isento de ICMS. Continuar?\r\n"
                            "Não: inclua antes a regra (Cadastro, Transporte, Impostos, Regras para Impostos).\r\n"
                            "Esta tela pode ficar aberta: abra o programa outra vez.");
    banco.execute("delete from IMPOSTOS_REGRAS where COD_ROTA = 1");
    disse.answer(Yes);
    grava();
    EXPECT_TRUE(disse.last().startsWith("A rota CAMPINAS - CURITIBA não tem regra de imposto.\r\n"));
    EXPECT_EQ(doCtrc(1, "VALOR_ISENTO"), "260,1");

    preenche(2);
    EXPECT_FALSE(tela().BtGravarClick());
    banco.execute("insert into IMPOSTOS_REGRAS (COD_IMPOSTO_REGRA, COD_IMPOSTO, COD_ROTA, CONTRIBUINTE, ALIQUOTA) "
                  "values (1, 1, 1, 'T', 12)"); // as the question says
    grava();
    EXPECT_EQ(doCtrc(2, "VALOR_ICMS"), "31,21");
    tela().Localiza("CODIGO", 1); // and so is the one that went out exempt when it is saved again
    tela().AtualizaTela();
    tela().btnEditar2.click();
    grava();
    EXPECT_EQ(doCtrc(1, "VALOR_ICMS"), "31,21");
}

TEST_F(FreteDoCTRC, TheSimplesNeedsNoTaxRules)
{
    banco.execute("update REGISTRO set CODIGO_REGIME_TRIBUTACAO = 1");
    banco.execute("delete from IMPOSTOS_REGRAS");
    preenche();
    grava();
    EXPECT_THAT(disse.texts(), Not(Contains(Contem("regra de imposto"))));
}

TEST_F(FreteDoCTRC, ARateIsOneThatTheAuthorityTakes)
{
    for (const auto &[daRegra, noCtrc] : {std::pair{"7.1234", "7,12 18,52"}, {"-1", "0 0"}}) {
        banco.execute(QStringLiteral("update IMPOSTOS_REGRAS set ALIQUOTA = %1").arg(daRegra));
        preenche();
        calcula();
        EXPECT_EQ(tela().TbPrincipal.money("ALIQUOTA").toShortest(u',') + ' '
                      + tela().TbPrincipal.money("VALOR_ICMS").toShortest(u','),
                  noCtrc);
        desiste();
    }
}

TEST_F(FreteDoCTRC, AZeroIsTypedOnPurposeAlsoForGoodsThatWereReceived)
{
    parametros("NUMERO = 1");
    banco.execute("insert into CTRC (CODIGO, COD_FILIAL, MODELO, COD_CFOP, COD_ROTA, TIPO_CALCULO, CANCELADO) "
                  "values (1, 1, 57, 6352, 1, 'S', 'F')"); // as their reception begins it
    for (const bool recebida : {true, false}) {
        if (recebida) {
            tela().Localiza("CODIGO", 1);
            tela().btnEditar2.click();
        }
        preenche(recebida ? 4711 : 4712);
        digita(tela(), {{"VALOR_TOTAL", 0}});
        disse.answer(Yes);
        ModalScript modal; // "Confirme o valor do frete zerado"
        grava();
        EXPECT_THAT(linhas("select distinct TIPO_CALCULO, VALOR_TOTAL from CTRC"), ElementsAre("M 0")) << recebida;
    }
}

TEST_F(FreteDoCTRC, ATypedTotalStandsOnlyWhenItIsForced)
{
    parametros("IMBUTIR_ICMS = 'T'");
    preenche();
    digita(tela(), {{"VALOR_TOTAL", 200}});
    disse.answer(Message::Answer::Cancel);
    EXPECT_FALSE(tela().BtGravarClick()) << "given up, it is no answer";
    EXPECT_EQ(tela().edtTotalFrete.text(), "200,00");
    disse.answer(No);
    grava();
    EXPECT_EQ(doCtrc(1, "TIPO_CALCULO"), "S");
    const QString calculado = doCtrc(1, "VALOR_TOTAL");

    parametros("ITEM_CTRC_PADRAO = null");
    tela().btnEditar2.click();
    digita(tela(), {{"VALOR_TOTAL", 200}});
    grava();
    EXPECT_TRUE(disse.last().startsWith("Não é possível alterar o valor total"));
    EXPECT_EQ(doCtrc(1, "VALOR_TOTAL"), calculado);

    parametros("ITEM_CTRC_PADRAO = 4");
    tela().btnEditar2.click();
    digita(tela(), {{"VALOR_TOTAL", 200}});
    grava();
    EXPECT_THAT(linhas("select TIPO_CALCULO, COD_TABELA, VALOR_TOTAL, VALOR_ICMS from CTRC"), ElementsAre("M 200 24"));
    EXPECT_THAT(linhas("select COD_ITEM_CTRC, VALOR from CTRC_COMPOSICAO"), ElementsAre("4 200"));
    tela().btnEditar2.click();
    digita(tela(), {{"VALOR_OUTROS", 30}});
    grava();
    EXPECT_EQ(doCtrc(1, "VALOR_TOTAL"), "200") << "which has them";

    ModalScript modal;
    tela().btnEditar2.click();
    digita(tela(), {{"VALOR_TOTAL", "0,50"}});
    grava();
    EXPECT_THAT(modal.opened(), ElementsAre("TfrmCaptcha"));
}

} // namespace
