// What was mailed, and what could not be.
#pragma once

#include "app/forms/TelaComum.h"

class TfrmEmailEnviado : public TfrmTelaComum
{
public:
    TfrmEmailEnviado();

    Query qrEmails{Dados->IB_ConexaoAuxiliar, this};
    CONTROLS(Grid, grdEmails)
    CONTROLS(Memo, mmoErro, mmoCorpo)

    void Abre(); // the message as it was sent, in this computer's mail program

private:
    void MostraAtual();
};
