// The records of CNAB 240 that banks share: the file and its one batch, the segments of a title, and what comes back.
// The banks differ mostly between positions 18 and 62 of segment P, where their own numbers are.
#pragma once

#include "boleto/campos.h"

namespace Boleto::Cnab240 {

// ---- File and batch -----------------------------------------------------------------------------------------------

inline constexpr Registro cabecalhoDoArquivo(240, {
    {1, 3, numero<&B::Numero>}, {4, 4, u"0000"}, {8, 1, u"0"}, {9, 9},
    {18, 1, texto<DefineTipoInscricao>},
    {19, 14, digitos<&C::CNPJCPF>},
    {33, 20, numero<&C::Convenio>},
    {53, 5, digitos<&C::Agencia>},
    {58, 1, dv<&C::AgenciaDigito>},
    {59, 12, digitos<&C::Conta>},
    {71, 1, dv<&C::ContaDigito>},
    {72, 1, texto<DefineDigitoAgenciaConta>},
    {73, 30, texto<&C::Nome>},
    {103, 30, texto<&B::Nome>},
    {133, 10},
    {143, 1, u"1"}, // a remittance
    {144, 8, data<&R::Hoje>},
    {152, 6, numero<SegundosDaHora>},
    {158, 6, numero<&R::Numero>},
    {164, 3, numero<&B::LayoutVersaoArquivo>},
    {167, 5, zeros}, // density of the recording
    {172, 20},
    {192, 20, u"REMESSA-PRODUCAO"},
    {212, 29}});

inline constexpr Registro cabecalhoSimples = cabecalhoDoArquivo.com({{192, 20}}); // not marked as production

inline constexpr Registro cabecalhoDoLote(240, {
    {1, 3, numero<&B::Numero>}, {4, 4, u"0001"}, {8, 1, u"1"}, {9, 1, u"R"}, {10, 2, u"01"}, {12, 2},
    {14, 3, numero<&B::LayoutVersaoLote>}, {17, 1},
    {18, 1, texto<DefineTipoInscricao>},
    {19, 15, digitos<&C::CNPJCPF>},
    {34, 20, numero<&C::Convenio>},
    {54, 5, digitos<&C::Agencia>},
    {59, 1, dv<&C::AgenciaDigito>},
    {60, 12, digitos<&C::Conta>},
    {72, 1, dv<&C::ContaDigito>},
    {73, 1, texto<DefineDigitoAgenciaConta>},
    {74, 30, texto<&C::Nome>},
    {104, 80}, // messages
    {184, 8, numero<&R::Numero>},
    {192, 8, data<&R::Hoje>},
    {200, 8, zeros},
    {208, 33}});

inline constexpr Registro trailerDoLote(240, {
    {1, 3, numero<&B::Numero>}, {4, 4, u"0001"}, {8, 1, u"5"}, {9, 9},
    {18, 6, numero<&R::RegistrosDoLote>},
    {24, 92, zeros}, // titles and totals
    {116, 125}});

inline constexpr Registro trailerDoLoteComTotal = trailerDoLote.com({
    {24, 6, numero<&R::Titulos>}, {30, 17, valor<&R::Total>}});

// With the titles of each kind of collection.
template <bool (*simples)(const T &), bool (*vinculada)(const T &), bool (*caucionada)(const T &),
          bool (*descontada)(const T &)>
inline constexpr Registro trailerDoLotePorTipo = trailerDoLote.com({
    {24, 6, numero<Quantos<simples>>}, {30, 17, valor<Soma<simples>>},
    {47, 6, numero<Quantos<vinculada>>}, {53, 17, valor<Soma<vinculada>>},
    {70, 6, numero<Quantos<caucionada>>}, {76, 17, valor<Soma<caucionada>>},
    {93, 6, numero<Quantos<descontada>>}, {99, 17, valor<Soma<descontada>>}});

inline constexpr Registro trailerDoArquivo(240, {
    {1, 3, numero<&B::Numero>}, {4, 4, u"9999"}, {8, 1, u"9"}, {9, 9},
    {18, 6, u"000001"},
    {24, 6, numero<&R::RegistrosDoArquivo>},
    {30, 6, zeros},
    {36, 205}});

// ---- Segments of a title ------------------------------------------------------------------------------------------

inline constexpr Registro segmentoP(240, {
    {1, 3, numero<&B::Numero>}, {4, 4, u"0001"}, {8, 1, u"3"}, {9, 5, numero<&R::SequenciaNoLote>}, {14, 1, u"P"},
    {15, 1}, {16, 2, texto<CodigoDoMovimento>},
    {18, 5, digitos<&C::Agencia>},
    {23, 1, dv<&C::AgenciaDigito>},
    {24, 12, numero<&C::Conta>},
    {36, 1, dv<&C::ContaDigito>},
    {37, 1},
    {38, 20, texto<&T::NossoNumero>},
    {58, 1, texto<DefineCaracTitulo>},
    {59, 1, u"1"}, // registered
    {60, 1, u"1"},
    {61, 1, texto<DefineResponsavelEmissao>},
    {62, 1, texto<DefineResponsavelEmissao>},
    {63, 15, texto<&T::NumeroDocumento>},
    {78, 8, data<&T::Vencimento>},
    {86, 15, valor<&T::ValorDocumento>},
    {101, 5, zeros},
    {106, 1},
    {107, 2, texto<DefineEspecieDoc>},
    {109, 1, texto<DefineAceite>},
    {110, 8, data<&T::DataDocumento>},
    {118, 1, texto<DefineCodigoMoraJuros>},
    {119, 8, data<DefineDataMoraJuros>},
    {127, 15, valor<&T::ValorMoraJuros>},
    {142, 1, texto<DefineCodigoDesconto>},
    {143, 8, data<DefineDataDesconto>},
    {151, 15, valor<&T::ValorDesconto>},
    {166, 15, valor<&T::ValorIOF>},
    {181, 15, valor<&T::ValorAbatimento>},
    {196, 25, texto<&T::SeuNumero>},
    {221, 1, u"3"}, // protest: none
    {222, 2, zeros},
    {224, 1, u"0"}, // return to the payee
    {225, 3},
    {228, 2, u"09"}, // the currency
    {230, 10, zeros},
    {240, 1}});

inline constexpr Registro segmentoQ(240, {
    {1, 3, numero<&B::Numero>}, {4, 4, u"0001"}, {8, 1, u"3"}, {9, 5, numero<&R::SequenciaNoLote>}, {14, 1, u"Q"},
    {15, 1}, {16, 2, texto<CodigoDoMovimento>},
    {18, 1, texto<TipoPessoa>},
    {19, 15, digitos<&S::CNPJCPF>},
    {34, 40, texto<&S::NomeSacado>},
    {74, 40, texto<Endereco>},
    {114, 15, texto<&S::Bairro>},
    {129, 8, digitos<&S::CEP>},
    {137, 15, texto<&S::Cidade>},
    {152, 2, texto<&S::UF>},
    {154, 1, texto<DefineTipoSacadoAvalista>},
    {155, 15, digitos<&A::CNPJCPF>},
    {170, 40, texto<&A::NomeAvalista>},
    {210, 3, zeros},
    {213, 28}});

// Of the banks that know two kinds of payer, and no guarantor.
inline constexpr Registro segmentoQSimples = segmentoQ.com({
    {18, 1, escolha<Empresa, u'2', u'1'>}, {154, 16, zeros}, {170, 40}});

inline constexpr Registro segmentoR(240, {
    {1, 3, numero<&B::Numero>}, {4, 4, u"0001"}, {8, 1, u"3"}, {9, 5, numero<&R::SequenciaNoLote>}, {14, 1, u"R"},
    {15, 1}, {16, 2, texto<CodigoDoMovimento>},
    {18, 24, zeros}, // the second discount: kind, date, value
    {42, 24, zeros}, // the third
    {66, 1, texto<DefineCodigoMulta>},
    {67, 8, data<DefineDataMulta>},
    {75, 15, valor<&T::PercentualMulta>},
    {90, 10},
    {100, 40, texto<Mensagem<0>>},
    {140, 40, texto<Mensagem<1>>},
    {180, 20},
    {200, 16, zeros},
    {216, 1},
    {217, 12, zeros},
    {229, 2},
    {231, 1, u"0"},
    {232, 9}});

// With nothing after the fine but the two messages.
inline constexpr Registro segmentoRSimples = segmentoR.com({{180, 61}});

inline constexpr Registro segmentoS = segmentoR.com({ // five lines of messages
    {14, 1, u"S"}, {18, 1, u"3"},
    {19, 40, texto<Mensagem<0>>}, {59, 40, texto<Mensagem<1>>}, {99, 40, texto<Mensagem<2>>},
    {139, 40, texto<Mensagem<3>>}, {179, 40, texto<Mensagem<4>>}, {219, 22}});

// ---- Return files -------------------------------------------------------------------------------------------------

inline const Leitura arquivo = {
    {18, 1, para<LeInscricao>},
    {19, 14, para<LeDocumento>},
    {33, 20, aparado<&DadosRetorno::Convenio>},
    {53, 5, aparado<&DadosRetorno::Agencia>},
    {58, 1, para<&DadosRetorno::AgenciaDigito>},
    {59, 12, aparado<&DadosRetorno::Conta>},
    {71, 1, para<&DadosRetorno::ContaDigito>},
    {73, 30, aparado<&DadosRetorno::Nome>},
    {144, 8, para<&DadosRetorno::DataArquivo>},
    {158, 6, para<&DadosRetorno::NumeroArquivo>}};

inline const Leitura nada = {};
inline const Leitura lote = {
    {18, 1, para<LeInscricao>}, {19, 15, para<LeDocumento>}, {200, 8, para<&DadosRetorno::DataCreditoLanc>}};

inline const Leitura segmentoT = {
    {16, 2, para<LeOcorrencia>},
    {59, 15, para<&T::NumeroDocumento>},
    {74, 8, para<&T::setVencimento>},
    {82, 15, para<&T::setValorDocumento>},
    {106, 25, para<&T::SeuNumero>},
    {199, 15, para<&T::ValorDespesaCobranca>}}; // the reasons follow at 214

inline const Leitura segmentoU = {
    {18, 15, para<&T::ValorMoraJuros>},
    {33, 15, para<&T::ValorDesconto>},
    {48, 15, para<&T::ValorAbatimento>},
    {63, 15, para<&T::ValorIOF>},
    {78, 15, para<&T::ValorPago>},
    {93, 15, para<&T::ValorRecebido>},
    {108, 15, para<&T::ValorOutrasDespesas>},
    {123, 15, para<&T::ValorOutrosCreditos>},
    {138, 8, para<&T::DataOcorrencia>},
    {146, 8, para<&T::DataCredito>}};

// Of the banks that tell one amount only.
inline const Leitura segmentoUSimples = segmentoU.com({{78, 15, para<&T::ValorRecebido>}});

// The reader of the banks that have none of their own. Their number stands at 46, after the carteira; where there is
// none, it comes back from 38 on, as it was sent.
void leNumeroComum(T &titulo, QStringView campo);
void leCaracteristica(T &titulo, QStringView codigo);
void leConvenio(DadosRetorno &arquivo, QStringView numero); // without the zeros before it

inline const Leitura arquivoComConvenioDe9 =
    arquivo.sem({aparado<&DadosRetorno::Convenio>}).com({{33, 9, para<leConvenio>}});

inline const Leitura segmentoTComum = segmentoT.com({
    {38, 20, para<leNumeroComum>}, {58, 1, para<leCaracteristica>}, {214, 10, para<LeMotivos>}});

inline const LeiauteRetorno retorno{.arquivo = arquivo,
                                    .segundaLinha = nada,
                                    .confere = ConfereDocumento,
                                    .detalhes = {{u'T', segmentoTComum}, {u'U', segmentoUSimples, false}}};

// Of the banks that have only the carteira's kind at 58; the number and the reasons are each bank's own.
inline const Leitura segmentoTComCarteira = segmentoT.com({{58, 1, para<&T::setCarteira>}});
inline const Leitura segmentoTComPagador = segmentoTComCarteira.com({
    {133, 16, para<LePagador>}, {149, 40, aparado<&S::NomeSacado>}});

} // namespace Boleto::Cnab240
