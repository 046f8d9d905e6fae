// "Vale desde": registers whose values of before stay with their months.
#pragma once

#include "data/dataset.h"
#include "ui/edits.h"

// Asks whether what was changed begins this month or corrects an error of before. Of a day that was typed it only asks
// when that is long ago. `coisas`: "valores" or "dados". False: the user would rather not save yet.
bool OfereceInicio(DateEdit &valeDesde, const DataSet &registro, const QString &coisas);
