// The notice that the system is under maintenance. Who knows the access code types it blind and goes on working.
#pragma once

#include "app/forms/TelaComum.h"

class TfrmManutencao : public TfrmTelaComum
{
public:
    explicit TfrmManutencao(const QStringList &linhas = {"O sistema está fora do ar", "para manutenção"});

    QString senha; // every character typed while it is open

    // Show the notice; true when the code of this installation was typed. At start either of the two codes will do.
    static bool PedeCodigo(const QStringList &linhas);
    static bool PedeCodigoAoIniciar();

    CONTROLS(Label, lblTexto, lblTempo)

protected:
    void FormKeyDown(int &key, Qt::KeyboardModifiers shift) override;
    void FormKeyPress(QChar &key) override;
    void timerEvent(QTimerEvent *event) override;

private:
    // It comes over somebody's typing, which must not be what closes it.
    bool acabaDeAbrir() const { return m_segundos > 12; }

    int m_segundos = 15;
};
