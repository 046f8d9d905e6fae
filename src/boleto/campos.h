// What the banks have in common: how a title is put into their fields and taken out of them. A bank that does one of
// these otherwise names a function of its own in its table.
#pragma once

#include "boleto/BrBoleto.h"
#include "boleto/codigobarras.h"
#include "boleto/codigos.h"
#include "boleto/leiaute.h"
#include "boleto/remessa.h"

namespace Boleto {

// ---- The payee ----------------------------------------------------------------------------------------------------

const char16_t *DefineTipoInscricao(const C &cedente); // "1" a person, "2" a company
// An account digit of two characters is the account's own and the one over agency and account.
QString DefineDigitoAgenciaConta(const C &cedente);
QString ContaDe8(const C &cedente); // its last eight digits
const char16_t *DefineResponsavelEmissao(const C &cedente);
const char16_t *DefineTipoDocumento(const C &cedente);
const char16_t *DefineEmissaoEDistribuicao(const C &cedente); // who prints the slip, and who sends it
const char16_t *DefineAmbiente(const Origem &origem);         // a test or not
const char16_t *DefineDistribuicao(const C &cedente);
bool ClienteEmite(const C &cedente);
QString NomeSimples(const C &cedente); // plain capitals
QString ContaSemZeros(const C &cedente);
QString ParaNomeDeArquivo(const QString &texto); // its letters, digits, "-" and "_"

// Where the bank can't do without them: these throw when nobody gave one.
QString CodigoDoCedente(const C &cedente);
QString CodigoDeTransmissao(const C &cedente);
QString NumeroDaOperacao(const C &cedente);
QString NumeroDaModalidade(const C &cedente);
QString NumeroDoConvenio(const C &cedente);
QString NumeroDaCarteira(const T &titulo);
QString ContaEDigito(const Origem &origem);

// ---- The title ----------------------------------------------------------------------------------------------------

QStringView CodigoDoMovimento(const T &titulo); // what the bank shall do, by the bank's table; "01" enters a new title
bool CarteiraEntre(const T &titulo, std::initializer_list<int> carteiras);
const char16_t *DefineAceite(const T &titulo);
const char16_t *DefineCaracTitulo(const T &titulo);
const char16_t *DefineCodigoNegativacao(const T &titulo);
const char16_t *DefineCarteiraEnvio(const T &titulo);
const char16_t *DefineAceiteSimNao(const T &titulo);
inline constexpr Par especies240[] = {
    {u"CH", u"01"},  {u"DM", u"02"},  {u"DMI", u"03"}, {u"DS", u"04"},  {u"DSI", u"05"}, {u"DR", u"06"},
    {u"LC", u"07"},  {u"NCC", u"08"}, {u"NCE", u"09"}, {u"NCI", u"10"}, {u"NCR", u"11"}, {u"NP", u"12"},
    {u"NPR", u"13"}, {u"TM", u"14"},  {u"TS", u"15"},  {u"NS", u"16"},  {u"RC", u"17"},  {u"FAT", u"18"},
    {u"ND", u"19"},  {u"AP", u"20"},  {u"ME", u"21"},  {u"PC", u"22"},  {u"NF", u"23"},  {u"DD", u"24"},
    {u"CPR", u"25"}};
QStringView DefineEspecieDoc(const T &titulo); // the common species codes of the layout
// By a table of the bank's. A species that is not there is written as it is, unless the table has a code for "".
template <const auto &tabela> static QStringView Especie(const T &titulo)
{
    return traduz(tabela, titulo.EspecieDoc, traduz(tabela, {}, QStringView(titulo.EspecieDoc).trimmed()));
}
const char16_t *TipoDeCobranca(const T &titulo, TBrCaracTitulo caracteristica); // "02VIN" and the like
int Entrada(const T &titulo); // whether it is a new one
QString Digito(const T &titulo);
QString NumeroEDigito(const T &titulo);
QString NumeroTracoDigito(const T &titulo); // as most slips print it
QDate DiaSeguinte(const T &titulo); // after the due date
const QString &SeuNumeroOuDocumento(const T &titulo);
int ParcelaOuUma(const T &titulo);
int SegundosDaHora(const R &remessa);

QString DefineCodigoMoraJuros(const T &titulo); // "1" a day, "2" a rate, "3" none, or the title's own
QString CodigoDosJurosPorDia(const T &titulo);  // the same, of the banks that take no rate unless told so
QDate DefineDataMoraJuros(const T &titulo);     // dates of what has no value are none
const char16_t *DefineCodigoDesconto(const T &titulo);
QDate DefineDataDesconto(const T &titulo);
void DataDescontoOuPorDia(Linha &linha, const Origem &origem); // "777777" for each day of early payment
QDate DefineDataDesconto2(const T &titulo);
QDate DefineDataDesconto3(const T &titulo);
const char16_t *DefineCodigoMulta(const T &titulo); // "1" an amount, "2" a percentage, "0" none
QDate DefineDataMulta(const T &titulo);             // the day after the due date, when no other is set
QDate MultaComOsJuros(const T &titulo);             // of the banks that begin both on one day
Money ValorDaMulta(const T &titulo);                // in money, also when it is a percentage
Money PercentualDaMulta(const T &titulo);           // an amount counts as its part of the title
Money MultaSobreOValor(const T &titulo);            // PercentualMulta per cent of it, whatever it is said to be
int TemMulta(const T &titulo);
bool TemJuros(const T &titulo); // at least a cent, for that is what the files hold
bool TemDesconto(const T &titulo);
QDate DescontoDesde2000(const T &titulo);           // an older date is none
const char16_t *CodigoDoDescontoPorData(const T &titulo); // "1" until a date, "3" for each day, "0" none

// Instruction and days, or the two instructions.
QString DefineCodigoProtesto(const T &titulo);
int DiasAte(QDate data, const T &titulo); // from the due date; 0 when it is not later
int DiasDoProtesto(const T &titulo);      // 0 when there is no date for it
int DiasDaBaixa(const T &titulo);
int DiasDaDevolucao(const T &titulo);     // of the banks that always return it some day: the 99th, unless told another
int DiasAteOProtesto(const T &titulo);    // calendar days, however they were given
QString DoisDigitos(const QString &codigo);
QString Instrucoes(const T &titulo);      // the title's two, as they are

// Digits and their check digit; zeros when the bank numbers the title.
QString DefineNossoNumeroRemessa(const T &titulo);
QString DefineDigitoRemessa(const T &titulo);
bool CarteiraNumeradaPeloBanco(const T &titulo); // 11, 31 and 51; also 12, 15 and 17 when it prints the slips

// The key of the state banks: these 23 digits and their two.
template <const Registro &digitos> static QString ChaveASBACE(const T &titulo)
{
    const QString chave = Monta(digitos, titulo);
    return chave + CalculaDigitosChaveASBACE(chave);
}

// For trailers that count and add up by kind.
template <bool (*qual)(const T &)> int Quantos(const Origem &origem)
{
    return int(std::count_if(origem.boleto.ListadeBoletos.begin(), origem.boleto.ListadeBoletos.end(), qual));
}
template <bool (*qual)(const T &)> Money Soma(const Origem &origem)
{
    Money soma;
    for (const T &titulo : origem.boleto.ListadeBoletos)
        if (qual(titulo)) soma += titulo.ValorDocumento();
    return soma;
}

// An invoice behind the title, for records that hold `porRegistro` of them; an empty one after the last.
template <auto dado, int qual = 0, int porRegistro = 1> auto Nota(const Origem &origem)
{
    const size_t i = origem.vez * porRegistro + qual;
    return (i < origem.titulo->ListaDadosNFe.size() ? origem.titulo->ListaDadosNFe[i] : TBrDadosNFe()).*dado;
}

// ---- The payer ----------------------------------------------------------------------------------------------------

const char16_t *DefineTipoSacado(const T &titulo);         // "01", "02" or "99"
const char16_t *DefineTipoSacadoAvalista(const T &titulo); // "1", "2", "9"; "0" for none
const char16_t *TipoPessoa(const S &sacado);               // "1", "2" or "9"
bool Empresa(const S &sacado);
const char16_t *TipoDoAvalistaComDocumento(const A &avalista); // "1", "2", "9"; "0" when he has no document
int TipoDoAvalistaOuZero(const A &avalista);                   // 1, 2, or 0 for every other kind
QString RuaENumero(const S &sacado);
QString RuaENumeroJuntos(const S &sacado);
QString RuaVirgulaNumero(const S &sacado);
QString Endereco(const S &sacado);                         // and the rest

template <int qual> QString Mensagem(const T &titulo) { return titulo.Mensagem.value(qual); }
inline int TemMensagem(const T &titulo) { return !titulo.Mensagem.isEmpty(); }

// ---- Return files -------------------------------------------------------------------------------------------------

// Whether the file is this payee's, by his document, or by agency and account as well.
void ConfereDocumento(const B &banco, const DadosRetorno &arquivo);
void ConfereTudo(const B &banco, const DadosRetorno &arquivo);
void ConfereDocumentoECodigo(const B &banco, const DadosRetorno &arquivo);
void ConfereContaECodigo(const B &banco, const DadosRetorno &arquivo);
void ConfereInscricao(const B &banco, const DadosRetorno &arquivo); // the document, in fewer words
// Throws the message unless the two are one number. What the file doesn't tell is not compared.
void ConfereNumero(const QString &lido, const QString &nosso, const QString &mensagem);

void LeInscricao(DadosRetorno &arquivo, QStringView codigo);
void LeDocumento(DadosRetorno &arquivo, QStringView numero); // after that
void LeOcorrencia(T &titulo, QStringView codigo);
void LeMotivo(T &titulo, QStringView codigo);         // also "00"
void LeMotivos(T &titulo, QStringView codigos);       // of two characters each; blanks and "00" are none
void LeTodosOsMotivos(T &titulo, QStringView codigos); // only blanks are none
void LeMotivos400(T &titulo, QStringView campo);      // positions 295 to 328
void LeMotivoProprio(T &titulo, QStringView campo);   // from a segment W, whose occurrence is another one
void LeRespostaAoProtesto(T &titulo, QStringView letra);
bool OcorrenciaEntre(const T &titulo, std::initializer_list<int> codigos);
void LePagador(T &titulo, QStringView campo); // his kind, then his document in 15 digits
void LeFormaDePagamento(T &titulo, QStringView codigo);
void LeValorPago(T &titulo, QStringView);     // of the banks that tell one amount: after it

// Throws for more than digits with blanks around them: without the stray character they would be another title's.
QString NumeroLido(QStringView campo);
// The number that the title was sent with is `parte` of the field; zeros before it don't count.
void LeNossoNumero(T &titulo, QStringView campo, QStringView parte);
template <int de = 0, int quantos = -1> void LeNumero(T &titulo, QStringView campo)
{
    LeNossoNumero(titulo, campo, campo.mid(de, quantos));
}

template <int proprio> void LeBancoOu(T &titulo, QStringView banco) // where it was paid
{
    titulo.Liquidacao.Banco = banco.toInt() ? banco.toInt() : proprio;
}

// The species of a code, by the table that leads from species to codes.
void LeEspeciePor(std::span<const Par> tabela, T &titulo, QStringView codigo, QStringView senao);

} // namespace Boleto
