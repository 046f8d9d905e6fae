#include "finance/payables/cheques/FolhaDeCheque.h"

#include "base/rotinas.h"
#include "report/template.h"

#include <QLocale>

namespace {

void set(Report &sheet, const char *object, const char *attribute, Money millimetres)
{
    if (TemplateElement *element = sheet.edit().root().find(object)) element->set(attribute, millimetres.toShortest());
}

// The counterfoil lies to the left of the cheque. On a form without one it would begin off the paper, and its end stand
// on the cheque.
Money counterfoil(const DataSet &model)
{
    return model.money("MARGEM_ESQUERDA") + model.money("CHEQUE_LEFT_LINHA2") - 70;
}

void place(Report &sheet, const DataSet &model)
{
    const auto top = [&](int line) {
        return model.money("MARGEM_TOPO") + model.money(QStringLiteral("CHEQUE_TOP_LINHA%1").arg(line));
    };
    const auto left = [&](const char *of) {
        return model.money("MARGEM_ESQUERDA") + model.money(QStringLiteral("CHEQUE_LEFT_") + of);
    };
    const std::tuple<const char *, Money, Money> places[] = {
        {"Valor", left("LINHA1"), top(1)},
        {"Valor_Extenso1", left("LINHA2"), top(2)},
        {"Valor_Extenso2", left("LINHA3"), top(3)},
        {"Nominal", left("LINHA4"), top(4)},
        {"Cidade", left("LINHA5"), top(5)},
        {"Dia", left("DIA"), top(5)},
        {"Mes", left("MES"), top(5)},
        {"Ano", left("ANO"), top(5)},
        {"Cruzamento1", left("LINHA2"), model.money("MARGEM_TOPO")},
        {"Cruzamento2", left("LINHA2") + 13, model.money("MARGEM_TOPO")},
        {"Canhoto", counterfoil(model), top(1)}};
    for (const auto &[object, x, y] : places) {
        set(sheet, object, "x", x);
        set(sheet, object, "y", y);
    }
}

// Width and height as it is read; none when the model doesn't tell.
std::optional<std::pair<Money, Money>> paper(const DataSet &model)
{
    const Money width = model.money("LARGURA"), height = model.money("ALTURA");
    if (width <= 0 || height <= 0) return {};
    const bool landscape = model.string("RETRATO_PAISAGEM") != u"R";
    return landscape && height > width ? std::pair(height, width) : std::pair(width, height);
}

Report filled(const Cheque &cheque, const DataSet &model, bool copy)
{
    static const QLocale brazil(QLocale::Portuguese, QLocale::Brazil);
    const auto [firstLine, secondLine] = ExtensoDoCheque(cheque.valor);
    Report sheet("finance/payables/cheque");
    if (model.hasRow()) place(sheet, model);
    sheet.set("Valor", cheque.valor.isZero() ? QString() : cheque.valor.toText())
        .set("Valor_Extenso1", firstLine)
        .set("Valor_Extenso2", secondLine)
        .set("Nominal", cheque.nominal)
        .set("Cidade", cheque.cidade)
        .set("Data", DataParaTexto(cheque.data))
        .set("Dia", cheque.data.toString(u"d"))
        .set("Mes", brazil.toString(cheque.data, u"MMMM").toUpper())
        .set("Ano", cheque.data.toString(u"yyyy"))
        .set("NumCheque", cheque.numero)
        .set("UsadoPara", cheque.usadoPara)
        .set("AssinadoPor", cheque.assinadoPor)
        .set("Imagem", model.string("CAMINHO_IMAGEM"))
        .set("Cruzado", cheque.cruzado)
        .set("ComCanhoto", cheque.comCanhoto && (!model.hasRow() || counterfoil(model) >= 0))
        .set("Copia", copy);
    return sheet;
}

} // namespace

std::pair<QString, QString> ExtensoDoCheque(Money valor)
{
    constexpr int first = 65, second = 70;
    const QString words = ValorPorExtenso(valor);
    if (words.size() < first) return {AjustaTexto(words, first, true, u'*'), AjustaTexto(" ", second, true, u'*')};
    const qsizetype cut = words.lastIndexOf(u' ', first - 1) + 1;
    const int rest = int(words.size() - cut); // of millions it may be more, and is printed narrower
    return {words.left(cut).toUpper(), AjustaTexto(words.mid(cut), std::max(second, rest), true, u'*')};
}

Report FolhaDoCheque(const Cheque &cheque, const DataSet &modelo)
{
    Report sheet = filled(cheque, modelo, false);
    TemplateElement &page = sheet.edit().root();
    page.set("margins", "0");
    if (const auto size = paper(modelo)) {
        page.set("paper", size->first.toShortest() + u'x' + size->second.toShortest());
        page.set("orientation", "portrait"); // turned already
    } else if (modelo.string("RETRATO_PAISAGEM") == u"R") {
        page.set("orientation", "portrait");
    }
    return sheet;
}

Report CopiaDoCheque(const Cheque &cheque, const DataSet &modelo)
{
    Report sheet = filled(cheque, modelo, true);
    if (const auto size = paper(modelo)) {
        set(sheet, "Imagem", "w", size->first);
        set(sheet, "Imagem", "h", size->second);
    }
    return sheet;
}
