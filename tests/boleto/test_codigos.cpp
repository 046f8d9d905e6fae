// The banks' codes: one mechanism, and the rows that show each way through it.
#include "exemplo.h"

using namespace Boleto;

namespace {

TEST(Codigos, Ocorrencias)
{
    const struct
    {
        TBrTipoCobranca banco;
        TBrLayoutRemessa layout;
        int codigo;
        TBrTipoOcorrencia tipo;
        QString volta, descricao;
    } casos[] = {
        {cobBancoDoBrasil, c240, 6, toRetornoLiquidado, "06", "06 – Liquidação"},
        {cobBancoDoBrasil, c400, 6, toRetornoLiquidado, "06", "06-Liquidação Normal"},
        {cobBancoDoBrasil, c240, 3, toRetornoRegistroRecusado, "03", "03 – Entrada Rejeitada"},
        {cobBancoDoBrasil, c400, 3, toRetornoComandoRecusado, "03", "03-Comando recusado"},
        {cobBancoDoBrasil, c400, 97, toRetornoProtestoSustado, "24", "24-Sustar Protesto"},
        {cobBancoDoBrasil, c400, 99, toRetornoOutrasOcorrencias, "", ""},
        {cobBancoob, c240, 99, toRetornoRegistroRecusado, "03", "03-COMANDO RECUSADO"},
        {cobBancoob, c400, 2, toRetornoRegistroConfirmado, "02", "02-CONFIRMAÇÃO ENTRADA TÍTULO"},
        {cobBancoob, c400, 16, toRetornoOutrasOcorrencias, "", ""},
        {cobCaixaEconomica, c240, 6, toRetornoLiquidado, "06", "06-Liquidação"},
        {cobCaixaEconomica, c400, 6, toRetornoAlteracaoUsoCedente, "06", "06-Uso da Empresa Alterado"},
        {cobCaixaEconomica, c240, 99, toTipoOcorrenciaNenhum, "", ""},
        {cobItau, c400, 7, toRetornoLiquidadoParcialmente, "07", "07-Liquidação Parcial – Cobrança Inteligente"},
        {cobItau, c240, 7, toRetornoOutrasOcorrencias, "", ""},
        {cobSantander, c240, 17, toRetornoLiquidadoAposBaixaOuNaoRegistro, "17",
         "17-Liq. Após Baixa/Liq.Tít. não Registrado"},
        {cobSantander, c400, 19, toRetornoRecebimentoInstrucaoProtestar, "25", "25-Protestar Título"},
        {cobBradesco, c240, 20, toRetornoRecebimentoInstrucaoSustarProtesto, "46",
         "46-Instrução para Cancelar Protesto Confirmada"},
        {cobBradesco, c400, 24, toRetornoEntradaRejeitaCEPIrregular, "24", "24-Entrada Rejeitada por CEP Irregular"},
        {cobHSBC, c400, 16, toRetornoLiquidado, "06", "06-Liquidação normal"},
        {cobBancoSafra, c240, 41, toRetornoLiquidadoAposBaixaOuNaoRegistro, "41", "41-LIQUIDAÇÃO DE TÍTULO BAIXADO"},
        {cobBanrisul, c240, 4, toRetornoTransferenciaCarteira, "04", "04–Reembolso e Transf. ou Transf. de Carteira"},
        {cobBanrisul, c400, 4, toRetornoBaixaLiquidadoEdital, "04", "04-Baixa de Título Liquidado por Edital"},
        {cobBanese, c240, 29, toRetornoOcorrenciasDoSacado, "29", "29-Ocorrência do Sacado"},
        {cobBanese, c400, 29, toRetornoOutrasOcorrencias, "", ""}, // and no confirmed entry
        {cobBancoDaAmazonia, c400, 3, toRetornoRegistroRecusado, "03", "03-Comando recusado"},
        {cobCrediSIS, c400, 3, toRetornoComandoRecusado, "03", "03-Comando recusado"},
        {cobBancoPine, c400, 1, toRetornoRegistroConfirmado, "02", "Entrada Confirmada"},
        {cobDaycoval, c400, 97, toRetornoDebitoTarifas, "28", "28 Débito de tarifas/custas – Correspondentes"},
        {cobSicred, c240, 91, toRetornoIntensaoPagamento, "91", "07-Intenção de pagamento"},
        {cobUnicredES, c400, 1, toRetornoLiquidadoEmCartorio, "01", "01-Título Protestado Pago em Cartório"},
        {cobNenhum, c400, 6, toRetornoOutrasOcorrencias, "", ""}};
    for (const auto &caso : casos) {
        SCOPED_TRACE(caso.codigo);
        Exemplo b(caso.banco, caso.layout);
        EXPECT_EQ(b.Banco->CodOcorrenciaToTipo(caso.codigo), caso.tipo);
        EXPECT_EQ(b.Banco->TipoOCorrenciaToCod(caso.tipo), caso.volta);
        EXPECT_EQ(b.Banco->TipoOcorrenciaToDescricao(caso.tipo), caso.descricao);
    }
}

TEST(Codigos, Motivos)
{
    const struct
    {
        TBrTipoCobranca banco;
        TBrLayoutRemessa layout;
        TBrTipoOcorrencia tipo;
        int motivo;
        QString texto;
    } casos[] = {
        {cobBancoDoBrasil, c240, toRetornoRegistroRecusado, 8, "08-Nosso numero invalido"},
        {cobBancoDoBrasil, c240, toRetornoRegistroRecusado, 103, "Rejeição da alteração dos dados do Sacador/avalista"},
        {cobBancoDoBrasil, c400, toRetornoComandoRecusado, 8, "08-Valor do título/apólice inválido"},
        {cobBancoDoBrasil, c400, toRetornoComandoRecusado, 67, "66-Título/carne rejeitado"},
        {cobBancoDoBrasil, c240, toRetornoBaixaAutomatica, 14, "14-Protestado"}, // why it was written off, or else
        {cobBancoDoBrasil, c240, toRetornoBaixaAutomatica, 1, "01-Por saldo"},   // how it was paid
        {cobBancoDoBrasil, c240, toRetornoBaixaAutomatica, 20, ""},
        {cobBancoDoBrasil, c240, toRetornoInstrucaoRejeitada, 5, "05 - Outros Motivos"},
        {cobBancoob, c240, toRetornoRegistroRecusado, 0, "Outros Motivos"},
        {cobBancoob, c240, toRetornoRegistroRecusado, 90, "90 - Outros Motivos"},
        {cobBancoob, c240, toRetornoLiquidado, 16, "16 - Outros Motivos"},
        {cobBancoob, c240, toRetornoTituloEmSer, 16, ""},
        {cobCaixaEconomica, c240, toRetornoLiquidado, 1, "01 - Outros Motivos"},
        {cobCaixaEconomica, c400, toRetornoRegistroRecusado, 25, "Dígito do Nosso Número não confere"},
        {cobItau, c400, toRetornoRegistroRecusado, 77, "77 - Outros Motivos"},
        {cobSantander, c400, toRetornoLiquidado, 999, "999 - Outros Motivos"},
        {cobSantander, c240, toRetornoLiquidado, 10, ""},
        {cobBradesco, c400, toRetornoBaixaRejeitada, 77,
         "70-Transferencia para desconto nao permitido para a carteira"}};
    for (const auto &caso : casos) {
        Exemplo b(caso.banco, caso.layout);
        EXPECT_EQ(b.Banco->CodMotivoRejeicaoToDescricao(caso.tipo, caso.motivo), caso.texto);
    }
}

TEST(Codigos, MotivosComoTexto)
{
    const std::tuple<TBrTipoCobranca, TBrLayoutRemessa, TBrTipoOcorrencia, QString, QString> casos[] = {
        {cobBanrisul, c240, toRetornoBaixado, "AA", "Baixa por pagamento"},
        {cobBanrisul, c240, toRetornoBaixado, "AB", "AB - Outros Motivos"},
        {cobBancoABCBrasil, c240, toRetornoRegistroRecusado, "AZ", "SEU NÚMERO DUPLICADO"},
        {cobBancoABCBrasil, c240, toRetornoRegistroRecusado, "77", ""},
        {cobBancoABCBrasil, c240, toRetornoOutrasOcorrencias, "01", "01 - Outros Motivos"},
        {cobSicred, c400, toRetornoLiquidado, "X6", "X6-Pago com cheque - bloqueado 24 horas"},
        {cobSicred, c400, toRetornoTituloEmSer, "5", "05 - Motivos não identificados"},
        {cobSicred, c240, toRetornoBaixadoViaArquivo, "09", "09 - Comandada banco"},
        {cobSicred, c240, toRetornoLiquidado, "09", "09 - Outros motivos"},
        {cobBanese, c400, toRetornoBaixado, "05", "05 - Outros Motivos"},
        {cobHSBC, c400, toRetornoEntradaRejeitaCEPIrregular, "48", "48-CEP invalido"},
        {cobHSBC, c400, toRetornoRegistroConfirmado, "76", "76 - Outros Motivos"},
        {cobUniprime, c400, toRetornoDebitoTarifas, "13", "13-Tarifa titulo pago no Uniprime"},
        {cobUniprimeNortePR, c400, toRetornoDebitoTarifas, "13", "13-Tarifa titulo pago no banco cedente"},
        {cobBancoDaAmazonia, c400, toRetornoBaixado, "15", "15-Protestado"},
        {cobBancoDaAmazonia, c240, toRetornoBaixado, "15", "15-Título Excluído"}};
    for (const auto &[banco, layout, tipo, motivo, texto] : casos)
        EXPECT_EQ(Exemplo(banco, layout).Banco->CodMotivoRejeicaoToDescricao(tipo, motivo), texto);
}

TEST(Codigos, Movimentos)
{
    Exemplo b(cobBancoob, c240);
    EXPECT_EQ(b.Banco->TipoOcorrenciaToCodRemessa(toRemessaConcederDesconto), "07");
    EXPECT_EQ(b.Banco->TipoOcorrenciaToCodRemessa(toRemessaRegistrar), "01");
    b.LayoutRemessa = c400;
    EXPECT_EQ(b.Banco->TipoOcorrenciaToCodRemessa(toRemessaConcederDesconto), "01");
    EXPECT_EQ(b.Banco->CodOcorrenciaToTipoRemessa(34), toRemessaBaixaporPagtoDiretoCedente);
    EXPECT_EQ(b.Banco->CodOcorrenciaToTipoRemessa(7), toRemessaRegistrar);
    EXPECT_EQ(Exemplo(cobBradesco, c240).Banco->CodOcorrenciaToTipoRemessa(68), toRemessaAcertarRateioCredito);
}

} // namespace
