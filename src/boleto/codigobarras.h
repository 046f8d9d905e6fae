// The machine-readable part of a slip, the same for every bank: check digits, the due date, the line that is typed.
#pragma once

#include <QDate>
#include <QString>

namespace Boleto {

// What remains of the digits times 2 to `maior`, from the last one, by 11.
int Resto11(QStringView digitos, int maior = 9);
QString Digito11(QStringView digitos, int maior = 9); // 11 less that; 0 for the two values that are no digit

// Four digits that count the days to 21 February 2025 and begin again at 1000 on the next; "0000" without a date.
QString CalcularFatorVencimento(QDate vencimento);

// The general digit of a bar code, of the other 43: never 0.
QChar CalcularDigitoCodigoBarras(QStringView digitos);

// Three groups with a digit of their own, the general digit, the due date and the amount.
QString MontarLinhaDigitavel(const QString &codigoBarras, QLatin1String entre = QLatin1String(" "));

} // namespace Boleto
