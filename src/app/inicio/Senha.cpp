#include "app/inicio/Senha.h"

#include "app/BancosDasFiliais.h"
#include "app/DataModulo.h"
#include "app/Registros.h"
#include "app/RotinasSistema.h"
#include "app/UserControl.h"
#include "app/inicio/Manutencao.h"
#include "ui/icons.h"
#include "ui/style.h"

#include <QApplication>
#include <QTimer>

namespace {

// Reads the users anew and tells whether there is none.
bool isNewInstallation()
{
    Dados->qrUsuario.reopen();
    return !Dados->UserControl1->TemUsuarios();
}

} // namespace

TfrmSenha::TfrmSenha() : m_primeiroAcesso(isNewInstallation()), m_eventos(Dados->IB_Frelvano)
{
    for (Edit *edit : {&edtNome, &edtUsuario, &edtSenha, &edtConfirmacao}) edit->capitals();
    edtSenha.password();
    edtConfirmacao.password();
    edtNome.label("Nome");
    edtUsuario.label("Usuário");
    edtSenha.label("Senha");
    edtConfirmacao.label("Confirmação da Senha");
    btnLogar.action(m_primeiroAcesso ? "Começar" : "Logar", {}, [this] { btnLogarClick(); }).main();
    btnSair.action("Sair", {}, [this] { btnSairClick(); });
    lblTitulo.large().says(m_primeiroAcesso ? "Primeiro acesso" : "Entrar");
    lblExplicacao.says("Cadastre o administrador do sistema.\nEle cria os outros usuários e concede os acessos.");
    lblFrase.says(Dados->IB_Frelvano.value("select first 1 DESCRICAO from FRASES order by rand()").toString());
    monta();

    connect(&m_eventos, &Events::posted, this, &TfrmSenha::AlertaEventosEventAlert);
}

void TfrmSenha::monta()
{
    setWindowTitle(NomeSistema());

    auto *side = new QFrame;
    side->setObjectName("ladoEntrada");
    side->setStyleSheet(
        QStringLiteral("#ladoEntrada { background: %1 } #ladoEntrada QLabel { color: white; background: none }")
            .arg(Style::accent.name()));
    auto *truck = new QLabel;
    truck->setPixmap(Icon("caminhao", Qt::white).pixmap(72, 72));
    auto *name = new QLabel(NomeSistema());
    name->setStyleSheet("font-size: 24px; font-weight: 600; letter-spacing: 3px");
    auto *purpose = new QLabel("Automação e Controle\nde Transportes");
    auto *sideLayout = new QVBoxLayout(side);
    sideLayout->setContentsMargins(32, 32, 32, 32);
    sideLayout->addStretch();
    for (QWidget *widget : std::initializer_list<QWidget *>{truck, name, purpose}) sideLayout->addWidget(widget);
    sideLayout->addStretch();

    lblFrase.setWordWrap(true);
    lblFrase.setStyleSheet("color: teal");
    auto *fields = new Page;
    fields->row(lblTitulo);
    if (m_primeiroAcesso) fields->row(lblExplicacao).row(edtNome);
    fields->row(edtUsuario).row(edtSenha);
    if (m_primeiroAcesso) fields->row(edtConfirmacao);

    auto *buttons = new QHBoxLayout;
    buttons->setContentsMargins(0, 16, 0, 16);
    buttons->setSpacing(8);
    buttons->addStretch();
    for (Button *button : {&btnLogar, &btnSair}) {
        buttons->addWidget(button);
        button->show();
    }
    auto *form = new QVBoxLayout;
    form->setContentsMargins(28, 24, 28, 24);
    form->addWidget(fields);
    form->addLayout(buttons);
    form->addStretch();
    form->addWidget(&lblFrase);
    lblFrase.show();

    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(side);
    layout->addLayout(form, 1);
    setFixedSize(660, m_primeiroAcesso ? 480 : 380);
}

void TfrmSenha::FormShow()
{
    (m_primeiroAcesso ? edtNome : edtUsuario).setFocus();
    QTimer::singleShot(0, this, [this] { m_eventos.listen({"EM MANUTENCAO"}); });
}

void TfrmSenha::FormKeyPress(QChar &key)
{
    if (key != u'\r') return;
    key = {};
    if (QApplication::focusWidget() == &btnSair) return btnSair.click();
    for (Edit *field : std::initializer_list<Edit *>{&edtNome, &edtUsuario, &edtSenha, &edtConfirmacao})
        if (!field->isHidden() && field->isEmpty()) return field->focus();
    btnLogar.click();
}

void TfrmSenha::btnLogarClick()
{
    if (m_primeiroAcesso && !criaAdministrador()) return;
    if (Dados->UserControl1->VerificaLogin(edtUsuario.text(), edtSenha.text()) == TUserControl::Ok) {
        entra();
        return;
    }
    Message::warning("Usuário ou senha inválidos");
    edtSenha.clear(); // Enter goes on to it, and doesn't send the same one again
    edtUsuario.focus();
    if (++Tentativas < 3) return;
    Message::warning("Número de tentativas esgotado.\r\n\r\n"
                     "Esqueceu a senha? Quem cadastra os usuários informa outra,\r\nem Cadastro, Usuários, Cadastro.");
    termina(Rejected);
}

bool TfrmSenha::criaAdministrador()
{
    if (edtNome.isEmpty()) return edtNome.refuse("Informe o nome do usuário");
    if (edtUsuario.isEmpty()) return edtUsuario.refuse("Informe o usuário");
    if (edtSenha.isEmpty()) return edtSenha.refuse("A senha é obrigatória");
    if (edtSenha.text() != edtConfirmacao.text())
        return edtConfirmacao.refuse(
            "Confirmação de senha inválida.\nA senha e a confirmação de senha devem ser iguais.");
    Dados->UserControl1->CriaAdministrador(edtNome.text(), edtUsuario.text(), edtSenha.text(),
                                           Dados->qrFilial.integer("COD_FILIAL"));
    Dados->qrUsuario.reopen();
    return true;
}

void TfrmSenha::entra()
{
    // He may have been registered, or moved to another branch, while this window stood open.
    for (Query *lista : {&Dados->qrUsuario, &Dados->qrFilial}) lista->reopen();
    Dados->qrUsuario.locate("COD_USUARIO", Dados->UserControl1->CurrentUser().UserID);
    Dados->SelecionaFilialConfigurada();
    Dados->qrFilial.locate("COD_FILIAL", FilialDoUsuario());
    Registros::GravaAuditoria({"LOGON", {}, {}, Dados->qrUsuario.string("COD_USUARIO"), "LOGOU NO SISTEMA"});
    termina(Accepted);
}

void TfrmSenha::btnSairClick() { termina(Rejected); }

void TfrmSenha::termina(int resultado)
{
    m_podeFechar = true;
    done(resultado);
}

void TfrmSenha::AlertaEventosEventAlert(const QString &evento)
{
    if (evento != u"EM MANUTENCAO" || !Dados->ManutencaoPorAvisar()) return;
    if (!TfrmManutencao::PedeCodigo({"O sistema será fechado", "para manutenção", " "})) {
        setEnabled(false); // a second Enter would log him in, and he would work on while the databases are changed
        QTimer::singleShot(500, this, [this] { termina(Rejected); });
    }
    Dados->digitou_senha_manutencao = true;
}
