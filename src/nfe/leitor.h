// Reads an NF-e into its model: layout 4.00, and what earlier and later ones have in common with it.
#pragma once

#include "dfe/leitor.h"
#include "nfe/modelo.h"

namespace nfe {

class TNFeR
{
public:
    explicit TNFeR(TNFe &nota) : NFe(nota) {}

    TLeitor Leitor; // Arquivo takes the text, with or without its protocol
    TNFe &NFe;

    void LerXml(); // throws for what is no NF-e, and then the model is as it was
};

} // namespace nfe
