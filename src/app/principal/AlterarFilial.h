// Chooses the working branch of this run.
#pragma once

#include "app/forms/TelaComum.h"

class TfrmAlterarFilial : public TfrmTelaComum
{
public:
    TfrmAlterarFilial();
    void BtGravarClick() override;
    void BtCancelarClick() override; // the branch from before stays

    CONTROLS(LookupBox, edtFilial)

private:
    const QVariant m_antes;
};
