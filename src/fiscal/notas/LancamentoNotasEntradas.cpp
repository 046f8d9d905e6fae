#include "fiscal/notas/LancamentoNotasEntradas.h"

#include "app/FormRegistry.h"
#include "base/clock.h"

namespace {

constexpr int tipoCtrc = 2;

} // namespace

TfrmLancamentoNotasEntrada::TfrmLancamentoNotasEntrada()
{
    Titulo("Lançamento de Notas de Entrada");
    DocumentoDaFilial();
    DescreveTabelas();
    Maiusculas();
    Sentenca("A NOTA DE ENTRADA", {"NUMERO_NOTA", "DO FORNECEDOR", "FORNECEDOR"});
    AoInserir(FilialDeTrabalho);
    AoInserir([](DataSet &nota) {
        for (const char *data : {"DATA_EMISSAO", "DATA_ENTRADA", "DATA_LANCAMENTO"}) nota.set(data, Clock::today());
        nota.set("COD_USUARIO", Dados->qrUsuario.value("COD_USUARIO"));
        nota.setFlag("ENVIOU_SINTEGRA", false);
    });
    AoGravar([this](DataSet &) { CompletaSeries(); });
    TravaAoEditar(); // a save rewrites the items, which have to be those of the stored totals
    GravaJunto([this] { GravaItens(); });
    GravaJunto([this] { GravaTransporte(); });
    MontaPagina();
    FormCreate();
}

bool TfrmLancamentoNotasEntrada::EhCtrc() const { return TbPrincipal.integer("COD_TIPO_DOCUMENTO") == tipoCtrc; }

void TfrmLancamentoNotasEntrada::AtualizaTela()
{
    pgDetalhes.setPageVisible(tabCtrc, EhCtrc());
    AbreDetalhe(qrItensNota);
    cdsItens.passaASer(qrItensNota);
    m_itensMudaram = false;
    m_parcelas = SomaDasParcelas();
    m_emissao = edtDataEmissao.date();
    AbreTransporte();
}

void TfrmLancamentoNotasEntrada::BtInserirClick()
{
    TFrModeloCadastro::BtInserirClick();
    pgDetalhes.activate(tabValores);
}

void TfrmLancamentoNotasEntrada::AbreDetalhe(Query &detalhe)
{
    detalhe.cancel();
    for (const QString &chave : TbPrincipal.keys())
        detalhe.parameter(chave, TbPrincipal.state() == DataState::Insert ? QVariant()
                                 : Editando()                             ? TbPrincipal.oldValue(chave)
                                                                          : TbPrincipal.value(chave));
    detalhe.reopen();
}

void TfrmLancamentoNotasEntrada::AbreTransporte(const QVariantMap &digitado)
{
    AbreDetalhe(qryCTRC_Entrada);
    if (!Editando()) return;
    qryCTRC_Entrada.first() ? qryCTRC_Entrada.edit() : qryCTRC_Entrada.insert();
    qryCTRC_Entrada.setAll(digitado);
}

QVariantMap TfrmLancamentoNotasEntrada::TransporteDigitado() const
{
    QVariantMap valores;
    for (const Control *campo : tabCtrc.fields()) valores[campo->column()] = qryCTRC_Entrada.value(campo->column());
    return valores;
}

void TfrmLancamentoNotasEntrada::GravaTransporte()
{
    if (!EhCtrc()) return;
    for (const QString &chave : TbPrincipal.keys()) qryCTRC_Entrada.set(chave, TbPrincipal.value(chave));
    qryCTRC_Entrada.post();
}

// The series is part of the key, so "none" is a blank.
void TfrmLancamentoNotasEntrada::CompletaSeries()
{
    for (const char *serie : {"SERIE", "SUB_SERIE"})
        if (TbPrincipal.string(serie).isEmpty()) TbPrincipal.set(serie, " ");
}

bool TfrmLancamentoNotasEntrada::BtGravarClick()
{
    const QVariantMap transporte = TransporteDigitado();
    const bool gravou = TFrModeloCadastro::BtGravarClick();
    if (gravou) ReleTela();
    else if (Editando() && !qryCTRC_Entrada.isEditing()) AbreTransporte(transporte); // it was written and undone
    return gravou;
}

bool TfrmLancamentoNotasEntrada::PodeEditar()
{
    if (!TbPrincipal.flag("ENVIOU_SINTEGRA")) return true;
    Message::warning("Esta nota fiscal já foi enviada para o Sintegra.\r\nNão é possível alterar seus dados.");
    return false;
}

bool TfrmLancamentoNotasEntrada::PodeExcluir()
{
    if (!TbPrincipal.isNull("COD_LIVRO_REGISTRO"))
        Message::warning("Esta nota fiscal já consta no livro de registro de entradas.\r\n"
                         "Não é possível excluir seus dados.");
    else if (TbPrincipal.flag("ENVIOU_SINTEGRA"))
        Message::warning("Esta nota fiscal já foi enviada para o Sintegra.\r\nNão é possível excluir seus dados.");
    else return true;
    return false;
}

// ---- What follows what was typed ------------------------------------------------------------------------------------

Money TfrmLancamentoNotasEntrada::SomaDasParcelas() const
{
    return edtTotalProdutos.money() + edtOutrasDespesas.money() + edtValorIpi.money() + edtIcmsSubstituicao.money()
           - edtDesconto.money();
}

// As for a freight bill, which has no parts: what is typed beside the total doesn't replace it.
bool TfrmLancamentoNotasEntrada::SoOTotal() const
{
    return edtTotalProdutos.money().isZero() && edtTotalNota.money() != m_parcelas;
}

void TfrmLancamentoNotasEntrada::AtualizaTotais()
{
    const Money parcelas = std::max(SomaDasParcelas(), Money()); // a discount stays when its item is taken off
    if (!Editando() || SoOTotal()) return;
    if (std::exchange(m_parcelas, parcelas) != parcelas) edtTotalNota.setMoney(parcelas);
}

void TfrmLancamentoNotasEntrada::AcompanhaEmissao()
{
    const QDate antes = std::exchange(m_emissao, edtDataEmissao.date());
    if (Editando() && edtDataEntrada.date() == antes) edtDataEntrada.setDate(m_emissao);
}

void TfrmLancamentoNotasEntrada::BitBtn1Click()
{
    if (!edtItemFiscal.accepts() || !edtCFOP.accepts()) return;
    if (edtItemFiscal.isEmpty()) return void(edtItemFiscal.refuse("É necessário informar o item fiscal"));
    const DataRow regra =
        Dados->IB_Frelvano.row("select first 1 COD_CFOP_ENTRADA from ITEM_TIPO_FISCAL_REGRAS "
                               "where COD_CFOP_EMISSAO = :cfop and CODIGO_ITEM_TIPO_FISCAL = :tipo order by CODIGO",
                               {{"cfop", edtCFOP.value()}, {"tipo", edtItemFiscal.value()}});
    if (regra.isEmpty()) Message::warning("Não existem regras para o item fiscal e o CFOP selecionados");
    edtCfopEntrada.setValue(regra["COD_CFOP_ENTRADA"]);
}

REGISTER_FORM(TfrmLancamentoNotasEntrada);
