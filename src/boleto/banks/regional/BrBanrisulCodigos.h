// The codes of Banrisul.
#pragma once

#include "boleto/codigos.h"

namespace Boleto::Banrisul {

inline constexpr Movimento movimentos400[] = {
    {toRemessaBaixar, u"02"},
    {toRemessaConcederAbatimento, u"04"},
    {toRemessaCancelarAbatimento, u"05"},
    {toRemessaAlterarVencimento, u"06"},
    {toRemessaProtestar, u"09"},
    {toRemessaSustarProtesto, u"10"},
    {toRemessaAlterarNumeroDiasProtesto, u"16"}};

inline constexpr Movimento movimentos240[] = {
    {toRemessaBaixar, u"02"},
    {toRemessaConcederAbatimento, u"04"},
    {toRemessaCancelarAbatimento, u"05"},
    {toRemessaAlterarVencimento, u"06"},
    {toRemessaProtestar, u"09"},
    {toRemessaCancelarInstrucaoProtestoBaixa, u"18"},
    {toRemessaCancelarInstrucaoProtesto, u"19"},
    {toRemessaOutrasOcorrencias, u"31"}};

inline constexpr Ocorrencia ocorrencias240[] = {
    {2, toRetornoRegistroConfirmado, u"02–Entrada Confirmada"},
    {3, toRetornoRegistroRecusado, u"03–Entrada Rejeitada"},
    {4, toRetornoTransferenciaCarteira, u"04–Reembolso e Transf. ou Transf. de Carteira"},
    {5, toRetornoReembolsoDevolucaoDescontoVendor, u"05–Reembolso e Devolucao Desconto e Vendor"},
    {6, toRetornoLiquidado, u"06–Liquidação"},
    {7, toRetornoLiquidadoParcialmente, u"07–Liquidação Parcial"},
    {9, toRetornoBaixado, u"09–Baixa"},
    {11, toRetornoTituloEmSer, u"11–Títulos em Carteira (em ser)"},
    {12, toRetornoAbatimentoConcedido, u"12–Confirmação Recebimento Instrução de Abatimento"},
    {13, toRetornoAbatimentoCancelado, u"13–Confirmação Recebimento Instrução de Cancelamento Abatimento"},
    {14, toRetornoVencimentoAlterado, u"14–Confirmação Recebimento Instrução Alteração de Vencimento"},
    {15, toRetornoProtestoImediatoFalencia, u"15–Confirmação de Protesto Imediato por Falencia"},
    {17, toRetornoLiquidadoAposBaixaOuNaoRegistro, u"17–Liquidação Após Baixa ou Liquidação Título Não Registrado"},
    {19, toRetornoRecebimentoInstrucaoProtestar, u"19–Confirmação Recebimento Instrução de Protesto"},
    {20, toRetornoInstrucaoCancelada, u"20–Confirmação Recebimento Instrução de Sustação/Cancelamento de Protesto"},
    {23, toRetornoEntradaEmCartorio, u"23–Remessa a Cartório"},
    {24, toRetornoReservado, u"24–Reservado"},
    {25, toRetornoBaixaPorProtesto, u"25–Protestado e Baixado"},
    {26, toRetornoInstrucaoRejeitada, u"26–Instrução Rejeitada"},
    {27, toRetornoDadosAlterados, u"27–Confirmação do Pedido de Alteração de Outros Dados"},
    {28, toRetornoDebitoTarifas, u"28–Débito de Tarifas/Custo"},
    {30, toRetornoAlteracaoDadosRejeitados, u"30–Alteração de Dados Rejeitada"},
    {999, toRetornoEmTransito, u"AB – Cobrança a Creditar (em trânsito)*"}};

inline constexpr Ocorrencia ocorrencias400[] = {
    {2, toRetornoRegistroConfirmado, u"02–Confirmação de entrada"},
    {3, toRetornoRegistroRecusado, u"03–Entrada Rejeitada"},
    {4, toRetornoBaixaLiquidadoEdital, u"04-Baixa de Título Liquidado por Edital"},
    {6, toRetornoLiquidado, u"06-Liquidação Normal"},
    {7, toRetornoLiquidadoParcialmente, u"07-Liquidação Parcial"},
    {8, toRetornoLiquidadoSaldoRestante, u"08-Baixa por Pagamento, Liquidação pelo Saldo"},
    {10, toRetornoBaixadoInstAgencia, u"10-Baixado Conforme Instruções"},
    {12, toRetornoAbatimentoConcedido, u"12-Concessão de Abatimento"},
    {13, toRetornoAbatimentoCancelado, u"13-Cancelamento de Abatimento"},
    {14, toRetornoVencimentoAlterado, u"14-Vencimento Alterado"},
    {15, toRetornoLiquidadoEmCartorio, u"15-Pagamento em Cartório"},
    {16, toRetornoDadosAlterados, u"16-Alteração de Dados"},
    {18, toRetornoAlteracaoInstrucao, u"18-Alteração de Instruções"},
    {19, toRetornoRecebimentoInstrucaoProtestar, u"19-Confirmação de Instrução Protesto"},
    {20, toRetornoInstrucaoCancelada, u"20-Confirmação de Instrução para Sustar Protesto"},
    {21, toRetornoAguardandoAutorizacaoProtestoEdital, u"21-Aguardando Autorização para Protesto por Edital"},
    {22, toRetornoProtestoSustado, u"22-Protesto Sustado por Alteração de Vencimento e Prazo de Cartório"},
    {23, toRetornoEntradaEmCartorio, u"23-Confirmação da Entrada em Cartório"},
    {25, toRetornoBaixadoPorDevolucao, u"25-Devolução, Liquidado Anteriormente"},
    {26, toRetornoDevolvidoPeloCartorio, u"26-Devolvido pelo Cartório - Erro de Informação"},
    {30, toRetornoCobrancaCreditar, u"30-Cobrança a Creditar"},
    {31, toRetornoTransitoPagoCartorio, u"31-Título em Trânsito pago em Cartório"},
    {32, toRetornoReembolsoTransferenciaDescontoVendor,
     u"32-Reembolso e Transferência Desconto e Vendor ou Carteira em Garantia"},
    {33, toRetornoReembolsoDevolucaoDescontoVendor, u"33-Reembolso e Devolução Desconto e Vendor"},
    {34, toRetornoReembolsoNaoEfetuado, u"34-Reembolso não Efetuado por Falta de Saldo"},
    {40, toRetornoBaixaPorProtesto, u"40-Baixa de Títulos Protestados"},
    {41, toRetornoDespesasProtesto, u"41-Despesas de Aponte"},
    {42, toRetornoRecebimentoInstrucaoAlterarDados, u"42-Alteração de Título"},
    {43, toRetornoRelacaoDeTitulos, u"43-Relação de Títulos"},
    {44, toRetornoDebitoMensalTarifasManutencaoTitulosVencidos, u"44-Manutenção Mensal"},
    {45, toRetornoSustacaoEnvioCartorio, u"45-Sustação de Cartório e Envio de Título a Cartório"},
    {46, toRetornoDebitoTarifas, u"46-Fornecimento de Formulário Pré-Impresso"},
    {47, toRetornoPagadorDDA, u"47-Confirmação de Entrada-Pagador DDA"},
    {68, toRetornoAcertoDadosRateioCredito, u"68-Acerto dos Dados do Rateio de Crédito"},
    {69, toRetornoCancelamentoDadosRateio, u"69-Cancelamento dos Dados do Rateio"},
    {999, toRetornoEmTransito, u"Outras ocorrências"}};

inline constexpr Motivo recusa[] = {
    {1, u"01-Código do Banco inválido"},
    {2, u"02-Agencia/Conta/Numero de controle - Invalido cobranca partilhada"},
    {4, u"04-Código do movimento nao permitido para a carteira"},
    {5, u"05-Código do movimento inválido"},
    {8, u"08-Nosso Número inválido"},
    {9, u"09-Nosso Número duplicado"},
    {10, u"10-Carteira inválida"},
    {15, u"15-Características da cobrança incompatíveis"},
    {16, u"16-Data de vencimento inválida"},
    {17, u"17-Data de vencimento anterior à data de emissão"},
    {18, u"18-Vencimento fora do prazo de operação"},
    {20, u"20-Valor do título inválido"},
    {21, u"21-Espécie do título inválida"},
    {23, u"23-Aceite inválido"},
    {24, u"24-Data da emissão inválida"},
    {25, u"25-Data da emissão posterior à data de entrada"},
    {26, u"26-Código de juros de mora inválido"},
    {27, u"27-Valor/taxa de juros de mora inválido"},
    {28, u"28-Código do desconto inválido"},
    {29, u"29-Valor do desconto maior ou igual ao valor do título"},
    {30, u"30-Desconto a conceder não confere"},
    {32, u"32-Valor do IOF inválido"},
    {33, u"33-Valor do abatimento inválido"},
    {34, u"34-Valor do abatimento maior ou igual ao valor do título"},
    {37, u"37-Código para protesto inválido - rejeita o título se o campo for diferente de branco,0,1 ou 3"},
    {38, u"38-Prazo para protesto inválido"},
    {39, u"39-Pedido de protesto não permitido para o título - não permite protesto para as carteiras R,S,N e X"},
    {40, u"40-Título com ordem de protesto emitida"},
    {41, u"41-Pedido de cancelamento/sustação para título sem instrução de protesto"},
    {42, u"42-Código para baixa/devolução ou instrução inválido - verifica se o código é branco,0,1 ou 2"},
    {43, u"43-Prazo para baixa/devolução inválido"},
    {44, u"44-Código da moeda inválido"},
    {45, u"45-Nome do pagador não informado"},
    {46, u"46-Tipo/número de inscrição do pagador inválidos"},
    {47, u"47-Endereço do pagador não informado"},
    {48, u"48-CEP inválido"},
    {49, u"49-CEP sem praça de cobrança (não localizado)"},
    {50, u"50-CEP referente a um banco correspondente"},
    {52, u"52-Unidade da federação inválida"},
    {53, u"53-Tipo/número de inscrição do sacador/avalista inválidos"},
    {54, u"54-Sacador/avalista não informado"},
    {57, u"57-Código da multa inválido"},
    {58, u"58-Data da multa inválida"},
    {59, u"59-Valor/percentual da multa inválido"},
    {60, u"60-Movimento para título não cadastrado"},
    {62, u"62-Tipo de impressão inválido - Segmento 3S - Analisar motivos(*)"},
    {63, u"63-Entrada para título já cadastrado"},
    {79, u"79-Data de juros de mora inválida"},
    {80, u"80-Data do desconto inválida"},
    {81, u"81-Tentativas de débito esgotadas - baixado"},
    {83, u"83-Limite excedido"},
    {84, u"84-Número de autorização inexistente"},
    {86, u"86-Seu número inválido (para retorno de alteração)"}};

inline constexpr Motivo baixa[] = {
    {9, u"Comandado Banco"},
    {10, u"Comandado cliente Arquivo"},
    {11, u"Comandado cliente On-Line"},
    {12, u"Decurso prazo - cliente"},
    {u"AA", u"Baixa por pagamento"}};

inline constexpr Motivo tarifas[] = {
    {1, u"Tarifa de extrato de posição"},
    {2, u"Tarifa de manutenção de título vencido"},
    {3, u"Tarifa de sustação e envio para cartório"},
    {4, u"Tarifa de protesto"},
    {5, u"Tarifa de outras instruções"},
    {6, u"Tarifa de outras ocorrências(Registro/Liquidação)"},
    {7, u"Tarifa de envio de duplicata ao sacado"},
    {8, u"Custas de protesto"},
    {9, u"Custas de Sustação de Protesto"},
    {10, u"Custas do cartório distribuidor"},
    {11, u"Reservado"},
    {u"AA", u"Tarifa de formulário Pré-Impresso"}};

inline constexpr Motivo liquidacao[] = {
    {1, u"Por saldo - Reservado"},
    {2, u"Por conta (parcial)"},
    {3, u"No próprio banco"},
    {4, u"Compensação Eletrônica"},
    {5, u"Compensação Convencional"},
    {6, u"Por meio Eletrônico"},
    {7, u"Reservado"},
    {8, u"Em Cartório"}};

inline constexpr Motivo entrada[] = {
    {u"A4", u"Sacado DDA"}};

inline constexpr Motivo emSer[] = {
    {70, u"Título não selecionado por erro no CNPJ/CPF ou endereço"},
    {76, u"Banco aguarda cópia autenticada do documento"},
    {77, u"Título selecionado falta seu número"},
    {78, u"Título rejeitado pelo cartório por estar irregular"},
    {79, u"Título não selecionado - praça não atendida"},
    {80, u"Cartório aguarda autorização para protestar por edital"},
    {90, u"Protesto sustado por solicitação do cedente"},
    {91, u"Protesto sustado por alteração no vencimento"},
    {92, u"Aponte cobrado de título sustado"},
    {93, u"Protesto sustado por alteração no prazo do protesto"},
    {95, u"Entidade Pública"},
    {97, u"Título em cartório"}};

inline constexpr Motivos motivos[] = {
    {{toRetornoRegistroRecusado, toRetornoInstrucaoRejeitada, toRetornoAlteracaoDadosRejeitados}, recusa,
      Motivos::Outros},
    {{toRetornoBaixado}, baixa, Motivos::Outros},
    {{toRetornoDebitoTarifas}, tarifas, Motivos::Outros},
    {{toRetornoLiquidado, toRetornoLiquidadoAposBaixaOuNaoRegistro}, liquidacao, Motivos::Outros},
    {{toRetornoRegistroConfirmado}, entrada, Motivos::Outros},
    {{toRetornoTituloEmSer}, emSer, Motivos::Outros},
    {{}, {}, Motivos::Outros}};

inline constexpr Codigos codigos400{
    .movimentos = movimentos400, .ocorrencias = ocorrencias400, .motivos = motivos};

inline constexpr Codigos codigos240{
    .movimentos = movimentos240, .ocorrencias = ocorrencias240, .motivos = motivos, .movimentosLidos = movimentos400};

} // namespace Boleto::Banrisul
