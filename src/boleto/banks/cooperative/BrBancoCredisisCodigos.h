// The codes of CrediSIS, which grew out of those of Banco do Brasil.
#pragma once

#include "boleto/banks/major/BrBancoBrasilCodigos.h"

namespace Boleto::Credisis {

inline constexpr Movimento movimentos240[] = {
    {toRemessaBaixar, u"50"},
    {toRemessaCancelarInstrucao, u"51"},
    {toRemessaAlterarDadosEmissaoBloqueto, u"31"}};

inline constexpr Movimento movimentos400[] = {
    {toRemessaBaixar, u"02"},
    {toRemessaConcederAbatimento, u"04"},
    {toRemessaCancelarAbatimento, u"05"},
    {toRemessaCancelarDesconto, u"32"},
    {toRemessaAlterarVencimento, u"06"},
    {toRemessaProtestar, u"09"},
    {toRemessaCancelarInstrucaoProtestoBaixa, u"10"},
    {toRemessaCancelarInstrucaoProtesto, u"10"},
    {toRemessaDispensarJuros, u"11"},
    {toRemessaAlterarNomeEnderecoSacado, u"12"},
    {toRemessaAlterarNumeroControle, u"08"},
    {toRemessaOutrasOcorrencias, u"31"},
    {toRemessaAlterarControleParticipante, u"07"},
    {toRemessaAlterarModalidade, u"40"}};

inline constexpr Motivo liquidacao240[] = {
    {1, u"Por saldo"},
    {2, u"Parcial"},
    {3, u"No proprio banco"},
    {4, u"Compensacao eletronica"},
    {5, u"Compensacao convencional"},
    {6, u"Por meio eletronico"},
    {7, u"Apos feriado local"},
    {8, u"Em cartorio"},
    {9, u"Comandada banco"},
    {10, u"Comandada cliente arquivo"},
    {11, u"Comandada cliente on-line"},
    {12, u"Decurso prazo - cliente"},
    {13, u"Decurso prazo - banco"},
    {30, u"Liquidação no Guichê de Caixa em cheque"}};

inline constexpr Motivo recusa240[] = {
    {1, u"Codigo do banco invalido"},
    {2, u"Codigo do registro detalhe invalido"},
    {3, u"Codigo do segmento invalido"},
    {4, u"Codigo do movimento nao permitido para carteira"},
    {5, u"Codigo de movimento invalido"},
    {6, u"Tipo/numero de inscricao do cedente Invalidos"},
    {7, u"Agencia/Conta/DV invalido"},
    {8, u"Nosso numero invalido"},
    {9, u"Nosso numero duplicado"},
    {10, u"Carteira invalida"},
    {11, u"Forma de cadastramento do titulo invalido"},
    {12, u"Tipo de documento invalido"},
    {13, u"Identificacao da emissao do bloqueto invalida"},
    {14, u"Identificacao da distribuicao do bloqueto invalida"},
    {15, u"Caracteristicas da cobranca incompativeis"},
    {16, u"Data de vencimento invalida"},
    {17, u"Data de vencimento anterior a data de emissao"},
    {18, u"Vencimento fora do prazo de operacao"},
    {19, u"Titulo a cargo de Bancos Correspondentes com vencimento inferior XX dias"},
    {20, u"Valor do titulo invalido"},
    {21, u"Especie do titulo invalida"},
    {22, u"Especie nao permitida para a carteira"},
    {23, u"Aceite invalido"},
    {24, u"Data da emissao invalida"},
    {25, u"Data da emissao posterior a data"},
    {26, u"Codigo de juros de mora invalido"},
    {27, u"Valor/Taxa de juros de mora invalido"},
    {28, u"Codigo do desconto invalido"},
    {29, u"Valor do desconto maior ou igual ao valor do titulo "},
    {30, u"Desconto a conceder nao confere"},
    {31, u"Concessao de desconto - ja existe desconto anterior"},
    {32, u"Valor do IOF invalido"},
    {33, u"Valor do abatimento invalido"},
    {34, u"Valor do abatimento maior ou igual ao valor do titulo"},
    {35, u"Abatimento a conceder nao confere"},
    {36, u"Concessao de abatimento - ja existe abatimento anterior"},
    {37, u"Codigo para protesto invalido"},
    {38, u"Prazo para protesto invalido"},
    {39, u"Pedido de protesto nao permitido para o titulo"},
    {40, u"Titulo com ordem de protesto emitida"},
    {41, u"Pedido de cancelamento/sustacao para titulos sem instrucao de protesto"},
    {42, u"Codigo para baixa/devolucao invalido"},
    {43, u"Prazo para baixa/devolucao invalido"},
    {44, u"Codigo da moeda invalido"},
    {45, u"Nome do sacado nao informado"},
    {46, u"Tipo/numero de inscricao do sacado invalidos"},
    {47, u"Endereco do sacado nao informado"},
    {48, u"CEP invalido"},
    {49, u"CEP sem praca de cobranca /nao localizado"},
    {50, u"CEP referente a um Banco Correspondente"},
    {51, u"CEP incompativel com a unidade da federacao"},
    {52, u"Unidade da federacao invalida"},
    {53, u"Tipo/numero de inscricao do sacador/avalista invalidos"},
    {54, u"Sacador/Avalista nao informado"},
    {55, u"Nosso numero no Banco Correspondente nao informado"},
    {56, u"Codigo do Banco Correspondente nao informado"},
    {57, u"Codigo da multa invalido"},
    {58, u"Data da multa invalida"},
    {59, u"Valor/Percentual da multa invalido"},
    {60, u"Movimento para titulo nao cadastrado"},
    {61, u"Alteracao da agencia cobradora/dv invalida"},
    {62, u"Tipo de impressao invalido"},
    {63, u"Entrada para titulo ja cadastrado"},
    {64, u"Numero da linha invalido"},
    {65, u"Codigo do banco para debito invalido"},
    {66, u"Agencia/conta/DV para debito invalido"},
    {67, u"Dados para debito incompativel com a identificacao da emissao do bloqueto"},
    {88, u"Arquivo em duplicidade"},
    {99, u"Contrato inexistente"}};

inline constexpr Motivo protestado[] = {
    {15, u"15-Protestado"}};

inline constexpr Motivos motivos240[] = {
    {{toRetornoBaixaAutomatica, toRetornoBaixaSolicitada, toRetornoDebitoEmConta}, Brasil::baixa, Motivos::Segue},
    {{toRetornoRegistroConfirmado}, Brasil::entrada, Motivos::Vazio},
    {{toRetornoBaixaAutomatica, toRetornoLiquidado, toRetornoLiquidadoSemRegistro}, liquidacao240, Motivos::Vazio},
    {{toRetornoDebitoTarifas}, Brasil::tarifas, Motivos::Vazio},
    {{toRetornoRegistroRecusado}, recusa240, Motivos::Vazio}};

inline constexpr Motivos motivos400[] = {
    {{toRetornoBaixaAutomatica, toRetornoBaixaSolicitada, toRetornoDebitoEmConta}, protestado,
      Motivos::Segue},
    {{toRetornoBaixaAutomatica, toRetornoBaixaSolicitada, toRetornoDebitoEmConta}, Brasil::baixa,
      Motivos::Vazio},
    {{toRetornoRegistroConfirmado}, Brasil::entrada, Motivos::Vazio},
    {{toRetornoComandoRecusado}, Brasil::recusa400, Motivos::Vazio},
    {{toRetornoLiquidado, toRetornoLiquidadoEmCartorio, toRetornoLiquidadoPorConta, toRetornoLiquidadoSaldoRestante,
      toRetornoLiquidadoSemRegistro}, Brasil::liquidacao400, Motivos::Vazio},
    {{toRetornoTipoCobrancaAlterado, toRetornoTituloPagoEmCheque}, Brasil::mudancaDeCobranca, Motivos::Vazio}};

inline constexpr Codigos codigos240{
    .movimentos = movimentos240, .ocorrencias = Brasil::ocorrencias240, .motivos = motivos240};

inline constexpr Codigos codigos400{
    .movimentos = movimentos400, .ocorrencias = Brasil::ocorrencias400, .motivos = motivos400};

} // namespace Boleto::Credisis
