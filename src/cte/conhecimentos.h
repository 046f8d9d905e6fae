// The CT-es that a component works on: each one's model with the text that was generated, signed, sent or loaded, and
// the file it lies in.
#pragma once

#include "cte/modelo.h"

#include <memory>
#include <vector>

struct TEmailDFe;

namespace cte {

class TBrCTe;

class Conhecimento
{
public:
    explicit Conhecimento(TBrCTe &componente); // a normal CT-e as the settings have it

    TCTe CTe;
    QString NomeArq; // where it was last saved to or loaded from

    // ---- Text. It always declares UTF-8. ----
    const QString &XMLOriginal() const { return m_xml; } // the last one generated, signed or stored
    void setXMLOriginal(const QString &xml);             // such as one that came back with its protocol
    const QString &XMLAssinado();                        // signs it first when it isn't
    const QString &Alertas() const { return m_alertas; } // of the last generation, one a line

    const QString &GerarXML();
    void Assinar(); // generates, signs, adds the QR code, and saves it when the settings say so
    void LerXML(const QString &xml);

    // Throws with the messages of schema and generation.
    void Validar();
    const QString &ErroValidacao() const { return m_erro; }
    const QString &ErroValidacaoCompleto() const { return m_erroCompleto; }

    // ---- What the authority said ----
    int cStat() const { return CTe.procCTe.cStat; }
    const QString &Msg() const { return CTe.procCTe.xMotivo; }
    bool Confirmado() const; // authorised
    bool Processado() const; // authorised or denied
    QString NumID() const;   // the access key
    // Takes the protocol, and with its text becomes the form that is stored and mailed. Throws when the protocol is for
    // another content than the document has, unless just that content was sent before: then it is the document.
    void ReceberProtocolo(const TProtCTe &protocolo, const QString &texto, const QString &versao);
    // Until its answer is known, what is sent stays in a file (dfe/envios.h).
    void GuardarEnvio();
    void EnvioRecusado(int status);

    // ---- Out into the world ----
    // Without a name it is the key's, without a folder the settings'; a name with its folder stands as it is.
    QString CalcularNomeArquivoCompleto(const QString &NomeArquivo = {}, const QString &PathArquivo = {}) const;
    bool GravarXML(const QString &NomeArquivo = {}, const QString &PathArquivo = {});
    void EnviarEmail(TEmailDFe email, bool EnviaPDF); // adds the text and its print-out to the message
    void Imprimir();

private:
    void validar(const QString &xml, const QString &esquema, const QString &oQue);
    bool digestConfere(const TProtCTe &protocolo) const;
    void gravarProcessado();

    TBrCTe &m_componente;
    QString m_xml, m_assinado, m_alertas, m_erro, m_erroCompleto;
};

class TConhecimentos
{
public:
    explicit TConhecimentos(TBrCTe &componente) : m_componente(componente) {}

    Conhecimento &Add() { return *m_itens.emplace_back(std::make_unique<Conhecimento>(m_componente)); }
    Conhecimento &operator[](size_t i) const { return *m_itens.at(i); }
    size_t Count() const { return m_itens.size(); }
    void Clear() { m_itens.clear(); }
    TModeloCTe Modelo() const; // of the first one; without any, that of the settings
    Conhecimento *PelaChave(const QString &chave) const; // null when there is none
    std::vector<Conhecimento *> SemAutorizacao() const;
    auto begin() const { return m_itens.begin(); }
    auto end() const { return m_itens.end(); }

    void GerarCTe();
    void Assinar();
    void Validar(); // stops at the first that fails
    void Imprimir();
    void ImprimirPDF();

    // Adds every document of a file or text, each as it stands there with its protocol; `AGerarCTe` writes it anew.
    // True when there is a document afterwards.
    bool LoadFromFile(const QString &CaminhoArquivo, bool AGerarCTe = true);
    bool LoadFromString(const QString &AXMLString, bool AGerarCTe = true);

private:
    TBrCTe &m_componente;
    std::vector<std::unique_ptr<Conhecimento>> m_itens;
};

} // namespace cte
