// Whether a document number is well formed: the fiscal documents, the tax file and the windows all ask here.
// Points, bars and hyphens in a number don't matter; an empty number is never valid.
#pragma once

#include <QString>

namespace Validator {

bool cpf(const QString &number);
bool cnpj(const QString &number);
bool cpfOrCnpj(const QString &number); // more than 11 digits make a CNPJ

// By length and check digits; "ISENTO" passes in every state. Any leading digits do, since states open new ranges.
bool stateRegistration(const QString &number, QStringView uf);
bool postalCode(const QString &number, QStringView uf); // one of that state

bool gtin(const QString &number);       // a bar code of 8, 12, 13 or 14 digits
bool gtinPrefix(const QString &number); // whose prefix was given out for goods in trade

bool municipality(int code); // by its state and check digit; 9999999 is abroad

// The abbreviations and IBGE codes of the 27 states.
int stateCode(QStringView uf); // 0 for what is no state; letter case counts
QString stateUf(int code);     // empty for what is no state

// ---- Check digits by 11 -------------------------------------------------------------------------------------------

// The digits times weights that rise from 2 at the last digit to `highest`, and again from 2.
int weightedSum(QStringView digits, int highest = 9);
// 11 less the remainder by 11, and 0 for the two values that are no digit.
int elevenDigit(int sum);
bool endsInCheckDigits(QStringView digits, int highest, int count = 2);

} // namespace Validator
