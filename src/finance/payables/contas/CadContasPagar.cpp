#include "finance/payables/contas/CadContasPagar.h"

#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "app/forms/Filtros.h"
#include "base/clock.h"
#include "base/rotinas.h"
#include "data/again.h"
#include "data/modified.h"
#include "finance/payables/Campos.h"
#include "finance/payables/contas/DocumentoDaConta.h"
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
    AoGravar(AcompanhaVencimento);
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
        return edtValor.refuse("Esta conta já foi paga.\r\nEstorne o pagamento para mudar o valor");
    if (TbPrincipal.isModified("DATA_VENCIMENTO") && !AceitaVencimento(edtVencimento)) return false;
    if (TbPrincipal.isModified("DATA_PREVISAO") && edtPrevisao.date() != edtVencimento.date()
        && !AceitaDistante(edtPrevisao, Clock::today().addYears(1)))
        return false;
    return !isAnyModified(TbPrincipal, {"CODIGO_DE_BARRAS", "VALOR_A_PAGAR", "DATA_VENCIMENTO", "FORNECEDOR_CNPJ"})
           || AceitaDocumento(edtCodBarra, edtValor.money(), edtVencimento.date(), TbPrincipal.value("FORNECEDOR_CNPJ"),
                              TbPrincipal.value("CODIGO"));
}

// Who tidies up last year's would raise the account's balance by each of them.
QString TfrmCadContasPagar::AvisoDaExclusao() const
{
    if (!ContaPaga(TbPrincipal) || TbPrincipal.isNull("COD_CONTA_BANCARIA")) return {};
    return "Esta conta já foi paga. Excluída, o saldo de " + TbPrincipal.string("CONTA_MOVIMENTO")
           + " volta a ter estes " + TbPrincipal.money("VALOR_PAGAMENTO").toText() + ".\r\n\r\n";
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
    // A colleague may have paid it anew, or typed another one, which took the number of the one that he deleted.
    const auto comoVista =
        stillSays(TbPrincipal, {"FORNECEDOR_CNPJ", "VALOR_A_PAGAR", "DATA_REALIZADO", "VALOR_PAGAMENTO"});
    Edita();
    if (!Editando()) return false;
    const bool outraSituacao = ContaPaga(TbPrincipal) != paga;
    if (!outraSituacao && comoVista()) return true;
    const QScopedValueRollback ficaAberta(NaoFecha, true);
    BtCancelarClick();
    Message::warning(!outraSituacao ? "Esta conta mudou desde que foi aberta.\r\nVeja como ela está agora."
                     : paga         ? "O pagamento desta conta já foi estornado."
                                    : "Esta conta já foi paga.");
    return false;
}

// The row is locked for as long as the dialog is open.
void TfrmCadContasPagar::btnPagarClick()
{
    if (!EditaConta(false)) return;
    const QScopedValueRollback ficaAberta(NaoFecha, true);
    TfrmPgamento pagamento(TbPrincipal.money("VALOR_A_PAGAR"), TbPrincipal.date("DATA_VENCIMENTO"));
    pagamento.ObsCheque = QStringLiteral("Refente ao pgto da conta cod: %1\r%2\r com vencimento em %3\r no valor de %4")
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
    const Money resto = TbPrincipal.money("VALOR_A_PAGAR") - TbPrincipal.money("VALOR_PAGAMENTO");
    const QString aviso = resto <= 0 ? QString()
                                     : "Esta conta volta a cobrar tudo, também os " + resto.toText()
                                           + " que não foram pagos e já podem estar em outra.\r\n\r\n";
    const Answer resposta =
        Message::show({Message::Kind::Warning, aviso + "Deseja realmente cancelar o pagamento?",
                       {Answer::Yes, Answer::No}, Answer::No});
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
    if (ContaPaga(TbPrincipal)) return Message::warning("Não é possível gerar parcelas de \r\numa conta já recebida");
    TfrmLancamentoParcelas parcelas;
    parcelas.fornecedor = TbPrincipal.value("FORNECEDOR_CNPJ");
    if (parcelas.exec() != Accepted) return;
    qrParcelas.setReadOnly(false);
    qrParcelas.reopen();
    const QList<Parcela> lancadas = parcelas.Parcelas();
    LancaParcelas(qrParcelas, TbPrincipal, lancadas, parcelas.PrimeiroNumero());
    junto.commit();
    BtProximo.setEnabled(true);
    // They are this one in parts, or the year's rents, of which this is the first already.
    const bool noSeuDia = std::ranges::count(lancadas, TbPrincipal.date("DATA_VENCIMENTO"), &Parcela::vencimento) > 0;
    if (lancadas.size() > 1 && (noSeuDia || Total(lancadas) == TbPrincipal.money("VALOR_A_PAGAR")))
        Message::warning("Esta conta continua em aberto, ao lado das parcelas.\r\nSe elas a substituem, exclua-a.");
}

void TfrmCadContasPagar::BitBtn1Click()
{
    if (!TbPrincipal.refreshRow()) return;
    const Money valor = TbPrincipal.money("VALOR_PAGAMENTO");
    if (valor <= 0) return Message::warning("Esta conta não possui valor valor para emissão de recibos");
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
