#include "finance/payables/relatorios/RelatMovimentoConta.h"

#include "app/FormRegistry.h"
#include "base/rotinas.h"
#include "finance/Listas.h"
#include "finance/payables/caixa/Movimentos.h"
#include "report/report.h"

REGISTER_FORM(TfrmRelatMovimentoConta);

TfrmRelatMovimentoConta::TfrmRelatMovimentoConta()
{
    Titulo("Movimento de Contas");
    edtConta.lists(Listas::ContasBancarias(qrConta), "DESCRITIVA");
    rdgTipo.choices({"Entrada", "Saída", "Todos"}).setIndex(2);
    rdgRelatorio.choices({"Fluxo de Caixa", "Listagem", "Demonstrativo"}).setIndex(FluxoDeCaixa);
    chkMostrarSaldo.setChecked(true);
    selFiliais.de(Listas::Filiais(qrFilial), "APELIDO", "Pesquisa Filiais");
    Conteudo.section("Período")
        .row(edtDataInicio.label("De").important().columns(3), edtDataFim.label("Até").important().columns(3),
             edtConta.label("Conta da movimentação").columns(6))
        .row(box("Relatório")
                 .columns(3)
                 .row(rdgRelatorio.inColumn())
                 .row(chkMostrarSaldo.says("Mostrar Saldo")
                          .hint("As duplicatas recebidas só entram no saldo por um Ajuste de Caixa")),
             box("Tipo").columns(3).row(rdgTipo.inColumn()), selFiliais.title("Selecionar Filiais").columns(6));

    filtros.incompleto = "Informe o período de verificação";
    filtros.periodo(edtDataInicio, edtDataFim, "DATA_REALIZACAO", " - Período entre %1 e %2")
        .igual(edtConta, "COD_CONTA_BANCARIA", " - Conta Bancária: %1")
        .opcoes(rdgTipo, {{"ENTRADA_SAIDA = 'E'", " - Somente Entradas"}, {"ENTRADA_SAIDA = 'S'", " - Somente Saídas"}})
        .umDe(selFiliais.escolhidos, "COD_FILIAL", "COD_FILIAL", " - Filiais: %1", "APELIDO");
    tipoSemResultado = Message::Kind::Information;
    FormCreate();
}

bool TfrmRelatMovimentoConta::Confere()
{
    if (rdgRelatorio.index() == FluxoDeCaixa && edtConta.isEmpty())
        return edtConta.refuse("Selecione a conta bancária");
    return TfrmModeloRelatorio::Confere() && (!edtDataInicio.isEmpty() || edtDataInicio.refuse(filtros.incompleto));
}

Listagem TfrmRelatMovimentoConta::MontaFluxoCaixa()
{
    const qint64 conta = edtConta.value().toLongLong();
    const std::optional<Money> atual = SaldoAnterior(conta, edtDataFim.date().addDays(1));
    const bool todos = rdgTipo.index() == 2 && selFiliais.escolhidos.isEmpty(); // some have no balance
    const bool comSaldo = chkMostrarSaldo.isChecked() && todos && atual;
    return {.titulo = "Movimento de Contas",
            .modelo = "finance/payables/fluxo_de_caixa",
            .sql = "select COD_CONTA_BANCARIA, DATA_REALIZACAO, DESCRICAO, VALOR_ENTRADA, VALOR_SAIDA, "
                   "sum(VALOR_REALIZACAO) over (order by DATA_REALIZACAO desc, ORIGEM desc, CODIGO desc) "
                   "- VALOR_REALIZACAO as DEPOIS from "
                   + MovimentosDasContas,
            .ordem = "DATA_REALIZACAO, ORIGEM, CODIGO",
            .completa = [=, this](Report &fluxo) {
                // The running balance is reckoned back from the last: the account may have been opened in between.
                const QDate inicio = edtDataInicio.date(), aberta = qrConta.date("SALDO_INICIAL_DATA");
                fluxo.set("Conta", edtConta.text())
                    .set("Inicio", aberta > inicio ? "Saldo em " + DataParaTexto(aberta) : QString("Saldo Anterior"))
                    .set("SaldoAnterior",
                         QVariant::fromValue(SaldoAnterior(conta, std::max(inicio, aberta)).value_or(Money())))
                    .set("SaldoAtual", QVariant::fromValue(atual.value_or(Money())))
                    .set("MostrarSaldo", comSaldo);
            }};
}

Listagem TfrmRelatMovimentoConta::Escolhida()
{
    if (rdgRelatorio.index() == FluxoDeCaixa) return MontaFluxoCaixa();
    if (rdgRelatorio.index() == Lista)
        return {.titulo = "Movimento de Contas - Listagem",
                .modelo = "finance/payables/movimento",
                .sql = "select DATA_REALIZACAO, DESCRICAO, sum(VALOR_ENTRADA) as VALOR_ENTRADA, "
                       "sum(VALOR_SAIDA) as VALOR_SAIDA, sum(VALOR_REALIZACAO) as VALOR_REALIZACAO from "
                       + MovimentosDasContas + " group by DATA_REALIZACAO, DESCRICAO, ENTRADA_SAIDA",
                .ordem = "DATA_REALIZACAO, DESCRICAO, ENTRADA_SAIDA"};
    return {.titulo = "Movimento de Contas - Demonstrativo",
            .modelo = "finance/payables/demonstrativo",
            .sql = "select COD_PLANO_CONTA, sum(VALOR_REALIZACAO) as VALOR from " + MovimentosDasContas
                   + " group by COD_PLANO_CONTA",
            .completa = [this](Report &demonstrativo) {
                MontaDemonstrativo(cdsRelatPlanoConta, qrRelat);
                demonstrativo.data("Plano", cdsRelatPlanoConta);
            }};
}
