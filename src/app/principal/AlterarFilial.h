// Chooses the working branch of this run. One that was made inactive meanwhile stays until another is chosen: there
// always is one.
#pragma once

#include "app/forms/TelaComum.h"

class TfrmAlterarFilial : public TfrmTelaComum
{
public:
    TfrmAlterarFilial();
    void BtGravarClick() override;

    QUERIES(qrFilial)
    CONTROLS(LookupBox, edtFilial)
};
