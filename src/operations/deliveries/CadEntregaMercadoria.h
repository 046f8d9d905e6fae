// The delivery confirmation: these bills have reached their recipients, and how.
#pragma once

#include "operations/deliveries/ItensEntregues.h"
#include "operations/deliveries/MotoristaEVeiculo.h"

class TfrmCadEntregaMercadoria : public TfrmModeloCarga
{
public:
    TfrmCadEntregaMercadoria();

    void btnVoltarClick() override;
    void AtualizaTela() override;
    void btnAddClick();
    void BitBtn2Click(); // removes the selected bill

    QUERIES(qrItensEntrega, qrFilial)
    CONTROLS(RadioGroup, rdgVisualizar, rdgFormaEntrega)
    CONTROLS(Edit, edtCodigo, edtUsuario, edtDataCadastro)
    CONTROLS(NumberEdit, edtCodCtrc)
    CONTROLS(DateEdit, edtDataEntrega)

    CONTROLS(Pages, pgForma)
    MotoristaEVeiculo Condutor{*this};
    CONTROLS(Page, Galpao, OutraForma)
    CONTROLS(Edit, edtNome, edtPlacaGalpao, edtRg, edtCpf, edtTelefone, edtCidade)
    CONTROLS(Memo, mmOutraForma, mmObs)

    CONTROLS(LookupBox, edtFilial)
    CONTROLS(Button, btnAdd, BitBtn2)
    CONTROLS(Grid, IB_Grid1)

protected:
    bool Confere() override;
    bool PodeExcluir() override;

private:
    void MontaLista();
    void FiltraLista();
    void MontaFormas();
    void MontaPagina();
    bool Forma(char16_t letra) const { return TbPrincipal.string("FORMA_ENTREGA") == QChar(letra); }
    void MostraForma();
    void PreencheFormaEntrega(DataSet &linha);
    void SugereVeiculo();
    void AtualizaItens();
    bool AceitaCtrc();

    ItensEntregues m_itens{*this, qrPesquisaCTRC};
};
