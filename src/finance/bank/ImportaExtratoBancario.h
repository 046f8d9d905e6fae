// Imports bank statements, and lists, exports and deletes their lines. Those that wait in the folder EXTRATOS are
// offered when it is created. A statement doesn't name its account: it is the one chosen here, else the user is asked
// for each file.
#pragma once

#include "app/forms/ModeloRelatorio.h"
#include "data/memorytable.h"
#include "ui/longrun.h"

class TfrmImportaExtratoBancario : public TfrmModeloRelatorio
{
public:
    TfrmImportaExtratoBancario();

    void BtGravarClick() override; // imports the file of edtCaminho; without one, prints
    void btnExcluirClick();
    void btnExcelClick();
    void AtualizaHistoricos();
    bool ImportaExtrato(const QString &arquivo); // false: nothing of it is stored, it stays, and the user knows

    QUERIES(qryContaBancaria, qrHistoricoUnico, qrPorHistorico, qrPorTipo, qrPorData)
    MemoryTable cdsHistoricos;
    CONTROLS(Edit, edtCaminho)
    CONTROLS(LookupBox, edtConta)
    CONTROLS(DateEdit, edtDataInicio, edtDataFim)
    CONTROLS(MoneyEdit, edtValorInicio, edtValorFim)
    CONTROLS(RadioGroup, rdgTipo)
    CONTROLS(Grid, grdHistoricos)
    CONTROLS(ProgressBar, prgImportacao)
    CONTROLS(Button, btnLocalizarExtrato, btnFiltros, btnExcluir, btnExcel)

protected:
    Listagem Escolhida() override;

private:
    void MontaPagina();
    void montaSql(Filtros &destino); // all but the descriptions
    void ImportaPendentes();
    QString ContaDoExtrato(const QString &arquivo); // empty: the user gave up
};
