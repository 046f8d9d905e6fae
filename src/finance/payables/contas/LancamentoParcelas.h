// Prepares a series of instalments, which the user sees and may correct one by one. It stores nothing itself.
#pragma once

#include "app/forms/TelaComum.h"
#include "data/memorytable.h"
#include "finance/payables/contas/ContaPagar.h"

class TfrmAlteracaoParcela : public TfrmTelaComum
{
public:
    TfrmAlteracaoParcela();
    void BtGravarClick() override;

    CONTROLS(Edit, edtCodBarra)
    CONTROLS(DateEdit, edtVencimento)
    CONTROLS(MoneyEdit, edtValor)
};

class TfrmLancamentoParcelas : public TfrmTelaComum
{
public:
    TfrmLancamentoParcelas();

    QList<Parcela> Parcelas();                    // by due date
    std::optional<qint64> PrimeiroNumero() const; // none: their descriptions are not numbered

    void btnVisualizarClick();
    void btnLimparClick();
    void DBGrid1DblClick();
    void BtGravarClick() override;

    MemoryTable cdsParcelas;
    CONTROLS(NumberEdit, edtNumParcelas, edtNumMeses, edtNumDias, edtNumero_Descricao_Parcela)
    CONTROLS(MoneyEdit, edtValor)
    CONTROLS(DateEdit, edtDataInicio)
    CONTROLS(CheckBox, chkDividorValor, chkIncluir_descricao_Parcela)
    CONTROLS(RadioButton, rdbMensal, rdbDiario, rdbSemestral, rdbBimestral, rdbAnual, rdbSemanal, rdbMeses, rdbDias)
    CONTROLS(Label, lblMeses, lblDias, lblTotal)
    CONTROLS(Button, btnVisualizar, btnLimpar)
    CONTROLS(Grid, DBGrid1)

private:
    Page &Variacoes();
    bool Confere();
    Intervalo IntervaloEscolhido() const;
    void MostraTotal();
};
