#include "dfe/leitor.h"

#include "dfe/excecao.h"
#include "dfe/leiaute.h"

#include <gmock/gmock.h>

#include <QBuffer>

namespace {

template <class Campo> Campo lido(const char *conteudo, Campo campo = {})
{
    TLeitor leitor;
    leitor.Grupo = QStringLiteral("<g><x>%1</x></g>").arg(QString::fromUtf8(conteudo));
    leitor.ler("X", campo); // whatever the letter case
    return campo;
}

} // namespace

TEST(Leitor, FindsGroupsLevelByLevel)
{
    TLeitor leitor;
    leitor.Arquivo =
        "<r><prot versao=\"1\"><inf>a</inf><inf>b</inf></prot><inf>fora</inf><prot><inf>c</inf></prot></r>";
    EXPECT_EQ(leitor.rExtrai(1, "prot", "", 2), "<prot><inf>c</inf></prot>");
    EXPECT_EQ(leitor.rExtrai(1, "prot"), "<prot versao=\"1\"><inf>a</inf><inf>b</inf></prot>");
    EXPECT_EQ(leitor.rExtrai(2, "inf", "", 2), "<inf>b</inf>");
    EXPECT_EQ(leitor.rExtrai(2, "inf", "", 3), "");
    EXPECT_EQ(leitor.Grupo, "<inf>b</inf>");
    EXPECT_EQ(leitor.rExtrai(1, "Prot"), "") << "group tags match by exact letters";
}

TEST(Leitor, ReadsAFieldAsWhatItIs)
{
    EXPECT_EQ(lido<QString>(" Jos\u00e9 &amp; C&lt;ia "), "Jos\u00e9 & C<ia");
    EXPECT_EQ(lido<QString>("<![CDATA[a&amp;b]]>"), "a&amp;b");
    EXPECT_EQ(lido<int>("-12"), 12);
    EXPECT_EQ(lido<int>("", 5), 0);
    EXPECT_EQ(lido<qint64>("123456789012345"), 123456789012345);
    EXPECT_EQ(lido<Money>("1.234"), Money::fromParts(12340)) << "a point is a decimal point";
    EXPECT_EQ(lido<Money>("1.234,5"), Money::fromParts(12345000));
    EXPECT_EQ(lido<Money>("x"), Money());
    EXPECT_EQ(lido<Money>("-0.5"), Money::fromCents(-50));
    EXPECT_EQ(lido<Money>("0.00015"), Money::fromParts(2));
    EXPECT_EQ(lido<Money>("<!--9--> <![CDATA[15]]>&#46;5"), Money::fromCents(1550));
    EXPECT_EQ(lido<int>("<!--9-->&#49;2"), 12);
    EXPECT_EQ(lido<double>("0.000001"), 0.000001);
    EXPECT_EQ(lido<QDate>("2023-02-09"), QDate(2023, 2, 9));
    EXPECT_EQ(lido<QDate>(""), QDate());
    EXPECT_EQ(lido<QTime>("10:15:20"), QTime(10, 15, 20));
    const QDateTime momento(QDate(2023, 2, 9), QTime(10, 15, 20));
    EXPECT_EQ(lido<QDateTime>("2023-02-09T10:15:20-03:00"), momento);
    EXPECT_EQ(lido<QDateTime>("09/02/2023 10:15:20"), momento);
    EXPECT_EQ(lido<QDateTime>(""), QDateTime());
    EXPECT_EQ(lido<QDateTime>("2018-11-04T00:30:00-04:00").toString(u"dd/MM HH:mm"), "04/11 00:30")
        << "an hour that São Paulo skipped";
    EXPECT_EQ(lido<TdfeTipoAmbiente>("2"), TdfeTipoAmbiente::taHomologacao);
    EXPECT_THROW(lido<QDate>("2023-xx-09"), EBrDFeException);
}

TEST(Leitor, ReadsByLayoutType)
{
    TLeitor leitor;
    leitor.Grupo = "<g><d>20230209</d><v>1250</v></g>";
    EXPECT_EQ(leitor.rCampo(tcDatCFe, "d").toDate(), QDate(2023, 2, 9));
    EXPECT_EQ(leitor.rCampo(tcDe2, "v").value<Money>(), Money(1250));
    leitor.FloatIsIntString = true;
    EXPECT_EQ(leitor.rCampo(tcDe2, "v").value<Money>(), Money::fromCents(1250));
    EXPECT_THROW(leitor.rCampo(tcBoolStr, "v"), EBrDFeException);
}

TEST(Leitor, StopsAtAnotherTag)
{
    TLeitor leitor;
    int cStat = 0;
    leitor.Grupo = "<ret><cStat>104</cStat><infProt Id=\"1\"><cStat>100</cStat></infProt></ret>";
    leitor.ler("cStat", cStat, "infProt");
    EXPECT_EQ(cStat, 104);
    leitor.Grupo = "<ret><infProt Id=\"1\"><cStat>100</cStat></infProt></ret>";
    leitor.ler("cStat", cStat, "infProt");
    EXPECT_EQ(cStat, 0);
}

TEST(Leitor, SaysWhatMustBeThere)
{
    TLeitor leitor;
    leitor.Grupo = "<g><a>12</a><b>1x</b></g>";
    int numero = 0;
    leitor.exigir("a", numero);
    EXPECT_EQ(numero, 12);
    EXPECT_THROW(leitor.exigir("b", numero), EBrDFeException);
    EXPECT_THROW(leitor.exigir("c", numero), EBrDFeException);
}

TEST(Leitor, ReadsAttributes)
{
    TLeitor leitor;
    for (const char *inicio : {"<infCte versao=\"3.00\" Id=\"CTe1\">", "<infCte versao = '3.00' Id = 'CTe1'>"}) {
        leitor.Grupo = QStringLiteral("<x versao=\"1\"/>") + inicio;
        EXPECT_EQ(leitor.rAtributo("versao", "infCte"), "3.00");
        EXPECT_EQ(leitor.rAtributo("Id=", "infCte"), "CTe1");
        EXPECT_EQ(leitor.rAtributo("nada", "infCte"), "");
    }
}

TEST(Leitor, TakesTheEncodingOfTheFile)
{
    for (const QByteArray &bytes :
         {QByteArray("\xef\xbb\xbfS\xc3\xa3o"), QByteArray("S\xc3\xa3o"), QByteArray("S\xe3o")}) {
        QBuffer arquivo;
        arquivo.setData(bytes);
        arquivo.open(QIODevice::ReadOnly);
        TLeitor leitor;
        leitor.CarregarArquivo(arquivo);
        EXPECT_EQ(leitor.Arquivo, "S\u00e3o");
    }
}

TEST(Leitor, TakesOnlyTagsForTags)
{
    TLeitor leitor;
    leitor.Arquivo = "<?xml version='1.0'?><!-- <g><v>1</v></g> --><s:r><n:g nota='a > v=\"0\"' v='&#65;'>"
                     "<t><![CDATA[<v>2</v></g>]]></t>a < b<n:v\n>3</n:v ></n:g></s:r>";
    ASSERT_TRUE(leitor.rExtrai(1, "g").endsWith("</n:g>"));
    EXPECT_EQ(leitor.rCampo(tcInt, "v"), 3);
    EXPECT_EQ(leitor.rCampo(tcStr, "t"), "<v>2</v></g>");
    EXPECT_EQ(leitor.rAtributo("v"), "A");
}

TEST(Leitor, BeginsAListAnewWhenTheTextChanges)
{
    TLeitor leitor;
    leitor.Arquivo = "<a>1</a><a>2</a>";
    leitor.rExtrai(1, "a", {}, 1);
    leitor.Arquivo.replace("<a>1</a>", "<a>longer</a>").replace(u'2', u'3');
    EXPECT_EQ(leitor.rExtrai(1, "a", {}, 2), "<a>3</a>");
    EXPECT_EQ(leitor.rExtrai(1, "a", {}, 1), "<a>longer</a>");
}

// Each of them is long enough to take hours if it were gone through once for each of its parts.
TEST(Leiaute, RefusesWhatIsNoDocument)
{
    const auto muitos = [](const char *parte) { return QString(parte).repeated(300000); };
    const std::pair<QString, const char *> casos[] = {
        {"", "Não encontrei a tag <inf>"},
        {"<html><p>inf</p></html>", "Não encontrei a tag <inf>"},
        {"<doc><inf><a>1</a><b>2", "a tag <b> não foi fechada"},
        {"<inf><a>1</b></inf>", "a tag <b> não foi aberta"},
        {"<inf><g><a>1</a></inf>", "a tag <g> não foi fechada"},
        {"<inf>" + muitos("<a>") + "</inf>", "Tag <n> com conteúdo inválido"},
        {muitos("</a>"), "a tag <a> não foi aberta"},
        {"<inf>" + muitos("<!--"), "a tag <inf> não foi fechada"},
        {"<inf>" + muitos("<a b='"), "a tag <inf> não foi fechada"},
        {"<inf><n>" + muitos("&#x") + "</n></inf>", "Tag <n> com conteúdo inválido"},
        {"<inf><v>" + muitos("1.") + "</v></inf>", "Tag <n> com conteúdo inválido"},
    };
    for (const auto &[texto, erro] : casos) {
        const auto ler = [&] {
            TLeitor leitor;
            leitor.Arquivo = texto;
            Leiaute leiaute(leitor, "inf");
            Money v;
            int n;
            leiaute.ler("v", v);
            leiaute.exigir("n", n);
        };
        EXPECT_THAT(ler, testing::ThrowsMessage<EBrDFeException>(testing::HasSubstr(erro)));
    }
}
