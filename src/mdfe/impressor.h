// What the component knows of a printer of DAMDFEs and event sheets: its options and its four operations. The printer
// itself is in damdfe.h.
#pragma once

#include "dfe/impressao.h"
#include "dfe/ligacao.h"

#include <set>

namespace mdfe {

class TBrMDFe;
struct TMDFe;

enum class TDadosExtrasMDFe : quint8 { deValorTotal, deRelacaoDFe };

class TBrMDFeDAMDFeClass : public TBrDFeReport
{
public:
    Ponta<TBrMDFeDAMDFeClass, TBrMDFe> Ligacao{*this};
    TBrMDFe *BrMDFe() const { return Ligacao.outro(); }
    void setBrMDFe(TBrMDFe *componente);

    QString Protocolo;                           // in place of the document's own
    bool Cancelada = false, Encerrado = false;   // prints the document as cancelled, as closed
    bool ExibirMunicipioDescarregamento = false; // beside each carried document

    // Kept for the caller; no page shows them.
    bool ImprimeHoraSaida = false;
    QString ImprimeHoraSaida_Hora;
    TdfeTipoImpressao TipoDAMDFe = {};
    TdfeTamanhoPapel TamanhoPapel = {};
    std::set<TDadosExtrasMDFe> ImprimeDadosExtras = {TDadosExtrasMDFe::deValorTotal, TDadosExtrasMDFe::deRelacaoDFe};

    // No document: all those of the component. PDFs go into PathPDF; ArquivoPDF names the last one.
    virtual void ImprimirDAMDFe(const TMDFe *documento = nullptr) = 0;
    virtual void ImprimirDAMDFePDF(const TMDFe *documento = nullptr) = 0;
    // The component's events, with what its first document says of the manifest.
    virtual void ImprimirEVENTO() = 0;
    virtual void ImprimirEVENTOPDF() = 0;

    QString EnderecoDeConsulta(const TMDFe &documento) const; // empty when the component doesn't know it

protected:
    QString AjustarPastaPDF(const QString &pasta) const override; // by the component's first document
};

} // namespace mdfe
