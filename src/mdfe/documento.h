// The XML text of an MDF-e, and back.
#pragma once

#include "dfe/moldura.h"
#include "mdfe/modelo.h"

namespace mdfe {

// GerarXml throws for a model that is no number; all else that is wrong becomes an alert.
class TMDFeW final : public EscritorDFe
{
public:
    explicit TMDFeW(TMDFe &mdfe);

    TMDFe &MDFe;
    TVersaoMDFe VersaoDF = {}; // the layout that was written

private:
    Moldura moldura() override;
    void identificar() override;
    void conteudo() override;
    QString versao() const override;
    QString protocolo() const override;
};

// Reads Leitor.Arquivo into a new document. Takes what it finds; throws when the text names no document.
class TMDFeR
{
public:
    explicit TMDFeR(TMDFe &mdfe) : MDFe(mdfe) {}

    TLeitor Leitor;
    TMDFe &MDFe;

    bool LerXml();
};

} // namespace mdfe
