// Messages about a manifest that exists already: its closing, its cancellation, one more driver or invoice, the payment
// of its freight.
#pragma once

#include "dfe/emissao/evento.h"
#include "mdfe/familia.h"
#include "mdfe/modelo.h"

namespace mdfe {

struct TInfDocCollectionItem // an invoice that is loaded on the way
{
    int cMunDescarga = 0;
    QString xMunDescarga, chNFe;
    bool operator==(const TInfDocCollectionItem &) const = default;
};
using TInfDocCollection = Colecao<TInfDocCollectionItem>;

struct TInfViagens
{
    int qtdViagens = 0, nroViagem = 0;
    bool operator==(const TInfViagens &) const = default;
};

struct TDetEvento
{
    QString descEvento;
    QString nProt; // of the manifest's authorisation
    QDate dtEnc;   // when and where it is closed
    int cUF = 0, cMun = 0;
    QString xJust;
    QString xNome, CPF; // of a driver
    int cMunCarrega = 0;
    QString xMunCarrega;
    TInfDocCollection infDoc;
    TInfViagens infViagens;
    TinfPagCollection infPag;
    bool operator==(const TDetEvento &) const = default;
};

struct TInfEvento : TInfEventoDFe
{
    QString CNPJCPF; // of its author
    QString chMDFe;
    TDetEvento detEvento;

    static QString DescricaoTipoEvento(TdfeTpEvento tipo) { return DescricaoDoEvento(tipo, mdfe::familia()); }
    bool operator==(const TInfEvento &) const = default;

    Campos campos() override { return {chMDFe, CNPJCPF, detEvento.descEvento, detEvento.nProt, detEvento.xJust}; }
    const TFamiliaDFe &familia() const override { return mdfe::familia(); }
    void escrever(TGerador &gerador, const OpcoesDocumento &opcoes, const QString &versao) override;
    void ler(TLeitor &leitor, const QString &pedido) override;
    QString numeroDoAutor() override;
};

using TInfEventoCollectionItem = TItemDeEvento<TInfEvento>;
using TRetEventoMDFe = TRetEventoCompleto<TInfEvento>;

class EventoException : public EBrException
{
    using EBrException::EBrException;
};

class TEventoMDFe : public TEventoDFe<TInfEvento>
{
public:
    QString ObterNomeArquivo(TdfeTpEvento tipo) const;
    bool LerFromIni(const QString &arquivoOuTexto); // replaces the events
};

} // namespace mdfe
