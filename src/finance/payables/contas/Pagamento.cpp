#include "finance/payables/contas/Pagamento.h"

#include "app/forms/OutraTela.h"
#include "base/clock.h"
#include "finance/Listas.h"

#include <QScopedValueRollback>

TfrmPgamento::TfrmPgamento(Money valorDoc) : valorDoc(valorDoc)
{
    Titulo("Pagamento");
    edtFormaPgto.lists(Listas::FormasDePagamento(qrFormaPgto), "DESCRICAO");
    edtConta_Bancaria.lists(Listas::ContasBancarias(qrContaBancaria), "DESCRICAO", {"BANCO_DESCRICAO"});
    Conteudo
        .row(edtDataPgto.label("Data Pagamento").required("Informe a data de pagamento").columns(3),
             edtValorDoc.label("Valor a Pagar").readOnly().columns(3))
        .row(edtMulta.noNegatives().label("Multa").columns(3), edtJuros.noNegatives().label("Juros").columns(3),
             edtOutros.noNegatives().label("Outros Acréscimos").columns(3), edtDesconto.label("Desconto").columns(3))
        .row(edtValorTotal.total().label("Valor Total").columns(3),
             edtFormaPgto.label("Forma de Pagamento").required("Informe a forma de pagamento"),
             edtConta_Bancaria.label("Conta Bancária"));
    Botao(cxButton1.action("Cheque", "banco", [this] { cxButton1Click(); }));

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
    if (&digitado == &edtValorTotal) edtDesconto.setMoney(devido - edtValorTotal.money());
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
    if (valorDoc > 0 && edtValorTotal.money() < 0) // paying would bring money in
        return void(edtDesconto.refuse("O desconto é maior que o valor a pagar"));
    accept();
}

void TfrmPgamento::cxButton1Click()
{
    NovoRegistro("TfrmCadCheque", [this](TFrModeloCadastro &tela) {
        tela.TbPrincipal.set("OBS", ObsCheque);
        tela.TbPrincipal.set("TABELA_RELACIONADA", Tabela_relacionada);
        tela.TbPrincipal.set("COD_TABELA_RELACIONADA", cod_tabela_relacionada);
    });
}
