// The out-for-delivery control: which bills leave with one driver on one day. It changes nothing in the bills.
#pragma once

#include "operations/ModeloCarga.h"
#include "operations/deliveries/MotoristaEVeiculo.h"

#include <QMenu>

class TfrmCadSaidaEntrega : public TfrmModeloCarga
{
public:
    TfrmCadSaidaEntrega();

    void AtualizaTela() override;
    void BitBtn5Click(); // adds the typed bill
    void BitBtn6Click(); // removes the selected one
    void Imprime(bool paraMotorista);

    QUERIES(qrItensEntrega, qrVerificaCTRC, qrFilial, qrRelatorio)
    CONTROLS(Edit, edtCodigo, edtDataCadastro, edtUsuario)
    CONTROLS(NumberEdit, edtCodCTRC)
    CONTROLS(DateEdit, edtDataSaida)
    MotoristaEVeiculo Condutor{*this};
    CONTROLS(Memo, mmObs)
    CONTROLS(LookupBox, edtFilial)
    CONTROLS(Button, BitBtn5, BitBtn6, btnImprimir)
    CONTROLS(Grid, grdCTRC)
    CONTROLS(Label, lblTotal)
    QMenu popRelatorio{this};

protected:
    bool Confere() override;
    bool PodeExcluir() override;

private:
    void MontaConsultas();
    void MontaPagina();
    void PreencheNovo(DataSet &linha);
    QVariantMap Chave() const;
    void AtualizaItens();
    bool EstaAqui() const;
    bool AceitaCtrc();
    void GravaItem();
};
