// Cancels one bill of the working branch, for good: at the tax authority first, where the branch issues CT-es.
#pragma once

#include "app/forms/TelaComum.h"

class TDMCTE;

class TfrmCTRC_Cancelamento : public TfrmTelaComum
{
public:
    TfrmCTRC_Cancelamento();
    void BtGravarClick() override;
    void AtualizaTela();

    QUERIES(qrCtrc, qrNotasCtrc, qrComposicaoCTRC)
    CONTROLS(Edit, edtCodigo, edtEmissao, edtCadastro, edtRota, edtEspecieMercadoria)
    CONTROLS(Edit, edtCnpjOrigem, edtClienteOrigem, edtCnpjDestino, edtClienteDestino, edtNumNota)
    CONTROLS(MoneyEdit, edtValorNotas, edtPeso, edtVolumes, edtTotal)
    CONTROLS(Grid, grdNotas, grdComposicao)
    CONTROLS(Label, lblCancelado, lblFaturado)
    CONTROLS(Button, btnpesquisaCtrc, btnTiraCancelado)

protected:
    void FormShow() override { Procura(); }

private:
    void MontaPagina();
    void Procura();
    bool PodeCancelar();
    bool CancelaNaSefaz(TDMCTE &DMCTE, const QString &motivo);
};
