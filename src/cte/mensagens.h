// The request to void numbers that were never used, and its answer.
#pragma once

#include "dfe/mensagens.h"
#include "dfe/signature.h"

namespace cte {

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
