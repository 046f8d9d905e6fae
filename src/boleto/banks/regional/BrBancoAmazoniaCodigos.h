// The codes of Banco da Amazônia: nearly those of CrediSIS and Banco do Brasil.
#pragma once

#include "boleto/banks/cooperative/BrBancoCredisisCodigos.h"

namespace Boleto::Amazonia {

inline constexpr Ocorrencia ocorrencias400[] = {
    {3, toRetornoRegistroRecusado, u"03-Comando recusado"}};

inline constexpr Motivos motivos400[] = {
    {{toRetornoBaixado, toRetornoBaixaSolicitada, toRetornoDebitoEmConta}, Credisis::protestado, Motivos::Segue}};

inline constexpr Motivos motivos[] = {
    {{toRetornoBaixado, toRetornoBaixaSolicitada, toRetornoDebitoEmConta}, Brasil::baixa, Motivos::Vazio},
    {{toRetornoDebitoTarifas}, Brasil::tarifas, Motivos::Vazio},
    {{toRetornoLiquidado, toRetornoLiquidadoAposBaixaOuNaoRegistro, toRetornoLiquidadoEmCartorio,
      toRetornoLiquidadoPorConta, toRetornoLiquidadoSemRegistro, toRetornoTituloPagoEmCheque}, Brasil::liquidacao400,
      Motivos::Vazio},
    {{toRetornoRegistroConfirmado}, Brasil::entrada, Motivos::Vazio},
    {{toRetornoTipoCobrancaAlterado}, Brasil::mudancaDeCobranca, Motivos::Vazio},
    {{toRetornoComandoRecusado}, Brasil::recusa400, Motivos::Vazio}};

inline constexpr Codigos codigos240{
    .movimentos = Brasil::movimentos240, .ocorrencias = Brasil::ocorrencias240, .motivos = motivos};

inline constexpr Codigos codigos400{
    .movimentos = {}, .ocorrencias = ocorrencias400, .motivos = motivos400, .comuns = Brasil::ocorrencias400,
    .motivosComuns = motivos};

} // namespace Boleto::Amazonia
