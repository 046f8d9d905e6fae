// The codes of Cecred.
#pragma once

#include "boleto/codigos.h"

namespace Boleto::Cecred {

inline constexpr Movimento movimentos400[] = {
    {toRemessaBaixar, u"02"},
    {toRemessaConcederAbatimento, u"04"},
    {toRemessaCancelarAbatimento, u"05"},
    {toRemessaAlterarVencimento, u"06"},
    {toRemessaAlterarControleParticipante, u"07"},
    {toRemessaAlterarNumeroControle, u"08"},
    {toRemessaProtestar, u"09"},
    {toRemessaCancelarInstrucaoProtestoBaixa, u"10"},
    {toRemessaCancelarInstrucaoProtesto, u"10"},
    {toRemessaDispensarJuros, u"11"},
    {toRemessaAlterarNomeEnderecoSacado, u"12"},
    {toRemessaOutrasOcorrencias, u"31"},
    {toRemessaCancelarDesconto, u"32"}};

inline constexpr Movimento movimentos240[] = {
    {toRemessaBaixar, u"02"},
    {toRemessaConcederAbatimento, u"04"},
    {toRemessaCancelarAbatimento, u"05"},
    {toRemessaAlterarVencimento, u"06"},
    {toRemessaConcederDesconto, u"07"},
    {toRemessaCancelarDesconto, u"08"},
    {toRemessaProtestar, u"09"},
    {toRemessaCancelarInstrucaoProtestoBaixa, u"10"},
    {toRemessaCancelarInstrucaoProtesto, u"11"},
    {toRemessaAlterarNomeEnderecoSacado, u"31"},
    {toRemessaNegativacaoSerasa, u"93"},
    {toRemessaExcluirNegativacaoSerasa, u"94"}};

inline constexpr Ocorrencia ocorrencias240[] = {
    {3, toRetornoRegistroRecusado, u"03-Entrada Rejeitada"},
    {4, toRetornoTransferenciaCarteiraEntrada, u"04-Transferência de Carteira/Entrada"},
    {5, toRetornoTransferenciaCarteiraBaixa, u"05-Transferência de Carteira/Baixa"},
    {7, toRetornoRecebimentoInstrucaoConcederDesconto, u"07-Confirmação do Recebimento da Instrução de Desconto"},
    {8, toRetornoRecebimentoInstrucaoCancelarDesconto, u"08-Confirmação do Recebimento do Cancelamento do Desconto"},
    {20, toRetornoRecebimentoInstrucaoSustarProtesto,
     u"20-Confirmação Recebimento Instrução de Sustação/Cancelamento de Protesto"},
    {24, toRetornoRetiradoDeCartorio, u"24-Retirada de Cartório e Manutenção em Carteira"},
    {25, toRetornoBaixaPorProtesto, u"25-Protestado e Baixado"},
    {26, toRetornoInstrucaoRejeitada, u"26-Instrução Rejeitada"},
    {27, toRetornoAlteracaoUsoCedente, u"27-Confirmação do Pedido de Alteração de Outros Dados"},
    {28, toRetornoDebitoTarifas, u"28-Débito de Tarifas/Custas"},
    {30, toRetornoAlteracaoOutrosDadosRejeitada, u"30-Alteração de Dados Rejeitada"},
    {42, toRetornoRecebimentoInstrucaoAlterarNomeSacado, u"42-Confirmação da Alteração dos dados do Sacado"},
    {46, toRetornoProtestoOuSustacaoEstornado, u"46-Instrução para Cancelar Protesto Confirmada"},
    {92, toRetornoEntradaNegativacaoRejeitada, u"92-Entrada Negativação Rejeitada"},
    {93, toRetornoInclusaoNegativacao, u"93-Inclusão Negativação"},
    {94, toRetornoExclusaoNegativacao, u"94-Exclusão Negativação"},
    {98, toRetornoExcluirProtestoCartaAnuencia, u"98-Excluir Protesto com Carta de Anuência"}};

inline constexpr Ocorrencia ocorrencias400[] = {
    {3, toRetornoComandoRecusado, u"03-Comando Recusado"},
    {7, toRetornoLiquidadoPorConta, u"07-Liquidação por Conta"},
    {8, toRetornoLiquidadoSaldoRestante, u"08-Liquidação por Saldo"},
    {10, toRetornoBaixaSolicitada, u"10-Baixa Solicitada"},
    {15, toRetornoLiquidadoEmCartorio, u"15-Liquidação em Cartório"},
    {16, toRetornoConfirmacaoAlteracaoJurosMora, u"16-Confirmação de Alteração de Juros de Mora"},
    {21, toRetornoRecebimentoInstrucaoAlterarNomeSacado, u"21-Alteração do Nome do Sacado"},
    {22, toRetornoRecebimentoInstrucaoAlterarEnderecoSacado, u"22-Alteração do Endereço do Sacado"},
    {24, toRetornoProtestoSustado, u"24-Sustar Protesto"},
    {25, toRetornoJurosDispensados, u"25-Dispensar Juros"},
    {26, toRetornoAlteracaoSeuNumero, u"26-Alteração do Número do Título dado pelo Cedente"},
    {28, toRetornoManutencaoTituloVencido, u"28-Manutenção de titulo Vencido"},
    {31, toRetornoDescontoConcedido, u"31-Conceder Desconto"},
    {96, toRetornoDespesasProtesto, u"96-Despesas de Protesto"},
    {97, toRetornoDespesasSustacaoProtesto, u"97-Despesas de Sustação de Protesto"},
    {98, toRetornoDebitoCustasAntecipadas, u"98-Débito de Custas Antecipadas"}};

inline constexpr Ocorrencia ocorrencias[] = {
    {2, toRetornoRegistroConfirmado, u"02-Confirmação de Entrada de Título"},
    {6, toRetornoLiquidado, u"06-Liquidação Normal"},
    {9, toRetornoBaixado, u"09-Baixa de Título"},
    {11, toRetornoTituloEmSer, u"11-Titulos em Ser"},
    {12, toRetornoAbatimentoConcedido, u"12-Abatimento Concedido"},
    {13, toRetornoAbatimentoCancelado, u"13-Abatimento Cancelado"},
    {14, toRetornoVencimentoAlterado, u"14-Alteração de Vencimento do Titulo"},
    {17, toRetornoLiquidadoAposBaixaOuNaoRegistro, u"17–Liquidação após Baixa ou Liquidação de Título não Registrado"},
    {19, toRetornoRecebimentoInstrucaoProtestar, u"19-Confirmação de Recebimento de Instruções para Protesto"},
    {23, toRetornoEncaminhadoACartorio, u"23-Indicação de Encaminhamento a Cartório"}};

inline constexpr Motivo baixa[] = {
    {0, u"00-Solicitada pelo cliente"},
    {15, u"15-Protestado"},
    {90, u"90-Baixa automática"}};

inline constexpr Motivo recusa[] = {
    {1, u"01-Identificação inválida"},
    {4, u"04-Valor do desconto inválido"},
    {5, u"05-Espécie de título inválida para carteira"},
    {8, u"08-Valor do título/apólice inválido"},
    {9, u"09-Data de vencimento inválida"},
    {18, u"18-Endereço do sacado não localizado ou incompleto"},
    {24, u"24-Valor do abatimento inválido"},
    {27, u"27-Nome do sacado/cedente inválido ou não informado"},
    {28, u"28-Data do novo vencimento inválida"},
    {30, u"30-Registro de título já liquidado"},
    {36, u"36-Dias para fichamento de protesto inválido"},
    {37, u"37-Data de emissão do título inválida"},
    {38, u"38-Data do vencimento anterior a data da emissão do título"},
    {39, u"39-Comando de alteração indevido para a carteira"},
    {41, u"41-Abatimento não permitido"},
    {42, u"42-CEP/UF inválido/não compatíveis (ECT)"},
    {52, u"52-Abatimento igual ou maior que o valor do título"},
    {68, u"68-Código/Data/Percentual de multa inválido"},
    {69, u"69-Valor/Percentual de juros inválido"},
    {80, u"80-Nosso número inválido"},
    {81, u"81-Data para concessão do desconto inválida"},
    {82, u"82-CEP do sacado inválido"},
    {84, u"84-Título não localizado na existencia"},
    {99, u"99-Outros motivos"}};

inline constexpr Motivo liquidacao[] = {
    {1, u"01-Liquidação normal"},
    {9, u"09-Liquidação em cartório"}};

inline constexpr Motivo entrada[] = {
    {0, u"00-Por meio magnético"},
    {50, u"50-Sacado DDA"}};

inline constexpr Motivos motivos[] = {
    {{toRetornoBaixado, toRetornoBaixaSolicitada}, baixa, Motivos::Vazio},
    {{toRetornoComandoRecusado}, recusa, Motivos::Vazio},
    {{toRetornoLiquidado, toRetornoLiquidadoEmCartorio}, liquidacao, Motivos::Vazio},
    {{toRetornoRegistroConfirmado}, entrada, Motivos::Vazio}};

inline constexpr Codigos codigos400{
    .movimentos = movimentos400, .ocorrencias = ocorrencias400, .motivos = motivos, .comuns = ocorrencias};

inline constexpr Codigos codigos240{
    .movimentos = movimentos240, .ocorrencias = ocorrencias240, .motivos = motivos, .comuns = ocorrencias,
    .movimentosLidos = movimentos400};

} // namespace Boleto::Cecred
