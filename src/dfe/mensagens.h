// What all kinds of documents ask of the tax authorities' services: whether they run, what became of a batch, who is
// registered. `grupo` is the ending of the family's element names: "Cte", "MDFe" or none for the NF-e.
#pragma once

#include "dfe/gerador.h"
#include "dfe/leitor.h"
#include "dfe/protocolo.h"

// What every answer begins with. Leitor.Arquivo takes its text.
class RespostaDFe
{
public:
    TLeitor Leitor;
    QString versao, verAplic, xMotivo;
    TdfeTipoAmbiente tpAmb = {};
    int cStat = 0, cUF = 0;

protected:
    bool lerCabecalho(const QString &grupo); // false when the text holds no such answer
    // A text that can't be read counts as none.
    template <class Leitura> static bool tentar(Leitura &&leitura)
    {
        try {
            return leitura();
        } catch (const std::exception &) {
            return false;
        }
    }
};

// ---- Status of the service ----------------------------------------------------------------------------------------

class TConsStatServ
{
public:
    TConsStatServ(const QString &versao, const QString &ns, const QString &grupo, bool comUF)
        : m_versao(versao), m_ns(ns), m_grupo(grupo), m_comUF(comUF)
    {
    }

    TGerador Gerador;
    TdfeTipoAmbiente tpAmb = {};
    int cUF = 0;
    bool GerarXML(); // true without alerts
    static QString ObterNomeArquivo();

private:
    QString m_versao, m_ns, m_grupo;
    bool m_comUF;
};

class TRetConsStatServ : public RespostaDFe
{
public:
    explicit TRetConsStatServ(const QString &grupo) : m_grupo(grupo) {}

    QDateTime dhRecbto, dhRetorno;
    int tMed = 0; // seconds that a batch takes on average
    QString xObs;
    bool LerXml(); // false when the answer isn't there or can't be read

private:
    QString m_grupo;
};

// ---- Result of a batch --------------------------------------------------------------------------------------------

class TConsReciDFe
{
public:
    TConsReciDFe(const QString &versao, const QString &grupo, const QString &ns)
        : m_versao(versao), m_grupo(grupo), m_ns(ns)
    {
    }

    TGerador Gerador;
    TdfeTipoAmbiente tpAmb = {};
    QString nRec;
    bool GerarXML();
    QString ObterNomeArquivo() const;

private:
    QString m_versao, m_grupo, m_ns;
};

struct TProtDFeRecebido : TProtDFe
{
    QString XMLprotDFe; // the protocol as it was received
};

class TRetConsReciDFe : public RespostaDFe
{
public:
    explicit TRetConsReciDFe(const QString &grupo) : m_grupo(grupo) {}

    QString nRec, xMsg;
    int cMsg = 0;
    std::vector<TProtDFeRecebido> ProtDFe; // one a document, once the batch is processed (104)
    bool LerXML();

private:
    QString m_grupo;
};

// ---- Register of taxpayers ----------------------------------------------------------------------------------------

class TConsCad // always a message of the NF-e
{
public:
    TGerador Gerador;
    QString UF, IE, CNPJ, CPF, Versao; // one number is asked for: the first that is given
    bool GerarXML();
};

struct TInfCad
{
    QString IE, CNPJ, CPF, UF, xNome, xFant, xRegApur, IEUnica, IEAtual, xLgr, nro, xCpl, xBairro, xMun;
    int cSit = 0, indCredNFe = 0, indCredCTe = 0, CNAE = 0, cMun = 0, CEP = 0;
    QDate dIniAtiv, dUltSit, dBaixa;
};

class TRetConsCad : public RespostaDFe
{
public:
    QString UF, IE, CNPJ, CPF;
    QDateTime dhCons;
    std::vector<TInfCad> InfCad; // never empty after an answer
    bool LerXML();
};
