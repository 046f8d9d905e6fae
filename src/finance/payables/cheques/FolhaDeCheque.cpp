#include "finance/payables/cheques/FolhaDeCheque.h"

#include "base/rotinas.h"
#include "report/template.h"

#include <QLocale>

namespace {

void poe(Report &folha, const char *objeto, const char *atributo, Money milimetros)
{
    if (TemplateElement *elemento = folha.edit().root().find(objeto)) elemento->set(atributo, milimetros.toShortest());
}

// The counterfoil lies to the left of the cheque. On a form without one it would begin off the paper, and its end stand
// on the cheque.
Money canhoto(const DataSet &modelo)
{
    return modelo.money("MARGEM_ESQUERDA") + modelo.money("CHEQUE_LEFT_LINHA2") - 70;
}

void posiciona(Report &folha, const DataSet &modelo)
{
    const auto topo = [&](int linha) {
        return modelo.money("MARGEM_TOPO") + modelo.money(QStringLiteral("CHEQUE_TOP_LINHA%1").arg(linha));
    };
    const auto esquerda = [&](const char *de) {
        return modelo.money("MARGEM_ESQUERDA") + modelo.money(QStringLiteral("CHEQUE_LEFT_") + de);
    };
    const std::tuple<const char *, Money, Money> lugares[] = {
        {"Valor", esquerda("LINHA1"), topo(1)},
        {"Valor_Extenso1", esquerda("LINHA2"), topo(2)},
        {"Valor_Extenso2", esquerda("LINHA3"), topo(3)},
        {"Nominal", esquerda("LINHA4"), topo(4)},
        {"Cidade", esquerda("LINHA5"), topo(5)},
        {"Dia", esquerda("DIA"), topo(5)},
        {"Mes", esquerda("MES"), topo(5)},
        {"Ano", esquerda("ANO"), topo(5)},
        {"Cruzamento1", esquerda("LINHA2"), modelo.money("MARGEM_TOPO")},
        {"Cruzamento2", esquerda("LINHA2") + 13, modelo.money("MARGEM_TOPO")},
        {"Canhoto", canhoto(modelo), topo(1)}};
    for (const auto &[objeto, x, y] : lugares) {
        poe(folha, objeto, "x", x);
        poe(folha, objeto, "y", y);
    }
}

// Width and height as it is read; none when the model doesn't tell.
std::optional<std::pair<Money, Money>> papel(const DataSet &modelo)
{
    const Money largura = modelo.money("LARGURA"), altura = modelo.money("ALTURA");
    if (largura <= 0 || altura <= 0) return {};
    const bool paisagem = modelo.string("RETRATO_PAISAGEM") != u"R";
    return paisagem && altura > largura ? std::pair(altura, largura) : std::pair(largura, altura);
}

Report preenchida(const Cheque &cheque, const DataSet &modelo, bool copia)
{
    static const QLocale brasil(QLocale::Portuguese, QLocale::Brazil);
    const auto [primeira, segunda] = ExtensoDoCheque(cheque.valor);
    Report folha("finance/payables/cheque");
    if (modelo.hasRow()) posiciona(folha, modelo);
    folha.set("Valor", cheque.valor.isZero() ? QString() : cheque.valor.toText())
        .set("Valor_Extenso1", primeira)
        .set("Valor_Extenso2", segunda)
        .set("Nominal", cheque.nominal)
        .set("Cidade", cheque.cidade)
        .set("Data", DataParaTexto(cheque.data))
        .set("Dia", cheque.data.toString(u"d"))
        .set("Mes", brasil.toString(cheque.data, u"MMMM").toUpper())
        .set("Ano", cheque.data.toString(u"yyyy"))
        .set("NumCheque", cheque.numero)
        .set("UsadoPara", cheque.usadoPara)
        .set("AssinadoPor", cheque.assinadoPor)
        .set("Imagem", modelo.string("CAMINHO_IMAGEM"))
        .set("Cruzado", cheque.cruzado)
        .set("ComCanhoto", cheque.comCanhoto && (!modelo.hasRow() || canhoto(modelo) >= 0))
        .set("Copia", copia);
    return folha;
}

} // namespace

std::pair<QString, QString> ExtensoDoCheque(Money valor)
{
    constexpr int primeira = 65, segunda = 70;
    const QString extenso = ValorPorExtenso(valor);
    if (extenso.size() < primeira)
        return {AjustaTexto(extenso, primeira, true, u'*'), AjustaTexto(" ", segunda, true, u'*')};
    const qsizetype corte = extenso.lastIndexOf(u' ', primeira - 1) + 1;
    const int resto = int(extenso.size() - corte); // of millions it may be more, and is printed narrower
    return {extenso.left(corte).toUpper(), AjustaTexto(extenso.mid(corte), std::max(segunda, resto), true, u'*')};
}

Report FolhaDoCheque(const Cheque &cheque, const DataSet &modelo)
{
    Report folha = preenchida(cheque, modelo, false);
    TemplateElement &pagina = folha.edit().root();
    pagina.set("margins", "0");
    if (const auto tamanho = papel(modelo)) {
        pagina.set("paper", tamanho->first.toShortest() + u'x' + tamanho->second.toShortest());
        pagina.set("orientation", "portrait"); // turned already
    } else if (modelo.string("RETRATO_PAISAGEM") == u"R") {
        pagina.set("orientation", "portrait");
    }
    return folha;
}

Report CopiaDoCheque(const Cheque &cheque, const DataSet &modelo)
{
    Report folha = preenchida(cheque, modelo, true);
    if (const auto tamanho = papel(modelo)) {
        poe(folha, "Imagem", "w", tamanho->first);
        poe(folha, "Imagem", "h", tamanho->second);
    }
    return folha;
}
