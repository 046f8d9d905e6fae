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
    std::vector<const TCTe *> documentos(documento ? 1 : 0, documento);
    if (!documento) {
        if (!BrCTE()) throw EBrCTeDACTEFR(QStringLiteral("Propriedade BrCTe não assinalada."));
        for (const auto &conhecimento : BrCTE()->Conhecimentos) documentos.push_back(&conhecimento->CTe);
    }

    Document paginas;
    m_dados.anexar(relatorio);
    for (const TCTe *cte : documentos) {
        m_dados.carregar(*cte, *this);
        relatorio.hide(QStringLiteral("DadosCorrecao"));
        relatorio.show(QStringLiteral("ChildRodoviarioLotacao"),
                       m_dados["ModalRodoviario"].string(QStringLiteral("LOTACAO")) != u"Não");
        relatorio.beforePrint = [cte](PrintedItem &item) {
            if (item.name == u"ImgQrCode") item.value = cte->infCTeSupl.qrCodCTe.trimmed();
        };
        relatorio.prepare(paginas);
        m_chave = SoNumeros(cte->infCTe.Id);
    }
    paginas.title = m_chave + u"-cte";
    Impresso::margens(*this, paginas);
    return paginas;
}

} // namespace cte
