#include "finance/invoices/cadastro/CadDuplicatas.h"

#include "app/BancosDasFiliais.h"
#include "app/FormRegistry.h"
#include "app/forms/ConfirmarExcluir.h"
#include "app/forms/OutraTela.h"
#include "base/atend.h"
#include "base/clock.h"
#include "finance/invoices/cadastro/Recebimento.h"
#include "finance/invoices/impressao/Formularios.h"
#include "net/mailmessage.h"
#include "ui/icons.h"

#include <QScopedValueRollback>
#include <QStyledItemDelegate>

using namespace Duplicatas;

REGISTER_FORM(TfrmCadDuplicata);

namespace {

class IconeDaSituacao : public QStyledItemDelegate
{
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    void initStyleOption(QStyleOptionViewItem *celula, const QModelIndex &indice) const override
    {
        static const QHash<QString, QString> icones{
            {"Cancelada", "cancelar"}, {"Atrasada", "aviso"}, {"Em aberto", "relogio"}, {"Paga", "dinheiro"}};
        QStyledItemDelegate::initStyleOption(celula, indice);
        if (!icones.contains(celula->text)) return;
        celula->features |= QStyleOptionViewItem::HasDecoration;
        celula->icon = Icon(icones[celula->text]);
    }
};

void comecaDuplicata(DataSet &nova)
{
    nova.set("COD_DUPLICATA", ProximoNumero());
    FilialDeTrabalho(nova);
    nova.set("COD_USUARIO_CAD", Dados->qrUsuario.value("COD_USUARIO"));
    for (const char *data : {"DATA_CAD", "DATA_EMISSAO", "DATA_ALTERACAO"}) nova.set(data, Clock::today());
    nova.setFlag("CANCELADO", false);
    nova.setFlag("ENVIADA_PARA_BANCO", false);
    nova.set("DESCONTADA_SIMPLES", "S");
    nova.set("VALOR", 0);
}

} // namespace

TfrmCadDuplicata::TfrmCadDuplicata() : TelaDuplicata(Uso::Cadastro)
{
    Titulo("Duplicatas");
    MontaLista();
    MontaAtendimentos();
    MontaMovimentacao();
    AoInserir(comecaDuplicata);
    BotaoRegistro(btnImprimir.action("&Imprimir", "imprimir", [this] { Imprime(false); }).whileViewing());
    BotaoRegistro(btnEnviarPorEmail.action("E-mail", "email", [this] { Imprime(true); }).whileViewing());
    BotaoRegistro(btnRecebimento.action("Receber", "receber", [this] { btnRecebimentoClick(); }).whileViewing());
    BotaoRegistro(btnEstornar.action("Estornar", "estornar", [this] { btnEstornarClick(); }).whileViewing());
    FormCreate();
}

void TfrmCadDuplicata::MontaLista()
{
    TbPrincipal.orderedBy("COD_DUPLICATA", "Duplic.")
        .orderedBy("CNPJ", "CNPJ")
        .orderedBy("NOME_CLIENTE", "Cliente")
        .orderedBy("DATA_VENCIMENTO", "Venc.")
        .orderedBy("DATA_PAGAMENTO", "Pgto")
        .orderedBy("NOSSO_NUMERO", "Nosso Nº")
        .orderedBy("IDENTIFICADOR", "Identificador")
        .setOrderingItem(-1);
    grdPesquisa.shows(TbPrincipal, {"COD_DUPLICATA",
                                    "CNPJ",
                                    {"NOME_CLIENTE", {}, 32},
                                    "DATA_VENCIMENTO",
                                    {"FaturaValorAPagar", "Valor"},
                                    "DATA_PAGAMENTO",
                                    {"IMAGEM", "Situação do título"},
                                    {"NOSSO_NUMERO", {}, 18},
                                    {"IDENTIFICADOR", {}, 14}});
    grdPesquisa.setItemDelegateForColumn(6, new IconeDaSituacao(this));
    const auto estado = [this](const QString &coluna, const char *rotulo) -> Edit & {
        return (new Edit(this, "edt" + coluna))->bind(TbPrincipal, coluna).label(rotulo).columns(2).readOnly();
    };
    Edit &paga = estado("EstaPaga", "Está Paga");
    paga.setMinimumWidth(212); // with the day's last figure
    Acesso.row(paga, estado("EstaAtrasada", "Está Atrasada"), estado("FormaFaturamento", "Forma de Faturamento"),
               estado("ConvenioCobrabca", "Convênio de Cobrança"), estado("EstaCancelada", "Está Cancelada"),
               estado("PossuiDesconto", "Possui Desconto"));
}

void TfrmCadDuplicata::MontaMovimentacao()
{
    qrMovimentacao
        .select(R"(
        select I.COD_DUPLICATA_MOVIMENTACAO, I.COD_FILIAL, I.COD_MOVIMENTACAO_ITEM, I.DATA_CAD, I.HORA_CAD, I.BLOQUEADO,
               T.DESCRICAO, M.OBS, U.NOME, M.PESSOA_RESPONSAVEL
        from DUPLICATA_MOVIMENTACAO_ITEM I
        left join DUPLICATA_MOVIMENTACAO M
            on M.COD_DUPLICATA_MOVIMENTACAO = I.COD_DUPLICATA_MOVIMENTACAO and M.COD_FILIAL = I.COD_FILIAL
        left join TIPO_MOVIMENTACAO_DUPLICATA T on T.COD_TIPO_MOVIMEN_DUPL = M.COD_TIPO_MOVIMENTACAO_DUPLICATA
        left join USUARIO U on U.COD_USUARIO = I.COD_USUARIO
        where I.COD_DUPLICATA = :numero and I.COD_FILIAL_DUPLICATA = :filial
        order by I.DATA_CAD, I.HORA_CAD)")
        .key("COD_MOVIMENTACAO_ITEM")
        .key("COD_FILIAL");
    grdMovimentacao
        .shows(qrMovimentacao, {{"DATA_CAD", "Data"},
                                {"HORA_CAD", "Hora"},
                                {"COD_DUPLICATA_MOVIMENTACAO", "Nº"},
                                {"BLOQUEADO", "Bloq."},
                                {"DESCRICAO", "Tipo", 22},
                                {"OBS", "Observações", 38},
                                {"NOME", "Usuário", 14},
                                {"PESSOA_RESPONSAVEL", "Responsável", 18}})
        .onDoubleClick([this] { btnDetalharMovimentacao.click(); });
    btnDetalharMovimentacao.action("Detalhar", "detalhar", [this] {
        if (!qrMovimentacao.hasRow()) return;
        const QVariant item = qrMovimentacao.value("COD_MOVIMENTACAO_ITEM");
        MostraRegistro(
            "TfrmCadMovimentacaoDuplicata",
            {{"COD_DUPLICATA_MOVIMENTACAO", qrMovimentacao.value("COD_DUPLICATA_MOVIMENTACAO")},
             {"COD_FILIAL", qrMovimentacao.value("COD_FILIAL")}},
            [&item](QObject &tela) { tela.findChild<Query *>("qrItens")->locate("COD_MOVIMENTACAO_ITEM", item); });
        Abre(qrMovimentacao, chave());
    });
    Detalhes.page(tabMovimentacao.row(together(grdMovimentacao, btnDetalharMovimentacao)), "Movimentações");
}

void TfrmCadDuplicata::AtualizaTela()
{
    TelaDuplicata::AtualizaTela();
    MostraAtendimentos();
    Abre(qrMovimentacao, chave());
    AjustaCamposAptosAlteracao();
}

// What the bank has registered changes only where the settings allow it. Dates and remarks always may.
void TfrmCadDuplicata::AjustaCamposAptosAlteracao()
{
    const bool enviada = Editando() && TbPrincipal.flag("ENVIADA_PARA_BANCO");
    QStringList travados = enviada ? registradoNoBanco : QStringList();
    if (enviada)
        for (const DataRow &livre : Dados->IB_Frelvano.rows("select upper(trim(NOME_CAMPO)) as COLUNA "
                                                            "from DUPLICATA_CAMPOS_ALTERACAO"))
            travados.removeAll(livre["COLUNA"].toString());
    const QVariantMap parametros = enviada ? Parametros() : QVariantMap();
    const auto vedado = [&](const char *parametro) { return enviada && parametros[parametro].toString() != u"T"; };

    for (Edit *campo : std::initializer_list<Edit *>{&edtValor, &edtDesconto, &edtOutros, &edtIdentificador})
        campo->readOnly(travados.contains(campo->column()));
    edtCliente.readOnly(travados.contains("COD_CLIENTE") && travados.contains("CNPJ"));
    edtConvenio.readOnly(enviada);
    edtTipoFaturamento.readOnly(vedado("ALTERAR_FORMA_FATURAMENTO"));
    for (QWidget *campo : std::initializer_list<QWidget *>{&edtFilial, &edtCodCtrc, &AddCtrcManual, &btnRemoverCtrc})
        campo->setEnabled(!vedado("INCLUIR_REMOVER_CTRC"));
    QStringList naAvancada;
    if (travados.contains(edtDesconto.column())) naAvancada << "Descontos";
    if (vedado("INCLUIR_REMOVER_CTRC")) naAvancada << "CTRCs";
    if (!naAvancada.isEmpty())
        lblSituacao.setText(lblSituacao.text() + "   •   " + naAvancada.join(" e ")
                            + " só mudam em Alteração Avançada");
}

// ---- The base's buttons ---------------------------------------------------------------------------------------------

void TfrmCadDuplicata::BtInserirClick()
{
    if (!BtInserir.isEnabled() || !ContinuaEmOutraFilial("o lançamento")) return;
    cdsCtrcsDoCliente.clear();
    Registrou_atendimento = true; // a new invoice needs no call
    Detalhes.activate(tabCtrcs);
    TelaDuplicata::BtInserirClick();
}

void TfrmCadDuplicata::BtEditarClick()
{
    Registrou_atendimento = false;
    TelaDuplicata::BtEditarClick();
}

// Items and the bills' links go with the row, by the database's own rules.
bool TfrmCadDuplicata::PodeExcluir()
{
    return TelaDuplicata::PodeExcluir()
           && ConfirmaExclusao("Deseja realmente excluir a duplicata " + TbPrincipal.string("COD_DUPLICATA")
                               + " inteira,\nde " + TbPrincipal.string("NOME_CLIENTE") + u'?');
}

bool TfrmCadDuplicata::BtExcluirClick()
{
    const bool excluida = TelaDuplicata::BtExcluirClick();
    if (excluida && !OutraTela) AvisarAtendimentos();
    return excluida;
}

void TfrmCadDuplicata::BtAnteriorClick()
{
    TelaDuplicata::BtAnteriorClick();
    AvisarAtendimentos();
}

void TfrmCadDuplicata::BtProximoClick()
{
    TelaDuplicata::BtProximoClick();
    AvisarAtendimentos();
}

void TfrmCadDuplicata::btnVoltarClick()
{
    if (!Registrou_atendimento && TbPrincipal.hasRow()
        && Parametros()["SEMPRE_REGISTRAR_ATENDIMENTO"].toString() == u"T")
        RegistrarAtendimento(true);
    TelaDuplicata::btnVoltarClick();
}

bool TfrmCadDuplicata::AindaEsta()
{
    if (Editando() || !TbPrincipal.hasRow()) return false;
    if (TbPrincipal.refreshRow()) return true;
    Message::warning("Este registro foi excluído por outro usuário.");
    return false;
}

void TfrmCadDuplicata::Imprime(bool porEmail)
{
    if (!AindaEsta()) return;
    if (TbPrincipal.flag("CANCELADO")) return Message::warning("Esta duplicata está cancelada.");
    if (porEmail && MailMessage::registered(TbPrincipal.string("EMAIL")).isEmpty())
        return Message::warning("O cliente não possui e-mail cadastrado");
    Duplicatas::Imprime(chave().numero, chave().numero, chave().filial, porEmail);
    AtualizaTela();
}

// ---- Receipt and reversal -------------------------------------------------------------------------------------------

void TfrmCadDuplicata::btnRecebimentoClick()
{
    if (!AindaEsta()) return;
    if (!TbPrincipal.isNull("DATA_PAGAMENTO")) return Message::warning("Já foi realizado o pagamento desta duplicata");
    Edita();
    if (!Editando()) return;
    if (TfrmDuplicata_Recebimento(TbPrincipal).exec() != Accepted) {
        const QScopedValueRollback ficaAberta(NaoFecha, true);
        return BtCancelarClick();
    }
    descricao_auditoria = "Recebeu a duplicata" + SobreOPagamento(TbPrincipal);
    // Whoever may edit it corrects on the page what was refused.
    if (!BtGravarClick() && Editando() && !btnEditar2.isEnabled()) BtCancelarClick();
}

void TfrmCadDuplicata::btnEstornarClick()
{
    if (!AindaEsta()) return;
    if (TbPrincipal.isNull("DATA_PAGAMENTO")) // all that would go is its discount
        return Message::warning("Esta duplicata não tem recebimento a estornar");
    if (!Message::confirm("Confirma o cancelamento do recebimento?", Message::Answer::No)) return;
    TiraTabelasReadOnly();
    const AtEnd consulta([this] {
        ColocaTabelasReadOnly();
        TbPrincipal.cancel();
        AtualizaTela();
    });
    TransactionGuard junto(Dados->IB_Frelvano);
    Trava(TbPrincipal);
    TbPrincipal.edit();
    for (const char *coluna : {"DATA_PAGAMENTO", "VALOR_PAGO", "MULTA", "JUROS", "OUTROS_ACESCIMOS", "OUTROS_DESCONTOS",
                               "COD_FORMA_PAGAMENTO", "COD_LOCAL_PAGAMENTO"})
        TbPrincipal.set(coluna, {});
    TbPrincipal.set("DESCONTO", QVariant::fromValue(SomaValoresCTRC(qrItensDuplicata).desconto));
    if (!TbPrincipal.isNull("COD_BARRA")) GeraDadosBancarios(); // its amount had the fine and the interest
    descricao_auditoria = "Cancelou o recebimento da duplicata" + SobreOPagamento(TbPrincipal);
    PostaComAuditoria(TbPrincipal);
    junto.commit();
}
