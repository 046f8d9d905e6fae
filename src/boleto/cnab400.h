// The records of CNAB 400 that banks share.
#pragma once

#include "boleto/campos.h"

namespace Boleto::Cnab400 {

inline constexpr Registro cabecalho(400, {
    {1, 11, u"01REMESSA01"},
    {12, 15, u"COBRANCA"},
    {27, 20, numero<CodigoDoCedente>},
    {47, 30, texto<&C::Nome>},
    {77, 3, numero<&B::Numero>},
    {80, 15, texto<&B::Nome>},
    {95, 6, data<&R::Hoje>},
    {101, 10},
    {111, 7, numero<&R::Numero>},
    {118, 277},
    {395, 6, numero<&R::Sequencia>}});

// Without the number of the remittance.
inline constexpr Registro cabecalhoSimples = cabecalho.com({{111, 7}});

// A title. The banks differ mostly before position 109, where their own numbers are, and after 351.
inline constexpr Registro detalhe(400, {
    {1, 1, u"1"},
    {2, 2, numero<DefineTipoInscricao>},
    {4, 14, digitos<&C::CNPJCPF>},
    {18, 20},
    {38, 25, texto<&T::SeuNumero>},
    {63, 46},
    {109, 2, texto<CodigoDoMovimento>},
    {111, 10, texto<&T::NumeroDocumento>},
    {121, 6, data<&T::Vencimento>},
    {127, 13, valor<&T::ValorDocumento>},
    {140, 3, numero<&B::Numero>},
    {143, 5, zeros},
    {148, 2, texto<DefineEspecieDoc>},
    {150, 1, u"N"},
    {151, 6, data<&T::DataDocumento>},
    {157, 4, numero<Instrucoes>},
    {161, 13, valor<&T::ValorMoraJuros>},
    {174, 6, data<DescontoDesde2000>},
    {180, 13, valor<&T::ValorDesconto>},
    {193, 13, valor<&T::ValorIOF>},
    {206, 13, valor<&T::ValorAbatimento>},
    {219, 2, texto<DefineTipoSacado>},
    {221, 14, digitos<&S::CNPJCPF>},
    {235, 40, texto<&S::NomeSacado>},
    {275, 40, texto<RuaENumero>},
    {315, 12, texto<&S::Bairro>},
    {327, 8, digitos<&S::CEP>},
    {335, 15, texto<&S::Cidade>},
    {350, 2, texto<&S::UF>},
    {352, 43},
    {395, 6, numero<&R::Sequencia>}});

inline constexpr Registro trailer(400, {{1, 1, u"9"}, {2, 393}, {395, 6, numero<&R::Sequencia>}});

inline constexpr Registro trailerComTotal = trailer.com({
    {2, 6, numero<&R::Sequencia>}, {8, 13, valor<&R::Total>}, {21, 374, zeros}});

// More lines of a title's messages, and its later discounts.
inline constexpr Registro mensagens(400, {
    {1, 1, u"2"},
    {2, 80, texto<Mensagem<1>>}, {82, 80, texto<Mensagem<2>>}, {162, 80, texto<Mensagem<3>>},
    {242, 80, texto<Mensagem<4>>},
    {322, 6, data<&T::DataDesconto2>}, {328, 13, valor<&T::ValorDesconto2>},
    {341, 6, data<&T::DataDesconto3>}, {347, 13, valor<&T::ValorDesconto3>},
    {360, 7},
    {367, 3, numero<&T::Carteira>}, {370, 5, digitos<&C::Agencia>}, {375, 7, digitos<&C::Conta>},
    {382, 1, texto<&C::ContaDigito>},
    {383, 11, numero<DefineNossoNumeroRemessa>}, {394, 1, texto<DefineDigitoRemessa>},
    {395, 6, numero<&R::Sequencia>}});
inline int temMensagens(const T &titulo) { return titulo.Mensagem.size() > 1; }

// ---- Return files -------------------------------------------------------------------------------------------------

inline const Leitura arquivo = {
    {27, 20, aparado<&DadosRetorno::CodigoCedente>},
    {47, 30, aparado<&DadosRetorno::Nome>},
    {95, 6, para<&DadosRetorno::DataArquivo>},
    {109, 5, para<&DadosRetorno::NumeroArquivo>},
    {380, 6, para<&DadosRetorno::DataCreditoLanc>}};

inline const Leitura inscricao = {{2, 2, para<LeInscricao>}, {4, 14, para<LeDocumento>}}; // from the first title

inline const Leitura titulo = {
    {38, 25, para<&T::SeuNumero>},
    {109, 2, para<LeOcorrencia>},
    {111, 6, para<&T::DataOcorrencia>},
    {117, 10, para<&T::NumeroDocumento>},
    {147, 6, para<&T::setVencimento>},
    {153, 13, para<&T::setValorDocumento>},
    {176, 13, para<&T::ValorDespesaCobranca>},
    {189, 13, para<&T::ValorOutrasDespesas>},
    {215, 13, para<&T::ValorIOF>},
    {228, 13, para<&T::ValorAbatimento>},
    {241, 13, para<&T::ValorDesconto>},
    {254, 13, para<&T::ValorRecebido>},
    {267, 13, para<&T::ValorMoraJuros>},
    {280, 13, para<&T::ValorOutrosCreditos>}};

// Of the banks that tell fewer amounts.
inline const Leitura tituloSemOutros = titulo.sem({para<&T::ValorOutrasDespesas>, para<&T::ValorOutrosCreditos>});

// The reader of the banks that have none of their own: agency, account and number in the widths that the bank has.
void leAgenciaEConta(QStringView campo, const Destino &destino);
void leNumeroComum(T &titulo, QStringView campo);
void leNumeroDe11(T &titulo, QStringView campo); // for a shorter number that may come back at the end of eleven digits

inline const Leitura primeiroTitulo = inscricao.com({{26, 17, leAgenciaEConta}});

inline const Leitura tituloComum = titulo.com({
    {22, 3, para<&T::setCarteira>},
    {71, 12, para<leNumeroComum>},
    {166, 3, para<&TBrTituloLiquidacao::Banco>},
    {169, 4, para<&TBrTituloLiquidacao::Agencia>},
    {254, 13, para<LeValorPago>},
    {296, 6, para<&T::DataCredito>},
    {295, 34, para<LeMotivos400>}});
inline const Leitura tituloDe11 = tituloComum.sem({para<leNumeroComum>}).com({{71, 12, para<leNumeroDe11>}});

inline const LeiauteRetorno retorno{
    .arquivo = arquivo, .segundaLinha = primeiroTitulo, .confere = ConfereContaECodigo,
    .detalhes = {{u'1', tituloComum}}};

// ---- Banks that number by agreement -------------------------------------------------------------------------------
// One of up to six characters has records "1"; a longer one has records "7", where all stands a little further on.

QString convenio(const C &cedente);
bool convenioDe7(const C &cedente);
QString enderecoComVirgulas(const S &sacado);
const char16_t *tipoDoPagador(const S &sacado); // "01", "02" or "00"

// Of a title, what the two records have alike; the carteira's kind, the species and the instructions are the bank's.
inline constexpr Registro detalheComConvenio = detalhe.com({
    {18, 4, digitos<&C::Agencia>}, {22, 1, texto<&C::AgenciaDigito>},
    {23, 8, numero<ContaDe8>}, {31, 1, texto<&C::ContaDigito>},
    {107, 2, texto<&T::Carteira>},
    {147, 1},
    {150, 1, texto<DefineAceite>},
    {219, 2, texto<tipoDoPagador>},
    {235, 37, texto<&S::NomeSacado>}, {272, 3},
    {275, 40, texto<enderecoComVirgulas>},
    {352, 40, texto<Mensagem<0>>}});

inline constexpr Registro cabecalhoComConvenio = cabecalhoSimples.com({ // but for the agreement itself
    {27, 4, digitos<&C::Agencia>}, {31, 1, texto<&C::AgenciaDigito>},
    {32, 8, numero<ContaDe8>}, {40, 1, texto<&C::ContaDigito>},
    {41, 6, zeros},
    {101, 7, numero<&R::Numero>}});

inline constexpr Registro multa = trailer.com({
    {1, 3, u"599"}, {4, 1, escolha<TemMulta, u'2', u'9'>}, {5, 6, data<MultaComOsJuros>},
    {11, 12, valor<PercentualDaMulta>}});

void leConvenio(DadosRetorno &arquivo, QStringView numero); // at one of two places, by its length
void leLiquidacao(T &titulo, QStringView codigo);
void leLiquidacaoSemZero(T &titulo, QStringView codigo);
void leMotivoDoComando(T &titulo, QStringView codigo); // only occurrences 02 to 10 have one

inline const Leitura arquivoComConvenio = {
    {27, 4, aparado<&DadosRetorno::Agencia>},
    {31, 1, para<&DadosRetorno::AgenciaDigito>},
    {32, 8, aparado<&DadosRetorno::Conta>},
    {40, 1, para<&DadosRetorno::ContaDigito>},
    {47, 30, aparado<&DadosRetorno::Nome>},
    {95, 6, para<&DadosRetorno::DataArquivo>},
    {101, 7, para<&DadosRetorno::NumeroArquivo>},
    {150, 7, para<leConvenio>},
    {41, 6, para<leConvenio>}};

// All but the number and the reason.
inline const Leitura tituloComConvenio = titulo.com({
    {107, 2, para<&T::setCarteira>},
    {176, 6, para<&T::DataCredito>},
    {182, 7, para<&T::ValorDespesaCobranca>},
    {109, 2, para<leLiquidacao>}});
inline const Leitura tituloComConvenioDe7 = tituloComConvenio.com({{39, 25, para<&T::SeuNumero>}});

LeiauteRetorno retornoPorConvenio(const Leitura &tituloCurto, const Leitura &tituloDe7);

} // namespace Boleto::Cnab400
