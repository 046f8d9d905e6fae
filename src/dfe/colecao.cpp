#include "dfe/colecao.h"

#include "base/paths.h"
#include "dfe/documentoxml.h"
#include "dfe/leitor.h"

#include <QRegularExpression>

#include <optional>

namespace {

// Some programs write letters as the entities of web pages. Those of XML stay: the reader knows them.
QString semEntidadesDaWeb(QString xml)
{
    static const QRegularExpression letra(QStringLiteral("&([A-Za-z])(acute|grave|circ|tilde|cedil);"));
    static const std::pair<const char *, char16_t> acentos[] = {
        {"acute", u'\u0301'}, {"grave", u'\u0300'}, {"circ", u'\u0302'}, {"tilde", u'\u0303'}, {"cedil", u'\u0327'}};
    for (QRegularExpressionMatch achado; (achado = letra.match(xml)).hasMatch();)
        for (const auto &[nome, acento] : acentos)
            if (achado.captured(2) == QLatin1String(nome))
                xml.replace(achado.captured(0),
                            QString(achado.captured(1) + QChar(acento)).normalized(QString::NormalizationForm_C));
    return xml.replace("&#45;", "-").replace("&apos;", "'");
}

struct Tag
{
    QStringView nome; // without its prefix
    bool fecha;
    qsizetype inicio, fim;
};

// The next tag from `de` on that is no comment's and no text's.
std::optional<Tag> proximaTag(QStringView xml, qsizetype de)
{
    for (; (de = xml.indexOf(u'<', de)) >= 0 && de + 1 < xml.size(); ++de) {
        if (xml[de + 1] == u'!') {
            const QStringView resto = xml.sliced(de);
            de = xml.indexOf(resto.startsWith(u"<!--") ? u"-->" : resto.startsWith(u"<![") ? u"]]>" : u">", de);
            if (de < 0) break;
            continue;
        }
        const bool fecha = xml[de + 1] == u'/';
        qsizetype nome = de + 1 + fecha, ate = nome;
        for (; ate < xml.size() && xml[ate] > u' ' && xml[ate] != u'>' && xml[ate] != u'/'; ++ate)
            if (xml[ate] == u':') nome = ate + 1;
        const qsizetype fim = xml.indexOf(u'>', ate);
        if (fim < 0) break;
        return Tag{xml.sliced(nome, ate - nome), fecha, de, fim + 1};
    }
    return {};
}

} // namespace

void TDocumentoDFe::setXMLOriginal(const QString &xml) { m_xml = ComDeclaracaoUtf8(xml); }

void TDocumentoDFe::LerXML(const QString &xml)
{
    setXMLOriginal(xml);
    ler(semEntidadesDaWeb(xml));
}

QStringList SepararDocumentos(const QString &xml, const TFamiliaDFe &familia)
{
    struct Trecho { qsizetype inicio, fim; };
    std::vector<std::vector<Trecho>> porModelo(familia.modelos.size());
    qsizetype envelope = -1, documento = -1; // where the open ones begin
    Trecho *noEnvelope = nullptr;
    for (auto tag = proximaTag(xml, 0); tag; tag = proximaTag(xml, tag->fim)) {
        for (size_t i = 0; i < porModelo.size(); ++i) {
            const auto &[codigo, elemento, processado] = familia.modelos[i];
            if (tag->nome == elemento) {
                if (tag->fecha && documento >= 0) {
                    noEnvelope = &porModelo[i].emplace_back(Trecho{documento, tag->fim});
                    if (envelope < 0) noEnvelope = nullptr;
                }
                documento = tag->fecha ? -1 : tag->inicio;
            } else if (tag->nome == processado || (tag->nome.startsWith(u"proc") && tag->nome.sliced(4) == elemento)) {
                if (tag->fecha && noEnvelope) *noEnvelope = {envelope, tag->fim};
                envelope = tag->fecha ? -1 : tag->inicio;
                noEnvelope = nullptr;
            }
        }
    }

    // A text is of one model: the last of the family's that it holds.
    QStringList textos;
    for (auto modelo = porModelo.rbegin(); modelo != porModelo.rend() && textos.isEmpty(); ++modelo)
        for (const auto [inicio, fim] : *modelo) textos << xml.sliced(inicio, fim - inicio);
    return textos;
}

QString TextoDoArquivo(const QString &caminho, QString *real)
{
    TLeitor arquivo;
    arquivo.CarregarArquivo(caminho);
    if (real) *real = Paths::real(caminho);
    return arquivo.Arquivo;
}
