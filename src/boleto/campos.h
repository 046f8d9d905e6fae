// What the banks have in common: how a title is put into their fields and taken out of them. A bank that does one of
// these otherwise names a function of its own in its table.
#pragma once

#include "boleto/BrBoleto.h"
#include "boleto/codigos.h"
#include "boleto/leiaute.h"
#include "boleto/remessa.h"

namespace Boleto {

// ---- The payee ----------------------------------------------------------------------------------------------------

const char16_t *DefineTipoInscricao(const C &cedente); // "1" a person, "2" a company
// An account digit of two characters is the account's own and the one over agency and account.
QString DefineDigitoConta(const C &cedente);
QString DefineDigitoAgenciaConta(const C &cedente);
QString ContaDe8(const C &cedente); // its last eight digits
const char16_t *DefineResponsavelEmissao(const C &cedente);
const char16_t *DefineTipoDocumento(const C &cedente);

// ---- The title ----------------------------------------------------------------------------------------------------

QStringView Movimento(const T &titulo); // what the bank shall do, by the bank's table; "01" enters a new title
bool CarteiraEntre(const T &titulo, std::initializer_list<int> carteiras);
const char16_t *DefineAceite(const T &titulo);
const char16_t *DefineCaracTitulo(const T &titulo);
const char16_t *DefineCodigoNegativacao(const T &titulo);
const char16_t *DefineCarteiraEnvio(const T &titulo);
QStringView DefineEspecieDoc(const T &titulo); // the common species codes of the layout
const QString &SeuNumeroOuDocumento(const T &titulo);
int ParcelaOuUma(const T &titulo);
int SegundosDaHora(const R &remessa);

QString DefineCodigoMoraJuros(const T &titulo); // "1" a day, "2" a rate, "3" none, or the title's own
QDate DefineDataMoraJuros(const T &titulo);     // dates of what has no value are none
const char16_t *DefineCodigoDesconto(const T &titulo);
QDate DefineDataDesconto(const T &titulo);
void DataDescontoOuPorDia(Linha &linha, const Origem &origem); // "777777" for each day of early payment
QDate DefineDataDesconto2(const T &titulo);
QDate DefineDataDesconto3(const T &titulo);
const char16_t *DefineCodigoMulta(const T &titulo); // "1" an amount, "2" a percentage, "0" none
QDate DefineDataMulta(const T &titulo);             // the day after the due date, when no other is set
Money ValorDaMulta(const T &titulo);                // in money, also when it is a percentage
int TemMulta(const T &titulo);

// Instruction and days, or the two instructions.
QString DefineCodigoProtesto(const T &titulo);
int DiasAte(QDate data, const T &titulo); // from the due date; 0 when it is not later
int DiasDoProtesto(const T &titulo);      // 0 when there is no date for it
int DiasDaBaixa(const T &titulo);

// Digits and their check digit; zeros when the bank numbers the title.
QString DefineNossoNumeroRemessa(const T &titulo);
QString DefineDigitoRemessa(const T &titulo);

// ---- The payer ----------------------------------------------------------------------------------------------------

const char16_t *DefineTipoSacado(const T &titulo);         // "01", "02" or "99"
const char16_t *DefineTipoSacadoAvalista(const T &titulo); // "1", "2", "9"; "0" for none
const char16_t *TipoPessoa(const S &sacado);               // "1", "2" or "9"
QString RuaENumero(const S &sacado);
QString Endereco(const S &sacado);                         // and the rest

template <int qual> QString Mensagem(const T &titulo) { return titulo.Mensagem.value(qual); }

// ---- Return files -------------------------------------------------------------------------------------------------

// Whether the file is this payee's, by his document, or by agency and account as well.
void ConfereDocumento(const B &banco, const DadosRetorno &arquivo);
void ConfereTudo(const B &banco, const DadosRetorno &arquivo);
void ConfereContaECodigo(const B &banco, const DadosRetorno &arquivo);

void LeInscricao(DadosRetorno &arquivo, QStringView codigo);
void LeDocumento(DadosRetorno &arquivo, QStringView numero); // after that
void LeOcorrencia(T &titulo, QStringView codigo);
void LeMotivo(T &titulo, QStringView codigo);       // also "00"
void LeMotivos(T &titulo, QStringView codigos);     // of two characters each; blanks and "00" are none
void LeMotivos400(T &titulo, QStringView campo);    // positions 295 to 328
void LeMotivoProprio(T &titulo, QStringView campo); // from a segment W, whose occurrence is another one
int NumeroDoMotivo(QStringView codigo);             // "A1" to "A9" are 101 to 109, "B1" is 201

} // namespace Boleto
