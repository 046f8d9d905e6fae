// Runs long work on whole databases beside the window thread and shows how far it is. Unlike the wait screen it reads
// nothing from them itself.
#pragma once

#include "app/forms/TelaComum.h"

#include <atomic>
#include <mutex>
#include <thread>

class TfrmAndamento : public TfrmTelaComum
{
public:
    using Progresso = std::function<bool(const QString &texto)>; // false: the user has cancelled
    using Trabalho = std::function<void(const Progresso &continua)>;

    // The work starts when the dialog is shown. What it throws is told after the text `falha`.
    TfrmAndamento(const QString &titulo, const QString &falha, Trabalho trabalho);
    ~TfrmAndamento() override { m_cancelado = true; }
    void BtCancelarClick() override;

    bool Realizado_Com_Sucesso = false;

    CONTROLS(Label, lblProgresso)

protected:
    void FormShow() override;
    bool FormCloseQuery() override { return !m_thread.joinable(); }

private:
    void executa();
    void termina(const QString &erro);

    const QString m_falha;
    const Trabalho m_trabalho;
    std::atomic<bool> m_cancelado = false;
    bool m_interrompido = false; // and the work could still be stopped
    std::mutex m_mutex;
    QString m_texto = QStringLiteral("Preparando...");
    std::jthread m_thread;
};
