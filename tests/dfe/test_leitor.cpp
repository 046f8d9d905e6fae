#include "dfe/leitor.h"

#include "dfe/excecao.h"

#include <gtest/gtest.h>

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
    EXPECT_EQ(lido<double>("0.000001"), 0.000001);
    EXPECT_EQ(lido<QDate>("2023-02-09"), QDate(2023, 2, 9));
    EXPECT_EQ(lido<QDate>(""), QDate());
    EXPECT_EQ(lido<QTime>("10:15:20"), QTime(10, 15, 20));
    const QDateTime momento(QDate(2023, 2, 9), QTime(10, 15, 20));
    EXPECT_EQ(lido<QDateTime>("2023-02-09T10:15:20-03:00"), momento);
    EXPECT_EQ(lido<QDateTime>("09/02/2023 10:15:20"), momento);
    EXPECT_EQ(lido<QDateTime>(""), QDateTime());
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
