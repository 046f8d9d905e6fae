// The window and its modes. What changes a record is in ModeloCadastroEdicao.cpp; moving, searching and the keys are in
// ModeloCadastroNavegacao.cpp.
#include "app/forms/ModeloCadastro.h"

#include "app/Registros.h"
#include "app/RotinasSistema.h"
#include "app/usuarios/DireitosExtras.h"
#include "ui/keyboard.h"

#include <QVBoxLayout>

TFrModeloCadastro::TFrModeloCadastro()
    : m_erros([this](QObject *sender, const QString &message) {
          try {
              Registros::GravaErro(sender ? sender->objectName() : QString(), Label2.text(), message,
                                   TbPrincipal.state());
          } catch (const std::exception &) {
              // Without its log the error is shown all the same.
          }
          Message::plain(message);
      })
{
    TbPrincipal.setObjectName("TbPrincipal");
    Manutencao.of(TbPrincipal);

    edPesquisa.label("Pesquisar").capitals().hint("Com o campo vazio, ← e → mudam a coluna pesquisada").columns(4);
    rdbPesquisaInicio.says("Pesquisar no início").hint("Pesquisa no início da palavra (Ctrl + 1)").setChecked(true);
    rdbPesquisaQualquerParte.says("Em qualquer parte").hint("Pesquisa em qualquer parte da palavra (Ctrl + 2)");
    rdbPalavra.says("Palavra inteira").hint("Pesquisa a palavra completa (Ctrl + 3)");
    cbxOrdenacao.says("Colocar em ordem").hint("Ordena a coluna selecionada na grade (Ctrl + 4)");
    Acesso.row(edPesquisa, together(rdbPesquisaInicio.columns(8), rdbPesquisaQualquerParte, rdbPalavra, cbxOrdenacao))
        .row(grdPesquisa.lines(12));
    edPesquisa.onChange([this] { m_busca.Muda(); });
    m_busca.aoMudar = [this] { edPesquisaChange(); };
    cbxOrdenacao.onChange([this] { cbxOrdenacaoClick(); });
    grdPesquisa
        .onDoubleClick([this] {
            if (Permitido(BtEditar)) BtEditarClick();
        })
        .onTitleClick([this](const QString &column) { m_busca.Titulo(column); });

    m_barraPesquisa->left(BtInserir.main().action("Novo", "novo", [this] { BtInserirClick(); }))
        .left(BtEditar.action("Detalhar", "detalhar", [this] { BtEditarClick(); }))
        .right(BtFechar.cancels().action("Sair", "sair", [this] { BtFecharClick(); }));
    m_barraRegistro->left(btnVoltar.action("Voltar", "voltar", [this] { btnVoltarClick(); }))
        .left(btnEditar2.action("Editar", "editar", [this] { btnEditar2Click(); }))
        .left(BtExcluir.action("Excluir", "excluir", [this] { BtExcluirClick(); }))
        .right(BtAnterior.action("&Anterior", "anterior", [this] { BtAnteriorClick(); }))
        .right(BtProximo.action("&Próximo", "proximo", [this] { BtProximoClick(); }))
        .right(BtGravar.main().action("Salvar", "salvar",
                                      [this] {
                                          // Leaving may have ended the edit.
                                          if (Keyboard::leaveFor(BtGravar) && !BtGravar.isHidden()) BtGravarClick();
                                      }))
        .right(BtCancelar.cancels().action("Cancelar", "cancelar", [this] {
            if (PodeCancelar()) BtCancelarClick();
        }));

    auto *bars = new QWidget(this);
    auto *stacked = new QVBoxLayout(bars);
    stacked->setContentsMargins(0, 0, 0, 0);
    stacked->addWidget(m_barraPesquisa);
    stacked->addWidget(m_barraRegistro);
    auto *action = new QWidget(this);
    auto *picture = new QHBoxLayout(action);
    picture->setContentsMargins(0, 0, 0, 0);
    picture->addWidget(&imgAcao);
    picture->addWidget(&lblAcao);
    imgAcao.show();
    lblAcao.show();
    Paginas.withoutTabs().page(Acesso).page(Manutencao);
    layOutWindow(*this, Label2.large(), Paginas, *bars, action);

    connect(&TbPrincipal, &DataSet::stateChanged, this, [this] { DsPrincipalStateChanged(); });
}

TFrModeloCadastro::~TFrModeloCadastro() { TbPrincipal.disconnect(this); }

// ---- Facts ----------------------------------------------------------------------------------------------------------

void TFrModeloCadastro::Titulo(const QString &titulo) { Label2.setText(titulo); }
void TFrModeloCadastro::BotaoPesquisa(Button &botao) { m_barraPesquisa->left(botao); }
void TFrModeloCadastro::BotaoRegistro(Button &botao) { m_barraRegistro->left(botao); }

void TFrModeloCadastro::Maiusculas(const QStringList &menos) { m_maiusculasMenos = menos; }
void TFrModeloCadastro::AoInserir(DataSet::Hook preenche) { TbPrincipal.onNewRow.push_back(std::move(preenche)); }
void TFrModeloCadastro::AoGravar(DataSet::Hook preenche) { m_aoGravar.push_back(std::move(preenche)); }
void TFrModeloCadastro::GravaJunto(std::function<void()> itens) { m_itens.push_back(std::move(itens)); }
void FilialDeTrabalho(DataSet &linha) { linha.set("COD_FILIAL", Dados->qrFilial.value("COD_FILIAL")); }

void TFrModeloCadastro::DescricaoUnica(const QString &coluna)
{
    Descricao_Unica = true;
    Campo_Tabela = coluna;
}

void TFrModeloCadastro::Sentenca(const QString &oQue, const QStringList &colunas)
{
    m_oQue = oQue;
    m_colunasSentenca = colunas;
}

QString TFrModeloCadastro::SentencaDe(const char *verbo) const
{
    if (m_oQue.isEmpty() || !descricao_auditoria.isEmpty()) return descricao_auditoria;
    QStringList words{QString::fromLatin1(verbo), m_oQue};
    const bool inserts = TbPrincipal.state() == DataState::Insert;
    for (const QString &word : m_colunasSentenca)
        words << (TbPrincipal.columnIndex(word) < 0 ? word
                  : inserts                         ? TbPrincipal.string(word)
                                                    : TbPrincipal.oldValue(word).toString());
    return words.join(u' ');
}

// ---- The form's life ------------------------------------------------------------------------------------------------

void TFrModeloCadastro::FormCreate()
{
    OutraTela = NaoFecha = false;
    setWindowTitle(NomeSistema() + " - Automação e Controle de Transportes");
    Nome_Tabela = TbPrincipal.table();
    PadronizaPropDasTabelas();
    TbPrincipal.onNewRow.push_back([this](DataSet &row) {
        if (!Gera_Codigo) return;
        Chave_Tabela = PegaChavePrimaria(Nome_Tabela);
        row.set(Chave_Tabela, ProximoCodigo(Nome_Tabela, Chave_Tabela));
    });
    m_busca.Prepara();
    TbPrincipal.open();
    if (m_maiusculasMenos)
        for (const Column &column : TbPrincipal.columns())
            if (column.letters == Column::Case::Mixed && !m_maiusculasMenos->contains(column.name))
                TbPrincipal.column(column.name).letters = Column::Case::Upper;
    if (!Dados->qrImportaExpotaDados.isActive()) Dados->qrImportaExpotaDados.open();
    MostraTeclas();
    Mostra(Modo::Pesquisa);
    // The pages were laid out before the list had rows to measure. It gets what room there is.
    const QSize room = roomOnScreen(*this);
    resize(sizeHint().expandedTo({std::clamp(grdPesquisa.sizeHint().width() + 36, 638, std::max(638, room.width())),
                                  std::max(640, room.height() * 3 / 4)}));
}

void TFrModeloCadastro::MostraTeclas()
{
    const std::pair<Button &, const char *> keys[] = {{BtInserir, "ATALHO_INCLUIR"},   {btnEditar2, "ATALHO_EDITAR"},
                                                      {BtGravar, "ATALHO_SALVAR"},     {BtExcluir, "ATALHO_EXCLUIR"},
                                                      {BtCancelar, "ATALHO_CANCELAR"}, {btnVoltar, "ATALHO_CANCELAR"},
                                                      {BtFechar, "ATALHO_CANCELAR"}};
    for (const auto &[button, setting] : keys)
        if (const QString key = Dados->tbConfig.string(setting); !key.isEmpty() && button.toolTip().isEmpty())
            button.hint(button.text() + " (" + key + u')');
}

int TFrModeloCadastro::exec()
{
    std::optional<TransactionAside> aside;
    if (GravaPorSi()) aside.emplace(Dados->IB_Frelvano);
    return Formulario::exec();
}

void TFrModeloCadastro::FormShow()
{
    if (Paginas.isActive(Acesso)) m_busca.Foco();
}

void TFrModeloCadastro::FormActivate()
{
    if (Paginas.isActive(Acesso) && !focusWidget()) m_busca.Foco();
}

bool TFrModeloCadastro::FormCloseQuery()
{
    if (Editando() || m_transacao) {
        Message::information("Escolha salvar ou cancelar antes de fechar a janela");
        return false;
    }
    for (Query *query : Tabelas()) {
        if (!query->isEditing()) continue;
        Message::confirm("Deseja salvar as alterações?") ? query->post() : query->cancel();
        query->close();
    }
    return true;
}

void TFrModeloCadastro::FechaSeOutraTela()
{
    if (OutraTela && !NaoFecha) Fecha();
}

void TFrModeloCadastro::Fecha()
{
    done(m_desfecho == Desfecho::Gravado || m_desfecho == Desfecho::Existente ? Accepted : Rejected);
}

// ---- Modes ----------------------------------------------------------------------------------------------------------

bool TFrModeloCadastro::Editando() const { return TbPrincipal.isEditing(); }

void TFrModeloCadastro::Mostra(Modo modo)
{
    const bool edits = modo == Modo::Edicao;
    m_novo = edits && TbPrincipal.state() == DataState::Insert;
    m_digitado = false;
    if (modo == Modo::Pesquisa) {
        Paginas.activate(Acesso);
        m_busca.Foco();
    } else {
        Paginas.activate(Manutencao);
        edits ? TiraTabelasReadOnly() : ColocaTabelasReadOnly();
        // First away: beside the buttons of viewing they would widen the window, if only for a moment, and for good.
        for (Button *button : {&BtGravar, &BtCancelar}) button->hide();
        edits ? MostraBotoesTag2() : EscondeBotoesTag2();
        for (Button *button : {&btnVoltar, &btnEditar2, &BtExcluir}) button->setVisible(!edits);
        // They look at other records, as "Detalhar" does.
        for (Button *button : {&BtAnterior, &BtProximo}) button->setVisible(!edits && BtEditar.isEnabled());
        for (Button *button : {&BtGravar, &BtCancelar}) button->setVisible(edits);
    }
    m_barraPesquisa->setVisible(modo == Modo::Pesquisa);
    m_barraRegistro->setVisible(modo != Modo::Pesquisa);
    DsPrincipalStateChanged();
}

static void allowWriting(const TFrModeloCadastro &form, bool allowed)
{
    for (Query *query : form.Tabelas()) query->setReadOnly(!allowed);
    for (Control *control : form.controls())
        if (auto *lookup = dynamic_cast<LookupBox *>(control)) lookup->setDropDownVisible(allowed);
}

void TFrModeloCadastro::ColocaTabelasReadOnly() { allowWriting(*this, false); }
void TFrModeloCadastro::TiraTabelasReadOnly() { allowWriting(*this, true); }

static void showThoseOf(const TFrModeloCadastro &form, Control::Shown when)
{
    for (Control *control : form.controls())
        if (control->shown() != Control::Shown::Always) control->widget()->setVisible(control->shown() == when);
}

void TFrModeloCadastro::MostraBotoesTag2() { showThoseOf(*this, Control::Shown::WhileEditing); }
void TFrModeloCadastro::EscondeBotoesTag2() { showThoseOf(*this, Control::Shown::WhileViewing); }

void TFrModeloCadastro::MostraAcao(const char *acao)
{
    static const QHash<QString, QString> icons = {
        {"Consultando", "consultando"}, {"Inserindo", "novo"}, {"Alterando", "editar"}, {"Excluindo", "excluir"}};
    if (lblAcao.text() == QLatin1String(acao)) return;
    lblAcao.setText(QString::fromLatin1(acao));
    imgAcao.setIcon(icons.value(lblAcao.text()), 20);
}

void TFrModeloCadastro::DsPrincipalStateChanged()
{
    // One that is stored early, for its lines, is new until it is saved or given up.
    const bool onPage = Paginas.isActive(Manutencao) && !BtGravar.isHidden();
    if (onPage && lblAcao.text() == u"Inserindo") return;
    MostraAcao(TbPrincipal.state() == DataState::Insert ? "Inserindo"
               : TbPrincipal.state() == DataState::Edit ? "Alterando"
                                                        : "Consultando");
}
