// The codes of UNICRED, bank 91.
#pragma once

#include "boleto/banks/major/BrBancoBradescoCodigos.h"

namespace Boleto::UnicredRS {

inline constexpr Movimento movimentos240[] = {
    {toRemessaBaixar, u"02"},
    {toRemessaConcederAbatimento, u"04"},
    {toRemessaCancelarAbatimento, u"05"},
    {toRemessaAlterarVencimento, u"06"},
    {toRemessaProtestar, u"09"},
    {toRemessaCancelarInstrucaoProtestoBaixa, u"25"},
    {toRemessaCancelarInstrucaoProtesto, u"11"},
    {toRemessaAlterarControleParticipante, u"22"},
    {toRemessaAlterarDadosPagador, u"23"}};

inline constexpr Movimento movimentos400[] = {
    {toRemessaBaixar, u"02"},
    {toRemessaConcederAbatimento, u"04"},
    {toRemessaCancelarAbatimento, u"05"},
    {toRemessaAlterarVencimento, u"06"},
    {toRemessaProtestar, u"09"},
    {toRemessaCancelarInstrucaoProtestoBaixa, u"18"},
    {toRemessaCancelarInstrucaoProtesto, u"19"},
    {toRemessaAlterarNumeroControle, u"08"},
    {toRemessaOutrasOcorrencias, u"31"},
    {toRemessaNaoProtestar, u"10"},
    {toRemessaPedidoNegativacao, u"45"},
    {toRemessaExcluirNegativacaoBaixar, u"46"},
    {toRemessaExcluirNegativacaoManterEmCarteira, u"47"}};

inline constexpr Ocorrencia ocorrencias[] = {
    {2, toRetornoRegistroConfirmado, u"02-Entrada Confirmada"},
    {3, toRetornoRegistroRecusado, u"03-Entrada Rejeitada"},
    {6, toRetornoLiquidado, u"06-Liquidação Normal"},
    {9, toRetornoBaixadoViaArquivo, u"09-Baixado Automaticamente via Arquivo"},
    {10, toRetornoBaixadoInstAgencia, u"10-Baixado conforme instruções da Agência"},
    {12, toRetornoAbatimentoConcedido, u"12-Abatimento Concedido"},
    {13, toRetornoAbatimentoCancelado, u"13-Abatimento Cancelado"},
    {14, toRetornoVencimentoAlterado, u"14-Vencimento Alterado"},
    {15, toRetornoLiquidadoEmCartorio, u"15-Liquidação em Cartório"},
    {19, toRetornoRecebimentoInstrucaoProtestar, u"19-Confirmação Recebimento Instrução de Protesto"},
    {20, toRetornoRecebimentoInstrucaoSustarProtesto, u"20-Confirmação Recebimento Instrução Sustação de Protesto"},
    {21, toRetornoAcertoControleParticipante, u"21-Confirma Recebimento de Instrução de Não Protestar"},
    {24, toRetornoEntradaRejeitaCEPIrregular, u"24-Entrada rejeitada por CEP Irregular"},
    {27, toRetornoBaixaRejeitada, u"27-Baixa Rejeitada"},
    {30, toRetornoAlteracaoOutrosDadosRejeitada, u"30-Alteração de Outros Dados Rejeitados"},
    {32, toRetornoInstrucaoRejeitada, u"32-Instrução Rejeitada"},
    {33, toRetornoRecebimentoInstrucaoAlterarDados, u"33-Confirmação Pedido Alteração Outros Dados"}};

inline constexpr Motivo aceita[] = {
    {0, u"00-Ocorrencia aceita"}};

inline constexpr Motivo recusa240[] = {
    {1, u"01 - Código do Banco Inválido"},
    {4, u"04-Código de Movimento não permitido para a carteira"},
    {5, u"05-Código de Movimento Inválido"},
    {6, u"06-Número de Inscrição do Beneficiário Inválido"},
    {7, u"07-Agência - Conta Inválida"},
    {8, u"08-Nosso Número Inválido"},
    {9, u"09-Nosso número duplicado"},
    {10, u"10-Carteira inválida"},
    {12, u"12-Tipo de documento inválido"},
    {15, u"15-Data de Vencimento inferior a 5 dias uteis para remessa gráfica"},
    {16, u"16-Data de vencimento inválida"},
    {17, u"17-Data de vencimento anterior à data de emissão"},
    {18, u"18-Vencimento fora do prazo de operação"},
    {20, u"20-Valor do título inválido"},
    {24, u"24-Data da emissão inválida"},
    {25, u"25-Data da emissão posterior à data de entrada"},
    {26, u"26-Código de juros de mora inválido"},
    {27, u"27–Valor de juros inválido"},
    {28, u"28-Código do desconto inválido"},
    {29, u"29-Valor do desconto maior ou igual ao valor do título"},
    {30, u"30-Desconto a conceder não confere"},
    {33, u"33-Valor do abatimento inválido"},
    {34, u"34-Valor do abatimento maior ou igual ao valor do título"},
    {37, u"37-Código para protesto inválido"},
    {38, u"38-Prazo para protesto inválido"},
    {39, u"39-Pedido de protesto não permitido para o título"},
    {40, u"40-Título com ordem de protesto emitida"},
    {41, u"41-Pedido de cancelamento/sustação para título sem instrução de protesto"},
    {45, u"45-Nome do pagador não informado"},
    {46, u"46-Tipo/número de inscrição do pagador inválidos"},
    {47, u"47-Endereço do pagador não informado"},
    {48, u"48-CEP inválido"},
    {52, u"52-Unidade da federação inválida"},
    {57, u"57-Código da multa inválido"},
    {58, u"58-Data da multa inválida"},
    {59, u"59–Valor / percentual de Multa inválido"},
    {60, u"60-Movimento para título não cadastrado"},
    {63, u"63-Entrada para título já cadastrado"},
    {79, u"79-Data de juros de mora inválida"},
    {80, u"80–Data de Desconto inválida"},
    {86, u"86-Seu Número Inválido"}};

inline constexpr Motivo recusa400[] = {
    {2, u"02-Codigo do registro detalhe invalido"},
    {3, u"03-Codigo da Ocorrencia Invalida"},
    {4, u"04-Codigo da Ocorrencia nao permitida para a carteira"},
    {5, u"05-Codigo de Ocorrencia nao numerico"},
    {7, u"07-Agencia\\Conta\\Digito invalido"},
    {8, u"08-Nosso numero invalido"},
    {9, u"09-Nosso numero duplicado"},
    {10, u"10-Carteira invalida"},
    {16, u"16-Data de vencimento invalida"},
    {18, u"18-Vencimento fora do prazo de operacao"},
    {20, u"20-Valor do titulo invalido"},
    {21, u"21-Especie do titulo invalida"},
    {22, u"22-Especie nao permitida para a carteira"},
    {24, u"24-Data de emissao invalida"},
    {38, u"38-Prazo para protesto invalido"},
    {44, u"44-Agencia cedente nao prevista"},
    {45, u"45-Nome Sacado nao informado"},
    {46, u"46-Tipo/numero inscricao sacado invalido"},
    {47, u"47-Endereco sacado nao informado"},
    {48, u"48-CEP invalido"},
    {63, u"63-Entrada para titulo ja cadastrado"}};

inline constexpr Motivo alteracaoRejeitada[] = {
    {1, u"01-Código do Banco inválido"},
    {4, u"04-Código de ocorrência não permitido para a carteira"},
    {5, u"05-Código da ocorrência não numérico"},
    {8, u"08-Nosso número inválido"},
    {15, u"15-Característica da cobrança incompatível"},
    {16, u"16-Data de vencimento inválido"},
    {17, u"17-Data de vencimento anterior a data de emissão"},
    {18, u"18-Vencimento fora do prazo de operação"},
    {24, u"24-Data de emissão Inválida"},
    {29, u"29-Valor do desconto maior/igual ao valor do Título"},
    {30, u"30-Desconto a conceder não confere"},
    {31, u"31-Concessão de desconto já existente ( Desconto anterior )"},
    {33, u"33-Valor do abatimento inválido"},
    {34, u"34-Valor do abatimento maior/igual ao valor do Título"},
    {38, u"38-Prazo para protesto inválido"},
    {39, u"39-Pedido de protesto não permitido para o Título"},
    {40, u"40-Título com ordem de protesto emitido"},
    {42, u"42-Código para baixa/devolução inválido"},
    {60, u"60-Movimento para Título não cadastrado"},
    {85, u"85-Título com Pagamento Vinculado."}};

inline constexpr Motivo instrucaoRejeitada[] = {
    {1, u"01-Código do Banco inválido"},
    {2, u"02-Código do registro detalhe inválido"},
    {4, u"04-Código de ocorrência não permitido para a carteira"},
    {5, u"05-Código da ocorrência não numérico"},
    {7, u"07-Agência/Conta/dígito inválidos"},
    {8, u"08-Nosso número inválido"},
    {10, u"10-Carteira inválida"},
    {15, u"15-Características da cobrança incompatíveis"},
    {16, u"16-Data de vencimento inválida"},
    {17, u"17-Data de vencimento anterior a data de emissão"},
    {18, u"18-Vencimento fora do prazo de operação"},
    {20, u"20-Valor do título inválido"},
    {21, u"21-Espécie do Título inválida"},
    {22, u"22-Espécie não permitida para a carteira"},
    {24, u"24-Data de emissão inválida"},
    {28, u"28-Código de desconto inválido"},
    {29, u"29-Valor do desconto maior/igual ao valor do Título"},
    {30, u"30-Desconto a conceder não confere"},
    {31, u"31-Concessão de desconto - Já existe desconto anterior"},
    {33, u"33-Valor do abatimento inválido"},
    {34, u"34-Valor do abatimento maior/igual ao valor do Título"},
    {36, u"36-Concessão abatimento - Já existe abatimento anterior"},
    {38, u"38-Prazo para protesto inválido"},
    {39, u"39-Pedido de protesto não permitido para o Título"},
    {40, u"40-Título com ordem de protesto emitido"},
    {41, u"41-Pedido cancelamento/sustação para Título sem instrução de protesto"},
    {42, u"42-Código para baixa/devolução inválido"},
    {45, u"45-Nome do Sacado não informado"},
    {46, u"46-Tipo/número de inscrição do Sacado inválidos"},
    {47, u"47-Endereço do Sacado não informado"},
    {48, u"48-CEP Inválido"},
    {60, u"60-Movimento para Título não cadastrado"},
    {85, u"85-Título com pagamento vinculado"},
    {86, u"86-Seu número inválido"}};

inline constexpr Motivo baixaRejeitada[] = {
    {4, u"04-Codigo de ocorrencia nao permitido para a carteira"},
    {7, u"07-Agencia\\Conta\\Digito invalidos"},
    {8, u"08-Nosso numero invalido"},
    {10, u"10-Carteira invalida"},
    {15, u"15-Carteira\\Agencia\\Conta\\NossoNumero invalidos"},
    {40, u"40-Titulo com ordem de protesto emitido"},
    {60, u"60-Movimento para titulo nao cadastrado"},
    {70, u"70-Transferencia para desconto nao permitido para a carteira"},
    {77, u"70-Transferencia para desconto nao permitido para a carteira"},
    {85, u"85-Titulo com pagamento vinculado"}};

inline constexpr Motivo baixa[] = {
    {0, u"00-Baixado comandada"}};

inline constexpr Motivo cep[] = {
    {0, u"00-CEP invalido"}};

inline constexpr Motivos motivos240[] = {
    {{toRetornoRegistroConfirmado}, aceita, Motivos::Outros},
    {{toRetornoRegistroRecusado}, recusa240, Motivos::Outros}};

inline constexpr Motivos motivos400[] = {
    {{toRetornoRegistroConfirmado}, aceita, Motivos::Outros},
    {{toRetornoRegistroRecusado}, recusa400, Motivos::Outros},
    {{toRetornoAlteracaoOutrosDadosRejeitada}, alteracaoRejeitada, Motivos::Outros},
    {{toRetornoInstrucaoRejeitada}, instrucaoRejeitada, Motivos::Outros},
    {{toRetornoBaixaRejeitada}, baixaRejeitada, Motivos::Outros},
    {{toRetornoBaixadoInstAgencia}, baixa, Motivos::Outros},
    {{toRetornoBaixadoViaArquivo}, Bradesco::baixadoViaArquivo, Motivos::Outros},
    {{toRetornoEntradaRejeitaCEPIrregular}, cep, Motivos::Outros},
    {{toRetornoLiquidado}, Bradesco::liquidado, Motivos::Outros},
    {{toRetornoLiquidadoEmCartorio}, Bradesco::liquidadoEmCartorio, Motivos::Outros},
    {{}, {}, Motivos::Outros}};

inline constexpr Codigos codigos400{
    .movimentos = movimentos400, .ocorrencias = ocorrencias, .motivos = motivos400,
    .movimentosLidos = Bradesco::movimentosLidos};

inline constexpr Codigos codigos240{
    .movimentos = movimentos240, .ocorrencias = ocorrencias, .motivos = motivos240,
    .movimentosLidos = Bradesco::movimentosLidos};

} // namespace Boleto::UnicredRS
