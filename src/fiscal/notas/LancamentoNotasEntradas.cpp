#include "fiscal/notas/LancamentoNotasEntradas.h"

#include "app/FormRegistry.h"
#include "app/forms/OutraTela.h"
#include "base/clock.h"

namespace {

constexpr int tipoCtrc = 2;

} // namespace

TfrmLancamentoNotasEntrada::TfrmLancamentoNotasEntrada()
{
    Titulo("Lançamento de notas de entrada");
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
    GravaJunto([this] { GravaTransporte(); });
    MontaPagina();
    FormCreate();
}

bool TfrmLancamentoNotasEntrada::EhCtrc() const { return TbPrincipal.integer("COD_TIPO_DOCUMENTO") == tipoCtrc; }

void TfrmLancamentoNotasEntrada::AtualizaTela()
{
    pgDetalhes.setPageVisible(tabCtrc, EhCtrc());
    AbreDetalhes();
}

void TfrmLancamentoNotasEntrada::BtInserirClick()
{
    TFrModeloCadastro::BtInserirClick();
    pgDetalhes.activate(tabValores);
}

void TfrmLancamentoNotasEntrada::AbreDetalhes(const QVariantMap &transporte)
{
    const bool nova = TbPrincipal.state() == DataState::Insert;
    const auto gravado = [this](const QString &c) {
        return Editando() ? TbPrincipal.oldValue(c) : TbPrincipal.value(c);
    };
    qryCTRC_Entrada.cancel();
    for (Query *detalhe : {&qrItensNota, &qryCTRC_Entrada}) {
        for (const QString &chave : TbPrincipal.keys()) detalhe->parameter(chave, nova ? QVariant() : gravado(chave));
        detalhe->reopen();
    }
    if (!Editando()) return;
    qryCTRC_Entrada.first() ? qryCTRC_Entrada.edit() : qryCTRC_Entrada.insert();
    qryCTRC_Entrada.setAll(transporte);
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
    if (gravou) AtualizaTela();
    else if (Editando() && !qryCTRC_Entrada.isEditing()) AbreDetalhes(transporte); // it was written and undone
    return gravou;
}

bool TfrmLancamentoNotasEntrada::Confere()
{
    if (!Manutencao.accepts()) return false;
    if (edtModelo.isEmpty()) return edtModelo.refuse("Informe o modelo da nota fiscal");
    if (edtNumNota.isEmpty()) return edtNumNota.refuse("Informe o número da nota");
    if (edtDataEmissao.isEmpty()) return edtDataEmissao.refuse("Informe a data de emissão");
    if (edtDataEntrada.isEmpty()) return edtDataEntrada.refuse("Informe a data de saída");
    if (edtDataEmissao.date() > edtDataEntrada.date())
        return edtDataEntrada.refuse("A data de entrada não pode ser maior que \r\na data de emissão da nota");
    if (qrItensNota.isEmpty()
        && Message::confirm("Não foi informado nenhum item que compõe a nota fiscal.\r\n"
                            "Deseja informar os itens agora?")) {
        btnAdd.focus();
        return false;
    }
    if (qrTipoDocumento.flag("EXIGE_CHAVE") && edtChaveDocFiscal.text().trimmed().isEmpty())
        return edtChaveDocFiscal.refuse("Este tipo de documento exige que seja informado a chave do documento\r\n"
                                        "Caso seja uma NFe informe a chave da nota");
    if (edtCfopEntrada.isEmpty()) return edtCfopEntrada.refuse("Informe o CFOP de entrada");
    if (edtFornecedor.isEmpty()) return edtCnpj.refuse("É necessário informar um fornecedor");
    return CfopServe();
}

bool TfrmLancamentoNotasEntrada::CfopServe()
{
    const QString uf = qrFornecedor.string("UF");
    if (uf.isEmpty()) return true;
    const bool mesmoEstado = uf == Dados->qrFilial.string("UF");
    const QString alcance = qrCfopEntrada.string("DENTRO_FORA");
    if (alcance == u"D" && !mesmoEstado)
        return edtCfopEntrada.refuse("O CFOP selecionado é para movimentações dentro do estado\r\n"
                                     "porém o Fornecedor é de outro estado\r\n\r\nVerifique o CFOP ");
    if (alcance == u"F" && mesmoEstado)
        return edtCfopEntrada.refuse("O CFOP selecionado é para movimentações para fora do estado\r\n"
                                     "porém o Fornecedor é do mesmo estado da filial\r\n\r\nVerifique o CFOP ");
    return true;
}

bool TfrmLancamentoNotasEntrada::PodeEditar()
{
    if (!TbPrincipal.flag("ENVIOU_SINTEGRA")) return true;
    Message::warning("Esta nota fiscal já foi enviada para o SINTEGRA.\r\nNão é possível alterar seus dados");
    return false;
}

bool TfrmLancamentoNotasEntrada::PodeExcluir()
{
    if (!TbPrincipal.isNull("COD_LIVRO_REGISTRO"))
        Message::warning("Esta nota fiscal já consta no livro de registro de entradas.\r\n"
                         "Não é possível excluir seus dados");
    else if (TbPrincipal.flag("ENVIOU_SINTEGRA"))
        Message::warning("Esta nota fiscal já foi enviada para o SINTEGRA.\r\nNão é possível excluir seus dados");
    else return true;
    return false;
}

// True: the supplier of that number is there now.
bool TfrmLancamentoNotasEntrada::CadastraFornecedor(const QString &cnpj)
{
    Registro novo;
    if (Message::confirm("Fornecedor não cadastrado\r\nDeseja cadastrar agora?"))
        novo = NovoRegistroCom("TfrmCadFornecedor", {{"CNPJ", cnpj}});
    if (novo["CNPJ"] == cnpj) return true;
    edtCnpj.clear();
    if (novo) { // the number was corrected there
        qrFornecedor.reopen();
        edtFornecedor.setValue(novo["CNPJ"]);
    }
    return false;
}

void TfrmLancamentoNotasEntrada::AtualizaTotais()
{
    if (!Editando()) return;
    edtTotalNota.setMoney(edtTotalProdutos.money() + edtOutrasDespesas.money() + edtValorIpi.money()
                          + edtIcmsSubstituicao.money() - edtDesconto.money());
}

void TfrmLancamentoNotasEntrada::BitBtn1Click()
{
    if (!edtItemFiscal.accepts() || !edtCFOP.accepts()) return;
    if (edtItemFiscal.isEmpty()) return void(edtItemFiscal.refuse("É necessário informar o item fiscal"));
    const QVariantMap regra = Dados->IB_Frelvano.row(
        "select first 1 COD_CFOP_ENTRADA from ITEM_TIPO_FISCAL_REGRAS "
        "where COD_CFOP_EMISSAO = :cfop and CODIGO_ITEM_TIPO_FISCAL = :tipo order by CODIGO",
        {{"cfop", edtCFOP.value()}, {"tipo", edtItemFiscal.value()}});
    if (regra.isEmpty()) Message::warning("Não existem regras para o Item Fiscal e CFOP selecionado ");
    edtCfopEntrada.setValue(regra["COD_CFOP_ENTRADA"]);
}

REGISTER_FORM(TfrmLancamentoNotasEntrada);
