// The correction letters of the working branch. Saving a bill writes them; here they are printed and transmitted.
#pragma once

#include "app/forms/ModeloCadastro.h"

class TfrmCadCartaCorrecao : public TFrModeloCadastro
{
public:
    TfrmCadCartaCorrecao();
    int Mostra(qint64 carta, qint64 filial); // opens modally, on that one letter

    void AtualizaTela() override;

    CONTROLS(Edit, edtData, edtHora, edtCodigo, edtProtocolo, edtCtrc, edtFilial)
    CONTROLS(Grid, grdItens)
    CONTROLS(Label, lblComoGerar)
    CONTROLS(Button, btnImprimir, btnTransmitir)
    QUERIES(qrItens)

protected:
    bool PodeEditar() override;
    bool PodeExcluir() override { return PodeEditar(); }

private:
    void Imprime();
    void Transmite();
};
