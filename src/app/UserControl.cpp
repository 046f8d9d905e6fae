#include "app/UserControl.h"

#include "app/DataModulo.h"
#include "app/Registros.h"
#include "app/RotinasSistema.h"
#include "app/mail/Email.h"
#include "app/principal/Menu.h"
#include "app/usuarios/DireitosExtras.h"
#include "base/clock.h"
#include "base/message.h"
#include "base/secret.h"
#include "data/query.h"
#include "ui/control.h"

#include <QEvent>

#include <optional>
#include <stdexcept>

namespace {

const QString modulo = QStringLiteral("Vontrealis"); // of the rights tables: an installation may keep others there

QString typed(const QString &text) { return text.trimmed().toUpper(); }
QString componentKey(const QString &form, const QString &component) { return form + u'.' + component; }

struct Account
{
    TUserControl::User user;
    QString hash;
    bool active = false;
};

// The user with this login and password. Letters with and without accents are the same to the database: JOÃO gets in as
// JOAO. Branches with databases of their own may each have a JOSE with an easy password: here it is this one's.
std::optional<Account> findAccount(Connection &connection, const QString &login, const QString &password)
{
    connection.open();
    Query rows(connection);
    rows.select("select * from USUARIO where LOGIN = :login and UCTYPEREC = 'U' order by iif(UCINATIVE = 1, 1, 0), "
                "iif(COD_FILIAL = (select first 1 COD_FILIAL from CONFIGURACAO), 0, 1), COD_USUARIO")
        .parameter("login", typed(login))
        .open();
    for (bool more = rows.first(); more; more = rows.next()) {
        if (!Secret::verify(password.toUpper(), rows.string("SENHA"))) continue;
        return Account{{rows.integer("COD_USUARIO"), rows.string("LOGIN"), rows.string("NOME"), rows.string("EMAIL"),
                        rows.integer("UCPROFILE"), rows.integer("UCPRIVILEGED") == 1},
                       rows.string("SENHA"),
                       rows.integer("UCINATIVE") != 1};
    }
    return {};
}

// A field, and the others of its window that write the same column.
QWidgetList withItsTwins(QWidget &widget, const QWidget &window)
{
    QWidgetList all{&widget};
    const auto *field = dynamic_cast<Control *>(&widget);
    if (!field || field->column().isEmpty()) return all;
    for (QWidget *other : window.findChildren<QWidget *>())
        if (const auto *twin = dynamic_cast<Control *>(other);
            twin && twin != field && twin->dataset() == field->dataset() && twin->column() == field->column())
            all << other;
    return all;
}

} // namespace

TUserControl::TUserControl(Connection &connection) : m_connection(connection), m_script(connection)
{
    Registros::Replica(m_script, m_connection);
}

TUserControl::~TUserControl() = default;

// ---- Login and passwords ------------------------------------------------------------------------------------------

TUserControl::Result TUserControl::VerificaLogin(const QString &login, const QString &senha)
{
    const auto account = findAccount(m_connection, login, senha);
    if (!account) return Invalid;
    if (!account->active) return Inactive;
    m_user = account->user;
    m_direitos = DireitosDe(m_user.UserID);
    if (m_user.Profile > 0) {
        const Direitos profile = DireitosDe(m_user.Profile);
        m_direitos.menu |= profile.menu;
        m_direitos.componentes |= profile.componentes;
    }
    return Ok;
}

bool TUserControl::SenhaConfere(const QString &senha)
{
    const QVariant hash = m_connection.value("select SENHA from USUARIO where COD_USUARIO = :eu and UCTYPEREC = 'U'",
                                             {{"eu", m_user.UserID}}); // his login may have changed meanwhile
    return Secret::verify(senha.toUpper(), hash.toString());
}

bool TUserControl::VerificaPrivilegiado(const QString &login, const QString &senha)
{
    const auto account = findAccount(m_connection, login, senha);
    return account && account->active && account->user.Privileged;
}

QString TUserControl::CodificaSenha(const QString &senha) { return Secret::hash(senha.toUpper()); }

void TUserControl::ChangePassword(qint64 usuario, const QString &senha)
{
    m_connection.open();
    m_script.execute("update USUARIO set SENHA = :senha where COD_USUARIO = :usuario",
                     {{"senha", CodificaSenha(senha)}, {"usuario", usuario}});
}

void TUserControl::Logoff()
{
    m_user = {};
    m_direitos = {};
}

void TUserControl::AvisaPorEmail(Aviso aviso, const User &usuario)
{
    const char *setting = aviso == NovoUsuario ? "ENVIA_MAIL_INCLUSAO_USUARIO" : "ENVIA_EMAIL_ALTERACAO_SENHA_USU";
    if (usuario.Email.isEmpty() || !Dados->tbConfig.flag(setting)) return;
    QString text = QStringLiteral("Nome: %1\nLogin: %2\n").arg(usuario.UserName, usuario.UserLogin);
    if (aviso == SenhaTrocada) text += QStringLiteral("E-mail: %1\n").arg(usuario.Email);
    try {
        EnviaAviso(usuario.Email, aviso == NovoUsuario ? "Inclusão de usuário" : "Alteração de senha", text);
    } catch (const std::exception &) {
        // The change stands without its notice.
    }
}

// ---- The first user -----------------------------------------------------------------------------------------------

bool TUserControl::TemUsuarios()
{
    m_connection.open();
    // One who is inactive and never had a password is only a name on old documents.
    return !m_connection
                .row("select first 1 COD_USUARIO from USUARIO where UCTYPEREC = 'U' "
                     "and (SENHA is not null or UCINATIVE is distinct from 1)")
                .isEmpty();
}

void TUserControl::CriaAdministrador(const QString &nome, const QString &login, const QString &senha, qint64 filial)
{
    if (TemUsuarios()) throw std::runtime_error("O primeiro usuário já foi cadastrado");
    TransactionGuard transaction(m_connection);
    const qint64 highest = m_connection.value("select max(COD_USUARIO) from USUARIO").toLongLong();
    const qint64 code = CodigoDeUsuario(highest + 1, filial);
    m_script.execute("insert into USUARIO (COD_USUARIO, UCTYPEREC, NOME, LOGIN, SENHA, COD_FILIAL, UCPRIVILEGED, "
                     "UCINATIVE, DATA_CADASTRO) values (:codigo, 'U', :nome, :login, :senha, :filial, 1, 0, :hoje)",
                     {{"codigo", code},
                      {"nome", typed(nome)},
                      {"login", typed(login)},
                      {"senha", CodificaSenha(senha)},
                      {"filial", filial},
                      {"hoje", Clock::today()}});
    GravaDireitos(code, Direitos::todos());
    transaction.commit();
}

qint64 CodigoDeUsuario(qint64 proximo, qint64 filial)
{
    const qint64 number = proximo < 100 ? proximo : proximo / 100;
    return (number + 1) * 100 + filial;
}

// ---- Rights -------------------------------------------------------------------------------------------------------

TUserControl::Direitos TUserControl::Direitos::todos()
{
    Direitos all;
    for (const ItemMenu &item : MenuPrincipal()) all.menu << item.nome;
    for (const GrupoDeDireitos &group : DireitosExtras())
        for (const auto &component : group.componentes)
            all.componentes << componentKey(QLatin1String(group.tela), QLatin1String(component.nome));
    return all;
}

TUserControl::Direitos TUserControl::DireitosDe(qint64 usuarioOuPerfil)
{
    m_connection.open();
    Direitos all;
    for (const DataRow &row : m_connection.rows("select 'T' as DO_MENU, UCCOMPNAME as NOME from UCTABRIGHTS "
                                                "where UCIDUSER = :usuario and UCMODULE = :modulo union all "
                                                "select 'F', UCFORMNAME || '.' || UCCOMPNAME from UCTABRIGHTSEX "
                                                "where UCIDUSER = :usuario and UCMODULE = :modulo",
                                                {{"usuario", usuarioOuPerfil}, {"modulo", modulo}}))
        (row["DO_MENU"] == "T" ? all.menu : all.componentes) << row["NOME"].toString();
    return all;
}

void TUserControl::GravaDireitos(qint64 usuarioOuPerfil, const Direitos &direitos)
{
    m_connection.open();
    TransactionGuard transaction(m_connection);
    const auto write = [&](const QSet<QString> &names, bool components, const char *sql) {
        for (const QString &name : names)
            m_script.execute(QLatin1String(sql), {{"usuario", usuarioOuPerfil},
                                                  {"modulo", modulo},
                                                  {"tela", components ? name.section(u'.', 0, 0) : QString()},
                                                  {"nome", components ? name.section(u'.', 1) : name}});
    };
    // Only what differs: what another branch takes from the user meanwhile isn't given back to him.
    const Direitos before = DireitosDe(usuarioOuPerfil);
    write(before.menu - direitos.menu, false,
          "delete from UCTABRIGHTS where UCIDUSER = :usuario and UCMODULE = :modulo and UCCOMPNAME = :nome");
    write(direitos.menu - before.menu, false,
          "insert into UCTABRIGHTS (UCIDUSER, UCMODULE, UCCOMPNAME) values (:usuario, :modulo, :nome)");
    write(before.componentes - direitos.componentes, true,
          "delete from UCTABRIGHTSEX where UCIDUSER = :usuario and UCMODULE = :modulo and UCFORMNAME = :tela "
          "and UCCOMPNAME = :nome");
    write(direitos.componentes - before.componentes, true,
          "insert into UCTABRIGHTSEX (UCIDUSER, UCMODULE, UCFORMNAME, UCCOMPNAME) "
          "values (:usuario, :modulo, :tela, :nome)");
    transaction.commit();
}

bool TUserControl::PodeMenu(const QString &item) const { return m_direitos.menu.contains(item); }

bool TUserControl::PodeComponente(const QString &tela, const QString &componente) const
{
    return m_direitos.componentes.contains(componentKey(TelaDosDireitos(tela), componente));
}

void TUserControl::AplicaDireitos(QWidget &janela, const QString &tela)
{
    for (const GrupoDeDireitos &group : DireitosExtras()) {
        if (TelaDosDireitos(tela) != QLatin1String(group.tela)) continue;
        for (const auto &component : group.componentes) {
            auto *widget = janela.findChild<QWidget *>(QLatin1String(component.nome));
            if (!widget && component.existe)
                throw std::logic_error(tela.toStdString() + " não tem o componente do direito " + component.nome);
            if (!widget || m_user.UserID == 0 || PodeComponente(tela, widget->objectName())) continue;
            for (QWidget *forbidden : withItsTwins(*widget, janela)) {
                forbidden->setEnabled(false);
                forbidden->setToolTip(SemAcesso(group, component));
                forbidden->installEventFilter(this);
            }
        }
    }
}

// A control without a right that its window has just enabled.
bool TUserControl::eventFilter(QObject *object, QEvent *event)
{
    auto *widget = qobject_cast<QWidget *>(object);
    if (event->type() == QEvent::EnabledChange && widget && widget->isEnabled()) widget->setEnabled(false);
    return QObject::eventFilter(object, event);
}
