// A question about a collection, answered by "Sim" or "Não".
#pragma once

#include "app/forms/TelaComum.h"

class TfrmResumoColeta : public TfrmTelaComum
{
public:
    explicit TfrmResumoColeta(qint64 numero); // the one just saved: whether to print it
    // The one that a customer has today, with what it fetches (PROC_CARGA_COLETA): whether to go on with another.
    explicit TfrmResumoColeta(DataSet &coleta);

    CONTROLS(DateEdit, edtData)
    CONTROLS(TimeEdit, edtHora)
    CONTROLS(Edit, edtSolicitante, edtDestinatario, edtPeso, edtTipoMercadoria, edtRota)
    CONTROLS(Label, lblNumColeta, lblPergunta)

private:
    void Pergunta(const QString &titulo, const QString &pergunta);
};
