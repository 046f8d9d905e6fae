// How an invoice is sold, paid and imported.
#pragma once

#include "dfe/codigos.h"

// clang-format off: the codes stand side by side, as in the manuals

enum class TdfeIndicadorPagamento : quint8 { ipVista, ipPrazo, ipOutras, ipNenhum };
DFE_CODIGOS(IndPag, TdfeIndicadorPagamento, {u"0", ipVista}, {u"1", ipPrazo}, {u"2", ipOutras}, {u"", ipNenhum})

enum class TdfeDestinoOperacao : quint8 { doInterna, doInterestadual, doExterior };
DFE_CODIGOS(IdDest, TdfeDestinoOperacao, {u"1", doInterna}, {u"2", doInterestadual}, {u"3", doExterior})

enum class TdfeConsumidorFinal : quint8 { cfNao, cfConsumidorFinal };
DFE_CODIGOS(IndFinal, TdfeConsumidorFinal, {u"0", cfNao}, {u"1", cfConsumidorFinal})

enum class TdfePresencaComprador : quint8 {
    pcNao, pcPresencial, pcInternet, pcTeleatendimento, pcEntregaDomicilio, pcPresencialForaEstabelecimento, pcOutros
};
DFE_CODIGOS(IndPres, TdfePresencaComprador, {u"0", pcNao}, {u"1", pcPresencial}, {u"2", pcInternet},
            {u"3", pcTeleatendimento}, {u"4", pcEntregaDomicilio}, {u"5", pcPresencialForaEstabelecimento},
            {u"9", pcOutros})

enum class TdfeFormaPagamento : quint8 {
    fpDinheiro, fpCheque, fpCartaoCredito, fpCartaoDebito, fpCreditoLoja, fpValeAlimentacao, fpValeRefeicao,
    fpValePresente, fpValeCombustivel, fpDuplicataMercantil, fpBoletoBancario, fpDepositoBancario,
    fpPagamentoInstantaneo, fpTransfBancario, fpProgramaFidelidade, fpSemPagamento, fpRegimeEspecial, fpOutro
};
DFE_CODIGOS(FormaPagamento, TdfeFormaPagamento, {u"01", fpDinheiro}, {u"02", fpCheque}, {u"03", fpCartaoCredito},
            {u"04", fpCartaoDebito}, {u"05", fpCreditoLoja}, {u"10", fpValeAlimentacao}, {u"11", fpValeRefeicao},
            {u"12", fpValePresente}, {u"13", fpValeCombustivel}, {u"14", fpDuplicataMercantil},
            {u"15", fpBoletoBancario}, {u"16", fpDepositoBancario}, {u"17", fpPagamentoInstantaneo},
            {u"18", fpTransfBancario}, {u"19", fpProgramaFidelidade}, {u"90", fpSemPagamento},
            {u"98", fpRegimeEspecial}, {u"99", fpOutro})
// "Dinheiro"; for a means outside the list the description given with the payment.
QString FormaPagamentoParaDescricao(TdfeFormaPagamento membro, const QString &xPag = {});

enum class TdfeBandeiraCartao : quint8 {
    bcVisa, bcMasterCard, bcAmericanExpress, bcSorocred, bcDinersClub, bcElo, bcHipercard, bcAura, bcCabal, bcAlelo,
    bcBanesCard, bcCalCard, bcCredz, bcDiscover, bcGoodCard, bcGreenCard, bcHiper, bcJcB, bcMais, bcMaxVan, bcPolicard,
    bcRedeCompras, bcSodexo, bcValeCard, bcVerocheque, bcVR, bcTicket, bcOutros, naoInformada = 255
};
DFE_CODIGOS(BandeiraCartao, TdfeBandeiraCartao, {u"01", bcVisa}, {u"02", bcMasterCard}, {u"03", bcAmericanExpress},
            {u"04", bcSorocred}, {u"05", bcDinersClub}, {u"06", bcElo}, {u"07", bcHipercard}, {u"08", bcAura},
            {u"09", bcCabal}, {u"10", bcAlelo}, {u"11", bcBanesCard}, {u"12", bcCalCard}, {u"13", bcCredz},
            {u"14", bcDiscover}, {u"15", bcGoodCard}, {u"16", bcGreenCard}, {u"17", bcHiper}, {u"18", bcJcB},
            {u"19", bcMais}, {u"20", bcMaxVan}, {u"21", bcPolicard}, {u"22", bcRedeCompras}, {u"23", bcSodexo},
            {u"24", bcValeCard}, {u"25", bcVerocheque}, {u"26", bcVR}, {u"27", bcTicket}, {u"99", bcOutros},
            {u"", naoInformada})
QString BandeiraCartaoParaDescricao(TdfeBandeiraCartao membro);

enum class TtpIntegra : quint8 { tiNaoInformado, tiPagIntegrado, tiPagNaoIntegrado };
DFE_CODIGOS(TpIntegra, TtpIntegra, {u"", tiNaoInformado}, {u"1", tiPagIntegrado}, {u"2", tiPagNaoIntegrado})

enum class TdfeTipoViaTransp : quint8 {
    tvMaritima, tvFluvial, tvLacustre, tvAerea, tvPostal, tvFerroviaria, tvRodoviaria, tvConduto, tvMeiosProprios,
    tvEntradaSaidaFicta, tvCourier, tvEmMaos, tvPorReboque
};
DFE_CODIGOS(TpViaTransp, TdfeTipoViaTransp, {u"1", tvMaritima}, {u"2", tvFluvial}, {u"3", tvLacustre}, {u"4", tvAerea},
            {u"5", tvPostal}, {u"6", tvFerroviaria}, {u"7", tvRodoviaria}, {u"8", tvConduto}, {u"9", tvMeiosProprios},
            {u"10", tvEntradaSaidaFicta}, {u"11", tvCourier}, {u"12", tvEmMaos}, {u"13", tvPorReboque})

enum class TdfeTipoIntermedio : quint8 { tiContaPropria, tiContaOrdem, tiEncomenda };
DFE_CODIGOS(TpIntermedio, TdfeTipoIntermedio, {u"1", tiContaPropria}, {u"2", tiContaOrdem}, {u"3", tiEncomenda})

enum class TdfeIndOperacao : quint8 { ioConsultaCSC, ioNovoCSC, ioRevogaCSC };
DFE_CODIGOS(IndOp, TdfeIndOperacao, {u"1", ioConsultaCSC}, {u"2", ioNovoCSC}, {u"3", ioRevogaCSC})
