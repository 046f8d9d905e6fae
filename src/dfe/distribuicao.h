// What the tax authority hands out to a company: the documents and events of others that concern it, in numbered order.
#pragma once

#include "dfe/eventos.h"
#include "dfe/mensagens.h"

// How a family names the parts of its request: {"nfeDadosMsg", "consChNFe", "chNFe", true}.
struct TNomesDistDFe
{
    QString tagGrupoMsg; // around the request; may be empty
    QString tagconsChDFe, tagchDFe;
    bool comUFAutor;
};

class TDistDFeInt
{
public:
    TDistDFeInt(const QString &versao, const QString &ns, const TNomesDistDFe &nomes)
        : m_versao(versao), m_ns(ns), m_nomes(nomes)
    {
    }

    TGerador Gerador;
    TdfeTipoAmbiente tpAmb = {};
    int cUFAutor = 0;
    QString CNPJCPF;
    // One number, one key, or all that followed the last number received: the first that is given.
    QString NSU, Chave, ultNSU;
    bool GerarXML();

private:
    QString m_versao, m_ns;
    TNomesDistDFe m_nomes;
};

// ---- The answer ---------------------------------------------------------------------------------------------------

struct TresDFe // a document, in short
{
    QString chDFe, CNPJCPF, xNome, IE, digVal, nProt;
    QDateTime dhEmi, dhRecbto;
    TdfeTipoNFe tpNF = {};
    Money vNF;
    TSituacaoDFe cSitDFe = {};
};

struct TresEvento // an event, in short
{
    int cOrgao = 0, nSeqEvento = 0;
    QString CNPJCPF, chDFe, xEvento, nProt;
    QDateTime dhEvento, dhRecbto;
    TdfeTpEvento tpEvento = {};
};

struct TprocEvento
{
    QString Id, CNPJ, chDFe, verEvento;
    int cOrgao = 0, nSeqEvento = 0;
    TdfeTipoAmbiente tpAmb = {};
    QDateTime dhEvento;
    TdfeTpEvento tpEvento = {};

    struct ItemAverbado
    {
        QDateTime dhEmbarque, dhAverbacao;
        QString nDue;
        int nItem = 0, nItemDue = 0, qItem = 0, motAlteracao = 0;
    };
    struct
    {
        QString versao, descEvento, nProt, xJust, xCorrecao, verAplic;
        int tpAutor = 0;
        struct
        {
            QString chCTe, nProt;
            TcteModal modal = {};
            QDateTime dhEmi, dhRecbto;
        } CTe;
        struct
        {
            QString CNPJ, IE, xNome;
        } emitente;
        std::vector<ItemAverbado> itensAverbados;
    } detEvento;
    struct
    {
        QString Id, verAplic, xMotivo, chDFe, xEvento, CNPJDest, nProt;
        TdfeTipoAmbiente tpAmb = {};
        int cOrgao = 0, cStat = 0, nSeqEvento = 0;
        TdfeTpEvento tpEvento = {};
        QDateTime dhRegEvento;
    } RetinfEvento;
};

struct TdocZip
{
    QString NSU;
    TSchemaDFe schema = {};
    QString InfZip{}; // as received
    QString XML{};    // unpacked: what it is, with a declaration
    TresDFe resDFe{}; // of a document's summary, or of the whole document
    TresEvento resEvento{};
    TprocEvento procEvento{};
    QString NomeArq{}; // where it was saved
};

class TRetDistDFeInt : public RespostaDFe
{
public:
    explicit TRetDistDFeInt(const QString &familia) : m_familia(familia) {} // "CTe", "MDFe", "NFe"

    QDateTime dhResp;
    QString ultNSU, maxNSU;
    QString XML; // the whole answer
    std::vector<TdocZip> docZip;

    bool LerXml(); // false without an answer; throws for one that can't be read
    bool LerXMLFromFile(const QString &CaminhoArquivo);

private:
    void lerDocumento(TLeitor &documento, TdocZip &item) const;
    void lerEvento(TLeitor &documento, TprocEvento &evento) const;
    TdfeTpEvento tipoDoEvento(const TLeitor &documento) const;

    QString m_familia;
};
