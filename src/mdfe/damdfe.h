// The printed form of an MDF-e and the sheet of its events, drawn by report templates (templates/damdfe.xml,
// templates/evento_mdfe.xml). Beside the data sets of damdfe_dados.cpp a template can ask for CANCELADO, ENCERRADO,
// DENEGADO, PREVISAO, MUNDESCARGA and HOMOLOGACAO (of an event).
//
//     TBrMDFeDAMDFEFR impressor;
//     impressor.setBrMDFe(&mdfe);
//     mdfe.Manifestos.ImprimirPDF();            // impressor.ArquivoPDF() names it
#pragma once

#include "dfe/excecao.h"
#include "mdfe/damdfe_dados.h"

namespace mdfe {

class EBrMDFeDAMDFEFR : public EBrMDFeException
{
    using EBrMDFeException::EBrMDFeException;
};

class TBrMDFeDAMDFEFR : public TBrMDFeDAMDFeClass
{
public:
    // A template file (".fr3"), the text of a template, or the name of one that the program brings along.
    QString FastFile = QStringLiteral("damdfe");
    QString FastFileEvento = QStringLiteral("evento_mdfe");

    void ImprimirDAMDFe(const TMDFe *documento = nullptr) override;
    void ImprimirDAMDFePDF(const TMDFe *documento = nullptr) override; // of all: a file for each key, with all pages
    void ImprimirEVENTO() override;
    void ImprimirEVENTOPDF() override;

    Document PreparedReport(const TMDFe *documento = nullptr); // the pages, one document after the other
    Document PreparedReportEvento();

private:
    std::vector<const TMDFe *> documentos(const TMDFe *dado) const;
    Report modelo(const QString &arquivoOuTexto, const QString &nome);
    void acrescentar(Document &paginas, Report &relatorio, const TMDFe &documento);

    DadosDoDAMDFE m_dados;
    FilledTable m_eventos;
};

} // namespace mdfe
