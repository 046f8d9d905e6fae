// A carrier with two accounts, a supplier and a small chart of accounts, on 10 May 2026.
#pragma once

#include "../../app/programa.h"
#include "base/clock.h"
#include "finance/payables/caixa/Transferencia.h"
#include "finance/payables/contas/CadContasPagar.h"
#include "finance/payables/contas/Pagamento.h"

class ComCaixa : public Programa
{
public:
    static constexpr int dinheiro = 1, porCheque = 2; // ways to pay
    static inline const QDate hoje{2026, 5, 10};
    Clock::Fixed relogio{hoje};

    ComCaixa()
    {
        for (const char *linha :
             {"BANCO (COD_BANCO, DESCRICAO) values (1, 'BANCO UM')",
              "CONTA_BANCARIA (COD_CONTA_BANCARIA, COD_BANCO, CONTA, DESCRICAO, SALDO_INICIAL, SALDO_INICIAL_DATA) "
              "values (1, 1, '456789', 'MOVIMENTO', 500, '2026-01-01')",
              "CONTA_BANCARIA (COD_CONTA_BANCARIA, COD_BANCO, CONTA, DESCRICAO) values (2, 1, '30456789', 'RESERVA')",
              "FORNECEDOR (CNPJ, RAZAO_SOCIAL) values ('90780008000100', 'POSTO LIVRE')",
              "CENTRO_CUSTO (COD_CENTRO_CUSTO, DESCRICAO) values (1, 'FROTA')",
              "PLANO_DE_CONTAS values (3, 2, 'DIESEL', '02.01', 'S')",
              "PLANO_DE_CONTAS values (4, 2, 'PNEUS', '02.02', 'S')"})
            banco.execute(QString("insert into ") + linha);
    }

    static QVariant reais(const char *texto) { return QVariant::fromValue(*Money::fromText(texto)); }

    static void lanca(TfrmCadContasPagar &tela, const QVariant &quanto, QDate vencimento = hoje)
    {
        tela.BtInserirClick();
        digita(tela, {{"DESCRICAO", "diesel"},
                      {"COD_PLANO_CONTA", 3},
                      {"COD_CENTRO_CUSTO", 1},
                      {"VALOR_A_PAGAR", quanto},
                      {"COD_CONTAS_FINANCEIRO_GRUPO", 1},
                      {"FORNECEDOR_CNPJ", "90780008000100"},
                      {"DATA_VENCIMENTO", vencimento}});
        ASSERT_TRUE(tela.BtGravarClick());
    }

    static void paga(TfrmCadContasPagar &tela, const std::function<void(TfrmPgamento &)> &preenche = {})
    {
        ModalScript modal;
        modal.then<TfrmPgamento>([&](TfrmPgamento &pagamento) {
            pagamento.edtFormaPgto.setValue(dinheiro);
            pagamento.edtConta_Bancaria.setValue(1);
            if (preenche) preenche(pagamento);
            pagamento.BtGravarClick();
        });
        tela.btnPagarClick();
    }

    static void preenche(TfrmCaixaTransferenciaEntreContas &tela, int origem, int destino, const QVariant &quanto,
                         QDate dia = hoje)
    {
        tela.edtData.setDate(dia);
        tela.edtValor.setValue(quanto);
        tela.edtOrigem.setValue(origem);
        tela.edtDestino.setValue(destino);
        tela.edtMotivo.setText("RESERVA DO MÊS");
    }

    // The server refuses such rows from now on.
    void recusa(const QString &tabela, const QString &condicao)
    {
        banco.execute("create exception RECUSADO 'recusado'");
        banco.execute(QString("create trigger RECUSA for %1 before insert or update as begin if (%2) "
                              "then exception RECUSADO; end")
                          .arg(tabela, condicao));
    }
};
