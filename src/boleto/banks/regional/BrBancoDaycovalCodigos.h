// The codes of Daycoval.
#pragma once

#include "boleto/codigos.h"

namespace Boleto::Daycoval {

inline constexpr Movimento movimentos[] = {
    {toRemessaBaixar, u"02"},
    {toRemessaConcederAbatimento, u"04"},
    {toRemessaCancelarAbatimento, u"05"},
    {toRemessaAlterarVencimento, u"06"},
    {toRemessaAlterarUsoEmpresa, u"07"},
    {toRemessaAlterarSeuNumero, u"08"},
    {toRemessaProtestar, u"09"},
    {toRemessaNaoProtestar, u"10"},
    {toRemessaDispensarJuros, u"11"}};

inline constexpr Movimento movimentosLidos[] = {
    {toRemessaBaixar, u"02"},
    {toRemessaConcederAbatimento, u"04"},
    {toRemessaCancelarAbatimento, u"05"},
    {toRemessaAlterarVencimento, u"06"},
    {toRemessaAlterarUsoEmpresa, u"07"},
    {toRemessaAlterarSeuNumero, u"08"},
    {toRemessaProtestar, u"09"},
    {toRemessaCancelarInstrucaoProtesto, u"10"},
    {toRemessaProtestoFinsFalimentares, u"11"},
    {toRemessaCancelarInstrucaoProtestoBaixa, u"18"},
    {toRemessaExcluirSacadorAvalista, u"30"},
    {toRemessaOutrasAlteracoes, u"31"},
    {toRemessaBaixaporPagtoDiretoCedente, u"34"},
    {toRemessaCancelarInstrucao, u"35"},
    {toRemessaAlterarVencimentoSustarProtesto, u"37"},
    {toRemessaCedenteDiscordaSacado, u"38"},
    {toRemessaCedenteSolicitaDispensaJuros, u"47"}};

inline constexpr Ocorrencia ocorrencias[] = {
    {1, toRetornoEntradaConfirmadaNaCip, u"01 Entrada Confirmada na CIP"},
    {2, toRetornoRegistroConfirmado, u"02 Entrada Confirmada"},
    {3, toRetornoRegistroRecusado, u"03 Entrada Rejeitada"},
    {5, toRetornoAlteracaoSeuNumero, u"05 Campo Livre Alterado"},
    {6, toRetornoLiquidado, u"06 Liquidação Normal"},
    {8, toRetornoLiquidadoEmCartorio, u"08 Liquidação em Cartório"},
    {9, toRetornoBaixaAutomatica, u"09 Baixa Automática"},
    {10, toRetornoBaixaPorTerSidoLiquidado, u"10 Baixa pôr ter sido liquidado"},
    {12, toRetornoAbatimentoConcedido, u"12 Confirma Abatimento"},
    {13, toRetornoAbatimentoCancelado, u"13 Abatimento Cancelado"},
    {14, toRetornoVencimentoAlterado, u"14 Vencimento Alterado"},
    {15, toRetornoBaixaRejeitada, u"15 Baixa Rejeitada"},
    {16, toRetornoInstrucaoRejeitada, u"16 Instrução Rejeitada"},
    {19, toRetornoRecebimentoInstrucaoProtestar, u"19 Confirma Recebimento de Ordem de Protesto"},
    {20, toRetornoRecebimentoInstrucaoSustarProtesto, u"20 Confirma Recebimento de Ordem de Sustação"},
    {23, toRetornoEncaminhadoACartorio, u"23 Título enviado para Cartório"},
    {24, toRetornoRecebimentoInstrucaoNaoProtestar, u"24 Confirma recebimento de ordem de não protestar"},
    {28, toRetornoDebitoTarifas, u"28 Débito de tarifas/custas – Correspondentes"},
    {43, toRetornoProtestado, u"43 Baixado por ter sido protestado"},
    {22, toRetornoAlteracaoSeuNumero},
    {40, toRetornoDebitoTarifas},
    {96, toRetornoDebitoTarifas},
    {97, toRetornoDebitoTarifas},
    {98, toRetornoDebitoTarifas},
    {99, toRetornoDebitoTarifas}};

inline constexpr Codigos codigos{
    .movimentos = movimentos, .ocorrencias = ocorrencias, .motivos = {}, .movimentosLidos = movimentosLidos};

} // namespace Boleto::Daycoval
