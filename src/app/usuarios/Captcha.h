// Five characters to type back before a step that nobody should take by reflex.
#pragma once

#include "app/forms/TelaComum.h"

class TfrmCaptcha : public TfrmTelaComum
{
public:
    TfrmCaptcha();
    void BtGravarClick() override;
    void GeraCodigo();

    CONTROLS(Label, lblTexto, lblCaptcha, lblOutroCodigo) // callers may explain in lblTexto
    CONTROLS(Edit, edtCapcha)
};
