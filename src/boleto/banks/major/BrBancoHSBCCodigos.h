// The codes of HSBC.
#pragma once

#include "boleto/banks/codigosComuns.h"

namespace Boleto::HSBC {

inline constexpr Ocorrencia ocorrencias[] = {
    {2, toRetornoRegistroConfirmado, u"02-Entrada Confirmada"},
    {3, toRetornoRegistroRecusado, u"03-Entrada Rejeitada"},
    {6, toRetornoLiquidado, u"06-Liquidação normal"},
    {9, toRetornoBaixadoViaArquivo, u"09-Baixado Automaticamente via Arquivo"},
    {10, toRetornoBaixadoInstAgencia, u"10-Baixado conforme instruções da Agência"},
    {11, toRetornoTituloEmSer, u"11-Em Ser - Arquivo de Títulos pendentes"},
    {12, toRetornoAbatimentoConcedido, u"12-Abatimento Concedido"},
    {13, toRetornoAbatimentoCancelado, u"13-Abatimento Cancelado"},
    {14, toRetornoVencimentoAlterado, u"14-Vencimento Alterado"},
    {15, toRetornoLiquidadoEmCartorio, u"15-Liquidação em Cartório"},
    {17, toRetornoLiquidadoAposBaixaOuNaoRegistro, u"17-Liquidação após baixa ou Título não registrado"},
    {18, toRetornoAcertoDepositaria, u"18-Acerto de Depositária"},
    {19, toRetornoRecebimentoInstrucaoProtestar, u"19-Confirmação Recebimento Instrução de Protesto"},
    {20, toRetornoRecebimentoInstrucaoSustarProtesto, u"20-Confirmação Recebimento Instrução Sustação de Protesto"},
    {21, toRetornoAcertoControleParticipante, u"21-Acerto do Controle do Participante"},
    {22, toRetornoRecebimentoInstrucaoAlterarDados, u"22-Titulo com Pagamento Cancelado"},
    {23, toRetornoEncaminhadoACartorio, u"23-Entrada do Título em Cartório"},
    {24, toRetornoEntradaRejeitaCEPIrregular, u"24-Entrada rejeitada por CEP Irregular"},
    {27, toRetornoBaixaRejeitada, u"27-Baixa Rejeitada"},
    {28, toRetornoDebitoTarifas, u"28-Débito de tarifas/custas"},
    {29, toRetornoOcorrenciasDoSacado, u"29-Ocorrências do Sacado"},
    {30, toRetornoAlteracaoOutrosDadosRejeitada, u"30-Alteração de Outros Dados Rejeitados"},
    {31, toRetornoLiquidadoPorConta, u"31-Liquidação normal em Cheque/Compensação/Banco Correspondente"},
    {32, toRetornoComandoRecusado, u"32-Instrução Rejeitada"},
    {34, toRetornoRetiradoDeCartorio, u"34-Retirado de Cartório e Manutenção Carteira"},
    {35, toRetornoDesagendamentoDebitoAutomatico, u"35-Desagendamento do débito automático"},
    {38, toRetornoLiquidadoSemRegistro, u"38-Liquidação de título não registrado - em dinheiro"},
    {16, toRetornoLiquidado},
    {33, toRetornoRecebimentoInstrucaoAlterarDados},
    {99, toRetornoRegistroRecusado},
    {16, toRetornoTituloPagoEmCheque, u"16-Titulo Pago em Cheque - Vinculado"}};

inline constexpr Codigos codigos{
    .movimentos = Comuns::movimentos400, .ocorrencias = ocorrencias, .motivos = Comuns::motivos,
    .motivosComuns = Bradesco::motivos};

} // namespace Boleto::HSBC
