// One document of each kind that the model can hold, filled as far as the official schemas let it be.
#pragma once

#include "cte/modelo.h"

#include <ostream>
#include <vector>

struct Exemplo
{
    const char *nome;
    const char *esquema; // of the document
    const char *modal;   // of the group of its mode of transport, checked by itself
    const char *esquemaModal;
    cte::TCTe documento;

    friend void PrintTo(const Exemplo &exemplo, std::ostream *saida) { *saida << exemplo.nome; }
};

const std::vector<Exemplo> &exemplos();
const cte::TCTe &exemplo(const char *nome);
cte::TCTe simples(); // an everyday one, which breaks none of the authority's rules once it is dated today

// A valid access key of another document; each number gives another one.
QString chaveDeTeste(int numero, int modelo = 57);
