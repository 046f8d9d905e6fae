// Goods that arrive at the warehouse. A reception takes the number of the bill of lading that they will travel under,
// begins that bill and prints their labels.
#pragma once

#include "app/forms/ModeloCadastro.h"

class TfrmRecebemercadoria : public TFrModeloCadastro
{
public:
    TfrmRecebemercadoria();

    void AtualizaTela() override;
    bool BtGravarClick() override;
    bool BtExcluirClick() override;
    void btnImprimirClick();

    QUERIES(qrRota, qrEspecie, qrUsuario)
    CONTROLS(NumberEdit, edtCtrc, edtNF, edtVolumes, edtAgrupamento)
    CONTROLS(DateEdit, edtData)
    CONTROLS(TimeEdit, edtHora)
    CONTROLS(Edit, edtDestino)
    CONTROLS(LookupBox, edtUsuario, edtRota, edtEspecie)
    CONTROLS(CodeEdit, edtCodRota, edtCodEspecie)
    CONTROLS(Button, btnNovaRota, btnNovaEspecie, btnImprimir, btnImprimirDaLista)

protected:
    bool Confere() override;

private:
    void MontaPagina();
    void Prepara(DataSet &recebimento);
    void Numera(DataSet &recebimento);
    void GravaDadosCTRC();
    bool Grava();

    bool m_tinhaCtrc = false; // at the latest save
    qint64 m_reservado = 0;   // the number that it went past; 0: none
};
