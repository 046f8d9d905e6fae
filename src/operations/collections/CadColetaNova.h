// A collection: the order to fetch goods at a customer's, with their recipients and notas.
#pragma once

#include "operations/collections/Coleta.h"

class TfrmCadColetaNova : public TfrmColeta
{
public:
    TfrmCadColetaNova();

    void AtualizaTela() override;
    void btnDestinatariosIncluirClick();
    void btnDestinatariosExcluirClick();
    void imgGoolgleMapsTransporteClick();

    QUERIES(qrUF, qryColetaDestinos, qrTotalColetaDestinos)
    CONTROLS(LookupBox, edtUF)
    CONTROLS(Edit, edtIbge, edtTotalDestinos, edtTotalNotas, edtTotalPeso, edtTotalVolumes)
    CONTROLS(Pages, pgcColeta)
    Page tabDestinatarios{this, "tabDestinatarios"}, tabObservacao{this, "tabObservacao"};
    CONTROLS(Grid, grdDestinos)
    CONTROLS(Button, btnCidade, imgGoolgleMapsTransporte, btnDestinatariosIncluir, btnDestinatariosExcluir)

protected:
    bool CamposPreenchidos() override;

private:
    void MontaDestinos();
    void MostraDestinos();
    bool VerificaCamposObrigatorios();
};
