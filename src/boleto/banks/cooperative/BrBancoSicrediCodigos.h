// The codes of Sicredi.
#pragma once

#include "boleto/codigos.h"

namespace Boleto::Sicredi {

inline constexpr Movimento movimentos400[] = {
    {toRemessaBaixar, u"02"},
    {toRemessaConcederAbatimento, u"04"},
    {toRemessaCancelarAbatimento, u"05"},
    {toRemessaAlterarVencimento, u"06"},
    {toRemessaProtestar, u"09"},
    {toRemessaCancelarInstrucaoProtestoBaixa, u"18"},
    {toRemessaCancelarInstrucaoProtesto, u"19"},
    {toRemessaOutrasOcorrencias, u"31"},
    {toRemessaNegativacaoSerasa, u"45"},
    {toRemessaExcluirNegativacaoSerasa, u"75"},
    {toRemessaExcluirNegativacaoSerasaBaixar, u"76"}};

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
    {toRemessaAlterarJurosMora, u"12"},
    {toRemessaDispensarJuros, u"13"},
    {toRemessaAlterarDesconto, u"16"},
    {toRemessaNaoConcederDesconto, u"17"},
    {toRemessaOutrasOcorrencias, u"31"},
    {toRemessaNegativacaoSerasa, u"45"},
    {toRemessaExcluirNegativacaoSerasa, u"75"},
    {toRemessaExcluirNegativacaoSerasaBaixar, u"76"}};

inline constexpr Ocorrencia ocorrencias240[] = {
    {7, toRetornoRecebimentoInstrucaoConcederDesconto, u"07-Confirmação do Recebimento da Instrução de desconto"},
    {8, toRetornoRecebimentoInstrucaoCancelarDesconto, u"08-Confirmação do Recebimento do Cancelamento do desconto"},
    {24, toRetornoRetiradoDeCartorio, u"24-Retirada de Cartório e Manutenção em Carteira"},
    {25, toRetornoBaixaPorProtesto, u"25-Protestado e Baixado"},
    {26, toRetornoInstrucaoRejeitada, u"26-Instrução Rejeitada"},
    {27, toRetornoAlteracaoUsoCedente, u"27-Confirmação do Pedido de Alteração de Outros Dados"},
    {36, toRetornoBaixaRejeitada, u"36-Baixa Rejeitada"},
    {51, toRetornoTituloDDAReconhecidoPagador, u"51-Título Dda Reconhecido Pelo Pagador"},
    {52, toRetornoTituloDDANaoReconhecidoPagador, u"52-Título Dda não Reconhecido Pelo Pagador"},
    {91, toRetornoIntensaoPagamento, u"07-Intenção de pagamento"}};

inline constexpr Ocorrencia ocorrencias400[] = {
    {7, toRetornoIntensaoPagamento, u"07-Intenção de pagamento"},
    {10, toRetornoBaixadoInstAgencia, u"10-Baixado Conforme Instruções da Cooperativa de Crédito"},
    {15, toRetornoLiquidadoEmCartorio, u"15-Liquidação em Cartório"},
    {24, toRetornoEntradaRejeitaCEPIrregular, u"24-Entrada Rejeitada Por Cep Irregular"},
    {27, toRetornoBaixaRejeitada, u"27-Baixa Rejeitada"},
    {29, toRetornoRejeicaoSacado, u"29-Rejeição do Pagador"},
    {32, toRetornoInstrucaoRejeitada, u"32-Instrução Rejeitada"},
    {33, toRetornoAlteracaoDadosNovaEntrada, u"33-Confirmação de Pedido de Alteração de Outros Dados"},
    {34, toRetornoRetiradoDeCartorio, u"34-Retirado de Cartório e Manutenção em Carteira"},
    {35, toRetornoAceiteSacado, u"35-Aceite do Pagador"}};

inline constexpr Ocorrencia ocorrencias[] = {
    {2, toRetornoRegistroConfirmado, u"02-Entrada Confirmada"},
    {3, toRetornoRegistroRecusado, u"03-Entrada Rejeitada"},
    {6, toRetornoLiquidado, u"06-Liquidação"},
    {9, toRetornoBaixadoViaArquivo, u"09-Baixa"},
    {10, toRetornoBaixadoInstAgencia, u"10-Baixado Conforme Instruções da Cooperativa de Crédito"},
    {12, toRetornoRecebimentoInstrucaoConcederAbatimento, u"12-Confirmação do Recebimento Instrução de Abatimento"},
    {13, toRetornoRecebimentoInstrucaoCancelarAbatimento,
     u"13-Confirmação do Recebimento Instrução de Cancelamento Abatimento"},
    {14, toRetornoRecebimentoInstrucaoAlterarVencimento,
     u"14-Confirmação do Recebimento Instrução Alteração de Vencimento"},
    {17, toRetornoLiquidadoAposBaixaOuNaoRegistro, u"17-Liquidação após Baixa ou Liquidação Título não Registrado"},
    {19, toRetornoRecebimentoInstrucaoProtestar, u"19-Confirmação do Recebimento Instrução de Protesto"},
    {20, toRetornoRecebimentoInstrucaoSustarProtesto,
     u"20-Confirmação do Recebimento Instrução de Sustação/Cancelamento de Protesto"},
    {23, toRetornoEntradaEmCartorio, u"23-Entrada de Título em Cartório"},
    {28, toRetornoDebitoTarifas, u"28-Débito de Tarifas Custas"},
    {30, toRetornoAlteracaoDadosRejeitados, u"30-Alteração Rejeitada"},
    {78, toRetornoConfRecPedidoNegativacao, u"78-Confirmação de Recebimento de Pedido de Negativação"},
    {79, toRetornoConfRecPedidoExclusaoNegativacao,
     u"79-Confirmação de Recebimento de Pedido Exclusão de Negativação"},
    {80, toRetornoConfEntradaNegativacao, u"80-Confirmação de Entrada de Negativação"},
    {81, toRetornoEntradaNegativacaoRejeitada, u"81-Entrada de Negativação Rejeitada"},
    {82, toRetornoConfExclusaoNegativacao, u"82-Confirmação de Exclusão de Negativação"},
    {83, toRetornoExclusaoNegativacaoRejeitada, u"83-Exclusão de Negativação Rejeitada"},
    {84, toRetornoExcusaoNegativacaoOutrosMotivos, u"84-Exclusão de Negativação por Outros Motivos"},
    {85, toRetornoOcorrenciaInfOutrosMotivos, u"85-Ocorrência Informacional por Outros Motivos"},
    {9, toRetornoBaixado, u"09-Baixa"}};

inline constexpr Motivo recusa240[] = {
    {1, u"01 - Código do banco inválido"},
    {2, u"02 - Código do registro detalhe inválido"},
    {3, u"03 - Código do segmento inválido"},
    {4, u"04 - Código de movimento não permitido para carteira"},
    {5, u"05 - Código de movimento inválido"},
    {6, u"06 - Tipo/número de inscrição do beneficiário inválidos"},
    {7, u"07 - Agência/conta/DV inválido"},
    {8, u"08 - Nosso número inválido"},
    {9, u"09 - Nosso número duplicado"},
    {10, u"10 - Carteira inválida"},
    {11, u"11 - Forma de cadastramento do título inválida"},
    {12, u"12 - Tipo de documento inválido"},
    {13, u"13 - Identificação da emissão do boleto inválida"},
    {14, u"14 - Identificação da distribuição do boleto inválida"},
    {15, u"15 - Características da cobrança incompatíveis"},
    {16, u"16 - Data de vencimento inválida"},
    {17, u"17 - Data de vencimento anterior à data de emissão"},
    {18, u"18 - Vencimento fora do prazo de operação"},
    {19, u"19 - Título a cargo de bancos correspondentes com vencimento inferior a XX dias"},
    {20, u"20 - Valor do título inválido"},
    {21, u"21 - Espécie do título inválida"},
    {22, u"22 - Espécie do título não permitida para a carteira"},
    {23, u"23 - Aceite inválido"},
    {24, u"24 - Data da emissão inválida"},
    {25, u"25 - Data da emissão posterior à data de entrada"},
    {26, u"26 - Código de juros de mora inválido"},
    {27, u"27 - Valor/taxa de juros de mora inválido"},
    {28, u"28 - Código do desconto inválido"},
    {29, u"29 - Valor do desconto maior ou igual ao valor do título"},
    {30, u"30 - Desconto a conceder não confere"},
    {31, u"31 - Concessão de desconto - já existe desconto anterior"},
    {32, u"32 - Valor do IOF inválido"},
    {33, u"33 - Valor do abatimento inválido"},
    {34, u"34 - Valor do abatimento maior ou igual ao valor do título"},
    {35, u"35 - Abatimento a conceder não confere"},
    {36, u"36 - Concessão de abatimento - já existe abatimento anterior"},
    {37, u"37 - Código para protesto inválido"},
    {38, u"38 - Prazo para protesto inválido"},
    {39, u"39 - Pedido de protesto não permitido para o título"},
    {40, u"40 - Título com ordem de protesto emitida"},
    {41, u"41 - Pedido de cancelamento/sustação para título sem instrução de protesto"},
    {42, u"42 - Código para baixa/devolução inválido"},
    {43, u"43 - Prazo para baixa/devolução inválido"},
    {44, u"44 - Código da moeda inválido"},
    {45, u"45 - Nome do pagador não informado"},
    {46, u"46 - Tipo/número de inscrição do pagador inválidos"},
    {47, u"47 - Endereço do pagador não informado"},
    {48, u"48 - CEP inválido"},
    {49, u"49 - CEP sem praça de cobrança (não localizado)"},
    {50, u"50 - CEP referente a um banco correspondente"},
    {51, u"51 - CEP incompatível com a unidade da federação"},
    {52, u"52 - Unidade da federação inválida"},
    {53, u"53 - Tipo/número de inscrição do sacador/avalista inválidos"},
    {54, u"54 - Sacador/avalista não informado"},
    {55, u"55 - Nosso número no banco correspondente não informado"},
    {56, u"56 - Código do banco correspondente não informado"},
    {57, u"57 - Código da multa inválido"},
    {58, u"58 - Data da multa inválida"},
    {59, u"59 - Valor/percentual da multa inválido"},
    {60, u"60 - Movimento para título não cadastrado"},
    {61, u"61 - Alteração da agência cobradora/DV inválida"},
    {62, u"62 - Tipo de impressão inválido"},
    {63, u"63 - Entrada para título já cadastrado"},
    {64, u"64 - Número da linha inválido"},
    {79, u"79 - Data de juros de mora inválida"},
    {80, u"80 - Data do desconto inválida"},
    {84, u"84 - Número de autorização inexistente"},
    {85, u"85 - Título com pagamento vinculado"},
    {86, u"86 - Seu número inválido"},
    {87, u"87 - e-mail/SMS enviado"},
    {88, u"88 - e-mail lido"},
    {89, u"89 - E-mail/SMS devolvido - endereço ou número incorreto"},
    {90, u"90 - E-mail devolvido - caixa postal cheia"},
    {91, u"91 - E-mail/número do celular do pagador não informado"},
    {92, u"92 - Pagador optante por boleto eletrônico - e-mail não enviado"},
    {93, u"93 - Código para emissão de boleto não permite envio de e-mail"},
    {94, u"94 - Código da carteira inválido para envio de e-mail"},
    {95, u"95 - Contrato não permite o envio de e-mail"},
    {96, u"96 - Número de contrato inválido"},
    {97, u"97 - Rejeição da alteração do prazo limite de recebimento (a data deve ser informada no campo 28.3.p)"},
    {98, u"98 - Rejeição de dispensa do prazo limite de recebimento"},
    {99, u"99 - Rejeição da alteração do número do título dado pelo cedente"},
    {u"A1", u"A1 - Rejeição da alteração do número controle do participante"},
    {u"A2", u"A2 - Rejeição da alteração dos dados do sacado"},
    {u"A3", u"A3 - Rejeição da alteração dos dados do sacador/avalista"},
    {u"A4", u"A4 - Sacado DDA"},
    {u"A5", u"A5 - Registro Rejeitado – Título já Liquidado"},
    {u"A6", u"A6 -  Código do Convenente Inválido ou Encerrado"},
    {u"A7", u"A7 -  Título já se encontra na situação Pretendida"},
    {u"A8", u"A8 -  Valor do Abatimento inválido para cancelamento"}};

inline constexpr Motivo liquidacao240[] = {
    {1, u"01 - Por saldo"},
    {2, u"02 - Por conta"},
    {3, u"03 - Liquidação no guichê de caixa em dinheiro"},
    {4, u"04 - Compensação eletrônica"},
    {5, u"05 - Compensação convencional"},
    {6, u"06 - Por meio eletrônico"},
    {7, u"07 - Após feriado local"},
    {8, u"08 - Em cartório"},
    {30, u"30 - Liquidação no guichê de caixa em cheque"},
    {31, u"31 - Liquidação em banco correspondente"}};

inline constexpr Motivo baixa240[] = {
    {9, u"09 - Comandada banco"},
    {10, u"10 - Comandada cliente arquivo"},
    {11, u"11 - Comandada cliente on-line"},
    {12, u"12 - Decurso prazo - cliente"},
    {13, u"13 - Decurso prazo - banco"},
    {14, u"14 - Protestado"},
    {15, u"15 - Título excluído"}};

inline constexpr Motivo tarifas240[] = {
    {1, u"01 - Tarifa de extrato de posição"},
    {2, u"02 - Tarifa de manutenção de título vencido"},
    {3, u"03 - Tarifa de sustação"},
    {4, u"04 - Tarifa de protesto"},
    {5, u"05 - Tarifa de outras instruções"},
    {6, u"06 - Tarifa de outras ocorrências"},
    {8, u"08 - Custas de protesto"},
    {9, u"09 - Custas de sustação de protesto"},
    {10, u"10 - Custas de cartório distribuidor"},
    {11, u"11 - Custas de edital"},
    {12, u"12 - Tarifa sobre devolução de título vencido"},
    {13, u"13 - Tarifa sobre registro cobrada na baixa/liquidação"},
    {17, u"17 - Tarifa sobre prorrogação de vencimento"},
    {18, u"18 - Tarifa sobre alteração de abatimento/desconto"},
    {19, u"19 - Tarifa sobre arquivo mensal (Em ser)"},
    {20, u"20 - Tarifa sobre emissão de bloqueto pré-emitido pelo banco"},
    {u"S4", u"S4 - Tarifa de Inclusão Negativação"},
    {u"S5", u"S5 - Tarifa de Exclusão Negativação"}};

inline constexpr Motivos motivos240[] = {
    {{toRetornoAlteracaoDadosRejeitados, toRetornoInstrucaoRejeitada, toRetornoRegistroConfirmado,
      toRetornoRegistroRecusado}, recusa240, Motivos::Outros, 2, u" - Outros motivos"},
    {{toRetornoBaixado, toRetornoBaixadoViaArquivo}, baixa240, Motivos::Segue},
    {{toRetornoBaixado, toRetornoBaixadoViaArquivo, toRetornoLiquidado, toRetornoLiquidadoAposBaixaOuNaoRegistro},
      liquidacao240, Motivos::Outros, 2, u" - Outros motivos"},
    {{toRetornoDebitoTarifas}, tarifas240, Motivos::Outros, 2, u" - Outros motivos"},
    {{}, {}, Motivos::Outros, 2, u" - Outros motivos"}};

inline constexpr Motivo abatimentoCancelado[] = {
    {0, u"00-Ocorrência aceita, abatimento cancelado"}};

inline constexpr Motivo abatimentoConcedido[] = {
    {0, u"00-Ocorrência aceita, abatimento concedido"}};

inline constexpr Motivo alteracaoDadosRejeitados[] = {
    {1, u"01-Código do Banco inválido"},
    {5, u"05-Código da ocorrência não numérico"},
    {8, u"08-Nosso número inválido"},
    {15, u"15-Agência\\Carteira\\Conta\\nosso número inválidos"},
    {28, u"28-Não implementado"},
    {29, u"29-Valor do desconto maior/igual ao valor do título"},
    {33, u"33-Valor do abatimento inválido"},
    {34, u"34-Valor do abatimento maior/igual ao valor do título"},
    {38, u"38-Prazo para protesto inválido"},
    {39, u"39-Pedido de protesto não permitido para o título"},
    {40, u"40-Título com ordem de protesto emitido"},
    {60, u"60-Movimento para título não cadastrado"},
    {u"C5", u"C5-Título rejeitado pela centralizadora"},
    {u"C6", u"C6-Título já liquidado"},
    {u"C7", u"C7-Título já baixado"}};

inline constexpr Motivo baixadoInstAgencia[] = {
    {0, u"00-Ocorrência aceita, baixado cfe. instruções na agência"},
    {14, u"14-Titulo protestado"}};

inline constexpr Motivo baixadoViaArquivo[] = {
    {0, u"00-Ocorrência aceita, baixado automaticamente via arquivo"}};

inline constexpr Motivo baixaRejeitada[] = {
    {0, u"00-Ocorrência aceita, baixa rejeitada"},
    {7, u"07-Agência\\Conta\\dígito inválidos"},
    {8, u"08-Nosso número inválido"},
    {10, u"10-Carteira inválida"},
    {15, u"15-Agência\\Carteira\\Conta\\nosso número inválidos"},
    {40, u"40-Título com ordem de protesto emitida"},
    {60, u"60-Movimento para título não cadastrado"},
    {u"A1", u"A1-Praça do sacado não cadastrada"},
    {u"C5", u"C5-Título rejeitado pela centralizadora"},
    {u"C6", u"C6-Título já liquidado"},
    {u"C7", u"C7-Título já baixado"}};

inline constexpr Motivo debitoTarifas[] = {
    {3, u"03-Tarifa de sustação"},
    {4, u"04-Tarifa de protesto"},
    {8, u"08-Tarifa de custas de protesto"},
    {u"A9", u"A9-Tarifa de manutenção de título vencido"},
    {u"B1", u"B1-Tarifa de baixa da carteira"},
    {u"B2", u"B2-Não implementado"},
    {u"B3", u"B3-Tarifa de registro de entrada do título"},
    {u"E1", u"E1-Não implementado"},
    {u"F5", u"F5-Tarifa de entrada na rede SICREDI"},
    {u"S4", u"S4-Tarifa de inclusão negativação"},
    {u"S5", u"S5-Tarifa de exclusão negativação"}};

inline constexpr Motivo entradaEmCartorio[] = {
    {u"G2", u"G2-Título aceito: sem a assinatura do sacado"},
    {u"G3", u"G3-Título aceito: rasurado ou rasgado"},
    {u"G4", u"G4-Título aceito: falta título(agência cedente deverá enviá-lo)"},
    {u"G6", u"G6-Título aceito: sem endosso ou cedente irregular"},
    {u"G7", u"G7-Título aceito: valor por extenso diferente do valor numérico"}};

inline constexpr Motivo entradaRejeitaCEPIrregular[] = {
    {48, u"48-CEP irregular"}};

inline constexpr Motivo instrucaoRejeitada[] = {
    {1, u"01-Código do Banco inválido"},
    {2, u"02-Código do registro detalhe inválido"},
    {3, u"03-Código da ocorrência inválido"},
    {4, u"04-Código de ocorrência não permitida para a carteira"},
    {5, u"05-Código de ocorrência não numérico"},
    {7, u"07-Agência/Conta/dígito inválidos"},
    {8, u"08-Nosso número inválido"},
    {10, u"10-Carteira inválida"},
    {15, u"15-Características da cobrança incompatíveis"},
    {16, u"16-Data de vencimento inválida"},
    {17, u"17-Data de vencimento anterior a data de emissão"},
    {21, u"21-Espécie do Título inválida"},
    {22, u"22-Espécie não permitida para a carteira"},
    {24, u"24-Data de emissão inválida"},
    {29, u"29-Valor do desconto maior/igual ao valor do Título"},
    {31, u"31-Concessão de desconto - Já existe desconto anterior"},
    {33, u"33-Valor do abatimento inválido"},
    {34, u"34-Valor do abatimento maior/igual ao valor do Título"},
    {36, u"36-Concessão abatimento - Já existe abatimento anterior"},
    {38, u"38-Prazo para protesto inválido"},
    {39, u"39-Pedido de protesto não permitido para o Título"},
    {40, u"40-Título com ordem de protesto emitido"},
    {41, u"41-Pedido cancelamento/sustação sem instrução de protesto"},
    {45, u"45-Nome do Sacado não informado"},
    {46, u"46-Tipo/número de inscrição do Sacado inválidos"},
    {47, u"47-Endereço do sacado não informado"},
    {60, u"60-Movimento para Título não cadastrado"},
    {u"A1", u"A1-Praça do sacado não cadastrada"},
    {u"A2", u"A2-Tipo de cobrança do título divergente com a praça do sacado"},
    {u"A3",
     u"A3-Cooperativa/agência depositária divergente: atualiza o cadastro de praças da Coop./agência "
     u"beneficiária"},
    {u"A4", u"A4-Cedente não cadastrado ou possui CNPJ/CPF inválido"},
    {u"A5", u"A5-Pagador não cadastrado"},
    {u"A6", u"A6-Data da instrução inválida"},
    {u"B4", u"B4-Tipo de moeda inválido"},
    {u"B5", u"B5-Tipo de desconto ou juros inválido"},
    {u"B6", u"B6-Mensagem padrão não cadastrada"},
    {u"B7", u"B7-Seu número inválido"},
    {u"B8", u"B8-Percentual de multa inválido"},
    {u"B9", u"B9-Valor ou percentual de juros inválido"},
    {u"C4", u"C4-Título ainda não foi confirmado pela centralizadora"},
    {u"C5", u"C5-Título rejeitado pela centralizadora"},
    {u"C6", u"C6-Título já liquidado"},
    {u"C7", u"C7-Título já baixado"},
    {u"C8", u"C8-A mesma instrução aguarda confirmação"},
    {u"C9", u"C9-Não há abatimento concedido e confirmado"},
    {u"D1", u"D1-Título dentro do prazo de vencimento"},
    {u"D2", u"D2-Espécie de documento não permite protesto/negativação de título"},
    {u"F3", u"F3-Título caucionado ou descontado"},
    {u"F7", u"F7-Falta comprovante da prestação de serviço"},
    {u"F8", u"F8-Nome do beneficiário incompleto ou incorreto"},
    {u"F9", u"F9-CNPJ/CPF incompatível com o nome"},
    {u"G1", u"G1-CNPJ/CPF do sacador incompatível com a espécie"},
    {u"G4", u"G4-Título aceito: Falta título (cooperativa/ag. beneficiária deverá enviá-lo)"},
    {u"G5", u"G5-Praça de pagamento incompatível com o endereço"},
    {u"G8", u"G8-Saldo maior que o valor do título"},
    {u"G9", u"G9-Tipo de endosso inválido"},
    {u"H1", u"H1-Nome do pagador incompleto ou incorreto"},
    {u"I9", u"I9-Confirmar se são dois emitentes"},
    {u"J3", u"J3-Rua ou número inexistente"},
    {u"J8", u"J8-Erro de preenchimento do título"},
    {u"K1", u"K1-Título apresentado em duplicidade"},
    {u"K9", u"K9-Título de outra jurisdição"},
    {u"L3", u"L3-Apresentante não aceita publicação de edital"},
    {u"L4", u"L4-Dados do pagador em branco ou inválidos"},
    {u"L6", u"L6-Tipo de comando de instrução inválida para beneficiário pessoa física."}};

inline constexpr Motivo liquidado[] = {
    {0, u"00-Ocorrência aceita, liquidação normal"},
    {u"A8", u"A8-Recebimento da liquidação fora da rede Sicredi - via compensação eletrônica"},
    {u"C6", u"C6-Título já Liquidado"},
    {u"C7", u"C7-Título já baixado"},
    {u"H5", u"H5-Recebimento de liquidação fora da rede Sicredi - VLB Inferior - Via compensação"},
    {u"H6", u"H6-Recebimento de liquidação fora da rede Sicredi - VLB Superior - Via compensação"},
    {u"H8", u"H8-Recebimento de liquidação fora da rede Sicredi - Contingência Via Compe"},
    {u"X0", u"X0-Pago com cheque"},
    {u"X1", u"X1-Regularização centralizadora - Rede Sicredi"},
    {u"X2", u"X2-Regularização centralizadora - Compensação"},
    {u"X3", u"X3-Regularização centralizadora - Banco correspondente"},
    {u"X4", u"X4-Regularização centralizadora - VLB Inferior - via Compensação"},
    {u"X5", u"X5-Regularização centralizadora - VLB Superior - via Compensação"},
    {u"X6", u"X6-Pago com cheque - bloqueado 24 horas"},
    {u"X7", u"X7-Pago com cheque - bloqueado 48 horas"},
    {u"X8", u"X8-Pago com cheque - bloqueado 72 horas"},
    {u"X9", u"X9-Pago com cheque - bloqueado 96 horas"},
    {u"XA", u"XA-Pago com cheque - bloqueado 120 horas"},
    {u"XB", u"XB-Pago com cheque - bloqueado 144 horas"}};

inline constexpr Motivo liquidadoAposBaixaOuNaoRegistro[] = {
    {0, u"00-Ocorrência aceita, liquidação após baixa"},
    {u"A8", u"A8-Recebimento da liquidação fora da rede Sicredi - via compensação eletrônica"},
    {u"C6", u"C6-Título já liquidado"},
    {u"C7", u"C7-Título já baixado"},
    {u"H5", u"H5-Recebimento de liquidação fora da rede Sicredi - VLB Inferior - via compensação"},
    {u"H6", u"H6-Recebimento de liquidação fora da rede Sicredi - VLB Superior - via compensação"},
    {u"H8", u"H8-Recebimento de liquidação fora da rede Sicredi - Contingência via compe"}};

inline constexpr Motivo liquidadoEmCartorio[] = {
    {0, u"00-Ocorrência aceita, liquidação em cartório"}};

inline constexpr Motivo ocorrenciasDoSacado[] = {
    {u"M2", u"M2-Não reconhecimento da dívida pelo sacado"}};

inline constexpr Motivo recebimentoInstrucaoProtestar[] = {
    {u"A", u"A-Aceito"},
    {u"D", u"D-Desprezado"}};

inline constexpr Motivo recebimentoInstrucaoSustarProtesto[] = {
    {0, u"00-Ocorrência aceita, sustação de protesto"}};

inline constexpr Motivo registroConfirmado[] = {
    {0, u"00-Ocorrência aceita, entrada confirmada"}};

inline constexpr Motivo registroRecusado[] = {
    {2, u"02-Código do registro detalhe inválido"},
    {3, u"03-Código da ocorrência inválido"},
    {4, u"04-Código da ocorrência não permitida para a carteira"},
    {5, u"05-Código de ocorrência não numérico"},
    {8, u"08-Nosso número inválido"},
    {9, u"09-Nosso número duplicado"},
    {10, u"10-Carteira inválida"},
    {16, u"16-Data de vencimento inválida"},
    {18, u"18-Vencimento fora do prazo de operação"},
    {20, u"20-Valor do título inválido"},
    {21, u"21-Espécie do Título inválida"},
    {22, u"22-Espécie não permitida para a carteira"},
    {24, u"24-Data de emissão inválida"},
    {38, u"38-Prazo para protesto inválido"},
    {44, u"44-Código da moeda inválido"},
    {45, u"45-Nome do Sacado não informado"},
    {46, u"46-Tipo/número de inscrição do Sacado inválidos"},
    {47, u"47-Endereco do sacado não informado"},
    {48, u"48-CEP Inválido"},
    {49, u"49-CEP sem praça de cobrança (não localizado)"},
    {50, u"50-CEP referente a um Banco correspondente"},
    {63, u"63-Entrada para título já cadastrado"},
    {u"A1", u"A1-Praça do sacado não cadastrada"},
    {u"A2", u"A2-Tipo de cobrança do título divergente com a praça do sacado"},
    {u"A3", u"A3-Agência depositária divergente: atualiza o cadastro de praças da agência cedente"},
    {u"A4",
     u"A4-Beneficiário não cadastrado ou possui CNPJ/CPF inválido (Título emitido contendo Sacado e Emitente "
     u"iguais)"},
    {u"A6", u"A6-Data da instrução inválida"},
    {u"B4", u"B4-Tipo de moeda inválido"},
    {u"B5", u"B5-Tipo de desconto ou juros inválido"},
    {u"B6", u"B6-Mensagem padrão não cadastrada"},
    {u"B7", u"B7-Seu número inválido"},
    {u"B8", u"B8-Percentual de multa inválido"},
    {u"B9", u"B9-Valor ou percentual de juros inválido"},
    {u"C1", u"C1-Data limite do desconto inválida"},
    {u"C2", u"C2-Aceite inválido"},
    {u"C3", u"C3-Campo alterado na instrução 31 inválido"},
    {u"C4", u"C4-Título ainda não foi confirmado pela centralizadora"},
    {u"C5", u"C5-Título rejeitado pela centralizadora"},
    {u"C6", u"C6-Título já liquidado"},
    {u"C7", u"C7-Título já baixado"},
    {u"C8", u"C8-A mesma instrução aguarda confirmação"},
    {u"C9", u"C9-Não há abatimento concedido e confirmado"},
    {u"D5", u"D5-Quantidade de boletos pré-impressos inválida"},
    {u"D7", u"D7-Cidade ou estado do pagador não informado"},
    {u"D9", u"D9-Registro mensagem para título não cadastrado"},
    {u"F6", u"F6-Nosso número ou parcela fora de sequência"},
    {u"H7", u"H7-A espécie exige beneficiário ou avalista pessoa jurídica"},
    {u"H9", u"H9-Dados do título não conferem com o arquivo"},
    {u"I1", u"I1-Pagador e sacador/avalista são a mesma pessoa"},
    {u"I2", u"I2-Aguardar um dia útil após o vencimento para protestar"},
    {u"I3", u"I3-Data do vencimento rasurada"},
    {u"I4", u"I4-Vencimento por extenso não confere"},
    {u"I5", u"I5-Falta a data de vencimento"},
    {u"I6", u"I6-Duplicata sem comprovante autenticado ou declaração"},
    {u"I7", u"I7-Comprovante ilegível"},
    {u"I8", u"I8-Nome não confere com o do emitente ou pagador"},
    {u"I9", u"I9-Confirmar se são 2 emitentes. Se sim, indicar os dados dos 2"},
    {u"J1", u"J1-Endereço do pagador igual ao do sacador ou portador"},
    {u"J2", u"J2-Endereço do apresentante incompleto"},
    {u"J3", u"J3-Rua ou número inexistente"},
    {u"J4", u"J4-Falta endosso do favorecido"},
    {u"J5", u"J5-Data da emissão rasurada"},
    {u"J6", u"J6-Falta a assinatura do sacador"},
    {u"J7", u"J7-Nome do apresentante não informado ou incorreto"},
    {u"J8", u"J8-Erro de preenchimento do título"},
    {u"J9", u"J9-Direito de regresso vencido"},
    {u"K1", u"K1-Título apresentado em duplicidade"},
    {u"K2", u"K2-Título já protestado"},
    {u"K3", u"K3-Letra de câmbio vencida sem aceite"},
    {u"K4", u"K4-Falta declaração de saldo assinada"},
    {u"K5", u"K5-Contrato de câmbio sem conta gráfica"},
    {u"K6", u"K6-Falta o documento físico"},
    {u"K7", u"K7-Pagador falecido"},
    {u"K8", u"K8-Pagador apresentou quitação"},
    {u"K9", u"K9-Título de outra jurisdição"},
    {u"L1", u"L1-Emissão anterior à concordata do pagador"},
    {u"L2", u"L2-Pagador consta da lista de falências"},
    {u"L3", u"L3-Apresentante não aceita publicação de edital"},
    {u"L4", u"L4-Dados do pagador em branco ou inválidos"},
    {u"L7", u"L7-Não permitido cadastro de boleto com negativação automática e protesto automático simultaneamente"}};

inline constexpr Motivo vencimentoAlterado[] = {
    {0, u"00-Ocorrência aceita, vencimento alterado"}};

inline constexpr Motivo entradaNegativacaoRejeitada[] = {
    {u"S1", u"S1 – Rejeitado pela empresa de negativação parceira."}};

inline constexpr Motivo excusaoNegativacaoOutrosMotivos[] = {
    {u"N1", u"N1-Decurso de Prazo"},
    {u"N2", u"N2-Determinação Judicial"},
    {u"N3", u"N3-Solicitação de Empresa Conveniada"},
    {u"N4", u"N4-Devolução de Comunicado pelos Correios"},
    {u"N5", u"N5-Diversos"}};

inline constexpr Motivo ocorrenciaInfOutrosMotivos[] = {
    {u"N4", u"N4-Devolução de Comunicado pelos Correios"},
    {u"N5", u"N5-Diversos"}};

inline constexpr Motivos motivos400[] = {
    {{toRetornoAbatimentoCancelado}, abatimentoCancelado, Motivos::Outros},
    {{toRetornoAbatimentoConcedido}, abatimentoConcedido, Motivos::Outros},
    {{toRetornoAlteracaoDadosRejeitados}, alteracaoDadosRejeitados, Motivos::Outros},
    {{toRetornoBaixadoInstAgencia}, baixadoInstAgencia, Motivos::Outros},
    {{toRetornoBaixadoViaArquivo}, baixadoViaArquivo, Motivos::Outros},
    {{toRetornoBaixaRejeitada}, baixaRejeitada, Motivos::Outros},
    {{toRetornoDebitoTarifas}, debitoTarifas, Motivos::Outros},
    {{toRetornoEntradaEmCartorio}, entradaEmCartorio, Motivos::Outros},
    {{toRetornoEntradaRejeitaCEPIrregular}, entradaRejeitaCEPIrregular, Motivos::Outros},
    {{toRetornoInstrucaoRejeitada}, instrucaoRejeitada, Motivos::Outros},
    {{toRetornoLiquidado}, liquidado, Motivos::Outros},
    {{toRetornoLiquidadoAposBaixaOuNaoRegistro}, liquidadoAposBaixaOuNaoRegistro, Motivos::Outros},
    {{toRetornoLiquidadoEmCartorio}, liquidadoEmCartorio, Motivos::Outros},
    {{toRetornoOcorrenciasDoSacado}, ocorrenciasDoSacado, Motivos::Outros},
    {{toRetornoRecebimentoInstrucaoProtestar}, recebimentoInstrucaoProtestar, Motivos::Outros},
    {{toRetornoRecebimentoInstrucaoSustarProtesto}, recebimentoInstrucaoSustarProtesto, Motivos::Outros},
    {{toRetornoRegistroConfirmado}, registroConfirmado, Motivos::Outros},
    {{toRetornoRegistroRecusado}, registroRecusado, Motivos::Outros},
    {{toRetornoVencimentoAlterado}, vencimentoAlterado, Motivos::Outros},
    {{toRetornoEntradaNegativacaoRejeitada, toRetornoExclusaoNegativacaoRejeitada}, entradaNegativacaoRejeitada,
      Motivos::Outros, 2, u" - Motivos não identificados"},
    {{toRetornoExcusaoNegativacaoOutrosMotivos}, excusaoNegativacaoOutrosMotivos, Motivos::Outros},
    {{toRetornoOcorrenciaInfOutrosMotivos}, ocorrenciaInfOutrosMotivos, Motivos::Outros},
    {{}, {}, Motivos::Outros, 2, u" - Motivos não identificados"}};

inline constexpr Codigos codigos400{
    .movimentos = movimentos400, .ocorrencias = ocorrencias400, .motivos = motivos400, .comuns = ocorrencias};

inline constexpr Codigos codigos240{
    .movimentos = movimentos240, .ocorrencias = ocorrencias240, .motivos = motivos240, .comuns = ocorrencias,
    .movimentosLidos = movimentos400};

} // namespace Boleto::Sicredi
