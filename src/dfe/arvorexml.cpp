#include "dfe/arvorexml.h"

#include "dfe/auxiliar.h"
#include "dfe/excecao.h"

namespace {

bool iniciaNome(char16_t c) { return ((c | 32) >= u'a' && (c | 32) <= u'z') || c == u'_' || c >= 0xC0; }
bool terminaNome(char16_t c) { return c <= u' ' || c == u'>' || c == u'/' || c == u'<'; }

// Behind the comment, CDATA section or declaration that begins at `inicio`. One without an end takes the rest.
qsizetype fimDoTrecho(QStringView texto, qsizetype inicio)
{
    const QStringView resto = texto.sliced(inicio);
    const QStringView fim = resto.startsWith(u"<!--")        ? QStringView(u"-->")
                            : resto.startsWith(u"<![CDATA[") ? QStringView(u"]]>")
                            : resto.startsWith(u"<?")        ? QStringView(u"?>")
                                                             : QStringView(u">");
    const qsizetype onde = resto.indexOf(fim, 2);
    return onde < 0 ? texto.size() : inicio + onde + fim.size();
}

// The ">" that ends a tag; one in quotes doesn't. No tag holds a "<", so the search ends there at the latest.
const char16_t *fimDaMarca(const char16_t *p, const char16_t *fim)
{
    for (char16_t aspas = 0; p < fim && *p != u'<' && (aspas || *p != u'>'); ++p) {
        if (*p == aspas) aspas = 0;
        else if (!aspas && (*p == u'"' || *p == u'\'')) aspas = *p;
    }
    return p;
}

bool mesmoNome(QStringView nome, QAnyStringView outro, Qt::CaseSensitivity caixa)
{
    return nome.size() == outro.size() && QAnyStringView::compare(nome, outro, caixa) == 0;
}

[[noreturn]] void naoFechada(QStringView nome)
{
    throw EBrDFeException(u"XML incompleto ou danificado: a tag <" + nome + u"> não foi fechada.");
}

} // namespace

MarcaXml ProximaMarca(QStringView texto, qsizetype de)
{
    const char16_t *const comeco = texto.utf16(), *const fim = comeco + texto.size();
    for (const char16_t *p = comeco + de;;) {
        while (p < fim && *p != u'<') ++p;
        if (fim - p < 3) return {};
        const qsizetype inicio = p++ - comeco;
        if (*p == u'!' || *p == u'?') {
            p = comeco + fimDoTrecho(texto, inicio);
            continue;
        }
        const bool fecha = *p == u'/';
        const char16_t *nome = p += fecha;
        if (!iniciaNome(*p)) continue;
        for (; p < fim && !terminaNome(*p); ++p)
            if (*p == u':') nome = p + 1;
        const QStringView local(nome, p);
        p = fimDaMarca(p, fim);
        if (p == fim || *p != u'>') continue;
        return {fecha           ? MarcaXml::Fecha
                : p[-1] == u'/' ? MarcaXml::Vazia
                                : MarcaXml::Abre,
                local, inicio, p + 1 - comeco};
    }
}

QString AtributoDaMarca(QStringView marca, QAnyStringView nome)
{
    for (qsizetype p = 0, palavra = 0; p < marca.size() && marca[p] != u'>'; ++p) {
        if (p > 0 && marca[p - 1].isSpace() && !marca[p].isSpace() && marca[p] != u'=') palavra = p;
        if (marca[p] != u'=') continue;
        const QStringView este = marca.sliced(palavra, p - palavra).trimmed();
        do ++p;
        while (p < marca.size() && marca[p].isSpace());
        const qsizetype fim = p < marca.size() ? marca.indexOf(marca[p], p + 1) : -1;
        if (fim < 0) break;
        if (mesmoNome(este, nome, Qt::CaseSensitive)) {
            const QString valor = DecodificarTextoXML(marca.sliced(p + 1, fim - p - 1));
            return valor.isNull() ? QStringLiteral("") : valor;
        }
        p = palavra = fim;
    }
    return {};
}

// ---- Elements ------------------------------------------------------------------------------------------------------

ElementoXml ElementoXml::filho(QAnyStringView nome, Qt::CaseSensitivity caixa) const
{
    if (!m_no) return {};
    for (const No *no = m_no + 1; no <= m_no + m_no->descendentes; no += no->descendentes + 1)
        if (mesmoNome(no->nome, nome, caixa)) return ElementoXml(no);
    return {};
}

std::vector<ElementoXml> ElementoXml::filhos(QAnyStringView nome) const
{
    std::vector<ElementoXml> estes;
    if (!m_no) return estes;
    for (const No *no = m_no + 1; no <= m_no + m_no->descendentes; no += no->descendentes + 1)
        if (nome.isEmpty() || mesmoNome(no->nome, nome, Qt::CaseSensitive)) estes.push_back(ElementoXml(no));
    return estes;
}

ElementoXml ElementoXml::procurar(QAnyStringView nome) const
{
    if (!m_no) return {};
    for (const No *no = m_no + 1; no <= m_no + m_no->descendentes; ++no)
        if (mesmoNome(no->nome, nome, Qt::CaseSensitive)) return ElementoXml(no);
    return {};
}

ArvoreXml::ArvoreXml(const QString &texto) : m_texto(texto)
{
    const QChar *const comeco = m_texto.constData();
    m_nos.reserve(size_t(m_texto.size() / 24 + 1)); // about what a fiscal document has
    m_nos.push_back({{}, m_texto, m_texto});
    std::vector<size_t> abertos;
    for (MarcaXml marca; (marca = ProximaMarca(m_texto, marca.fim));) {
        if (marca.tipo != MarcaXml::Fecha) {
            if (marca.tipo == MarcaXml::Abre) abertos.push_back(m_nos.size());
            m_nos.push_back({marca.nome, {comeco + marca.inicio, comeco + marca.fim}, {}});
            continue;
        }
        // What only looks like a tag in a field's text, "<xObs>A <B> C</xObs>", is never closed and holds no element.
        while (!abertos.empty() && abertos.back() == m_nos.size() - 1 && m_nos.back().nome != marca.nome) {
            abertos.pop_back();
            m_nos.pop_back();
        }
        if (abertos.empty())
            throw EBrDFeException(u"XML incompleto ou danificado: a tag <" + marca.nome + u"> não foi aberta.");
        No &no = m_nos[abertos.back()]; // so far its text is its opening tag
        if (no.nome != marca.nome) naoFechada(no.nome);
        no.conteudo = {no.texto.end(), comeco + marca.inicio};
        no.texto = {no.texto.begin(), comeco + marca.fim};
        no.descendentes = qsizetype(m_nos.size() - abertos.back() - 1);
        abertos.pop_back();
    }
    if (!abertos.empty()) naoFechada(m_nos[abertos.back()].nome);
    m_nos[0].descendentes = qsizetype(m_nos.size() - 1);
    m_no = m_nos.data();
}
