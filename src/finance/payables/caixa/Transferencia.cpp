#include "finance/payables/caixa/Transferencia.h"

#include "app/FormRegistry.h"
#include "app/forms/ModeloCadastro.h"
#include "finance/Listas.h"
#include "finance/payables/Campos.h"
#include "finance/payables/caixa/Movimentos.h"

REGISTER_FORM(TfrmCaixaTransferenciaEntreContas);

namespace {

QString divided(const QString &above, const QString &below)
{
    return above + u'\r' + QString(40, u'_') + u'\r' + below;
}

} // namespace

TfrmCaixaTransferenciaEntreContas::TfrmCaixaTransferenciaEntreContas()
{
    Titulo("Transferência entre contas");
    qrAjuste.select("SELECT FIRST 0 * FROM CAIXA_AJUSTE").key("COD_CAIXA_AJUSTE").editable();
    edtOrigem.lists(Listas::ContasBancarias(qrOrigem), "DESCRICAO", {"BANCO_DESCRICAO"});
    edtDestino.lists(Listas::ContasBancarias(qrDestino), "DESCRICAO", {"BANCO_DESCRICAO"}).rule([this] {
        return edtOrigem.value() != edtDestino.value()
               || edtDestino.refuse("A conta de oritem e destino não podem ser iguais");
    });
    edtFormaPgto.lists(Listas::FormasDePagamento(qrFormaPgto), "DESCRICAO").onChange([this] {
        btnCheque.setVisible(edtFormaPgto.isEmpty() || qrFormaPgto.flag("CONTROLAR_COMO_CHEQUE"));
    });
    Conteudo
        .row(edtData.label("Data da Movimentação")
                 .required("Infome a data da movimentação da transferência").columns(4),
             ValorObrigatorio(edtValor, "Informe o valor da transferência").label("Valor").columns(3),
             edtFormaPgto.label("Forma de Pagamento").columns(5))
        .row(edtOrigem.label("Conta de Origem").required("Informe a conta bancária de origem").columns(6),
             edtDestino.label("Conta de Destino").required("Informe a conta bancária de destino").columns(6))
        .row(edtMotivo.limit(500).label("Motivo").required("Informe o motivo da transferência"))
        .row(mmObs.label("Observações"));
    Botao(btnCheque.action("Cheques", "banco", [this] { btnChequeClick(); }));
    BtCancelar.action("Sair", "sair", [this] {
        if (m_cheques.isEmpty() || AceitaSairComCheque("a transferência")) BtCancelarClick();
    });
    FormCreate();
}

QString TfrmCaixaTransferenciaEntreContas::Observacao() const
{
    return divided(QStringLiteral("Transferêcia entre contas \rOrigem: %1\rDestino: %2\rValor: %3")
                       .arg(edtOrigem.text(), edtDestino.text(), edtValor.money().toText()),
                   mmObs.text());
}

// The withdrawal that two clerks enter would leave the account twice.
bool TfrmCaixaTransferenciaEntreContas::AceitaIgual()
{
    const auto colegaEm = [this](const LookupBox &conta, const char *sentido) {
        return ColegaQueLancou(conta.value(), sentido, edtData.date(), edtValor.value());
    };
    const QString colega = colegaEm(edtOrigem, "S");
    return colega.isEmpty() || colegaEm(edtDestino, "E").isEmpty()
           || edtValor.confirm(colega + " já lançou uma transferência deste valor, entre estas contas e neste dia."
                                        "\r\n\r\nDeseja gravar esta também?");
}

void TfrmCaixaTransferenciaEntreContas::BtGravarClick()
{
    if (!Conteudo.accepts() || !AceitaSentido(edtValor) || !AceitaMovimento(edtData) || !AceitaIgual()) return;
    TransactionGuard junto(Dados->IB_Frelvano);
    qrAjuste.reopen();
    const qint64 saida = GravaTransferencia(qrAjuste, {.origem = edtOrigem.value().toLongLong(),
                                                       .destino = edtDestino.value().toLongLong(),
                                                       .data = edtData.date(),
                                                       .valor = edtValor.money(),
                                                       .motivo = edtMotivo.text(),
                                                       .observacao = Observacao()});
    if (!m_cheques.isEmpty()) // one that was deleted may have had this number, and another cheque
        Dados->script.execute("update CADASTRO_CHEQUE_EMITIDO set COD_TABELA_RELACIONADA = null "
                              "where TABELA_RELACIONADA = 'CAIXA_AJUSTE' and COD_TABELA_RELACIONADA = :saida",
                              {{"saida", QString::number(saida)}});
    for (const QVariant &cheque : std::as_const(m_cheques))
        Dados->script.execute("update CADASTRO_CHEQUE_EMITIDO set COD_TABELA_RELACIONADA = :saida "
                              "where CODIGO = :cheque and TABELA_RELACIONADA = 'CAIXA_AJUSTE' "
                              "and COD_TABELA_RELACIONADA is null",
                              {{"saida", QString::number(saida)}, {"cheque", cheque}});
    const QString outroValor = ChequesDeOutroValor(saida);
    junto.commit();
    m_cheques.clear();

    Message::information("Transferência realizada com sucesso");
    if (!outroValor.isEmpty()) Message::warning(outroValor);
    for (Control *campo : Conteudo.fields())
        if (campo != &edtFormaPgto) campo->setValue({});
    Conteudo.focusFirst();
}

// They were written before it, and its amount may have been corrected since.
QString TfrmCaixaTransferenciaEntreContas::ChequesDeOutroValor(qint64 saida) const
{
    if (m_cheques.isEmpty()) return {};
    const DataRow deles = Dados->IB_Frelvano.row(
        "select sum(VALOR) as VALOR, list(NUMERO, ', ') as NUMEROS from CADASTRO_CHEQUE_EMITIDO "
        "where TABELA_RELACIONADA = 'CAIXA_AJUSTE' and COD_TABELA_RELACIONADA = :saida",
        {{"saida", QString::number(saida)}});
    const Money valor = deles["VALOR"].value<Money>();
    if (deles["VALOR"].isNull() || valor == edtValor.money()) return {}; // none: it was deleted again
    return "A transferência é de " + edtValor.money().toText() + ", e o cheque " + deles["NUMEROS"].toString()
           + " foi gravado com " + valor.toText() + ".\r\nConfira-o em Cheques Emitidos.";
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
    cheque.set("TABELA_RELACIONADA", "CAIXA_AJUSTE");
    cheque.set("OBS", divided(edtMotivo.text(), Observacao()));
    cheque.afterWrite.push_back([this](DataSet &gravado) {
        if (gravado.state() == DataState::Insert) m_cheques << gravado.value("CODIGO");
    });
    tela->exec();
    if (!m_cheques.isEmpty()) BtGravar.setFocus(); // Enter would begin another cheque
}
