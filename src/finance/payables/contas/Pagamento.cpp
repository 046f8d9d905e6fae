#include "finance/payables/contas/Pagamento.h"

#include "app/forms/OutraTela.h"
#include "base/clock.h"
#include "finance/Listas.h"
#include "finance/payables/Campos.h"

#include <QScopedValueRollback>

TfrmPgamento::TfrmPgamento(Money valorDoc, QDate vencimento) : valorDoc(valorDoc), vencimento(vencimento)
{
    Titulo("Pagamento");
    edtFormaPgto.lists(Listas::FormasDePagamento(qrFormaPgto), "DESCRICAO");
    edtConta_Bancaria.lists(Listas::ContasBancarias(qrContaBancaria), "DESCRICAO", {"BANCO_DESCRICAO"});
    Conteudo
        .row(edtDataPgto.label("Data Pagamento").required("Informe a data de pagamento").columns(3),
             edtValorDoc.label("Valor a Pagar").readOnly().columns(3))
        .row(edtMulta.noNegatives().label("Multa").columns(3),
             edtJuros.noNegatives().label("Juros").columns(3),
             edtOutros.noNegatives().label("Outros Acréscimos").columns(3),
             edtDesconto.label("Desconto").columns(3).rule([this] { // unless it follows from a higher total
                 return m_totalFica || edtDesconto.money() >= 0
                        || edtDesconto.refuse("O valor não pode ser negativo.");
             }))
        .row(edtValorTotal.total().label("Valor Total").columns(3),
             edtFormaPgto.label("Forma de Pagamento").required("Informe a forma de pagamento"),
             edtConta_Bancaria.label("Conta Bancária"))
        .row(lblCheques);
    // One of the carrier's own would stand among those to deposit, and no statement would clear it.
    const QString deQuem = "O botão Cheque é para os de clientes. Os da empresa: Cheques Emitidos.";
    Botao(cxButton1.action("Cheque", "banco", [this] { cxButton1Click(); }).hint(deQuem));
    edtFormaPgto.onChange([=, this] {
        if (m_cheques.isEmpty()) lblCheques.setText(qrFormaPgto.flag("CONTROLAR_COMO_CHEQUE") ? deQuem : QString());
    });

    edtDataPgto.setDate(Clock::today());
    edtValorDoc.setMoney(valorDoc);
    edtValorTotal.setMoney(valorDoc);
    for (MoneyEdit *parte : {&edtMulta, &edtJuros, &edtOutros, &edtDesconto}) parte->setMoney({});
    for (MoneyEdit *campo : {&edtMulta, &edtJuros, &edtOutros, &edtDesconto, &edtValorTotal})
        campo->onChange([=, this] { Calcula(*campo); });
    FormCreate();
}

void TfrmPgamento::Calcula(const MoneyEdit &digitado)
{
    if (m_calculando) return;
    const QScopedValueRollback calculando(m_calculando, true);
    const Money devido = valorDoc + edtMulta.money() + edtJuros.money() + edtOutros.money();
    if (&digitado == &edtValorTotal) m_totalFica = edtValorTotal.money() != devido;
    if (&digitado == &edtDesconto) m_totalFica = false;
    if (m_totalFica || &digitado == &edtValorTotal) edtDesconto.setMoney(devido - edtValorTotal.money());
    else edtValorTotal.setMoney(devido - edtDesconto.money());
}

Pagamento TfrmPgamento::Informado() const
{
    return {.data = edtDataPgto.date(),
            .multa = edtMulta.money(),
            .juros = edtJuros.money(),
            .outros = edtOutros.money(),
            .desconto = edtDesconto.money(),
            .total = edtValorTotal.money(),
            .forma = edtFormaPgto.value(),
            .contaBancaria = edtConta_Bancaria.value(),
            .aVista = qrFormaPgto.flag("PGTO_A_VISTA")};
}

void TfrmPgamento::BtGravarClick()
{
    if (!Conteudo.accepts()) return;
    if (valorDoc > 0 && edtValorTotal.money() < 0) // the account would gain by it
        return void(edtDesconto.refuse("O desconto é maior que o valor a pagar"));
    if (!AceitaDiferenca()) return edtValorTotal.focus();
    // Scheduled at the bank for the day on which it falls due, or for the working day after it.
    const qint64 atraso = vencimento.isValid() ? vencimento.daysTo(edtDataPgto.date()) : -1;
    if ((atraso >= 0 && atraso <= 4) || AceitaMovimento(edtDataPgto, vencimento)) accept();
}

void TfrmPgamento::BtCancelarClick()
{
    if (m_cheques.isEmpty() || AceitaSairComCheque("o pagamento")) TfrmTelaComum::BtCancelarClick();
}

// Whoever typed the total may have meant a part of the debt; nothing of it stays open.
bool TfrmPgamento::AceitaDiferenca() const
{
    const Money diferenca = edtDesconto.money();
    if (!m_totalFica || diferenca.isZero()) return true;
    return Message::confirm((diferenca > 0 ? "O valor total é menor que o valor a pagar.\r\nA diferença de "
                                                 + diferenca.toText() + " fica como desconto, e a conta fica paga."
                                                   "\r\nSe ainda a deve, lance-a em outra conta."
                                           : QStringLiteral("O valor total é maior que o valor a pagar.\r\n"
                                                            "Se a diferença for de juros ou multa, informe-a neles."))
                                + "\r\n\r\nDeseja continuar?",
                            Message::Answer::No);
}

void TfrmPgamento::cxButton1Click()
{
    const Registro cheque = NovoRegistro("TfrmCadCheque", [this](TFrModeloCadastro &tela) {
        tela.TbPrincipal.set("OBS", ObsCheque);
        tela.TbPrincipal.set("TABELA_RELACIONADA", Tabela_relacionada);
        tela.TbPrincipal.set("COD_TABELA_RELACIONADA", cod_tabela_relacionada);
    });
    if (!cheque.gravado()) return;
    m_cheques << cheque["NUMERO"].toString();
    // One that was only kept here is in no balance, and would lower the bank's.
    lblCheques.setText("Gravado: cheque nº " + m_cheques.join(", ")
                       + ".\nEscolha a Conta Bancária só se ele já entrou no saldo dela.");
    edtFormaPgto.focus(); // Enter would begin another cheque
}
