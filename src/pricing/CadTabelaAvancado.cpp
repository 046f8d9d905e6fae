// Rate tables in two steps, with every rule typed in full: first the routes and their rules, then the table itself.
#include "app/FormRegistry.h"
#include "base/message.h"
#include "pricing/RegraTabela.h"
#include "pricing/TabelaComRegras.h"
#include "pricing/TabelaImportaRegras.h"

class TfrmCadTabelaAvancado : public TfrmTabelaComRegras
{
public:
    TfrmCadTabelaAvancado();

    void BtInserirClick() override;
    void BtCancelarClick() override;
    void AtualizaTela() override;

    // ---- Steps ----
    void btnProximoPassoClick();
    void btnPassoAnteriorClick();
    void btnFinalizarClick();
    void btnNovaClick();
    void btnAlterarClick();
    void btnApagarClick();

    // ---- A stored table that is being edited ----
    void btnInsereRotaClick();
    void btnInsereRegraClick();
    void btnAlteraRegraClick();

    Page tabCadastro{this, "tabCadastro"}, tabFinaliza{this, "tabFinaliza"};
    CONTROLS(Pages, PaginasTabela)
    CONTROLS(Grid, grdPreparadas)
    CONTROLS(NumberEdit, edtCodigoFinaliza)
    CONTROLS(Edit, edtDescricaoFinaliza)
    CONTROLS(MoneyEdit, edtValorMinimo)
    CONTROLS(Button, btnInsereRegra, btnAlteraRegra, btnNova, btnAlterar, btnApagar, btnImportar, btnPassoAnterior,
             btnProximoPasso, btnFinalizar)

protected:
    void GravaRegrasDaTabela() override;
    void VerificaTeclasAtalho(int &key) override;

private:
    void MontaPaginas();
    void MostraPasso(Page &pagina);
    bool NovaTabela() const { return TbPrincipal.state() == DataState::Insert; }
    bool Preparado(const QString &semRotas, const QString &semRegras);
};
REGISTER_FORM(TfrmCadTabelaAvancado);

TfrmCadTabelaAvancado::TfrmCadTabelaAvancado() : TfrmTabelaComRegras(" ")
{
    Titulo("Cadastro de Tabelas");
    DescricaoUnica("DESCRICAO");
    BotaoRegistro(btnPassoAnterior.action("Passo Anterior", "anterior", [this] { btnPassoAnteriorClick(); }));
    BotaoRegistro(btnProximoPasso.main().action("Próximo Passo", "proximo", [this] { btnProximoPassoClick(); }));
    BotaoRegistro(btnFinalizar.main().action("Finalizar", "salvar", [this] { btnFinalizarClick(); }));
    MontaPaginas();
    FormCreate();
}

void TfrmCadTabelaAvancado::MontaPaginas()
{
    const auto edits = [](Button &button, const char *icon, const char *hint,
                          std::function<void()> handler) -> Button & {
        return button.whileEditing().action({}, icon, std::move(handler)).hint(QString::fromUtf8(hint));
    };
    for (Button *button : {&btnApagaRota, &btnApagaRegra}) button->whileEditing();
    tabVisualizacao
        .row(edtCodigo.bind("COD_TABELA").label("Código").readOnly().columns(2),
             edtDescricao.bind("DESCRICAO").label("Descrição").important())
        .row(together(grdRotas.columns(4).lines(10),
                      edits(btnInsereRota, "adicionar", "Inserir uma nova rota para a tabela",
                            [this] { btnInsereRotaClick(); }),
                      btnApagaRota),
             together(grdRegras.columns(8),
                      edits(btnInsereRegra, "adicionar", "Inserir uma nova regra para a rota",
                            [this] { btnInsereRegraClick(); }),
                      edits(btnAlteraRegra, "editar", "Alterar a regra selecionada", [this] { btnAlteraRegraClick(); }),
                      btnApagaRegra));

    grdPreparadas.label("Regras a serem aplicadas nas Rotas Selecionadas")
        .shows(cdsIntervalo, {{"DESCRICAO", "Descrição"},
                              {"INICIO", "De"},
                              {"FIM", "Até"},
                              {"VALOR", "Valor"},
                              {"MARGEM_SEGURANCA", "Margem Seg."},
                              {"PESO", "Peso"},
                              {"NF", "NF"},
                              {"VARIAVEL", "Var."},
                              {"FLAG", "Flag"}})
        .onDoubleClick([this] { btnAlterarClick(); });
    tabCadastro.row(pnlRotas)
        .row(grdPreparadas.lines(8))
        .row(together(btnNova.action("Nova", "adicionar", [this] { btnNovaClick(); }),
                      btnAlterar.action("Alterar", "editar", [this] { btnAlterarClick(); }),
                      btnApagar.action("Apagar", "remover", [this] { btnApagarClick(); }),
                      btnImportar.action("Importar", "importar", [this] { ImportaRegras(cdsIntervalo); })));

    tabFinaliza.row(edtCodigoFinaliza.bind("COD_TABELA").label("Código").readOnly(),
                    edtDescricaoFinaliza.bind("DESCRICAO").label("Descrição").important(),
                    edtValorMinimo.bind("VALOR_MINIMO").label("Valor Mínimo"));
    Manutencao.wide().row(PaginasTabela.withoutTabs().page(tabVisualizacao).page(tabCadastro).page(tabFinaliza));
}

// ---- Steps ----------------------------------------------------------------------------------------------------------

void TfrmCadTabelaAvancado::MostraPasso(Page &pagina)
{
    const bool routes = &pagina == &tabCadastro, table = &pagina == &tabFinaliza, stored = &pagina == &tabVisualizacao;
    PaginasTabela.activate(pagina);
    btnPassoAnterior.setVisible(table);
    btnProximoPasso.setVisible(routes && NovaTabela());
    btnFinalizar.setVisible(table || (routes && !NovaTabela()));
    BtGravar.setVisible(stored && Editando());
    if (!stored) pagina.focusFirst();
}

void TfrmCadTabelaAvancado::AtualizaTela()
{
    TfrmTabelaComRegras::AtualizaTela();
    MostraPasso(tabVisualizacao);
}

void TfrmCadTabelaAvancado::BtInserirClick()
{
    TfrmTabelaComRegras::BtInserirClick();
    MostraPasso(tabCadastro);
}

// From the steps one goes back to a stored table; a new one is given up.
void TfrmCadTabelaAvancado::BtCancelarClick()
{
    if (!NovaTabela() && !PaginasTabela.isActive(tabVisualizacao)) {
        LimpaPreparacao(false);
        return MostraPasso(tabVisualizacao);
    }
    const bool gaveUp = NovaTabela();
    TfrmTabelaComRegras::BtCancelarClick();
    if (gaveUp && !OutraTela) btnVoltarClick();
}

bool TfrmCadTabelaAvancado::Preparado(const QString &semRotas, const QString &semRegras)
{
    const QString missing = cdsRotasSelecionadas.isEmpty() ? semRotas : cdsIntervalo.isEmpty() ? semRegras : QString();
    if (!missing.isEmpty()) Message::information(missing);
    return missing.isEmpty();
}

void TfrmCadTabelaAvancado::btnProximoPassoClick()
{
    if (Preparado("É necessário selecionar pelo menos uma rota\r\npara o próximo passo do cadastro",
                  "É necessário lançar pelo menos uma regra\r\npara o próximo passo do cadastro"))
        MostraPasso(tabFinaliza);
}

void TfrmCadTabelaAvancado::btnPassoAnteriorClick() { MostraPasso(tabCadastro); }

void TfrmCadTabelaAvancado::btnFinalizarClick()
{
    if (!NovaTabela()) {
        if (Preparado("É necessário selecionar pelo menos uma rota\r\npara o próximo passo do cadastro",
                      "É necessário lançar pelo menos uma regra\r\npara o próximo passo do cadastro"))
            BtGravarClick();
        return;
    }
    if (!Preparado("É necessário lançar pelo menos uma rota para a tabela", "É necessário lançar pelo menos uma regra"))
        return MostraPasso(tabCadastro);
    if (edtDescricaoFinaliza.isEmpty()) {
        edtDescricaoFinaliza.refuse("Informe uma descrição para a tabela", Message::Kind::Information);
        return;
    }
    if (edtValorMinimo.isEmpty()
        && !Message::confirm(
            "Não foi informado o valor mínimo para a tabela.\r\nDeseja continuar com o processo de gravação?"))
        return edtValorMinimo.focus();
    if (BtGravarClick()) btnEditar2Click(); // stored; one may go on with its rules
}

void TfrmCadTabelaAvancado::btnNovaClick()
{
    if (cdsRotasSelecionadas.isEmpty()) return Message::information("Antes de lançar uma regra, selecione as rotas");
    TfrmRegraTabela dialog(cdsIntervalo);
    if (dialog.exec() != QDialog::Accepted) return;
    cdsIntervalo.insert();
    dialog.CopiaPara(cdsIntervalo);
    cdsIntervalo.post();
}

void TfrmCadTabelaAvancado::btnAlterarClick()
{
    if (!cdsIntervalo.hasRow()) return Message::information("Não existem regras a serem alteradas");
    TfrmRegraTabela dialog(static_cast<const DataSet &>(cdsIntervalo));
    if (dialog.exec() != QDialog::Accepted) return;
    cdsIntervalo.edit();
    dialog.CopiaPara(cdsIntervalo);
    cdsIntervalo.post();
}

void TfrmCadTabelaAvancado::btnApagarClick()
{
    if (!cdsIntervalo.hasRow()) return Message::information("Não existem regras a serem excluídas");
    if (Message::confirm("Deseja realmente apagar a regra selecionada?", Message::Answer::No)) cdsIntervalo.remove();
}

// ---- A stored table that is being edited ----------------------------------------------------------------------------

void TfrmCadTabelaAvancado::btnInsereRotaClick()
{
    LimpaPreparacao(true);
    if (cdsRotasDisponiveis.isEmpty())
        return Message::information("Todas as rotas disponíveis já estão cadastradas\r\npara esta tabela");
    MostraPasso(tabCadastro);
}

void TfrmCadTabelaAvancado::btnInsereRegraClick()
{
    if (!qrRotas.hasRow()) return;
    const QVariant route = qrRotas.value("COD_ROTA");
    TfrmRegraTabela dialog(Tabela().toLongLong(), route.toLongLong());
    if (dialog.exec() != QDialog::Accepted) return;
    qrRegras.insert();
    dialog.CopiaPara(qrRegras);
    qrRegras.set("COD_TABELA", Tabela());
    qrRegras.set("COD_ROTA", route);
    descricao_auditoria = "Incluiu a regra " + qrRegras.string("DESCRICAO") + " na tabela " + NomeDaTabela();
    PostaComAuditoria(qrRegras);
}

void TfrmCadTabelaAvancado::btnAlteraRegraClick()
{
    if (!qrRegras.hasRow()) return Message::information("Não existem regras a serem alteradas");
    TfrmRegraTabela dialog(static_cast<const DataSet &>(qrRegras));
    if (dialog.exec() != QDialog::Accepted) return;
    if (!qrRegras.hasRow()) return Message::warning("Esta regra foi excluída por outro usuário.");
    qrRegras.edit();
    dialog.CopiaPara(qrRegras);
    descricao_auditoria = "Alterou a regra " + qrRegras.string("COD_TABELA_COMPOSICAO") + " " + qrRegras.string("ITEM")
                          + " da tabela " + NomeDaTabela() + OndeVale();
    PostaComAuditoria(qrRegras);
}

// Who is told that a colleague has changed the rule saves again to keep his own.
void TfrmCadTabelaAvancado::GravaRegrasDaTabela()
{
    if (qrRegras.isEditing()) PostaComAuditoria(qrRegras);
    CopiaRegrasParaRotas();
}

void TfrmCadTabelaAvancado::VerificaTeclasAtalho(int &key)
{
    Button &onward = btnFinalizar.isHidden() ? btnProximoPasso : btnFinalizar;
    if (!Editando() || PaginasTabela.isActive(tabVisualizacao) || !EhAtalho(key, "ATALHO_SALVAR"))
        return TfrmTabelaComRegras::VerificaTeclasAtalho(key);
    key = 0;
    onward.click();
}
