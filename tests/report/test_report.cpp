#include "../base/fulldisk.h"
#include "application.h"
#include "folders.h"
#include "pages.h"

#include "report/look.h"
#include "report/preview/dadosrelatorio.h"

#include "base/clock.h"
#include "base/message.h"

#include <QAbstractButton>
#include <QBuffer>
#include <QDirIterator>
#include <QPageRanges>
#include <QPrinter>
#include <QPrinterInfo>
#include <QProgressDialog>
#include <QPushButton>
#include <QRandomGenerator>
#include <QRegularExpression>
#include <QTemporaryDir>
#include <QThread>
#include <QTimer>

#include <gmock/gmock.h>

using testing::HasSubstr;
using Type = Column::Type;

namespace {

// Bills of two branches: NORTE 1 2 3, SUL 4 5, worth 10,00 20,00 …
class Bills : public MemoryTable
{
public:
    explicit Bills(int rows = 5, int north = 3)
        : MemoryTable({makeColumn("FILIAL"), makeColumn("NUMERO", Type::Integer), makeColumn("VALOR", Type::Money),
                       makeColumn("OBS", Type::Memo), makeColumn("DIA", Type::Date)})
    {
        for (int i = 1; i <= rows; ++i)
            append({{"FILIAL", i <= north ? "NORTE" : "SUL"},
                    {"NUMERO", i},
                    {"VALOR", QVariant::fromValue(Money(i * 10))},
                    {"DIA", QDate(2026, 3, i % 28 + 1)}});
    }
};

Document prepare(const char *text, DataSet &data, const std::function<void(Report &)> &change = {})
{
    Report report = Report::fromText(QString::fromUtf8(text));
    report.data("Notas", data);
    if (change) change(report);
    return report.prepare();
}

std::string cells(const QString &workbook)
{
    QString sheet = QString::fromStdString(run("unzip", {"-p", workbook, "xl/worksheets/sheet1.xml"}));
    return sheet.replace("</c>", "|").replace("</row>", ";").remove(QRegularExpression("<[^>]*>|\n")).toStdString();
}

} // namespace

TEST(Report, SumsStandInHeadingsFootersAndBesideTheRows)
{
    Bills bills;
    const Document document = prepare(R"(
        <report margins="0">
          <band><text>{Count()} notas, {Sum(VALOR):#,0.00}</text></band>
          <group by="FILIAL">
            <band><text>{FILIAL}: {Count()} = {Sum(VALOR):#,0.00}</text></band>
            <detail><text field="NUMERO"/><text>{Sum(VALOR):0}</text></detail>
            <band><text>fim {FILIAL} {Avg(VALOR):0.00} {Max(NUMERO)}</text></band>
          </group>
          <band><text>total {Sum(VALOR):#,0.00}, página {Page} de {Pages}</text></band>
        </report>)",
                                      bills);
    ASSERT_EQ(document.pageCount(), 1);
    EXPECT_EQ(texts(document, 0), "5 notas, 150,00|NORTE: 3 = 60,00|1|10|2|30|3|60|fim NORTE 20,00 3|"
                                  "SUL: 2 = 90,00|4|40|5|90|fim SUL 45,00 5|total 150,00, página 1 de 1");
    EXPECT_EQ(bills.row(), 4) << "the cursor of the window's own dataset must not move";
}

TEST(Report, GroupsBeginPagesAndNumberThemAnew)
{
    Bills bills(90, 40);
    const Document document = prepare(R"(
        <report margins="0" paper="100x100">
          <pageheader><text>{FILIAL} {Page}/{Pages}</text></pageheader>
          <group by="FILIAL" newpage="yes" restart="yes"><detail height="4"><text field="NUMERO"/></detail></group>
        </report>)",
                                      bills);
    std::vector<std::string> heads;
    for (int page = 0; page < document.pageCount(); ++page) heads.push_back(marks(document, page).front().text);
    EXPECT_THAT(heads, testing::ElementsAre("NORTE 1/2", "NORTE 2/2", "SUL 1/3", "SUL 2/3", "SUL 3/3"));
}

TEST(Report, PageTotalsCountTheRowsThatStayedOnThePage)
{
    // Blocks of three rows stay together: a page of 8 rows holds two of them, and the third moves on with its values.
    Bills bills(9, 9);
    const Document document = prepare(R"(
        <report margins="0" paper="100x47">
          <pagetotals height="5"><text>{Sum(VALOR):0}</text></pagetotals>
          <group by='Round((NUMERO + 1) / 3)' keep="yes"><detail height="5"><text field="NUMERO"/></detail></group>
          <band height="5"><text>geral {Sum(VALOR):0}</text></band>
        </report>)",
                                      bills);
    ASSERT_EQ(document.pageCount(), 2);
    EXPECT_EQ(texts(document, 0), "1|2|3|4|5|6|210");
    EXPECT_EQ(texts(document, 1), "7|8|9|240|geral 450") << "on the last page they follow the last line";
    EXPECT_GT(marks(document, 0).back().y, 42);
    EXPECT_LT(marks(document, 1)[3].y, 20);
}

TEST(Report, TheGrandTotalThatHasNoRoomTakesTheLastRowAlong)
{
    Bills bills(4, 4);
    const Document document = prepare(R"(
        <report margins="0" paper="100x27">
          <pagetotals height="5"><text>{Count()}</text></pagetotals>
          <detail height="5"><text field="NUMERO"/></detail>
          <band height="5"><text>geral {Count()}</text></band>
        </report>)",
                                      bills);
    ASSERT_EQ(document.pageCount(), 2);
    EXPECT_EQ(texts(document, 0), "1|2|3|3");
    EXPECT_EQ(texts(document, 1), "4|1|geral 4");
}

TEST(Report, HeadingsAreRepeatedAndNeverStandAlone)
{
    Bills bills(13, 7);
    const Document document = prepare(R"(
        <report margins="0" paper="100x40">
          <group by="FILIAL"><band height="5"><text field="FILIAL"/></band>
            <detail height="5"><text field="NUMERO"/></detail>
          <band height="5"><text>fim</text></band></group>
        </report>)",
                                      bills);
    ASSERT_EQ(document.pageCount(), 3);
    EXPECT_EQ(texts(document, 0), "NORTE|1|2|3|4|5|6") << "the last row goes with the footer that has no room";
    EXPECT_EQ(texts(document, 1), "NORTE|7|fim|SUL|8|9|10|11");
    EXPECT_EQ(texts(document, 2), "SUL|12|13|fim");
}

TEST(Report, TextsThatAreAlikeToTheDatabaseAreOneGroup)
{
    MemoryTable notas({makeColumn("CIDADE"), makeColumn("VALOR", Type::Money)});
    for (const char *city : {"SÃO PAULO", "SAO PAULO", "São Paulo", "SAO ROQUE"})
        notas.append({{"CIDADE", QString(city)}, {"VALOR", QVariant::fromValue(Money(10))}});
    const Document document = prepare(R"(
        <report><group by="CIDADE"><band><text field="CIDADE"/></band>
          <table heads="no"><column field="VALOR" sum="yes">V</column></table><totals>Total</totals>
        </group></report>)",
                                      notas);
    EXPECT_EQ(texts(document, 0), "SÃO PAULO|10,00|10,00|10,00|30,00|Total|SAO ROQUE|10,00|10,00|Total");
}

TEST(Report, WhatStandsBeforeAndAfterAListGoesWithItsRows)
{
    for (const int rows : {5, 6}) {
        Bills first(rows, rows), second(2, 2);
        Report report(R"(<report margins="0" paper="100x40">
                           <detail data="A" height="5"><text field="NUMERO"/></detail>
                           <band height="5" when="1 = 2"><text>nunca</text></band>
                           <band height="5"><text>total</text></band>
                           <band height="5"><text>sem cancelados</text></band>
                           <band height="5"><text>Segunda</text></band>
                           <detail data="B" height="5"><text>b{NUMERO}</text></detail>
                         </report>)");
        const Document document = report.data("A", first).data("B", second).prepare();
        ASSERT_EQ(document.pageCount(), 2);
        EXPECT_EQ(texts(document, 0),
                  rows == 5 ? "1|2|3|4|5|total|sem cancelados" : "1|2|3|4|5|6|total|sem cancelados");
        EXPECT_EQ(texts(document, 1), "Segunda|b1|b2");
    }
    Bills eight(8, 8);
    const Document document = prepare(R"(
        <report margins="0" paper="100x40"><detail height="5"><text field="NUMERO"/></detail>
          <band height="5"><text>total</text></band></report>)",
                                      eight);
    EXPECT_EQ(texts(document, 1), "8|total");
}

TEST(Report, ATotalStaysWithItsTableWhenAnotherFollows)
{
    Bills first(2, 2), second(2, 2);
    Report report(R"(<report margins="0" paper="100x25">
                       <table data="A"><column field="NUMERO">A</column></table>
                       <totals>total</totals>
                       <table data="B"><column field="NUMERO">B</column></table>
                     </report>)");
    const Document document = report.data("A", first).data("B", second).prepare();
    ASSERT_EQ(document.pageCount(), 2);
    EXPECT_EQ(texts(document, 0), "A|1|2|total");
}

TEST(Report, ARowThatTheTotalTakesToTheNextPageHasItsHeadingsThere)
{
    Bills bills(6, 6);
    const Document document = prepare(R"(
        <report margins="0" paper="100x40">
          <group by="FILIAL"><band height="5"><text>{FILIAL} {Sum(VALOR):0}</text></band>
            <group by="VALOR > 0"><band height="5"><text>Nº</text></band>
              <detail height="5"><text field="NUMERO"/></detail></group></group>
          <band height="5"><text>geral {Sum(VALOR):0}</text></band>
        </report>)",
                                      bills);
    ASSERT_EQ(document.pageCount(), 2);
    EXPECT_EQ(texts(document, 0), "NORTE 210|Nº|1|2|3|4|5");
    EXPECT_EQ(texts(document, 1), "NORTE 210|Nº|6|geral 210");
}

TEST(Report, LongTextsGrowAndGoOnWithoutLosingAWord)
{
    Bills bills(2, 2);
    QString words;
    for (int i = 0; i < 900; ++i) words += QStringLiteral("palavra%1 ").arg(i);
    bills.last();
    bills.edit();
    bills.set("OBS", words);
    bills.post();
    const Document document = prepare(R"(<report margins="5" paper="80x80">
        <detail><text w="20" field="NUMERO"/><text w="50" field="OBS" grow="yes"/></detail>
        <band><text>depois</text></band></report>)",
                                      bills);
    ASSERT_GT(document.pageCount(), 3);
    std::string all;
    for (int page = 0; page < document.pageCount(); ++page)
        for (const Mark &mark : marks(document, page)) {
            EXPECT_LT(mark.y, 75) << mark.text;
            all += mark.text + " ";
        }
    EXPECT_THAT(texts(document, 0), HasSubstr("1|2|palavra0 ")) << "no page is left with the row before alone";
    EXPECT_EQ(all, "1 2 " + words.toStdString() + "depois ");
}

TEST(Report, ALongCodeIsBrokenWhereItsCellGrowsButNoAmount)
{
    Bills bills(1, 1);
    const Document document = prepare(R"(<report><detail>
        <text w="16" grow="yes">PN-0123456789-0123456789-{FILIAL}</text>
        <text w="16" grow="yes" align="right">1.234.567.890.{NUMERO}23,45</text></detail></report>)",
                                      bills);
    const std::vector<Mark> all = marks(document, 0);
    ASSERT_GT(all.size(), 2u);
    std::string code;
    for (size_t i = 0; i + 1 < all.size(); ++i) code += all[i].text;
    EXPECT_EQ(code, "PN-0123456789-0123456789-NORTE");
    EXPECT_EQ(all.back().text, "1.234.567.890.123,45");
}

TEST(Report, ATextThatTurnsBoldGrowsAsBold)
{
    Bills bills(1, 1);
    for (int width = 20; width < 40; ++width) {
        const QString report = QStringLiteral(R"(<report><detail><text w="%1" grow="yes" bold="%2">)"
                                              "Confecções Vale Verde Limitada, {FILIAL}</text></detail></report>");
        const auto printed = [&](const char *bold) {
            return texts(prepare(qPrintable(report.arg(width).arg(bold)), bills), 0);
        };
        EXPECT_EQ(printed("{NUMERO > 0}"), printed("yes")) << width;
    }
}

TEST(Report, RowsStandSideBySideAndWhatBelongsToTheFootGoesThere)
{
    Bills bills;
    const Document document = prepare(R"(
        <report margins="0" paper="100x50">
          <group by="FILIAL">
            <band><text>{FILIAL}</text></band>
            <detail columns="2" height="5"><text x="1" field="NUMERO"/></detail>
          </group>
          <band height="4" bottom="yes"><text>pé</text></band>
          <band height="6"><text>fim</text></band>
        </report>)",
                                      bills);
    ASSERT_EQ(document.pageCount(), 1);
    const std::vector<Mark> all = marks(document, 0);
    ASSERT_EQ(texts(document, 0), "NORTE|1|2|3|SUL|4|5|pé|fim");
    EXPECT_EQ(all[2].y, all[1].y);
    EXPECT_EQ(std::pair(all[2].x, all[3].x), std::pair(all[1].x + 50, all[1].x));
    EXPECT_NEAR(all[3].y - all[1].y, 5, 0.01);
    EXPECT_EQ(all[5].x, all[1].x) << "a group begins a line of its own";
    EXPECT_NEAR(all[8].y - all[7].y, 4, 0.01);
    EXPECT_GT(all[7].y, 40);
}

TEST(Report, FramedFieldsAndRegionsMakeForms)
{
    MemoryTable from({makeColumn("NOME"), makeColumn("CPF/CNPJ")}), to({makeColumn("NOME"), makeColumn("CPF/CNPJ")});
    from.append({{"NOME", "ANA"}, {"CPF/CNPJ", "1"}});
    to.append({{"NOME", "RUI"}, {"CPF/CNPJ", "2"}});
    Report report = Report::fromText(R"(
        <report margins="0" paper="100x50" empty="print">
          <band height="7">
            <region name="PARTE" data="De" w="50%"><cell caption="NOME">{NOME} {[CPF/CNPJ]}</cell></region>
            <copy of="PARTE" data="Para" x="50%"/>
          </band>
          <band><cell w="30">A</cell><cell caption="B" fill="#eeeeee"/></band>
        </report>)");
    report.data("De", from).data("Para", to);
    const Document document = report.prepare();
    EXPECT_EQ(texts(document, 0), "NOME|ANA 1|NOME|RUI 2|A|B");
    const std::vector<Mark> all = marks(document, 0);
    EXPECT_EQ(std::pair(all[2].x, all[2].y), std::pair(all[0].x + 50, all[0].y));
    EXPECT_GT(all[1].y, all[0].y);
    EXPECT_NEAR(all[5].x - all[4].x, 30, 0.01) << "a field stands right of the one before";
}

TEST(Report, RowsInsideRowsFollowTheirLink)
{
    Bills bills(3, 3);
    MemoryTable items({makeColumn("NOTA", Type::Integer), makeColumn("ITEM"), makeColumn("PESO", Type::Money)});
    for (const auto &[bill, item] : {std::pair(3, "C1"), {1, "A1"}, {1, "A2"}})
        items.append({{"NOTA", bill}, {"ITEM", item}, {"PESO", QVariant::fromValue(Money(2))}});
    const Document document = prepare(R"(
        <report margins="0">
          <detail data="Notas"><text>{NUMERO}: {Sum(Itens.PESO):0}</text>
            <detail data="Itens" link="NOTA=NUMERO"><text>{NUMERO}.{ITEM}</text></detail>
            <band when="NUMERO = 3"><text>nota {Notas.NUMERO}</text></band>
          </detail>
          <band><text>{Sum(Itens.PESO):0}</text></band>
        </report>)",
                                      bills, [&](Report &report) { report.data("Itens", items); });
    EXPECT_EQ(texts(document, 0), "1: 4|1.A1|1.A2|2: 0|3: 2|3.C1|nota 3|6");
}

TEST(Report, ObjectsAreFoundChangedAndHiddenByName)
{
    Bills bills(2, 2);
    const char *text = R"(
        <report margins="0">
          <detail><text name="numero" field="NUMERO"/>
            <text color="{If(VALOR > 10, '#ff0000', '')}" bold="{VALOR > 10}" field="VALOR"/></detail>
          <band name="rodape"><region name="assinatura"><text>assinatura</text></region><text>fim</text></band>
        </report>)";
    Report report = Report::fromText(text);
    report.data("Notas", bills);
    report.beforePrint = [](PrintedItem &item) {
        if (item.name == u"numero") item.value = QStringLiteral("nº ") + item.value.toString();
    };
    Document document = report.hide("assinatura").hide("não existe").prepare();
    EXPECT_EQ(texts(document, 0), "nº 1|10,00|nº 2|20,00|fim");
    EXPECT_EQ(marks(document, 0)[1].color, 0xff000000);
    EXPECT_EQ(marks(document, 0)[3].color, 0xffff0000);
    EXPECT_FALSE(marks(document, 0)[1].bold);
    EXPECT_TRUE(marks(document, 0)[3].bold);

    // Another document on the same pages: what was hidden for the first shows again.
    EXPECT_TRUE(report.show("assinatura").hide("rodape").prepare(document));
    report.show("rodape").prepare(document);
    ASSERT_EQ(document.pageCount(), 3);
    EXPECT_EQ(texts(document, 1), "nº 1|10,00|nº 2|20,00");
    EXPECT_EQ(texts(document, 2), "nº 1|10,00|nº 2|20,00|assinatura|fim");

    const double before = marks(document, 0)[0].x;
    document.setMargins({12, 0, -1, 8});
    EXPECT_NEAR(marks(document, 0)[0].x, before + 12, 0.001);
    EXPECT_NEAR(marks(document, 2)[0].x, before + 12, 0.001);
}

TEST(Report, WithoutRowsThereAreNoPagesUnlessTheTemplateWantsThem)
{
    Bills none(0, 0);
    EXPECT_TRUE(prepare("<report><detail><text field='NUMERO'/></detail><band><text>fim</text></band></report>", none)
                    .isEmpty());
    const Document book = prepare("<report empty='print'><detail><text field='NUMERO'/></detail><band>"
                                  "<text>{Count()}, {Sum(VALOR):0.00}</text></band></report>",
                                  none);
    ASSERT_EQ(book.pageCount(), 1);
    EXPECT_EQ(texts(book, 0), "0, 0,00");
}

TEST(Report, TablesPlaceTheirTotalsUnderTheirColumns)
{
    Bills bills;
    const Document document = prepare(R"(
        <report margins="0"><table data="Notas"><column w="30" field="NUMERO" format="000,000">Nº</column>
          <column>Livre</column><column w="40" field="VALOR" sum="yes">Valor</column></table>
          <totals>Total de Registros: {Count()}</totals></report>)",
                                      bills);
    const auto all = marks(document, 0);
    EXPECT_THAT(texts(document, 0), HasSubstr("Nº|Livre|Valor|000.001|10,00|000.002"));
    const auto end = [](const Mark &mark) {
        return mark.x + Typeface::get(mark.bold).width(QString::fromStdString(mark.text), 7.5);
    };
    ASSERT_EQ(all[all.size() - 2].text, "150,00");
    EXPECT_EQ(all.back().text, "Total de Registros: 5");
    EXPECT_NEAR(end(all[all.size() - 2]), end(all[4]), 0.01);
    EXPECT_NEAR(end(all[4]), 210 - 0.9, 0.01);
}

// ---- What goes wrong ----------------------------------------------------------------------------------------------

TEST(Report, SaysWhatIsWrongAndWhere)
{
    Bills bills;
    const struct
    {
        const char *text, *message;
    } cases[] = {
        {"", "linha 1, coluna 1: falta o elemento <report>"},
        {"<report>\n  <band>\n</report>", "linha 3, coluna 1: esperava </band>, não </report>"},
        {"<report>\n<detail data=\"Nota\"/></report>", "linha 2, coluna 1: não há os dados \"Nota\"; há Notas"},
        {"<report><detail>\n <text field='VALRO'/></detail></report>",
         "linha 2, coluna 2: não há campo ou variável \"VALRO\" na expressão \"VALRO\""},
        {"<report><detail><text>{Notas.X}</text></detail></report>",
         "linha 1, coluna 17: Notas não tem a coluna \"X\""},
        {"<report><detail><text widht='3'/></detail></report>",
         "<text> não tem o atributo \"widht\"; tem name, when, x"},
        {"<report><detail><text>{1 +}</text></detail></report>", "falta um valor na expressão \"1 +\""},
        {"<report><detail><text>{(1}</text></detail></report>", "falta \")\""},
        {"<report><detail><text>{NUMERO</text></detail></report>", "sem a chave que fecha"},
        {"<report><band height='400'/></report>", "<band> tem 400 mm de altura e a página só tem"},
        {"<report><pageheader height='200'/><pagefooter height='90'/></report>", "não deixam lugar para os dados"},
        {"<report><detail data='Notas'><detail data='Notas'/></detail></report>", "repetem os dados que as contêm"},
        {"<report><region/></report>", "<region> não pode estar em <report>"},
        {"<report><band><region name='a'><copy of='a'/></region></band></report>", "copia a si mesma"},
        {"<report><band><region name='a'><copy of='b'/></region><region name='b'>"
         "<copy of='a'/></region></band></report>",
         "cópias demais"},
        {"<report><group by='FILIAL'><band/></group></report>", "o grupo não tem linhas"},
        {"<report><group by='FILIAL'><band when='Count() > 2'/><detail/></group></report>",
         "só se conhece depois de impresso"},
        {"<report paper='A9'/>", "não é um papel"},
    };
    for (const auto &c : cases) {
        std::string message = "nothing";
        try {
            prepare(c.text, bills);
        } catch (const ReportError &error) {
            message = error.what();
        }
        EXPECT_THAT(message, HasSubstr(c.message)) << c.text;
    }
}

TEST(Report, NoTextMakesItCrashOrHang)
{
    Bills bills(20, 9);
    const QString sound =
        Report(QStringLiteral(
                   "<report><pageheader><text>{Page}/{Pages}</text></pageheader>"
                   "<group by=\"FILIAL\" keep=\"yes\"><band>"
                   "<text>{Sum(VALOR):#,0.00}</text></band><table stripes=\"yes\">"
                   "<column w=\"30\" field=\"NUMERO\">Nº</column><column field=\"OBS\" grow=\"yes\"/></table>"
                   "<totals>Total</totals></group><band><text w=\"5%\" rotate=\"90\" size=\"7\">{If(1 > 2, 'a', "
                   "3 * -4)}</text><barcode type=\"itf\" value=\"12\"/></band></report>"))
            .text()
            .toText();
    const QString odd = QStringLiteral("<>/\"'{}()=-0.9%& ação");
    QRandomGenerator random(7);
    int prepared = 0;
    for (int i = 0; i < 4000; ++i) {
        QString text = sound;
        for (int k = random.bounded(4); k >= 0; --k) {
            const int at = random.bounded(int(text.size()));
            switch (random.bounded(3)) {
            case 0: text.remove(at, random.bounded(12)); break;
            case 1: text.insert(at, odd[random.bounded(int(odd.size()))]); break;
            default: text.insert(at, text.mid(random.bounded(int(text.size())), random.bounded(40)));
            }
        }
        try {
            const Document document = prepare(text.toUtf8(), bills);
            for (int page = 0; page < std::min(3, document.pageCount()); ++page) texts(document, page);
            ++prepared;
        } catch (const ReportError &) {
        }
    }
    EXPECT_GT(prepared, 100);
}

// ---- Outputs ------------------------------------------------------------------------------------------------------

TEST(Output, PdfHasRealTextAndItsData)
{
    QTemporaryDir folder;
    Bills bills;
    Document document = prepare("<report title='Ação & Reação'><detail>"
                                "<text w='60' bold='yes'>Conhecimento nº {NUMERO}</text>"
                                "<text align='right' field='VALOR'/></detail></report>",
                                bills);
    document.info.author = "FRELVANO1.0";
    document.info.subject = "Conhecimento de Transporte Eletrônico";
    ASSERT_TRUE(document.savePdf(folder.filePath("r.pdf")));
    EXPECT_THAT(run("pdftotext", {"-layout", folder.filePath("r.pdf"), "-"}),
                testing::ContainsRegex("Conhecimento nº 5 +50,00"));
    EXPECT_THAT(run("pdfinfo", {folder.filePath("r.pdf")}),
                testing::AllOf(HasSubstr("Title:           Ação & Reação"), HasSubstr("A4")));
    const std::string description = run("pdfinfo", {"-meta", folder.filePath("r.pdf")});
    for (const char *word : {">Ação &amp; Reação<", ">FRELVANO1.0<", ">Conhecimento de Transporte Eletrônico</rdf:li>",
                             ">Conhecimento de Transporte Eletrônico</pdf:Keywords>"})
        EXPECT_THAT(description, HasSubstr(word));

    EXPECT_FALSE(document.savePdf(folder.filePath("parado.pdf"), [](int, int) { return false; }));
    EXPECT_FALSE(QFile::exists(folder.filePath("parado.pdf")));
    EXPECT_THROW(document.savePdf(folder.filePath("não/há/r.pdf")), std::runtime_error);
}

TEST(Output, BarCodesAreReadBackFromPaper)
{
    QTemporaryDir folder;
    Bills bills;
    const Document document = prepare(R"(<report><band>
        <barcode x="0" y="0" w="60" h="10" type="code39" module="0.254" value="123456"/>
        <barcode x="0" y="25" w="110" h="12" type="code128" value="35230211222333000181570010000001231102030406"/>
        <barcode x="0" y="50" w="103" h="13" type="itf" module="0.25"
                 value="75691929000000250501306901123456700000011001"/>
        <barcode x="0" y="75" w="33.6" h="11.1" type="ean8" value="96385074"/>
        <qrcode x="0" y="100" w="30" value="https://consulta/cte?chCTe=3523&amp;tpAmb=1"/>
        <barcode x="0" y="140" w="60" h="10" type="itf" value="não é número"/></band></report>)",
                                      bills);
    document.savePdf(folder.filePath("c.pdf"));
    const auto readAt = [&](const QStringList &how) {
        run("pdftoppm", how + QStringList{"-png", "-singlefile", folder.filePath("c.pdf"), folder.filePath("c")});
        return run("zbarimg", {"-q", folder.filePath("c.png")});
    };
    EXPECT_THAT(readAt({"-r", "203", "-mono"}), HasSubstr("CODE-39:123456")) << "as label printers do, without grey";
    const std::string read = readAt({"-r", "203"});
    for (const char *code : {"CODE-39:123456", "CODE-128:35230211222333000181570010000001231102030406",
                             "I2/5:75691929000000250501306901123456700000011001", "EAN-8:96385074",
                             "QR-Code:https://consulta/cte?chCTe=3523&tpAmb=1"})
        EXPECT_THAT(read, HasSubstr(code));
    EXPECT_THAT(texts(document, 0), HasSubstr("não cabe neste código de barras"));
}

TEST(Output, SpreadsheetHoldsTypedRows)
{
    QTemporaryDir folder;
    Bills bills(70, 70);
    const Document document = prepare(R"(<report paper="100x60"><table data="Notas">
        <column field="NUMERO">cod</column><column field="DIA">Data</column>
        <column field="VALOR" when="NUMERO &lt;> 2">Valor</column></table><totals>Total</totals></report>)",
                                      bills);
    ASSERT_TRUE(document.saveSpreadsheet(folder.filePath("r.xlsx")));
    const std::string sheet = run("unzip", {"-p", folder.filePath("r.xlsx"), "xl/worksheets/sheet1.xml"});
    EXPECT_THAT(sheet,
                HasSubstr("<c r=\"A2\" s=\"2\"><v>1</v></c><c r=\"B2\" s=\"3\"><v>46083</v></c><c r=\"C2\" s=\"4\">"
                          "<v>10</v></c></row>"));
    EXPECT_THAT(sheet, HasSubstr("<c r=\"B3\" s=\"3\"><v>46084</v></c></row>")) << "a hidden cell stays empty";
    EXPECT_THAT(sheet, HasSubstr("<row r=\"71\"")) << "one heading however many pages";
    EXPECT_THAT(sheet, testing::Not(HasSubstr("<row r=\"72\"")));
    EXPECT_THAT([&] { document.saveSpreadsheet(folder.filePath("sem/r.xlsx")); },
                testing::ThrowsMessage<std::runtime_error>(HasSubstr("a pasta não existe")));
}

TEST(Output, SpreadsheetColumnsHoldTheirDatesAndAmounts)
{
    QTemporaryDir folder;
    MemoryTable bills({makeColumn("DIA", Type::Date), makeColumn("VALOR", Type::Money)});
    bills.append({{"DIA", QDate(2026, 12, 28)}, {"VALOR", 1'234'567}});
    const Document document = prepare(R"(<report><table condensed="yes"><column w="12" field="DIA" format="dd/mm/yy">Dia
        </column><column w="12" field="VALOR" format="#,0.00">Valor</column></table></report>)",
                                      bills);
    ASSERT_TRUE(document.saveSpreadsheet(folder.filePath("r.xlsx")));
    const std::string sheet = run("unzip", {"-p", folder.filePath("r.xlsx"), "xl/worksheets/sheet1.xml"});
    EXPECT_THAT(sheet, HasSubstr("<col min=\"1\" max=\"1\" width=\"10.7109375\"")) << "28/12/2026 there";
    EXPECT_THAT(sheet, HasSubstr("<col min=\"2\" max=\"2\" width=\"12.7109375\""));
}

TEST(Output, SpreadsheetRowsBeginWithTheHeadsOfTheirGroups)
{
    QTemporaryDir folder;
    Bills bills(3, 2);
    const Document document = prepare(R"(<report><group by="FILIAL">
        <band><text w="40">Praça: {FILIAL}</text><text w="20">Primeira</text><text y="4" x="40" field="NUMERO"/>
              <text y="8" when="NUMERO = 1" field="FILIAL"/></band>
        <table><column field="VALOR">Valor</column><column field="OBS"/></table></group></report>)",
                                      bills);
    ASSERT_TRUE(document.saveSpreadsheet(folder.filePath("r.xlsx")));
    EXPECT_EQ(cells(folder.filePath("r.xlsx")),
              "Praça|Primeira|Filial|Valor|;NORTE|1|NORTE|10|;NORTE|1|NORTE|20|;SUL|3|30|;");
}

TEST(Output, SpreadsheetHasTheAmountsOfAGroupOnceOnHoweverManyPages)
{
    QTemporaryDir folder;
    MemoryTable invoices({makeColumn("FATURA", Type::Integer), makeColumn("VALOR", Type::Money),
                          makeColumn("CTRC", Type::Integer), makeColumn("FRETE", Type::Money)});
    for (int bill = 1; bill <= 5; ++bill)
        invoices.append({{"FATURA", bill < 5 ? 1 : 2}, {"VALOR", bill < 5 ? 100 : 25}, {"CTRC", bill}, {"FRETE", 25}});
    const Document document = prepare(R"(<report paper="100x40"><group by="FATURA">
        <band height="8"><text w="20" field="FATURA"/><text w="20" field="VALOR"/></band>
        <table><column field="CTRC">Ctrc</column><column field="FRETE">Frete</column></table></group></report>)",
                                      invoices);
    ASSERT_GT(document.pageCount(), 2);
    ASSERT_TRUE(document.saveSpreadsheet(folder.filePath("r.xlsx")));
    EXPECT_EQ(cells(folder.filePath("r.xlsx")),
              "Fatura|Valor|Ctrc|Frete|;1|100|1|25|;1|2|25|;1|3|25|;1|4|25|;2|25|5|25|;");
}

TEST(Report, ColumnsAreAsWideAsWhatTheyHoldAndDocumentNumbersStayWhole)
{
    MemoryTable customers{{.name = "NOME", .size = 60},
                          {.name = "ATIVO", .size = 1, .flag = true},
                          {.name = "CNPJ", .size = 14, .editMask = "99\\.999\\.999\\/9999\\-99;0"}};
    customers.append({{"NOME", "SÃO JOÃO DA BOA VISTA IMPORTAÇÃO LTDA"}, {"ATIVO", "T"}, {"CNPJ", "90730003000114"}});
    const Document document = prepare(R"(<report paper="110x60"><table heads="no">
        <column field="NOME"/><column field="ATIVO"/><column field="ATIVO"/><column w="16" field="CNPJ"/>
        </table></report>)",
                                      customers);
    EXPECT_EQ(texts(document, 0), "SÃO JOÃO DA BOA VISTA IMPORTAÇÃO LTDA|Sim|Sim|90.730.003/0001-14");
}

TEST(Report, NamesMakeRoomForDates)
{
    MemoryTable bills{{.name = "NOME", .size = 60}, {.name = "DIA", .type = Type::Date}};
    bills.append({{"NOME", "SÃO JOÃO"}, {"DIA", QDate(2026, 12, 28)}});
    const QString date = R"(<column field="DIA"/>)", name = R"(<column field="NOME" grow="yes"/>)";
    const auto all = marks(prepare(qPrintable(R"(<report paper="150x60" margins="0"><table heads="no">)"
                                              + (date + name).repeated(3) + date.repeated(2) + "</table></report>"),
                                   bills),
                           0);
    ASSERT_EQ(all[0].text, "28/12/2026");
    EXPECT_GT(all[1].x - all[0].x, Typeface::get(false).width(u"28/12/2026", 7.5));
}

TEST(Output, AnUprightPhotographStaysUprightOnPaper)
{
    QTemporaryDir folder;
    QByteArray picture;
    QBuffer buffer(&picture);
    QImage(40, 20, QImage::Format_RGB32).save(&buffer, "JPG");
    // As a phone writes it: the lines as the camera saw them, and that they are to be turned.
    picture.insert(2, QByteArray::fromHex("ffe10022"
                                          "457869660000"
                                          "49492a0008000000"
                                          "0100"
                                          "120103000100000006000000"
                                          "00000000"));
    QFile file(folder.filePath("foto.jpg"));
    ASSERT_TRUE(file.open(QIODevice::WriteOnly) && file.write(picture) == picture.size());
    file.close();
    Bills bills;
    prepare("<report><band><image w='40' h='40' file='" + file.fileName().toUtf8() + "'/></band></report>", bills)
        .savePdf(folder.filePath("foto.pdf"));
    EXPECT_THAT(run("pdfimages", {"-list", folder.filePath("foto.pdf")}),
                testing::ContainsRegex("image +20 +40 .* jpeg ")); // as pixels it would be too large for a mail
}

TEST(Output, PrintersGetTheChosenPagesInTheirOwnSize)
{
    QTemporaryDir folder;
    Bills bills(3, 3);
    const Document labels = prepare("<report paper='70x50' margins='0'><detail height='48' newpage='yes'>"
                                    "<text size='20'>{NUMERO}ª via</text></detail></report>",
                                    bills);
    ASSERT_EQ(labels.pageCount(), 3);
    QPrinter printer(QPrinter::HighResolution);
    printer.setOutputFormat(QPrinter::PdfFormat);
    printer.setOutputFileName(folder.filePath("p.pdf"));
    printer.setFromTo(2, 3);
    ASSERT_TRUE(labels.print(printer));
    EXPECT_THAT(run("pdftotext", {folder.filePath("p.pdf"), "-"}), testing::ContainsRegex("^2ª via[^1]*3ª via"));
    EXPECT_THAT(run("pdfinfo", {folder.filePath("p.pdf")}),
                testing::ContainsRegex("Pages: +2\n(.*\n)*Page size: +198[.0-9]* x 14[12]"));
    printer.setPageRanges(QPageRanges::fromString("1,3"));
    ASSERT_TRUE(labels.print(printer));
    EXPECT_EQ(run("pdftotext", {folder.filePath("p.pdf"), "-"}), "1ª via\n\n\f3ª via\n\n\f");
    EXPECT_FALSE(labels.print(printer, [](int done, int) { return done == 0; }));
    EXPECT_FALSE(QFile::exists(folder.filePath("p.pdf")));
    printer.setPageRanges(QPageRanges::fromString("4"));
    EXPECT_THROW(labels.print(printer), std::runtime_error); // not "concluído"
    if (QPrinterInfo::availablePrinterNames().isEmpty()) {
        EXPECT_THROW(labels.print("Etiquetas", 2), std::runtime_error);
    }
}

TEST(Output, APrintedFileThatADiskHadNoRoomForIsAFailure)
{
    QTemporaryDir folder;
    Bills bills(3, 3);
    const Document document = prepare("<report><detail><text>{NUMERO}</text></detail></report>", bills);
    QPrinter printer(QPrinter::HighResolution);
    printer.setOutputFileName(folder.filePath("p.pdf"));
    {
        const FullDisk full(40);
        EXPECT_THAT([&] { document.print(printer); },
                    testing::ThrowsMessage<std::runtime_error>(HasSubstr("não há espaço no disco")));
    }
    EXPECT_FALSE(QFile::exists(printer.outputFileName()));
    EXPECT_TRUE(document.print(printer));
}

TEST(Output, APageStandsWithinWhatItsPrinterReaches)
{
    Bills bills(1, 1);
    const Document bill = prepare("<report margins='5'><detail><box w='200' h='280'/></detail></report>", bills),
                   form = prepare("<report margins='0'><detail><box x='5' y='5' w='200' h='280'/></detail></report>",
                                  bills);
    const QRectF box(5, 5, 200, 280), narrow(6, 3, 198, 279);
    const auto placed = [&](const Document &page, const QRectF &reach) { return page.within(reach, 0).mapRect(box); };
    EXPECT_EQ(placed(bill, {5, 5, 200, 280}), box);
    EXPECT_EQ(placed(bill, {4, 0, 202, 282.1}), box.translated(0, -3)) << "in its own size, where there is room";
    EXPECT_TRUE(narrow.contains(placed(bill, narrow)));
    EXPECT_GT(placed(bill, narrow).width(), 197) << "hardly smaller";
    EXPECT_EQ(placed(form, narrow), box) << "a label's or a cheque's places are those of its paper";
    EXPECT_EQ(placed(bill, {}), box) << "a driver that doesn't tell";
}

// ---- The shared heading and the window ----------------------------------------------------------------------------

TEST(Preview, TheCommonHeadingIsTheSameEachTimeInBothOrientations)
{
    const Clock::Fixed noon(QDate(2026, 3, 5));
    auto &programa = TDadosRelatorio::programa();
    programa.versao = "1.0.0.0";
    programa.filial = [] { return QStringLiteral("MATRIZ"); };
    programa.usuario = [] { return QStringLiteral("MARIA"); };
    Bills bills;
    for (const char *orientation : {"portrait", "landscape"}) {
        Report report = Report::fromText(
            QStringLiteral(
                "<report title='Notas' orientation='%1'><detail height='5'><text field='NUMERO'/></detail></report>")
                .arg(orientation));
        report.data("Notas", bills);
        const Document first = TDadosRelatorio::Prepara(report, true, {}, "Filial MATRIZ", true);
        const std::string page = texts(first, 0);
        EXPECT_THAT(
            page,
            HasSubstr("FRELVANO - 1.0.0.0|MATRIZ|MARIA|05/03/2026 - 12:00     Página 1 de 1|Notas|Filial MATRIZ|1|2"));
        EXPECT_EQ(texts(TDadosRelatorio::Prepara(report, true, {}, "Filial MATRIZ", true), 0), page);
        EXPECT_EQ(texts(TDadosRelatorio::Prepara(report), 0), "1|2|3|4|5");

        MarkCanvas canvas;
        first.draw(0, canvas);
        ASSERT_EQ(canvas.fills.size(), 3u) << "rows 1, 3 and 5 are grey";
        EXPECT_EQ(canvas.fills[0].color, 0xffefefef);
        EXPECT_NEAR(canvas.fills[1].y - canvas.fills[0].y, 10, 0.02);
    }
}

TEST(Preview, ALongReportCanBeGivenUpWhileItIsPrepared)
{
    QWidget front;
    front.show();
    Bills bills(4000);
    Report report =
        Report::fromText(R"(<report><table><column name="lento" field="NUMERO">Nº</column></table></report>)");
    report.data("Notas", bills);
    bool slept = false, shown = false;
    report.beforePrint = [&](PrintedItem &) {
        if (!std::exchange(slept, true)) QThread::msleep(700);
    };
    TDadosRelatorio::programa().mostra = [&](TfrmVisualizarRelatorio &preview) {
        shown = true;
        EXPECT_EQ(preview.parentWidget(), &front);
    };
    for (const bool givesUp : {true, false}) {
        front.activateWindow();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&front));
        QTimer user;
        user.callOnTimeout([givesUp] {
            auto *wait = qobject_cast<QProgressDialog *>(QApplication::activeWindow());
            if (wait && givesUp) wait->findChild<QPushButton *>()->click();
            else if (wait) QTest::keyClick(wait->focusWidget() ? wait->focusWidget() : wait, Qt::Key_Return);
        });
        user.start();
        slept = false;
        TDadosRelatorio::PreparaImpressaoBaseadaNoModelo(report, false, {}, {});
        EXPECT_EQ(shown, !givesUp) << "an impatient Enter gives up nothing";
    }
    TDadosRelatorio::programa().mostra = {};
}

TEST(Preview, LeavesFindsAndMails)
{
    QTemporaryDir folder;
    auto &programa = TDadosRelatorio::programa();
    programa.pastaTemporaria = [&] { return folder.path() + u'/'; };
    QString mailed;
    QAbstractButton *email = nullptr;
    programa.email = [&](const QString &, const QString &file) {
        if (auto *colleague = std::exchange(email, nullptr)) colleague->click(); // mails another one of that title
        mailed = QFile::exists(file) ? file : "missing";
    };
    bool shown = false;
    programa.mostra = [&](TfrmVisualizarRelatorio &janela) {
        shown = true;
        Preview &preview = janela.Relatorio;
        janela.show();
        const auto press = [&](const char *name) {
            preview.findChild<QAbstractButton *>(QLatin1String(name))->click();
        };
        const auto enabled = [&](const char *name) {
            return preview.findChild<QAbstractButton *>(QLatin1String(name))->isEnabled();
        };
        EXPECT_GT(preview.Total_de_paginas(), 2);
        EXPECT_FALSE(enabled("btnPaginaAnterior"));
        press("btnProximaPagina");
        EXPECT_EQ(preview.view().page(), 1);
        EXPECT_TRUE(enabled("btnPaginaAnterior"));
        press("btnUltimaPagina");
        EXPECT_EQ(preview.view().page(), preview.Total_de_paginas() - 1);
        EXPECT_FALSE(enabled("btnProximaPagina"));
        press("btnPaginaInteira");
        EXPECT_EQ(preview.view().page(), preview.Total_de_paginas() - 1);
        press("btnZoom100");
        EXPECT_EQ(preview.view().zoom(), 1);
        EXPECT_FALSE(preview.findChild<QWidget *>("btnPdf")->isVisible());

        EXPECT_EQ(preview.document().find("nota 77").size(), 1u);
        EXPECT_EQ(preview.document().find("CÔTA").size(), 0u);
        EXPECT_EQ(preview.document().find("OPCAO").size(), 100u) << "whatever the accents and capitals";
        email = preview.findChild<QAbstractButton *>("btnEmail");
        press("btnEmail");
        EXPECT_TRUE(preview.savePdf(folder.filePath("lista.txt")));
        EXPECT_TRUE(QFile::exists(folder.filePath("lista.pdf")));
    };
    Message::Script messages;
    Bills bills(100, 100), none(0, 0);
    Report report =
        Report::fromText("<report paper='A5'><detail height='6'><text>Opção: Nota {NUMERO}</text></detail></report>");
    TDadosRelatorio::PreparaImpressaoBaseadaNoModelo(report.data("Notas", bills), false, {}, {}, true, false);
    EXPECT_TRUE(shown);
    EXPECT_EQ(QFileInfo(mailed).fileName(), "Relatorio.pdf");
    EXPECT_FALSE(QFile::exists(mailed));

    shown = false;
    TDadosRelatorio::PreparaImpressaoBaseadaNoModelo(report.data("Notas", none), true, {}, {});
    EXPECT_FALSE(shown);
    EXPECT_EQ(messages.last(), "Nenhum resultado atendeu à consulta");
    TDadosRelatorio::Imprimir_Relatorio_Template("Clientes");
    EXPECT_EQ(messages.last(), "Relatório Clientes não encontrado.");

    programa.modelo = [](const QString &) {
        return QStringLiteral("<report><data name='Clientes'>SELECT * FROM CLIENTE</data><detail>"
                              "<text field='NUMERO'/></detail></report>");
    };
    programa.consulta = [](const QString &, const QString &sql) {
        EXPECT_EQ(sql, "SELECT * FROM CLIENTE");
        return std::make_unique<Bills>();
    };
    programa.mostra = [&](TfrmVisualizarRelatorio &janela) {
        EXPECT_EQ(texts(janela.Relatorio.document(), 0), "1|2|3|4|5");
        shown = true;
    };
    TDadosRelatorio::Imprimir_Relatorio_Template("Clientes");
    EXPECT_TRUE(shown);
    programa = {};
}

TEST(Templates, APlaceOnThePageLeadsToItsElement)
{
    Bills bills;
    Report report = Report::fromText("<report margins='0'>\n <detail height='5'>\n"
                                     "  <text w='20' field='NUMERO'/><text w='30' field='VALOR'/></detail>\n</report>");
    const Document document = report.data("Notas", bills).prepare();
    const ItemLook *hit = document.itemAt(0, {25, 12});
    ASSERT_TRUE(hit);
    TemplateElement *element = report.edit().at(hit->line, hit->column);
    ASSERT_TRUE(element);
    EXPECT_EQ(element->get(u"field"), "VALOR");
    element->set("field", "FILIAL");
    EXPECT_THAT(texts(report.prepare(), 0), HasSubstr("1|NORTE|2|NORTE"));
}

TEST(Templates, OneThatWindowsHasSavedKeepsItsAccents)
{
    QTemporaryDir folder;
    QFile file(folder.filePath("minuta.xml"));
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write("<report empty='print'><band><text>N\xfamero</text></band></report>");
    file.close();
    EXPECT_EQ(texts(Report::fromFile(file.fileName()).prepare(), 0), "Número");
}

TEST(Templates, EveryOneThatTheProgramBringsCanBeRead)
{
    for (QDirIterator all(inSource("templates"), {"*.xml"}, QDir::Files, QDirIterator::Subdirectories);
         all.hasNext();) {
        const QString name = QDir(inSource("templates")).relativeFilePath(all.next());
        EXPECT_NO_THROW(Report{name}) << name.toStdString();
        const QString text = QString::fromUtf8(contentOf(all.filePath()));
        EXPECT_EQ(Template::parse(text).toText(), text) << name.toStdString();
    }
}
