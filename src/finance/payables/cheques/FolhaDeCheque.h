// One cheque as it is printed: on the bank's own form, or as a copy for the files.
#pragma once

#include "data/dataset.h"
#include "report/report.h"

struct Cheque
{
    Money valor;
    QDate data{};
    QString nominal{}, cidade{};
    bool cruzado = false, comCanhoto = true;
    QString numero{}, usadoPara{}, assinadoPor{};
};

// The amount in words on the form's two lines; asterisks fill them, so that nothing can be added.
std::pair<QString, QString> ExtensoDoCheque(Money valor);

// `modelo` stands on a row of CONFIG_ETIQUETA_ENVELOPE_CHEQUE, which gives the paper and every place on it: the model's
// margin plus the line's own offset, in millimetres from the edge. The copy does without one, too.
Report FolhaDoCheque(const Cheque &cheque, const DataSet &modelo);
Report CopiaDoCheque(const Cheque &cheque, const DataSet &modelo);
