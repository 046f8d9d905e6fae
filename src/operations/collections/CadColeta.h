// The older collection window, which keeps one recipient and the cargo in the collection itself. The customer's page
// opens it:
//
//     NovoRegistro("TfrmCadColeta", [&](TFrModeloCadastro &tela) {
//         tela.setProperty("Consulta", true);
//         tela.TbPrincipal.set("COD_CLIENTE", cliente);
//     });
#pragma once

#include "operations/collections/Coleta.h"

class TfrmCadColeta : public TfrmColeta
{
public:
    TfrmCadColeta();

    bool Consulta() const { return property("Consulta").toBool(); } // opened for a customer who is known already
    void BtCancelarClick() override;
    void AtualizaTela() override;

    QUERIES(qrRota, qrTipoMercadoria)
    CONTROLS(Edit, edtUF, edtDestinatario, edtNotaFiscal)
    CONTROLS(MoneyEdit, edtPeso, edtVolumes)
    CONTROLS(DateEdit, edtDataNotaFiscal)
    CONTROLS(CheckBox, cbxPronto)
    CONTROLS(CodeEdit, edtCodRota, edtCodTipomercadoria)
    CONTROLS(LookupBox, edtRota, edtTipoMercadoria)
    CONTROLS(Button, btnNovaRota, btnNovoTipoMercadoria)

protected:
    void FormShow() override;
    bool SemMovimentacao() override;
    void ConfereEscolhido() override;
    bool CamposPreenchidos() override;

private:
    void MontaCarga();
    bool VerificaCamposObrigatorios();
};
