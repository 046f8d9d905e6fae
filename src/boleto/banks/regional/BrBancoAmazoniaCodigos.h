// The codes of Banco da Amazônia: nearly those of CrediSIS and Banco do Brasil.
#pragma once

#include "boleto/banks/cooperative/BrBancoCredisisCodigos.h"

namespace Boleto::Amazonia {

inline constexpr Movimento movimentos240[] = {
    {toRemessaBaixar, u"02"},
    {toRemessaConcederAbatimento, u"04"},
    {toRemessaCancelarAbatimento, u"05"},
    {toRemessaAlterarVencimento, u"06"},
    {toRemessaConcederDesconto, u"07"},
    {toRemessaCancelarDesconto, u"08"},
    {toRemessaProtestar, u"09"},
    {toRemessaCancelarInstrucaoProtesto, u"10"},
    {toRemessaAlterarNomeEnderecoSacado, u"12"},
    {toRemessaDispensarJuros, u"31"}};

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
    .movimentos = movimentos240, .ocorrencias = Credisis::ocorrencias240, .motivos = motivos};

inline constexpr Codigos codigos400{
    .movimentos = {}, .ocorrencias = ocorrencias400, .motivos = motivos400, .comuns = Credisis::ocorrencias400,
    .motivosComuns = motivos};

} // namespace Boleto::Amazonia
