// The tax authority's answer to one document, and the form in which an authorised document is stored and mailed:
// the signed text and its protocol in one.
#pragma once

#include "dfe/familia.h"
#include "dfe/gerador.h"

class TLeitor;

namespace cte {

inline constexpr QStringView espacoDeNomes = u"http://www.portalfiscal.inf.br/cte";
const TFamiliaDFe &familia();

struct TProtCTe
{
    TdfeTipoAmbiente tpAmb = {};
    QString verAplic, chCTe;
    QDateTime dhRecbto;
    QString nProt, digVal;
    int cStat = 0;
    QString xMotivo;
    QString Id;
    int cMsg = 0; // the authority's own message, if any
    QString xMsg;

    // The first group of that name in the text; false, and nothing changed, when there is none.
    bool ler(TLeitor &leitor, const char *grupo = "protCTe");
    QString xml(QStringView versao, const QString &dhRecbto) const; // the element, in one line
    bool operator==(const TProtCTe &) const = default;
};

// Give it the signed document and its protocol as texts, or the files that hold them, and call GerarXML; the result is
// in Gerador.
class TProcCTe : public TProtCTe
{
public:
    TGerador Gerador;
    QString Versao;
    QString XML_CTe, XML_prot;

    // Without the two texts: the document's file, and a saved reply that holds its protocol. Without a reply the
    // protocol is that of this object.
    QString PathCTe, PathRetConsReciCTe, PathRetConsSitCTe;

    bool GerarXML();

private:
    void reunirArquivos();
    QString protocoloDoRecibo();
    QString protocoloDaSituacao();
};

} // namespace cte
