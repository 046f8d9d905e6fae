// The main window: the menu and the ribbon open everything else, the middle greets and tells the day, the bar at the
// bottom the branch one works at. It hides while somebody logs in.
#pragma once

#include "data/events.h"
#include "ui/button.h"
#include "ui/errors.h"

#include <QMainWindow>
#include <QTimer>

class FaixaDeBotoes;
struct ItemMenu;

class TfrmPrincipal : public QMainWindow
{
public:
    TfrmPrincipal();
    ~TfrmPrincipal() override;

    bool StartLogin(); // false: the program ends

    // ---- Commands ----
    void AlteraFilial();
    void AbreParametros(const ItemMenu &item);
    void RealizaBackup();
    void TrocaUsuario();
    void Sair();

    void MontaRelatoriosPersonalizados();
    void VerificaBackup(); // the warning below the ribbon
    void Saudacao();
    void AtualizaData();
    void AlertaEventosEventAlert(const QString &evento);
    void ContaTempoParaFechar();

    QDateTime TempoFecharSistema; // when the countdown for maintenance ends the program
    Events AlertaEventos;

    CONTROLS(Button, mmoAvisoBkp)
    CONTROLS(Label, lblMensagem, lblUsuario, lblDataComemorativa, lblFilial, lblMatriz)

protected:
    void showEvent(QShowEvent *event) override;
    void closeEvent(QCloseEvent *event) override;
    void changeEvent(QEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    bool eventFilter(QObject *object, QEvent *event) override;

private:
    void montaFaixa();
    void montaMenu();
    void montaCentro();
    void aplicaDireitos();
    void executa(const ItemMenu &item);
    void comando(const ItemMenu &item);
    void verificaCertificado();
    void mostraFilial(); // blinks while it isn't the user's own

    FaixaDeBotoes *m_faixa;
    QHash<QString, QString> m_telaDoBotao; // what a ribbon button opens
    QMenu *m_personalizados = nullptr;
    QTimer timer, tmPiscaFilial, tmFinalizaAplicacao;
    bool m_avisouCertificado = false;
    Errors::Handler m_erros; // of the dialogs that the menu opens; a register tells its own
};
