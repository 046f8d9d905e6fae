// Codes that several banks have alike. Their reasons are Bradesco's, but for a few that they don't know.
#pragma once

#include "boleto/banks/major/BrBancoBradescoCodigos.h"

namespace Boleto::Comuns {

inline constexpr Movimento movimentos400[] = {
    {toRemessaBaixar, u"02"},
    {toRemessaConcederAbatimento, u"04"},
    {toRemessaCancelarAbatimento, u"05"},
    {toRemessaAlterarVencimento, u"06"},
    {toRemessaAlterarNumeroControle, u"08"},
    {toRemessaProtestar, u"09"},
    {toRemessaCancelarInstrucaoProtestoBaixa, u"18"},
    {toRemessaCancelarInstrucaoProtesto, u"19"},
    {toRemessaOutrasOcorrencias, u"31"}};

inline constexpr Motivo entradaDesconhecida[] = {
    {76, u"76 - Outros Motivos"}};

inline constexpr Motivos motivos[] = {
    {{toRetornoRegistroConfirmado}, entradaDesconhecida, Motivos::Segue}};

} // namespace Boleto::Comuns
