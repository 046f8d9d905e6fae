// The records of CNAB 400 that banks share.
#pragma once

#include "boleto/campos.h"

namespace Boleto::Cnab400 {

inline constexpr Registro cabecalho(400, {
    {1, 11, u"01REMESSA01"},
    {12, 15, u"COBRANCA"},
    {27, 20, numero<&C::CodigoCedente>},
    {47, 30, texto<&C::Nome>},
    {77, 3, numero<&B::Numero>},
    {80, 15, texto<&B::Nome>},
    {95, 6, data<&R::Hoje>},
    {101, 10},
    {111, 7, numero<&R::Numero>},
    {118, 277},
    {395, 6, numero<&R::Sequencia>}});

inline constexpr Registro trailer(400, {{1, 1, u"9"}, {2, 393}, {395, 6, numero<&R::Sequencia>}});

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

inline const Leitura primeiroTitulo = {
    {2, 2, para<LeInscricao>},
    {4, 14, para<LeDocumento>},
    {26, 4, aparado<&DadosRetorno::Agencia>},
    {30, 7, aparado<&DadosRetorno::Conta>},
    {37, 1, para<&DadosRetorno::ContaDigito>}};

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

} // namespace Boleto::Cnab400
