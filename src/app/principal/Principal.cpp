#include "app/principal/Principal.h"

#include "app/BancosDasFiliais.h"
#include "app/DataModulo.h"
#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "app/UserControl.h"
#include "app/forms/TelaEspera.h"
#include "app/inicio/Manutencao.h"
#include "app/inicio/Senha.h"
#include "app/inicio/TrocaSenha.h"
#include "app/principal/AlterarFilial.h"
#include "app/principal/Faixa.h"
#include "app/principal/Mensagens.h"
#include "app/principal/Menu.h"
#include "app/principal/RealizandoBackup.h"
#include "app/usuarios/DireitosExtras.h"
#include "base/clock.h"
#include "base/message.h"
#include "base/rotinas.h"
#include "ui/files.h"
#include "ui/keyboard.h"
#include "ui/longrun.h"
#include "ui/style.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLocale>
#include <QMenu>
#include <QScreen>
#include <QWindow>

#include <algorithm>

namespace {

// Red or black; what blinks goes from one to the other.
bool isAlarming(const Label &label) { return !label.styleSheet().isEmpty(); }
void alarm(Label &label, bool on) { label.setStyleSheet(on ? "color: " + Style::danger.name() : QString()); }

void setMaintenance(bool on)
{
    Dados->script.execute("update CONFIGURACAO set CONFIGURACAO.EM_MANUTENCAO = :manutencao",
                          {{"manutencao", QString(on ? u'T' : u'F')}});
}

// Somebody has just changed them, here or at another station. Row by row: a list that is opened anew is gone when the
// line is lost meanwhile, and all would go on as if nothing were set.
void readSettings()
{
    for (Query *row : {&Dados->tbConfig, &Dados->qrRegistro, &Dados->tbParametro_Cliente, &Dados->tbParametro_Coleta,
                       &Dados->tbParametro_CTRC, &Dados->tbParametro_Manifesto, &Dados->tbParametroFaturamento,
                       &Dados->qrImportaExpotaDados})
        row->refreshRow();
}

} // namespace

TfrmPrincipal::TfrmPrincipal()
    : AlertaEventos(Dados->IB_Frelvano), m_faixa(new FaixaDeBotoes),
      m_erros([](QObject *, const QString &message) { Message::plain(message); })
{
    setObjectName("frmPrincipal");
    setWindowTitle(NomeSistema() + " - " + VersaoExecutavel() + " - Automação e Controle de Transportes");
    montaMenu();
    montaFaixa();
    montaCentro();
    VerificaBackup();
    MontaRelatoriosPersonalizados();

    connect(&AlertaEventos, &Events::posted, this, &TfrmPrincipal::AlertaEventosEventAlert);
    // What was posted while the server was away nobody tells again.
    connect(
        &Dados->IB_Frelvano, &Connection::opened, this,
        [this] {
            const TransactionAside undone(Dados->IB_Frelvano); // that of a window whose work went with the connection
            for (const QString evento : {"PARAMETROS", "EM MANUTENCAO"}) AlertaEventosEventAlert(evento);
        },
        Qt::QueuedConnection);
    connect(&timer, &QTimer::timeout, this, &TfrmPrincipal::AtualizaData);
    connect(&tmPiscaFilial, &QTimer::timeout, this, [this] { alarm(lblFilial, !isAlarming(lblFilial)); });
    connect(&tmFinalizaAplicacao, &QTimer::timeout, this, &TfrmPrincipal::ContaTempoParaFechar);
    timer.start(1000);
}

TfrmPrincipal::~TfrmPrincipal() = default;

// ---- Login and rights ---------------------------------------------------------------------------------------------

bool TfrmPrincipal::StartLogin()
{
    hide();
    if (TfrmSenha().exec() != QDialog::Accepted) return false;
    aplicaDireitos();
    m_faixa->cabeEm(screen()->availableGeometry().width());
    setGeometry(screen()->availableGeometry());
    showMaximized();
    return true;
}

void TfrmPrincipal::aplicaDireitos()
{
    const TUserControl &users = *Dados->UserControl1;
    const auto &items = MenuPrincipal();
    for (auto item = items.rbegin(); item != items.rend(); ++item) { // entries before the submenus that hold them
        auto *action = findChild<QAction *>(item->nome);
        bool usable = item->temTela() && users.PodeMenu(item->nome);
        if (item->acao == ItemMenu::Grupo) {
            const QList<QAction *> below = action->menu()->actions();
            usable =
                usable && std::any_of(below.begin(), below.end(), [](QAction *entry) { return entry->isEnabled(); });
        }
        action->setEnabled(usable);
    }
    const QString ribbon = "frmPrincipal";
    for (const GrupoDeDireitos &group : DireitosExtras()) {
        if (ribbon != QLatin1String(group.tela)) continue;
        for (const ComponenteControlado &component : group.componentes) {
            const QString button = component.nome;
            const bool exists = FormRegistry::has(m_telaDoBotao[button]);
            m_faixa->findChild<BotaoFaixa *>(button)->libera(exists && users.PodeComponente(ribbon, button),
                                                             exists ? SemAcesso(group, component) : QString());
        }
    }
}

void TfrmPrincipal::TrocaUsuario()
{
    const Message::Box question{Message::Kind::Confirmation,
                                "Deseja realmente trocar de usuário?",
                                {Message::Answer::Ok, Message::Answer::Cancel},
                                Message::Answer::Ok,
                                {}};
    if (Message::show(question) != Message::Answer::Ok) return;
    Dados->UserControl1->Logoff();
    if (!StartLogin()) Sair();
}

void TfrmPrincipal::Sair()
{
    AlertaEventos.stop();
    for (Connection *connection :
         {&Dados->IB_Frelvano, &Dados->IB_Cep, &Dados->IB_ConexaoAuxiliar, &Dados->ConexaoUserControl})
        closeForGood(*connection);
    QApplication::exit(); // no window is asked: its way out would need the database
}

// ---- Commands -----------------------------------------------------------------------------------------------------

void TfrmPrincipal::executa(const ItemMenu &item)
{
    if (item.acao == ItemMenu::Comando) comando(item);
    else AbreItem(item);
}

void TfrmPrincipal::comando(const ItemMenu &item)
{
    if (item.comando == u"sair") close();
    else if (item.comando == u"logoff") TrocaUsuario();
    else if (item.comando == u"trocarSenha") TfrmTrocaSenha().exec();
    else if (item.comando == u"parametros") AbreParametros(item);
    else if (item.comando == u"emManutencao") setMaintenance(true);
    else if (item.comando == u"tirarManutencao") setMaintenance(false);
    else if (item.comando == u"registrarRelatorios") {
        FormRegistry::open(item.janela);
        Dados->qrRelatorioNoSistema.reopen();
        MontaRelatoriosPersonalizados();
    }
}

void TfrmPrincipal::AlteraFilial()
{
    TfrmAlterarFilial dialog;
    if (!dialog.edtFilial.isEnabled()) return Message::warning(dialog.edtFilial.toolTip()); // it names the right
    dialog.exec();
    mostraFilial();
    verificaCertificado();
}

void TfrmPrincipal::mostraFilial()
{
    alarm(lblFilial, false);
    NaOutraFilial() ? tmPiscaFilial.start(1000) : tmPiscaFilial.stop();
}

void TfrmPrincipal::AbreParametros(const ItemMenu &item)
{
    if (Dados->qrFilial.value("COD_FILIAL") == Dados->tbConfig.value("COD_FILIAL")) {
        FormRegistry::open(item.janela);
        return;
    }
    const Message::Box question{Message::Kind::Warning,
                                "Você está logado na filial " + Dados->qrFilial.string("APELIDO")
                                    + ".\r\nO sistema irá alterar para a filial correta.\r\n\r\nDeseja continuar?",
                                {Message::Answer::Yes, Message::Answer::No},
                                Message::Answer::Yes,
                                {}};
    if (Message::show(question) != Message::Answer::Yes) return;
    Dados->SelecionaFilialConfigurada();
    mostraFilial();
    FormRegistry::open(item.janela);
    Dados->qrFilial.locate("COD_FILIAL", FilialDoUsuario()); // what he enters next is that one's, as after his login
    mostraFilial();
}

// ---- Backup -------------------------------------------------------------------------------------------------------

void TfrmPrincipal::VerificaBackup()
{
    Dados->tbConfig.refreshRow();
    const QDate last = Dados->tbConfig.date("DATA_ULTIMO_BKP");
    const qint64 days = last.isValid() ? std::max(last.daysTo(Clock::today()), qint64(0)) : 0; // or the clock is wrong
    const bool urgent = !last.isValid() || 8 + days > 15;
    mmoAvisoBkp.setText(
        last.isValid()
            ? QStringLiteral("Você está há %1 dias sem backup. Clique aqui para executar o backup agora.").arg(days)
            : QStringLiteral("Você ainda não realizou nenhum backup. Clique aqui para executar o backup agora."));
    mmoAvisoBkp.setStyleSheet(QStringLiteral("border: none; font-size: %1pt; color: %2")
                                  .arg(urgent ? 16 : 8 + days)
                                  .arg(urgent ? Style::danger.name() : QStringLiteral("black")));
    mmoAvisoBkp.setVisible(Dados->tbConfig.flag("CONTROLAR_BACKUP"));
}

void TfrmPrincipal::RealizaBackup()
{
    Dados->tbConfig.refreshRow();
    const QString latest = Dados->tbConfig.string("CAMINHO_BACKUP");
    const QString chosen = FileDialog::save("Local para salvar o backup", latest.isEmpty() ? "./copia" : latest);
    if (!chosen.isEmpty()) CopiaDeSeguranca(chosen);
    VerificaBackup();
}

// ---- What the middle tells ----------------------------------------------------------------------------------------

void TfrmPrincipal::Saudacao()
{
    const int hour = Clock::now().time().hour();
    const char *greeting = hour < 6    ? "Boa madrugada, "
                           : hour < 12 ? "Bom dia, "
                           : hour < 18 ? "Boa tarde, "
                                       : "Boa noite, ";
    lblUsuario.says(greeting + Dados->qrUsuario.string("NOME"));
}

void TfrmPrincipal::AtualizaData()
{
    timer.start(30 * 60 * 1000);
    Saudacao();
    const QLocale brazil(QLocale::Portuguese, QLocale::Brazil);
    const QDate today = Clock::today();
    const QString date = NomeProprio(brazil.toString(today, u"dddd, ")) + brazil.toString(today, u"dd 'de' MMMM");

    lblDataComemorativa.says(date);
    try {
        Query &days = Dados->qrDatasComemorativas;
        days.close();
        days.parameter("data", QStringLiteral("%1/%2").arg(today.day()).arg(today.month())).open();
        QStringList texts;
        for (bool more = days.first(); more; more = days.next()) texts << days.string("DESCRICAO");
        const QString commemorated = texts.join(u'/');
        if (!commemorated.trimmed().isEmpty()) lblDataComemorativa.says(date + ": " + commemorated);
        VerificaBackup();                  // it counts the days
    } catch (const DatabaseError &error) { // nobody has asked: a night without the server is no message each half hour
        qWarning("%s", error.what());
    }
}

// ---- Maintenance and messages -------------------------------------------------------------------------------------

void TfrmPrincipal::AlertaEventosEventAlert(const QString &evento)
{
    if (evento == u"PARAMETROS") {
        readSettings();
        mostraFilial(); // another one may be the configured one now
        VerificaBackup();
    }
    if (!isVisible()) return; // the login hears of it by itself
    if (evento == u"MENSAGEM NA REDE") {
        auto *message = new TfrmMensagemNaRede;
        message->winId();                                            // makes the system's window
        message->windowHandle()->setTransientParent(windowHandle()); // else it may lie behind this one, unseen
        message->show();
    }
    if (evento != u"EM MANUTENCAO") return;
    if (!Dados->ManutencaoPorAvisar()) return;
    raise();
    activateWindow();
    if (!TfrmManutencao::PedeCodigo(
            {"O sistema será fechado em", "1 minuto para manutenção", " ", "Salve seu trabalho"})) {
        TempoFecharSistema = Clock::now().addSecs(60);
        tmFinalizaAplicacao.start(1000);
    }
    Dados->digitou_senha_manutencao = true;
}

void TfrmPrincipal::ContaTempoParaFechar()
{
    const qint64 left = qMax(qint64(0), Clock::now().secsTo(TempoFecharSistema));
    alarm(lblMensagem, !isAlarming(lblMensagem));
    const QString warning =
        "O sistema será fechado em " + QTime(0, 0).addSecs(int(left)).toString(u"HH:mm:ss") + "... Salve seu trabalho";
    lblMensagem.says(warning);
    if (QWidget *front = QApplication::activeWindow(); front && front != this) front->setWindowTitle(warning);
    // Half of a list would look like all of it, and an authority's answer is still to be stored.
    if (left > 0 || EmEspera() || LongRun::atWork()) return;
    tmFinalizaAplicacao.stop();
    if (Dados->transacao.inTransaction()) Dados->transacao.rollback();
    Sair();
}

// ---- Window events ------------------------------------------------------------------------------------------------

void TfrmPrincipal::showEvent(QShowEvent *event)
{
    QMainWindow::showEvent(event);
    if (event->spontaneous()) return;
    Saudacao();
    mostraFilial();
}

void TfrmPrincipal::closeEvent(QCloseEvent *event)
{
    QMainWindow::closeEvent(event);
    Sair();
}

void TfrmPrincipal::changeEvent(QEvent *event)
{
    QMainWindow::changeEvent(event);
    if (event->type() != QEvent::ActivationChange || !isActiveWindow() || !isVisible()) return;
    // A window opened from the menu leaves the cursor nowhere.
    if (QWidget *latest = m_faixa->focusWidget(); latest && !m_faixa->isAncestorOf(focusWidget())) latest->setFocus();
    AlertaEventos.listen({"EM MANUTENCAO", "RECADOS", "MENSAGEM NA REDE", "PARAMETROS"});
    verificaCertificado();
}

// Closing the warning makes this window the active one again, which is no reason for another.
void TfrmPrincipal::verificaCertificado()
{
    if (!std::exchange(m_avisouCertificado, false)) m_avisouCertificado = VerificaVencimentoCertificado();
}

void TfrmPrincipal::keyPressEvent(QKeyEvent *event)
{
    const int search = CodigoTecla(Dados->tbConfig.string("ATALHO_PESQUISA"));
    if (search && virtualKey(*event) == search) AlteraFilial();
    else QMainWindow::keyPressEvent(event);
}

bool TfrmPrincipal::eventFilter(QObject *object, QEvent *event)
{
    if (object == &lblFilial && event->type() == QEvent::MouseButtonDblClick) AlteraFilial();
    return QMainWindow::eventFilter(object, event);
}
