// Quotes: their customer, goods, tax and price.
#include "../app/programa.h"

#include "app/RotinasSistema.h"
#include "app/forms/ModeloPesquisa.h"
#include "base/clock.h"
#include "pricing/CadCotacao.h"
#include "pricing/CalculaImposto.h"
#include "pricing/Cubagem.h"
#include "pricing/MercadoriaEspecificas.h"

namespace {

using testing::ElementsAre;

struct Quotes : Programa
{
    using enum DocumentoDeFrete;

    Quotes()
    {
        TelasDoSistema().obsCliente = {}; // what its window shows is said instead, and waits for nobody
        for (const char *sql :
             {"delete from TABELA_COMPOSICAO",
              "insert into ROTA (COD_ROTA, DESCRICAO) values (1, 'CAMPINAS - CURITIBA')",
              "insert into ROTA (COD_ROTA, DESCRICAO) values (2, 'CAMPINAS - LONDRINA')",
              "insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL, INSCRICAO, TELEFONE1, EMAIL, COD_TABELA, "
              "OBS_TRANSPORTE) "
              "values ('9072000200014801', '90720002000148', 'TECELAGEM ALVORADA', '244002029119', '1933330201', "
              "'fiscal@alvorada.example', 0, 'ENTREGAR PELA MANHÃ')",
              "insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, COD_ITEM_CTRC, "
              "DESCRICAO, PESO, NF, TIPO_MERCADORIA, VARIAVEL, DIVISOR, VALOR, "
              "CALCULA_NO_FINAL, COBRAR_SEMPRE, FRETE_FINAL) "
              "values (1, 0, 1, 4, 'FRETE PESO', 'T', 'F', 'F', 'T', 1000, 200, 'F', 'F', 'F')"})
            banco.execute(sql);
    }
    void tax(const char *values) // rate, contributor, CIF/FOB, regime, highlighted
    {
        banco.execute(QStringLiteral("insert into IMPOSTOS_REGRAS (COD_IMPOSTO_REGRA, COD_IMPOSTO, COD_ROTA, "
                                     "TIPO_PESSOA, TEXTO_IMPRESSAO, ALIQUOTA, CONTRIBUINTE, CIF_FOB, "
                                     "CODIGO_REGIME_TRIBUTACAO, DESTACA_ICMS) "
                                     "select coalesce(max(COD_IMPOSTO_REGRA), 0) + 1, 1, 1, 'J', 'ICMS', %1 "
                                     "from IMPOSTOS_REGRAS")
                          .arg(values));
    }
    void parameter(const char *column, char value)
    {
        banco.execute(QStringLiteral("update PARAMETROS_CTRC set %1 = '%2'").arg(column).arg(value));
        dados.tbParametro_CTRC.reopen();
    }
    // A new quote, ready to be calculated.
    static void fill(TfrmCadCotacao &form)
    {
        form.BtInserir.click();
        digita(form, {{"CNPJ", "90720002000148"}});
        form.edtCnpjExit();
        digita(form, {{"SOLICITANTE", "helena"},
                      {"DESTNATARIO", "loja"},
                      {"COD_ROTA", 1},
                      {"PESO", 500},
                      {"VALOR_NF", 10000},
                      {"CIF_FOB", "C"}});
    }
};

// ---- Tax ------------------------------------------------------------------------------------------------------------

struct TaxCase
{
    const char *says, *rules, *cifFob, *setup;
    const char *component, *total, *base, *rate, *tax, *text; // of 100.00 of component 4 and 50.00 of another
};

TEST_F(Quotes, TheTaxFollowsTheRulesOfTheRoute)
{
    const TaxCase cases[] = {
        {"no rule", "", "C", "", "110.619", "160.619", "160.619", "0", "0", ""},
        {"a rule of 18 %", "18, 'T', null, null, 'T'", "C", "", "116.822", "166.822", "166.822", "18", "27",
         "ICMS 21,60"},
        {"a rule of 12 %", "12, 'T', 'F', null, 'F'", "C", "", "110.619", "160.619", "160.619", "12", "18", "ICMS"},
        {"for others", "12, 'F', null, null, 'F'", "C", "", "110.619", "160.619", "160.619", "0", "0", ""},
        {"who pays tells them apart", "12, 'T', 'C', null, 'F'; 7, 'T', 'F', null, 'F'", "F", "IMBUTIR", "100", "150",
         "150", "7", "10.5", "ICMS"},
        {"none for him", "12, 'T', 'C', null, 'F'; 7, 'T', 'C', null, 'F'", "F", "IMBUTIR", "100", "150", "0", "0", "0",
         ""},
        {"an exception for the route", "12, 'T', null, null, 'F'", "C", "null, null, null, 1", "100", "150", "150",
         "12", "18", "ICMS"},
        {"for the table", "12, 'T', null, null, 'F'", "C", "null, 0, null, null", "100", "150", "150", "12", "18",
         "ICMS"},
        {"for a receiver who sends", "12, 'T', null, null, 'F'", "C", "null, null, '90720002000148', null", "110.619",
         "160.619", "160.619", "12", "18", "ICMS"},
        {"and who receives", "12, 'T', null, null, 'F'", "F", "null, null, '90720002000148', null", "100", "150", "150",
         "12", "18", "ICMS"},
    };
    for (const TaxCase &c : cases) {
        banco.execute("delete from IMPOSTOS_REGRAS");
        banco.execute("delete from NAO_IMBUTE_ICMS_TEMP");
        for (const QString &rule : QString(c.rules).split("; ", Qt::SkipEmptyParts)) tax(qPrintable(rule));
        parameter("IMBUTIR_ICMS", QString(c.setup) == "IMBUTIR" ? 'F' : 'T');
        if (*c.setup && QString(c.setup) != "IMBUTIR")
            banco.execute(QStringLiteral("insert into NAO_IMBUTE_ICMS_TEMP (COD_ROTA, TABELA, CNPJ, ROTA_SEM_ICMS) "
                                         "values (%1)")
                              .arg(c.setup));

        ComposicaoFrete parts;
        parts.append({{"COD_ITEM_CTRC", 4}, {"VALOR", 100}});
        parts.append({{"COD_ITEM_CTRC", 6}, {"VALOR", 50}});
        Query quote(dados.IB_Frelvano), rules(dados.IB_Frelvano);
        quote.select("select * from COTACAO").editable().open();
        quote.insert();
        quote.set("VALOR_TOTAL", 150);
        CalculaImpostoNovo(rules, {.tipo = FreteTributado::Cotacao,
                                   .documento = quote,
                                   .composicao = parts,
                                   .rota = 1,
                                   .tabela = 0,
                                   .tomador = {.contribuinte = true, .pessoa = "J"},
                                   .cifFob = c.cifFob,
                                   .cnpj = "90720002000148"});
        parts.locate("COD_ITEM_CTRC", 4);
        QStringList result{parts.money("VALOR").toShortest()};
        for (const char *column : {"VALOR_TOTAL", "BASE_CALCULO", "ALIQUOTA", "VALOR_ICMS"})
            result << quote.money(column).toShortest();
        result << quote.string("IMPOSTO_TEXTO_IMPRESSAO");
        EXPECT_THAT(result, ElementsAre(c.component, c.total, c.base, c.rate, c.tax, c.text)) << c.says;
        quote.cancel();
    }
}

TEST_F(Quotes, ABillIsTaxedOnWhatTheEmbeddingMadeOfIt)
{
    parameter("IMBUTIR_ICMS", 'T');
    const struct
    {
        const char *rule;
        bool typed;
        const char *base, *tax;
    } cases[] = {
        {"", false, "0", "0"}, {"18, 'T', null, null, 'F'", false, "116.82", "21.03"}, {"", true, "100", "18"}};
    for (const auto &c : cases) {
        if (*c.rule) tax(c.rule);
        ComposicaoFrete parts;
        parts.append({{"COD_ITEM_CTRC", 4}, {"VALOR", 100}});
        Query bill(dados.IB_Frelvano), rules(dados.IB_Frelvano);
        bill.select("select * from CTRC").editable().open();
        bill.insert();
        bill.set("VALOR_TOTAL", 100);
        CalculaImpostoNovo(rules, {.tipo = FreteTributado::Conhecimento,
                                   .documento = bill,
                                   .composicao = parts,
                                   .rota = 1,
                                   .tabela = 0,
                                   .tomador = {.contribuinte = true, .pessoa = "J"},
                                   .totalDigitado = c.typed});
        EXPECT_EQ(bill.money("BASE_CALCULO").toShortest(), c.base);
        EXPECT_EQ(bill.money("VALOR_ICMS").toShortest(), c.tax);
        bill.cancel();
    }
}

TEST_F(Quotes, RulesMayAlsoGoByThePayersRegime)
{
    tax("12, 'T', null, 2, 'F'");
    tax("7, 'T', null, null, 'F'");
    parameter("ICMS_POR_REGIME_TRIBUTACAO", 'T');
    Query rules(dados.IB_Frelvano);
    for (const auto &[regime, rate] : {std::pair(2, 12), std::pair(0, 7), std::pair(1, 0)}) {
        AchaRegraDosImpostos(rules, 1, {.contribuinte = true, .pessoa = "J", .regime = regime}, "C");
        EXPECT_EQ(rules.money("ALIQUOTA"), Money(rate)) << regime;
    }
}

TEST_F(Quotes, ADispatchNoteGoesByRouteAndContributorAlone)
{
    banco.execute("delete from IMPOSTOS_REGRAS");
    banco.execute("insert into IMPOSTOS_REGRAS (COD_IMPOSTO_REGRA, COD_IMPOSTO, COD_ROTA, CONTRIBUINTE, ALIQUOTA) "
                  "select first 1 1, COD_IMPOSTO, 1, 'T', 12 from IMPOSTO");
    dados.tbParametro_CTRC.edit();
    dados.tbParametro_CTRC.setFlag("ICMS_POR_REGIME_TRIBUTACAO", true);
    dados.tbParametro_CTRC.post();
    MemoryTable customer{{.name = "INSCRICAO"}, {.name = "CNPJ"}};
    const auto rate = [&](const char *registration, DocumentoDeFrete document) {
        customer.clear();
        customer.append({{"INSCRICAO", registration}, {"CNPJ", "11222333000181"}});
        Query rules(dados.IB_Frelvano);
        AchaRegraDosImpostos(rules, 1, Tomador::De(customer), {}, document);
        return rules.money("ALIQUOTA");
    };
    EXPECT_EQ(rate("N CONTRIBUINTE", DocumentoDeFrete::Minuta), Money(12));
    EXPECT_EQ(rate("ISENTO", DocumentoDeFrete::Minuta), Money());
    EXPECT_EQ(rate("110042490114", DocumentoDeFrete::Conhecimento), Money());
}

TEST_F(Quotes, ADuplicatedRuleIsANewOneThatAsksForNoCode)
{
    tax("12, 'T', 'C', 2, 'T'");
    banco.execute("update IMPOSTOS_REGRAS set CONFIRMAR_CAPTCHA = 'T'");
    const auto form = abre("TfrmRegraImposto");
    form->BtEditar.click();
    form->findChild<QAbstractButton *>("btnDuplicar")->click();
    digita(*form, {{"CIF_FOB", "F"}, {"COD_ROTA", QVariant()}});
    form->BtGravar.click();
    EXPECT_EQ(disse.last(), "Selecione a rota");
    digita(*form, {{"COD_ROTA", 2}, {"CONTRIBUINTE", QVariant()}});
    EXPECT_FALSE(form->BtGravarClick()) << "it would be used for nobody";
    digita(*form, {{"CONTRIBUINTE", "T"}});
    form->BtGravar.click();
    EXPECT_EQ(banco.value("select COD_ROTA || CIF_FOB || DESTACA_ICMS || cast(ALIQUOTA as integer) "
                          "|| coalesce(CONFIRMAR_CAPTCHA, '-') "
                          "from IMPOSTOS_REGRAS where COD_IMPOSTO_REGRA = 2"),
              "2FT12-");
}

TEST_F(Quotes, ARateIsInPerCentAndNeverForgotten)
{
    const auto form = abre("TfrmRegraImposto");
    form->BtInserir.click();
    digita(*form, {{"COD_IMPOSTO", 1}, {"COD_ROTA", 1}, {"CONTRIBUINTE", "T"}});
    const struct
    {
        const char *rate, *says;
    } cases[] = {{"", "Informe a alíquota. Para quem não paga ICMS ela é 0."},
                 {"0,12", "Informe 12 para 12 %"},
                 {"1200", "A alíquota é de no máximo 100 %"},
                 {"0", ""}};
    for (const auto &c : cases) {
        digita(*form, {{"ALIQUOTA", c.rate}});
        disse.clear();
        EXPECT_EQ(form->BtGravarClick(), !*c.says) << c.rate;
        EXPECT_EQ(disse.last(), c.says);
    }
}

// ---- Goods ----------------------------------------------------------------------------------------------------------

TEST_F(Quotes, ACubedWeightIsTheProductOfItsFactors)
{
    banco.execute("update or insert into CUBAGEM_VARIACAO values (1, 300)");
    TfrmCubagem form;
    form.edtComprimento.setValue("0,12");
    form.edtLargura.setValue("0,13");
    form.edtAltura.setValue("0,11");
    form.btnCalcular.click();
    EXPECT_EQ(disse.last(), "Selecione a variação para o cálculo");
    form.edtVariacao.setValue(1);
    form.btnCalcular.click();
    EXPECT_EQ(form.edtPesoCubado.money().toShortest(), "0.5148") << "not rounded on the way";
    form.edtAltura.clear();
    form.btnCalcular.click();
    EXPECT_EQ(form.edtPesoCubado.money(), Money());
}

TEST_F(Quotes, GoodsArePartedUntilNothingIsLeft)
{
    for (const char *price : {"9, 'CALÇADOS POR PAR', 1.5, 'T', 'T', 'F'", "10, 'ELETRÔNICOS', 5, 'F', 'F', 'T'"})
        banco.execute(QString("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, DESCRICAO, VALOR, "
                              "COBRAR_POR_VOLUME, PESO, NF, COD_TABELA, COD_ROTA, COD_ITEM_CTRC, TIPO_MERCADORIA, "
                              "COD_TIPO_MERCADORIA) values (%1, 0, 1, 4, 'T', 1)")
                          .arg(price));
    const CargaNaTabela cargo{{.valor = 250, .peso = *Money::fromText("25,126")}, 0, 1};
    TfrmMercadoriaEspecificas form;
    form.Prepara(cargo, MercadoriasFrete(), Cotacao);
    ModalScript modal;
    modal.then<TfrmMercadoriaEspecificas>([&](auto &) {
        auto &special = form.Especiais, &other = form.Outras;
        form.BtGravar.click();
        EXPECT_EQ(disse.last(), "Informe pelo menos um tipo de mercadoria");
        EXPECT_EQ(special.edtValorUnitario.text(), "1,50") << "the price of a unit";
        special.edtPeso.setValue("10");
        special.btnIncluir.click();
        EXPECT_EQ(other.edtPeso.text(), "15,126");
        special.btnExcluir.click();
        EXPECT_EQ(other.edtPeso.text(), "25,126") << "what is proposed fits";
        form.cdsEspecificasDisponiveis.locate("Descricao", "CALÇADOS POR PAR");
        special.edtQuantidade.setValue("3");
        special.edtPeso.setValue("10");
        special.btnIncluir.click();

        const struct
        {
            TfrmMercadoriaEspecificas::Aba &page;
            const char *value, *count, *weight, *cubed, *answer;
        } cases[] = {
            {special, "250", "10", "15", "0", "A soma dos valores informados é maior que o valor da nota fiscal"},
            {other, "100", "3", "1", "0", "A soma dos valores informados é maior que o valor da nota fiscal"},
            {other, "100", "1", "15,13", "0", "A soma dos pesos informados é maior que o peso total da nota fiscal"},
            {other, "100", "1", "15", "0,01", "A soma da cubagem de pesos ultrapassa o valor informado"},
            {other, "100", "1", "0", "0", "É necessário informar um valor para Peso ou Peso Cubado"},
            {other, "245,5", "1", "15,126", "0", ""}};
        for (const auto &c : cases) {
            disse.clear();
            c.page.edtValorUnitario.setValue(c.value);
            c.page.edtQuantidade.setValue(c.count);
            c.page.edtPeso.setValue(c.weight);
            c.page.edtPesoCubado.setValue(c.cubed);
            c.page.btnIncluir.click();
            EXPECT_EQ(disse.last(), c.answer);
        }
        EXPECT_EQ(form.SomarValores("valor"), Money(250)) << "both kinds count";
        form.BtGravar.click();
    });
    ASSERT_EQ(form.exec(), QDialog::Accepted);
    MercadoriasFrete goods;
    form.CopiaPara(goods);
    QStringList chosen;
    for (int row = 0; row < goods.fetchedRows(); ++row)
        for (const char *column : {"Regra", "Relacao", "COBRAR_POR_VOLUME"})
            chosen << goods.valueAt(row, column).toString();
    EXPECT_EQ(chosen.join(""), "TPTF");
}

// The special ones of another cargo would be charged by its figures.
TEST_F(Quotes, TheGoodsDialogBeginsWithWhatWasChosenForThisCargo)
{
    const auto begins = [](DocumentoDeFrete document, const char *special, int weight) {
        MercadoriasFrete goods;
        goods.append({{"COD_TIPO_MERCADORIA", 1}, {"Regra", special}, {"Peso", 10}});
        goods.Confirma({{.peso = 25}, 0, 1});
        TfrmMercadoriaEspecificas form;
        form.Prepara({{.peso = weight}, 0, 1}, goods, document);
        return QStringLiteral("%1 %2 %3")
            .arg(form.cdsEspecificasSelecionadas.countRows())
            .arg(form.cdsOutrasSelecionadas.countRows())
            .arg(form.peso.toShortest());
    };
    EXPECT_EQ(begins(Conhecimento, "T", 25), "0 1 15") << "the table has no price for them any more";
    banco.execute("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, COD_ITEM_CTRC, "
                  "DESCRICAO, TIPO_MERCADORIA, COD_TIPO_MERCADORIA, PESO, VARIAVEL) "
                  "values (9, 0, 1, 4, 'REGRA', 'T', 1, 'T', 'T')");
    EXPECT_EQ(begins(Conhecimento, "F", 25), "1 0 15");
    EXPECT_EQ(begins(Cotacao, "F", 25), "0 1 15") << "as it was chosen";
    EXPECT_EQ(begins(Cotacao, "T", 25), "1 0 15");
    EXPECT_EQ(begins(Cotacao, "T", 20), "0 0 20");

    TfrmMercadoriaEspecificas note;
    note.Prepara({{}, 0, 1}, MercadoriasFrete(), Minuta);
    EXPECT_EQ(note.cdsEspecificasDisponiveis.value("Descricao"),
              banco.value("select DESCRICAO from TIPO_MERCADORIA where COD_TIPO_MERCADORIA = 1"));
}

// ---- The quote ------------------------------------------------------------------------------------------------------

TEST_F(Quotes, FromAnEmptyScreenToAStoredPrice)
{
    const Clock::Fixed day(QDate(2026, 3, 5));
    tax("12, 'T', null, null, 'F'");
    TfrmCadCotacao form;
    fill(form);
    EXPECT_EQ(disse.last(), "ENTREGAR PELA MANHÃ");
    EXPECT_EQ(campo(form, "NOME_CLIENTE").value(), "TECELAGEM ALVORADA");
    form.btnCalcular.click();
    EXPECT_EQ(form.edtTotalFrete.money(), Money(100));
    EXPECT_EQ(form.TbPrincipal.money("VALOR_ICMS"), Money(12));
    digita(form, {{"PESO_CUBADO", 1000}}); // goes before the weight
    form.btnCalcular.click();
    form.BtGravar.click();
    EXPECT_FALSE(form.Editando());
    EXPECT_EQ(banco.value("select Q.COD_COTACAO || ' ' || Q.DATA || ' ' || cast(Q.VALOR_TOTAL as integer) || ' ' "
                          "|| C.DESCRICAO || ' ' || M.TIPO_MERCADORIA || ' ' || cast(M.VALOR_UNITARIO as integer) "
                          "|| M.POSSUI_REGRA from COTACAO Q "
                          "join COTACAO_COMPOSICAO C on C.COD_COTACAO = Q.COD_COTACAO "
                          "join COTACAO_TIPO_MERCADORIA M on M.COD_COTACAO = Q.COD_COTACAO"),
              "1 2026-03-05 200 FRETE PESO DIVERSOS 10000F");

    form.btnEditar2.click(); // everything is there again
    EXPECT_EQ(form.cdsCotacaoComposicao.Soma(), Money(200));
    digita(form, {{"COD_ROTA", 2}});
    form.btnCalcular.click();
    EXPECT_EQ(disse.last(), "Não existe regra para a tabela na rota escolhida");
    EXPECT_EQ(form.edtTotalFrete.money(), Money(200));
    form.BtGravar.click();
    EXPECT_EQ(banco.value("select count(*) from COTACAO_COMPOSICAO").toInt(), 0);
    EXPECT_EQ(auditoria().last(),
              QString("UPDATE COTACAO 1 ALTEROU A COTAÇÃO DE FRETE Nº 1 DO CLIENTE 90720002000148 TECELAGEM ALVORADA"));
}

TEST_F(Quotes, ThePrintedQuoteHasItsPriceBesideTheTotal)
{
    ModalScript modal;
    banco.execute("update FILIAL set RAZAO_SOCIAL = 'TRANSPORTADORA SERRA CLARA LTDA'");
    dados.qrFilial.reopen();
    TfrmCadCotacao form;
    fill(form);
    form.BtGravar.click();
    form.btnImprimir.click();
    EXPECT_THAT(mostrados, testing::IsEmpty()) << "nobody is offered to travel for 0,00";
    form.btnEditar2.click();
    form.btnCalcular.click();
    form.BtGravar.click();
    form.btnImprimir.click();
    const Document &document = mostrados.at(0);
    EXPECT_GT(document.find("100,00").at(0).place.left(), document.find("Total").at(0).place.right());
    for (const char *text : {"TRANSPORTADORA SERRA CLARA LTDA", "000001", "TECELAGEM ALVORADA", "90.720.002/0001-48",
                             "CAMPINAS - CURITIBA", "DIVERSOS"})
        EXPECT_THAT(impresso(), testing::HasSubstr(text));
}

TEST_F(Quotes, TwoClerksWhoSaveAtOnceGetTwoNumbers)
{
    TfrmCadCotacao one, other;
    for (TfrmCadCotacao *form : {&one, &other}) {
        fill(*form);
        form->btnCalcular.click();
    }
    EXPECT_EQ(one.edtNumero.number(), other.edtNumero.number());
    one.BtGravar.click();
    digita(other, {{"VALOR_NF", 77}});
    other.BtGravar.click();
    EXPECT_EQ(other.edtNumero.number(), 2);
    EXPECT_EQ(banco.value("select list(COD_COTACAO) from COTACAO_COMPOSICAO"), "1,2")
        << "nobody's details are replaced";

    banco.execute("insert into FILIAL (COD_FILIAL, CNPJ, APELIDO, RAZAO_SOCIAL, STATUS) "
                  "values (2, '1', 'CURITIBA', 'B', 'T')");
    dados.qrFilial.reopen();
    dados.qrFilial.locate("COD_FILIAL", 2);
    TfrmCadCotacao elsewhere;
    elsewhere.BtInserir.click();
    EXPECT_EQ(elsewhere.edtNumero.number(), 1) << "each branch counts for itself";
}

// Its window stays open all day.
TEST_F(Quotes, KnowsTheCustomerAsHisRegisterStandsNow)
{
    for (const char *rule : {"12, 'T', null, null, 'F'", "18, 'F', null, null, 'F'"}) tax(rule);
    banco.execute("insert into TABELA (COD_TABELA, DESCRICAO) values (7, 'NOVA')");
    banco.execute("update TABELA_COMPOSICAO set COD_TABELA = 7");
    TfrmCadCotacao form;
    fill(form);
    form.BtCancelar.click();
    banco.execute("update CLIENTE set COD_TABELA = 7, INSCRICAO = 'ISENTO'");
    fill(form);
    form.btnCalcular.click();
    EXPECT_EQ(form.edtTotalFrete.text(), "100,00");
    EXPECT_EQ(form.TbPrincipal.money("ALIQUOTA"), Money(18));
}

TEST_F(Quotes, IsCorrectedByOneClerkAtATime)
{
    TfrmCadCotacao form;
    fill(form);
    form.BtGravar.click();
    form.btnEditar2.click();
    EXPECT_ANY_THROW(banco.execute("update COTACAO set PESO = 5000")) << "its components would be those of 500 kg";
}

TEST_F(Quotes, ARefusedCommitLeavesTheQuoteToBeSavedAgain)
{
    banco.execute("create exception SEM_ESPACO 'disco cheio'");
    banco.execute("create trigger FALHA on transaction commit as begin "
                  "if (exists (select * from COTACAO where SOLICITANTE = 'HELENA')) then exception SEM_ESPACO; end");
    dados.Desconecta(); // a connection learns of such triggers when it is made
    dados.AbreTabelas();
    ModalScript modal;
    TfrmCadCotacao form;
    fill(form);
    form.btnCalcular.click();
    for (int attempt = 0; attempt < 2; ++attempt) EXPECT_FALSE(form.BtGravarClick());
    EXPECT_THAT(disse.last().toStdString(), testing::HasSubstr("disco cheio"));
    EXPECT_EQ(banco.value("select count(*) from COTACAO"), 0);

    digita(form, {{"SOLICITANTE", "paulo"}});
    EXPECT_TRUE(form.BtGravarClick());
    EXPECT_EQ(banco.value("select count(*) from COTACAO join COTACAO_COMPOSICAO using (COD_COTACAO)"), 1);
}

TEST_F(Quotes, AWrongDocumentIsNotSavedWithTheCursorStillInIt)
{
    ModalScript modal;
    TfrmCadCotacao form;
    fill(form);
    digita(form, {{"CNPJ", "90720002000149"}});
    EXPECT_FALSE(form.BtGravarClick());
    EXPECT_EQ(disse.last(), "CNPJ inválido");
}

TEST_F(Quotes, WhereCustomersShareADocumentTheClerkSaysWhichIsMeant)
{
    banco.execute("insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL) "
                  "values ('9072000200014802', '90720002000148', 'ALVORADA, OBRA 2')");
    ModalScript modal;
    modal.then<TfrmModeloPesquisa>([](auto &pesquisa) {
        EXPECT_EQ(pesquisa.TbPrincipal.countRows(), 2);
        pesquisa.TbPrincipal.locate("COD_CLIENTE", "9072000200014802");
        pesquisa.BtGravar.click();
    });
    TfrmCadCotacao form;
    fill(form);
    EXPECT_EQ(form.TbPrincipal.string("COD_CLIENTE"), "9072000200014802");
    EXPECT_TRUE(form.TbPrincipal.isNull("COD_TABELA")) << "the other one's prices";

    banco.execute("insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL, COD_TABELA) "
                  "values ('9002003005301', '90020030053', 'MARINA', 0)");
    digita(form, {{"CNPJ", "90020030053"}});
    form.edtCnpjExit();
    modal.then<TfrmModeloPesquisa>([](auto &pesquisa) { pesquisa.BtCancelar.click(); });
    digita(form, {{"CNPJ", "90720002000148"}});
    form.edtCnpjExit();
    EXPECT_EQ(form.TbPrincipal.string("COD_CLIENTE"), "9002003005301") << "given up: it is who it was";
    EXPECT_EQ(form.TbPrincipal.string("CNPJ"), "90020030053");
    EXPECT_EQ(form.TbPrincipal.string("COD_TABELA"), "0") << "with his prices";
}

TEST_F(Quotes, SaysWhatIsMissingAndKeepsWhatWasTyped)
{
    TfrmCadCotacao form;
    form.BtInserir.click();
    const auto refused = [&](Button &button, const QList<std::pair<QString, QVariant>> &values) {
        disse.clear();
        digita(form, values);
        button.click();
        return disse.last().section("\r\n", 0, 0);
    };
    digita(form, {{"COD_ROTA", QVariant()}});
    EXPECT_EQ(refused(form.btnCalcular, {}), "A inscrição estadual do cliente não pode ser vazia.");
    EXPECT_EQ(refused(form.btnCalcular, {{"INSCRICAO", "ISENTO"}}), "Selecione a rota");
    EXPECT_EQ(disse.texts().first(), "Informe se o frete é CIF ou FOB") << "only a reminder";
    EXPECT_EQ(refused(form.btnCalcular, {{"COD_ROTA", 1}, {"CIF_FOB", "F"}}), "Selecione a tabela");
    EXPECT_EQ(refused(form.btnCalcular, {{"COD_TABELA", 0}}), "Informe o peso");
    EXPECT_EQ(refused(form.btnCalcular, {{"PESO", 10}}), "Informe o valor da nota fiscal");
    EXPECT_EQ(refused(form.BtGravar, {}), "Informe o nome do cliente");
    EXPECT_EQ(refused(form.BtGravar, {{"NOME_CLIENTE", "NOVO"}}), "Informe o solicitante");
    EXPECT_EQ(refused(form.BtGravar, {{"SOLICITANTE", "ANA"}}), "Informe o destinatário");
    EXPECT_EQ(refused(form.BtGravar, {{"DESTNATARIO", "LOJA"}}), "") << "it needs no price";

    form.BtInserir.click();
    const struct
    {
        const char *typed, *answer;
    } documents[] = {{"123", "Número de dígitos inválido"},
                     {"LOJA", "com letras"},
                     {"90720002000149", "CNPJ inválido"},
                     {"90730003000173", ""}};
    for (const auto &d : documents) {
        disse.clear();
        digita(form, {{"NOME_CLIENTE", "OUTRO"}, {"CNPJ", d.typed}});
        form.edtCnpjExit();
        if (*d.answer) EXPECT_FALSE(disse.last().isEmpty()) << d.typed;
        EXPECT_EQ(form.TbPrincipal.string("CNPJ"), d.typed);
    }
    EXPECT_EQ(form.edtCliente.text(), "OUTRO");
}

TEST_F(Quotes, ARegisteredCustomersOwnNumberIsGood)
{
    for (const char *number : {"7", "123456789012"}) { // abroad, and a CEI
        banco.execute("insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL, INSCRICAO) "
                      "values (:number, :number, 'ZETA ' || :number, 'ISENTO')",
                      {{"number", number}});
        for (const bool typed : {false, true}) {
            disse.clear();
            TfrmCadCotacao form;
            form.BtInserir.click();
            if (typed) {
                digita(form, {{"CNPJ", number}});
                form.edtCnpjExit();
            } else {
                ModalScript modal;
                modal.then<TfrmModeloPesquisa>([number](auto &customers) {
                    customers.TbPrincipal.locate("CNPJ", number);
                    customers.BtGravar.click();
                });
                form.btnPesquisaCliente.click();
            }
            EXPECT_EQ(form.TbPrincipal.string("COD_CLIENTE"), number);
            digita(form, {{"SOLICITANTE", "ANA"}, {"DESTNATARIO", "LOJA"}});
            EXPECT_TRUE(form.BtGravarClick()) << number << typed << qPrintable(disse.last());
        }
    }
}

TEST_F(Quotes, UnitsOfASpecialTypeStandInTheRemarks)
{
    banco.execute("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, COD_ITEM_CTRC, "
                  "DESCRICAO, TIPO_MERCADORIA, COD_TIPO_MERCADORIA, VALOR, COBRAR_POR_VOLUME) "
                  "values (9, 0, 1, 4, 'CALÇADOS', 'T', 1, 12.5, 'T')");
    TfrmCadCotacao form;
    fill(form);
    digita(form, {{"OBS", "antes"}});
    ModalScript modal;
    modal.then<TfrmMercadoriaEspecificas>([](auto &dialog) {
        dialog.Especiais.edtQuantidade.setValue("3");
        dialog.Especiais.btnIncluir.click();
        dialog.BtGravar.click();
    });
    form.btnTiposMercadoria.click();
    EXPECT_EQ(form.TbPrincipal.string("OBS"), "CALÇADOS  , Qtd: 3  , Vlr Unt: 12.5\rantes");
}

TEST_F(Quotes, ATotalDoesNotPassForThatOfOtherFigures)
{
    TfrmCadCotacao form;
    const auto stored = [this] {
        return linhas("select Q.VALOR_TOTAL, M.PESO, M.VALOR_UNITARIO from COTACAO Q "
                      "join COTACAO_TIPO_MERCADORIA M on M.COD_COTACAO = Q.COD_COTACAO")
            .join(u'|');
    };
    fill(form);
    form.btnCalcular.click();
    EXPECT_EQ(form.edtTotalFrete.labelText(), "Total Frete");
    form.edtPeso.setText("-5");
    form.btnCalcular.click();
    EXPECT_NE(form.edtTotalFrete.labelText(), "Total Frete");
    EXPECT_FALSE(form.BtGravarClick());
    digita(form, {{"PESO", 500}});
    form.BtGravar.click();
    EXPECT_EQ(form.edtTotalFrete.labelText(), "Total Frete") << "the zeros of a save are no change";
    EXPECT_EQ(stored(), "100 500 10000");

    banco.execute("update TABELA_COMPOSICAO set VALOR = 300"); // meanwhile
    form.btnEditar2.click();
    digita(form, {{"SOLICITANTE", "paulo"}});
    form.BtGravar.click();
    EXPECT_EQ(stored(), "100 500 10000") << "what was quoted stands";
    form.btnEditar2.click();
    digita(form, {{"PESO", 1200}, {"VALOR_NF", 25000}});
    form.BtGravar.click();
    EXPECT_EQ(stored(), "360 1200 25000") << "price and goods of the new figures";

    form.btnEditar2.click();
    digita(form, {{"COD_ROTA", 2}});
    form.btnCalcular.click(); // which has no price
    digita(form, {{"COD_ROTA", 1}});
    form.BtGravar.click();
    EXPECT_EQ(stored(), "360 1200 25000");
    EXPECT_EQ(valor("select sum(VALOR) from COTACAO_COMPOSICAO"), "360");

    form.btnEditar2.click();
    digita(form, {{"COD_ROTA", 2}});
    form.BtGravar.click();
    EXPECT_TRUE(disse.last().startsWith("Não existe regra para a tabela na rota escolhida"));
    EXPECT_EQ(stored(), "0 1200 25000") << "no price rather than a wrong one";
}

TEST_F(Quotes, ATableGoesWithItsCustomer)
{
    banco.execute("insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL) values ('B', '90730003000173', 'VALE VERDE')");
    banco.execute("update CLIENTE set EMAIL = 'Ana@Alvorada.example' where CNPJ = '90720002000148'");
    TfrmCadCotacao form;
    fill(form);
    for (const char *other : {"90730003000173", "90740004000107"}) { // one without a table, one unknown
        EXPECT_EQ(form.TbPrincipal.value("COD_TABELA"), 0);
        digita(form, {{"CNPJ", other}});
        form.edtCnpjExit();
        EXPECT_TRUE(form.edtTabela.isEmpty()) << other;
        EXPECT_EQ(form.TbPrincipal.string("TELEFONE1") + form.TbPrincipal.string("EMAIL"), "") << other;
        digita(form, {{"CNPJ", "90720002000148"}});
        form.edtCnpjExit();
    }
    digita(form, {{"SOLICITANTE", "ANA"}, {"DESTNATARIO", "LOJA"}});
    ASSERT_TRUE(form.BtGravarClick()) << disse.last().toStdString();
    form.btnEditar2.click();
    digita(form, {{"CNPJ", "90740004000107"}});
    form.edtCnpjExit();
    EXPECT_EQ(form.TbPrincipal.string("NOME_CLIENTE"), "TECELAGEM ALVORADA") << "a stored one is only checked";

    form.BtInserir.click();
    digita(form, {{"NOME_CLIENTE", "CERÂMICA"}, {"CNPJ", "11222333000181"}}); // a caller says his name first
    form.edtCnpjExit();
    EXPECT_EQ(form.TbPrincipal.string("NOME_CLIENTE"), "CERÂMICA");
}

TEST_F(Quotes, WhoIsNotRegisteredIsTaxedByTheNumberThatHeHasNow)
{
    parameter("ICMS_POR_REGIME_TRIBUTACAO", 'T');
    tax("12, 'F', null, null, 'F'"); // for companies
    TfrmCadCotacao form;
    fill(form);
    const auto rateOf = [&](const char *number) {
        if (!form.Editando()) form.btnEditar2.click();
        digita(form, {{"CNPJ", number}});
        form.edtCnpjExit();
        digita(form, {{"NOME_CLIENTE", "NOVO"}, {"INSCRICAO", "ISENTO"}, {"COD_TABELA", 0}});
        if (form.TbPrincipal.money("VALOR_TOTAL").isZero()) form.btnCalcular.click();
        EXPECT_TRUE(form.BtGravarClick());
        return valor("select ALIQUOTA from COTACAO");
    };
    EXPECT_EQ(rateOf("52998224725"), "0");
    EXPECT_EQ(rateOf("11222333000181"), "12");
}

TEST_F(Quotes, ServesOthersAsACalculator)
{
    TfrmCadCotacao form;
    form.OutraTela = true;
    fill(form);
    form.btnCalcular.click();
    form.BtGravar.click();
    EXPECT_EQ(form.result(), QDialog::Accepted);
    EXPECT_EQ(form.edtTotalFrete.money(), Money(100));
}

} // namespace
