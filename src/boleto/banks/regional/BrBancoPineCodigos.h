// The codes of Pine.
#pragma once

#include "boleto/codigos.h"

namespace Boleto::Pine {

inline constexpr Movimento movimentos[] = {
    {toRemessaBaixar, u"02"},
    {toRemessaConcederAbatimento, u"04"},
    {toRemessaCancelarAbatimento, u"05"},
    {toRemessaAlterarVencimento, u"06"},
    {toRemessaProtestar, u"09"},
    {toRemessaNaoProtestar, u"10"},
    {toRemessaSustarProtesto, u"18"},
    {toRemessaAlterarValorTitulo, u"47"}};

inline constexpr Ocorrencia ocorrencias[] = {
    {2, toRetornoRegistroConfirmado, u"Entrada Confirmada"},
    {3, toRetornoRegistroRecusado, u"Entrada Rejeitada"},
    {6, toRetornoLiquidado, u"Liquidação Normal"},
    {8, toRetornoLiquidadoEmCartorio, u"Liquidação em Cartório"},
    {9, toRetornoBaixaAutomatica, u"Baixa Automática"},
    {10, toRetornoBaixaPorTerSidoLiquidado, u"Baixa por ter sido liquidado"},
    {12, toRetornoAbatimentoConcedido, u"Confirma Abatimento"},
    {13, toRetornoAbatimentoCancelado, u"Abatimento Cancelado"},
    {14, toRetornoVencimentoAlterado, u"Vencimento Alterado"},
    {15, toRetornoBaixaRejeitada, u"Baixa Rejeitada"},
    {16, toRetornoInstrucaoRejeitada, u"Instrução Rejeitada"},
    {19, toRetornoRecebimentoInstrucaoProtestar, u"Confirma Recebimento de Ordem de Protesto"},
    {20, toRetornoRecebimentoInstrucaoSustarProtesto, u"Confirma Recebimento de Ordem de Sustação"},
    {22, toRetornoAlteracaoSeuNumero, u"Seu número alterado"},
    {23, toRetornoEncaminhadoACartorio, u"Título enviado para cartório"},
    {24, toRetornoRecebimentoInstrucaoNaoProtestar, u"Confirma recebimento de ordem de não protestar"},
    {28, toRetornoTarifaMensalLiquidacoesBancosCorrespCarteira, u"Débito de Tarifas/Custas – Correspondentes"},
    {40, toRetornoTarifaDeRelacaoDasLiquidacoes, u"Tarifa de Entrada (debitada na Liquidação)"},
    {43, toRetornoBaixaPorProtesto, u"Baixado por ter sido protestado"},
    {96, toRetornoTarifaInstrucao, u"Tarifa Sobre Instruções – Mês anterior"},
    {97, toRetornoTarifaMensalBaixasCarteira, u"Tarifa Sobre Baixas – Mês Anterior"},
    {1, toRetornoRegistroConfirmado}};

inline constexpr Motivo baixaRejeitada[] = {
    {5, u"05-Solicitação de baixa para título já baixado ou liquidado"},
    {6, u"06-Solicitação de baixa para título não registrado no sistema"},
    {8, u"08-Solicitação de baixa para título em float"}};

inline constexpr Motivo instrucaoRejeitada[] = {
    {4, u"04-Data de vencimento não numérica ou inválida"},
    {5, u"05-Data de Vencimento inválida ou fora do prazo mínimo s"},
    {14, u"14-Registro em duplicidade"},
    {19, u"19-Data de desconto inválida ou maior que a data de vencimento"},
    {20, u"20-Campo livre não informado"},
    {21, u"21-Título não registrado no sistema"},
    {22, u"22-Título baixado ou liquidado"},
    {26, u"26-Espécie de documento inválida "},
    {27, u"27-Instrução não aceita, por não ter sido emitida ordem de protesto ao cartório"},
    {28, u"28-Título tem instrução de cartório ativa"},
    {29, u"29-Título não tem instrução de carteira ativa"},
    {36, u"36-Valor de permanência (mora) não numérico"},
    {37, u"37-Título Descontado – Instrução não permitida para a carteira"},
    {38, u"38-Valor do abatimento não numérico ou maior que a soma do valor do título + permanência + multa"},
    {39, u"39-Título em cartório"},
    {40, u"40-Instrução recusada – Reprovado no Represamento para Análise"},
    {44, u"44-Título zerado ou em branco; ou não numérico na remessa"},
    {51, u"51-Tipo/Número de Inscrição Sacador/Avalista Inválido"},
    {53, u"53-Prazo de vencimento do título excede ao da contratação"},
    {57,
     u"57-Remessa contendo duas instruções incompatíveis – não protestar e dias de protesto ou prazo para "
     u"protesto inválido."},
    {99, u"99-Ocorrência desconhecida na remessa."}};

inline constexpr Motivo recusa[] = {
    {3, u"03-CEP inválido – Não temos cobrador – Cobrador não Localizado "},
    {4, u"04-Sigla do Estado inválida "},
    {5, u"05-Data de Vencimento inválida ou fora do prazo mínimo s"},
    {6, u"06-Código do Banco inválido "},
    {8, u"08-Nome do sacado não informado "},
    {10, u"10-Logradouro não informado"},
    {14, u"14-Registro em duplicidade"},
    {19, u"19-Data de desconto inválida ou maior que a data de vencimento"},
    {20, u"20-Valor de IOF não numérico"},
    {21, u"21-Movimento para título não cadastrado no sistema "},
    {22, u"22-Valor de desconto + abatimento maior que o valor do título "},
    {25, u"25-CNPJ ou CPF do sacado inválido (aceito com restrições) "},
    {26, u"26-Espécie de documento inválida "},
    {27, u"27-Data de emissão do título inválida"},
    {28, u"28-Seu número não informado"},
    {29, u"29-CEP é igual a espaço ou zeros; ou não numérico"},
    {30, u"30-Valor do título não numérico ou inválido "},
    {36, u"36-Valor de permanência (mora) não numérico"},
    {37, u"37-Valor de permanência inconsistente, pois, dentro de um mês, será maior que o valor do título "},
    {38, u"38-Valor de desconto/abatimento não numérico ou inválido"},
    {39, u"39-Valor de abatimento não numérico"},
    {42, u"42-Título já existente em nossos registros. Nosso número não aceito "},
    {43, u"43-Título enviado em duplicidade nesse movimento "},
    {44, u"44-Título zerado ou em branco; ou não numérico na remessa "},
    {46, u"46-Título enviado fora da faixa de Nosso Número, estipulada para o cliente"},
    {51, u"51-Tipo/Número de Inscrição Sacador/Avalista Inválido "},
    {52, u"52-Sacador/Avalista não informado"},
    {53, u"53-Prazo de vencimento do título excede ao da contratação"},
    {54, u"54-Banco informado não é nosso correspondente 140-142"},
    {55, u"55-Banco correspondente informado não cobra este CEP ou não possui faixas de CEP cadastradas"},
    {56, u"56-Nosso número no correspondente não foi informado"},
    {57,
     u"57-Remessa contendo duas instruções incompatíveis – não protestar e dias de protesto ou prazo para "
     u"protesto inválido"},
    {58, u"58-Entradas Rejeitadas – Reprovado no Represamento para Análise"},
    {60, u"60-CNPJ/CPF do sacado inválido – título recusado"},
    {87, u"87-Excede Prazo máximo entre emissão e vencimento"}};

inline constexpr Motivos motivos[] = {
    {{toRetornoBaixaRejeitada}, baixaRejeitada, Motivos::Outros},
    {{toRetornoInstrucaoRejeitada}, instrucaoRejeitada, Motivos::Outros},
    {{toRetornoRegistroRecusado}, recusa, Motivos::Outros},
    {{}, {}, Motivos::Outros}};

inline constexpr Codigos codigos{
    .movimentos = movimentos, .ocorrencias = ocorrencias, .motivos = motivos, .desconhecida = toTipoOcorrenciaNenhum};

} // namespace Boleto::Pine
