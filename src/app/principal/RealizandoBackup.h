// Runs the database server's backup and shows how far it is.
#pragma once

#include "app/forms/TelaComum.h"

#include <atomic>

class TfrmRealizandoBackup : public TfrmTelaComum
{
public:
    explicit TfrmRealizandoBackup(const QString &arquivo);
    ~TfrmRealizandoBackup() override;
    void BtCancelarClick() override;

    bool Realizado_Com_Sucesso = false;

    CONTROLS(Label, lblProgresso)

protected:
    void FormShow() override;
    bool FormCloseQuery() override { return !m_thread; }

private:
    void executa();
    void termina(const QString &erro);

    const QString m_arquivo;
    std::atomic<bool> m_cancelado = false;
    std::atomic<qint64> m_gravado = 0;
    class QThread *m_thread = nullptr;
};

// The whole of it: the backup, its copy under the chosen name with date and time, and only then the settings' note of it.
// False: it failed, and nothing is noted.
bool CopiaDeSeguranca(const QString &escolhido);
