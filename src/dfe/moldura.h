// What stands around the content of every transport document: root, version and Id, the QR code's supplement, the
// signature, and the wrapper with the protocol. A family's writer and reader add its key and its layout.
#pragma once

#include "dfe/grupos.h"
#include "dfe/leiaute.h"
#include "dfe/signature.h"

#include <functional>

// The frame's names in one family, and where its model holds the frame's values.
struct Moldura
{
    QStringView espacoDeNomes;
    QStringView processado, raiz, informacoes; // "mdfeProc", "MDFe", "infMDFe"
    QStringView suplemento, tagQrCode, descricaoQrCode;
    bool versaoNaRaiz;

    QString &Id;
    double &versao;
    QString &qrCode;
    TSignature &signature;

    // Id and version, then `conteudo`, then signature and QR code. Throws when the text names no document.
    void ler(TLeitor &leitor, const std::function<void()> &conteudo) const;
};

// Content that breaks a rule of the layout is written all the same and leaves an alert in Gerador. Two runs write the
// same bytes: the second one, after signing, adds the signature and the QR code around what was signed.
class EscritorDFe
{
public:
    TGerador Gerador;
    OpcoesDocumento Opcoes;
    int IdCSRT = 0; // the security code of who answers for the program; only its hash is written
    QString CSRT;

    // Computes the access key into the document first; writes its protocol too once it has one. True without alerts.
    bool GerarXml();
    // The QR code's element by itself. It stands between what is signed and the signature, and comes after both.
    QString GerarSuplemento();

protected:
    explicit EscritorDFe(const QString &gruposForaDosAlertas);
    ~EscritorDFe() = default;

    virtual Moldura moldura() = 0;
    virtual void identificar() = 0; // the key, and what follows from it
    virtual void conteudo() = 0;
    virtual QString versao() const = 0;    // "3.00"
    virtual QString protocolo() const = 0; // its element; empty without one

    void carimbar(TinfRespTec &responsavel, const QString &chave) const; // with this writer's security code, or none

private:
    void suplemento(const Moldura &moldura);
    void assinatura(const Moldura &moldura);
};
