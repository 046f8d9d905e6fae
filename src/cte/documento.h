// The XML text of a CT-e, CT-e OS or GTV-e, and back.
#pragma once

#include "cte/modelo.h"
#include "dfe/leiaute.h"

namespace cte {

// Writes the document, and its protocol once it has one. Content that breaks a rule of the layout is written all the
// same and leaves an alert in Gerador. Two runs write the same bytes: the second one, after signing, adds the signature
// and the QR code around what was signed.
class TCTeW
{
public:
    explicit TCTeW(TCTe &cte);

    TGerador Gerador;
    TCTe &CTe;
    OpcoesDocumento Opcoes;
    int IdCSRT = 0; // the security code of who answers for the program; only its hash is written
    QString CSRT;

    // Computes the access key into the document first. True without alerts.
    bool GerarXml();
    // The QR code's element by itself. It stands between what is signed and the signature, and comes after both.
    QString GerarSuplemento();

private:
    void identificar();
    void suplemento();
    void assinatura();
};

// Reads Leitor.Arquivo into a new document. Takes what it finds; throws when the text names no document or a field
// holds what it cannot, and then leaves what was read so far.
class TCTeR
{
public:
    explicit TCTeR(TCTe &cte) : CTe(cte) {}

    TLeitor Leitor;
    TCTe &CTe;

    bool LerXml();
};

} // namespace cte
