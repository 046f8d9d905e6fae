#include "base/ansi.h"
#include "base/clock.h"
#include "base/message.h"
#include "base/money.h"
#include "base/paths.h"
#include "base/rotinas.h"

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

static std::string s(const QString &text) { return text.toStdString(); }

TEST(Money, RoundsHalvesToEven)
{
    const struct
    {
        double value;
        const char *places4, *cents;
    } cases[] = {{2.675, "2.6750", "2.68"},   {2.665, "2.6650", "2.66"},   {-2.665, "-2.6650", "-2.66"},
                 {0.00005, "0.0000", "0.00"}, {0.00015, "0.0002", "0.00"}, {116.822, "116.8220", "116.82"}};
    for (const auto &c : cases) {
        EXPECT_EQ(s(Money::fromDouble(c.value).toPlain(4)), c.places4) << c.value;
        EXPECT_EQ(s(Money::fromDouble(c.value).toPlain(2)), c.cents) << c.value;
    }
    const Money value = *Money::fromText("12,34");
    EXPECT_EQ(s((value * *Money::fromText("1,1")).toPlain(4)), "13.5740");
    EXPECT_EQ(s((Money(10) / Money(3)).toPlain(4)), "3.3333");
    const Money price = *Money::fromText("150,1234"), weight = *Money::fromText("100,5505");
    EXPECT_EQ(s(Money::proportion(price, weight, 1000, 2).toPlain(4)), "15.0900") << "15,09498, not 15,0950";
}

TEST(Money, ReadsWhatPeopleType)
{
    const struct
    {
        const char *text, *value;
    } cases[] = {{"1.234,56", "1234.56"},  {"1234,5", "1234.5"}, {"1234.56", "1234.56"},   {"1.234", "1234"},
                 {"-0,5", "-0.5"},         {" 7 ", "7"},         {"1.234.567", "1234567"}, {",5", "0.5"},
                 {"0,00005", "0"},         {"9,99999", "10"},    {"0.500", "0.5"},         {"-0.125", "-0.125"},
                 {"1234.567", "1234.567"}, {".500", "0.5"}};
    for (const auto &c : cases) {
        const auto read = Money::fromText(c.text);
        ASSERT_TRUE(read) << c.text;
        EXPECT_EQ(s(read->toShortest()), c.value) << c.text;
    }
    for (const char *text :
         {"", "abc", "1,2,3", "12a", "-", "999999999999999999999", "1.2.3", "12.34,5", "1.234,5.6", "0.500,1", "."})
        EXPECT_FALSE(Money::fromText(text)) << text;
    EXPECT_EQ(s(Money(-1234567).toText()), "-1.234.567,00");
}

TEST(Money, ReadsFilesByTheirOwnRule)
{
    EXPECT_EQ(Money::fromPlain("1.500"), Money::fromCents(150));
    EXPECT_EQ(Money::fromPlain("-000000000000000012.5"), Money::fromCents(-1250));
    for (const char *text : {"", "1,5", "1.234.567", "1e3"}) EXPECT_FALSE(Money::fromPlain(text)) << text;
}

TEST(Money, NeverBecomesAnotherNumberSilently)
{
    static_assert(!std::is_constructible_v<Money, double> && !std::is_convertible_v<float, Money>);
    EXPECT_EQ(s(Money(qint64(3000000000)).toShortest()), "3000000000");
    const Money large = qint64(99999999999), largest = Money::fromParts(std::numeric_limits<qint64>::max());
    EXPECT_THROW(large * 99999, std::overflow_error);
    EXPECT_THROW(largest + 1, std::overflow_error);
    EXPECT_THROW(Money(largest.parts()), std::overflow_error);
    EXPECT_THROW(Money::fromDouble(1e300), std::overflow_error);
    EXPECT_THROW(large / 0, std::domain_error);
    EXPECT_THROW(Money::proportion(1, 2, 0), std::domain_error);
}

TEST(Ansi, GoesThereAndBack)
{
    const QString text = QStringLiteral("São João – 10 € “ação”");
    EXPECT_EQ(Ansi::encode(text).size(), text.size());
    EXPECT_EQ(s(Ansi::decode(Ansi::encode(text))), s(text));
    EXPECT_EQ(Ansi::encode(QStringLiteral("a→b")), QByteArray("a?b"));
}

TEST(Paths, FindsStoredWindowsPathsWhateverTheirCase)
{
    QTemporaryDir home;
    Paths::setProgramFolder(home.path());
    QDir(home.path()).mkpath("CTE/Transmitidos/2026");
    QFile(home.path() + "/CTE/Transmitidos/2026/Nota.xml").open(QIODevice::WriteOnly);

    EXPECT_EQ(Paths::real("cte\\transmitidos\\2026\\NOTA.XML"), home.path() + "/CTE/Transmitidos/2026/Nota.xml");
    EXPECT_EQ(Paths::real("C:\\cte\\novo\\"), home.path() + "/CTE/novo/");
    EXPECT_EQ(Paths::real(home.path() + "/cte"), home.path() + "/CTE");
    EXPECT_EQ(Paths::real("file:///tmp/Foto da%20avaria %231.jpg"), "/tmp/Foto da avaria #1.jpg");
    Paths::map("\\\\SERVIDOR\\xml", home.path() + "/CTE");
    EXPECT_EQ(Paths::real("\\\\servidor\\XML\\transmitidos"), home.path() + "/CTE/Transmitidos");
    EXPECT_EQ(Paths::fileName("../a:b"), ".._a_b");
    EXPECT_EQ(Paths::fileName(".."), "_");
}

TEST(Rotinas, ChecksDocumentsByTheirDigits)
{
    const struct
    {
        const char *text;
        bool valid;
        char16_t kind;
        const char *message;
    } cases[] = {{"529.982.247-25", true, u'F', ""},           {"529.982.247-26", false, u'F', "CPF inválido"},
                 {"11111111111", false, u'F', "CPF inválido"}, {"22222222222", true, u'F', ""},
                 {"11.222.333/0001-81", true, u'J', ""},       {"11.222.333/0001-82", false, u'J', "CNPJ inválido"},
                 {"123", false, u'?', "Dígitos insuficientes"}};
    for (const auto &c : cases) {
        QChar kind = u'?';
        QString message;
        EXPECT_EQ(ValidaDocumento(c.text, kind, message), c.valid) << c.text;
        EXPECT_EQ(kind, QChar(c.kind)) << c.text;
        EXPECT_EQ(s(message), c.message) << c.text;
    }
    // 11 digits 2.0114.10 weigh 7 4 1 8 5 2 1 6 3 7 4
    QString message;
    int valid = 0;
    for (int digit = 0; digit < 10; ++digit) valid += ValidaCei("27064550121" + QString::number(digit), message);
    EXPECT_EQ(valid, 1);
    EXPECT_TRUE(TelefoneValido("") && TelefoneValido("(31) 3333-4444") && !TelefoneValido("333344445"));
    EXPECT_TRUE(CepValido("") && CepValido("30110-000") && !CepValido("3011000"));
    EXPECT_EQ(s(FormataCpfCnpj("11222333000181")), "11.222.333/0001-81");
    // As it was typed long ago.
    for (const char *cep : {"13034000", "13034-000"}) EXPECT_EQ(s(FormataCep(cep)), "13.034-000");
    EXPECT_EQ(s(FormataTelefone("1933330201 ")), "(19)3333-0201");
    for (const char *fone : {"(19)99999-0201", "3232-1234/35", "08001234567", ""})
        EXPECT_EQ(s(FormataTelefone(fone)), fone);
}

TEST(Rotinas, CheckDigitsAndDueDateFactor)
{
    EXPECT_EQ(s(Modulo10("001905009")), "5"); // first field of a published bank slip
    EXPECT_EQ(s(Modulo11("0019373700000001000500940144816060680935031", 9)), "3");
    EXPECT_EQ(s(Modulo11("1", 9, true)), "2");
    const struct
    {
        QDate day;
        const char *factor;
    } cases[] = {{{1997, 10, 8}, "1"}, {{2000, 7, 3}, "1000"}, {{2025, 2, 21}, "9999"}, {{2025, 2, 22}, "10000"}};
    for (const auto &c : cases) EXPECT_EQ(s(FatorVencimento(c.day)), c.factor);
}

TEST(Rotinas, AmountsInWords)
{
    const struct
    {
        const char *value, *words;
    } cases[] = {{"1234,56", "Um Mil, Duzentos e Trinta e Quatro Reais, e Cinquenta e Seis Centavos"},
                 {"1000", "Um Mil Reais."},
                 {"100", "cem Reais."},
                 {"1,01", "Um Real, e Um Centavo"},
                 {"0,50", "Cinquenta Centavos"},
                 {"1001", "Um Mil, Um Reais."},
                 {"0", ""},
                 {"15", "Quinze Reais."},
                 {"1000000", "Um Milhão de Reais."},
                 {"2000001", "Dois Milhões, Um Reais."},
                 {"1250000,10", "Um Milhão, Duzentos e Cinquenta Mil Reais, e Dez Centavos"}};
    for (const auto &c : cases) EXPECT_EQ(s(ValorPorExtenso(*Money::fromText(c.value))), c.words);

    Message::Script script;
    EXPECT_EQ(s(ValorPorExtenso(1000000000)), "");
    EXPECT_TRUE(script.last().startsWith("O valor está fora do intervalo permitido."));
}

TEST(Rotinas, Texts)
{
    EXPECT_EQ(s(AjustaTexto("José", 6, true)), "JOSE  ");
    EXPECT_EQ(s(AjustaTexto("123", 5, false, u'0')), "00123");
    EXPECT_EQ(s(AjustaTexto("123456", 3, false)), "456");
    EXPECT_EQ(s(AjustaTexto("a–b?", 5, true, u'.')), "A B  ");
    EXPECT_EQ(s(NomeProprio("maria da silva e souza")), "Maria da Silva e Souza");
    EXPECT_EQ(s(NomeProprio("joao do carmo")), "Joao do Carmo");
    EXPECT_EQ(s(TextoEntre("<a>x</a>", "<a>", "</a>")), "x");
    EXPECT_EQ(s(TextoEntre("</a><a>x", "<a>", "</a>")), "");
    EXPECT_EQ(s(TiraZerosEsquerda("0105") + TiraZerosEsquerda("000")), "105");
    EXPECT_EQ(s(FormataValor("1234,5") + FormataValor("abc")), "1.234,500,00");
    EXPECT_EQ(s(DataSQL({2026, 1, 2})), "'02.01.2026'");
    EXPECT_EQ(s(DiaDaSemana("26/12/2026")), "Sábado");
    EXPECT_THROW(DiaDaSemana("31/02/2026"), std::invalid_argument);
}

TEST(Rotinas, KeysGoThereAndBack)
{
    int named = 0;
    for (int code = 0; code < 256; ++code) {
        if (NomeTecla(code).isEmpty()) continue;
        ++named;
        EXPECT_EQ(CodigoTecla(NomeTecla(code)), code == 92 ? 91 : code);
    }
    EXPECT_EQ(named, 37);
    EXPECT_EQ(CodigoTecla("NADA"), 0);
}

TEST(Rotinas, YearOfAnAccessKey)
{
    Clock::Fixed clock(QDate(2026, 12, 26));
    const struct
    {
        const char *key, *year;
    } cases[] = {{"3123", "2023"}, {"3175", "2075"}, {"3176", "1976"}, {"", "2020"}};
    for (const auto &c : cases) EXPECT_EQ(s(AnoDaChaveAcesso(c.key, {2020, 1, 1})), c.year);
}
