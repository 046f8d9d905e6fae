// Messages about a CT-e that exists already: its cancellation, a correction letter, a proof of delivery and so on; what
// the issuer asks for and what the tax authority answers.
#pragma once

#include "cte/conversao.h"
#include "cte/proc.h"
#include "dfe/emissao/evento.h"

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

struct TInfEvento : TInfEventoDFe
{
    QString CNPJ; // or CPF
    QString chCTe;
    TDetEvento detEvento;

    int orgaoRecebedor() const override; // that of the contingency for an EPEC
    static QString DescricaoTipoEvento(TdfeTpEvento tipo) { return DescricaoDoEvento(tipo, cte::familia()); }
    bool operator==(const TInfEvento &) const = default;

    Campos campos() override { return {chCTe, CNPJ, detEvento.descEvento, detEvento.nProt, detEvento.xJust}; }
    const TFamiliaDFe &familia() const override { return cte::familia(); }
    void escrever(TGerador &gerador, const OpcoesDocumento &opcoes, const QString &versao) override;
    void ler(TLeitor &leitor, const QString &pedido) override;
    QString inscricao() const override { return detEvento.IE; }
};

// ---- Request and answer --------------------------------------------------------------------------------------------

using TInfEventoCollectionItem = TItemDeEvento<TInfEvento>;
using TRetEventoCTe = TRetEventoCompleto<TInfEvento>;

class EventoCTeException : public EBrException
{
    using EBrException::EBrException;
};

class TEventoCTe : public TEventoDFe<TInfEvento>
{
public:
    QString ObterNomeArquivo(TdfeTpEvento tipo) const;
    // Replaces the events by those of an INI text, or of the file of that name.
    bool LerFromIni(const QString &arquivoOuTexto);
};

} // namespace cte
