// The routines that every window knows: documents, check digits, masks, dates and amounts as text.
// Pure functions of their arguments. Positions count from 1 in the comments, as on the forms they serve.
#pragma once

#include "base/money.h"

#include <QDate>
#include <QStringList>

// ---- Documents, telephones, postal codes -------------------------------------------------------------------------

QString SoNumeros(QStringView texto);
bool TemLetras(QStringView texto); // so the digits alone would be another number

bool ValidaCpf(const QString &texto, QString &mensagem);
bool ValidaCnpj(const QString &digitos, QString &mensagem); // takes 14 digits, like the next takes 12
bool ValidaCei(const QString &digitos, QString &mensagem);
// By the number of digits: 'J' CNPJ, 'F' CPF, 'C' CEI. Any other count leaves `tipo` as it is.
bool ValidaDocumento(const QString &texto, QChar &tipo, QString &mensagem);

QString FormataCpfCnpj(const QString &texto);
QString FormataDocumento(const QString &digitos, QChar tipo);
QString MascaraCpfCnpj(const QString &texto);
QString AplicaMascaraCpfCnpj(const QString &texto);

QString FormataTelefone(const QString &texto);
bool TelefoneValido(const QString &texto);
QString FormataCep(const QString &texto);
bool CepValido(const QString &texto);
bool ValidaPlaca(const QString &placa); // every plate passes: old, Mercosul and foreign ones

// ---- Check digits and the due-date factor -------------------------------------------------------------------------

QString Modulo10(const QString &digitos);
// The weights run from 2 to `base`. `resto`: the remainder itself instead of the digit.
QString Modulo11(const QString &digitos, int base = 9, bool resto = false);
QString FatorVencimento(QDate data); // days since 7 October 1997; does not restart

// ---- Money, dates and numbers as text -----------------------------------------------------------------------------

QString FormataValor(const QString &texto);
QString ValorParaSQL(Money valor);
QString DataSQL(QDate data);
QString DataInvertidaParaDataBr(const QString &aaaammdd);
QString DiaDaSemana(const QString &data); // throws std::invalid_argument for what is no date
QString FormataNumeroCtrc(const QString &digitos);
QString FormataCfop(const QString &digitos);
QString TiraZerosEsquerda(const QString &texto);
QString ValorPorExtenso(Money valor); // says so and gives an empty text outside 0 to 999.999.999,99

// dd/mm/yyyy; an absent date is an empty text, and the other way round.
QString DataParaTexto(QDate data);
QDate TextoParaData(const QString &texto);
inline QDate PrimeiroDoMes(QDate dia) { return {dia.year(), dia.month(), 1}; }

// ---- Text ---------------------------------------------------------------------------------------------------------

QString TrocaCaractere(const QString &texto, QChar caractere, const QString &por);
QString TiraCaractere(const QString &texto, QChar caractere);
QString TiraAcentos(const QString &texto);
// A field of fixed width for export files, in plain capitals. Too long a text keeps its first characters with
// `esquerda`, its last ones without.
QString AjustaTexto(const QString &texto, int largura, bool esquerda, QChar preenche = u' ');
QString JuntaTextos(QStringList partes, const QString &entre); // those that say something
QString NomeProprio(const QString &texto);
QString TextoEntre(const QString &texto, const QString &inicio, const QString &fim);
QString MD5Texto(const QString &texto);

// ---- Keys of the shortcut settings (virtual key codes) ------------------------------------------------------------

QString NomeTecla(int codigo);
int CodigoTecla(const QString &nome);

// ---- Access keys of electronic documents --------------------------------------------------------------------------

struct ChaveAcesso
{
    QString uf, anoMes, cnpj, modelo, serie, numero, tipoEmissao, codigoNumerico;
};
ChaveAcesso DesmembraChaveAcesso(const QString &chave);
QString AnoDaChaveAcesso(const QString &chave, QDate data);
