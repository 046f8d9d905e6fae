// The printed form of a CT-e, drawn by a report template (templates/dacte.xml).
//
//     TBrCTeDACTEFR impressor;
//     impressor.setBrCTE(&cte);
//     impressor.setPathPDF("cte\\Transmitidos\\2023\\");
//     cte.Conhecimentos.ImprimirPDF();          // impressor.ArquivoPDF() names it
#pragma once

#include "cte/componente.h"
#include "cte/dacte_dados.h"

namespace cte {

class EBrCTeDACTEFR : public EBrCTeException
{
    using EBrCTeException::EBrCTeException;
};

class TBrCTeDACTEFR : public TBrCTeDACTEClass
{
public:
    // A template file (".fr3"), the text of a template, or the name of one that the program brings along.
    QString FastFile = QStringLiteral("dacte");

    void ImprimirDACTe(const TCTe *documento = nullptr) override;
    void ImprimirDACTePDF(const TCTe *documento = nullptr) override;
    Document PrepararRelatorio(const TCTe *documento = nullptr); // the pages, one document after the other

private:
    DadosDoDACTE m_dados;
    QString m_chave; // of the last document
};

} // namespace cte
