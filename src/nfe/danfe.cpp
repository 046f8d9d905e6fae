#include "nfe/danfe.h"

#include "dfe/impresso.h"
#include "nfe/componente.h"
#include "nfe/danfe_dados.h"

namespace nfe {

void TBrNFeDANFEFR::ImprimirDANFE(const TNFe *nota) { Impresso::apresentar(*this, PrepararRelatorio(nota)); }

Document TBrNFeDANFEFR::PrepararRelatorio(const TNFe *nota)
{
    DadosDoDANFE dados;
    Report relatorio = Impresso::modelo<EBrNFeException>(FastFile, QStringLiteral("DANFE"));
    dados.anexar(relatorio);
    Document paginas;
    for (const TNFe *uma : Impresso::documentos<EBrNFeException>(nota, Ligacao.outro(), &TBrNFe::NotasFiscais,
                                                                 &NotaFiscal::NFe, "BrNFe")) {
        dados.carregar(*uma, *this);
        relatorio.prepare(paginas);
        paginas.title = uma->infNFe.ID + u"-nfe";
    }
    Impresso::margens(*this, paginas);
    return paginas;
}

} // namespace nfe
