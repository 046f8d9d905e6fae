// One rule of a rate table with every option typed by hand.
//
//     TfrmRegraTabela dialog(tabela, rota);
//     if (dialog.exec() != QDialog::Accepted) return;
//     qrRegras.insert();
//     dialog.CopiaPara(qrRegras);
#pragma once

#include "app/forms/TelaComum.h"
#include "data/memorytable.h"

class TfrmRegraTabela : public TfrmTelaComum
{
public:
    // A new rule beside these; its band may not begin in one of theirs.
    explicit TfrmRegraTabela(MemoryTable &preparadas);
    TfrmRegraTabela(qint64 tabela, qint64 rota);    // a new rule of a stored route
    explicit TfrmRegraTabela(const DataSet &regra); // a rule to be changed

    void CopiaPara(DataSet &regra) const;
    void BtGravarClick() override;

    const bool Alterando;           // a rule is being changed
    MemoryTable *const LancadoRota; // the prepared rules that a new one joins
    QUERIES(qrItemCtrc, qrTipoMercadoria)
    MemoryTable regra; // what the fields show
    CONTROLS(Edit, edtDescricao, edtMascara)
    CONTROLS(RadioGroup, rdgBase, rdgRelacao)
    CONTROLS(CheckBox, rdbVariavel, cbxCalculoNoFinal, cbxFreteFinal, cbxSempreCobrar)
    CONTROLS(NumberEdit, edtDivisor, edtOrdemCalculo, edtOrdem)
    CONTROLS(MoneyEdit, edtInicio, edtFim, edtValor, edtMargemSeguranca)
    CONTROLS(LookupBox, edtItemCtrc, edtTipoMercadoria)
    CONTROLS(ComboBox, edtFlag)
    CONTROLS(Button, btnNovoItem)

protected:
    void FormShow() override;

private:
    TfrmRegraTabela(const DataSet *regra, MemoryTable *preparadas, qint64 tabela, qint64 rota);
    void MostraCampos();
    void PropoeInicio();
    bool Valida();
    bool FaixaLivre();

    MemoryTable m_daRota; // what a stored route has already
};
