// The rate tables: their rules are made from the default ones, which leave only the band, the value and the least
// amount to be typed.
#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "app/forms/ModeloPesquisa.h"
#include "pricing/Faixa.h"
#include "pricing/Regra.h"
#include "pricing/RelatTabelas.h"
#include "pricing/TabelaComRegras.h"
#include "pricing/TabelaImportaRegras.h"
#include "report/preview/pdfdoemail.h"

class TfrmCadTabela : public TfrmTabelaComRegras
{
public:
    TfrmCadTabela();

    void BtInserirClick() override;
    void btnEditar2Click() override;
    bool BtGravarClick() override;
    void AtualizaTela() override;
    void btnInsereRotaClick();
    void btnInsereRegraClick();
    void btnExlcuiRegraClick();
    void btnImprimirClick();
    void btnEmailClick();

    QUERIES(qrRegraPadrao)
    Page TabCadastro{this, "TabCadastro"}, pnlIntervalo{this, "pnlIntervalo"};
    CONTROLS(Pages, PaginasTabela)
    CONTROLS(Memo, mmoObs)
    CONTROLS(Label, lblObsRegra)
    CONTROLS(Grid, grdRegrasPadrao, grdIntervalo)
    CONTROLS(MoneyEdit, edtInicio, edtFim, edtValor, edtMargemSeg)
    CONTROLS(Button, btnInsereRegra, btnInserreRegra, btnExlcuiRegra, btnImportar, btnImprimir, btnEmail)

protected:
    void GravaRegrasDaTabela() override;
    void FormKeyDown(int &key, Qt::KeyboardModifiers shift) override;

private:
    void MontaPaginas();
    void MostraCadastro();
    void EscolheRegraPadrao();
    void ProximoInicio();
    bool RegraValida();
    void FocoNaRegra();
    bool RegrasProntas();
    bool SemValor(int row) const;
    bool IncluiRegra(); // adds the typed one to those for the table
};
REGISTER_FORM(TfrmCadTabela);

namespace {

constexpr auto information = Message::Kind::Information;
const QString semValor = QStringLiteral("Informe um valor");
const QStringList typedColumns{"INICIO", "FIM", "VALOR", "MARGEM_SEGURANCA"};

// What is wrong with a band; nothing when it will do.
QString erroDoIntervalo(Money inicio, Money fim)
{
    if (fim.isZero()) return {};
    if (inicio.isZero()) return "O intervalo de início não pode ser zero";
    return inicio > fim ? "O valor inicial do intervalo não pode ser maior que o valor final" : QString();
}

} // namespace

TfrmCadTabela::TfrmCadTabela() : TfrmTabelaComRegras(" - ")
{
    Titulo("Cadastro de Tabelas");
    AoInserir([](DataSet &tabela) { tabela.setFlag("ICMS_NA_COMPOSICAO", false); });
    BotaoRegistro(btnImprimir.whileViewing().action("&Imprimir", "imprimir", [this] { btnImprimirClick(); }));
    BotaoRegistro(btnEmail.whileViewing().action("E-mail", "email", [this] { btnEmailClick(); }));
    qrRegraPadrao.select("SELECT C.*, " + Regra::unidade + " FROM TABELA_REGRA_PADRAO C")
        .key("COD_TABELA_REGRA_PADRAO")
        .orderedBy("DESCRICAO", "Descrição")
        .orderedBy("COD_TABELA_REGRA_PADRAO", "Código")
        .setOrderingItem(1);
    qrRegraPadrao.open();
    connect(&qrRegraPadrao, &DataSet::rowChanged, this, [this] { EscolheRegraPadrao(); });
    MontaPaginas();
    FormCreate();
    for (Button *button : {&btnInsereRota, &btnInsereRegra}) // they edit it
        if (!btnEditar2.isEnabled()) button->hint(btnEditar2.toolTip()).setEnabled(false);
}

void TfrmCadTabela::MontaPaginas()
{
    btnInsereRota.action({}, "adicionar", [this] { btnInsereRotaClick(); }).hint("Inserir uma nova rota para a tabela");
    btnInsereRegra.action({}, "adicionar", [this] { btnInsereRegraClick(); })
        .hint("Inserir novas regras para a rota, ou alterar os preços que ela tem");
    grdRegras.onDoubleClick([this] { btnInsereRegra.click(); });
    tabVisualizacao
        .row(together(grdRotas.columns(4).lines(10), btnInsereRota, btnApagaRota),
             together(grdRegras.columns(8), btnInsereRegra, btnApagaRegra))
        .row(mmoObs.bind("OBS").label("Obs").lines(2));

    btnInserreRegra.main().action("Incluir", "adicionar", [this] { IncluiRegra(); });
    btnExlcuiRegra.cancels().action("Retirar", "remover", [this] { btnExlcuiRegraClick(); }); // even unpriced
    btnImportar.action("Importar regras", "importar", [this] { ImportaRegras(cdsIntervalo, {"ORDEM_CALCULO"}); });
    grdRegrasPadrao.label("Regras Disponíveis")
        .shows(qrRegraPadrao, {{"DESCRICAO", "Descrição"}})
        .onDoubleClick([this] {
            if (!edtValor.money().isZero()) IncluiRegra();
        });
    grdIntervalo.label("Regras para a Tabela")
        .shows(cdsIntervalo, {{"DESCRICAO", "Descrição"},
                              {"INICIO", "De"},
                              {"FIM", "Até"},
                              {"VALOR", "Valor"},
                              {"UNIDADE", "Unid."},
                              {"MARGEM_SEGURANCA", "Margem Seg."}})
        .edits(typedColumns)
        .checks([this](const QString &column) {
            QString wrong = erroDoIntervalo(cdsIntervalo.money("INICIO"), cdsIntervalo.money("FIM"));
            if ((column == u"VALOR" || column == u"MARGEM_SEGURANCA") && SemValor(cdsIntervalo.row())) wrong = semValor;
            return wrong.isEmpty() || grdIntervalo.refuse(wrong, information);
        });
    pnlIntervalo.row(edtInicio.places(4).label("De"), edtFim.places(4).label("Até"));
    TabCadastro
        .row(grdRegrasPadrao.columns(3).lines(8),
             box()
                 .columns(2)
                 .row(pnlIntervalo)
                 .row(edtValor.places(4).label("Valor"), edtMargemSeg.label("Margem Seg."))
                 .row(together(btnInserreRegra, btnExlcuiRegra))
                 .row(btnImportar),
             grdIntervalo.columns(7))
        .row(lblObsRegra)
        .row(pnlRotas);

    Manutencao.wide()
        .row(edtCodigo.bind("COD_TABELA").label("Código").readOnly(),
             edtDescricao.bind("DESCRICAO").label("Descrição").important().first())
        .row(PaginasTabela.withoutTabs().page(tabVisualizacao).page(TabCadastro));
}

// ---- What the record page is for ------------------------------------------------------------------------------------

void TfrmCadTabela::AtualizaTela()
{
    TfrmTabelaComRegras::AtualizaTela();
    if (!Editando()) PaginasTabela.activate(tabVisualizacao);
}

void TfrmCadTabela::MostraCadastro()
{
    PaginasTabela.activate(TabCadastro);
    qrRegraPadrao.reopen(); // as they are now
    qrRegraPadrao.moveBeforeFirst();
    EscolheRegraPadrao();
}

void TfrmCadTabela::BtInserirClick()
{
    TfrmTabelaComRegras::BtInserirClick();
    MostraCadastro();
    edtDescricao.focus();
}

void TfrmCadTabela::btnEditar2Click()
{
    TfrmTabelaComRegras::btnEditar2Click();
    PaginasTabela.activate(tabVisualizacao);
}

void TfrmCadTabela::btnInsereRotaClick()
{
    TfrmTabelaComRegras::btnEditar2Click();
    if (!Editando()) return;
    LimpaPreparacao(true);
    MostraCadastro();
    grdRegrasPadrao.setFocus();
}

void TfrmCadTabela::btnInsereRegraClick()
{
    if (!qrRotas.hasRow()) return btnInsereRotaClick();
    TfrmTabelaComRegras::btnEditar2Click();
    if (!Editando()) return;
    LimpaPreparacao(false);
    cdsRotasSelecionadas.append({{"Cod_Rota", qrRotas.value("COD_ROTA")}, {"Descricao", qrRotas.value("DESCRICAO")}});
    cdsIntervalo.copyRows(qrRegras);
    MostraCadastro();
    grdRegrasPadrao.setFocus();
}

bool TfrmCadTabela::BtGravarClick()
{
    if (Editando() && PaginasTabela.isActive(TabCadastro) && !RegrasProntas()) return false;
    if (Editando() && edtDescricao.isEmpty())
        return edtDescricao.refuse("Informe uma descrição para a tabela", information);
    return TfrmTabelaComRegras::BtGravarClick();
}

bool TfrmCadTabela::RegrasProntas()
{
    // A price that was typed belongs to the table, too. The default rule's own was only looked at.
    const bool typed =
        !edtValor.isHidden() && !edtValor.money().isZero() && edtValor.money() != qrRegraPadrao.money("VALOR");
    if (typed && !IncluiRegra()) return false;
    if (cdsRotasSelecionadas.isEmpty()) {
        Message::information("É necessário selecionar no mínimo uma rota\r\npara cadastrar uma tabela");
        grdRotasDisponiveis.focus();
        return false;
    }
    return !cdsIntervalo.isEmpty()
           || grdRegrasPadrao.refuse("É necessário incluir pelo menos uma regra\r\npara as rotas selecionadas",
                                     information);
}

// The calculation passes over such a rule, and nobody would know.
bool TfrmCadTabela::SemValor(int row) const
{
    return cdsIntervalo.valueAt(row, "VALOR").value<Money>() <= 0
           && cdsIntervalo.valueAt(row, "MARGEM_SEGURANCA").value<Money>() <= 0;
}

// ---- Preparing rules ------------------------------------------------------------------------------------------------

void TfrmCadTabela::EscolheRegraPadrao()
{
    const bool chosen = qrRegraPadrao.hasRow();
    const auto offers = [&](const char *column) { return chosen && qrRegraPadrao.flag(column); };
    const Money value = qrRegraPadrao.money("VALOR");
    pnlIntervalo.setVisible(offers("MOSTRA_INTERVALO"));
    edtMargemSeg.setVisible(offers("MOSTRA_MARGEM_SEG"));
    // Shown also where the default rule forgets it: some price has to be typed.
    edtValor.setVisible(offers("MOSTRA_VALOR") || (chosen && value.isZero() && !offers("MOSTRA_MARGEM_SEG")));
    for (MoneyEdit *edit : {&edtInicio, &edtFim, &edtMargemSeg}) edit->clear();
    edtValor.label("Valor (" + qrRegraPadrao.string("UNIDADE") + ')');
    edtValor.setMoney(value); // also where it is not offered
    lblObsRegra.setText(qrRegraPadrao.string("OBS"));
    ProximoInicio();
}

// Above the last band of the same rule, also of one that the route has already.
void TfrmCadTabela::ProximoInicio()
{
    if (pnlIntervalo.isHidden()) return;
    Money last;
    for (int row = 0; row < cdsIntervalo.fetchedRows(); ++row)
        if (cdsIntervalo.valueAt(row, "DESCRICAO") == qrRegraPadrao.value("DESCRICAO"))
            last = std::max(last, cdsIntervalo.valueAt(row, "FIM").value<Money>());
    if (!last.isZero()) edtInicio.setMoney(Faixa::Seguinte(last));
}

bool TfrmCadTabela::RegraValida()
{
    if (!qrRegraPadrao.hasRow()) return grdRegrasPadrao.refuse("Escolha uma das regras disponíveis", information);
    if (const QString wrong = erroDoIntervalo(edtInicio.money(), edtFim.money()); !wrong.isEmpty())
        return edtInicio.refuse(wrong, information);
    MoneyEdit &price = edtValor.isHidden() ? edtMargemSeg : edtValor;
    if (edtValor.money() <= 0 && price.money() <= 0) return price.refuse(semValor, information);
    if (!qrRegraPadrao.flag("UNICA") || !cdsIntervalo.locate("DESCRICAO", qrRegraPadrao.value("DESCRICAO")))
        return true;
    Message::information("Esta regra não pode ser cadastrada mais de uma vez na mesma rota");
    EscolheRegraPadrao(); // what was typed for it isn't left over for the save
    return false;
}

bool TfrmCadTabela::IncluiRegra()
{
    if (!RegraValida()) return false;
    cdsIntervalo.insert();
    Regra::Copia(qrRegraPadrao, cdsIntervalo, {"EXPORTADO"});
    const std::pair<const char *, MoneyEdit &> typed[] = {
        {"INICIO", edtInicio}, {"FIM", edtFim}, {"VALOR", edtValor}, {"MARGEM_SEGURANCA", edtMargemSeg}};
    for (const auto &[column, edit] : typed) cdsIntervalo.set(column, QVariant::fromValue(edit.money()));
    cdsIntervalo.post();
    if (!edtInicio.money().isZero()) ProximoInicio();
    for (MoneyEdit *edit : {&edtFim, &edtValor, &edtMargemSeg})
        if (!edit->isHidden()) edit->clear();
    if (pnlIntervalo.isHidden()) grdRegrasPadrao.setFocus();
    else edtFim.focus();
    return true;
}

void TfrmCadTabela::btnExlcuiRegraClick()
{
    if (cdsIntervalo.hasRow()) cdsIntervalo.remove();
}

// The route's stored rules get what was typed for them on the list. One that was taken off the list is deleted, or it
// would be charged beside its replacement.
void TfrmCadTabela::GravaRegrasDaTabela()
{
    constexpr auto key = "COD_TABELA_COMPOSICAO";
    QVariantList stored;
    if (PrimeiraRota() == qrRotas.value("COD_ROTA"))
        for (int row = 0; row < qrRegras.countRows(); ++row) stored << qrRegras.valueAt(row, key);
    for (const QVariant &rule : stored) {
        qrRegras.locate(key, rule);
        if (!cdsIntervalo.locate(key, rule)) {
            ExcluiRegra();
            continue;
        }
        qrRegras.edit();
        for (const QString &column : typedColumns)
            if (qrRegras.money(column) != cdsIntervalo.money(column)) qrRegras.set(column, cdsIntervalo.value(column));
        descricao_auditoria = "Alterou a regra " + rule.toString() + " " + qrRegras.string("DESCRICAO") + " da tabela "
                              + NomeDaTabela() + OndeVale();
        PostaComAuditoria(qrRegras);
    }
    CopiaRegrasParaRotas();
}

void TfrmCadTabela::FocoNaRegra()
{
    if (!pnlIntervalo.isHidden()) edtInicio.focus();
    else if (!edtValor.isHidden()) edtValor.focus();
    else if (!edtMargemSeg.isHidden()) edtMargemSeg.focus();
    else btnInserreRegra.setFocus();
}

void TfrmCadTabela::FormKeyDown(int &key, Qt::KeyboardModifiers shift)
{
    constexpr int enter = 13, f2 = 113;
    const bool preparing = Editando() && PaginasTabela.isActive(TabCadastro);
    if (preparing && key == f2) {
        key = 0;
        if (Pesquisa(qrRegraPadrao, "Pesquisa Regras")) FocoNaRegra();
    } else if (preparing && key == enter && focusWidget() == &grdRegrasPadrao && qrRegraPadrao.hasRow()) {
        key = 0;
        FocoNaRegra();
    } else {
        TfrmTabelaComRegras::FormKeyDown(key, shift);
    }
}

// ---- Printing -------------------------------------------------------------------------------------------------------

void TfrmCadTabela::btnImprimirClick()
{
    if (auto report = RelatTabelas::DaTabela(TbPrincipal.integer("COD_TABELA")))
        report->Visualiza("Tabela de cálculo - " + TbPrincipal.string("DESCRICAO"));
}

void TfrmCadTabela::btnEmailClick()
{
    const auto report = RelatTabelas::DaTabela(TbPrincipal.integer("COD_TABELA"));
    if (!report) return;
    const PdfDoEmail pdf("tabela de preço");
    report->relatorio.setTitle("Tabela de Preços");
    ExportaRelatorioPDF(report->relatorio, pdf.arquivo);
    if (!AbreTelaEmail(report->emailDoCliente, "Tabela de preços", "Em anexo, a tabela de preços.", pdf.arquivo))
        Message::warning("Não é possível enviar o e-mail.\r\nVerifique as configurações de e-mail.");
}
