// What is asked of the tax authority's services about CT-es and their numbers, and what they answer.
#pragma once

#include "cte/evento.h"
#include "cte/proc.h"
#include "dfe/mensagens.h"

namespace cte {

// ---- Sending -------------------------------------------------------------------------------------------------------

// The answer to a batch that was sent: the receipt under which its result is fetched later.
class TretEnvCTe : public RespostaDFe
{
public:
    struct
    {
        QString nRec;
        QDateTime dhRecbto;
        int tMed = 0; // seconds that a batch takes on average
    } infRec;

    bool LerXml(); // false when the text holds no such answer
};

// ---- The situation of one document ---------------------------------------------------------------------------------

class TConsSitCTe
{
public:
    TGerador Gerador;
    TdfeTipoAmbiente tpAmb = {};
    QString chCTe, Versao;

    bool GerarXML(); // true without alerts
};

class TRetConsSitCTe : public RespostaDFe
{
public:
    QString chCTe;
    TProtCTe protCTe;
    TProtCTe retCancCTe; // the cancellation of a document of the older layout
    std::vector<TRetEventoCTe> procEventoCTe; // what happened to the document since
    QString XMLprotCTe;                       // the protocol as it was received

    bool LerXml(const char *raiz = "retConsSitCTe"); // a document that was sent alone is answered in the same form
};

// ---- Numbers that were never used ----------------------------------------------------------------------------------

class TRetInutCTe : public RespostaDFe
{
public:
    QString Id, xJust;
    int ano = 0;
    QString CNPJ;
    int Modelo = 0, Serie = 0, nCTIni = 0, nCTFin = 0;
    QDateTime dhRecbto;
    QString nProt;

    bool LerXml();
};

class TinutCTe
{
public:
    TGerador Gerador;
    TdfeTipoAmbiente tpAmb = {};
    int cUF = 0, ano = 0;
    QString CNPJ;
    int modelo = 0, serie = 0, nCTIni = 0, nCTFin = 0;
    QString xJust;
    QString IDInutilizacao; // GerarXML computes it
    TRetInutCTe RetInutCTe;
    QString Versao;
    TSignature signature; // of a request that was signed before

    bool GerarXML();
};

} // namespace cte
