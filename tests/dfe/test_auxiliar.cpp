#include "dfe/auxiliar.h"

#include "base/clock.h"
#include "dfe/excecao.h"

#include <gtest/gtest.h>

TEST(Auxiliar, CleansTextForXml)
{
    struct
    {
        const char *texto;
        bool espacos, acentos;
        const char *quebra, *limpo;
    } casos[] = {
        {"Ação  &  Cia", true, true, "", "Acao &amp; Cia"},
        {"Ação  &  Cia", false, false, "", "Ação  &amp;  Cia"},
        {"Nº 5", true, true, "", "N 5"},
        {" a\r\nb\rc\n", true, true, "|", "a|b|c|"},
        {"a\nb", true, true, "", "ab"},
        {"\x01\x08 a\tb", true, false, "", "a b"}, // control characters would make the document unreadable
        {"5 \xe2\x82\xac \xe4\xb8\xad", true, false, "", "5 \xe2\x82\xac ?"},
        {"  ", true, true, "", ""},
    };
    for (const auto &caso : casos)
        EXPECT_EQ(
            LimparTextoParaXML(caso.espacos, QString::fromUtf8(caso.texto), caso.acentos, true, QString(caso.quebra)),
            caso.limpo)
            << caso.texto;
}

TEST(Auxiliar, DecodesOneLevel)
{
    struct
    {
        const char *xml, *texto;
    } casos[] = {
        {"&amp;lt; &#39;x&quot;", "&lt; 'x\""},
        {"S&#xE3;o &#x26;amp; &outra;", "São &amp; &outra;"},
        {"a<![CDATA[b&amp;]]>", "ab&amp;"},
        {"<![CDATA[a]]]]><![CDATA[><!--]]> &amp; <!-- x -->b", "a]]><!-- & b"},
        {"UM&#xD;&#xA;DOIS A&#199;&#218;CAR &#x00E7;&#x2013;&#150;&#x1F69A;", "UM\r\nDOIS AÇÚCAR ç––🚚"},
        {"Rejei&ccedil;&atilde;o n&ordm; d&apos;&Aacute;gua&#45;", "Rejeição nº d'Água-"},
        {"P&G &#0; &#x; &#xD800; &#x110000; &; a < b &", "P&G &#0; &#x; &#xD800; &#x110000; &; a < b &"},
    };
    for (const auto &caso : casos) EXPECT_EQ(DecodificarTextoXML(QString::fromUtf8(caso.xml)), caso.texto);
}

TEST(Auxiliar, KnowsTheTimeOfEachState)
{
    ConfFusoHorario().setModoDeteccao(TTimeZoneModoDeteccao::tzDFe);
    struct
    {
        const char *uf;
        QDate dia;
        const char *fuso;
    } casos[] = {
        {"SP", {2019, 1, 10}, "-02:00"},  {"SP", {2019, 3, 10}, "-03:00"},  {"SP", {2020, 1, 10}, "-03:00"},
        {"AM", {2019, 1, 10}, "-04:00"},  {"MT", {2019, 1, 10}, "-03:00"},  {"AC", {2019, 1, 10}, "-05:00"},
        {"BA", {2019, 1, 10}, "-03:00"},  {"xx", {2019, 1, 10}, "-03:00"},  {"91", {2018, 1, 10}, "-02:00"},
        {"SP", {2017, 10, 14}, "-03:00"}, {"SP", {2017, 10, 15}, "-02:00"}, // third Sunday
        {"SP", {2018, 11, 3}, "-03:00"},  {"SP", {2018, 11, 4}, "-02:00"},  // first Sunday, in that year alone
        {"SP", {2012, 2, 20}, "-02:00"},  {"SP", {2012, 2, 27}, "-03:00"},  // a week later, for Carnival
    };
    for (const auto &caso : casos)
        EXPECT_EQ(FusoHorarioDaUF(caso.uf, QDateTime(caso.dia, QTime(12, 0))), caso.fuso)
            << caso.uf << caso.dia.toString(Qt::ISODate).toStdString();
    ConfFusoHorario() = {};
    EXPECT_EQ(FusoHorarioDaUF("AC", Clock::now()), FusoHorarioDoSistema());
}

TEST(Auxiliar, TakesAnOffsetByHand)
{
    TTimeZoneConf conf;
    conf.setTimeZoneStr("-05:00");
    EXPECT_EQ(conf.TimeZoneStr(), "") << "only in its own mode";
    conf.setModoDeteccao(TTimeZoneModoDeteccao::tzManual);
    EXPECT_EQ(conf.TimeZoneStr(), FusoHorarioDoSistema());
    conf.setTimeZoneStr("+14:00");
    struct
    {
        const char *texto, *erro;
    } casos[] = {
        {"-3:00", "Tamanho de TimeZone deve ser 6. Ex.: -03:00"},
        {" 03:00", "Primeiro caractere deve ser \"+,-\". Ex.: -03:00"},
        {"-03.00", "Quarto caractere deve ser \":\". Ex.: -03:00"},
        {"-12:00", "Hora deve estar entre -11 e +14. Ex.: -03:00"},
        {"-03:60", "Minuto deve estar entre 0 e 59. Ex.: -03:00"},
    };
    for (const auto &caso : casos) {
        try {
            conf.setTimeZoneStr(caso.texto);
            ADD_FAILURE() << caso.texto;
        } catch (const EBrDFeException &erro) {
            EXPECT_EQ(erro.message(), caso.erro);
        }
    }
    EXPECT_EQ(conf.TimeZoneStr(), "+14:00");
}

TEST(Auxiliar, ChecksCodes)
{
    EXPECT_EQ(SiglaUFDeCodigo(91), "DF");
    EXPECT_EQ(SiglaUFDeCodigo(99), "");
    EXPECT_EQ(CodigoUFDeSigla("EX"), 0);
    EXPECT_EQ(CodigoUFDeSigla("sp"), 0);
    EXPECT_TRUE(SiglaUFValida("EX"));
    EXPECT_EQ(InteiroComZeros(7, 3), "007");
    EXPECT_EQ(InteiroComZeros(12345, 3), "345");
    EXPECT_TRUE(TagNaLista(u"CTe xmlns=\"x\"", u"|?xml|CTe xmlns|"));
    EXPECT_FALSE(TagNaLista(u"CTe", u"|CTe xmlns|CTe")) << "an entry that no bar ends doesn't count";
    EXPECT_FALSE(TagNaLista(u"CTe", u""));

    EXPECT_EQ(CodigoPaisValido(1058), 1);
    EXPECT_EQ(CodigoPaisValido(1059), -1);
    EXPECT_EQ(CodigoPaisValido(9911), 0); // no country, but well formed
    EXPECT_TRUE(ItemListaServicoValido(1601));
    EXPECT_FALSE(ItemListaServicoValido(1707));
    EXPECT_TRUE(InscricaoSuframaValida("200106023"));
    EXPECT_FALSE(InscricaoSuframaValida("200106024"));
    EXPECT_TRUE(ModeloNFReferenciadaValido(2, 4.0));
    EXPECT_FALSE(ModeloNFReferenciadaValido(2, 3.1));
}

TEST(Auxiliar, ChecksTheFieldsOfAnInvoice)
{
    const Clock::Fixed hoje(QDate(2023, 6, 1));
    EXPECT_EQ(NumeroDocumentoFormatado("1234"), "000.001.234");
    EXPECT_TRUE(RegistroExportacaoValido("221234567001"));
    for (const char *errado : {"211234567001", "221234567000", "22123456700"})
        EXPECT_FALSE(RegistroExportacaoValido(errado));
    EXPECT_TRUE(DrawbackValido("210000015"));
    EXPECT_TRUE(DrawbackValido("20210000015"));
    EXPECT_FALSE(DrawbackValido("200000015"));
    EXPECT_FALSE(DrawbackValido("210000018"));
    EXPECT_TRUE(RecopiValido("20230101120000000108"));
    EXPECT_FALSE(RecopiValido("20230101120000000109"));
    EXPECT_TRUE(NVEValida("AB1234"));
    EXPECT_FALSE(NVEValida("A11234"));
}
