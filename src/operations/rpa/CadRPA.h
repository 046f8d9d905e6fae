// The receipt of a payment to a self-employed driver. Its items are kept in memory and stored with it.
#pragma once

#include "app/forms/ModeloCadastro.h"
#include "app/forms/TelaComum.h"
#include "data/memorytable.h"

class TfrmCadRPA : public TFrModeloCadastro
{
public:
    TfrmCadRPA();
    void AtualizaTela() override;

    QUERIES(qrRpaItens, qrMotorista, qrVeiculo1, qrVeiculo2, qrProprietario)
    MemoryTable cdsItens;
    CONTROLS(NumberEdit, edtCodigo, edtDependentes)
    CONTROLS(Edit, edtDescricao, edtCnh, edtCpf, edtTipo1, edtCategoria1, edtTipo2, edtCategoria2)
    CONTROLS(Edit, edtProprietario, edtInssProprietario, edtCpfProprietario)
    CONTROLS(DateEdit, edtReferenciaInicio, edtReferenciaFim, edtDataNasc)
    CONTROLS(LookupBox, edtMotorista, edtPlaca1, edtPlaca2)
    CONTROLS(MoneyEdit, edtCapacidade1, edtCapacidade2)
    CONTROLS(MoneyEdit, edtValor, edtSesSenat, edtInss, edtBaseIrpf, edtIrpf, edtLiquido)
    CONTROLS(Memo, mmoObs)
    CONTROLS(Grid, grdItens)
    CONTROLS(Button, btnPesquisaMotorista, btnPesquisaVeiculo1, btnPesquisaVeiculo2, btnCalcular)
    CONTROLS(Button, btnInsereItemRpa, btnApagaItemRpa, btnImprimir)
    CONTROLS(Pages, pgcDetalhes)
    CONTROLS(Page, tabVeiculos, tabItens)

protected:
    bool Confere() override;

private:
    void PreparaItens();
    void MontaPagina();
    void SugereVeiculosMotorista();
    QVariant DonoDoVeiculo() const;
    void MostraProprietario();
    void CalculaImpostoRpa();
    void CalculaValorReceber();
    void EditaItem(bool novo);
    void ApagaItem();
    void AtualizaItensRpa();
    void GravaItens();
    void Imprime();

    using Servico = std::pair<Money, QVariant>; // the amount and the main vehicle
    Servico ServicoDoRecibo() const { return {edtValor.money(), edtPlaca1.value()}; }
    Servico m_calculado; // when it was stored or calculated last
};

// Edits the current item of a receipt.
class TfrmItemRPA : public TfrmTelaComum
{
public:
    explicit TfrmItemRPA(DataSet &item);
    void BtGravarClick() override;

    CONTROLS(Edit, edtDescricao, edtObs)
    CONTROLS(MoneyEdit, edtValor)
};
