// What went in and out of the accounts in a period: as one account's cash flow, as a list, or by the chart of accounts.
#pragma once

#include "app/forms/ModeloRelatorio.h"
#include "app/forms/Selecao.h"

class TfrmRelatMovimentoConta : public TfrmModeloRelatorio
{
public:
    enum Relatorio { FluxoDeCaixa, Lista, Demonstrativo }; // as rdgRelatorio has them

    TfrmRelatMovimentoConta();

    QUERIES(qrConta, qrFilial)
    MemoryTable cdsRelatPlanoConta;
    CONTROLS(DateEdit, edtDataInicio, edtDataFim)
    CONTROLS(LookupBox, edtConta)
    CONTROLS(RadioGroup, rdgTipo, rdgRelatorio)
    CONTROLS(CheckBox, chkMostrarSaldo)
    CONTROLS(Selecao, selFiliais)

protected:
    bool Confere() override;
    Listagem Escolhida() override;

private:
    Listagem MontaFluxoCaixa();
};
