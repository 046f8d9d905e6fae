#include "finance/invoices/cadastro/Recebimento.h"

#include "app/FormRegistry.h"
#include "base/atend.h"
#include "finance/Listas.h"

using namespace Duplicatas;
using Kind = Message::Kind;

REGISTER_FORM(TfrmRecebimentoDuplicatas);

// ---- From the invoice form ------------------------------------------------------------------------------------------

TfrmDuplicata_Recebimento::TfrmDuplicata_Recebimento(DataSet &duplicata) : m_duplicata(duplicata)
{
    Titulo("Recebimento de Duplicatas");
    Listas::FormasDePagamento(qrFormaPagamento);
    Listas::LocaisDePagamento(qrLocalPagamento);
    Conteudo.of(duplicata)
        .row(edtDataPagamento.bind("DATA_PAGAMENTO")
                 .label("Data Pagamento")
                 .required("Informe a data de pagamento", Kind::Information)
                 .columns(4),
             edtValor.bind("VALOR").label("Valor a Pagar").readOnly().columns(4),
             edtVencimento.bind("DATA_VENCIMENTO").label("Vencimento").readOnly().columns(4))
        .row(edtFormaPagamento.lists(qrFormaPagamento, "DESCRICAO")
                 .bind("COD_FORMA_PAGAMENTO")
                 .label("Forma de pagamento")
                 .required("Informe a forma de pagamento"),
             edtLocalPagamento.lists(qrLocalPagamento, "DESCRICAO")
                 .bind("COD_LOCAL_PAGAMENTO")
                 .label("Local de pagamento")
                 .required("Informe o local de pagamento"))
        .row(edtDesconto.bind("DESCONTO").label("Descontos").noNegatives().columns(2),
             edtOutros.bind("OUTROS_ACESCIMOS").label("Outros Acrésc.").noNegatives().columns(2),
             edtJuros.bind("JUROS").label("Juros").noNegatives().columns(2),
             edtMulta.bind("MULTA").label("Multa").noNegatives().columns(2),
             edtValorPago.total().bind("VALOR_PAGO").label("Valor Pago").readOnly().columns(4));
    const auto soma = [this] { edtValorPago.setMoney(ValorAPagar(m_duplicata)); };
    for (MoneyEdit *parcela : {&edtDesconto, &edtOutros, &edtJuros, &edtMulta}) parcela->onChange(soma);
    soma();
    BtCancelar.setText("Sair");
    FormCreate();
}

void TfrmDuplicata_Recebimento::BtGravarClick()
{
    if (!Conteudo.accepts()) return;
    m_duplicata.set("COD_USUARIO_RECEBIMENTO", Dados->qrUsuario.value("COD_USUARIO"));
    accept();
}

// ---- By the list ----------------------------------------------------------------------------------------------------

TfrmRecebimentoDuplicatas::TfrmRecebimentoDuplicatas()
{
    Titulo("Recebimento de Duplicatas");
    qrDuplicata.select("select * from DUPLICATA where " + daChave).key("COD_DUPLICATA").key("COD_FILIAL").editable();
    Abre(qrDuplicata, {});
    ConveniosAtivos(qrConvenio);
    Listas::FormasDePagamento(qrFormaPagamento);
    Listas::LocaisDePagamento(qrLocalPagamento);
    MontaPagina();
    for (MoneyEdit *parcela : {&edtDesconto, &edtOutros, &edtJuros, &edtMulta})
        parcela->noNegatives().onChange([this] { edtValorPago.setMoney(ValorComAcrescimos()); });
    BtGravar.setText("Receber");
    BtCancelar.setText("Sair");
    FormCreate();
}

void TfrmRecebimentoDuplicatas::MontaPagina()
{
    Conteudo.of(qrDuplicata)
        .row(edtNumero.label("Nº Duplicata").onExit([this] { edtNumeroExit(); }).columns(2),
             edtCnpj.bind("CNPJ").label("CNPJ/CPF").readOnly().columns(3),
             edtNome.bind("NOME_CLIENTE").label("Cliente").readOnly().columns(7))
        .row(edtEndereco.bind("ENDERECO_COBRANCA").label("Endereço de Cobrança").readOnly().columns(5),
             edtCidade.bind("CIDADE_COBRANCA").label("Cidade").readOnly().columns(3),
             edtVencimento.bind("DATA_VENCIMENTO").label("Vencimento").readOnly().columns(2),
             edtValor.bind("VALOR").label("Valor").readOnly().columns(2))
        .section("Pagamento")
        .row(edtDataPagamento.label("Data Pagamento")
                 .required("Informe a data de pagamento", Kind::Information)
                 .columns(2),
             edtLocalPagamento.lists(qrLocalPagamento, "DESCRICAO")
                 .label("Local de pagamento")
                 .required("Informe o local de pagamento", Kind::Information)
                 .columns(3),
             edtFormaPagamento.lists(qrFormaPagamento, "DESCRICAO")
                 .label("Forma de pagamento")
                 .required("Informe a forma de pagamento", Kind::Information)
                 .columns(3),
             edtConvenio.lists(qrConvenio, "DESCRICAO", {"BANCO"}).label("Convênio de Cobrança").columns(4))
        .row(edtDesconto.label("Descontos").rule([this] {
            return ValorComAcrescimos() >= 0 || edtDesconto.refuse("O desconto é maior que o valor da duplicata");
        }),
             edtMulta.label("Multa"), edtJuros.label("Juros"), edtOutros.label("Outros Acrésc."),
             edtValorPago.total().noNegatives().label("Valor Pago").columns(4))
        .row(grdBaixas
                 .shows(cdsBaixas,
                        {"Duplicata", {"Venc", "Vencimento"}, {"Cliente", "Cliente", 45}, {"ValorPago", "Valor Pago"}})
                 .emptyText("Nenhuma duplicata recebida"))
        .row(lblTotal.says("Quantidade: 0 - Valor Total: 0"));
}

void TfrmRecebimentoDuplicatas::edtNumeroExit()
{
    if (qrDuplicata.hasRow() && qrDuplicata.value("COD_DUPLICATA") == edtNumero.value()
        && qrDuplicata.isNull("DATA_PAGAMENTO") && !qrDuplicata.flag("CANCELADO"))
        return; // only passed through: what was typed below stays
    const auto escolhida = edtNumero.isEmpty() ? Chave() : Escolhe(edtNumero.number());
    Abre(qrDuplicata, escolhida.value_or(Chave()));
    if (edtNumero.isEmpty() || !escolhida) return;
    edtConvenio.setValue(qrDuplicata.value("COD_CONVENIO_COBRANCA"));
    edtConvenio.readOnly(qrDuplicata.flag("ENVIADA_PARA_BANCO"));
    m_convenioOferecido = !edtConvenio.isEmpty();
    if (!qrDuplicata.hasRow()) return void(edtNumero.refuse("Duplicata não encontrada", Kind::Information));
    if (!EmAberto("Data Pgto: ")) return;
    PropoeValores();
}

void TfrmRecebimentoDuplicatas::PropoeValores()
{
    edtDesconto.setValue(qrDuplicata.value("DESCONTO"));
    edtMulta.setValue(qrDuplicata.value("MULTA"));
    edtJuros.setValue(qrDuplicata.value("JUROS"));
    edtOutros.setValue(qrDuplicata.value("OUTROS_ACESCIMOS"));
    edtValorPago.setMoney(ValorAPagar(qrDuplicata));
}

bool TfrmRecebimentoDuplicatas::EmAberto(const QString &dataPgto)
{
    if (!qrDuplicata.isNull("DATA_PAGAMENTO"))
        return edtNumero.refuse("Esta duplicata já foi recebida.\r\nDuplicata: " + qrDuplicata.string("COD_DUPLICATA")
                                    + "\r\n" + dataPgto + qrDuplicata.text("DATA_PAGAMENTO")
                                    + "\r\nValor Pago: " + qrDuplicata.money("VALOR_PAGO").toText(),
                                Kind::Information);
    if (qrDuplicata.flag("CANCELADO"))
        return edtNumero.refuse("Esta duplicata está cancelada.\r\nCancelada em: " + qrDuplicata.text("DATA_CANCELADO")
                                    + "\r\nMotivo: " + qrDuplicata.string("MOTIVO_CANCELAMENTO"),
                                Kind::Information);
    return true;
}

Money TfrmRecebimentoDuplicatas::ValorComAcrescimos() const
{
    return edtValor.money() + edtJuros.money() + edtMulta.money() + edtOutros.money() - edtDesconto.money();
}

void TfrmRecebimentoDuplicatas::BtGravarClick()
{
    const Money vista = ValorAPagar(qrDuplicata);
    if (!qrDuplicata.refreshRow()) return void(edtNumero.refuse("Nenhuma duplicata selecionada", Kind::Information));
    if (!EmAberto("Data Pgto: ")) return;
    if (ValorAPagar(qrDuplicata) != vista) { // such as a discount that was granted while he waited
        PropoeValores();
        return void(edtDesconto.refuse("Outro usuário acaba de alterar o valor desta duplicata.\r\nConfira-o e receba "
                                       "de novo."));
    }
    if (!Conteudo.accepts()) return;
    if (edtValorPago.money() < ValorComAcrescimos()
        && !edtValorPago.confirm("Valor pago menor que o valor a pagar.\r\n"
                                 "A diferença não será mais cobrada. Se o cliente ainda a deve, lance-a em outra "
                                 "duplicata, sem CTRC.\r\n\r\nDeseja continuar?"))
        return;
    Grava();
    cdsBaixas.append({{"Duplicata", qrDuplicata.value("COD_DUPLICATA")},
                      {"Venc", qrDuplicata.value("DATA_VENCIMENTO")},
                      {"Cliente", qrDuplicata.value("NOME_CLIENTE")},
                      {"ValorPago", edtValorPago.value()}});
    ValorTotal += edtValorPago.money();
    lblTotal.setText(
        QStringLiteral("Quantidade: %1 - Valor Total: %2").arg(cdsBaixas.countRows()).arg(ValorTotal.toText()));
    Abre(qrDuplicata, {});
    for (Edit *campo : std::initializer_list<Edit *>{&edtNumero, &edtDesconto, &edtValorPago}) campo->setValue({});
    edtNumero.focus();
}

void TfrmRecebimentoDuplicatas::Grava()
{
    TransactionGuard baixa(Dados->IB_Frelvano);
    Trava(qrDuplicata);
    const AtEnd desiste([this] { qrDuplicata.cancel(); });
    qrDuplicata.edit();
    qrDuplicata.set("DATA_PAGAMENTO", edtDataPagamento.value());
    for (const auto &[coluna, campo] : {std::pair{"VALOR_PAGO", &edtValorPago},
                                        {"MULTA", &edtMulta},
                                        {"JUROS", &edtJuros},
                                        {"DESCONTO", &edtDesconto},
                                        {"OUTROS_ACESCIMOS", &edtOutros}})
        qrDuplicata.set(coluna, QVariant::fromValue(campo->money()));
    qrDuplicata.set("COD_FORMA_PAGAMENTO", edtFormaPagamento.value());
    qrDuplicata.set("COD_LOCAL_PAGAMENTO", edtLocalPagamento.value());
    qrDuplicata.set("COD_USUARIO_RECEBIMENTO", {}); // an earlier receipt's, which was reversed
    const bool noBanco = qrDuplicata.flag("ENVIADA_PARA_BANCO");
    if (!noBanco && (m_convenioOferecido || !edtConvenio.isEmpty()))
        qrDuplicata.set("COD_CONVENIO_COBRANCA", edtConvenio.value());
    if (qrDuplicata.isModified("COD_CONVENIO_COBRANCA")) qrDuplicata.setAll(semBoleto);
    descricao_auditoria = "Recebeu a duplicata" + SobreOPagamento(qrDuplicata);
    PostaComAuditoria(qrDuplicata);
    baixa.commit();
}
