// The documents that a component has at hand, each with its text and the file it lies in.
//
//     class NotaFiscal : public TDocumentoDFe { ... TNFe NFe; void ler(const QString &xml) override; };
//     class TNotasFiscais : public TColecaoDFe<NotaFiscal, TBrNFe> { ... };
#pragma once

#include "dfe/familia.h"

#include <QStringList>

#include <memory>

class TDocumentoDFe
{
public:
    virtual ~TDocumentoDFe() = default;

    QString NomeArq; // where it was last saved to or loaded from

    const QString &XMLOriginal() const { return m_xml; } // the last one generated, signed or stored; it declares UTF-8
    void setXMLOriginal(const QString &xml);
    void LerXML(const QString &xml); // stores the text, and the model is what it says

protected:
    virtual void ler(const QString &xml) = 0; // into an empty model

    QString m_xml;
};

// Every document of a text, each with the protocol that was stored with it. Throws for a text that was cut.
QStringList SepararDocumentos(const QString &xml, const TFamiliaDFe &familia);
QString TextoDoArquivo(const QString &caminho, QString *real = nullptr); // throws when it can't be read

// A Documento is made with its Componente, which has Familia().
template <class Documento, class Componente> class TColecaoDFe
{
public:
    explicit TColecaoDFe(Componente &componente) : m_componente(componente) {}
    virtual ~TColecaoDFe() = default;

    Documento &Add() { return Insert(Count()); }
    Documento &Insert(size_t i)
    {
        return **m_itens.insert(m_itens.begin() + std::min(i, Count()), std::make_unique<Documento>(m_componente));
    }
    Documento &operator[](size_t i) const { return *m_itens.at(i); }
    size_t Count() const { return m_itens.size(); }
    void Clear() { m_itens.clear(); }
    auto begin() const { return m_itens.begin(); }
    auto end() const { return m_itens.end(); }

    // Adds every document of a file or text, each as it stands there; `AGerar` writes it anew from its model. True when
    // there is a document afterwards.
    bool LoadFromFile(const QString &CaminhoArquivo, bool AGerar = false)
    {
        const size_t antes = Count();
        QString arquivo;
        LoadFromString(TextoDoArquivo(CaminhoArquivo, &arquivo), AGerar);
        for (size_t i = antes; i < Count(); ++i) m_itens[i]->NomeArq = arquivo;
        return Count() > 0;
    }
    bool LoadFromString(const QString &AXMLString, [[maybe_unused]] bool AGerar = false)
    {
        std::vector<std::unique_ptr<Documento>> novos; // all of them or none
        for (const QString &texto : SepararDocumentos(AXMLString, m_componente.Familia())) {
            Documento &novo = *novos.emplace_back(std::make_unique<Documento>(m_componente));
            novo.LerXML(texto);
            if constexpr (requires { novo.GerarXML(); })
                if (AGerar) novo.GerarXML();
        }
        if (novos.empty()) semDocumento();
        for (auto &novo : novos) m_itens.push_back(std::move(novo));
        return Count() > 0;
    }

protected:
    virtual void semDocumento() const {} // a text had none

    Componente &m_componente;
    std::vector<std::unique_ptr<Documento>> m_itens;
};
