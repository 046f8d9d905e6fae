// The register of invoices: makes them bill by bill, receives them, and keeps the calls to their customers.
#pragma once

#include "finance/invoices/cadastro/Atendimento.h"
#include "finance/invoices/cadastro/TelaDuplicata.h"

class TfrmCadDuplicata : public TelaDuplicata
{
public:
    TfrmCadDuplicata();

    QUERIES(qrAtendimento, qrTipoAtendimento, qrMovimentacao)
    CONTROLS(Button, btnImprimir, btnEnviarPorEmail, btnRecebimento, btnEstornar)
    CONTROLS(Button, btnRegistrarAtendimento, btnEditarAtendimento, btnEcluirAtendimento, btnDetalharMovimentacao)
    CONTROLS(LookupBox, edtTipoAtendimento)
    CONTROLS(Grid, grdAtendimentos, grdMovimentacao)
    CONTROLS(Label, lblTotalAtendimentos)
    Page tabAtendimentos{this}, tabMovimentacao{this};

    bool Registrou_atendimento = false; // during this visit of an invoice

    void AtualizaTela() override;
    void BtInserirClick() override;
    void BtEditarClick() override;
    bool BtExcluirClick() override;
    void BtAnteriorClick() override;
    void BtProximoClick() override;
    void btnVoltarClick() override;

    void btnRecebimentoClick();
    void btnEstornarClick();
    void RegistrarAtendimento(bool obrigatorio = false);

protected:
    bool PodeEditar() override { return !Cancelada(); }
    bool PodeExcluir() override;
    void AvisarAtendimentos() override;

private:
    void MontaLista();
    void MontaMovimentacao();
    void AjustaCamposAptosAlteracao();
    void Imprime(bool porEmail);
    bool AindaEsta();

    // ---- CadDuplicatasAtendimentos.cpp ----
    void MontaAtendimentos();
    void MostraAtendimentos();
    bool EscreveAtendimento(bool novo, bool obrigatorio);
    void ExcluiAtendimento();
};
