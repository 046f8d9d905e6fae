// The 44 digits that name a fiscal document: state, month, issuer, model, series, number, kind of issue, a numeric code
// and a check digit.
#pragma once

#include <QDate>
#include <QString>

// Numeric code: 0 or -1 asks for a random one. It and the check digit can be read from the key.
QString ComporChaveAcesso(int cUF, const QString &CNPJCPF, int serie, QDate emissao, int numero, int tpEmis, int codigo,
                          int modelo);

int CodigoNumericoAleatorio(int numero);
bool CodigoNumericoPermitido(int codigo, int numero); // no well-known row of digits, nor the document's own number

// The check digit of 43 digits; -1 when they aren't 43 digits.
int DigitoChaveModulo11(const QString &digitos);

// Whatever separates the digits of the key doesn't matter.
bool ChaveAcessoValida(const QString &chave);
QString ModeloDaChave(const QString &chave);
int UFDaChave(const QString &chave);
QDate MesDaChave(const QString &chave); // its first day
int SerieDaChave(const QString &chave);
int NumeroDaChave(const QString &chave);
int CodigoNumericoDaChave(const QString &chave);
int TipoEmissaoDaChave(const QString &chave);
int DigitoDaChave(const QString &chave);
QString DocumentoEmitenteDaChave(const QString &chave); // a CNPJ or CPF
QString ChaveAcessoEmGrupos(const QString &chave);      // "3523 0211 ..."

// Proves that the software house's security code was known when the document was made, without telling the code.
QString HashCSRT(const QString &CSRT, const QString &chave);
