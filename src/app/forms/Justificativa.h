// Asks why a document is cancelled.
#pragma once

#include "app/forms/TelaComum.h"

#include <optional>

class TfrmJustificativa : public TfrmTelaComum
{
public:
    TfrmJustificativa();
    void BtGravarClick() override;

    CONTROLS(Memo, mmJustificativa)
};

std::optional<QString> PedeJustificativa(); // nothing when the user thinks better of it
