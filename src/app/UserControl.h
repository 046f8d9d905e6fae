// Who is logged in and what he may do. Rights are kept for users and for profiles: for entries of the main menu and for
// components of windows, each addressed by its name. What is not granted is greyed out.
#pragma once

#include "app/Script.h"

#include <QObject>
#include <QSet>
#include <QString>

class QWidget;

class TUserControl : public QObject
{
public:
    explicit TUserControl(Connection &connection);
    ~TUserControl() override;

    struct User
    {
        qint64 UserID = 0; // COD_USUARIO; 0: nobody is logged in
        QString UserLogin, UserName, Email;
        qint64 Profile = 0;
        bool Privileged = false;
    };
    const User &CurrentUser() const { return m_user; }

    // ---- Login and passwords. Both are typed in any letter case ----
    enum Result { Ok = 0, Invalid = 1, Inactive = 2 };
    Result VerificaLogin(const QString &login, const QString &senha); // Ok makes that user the current one
    bool SenhaConfere(const QString &senha);                          // the current user's
    // An active privileged user's, whoever is logged in.
    bool VerificaPrivilegiado(const QString &login, const QString &senha);
    static QString CodificaSenha(const QString &senha); // as USUARIO.SENHA holds it
    void ChangePassword(qint64 usuario, const QString &senha);
    void Logoff();

    // ---- A new installation has nobody; its first user may do everything ----
    bool TemUsuarios();
    void CriaAdministrador(const QString &nome, const QString &login, const QString &senha, qint64 filial);

    // ---- Rights ----
    struct Direitos
    {
        QSet<QString> menu;        // names of menu entries (principal/Menu.h)
        QSet<QString> componentes; // "frmCadSetor.BtInserir"
        static Direitos todos();
    };
    Direitos DireitosDe(qint64 usuarioOuPerfil);
    void GravaDireitos(qint64 usuarioOuPerfil, const Direitos &direitos); // in the place of those before

    bool PodeMenu(const QString &item) const;
    bool PodeComponente(const QString &tela, const QString &componente) const;
    // Greys out what the user may not use in a window and keeps it so, whatever the window does with it later. `tela`
    // is the window's class without the T.
    void AplicaDireitos(QWidget &janela, const QString &tela);

    // ---- Notices by mail to the user himself, as the settings have it ----
    enum Aviso { NovoUsuario, SenhaTrocada };
    void AvisaPorEmail(Aviso aviso, const User &usuario);

protected:
    bool eventFilter(QObject *object, QEvent *event) override;

private:
    Connection &m_connection;
    Script m_script; // what it writes goes to the other branches too
    User m_user;
    Direitos m_direitos;
};

// The key of a new user: the number of the highest one without its last two digits, plus one, and then two digits that
// tell the branch.
qint64 CodigoDeUsuario(qint64 proximo, qint64 filial);
