// The codes of Citibank.
#pragma once

#include "boleto/codigos.h"

namespace Boleto::CitiBank {

inline constexpr Movimento movimentos[] = {
    {toRemessaBaixar, u"02"},
    {toRemessaConcederAbatimento, u"04"},
    {toRemessaConcederDesconto, u"07"},
    {toRemessaAlterarVencimento, u"06"},
    {toRemessaProtestar, u"09"},
    {toRemessaSustarProtesto, u"11"}};

inline constexpr Codigos codigos{
    .movimentos = movimentos, .ocorrencias = {}, .motivos = {}};

} // namespace Boleto::CitiBank
