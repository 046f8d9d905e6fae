// The tax authority's answer to one document, and the form in which an authorised document is stored and mailed:
// the signed text and its protocol in one.
#pragma once

#include "dfe/gerador.h"

class TLeitor;
struct TFamiliaDFe;

inline bool cStatConfirmado(int status) { return status == 100 || status == 150; }
inline bool cStatDenegado(int status) { return status == 110 || status == 301 || status == 302; }
inline bool cStatProcessado(int status) { return cStatConfirmado(status) || cStatDenegado(status); }
inline bool cStatCancelado(int status) { return status == 101 || status == 151 || status == 155; }
inline bool cStatEncerrado(int status) { return status == 132; }
// The authority holds the document, and its number is spent.
inline bool cStatDefinitivo(int status)
{
    return cStatProcessado(status) || cStatCancelado(status) || cStatEncerrado(status);
}
// It knows nothing of that key, or has the number under another one.
inline bool cStatNaoConsta(int status) { return status == 217 || status == 600; }

// It is there already: authorised, denied, cancelled, closed; an event by that number.
inline bool cStatRepetido(int status)
{
    return status == 204 || status == 205 || status == 218 || status == 609 || status == 573 || status == 631;
}
// What was sent is not there and may be changed. An error of unknown kind (999) may have left it there.
inline bool cStatRejeitado(int status) { return status > 200 && !cStatRepetido(status) && status != 999; }
// The service is stopped, for a short time or for who knows how long.
constexpr int cStatParado = 108, cStatParadoSemPrevisao = 109;
constexpr int cStatContingenciaEncerrada = 114; // nobody stands in for the state's authority any more
// Or the service was stopped.
inline bool cStatSemEfeito(int status)
{
    return cStatRejeitado(status) || status == cStatParado || status == cStatParadoSemPrevisao;
}

struct TProtDFe
{
    TdfeTipoAmbiente tpAmb = {};
    QString verAplic, chDFe;
    QDateTime dhRecbto;
    QString nProt, digVal;
    int cStat = 0;
    QString xMotivo;
    QString Id;
    int cMsg = 0; // the authority's own message, if any
    QString xMsg;

    // Authorised or denied. What denies a CT-e is a mere refusal for an MDF-e: only a document that the authority holds
    // has a protocol's number.
    bool Processado() const { return cStatProcessado(cStat) && !nProt.isEmpty(); }
    bool Definitivo() const { return Processado() || cStatCancelado(cStat) || cStatEncerrado(cStat); }

    // `familia` ends the names of its elements: "CTe" for protCTe and chCTe.
    bool ler(TLeitor &leitor, QStringView familia); // the first in the text; false, and nothing changed, without one
    void lerDe(const QString &chave, TLeitor &leitor, QStringView familia); // empty when it names another key
    void lerCampos(const TLeitor &leitor, QStringView familia);             // of the group that the reader is in
    QString xml(QStringView familia, QStringView versao, const QString &dhRecbto) const; // the element, in one line
    bool operator==(const TProtDFe &) const = default;
};

// When the authority received the document, by this computer's time: it may stand in another time zone. Invalid without
// a protocol in the text.
QDateTime RecebidoEm(const QString &texto);

// Give it the signed document and its protocol as texts, or the files that hold them, and call GerarXML; the result is
// in Gerador.
class TProcDFe : public TProtDFe
{
public:
    explicit TProcDFe(const TFamiliaDFe &familia) : m_familia(familia) {}

    TGerador Gerador;
    QString Versao;
    QString XML_DFe, XML_prot;

    // Without the two texts: the document's file, and a saved reply that holds its protocol. Without a reply the
    // protocol is that of this object.
    QString PathDFe, PathRetConsReciDFe, PathRetConsSitDFe;

    bool GerarXML(); // false, with alerts, when either is missing

private:
    void reunirArquivos();
    QString chaveDe(const QString &documento) const;
    QString protocoloDoRecibo();
    QString protocoloDaSituacao();

    const TFamiliaDFe &m_familia;
};
