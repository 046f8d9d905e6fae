#include "report/template.h"

#include <gtest/gtest.h>

TEST(Template, EditsOnlyWhatWasEdited)
{
    const QString source = QStringLiteral(
        "<?xml version='1.0'?>\n<!-- Notas do dia -->\n<report title = 'A &amp; B'  size=\"8\" >\n"
        "  <band   height=\"5\"><text name='t' x=\"2\">Olá</text></band>\n\n  <!-- fim -->\n</report>\n\n");
    Template text = Template::parse(source);
    EXPECT_EQ(text.toText(), source);
    EXPECT_EQ(text.root().get(u"title"), "A & B");

    TemplateElement *found = text.root().find("t");
    ASSERT_TRUE(found);
    found->set("x", "2"); // the same value: not a character changes
    found->set("x", "3.5");
    found->set("when", "A < 'b\"'");
    found->setText("Adeus & até <logo>");
    QString expected = source;
    expected.replace("x=\"2\">Olá", "x=\"3.5\" when=\"A &lt; 'b&quot;'\">Adeus &amp; até &lt;logo>");
    EXPECT_EQ(text.toText(), expected);
    EXPECT_EQ(Template::parse(expected).root().find("t")->get(u"when"), "A < 'b\"'");
    EXPECT_EQ(Template::parse(expected).root().find("t")->text(), "Adeus & até <logo>");
}

TEST(Template, NewElementsTakeTheirPlaceAndGoWithoutATrace)
{
    const QString source =
        QStringLiteral("<report>\n  <band>\n    <text>a</text>\n    <text>b</text>\n  </band>\n</report>\n");
    Template text = Template::parse(source);
    TemplateElement &band = *text.root().child(u"band");
    TemplateElement &line = band.insert(1, "line");
    line.set("y", "4");
    EXPECT_EQ(text.toText(), QString(source).replace("    <text>b", "    <line y=\"4\"/>\n    <text>b"));
    band.move(line, 2);
    EXPECT_EQ(text.toText(), QString(source).replace("b</text>\n", "b</text>\n    <line y=\"4\"/>\n"));
    band.remove(*band.child(u"line"));
    EXPECT_EQ(text.toText(), source);

    Template empty = Template::parse("<report/>");
    empty.root().append("band").append("text").setText("x");
    EXPECT_EQ(empty.toText(), "<report>\n  <band>\n    <text>x</text>\n  </band>\n</report>");
}
