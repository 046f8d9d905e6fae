// Deletes nothing before the user has typed EXCLUIR.
#pragma once

#include "app/forms/TelaComum.h"

class TfrmConfirmarExcluir : public TfrmTelaComum
{
public:
    TfrmConfirmarExcluir();
    void BtGravarClick() override;

    CONTROLS(Label, lblMensagem, Label2)
    CONTROLS(Edit, edtExcluir)
};

// True when he did. An empty question asks for the selected record.
bool ConfirmaExclusao(const QString &pergunta = {});
