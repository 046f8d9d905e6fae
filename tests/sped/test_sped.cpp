#include "arquivo.h"
#include "folders.h"

#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Sped;

namespace {

void periodo(TBrSPEDFiscal &sped, QDate inicio, TBrVersaoLeiauteSPEDFiscal versao = vlVersao115, const char *uf = "MG")
{
    sped.DT_INI = inicio;
    sped.DT_FIN = inicio.addMonths(1).addDays(-1);
    auto &empresa = sped.novo<Registro0000>();
    empresa.COD_VER = versao;
    empresa.NOME = "TRANSPORTES TESTE LTDA";
    empresa.CNPJ = "11222333000181";
    empresa.UF = uf;
    empresa.IE = "0623079040081";
    empresa.COD_MUN = 3106200;
    empresa.IND_PERFIL = pfPerfilB;
    empresa.IND_ATIV = atOutros;
}

void empresaDeMinas(TBrSPEDFiscal &sped)
{
    periodo(sped, {2024, 3, 1});
    auto &endereco = sped.novo<Registro0005>();
    endereco.FANTASIA = "MATRIZ";
    endereco.CEP = "30110000";
    endereco.ENDERECO = "RUA A";
    endereco.NUM = "10";
    endereco.BAIRRO = "CENTRO";
    endereco.FONE = "3133330000";
}

} // namespace

TEST(Sped, MonthWithoutMovement)
{
    TBrSPEDFiscal sped;
    empresaDeMinas(sped);
    auto &e100 = sped.novo<RegistroE100>();
    e100.DT_INI = sped.DT_INI;
    e100.DT_FIN = sped.DT_FIN;
    auto &e116 = sped.novo<RegistroE116>();
    e116.COD_OR = "000";
    e116.DT_VCTO = QDate(2024, 4, 8);
    e116.COD_REC = "1206";
    e116.NUM_PROC = "10";
    e116.PROC = "IMPOSTO A RECOLHER";
    e116.MES_REF = "032024";
    sped.novo<RegistroH005>().DT_INV = sped.DT_FIN;
    auto &r1010 = sped.novo<Registro1010>();
    for (X *indicador : {&r1010.IND_EXP, &r1010.IND_CCRF, &r1010.IND_COMB, &r1010.IND_USINA, &r1010.IND_VA,
                         &r1010.IND_EE, &r1010.IND_CART, &r1010.IND_FORM, &r1010.IND_AER})
        *indicador = "N";
    r1010.IND_GIAF1 = r1010.IND_GIAF3 = r1010.IND_GIAF4 = "N";
    r1010.IND_REST_RESSARC_COMPL_ICMS = "N";

    const QStringList arquivo = gravado(sped);
    const QStringList esperado = {
        "|0000|016|0|01032024|31032024|TRANSPORTES TESTE LTDA|11222333000181||MG|0623079040081|3106200|||B|1|",
        "|0001|0|",
        "|0005|MATRIZ|30110000|RUA A|10||CENTRO|3133330000|||",
        "|0100|||||00000000||||||||0000000|",
        "|0990|5|",
        "|B001|1|",
        "|B990|2|",
        "|C001|1|",
        "|C990|2|",
        "|D001|1|",
        "|D990|2|",
        "|E001|0|",
        "|E100|01032024|31032024|",
        "|E110|0,00|0,00|0,00|0,00|0,00|0,00|0,00|0,00|0,00|0,00|0,00|0,00|0,00|0,00|",
        "|E116|000|0,00|08042024|1206|10|0|IMPOSTO A RECOLHER||032024|",
        "|E990|5|",
        "|G001|1|",
        "|G990|2|",
        "|H001|0|",
        "|H005|31032024|0,00|01|",
        "|H990|3|",
        "|K001|1|",
        "|K990|2|",
        "|1001|0|",
        "|1010|N|N|N|N|N|N|N|N|N|N|N|N|N|",
        "|1990|3|",
        "|9001|0|"};
    EXPECT_EQ(arquivo.mid(0, esperado.size()), esperado);
    EXPECT_EQ(arquivo.size(), 59);
    EXPECT_EQ(arquivo.mid(57).join(""), "|9990|33||9999|59|");
    confereArquivo(arquivo);
}

TEST(Sped, FilledMonthCountsUp)
{
    TBrSPEDFiscal sped;
    empresaDeMinas(sped);
    const QDate dia(2024, 3, 15);
    for (const char *codigo : {"1", "2", "3"}) sped.novo<Registro0150>().COD_PART = codigo;
    sped.novo<Registro0175>().DT_ALT = dia;
    sped.novo<Registro0200>().COD_ITEM = "000001";
    sped.novo<Registro0220>();
    sped.novo<Registro0205>(); // belongs before the 0220
    sped.novo<Registro0190>();
    sped.novo<Registro0300>();
    sped.novo<Registro0305>().COD_CCUS = "1";
    sped.novo<Registro0300>(); // without its use

    for (int nota = 0; nota < 5; ++nota) {
        sped.novo<RegistroC100>();
        for (int item = 0; item < nota; ++item) sped.novo<RegistroC170>();
        sped.novo<RegistroC190>();
        sped.novo<RegistroC110>();
        sped.novo<RegistroC113>();
        sped.novo<RegistroC111>();
    }
    sped.novo<RegistroC400>();
    sped.novo<RegistroC405>();
    sped.novo<RegistroC460>();
    sped.novo<RegistroC470>();
    sped.novo<RegistroC465>();

    for (int numero = 1; numero <= 100; ++numero) {
        auto &d100 = sped.novo<RegistroD100>();
        d100.IND_OPER = tpSaidaPrestacao;
        d100.NUM_DOC = QString::number(numero);
        if (numero % 10 == 0) {
            d100.COD_SIT = sdCancelado;
            d100.IND_FRT = tfNenhum;
            sped.novo<RegistroD500>(); // these stand behind all D100
            sped.novo<RegistroD510>();
            continue;
        }
        d100.VL_DOC = Money::fromCents(12345 + numero);
        auto &d190 = sped.novo<RegistroD190>();
        d190.VL_OPR = d100.VL_DOC;
        sped.novo<RegistroD130>();
    }

    sped.novo<RegistroE100>();
    sped.novo<RegistroE111>();
    sped.novo<RegistroE111>();
    sped.novo<RegistroE116>();
    sped.novo<RegistroG110>();
    sped.novo<RegistroG125>();
    sped.novo<RegistroG130>();
    sped.novo<RegistroG140>().COD_ITEM = "000001";
    sped.novo<RegistroG126>();
    sped.novo<RegistroH005>();
    sped.novo<RegistroH010>();
    sped.novo<RegistroH020>();
    auto &k100 = sped.novo<RegistroK100>();
    k100.DT_INI = k100.DT_FIN = dia;
    sped.novo<RegistroK230>();
    sped.novo<RegistroK200>().DT_EST = dia;
    sped.novo<Registro1900>();
    sped.novo<Registro1910>();
    sped.novo<Registro1920>();
    sped.novo<Registro1921>();
    sped.novo<Registro1923>();
    sped.novo<Registro1010>();

    const QStringList arquivo = gravado(sped);
    confereArquivo(arquivo);
    EXPECT_EQ(linhas(arquivo, "D100").size(), 100);
    EXPECT_EQ(linhas(arquivo, "D190").size(), 90);
    EXPECT_EQ(linhas(arquivo, "0300").size(), 2);
    EXPECT_EQ(linhas(arquivo, "0305").size(), 0); // needs its function too

    // Each bill is followed by its own totals.
    QString valor;
    for (const QString &linha : arquivo) {
        if (linha.startsWith("|D100|")) valor = linha.section(u'|', 15, 15);
        if (linha.startsWith("|D190|")) EXPECT_EQ(linha.section(u'|', 5, 5), valor);
    }
}

TEST(Sped, BillsOfLading)
{
    TBrSPEDFiscal sped;
    periodo(sped, {2024, 3, 1});
    auto &d100 = sped.novo<RegistroD100>();
    d100.IND_OPER = tpSaidaPrestacao;
    d100.COD_PART = "10";
    d100.COD_MOD = "08";
    d100.SER = "U";
    d100.NUM_DOC = "123";
    d100.DT_DOC = d100.DT_A_P = QDate(2024, 3, 5);
    d100.TP_CT_e = "1";
    d100.VL_DOC = d100.VL_SERV = d100.VL_BC_ICMS = 500;
    d100.VL_ICMS = 60;
    d100.VL_NT = 1000;
    d100.COD_CTA = "111";
    d100.COD_MUN_ORIG = "3106200";
    d100.COD_MUN_DEST = "3550308";
    auto &d130 = sped.novo<RegistroD130>();
    d130.COD_MUN_ORIG = "3106200";
    d130.COD_MUN_DEST = "3550308";
    d130.VEIC_ID = "ABC1D23";
    d130.VL_LIQ_FRT = d130.VL_FRT = 500;
    auto &d190 = sped.novo<RegistroD190>();
    d190.CST_ICMS = "000";
    d190.CFOP = "6.353";
    d190.ALIQ_ICMS = 12;
    d190.VL_OPR = d190.VL_BC_ICMS = 500;
    d190.VL_ICMS = 60;
    auto &cancelado = sped.novo<RegistroD100>();
    cancelado.IND_OPER = tpSaidaPrestacao;
    cancelado.COD_MOD = "08";
    cancelado.COD_SIT = sdCancelado;
    cancelado.SER = "U";
    cancelado.NUM_DOC = "124";
    cancelado.IND_FRT = tfNenhum;

    const QStringList arquivo = gravado(sped);
    EXPECT_EQ(arquivo.mid(arquivo.indexOf("|D001|0|") + 1, 4).join("\n"),
              "|D100|1|0|10|08|00|U||123||05032024|05032024|1||500,00|0,00|0|500,00|500,00|60,00|1000,00||111|3106200|"
              "3550308|\n"
              "|D130|||0|3106200|3550308|ABC1D23|500,00|0,00|0,00|0,00|0,00|500,00||\n"
              "|D190|000|6353|12,00|500,00|500,00|60,00|0,00||\n"
              "|D100|1|0||08|02|U||124|||||||||||||||||");
}

namespace {

template <class R> R &comPais(TBrSPEDFiscal &sped)
{
    if constexpr (temPai<typename R::Pai>) comPais<typename R::Pai>(sped);
    return sped.novo<R>();
}

// The line of a register that stands alone in the file of a month, without its code; empty when it is not there.
template <class R>
QString linha(
    QDate mes, TBrVersaoLeiauteSPEDFiscal versao, const std::function<void(R &)> &preenche = [](R &) {},
    const char *uf = "MG")
{
    TBrSPEDFiscal sped;
    periodo(sped, mes, versao, uf);
    preenche(comPais<R>(sped));
    return linhas(gravado(sped), textoDe(codigoDe<R>())).value(0);
}

const QDate em2011(2011, 12, 1), em2012(2012, 1, 1), em2016(2016, 12, 1), em2017(2017, 1, 1), em2018(2018, 1, 1),
    em2024(2024, 3, 1);

} // namespace

TEST(Sped, FieldsComeAndGoWithTheLayout)
{
    const struct
    {
        const char *qual;
        QString linha;
        int campos;
    } casos[] = {{"0200", linha<Registro0200>(em2016, vlVersao110), 11},
                 {"0200 with tax code", linha<Registro0200>(em2017, vlVersao110), 12},
                 {"0220", linha<Registro0220>(em2024, vlVersao114), 2},
                 {"0220 with bar code", linha<Registro0220>(em2024, vlVersao115), 3},
                 {"1010", linha<Registro1010>(em2018, vlVersao111), 9},
                 {"1010 with Pernambuco", linha<Registro1010>(em2018, vlVersao112), 12},
                 {"1010 with refunds", linha<Registro1010>(em2018, vlVersao113), 13},
                 {"C113", linha<RegistroC113>(em2017, vlVersao109), 8},
                 {"C113 with key", linha<RegistroC113>(em2017, vlVersao110), 9},
                 {"C170", linha<RegistroC170>(em2018, vlVersao111), 36},
                 {"C170 with abatement", linha<RegistroC170>(em2018, vlVersao112), 37},
                 {"C176", linha<RegistroC176>(em2016, vlVersao111), 8},
                 {"C176 from 2017", linha<RegistroC176>(em2017, vlVersao111), 25},
                 {"C176 with fund", linha<RegistroC176>(em2017, vlVersao112), 26},
                 {"C500", linha<RegistroC500>(em2018, vlVersao112), 26},
                 {"C500 with key", linha<RegistroC500>(em2018, vlVersao114), 32},
                 {"C500 with reference", linha<RegistroC500>(em2018, vlVersao115), 39},
                 {"E116", linha<RegistroE116>(em2012, vlVersao102), 8},
                 {"E116 with month", linha<RegistroE116>(em2012, vlVersao103), 9},
                 {"E310", linha<RegistroE310>(em2016, vlVersao110), 13},
                 {"E310 from 2017", linha<RegistroE310>(em2017, vlVersao110), 21},
                 {"G110", linha<RegistroG110>(em2011, vlVersao102), 11},
                 {"G110, shorter", linha<RegistroG110>(em2011, vlVersao103), 9},
                 {"H010", linha<RegistroH010>({2014, 12, 1}, vlVersao104), 9},
                 {"H010 with income tax", linha<RegistroH010>({2015, 1, 1}, vlVersao104), 10}};
    for (const auto &caso : casos)
        EXPECT_EQ(caso.linha.count(u'|') - 1, caso.campos) << caso.qual << " " << caso.linha.toStdString();

    const auto chave = [](RegistroE113 &e113) { e113.CHV_NFE = "K", e113.COD_ITEM = "I"; };
    EXPECT_EQ(linha<RegistroE113>(em2011, vlVersao102, chave), "|||||||K|I|0,00|");
    EXPECT_EQ(linha<RegistroE113>(em2016, vlVersao110, chave), "|||||||I|0,00|");
    EXPECT_EQ(linha<RegistroE113>(em2017, vlVersao110, chave), "|||||||I|0,00|K|");
    EXPECT_EQ(linha<RegistroH005>({2012, 6, 1}, vlVersao104), "||0,00|");
    EXPECT_EQ(linha<RegistroH005>({2012, 7, 1}, vlVersao104), "||0,00|01|");
}

TEST(Sped, RegistersOutsideTheLayoutAreLeftOut)
{
    EXPECT_EQ(linha<RegistroD700>(em2024, vlVersao115), "");
    EXPECT_NE(linha<RegistroD700>(em2024, vlVersao116), "");
    EXPECT_EQ(linha<RegistroE116>(em2011, vlVersao101), "");
    EXPECT_EQ(linha<RegistroG110>(em2011, vlVersao101), "");
    EXPECT_EQ(linha<RegistroB025>(em2024, vlVersao115, [](auto &) {}, "SP"), "");
    EXPECT_NE(linha<RegistroB025>(em2024, vlVersao115, [](auto &) {}, "DF"), "");
    EXPECT_EQ(linha<RegistroC177>(em2024, vlVersao115), "");
    const auto selo = [](RegistroC177 &c177) { c177.COD_SELO_IPI = "S", c177.QT_SELO_IPI = 2; };
    EXPECT_EQ(linha<RegistroC177>(em2018, vlVersao111, selo, "PE"), "|S|2,00|");
    EXPECT_EQ(linha<Registro1960>(em2024, vlVersao115), "");

    // A block whose only registers are left out has no movement, and old files lack whole blocks.
    TBrSPEDFiscal sped;
    periodo(sped, {2010, 12, 1}, vlVersao102);
    sped.novo<RegistroD700>();
    sped.novo<RegistroG110>();
    const QStringList arquivo = gravado(sped);
    confereArquivo(arquivo);
    EXPECT_TRUE(arquivo.contains("|D001|1|"));
    EXPECT_EQ(linhas(arquivo, "B001") + linhas(arquivo, "G001") + linhas(arquivo, "K001"), QStringList());

    // The simple layout of the stock control has no consumption.
    for (const auto leiaute : {itlSimplificado, itlCompleto}) {
        TBrSPEDFiscal estoque;
        periodo(estoque, em2024, vlVersao116);
        estoque.novo<RegistroK010>().IND_TIPO_LEIAUTE = leiaute;
        auto &k100 = estoque.novo<RegistroK100>();
        k100.DT_INI = k100.DT_FIN = em2024;
        estoque.novo<RegistroK230>();
        estoque.novo<RegistroK235>();
        const QStringList linhasK = gravado(estoque);
        confereArquivo(linhasK);
        EXPECT_EQ(linhas(linhasK, "K230").size(), 1);
        EXPECT_EQ(linhas(linhasK, "K235").size(), leiaute == itlCompleto ? 1 : 0);
    }
}

TEST(Sped, CodesOfFreightAndPaymentChangeWithTheYears)
{
    const struct
    {
        QDate mes;
        const char *c100, *d100;
    } casos[] = {{{2011, 12, 1}, "1 2 0 1 2 9 ", "1 2 0 1 2 9 "},
                 {{2012, 1, 1}, "0 1 2 0 1 9 ", "1 2 0 1 2 9 "},
                 {{2012, 7, 1}, "0 1 2 0 1 9 ", "0 1 2 0 1 9 "},
                 {{2018, 1, 1}, "0 1 2 3 4 9 ", "0 1 2 0 1 9 "}};
    for (const auto &caso : casos) {
        TBrSPEDFiscal sped;
        periodo(sped, caso.mes);
        for (int frete = tfPorContaEmitente; frete <= tfNenhum; ++frete) {
            sped.novo<RegistroC100>().IND_FRT = TBrIndFrt(frete);
            sped.novo<RegistroD100>().IND_FRT = TBrIndFrt(frete);
        }
        const QStringList arquivo = gravado(sped);
        QStringList c100, d100;
        for (const QString &linha : linhas(arquivo, "C100")) c100 << linha.section(u'|', 16, 16);
        for (const QString &linha : linhas(arquivo, "D100")) d100 << linha.section(u'|', 16, 16);
        EXPECT_EQ(c100.join(" "), caso.c100) << caso.mes.year();
        EXPECT_EQ(d100.join(" "), caso.d100) << caso.mes.year();
    }
    // What has no code in its period is an empty field, whatever stood in the document before.
    const auto pagamento = [](TBrIndPgto valor) { return [valor](RegistroC100 &c100) { c100.IND_PGTO = valor; }; };
    EXPECT_EQ(linha<RegistroC100>({2012, 6, 1}, vlVersao104, pagamento(tpSemPagamento)).section(u'|', 12, 12), "9");
    EXPECT_EQ(linha<RegistroC100>({2012, 7, 1}, vlVersao104, pagamento(tpSemPagamento)).section(u'|', 12, 12), "");
    EXPECT_EQ(linha<RegistroC100>({2012, 7, 1}, vlVersao104, pagamento(tpOutros)).section(u'|', 12, 12), "2");
}

TEST(Sped, DocumentsWithoutEffectLeaveZerosOut)
{
    const auto c100 = [](TBrCodSit situacao, const char *modelo, Money valor = 0) {
        return linha<RegistroC100>(em2024, vlVersao115, [=](RegistroC100 &r) {
            r.COD_SIT = situacao;
            r.COD_MOD = modelo;
            r.VL_DOC = valor;
            r.DT_DOC = em2024;
        });
    };
    EXPECT_EQ(c100(sdRegular, "55"), "|0|0||55|00||||01032024||0,00|0|0,00|0,00|0,00|0|0,00|0,00|0,00|0,00|0,00|"
                                     "0,00|0,00|0,00|||||");
    EXPECT_EQ(c100(sdRegular, "65"), "|0|0||65|00||||01032024||0,00|0|0,00|0,00|0,00|0|0,00|0,00|0,00|0,00|0,00|"
                                     "|||||||");
    EXPECT_EQ(c100(sdCancelado, "55"), "|0|0||55|02||||||||||||||||||||||||");
    EXPECT_EQ(c100(sdCancelado, "55", 10), "|0|0||55|02||||||10,00||||||||||||||||||");

    const auto chave = [](TBrCodSit situacao) {
        const auto preenche = [=](RegistroD100 &d100) { d100.COD_SIT = situacao, d100.CHV_CTE = "K"; };
        return linha<RegistroD100>(em2024, vlVersao115, preenche).section(u'|', 9, 9);
    };
    EXPECT_EQ(chave(sdDoctoDenegado) + chave(sdDoctoNumInutilizada), "K");
    // A coupon without date has an empty one, not a day of 1899.
    EXPECT_EQ(linha<RegistroC800>(em2024, vlVersao115).left(20), "|00|00|000000||0,00|");
}

namespace {

struct RegistroD998 // one field of each kind
{
    using Pai = RegistroD001;
    X texto;
    Xn<8> cep;
    Xo<2> cst;
    V<6> valor;
    V<2, 6> aliquota;
    Vo<2> opcional;
    M<5> quantidade;
    F<6> medida;
    VD<3> talvez;
    In<3> inteiro;
};

} // namespace

TEST(Sped, WritesValues)
{
    const auto grava = [](const std::function<void(RegistroD998 &)> &preenche, int casas = 2) {
        TBrSPEDFiscal sped;
        periodo(sped, em2024);
        sped.formato.casas = casas;
        preenche(sped.novo<RegistroD998>());
        return linhas(gravado(sped), "D998").value(0);
    };
    EXPECT_EQ(grava([](auto &) {}), "||00000000||0,00|0,00||0,00000|0,000000||000|");
    const auto cheio = [](RegistroD998 &r) {
        r.texto = "  a|b\r\nc – €  "; // would break the line; the rest survives in the file's character set
        r.cep = "301100001234";
        r.cst = "1";
        r.valor = *Money::fromText("2,345");
        r.aliquota = *Money::fromText("12,5");
        r.opcional = *Money::fromText("-0,005");
        r.quantidade = Money::fromDouble(1.23456);
        r.medida = 1.0000005;
        r.talvez = -2.5;
        r.inteiro = 1234;
    };
    EXPECT_EQ(grava(cheio), "|ab  c – €|30110000|01|2,35|12,50|-0,01|1,23460|1,000001|-2,500|123|");
    // As bare digits, with each field's own decimals.
    EXPECT_EQ(grava(cheio, -1), "|ab  c – €|30110000|01|2345000|001250|-1|1,23460|1,000001|-2,500|123|");
    EXPECT_EQ(grava([](auto &r) { r.opcional = *Money::fromText("0,004"); }, -1).section(u'|', 6, 6), "");
}

TEST(Sped, TellsWhatIsWrongAndWritesAllTheSame)
{
    TBrSPEDFiscal sped;
    QStringList avisos;
    sped.OnError = [&](const QString &aviso) { avisos << aviso; };
    empresaDeMinas(sped);
    sped.DT_INI = {2024, 3, 15};
    sped.novo<Registro0100>().NOME = "CONTADOR";
    sped.novo<Registro0100>().COD_MUN = 1599996; // none has it
    auto &cliente = sped.novo<Registro0150>();
    cliente.COD_PART = "7";
    cliente.NOME = "CLIENTE";
    cliente.COD_PAIS = "1058";
    cliente.CPF = "12345678900";
    cliente.ENDERECO = "RUA";
    auto &nota = sped.novo<RegistroC100>();
    nota.NUM_DOC = "9";
    nota.COD_MOD = "55";
    nota.DT_DOC = em2024;
    sped.novo<RegistroC130>();
    sped.novo<RegistroC130>(); // told once for both
    auto &numeros = sped.novo<Registro1700>();
    numeros.NUM_DOC_INI = " 1 ";
    numeros.NUM_DOC_FIN = "12A";
    numeros.NUM_AUT = "123";

    const QStringList arquivo = gravado(sped);
    EXPECT_EQ(
        avisos.join("\n"),
        "CHECAGEM INICIAL: A data inicial deve corresponder ao primeiro dia do mês informado\n"
        "(0-0100) CONTADOR: CONTADOR, o código do município \"1599996\" digitado é inválido\n"
        "(0-0150) 7-CLIENTE, o CPF \"12345678900\" digitado é inválido\n"
        "(C-C100) Nota: 9\r\n         Série: \r\n         Emitida no dia: 01/03/2024\r\n         Modelo: 55\r\n"
        "         ChaveNF: \r\n\n"
        "O Registro C130 não deve ser gerado em movimentações de entrada, no Perfil A e no Perfil B, conforme ATO "
        "COTEPE 09/08\n"
        "(1-1700) Documento Fiscal: Numeração incorreta \"12A\" para Documento Final");
    EXPECT_EQ(linhas(arquivo, "C130").size(), 2);
    EXPECT_TRUE(linhas(arquivo, "1700")[0].startsWith("|00|00|0000|000|000000000001|00000000012A|00000"));
}

TEST(Sped, RegistersNeedTheirParents)
{
    const auto erro = [](const std::function<void()> &acao) -> QString {
        try {
            acao();
        } catch (const EBrSPEDFiscalException &e) {
            return e.mensagem();
        }
        return "nenhum";
    };
    TBrSPEDFiscal sped;
    EXPECT_EQ(erro([&] { sped.SaveFileTXT(); }), "Informe a data inicial das informações contidas no arquivo");
    EXPECT_EQ(erro([&] { sped.WriteBloco('0'); }), "Método \"IniciaGeracao\" não foi executado");
    EXPECT_EQ(erro([&] { sped.novo<Registro0175>(); }),
              "O registro 0175 deve ser filho do registro 0150, e não existe nenhum 0150 pai");
    EXPECT_EQ(
        erro([&] { sped.novo<RegistroC321>(); }),
        "O registro C321 deve ser filho de um registro C320 filho de um registro C300, e não existe nenhum C300 pai");
    sped.novo<RegistroD100>();
    sped.novo<RegistroD110>();
    sped.novo<RegistroD120>();
    sped.novo<RegistroD100>(); // has no D110 of its own
    EXPECT_EQ(erro([&] { sped.novo<RegistroD120>(); }),
              "O registro D120 deve ser filho do registro D110, e não existe nenhum D110 pai");

    EXPECT_EQ(&sped.novo<Registro0005>(), &sped.novo<Registro0005>());
    sped.novo<Registro0190>().UNID = "UN";
    sped.novo<Registro0190>().UNID = "KG";
    EXPECT_EQ(sped.localiza(&Registro0190::UNID, "UN")->UNID, "UN");
    EXPECT_EQ(sped.localiza(&Registro0190::UNID, "un"), nullptr);
}

TEST(Sped, AFileThatFailsLeavesTheOldOne)
{
    const QTemporaryDir pasta;
    TBrSPEDFiscal sped;
    sped.Arquivo = pasta.filePath("sped.txt");
    const auto bytes = [&] { return contentOf(sped.Arquivo); };
    periodo(sped, em2024);
    sped.SaveFileTXT();
    const QByteArray antes = bytes();
    EXPECT_FALSE(antes.isEmpty());

    periodo(sped, em2024);
    sped.novo<RegistroD100>();
    sped.novo<RegistroK100>().DT_INI = {2024, 2, 29};
    EXPECT_THROW(sped.SaveFileTXT(), EBrSPEDFiscalException);
    EXPECT_EQ(bytes(), antes);

    periodo(sped, em2024); // and nothing of it comes back
    sped.SaveFileTXT();
    EXPECT_EQ(bytes(), antes);

    sped.Arquivo = pasta.filePath("nenhuma/sped.txt");
    EXPECT_THROW(sped.SaveFileTXT(), EBrSPEDFiscalException);
}

TEST(Sped, PartsMakeTheSameFile)
{
    const auto arquivo = [](bool emPartes) {
        const QTemporaryDir pasta;
        TBrSPEDFiscal sped;
        sped.Arquivo = pasta.filePath("sped.txt");
        periodo(sped, em2024);
        if (emPartes) {
            sped.IniciaGeracao();
            sped.WriteBloco('C', false); // nothing yet: it opens with its first document
        }
        for (int nota = 0; nota < 10; ++nota) {
            sped.novo<RegistroC100>().NUM_DOC = QString::number(nota);
            sped.novo<RegistroC190>();
            if (emPartes && nota % 3 == 0) sped.WriteBloco('C', false);
        }
        if (emPartes) {
            EXPECT_THROW(sped.novo<RegistroC190>(), EBrSPEDFiscalException); // its document is written and gone
            sped.WriteBloco('D');
            EXPECT_THROW(sped.novo<RegistroC100>(), EBrSPEDFiscalException); // so is the block
        }
        return gravado(sped);
    };
    EXPECT_EQ(arquivo(true), arquivo(false));
    confereArquivo(arquivo(true));
}

TEST(Sped, PartsKeepTheOrderAndEndWithBlock9)
{
    const QTemporaryDir pasta;
    TBrSPEDFiscal sped;
    sped.Arquivo = pasta.filePath("sped.txt");
    const auto comeca = [&] {
        periodo(sped, em2024);
        sped.IniciaGeracao();
    };

    comeca();
    sped.novo<RegistroK100>().DT_INI = {2024, 2, 29};
    EXPECT_THROW(sped.WriteBloco('K'), EBrSPEDFiscalException);
    EXPECT_THROW(sped.WriteBloco('9'), EBrSPEDFiscalException) << "it was given up";
    comeca();
    EXPECT_THROW(sped.WriteBloco('X'), EBrSPEDFiscalException);
    comeca();
    sped.novo<Registro0200>();
    sped.novo<Registro0220>().FAT_CONV = std::nan("");
    EXPECT_THROW(sped.WriteBloco('0'), EBrSPEDFiscalException);
    EXPECT_FALSE(QFile::exists(sped.Arquivo));

    comeca();
    sped.novo<Registro0190>().UNID = "UN";
    sped.WriteBloco('0', false);
    EXPECT_THROW(sped.novo<Registro0100>(), EBrSPEDFiscalException);
    EXPECT_THROW(sped.localiza(&Registro0190::UNID, "UN"), EBrSPEDFiscalException);
    sped.novo<RegistroD500>();
    sped.WriteBloco('D', false);
    EXPECT_THROW(sped.novo<RegistroD100>(), EBrSPEDFiscalException);
    sped.novo<RegistroD500>();
    sped.WriteBloco('9');
    EXPECT_TRUE(QFile::exists(sped.Arquivo));
}

TEST(Sped, BahiaIsWarnedOnlyOfItsItemSummary)
{
    for (const bool resumo : {false, true}) {
        const QTemporaryDir pasta;
        TBrSPEDFiscal sped;
        sped.Arquivo = pasta.filePath("sped.txt");
        periodo(sped, em2024);
        QStringList falhas;
        sped.OnError = [&](const QString &falha) { falhas << falha; };
        sped.novo<Registro0000>().UF = "BA";
        sped.novo<RegistroC100>();
        if (resumo) sped.novo<RegistroC495>();
        sped.SaveFileTXT();
        EXPECT_EQ(falhas.filter("Bahia").size(), resumo ? 1 : 0);
    }
}

TEST(Sped, CallersMayChangeAddAndRefuseLines)
{
    TBrSPEDFiscal sped;
    periodo(sped, em2024);
    for (const char *numero : {"1", "2", "3"}) sped.novo<RegistroC100>().NUM_DOC = numero;
    sped.novo<RegistroC170>().NUM_ITEM = "001";
    sped.aceita<RegistroC100>([](const RegistroC100 &c100) { return c100.NUM_DOC != "2"; });
    sped.eventos<RegistroC170>().antes = [](QString &linha) { linha = "|C170|antes"; };
    sped.eventos<RegistroC170>().linha = [](QString &linha) { linha = linha.left(9); };
    sped.eventos<RegistroC170>().depois = [](QString &) {};

    const QStringList arquivo = gravado(sped);
    EXPECT_EQ(linhas(arquivo, "C100").size(), 2);
    EXPECT_EQ(linhas(arquivo, "C170"), QStringList({"|antes|", "|antes|", "|001|"})); // also before an empty list
    confereArquivo(arquivo); // added lines count like all others
}
