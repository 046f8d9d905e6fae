// What the main window is made of: its ribbon, its menu, its middle and the bar at the bottom.
#include "app/principal/Principal.h"

#include "app/DataModulo.h"
#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "app/principal/Faixa.h"
#include "app/principal/Menu.h"
#include "app/relatorios/Modelos.h"
#include "base/message.h"
#include "base/settings.h"
#include "ui/errors.h"
#include "ui/style.h"

#include <QMenuBar>
#include <QStandardPaths>
#include <QStatusBar>
#include <QVBoxLayout>

namespace {

void openCalculator()
{
    QStringList programs{Settings::text("programa.calculadora")};
    programs << "gnome-calculator" << "kcalc" << "mate-calc" << "galculator" << "qalculate-gtk" << "xcalc";
    for (const QString &program : programs) {
        const QString path = program.isEmpty() ? QString() : QStandardPaths::findExecutable(program);
        if (!path.isEmpty()) return AbrirArquivo(path);
    }
    Message::information("Nenhuma calculadora foi encontrada neste computador");
}

void openRemoteSupport()
{
    const QString program = Settings::text("programa.suporte_remoto", "SuporteRemoto.exe");
    if (ArquivoExiste(program)) return AbrirArquivo(program);
    if (!Message::confirm("O programa necessário para o suporte remoto não foi encontrado:\r\n   Suporte remoto.exe\r\n"
                          "Deseja abrir o portal para realizar o download manualmente?"))
        return;
    const QString portal = Settings::text("portal.suporte_remoto");
    if (portal.isEmpty()) Message::information("O endereço do portal não está configurado nesta instalação");
    else AbrirArquivo(portal);
}

} // namespace

void TfrmPrincipal::montaFaixa()
{
    const auto opens = [this](const char *name, const char *title, const char *hint, const char *icon,
                              const char *form) {
        m_telaDoBotao[name] = form;
        m_faixa->botao(name, title, hint, icon, [form] { FormRegistry::open(form); });
    };
    const auto does = [this](const char *name, const char *title, const char *hint, const char *icon, auto action) {
        m_faixa->botao(name, title, hint, icon, action);
    };
    m_faixa->grupo("Tarefas com clientes");
    opens("btnCliente", "Clientes", "Clientes", "clientes", "TfrmCadCliente");
    opens("btnCTRC", "CTRC", "Conhecimentos de transporte", "conhecimento", "TfrmCadCTRC");
    opens("btnRecebeMercadoria", "Receber Mercadoria", "Recebimento de mercadorias", "receber", "TfrmRecebemercadoria");
    opens("btnColeta", "Coletas", "Coletas de mercadorias", "coleta", "TfrmCadColetaNova");
    m_faixa->grupo("Ferramentas e utilitários");
    opens("btnAgenda", "Agenda Telefônica", "Agenda Telefônica", "telefone", "TfrmAgenda");
    does("btnCalculadora", "Calculadora", "Calculadora", "calculadora", openCalculator);
    m_faixa->grupo("Fiscal e faturamento");
    opens("btnDuplicata", "Duplicatas", "Lançamento e consulta de duplicatas", "duplicata", "TfrmCadDuplicata");
    opens("btnNfEntrada", "Entradas de NFs", "Entradas de NFs", "importar", "");
    m_faixa->grupo("Rotinas do sistema");
    opens("btnIntegracaDados", "Sincronização", "Sincronizar os dados entre as filiais", "sincronizar",
          "TfrmImportacaoExportacao");
    does("btnBackup", "Backup", "Cópia de segurança das informações cadastradas", "backup",
         [this] { RealizaBackup(); });
    does("btnSuporteRemoto", "Suporte Remoto", "Suporte Remoto", "ajuda", openRemoteSupport);
    m_faixa->grupo("Outros");
    does("btnLogoff", "Logoff", "Trocar de usuário", "usuario", [this] { TrocaUsuario(); });
    does("btnSair", "Sair", "Sair", "sair", [this] { Sair(); });
}

void TfrmPrincipal::montaMenu()
{
    QList<QMenu *> path;
    for (const ItemMenu &item : MenuPrincipal()) {
        path = path.first(item.nivel);
        QMenu *parent = path.value(item.nivel - 1);
        if (item.acao == ItemMenu::Grupo || item.comando == u"personalizados") {
            QMenu *menu = parent ? parent->addMenu(item.titulo) : menuBar()->addMenu(item.titulo);
            menu->menuAction()->setObjectName(item.nome);
            path << menu;
            if (!item.comando.isEmpty()) m_personalizados = menu;
        } else {
            QAction *action = parent->addAction(item.titulo);
            action->setObjectName(item.nome);
            connect(action, &QAction::triggered, this,
                    [this, action, &item] { Errors::guard(action, [&] { executa(item); }); });
        }
    }
}

void TfrmPrincipal::montaCentro()
{
    mmoAvisoBkp.onClick([this] { RealizaBackup(); });
    mmoAvisoBkp.setFlat(true);
    mmoAvisoBkp.setFocusPolicy(Qt::NoFocus);
    lblUsuario.setStyleSheet("font-size: 26pt; font-weight: 300");
    lblDataComemorativa.setStyleSheet("font-size: 12pt; color: " + Style::muted.name());
    lblDataComemorativa.hint("Você sabia?").setWordWrap(true);

    auto *centre = new QWidget;
    centre->setObjectName("centro");
    centre->setStyleSheet(QStringLiteral("#centro { background: %1 }").arg(Style::stripe.name()));
    auto *layout = new QVBoxLayout(centre);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(10);
    layout->addWidget(m_faixa);
    layout->addWidget(&mmoAvisoBkp, 0, Qt::AlignCenter);
    layout->addWidget(&lblMensagem);
    layout->addStretch(2);
    for (Label *label : {&lblUsuario, &lblDataComemorativa}) {
        label->setAlignment(Qt::AlignCenter);
        layout->addWidget(label);
    }
    layout->addStretch(3);
    lblMensagem.large().setAlignment(Qt::AlignCenter);
    setCentralWidget(centre);
    for (Label *label : {&lblMensagem, &lblUsuario, &lblDataComemorativa, &lblFilial, &lblMatriz}) label->show();

    lblFilial.large().bind(Dados->qrFilial, "APELIDO").hint("Duplo clique para alterar a filial");
    lblFilial.installEventFilter(this);
    lblMatriz.bind(Dados->qrFilial, "RAZAO_SOCIAL");
    statusBar()->setStyleSheet(
        QStringLiteral("QStatusBar { background: %1; border-top: 1px solid %2; padding: 2px 8px }"
                       "QStatusBar::item { border: none }")
            .arg(Style::band.name(), Style::line.name()));
    statusBar()->setContentsMargins(12, 2, 12, 2);
    statusBar()->addWidget(new QLabel("Filial: "));
    statusBar()->addWidget(&lblFilial);
    statusBar()->addWidget(&lblMatriz, 1);
    statusBar()->setSizeGripEnabled(false);
}

// The latest one stands first.
void TfrmPrincipal::MontaRelatoriosPersonalizados()
{
    Query &reports = Dados->qrRelatorioNoSistema;
    m_personalizados->clear();
    QAction *above = nullptr;
    for (bool more = reports.first(); more; more = reports.next()) {
        auto *action = new QAction(reports.string("DESCRICAO"), m_personalizados);
        connect(action, &QAction::triggered, this, [action, code = reports.value("COD_RELATORIO")] {
            Errors::guard(action, [&] {
                if (!Dados->qrRelatorioNoSistema.locate("COD_RELATORIO", code))
                    Message::information("Relatório não disponível");
                else if (Dados->qrRelatorioNoSistema.flag("USA_PARAMETRO"))
                    FormRegistry::open("TfrmFiltroRelatSistema");
                else Modelos::ImprimeDoMenu();
            });
        });
        m_personalizados->insertAction(above, action);
        above = action;
    }
    m_personalizados->menuAction()->setVisible(above != nullptr);
}
