// Deletes nothing before the user has typed EXCLUIR.
#pragma once

#include "app/forms/TelaComum.h"

class TfrmConfirmarExcluir : public TfrmTelaComum
{
public:
    TfrmConfirmarExcluir();
    void BtGravarClick() override;

    CONTROLS(Picture, imgAviso)
    CONTROLS(Label, lblMensagem, Label2)
    CONTROLS(Edit, edtExcluir)
};

// True when he did. Without a question it asks for the selected record.
bool ConfirmaExclusao(const QString &pergunta = {});

// A plain yes or no, for the current line of a list on a page, which it names. False when there is none.
bool ConfirmaRetirada(const DataSet &lista, const QString &qual);
