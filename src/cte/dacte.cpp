#include "cte/dacte.h"

#include "base/rotinas.h"
#include "dfe/impresso.h"

namespace cte {

void TBrCTeDACTEFR::ImprimirDACTe(const TCTe *documento) { Impresso::apresentar(*this, PrepararRelatorio(documento)); }

void TBrCTeDACTEFR::ImprimirDACTePDF(const TCTe *documento)
{
    Document paginas = PrepararRelatorio(documento);
    if (paginas.isEmpty()) return;
    m_arquivo = Impresso::gravarPdf(*this, paginas, m_chave + u"-cte.pdf",
                                    QStringLiteral("Conhecimento de Transporte Eletrônico"));
}

Document TBrCTeDACTEFR::PrepararRelatorio(const TCTe *documento)
{
    Report relatorio = Impresso::modelo<EBrCTeDACTEFR>(FastFile, QStringLiteral("DACTE"));
    Document paginas;
    m_dados.anexar(relatorio);
    for (const TCTe *cte :
         Impresso::documentos<EBrCTeDACTEFR>(documento, BrCTE(), &TBrCTe::Conhecimentos, &Conhecimento::CTe, "BrCTe")) {
        m_dados.carregar(*cte, *this);
        relatorio.hide(QStringLiteral("DadosCorrecao"));
        relatorio.show(QStringLiteral("ChildRodoviarioLotacao"),
                       m_dados["ModalRodoviario"].string(QStringLiteral("LOTACAO")) != u"Não");
        Impresso::acrescentar(paginas, relatorio, cte->infCTeSupl.qrCodCTe);
        m_chave = SoNumeros(cte->infCTe.Id);
    }
    paginas.title = m_chave + u"-cte";
    Impresso::margens(*this, paginas);
    return paginas;
}

} // namespace cte
