// What the printed rate table says is what a quote, a dispatch note and a bill of lading charge.
#include "conhecimentos.h"

#include "customers/CadCliente.h"
#include "operations/dispatch/CadMinuta.h"
#include "pricing/CadCotacao.h"

#include <QTest>

namespace {

Money m(const char *text) { return *Money::fromText(text); }

// A line of the sheet, as a customer reads it.
struct Preco
{
    QString nome, unidade;
    Money de, ate, valor, minimo;

    bool Vale(Money peso) const { return peso.rounded(2) >= de && (ate.isZero() || peso.rounded(2) <= ate); }
    Money De(Money peso, Money nota) const
    {
        const Money price = unidade == u"R$/T"             ? Money::proportion(valor, peso, 1000, 2)
                            : unidade == u"%"              ? Money::proportion(valor, nota, 100, 2)
                            : nome.endsWith(u"POR 100 KG") ? Money::proportion(valor, peso, 100, 2)
                                                           : valor.rounded(2);
        return std::max(price, minimo);
    }
};

struct Precos : Conhecimentos
{
    void Reajusta(const char *porCento) // table 1 on all routes
    {
        const auto tela = dialogo("TfrmReajusteTabelaCalculoFrete");
        parte<LookupBox>(*tela, "edtTabela").setValue(1);
        parte<CheckBox>(*tela, "cbxTodasRotas").setChecked(true);
        parte<RadioGroup>(*tela, "rdgTipo").setIndex(0);
        parte<MoneyEdit>(*tela, "edtValor").setValue(porCento);
        tela->BtGravar.click();
    }
    std::vector<Preco> Imprime() // table 1, its first route
    {
        const auto tela = abre("TfrmCadTabela");
        tela->Localiza("COD_TABELA", 1);
        disse.answer(No).answer(No);
        parte<Button>(*tela, "btnImprimir").click();
        std::vector<Preco> prices;
        for (const QString &line : Ansi::decode(mostrados.back().toLines(60)).split(u'\n')) {
            static const QRegularExpression gap("\\s{2,}");
            QStringList cells = line.trimmed().split(gap);
            if (!prices.empty() && cells.size() == 1 && !cells[0].isEmpty()) break; // the next route
            if (cells.size() < 4 || cells[0] == u"Descrição") continue;
            const auto amount = [&] { return *Money::fromText(cells.takeLast()); };
            Preco price{.nome = cells.takeFirst(), .minimo = amount()};
            price.unidade = cells.takeLast();
            price.valor = amount();
            if (!cells.isEmpty()) price.de = *Money::fromText(cells[0]);
            if (cells.size() > 2) price.ate = *Money::fromText(cells[2]);
            prices.push_back(price);
        }
        return prices;
    }
    static QString PeloPapel(const std::vector<Preco> &prices, Money peso, Money nota)
    {
        Money total, least;
        for (const Preco &price : prices) {
            if (price.nome == u"FRETE MÍNIMO") least = price.valor;
            else if (price.Vale(peso)) total += price.De(peso, nota);
        }
        return std::max(total, least).toText();
    }

    // With the grams that an NF-e has.
    static void pesa(TFrModeloCadastro &tela, Money peso) { tela.TbPrincipal.set("PESO", QVariant::fromValue(peso)); }

    QString Cotado(Money peso, Money nota)
    {
        TfrmCadCotacao tela;
        tela.BtInserir.click();
        digita(tela, {{"CNPJ", cnpjAlvorada}});
        tela.edtCnpjExit();
        digita(tela, {{"COD_ROTA", 1}, {"CIF_FOB", "C"}, {"VALOR_NF", nota.toText()}});
        pesa(tela, peso);
        tela.btnCalcular.click();
        return tela.edtTotalFrete.text();
    }
    QString NaMinuta(Money peso, Money nota)
    {
        TfrmCadMinuta tela;
        tela.BtInserir.click();
        tela.Remetente.edtCnpj.setText(cnpjAlvorada);
        tela.Remetente.edtCnpjExit();
        digita(tela, {{"COD_ROTA", 1}, {"CIF_FOB", "C"}, {"VALOR_MERCADORIA", nota.toText()}});
        pesa(tela, peso);
        tela.btnCalcular.click();
        const QString total = tela.edtTotalFrete.text();
        tela.BtCancelar.click();
        return total;
    }
    void corrigeNota(Money peso, Money nota)
    {
        ModalScript modal;
        modal.then<TfrmNotasFiscaisCTRC>([&](TfrmNotasFiscaisCTRC &notas) {
            notas.BtEditar.click();
            notas.btnEditar2.click();
            digita(notas, {{"VALOR", nota.toText()}});
            pesa(notas, peso);
            EXPECT_TRUE(notas.BtGravarClick()) << qPrintable(disse.last());
        });
        tela().btnNotasFiscais.click();
    }
    QString NoConhecimento(Money peso, Money nota)
    {
        corrigeNota(peso, nota);
        EXPECT_TRUE(tela().btnCalcularClick()) << qPrintable(disse.last());
        return tela().edtTotalFrete.text();
    }
};

TEST_F(Precos, AreThoseOfThePrintedTable)
{
    Reajusta("7,5");
    const std::vector<Preco> prices = Imprime();
    ASSERT_EQ(prices.size(), 8u);
    preenche();
    const char *const weights[] = {
        "0,01",    "0,5",       "12,345",    "99,99",    "99,994",   "99,996",   "100",     "100,001",
        "100,004", "100,005",   "100,006",   "100,01",   "100,0149", "124,0311", "340,126", "500",
        "999,99",  "999,994",   "999,996",   "1000",     "1000,001", "1000,004", "1000,005", "1000,0051",
        "1000,01", "1000,0149", "1257,3126", "2500,555", "14000"};
    Money invoice = m("1976,63"), next = m("108055,50");
    for (const char *weight : weights) {
        SCOPED_TRACE(weight + (" kg, " + invoice.toText().toStdString()));
        const QString price = PeloPapel(prices, m(weight), invoice);
        EXPECT_EQ(Cotado(m(weight), invoice), price);
        EXPECT_EQ(NaMinuta(m(weight), invoice), price);
        EXPECT_EQ(NoConhecimento(m(weight), invoice), price);
        std::swap(invoice, next);
    }
}

TEST_F(Precos, AWeightThatNoBandTakesInIsNotLeftOutUnsaid)
{
    banco.execute("delete from TABELA_COMPOSICAO where INICIO > 1000");
    banco.execute("update TABELA_COMPOSICAO set INICIO = 1 where INICIO = 0.01");
    preenche();
    const auto diz = [this](auto calcula, const char *peso, int nota = 10000) {
        disse.clear();
        (this->*calcula)(m(peso), nota);
        return disse.texts().filter("nenhuma faixa de frete peso").join("").section(" inclui ", 1).section(" kg", 0, 0);
    };
    for (const auto calcula : {&Precos::Cotado, &Precos::NaMinuta, &Precos::NoConhecimento}) {
        EXPECT_EQ(diz(calcula, "0,5"), "0,50");
        EXPECT_EQ(diz(calcula, "1"), "");
        EXPECT_EQ(diz(calcula, "1000"), "");
        EXPECT_EQ(diz(calcula, "1500"), "1.500,00");
    }
    banco.execute("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, COD_ITEM_CTRC, "
                  "DESCRICAO, INICIO, FIM, PESO, NF, TIPO_MERCADORIA, VARIAVEL, VALOR, CALCULA_NO_FINAL, "
                  "COBRAR_SEMPRE, FRETE_FINAL) select next value for GEN_TABELA_COMPOSICAO, 1, 1, 4, 'VIAGEM', 5000, "
                  "14000, 'T', 'F', 'F', 'F', 2900, 'F', 'F', 'T' from RDB$DATABASE");
    EXPECT_EQ(diz(&Precos::Cotado, "14000"), "") << "a whole lorry";
    EXPECT_EQ(diz(&Precos::Cotado, "15000"), "15.000,00") << "more than it takes";
    banco.execute("update TABELA_COMPOSICAO set FLAG = '=' where FRETE_FINAL = 'T'");
    banco.execute("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, COD_ITEM_CTRC, "
                  "DESCRICAO, FIM, PESO, NF, TIPO_MERCADORIA, FRETE_FINAL, FLAG) "
                  "select next value for GEN_TABELA_COMPOSICAO, 1, 1, 4, 'ATÉ 5.000,00', 5000, 'F', 'T', 'F', 'T', '=' "
                  "from RDB$DATABASE");
    EXPECT_EQ(diz(&Precos::Cotado, "14000"), "14.000,00") << "worth more than the price for the whole trip allows";
    EXPECT_EQ(diz(&Precos::Cotado, "0,5", 100), "") << "it pays the least freight, as a whole kilo does";
    EXPECT_EQ(diz(&Precos::Cotado, "1500", 100), "1.500,00");
    banco.execute("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, COD_ITEM_CTRC, "
                  "DESCRICAO, PESO, NF, TIPO_MERCADORIA, COD_TIPO_MERCADORIA, VARIAVEL, DIVISOR, VALOR, "
                  "CALCULA_NO_FINAL, COBRAR_SEMPRE, FRETE_FINAL) "
                  "select next value for GEN_TABELA_COMPOSICAO, 1, 1, 4, 'CALÇADOS', 'T', 'F', 'T', 4, 'T', 1000, 5, "
                  "'F', 'F', 'F' from RDB$DATABASE");
    EXPECT_EQ(diz(&Precos::Cotado, "1500"), "1.500,00") << "what other goods pay is not for these";
    banco.execute("update TABELA_COMPOSICAO set COD_TIPO_MERCADORIA = 1, COD_ITEM_CTRC = 7 "
                  "where TIPO_MERCADORIA = 'T'");
    EXPECT_EQ(diz(&Precos::Cotado, "1500"), "1.500,00") << "which have a fee";
    banco.execute("update TABELA_COMPOSICAO set INICIO = 50 where INICIO = 1");
    EXPECT_EQ(diz(&Precos::Cotado, "20"), "") << "light freight goes by its value";
    banco.execute("update TABELA_COMPOSICAO set PESO = 'F' where COD_ITEM_CTRC = 4");
    EXPECT_EQ(diz(&Precos::Cotado, "1500"), "") << "which has no price by weight at all";
}

TEST_F(Precos, AValueThatNoBandTakesInIsNotLeftOutUnsaid)
{
    const auto percentual = [this](double de, double ate, const char *variavel = "T") {
        banco.execute("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, COD_ITEM_CTRC, "
                      "DESCRICAO, INICIO, FIM, NF, PESO, TIPO_MERCADORIA, VARIAVEL, DIVISOR, VALOR, CALCULA_NO_FINAL, "
                      "COBRAR_SEMPRE, FRETE_FINAL) select next value for GEN_TABELA_COMPOSICAO, 1, 1, 7, 'POR VALOR', "
                      ":de, :ate, 'T', 'F', 'F', :variavel, 100, 0.3, 'F', 'F', 'F' from RDB$DATABASE",
                      {{"de", de}, {"ate", ate}, {"variavel", variavel}});
    };
    preenche();
    const auto diz = [this](auto calcula, const char *nota) {
        disse.clear();
        (this->*calcula)(500, m(nota));
        return disse.texts().filter("nenhuma faixa").join("").section("nota de ", 1).section(".\r\n", 0, 0);
    };
    percentual(1, 500, "F");
    EXPECT_EQ(diz(&Precos::Cotado, "80000"), "") << "so much for small ones";
    percentual(1, 10000);
    percentual(10000.01, 50000);
    for (const auto calcula : {&Precos::Cotado, &Precos::NaMinuta, &Precos::NoConhecimento}) {
        EXPECT_EQ(diz(calcula, "50000"), "");
        EXPECT_EQ(diz(calcula, "80000"), "80.000,00");
    }
    percentual(50000.01, 0);
    EXPECT_EQ(diz(&Precos::Cotado, "80000"), "");
}

// Its total counts as typed, whatever it is of.
TEST_F(Precos, AQuoteThatABillAsksForIsThatOfTheBill)
{
    parametros("COD_ROTA = 1, IMBUTIR_ICMS = 'T'");
    banco.execute("update IMPOSTOS_REGRAS set CIF_FOB = 'C' where CONTRIBUINTE = 'T'");
    banco.execute("insert into IMPOSTOS_REGRAS (COD_IMPOSTO_REGRA, COD_IMPOSTO, COD_ROTA, CONTRIBUINTE, ALIQUOTA, "
                  "CIF_FOB) values (900, 1, 4, 'T', 7, 'F')");
    banco.execute("update TABELA_COMPOSICAO set TIPO_MERCADORIA = 'T', COD_TIPO_MERCADORIA = 3 "
                  "where COD_TABELA = 0 and COD_ROTA = 4 and DESCRICAO = 'FRETE VALOR'"); // car parts alone pay it
    preenche();
    digita(tela(), {{"COD_ROTA", 4}, {"TOMADOR_SERVICO", "DESTINARIO"}, {"VALOR_OUTROS", 15}});
    ModalScript modal;
    modal.then<TfrmMercadoriaEspecificas>([](TfrmMercadoriaEspecificas &tipos) {
        tipos.Outras.btnExcluir.click();
        tipos.Inclui(tipos.Especiais);
        tipos.BtGravar.click();
    });
    tela().btnTiposMercadoria.click();
    tela().btnCalcular.click();
    const QString total = tela().edtTotalFrete.text();
    const auto calculador = [&](const char *digitado) {
        modal.then<TfrmCadCotacao>([](TfrmCadCotacao &cotacao) {
            digita(cotacao, {{"SOLICITANTE", "ANA"}, {"DESTNATARIO", "LOJA"}});
            cotacao.BtGravar.click();
        });
        digita(tela(), {{"VALOR_TOTAL", digitado}});
        tela().btnCalculador.click();
        return tela().edtTotalFrete.text();
    };
    EXPECT_EQ(calculador("1"), total);
    banco.execute("delete from TABELA_COMPOSICAO");
    EXPECT_EQ(calculador("350"), "350,00") << "it has no price for this route";
}

TEST_F(Precos, AQuoteFollowsWhatIsCorrectedInItsCustomersRegister)
{
    TfrmCadCotacao tela;
    tela.BtInserir.click();
    digita(tela, {{"CNPJ", cnpjAlvorada}});
    tela.edtCnpjExit();
    digita(tela, {{"TELEFONE1", "1933334444"}, {"COD_ROTA", 1}, {"CIF_FOB", "C"}, {"VALOR_NF", 10000}, {"PESO", 500}});
    tela.btnCalcular.click();
    EXPECT_EQ(tela.edtTotalFrete.text(), "260,10");
    ModalScript modal;
    modal.then<TfrmCadCliente>([](TfrmCadCliente &cliente) {
        digita(cliente, {{"COD_TABELA", 0}, {"CNPJ", "11222333000181"}});
        cliente.BtGravar.click();
    });
    tela.btnEditarCliente.click();
    EXPECT_EQ(tela.TbPrincipal.string("TELEFONE1"), "1933334444");
    tela.btnCalcular.click();
    EXPECT_EQ(tela.edtTotalFrete.text(), "289,00");
    tela.edtCnpjExit(); // with his corrected number he is the same one
    EXPECT_EQ(tela.TbPrincipal.string("TELEFONE1"), "1933334444");
}

// ---- Goods with a price of their own --------------------------------------------------------------------------------

struct PrecoProprio : Precos
{
    void especial(int tabela) // 5 % of the value of what this carrier usually carries, and nothing else
    {
        banco.execute("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, COD_ITEM_CTRC, "
                      "DESCRICAO, PESO, NF, TIPO_MERCADORIA, COD_TIPO_MERCADORIA, VARIAVEL, DIVISOR, VALOR, "
                      "CALCULA_NO_FINAL, COBRAR_SEMPRE, FRETE_FINAL, FLAG) "
                      "select next value for GEN_TABELA_COMPOSICAO, :tabela, 1, 4, 'TECIDOS', 'F', 'T', 'T', "
                      "COD_TIPO_MERCADORIA, 'T', 100, 5, 'F', 'F', 'T', '=' from PARAMETROS_CTRC",
                      {{"tabela", tabela}});
    }
    static void cota(TfrmCadCotacao &tela) // by the table that has the price
    {
        tela.BtInserir.click();
        digita(tela, {{"INSCRICAO", "244002029119"}, {"CIF_FOB", "C"}, {"COD_ROTA", 1}, {"COD_TABELA", 0},
                      {"VALOR_NF", 10000}, {"PESO", 500}});
    }
    // One with a price of its own, in place of what was chosen before.
    void escolhe(Button &tiposDeMercadoria, const std::function<void(TfrmMercadoriaEspecificas &)> &informa)
    {
        ModalScript modal;
        modal.then<TfrmMercadoriaEspecificas>([&](TfrmMercadoriaEspecificas &tipos) {
            for (auto *aba : {&tipos.Especiais, &tipos.Outras})
                while (!aba->selecionadas.isEmpty()) tipos.Exclui(*aba);
            informa(tipos);
            tipos.Inclui(tipos.Especiais);
            tipos.BtGravar.click();
        });
        tiposDeMercadoria.click();
    }
    void escolhe(int quantas, Button &tiposDeMercadoria)
    {
        escolhe(tiposDeMercadoria, [=](auto &tipos) { tipos.Especiais.edtQuantidade.setMoney(quantas); });
    }
    // What it costs, and whether the goods had to be confirmed.
    QString calcula(Button &botao, MoneyEdit &total)
    {
        ModalScript modal;
        modal.then<TfrmMercadoriaEspecificas>([](TfrmMercadoriaEspecificas &tipos) { tipos.BtGravar.click(); });
        botao.click();
        return total.text() + (modal.opened().isEmpty() ? "" : " confirmada");
    }
    QString calcula() { return calcula(tela().btnCalcular, tela().edtTotalFrete); }
};

TEST_F(PrecoProprio, IsThatOfWhoeverPaysAndOfTheInvoiceAsItIs)
{
    especial(0);
    preenche();
    EXPECT_EQ(calcula(), "260,10");
    digita(tela(), {{"TOMADOR_SERVICO", "DESTINARIO"}});
    EXPECT_EQ(calcula(), "500,00 confirmada");
    EXPECT_EQ(calcula(), "500,00");
    EXPECT_EQ(NoConhecimento(50, 1000), "50,00");
    grava();
    EXPECT_EQ(linhas("select VALOR_UNITARIO, PESO, POSSUI_REGRA from CTRC_TIPO_MERCADORIA").join(u'|'), "1000 50 T");

    banco.execute("update CLIENTE set COD_TABELA = 1"); // meanwhile
    tela().btnEditar2.click();
    digita(tela(), {{"PESO_CUBADO", 500}});
    EXPECT_EQ(calcula(), Cotado(500, 1000));
}

TEST_F(PrecoProprio, StaysWhereTheGoodsAreOnlyLookedAt)
{
    especial(0);
    int nota = 4711;
    for (const QString preco : {"VALOR = 5", "VALOR = 125, NF = 'F', VARIAVEL = 'F', COBRAR_POR_VOLUME = 'T'"}) {
        banco.execute("update TABELA_COMPOSICAO set " + preco + " where TIPO_MERCADORIA = 'T'");
        preenche(nota++);
        digita(tela(), {{"TOMADOR_SERVICO", "DESTINARIO"}});
        escolhe(4, tela().btnTiposMercadoria);
        EXPECT_EQ(calcula(), "500,00");
        grava();
        banco.execute("update TABELA_COMPOSICAO set VALOR = VALOR * 2"); // for the next bills
        tela().btnEditar2.click();
        calcula(tela().btnTiposMercadoria, tela().edtTotalFrete);
        grava();
        EXPECT_EQ(tela().edtTotalFrete.text(), "500,00");
    }
}

TEST_F(PrecoProprio, IsThatOfTheTableThatAQuoteOrADispatchNoteHasNow)
{
    especial(0);
    const auto muda = [this](auto &tela, const char *valor) {
        digita(tela, {{"CIF_FOB", "C"}, {"COD_ROTA", 1}, {"COD_TABELA", 1}, {valor, 10000}, {"PESO", 500}});
        EXPECT_EQ(calcula(tela.btnCalcular, tela.edtTotalFrete), "260,10");
        digita(tela, {{"COD_TABELA", 0}});
        EXPECT_EQ(calcula(tela.btnCalcular, tela.edtTotalFrete), "500,00");
        digita(tela, {{valor, 2000}});
        EXPECT_EQ(calcula(tela.btnCalcular, tela.edtTotalFrete), "100,00");
    };
    TfrmCadCotacao cotacao;
    cotacao.BtInserir.click();
    digita(cotacao, {{"INSCRICAO", "244002029119"}});
    muda(cotacao, "VALOR_NF");
    TfrmCadMinuta minuta;
    minuta.BtInserir.click();
    muda(minuta, "VALOR_MERCADORIA");
}

TEST_F(PrecoProprio, ByTheVolumeIsForAsManyAsTheCargoHas)
{
    especial(0);
    banco.execute("update TABELA_COMPOSICAO set NF = 'F', VARIAVEL = 'F', COBRAR_POR_VOLUME = 'T', VALOR = 12.5 "
                  "where TIPO_MERCADORIA = 'T'");
    banco.execute("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, COD_ITEM_CTRC, "
                  "DESCRICAO, PESO, NF, TIPO_MERCADORIA, COD_TIPO_MERCADORIA, VARIAVEL, VALOR, COBRAR_POR_VOLUME) "
                  "select next value for GEN_TABELA_COMPOSICAO, 0, 1, 4, 'VIDROS', 'F', 'F', 'T', 4, 'F', 8, 'T' "
                  "from RDB$DATABASE");
    const auto confereDocumento = [this](auto &tela, const char *valor, const char *volumes) {
        digita(tela, {{"CIF_FOB", "C"}, {"COD_ROTA", 1}, {"COD_TABELA", 0}, {valor, 10000}, {"PESO", 500},
                      {volumes, 4}});
        ModalScript modal;
        modal.then<TfrmMercadoriaEspecificas>([](TfrmMercadoriaEspecificas &tipos) {
            tipos.cdsEspecificasDisponiveis.locate("COD_TIPO_MERCADORIA", 1);
            tipos.Inclui(tipos.Especiais); // all four are proposed
            EXPECT_EQ(tipos.focusWidget(), &tipos.BtGravar) << "Enter would add one of the others";
            tipos.BtGravar.click();
        });
        tela.btnTiposMercadoria.click();
        EXPECT_EQ(calcula(tela.btnCalcular, tela.edtTotalFrete), "50,00");
        digita(tela, {{"PESO", 600}, {valor, 11000}});
        QTest::keyClicks(campo(tela, volumes).widget(), "\b\b\b\b40"); // for a moment there are none
        EXPECT_EQ(calcula(tela.btnCalcular, tela.edtTotalFrete), "500,00");
    };
    TfrmCadCotacao cotacao;
    cotacao.BtInserir.click();
    digita(cotacao, {{"INSCRICAO", "244002029119"}});
    confereDocumento(cotacao, "VALOR_NF", "VOLUME");
    especial(1); // another table, another price, and the customer reads it
    banco.execute("update TABELA_COMPOSICAO set NF = 'F', VARIAVEL = 'F', COBRAR_POR_VOLUME = 'T', VALOR = 15 "
                  "where TIPO_MERCADORIA = 'T' and COD_TABELA = 1");
    digita(cotacao, {{"COD_TABELA", 1}});
    EXPECT_EQ(calcula(cotacao.btnCalcular, cotacao.edtTotalFrete), "600,00");
    EXPECT_EQ(cotacao.TbPrincipal.string("OBS"), "TECIDOS  , Qtd: 40  , Vlr Unt: 15\r");
    TfrmCadMinuta minuta;
    minuta.BtInserir.click();
    confereDocumento(minuta, "VALOR_MERCADORIA", "QUANTIDADE");

    banco.execute("update TABELA_COMPOSICAO set COBRAR_POR_VOLUME = null"); // as the editor of single rules leaves it
    const auto corrigeVolumes = [this](int volumes) {
        ModalScript modal;
        modal.then<TfrmNotasFiscaisCTRC>([volumes](TfrmNotasFiscaisCTRC &notas) {
            notas.BtEditar.click();
            notas.btnEditar2.click();
            digita(notas, {{"VOLUMES", volumes}, {"PESO", 100 * volumes}});
            notas.BtGravar.click();
        });
        tela().btnNotasFiscais.click();
    };
    preenche();
    digita(tela(), {{"TOMADOR_SERVICO", "DESTINARIO"}});
    const auto conta = [this](int quantas) { escolhe(quantas, tela().btnTiposMercadoria); };
    conta(4);
    EXPECT_EQ(calcula(), "50,00");
    corrigeVolumes(40);
    EXPECT_EQ(calcula(), "500,00");
    {
        ModalScript modal;
        modal.then<TfrmNotasFiscaisCTRC>([](TfrmNotasFiscaisCTRC &notas) { notas.BtExcluir.click(); });
        disse.answer(Yes);
        tela().btnNotasFiscais.click();
    }
    incluiNota(4712); // in its place
    EXPECT_EQ(calcula(), "50,00");
    corrigeVolumes(40);
    conta(30); // the others go free
    corrigeVolumes(50);
    EXPECT_EQ(calcula(), "375,00 confirmada");

    grava();
    parametros("TIPO_MERCADORIA_APTO_ALTERACAO = 'F'");
    tela().btnEditar2.click();
    corrigeVolumes(80);
    EXPECT_EQ(calcula(), "375,00");
    EXPECT_THAT(disse.last(), Contem("confira o total"));
}

TEST_F(PrecoProprio, OfEachOfSeveralIsForAsManyAsAreTyped)
{
    especial(0);
    banco.execute("update TABELA_COMPOSICAO set NF = 'F', VARIAVEL = 'F', VALOR = 12.5 where TIPO_MERCADORIA = 'T'");
    TfrmCadMinuta minuta;
    minuta.BtInserir.click();
    digita(minuta, {{"CIF_FOB", "C"}, {"COD_ROTA", 1}, {"COD_TABELA", 0}, {"VALOR_MERCADORIA", 10000}, {"PESO", 500},
                    {"QUANTIDADE", 4}});
    escolhe(4, minuta.btnTiposMercadoria);
    EXPECT_EQ(calcula(minuta.btnCalcular, minuta.edtTotalFrete), "50,00");
    QTest::keyClicks(campo(minuta, "QUANTIDADE").widget(), "\b\b\b\b16"); // for a moment there is one
    EXPECT_EQ(calcula(minuta.btnCalcular, minuta.edtTotalFrete), "200,00");
}

TEST_F(PrecoProprio, CountsWhereNobodyHasSaidWhichGoodsTheyAre)
{
    for (const int tabela : {0, 1}) especial(tabela);
    banco.execute("update TABELA_COMPOSICAO set NF = 'F', VARIAVEL = 'F', COBRAR_POR_VOLUME = 'T', VALOR = 12.5, "
                  "FRETE_FINAL = 'F' where TIPO_MERCADORIA = 'T'");
    banco.execute("delete from TABELA_COMPOSICAO where TIPO_MERCADORIA = 'F' and COD_TABELA = 0");
    banco.execute("update TABELA_COMPOSICAO set COD_TIPO_MERCADORIA = 4, COD_ITEM_CTRC = 7 "
                  "where TIPO_MERCADORIA = 'T' and COD_TABELA = 1");
    const auto comeca = [](auto &tela, const char *valor, const char *volumes) {
        digita(tela, {{"CIF_FOB", "C"}, {"COD_ROTA", 1}, {"COD_TABELA", 1}, {valor, 10000}, {"PESO", 500},
                      {volumes, 4}});
        tela.btnCalcular.click();
        EXPECT_EQ(tela.edtTotalFrete.text(), "260,10") << "a surcharge on other goods is no question";
        digita(tela, {{"COD_TABELA", 0}});
    };
    const auto calcula = [](auto &tela) {
        ModalScript modal;
        modal.then<TfrmMercadoriaEspecificas>([](TfrmMercadoriaEspecificas &tipos) {
            tipos.Inclui(tipos.Especiais);
            tipos.BtGravar.click();
        });
        tela.btnCalcular.click();
        return tela.edtTotalFrete.text() + (modal.opened().isEmpty() ? "" : " escolhida");
    };
    for (const char *const quais : {"", " escolhida"}) { // the usual ones, and others
        TfrmCadCotacao cotacao;
        cotacao.BtInserir.click();
        digita(cotacao, {{"INSCRICAO", "244002029119"}});
        comeca(cotacao, "VALOR_NF", "VOLUME");
        EXPECT_EQ(calcula(cotacao), QString("50,00") + quais);
        TfrmCadMinuta minuta;
        minuta.BtInserir.click();
        comeca(minuta, "VALOR_MERCADORIA", "QUANTIDADE");
        EXPECT_EQ(calcula(minuta), QString("50,00") + quais);
        banco.execute("update TABELA_COMPOSICAO set COD_TIPO_MERCADORIA = 4 where TIPO_MERCADORIA = 'T'");
    }
}

TEST_F(PrecoProprio, IsMissedWhereOnlyOtherGoodsHaveOne)
{
    especial(0);
    banco.execute("delete from TABELA_COMPOSICAO where TIPO_MERCADORIA = 'F' and COD_TABELA = 0 "
                  "and COD_ITEM_CTRC <> 2");
    banco.execute("update TABELA_COMPOSICAO set COD_TIPO_MERCADORIA = 4, FRETE_FINAL = 'F', FLAG = null "
                  "where TIPO_MERCADORIA = 'T'");
    TfrmCadCotacao cotacao;
    cota(cotacao);
    constexpr int fretePeso = 4, outroItem = 7; // beside a freight by value that is a surcharge
    for (const auto &[outras, item] : {std::pair(true, fretePeso), {true, outroItem}, {false, fretePeso}}) {
        banco.execute("update TABELA_COMPOSICAO set COD_ITEM_CTRC = :item where TIPO_MERCADORIA = 'T'",
                      {{"item", item}});
        ModalScript modal;
        modal.then<TfrmMercadoriaEspecificas>([outras = outras](TfrmMercadoriaEspecificas &tipos) {
            while (!tipos.cdsOutrasSelecionadas.isEmpty()) tipos.Exclui(tipos.Outras);
            tipos.Inclui(outras ? tipos.Outras : tipos.Especiais);
            tipos.BtGravar.click();
        });
        cotacao.btnTiposMercadoria.click();
        disse.clear();
        EXPECT_EQ(calcula(cotacao.btnCalcular, cotacao.edtTotalFrete), outras ? "8,00" : "508,00");
        EXPECT_EQ(disse.last().contains("tem frete para outras mercadorias"), outras && item == fretePeso)
            << disse.last().toStdString();
    }
    banco.execute("update TABELA_COMPOSICAO set PESO = 'T', NF = 'F', DIVISOR = 1000 where TIPO_MERCADORIA = 'T'");
    for (const int peso : {300, 500}) { // of 500
        escolhe(cotacao.btnTiposMercadoria, [=](auto &tipos) { tipos.Especiais.edtPeso.setMoney(peso); });
        disse.clear();
        EXPECT_EQ(calcula(cotacao.btnCalcular, cotacao.edtTotalFrete), peso == 300 ? "9,50" : "10,50");
        EXPECT_EQ(disse.last().contains("e não para 200,00 kg sem tipo"), peso == 300) << disse.last().toStdString();
    }
}

TEST_F(PrecoProprio, CountsAlsoWhereTheGoodsAreFoundAmongAllOthers)
{
    banco.execute("delete from TABELA_COMPOSICAO where COD_TABELA = 1");
    especial(1);
    banco.execute("update TABELA_COMPOSICAO set FRETE_FINAL = 'F', FLAG = null where TIPO_MERCADORIA = 'T'");
    preenche(); // they are taken from there
    EXPECT_EQ(calcula(), "500,00");
    const auto emPartes = [this] {
        ModalScript modal;
        modal.then<TfrmMercadoriaEspecificas>([](TfrmMercadoriaEspecificas &tipos) {
            while (!tipos.cdsEspecificasSelecionadas.isEmpty()) tipos.Exclui(tipos.Especiais);
            for (const auto &[valor, peso] : {std::pair(400, 200), {600, 300}}) { // of two notas
                tipos.Outras.edtValorUnitario.setMoney(valor);
                tipos.Outras.edtQuantidade.setMoney(10);
                tipos.Outras.edtPeso.setMoney(peso);
                tipos.cdsOutrasDisponiveis.locate("COD_TIPO_MERCADORIA", 1);
                tipos.Inclui(tipos.Outras); // a part is shown with its price first
                tipos.Inclui(tipos.Especiais);
            }
            tipos.BtGravar.click();
        });
        tela().btnTiposMercadoria.click();
        EXPECT_EQ(tela().cdsRegraMercadoria.countRows(), 2);
        return calcula();
    };
    EXPECT_EQ(emPartes(), "500,00");
    banco.execute("update TABELA_COMPOSICAO set NF = 'F', VARIAVEL = 'F', VALOR = 50 where TIPO_MERCADORIA = 'T'");
    EXPECT_EQ(emPartes(), "50,00") << "a fee for all of them";
    banco.execute("update TABELA_COMPOSICAO set COBRAR_POR_VOLUME = 'T', VALOR = 1.5 where TIPO_MERCADORIA = 'T'");
    EXPECT_EQ(emPartes(), "30,00") << "for each of ten, twice";
}

TEST_F(PrecoProprio, ThatNoBandTakesInIsNotLeftOutUnsaid)
{
    especial(0);
    banco.execute("update TABELA_COMPOSICAO set NF = 'F', VARIAVEL = 'F', COBRAR_POR_VOLUME = 'T', VALOR = 12.5, "
                  "INICIO = 10, FIM = 50 where TIPO_MERCADORIA = 'T'");
    TfrmCadCotacao tela;
    cota(tela);
    for (const auto &[volumes, dito] : {std::pair(5, ""), {50, ""}, {60, "60,00 volumes"}}) { // few are free
        disse.clear();
        digita(tela, {{"VOLUME", volumes}});
        tela.btnCalcular.click();
        EXPECT_EQ(disse.texts().filter("nenhuma faixa").join("").section(" inclui ", 1).section(".\r", 0, 0), dito);
    }
}

TEST_F(PrecoProprio, ForEachVolumeMayDependOnWhatTheGoodsAreWorth)
{
    especial(0);
    banco.execute("update TABELA_COMPOSICAO set VARIAVEL = 'F', COBRAR_POR_VOLUME = 'T', VALOR = 12.5, "
                  "INICIO = 5000.01 where TIPO_MERCADORIA = 'T'");
    TfrmCadCotacao cotacao;
    cota(cotacao);
    digita(cotacao, {{"VOLUME", 4}});
    escolhe(4, cotacao.btnTiposMercadoria);
    EXPECT_EQ(calcula(cotacao.btnCalcular, cotacao.edtTotalFrete), "50,00");
}

// All of a type's prices are charged, also that for each volume where nobody has thought of their number.
TEST_F(PrecoProprio, IsTheSameByWhicheverOfThemTheGoodsAreChosen)
{
    especial(0);
    banco.execute("update TABELA_COMPOSICAO set FRETE_FINAL = 'F', FLAG = null where TIPO_MERCADORIA = 'T'");
    const auto confere = [this](auto &tela, const char *valor, const char *volumes, const QString &total) {
        for (const char *preco : {"TECIDOS", "TECIDOS POR VOLUME"}) {
            digita(tela, {{"CIF_FOB", "C"}, {"COD_ROTA", 1}, {"COD_TABELA", 0}, {valor, 10000}, {"PESO", 500},
                          {volumes, 3}});
            escolhe(tela.btnTiposMercadoria, [=](auto &tipos) { // three, each of a third of the nota's value
                tipos.cdsEspecificasDisponiveis.locate("Descricao", preco);
            });
            EXPECT_EQ(calcula(tela.btnCalcular, tela.edtTotalFrete), total) << preco;
        }
    };
    TfrmCadCotacao cotacao;
    cotacao.BtInserir.click();
    digita(cotacao, {{"INSCRICAO", "244002029119"}});
    TfrmCadMinuta minuta;
    minuta.BtInserir.click();
    banco.execute("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, COD_ITEM_CTRC, "
                  "DESCRICAO, PESO, NF, TIPO_MERCADORIA, COD_TIPO_MERCADORIA, VARIAVEL, VALOR, COBRAR_POR_VOLUME, "
                  "CALCULA_NO_FINAL, COBRAR_SEMPRE, FRETE_FINAL) "
                  "select next value for GEN_TABELA_COMPOSICAO, 0, 1, 4, 'TECIDOS POR VOLUME', 'F', 'F', 'T', "
                  "COD_TIPO_MERCADORIA, 'F', 12.5, 'T', 'F', 'F', 'F' from PARAMETROS_CTRC");
    const QString total = "781,50"; // 500,00 and 37,50 beside the freight by weight, and no GRIS of what a third leaves
    confere(cotacao, "VALOR_NF", "VOLUME", total);
    confere(minuta, "VALOR_MERCADORIA", "QUANTIDADE", total);

    especial(1); // which has no price for a volume
    digita(cotacao, {{"COD_TABELA", 1}});
    EXPECT_EQ(calcula(cotacao.btnCalcular, cotacao.edtTotalFrete), "500,00");
    digita(cotacao, {{"COD_TABELA", 0}});
    EXPECT_EQ(calcula(cotacao.btnCalcular, cotacao.edtTotalFrete), total);
    digita(cotacao, {{"COD_TABELA", 1}, {"VOLUME", {}}}); // nobody has counted them when the other table has one
    calcula(cotacao.btnCalcular, cotacao.edtTotalFrete);
    digita(cotacao, {{"COD_TABELA", 0}});
    EXPECT_TRUE(calcula(cotacao.btnCalcular, cotacao.edtTotalFrete).endsWith("confirmada"));

    banco.execute("delete from TABELA_COMPOSICAO where COD_TABELA = 0 and DESCRICAO = 'TECIDOS'");
    banco.execute("update TABELA_COMPOSICAO set PESO = 'T', NF = 'F', INICIO = 0.01, FIM = 1000 "
                  "where TIPO_MERCADORIA = 'T'"); // by the tonne in one table, so much for each in the other
    digita(cotacao, {{"COD_TABELA", 1}});
    escolhe(1, cotacao.btnTiposMercadoria);
    digita(cotacao, {{"COD_TABELA", 0}});
    EXPECT_TRUE(calcula(cotacao.btnCalcular, cotacao.edtTotalFrete).endsWith("confirmada"));
}

TEST_F(PrecoProprio, OfTwoKindsLeavesLessOfTheNotaForTheOthersAndSaysSo)
{
    for (const int item : {4, 3}) {
        especial(0);
        banco.execute("update TABELA_COMPOSICAO set FRETE_FINAL = 'F', FLAG = null, COD_ITEM_CTRC = :item, "
                      "DESCRICAO = 'TECIDOS ' || :item where DESCRICAO = 'TECIDOS'", {{"item", item}});
    }
    TfrmCadCotacao cotacao;
    cota(cotacao);
    for (const int valor : {10000, 4000}) {
        escolhe(cotacao.btnTiposMercadoria, [=](auto &tipos) { tipos.Especiais.edtValorUnitario.setMoney(valor); });
        disse.clear();
        cotacao.btnCalcular.click();
        EXPECT_EQ(disse.last().contains("sobre 2.000,00, e não sobre 6.000,00"), valor == 4000)
            << disse.last().toStdString();
    }
}

// A dispatch note asks for no value: what isn't proposed isn't charged.
TEST_F(PrecoProprio, OfTwoTypesInADispatchNoteIsThatOfTheWholeNota)
{
    especial(0);
    banco.execute("update TABELA_COMPOSICAO set FRETE_FINAL = 'F', FLAG = null where TIPO_MERCADORIA = 'T'");
    banco.execute("insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, COD_ITEM_CTRC, "
                  "DESCRICAO, PESO, NF, TIPO_MERCADORIA, COD_TIPO_MERCADORIA, VARIAVEL, DIVISOR, VALOR, "
                  "CALCULA_NO_FINAL, COBRAR_SEMPRE, FRETE_FINAL) "
                  "select next value for GEN_TABELA_COMPOSICAO, 0, 1, 4, 'CALÇADOS', 'F', 'T', 'T', 4, 'T', 100, 5, "
                  "'F', 'F', 'F' from RDB$DATABASE");
    TfrmCadMinuta minuta;
    minuta.BtInserir.click();
    digita(minuta, {{"CIF_FOB", "C"}, {"COD_ROTA", 1}, {"COD_TABELA", 0}, {"VALOR_MERCADORIA", 10000}, {"PESO", 500}});
    ModalScript modal;
    modal.then<TfrmMercadoriaEspecificas>([](TfrmMercadoriaEspecificas &tipos) {
        tipos.Especiais.edtValorUnitario.setMoney(4000);
        tipos.Especiais.edtPeso.setMoney(200);
        tipos.Inclui(tipos.Especiais);
        tipos.Inclui(tipos.Especiais);
        tipos.BtGravar.click();
    });
    minuta.btnTiposMercadoria.click();
    EXPECT_EQ(calcula(minuta.btnCalcular, minuta.edtTotalFrete), "744,00"); // 500,00 beside the freight by weight
}

TEST_F(PrecoProprio, IsAskedAboutWhenTheVolumesChangeOnlyIfTheyWereCounted)
{
    especial(0);
    const struct
    {
        const char *preco;
        int volumes, contadas;
        QString total, depois;
    } casos[] = {{"PESO = 'T', VARIAVEL = 'T', VALOR = 5", 4, 4, "25,00", "25,00"},
                 {"PESO = 'F', VARIAVEL = 'F', VALOR = 12.5", 1, 1, "12,50", "12,50 confirmada"},
                 {"PESO = 'F', VARIAVEL = 'F', VALOR = 12.5", 4, 1, "12,50", "12,50"}}; // one price for all four
    for (const auto &caso : casos) {
        SCOPED_TRACE(caso.volumes);
        banco.execute(QString("update TABELA_COMPOSICAO set NF = 'F', ") + caso.preco + " where TIPO_MERCADORIA = 'T'");
        TfrmCadMinuta tela;
        tela.BtInserir.click();
        digita(tela, {{"CIF_FOB", "C"}, {"COD_ROTA", 1}, {"COD_TABELA", 0}, {"VALOR_MERCADORIA", 10000},
                      {"PESO", 500}, {"QUANTIDADE", caso.volumes}});
        escolhe(caso.contadas, tela.btnTiposMercadoria);
        EXPECT_EQ(calcula(tela.btnCalcular, tela.edtTotalFrete), caso.total);
        digita(tela, {{"QUANTIDADE", 40}});
        EXPECT_EQ(calcula(tela.btnCalcular, tela.edtTotalFrete), caso.depois);
    }
}

TEST_F(PrecoProprio, OfSeveralTypesIsConfirmedForEachCargo)
{
    especial(1);
    preenche();
    const auto metade = [](TfrmMercadoriaEspecificas &tipos) { // and half of something else
        for (auto *aba : {&tipos.Especiais, &tipos.Outras})
            while (!aba->selecionadas.isEmpty()) tipos.Exclui(*aba);
        const Money valor = Money::proportion(tipos.ValorCalculo, 1, 2), peso = Money::proportion(tipos.peso, 1, 2);
        for (TfrmMercadoriaEspecificas::Aba *aba : {&tipos.Especiais, &tipos.Outras}) {
            aba->edtValorUnitario.setMoney(valor);
            aba->edtPeso.setMoney(peso);
            aba->edtQuantidade.setMoney(1);
            tipos.Inclui(*aba);
        }
        tipos.BtGravar.click();
    };
    for (const auto &[nota, total] : {std::pair(10000, "250,00"), std::pair(1000, "25,00")}) {
        corrigeNota(50, nota);
        ModalScript modal;
        modal.then<TfrmMercadoriaEspecificas>(metade);
        if (nota == 10000) tela().btnTiposMercadoria.click(); // afterwards it is asked for
        EXPECT_TRUE(tela().btnCalcularClick());
        EXPECT_EQ(tela().edtTotalFrete.text(), total);
        EXPECT_EQ(modal.opened().size(), 1);
    }
}

} // namespace
