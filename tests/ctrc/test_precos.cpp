// What the printed rate table says is what a quote, a dispatch note and a bill of lading charge.
#include "conhecimentos.h"

#include "operations/dispatch/CadMinuta.h"
#include "pricing/CadCotacao.h"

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
        for (const QString &line : linesOf(mostrados.back(), 60).split(u'\n')) {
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
    const char *const weights[] = {"0,01",     "0,5",       "12,345",    "99,99",    "99,994",   "99,996",
                                   "100",      "100,001",   "100,004",   "100,005",  "100,006",  "100,01",
                                   "100,0149", "124,0311",  "340,126",   "500",      "999,99",   "999,994",
                                   "999,996",  "1000",      "1000,001",  "1000,004", "1000,005", "1000,0051",
                                   "1000,01",  "1000,0149", "1257,3126", "2500,555", "14000"};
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

// Worked out without the engine, from table 0: 48,00 up to 100,00 kg; 430,00 a tonne up to 1.000,00 kg, at least 48,00;
// above it 380,00, at least 430,00; 0,3 % of the nota; GRIS 0,15 %, at least 3,50; toll 4,20 for 100 kg, at least 4,20;
// despacho 8,00; at least 65,00 in all.
TEST_F(Precos, AtTheEndsOfTheBandsAreThoseOfTheTable)
{
    const struct
    {
        const char *weight, *invoice, *parts, *total;
    } cases[] = {// but for the 8,00
                 {"0,01", "1000", "48,00 + 3,00 + 3,50 + 4,20", "66,70"},
                 {"0,5", "1000", "48,00 + 3,00 + 3,50 + 4,20", "66,70"},
                 {"10", "100", "48,00 + 0,30 + 3,50 + 4,20", "65,00"},
                 {"10", "433,33", "48,00 + 1,30 + 3,50 + 4,20", "65,00"},
                 {"10", "500", "48,00 + 1,50 + 3,50 + 4,20", "65,20"},
                 {"99,99", "1000", "48,00 + 3,00 + 3,50 + 4,20", "66,70"},
                 {"99,994", "1000", "48,00 + 3,00 + 3,50 + 4,20", "66,70"},
                 {"99,996", "1000", "48,00 + 3,00 + 3,50 + 4,20", "66,70"},
                 {"100", "1000", "48,00 + 3,00 + 3,50 + 4,20", "66,70"},
                 {"100,004", "1000", "48,00 + 3,00 + 3,50 + 4,20", "66,70"},
                 {"100,005", "1000", "48,00 + 3,00 + 3,50 + 4,20", "66,70"},
                 {"100,006", "1000", "48,00 + 3,00 + 3,50 + 4,20", "66,70"},
                 {"100,01", "1000", "48,00 + 3,00 + 3,50 + 4,20", "66,70"},
                 {"111,62", "1000", "48,00 + 3,00 + 3,50 + 4,69", "67,19"},
                 {"111,64", "1000", "48,01 + 3,00 + 3,50 + 4,69", "67,20"},
                 {"112", "1000", "48,16 + 3,00 + 3,50 + 4,70", "67,36"},
                 {"500", "10000", "215,00 + 30,00 + 15,00 + 21,00", "289,00"},
                 {"999,99", "10000", "430,00 + 30,00 + 15,00 + 42,00", "525,00"},
                 {"999,996", "10000", "430,00 + 30,00 + 15,00 + 42,00", "525,00"},
                 {"1000", "10000", "430,00 + 30,00 + 15,00 + 42,00", "525,00"},
                 {"1000,004", "10000", "430,00 + 30,00 + 15,00 + 42,00", "525,00"},
                 {"1000,006", "10000", "430,00 + 30,00 + 15,00 + 42,00", "525,00"},
                 {"1000,01", "10000", "430,00 + 30,00 + 15,00 + 42,00", "525,00"},
                 {"1131", "10000", "430,00 + 30,00 + 15,00 + 47,50", "530,50"},
                 {"1131,57", "10000", "430,00 + 30,00 + 15,00 + 47,53", "530,53"},
                 {"1132", "10000", "430,16 + 30,00 + 15,00 + 47,54", "530,70"},
                 {"14000", "50000", "5320,00 + 150,00 + 75,00 + 588,00", "6.141,00"},
                 {"500", "2333,33", "215,00 + 7,00 + 3,50 + 21,00", "254,50"},
                 {"500", "2336,66", "215,00 + 7,01 + 3,50 + 21,00", "254,51"},
                 {"500", "2340", "215,00 + 7,02 + 3,51 + 21,00", "254,53"}};
    TfrmCadCotacao tela;
    tela.BtInserir.click();
    digita(tela, {{"INSCRICAO", "ISENTO"}, {"COD_ROTA", 1}, {"COD_TABELA", 0}, {"CIF_FOB", "C"}});
    for (const auto &c : cases) {
        digita(tela, {{"VALOR_NF", c.invoice}});
        pesa(tela, m(c.weight));
        tela.btnCalcular.click();
        EXPECT_EQ(tela.edtTotalFrete.text(), c.total) << c.weight << " kg, " << c.invoice << ": " << c.parts;
    }
}

TEST_F(Precos, AWeightThatNoBandTakesInIsNotLeftOutUnsaid)
{
    banco.execute("delete from TABELA_COMPOSICAO where INICIO > 1000");
    banco.execute("update TABELA_COMPOSICAO set INICIO = 1 where INICIO = 0.01");
    preenche();
    const auto diz = [this](auto calcula, const char *peso) {
        disse.clear();
        (this->*calcula)(m(peso), 10000);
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
    banco.execute("update TABELA_COMPOSICAO set INICIO = 50 where INICIO = 1");
    EXPECT_EQ(diz(&Precos::Cotado, "20"), "") << "light freight goes by its value";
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
            cotacao.btnCalcular.click();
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
        digita(tela, {{"INSCRICAO", "244002029119"},
                      {"CIF_FOB", "C"},
                      {"COD_ROTA", 1},
                      {"COD_TABELA", 0},
                      {"VALOR_NF", 10000},
                      {"PESO", 500}});
    }
    // What it costs, and whether the goods had to be confirmed.
    static QString calcula(Button &botao, MoneyEdit &total)
    {
        ModalScript modal;
        modal.then<TfrmMercadoriaEspecificas>([](TfrmMercadoriaEspecificas &tipos) {
            while (!tipos.cdsOutrasSelecionadas.isEmpty()) tipos.Exclui(tipos.Outras);
            if (tipos.cdsEspecificasSelecionadas.isEmpty()) tipos.Inclui(tipos.Especiais);
            tipos.BtGravar.click();
        });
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
    corrigeNota(50, 1000);
    EXPECT_EQ(calcula(), "50,00 confirmada");
    grava();
    EXPECT_EQ(linhas("select VALOR_UNITARIO, PESO, POSSUI_REGRA from CTRC_TIPO_MERCADORIA").join(u'|'), "1000 50 T");
    tela().btnEditar2.click();
    EXPECT_EQ(calcula(), "50,00") << "they were confirmed for this cargo";

    TfrmCadCotacao cotacao; // which has the usual goods at the usual price until somebody says otherwise
    cota(cotacao);
    EXPECT_EQ(calcula(cotacao.btnCalcular, cotacao.edtTotalFrete), "289,00");
    calcula(cotacao.btnTiposMercadoria, cotacao.edtTotalFrete);
    EXPECT_EQ(calcula(cotacao.btnCalcular, cotacao.edtTotalFrete), "500,00");
    digita(cotacao, {{"VALOR_NF", 2000}});
    EXPECT_EQ(calcula(cotacao.btnCalcular, cotacao.edtTotalFrete), "100,00 confirmada");
}

TEST_F(PrecoProprio, ByTheVolumeIsForAsManyAsAreTypedAndStandsInTheRemarks)
{
    especial(1);
    banco.execute("update TABELA_COMPOSICAO set NF = 'F', VARIAVEL = 'F', COBRAR_POR_VOLUME = 'T', VALOR = 12.5 "
                  "where TIPO_MERCADORIA = 'T'");
    preenche();
    digita(tela(), {{"OBS_NAO_IMPRESSO", "FRÁGIL"}});
    ModalScript modal;
    modal.then<TfrmMercadoriaEspecificas>([](TfrmMercadoriaEspecificas &tipos) {
        tipos.Exclui(tipos.Especiais);
        tipos.Inclui(tipos.Outras), tipos.Exclui(tipos.Outras); // thinks better of it
        tipos.Especiais.edtQuantidade.setMoney(4);
        tipos.Inclui(tipos.Especiais);
        tipos.BtGravar.click();
    });
    tela().btnTiposMercadoria.click();
    EXPECT_EQ(calcula(), "50,00");
    EXPECT_EQ(tela().TbPrincipal.string("OBS_NAO_IMPRESSO"), "DIVERSOS, Qtd: 4, Vlr Unt: 12.5\rFRÁGIL");
}

} // namespace
