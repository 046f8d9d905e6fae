// Shows what a period's bills of lading would be invoiced as, and then invoices them.
#pragma once

#include "app/forms/TelaComum.h"
#include "data/memorytable.h"
#include "finance/invoices/faturamento/Faturamento.h"
#include "ui/keyedit.h"

class TfrmPrevisaoFaturamento : public TfrmTelaComum
{
public:
    TfrmPrevisaoFaturamento();
    void BtGravarClick() override;
    void btnFaturarClick();

    QUERIES(qrGrupoFaturamento, qrCliente)
    MemoryTable cdsClientesSelecionados;
    CONTROLS(DateEdit, edtDataInicio, edtDatafim, edtVencimento)
    CONTROLS(RadioGroup, rdgMercadorias)
    CONTROLS(CheckBox, cbxManifestados, cbxClienteEmCadaFolha)
    CONTROLS(LookupBox, edtGrupoFaturamento, edtCliente)
    CONTROLS(DocumentEdit, edtCnpj)
    CONTROLS(Grid, grdClientes)
    CONTROLS(Button, btnAddCliente, btnDeleteCliente, btnFaturar, btnParar)
    CONTROLS(Label, lblMensagem)
    CONTROLS(ProgressBar, BarraProgresso)

private:
    void MontaClientes();
    void btnAddClienteClick();
    bool IncluiCliente(); // the chosen one; false when he is there already
    bool ConfereDatas();
    Duplicatas::Criterio CriterioNaTela() const;
    std::optional<Duplicatas::Previsao> PreparaDados(); // nothing: the user knows why
    std::optional<Duplicatas::Faturadas> Gera(const Duplicatas::Previsao &previsao);
    Duplicatas::Andamento Acompanha(LongRun &corrida);
    void Descansa(); // after a run

    bool m_prevista = false; // each run needs a forecast of its own
};
