// The machine-readable part of a slip, the same for every bank: check digits, the due date, the line that is typed.
#pragma once

#include <QDate>
#include <QString>

namespace Boleto {

bool SoDigitos(QStringView texto); // so is an empty one

// What remains of the digits times 2 to `maior`, from the last one, by 11.
int Resto11(QStringView digitos, int maior = 9);
QString Digito11(QStringView digitos, int maior = 9); // 11 less that; 0 for the two values that are no digit
QString Digito11OuUm(QStringView digitos);             // the same, but 1 when nothing remains
QString Digito11OuP(QStringView digitos);              // by 2 to 7, and "P" when 1 remains

// The two digits of the state banks' keys: by 10, then by 11; the first is raised while the second would be no digit.
QString CalculaDigitosChaveASBACE(const QString &chave);
QString FormatarASBACE(const QString &chave); // in groups of four

// Four digits that count the days to 21 February 2025 and begin again at 1000 on the next; "0000" without a date.
QString CalcularFatorVencimento(QDate vencimento);
// The date that such digits mean, of all that have them the one nearest to `perto`; none for "0000".
QDate VencimentoDoFator(QStringView fator, QDate perto);

// The general digit of a bar code, of the other 43: never 0.
QChar CalcularDigitoCodigoBarras(QStringView digitos);

// The same title's, with another due date and amount.
QString ComVencimentoEValor(const QString &codigoBarras, QDate vencimento, qint64 centavos);

// Three groups with a digit of their own, the general digit, the due date and the amount.
QString MontarLinhaDigitavel(const QString &codigoBarras, QLatin1String entre = QLatin1String(" "));

} // namespace Boleto
