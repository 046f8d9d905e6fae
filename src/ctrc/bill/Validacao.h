// Whether a bill of lading may be saved as it stands.
#pragma once

#include "ctrc/bill/Conhecimento.h"

#include <optional>

struct ConhecimentoAValidar
{
    const Conhecimento &ctrc;
    const DataSet &cfop;
    const DataSet &nota;                  // the one by which a bill that was entered before is recognised
    bool outrosValoresInformados = false; // and not calculated since
    bool emissaoInformada = false;        // by the user, and not proposed
};

// The transport begins in another state than the branch's, which gets the tax.
bool ColhidoEmOutroEstado(const DataSet &linha);

// The first thing that is wrong. What is only doubtful is asked on the way.
std::optional<Objecao> ValidaConhecimento(const ConhecimentoAValidar &dados);
