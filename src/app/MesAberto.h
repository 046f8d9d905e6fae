#pragma once

#include <QDate>
#include <QString>
#include <QVariantMap>

inline QDate PrimeiroDoMes(QDate dia) { return {dia.year(), dia.month(), 1}; }

// What a month owes the tax office, money and files, is due by this day of the next one.
constexpr int diaDoPrazo = 20;

// On that day all months before this one were done with.
inline QDate PrimeiroMesAberto(QDate dia) { return PrimeiroDoMes(dia.addDays(-diaDoPrazo)); }

// Much of a month is typed and corrected in these days of the next one. Hardly anybody makes its files before.
constexpr int primeirosDias = 5;

// Whether the month of that day may have gone to the accountant, or the tax office, by `hoje`.
inline bool PodeTerIdo(QDate dia, QDate hoje) { return dia < PrimeiroDoMes(hoje.addDays(-primeirosDias)); }

// What was typed for a month before those from :inicio to :fim, and maybe after that month's files or report were made,
// by the day of that: "21/01/2027: 77, 78". `linhas` is what follows "from", with a condition.
QString LancadosDepois(const QString &numero, const QString &lancado, const QString &linhas,
                       const QVariantMap &valores);
