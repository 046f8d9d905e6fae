// The shippers' invoices: read from their files, fetched from the national distribution service, printed as DANFE. The
// carrier issues none.
//
//     TBrNFe NFe;
//     NFe.Configuracoes.Arquivos.setPathSalvar("NFe\\IMPORTADAS\\");
//     NFe.DistribuicaoDFePorChaveNFe(35, cnpj, chave);    // leaves <chave>-nfe.xml there
//     NFe.NotasFiscais.LoadFromFile(arquivo);
//     NFe.NotasFiscais[0].NFe.Total.ICMSTot.vNF
#pragma once

#include "dfe/colecao.h"
#include "nfe/danfe.h"
#include "nfe/modelo.h"
#include "nfe/webservices.h"

namespace nfe {

class NotaFiscal : public TDocumentoDFe
{
public:
    explicit NotaFiscal(TBrNFe &) {}

    TNFe NFe;

private:
    void ler(const QString &xml) override;
};

// Loading throws for a text that holds no NF-e.
class TNotasFiscais : public TColecaoDFe<NotaFiscal, TBrNFe>
{
public:
    using TColecaoDFe::TColecaoDFe;

    void Imprimir(); // the DANFE of each

private:
    void semDocumento() const override;
};

class TBrNFe : public TBrDFe
{
public:
    TBrNFe();

    TNotasFiscais NotasFiscais{*this};
    TWebServices WebServices{*this};
    Ponta<TBrNFe, TBrNFeDANFEFR> Ligacao{*this};
    TBrNFeDANFEFR *DANFE() const { return Ligacao.outro(); }
    void setDANFE(TBrNFeDANFEFR *impressor) { Ligacao.ligar(impressor); }

    // One number, one key, or all that followed the last number: the first that is given. The answer is in
    // WebServices.DistribuicaoDFe.retDistDFeInt, its documents are files in the saving folder. True also when there was
    // none; a refusal throws.
    bool DistribuicaoDFe(int AcUFAutor, const QString &ACNPJCPF, const QString &AultNSU, const QString &ANSU,
                         const QString &AchNFe = {});
    bool DistribuicaoDFePorUltNSU(int AcUFAutor, const QString &ACNPJCPF, const QString &AultNSU);
    bool DistribuicaoDFePorChaveNFe(int AcUFAutor, const QString &ACNPJCPF, const QString &AchNFe);
};

} // namespace nfe
