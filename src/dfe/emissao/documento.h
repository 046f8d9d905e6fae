// A document that the carrier issues, from its model to the file with its protocol: generated, signed, validated,
// saved, mailed. Two things never happen: a document takes a protocol that was given for another content, and a file
// that holds an authorised text is replaced by another text.
#pragma once

#include "dfe/colecao.h"
#include "dfe/emissao/envios.h"
#include "dfe/leiaute.h"
#include "dfe/protocolo.h"
#include "dfe/signature.h"

class TEmissorDFe;
struct TEmailDFe;

class TDocumentoEmitido : public TDocumentoDFe
{
public:
    struct Identificacao
    {
        QString Id;
        double versao;
        int modelo, numero, cUF;
        TdfeTipoAmbiente tpAmb;
        TdfeTipoEmissao tpEmis;
        QDate emissao;
        QString CNPJ, IE; // of the issuer
    };
    virtual Identificacao identificacao() const = 0;
    QString NumID() const; // the access key

    // ---- Text ----
    const QString &GerarXML();                           // a content that has changed loses signature and protocol
    const QString &Alertas() const { return m_alertas; } // of the last generation, one a line
    // Generates, signs, adds the QR code, and saves it when the settings say so. One that has its final protocol stays
    // as it is; when its file has it, that text becomes the document.
    void Assinar();
    const QString &XMLAssinado(); // signs it first when it isn't
    void Validar();               // throws with the messages of schema and generation
    bool VerificarAssinatura();   // ErroValidacao says why not
    const QString &ErroValidacao() const { return m_erro; }
    const QString &ErroValidacaoCompleto() const { return m_erroCompleto; }

    // ---- What the authority said ----
    TProtDFe &protocolo() { return protocoloDoModelo(); }
    const TProtDFe &protocolo() const { return const_cast<TDocumentoEmitido *>(this)->protocoloDoModelo(); }
    int cStat() const { return protocolo().cStat; }
    const QString &Msg() const { return protocolo().xMotivo; }
    bool Confirmado() const { return cStatConfirmado(cStat()) && Processado(); } // authorised
    bool Processado() const { return protocolo().Processado(); }                 // authorised or denied
    bool Cancelado() const { return cStatCancelado(cStat()); }
    bool Definitivo() const { return protocolo().Definitivo(); } // its number is spent

    QDateTime AutorizadoEm() const;          // by this computer's clock; the protocol's date is by the authority's
    bool Confere(const TProtDFe &protocolo); // whether it was given for this very text
    // Takes a final protocol, and with its text becomes the form that is stored and mailed. When it was given for a
    // text of this number that was sent earlier, that one is the document, also under another key. False, and nothing
    // changed, when it is for a content that nobody has.
    bool ReceberProtocolo(const TProtDFe &protocolo, const QString &texto, const QString &versao);
    std::vector<TEnvioSemResposta> EnviosSemResposta() const; // of its number
    TEnvioSemResposta GuardarEnvio();

    // ---- Out into the world ----
    // Without a name it is the key's, without a folder the settings'; a name with its folder stands as it is.
    QString CalcularNomeArquivoCompleto(const QString &NomeArquivo = {}, const QString &PathArquivo = {}) const;
    bool GravarXML(const QString &NomeArquivo = {}, const QString &PathArquivo = {});
    bool GravarStream(QIODevice &AStream);
    void EnviarEmail(TEmailDFe email, bool EnviaPDF); // adds the text and its print-out to the message
    void Imprimir();
    void ImprimirPDF();

protected:
    explicit TDocumentoEmitido(TEmissorDFe &componente) : m_componente(componente) {}

    virtual TProtDFe &protocoloDoModelo() = 0;
    virtual TSignature &assinatura() = 0;
    virtual QString escrever() = 0;                        // the model's text, by a writer that went through `usar`
    virtual QString suplemento(const QString &qrCode) = 0; // takes it into the model, and gives its element

    template <class Escritor> QString usar(Escritor &&escritor)
    {
        configurar(escritor.Gerador.Opcoes, escritor.Opcoes, escritor.IdCSRT, escritor.CSRT);
        escritor.GerarXml();
        m_alertas = escritor.Gerador.ListaDeAlertas.join(u'\n');
        return escritor.Gerador.ArquivoFormatoXML;
    }

    TEmissorDFe &m_componente;

private:
    const TFamiliaDFe &familia() const;
    const QString &elemento() const;
    QString semProtocolo(const QString &xml) const;
    void configurar(TGeradorOpcoes &gerador, OpcoesDocumento &opcoes, int &IdCSRT, QString &CSRT) const;
    void validar(const QString &xml, const QString &esquema, const QString &oQue);
    QString falhaEm(const QString &oQue) const;
    void esquecerAssinatura();
    QString autorizadoNosArquivos() const;
    void voltarA(const QString &autorizado);
    void seguirAChave();
    QString arquivoProprio() const; // empty when it holds more than this document
    QString autorizadoEm(const QString &arquivo) const;
    bool gravar(const QString &arquivo);
    bool gravarProcessado();

    QString m_alertas, m_erro, m_erroCompleto;
};

template <class Documento, class Componente> class TColecaoEmitida : public TColecaoDFe<Documento, Componente>
{
public:
    using TColecaoDFe<Documento, Componente>::TColecaoDFe;

    void Assinar()
    {
        for (const auto &documento : *this) documento->Assinar();
    }
    void Validar()
    {
        for (const auto &documento : *this) documento->Validar();
    } // stops at the first that fails
    void Imprimir() { this->m_componente.Imprimir(nullptr, false); }
    void ImprimirPDF() { this->m_componente.Imprimir(nullptr, true); }

    std::vector<TDocumentoEmitido *> todos() const
    {
        std::vector<TDocumentoEmitido *> estes;
        for (const auto &documento : *this) estes.push_back(documento.get());
        return estes;
    }

protected:
    void gerar()
    {
        for (const auto &documento : *this) documento->GerarXML();
    }
};
