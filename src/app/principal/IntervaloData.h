// Asks for a period.
#pragma once

#include "app/forms/TelaComum.h"

#include <optional>

class TfrmIntervaloData : public TfrmTelaComum
{
public:
    TfrmIntervaloData();

    CONTROLS(DateEdit, edtDataInicio, edtDataFim)
};

struct Dias
{
    QDate inicio, fim;
};
// The periods of the report shortcuts: "hoje", "semana", "semana passada", "mês", "mês passado", "15 dias", "6 meses",
// "240 meses", "ano", "ano passado"; "pergunta" opens the dialog, and gives nothing when it is cancelled.
std::optional<Dias> PeriodoDe(const QString &nome);
