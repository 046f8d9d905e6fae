#include "dfe/pagamentos.h"

namespace {

DFE_TABELA(FormasDePagamento, TdfeFormaPagamento, {u"Dinheiro", fpDinheiro}, {u"Cheque", fpCheque},
           {u"Cartão de Crédito", fpCartaoCredito}, {u"Cartão de Débito", fpCartaoDebito},
           {u"Crédito Loja", fpCreditoLoja}, {u"Vale Alimentação", fpValeAlimentacao},
           {u"Vale Refeição", fpValeRefeicao}, {u"Vale Presente", fpValePresente},
           {u"Vale Combustível", fpValeCombustivel}, {u"Duplicata Mercantil", fpDuplicataMercantil},
           {u"Boleto Bancário", fpBoletoBancario}, {u"Depósito Bancário", fpDepositoBancario},
           {u"Pagamento Instantâneo (PIX)", fpPagamentoInstantaneo}, {u"Transferência Bancária", fpTransfBancario},
           {u"Programa Fidelidade", fpProgramaFidelidade}, {u"Sem Pagamento", fpSemPagamento},
           {u"Regime Especial NFF", fpRegimeEspecial}, {u"Outro", fpOutro})

DFE_TABELA(BandeirasDeCartao, TdfeBandeiraCartao, {u"Visa", bcVisa}, {u"MasterCard", bcMasterCard},
           {u"AmericanExpress", bcAmericanExpress}, {u"Sorocred", bcSorocred}, {u"Diners Club", bcDinersClub},
           {u"Elo", bcElo}, {u"Hipercard", bcHipercard}, {u"Aura", bcAura}, {u"Cabal", bcCabal}, {u"Alelo", bcAlelo},
           {u"BanesCard", bcBanesCard}, {u"CalCard", bcCalCard}, {u"Credz", bcCredz}, {u"Discover", bcDiscover},
           {u"GoodCard", bcGoodCard}, {u"GreenCard", bcGreenCard}, {u"Hiper", bcHiper}, {u"JcB", bcJcB},
           {u"Mais", bcMais}, {u"MaxVan", bcMaxVan}, {u"Policard", bcPolicard}, {u"RedeCompras", bcRedeCompras},
           {u"Sodexo", bcSodexo}, {u"ValeCard", bcValeCard}, {u"Verocheque", bcVerocheque}, {u"VR", bcVR},
           {u"Ticket", bcTicket}, {u"Outros", bcOutros})

} // namespace

QString FormaPagamentoParaDescricao(TdfeFormaPagamento membro, const QString &xPag)
{
    const bool livre = membro == TdfeFormaPagamento::fpOutro && !xPag.isEmpty();
    return livre ? xPag : textoFixo(FormasDePagamento::texto(membro));
}

QString BandeiraCartaoParaDescricao(TdfeBandeiraCartao membro) { return textoFixo(BandeirasDeCartao::texto(membro)); }
