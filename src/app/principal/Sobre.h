// What this program is and whom to ask; and which keys the settings give to the buttons of every window.
#pragma once

#include "app/forms/TelaComum.h"

class TfrmSobre : public TfrmTelaComum
{
public:
    TfrmSobre();

    CONTROLS(Label, lblNome, Compilacao, Memo1, lblPortal)
    CONTROLS(Button, FaleConosco)
};

class TfrmAjudaTeclasAtalho : public TfrmTelaComum
{
public:
    TfrmAjudaTeclasAtalho();

    QUERIES(qrTeclasAtalho)
};
