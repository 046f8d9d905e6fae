// The printed form of an NF-e, drawn by a report template (templates/danfe.xml).
//
//     TBrNFeDANFEFR impressor;
//     NFe.setDANFE(&impressor);
//     NFe.NotasFiscais.Imprimir();
#pragma once

#include "dfe/impressao.h"
#include "dfe/ligacao.h"

class Document;

namespace nfe {

class TBrNFe;
struct TNFe;

class TBrNFeDANFEFR : public TBrDFeReport
{
public:
    Ponta<TBrNFeDANFEFR, TBrNFe> Ligacao{*this};
    // A template file (".fr3"), the text of a template, or the name of one that the program brings along.
    QString FastFile = QStringLiteral("danfe");

    // No invoice: all those of the component.
    void ImprimirDANFE(const TNFe *nota = nullptr);
    Document PrepararRelatorio(const TNFe *nota = nullptr); // the pages, one invoice after the other
};

} // namespace nfe
