// The lists of the settings in which one ticks what others may change, or what branches share.
#pragma once

#include "admin/Configuracao.h"

// Such a list is read when it comes into sight. A ticked row is taken out.
inline void tick(TfrmConfiguracao &form, const char *list, const char *key)
{
    form.show();
    Grid &grid = Programa::parte<Grid>(form, list);
    grid.focus();
    DataSet &rows = *grid.model().dataset();
    if (!rows.locate("CHAVE", key)) throw std::runtime_error(std::string("nothing to tick: ") + key);
    rows.edit();
    rows.setFlag("MARCADO", !rows.flag("MARCADO"));
    rows.post();
}
