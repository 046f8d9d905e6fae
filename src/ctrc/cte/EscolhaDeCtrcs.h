// The fields by which a dialog chooses many bills: a range of numbers, a period of issue, a typed list.
#pragma once

#include "app/forms/Filtros.h"

#include <optional>

struct EscolhaDeCtrcs
{
    NumberEdit &inicio, &fim;
    DateEdit &dataInicio, &dataFim;
    Memo &lista;

    void poeEm(class Page &pagina) const;
    // What is filled in, all of it together. Nothing, after a message, for half a range or a list of something else.
    std::optional<Condicao> condicao() const;
};
