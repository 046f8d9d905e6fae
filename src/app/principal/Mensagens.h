// Short messages from one user to everybody who is logged in.
#pragma once

#include "app/forms/TelaComum.h"

class TfrmEnviarMensagem : public TfrmTelaComum
{
public:
    TfrmEnviarMensagem();
    void BtGravarClick() override;

    CONTROLS(Label, lblExplicacao)
    CONTROLS(Memo, mmoMensagem)
};

// Shown beside the work that it comes into, which neither waits for it nor closes it by a key that was meant for a
// field.
class TfrmMensagemNaRede : public TfrmTelaComum
{
public:
    TfrmMensagemNaRede();

    CONTROLS(Label, lblRemetente)
    CONTROLS(Memo, mmoMensagem)
};
