// The codes of Banese, most of which are those of Banestes.
#pragma once

#include "boleto/banks/regional/BrBancoBanestesCodigos.h"

namespace Boleto::Banese {

inline constexpr Movimento movimentos400[] = {
    {toRemessaBaixar, u"02"},
    {toRemessaConcederAbatimento, u"04"},
    {toRemessaCancelarAbatimento, u"05"},
    {toRemessaAlterarVencimento, u"06"},
    {toRemessaProtestar, u"09"},
    {toRemessaCancelarInstrucaoProtestoBaixa, u"20"},
    {toRemessaCancelarInstrucaoProtesto, u"18"},
    {toRemessaAlterarNumeroControle, u"08"},
    {toRemessaOutrasOcorrencias, u"31"}};

inline constexpr Motivo canais[] = {
    {2, u"Casa Lotérica"},
    {3, u"Agências CAIXA"},
    {4, u"Compensação Eletrônica"},
    {5, u"Compensação Convencional"},
    {6, u"Internet Banking"},
    {7, u"Correspondente Bancário"},
    {8, u"Em Cartório"}};

inline constexpr Motivos motivos[] = {
    {{toRetornoBaixado}, std::span(Banestes::liquidacao).subspan(8), Motivos::Outros},
    {{toRetornoLiquidado}, std::span(Banestes::liquidacao).first(8), Motivos::Outros},
    {{toRetornoTarifaOcorrencias}, Banestes::tarifas, Motivos::Outros},
    {{toRetornoEntradaRejeitadaCarne, toRetornoRegistroRecusado}, std::span(Banestes::recusa).first(68),
      Motivos::Outros}};

inline constexpr Codigos codigos400{
    .movimentos = movimentos400, .ocorrencias = Banestes::ocorrencias, .motivos = motivos};

inline constexpr Codigos codigos240{
    .movimentos = {}, .ocorrencias = Banestes::maisOcorrencias, .motivos = motivos, .comuns = Banestes::ocorrencias};

} // namespace Boleto::Banese
