// Asks why a document is cancelled.
#pragma once

#include "app/forms/TelaComum.h"

#include <optional>

class TfrmJustificativa : public TfrmTelaComum
{
public:
    TfrmJustificativa();
    void BtGravarClick() override;
    std::function<QString(const QString &texto)> recusa; // why it won't do; empty when it will

    CONTROLS(Memo, mmJustificativa)
};

// Nothing when the user thinks better of it. A text that is refused can be corrected on the spot.
std::optional<QString> PedeJustificativa(const std::function<QString(const QString &texto)> &recusa = {});
