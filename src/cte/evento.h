// Messages about a CT-e that exists already: its cancellation, a correction letter, a proof of delivery and so on; what
// the issuer asks for and what the tax authority answers.
#pragma once

#include "cte/conversao.h"
#include "dfe/excecao.h"
#include "dfe/leiaute.h"
#include "dfe/signature.h"

#include <vector>

namespace cte {

// Which authority takes a state's documents while its own can't: 35 or 43, those of São Paulo and Rio Grande do Sul.
int OrgaoDaContingencia(int uf);

// ---- What an event says, by its kind -------------------------------------------------------------------------------

struct TInfCorrecaoCollectionItem
{
    QString grupoAlterado, campoAlterado, valorAlterado;
    int nroItemAlterado = 0; // which occurrence of a repeated group
    bool operator==(const TInfCorrecaoCollectionItem &) const = default;
};

struct TInfEspecieCollectionItem
{
    TEspecie tpEspecie = {};
    Money vEspecie;
    bool operator==(const TInfEspecieCollectionItem &) const = default;
};

struct TInfRemDest
{
    QString CNPJCPF, IE, UF, xNome;
    bool operator==(const TInfRemDest &) const = default;
};

struct TInfGTVCollectionItem // a guide of valuables
{
    QString nDoc, id, serie, subserie;
    QDate dEmi;
    int nDV = 0;
    Money qCarga;
    std::vector<TInfEspecieCollectionItem> infEspecie;
    TInfRemDest rem, dest;
    QString placa, UF, RNTRC;
    bool operator==(const TInfGTVCollectionItem &) const = default;
};

struct TInfEntregaCollectionItem // a delivered invoice
{
    QString chNFe;
    bool operator==(const TInfEntregaCollectionItem &) const = default;
};

struct TDetEvento
{
    QString descEvento, nProt, xJust, xOBS;
    Money vICMS, vICMSST, vTPrest, vCarga;
    TcteTomador toma = {};
    QString UF, CNPJCPF, IE;
    TcteModal modal = {};
    QString UFIni, UFFim;
    TcteTipoCTe tpCTe = {};
    QDateTime dhEmi;
    QString xRegistro, nDoc;
    std::vector<TInfCorrecaoCollectionItem> infCorrecao;
    static const QString xCondUso; // of a correction letter; the law's own words
    QDateTime dhEntrega;
    QString xNome;
    double latitude = 0, longitude = 0;
    QString hashEntrega;
    QDateTime dhHashEntrega;
    std::vector<TInfGTVCollectionItem> infGTV;
    std::vector<TInfEntregaCollectionItem> infEntrega;
    QString nProtCE;
    bool operator==(const TDetEvento &) const = default;
};

struct TInfEvento
{
    QString Id;     // the writer computes it
    int cOrgao = 0; // 0: by the key
    TdfeTipoAmbiente tpAmb = {};
    QString CNPJ; // or CPF
    QString chCTe;
    QDateTime dhEvento;
    TdfeTpEvento tpEvento = {};
    int nSeqEvento = 0; // counts the events of one kind for one CT-e, from 1
    QString versaoEvento;
    TDetEvento detEvento;

    int orgaoRecebedor() const; // the authority it goes to; that of the contingency for an EPEC
    QString TipoEvento() const { return TpEventoParaCodigo(tpEvento); } // "110111"
    QString DescEvento() const;                                         // "Cancelamento"
    static QString DescricaoTipoEvento(TdfeTpEvento tipo);              // "CANCELAMENTO DO CT-e", for print
    bool operator==(const TInfEvento &) const = default;
};

struct TRetInfEvento // the authority's answer
{
    QString Id;
    TdfeTipoAmbiente tpAmb = {};
    QString verAplic;
    int cOrgao = 0, cStat = 0;
    QString xMotivo, chCTe;
    TdfeTpEvento tpEvento = {};
    QString xEvento;
    int nSeqEvento = 0;
    QString CNPJDest, emailDest;
    QDateTime dhRegEvento;
    QString nProt;
    QString XML;
    QString NomeArquivo; // where the event and its answer were saved
    bool operator==(const TRetInfEvento &) const = default;
};

struct TInfEventoCollectionItem
{
    TInfEvento InfEvento;
    TSignature signature;
    TRetInfEvento RetInfEvento;
    bool operator==(const TInfEventoCollectionItem &) const = default;
};

// ---- Request and answer --------------------------------------------------------------------------------------------

class EventoCTeException : public EBrException { using EBrException::EBrException; };

class TEventoCTe
{
public:
    TGerador Gerador;
    OpcoesDocumento Opcoes;
    qint64 idLote = 0;
    std::vector<TInfEventoCollectionItem> Evento;
    QString Versao; // "3.00"
    QString XML;    // the last one read

    // Writes one event; the message holds no more. True without alerts.
    bool GerarXML(size_t evento = 0);
    QString ObterNomeArquivo(TdfeTpEvento tipo) const;

    // Appends the event of a stored request, with its answer when the text has one.
    bool LerXML(const QString &caminho);
    bool LerXMLFromString(const QString &xml);
    // Replaces the events by those of an INI text, or of the file of that name.
    bool LerFromIni(const QString &arquivoOuTexto);
};

// Reads an event request, the authority's answer to one, or both in one text (procEventoCTe).
class TRetEventoCTe
{
public:
    TLeitor Leitor;
    QString versao;
    TdfeTipoAmbiente tpAmb = {};
    int cStat = 0; // of the last result, like xMotivo
    QString xMotivo;
    TInfEvento InfEvento;
    TSignature signature;
    std::vector<TRetInfEvento> retEvento;
    QString XML;

    bool LerXml(); // false when the text has neither, or can't be read

private:
    bool lerPedido();
    bool lerResposta();
};

} // namespace cte
