#include "finance/payables/contas/CadContasPagar.h"

#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "base/rotinas.h"
#include "data/again.h"
#include "finance/payables/Campos.h"
#include "finance/payables/contas/LancamentoParcelas.h"
#include "finance/payables/contas/Pagamento.h"
#include "report/report.h"

#include <QScopedValueRollback>

REGISTER_FORM(TfrmCadContasPagar);

TfrmCadContasPagar::TfrmCadContasPagar()
{
    Titulo("Contas a Pagar");
    DescreveLista();
    Gera_Codigo = true;
    Maiusculas();
    TravaAoEditar();
    AoInserir([](DataSet &conta) {
        IniciaConta(conta);
        conta.set("USUARIO_EMISSAO", Dados->qrUsuario.value("NOME"));
    });
    qrParcelas.select("SELECT FIRST 0 * FROM CONTAS_FINANCEIRO").key("CODIGO").editable();
    MontaPagina();
    FormCreate();
}

void TfrmCadContasPagar::AtualizaTela()
{
    const bool consultando = !Editando() && TbPrincipal.hasRow(), paga = ContaPaga(TbPrincipal);
    pnlPagamento.setVisible(paga);
    btnPagar.setVisible(consultando && !paga);
    btnReabrir.setVisible(consultando && paga);
    btnRepetir.setVisible(consultando);
    BitBtn1.setVisible(consultando);
}

bool TfrmCadContasPagar::Confere()
{
    if (!TFrModeloCadastro::Confere()) return false;
    const bool jaEstavaPaga = ContaPaga(TbPrincipal) && !TbPrincipal.isModified("DATA_REALIZADO");
    if (jaEstavaPaga && TbPrincipal.isModified("VALOR_A_PAGAR"))
        return edtValor.refuse("Esta conta já foi paga.\r\nEstorne o pagamento para mudar o valor.");
    return !TbPrincipal.isModified("DATA_VENCIMENTO")
           || AceitaVencimento(edtVencimento, "A data de vencimento é menor que a data atual.\r\nDeseja continuar?");
}

// One that was just paid stays on the page, also when only the open ones are listed. The list is then without it.
bool TfrmCadContasPagar::BtGravarClick()
{
    const bool mudaSituacao = TbPrincipal.isModified("DATA_REALIZADO");
    const bool gravou = TFrModeloCadastro::BtGravarClick();
    if (gravou && mudaSituacao) m_foraDoFiltro = SituacaoDaConta(rdgSituacao.index()) != SituacaoDaConta::Todas;
    AtualizaTela();
    return gravou;
}

void TfrmCadContasPagar::btnVoltarClick()
{
    if (m_foraDoFiltro) onSameRows({&TbPrincipal}, [this] { FiltraLista(); }); // on to the next one
    TFrModeloCadastro::btnVoltarClick();
}

bool TfrmCadContasPagar::EditaConta(bool paga)
{
    if (Editando()) return false;
    Edita();
    if (!Editando() || ContaPaga(TbPrincipal) == paga) return Editando();
    const QScopedValueRollback ficaAberta(NaoFecha, true);
    BtCancelarClick();
    Message::warning(paga ? "O pagamento desta conta já foi estornado." : "Esta conta já foi paga.");
    return false;
}

// The row is locked for as long as the dialog is open.
void TfrmCadContasPagar::btnPagarClick()
{
    if (!EditaConta(false)) return;
    const QScopedValueRollback ficaAberta(NaoFecha, true);
    TfrmPgamento pagamento(TbPrincipal.money("VALOR_A_PAGAR"));
    pagamento.ObsCheque = QStringLiteral("Referente ao pagamento da conta %1\r%2\rcom vencimento em %3\rno valor de %4")
                              .arg(TbPrincipal.text("CODIGO"), TbPrincipal.text("DESCRICAO"),
                                   TbPrincipal.text("DATA_VENCIMENTO"), TbPrincipal.text("VALOR_A_PAGAR"));
    pagamento.Tabela_relacionada = "CONTAS_FINANCEIRO";
    pagamento.cod_tabela_relacionada = TbPrincipal.string("CODIGO");
    if (pagamento.exec() != Accepted) return BtCancelarClick();
    RegistraPagamento(TbPrincipal, pagamento.Informado());
    BtGravarClick();
}

void TfrmCadContasPagar::btnReabrirClick()
{
    using Message::Answer;
    const Answer resposta = Message::show(
        {Message::Kind::Warning, "Deseja realmente cancelar o pagamento?", {Answer::Yes, Answer::No}, Answer::No});
    if (resposta != Answer::Yes || !EditaConta(true)) return;
    const QScopedValueRollback ficaAberta(NaoFecha, true);
    EstornaPagamento(TbPrincipal);
    BtGravarClick();
}

// Nobody else pays the account while its instalments are typed: it would be owed twice.
void TfrmCadContasPagar::btnRepetirClick()
{
    TransactionGuard junto(Dados->IB_Frelvano);
    if (!TbPrincipal.lockRow()) return;
    if (ContaPaga(TbPrincipal)) return Message::warning("Não é possível gerar parcelas de\r\numa conta já paga");
    TfrmLancamentoParcelas parcelas;
    if (parcelas.exec() != Accepted) return;
    qrParcelas.setReadOnly(false);
    qrParcelas.reopen();
    LancaParcelas(qrParcelas, TbPrincipal, parcelas.Parcelas(), parcelas.PrimeiroNumero());
    junto.commit();
    BtProximo.setEnabled(true);
}

void TfrmCadContasPagar::BitBtn1Click()
{
    if (!TbPrincipal.refreshRow()) return;
    const Money valor = TbPrincipal.money("VALOR_PAGAMENTO");
    if (valor <= 0) return Message::warning("Esta conta não possui valor para emissão de recibos");
    // Who has no document is known by a number of ours, which isn't to stand below his signature.
    const bool temDocumento = !MascaraCpfCnpj(qrFornecedor.string("CNPJ")).isEmpty();
    Report recibo("finance/payables/recibo");
    recibo.set("Empresa_Nome", Dados->qrFilial.value("RAZAO_SOCIAL"))
        .set("Empresa_Cidade", Dados->qrFilial.value("CIDADE"))
        .set("Cliente_nome", qrFornecedor.string("RAZAO_SOCIAL"))
        .set("Cliente_Cnpj", temDocumento ? qrFornecedor.text("CNPJ") : QString())
        .set("Valor", QVariant::fromValue(valor))
        .set("valor_Extenso", ValorPorExtenso(valor))
        .set("Refente", TbPrincipal.value("DESCRICAO"))
        .set("codigo", TbPrincipal.value("CODIGO"))
        .show("timbre", ArquivoExiste("Cabecalho.jpg"));
    recibo.name = "Recibo " + TbPrincipal.string("CODIGO");
    VisualizarRelatorio(recibo, false, {}, {});
}
