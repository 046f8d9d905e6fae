#include "dfe/gerador.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

QString alerta(const char *id, const char *tag, const char *mensagem, const char *descricao = "")
{
    return QStringLiteral("TAG: ID:%1/%2(%3) - %4.").arg(id, tag, descricao, mensagem);
}

struct Campo
{
    TdfeTipoCampo tipo;
    int min, max, ocorrencias;
    ValorCampo valor;
    const char *xml;
    const char *alerta = nullptr;
};

} // namespace

TEST(Gerador, WritesEachTypeByItsRules)
{
    const QDateTime momento(QDate(2023, 2, 9), QTime(10, 5, 7));
    const Campo campos[] = {
        {tcStr, 2, 60, 1, "  ABC ", "<x>ABC</x>"},
        {tcStr, 2, 60, 1, "", "<x/>", "Nenhum valor informado"},
        {tcStr, 2, 60, 0, "", ""},
        {tcStr, 2, 60, -1, "ABC", ""},
        {tcStr, 1, 2, 1, "ABC", "<x>ABC</x>", "Tamanho maior que o máximo permitido [ABC]"},
        {tcStr, 3, 9, 0, "AB", "<x>AB</x>", "Tamanho menor que o mínimo permitido [AB]"},
        {tcStr, 1, 60, 1, TdfeTipoAmbiente::taHomologacao, "<x>2</x>"},
        {tcStrOrig, 1, 60, 1, "A\u00ad", "<x>A</x>"},
        {tcInt, 2, 2, 1, 0, "<x>00</x>"},
        {tcInt, 2, 2, 0, 0, ""},
        {tcInt, 8, 8, 1, 1310100, "<x>01310100</x>"},
        {tcInt, 1, 10, 1, "abc", "<x>0</x>"},
        {tcInt64, 1, 15, 1, Q_INT64_C(123456789012345), "<x>123456789012345</x>"},
        {tcNumStr, 5, 5, 1, "12", "<x>00012</x>"},
        {tcEsp, 3, 3, 1, "12a", "<x>12a</x>", "Conteúdo inválido"},
        {tcEsp, 3, 3, 0, "", "", "Conteúdo inválido"},
        {tcDe2, 1, 15, 1, Money::fromCents(1250), "<x>12.50</x>"},
        {tcDe2, 1, 15, 0, Money(), ""},
        {tcDe2, 1, 15, 1, Money(), "<x>0.00</x>"},
        {tcDe2, 3, 15, 1, 1.5, "<x>1.50</x>"},
        {tcDe2, 4, 15, 1, 1.5, "<x>01.50</x>"},
        {tcDe2, 1, 15, 1, "nada", "<x>0.00</x>"},
        {tcDe2, 1, 3, 1, 123.45, "<x>123.45</x>", "Tamanho maior que o máximo permitido [123.45]"},
        {tcDe1, 1, 15, 1, 7, "<x>7.0</x>"},
        {tcDe4, 1, 15, 1, Money::fromParts(-12345), "<x>-1.2345</x>"},
        {tcDe6, 1, 15, 1, Money::fromParts(15000), "<x>1.500000</x>"},
        {tcDe10, 1, 25, 1, 0.12345, "<x>0.1234500000</x>"},
        {tcDat, 10, 10, 1, momento.date(), "<x>2023-02-09</x>"},
        {tcDat, 10, 10, 0, QDate(), ""},
        {tcDat, 10, 10, 1, QDate(), "<x/>", "Nenhum valor informado"},
        {tcDatHor, 19, 19, 1, momento, "<x>2023-02-09T10:05:07</x>"},
        {tcHor, 8, 8, 1, momento.time(), "<x>10:05:07</x>"},
        {tcHor, 8, 8, 0, QTime(0, 0), ""},
        {tcDatCFe, 8, 8, 1, momento, "<x>20230209</x>"},
        {tcHorCFe, 6, 6, 1, momento, "<x>100507</x>"},
        {tcDatVcto, 10, 10, 1, momento, "<x>09/02/2023</x>"},
        {tcDatHorCFe, 14, 14, 1, momento, "<x>20230209100507</x>"},
        {tcBoolStr, 4, 5, 1, true, "<x>true</x>"},
    };
    for (const Campo &campo : campos) {
        TGerador gerador;
        gerador.wCampo(campo.tipo, "#1", "x", campo.min, campo.max, campo.ocorrencias, campo.valor);
        EXPECT_EQ(gerador.ArquivoFormatoXML, campo.xml) << campo.xml;
        if (campo.alerta) EXPECT_THAT(gerador.ListaDeAlertas, ElementsAre(alerta("#1", "x", campo.alerta)));
        else EXPECT_THAT(gerador.ListaDeAlertas, IsEmpty()) << campo.xml;
    }
}

TEST(Gerador, AlertsNameTheOpenGroups)
{
    TGerador gerador;
    gerador.FIgnorarTagNivel = "|CTe xmlns|";
    {
        TGerador::Grupo raiz(gerador, "CTe xmlns=\"x\"");
        TGerador::Grupo inf(gerador, "infCte");
        {
            TGerador::Grupo antes(gerador, "compl");
        }
        TGerador::Grupo ide(gerador, "ide", "#004");
        gerador.wCampo(tcStr, "#005", "cUF", 2, 2, 1, "", "Código da UF (Unidade da Federação)");
    }
    EXPECT_THAT(gerador.ListaDeAlertas,
                ElementsAre(QStringLiteral("TAG:<infCte><ide> ID:#005/cUF(Código da UF (Unidade da Federação)) - "
                                           "Nenhum valor informado.")));
    EXPECT_EQ(gerador.ArquivoFormatoXML, "<CTe xmlns=\"x\"><infCte><compl></compl><ide><cUF/></ide></infCte></CTe>");
}

TEST(Gerador, FollowsItsOptions)
{
    TGerador gerador;
    gerador.Opcoes.DecimalChar = u',';
    gerador.Opcoes.SuprimirDecimais = true;
    gerador.Opcoes.IdentarXML = true;
    gerador.Opcoes.TagVaziaNoFormatoResumido = false;
    gerador.Prefixo = "ns:";
    {
        TGerador::Grupo grupo(gerador, "g");
        gerador.wCampo(tcDe2, "", "a", 1, 9, 1, 12.0);
        gerador.wCampo(tcDe2, "", "b", 1, 9, 1, 12.5);
        gerador.wCampo(tcStr, "", "c", 0, 9, 1, "", "", true, "k=\"v\"");
    }
    EXPECT_EQ(gerador.ArquivoFormatoXML, "<ns:g>\r\n   <ns:a>12</ns:a>\r\n   <ns:b>12,50</ns:b>\r\n"
                                         "   <ns:c k=\"v\"></ns:c>\r\n</ns:g>\r\n");
    gerador.limpar();
    gerador.Opcoes.SomenteValidar = true;
    gerador.wCampo(tcStr, "", "a", 1, 9, 1, "");
    EXPECT_EQ(gerador.ArquivoFormatoXML, "");
    EXPECT_EQ(gerador.ListaDeAlertas.size(), 1);
}

TEST(Gerador, MakesTextSafeForXml)
{
    TGerador gerador;
    gerador.wCampo(tcStr, "", "a", 0, 99, 1, "A & \"B\" <'c'>");
    gerador.wCampo(tcStr, "", "b", 0, 99, 1, "<c/>", "", false);
    EXPECT_EQ(gerador.ArquivoFormatoXML, "<a>A &amp; &quot;B&quot; &lt;&#39;c&#39;&gt;</a><b><c/></b>");
}

TEST(Gerador, WritesDocumentsByTheirDigits)
{
    struct
    {
        const char *numero;
        bool obrigatorio, preencher;
        const char *xml;
        int alertas;
    } casos[] = {
        {"123.456.789-09", true, true, "<CPF>12345678909</CPF>", 0},
        {"11.222.333/0001-81", true, true, "<CNPJ>11222333000181</CNPJ>", 0},
        {"123", true, true, "<CPF>00000000123</CPF>", 1},
        {"", true, true, "<CNPJ>00000000000000</CNPJ>", 1},
        {"", false, true, "", 0},
        {"1122233300018", true, false, "<CNPJ>1122233300018</CNPJ>", 2},
    };
    for (const auto &caso : casos) {
        TGerador gerador;
        gerador.wCampoCNPJCPF("#1", "#2", caso.numero, caso.obrigatorio, caso.preencher);
        EXPECT_EQ(gerador.ArquivoFormatoXML, caso.xml);
        EXPECT_EQ(gerador.ListaDeAlertas.size(), caso.alertas) << caso.xml;
    }
    TGerador gerador;
    gerador.wCampoCNPJ("#1", "11.222.333/0001-81", 1058, true);
    gerador.wCampoCNPJ("#1", "11.222.333/0001-81", 249, true); // abroad
    gerador.wCampoCPF("#1", "123.456.789-09", 1058, true);
    EXPECT_EQ(gerador.ArquivoFormatoXML, "<CNPJ>11222333000181</CNPJ><CNPJ/><CPF>12345678909</CPF>");
    EXPECT_THAT(gerador.ListaDeAlertas, IsEmpty());
}

TEST(Gerador, FillsTheCompanionText)
{
    TGerador gerador;
    gerador.LayoutArquivoTXT = {"<A01>A|versao\u00a8|Id\u00a8|", "<B02>B|cUF\u00a8|nCT\u00a8|^ID^", "<C03>C|x\u00a8|"};
    gerador.wGrupo("infCte versao=\"3.00\"", "A01");
    gerador.wGrupo("ide", "B02");
    gerador.wCampo(tcInt, "", "cUF", 2, 2, 1, 35);
    gerador.wGrupo("compl", "C03"); // none of its fields is written
    gerador.gtAjustarRegistros("CTe1");
    EXPECT_EQ(gerador.ArquivoFormatoTXT, "A|3.00||\r\nB|35||CTe1");
}
