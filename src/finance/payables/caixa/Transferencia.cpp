#include "finance/payables/caixa/Transferencia.h"

#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "app/forms/ModeloCadastro.h"
#include "finance/Listas.h"
#include "finance/payables/Campos.h"
#include "finance/payables/caixa/Movimentos.h"

REGISTER_FORM(TfrmCaixaTransferenciaEntreContas);

namespace {

QString separados(const QString &acima, const QString &abaixo)
{
    return acima + u'\r' + QString(40, u'_') + u'\r' + abaixo;
}

} // namespace

TfrmCaixaTransferenciaEntreContas::TfrmCaixaTransferenciaEntreContas()
{
    Titulo("Transferência entre Contas");
    qrAjuste.select("SELECT FIRST 0 * FROM CAIXA_AJUSTE").key("COD_CAIXA_AJUSTE").editable();
    edtOrigem.lists(Listas::ContasBancarias(qrOrigem), "DESCRICAO", {"BANCO_DESCRICAO"});
    edtDestino.lists(Listas::ContasBancarias(qrDestino), "DESCRICAO", {"BANCO_DESCRICAO"}).rule([this] {
        return edtOrigem.value() != edtDestino.value()
               || edtDestino.refuse("As contas de origem e destino não podem ser iguais");
    });
    edtFormaPgto.lists(Listas::FormasDePagamento(qrFormaPgto), "DESCRICAO").onChange([this] {
        btnCheque.setVisible(edtFormaPgto.isEmpty() || qrFormaPgto.flag("CONTROLAR_COMO_CHEQUE"));
    });
    Conteudo
        .row(edtData.label("Data da Movimentação")
                 .required("Informe a data da movimentação da transferência")
                 .columns(4),
             ValorObrigatorio(edtValor, "Informe o valor da transferência").label("Valor").columns(3),
             edtFormaPgto.label("Forma de Pagamento").columns(5))
        .row(edtOrigem.label("Conta de Origem").required("Informe a conta bancária de origem").columns(6),
             edtDestino.label("Conta de Destino").required("Informe a conta bancária de destino").columns(6))
        .row(edtMotivo.limit(500).label("Motivo").required("Informe o motivo da transferência"))
        .row(mmObs.label("Observações"));
    Botao(btnCheque.action("Cheques", "banco", [this] { btnChequeClick(); }));
    BtCancelar.setText("Sair");
    FormCreate();
}

QString TfrmCaixaTransferenciaEntreContas::Observacao() const
{
    return separados(QStringLiteral("Transferência entre contas\rOrigem: %1\rDestino: %2\rValor: %3")
                         .arg(edtOrigem.text(), edtDestino.text(), edtValor.money().toText()),
                     mmObs.text());
}

void TfrmCaixaTransferenciaEntreContas::BtGravarClick()
{
    if (!Conteudo.accepts()) return;
    qrAjuste.reopen();
    GravaTransferencia(qrAjuste, {.origem = edtOrigem.value().toLongLong(),
                                  .destino = edtDestino.value().toLongLong(),
                                  .data = edtData.date(),
                                  .valor = edtValor.money(),
                                  .motivo = edtMotivo.text(),
                                  .observacao = Observacao()});
    Message::information("Transferência realizada com sucesso");
    for (Control *campo : Conteudo.fields())
        if (campo != &edtFormaPgto) campo->setValue({});
    Conteudo.focusFirst();
}

// The register stays open after the save, so that the cheque can be printed.
void TfrmCaixaTransferenciaEntreContas::btnChequeClick()
{
    const auto tela = FormRegistry::create<TFrModeloCadastro>("TfrmCadChequeEmitido");
    Query &cheque = tela->TbPrincipal;
    tela->BtInserirClick();
    cheque.set("VALOR", edtValor.value());
    cheque.set("DATA_SAIDA", edtData.value());
    cheque.set("COD_CONTA", qrOrigem.value("COD_CONTA"));
    cheque.set("TABELA_RELACIONADA", "CAIXA_AJUSTE"); // the exit that comes next
    cheque.set("COD_TABELA_RELACIONADA", ProximoCodigo("CAIXA_AJUSTE", "COD_CAIXA_AJUSTE"));
    cheque.set("OBS", separados(edtMotivo.text(), Observacao()));
    tela->exec();
}
