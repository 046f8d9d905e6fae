#include "ctrc/cte/EscolhaDeCtrcs.h"

#include "ui/page.h"

#include <QRegularExpression>

void EscolhaDeCtrcs::poeEm(Page &pagina) const
{
    pagina
        .row(box("Numeração").row(inicio.label("De"), fim.label("Até")),
             box("Data de Emissão").row(dataInicio.label("De"), dataFim.label("Até")))
        .row(lista.label("Intervalo").hint("Números separados por vírgulas").lines(2).onKey([&lista = lista](int &key) {
            const QTextCursor cursor = lista.textCursor(); // a bar code reader ends each number with Enter
            if (key != u'\r' || !cursor.atEnd() || lista.text().isEmpty() || !lista.text().back().isDigit()) return;
            key = 0;
            lista.insertPlainText(", ");
        }));
}

std::optional<Condicao> EscolhaDeCtrcs::condicao() const
{
    Filtros filtros;
    filtros.periodo(inicio, fim, "CTRC.CODIGO").periodo(dataInicio, dataFim, "CTRC.DATA_EMISSAO");
    if (!inicio.accepts() || !fim.accepts() || !dataInicio.accepts() || !dataFim.accepts() || !filtros.confere())
        return {};
    Condicao toda = filtros.monta();

    static const QRegularExpression separador(QStringLiteral(R"([,;\s]+)"));
    const Column numero{.type = Column::Type::Integer}; // "001.234" too, as the DACTE has it
    QVariantList numeros;
    for (const QString &texto : lista.text().split(separador, Qt::SkipEmptyParts)) {
        try {
            numeros << numero.convert(texto);
        } catch (const DatabaseError &) {
            lista.refuse(QStringLiteral("\"%1\" não é o número de um CTRC").arg(texto));
            return {};
        }
    }
    toda.umDe("CTRC.CODIGO", numeros);
    return toda;
}
