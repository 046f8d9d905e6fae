// Who is logged in and what he may do. Rights are kept for users and for profiles, for entries of the main menu and for
// components of windows, each addressed by its name. What is not granted is greyed out.
#pragma once

#include <QObject>
#include <QSet>
#include <QString>

class Connection;
class QWidget;

class TUserControl : public QObject
{
    Q_OBJECT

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

    // ---- Login and passwords ----
    enum Result { Ok = 0, Invalid = 1, Inactive = 2 };
    // Ok makes that user the current one, unless only the password is to be checked.
    Result VerificaLogin(const QString &login, const QString &senha, bool apenasVerifica = false);
    bool VerificaPrivilegiado(const QString &login, const QString &senha); // an active privileged user's, whoever is logged in
    QString CodificaSenha(const QString &senha) const;                     // the form in which USUARIO.SENHA holds it
    void ChangePassword(qint64 usuario, const QString &senha);
    void Logoff();

    bool TemUsuarios(); // false: a new installation
    qint64 CriaAdministrador(const QString &nome, const QString &login, const QString &senha, qint64 filial);

    // ---- Rights ----
    bool PodeMenu(const QString &item) const;
    bool PodeComponente(const QString &tela, const QString &componente) const;
    // Greys out what the user may not use in a window and keeps it so, whatever the window does with it later. `tela`
    // is the window's name as the rights have it: its class without the T.
    void AplicaDireitos(QWidget &janela, const QString &tela);

signals:
    void loggedIn();
    void loggedOff();

private:
    void carregaDireitos();

    Connection &m_connection;
    User m_user;
    QSet<QString> m_menu, m_componentes;
};
