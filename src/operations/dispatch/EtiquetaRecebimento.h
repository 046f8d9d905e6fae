// The labels on the volumes of a reception.
#pragma once

#include "report/document.h"

struct EtiquetaRecebimento
{
    Document etiqueta;
    int copias = 0;       // one for each volume, or for each group of them
    QString impressora{}; // the one of the parameters, or the system's own; empty: there is none

    static EtiquetaRecebimento De(qint64 recebimento, qint64 filial);
    void imprime() const; // after a question, without a preview
};
