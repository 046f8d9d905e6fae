#include "dfe/canonico.h"

#include <QVarLengthArray>

#include <algorithm>

namespace {

struct Atributo
{
    QStringView nome, valor;
};
using Atributos = QVarLengthArray<Atributo, 8>;

bool simples(QStringView nome)
{
    return !nome.isEmpty() && nome[0].isLetter() &&
           std::all_of(nome.begin(), nome.end(), [](QChar c) { return c.isLetterOrNumber() || c == u'_'; });
}

// name="value", each after one blank.
bool lerAtributos(QStringView texto, Atributos &atributos)
{
    while (!texto.isEmpty()) {
        const qsizetype igual = texto.indexOf(u'=');
        if (!texto.startsWith(u' ') || igual < 0 || igual + 1 >= texto.size() || texto[igual + 1] != u'"') return false;
        const qsizetype fim = texto.indexOf(u'"', igual + 2);
        if (fim < 0) return false;
        const Atributo atributo{texto.sliced(1, igual - 1), texto.sliced(igual + 2, fim - igual - 2)};
        if (!simples(atributo.nome) || atributo.valor.contains(u'&') || atributo.valor.contains(u'<') ||
            atributo.valor.contains(u'\t'))
            return false;
        atributos.append(atributo);
        texto = texto.sliced(fim + 1);
    }
    return true;
}

// Tags and their texts are a few letters long: a plain loop is at their end before indexOf has begun.
qsizetype achar(QStringView texto, char16_t letra, qsizetype de = 0)
{
    for (qsizetype i = de; i < texto.size(); ++i)
        if (texto[i] == letra) return i;
    return -1;
}

bool textoCanonico(QStringView texto)
{
    for (qsizetype i = 0; i < texto.size(); ++i) {
        if (texto[i] == u'>' || texto[i] == u'\r') return false;
        if (texto[i] != u'&') continue;
        const QStringView resto = texto.sliced(i);
        if (!resto.startsWith(u"&amp;") && !resto.startsWith(u"&lt;") && !resto.startsWith(u"&gt;")) return false;
    }
    return true;
}

// The element's own start tag: first the namespace that it inherits, then its attributes by name.
QString inicioCanonico(QStringView nome, QStringView espaco, Atributos atributos)
{
    std::sort(atributos.begin(), atributos.end(), [](const Atributo &a, const Atributo &b) { return a.nome < b.nome; });
    QString tag = u'<' + nome;
    if (!espaco.isEmpty()) tag += u" xmlns=\"" + espaco + u'"';
    for (const Atributo &atributo : atributos) tag += u' ' + atributo.nome + u"=\"" + atributo.valor + u'"';
    return tag + u'>';
}

} // namespace

std::optional<QByteArray> CanonicoSemBiblioteca(QStringView xml, QStringView elemento)
{
    QVarLengthArray<QStringView, 16> abertos;
    QStringView espaco; // only the root declares one
    QString inicio;     // of the element, once it has begun
    qsizetype conteudo = 0, fimDoElemento = 0, profundidade = 0;
    for (qsizetype p = 0; p < xml.size();) {
        const qsizetype abre = achar(xml, u'<', p), fecha = achar(xml, u'>', abre + 1);
        if (abre < 0 || fecha < 0 || !textoCanonico(xml.sliced(p, abre - p)) || (abertos.isEmpty() && abre > p))
            return {};
        const QStringView tag = xml.sliced(abre + 1, fecha - abre - 1);
        p = fecha + 1;

        if (tag.startsWith(u'/')) {
            if (abertos.isEmpty() || abertos.last() != tag.sliced(1)) return {};
            abertos.removeLast();
            if (!inicio.isEmpty() && fimDoElemento == 0 && abertos.size() == profundidade) fimDoElemento = p;
            if (abertos.isEmpty() && p < xml.size()) return {};
            continue;
        }
        const qsizetype branco = achar(tag, u' ');
        const QStringView nome = branco < 0 ? tag : tag.first(branco);
        Atributos atributos;
        if (!simples(nome) || (branco > 0 && !lerAtributos(tag.sliced(branco), atributos))) return {};
        for (const Atributo &atributo : atributos) {
            if (atributo.nome != u"xmlns") continue;
            if (!abertos.isEmpty()) return {};
            espaco = atributo.valor;
        }
        if (nome == elemento && inicio.isEmpty()) {
            if (abertos.isEmpty()) return {}; // the root itself
            inicio = inicioCanonico(nome, espaco, atributos);
            conteudo = p;
            profundidade = abertos.size();
        } else if (!inicio.isEmpty() && fimDoElemento == 0 && atributos.size() > 1) {
            return {}; // they may stand in another order
        }
        abertos.append(nome);
    }
    if (!abertos.isEmpty() || fimDoElemento == 0) return {};
    return QString(inicio + xml.sliced(conteudo, fimDoElemento - conteudo)).toUtf8();
}
