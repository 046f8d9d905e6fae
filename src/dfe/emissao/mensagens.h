// What the authority answers to a batch, and what is asked and answered about one document.
#pragma once

#include "dfe/emissao/evento.h"
#include "dfe/mensagens.h"

// The receipt under which the result of a batch is fetched later.
class TretEnvDFe : public RespostaDFe
{
public:
    struct
    {
        QString nRec;
        QDateTime dhRecbto;
        int tMed = 0; // seconds that a batch takes on average
    } infRec;

    bool LerXml(const QString &raiz); // "retEnviCte"; false when the text holds no such answer
};

class TConsSitDFe
{
public:
    explicit TConsSitDFe(const TFamiliaDFe &familia) : m_familia(familia) {}

    TGerador Gerador;
    TdfeTipoAmbiente tpAmb = {};
    QString chDFe, Versao;

    bool GerarXML(); // true without alerts

private:
    const TFamiliaDFe &m_familia;
};

class TRetConsSitDFe : public RespostaDFe
{
public:
    explicit TRetConsSitDFe(const TFamiliaDFe &familia) : m_familia(&familia) {}

    QString chDFe;
    TProtDFe protDFe;
    QString XMLprotDFe;                       // the protocol as it was received
    TProtDFe retCancDFe;                      // the cancellation of a document of the older layout
    std::vector<TRetEventoDFe> procEventoDFe; // what happened to the document since

    bool LerXml(const QString &raiz = {}); // a document that was sent alone is answered in this form, by another name

private:
    const TFamiliaDFe *m_familia;
};
