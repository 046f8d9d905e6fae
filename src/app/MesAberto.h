#pragma once

#include <QDate>

// What a month owes the tax office, money and files, is due by the 20th of the next one. On that day all months before
// this one were done with.
inline QDate PrimeiroMesAberto(QDate dia)
{
    const QDate mes = dia.addDays(-20);
    return {mes.year(), mes.month(), 1};
}
