// The ribbon: groups of large buttons, each with a picture and its name below.
#pragma once

#include <QToolButton>

#include <functional>

class BotaoFaixa : public QToolButton
{
    Q_OBJECT

public:
    BotaoFaixa(const QString &nome, const QString &titulo, const QString &dica, const QString &icone);
    QSize sizeHint() const override { return QToolButton::sizeHint().expandedTo({76, 0}); }
    QSize minimumSizeHint() const override { return QToolButton::sizeHint(); } // on a narrow screen
    void libera(bool livre, const QString &motivo); // what keeps it closed takes the place of its hint

protected:
    void keyPressEvent(QKeyEvent *event) override; // Enter presses it, like every other button

private:
    const QString m_dica;
};

class QHBoxLayout;

class FaixaDeBotoes : public QWidget
{
public:
    explicit FaixaDeBotoes(QWidget *parent = nullptr);
    void grupo(const QString &titulo); // the buttons that follow belong to it
    BotaoFaixa *botao(const QString &nome, const QString &titulo, const QString &dica, const QString &icone,
                      std::function<void()> acao);
    void cabeEm(int largura); // of a small screen with large letters: there the buttons are pictures only

private:
    QHBoxLayout *m_groups, *m_buttons = nullptr;
};
