// XML as other programs write it, gone through once. Comments, declarations and what stands in CDATA are never taken
// for tags, and a name is the same with any namespace prefix. Nothing is copied: all of this looks into the text it is
// given.
//
//     const ArvoreXml arvore(texto);
//     const ElementoXml inf = arvore.procurar("infNFe");
//     inf["ide"].ler("nNF", ide.nNF);                    // what is missing reads as empty
//     for (const ElementoXml &det : inf.filhos("det")) ...
#pragma once

#include "dfe/leitor.h"

#include <vector>

// ---- Tag by tag, whatever lies between ----

struct MarcaXml
{
    enum Tipo : quint8 { Nenhuma, Abre, Fecha, Vazia };

    Tipo tipo = Nenhuma;
    QStringView nome;              // without its prefix
    qsizetype inicio = 0, fim = 0; // of "<" and behind ">"

    explicit operator bool() const { return tipo != Nenhuma; }
};

MarcaXml ProximaMarca(QStringView texto, qsizetype de = 0); // a "<" that begins no tag is text
// Null when the tag, "<det nItem='1'>", doesn't have it.
QString AtributoDaMarca(QStringView marca, QAnyStringView nome);

// ---- The elements of a well-formed text ----

class ElementoXml
{
public:
    ElementoXml() = default; // one that is missing: it has nothing

    explicit operator bool() const { return m_no; }
    QStringView nome() const { return m_no ? m_no->nome : QStringView(); }
    QStringView texto() const { return m_no ? m_no->texto : QStringView(); } // with its tags
    QStringView conteudo() const { return m_no ? m_no->conteudo : QStringView(); }
    QString atributo(QAnyStringView nome) const { return AtributoDaMarca(texto(), nome); }

    ElementoXml operator[](QAnyStringView nome) const { return filho(nome, Qt::CaseSensitive); }
    ElementoXml filho(QAnyStringView nome, Qt::CaseSensitivity caixa) const;
    std::vector<ElementoXml> filhos(QAnyStringView nome = {}) const; // without a name: all
    ElementoXml procurar(QAnyStringView nome) const;                 // the first of that name, at any depth

    // A child as what the field is (TLeitor::converter), whatever the letter case of its name.
    template <class Campo> void ler(QAnyStringView nome, Campo &campo) const
    {
        TLeitor::converter(filho(nome, Qt::CaseInsensitive).conteudo(), campo);
    }

protected:
    struct No // they stand in the order of the text, so each is followed by all that it holds
    {
        QStringView nome, texto, conteudo;
        qsizetype descendentes = 0;
    };
    explicit ElementoXml(const No *no) : m_no(no) {}

    const No *m_no = nullptr;
};

// The text itself, with its outermost elements as children; there may be several. Throws when a tag isn't closed, as in
// a file that was cut.
class ArvoreXml : public ElementoXml
{
public:
    explicit ArvoreXml(const QString &texto);
    ArvoreXml(const ArvoreXml &) = delete;
    ArvoreXml &operator=(const ArvoreXml &) = delete;

private:
    const QString m_texto;
    std::vector<No> m_nos;
};
