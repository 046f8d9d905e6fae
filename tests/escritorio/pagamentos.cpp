// What the carrier pays, and the accounts from which it does.
#include "escritorio.h"

#include "base/clock.h"

void Escritorio::pagaConta(qint64 conta, const Tela::Valores &acertos)
{
    abre("Financeiro.ContasAPagar", [&](Tela tela) {
        tela.mostra("CODIGO", conta).aperta("btnPagar", {[&](Tela pagamento) {
            pagamento.digita(Tela::Valores{{"edtFormaPgto", 4}, {"edtConta_Bancaria", 1}} + acertos).grava();
        }});
    });
    exige("CONTAS_FINANCEIRO where CODIGO = :numero and DATA_REALIZADO is not null", conta, "A conta não foi paga");
}

void Escritorio::estornaConta(qint64 conta)
{
    abre("Financeiro.ContasAPagar", [&](Tela tela) { tela.mostra("CODIGO", conta).aperta("btnReabrir"); });
    exige("CONTAS_FINANCEIRO where CODIGO = :numero and DATA_REALIZADO is null", conta, "A conta continua paga");
}

void Escritorio::transfere(Money valor)
{
    abre("Financeiro.Caixa.Transferencia", [&](Tela transferencia) {
        transferencia.digita({{"edtData", Clock::today()},
                              {"edtValor", QVariant::fromValue(valor)},
                              {"edtOrigem", 1},
                              {"edtDestino", 2},
                              {"edtMotivo", "CAIXA DO MÊS"}});
        transferencia.grava();
    });
}
