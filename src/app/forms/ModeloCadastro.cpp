#include "app/forms/ModeloCadastro.h"

#include "app/Registros.h"
#include "app/RotinasSistema.h"
#include "ui/icons.h"
#include "ui/keyboard.h"

#include <QScopedValueRollback>
#include <QVBoxLayout>

namespace {

// The row's own key, not another column that has to be unique, nor the key of what is written with it: only that one
// may be raised.
bool isCodeTaken(const DatabaseError &error, const QString &table)
{
    return error.code() == DatabaseError::UniqueKey
           && Dados->IB_Frelvano
                  .value("select 1 from RDB$RELATION_CONSTRAINTS where RDB$CONSTRAINT_NAME = :nome "
                         "and (RDB$CONSTRAINT_TYPE = 'UNIQUE' or RDB$RELATION_NAME <> :tabela)",
                         {{"nome", error.constraint()}, {"tabela", table}})
                  .isNull();
}

} // namespace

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

    edPesquisa.label("Pesquisar").capitals().columns(4);
    rdbPesquisaInicio.says("No Início").hint("Pesqisa no início da palavra (CTRL + 1)").setChecked(true);
    rdbPesquisaQualquerParte.says("Em Qualquer parte").hint("Pesquisa em qualquer parte da palavra (CTRL + 2)");
    rdbPalavra.says("Palavra inteira").hint("Pesquisa a palavra completa (CTRL + 3)");
    cbxOrdenacao.says("Colocar em Ordem").hint("Ordena a coluna selecionada na Grade (CTRL + 4)");
    Acesso.row(edPesquisa, together(rdbPesquisaInicio.columns(8), rdbPesquisaQualquerParte, rdbPalavra, cbxOrdenacao))
        .row(grdPesquisa.lines(12));
    edPesquisa.onChange([this] { m_busca.Muda(); });
    m_busca.aoMudar = [this] { edPesquisaChange(); };
    cbxOrdenacao.onChange([this] { cbxOrdenacaoClick(); });
    grdPesquisa.onDoubleClick([this] { BtEditarClick(); })
        .onTitleClick([this](const QString &column) { m_busca.Titulo(column); });

    m_barraPesquisa->left(BtInserir.main().action("Novo", "novo", [this] { BtInserirClick(); }))
        .left(BtEditar.action("Detalhar", "detalhar", [this] { BtEditarClick(); }))
        .right(BtFechar.action("Sair", "sair", [this] { BtFecharClick(); }));
    m_barraRegistro->left(btnVoltar.action("Voltar", "voltar", [this] { btnVoltarClick(); }))
        .left(btnEditar2.action("Editar", "editar", [this] { btnEditar2Click(); }))
        .left(BtExcluir.action("Excluir", "excluir", [this] { BtExcluirClick(); }))
        .right(BtAnterior.action("&Anterior", "anterior", [this] { BtAnteriorClick(); }))
        .right(BtProximo.action("&Próximo", "proximo", [this] { BtProximoClick(); }))
        .right(BtGravar.main().action("Salvar", "salvar", [this] {
            // Leaving may have ended the edit.
            if (Keyboard::leaveFor(BtGravar) && !BtGravar.isHidden()) BtGravarClick();
        }))
        .right(BtCancelar.cancels().action("Cancelar", "cancelar", [this] { BtCancelarClick(); }));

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
                  : inserts ? TbPrincipal.string(word)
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
    // The pages were laid out before the list had rows to measure.
    resize(sizeHint().expandedTo({std::clamp(grdPesquisa.sizeHint().width() + 36, 638, 1270), 520}));
}

void TFrModeloCadastro::MostraTeclas()
{
    const std::pair<Button &, const char *> keys[] = {
        {BtInserir, "ATALHO_INCLUIR"},   {btnEditar2, "ATALHO_EDITAR"},  {BtGravar, "ATALHO_SALVAR"},
        {BtExcluir, "ATALHO_EXCLUIR"},   {BtCancelar, "ATALHO_CANCELAR"}, {btnVoltar, "ATALHO_CANCELAR"},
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
    if (modo == Modo::Pesquisa) {
        Paginas.activate(Acesso);
        m_busca.Foco();
    } else {
        Paginas.activate(Manutencao);
        edits ? TiraTabelasReadOnly() : ColocaTabelasReadOnly();
        // First away: beside the buttons of viewing they would widen the window, if only for a moment, and for good.
        for (Button *button : {&BtGravar, &BtCancelar}) button->hide();
        edits ? MostraBotoesTag2() : EscondeBotoesTag2();
        for (Button *button : {&btnVoltar, &btnEditar2, &BtExcluir, &BtAnterior, &BtProximo})
            button->setVisible(!edits);
        for (Button *button : {&BtGravar, &BtCancelar}) button->setVisible(edits);
    }
    m_barraPesquisa->setVisible(modo == Modo::Pesquisa);
    m_barraRegistro->setVisible(modo != Modo::Pesquisa);
    DsPrincipalStateChanged();
}

void TFrModeloCadastro::ColocaTabelasReadOnly()
{
    for (Query *query : Tabelas()) query->setReadOnly(true);
    for (Control *control : controls())
        if (auto *lookup = dynamic_cast<LookupBox *>(control)) lookup->setDropDownVisible(false);
}

void TFrModeloCadastro::TiraTabelasReadOnly()
{
    for (Query *query : Tabelas()) query->setReadOnly(false);
    for (Control *control : controls())
        if (auto *lookup = dynamic_cast<LookupBox *>(control)) lookup->setDropDownVisible(true);
}

void TFrModeloCadastro::MostraBotoesTag2()
{
    for (Control *control : controls())
        if (control->shown() != Control::Shown::Always)
            control->widget()->setVisible(control->shown() == Control::Shown::WhileEditing);
}

void TFrModeloCadastro::EscondeBotoesTag2()
{
    for (Control *control : controls())
        if (control->shown() != Control::Shown::Always)
            control->widget()->setVisible(control->shown() == Control::Shown::WhileViewing);
}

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
    MostraAcao(TbPrincipal.state() == DataState::Insert ? "Inserindo"
               : TbPrincipal.state() == DataState::Edit ? "Alterando"
                                                        : "Consultando");
}

// ---- New, view, edit, cancel ----------------------------------------------------------------------------------------

void TFrModeloCadastro::BtInserirClick()
{
    if (!BtInserir.isEnabled()) return;
    if (!NaoFecha) m_desfecho = Desfecho::Nenhum;
    LimpaPesquisa(); // the new record would not be among what it finds
    TiraTabelasReadOnly();
    if (m_seguraAoInserir) Segura();
    auto undone = qScopeGuard([this] { Solta(); });
    TbPrincipal.insert();
    undone.dismiss();
    Mostra(Modo::Edicao);
    AtualizaTela();
    Manutencao.focusFirst();
}

void TFrModeloCadastro::BtEditarClick()
{
    if (!BtEditar.isEnabled()) return;
    if (TbPrincipal.isEmpty()) return Message::information("Não existem registros a serem visualizados.");
    if (!TbPrincipal.hasRow()) TbPrincipal.first();
    BtAnterior.setEnabled(true);
    BtProximo.setEnabled(true);
    Mostra(Modo::Consulta);
    AtualizaTela();
    btnVoltar.setFocus();
}

// One goes on from what stands there now, not from what the list has shown.
bool TFrModeloCadastro::Rele(bool travando)
{
    try {
        if ((travando ? TbPrincipal.lockRow() : TbPrincipal.refreshRow()) || TbPrincipal.keys().isEmpty()) return true;
    } catch (const DatabaseError &error) {
        if (!error.isLocked()) throw;
        Message::warning(error.message());
        return false;
    }
    Message::warning("Este registro foi excluído por outro usuário.");
    TbPrincipal.reopen();
    Mostra(Modo::Pesquisa);
    return false;
}

void TFrModeloCadastro::Segura()
{
    if (!m_transacao) m_transacao = std::make_unique<TransactionGuard>(Dados->IB_Frelvano);
}

void TFrModeloCadastro::Solta() { m_transacao.reset(); }

void TFrModeloCadastro::btnEditar2Click()
{
    if (!btnEditar2.isEnabled() || !TbPrincipal.hasRow() || Editando()) return;
    if (!NaoFecha) m_desfecho = Desfecho::Nenhum;
    if (m_seguraAoEditar) Segura();
    auto undone = qScopeGuard([this] { Solta(); });
    if (!Rele(m_trava) || !PodeEditar()) return;
    TiraTabelasReadOnly();
    TbPrincipal.edit();
    undone.dismiss();
    Mostra(Modo::Edicao);
    AtualizaTela();
    Manutencao.focusFirst();
}

void TFrModeloCadastro::BtCancelarClick()
{
    if (Editando() || m_transacao) {
        const bool inserted = TbPrincipal.state() == DataState::Insert;
        const QList<Query *> givenUp = m_transacao ? Tabelas() : QList<Query *>{&TbPrincipal};
        Solta(); // first: a row that was sent early goes with all that refers to it
        for (Query *query : givenUp) query->cancel();
        if (inserted && OutraTela && !NaoFecha) TbPrincipal.moveBeforeFirst(); // nobody takes its neighbour for it
        Mostra(Modo::Consulta);
        AtualizaTela();
    }
    btnVoltar.setFocus();
    FechaSeOutraTela();
}

void TFrModeloCadastro::TrocaPeloExistente(const QString &coluna, const QVariant &valor)
{
    {
        const QScopedValueRollback staysOpen(NaoFecha, true);
        BtCancelarClick();
    }
    if (Localiza(coluna, valor)) m_desfecho = Desfecho::Existente;
    FechaSeOutraTela();
}

// ---- Save -----------------------------------------------------------------------------------------------------------

bool TFrModeloCadastro::BtGravarClick()
{
    if (!Editando() && !m_transacao) return false;
    TbPrincipal.edit(); // again, when it was sent early inside the held transaction
    if (!Confere() || (Descricao_Unica && DescricaoRepetida())) return false;
    for (const DataSet::Hook &preenche : m_aoGravar) preenche(TbPrincipal);
    if (!Posta()) return false;
    m_desfecho = Desfecho::Gravado;
    Mostra(Modo::Consulta);
    btnVoltar.setFocus();
    descricao_auditoria.clear();
    FechaSeOutraTela();
    return true;
}

bool TFrModeloCadastro::Repetido(const QString &coluna)
{
    Chave_Tabela = PegaChavePrimaria(Nome_Tabela);
    qryPesquisa.close();
    qryPesquisa.select("SELECT * \r\n   FROM " + Nome_Tabela + "\r\n   WHERE " + coluna + "=:VARDESCRICAO")
        .parameter("VARDESCRICAO", TbPrincipal.value(coluna));
    qryPesquisa.open();
    for (bool found = qryPesquisa.first(); found; found = qryPesquisa.next()) {
        // An edited row is found under the key it still has on the server.
        if (TbPrincipal.state() == DataState::Insert
            || qryPesquisa.value(Chave_Tabela) != TbPrincipal.oldValue(Chave_Tabela))
            return true;
    }
    return false;
}

bool TFrModeloCadastro::DescricaoRepetida()
{
    try {
        if (!Repetido(Campo_Tabela)) return false;
        Message::warning("Item já cadastrado!");
        return true;
    } catch (const DatabaseError &) {
        Message::error("              FALHA NO SISTEMA\r\nFalha na verificação de Descrição Única.\r\n"
                       "Comunique este erro ao Administrador do Sistema");
        return false;
    }
}

void TFrModeloCadastro::ZeraValoresNulos()
{
    for (const Column &column : TbPrincipal.columns())
        if (column.type == Column::Type::Money && !column.readOnly && TbPrincipal.isNull(column.name))
            TbPrincipal.set(column.name, QVariant::fromValue(Money()));
}

void TFrModeloCadastro::Escreve()
{
    std::optional<TransactionGuard> whole; // around the audit entry too, which then shares the fate of the change
    if (!m_itens.empty() || m_transacao) whole.emplace(Dados->IB_Frelvano);
    GravaAuditoria(false, TbPrincipal);
    ZeraValoresNulos();
    if (!whole) return TbPrincipal.post();
    // A detail that is refused does not stay behind, to be posted without its row.
    QList<Query *> idle = Tabelas();
    idle.removeIf([](const Query *query) { return query->isEditing(); });
    const auto tidy = qScopeGuard([&idle] {
        for (Query *query : idle) Errors::guard(query, [query] { query->cancel(); });
    });
    // A new row goes first: from here on its number is its own.
    if (TbPrincipal.state() == DataState::Insert && !TbPrincipal.isRetained()) TbPrincipal.postRetaining();
    for (const auto &grava : m_itens) grava();
    TbPrincipal.post([&] { m_transacao ? m_transacao->commit() : whole->commit(); });
    m_transacao.reset();
}

bool TFrModeloCadastro::Posta()
{
    const QString sentence = SentencaDe(TbPrincipal.state() == DataState::Insert ? "CADASTROU" : "ALTEROU");
    for (;;) {
        descricao_auditoria = sentence;
        AuditoriaChave = 0;
        try {
            Escreve();
            return true;
        } catch (const DatabaseError &error) {
            ApagaItemAuditoria(std::exchange(AuditoriaChave, 0));
            const bool codeTaken = isCodeTaken(error, Nome_Tabela);
            if (codeTaken && Gera_Codigo) {
                TbPrincipal.set(Chave_Tabela, TbPrincipal.integer(Chave_Tabela) + 1);
                continue;
            }
            Message::error(codeTaken ? QStringLiteral("Código já cadastrado")
                                     : "Erro ao salvar o Cadastro\r\n" + error.message());
            for (Control *field : Manutencao.fields())
                if (!error.column().isEmpty() && field->dataset() == &TbPrincipal && field->column() == error.column())
                    field->focus();
            return false;
        } catch (...) {
            if (Editando()) ApagaItemAuditoria(std::exchange(AuditoriaChave, 0));
            throw;
        }
    }
}

// ---- Delete ---------------------------------------------------------------------------------------------------------

void TFrModeloCadastro::AvisaEmUso()
{
    Message::error("Não é possível excluir este registro !\r\n\r\n"
                   "Existem dados cadastrados no sistema que necessitam \r\n"
                   "da informação deste item. \r\n\r\n"
                   "[ Restrição de chave estrangeira no banco de dados ]\r\n\r\n"
                   "Para mais informações consulte o administrador do sistema\r\n"
                   "___________________________________________________");
}

bool TFrModeloCadastro::BtExcluirClick()
{
    if (!BtExcluir.isEnabled() || (TbPrincipal.hasRow() && !(Rele(false) && PodeExcluir()))) {
        descricao_auditoria.clear();
        return false;
    }
    MostraAcao("Excluindo");
    bool deleted = false;
    if (TbPrincipal.hasRow() && Message::confirm("Deseja realmente excluir esse registro?", Message::Answer::No)) {
        descricao_auditoria = SentencaDe("EXCLUIU");
        try {
            ExcluiComAuditoria(TbPrincipal);
            deleted = true;
            m_desfecho = Desfecho::Excluido;
        } catch (const DatabaseError &error) {
            error.code() == DatabaseError::ForeignKey ? AvisaEmUso() : Message::error(error.message());
        }
        ColocaTabelasReadOnly();
    }
    Mostra(Modo::Pesquisa);
    AtualizaTela();
    descricao_auditoria.clear();
    if (OutraTela) Fecha();
    return deleted;
}

// ---- Moving ---------------------------------------------------------------------------------------------------------

void TFrModeloCadastro::BtAnteriorClick() { Anda(false); }
void TFrModeloCadastro::BtProximoClick() { Anda(true); }

void TFrModeloCadastro::Anda(bool adiante)
{
    if (m_transacao) return; // that ends with "Salvar" or "Cancelar"
    if (Editando()) {
        if (TbPrincipal.isModified() && Message::confirm("Deseja gravar as alterações desse registro?")) {
            ZeraValoresNulos();
            TbPrincipal.post();
        } else {
            TbPrincipal.cancel();
        }
    }
    ColocaTabelasReadOnly();
    Button &onward = adiante ? BtProximo : BtAnterior, &back = adiante ? BtAnterior : BtProximo;
    const Query::Step direction = adiante ? Query::Step::Forward : Query::Step::Back;
    onward.setEnabled(TbPrincipal.step(direction) && TbPrincipal.canStep(direction));
    back.setEnabled(true);
    AtualizaTela();
}

void TFrModeloCadastro::btnVoltarClick()
{
    if (OutraTela) Fecha();
    else Mostra(Modo::Pesquisa);
}

void TFrModeloCadastro::BtFecharClick() { reject(); }

bool TFrModeloCadastro::Localiza(const QString &coluna, const QVariant &valor)
{
    if (!TbPrincipal.locate(coluna, valor)) {
        if (edPesquisa.text().isEmpty()) return false;
        LimpaPesquisa();
        if (!TbPrincipal.locate(coluna, valor)) return false;
    }
    AtualizaTela();
    return true;
}

// ---- Searching ------------------------------------------------------------------------------------------------------

void TFrModeloCadastro::edPesquisaChange()
{
    if (!Paginas.isActive(Manutencao)) m_busca.Filtra();
}

void TFrModeloCadastro::LimpaPesquisa()
{
    if (edPesquisa.text().isEmpty()) return;
    const QSignalBlocker quiet(&edPesquisa);
    edPesquisa.clear();
    m_busca.Filtra();
}

void TFrModeloCadastro::cbxOrdenacaoClick() { m_busca.Ordena(); }

// ---- Audit and replication ------------------------------------------------------------------------------------------

QString TFrModeloCadastro::ChaveDaTabela(const QString &tabela) const { return PegaChavePrimaria(tabela); }

bool TFrModeloCadastro::Replica(Query &tabela) const
{
    const Query &settings = Dados->qrImportaExpotaDados;
    switch (tabela.state()) {
    case DataState::Insert: return settings.flag("EXPORTA_INSERT");
    case DataState::Delete: return settings.flag("EXPORTA_DELETE");
    default: return settings.flag("EXPORTA_UPDATE");
    }
}

// ---- Keys -----------------------------------------------------------------------------------------------------------

void TFrModeloCadastro::FormKeyDown(int &key, Qt::KeyboardModifiers shift)
{
    constexpr int escape = 27;
    if (key == escape && focusWidget() == &edPesquisa && !edPesquisa.text().isEmpty()) {
        key = 0; // whatever else the settings have Escape do
        edPesquisa.clear();
    }
    if (Paginas.isActive(Acesso)) m_busca.Tecla(key, shift);
    if (key != 0) VerificaTeclasAtalho(key);
    if (key != 0) Formulario::FormKeyDown(key, shift);
}

void TFrModeloCadastro::FormKeyPress(QChar &key)
{
    const bool searching = Paginas.isActive(Acesso) && m_busca.TemFoco();
    if (key == u'\r' && searching) {
        key = {};
        BtEditar.click();
    } else {
        Formulario::FormKeyPress(key);
    }
}

// A key does one thing, even when several settings name it.
void TFrModeloCadastro::VerificaTeclasAtalho(int &key)
{
    if (!Manutencao.isEnabled()) return;
    const bool edits = Editando(), record = Paginas.isActive(Manutencao);
    const bool inChoice = dynamic_cast<LookupBox *>(focusWidget()) || qobject_cast<QComboBox *>(focusWidget());
    const struct
    {
        const char *setting;
        bool applies;
        Button &button;
    } keys[] = {{"ATALHO_EXCLUIR", !edits && record && !inChoice, BtExcluir},
                {"ATALHO_EDITAR", !edits && record, btnEditar2},
                {"ATALHO_SALVAR", edits && record, BtGravar},
                {"ATALHO_CANCELAR", true, edits ? BtCancelar : record ? btnVoltar : BtFechar},
                {"ATALHO_INCLUIR", !edits, BtInserir}};
    for (const auto &[setting, applies, button] : keys)
        if (applies && EhAtalho(key, setting)) {
            key = 0;
            return button.click();
        }
    auto *print = findChild<QAbstractButton *>("btnImprimir");
    if (print && !edits && record && !print->isHidden() && EhAtalho(key, "ATALHO_IMPRIMIR")) {
        key = 0;
        print->click();
    }
}
