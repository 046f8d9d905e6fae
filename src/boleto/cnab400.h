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

// ---- Return files -------------------------------------------------------------------------------------------------

inline constexpr Leitura arquivo = {
    {27, 20, aparado<&DadosRetorno::CodigoCedente>},
    {47, 30, aparado<&DadosRetorno::Nome>},
    {95, 6, para<&DadosRetorno::DataArquivo>},
    {109, 5, para<&DadosRetorno::NumeroArquivo>},
    {380, 6, para<&DadosRetorno::DataCreditoLanc>}};

inline constexpr Leitura titulo = {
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
