#pragma once

#include <QDate>
#include <QString>

inline QDate PrimeiroDoMes(QDate dia) { return {dia.year(), dia.month(), 1}; }

// What a month owes the tax office, money and files, is due by this day of the next one.
constexpr int diaDoPrazo = 20;

// On that day all months before this one were done with.
inline QDate PrimeiroMesAberto(QDate dia) { return PrimeiroDoMes(dia.addDays(-diaDoPrazo)); }

// SQL: what was typed on the day `lancado`, for a month before those from `inicio` to `fim`, came too late for it, and
// these are the first to tell.
inline QString LancadoTarde(const QString &lancado, const QString &inicio, const QString &fim)
{
    return QString("%1 - %2 between %3 and %4").arg(lancado).arg(diaDoPrazo).arg(inicio, fim);
}
