// Messages about a document that exists already: its cancellation, a correction letter, its closing; what the issuer
// asks for and what the tax authority answers. A family adds its details and their layout.
#pragma once

#include "dfe/familia.h"
#include "dfe/leiaute.h"
#include "dfe/signature.h"

#include <functional>

struct TInfEventoDFe
{
    virtual ~TInfEventoDFe() = default;

    QString Id;     // the writer computes it
    int cOrgao = 0; // 0: by the key
    TdfeTipoAmbiente tpAmb = {};
    QDateTime dhEvento;
    TdfeTpEvento tpEvento = {};
    int nSeqEvento = 0; // counts the events of one kind for one document, from 1
    QString versaoEvento;

    QString TipoEvento() const { return TpEventoParaCodigo(tpEvento); } // "110111"
    QString DescEvento() const;                                         // "Cancelamento"
    virtual int orgaoRecebedor() const;                                 // the authority it goes to
    bool operator==(const TInfEventoDFe &) const = default;

    // ---- What a family's event says of itself ----
    struct Campos
    {
        QString &chave, &autor, &descEvento, &nProt, &xJust;
    }; // which every event has, by its own names
    virtual Campos campos() = 0;
    QString chave() const { return const_cast<TInfEventoDFe *>(this)->campos().chave; }
    virtual const TFamiliaDFe &familia() const = 0;
    virtual void escrever(TGerador &gerador, const OpcoesDocumento &opcoes, const QString &versao) = 0;
    virtual void ler(TLeitor &leitor, const QString &pedido) = 0;
    virtual QString numeroDoAutor();                 // a CNPJ or CPF, as it is written
    virtual QString inscricao() const { return {}; } // for the folder of its file

    // ---- For escrever and ler ----
    void leiaute(Leiaute &x, const QString &versao, const std::function<void()> &detalhe); // around its detail
    void descEvento(Leiaute &x, const char *id);
};

QString DescricaoDoEvento(TdfeTpEvento tipo, const TFamiliaDFe &familia); // "CANCELAMENTO DO CT-e", for print

struct TRetInfEvento // the authority's answer
{
    QString Id;
    TdfeTipoAmbiente tpAmb = {};
    QString verAplic;
    int cOrgao = 0, cStat = 0;
    QString xMotivo, chDFe;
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

// ---- Reading -------------------------------------------------------------------------------------------------------

// Reads an event request, the authority's answer to one, or both in one text (procEventoCTe).
class TRetEventoDFe
{
public:
    explicit TRetEventoDFe(const TFamiliaDFe &familia) : m_familia(&familia) {}

    TLeitor Leitor;
    QString versao;
    TdfeTipoAmbiente tpAmb = {};
    int cStat = 0; // of the last result, like xMotivo
    QString xMotivo;
    std::vector<TRetInfEvento> retEvento;
    struct
    {
        QString Id, autor, detalhe;
        TdfeTpEvento tpEvento = {};
    } Pedido; // in short; the detail as it is written
    TSignature signature;
    QString XML;

    // False when the text has neither, or can't be read. `pedido` takes the whole request.
    bool LerXml(TInfEventoDFe *pedido = nullptr);

private:
    bool lerPedido(TInfEventoDFe *pedido);
    bool lerResposta();
    TdfeTpEvento lerTipo() const;

    const TFamiliaDFe *m_familia;
};

template <class Inf> class TRetEventoCompleto : public TRetEventoDFe
{
public:
    TRetEventoCompleto() : TRetEventoDFe(Inf().familia()) {}
    Inf InfEvento;
    bool LerXml() { return TRetEventoDFe::LerXml(&InfEvento); }
};

// ---- The events to send --------------------------------------------------------------------------------------------

class TFilaDeEventos
{
public:
    virtual ~TFilaDeEventos() = default;

    TGerador Gerador;
    OpcoesDocumento Opcoes;
    qint64 idLote = 0;
    QString Versao; // "3.00"
    QString XML;    // the last one read

    // Writes one event; the message holds no more. True without alerts.
    bool GerarXML(size_t evento = 0);
    // Appends the event of a stored request, with its answer when the text has one.
    bool LerXML(const QString &caminho);
    bool LerXMLFromString(const QString &xml);

    struct Item
    {
        TInfEventoDFe &InfEvento;
        TSignature &signature;
        TRetInfEvento &RetInfEvento;
    };
    virtual size_t Count() const = 0;
    virtual Item item(size_t i) = 0;

private:
    virtual Item novo() = 0;
};

template <class Inf> struct TItemDeEvento
{
    Inf InfEvento;
    TSignature signature;
    TRetInfEvento RetInfEvento;
    bool operator==(const TItemDeEvento &) const = default;
};

template <class Inf> class TEventoDFe : public TFilaDeEventos
{
public:
    std::vector<TItemDeEvento<Inf>> Evento;

    size_t Count() const override { return Evento.size(); }
    Item item(size_t i) override { return {Evento.at(i).InfEvento, Evento[i].signature, Evento[i].RetInfEvento}; }

private:
    Item novo() override
    {
        Evento.emplace_back();
        return item(Count() - 1);
    }
};

// ---- For the services ----------------------------------------------------------------------------------------------

inline bool EventoFinal(TdfeTpEvento tipo) // after which the document has that event's protocol
{
    return tipo == TdfeTpEvento::teCancelamento || tipo == TdfeTpEvento::teEncerramento;
}

QString ConteudoDoElemento(const QString &xml); // what stands between the outermost tags
