// The labels on the volumes of a reception.
#pragma once

#include "report/document.h"

struct EtiquetaRecebimento
{
    Document etiqueta;
    int copias = 0; // one for each volume, or for each group of them

    static EtiquetaRecebimento De(qint64 recebimento, qint64 filial);
    void imprime() const; // straight on the printer of the parameters
};
